import { t } from '../core/i18n';
import type { KeepId } from '../core/keep';
import type { KeepOverview, KeepTape } from '../net/records/keep';
import { closeModal } from '../panels/dialogs/frame';
import { closeWindows } from '../panels/window';
import { makeFighter } from '../view/fighter';
import { getLowGfx } from '../view/pace/gfx';
import type { Fighter3D } from '../view/types';
import type { Shell } from './context';
import type { CinematicHost } from './hosts';

/** The ways into the war for the Sky Keeps in 3D: as it happens, from its tape, and as a sample battle. */

export interface KeepViewOptions {
  readonly host: CinematicHost;
  makeFighter(cls: string | undefined, kind?: string, skin?: number): Fighter3D;
  /** However it was left. */
  onClose(): void;
}

export interface KeepLiveOptions extends KeepViewOptions {
  readonly k: KeepId;
  readonly info: KeepOverview | null;
  readonly zone?: number;
  now(): number;
  /** The player wants to see the other keep. */
  onKeep(keep: KeepId): void;
}

interface OpenView {
  close(): void;
}

/** What `keeplive/open` offers. */
export interface KeepRooms {
  openKeepLiveNet(options: KeepLiveOptions): OpenView;
  /** A text says why there is none. */
  loadTape(week: string, keep: KeepId): Promise<KeepTape | 'live' | 'net' | 'keep'>;
  openKeepReplay(options: KeepViewOptions & { readonly track: KeepTape }): OpenView;
  openKeepTour(options: KeepViewOptions): OpenView;
}

/** Nothing while the view isn't part of the game. */
const load = import.meta.glob<KeepRooms>('../keeplive/open.ts')['../keeplive/open.ts'];

export interface KeepLiveDoor {
  /** This device can show it. */
  ready(): boolean;
  live(keep: KeepId, info: KeepOverview | null, zone: number | undefined, back: () => void): void;
  replay(week: string, keep: KeepId, back: () => void): void;
  tour(): void;
  /** Another view needs the screen: the lord isn't taken back to where he came from. */
  close(): void;
}

export function keepLiveDoor(shell: Shell): KeepLiveDoor | null {
  if (!load) return null;
  const { ui, session, view } = shell;
  let busy = false;
  let failed = false;
  let open: OpenView | null = null;
  let goBack = true;

  type Options = Omit<KeepViewOptions, 'host'>;
  async function show(make: (rooms: KeepRooms, options: KeepViewOptions) => OpenView | null, back = () => {}) {
    const { host } = shell;
    if (!load || !host || busy || shell.heldFrame || view.inputLocked) return;
    const options: Options = {
      makeFighter: (cls, kind, skin) => makeFighter(view, cls, kind, skin),
      onClose() {
        open = null;
        const returns = goBack;
        goBack = true;
        if (returns) back();
      },
    };
    busy = true;
    try {
      const rooms = await load();
      open = make(rooms, { ...options, host });
    } catch (error) {
      console.error(error);
      failed = true;
      shell.failView();
    } finally {
      busy = false;
    }
  }

  function close(): void {
    if (!open) return;
    goBack = false;
    open.close();
  }

  const door: KeepLiveDoor = {
    ready: () => !failed && !getLowGfx(),
    live(k, info, zone, back) {
      ui.track('replay', { k: 'keeplive' });
      const onKeep = (other: KeepId): void => {
        close();
        door.live(other, info, undefined, back);
      };
      const where = { k, info, onKeep, now: () => session.serverNow(), ...(zone !== undefined && { zone }) };
      void show((rooms, options) => {
        closeModal(ui);
        closeWindows();
        return rooms.openKeepLiveNet({ ...options, ...where });
      }, back);
    },
    async replay(week, keep, back) {
      ui.track('replay', { k: 'keeptape' });
      const tape = await load().then((rooms) => rooms.loadTape(week, keep));
      if (typeof tape === 'string') {
        ui.toast(t(`klv.rp.${tape === 'keep' ? 'none' : tape}`), 'err');
        return;
      }
      void show((rooms, options) => {
        closeModal(ui);
        closeWindows();
        return rooms.openKeepReplay({ ...options, track: tape });
      }, back);
    },
    tour: () => void show((rooms, options) => rooms.openKeepTour(options)),
    close,
  };
  return door;
}
