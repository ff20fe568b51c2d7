/*
 * Holds the colours and measures shared by the body and the shell, and the helpers that turn them
 * into surface positions, stones, plates, cracks, spikes and horns. Shell positions go through an
 * ellipsoid and cone positions through a tapering cylinder, both by azimuth, with 0 facing
 * forward. Stones and plates come from a quarry that carries state between calls, while cracks,
 * spikes and horns depend on their arguments alone.
 */
import type { Point3 } from '../../../../art/models/kit';
import { boulderGeometry } from '../../../../art/models/shapes/geo';
import type { ShapePart } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { noisePainter, rockPainter } from '../../../../art/models/shapes/paint';
import { coneSpan } from '../../../../art/models/shapes/parts';
import { type SurfaceFrame, surfaceFrame, surfaceStrip } from '../kit';

/** What the fireback is made of, and where its shell and its volcano stand. */

export const SHELL_ROCK = 0x8a7a72;
export const SHELL_SHADE = 0x40363a;
export const SCUTE = 0x66545a;
export const SKIN_LIGHT = 0xb89c74;
export const SKIN_DARK = 0x84705c;
export const MUZZLE = 0x8a7862;
export const MUZZLE_SHADE = 0x4a3e40;
export const CONE = 0x7a5e58;
export const CONE_SHADE = 0x3c3034;
export const CRATER_RIM = 0x9c5640;
export const LAVA_BRIGHT = 0xffc044;
export const LAVA_GLOW = 0xff7a1c;
export const LAVA_DEEP = 0xec4a10;
export const WHITE_HEAT = 0xfff2b4;
export const PLATE_A = 0x94745c;
export const PLATE_B = 0x745a52;
export const PLATE_EDGE = 0x30262a;
const SPIKE = 0xd2b894;
export const HORN = 0xeadbb4;
const HORN_ROOT = 0x6a4c3e;

export const SHELL: Point3 = [0, 1.45, -0.1];
export const SHELL_RADII: Point3 = [1.75, 1.35, 2.05];
export const AXIS_Z = -0.35;
/**
 * Here y is the middle of the cone, which therefore spans 2.56 to 3.86. The shell's top at 2.8
 * lies inside it, so no gap opens underneath.
 */
export const CONE_SIZE = { top: 0.5, bottom: 0.98, height: 1.3, y: 3.21 } as const;
export const CRATER: Point3 = [0, 4.05, AXIS_Z];
/** The small cone on its right flank. */
export const SIDE_VENT: Point3 = [-0.8, 2.76, -0.95];

export const onShell = (azimuth: number, elevation: number, offset = 0): SurfaceFrame =>
  surfaceFrame(SHELL, SHELL_RADII, azimuth, elevation, offset);

/** On the side of the volcano: 0 is its foot, 1 its rim. */
export function onCone(azimuth: number, up: number, offset = 0): Point3 {
  const { top, bottom, height, y } = CONE_SIZE;
  const slope = Math.hypot(height, bottom - top);
  // The offset is measured at right angles to the slanted side, so it is split between radius and
  // height. Halfway up with offset 0.03, the radius is 0.74 + 0.028 and the height 3.21 + 0.010.
  // Values of up beyond 1 simply continue the slope.
  const out = bottom + (top - bottom) * up + (offset * height) / slope;
  const high = y + height * (up - 0.5) + (offset * (bottom - top)) / slope;
  return [out * Math.sin(azimuth), high, AXIS_Z + out * Math.cos(azimuth)];
}

interface LumpOptions {
  readonly rough?: number;
  readonly detail?: number;
  readonly low?: number;
  readonly high?: number;
}

/** Every stone and plate has its own grain. */
export function shellQuarry() {
  // The fixed seed makes each new quarry give the same stones for the same order of calls.
  const rng = makeRng(417);
  let count = 0;
  const grain = (): number => ++count;

  function lump(pos: Point3, [sx, sy, sz]: Point3, options: LumpOptions = {}): ShapePart {
    const { rough = 0.28, detail = 1, low = SHELL_SHADE, high = SHELL_ROCK } = options;
    const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail });
    return { geo, color: high, pos, paint: rockPainter(low, high, { seed: 2.9 * grain() }) };
  }

  // Uses the counter but not the random generator, so an added plate changes the grain of later
  // lumps and not their shape.
  function plate(
    centre: Point3,
    normal: Point3,
    direction: Point3,
    length: number,
    width: number,
    color = PLATE_A,
    thickness = 0.08,
  ): ShapePart {
    const look = { h: thickness, to: PLATE_EDGE, paint: noisePainter(0.16, grain()) };
    return surfaceStrip(centre, normal, direction, length, width, color, look);
  }

  return { lump, plate, grain };
}

export type ShellQuarry = ReturnType<typeof shellQuarry>;

export const crack = (
  centre: Point3,
  normal: Point3,
  direction: Point3,
  length: number,
  width = 0.05,
  color = LAVA_GLOW,
  glow = 0.9,
): ShapePart => surfaceStrip(centre, normal, direction, length, width, color, { h: 0.03, glow });

export const spike = (from: Point3, to: Point3, radius: number): ShapePart =>
  coneSpan(from, to, radius, SPIKE, { to: PLATE_EDGE, seg: 4 });

export const horn = (from: Point3, to: Point3, radius: number, seg = 5): ShapePart =>
  coneSpan(from, to, radius, HORN, { to: HORN_ROOT, seg });
