/*
 * Holds the table of items and everything that reads it. `refreshGear` adds up what a hero wears
 * into `hero.gm` and from that sets his health and speed, so it has to run again after `hero.eq`
 * changes. The other functions turn an id into a name, icon, colour, text lines or a number for
 * the run's fingerprint. Ids that aren't in the table give empty or zero results instead of
 * errors.
 */
import { t } from '../../core/i18n';
import { HERO_PACE } from './numbers';
import type { GearMods, Unit } from './types';

/** What heroes find in the Vale. It lasts for one run. */

export const ITEM_FX = {
  burn: 1,
  frost: 2,
  cleave: 4,
  chain: 8,
  execute: 16,
  thorns: 32,
  shield: 64,
  nova: 128,
  phoenix: 256,
} as const;

/**
 * Both the sums in `refreshGear` and the order of the text lines follow this list; a new stat also
 * needs its zero in `noGear`.
 */
const STATS = ['atk', 'hp', 'crit', 'spd', 'haste', 'cdr', 'ls', 'dr', 'regen'] as const;
type ItemStat = (typeof STATS)[number];

export interface TitanItem extends Readonly<Partial<Record<ItemStat, number>>> {
  readonly id: string;
  /** 0 weapon, 1 armour, 2 charm. */
  readonly slot: 0 | 1 | 2;
  /** Rarity, common to legendary. */
  readonly r: 0 | 1 | 2 | 3;
  readonly icon: string;
  /**
   * Bits of `ITEM_FX` joined with |, so one item can have several effects: burn | cleave is 1 | 4
   * = 5.
   */
  readonly fx?: number;
}

const { burn, frost, cleave, chain, execute, thorns, shield, nova, phoenix } = ITEM_FX;

/**
 * The order matters: `itemCode` is the place in this list, so moving or inserting a row changes
 * the fingerprints of runs that hold later items.
 */
const ROWS: readonly TitanItem[] = [
  { id: 'w_iron', slot: 0, r: 0, icon: '🗡️', atk: 0.12 },
  { id: 'w_quick', slot: 0, r: 0, icon: '🔪', haste: 0.12 },
  { id: 'w_keen', slot: 0, r: 1, icon: '⚔️', atk: 0.1, crit: 0.08 },
  { id: 'w_frost', slot: 0, r: 1, icon: '❄️', atk: 0.14, fx: frost },
  { id: 'w_ember', slot: 0, r: 1, icon: '🔥', atk: 0.08, fx: burn },
  { id: 'w_cleave', slot: 0, r: 2, icon: '🪓', atk: 0.14, fx: cleave },
  { id: 'w_storm', slot: 0, r: 2, icon: '⚡', haste: 0.14, fx: chain },
  { id: 'w_titan', slot: 0, r: 3, icon: '🔨', atk: 0.32, fx: execute },
  { id: 'w_dragon', slot: 0, r: 3, icon: '🐉', atk: 0.2, crit: 0.06, fx: burn | cleave },
  { id: 'a_leather', slot: 1, r: 0, icon: '🦺', hp: 0.12 },
  { id: 'a_mail', slot: 1, r: 0, icon: '⛓️', hp: 0.06, dr: 0.05 },
  { id: 'a_plate', slot: 1, r: 1, icon: '🛡️', hp: 0.1, dr: 0.1 },
  { id: 'a_thorn', slot: 1, r: 1, icon: '🌵', hp: 0.16, fx: thorns },
  { id: 'a_frost', slot: 1, r: 1, icon: '🧊', hp: 0.12, dr: 0.05, fx: nova },
  { id: 'a_guard', slot: 1, r: 2, icon: '🔰', hp: 0.16, dr: 0.1, fx: shield },
  { id: 'a_phoenix', slot: 1, r: 3, icon: '🪽', hp: 0.2, regen: 0.005, fx: phoenix },
  { id: 'a_titan', slot: 1, r: 3, icon: '🗿', hp: 0.36, dr: 0.15 },
  { id: 't_boots', slot: 2, r: 0, icon: '🥾', spd: 0.1 },
  { id: 't_ring', slot: 2, r: 0, icon: '💍', crit: 0.06 },
  { id: 't_hourglass', slot: 2, r: 1, icon: '⏳', cdr: 0.18 },
  { id: 't_fang', slot: 2, r: 1, icon: '🦷', ls: 0.06 },
  { id: 't_wind', slot: 2, r: 2, icon: '🌪️', spd: 0.08, haste: 0.15 },
  { id: 't_eye', slot: 2, r: 2, icon: '👁️', crit: 0.12, atk: 0.06 },
  { id: 't_heart', slot: 2, r: 2, icon: '❤️', hp: 0.2, regen: 0.004 },
  { id: 't_crown', slot: 2, r: 3, icon: '👑', atk: 0.14, hp: 0.12, haste: 0.08, cdr: 0.12 },
];

const TITAN_ITEMS: Readonly<Record<string, TitanItem>> = Object.fromEntries(ROWS.map((item) => [item.id, item]));
export const ITEM_LIST = ROWS;
export const RARITY_COLORS = [0xc9c3b4, 0x5aa8ff, 0xb46bff, 0xffa62e] as const;

/** What lies on the ground for everybody: a potion. */
export const POTION = 'pot';

export function itemOf(id: string): TitanItem | undefined {
  // The own-key check keeps a name such as 'toString', which plain objects inherit, from passing
  // as an item.
  return Object.hasOwn(TITAN_ITEMS, id) ? TITAN_ITEMS[id] : undefined;
}

/** The number of an item in the fingerprint of a run; 0 is the empty slot. */
export function itemCode(id: string): number {
  // The first row is 1, the last of the 25 is 25 and the potion 26. An unknown id isn't found, and
  // -1 + 1 gives 0.
  return id === POTION ? ROWS.length + 1 : ROWS.findIndex((item) => item.id === id) + 1;
}

export function noGear(): GearMods {
  return { atk: 0, hp: 0, crit: 0, spd: 0, haste: 0, cdr: 0, ls: 0, dr: 0, regen: 0, fx: 0 };
}

/** Works out what a hero's items give him, and with it his health and speed. */
export function refreshGear(unit: Unit): void {
  const { hero } = unit;
  if (!hero) return;
  const gear = noGear();
  for (const id of hero.eq) {
    const item = itemOf(id);
    if (!item) continue;
    // Stats add up across items, while the effect bits are joined, so having the same effect twice
    // counts once.
    for (const stat of STATS) gear[stat] += item[stat] ?? 0;
    gear.fx |= item.fx ?? 0;
  }
  // The caps apply to the sum, after all items are in.
  gear.cdr = Math.min(0.5, gear.cdr);
  gear.dr = Math.min(0.4, gear.dr);
  hero.gm = gear;
  const full = hero.spec.hp * (1 + gear.hp);
  if (full !== unit.maxHp) {
    // Keeps the share of health, not the amount: 50 of 100 becomes 60 of 120, and goes back to 50
    // when the item is gone. A unit without a maximum yet starts full.
    unit.hp = unit.maxHp > 0 ? (unit.hp * full) / unit.maxHp : full;
    unit.maxHp = full;
  }
  // Worked out from the spec each time, so calling this repeatedly doesn't stack the bonus.
  unit.speed = hero.spec.speed * HERO_PACE * (1 + gear.spd);
}

export function itemName(id: string) {
  return id === POTION || itemOf(id) ? t(`axi.it.${id}`) : '';
}

export const itemIcon = (id: string): string => (id === POTION ? '🧪' : (itemOf(id)?.icon ?? ''));

export function rarityColor(rarity: number): string {
  // An unknown rarity takes the common colour; the padding keeps six digits for a colour with a
  // small red part.
  return `#${(RARITY_COLORS[rarity] ?? RARITY_COLORS[0]).toString(16).padStart(6, '0')}`;
}

export function itemStatLines(id: string): string[] {
  const item = itemOf(id);
  if (!item) return [];
  // Shares become percentages with one decimal: 0.12 shows as 12 and 0.005 as 0.5. Stats that are
  // missing or 0 get no line.
  const stats = STATS.filter((stat) => item[stat]).map((stat) =>
    t(`axi.st.${stat}`, { n: Math.round((item[stat] ?? 0) * 1000) / 10 }),
  );
  const effects = Object.entries(ITEM_FX).filter(([, bit]) => ((item.fx ?? 0) & bit) !== 0);
  return [...stats, ...effects.map(([name]) => t(`axi.fx.${name}`))];
}
