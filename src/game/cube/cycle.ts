import { inWords, NUM_LOCALE, t } from '../../core/i18n';
import { mulberry32 } from '../../core/rand';
import { heroMaxHp } from '../../core/state/hero';
import { leavesFor } from '../../core/tables/errands';
import type { City } from '../../core/types/city';
import type { CubeRun } from '../../core/types/cube';
import type { Hero } from '../../core/types/hero';
import { heroAvailable } from '../heroes/roster';
import { outRefusal, wantedBy } from '../heroes/wanted';
import { insideWalls } from '../land/obstacles';
import { CUBE_GOALS, CUBE_MAX_FLOORS, CUBE_RARES, RARE_GIFTS } from './record';
import { CUBE_RED_WAVE } from './round';

/** What an event brings on which day, what its heroes buy, and who volunteers. */

/** Share of the treasury that the incentive for one job costs each phase, and the least it costs. */
const CUBE_FOCUS_SHARE = 0.005;
const FOCUS_FEE_MIN = 200;
export const cubeFocusFee = ({ treasury }: City): number =>
  Math.max(FOCUS_FEE_MIN, Math.floor(Math.max(0, treasury) * CUBE_FOCUS_SHARE));

/** Hero points by pickaxe tier. */
export const CUBE_PICK_PRICE = [0, 30, 80, 180, 350, 600] as const;
/** Hero points by kind and level of a defence. */
export const CUBE_DEFENCE_PRICE = [
  [0, 60, 140, 300],
  [0, 40, 100, 220],
  [0, 50, 120, 260],
] as const;

/** Medals for a goal that is met. */
export const GOAL_MEDALS = 3;

/** Hero points for holding out against the Square King, and for the Falling Star. */
export const HOLD_POINTS = 30;
export const STAR_POINTS = 30;
/** For everybody at a whole bridge whose two towers came through the night. */
export const BRIDGE_POINTS = 10;

type GoalRun = Pick<CubeRun, 'e' | 't' | 'log'>;

/** Building takes room on the towers, and a night without a scratch those who have had one before. */
function canMeet({ t: teams, log }: GoalRun, goal: number, day: number): boolean {
  switch (CUBE_GOALS[goal]) {
    case 'up': {
      const room = teams.reduce((sum, { fl }) => sum + CUBE_MAX_FLOORS - fl, 0);
      return room >= cubeGoalTarget(goal, teams.length, day);
    }
    case 'clean':
      return log.some(({ t: results }) => results.some(({ cl }) => cl));
    default:
      return true;
  }
}

/** Of three goals, one of them always for the night, those that can be met. */
export function cubeGoalsOffered(run: GoalRun, day: number): number[] {
  const first = (3 * run.e + day) % CUBE_GOALS.length;
  return [0, 1, 3]
    .map((step) => (first + step) % CUBE_GOALS.length)
    .filter((goal) => canMeet(run, goal, day))
    .sort((a, b) => a - b);
}

/** What a goal asks for if it is chosen now; the first team may still be on its way. */
export const cubeGoalAsked = ({ t: teams }: Pick<CubeRun, 't'>, goal: number, day: number): number =>
  cubeGoalTarget(goal, Math.max(1, teams.length), day);

export function cubeGoalTarget(goal: number, teams: number, day: number): number {
  switch (CUBE_GOALS[goal]) {
    case 'clean':
      return Math.ceil(teams / 2);
    case 'kills':
      return teams * (8 + Math.floor(day / 2));
    case 'safe':
      return 0;
    default:
      return teams;
  }
}

/** The quarter of the event, six hours long, for each of `CUBE_RARES`: the Sky Caravan comes while its buyers are awake. */
const RARE_QUARTERS = [0, 2, 3, 1] as const;

/** The phases of an event's four rare happenings; the Crimson Night is a night, the others are days. */
export function cubeRareOf(event: number): { i: number; k: number }[] {
  return CUBE_RARES.map((kind, k) => {
    const day = Math.floor(8 * mulberry32(4 * event + k)());
    return { i: 18 * (RARE_QUARTERS[k] ?? 0) + 2 + 2 * day + (kind === 'red' ? 1 : 0), k };
  });
}

/** What a rare happening does, in a few words. */
export const rareTip = (kind: (typeof CUBE_RARES)[number]) =>
  t(`kup.rare.${kind}Tip`, {
    chests: RARE_GIFTS.chests,
    points: RARE_GIFTS.points,
    floors: inWords(RARE_GIFTS.floors),
    wave: CUBE_RED_WAVE.toLocaleString(NUM_LOCALE),
    p: STAR_POINTS,
  });

// Volunteers

export const CUBE_MIN_LEVEL = 5;
export const CUBE_MIN_HP = 0.5;

function isFreeInTown(hero: Hero): boolean {
  if (hero.state !== 'town' && hero.state !== 'moving' && hero.state !== 'busy') return false;
  return heroAvailable(hero) && leavesFor('cube', hero.goal) && insideWalls(hero.x, hero.z);
}

/** `alone`: his lord is away, and whoever marches on the city waits for him. Only the end of an Age keeps a hero at home then. */
export function cubeCanVolunteer(city: City, hero: Hero, alone = false): boolean {
  if (hero.level < CUBE_MIN_LEVEL || hero.griefTime > 0 || !isFreeInTown(hero)) return false;
  if (alone ? outRefusal(city) : wantedBy(city, hero)) return false;
  const run = city.kup?.run;
  if (run?.wait.includes(hero.id) || run?.t.some(({ h }) => h.includes(hero.id))) return false;
  return hero.hp >= CUBE_MIN_HP * heroMaxHp(city, hero);
}
