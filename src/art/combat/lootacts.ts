/*
 * Adds the dust, glitter, sounds and contents to the moments when spoils land, lie and arrive. The
 * stepping in `LootDrops` calls in here, and chests and crates answer by making new coins and
 * drops through the same object. That object also keeps the clock and the last sound times, which
 * thin out noises that come close together.
 */
import { ring } from './blows';
import type { LootDrop, LootDrops } from './loot';
import { LOOT_SCALE, type LootBody } from './lootbody';
import { beamHeight, LOOT_TIER_COLORS } from './lootmesh';

/** What spoils do when they land, lie and are taken: dust and glitter, lids that open, crates that burst. */

const DUST = 0x9a8a70;
const SPLINTERS = 0x8a5a33;
const rand = Math.random;

/**
 * A tier outside the table gets the colour of tier 0.
 */
const colorOf = ({ tier }: LootDrop): number => LOOT_TIER_COLORS[tier] ?? LOOT_TIER_COLORS[0];

function thud(loot: LootDrops, x: number, z: number): void {
  // Thuds at 1.00, 1.10 and 1.16 seconds sound twice: the second is swallowed and doesn't extend
  // the gap.
  if (loot.time - loot.thud < 0.15) return;
  loot.thud = loot.time;
  loot.host.sfx('thud', x, z);
}

export function landDrop(loot: LootDrops, drop: LootDrop): void {
  const { fx, shake } = loot.host;
  const { k, x, z, g, bt, label } = drop;
  if (k === 'chest') {
    fx.dust(x, z, 1.1, DUST, 14);
    shake(0.18);
    thud(loot, x, z);
  } else if (k === 'sword') {
    fx.dust(x, z, 0.5, DUST, 8);
    fx.sparkle(x, z, colorOf(drop), 14, 0.5, 0.2);
    thud(loot, x, z);
  } else if (k === 'crate') {
    // `bt` is above 0 only for a full crate, which lands heavier than an empty one.
    fx.dust(x, z, bt ? 0.8 : 0.6, DUST, bt ? 10 : 6);
    if (bt) {
      shake(0.08);
      thud(loot, x, z);
    }
  }
  if (label) fx.text(x, g + (k === 'sword' ? 1.9 : 1.4), z, label, `lt${drop.tier}`, 3.2, 0.5);
}

export function restDrop(loot: LootDrops, drop: LootDrop, dt: number): void {
  const { k, t, hov, g } = drop;
  if (hov > 0) {
    const n = Math.min(1, t / 0.35);
    // Rises quickly, then gently: halfway through the 0.35 seconds it has 0.75 of its height. The
    // bobbing is scaled by `n` too, so it sets in without a jerk.
    drop.y = g + hov * n * (2 - n) + 0.05 * Math.sin(2.6 * t) * n;
    drop.ry += 1.4 * dt;
  }
  if (k === 'chest' && t > 0.9) openChest(loot, drop, dt);
  if (drop.bt && t >= drop.bt) burstCrate(loot, drop);
}

function openChest(loot: LootDrops, drop: LootDrop, dt: number): void {
  const { fx, sfx } = loot.host;
  const { x, z, tier } = drop;
  drop.open = Math.min(1, drop.open + dt / 0.5);
  // Reached about 1.2 seconds after landing. Spilling empties the chest, so the rest happens once;
  // an empty chest just opens.
  if (drop.open < 0.6 || !(drop.spill || drop.items.length)) return;
  spillOut(loot, drop, 0.45);
  fx.sparkle(x, z, colorOf(drop), 26, 0.6, 0.45);
  fx.burst(x, z, 0xffe9a0, 10, 3, 0.12, 0.6);
  sfx('coin', x, z);
  if (tier < 3 || drop.beam) return;
  // `poseDrop` ties this beam to the lid, so it grows as the lid goes on opening.
  drop.beam = loot.takeBeam(tier);
  drop.bh = beamHeight(tier);
}

function burstCrate(loot: LootDrops, drop: LootDrop): void {
  const { fx, sfx } = loot.host;
  const { x, z } = drop;
  fx.burst(x, z, SPLINTERS, 14, 3.2, 0.12, 0.5);
  fx.dust(x, z, 0.7, DUST, 8);
  fx.sparkle(x, z, colorOf(drop), 16, 0.5, 0.35);
  sfx('coin', x, z);
  spillOut(loot, drop, 0.35);
  // Set directly, with its time at 0, so the crate shrinks from full size and can't burst again.
  drop.ph = 'fade';
  drop.t = 0;
}

/** Everything inside jumps out, each thing for its own hero. */
function spillOut(loot: LootDrops, drop: LootDrop, high: number): void {
  const { x, z, g, ids } = drop;
  for (let i = 0; i < drop.spill; i++) {
    // Coins go round the heroes in turn; with nobody listed they belong to -1 and fade.
    const hero = ids[i % Math.max(1, ids.length)] ?? -1;
    loot.coin([x, g + LOOT_SCALE * high, z], g, hero, 2.2, 6.2, [0.5, 1.8 + 0.8 * rand()]);
  }
  drop.items.forEach(({ k, tier, to }, i) => {
    const jump = { y: LOOT_SCALE * (high + 0.1), sp: 2.6, vy: 7.2 };
    // Prizes leap out one after another: the third after 0.17 seconds, with a wait of 3.7. The
    // delay also keeps them out of the list that `update` is walking through.
    loot.drop(k, tier, x, z, g, to, { ...jump, wait: 3 + 0.35 * i, delay: 0.01 + 0.08 * i });
  });
  drop.spill = 0;
  drop.items = [];
}

export function pickedUp(loot: LootDrops, { hx, hy, hz }: LootBody, drop: LootDrop | null): void {
  const { fx, sfx } = loot.host;
  if (!drop) {
    fx.sparkle(hx, hz, 0xffd23a, 2, 0.25, hy - 0.3);
    // Many coins arrive nearly together; each glitters, but they ring at most once in 0.12
    // seconds.
    if (loot.time - loot.tink < 0.12) return;
    loot.tink = loot.time;
    sfx('coin', hx, hz);
    return;
  }
  const { tier } = drop;
  const color = colorOf(drop);
  fx.sparkle(hx, hz, color, tier > 2 ? 26 : 12, 0.45, hy - 0.6);
  if (tier > 1) ring(fx, hx, hz, color, tier > 3 ? 2.2 : 1.4, 0.7);
  sfx(tier > 3 ? 'level' : 'coin', hx, hz);
}
