/*
 * Supplies the colours and part makers from which the dragon's surface is assembled. dragonHide
 * returns a set of closures over one random source and one counter: the paint makers advance the
 * counter, the shape makers call them for their colouring, and scaleRows also draws random numbers
 * to vary its scales. The result therefore depends on the order in which parts are made.
 * dorsalSpine and ball stand apart and share no state.
 */
import type { BufferGeometry } from 'three';
import type { Point3 } from '../../../../art/models/kit';
import { addScaled, subVec } from '../../../../art/models/points';
import { ballGeo, boxGeo, type Point2 } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, times } from '../../../../art/models/shapes/parts';
import { type CoatRing, type Ellipsoid, eulerPart, perpUnit, surfaceFrame } from '../kit';
import {
  type FrostPaint,
  frostArmourPainter,
  frostGradientPainter,
  ICE_BRIGHT,
  ICE_ROOT,
  outlinePart,
  shardSpan,
} from './kit';

/** What the rime dragon is covered with: scales, plates, spines and claws. */

export const HIDE = 0x313860;
const SCALE = 0x4f5a8a;
const SCALE_ROOT = 0x161a31;
export const HORN = 0x3f3a58;
export const HORN_ROOT = 0x8e9cc0;
export const CLAW = 0x1d1f2c;
export const SHAFT = 0x4a3626;
export const DARK_IRON = 0x24272f;
export const IRON = 0x4e5462;

export const ball = (radius: number, color: number, pos: Point3, detail = 1): ShapePart => {
  return { geo: ballGeo(radius, detail), color, pos };
};

interface SpineOptions {
  readonly lean?: number;
  readonly radius?: number;
}

/** A glowing crystal out of a dark cone. */
export function dorsalSpine(at: Point3, height: number, { lean = -0.35, radius = 0.16 }: SpineOptions = {}): PartList {
  // Offsets in the vertical plane along the body. With height 1.2 and lean -0.35 the crystal's tip
  // stands 1.2 up and 0.42 back. The crystal starts inside the cone, whose base is sunk 0.1 below
  // the given point.
  const up = (y: number, z: number): Point3 => addScaled(at, [0, y, z]);
  return [
    coneSpan(up(-0.1, 0), up(0.35 * height, 0.3 * lean * height), 1.4 * radius, SCALE_ROOT, { seg: 4 }),
    shardSpan(up(0.12 * height, 0), up(height, lean * height), radius, ICE_BRIGHT, { glow: 0.8 }),
  ];
}

function claw(from: Point3, to: Point3, radius: number): ShapePart {
  return coneSpan(from, to, radius, CLAW, { seg: 4, to: ICE_ROOT });
}

/** Makers that share one chance and one count, so that no two scales look the same. */
export function dragonHide() {
  const rng = makeRng(3307);
  // Starts at 0 for each hide and is raised before use by both paint makers: a first scales() gets
  // 2.1, and a rime() right after it gets 6.6.
  let count = 0;
  const scales = (): VertexPainter => frostGradientPainter(SCALE, SCALE_ROOT, 2.1 * ++count, { frost: 0.55 });
  const rime = (options?: FrostPaint): VertexPainter => frostArmourPainter(3.3 * ++count, options);

  // Most callers pass a ball of radius 1, so scale then gives the radii of the ellipsoid directly.
  function skin(geo: BufferGeometry, pos: Point3, scale?: Point3, rot?: Point3): ShapePart {
    return { geo, color: HIDE, pos, scale, rot, paint: scales() };
  }

  function limb(from: Point3, to: Point3, r0: number, r1: number, seg = 7): ShapePart {
    return cylSpan(from, to, r0, HIDE, { r1, seg, paint: scales() });
  }

  /** A flat scale cut from an outline. */
  function plateOf(outline: readonly Point2[], pos: Point3, up: Point3, facing: Point3, d: number): ShapePart {
    return outlinePart(outline, pos, up, facing, SCALE, { to: SCALE_ROOT, d, paint: scales() });
  }

  /** Lies on the body and points back and down. */
  function bodyScale(
    { centre, radii }: Ellipsoid,
    azimuth: number,
    elevation: number,
    length: number,
    width: number,
    hint: Point3,
  ): ShapePart {
    const { pos, n } = surfaceFrame(centre, radii, azimuth, elevation, -0.02);
    // Runs one length along the surface and rises by 0.15 of it, so a scale of 0.8 lifts its tip
    // 0.12 off the body. The root starts 0.02 under the skin, which hides its edge.
    const tip = addScaled(addScaled(pos, perpUnit(hint, n), length), n, 0.15 * length);
    const outline: readonly Point2[] = [
      [-width / 2, 0],
      [width / 2, 0],
      [0.38 * width, 0.7 * length],
      [0, length],
      [-0.38 * width, 0.7 * length],
    ];
    return plateOf(outline, pos, subVec(tip, pos), n, 0.06);
  }

  function scaleRows(body: Ellipsoid, rows: readonly CoatRing[], hint: Point3): PartList {
    return rows.map(({ elevation, count: n, from, to, length, width }) =>
      times(n, (k) => {
        // The half step centres each scale in its share of the arc: 8 scales from -2.6 to 2.6 are
        // 0.65 apart and start at -2.275, before a jitter of up to 0.05. Three random draws go
        // into each scale, so adding one changes those made after it.
        const azimuth = from + ((to - from) * (k + 0.5)) / n + rng.range(-0.05, 0.05);
        const height = elevation + rng.range(-0.03, 0.03);
        return bodyScale(body, azimuth, height, length * rng.range(0.9, 1.1), width, hint);
      }),
    );
  }

  function bellyPlate(pos: Point3, width: number, tilt: number): ShapePart {
    const look = { to: 0x34405e, paint: rime({ frost: 0.25 }) };
    return eulerPart(boxGeo(width, 0.12, 0.42), 0x5f6f98, pos, tilt, 0, 0, look);
  }

  function clawedFoot(at: Point3, width: number, s: 1 | -1): PartList {
    return [
      skin(ballGeo(1), at, [0.42 * width, 0.28, 0.5]),
      [-1, 0, 1].map((e) => {
        // Toes splay as they go out: at width 1 the outer one passes x 0.26, 0.36 and 0.4. The
        // claw tips end 0.3 below the given point, so a foot placed at height 0.3 touches the
        // ground.
        const root = addScaled(at, [0.26 * e * width, -0.1, 0.32]);
        const knuckle = addScaled(root, [0.1 * e, -0.06, 0.38]);
        return [
          cylSpan(root, knuckle, 0.12, HIDE, { r1: 0.1, seg: 5 }),
          claw(knuckle, addScaled(knuckle, [0.04 * e, -0.14, 0.32]), 0.09),
        ];
      }),
      claw(addScaled(at, [0.2 * s, -0.05, -0.3]), addScaled(at, [0.26 * s, -0.18, -0.6]), 0.07),
    ];
  }

  return { scales, rime, skin, limb, plateOf, bodyScale, scaleRows, bellyPlate, clawedFoot };
}

/**
 * Taken from the returned object, so a new maker added there is known to the builders at once.
 */
export type DragonHide = ReturnType<typeof dragonHide>;
