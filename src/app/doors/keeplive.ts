import { makeFighter } from '../../city/heroes/fighter';
import { t } from '../../core/i18n';
import type { KeepId } from '../../core/tables/keep';
import type { KeepOverview } from '../../net/records/keep';
import { getLowGfx } from '../../settings/gfx';
import { closeModal } from '../../windows/dialogs/frame';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';

/** The ways into the war for the Sky Keeps in 3D: as it happens, from its tape, and as a sample battle. */

type Rooms = typeof import('../../modes/keep/open');
type Options = Parameters<Rooms['openKeepTour']>[0];
type OpenView = Awaited<ReturnType<Rooms['openKeepTour']>>;

interface KeepLiveDoor {
  /** This device can show it. */
  ready(): boolean;
  live(keep: KeepId, info: KeepOverview | null, zone: number | undefined, back: () => void): void;
  replay(week: string, keep: KeepId, back: () => void): void;
  tour(): void;
  /** Another view needs the screen: the lord isn't taken back to where he came from. */
  close(): void;
}

/** `panel` is what the player orders the war with; it stands beside the picture. */
export function keepLiveDoor(shell: Shell, panel: () => Options['panel']): KeepLiveDoor {
  const { ui, session, view } = shell;
  let busy = false;
  let failed = false;
  let open: OpenView | null = null;
  let goBack = true;

  type Opened = OpenView | null;
  async function show(make: (rooms: Rooms, options: Options) => Opened | Promise<Opened>, back = () => {}) {
    const { host } = shell;
    if (!host || busy || shell.heldFrame || view.inputLocked) return;
    const options: Omit<Options, 'host'> = {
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
      const rooms = await import('../../modes/keep/open');
      open = await make(rooms, { ...options, host });
      await open?.ready;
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
        const beside = panel();
        return rooms.openKeepLiveNet({ ...options, ...where, ...(beside && { panel: beside }) });
      }, back);
    },
    replay(week, keep, back) {
      ui.track('replay', { k: 'keeptape' });
      void show(async (rooms, options) => {
        const tape = await rooms.loadTape(week, keep);
        if (typeof tape === 'string') {
          ui.toast(t(`klv.rp.${tape === 'keep' ? 'none' : tape}`), 'err');
          return null;
        }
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
