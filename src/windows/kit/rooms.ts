import type { KeepId } from '../../core/tables/keep';
import type { KeepOverview } from '../../net/records/keep';
import type { Actions } from '../action';
import { tourCardsHtml } from '../advice/horizon';
import { closeModal, openModal } from '../dialogs/frame';
import { enter } from '../doors';
import { dungeonTourHtml } from '../selection/dungeon';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';

/** Views that take over the screen. */

export class Tours implements UiWindow {
  /** Tours that start from the own city; absent while another one is watched. */
  keepTour?: () => void;
  cityTour?: () => void;
  resimTour?: () => void;
  /** Shows a run into a dungeon; -1 for the one under way. */
  tzWatch!: (run: number) => void;
  tzTour!: (dungeon: number) => void;
  /** The war for a Sky Keep as it happens. */
  keepLive?: (keep: KeepId, info?: KeepOverview) => void;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      maps: { waits: true, run: () => this.open() },
      riraTours: { waits: true, run: () => this.open() },
      riraPvp: (value) => {
        closeModal(ui);
        if (value === 'live') enter(ui, 'pvp', (pvp) => pvp.open('keep', true));
        else ui.act('pvp');
      },
      riraSky: () => ui.act('skyMap'),
      keepTour: { waits: true, run: () => this.keepTour?.() },
      cityTour: { waits: true, run: () => this.cityTour?.() },
      resimTour: { waits: true, run: () => this.resimTour?.() },
      kupTour: () => ui.windows.cube.watch(true),
      kupWatch: () => ui.windows.cube.watch(),
      tzTour: { waits: true, run: (value) => this.tzTour(Number(value)) },
      tzWatch: { waits: true, run: () => this.tzWatch(-1) },
      tzReplay: (value) => this.tzWatch(Number(value)),
      /** The run that ended then, however many have since. */
      tzFilm: (at) => {
        const runs = (ui.home.realm ?? ui.home).zin?.last ?? [];
        this.tzWatch(
          Math.max(
            0,
            runs.findIndex((run) => run.t === Number(at)),
          ),
        );
      },
      deepView: { leaves: true, run: () => ui.view.toggleDeep?.() },
    };
  }

  /** All places that can be looked at. The dungeons lie around the New Realm's city, whichever city is on screen. */
  open(): void {
    const { ui } = this;
    const own = ui.watching === null;
    const tours = tourCardsHtml({
      keep: own && this.keepTour !== undefined,
      city: own && this.cityTour !== undefined,
      pictures: own && this.resimTour !== undefined,
    });
    openModal(ui, dungeonTourHtml(ui.home.realm ?? ui.home, tours));
    const again = (): void => this.open();
    ui.pxSet('maps', again, '', again);
  }
}
