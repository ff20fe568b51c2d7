import { t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import { PROJECTS, projectCost } from '../../core/tables/wonders';
import type { City, EdictId } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { eventChoiceCost } from '../../game/goals/cityevents';
import { type BossDare, bossDareWith } from '../../game/hunt/bossdare';
import { upgradeBlock } from '../../game/town/build';
import { CALL_TO_ARMS, edictReady, gearGiftPrice, gearGifts, PROJECT_HALL } from '../../game/town/lord';
import { beatDrum, raise, type Step, stepTo } from './steps';

/** What helps against a boss whom the heroes don't dare to fight. Each remedy is tried on a copy of the city, not guessed. */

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

/** The edict that has all heroes hit harder for some minutes, if it can be given and paid now. */
export function callToArms(city: City): Step | null {
  const { id, icon, name, desc } = CALL_TO_ARMS;
  const cost = CALL_TO_ARMS.cost(city);
  if (!isGrown(city) || !edictReady(city, id) || city.treasury < cost) return null;
  return stepTo(id, `${icon} ${name}`, 'edict', id, { why: desc, cost });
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
function gear(city: City, boss: Monster): Remedy[] {
  const gifts = gearGifts(city);
  if (gifts.length === 0) return [];
  const pieces = new Map(gifts.map(({ hero, item }) => [hero.id, item]));
  const better = ({ id, weapon, armor }: Hero): Partial<Hero> => {
    const piece = pieces.get(id);
    if (piece === 'weapon') return { weapon: weapon + 1 };
    return piece ? { armor: armor + 1 } : {};
  };
  const trial = (): BossDare => bossDareWith(city, boss, {}, better);
  const prices = stepTo('price', `🏷️ ${t('rira.now.prices', { n: 100 * LOW_PRICES })}`, 'price', LOW_PRICES, {
    why: t('rira.now.pricesWhy'),
  });
  const cost = gearGiftPrice(gifts);
  const why = t('rira.now.gearWhy');
  return [
    ...(city.priceMul > LOW_PRICES ? [{ step: prices, trial }] : []),
    { step: stepTo('gear', `🗡️ ${t('rira.now.gear')}`, 'gear', '', { why, cost }), trial },
  ];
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

function drill(city: City, boss: Monster): Remedy[] {
  const project = PROJECTS.find(({ id }) => id === 'drill');
  if (!project || hallLevel(city) < PROJECT_HALL) return [];
  const { id, icon, name } = project;
  const [done, onB] = [city.projects[id] ?? 0, city.projB[id] ?? 0];
  const cost = projectCost(project, done);
  const change = { projects: { ...city.projects, [id]: done + 1 }, projB: { ...city.projB, [id]: onB + 1 } };
  const step = stepTo('drill', `${icon} ${name} ${done + 1}`, 'project', `${id}:b`, { cost });
  return [{ step, trial: () => bossDareWith(city, boss, change) }];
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

/** Share of the treasury that a remedy may cost. */
const PURSE_SHARE = 0.2;
export const payable = ({ treasury }: City, found: readonly Step[]): Step[] =>
  found.filter(({ cost }) => cost <= PURSE_SHARE * treasury);
