import { clamp, fastAtan2, fastCos, fastSin, PI, TAU, wrapAngle } from '../../core/math';
import { escapeVector, inHazard, inShape, isLocked, sealedArenaOf } from './areas';
import { levelOf } from './layout';
import { gatesOf } from './state';
import type { Hazard, HeroUnit, Shot, Telegraph, TitanState, Unit } from './types';
import { clampToWalkable } from './walk';

/** How heroes read warned ground: what will strike before they can leave it, and where to go instead. */

export interface ThreatScan {
  /** There is something to get away from. */
  on: boolean;
  /** Seconds until it strikes. */
  rem: number;
  /** Metres to its edge. */
  need: number;
  /** It is a turning beam, to be rolled through along (rx, rz). */
  beam: boolean;
  dx: number;
  dz: number;
  rx: number;
  rz: number;
  /** A mark on this hero that must be kept away from the others. */
  spread: Telegraph | null;
  /** A mark on this hero that others must share. */
  share: Telegraph | null;
  /** A heavy shot is about to arrive. */
  shot: boolean;
}

const scan: ThreatScan = {
  on: false,
  rem: 99,
  need: 0,
  beam: false,
  dx: 0,
  dz: 0,
  rx: 0,
  rz: 0,
  spread: null,
  share: null,
  shot: false,
};

/** Hazards with less than this to live are over for everybody. */
const FADING = 0.05;
/** Share of a hero's health from which a shot counts as heavy, and how near it must be in seconds. */
const HEAVY_SHOT = 0.08;
const SHOT_NEAR = 0.2;

/** What one hero's scan carries from threat to threat. */
const look = { x: 0, z: 0, pad: 0, react: 0, speed: 1, bx: 0, bz: 0, slack: 1e9, backX: 0, backZ: 0 };

function weigh(slack: number, rem: number, leastNeed: number, need: number, dx: number, dz: number): void {
  if (slack <= look.react + 0.4) {
    const weight = 1 / (Math.max(slack, 0) + 0.3);
    look.bx += dx * weight;
    look.bz += dz * weight;
  }
  if (slack > look.react || slack >= look.slack) return;
  look.slack = slack;
  scan.on = true;
  scan.beam = false;
  scan.rem = rem;
  scan.need = Math.max(need, leastNeed);
  scan.dx = dx;
  scan.dz = dz;
}

function readWarning(warning: Telegraph, hero: HeroUnit): void {
  if (warning.follow === hero.id) {
    if (warning.soak > 0) {
      scan.share = warning;
      return;
    }
    if (!isLocked(warning)) {
      scan.spread = warning;
      return;
    }
  }
  if (warning.soak > 0 || !inShape(warning, look.x, look.z, look.pad)) return;
  const rem = warning.dur - warning.t;
  const out = escapeVector(warning, look.x, look.z, look.pad, look.backX, look.backZ);
  weigh(rem - out.need / look.speed, rem, 0, out.need, out.dx, out.dz);
}

function readBeam(beam: Hazard, wait: number): void {
  const p = look.x - beam.x;
  const q = look.z - beam.z;
  const d = Math.sqrt(p * p + q * q);
  if (d > beam.r + look.pad + 0.5) return;
  const turn = beam.spin > 0 ? 1 : -1;
  const speed = Math.abs(beam.spin);
  const bearing = fastAtan2(p, q);
  const sweep = wrapAngle((bearing - beam.face) * turn - PI) + PI;
  const half = (beam.w + look.pad) / Math.max(d, 1);
  const inside = sweep < half || sweep > TAU - half;
  let arrival = inside ? 0 : (sweep - half) / speed;
  // A beam that passes before it burns is met on its next turn.
  if (arrival < wait) arrival = arrival + (2 * half) / speed < wait ? arrival + TAU / speed : wait;
  const burning = inside && wait <= 0;
  const urgency = burning ? arrival - 1 : arrival;
  if (urgency > look.react + 0.3 || urgency >= look.slack) return;
  look.slack = urgency;
  const ex = fastCos(bearing) * turn;
  const ez = -fastSin(bearing) * turn;
  scan.on = true;
  scan.beam = true;
  scan.rem = arrival;
  scan.need = 1.2;
  scan.dx = burning ? -ex : ex;
  scan.dz = burning ? -ez : ez;
  scan.rx = -ex;
  scan.rz = -ez;
}

function readHazard(hazard: Hazard): void {
  const wait = Math.max(0, hazard.arm - hazard.t);
  if (hazard.spin !== 0 && hazard.shape === 'line') {
    readBeam(hazard, wait);
    return;
  }
  if (!inHazard(hazard, look.x, look.z, look.pad)) return;
  const out = escapeVector(hazard, look.x, look.z, look.pad, look.backX, look.backZ);
  weigh(wait - out.need / look.speed - (wait <= 0 ? 1 : 0), wait, 0.5, out.need, out.dx, out.dz);
}

function isHeavy(shot: Shot, hero: HeroUnit): boolean {
  if (shot.hits !== 0 || shot.tgt !== hero.id || shot.dmg < HEAVY_SHOT * hero.maxHp) return false;
  const reach = SHOT_NEAR * shot.spd + hero.r;
  const dx = shot.x - hero.x;
  const dz = shot.z - hero.z;
  return dx * dx + dz * dz < reach * reach;
}

/** What threatens a hero who needs `react` seconds to see it. One shared record: use it before the next hero's turn. */
export function scanThreats(run: TitanState, hero: HeroUnit, react: number, speed: number): Readonly<ThreatScan> {
  scan.on = false;
  scan.rem = 99;
  scan.need = 0;
  scan.beam = false;
  scan.shot = false;
  scan.spread = null;
  scan.share = null;
  look.x = hero.x;
  look.z = hero.z;
  look.pad = hero.r + 0.15;
  look.react = react;
  look.speed = speed;
  look.bx = 0;
  look.bz = 0;
  look.slack = 1e9;
  look.backX = -fastSin(hero.face);
  look.backZ = -fastCos(hero.face);
  for (const warning of run.tele) if (warning.hits === 0) readWarning(warning, hero);
  for (const hazard of run.haz) if (hazard.hits === 0 && hazard.dur - hazard.t > FADING) readHazard(hazard);
  const blend = Math.sqrt(look.bx * look.bx + look.bz * look.bz);
  if (!scan.beam && blend > 0.001) {
    scan.dx = look.bx / blend;
    scan.dz = look.bz / blend;
  }
  for (const shot of run.shots) if (isHeavy(shot, hero)) scan.shot = true;
  return scan;
}

/** How bad a point is within the next `horizon` seconds; 0 is safe. A mark that still follows `id` is his to carry. */
export function dangerAt(run: TitanState, id: number, x: number, z: number, pad: number, horizon: number): number {
  let danger = 0;
  for (const warning of run.tele) {
    if (warning.hits !== 0 || warning.soak > 0 || (warning.follow === id && id >= 0 && !isLocked(warning))) continue;
    const rem = warning.dur - warning.t;
    if (rem <= horizon && inShape(warning, x, z, pad)) danger += 1 + 1 / (rem + 0.25);
  }
  for (const hazard of run.haz) {
    if (hazard.hits !== 0 || hazard.dur - hazard.t <= FADING) continue;
    const wait = hazard.arm - hazard.t;
    if (wait <= horizon && inHazard(hazard, x, z, pad)) danger += wait <= 0 ? 2.5 : 1;
  }
  return danger;
}

const HEADINGS = 16;
/** A safe end nearer by is worth this much more than one farther off. */
const FAR_STEP = 3.5;
const FAR_COST = 1.5;

/** Whether a boss stands in the way of somebody who runs along (dx, dz). */
function bossBlocks(boss: Unit, hero: Unit, dx: number, dz: number, distance: number): boolean {
  const p = boss.x - hero.x;
  const q = boss.z - hero.z;
  const along = p * dx + q * dz;
  return along > 0 && along < distance + FAR_STEP + boss.r && Math.abs(p * dz - q * dx) < boss.r + hero.r;
}

/** Where a hero runs from what he scanned last; true when the place he runs to is safe. */
export function chooseEscape(
  run: TitanState,
  hero: HeroUnit,
  target: Unit | undefined,
  boss: Unit | undefined,
  distance: number,
  out: { mx: number; mz: number },
): boolean {
  const level = levelOf(run);
  const gates = gatesOf(run);
  const arena = sealedArenaOf(run, hero);
  const pad = hero.r + 0.2;
  const near = clamp(scan.need + 1.1, 1.6, 7.5);
  const threat = fastAtan2(scan.dx, scan.dz);
  const moving = hero.mx * hero.mx + hero.mz * hero.mz > 0.09;
  const current = moving ? fastAtan2(hero.mx, hero.mz) : threat;
  let best = 1e9;
  let bestDanger = 1;
  let bestX = scan.dx;
  let bestZ = scan.dz;
  for (let k = 0; k < HEADINGS; k++) {
    const turn = (k * TAU) / HEADINGS;
    const heading = threat + turn;
    const dx = fastSin(heading);
    const dz = fastCos(heading);
    let base = (1 - fastCos(turn)) * 0.8;
    if (moving) base += (1 - fastCos(heading - current)) * 0.6;
    if (boss && !boss.off && bossBlocks(boss, hero, dx, dz, near)) base += 12;
    for (let step = 0; step < 2; step++) {
      // Every further cost only adds to this.
      if (base + step * FAR_COST >= best) break;
      const reach = near + step * FAR_STEP;
      const end = clampToWalkable(level, gates, arena, hero.x + dx * reach, hero.z + dz * reach, hero.r);
      const { x, z, hit } = end;
      const ex = x - hero.x;
      const ez = z - hero.z;
      const gone = Math.sqrt(ex * ex + ez * ez);
      const danger = dangerAt(run, hero.id, x, z, pad, 3);
      let cost = base + step * FAR_COST + 10 * danger + (hit ? 1.2 * (reach - gone) : 0);
      cost += 3 * dangerAt(run, hero.id, hero.x + ex / 2, hero.z + ez / 2, pad, 0.8);
      if (target) {
        const tx = target.x - x;
        const tz = target.z - z;
        cost += 0.06 * Math.abs(Math.sqrt(tx * tx + tz * tz) - target.r - distance);
      }
      if (cost < best) {
        best = cost;
        bestDanger = danger;
        bestX = gone > 1e-4 ? ex / gone : dx;
        bestZ = gone > 1e-4 ? ez / gone : dz;
      }
      if (danger === 0) break;
    }
  }
  out.mx = bestX;
  out.mz = bestZ;
  return bestDanger === 0;
}
