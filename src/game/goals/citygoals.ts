import { rootOf } from '../../core/formulas/formulas';
import { heroPower } from '../../core/formulas/heropower';
import { steadyIncome } from '../../core/formulas/income';
import { capital, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { counted, said, spoken, type Values, type Words } from '../../core/said';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { BuildingId } from '../../core/tables/buildings';
import { FINE_TIER, forgeMats, forgeMaxTier, PARAGON_TIER } from '../../core/tables/materials';
import { PARAGON_MATS, PLUS_SAFE, REALM_HALL_LEVEL, RUNE_SMITH, RUNES_MAX, WARP_LEY } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { canHave } from '../hunt/outgrown';

/** What a lord is after once he has learned the ropes: the New Realm's goals, goals without end, and the sky steps. */

/** What a goal asks for: by this its lord is led to it, and reads what it waits for. */
export type Aim =
  | { readonly k: 'build'; readonly kind: BuildingId }
  | { readonly k: 'people'; readonly n: number }
  /** That of one land, or whoever comes next. */
  | { readonly k: 'boss'; readonly z?: number }
  /** The next level of the one, the next to be explored of the other. */
  | { readonly k: 'castle' | 'land' }
  | { readonly k: 'settlers' | 'arena' | 'giant' | 'siege' | 'project' | 'missions' }
  /** A hero with all his runes; more runes for everybody; a piece that only the workshop makes; the best weapon there is. */
  | { readonly k: 'champion' | 'runes' | 'forge' | 'paragon' }
  /** What comes by itself, and where that is seen. */
  | { readonly k: 'comes'; readonly at: 'heroes' | 'hunt' | BuildingId };

export interface CityGoal {
  readonly id: string;
  readonly aim: Aim;
  readonly text: string;
  /** The same, to be kept. */
  readonly words: Words;
  readonly hint: string;
  readonly reward: number;
}

/** The goal that the city shows; one that counts also tells how far it has come. */
export interface ShownGoal extends Omit<CityGoal, 'words' | 'aim'> {
  readonly prog?: readonly [done: number, step: number];
  readonly endless?: true;
}

type Task = Pick<CityGoal, 'text' | 'words'>;
export function task(key: string, values: Values): Task {
  const words = said(key, values);
  return { text: capital(spoken(words)), words };
}

/** From here on a home city has no goals any more. */
export const GOALS_CLOSED = 999;

function payGoal(city: City, text: Words, reward: number): void {
  city.treasury += reward;
  pushLog(city, line('game.quests.done', { text, reward }), 'good');
}

// The New Realm

interface RealmGoal extends CityGoal {
  readonly done: (city: City) => boolean;
  readonly count?: { readonly n: number; readonly of: (city: City) => number };
}

const goal = (id: string, reward: number, aim: Aim, done: RealmGoal['done'], n: Words = 0): RealmGoal => ({
  id,
  aim,
  ...task(`goals.r.${id}.text`, { n }),
  hint: t(`goals.r.${id}.hint`, {
    hall: REALM_HALL_LEVEL[id],
    safe: PLUS_SAFE,
    lodge: REALM_HALL_LEVEL['merc'],
    ley: WARP_LEY,
  }),
  reward,
  done,
});
const builds = (kind: BuildingId, reward: number) =>
  goal(kind, reward, { k: 'build', kind }, (city) => buildingLevel(city, kind) > 0);
const raises = (level: number, reward: number) =>
  goal(`hall${level}`, reward, { k: 'castle' }, (city) => hallLevel(city) >= level, level);
const opens = (zones: number, reward: number) =>
  goal(
    `zone${zones}`,
    reward,
    { k: 'land' },
    (city) => city.zones.slice(0, zones).every(({ unlocked }) => unlocked),
    counted(zones),
  );
const counts = (id: string, n: number, reward: number, aim: Aim, of: (city: City) => number): RealmGoal => ({
  ...goal(id, reward, aim, (city) => of(city) >= n, n),
  count: { n, of },
});

const forgings = ({ forged = {} }: City): number => Object.values(forged).reduce((sum, n) => sum + n, 0);

/** Heroes with whom a second city begins to live. */
export const SETTLERS = 8;
/** So many it still lacks, or lacks again: whoever has left it is missed like one who never came. */
export const settlersMissing = ({ totals, heroes, inbox = [] }: City): number =>
  Math.max(0, SETTLERS - Math.min(totals.arrived, heroes.length) - inbox.length);

/** In the order in which they are shown: `rq` of the city is the place of the current one. */
export const REALM_GOALS: readonly RealmGoal[] = [
  counts('heroes', SETTLERS, 200_000, { k: 'settlers' }, ({ totals }) => totals.arrived),
  builds('school', 200_000),
  builds('bastion', 250_000),
  raises(2, 300_000),
  builds('motel', 300_000),
  opens(2, 400_000),
  builds('anvil', 400_000),
  raises(4, 600_000),
  builds('workshop', 600_000),
  goal('boss', 800_000, { k: 'boss' }, ({ totals }) => totals.bosses > 0),
  builds('warhall', 800_000),
  goal('siege', 1_000_000, { k: 'siege' }, ({ siege }) => (siege?.won ?? 0) > 0),
  opens(4, 1_500_000),
  raises(6, 2_000_000),
  raises(7, 3_000_000),
  builds('lookout', 3_000_000),
  counts('boss10', 10, 4_000_000, { k: 'boss' }, ({ totals }) => totals.bosses),
  opens(6, 6_000_000),
  raises(10, 10_000_000),
  // Heroes see to all else before they have a piece forged: these take weeks.
  goal('forge', 1_000_000, { k: 'forge' }, (city) => forgings(city) > 0),
  goal('epic', 2_500_000, { k: 'paragon' }, ({ heroes }) => heroes.some(({ weapon }) => weapon >= PARAGON_TIER)),
];

/** The one whose turn it is, shown or not. */
const goalInTurn = (city: City): RealmGoal | undefined => (isRealm(city) ? REALM_GOALS[city.rq ?? 0] : undefined);

/** One of its heroes is to have a Paragon weapon: his lord pays for all that leads there. */
export const seeksParagon = (city: City): boolean => goalInTurn(city)?.aim.k === 'paragon';

/** What that weapon is made of may lie where nobody hunts any more: then the goals without end begin, and it is paid when it comes. */
const isPassed = (realm: City): boolean =>
  seeksParagon(realm) && (realm.goals?.b !== undefined || !canHave(realm, PARAGON_MATS.weapon));

const realmGoal = (city: City): RealmGoal | undefined => (isPassed(city) ? undefined : goalInTurn(city));

const aheadKey = (id: string): string => `a.${id}`;
const paidAhead = ({ goals }: City, { id }: RealmGoal): boolean => goals?.[aheadKey(id)] !== undefined;
/** It is passed over when its turn comes. */
export function notePaid(realm: City, id: string): void {
  (realm.goals ??= {})[aheadKey(id)] = 1;
}

/** What is only counted comes by itself, and is paid in its turn. */
const isDeed = ({ count }: RealmGoal): boolean => count === undefined;

/** What such a deed pays besides ahead of its goal's turn: the current goal names its reward itself. */
export function rewardAhead(realm: City, id: string): number {
  const turn = realm.rq ?? 0;
  const found = isRealm(realm) && REALM_GOALS.find((one, i) => i > turn && one.id === id && !paidAhead(realm, one));
  // The goal of the Paragon weapon has the id of the market that sells it: building that pays nothing.
  return found && found.aim.k !== 'paragon' ? found.reward : 0;
}

/**
 * Pays a goal that the New Realm's city has just reached, in its turn or ahead of it: the gold comes with the deed. When all are
 * done, those without end follow.
 */
export function realmGoalCheck(realm: City): CityGoal | null {
  let turn = realm.rq ?? 0;
  if (turn >= REALM_GOALS.length) return endlessGoalCheck(realm);
  const reached = REALM_GOALS.find(
    (one, i) => (i === turn || (i > turn && isDeed(one) && !paidAhead(realm, one))) && one.done(realm),
  );
  if (!reached) return isPassed(realm) ? endlessGoalCheck(realm) : null;
  notePaid(realm, reached.id);
  for (let next = REALM_GOALS[turn]; next && paidAhead(realm, next); next = REALM_GOALS[++turn])
    delete realm.goals?.[aheadKey(next.id)];
  realm.rq = turn;
  payGoal(realm, reached.words, reached.reward);
  return reached;
}

// Goals without end

interface EndlessKind {
  readonly id: string;
  readonly aim: Aim;
  readonly measure: (city: City) => number;
  /** How much more is asked for in the first round; each later round asks for half of that again. */
  readonly step: number;
  /** What grows dearer by itself, or comes no faster to a greater city, is asked for alike in every round. */
  readonly flat?: true;
  /** Where it can be reached at all; absent for both cities. */
  readonly only?: 'home' | 'realm';
  /** How much more of it there can be with the heroes that the city has; absent where it has no end. */
  readonly room?: (city: City) => number;
}

const overHeroes = ({ heroes }: City, worth: (hero: Hero) => number): number =>
  heroes.reduce((sum, hero) => sum + worth(hero), 0);
const runesOf = ({ rune = 0 }: Hero): number => rune;
/** Smiths bring a hero as far as their finest; the steps from there on are forged, up to the Workshop's best. */
const unforged = (tier: number): number =>
  Math.max(0, forgeMaxTier(Number.POSITIVE_INFINITY) - Math.max(FINE_TIER, tier));

/**
 * With what lies in store, or what bosses still leave: nobody goes back to them by himself once all hunt farther out. Not while that is
 * kept for the Paragon weapon.
 */
const canForge = (city: City): boolean =>
  !seeksParagon(city) &&
  (['armor', 'weapon'] as const).some((kind) => canHave(city, forgeMats(city, FINE_TIER + 1, kind)));

const ENDLESS_GOALS: readonly EndlessKind[] = [
  {
    id: 'runes',
    aim: { k: 'runes' },
    step: 4,
    measure: (city) => overHeroes(city, runesOf),
    room: (city) => overHeroes(city, (hero) => RUNES_MAX - runesOf(hero)),
  },
  { id: 'bosses', aim: { k: 'boss' }, step: 10, measure: ({ totals }) => totals.bosses },
  {
    id: 'project',
    aim: { k: 'project' },
    step: 1,
    flat: true,
    measure: ({ projects }) => Object.values(projects).reduce((sum, n) => sum + n, 0),
  },
  // Beside a New Realm the greatest are wanted there.
  {
    id: 'legends',
    aim: { k: 'comes', at: 'heroes' },
    step: 2,
    measure: (city) => rootOf(city).legends.length,
    room: (city) => (rootOf(city).realm ? 0 : Number.POSITIVE_INFINITY),
  },
  { id: 'kills', aim: { k: 'comes', at: 'hunt' }, step: 2000, measure: ({ totals }) => totals.kills },
  { id: 'arena', aim: { k: 'arena' }, step: 2, flat: true, only: 'home', measure: ({ arena }) => arena.wins },
  {
    id: 'forged',
    aim: { k: 'forge' },
    step: 2,
    flat: true,
    only: 'realm',
    measure: forgings,
    room: (city) => (canForge(city) ? overHeroes(city, ({ weapon, armor }) => unforged(weapon) + unforged(armor)) : 0),
  },
  {
    id: 'guests',
    aim: { k: 'comes', at: 'motel' },
    step: 40,
    flat: true,
    only: 'realm',
    measure: ({ guests }) => guests?.total ?? 0,
  },
  { id: 'missions', aim: { k: 'missions' }, step: 10, flat: true, measure: ({ missions }) => missions.done },
];

const endlessRound = (city: City): number => city.goals?.d ?? 0;
const endlessReward = (round: number): number => 500_000 + 50_000 * round;

/** The current kind: whatever the city can't do is passed over. */
function endlessGoalNow(city: City): { kind: EndlessKind; step: number; index: number } {
  const here = isRealm(city) ? 'realm' : 'home';
  const count = ENDLESS_GOALS.length;
  for (let index = city.goals?.n ?? 0; ; index++) {
    const kind = ENDLESS_GOALS[index % count];
    if (!kind || (kind.only && kind.only !== here)) continue;
    const round = kind.flat ? 0 : Math.floor(index / count);
    return { kind, index, step: Math.round(kind.step * (1 + 0.5 * round)) };
  }
}

const endlessTask = ({ id }: EndlessKind, n: number): Task => task(`goals.e.${id}.text`, { n });

function nextEndless(city: City, index: number): void {
  const goals = (city.goals ??= {});
  goals.n = index + 1;
  goals.b = endlessGoalNow(city).kind.measure(city);
}

/** Pays a goal without end that the city has just reached, and sets the next; of one that can't be reached it pays what is done. */
export function endlessGoalCheck(city: City): CityGoal | null {
  const goals = (city.goals ??= {});
  const { kind, step, index } = endlessGoalNow(city);
  const measure = kind.measure(city);
  // Heroes who left took their runes along: that must not set the lord back.
  if (goals.b === undefined || !Number.isFinite(goals.b) || goals.b > measure) goals.b = measure;
  const missing = goals.b + step - measure;
  const round = endlessRound(city);
  const reward = endlessReward(round);
  if (missing > 0) {
    if (kind.room && kind.room(city) < missing) {
      const done = step - missing;
      if (done > 0) payGoal(city, endlessTask(kind, done).words, Math.round((reward * done) / step));
      nextEndless(city, index);
    }
    return null;
  }
  const reached = endlessTask(kind, step);
  nextEndless(city, index);
  goals.d = round + 1;
  city.fameBonus += 2;
  payGoal(city, reached.words, reward);
  return { id: kind.id, aim: kind.aim, ...reached, hint: '', reward };
}

/** The goal to show, from the tutorial's list at home and from the New Realm's own there. */
export function tutorialGoal(city: City, tutorial: readonly CityGoal[]): (ShownGoal & Pick<CityGoal, 'aim'>) | null {
  const realm = realmGoal(city);
  const current = isRealm(city) ? realm : tutorial[city.tutorial];
  if (current) {
    const { id, aim, text, hint, reward } = current;
    const { n, of } = realm?.count ?? {};
    return { id, aim, text, hint, reward, ...(n && of && { prog: [Math.min(n, of(city)), n] as const }) };
  }
  if (!isRealm(city) && city.tutorial >= GOALS_CLOSED) return null;
  const { kind, step } = endlessGoalNow(city);
  const measure = kind.measure(city);
  return {
    id: kind.id,
    aim: kind.aim,
    text: endlessTask(kind, step).text,
    hint: t(`goals.e.${kind.id}.hint`, { n: RUNE_SMITH }),
    reward: endlessReward(endlessRound(city)),
    prog: [clamp(measure - (city.goals?.b ?? measure), 0, step), step],
    endless: true,
  };
}

// Sky steps

/** Powers that heroes of the New Realm grow beyond, and how many of them each step asks for. */
const SKY_POWERS = [1_000_000, 2_000_000, 5_000_000, 10_000_000, 25_000_000, 50_000_000, 100_000_000] as const;
const SKY_COUNTS = [1, 3, 5, 10, 20] as const;
/** Minutes of the city's income that a step pays, by its power. */
const SKY_REWARD_MUL = [15, 20, 30, 45, 60, 90, 120] as const;
const SKY_CHECK_GAP = 30;
const SKY_HALL = 6;

const skyGoalsOn = (city: City): boolean => isRealm(city) && hallLevel(city) >= SKY_HALL;
const skyKey = (j: number): string => `s${j}`;
const skyStepsDone = (city: City, j: number): number => city.goals?.[skyKey(j)] ?? 0;

function heroPowers(city: City): number[] {
  const powers: number[] = [];
  for (const hero of city.heroes) if (hero.state !== 'gone') powers.push(heroPower(city, hero));
  return powers;
}

const countAbove = (powers: readonly number[], least: number): number =>
  powers.reduce((n, power) => (power >= least ? n + 1 : n), 0);

/** The step that the New Realm's heroes are on; null before the first and after the last. */
export function skyGoalStep(city: City): { pow: number; have: number; n: number } | null {
  if (!skyGoalsOn(city)) return null;
  for (let j = 0; j < SKY_POWERS.length; j++) {
    const pow = SKY_POWERS[j] ?? 0;
    const n = SKY_COUNTS[skyStepsDone(city, j)];
    if (n !== undefined) return { pow, n, have: countAbove(heroPowers(city), pow) };
  }
  return null;
}

/** Counts the heroes beyond each power. Of several steps taken at once only the first is paid. */
export function skyGoals(city: City): void {
  if (!skyGoalsOn(city) || city.time < (city.goals?.st ?? 0)) return;
  const goals = (city.goals ??= {});
  goals.st = city.time + SKY_CHECK_GAP;
  const powers = heroPowers(city);
  let paid = false;
  for (let j = 0; j < SKY_POWERS.length; j++) {
    const pow = SKY_POWERS[j] ?? 0;
    const have = countAbove(powers, pow);
    const n = SKY_COUNTS[skyStepsDone(city, j)];
    if (n === undefined || have < n) continue;
    goals[skyKey(j)] = SKY_COUNTS.filter((count) => count <= have).length;
    if (paid) continue;
    paid = true;
    const reward = Math.round(((SKY_REWARD_MUL[j] ?? 0) * Math.max(20, steadyIncome(city))) / 10) * 10;
    city.treasury += reward;
    city.fameBonus++;
    pushLog(city, line('goals.sky.log', { n, pow, reward }), 'good');
  }
}
