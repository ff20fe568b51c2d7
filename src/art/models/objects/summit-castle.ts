/*
 * Builds a castle on a mountain as one part list. Two radius curves and a roughness term define
 * the slope, and the rock, the stairs, the ice and the boulders all take their places from them.
 * Ten ring points then place the towers and the wall runs between them, with the gate in the run
 * across the front. Hall and great tower stand inside the ring at fixed places. Height runs from 0
 * at the foot to H at the plateau.
 */
import { Color } from 'three';
import { angleDiff, clamp, smoothstep, TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, extrudeGeo, facetGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { boxSpan, mirrored, shapePart } from '../shapes/parts';
import { loftGeo } from './loft';
import {
  CASTLE_GATE_Y,
  frostBrazier,
  LEDGE,
  LIT,
  litWindow,
  raggedBanner,
  runeGlow,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  slatePart,
  snowBoulder,
  stonePart,
  summitStonePainter,
  sweepPart,
} from './summit-kit';

/** The castle on its mountain. Bearings here run from +x toward +z. */

const { ember, frost, iceBlue, iron, opening, paleIce, rune, snow, snowShade, stone } = SUMMIT_COLORS;
/**
 * Four flights of 7.5 climb to 30, and hall, walls and gate have heights written as plain numbers.
 * These do not follow H, so changing it alone pulls the castle apart.
 */
const H = CASTLE_GATE_Y;
const FRONT = RIGHT_ANGLE;

/**
 * Here v is the share of the height, 0 at the foot and 1 at the rim: the radius along x falls from
 * 40 to 20, at v = 0.5 it is about 26. It must not pass 1, since a negative base with the power
 * 1.7 gives NaN.
 */
const radiusX = (v: number): number => 20 + 20 * (1 - v) ** 1.7;
const radiusZ = (v: number): number => 17 + 12 * (1 - v) ** 1.7;
const offFront = (bearing: number): number => Math.abs(angleDiff(FRONT, bearing));
/** 0 in front, where the stairs lie on a smooth face. */
const wild = (bearing: number): number => smoothstep(0.75, 1.15, offFront(bearing));

/**
 * A factor on the radius, exactly 1 on the front face so that the stairs fit. The noise is read on
 * a circle, by cosine and sine, so it closes without a seam after a full turn.
 */
function roughness(bearing: number, v: number): number {
  const bumps = (valueNoise3(2.2 * Math.cos(bearing), 3.1 * v, 2.2 * Math.sin(bearing)) - 0.5) * 0.36;
  return 1 + wild(bearing) * (bumps + 0.04 * Math.sin(9 * bearing + 4 * v) * (1 - v));
}

/**
 * The height is passed apart from v, so a caller can shift a point up or down without changing its
 * radius. The last argument is a share of the radius: 0.015 lifts a point by 1.5 percent.
 */
function slopePoint(bearing: number, v: number, y: number, out = 0): Point3 {
  const r = roughness(bearing, v) + out;
  return [Math.cos(bearing) * radiusX(v) * r, y, Math.sin(bearing) * radiusZ(v) * r];
}

/** Where the smooth front face is at a height. */
function frontZ(x: number, y: number): number {
  // Solves the ellipse at that height for z. The limit on v avoids NaN above the plateau, and the
  // one under the root gives 0 for an x beyond the ellipse.
  const v = Math.min(1, y / H);
  return radiusZ(v) * Math.sqrt(Math.max(0, 1 - (x / radiusX(v)) ** 2));
}

/** Strata of rock; the higher, the steeper the faces that hold snow. */
function mountainPainter(): VertexPainter {
  const [dark, light] = [new Color(0x1e2430), new Color(0x5d687c)];
  // One scratch colour, made once and overwritten at each call, so that painting a vertex creates
  // no new objects.
  const [shade, bright, cover] = [new Color(snowShade), new Color(snow), new Color()];
  return (color, n, c) => {
    const broad = valueNoise3(0.12 * c.x + 3, 0.2 * c.y, 0.12 * c.z);
    const fine = valueNoise3(0.5 * c.x, 0.5 * c.y + 7, 0.5 * c.z);
    color.lerpColors(dark, light, clamp(0.3 + (fine - 0.5) * 0.9 + 0.2 * n.y, 0, 1));
    color.multiplyScalar(0.8 + 0.3 * (0.5 + 0.5 * Math.sin(0.9 * c.y + 6 * broad)));
    // The slope needed for snow to begin falls from 0.42 at the foot to 0.28 at height H; broad
    // noise breaks up the line.
    const lies = smoothstep(0.42 - (0.14 * c.y) / H, 0.66, n.y + (broad - 0.5) * 0.4);
    color.lerp(cover.lerpColors(shade, bright, fine), lies);
  };
}

function mountain(): ShapePart {
  // Thirteen rings from the foot up, every second one turned by 0.05 so that the edges don't stack
  // in columns. The lowest is sunk to -0.6 to hide its edge, and the last lies at exactly H
  // without bumps, which keeps the castle's ground level.
  const rings = Array.from({ length: 13 }, (_, e) => {
    const v = e / 12;
    return Array.from({ length: 32 }, (_, k) => {
      const bearing = (TAU * k) / 32 + 0.05 * (e % 2);
      const bump = 3 * wild(bearing) * (valueNoise3(3 * bearing, 5 * v, 1.7) - 0.5);
      return slopePoint(bearing, v, e === 0 ? -0.6 : e === 12 ? H : H * v + bump);
    });
  });
  return { geo: loftGeo(rings, { b: true }), color: stone, paint: mountainPainter() };
}

/** One of four flights that zigzag up the front. */
function stairFlight(f: number): PartList {
  // Flights alternate in direction: even ones climb toward +x, odd ones toward -x, so each starts
  // on the side where the last one ended.
  const side = f % 2 ? -1 : 1;
  const base = 7.5 * f;
  const rail: Point3[] = [];
  const steps = Array.from({ length: 9 }, (_, k) => {
    // Steps are 2 apart and 2.06 wide, so they overlap slightly. For f = 0 they run from x = -8 to
    // 8, and the last top is 7.5. This callback also fills the rail, so it has to run before the
    // parapets are made.
    const x = side * (-9 + (18 * (k + 0.5)) / 9);
    const top = base + (7.5 * (k + 1)) / 9;
    const z = frontZ(x, top) + 0.4;
    rail.push([x, top, z + 1.8]);
    const look = { light: LIT.light, snowAt: 0.55, tone: 0.95 + 0.08 * (k % 2) };
    return stonePart(boxGeo(2.06, 13 / 3, 3.6), [x, top - 13 / 6, z], k + 9 * f, look);
  });
  const parapets = [0, 1, 2].map((n) => {
    // Each parapet covers three steps: rail points 0 to 2, 3 to 5 and 6 to 8, made 0.9 longer at
    // both ends to close the gaps between them.
    const [a, b] = [rail[3 * n], rail[3 * n + 2]] as [Point3, Point3];
    const from: Point3 = [a[0] - 0.9 * side, a[1] + 0.2, a[2] - 0.2];
    const to: Point3 = [b[0] + 0.9 * side, b[1] + 0.2, b[2] - 0.2];
    return boxSpan(from, to, 0.7, stone, { d: 0.6, paint: summitStonePainter(3 * f + n, { snowAt: 0.5 }) });
  });
  // The landing, past the last step. Its box is 5 high around base + 5, so its top is level with
  // that step at base + 7.5, where the next flight begins.
  const x = 10.62 * side;
  const z = frontZ(x, base + 7.5) + 0.6;
  const lamp: Point3 = [x + 1.4 * side, base + 9.35, z + 1.7];
  return [
    steps,
    parapets,
    stonePart(boxGeo(3.6, 5, 4.4), [x, base + 5, z], 5 * f + 1, LEDGE),
    stonePart(boxGeo(0.7, 1.6, 0.7), [x + 1.4 * side, base + 8.3, z + 1.7], f),
    shapePart(boxGeo(0.5, 0.5, 0.5), frost, lamp, [0, 0.6, 0], { to: ember, glow: 1 }),
  ];
}

/** Ten towers stand in a ring; the first and the last flank the gate. */
const RING = Array.from({ length: 10 }, (_, k): readonly [x: number, z: number] => {
  // Half a step off the front, so the first tower stands 18 degrees to one side of it and the last
  // 18 degrees to the other. The run from the last to the first therefore crosses the front.
  const bearing = FRONT + Math.PI / 10 + (TAU * k) / 10;
  return [15.5 * Math.cos(bearing), 11.5 * Math.sin(bearing)];
});

/** The wall's middle line, its way and its outer side. */
interface WallRun {
  readonly mid: readonly [x: number, z: number];
  /**
   * The whole way from tower to tower, not of length 1, unlike the outer side; a share from -0.5
   * to 0.5 of it stays on the wall.
   */
  readonly along: readonly [x: number, z: number];
  readonly out: readonly [x: number, z: number];
  readonly yaw: number;
  readonly length: number;
}

function wallRun(k: number): WallRun {
  const [a, b] = [RING[k], RING[(k + 1) % RING.length]] as [(typeof RING)[number], (typeof RING)[number]];
  const mid = [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2] as const;
  const along = [b[0] - a[0], b[1] - a[1]] as const;
  const length = Math.hypot(...along);
  // Of the two directions square to the wall, picks the one that points away from the centre,
  // whichever way round the ring is listed.
  const side = along[1] * mid[0] - along[0] * mid[1] < 0 ? -1 : 1;
  const out = [(side * along[1]) / length, (-side * along[0]) / length] as const;
  // The minus is needed because a positive turn about y carries +x toward -z.
  return { mid, along, out, yaw: -Math.atan2(along[1], along[0]), length };
}

function castleGate({ mid, out, yaw }: WallRun): PartList {
  const rot: Point3 = [0, yaw, 0];
  // Distance counts outward from the wall's middle line, whose face is at 1.1. The sideways shift
  // is along world x, which works only because the front run lies parallel to that axis.
  const at = (distance: number, y: number, dx = 0): Point3 => [
    mid[0] + distance * out[0] + dx,
    y,
    mid[1] + distance * out[1],
  ];
  return [
    shapePart(boxGeo(4.2, 6.2, 0.4), opening, at(1, 33), rot),
    shapePart(boxGeo(3.4, 1, 0.2), 0xaee8ff, at(0.95, 30.6), rot, { to: 0x3c8cff, glow: 0.7 }),
    [-2, -1, 0, 1, 2].map((j) => shapePart(boxGeo(0.14, 2.4, 0.14), iron, at(1.25, 34.8, 0.75 * j), rot)),
    stonePart(boxGeo(5.6, 1.6, 0.6), at(1.2, 36.9), 77, { ...LIT, rot }),
    mirrored((s) => [
      stonePart(boxGeo(1, 2.2, 1), at(3.3, 31.1, 3.4 * s), s + 9),
      frostBrazier(at(3.3, 32.2, 3.4 * s), 1.6),
    ]),
    mirrored((s) => raggedBanner(1.8, 5.5, SUMMIT_BANNERS[0], at(1.25, 38, 3.2 * s), 0, s + 3)),
  ];
}

function curtainWall(): PartList {
  return RING.map((_, k) => {
    const run = wallRun(k);
    const { mid, along, out, yaw, length } = run;
    const rot: Point3 = [0, yaw, 0];
    return [
      stonePart(boxGeo(length, 8.5, 2.2), [mid[0], 33.75, mid[1]], 3 * k, { foot: 3, rot }),
      [0, 1, 2, 3].map((j) => {
        // Four merlons at -0.375, -0.125, 0.125 and 0.375 of the run, set 0.75 toward the outer
        // face.
        const q = (j + 0.5) / 4 - 0.5;
        const at: Point3 = [mid[0] + along[0] * q + 0.75 * out[0], 38.5, mid[1] + along[1] * q + 0.75 * out[1]];
        return stonePart(boxGeo(1, 1.1, 0.7), at, k + j, { rot });
      }),
      k === RING.length - 1 && castleGate(run),
    ];
  });
}

interface RoundTower {
  readonly R: number;
  readonly h: number;
  /** Height of its roof. */
  readonly q: number;
  readonly seed: number;
  readonly windows: number;
}

function roundTower(x: number, z: number, { R, h, q, seed, windows }: RoundTower): PartList {
  // Measured from +z toward +x, unlike the bearings of the slope, because the windows use it
  // directly as their turn about y. Pointing away from the castle's centre, it makes them look
  // outward.
  const bearing = Math.atan2(x, z || 0.001);
  const top = H + h;
  return [
    stonePart(cylGeo(0.94 * R, R, h, 8), [x, H + h / 2 - 0.5, z], seed, { foot: 4 }),
    stonePart(cylGeo(1.16 * R, 0.94 * R, 0.9, 8), [x, top, z], seed + 2, LIT),
    slatePart(coneGeo(1.24 * R, q, 8), [x, top + 0.45 + q / 2, z], seed, { rot: [0, 0.2, 0] }),
    shapePart(facetGeo(0.35), rune, [x, top + 0.65 + q, z], undefined, { scale: [1, 1.8, 1], glow: 1 }),
    Array.from({ length: windows }, (_, i) => {
      // Spreads the windows evenly about the outward side, 0.9 apart: two lie at -0.45 and 0.45,
      // three at -0.9, 0 and 0.9. Every second one is higher, at 0.7 of the tower instead of 0.45.
      const b = bearing + (i - (windows - 1) / 2) * 0.9;
      const y = H + h * (0.45 + 0.25 * (i % 2));
      return litWindow([x + 0.98 * R * Math.sin(b), y, z + 0.98 * R * Math.cos(b)], 0.7, 1.8, b);
    }),
  ];
}

function hall(): PartList {
  const gable = extrudeGeo(
    [
      [-5.2, 0],
      [5.2, 0],
      [0, 6.8],
    ],
    16.8,
  );
  // The gable is drawn across x, so a right angle turns the ridge along the hall. It starts at 40,
  // the top of the walls, and overhangs them by 0.7 at front and back.
  return [
    stonePart(boxGeo(16, 10, 9), [0, 35, -1.5], 31, { foot: 3 }),
    slatePart(gable, [0, 40, -1.5], 4, { rot: [0, RIGHT_ANGLE, 0] }),
    [-2, -1, 0, 1, 2].map((j) => litWindow([3 * j, 36, 3.05], 1, 3.2)),
  ];
}

function greatTower(): PartList {
  // The front face is at z = -7 + 4 = -3, so windows and banners sit just before it. The pyramid
  // roof starts on the crown at 63.3 and ends at 76.8, where the rune is; a change in height must
  // be carried through all of these.
  const z = -7;
  return [
    stonePart(boxGeo(8, 32, 8), [0, 46, z], 41, { foot: 4 }),
    [8, 16, 24].map((e) => stonePart(boxGeo(8.4, 0.5, 8.4), [0, H + e, z], e)),
    stonePart(boxGeo(9.6, 1.4, 9.6), [0, 62.6, z], 43, LIT),
    mirrored((s) =>
      mirrored((t) => [
        stonePart(cylGeo(1.25, 1.25, 6, 8), [4.3 * s, 64.6, z + 4.3 * t], s + t),
        slatePart(coneGeo(1.55, 5, 8), [4.3 * s, 70.1, z + 4.3 * t], 3 * s + t),
      ]),
    ),
    slatePart(coneGeo(5.6, 13.5, 4), [0, 70.05, z], 9, { rot: [0, Math.PI / 4, 0] }),
    shapePart(facetGeo(0.9), rune, [0, 76.8, z], undefined, { scale: [1, 2, 1], ...runeGlow }),
    [12, 18, 24, 29].map((e) => [-2, 2].map((x) => litWindow([x, H + e, -2.9], 0.8, 2.2))),
    [15, 23].map((e) => mirrored((s) => litWindow([4.05 * s, H + e, z], 0.8, 2.2, RIGHT_ANGLE))),
    mirrored((s) => raggedBanner(2.2, 11, SUMMIT_BANNERS[1], [2.6 * s, 61.6, -2.85], 0, s + 7)),
  ];
}

/** Ice that hangs from the rim down to the foot. */
function frozenFall(bearing: number, m: number): ShapePart {
  // Six points with v from 0.85 down to 0, held a little outside the rock so that the ice isn't
  // buried. The second argument is the index from map, so later falls glow slightly more.
  const path = Array.from({ length: 6 }, (_, j) => {
    const v = 0.85 - 0.17 * j;
    return slopePoint(bearing, Math.max(0, v), Math.max(0.2, H * v), 0.015);
  });
  const look = { n: 5, smooth: 10, to: iceBlue, glow: 0.12 + 0.02 * m };
  return sweepPart(path, (along) => 0.9 + 1.2 * along, paleIce, look);
}

function screeBoulder(rng: Rng): ShapePart {
  let bearing = rng.range(0, TAU);
  // The stairs stay clear.
  if (offFront(bearing) < 0.7) bearing += 1.4;
  // Boulders keep to the lower 40 percent and shrink as they go up, to 0.76 of the drawn size at v
  // = 0.4.
  const v = rng.range(0, 0.4);
  const size = rng.range(2, 4.5) * (1 - 0.6 * v);
  return snowBoulder(rng, size, 0.8 * size, size, slopePoint(bearing, v, H * v + 0.2 * size), { snow: 1.4 });
}

/**
 * The generator reaches nothing but the scree, so seeds change the sixteen boulders and leave the
 * castle and the mountain as they are.
 */
export function frostCastle(rng: Rng): PartList {
  return [
    mountain(),
    [0, 1, 2, 3].map(stairFlight),
    curtainWall(),
    RING.map(([x, z], k) => {
      // The gate's towers are wider and taller than the rest, 16 against 11, 12.5 or 14 by k % 3.
      const flanksGate = k === 0 || k === RING.length - 1;
      const size = flanksGate ? { R: 3, h: 16, q: 9 } : { R: 2.2, h: 11 + 1.5 * (k % 3), q: 7 };
      return roundTower(x, z, { ...size, seed: 5 * k + 1, windows: 2 });
    }),
    hall(),
    greatTower(),
    mirrored((s) => roundTower(10 * s, -5, { R: 2.6, h: 26, q: 10, seed: s + 50, windows: 3 })),
    [0.35, 2.75, 1].map(frozenFall),
    Array.from({ length: 16 }, () => screeBoulder(rng)),
  ];
}
