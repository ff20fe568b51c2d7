import type { ShadowDecals } from '../../art/models/herolook';
import type { SpriteCrowd } from './crowd';
import type { SheetSpec } from './cutter';
import type { WalkAtlas } from './sheetcut';

/** The figures that wander the island. */

interface PictureUnit {
  /** Height in metres. */
  readonly h: number;
  /** How many of them walk. */
  readonly n: number;
  /** Metres a second. */
  readonly v: number;
  readonly hop?: boolean;
  /** Height above the ground. */
  readonly fly?: number;
  readonly drop?: SheetSpec['drop'];
  readonly mirror?: SheetSpec['mirror'];
}

/** By the name of the sheet's file. */
export const PICTURE_UNITS: ReadonlyMap<string, PictureUnit> = new Map<string, PictureUnit>([
  ['savasci', { h: 2.1, n: 4, v: 3.2 }],
  ['nisanci', { h: 2, n: 4, v: 3.4 }],
  ['buyucu', { h: 2.1, n: 4, v: 3 }],
  ['rahip', { h: 2, n: 4, v: 3 }],
  ['suikastci', { h: 2, n: 4, v: 3.8 }],
  ['ozan', { h: 2, n: 4, v: 3.1 }],
  ['balcik', { h: 1, n: 6, v: 2.2, hop: true }],
  ['kosucu', { h: 1.2, n: 5, v: 3.6 }],
  ['yavru', { h: 1, n: 5, v: 2.8 }],
  ['yarasa', { h: 0.9, n: 5, v: 3.8, hop: true, fly: 1.3 }],
]);
const STRANGER: PictureUnit = { h: 2, n: 3, v: 3 };
const HOPPER: PictureUnit = { h: 1, n: 4, v: 2.4, hop: true };

/** Sheets that nobody knows are told by their name whether they hop. */
export const unitOf = (id: string): PictureUnit => PICTURE_UNITS.get(id) ?? (/-hop$/i.test(id) ? HOPPER : STRANGER);

export interface Wanderer {
  /** Its sheet's row in the atlas. */
  readonly s: number;
  x: number;
  z: number;
  tx: number;
  tz: number;
  /** Seconds that it still stands. */
  wait: number;
  /** Frames walked. */
  ph: number;
  dir: number;
  /** Side of its cell in metres. */
  readonly size: number;
  readonly v: number;
  readonly fly: number;
  readonly r: number;
  /** Frames to a metre. */
  readonly step: number;
  /** Moves while it stands, too. */
  readonly bob: boolean;
}

const LAND = 34;
const BIRTH = 1.6;
const REACH = 1.8;
const THERE = 0.3;
const FRAMES = 4;

export function populate({ sheets }: Pick<WalkAtlas, 'sheets'>, rnd: () => number): Wanderer[] {
  return sheets.flatMap(({ id, ok, fig }, s) => {
    const { h, n, v, hop = false, fly = 0 } = unitOf(id);
    return Array.from({ length: ok ? n : 0 }, () => {
      const x = (rnd() - 0.5) * LAND * BIRTH;
      const z = (rnd() - 0.5) * LAND * BIRTH;
      const wait = 3 * rnd();
      const ph = FRAMES * rnd();
      const speed = v * (0.85 + 0.3 * rnd());
      const looks = { size: h / Math.max(0.2, fig), r: 0.3 * h, step: FRAMES / h, bob: hop || fly > 0 };
      return { s, x, z, tx: x, tz: z, wait, ph, dir: 0, v: speed, fly, ...looks };
    });
  });
}

/** Which row of a sheet shows a figure that faces so far to the right of the screen and so far away from the camera. */
export const rowSeen = (right: number, away: number, pitch: number): 0 | 1 | 2 | 3 => {
  if (Math.abs(right) > Math.abs(away) * Math.sin(pitch)) return right > 0 ? 2 : 1;
  return away > 0 ? 3 : 0;
};

interface Gaze {
  readonly yaw: number;
  readonly pitch: number;
}

export const dirOf = (dx: number, dz: number, { yaw, pitch }: Gaze): number =>
  rowSeen(dx * Math.cos(yaw) - dz * Math.sin(yaw), -dx * Math.sin(yaw) - dz * Math.cos(yaw), pitch);

/** True while it walks. */
function walk(unit: Wanderer, dt: number, gaze: Gaze, rnd: () => number): boolean {
  const [dx, dz] = [unit.tx - unit.x, unit.tz - unit.z];
  const far = Math.hypot(dx, dz);
  if (unit.wait > 0) {
    unit.wait -= dt;
    return false;
  }
  if (far < THERE) {
    unit.wait = 0.8 + 3.5 * rnd();
    unit.tx = (rnd() - 0.5) * LAND * REACH;
    unit.tz = (rnd() - 0.5) * LAND * REACH;
    return false;
  }
  const step = Math.min(far, unit.v * dt);
  unit.x += (dx / far) * step;
  unit.z += (dz / far) * step;
  unit.dir = dirOf(dx, dz, gaze);
  unit.ph += step * unit.step;
  return true;
}

export function stepUnits(
  units: readonly Wanderer[],
  dt: number,
  gaze: Gaze,
  rnd: () => number,
  { cell }: Pick<WalkAtlas, 'cell'>,
  crowd: Pick<SpriteCrowd, 'put'>,
  shadows: Pick<ShadowDecals, 'put'>,
): void {
  for (const unit of units) {
    const walks = walk(unit, dt, gaze, rnd);
    if (!walks && unit.bob) unit.ph += 4 * dt;
    const frame = walks || unit.bob ? Math.floor(unit.ph) % FRAMES : 0;
    crowd.put(unit.x, unit.fly, unit.z, cell(unit.s, unit.dir, frame), unit.size);
    shadows.put(unit.x, 0, unit.z, unit.r, unit.fly > 0 ? 0.5 : 1);
  }
}
