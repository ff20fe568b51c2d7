import { monsterXp, xpLevelFactor } from '../../core/formulas/formulas';
import { heroDps } from '../../core/formulas/heropower';
import { noGold, payGold } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { isRecord } from '../../core/outside';
import { rand } from '../../core/rand';
import { isRealm } from '../../core/state/city';
import { heroMaxHp, heroSpeed, mechAtk } from '../../core/state/hero';
import { heroNote, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  DUNGEON_KEY_BY_ID,
  DUNGEON_KEYS,
  DUNGEONS,
  type Dungeon,
  dungeonBoss,
  TZ_CITY_CUT,
  TZ_FAIL_XP,
  TZ_FALLEN_FACTOR,
  TZ_GATE_TIME,
  TZ_JOIN_CHANCE,
  TZ_JOIN_TRAIT,
  TZ_KILL_LOG_WINDOW,
  TZ_LV_PAY,
  TZ_MAT_RANGE,
  TZ_PRIZE_SHARE,
} from '../../core/tables/dungeons';
import { ARTIFACT_BY_ID, ARTIFACTS, artifactPower, artifactPrice, MATERIALS } from '../../core/tables/materials';
import { firstName } from '../../core/tables/names';
import { ANCIENT_SKILLS, SKILL_BY_ID } from '../../core/tables/skills';
import type { City } from '../../core/types/city';
import type {
  DungeonGate,
  DungeonRun,
  DungeonRunRecord,
  DungeonState,
  RunMember,
  RunRole,
  RunSetup,
} from '../../core/types/dungeon';
import type { Hero, Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { giveGood, grantXp } from '../heroes/gain';
import { heroAvailable } from '../heroes/roster';
import { cityTerrain, rimEdgeDist } from '../land/isleterrain';
import { squareSpot, walkTo } from '../land/routing';
import { heroRewardRef, MISSION_KINDS } from '../missions/missions';
import { pushEvent } from '../step/events';
import { heroById } from '../step/stepcache';
import { stewardOpen } from '../town/goods';
import { bookIncome } from '../town/purse';
import { runResult } from './dungeonsim';

/** Talismans, the gate they open, the team that gathers there and what it brings home. */

export const DUNGEON_TEAM_MIN = 4;
export const DUNGEON_TEAM_MAX = 8;
export const DUNGEON_KEYS_MAX = 9;
export const DUNGEON_POWER_MAX = 10;
/** Seconds that a team waits for more volunteers, and that it walks to the dungeon. */
export const DUNGEON_GATHER_TIME = 60;
const DUNGEON_WALK_TIME = 80;

const KILLS_PER_POWER = 15;
const RUNS_KEPT = 5;
const KILL_LOG_MAX = 200;
const JOIN_HP = 0.6;
const HEALER_CALL = 4;
const FIND_CHANCE = 0.6;
const ANCIENT_SKILL_CHANCE = 0.1;
/** What nobody keeps is sold at the price of the last zone's artifacts. */
const ARTIFACT_ZONE = 5;
const STONE_EXIT = 100;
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

const dungeonRand = (city: City): number => rand(dungeonState(city));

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

const raise = (list: number[], d: number): void => {
  for (let i = list.length; i <= d; i++) list.push(0);
  list[d] = (list[d] ?? 0) + 1;
};

/** Adds a talisman to the vault unless it holds all it can. */
function storeKey(zin: DungeonState, id: string): boolean {
  const held = zin.keys[id] ?? 0;
  if (held >= DUNGEON_KEYS_MAX) return false;
  zin.keys[id] = held + 1;
  zin.got++;
  return true;
}

// Places and strengths

/** Creatures slain in a dungeon during the last day. */
export function dungeonKills24h(city: City, d: number): number {
  let kills = 0;
  for (const [time, dungeon, n] of city.zin?.kl ?? []) {
    if (dungeon === d && time >= city.time - TZ_KILL_LOG_WINDOW) kills += n;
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

function heroRunRole(hero: Pick<Hero, 'cls'>): RunRole {
  const cls = CLASS_BY_ID[hero.cls];
  if (cls?.role) return cls.role;
  if (hero.cls === 'medic') return 'heal';
  if (hero.cls === 'tank' || hero.cls === 'golem') return 'tank';
  return (cls?.range ?? 0) > 3 ? 'range' : 'melee';
}

/** No robot fits through the gates: everybody goes on foot. */
const footDps = (city: City, hero: Hero): number => heroDps(city, hero) / mechAtk(city, hero);

function runMember(city: City, hero: Hero): RunMember {
  const cls = CLASS_BY_ID[hero.cls];
  return {
    id: hero.id,
    n: firstName(hero.name),
    c: hero.cls,
    L: hero.level,
    hp: heroMaxHp(city, hero),
    cd: cls?.cd ?? 1,
    dps: footDps(city, hero),
    rg: cls?.range ?? 1.9,
    sp: heroSpeed(city, hero),
    pot: hero.potions,
    role: heroRunRole(hero),
    rgn: cls?.regen ?? 0,
  };
}

function median(values: number[]): number {
  values.sort((a, b) => a - b);
  return values[values.length >> 1] ?? 1;
}

const LEAST_LEVEL = Math.min(...DUNGEONS.map(({ minL }) => minL));

/** The typical hero among those whom any dungeon admits: the measure of its creatures. */
function runReference(city: City): RunSetup['ref'] {
  const present = city.heroes.filter(({ state, level }) => state !== 'gone' && level >= LEAST_LEVEL);
  return {
    dps: median(present.map((hero) => footDps(city, hero))),
    hp: median(present.map((hero) => heroMaxHp(city, hero))),
  };
}

/** How much a hero counts for in a run. */
function runScore(run: Pick<DungeonRun, 'set'>, hero: Hero): number {
  const member = run.set.team.find(({ id }) => id === hero.id);
  return member ? member.dps * member.hp : 0;
}

// Talismans

/** A monster's death in the New Realm may leave talismans. */
export function dropDungeonKey(city: City, monster: Monster, killer: Hero | null, skip = false): void {
  if (skip || !isRealm(city) || monster.lord !== undefined) return;
  if (monster.zone < 0 && monster.zone !== -2) return;
  const lair = monster.type === 'lair' || monster.zone === -2;
  const source = lair ? 'lair' : monster.boss ? 'boss' : 'mon';
  const zin = dungeonState(city);
  for (const key of DUNGEON_KEYS) {
    if (key.from.bosses && !key.from.bosses.includes(monster.type)) continue;
    if (rand(zin) >= key.from[source] || !storeKey(zin, key.id)) continue;
    const name = killer ? firstName(killer.name) : t('tz.someone');
    pushLog(city, t('tz.log.drop', { icon: key.icon, key: key.name, name, n: zin.keys[key.id] }), 'good');
    if (killer) heroNote(city, killer, t('tz.note.drop', { icon: key.icon, key: key.name }));
    pushEvent({ t: 'tz', k: 'key', x: monster.x, z: monster.z, key: key.id });
  }
}

// The gate

/** Spends a talisman, and the extra reward for the team, to open its dungeon's gate. */
export function openDungeon(city: City, d: number, reward: number): string | undefined {
  if (!isRealm(city)) return t('tz.err.realm');
  const dungeon = DUNGEONS[d];
  if (!dungeon) return t('tz.err.gone');
  if (city.zin?.gate || city.zin?.run) return t('tz.err.busy');
  const key = DUNGEON_KEY_BY_ID[dungeon.key];
  const held = city.zin?.keys[dungeon.key] ?? 0;
  if (held < 1) return t('tz.err.nokey', { key: key?.name ?? dungeon.key });
  const prize = Number.isFinite(reward) ? Math.max(0, Math.floor(reward)) : 0;
  if (prize > 0 && prize > city.treasury) return noGold(prize);
  if (prize > Math.max(0, city.treasury) * TZ_PRIZE_SHARE + 1) return t('tz.err.prizeMax');

  const zin = dungeonState(city);
  zin.keys[dungeon.key] = held - 1;
  payGold(city, prize);
  zin.gate = { d, end: city.time + TZ_GATE_TIME, prize, heroes: [] };
  pushLog(city, t('tz.log.open', { icon: dungeon.icon, name: dungeon.name, key: key?.name ?? dungeon.key }), 'info');
  pushEvent({ t: 'tz', k: 'open' });
}

function refundPrize(city: City, prize: number): void {
  city.treasury += prize;
  city.income.spent -= prize;
}

const hasHealer = (city: City, gate: DungeonGate): boolean =>
  city.heroes.some((hero) => gate.heroes.includes(hero.id) && heroRunRole(hero) === 'heal');

function joinChance(city: City, gate: DungeonGate, hero: Hero): number {
  const call = heroRunRole(hero) === 'heal' && !hasHealer(city, gate) ? HEALER_CALL : 1;
  const share = gate.prize / Math.max(DUNGEON_TEAM_MIN, gate.heroes.length + 1);
  const lure = Math.min(2, share / Math.max(1, 10 * heroRewardRef(city, hero.level)));
  return TZ_JOIN_CHANCE * (TZ_JOIN_TRAIT[hero.trait] ?? 1) * call * (1 + lure);
}

const admits = (d: number, { level }: Hero): boolean => level >= (DUNGEONS[d]?.minL ?? Number.POSITIVE_INFINITY);

/** How many heroes could go to a dungeon, once they have nothing else to do. */
export const dungeonFolk = (city: City, d: number): number =>
  city.heroes.filter((hero) => hero.state !== 'dead' && hero.state !== 'gone' && admits(d, hero)).length;

/** The gate that could be opened next: there is a talisman for it, and a team. Harder ones pay more. */
export function readyGate(city: City): number {
  const { keys = {}, gate, run } = city.zin ?? {};
  if (gate || run) return -1;
  const ready = DUNGEONS.map(({ key }, d) => (keys[key] ?? 0) > 0 && dungeonFolk(city, d) >= DUNGEON_TEAM_MIN);
  return ready.lastIndexOf(true);
}

/** A hero who looks for something to do may volunteer at the open gate. */
export function joinDungeonGate(city: City, hero: Hero): boolean {
  const gate = city.zin?.gate;
  if (!gate || gate.heroes.length >= DUNGEON_TEAM_MAX || gate.end <= city.time) return false;
  if (!admits(gate.d, hero) || !heroAvailable(hero)) return false;
  if (hero.hp < JOIN_HP * heroMaxHp(city, hero) || hero.goal.k === 'tz') return false;
  if (rand(city) >= joinChance(city, gate, hero)) return false;
  gate.heroes.push(hero.id);
  hero.mis = -1;
  hero.goal = { k: 'tz', go: false };
  hero.zone = -1;
  hero.target = -1;
  const [x, z] = stonePoint();
  const dx = (rand(city) - 0.5) * 3;
  const dz = (rand(city) - 0.5) * 3;
  walkTo(hero, x + dx, z + dz, STONE_EXIT);
  pushEvent({ t: 'bark', id: hero.id, k: 'wb' });
  return true;
}

const waitsForTeam = ({ goal, state }: Hero): boolean =>
  goal.k === 'tz' && !goal.go && state !== 'dead' && state !== 'gone';

/** Whoever was called away or fell is free for other errands. */
function releaseHero(hero: Hero): void {
  if (hero.mis === -1) hero.mis = undefined;
}

/** Keeps the volunteers who still wait or walk to the stone, and tells whether all of them are there. */
function countVolunteers(gate: DungeonGate): boolean {
  let kept = 0;
  let waiting = 0;
  for (const id of gate.heroes) {
    const hero = heroById.get(id);
    if (!hero) continue;
    if (!waitsForTeam(hero)) {
      releaseHero(hero);
      continue;
    }
    gate.heroes[kept++] = id;
    if (hero.state === 'busy') waiting++;
  }
  gate.heroes.length = kept;
  return waiting === kept;
}

function gateStep(city: City, gate: DungeonGate): void {
  const allThere = countVolunteers(gate);
  if (gate.heroes.length < DUNGEON_TEAM_MIN) {
    delete gate.ready;
    if (gate.end <= city.time) closeDungeonGate(city);
    return;
  }
  gate.ready ??= city.time;
  const full = gate.heroes.length >= DUNGEON_TEAM_MAX && allThere;
  if (full || city.time - gate.ready >= DUNGEON_GATHER_TIME) startDungeonRun(city);
}

/** Every tick of a city with a dungeon record. */
export function stepDungeonGate(city: City): void {
  const { zin } = city;
  if (!zin) return;
  if (zin.gate) gateStep(city, zin.gate);
  if (zin.run && zin.run.end <= city.time) finishDungeonRun(city);
}

const membersOf = (city: City, ids: readonly number[]): Hero[] =>
  ids.flatMap((id) => city.heroes.find((hero) => hero.id === id) ?? []);

function endErrand(hero: Hero): void {
  hero.goal = { k: 'idle' };
  releaseHero(hero);
}

function closeDungeonGate(city: City): void {
  const zin = dungeonState(city);
  const { gate } = zin;
  const dungeon = gate && DUNGEONS[gate.d];
  if (!dungeon) return;
  zin.keys[dungeon.key] = Math.min(DUNGEON_KEYS_MAX, (zin.keys[dungeon.key] ?? 0) + 1);
  refundPrize(city, gate.prize);
  for (const hero of membersOf(city, gate.heroes)) {
    if (hero.goal.k !== 'tz') continue;
    endErrand(hero);
    if (hero.state === 'busy') hero.state = 'town';
  }
  delete zin.gate;
  pushLog(city, t('tz.log.closed', { icon: dungeon.icon, name: dungeon.name }), 'info');
  pushEvent({ t: 'tz', k: 'closed', d: gate.d });
}

// Out and back

/** A spot near the dungeon's gate. */
function gateSpot(city: City, d: number): Point {
  const [x, z] = dungeonGatePoint(city, d);
  const dx = (dungeonRand(city) - 0.5) * 3;
  return [x + dx, z + (dungeonRand(city) - 0.5) * 3];
}

const namesOf = (heroes: readonly Hero[]): string[] => heroes.map((hero) => firstName(hero.name));

/** The whole run is decided here; the heroes only have to live through it. */
function startDungeonRun(city: City): void {
  const zin = dungeonState(city);
  const { gate } = zin;
  const dungeon = gate && DUNGEONS[gate.d];
  if (!dungeon) return;
  const { d, prize } = gate;
  const team = membersOf(city, gate.heroes).slice(0, DUNGEON_TEAM_MAX);
  const power = dungeonPower(city, d);
  const set: RunSetup = {
    d,
    seed: Math.floor(dungeonRand(city) * 2147483647) | 0,
    ref: runReference(city),
    team: team.map((hero) => runMember(city, hero)),
    ...(power > 1 ? { lv: power } : {}),
  };
  const res = runResult(set);
  zin.n++;
  raise(zin.dn, d);
  const t0 = city.time + DUNGEON_WALK_TIME;
  zin.run = { id: zin.n, d, set, res, prize, heroes: team.map(({ id }) => id), t0, end: t0 + res.t };
  delete zin.gate;
  for (const hero of team) {
    hero.goal = { k: 'tz', go: true };
    hero.zone = -1;
    hero.target = -1;
    const [x, z] = gateSpot(city, d);
    walkTo(hero, x, z, dungeon.road);
  }
  const names = namesOf(team).join(', ');
  pushLog(city, t('tz.log.out', { icon: dungeon.icon, name: dungeon.name, names }), 'hero');
  pushEvent({ t: 'tz', k: 'out' });
}

interface Earnings {
  gold: number;
  cut: number;
  xp: number;
}

/** Longer runs through stronger dungeons are worth more. */
const runWorth = ({ res, set }: DungeonRun): number => Math.max(1, res.t / 60) * (1 + TZ_LV_PAY * ((set.lv ?? 1) - 1));

function payHero(city: City, run: DungeonRun, dungeon: Dungeon, hero: Hero, team: number, sum: Earnings): void {
  const worth = dungeon.pay * runWorth(run) * (run.res.fallen.includes(hero.id) ? TZ_FALLEN_FACTOR : 1);
  const lesson = monsterXp('blob', hero.level) * xpLevelFactor(hero.level, hero.level);
  const xp = 4 * MISSION_KINDS.dungeon.xp * worth * lesson * (run.res.ok ? 1 : TZ_FAIL_XP);
  grantXp(city, hero, xp);
  sum.xp += xp;
  if (!run.res.ok) return;
  const gold = 3 * heroRewardRef(city, hero.level) * worth + run.prize / team;
  const cut = gold * TZ_CITY_CUT;
  hero.gold += gold - cut;
  hero.earned += gold - cut;
  sum.gold += gold;
  sum.cut += cut;
}

function bringHome(city: City, run: DungeonRun, dungeon: Dungeon, hero: Hero, team: number, sum: Earnings): void {
  const { ok, fallen } = run.res;
  const fell = fallen.includes(hero.id);
  [hero.x, hero.z] = gateSpot(city, run.d);
  hero.zone = -1;
  hero.target = -1;
  payHero(city, run, dungeon, hero, team, sum);
  hero.hp = heroMaxHp(city, hero) * (fell ? 0.1 : ok ? 0.6 : 0.3);
  hero.happiness = clamp(hero.happiness + (ok ? 8 : -4) - (fell ? 6 : 0), 0, 100);
  const { name } = dungeon;
  heroNote(city, hero, ok ? t('tz.note.done', { name, boss: dungeonBoss(dungeon).name }) : t('tz.note.fail', { name }));
  endErrand(hero);
  const [x, z] = squareSpot(city);
  walkTo(hero, x, z, dungeon.road);
}

const clock = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

function noteBestTime(
  city: City,
  zin: DungeonState,
  run: DungeonRun,
  dungeon: Dungeon,
  summary: DungeonRunRecord,
): void {
  const time = Math.round(run.res.t);
  const old = zin.bt[run.d] ?? 0;
  if (old > 0 && time >= old) return;
  for (let i = zin.bt.length; i < run.d; i++) zin.bt.push(0);
  zin.bt[run.d] = time;
  summary.rec = 1;
  if (old <= 0) return;
  const texts = { icon: dungeon.icon, name: dungeon.name, time: clock(time), old: clock(old) };
  pushLog(city, t('tz.log.rec', texts), 'good');
}

function openChest(city: City, zin: DungeonState, run: DungeonRun, dungeon: Dungeon, heroes: Hero[], best: Hero) {
  const found: Partial<DungeonRunRecord> = {};
  if (rand(zin) < Math.min(0.6, 0.25 * dungeon.pay)) {
    const art = ARTIFACTS[Math.floor(rand(zin) * ARTIFACTS.length)];
    if (art) {
      found.art = art.id;
      if (artifactPower(art) > artifactPower(ARTIFACT_BY_ID[best.art ?? ''])) {
        best.art = art.id;
        heroNote(city, best, t('sim.note.ultraRare', { icon: art.icon, art: art.name }));
        pushEvent({ t: 'rare', id: best.id, art: art.id });
      } else {
        city.treasury += artifactPrice(ARTIFACT_ZONE);
        bookIncome(city, artifactPrice(ARTIFACT_ZONE));
      }
    }
  }

  const material = MATERIALS[Math.floor(rand(zin) * MATERIALS.length)];
  const [least, most] = TZ_MAT_RANGE;
  const amount = Math.round((least + Math.floor(rand(zin) * (most - least + 1))) * dungeon.pay);
  if (material) {
    city.mats ??= {};
    city.mats[material.id] = (city.mats[material.id] ?? 0) + amount;
    found.mat = material.id;
    found.mn = amount;
  }

  if (stewardOpen(city) && rand(zin) < FIND_CHANCE) {
    const { goods } = MISSION_KINDS.dungeon;
    const good = goods[Math.floor(rand(zin) * goods.length)];
    const finder = heroes[Math.floor(rand(zin) * heroes.length)];
    if (good && finder) {
      giveGood(city, finder, good);
      found.good = good;
    }
  }

  if (run.res.key && storeKey(zin, dungeon.key)) found.key = 1;
  for (const key of DUNGEON_KEYS) {
    if (key.from.run !== dungeon.id || (zin.keys[key.id] ?? 0) >= DUNGEON_KEYS_MAX) continue;
    if (rand(zin) < (key.from.runP ?? 0) && storeKey(zin, key.id)) found.nk = key.id;
  }
  return found;
}

/**
 * Each dungeon's boss guards one of the Ancient Skills; now and then it passes to the first of the heroes who has none.
 * Gives the skill's id when it did.
 */
function offerAncientSkill(city: City, heroes: readonly Hero[], dungeon: Dungeon): string | undefined {
  const skill = SKILL_BY_ID[ANCIENT_SKILLS[DUNGEONS.indexOf(dungeon)] ?? ''];
  const heir = heroes.find((hero) => !hero.an);
  if (!skill || !heir || rand(city) >= ANCIENT_SKILL_CHANCE) return undefined;
  heir.an = skill.id;
  const texts = { from: dungeonBoss(dungeon).name, icon: skill.icon, skill: skill.name };
  heroNote(city, heir, t('sim.note.kadim', texts));
  pushLog(city, t('sim.log.kadim', { ...texts, name: firstName(heir.name) }), 'good');
  pushEvent({ t: 'kadim', id: heir.id, sk: skill.id });
  return skill.id;
}

function celebrate(city: City, run: DungeonRun, dungeon: Dungeon, heroes: Hero[], summary: DungeonRunRecord): void {
  const zin = dungeonState(city);
  const ranked = [...heroes].sort((a, b) => runScore(run, b) - runScore(run, a));
  const [best] = ranked;
  if (!best) return;
  zin.ok++;
  raise(zin.dw, run.d);
  noteBestTime(city, zin, run, dungeon, summary);
  Object.assign(summary, openChest(city, zin, run, dungeon, heroes, best));
  const { icon, name } = dungeon;
  const gold = fmtNum(summary.gold);
  const cut = fmtNum(summary.cut);
  pushLog(city, t('tz.log.ok', { icon, name, names: summary.names.join(', '), gold, cut }), 'good');
  const fell = (hero: Hero) => Number(run.res.fallen.includes(hero.id));
  const skill = offerAncientSkill(
    city,
    ranked.sort((a, b) => fell(a) - fell(b)),
    dungeon,
  );
  if (skill) summary.an = skill;
}

function finishDungeonRun(city: City): void {
  const zin = dungeonState(city);
  const { run } = zin;
  const dungeon = run && DUNGEONS[run.d];
  if (!dungeon) return;
  delete zin.run;
  const { res, d } = run;
  const team = membersOf(city, run.heroes);
  const heroes = team.filter(({ goal, state }) => goal.k === 'tz' && state !== 'dead' && state !== 'gone');
  for (const hero of team) releaseHero(hero);
  if (res.kills > 0) {
    zin.kl = zin.kl.filter(([time]) => time >= city.time - TZ_KILL_LOG_WINDOW);
    zin.kl.push([city.time, d, res.kills]);
  }
  if (!res.ok) refundPrize(city, run.prize);

  const sum: Earnings = { gold: 0, cut: 0, xp: 0 };
  for (const hero of heroes) bringHome(city, run, dungeon, hero, heroes.length, sum);
  if (sum.cut > 0) {
    city.treasury += sum.cut;
    bookIncome(city, sum.cut);
    const [x, z] = dungeonGatePoint(city, d);
    pushEvent({ t: 'coin', x, z, amount: sum.cut, kind: 'bounty' });
  }
  const summary: DungeonRunRecord = {
    t: city.time,
    d,
    ok: res.ok,
    names: namesOf(heroes),
    fallen: res.fallen.length,
    room: res.room,
    gold: Math.round(sum.gold),
    cut: Math.round(sum.cut),
    xp: Math.round(sum.xp / Math.max(1, heroes.length)),
    set: run.set,
    dur: res.t,
  };
  if (res.ok) celebrate(city, run, dungeon, heroes, summary);
  else {
    const texts = { icon: dungeon.icon, name: dungeon.name, names: summary.names.join(', '), room: res.room + 1 };
    pushLog(city, t('tz.log.fail', texts), 'bad');
  }
  zin.last.unshift(summary);
  zin.last.length = Math.min(zin.last.length, RUNS_KEPT);
  pushEvent({ t: 'tz', k: 'end', ok: res.ok });
}
