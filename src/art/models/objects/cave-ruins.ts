/*
 * Builds cave scenery as part lists: a stone bridge, a fossil beast in its rock, and piles of
 * bones. The bridge's body, kerbs, stalactites and moss take their heights from bridgeTop and
 * bridgeUnder, so they move together when a curve changes. In the same way the fossil's vertebrae,
 * ribs and skull follow one line, spineAt. Bridge and fossil draw from the generator passed in, so
 * the order of the draws decides their look, while the bone piles are fixed layouts chosen by
 * number.
 */
import { Color } from 'three';
import { clamp, TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boulderGeometry, boxGeo, domeGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { coneSpan, cylSpan, mirrored, placeGroup, shapePart } from '../shapes/parts';
import {
  BRIDGE_DECK,
  CAVE_COLORS,
  CRYSTAL_PALETTES,
  caveBone,
  caveRockPainter,
  caveRockPart,
  caveSkull,
  crystalCorePart,
  crystalPart,
  floorPatchGeo,
  stalactitePart,
} from './cave-kit';
import { loftGeo, tubePart } from './loft';

/** A natural bridge, and the bones of beasts and men. */

const { bone, boneDark, emptiness, moss, mossDark, rust, steel, stoneMid } = CAVE_COLORS;
const { camgobegi, kehribar } = CRYSTAL_PALETTES;

const BRIDGE_REACH = BRIDGE_DECK.L / 2;

/** The walking surface; it dips below ground past the ends. */
function bridgeTop(x: number): number {
  const out = Math.abs(x);
  // Both branches give 0.1 at the end of the deck, so the curve meets the slope without a step.
  // One unit further out the surface is at -0.5.
  return out <= BRIDGE_REACH ? BRIDGE_DECK.H * (1 - (x / BRIDGE_REACH) ** 2) + 0.1 : 0.1 - 0.6 * (out - BRIDGE_REACH);
}

/**
 * The first term keeps the stone at least 0.42 thick. The second is the arch, 0.2 at the middle
 * and -1.35 at x = 4.5; the lower one wins.
 */
const bridgeUnder = (x: number): number => Math.min(bridgeTop(x) - 0.42, -1.35 + 1.55 * (1 - (x / 4.5) ** 2));

/** Ten points around the body at one place along the bridge. */
function bridgeRing(rng: Rng, x: number): Point3[] {
  const t = bridgeTop(x);
  const b = bridgeUnder(x);
  const m = (t + b) / 2;
  const w = Math.abs(x) > 3.6 ? 1.25 : 1;
  // Drawn anew at each use, seven times a ring. The five upper points take none, so the walking
  // surface keeps exactly to bridgeTop.
  const j = (): number => rng.range(-0.1, 0.1);
  return [
    [x, t, -1],
    [x, t + 0.02, 0],
    [x, t, 1],
    [x, t - 0.12, 1.42 * w],
    [x, m + j(), (1.62 + j()) * w],
    [x, b + 0.16, (1.12 + j()) * w],
    [x, b, 2 * j()],
    [x, b + 0.16, (-1.12 + j()) * w],
    [x, m + j(), (-1.62 + j()) * w],
    [x, t - 0.12, -1.42 * w],
  ];
}

/** Worn where people walk. */
function bridgePainter(seed: number): VertexPainter {
  const rock = caveRockPainter(seed, { flow: 0.9, cap: 0.6 });
  const [worn, bright] = [new Color(0x8c8576), new Color(0xb8ae96)];
  return (color, n, c) => {
    // Only faces that look well upward count as trodden; the others fall through to plain rock.
    // Below, a noise of 0.5 gives a share of 1.4 * 0.5 - 0.2 = 0.5, halfway between the two tones.
    if (n.y <= 0.75) return rock(color, n, c);
    color.lerpColors(worn, bright, clamp(1.4 * valueNoise3(2.1 * c.x + seed, 1.7, 2.1 * c.z) - 0.2, 0, 1));
  };
}

const BRIDGE_MOSS = [
  [-1.8, 1],
  [0.6, 1],
  [1.9, -1],
  [-0.4, -1],
] as const;

export function stoneBridge(rng: Rng): PartList {
  const seed = rng.range(0, 40);
  const rings = Array.from({ length: 15 }, (_, k) => bridgeRing(rng, -4.5 + (9 * k) / 14));
  return [
    { geo: loftGeo(rings, { a: true, b: true }), color: stoneMid, paint: bridgePainter(seed) },
    mirrored((s) => [
      [-4.3, 4.3].map((x) =>
        caveRockPart(rng, rng.range(0.5, 0.7), 0.6, 0.5, [x, -0.05, 1.75 * s], { paint: { cap: 0.9, flow: 0.6 } }),
      ),
      // Kerb stones, some of them lost.
      [-2.6, -0.9, 1.2, 2.9].map((x) => {
        // A lost stone also skips the draws for its size and place, so it shifts the random values
        // of what follows.
        if (rng() >= 0.75) return null;
        const size = rng.range(0.16, 0.24);
        const at: Point3 = [x + rng.range(-0.2, 0.2), bridgeTop(x), 1.38 * s];
        return caveRockPart(rng, size, 0.14, 0.16, at, { paint: { cap: 1 } });
      }),
    ]),
    [-1.5, -0.6, 0.3, 1.1, 1.8].map((x) => {
      const y = bridgeUnder(x);
      // The stone starts at y + 0.06, so a length of at most y + 0.05 keeps its tip above the
      // ground. At x = 0.3 the underside is at most 0.19, which allows about 0.24; at x = -1.5 it
      // is at most 0.03, the rest is under 0.1, and nothing hangs.
      const length = Math.min(rng.range(0.15, 0.35), y + 0.05);
      return length > 0.1 && stalactitePart(rng, [x, y + 0.06, rng.range(-0.6, 0.6)], length, 0.07, 4);
    }),
    BRIDGE_MOSS.map(([x, side]) => {
      const at: Point3 = [x, (bridgeTop(x) + bridgeUnder(x)) / 2 + 0.1, 1.62 * side];
      const look = { scale: [1.4, 0.5, 0.35], to: mossDark, glow: 0.55 } as const;
      return shapePart(ballGeo(0.22, 0), moss, at, [0, x, 0], look);
    }),
    crystalPart([2.6, 0, 1.55], [2.9, 0.65, 2.05], 0.1, camgobegi, { n: 5 }),
    crystalPart([2.4, 0, 1.6], [2.3, 0.45, 2.1], 0.07, camgobegi, { n: 4 }),
  ];
}

const spineAt = (x: number): Point3 => [x, 0.62 + 0.12 * Math.cos(0.5 * x), 0.35 * Math.sin(0.55 * x)];

/**
 * Behind x = -3.2 the tail shrinks and sinks and has no spikes. For k = 0, at x = -5.6, the size
 * is 0.55 and the bone lies 0.18 * 2.4 = 0.43 below the spine's line.
 */
function vertebra(k: number): PartList {
  const x = -5.6 + 0.6 * k;
  const tail = x < -3.2;
  const size = tail ? 0.55 + 0.18 * (x + 5.6) : 1;
  const [, y, z] = spineAt(x);
  const at: Point3 = [x, tail ? y - 0.18 * (-3.2 - x) : y, z];
  // The sideways slope of spineAt is 0.35 * 0.55, about 0.19, times this cosine, so the turn keeps
  // each bone in line with the curve. It is negative because a positive turn about y swings +x
  // toward -z.
  const turn: Point3 = [0, -0.2 * Math.cos(0.55 * x), 0];
  return [
    shapePart(boxGeo(0.32 * size, 0.26 * size, 0.42 * size), bone, at, turn, { to: boneDark }),
    !tail && coneSpan([x, y + 0.1, z], [x - 0.12, y + 0.48, z], 0.07, bone, { seg: 4, to: boneDark }),
  ];
}

/**
 * The factor r swells from 1 at k = 0 and k = 6 to 1.9 at k = 3, which makes the chest widest in
 * its middle. Just past 6 the sine turns negative and the ribs would shrink.
 */
function fossilRibs(k: number): PartList {
  const [x, y, z] = spineAt(-2.3 + 0.62 * k);
  const r = 1 + 0.9 * Math.sin((Math.PI * k) / 6);
  return mirrored((s) => {
    const path: Point3[] = [
      [x, y, z + 0.15 * s],
      [x - 0.05, y + 0.45 * r, z + 0.5 * r * s],
      [x - 0.12, y + 0.3 * r, z + r * s],
      [x - 0.18, y - 0.45, z + 1.2 * r * s],
    ];
    return tubePart(path, [0.085, 0.05], bone, { n: 4, smooth: 5, to: boneDark });
  });
}

/** Looks along +x; amber shines in its eyes. */
function fossilSkull(): PartList {
  return [
    shapePart(ballGeo(0.55, 1), bone, undefined, undefined, { scale: [1.3, 0.75, 0.95], to: boneDark }),
    shapePart(boxGeo(1.4, 0.32, 0.5), bone, [0.95, -0.12, 0], [0, 0, -0.08], { to: boneDark }),
    shapePart(boxGeo(1.2, 0.12, 0.42), boneDark, [0.85, -0.42, 0], [0, 0, 0.12]),
    mirrored((s) => [
      shapePart(ballGeo(0.17, 0), emptiness, [0.25, 0.12, 0.4 * s]),
      crystalCorePart([0.22, 0.05, 0.4 * s], [0.32, 0.3, 0.52 * s], 0.06, kehribar),
      [0, 1, 2, 3, 4].map((k) => {
        const x = 0.5 + 0.22 * k;
        return coneSpan([x, -0.25, 0.2 * s], [x + 0.02, -0.48, 0.21 * s], 0.04, 0xfff4e0, { seg: 4 });
      }),
    ]),
    [0, 1, 2].map((k) => {
      // The spikes lean back and get smaller toward the neck: the tips fall from 0.95 to 0.59.
      const tip: Point3 = [-0.55 - 0.35 * k, 0.95 - 0.18 * k, 0];
      return coneSpan([-0.15 - 0.28 * k, 0.32, 0], tip, 0.13 - 0.025 * k, bone, { seg: 4, to: boneDark });
    }),
  ];
}

/** A huge beast in a slab of rock, its head at +x. */
export function giantFossil(rng: Rng): PartList {
  const seed = rng.range(0, 40);
  const slab = { dark: 0x4a463e, mid: 0x7a7262, light: 0xa89e88, top: 0xc8bea4, cap: 0.85 };
  const paint = (k: number): Partial<ShapePart> => ({ paint: caveRockPainter(seed + k, slab) });
  const bed = boulderGeometry(rng, { sx: 5, sy: 0.75, sz: 1.9, rough: 0.22, detail: 1, flatTop: 0.35 });
  const front = boulderGeometry(rng, { sx: 1.4, sy: 0.6, sz: 1.2, rough: 0.3, detail: 0 });
  const rear = boulderGeometry(rng, { sx: 1.2, sy: 0.5, sz: 1, rough: 0.3, detail: 0 });
  // The last vertebra sits at x = 4.6 and the skull at 5.3 + 0.4 = 5.7, on the same curve, so the
  // neck stays joined if spineAt changes.
  const [x, y, z] = spineAt(5.3);
  const pool = { glow: 0.45 };
  return [
    shapePart(bed, stoneMid, [0, 0.1, 0], [0, 0.05, 0], paint(0)),
    shapePart(front, stoneMid, [4.6, 0.15, -0.6], undefined, paint(2)),
    shapePart(rear, stoneMid, [-4.4, 0.1, 0.7], undefined, paint(4)),
    Array.from({ length: 18 }, (_, k) => vertebra(k)),
    Array.from({ length: 7 }, (_, k) => fossilRibs(k)),
    placeGroup(fossilSkull(), [0.15, -0.1, -0.12], [x + 0.4, y + 0.05, z]),
    // A loose limb with its claws.
    caveBone([2.6, 0.45, 1.3], [3.4, 0.08, 2], 0.07),
    caveBone([3.4, 0.08, 2], [3.95, 0.05, 2.15], 0.05),
    [0, 1, 2].map((k) =>
      coneSpan([3.95, 0.06, 2.15], [4.45 + 0.05 * k, 0.03, 1.85 + 0.28 * k], 0.05, bone, { seg: 4 }),
    ),
    shapePart(floorPatchGeo(rng, 0.6, 0.35, 7, 0.3, 0.02), moss, [-2.6, 0, 1.85], undefined, pool),
    shapePart(floorPatchGeo(rng, 0.45, 0.3, 6, 0.3, 0.02), moss, [1.4, 0, -1.9], undefined, pool),
  ];
}

function skull(at: Point3, size: number, yaw: number, pitch = 0, horns = false): ShapePart[] {
  return placeGroup(caveSkull(size, horns), [pitch, yaw, 0], at);
}

const loneBone = (a: Point3, b: Point3, radius = 0.045): ShapePart[] => caveBone(a, b, radius);

function skullHeap(): PartList {
  return [
    skull([0, 0.32, 0.1], 1.2, 0.3, -0.2),
    skull([-0.4, 0.17, 0.35], 0.9, -0.6),
    skull([0.45, 0.17, -0.15], 1, 1.4, 0.3),
    skull([-0.2, 0.17, -0.45], 0.8, 2.6),
    skull([0.12, 0.55, -0.1], 0.8, -0.2, 0.4),
    loneBone([-0.8, 0.06, -0.1], [-0.1, 0.12, 0.6]),
    loneBone([0.3, 0.08, 0.6], [0.9, 0.06, 0.1]),
    loneBone([-0.6, 0.15, -0.5], [0.2, 0.2, -0.75], 0.035),
  ];
}

function ribcage(): PartList {
  return [
    [-0.8, -0.4, 0, 0.4, 0.8].map((x) =>
      mirrored((s) => {
        const path: Point3[] = [
          [x, 0.6, 0],
          [x - 0.04, 0.75, 0.4 * s],
          [x - 0.08, 0.4, 0.75 * s],
          [x - 0.1, 0, 0.8 * s],
        ];
        return tubePart(path, [0.05, 0.03], bone, { n: 4, smooth: 5, to: boneDark });
      }),
    ),
    cylSpan([-1.2, 0.5, 0], [1.1, 0.62, 0], 0.07, bone, { seg: 5, to: boneDark }),
    skull([1.35, 0.35, 0.05], 1.6, RIGHT_ANGLE, -0.2, true),
    loneBone([-1, 0.05, 0.7], [-0.3, 0.05, 1.05]),
  ];
}

/**
 * Dome and ring share one place and must be moved together. Blade and guard belong together too:
 * the blade is 1 long, centred at x 0.3, z -0.25 and turned by 0.9, so one end lies near x -0.09,
 * z -0.56, where the short bar crosses it.
 */
function fallenWarrior(): PartList {
  return [
    skull([0.1, 0.2, 0.1], 1, -0.4, 0.2),
    shapePart(domeGeo(0.22, 8, 2), 0x8a6a4a, [-0.45, 0.06, 0.3], [0.4, 0, 0.3], { to: rust }),
    shapePart(torusArcGeo(0.21, 0.025, TAU, 10), steel, [-0.45, 0.06, 0.3], [RIGHT_ANGLE + 0.4, 0, 0.3]),
    shapePart(boxGeo(0.07, 0.02, 1), 0x9aa0aa, [0.3, 0.07, -0.25], [0, 0.9, 0], { to: rust }),
    shapePart(boxGeo(0.3, 0.04, 0.06), 0x6a5a40, [-0.1, 0.07, -0.53], [0, 0.9, 0]),
    loneBone([-0.7, 0.06, -0.3], [-0.1, 0.06, -0.8]),
    loneBone([0.5, 0.06, 0.5], [0.95, 0.06, 0.1], 0.035),
  ];
}

/**
 * Numbers other than 0 and 1 all give the warrior. Nothing is drawn from the generator.
 */
export const bonePile = (_: Rng, variant: number): PartList =>
  variant === 0 ? skullHeap() : variant === 1 ? ribcage() : fallenWarrior();
