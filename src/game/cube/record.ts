import { t } from '../../core/i18n';
import { polarPoint } from '../../core/map/layout';
import { rand } from '../../core/rand';
import { counted, said, spoken, type Words } from '../../core/said';
import { hallLevel, isRealm, livingHeroes } from '../../core/state/city';
import { type Line, line } from '../../core/state/log';
import type { City } from '../../core/types/city';
import type { CubeRun, CubeState, CubeTeam } from '../../core/types/cube';
import type { Hero } from '../../core/types/hero';
import { outRefusal } from '../heroes/wanted';

/**
 * The Cube Realm's words, calendar and prices. Once a week its gate stands open for 72 phases, a day and a night in turn;
 * records keep jobs, materials, defences and the like as places in these tables, so their order never changes.
 */

export const CUBE_JOBS = ['gather', 'dig', 'build', 'guard'] as const;
export const CUBE_MATERIALS = ['wood', 'stone', 'iron', 'crystal', 'sky'] as const;
export const CUBE_DEFENCES = ['tur', 'torch', 'spike'] as const;
export const CUBE_PICKS = ['none', 'wood', 'stone', 'iron', 'crystal', 'sky'] as const;
export const CUBE_SHAPES = ['tower', 'spiral', 'castle'] as const;
export const CUBE_GOALS = ['up', 'chest', 'clean', 'kills', 'safe'] as const;
/** Goals that count in the night after their day. */
export const CUBE_NIGHT_GOALS: readonly number[] = [2, 3, 4];
export const CUBE_RARES = ['gold', 'red', 'star', 'caravan'] as const;
export const CUBE_TRAITS = ['normal', 'brave', 'greedy', 'cautious', 'loyal'] as const;
export const CUBE_KING_PHASES = ['land', 'guard', 'crown'] as const;

// Towers

export const CUBE_MAX_FLOORS = 30;
/** First floor of each sky tier: ground, treetops, clouds, sky isles, star floor. */
export const CUBE_TIER_FLOORS = [0, 6, 12, 18, 24] as const;
/** Bridges begin among the clouds. */
export const CLOUD_FLOOR = 12;
/** Cubes across, by shape. */
export const TOWER_WIDTHS = [5, 5, 9] as const;
/** Depth from which a material can be dug; wood grows above. */
export const PIT_DEPTHS = [0, 0, 8, 20, 40] as const;
export const CUBE_TEAM_NAMES = 30;
export const CUBE_PATTERNS = 6;

// Prices, in points of the city's pool or in medals

/** By the tier to unlock. */
export const CUBE_SMITH_PRICE = [0, 60, 150, 300, 500, 800] as const;
/** By the level the Foundation Stone has. */
export const CUBE_WARD_PRICE = [80, 150, 250, 400, 600] as const;
/** By the level the schema has. */
export const CUBE_SCHEMA_PRICE = [100, 200, 350] as const;
export const CUBE_BRIDGE_PRICE = 250;
export const CUBE_WARD_MAX = CUBE_WARD_PRICE.length;
export const CUBE_SCHEMA_MAX = CUBE_SCHEMA_PRICE.length;

export interface CubeLook {
  readonly id: string;
  readonly k: 'pal' | 'pk';
  readonly cost: number;
  /** Only the Sky Caravan sells it. */
  readonly kv?: true;
}
export const CUBE_LOOKS: readonly CubeLook[] = [
  { id: 'pal.ice', k: 'pal', cost: 20 },
  { id: 'pal.obsidian', k: 'pal', cost: 30 },
  { id: 'pal.gold', k: 'pal', cost: 50 },
  { id: 'pk.candy', k: 'pk', cost: 10 },
  { id: 'pk.bone', k: 'pk', cost: 15 },
  { id: 'pk.crystal', k: 'pk', cost: 25 },
  { id: 'pk.star', k: 'pk', cost: 40, kv: true },
];
/** Cosmetics for the city. */
export const CUBE_MEDAL_SHOP = [
  { id: 'keep.cube', cost: 60 },
  { id: 'icon.cube', cost: 25 },
  { id: 'hero.cube', cost: 40 },
] as const;

// The calendar

export const PHASE_MS = 1_200_000;
export const CUBE_WEEK_PHASES = 504;
/** Place of the guards among the lord's focuses. */
export const CUBE_GUARD_FOCUS = 3;
export const CUBE_PHASES = 72;
export const CUBE_DAYS = CUBE_PHASES / 2;
/** The Square King comes in the last three nights. */
export const CUBE_KING_NIGHTS: readonly number[] = [67, 69, 71];
/** When event 0 began, on the event clock. */
const FIRST_PHASE = 194_400_000;

export const cubePhaseNumber = (ms: number): number => Math.floor((ms - FIRST_PHASE) / PHASE_MS);
export const cubePhaseStart = (phase: number): number => FIRST_PHASE + phase * PHASE_MS;
export const cubeEventOf = (phase: number): number => Math.floor(phase / CUBE_WEEK_PHASES);
/** A phase's place in its week; below 72 the event runs. */
export const phaseIndex = (phase: number): number => phase - CUBE_WEEK_PHASES * cubeEventOf(phase);
export const cubeRealmOpen = (phase: number): boolean => phaseIndex(phase) < CUBE_PHASES;

interface CubePhase {
  open: boolean;
  /** When the next event begins, while the gate is closed. */
  start?: number;
  /** When the running one ends. */
  end?: number;
  p: number;
  i: number;
}

export function cubePhaseAt(ms: number): CubePhase {
  const p = cubePhaseNumber(ms);
  const i = phaseIndex(p);
  const open = i < CUBE_PHASES;
  const first = p - i;
  return open
    ? { open, end: cubePhaseStart(first + CUBE_PHASES), p, i }
    : { open, start: cubePhaseStart(first + CUBE_WEEK_PHASES), p, i };
}

export const cubeIsNight = (i: number): boolean => i % 2 === 1;
/** The day of a phase, from 0; a night has its day's number. */
export const cubeDay = (i: number): number => Math.floor(i / 2);
export const cubeIsKingNight = (i: number): boolean => CUBE_KING_NIGHTS.includes(i);
/** The Square King is abroad in this phase; whoever has felled him is rid of him. */
export const kingComes = (run: Pick<CubeRun, 'boss'> | undefined, i: number): boolean =>
  cubeIsKingNight(i) && !(run?.boss && run.boss.hp <= 0);
/** The King's eye chooses a tower on the day before he comes. */
export const isEyeDay = (i: number): boolean => cubeIsKingNight(i + 1);

// The record

/** The event draws from a generator of its own, never from the city's. */
export const cubeRand = (kup: CubeState): number => rand(kup);

export const blankCube = (rng = 0): CubeState => ({
  rng,
  hi: -1,
  q: -1,
  foc: -1,
  wt: 0,
  ward: 0,
  pool: 0,
  nis: 0,
  best: 0,
  n: 0,
  last: [],
});

/** The city's record, made at its first use. */
export function cubeState(city: City): CubeState {
  city.kup ??= blankCube((city.rng ^ 0x5c0be5ed) | 0);
  return city.kup;
}

/** The spike trap's first level needs no schema. */
export const CUBE_FREE_LEVEL = [0, 0, 1] as const;
export const cubeSchemaLevel = (sc: readonly number[] | undefined, kind: number): number =>
  sc?.[kind] || (CUBE_FREE_LEVEL[kind] ?? 0);

/** Shares of the King's health that earn medals. */
export const CUBE_BOSS_TIERS = [0.1, 0.25, 0.5, 0.75, 1] as const;
export const cubeBossDealt = ({ boss }: Pick<CubeRun, 'boss'>): number => (boss ? 1 - boss.hp / boss.max : 0);
export const cubeBossTier = (dealt: number): number => CUBE_BOSS_TIERS.filter((step) => dealt >= step).length;

/** The Sky Caravan is in the shop this phase. */
export const caravanHere = (city: City): boolean => city.kup?.run?.cur?.rare === CUBE_RARES.indexOf('caravan');

// Who may go

export const CUBE_MIN_TEAM = 3;
export const CUBE_MAX_TEAM = 5;
export const CUBE_AUTO_SHARE = 0.25;
export const CUBE_QUOTA_SHARE = 0.5;
export const CUBE_KEEP_LEVEL = 4;
export const CUBE_MIN_HEROES = 6;

const shareOfHeroes = (city: City, share: number): number =>
  Math.max(CUBE_MIN_TEAM, Math.floor(share * livingHeroes(city)));
export const cubeQuotaMax = (city: City): number => shareOfHeroes(city, CUBE_QUOTA_SHARE);

/** How many heroes may be inside. */
export function cubeQuota(city: City): number {
  const q = city.kup?.q ?? -1;
  return Math.min(cubeQuotaMax(city), q < 0 ? shareOfHeroes(city, CUBE_AUTO_SHARE) : q);
}

/** How many may stay: as many as the lord himself has set, for the automatic quota calls nobody home. Before a New Age all go. */
export function cubeLimit(city: City): number {
  const q = outRefusal(city) ? 0 : (city.kup?.q ?? -1);
  return q >= 0 ? q : Number.POSITIVE_INFINITY;
}

export const cubeAllowed = (city: City): boolean =>
  hallLevel(city) >= CUBE_KEEP_LEVEL && livingHeroes(city) >= CUBE_MIN_HEROES;

export const cubeGateShown = (city: City): boolean => !isRealm(city);
export function cubeGateSpot(_city: City): { x: number; z: number } {
  const [x, z] = polarPoint(70, 210);
  return { x, z };
}

function heroesNamed(city: City, ids: ReadonlySet<number>): Hero[] {
  return ids.size > 0 ? city.heroes.filter(({ id }) => ids.has(id)) : [];
}

const teamHeroes = (run: CubeRun | undefined): number[] => run?.t.flatMap(({ h }) => h) ?? [];

/** The heroes in the teams, and the ones still waiting for one; the quota counts them all. */
export function cubeHeroesInside(city: City): Hero[] {
  const run = city.kup?.run;
  return heroesNamed(city, new Set([...teamHeroes(run), ...(run?.wait ?? [])]));
}

// Names

export const cubeTeamCodeName = (name: number) => t(`kups.tn.${name}`);
export const cubeTeamCalled = (run: Pick<CubeRun, 't'>, team: CubeTeam): Words =>
  team.nm === undefined ? said('kup.team', { n: run.t.indexOf(team) + 1 }) : said(`kups.tn.${team.nm}`);
export const cubeTeamLabel = (run: Pick<CubeRun, 't'>, team: CubeTeam) => spoken(cubeTeamCalled(run, team));
/** What rare happenings multiply: chests in a Golden Rain, points in a Crimson Night; a star brings material for so many floors. */
export const RARE_GIFTS = { chests: 3, points: 2, floors: 2 } as const;
export const rareWords = (): Readonly<Record<'chests' | 'floors', Words>> => ({
  chests: said('game.count.times', { n: counted(RARE_GIFTS.chests) }),
  floors: counted(RARE_GIFTS.floors),
});
/** What is told when one of `CUBE_RARES` begins. */
export const cubeRareNews = (rare: number): Line =>
  line(`kups.log.rare.${CUBE_RARES[rare] ?? CUBE_RARES[0]}`, { m: PHASE_MS / 60_000, ...rareWords() });
export const cubeGoalCalled = (goal: number, n: number): Words => said(`kup.goal.${CUBE_GOALS[goal]}`, { n });
export const cubeGoalLabel = (goal: number, n: number) => spoken(cubeGoalCalled(goal, n));
export const cubeDefenceCalled = (kind: number): Words => said(`kups.def.${CUBE_DEFENCES[kind]}`);
export const cubeDefenceName = (kind: number) => spoken(cubeDefenceCalled(kind));
/** The day that a goal picked now is for; 36 or more when none is left. */
export const cubeGoalDay = ({ i }: Pick<CubeRun, 'i'>): number => cubeDay(i) + 1;
