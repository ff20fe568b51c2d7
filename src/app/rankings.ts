import { moonScore } from '../core/moon';
import { server } from '../net/address';
import { call } from '../net/api';
import { credentials } from '../net/credentials';
import type { MoonBoard } from '../net/records/ranks';
import { closeModal } from '../panels/dialogs/frame';
import { EventRankWindow } from '../panels/rank/moon';
import { RankingsWindow } from '../panels/rank/rankings';
import type { Shell } from './context';

/** The rankings of the seasons and of the Crimson Moon, and what opens them. */

async function askMoonBoard(): Promise<MoonBoard | null> {
  const board = await call('moonBoard');
  return board.err === undefined ? board : null;
}

/** The tallest towers of the Cube Realm; nothing when the server can't be reached. */
async function askCubeTop(): Promise<unknown> {
  try {
    const headers = { authorization: `Bearer ${credentials.token}` };
    const response = await fetch(`${server.base}/api/kup/top`, { headers });
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}

export function wireRankings({ session, ui, root, watchId }: Shell): void {
  const now = (): number => session.serverNow();
  const ranks = new RankingsWindow({
    mp: true,
    now,
    season: () => session.news.last.season ?? null,
    request: (cat, reg, s) => session.rank(cat, reg, s),
    ...(watchId === null && {
      neigh: {
        get: () => session.news.last.neigh ?? null,
        ask: () => void session.neighAsk(),
        go(id: number) {
          ranks.close();
          ui.onWorld?.({ city: id });
        },
      },
    }),
  });
  const moon = new EventRankWindow({ mp: true, now, mine: () => moonScore(root, now()), request: askMoonBoard });
  ui.onRanks = () => ranks.open();
  ui.onNeigh = () => {
    closeModal(ui);
    ranks.open('neigh', document.getElementById('world') !== null);
  };
  ui.onMoonRank = () => moon.open();
  if (watchId === null) ui.kup = { top: askCubeTop };
  session.listen('season', () => ranks.onSeason());
  session.listen('rank', (table) => ranks.onRank(table));
  session.listen('neigh', () => ranks.onNeigh());
}
