/*
 * Builds the props of a burning land from coloured primitives, and a lava river that follows a
 * line of spots. A builder gathers its parts and joins them into one geometry; what must burn is
 * joined apart as the glow, which is drawn at full brightness. Most shapes take sizes and places
 * from the rng they are handed, in a fixed sequence, so one draw more or less changes everything
 * drawn after it. The river returns banks, surface and embers separately, and writes its surface
 * vertex by vertex so that it carries texture coordinates.
 */
import { BufferAttribute, BufferGeometry } from 'three';
import { boxAt, coneAt, drumAt } from '../../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../../art/models/detail';
import { joinParts, RIGHT_ANGLE } from '../../../../art/models/kit';
import {
  boulderPart,
  chainParts,
  faceted,
  nothing,
  onBothSides,
  type Parts,
  type PropRecord,
  placeGeometry,
  propRecord,
  type Random,
  rockAt,
  rubbleRing,
  sphereAt,
  torusPart,
} from './parts';

/** The fire lands: basalt and lava, a forge for hands larger than ours, and the skull of a wyrm. */

const { SOIL, STONE } = DETAIL_MAT;

/**
 * Gives 4 to 8 columns. The first stands at the middle and the rest 0.5 to 1.4 away, so the
 * cluster has a core however the draws fall.
 */
export function basaltColumns(rng: Random): BufferGeometry {
  const parts: Parts = [];
  const count = 4 + Math.floor(5 * rng());
  for (let i = 0; i < count; i++) {
    const height = 0.8 + 3.2 * rng();
    const angle = 2 * Math.PI * rng();
    const away = i === 0 ? 0 : 0.5 + 0.9 * rng();
    const [x, z] = [away * Math.cos(angle), away * Math.sin(angle)];
    parts.push(drumAt(0.45, 0.5, height, 6, 0x2e2a2a, x, height / 2, z));
    parts.push(drumAt(0.42, 0.45, 0.06, 6, 0x4a403c, x, height + 0.03, z));
  }
  return faceted(parts);
}

/**
 * The three glowing discs are centred at 0.03, 0.05 and 0.07 and are equally thick, so each
 * smaller, brighter one shows 0.02 above the one below. At one height their faces would flicker.
 */
export const lavaPool = (size: number): PropRecord =>
  propRecord(
    joinParts([
      torusPart([size, 0.35, 5, 16], 0x241a18, { y: 0.06, rx: RIGHT_ANGLE, sz: 0.6 }),
      rockAt(0.45, 0x2a2220, 0.9 * size, 0.1, 0.4 * size, { sy: 0.6 }),
    ]),
    size + 0.3,
    0.3,
    joinParts([
      drumAt(size, size, 0.04, 16, 0xff5a10, 0, 0.03, 0),
      drumAt(0.62 * size, 0.62 * size, 0.04, 14, 0xffa030, 0.1 * size, 0.05, 0),
      drumAt(0.28 * size, 0.28 * size, 0.04, 10, 0xffe080, -0.15 * size, 0.07, 0.1 * size),
    ]),
  );

/** A vent: a chimney of slag, burnt bright inside. */
export const fireTallProp = (): BufferGeometry =>
  faceted([
    drumAt(0.34, 0.58, 0.9, 7, 0x2a2220, 0, 0.45, 0),
    drumAt(0.24, 0.36, 0.6, 6, 0x3a2e2a, 0.05, 1.12, 0, { ry: 0.6, rz: -0.06 }),
    drumAt(0.26, 0.22, 0.2, 6, 0x241c1a, 0.08, 1.5, 0, { ry: 0.2 }),
    drumAt(0.17, 0.17, 0.05, 6, 0xff7a2a, 0.08, 1.6, 0),
    coneAt(0.12, 0.5, 4, 0x3a2e2a, -0.25, 0.95, 0.2, { rz: 0.25 }),
    coneAt(0.1, 0.4, 4, 0x332824, 0.2, 0.95, -0.3, { rx: -0.3 }),
    rockAt(0.22, 0x2a2220, 0.42, 0.1, 0.3),
    rockAt(0.16, 0x3a302c, -0.42, 0.08, -0.25),
    boxAt(0.05, 0.55, 0.07, 0xff6a1a, 0.4, 0.42, 0.05, { rz: 0.24 }),
    boxAt(0.05, 0.4, 0.06, 0xff8a30, 0.08, 0.5, 0.44, { rx: -0.24 }),
  ]);

export function wyrmSkull(rng: Random): PropRecord {
  const [bone, dark, teeth] = [0x9a8a76, 0x4a3e34, 0xe0d4b8];
  const parts: Parts = [
    sphereAt(2.6, 10, 7, bone, 0, 2, 0, { sx: 1.25, sy: 0.9, sz: 0.95 }),
    boxAt(5.2, 1.8, 2.6, bone, 3.7, 1.6, 0, { rz: -0.08 }),
    boxAt(1.5, 1.4, 2.2, bone, 6.4, 1.25, 0),
    ...onBothSides((e) => boxAt(2.3, 0.6, 1, dark, 1.8, 3.1, 1.25 * e, { ry: -0.2 * e })),
    ...onBothSides((e) => sphereAt(0.72, 7, 5, 0x1a1210, 2.1, 2.55, 1.3 * e)),
    boxAt(5.6, 0.8, 2.3, bone, 3.2, 0.25, 0, { rz: 0.1, ry: 0.08 }),
    sphereAt(1.2, 6, 4, dark, 6.8, 1.3, 0, { sx: 0.5, sy: 0.4 }),
  ];
  for (const e of [1, -1]) {
    parts.push(coneAt(0.75, 3.4, 7, bone, -1.4, 3.4, 1.6 * e, { rz: 1.15, rx: 0.35 * e }));
    parts.push(coneAt(0.5, 2.6, 6, dark, -3.8, 4.4, 2.1 * e, { rz: 0.4, rx: 0.3 * e }));
    // The two rows interlock because their start and spacing differ: these point down at x 2,
    // 2.75, 3.5 and on, the next row points up at 1.6, 2.4, 3.2 and on.
    for (let i = 0; i < 6; i++) parts.push(coneAt(0.16, 0.6, 4, teeth, 2 + 0.75 * i, 0.55, 1.05 * e, { rx: Math.PI }));
    for (let i = 0; i < 5; i++) parts.push(coneAt(0.14, 0.5, 4, teeth, 1.6 + 0.8 * i, 0.85, 0.95 * e));
  }
  // Only the skull is sunk and tilted. The rubble joins afterwards, so it stays level on the
  // ground.
  const g = joinParts([placeGeometry(joinParts(parts), { y: -0.5, rz: 0.06 }), ...rubbleRing(rng, 8, 5.4, 0x2e2624)]);
  // The glow does not pass through the skull's placement, so it is written in final coordinates:
  // the eye lights sit at y 2.05, the sockets' 2.55 less the drop of 0.5. Change that drop and
  // these numbers must follow.
  const glow = joinParts([
    ...onBothSides((e) => sphereAt(0.32, 6, 4, 0xff7a1a, 2.45, 2.05, 1.3 * e)),
    sphereAt(0.5, 6, 4, 0xff5a10, 4.4, 0.6, 0, { sy: 0.3 }),
  ]);
  return propRecord(g, 6.8, 5.2, glow);
}

export function giantAnvil(rng: Random): PropRecord {
  const iron = 0x34343c;
  // Built round the middle of its head, so that one placement moves head and handle together. The
  // y of 0.9 used below is half the head's height of 1.8, which rests it on the ground.
  const hammer = joinParts([
    boxAt(2.6, 1.8, 1.8, iron, 0, 0, 0),
    drumAt(0.32, 0.32, 7, 6, 0x3a2a1a, 4.6, 0, 0, { rz: RIGHT_ANGLE }),
  ]);
  const g = joinParts([
    boxAt(4.6, 2.6, 3.4, 0x24242a, 0, 1.3, 0, { m: STONE }),
    boxAt(3, 1.6, 2.2, iron, 0, 3.3, 0),
    boxAt(8.6, 1.8, 3.6, iron, 0, 4.9, 0),
    coneAt(1.6, 4, 7, iron, 6.2, 4.9, 0, { rz: -RIGHT_ANGLE }),
    boxAt(1, 0.5, 3.2, 0x4a4a54, -3.6, 5.9, 0),
    placeGeometry(hammer, { x: -5.2, y: 0.9, z: 4.2, ry: 0.5 }),
    drumAt(2, 2.4, 0.8, 9, 0x2a2220, 4.5, 0.4, -4.2),
    ...chainParts(-4.2, 4.6, -1.6, -7.6, 0.2, -3.2, 0x4a4a52, 0.6),
    ...rubbleRing(rng, 6, 6.5, 0x2e2624),
  ]);
  const glow = joinParts([
    boxAt(1.8, 0.45, 0.9, 0xffa030, 0.4, 6.05, 0),
    boxAt(1, 0.3, 0.6, 0xffe080, 0.4, 6.3, 0),
    sphereAt(1.6, 8, 5, 0xff5a10, 4.5, 0.75, -4.2, { sy: 0.35 }),
    sphereAt(0.9, 6, 4, 0xffb040, 4.2, 0.95, -4, { sy: 0.4 }),
  ]);
  return propRecord(g, 7.2, 6.4, glow);
}

export function volcano(rng: Random): PropRecord {
  const parts: Parts = [
    drumAt(3, 12, 13, 11, 0x2a2220, 0, 6.5, 0, { m: SOIL }),
    torusPart([3, 0.7, 5, 11], 0x1e1816, { y: 13, rx: RIGHT_ANGLE }),
  ];
  // Side cones stand 72 degrees apart plus a draw of at most 1 radian, about 57 degrees, so they
  // keep their order round the mountain. Their centre stays at y 3: one of height 6 just meets the
  // ground, one of height 9 reaches 1.5 below it.
  for (let i = 0; i < 5; i++) {
    const angle = (2 * Math.PI * i) / 5 + rng();
    const height = 6 + 3 * rng();
    parts.push(coneAt(4, height, 6, 0x241e1c, 9 * Math.cos(angle), 3, 9 * Math.sin(angle), { ry: angle }));
  }
  const glow: Parts = [
    drumAt(2.6, 2.6, 0.12, 11, 0xff7a20, 0, 12.85, 0),
    drumAt(1.4, 1.4, 0.12, 9, 0xffd060, 0.4, 12.95, 0),
  ];
  for (let i = 0; i < 6; i++) {
    const angle = (2 * Math.PI * i) / 6 + 0.5 * rng();
    const length = 5 + 4 * rng();
    const color = i % 2 === 1 ? 0xff5a10 : 0xff8a20;
    // Follows the mountain's side, which widens by 9 over a height of 13. With length 5 the middle
    // is at x 5.17, y 10.3, where the wall's radius is about 4.87, so the stream lies just outside
    // it.
    const at = [3.4 + (4.6 * length) / 13, 13 - length / 2 - 0.2, 0] as const;
    // The tilt of 0.615 is close to the wall's own slope, atan(9 / 13) or 0.606. The stream is
    // laid along +x first and then swung round the mountain's axis.
    glow.push(placeGeometry(boxAt(0.38, length, 0.25, color, ...at, { rz: 0.615 }), { ry: angle }));
  }
  return propRecord(faceted(parts), 13, 14, joinParts(glow));
}

// Rivers of lava

type Spot = readonly [x: number, z: number];

/**
 * The surface holds positions and texture coordinates only. The glow is always set but may have no
 * vertices.
 */
interface LavaRiver {
  readonly g: BufferGeometry;
  readonly lava: BufferGeometry;
  readonly glow: BufferGeometry;
}

/** The way across the river at a point: square to the line between its neighbours. */
function acrossAt(points: readonly Spot[], i: number): Spot {
  // At either end the missing neighbour is replaced by the point itself, which leaves the
  // direction of the single segment there.
  const [x, z] = points[i] as Spot;
  const [x1, z1] = points[i - 1] ?? [x, z];
  const [x2, z2] = points[i + 1] ?? [x, z];
  // When both neighbours coincide the length is 0; dividing by 1 instead gives a zero vector
  // rather than NaN.
  const length = Math.hypot(x2 - x1, z2 - z1) || 1;
  return [-(z2 - z1) / length, (x2 - x1) / length];
}

/**
 * An empty list of points throws at the closing stones; a single point gives stones but no lava.
 */
export function lavaRiver(points: readonly Spot[], width: number, rng: Random): LavaRiver {
  const half = width / 2;
  const position: number[] = [];
  const uv: number[] = [];
  const banks: Parts = [];
  const embers: Parts = [];
  let walked = 0;
  for (let i = 0; i + 1 < points.length; i++) {
    const [from, to] = [points[i] as Spot, points[i + 1] as Spot];
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
    // Neighbouring segments ask acrossAt for the same point and get the same corners, so the
    // surface has no gap at a bend.
    const corner = (j: number, side: 1 | -1): void => {
      const [x, z] = points[j] as Spot;
      const [nx, nz] = acrossAt(points, j);
      position.push(x + side * nx * half, 0.05, z + side * nz * half);
      // One texture repeat covers 4 units. The second coordinate continues from the distance
      // already walked, so the pattern does not restart at each spot.
      uv.push(side === 1 ? 0 : width / 4, (j === i ? walked : walked + length) / 4);
    };
    // This order winds both triangles counter-clockwise seen from above, so their front faces look
    // up.
    corner(i, 1);
    corner(i + 1, 1);
    corner(i, -1);
    corner(i, -1);
    corner(i + 1, 1);
    corner(i + 1, -1);
    const [dx, dz] = [(to[0] - from[0]) / (length || 1), (to[1] - from[1]) / (length || 1)];
    // Steps restart at each spot: a segment of 4 gets pairs of stones at 0, 1.6 and 3.2. Two equal
    // spots give length 0 and no stones.
    for (let s = 0; s < length; s += 1.6) {
      const [x, z] = [from[0] + dx * s, from[1] + dz * s];
      for (const side of [1, -1]) {
        const away = side * (half + 0.3 + 0.6 * rng());
        const color = rng() < 0.5 ? 0x2a2220 : 0x3a302c;
        const size = 0.6 + 0.7 * rng();
        const turn = { sx: size, sy: size * (0.6 + 0.4 * rng()), sz: size, ry: 6 * rng() };
        banks.push(boulderPart(color, { x: x - dz * away, z: z + dx * away, ...turn }));
      }
      if (rng() < 0.25) {
        // At most 0.3 of the width to either side, so embers are centred well within the lava.
        const away = (rng() - 0.5) * 0.6 * width;
        embers.push(sphereAt(0.35, 5, 3, 0xffd060, x - dz * away, 0.07, z + dx * away, { sy: 0.2 }));
      }
    }
    walked += length;
  }
  // Stones close both ends.
  for (const i of [0, points.length - 1]) {
    const [x, z] = points[i] as Spot;
    const [nx, nz] = acrossAt(points, i);
    for (let away = -half; away <= half; away += 0.8) {
      const s = 0.9 + 0.6 * rng();
      banks.push(boulderPart(0x2a2220, { x: x + nx * away, z: z + nz * away, s, ry: 6 * rng() }));
    }
  }
  const lava = new BufferGeometry();
  lava.setAttribute('position', new BufferAttribute(new Float32Array(position), 3));
  lava.setAttribute('uv', new BufferAttribute(new Float32Array(uv), 2));
  // Embers come by chance, one step in four on average, so a short river may have none.
  return { g: joinParts(banks), lava, glow: embers.length > 0 ? joinParts(embers) : nothing() };
}
