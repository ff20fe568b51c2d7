import { CUBE_GUARD_FOCUS, CUBE_KING_PHASES, cubeDay } from './record';
import {
  CUBE_CROWN_RANGED,
  CUBE_GUARD_CUT,
  CUBE_KING_STEPS,
  CUBE_KING_TIER,
  CUBE_NEAR_BONUS,
  CUBE_TORCH_BONUS,
  CUBE_TURRET_KING,
  CUBE_TURRET_POWER,
  CUBE_TURRET_SHAPE,
  CUBE_WAVE_GROWTH,
  cubeKingStartPhase,
  cubeSkyTier,
} from './round';
import { type CubeRoundInput, type CubeTeamInput, floorsOf, pickPower } from './tower';

/** The Square King's night, planned before the towers fight it: whom he pounds, and how fast he loses health. */

export interface KingPlan {
  /** Places of his targets among the teams, -1 for none. */
  target: number;
  second: number;
  /** Damage of a whole night by team, King phase and hero. */
  byHero: number[][][];
  /** The same of each team in all, of its turret, and by cutting down guards. */
  rate: number[][];
  turret: number[];
  guards: number[];
  /** Share of the night in each phase, and the first of them. */
  shares: number[];
  from: number;
}

const [, GUARDS, CROWN] = CUBE_KING_PHASES.keys();

/** The tallest tower but one; the earlier on a tie. */
function tallest(teams: readonly CubeTeamInput[], but = -1): number {
  let best = -1;
  teams.forEach((team, place) => {
    if (place === but) return;
    const chosen = teams[best];
    if (!chosen || floorsOf(team) > floorsOf(chosen)) best = place;
  });
  return best;
}

interface Rates {
  byHero: number[][];
  rate: number[];
  turret: number;
  guards: number;
}

function teamRates(input: CubeRoundInput, team: CubeTeamInput, focus: number, target: boolean): Rates {
  const tier = CUBE_KING_TIER[cubeSkyTier(floorsOf(team))] ?? 1;
  const crew = Math.max(team.h.length, 3);
  const gun = (CUBE_TURRET_POWER[team.df?.[0] ?? 0] ?? 0) * (CUBE_TURRET_SHAPE[team.sh] ?? 1);
  const turret = gun * tier * CUBE_TURRET_KING;
  let cutting = gun;
  for (const hero of team.h) if (!hero.rest) cutting += hero.r * pickPower(hero.w) * (hero.rg ? 1 : 2) * focus;
  cutting *= 1 + (CUBE_TORCH_BONUS[team.df?.[1] ?? 0] ?? 0);
  const pressure = crew * (1 + CUBE_WAVE_GROWTH * cubeDay(input.i));
  const guards = cutting > 0 ? (CUBE_GUARD_CUT * crew * cutting ** 2 * tier) / (cutting ** 2 + pressure ** 2) : 0;
  const byHero = CUBE_KING_PHASES.map((_, phase) =>
    team.h.map((hero) => {
      if (hero.rest) return 0;
      const near = target && !hero.rg ? CUBE_NEAR_BONUS : 1;
      const aim = phase === CROWN && hero.rg ? CUBE_CROWN_RANGED : 1;
      return hero.r * pickPower(hero.w) * tier * focus * near * aim;
    }),
  );
  const rate = byHero.map((heroes, phase) => {
    const sum = heroes.reduce((all, one) => all + one, 0);
    return sum + turret * (phase === CROWN ? CUBE_CROWN_RANGED : 1) + (phase === GUARDS ? guards : 0);
  });
  return { byHero, rate, turret, guards: guards };
}

/** Walks through the night, from phase to phase as his health sinks. */
function nightShares(rates: readonly number[], health: number, max: number, from: number): number[] {
  const d = [0, 0, 0];
  let left = 1;
  let hp = health;
  for (let phase = from; phase < d.length && left > 0; phase++) {
    const rate = rates[phase] ?? 0;
    const end = max * (CUBE_KING_STEPS[phase] ?? 0);
    const time = rate > 0 ? Math.max(0, hp - end) / rate : Number.POSITIVE_INFINITY;
    d[phase] = Math.min(time, left);
    left -= d[phase] ?? 0;
    hp = Math.min(hp, end);
  }
  return d;
}

export function cubeBossFight(input: CubeRoundInput, focus: (job: number) => number): KingPlan {
  const { t: teams, boss = 0, bm = 0, kt } = input;
  const seen = kt === undefined ? -1 : teams.findIndex(({ id }) => id === kt);
  const target = seen >= 0 ? seen : tallest(teams);
  const all = teams.map((team, place) => teamRates(input, team, focus(CUBE_GUARD_FOCUS), place === target));
  const max = Math.max(bm, boss);
  const from = cubeKingStartPhase(input.i, boss, max);
  const total = CUBE_KING_PHASES.map((_, phase) => all.reduce((sum, { rate }) => sum + (rate[phase] ?? 0), 0));
  return {
    target,
    second: tallest(teams, target),
    byHero: all.map(({ byHero }) => byHero),
    rate: all.map(({ rate }) => rate),
    turret: all.map(({ turret }) => turret),
    guards: all.map(({ guards }) => guards),
    shares: nightShares(total, boss, max, from),
    from,
  };
}
