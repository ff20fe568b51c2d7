import { cubeClock } from '../../net/clock';
import type { Shell } from '../context';
import { valeLoads } from './vale';

/** The way into the Cube Realm: to the city's own towers, or on a tour. */

export function wireCubeRealm(shell: Shell): void {
  const { ui, view, session } = shell;
  let busy = false;

  async function open(demo: boolean): Promise<void> {
    const { host } = shell;
    if (!host || shell.heldFrame || busy || valeLoads() || view.inputLocked) return;
    busy = true;
    try {
      const now = (): number => cubeClock(session.serverNow());
      const { openKupView } = await import('../../modes/cube/kupview');
      if (demo) {
        const { guidedTour } = await import('../../modes/cube/tourcity');
        openKupView({ ...guidedTour(now()), demo, host });
      } else {
        openKupView({ s: () => shell.shownCity, now, host });
      }
    } catch (error) {
      console.error(error);
      shell.failView();
    } finally {
      busy = false;
    }
  }
  ui.windows.cube.watch = (demo = false) => void open(demo);
}
