/*
 * Builds steaming cones, lava cracks and sulphur crystals as nested lists of coloured parts. A
 * cone starts as rings of jittered points: the wall between them serves both as cracked crust and,
 * slightly smaller, as the lava behind it, while the last ring feeds the funnel in the mouth and
 * the crystals on the rim. A crack starts as a path of points with half widths, which becomes two
 * banks and a glowing channel. The builders pass one random source down and draw from it in call
 * order, so moving a call changes the shapes that come after it for the same seed.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { boulderGeometry, cylGeo, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { noisePainter, rockPainter } from '../shapes/paint';
import { shapePart, times } from '../shapes/parts';
import { ringCentroid } from './loft';
import {
  aroundY,
  basaltBoulder,
  basaltPainter,
  crackTriangles,
  FUMAROLE_MOUTH_Y,
  lavaPainter,
  orientTriangles,
  pushQuad,
  SHEEN_DIR_A,
  scaleTriangles,
  shardGeometry,
  VOLCANO_BASALT,
  VOLCANO_LAVA,
  VOLCANO_LAVA_HOT,
  VOLCANO_SULPHUR,
  VOLCANO_SULPHUR_DARK,
  VOLCANO_SULPHUR_LIGHT,
} from './volcano-kit';

/** Where the heat comes out of the ground, and the sulphur it leaves. */

function sulphurPainter(seed = 0): VertexPainter {
  // The three colours are made once per painter and then only read, since the blends below write
  // into the vertex colour.
  const [sulphur, light] = [new Color(VOLCANO_SULPHUR), new Color(VOLCANO_SULPHUR_LIGHT)];
  const dark = new Color(VOLCANO_SULPHUR_DARK);
  return (color, n, c) => {
    const v = valueNoise3(4 * c.x + seed, 4 * c.y, 4 * c.z);
    // Faces that look up turn light: with n.y at 1 and noise at 0.5 the blend is 0.9, while a
    // level normal with the same noise stays plain sulphur.
    color.lerpColors(sulphur, light, clamp(0.9 * n.y + (v - 0.5) * 0.5, 0, 1));
    // Runs second, so shade can cover the light tone. Normals that point away from the sheen
    // direction darken, and noise below 0.4 adds to that: at 0.1 it gives another 0.12.
    color.lerp(dark, clamp(-0.8 * n.dot(SHEEN_DIR_A) + (0.4 - v) * 0.4, 0, 1));
  };
}

/** Radius and height of each ring. */
type Profile = readonly (readonly [radius: number, y: number])[];

/**
 * The rings are kept beside the triangles because the jitter is random: whoever builds on the wall
 * must use these very points, not compute them again from the profile.
 */
interface Shell {
  readonly triangles: Triangle[];
  readonly rings: Point3[][];
}

/**
 * Sets one ring of points per profile entry and joins neighbouring rings with quads. Nothing
 * closes the first and last ring, so the caller has to fill the mouth.
 */
function ringShell(rng: Rng, profile: Profile, sides = 8, jitter = 0.14): Shell {
  const start = rng.range(0, Math.PI * 2);
  const rings = profile.map(([radius, y], i) =>
    times(sides, (k) => {
      // Odd rings are turned by a further 0.22 radians, so the edges of the wall do not run
      // straight up. With 8 sides a step is about 0.79 radians, so that is a little over a quarter
      // of a step.
      const angle = start + (k / sides) * Math.PI * 2 + (i % 2 ? 0.22 : 0);
      const out = radius * rng.range(1 - jitter, 1 + jitter);
      // The first ring keeps its exact height, which holds the foot below the ground; the others
      // move by up to 0.035 either way.
      return aroundY(angle, out, i ? y + rng.range(-0.035, 0.035) : y);
    }),
  );
  const triangles: Triangle[] = [];
  // The wrap lets the last side ask for k + 1 = sides and get corner 0, which closes the ring.
  const at = (i: number, k: number): Point3 => rings[i]?.[k % sides] as Point3;
  // Stops one ring early because each band needs the ring above it: five rings give four bands.
  for (let i = 0; i + 1 < rings.length; i++) {
    for (let k = 0; k < sides; k++) pushQuad(triangles, at(i, k), at(i, k + 1), at(i + 1, k + 1), at(i + 1, k));
  }
  return { triangles, rings };
}

/**
 * Hangs a smaller copy of the ring below the mouth and closes it with a shallow fan to the middle.
 * No centre is given to orientTriangles, so the faces turn up, towards someone looking into the
 * mouth.
 */
function mouthFunnel(ring: readonly Point3[], depth: number, inner = 0.6): Triangle[] {
  const [cx, cy, cz] = ringCentroid(ring);
  const floor = cy - depth;
  // The lower ring is flat although the rim is jittered. With inner at 0.6, a rim point 0.36 from
  // the centre comes down at 0.216.
  const low = ring.map(([x, , z]): Point3 => [cx + (x - cx) * inner, floor, cz + (z - cz) * inner]);
  const triangles: Triangle[] = [];
  ring.forEach((point, k) => {
    const next = (k + 1) % ring.length;
    const [a, b] = [low[k] as Point3, low[next] as Point3];
    pushQuad(triangles, point, ring[next] as Point3, b, a);
    triangles.push([[cx, floor - 0.03, cz], a, b]);
  });
  return orientTriangles(triangles);
}

/**
 * Profiles run from the foot up, and the last entry must be the mouth, because vent takes its rim
 * and top height from there. The foot lies below zero so that the wall enters the ground.
 */
const TALL_VENT: Profile = [
  [1, -0.06],
  [0.84, 0.2],
  [0.62, 0.52],
  [0.46, 0.78],
  [0.36, FUMAROLE_MOUTH_Y],
];
const SLIM_VENT: Profile = [
  [0.72, -0.06],
  [0.52, 0.26],
  [0.47, 0.5],
  [0.34, 0.72],
  [0.25, FUMAROLE_MOUTH_Y],
];
const SMALL_VENT: Profile = [
  [0.4, -0.05],
  [0.28, 0.16],
  [0.17, 0.34],
];

/**
 * Variant 1 is a slim cone with a small one beside it; other values give the broad cone. The main
 * cone has to be built before the crystals, which stand on its random rim.
 */
export function fumarole(rng: Rng, variant: number): PartList {
  const seed = rng.range(0, 40);
  // Places a shard just outside a rim corner and sinks it by 0.07, so that its foot is buried. The
  // lean grows with the corner's own x and z, which sends the tip outwards: x of 0.36 and lean of
  // 0.2 shift it by 0.072.
  const crystal = ([x, y, z]: Point3, out: number, size: number, lean: number): ShapePart =>
    shapePart(
      shardGeometry(0.07 * size, 0.26 * size, rng, { n: 4, lean: [lean * x, lean * z], foot: 0.9 }),
      VOLCANO_SULPHUR,
      [out * x, y - 0.07, out * z],
      [0, 0, 0],
      { glow: 0.3, paint: sulphurPainter(9 * out * x) },
    );
  const slim = variant === 1;
  const main = slim
    ? vent(rng, seed, SLIM_VENT, [0, 0, 0], 0.3, 0.6)
    : vent(rng, seed, TALL_VENT, [0, 0, 0], 0.32, 0.62);
  // These are corner numbers on a rim of 8, the default of ringShell. With fewer sides some of
  // them would find no point.
  const crystals = (slim ? [0, 3, 6] : [0, 2, 4, 6]).map((k) => {
    const corner = main.rim[k] as Point3;
    return slim ? crystal(corner, 1.15, rng.range(0.8, 1.2), 0.25) : crystal(corner, 1.12, rng.range(0.8, 1.3), 0.2);
  });
  return [
    main.parts,
    crystals,
    slim && vent(rng, seed, SMALL_VENT, [0.64, 0, 0.34], 0.14, 0.6).parts,
    times(3, (k) => {
      const angle = rng.range(0, Math.PI * 2);
      // The range follows the foot of the cone, whose radius is 0.72 for the slim one and 1 for
      // the broad one, so the flakes lie around its edge.
      const out = slim ? rng.range(0.7, 0.9) : rng.range(0.95, 1.1);
      const flake = { sx: rng.range(0.16, 0.26), sy: 0.07, sz: rng.range(0.12, 0.2), rough: 0.3, detail: 0 };
      return shapePart(boulderGeometry(rng, flake), VOLCANO_SULPHUR, aroundY(angle, out, 0.02), [0, angle, 0], {
        glow: 0.15,
        paint: sulphurPainter(k),
      });
    }),
  ];
}

/** A cracked cone over lava, open at its mouth. */
function vent(
  rng: Rng,
  seed: number,
  profile: Profile,
  at: Point3,
  depth: number,
  inner: number,
): { parts: PartList; rim: Point3[] } {
  const { triangles, rings } = ringShell(rng, profile);
  // The rim is in the cone's own coordinates, without the shift by at. The main cone stands at the
  // origin, so its corners can be used directly; those of a moved cone would need the shift added.
  const rim = rings[rings.length - 1] as Point3[];
  const top = profile[profile.length - 1]?.[1] ?? 0;
  const crust = crackTriangles(triangles, { f: 1.9, gap: 0.26, seed, w1: 0.11, cut: 0.66 });
  const parts = [
    shapePart(trianglesGeometry(crust), VOLCANO_BASALT, at, [0, 0, 0], { paint: ventPainter(seed, top) }),
    shapePart(trianglesGeometry(scaleTriangles(triangles, 0.93)), VOLCANO_LAVA, at, [0, 0, 0], {
      glow: 1,
      paint: lavaPainter(seed, { f: 2.6 }),
    }),
    shapePart(trianglesGeometry(mouthFunnel(rim, depth, inner)), 0xa02c0a, at, [0, 0, 0], {
      to: VOLCANO_LAVA_HOT,
      glow: 1,
    }),
  ];
  return { parts, rim };
}

/** Basalt with sulphur toward the rim. */
function ventPainter(seed: number, top: number): VertexPainter {
  const basalt = basaltPainter(seed, { warmY: 0.5 });
  const sulphur = new Color(VOLCANO_SULPHUR);
  return (color, n, c) => {
    // The basalt must be painted first, as the sulphur is blended over the colour it leaves.
    basalt(color, n, c);
    const patch = smoothstep(0.32, 0.55, valueNoise3(3 * c.x + seed, 2 * c.y, 3 * c.z));
    // Sulphur begins at 0.4 of the height and grows towards the rim. At 0.7 of the height the
    // smoothstep gives 0.5, so a full patch is blended by 0.7; the factor 1.4 makes it reach full
    // strength before the top.
    color.lerp(sulphur, clamp(1.4 * smoothstep(0.4 * top, top, c.y) * patch, 0, 1));
  };
}

/** x, z and half the width of the lava. */
type SeamPoint = readonly [x: number, z: number, halfWidth: number];

/** A channel of lava between two banks that sink into the ground. */
function lavaSeam(rng: Rng, points: readonly SeamPoint[]): ShapePart[] {
  const last = points.length - 1;
  // Each point gets a cross-section at right angles to the line between its two neighbours, which
  // shares a bend between both sides. End points stand in for their own missing neighbour.
  const sections = points.map(([x, z, half], i) => {
    const [x0, z0] = points[Math.max(0, i - 1)] as SeamPoint;
    const [x1, z1] = points[Math.min(last, i + 1)] as SeamPoint;
    // Neighbours on the same spot would divide by zero; with 1 the section folds onto its point
    // instead of becoming NaN.
    const length = Math.hypot(x1 - x0, z1 - z0) || 1;
    const at = (offset: number, y: number): Point3 => [
      x - (offset * (z1 - z0)) / length,
      y,
      z + (offset * (x1 - x0)) / length,
    ];
    // From side to side: buried foot, raised lip, lower middle of the lava, lip, foot. Only the
    // feet are random, so the channel keeps the exact half width.
    return [
      at(-half - rng.range(0.14, 0.32), -0.02),
      at(-half, 0.075),
      at(0, 0.028),
      at(half, 0.075),
      at(half + rng.range(0.14, 0.32), -0.02),
    ];
  });
  const banks: Triangle[] = [];
  const channel: Triangle[] = [];
  for (let i = 0; i < last; i++) {
    const [here, next] = [sections[i], sections[i + 1]] as [Point3[], Point3[]];
    for (let k = 0; k < 4; k++) {
      // Of the four strips between two sections the outer ones are bank and the inner ones lava.
      // They are collected apart because they become parts with different colour and glow.
      const set = k === 0 || k === 3 ? banks : channel;
      pushQuad(set, here[k] as Point3, here[k + 1] as Point3, next[k + 1] as Point3, next[k] as Point3);
    }
  }
  return [
    shapePart(trianglesGeometry(orientTriangles(banks)), 0x9a5030, [0, 0, 0], [0, 0, 0], {
      to: 0x2a2526,
      glow: 0.12,
      paint: noisePainter(0.2, 3 * (points[0]?.[0] ?? 0)),
    }),
    shapePart(trianglesGeometry(orientTriangles(channel)), VOLCANO_LAVA, [0, 0, 0], [0, 0, 0], {
      to: VOLCANO_LAVA_HOT,
      glow: 1,
    }),
  ];
}

/**
 * Width is what the middle adds to a half width of 0.02, and wiggle is the furthest a point can
 * move sideways. Count must be at least 2, because the path divides by count - 1.
 */
interface Wander {
  readonly count: number;
  readonly width: number;
  readonly wiggle: number;
  readonly phase: number;
}

/** Wanders from one point to another; narrow at both ends. */
function seamPath(
  rng: Rng,
  [x0, z0]: readonly [x: number, z: number],
  [x1, z1]: readonly [x: number, z: number],
  { count, width, wiggle, phase }: Wander,
): SeamPoint[] {
  const [dx, dz] = [x1 - x0, z1 - z0];
  const length = Math.hypot(dx, dz);
  return times(count, (u) => {
    const f = u / (count - 1);
    // The end points draw a random number too, although their sway is dropped below. Skipping that
    // draw would change what the same seed builds afterwards.
    const sway = (0.6 * Math.sin(9 * f + phase) + rng.range(-0.4, 0.4)) * wiggle;
    // Divided by the length because dx and dz carry it already, so the shift comes out as sway
    // itself. The ends stay exactly where asked, which lets seams meet there.
    const off = u && u < count - 1 ? sway / length : 0;
    // The power below 1 makes the seam widen early: the second of ten points has a sine of 0.34,
    // which becomes 0.53, so a width of 0.17 gives a half width of 0.11. A negative sine would
    // turn into NaN, hence the floor at 0.
    const half = 0.02 + width * Math.max(0, Math.sin(Math.PI * f)) ** 0.6;
    return [x0 + dx * f - dz * off, z0 + dz * f + dx * off, half];
  });
}

/**
 * Lies at 0.05, between the middle of the lava at 0.028 and the lips of the banks at 0.075, so it
 * seems to float in the channel.
 */
function crustChip(x: number, z: number, s: number): ShapePart {
  const triangle: Triangle = [
    [x - s, 0.05, z],
    [x + 0.8 * s, 0.05, z - 0.5 * s],
    [x + 0.5 * s, 0.05, z + 0.6 * s],
  ];
  return shapePart(trianglesGeometry(orientTriangles([triangle])), 0x3a1c12);
}

export function lavaCrack(rng: Rng, variant: number): PartList {
  const at = (points: readonly SeamPoint[], i: number): SeamPoint => points[i] as SeamPoint;
  if (variant === 0) {
    const main = seamPath(rng, [-2.1, 0.2], [2.1, -0.15], { count: 10, width: 0.17, wiggle: 0.3, phase: 1.3 });
    // The side branch starts from the finished main path, so it stays attached wherever the random
    // sway has put that point.
    const [x, z] = at(main, 6);
    return [
      lavaSeam(rng, main),
      lavaSeam(rng, [
        [x, z, 0.07],
        [x + 0.45, z + 0.5, 0.06],
        [x + 0.8, z + 1.05, 0.02],
      ]),
      crustChip(-0.3, at(main, 4)[1], 0.08),
      crustChip(0.9, z - 0.02, 0.06),
    ];
  }
  if (variant === 1) {
    const fork = [0.2, 0.1] as const;
    const path = seamPath(rng, [-2.5, 0], fork, { count: 6, width: 0.2, wiggle: 0.22, phase: 2.5 });
    // A path narrows to 0.02 at its end, which would pinch the crack at the fork. Index 5 is the
    // last of the 6 points and has to follow count if that changes.
    const main = path.map(([x, z, half], i): SeamPoint => [x, z, i === 5 ? 0.16 : half]);
    const arm = (end: readonly [x: number, z: number], width: number, phase: number): PartList => {
      const points = seamPath(rng, fork, end, { count: 5, width, wiggle: 0.2, phase });
      // The first point is replaced for the same reason: the arm leaves the fork at a half width
      // of 0.13 instead of 0.02.
      return lavaSeam(rng, [[...fork, 0.13], ...points.slice(1)]);
    };
    return [
      lavaSeam(rng, main),
      arm([2.5, 0.95], 0.12, 0.3),
      arm([2.3, -0.85], 0.11, 4),
      crustChip(-1.2, 0.6 * at(main, 2)[1], 0.09),
    ];
  }
  const main = seamPath(rng, [-1.6, -0.3], [1.6, 0.3], { count: 8, width: 0.26, wiggle: 0.55, phase: 0.4 });
  // Side is 1 or -1 and sends the branch towards positive or negative z.
  const branch = (i: number, side: number): PartList => {
    const [x, z] = at(main, i);
    return lavaSeam(rng, [
      [x, z, 0.08],
      [x + 0.25, z + 0.5 * side, 0.06],
      [x + 0.3, z + side, 0.02],
    ]);
  };
  return [
    lavaSeam(rng, main),
    branch(2, 1),
    branch(5, -1),
    crustChip(0.1, at(main, 4)[1], 0.11),
    crustChip(-0.8, at(main, 2)[1], 0.07),
  ];
}

/**
 * Variant 0 is a tall crystal with six around it, variant 1 a group on a basalt boulder, and other
 * values give a low field on three crusts.
 */
export function sulphurCrystals(rng: Rng, variant: number): PartList {
  const crystal = (at: Point3, r: number, height: number, lean: readonly [x: number, z: number], n = 5): ShapePart =>
    shapePart(shardGeometry(r, height, rng, { n, lean, shoulder: 0.7, foot: 0.85 }), VOLCANO_SULPHUR, at, [0, 0, 0], {
      glow: 0.3,
      paint: sulphurPainter(rng.range(0, 30)),
    });
  const crust = (x: number, z: number, s: number, y = 0.03): ShapePart =>
    shapePart(
      boulderGeometry(rng, { sx: s, sy: 0.28 * s, sz: 0.85 * s, rough: 0.32, detail: 0 }),
      0xd8c040,
      [x, y, z],
      [0, rng.range(0, 6), 0],
      { glow: 0.14, paint: rockPainter(0x8a6e1c, 0xf0e070, { seed: 7 * x }) },
    );
  if (variant === 0) {
    return [
      crust(0, 0, 0.5),
      crystal([0, 0.05, 0], 0.15, 0.95, [0.05, -0.05], 6),
      times(6, (k) => {
        // Six steps of 1.05 radians make about one full turn, and the random part is too small to
        // let neighbours swap places.
        const angle = 1.05 * k + rng.range(-0.2, 0.2);
        const at = aroundY(angle, rng.range(0.2, 0.34), 0.03);
        const [r, height] = [rng.range(0.07, 0.11), rng.range(0.35, 0.68)];
        return crystal(at, r, height, [0.3 * Math.sin(angle), 0.3 * Math.cos(angle)]);
      }),
    ];
  }
  if (variant === 1) {
    return [
      basaltBoulder(rng, 0.46, 0.5, 0.42, [0, 0.2, 0], { detail: 1 }),
      crust(0.05, 0.1, 0.34, 0.42),
      crust(0.42, 0.25, 0.22),
      crust(-0.4, -0.2, 0.18),
      crystal([0.02, 0.44, 0.05], 0.12, 0.6, [0.08, 0.1], 6),
      crystal([-0.2, 0.4, 0.12], 0.08, 0.38, [-0.2, 0.1]),
      crystal([0.22, 0.38, -0.05], 0.09, 0.44, [0.22, -0.1]),
      crystal([0.1, 0.36, 0.26], 0.07, 0.3, [0.1, 0.25]),
      crystal([0.48, 0.03, 0.3], 0.07, 0.3, [0.15, 0.1]),
    ];
  }
  return [
    crust(-0.15, 0.05, 0.52),
    crust(0.35, -0.15, 0.38),
    crust(0.2, 0.4, 0.28),
    times(9, (k) => {
      // Steps of 2.4 radians are close to the golden angle, so the nine crystals do not line up in
      // spokes. Their distance cycles through 0.12, 0.25, 0.38 and 0.51.
      const angle = 2.4 * k;
      const at = aroundY(angle, 0.12 + 0.13 * (k % 4), 0.08);
      const [r, height] = [rng.range(0.06, 0.1), rng.range(0.16, 0.36)];
      return crystal(at, r, height, [0.08 * Math.sin(angle), 0.08 * Math.cos(angle)], 4);
    }),
    shapePart(cylGeo(0.07, 0.07, 0.02, 6), 0x3a2a10, [0.34, 0.135, -0.15]),
    shapePart(cylGeo(0.05, 0.05, 0.02, 6), 0x3a2a10, [-0.36, 0.17, 0.12]),
  ];
}
