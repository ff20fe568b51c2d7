/*
 * Builds the meshes of free-standing town scenery: building sites, ruins, stalls, bridges, wall
 * towers, old stones and a boss arena. A builder collects small coloured primitives in local
 * coordinates, with y as height, and joins them into one BufferGeometry for the caller to place.
 * Parts are set by centre, so a piece standing on the ground has y at half its height, and
 * neighbours overlap a little to leave no gaps. Variation comes from loop indices and fixed
 * tables. Some builders depend on each other's numbers: the foundation on the scaffold's width,
 * the awning on the bare stall, the arena on its claws.
 */
import { type BufferGeometry, IcosahedronGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexScale,
  joinParts,
  type Parts,
  placeParts,
  RIGHT_ANGLE,
  rodBetween,
  SIDES,
  spherePrim,
} from '../kit';
import { shadeByHeight } from '../vertexkit';
import { BRASS_COLOR, hashPair, jitterColor, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit } from './kit/openings';
import { cylinderAt } from './kit/solids';
import { corbelRing, merlonRing } from './kit/walls';
import { ringSet, WALL_CAP, WALL_FILL } from './wall';
import { PROP_STONE } from './wallruin';

/** What stands about the town without being a building. */

const { CLOTH, COBBLE, FIELD, GLASS, LOG, MARBLE, PLANK, STONE, TILE } = DETAIL_MAT;

// Building sites

function siteFoundation(large: boolean): Parts {
  // Must stay equal to the width in constructionSite, or the foundation no longer sits inside the
  // scaffold poles.
  const w = large ? 7.6 : 5.2;
  const q = w / 2;
  // The slab is 0.5 high, so the lower planks span 0.5 to 0.8 and the upper ones 0.8 to 1.1;
  // changing one height means moving what rests on it.
  return [
    boxAt(0.7 * w, 0.5, 0.7 * w, 0x9b9282, 0, 0.25, 0, { m: STONE }),
    boxAt(1.4, 0.3, 0.6, 0xb88a52, 0.4 * q, 0.65, -0.3 * q, { m: PLANK }),
    boxAt(1.2, 0.3, 0.6, 0xa87c46, 0.35 * q, 0.95, -0.25 * q, { ry: 0.3, m: PLANK }),
    boxAt(0.7, 0.6, 0.7, 0xaaa294, -0.35 * q, 0.8, 0.3 * q, { m: STONE }),
  ];
}

/** Scaffold with a crane, over a bare foundation or around what stands already. */
export function constructionSite(large = false, materials = false): BufferGeometry {
  // Poles stand at plus and minus q, half the width, so the small site has them at 2.6 and the
  // large one at 3.8. With materials false the middle stays empty, leaving room for a building
  // inside.
  const w = large ? 7.6 : 5.2;
  const h = large ? 8 : 5.6;
  const q = w / 2;
  const wood = 0xb08850;
  const parts = materials ? siteFoundation(large) : [];
  for (const x of SIDES) for (const z of SIDES) parts.push(drumAt(0.07, 0.07, h, 5, wood, x * q, h / 2, z * q));
  // Two rounds of walkway, at 1.96 and 3.92 on the small site, where h is 5.6.
  for (const y of [0.35 * h, 0.7 * h]) {
    for (const side of SIDES) {
      parts.push(
        boxAt(w, 0.08, 0.35, 0xc9a26a, 0, y, side * q, { m: LOG }),
        boxAt(0.35, 0.08, w, 0xc9a26a, side * q, y, 0, { m: LOG }),
      );
    }
  }
  // One brace on each of the two z faces, climbing to the upper walkway. Multiplying x by side as
  // well makes the two lean opposite ways.
  for (const side of SIDES) {
    parts.push(rodBetween([-q * side, 0, q * side], [q * side, 0.7 * h, q * side], 0.05, wood));
  }
  // The crane extends the corner pole at (q, q) from h up to 1.5 h. Its jib runs back from there
  // by 0.6 w, and rope and load share x = q - 0.55 w, just inside the jib's end; on the small site
  // that is -0.26. The rope is 1.2 long and the load is centred 1.3 below the jib, so the two
  // touch.
  parts.push(
    drumAt(0.07, 0.07, 0.5 * h, 5, wood, q, 1.25 * h, q),
    boxAt(0.6 * w, 0.1, 0.1, wood, q - 0.3 * w, 1.5 * h, q),
    rodBetween([q, 1.25 * h, q], [q - 0.3 * w, 1.5 * h, q], 0.035, wood),
    drumAt(0.015, 0.015, 1.2, 4, 0x333333, q - 0.55 * w, 1.5 * h - 0.6, q),
    boxAt(0.3, 0.22, 0.3, 0xaaa294, q - 0.55 * w, 1.5 * h - 1.3, q, { m: STONE }),
  );
  return joinParts(parts);
}

// Land

/** Without a tint the crystals are purple; a grey tint lets the colour of an instance show. */
export function crystalCluster(tint?: number): BufferGeometry {
  // The test is against undefined, not falsiness, so a black tint of 0 still counts as a tint. The
  // zero defaults only satisfy the type of a mapped array; both branches supply four colours.
  const [a = 0, b = 0, c = 0, d = 0] =
    tint === undefined
      ? [0xb05ae0, 0xd884ff, 0x8a3ac8, 0xc070f0]
      : [1, 1.25, 0.8, 1.15].map((factor) => hexScale(tint, factor));
  // The crystals are joined before shading, so shadeByHeight works on the cluster as one geometry
  // instead of on separate crystals.
  return shadeByHeight(
    joinParts([
      coneAt(0.32, 1.9, 5, a, 0, 0.95, 0),
      coneAt(0.22, 1.2, 5, b, 0.38, 0.5, 0.1, { rz: -0.45 }),
      coneAt(0.2, 1, 5, c, -0.3, 0.42, -0.15, { rz: 0.5, rx: 0.2 }),
      coneAt(0.12, 0.6, 5, d, 0.08, 0.3, -0.34, { rx: -0.5 }),
      coloredMesh(new IcosahedronGeometry(0.35), 0x3a2a3a, { y: 0.1, sy: 0.5 }),
    ]),
    0.3,
    0.6,
    0.72,
  );
}

/**
 * Columns are x, z, height, length and turn about y. A turn of RIGHT_ANGLE makes the wall run
 * along z.
 */
const RUINS = [
  [-4, -5, 3.2, 8, 0],
  [4.5, -5, 1.6, 4, 0],
  [-6, 0, 2.4, 6, RIGHT_ANGLE],
  [-6, 5.5, 1.2, 3, RIGHT_ANGLE],
  [6, 2, 2.8, 5, RIGHT_ANGLE],
  [0, 6, 1.8, 7, 0],
] as const;

/**
 * Columns are x, z and size.
 */
const RUIN_BLOCKS = [
  [2, -3, 0.8],
  [-2.5, 2.5, 0.6],
  [1, 3.5, 0.9],
  [-4.5, -2.5, 0.7],
  [7.5, -1.5, 0.6],
  [3.2, -7.5, 0.8],
] as const;

export function ruinWalls(): BufferGeometry {
  const [stone, dark] = [0x857e90, 0x625c70];
  const parts: Parts = [];
  for (const [x, z, high, long, ry] of RUINS) {
    parts.push(boxAt(long, high, 0.9, stone, x, high / 2, z, { ry, m: FIELD }));
    // Loose stones along the top, 1.4 apart, starting 0.5 in from one end. A wall 8 long gets six,
    // from -3.5 to 3.5; one 3 long gets two, at -1 and 0.4. The limit keeps a stone from hanging
    // over the far end by 0.1 or more.
    for (let along = -long / 2 + 0.5; along < long / 2 - 0.2; along += 1.4) {
      // Follows the wall's own turn: rotating about y by ry takes the local x axis to (cos, -sin)
      // in x and z, hence the minus. The height sinks each stone 0.03 into the wall.
      const spot = [x + Math.cos(ry) * along, high + 0.22, z - Math.sin(ry) * along] as const;
      parts.push(boxAt(0.6, 0.5, 0.95, dark, ...spot, { ry, m: FIELD }));
    }
  }
  // A broken round tower and a fire bowl. The dark box has no material detail and is centred on
  // the tower's face, about 2.18 from its axis where the radius is also about 2.18, so half is
  // buried and the rest reads as an opening. The green cone starts at 0.57, just under the bowl's
  // rim at 0.6.
  parts.push(
    drumAt(2, 2.3, 6.5, 9, stone, 5.5, 3.25, -5, { m: FIELD }),
    drumAt(2.15, 2.15, 0.4, 9, dark, 5.5, 6.3, -5, { m: FIELD }),
    boxAt(1.4, 1.1, 0.7, stone, 6.7, 6.9, -4.4, { ry: 0.5, m: FIELD }),
    boxAt(1, 0.7, 0.7, dark, 4.6, 6.7, -6.3, { ry: 0.3, m: FIELD }),
    boxAt(0.5, 1.1, 0.5, 0x1a1a22, 3.4, 2.5, -4.4),
    drumAt(0.6, 0.45, 0.6, 8, 0x2a2a2a, -1, 0.3, -1, { m: STONE }),
    coneAt(0.45, 0.9, 6, 0x4aff9a, -1, 1.02, -1),
  );
  for (const [x, z, s] of RUIN_BLOCKS) {
    // The centre is at 0.3 s while half the height is 0.35 s, so fallen blocks sit slightly in the
    // ground. Using x + z as the angle varies them without random numbers.
    parts.push(boxAt(s, 0.7 * s, 1.2 * s, stone, x, 0.3 * s, z, { ry: x + z, rz: 0.08, m: FIELD }));
  }
  return joinParts(parts);
}

/** A monster's den with two eyes in the dark. */
export function lairMound(): BufferGeometry {
  // The den faces +z: the dark disc is tilted into the front of the mound and the eyes sit in
  // front of its upper part.
  const parts = [
    coloredMesh(new IcosahedronGeometry(1, 1), 0x4a3a30, { sy: 0.55, m: FIELD }),
    coloredMesh(new IcosahedronGeometry(0.6, 1), 0x5a4636, { x: 0.45, y: 0.35, z: -0.3, sy: 0.8, m: FIELD }),
    coloredMesh(cylinderPrim(0.34, 0.4, 0.2, 9), 0x120a08, { y: 0.32, z: 0.78, rx: 1.2 }),
    coloredMesh(new OctahedronGeometry(0.14), 0xff3020, { x: -0.12, y: 0.62, z: 0.72 }),
    coloredMesh(new OctahedronGeometry(0.14), 0xff3020, { x: 0.14, y: 0.62, z: 0.72 }),
  ];
  for (let k = 0; k < 7; k++) {
    // The start of 0.3 matters: spikes 1 and 2 land at about 1.20 and 2.09 radians, on either side
    // of the mouth at 1.57. Another start could put a spike in front of the eyes.
    const angle = 0.3 + (k / 7) * Math.PI * 2;
    const [x, z] = [0.82 * Math.cos(angle), 0.82 * Math.sin(angle)];
    // Splitting the tilt by sine and cosine makes the tips lean outward from the mound's middle.
    const lean = { rx: 0.5 * Math.sin(angle), rz: -0.5 * Math.cos(angle) };
    parts.push(coneAt(0.09, 0.75, 6, 0xe8dcc0, x, 0.4, z, lean));
  }
  return joinParts(parts);
}

// Stalls and boards

const stripes = (count: number, long: number, colors: readonly [number, number], x: number, y: number): Parts =>
  Array.from({ length: count }, (_, k) => {
    const color = colors[k % 2 ? 1 : 0];
    // Strips are as wide as their spacing, 0.42, so they meet without gaps, and they are centred
    // on z = 0: six strips run from -1.05 to 1.05. The tilt lowers the +x edge, which is the
    // customers' side.
    return boxAt(long, 0.08, 0.42, color, x, y, (k - (count - 1) / 2) * 0.42, { rz: -0.18, m: CLOTH });
  });

export function marketStall(): BufferGeometry {
  // The counter top ends at 0.93 and the goods are placed to rest there. The keeper, made of a
  // drum, a ball and a two-piece hat, stands behind it at x = -0.85.
  const parts = [
    boxAt(1, 0.85, 2.2, 0x8a5a32, 0, 0.425, 0, { m: PLANK }),
    boxAt(1.1, 0.08, 2.3, 0xb07a44, 0, 0.89, 0, { m: PLANK }),
    boxAt(0.35, 0.35, 0.35, 0x6a3a1a, 0.1, 1.1, -0.6, { m: PLANK }),
    coloredMesh(new OctahedronGeometry(0.14), 0xb58cff, { x: 0.15, y: 1.14, z: 0.55, sy: 1.6 }),
    drumAt(0.12, 0.12, 0.16, 9, 0xffd23a, 0.25, 1.01, 0.1),
    drumAt(0.3, 0.38, 1, 9, 0x2f4a7a, -0.85, 0.5 + 0.4, 0, { m: CLOTH }),
    ballAt(0.26, 0xe8c39a, -0.85, 1.62, 0),
    drumAt(0.36, 0.36, 0.05, 10, 0x3a2a1a, -0.85, 1.8, 0),
    drumAt(0.16, 0.22, 0.24, 10, 0x3a2a1a, -0.85, 1.92, 0),
    ...stripes(6, 2.1, [0xf2e6c8, 0xc0392b], -0.4, 2.62),
  ];
  for (const x of [0.5, -1.3]) {
    for (const z of [-1.1, 1.1]) parts.push(drumAt(0.05, 0.06, 2.6, 6, 0x5a3a22, x, 1.3, z));
  }
  return joinParts(parts);
}

/** A stall to let; the coloured awning comes and goes with the tenant. */
export function bazaarStall(): BufferGeometry {
  // The counter top ends at 0.87, where the goods in stallAwning have their undersides, and the
  // linen lies just below the awning's strips. Moving either here means moving stallAwning too.
  const parts = [
    boxAt(0.9, 0.8, 2, 0x86582f, 0, 0.4, 0, { m: PLANK }),
    boxAt(1, 0.07, 2.1, 0xa9764a, 0, 0.835, 0, { m: PLANK }),
    boxAt(0.08, 0.08, 2, 0x5a3a22, 0.5, 2.18, 0),
    boxAt(0.08, 0.08, 2, 0x5a3a22, -0.95, 2.45, 0),
    // Plain linen, right under the tenant's colours, and what the last one left
    boxAt(1.84, 0.03, 2.04, 0xcdbd98, -0.22, 2.33, 0, { rz: -0.18, m: CLOTH }),
    ...[-0.98, 0.98].map((z) => boxAt(1.7, 0.16, 0.025, 0xb9a67e, -0.22, 2.25, z, { rz: -0.18, m: CLOTH })),
    boxAt(0.42, 0.4, 0.42, 0x9a6c3c, -0.75, 0.2, 0.6, { ry: 0.3, m: PLANK }),
    boxAt(0.34, 0.3, 0.34, 0xb07f48, -0.7, 0.55, 0.58, { ry: 0.9, m: PLANK }),
    drumAt(0.17, 0.21, 0.34, 8, 0xbfa577, -0.72, 0.17, -0.2, { m: CLOTH }),
    boxAt(0.5, 0.05, 1.9, 0x6e4a2a, -0.15, 0.3, 0, { m: PLANK }),
  ];
  // The rear posts are 0.27 taller, which matches the cloth's slope of 0.18 radians over the 1.45
  // between the rows.
  for (const [x, high] of [
    [0.5, 2.2],
    [-0.95, 2.47],
  ] as const) {
    for (const z of [-0.95, 0.95]) parts.push(drumAt(0.045, 0.055, high, 6, 0x5a3a22, x, high / 2, z));
  }
  return joinParts(parts);
}

/** White, so that the tenant's colour tints it. */
export const stallAwning = (): BufferGeometry =>
  joinParts([
    ...stripes(5, 1.9, [0xffffff, 0xb8b8b8], -0.2, 2.42),
    boxAt(0.3, 0.22, 0.3, 0xffffff, 0.1, 0.98, -0.5),
    drumAt(0.1, 0.12, 0.22, 9, 0xe0e0e0, 0.2, 0.98, 0.1),
    coloredMesh(new OctahedronGeometry(0.13), 0xffffff, { x: 0.15, y: 1.06, z: 0.6, sy: 1.5 }),
  ]);

/**
 * Columns are centre height, z, width, height and colour.
 */
const NOTICES = [
  [2.1, -0.75, 0.42, 0.55, 0xf2e6c8],
  [1.95, 0, 0.5, 0.4, 0xe8d8a8],
  [2.15, 0.7, 0.4, 0.5, 0xf2e6c8],
  [1.4, -0.45, 0.45, 0.45, 0xe8d8a8],
  [1.45, 0.45, 0.5, 0.42, 0xf5d0a0],
] as const;

export function noticeBoard(): BufferGeometry {
  const parts = [
    boxAt(0.14, 1.5, 2.5, 0x8a5a32, 0, 1.75, 0, { m: PLANK }),
    boxAt(0.2, 0.12, 2.6, 0x6a3a1a, 0, 2.55, 0, { m: PLANK }),
    boxAt(0.2, 0.12, 2.6, 0x6a3a1a, 0, 0.98, 0, { m: PLANK }),
  ];
  // The sign serves two axes: it picks a post along z and a roof slab along x. Tilting by -0.45
  // times the sign makes both slabs fall away from the ridge.
  for (const z of SIDES) {
    parts.push(
      drumAt(0.09, 0.11, 2.9, 7, 0x5a3a22, 0, 1.45, 1.15 * z),
      boxAt(0.9, 0.08, 3, 0x7a3a2a, 0.36 * z, 2.92, 0, { rz: -0.45 * z, m: TILE }),
    );
  }
  // Sheets tilt from -0.06 to 0.06 radians by index, the third hanging straight. Their backs are
  // at x = 0.075, 0.005 clear of the board's face at 0.07, which avoids flicker between coplanar
  // faces. The pin goes 0.06 below the upper edge.
  NOTICES.forEach(([y, z, w, h, color], i) => {
    parts.push(
      boxAt(0.02, h, w, color, 0.085, y, z, { rx: (i - 2) * 0.03 }),
      ballAt(0.03, 0xc0392b, 0.1, y + h / 2 - 0.06, z),
    );
  });
  return joinParts(parts);
}

// Towers and bridges

export function keepTower(flag = false): BufferGeometry {
  // The arrow slits are thin dark boxes centred on the faces at 1.3, so they stand out by 0.02;
  // they appear on the +x and +z faces only.
  const parts = [
    boxAt(3, 0.6, 3, 0x46444e, 0, 0.3, 0, { m: STONE }),
    boxAt(2.6, 4.4, 2.6, 0x55535e, 0, 2.5, 0, { m: STONE }),
    boxAt(2.9, 0.3, 2.9, 0x4a4854, 0, 4.85, 0, { m: STONE }),
    boxAt(0.04, 0.9, 0.18, 0x1a1a22, 1.3, 3.2, 0),
    boxAt(0.18, 0.9, 0.04, 0x1a1a22, 0, 3.2, 1.3),
  ];
  for (const x of [-1.1, 0, 1.1]) {
    for (const z of [-1.1, 0, 1.1]) {
      // Skipping the middle of the three by three grid leaves eight merlons and a free spot for
      // the flagpole.
      if (x || z) parts.push(boxAt(0.7, 0.6, 0.7, 0x55535e, x, 5.2, z, { m: STONE }));
    }
  }
  // The pole spans 5.0 to 7.4, starting on top of the cornice, and the cloth begins at z = 0.05
  // beside it.
  if (flag) {
    parts.push(
      drumAt(0.05, 0.06, 2.4, 6, 0x2a2a30, 0, 6.2, 0),
      boxAt(0.04, 0.8, 1.1, 0x6a3a8a, 0, 6.8, 0.6, { m: CLOTH }),
    );
  }
  return joinParts(parts);
}

export function logBridge(length: number): BufferGeometry {
  const parts = [boxAt(length, 0.22, 3.4, 0x8a6a42, 0, 0.42, 0, { m: LOG })];
  // Seams between the logs, raised slightly above the deck at 0.53. For a length of 8 there are
  // 16, from -3.75 to 3.75; a length that is no multiple of 0.5 leaves the remainder at the +x
  // end.
  for (let k = 0; k < Math.floor(length / 0.5); k++) {
    parts.push(boxAt(0.06, 0.05, 3.42, 0x6a4e30, -length / 2 + 0.25 + 0.5 * k, 0.54, 0));
  }
  for (const side of SIDES) {
    parts.push(
      boxAt(length, 0.24, 0.3, 0x5a3e22, 0, 0.22, 1.4 * side, { m: LOG }),
      boxAt(length, 0.1, 0.1, 0x6a4a2a, 0, 1.15, 1.62 * side, { m: LOG }),
    );
    for (let k = 0; k < 5; k++) {
      // Spreads five posts from end to end whatever the length, with the outer centres 0.1 inside
      // the deck. The spacing grows with the bridge: 1.95 for a length of 8.
      const x = (k / 4 - 0.5) * (length - 0.2);
      parts.push(boxAt(0.12, 0.75, 0.12, 0x5a3e22, x, 0.8, 1.62 * side, { m: LOG }));
    }
  }
  return joinParts(parts);
}

/** Lies over the moat before a gate. */
export function plankBridge(length: number): BufferGeometry {
  const parts = [boxAt(length, 0.08, 3.5, 0x8a6a42, 0, 0.12, 0, { m: PLANK })];
  // Rounding down keeps seams on the deck. A length of 4 gives eight, from -1.78 to 1.37.
  for (let k = 0; k < Math.floor(length / 0.45); k++) {
    parts.push(boxAt(0.05, 0.03, 3.5, 0x6a4e30, -length / 2 + 0.22 + 0.45 * k, 0.17, 0));
  }
  for (const side of SIDES) {
    parts.push(
      boxAt(length, 0.16, 0.2, 0x5a3e22, 0, 0.06, 1.55 * side, { m: LOG }),
      boxAt(length, 0.07, 0.07, 0x6a4a2a, 0, 0.55, 1.85 * side, { m: LOG }),
    );
    for (const end of SIDES) {
      // End posts stand exactly at the deck's ends, so half of each reaches past it. They also
      // carry the handrail, which runs outside the deck at z = 1.85.
      const x = (end * length) / 2;
      parts.push(
        drumAt(0.09, 0.11, 0.75, 7, 0x5a3e22, x, 0.375, 1.85 * side),
        ballAt(0.11, 0x4a3420, x, 0.8, 1.85 * side),
      );
    }
  }
  return joinParts(parts);
}

/** Height of `roundTower` at scale 1. */
export const ROUND_TOWER_HEIGHT = 2.2;

/** Stands under every defence on the wall. */
export function roundTower(scale = 1): BufferGeometry {
  // Scale changes height only; the radii stay fixed, so towers of different scale keep the same
  // footprint.
  const high = ROUND_TOWER_HEIGHT * scale;
  // Trim grows half as fast as the tower: at scale 2 the height doubles to 4.4, but bands and
  // merlons become only 1.5 times as tall.
  const k = (1 + scale) / 2;
  const parts = [
    drumAt(1.48, 1.55, high, 16, PROP_STONE, 0, high / 2, 0, { m: STONE }),
    drumAt(1.65, 1.71, 0.34, 16, WALL_FILL, 0, 0.17, 0, { m: FIELD }),
    drumAt(1.51, 1.65, 0.2, 16, WALL_FILL, 0, 0.44, 0, { m: FIELD }),
    drumAt(1.53, 1.53, 0.14 * k, 16, WALL_CAP, 0, 1.44 * scale, 0, { m: STONE }),
    ...corbelRing(1.49, high - 0.3, PROP_STONE, 14),
    drumAt(1.59, 1.51, 0.18 * k, 16, WALL_CAP, 0, high - 0.04, 0, { m: STONE }),
    drumAt(1.41, 1.41, 0.06, 16, 0x8e887c, 0, high + 0.08, 0, { m: COBBLE }),
    ...merlonRing(1.49, high + 0.05, PROP_STONE, 12, { h: 0.36 * k, t: 0.22 }),
  ];
  // Above scale 1.5 there is room for three rows of slits: at scale 2 they sit at 1.15, 2.42 and
  // 3.2. Lower towers get the bottom row alone, since the rows would crowd together.
  const heights = scale > 1.5 ? [1.15, 0.55 * high, high - 1.2] : [1.15];
  for (const y of heights) {
    for (const turn of [-0.55, 0.55]) parts.push(...ringSet(arrowSlit(0.5), Math.PI + turn, 1.52, y));
  }
  return joinParts(parts);
}

/** Marks a tower of the wall that waits for its defence. */
export function sundial(): BufferGeometry {
  // TorusGeometry is built upright in the xy plane, so it is turned flat before it becomes a part.
  // The three-sided cone is laid over to point toward -x and squashed to a thin marker.
  const parts = [
    drumAt(0.78, 0.82, 0.06, 18, 0xd8d0bc, 0, 0.03, 0, { m: MARBLE }),
    coloredMesh(new TorusGeometry(0.62, 0.035, 5, 24).rotateX(RIGHT_ANGLE), BRASS_COLOR, { y: 0.07 }),
    boxAt(0.9, 0.03, 0.08, 0xa89c84, 0, 0.07, 0),
    boxAt(0.9, 0.03, 0.08, 0xa89c84, 0, 0.07, 0, { ry: RIGHT_ANGLE }),
    coloredMesh(conePrim(0.16, 0.32, 3), BRASS_COLOR, { x: -0.52, y: 0.09, rz: RIGHT_ANGLE, sx: 1, sz: 0.25 }),
    ballAt(0.14, 0x9a948a, 0.55, 0.08, -0.7, { m: STONE }),
    ballAt(0.11, 0x8a8478, 0.78, 0.06, -0.45, { m: STONE }),
  ];
  // A stack of three planks, each 0.1 higher and turned 0.25 radians further than the one below.
  for (let k = 0; k < 3; k++) {
    const color = jitterColor(WOOD_COLOR, 3 * k, 0.1);
    parts.push(boxAt(0.9, 0.1, 0.14, color, 0.62, 0.05 + 0.1 * k, 0.62, { ry: 0.25 * k, m: PLANK }));
  }
  return joinParts(parts);
}

// Old stones and the border

export const menhirGeometry = (): BufferGeometry =>
  joinParts([
    drumAt(0.42, 0.62, 3.1, 6, 0x77747c, 0, 1.5, 0, { sz: 0.62, ry: 0.2, m: FIELD }),
    coloredMesh(new IcosahedronGeometry(0.45), 0x6a6870, { y: 3, sy: 0.5, sz: 0.7, m: FIELD }),
  ]);

/**
 * The underside lies at about y = 0, so the placement height is the height of whatever it rests
 * on.
 */
export const lintelGeometry = (length: number): BufferGeometry =>
  joinParts([boxAt(length, 0.55, 0.8, 0x77747c, 0, 0.27, 0, { m: FIELD })]);

/**
 * The coping is 0.02 longer than the wall at either end, so segments set 3.2 apart overlap there
 * instead of showing a seam.
 */
export function borderWallGeometry(): BufferGeometry {
  const parts = [
    boxAt(3.2, 1.3, 0.7, 0x5c5a64, 0, 0.65, 0, { m: FIELD }),
    boxAt(3.24, 0.14, 0.86, 0x6d6a74, 0, 1.36, 0, { m: STONE }),
  ];
  for (const x of [-1.2, 0, 1.2]) parts.push(boxAt(0.6, 0.42, 0.66, 0x5c5a64, x, 1.62, 0, { m: FIELD }));
  return joinParts(parts);
}

/** Length, radius at its head and foot, and how far each piece of a claw leans inward. */
const CLAW = [
  [0.42, 0.46, 0.66, 0.06],
  [0.32, 0.28, 0.46, 0.34],
  [0.34, 0.02, 0.28, 0.72],
] as const;

/** A claw of dark stone that reaches over the altar, toward -x; of a broken one only the stump stands. */
function altarClaw(high: number, broken: boolean): Parts {
  // The glowing strip is on the side facing the altar and spans 0.08 to 0.36 of the height. That
  // lies within the first piece, which reaches 0.42, so it also fits a broken claw.
  const parts = [boxAt(0.1, 0.28 * high, 0.14, 0xd84a2a, -0.56, 0.22 * high, 0, { rz: 0.12, m: GLASS })];
  // The joint where the next piece starts; it moves to the end of each piece as the claw is built.
  let [x, y] = [0, 0];
  for (const [share, head, foot, rz] of broken ? CLAW.slice(0, 1) : CLAW) {
    const long = share * high;
    // A turn of rz takes the upward axis to (-sin, cos), so larger leans reach further toward -x.
    // With high at 3.6 the first piece ends at about (-0.09, 1.51), and the whole claw reaches
    // about 1.28 inward and 3.52 up.
    const [dx, dy] = [-long * Math.sin(rz), long * Math.cos(rz)];
    // Drums are placed by their middle, hence half a step from the joint.
    parts.push(drumAt(head, foot, long, 5, 0x58515c, x + dx / 2, y + dy / 2, 0, { rz, m: STONE }));
    x += dx;
    y += dy;
  }
  // The broken-off part lies almost flat on the outer side, at +x, away from the altar.
  if (broken) parts.push(drumAt(0.26, 0.44, 1.3, 5, 0x4e4853, 1.5, 0.34, 0.5, { rz: 1.45, ry: 0.7, m: STONE }));
  return parts;
}

const KERB_STONES = 34;

/** Where the greatest bosses come down: the kerb is worn and has gaps. */
export function bossArenaGeometry(): BufferGeometry {
  const glow = { m: GLASS };
  // Floor, ring and altar have rising heights of 0.1, 0.14 and 0.3, so the inner pieces show above
  // the floor and no tops coincide.
  const parts = [
    cylinderAt(0, 8.6, 0.1, 0x4d4750, { seg: 27, m: COBBLE }),
    cylinderAt(4.2, 4.45, 0.14, 0x8a3a32, { seg: 32, ...glow }),
    cylinderAt(0, 1.7, 0.3, 0x3c363f, { seg: 8, m: STONE }),
    coloredMesh(spherePrim(0.9, 12, 6), 0xd84a2a, { y: 0.28, sy: 0.2, ...glow }),
  ];
  for (let k = 0; k < KERB_STONES; k++) {
    // One value drives the gap, width, height and tilt of a stone. At 0.6 it is 1.26 wide and
    // level; near 0.25 it is narrower, tilted and sunk deeper.
    const luck = hashPair(k, 3.1);
    if (luck < 0.25) continue;
    const angle = (k / KERB_STONES) * Math.PI * 2;
    const away = 8.3 + 0.9 * hashPair(k, 9.4);
    // Turning by -angle points the stone's x side along the radius; the hash adds a small twist
    // for wear.
    const turn = { ry: -angle + 0.7 * (hashPair(k, 5.7) - 0.5), rz: 0.3 * (luck - 0.6), m: STONE };
    const color = jitterColor(0x6a626c, k, 0.18);
    const wide = 0.9 + 0.6 * luck;
    parts.push(boxAt(0.75, 0.4, wide, color, away * Math.cos(angle), 0.2 * luck, away * Math.sin(angle), turn));
  }
  for (let k = 0; k < 8; k++) {
    const angle = (k / 8) * Math.PI * 2 + 0.2;
    const [x, z] = [Math.cos(angle), Math.sin(angle)];
    // Heights cycle through 3.6, 4.3 and 5.0, and claws 2 and 7 are broken. Turning by -angle aims
    // the claw's -x side at the centre. The glowing bar lies along the radius from 4.45, the outer
    // edge of the ring, to 6.75, just short of the claw's foot.
    parts.push(
      ...placeParts(altarClaw(3.6 + (k % 3) * 0.7, k % 5 === 2), { x: 7.5 * x, z: 7.5 * z, ry: -angle }),
      boxAt(0.14, 0.12, 2.3, 0x8a3a32, 5.6 * x, 0.1, 5.6 * z, { ry: RIGHT_ANGLE - angle, ...glow }),
    );
  }
  return joinParts(parts);
}
