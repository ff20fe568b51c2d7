import { moonScore } from '../../core/tables/moon';
import { call } from '../../net/api';
import type { MoonBoard } from '../../net/records/ranks';
import { enter } from '../../windows/doors';
import { EventRankWindow } from '../../windows/ranks/moon';
import { RankingsWindow } from '../../windows/ranks/rankings';
import type { UiWindow } from '../../windows/uitypes';
import type { Shell } from '../context';

/** What the rankings of the seasons and of the Crimson Moon ask for. */

async function askMoonBoard(): Promise<MoonBoard | null> {
  const board = await call('moonBoard');
  return board.err === undefined ? board : null;
}

export function rankings({ session, ui, watchId }: Shell): RankingsWindow & UiWindow {
  const ranks = new RankingsWindow({
    mp: true,
    now: () => session.serverNow(),
    season: () => session.news.last.season ?? null,
    request: (cat, reg, s) => session.rank(cat, reg, s),
    onAlly: (id) => enter(ui, 'social', (social) => social.openProfile(id)),
    ...(watchId === null && {
      neigh: {
        get: () => session.news.last.neigh ?? null,
        ask: () => void session.neighAsk(),
        go(id: number) {
          ranks.close();
          ui.windows.world.open({ city: id });
        },
      },
    }),
  });
  session.listen('season', () => ranks.onSeason());
  session.listen('rank', (table) => ranks.onRank(table));
  session.listen('neigh', () => ranks.onNeigh());
  return ranks;
}

export function moonRanking({ session, root }: Shell): EventRankWindow {
  const now = (): number => session.serverNow();
  return new EventRankWindow({ mp: true, now, mine: () => moonScore(root, now()), request: askMoonBoard });
}
