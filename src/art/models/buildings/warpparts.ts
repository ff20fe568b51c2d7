/*
 * Builds the single pieces of the portal: ring blocks, the light inside, pylons, pillars, lamps,
 * plants and the repair scaffold. Pieces are mostly modelled upright at the origin and moved into
 * place in one last placeParts call, while the marks on the ring ask ringPointAt for their spot.
 * The stage arrives as a WarpLook, a level or a flag, which switches stone tones, bronze against
 * gold and dull against glowing runes. Ring pieces measure from PORTAL_FRAME and lamp posts from
 * PILLAR_LAMP and LAMP_STAND, so those constants keep separate pieces aligned.
 */
import { type BufferGeometry, ConeGeometry, ExtrudeGeometry, RingGeometry, Shape } from 'three';
import { DETAIL_MAT, stone } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { GOLD_COLOR, hashPair, IRON_COLOR, jitterColor, mixColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals, taperedBox } from './kit/solids';
import { signBoard } from './kit/walls';
import { LAMP_STAND, PILLAR_LAMP, PORTAL_FRAME, RING_FACE, ringPointAt } from './portalframe';
import { crystalShard } from './props';
import { ringPoint } from './towerkit';
import { WARP } from './warpcolors';

/** Stones, pillars and fittings of the gate to the New Realm. */

const { FIELD, GLASS, LOG, MARBLE, PLANK, STONE } = DETAIL_MAT;
const { px, cy, r, R, floor, thick } = PORTAL_FRAME;

/** What a look of the machine is made of. */
export interface WarpLook {
  /**
   * Gold replaces bronze from level 3 on. Whether the ring stands again is kept apart in restored,
   * so the pieces need not repeat that limit.
   */
  readonly level: number;
  /** Raised again from its ruin. */
  readonly restored: boolean;
  readonly trim: number;
}

const glow = (w: number, h: number, d: number, x: number, y: number, z: number, turn = {}): BufferGeometry =>
  boxAt(w, h, d, WARP.rune, x, y, z, { m: GLASS, ...turn });

// The ring

/** A block of the ring with bevelled edges. */
export function ringStone(from: number, to: number, color: number): BufferGeometry {
  // Extruding adds the bevel outside the drawn outline and beyond both ends of the depth. The
  // outline and the depth are therefore reduced by it first, and the finished block fills exactly
  // r to R and the full thickness.
  const bevel = 0.045;
  const corner = (angle: number, radius: number): [number, number] => [
    -radius * Math.sin(angle),
    radius * Math.cos(angle),
  ];
  // Splits the arc into three straight chords. The inner edge is drawn forwards and the outer one
  // backwards, so the outline does not cross itself.
  const step = (k: number) => from + ((to - from) * k) / 3;
  const shape = new Shape();
  shape.moveTo(...corner(from, r + bevel));
  for (const k of [1, 2, 3]) shape.lineTo(...corner(step(k), r + bevel));
  for (const k of [3, 2, 1, 0]) shape.lineTo(...corner(step(k), R - bevel));
  const block = new ExtrudeGeometry(shape, {
    depth: thick - 2 * bevel,
    steps: 1,
    bevelSegments: 1,
    bevelSize: bevel,
    bevelThickness: bevel,
  });
  // Centres the depth before the turn; afterwards the same shift would go sideways along the ring.
  // With a thickness of 0.6 the block runs from -0.045 to 0.555, and a shift of -0.255 makes it
  // -0.3 to 0.3.
  block.translate(0, 0, bevel - thick / 2).rotateY(RIGHT_ANGLE);
  return flatNormals(coloredMesh(block, color, { x: px, y: cy, m: STONE }));
}

/** Light that turns inward on three arms, as it looks from afar. */
export function portalSwirl(): BufferGeometry[] {
  // RingGeometry faces one way, so there is a disc for each side. The pattern is worked out from y
  // and z alone, so the arms of both discs match.
  return SIDES.flatMap((side) => {
    const disc = coloredMesh(new RingGeometry(0.02, r + 0.01, 32, 4).rotateY(side * RIGHT_ANGLE), 0x7a56d8, {
      m: GLASS,
    });
    const place = disc.getAttribute('position');
    const color = disc.getAttribute('color');
    // Throwaway cones passed through coloredMesh give both colours in the very form it stores
    // them, so the values can be blended and written back without conversion.
    const [dark, light] = [coloredMesh(new ConeGeometry(), 0x7a56d8), coloredMesh(new ConeGeometry(), 0xfaf2ff)].map(
      (probe) => probe.getAttribute('color'),
    );
    for (let i = 0; i < place.count; i++) {
      const [up, aside] = [place.getY(i), place.getZ(i)];
      const far = Math.hypot(up, aside) / r;
      // The factor 3 gives three arms, and 7 times the distance twists them into spirals. The
      // result runs from 0 to 1.
      const arm = 0.5 + 0.5 * Math.sin(3 * Math.atan2(up, aside) + 7 * far);
      // The centre gets 0.8 of the light colour whatever the arm. At the rim the share is 0.2
      // between arms and 0.6 on them, so the spirals show more strongly outwards.
      const share = Math.min(1, 0.2 + 0.6 * (1 - far) + 0.4 * arm * far);
      const mix = (a = 0, b = 0) => a + (b - a) * share;
      color.setXYZ(
        i,
        mix(dark?.getX(0), light?.getX(0)),
        mix(dark?.getY(0), light?.getY(0)),
        mix(dark?.getZ(0), light?.getZ(0)),
      );
    }
    return placeParts([disc], { x: px + 0.01 * side, y: cy });
  });
}

/** Beside the ring, on the floor; a broken one has lost its upper half. */
export function ringPylon(side: number, { level, restored, trim }: WarpLook, broken: boolean): BufferGeometry[] {
  // Measured from the floor up. A whole pylon's shaft reaches 0.55 above the ring's centre, and
  // its cap and point stand on top of that.
  const high = broken ? 1.1 : cy + 0.55 - floor;
  const metal = level >= 3 ? GOLD_COLOR : WARP.bronze;
  const parts = [
    boxAt(1.1, 0.3, 0.8, mixColor(trim, 0x6a6070, 0.25), 0, 0.15, 0, stone),
    taperedBox(0.92, 0.66, 0.68, 0.5, high - 0.3, restored ? WARP.stone : WARP.weathered, {
      y: 0.3 + (high - 0.3) / 2,
      m: STONE,
    }),
  ];
  if (broken) parts.push(boxAt(0.6, 0.4, 0.5, WARP.stone, 0.06, high + 0.12, 0.05, { rz: 0.35, ry: 0.4, m: STONE }));
  else {
    parts.push(
      boxAt(0.86, 0.12, 0.66, trim, 0, high + 0.06, 0, { m: MARBLE }),
      flatNormals(coneAt(0.42, 1, 4, trim, 0, high + 0.62, 0, { ry: Math.PI / 4, m: STONE })),
      coneAt(0.06, 0.3, 6, metal, 0, high + 1.24, 0),
      ...SIDES.flatMap((face) => [
        boxAt(0.04, 0.62 * high, 0.32, WARP.light, 0.41 * face, 0.52 * high, 0, { rz: 0.08 * face, m: MARBLE }),
        ...[0, 1, 2, 3].map((k) => {
          const y = (0.27 + 0.17 * k) * high;
          const at = [0.05, 0.12, 0.14] as const;
          // Draws the runes inwards as they climb, to follow the leaning panel: 0.455 for the
          // lowest and about 0.39 for the highest.
          const x = face * (0.455 - 0.13 * (y / high - 0.27));
          return restored ? glow(...at, x, y, 0) : boxAt(...at, 0x5a5868, x, y, 0);
        }),
      ]),
      ...(level >= 3 ? [boxAt(0.74, 0.07, 0.56, GOLD_COLOR, 0, high - 0.1, 0)] : []),
    );
  }
  return placeParts(parts, { x: px, y: floor, z: side * (R + 0.05) });
}

// Around it

export function portalPillar(side: number, level: number): BufferGeometry[] {
  // The shaft and the light take their heights from PILLAR_LAMP, but the cap, the lantern bars and
  // the roof use fixed ones. If the constants change, those numbers have to be moved to match.
  const { x, z, h, ly } = PILLAR_LAMP;
  return placeParts(
    [
      boxAt(0.8, 0.62, 0.8, WARP.stone, 0, 0.31, 0, stone),
      boxAt(0.88, 0.08, 0.88, WARP.marble, 0, 0.66, 0, { m: MARBLE }),
      taperedBox(0.52, 0.52, 0.32, 0.32, h, WARP.dark, { y: 0.7 + h / 2, m: STONE }),
      boxAt(0.44, 0.1, 0.44, WARP.marble, 0, 4.35, 0, { m: MARBLE }),
      boxAt(0.38, 0.04, 0.38, WARP.iron, 0, 4.42, 0),
      boxAt(0.16, 0.22, 0.16, 0xffd890, 0, ly, 0, { m: GLASS }),
      ...SIDES.flatMap((a) => SIDES.map((b) => boxAt(0.03, 0.42, 0.03, WARP.iron, 0.15 * a, 4.65, 0.15 * b))),
      flatNormals(coneAt(0.32, 0.42, 4, WARP.stone, 0, 5.07, 0, { ry: Math.PI / 4, m: STONE })),
      coneAt(0.03, 0.2, 5, GOLD_COLOR, 0, 5.36, 0),
      ...[0, 1, 2].map((k) => glow(0.03, 0.08, 0.16, 0.25 - 0.01 * k, 1.15 + 0.36 * k, 0)),
      ...(level >= 3
        ? [
            boxAt(0.53, 0.07, 0.53, GOLD_COLOR, 0, 0.9, 0),
            boxAt(0.37, 0.07, 0.37, GOLD_COLOR, 0, 4.05, 0),
            ...placeParts(signBoard(1.7, 0.5, WARP.light, GOLD_COLOR), { x: 0.21, y: 2.85 }),
          ]
        : []),
    ],
    { x, z: z * side },
  );
}

/** A stump, and what fell from it. */
export function ruinedPillar(side: number): BufferGeometry[] {
  const { x, z } = PILLAR_LAMP;
  // The stump towards -z, the side of the ring's gap, is the lower one.
  const high = side > 0 ? 2.1 : 1.3;
  const lump = (w: number, px0: number, pz: number, ry: number) =>
    boxAt(w, 0.4, 0.42, jitterColor(WARP.dark, px0, 0.08), px0, 0.2, pz, { ry, rz: 0.1, m: STONE });
  return placeParts(
    [
      boxAt(0.8, 0.5, 0.8, WARP.weathered, 0, 0.25, 0, { ry: 0.06, m: STONE }),
      taperedBox(0.52, 0.52, 0.42, 0.42, high, WARP.dark, { y: 0.5 + high / 2, rz: 0.04, m: STONE }),
      flatNormals(coneAt(0.26, 0.3, 4, WARP.dark, 0.04, 0.5 + high + 0.1, 0.03, { ry: 0.9, rz: 0.3, m: STONE })),
      lump(0.7, 0.75, -0.1 * side, 0.5),
      lump(0.44, -0.6, -0.35 * side, 1.2),
    ],
    { x, z: z * side },
  );
}

/** Leans; its runes look at the ring. */
export function runeStone(x: number, z: number, high: number, lean: number, glyphs: boolean): BufferGeometry[] {
  // Seeding the tint with the position gives a stone the same shade on each build. The turn below
  // points its +x face, which carries the runes, at the ring.
  const color = jitterColor(WARP.field, x + 3 * z, 0.08);
  return placeParts(
    [
      flatNormals(drumAt(0.16, 0.27, high, 4, color, 0, high / 2, 0, { ry: Math.PI / 4, m: FIELD })),
      flatNormals(coneAt(0.16, 0.2, 4, color, 0, high + 0.1, 0, { ry: Math.PI / 4, m: FIELD })),
      ...(glyphs ? [0.4, 0.66].map((share) => glow(0.03, 0.17 * high, 0.07, 0.2 - 0.08 * share, share * high, 0)) : []),
    ],
    { x, z, ry: Math.atan2(z, px - x), rz: -lean },
  );
}

export function crystalLampStand(side: number): BufferGeometry[] {
  // The dish ends exactly at the given lamp height, and the stem fills what is left above the
  // foot. For a height of 1.2 the stem runs from 0.16 to 1.1 and enters the dish by 0.02.
  const { x, z, y } = LAMP_STAND;
  return placeParts(
    [
      drumAt(0.26, 0.32, 0.16, 8, WARP.stone, 0, 0.08, 0, stone),
      drumAt(0.09, 0.14, y - 0.26, 8, WARP.dark, 0, 0.16 + (y - 0.26) / 2, 0, stone),
      drumAt(0.26, 0.12, 0.12, 8, WARP.marble, 0, y - 0.06, 0, { m: MARBLE }),
      ...[0, 1, 2, 3].map((k) => {
        const [cx, , cz] = ringPoint(k * RIGHT_ANGLE + 0.78, 0.22, 0);
        return coneAt(0.035, 0.26, 5, GOLD_COLOR, cx, y + 0.1, cz);
      }),
    ],
    { x, z: z * side },
  );
}

/** An urn with a crystal, beside the stairs. */
export const stairOrnament = (x: number, z: number, level: number): BufferGeometry[] => [
  ...placeParts(
    [
      drumAt(0.16, 0.1, 0.16, 8, level >= 3 ? GOLD_COLOR : WARP.bronze, 0, 0.08, 0),
      drumAt(0.18, 0.18, 0.04, 8, WARP.light, 0, 0.17, 0, { m: MARBLE }),
    ],
    { x, y: floor + 0.02, z },
  ),
  ...crystalShard(x, floor + 0.18, z, 0.34, 0.07, 0xc8a0ff),
];

export function warpFlowers(x: number, z: number, seed: number, color: number): BufferGeometry[] {
  return placeParts(
    [0, 1, 2, 3, 4].flatMap((k) => {
      // Steps of 2.4 radians with a growing radius spread the five stems so that none stand in
      // line. The seed turns the whole clump, so neighbours differ.
      const [fx, , fz] = ringPoint(2.4 * k + seed, 0.05 + 0.035 * k, 0);
      const high = 0.14 + 0.08 * hashPair(k, seed);
      return [
        coneAt(0.05, high, 5, jitterColor(0x4f8a44, k + seed, 0.1), fx, high / 2, fz),
        ballAt(0.042, color, fx, high + 0.02, fz, { sy: 0.7 }),
      ];
    }),
    { x, z },
  );
}

// Repairs

const SCAFFOLD_X = [-1.4, 0.2] as const;
/**
 * Planks and rails below use the midpoints as plain numbers, -3.09 here and -0.6 in x, so they
 * must follow if the posts move.
 */
const SCAFFOLD_Z = [-3.32, -2.86] as const;

/** Where the ring is broken; its crane lifts a new stone into the gap. */
export function repairScaffold(): BufferGeometry[] {
  const pole = (a: Point3, b: Point3, radius = 0.05) => tubeBetween(a, b, radius, radius, WARP.scaffold, 6);
  // The crane stands on the right-hand side. Its rope ends at 4.7, the top of the hanging block
  // before it is tilted, so the two must be moved together.
  const [left, right] = SCAFFOLD_X;
  return [
    ...SCAFFOLD_X.flatMap((x) =>
      SCAFFOLD_Z.map((z) => drumAt(0.055, 0.065, 5.3, 7, WARP.scaffold, x, 2.65, z, { m: LOG })),
    ),
    ...[1.75, 3.2, 4.6].flatMap((y, k) => [
      boxAt(1.82, 0.06, 0.6, jitterColor(0xa07a4a, k, 0.08), -0.6, y, -3.09, { m: PLANK }),
      ...SCAFFOLD_Z.map((z) => boxAt(1.72, 0.05, 0.04, WARP.scaffold, -0.6, y + 0.42, z, { m: PLANK })),
    ]),
    ...SCAFFOLD_Z.flatMap((z) => [
      pole([left, 1.8, z], [right, 3.15, z], 0.03),
      pole([right, 3.25, z], [left, 4.55, z], 0.03),
    ]),
    boxAt(0.42, 0.3, 0.36, WARP.stone, -0.9, 3.38, -3.08, { ry: 0.3, m: STONE }),
    drumAt(0.13, 0.1, 0.2, 9, 0x6a4a2a, -0.2, 1.88, -3.1, { m: PLANK }),
    // The crane
    boxAt(0.09, 0.09, 0.56, WARP.scaffold, right, 5.22, -3.09, { m: PLANK }),
    pole([right, 5.2, -3.09], [right, 6.5, -3.09], 0.06),
    pole([right, 6.35, -3.25], [right, 6.6, -1.4], 0.045),
    pole([right, 5.7, -3.05], [right, 6.45, -2.4], 0.03),
    tubeBetween([right, 6.56, -1.45], [right, 4.7, -1.45], 0.012, 0.012, 0xc8b088, 4),
    boxAt(0.36, 0.3, 0.5, WARP.marble, right, 4.55, -1.45, { rx: 0.4, m: STONE }),
  ];
}

// Marks on the ring

/** A hexagon on each face, lit once the ring works. */
export const ringLamp = (angle: number, restored: boolean, metal: number): BufferGeometry[] =>
  SIDES.flatMap((face) => {
    // The plate sits just outside the ring's face, and the lens is slightly thicker and shifted
    // outwards, so it stands 0.017 proud of the plate.
    const [x, y, z] = ringPointAt(angle, (r + R) / 2, px + face * (RING_FACE + 0.01));
    const lens = { rz: RIGHT_ANGLE, ...(restored && { m: GLASS }) };
    return [
      drumAt(0.22, 0.22, 0.05, 6, metal, x, y, z, { rz: RIGHT_ANGLE }),
      drumAt(0.17, 0.17, 0.06, 6, restored ? WARP.rune : 0x4a4a5a, x + 0.012 * face, y, z, lens),
    ];
  });

export const ringStud = (angle: number, restored: boolean): BufferGeometry => {
  // The stud is 0.2 tall and centred 0.08 outside the rim, so its foot sinks 0.02 into the stone.
  // Turning it by its own angle points it straight outwards.
  const [x, y, z] = ringPointAt(angle, R + 0.08);
  return drumAt(0.13, 0.2, 0.2, 6, restored ? WARP.bronze : IRON_COLOR, x, y, z, { rx: angle });
};
