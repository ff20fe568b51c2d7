/*
 * Advances the units of a run by one step. Each active unit takes its speed from a roll, a dash or
 * its own intent, adds what is left of a knock, and is put back on walkable ground. Overlapping
 * bodies are then pushed apart, and whoever was pushed is put back once more. Speeds are measured
 * last, so they tell how far a unit really came, not how far it meant to go.
 */
import { fastAtan2, turnToward } from '../../core/math';
import { levelOf } from './layout';
import { ROLL, STEP } from './numbers';
import { gatesOf, isActive } from './state';
import type { TitanLayout, TitanState, Unit } from './types';
import { clampToWalkable } from './walk';

/** Walking, rolling, being thrown, and not standing in each other. */

const TURN = { hero: 14, mob: 7, boss: 2.5 } as const;
/**
 * Works out at 0.8: a knock of 10 metres a second goes on as 8, then 6.4, whatever the unit does
 * meanwhile.
 */
const KNOCK_LEFT = 1 - 6 * STEP;

// Where everybody stood before the step; kept between steps and only ever grown.
const beforeX: number[] = [];
const beforeZ: number[] = [];

export function moveUnits(run: TitanState): void {
  const level = levelOf(run);
  const units = run.units;
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    if (!unit) continue;
    beforeX[i] = unit.x;
    beforeZ[i] = unit.z;
    unit.vx = 0;
    // Cleared for everybody, since the last loop passes over inactive units and would leave them
    // their old speed.
    unit.vz = 0;
    if (isActive(unit)) walk(run, level, unit);
  }
  separateUnits(run);
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    if (!unit || !isActive(unit)) continue;
    if (pushed[i]) keepInside(run, level, unit);
    unit.vx = (unit.x - (beforeX[i] ?? 0)) / STEP;
    unit.vz = (unit.z - (beforeZ[i] ?? 0)) / STEP;
  }
}

function walk(run: TitanState, level: TitanLayout, unit: Unit): void {
  const { hero, st } = unit;
  let vx: number;
  let vz: number;
  if (hero && hero.rollT > 0) {
    // A roll goes before a dash and a dash before walking; slowing and haste touch only the walk.
    vx = hero.rollX * ROLL.speed;
    vz = hero.rollZ * ROLL.speed;
  } else if (unit.dashT > 0) {
    // The last piece of a dash may be shorter than a step.
    const share = Math.min(1, unit.dashT / STEP);
    vx = unit.dashX * share;
    vz = unit.dashZ * share;
    // With 0.05 s left, one step runs in full and the next at half speed. The tiny margin keeps a
    // rounding remainder from costing another step.
    unit.dashT = unit.dashT - STEP > 1e-9 ? unit.dashT - STEP : 0;
  } else {
    const pace = unit.speed * (st.slowT > 0 ? 1 - st.slowF : 1) * (st.hasteT > 0 ? 1 + st.hasteF : 1);
    vx = unit.mx * pace;
    vz = unit.mz * pace;
  }
  // Turning comes before the knock is added, so a thrown unit doesn't swing round to its flight.
  // Foes in a cast hold their facing.
  if (vx * vx + vz * vz > 0.0025 && !unit.foe?.cast) {
    unit.face = turnToward(unit.face, fastAtan2(vx, vz), TURN[unit.kind] * STEP);
  }
  if (unit.kx !== 0 || unit.kz !== 0) {
    vx += unit.kx;
    vz += unit.kz;
    unit.kx *= KNOCK_LEFT;
    unit.kz *= KNOCK_LEFT;
    if (Math.abs(unit.kx) < 0.01 && Math.abs(unit.kz) < 0.01) {
      unit.kx = 0;
      unit.kz = 0;
    }
  }
  if (vx === 0 && vz === 0) return;
  unit.x += vx * STEP;
  unit.z += vz * STEP;
  keepInside(run, level, unit);
}

/** Foes of an arena never leave it; heroes can't while it is closed. */
function keepInside(run: TitanState, level: TitanLayout, unit: Unit): void {
  // Arenas follow the packs in the count of encounters: with 5 packs, encounter 6 is arena 1, and
  // a pack's foe gets a negative number.
  const arena = unit.foe ? unit.foe.enc - level.packs.length : run.seal;
  const { x, z } = clampToWalkable(level, gatesOf(run), arena, unit.x, unit.z, unit.r);
  unit.x = x;
  unit.z = z;
}

const bodies: number[] = [];
const pushed: boolean[] = [];

/** Pushes bodies that overlap apart; titans give way to nobody but titans. */
function separateUnits(run: TitanState): void {
  const units = run.units;
  bodies.length = 0;
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    pushed[i] = false;
    if (unit && isActive(unit) && !unit.off) bodies.push(i);
  }
  for (let m = 0; m < bodies.length; m++) {
    const i = bodies[m] ?? 0;
    const a = units[i];
    if (!a) continue;
    for (let n = m + 1; n < bodies.length; n++) {
      const j = bodies[n] ?? 0;
      const b = units[j];
      if (b && pushApart(a, b)) {
        pushed[i] = true;
        pushed[j] = true;
      }
    }
  }
}

function pushApart(a: Unit, b: Unit): boolean {
  const room = a.r + b.r;
  const dx = b.x - a.x;
  const dz = b.z - a.z;
  // Cheap test on each axis first, so distant pairs need no square root.
  if (dx >= room || dx <= -room || dz >= room || dz <= -room) return false;
  const d2 = dx * dx + dz * dz;
  if (d2 >= room * room) return false;
  const d = Math.sqrt(d2);
  // Bodies on the very same spot have no direction between them; they part along x instead of
  // dividing by zero.
  const ux = d < 1e-6 ? 1 : dx / d;
  const uz = d < 1e-6 ? 0 : dz / d;
  const share = shareOf(a, b);
  const back = (room - d) * share;
  const forth = (room - d) * (1 - share);
  a.x -= ux * back;
  a.z -= uz * back;
  b.x += ux * forth;
  b.z += uz * forth;
  return true;
}

/** How much of the push the first of two takes. */
function shareOf(a: Unit, b: Unit): number {
  if (a.kind === 'boss') return b.kind === 'boss' ? 0.5 : 0;
  if (b.kind === 'boss') return 1;
  if (a.side === b.side) return 0.5;
  // Between hero and mob the hero yields more: of an overlap of 0.1 he takes 0.07, the mob 0.03.
  return a.kind === 'hero' ? 0.7 : 0.3;
}
