import { HOUSING_LIMIT } from '../../core/formulas/cityrules';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { isRecord } from '../../core/outside';
import type { Words } from '../../core/said';
import { DAY_MINUTES } from '../../core/spans';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { COURT_ITEM_SIZE, COURT_PRIORITIES, ENGINE_KINDS } from '../../core/tables/courtgrid';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import type { Fighter } from '../../core/types/battle';
import type { Reward } from '../../core/types/city';
import type { CourtItem, CourtLayout, CourtPost } from '../../core/types/court';
import { BATTLE_MONSTERS } from '../battles/battlefns';
import { foeCalled } from '../online/foes';
import { PVP_TITLE_BITS } from '../online/pvp';

/**
 * Arguments come from the network as any JSON value. Each passes one of these before a rule sees it:
 * numbers become NaN or 0, strings are cut, lists are filtered. Nothing here throws.
 */

export const listOf = (v: unknown, cap: number): unknown[] => (Array.isArray(v) ? v.slice(0, cap) : []);

export const badCommand = () => t('net.cmd.bad');

export const argNum = (v: unknown): number => (typeof v === 'number' && Number.isFinite(v) ? v : Number.NaN);
export const argInt = (v: unknown): number => Math.trunc(argNum(v));
export const argPos = (v: unknown): number => {
  const n = argNum(v);
  return n > 0 ? n : 0;
};
export const argStr = (v: unknown): string => argText(v, 40);
/** Whom a party meets, in the reader's own words. */
export const argFoe = (v: unknown): Words => foeCalled(argStr(v));
export const argText = (v: unknown, n = 600): string => (typeof v === 'string' ? v.slice(0, n) : '');
export const argInts = (v: unknown, n = 12): number[] =>
  listOf(v, n)
    .map(argInt)
    .filter((id) => !Number.isNaN(id));
export const argFlag = (v: unknown): boolean => v === true;
/** A whole number, 0 when it is none, within bounds. */
export const argWithin = (v: unknown, lo: number, hi: number): number => clamp(argInt(v) || 0, lo, hi);
export const argEngineers = (v: unknown): string[] =>
  listOf(v, 4).filter((kind): kind is string => (ENGINE_KINDS as readonly unknown[]).includes(kind));

/** The argument as a key of the table, or nothing. */
export function argKey<T extends object>(v: unknown, table: T): (keyof T & string) | undefined {
  const key = argStr(v);
  return Object.hasOwn(table, key) ? (key as keyof T & string) : undefined;
}

/** The argument as a member of the list, or nothing. */
export function argOneOf<T extends string>(v: unknown, list: readonly T[]): T | undefined {
  return list.find((member) => member === v);
}

function courtItem(v: unknown): CourtItem | null {
  if (!isRecord(v)) return null;
  const k = argKey(v.k, COURT_ITEM_SIZE);
  if (!k) return null;
  const item: CourtItem = { k, x: argInt(v.x), z: argInt(v.z), lv: 1 };
  if (v.pri === undefined) return item;
  const pri = argOneOf(v.pri, COURT_PRIORITIES);
  return pri ? { ...item, pri } : null;
}

function courtPost(v: unknown): CourtPost | null {
  if (!isRecord(v)) return null;
  const hide = argInt(v.hide);
  if (!(hide >= 0 && hide <= 3)) return null;
  const post: CourtPost = { u: argInt(v.u), x: argInt(v.x) || 0, z: argInt(v.z) || 0, hide };
  return hide === 1 || hide === 3 ? { ...post, b: argInt(v.b) } : post;
}

/** A layout of the Stone Court; one bad item or post spoils it all. */
export function courtLayoutArg(v: unknown): CourtLayout | null {
  if (!isRecord(v) || !Array.isArray(v.items) || !Array.isArray(v.posts)) return null;
  if (v.items.length > 400 || v.posts.length > 8) return null;
  const items = v.items.map(courtItem);
  const posts = v.posts.map(courtPost);
  if (items.includes(null) || posts.includes(null)) return null;
  return { lv: 1, items: items as CourtItem[], posts: posts as CourtPost[] };
}

function fighterArg(v: unknown): Fighter | null {
  if (!isRecord(v)) return null;
  const cls = argKey(v.cls, CLASS_BY_ID);
  if (!cls) return null;
  const fighter: Fighter = {
    name: argStr(v.name),
    cls,
    level: Math.max(1, argInt(v.level) || 1),
    hp: Math.max(1, argPos(v.hp)),
    atk: argPos(v.atk),
    cd: Math.max(0.2, argPos(v.cd) || 1),
  };
  const heroId = argInt(v.heroId);
  if (!Number.isNaN(heroId)) fighter.heroId = heroId;
  const u = argInt(v.u);
  if (!Number.isNaN(u)) fighter.u = u;
  const mark = argInt(v.mk);
  if (mark >= 1 && mark <= 5) fighter.mk = mark;
  if (v.ko === 1) fighter.ko = 1;
  const monster = argOneOf(v.mon, BATTLE_MONSTERS);
  if (monster) {
    fighter.mon = monster;
    fighter.max = Math.max(fighter.hp, argPos(v.max));
    fighter.cleave = clamp(argInt(v.cleave) || 1, 1, 5);
  }
  return fighter;
}

export function fighterListArg(v: unknown, cap = 64): Fighter[] {
  return listOf(v, cap)
    .map(fighterArg)
    .filter((fighter) => fighter !== null);
}

export interface Loot {
  gold: number;
  goods: Record<string, number>;
  mats: Record<string, number>;
}

/** Amounts above 0 of things that the table knows. */
export function amounts(
  v: unknown,
  table: object,
  cap: number,
  most = Number.POSITIVE_INFINITY,
): Record<string, number> {
  const kept: Record<string, number> = {};
  if (!isRecord(v)) return kept;
  for (const [id, amount] of Object.entries(v).slice(0, cap)) {
    const n = Math.min(most, argInt(amount));
    if (Object.hasOwn(table, id) && n > 0) kept[id] = n;
  }
  return kept;
}

export function matsArg(v: unknown): Record<string, number> {
  return amounts(v, MATERIAL_BY_ID, 40);
}

export function lootArg(v: unknown): Loot {
  if (!isRecord(v)) return { gold: 0, goods: {}, mats: {} };
  return {
    gold: Math.max(0, argInt(v.gold) || 0),
    goods: amounts(v.goods, GOOD_BY_ID, 40),
    mats: matsArg(v.mats),
  };
}

const GIFT_CAPS = { coin: 1e12, gold: DAY_MINUTES, h1: 99, h6: 99, chest: 99, relic: 5, ni: 999 } as const;

export function giftArg(v: unknown): Reward {
  const gift: Reward = {};
  if (!isRecord(v)) return gift;
  for (const field of Object.keys(GIFT_CAPS) as (keyof typeof GIFT_CAPS)[]) {
    const n = argWithin(v[field], 0, GIFT_CAPS[field]);
    if (n) gift[field] = n;
  }
  const goods = amounts(v.goods, GOOD_BY_ID, 20, 999);
  if (Object.keys(goods).length) gift.goods = goods;
  return gift;
}

const PVP_RESULT_KINDS = ['arena', 'def', 'field', 'season', 'hill', 'keep'] as const;
const PVP_RESULT_TIERS = ['take', 'hold', 'try'] as const;

export interface PvpResult {
  k: (typeof PVP_RESULT_KINDS)[number];
  won: boolean;
  foe: string;
  hurt: number[];
  until: number;
  mins: number;
  fame: number;
  win: number[];
  ttl: [hero: number, title: number][];
  hl?: number;
  lg?: number;
  rev?: true;
  kp?: 0 | 1;
  tier?: (typeof PVP_RESULT_TIERS)[number];
  /** Minutes of income that another battle of the day had paid already. */
  had?: number;
  /** The keep, or the hill, was his alliance's before. */
  lost?: true;
  /** When the lost hill can be taken back. */
  regain?: number;
  /** Who has the keep now, and whose blow broke its stone in this war. */
  holder?: string;
  breaker?: string;
  /** The fight, which can be watched, and the honour that it brought. */
  fight?: number;
  honor?: number;
  /** Points in the Blood Feud for whoever has won. */
  feud?: number;
}

function titlePairs(v: unknown): [number, number][] {
  const pairs: [number, number][] = [];
  for (const pair of listOf(v, HOUSING_LIMIT)) {
    if (!Array.isArray(pair)) continue;
    const hero = argInt(pair[0]);
    const title = argInt(pair[1]);
    if (!Number.isNaN(hero) && PVP_TITLE_BITS.includes(title)) pairs.push([hero, title]);
  }
  return pairs;
}

export function pvpResultArg(v: unknown): PvpResult | null {
  if (!isRecord(v)) return null;
  const k = argOneOf(v.k, PVP_RESULT_KINDS);
  if (!k) return null;
  const tier = argOneOf(v.tier, PVP_RESULT_TIERS);
  return {
    k,
    won: argFlag(v.won),
    foe: argStr(v.foe),
    hurt: argInts(v.hurt, 64),
    until: argPos(v.until),
    mins: argWithin(v.mins, 0, 600),
    fame: argWithin(v.fame, 0, 1000),
    win: argInts(v.win, 64),
    ttl: titlePairs(v.ttl),
    ...(v.hl === undefined ? {} : { hl: argWithin(v.hl, 0, 9) }),
    ...(v.lg === undefined ? {} : { lg: argWithin(v.lg, 0, 4) }),
    ...(v.rev === true ? { rev: true as const } : {}),
    ...(v.kp === 0 || v.kp === 1 ? { kp: v.kp } : {}),
    ...(v.feud === undefined ? {} : { feud: argWithin(v.feud, 0, 10_000_000) }),
    ...(tier ? { tier } : {}),
    ...(v.had === undefined ? {} : { had: argWithin(v.had, 0, 600) }),
    ...(v.lost === true ? { lost: true as const } : {}),
    ...(v.regain === undefined ? {} : { regain: argPos(v.regain) }),
    ...(v.holder ? { holder: argStr(v.holder) } : {}),
    ...(v.breaker ? { breaker: argStr(v.breaker) } : {}),
    ...(v.fight === undefined ? {} : { fight: argPos(v.fight) }),
    ...(v.honor === undefined ? {} : { honor: argWithin(v.honor, 0, 1000) }),
  };
}
