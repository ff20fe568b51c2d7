import { cubeEventOf, cubePhaseAt } from '../../../src/game/cube/record';
import { callerOf, ROUTES, sendJson } from '../../http';
import type { Play } from '../play';

/** The tallest towers of the Cube Realm, among the cities of the latest event. */

const MOST = 10;

export function openCubeRank(play: Play): void {
  ROUTES.set('/api/kup/top', (req, res) => {
    const who = callerOf(req);
    if (!who) return sendJson(res, { err: 'auth' }, 401);
    const runs = play.towns
      .cards()
      .flatMap(({ id, name, cube }) => (cube && cube.pts > 0 ? [{ id, name, ...cube }] : []));
    // A city may speak of events that have never been.
    const known = cubeEventOf(cubePhaseAt(Date.now()).p);
    const latest = Math.max(...runs.flatMap(({ e }) => (e <= known ? e : [])));
    const table = runs.filter(({ e }) => e === latest).sort((a, b) => b.best - a.best || b.pts - a.pts || a.id - b.id);
    const rank = table.findIndex(({ id }) => id === who.id);
    const own = table[rank];
    sendJson(res, {
      rows: table.slice(0, MOST).map(({ name, best, pts, boss }) => ({ name, best, pts, boss })),
      me: own ? { rank: rank + 1, best: own.best, pts: own.pts } : null,
    });
  });
}
