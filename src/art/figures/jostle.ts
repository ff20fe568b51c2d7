/*
 * Fills a grid of cells with the standing soldiers one by one and pushes apart those who overlap,
 * then moves them out of the heroes' circles. Each newcomer is compared only with soldiers entered
 * before, so a pair meets once per call. Positions change at once and later comparisons see them.
 * Heroes come last and are not moved themselves. The grid is shared by the module, so each call
 * empties it first.
 */
import type { Fighters, Soldier } from './company';

/** Soldiers don't stand in each other, nor in heroes; enemies who touch fight. */

const RADIUS = 0.34;
const CONTACT = { friend: 2 * RADIUS, enemy: 0.88 } as const;
/** Enemies so much farther apart still reach each other. */
const REACH = 0.15;

/** Soldiers by cells of one metre; the first of each, who knows the next. */
const cells = new Map<number, Soldier>();
/**
 * The 4096 keeps keys from being negative, and a step in x is worth 8192, so keys stay distinct
 * while both floors lie from -4096 to 4095. For x = -0.5, z = 2.3: 4095 * 8192 + 4098 = 33550338.
 */
const cellAt = (x: number, z: number): number => (Math.floor(x) + 4096) * 8192 + Math.floor(z) + 4096;

function part(a: Soldier, b: Soldier): void {
  const enemies = a.c.side !== b.c.side;
  const apart = enemies ? CONTACT.enemy : CONTACT.friend;
  const [dx, dz] = [b.x - a.x, b.z - a.z];
  const d2 = dx * dx + dz * dz;
  const reach = enemies ? apart + REACH : apart;
  if (d2 >= reach * reach) return;
  if (enemies) {
    a.foe = b;
    b.foe = a;
  }
  const d = Math.sqrt(d2);
  if (d >= apart) return;
  // Each gives way by half the overlap: friends 0.5 apart move 0.09 each and end at 0.68.
  const push = (apart - d) / 2;
  // Two on the same spot have no direction between them, and dividing by d would fail. The sum
  // gives the same angle whichever of the two comes first.
  const ux = d > 1e-4 ? dx / d : Math.cos(a.n + b.n);
  const uz = d > 1e-4 ? dz / d : Math.sin(a.n + b.n);
  a.x -= ux * push;
  a.z -= uz * push;
  b.x += ux * push;
  b.z += uz * push;
}

function enter(soldier: Soldier): void {
  const { x, z } = soldier;
  for (let i = -1; i <= 1; i++) {
    for (let j = -1; j <= 1; j++) {
      for (let other = cells.get(cellAt(x + i, z + j)); other; other = other.next ?? undefined) part(soldier, other);
    }
  }
  // Taken afresh, because the pushes above may have moved the soldier into another cell. Entering
  // after the search also keeps him from meeting himself.
  const cell = cellAt(soldier.x, soldier.z);
  soldier.next = cells.get(cell) ?? null;
  cells.set(cell, soldier);
}

function makeWay(x: number, z: number, radius: number): void {
  const reach = radius + RADIUS;
  for (let i = Math.floor(x - reach); i <= x + reach; i++) {
    for (let j = Math.floor(z - reach); j <= z + reach; j++) {
      for (let one = cells.get(cellAt(i, j)); one; one = one.next ?? undefined) {
        const [dx, dz] = [one.x - x, one.z - z];
        const d = Math.hypot(dx, dz);
        if (d >= reach) continue;
        // A soldier on the very centre goes out along +x.
        one.x = x + (d > 1e-4 ? dx / d : 1) * reach;
        one.z = z + (d > 1e-4 ? dz / d : 0) * reach;
      }
    }
  }
}

export function jostle(soldiers: readonly Soldier[], fighters: Fighters): void {
  cells.clear();
  // Also clears those who don't stand, as they never reach `part` and would keep an old foe.
  for (const soldier of soldiers) soldier.foe = null;
  for (const soldier of soldiers) if (soldier.st === 'stands') enter(soldier);
  for (const side of fighters) {
    for (const { x, z, radius, fall, hidden } of side) if (fall === 0 && !hidden) makeWay(x, z, radius);
  }
}
