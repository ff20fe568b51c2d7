/*
 * Assembles a hovering, robed figure facing +x and merges it into one glowing geometry. Small
 * builders return lists of parts at fixed places in model space, and `voidlordModel` pushes them
 * in order into one array while the rig ties them to bones and motion channels. Order matters
 * there: robe and tendrils go in first and are bound to ROOT before the torso exists, and the
 * remaining unbound parts go to the waist. Just the robe and cape take the given colour; the
 * armour and glow colours are constants.
 */
import type { BufferGeometry } from 'three';
import { clamp, smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  distanceBetween,
  hexMix,
  hexScale,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import {
  chainLinks,
  directionTo,
  glowing,
  hash2,
  hornPart,
  recolorVertices,
  rockLump,
  spikeCone,
  standAlong,
  torusArc,
} from './bosskit';
import { VOID_LORD_CLIPS } from './realmclips';
import { armSwing, hemChannels, RigBuilder, ROOT, turnChannel } from './rig';
import { ballPart, boxPart, ellipsoidPart, gemPart } from './solids';
import { lathePart, type ProfilePoint, sheetGrid, splineFrames, tubeOnFrames, tubeThrough } from './tubes';

/** The void lord at the gate: black armour over nothing, and arms of the void that creep out from under his robe. */

const SHADOW = 0x10041c;
const ARMOR = 0x3a3450;
const ARMOR_DARK = 0x1e1a2c;
const TRIM = 0xb88ae8;
const GLOW = 0xc46aff;
const MAGENTA = 0xff4ad8;
const VOID = 0x050008;
const PINK = 0xf6a0ff;
const CHAIN = 0x5a5468;

// Robe

const ROBE: readonly ProfilePoint[] = [
  [0.78, 0.3],
  [0.7, 0.45],
  [0.55, 0.75],
  [0.42, 1.05],
  [0.33, 1.32],
];

/**
 * The skirt shades from shadow at the hem, height 0.3, up to the full colour at 1.2. The tatters
 * hide its lower edge and flare out beyond it.
 */
function robe(color: number): BufferGeometry[] {
  const skirt = lathePart(ROBE, 36, (_x, y, _z, a) => {
    if (Math.abs(y - 0.95) < 0.02) return TRIM;
    const base = hexMix(SHADOW, color, smoothstep(0.3, 1.2, y));
    return Math.sin(10 * a) > 0.6 ? hexScale(base, 0.7) : base;
  });
  const tatters = Array.from({ length: 18 }, (_, k) => {
    // `k % 3` is zero for every third tatter, which takes the shadow colour. The chain of moves
    // must keep its order: lowering by half the length puts the cone's base at the origin, so the
    // tilt swings the tip outward about that base, and just then is it turned and moved to its
    // place on the hem.
    const r = (TAU * k) / 18;
    const length = 0.22 + 0.22 * hash2(k, 2);
    // Hangs from its base and flares out.
    return coloredMesh(conePrim(0.13, length, 3), k % 3 ? color : SHADOW, { rx: Math.PI, sx: 0.3, sy: 1, sz: 1 })
      .translate(0, -length / 2, 0)
      .rotateZ(0.25)
      .rotateY(-r)
      .translate(0.74 * Math.cos(r), 0.34, 0.74 * Math.sin(r));
  });
  return [skirt, ...tatters];
}

/** Out along the ground, and curled up sideways at its end. */
function tendril(k: number): BufferGeometry {
  const t = (TAU * k) / 7 + 0.35;
  // The unit direction out from the body. `[s, w]` below is the same direction turned a quarter,
  // to one side or the other by the parity of `k`. As seven is odd, the last tendril and the first
  // curl the same way.
  const [p, q] = [Math.cos(t), Math.sin(t)];
  const m = 1 + 0.4 * hash2(k, 5);
  const a = k % 2 ? 1 : -1;
  const [s, w] = [-q * a, p * a];
  // Runs down from under the robe to the ground, out to distance `m`, and then sideways while
  // rising from 0.06 to 0.3.
  const path: readonly Point3[] = [
    [0.4 * p, 0.4, 0.4 * q],
    [0.7 * p, 0.12, 0.7 * q],
    [m * p, 0.06, m * q],
    [p * (m + 0.18) + 0.15 * s, 0.1, q * (m + 0.18) + 0.15 * w],
    [p * (m + 0.12) + 0.3 * s, 0.22, q * (m + 0.12) + 0.3 * w],
    [m * p + 0.28 * s, 0.3, m * q + 0.28 * w],
  ];
  // The radius shrinks from 0.1 to 0.012. The normal starts out leaning upward, so a cosine below
  // -0.5 picks the underside, three of the eight points in a ring, for the pink spots.
  return tubeOnFrames(
    splineFrames(path, 36),
    (u) => 0.1 * (1 - 0.88 * u),
    (u, angle) =>
      Math.cos(angle) < -0.5 && Math.sin(90 * u) > 0.6 ? PINK : hexMix(0x3a1050, 0xb050f0, smoothstep(0.5, 1, u)),
    8,
  );
}

// Torso

function torso(): BufferGeometry[] {
  const plate = recolorVertices(ellipsoidPart([0.02, 1.72, 0], [0.3, 0.38, 0.42], ARMOR), (x, y) =>
    Math.abs(y - 1.62) < 0.015 || (Math.abs(y - 1.86) < 0.012 && x > 0.2) ? TRIM : ARMOR,
  );
  // Three belts narrow from 0.3 to 0.27 as they step down from 1.42 to 1.26. They are flattened
  // front to back before being lifted into place.
  const rings = [0, 1, 2].map((k) =>
    torusArc(0.3 - 0.015 * k, 0.035, k === 1 ? ARMOR_DARK : ARMOR, { rx: RIGHT_ANGLE }, 22)
      .scale(0.85, 1, 1)
      .translate(0, 1.42 - 0.08 * k, 0),
  );
  const rays = Array.from({ length: 8 }, (_, k) => {
    const t = (TAU * k) / 8;
    // The eight rays start on a circle of radius 0.13 around the chest opening, just outside its
    // glowing ring of 0.1, and lean forward as they spread.
    const at: Point3 = [0.3, 1.74 + 0.13 * Math.sin(t), 0.13 * Math.cos(t)];
    return spikeCone(at, [0.3, Math.sin(t), Math.cos(t)], 0.015, 0.07, TRIM, 4);
  });
  return [
    plate,
    ...rings,
    ellipsoidPart([0.3, 1.74, 0], [0.04, 0.1, 0.1], VOID),
    torusArc(0.1, 0.018, GLOW, { x: 0.32, y: 1.74, ry: RIGHT_ANGLE }, 20),
    boxPart([0.34, 1.74, 0], [0.02, 0.12, 0.03], MAGENTA),
    ...rays,
    torusArc(0.34, 0.03, ARMOR_DARK, { y: 1.3, rx: RIGHT_ANGLE }),
    boxPart([0.33, 1.3, 0], [0.06, 0.12, 0.16], TRIM),
    ...chainLinks([0.25, 1.28, 0.22], [-0.05, 1.25, 0.34], 0.3, 9, CHAIN),
    ...chainLinks([0.25, 1.28, -0.22], [0.2, 1, -0.4], 0.12, 7, CHAIN),
  ];
}

function pauldron(e: number): BufferGeometry[] {
  // Each layer is smaller, 0.1 lower and a little farther out than the one above it. The trim
  // limit falls by the same 0.1, so it stays 0.1 below each layer's own centre.
  const layers = [0, 1, 2].map((k) => {
    const r = 0.26 - 0.04 * k;
    const at: Point3 = [0.02, 2.12 - 0.1 * k, (0.48 + 0.05 * k) * e];
    return recolorVertices(ellipsoidPart(at, [r, 0.55 * r, r], ARMOR, { rx: 0.4 * e }), (_x, y) =>
      y < 2.02 - 0.1 * k ? TRIM : ARMOR,
    );
  });
  const spikes = [0, 1, 2, 3].map((k) =>
    spikeCone(
      [0.12 - 0.1 * k, 2.2, (0.5 + 0.02 * k) * e],
      [0.1 - 0.12 * k, 1, 0.5 * e],
      0.04,
      k === 1 ? 0.32 : 0.22,
      ARMOR_DARK,
      5,
      TRIM,
    ),
  );
  return [...layers, ...spikes];
}

// Arms and what they hold

function arm(e: number, elbow: Point3, hand: Point3): BufferGeometry[] {
  // The gauntlet covers three quarters of the forearm and so follows whatever elbow and hand are
  // passed in.
  const long = 0.75 * distanceBetween(elbow, hand);
  // Built upright from height 0 and painted before it is stood along the forearm. The test on `y`
  // means "near the hand" just in this upright pose, so painting must come first.
  const gauntlet = recolorVertices(
    coloredMesh(cylinderPrim(0.1, 0.07, long, 10), ARMOR_DARK, { y: long / 2 }),
    (_x, y) => (y > 0.9 * long ? TRIM : ARMOR_DARK),
  );
  // The upper arm starts at the shoulder point that `voidlordModel` also uses as pivot for the
  // arm's bone and swing. The two are written out separately and must be kept alike, or the arm
  // turns about a point off its joint.
  return [
    tubeBetween([0.02, 1.98, 0.5 * e], elbow, 0.09, 0.075, ARMOR, 8),
    ballPart(0.08, ARMOR_DARK, elbow, 8, 6),
    standAlong(gauntlet, elbow, directionTo(elbow, hand)),
    ballPart(0.07, ARMOR_DARK, hand, 8, 6),
    ...[0, 1, 2, 3].map((k) => spikeCone(hand, [0.6, 0.4 * (k - 1.5), 0.3 * e], 0.012, 0.1, VOID, 4, GLOW)),
  ];
}

function crescentStaff(): BufferGeometry[] {
  // The shaft passes within 0.01 of the right hand at x 0.42, z 0.62, so moving that hand means
  // moving the staff too.
  const [x, y, z] = [0.43, 2.75, 0.62];
  const shaft = recolorVertices(tubeBetween([x, 0.05, z], [x, y, z], 0.03, 0.025, ARMOR_DARK, 8), (_x, h) =>
    Math.sin(18 * h) > 0.85 ? GLOW : ARMOR_DARK,
  );
  const bands = Array.from({ length: 7 }, (_, k) =>
    coloredMesh(cylinderPrim(0.034, 0.034, 0.03, 8), GLOW, { x, y: 0.44 + 0.35 * k, z }),
  );
  const spikes = [0, 1, 2, 3, 4].map((k) => {
    // Angles run from 0.3 to 3.1 and stay inside the crescent's arc of 1.1 pi, about 3.46. The
    // crescent's turn is negative so that its angles open toward +z, as the cosine does here.
    const a = 0.3 + 0.7 * k;
    const at: Point3 = [x, y + 0.28 * Math.sin(a), z + 0.28 * Math.cos(a)];
    return spikeCone(at, [0, Math.sin(a), Math.cos(a)], 0.02, 0.1, TRIM, 4);
  });
  return [
    shaft,
    ...bands,
    torusArc(0.28, 0.035, ARMOR, { x, y, z, ry: -RIGHT_ANGLE }, 24, 1.1 * Math.PI),
    ...spikes,
    ballPart(0.12, VOID, [x, 2.82, z], 14, 10),
    torusArc(0.17, 0.014, GLOW, { x, y: 2.82, z, rx: 1.1 }, 28),
    torusArc(0.2, 0.01, MAGENTA, { x, y: 2.82, z, rx: -0.5, rz: 0.8 }, 28),
  ];
}

function voidOrb(): BufferGeometry[] {
  // Floats 0.14 ahead of the left hand and 0.16 above it. The position is fixed here and has to
  // follow any change to that hand.
  const [x, y, z] = [0.62, 2.08, -0.6];
  return [
    ballPart(0.11, VOID, [x, y, z]),
    ...[0, 1, 2].map((k) =>
      torusArc(0.14 + 0.04 * k, 0.012, k === 1 ? MAGENTA : GLOW, { x, y, z, rx: 0.9 + 0.6 * k, ry: 0.8 * k }, 26),
    ),
    ...[0, 1, 2, 3, 4, 5].map((k) =>
      ballPart(0.015, PINK, [x + 0.25 * Math.cos(k), y + 0.1 * Math.sin(2 * k), z + 0.25 * Math.sin(k)], 5, 4),
    ),
  ];
}

// Head and what is behind it

function head(): BufferGeometry[] {
  // What comes in pairs is built once for each side by multiplying `z` with `e`. The horns thin
  // from 0.06 to 0.009 and turn to the glow colour over their last quarter.
  const halves = SIDES.flatMap((e) => [
    ellipsoidPart([0.21, 2.37, 0.07 * e], [0.0125, 0.025, 0.0375], PINK),
    boxPart([0.14, 2.25, 0.12 * e], [0.06, 0.2, 0.03], ARMOR_DARK, { rx: 0.2 * e }),
    tubeThrough(
      [
        [0.02, 2.48, 0.13 * e],
        [-0.08, 2.62, 0.3 * e],
        [-0.3, 2.66, 0.42 * e],
        [-0.48, 2.8, 0.44 * e],
        [-0.5, 3, 0.36 * e],
      ],
      (u) => 0.06 * (1 - 0.85 * u),
      (u) => hexMix(ARMOR_DARK, GLOW, smoothstep(0.75, 1, u)),
      24,
      8,
    ),
  ]);
  // `far` counts steps from the middle, so the crest falls from 0.14 at the centre to 0.09 at the
  // outer spikes, which also sit farther back.
  const crest = [-2, -1, 0, 1, 2].map((k) => {
    const far = Math.abs(k);
    return spikeCone(
      [-0.02 - 0.02 * far, 2.55, 0.07 * k],
      [-0.3, 1, 0.3 * k],
      0.025,
      0.14 - 0.025 * far,
      ARMOR_DARK,
      4,
      TRIM,
    );
  });
  return [
    ellipsoidPart([0.04, 2.36, 0], [0.2, 0.23, 0.19], ARMOR),
    ellipsoidPart([0.13, 2.32, 0], [0.09, 0.15, 0.1275], VOID),
    boxPart([0.2, 2.43, 0], [0.06, 0.04, 0.3], ARMOR_DARK),
    boxPart([0.19, 2.3, 0], [0.06, 0.24, 0.04], ARMOR_DARK),
    ...halves,
    gemPart(0.03, MAGENTA, [0.235, 2.47, 0], { sy: 1.6 }),
    ...crest,
  ];
}

function halo(): BufferGeometry[] {
  const rays = Array.from({ length: 16 }, (_, k) => {
    const t = (TAU * k) / 16;
    // A point on a circle behind the head, standing in the plane across the body's length. The
    // studs use it with 0.2 added to the angle, about half of the 0.39 between rays, which sets
    // them midway between two horns.
    const on = (x: number, r: number, a: number): Point3 => [x, 2.25 + r * Math.sin(a), r * Math.cos(a)];
    return [
      hornPart(on(-0.38, 0.8, t), [0, Math.sin(t), Math.cos(t)], k % 2 ? 0.28 : 0.45, 0.04, VOID, GLOW, 4),
      boxPart(on(-0.37, 0.7, t + 0.2), [0.02, 0.06, 0.04], PINK, { rx: -t }),
    ];
  });
  return [
    torusArc(0.78, 0.035, GLOW, { x: -0.38, y: 2.25, ry: RIGHT_ANGLE }, 48),
    torusArc(0.62, 0.02, MAGENTA, { x: -0.4, y: 2.25, ry: RIGHT_ANGLE }, 44),
    ...rays.flat(),
  ];
}

function cape(color: number): BufferGeometry {
  // `g` runs from shoulders to hem and `w` from -0.5 to 0.5 across. The half-width grows from 0.42
  // to 0.97 while the height falls from 2 to 0.25.
  const rows = Array.from({ length: 9 }, (_, i) => {
    const g = i / 8;
    return Array.from({ length: 13 }, (_, j): Point3 => {
      const w = j / 12 - 0.5;
      // On the hem row, every second point is moved up, which cuts the edge into points.
      const ragged = i === 8 && j % 2 === 0 ? 0.18 + 0.15 * hash2(j) : 0;
      // Outside the robe, which widens as well.
      const back = 0.28 + 0.58 * g + 0.1 * g * Math.cos(Math.PI * w);
      return [-back, 2 - 1.75 * g + ragged, 2 * w * (0.42 + 0.55 * g)];
    });
  });
  return sheetGrid(rows, (u, v) => {
    // With 13 columns the second one lies at 0.083, or 0.417 from the middle, so just the
    // outermost column on each side is painted as trim.
    if (Math.abs(v - 0.5) > 0.45) return TRIM;
    const shade = hexMix(color, SHADOW, u);
    return Math.sin(50 * v) > 0.8 ? hexScale(shade, 0.75) : shade;
  });
}

function debris(random: () => number): BufferGeometry[] {
  // Chips stand at even angles with a random distance of 1.1 to 1.4, while the motes scatter
  // freely between 0.6 and 1.5. Both draw from one stream, chips first, so another draw per chip
  // would move the motes as well.
  const chips = Array.from({ length: 7 }, (_, k) => {
    const a = (TAU * k) / 7;
    const far = 1.1 + 0.3 * random();
    const at: Point3 = [far * Math.cos(a), 0.8 + 1.8 * random(), far * Math.sin(a)];
    const r = 0.035 + 0.035 * random();
    const color = random() < 0.5 ? VOID : ARMOR_DARK;
    return rockLump(at, r, color, { rx: 3 * random(), ry: 3 * random() }, 0, 0.25, GLOW);
  });
  const motes = Array.from({ length: 14 }, () => {
    const a = TAU * random();
    const far = 0.6 + 0.9 * random();
    const color = random() < 0.5 ? GLOW : PINK;
    return ballPart(0.02, color, [far * Math.cos(a), 0.3 + 2.4 * random(), far * Math.sin(a)], 5, 4);
  });
  return [...chips, ...motes];
}

export function voidlordModel(color: number): BufferGeometry {
  const random = seededRandom(53);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const right: Point3 = [0.02, 1.98, 0.5];
  const left: Point3 = [0.02, 1.98, -0.5];
  const waist = rig.bone('govde', [0, 1.3, 0], ROOT, 0.3);
  const armR = rig.bone('kolR', right, waist);
  const armL = rig.bone('kolL', left, waist);
  const skull = rig.bone('bas', [0.04, 2.15, 0], waist, 0.1);

  parts.push(...robe(color));
  for (let k = 0; k < 7; k++) {
    // Weight of the writhing by distance from the vertical axis: nothing up to 0.35, 0.65 at 1 and
    // all of it from 1.35. The roots stay put under the robe while the tips sweep.
    const far = (x: number, _y: number, z: number): number => clamp(Math.hypot(x, z) - 0.35, 0, 1);
    // Odd and even tendrils use different channels with opposite signs, so neighbours don't swing
    // as one.
    const odd = k % 2 === 1;
    const writhe = turnChannel(odd ? 'hem1' : 'hem2', [0, 0.4, 0], [0, 1, 0], odd ? 0.14 : -0.14, far);
    rig.limb([writhe], () => parts.push(tendril(k)));
  }
  // Binds the robe and tendrils pushed so far to ROOT, so they don't follow the waist bone. It has
  // to stand before the torso goes in, because it takes everything from the first part on.
  rig.onSince(0, ROOT);

  parts.push(...torso(), ...pauldron(-1), ...pauldron(1));
  // The pivot of the swing is the same point as the bone's, so walking and clips turn the arm
  // about one shoulder. The staff goes in with the arm and stays in its hand.
  rig.limb(armSwing(right, 'A', 0.04), () =>
    rig.on(armR, () => parts.push(...arm(1, [0.25, 1.62, 0.62], [0.42, 1.58, 0.62]), ...crescentStaff())),
  );
  rig.limb(armSwing(left, 'B', 0.07), () =>
    rig.on(armL, () => parts.push(...arm(-1, [0.25, 1.72, -0.62], [0.48, 1.92, -0.6]), ...voidOrb())),
  );
  rig.limb([turnChannel('nod', [0.04, 2.15, 0], [0, 0, 1], -0.04)], () => rig.on(skull, () => parts.push(...head())));
  // Pushed outside the head's limb and bone, so the halo keeps to the waist and doesn't nod with
  // the head.
  parts.push(...halo());
  rig.limb(hemChannels(2, 0.25, 0.12), () => parts.push(cape(color)));
  // Gives the waist to the parts still without a bone: torso, pauldrons, halo and cape. The debris
  // is tied to ROOT instead, so it doesn't lean along with the body.
  rig.rest(waist);
  rig.on(ROOT, () => parts.push(...debris(random)));
  const gait = { kind: 'hover', bob: 0.06, lean: 0.06, atk: VOID_LORD_CLIPS } as const;
  // `glowing` is told which colours to treat, not which parts, so a new part painted in one of
  // these four is meant to be covered without further wiring.
  return glowing(rig.merge(gait, hemChannels(1.1, 0.3, 0.08), 0.93), [TRIM, GLOW, MAGENTA, PINK]);
}
