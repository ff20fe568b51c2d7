/*
 * Builds the gate scenery from simple coloured solids. Small helpers make one placed part each,
 * and the exported builders join such parts into finished geometry, anew on every call. Heights
 * count from the ground at y 0, and many neighbouring parts overlap a little so that no gap shows
 * between them. Trophies are modelled at the height where the pedestal ends, and their glowing
 * parts stay apart from the solid ones up to the result.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  joinParts,
  type Parts,
  type Placement,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
} from './kit';

/** What stands at the gates of the Talisman Dungeons, and the stone where their teams gather with what they brought. */

const STONE = 0x7c8590;
const DARK_STONE = 0x5d6671;
const MOSS = 0x5f7a5a;
const KEYSTONE = 0xa8d0b0;
const SLAB = 0x7f8a94;
const DRUM = 0x6a6f76;
const ANTLER = 0xcbb48e;

const box = (width: number, height: number, depth: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(boxPrim(width, height, depth), color, at);

const drum = (top: number, bottom: number, height: number, sides: number, color: number, at: Placement) =>
  coloredMesh(cylinderPrim(top, bottom, height, sides), color, at);

/**
 * The stretch is written after the spread, so it wins over an sy in the placement.
 */
const crystal = (radius: number, stretch: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), color, { ...at, sy: stretch });

// The arch

const PILLAR = 4.2;
const VOUSSOIRS = 8;
/** This stone of the arch has fallen. */
const FALLEN = 6;

/** A ruined arch across x; the portal's plane stands in its middle and looks along z. */
export function gateArchGeometry(): BufferGeometry {
  const parts: Parts = [];
  for (const s of SIDES) {
    parts.push(box(1.9, 0.8, 1.9, DARK_STONE, { x: PILLAR * s, y: 0.4 }));
    // Block centres climb by exactly one block height, from 1.45 to 8.2. The lowest block starts
    // at 0.775, just inside the base that ends at 0.8, so changing the block height means changing
    // the step too.
    for (let n = 0; n < 6; n++) {
      const odd = n % 2 === 1;
      const at = { x: PILLAR * s, y: 1.45 + 1.35 * n, ry: 0.08 * (n % 3) };
      parts.push(box(odd ? 1.4 : 1.5, 1.35, 1.5, odd ? STONE : DARK_STONE, at));
    }
    parts.push(box(1.3, 0.4, 1.3, MOSS, { x: PILLAR * s, y: 9.6 }));
  }
  // Eight steps give nine places, 22.5 degrees apart, from the +x pillar over the top to the -x
  // one. Taking a right angle off the turn lays each stone's width roughly along the curve: the
  // top stone, n = 4, lies level, and the end stones stand upright on the pillars.
  for (let n = 0; n <= VOUSSOIRS; n++) {
    // Leaves the gap at 135 degrees, near x -2.97 and y 11.04.
    if (n === FALLEN) continue;
    const turn = (n / VOUSSOIRS) * Math.PI;
    const at = { x: PILLAR * Math.cos(turn), y: 9.2 + 2.6 * Math.sin(turn), rz: turn - RIGHT_ANGLE };
    parts.push(box(1.25, 1, 1.4, n % 2 ? STONE : DARK_STONE, at));
  }
  // The keystone encloses the top arch stone in height and depth, so its colour shows there. The
  // other pieces are rubble on the ground.
  parts.push(
    box(1, 1.3, 1.5, KEYSTONE, { y: 11.9 }),
    box(2.2, 1.1, 1.6, DARK_STONE, { x: 6.6, y: 0.5, z: 1.4, ry: 0.5, rz: 0.15 }),
    box(1.4, 0.9, 1.2, STONE, { x: -6.4, y: 0.45, z: -1.2, ry: -0.4 }),
    drum(0.8, 1, 0.6, 7, MOSS, { x: -5.6, y: 0.3, z: 2.2 }),
  );
  return joinParts(parts);
}

// Along the road, and where teams gather

export const lampPostGeometry = (): BufferGeometry =>
  joinParts([drum(0.12, 0.16, 2.4, 6, 0x4a3a2c, { y: 1.2 }), box(0.5, 0.12, 0.12, 0x4a3a2c, { x: 0.2, y: 2.3 })]);

/**
 * The slab reaches from about 0.4 to 4.6: its foot is sunk into the drum, which ends at 0.5, and
 * its head into the cap stone, which begins near 4.5.
 */
export const hunterStoneGeometry = (): BufferGeometry =>
  joinParts([
    drum(1.6, 1.9, 0.5, 8, DRUM, { y: 0.25 }),
    box(1.1, 4.2, 0.8, SLAB, { y: 2.5, rz: 0.06 }),
    box(0.9, 0.5, 0.7, 0x6b7580, { y: 4.75, ry: 0.3, rz: 0.06 }),
    box(0.5, 0.4, 0.5, DARK_STONE, { x: 2, y: 0.2, z: 0.6, ry: 0.4 }),
    box(0.45, 0.3, 0.45, DARK_STONE, { x: -1.8, y: 0.15, z: -0.9, ry: 0.9 }),
  ]);

/**
 * The top lies at y 0.62. The lowest drums of the trophies start at that height, so a change here
 * has to be carried over to them.
 */
export const pedestalGeometry = (): BufferGeometry =>
  joinParts([drum(0.5, 0.62, 0.5, 8, DRUM, { y: 0.25 }), drum(0.42, 0.42, 0.12, 8, SLAB, { y: 0.56 })]);

// Trophies, one for each dungeon

interface Trophy {
  readonly solid: Parts;
  readonly glow?: Parts;
}

/** The stag's skull. */
function skull(): Trophy {
  const antlers = SIDES.flatMap((s) => [
    box(0.07, 0.62, 0.07, ANTLER, { y: 1.22, z: 0.2 * s, rx: 0.45 * s }),
    box(0.06, 0.34, 0.06, ANTLER, { x: 0.05, y: 1.44, z: 0.5 * s, rx: s }),
    box(0.06, 0.3, 0.06, ANTLER, { x: 0.1, y: 1.57, z: 0.3 * s, rx: 0.1 * s, rz: 0.4 }),
  ]);
  const bone = 0xe8dcc4;
  return {
    solid: [box(0.32, 0.26, 0.44, bone, { y: 0.82 }), box(0.2, 0.16, 0.24, bone, { x: 0.26, y: 0.74 }), ...antlers],
  };
}

/** A coal that still burns. */
function ember(): Trophy {
  // Each flame leans away from the coal, because its tilt uses the same sine and cosine as its
  // place: at k = 0 it sits at x 0.3 and tips towards +x.
  const flames = Array.from({ length: 5 }, (_, k) => {
    const [cos, sin] = [Math.cos(1.3 * k), Math.sin(1.3 * k)];
    const at = { x: 0.3 * cos, y: 1.04 + 0.08 * (k % 3), z: 0.3 * sin, rx: 0.9 * sin, rz: -0.9 * cos };
    return coloredMesh(conePrim(0.11, 0.4, 5), k % 2 ? 0xff7a2a : 0xffb347, at);
  });
  return { solid: [coloredMesh(new OctahedronGeometry(0.4), 0x2b2120, { y: 0.98, sy: 0.85 })], glow: flames };
}

/** Half a shell, closed by its flat side. */
const shell = (color: number, at: Placement): Parts =>
  placeParts([coloredMesh(domePrim(0.42), color), drum(0.42, 0.42, 0.02, 12, color, {})], at);

/**
 * The lower half is turned upside down, and the upper one is tipped back by 1 radian, so the clam
 * opens towards +x with the glowing ball between the halves.
 */
function clam(): Trophy {
  return {
    solid: [
      ...shell(0xd9cdbd, { y: 0.67, sy: 0.35, rx: Math.PI }),
      ...shell(0xe8ddd0, { x: -0.12, y: 0.74, sy: 0.35, rz: 1 }),
    ],
    glow: [coloredMesh(spherePrim(0.17, 12, 8), 0xe9fbff, { x: 0.06, y: 0.86 })],
  };
}

function ice(): Trophy {
  return {
    solid: [drum(0.2, 0.28, 0.14, 6, 0x9aa8b4, { y: 0.69 })],
    glow: [
      crystal(0.22, 2.2, 0xc8ecff, { y: 1.12 }),
      crystal(0.13, 2, 0x9fd8ff, { x: 0.18, y: 0.94, rz: -0.5 }),
      crystal(0.12, 2, 0xb4e2ff, { x: -0.08, y: 0.92, z: -0.16, rx: -0.5 }),
    ],
  };
}

function stalagmite(): Trophy {
  return {
    solid: [
      coloredMesh(conePrim(0.16, 0.8, 6), 0xb8ac98, { x: 0.08, y: 1.08, rz: -0.35 }),
      drum(0.22, 0.26, 0.16, 7, 0x4a4250, { y: 0.7 }),
    ],
    glow: [
      crystal(0.15, 1, 0xc49cff, { x: -0.14, y: 0.86 }),
      crystal(0.08, 1.8, 0xe0c8ff, { x: 0.18, y: 0.82, z: 0.1 }),
    ],
  };
}

function crown(): Trophy {
  // Six points stand 60 degrees apart on the ring's own radius of 0.3, every second one 0.06
  // higher. Their lower tips reach down into the ring.
  const points = Array.from({ length: 6 }, (_, k) => {
    const turn = (k * Math.PI) / 3;
    const at = { x: 0.3 * Math.cos(turn), y: 0.98 + 0.06 * (k % 2), z: 0.3 * Math.sin(turn) };
    return crystal(0.08, 2.4, k % 2 ? 0xbfe6ff : 0xe8f6ff, at);
  });
  return {
    solid: [
      coloredMesh(new TorusGeometry(0.3, 0.06, 6, 14), 0xc8d2dc, { y: 0.8, rx: RIGHT_ANGLE }),
      drum(0.18, 0.22, 0.1, 8, 0x8a96a4, { y: 0.67 }),
    ],
    glow: points,
  };
}

/**
 * The order is the dungeon index. An index without an entry, such as 5, falls through to the
 * crown.
 */
const TROPHIES = [skull, ember, clam, ice, stalagmite] as const;

/** By the dungeon's place in the table; whoever comes later brings a crown. */
export function trophyGeometry(dungeon: number): { solid: BufferGeometry; glow: BufferGeometry | null } {
  const { solid, glow } = (TROPHIES[dungeon] ?? crown)();
  return { solid: joinParts(solid), glow: glow ? joinParts(glow) : null };
}
