import { playCue } from '../audio/mixer';
import { t } from '../core/i18n';
import { PLOT_SLOTS, polarPoint } from '../core/layout';
import { notYet } from '../panels/notyet';
import { renderSide } from '../panels/side/frame';
import type { Selection } from '../panels/uitypes';
import type { GameUi } from './gameui';

/** With a move pending, the plot that is picked next is where the building goes. */
function finishMove(ui: GameUi, picked: Selection | null): Selection | null {
  const from = ui.moveFrom;
  if (from < 0) return picked;
  ui.moveFrom = -1;
  ui.cache.clear();
  if (picked?.kind !== 'plot' || picked.id === from) return picked;
  if (!ui.order('move', from, picked.id)) return { kind: 'plot', id: from };
  playCue('build');
  return picked;
}

function clearPanels(ui: GameUi): void {
  ui.demolishArm = -1;
  ui.cancelArm = -1;
  ui.sideFull = false;
  ui.sideDesc = false;
  ui.side.classList.remove('sdesc');
  // The next panel starts at its top, however far the last one was scrolled.
  ui.side.querySelector('.body')?.scrollTo(0, 0);
  ui.cache.delete(ui.side);
  ui.cache.delete(ui.selbar);
}

function focusOn(ui: GameUi, { kind, id }: Selection): void {
  if (kind === 'hero') {
    const hero = ui.s.heroes.find((h) => h.id === id);
    if (hero) ui.view.focus(hero.x, hero.z);
  } else if (kind === 'plot') {
    const slot = PLOT_SLOTS[id];
    if (slot) ui.view.focus(...polarPoint(slot.r, slot.a));
  }
}

/** Gates whose panels aren't built yet. */
const CLOSED_GATES: Readonly<Record<string, string>> = { tz: 'tz.title', kup: 'kup.name' };

export function selectThing(ui: GameUi, selection: Selection | null, focus: boolean): void {
  if (selection?.kind !== 'kup') ui.kupOn = false;
  const closed = selection && CLOSED_GATES[selection.kind];
  if (closed) notYet(ui, t(closed));
  const sel = finishMove(ui, closed ? null : selection);
  if (!(sel?.kind === 'plot' && sel.id === ui.advRec?.plot)) ui.advRec = null;
  ui.view.selected = sel;
  clearPanels(ui);
  ui.dirty = true;
  if (!sel) {
    ui.view.follow = null;
    ui.side.classList.remove('show');
    ui.selbar.className = '';
    ui.root.classList.remove('selon', 'hsel');
    return;
  }
  if (sel.kind === 'hero') ui.heroPick = sel.id;
  playCue('click');
  renderSide(ui);
  if (focus) focusOn(ui, sel);
}

/** The selected hero or monster has left the city. */
export function selectionGone(ui: GameUi): boolean {
  const sel = ui.view.selected;
  if (sel?.kind === 'hero') return !ui.s.heroes.some((hero) => hero.id === sel.id);
  return sel?.kind === 'monster' && !ui.s.monsters.some((monster) => monster.id === sel.id);
}
