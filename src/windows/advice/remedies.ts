import { nextZone } from '../../core/formulas/cityrules';
import { altered, holdCityFactors, projectBonus, releaseCityFactors } from '../../core/formulas/formulas';
import { heroScore } from '../../core/formulas/heropower';
import { fmtPct, t } from '../../core/i18n';
import { hallLevel, isRealm, plotOfKind } from '../../core/state/city';
import type { BuildingId } from '../../core/tables/buildings';
import { PROJECT_BY_ID, type ProjectId, projectCost } from '../../core/tables/wonders';
import { cityZones } from '../../core/tables/zones';
import type { City, EdictId } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { eventChoiceCost, isOverpriced } from '../../game/goals/cityevents';
import { lastScout, learnedFor, learnedTonight } from '../../game/heroes/scouts';
import { type BossDare, bossDareWith, dareGain, IN_TENTHS } from '../../game/hunt/bossdare';
import { upgradeBlock } from '../../game/town/build';
import {
  branchEffect,
  CALL_TO_ARMS,
  EDICTS,
  type Edict,
  edictReady,
  type GearGift,
  gearGiftPrice,
  gearGifts,
  PROJECT_HALL,
} from '../../game/town/lord';
import { withGear } from '../../game/town/shoplist';
import { trainingCap } from '../../game/town/shopping';
import { fmtDecimal } from '../kit/kit';
import { isTrifle } from './purse';
import { beatDrum, buildHere, raise, type Step, shownGain, spotFor, stepTo } from './steps';

/**
 * What helps against a boss whom the heroes don't dare to fight, and what has them learn faster for a land that asks for higher
 * levels. Each remedy against a boss is tried on a copy of the city, not guessed.
 */

// Trying

/** Seconds for which the result of a trial is kept, and for which it may still be shown. */
const TRIED_FOR = 15;
const SHOWN_FOR = 60;

interface Trial {
  readonly at: number;
  readonly dares: boolean;
  /** What it brings nearer, in percent. */
  readonly gain: number;
}
interface Trials {
  readonly shown: Map<string, Trial>;
  /** When one of them was made anew. */
  renewed: number;
}
const trials = new WeakMap<City, Trials>();

export interface Foe {
  readonly boss: Monster;
  readonly dare: BossDare;
  /** What opens the land where he waits, as long as it is unexplored. */
  readonly open?: Partial<City>;
  /** The city as it is measured: without a drum or an edict that will be over before the fight, and with gear that is paid for. */
  readonly plain?: Partial<City> | undefined;
}

const nameOf = (city: City, { boss }: Foe): string => cityZones(city)[boss.zone]?.bossName ?? '';

const dareWith = (
  city: City,
  { boss, open, plain }: Foe,
  change: Partial<City>,
  heroChange?: (hero: Hero) => Partial<Hero>,
): BossDare => bossDareWith(city, boss, { ...open, ...plain, ...change }, heroChange);

/** Each trial copies the city, and the panel asks twice a second: so its result is kept, and old ones are made anew one at a time. */
function lately(city: City, what: string, trial: () => Omit<Trial, 'at'>): Trial {
  const known = trials.get(city) ?? { shown: new Map<string, Trial>(), renewed: -1 };
  trials.set(city, known);
  const old = known.shown.get(what);
  const age = old ? Math.abs(city.time - old.at) : Number.POSITIVE_INFINITY;
  if (old && (age <= TRIED_FOR || (age <= SHOWN_FOR && known.renewed === city.time))) return old;
  for (const [other, { at }] of known.shown) if (Math.abs(city.time - at) > SHOWN_FOR) known.shown.delete(other);
  const made = { at: city.time, ...trial() };
  known.shown.set(what, made);
  known.renewed = city.time;
  return made;
}

const tried = (city: City, { boss, dare }: Foe, key: string, trial: () => BossDare): Trial =>
  lately(city, `${boss.id} ${key}`, () => {
    const then = trial();
    return { dares: then.strength >= 1, gain: dareGain(dare, then) };
  });

/** No remedies below this castle level: a new lord has enough to learn, and his heroes grow by themselves. */
const GROWN_HALL = 3;
export const isGrown = (city: City): boolean => isRealm(city) || hallLevel(city) >= GROWN_HALL;

// What works at once, and for minutes

const inForce = (city: City, id: EdictId, seconds = 1): Partial<City> => ({
  edicts: { ...city.edicts, [id]: { until: city.time + seconds, readyAt: 0 } },
});
const drumBeaten = (city: City): Partial<City> => ({ buffs: { ...city.buffs, drum: city.time + 1 } });

const decree = (city: City, { id, icon, name, desc, cost }: Edict): Step =>
  stepTo(id, `${icon} ${t('rira.now.decree', { name })}`, 'edict', id, { why: desc, cost: cost(city) });

/** The edict that has all heroes hit harder for some minutes, if it can be given now and costs little of the treasury. */
export function callToArms(city: City, boss: string): Step | null {
  if (!isGrown(city) || !edictReady(city, CALL_TO_ARMS.id)) return null;
  const { icon, name } = CALL_TO_ARMS;
  const step = { ...decree(city, CALL_TO_ARMS), label: `${icon} ${name}: ${boss}` };
  return isTrifle(city, step) ? step : null;
}

/** What makes them dare at once: the drum out of the store, alone or before the edict, else the edict. */
export function embolden(city: City, foe: Foe): Step | null {
  const [drum, call] = [beatDrum(city), callToArms(city, nameOf(city, foe))];
  const { buffs, edicts } = city;
  // The strength that their lord reads leaves out what lasts minutes: so words say what it does.
  const adds = t('rira.now.tips');
  const force = (key: string, change: Partial<City>): Trial =>
    tried(city, foe, key, () => dareWith(city, foe, { buffs, edicts, ...change }));
  if (drum) {
    if (force('drum', drumBeaten(city)).dares) return { ...drum, adds };
    const both = call && force('both', { ...drumBeaten(city), ...inForce(city, 'war') });
    return both?.dares ? { ...drum, adds: t('rira.now.tipsBoth', { edict: CALL_TO_ARMS.name }) } : null;
  }
  const called = call && force('call', inForce(city, 'war'));
  return call && called?.dares ? { ...call, adds } : null;
}

// What lasts

/** The lowest prices that a lord can set. */
const LOW_PRICES = 0.5;
/**
 * Half prices cost his shops half of what they take: they are worth it only if the gear that heroes lack makes them stronger by so
 * many percent. Where they are badly armed it does two or three times that.
 */
const LEAST_BY_PRICES = 5;

interface Remedy {
  readonly step: Step;
  readonly trial: () => BossDare;
  /** Tells it from what the same step was before. */
  readonly about?: string;
}

/** Heroes lack gear that the smiths sell and that they can't pay. */
export function outfit(city: City, gifts: readonly GearGift[]): Step[] {
  if (gifts.length === 0) return [];
  const prices = stepTo('price', `🏷️ ${t('rira.now.prices', { n: 100 * LOW_PRICES })}`, 'price', LOW_PRICES, {
    why: t('rira.now.pricesWhy'),
  });
  const cost = gearGiftPrice(gifts);
  const runes = gifts.some(({ item }) => item === 'rune');
  const why = `${t(runes ? 'rira.now.gearRunes' : 'rira.now.gearWhy')} ${t('rira.now.gearBack')}`;
  const gold = stepTo('gear', `🗡️ ${t('rira.now.gear')}`, 'gear', '', { why, cost });
  return city.priceMul > LOW_PRICES ? [prices, gold] : [gold];
}

/** What heroes have once they have bought what they are paid for. */
function bought(gifts: readonly GearGift[]): (hero: Hero) => Partial<Hero> {
  const pieces = new Map(gifts.map(({ hero, item }) => [hero.id, item]));
  return (hero) => withGear(hero, pieces.get(hero.id));
}

/** Tells one trial from the next: once some heroes are paid, gold for gear is about others. */
const giftsKey = (gifts: readonly GearGift[]): string => gifts.map(({ hero, item }) => `${hero.id} ${item}`).join();

function gear(city: City, foe: Foe, gifts: readonly GearGift[]): Remedy[] {
  const trial = (): BossDare => dareWith(city, foe, {}, bought(gifts));
  return outfit(city, gifts).map((step) => ({ step, trial, about: giftsKey(gifts) }));
}

/** The travelling merchant raises the weapons of the strongest. */
function merchant(city: City, foe: Foe): Remedy[] {
  const event = city.cityEvent;
  if (event?.id !== 'merchant') return [];
  const cost = eventChoiceCost(city, event, 0);
  if (isOverpriced(city, event, cost)) return [];
  const step = stepTo('merchant', `🐪 ${t('rira.now.merchant')}`, 'evChoice', 0, { cost });
  const trial = (): BossDare =>
    dareWith(city, foe, {}, ({ id, weapon }) => (event.heroes?.includes(id) ? { weapon: weapon + 1 } : {}));
  return [{ step, trial }];
}

/** Buildings whose next level, or the first, makes all heroes stronger at once; that of a smith only once he sells his best. */
const FELT = ['academy', 'guild', 'temple', 'monument', 'blacksmith', 'armorer'] as const;

/** Whether nothing but gold may be missing. */
const canRaise = (city: City, plot: number): boolean =>
  plot >= 0 && !upgradeBlock(altered(city, { treasury: Number.MAX_SAFE_INTEGER }), plot);
export const raised = ({ plots }: City, plot: number): Partial<City> => ({
  plots: plots.map((site, i) => (i === plot ? { ...site, level: site.level + 1 } : site)),
});
const built = ({ plots }: City, plot: number, type: BuildingId): Partial<City> => ({
  plots: plots.map((site, i) => (i === plot ? { ...site, type, level: 1 } : site)),
});

function houses(city: City, foe: Foe): Remedy[] {
  // Whoever has had every lesson takes the next one at a higher academy.
  const taught = ({ training }: Hero): Partial<Hero> =>
    training < trainingCap(city) ? {} : { training: training + 1 };
  const rich = altered(city, { treasury: Number.MAX_SAFE_INTEGER });
  return FELT.flatMap((kind) => {
    const plot = plotOfKind(city, kind);
    const site = plot < 0 ? spotFor(rich, kind) : canRaise(city, plot) ? plot : -1;
    if (site < 0) return [];
    const teaches = kind === 'academy';
    const change = plot < 0 ? built(city, site, kind) : raised(city, site);
    const trial = (): BossDare => dareWith(city, foe, change, teaches ? taught : undefined);
    const step = plot < 0 ? buildHere(city, site, kind) : raise(city, site);
    return [{ step: teaches ? { ...step, adds: t('rira.now.taught', { boss: nameOf(city, foe) }) } : step, trial }];
  });
}

/** The next stage of a project, on one of its branches. */
function stage(city: City, id: ProjectId, branch: 'a' | 'b'): Step[] {
  const project = PROJECT_BY_ID[id];
  if (!project || hallLevel(city) < PROJECT_HALL) return [];
  const [done, onB] = [city.projects[id] ?? 0, city.projB[id] ?? 0];
  const why = t('rira.now.inAll', { what: branchEffect(project, branch, 1 + (branch === 'b' ? onB : done - onB)) });
  const { icon, text } = project[branch];
  const label = `${icon} ${t(text)} ${done + 1}`;
  return [stepTo(id, label, 'project', `${id}:${branch}`, { why, cost: projectCost(project, done) })];
}

/** Branches by which heroes deal more, or withstand more. */
const FIGHTING = [
  ['drill', 'b'],
  ['drill', 'a'],
  ['library', 'b'],
] as const;

/** What the next stage of a project brings nearer, in percent. */
export function projectGain(city: City, foe: Foe, id: ProjectId, branch: 'a' | 'b'): number {
  const { projects, projB } = city;
  const more = (stages: City['projects']): City['projects'] => ({ ...stages, [id]: (stages[id] ?? 0) + 1 });
  const change = { projects: more(projects), projB: branch === 'b' ? more(projB) : projB };
  return tried(city, foe, `${id}${branch}${projects[id] ?? 0}`, () => dareWith(city, foe, change)).gain;
}

/** A remedy that brings the fight nearer by fewer percent isn't worth a word; half of that is, while the strength is read in tenths. */
const LEAST_GAIN = 1;
const leastGain = ({ dare }: Foe): number => LEAST_GAIN / (dare.strength < IN_TENTHS ? 2 : 1);

/** Lasting remedies that help against this boss, those that do most for their price first, whether they can be paid or not. */
export function remedies(city: City, foe: Foe, gifts = gearGifts(city)): Step[] {
  if (!isGrown(city)) return [];
  const boss = nameOf(city, foe);
  const tries = [...gear(city, foe, gifts), ...merchant(city, foe), ...houses(city, foe)];
  const found = [
    ...tries.map(({ step, trial, about = '' }) => ({
      ...step,
      gain: tried(city, foe, `${step.label} ${about}`, trial).gain,
    })),
    ...FIGHTING.flatMap(([id, branch]) =>
      stage(city, id, branch).map((step) => ({ ...step, gain: projectGain(city, foe, id, branch) })),
    ),
  ];
  const helpful = found
    .filter(({ key, gain }) => gain >= (key === 'price' ? LEAST_BY_PRICES : leastGain(foe)))
    .map((step) => {
      const adds = t('rira.now.adds.strength', { boss, n: shownGain(step.gain) });
      return { ...step, why: `${step.why} ${adds}`.trim(), adds: step.adds ?? t('rira.now.against', { boss }) };
    });
  return byWorth(helpful);
}

// Levels

/** Tenths of a percent, for what is worth little each time. */
export const tenths = (n: number): string => fmtPct(fmtDecimal(Math.round(10 * n) / 10));

/** So many of the greatest heroes make up the strength of a company. */
const BEST = 24;

/** What gear adds to the strength of the city's best heroes, in percent: it may reach those whom no boss measures yet. */
function companyGain(city: City, gifts: readonly GearGift[]): number {
  const best = city.heroes.filter(({ state }) => state !== 'gone').sort((a, b) => b.level - a.level);
  const now = best.slice(0, BEST);
  const arm = bought(gifts);
  // What a hero deals times what he withstands grows by the square.
  const strength = (heroes: readonly Hero[]): number =>
    heroes.reduce((sum, hero) => sum + Math.sqrt(heroScore(city, hero)), 0);
  holdCityFactors(city);
  try {
    return 100 * (strength(now.map((hero) => ({ ...hero, ...arm(hero) }))) / Math.max(1, strength(now)) - 1);
  } finally {
    releaseCityFactors();
  }
}

/** A lesson is worth a word if a night with it brings heroes nearer to the next land's levels by so many percent. */
const LEAST_LESSON = 0.5;

/** How much more of the way to a level a night brings by the next stage of the reading hall, in percent. */
function readingGain(city: City, level: number, last: Hero): number {
  const more = (PROJECT_BY_ID.library?.a.per ?? 0) / (1 + projectBonus(city, 'library', 'a'));
  const tonight = learnedTonight(city, level);
  // A night that brings all of it needs no more.
  return Math.min(more * (tonight - learnedFor(city, level, last)), 100 - tonight);
}

/** The same for the land that the heroes learn for, and which that is; nothing while their levels are enough. */
export function readingHelps(city: City): { zone: string; gain: number } | undefined {
  const [zone, last] = [cityZones(city)[nextZone(city)], lastScout(city)];
  return zone && last && last.level < zone.minL
    ? { zone: zone.name, gain: readingGain(city, zone.minL, last) }
    : undefined;
}

/**
 * All that has heroes learn faster for the next land, whether the treasury can pay it or not. It is tried, and says how much more of
 * the way a night brings by it; gear, with which they kill more, how much stronger they are.
 */
export function lessons(city: City, gifts = gearGifts(city)): Step[] {
  const last = lastScout(city);
  const { minL: level, name: zone } = cityZones(city)[nextZone(city)] ?? {};
  if (!isGrown(city) || !last || level === undefined) return [];
  const night = (change: Partial<City> = {}): number => learnedTonight(altered(city, change), level);
  const offer = (step: Step | false, more: () => number): Step[] => {
    if (!step) return [];
    const { gain } = lately(city, `night ${step.label}`, () => ({ dares: false, gain: more() }));
    return gain < LEAST_LESSON ? [] : [{ ...step, gain, adds: t('rira.now.night', { zone }) }];
  };
  // The other decree that teaches is over before the night begins.
  const watch = EDICTS.find(({ id }) => id === 'long' && edictReady(city, id));
  const [library] = stage(city, 'library', 'a');
  const best = Math.min(BEST, city.heroes.length);
  const armed = (): number =>
    lately(city, `company ${giftsKey(gifts)}`, () => ({ dares: false, gain: companyGain(city, gifts) })).gain;
  return [
    ...outfit(city, gifts)
      .filter(({ key }) => key !== 'price' || armed() >= LEAST_BY_PRICES)
      .map((step) => ({ ...step, adds: t('rira.now.stronger', { m: best, n: tenths(armed()) }) })),
    ...offer(watch !== undefined && decree(city, watch), () => night(inForce(city, 'long', watch?.dur)) - night()),
    ...offer(library ?? false, () => readingGain(city, level, last)),
  ];
}

/** What a step does for its price. */
export const worthOf = ({ cost, gain = 0 }: Step): number => gain / Math.max(1, cost);
/** What does most for its price comes first. */
export const byWorth = (found: readonly Step[]): Step[] => [...found].sort((a, b) => worthOf(b) - worthOf(a));
