import { housingCap } from '../../core/formulas/cityrules';
import { rootOf } from '../../core/formulas/formulas';
import { usualIncome } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { rounded } from '../../core/math';
import { buildingLevel, citiesOf, hallLevel, isRealm } from '../../core/state/city';
import { TOP_HALL } from '../../core/tables/buildings';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { type ShownGoal, tutorialGoal } from '../../game/goals/citygoals';
import { staysHome } from '../../game/heroes/roster';
import { nextSettler } from '../../game/heroes/warp';
import { lairBountyStep } from '../../game/hunt/lairs';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { plotBuildBlock, upgradeBlock, zoneUnlockBlock } from '../../game/town/build';
import { adPrice, announceBlock } from '../../game/town/goods';
import { gearGifts } from '../../game/town/lord';
import { heroesAfield } from '../../game/town/newage';
import { cityMark } from '../kit/labels';
import { abyssTrip } from './abyss';
import { buildAdvice } from './advisor';
import {
  bestMission,
  buyLess,
  deeds,
  earnRedo,
  greaterParties,
  greaterWall,
  improve,
  lacking,
  MISSIONS,
  nextWish,
  opened,
  sendOut,
  spoils,
  strengthen,
  WONDER,
  watch,
} from './deeds';
import { advicePlot } from './goal';
import {
  beatGiant,
  bedsComing,
  faresDue,
  fasterWarp,
  goalPlan,
  idleBeds,
  isNear,
  lure,
  minutesTo,
  missingGold,
  moreSettlers,
  PATIENCE,
  type Plan,
  roomFor,
  toBoss,
  toCastle,
  toRealm,
  type Wait,
} from './goalplan';
import { goalWay, type Way } from './goalway';
import { LED_GOALS } from './intro';
import { type Advice, CHEAP_SHARE, ESSENTIALS, iconOf, lookAt } from './look';
import { moonWaits, openLand } from './moonland';
import { prey } from './prey';
import { needsCrystals } from './realms';
import { byWorth, isGrown, keptFor, lessons, payable, remedies, savingUp, worthOf } from './remedies';
import { unseenRoom } from './rooms';
import {
  buildHere,
  cheerUp,
  chooseProject,
  foundRealm,
  raise,
  type Step,
  settled,
  stepTo,
  useCharm,
  withGain,
} from './steps';
import { PRESSING } from './urgency';

/**
 * The one thing to do now. The goal card, the list behind 💡, the build menu and the advisor all ask here, so that they never
 * want different things of the same lord.
 */

export interface Agenda {
  readonly goal: ShownGoal | null;
  /** What the goal waits for; nothing while it can be worked on. */
  readonly wait: Wait | null;
  /** While nothing can be bought: what the gold is for, besides the goal. */
  readonly saving: string;
  /** All that can be done now, the best first. */
  readonly steps: readonly Step[];
  /** The first of them is the goal's own. */
  readonly own: boolean;
  /** The goal could be worked on, but something else comes first. */
  readonly before: boolean;
  /** What can't be done yet. */
  readonly later: readonly Advice[];
  /** Where the goal is worked on, whether it waits or not. */
  readonly look: Way;
}

/** With so much of a sum saved a lord waits for the rest. */
const NEARLY = 0.7;
/** Whoever has so much of the experience for a land doesn't go on a march, where he learns nothing. */
const ALL_BUT_LEARNED = 0.9;
const MOST_STEPS = 4;
/** Less than so many percent for more than this part of the treasury is little for much; the second while heroes learn for a land. */
const LITTLE = 2;
const DEAR = [1 / 3, 0.1] as const;
const ADVICE_HEARD = 6;
/** Heroes find a lair by themselves, too: a price on it is for those who can spare it, as long as nobody is there. */
const LAIR_PURSE = 10;
export const sparesLair = (city: City): boolean =>
  city.treasury >= LAIR_PURSE * lairBountyStep(city) && !city.heroes.some(({ target }) => target === city.lair.id);

/** What the advisor says, as far as it can be done now. */
function adviceStep(city: City, advice: Advice): Step | null {
  const { icon, text: why, act, v = '', btn } = advice;
  const spot = advicePlot(city, advice);
  if (spot) return plotBuildBlock(city, spot.plot, spot.type) ? null : buildHere(city, spot.plot, spot.type, why);
  const id = Number(v);
  switch (act) {
    case undefined:
      return icon === '😟' ? cheerUp(city, why) : null;
    case 'focusPlot':
      // What is said of the Warp Machine is no reason to raise it.
      if (id === PORTAL_PLOT) return plotBuildBlock(city, id, 'warp') ? null : buildHere(city, id, 'warp', why);
      return upgradeBlock(city, id) ? null : raise(city, id, why);
    case 'focusZone': {
      const cost = cityZones(city)[id]?.unlockCost ?? 0;
      const shut = city.zones[id]?.unlocked === false && !zoneUnlockBlock(city, id) && city.treasury >= cost;
      return shut && !moonWaits(city, id) ? openLand(city, id, why) : null;
    }
    case 'focusLair':
      return stepTo('lair', `🕳️ ${t('rira.now.lair')}`, act, v, { why, mark: 'lair', cost: lairBountyStep(city) });
    case 'announce':
      if (announceBlock(city, v) || (v === 'ley' && !needsCrystals(city))) return null;
      return stepTo(`ad:${v}`, `${btn}: ${GOOD_BY_ID[v]?.name}`, act, v, { why, cost: adPrice(city, v) });
    case 'useGood':
      return stepTo(`use:${v}`, `${icon} ${t('rira.now.sand')}`, act, v, { why });
    case 'selHero':
      return null;
    case 'realmMap':
      return foundRealm(why);
    case 'tab':
      if (v === 'missions') return bestMission(city) ? sendOut(why) : null;
      break;
    case 'mtab':
      if (v === 'projects') return chooseProject(city, why);
      // Until the turtle comes there is nothing to do.
      if (icon === '🔮') return null;
  }
  return stepTo(`${act}:${v}`, `${icon} ${t(v === 'kahya' ? 'rira.now.steward' : 'ui.common.go')}`, act, v, { why });
}

const stepOf = (plan: Plan): Step | null => (plan && 'step' in plan ? plan.step : null);
const waitOf = (plan: Plan): Wait | null => plan?.wait ?? null;
/** The land for which gold is saved and heroes learn meanwhile. */
const landOf = (wait: Wait | null): Wait['behind'] => wait?.behind ?? (wait?.land ? wait : undefined);

/** The first boss doesn't stay for ever, and the way into the land leads past him. */
function chance(city: City): Step | null {
  const [meadows] = city.zones;
  if (isRealm(city) || city.tutorial < LED_GOALS) return null;
  return !meadows || meadows.bossKills > 0 || meadows.bounty > 0 ? null : stepOf(toBoss(city, 0));
}

/**
 * The castle opens all the rest: it waits only for the first shops, and for what the goal wants and costs no more. That could be paid
 * sooner and stood there: as the gold for the castle comes, or goes again, the lord isn't told otherwise.
 */
function inTurn(city: City, own: Step | null, castle: Step | null, others: readonly (Step | null)[]): (Step | null)[] {
  if (hallLevel(city) < 2 && !settled(city)) return [own, ...others, castle];
  const { cost = 0 } = castle ?? {};
  return cost > 0 && cost < (own?.cost ?? 0) ? [castle, own, ...others] : [own, castle, ...others];
}

/** What a lord saves for, and the sum. */
interface Saving {
  readonly cost: number;
  /** What stays in the treasury meanwhile, and what is so cheap that it doesn't matter. */
  readonly keep: number;
  readonly cheap: number;
  /** What it buys, when it isn't the goal's own. */
  readonly what: string;
  /** Said instead, where it isn't gold that is missing. */
  readonly held?: string;
}

const savingOf = (cost: number, what = ''): Saving => ({ cost, what, keep: cost, cheap: CHEAP_SHARE * cost });

/** A long saving would be eaten up by things that cost a tenth of a fare. */
const CHEAP_FARE = 0.01;

/** While the New Realm lacks settlers, the old city keeps the fare of them all. */
function savingFares(city: City, next: Wait | null): Saving | null {
  const fares = faresDue(city);
  if (fares.length === 0) return null;
  const keep = fares.reduce((sum, fare) => sum + fare, 0);
  const cost = next?.saves ?? Math.min(...fares);
  const held = nextSettler(city) ? undefined : heldFares(city, fares.length);
  return { cost, keep, cheap: CHEAP_FARE * cost, what: next?.buys ?? '', held };
}

/** Who would cross may lack a crystal or a bed, or be away: his lord sits on gold and must know what for. */
function heldFares({ realm }: City, n: number): string {
  const full = realm !== undefined && realm.heroes.length + (realm.inbox?.length ?? 0) >= housingCap(realm);
  return [t('rira.now.fares', { n }), full && t('game.rules.warpNoHousing')].filter(Boolean).join(' ');
}

/**
 * The castle or what follows it, once it is nearly paid for or the other houses have caught up with it; else what the goal
 * asks for, as long as that isn't hours away.
 */
function savingFor(city: City, wait: Wait | null, castle: Wait | null): Saving | null {
  const { saves = 0, buys = '' } = castle ?? {};
  const due = city.treasury >= NEARLY * saves || lookAt(city).plan !== null || hallLevel(city) === TOP_HALL;
  if (saves > 0 && settled(city) && due) return savingOf(saves, buys);
  const { saves: sum = 0 } = wait ?? {};
  return sum > 0 && (minutesTo(city, sum) ?? 0) <= PATIENCE ? savingOf(sum) : null;
}

/**
 * Whether it is worth it though the lord saves for something else, and has wages to pay in a minute. Without its first shops a
 * city earns nothing to save.
 */
function worthIt(city: City, { key, cost }: Step, saving: Saving | null, presses = false): boolean {
  const { treasury } = city;
  if (cost === 0 || ESSENTIALS.some((kind) => key === `build:${kind}`)) return true;
  if (treasury - cost < usualIncome(city).upkeep) return false;
  if (!saving || cost <= saving.cheap || treasury - cost >= saving.keep) return true;
  if (treasury > NEARLY * saving.cost || !presses) return false;
  return key.startsWith('raise:') ? key !== 'raise:0' : key === 'build:house';
}

interface Heard {
  readonly pressing: readonly Step[];
  readonly useful: readonly Step[];
  readonly later: readonly Advice[];
}

/** What the advisor would do now, and what has to wait. */
function hear(city: City, saving: Saving | null): Heard {
  const [pressing, useful, later]: [Step[], Step[], Advice[]] = [[], [], []];
  const built = bedsComing(city);
  for (const advice of buildAdvice(city, ADVICE_HEARD)) {
    // One house after the other.
    if (built && advice.icon === iconOf('house')) continue;
    // Nor is a higher one of any use while others are empty.
    if (advice.act === 'focusPlot' && city.plots[Number(advice.v)]?.type === 'house' && idleBeds(city)) continue;
    // By then it has burst.
    if (advice.act === 'focusLair' && !sparesLair(city)) continue;
    const presses = advice.pri >= PRESSING;
    const found = adviceStep(city, advice);
    if (found && worthIt(city, found, saving, presses)) (presses ? pressing : useful).push(found);
    else later.push(advice);
  }
  return { pressing, useful, later };
}

/**
 * What the gold is for, when the goal doesn't say so itself: first of all one of `dreams`, and the city's wish if there is none; `next`
 * waits for more than gold.
 */
function savingLine(city: City, saving: Saving | null, dreams: readonly Step[], next?: Step, cityWish?: Step): string {
  if (saving?.held) return saving.held;
  const dream = dreams.find(({ cost }) => cost > city.treasury);
  if (!saving && !dream && next) return t('rira.now.kept', { what: next.label, cost: fmtNum(next.cost) });
  const wish = saving ? null : (dream ?? cityWish);
  // Its price moves with the income: no sum to count down.
  if (wish?.key === WONDER && city.treasury < wish.cost)
    return t('rira.now.wonderSave', { gold: fmtNum(rounded(wish.cost)) });
  const { what, cost } = saving ?? { what: wish ? withGain(wish) : '', cost: wish?.cost ?? 0 };
  if (!what) return '';
  return city.treasury < cost
    ? `${what}: ${missingGold(city, cost)}`
    : t('rira.now.kept', { what, cost: fmtNum(cost) });
}

type Found = readonly (Step | null)[];

/** What stands there gives way to whatever does so many times as much for its price. */
const BETTER = 2;

/**
 * Each thing once, and not more than a lord can choose from: `others` are only looked for if there is room for them. `shown`
 * goes before all else that costs gold, as it does, unless that does far more.
 */
function bestOf(first: Found, others: () => Found, shown: string | undefined): Step[] {
  const steps = new Map<string, Step>();
  const take = (all: Found): void => {
    for (const one of all) if (one && steps.size < MOST_STEPS && !steps.has(one.key)) steps.set(one.key, one);
  };
  take(first);
  if (steps.size < MOST_STEPS) take(others());
  const best = [...steps.values()];
  const at = best.findIndex(({ key, cost }) => key === shown && cost > 0);
  const old = best[at];
  const isBeaten = old && best.slice(0, at).some((one) => one.cost > 0 && worthOf(one) > BETTER * worthOf(old));
  if (at > 0 && best[0]?.cost && !isBeaten) best.unshift(...best.splice(at, 1));
  return best;
}

/** A match is told of in the arena's own window: champions, rivals, the last fight. */
const placeOf = (city: City, { id }: ShownGoal): Way =>
  ['arenaWin', 'relic'].includes(id) && buildingLevel(city, 'arena') > 0
    ? { act: 'tab', v: 'arena' }
    : goalWay(city, id);

/** The lord has asked for a New Age: it is his goal now, and what he builds would be lost with the rest. */
function lastEvening(city: City): Agenda {
  const n = heroesAfield(rootOf(city));
  const goal = { id: 'age', text: n > 0 ? t('age.wait.on', { n }) : t('age.wait.soon'), hint: '', reward: 0 };
  const look = { act: 'mtab', v: 'age' };
  const steps = [stepTo('look', t('rira.w.look'), look.act, look.v)];
  return { goal, wait: null, steps, look, later: [], saving: '', own: false, before: false };
}

/** What holds up the castle or the goal: a boss, or land for which heroes learn. What helps, and the gold that stays for it. */
function hurdleOf(city: City, castle: Wait | null, wait: Wait | null) {
  const foe = castle?.foe ?? wait?.foe;
  const barred = landOf(castle);
  // A castle that could be raised comes before the land behind a boss.
  const next = barred ?? (wait?.land || city.plots[0]?.build ? landOf(wait) : undefined);
  const { land, learned = 0, meets } = (foe ? undefined : next) ?? {};
  // While heroes learn for a land, they are armed for whoever waits there.
  const arms = foe?.weak ? foe : meets;
  const gifts = arms || land ? gearGifts(city) : [];
  const cures = byWorth([...(arms ? remedies(city, arms, gifts) : []), ...(land ? lessons(city, gifts) : [])]);
  // What brings a boss's fall nearer; or the land itself, and the castle when that waits for it.
  const hall = barred || castle?.foe ? raise(city, 0) : undefined;
  // The first houses of a new city come before any land.
  const opens = isGrown(city) ? (castle?.opens ?? (hall ? undefined : wait?.opens)) : undefined;
  // The nearer it is, the more of the gold for it stays in the treasury; a new lord spends his while nobody dares yet.
  const kept = isGrown(city) || foe?.dared ? (opens ?? hall) : undefined;
  const due = land ? learned * land.cost : foe ? keptFor(foe, kept) : (opens?.cost ?? 0);
  const helps = cures.map((one) => savingUp(one, due)).filter((one) => isNear(city, one));
  // Levels come by themselves: only once the gold for the land and the castle is there is anything else worth saving for.
  const dreams = [land, ...(land ? [hall, ...helps] : [...helps, foe?.dared ? hall : undefined])].filter(
    (one) => one !== undefined,
  );
  const ready = land ?? (hall && city.treasury >= hall.cost ? hall : undefined);
  return {
    foe,
    cures,
    due,
    dreams,
    ready,
    learning: land !== undefined,
    learned,
    long: isGrown(city) && (land !== undefined || foe?.weak === true),
  };
}

/** Where there is nothing else to do; the turtle doesn't stay for long. */
const isIdle = ({ key, way }: Step): boolean => ['watch', 'look'].includes(key) && way.act !== 'focusTurtle';
/** What a city grows by. */
const GROWS = /^(build|raise|zone):/;

/** The card asks twice a second, and a look through the other city takes long: what it finds holds for so many seconds. */
const GROWTH_HOLDS = 10;
const growths = new WeakMap<City, { readonly at: number; readonly step: Step | undefined }>();

function growthOf(city: City): Step | undefined {
  const known = growths.get(city);
  if (known && Math.abs(city.time - known.at) < GROWTH_HOLDS) return known.step;
  const step = agendaOf(city, null, true).steps.find(({ key }) => GROWS.test(key));
  growths.set(city, { at: city.time, step });
  return step;
}

/** Who can only look on here may not know that his other city could grow. */
function growsElsewhere(city: City): Step | null {
  const other = citiesOf(rootOf(city)).find((one) => one !== city);
  const found = other && growthOf(other);
  if (!found) return null;
  const { world = 0 } = other;
  return stepTo('city', cityMark(city, world) + found.label, 'city', world);
}

/** Where nothing can be done he sees at least what it is about. */
const lookOn = (goal: ShownGoal | null, { act, v }: Way): Step =>
  stepTo('look', [t('rira.w.look'), goal?.text].filter(Boolean).join(': '), act, v, { why: goal?.hint });

/**
 * `shown`: what stood there until now; its first step should stay as long as the goal is the same. `alone`: as if it were its lord's
 * only city.
 */
export function agendaOf(city: City, shown: Agenda | null = null, alone = false): Agenda {
  if (staysHome(city)) return lastEvening(city);
  const goal = tutorialGoal(city, TUTORIAL_QUESTS);
  const hall = toCastle(city);
  const castle = hall ?? toRealm(city);
  const plan = goal && goalPlan(city, goal, hall);
  const [asked, wait] = [stepOf(plan), waitOf(plan)];
  const fares = savingFares(city, waitOf(castle));
  const own = asked && (!fares || worthIt(city, asked, fares)) ? asked : null;
  const saving = fares ?? savingFor(city, wait, own?.cost ? null : waitOf(castle));
  const { pressing, useful, later } = hear(city, saving);
  const worth = (one: Step): boolean => worthIt(city, one, saving);
  const room = roomFor(
    city,
    lacking(city).filter((kind) => worth(buildHere(city, 0, kind))),
  );
  const { foe, cures, due, dreams, ready, learning, learned, long } = hurdleOf(city, waitOf(castle), wait);
  // The gold for a castle is still there for what the city lacks, as long as nobody dares to fight the boss who bars it.
  const isMeant = saving !== null || learning || (due > 0 && foe?.dared !== false);
  const wish = isMeant ? undefined : nextWish(city, due > 0);
  // A boss who is about to come finds the strongest at home.
  const awaited = [waitOf(castle), wait].filter((one) => one?.behind);
  const roams = long && awaited.length === 0;
  const hunt = roams && learned < ALL_BUT_LEARNED ? prey(city) : null;
  // A team of the strongest would miss the fight that all wait for; one who may stay away is no reason to wait.
  const fights = foe?.dared || awaited.some((one) => one?.rare === undefined);
  const free = ({ key }: Step): boolean => !fights || key !== MISSIONS;
  // Whichever project is cheapest rarely is the one that helps: that one stands among the cures.
  const aside = ({ key }: Step): boolean => key === 'projects' && (foe !== undefined || cures.length > 0);
  // Who saves for nothing else was told to save their price, and not a coin more for wages.
  const helps = payable(city, cures, due).filter((one) => saving === null || worth(one));
  // Levels come by themselves: a lord who waits for them sees first what else there is. Gold for gear comes back.
  const isDear = ({ key, cost, gain = 0 }: Step): boolean =>
    key !== 'gear' && gain < LITTLE && cost > DEAR[learning ? 1 : 0] * city.treasury;
  const lures = [waitOf(castle), wait].flatMap((one) => (one && lure(city, one)) ?? []);
  const look = wait?.at ?? (goal ? placeOf(city, goal) : { act: 'focusPlot', v: '0' });
  const first = [
    earnRedo(city, true),
    chance(city),
    ...inTurn(city, own, stepOf(castle), [
      long ? beatGiant(city) : null,
      ...pressing,
      // Here, too, wages aren’t asked for.
      wish && wish.cost <= city.treasury ? wish : null,
      ...payable(city, opened(city), due).filter(worth),
      room,
    ]),
    saving && buyLess(city),
    ...payable(city, lures, due).filter(worth),
    ...helps.filter((one) => !isDear(one)),
    hunt,
    roams ? abyssTrip(city) : null,
  ];
  // Once the boss falls the castle is next, and waits for nothing but its price.
  const spare = payable(city, useful, due);
  const others = (): Found => [
    earnRedo(city, false),
    ...[fasterWarp(city)].filter((one) => one && worth(one)),
    // What a lord sees of his gold while he can only wait, and what lies in store.
    ...(long ? [greaterParties(city), improve(city)].filter((one) => one && worth(one)) : []),
    ...spoils(city),
    // What heroes learn while it lasts isn't taken into the night.
    saving && !learning ? useCharm(city) : null,
    // Whoever waits for long may see something new meanwhile, before the tenth small press; not while the boss is about to be dared.
    long && !(foe && foe.dare.strength >= NEARLY) ? unseenRoom(city) : null,
    // A little of the way is more than a wall.
    ...helps.filter((one) => isDear(one) && one.cost <= DEAR[0] * city.treasury),
    ...(long ? [greaterWall(city)].filter((one) => one && worth(one)) : []),
    ...helps.filter(isDear),
    // The castle waits for the houses that lag behind: they go before a dear one that only makes heroes stronger.
    ...spare.filter(({ key }) => key.startsWith('raise:')),
    ...payable(city, strengthen(city), due).filter(worth),
    ...spare.filter((one) => free(one) && !aside(one)),
    moreSettlers(city),
    ...deeds(city).filter((one) => worth(one) && free(one)),
    // Before a lord who has all else only looks on.
    ...payable(city, isGrown(city) ? [greaterWall(city)].filter((one) => one !== null) : [], due).filter(worth),
    (goal && !plan ? null : watch(city)) ?? lookOn(goal, look),
    ...spare.filter(aside),
  ];
  const here = bestOf(first, others, shown?.goal?.id === goal?.id ? shown?.steps[0]?.key : undefined);
  const there = !alone && here[0] && isIdle(here[0]) ? growsElsewhere(city) : null;
  const steps = there ? [there, ...here].slice(0, MOST_STEPS) : here;
  const [best] = steps;
  // The castle may be the goal itself, and is then the same step, found twice.
  const isOwn = own !== null && best?.key === own.key;
  // A trifle leaves him what he saves.
  const buys = best !== undefined && best.cost > (long ? CHEAP_SHARE * city.treasury : 0);
  return {
    ...{ goal, wait, steps, later, look },
    // Whoever has something to buy now needn't hear of it. A book out of the store costs nothing: he reads whether the land
    // waits for gold, too.
    saving:
      (own && !(learning && own.cost === 0)) || buys
        ? ''
        : savingLine(city, saving, dreams, ready, best?.key === wish?.key ? undefined : wish),
    own: isOwn,
    before: own !== null && !isOwn,
  };
}

/** The first step to which the report of the time away can lead. */
export function quickAction(city: City): { label: string; v: string } | null {
  if (isRealm(city)) return null;
  for (const { key, label, way } of agendaOf(city).steps) {
    const [what, id = ''] = key.split(':');
    if (key === 'raise:0') return { label, v: 'hall' };
    if (what === 'zone')
      return { label: `🧭 ${t('rira.do.zone', { zone: cityZones(city)[Number(id)]?.name ?? '' })}`, v: key };
    if (what === 'build') return { label, v: `build:${way.v}` };
  }
  return null;
}
