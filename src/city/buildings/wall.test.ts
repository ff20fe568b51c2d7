/*
 * Checks the ring's layout, the limits of a section's states, and how a built wall follows the
 * city through a breach, a repair, an attack and a fallen gate. The later tests share
 * standingWall, which builds the wall on a bare view and syncs it once, so that they compare
 * against a whole wall.
 */
import { MeshLambertMaterial, Scene } from 'three';
import { expect, test } from 'vitest';
import { sectionMaxHp } from '../../core/formulas/wall';
import { GATE_ANGLES, GATE_GAP, SECTOR_ANGLES, WALL_SECTIONS } from '../../core/map/layout';
import { newCity } from '../../core/state/newcity';
import { atOnce } from '../../settings/slices';
import type { CityView } from '../city';
import { Drawing } from '../redraw';
import { buildWall, CityWall, sectionState, swingGates, syncWall } from './wall';
import { turnBetween, wallSegments } from './wallpieces';

test.each([false, true])('the wall closes the ring between the gates (New Realm: %s)', (realm) => {
  const pieces = wallSegments(realm);
  // Starting at 0.37 keeps each sample off the whole degrees.
  for (let a = 0.37; a < 360; a++) {
    const here = pieces.filter(({ a0, a1 }) => turnBetween((a0 + a1) / 2, a) < (a1 - a0) / 2);
    const toGate = Math.min(...GATE_ANGLES.map((gate) => turnBetween(gate, a)));
    // Pieces keep to steps of 4 degrees, so an opening's edge may lie up to 2 degrees off.
    if (toGate < GATE_GAP - 2) expect(here, `${a}`).toHaveLength(0);
    else if (toGate > GATE_GAP + 2) expect(here, `${a}`).toHaveLength(1);
  }
  const gaps = pieces.filter((piece) => piece.gap);
  expect(gaps).toHaveLength(realm ? 2 * WALL_SECTIONS : 0);
  // Each section has two pieces that can fall out, and their middles lie 2 degrees to either side
  // of its angle.
  for (const { k, a0, a1 } of gaps) expect(turnBetween((a0 + a1) / 2, SECTOR_ANGLES[k] ?? 0)).toBeCloseTo(2);
});

test('a section cracks below two thirds of its health and breaks below one', () => {
  const shares = [1, 0.66, 0.65, 0.33, 0.32, 0];
  expect(shares.map((share) => sectionState(share, false))).toEqual([0, 0, 1, 1, 2, 2]);
  expect(sectionState(1, true)).toBe(3);
});

function standingWall(realm: boolean) {
  // Holds just the fields these calls touch. With stepped set, swingGates reads the city's order
  // anew on each call.
  const view = {
    realm,
    scene: new Scene(),
    lambert: new MeshLambertMaterial(),
    slotMat: new MeshLambertMaterial(),
    decoCull: null,
    pickables: [],
    wall: new CityWall(),
    drawing: new Drawing(),
    stepped: true,
  } as unknown as CityView;
  atOnce(buildWall(view));
  const city = newCity(3, realm ? 1 : 0);
  syncWall(view, city);
  return { view, city };
}

test('a breach takes two pieces out of the wall and leaves a heap that stands for its section', () => {
  const { view, city } = standingWall(true);
  const full = view.wall.wallSegs.length;
  const shown = (): number => view.wall.wallLooks.reduce((sum, look) => sum + look.count, 0);
  // The wall and its gates carry the id 0, and a heap its section plus one, so the filter leaves
  // heaps alone.
  const heaps = (): unknown[] => view.pickables.map((object) => object.userData.pick?.id).filter((id) => id > 0);
  expect([shown(), heaps()]).toEqual([full, []]);

  const health = sectionMaxHp(1);
  // Section 1 at a half is cracked, section 3 at a fifth broken, and section 2 breached, so all
  // three looks have pieces to show.
  city.wall = { lv: 1, hp: 1000, gap: 4, sec: [health, health / 2, 0, health / 5, health, health] };
  syncWall(view, city);
  expect([shown(), heaps()]).toEqual([full - 2, [3]]);
  expect(view.wall.wallLooks.every((look) => look.count > 0)).toBe(true);

  // Section 2 still has no health: its two pieces come back in the broken look.
  delete city.wall.gap;
  syncWall(view, city);
  expect([shown(), heaps()]).toEqual([full, []]);
});

test('gates swing shut under attack, stay open for a battle before them, and lie in ruins once one fell', () => {
  const { view, city } = standingWall(false);
  const run = (seconds: number): number => {
    // The small margin stops rounding in t from adding a step. Each step moves a gate by 0.8 *
    // 0.05 = 0.04, so 13 steps leave it 0.48 open and 14 more close it.
    for (let t = 0; t < seconds - 1e-6; t += 0.05) swingGates(view, city, 0.05);
    return view.wall.gates[0]?.open ?? -1;
  };
  city.wall = { lv: 2, hp: 3000, shut: true };
  expect(run(0.625)).toBeGreaterThan(0.4);
  expect(run(0.7)).toBe(0);
  view.wall.gateShow = true;
  expect(run(1.3)).toBe(1);
  city.wall.broke = 1;
  syncWall(view, city);
  for (const { rubble, leaves } of view.wall.gates) {
    expect([rubble.visible, ...leaves.map((leaf) => leaf.visible)]).toEqual([true, false, false]);
  }
});
