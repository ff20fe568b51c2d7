/*
 * Builds the shapes of all spoils from small coloured parts, and holds the colours and beam
 * heights of their tiers. A kind's parts are joined into one geometry that serves every tier,
 * since the tier shows only in the material's own light, the glow and the beam. Lid, coin, glow
 * and beam have builders of their own, because they move or are drawn apart from the things. The
 * table of shapes also defines which kinds exist, both for the type and for the check at run time.
 */
import {
  type BufferGeometry,
  Color,
  CylinderGeometry,
  DodecahedronGeometry,
  Float32BufferAttribute,
  OctahedronGeometry,
  RingGeometry,
  TorusGeometry,
} from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../models/buildings/kit/forms';
import { crate } from '../models/buildings/props';
import { DETAIL_MAT } from '../models/detail';
import { coloredMesh, joinParts, meshCache, type Parts, type Placement, placeParts, RIGHT_ANGLE } from '../models/kit';

/** What lies on the ground after a fight; each thing stands on its foot. */

const { CLOTH, PLANK } = DETAIL_MAT;
/**
 * Colours are written into the vertices, so these shapes need a material with `vertexColors`.
 */
const GOLD = 0xf2c230;
const DARK_GOLD = 0xb8861c;
const STEEL = 0xdfe6ee;
const WOOD = 0x8a5a33;
const DARK_WOOD = 0x5a3820;
const IRON = 0x46464e;

export const crystal = (radius: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), color, at);
const lump = (radius: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new DodecahedronGeometry(radius), color, at);
const hoop = (radius: number, tube: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, tube, 6, 14), color, at);

/**
 * Two lumps take the given colour, the smallest stays plain stone.
 */
const ore = (color: number): Parts => [
  lump(0.17, color, { y: 0.14 }),
  lump(0.09, color, { x: 0.2, y: 0.08, z: 0.07 }),
  lump(0.07, 0x6a5a4a, { x: -0.14, y: 0.06, z: 0.16 }),
];

/**
 * The k-th of six even directions around a circle: k = 2 is 120 degrees, about -0.5 and 0.87.
 */
const sixth = (k: number): [cos: number, sin: number] => [Math.cos((k * Math.PI) / 3), Math.sin((k * Math.PI) / 3)];

/**
 * Functions, so that a shape costs nothing until its kind is first needed. A new entry extends
 * `LootKind` and `isLootKind` by itself. Shapes are laid out upward from y = 0, the height at
 * which a body comes to rest.
 */
const LOOT_SHAPES = {
  pouch: () => [
    ballAt(0.2, 0x9a6a3a, 0, 0.19, 0, { m: CLOTH }),
    drumAt(0.06, 0.12, 0.12, 8, 0x8a5a30, 0, 0.38, 0, { m: CLOTH }),
    drumAt(0.12, 0.06, 0.09, 8, 0x9a6a3a, 0, 0.47, 0, { m: CLOTH }),
    hoop(0.068, 0.02, GOLD, { y: 0.42, rx: RIGHT_ANGLE }),
    drumAt(0.07, 0.07, 0.02, 10, 0xffd84a, 0.02, 0.5, 0, { rx: RIGHT_ANGLE }),
  ],
  crate: () => [
    ...crate(0, 0, 0.5, { color: 0xb07a40 }),
    ...[-0.25, 0.25].map((z) => boxAt(0.52, 0.07, 0.03, IRON, 0, 0.25, z)),
  ],
  // Without the lid, which has to turn and is hung on by `LootDrops`. The dark slab near the top
  // reads as the hollow once it is open.
  chest: () => [
    boxAt(0.9, 0.42, 0.55, WOOD, 0, 0.21, 0, { m: PLANK }),
    boxAt(0.94, 0.07, 0.59, DARK_WOOD, 0, 0.035, 0),
    boxAt(0.8, 0.03, 0.45, 0x2a1a10, 0, 0.412, 0),
    ...[-0.3, 0.3].map((x) => boxAt(0.08, 0.4, 0.58, GOLD, x, 0.21, 0)),
    boxAt(0.16, 0.18, 0.03, GOLD, 0, 0.32, 0.285),
    boxAt(0.04, 0.08, 0.02, 0x1a120c, 0, 0.31, 0.3),
  ],
  // Two cones meet tip to tip, the upper one turned over by `Math.PI`. Every other sixth gives
  // three posts, 120 degrees apart.
  sand: () => [
    ...[0.02, 0.5].map((y) => drumAt(0.15, 0.15, 0.04, 10, WOOD, 0, y, 0)),
    coneAt(0.11, 0.22, 8, 0xf0dca0, 0, 0.15, 0),
    coneAt(0.11, 0.22, 8, 0xcfe8ff, 0, 0.37, 0, { rx: Math.PI }),
    ...[0, 2, 4].map((k) => drumAt(0.014, 0.014, 0.48, 5, DARK_WOOD, 0.13 * sixth(k)[0], 0.26, 0.13 * sixth(k)[1])),
  ],
  tome: () => [
    boxAt(0.1, 0.4, 0.3, 0x2a56b8, 0, 0.2, 0),
    boxAt(0.07, 0.37, 0.3, 0xf2ead2, 0, 0.2, 0.012),
    boxAt(0.11, 0.41, 0.03, 0x1c3c8a, 0, 0.2, -0.145),
    boxAt(0.12, 0.06, 0.05, GOLD, 0, 0.2, 0.15),
  ],
  drum: () => [
    drumAt(0.17, 0.17, 0.24, 12, 0xb83a2a, 0, 0.14, 0),
    ...[0.03, 0.26].map((y) => drumAt(0.18, 0.18, 0.035, 12, 0xe8d8b0, 0, y, 0)),
    ...[-0.6, 0.6].map((ry, i) => drumAt(0.014, 0.014, 0.36, 5, WOOD, 0, 0.3 + 0.02 * i, 0, { rz: RIGHT_ANGLE, ry })),
  ],
  charm: () => [
    drumAt(0.16, 0.16, 0.04, 14, GOLD, 0, 0.16, 0, { rx: RIGHT_ANGLE }),
    hoop(0.035, 0.012, DARK_GOLD, { y: 0.35 }),
    ...[0, 1, 2, 3].map((k) => {
      // The half step puts the four stones on the diagonals, the first at 45 degrees.
      const angle = RIGHT_ANGLE * (k + 0.5);
      return ballAt(0.045, 0x3ac85a, 0.07 * Math.cos(angle), 0.16 + 0.07 * Math.sin(angle), 0.025);
    }),
  ],
  // The two small crystals lean outward from the tall one.
  ley: () => [
    crystal(0.17, 0xb48cff, { y: 0.3, sy: 1.8 }),
    crystal(0.08, 0xd8c0ff, { x: 0.15, y: 0.12, sy: 1.7, rz: -0.5 }),
    crystal(0.07, 0x9a70ff, { x: -0.13, y: 0.1, z: 0.06, sy: 1.7, rz: 0.55 }),
  ],
  orik: () => ore(0xff8a2a),
  eter: () => ore(0x5ab8ff),
  // Point down, because a falling sword isn't stopped at the ground but a little below it and so
  // stays stuck.
  sword: () => [
    boxAt(0.1, 0.72, 0.03, STEEL, 0, 0.46, 0),
    boxAt(0.03, 0.62, 0.036, 0x9aa6b4, 0, 0.48, 0),
    coneAt(0.07, 0.12, 4, STEEL, 0, 0.05, 0, { rx: Math.PI, ry: Math.PI / 4, sz: 0.35 }),
    boxAt(0.34, 0.05, 0.07, GOLD, 0, 0.84, 0),
    drumAt(0.028, 0.028, 0.18, 7, 0x4a2a18, 0, 0.95, 0),
    ballAt(0.045, GOLD, 0, 1.06, 0),
  ],
  axe: () => [
    drumAt(0.025, 0.03, 0.9, 7, WOOD, 0, 0.45, 0),
    boxAt(0.2, 0.24, 0.05, STEEL, 0.12, 0.74, 0),
    boxAt(0.05, 0.32, 0.03, 0xf4f8ff, 0.23, 0.74, 0),
    boxAt(0.08, 0.14, 0.07, IRON, -0.06, 0.74, 0),
    drumAt(0.036, 0.036, 0.05, 7, GOLD, 0, 0.91, 0),
  ],
  // Centre at 0.34, rim out to 0.3 + 0.035: it stands on its edge, just 0.005 above the ground.
  shield: () => [
    drumAt(0.3, 0.3, 0.05, 16, 0x7a4a2a, 0, 0.34, 0, { rx: RIGHT_ANGLE, m: PLANK }),
    hoop(0.3, 0.035, GOLD, { y: 0.34 }),
    ballAt(0.085, GOLD, 0, 0.34, 0.03),
    boxAt(0.5, 0.045, 0.02, IRON, 0, 0.34, 0.03),
  ],
  crown: () => [
    drumAt(0.2, 0.18, 0.13, 14, GOLD, 0, 0.065, 0),
    ...[0, 1, 2, 3, 4, 5].flatMap((k) => {
      // The same direction places a spike and the stone below it; the stones alternate between two
      // colours.
      const [cos, sin] = sixth(k);
      return [
        coneAt(0.05, 0.15, 5, GOLD, 0.18 * cos, 0.2, 0.18 * sin),
        ballAt(0.03, k % 2 ? 0x3c9cff : 0xff3c50, 0.2 * cos, 0.07, 0.2 * sin),
      ];
    }),
  ],
  // The inner crystal is turned by 45 degrees, so its corners come through the flat sides of the
  // outer one and show as a paler sparkle.
  gem: () => [
    crystal(0.2, 0xff6a8a, { y: 0.27, sy: 1.3 }),
    crystal(0.15, 0xffe0ea, { y: 0.3, sy: 1.3, ry: Math.PI / 4 }),
  ],
} satisfies Readonly<Record<string, () => Parts>>;
export type LootKind = keyof typeof LOOT_SHAPES;
/**
 * Asks for own keys only; otherwise inherited names such as "toString" would pass as kinds.
 */
export const isLootKind = (kind: string): kind is LootKind => Object.hasOwn(LOOT_SHAPES, kind);

/**
 * The cache key holds the kind but not the tier, so anything that changes with the tier must stay
 * out of the shape.
 */
export const lootGeometry = (kind: LootKind): BufferGeometry =>
  meshCache(`loot:${kind}`, () => joinParts(LOOT_SHAPES[kind]()));

/** Where the lid turns. */
export const LID_HINGE = [0, 0.42, -0.28] as const;

/** Half a drum behind whose lower edge the hinge lies. */
export function chestLid(): BufferGeometry {
  const half = (radius: number, long: number): BufferGeometry =>
    new CylinderGeometry(radius, radius, long, 10, 1, false, 0, Math.PI).rotateZ(RIGHT_ANGLE).rotateX(-RIGHT_ANGLE);
  const parts = [
    coloredMesh(half(0.28, 0.9), WOOD, { m: PLANK }),
    // Its inside, once it is open.
    boxAt(0.88, 0.02, 0.54, 0x3a2416, 0, 0.012, 0),
    ...[-0.3, 0.3].map((x) => coloredMesh(half(0.295, 0.08), GOLD, { x })),
    boxAt(0.12, 0.14, 0.04, GOLD, 0, 0.02, 0.29),
  ];
  // Moves the parts forward by 0.28, so that the back edge lies at the origin and the lid turns
  // about it. Hung at z = -0.28 it sits over the middle of the chest again.
  return joinParts(placeParts(parts, { z: -LID_HINGE[2] }));
}

/** Stands on its edge. */
export const coinShape = (): BufferGeometry =>
  joinParts([
    drumAt(0.13, 0.13, 0.035, 12, GOLD, 0, 0, 0, { rx: RIGHT_ANGLE }),
    drumAt(0.095, 0.095, 0.04, 12, DARK_GOLD, 0, 0, 0, { rx: RIGHT_ANGLE }),
  ]);

/** Brightness as a vertex colour. */
function shaded(shape: BufferGeometry, light: (x: number, y: number, z: number) => number): BufferGeometry {
  const at = shape.getAttribute('position');
  // One grey value for each vertex; under additive blending 0 adds nothing, so the edge melts away
  // without a texture. The shapes need their extra rings of vertices for this falloff to follow a
  // curve.
  const colors = Array.from({ length: at.count }, (_, i) => light(at.getX(i), at.getY(i), at.getZ(i)));
  return shape.setAttribute(
    'color',
    new Float32BufferAttribute(
      colors.flatMap((v) => [v, v, v]),
      3,
    ),
  );
}

/** A disc of light on the ground, and a beam a unit high. */
export const glowShape = (): BufferGeometry =>
  shaded(new RingGeometry(0, 1, 28, 4).rotateX(-RIGHT_ANGLE), (x, _y, z) => Math.max(0, 1 - Math.hypot(x, z)) ** 1.4);
/**
 * Moved up by half its height to stand on y = 0, so scaling it in y makes it grow out of the
 * ground. Halfway up, 0.5 ** 1.6 leaves about a third of the light.
 */
export const beamShape = (): BufferGeometry =>
  shaded(new CylinderGeometry(0.1, 0.2, 1, 12, 4, true).translate(0, 0.5, 0), (_x, y) => Math.max(0, 1 - y) ** 1.6);

/**
 * The index is the tier, 0 to 5. `LootDrops` makes a set of materials from each entry, and the
 * first one also tints the coins.
 */
export const LOOT_TIER_COLORS = [0xffc83a, 0x4fe060, 0x3c9cff, 0xb45cff, 0xff9a1a, 0xff3c3c] as const;
/** Of the beam over rare things; the rest has none. */
export const beamHeight = (tier: number): number => (tier > 3 ? 6 : tier === 3 ? 3.6 : 0);
/**
 * A new colour each time, as `multiplyScalar` changes the one it is called on.
 */
export const emissive = (color: number, share: number): Color => new Color(color).multiplyScalar(share);
