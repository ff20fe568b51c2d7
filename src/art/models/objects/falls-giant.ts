/*
 * Builds one big tree: a bent trunk, root fins, a crown in one of two shapes, then plants at its
 * base. forestGiant makes a Giant record with the rng, the part list and a mound counter, and the
 * crown functions hand it down to branch and leafMound, which append to it. Each branch returns
 * its middle and end, from which lianas or props can be hung. One rng serves the whole tree, so
 * adding or moving a draw changes what comes after it.
 */
import { TAU } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { moved } from '../points';
import { ballGeo, noisyRock, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter, noisePainter } from '../shapes/paint';
import { cylSpan, limbChain } from '../shapes/parts';
import {
  FALLS_BARK,
  FALLS_BARK_DARK,
  FALLS_SHADOW,
  flowerColor,
  frondGeometry,
  grassTuft,
  hangingVine,
  mossCushion,
  smallFlower,
  yawPitchQuat,
} from './falls-kit';

/** The giant of the rain forest: buttress roots, blossoming mounds, lianas. */

const BARK = { to: FALLS_BARK_DARK } as const;
const MOUND_COLORS = [0x86d864, 0x9fe070, 0x6ecb62] as const;

/**
 * Build state shared by the helpers. parts is the very array that forestGiant returns, so it is
 * filled in place.
 */
interface Giant {
  readonly rng: Rng;
  readonly parts: PartList[];
  /** Leaf mounds so far; they take their colours in turn. */
  mounds: number;
}

interface MoundOptions {
  readonly squash?: number;
  readonly color?: number;
  readonly dark?: number;
}

function leafMound(tree: Giant, centre: Point3, radius: number, seed: number, opts: MoundOptions = {}): void {
  const { rng } = tree;
  // Counts mounds with a colour of their own too, since the flowers below also take their colour
  // from n.
  const n = tree.mounds++;
  const { squash = 0.42, color = MOUND_COLORS[n % 3] as number, dark = 0x1f6a3c } = opts;
  tree.parts.push({
    geo: noisyRock(radius, rng, { jitter: 0.3, squash, freq: 2 }),
    color,
    pos: centre,
    rot: [0, rng.range(0, 6), 0],
    wind: 0.5,
    paint: gradientPainter(dark, color, seed),
  });
  for (let i = 0; i < 2; i++) {
    const angle = rng.range(0, 6.28);
    const out = radius * rng.range(0.15, 0.6);
    // Follows the flattened dome, with 0.02 extra to lift the flower clear. For radius 2, squash
    // 0.42 and out 1 the rise is 0.84 * 0.895, about 0.75.
    const rise = radius * squash * (1.02 - 0.5 * (out / radius) ** 2);
    const look = { n: 6, lift: 0.5, wind: 0.5, rot: [0, angle, 0] } as const;
    const pos = moved(centre, out * Math.cos(angle), rise, out * Math.sin(angle));
    tree.parts.push(smallFlower(pos, 0.3, flowerColor(n % 3), look));
  }
  const angle = rng.range(0, 6.28);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // A frond sticking out of the side. Its yaw is atan2(x, z) of the outward direction, hence cos
  // before sin.
  tree.parts.push({
    geo: frondGeometry(0.8 * radius, 0.34 * radius, 4, { droop: 0.5 }),
    color: 0xb4ec7c,
    to: 0x3f9a4c,
    pos: moved(centre, 0.7 * radius * cos, 0, 0.7 * radius * sin),
    quat: yawPitchQuat(Math.atan2(cos, sin), 0.25),
    wind: 0.6,
  });
}

function epiphyte({ rng, parts }: Giant, pos: Point3, color: number): void {
  parts.push(
    grassTuft(rng, pos, 6, 0.6, { w: 0.3, color: 0xb6ec7a, to: 0x3f9a4c, wind: 0.3 }),
    smallFlower(moved(pos, 0, 0.16, 0), 0.17, color, { n: 6, lift: 0.8 }),
  );
}

interface Branch {
  readonly from: Point3;
  readonly angle: number;
  readonly reach: number;
  /** Height of its end. */
  readonly end: number;
  readonly radius: number;
  readonly mound?: number;
  /** Which flower grows on it. */
  readonly epi?: number | undefined;
}

/**
 * The angle gives x from cos and z from sin. end is an absolute height, not a rise above the
 * start.
 */
function branch(tree: Giant, { from, angle, reach, end, radius, ...opts }: Branch): { mid: Point3; end: Point3 } {
  const { rng, parts } = tree;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // Halfway out, the limb has made three quarters of its climb, so it rises first and then levels.
  // A reach of 4.2 with a rise of 0.6 puts the middle 2.1 out and 0.45 up.
  const mid = moved(from, 0.5 * reach * cos, 0.75 * (end - from[1]), 0.5 * reach * sin);
  const tip: Point3 = [from[0] + reach * cos, end, from[2] + reach * sin];
  parts.push(limbChain([from, mid, tip], radius, 0.4 * radius, FALLS_BARK, { ...BARK, seg: 5 }));
  // The draw happens when no size is given, so adding or dropping mound on one branch shifts all
  // later draws.
  const mound = opts.mound ?? rng.range(2.1, 2.5);
  leafMound(tree, moved(tip, 0, 0.45, 0), mound, 3 * angle, { squash: 0.4 });
  const hold = moved(tip, 0.55 * mound * cos, -0.1, 0.55 * mound * sin);
  const look = { dir: [cos, sin], out: 0.1, w: 0.38, leaves: 2, wind: 0.5, color: 0x5fbf5e, to: 0xc4f088 } as const;
  parts.push(hangingVine(rng, hold, rng.range(2.2, 4), look));
  // Tested against undefined because 0 is a valid flower. The limb thins from radius to 0.4 *
  // radius, so 0.7 * radius is about its upper side at the middle.
  if (opts.epi !== undefined) epiphyte(tree, moved(mid, 0, 0.7 * radius, 0), flowerColor(opts.epi));
  return { mid, end: tip };
}

/** A fin from the trunk down to a tip on the ground. */
function buttress(angle: number, reach: number, height: number): Triangle[] {
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  // A point at distance out from the origin, moved 0.13 to one side. Here x comes from sin and z
  // from cos, the reverse of branch.
  const at = (out: number, y: number, side: number): Point3 => [
    out * sin + 0.13 * side * cos,
    y,
    out * cos - 0.13 * side * sin,
  ];
  // mid lies well below the straight line from top to tip, which hollows the ridge: with reach and
  // height 3 it is at 0.72, where the line is at about 1.9.
  const corners = (side: number): [top: Point3, foot: Point3, mid: Point3] => [
    at(0.72, height, side),
    at(0.6, -0.15, side),
    at(0.5 * reach, 0.24 * height, side),
  ];
  const tip = at(reach, -0.15, 0);
  const [top, foot, mid] = corners(1);
  const [topB, footB, midB] = corners(-1);
  // Two triangles per flank and three along the ridge, where both sides run into the one tip. The
  // inner edge and the underside, towards trunk and ground, stay open.
  return [
    [top, foot, mid],
    [mid, foot, tip],
    [topB, midB, footB],
    [midB, tip, footB],
    [top, mid, midB],
    [top, midB, topB],
    [mid, tip, midB],
  ];
}

function spreadingCrown(tree: Giant, fork: Point3): void {
  const { rng, parts } = tree;
  const [x, h, z] = fork;
  const branches = Array.from({ length: 6 }, (_, k) => {
    const angle = 1.047 * k + 0.2 + rng.range(-0.15, 0.15);
    const reach = rng.range(3.4, 4.1);
    const end = h + rng.range(1, 1.9);
    // Branches 0, 2 and 4 carry flowers 0, 1 and 2; the odd ones carry none.
    return branch(tree, { from: fork, angle, reach, end, radius: 0.36, epi: k % 2 ? undefined : k / 2 });
  });
  for (let e = 0; e < 3; e++) {
    const angle = 2.09 * e + 0.9;
    const centre: Point3 = [x + 1.5 * Math.cos(angle), h + 3.1 + 0.25 * e, z + 1.5 * Math.sin(angle)];
    leafMound(tree, centre, 2.3, 20 + e, { squash: 0.42, color: 0x9be06c, dark: 0x2a7a42 });
  }
  leafMound(tree, [x, h + 4.6, z], 1.9, 31, { squash: 0.5, color: 0xb0ea78, dark: 0x358a48 });
  parts.push(cylSpan(fork, [x, h + 3.4, z], 0.5, FALLS_BARK, { ...BARK, seg: 6, r1: 0.2 }));
  for (let j = 0; j < 3; j++) {
    const [a, b] = [branches[2 * j]?.mid ?? fork, branches[2 * j + 1]?.mid ?? fork];
    const low = Math.min(a[1], b[1]) - 1.5;
    // Takes x and z from the straight line between the two limbs and the height from y, so the
    // liana sags. For middles at 7.4 and 7, low is 5.5 and the quarter points are at 5.9.
    const hangs = (share: number, y: number): Point3 => {
      const [px, , pz] = lerpPoint(a, b, share);
      return [px, y, pz];
    };
    const path = [a, hangs(0.25, low + 0.4), hangs(0.5, low), hangs(0.75, low + 0.4), b];
    parts.push(limbChain(path, 0.05, 0.05, 0x5f8f45, { seg: 3 }));
    const dir = [Math.cos(2.1 * j), Math.sin(2.1 * j)] as const;
    parts.push(hangingVine(rng, hangs(0.5, low), rng.range(1, 1.8), { dir, out: 0.05, w: 0.2, wind: 0.5 }));
  }
}

function leaningCrown(tree: Giant, fork: Point3): void {
  const { rng, parts } = tree;
  const h = fork[1];
  const upper = moved(fork, -0.6, 2.6, 0.2);
  const y = upper[1];
  parts.push(cylSpan(fork, upper, 0.55, FALLS_BARK, { ...BARK, seg: 7, r1: 0.34 }));
  const rooted = [
    branch(tree, { from: fork, angle: 0.3, reach: 4.2, end: h + 0.6, radius: 0.42, epi: 0, mound: 2.5 }),
    branch(tree, { from: fork, angle: 1.5, reach: 3.4, end: h + 1, radius: 0.34, mound: 2.2 }),
    branch(tree, { from: fork, angle: -0.9, reach: 3.6, end: h + 0.9, radius: 0.34, epi: 2, mound: 2.3 }),
  ];
  branch(tree, { from: upper, angle: 2.6, reach: 3.4, end: y + 1.2, radius: 0.32, epi: 1 });
  branch(tree, { from: upper, angle: 3.9, reach: 3.2, end: y + 1.5, radius: 0.3 });
  branch(tree, { from: upper, angle: 5.2, reach: 2.6, end: y + 1.7, radius: 0.28, mound: 2 });
  leafMound(tree, moved(upper, -0.4, 3, 0), 2.4, 40, { squash: 0.45, color: 0x9be06c, dark: 0x2a7a42 });
  leafMound(tree, moved(upper, 0.9, 4.2, 0.3), 1.7, 41, { squash: 0.5, color: 0xb0ea78, dark: 0x358a48 });
  for (const { mid, end } of rooted) {
    for (const share of [0.55, 0.95]) {
      const hold = moved(lerpPoint(mid, end, share), 0, -0.1, 0);
      // A prop bends at half height and ends at -0.1, below the ground. It thickens downwards,
      // from 0.07 to 0.11.
      const knee: Point3 = [hold[0] + rng.range(-0.2, 0.2), 0.5 * hold[1], hold[2] + rng.range(-0.2, 0.2)];
      const foot: Point3 = [hold[0] + rng.range(-0.3, 0.3), -0.1, hold[2] + rng.range(-0.3, 0.3)];
      parts.push(limbChain([hold, knee, foot], 0.07, 0.11, 0x7a6048, { ...BARK, seg: 4 }));
    }
  }
  parts.push({
    geo: ballGeo(1, 1),
    color: FALLS_SHADOW,
    pos: [0.25, 1.3, 0.92],
    rot: [0, 0.2, 0],
    scale: [0.4, 0.75, 0.3],
  });
}

export function forestGiant(rng: Rng, variant: number): PartList {
  const paint = noisePainter(0.2, 5 + 3 * variant, { moss: 1.5, mossTop: 5.5, mossColor: 0x4f9a48 });
  const fork: Point3 = variant === 0 ? [0.25, 6.2, 0.1] : [-0.9, 5, 0.3];
  const [x, h, z] = fork;
  const tree: Giant = { rng, parts: [], mounds: 0 };
  const { parts } = tree;
  // The trunk bends late: at 0.34 of the fork's height it has made 0.15 of the sideways shift, at
  // 0.7 of it 0.55. It starts at -0.2 so that its foot is buried.
  const trunk: Point3[] = [[0, -0.2, 0], [0.15 * x, 0.34 * h, 0.15 * z], [0.55 * x, 0.7 * h, 0.55 * z], fork];
  parts.push(limbChain(trunk, 1.08, 0.66, FALLS_BARK, { ...BARK, seg: 9, paint }));
  const roots = variant === 0 ? 7 : 6;
  for (let k = 0; k < roots; k++) {
    // The roots are at least TAU / 7, about 0.9, apart, and jitter closes that by 0.4 at most, so
    // neighbours keep their order.
    const angle = (TAU * k) / roots + rng.range(-0.2, 0.2) + 0.3;
    const reach = rng.range(2.5, 3.5);
    const height = rng.range(2.4, 3.4);
    const fin: ShapePart = {
      geo: trianglesGeometry(buttress(angle, reach, height)),
      color: FALLS_BARK,
      ...BARK,
      paint,
    };
    parts.push(fin);
    // Even fins go on to grow a creeping root: four of seven, or three of six.
    if (k % 2) continue;
    const bend = angle + rng.range(-0.5, 0.5);
    const along = (a: number, out: number, y: number): Point3 => [out * Math.sin(a), y, out * Math.cos(a)];
    // Starts on the fin, short of its tip, and ends at y = -0.08, so the thin end sinks into the
    // ground.
    const path = [
      along(angle, 0.9 * reach, 0.05),
      along(bend, reach + 0.9, 0.1),
      along(bend + 0.3, reach + 1.7, -0.08),
    ];
    parts.push(limbChain(path, 0.14, 0.05, FALLS_BARK_DARK, { seg: 4 }));
  }
  if (variant === 0) spreadingCrown(tree, fork);
  else leaningCrown(tree, fork);
  for (let t = 0; t < 3; t++) {
    // The angles are 0.7, 2.9 and 5.1. A tuft stands one radian further round and at 2.3 instead
    // of 1.7, which keeps it off the moss.
    const b = 2.2 * t + 0.7;
    if (t < 2)
      parts.push(mossCushion(rng, [1.7 * Math.cos(b), 0.3, 1.7 * Math.sin(b)], rng.range(0.5, 0.7), { squash: 0.35 }));
    parts.push(grassTuft(rng, [2.3 * Math.cos(b + 1), 0, 2.3 * Math.sin(b + 1)], 6, 0.7, { w: 0.32 }));
  }
  parts.push(smallFlower([1.5, 0.5, 1.2], 0.16, flowerColor(0)), smallFlower([-1.2, 0.45, 1.5], 0.14, flowerColor(1)));
  return parts;
}
