import { noGold, payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { rand } from '../../core/rand';
import { called } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { heroMaxHp, leaveGround } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import {
  DUNGEON_GATE_TIME,
  DUNGEON_JOIN_CHANCE,
  DUNGEON_JOIN_TRAIT,
  DUNGEON_KEY_BY_ID,
  DUNGEON_PRIZE_SHARE,
  DUNGEONS,
} from '../../core/tables/dungeons';
import type { City } from '../../core/types/city';
import type { DungeonGate } from '../../core/types/dungeon';
import type { Hero } from '../../core/types/hero';
import { heroAvailable } from '../heroes/roster';
import { type Call, outRefusal, wantedBy } from '../heroes/wanted';
import { walkTo } from '../land/routing';
import { heroRewardRef } from '../missions/missions';
import { pushEvent } from '../step/events';
import { heroById } from '../step/stepcache';
import {
  DUNGEON_TEAM_MAX,
  DUNGEON_TEAM_MIN,
  endErrand,
  finishDungeonRun,
  heroRunRole,
  membersOf,
  refundPrize,
  releaseHero,
  startDungeonRun,
} from './dungeonrun';
import { RUN_TIME_MAX } from './dungeonsim';
import { DUNGEON_KEYS_MAX, dungeonState, stonePoint } from './talismans';

/** The gate that a talisman opens, and the heroes who gather there. */

/** Seconds that a team waits for more volunteers. */
export const DUNGEON_GATHER_TIME = 60;
const JOIN_HP = 0.6;
const HEALER_CALL = 4;
const STONE_EXIT = 100;

/** Spends a talisman, and the extra reward for the team, to open its dungeon's gate. */
export function openDungeon(city: City, d: number, reward: number): string | undefined {
  if (!isRealm(city)) return t('tz.err.realm');
  const dungeon = DUNGEONS[d];
  if (!dungeon) return t('tz.err.gone');
  if (city.zin?.gate || city.zin?.run) return t('tz.err.busy');
  const refusal = outRefusal(city);
  if (refusal) return refusal;
  const key = DUNGEON_KEY_BY_ID[dungeon.key];
  const held = city.zin?.keys[dungeon.key] ?? 0;
  if (held < 1) return t('tz.err.nokey', { key: key?.name ?? dungeon.key });
  const prize = Number.isFinite(reward) ? Math.max(0, Math.floor(reward)) : 0;
  if (prize > 0 && prize > city.treasury) return noGold(prize);
  if (prize > Math.max(0, city.treasury) * DUNGEON_PRIZE_SHARE + 1) return t('tz.err.prizeMax');

  const zin = dungeonState(city);
  zin.keys[dungeon.key] = held - 1;
  payGold(city, prize);
  zin.gate = { d, end: city.time + DUNGEON_GATE_TIME, prize, heroes: [] };
  pushLog(city, line('tz.log.open', { icon: dungeon.icon, name: called(dungeon), key: called(key) }), 'info');
  pushEvent({ t: 'tz', k: 'open' });
}

// Volunteers

/** What calls all of them, or this one, now or before whoever enters is out again. */
export const wantedOutside = (city: City, hero?: Hero): Call | undefined => wantedBy(city, hero, RUN_TIME_MAX);

const hasHealer = (city: City, gate: Pick<DungeonGate, 'heroes'>): boolean =>
  city.heroes.some((hero) => gate.heroes.includes(hero.id) && heroRunRole(hero) === 'heal');

/** How likely a hero volunteers when he looks for something to do. */
export function joinChance(city: City, gate: Pick<DungeonGate, 'heroes' | 'prize'>, hero: Hero): number {
  const call = heroRunRole(hero) === 'heal' && !hasHealer(city, gate) ? HEALER_CALL : 1;
  const share = gate.prize / Math.max(DUNGEON_TEAM_MIN, gate.heroes.length + 1);
  const lure = Math.min(2, share / Math.max(1, 10 * heroRewardRef(city, hero.level)));
  return DUNGEON_JOIN_CHANCE * (DUNGEON_JOIN_TRAIT[hero.trait] ?? 1) * call * (1 + lure);
}

const admits = (d: number, { level }: Hero): boolean => level >= (DUNGEONS[d]?.minL ?? Number.POSITIVE_INFINITY);

export const couldGo = (city: City, d: number): Hero[] =>
  city.heroes.filter((hero) => hero.state !== 'dead' && hero.state !== 'gone' && admits(d, hero));

/** How many heroes could go to a dungeon, once they have nothing else to do. */
export const dungeonFolk = (city: City, d: number): number => couldGo(city, d).length;

/** Those of them who are elsewhere now. */
export const dungeonBusy = (city: City, d: number): Hero[] =>
  couldGo(city, d).filter((hero) => !heroAvailable(hero) && hero.goal.k !== 'tz');

/**
 * The gate that could be opened next: there is a talisman for it, and a team. Harder ones pay more, but not for a team that
 * can't win: an easier one than `hard`, where the last team lost, comes first.
 */
export function readyGate(city: City, hard?: number): number {
  const { keys = {}, gate, run, last = [] } = city.zin ?? {};
  if (gate || run) return -1;
  const ready = DUNGEONS.map(({ key }, d) => (keys[key] ?? 0) > 0 && dungeonFolk(city, d) >= DUNGEON_TEAM_MIN);
  const lost = last[0]?.ok === false ? last[0].d : DUNGEONS.length;
  const easier = ready.slice(0, hard ?? lost).lastIndexOf(true);
  return easier < 0 ? ready.indexOf(true) : easier;
}

/** A hero who looks for something to do may volunteer at the open gate. */
export function joinDungeonGate(city: City, hero: Hero): boolean {
  const gate = city.zin?.gate;
  if (!gate || gate.heroes.length >= DUNGEON_TEAM_MAX || gate.end <= city.time) return false;
  if (!admits(gate.d, hero) || !heroAvailable(hero) || wantedOutside(city, hero)) return false;
  if (hero.hp < JOIN_HP * heroMaxHp(city, hero) || hero.goal.k === 'tz') return false;
  if (rand(city) >= joinChance(city, gate, hero)) return false;
  gate.heroes.push(hero.id);
  hero.mis = -1;
  hero.goal = { k: 'tz', go: false };
  leaveGround(hero);
  const [x, z] = stonePoint();
  const dx = (rand(city) - 0.5) * 3;
  const dz = (rand(city) - 0.5) * 3;
  walkTo(hero, x + dx, z + dz, STONE_EXIT);
  pushEvent({ t: 'bark', id: hero.id, k: 'wb' });
  return true;
}

// Waiting

const waitsForTeam = ({ goal, state }: Hero): boolean =>
  goal.k === 'tz' && !goal.go && state !== 'dead' && state !== 'gone';

function sendBack(hero: Hero): void {
  endErrand(hero);
  if (hero.state === 'busy') hero.state = 'town';
}

/** Keeps the volunteers who still wait or walk to the stone and aren't needed at home, and tells whether all of them are there. */
function countVolunteers(city: City, gate: DungeonGate): boolean {
  let kept = 0;
  let waiting = 0;
  for (const id of gate.heroes) {
    const hero = heroById.get(id);
    if (!hero) continue;
    if (!waitsForTeam(hero)) {
      releaseHero(hero);
      continue;
    }
    const call = wantedOutside(city, hero);
    // Each siege would scatter those who have come together in half an hour: they wait for its end.
    if (call && call !== 'wall') {
      sendBack(hero);
      continue;
    }
    gate.heroes[kept++] = id;
    if (hero.state === 'busy') waiting++;
  }
  gate.heroes.length = kept;
  return waiting === kept;
}

function closeDungeonGate(city: City): void {
  const zin = dungeonState(city);
  const { gate } = zin;
  const dungeon = gate && DUNGEONS[gate.d];
  if (!dungeon) return;
  zin.keys[dungeon.key] = Math.min(DUNGEON_KEYS_MAX, (zin.keys[dungeon.key] ?? 0) + 1);
  refundPrize(city, gate.prize);
  for (const hero of membersOf(city, gate.heroes)) if (hero.goal.k === 'tz') sendBack(hero);
  delete zin.gate;
  pushLog(city, line('tz.log.closed', { icon: dungeon.icon, name: called(dungeon) }), 'info');
  pushEvent({ t: 'tz', k: 'closed', d: gate.d });
}

function gateStep(city: City, gate: DungeonGate): void {
  if (outRefusal(city)) {
    closeDungeonGate(city);
    return;
  }
  const allThere = countVolunteers(city, gate);
  if (gate.heroes.length < DUNGEON_TEAM_MIN) {
    delete gate.ready;
    if (gate.end <= city.time) closeDungeonGate(city);
    return;
  }
  gate.ready ??= city.time;
  const full = gate.heroes.length >= DUNGEON_TEAM_MAX && allThere;
  if ((full || city.time - gate.ready >= DUNGEON_GATHER_TIME) && !wantedOutside(city)) startDungeonRun(city);
}

/** Every tick of a city with a dungeon record. */
export function stepDungeonGate(city: City): void {
  const { zin } = city;
  if (!zin) return;
  if (zin.gate) gateStep(city, zin.gate);
  if (zin.run && zin.run.end <= city.time) finishDungeonRun(city);
}
