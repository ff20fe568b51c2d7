import type { CubeRoundResult } from '../../core/types/cube';
import { chestList } from './chests';
import { JOB } from './heroaim';
import { jobOf } from './heroes';
import { stormMoment } from './kit';
import type { ChestEntry, TowerView } from './types';
import type { CubeRealmView } from './view';

/** What a phase holds in store for a tower: its chests, who fetches them from the sky, and a stroke of lightning. */

/** Heroes take turns in leaping to the isles, builders first; -1 for chests on the ground. */
function hoppers(view: CubeRealmView, tower: TowerView, chests: readonly ChestEntry[]): number[] {
  const own = view.people.heroes.filter((fig) => fig.tower === tower && !tower.team.rest.includes(fig.id));
  const builds = own.filter((fig) => jobOf(view, fig, false) === JOB.build);
  const turn = [...builds, ...own.filter((fig) => !builds.includes(fig))];
  let next = 0;
  return chests.map(({ floats }) => (floats && turn.length > 0 ? (turn[next++ % turn.length]?.id ?? -1) : -1));
}

/** Looks at a tower's phase anew when it has changed; costs next to nothing otherwise. */
export function readSchedule(view: CubeRealmView, tower: TowerView, round: CubeRoundResult | null): void {
  const result = round?.t.find(({ id }) => id === tower.id);
  const key =
    round && result
      ? `${round.i}:${round.seed}:${result.ch}:${result.st ?? 0}:${result.f0}:${view.people.heroes.length}`
      : '';
  if (key === tower.scheduleKey) return;
  tower.scheduleKey = key;
  tower.chests = round && result && !round.night ? chestList(round.seed, result) : [];
  tower.chestSpots = tower.chests.map(() => null);
  tower.hoppers = hoppers(view, tower, tower.chests);
  tower.strikeAt = round && result?.st ? stormMoment(round.seed, tower.id) : -1;
}
