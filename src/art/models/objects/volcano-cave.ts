/*
 * Models a rocky hill with a glowing tunnel in it by stretching skins between rows of arches.
 * `archPoint` gives the smooth curve, `roughArch` shakes it into nine points, and `joinArches`
 * links neighbouring arches with quads; hill, front and tunnel reuse the same point arrays where
 * they meet, so no cracks open. `caveMouth` then adds the lava floor, fangs, boulders, columns,
 * claw marks and bones. A single `rng` passes through these steps, so changing the order or number
 * of draws reshapes whatever is built later.
 */
import { Color } from 'three';
import { smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { moved } from '../points';
import { facetGeo, type Triangle, torusArcGeo, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { rockPainter } from '../shapes/paint';
import { coneSpan, mirrored, placeGroup, shapePart, times } from '../shapes/parts';
import { type BoneColors, bonePart, skullParts } from './bones';
import {
  basaltBoulder,
  basaltColumn,
  orientTriangles,
  pushQuad,
  twistTubePart,
  VOLCANO_BASALT,
  VOLCANO_BASALT_MID,
  VOLCANO_BONE,
  VOLCANO_BONE_SHADE,
  VOLCANO_LAVA,
  VOLCANO_LAVA_HOT,
  VOLCANO_SOOT,
} from './volcano-kit';

/** A hill with a lair inside; its mouth looks along +z. */

interface Arch {
  readonly half: number;
  readonly height: number;
  readonly z: number;
  /** How far it falls back for each metre of height. */
  readonly lean?: number;
  readonly jitter?: number;
}

/** `u` runs from 0 to 1 across; both ends stand in the ground. */
function archPoint({ half, height, z, lean = 0 }: Arch, u: number): Point3 {
  // Falls from 1 to -1 as `u` grows, so the arch runs from -x to +x.
  const q = Math.cos(u * Math.PI);
  // The 0.8 power fills out the shoulders, and `max` guards it, since a negative base would give
  // NaN. The last factor makes the arch lopsided: with a height of 3.1 it reaches 2.20 at `u` 0.25
  // but 2.50 at 0.75.
  const y = height * Math.max(0, Math.sin(u * Math.PI)) ** 0.8 * (1 - 0.09 * q);
  // Sign and size of `q` are handled apart because a fractional power of a negative number is NaN.
  // Taking off 0.12 sinks both feet below the ground.
  return [-half * Math.sign(q) * Math.abs(q) ** 0.75, y - 0.12, z - lean * y];
}

function roughArch(rng: Rng, arch: Arch): Point3[] {
  const { jitter = 0 } = arch;
  // `joinArches` and the tunnel's end count on exactly nine points, with indexes 0 to 8.
  return times(9, (k) => {
    const dx = rng.range(-jitter, jitter);
    // `k % 8` is 0 for both feet, which therefore get no vertical shake and stay sunk in the
    // ground. They also use one draw fewer than the points between them.
    const dy = k % 8 ? rng.range(-jitter, jitter) : 0;
    return moved(archPoint(arch, k / 8), dx, dy, 0.6 * rng.range(-jitter, jitter));
  });
}

function joinArches(arches: readonly Point3[][]): Triangle[] {
  const triangles: Triangle[] = [];
  // `slice(1)` shifts the index by one, so `arches[i]` is the arch just before `next`. Seven hill
  // arches give 6 x 8 = 48 quads.
  arches.slice(1).forEach((next, i) => {
    const arch = arches[i] as Point3[];
    for (let k = 0; k < 8; k++) {
      pushQuad(triangles, arch[k] as Point3, arch[k + 1] as Point3, next[k + 1] as Point3, next[k] as Point3);
    }
  });
  return triangles;
}

const HILL: readonly Arch[] = [
  { half: 3.3, height: 4.2, z: 1.45, jitter: 0.1, lean: 0.13 },
  { half: 3.8, height: 4.7, z: 0.75, jitter: 0.26, lean: 0.065 },
  { half: 3.95, height: 4.4, z: -0.3, jitter: 0.32 },
  { half: 3.6, height: 3.5, z: -1.3, jitter: 0.32 },
  { half: 3, height: 2.4, z: -2.3, jitter: 0.28 },
  { half: 2.1, height: 1.2, z: -3.1, jitter: 0.2 },
  { half: 1.2, height: 0.12, z: -3.6, jitter: 0.04 },
];
const MOUTH: Arch = { half: 1.75, height: 3.1, z: 1.32, lean: 0.13, jitter: 0.13 };

function hillAndTunnel(rng: Rng): PartList {
  const hill = HILL.map((arch) => roughArch(rng, arch));
  const mouth = roughArch(rng, MOUTH);
  const deep = roughArch(rng, { half: 1.5, height: 2.5, z: -0.5, jitter: 0.1 });
  const end = roughArch(rng, { half: 1, height: 1.5, z: -2.1, jitter: 0.05 });
  // Closes the tunnel with a fan from the first foot: seven triangles cover the nine points of the
  // last arch.
  const back = times(7, (k): Triangle => [end[0] as Point3, end[k + 1] as Point3, end[k + 2] as Point3]);
  const surface = (triangles: Triangle[], color: number, more: Partial<ShapePart>): ShapePart =>
    shapePart(trianglesGeometry(triangles), color, [0, 0, 0], [0, 0, 0], more);
  // Three skins: the hill's shell, the front between its first arch and the mouth, and the tunnel.
  // The reference point for the shell lies inside the hill and the one for the front lies far
  // behind it. The tunnel is not passed to `orientTriangles` and keeps the winding of
  // `joinArches`, so the order mouth, deep, end matters.
  return [
    surface(orientTriangles(joinArches(hill), [0, 0.5, -1]), VOLCANO_BASALT, {
      paint: rockPainter(0x2c2729, 0x8a8083, { seed: 4 }),
    }),
    surface(orientTriangles(joinArches([hill[0] as Point3[], mouth]), [0, 1.5, -6]), VOLCANO_BASALT, {
      paint: rockPainter(0x3d3739, 0xa0969a, { seed: 9 }),
    }),
    surface([...joinArches([mouth, deep, end]), ...back], VOLCANO_SOOT, { glow: 0.85, paint: tunnelPainter() }),
  ];
}

/** Warmer deeper in and lower down. */
function tunnelPainter(): VertexPainter {
  const [soot, warm] = [new Color(VOLCANO_SOOT), new Color(0xb0340c)];
  return (color, _, c) => {
    // The edges are given high to low, so each factor grows as z or y falls. At z -0.25 and y 1.3
    // both are 0.5, which mixes in a quarter of the warm colour.
    color.lerpColors(soot, warm, smoothstep(0.9, -1.4, c.z) * smoothstep(2.4, 0.2, c.y));
  };
}

/** z and half width of the floor on its way in. */
const FLOOR = [
  [1.36, 1.7],
  [0.85, 1.72],
  [0.35, 1.68],
  [-0.15, 1.6],
  [-0.7, 1.45],
  [-1.3, 1.25],
  [-2.1, 1],
] as const;

function moltenFloor(rng: Rng): PartList {
  const y = 0.03;
  const triangles: Triangle[] = [];
  FLOOR.slice(1).forEach(([z1, w1], t) => {
    const [z0, w0] = FLOOR[t] as (typeof FLOOR)[number];
    // Each strip draws its own middle points, so `far` here and `near` in the next strip differ in
    // x. They still lie on the same straight edge at the same height, so the floor stays closed.
    const near: Point3 = [rng.range(-0.3, 0.3), y, z0];
    const far: Point3 = [rng.range(-0.3, 0.3), y, z1];
    pushQuad(triangles, [-w0, y, z0], near, far, [-w1, y, z1]);
    pushQuad(triangles, near, [w0, y, z0], [w1, y, z1], far);
  });
  const [crust, red] = [new Color(0x1c0906), new Color(0x8a2408)];
  const [lava, hot] = [new Color(VOLCANO_LAVA), new Color(VOLCANO_LAVA_HOT)];
  // Three blends follow one another on the way in: crust to red, then lava from z 0.4, then the
  // hottest colour from -0.6, which stops at 85 percent. The noise shifts just the first one,
  // which makes the cool edge at the mouth ragged.
  const paint: VertexPainter = (color, _, c) => {
    const v = valueNoise3(2.2 * c.x, 3, 2.2 * c.z);
    color.lerpColors(crust, red, smoothstep(1.1, 0.2, c.z + (v - 0.5) * 0.5));
    color.lerp(lava, smoothstep(0.4, -0.7, c.z)).lerp(hot, smoothstep(-0.6, -1.6, c.z) * 0.85);
  };
  return shapePart(trianglesGeometry(orientTriangles(triangles)), VOLCANO_LAVA, [0, 0, 0], [0, 0, 0], {
    glow: 1,
    paint,
  });
}

/** x, z, height and radius. */
const FLOOR_FANGS = [
  [-1.5, 1.5, 0.95, 0.22],
  [1.45, 1.55, 0.75, 0.2],
  [-1.75, 1.95, 0.5, 0.16],
  [1.7, 2, 0.4, 0.14],
] as const;

function fangs(rng: Rng): PartList {
  const fang = (from: Point3, to: Point3, r: number): ShapePart =>
    coneSpan(from, to, r, 0xb5aaa8, { to: VOLCANO_BASALT_MID });
  return [
    [0.27, 0.36, 0.45, 0.55, 0.64, 0.73].map((u, i) => {
      // This is the smooth curve, while the built mouth strays from it by up to 0.13. Starting
      // each fang 0.16 higher buries its root in the rock.
      const at = archPoint(MOUTH, u);
      // Gives base lengths of 0.5, 0.76 and 1.02, repeated once over the six fangs, plus up to
      // 0.15 by chance.
      const length = 0.5 + 0.26 * (i % 3) + rng.range(0, 0.15);
      return fang(moved(at, 0, 0.16, 0.02), moved(at, rng.range(-0.08, 0.08), -length, 0.12), 0.17);
    }),
    FLOOR_FANGS.map(([x, z, height, r]) => fang([x, -0.05, z], [x + rng.range(-0.06, 0.06), height, z + 0.04], r)),
  ];
}

/** Size, place and detail. */
const HILL_BOULDERS: readonly (readonly [size: Point3, at: Point3, detail: number])[] = [
  [[1.25, 1, 1.05], [-3.65, 0.35, 0.85], 1],
  [[1.1, 0.9, 1], [3.8, 0.3, 0.6], 1],
  [[0.55, 0.45, 0.55], [-3.25, 0.18, 2.05], 0],
  [[0.45, 0.38, 0.45], [3.3, 0.14, 1.95], 0],
  [[1.2, 0.8, 1.05], [1.5, 4, -0.7], 1],
  [[0.85, 0.6, 0.8], [-1.9, 3.6, -1.2], 0],
  [[1.5, 1.1, 1.3], [-2.7, 0.5, -2.5], 1],
  [[1.3, 1, 1.2], [2.6, 0.45, -2.7], 1],
];

/** x, z, radius and height. */
const HILL_COLUMNS = [
  [-4.35, -0.5, 0.4, 2.5],
  [-4.7, 0.1, 0.36, 1.6],
  [-4.25, -1.15, 0.38, 1.9],
  [4.45, -0.6, 0.4, 2.1],
  [4.8, 0, 0.34, 1.2],
] as const;

/** A pale scar with a dark groove in it, upright on the rock or flat on the ground. */
function clawMark(at: Point3, rot: Point3, length: number, width: number, flat: boolean): PartList {
  // The long side goes along z when the mark lies on the ground and along y when it stands on the
  // rock; the thin side takes the remaining axis.
  const scale = (w: number, l: number): Point3 => (flat ? [w, 0.012, l] : [w, l, 0.05]);
  // The groove is lifted slightly toward the viewer, or the wider scar beneath would hide it.
  const above = flat ? moved(at, 0, 0.008, 0) : moved(at, 0, 0, 0.02);
  return [
    shapePart(facetGeo(1), 0xb5aaa8, at, rot, { scale: scale(1.9 * width, length) }),
    shapePart(facetGeo(1), 0x120e0f, above, rot, { scale: scale(width, 0.9 * length) }),
  ];
}

const BONES: BoneColors = { bone: VOLCANO_BONE, shade: VOLCANO_BONE_SHADE, hollow: VOLCANO_SOOT };

function beastSkull(size: number, horns: boolean): PartList {
  const horn = (side: number): PartList => {
    const at = (x: number, y: number, z: number): Point3 => [x * size * side, y * size, z * size];
    const points = [at(0.1, 0.08, -0.02), at(0.3, 0.2, -0.06), at(0.4, 0.4, 0), at(0.36, 0.56, 0.08)];
    // The radius shrinks to 0 at the last point, so the horn ends in a tip. `side` has already
    // mirrored the points in x.
    return twistTubePart(points, (u) => 0.045 * size * (1 - u), VOLCANO_BONE_SHADE, { seg: 4 });
  };
  return [skullParts(size, BONES), horns && mirrored(horn)];
}

/**
 * Takes no `rng`, so the bones lie the same way in every variant. All of them are in front of the
 * mouth, and the four ribs shrink from 0.3 to 0.225.
 */
function lairRemains(): PartList {
  return [
    placeGroup(beastSkull(1.5, true), [0.25, 0.8, 0.2], [-2.3, 0.2, 3.3]),
    placeGroup(beastSkull(1, false), [0.2, -0.6, 0.5], [1.8, 0.12, 3.5]),
    bonePart([-1.7, 0.05, 4], [-1, 0.06, 4.3], 0.04, BONES),
    bonePart([1.3, 0.05, 2.9], [1.9, 0.05, 2.65], 0.035, BONES),
    bonePart([2.2, 0.05, 4], [2.6, 0.05, 3.6], 0.03, BONES),
    times(4, (i) =>
      shapePart(
        torusArcGeo(0.3 - 0.025 * i, 0.026, Math.PI, 7),
        VOLCANO_BONE,
        [-2.85 + 0.17 * i, 0, 3.7 + 0.07 * i],
        [0, RIGHT_ANGLE + 0.4, 0],
        { to: VOLCANO_BONE_SHADE },
      ),
    ),
  ];
}

export function caveMouth(rng: Rng): PartList {
  // The claw marks come in threes, the outer two set off a little from the middle one. The upright
  // ones tilt by -0.13 to follow the lean of the front arches, so a change to that lean must be
  // made here as well.
  return [
    hillAndTunnel(rng),
    moltenFloor(rng),
    fangs(rng),
    HILL_BOULDERS.map(([size, at, detail]) => basaltBoulder(rng, ...size, at, { detail })),
    HILL_COLUMNS.map(([x, z, r, height]) => basaltColumn(x, z, r, height, rng)),
    [-0.3, 0, 0.3].map((o) => [
      clawMark([2.45 + o, 1.75 - 0.3 * Math.abs(o), 1.19], [-0.13, 0, 0.38], 0.62, 0.045, false),
      clawMark([-0.5 + o, 0.014, 3.6 + 0.35 * Math.abs(o)], [0, 0.3, 0], 0.75, 0.045, true),
    ]),
    lairRemains(),
  ];
}
