/*
 * Builds treasure chests and the icons of dropped items by joining coloured primitives, with sizes
 * and colours taken from a table indexed by tier. A chest comes as two geometries, because the lid
 * is modelled around its hinge and the body around the middle of its floor. To sit on the body,
 * the lid's origin therefore belongs at x = -d / 2, y = h. Higher tiers add studs, spikes and
 * crystals to the same basic shapes.
 */
import type { BufferGeometry } from 'three';
import { ConeGeometry } from 'three';
import { crystal } from '../../../art/combat/lootmesh';
import { boxPrim, coloredMesh, cylinderPrim, joinParts, RIGHT_ANGLE, spherePrim } from '../../../art/models/kit';
import { RARITY_COLORS } from '../../../game/vale/items';

/** Treasure chests and what they hold, as shapes. Their front is +x, and the lid turns about the top edge at the back. */

export interface ChestLook {
  /** Across, front to back, and high; then the lid's height. */
  readonly w: number;
  /**
   * Runs along x, since the front is +x, while w runs along z; that is why the boxes below take d
   * first and w last.
   */
  readonly d: number;
  readonly h: number;
  readonly lh: number;
  readonly body: number;
  readonly band: number;
  readonly trim: number;
  /**
   * Neither chestBody nor chestLid reads this. The four values equal CHEST_LIGHT in events.ts, so
   * change both together to keep them matched.
   */
  readonly glow: number;
}

export const CHEST_LOOKS: readonly ChestLook[] = [
  { w: 1.2, d: 0.8, h: 0.6, lh: 0.3, body: 0x8a5a2e, band: 0x5a5048, trim: 0x9a8a70, glow: 0xffe0a0 },
  { w: 1.35, d: 0.9, h: 0.68, lh: 0.34, body: 0x6e4426, band: 0xb0b6c0, trim: 0xd8dee6, glow: 0x9fd0ff },
  { w: 1.5, d: 1, h: 0.76, lh: 0.38, body: 0x7a2430, band: 0xd8a83a, trim: 0xffd870, glow: 0xffc040 },
  { w: 1.75, d: 1.15, h: 0.88, lh: 0.45, body: 0x3a2460, band: 0xe0b850, trim: 0xffe08a, glow: 0xff90ff },
];

function chestBody(tier: number, { w, d, h, body, band, trim }: ChestLook): BufferGeometry {
  const parts = [
    coloredMesh(boxPrim(d, h, w), body, { y: h / 2 }),
    coloredMesh(boxPrim(d + 0.04, 0.08, w + 0.04), band, { y: 0.06 }),
    coloredMesh(boxPrim(d + 0.04, 0.07, w + 0.04), band, { y: h - 0.05 }),
    coloredMesh(boxPrim(0.06, 0.2, 0.18), trim, { x: d / 2 + 0.03, y: h - 0.12 }),
  ];
  // The bands stand at 0.32 of the width to each side, the same share as in chestLid, so that they
  // run on over the lid.
  for (const side of [-1, 1]) {
    parts.push(coloredMesh(boxPrim(d + 0.05, 0.98 * h, 0.09), band, { y: h / 2, z: side * 0.32 * w }));
    if (tier < 2) continue;
    for (const front of [-1, 1]) {
      parts.push(coloredMesh(spherePrim(0.07, 6, 5), trim, { x: (front * d) / 2, y: h, z: (side * w) / 2 }));
    }
    if (tier < 3) continue;
    // A cone points up +y; the quarter turn about x lays it outward along z. Its base sinks 0.09
    // into the wall, so no gap shows: with w = 1.75 the middle is at 0.935 and the tip at 1.085.
    const spike = { y: 0.15, z: side * (w / 2 + 0.06), rx: side * RIGHT_ANGLE };
    parts.push(coloredMesh(new ConeGeometry(0.1, 0.3, 6), band, spike));
  }
  if (tier === 3) parts.push(crystal(0.12, 0xff60d0, { x: d / 2 + 0.06, y: 0.5 * h }));
  return joinParts(parts);
}

/** A barrel vault: what of its round lies below the rim is folded up onto it. */
function finishLid(lid: BufferGeometry): BufferGeometry {
  const position = lid.getAttribute('position');
  for (let i = 0; i < position.count; i++) if (position.getY(i) < 0) position.setY(i, 0);
  // The folded vertices have moved, so the old normals would shade the underside wrongly.
  lid.computeVertexNormals();
  return lid;
}

function chestLid(tier: number, { w, d, lh, body, band, trim }: ChestLook): BufferGeometry {
  // A whole cylinder laid along z and squeezed to the wanted height: in tier 0 a radius of 0.4 and
  // a height of 0.3 give a scale of 0.75. Shifting it by d / 2 puts its back edge on the hinge at
  // x = 0.
  const vault = (radius: number, length: number, high: number, color: number, z: number): BufferGeometry =>
    coloredMesh(cylinderPrim(radius, radius, length, 12).rotateX(RIGHT_ANGLE), color, {
      x: d / 2,
      z,
      sx: 1,
      sy: high / radius,
      sz: 1,
    });
  const parts = [
    vault(d / 2, w, lh, body, 0),
    coloredMesh(boxPrim(d, 0.06, w), body, { x: d / 2, y: 0.01 }),
    vault(d / 2 + 0.025, 0.09, lh + 0.025, band, -0.32 * w),
    vault(d / 2 + 0.025, 0.09, lh + 0.025, band, 0.32 * w),
    coloredMesh(boxPrim(0.07, 0.12, 0.2), trim, { x: d + 0.02, y: 0.02 }),
  ];
  if (tier === 3) parts.push(crystal(0.16, 0xffe0ff, { x: d / 2, y: lh + 0.08, sx: 1, sy: 1.4, sz: 1 }));
  // Folding comes after joining, so that the plate and the lock are cut level with the rim too.
  return finishLid(joinParts(parts));
}

export function chestGeometry(tier: number): [body: BufferGeometry, lid: BufferGeometry] {
  // A tier outside the table takes the sizes and colours of the first row.
  const look = CHEST_LOOKS[tier] ?? (CHEST_LOOKS[0] as ChestLook);
  return [chestBody(tier, look), chestLid(tier, look)];
}

const POTION_COLOR = 0xff4060;
/** The slot in which a potion counts. */
export const POTION_SLOT = 3;
/**
 * A potion keeps its own colour whatever its rarity; an unknown rarity falls back to the first
 * colour.
 */
export const slotColor = (rarity: number, slot: number): number =>
  slot === POTION_SLOT ? POTION_COLOR : (RARITY_COLORS[rarity] ?? RARITY_COLORS[0]);

/** What a piece on the ground is: a sword, a shield, a gem or a flask. */
export function dropIconGeometry(slot: number, color: number): BufferGeometry {
  const flat = { rx: RIGHT_ANGLE };
  if (slot === 0)
    return joinParts([
      coloredMesh(boxPrim(0.09, 0.7, 0.03), 0xdfe6ee, { y: 0.25 }),
      coloredMesh(new ConeGeometry(0.045, 0.12, 4), 0xdfe6ee, { y: 0.66, ry: Math.PI / 4 }),
      coloredMesh(boxPrim(0.32, 0.06, 0.08), color, { y: -0.12 }),
      coloredMesh(cylinderPrim(0.035, 0.035, 0.2, 6), 0x5a3a20, { y: -0.25 }),
      coloredMesh(spherePrim(0.06, 6, 5), color, { y: -0.37 }),
    ]);
  if (slot === 1)
    return joinParts([
      coloredMesh(cylinderPrim(0.34, 0.3, 0.07, 14), color, flat),
      coloredMesh(cylinderPrim(0.26, 0.22, 0.08, 14), 0xc8ccd4, { ...flat, z: 0.01 }),
      coloredMesh(spherePrim(0.08, 8, 6), color, { z: 0.06 }),
    ]);
  if (slot === POTION_SLOT)
    return joinParts([
      coloredMesh(spherePrim(0.2, 10, 8), POTION_COLOR, { y: -0.05 }),
      coloredMesh(cylinderPrim(0.07, 0.08, 0.16, 8), 0xe8e8f0, { y: 0.2 }),
      coloredMesh(cylinderPrim(0.085, 0.085, 0.06, 8), 0x8a5a2b, { y: 0.31 }),
    ]);
  // Any slot not caught above becomes a gem: a coloured crystal with a white one of half the size
  // inside.
  const long = { sx: 1, sy: 1.45, sz: 1 };
  return joinParts([crystal(0.22, color, long), crystal(0.11, 0xffffff, long)]);
}
