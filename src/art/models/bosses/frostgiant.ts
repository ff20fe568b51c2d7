/*
 * Models a giant of hewn ice that faces +x, as one rigged geometry. One Ice object carries the
 * shades and a seeded random stream through the functions that make the body, so the order in
 * which they run is part of the shape. Those functions return pieces at their final places in
 * model space, and the last function pushes them into a shared array while telling the rig which
 * bone and which movement they belong to. The ground is added last, and the merged result is made
 * to glow where it is cyan.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { eyeParts, glowing, hash2, hornCluster, hornPart, rockLump, spikeCone, torusArc } from './bosskit';
import { armSwing, legChannels, RigBuilder, ROOT, STILL, turnChannel } from './rig';
import { ballPart, ellipsoidPart, ellipsoidPoint, gemPart } from './solids';
import { tubeThrough } from './tubes';
import { FROST_CLIPS } from './worldclips';

/** The frost giant that marches on the city: lumps of blue ice around a cold heart. */

const SNOW = 0xf2f8ff;
const STEEL = 0xc8d8e8;
const CYAN = 0x7ff0ff;
const ICE_TIP = 0xe8ffff;
const FUR = 0x4a3a2c;
const STRAND = 0x7a6450;
const STRAND_TIP = 0xe8dcc8;
const KNOB = 0xe8e0cc;

/** Ice in all its shades, broken by the same chance every time. */
class Ice {
  readonly dark: number;
  readonly light: number;
  readonly crack: number;

  /**
   * The random function is shared, not copied: whatever draws from it shifts the values that later
   * pieces get. Adding a lump in the legs therefore changes the look of the torso, arms and head
   * as well.
   */
  constructor(
    readonly base: number,
    readonly random: () => number,
  ) {
    this.dark = hexScale(base, 0.62);
    this.light = hexLighten(base, 0.45);
    this.crack = hexMix(hexScale(base, 0.4), 0x2a3a5a, 0.5);
  }

  /** Hewn, not round: every corner lies a little nearer or farther. */
  lump(at: Point3, r: number, placement: Placement = {}, color?: number, specks = 0): BufferGeometry {
    // Draws a shade only when no colour is given, so passing a colour also shifts the stream by
    // one. The blend stays between 0.25 and 0.85, short of pure dark or light.
    const shade = color ?? hexMix(this.dark, this.light, 0.25 + 0.6 * this.random());
    // The placement is spread last and wins over the defaults: giving only sy keeps the random
    // turn, while ry: 0 fixes it. The turn is drawn in either case.
    const turned = { ry: TAU * this.random(), sx: 1, sy: 1, sz: 1, ...placement };
    const lump = rockLump(at, r, shade, turned, 1, specks, CYAN);
    const points = lump.getAttribute('position');
    for (let i = 0; i < points.count; i++) {
      const [x, y, z] = [points.getX(i) - at[0], points.getY(i) - at[1], points.getZ(i) - at[2]];
      // Scales the vertex away from or towards the lump's centre by a factor taken from its own
      // rounded position, not from the random stream. Vertices that meet at one corner get the
      // same factor and move together, so the faces do not tear apart. A hash of 0.5 gives 0.86 +
      // 0.13 = 0.99.
      const k = 0.86 + 0.26 * hash2(Math.round(40 * x) + 0.5, Math.round(40 * y) + 7 * Math.round(40 * z));
      points.setXYZ(i, at[0] + k * x, at[1] + k * y, at[2] + k * z);
    }
    // The corners have moved, so normals from before would light the old shape.
    lump.computeVertexNormals();
    return lump;
  }

  /**
   * Scatters the roots in a box of the given size around the point, and lets each icicle lean
   * slightly off straight down. With a length of 0.3 they come out between 0.15 and 0.36 long.
   */
  icicles(count: number, [x, y, z]: Point3, [w, h, d]: Point3, length: number): BufferGeometry[] {
    const { random } = this;
    return Array.from({ length: count }, () => {
      const at: Point3 = [x + w * (random() - 0.5), y + h * (random() - 0.5), z + d * (random() - 0.5)];
      const way: Point3 = [0.15 * (random() - 0.5), -1, 0.15 * (random() - 0.5)];
      return spikeCone(at, way, 0.025 + 0.02 * random(), length * (0.5 + 0.7 * random()), this.light, 5, ICE_TIP);
    });
  }

  spikes(at: Point3, way: Point3, count: number, length: number, radius = 0.09): BufferGeometry[] {
    return hornCluster(at, way, count, length, radius, this.base, ICE_TIP, this.random);
  }
}

const snowCap = (at: Point3, size: Point3): BufferGeometry => ellipsoidPart(at, size, SNOW);

// Below the belt

function leg(ice: Ice, s: number): BufferGeometry[] {
  // The sign of s mirrors the leg across z = 0; the foot's lumps reach towards +x, which is the
  // front.
  const z = 0.46 * s;
  return [
    ice.lump([0.1, 0.16, z], 0.34, { sx: 1.25, sy: 0.55, sz: 0.95, ry: 0 }, ice.dark, 0.08),
    ...[-1, 0, 1].map((k) => ice.lump([0.46, 0.09, z + 0.17 * k], 0.1, { sy: 0.8 })),
    ice.lump([0, 0.52, z], 0.3, { sy: 1.2 }),
    ...ice.spikes([0.22, 0.82, z], [1, 0.5, 0.2 * s], 3, 0.3, 0.07),
    ice.lump([0, 1.05, 0.95 * z], 0.36, { sy: 1.1 }),
    snowCap([0.08, 0.34, z], [0.26, 0.06, 0.22]),
  ];
}

function pelvis(ice: Ice): BufferGeometry[] {
  const { random } = ice;
  // The strands stand on an ellipse, 0.44 deep and 0.7 wide, just within the fur belt that hides
  // their roots, and flare outward as they fall.
  const strands = Array.from({ length: 34 }, (_, k) => {
    const a = (TAU * k) / 34;
    const at: Point3 = [0.44 * Math.cos(a), 1.4, 0.7 * Math.sin(a)];
    const way: Point3 = [0.22 * Math.cos(a), -1, 0.22 * Math.sin(a)];
    return spikeCone(at, way, 0.055, 0.34 + 0.2 * random(), STRAND, 4, STRAND_TIP);
  });
  return [
    ice.lump([0, 1.42, 0], 0.5, { sx: 0.8, sy: 0.55, sz: 1.35, ry: 0 }),
    ellipsoidPart([0, 1.45, 0], [0.47, 0.1, 0.73], FUR),
    ...strands,
    ...SIDES.map((s) => ballPart(0.07, KNOB, [0.44, 1.46, 0.12 * s], 8, 6)),
  ];
}

// Torso

const CHEST: Point3 = [0.06, 2.32, 0];
/**
 * Half-axes of the chest lump below, which is 0.82 scaled by 0.92, 0.8 and 1.15. Change both
 * together, or the cracks will sink into the ice or float off it.
 */
const CHEST_SIZE: Point3 = [0.75, 0.66, 0.94];

/** Cold light behind the ribs, and the cracks that it has made. */
function heart(ice: Ice): BufferGeometry[] {
  const at: Point3 = [0.74, 2.3, 0];
  // The outer end of a ray lies 0.04 farther back than the inner one, to follow the curve of the
  // chest.
  const rays = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * k) / 8 + 0.2;
    const on = (r: number, back: number): Point3 => [at[0] - back, at[1] + r * Math.cos(a), r * Math.sin(a)];
    return tubeBetween(on(0.2, 0.01), on(0.36, 0.05), 0.018, 0.008, CYAN, 4);
  });
  // Each crack runs outward through four points on the chest's surface, and a new draw bends it at
  // each of them. The three tubes between them taper without a step: 0.026 to 0.02, then to 0.014,
  // then to 0.008.
  const cracks = Array.from({ length: 10 }, (_, k) => {
    const a = (TAU * k) / 10 + 0.3;
    const on = (far: number): Point3 => {
      const bend = a + 0.5 * (ice.random() - 0.5);
      return ellipsoidPoint(CHEST, CHEST_SIZE, 1.2 * far * Math.sin(bend), far * Math.cos(bend));
    };
    const points = [0.4, 0.55, 0.7, 0.85].map(on);
    return points
      .slice(1)
      .map((to, i) => tubeBetween(points[i] as Point3, to, 0.026 - 0.006 * i, 0.02 - 0.006 * i, ice.crack, 4));
  });
  return [
    torusArc(0.21, 0.04, STEEL, { x: at[0], y: at[1], ry: RIGHT_ANGLE }),
    gemPart(0.16, CYAN, at, { sy: 1.3 }),
    ballPart(0.07, ICE_TIP, addScaled(at, [0.12, 0, 0]), 8, 6),
    ...rays,
    ...cracks.flat(),
  ];
}

function torso(ice: Ice): BufferGeometry[] {
  // Seven clusters climb the back, longest in the middle: 0.62 at k = 0, down to 0.29 at either
  // end. The remainder keeps its sign, so odd clusters sit at z = -0.06 in the lower half and at
  // 0.06 in the upper, while even ones stay centred.
  const ridge = [-3, -2, -1, 0, 1, 2, 3].flatMap((k) => {
    const size = 0.62 - 0.11 * Math.abs(k);
    return ice.spikes([-0.62 + 0.05 * Math.abs(k), 2.35 + 0.16 * k, 0.06 * (k % 2)], [-1, 0.7, 0.1 * k], 3, size, 0.12);
  });
  const caps: readonly (readonly [Point3, Point3])[] = [
    [
      [0.05, 2.93, 0.3],
      [0.3, 0.08, 0.3],
    ],
    [
      [-0.05, 2.95, -0.28],
      [0.32, 0.08, 0.3],
    ],
    [
      [-0.4, 2.78, 0.1],
      [0.24, 0.08, 0.34],
    ],
    [
      [0.42, 2.72, 0.36],
      [0.16, 0.06, 0.2],
    ],
    [
      [0.4, 2.74, -0.38],
      [0.18, 0.06, 0.2],
    ],
  ];
  return [
    ice.lump([0.06, 1.78, 0], 0.55, { sz: 1.15 }),
    ice.lump(CHEST, 0.82, { sx: 0.92, sy: 0.8, sz: 1.15, ry: 0 }, ice.base),
    ice.lump([-0.34, 2.32, 0], 0.62, { sz: 1.2 }, ice.dark),
    ...heart(ice),
    ...ridge,
    ...caps.map(([at, size]) => snowCap(at, size)),
  ];
}

/**
 * Belongs to the torso and does not swing with the arm. It reaches down to about 2.2 while the
 * upper arm reaches up to about 2.48, and this overlap covers the joint as the arm moves.
 */
const shoulder = (ice: Ice, s: number): BufferGeometry[] => [
  ice.lump([0, 2.6, s], 0.44, { sy: 0.9 }),
  snowCap([0, 2.95, s], [0.34, 0.09, 0.34]),
  ...ice.spikes([-0.02, 2.9, 1.08 * s], [-0.2, 1, 0.6 * s], 5, 0.5, 0.1),
  ...ice.icicles(6, [0, 2.32, 1.2 * s], [0.5, 0.06, 0.3], 0.3),
];

function arm(ice: Ice, s: number): BufferGeometry[] {
  const fist: Point3 = [0.36, 1.08, 1.32 * s];
  // Built before the rest of the arm, so the knuckles take their draws first. The four sit 0.17
  // apart across the fist, each with a claw that points down and forward.
  const fingers = [-1.5, -0.5, 0.5, 1.5].flatMap((k) => {
    const knuckle = addScaled(fist, [0.34, -0.08, 0.17 * k]);
    return [
      ice.lump(knuckle, 0.11),
      hornPart(addScaled(knuckle, [0.05, -0.05, 0]), [0.55, -1, 0], 0.22, 0.05, ice.light, ICE_TIP),
    ];
  });
  return [
    ice.lump([0.02, 2.1, 1.2 * s], 0.32, { sy: 1.2 }),
    ...ice.spikes([-0.12, 1.78, 1.32 * s], [-1, 0.2, 0.6 * s], 3, 0.36, 0.08),
    ice.lump([0.14, 1.58, 1.28 * s], 0.3, { sy: 1.25 }),
    ...ice.icicles(4, [0.1, 1.4, 1.4 * s], [0.3, 0.1, 0.2], 0.26),
    ice.lump(fist, 0.44, { sy: 0.9 }, ice.dark),
    ...fingers,
    ballPart(0.06, ICE_TIP, addScaled(fist, [0.4, 0.12, 0]), 8, 6),
  ];
}

// Head

function head(ice: Ice): BufferGeometry[] {
  // The radius runs from 0.12 at the root to about 0.027 at the tip. Squaring u keeps the horn
  // dark for longer: halfway along, only a quarter of the tip colour is mixed in.
  const horns = SIDES.flatMap((s) => [
    tubeThrough(
      [
        [0.22, 3.2, 0.24 * s],
        [0.16, 3.42, 0.5 * s],
        [0.28, 3.72, 0.62 * s],
        [0.5, 3.92, 0.52 * s],
      ],
      (u) => 0.11 * (1 - 0.85 * u) + 0.01,
      (u) => hexMix(ice.dark, ICE_TIP, u * u),
      20,
      8,
    ),
    snowCap([0.17, 3.42, 0.46 * s], [0.09, 0.05, 0.1]),
    ...eyeParts([0.58, 3.1, 0.12 * s], 0.055, CYAN, s, 0x0a1a2a, ice.crack),
  ]);
  // Follows the chin: the middle spike is 0.42 long, while the outer ones, at z = 0.25, are 0.145
  // long and set about 0.06 farther back.
  const beard = Array.from({ length: 11 }, (_, k) => {
    const z = (k - 5) * 0.05;
    return spikeCone(
      [0.52 - 0.9 * z * z, 2.86, z],
      [0.12, -1, 0.2 * z],
      0.035,
      0.42 - 1.1 * Math.abs(z),
      ice.light,
      5,
      ICE_TIP,
    );
  });
  return [
    ice.lump([0.3, 3.06, 0], 0.32, { sx: 1, sy: 1.05, sz: 1, ry: 0.3 }, ice.base),
    ice.lump([0.5, 3.22, 0], 0.16, { sx: 0.8, sy: 0.55, sz: 1.9, ry: 0 }, ice.dark),
    ...horns,
    coloredMesh(boxPrim(0.06, 0.07, 0.26), 0x0a1a2a, { x: 0.58, y: 2.92 }),
    ...[-1.5, -0.5, 0.5, 1.5].map((k) => spikeCone([0.6, 2.96, 0.06 * k], [0.1, -1, 0], 0.018, 0.08, ICE_TIP, 4)),
    ...beard,
    snowCap([0.24, 3.37, 0], [0.24, 0.07, 0.24]),
  ];
}

function frozenGround(ice: Ice): BufferGeometry[] {
  const { random } = ice;
  const around = (near: number, far: number): Point3 => {
    const a = TAU * random();
    const r = near + (far - near) * random();
    return [r * Math.cos(a), 0.04, r * Math.sin(a)];
  };
  const clusters = [0.9, 2.4, 3.9, 5.4].flatMap((a) =>
    ice.spikes([1.45 * Math.cos(a), 0, 1.45 * Math.sin(a)], [0.3 * Math.cos(a), 1, 0.3 * Math.sin(a)], 4, 0.5, 0.09),
  );
  // The snow disc's top lies 0.012 above the steel one, so the two surfaces don't flicker against
  // each other, and a rim of steel shows around it.
  return [
    coloredMesh(cylinderPrim(1.5, 1.6, 0.02, 36), STEEL, { y: 0.01 }),
    coloredMesh(cylinderPrim(1.15, 1.2, 0.02, 30), SNOW, { y: 0.022 }),
    ...Array.from({ length: 14 }, () => ice.lump(around(1, 1.7), 0.06 + 0.09 * random(), { sy: 0.7 })),
    ...clusters,
  ];
}

export function wbFrostModel(color: number): BufferGeometry {
  const ice = new Ice(color, seededRandom(149));
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const neck: Point3 = [0.2, 2.85, 0];
  // The arms and the head hang from this bone, so they follow when it turns.
  const waist = rig.bone('govde', [0, 1.6, 0], ROOT, 0.28);
  const right = rig.bone('kolR', [0, 2.52, 1.12], waist);
  const left = rig.bone('kolL', [0, 2.52, -1.12], waist);
  const skull = rig.bone('bas', neck, waist);

  for (const s of SIDES) {
    const step = legChannels([0, 1.38, 0.46 * s], 0, s > 0 ? 'A' : 'B', 0.2, 0.16);
    rig.limb(step, () => parts.push(...leg(ice, s)));
  }
  parts.push(...pelvis(ice));
  // Has to come after legs and pelvis and before the torso is pushed: it reaches back to the first
  // part, and the upper body must not end up on the root.
  rig.onSince(0, ROOT);

  parts.push(...torso(ice), ...shoulder(ice, 1), ...shoulder(ice, -1));
  for (const s of SIDES) {
    // Swings about the same point as the arm's bone. If one is moved without the other, the arm
    // will turn about a spot away from its shoulder.
    const swing = armSwing([0, 2.52, 1.12 * s], s > 0 ? 'A' : 'B', 0.12);
    rig.limb(swing, () => rig.on(s > 0 ? right : left, () => parts.push(...arm(ice, s))));
  }
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.05)], () => rig.on(skull, () => parts.push(...head(ice))));
  // Called once arms and head have bones of their own, which leaves the torso and shoulders to the
  // waist. The ground comes after it, so it stays out of the waist's reach.
  rig.rest(waist);
  rig.add(STILL, () => parts.push(...frozenGround(ice)));
  return glowing(rig.merge({ kind: 'walk', bob: 0.05, roll: 0.05, pitch: 0.02, atk: FROST_CLIPS }, [], 0.84), [CYAN]);
}
