import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { isRecord } from '../../core/outside';
import { rand } from '../../core/rand';
import { called, said } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { heroNote, line, pushLog } from '../../core/state/log';
import { DUNGEON_KEY_BY_ID, DUNGEON_KEYS, DUNGEON_KILL_LOG_WINDOW, DUNGEONS } from '../../core/tables/dungeons';
import { firstName } from '../../core/tables/names';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { DungeonState } from '../../core/types/dungeon';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { cityTerrain, rimEdgeDist } from '../land/isleterrain';
import { pushEvent } from '../step/events';

/** Talismans, the dungeons that they open, and what a city remembers of them. */

export const DUNGEON_KEYS_MAX = 9;
export const DUNGEON_POWER_MAX = 10;
const KILLS_PER_POWER = 15;
const KILL_LOG_MAX = 200;
const GATE_DISTANCE = 280;
/** Metres of land that a gate keeps between itself and the cliff. */
const GATE_LAND = 16;

// The record

/** The city's dungeon record, made when it is first needed; its generator starts from the city's without a draw. */
export function dungeonState(city: City): DungeonState {
  city.zin ??= {
    rng: city.rng ^ 0x5a494e,
    keys: {},
    last: [],
    n: 0,
    ok: 0,
    got: 0,
    dn: [],
    dw: [],
    bt: [],
    kl: [],
  };
  return city.zin;
}

const isCount = (v: unknown): v is number => typeof v === 'number' && v >= 0 && Number.isFinite(v);

function countList(list: unknown): number[] {
  if (!Array.isArray(list) || list.length > DUNGEONS.length) return [];
  return list.map((n) => (isCount(n) ? n : 0));
}

function killLog(list: unknown): DungeonState['kl'] {
  if (!Array.isArray(list)) return [];
  const kept = list.filter(
    (row) => Array.isArray(row) && row.length === 3 && row.every(Number.isFinite) && DUNGEONS[row[1]] && row[2] >= 0,
  );
  return kept.slice(-KILL_LOG_MAX);
}

/** Repairs a loaded record; one that can't be trusted is dropped and starts anew. */
export function normDungeonState(city: City): void {
  const { zin } = city;
  if (zin === undefined) return;
  if (!isRecord(zin) || typeof zin.rng !== 'number' || !isRecord(zin.keys)) {
    delete city.zin;
    return;
  }
  zin.last = Array.isArray(zin.last) ? zin.last.filter((run) => isRecord(run) && DUNGEONS[run.d]) : [];
  for (const field of ['n', 'ok', 'got'] as const) zin[field] ??= 0;
  for (const field of ['dn', 'dw', 'bt'] as const) zin[field] = countList(zin[field]);
  for (const id of Object.keys(zin.keys)) {
    if (!Object.hasOwn(DUNGEON_KEY_BY_ID, id) || !isCount(zin.keys[id])) delete zin.keys[id];
  }
  if (zin.gate && !DUNGEONS[zin.gate.d]) delete zin.gate;
  if (zin.run && !(DUNGEONS[zin.run.d] && zin.run.res)) delete zin.run;
  zin.kl = killLog(zin.kl);
}

// Talismans

/** Adds a talisman to the vault unless it holds all it can. */
export function storeKey(zin: DungeonState, id: string): boolean {
  const held = zin.keys[id] ?? 0;
  if (held >= DUNGEON_KEYS_MAX) return false;
  zin.keys[id] = held + 1;
  zin.got++;
  return true;
}

/** A monster's death in the New Realm may leave talismans. */
export function dropDungeonKey(city: City, monster: Monster, killer: Hero | null, skip = false): void {
  if (skip || !isRealm(city) || monster.lord !== undefined) return;
  if (monster.zone < 0 && monster.zone !== ALTAR) return;
  const lair = monster.type === 'lair' || monster.zone === ALTAR;
  const source = lair ? 'lair' : monster.boss ? 'boss' : 'mon';
  const zin = dungeonState(city);
  for (const key of DUNGEON_KEYS) {
    if (key.from.bosses && !key.from.bosses.includes(monster.type)) continue;
    if (rand(zin) >= key.from[source] || !storeKey(zin, key.id)) continue;
    const name = killer ? firstName(killer.name) : said('tz.someone');
    pushLog(city, line('tz.log.drop', { icon: key.icon, key: called(key), name, n: zin.keys[key.id] ?? 0 }), 'good');
    if (killer) heroNote(city, killer, said('tz.note.drop', { icon: key.icon, key: called(key) }));
    pushEvent({ t: 'tz', k: 'key', x: monster.x, z: monster.z, key: key.id });
  }
}

// Places and strengths

/** Creatures slain in a dungeon during the last day. */
export function dungeonKills24h(city: City, d: number): number {
  let kills = 0;
  for (const [time, dungeon, n] of city.zin?.kl ?? []) {
    if (dungeon === d && time >= city.time - DUNGEON_KILL_LOG_WINDOW) kills += n;
  }
  return kills;
}

/** 1 to 10: a dungeon that is hunted often grows stronger, and pays more. */
export function dungeonPower(city: City, d: number): number {
  return Math.min(DUNGEON_POWER_MAX, 1 + Math.floor(dungeonKills24h(city, d) / KILLS_PER_POWER));
}

/** The Hunter's Stone, where volunteers gather. */
export const stonePoint = (): Point => polarPoint(62, 108);

/** Where the gate stands; on an isle that ends before it, nearer to the city. */
export function dungeonGatePoint(city: City, d: number): Point {
  const angle = DUNGEONS[d]?.angle ?? 0;
  const rim = cityTerrain(city)?.rim ?? null;
  let far = GATE_DISTANCE;
  while (far > CITY_RADII.wallR && rimEdgeDist(rim, ...polarPoint(far, angle)) < GATE_LAND) far -= 4;
  return polarPoint(far, angle);
}
