import type { CubeRoundResult } from '../../core/types/cube';
import { chestList } from './chests';
import { JOB } from './heroaim';
import { jobOf } from './heroes';
import { stormMoment } from './kit';
import type { ChestEntry, CubeRealmView, TowerView } from './types';

/** What a phase holds in store for a tower: its chests, who fetches them from the sky, and a stroke of lightning. */

/** Heroes take turns in leaping to the isles, builders first; -1 for chests on the ground. */
function hoppers(view: CubeRealmView, tv: TowerView, chests: readonly ChestEntry[]): number[] {
  const own = view.heroes.filter((fig) => fig.tv === tv && !tv.team.rest.includes(fig.id));
  const builds = own.filter((fig) => jobOf(view, fig, false) === JOB.build);
  const turn = [...builds, ...own.filter((fig) => !builds.includes(fig))];
  let next = 0;
  return chests.map(({ fl }) => (fl && turn.length > 0 ? (turn[next++ % turn.length]?.id ?? -1) : -1));
}

/** Looks at a tower's phase anew when it has changed; costs next to nothing otherwise. */
export function evFor(view: CubeRealmView, tv: TowerView, round: CubeRoundResult | null): void {
  const result = round?.t.find(({ id }) => id === tv.id);
  const key =
    round && result ? `${round.i}:${round.seed}:${result.ch}:${result.st ?? 0}:${result.f0}:${view.heroes.length}` : '';
  if (key === tv.evKey) return;
  tv.evKey = key;
  tv.ch = round && result && !round.night ? chestList(round.seed, result) : [];
  tv.chPos = tv.ch.map(() => null);
  tv.hop = hoppers(view, tv, tv.ch);
  tv.stU = round && result?.st ? stormMoment(round.seed, tv.id) : -1;
}
