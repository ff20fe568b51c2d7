import { housingCap, nextZone } from '../../core/formulas/cityrules';
import { rootOf } from '../../core/formulas/formulas';
import { embattled } from '../../core/formulas/wall';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { citiesOf, hallLevel, isRealm } from '../../core/state/city';
import { buildingCost, TOP_HALL } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { type ShownGoal, seeksParagon, tutorialGoal } from '../../game/goals/citygoals';
import { staysHome } from '../../game/heroes/roster';
import { bossOf, isFought } from '../../game/hunt/bossdare';
import { redoWaits } from '../../game/step/awaygold';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { gearGifts, PROJECT_HALL } from '../../game/town/lord';
import { heroesAfield } from '../../game/town/newage';
import { stepsBack } from '../../settings/passedsteps';
import { cityMark } from '../kit/labels';
import { abyssTrip } from './abyss';
import { buildAdvice } from './advisor';
import {
  buildersBusy,
  buyAgain,
  buyLess,
  chores,
  earnRedo,
  greaterParties,
  greaterWall,
  improve,
  lacking,
  MISSIONS,
  nextWish,
  opened,
  rewards,
  spoils,
  strengthen,
  watch,
  wonder,
} from './chores';
import { brief, firstMatch, leisure } from './free';
import {
  beatGiant,
  bossThere,
  castleLine,
  faresDue,
  goalPlan,
  isHandful,
  lure,
  minutesTo,
  missingGold,
  moreSettlers,
  PATIENCE,
  type Plan,
  roomFor,
  settler,
  stepOf,
  toBoss,
  toGrow,
  toOpen,
  toRealm,
  type Wait,
  waitOf,
} from './goalplan';
import { goalWay, type Way } from './goalway';
import { LED_GOALS } from './intro';
import { ESSENTIALS, lookAt, stands } from './look';
import { type Advice, PRESSING } from './needs';
import { longerNights } from './night';
import { pastimes } from './pastimes';
import { prey } from './prey';
import {
  affords,
  allButSaved,
  aNight,
  freeGold,
  isNear,
  isTrifle,
  leavesWages,
  mostSaved,
  spares,
  TRIFLE,
} from './purse';
import { ageLine, toAge } from './realms';
import { byWorth, isGrown, lessons, remedies, worthOf } from './remedies';
import { isBeset, isNewLord, newRoom, today, unseenRoom } from './rooms';
import {
  buildHere,
  chooseProject,
  isIdle,
  isPleasure,
  nextProject,
  passedKey,
  pays,
  questBounty,
  questEdict,
  raise,
  type Step,
  settled,
  stepTo,
  traveller,
  useCharm,
  withGain,
} from './steps';
import { smallWork } from './works';

/**
 * The one thing to do now. The goal card, the list behind 💡, the build menu and the report of the night all ask here, so that they
 * never want different things of the same lord.
 */

export interface Agenda {
  readonly goal: ShownGoal | null;
  /** What the goal waits for; nothing while it can be worked on. */
  readonly wait: Wait | null;
  /** What bars the castle, when the goal is about something else. */
  readonly castle: string;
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
  /** What the button has offered last that he could pay. */
  readonly offered?: Offered | undefined;
}

interface Offered {
  readonly step: Step;
  readonly at: number;
  readonly own: boolean;
}

/** Whoever has so much of the experience for a land doesn't go on a march, where he learns nothing. */
const ALL_BUT_LEARNED = 0.9;
/** So many steps are offered at most, and so many of the city's needs are heard. */
const MOST_STEPS = 4;
const ADVICE_HEARD = 6;

/** The land for which gold is saved and heroes learn meanwhile. */
const landOf = (wait: Wait | null): Wait['behind'] => wait?.behind ?? (wait?.land ? wait : undefined);

/** The boss of the first land, until he has fallen once: the way to all further land begins with that, and the fight is worth a look. */
function chance(city: City): Step | null {
  const [meadows] = city.zones;
  if (!meadows || meadows.bossKills > 0 || isRealm(city) || city.tutorial < LED_GOALS) return null;
  const boss = bossOf(city, 0);
  if (boss && isFought(boss))
    return stepTo('fight', `👑 ${t('rira.w.look')}: ${bossThere(city, 0)}`, 'focusMon', boss.id);
  return meadows.bounty > 0 ? null : stepOf(toBoss(city, 0));
}

// What the gold is for

/** What a lord saves for, one thing at a time: so much stays in the treasury, and he is offered it as soon as that is there. */
interface Sum {
  readonly cost: number;
  /** What the card says of it; nothing where the goal's own line does. */
  readonly line: string;
  readonly step?: Step;
}

const sumFor = (city: City, what: string, cost: number): Sum => {
  const isThere = affords(city, cost);
  return {
    cost,
    line: isThere ? t('rira.now.kept', { what, cost: fmtNum(cost) }) : `${what}: ${missingGold(city, cost)}`,
  };
};

/** What could be paid stays on the button for so many seconds, even if wages or thieves have taken gold meanwhile. */
const STANDS_S = 60;
/** Unless more than this part of its price is missing by now. */
const SHORT = 0.08;

/** Whether it can still be done: nobody has opened that land, built that building or raised it meanwhile. */
function isOpen(city: City, { key, way, cost }: Step): boolean {
  const [what, id = ''] = key.split(':');
  const { type, build, level = 0 } = city.plots[Number.parseInt(way.v, 10)] ?? {};
  if (what === 'zone') return city.zones[Number(id)]?.unlocked === false;
  if (what === 'build') return !type && !stands(city, id);
  return what === 'raise' && !!type && !build && buildingCost(type, level + 1) === cost;
}

/**
 * What could be paid a moment ago doesn't vanish under his hand: it stays payable, or says how much is missing. It takes nothing of a
 * greater sum for which he waits by now.
 */
function standing({ city, kept, goalStep, payable }: Affairs, { step, at = 0 }: Partial<Offered> = {}): Step | null {
  // What he has saved for meanwhile comes first.
  const ready = goalStep && goalStep.cost > 0 ? goalStep : payable;
  if (ready && ready.key !== step?.key) return null;
  // In a New Age the clock begins anew.
  if (!step || Math.abs(city.time - at) >= STANDS_S || (step.cost < kept && mostSaved(city, { cost: kept })))
    return null;
  if (!isOpen(city, step) || (isWork(step) && buildersBusy(city))) return null;
  if (leavesWages(city, step.cost)) return step;
  if (step.cost - freeGold(city) > SHORT * step.cost) return null;
  return { ...step, gain: 0, adds: missingGold(city, step.cost, false) };
}

/** While the New Realm lacks settlers, the old city keeps the fare of them all. */
function savingFares(city: City, realmPlan: Plan): Sum | null {
  const fares = faresDue(city);
  const next = settler(city);
  // Whoever could go is wanted against a boss first.
  if (fares.length === 0 || (!realmPlan && next)) return null;
  const cost = fares.reduce((sum, fare) => sum + fare, 0);
  const { saves = 0, buys = '' } = waitOf(realmPlan) ?? {};
  // While nobody can go, or somebody is on his way already, he only reads for how many the gold is kept.
  const line = !next || next.warpNow ? heldFares(city, fares.length) : buys && sumFor(city, buys, saves).line;
  return { cost, line: isTrifle(city, { cost }) ? '' : line };
}

/** Who would cross may lack a crystal or a bed, or be away: his lord sits on gold and must know what for. */
function heldFares({ realm }: City, n: number): string {
  const full = realm !== undefined && realm.heroes.length + (realm.inbox?.length ?? 0) >= housingCap(realm);
  return [t('rira.now.fares', { n }), full && t('game.rules.warpNoHousing')].filter(Boolean).join(' ');
}

/**
 * He saves for what the goal asks for, if its gold comes within the hour, or for what the city grows by next, whichever costs less. The
 * latter counts once most of its gold is there, or the shops have caught up with the castle.
 */
function savingFor(city: City, goalWait: Wait | null, growthWait: Wait | null): Sum | null {
  const { saves = 0, buys = '', line = '', at } = growthWait ?? {};
  const { saves: cost = 0 } = goalWait ?? {};
  const asked = cost > 0 && (minutesTo(city, cost) ?? 0) <= PATIENCE;
  const due = mostSaved(city, { cost: saves }) || lookAt(city).plan !== null || hallLevel(city) === TOP_HALL;
  const grows = saves > 0 && (isNewRealm(city) || (settled(city) && due));
  // With its gold there it waits for a builder, or for settlers who are away; of a boss another line tells.
  if (grows && !(asked && cost <= saves))
    return affords(city, saves) && !at ? { cost: saves, line: `${buys}: ${line}` } : sumFor(city, buys, saves);
  return asked ? { cost, line: '' } : null;
}

/**
 * While heroes lack strength or levels for the way on: from 80% of these on the gold for what comes next is kept if a night can't
 * bring it, from 95% on always.
 */
const NEARLY_READY = 0.8;
const ALL_BUT_READY = 0.95;

/**
 * Whether he keeps the gold for what comes after a hurdle. What a single night can bring he keeps only at the very end: until then it
 * does more where it makes heroes stronger.
 */
const isKept = (city: City, { cost }: Step, readiness: number): boolean =>
  readiness >= (cost > aNight(city) ? NEARLY_READY : ALL_BUT_READY);

/** What holds up the way on or the goal: a boss, or land for which heroes learn. What helps, and what comes after it. */
function hurdleOf(city: City, growthWait: Wait | null, goalWait: Wait | null) {
  const foe = growthWait?.foe ?? goalWait?.foe;
  const growthLand = landOf(growthWait);
  // A castle that could be raised comes before the land behind a boss.
  const ahead = growthLand ?? (goalWait?.land || city.plots[0]?.build ? landOf(goalWait) : undefined);
  const { land, learned = 0, meets } = (foe ? undefined : ahead) ?? {};
  // While heroes learn for a land, they are armed for whoever waits there.
  const rival = foe?.weak ? foe : meets;
  const gifts = rival || land ? gearGifts(city) : [];
  const cures = byWorth([...(rival ? remedies(city, rival, gifts) : []), ...(land ? lessons(city, gifts) : [])]);
  const hall = hallLevel(city) < TOP_HALL && growthWait?.foe ? raise(city, 0) : undefined;
  const after = land ?? growthWait?.opens ?? hall ?? goalWait?.opens;
  const readiness = foe?.dared === false ? foe.dare.strength : land ? learned : 1;
  return {
    foe,
    cures,
    after,
    learned,
    learning: land !== undefined,
    keptFor: after && isKept(city, after, readiness) ? after : undefined,
    long: isGrown(city) && (land !== undefined || foe?.weak === true),
  };
}

/** The `next` wonder; once the castle stands at its full height the next stage of a project, as long as that costs less. */
function greatWork(city: City, next: Step | undefined): Step | undefined {
  const { project, stage, cost } = nextProject(city);
  if (!next || hallLevel(city) < TOP_HALL || cost >= next.cost) return next;
  const brings = [project.a, project.b].map(({ icon, per }) => `${icon}+${fmtPct(percent(per))}`).join(' ');
  return { ...chooseProject(city), adds: `${project.icon} ${project.name} ${stage} · ${brings}` };
}

/** What he could have besides: his next building, or something small that helps against whoever bars the way; else a great work. */
function dreamOf(city: City, { cures, after }: ReturnType<typeof hurdleOf>, great: Step | undefined): Sum | null {
  const [dream] = [...nextWish(city), ...cures].filter(({ cost }) => cost > 0).sort((a, b) => a.cost - b.cost);
  // Nobody saves for so dear a remedy: smaller things do more for their price. He only reads what gold it lacks.
  if (dream && cures.includes(dream) && dream.cost > TRIFLE * (after?.cost ?? 0))
    return affords(city, dream.cost) ? null : { cost: 0, line: sumFor(city, withGain(dream), dream.cost).line };
  // Who could pay for the great work and for what his city grows by, and still hardly feels the small thing, reads of the great work.
  const left = city.treasury - (great?.cost ?? 0) - (after?.cost ?? 0);
  const step = dream && isTrifle({ treasury: left }, dream) ? (great ?? dream) : (dream ?? great);
  if (!step) return null;
  const sum = sumFor(city, withGain(step), step.cost);
  if (step === dream || isNear(city, step)) return { ...sum, step };
  // What is far off is only named: its gold is kept once most of it is there, or a night brings the rest.
  return hallLevel(city) === TOP_HALL ? { cost: 0, line: sum.line } : null;
}

interface Needs {
  /** What costs him heroes, or doesn't stay for long. */
  readonly first: readonly Step[];
  readonly pressing: readonly Step[];
  readonly useful: readonly Step[];
  readonly later: readonly Advice[];
}

/** What the advisor would do now, and what has to wait. */
function needsOf(city: City, kept: number): Needs {
  const [first, pressing, useful, later]: [Step[], Step[], Step[], Advice[]] = [[], [], [], []];
  // What presses may take from the sum until most of it is there: a city gets there sooner by growing.
  const near = mostSaved(city, { cost: kept }) ? kept : 0;
  for (const need of buildAdvice(city, ADVICE_HEARD)) {
    const { step, pri, quiet } = need;
    if (quiet) continue;
    const presses = pri >= PRESSING;
    if (step && need.first) first.push(step);
    else if (step && (isEssential(step) || spares(city, step, presses ? near : kept)))
      (presses ? pressing : useful).push(step);
    else later.push(need);
  }
  return { first, pressing, useful, later };
}

// What is offered

/** How things stand with a city: by this its lord is offered what he can do. */
type Affairs = ReturnType<typeof affairsOf>;
type Found = readonly (Step | null | undefined | false)[];

interface Offer {
  readonly find: (all: Affairs) => Found;
  readonly when?: (all: Affairs) => boolean;
  /**
   * What it may cost. `spare`: what he can spare beside his savings; `trifle`: next to nothing; `loan`: it earns its price by his next
   * visit, so it may come out of his savings, unless these are nearly complete. Nothing: no limit.
   */
  readonly takes?: 'spare' | 'trifle' | 'loan';
}

const isUrgent = ({ needs }: Affairs, { key }: Step): boolean => needs.first.some((one) => one.key === key);
const isWork = ({ key }: Step): boolean => /^(build|raise):/.test(key);
const isRaise = ({ key }: Step): boolean => key.startsWith('raise:');

/**
 * What the goal asks for and what the city grows by, the cheaper first: it could be paid sooner and stood there already, so the button
 * doesn't change as the gold for the other comes and goes. A new city sees to its first shops before its castle.
 */
function inTurn({ city, goalStep, growthSteps, hurdle }: Affairs): Found {
  if (isNewTown(city)) return [goalStep];
  // What helps against a boss who bars the way and costs nothing comes first: he may be gone in a moment.
  if (hurdle.foe && growthSteps[0]?.cost === 0) return [...growthSteps, goalStep];
  const { key = '', cost = 0 } = growthSteps[0] ?? {};
  // A tome out of the store can wait for the castle.
  const growsFirst = cost < (goalStep?.cost ?? 0) || (key === 'raise:0' && goalStep?.key === 'use:tome');
  return cost > 0 && growsFirst ? [...growthSteps, goalStep] : [goalStep, ...growthSteps];
}

/**
 * Gear against the boss who bars the way. It may come out of what is kept for afterwards, since heroes bring that gold back to the shops:
 * only what does far more for its price comes first.
 */
function arms({ city, growthWait, hurdle }: Affairs): Found {
  const gear = growthWait?.foe?.weak ? hurdle.cures.find(({ key }) => key === 'gear') : undefined;
  const isBeaten = gear && hurdle.cures.some((one) => one.cost > 0 && worthOf(one) > BETTER * worthOf(gear));
  return [!isBeaten && gear && affords(city, gear.cost) && gear];
}

/** Land that only its price closes, though neither his goal nor his castle asks for it: a city that is far from its sum grows by it. */
function newLand({ city, kept }: Affairs): Found {
  const step = stepOf(toOpen(city, nextZone(city)));
  return step && spares(city, step, mostSaved(city, { cost: kept }) ? kept : 0) ? [step] : [];
}

/** For what the city lacks, where idle houses have taken every plot. */
const room = ({ city, kept }: Affairs): Found => [
  roomFor(
    city,
    lacking(city).filter((kind) => spares(city, buildHere(city, 0, kind), kept)),
  ),
];

/** The next stage of a project, if it takes nothing of the gold that lies ready for something else: there is always one more. */
function smallProject({ city, payable }: Affairs): Found {
  const step = hallLevel(city) < PROJECT_HALL ? null : chooseProject(city);
  return step && spares(city, step, payable?.cost) ? [step] : [];
}
/** Nothing helps against whoever bars the way. If a project does, it stands among the cures, and it is rarely the cheapest one. */
const hasAll = ({ hurdle }: Affairs): boolean => hurdle.cures.length === 0;

const waitsLong = ({ hurdle }: Affairs): boolean => hurdle.long;
const isShort = ({ city, kept }: Affairs): boolean => city.treasury < kept;
const learns = ({ hurdle }: Affairs): boolean => hurdle.learned < ALL_BUT_LEARNED;
const hasTime = ({ city, fightNear, hurdle }: Affairs): boolean =>
  !fightNear && !isBeset(city) && (hurdle.long || rootOf(city).realm !== undefined);

/** All that a lord can do, the best first. Each step that is found tells the name of its row. */
const OFFERS: Readonly<Record<string, Offer>> = {
  urgent: { find: ({ needs }) => needs.first },
  chance: { find: ({ city }) => [earnRedo(city, true), chance(city)] },
  grow: { find: inTurn },
  arms: { find: arms },
  // Its film is there until the second match.
  firstMatch: { find: ({ city }) => [firstMatch(city)] },
  land: { find: newLand },
  // What presses and costs him next to nothing, such as beds; the rest of it comes later.
  pressingTrifles: { find: ({ city, needs }) => needs.pressing.filter((one) => isTrifle(city, one)) },
  // Something new each day, until he has read of it.
  newRoom: { find: ({ city }) => [newRoom(city)], when: hasTime },
  project: { find: smallProject, when: hasAll, takes: 'trifle' },
  // More hours of each night, before something dear that brings a percent.
  nights: { find: ({ city }) => [longerNights(city)], when: ({ payable }) => payable !== undefined, takes: 'trifle' },
  saved: { find: ({ payable }) => [payable] },
  loans: {
    find: ({ city }) => [traveller(city), longerNights(city), questEdict(city), questBounty(city)],
    takes: 'loan',
  },
  giant: { find: ({ city }) => [beatGiant(city)], when: waitsLong },
  pressing: { find: ({ needs }) => needs.pressing },
  opened: { find: ({ city }) => opened(city), takes: 'spare' },
  makeRoom: { find: room },
  newTown: { find: ({ growthSteps }) => growthSteps, when: ({ city }) => isNewTown(city) },
  thrift: { find: ({ city }) => [buyLess(city)], when: isShort },
  // Gold that waits for him, once he has spent what he has.
  rewards: { find: ({ city }) => [rewards(city)] },
  // Against whoever bars the way: what lures a boss, and what helps and costs little.
  lure: { find: ({ city, waits }) => waits.map((one) => lure(city, one)), takes: 'spare' },
  cheapCures: { find: ({ hurdle }) => hurdle.cures, takes: 'trifle' },
  trips: { find: (all) => [learns(all) && prey(all.city), abyssTrip(all.city)], when: (all) => all.timeForTrips },
  // The great things, for whoever has more than he can use.
  settlers: { find: ({ city }) => [moreSettlers(city)] },
  // It is sought while other goals go on, too.
  paragon: {
    find: ({ city }) => [seeksParagon(city) && stepOf(goalPlan(city, { k: 'paragon' }, null))],
    takes: 'spare',
  },
  wonder: {
    find: ({ city, hurdle, wonder }) => [wonder && spares(city, wonder, hurdle.after?.cost) && wonder],
    takes: 'spare',
  },
  // While he can only wait: gold to earn once more, small things that last, and what lies in store.
  redo: { find: ({ city }) => [earnRedo(city, false)] },
  parties: { find: ({ city }) => [greaterParties(city), improve(city)], when: waitsLong, takes: 'trifle' },
  spoils: { find: ({ city }) => spoils(city) },
  // Not while heroes learn for a land: the pace of a night leaves out the minutes with a charm.
  charm: { find: ({ city, hurdle }) => [!hurdle.learning && city.heroes.length > 0 && useCharm(city)], when: isShort },
  // He has read of it, and may still want to go there.
  unseenRoom: { find: ({ city }) => [unseenRoom(city)], when: hasTime },
  wall: { find: ({ city }) => [greaterWall(city)], when: waitsLong, takes: 'trifle' },
  cures: { find: ({ hurdle }) => hurdle.cures, takes: 'spare' },
  // The castle waits for the houses that lag behind: they go before a dear one that only makes heroes stronger.
  lagging: { find: ({ needs }) => needs.useful.filter(isRaise) },
  strengthen: { find: ({ city }) => strengthen(city), takes: 'spare' },
  // Before missions, which come and go with each hero who is free for a team.
  brief: { find: ({ city }) => brief(city) },
  useful: { find: ({ needs }) => needs.useful },
  smallWork: { find: ({ city, kept }) => [smallWork(city, kept)], takes: 'spare' },
  chores: { find: ({ city }) => [...chores(city), buyAgain(city)], takes: 'spare' },
  // Neither the turtle nor a giant stays for long.
  turtle: { find: ({ watchStep }) => [!isIdle(watchStep) && watchStep] },
  leisure: { find: ({ city }) => leisure(city) },
  // On his first evening he waits for gold again and again, and hasn't seen anything yet.
  firstRooms: { find: ({ city }) => [unseenRoom(city)], when: ({ city }) => isNewLord(city) },
  // Before a lord who has all else only looks on.
  lastWall: { find: ({ city }) => [greaterWall(city)], when: ({ city }) => isGrown(city), takes: 'trifle' },
  // In place of heroes at their work; nobody is led away from a fight, from a lair, or from what his goal is about.
  pastimes: {
    find: ({ city, fightNear }) => pastimes(city, fightNear),
    when: ({ watchStep, fightOn }) => watchStep.way.act === 'heroVisit' && !fightOn,
  },
  look: { find: ({ watchStep }) => [watchStep] },
};

/**
 * For so many seconds after its first hero has come the New Realm keeps its gold for the castle: a strong one has brought the rest by
 * then, a weak one needs shops.
 */
const FIRST_GOLD_S = 180;
/** Without its first shops a city earns nothing to save. */
const isEssential = ({ key }: Step): boolean => ESSENTIALS.some((kind) => key === `build:${kind}`);
/** A new city has its first shops before its castle grows. In the New Realm the castle brings more than all of them. */
const isNewTown = (city: City): boolean => !isRealm(city) && hallLevel(city) < 2 && !settled(city);
/** With so much of the castle's price there he goes on waiting for the rest. */
const FIRST_CASTLE = 0.8;
function isNewRealm(city: City): boolean {
  if (!isRealm(city) || hallLevel(city) > 1 || city.plots[0]?.build) return false;
  const first = Math.min(...city.heroes.map(({ joined }) => joined));
  return city.time - first < FIRST_GOLD_S || city.treasury >= FIRST_CASTLE * raise(city, 0).cost;
}

/** What takes some of the strongest away for a while. */
const sendsOut = ({ key }: Step): boolean => [MISSIONS, 'abyss', 'gate'].includes(key) || key.startsWith('prey:');

/** Whether he is offered it now, where it may cost so much. */
function suits(all: Affairs, step: Step, takes: Offer['takes']): boolean {
  const { city, goalStep, kept, fightNear, nearlyDare, dareTogether } = all;
  const { key, cost } = step;
  // Its one hero brings the gold for the castle, and nothing else takes it.
  if (isNewRealm(city) && (cost > 0 ? key !== 'raise:0' && !key.startsWith('warp:') : key === MISSIONS)) return false;
  // They would miss the fight that all wait for; but nothing brings as much as a night that is paid once more.
  const redo = key === MISSIONS && redoWaits(rootOf(city));
  const needsAll = nearlyDare || (dareTogether && key === MISSIONS);
  if (sendsOut(step) && !redo && (fightNear || (needsAll && goalStep?.key !== key))) return false;
  const saved = takes === 'loan' && !allButSaved(city, kept) ? 0 : kept;
  return !takes || isEssential(step) || (spares(city, step, saved) && (takes !== 'trifle' || isTrifle(city, step)));
}

/** What stands there gives way to whatever does so many times as much for its price. */
const BETTER = 2;

/**
 * Each thing once, and not more than a lord can choose from; what he has passed over steps back. `shown`: the key of what stood on the
 * button until now. If that costs gold it stays before all else that does, unless something does far more for its price.
 */
function bestOf(all: Affairs, shown?: string): Step[] {
  const steps = new Map<string, Step>();
  for (const [row, { find, when, takes }] of Object.entries(OFFERS)) {
    if (steps.size === MOST_STEPS) break;
    for (const one of when && !when(all) ? [] : find(all))
      if (one && steps.size < MOST_STEPS && !steps.has(one.key) && suits(all, one, takes))
        steps.set(one.key, { ...one, from: [row, one.from].filter(Boolean).join(': ') });
  }
  const best = [...steps.values()];
  const at = best.findIndex(({ key, cost }) => key === shown && cost > 0);
  const old = best[at];
  const isBeaten = old && best.slice(0, at).some((one) => one.cost > 0 && worthOf(one) > BETTER * worthOf(old));
  if (at > 0 && best[0]?.cost && !isBeaten) best.unshift(...best.splice(at, 1));
  const day = today(all.city);
  const isPassed = (one: Step, soon = false): boolean =>
    !isUrgent(all, one) && stepsBack(passedKey(all.city, one), day, soon);
  // As long as there is anything to do he isn't told to look on.
  const next = best.findIndex((one) => !isIdle(one) && !isPassed(one, isPleasure(one)));
  const wanted =
    next < 0 && best.every(isPleasure) ? best.findIndex((one) => !isPassed(one, one.key.startsWith('left:'))) : next;
  if (wanted > 0) best.unshift(...best.splice(wanted, 1));
  return best;
}

/** The lord has asked for a New Age: it is his goal now, and what he builds would be lost with the rest. */
function lastEvening(city: City): Agenda {
  const n = heroesAfield(rootOf(city));
  const goal = { id: 'age', text: n > 0 ? t('age.wait.on', { n }) : t('age.wait.soon'), hint: '', reward: 0 };
  const look = { act: 'mtab', v: 'age' };
  const steps = [stepTo('look', t('rira.w.look'), look.act, look.v)];
  return { goal, wait: null, castle: '', steps, look, later: [], saving: '', own: false, before: false };
}

/** What a city grows by. */
const GROWS = /^(build|raise|zone):/;

/** The card asks twice a second, and a look through the other city takes long: what it finds holds for so many seconds. */
const GROWTH_HOLDS = 10;
const growths = new WeakMap<City, { readonly at: number; readonly step: Step | undefined }>();

function growthOf(city: City): Step | undefined {
  const known = growths.get(city);
  if (known && Math.abs(city.time - known.at) < GROWTH_HOLDS) return known.step;
  const steps = bestOf(affairsOf(city));
  // He reads what will be on the button there.
  const step = steps.some(({ key }) => GROWS.test(key)) ? steps.find((one) => !isPleasure(one)) : undefined;
  growths.set(city, { at: city.time, step });
  return step;
}

/** Who can only look on here may not know that his other city could grow. */
function growsElsewhere(city: City): Step | null {
  const other = citiesOf(rootOf(city)).find((one) => one !== city);
  const found = other && growthOf(other);
  if (!found) return null;
  const { world = 0 } = other;
  return { ...stepTo('city', cityMark(city, world) + found.label, 'city', world), from: `otherCity: ${found.from}` };
}

/** Where nothing can be done he sees at least what it is about. */
const lookOn = (goal: ShownGoal | null, { act, v }: Way): Step =>
  stepTo('look', [t('rira.w.look'), goal?.text].filter(Boolean).join(': '), act, v, { why: goal?.hint });

/** All that the offers go by. */
function affairsOf(city: City) {
  const goal = tutorialGoal(city, TUTORIAL_QUESTS);
  const goalPlace = goal ? goalWay(city, goal.aim) : { act: 'focusPlot', v: '0' };
  const cityPlan = toGrow(city);
  const agePlan = cityPlan ? null : toAge(city);
  const growthPlan = cityPlan ?? agePlan;
  const castlePlan = hallLevel(city) < TOP_HALL ? growthPlan : null;
  const realmPlan = castlePlan ? null : toRealm(city);
  const plan = goal && goalPlan(city, goal.aim, castlePlan);
  const [asked, goalWait, growthWait] = [stepOf(plan), waitOf(plan), waitOf(growthPlan)];
  const fares = savingFares(city, realmPlan);
  const goalStep = asked && (!fares || spares(city, asked, fares.cost)) ? asked : null;
  const hurdle = hurdleOf(city, growthWait, goalWait);
  const nextWonder = wonder(city);
  const sum =
    fares ??
    savingFor(city, goalWait, goalStep?.cost ? null : (waitOf(realmPlan) ?? growthWait)) ??
    (hurdle.keptFor
      ? sumFor(city, withGain(hurdle.keptFor), hurdle.keptFor.cost)
      : dreamOf(city, hurdle, greatWork(city, nextWonder)));
  const held = !sum?.step || !affords(city, sum.cost) || (isWork(sum.step) && buildersBusy(city));
  const payable = held ? undefined : sum.step;
  const kept = held ? (sum?.cost ?? 0) : 0;
  const waits = [growthWait, goalWait].filter((one) => one !== null);
  // A boss who is about to come finds the strongest at home; one who may stay away is no reason to wait.
  const absentBosses = waits.filter(({ behind }) => behind);
  const fightOn = embattled(city) || hurdle.foe?.dared === true || waits.some((one) => one.fought);
  return {
    city,
    goal,
    goalPlace,
    goalStep,
    goalWait,
    waits,
    hurdle,
    sum,
    // Gold of which the button spends next to nothing; `payable` is what it was kept for.
    kept,
    payable,
    wonder: nextWonder,
    growthWait,
    castle: (cityPlan && castleLine(city, waitOf(cityPlan), goalWait)) || ageLine(city, waitOf(agePlan)),
    // What the city grows by: its castle, land, a second city.
    growthSteps: [stepOf(realmPlan), stepOf(growthPlan)].filter((one) => one !== null),
    needs: needsOf(city, kept),
    // He has a fight to see, or will have one in a moment.
    fightOn,
    // His strongest are wanted where they are: somebody is being fought, or about to be.
    fightNear: fightOn || absentBosses.some(({ rare }) => rare === undefined),
    // With everybody at home they dare sooner.
    nearlyDare: waits.some(({ foe }) => foe && foe.dare.strength >= NEARLY_READY),
    // They are few. That may last for days: it keeps nobody from greater things than a mission.
    dareTogether: waits.some(({ foe }) => foe && !foe.dared && isHandful(foe.dare)),
    // He waits for long, and nobody is about to come.
    timeForTrips: hurdle.long && absentBosses.length === 0,
    watchStep: (goal && !plan ? null : watch(city)) ?? lookOn(goal, goalPlace),
  };
}

/**
 * Asking changes nothing in the city, and keeps no agenda: whoever shows one hands it on as `shown` when he asks again. If it `stays`, its
 * first step remains the first as long as the goal is the same.
 * Remembered, even if a test changes the city: what the lord was told, so that he doesn't read something else a moment later (`told.ts`,
 * `watched` in `chores.ts`, `named` in `pastimes.ts`, `given` in `soon.ts`); and for 10 to 300 seconds what takes long to find (`growths`,
 * `reached` in `goalplan.ts`, `trials` in `remedies.ts`, `tried` in `prey.ts`).
 */
export function agendaOf(city: City, shown: Agenda | null = null, stays = true): Agenda {
  if (staysHome(city)) return lastEvening(city);
  const all = affairsOf(city);
  const { goal, goalPlace, goalStep, goalWait, growthWait, castle, hurdle, needs, sum } = all;
  const found = bestOf(all, stays && shown?.goal?.id === goal?.id ? shown?.steps[0]?.key : undefined);
  const still = standing(all, shown?.offered);
  // A fight is over sooner than he has the gold.
  const isGone = still && !found.some((one) => [still.key, 'fight'].includes(one.key) || isUrgent(all, one));
  const here = isGone ? [still, ...found].slice(0, MOST_STEPS) : found;
  const there = here.every(isPleasure) ? growsElsewhere(city) : null;
  const steps = there ? [there, ...here].slice(0, MOST_STEPS) : here;
  const [best] = steps;
  // The castle may be the goal itself, and is then the same step, found twice.
  const isOwn = isGone ? shown?.offered?.own === true : goalStep !== null && best?.key === goalStep.key;
  // What only stands there still doesn't begin its minute anew.
  const isPaid = best !== undefined && best.cost > 0 && !isGone && affords(city, best.cost);
  // What he saves for is told only while there is nothing to buy. In a long wait trifles don't count as that, nor does a tome out of the
  // store: he reads whether the land waits for gold, too.
  const canBuy = best !== undefined && best.cost > 0 && !(hurdle.long && isTrifle(city, { cost: best.cost }));
  // Nobody saves for a trifle, though it may wait for a builder.
  const tellsSum = sum && !(sum.step && isTrifle(city, sum));
  const isWaitedFor = (text: string): boolean => goalWait !== null && text.endsWith(`: ${goalWait.line}`);
  const isBusy = canBuy || (goalStep && !isPleasure(goalStep) && !(hurdle.learning && goalStep.cost === 0));
  const saving = !tellsSum || isBusy || isWaitedFor(sum.line) ? '' : sum.line;
  const isSaid = ({ text }: Advice): boolean => text === saving || isWaitedFor(text);
  const isTold = castle !== '' || (saving !== '' && sum?.cost === growthWait?.saves);
  return {
    goal,
    wait: goalWait,
    castle,
    steps,
    later: needs.later.filter((one) => !(one.growth && isTold) && !isSaid(one)),
    look: goalWait?.at ?? goalPlace,
    saving,
    own: isOwn,
    before: goalStep !== null && !isOwn,
    offered: isPaid ? { step: best, at: city.time, own: isOwn } : shown?.offered,
  };
}

/** What comes first, for the report of the time away, which leads there: nothing is paid in it. */
export function quickAction(city: City): { label: string; v: string } | null {
  if (isRealm(city)) return null;
  const first = agendaOf(city).steps.find((step) => !isPleasure(step));
  if (!first || pays(first)) return null;
  return { label: withGain(first), v: `${first.way.act}:${first.way.v}` };
}
