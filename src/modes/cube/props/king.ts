/*
 * Builds the king limb by limb, and one guard, out of coloured boxes. Each limb function fills a
 * KingPart, which sorts its boxes into lit ones and two glows, and done() merges the three lists.
 * Limbs are placed around their own origin, so moving a box shifts it against the joint it hangs
 * from. The guard needs no joints: it is one figure standing on y = 0, with a single glow. A low
 * setting leaves out small parts and makes the cape coarser.
 */
import type { BufferGeometry } from 'three';
import type { Placement } from '../../../art/models/kit';
import { SIDES } from '../../../art/models/kit';
import type { SolidGlow } from '../types';
import { addBox, type Boxes, boxEdges, merged, runeGlyph, solidGlow } from './boxes';

/** The Square King, in parts that hang from his joints, and the guards he calls down. */

const STONE = 0x4a4e6a;
const DARK = 0x3a3e56;
const GOLD = 0xe8b84a;
const DARK_GOLD = 0xb08a30;
const CALM = 0x6fe0d8;
const RAGE = 0xff5a2a;
const EMBER = 0xffb040;
const RUBY = 0xe04848;

/** Boxes in the light, and those that shine: in one colour while he is calm, in another while he rages. */
class KingPart {
  /**
   * Open to the outside because body() hands it to boxEdges. The two glow lists are private, so
   * they grow only through shine() and rune(), which fill both.
   */
  readonly solid: Boxes = [];
  private readonly calm: Boxes = [];
  private readonly rage: Boxes = [];

  box(width: number, height: number, depth: number, color: number, at?: Placement): void {
    addBox(this.solid, width, height, depth, color, at);
  }

  /**
   * Puts the same box into both glows, so that changing from calm to rage changes the colour and
   * never the shape.
   */
  shine(width: number, height: number, depth: number, at: Placement, calm = CALM, rage = RAGE): void {
    addBox(this.calm, width, height, depth, calm, at);
    addBox(this.rage, width, height, depth, rage, at);
  }

  /**
   * The strokes follow from the seed alone, so one seed gives both glows the same sign.
   */
  rune(face: 'x' | 'z', x: number, y: number, z: number, seed: number): void {
    runeGlyph(this.calm, face, x, y, z, seed, CALM);
    runeGlyph(this.rage, face, x, y, z, seed, RAGE);
  }

  /**
   * The leg and the cape have nothing that shines; merged() turns their empty glow lists into
   * specks, so there are three geometries even then.
   */
  done(): KingShapes {
    return [merged(this.solid), merged(this.calm), merged(this.rage)];
  }
}

/** What the light falls on, the calm glow and the raging one. */
type KingShapes = readonly [solid: BufferGeometry, calm: BufferGeometry, rage: BufferGeometry];

function addFace(part: KingPart, fine: boolean): void {
  part.box(0.28, 0.3, 2.6, DARK, { x: 1.78, y: 4.55 });
  for (const s of SIDES) {
    // Socket, eye and pupil end at x = 1.745, 1.79 and 1.82. Each front must lie farther out than
    // the last, or it would be hidden or flicker.
    part.box(0.06, 0.6, 0.8, 0x23263a, { x: 1.715, y: 4.08, z: 0.68 * s });
    part.shine(0.1, 0.42, 0.6, { x: 1.74, y: 4.08, z: 0.68 * s }, 0xffe060, 0xff3a1a);
    if (fine) part.box(0.04, 0.26, 0.2, 0x1a1420, { x: 1.8, y: 4.05, z: 0.62 * s });
  }
  part.box(0.1, 0.5, 1.9, 0x1c1a24, { x: 1.72, y: 3.32 });
  for (let k = 0; k < 6; k++) {
    part.box(0.12, 0.16, 0.2, 0xe8e0c8, { x: 1.75, y: k % 2 ? 3.16 : 3.48, z: 0.3 * (k - 2.5) });
  }
  for (let e = 0; e < 3; e++) {
    const span = 2.2 - 0.6 * e;
    // The rows of the beard hold 5, 4 and 2 blocks. Taking one block's width off the span keeps
    // the outer edges at span / 2; a lone block would divide by zero, hence the test below.
    const blocks = Math.max(1, Math.round(span / 0.45));
    for (let k = 0; k < blocks; k++) {
      const z = blocks > 1 ? (k / (blocks - 1) - 0.5) * (span - 0.42) : 0;
      part.box(0.42, 0.4, 0.42, (e + k) % 2 ? 0xb0b4c4 : 0xc8ccd8, { x: 1.82 + 0.06 * e, y: 2.85 - 0.38 * e, z });
    }
  }
}

function addCrown(part: KingPart, fine: boolean): void {
  part.box(3.1, 0.5, 3.1, GOLD, { y: 5.35 });
  part.box(2.6, 0.55, 2.6, 0x8a2030, { y: 5.6 });
  for (let k = 0; k < 8; k++) {
    const a = (k * Math.PI) / 4;
    const tall = k % 2 ? 0.8 : 1.25;
    // Corners of the square rim lie farther out than its sides.
    const r = 1.32 * (k % 2 ? Math.SQRT2 : 1);
    const at = { x: r * Math.cos(a), z: r * Math.sin(a) };
    // Adding half the height puts the foot of tall and short spikes alike at 5.6, the top of the
    // rim. The knob's centre is 0.1 above the tip, so its lower edge sinks in by 0.03.
    part.box(0.46, tall, 0.46, GOLD, { ...at, y: 5.6 + tall / 2 });
    if (fine) part.box(0.26, 0.26, 0.26, DARK_GOLD, { ...at, y: 5.7 + tall, ry: 0.78 });
  }
  for (let k = 0; k < 4; k++) {
    const a = (k * Math.PI) / 2;
    const at = { x: 1.57 * Math.cos(a), y: 5.35, z: 1.57 * Math.sin(a) };
    part.shine(0.34, 0.34, 0.34, at, k % 2 ? RUBY : CALM, k % 2 ? RAGE : EMBER);
  }
  part.box(0.5, 0.18, 0.5, GOLD, { y: 5.95 });
  part.shine(0.4, 0.75, 0.4, { y: 6.4, ry: 0.78 });
}

function body(fine: boolean): KingShapes {
  const part = new KingPart();
  part.box(3.4, 3.4, 3.4, STONE, { y: 3.4 });
  boxEdges(part.solid, 3.4, 0, 3.4, 0, GOLD, 0.2);
  part.box(3.5, 0.3, 3.5, DARK_GOLD, { y: 2.2 });
  part.box(0.16, 0.56, 0.7, GOLD, { x: 1.78, y: 2.2 });
  part.shine(0.06, 0.26, 0.3, { x: 1.87, y: 2.2 }, RUBY, EMBER);
  for (const s of SIDES) {
    // The face of the body lies at 1.7 and a stroke is 0.04 thick, so 1.715 leaves most of it
    // standing out.
    part.rune('z', -0.6, 3.6, 1.715 * s, s > 0 ? 2 : 4);
    if (fine) part.rune('z', 0.75, 3.1, 1.715 * s, s > 0 ? 6 : 8);
  }
  if (fine) part.rune('x', -1.715, 2.9, 0, 11);
  addFace(part, fine);
  addCrown(part, fine);
  return part.done();
}

/** Hangs from its bar, rows of cloth that widen downward. */
function cape(fine: boolean): KingShapes {
  const part = new KingPart();
  const [rows, columns] = fine ? [6, 6] : [4, 4];
  part.box(0.4, 0.3, 3.7, GOLD);
  for (let e = 0; e < rows; e++) {
    const wide = 3.6 + 0.12 * e;
    for (let k = 0; k < columns; k++) {
      // Rows step down by 0.6 but are 0.72 tall, and columns get 0.04 extra width, so the cloth
      // overlaps without gaps. In the fine cape the first strip of the top row is centred at z =
      // (0.5 / 6 - 0.5) * 3.6 = -1.5.
      const at = { x: -0.1 - 0.07 * e, y: -0.35 - 0.6 * e, z: ((k + 0.5) / columns - 0.5) * wide, rz: -0.06 };
      part.box(0.14, 0.72, wide / columns + 0.04, (e + k) % 2 ? 0xa83a36 : 0x8a2a2a, at);
    }
  }
  // The hem follows the number of rows: y = -3.72 for six, -2.52 for four. The coarse cape is
  // therefore shorter too.
  part.box(0.18, 0.16, 3.6 + 0.12 * rows, GOLD, { x: -0.1 - 0.07 * rows, y: -0.12 - 0.6 * rows });
  return part.done();
}

function arm(fine: boolean): KingShapes {
  const part = new KingPart();
  part.box(1.4, 0.75, 1.4, STONE, { y: 0.15 });
  part.box(1.5, 0.16, 1.5, GOLD, { y: -0.18 });
  part.box(0.95, 1.35, 0.95, DARK, { y: -0.85 });
  // Covers the gap between the upper arm, which ends at y = -1.525, and the forearm, which starts
  // at -1.6.
  part.box(1.04, 0.2, 1.04, GOLD, { y: -1.55 });
  part.box(0.9, 1.1, 0.9, DARK, { y: -2.15 });
  part.box(1.2, 1.1, 1.2, 0x5a5e7a, { y: -3.1 });
  for (let k = 0; k < 4; k++) part.box(0.14, 0.2, 0.22, GOLD, { x: 0.61, y: -3.1, z: 0.28 * (k - 1.5) });
  if (fine) {
    for (const s of SIDES) part.box(0.26, 0.4, 0.26, GOLD, { x: 0.35 * s, y: 0.7 });
    part.shine(0.04, 0.3, 0.3, { x: 0.47, y: -2.15 });
  }
  return part.done();
}

function leg(): KingShapes {
  const part = new KingPart();
  part.box(1.2, 1.25, 1.2, DARK, { y: -0.6 });
  part.box(1.28, 0.16, 1.28, GOLD, { y: -0.95 });
  part.box(1.45, 0.45, 1.4, 0x2a2c3e, { x: 0.1, y: -1.43 });
  part.box(0.22, 0.32, 1.1, GOLD, { x: 0.86, y: -1.45 });
  return part.done();
}

function sceptre(fine: boolean): KingShapes {
  const part = new KingPart();
  const x = 0.75;
  part.box(0.24, 4.6, 0.24, 0x6e4a2c, { x, y: 0.7 });
  for (const y of [-1.2, 0.2, 1.6]) part.box(0.32, 0.14, 0.32, GOLD, { x, y });
  for (const y of [3.05, 3.85]) part.box(0.8, 0.14, 0.8, GOLD, { x, y });
  // Four posts from plate to plate form an open cage, through which the shining stone shows.
  for (const a of SIDES)
    for (const b of SIDES) part.box(0.1, 0.8, 0.1, GOLD, { x: x + 0.35 * a, y: 3.45, z: 0.35 * b });
  part.shine(0.5, 0.5, 0.5, { x, y: 3.45, rx: 0.6, ry: 0.78 });
  if (fine) for (const s of SIDES) part.box(0.12, 0.5, 0.36, GOLD, { x, y: 3.45, z: 0.6 * s, rx: 0.4 * s });
  return part.done();
}

export function kingParts(low: boolean): Record<'body' | 'cape' | 'arm' | 'leg' | 'scep', KingShapes> {
  return { body: body(!low), cape: cape(!low), arm: arm(!low), leg: leg(), scep: sceptre(!low) };
}

export function guardGeometry(low: boolean): SolidGlow {
  const solid: Boxes = [];
  const glow: Boxes = [];
  addBox(solid, 0.72, 0.72, 0.72, STONE, { y: 0.86 });
  addBox(solid, 0.76, 0.12, 0.76, GOLD, { y: 0.6 });
  addBox(solid, 0.16, 0.14, 0.18, 0xffd84a, { x: 0.38, y: 0.6 });
  addBox(solid, 0.62, 0.5, 0.58, 0x6a6e86, { y: 1.45 });
  addBox(solid, 0.04, 0.1, 0.42, 0x1a1c28, { x: 0.31, y: 1.46 });
  addBox(solid, 0.5, 0.18, 0.1, 0x8a2a2a, { y: 1.79 });
  for (const s of SIDES) {
    addBox(solid, 0.3, 0.5, 0.3, DARK, { y: 0.25, z: 0.2 * s });
    addBox(solid, 0.24, 0.42, 0.24, DARK, { x: 0.05, y: 0.86, z: 0.47 * s });
  }
  addBox(solid, 0.1, 0.72, 0.56, 0x8a8f96, { x: 0.22, y: 0.86, z: -0.62 });
  addBox(solid, 0.1, 0.06, 0.26, GOLD, { x: 0.2, y: 0.72, z: 0.55 });
  addBox(solid, 0.08, 0.8, 0.06, 0xc8ccd8, { x: 0.38, y: 1.06, z: 0.55, rz: -0.45 });
  // Its front at x = 0.345 must stay ahead of the dark visor, which ends at 0.33.
  addBox(glow, 0.03, 0.06, 0.34, CALM, { x: 0.33, y: 1.46 });
  addBox(glow, 0.04, 0.16, 0.16, 0xff4a3a, { x: 0.28, y: 0.86, z: -0.62 });
  if (!low) {
    boxEdges(solid, 0.72, 0, 0.86, 0, DARK, 0.06);
    addBox(solid, 0.66, 0.06, 0.62, GOLD, { y: 1.22 });
    for (const s of SIDES) addBox(solid, 0.12, 0.06, 0.58, GOLD, { x: 0.22, y: 0.86 + 0.26 * s, z: -0.62 });
  }
  return solidGlow(solid, glow);
}
