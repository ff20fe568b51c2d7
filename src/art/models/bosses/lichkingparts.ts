/*
 * Builds the Lich King in separate pieces, each joined into one geometry about its own origin: an
 * arm hangs from its shoulder, the staff is centred on its grip. Small helpers colour primitives
 * and write how strongly they glow, larger ones gather them into lists, and lichKingParts joins
 * the lot on its first call and keeps the result. The front is +x throughout, and s is 1 or -1 for
 * the side along z.
 */
import {
  type BufferGeometry,
  CylinderGeometry,
  IcosahedronGeometry,
  LatheGeometry,
  OctahedronGeometry,
  SphereGeometry,
  Vector2,
} from 'three';
import { TAU } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  domePrim,
  hexMix,
  joinParts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
} from '../kit';
import { addScaled } from '../points';
import { spikeCone, torusArc } from './bosskit';
import { deathSkull, lit, ramp, tatter } from './deathparts';
import { ellipsoidPart } from './solids';
import { tubeThrough } from './tubes';

/** What the Lich King is put together from. `m` of a part tells how strongly it glows. */

const ROBE = 0x1c1a2c;
const CLOTH = 0x44407a;
const PLATE = 0x3c3a52;
const RIM = 0x8a84a8;
const ICE = 0x80e8ff;
const ICE_DEEP = 0x3a8ad8;
const PALE = 0xe8fcff;
const FUR = 0xb8b4c8;
const FUR_TIP = 0xe0e0e8;
const HORN = 0x3a3440;
const HORN_TIP = 0x9a90a8;
const WOOD = 0x1e1a26;
const GRIP = 0x3a2a3a;

/** The same part, glowing. */
function shining(part: BufferGeometry, glow = 1): BufferGeometry {
  // Overwrites the glow of the whole part in place, so the part must already carry a mat
  // attribute, and a piece that should stay dull has to be joined on afterwards.
  part.getAttribute('mat').array.fill(glow);
  return part;
}

/**
 * The pairs are radius and height, from the bottom up. The start angle turns the lathe's seam to
 * -x, behind the body. The range from low to high is given in the same heights as the outline.
 */
function lathe(points: readonly (readonly [number, number])[], low: number, high: number): BufferGeometry {
  const outline = points.map(([r, y]) => new Vector2(r, y));
  return ramp(coloredMesh(new LatheGeometry(outline, 36, -RIGHT_ANGLE), ROBE), low, high, ROBE, CLOTH);
}

/**
 * The placement is spread last, so a scale in it would replace the stretch by tall. Half the
 * height is r times tall: 0.24 and 1.9 give 0.456.
 */
const crystal = (r: number, tall: number, color: number, at: Placement, glow = 1): BufferGeometry =>
  lit(new OctahedronGeometry(r), color, { sx: 1, sy: tall, sz: 1, ...at }, glow);

function tasset(angle: number, width: number): BufferGeometry[] {
  const glow = angle === 0 ? 1 : 0.6;
  const parts = [
    coloredMesh(boxPrim(0.05, 1.15, width), PLATE, { y: -0.58 }),
    coloredMesh(boxPrim(0.08, 0.09, width + 0.06), RIM, { y: -1.14 }),
    ...SIDES.map((s) => coloredMesh(boxPrim(0.07, 1.1, 0.05), RIM, { y: -0.57, z: (s * width) / 2 })),
    crystal(0.1, 2, ICE, { x: 0.04, y: -0.55 }, glow),
    lit(boxPrim(0.02, 0.03, 0.55 * width), ICE, { x: 0.035, y: -0.9 }, glow),
  ];
  // Two steps, and their order matters. The plate, hung from y 0, is first moved out to the waist
  // and tilted so that its foot swings outward with the flare of the robe; the second turn then
  // carries it round the body's axis, towards +z for a positive angle.
  return placeParts(placeParts(parts, { x: 0.98, y: 1.95, rz: 0.2 }), { ry: -angle });
}

const lower = (): BufferGeometry =>
  joinParts([
    lathe(
      [
        [1.35, -0.25],
        [1.25, 0.3],
        [1.05, 0.95],
        [0.88, 1.55],
        [0.74, 2],
        [0.7, 2.15],
      ],
      -0.3,
      2.1,
    ),
    ...tasset(0, 0.62),
    ...SIDES.flatMap((s) => [...tasset(0.85 * s, 0.5), ...tasset(1.7 * s, 0.42)]),
    torusArc(0.76, 0.08, RIM, { y: 2, rx: RIGHT_ANGLE }, 30),
    ...deathSkull(0.28, { x: 0.88, y: 2 }, ICE),
  ]);

// Torso

function furCollar(): BufferGeometry[] {
  const spikes = Array.from({ length: 14 }, (_, k) => {
    const a = (TAU * k) / 14;
    const way: Point3 = [Math.cos(a), 0.35, Math.sin(a)];
    return spikeCone([0.6 * way[0], 1.62, 0.6 * way[2]], way, 0.1, 0.34, FUR, 5, FUR_TIP);
  });
  // Flattened while still centred on the origin and lifted afterwards; scaling after the lift
  // would also pull the ruff down, from 1.6 to 1.28.
  const ruff = torusArc(0.5, 0.2, FUR, { rx: RIGHT_ANGLE }, 24).scale(1, 0.8, 1).translate(0, 1.6, 0);
  return [ruff, ...spikes];
}

function pauldron(s: number): BufferGeometry[] {
  const at = { y: 1.35, z: 1.05 * s };
  return [
    coloredMesh(domePrim(0.62), PLATE, at),
    coloredMesh(domePrim(0.52), PLATE, { ...at, y: 1.12, z: 1.16 * s }),
    torusArc(0.62, 0.05, RIM, { ...at, rx: RIGHT_ANGLE }, 26),
    ...[0.7, 1.05, 0.6].map((long, k) => {
      // For k of 0, 1 and 2 the roots run from x 0.24 to -0.24 and the spikes lean the same way,
      // so they fan out from front to back with the longest in the middle.
      const base: Point3 = [0.24 - 0.24 * k, 1.86, 1.12 * s];
      return shining(spikeCone(base, [0.25 * (1 - k), 1, 0.5 * s], 0.11, long, ICE_DEEP, 5, ICE), 0.7);
    }),
    ...deathSkull(0.32, { x: 0.16, y: 1.42, z: 1.62 * s, ry: -RIGHT_ANGLE * s }, ICE),
  ];
}

function cape(): BufferGeometry[] {
  // An open cylinder wall of 2.5 radians, centred on -x by starting 1.25 before it, so the cape
  // covers the back and leaves the front free.
  const cloth = new CylinderGeometry(0.95, 1.55, 3.7, 20, 6, true, -RIGHT_ANGLE - 1.25, 2.5);
  const at = cloth.getAttribute('position');
  for (let i = 0; i < at.count; i++) {
    const [x, y, z] = [at.getX(i), at.getY(i), at.getZ(i)];
    // The last factor is 0 at the top edge, y 1.85, and 1 at the hem, so the folds grow downwards
    // to 4 percent of the radius, about 0.06. The 9 must stay a whole number: atan2 jumps from π
    // to -π in the middle of the cape, and only then does the sine meet itself there.
    const k = 1 + 0.04 * Math.sin(9 * Math.atan2(z, x)) * (0.5 - y / 3.7);
    at.setXYZ(i, x * k, y, z * k);
  }
  // The ripple has moved the vertices, so the cylinder's own normals no longer fit.
  cloth.computeVertexNormals();
  // The arc starts at +x in the upright plane. The first turn centres it on -x, the second lays it
  // flat, and the lift sets it at the cape's top edge, which lies at 1.85 - 0.4 = 1.45.
  const clasp = torusArc(0.97, 0.05, RIM, {}, 24, 2.5)
    .rotateZ(Math.PI - 1.25)
    .rotateX(RIGHT_ANGLE)
    .translate(0, 1.44, 0);
  return [ramp(coloredMesh(cloth, ROBE, { y: -0.4 }), -2.2, 1.4, ROBE, CLOTH), clasp];
}

const upper = (): BufferGeometry =>
  joinParts([
    lathe(
      [
        [0.7, -0.15],
        [0.82, 0.35],
        [0.98, 0.95],
        [1.04, 1.3],
        [0.8, 1.5],
        [0.42, 1.66],
        [0.16, 1.72],
      ],
      0,
      1.6,
    ),
    ...SIDES.map((s) => ellipsoidPart([0.72, 1.05, 0.36 * s], [0.32, 0.38, 0.36], PLATE)),
    coloredMesh(boxPrim(0.1, 0.95, 0.12), RIM, { x: 0.93, y: 0.62, rz: -0.14 }),
    crystal(0.15, 1.4, ICE, { x: 1.08, y: 1 }),
    torusArc(0.24, 0.045, RIM, { x: 1.02, y: 1, ry: RIGHT_ANGLE }, 22),
    ...[0, 1, 2, 3].map((k) => {
      // The half step puts the four studs on the diagonals of the ring.
      const a = (TAU * (k + 0.5)) / 4;
      return lit(spherePrim(0.045, 7, 5), ICE, { x: 1.04, y: 1 + 0.24 * Math.cos(a), z: 0.24 * Math.sin(a) });
    }),
    ...[0.2, 0.42].map((y) =>
      torusArc(0.8 + 0.18 * (y - 0.2), 0.05, RIM, {}, 20, Math.PI)
        .rotateZ(-RIGHT_ANGLE)
        .rotateX(RIGHT_ANGLE)
        .translate(0.02, y, 0),
    ),
    ...furCollar(),
    ...pauldron(1),
    ...pauldron(-1),
    ...cape(),
  ]);

// Head

function greatHorn(s: number): BufferGeometry {
  const points: readonly Point3[] = [
    [0, 0.55, 0.5 * s],
    [-0.15, 0.75, 0.85 * s],
    [-0.45, 1.05, s],
    [-0.8, 1.45, 0.9 * s],
    [-0.95, 1.85, 0.7 * s],
  ];
  return tubeThrough(
    points,
    (u) => 0.11 * (1 - 0.85 * u),
    (u) => hexMix(HORN, HORN_TIP, u),
    26,
    8,
  );
}

function crown(): BufferGeometry[] {
  const spikes = Array.from({ length: 11 }, (_, k) => {
    const a = (TAU * k) / 11;
    // Spikes grow towards the front and odd ones get 0.18 more: k = 0 gives 1.2, k = 1 about 1.26,
    // while those behind stay at 0.45 or 0.63. As 11 is odd, the last spike and the first are both
    // of the even kind.
    const long = 0.45 + 0.75 * Math.max(0, Math.cos(a)) + (k % 2 ? 0.18 : 0);
    const at: Point3 = [0.52 * Math.cos(a), 0.98, 0.52 * Math.sin(a)];
    return shining(
      spikeCone(at, [0.2 * Math.cos(a), 1, 0.2 * Math.sin(a)], 0.075, long, k % 2 ? ICE : ICE_DEEP, 5),
      0.7,
    );
  });
  return [
    coloredMesh(cylinderPrim(0.54, 0.5, 0.16, 26, true), RIM, { y: 0.95 }),
    ...spikes,
    crystal(0.11, 1.4, PALE, { x: 0.56, y: 0.97 }, 1.6),
  ];
}

function head(): BufferGeometry {
  // The cap reaches 1.75 radians down from its top, a little past the equator. Where it is placed,
  // the turn of 0.55 tips it backwards, which lifts the front rim off the face.
  const helm = new SphereGeometry(0.58, 22, 12, 0, TAU, 0, 1.75).scale(1, 1.08, 1);
  return joinParts([
    ...deathSkull(0.68, { x: 0.12, y: 0.42 }, ICE),
    coloredMesh(helm, PLATE, { x: -0.1, y: 0.5, rz: 0.55 }),
    coloredMesh(boxPrim(0.1, 0.09, 0.72), RIM, { x: 0.42, y: 0.66 }),
    ...SIDES.map((s) => coloredMesh(boxPrim(0.34, 0.42, 0.06), PLATE, { x: 0.26, y: 0.2, z: 0.36 * s, ry: 0.25 * s })),
    coloredMesh(boxPrim(0.06, 0.3, 0.08), RIM, { x: 0.5, y: 0.5 }),
    torusArc(0.55, 0.045, RIM, { x: -0.02, y: 0.56, rx: RIGHT_ANGLE }, 26),
    ...SIDES.map((s) => lit(spherePrim(0.07, 8, 6), PALE, { x: 0.47, y: 0.45, z: 0.116 * s }, 1.8)),
    greatHorn(1),
    greatHorn(-1),
    ...placeParts(crown(), { x: -0.06 }),
  ]);
}

// Arms and what they hold

function arm(s: number): BufferGeometry {
  const hand: Point3 = [0, -1.72, 0];
  // The right hand is a closed fist of four stacked fingers, the left an open one whose claws
  // spread with k. So the arms aren't mirror images and can't be swapped.
  const fingers =
    s > 0
      ? [0, 1, 2, 3].map((k) => coloredMesh(boxPrim(0.2, 0.06, 0.07), RIM, { x: 0.13, y: -1.62 - 0.07 * k, z: -0.08 }))
      : [-1.5, -0.5, 0.5, 1.5].map((k) =>
          spikeCone(addScaled(hand, [0.08, -0.12, 0.06 * k]), [0.7, -1, 0.35 * k], 0.05, 0.36, PLATE, 5, RIM),
        );
  return joinParts([
    coloredMesh(cylinderPrim(0.24, 0.2, 0.8, 12), PLATE, { y: -0.4 }),
    coloredMesh(spherePrim(0.24, 12, 9), RIM, { y: -0.82 }),
    shining(spikeCone([-0.18, -0.82, 0], [-1, 0.25, 0], 0.09, 0.42, ICE_DEEP, 5, ICE), 0.7),
    coloredMesh(cylinderPrim(0.2, 0.28, 0.72, 12), PLATE, { y: -1.2 }),
    torusArc(0.28, 0.05, RIM, { y: -1.54, rx: RIGHT_ANGLE }, 20),
    coloredMesh(boxPrim(0.26, 0.28, 0.2), PLATE, { y: hand[1] }),
    ...fingers,
  ]);
}

function staff(): BufferGeometry {
  const prongs = Array.from({ length: 4 }, (_, k) => {
    const a = (TAU * k) / 4 + 0.4;
    // A point at radius r and height y on this prong's own side, so that the claw and the spike on
    // its end share one direction. The claws bulge to 0.45 and close again to 0.12, leaving a
    // cage.
    const on = (r: number, y: number): Point3 => [r * Math.cos(a), y, r * Math.sin(a)];
    const claw = tubeThrough(
      [on(0.1, 3.65), on(0.38, 4), on(0.45, 4.45), on(0.32, 4.9), on(0.12, 5.15)],
      (u) => 0.05 * (1 - 0.6 * u),
      () => RIM,
      16,
      6,
    );
    return [claw, shining(spikeCone(on(0.12, 5.13), [-0.2 * Math.cos(a), 1, -0.2 * Math.sin(a)], 0.04, 0.24, ICE))];
  });
  return joinParts([
    coloredMesh(cylinderPrim(0.07, 0.08, 6, 8), WOOD, { y: 0.6 }),
    coloredMesh(cylinderPrim(0.1, 0.1, 0.7, 8), GRIP),
    ...[-1.5, -0.7, 1, 2, 3].map((y) => coloredMesh(cylinderPrim(0.11, 0.11, 0.09, 10), RIM, { y })),
    spikeCone([0, -2.4, 0], [0, -1, 0], 0.09, 0.5, RIM),
    coloredMesh(cylinderPrim(0.16, 0.1, 0.16, 10), RIM, { y: 3.65 }),
    torusArc(0.42, 0.045, RIM, { y: 4.35, rx: RIGHT_ANGLE }, 24),
    ...prongs.flat(),
  ]);
}

interface LichKingParts {
  readonly lower: BufferGeometry;
  readonly upper: BufferGeometry;
  readonly head: BufferGeometry;
  readonly armR: BufferGeometry;
  readonly armL: BufferGeometry;
  readonly staff: BufferGeometry;
  readonly crystal: BufferGeometry;
  readonly tatter: BufferGeometry;
  readonly shard: BufferGeometry;
  readonly orb: BufferGeometry;
}

/**
 * Stays null until the first call and is never cleared afterwards. Callers hold the same
 * geometries, so changing or disposing one reaches every Lich King.
 */
let shared: LichKingParts | null = null;

/** Built for the first Lich King and shared by all. */
export function lichKingParts(): LichKingParts {
  // The value is stored only once all parts are built; if a builder throws, the next call starts
  // again.
  shared ??= {
    lower: lower(),
    upper: upper(),
    head: head(),
    armR: arm(1),
    armL: arm(-1),
    staff: staff(),
    crystal: joinParts([crystal(0.24, 1.9, ICE, {}), crystal(0.12, 1.9, PALE, { x: 0.04 }, 1.4)]),
    tatter: tatter(0.2, 0.26, (u) => hexMix(ROBE, ICE_DEEP, 0.6 * u * u)),
    shard: joinParts([crystal(0.22, 2.2, ICE_DEEP, {}, 0.8), crystal(0.12, 2, ICE, { x: 0.16, y: -0.12 })]),
    orb: joinParts([
      lit(new IcosahedronGeometry(0.26, 2), ICE_DEEP),
      lit(spherePrim(0.14, 10, 8), 0xffffff, { x: 0.15, y: 0.05 }),
    ]),
  };
  return shared;
}
