/*
 * Builds the free-standing pieces of the yard as lists of coloured geometries. The larger ones are
 * laid out around their own origin on the ground and moved to x and z in a last step, so the
 * numbers inside are local; potionShelf stays at the origin for its caller to place. Variety comes
 * from loop counters and seeds fed into the colour, size and angle sums, not from random calls
 * made here, so the sums repeat for equal arguments. Steam is the exception to the local layout:
 * it is computed at its final place and must be given scaled heights.
 */
import { type BufferGeometry, DodecahedronGeometry, SphereGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import {
  ALCHEMIST_BASE_STONE,
  ALCHEMIST_BUBBLE,
  ALCHEMIST_GLOW,
  ALCHEMIST_HERB,
  ALCHEMIST_IRON,
  ALCHEMIST_SLATE,
  ALCHEMIST_SOIL,
  ALCHEMIST_TIMBER,
  ALCHEMIST_WOOD,
  POTION_COLOURS,
  STEAM_COLOURS,
} from './alchemistcolors';
import { FLAME_ORANGE, FLAME_YELLOW, hashPair, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { lanternParts, pottedPlant } from './props';

/** What brews, grows and stands for sale around the alchemist's tower. */

const { GLASS, LOG, PLANK, SLATE, SOIL, STONE } = DETAIL_MAT;
const CAULDRON_RIM = 0x3e3a44;
const DRIED_HERBS = [0x6a8a3a, 0x9a8a3a, 0x7a5a8a] as const;
const SHELF_HERBS = [0x6a8a3a, 0x8a7a3a, 0x7a5a8a, 0x5a7a3a] as const;
const BED_FLOWERS = [0xb070e0, 0xffd04d, 0xff7ab0] as const;

// Steam

function steamPuff(x: number, y: number, z: number, r: number, color: number, seed: number): BufferGeometry[] {
  // Neighbouring seeds turn the side ball by 1.7 radians, nearly a quarter turn, so stacked puffs
  // do not bulge on the same side. The ball sits 0.8 r out, less than the big one's radius, and so
  // stays joined to it.
  const turn = 1.7 * seed;
  const ball = (radius: number) => spherePrim(radius, 7, 5);
  const small = r * (0.6 + 0.15 * hashPair(seed, 1));
  return [
    coloredMesh(ball(r), color, { x, y, z, sx: 1, sy: 0.78, sz: 1, ry: seed }),
    coloredMesh(ball(small), jitterColor(color, seed + 1, 0.03), {
      x: x + 0.8 * r * Math.cos(turn),
      y: y - 0.15 * r,
      z: z + 0.8 * r * Math.sin(turn),
      sx: 1,
      sy: 0.8,
      sz: 1,
      ry: turn,
    }),
  ];
}

/** Puffs that grow, pale and drift as they rise. */
export function steamPlume(
  x: number,
  y: number,
  z: number,
  r: number,
  count: number,
  dx: number,
  dz: number,
  seed: number,
): BufferGeometry[] {
  // Here r is the scale of the whole plume, not the radius of a puff: puffs measure 0.085 r at the
  // bottom and 0.135 r at the top, and stand 0.2 r apart. A count of 0 gives an empty list.
  return Array.from({ length: count }, (_, u) => {
    // The floor of 1 keeps a single puff from dividing 0 by 0.
    const risen = u / Math.max(1, count - 1);
    // Squared, so the plume leaves upright and bends later. With three puffs the drift is 0, 0.04
    // r and 0.16 r.
    const drift = 0.16 * r * risen * risen;
    // From the fourth puff on the colour stays the same.
    const color = STEAM_COLOURS[Math.min(3, u)] ?? STEAM_COLOURS[3];
    return steamPuff(x + dx * drift, y + 0.2 * r * u, z + dz * drift, r * (0.085 + 0.05 * risen), color, seed + u);
  }).flat();
}

// The cauldron

export function cauldronParts(x: number, z: number, s: number): BufferGeometry[] {
  // The pot is a sphere of radius 0.5 cut open one radian from its top, so the opening's radius is
  // 0.5 * sin(1), about 0.42. The hoop and the brew are sized by it.
  const rim = 0.5 * Math.sin(1);
  // Height of the cut: centre 0.6 plus 0.5 * cos(1), flattened by the same 0.85 as the pot, which
  // gives about 0.83. If the pot's scale, centre or cut angle changes, this and the rim must
  // follow, or the hoop, brew and bubbles leave the opening.
  const edge = 0.6 + 0.5 * Math.cos(1) * 0.85;
  const pot = new SphereGeometry(0.5, 14, 7, 0, Math.PI * 2, 1, Math.PI - 1);
  const parts = [
    coneAt(0.3, 0.42, 7, FLAME_ORANGE, 0, 0.2, 0, { m: GLASS }),
    coneAt(0.16, 0.32, 6, FLAME_YELLOW, 0, 0.17, 0, { m: GLASS }),
    coloredMesh(pot, ALCHEMIST_IRON, { y: 0.6, sx: 1, sy: 0.85, sz: 1 }),
    coloredMesh(new TorusGeometry(rim, 0.055, 4, 16).rotateX(RIGHT_ANGLE), CAULDRON_RIM, { y: edge }),
    drumAt(rim - 0.015, rim - 0.015, 0.03, 16, ALCHEMIST_GLOW, 0, edge - 0.02, 0, { m: GLASS }),
    drumAt(0.03, 0.03, 1.1, 5, ALCHEMIST_WOOD, -0.22, edge + 0.25, -0.1, { rx: 0.55, m: PLANK }),
  ];
  for (let k = 0; k < 8; k++) {
    const angle = (k * Math.PI) / 4;
    parts.push(
      coloredMesh(new DodecahedronGeometry(0.14), jitterColor(0x8a8478, k, 0.14), {
        x: 0.5 * Math.cos(angle),
        y: 0.06,
        z: 0.5 * Math.sin(angle),
        sx: 1,
        sy: 0.7,
        sz: 1,
        m: STONE,
      }),
    );
  }
  // Three legs at a radius of 0.36, inside the ring of hearth stones at 0.5.
  for (let k = 0; k < 3; k++) {
    const angle = (k * Math.PI * 2) / 3 + 0.5;
    parts.push(drumAt(0.04, 0.06, 0.32, 5, ALCHEMIST_IRON, 0.36 * Math.cos(angle), 0.2, 0.36 * Math.sin(angle)));
  }
  for (const side of [-0.49, 0.49])
    parts.push(coloredMesh(new TorusGeometry(0.09, 0.022, 3, 6), CAULDRON_RIM, { y: 0.65, z: side }));
  for (let k = 0; k < 4; k++) {
    // A step of 2.2 radians scatters the bubbles without lining them up; their centres lie 0.01
    // above the hoop's, so they stand half sunk in the brew.
    const [angle, out] = [2.2 * k, 0.08 + 0.22 * hashPair(k, 4)];
    parts.push(
      coloredMesh(spherePrim(0.05 + 0.05 * hashPair(k, 9), 6, 4), k % 2 ? ALCHEMIST_BUBBLE : 0x9effc4, {
        x: out * Math.cos(angle),
        y: edge + 0.01,
        z: out * Math.sin(angle),
        m: GLASS,
      }),
    );
  }
  // The pot's parts are scaled by placeParts, but the steam joins afterwards and has to carry s in
  // its height and size itself. At s = 1 it begins at about 1.05.
  return [...placeParts(parts, { x, z, s }), ...steamPlume(x, (edge + 0.22) * s, z, 1.6 * s, 3, -0.5, 0.35, 11)];
}

/** Beams on four posts with herbs hung up to dry. */
export function herbPergola(x: number, z: number, size: number, height: number): BufferGeometry[] {
  const a = size / 2;
  const parts: BufferGeometry[] = [];
  // The outer value does double duty: for the posts it is the side along x, and for the beams and
  // herbs below it also picks the side along z. Two passes thus give four posts, four beams and
  // two rows of herbs.
  [-1, 1].forEach((sx, i) => {
    [-1, 1].forEach((sz, j) => {
      const shade = jitterColor(ALCHEMIST_TIMBER, 3 * i + j, 0.08);
      parts.push(
        boxAt(0.2, 0.12, 0.2, ALCHEMIST_BASE_STONE, a * sx, 0.06, a * sz, { m: STONE }),
        boxAt(0.11, height, 0.11, shade, a * sx, height / 2, a * sz, { m: LOG }),
        boxAt(0.06, 0.42, 0.06, ALCHEMIST_TIMBER, sx * (a - 0.15), height - 0.17, a * sz, { rz: -0.75 * sx, m: PLANK }),
      );
    });
    parts.push(
      boxAt(size + 0.3, 0.12, 0.12, ALCHEMIST_TIMBER, 0, height, a * sx, { m: LOG }),
      boxAt(0.12, 0.12, size + 0.3, ALCHEMIST_TIMBER, a * sx, height, 0, { m: LOG }),
    );
    for (let s = 0; s < 3; s++) {
      // Spreads three bundles evenly, 0.3 in from the posts: for size 2 they hang at -0.7, 0 and
      // 0.7.
      const along = 0.3 - a + (s * (size - 0.6)) / 2;
      // Adding i shifts the colours by one between the two rows, so bundles that face each other
      // differ.
      const herb = DRIED_HERBS[(s + i) % 3] ?? DRIED_HERBS[0];
      parts.push(
        boxAt(0.01, 0.14, 0.01, 0x8a7a5a, along, height - 0.13, a * sx),
        coneAt(0.07, 0.28, 5, herb, along, height - 0.33, a * sx, { rx: Math.PI }),
      );
    }
  });
  for (let k = 0; k < 4; k++) {
    // The slats start and end 0.15 inside the posts' centres. Their height of 0.09 over the beam's
    // centre is half of both thicknesses, 0.06 + 0.03, so they rest on top.
    const along = 0.15 - a + (k * (size - 0.3)) / 3;
    parts.push(
      boxAt(0.07, 0.06, size + 0.5, jitterColor(ALCHEMIST_WOOD, k, 0.08), along, height + 0.09, 0, { m: PLANK }),
    );
  }
  parts.push(
    drumAt(0.008, 0.008, 0.25, 4, IRON_COLOR, a - 0.12, height - 0.12, 0.12 - a),
    ...lanternParts(a - 0.12, height - 0.6, 0.12 - a, ALCHEMIST_GLOW, 0.9),
  );
  return placeParts(parts, { x, z });
}

// Wares and herbs

/** Faces +x; `rows` of its three shelves are full. */
export function potionShelf(rows: number, seed: number): BufferGeometry[] {
  // The roof board tips down toward the front, and the herbs are cones turned over to hang point
  // down from under it.
  const parts = [
    boxAt(0.04, 1.3, 0.95, shadeColor(ALCHEMIST_WOOD, 0.62), 0.02, 0.65, 0, { m: PLANK }),
    boxAt(0.5, 0.05, 1.15, ALCHEMIST_SLATE, 0.21, 1.35, 0, { rz: -0.28, m: SLATE }),
    ...[-0.475, 0.475].map((z) => boxAt(0.3, 1.3, 0.06, ALCHEMIST_WOOD, 0.15, 0.65, z, { m: PLANK })),
    ...[0.35, 0.75, 1.15].map((y) => boxAt(0.3, 0.05, 0.95, ALCHEMIST_WOOD, 0.15, y, 0, { m: PLANK })),
    ...SHELF_HERBS.map((herb, k) => coneAt(0.06, 0.24, 5, herb, 0.38, 1.16, 0.22 * k - 0.33, { rx: Math.PI })),
  ];
  // The boards end at three, so rows has to lie between 0 and 3; a fourth row would stand in the
  // air.
  for (let shelf = 0; shelf < rows; shelf++) {
    for (let slot = 0; slot < 3; slot++) {
      // Colours run on through slots and shelves and wrap around the palette; the seed shifts the
      // start, so two shelves can look different.
      const color = POTION_COLOURS[(3 * shelf + slot + seed) % POTION_COLOURS.length] ?? POTION_COLOURS[0];
      const bottle = (shelf + slot) % 2 ? tallBottle(color) : roundFlask(color);
      // A board's top lies at 0.35 + 0.025 = 0.375 and the boards are 0.4 apart, which is where
      // the bottles get their feet.
      parts.push(...placeParts(bottle, { x: 0.165, y: 0.375 + 0.4 * shelf, z: 0.275 * (slot - 1) }));
    }
  }
  return parts;
}

/**
 * Built with its foot at y = 0, as potionShelf expects. Being a const, it exists once the module
 * has loaded, so potionShelf must not be called before then.
 */
const tallBottle = (color: number) => [
  drumAt(0.055, 0.065, 0.2, 6, color, 0, 0.1, 0, { m: GLASS }),
  drumAt(0.025, 0.03, 0.12, 4, 0xe8f0f0, 0, 0.25, 0),
];

const roundFlask = (color: number) => [
  coloredMesh(spherePrim(0.075, 6, 4), color, { y: 0.07, m: GLASS }),
  drumAt(0.025, 0.03, 0.12, 4, 0x8a5a3a, 0, 0.18, 0),
];

export function herbBed(x: number, z: number, length: number, depth: number, seed: number): BufferGeometry[] {
  const parts = [
    boxAt(length, 0.24, depth, ALCHEMIST_WOOD, 0, 0.12, 0, { m: PLANK }),
    boxAt(length - 0.1, 0.03, depth - 0.1, ALCHEMIST_SOIL, 0, 0.245, 0, { m: SOIL }),
  ];
  // Keeps about 0.42 between plants but never fewer than three in a row. A length of 2 gives five,
  // at -0.8, -0.4, 0, 0.4 and 0.8.
  const plants = Math.max(3, Math.round(length / 0.42));
  [-1, 1].forEach((side, row) => {
    for (let j = 0; j < plants; j++) {
      const at = { x: ((j + 0.5) / plants - 0.5) * length, z: 0.22 * depth * side };
      // The row is added to the kind, so the plants facing each other across the bed differ. For
      // whole seeds from 0 up, a flower comes where j + row + seed leaves 2, and its colour goes
      // by j + seed; the flowers of one row therefore share a colour.
      parts.push(...placeParts(herb((j + row + seed) % 3, j, side, j + seed), at));
    }
  });
  return placeParts(parts, { x, z });
}

/** A bush, a spike or leaves with a flower. */
function herb(kind: number, j: number, side: number, flower: number): BufferGeometry[] {
  if (kind === 0) {
    const leaf = jitterColor(ALCHEMIST_HERB, 3 * j + side, 0.15);
    return [coloredMesh(spherePrim(0.12, 6, 4), leaf, { y: 0.32, sx: 1, sy: 0.8, sz: 1 })];
  }
  if (kind === 1) return [coneAt(0.08, 0.3, 5, jitterColor(0x6aa850, j + 5 * side, 0.12), 0, 0.4, 0)];
  return [
    coloredMesh(spherePrim(0.09, 6, 4), 0x4a8a3a, { y: 0.31 }),
    coloredMesh(spherePrim(0.055, 5, 4), BED_FLOWERS[flower % 3] ?? BED_FLOWERS[0], { y: 0.4 }),
  ];
}

export function violetPot(x: number, z: number, s = 1): BufferGeometry[] {
  // The blossom is added outside pottedPlant, so its size and height are multiplied by s by hand.
  return [
    ...pottedPlant(x, z, s, 0x9a5a3a, 0x4a7a3a),
    coloredMesh(spherePrim(0.06 * s, 5, 4), 0xb070e0, { x, y: 0.62 * s, z }),
  ];
}
