/*
 * Supplies the ornamental pieces of a marble building: domes, tower shafts and caps, window bays,
 * showcases and statues. Each builder returns parts around its own origin, mostly standing on y =
 * 0, and leaves it to the caller to move them into place. The ribbed dome is the shared core: caps
 * and kiosks reuse it at their own radius, and whatever stands on a dome finds the tip as
 * DOME_HEIGHT times that radius. Pieces for a wall face +x with their back at x = 0.
 */
import { type BufferGeometry, LatheGeometry, OctahedronGeometry, TorusGeometry, Vector2 } from 'three';
import { DETAIL_MAT, marble } from '../detail';
import { coloredMesh, type Placement, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { swordParts } from './arms';
import {
  EPIC_CARPET,
  EPIC_COLUMN,
  EPIC_DOME,
  EPIC_GEMS,
  EPIC_GLASS,
  EPIC_METAL,
  EPIC_PALE,
  EPIC_STATUE,
  EPIC_TRIM,
  EPIC_WALL,
} from './epiccolors';
import { shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { windowParts } from './kit/openings';
import { archRing, flatNormals } from './kit/solids';
import { ringSet } from './towerdeck';
import { hoop } from './towerkit';

/** Domes, treasures and guardians of the paragon market. */

const { CLOTH, MARBLE, STONE, TILE } = DETAIL_MAT;
/**
 * Turned by half a side so that flat faces look along the axes, with normals per face to keep the
 * edges crisp. Gold rings pass 0 for m to leave out the marble.
 */
const octagon = (
  top: number,
  bottom: number,
  high: number,
  color: number,
  y: number,
  m: number = MARBLE,
): BufferGeometry => flatNormals(drumAt(top, bottom, high, 8, color, 0, y, 0, { ry: Math.PI / 8, m }));

/** Radius and height by the dome's radius: an onion with a drawn-out tip. */
const DOME = [
  [0.86, 0], [0.96, 0.16], [1, 0.36], [0.97, 0.58], [0.85, 0.82], [0.64, 1.06], [0.38, 1.28], [0.18, 1.46], [0.07, 1.62], [0, 1.76],
] as const; // biome-ignore format: one outline
export const DOME_HEIGHT = 1.76;

export function ribbedDome(r: number, ribs = 8, segments = 16): BufferGeometry[] {
  // Scales the unit outline by radius and height. The floor of 0.001 keeps the tip just off the
  // axis; at exactly 0, some triangles there would shrink to no area.
  const profile = (wide: number, tall: number, points: readonly (readonly [number, number])[]) =>
    points.map(([radius, y]) => new Vector2(Math.max(0.001, radius * wide), y * tall));
  // All ribs together cover 0.56 radians whatever their number, so eight ribs are 0.07 wide and
  // four are 0.14.
  const arc = 0.56 / ribs;
  return [
    coloredMesh(new LatheGeometry(profile(r, r, DOME), segments), EPIC_DOME, { m: TILE }),
    ...Array.from({ length: ribs }, (_, j) => {
      // The rib follows the dome's own outline but a little further out, so that it stands proud
      // of the tiles. The last point is dropped, which ends the ribs just short of the tip. One
      // lathe segment sweeps the narrow arc, started half an arc early to centre it on its angle.
      const rib = profile(1.03 * r + 0.005, 1.005 * r, DOME.slice(0, -1));
      return coloredMesh(new LatheGeometry(rib, 1, (2 * Math.PI * j) / ribs - arc / 2, arc), EPIC_TRIM);
    }),
    coloredMesh(new TorusGeometry(0.88 * r, Math.max(0.025, 0.05 * r), 4, segments).rotateX(RIGHT_ANGLE), EPIC_TRIM, {
      y: 0.02,
    }),
  ];
}

export const gem = (size: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(size), color, at);

/**
 * Drawn at scale 1 with its foot at y = 0, so scaling leaves the foot on the dome. The gem ends at
 * 0.58 + 0.075 * 1.6 = 0.7, or 1.05 at a scale of 1.5.
 */
export const domeFinial = (s: number): BufferGeometry[] =>
  placeParts(
    [
      drumAt(0.03, 0.07, 0.12, 8, EPIC_TRIM, 0, 0.06, 0),
      ballAt(0.085, EPIC_METAL, 0, 0.18, 0),
      drumAt(0.014, 0.024, 0.3, 6, EPIC_TRIM, 0, 0.38, 0),
      gem(0.075, EPIC_GEMS[0], { y: 0.58, sy: 1.6 }),
    ],
    { s },
  );

// Corner towers

export const towerShaft = (high: number, r: number): BufferGeometry[] => [
  octagon(r, 1.04 * r, high, EPIC_WALL, high / 2),
  octagon(1.18 * r, 1.24 * r, 0.16, EPIC_PALE, 0.08),
  ...[0.45, 0.97].map((share) => octagon(1.1 * r, 1.1 * r, 0.05, EPIC_TRIM, share * high, 0)),
  octagon(1.3 * r, 1.06 * r, 0.12, EPIC_COLUMN, high + 0.06),
];

/**
 * The ball repeats the dome's sum: foot at 0.06, plus 1.02 * DOME_HEIGHT * r, plus 0.03. If the
 * dome's radius or foot changes, the ball has to follow.
 */
export const towerCap = (r: number): BufferGeometry[] => [
  octagon(1.12 * r, 1.16 * r, 0.07, EPIC_COLUMN, 0.035),
  ...placeParts(ribbedDome(1.02 * r, 4, 10), { y: 0.06 }),
  ballAt(0.045, EPIC_METAL, 0, 0.09 + 1.02 * DOME_HEIGHT * r, 0),
];

/** A small dome on four columns. */
export function kiosk(r: number): BufferGeometry[] {
  // Height at the head of the columns, which stand on a base of 0.08. With r = 0.3 this is 0.53,
  // and the dome above it ends at 0.53 + 0.08 + 0.82 * 1.76 * 0.3, about 1.04.
  const top = 0.08 + 1.5 * r;
  const tip = top + 0.08 + 0.82 * DOME_HEIGHT * r;
  return [
    octagon(1.05 * r, 1.1 * r, 0.08, EPIC_PALE, 0.04),
    ...[0, 1, 2, 3].flatMap((k) =>
      ringSet(
        [drumAt(0.035, 0.04, 1.5 * r, 6, EPIC_COLUMN, 0, 0.75 * r, 0, marble)],
        Math.PI / 4 + k * RIGHT_ANGLE,
        0.72 * r,
        0.08,
      ),
    ),
    octagon(1.14 * r, 1.14 * r, 0.03, EPIC_TRIM, top, 0),
    octagon(1.12 * r, 0.95 * r, 0.09, EPIC_WALL, top + 0.04),
    ...placeParts(ribbedDome(0.82 * r, 4, 10), { y: top + 0.08 }),
    drumAt(0.015, 0.03, 0.26, 6, EPIC_TRIM, 0, tip + 0.1, 0),
    ballAt(0.04, EPIC_METAL, 0, tip + 0.24, 0),
  ];
}

// Walls

/** A plate with one or two arched windows under a gem, facing +x. */
export function windowBay(w: number, h: number, glass: 0 | 1): BufferGeometry[] {
  // Sizes follow the plate's height h, so sill and arch keep their proportions on taller walls.
  // Each call builds its own set, which lets a wide bay use it twice.
  const window = (z: number) => [
    ...placeParts(
      windowParts({
        w: 0.3,
        h: 0.36 * h,
        arch: true,
        cross: false,
        frame: EPIC_TRIM,
        glass: EPIC_GLASS[glass],
        sill: EPIC_PALE,
      }),
      { x: 0.045, y: 0.4 * h, z },
    ),
    archRing(0.24, 0.022, EPIC_TRIM, { x: 0.06, y: 0.58 * h, z }, 8),
  ];
  // A plate under 1.3 has room for one window in the middle; from there on two stand at 0.22 of
  // the width to either side. The glass also selects the gem: 0 goes with the second colour, 1
  // with the third.
  return [
    boxAt(0.06, h, w, EPIC_COLUMN, 0.03, h / 2, 0, marble),
    boxAt(0.07, 0.05, w + 0.04, EPIC_TRIM, 0.035, h - 0.03, 0),
    ...(w < 1.3 ? window(0) : [...window(-0.22 * w), ...window(0.22 * w)]),
    gem(0.07, EPIC_GEMS[glass === 0 ? 1 : 2], { x: 0.1, y: 0.84 * h, sy: 1.2 }),
  ];
}

// Treasures and guardians

type Treasure = 'blade' | 'crown' | 'orb';

/**
 * The layers are stacked by hand: plinth to 0.42, gold slab to 0.47, cushion to just under 0.5,
 * posts to 1.13 and the roof over them. Treasures are measured from the case's foot and start near
 * 0.5, so raising the cushion means raising them too.
 */
export function displayCase(kind: Treasure): BufferGeometry[] {
  return [
    boxAt(0.46, 0.42, 0.46, EPIC_COLUMN, 0, 0.21, 0, marble),
    boxAt(0.52, 0.06, 0.52, EPIC_TRIM, 0, 0.44, 0),
    boxAt(0.36, 0.03, 0.36, EPIC_CARPET, 0, 0.48, 0, { m: CLOTH }),
    ...SIDES.flatMap((a) => SIDES.map((b) => boxAt(0.035, 0.66, 0.035, EPIC_TRIM, 0.21 * a, 0.8, 0.21 * b))),
    flatNormals(coneAt(0.32, 0.16, 4, EPIC_TRIM, 0, 1.2, 0, { ry: Math.PI / 4 })),
    ...treasure(kind),
  ];
}

/**
 * The crown is the fallback, so a new kind without its own branch would also show a crown.
 */
function treasure(kind: Treasure): BufferGeometry[] {
  if (kind === 'blade') return placeParts(swordParts(0.62, EPIC_GEMS[1], EPIC_TRIM), { y: 0.5 });
  if (kind === 'orb')
    return [drumAt(0.06, 0.09, 0.08, 8, EPIC_TRIM, 0, 0.53, 0), ballAt(0.14, EPIC_GEMS[2], 0, 0.7, 0)];
  return [
    drumAt(0.12, 0.1, 0.1, 10, EPIC_METAL, 0, 0.56, 0),
    ...[0, 1, 2, 3, 4].flatMap((k) =>
      ringSet([coneAt(0.03, 0.09, 4, EPIC_METAL, 0, 0, 0)], (2 * Math.PI * k) / 5, 0.11, 0.65),
    ),
    gem(0.04, EPIC_GEMS[0], { x: 0.12, y: 0.57 }),
  ];
}

/** A guardian with shield and sword; the two mirror each other. */
export function guardianStatue(side: number): BufferGeometry[] {
  // Only z and the turns depend on side: the shield goes to +side and the sword to -side. Calls
  // with 1 and -1 therefore give a mirrored pair, both facing +x.
  return [
    boxAt(0.56, 0.12, 0.56, EPIC_PALE, 0, 0.06, 0, marble),
    boxAt(0.44, 0.5, 0.44, EPIC_COLUMN, 0, 0.37, 0, marble),
    boxAt(0.5, 0.06, 0.5, EPIC_TRIM, 0, 0.6, 0),
    boxAt(0.54, 0.08, 0.54, EPIC_WALL, 0, 0.67, 0, marble),
    ballAt(0.22, EPIC_STATUE, 0, 0.98, 0, { sy: 1.35 }),
    ballAt(0.12, shadeColor(EPIC_STATUE, 0.85), 0.02, 1.34, 0),
    drumAt(0.125, 0.125, 0.04, 10, EPIC_TRIM, 0.02, 1.33, 0),
    drumAt(0.14, 0.14, 0.04, 12, shadeColor(EPIC_STATUE, 0.9), 0.16, 0.96, 0.17 * side, {
      rz: RIGHT_ANGLE,
      ry: -0.4 * side,
    }),
    ...placeParts(swordParts(0.7, EPIC_METAL, EPIC_STATUE), { x: 0.08, y: 0.88, z: -0.22 * side, rx: -0.2 * side }),
  ];
}

/** A gem on a marble stand. */
export const cornerOrnament = (s: number, k: number): BufferGeometry[] =>
  placeParts(
    [
      boxAt(0.3, 0.1, 0.3, EPIC_PALE, 0, 0.05, 0, { m: STONE }),
      octagon(0.08, 0.11, 0.4, EPIC_COLUMN, 0.3),
      octagon(0.15, 0.08, 0.07, EPIC_TRIM, 0.53, 0),
      gem(0.13, EPIC_GEMS[k % 4] ?? EPIC_GEMS[0], { y: 0.76, sy: 1.5 }),
      hoop(0.2, 0.014, EPIC_TRIM, 0.76, { rz: 0.3 }, 14),
    ],
    { s },
  );
