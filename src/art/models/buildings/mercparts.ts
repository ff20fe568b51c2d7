/*
 * Makes the tents, fire, arms and furniture of the mercenaries' camp, each as a list of coloured
 * geometries round its own origin for the caller to place. Solid things are put together from the
 * kit's boxes, drums, cones and prisms. Cloth is different: `clothPart` turns bare triangles into
 * geometry visible from both sides, and flags, tent walls and flaps go through it. The smaller
 * pieces return inside larger ones, such as the shields on the guard tower or the stool at the pay
 * table. Variation in colour and tilt comes from loop indices, not from stored state.
 */
import { BufferAttribute, BufferGeometry, ConeGeometry, CylinderGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { GOLD_COLOR, hashPair, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals, prismPart } from './kit/solids';
import {
  MERC_CANVAS_A,
  MERC_EMBER,
  MERC_FLAMES,
  MERC_FOUNDATION,
  MERC_LOG,
  MERC_NIGHT,
  MERC_PARCHMENT,
  MERC_RED,
  MERC_SHUTTER,
  MERC_SLATE,
  MERC_STEEL,
  MERC_TIMBER,
  MERC_WOOD,
} from './merccolors';
import { ringSet } from './towerdeck';
import { ringPoint } from './towerkit';

/** Tents, fires and arms of the mercenaries' camp. What has a front looks along +x. */

const { CLOTH, LOG, PLANK, SLATE, SOIL, STONE } = DETAIL_MAT;
const ROPE = 0xd8c8a0;

/**
 * Three sides are enough for something this thin, and they keep the triangle count low.
 */
const rope = (a: Point3, b: Point3, radius = 0.008): BufferGeometry => tubeBetween(a, b, radius, radius, ROPE, 3);

/** Triangles seen from both sides. */
function clothPart(corners: readonly Point3[], color: number, m: number = CLOTH): BufferGeometry {
  // Each triangle goes in twice, the second time with two corners swapped. The reversed winding
  // faces the other way, so the cloth isn't culled from behind, and callers needn't care about the
  // order of corners.
  const both: Point3[] = [];
  // Corners are read in threes; one or two left over at the end are ignored, which also makes the
  // cast below hold.
  for (let i = 0; i + 2 < corners.length; i += 3) {
    const [a, b, c] = corners.slice(i, i + 3) as [Point3, Point3, Point3];
    both.push(a, b, c, a, c, b);
  }
  // Only positions are set, six points for each triangle and no index. Normals come from
  // `flatNormals`, so it has to run before the mesh is coloured.
  const raw = new BufferGeometry();
  raw.setAttribute('position', new BufferAttribute(new Float32Array(both.flat()), 3));
  return coloredMesh(flatNormals(raw), color, { m });
}

/**
 * The triangle lies in a plane of constant x and points toward +z, 0.26 long at scale 1.
 */
export const pennantFlag = (color: number, x: number, y: number, z = 0, s = 1): BufferGeometry =>
  clothPart([[x, y + 0.07 * s, z], [x, y - 0.07 * s, z], [x, y, z + 0.26 * s]], color); // biome-ignore format: one flag

// Arms

export function crossedSwords(s: number, shield = true): BufferGeometry[] {
  // The origin is the point where the blades cross: the blade runs from -0.3 s to 0.6 s, with the
  // guard at its lower end. Tilting about x therefore swings both swords round the same point.
  // Thickness along x doesn't scale with `s`.
  const sword = (tilt: number, x: number) =>
    placeParts(
      [
        boxAt(0.04, 0.9 * s, 0.11 * s, MERC_STEEL, 0, 0.15 * s, 0),
        flatNormals(coneAt(0.075 * s, 0.16 * s, 4, MERC_STEEL, 0, 0.68 * s, 0, { ry: Math.PI / 4, sx: 0.4 })),
        boxAt(0.05, 0.05 * s, 0.36 * s, GOLD_COLOR, 0, -0.3 * s, 0),
        drumAt(0.025 * s, 0.025 * s, 0.16 * s, 6, 0x4a2e1a, 0, -0.4 * s, 0),
        ballAt(0.045 * s, GOLD_COLOR, 0, -0.5 * s, 0),
      ],
      { rx: tilt, x },
    );
  const disc = (r: number, x: number, color: number) => drumAt(r, r, 0.05, 14, color, x, 0, 0, { rz: -RIGHT_ANGLE });
  // The offsets of 0.01 keep the two blades out of one plane, where they would flicker. The
  // smaller disc sits 0.01 further out than the larger for the same reason.
  return [
    ...sword(0.75, 0.01),
    ...sword(-0.75, -0.01),
    ...(shield ? [disc(0.2 * s, 0.05, GOLD_COLOR), disc(0.13 * s, 0.06, shadeColor(GOLD_COLOR, 0.8))] : []),
  ];
}

/**
 * Pairs of field and sign colour. The position is the design's number and matches the list of
 * signs in `mercShield`, so a new entry needs a sign at the same place.
 */
const SHIELDS = [[MERC_RED, 0xf0e4c8], [MERC_NIGHT, GOLD_COLOR], [0x2e6a54, 0xf0e4c8], [0xc88a2c, MERC_NIGHT], [0x6a3a6a, 0xd8c070]] as const; // biome-ignore format: five shields

/** Five companies have five shields. */
export function mercShield(size: number, design: number): BufferGeometry[] {
  // Designs wrap round, so 5 looks like 0. A negative or broken number finds no entry and gets the
  // first colours, without a sign.
  const [field, sign] = SHIELDS[design % SHIELDS.length] ?? SHIELDS[0];
  // Half-width and height in the shield's own plane, with the tip at -s. It is drawn twice, in
  // iron at full size and in the field's colour at 0.86, so a rim of iron remains.
  const outline = (s: number) => [[-0.8 * s, 0.8 * s], [-0.8 * s, -0.1 * s], [0, -s], [0.8 * s, -0.1 * s], [0.8 * s, 0.8 * s]] as const; // biome-ignore format: one shield
  const marks = [
    [boxAt(0.02, 1.3 * size, 0.22 * size, sign, 0.035, -0.02 * size, 0), boxAt(0.02, 0.22 * size, 1.2 * size, sign, 0.034, 0.2 * size, 0)],
    [drumAt(0.36 * size, 0.36 * size, 0.02, 12, sign, 0.035, 0.1 * size, 0, { rz: -RIGHT_ANGLE })],
    [boxAt(0.02, 1.5 * size, 0.24 * size, sign, 0.035, 0.02 * size, 0, { rx: 0.7 })],
    [boxAt(0.02, 0.5 * size, 0.5 * size, sign, 0.035, 0.1 * size, 0, { rx: Math.PI / 4 })],
    [boxAt(0.02, 0.24 * size, 1.3 * size, sign, 0.035, 0.42 * size, 0), boxAt(0.02, 0.24 * size, 1.3 * size, sign, 0.035, 0, 0)],
  ]; // biome-ignore format: five signs
  return [
    prismPart(outline(size), 0.03, IRON_COLOR, { x: 0.01, ry: RIGHT_ANGLE }),
    prismPart(outline(0.86 * size), 0.04, field, { x: 0.012, ry: RIGHT_ANGLE, m: PLANK }),
    ...(marks[design % marks.length] ?? []),
  ];
}

/** Two carved beams that cross on a gable's tip. */
export function gableCrest(pitch: number, rafter: number): BufferGeometry[] {
  // The beams reach 0.2 below the crossing and the rest above it. A rafter of 1.95 would give 0.78
  // and is held to 0.7. They start upright and turn by the complement of the pitch, which makes
  // them run on in line with the roof's slopes; the shift of 0.03 lets them pass side by side.
  const long = Math.min(0.7, 0.4 * rafter);
  return SIDES.flatMap((side) =>
    placeParts(
      [
        boxAt(0.06, long, 0.12, MERC_TIMBER, 0.03 * side, long / 2 - 0.2, 0, { m: PLANK }),
        flatNormals(coneAt(0.08, 0.18, 4, GOLD_COLOR, 0.03 * side, long - 0.12, 0, { ry: Math.PI / 4 })),
      ],
      { rx: side * (RIGHT_ANGLE - pitch) },
    ),
  );
}

/** An axe that leans on the rack. */
export const rackGear = (): BufferGeometry[] => [
  drumAt(0.018, 0.022, 0.85, 5, MERC_WOOD, 0, 0.43, 0, { m: PLANK }),
  prismPart([[0, -0.12], [0.16, -0.17], [0.19, 0], [0.16, 0.17], [0, 0.12]], 0.03, MERC_STEEL, { x: 0.01, y: 0.76 }), // biome-ignore format: one blade
];

// Tents

/** Its ridge lies along x and sags a little; it is open at +x. */
export function ridgeTent(
  e: number,
  w: number,
  h: number,
  canvas: number,
  hem: number,
  flag: number,
): BufferGeometry[] {
  // Is 1 in the middle of the tent and 0 at both ends, so sag and bulge fade out where the poles
  // hold the canvas.
  const bow = (x: number) => 1 - ((2 * x) / e) ** 2;
  // A point of the canvas: `f` runs from 0 at the ridge to 1 on the ground. With w 0.9 and h 0.85,
  // the middle of the tent at f 0.5 has height 0.77 * 0.5 = 0.385 and lies 0.48 * 0.5 + 0.04 =
  // 0.28 out. The sine adds a belly that is zero at ridge and hem.
  const at = (x: number, f: number, side: number): Point3 => {
    const out = w / 2 + 0.03 * bow(x);
    return [x, (h - 0.08 * bow(x)) * (1 - f), side * (out * f + 0.04 * Math.sin(Math.PI * f))];
  };
  // Ranges of `f` with their colours. A band must start where the one before it ends, or a slit
  // opens in the wall.
  const bands = [[0, 0.36, canvas], [0.36, 0.72, shadeColor(canvas, 0.96)], [0.72, 1, hem]] as const; // biome-ignore format: three bands
  const parts: BufferGeometry[] = [];
  for (const side of SIDES) {
    for (const [from, to, color] of bands) {
      const corners: Point3[] = [];
      for (let k = 0; k < 4; k++) {
        // Four strips along x put a seam at x = 0, where the sag is greatest; with an odd number
        // the deepest point would be cut off.
        const [x0, x1] = [((k / 4) * 2 - 1) * (e / 2), (((k + 1) / 4) * 2 - 1) * (e / 2)];
        const [a, b, c, d] = [at(x0, from, side), at(x1, from, side), at(x1, to, side), at(x0, to, side)];
        corners.push(a, b, c, a, c, d);
      }
      parts.push(clothPart(corners, color));
    }
    const flap: Point3[] = [[e / 2, h, 0], [e / 2, 0, (side * w) / 2], [e / 2 + 0.24, 0.1, side * (w / 2 + 0.14)]]; // biome-ignore format: one flap
    parts.push(clothPart(flap, shadeColor(canvas, 0.86)));
    for (const x of [-e / 4, e / 4]) {
      const peg: Point3 = [x, 0.04, side * (w / 2 + 0.38)];
      // The rope starts from `at` with f 0.5, on the canvas itself, so it stays attached if the
      // tent's shape changes.
      parts.push(rope(at(x, 0.5, side), peg, 0.007), boxAt(0.035, 0.1, 0.035, MERC_WOOD, ...peg));
    }
    // From here `side` stands for the two ends along x and no longer for the two walls along z.
    // Each pass adds one pole with its guy rope.
    const end = side * (e / 2 + 0.02);
    parts.push(
      drumAt(0.025, 0.03, h + 0.2, 5, MERC_WOOD, end, (h + 0.2) / 2, 0),
      rope([end, h + 0.15, 0], [end + 0.42 * side, 0.04, 0]),
      boxAt(0.04, 0.12, 0.04, MERC_WOOD, end + 0.42 * side, 0.05, 0),
    );
  }
  // A dark triangle 0.06 behind the opening hides the plain inside. It is a little smaller than
  // the tent's profile so that it doesn't poke through the canvas.
  const [deep, wide, tall] = [e / 2 - 0.06, 0.46 * w, 0.96 * h];
  return [
    ...parts,
    clothPart([[-e / 2, h, 0], [-e / 2, 0, w / 2], [-e / 2, 0, -w / 2]], shadeColor(canvas, 0.9)), // biome-ignore format: one end
    clothPart([[deep, tall, 0], [deep, 0, wide], [deep, 0, -wide]], 0x1c1410, 0), // biome-ignore format: one end
    pennantFlag(flag, e / 2 + 0.02, h + 0.1),
  ];
}

/** Round and striped, for those who can pay. */
export function pavilionTent(r: number, roof: number): BufferGeometry[] {
  const parts = [
    drumAt(r + 0.13, r + 0.13, 0.06, 16, GOLD_COLOR, 0, 0.38, 0),
    boxAt(0.04, 0.38, 0.36, 0x1c1410, r + 0.005, 0.19, 0),
    clothPart([[r + 0.03, 0.4, 0.18], [r + 0.03, 0, 0.18], [r + 0.2, 0.05, 0.42]], MERC_SHUTTER), // biome-ignore format: one flap
    drumAt(0.03, 0.035, 0.55, 6, MERC_WOOD, 0, 0.6 + roof, 0),
    ballAt(0.05, GOLD_COLOR, 0, 0.88 + roof, 0),
    pennantFlag(MERC_NIGHT, 0.03, 0.82 + roof, 0, 1.4),
  ];
  // Eight wedges of 45 degrees. Wall and roof use the same angles, so their seams line up.
  const share = Math.PI / 4;
  for (let k = 0; k < 8; k++) {
    const from = k * share - RIGHT_ANGLE;
    // Wall and roof swap colours, so red stands over canvas and canvas over red.
    const [wall, top] = k % 2 ? [MERC_CANVAS_A, MERC_RED] : [MERC_RED, MERC_CANVAS_A];
    // Both surfaces are open at top and bottom. The roof starts at 0.38, below the wall's top at
    // 0.4, and is wider, which covers the joint.
    parts.push(
      coloredMesh(new CylinderGeometry(r, r + 0.03, 0.4, 2, 1, true, from, share), wall, { y: 0.2, m: CLOTH }),
      coloredMesh(new ConeGeometry(r + 0.12, roof, 2, 1, true, from, share), top, { y: 0.38 + roof / 2, m: CLOTH }),
    );
  }
  for (let k = 0; k < 6; k++) {
    // Six angles, 60 degrees apart. The first and last have cosines of 0.88 and 0.85 and are left
    // out, so four ropes remain.
    const angle = 0.5 + (k * Math.PI) / 3;
    // The door's side stays free.
    if (Math.cos(angle) <= 0.8)
      parts.push(rope(ringPoint(angle, r + 0.13, 0.4), ringPoint(angle, r + 0.5, 0.02), 0.007));
  }
  return parts;
}

// The camp

export function roastFire(): BufferGeometry[] {
  const [outer, middle, core] = MERC_FLAMES;
  // The spit lies along z at 0.74, and the roast is stretched along it. Its length of 1.15 reaches
  // past the forks at z 0.5 on either side.
  const parts = [
    drumAt(0.3, 0.32, 0.03, 12, 0x2a1a14, 0, 0.015, 0),
    drumAt(0.22, 0.25, 0.04, 10, MERC_EMBER, 0, 0.03, 0),
    coneAt(0.24, 0.62, 7, outer, 0, 0.38, 0),
    coneAt(0.16, 0.5, 6, middle, 0.03, 0.4, -0.02, { ry: 0.4 }),
    coneAt(0.09, 0.34, 5, core, 0, 0.34, 0.06),
    drumAt(0.015, 0.015, 1.15, 5, IRON_COLOR, 0, 0.74, 0, { rx: RIGHT_ANGLE }),
    ballAt(0.13, 0x8a4a22, 0, 0.74, 0, { sy: 0.85, sz: 1.5 }),
  ];
  for (let k = 0; k < 9; k++) {
    // Modelled at the origin; `ringSet` then puts it on a circle of radius 0.36. Being longer
    // along z, the stones follow the ring.
    const stone = ballAt(0.1, jitterColor(0x7a7468, k, 0.12), 0, 0.05, 0, { sy: 0.65, sz: 1.2, m: STONE });
    parts.push(...ringSet([stone], (2 * Math.PI * k) / 9, 0.36, 0));
  }
  for (let k = 0; k < 5; k++) {
    const log = drumAt(0.04, 0.05, 0.6, 5, jitterColor(0x4a2e1a, k, 0.15), 0, 0.22, 0, { rz: 0.65, m: LOG });
    // The second key differs for each axis, so the three coordinates of a spark don't move in
    // step.
    const spark = [0.3 * (hashPair(k, 3) - 0.5), 0.75 + 0.4 * hashPair(k, 5), 0.3 * (hashPair(k, 7) - 0.5)] as const;
    parts.push(
      ...ringSet([log], (2 * Math.PI * k) / 5 + 0.3, 0.12, 0),
      boxAt(0.04, 0.04, 0.04, k % 2 ? middle : core, ...spark, { rx: k, rz: k }),
    );
  }
  // A post at each end of the spit, topped by two short prongs that lean apart to hold it.
  for (const side of SIDES) {
    parts.push(drumAt(0.025, 0.03, 0.75, 5, MERC_WOOD, 0, 0.375, 0.5 * side));
    for (const lean of SIDES)
      parts.push(drumAt(0.018, 0.018, 0.16, 4, MERC_WOOD, 0.04 * lean, 0.78, 0.5 * side, { rz: -0.5 * lean }));
  }
  return parts;
}

export function contractBoard(): BufferGeometry[] {
  // Place across the board and height, then width and height of the sheet. The second one is
  // singled out by its index for the red colour, and the steel pin at y 1.22 goes through it, so
  // the order matters.
  const posters = [
    [-0.25, 1.2, 0.18, 0.22], [0, 1.16, 0.2, 0.26], [0.26, 1.18, 0.16, 0.2], [-0.2, 0.92, 0.2, 0.16], [0.22, 0.92, 0.17, 0.18],
  ] as const; // biome-ignore format: five posters
  const wood = { m: PLANK };
  // The board is 0.06 thick, so the sheets at x 0.04 lie just proud of its face. The roof tips
  // down toward +x, over the sheets.
  return [
    ...SIDES.map((side) => boxAt(0.08, 1.55, 0.08, MERC_TIMBER, 0, 0.775, 0.42 * side, wood)),
    boxAt(0.06, 0.6, 0.8, MERC_WOOD, 0, 1.05, 0, wood),
    boxAt(0.08, 0.06, 0.86, MERC_TIMBER, 0, 0.74, 0, wood),
    boxAt(0.34, 0.04, 1, MERC_SLATE, 0.02, 1.5, 0, { rz: -0.35, m: SLATE }),
    ...posters.map(([z, y, w, h], k) =>
      boxAt(0.015, h, w, k === 1 ? MERC_RED : jitterColor(MERC_PARCHMENT, k, 0.05), 0.04, y, z, {
        rx: (hashPair(k, 9) - 0.5) * 0.2,
      }),
    ),
    boxAt(0.06, 0.025, 0.02, MERC_STEEL, 0.07, 1.22, 0),
    boxAt(0.02, 0.08, 0.025, GOLD_COLOR, 0.1, 1.22, 0),
    ballAt(0.07, 0x8a6a3a, 0.06, 0.84, 0.02, { m: CLOTH }),
  ];
}

/** Open, so that everybody sees the pay. */
export function openChest(): BufferGeometry[] {
  // Half a cylinder, laid along x. Its radius of 0.17 is half the chest's depth of 0.34 and its
  // length equals the chest's 0.5, so resize them together.
  const lid = new CylinderGeometry(0.17, 0.17, 0.5, 8, 1, false, 0, Math.PI).rotateZ(RIGHT_ANGLE);
  // The chest is a solid box; the gold is a flattened ball whose top, at about 0.37, rises over
  // the rim at 0.3 and looks like a full load.
  return [
    boxAt(0.5, 0.3, 0.34, 0x7a4a26, 0, 0.15, 0, { m: PLANK }),
    ...[0.06, 0.27].map((y) => boxAt(0.52, 0.04, 0.36, IRON_COLOR, 0, y, 0)),
    ...SIDES.map((side) => boxAt(0.04, 0.3, 0.36, IRON_COLOR, 0.16 * side, 0.15, 0)),
    ballAt(0.21, GOLD_COLOR, 0, 0.29, 0, { sx: 1.1, sy: 0.4, sz: 0.75 }),
    coloredMesh(lid, 0x7a4a26, { y: 0.36, z: -0.2, rx: -1.2 - RIGHT_ANGLE, m: PLANK }),
    drumAt(0.05, 0.05, 0.02, 8, GOLD_COLOR, 0.32, 0.01, 0.08),
    drumAt(0.05, 0.05, 0.02, 8, GOLD_COLOR, 0.36, 0.03, -0.02, { rz: 0.4 }),
  ];
}

export const stool = (x: number, z: number): BufferGeometry[] => [
  drumAt(0.14, 0.14, 0.05, 9, MERC_WOOD, x, 0.42, z, { m: PLANK }),
  drumAt(0.04, 0.06, 0.4, 6, MERC_TIMBER, x, 0.2, z),
];

/**
 * The coins stand on the table's top at 0.69, and adding half of the height keeps their feet there
 * whatever their size. The stool behind the table is included, so callers don't add one.
 */
export const payTable = (): BufferGeometry[] => [
  boxAt(0.42, 0.06, 0.85, MERC_WOOD, 0, 0.66, 0, { m: PLANK }),
  ...SIDES.flatMap((a) => SIDES.map((b) => boxAt(0.06, 0.64, 0.06, MERC_TIMBER, 0.16 * a, 0.32, 0.36 * b))),
  ...[0.06, 0.11, 0.16].map((h, k) => drumAt(0.05, 0.05, h, 9, GOLD_COLOR, 0.06, 0.69 + h / 2, -0.28 + 0.1 * k)),
  ...placeParts([boxAt(0.22, 0.03, 0.3, MERC_PARCHMENT, 0, 0, 0), boxAt(0.23, 0.035, 0.02, 0x6a2a1a, 0, 0, 0)], {
    x: 0.02,
    y: 0.705,
    z: 0.18,
    ry: 0.15,
  }),
  ballAt(0.08, 0x8a6a3a, -0.08, 0.76, -0.04, { m: CLOTH }),
  ...stool(-0.42, 0),
];

/** Roped, with a way in on one side. */
export function sparringRing(r: number): BufferGeometry[] {
  // The remainder lets post 8 mean post 0, which closes the ring. The extra eighth of PI puts the
  // middle of a side, not a post, on each axis.
  const post = (k: number, y: number) => ringPoint(((k % 8) * Math.PI) / 4 + Math.PI / 8, r, y);
  const parts = [
    drumAt(r, r + 0.04, 0.05, 16, 0xd8c08a, 0, 0.025, 0, { m: SOIL }),
    boxAt(0.04, 0.03, 0.6, 0x9a7a52, -0.05, 0.07, 0.05, { ry: 0.6 }),
    boxAt(0.04, 0.03, 0.6, 0x9a7a52, 0.05, 0.09, -0.05, { ry: -0.5 }),
  ];
  for (let k = 0; k < 8; k++) {
    const [x, , z] = post(k, 0);
    parts.push(drumAt(0.045, 0.05, 0.62, 6, jitterColor(MERC_WOOD, k, 0.1), x, 0.31, z, { m: LOG }));
    // Leaving out k = 0 opens the way in between posts 0 and 1; the other seven sides get two
    // ropes each. A rope ends 0.03 lower than it starts, so it looks slack.
    if (k > 0) for (const y of [0.32, 0.55]) parts.push(rope(post(k, y), post(k + 1, y - 0.03), 0.014));
  }
  return parts;
}

export function guardTower(): BufferGeometry[] {
  // Crossing the signs of start and end makes the two braces on a face form an X.
  const brace = (a: Point3, b: Point3) => tubeBetween(a, b, 0.035, 0.035, MERC_WOOD, 4);
  // One side's pair of rails, built at +x and then turned; four quarter turns close the square
  // round the platform.
  const rail = (ry: number) =>
    placeParts(
      [boxAt(0.05, 0.08, 1.04, MERC_TIMBER, 0.5, 3.05, 0), boxAt(0.05, 0.06, 1.04, MERC_TIMBER, 0.5, 2.8, 0)],
      { ry },
    );
  // The four-sided roof pieces are turned by 45 degrees because such a cone has its corners on the
  // axes, and the platform has its sides there. Near the end, three drums that widen and grow
  // steeper together form a curved horn at the rail.
  const parts = [
    ...SIDES.flatMap((a) =>
      SIDES.flatMap((b) => [
        drumAt(0.065, 0.08, 3.6, 6, jitterColor(MERC_LOG, 2 * a + b, 0.1), 0.32 * a, 1.8, 0.32 * b, { m: LOG }),
        boxAt(0.2, 0.12, 0.2, MERC_FOUNDATION, 0.32 * a, 0.06, 0.32 * b, { m: STONE }),
      ]),
    ),
    ...SIDES.flatMap((side) => [
      brace([0.34, 0.25, -0.32 * side], [0.34, 2.4, 0.32 * side]),
      brace([-0.32 * side, 0.25, 0.34], [0.32 * side, 2.4, 0.34]),
      tubeBetween([0.67, 0, 0.16 * side], [0.4, 2.55, 0.16 * side], 0.025, 0.025, MERC_WOOD, 5),
    ]),
    ...Array.from({ length: 7 }, (_, k) => {
      // Rungs at eighths of the ladder, leaving out both ends. They use the same line as its
      // beams, from x 0.67 on the ground to 0.4 at 2.55: the middle one lies at 0.535 and 1.275.
      const share = (k + 1) / 8;
      return boxAt(0.03, 0.03, 0.34, MERC_WOOD, 0.67 - 0.27 * share, 2.55 * share, 0);
    }),
    boxAt(1.04, 0.1, 1.04, MERC_WOOD, 0, 2.55, 0, { m: PLANK }),
    ...[0, 1, 2, 3].flatMap((k) => rail(k * RIGHT_ANGLE)),
    ...placeParts(mercShield(0.17, 1), { x: 0.53, y: 2.91 }),
    ...placeParts(mercShield(0.17, 0), { y: 2.91, z: 0.53, ry: -RIGHT_ANGLE }),
    flatNormals(coneAt(0.72, 0.7, 4, MERC_SLATE, 0, 3.92, 0, { ry: Math.PI / 4, m: SLATE })),
    flatNormals(drumAt(0.74, 0.74, 0.08, 4, MERC_NIGHT, 0, 3.58, 0, { ry: Math.PI / 4 })),
    drumAt(0.025, 0.03, 0.7, 5, 0x4a4a52, 0, 4.6, 0),
    pennantFlag(MERC_RED, 0, 4.86, 0, 1.6),
    drumAt(0.05, 0.03, 0.3, 7, 0xe8dcb8, -0.2, 3.12, 0.5, { rz: 1.2 }),
    drumAt(0.08, 0.05, 0.28, 7, 0xe8dcb8, -0.42, 3.24, 0.5, { rz: 0.7 }),
    drumAt(0.12, 0.08, 0.16, 8, GOLD_COLOR, -0.53, 3.4, 0.5, { rz: 0.5 }),
  ];
  return parts;
}

/** A pole whose banner hangs toward +z. */
export function sideBanner(h: number, w = 0.5): BufferGeometry[] {
  // Moves the cloth clear of the pole, with its near edge 0.06 away.
  const z = w / 2 + 0.06;
  // Heights count down from the top, so a taller pole lifts the banner without stretching it. Its
  // point ends 0.95 below the top, and `h` has to leave room for that. The point is a three-sided
  // cone turned upside down and pressed flat along x.
  return [
    drumAt(0.035, 0.045, h, 6, 0x3a3a40, 0, h / 2, 0),
    ballAt(0.06, GOLD_COLOR, 0, h + 0.04, 0),
    boxAt(0.04, 0.04, w + 0.12, GOLD_COLOR, 0, h - 0.08, z),
    boxAt(0.03, 0.62, w, MERC_NIGHT, 0, h - 0.41, z, { m: CLOTH }),
    coneAt(w / 2, 0.24, 3, MERC_NIGHT, 0, h - 0.83, z, { rx: Math.PI, sx: 0.08, m: CLOTH }),
    boxAt(0.035, 0.65, 0.08, MERC_RED, 0, h - 0.41, z, { rx: 0.65 }),
    drumAt(0.09, 0.09, 0.05, 12, GOLD_COLOR, 0, h - 0.41, z, { rz: RIGHT_ANGLE }),
  ];
}
