import { server } from '../../net/address';
import { credentials } from '../../net/credentials';
import { cubeClock } from '../../net/cubeclock';
import type { Shell } from '../context';

/** The way into the Cube Realm: to the city's own towers, or on a tour. */

export function wireCubeRealm({ ui, session, stage, root }: Shell): void {
  const now = (): number => cubeClock(session.serverNow());
  ui.windows.cube.watch = (demo = false) =>
    void stage.open(
      async () => {
        const { loadIsland, openKupView } = await import('../../modes/cube/open');
        const built = await loadIsland();
        const tour = demo && (await (await import('../../modes/cube/tourcity')).guidedTour(now()));
        // Its gate stands in the home city, also for whoever hears of it in the other one.
        return {
          openKupView,
          city: { ...(tour ? { ...tour, demo } : { s: () => root, now, visit: ui.watching !== null }), built },
        };
      },
      ({ openKupView, city }, host) => openKupView({ ...city, host }),
    );
}

/** The tallest towers of the Cube Realm; nothing when the server can't be reached. */
export async function askCubeTop(): Promise<unknown> {
  try {
    const headers = { authorization: `Bearer ${credentials.token}` };
    const response = await fetch(`${server.base}/api/kup/top`, { headers });
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}
