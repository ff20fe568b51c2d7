import { fmtNum, fmtPct, t } from '../../core/i18n';
import { isBuildPlot } from '../../core/map/layout';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import {
  BUILDING_IDS,
  BUILDINGS,
  buildingCost,
  buildingName,
  REALM_ONLY_BUILDINGS,
  TOP_HALL,
} from '../../core/tables/buildings';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { hallBossNeed, SCOUTS, ZONE_UNLOCK_KILLS } from '../../game/town/build';
import { EDICTS, edictHidden, edictReady } from '../../game/town/lord';
import { missionsOpen } from '../../game/town/opened';
import type { Advice } from './look';
import { spotFor } from './steps';

/** What the current goal waits for, and what can be done meanwhile. */

export interface GoalStatus {
  /** Short, for the closed goal card. */
  em: string;
  line: string;
  wait: boolean;
  /** The zone to look at. */
  zone?: number;
  /** Only gold is missing. */
  gold?: true;
}

type GoalKind = { k: 'zone' | 'boss'; z: number } | { k: 'arena' | 'wboss' } | { k: 'hall'; lv: number };

/** The next step is the player's own; a tick would look like a goal that is done. */
const GO = '👉';

// Which kind of goal it is

/** One change to the city each, and the kind of goal that it would complete. */
function* attempts(city: City): Generator<[GoalKind, City]> {
  const { zones, arena, worldBoss, plots } = city;
  for (let z = 1; z < zones.length; z++) {
    if (zones[z]?.unlocked) continue;
    yield [
      { k: 'zone', z },
      { ...city, zones: zones.map((one, i) => (i === z ? { ...one, unlocked: true } : one)) },
    ];
  }
  for (let z = 0; z < zones.length; z++) {
    const more = zones.map((one, i) => (i === z ? { ...one, bossKills: one.bossKills + 1 } : one));
    yield [
      { k: 'boss', z },
      { ...city, zones: more },
    ];
  }
  yield [{ k: 'arena' }, { ...city, arena: { ...arena, wins: arena.wins + 1 } }];
  yield [{ k: 'wboss' }, { ...city, worldBoss: { ...worldBoss, kills: worldBoss.kills + 1 } }];
  for (let lv = hallLevel(city) + 1; lv <= TOP_HALL; lv++) {
    yield [
      { k: 'hall', lv },
      { ...city, plots: plots.map((one, i) => (i === 0 ? { ...one, level: lv } : one)) },
    ];
  }
}

const kinds = new Map<number, GoalKind | null>();

/** Found by trying what would complete the goal: dozens of copies, so each goal is looked at once. */
export function nextGoal(city: City): GoalKind | null {
  if (isRealm(city)) return null;
  const goal = TUTORIAL_QUESTS[city.tutorial];
  if (!goal || goal.done(city)) return null;
  const known = kinds.get(city.tutorial);
  if (known !== undefined) return known;
  let found: GoalKind | null = null;
  for (const [kind, changed] of attempts(city)) {
    if (!goal.done(changed)) continue;
    found = kind;
    break;
  }
  kinds.set(city.tutorial, found);
  return found;
}

// How it stands

const healthLeft = ({ hp, maxHp }: Monster): string => fmtPct(Math.ceil((100 * hp) / Math.max(1, maxHp)));
/** Rounded down, so that a price never looks paid before it is. */
const purse = (city: City, cost: number): string => `💰 ${fmtNum(Math.floor(city.treasury))}/${fmtNum(cost)}`;

export function bossGoalStatus(city: City, z: number, need: number): GoalStatus {
  const boss = cityZones(city)[z]?.bossName ?? '';
  const have = city.zones[z]?.bossKills ?? 0;
  const suffix = need > 1 ? ` ${have}/${need}` : '';
  const kills = need > 1 ? ` ${t('rira.w.kills', { have, need })}` : '';
  const alive = city.monsters.find((one) => one.boss && one.zone === z && one.hp > 0 && one.type !== 'bloodmoon');
  if (alive) {
    const pct = healthLeft(alive);
    return { em: `👑 ❤️ ${pct}${suffix}`, line: t('rira.w.bossHp', { boss, pct }) + kills, wait: true, zone: z };
  }
  const time = fmtClock(city.zones[z]?.bossTimer ?? 0);
  return { em: `👑 ⏳ ${time}${suffix}`, line: t('rira.w.bossIn', { boss, time }) + kills, wait: true, zone: z };
}

function zoneStatus(city: City, z: number): GoalStatus | null {
  const zone = cityZones(city)[z];
  const before = city.zones[z - 1];
  if (!zone || zone.wild || zone.belt !== undefined || !before?.unlocked) return null;
  const kills = ZONE_UNLOCK_KILLS[z] ?? 1;
  if (before.bossKills < kills) return bossGoalStatus(city, z - 1, kills);
  const have = city.heroes.filter(({ state, level }) => state !== 'gone' && level >= zone.minL).length;
  if (have < SCOUTS) {
    const line = t('rira.w.heroes', { have, need: SCOUTS, lv: zone.minL });
    return { em: `🧙 ${have}/${SCOUTS}`, line, wait: true, zone: z - 1 };
  }
  const cost = zone.unlockCost;
  if (city.treasury < cost) {
    return { em: purse(city, cost), line: t('rira.w.zoneGold', { cost }), wait: true, zone: z, gold: true };
  }
  return { em: GO, line: t('rira.w.zoneReady', { zone: zone.name }), wait: false, zone: z };
}

/** The zone boss that still bars the next castle level. */
function openBossNeed(city: City, level: number): readonly [zone: number, kills: number] | null {
  const need = hallBossNeed(city, level);
  return need && (city.zones[need[0]]?.bossKills ?? 0) < need[1] ? need : null;
}

function hallStatus(city: City): GoalStatus | null {
  const build = city.plots[0]?.build;
  const lv = hallLevel(city) + 1;
  if (build) {
    const time = fmtClock(build.end - city.time);
    return { em: `🔨 ${time}`, line: t('rira.w.hallBuild', { lv: build.to, time }), wait: true };
  }
  const need = openBossNeed(city, lv);
  if (need) return city.zones[need[0]]?.unlocked ? bossGoalStatus(city, ...need) : null;
  const cost = buildingCost('townhall', lv);
  if (city.treasury >= cost) return { em: GO, line: t('rira.w.hallReady', { lv }), wait: false };
  return { em: purse(city, cost), line: t('rira.w.hallGold', { lv, cost }), wait: true, gold: true };
}

function worldBossStatus(city: City): GoalStatus | null {
  const { active, id } = city.worldBoss;
  const boss = active ? city.monsters.find((one) => one.id === id && one.hp > 0) : undefined;
  if (!boss) return null;
  const pct = healthLeft(boss);
  return { em: `🐉 ${pct}`, line: t('rira.w.wboss', { pct }), wait: true };
}

export function goalStatus(city: City): GoalStatus | null {
  const goal = nextGoal(city);
  switch (goal?.k) {
    case 'boss':
      return city.zones[goal.z]?.unlocked ? bossGoalStatus(city, goal.z, 1) : null;
    case 'zone':
      return zoneStatus(city, goal.z);
    case 'arena': {
      if (buildingLevel(city, 'arena') === 0) return null;
      const time = fmtClock(city.arena.timer);
      return { em: `⏳ ${time}`, line: t('rira.w.arena', { time }), wait: true };
    }
    case 'wboss':
      return worldBossStatus(city);
    case 'hall':
      return hallStatus(city);
    default:
      return null;
  }
}

// Meanwhile

interface IdleJob {
  label: string;
  act: string;
  v?: string;
}

const edictOpen = (city: City): boolean =>
  EDICTS.some(
    ({ id, cost }) =>
      !edictHidden(city, id) &&
      (city.edicts[id]?.until ?? 0) <= city.time &&
      edictReady(city, id) &&
      city.treasury >= cost(city),
  );

/** Up to two useful things to do; none that costs gold while the goal waits for gold. */
export function idleJobs(city: City, gold = false): IdleJob[] {
  const jobs: IdleJob[] = [];
  if (missionsOpen(city) && city.missions.list.some(({ out, heroes }) => !out && heroes.length === 0)) {
    jobs.push({ label: t('rira.w.jobBoard'), act: 'tab', v: 'missions' });
  }
  if (!gold && edictOpen(city)) jobs.push({ label: t('rira.w.jobEdict'), act: 'mtab', v: 'edicts' });
  if (city.arena.last) jobs.push({ label: t('rira.w.jobArena'), act: 'replay' });
  return jobs.slice(0, 2);
}

// What the advisor wants built

/** These have plots of their own. */
const PLACED: readonly string[] = ['mechworks', 'commons', 'warp'];

function advisedKind(city: City, { icon, text }: Advice): string | undefined {
  const realm = isRealm(city);
  const kinds = BUILDING_IDS.filter((id) => {
    if (BUILDINGS[id]?.icon !== icon || PLACED.includes(id)) return false;
    if (!realm && REALM_ONLY_BUILDINGS.includes(id)) return false;
    if (BUILDINGS[id]?.unique && city.plots.some(({ type }) => type === id)) return false;
    return text.includes(buildingName(id, realm));
  });
  return kinds.length === 1 ? kinds[0] : undefined;
}

/** The first free plot on which it could stand, -1 for none; a lack of gold must not hide it. */
export function freePlot(city: City, type: string, fits?: (plot: number) => boolean): number {
  const rich = city.treasury < buildingCost(type, 1) ? { ...city, treasury: Number.MAX_SAFE_INTEGER } : city;
  return spotFor(rich, type, fits);
}

/** The free plot and the kind of building that a piece of advice means. */
export function advicePlot(city: City, advice: Advice): { plot: number; type: string } | null {
  const type = advice.act ? undefined : advisedKind(city, advice);
  const plot = type ? freePlot(city, type, isBuildPlot) : -1;
  return type && plot > 0 ? { plot, type } : null;
}
