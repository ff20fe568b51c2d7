import type { Room } from '../../art/drawing/room';
import { makeFighter } from '../../city/heroes/fighter';
import { t } from '../../core/i18n';
import type { KeepId } from '../../core/tables/keep';
import type { KeepShell } from '../../modes/keep/open';
import { call } from '../../net/api';
import type { KeepOverview } from '../../net/records/keep';
import { getLowGfx } from '../../settings/gfx';
import type { Shell } from '../context';

/** The ways into the war for the Sky Keeps in 3D: as it happens, from its tape, and as a sample battle. */

type Rooms = typeof import('../../modes/keep/open');
type Make = (options: KeepShell) => Room;

interface KeepLiveDoor {
  /** This device can show it. */
  ready(): boolean;
  /** `card`: what can be ordered at that zone is open. */
  live(keep: KeepId, info: KeepOverview | null, zone: number | undefined, back: () => void, card?: boolean): void;
  replay(week: string, keep: KeepId, back: () => void): void;
  tour(back?: () => void): void;
  /** Another view needs the screen: the lord isn't taken back to where he came from. */
  close(): void;
}

/** How the war stands now. A map may have read it long ago: all that came since would be told as if it happened now. */
async function standing(known: KeepOverview | null): Promise<KeepOverview | null> {
  const info = await call('fetchKeepInfo');
  return info.err === undefined ? info : known;
}

/** `panel` is what the player orders the war with; it stands beside the picture. */
export function keepLiveDoor(shell: Shell, panel: () => KeepShell['panel']): KeepLiveDoor {
  const { ui, session, view, stage } = shell;
  let failed = false;
  /** Where the lord who is in it came from. */
  let goBack: (() => void) | null = null;

  /** Loads the war and what `prepare` needs of it. */
  async function show(prepare: (rooms: Rooms) => Promise<Make | null>, back = () => {}): Promise<void> {
    const load = async (): Promise<Make | null> => {
      try {
        const [rooms, { planTowns }] = await Promise.all([
          import('../../modes/keep/open'),
          import('../../modes/skymap/townplan'),
        ]);
        const [make] = await Promise.all([prepare(rooms), planTowns()]);
        return make;
      } catch (error) {
        failed = true;
        throw error;
      }
    };
    await stage.open(load, (make, host) => {
      const room = make({
        host,
        me: session.news.last.war?.me ?? 0,
        ally: session.news.last.ally?.ally?.tag ?? '',
        makeFighter: (cls, kind, skin) => makeFighter(view, cls, kind, skin),
        onClose(broken) {
          failed ||= broken;
          const returns = goBack;
          goBack = null;
          returns?.();
        },
      });
      goBack = back;
      return room;
    });
  }

  function close(): void {
    if (!goBack) return;
    goBack = null;
    stage.leave();
  }

  const door: KeepLiveDoor = {
    ready: () => !failed && !getLowGfx(),
    live(k, info, zone, back, card = false) {
      ui.track('replay', { k: 'keeplive' });
      const onKeep = (other: KeepId): void => {
        close();
        door.live(other, info, undefined, back);
      };
      const where = { k, onKeep, now: () => session.serverNow(), card, ...(zone !== undefined && { zone }) };
      void show(async (rooms) => {
        const beside = panel();
        const fresh = await standing(info);
        return (options) =>
          rooms.openKeepLiveNet({ ...options, ...where, info: fresh, ...(beside && { panel: beside }) });
      }, back);
    },
    replay(week, keep, back) {
      ui.track('replay', { k: 'keeptape' });
      void show(async (rooms) => {
        const tape = await rooms.loadTape(week, keep);
        if (typeof tape !== 'string') return (options) => rooms.openKeepReplay({ ...options, track: tape });
        ui.toast(t(`klv.rp.${tape === 'keep' ? 'none' : tape}`), 'err');
        return null;
      }, back);
    },
    tour: (back) => void show((rooms) => rooms.loadKeepTour(), back),
    close,
  };
  return door;
}
