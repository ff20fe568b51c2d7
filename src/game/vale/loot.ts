/*
 * Runs loot from chest to hero. tickChests fills a chest's progress while a hero tends it, and
 * openChest then rolls its contents and lays them on the ground as drops, as dropPackLoot does for
 * a pack. tickDrops ages the drops and gives each ripe one to a hero in reach who wants it; a
 * piece taken off goes back among the drops. Chance is drawn through the run, so adding or
 * reordering draws changes what follows.
 */
import { fastCos, fastSin } from '../../core/math';
import { rand } from '../../core/rand';
import { ITEM_FX, ITEM_LIST, itemOf, POTION, refreshGear, type TitanItem } from './items';
import { levelOf } from './layout';
import { LOOT_RULES, POTIONS, TIME_EPS } from './numbers';
import { chance, heroAt, isActive, pushEvent, takeId } from './state';
import type { HeroUnit, LevelPack, TitanState } from './types';

/** Chests, what lies on the ground, and the potions that the party carries. */

/** How likely each rarity is, by the tier of the chest. */
const CHEST_ODDS: readonly (readonly number[])[] = [
  [0.75, 0.25, 0, 0],
  [0.3, 0.55, 0.15, 0],
  [0, 0.45, 0.45, 0.1],
  [0, 0, 0.6, 0.4],
];
/**
 * Read by chest tier, like the potion chances below: a chest of tier 2 holds two items and, in 80
 * of 100 cases, a potion.
 */
const CHEST_ITEMS = [1, 1, 2, 2] as const;
const CHEST_POTION = [0.5, 0.6, 0.8, 1] as const;
const PACK_POTION = 0.35;
const PACK_ITEM = 0.4;
/** A drop may be taken at this age; a piece that somebody laid down is already this old. */
const RIPE = 0.5;
const LAID_DOWN = 0.2;

/**
 * Progress runs from 0 to 1 while a chest is being opened, and 2 marks it as opened for good. A
 * chest that belongs to an arena also waits until a time of 0 or more is recorded for that arena's
 * boss.
 */
export function chestReady(run: TitanState, index: number): boolean {
  const chest = levelOf(run).chests[index];
  if (!chest || (run.chests[index] ?? 0) >= 2) return false;
  return chest.arena < 0 || (run.stats.bossT[chest.arena] ?? -1) >= 0;
}

function dropItem(run: TitanState, it: string, x: number, z: number, fromX: number, fromZ: number, age = 0): void {
  const id = takeId(run);
  run.drops.push({ id, x, z, it, t: age, fx: fromX, fz: fromZ });
  pushEvent(run, { k: 'loot', id, it });
}

function drawRarity(run: TitanState, odds: readonly number[]): number {
  let left = rand(run);
  // The shares are taken off the draw until it falls below zero: with 0.3, 0.55, 0.15 a draw of
  // 0.6 leaves 0.3, then -0.25, which is rarity 1. If rounding or an empty list leaves no match,
  // findIndex gives -1 and the lowest rarity is taken.
  return Math.max(
    0,
    odds.findIndex((share) => (left -= share) < 0),
  );
}

/** Nothing that somebody wears or that lies about comes up twice while there is something else. */
function drawItem(run: TitanState, odds: readonly number[]): string {
  const rarity = drawRarity(run, odds);
  const taken = new Set(run.drops.map(({ it }) => it));
  for (let slot = 0; slot < 4; slot++) for (const it of heroAt(run, slot)?.hero.eq ?? []) taken.add(it);
  const all = ITEM_LIST.filter((item) => item.r === rarity);
  const fresh = all.filter((item) => !taken.has(item.id));
  // Once all items of this rarity are taken, repeats are allowed; a rarity without items yields a
  // potion.
  const list = fresh.length > 0 ? fresh : all;
  return list[Math.floor(rand(run) * list.length)]?.id ?? POTION;
}

function openChest(run: TitanState, index: number): void {
  const chest = levelOf(run).chests[index];
  if (!chest) return;
  const { x, z, tier, face } = chest;
  // Set to 2 so that chestReady refuses it from now on and tickChests neither resets nor opens it
  // again.
  run.chests[index] = 2;
  run.stats.chests++;
  pushEvent(run, { k: 'chest', i: index, tier });
  const found: string[] = [];
  for (let i = 0; i < CHEST_ITEMS[tier]; i++) found.push(drawItem(run, CHEST_ODDS[tier] ?? []));
  if (chance(run, CHEST_POTION[tier])) found.push(POTION);
  // They fly out in front of it, side by side.
  const ahead = 1.7;
  found.forEach((it, i) => {
    // Centres the row: two finds lie at -0.55 and 0.55, three at -1.1, 0 and 1.1.
    const aside = (i - (found.length - 1) / 2) * 1.1;
    // Sine and cosine of the face point forward; cosine and minus sine point to the side.
    const dropX = x + fastSin(face) * ahead + fastCos(face) * aside;
    dropItem(run, it, dropX, z + fastCos(face) * ahead - fastSin(face) * aside, x, z);
  });
}

export function dropPackLoot(run: TitanState, pack: LevelPack): void {
  if (chance(run, PACK_POTION)) dropItem(run, POTION, pack.x + 0.8, pack.z, pack.x, pack.z);
  if (chance(run, PACK_ITEM)) {
    // Packs of sections 0 and 1 roll like a chest of tier 0, later ones like tier 1.
    const odds = CHEST_ODDS[pack.sec > 1 ? 1 : 0] ?? [];
    dropItem(run, drawItem(run, odds), pack.x - 0.8, pack.z, pack.x, pack.z);
  }
}

/** What an item is worth to a hero. */
function worth(hero: HeroUnit, item: TitanItem | undefined): number {
  // An empty slot counts 0, so anything of positive worth is better than nothing.
  if (!item) return 0;
  const close = hero.hero.spec.attack === 'melee';
  const fx = item.fx ?? 0;
  // Health, damage reduction and life steal weigh more for melee heroes. An item with hp 0.1 and
  // dr 0.1 is worth 0.23 to them and 0.16 to the others.
  let sum =
    (item.atk ?? 0) +
    (item.haste ?? 0) +
    (item.crit ?? 0) * 0.9 +
    (item.hp ?? 0) * (close ? 0.9 : 0.6) +
    (item.dr ?? 0) * (close ? 1.4 : 1) +
    (item.ls ?? 0) * (close ? 2.5 : 1.5) +
    (item.cdr ?? 0) * 0.7 +
    (item.spd ?? 0) * 0.6 +
    (item.regen ?? 0) * 15;
  for (const bit of Object.values(ITEM_FX)) {
    // Each special effect counts the same, except that thorns count nothing for a hero who does
    // not fight in melee.
    if ((fx & bit) !== 0 && (close || bit !== ITEM_FX.thorns)) sum += 0.12;
  }
  return sum;
}

/** A potion while the belt has room; an item when the hero would rather wear it than what he has. */
export function wantsItem(run: TitanState, hero: HeroUnit, it: string): boolean {
  if (it === POTION) return run.pots < POTIONS.max;
  const item = itemOf(it);
  // Demanding a real gain keeps a hero from swapping two equally good pieces back and forth, since
  // the old one lands at his feet.
  return item !== undefined && worth(hero, item) > worth(hero, itemOf(hero.hero.eq[item.slot])) + 1e-6;
}

/** Whether a hero stands still beside the chest. */
function isTended(run: TitanState, x: number, z: number): boolean {
  // Because tickChests clears untended chests, the start of a fight also loses the progress made
  // so far.
  if (run.fight || run.wipeT > 0) return false;
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!hero || !isActive(hero) || hero.st.stun > 0 || hero.hero.rollT > 0) continue;
    if (Math.abs(hero.mx) >= 0.1 || Math.abs(hero.mz) >= 0.1) continue;
    const d = (hero.x - x) * (hero.x - x) + (hero.z - z) * (hero.z - z);
    if (d <= LOOT_RULES.r * LOOT_RULES.r) return true;
  }
  return false;
}

export function tickChests(run: TitanState, dt: number): void {
  const chests = levelOf(run).chests;
  for (let i = 0; i < chests.length; i++) {
    const chest = chests[i];
    if (!chest || !chestReady(run, i)) continue;
    if (!isTended(run, chest.x, chest.z)) {
      // Leaving, moving or being stunned starts the opening over, unless another hero tends the
      // chest.
      run.chests[i] = 0;
      continue;
    }
    const progress = (run.chests[i] ?? 0) + dt / LOOT_RULES.t[chest.tier];
    run.chests[i] = progress;
    // The tolerance keeps rounding in the summed steps from costing one more tick.
    if (progress >= 1 - TIME_EPS) openChest(run, i);
  }
}

export function tickDrops(run: TitanState, dt: number): void {
  const drops = run.drops;
  if (drops.length === 0) return;
  for (const drop of drops) drop.t += dt;
  // Lower slots choose first when several heroes reach the same drop.
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!hero || !isActive(hero)) continue;
    const reach = LOOT_RULES.pick + hero.r;
    for (let i = 0; i < drops.length; i++) {
      const drop = drops[i];
      // Pieces laid down during this loop are appended and visited too, but at age 0.2 they are
      // still too young to be taken.
      if (!drop || drop.t < RIPE - TIME_EPS) continue;
      const d = (drop.x - hero.x) * (drop.x - hero.x) + (drop.z - hero.z) * (drop.z - hero.z);
      if (d > reach * reach || !wantsItem(run, hero, drop.it)) continue;
      // Removed before takeDrop, which may append to the same list; stepping back keeps the next
      // drop from being skipped.
      drops.splice(i--, 1);
      takeDrop(run, hero, drop.it, drop.x, drop.z);
    }
  }
}

function takeDrop(run: TitanState, hero: HeroUnit, it: string, x: number, z: number): void {
  const item = itemOf(it);
  if (!item) {
    // wantsItem lets through nothing but potions and known items, so whatever is no item is a
    // potion.
    run.pots++;
    pushEvent(run, { k: 'pickup', id: hero.id, slot: -1, it, old: '' });
    return;
  }
  const old = hero.hero.eq[item.slot];
  hero.hero.eq[item.slot] = it;
  refreshGear(hero);
  run.stats.items++;
  pushEvent(run, { k: 'pickup', id: hero.id, slot: item.slot, it, old });
  // The old piece goes to where the new one lay. An empty slot leaves nothing behind.
  if (old) dropItem(run, old, x, z, hero.x, hero.z, LAID_DOWN);
}

/** A hero at full health keeps the potion. */
export function drinkPotion(run: TitanState, hero: HeroUnit): void {
  // The cooldown belongs to the run, so one hero's drink makes the whole party wait.
  if (run.pots <= 0 || run.potCd > 0 || hero.hp >= hero.maxHp) return;
  // Capped at what is missing: at 90 of 100 health no more than 10 is healed and reported.
  const amount = Math.min(hero.maxHp * POTIONS.heal, hero.maxHp - hero.hp);
  run.pots--;
  run.potCd = POTIONS.cd;
  run.stats.pots++;
  hero.hp += amount;
  pushEvent(run, { k: 'pot', id: hero.id, amt: amount });
}
