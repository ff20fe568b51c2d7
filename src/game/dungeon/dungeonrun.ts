/*
 * Sends a gathered team into a dungeon, decides at that moment how it ends, and settles the
 * outcome when the time is up. The open gate in the city's dungeon record is replaced by a run
 * that holds a snapshot of the team and its finished result. Once the run's end has passed, the
 * heroes who are still on the errand are paid, healed in part and sent home; a win adds the chest,
 * the records and perhaps a skill. Both halves meet only in that stored run, so nothing that
 * happens to a hero in between changes the result. The small helpers for marks and refunds also
 * serve the gate while it waits.
 */
import { heroWardMul, monsterXp, xpLevelFactor } from '../../core/formulas/formulas';
import { heroDps } from '../../core/formulas/heropower';
import { clamp } from '../../core/math';
import { rand } from '../../core/rand';
import { called, said } from '../../core/said';
import { heroMaxHp, heroSpeed, leaveGround, mechAtk } from '../../core/state/hero';
import { heroNote, line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  DUNGEON_CITY_CUT,
  DUNGEON_FAIL_XP,
  DUNGEON_FALLEN_FACTOR,
  DUNGEON_KEYS,
  DUNGEON_KILL_LOG_WINDOW,
  DUNGEON_LV_PAY,
  DUNGEON_MAT_RANGE,
  DUNGEONS,
  type Dungeon,
  dungeonBoss,
} from '../../core/tables/dungeons';
import { ARTIFACT_BY_ID, ARTIFACTS, artifactPower, artifactPrice, MATERIALS } from '../../core/tables/materials';
import { firstName } from '../../core/tables/names';
import { ANCIENT_SKILLS, SKILL_BY_ID } from '../../core/tables/skills';
import type { City } from '../../core/types/city';
import type {
  DungeonRun,
  DungeonRunRecord,
  DungeonState,
  RunMember,
  RunRole,
  RunSetup,
} from '../../core/types/dungeon';
import type { Hero, Point } from '../../core/types/hero';
import { passSkill } from '../heroes/ancient';
import { giveGood, grantXp } from '../heroes/gain';
import { squareSpot, walkTo } from '../land/routing';
import { heroRewardRef, MISSION_KINDS } from '../missions/missions';
import { pushEvent } from '../step/events';
import { stewardOpen } from '../town/goods';
import { bookIncome, lordGives } from '../town/purse';
import { runResult } from './dungeonsim';
import { DUNGEON_KEYS_MAX, dungeonGatePoint, dungeonPower, dungeonState, storeKey } from './talismans';

/** A team on its way through a dungeon, and what it brings home. */

export const DUNGEON_TEAM_MIN = 4;
/**
 * Also the cap for volunteers at the gate, where a full team may leave without waiting.
 */
export const DUNGEON_TEAM_MAX = 8;
/** Seconds on the way to the dungeon. */
const DUNGEON_WALK_TIME = 80;
const RUNS_KEPT = 5;
/**
 * Rolled only in a city whose steward is open.
 */
const FIND_CHANCE = 0.6;
const ANCIENT_SKILL_CHANCE = 0.1;
/** What nobody keeps is sold at the price of the last zone's artifacts. */
const ARTIFACT_ZONE = 5;

/**
 * Draws from the dungeon record's own random state, apart from the city's, which rand(city) uses.
 */
const dungeonRand = (city: City): number => rand(dungeonState(city));

/**
 * Counts one more for dungeon d and fills the places before it with zeros, so that index and
 * dungeon agree: an empty list raised at 2 becomes [0, 0, 1].
 */
const raise = (list: number[], d: number): void => {
  for (let i = list.length; i <= d; i++) list.push(0);
  list[d] = (list[d] ?? 0) + 1;
};

// The team

export function heroRunRole(hero: Pick<Hero, 'cls'>): RunRole {
  // A role in the class table wins over the named classes, and range decides only for the rest. An
  // unknown class has range 0 here and fights as melee.
  const cls = CLASS_BY_ID[hero.cls];
  if (cls?.role) return cls.role;
  if (hero.cls === 'medic') return 'heal';
  if (hero.cls === 'tank' || hero.cls === 'golem') return 'tank';
  return (cls?.range ?? 0) > 3 ? 'range' : 'melee';
}

/** No robot fits through the gates: everybody goes on foot. */
const footDps = (city: City, hero: Hero): number => heroDps(city, hero) / mechAtk(city, hero);

/**
 * Copies what the run needs, so later changes to the hero don't reach it. Health is divided by the
 * ward multiplier: 1000 health at 0.8 counts as 1250.
 */
function runMember(city: City, hero: Hero): RunMember {
  const cls = CLASS_BY_ID[hero.cls];
  return {
    id: hero.id,
    n: firstName(hero.name),
    c: hero.cls,
    L: hero.level,
    hp: heroMaxHp(city, hero) / heroWardMul(city, hero),
    cd: cls?.cd ?? 1,
    dps: footDps(city, hero),
    rg: cls?.range ?? 1.9,
    sp: heroSpeed(city, hero),
    pot: hero.potions,
    role: heroRunRole(hero),
    rgn: cls?.regen ?? 0,
  };
}

/**
 * Sorts the list in place, so callers must hand over one of their own. With an even count the
 * upper middle is taken: [1, 2, 3, 4] gives 3. An empty list gives 1, never 0.
 */
function median(values: number[]): number {
  values.sort((a, b) => a - b);
  return values[values.length >> 1] ?? 1;
}

const LEAST_LEVEL = Math.min(...DUNGEONS.map(({ minL }) => minL));

/** The typical hero among those whom any dungeon admits: the measure of its creatures. */
function runReference(city: City): RunSetup['ref'] {
  // The fallen still count, and so do heroes who stay at home: choosing a weak team doesn't make
  // the creatures weaker.
  const present = city.heroes.filter(({ state, level }) => state !== 'gone' && level >= LEAST_LEVEL);
  return {
    dps: median(present.map((hero) => footDps(city, hero))),
    hp: median(present.map((hero) => heroMaxHp(city, hero))),
  };
}

/** How much a hero counts for in a run. */
function runScore(run: Pick<DungeonRun, 'set'>, hero: Hero): number {
  // Uses the strength at the start, not the present one. 50 dps with 2000 health (100000) ranks
  // above 80 with 1000 (80000).
  const member = run.set.team.find(({ id }) => id === hero.id);
  return member ? member.dps * member.hp : 0;
}

/**
 * Keeps the order of the ids and skips those whose hero is no longer in the city.
 */
export const membersOf = (city: City, ids: readonly number[]): Hero[] =>
  ids.flatMap((id) => city.heroes.find((hero) => hero.id === id) ?? []);

/** Whoever was called away or fell is free for other errands. */
export function releaseHero(hero: Hero): void {
  // Only -1, the mark set on joining the gate, is cleared; any other mission number stays.
  if (hero.mis === -1) hero.mis = undefined;
}

/**
 * Overwrites the goal whatever it is. For a hero who already follows another goal, use releaseHero
 * alone.
 */
export function endErrand(hero: Hero): void {
  hero.goal = { k: 'idle' };
  releaseHero(hero);
}

/**
 * Lowers the spending as well, so that a returned prize doesn't remain in the books as an expense.
 */
export function refundPrize(city: City, prize: number): void {
  city.treasury += prize;
  city.income.spent -= prize;
}

/** What a run begins with. */
export function runSetup(city: City, d: number, team: readonly Hero[], seed: number): RunSetup {
  // The level is stored only above 1; runWorth reads a missing one as 1.
  const power = dungeonPower(city, d);
  return {
    d,
    seed,
    ref: runReference(city),
    team: team.map((hero) => runMember(city, hero)),
    ...(power > 1 ? { lv: power } : {}),
  };
}

// Out

/** A spot near the dungeon's gate. */
function gateSpot(city: City, d: number): Point {
  const [x, z] = dungeonGatePoint(city, d);
  // Scatters the heroes by up to 1.5 to each side, so they don't all stand on one point.
  const dx = (dungeonRand(city) - 0.5) * 3;
  return [x + dx, z + (dungeonRand(city) - 0.5) * 3];
}

const namesOf = (heroes: readonly Hero[]): string[] => heroes.map((hero) => firstName(hero.name));

/** The whole run is decided here; the heroes only have to live through it. */
export function startDungeonRun(city: City): void {
  const zin = dungeonState(city);
  const { gate } = zin;
  const dungeon = gate && DUNGEONS[gate.d];
  if (!dungeon) return;
  const { d, prize } = gate;
  const team = membersOf(city, gate.heroes).slice(0, DUNGEON_TEAM_MAX);
  // A draw of 0.5 gives the seed 1073741823; the product stays within a signed 32-bit integer.
  const set = runSetup(city, d, team, Math.floor(dungeonRand(city) * 2147483647) | 0);
  const res = runResult(set);
  // Raised before the run is built, because the new count is also the run's id.
  zin.n++;
  raise(zin.dn, d);
  const t0 = city.time + DUNGEON_WALK_TIME;
  // With a start at 1000 and a result of 300 seconds, t0 is 1080 and the end 1380.
  zin.run = { id: zin.n, d, set, res, prize, heroes: team.map(({ id }) => id), t0, end: t0 + res.t };
  delete zin.gate;
  for (const hero of team) {
    // `go: true` tells those who are out from volunteers who still wait at the gate.
    hero.goal = { k: 'tz', go: true };
    leaveGround(hero);
    const [x, z] = gateSpot(city, d);
    walkTo(hero, x, z, dungeon.road);
  }
  const names = namesOf(team).join(', ');
  pushLog(city, line('tz.log.out', { icon: dungeon.icon, name: called(dungeon), names }), 'hero');
  pushEvent({ t: 'tz', k: 'out', d });
}

// Back

interface Earnings {
  /**
   * Before the city's cut, and with the lord's prize in it.
   */
  gold: number;
  cut: number;
  /**
   * Added up for defeats too, and averaged over the team in the summary.
   */
  xp: number;
}

/** Longer runs through stronger dungeons are worth more. */
const runWorth = ({ res, set }: DungeonRun): number =>
  Math.max(1, res.t / 60) * (1 + DUNGEON_LV_PAY * ((set.lv ?? 1) - 1));

/**
 * Pays one hero and adds his part to `sum`. `team` is the number of heroes who come home, so the
 * prize is split among them and not among all who set out.
 */
function payHero(city: City, run: DungeonRun, dungeon: Dungeon, hero: Hero, team: number, sum: Earnings): void {
  const worth = dungeon.pay * runWorth(run) * (run.res.fallen.includes(hero.id) ? DUNGEON_FALLEN_FACTOR : 1);
  const lesson = monsterXp('blob', hero.level) * xpLevelFactor(hero.level, hero.level);
  const xp = 4 * MISSION_KINDS.dungeon.xp * worth * lesson * (run.res.ok ? 1 : DUNGEON_FAIL_XP);
  grantXp(city, hero, xp);
  sum.xp += xp;
  // A defeat gives experience only; the prize goes back to the treasury elsewhere.
  if (!run.res.ok) return;
  // With a cut of 0.1, a reward of 75 and 200 of prize among eight, gold is 100 and the cut 10.
  // The prize part is 22.5 and goes through lordGives; the other 67.5 is added directly, and
  // `earned` rises by 90.
  const gold = 3 * heroRewardRef(city, hero.level) * worth + run.prize / team;
  const cut = gold * DUNGEON_CITY_CUT;
  const prize = (run.prize / team) * (1 - DUNGEON_CITY_CUT);
  hero.gold += gold - cut - prize;
  lordGives(hero, prize);
  hero.earned += gold - cut;
  sum.gold += gold;
  sum.cut += cut;
}

function bringHome(city: City, run: DungeonRun, dungeon: Dungeon, hero: Hero, team: number, sum: Earnings): void {
  const { ok, fallen } = run.res;
  const fell = fallen.includes(hero.id);
  // He is put at the gate wherever he was before, and walks home from there.
  [hero.x, hero.z] = gateSpot(city, run.d);
  leaveGround(hero);
  // Paid before health is set, so that heroMaxHp already sees what the experience has changed.
  payHero(city, run, dungeon, hero, team, sum);
  // Health is set, not reduced: having fallen counts first, then win or defeat.
  hero.hp = heroMaxHp(city, hero) * (fell ? 0.1 : ok ? 0.6 : 0.3);
  // A fallen hero still gains 2 from a win and loses 10 in a defeat.
  hero.happiness = clamp(hero.happiness + (ok ? 8 : -4) - (fell ? 6 : 0), 0, 100);
  const name = called(dungeon);
  heroNote(
    city,
    hero,
    ok ? said('tz.note.done', { name, boss: called(dungeonBoss(dungeon)) }) : said('tz.note.fail', { name }),
  );
  endErrand(hero);
  const [x, z] = squareSpot(city);
  walkTo(hero, x, z, dungeon.road);
}

/**
 * Needs whole seconds: 125 gives 2:05, while a fraction would show up in the text.
 */
const clock = (seconds: number): string => `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

function noteBestTime(
  city: City,
  zin: DungeonState,
  run: DungeonRun,
  dungeon: Dungeon,
  summary: DungeonRunRecord,
): void {
  const time = Math.round(run.res.t);
  // 0 or a missing entry means that there is no time yet. An equal time is no record, and a first
  // one is marked in the summary but not announced.
  const old = zin.bt[run.d] ?? 0;
  if (old > 0 && time >= old) return;
  for (let i = zin.bt.length; i < run.d; i++) zin.bt.push(0);
  zin.bt[run.d] = time;
  summary.rec = 1;
  if (old <= 0) return;
  const texts = { icon: dungeon.icon, name: called(dungeon), time: clock(time), old: clock(old) };
  pushLog(city, line('tz.log.rec', texts), 'good');
}

/**
 * Fills the finds of a win into a partial summary. The draws share one random state, so adding,
 * dropping or moving one changes those that follow.
 */
function openChest(city: City, zin: DungeonState, run: DungeonRun, dungeon: Dungeon, heroes: Hero[], best: Hero) {
  const found: Partial<DungeonRunRecord> = {};
  // Pay of 1 gives 25 percent; from 2.4 upwards the limit of 60 percent holds.
  if (rand(zin) < Math.min(0.6, 0.25 * dungeon.pay)) {
    const art = ARTIFACTS[Math.floor(rand(zin) * ARTIFACTS.length)];
    if (art) {
      found.art = art.id;
      // Only a stronger artifact replaces the one that the best hero wears; an equal one is sold
      // for the city.
      if (artifactPower(art) > artifactPower(ARTIFACT_BY_ID[best.art ?? ''])) {
        best.art = art.id;
        heroNote(city, best, said('sim.note.ultraRare', { icon: art.icon, art: called(art) }));
        pushEvent({ t: 'rare', id: best.id, art: art.id });
      } else {
        const gold = artifactPrice(ARTIFACT_ZONE);
        city.treasury += gold;
        bookIncome(city, gold);
        found.sold = gold;
        pushLog(city, line('sim.log.artSold', { name: best.name, icon: art.icon, art: called(art), gold }), 'good');
      }
    }
  }

  const material = MATERIALS[Math.floor(rand(zin) * MATERIALS.length)];
  const [least, most] = DUNGEON_MAT_RANGE;
  // The +1 makes the upper bound reachable. For a range of 2 to 4 and a pay of 1.5, the result is
  // 3, 5 or 6.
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

  // The run itself decides whether a talisman was found; it is noted only if the vault takes it.
  if (run.res.key && storeKey(zin, dungeon.key)) found.key = 1;
  for (const key of DUNGEON_KEYS) {
    // A kind that is already full is passed over before its draw. Should several kinds drop, all
    // are stored but the summary names the last.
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
  // Dungeon and skill share their position in the two tables, and indexOf needs the table's own
  // object, not a copy.
  const skill = SKILL_BY_ID[ANCIENT_SKILLS[DUNGEONS.indexOf(dungeon)] ?? ''];
  const heir = heroes.find((hero) => !hero.an);
  // The chance is drawn last and from the city's random state, so nothing is drawn when there is
  // no skill or no heir.
  if (!skill || !heir || rand(city) >= ANCIENT_SKILL_CHANCE) return undefined;
  passSkill(city, heir, skill, called(dungeonBoss(dungeon)));
  return skill.id;
}

function celebrate(city: City, run: DungeonRun, dungeon: Dungeon, heroes: Hero[], summary: DungeonRunRecord): void {
  const zin = dungeonState(city);
  // Sorts a copy, because the chest picks a finder by his place in the original order.
  const ranked = [...heroes].sort((a, b) => runScore(run, b) - runScore(run, a));
  const [best] = ranked;
  // If nobody is left to come home, the win isn't counted and no chest is opened.
  if (!best) return;
  zin.ok++;
  raise(zin.dw, run.d);
  noteBestTime(city, zin, run, dungeon, summary);
  Object.assign(summary, openChest(city, zin, run, dungeon, heroes, best));
  const { gold, cut } = summary;
  const news = { icon: dungeon.icon, name: called(dungeon), names: summary.names.join(', '), gold, cut };
  pushLog(city, line('tz.log.ok', news), 'good');
  const fell = (hero: Hero) => Number(run.res.fallen.includes(hero.id));
  // The sort is stable, so those who stood to the end come first and each group stays ordered by
  // strength: with A fallen, A, B, C becomes B, C, A. The best hero was picked earlier and isn't
  // affected.
  const skill = offerAncientSkill(
    city,
    ranked.sort((a, b) => fell(a) - fell(b)),
    dungeon,
  );
  if (skill) summary.an = skill;
}

export function finishDungeonRun(city: City): void {
  const zin = dungeonState(city);
  const { run } = zin;
  const dungeon = run && DUNGEONS[run.d];
  if (!dungeon) return;
  delete zin.run;
  const { res, d } = run;
  const team = membersOf(city, run.heroes);
  // Whoever died, left or took another goal meanwhile gets nothing here, but the mark is still
  // taken off the whole team below.
  const heroes = team.filter(({ goal, state }) => goal.k === 'tz' && state !== 'dead' && state !== 'gone');
  for (const hero of team) releaseHero(hero);
  if (res.kills > 0) {
    // Old entries are dropped only when a new one arrives, so readers may still find outdated
    // ones.
    zin.kl = zin.kl.filter(([time]) => time >= city.time - DUNGEON_KILL_LOG_WINDOW);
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
  // The names are those who came home, while `fallen` counts everybody who fell in the run.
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
    ...(res.late && { late: res.late }),
  };
  if (res.ok) celebrate(city, run, dungeon, heroes, summary);
  else {
    // Rooms are counted from 0, so room 2 is shown as 3.
    const texts = { icon: dungeon.icon, name: called(dungeon), names: summary.names.join(', '), room: res.room + 1 };
    pushLog(city, line('tz.log.fail', texts), 'bad');
  }
  // The newest comes first: readyGate looks at the first entry to see whether the last team lost.
  zin.last.unshift(summary);
  // Without the minimum, a shorter list would be stretched to five with empty places.
  zin.last.length = Math.min(zin.last.length, RUNS_KEPT);
  pushEvent({ t: 'tz', k: 'end', run: summary });
}
