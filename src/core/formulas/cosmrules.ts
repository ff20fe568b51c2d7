import { monthKey } from '../calendar';
import { t } from '../i18n';
import { isRecord } from '../outside';
import { DAY_MINUTES } from '../spans';
import { citiesOf, hallLevel } from '../state/city';
import { line, pushLog } from '../state/log';
import { cityAge } from '../tables/ages';
import {
  COS_SLOTS,
  COSMETIC_BY_ID,
  COSMETICS,
  type Cosmetic,
  type CosSlot,
  cosmeticCalled,
  DEFAULT_KEEP_COLORS,
  type HeroPalette,
  type KeepColors,
  type Milestone,
  slotCosmetics,
} from '../tables/cosmetics';
import { RNIGHT_BANNER } from '../tables/raidnight';
import { SKIN_BY_ID } from '../tables/skins';
import { wondersOpen } from '../tables/wonders';
import type { City, CosmeticsRecord } from '../types/city';
import { noGold, payGold, richerPrice } from './income';
import { wallLevel } from './wall';

/** Which looks a lord owns and wears. His home city keeps the record; the New Realm's city shows a copy. */

/** Looks marked as new; older ones have been seen often enough. */
const NEW_MAX = 40;
export const GOLD_LOOK_HALL = 10;

export const isSlot = (slot: string): slot is CosSlot => (COS_SLOTS as readonly string[]).includes(slot);

// The record

function idsOf(list: unknown, known: (id: string) => boolean): string[] {
  if (!Array.isArray(list)) return [];
  return [...new Set(list.filter((id): id is string => typeof id === 'string' && known(id)))];
}

const isGained = (id: string): boolean => (COSMETIC_BY_ID[id]?.src ?? 'base') !== 'base';
const isSkin = (id: string): boolean => Object.hasOwn(SKIN_BY_ID, id);

function selectionOf(sel: unknown, own: readonly string[]): Record<string, string> {
  const kept: Record<string, string> = {};
  if (!isRecord(sel)) return kept;
  for (const slot of COS_SLOTS) {
    const id = Object.hasOwn(sel, slot) ? sel[slot] : undefined;
    if (typeof id === 'string' && COSMETIC_BY_ID[id]?.slot === slot && own.includes(id)) kept[slot] = id;
  }
  return kept;
}

export function normCosmetics(root: City): void {
  const from: Record<string, unknown> = isRecord(root.cosm) ? root.cosm : {};
  const own = idsOf(from.own, isGained);
  const record: CosmeticsRecord = { own, sel: selectionOf(from.sel, own) };
  const skins = idsOf(from.skins, isSkin);
  if (skins.length) record.skins = skins;
  if (Array.isArray(from.new)) record.new = idsOf(from.new, (id) => own.includes(id)).slice(-NEW_MAX);
  root.cosm = record;
}

/** The New Realm's city wears what the home city has chosen. */
export function realmCosmetics({ cosm }: City): CosmeticsRecord {
  return { own: [...cosm.own], sel: { ...cosm.sel }, ...(cosm.skins ? { skins: [...cosm.skins] } : {}) };
}

function dressRealm(root: City): void {
  if (root.realm) root.realm.cosm = realmCosmetics(root);
}

export const ownsCosmetic = (root: City, id: string): boolean =>
  root.cosm.own.includes(id) || COSMETIC_BY_ID[id]?.src === 'base';
export const ownsSkin = (root: City, id: string): boolean => root.cosm.skins?.includes(id) ?? false;

// What is worn

export function selectedCosmetic(cosm: CosmeticsRecord, slot: CosSlot): Cosmetic {
  const chosen = COSMETIC_BY_ID[cosm.sel[slot] ?? ''];
  return (chosen?.slot === slot ? chosen : slotCosmetics(slot)[0]) as Cosmetic;
}

export const keepSkinOf = (cosm: CosmeticsRecord): KeepColors =>
  selectedCosmetic(cosm, 'keep').skin ?? DEFAULT_KEEP_COLORS;
export const bannerColorOf = (cosm: CosmeticsRecord): number =>
  selectedCosmetic(cosm, 'banner').color ?? keepSkinOf(cosm).roof;
export const wallTint = (cosm: CosmeticsRecord): number => selectedCosmetic(cosm, 'wall').tint ?? 0xffffff;

export interface Crest {
  shape: string;
  icon: string;
  field: number;
  edge: number;
}

export function crestOf(cosm: CosmeticsRecord): Crest {
  const [field, edge] = selectedCosmetic(cosm, 'crestColor').pair ?? [0, 0];
  return {
    shape: selectedCosmetic(cosm, 'crestShape').shape ?? '',
    icon: selectedCosmetic(cosm, 'crestIcon').glyph ?? '',
    field,
    edge,
  };
}

export function heroPalette(cosm: CosmeticsRecord): { id: string; pal?: HeroPalette } {
  const { id, pal } = selectedCosmetic(cosm, 'hero');
  return pal ? { id, pal } : { id };
}

/** Changes whenever the castle has to be drawn anew. */
export const townSkinKey = (cosm: CosmeticsRecord): string =>
  (['keep', 'keepOrn', 'banner', 'pattern'] as const).map((slot) => selectedCosmetic(cosm, slot).id).join(',');

// What is on sale

const SHOWCASES = [
  { id: 'dragonfire', icon: '🐉' },
  { id: 'winter', icon: '🏔️' },
  { id: 'harvest', icon: '🌾' },
  { id: 'blossom', icon: '🌸' },
] as const;

interface Showcase {
  id: string;
  icon: string;
  items: string[];
}

/** The set of a month, given as year and month. */
export function showcaseOf(month: string): Showcase {
  const { id, icon } = SHOWCASES[Number(month.slice(5)) % SHOWCASES.length] ?? SHOWCASES[0];
  return { id, icon, items: [`keep.${id}`, `wall.${id}`, `banner.${id}`] };
}

export function nextShowcaseMonth(month: string): string {
  const year = Number(month.slice(0, 4));
  const next = Number(month.slice(5)) + 1;
  return next > 12 ? `${year + 1}-01` : `${month.slice(0, 4)}-${String(next).padStart(2, '0')}`;
}

/** The first month from then on in which the look can be bought; empty for looks of no showcase. */
export function showcaseMonth(id: string, ms: number): string {
  if (!COSMETIC_BY_ID[id]?.vit) return '';
  let month = monthKey(ms);
  for (let n = 0; n < SHOWCASES.length; n++) {
    if (showcaseOf(month).items.includes(id)) return month;
    month = nextShowcaseMonth(month);
  }
  return '';
}

export function inShopNow(id: string, ms: number): boolean {
  const look = COSMETIC_BY_ID[id];
  return look?.src === 'shop' && (!look.vit || showcaseMonth(id, ms) === monthKey(ms));
}

/** The lord's income of so many days, whichever city pays. */
export const cosmeticGoldPrice = (root: City, look: Cosmetic): number =>
  richerPrice(root, (look.days ?? 0) * DAY_MINUTES, 20);

// New looks

/** Adds a look without a word about it; false when it was there already. */
export function addCosmetic(root: City, id: string): boolean {
  if (!COSMETIC_BY_ID[id] || ownsCosmetic(root, id)) return false;
  const { cosm } = root;
  cosm.own.push(id);
  cosm.new = [...(cosm.new ?? []), id].slice(-NEW_MAX);
  dressRealm(root);
  return true;
}

/** Opens a look of a hero class to the heroes of both cities. */
export function unlockSkin(root: City, id: string): void {
  root.cosm.skins = [...(root.cosm.skins ?? []), id];
  dressRealm(root);
}

export function grantCosmetic(root: City, id: string): boolean {
  if (!addCosmetic(root, id)) return false;
  pushLog(root, line('cos.log.unlock', { icon: COSMETIC_BY_ID[id]?.icon ?? '', name: cosmeticCalled(id) }), 'good');
  return true;
}

const MILESTONES: Readonly<Record<Milestone, (root: City) => number>> = {
  hall: (root) => Math.max(...citiesOf(root).map(hallLevel)),
  wall: (root) => Math.max(...citiesOf(root).map(wallLevel)),
  realm: (root) => (root.realm ? 1 : 0),
};

/** The title of the first in a season's table; that of the alliances goes to all their members. */
const FIRST_PLACE = /^title:season\d+_(?!ally_)[a-z]+_1$/;

function isEarned(root: City, { src, ach, mile }: Cosmetic): boolean {
  if (src === 'age') return cityAge(root) > 1;
  if (src === 'season') return root.seasonAw?.some((award) => FIRST_PLACE.test(award)) ?? false;
  if (ach) return (root.achievements[ach[0]] ?? 0) >= ach[1];
  return mile !== undefined && MILESTONES[mile[0]](root) >= mile[1];
}

/** Hands out the looks of all achievements, milestones, ages and seasons up to now. */
export function unlockEarnedLooks(root: City): void {
  for (const look of COSMETICS) {
    if (!root.cosm.own.includes(look.id) && isEarned(root, look)) grantCosmetic(root, look.id);
  }
}

// Commands

export function selectCosmetic(root: City, slot: string, id: string): string | null {
  const look = COSMETIC_BY_ID[id];
  if (!isSlot(slot) || look?.slot !== slot) return t('net.cmd.bad');
  if (!ownsCosmetic(root, id)) return t('cos.err.locked');
  if (look.src === 'base') delete root.cosm.sel[slot];
  else root.cosm.sel[slot] = id;
  dressRealm(root);
  return null;
}

export function buyCosmeticGold(root: City, city: City, id: string): string | null {
  const look = COSMETIC_BY_ID[id];
  if (look?.src !== 'gold') return t('net.cmd.bad');
  if (ownsCosmetic(root, id)) return t('tok.err.owned');
  if (!wondersOpen(root)) return t('cos.err.hall', { n: GOLD_LOOK_HALL });
  const cost = cosmeticGoldPrice(root, look);
  if (city.treasury < cost) return noGold(cost);
  payGold(city, cost);
  grantCosmetic(root, id);
  return null;
}

export function markCosmeticsSeen(root: City): void {
  delete root.cosm.new;
}

const isChainLook = (id: string): boolean => COSMETIC_BY_ID[id]?.src === 'chain';

/** A look bought in the Parvelite showcase or on the Sky Market. */
export function grantChainCosmetic(root: City, id: string): string | null {
  if (!isChainLook(id)) return t('net.cmd.bad');
  return grantCosmetic(root, id) ? null : t('tok.err.owned');
}

/** Takes a look off the city while it is up for sale. */
export function listCosmetic(root: City, id: string): string | null {
  const { cosm } = root;
  if (!isChainLook(id)) return t('net.cmd.bad');
  if (!cosm.own.includes(id)) return t('tok.err.notOwned');
  cosm.own = cosm.own.filter((other) => other !== id);
  for (const slot of COS_SLOTS) if (cosm.sel[slot] === id) delete cosm.sel[slot];
  if (cosm.new) cosm.new = cosm.new.filter((other) => other !== id);
  dressRealm(root);
  pushLog(root, line('cos.log.listed', { icon: COSMETIC_BY_ID[id]?.icon ?? '', name: cosmeticCalled(id) }), 'info');
  return null;
}

/** Takes over the server's list of what the lord owns; what he wears stays as far as it is on it. */
export function grantCosmetics(root: City, record: unknown): string | null {
  if (!isRecord(record) || !Array.isArray(record.own)) return t('net.cmd.bad');
  const { cosm } = root;
  cosm.own = idsOf(record.own, isGained);
  if (Array.isArray(record.skins)) cosm.skins = idsOf(record.skins, isSkin);
  normCosmetics(root);
  dressRealm(root);
  return null;
}

export function grantRedNightCosmetic(root: City): void {
  grantCosmetic(root, RNIGHT_BANNER);
}
