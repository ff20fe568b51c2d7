/*
 * Builds the fire, tools and yard pieces of a smithy as flat lists of coloured geometries. The
 * functions keep no state: they take sizes or flags, put boxes, cones, drums and tapered solids
 * together in local coordinates with y up, and return the list to the caller. Some pass their list
 * through placeParts before returning it and so take a position themselves. Solids are placed by
 * their centres, which is why so many heights are halved: a box of height h that stands on the
 * ground sits at h / 2.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT, plank, stone } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { ANVIL } from './anvilcolors';
import { swordParts } from './arms';
import { BRASS_COLOR, GOLD_COLOR, hashPair, jitterColor, mixColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { archRing, halfDisc, taperedBox } from './kit/solids';

/** The master smiths' fire and tools. What has a front looks along +x. */

const { CLOTH, FIELD, GLASS, STONE } = DETAIL_MAT;
/**
 * One options object is shared by the glowing parts, either passed as it is or spread beside other
 * options, so a change here alters flames, embers and runes together.
 */
const lit = { m: GLASS };

// Fire

export interface Hearth {
  readonly w: number;
  readonly d: number;
  /**
   * Top of the body; the curb and the bed of embers are set from this height.
   */
  readonly h: number;
  /**
   * Height of the main flame cone above h. A magic fire reaches slightly higher, to 1.05 times
   * this value.
   */
  readonly flame: number;
  /** Burns with a second, magic colour. */
  readonly magic: boolean;
}

/**
 * The result stands on y 0, centred on x and z, with its mouth on the +x side. hearthBody is a
 * const declared below, so a call while this module is still loading would throw.
 */
export const forgeHearth = (hearth: Hearth): BufferGeometry[] => [
  ...hearthBody(hearth),
  ...hearthFire(hearth),
  ...hearthMouth(hearth),
];

/**
 * The four curb stones sit 0.03 inside the edges but are 0.16 thick, so they overhang the body by
 * 0.05. Offsets 3 and 7 give the two pairs different seeds, so the four stones can differ in
 * shade.
 */
const hearthBody = ({ w, d, h }: Hearth): BufferGeometry[] => [
  boxAt(w, h, d, ANVIL.field, 0, h / 2, 0, { m: FIELD }),
  boxAt(w + 0.12, 0.14, d + 0.12, ANVIL.base, 0, 0.07, 0, stone),
  ...SIDES.flatMap((side) => [
    boxAt(w + 0.1, 0.14, 0.16, jitterColor(ANVIL.dressed, side + 3, 0.06), 0, h + 0.07, side * (d / 2 - 0.03), stone),
    boxAt(0.16, 0.14, d - 0.2, jitterColor(ANVIL.dressed, side + 7, 0.06), side * (w / 2 - 0.03), h + 0.07, 0, stone),
  ]),
];

/**
 * Stacks a glowing bed, nested cones, scattered embers and three side flames on the top at h. Each
 * cone's centre is raised by half its height so that its base stays on the bed when flame changes.
 */
function hearthFire({ w, d, h, flame, magic }: Hearth): BufferGeometry[] {
  const embers = [ANVIL.core, ANVIL.flame, ANVIL.ember] as const;
  const parts = [
    boxAt(w - 0.24, 0.05, d - 0.24, ANVIL.glow, 0, h + 0.03, 0, lit),
    coneAt(0.32, 0.75 * flame, 7, ANVIL.glow, 0, h + 0.375 * flame, 0, lit),
    coneAt(0.2, flame, 6, magic ? ANVIL.rune : ANVIL.core, 0, h + flame / 2, 0, lit),
  ];
  // Thinner but taller than the rune cone around it, so it comes through only near the tip and
  // gives the flame a bright point.
  if (magic) parts.push(coneAt(0.07, 1.05 * flame, 5, ANVIL.runeBright, 0, h + 0.525 * flame, 0, lit));
  // About one ember for each 0.09 of area, with a cap of 16: a hearth of 1.2 by 0.9 gets 12. The
  // cap keeps a large hearth from adding ever more geometry.
  for (let k = 0; k < Math.min(16, Math.round((w * d) / 0.09)); k++) {
    // Different second arguments keep x and z from following each other along a diagonal.
    // Subtracting 0.36 from the size keeps the centres 0.18 away from the edges, for hashes
    // between 0 and 1.
    const [x, z] = [(hashPair(k, 2) - 0.5) * (w - 0.36), (hashPair(k, 5) - 0.5) * (d - 0.36)];
    parts.push(ballAt(0.08, embers[k % 3] ?? ANVIL.core, x, h + 0.06, z, { sy: 0.6, ...lit }));
  }
  // Steps of 2.1 radians are close to a third of a turn, so the three flames surround the main
  // cone. Their heights run from 0.6 to 0.9 of flame, which leaves the middle one tallest.
  for (let k = 0; k < 3; k++) {
    const high = flame * (0.6 + 0.3 * hashPair(k, 9));
    const angle = 2.1 * k + 0.4;
    const color = k === 1 ? ANVIL.glow : ANVIL.flame;
    parts.push(coneAt(0.2, high, 6, color, 0.17 * Math.cos(angle), h + 0.02 + high / 2, 0.24 * Math.sin(angle), lit));
  }
  return parts;
}

/** Embers show through an arch in the hearth's front. */
function hearthMouth({ w, d, h }: Hearth): BufferGeometry[] {
  // The mouth is 0.45 of the depth until d passes about 1.55, then stays at 0.7. A hearth 1.2 deep
  // gets an opening 0.54 wide.
  const wide = Math.min(0.7, 0.45 * d);
  const high = 0.42 * h;
  const top = 0.16 + high;
  // Built around x 0 and then moved to the front face. The soot, glow and core boxes end at x
  // 0.02, 0.03 and 0.04, so each shows in front of the one before; equal faces would flicker.
  return placeParts(
    [
      boxAt(0.04, high + 0.08, wide + 0.1, ANVIL.soot, 0, 0.12 + (high + 0.08) / 2, 0),
      halfDisc(wide / 2 + 0.05, 0.04, ANVIL.soot, { y: top }, 9),
      boxAt(0.05, high, wide, ANVIL.glow, 0.005, 0.16 + high / 2, 0, lit),
      halfDisc(wide / 2, 0.05, ANVIL.flame, { x: 0.005, y: top, ...lit }, 9),
      boxAt(0.06, 0.45 * high, 0.7 * wide, ANVIL.core, 0.01, 0.16 + 0.25 * high, 0, lit),
      archRing(wide / 2 + 0.1, 0.07, ANVIL.dressed, { y: top, m: STONE }, 9),
      ...SIDES.map((side) => boxAt(0.1, high, 0.12, ANVIL.dressed, 0, 0.16 + high / 2, side * (wide / 2 + 0.1), stone)),
    ],
    { x: w / 2 },
  );
}

/** Puffs that rise and drift. */
export const smokePuffs = (
  count: number,
  size: number,
  color: number,
  [x, y, z]: readonly [number, number, number],
  [dx, dy, dz]: readonly [number, number, number],
): BufferGeometry[] =>
  Array.from({ length: count }, (_, k) =>
    ballAt(
      size - 0.035 * k,
      mixColor(color, 0xd8d4d0, k / Math.max(1, count - 1)),
      x + dx * k,
      y + dy * k,
      z + dz * k,
      {
        sy: 0.85,
      },
    ),
  );

/** Of fieldstone in three stages, with fire in its mouth. */
export function smithyStack(x: number, z: number, high: number, w: number, d: number): BufferGeometry[] {
  // Each stage must start where the one before ends, or the stack shows a gap. With high at 3 the
  // stages span 0 to 1.5, 1.5 to 2.4 and 2.4 to 3.
  const stages = [[1, 0, 0.5], [0.82, 0.5, 0.8], [0.68, 0.8, 1]] as const; // biome-ignore format: share of width, from, to
  const parts: BufferGeometry[] = [];
  stages.forEach(([share, from, to], stage) => {
    const tall = (to - from) * high;
    const [sw, sd] = [share * w, share * d];
    parts.push(
      boxAt(sw, tall, sd, jitterColor(ANVIL.field, 5 * stage, 0.05), 0, from * high + tall / 2, 0, { m: FIELD }),
    );
    // A sloped shoulder covers the step to the next, narrower stage. Its top shrinks to 0.82 of
    // the current width, which is the second stage exactly and roughly the third (0.82 times 0.82
    // is 0.67). The last stage has no step and gets the cap below instead.
    if (stage < 2)
      parts.push(
        taperedBox(sw + 0.06, sd + 0.06, 0.82 * sw, 0.82 * sd, 0.16, ANVIL.dressed, { y: to * high + 0.06, m: STONE }),
      );
  });
  for (const sx of SIDES) {
    for (const sz of SIDES) {
      // Four corner stones of an eighth of the height each fill the lowest stage, which is half of
      // high. The 0.04 taken off each one leaves the joints visible.
      for (let k = 0; k < 4; k++) {
        const color = jitterColor(ANVIL.dressed, 3 * k + sx + 2 * sz, 0.06);
        const at = [sx * (w / 2 - 0.05), 0.125 * high * (k + 0.5), sz * (d / 2 - 0.05)] as const;
        parts.push(boxAt(0.16, 0.125 * high - 0.04, 0.16, color, ...at, stone));
      }
    }
  }
  // Has to match the share of the top stage in the table above, since the cap and the soot opening
  // are sized from it. The fire's 0.374 is 0.55 of the same 0.68.
  const [tw, td] = [0.68 * w, 0.68 * d];
  return placeParts(
    [
      ...parts,
      boxAt(tw + 0.18, 0.14, td + 0.18, ANVIL.dressed, 0, high + 0.02, 0, stone),
      boxAt(tw - 0.08, 0.04, td - 0.08, ANVIL.soot, 0, high + 0.1, 0),
      boxAt(0.374 * w, 0.05, 0.374 * d, ANVIL.flame, 0, high + 0.11, 0, lit),
      coneAt(0.12, 0.3, 5, ANVIL.glow, 0, high + 0.25, 0, lit),
      coneAt(0.06, 0.22, 5, ANVIL.core, 0.04, high + 0.22, -0.03, lit),
      ...smokePuffs(4, 0.24, 0x8a8682, [0.1, high + 0.5, 0.06], [0.16, 0.28, 0.06]),
    ],
    { x, z },
  );
}

// The anvil

/** Its face lies 0.77 above its foot; the horn points along +z. */
export function anvilBlock(runes: boolean): BufferGeometry[] {
  // The layers meet exactly at 0.22, 0.48, 0.60 and 0.74, so changing one height means moving all
  // that lies above it. The rune strips stand at x 0.255, just outside the body's half width of
  // 0.25, or they would vanish inside the iron.
  const iron = ANVIL.iron;
  return [
    taperedBox(0.62, 0.86, 0.38, 0.5, 0.22, ANVIL.foot, { y: 0.11 }),
    taperedBox(0.36, 0.44, 0.3, 0.36, 0.26, iron, { y: 0.35 }),
    taperedBox(0.34, 0.5, 0.5, 0.92, 0.12, iron, { y: 0.54 }),
    boxAt(0.5, 0.14, 0.92, iron, 0, 0.67, 0),
    boxAt(0.46, 0.035, 0.88, ANVIL.face, 0, 0.755, 0),
    coneAt(0.2, 0.62, 8, iron, 0, 0.66, 0.76, { rx: RIGHT_ANGLE, sx: 1.1, sz: 0.85 }),
    coneAt(0.12, 0.3, 8, ANVIL.face, 0, 0.735, 0.6, { rx: RIGHT_ANGLE, sz: 0.4 }),
    boxAt(0.38, 0.12, 0.2, iron, 0, 0.68, -0.55),
    boxAt(0.36, 0.02, 0.18, ANVIL.face, 0, 0.745, -0.55),
    ...(runes
      ? SIDES.flatMap((side) => [
          ...[0.07, 0.1, 0.07].map((h, k) => boxAt(0.02, h, 0.05, ANVIL.rune, 0.255 * side, 0.67, 0.25 * (k - 1), lit)),
          boxAt(0.02, 0.025, 0.36, ANVIL.rune, 0.255 * side, 0.62, 0, lit),
          boxAt(0.02, 0.04, 0.26, ANVIL.runeBright, 0.27 * side, 0.12, 0, lit),
        ])
      : []),
  ];
}

/** A blade in the making, hot at its point. */
export const anvilWorkpiece = (magic: boolean): BufferGeometry[] => [
  boxAt(0.09, 0.025, 0.62, ANVIL.face, 0, 0.02, 0.02, { ry: 0.5 }),
  boxAt(0.1, 0.03, 0.26, magic ? ANVIL.rune : ANVIL.flame, 0.1, 0.022, 0.2, { ry: 0.5, ...lit }),
  boxAt(0.05, 0.035, 0.2, magic ? ANVIL.runeBright : ANVIL.core, 0.1, 0.022, 0.2, { ry: 0.5, ...lit }),
];

/** A hammer that leans on the anvil's side and tongs that hang there. */
export const anvilStation = (
  aside: number,
  [foot, top, reach, base, long]: readonly number[] = [],
): BufferGeometry[] => [
  drumAt(0.025, 0.03, long ?? 0.6, 6, ANVIL.timber, aside - 0.14, (base ?? 0) + (long ?? 0.6) / 2, -0.3, { rz: -0.35 }),
  boxAt(0.16, 0.13, 0.24, ANVIL.foot, aside - 0.24, (base ?? 0) + 0.07, -0.3, { rz: -0.35 }),
  boxAt(0.03, reach ?? 0.6, 0.03, 0x3a3a40, aside + 0.05, (top ?? 0.8) - (reach ?? 0.6) / 2 + (foot ?? 0), 0.36, {
    rz: 0.16,
  }),
];

// The yard

export const steamTrough = (w: number): BufferGeometry[] => [
  boxAt(w, 0.38, 0.52, ANVIL.base, 0, 0.19, 0, stone),
  ...SIDES.flatMap((side) => [
    boxAt(w + 0.06, 0.06, 0.09, ANVIL.dressed, 0, 0.4, 0.245 * side, stone),
    boxAt(0.09, 0.06, 0.4, ANVIL.dressed, side * (w / 2 - 0.015), 0.4, 0, stone),
  ]),
  boxAt(w - 0.12, 0.02, 0.4, ANVIL.water, 0, 0.39, 0),
  boxAt(0.4, 0.035, 0.035, 0x6a6e78, 0.18 * w, 0.45, 0.06, { ry: 0.4 }),
  ...[0, 1, 2].map((k) =>
    ballAt(0.16 - 0.03 * k, mixColor(0xd4dee4, 0xf2f6f8, k / 2), -0.25 + 0.22 * k, 0.5 + 0.26 * k, -0.05 + 0.08 * k, {
      sx: 1.6,
      sy: 0.4,
      sz: 1.2,
    }),
  ),
];

/** Along x, the blades leaning back. */
export function swordRack(w: number, highlight: boolean): BufferGeometry[] {
  // At least three swords, so the division by count - 1 below is never by zero. A rack 1.2 wide
  // holds five, spaced 0.23 apart, with the outer ones 0.14 from its ends.
  const count = Math.max(3, Math.round(w / 0.24));
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.1, 0.1, 0.32, ANVIL.wood, (side * w) / 2, 0.05, 0, plank),
      boxAt(0.09, 1.05, 0.09, ANVIL.wood, (side * w) / 2, 0.525, 0, plank),
    ]),
    boxAt(w + 0.16, 0.09, 0.09, ANVIL.timber, 0, 0.98, 0, plank),
    boxAt(w, 0.06, 0.22, shadeColor(ANVIL.wood, 0.85), 0, 0.2, 0, plank),
    ...Array.from({ length: count }, (_, k) => {
      const blade = highlight && k % 2 ? ANVIL.blade : 0xd8dce2;
      // The quarter turn is baked in first and the lean applied by a second placement, so the lean
      // is about the rack's own x axis and tips the blades toward -z.
      const sword = placeParts(swordParts(0.95, blade, k % 3 ? GOLD_COLOR : ANVIL.hood), { ry: RIGHT_ANGLE });
      return placeParts(sword, { x: -w / 2 + 0.14 + (k * (w - 0.28)) / (count - 1), y: 0.22, z: 0.1, rx: -0.06 });
    }).flat(),
  ];
}

/**
 * The nozzle starts just inside the bag's +x end and points away from it. The thin rod spans y 0.7
 * to 1.1, which joins the tilted upper board to the beam overhead, so these three have to move
 * together.
 */
export const bellowsParts = (): BufferGeometry[] => [
  boxAt(0.8, 0.22, 0.56, ANVIL.leather, 0, 0.55, 0, { m: CLOTH }),
  boxAt(0.86, 0.05, 0.6, ANVIL.wood, 0, 0.44, 0, plank),
  boxAt(0.86, 0.05, 0.6, ANVIL.wood, 0, 0.69, 0, { rz: 0.12, ...plank }),
  drumAt(0.04, 0.08, 0.36, 6, BRASS_COLOR, 0.56, 0.55, 0, { rz: -RIGHT_ANGLE }),
  ...SIDES.map((side) => boxAt(0.07, 0.42, 0.07, ANVIL.timber, 0.36 * side, 0.21, 0, plank)),
  boxAt(0.08, 1.2, 0.08, ANVIL.timber, -0.55, 0.6, 0, plank),
  boxAt(0.9, 0.06, 0.06, ANVIL.timber, -0.25, 1.12, 0, { rz: -0.18, ...plank }),
  drumAt(0.012, 0.012, 0.4, 4, 0x3a3a3a, 0.1, 0.9, 0),
];

/**
 * The wheel's lowest point is 0.62 - 0.38 = 0.24, while the water's surface lies at 0.285, so the
 * stone dips into it. The axle ends at z 0.28, where the crank is attached.
 */
export const wheelGrindstone = (): BufferGeometry[] => [
  drumAt(0.38, 0.38, 0.14, 14, 0xb4aa98, 0, 0.62, 0, { rx: RIGHT_ANGLE, ...stone }),
  drumAt(0.12, 0.12, 0.16, 8, 0x8a8274, 0, 0.62, 0, { rx: RIGHT_ANGLE }),
  drumAt(0.03, 0.03, 0.56, 6, 0x3a3a40, 0, 0.62, 0, { rx: RIGHT_ANGLE }),
  boxAt(0.04, 0.2, 0.04, 0x3a3a40, 0.08, 0.55, 0.28),
  boxAt(0.5, 0.18, 0.3, ANVIL.wood, 0, 0.18, 0, plank),
  boxAt(0.44, 0.03, 0.24, ANVIL.water, 0, 0.27, 0),
  ...SIDES.flatMap((x) =>
    SIDES.map((z) => boxAt(0.08, 0.75, 0.08, ANVIL.timber, 0.18 * x, 0.38, 0.2 * z, { rz: 0.12 * x, ...plank })),
  ),
];

export function runeObelisk(high: number, w: number): BufferGeometry[] {
  // The +x face moves in by 0.14 * w over the full height, from half of w to 0.36 * w. This is the
  // angle of that slope, used to lay the long rune flat against it.
  const lean = Math.atan((0.14 * w) / high);
  // Gives x on the sloping face at a share of the height, plus 0.005 to lift runes off the stone.
  // For w 0.5 the middle lies at 0.25 - 0.035 + 0.005 = 0.22. It depends on the widths given to
  // taperedBox below.
  const out = (share: number) => 0.5 * w - 0.14 * w * share + 0.005;
  return [
    boxAt(w + 0.16, 0.18, w + 0.16, ANVIL.base, 0, 0.09, 0, stone),
    taperedBox(w, 0.85 * w, 0.72 * w, 0.62 * w, high, ANVIL.dressed, { y: 0.1 + high / 2, m: STONE }),
    boxAt(0.78 * w, 0.1, 0.68 * w, ANVIL.field, 0, high + 0.15, 0, stone),
    boxAt(0.02, 0.6 * high, 0.05, ANVIL.rune, out(0.5), 0.5 * high + 0.1, 0, { rz: lean, ...lit }),
    ...[0.14, 0.11, 0.08].map((long, k) => {
      // All three shares fall within the long strip, which covers 0.2 to 0.8 of the height; the
      // extra 0.004 puts these marks in front of it.
      const share = [0.3, 0.55, 0.78][k] ?? 0.5;
      return boxAt(0.02, 0.06, long, ANVIL.runeBright, out(share) + 0.004, share * high + 0.1, 0, {
        rx: 0.5 * k,
        ...lit,
      });
    }),
    coneAt(0.1, 0.32, 5, ANVIL.rune, 0, high + 0.36, 0, lit),
  ];
}

/** A small golden anvil for the top of the roof. */
export const anvilFinial = (): BufferGeometry[] => [
  drumAt(0.035, 0.045, 0.3, 6, ANVIL.soot, 0, -0.12, 0),
  taperedBox(0.26, 0.36, 0.16, 0.2, 0.1, BRASS_COLOR, { y: 0.05 }),
  boxAt(0.13, 0.12, 0.16, GOLD_COLOR, 0, 0.16, 0),
  taperedBox(0.16, 0.22, 0.24, 0.5, 0.06, GOLD_COLOR, { y: 0.25 }),
  boxAt(0.24, 0.1, 0.5, GOLD_COLOR, 0, 0.33, 0),
  coneAt(0.09, 0.3, 7, GOLD_COLOR, 0, 0.33, 0.39, { rx: RIGHT_ANGLE }),
  boxAt(0.18, 0.08, 0.12, GOLD_COLOR, 0, 0.34, -0.3),
  boxAt(0.03, 0.03, 0.34, ANVIL.timber, 0.02, 0.4, -0.02, { ry: 0.5 }),
  boxAt(0.1, 0.08, 0.08, ANVIL.iron, 0.1, 0.42, 0.12, { ry: 0.5 }),
  ballAt(0.07, ANVIL.rune, 0, 0.47, -0.14, { sy: 1.4, ...lit }),
];

/** Raw iron against a block. */
export const anvilYardPiece = (x: number, z: number, s: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.5, 0.24, 0.34, ANVIL.base, 0, 0.12, 0, stone),
      ...[0, 1, 2, 3].map((k) =>
        boxAt(0.05, 0.62, 0.05, k % 2 ? ANVIL.iron : ANVIL.face, -0.16 + 0.11 * k, 0.34, 0.2, { rx: -0.3 - 0.04 * k }),
      ),
      ballAt(0.13, ANVIL.soot, 0.42, 0.08, 0.06, { sy: 0.7 }),
      ballAt(0.1, ANVIL.soot, 0.5, 0.06, -0.14, { sy: 0.7 }),
    ],
    { x, y: 0.06, z, s },
  );
