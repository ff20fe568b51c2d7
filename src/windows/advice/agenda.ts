import { esc } from '../../core/esc';
import { steadyIncome } from '../../core/formulas/income';
import { fmtNum, fmtPct, NUM_LOCALE, t } from '../../core/i18n';
import { improvementSlots } from '../../core/map/hexres';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { BUILDINGS, buildingCost, buildingName, TOP_HALL } from '../../core/tables/buildings';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City, Plot } from '../../core/types/city';
import { type ShownGoal, tutorialGoal } from '../../game/goals/citygoals';
import { lairBountyStep } from '../../game/hunt/lairs';
import { improvementCost } from '../../game/land/improvements';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import {
  bountyStep,
  FREE_FINISH,
  fmtDuration,
  hallBossNeed,
  plotBuildBlock,
  SCOUTS,
  upgradeBlock,
  ZONE_UNLOCK_KILLS,
  zoneUnlockBlock,
} from '../../game/town/build';
import { firstName } from '../kit/kit';
import { buildAdvice } from './advisor';
import { advicePlot, idleJobs, nextGoal } from './goal';
import { goalWay, type Way } from './goalway';
import { type Advice, ESSENTIALS, iconOf } from './look';

/**
 * The one thing to do now. The goal card, the list behind 💡 and the advisor all ask here, so that they never want different
 * things of the same lord.
 */

/** The button at the end of a way, which is ringed there. */
export type StepMark = '' | 'build' | 'upgrade' | 'unlock' | 'bounty' | 'lair';

export interface Step {
  /** What it is about: `build:inn`, `raise:0`, `zone:1`, `boss:0` and so on. */
  readonly key: string;
  /** What the gold button says. */
  readonly label: string;
  /** Why, in the advisor's words; empty for the goal's own step. */
  readonly why: string;
  readonly way: Way;
  readonly mark: StepMark;
  readonly cost: number;
}

export interface Wait {
  /** Short, for the closed card. */
  readonly em: string;
  readonly line: string;
  /** The sum that is being saved. */
  readonly saves?: number;
  /** Stronger heroes would end it sooner. */
  readonly weak?: true;
}

export interface Agenda {
  readonly goal: ShownGoal | null;
  /** What the goal waits for; nothing while it can be worked on. */
  readonly wait: Wait | null;
  /** All that can be done now, the best first. */
  readonly steps: readonly Step[];
  /** The first of them is the goal's own. */
  readonly own: boolean;
  /** What can't be done yet. */
  readonly later: readonly Advice[];
  /** Where the goal is worked on, whether it waits or not. */
  readonly look: Way;
}

type Plan = { readonly step: Step } | { readonly wait: Wait } | null;

/** While he saves, a lord is only sent to spend so much of the sum; what a city can't do without is worth any price. */
const CHEAP_SHARE = 0.1;
/** With so much of it saved he waits for the rest. */
const NEARLY = 0.7;
const HOUSES_NEEDED: readonly string[] = ['house', ...ESSENTIALS];
const OTHERS = 3;
/** Advice that comes before what would only help the goal. */
const PRESSING = 70;
/** While nobody dares to fight a boss, a lord may put up so many bounties. */
const SHY_BOUNTIES = 3;
/** And only out of a purse that holds so many. */
const RICH_BOUNTIES = 5;
/** Fewer heroes would not dare to fight the first boss, whatever the bounty. */
const FIRST_HUNT = 5;
/** What makes heroes stronger, in the order in which it helps. */
const STRENGTH = ['blacksmith', 'armorer', 'academy', 'guild'] as const;
const AWAY: readonly string[] = ['dead', 'gone', 'away'];
/** So many goals are the tutorial's own. */
const LED_GOALS = 3;

// Steps

const step = (key: string, label: string, act: string, v: string | number, more: Partial<Step> = {}): Step => ({
  ...{ key, label, why: '', mark: '', cost: 0 },
  ...more,
  way: { act, v: String(v) },
});

const buildHere = (city: City, plot: number, type: string, why = ''): Step =>
  step(
    `build:${type}`,
    `${iconOf(type)} ${t('rira.do.build', { name: buildingName(type, isRealm(city)) })}`,
    'advShow',
    `${plot}:${type}`,
    { why, mark: 'build', cost: buildingCost(type, 1) },
  );

function raise(city: City, plot: number, why = ''): Step {
  const { type, level = 0 } = city.plots[plot] ?? {};
  const kind = type ?? '';
  const lv = level + 1;
  const label =
    plot === 0 ? t('rira.do.hall', { lv }) : t('rira.now.raise', { name: buildingName(kind, isRealm(city)), lv });
  const cost = buildingCost(kind, lv);
  return step(`raise:${plot}`, `${iconOf(kind)} ${label}`, 'focusPlot', plot, { why, mark: 'upgrade', cost });
}

function exploreStep(city: City, z: number, why = ''): Step {
  const { icon = '🧭', name = '', unlockCost = 0 } = cityZones(city)[z] ?? {};
  const label = `${icon} ${t('rira.now.explore', { zone: name })}`;
  return step(`zone:${z}`, label, 'focusZone', z, { why, mark: 'unlock', cost: unlockCost });
}

// What a goal needs next

/** The gold is missing, and comes by itself. */
function saving({ treasury, ...city }: City, cost: number): Plan {
  const gold = Math.ceil(cost - treasury);
  const pace = steadyIncome({ treasury, ...city });
  const time = pace > 1 ? fmtDuration(Math.ceil((60 * gold) / pace)) : '';
  const line = t(time ? 'rira.now.gold' : 'rira.now.goldOnly', { gold: gold.toLocaleString(NUM_LOCALE), time });
  return { wait: { em: `💰 ${fmtNum(Math.floor(treasury))}/${fmtNum(cost)}`, line, saves: cost } };
}

const works = ({ plots }: City): Plot[] => plots.filter(({ type, build }) => build && type !== 'home');

function builderFree(city: City): Plan {
  const left = Math.min(...works(city).map(({ build }) => (build?.end ?? city.time) - city.time));
  if (!Number.isFinite(left)) return null;
  const time = fmtClock(left);
  return { wait: { em: `🔨 ${time}`, line: t('rira.now.builder', { time }) } };
}

/** Its last minute can be waived: that is something to do, too. */
function underWork(city: City, plot: number): Plan {
  const { type, build } = city.plots[plot] ?? {};
  if (!type || !build) return null;
  const name = buildingName(type, isRealm(city));
  const left = build.end - city.time;
  if (left <= FREE_FINISH) return { step: step(`finish:${plot}`, t('rira.now.finish', { name }), 'finishNow', plot) };
  const time = fmtClock(left);
  return { wait: { em: `🔨 ${time}`, line: t('rira.now.work', { name, time }) } };
}

/** With gold and idle builders: what is left are reasons that only a greater castle takes away. */
function carefree(city: City, hall: number): City {
  const plots = city.plots.map(({ build: _, ...site }, i) => (i === 0 ? { ...site, level: hall } : site));
  return { ...city, treasury: Number.MAX_SAFE_INTEGER, plots };
}

const spotFor = (city: City, type: string): number =>
  city.plots.findIndex((site, i) => i > 0 && !site.type && !plotBuildBlock(city, i, type));

function toBuild(city: City, type: string): Plan {
  const begun = city.plots.findIndex((site) => site.type === type && site.build);
  if (begun >= 0) return underWork(city, begun);
  const hall = hallLevel(city);
  const plot = spotFor(carefree(city, hall), type);
  if (plot < 0) {
    const grown = spotFor(carefree(city, TOP_HALL), type) >= 0;
    return grown ? toCastle(city) : null;
  }
  const cost = buildingCost(type, 1);
  if (city.treasury < cost) return saving(city, cost);
  return plotBuildBlock(city, plot, type) ? builderFree(city) : { step: buildHere(city, plot, type) };
}

function toCastle(city: City): Plan {
  if (city.plots[0]?.build) return underWork(city, 0);
  const level = hallLevel(city) + 1;
  if (level > TOP_HALL) return null;
  const need = hallBossNeed(city, level);
  if (need && (city.zones[need[0]]?.bossKills ?? 0) < need[1]) return toBoss(city, ...need);
  const cost = buildingCost('townhall', level);
  if (city.treasury < cost) return saving(city, cost);
  return upgradeBlock(city, 0) ? builderFree(city) : { step: raise(city, 0) };
}

function toBoss(city: City, z: number, need = 1): Plan {
  const [zone, state] = [cityZones(city)[z], city.zones[z]];
  if (!zone || !state) return null;
  if (!state.unlocked) return toZone(city, z);
  const boss = city.monsters.find((one) => one.boss && one.zone === z && one.hp > 0 && one.type !== 'bloodmoon');
  const count = need > 1 ? ` · ${state.bossKills}/${need}` : '';
  const name = zone.bossName;
  if (!boss) {
    const time = fmtClock(state.bossTimer);
    return { wait: { em: `👑 ${time}${count}`, line: t('rira.now.bossIn', { boss: name, time }) + count } };
  }
  const cost = bountyStep(city, z);
  const hunted = city.heroes.some(({ target }) => target === boss.id);
  const more = !hunted && state.bounty < SHY_BOUNTIES * cost && city.treasury >= RICH_BOUNTIES * cost;
  if (more || (state.bounty <= 0 && city.treasury >= cost)) {
    const label = t(state.bounty > 0 ? 'rira.now.bountyMore' : 'rira.now.bounty', { boss: name });
    return { step: step(`boss:${z}`, `👑 ${label}`, 'focusMon', boss.id, { mark: 'bounty', cost }) };
  }
  const pct = fmtPct(Math.ceil((100 * boss.hp) / Math.max(1, boss.maxHp)));
  return { wait: { em: `👑 ${pct}${count}`, line: t('rira.now.bossHp', { boss: name, pct }) + count, weak: true } };
}

function toZone(city: City, z: number): Plan {
  const zone = cityZones(city)[z];
  const before = city.zones[z - 1];
  if (!zone || !before || zone.wild || zone.belt !== undefined) return null;
  if (!before.unlocked) return toZone(city, z - 1);
  const kills = ZONE_UNLOCK_KILLS[z] ?? 1;
  if (before.bossKills < kills) return toBoss(city, z - 1, kills);
  const have = city.heroes.filter(({ state, level }) => state !== 'gone' && level >= zone.minL).length;
  if (have < SCOUTS) {
    const line = t('rira.now.scouts', { have, need: SCOUTS, lv: zone.minL });
    return { wait: { em: `🧙 ${have}/${SCOUTS}`, line, weak: true } };
  }
  if (city.treasury < zone.unlockCost) return saving(city, zone.unlockCost);
  return zoneUnlockBlock(city, z) ? null : { step: exploreStep(city, z) };
}

function toArena(city: City): Plan {
  if (buildingLevel(city, 'arena') === 0) return toBuild(city, 'arena');
  const time = fmtClock(city.arena.timer);
  return { wait: { em: `🏟️ ${time}`, line: t('rira.now.arena', { time }) } };
}

function toWorldBoss(city: City): Plan {
  const { active, id, timer } = city.worldBoss;
  const boss = active ? city.monsters.find((one) => one.id === id && one.hp > 0) : undefined;
  if (boss) {
    const pct = fmtPct(Math.ceil((100 * boss.hp) / Math.max(1, boss.maxHp)));
    return { wait: { em: `🐉 ${pct}`, line: t('rira.w.wboss', { pct }) } };
  }
  if (!(timer > 0)) return null;
  const time = fmtClock(timer);
  return { wait: { em: `🐉 ${time}`, line: t('rira.now.wboss', { time }) } };
}

const HEROES_ASKED: Readonly<Record<string, number>> = { heroes6: 6, heroes12: 12 };

function toPeople(city: City, need: number): Plan {
  const have = city.heroes.length;
  return { wait: { em: `👥 ${have}/${need}`, line: t('rira.now.people', { have, need }) } };
}

function goalPlan(city: City, { id, endless }: ShownGoal): Plan {
  if (endless) return null;
  const goal = nextGoal(city);
  switch (goal?.k) {
    case 'zone':
      return toZone(city, goal.z);
    case 'boss':
      return toBoss(city, goal.z);
    case 'hall':
      return toCastle(city);
    case 'arena':
      return toArena(city);
    case 'wboss':
      return toWorldBoss(city);
  }
  // The arena's matches bring relics.
  if (id === 'relic') return toArena(city);
  const people = isRealm(city) ? undefined : HEROES_ASKED[id];
  if (people !== undefined) return toPeople(city, people);
  if (id.startsWith('hall')) return toCastle(city);
  return Object.hasOwn(BUILDINGS, id) ? toBuild(city, id) : null;
}

// What the advisor says, as far as it can be done now

function adviceStep(city: City, advice: Advice): Step | null {
  const { icon, text, act, v = '', btn } = advice;
  const spot = advicePlot(city, advice);
  if (spot) return plotBuildBlock(city, spot.plot, spot.type) ? null : buildHere(city, spot.plot, spot.type, text);
  const id = Number(v);
  switch (act) {
    case undefined:
      return icon === '😟' ? step('mood', `😟 ${t('rira.now.mood')}`, 'mtab', 'main', { why: text }) : null;
    case 'focusPlot':
      return upgradeBlock(city, id) ? null : raise(city, id, text);
    case 'focusZone': {
      const cost = cityZones(city)[id]?.unlockCost ?? 0;
      const shut = city.zones[id]?.unlocked === false && !zoneUnlockBlock(city, id) && city.treasury >= cost;
      return shut ? exploreStep(city, id, text) : null;
    }
    case 'focusLair':
      if (city.treasury < lairBountyStep(city)) return null;
      return step('lair', `🕳️ ${t('rira.now.lair')}`, act, v, { why: text, mark: 'lair' });
    case 'selHero':
      return null;
    case 'tab':
      return v === 'missions'
        ? missionStep(text)
        : step(`tab:${v}`, `${icon} ${t('ui.common.go')}`, act, v, { why: text });
    default:
      return step(`${act}:${v}`, `${icon} ${btn ?? t('ui.common.go')}`, act, v, { why: text });
  }
}

/** The first boss doesn't stay for ever, and the way into the land leads past him. */
function chance(city: City): Step | null {
  const [meadows] = city.zones;
  if (isRealm(city) || city.tutorial < LED_GOALS || city.heroes.length < FIRST_HUNT) return null;
  if (!meadows || meadows.bossKills > 0 || meadows.bounty > 0) return null;
  const plan = toBoss(city, 0);
  return plan && 'step' in plan ? plan.step : null;
}

/** A place in the lord's land where something could stand. */
function landStep(city: City): Step[] {
  if (isRealm(city) || !city.terr || city.tes?.length || improvementSlots(hallLevel(city)) === 0) return [];
  const cost = improvementCost(city, 1);
  return city.treasury < cost ? [] : [step('land', `🧭 ${t('rira.now.land')}`, 'world', '', { cost })];
}

/** Who waits for his heroes to grow can help them. */
function strength(city: City): Step[] {
  const type = STRENGTH.find(
    (kind) => buildingLevel(city, kind) === 0 && city.plots.every((site) => site.type !== kind),
  );
  const plot = type ? spotFor(city, type) : -1;
  if (!type || plot < 0) return [];
  const why = t('game.advisor.hallBossFixBuild', {
    name: buildingName(type, isRealm(city)),
    cost: buildingCost(type, 1),
  });
  return [buildHere(city, plot, type, why)];
}

const missionStep = (why = ''): Step => step('tab:missions', `📋 ${t('rira.now.mission')}`, 'tab', 'missions', { why });

/** Sends out who has nothing to do, and where there is nobody, shows what the others are at. */
function quietSteps(city: City): Step[] {
  const steps = idleJobs(city).some(({ v }) => v === 'missions') ? [missionStep()] : [];
  const hero = city.heroes.find(({ state }) => !AWAY.includes(state));
  if (hero)
    steps.push(step('watch', `👀 ${t('rira.now.watch', { name: esc(firstName(hero)) })}`, 'heroVisit', hero.id));
  return steps;
}

/** Whether it is worth it though the lord saves for something else. */
function worthIt({ treasury }: City, { key, cost }: Step, saves: number | undefined, presses: boolean): boolean {
  if (!saves || cost <= CHEAP_SHARE * saves) return true;
  if (treasury > NEARLY * saves || !presses) return false;
  return key.startsWith('raise:') ? key !== 'raise:0' : HOUSES_NEEDED.some((kind) => key === `build:${kind}`);
}

/** A match is told of in the arena's own window: champions, rivals, the last fight. */
const placeOf = (city: City, { id }: ShownGoal): Way =>
  ['arenaWin', 'relic'].includes(id) && buildingLevel(city, 'arena') > 0
    ? { act: 'tab', v: 'arena' }
    : goalWay(city, id);

export function agendaOf(city: City): Agenda {
  const goal = tutorialGoal(city, TUTORIAL_QUESTS);
  const plan = goal && goalPlan(city, goal);
  const wait = plan && 'wait' in plan ? plan.wait : null;
  const own = plan && 'step' in plan ? plan.step : null;
  const first = chance(city);
  const steps = [first, own].filter((one) => one !== null && one !== undefined);
  const later: Advice[] = [];
  const add = (one: Step): void => {
    if (steps.length < OTHERS + 1 && steps.every(({ key }) => key !== one.key)) steps.push(one);
  };
  const advised = buildAdvice(city, OTHERS + 3);
  const pressing = advised.filter(({ pri }) => pri >= PRESSING);
  const hear = (all: readonly Advice[]): void => {
    for (const advice of all) {
      const found = adviceStep(city, advice);
      if (found && worthIt(city, found, wait?.saves, advice.pri >= PRESSING)) add(found);
      else later.push(advice);
    }
  };
  hear(pressing);
  if (wait?.weak) strength(city).forEach(add);
  hear(advised.filter((advice) => !pressing.includes(advice)));
  const look = goal ? placeOf(city, goal) : { act: 'focusPlot', v: '0' };
  for (const one of landStep(city)) if (worthIt(city, one, wait?.saves, false)) add(one);
  // Where nobody knows a shorter way, the goal's own place is the next step.
  if (goal && !plan) add(step('look', t('rira.w.look'), look.act, look.v));
  quietSteps(city).forEach(add);
  const [best] = steps;
  return { goal, wait, steps, own: best !== undefined && (best === own || best.key === 'look'), later, look };
}
