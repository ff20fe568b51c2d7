import { t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import { PROJECT_BY_ID, type ProjectId, projectCost } from '../../core/tables/wonders';
import type { City, EdictId } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { eventChoiceCost } from '../../game/goals/cityevents';
import { type BossDare, bossDareWith } from '../../game/hunt/bossdare';
import { upgradeBlock } from '../../game/town/build';
import {
  branchEffect,
  CALL_TO_ARMS,
  EDICTS,
  type Edict,
  edictHidden,
  edictReady,
  type GearGift,
  gearGiftPrice,
  gearGifts,
  PROJECT_HALL,
} from '../../game/town/lord';
import { beatDrum, raise, type Step, stepTo } from './steps';

/**
 * What helps against a boss whom the heroes don't dare to fight, and what has them learn faster for a land that asks for higher
 * levels. Each remedy against a boss is tried on a copy of the city, not guessed.
 */

// Trying

/** Seconds for which the result of a trial is kept. */
const TRIED_FOR = 15;

interface Trials {
  readonly at: number;
  readonly shown: Map<string, BossDare>;
}
const trials = new WeakMap<City, Trials>();

/** Each trial copies the city, and the panel asks twice a second: so its result is kept for a while. */
function tried(city: City, boss: Monster, key: string, trial: () => BossDare): BossDare {
  let known = trials.get(city);
  if (!known || Math.abs(city.time - known.at) > TRIED_FOR) {
    known = { at: city.time, shown: new Map() };
    trials.set(city, known);
  }
  const what = `${boss.id} ${key}`;
  const shown = known.shown.get(what) ?? trial();
  known.shown.set(what, shown);
  return shown;
}

/** First somebody must hunt on the boss's ground at all, then enough of them must. */
const nearness = ({ strength, ground }: BossDare): number => (strength > 0 ? 1 + strength : ground);

/** No remedies below this castle level: a new lord has enough to learn, and his heroes grow by themselves. */
const GROWN_HALL = 3;
const isGrown = (city: City): boolean => isRealm(city) || hallLevel(city) >= GROWN_HALL;

// What works at once, and for minutes

const inForce = (city: City, id: EdictId): Partial<City> => ({
  edicts: { ...city.edicts, [id]: { until: city.time + 1, readyAt: 0 } },
});
const drumBeaten = (city: City): Partial<City> => ({ buffs: { ...city.buffs, drum: city.time + 1 } });

const decree = (city: City, { id, icon, name, desc, cost }: Edict): Step =>
  stepTo(id, `${icon} ${name}`, 'edict', id, { why: desc, cost: cost(city) });

/** The edict that has all heroes hit harder for some minutes, if it can be given and paid now. */
export function callToArms(city: City): Step | null {
  if (!isGrown(city) || !edictReady(city, CALL_TO_ARMS.id)) return null;
  const step = decree(city, CALL_TO_ARMS);
  return city.treasury < step.cost ? null : step;
}

/** What makes them dare at once: the drum, the edict, or both. */
export function embolden(city: City, boss: Monster): Step | null {
  const [drum, call] = [beatDrum(city), callToArms(city)];
  const dares = (key: string, change: Partial<City>): boolean =>
    tried(city, boss, key, () => bossDareWith(city, boss, change)).strength >= 1;
  if (drum && dares('drum', drumBeaten(city))) return drum;
  if (call && dares('call', inForce(city, 'war'))) return call;
  return drum && call && dares('both', { ...drumBeaten(city), ...inForce(city, 'war') }) ? drum : null;
}

// What lasts

/** The lowest prices that a lord can set. */
export const LOW_PRICES = 0.5;

interface Remedy {
  readonly step: Step;
  readonly trial: () => BossDare;
}

/** Heroes lack gear that the smiths sell and that they can't pay. */
function outfit(city: City, gifts: readonly GearGift[]): Step[] {
  if (gifts.length === 0) return [];
  const prices = stepTo('price', `🏷️ ${t('rira.now.prices', { n: 100 * LOW_PRICES })}`, 'price', LOW_PRICES, {
    why: t('rira.now.pricesWhy'),
  });
  const cost = gearGiftPrice(gifts);
  const gold = stepTo('gear', `🗡️ ${t('rira.now.gear')}`, 'gear', '', { why: t('rira.now.gearWhy'), cost });
  return city.priceMul > LOW_PRICES ? [prices, gold] : [gold];
}

function gear(city: City, boss: Monster): Remedy[] {
  const gifts = gearGifts(city);
  const pieces = new Map(gifts.map(({ hero, item }) => [hero.id, item]));
  const better = ({ id, weapon, armor }: Hero): Partial<Hero> => {
    const piece = pieces.get(id);
    if (piece === 'weapon') return { weapon: weapon + 1 };
    return piece ? { armor: armor + 1 } : {};
  };
  const trial = (): BossDare => bossDareWith(city, boss, {}, better);
  return outfit(city, gifts).map((step) => ({ step, trial }));
}

/** The travelling merchant raises the weapons of the strongest. */
function merchant(city: City, boss: Monster): Remedy[] {
  const event = city.cityEvent;
  if (event?.id !== 'merchant') return [];
  const cost = eventChoiceCost(city, event, 0);
  const step = stepTo('merchant', `🐪 ${t('rira.now.merchant')}`, 'evChoice', 0, { cost });
  const trial = (): BossDare =>
    bossDareWith(city, boss, {}, ({ id, weapon }) => (event.heroes?.includes(id) ? { weapon: weapon + 1 } : {}));
  return [{ step, trial }];
}

/** Buildings whose next level makes all heroes stronger at once; better smiths help only those who can pay them. */
const FELT = ['academy', 'guild', 'temple', 'monument'] as const;

function houses(city: City, boss: Monster): Remedy[] {
  const rich = { ...city, treasury: Number.MAX_SAFE_INTEGER };
  return city.plots.flatMap(({ type, level }, plot) => {
    if (!FELT.some((kind) => kind === type) || upgradeBlock(rich, plot)) return [];
    const plots = city.plots.map((site, i) => (i === plot ? { ...site, level: level + 1 } : site));
    return [{ step: raise(city, plot), trial: () => bossDareWith(city, boss, { plots }) }];
  });
}

/** The next stage of a project, on one of its branches. */
function stage(city: City, id: ProjectId, branch: 'a' | 'b'): Step[] {
  const project = PROJECT_BY_ID[id];
  if (!project || hallLevel(city) < PROJECT_HALL) return [];
  const [done, onB] = [city.projects[id] ?? 0, city.projB[id] ?? 0];
  const why = branchEffect(project, branch, 1 + (branch === 'b' ? onB : done - onB));
  const label = `${project.icon} ${project.name} ${done + 1}`;
  return [stepTo(id, label, 'project', `${id}:${branch}`, { why, cost: projectCost(project, done) })];
}

function drill(city: City, boss: Monster): Remedy[] {
  const { projects, projB } = city;
  const more = (stages: City['projects']): City['projects'] => ({ ...stages, drill: (stages['drill'] ?? 0) + 1 });
  const trial = (): BossDare => bossDareWith(city, boss, { projects: more(projects), projB: more(projB) });
  return stage(city, 'drill', 'b').map((step) => ({ step, trial }));
}

/** All lasting remedies that help against this boss, the cheapest first, whether the treasury can pay them or not. */
export function remedies(city: City, { boss, dare }: { boss: Monster; dare: BossDare }): Step[] {
  if (!isGrown(city)) return [];
  const now = nearness(dare);
  const all = [...gear(city, boss), ...merchant(city, boss), ...houses(city, boss), ...drill(city, boss)];
  const helps = ({ step, trial }: Remedy): boolean => nearness(tried(city, boss, step.label, trial)) > now;
  return all
    .filter(helps)
    .map(({ step }) => step)
    .sort((a, b) => a.cost - b.cost);
}

// Levels

/** Edicts by which heroes learn more, while their lord is away or at once. */
const TEACHING: readonly EdictId[] = ['long', 'grand'];

/**
 * All that has heroes learn faster, the cheapest first, whether the treasury can pay it or not: more experience of each kill,
 * or gear with which the strongest kill more.
 */
export function lessons(city: City): Step[] {
  if (!isGrown(city)) return [];
  const edicts = EDICTS.filter(({ id }) => TEACHING.includes(id) && !edictHidden(city, id) && edictReady(city, id));
  const found = [
    ...edicts.map((edict) => decree(city, edict)),
    ...outfit(city, gearGifts(city)),
    ...stage(city, 'library', 'a'),
  ];
  return found.sort((a, b) => a.cost - b.cost);
}

/** Share of the treasury that a remedy may cost. */
const PURSE_SHARE = 0.2;
export const payable = ({ treasury }: City, found: readonly Step[]): Step[] =>
  found.filter(({ cost }) => cost <= PURSE_SHARE * treasury);
