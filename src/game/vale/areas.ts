import { fastAtan2, fastCos, fastSin, PI, wrapAngle } from '../../core/math';
import { TIME_EPS } from './numbers';
import { arenaEncounter, isTargetable, pushEvent, takeId, unitById } from './state';
import type { AreaShape, Hazard, Shot, Side, Telegraph, TitanState, Unit } from './types';

/** The areas that attacks strike: what lies in them, the shortest way out, and how they and shots come into a run. */

const HALF_PI = PI / 2;
/** Below this the middle of a ring is too small to stand in. */
const RING_ROOM = 0.3;

interface WayOut {
  /** Metres to the edge; not above 0 for a point outside. */
  need: number;
  dx: number;
  dz: number;
}

const wayOut: WayOut = { need: 0, dx: 0, dz: 1 };

function leave(need: number, dx: number, dz: number): WayOut {
  wayOut.need = need;
  wayOut.dx = dx;
  wayOut.dz = dz;
  return wayOut;
}

function outOfCone(shape: AreaShape, p: number, q: number, h: number, pad: number, gx: number, gz: number): WayOut {
  const off = h <= 1e-4 ? 0 : wrapAngle(fastAtan2(p, q) - shape.face);
  const margin = shape.ang - Math.abs(off);
  // Beside the cone the nearest edge is a side, behind it the tip.
  const side = (margin > HALF_PI ? h : margin < -HALF_PI ? -h : h * fastSin(margin)) + pad;
  const end = shape.r + pad - h;
  if (side > end) return leave(end, gx, gz);
  const heading = shape.face + (off >= 0 ? 1 : -1) * (shape.ang + HALF_PI);
  return leave(side, fastSin(heading), fastCos(heading));
}

function outOfLine(shape: AreaShape, p: number, q: number, pad: number, fx: number, fz: number): WayOut {
  const sin = fastSin(shape.face);
  const cos = fastCos(shape.face);
  const along = p * sin + q * cos;
  if (along <= -pad) return leave(along + pad, -sin, -cos);
  const across = q * sin - p * cos;
  const side = across === 0 ? (fz * sin - fx * cos >= 0 ? 1 : -1) : Math.sign(across);
  const aside = shape.w + pad - Math.abs(across);
  const ahead = shape.r + pad - along;
  return aside <= ahead + 1 ? leave(aside, -cos * side, sin * side) : leave(ahead, sin, cos);
}

/**
 * The shortest way out of an area grown by `pad`, for a point; (fx, fz) is the way to take from its very middle.
 * One shared record, overwritten by the next call.
 */
export function escapeVector(
  shape: AreaShape,
  x: number,
  z: number,
  pad: number,
  fx: number,
  fz: number,
): Readonly<WayOut> {
  const p = x - shape.x;
  const q = z - shape.z;
  const h = Math.sqrt(p * p + q * q);
  const gx = h > 1e-4 ? p / h : fx;
  const gz = h > 1e-4 ? q / h : fz;
  switch (shape.shape) {
    case 'circle':
      return leave(shape.r + pad - h, gx, gz);
    case 'donut': {
      const inward = h - (shape.r0 - pad);
      const outward = shape.r + pad - h;
      const room = shape.r0 - pad > RING_ROOM && inward <= 1.5 * outward;
      return inward <= 0 || room ? leave(inward, -gx, -gz) : leave(outward, gx, gz);
    }
    case 'cone':
      return outOfCone(shape, p, q, h, pad, gx, gz);
    case 'line':
      return outOfLine(shape, p, q, pad, fx, fz);
  }
}

/** Whether a body of radius `pad` touches the area; with a negative pad, whether it lies wholly inside. */
export function inShape(shape: AreaShape, x: number, z: number, pad: number): boolean {
  const p = x - shape.x;
  const q = z - shape.z;
  const far = shape.r + pad + (shape.shape === 'line' ? shape.w + pad : 0);
  if (far <= 0 || p * p + q * q >= far * far) return false;
  return shape.shape === 'circle' || escapeVector(shape, x, z, pad, 0, 1).need > 0;
}

export const inHazard = (hazard: Hazard, x: number, z: number, pad: number): boolean => inShape(hazard, x, z, pad);

/** Fills the list with the units of a side whose bodies touch the area. */
export function unitsInShape(run: TitanState, side: Side, shape: AreaShape, out: Unit[]): Unit[] {
  out.length = 0;
  for (const unit of run.units) {
    if (unit.side === side && isTargetable(unit) && inShape(shape, unit.x, unit.z, unit.r)) out.push(unit);
  }
  return out;
}

/** A warning that follows somebody stays where it is for its last moments. */
export function isLocked(warning: Telegraph): boolean {
  return warning.follow < 0 || warning.dur - warning.t <= warning.lock + TIME_EPS;
}

/** The closed arena in which a unit stands, or -1. */
export function sealedArenaOf(run: TitanState, unit: Unit): number {
  if (run.seal < 0) return -1;
  // Whoever fights while an arena is closed was set down inside it; only foes of other places stand outside.
  return unit.foe === null || unit.foe.enc === arenaEncounter(run, run.seal) ? run.seal : -1;
}

type AreaFields = Pick<AreaShape, 'shape' | 'x' | 'z' | 'r'> & Partial<AreaShape>;
export type TelegraphFields = AreaFields &
  Pick<Telegraph, 'dur' | 'dmg' | 'src' | 'hits' | 'kind'> &
  Partial<Omit<Telegraph, 'id' | 't'>>;
type HazardFields = AreaFields &
  Pick<Hazard, 'dur' | 'dps' | 'src' | 'hits' | 'kind'> &
  Partial<Omit<Hazard, 'id' | 't'>>;
type ShotFields = Pick<Shot, 'x' | 'z' | 'tgt' | 'spd' | 'dmg' | 'src' | 'hits' | 'kind' | 'life'> &
  Partial<Omit<Shot, 'id'>>;

export function addTelegraph(run: TitanState, fields: TelegraphFields): Telegraph {
  const warning: Telegraph = {
    r0: 0,
    w: 0,
    ang: 0,
    face: 0,
    stun: 0,
    knock: 0,
    slow: 0,
    slowT: 0,
    soak: 0,
    follow: -1,
    lock: 0,
    leave: null,
    ...fields,
    id: takeId(run),
    t: 0,
  };
  run.tele.push(warning);
  return warning;
}

/** What a blast leaves behind gives those who just dodged it a moment to step clear. */
const ARMING = 0.5;

export function addHazard(run: TitanState, fields: HazardFields): Hazard {
  const hazard: Hazard = {
    r0: 0,
    w: 0,
    ang: 0,
    face: 0,
    arm: ARMING,
    slow: 0,
    vx: 0,
    vz: 0,
    spin: 0,
    ...fields,
    id: takeId(run),
    t: 0,
  };
  run.haz.push(hazard);
  return hazard;
}

/** Height of a hand that throws or draws a bow. */
const HAND = 1.1;

export function addShot(run: TitanState, fields: ShotFields): Shot {
  const target = unitById(run, fields.tgt);
  const shot: Shot = {
    y: HAND,
    tx: target?.x ?? fields.x,
    tz: target?.z ?? fields.z,
    crit: false,
    aoe: 0,
    aoeF: 0,
    aoeN: 0,
    stun: 0,
    ...fields,
    id: takeId(run),
  };
  run.shots.push(shot);
  pushEvent(run, { k: 'shot', src: shot.src, id: shot.id });
  return shot;
}
