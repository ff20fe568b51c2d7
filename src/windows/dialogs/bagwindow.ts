import { hurryQuote } from '../../game/online/gems';
import type { Actions } from '../action';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { ownMarch } from '../war/war';
import { type BagMarch, type BagView, bagHtml } from './bag';
import { Dialog } from './dialog';

/** The bag: what the lord holds, and who could get it. */

/** The player's parties on the road for which a writ would still save time. */
function hurriedMarches({ war, serverNow }: Ui): BagMarch[] | undefined {
  const now = serverNow();
  return war?.marches.flatMap((march) => {
    const own = ownMarch(march, war.me);
    const left = own ? own.end - now : 0;
    if (!own || !hurryQuote(left, 'm50', own.hostile)) return [];
    return { key: own.key, name: own.name, left: left / 1000, back: own.back };
  });
}

export class BagWindow implements UiWindow {
  /** Thing whose list of takers is open. */
  bagPick: BagView['pick'] = '';
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, { key: 'bag', html: () => this.#html(), box: () => 'bgxbox', live: () => true });
    this.actions = {
      bag: {
        waits: true,
        run: () => {
          this.bagPick = '';
          this.win.open();
        },
      },
      bagPick: (value) => {
        this.bagPick = value === 'tome' || value === 'chest' || value === 'march' ? value : '';
        this.win.re();
        // The list opens under the items, below the edge of a low screen.
        ui.modalBox.querySelector('.bagpick')?.scrollIntoView({ block: 'center' });
      },
    };
  }

  update(dt: number): void {
    this.win.update(dt);
  }

  #html(): string {
    const { ui } = this;
    return bagHtml({
      s: ui.s,
      home: ui.watching === null ? ui.home : undefined,
      writs: ui.windows.gems?.bag(),
      marches: hurriedMarches(ui),
      pick: this.bagPick,
    });
  }
}
