/*
 * Grows five kinds of plant, each from an exported function that takes a random generator and a
 * variant number. Inner helpers first fix a skeleton of points, such as a crown, a cane's curve or
 * a leaf tip, and then hang parts on those points so that stems and leaves meet. The generator is
 * shared all the way down, so the order and number of draws decide the whole plant, and variants
 * use different numbers of draws. Wind values tend to grow away from the ground, with neighbouring
 * parts given similar values so that they sway together.
 */
import { TAU } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { moved } from '../points';
import { ballGeo, bladeGeometry, coneGeo, cylGeo, noisyRock, petalFan, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter } from '../shapes/paint';
import { coneSpan, cylSpan, limbChain, radial, tiltQuat } from '../shapes/parts';
import {
  FALLS_LEAF_DARK,
  flowerColor,
  frondGeometry,
  frustumBand,
  grassTuft,
  type LeafOptions,
  ribbedLeaf,
  ribbonGeometry,
  smallFlower,
  yawPitchQuat,
} from './falls-kit';

/** Willow, tree fern, bamboo, giant leaves and orchids. */

const WILLOW_BARK = 0x7a6248;
const WILLOW_BARK_DARK = 0x4a3b2e;

/**
 * Angles are in radians; the seed goes to the mound's gradient painter, not to the random
 * generator.
 */
interface Curtain {
  readonly strands: number;
  readonly seed: number;
  /** Where around the mound the strands hang. */
  readonly from?: number;
  readonly sweep?: number;
}

/** A mound of leaves whose strands end between 0.6 and 1.5 above the ground. */
function willowMound(rng: Rng, centre: Point3, size: number, curtain: Curtain): PartList {
  // The default for "from" is evaluated only when the caller leaves it out, so giving a start
  // angle also saves one random draw.
  const { strands, seed, from = rng.range(0, 6), sweep = TAU } = curtain;
  const mound: ShapePart = {
    geo: noisyRock(0.72 * size, rng, { jitter: 0.22, squash: 0.62 }),
    color: 0xc4e878,
    pos: centre,
    rot: [0, rng.range(0, 6), 0],
    wind: 0.45,
    paint: gradientPainter(0x4f9f4c, 0xc8ec7c, seed),
  };
  const [x, y, z] = centre;
  const hanging = Array.from({ length: strands }, (_, k): ShapePart => {
    // Spreads the strands over the sweep with a jitter of up to 0.14 either way; the first stands
    // near "from" and the last one step short of the end.
    const angle = from + (sweep * k) / strands + rng.range(-0.14, 0.14);
    const reach = size * rng.range(0.9, 1.12);
    // A height above the ground, not a length, so strands from high and low mounds end in the same
    // band.
    const end = rng.range(0.6, 1.5);
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const at = (out: number, height: number): Point3 => [x + out * reach * cos, height, z + out * reach * sin];
    // Starts inside the mound so that the root is hidden, swings out past its edge and falls
    // slightly inward. The third point is halfway down: from y 5 to an end at 1 it lies at 3.
    const path = [at(0.3, y + 0.5 * size), at(0.86, y + 0.12 * size), at(1.06, y - 0.5 * (y - end)), at(0.98, end)];
    // The side vector is at right angles to the outward direction, so the flat of each strand
    // faces away from the mound.
    return {
      geo: ribbonGeometry(path, rng.range(0.5, 0.68), 0, [sin, 0, -cos]),
      color: k % 3 ? 0xa2dc68 : 0x84c85c,
      to: k % 2 ? 0xe4f8a4 : 0xcdf08c,
      wind: [0.95, 0.15],
    };
  });
  return [mound, hanging];
}

export function weepingWillow(rng: Rng, variant: number): PartList {
  // Variant 1 leans to one side and variant 2 has two trunks; other values grow the plain tree.
  const aside = variant === 1;
  const twin = variant === 2;
  const bark = { to: WILLOW_BARK_DARK };
  const height = twin ? 3.7 : rng.range(3.1, 3.4);
  const x = aside ? 1.1 : rng.range(-0.3, 0.3);
  const z = aside ? 0.35 : rng.range(-0.3, 0.3);
  const crown: Point3 = [x, height, z];
  // The smaller trunk ends lower, at 0.7 of the height, and serves as a second starting point for
  // branches.
  const second: Point3 = [0.75, 0.7 * height, -0.15];
  const parts: PartList[] = [];
  if (twin) {
    const trunk: Point3[] = [[-0.1, -0.15, 0], [-0.35, 0.45 * height, 0.05], [-0.25, 0.8 * height, 0.1], crown];
    const other: Point3[] = [[0.12, -0.15, 0.05], [0.5, 0.4 * height, -0.1], second];
    parts.push(limbChain(trunk, 0.3, 0.17, WILLOW_BARK, { ...bark, seg: 5 }));
    parts.push(limbChain(other, 0.26, 0.15, WILLOW_BARK, { ...bark, seg: 5 }));
  } else {
    // The middle points take 0.12 and 0.55 of the crown's offset, so the trunk leaves the ground
    // almost upright and bends more as it rises.
    const trunk: Point3[] = [
      [0, -0.15, 0],
      [0.12 * x, 0.4 * height, 0.12 * z],
      [0.55 * x, 0.78 * height, 0.55 * z],
      crown,
    ];
    parts.push(limbChain(trunk, 0.36, 0.2, WILLOW_BARK, { ...bark, seg: 7 }));
  }
  const rootsFrom = rng.range(0, 3);
  parts.push(
    radial(
      3,
      (sin, cos) => {
        // Separate draws for x and z also turn the root a little, not just change its length. The
        // tip ends just below the ground.
        const tip: Point3 = [sin * rng.range(0.7, 0.95), -0.04, cos * rng.range(0.7, 0.95)];
        return coneSpan([0.18 * sin, 0.4, 0.18 * cos], tip, 0.15, WILLOW_BARK_DARK, { seg: 5 });
      },
      rootsFrom,
    ),
  );
  const count = aside ? 4 : 5;
  const branchesFrom = aside ? 0 : rng.range(0, 6);
  for (let k = 0; k < count; k++) {
    // The leaning tree gets four branches at fixed angles of -0.9, -0.15, 0.6 and 1.35, all
    // towards +x, the way its crown is shifted. The others spread five around a full turn.
    const angle = aside ? -0.9 + 0.75 * k : branchesFrom + (TAU * k) / 5 + rng.range(-0.15, 0.15);
    // In the twin tree the odd branches, 1 and 3, grow from the second trunk and the rest from the
    // main crown.
    const start = twin && k % 2 ? second : crown;
    const reach = rng.range(1.35, 1.75);
    const end = moved(start, reach * Math.cos(angle), rng.range(1.5, 2), reach * Math.sin(angle));
    parts.push(cylSpan(start, end, 0.12, WILLOW_BARK, { ...bark, seg: 4, r1: 0.05 }));
    // The strands cover 4 radians around the branch's own direction, which leaves the side towards
    // the trunk mostly open.
    const curtain = { strands: twin ? 8 : 9, seed: 2.7 * k, from: angle - 2, sweep: 4 };
    parts.push(willowMound(rng, moved(end, 0, 0.2, 0), rng.range(1.25, 1.45), curtain));
  }
  const top = moved(crown, aside ? 0.5 : 0, 2.5, 0);
  parts.push(cylSpan(crown, top, 0.14, WILLOW_BARK, { ...bark, r1: 0.05 }));
  // The top mound gives no start angle, so its strands go all the way round from a random one. The
  // fallback of 7 covers variants outside the list.
  parts.push(willowMound(rng, top, 1.55, { strands: [7, 9, 6][variant] ?? 7, seed: 9 }));
  return parts;
}

/**
 * "lean" is the sideways distance from foot to crown, not an angle.
 */
interface Fern {
  readonly x: number;
  readonly z: number;
  readonly height: number;
  readonly lean: number;
  /** Where it leans to. */
  readonly yaw: number;
  readonly fronds: number;
}

function fern(rng: Rng, { x, z, height, lean, yaw, fronds }: Fern, twin: boolean): PartList {
  const crown: Point3 = [x + lean * Math.cos(yaw), height, z + lean * Math.sin(yaw)];
  // At half height the trunk has made a quarter of its lean, so it curves instead of tilting as a
  // straight pole.
  const mid: Point3 = [x + 0.25 * lean * Math.cos(yaw), 0.5 * height, z + 0.25 * lean * Math.sin(yaw)];
  const rings = Array.from({ length: twin ? 2 : 3 }, (_, e): ShapePart => {
    // Shares of the trunk height from 0.5 up, turned into a position between mid and crown: 0.5,
    // 0.65 and 0.8 become 0, 0.3 and 0.6.
    const share = 0.5 + 0.15 * e;
    const pos = lerpPoint(mid, crown, 2 * share - 1);
    return { geo: cylGeo(0.21, 0.17, 0.16, 6), color: e % 2 ? 0x7c6046 : 0x5a4434, pos };
  });
  // Shared by the living fronds, the dead ones and the curled shoot, so the whole crown turns
  // together.
  const phase = rng.range(0, 6);
  const leaves = Array.from({ length: fronds }, (_, k): ShapePart => {
    // Even fronds form an upper ring that is shorter and steeper; odd ones are longer and stand
    // out nearly level. The alternation keeps the two rings mixed around the trunk.
    const upper = k % 2 === 0;
    const length = rng.range(2.3, 2.8) * (upper ? 0.85 : 1);
    const width = rng.range(0.95, 1.15);
    const turn = phase + (TAU * k) / fronds + rng.range(-0.12, 0.12);
    const pitch = upper ? rng.range(0.6, 0.85) : rng.range(0.1, 0.3);
    return {
      geo: frondGeometry(length, width, 7, upper ? { arch: 0.16, droop: 0.45 } : { arch: 0.24, droop: 0.7 }),
      color: upper ? 0xa4e672 : 0x74cc62,
      to: FALLS_LEAF_DARK,
      pos: moved(crown, 0, upper ? 0.2 : 0.08, 0),
      quat: yawPitchQuat(turn, pitch, rng.range(-0.15, 0.15)),
      wind: 0.55,
    };
  });
  // The strong negative pitch points these down along the trunk. Steps of 1.6 radians set four of
  // them about a quarter turn apart.
  const dead = Array.from(
    { length: twin ? 3 : 4 },
    (_, k): ShapePart => ({
      geo: frondGeometry(rng.range(1, 1.3), 0.4, 4, { arch: 0.05, droop: 0.3 }),
      color: 0xb08a52,
      to: 0x7a5c38,
      pos: moved(crown, 0, -0.12, 0),
      quat: yawPitchQuat(phase + 1.6 * k + 0.5, -1.15),
      wind: 0.3,
    }),
  );
  const curl = moved(crown, 0.05, 0.52, 0);
  return [
    limbChain([[x, -0.1, z], mid, crown], 0.22, 0.15, 0x6a513c, { to: 0x3d2e25, seg: 6 }),
    { geo: coneGeo(0.36, 0.8, 6), color: 0x3d2e25, pos: [x, 0.3, z] },
    rings,
    { geo: ballGeo(0.27, 0), color: 0x86683c, pos: moved(crown, 0, 0.02, 0), scale: [1, 0.8, 1] },
    leaves,
    dead,
    { geo: torusArcGeo(0.15, 0.04, 4.6, 6), color: 0xc4ee80, pos: curl, rot: [0, phase, 0.4], wind: 0.4 },
    cylSpan(moved(crown, 0, 0.1, 0), moved(crown, 0.05, 0.4, 0), 0.035, 0xa8d870, { seg: 4, wind: 0.3 }),
  ];
}

export function treeFern(rng: Rng, variant: number): PartList {
  const parts: PartList[] = [];
  if (variant === 0) {
    const height = rng.range(4.6, 5);
    // The arguments are worked out before fern() runs, so height and yaw are drawn ahead of all
    // the numbers used for the fronds.
    parts.push(fern(rng, { x: 0, z: 0, height, lean: 0.35, yaw: rng.range(0, 6), fronds: 13 }, false));
  } else if (variant === 1) {
    parts.push(fern(rng, { x: 0, z: 0, height: 3.7, lean: 1.3, yaw: 0.5, fronds: 12 }, false));
  } else {
    // Two smaller ferns lean in nearly opposite directions. Passing true gives them fewer trunk
    // rings and dead fronds.
    parts.push(fern(rng, { x: -0.25, z: 0, height: 5, lean: 0.5, yaw: 2.8, fronds: 10 }, true));
    parts.push(fern(rng, { x: 0.4, z: 0.25, height: 3, lean: 0.6, yaw: 0.2, fronds: 7 }, true));
  }
  parts.push(grassTuft(rng, [0.45, 0, 0.4], 5, 0.55, { w: 0.34 }));
  return parts;
}

function bambooLeaf(rng: Rng, pos: Point3, yaw: number, tilt: number, length: number, wind: number): ShapePart {
  // Takes one draw of its own for the colour. About three leaves in ten come out pale if the
  // generator spreads its values evenly from 0 to 1.
  return {
    geo: bladeGeometry(length, 0.17 * length + 0.06, 0.35 * length),
    color: rng() < 0.3 ? 0xd0f48c : 0xa4e672,
    to: 0x3f9a4c,
    pos,
    quat: tiltQuat(tilt, yaw),
    wind,
  };
}

/**
 * "lean" is a direction in radians here, while bow and curve are sideways distances.
 */
interface Cane {
  readonly x: number;
  readonly z: number;
  readonly height: number;
  readonly radius: number;
  /** Where it leans to. */
  readonly lean: number;
  readonly bow: number;
  readonly curve: number;
  readonly golden?: boolean;
}

function cane(rng: Rng, { x, z, height, radius, lean, bow, curve, golden = false }: Cane): PartList {
  // Maps e from 0 at the ground to 1 at the tip. Height grows evenly while the offset is bow * e +
  // curve * e * e, so a bow of 0.3 and a curve of 0.5 put the tip 0.8 to the side.
  const at = (e: number): Point3 => {
    const out = bow * e + curve * e * e;
    return [x + out * Math.cos(lean), height * e, z + out * Math.sin(lean)];
  };
  const [color, to] = golden ? [0xf0dc78, 0xb89a44] : [0xc8ec6c, 0x62a846];
  // Aims at segments about 0.85 long but makes at least four: a height of 6.4 gives 8, and 2.1
  // would round to 2 and gets 4.
  const count = Math.max(4, Math.round(height / 0.85));
  const parts: ShapePart[] = [];
  for (let t = 0; t < count; t++) {
    const [i, j] = [t / count, (t + 1) / count];
    // The cane thins with height. Each segment also narrows from 1.12 to 0.86 of this radius, so
    // the next one starts wider and a ridge shows at the joint.
    const wide = radius * (1 - 0.62 * i);
    const [fx, fy, fz] = at(i);
    // The first segment starts 0.1 below the ground so that no gap shows under it.
    const foot: Point3 = [fx, t ? fy : -0.1, fz];
    const joint = at(j);
    const geo = frustumBand(foot, joint, 1.12 * wide, 0.86 * wide, 5, 0.6 * t);
    // The wind at a segment's top equals that at the next one's foot, since both use the same
    // fraction squared. Other values on either side would pull the joints apart as the cane sways.
    parts.push({ geo, color, to, wind: [0.55 * i * i, 0.55 * j * j] });
    // The lower joints stay bare, and the tip is left to the loop below. With eight segments the
    // first leafy joint is at 0.375.
    if (j <= 0.36 || t === count - 1) continue;
    // Odd joints add half a turn, so the sprays alternate between the two sides of the cane.
    const yaw = lean + rng.range(-1.6, 1.6) + (t % 2 ? Math.PI : 0);
    for (let k = 0; k < 3; k++) {
      const tilt = rng.range(1.15, 1.75);
      const length = rng.range(0.85, 1.2);
      parts.push(bambooLeaf(rng, joint, yaw + 0.6 * (k - 1), tilt, length, 0.55 * j * j + 0.25));
    }
  }
  // Five leaves crown the tip; 1.26 is about a fifth of a full turn.
  for (let k = 0; k < 5; k++) {
    const yaw = lean + 1.26 * k + rng.range(-0.3, 0.3);
    const tilt = rng.range(0.9, 1.6);
    parts.push(bambooLeaf(rng, at(1), yaw, tilt, rng.range(0.9, 1.25), 0.85));
  }
  return parts;
}

/**
 * Fixed shapes for the last grove variant: three thick golden canes and two thin green ones. Their
 * leaves still come from the random generator.
 */
const TALL_CANES: readonly Cane[] = [
  { x: -0.2, z: 0.1, height: 6.4, radius: 0.17, lean: 2.2, bow: 0.3, curve: 0.5, golden: true },
  { x: 0.3, z: -0.25, height: 5.6, radius: 0.155, lean: 5.4, bow: 0.4, curve: 0.6, golden: true },
  { x: 0.2, z: 0.4, height: 5, radius: 0.15, lean: 0.9, bow: 0.3, curve: 0.9, golden: true },
  { x: -0.55, z: -0.3, height: 2.6, radius: 0.075, lean: 3.6, bow: 0.5, curve: 0.3 },
  { x: 0.6, z: 0.15, height: 2.1, radius: 0.07, lean: 0.2, bow: 0.4, curve: 0.3 },
];

function bambooClump(rng: Rng): PartList[] {
  return Array.from({ length: 7 }, (_, t) => {
    // Steps of 2.4 radians send canes that follow one another to different sides. The same angle
    // places the foot and sets the lean, so the clump opens outward.
    const lean = 2.4 * t + rng.range(-0.3, 0.3);
    // The first cane stands in the middle and skips this draw.
    const out = t ? rng.range(0.3, 0.62) : 0;
    const height = rng.range(4.4, 6.2);
    const radius = rng.range(0.11, 0.14);
    const bow = rng.range(0.2, 0.6);
    const curve = rng.range(0.2, 0.7);
    const [x, z] = [out * Math.cos(lean), out * Math.sin(lean)];
    return cane(rng, { x, z, height, radius, lean, bow, curve, golden: t === 3 });
  });
}

function windsweptBamboo(rng: Rng): PartList[] {
  const canes = Array.from({ length: 5 }, (_, t) => {
    const out = rng.range(0.15, 0.5);
    const height = rng.range(4, 5.4);
    const radius = rng.range(0.1, 0.13);
    // All the canes lean about the same way, while their feet are spread by a separate angle
    // below. Together with the large curve this gives the bent, windblown look.
    const lean = 0.5 + rng.range(-0.35, 0.35);
    const bow = rng.range(0.2, 0.5);
    const curve = rng.range(1.4, 2.3);
    const [x, z] = [out * Math.cos(1.3 * t), out * Math.sin(1.3 * t)];
    return cane(rng, { x, z, height, radius, lean, bow, curve });
  });
  const shoots = [0, 1].map((t): ShapePart => {
    const geo = coneGeo(0.09, rng.range(0.6, 0.9), 5);
    return { geo, color: 0xa8c860, to: 0x6a5a3a, pos: [-0.5 + 0.3 * t, 0.35, 0.4 - 0.7 * t] };
  });
  // The shoots' heights are drawn after all the canes, so changing the number of canes alters them
  // as well.
  return [canes, shoots];
}

export function bambooGrove(rng: Rng, variant: number): PartList {
  const parts: PartList[] = [];
  if (variant === 0) parts.push(bambooClump(rng));
  else if (variant === 1) parts.push(windsweptBamboo(rng));
  else
    parts.push(
      TALL_CANES.map((each) => cane(rng, each)),
      { geo: cylGeo(0.12, 0.13, 0.5, 6), color: 0xd8c468, to: 0xa88f3c, pos: [-0.5, 0.25, 0.5] },
      { geo: cylGeo(0.09, 0.09, 0.02, 6), color: 0xf2e6a8, pos: [-0.5, 0.505, 0.5] },
    );
  for (let k = 0; k < 5; k++) {
    const pos: Point3 = [rng.range(-0.8, 0.8), 0.03, rng.range(-0.8, 0.8)];
    // Almost a quarter turn about x lays each fallen leaf nearly flat, 0.03 above the ground.
    const rot: Point3 = [Math.PI / 2 - 0.05, 0, rng.range(0, 6)];
    parts.push({ geo: bladeGeometry(0.5, 0.14, 0.1), color: 0xd8c880, to: 0xa89858, pos, rot });
  }
  return parts;
}

/**
 * The stem is still at the foot and moves by 0.35 at the top, close to the wind of the leaf fixed
 * there.
 */
const leafStem = (from: Point3, to: Point3, radius = 0.05, color = 0x7cc45c): ShapePart =>
  cylSpan(from, to, radius, color, { seg: 4, r1: 0.6 * radius, to: 0x3f8a48, wind: [0, 0.35] });

function elephantEars(rng: Rng): PartList {
  return Array.from({ length: 6 }, (_, t) => {
    // Odd leaves stand tall and close to the middle, even ones low and spread wide, so the two
    // sets do not hide each other.
    const odd = t % 2 === 1;
    const yaw = (TAU * t) / 6 + rng.range(-0.25, 0.25);
    const height = odd ? rng.range(1.5, 1.9) : rng.range(0.9, 1.25);
    const spread = odd ? rng.range(0.25, 0.4) : rng.range(0.5, 0.7);
    // Sine goes to x and cosine to z because a yaw turns +z that way; the stem then leans in the
    // direction its leaf points.
    const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
    const tip: Point3 = [spread * sin, height, spread * cos];
    const leaf: LeafOptions = { heart: 0.24, fold: 0.16, droop: 0.28 };
    return [
      leafStem([0.08 * sin, -0.05, 0.08 * cos], tip),
      ribbedLeaf(rng.range(1.15, 1.45), rng.range(1, 1.2), leaf, {
        color: odd ? 0x62d070 : 0x48b864,
        to: 0x1c7a4a,
        pos: tip,
        quat: yawPitchQuat(yaw, odd ? -0.35 : -0.6),
        wind: 0.4,
      }),
    ];
  });
}

function wavyLeaves(rng: Rng): PartList {
  const leaves = Array.from({ length: 5 }, (_, t) => {
    const yaw = (TAU * t) / 5 + rng.range(-0.2, 0.2);
    const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
    const tip: Point3 = [0.3 * sin, rng.range(0.45, 0.8), 0.3 * cos];
    // The wave lifts and lowers the leaf's edges by up to 0.07, and a fifth segment gives it more
    // points to show on.
    const leaf: LeafOptions = { heart: 0.2, fold: 0.1, droop: 0.12, wave: 0.07, n: 5 };
    return [
      leafStem([0.06 * sin, -0.05, 0.06 * cos], tip, 0.07, 0xc05a5a),
      ribbedLeaf(rng.range(1.25, 1.5), rng.range(1.5, 1.8), leaf, {
        color: t % 2 ? 0x5ccc6c : 0x44b060,
        to: 0x1c7a4a,
        pos: tip,
        quat: yawPitchQuat(yaw, 0.12),
        wind: 0.3,
      }),
    ];
  });
  return [
    leaves,
    cylSpan([0, 0, 0], [0.05, 0.9, 0.05], 0.06, 0x8a5a3a, { seg: 5 }),
    { geo: coneGeo(0.17, 0.75, 6), color: 0xff7a3a, to: 0xc03a2a, pos: [0.06, 1.2, 0.06], glow: 0.1, wind: 0.3 },
  ];
}

function bananaPlant(rng: Rng): PartList {
  const leaves = Array.from({ length: 6 }, (_, t) => {
    // Odd leaves rise steeply and droop more along their length, while even ones spread lower. All
    // start at y 1.05, just inside the top of the stem at 1.15.
    const odd = t % 2 === 1;
    const yaw = (TAU * t) / 6 + rng.range(-0.3, 0.3);
    const pitch = odd ? rng.range(0.95, 1.2) : rng.range(0.45, 0.7);
    const leaf: LeafOptions = { n: 5, fold: 0.14, droop: odd ? 0.5 : 0.36, wave: 0.05 };
    return ribbedLeaf(rng.range(1.9, 2.3), rng.range(0.66, 0.8), leaf, {
      color: odd ? 0x7cdc70 : 0x58c468,
      to: 0x1f804c,
      pos: [0.08 * Math.sin(yaw), 1.05, 0.08 * Math.cos(yaw)],
      quat: yawPitchQuat(yaw, pitch),
      wind: 0.45,
    });
  });
  return [
    { geo: cylGeo(0.13, 0.2, 1.2, 6), color: 0xb4d868, to: 0x6a9a48, pos: [0, 0.55, 0] },
    leaves,
    cylSpan([0.05, 1.15, 0.1], [0.3, 0.95, 0.55], 0.03, 0x7a9a48, { seg: 4, wind: 0.2 }),
    {
      geo: coneGeo(0.11, 0.3, 5),
      color: 0x8a3a8a,
      to: 0xd070c0,
      pos: [0.33, 0.78, 0.6],
      rot: [Math.PI, 0, 0],
      wind: 0.25,
    },
  ];
}

export function giantLeafPlant(rng: Rng, variant: number): PartList {
  // Variants other than 0 and 1 end up as the banana plant.
  if (variant === 0) return elephantEars(rng);
  return variant === 1 ? wavyLeaves(rng) : bananaPlant(rng);
}

function basalLeaves(rng: Rng, count: number, length: number, width: number): ShapePart[] {
  // These parts have no position, so the leaves fan out from the plant's own origin. Their foot is
  // still and their tip sways.
  return Array.from({ length: count }, (_, k) => ({
    geo: bladeGeometry(length * rng.range(0.75, 1.1), width, 0.55 * length),
    color: 0x9ae06c,
    to: FALLS_LEAF_DARK,
    rot: [0, (TAU * k) / count + rng.range(-0.3, 0.3), 0],
    wind: [0, 0.6],
  }));
}

/** A thin bent stem. */
function orchidStalk(height: number, width: number, lean: number, pos: Point3, yaw: number, sway: number): ShapePart {
  // A very narrow blade serves as the stem, with "lean" as its bend.
  const geo = bladeGeometry(height, width, lean);
  return { geo, color: 0x7ab84a, to: 0x3d7a34, pos, rot: [0, yaw, 0], wind: [0, sway] };
}

function orchidSprays(rng: Rng, color: number): PartList {
  const stalks = [0, 1, 2].map((t) => {
    const yaw = 2.1 * t + rng.range(-0.3, 0.3);
    const height = rng.range(0.55, 0.8);
    const lean = 0.5 * height;
    const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
    // f is a share of the stalk's height. The first stalk carries one blossom at the tip, the
    // others a second one at 0.68.
    const blossoms = (t ? [1, 0.68] : [1]).map((f) => {
      // The offset grows with the square of the height to follow the bent stalk, and 0.05 matches
      // the stalk's foot. At height 0.7 the lower blossom sits 0.21 out and 0.476 up.
      const out = 0.05 + lean * f * f;
      const look = { rot: [0.9, yaw, 0], center: 0xfff0a8, glow: 0.14, wind: 0.9 * f } as const;
      return smallFlower([sin * out, height * f, cos * out], f === 1 ? 0.105 : 0.09, color, look);
    });
    return [orchidStalk(height, 0.035, lean, [0.05 * sin, 0, 0.05 * cos], yaw, 0.9), blossoms];
  });
  return stalks;
}

function orchidSpikes(rng: Rng, color: number): PartList {
  return [0, 1, 2].map((t) => {
    const yaw = 2.1 * t + 0.4;
    const [x, z] = [0.12 * Math.sin(yaw), 0.12 * Math.cos(yaw)];
    const height = rng.range(0.5, 0.8);
    // Three cones stacked 0.1 apart shrink from radius 0.075 to 0.045. Each is 0.16 high, so they
    // overlap into one spike, and the middle one is yellow whatever colour is passed.
    const buds = [0, 1, 2].map(
      (e): ShapePart => ({
        geo: coneGeo(0.075 - 0.015 * e, 0.16, 4),
        color: e === 1 ? 0xffd24a : color,
        to: 0xe04a1a,
        pos: [x, height - 0.04 + 0.1 * e, z],
        rot: [0, 0.8 * e, 0],
        glow: 0.14,
        wind: 0.8,
      }),
    );
    return [orchidStalk(height, 0.04, 0.02, [x, 0, z], yaw, 0.8), buds];
  });
}

function orchidBells(rng: Rng): PartList {
  return [0, 1, 2, 3].map((t) => {
    const yaw = 1.57 * t + rng.range(-0.3, 0.3);
    const height = rng.range(0.42, 0.66);
    const lean = 0.45 * height;
    // The bells use the same squared offset as the stalk's bend and are centred 0.06 below their
    // point on it, so they seem to hang. They have their own violet and take no colour argument.
    const bells = [1, 0.65].map(
      (f): ShapePart => ({
        geo: coneGeo(0.065, 0.13, 5),
        color: 0x7a48d8,
        to: 0xd0b0ff,
        pos: [lean * f * f * Math.sin(yaw), height * f - 0.06, lean * f * f * Math.cos(yaw)],
        rot: [0, yaw, 0],
        glow: 0.16,
        wind: 0.9 * f,
      }),
    );
    return [orchidStalk(height, 0.03, lean, [0, 0, 0], yaw, 0.9), bells];
  });
}

function orchidStars(rng: Rng, color: number): PartList {
  return [0, 1, 2].map((t) => {
    const yaw = 2.1 * t + 1;
    const height = rng.range(0.22, 0.42);
    // The flower's place is fixed first and the stalk fitted under it: it starts 0.03 behind,
    // bends by 0.03 and has no turn, so its tip arrives at this point.
    const top: Point3 = [0.2 * Math.sin(yaw), height, 0.2 * Math.cos(yaw)];
    const petals: ShapePart = {
      geo: petalFan(0.19, 6, 0.5, 0.5),
      color,
      pos: top,
      rot: [rng.range(-0.3, 0.3), yaw, rng.range(-0.3, 0.3)],
      glow: 0.14,
      wind: 0.7,
    };
    // The small inner petals are turned by 0.5, about half the step between six petals, so they
    // show in the gaps of the outer ones.
    return [
      orchidStalk(height, 0.04, 0.03, [top[0], 0, top[2] - 0.03], 0, 0.7),
      petals,
      {
        geo: petalFan(0.08, 6, 1.4, 0.4),
        color: 0xffd65a,
        pos: moved(top, 0, 0.01, 0),
        rot: [0, yaw + 0.5, 0],
        glow: 0.25,
        wind: 0.7,
      },
    ];
  });
}

export function orchidClump(rng: Rng, variant: number): PartList {
  // Variant 2 does not use this colour, since the bells bring their own. Any variant other than 0,
  // 1 and 2 gives the star-shaped flowers.
  const color = flowerColor(variant);
  if (variant === 0) return [basalLeaves(rng, 4, 0.34, 0.14), orchidSprays(rng, color)];
  if (variant === 1) return [basalLeaves(rng, 4, 0.5, 0.2), orchidSpikes(rng, color)];
  if (variant === 2) return [basalLeaves(rng, 4, 0.3, 0.12), orchidBells(rng)];
  return [basalLeaves(rng, 5, 0.45, 0.13), orchidStars(rng, color)];
}
