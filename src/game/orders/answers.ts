import { isRecord } from '../../core/outside';
import { GOOD_BY_ID } from '../../core/tables/goods';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { RaidBattle, RaidWhy } from '../defence/raiddefence';
import type { GemsUsed } from '../online/gems';
import { isPvpTactic, type PvpTactic } from '../online/pvp';
import type { BlackRaidResult } from '../online/raidnight';
import type { AbyssResult } from '../online/trips';
import { ATTACK_TACTICS, DEFENCE_TACTICS, enginesArg, movesArg } from '../online/war';
import type { SentItems } from '../town/newage';
import { amounts, argInt, argNum, argOneOf, argPos, argStr, fighterListArg, listOf, lootArg } from './args';
import { BAD, ids, type Reader } from './order';

/**
 * What cities answer to the server's orders. Their lord's device sends it, so each answer is read field by field, and
 * one that can't be believed counts as none.
 */

const BATTLE_SECONDS = 600;
const BLOWS = 20_000;
const FIGHTERS = 400;

/** Nothing to tell: it is done. */
export const done: Reader<null> = (value) => (value === null || value === undefined ? null : BAD);

/** Gold, a level, a number of things. */
export const count: Reader<number> = (value) => {
  const n = argNum(value);
  return n >= 0 ? n : BAD;
};

export const pair: Reader<[number, number]> = (value) => {
  const [a, b] = listOf(value, 2).map(count);
  return typeof a === 'number' && typeof b === 'number' ? [a, b] : BAD;
};

export const heroIds: Reader<number[]> = (value) => (Array.isArray(value) ? ids(64)(value) : BAD);

/** Fighters as the city knows them. The battle's blows name them by place, so one that is no fighter spoils the list. */
function fightersOf(value: unknown, most: number): Fighter[] {
  const fighters: Fighter[] = [];
  for (const entry of listOf(value, most)) {
    const [fighter] = fighterListArg([entry]);
    if (!fighter || !isRecord(entry)) return [];
    const max = argPos(entry.max);
    if (max > fighter.hp) fighter.max = max;
    if (Array.isArray(entry.kp)) fighter.kp = ids(12)(entry.kp);
    fighters.push(fighter);
  }
  return fighters;
}

/** A party that sets out: nobody is not a party. */
export const party: Reader<Fighter[]> = (value) => {
  const fighters = fightersOf(value, 64);
  return fighters.length ? fighters : BAD;
};

/** What a stone has lost, and what its lord has earned by holding it. */
export const siegeToll: Reader<{ st: number; earned?: number }> = (value) => {
  if (!isRecord(value)) return BAD;
  const earned = argPos(value.earned);
  return { st: argPos(value.st), ...(earned && { earned }) };
};

export const buildHelp: Reader<[string, number, number]> = (value) => {
  const [kind, level, seconds] = listOf(value, 3);
  const [lv, left] = [count(level), count(seconds)];
  return typeof kind === 'string' && typeof lv === 'number' && typeof left === 'number' ? [kind, lv, left] : BAD;
};

export const sentItems: Reader<SentItems> = (value) => {
  if (!isRecord(value)) return BAD;
  return { gold: argPos(value.gold), goods: amounts(value.goods, GOOD_BY_ID, 20) };
};

export const gemsUsed: Reader<GemsUsed> = (value) =>
  isRecord(value) ? { used: argPos(value.used), ...(isRecord(value.spin) && { spin: value.spin }) } : BAD;

export const abyssEnd: Reader<AbyssResult | null> = (value) => {
  if (value === null) return null;
  return isRecord(value) ? { ok: value.ok === true, d: argPos(value.d), k: argPos(value.k) } : BAD;
};

export const arenaSide: Reader<{ f: Fighter[]; tac: PvpTactic }> = (value) => {
  if (!isRecord(value) || !isPvpTactic(value.tac)) return BAD;
  const f = party(value.f);
  return f === BAD ? BAD : { f, tac: value.tac };
};

export const blackRaidEnd: Reader<BlackRaidResult | null> = (value) => {
  if (value === null) return null;
  if (!isRecord(value)) return BAD;
  const { h, o, hd, d, x, n, g } = value;
  return {
    h: h === 1 ? 1 : 0,
    o: argPos(o),
    hd: listOf(hd, 64).map(argPos),
    d: ids(64)(d),
    x: argPos(x),
    n: argPos(n),
    g: argPos(g),
  };
};

// Raids

function blow(value: unknown): TimelineEntry | null {
  if (!isRecord(value)) return null;
  const { side, mv, en, ko } = value;
  const [t, a, b, dmg] = [argNum(value.t), argInt(value.a), argInt(value.b), argNum(value.dmg)];
  if (!(t >= 0 && t <= BATTLE_SECONDS) || (side !== 0 && side !== 1) || Number.isNaN(a + b + dmg)) return null;
  return {
    t,
    side,
    a,
    b,
    dmg,
    crit: value.crit === true,
    ...(value.heal === 1 && { heal: 1 }),
    ...((ko === 1 || ko === 2) && { ko }),
    ...(Array.isArray(value.p) && { p: ids(64)(value.p) }),
    ...(Array.isArray(value.h) && { h: listOf(value.h, 64).map(argPos) }),
    ...(typeof mv === 'string' && { mv: argStr(mv) }),
    ...(typeof en === 'string' && { en: argStr(en) }),
  };
}

function whyOf(value: unknown): RaidWhy | null {
  if (!isRecord(value)) return null;
  const [att, def] = listOf(value.tac, 2);
  const [attMoves, defMoves] = listOf(value.mv, 2);
  const number = (key: keyof RaidWhy): number => argNum(value[key]) || 0;
  return {
    tac: [argOneOf(att, ATTACK_TACTICS) ?? 'storm', argOneOf(def, DEFENCE_TACTICS) ?? 'gates'],
    edge: number('edge'),
    home: number('home'),
    help: number('help'),
    watch: number('watch'),
    towers: number('towers'),
    defs: number('defs'),
    wall: number('wall'),
    ally: number('ally'),
    site: number('site'),
    muster: value.muster === true,
    hour: number('hour'),
    rich: value.rich === true,
    pa: number('pa'),
    pd: number('pd'),
    ...(number('all') > 0 && { all: number('all') }),
    mv: [movesArg(attMoves, 'att'), movesArg(defMoves, 'def')],
    sg: enginesArg(value.sg),
  };
}

/** A raid as the raided city fought it out. */
export const raidBattle: Reader<RaidBattle> = (value) => {
  if (!isRecord(value) || typeof value.won !== 'boolean' || !Array.isArray(value.timeline)) return BAD;
  const [att, def] = [fightersOf(value.att, FIGHTERS), fightersOf(value.def, FIGHTERS)];
  const timeline = value.timeline.slice(0, BLOWS).map(blow);
  const sound = timeline.filter((entry) => entry !== null);
  if (!att.length || sound.length < timeline.length) return BAD;
  const why = whyOf(value.why);
  const [prize, fee, saved] = [argPos(value.prize), argPos(value.fee), argPos(value.saved)];
  return {
    won: value.won,
    att,
    def,
    timeline: sound,
    deadAtt: ids(FIGHTERS)(value.deadAtt),
    deadDef: listOf(value.deadDef, FIGHTERS).map(argStr),
    helpDead: ids(FIGHTERS)(value.helpDead),
    dmg: listOf(value.dmg, FIGHTERS).map(argPos),
    loot: lootArg(value.loot),
    fame: argPos(value.fame),
    mul: argPos(value.mul),
    ...(prize > 0 && { prize }),
    ...(fee > 0 && { fee }),
    ...(saved > 0 && { saved }),
    ...(value.free === true && { free: true as const }),
    ...(why && { why }),
  };
};
