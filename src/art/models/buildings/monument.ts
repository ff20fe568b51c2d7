/*
 * Builds the monument for one level as a flat list of three.js geometries. The level first decides
 * between an upright stone slab and a statue on a plinth, and then which ornaments join it and how
 * large they are. Everything is stacked from the ground up: the base reports the height of its
 * upper side, the flower bed or fountain on it reports a new one, and the main piece is placed
 * there. No state is kept between calls. Pieces with a front are modelled towards +x and turned
 * into place afterwards.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { heroStatue, statueSword } from './herostatue';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { cylinderAt, prismPart, taperedBox } from './kit/solids';
import {
  MONUMENT_ACCENT,
  MONUMENT_BASE,
  MONUMENT_BRONZE,
  MONUMENT_CLOTH,
  MONUMENT_COLUMN,
  MONUMENT_GOLD,
  MONUMENT_MARBLE,
  MONUMENT_RIPPLE,
  MONUMENT_STATUE_LIGHT,
  MONUMENT_STELE,
  MONUMENT_TRIM,
} from './monumentcolors';
import {
  bannerStandard,
  colonnadeArc,
  cornerPiece,
  diamond,
  flowerRing,
  fountainBasin,
  frontStand,
  laurelWreath,
  reliefPanel,
  ringSlab,
  roundSlab,
  steppedBase,
  tripodBrazier,
  trophyStand,
} from './monumentparts';
import { ringSet } from './towerdeck';

/** A stone of remembrance at first, from level 3 a hero on a plinth, from level 5 in a fountain. */

const { CLOTH, MARBLE, STONE } = DETAIL_MAT;

export function monumentGeometry(level: number): BufferGeometry[] {
  // Levels above 10 look like level 10. There is no lower clamp: a level below 1 would take the
  // slab with the larger sizes of level 2, but without its swords and banners.
  const t = Math.min(10, level);
  return t < 3 ? steleSquare(t) : statueSquare(t);
}

/** Two of a kind, left and right. */
const pair = (build: () => BufferGeometry[], x: number, y: number, z: number): BufferGeometry[] =>
  SIDES.flatMap((side) => placeParts(build(), { x, y, z: z * side }));

// Levels 1 and 2

function steleSquare(level: number): BufferGeometry[] {
  // Two steps of 0.15 give a top of 0.3. The slab goes another 0.18 higher, level with the soil
  // inside the flower ring, so it stands at 0.48.
  const { parts, top } = steppedBase(level === 1 ? 1.95 : 2.15, 2);
  return [
    ...parts,
    ...placeParts(flowerRing(0.98, 1.16, 14), { y: top }),
    ...placeParts(memorialStele(level === 1 ? 1.55 : 1.85, level === 2), { y: top + 0.18 }),
    ...pair(() => frontStand(1.05 + 0.1 * level), 1.3, top, 0.78),
    ...(level === 2 ? pair(() => bannerStandard(2.1, 0.42, MONUMENT_CLOTH), -1.2, top, 0.95) : []),
  ];
}

function memorialStele(high: number, swords: boolean): BufferGeometry[] {
  // Upper end of the slab, which starts on a foot 0.2 high; the trim, pediment and gold star are
  // measured from here.
  const cap = 0.2 + high;
  /** The front leans back a little. */
  const front = (share: number) => 0.19 - 0.04 * share + 0.005;
  const parts = [
    boxAt(0.62, 0.2, 1.12, MONUMENT_BASE, 0, 0.1, 0, { m: STONE }),
    taperedBox(0.38, 0.86, 0.3, 0.74, high, MONUMENT_STELE, { y: 0.2 + high / 2, m: STONE }),
    boxAt(0.42, 0.1, 0.9, MONUMENT_TRIM, 0, cap + 0.05, 0, { m: MARBLE }),
    prismPart([[-0.45, 0], [0.45, 0], [0, 0.32]], 0.38, MONUMENT_MARBLE, { y: cap + 0.1, ry: RIGHT_ANGLE, m: MARBLE }), // biome-ignore format: one pediment
    ...placeParts(reliefPanel(0.55, 0.36 * high), { x: front(0.32), y: 0.2 + 0.32 * high }),
    ...placeParts(laurelWreath(0.2), { x: front(0.75) + 0.02, y: 0.2 + 0.75 * high }),
    boxAt(0.04, 0.22, 0.22, MONUMENT_GOLD, 0, cap + 0.55, 0),
    boxAt(0.04, 0.22, 0.22, MONUMENT_GOLD, 0, cap + 0.55, 0, { rx: Math.PI / 4 }),
  ];
  if (swords) {
    for (const side of SIDES) {
      // Position and tilt both change sign with the side, so the two swords mirror each other and
      // cross beneath the wreath.
      const at = { x: front(0.75), y: 0.2 + 0.75 * high - 0.27, z: 0.26 * side, rx: -0.75 * side };
      parts.push(...placeParts(statueSword(0.75, MONUMENT_STATUE_LIGHT, MONUMENT_GOLD), at));
    }
  }
  return parts;
}

// From level 3

function statueSquare(level: number): BufferGeometry[] {
  const basin = level >= 5;
  const { parts, top } = steppedBase(basin ? 2.6 : 2.3, basin ? 3 : 2);
  // Width of the plinth, which stops growing at level 8: 1.04 at level 3, 1.14 from level 8 on.
  // Its height keeps rising, from 1.35 to 1.84 at level 10.
  const size = 0.98 + 0.02 * Math.min(level, 8);
  const high = 1.35 + 0.07 * (level - 3);
  // Both kinds of ground return the height on which the plinth stands. At level 5 the base ends at
  // 0.45 and the basin raises that to 0.79; with a plinth of 1.49 the statue's feet are at 2.28.
  const ground = basin ? basinGround(size, top) : flowerGround(level, top);
  // A builder rather than a finished list, because pair calls it once for each side.
  const banner = () => bannerStandard(2.4, 0.46, MONUMENT_CLOTH);
  return [
    ...parts,
    ...ground.parts,
    ...placeParts(statuePlinth(size, high, level, basin), { y: ground.top }),
    ...placeParts(heroStatue(level >= 10), { y: ground.top + high, s: 0.74 + 0.025 * (level - 3) }),
    ...(basin ? trophies(level, top) : pair(banner, -1.45, top, 1.15)),
    ...(level === 3 ? pair(() => frontStand(1.25), 1.5, top, 0.95) : []),
    ...(level === 4 ? pair(() => tripodBrazier(0.8), 1.5, top, 0.95) : []),
    ...(basin && level <= 7 ? pair(banner, -1.72, top, 0.62) : []),
    ...(level >= 6 ? pair(() => tripodBrazier(level >= 10 ? 0.85 : 0.75, level >= 10), 1.7, top, 0.58) : []),
    ...(level >= 8 ? colonnadeArc(1.82, top, 1.3 + 0.08 * (level - 8), level) : []),
    ...(level >= 10 ? pair(() => cornerPiece(3.2), -2.08, 0, 2.08) : []),
  ];
}

function flowerGround(level: number, top: number) {
  const parts = placeParts(flowerRing(0.98, 1.14, 16), { y: top });
  if (level === 4) {
    parts.push(ringSlab(1.55, 1.7, 0.02, MONUMENT_MARBLE, top));
    for (let k = 0; k < 4; k++) {
      // The cone is laid down with its tip towards +x and then flattened to a tenth in y, so
      // ringSet turns it into a flat ray pointing outwards.
      const ray = coneAt(0.16, 0.5, 4, MONUMENT_ACCENT, 0, 0, 0, { rz: -RIGHT_ANGLE });
      parts.push(...ringSet(placeParts([ray], { sy: 0.1 }), Math.PI / 4 + k * RIGHT_ANGLE, 1.42, top + 0.015));
    }
  }
  return { parts, top: top + 0.18 };
}

function basinGround(size: number, base: number) {
  const { parts, top: water } = fountainBasin(1.3, base);
  // Upper side of the round slab below, which reaches from 0.1 under the water to 0.06 above it.
  // Change both together, or the plinth floats or sinks.
  const top = water + 0.06;
  parts.push(
    roundSlab(0.98, 0.16, MONUMENT_TRIM, water - 0.1, MARBLE),
    ringSlab(0.98, 1.02, 0.03, MONUMENT_BRONZE, water + 0.04, 0),
  );
  for (let k = 0; k < 4; k++) {
    // Half the diagonal of the plinth plus a little clearance, so that the spouts sit on its
    // corners: 0.79 for a width of 1.08.
    const corner = (size / 2) * Math.SQRT2 + 0.03;
    // The drop of 0.56 is the mounting height of 0.5 plus the 0.06 between the slab and the water,
    // so the jet ends exactly on the surface.
    parts.push(...ringSet(fountainSpout(0.56), Math.PI / 4 + k * RIGHT_ANGLE, corner, top + 0.5));
  }
  return { parts, top };
}

/** A bronze mouth that lets a jet of water fall by `drop`. */
function fountainSpout(drop: number): BufferGeometry[] {
  const jet = [[0.12, 0], [0.19, -0.06], [0.25, -0.2], [0.29, -0.42], [0.3, -drop]] as const; // biome-ignore format: one jet
  return [
    drumAt(0.07, 0.09, 0.1, 8, MONUMENT_BRONZE, 0, 0, 0, { rz: -RIGHT_ANGLE }),
    drumAt(0.045, 0.05, 0.1, 8, MONUMENT_GOLD, 0.08, 0, 0, { rz: -RIGHT_ANGLE }),
    ...jet.slice(1).map(([x, y], k) => {
      // The slice has dropped the first point, so index k in the full list is the point before
      // this one.
      const [fromX, fromY] = jet[k] ?? [0, 0];
      const long = Math.hypot(x - fromX, y - fromY);
      // Angle from the vertical, with the lower end swung outwards. The first piece runs 0.07 out
      // and 0.06 down, which gives about 0.86 radians; the extra 0.01 of length closes the joints.
      const tilt = Math.atan2(x - fromX, fromY - y);
      return drumAt(0.022, 0.026, long + 0.01, 5, MONUMENT_RIPPLE, (x + fromX) / 2, (y + fromY) / 2, 0, { rz: tilt });
    }),
    cylinderAt(0.06, 0.1, 0.015, MONUMENT_RIPPLE, { x: 0.3, y: -drop, seg: 10 }),
  ];
}

function statuePlinth(size: number, high: number, level: number, inBasin: boolean): BufferGeometry[] {
  const block = 0.5 * high;
  const drum = 0.43 * size;
  const foot = 0.34 + block;
  // What is left between the trim on the block and the capital. At a height of 1.35 the block
  // takes 0.675, foot is 1.015 and the shaft 0.215; the height must exceed 0.92 or nothing
  // remains. The shaft runs 0.02 into the capital.
  const shaft = high - foot - 0.12;
  const marble = { m: MARBLE };
  // Either footing ends at 0.24, the height from which the block and its ornaments are measured.
  const parts = inBasin
    ? [boxAt(size + 0.06, 0.24, size + 0.06, MONUMENT_TRIM, 0, 0.12, 0, marble)]
    : [
        boxAt(size + 0.36, 0.14, size + 0.36, MONUMENT_BASE, 0, 0.07, 0, { m: STONE }),
        boxAt(size + 0.18, 0.1, size + 0.18, MONUMENT_TRIM, 0, 0.19, 0, marble),
      ];
  parts.push(
    boxAt(size, block, size, MONUMENT_MARBLE, 0, 0.24 + block / 2, 0, marble),
    boxAt(size + 0.14, 0.04, size + 0.14, MONUMENT_BRONZE, 0, 0.24 + block, 0),
    boxAt(size + 0.2, 0.1, size + 0.2, MONUMENT_TRIM, 0, 0.29 + block, 0, marble),
    drumAt(drum + 0.1, drum + 0.14, 0.1, 16, MONUMENT_TRIM, 0, foot + 0.05, 0, marble),
    drumAt(drum, drum, shaft, 16, MONUMENT_COLUMN, 0, foot + shaft / 2, 0, marble),
    ...[foot + 0.14, foot + shaft - 0.05].map((y) =>
      drumAt(drum + 0.025, drum + 0.025, 0.03, 16, MONUMENT_GOLD, 0, y, 0),
    ),
    drumAt(drum + 0.14, drum + 0.06, 0.14, 16, MONUMENT_TRIM, 0, high - 0.07, 0, marble),
    ...placeParts(laurelWreath(0.17, level >= 10), { x: drum + 0.02, y: foot + 0.1 + shaft / 2 }),
  );
  for (let k = 0; k < 4; k++) {
    const face = [
      ...placeParts(reliefPanel(0.64 * size, 0.62 * block), { y: 0.24 + 0.46 * block }),
      ...placeParts(plinthEmblem(0.6 * size), { y: 0.24 + 0.88 * block }),
    ];
    // Turned by 45 degrees before it goes to a diagonal place, so that its sides end up parallel
    // to the block again.
    const corner = [boxAt(0.1, block, 0.1, MONUMENT_COLUMN, 0, 0.24 + block / 2, 0, marble)];
    parts.push(
      ...ringSet(face, k * RIGHT_ANGLE, size / 2, 0),
      ...ringSet(
        placeParts(corner, { ry: Math.PI / 4 }),
        Math.PI / 4 + k * RIGHT_ANGLE,
        (size / 2) * Math.SQRT2 - 0.02,
        0,
      ),
    );
  }
  return parts;
}

/** A festoon of cloth under a golden diamond. */
const plinthEmblem = (size: number): BufferGeometry[] => [
  boxAt(0.03, 0.035, size, MONUMENT_CLOTH, 0.015, 0, 0, { m: CLOTH }),
  ...SIDES.map((side) => boxAt(0.03, 0.1, 0.05, MONUMENT_CLOTH, 0.015, -0.04, (side * size) / 2, { m: CLOTH })),
  diamond(0.08, MONUMENT_GOLD, 0.035, 0),
];

/** Two in front, at level 7 also two behind; all look along +x. */
function trophies(level: number, top: number): BufferGeometry[] {
  // The rear places lie within the arc of the colonnade, which runs from 126 to 234 degrees and
  // stands from level 8, so they are filled at level 7 alone.
  const angles = level === 5 ? [] : level === 7 ? [45, -45, 135, -135] : [45, -45];
  return angles.flatMap((degrees, k) => {
    const angle = (degrees * Math.PI) / 180;
    // A front stand faces outwards. A rear one is turned inwards instead, so at 135 degrees it
    // looks along (0.71, -0.71) in x and z and still has +x in its direction.
    const back = Math.abs(degrees) > 90;
    return placeParts(trophyStand(k, level >= 7), {
      x: 1.72 * Math.cos(angle),
      y: top,
      z: 1.72 * Math.sin(angle),
      s: 0.92,
      ry: back ? Math.PI - angle : -angle,
    });
  });
}
