/*
 * Builds the Reaper's body, weapon and lantern as separate vertex-coloured geometries, each around
 * its own origin so that it can be moved on its own. The larger pieces are lists of small kit
 * shapes that are painted, placed and fused with joinParts; one skull list is reused at several
 * sizes, from chain ends to the head itself. Forward is +x, and a side factor s of 1 or -1 picks
 * +z or -z. deathParts runs the builders once and keeps the result in module state, which later
 * calls hand out again.
 */
import { type BufferGeometry, ExtrudeGeometry, LatheGeometry, Shape, SphereGeometry, Vector2 } from 'three';
import { clamp, TAU } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  hexMix,
  joinParts,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
} from '../kit';
import { recolorVertices, spikeCone, torusArc } from './bosskit';
import { gemPart } from './solids';
import { sheetGrid, tubeThrough } from './tubes';

/** What the Reaper is put together from. `m` of a part tells how strongly it glows. */

const BONE = 0xd6cfbc;
const SOCKET = 0x0c0a10;
const TOOTH = 0xeae4d2;
const ROBE = 0x15121a;
const CLOTH = 0x3a3048;
const COLLAR = 0x1a1720;
const RIM = 0x5a5560;
const METAL = 0x585e6a;
const GOLD = 0x8c7a48;
const WOOD = 0x231b1f;
const SOUL = 0x60ff90;
const PALE = 0xeafff0;

/** A part that glows. */
export const lit = (shape: BufferGeometry, color: PartColor, at: Placement = {}, glow = 1): BufferGeometry =>
  coloredMesh(shape, color, { ...at, m: glow });

/** From one colour at a height to another. */
export const ramp = (part: BufferGeometry, low: number, high: number, from: number, to: number): BufferGeometry =>
  recolorVertices(part, (_x, y) => hexMix(from, to, clamp((y - low) / (high - low), 0, 1)));

/** A skull that looks along +x. */
export function deathSkull(scale: number, at: Placement = {}, eyes = SOUL): BufferGeometry[] {
  // Modelled with a cranium of radius 0.5, before scaling. The glowing eyes are smaller than their
  // sockets but stand further out: an eye reaches x 0.49 + 0.075 = 0.565, the dark socket 0.4 +
  // 0.14 = 0.54.
  const parts = [
    coloredMesh(spherePrim(0.5, 14, 10), BONE, { sx: 1, sy: 0.95, sz: 0.88 }),
    coloredMesh(boxPrim(0.34, 0.3, 0.6), BONE, { x: 0.24, y: -0.34 }),
    coloredMesh(boxPrim(0.38, 0.13, 0.5), BONE, { x: 0.24, y: -0.58 }),
    ...SIDES.flatMap((s) => [
      coloredMesh(spherePrim(0.14, 8, 6), SOCKET, { x: 0.4, y: 0.04, z: 0.17 * s }),
      lit(spherePrim(0.075, 7, 5), eyes, { x: 0.49, y: 0.04, z: 0.17 * s }),
    ]),
    coloredMesh(boxPrim(0.06, 0.12, 0.07), SOCKET, { x: 0.46, y: -0.16 }),
    coloredMesh(boxPrim(0.04, 0.05, 0.42), SOCKET, { x: 0.42, y: -0.48 }),
    ...[-2, -1, 0, 1, 2].map((k) => coloredMesh(boxPrim(0.05, 0.1, 0.055), TOOTH, { x: 0.43, y: -0.46, z: 0.08 * k })),
  ];
  // Scaling is a pass of its own before `at`, so the offsets in `at` are in the units of the
  // surrounding part and don't shrink with the skull.
  return placeParts(placeParts(parts, { s: scale }), at);
}

// Robe

const HEM = 24;
/** 0 up to 1, by the number of a rag. */
const ragHash = (r: number): number => {
  // Subtracting the floor leaves the fractional part, which stays in 0 to 1 for a negative sine
  // too. The result depends on r alone, so the hem is torn the same way on every run.
  const v = 43758 * Math.sin(12.9898 * r);
  return v - Math.floor(v);
};

/** A robe whose lowest edge is torn into points. */
function tornRobe(): BufferGeometry {
  const outline = [
    [1.3, -0.3],
    [1.22, 0.25],
    [1.04, 0.9],
    [0.86, 1.55],
    [0.72, 1.95],
    [0.66, 2.15],
  ].map(([r, y]) => new Vector2(r, y));
  // Two columns of vertices to a rag. Starting a quarter turn back puts the lathe's seam at -x,
  // behind the figure; the doubled vertices there both get an angle of pi and so rag 12, which
  // keeps the hem closed.
  const robe = new LatheGeometry(outline, 2 * HEM, -RIGHT_ANGLE);
  const at = robe.getAttribute('position');
  for (let i = 0; i < at.count; i++) {
    // Only the lowest ring, at -0.3, gets past this; the next one up is at 0.25.
    if (at.getY(i) >= -0.29) continue;
    // atan2 gives -pi to pi; adding a full turn and taking the remainder makes that 0 to TAU.
    // Rounding can still reach HEM just short of a full turn, and the second remainder brings it
    // back to rag 0.
    const angle = (Math.atan2(at.getZ(i), at.getX(i)) + TAU) % TAU;
    const r = Math.round((angle * HEM) / TAU) % HEM;
    // Even rags end between -0.35 and -0.55, odd ones between -0.65 and -0.85, so short and long
    // points alternate. Rag 0 has hash 0 and ends at -0.35.
    at.setY(i, -0.3 - (r % 2 ? 0.35 : 0.05) - 0.2 * ragHash(r));
  }
  // The lathe's own normals belong to the untorn hem, so they are worked out again from the moved
  // vertices.
  robe.computeVertexNormals();
  return ramp(coloredMesh(robe, ROBE), -0.6, 2.1, 0x0e0c12, CLOTH);
}

/**
 * Modelled hanging straight down from y 0, then tilted as one piece. With rz 0.255 the point at
 * -2.15 swings forward by about 0.54, to x 1.3, which follows the flare of the robe.
 */
function tabard(): BufferGeometry[] {
  const plate = new ExtrudeGeometry(
    new Shape([
      new Vector2(-0.22, 0),
      new Vector2(0.22, 0),
      new Vector2(0.36, -1.85),
      new Vector2(0, -2.15),
      new Vector2(-0.36, -1.85),
    ]),
    { depth: 0.04, bevelEnabled: false },
  ).rotateY(RIGHT_ANGLE);
  // The quarter turn of the plate makes its depth run from x 0 to 0.04, so marks at x 0.05 sit
  // just in front of the cloth.
  const rings = [-0.45, -0.95, -1.45].flatMap((y, k) => [
    torusArc(0.09 + 0.02 * k, 0.016, SOUL, { x: 0.05, y, ry: RIGHT_ANGLE, m: 1 }, 16),
    lit(boxPrim(0.02, 0.26, 0.02), SOUL, { x: 0.05, y }),
  ]);
  const parts = [
    coloredMesh(plate, COLLAR),
    ...SIDES.map((s) =>
      coloredMesh(boxPrim(0.03, 1.7, 0.09), GOLD, { x: 0.035, y: -0.88, z: 0.25 * s, rx: -0.07 * s }),
    ),
    ...rings,
  ];
  return placeParts(parts, { x: 0.76, y: 1.9, rz: 0.255 });
}

function lower(): BufferGeometry {
  // Links are 0.09 apart but 0.1 across, and every second one is turned a quarter, so they look
  // interlocked. The last link is at y 1.51 and the small skull hangs below it at 1.36.
  const chains = SIDES.flatMap((s) => [
    ...Array.from({ length: 4 }, (_, k) =>
      torusArc(
        0.05,
        0.016,
        METAL,
        { x: 0.7 + 0.035 * k, y: 1.78 - 0.09 * k, z: 0.42 * s, ry: k % 2 ? RIGHT_ANGLE : 0 },
        10,
      ),
    ),
    ...deathSkull(0.2, { x: 0.86, y: 1.36, z: 0.43 * s }),
  ]);
  return joinParts([
    tornRobe(),
    ...tabard(),
    torusArc(0.74, 0.07, METAL, { y: 1.98, rx: RIGHT_ANGLE }, 30),
    ...deathSkull(0.26, { x: 0.84, y: 1.98 }),
    ...chains,
  ]);
}

// Torso

function shoulderPad(s: number): BufferGeometry[] {
  // Dome and rim share this centre. The side enters through the sign of s in each z, not through a
  // negative scale, which would turn the triangles inside out. The skull's turn of -RIGHT_ANGLE *
  // s makes it look outward on either side.
  const at = { y: 1.42, z: 0.92 * s };
  return [
    coloredMesh(domePrim(0.5), COLLAR, at),
    torusArc(0.43, 0.05, RIM, { ...at, rx: RIGHT_ANGLE }, 24),
    ...[-1, 0, 1].map((k) =>
      spikeCone(
        [0.22 * k, 1.82, (0.98 + 0.04 * Math.abs(k)) * s],
        [0.3 * k, 1, 0.45 * s],
        0.07,
        0.46 - 0.08 * Math.abs(k),
        METAL,
      ),
    ),
    ...deathSkull(0.3, { x: 0.1, y: 1.55, z: 1.36 * s, ry: -RIGHT_ANGLE * s }),
  ];
}

function upper(): BufferGeometry {
  const outline = [
    [0.68, -0.15],
    [0.78, 0.35],
    [0.92, 0.95],
    [0.98, 1.3],
    [0.75, 1.5],
    [0.4, 1.65],
    [0.15, 1.72],
  ].map(([r, y]) => new Vector2(r, y));
  // Each rib is stretched about its own centre before it is moved; scaling after the move would
  // stretch the 0.22 offset as well. The second pair reaches x 0.22 + 1.35 * 0.6 = 1.03, clear of
  // the robe, whose radius there is about 0.89.
  const ribs = [0.55, 0.6, 0.58, 0.5].flatMap((r, k) =>
    SIDES.map((s) =>
      torusArc(r, 0.045, BONE, {}, 14, 1.25)
        .rotateX(s * RIGHT_ANGLE)
        .scale(1.35, 1, 1.1)
        .translate(0.22, 0.6 + 0.22 * k - (k === 3 ? 0.02 : 0), 0),
    ),
  );
  const collar = new SphereGeometry(0.85, 22, 4, RIGHT_ANGLE + 1.4, 3.4, 0.55, 0.5)
    .scale(1, 1.2, 1)
    .translate(0, 0.85, 0);
  const chain: readonly Point3[] = [
    [0.72, 1.34, 0.62],
    [1, 1.1, 0.34],
    [1.06, 1, 0],
    [1, 1.1, -0.34],
    [0.72, 1.34, -0.62],
  ];
  return joinParts([
    ramp(coloredMesh(new LatheGeometry(outline, 32, -RIGHT_ANGLE), ROBE), 0, 1.6, ROBE, CLOTH),
    coloredMesh(spherePrim(0.32, 14, 10), SOCKET, { x: 0.78, y: 0.92, sx: 0.5, sy: 1, sz: 1 }),
    gemPart(0.13, SOUL, [0.95, 0.92, 0], { sy: 1.4, m: 1 }),
    ...ribs,
    coloredMesh(boxPrim(0.06, 0.9, 0.09), BONE, { x: 0.86, y: 0.4, rz: -0.2 }),
    tubeThrough(
      chain,
      () => 0.022,
      () => METAL,
      20,
      5,
    ),
    coloredMesh(collar, COLLAR),
    ...[-2, -1, 0, 1, 2].map((k) => {
      // Pi is straight back, so the five spikes fan out to about 71 degrees on either side of it,
      // with the middle one longest.
      const a = Math.PI + 0.62 * k;
      const at: Point3 = [0.5 * Math.cos(a), 1.78, 0.5 * Math.sin(a)];
      return spikeCone(at, [0.6 * Math.cos(a), 1, 0.6 * Math.sin(a)], 0.06, k === 0 ? 0.6 : 0.42, METAL);
    }),
    ...shoulderPad(1),
    ...shoulderPad(-1),
  ]);
}

function head(): BufferGeometry {
  // Open to the front.
  const hood = new SphereGeometry(0.62, 22, 14, 0, TAU, 0.85, Math.PI - 0.85).rotateZ(-RIGHT_ANGLE).scale(1, 1.12, 1);
  const spikes = Array.from({ length: 9 }, (_, k) => {
    const a = (TAU * k) / 9;
    const at: Point3 = [0.48 * Math.cos(a), 0.42, 0.48 * Math.sin(a)];
    // Spike 0 points forward and is the longest. With nine spikes its two neighbours differ: spike
    // 1 gets 0.32, spike 8 gets 0.44.
    const long = k === 0 ? 0.62 : k % 2 ? 0.32 : 0.44;
    return spikeCone(at, [0.28 * Math.cos(a), 1, 0.28 * Math.sin(a)], 0.055, long, GOLD);
  });
  // The pale pupils are placed by hand from the skull's scale and offset: z is 0.17 * 0.64 = 0.109
  // and y is 0.04 * 0.64 - 0.02 = 0.006, with x slightly ahead of the green eye. Change the
  // skull's placement and they have to follow.
  const parts = [
    ramp(coloredMesh(hood, ROBE), -0.2, 1.1, ROBE, CLOTH),
    coloredMesh(domePrim(0.5), CLOTH, { x: -0.06, y: 0.28, sx: 1, sy: 0.85, sz: 1 }),
    spikeCone([-0.3, 0.2, 0], [-1, -0.2, 0], 0.42, 0.85, ROBE, 10),
    torusArc(0.47, 0.06, CLOTH, { x: 0.42, ry: RIGHT_ANGLE }, 24),
    ...deathSkull(0.64, { x: 0.16, y: -0.02 }),
    ...SIDES.map((s) => lit(spherePrim(0.06, 8, 6), PALE, { x: 0.49, y: 0.006, z: 0.109 * s })),
    torusArc(0.48, 0.045, GOLD, { y: 0.42, rx: RIGHT_ANGLE }, 26),
    gemPart(0.08, SOUL, [0.52, 0.44, 0], { sy: 1.4, m: 1 }),
    ...spikes,
  ];
  // Raised last, so the numbers above are measured from near the centre of the skull, while the
  // origin of the finished part lies 0.45 below.
  return joinParts(placeParts(parts, { y: 0.45 }));
}

// Arms and what they hold

function arm(s: number): BufferGeometry {
  // The bounds run downward, which ramp allows because both differences turn negative: y -0.1
  // gives 0 and CLOTH, -0.775 gives 0.5, -1.45 gives 1 and ROBE.
  const sleeve = ramp(
    coloredMesh(cylinderPrim(0.2, 0.42, 1.45, 18, true), ROBE, { y: -0.72 }),
    -0.1,
    -1.45,
    CLOTH,
    ROBE,
  );
  // Closed fingers for the side with s above 0; `claw` is the open hand of the other. Both lists
  // are built in either case and one is joined in.
  const grip = [0, 1, 2, 3].map((k) =>
    coloredMesh(boxPrim(0.16, 0.05, 0.055), BONE, { x: 0.1, y: -1.64 - 0.06 * k, z: -0.06 * s }),
  );
  const claw = [-1.5, -0.5, 0.5, 1.5].map((k) =>
    spikeCone([0.05 * k, -1.82, 0], [0.3 * k, -1, 0.15 * s], 0.035, 0.34, BONE, 5),
  );
  return joinParts([
    sleeve,
    torusArc(0.42, 0.05, COLLAR, { y: -1.44, rx: RIGHT_ANGLE }, 22),
    coloredMesh(cylinderPrim(0.06, 0.07, 0.5, 7), BONE, { y: -1.45 }),
    coloredMesh(boxPrim(0.2, 0.24, 0.1), BONE, { y: -1.72 }),
    ...(s > 0 ? grip : claw),
    spikeCone([0.08, -1.68, -0.06 * s], [0.7, -0.6, -0.4 * s], 0.035, 0.2, BONE, 5),
  ]);
}

/**
 * The origin lies in the grip, the dark sleeve from y -0.35 to 0.35. The shaft runs from -2.6 to
 * 3.6.
 */
function scythe(): BufferGeometry {
  // A crescent from the top of the shaft to a tip ahead of it and below.
  const blade = new Shape();
  blade.moveTo(0, 0.25);
  blade.quadraticCurveTo(1.7, 0.8, 3.1, -1.05);
  blade.quadraticCurveTo(1.55, -0.05, 0, -0.3);
  // The bevel adds 0.02 to both faces, so the steel spans z -0.02 to 0.07; moving it by half the
  // depth centres it on the shaft, at -0.045 to 0.045.
  const steel = new ExtrudeGeometry(blade, {
    depth: 0.05,
    bevelEnabled: true,
    bevelThickness: 0.02,
    bevelSize: 0.02,
    bevelSegments: 1,
    curveSegments: 16,
  }).translate(0, 0, -0.025);
  // Samples the blade's lower curve again, from shaft to tip, with the quadratic Bezier written
  // out: ends (0, -0.3) and (3.1, -1.05), control point (1.55, -0.05). At t 0.5 that gives (1.55,
  // -0.3625). These numbers must match the second curve of `blade`.
  const edge = Array.from({ length: 15 }, (_, i): Point3[] => {
    const t = i / 14;
    const x = 2 * t * (1 - t) * 1.55 + t * t * 3.1;
    const y = -0.3 * (1 - t) ** 2 - 0.1 * t * (1 - t) - 1.05 * t * t;
    // The bevel pushes the steel outward by 0.02, so the strip is lowered by 0.03 to stay outside
    // it.
    return [-0.035, 0.035].map((z): Point3 => [x, y - 0.03, z]);
  });
  const glowEdge = sheetGrid(edge, () => SOUL);
  // The sheet is made without a placement and so without an `m`; its glow is written straight into
  // the attribute, for all vertices.
  glowEdge.getAttribute('mat').array.fill(1);
  // Skull, back spike, blade and glowing edge share this height. Blade and edge also need the same
  // x, or the glow leaves the steel.
  const high = 3.35;
  return joinParts([
    coloredMesh(cylinderPrim(0.065, 0.075, 6.2, 8), WOOD, { y: 0.5 }),
    coloredMesh(cylinderPrim(0.095, 0.095, 0.7, 8), COLLAR),
    ...[-1.6, -0.8, 0.9, 1.8, 2.7].map((y) => coloredMesh(cylinderPrim(0.1, 0.1, 0.08, 10), METAL, { y })),
    spikeCone([0, -2.6, 0], [0, -1, 0], 0.08, 0.5, METAL),
    coloredMesh(conePrim(0.1, 0.3, 8), METAL, { y: 3.74 }),
    ...deathSkull(0.42, { x: 0.08, y: high }),
    spikeCone([-0.1, high, 0], [-1, 0.25, 0], 0.12, 0.9, METAL),
    coloredMesh(steel, METAL, { x: 0.12, y: high }),
    ...placeParts([glowEdge], { x: 0.12, y: high }),
  ]);
}

function lantern(): BufferGeometry {
  // The bars span y -0.32 to -0.68 and so bite a little into both the roof and the floor plate,
  // leaving no gap.
  const bars = Array.from({ length: 6 }, (_, k) => {
    const a = (TAU * k) / 6;
    return coloredMesh(cylinderPrim(0.014, 0.014, 0.36, 4), METAL, {
      x: 0.16 * Math.cos(a),
      y: -0.5,
      z: 0.16 * Math.sin(a),
    });
  });
  return joinParts([
    ...[0, 1, 2].map((k) => torusArc(0.045, 0.014, METAL, { y: -0.04 - 0.075 * k, ry: k % 2 ? RIGHT_ANGLE : 0 }, 10)),
    coloredMesh(conePrim(0.24, 0.16, 6), METAL, { y: -0.26 }),
    ...bars,
    coloredMesh(cylinderPrim(0.19, 0.2, 0.05, 6), METAL, { y: -0.7 }),
    lit(spherePrim(0.1, 10, 8), SOUL, { y: -0.5, sx: 1, sy: 1.7, sz: 1 }),
    lit(spherePrim(0.05, 8, 6), PALE, { x: 0.07, y: -0.5 }),
  ]);
}

/** A strip of a robe's hem, hanging from its upper edge; `wide` is half of that, `long` a quarter of its length. */
export const tatter = (wide: number, long: number, color: (u: number) => number): BufferGeometry =>
  sheetGrid(
    [0, 1, 2, 3, 4].map((i): Point3[] => {
      // The half width falls slowly at first and then faster: with `wide` 0.16 it is 0.165 at the
      // top, about 0.108 halfway and 0.005 at the end. The added 0.005 keeps the last row from
      // collapsing into a single point.
      const w = wide * (1 - (i / 4) ** 1.5) + 0.005;
      return [
        [-w, -long * i, 0.02 * i],
        [w, -long * i - 0.03, 0.02 * i],
      ];
    }),
    color,
  );

/** The trail of a floating skull. */
const wisp = (): BufferGeometry =>
  joinParts([
    spikeCone([-0.3, 0, 0], [-1, 0.2, 0], 0.42, 1.5, 0xffffff, 9),
    spikeCone([-0.3, 0.1, 0], [-1, 0.55, 0], 0.26, 1, 0xffffff, 7),
  ]);

interface DeathParts {
  readonly lower: BufferGeometry;
  readonly upper: BufferGeometry;
  readonly head: BufferGeometry;
  readonly armR: BufferGeometry;
  readonly armL: BufferGeometry;
  readonly scythe: BufferGeometry;
  readonly lantern: BufferGeometry;
  readonly tatter: BufferGeometry;
  readonly skull: BufferGeometry;
  readonly wisp: BufferGeometry;
}

/**
 * Null until the first call of deathParts.
 */
let shared: DeathParts | null = null;

/** Built for the first Reaper and shared by all. */
export function deathParts(): DeathParts {
  // Later calls get the same geometry objects. `readonly` guards just the fields, so moving,
  // recolouring or disposing a part in place would change it for every Reaper; clone it first.
  shared ??= {
    lower: lower(),
    upper: upper(),
    head: head(),
    armR: arm(1),
    armL: arm(-1),
    scythe: scythe(),
    lantern: lantern(),
    tatter: tatter(0.16, 0.24, (u) => hexMix(ROBE, 0x2c4a3a, u * u)),
    skull: joinParts(deathSkull(1)),
    wisp: wisp(),
  };
  return shared;
}
