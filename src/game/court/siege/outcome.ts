/*
 * Sums up a siege from its state, whether it is over or not. Buildings give the share and the
 * stars. Units are told apart by their place in `u`: heroes first, then engines up to `nAtt`, then
 * guards.
 */
import { isScored } from '../../../core/tables/courtgrid';
import type { CourtSetup } from '../../../core/types/siege';
import { drainedShare } from './state';
import type { CourtOutcome, CourtState } from './types';

/**
 * The counter moves on only for a post that has a guard. With `nAtt` 3 and guard 1 of three
 * missing, guard 0 is read from unit 3 and guard 2 from unit 4.
 */
function fallenGuards({ u, nAtt }: CourtState, { layout, guards }: CourtSetup): number[] {
  let unit = nAtt;
  const down: number[] = [];
  for (const post of layout.posts) {
    if (guards[post.u] && u[unit++]?.out === 2) down.push(post.u);
  }
  return down;
}

/** What a siege has brought so far; `setup` is needed to name the guards. */
export function siegeOutcome(state: CourtState, setup?: CourtSetup): CourtOutcome {
  const { b, u, nHero, nAtt, sec } = state;
  const scored = b.filter(({ k }) => isScored(k));
  const fallen = scored.filter(({ dead }) => dead).length;
  // Without scored buildings the share is 0 instead of NaN.
  const pct = scored.length ? fallen / scored.length : 0;
  const hq = b.some(({ k, dead }) => k === 'hq' && dead);
  const heroes = u.slice(0, nHero);
  // Half the scored buildings, the hq and a full share bring a star each: 5 of 10 fallen, the hq
  // among them, makes 2.
  return {
    end: state.end,
    t: state.t,
    stars: (pct >= 0.5 ? 1 : 0) + (hq ? 1 : 0) + (pct >= 1 ? 1 : 0),
    pct,
    hq,
    fallen: heroes.filter(({ out, spec }) => out === 2 && !spec.mech).map(({ i }) => i),
    mech: heroes
      .filter(({ dep, spec }) => dep && spec.mech)
      .map(({ i, hp, mx }) => ({ u: i, f: Math.max(0, hp) / mx })),
    back: heroes.filter(({ out }) => out === 1).map(({ i }) => i),
    guardsDown: setup ? fallenGuards(state, setup) : [],
    share: { st: drainedShare(state), core: hq },
    bad: state.bad,
    breach: state.breach,
    secs: [sec.filter(({ dead }) => dead).length, sec.length],
    engDown: u.slice(nHero, nAtt).flatMap(({ out, spec }) => (out === 2 && spec.eng ? [spec.eng] : [])),
  };
}
