/*
 * Models a queen who hovers in a gown of ice, with a staff in one hand and an orb over the other,
 * as one rigged geometry. The gown's profile is both the shape of the skirt and the measure by
 * which ornaments are laid on it. Small functions return pieces in model space; the last function
 * pushes them into a shared array, lower body first, and gives each group its bone and its
 * movements. One seeded random stream serves the glints on the gown and later the ice in the air,
 * so the first decides what the second gets.
 */
import type { BufferGeometry } from 'three';
import { WHITE } from '../../../core/color';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tubeBetween,
} from '../kit';
import { directionTo, glowing, hash2, hornPart, recolorVertices, standAlong, torusArc } from './bosskit';
import { FROST_QUEEN_CLIPS } from './realmclips';
import { armSwing, type Channel, hemChannels, RigBuilder, ROOT, riseChannel, STILL, turnChannel } from './rig';
import { ballPart, boxPart, ellipsoidPart, gemPart } from './solids';
import { lathePart, membrane, type ProfilePoint, sheetGrid, tubeThrough } from './tubes';

/** The frost queen of the glacier throne: a gown of ice, a collar of spikes and a snowflake on her staff. */

const BODICE = 0x24507e;
const TRIM = 0xe8f6ff;
const SKIN = 0xeaf2fb;
const HAIR = 0xf6fbff;
const HAIR_TIP = 0x8ad0ff;
const ICE = 0xa6dcf8;
const GLOW = 0x7ff2ff;
const CAPE = 0x2e5c9a;
const CAPE_TRIM = 0xd6eeff;

const icicle = (at: Point3, way: Point3, length: number, r: number, segments = 6): BufferGeometry =>
  hornPart(at, way, length, r, ICE, WHITE, segments);

// Gown

const GOWN: readonly ProfilePoint[] = [
  [0.96, 0.02],
  [0.92, 0.1],
  [0.8, 0.3],
  [0.64, 0.6],
  [0.48, 0.9],
  [0.34, 1.18],
  [0.27, 1.32],
];

/** The gown's radius at a height. */
function gownAt(y: number): number {
  // Relies on the profile running from the hem upward. Finds the first point at or above y and
  // interpolates from the one before it: y = 0.62 lies between (0.64, 0.6) and (0.48, 0.9), which
  // gives about 0.63. Above the top point the waist's 0.27 holds; below the first, both points are
  // the same and the hem's 0.96 is returned without dividing by zero.
  const k = GOWN.findIndex(([, height]) => height >= y);
  if (k < 0) return 0.27;
  const [r, high] = GOWN[k] as ProfilePoint;
  const [wide, low] = GOWN[Math.max(0, k - 1)] as ProfilePoint;
  return high > low ? wide + ((r - wide) * (y - low)) / (high - low) : r;
}

function gown(color: number): BufferGeometry[] {
  const skirt = lathePart(GOWN, 40, (_x, y, _z, a) => {
    if (Math.abs(y - 0.42) < 0.025 || Math.abs(y - 0.78) < 0.02) return TRIM;
    const base = hexMix(0x4a98d0, color, smoothstep(0.05, 0.9, y));
    // Shades 14 soft folds around the skirt, from the base colour down to 0.82 of it.
    return hexMix(base, hexScale(base, 0.82), 0.5 + 0.5 * Math.sin(14 * a));
  });
  const over: readonly ProfilePoint[] = [
    [0.66, 0.48],
    [0.56, 0.75],
    [0.43, 1.02],
    [0.31, 1.25],
  ];
  // Open on the left.
  const overskirt = lathePart(over, 40, (_x, y) => hexMix(hexLighten(color, 0.3), color, smoothstep(0.5, 1.2, y)), {
    open: TAU - 3.8,
  }).rotateY(RIGHT_ANGLE);
  // Long icicles that dip a little alternate with short ones that rise. The roots lie inside the
  // skirt, and a long one drops only about 0.04, so its tip still ends about 0.02 above the
  // ground.
  const hem = Array.from({ length: 26 }, (_, k) => {
    const t = (TAU * k) / 26;
    const at: Point3 = [0.9 * Math.cos(t), 0.06, 0.9 * Math.sin(t)];
    return k % 2
      ? icicle(at, [Math.cos(t), 0.3, Math.sin(t)], 0.16, 0.035)
      : icicle(at, [Math.cos(t), -0.15, Math.sin(t)], 0.28, 0.05);
  });
  return [skirt, overskirt, ...hem];
}

function frostOnGround(): BufferGeometry[] {
  // Lengths come from a hash of the index and not from the random stream, so changing the number
  // of shards leaves the floating ice as it is.
  const shards = Array.from({ length: 14 }, (_, k) => {
    const t = (TAU * k) / 14 + 0.11;
    const at: Point3 = [0.95 * Math.cos(t), 0, 0.95 * Math.sin(t)];
    return icicle(at, [Math.cos(t), 0.06, Math.sin(t)], 0.4 + 0.5 * hash2(k), 0.04, 4);
  });
  return [
    ...shards,
    torusArc(1.15, 0.025, TRIM, { y: 0.01, rx: RIGHT_ANGLE }, 48),
    torusArc(1.4, 0.012, ICE, { y: 0.01, rx: RIGHT_ANGLE }, 48),
  ];
}

function ornaments(color: number, random: () => number): BufferGeometry[] {
  // The counts shrink with the gown: at radii of about 0.81, 0.64 and 0.47 the beads stand some
  // 0.17, 0.16 and 0.15 apart. A bead is 0.15 wide, so they nearly touch in each row.
  const rows = (
    [
      [0.3, 30],
      [0.62, 26],
      [0.94, 20],
    ] as const
  ).flatMap(([h, count]) =>
    Array.from({ length: count }, (_, k) => {
      const a = (TAU * k) / count;
      const r = gownAt(h) + 0.015;
      // Flattened along x, then turned by -a, so the thin side faces outward and the bead lies
      // against the cloth.
      const at = { x: r * Math.cos(a), y: h - 0.03, z: r * Math.sin(a), sx: 0.3, sy: 0.55, sz: 1, ry: -a };
      return coloredMesh(spherePrim(0.075, 8, 5), k % 2 ? hexLighten(color, 0.35) : TRIM, at);
    }),
  );
  // Three bars crossed at 60 degrees make a six-armed snowflake. Four of them climb the front,
  // from 0.1 in size down to 0.064, each set just outside the gown's radius at its height.
  const brooches = [0, 1, 2, 3].flatMap((k) => {
    const h = 0.22 + 0.24 * k;
    const size = 0.1 - 0.012 * k;
    const x = gownAt(h) + 0.012;
    const bars = [0, 1, 2].map((j) => boxPart([x, h, 0], [0.01, size, 0.012], TRIM, { rx: (Math.PI * j) / 3 }));
    return [...bars, gemPart(0.22 * size, GLOW, [x + 0.01, h, 0])];
  });
  // Takes three draws a piece, 120 in all: height, angle, size. Another count here would also
  // rearrange the floating ice.
  const glints = Array.from({ length: 40 }, () => {
    const h = 0.1 + 1.1 * random();
    const a = TAU * random();
    const r = gownAt(h) + 0.008;
    return gemPart(0.012 + 0.01 * random(), WHITE, [r * Math.cos(a), h, r * Math.sin(a)]);
  });
  return [...rows, ...brooches, ...glints];
}

// Bodice and collar

function bodice(): BufferGeometry[] {
  // The sine makes eight stripes, and 48 sides give each of them six vertices. Two of the six pass
  // the test, as sin 60° is 0.87; a much coarser cylinder could miss the stripes entirely.
  const corset = recolorVertices(coloredMesh(cylinderPrim(0.265, 0.235, 0.45, 48), BODICE, { y: 1.52 }), (x, _y, z) =>
    Math.sin(8 * Math.atan2(z, x)) > 0.85 ? TRIM : BODICE,
  );
  // The two rings cover the corset's edges at about 1.3 and 1.74. The studs step forward by 0.005
  // for every 0.075 of height, which is just how fast the corset widens.
  return [
    corset,
    torusArc(0.25, 0.02, TRIM, { y: 1.31, rx: RIGHT_ANGLE }),
    torusArc(0.268, 0.018, TRIM, { y: 1.74, rx: RIGHT_ANGLE }),
    ...[0, 1, 2, 3, 4].map((k) => ballPart(0.018, TRIM, [0.242 + 0.005 * k, 1.38 + 0.075 * k, 0], 5, 4)),
    gemPart(0.05, GLOW, [0.28, 1.7, 0], { sy: 1.5 }),
    ellipsoidPart([0.02, 1.84, 0], [0.2, 0.17, 0.27], SKIN),
    ellipsoidPart([0.03, 1.8, 0], [0.21, 0.12, 0.28], BODICE),
  ];
}

function collar(color: number): BufferGeometry[] {
  // Spreads 13 spikes over 2.7 radians behind the neck, leaning back. The middle one is 0.72 long
  // and the outermost about 0.52.
  const spikes = Array.from({ length: 13 }, (_, k) => {
    const t = -1.35 + (2.7 * k) / 12;
    const way: Point3 = [-0.35, Math.cos(t), 1.1 * Math.sin(t)];
    return icicle([-0.1, 1.98, 0.12 * Math.sin(t)], way, 0.42 + 0.3 * Math.cos(0.9 * t), 0.035, 4);
  });
  const tips = [-6, -4, -2, 0, 2, 4, 6].map((m): Point3 => {
    const g = (1.25 * m) / 6;
    return [-0.25, 1.95 + 0.45 * Math.cos(g), 0.5 * Math.sin(g)];
  });
  const fan = membrane([-0.08, 1.95, 0], tips, {
    inner: hexLighten(color, 0.2),
    outer: ICE,
    sag: 0.15,
    columns: 4,
    rows: 4,
  });
  return [...spikes, ...fan];
}

// Head

function faceSide(e: number): BufferGeometry[] {
  const lock: readonly Point3[] = [
    [0.08, 2.32, 0.13 * e],
    [0.1, 2.12, 0.17 * e],
    [0.06, 1.92, 0.16 * e],
    [0.08, 1.78, 0.13 * e],
  ];
  return [
    ellipsoidPart([0.15, 2.26, 0.058 * e], [0.026, 0.026, 0.031], 0x1a3050),
    ballPart(0.018, GLOW, [0.165, 2.26, 0.058 * e], 8, 6),
    boxPart([0.155, 2.3, 0.06 * e], [0.012, 0.01, 0.06], 0x9ab8d8, { rx: -0.25 * e }),
    ellipsoidPart([0.14, 2.2, 0.085 * e], [0.008, 0.02, 0.02], 0xb8d0f0),
    tubeThrough(
      lock,
      (u) => 0.035 * (1 - 0.6 * u),
      (u) => hexMix(HAIR, HAIR_TIP, smoothstep(0.5, 1, u)),
      16,
      7,
    ),
  ];
}

function hair(): BufferGeometry[] {
  // The front of the cap, beyond x = 0.08, is painted as skin to leave a forehead. The second
  // shell of hair sits 0.03 higher and farther back, which lifts the hairline above the face.
  const cap = recolorVertices(ellipsoidPart([-0.03, 2.27, 0], [0.175, 0.189, 0.175], HAIR), (x) =>
    x > 0.08 ? SKIN : HAIR,
  );
  // The sway j changes sign from one point to the next, so a strand waves as it falls, and it
  // differs for each k. The ends stop at 1.2, 1.26 or 1.32, to avoid a straight cut.
  const strands = Array.from({ length: 7 }, (_, k) => {
    const w = 0.06 * (k - 3);
    const j = 0.05 * Math.sin(1.7 * k);
    return tubeThrough(
      [
        [-0.1, 2.3, w],
        [-0.2, 2.05, 1.3 * w + j],
        [-0.24, 1.75, 1.5 * w - j],
        [-0.26, 1.42, 1.6 * w + j],
        [-0.22, 1.2 + 0.06 * (k % 3), 1.5 * w],
      ],
      (u) => 0.055 * (1 - 0.75 * u),
      (u) => hexMix(HAIR, HAIR_TIP, smoothstep(0.55, 1, u)),
      24,
      8,
      [1, 0, 0],
    );
  });
  return [cap, ellipsoidPart([-0.04, 2.3, 0], [0.17, 0.1785, 0.17], HAIR), ...strands];
}

function crown(): BufferGeometry[] {
  const spikes = Array.from({ length: 9 }, (_, k) => {
    const t = (TAU * k) / 9;
    const at: Point3 = [0.15 * Math.cos(t), 2.4 + 0.02 * Math.cos(t), 0.15 * Math.sin(t)];
    // Only the front half gains height: 0.36 at the very front, and 0.12 from the sides round to
    // the back.
    const length = 0.12 + 0.24 * Math.max(0, Math.cos(t)) ** 2;
    return icicle(at, [0.25 * Math.cos(t), 1, 0.25 * Math.sin(t)], length, 0.025, 4);
  });
  // Tilted while still centred on the origin and only then lifted; the other way round it would
  // swing away from the head. The tilt raises the front by about 0.02, the same as the roots of
  // the spikes.
  return [
    torusArc(0.15, 0.018, TRIM, { rx: RIGHT_ANGLE }, 28).rotateZ(0.15).translate(0, 2.4, 0),
    ...spikes,
    gemPart(0.035, GLOW, [0.16, 2.45, 0], { sy: 1.4 }),
    ...SIDES.map((e) => gemPart(0.02, 0x6ad0ff, [0.11, 2.43, 0.11 * e])),
  ];
}

const head = (): BufferGeometry[] => [
  coloredMesh(cylinderPrim(0.06, 0.075, 0.18, 10), SKIN, { y: 2.02 }),
  ellipsoidPart([0.02, 2.24, 0], [0.16, 0.184, 0.147], SKIN),
  ...faceSide(-1),
  ...faceSide(1),
  coloredMesh(conePrim(0.016, 0.05, 5), SKIN, { x: 0.185, y: 2.22, rz: -RIGHT_ANGLE }),
  ellipsoidPart([0.163, 2.165, 0], [0.022, 0.0077, 0.033], 0x6a86b8),
  ...hair(),
  ...crown(),
];

// Arms and what they hold

function queenArm(color: number, s: number, elbow: Point3, hand: Point3): BufferGeometry[] {
  const shoulder: Point3 = [0, 1.9, 0.27 * s];
  const [x, y, z] = shoulder;
  const bell = hexLighten(color, 0.2);
  // Made upright with its narrow end at the origin, so that h can be read as the distance from the
  // elbow. The colouring must come before the sleeve is stood along the forearm, since after that
  // y no longer runs along it. The wide end opens towards the hand.
  const sleeve = recolorVertices(coloredMesh(cylinderPrim(0.11, 0.05, 0.22, 14), bell, { y: 0.11 }), (_x, h) =>
    hexMix(bell, ICE, smoothstep(0.1, 0.22, h)),
  );
  return [
    ballPart(0.075, BODICE, shoulder, 10, 8),
    torusArc(0.075, 0.015, TRIM, { x, y, z, ry: RIGHT_ANGLE }, 14),
    tubeBetween(shoulder, elbow, 0.055, 0.045, SKIN, 8),
    standAlong(sleeve, elbow, directionTo(elbow, hand)),
    tubeBetween(elbow, hand, 0.04, 0.03, SKIN, 8),
    ellipsoidPart(hand, [0.04, 0.028, 0.04], SKIN),
  ];
}

function staff(): BufferGeometry[] {
  const [x, z] = [0.33, 0.5];
  // The studs wind up the shaft in a spiral, 1.2 radians and 0.13 of height at a time, from 0.8 to
  // 2.36.
  const studs = Array.from({ length: 13 }, (_, k) => {
    const at: Point3 = [x + 0.03 * Math.cos(1.2 * k), 0.8 + 0.13 * k, z + 0.03 * Math.sin(1.2 * k)];
    return gemPart(0.025, ICE, at, { sy: 1.6, rz: 1.2 * k });
  });
  // Lies in the y-z plane, facing front. Turning a bar by t about x points it along the same
  // direction that on() uses, so position and angle agree. An arm runs from 0.09 behind the centre
  // out to 0.27, where its gem sits.
  const flake = Array.from({ length: 6 }, (_, k) => {
    const t = (TAU * k) / 6;
    const on = (r: number): Point3 => [x, 2.68 + r * Math.cos(t), z + r * Math.sin(t)];
    const [, ty, tz] = on(0.13);
    // Each barb is moved 0.04 along its own direction, about half its length, so that it grows out
    // of the arm instead of crossing it.
    const barbs = [-0.9, 0.9].map((turn) =>
      boxPart([x, ty + 0.04 * Math.cos(t + turn), tz + 0.04 * Math.sin(t + turn)], [0.012, 0.09, 0.012], TRIM, {
        rx: t + turn,
      }),
    );
    return [boxPart(on(0.09), [0.02, 0.36, 0.02], TRIM, { rx: t }), ...barbs, gemPart(0.022, WHITE, on(0.27))];
  });
  return [
    tubeBetween([x, 0.72, z], [x, 2.55, z], 0.025, 0.02, TRIM, 8),
    coloredMesh(conePrim(0.035, 0.12, 6), TRIM, { x, y: 0.66, z, rx: Math.PI }),
    ...studs,
    gemPart(0.1, GLOW, [x, 2.68, z], { sy: 1.6 }),
    ...flake.flat(),
  ];
}

function orb(): BufferGeometry[] {
  const [x, y, z] = [0.48, 1.84, -0.5];
  const shards = [0, 1, 2, 3].map((k) => {
    const t = (TAU * k) / 4;
    const at: Point3 = [x + 0.27 * Math.cos(t), y + 0.05 * Math.sin(2 * t), z + 0.27 * Math.sin(t)];
    return gemPart(0.028, ICE, at, { sy: 1.8 });
  });
  // Hovers clear of the hand, which is at 1.62, while the ball's lowest point is 1.72. The white
  // ball is pushed forward until it shows about 0.015 beyond the cyan one.
  return [
    ballPart(0.12, GLOW, [x, y, z], 16, 12),
    ballPart(0.07, WHITE, [x + 0.065, y + 0.03, z], 10, 8),
    torusArc(0.18, 0.01, TRIM, { x, y, z, rx: 1.2 }, 32),
    torusArc(0.21, 0.008, ICE, { x, y, z, rx: 0.3, rz: 0.9 }, 32),
    ...shards,
  ];
}

function cape(): BufferGeometry {
  // Nine rows from the shoulders to just above the ground, y = 1.95 down to 0.02. The half-width
  // grows from 0.3 to 1.05 on the way, and at the bottom the middle hangs about 1.05 back, against
  // a gown radius of 0.96.
  const rows = Array.from({ length: 9 }, (_, i) => {
    const g = i / 8;
    return Array.from({ length: 11 }, (_, j): Point3 => {
      const w = j / 10 - 0.5;
      // Outside the gown, which widens as well.
      const back = 0.2 + 0.72 * g + 0.12 * g * Math.cos(Math.PI * w) + 0.05 * Math.sin(3 * g);
      return [-back, 1.95 - 1.93 * g, 2 * w * (0.3 + 0.75 * g)];
    });
  });
  return sheetGrid(rows, (u, v) => {
    // Edges first, so that the stripes below never break up the trim at the sides and the lower
    // border.
    if (Math.abs(v - 0.5) > 0.44 || u > 0.92) return CAPE_TRIM;
    const color = hexMix(CAPE, hexScale(CAPE, 0.75), u);
    return Math.sin(40 * v) > 0.85 ? hexMix(color, CAPE_TRIM, 0.25) : color;
  });
}

function floatingIce(random: () => number): BufferGeometry[] {
  // Six draws a shard, in the order angle, distance, size, colour, height, tilt. Swapping any of
  // these statements changes every shard and the flakes after them.
  const shards = Array.from({ length: 10 }, (_, k) => {
    const a = (TAU * k) / 10 + 0.3 * random();
    const far = 1 + 0.35 * random();
    const r = 0.05 + 0.04 * random();
    const color = random() < 0.5 ? ICE : GLOW;
    return gemPart(r, color, [far * Math.cos(a), 0.6 + 2 * random(), far * Math.sin(a)], { sy: 1.9, rz: random() });
  });
  const flakes = Array.from({ length: 5 }, () => {
    const a = TAU * random();
    const far = 0.8 + 0.6 * random();
    const at: Point3 = [far * Math.cos(a), 1.2 + 1.4 * random(), far * Math.sin(a)];
    return [0, 1, 2].map((j) => boxPart(at, [0.012, 0.13, 0.012], WHITE, { rx: (Math.PI * j) / 3, ry: a }));
  });
  return [...shards, ...flakes.flat()];
}

export function frostqueenModel(color: number): BufferGeometry {
  // Used first by the ornaments and then by the floating ice, so those two calls must keep their
  // order to keep the look.
  const random = seededRandom(41);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const right: Point3 = [0, 1.9, 0.27];
  const left: Point3 = [0, 1.9, -0.27];
  const waist = rig.bone('govde', [0, 1.3, 0], ROOT, 0.3);
  const armR = rig.bone('kolR', right, waist);
  const armL = rig.bone('kolL', left, waist);
  const skull = rig.bone('bas', [0.02, 2, 0], waist, 0.1);
  // Head, arms, cape and body all get this same channel and so lift together. A group left without
  // it would come apart from the rest as she hovers; the frost on the ground is kept still
  // instead.
  const rise = riseChannel(0.04);
  /** Her hair flies back as she moves. */
  const flying: Channel = { ch: 'hem0', d: (_x, y) => [-0.08 * smoothstep(2.1, 1.3, y), 0, 0] };

  parts.push(...gown(color), ...ornaments(color, random));
  rig.add(STILL, () => parts.push(...frostOnGround()));
  // Reaches back over all parts so far, the gown, its ornaments and the frost, so it must run
  // before the bodice is pushed.
  rig.onSince(0, ROOT);
  parts.push(...bodice(), ...collar(color));
  // The hair is built inside head(), which is why the channel that blows it back is given to this
  // limb.
  rig.limb([rise, turnChannel('nod', [0.02, 2.05, 0], [0, 0, 1], -0.04), flying], () =>
    rig.on(skull, () => parts.push(...head())),
  );
  // The staff is pushed along with the arm, so it shares the bone and the swing and stays in the
  // hand. The orb is tied to the other arm in the same way.
  rig.limb([rise, ...armSwing(right, 'A', 0.05)], () =>
    rig.on(armR, () => parts.push(...queenArm(color, 1, [0.12, 1.62, 0.42], [0.31, 1.55, 0.48]), ...staff())),
  );
  rig.limb([rise, ...armSwing(left, 'B', 0.07)], () =>
    rig.on(armL, () => parts.push(...queenArm(color, -1, [0.15, 1.65, -0.44], [0.44, 1.62, -0.5]), ...orb())),
  );
  // The first number matches the cape's top edge at 1.95, where it hangs from the shoulders.
  rig.limb([rise, ...hemChannels(1.95, 0.05, 0.12)], () => parts.push(cape()));
  rig.rest(waist);
  // Put on the root after the waist has taken what was left, so the ice in the air does not turn
  // with her upper body.
  rig.on(ROOT, () => parts.push(...floatingIce(random)));
  const body = [rise, ...hemChannels(1.2, 0.05, 0.06)];
  return glowing(rig.merge({ kind: 'hover', lean: 0, atk: FROST_QUEEN_CLIPS }, body), [GLOW], 1.4);
}
