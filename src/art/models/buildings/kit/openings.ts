/*
 * Builds doors, windows and slits as thin layers set on a wall, without cutting a hole in it.
 * Pieces differ slightly in x so that frames stand out from glass and iron from planks. Width runs
 * along z and height along y; callers turn and move the result to its wall. Each function returns
 * a list of coloured meshes, and shades vary by fixed seeds, so equal options give equal results.
 * Windows are measured from the middle of the opening, doors from the threshold.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../../detail';
import { boxPrim, coloredMesh, cylinderPrim, type Point3, placeParts, RIGHT_ANGLE, spherePrim } from '../../kit';
import { GLASS_COLOR, jitterColor, shadeColor, TIMBER_COLOR } from './color';
import { archRing, halfDisc } from './solids';

/** Doors and windows face +x, the wall's plane at x = 0. */

const { GLASS, PLANK, STONE } = DETAIL_MAT;
/**
 * Taken in turn along a flower box.
 */
const LEAVES = [0x4a8a3a, 0x5a9a44] as const;
const BLOSSOMS = [0xe8384a, 0xffd040, 0xff7ab0, 0xffffff] as const;
const DARK = 0x1e1b20;

/**
 * Sizes are those of the opening; frame, sill and shutters add to them outside. Frame, glass, sill
 * and shutter are colours.
 */
export interface WindowOptions {
  w?: number;
  /**
   * Without the arch, which adds half the width on top.
   */
  h?: number;
  frame?: number;
  glass?: number;
  arch?: boolean;
  cross?: boolean;
  bars?: boolean;
  /**
   * The colour of the ledge, not its height.
   */
  sill?: number;
  /** Colour of a leaf on each side. */
  shutter?: number | undefined;
  flowers?: boolean;
}

/** The origin is the middle of the opening. */
export function windowParts({
  w = 0.5,
  h = 0.65,
  frame = TIMBER_COLOR,
  glass = GLASS_COLOR,
  arch = false,
  cross = true,
  bars = false,
  sill = 0xb8ae9a,
  shutter,
  flowers = false,
}: WindowOptions = {}): BufferGeometry[] {
  // The pane stands out 0.03 from the wall and the frame 0.07, so the glass looks recessed. The
  // sill's upper face meets the lower edge of the opening.
  const parts = [
    coloredMesh(boxPrim(0.04, h, w), glass, { x: 0.01, m: GLASS }),
    coloredMesh(boxPrim(0.15, 0.06, w + 0.18), sill, { x: 0.06, y: -h / 2 - 0.03, m: STONE }),
  ];
  for (const side of [-1, 1]) {
    // Without an arch the jamb is 0.07 longer and, being centred, ends half way into the lintel.
    // With an arch it stops at h / 2, where the ring takes over.
    const jamb = boxPrim(0.07, h + (arch ? 0 : 0.07), 0.07);
    parts.push(coloredMesh(jamb, frame, { x: 0.035, z: side * (w / 2 + 0.035), m: PLANK }));
  }
  // The half circle sits on top of h: a window 0.5 wide and 0.65 high reaches 0.325 + 0.25 = 0.575
  // above its middle. The ring's radius runs through the middle of the jambs.
  if (arch) {
    parts.push(
      halfDisc(w / 2, 0.04, glass, { x: 0.01, y: h / 2, m: GLASS }),
      archRing(w / 2 + 0.035, 0.035, frame, { x: 0.035, y: h / 2 }),
    );
  } else {
    parts.push(coloredMesh(boxPrim(0.08, 0.07, w + 0.14), frame, { x: 0.04, y: h / 2 + 0.035, m: PLANK }));
  }
  // With an arch the crossbar moves up by a tenth of h, as the whole opening is taller than h.
  if (cross) {
    parts.push(
      coloredMesh(boxPrim(0.03, h, 0.035), frame, { x: 0.035 }),
      coloredMesh(boxPrim(0.03, 0.035, w), frame, { x: 0.035, y: arch ? 0.1 * h : 0 }),
    );
  }
  if (bars) {
    for (const z of [-0.3 * w, 0, 0.3 * w])
      parts.push(coloredMesh(cylinderPrim(0.015, 0.015, h, 4), 0x2a2a30, { x: 0.06, z }));
  }
  // Compared with undefined because 0 is a valid colour, black, and would fail a plain truth test.
  if (shutter !== undefined) parts.push(...shutterLeaves(w, h, shutter));
  if (flowers) parts.push(...flowerBox(w, h));
  return parts;
}

/**
 * Each leaf is half the opening wide and hangs just outside the frame. At w = 0.5 it reaches from
 * 0.325 to 0.575, so a window with shutters needs 1.01 * w + 0.07 of wall on each side of its
 * middle. The seeds -3 and 3 shade the two leaves differently.
 */
function shutterLeaves(w: number, h: number, color: number): BufferGeometry[] {
  return [-1, 1].flatMap((side) => {
    const z = side * (w / 2 + 0.07 + 0.26 * w);
    return [
      coloredMesh(boxPrim(0.04, h, w / 2), jitterColor(color, 3 * side, 0.06), { x: 0.03, z, m: PLANK }),
      ...[-0.3, 0.3].map((up) =>
        coloredMesh(boxPrim(0.05, 0.05, 0.46 * w), shadeColor(color, 0.75), { x: 0.05, y: up * h, z }),
      ),
    ];
  });
}

function flowerBox(w: number, h: number): BufferGeometry[] {
  const length = w + 0.12;
  // About one plant for each 0.14 of width, but at least three: 0.5 / 0.14 rounds to 4.
  const plants = Math.max(3, Math.round(w / 0.14));
  // The width picks the first blossom, so windows of different size can begin with different
  // colours without any chance. At 0.5 it is 5, which starts the row at the second colour.
  const first = Math.round(10 * w);
  const parts = [coloredMesh(boxPrim(0.18, 0.15, length), 0x7a4a2a, { x: 0.12, y: -h / 2 - 0.14, m: PLANK })];
  for (let k = 0; k < plants; k++) {
    const z = ((k + 0.5) / plants - 0.5) * length;
    const blossom = BLOSSOMS[(first + k) % BLOSSOMS.length] ?? 0xffffff;
    parts.push(
      coloredMesh(spherePrim(0.07, 5, 4), LEAVES[k % 2] ?? LEAVES[0], { x: 0.13, y: -h / 2 - 0.02, z }),
      coloredMesh(spherePrim(0.045, 5, 4), blossom, { x: 0.17, y: -h / 2 + 0.03, z: z + 0.03 }),
    );
  }
  return parts;
}

/**
 * The width is that of the leaf; jambs, lintel and step reach beyond it.
 */
interface DoorOptions {
  w?: number;
  /**
   * Full height including the arch, unlike the h of a window.
   */
  h?: number;
  color?: number;
  frame?: number;
  /**
   * One of the DETAIL_MAT values, chosen apart from the colour, so the same frame can be stone or
   * plank.
   */
  frameM?: number;
  arch?: boolean;
  double?: boolean;
  step?: boolean;
}

/** The origin is the middle of the threshold. */
export function doorParts({
  w = 0.8,
  h = 1.4,
  color = 0x6a4424,
  frame = 0xa89c88,
  frameM = STONE,
  arch = false,
  double = false,
  step = true,
}: DoorOptions = {}): BufferGeometry[] {
  /** Height of the part with upright edges. */
  const straight = arch ? h - w / 2 : h;
  // Boards of roughly 0.17, never fewer than three. A width of 0.72 gives 4, each 0.169 wide on a
  // spacing of 0.18, and the difference shows as joints.
  const planks = Math.max(3, Math.round(w / 0.17));
  const parts = Array.from({ length: planks }, (_, k) =>
    coloredMesh(boxPrim(0.06, straight, (0.94 * w) / planks), jitterColor(color, 5 * k, 0.1), {
      x: 0.03,
      y: straight / 2,
      z: ((k + 0.5) / planks - 0.5) * w,
      m: PLANK,
    }),
  );
  for (const up of [0.25, 0.72])
    parts.push(coloredMesh(boxPrim(0.075, 0.06, 0.96 * w), 0x2e2a2a, { x: 0.03, y: up * straight }));
  // The two leaves are only suggested: a dark strip down the middle, with a ring on each side of
  // it.
  if (double) parts.push(coloredMesh(boxPrim(0.075, straight, 0.03), 0x2e2a2a, { x: 0.03, y: straight / 2 }));
  for (const z of double ? [-0.12, 0.12] : [0.3 * w]) {
    // A torus lies in the xy plane; the quarter turn lays it flat against the door.
    const handle = new TorusGeometry(0.05, 0.012, 4, 8).rotateY(RIGHT_ANGLE);
    parts.push(coloredMesh(handle, 0xc8a040, { x: 0.075, y: straight / 2, z }));
  }
  for (const side of [-1, 1]) {
    const jamb = boxPrim(0.12, straight, 0.14);
    parts.push(coloredMesh(jamb, frame, { x: 0.03, y: straight / 2, z: side * (w / 2 + 0.07), m: frameM }));
  }
  // The half circle fills the rest of h. For the inn's door, 0.72 by 1.25, the upright part ends
  // at 0.89 and the arch tops out at 1.25.
  if (arch) {
    parts.push(halfDisc(w / 2, 0.06, color, { x: 0.03, y: straight, m: PLANK }));
    parts.push(...archStones(w / 2 + 0.07, frame, straight, [0.14, 0.13, 0.22], frameM));
  } else {
    // Covers both jambs, which end at w / 2 + 0.14, and goes 0.04 past each.
    parts.push(coloredMesh(boxPrim(0.16, 0.16, w + 0.36), frame, { x: 0.04, y: h + 0.08, m: frameM }));
  }
  if (step)
    parts.push(coloredMesh(boxPrim(0.42, 0.1, w + 0.36), shadeColor(frame, 0.92), { x: 0.2, y: 0.05, m: STONE }));
  return parts;
}

/** Seven stones around the half circle above an opening that faces +x. */
export function archStones(
  radius: number,
  color: number,
  y: number,
  stone: Point3,
  m: number = STONE,
): BufferGeometry[] {
  return Array.from({ length: 7 }, (_, k) => {
    // The middles of seven equal slices. For k = 3 the angle is a right angle, so that stone sits
    // at the top and is not turned.
    const angle = ((k + 0.5) / 7) * Math.PI;
    // The turn points each stone's height away from the centre, so stone[1] is its thickness
    // outward and stone[2] its length along the curve. With a radius of 0.43 the spacing is about
    // 0.19, and stones 0.22 long overlap instead of leaving gaps.
    return coloredMesh(boxPrim(...stone), jitterColor(color, 3 * k, 0.06), {
      x: 0.04,
      y: y + radius * Math.sin(angle),
      z: radius * Math.cos(angle),
      rx: RIGHT_ANGLE - angle,
      m,
    });
  });
}

/** A wheel window; `count` spokes reach from the middle to the rim. */
export function roundWindow(radius: number, frame: number, glass: number = GLASS_COLOR, count = 4): BufferGeometry[] {
  // Grows with the window but never gets thinner than 0.03: a radius of 0.2 gives 0.032, while
  // 0.18 would give 0.0288 and is raised.
  const rim = Math.max(0.03, radius * 0.16);
  const spoke = () => boxPrim(0.03, radius, rim * 0.8);
  return [
    coloredMesh(cylinderPrim(radius, radius, 0.04, 14), glass, { x: 0.01, rz: RIGHT_ANGLE, m: GLASS }),
    coloredMesh(new TorusGeometry(radius + rim * 0.5, rim, 6, 14).rotateY(RIGHT_ANGLE), frame, { x: 0.02 }),
    ...Array.from({ length: count }, (_, k) => {
      // Spokes start at the hub, so they are spread over the whole circle, and each has its middle
      // at half the radius. Four of them form a cross.
      const angle = (k / count) * Math.PI * 2;
      return coloredMesh(spoke(), frame, {
        x: 0.035,
        y: (Math.cos(angle) * radius) / 2,
        z: (Math.sin(angle) * radius) / 2,
        rx: angle,
      });
    }),
    coloredMesh(spherePrim(rim * 0.9, 6, 4), frame, { x: 0.04 }),
  ];
}

/** A slit for archers, a little higher than its scale in metres. */
export function arrowSlit(scale: number): BufferGeometry[] {
  // The dark slabs are 0.2 deep and the stone 0.16, so the cross stands out 0.02 on both faces and
  // reads as an opening. With the ledge below, the whole is 1.41 high at scale 1.
  return placeParts(
    [
      coloredMesh(boxPrim(0.16, 1.3, 0.42), 0x9a9284, { m: STONE }),
      coloredMesh(boxPrim(0.2, 1.06, 0.17), DARK, {}),
      coloredMesh(boxPrim(0.2, 0.16, 0.34), DARK, { y: 0.12 }),
      coloredMesh(boxPrim(0.3, 0.14, 0.54), 0xa8a090, { y: -0.69, m: STONE }),
    ],
    { s: scale },
  );
}
