/*
 * Checks generated courts and the landing plan for attackers by their results. Courts are built
 * over numbered terrains or bare ground and then measured from outside: the shared layout check, a
 * flood fill looking for gaps in the wall, the bounds of the ring, and the kinds of towers found.
 * The attack plan is compared with exact cells and orders, so a change to how sides are scored or
 * cells are counted off shows up here at once.
 */
import { describe, expect, it } from 'vitest';
import { layoutErrors } from '../../core/formulas/courtlayout';
import { makeCourtTerrain } from '../../core/formulas/courtterrain';
import {
  COURT_CELLS,
  COURT_MAX_LV,
  COURT_SIDE,
  COURT_TOWER_ORDER,
  courtAllowance,
  isTower,
  sizeOf,
} from '../../core/tables/courtgrid';
import { autoPlan, bestCourtLayout, COURT_PRESETS, courtLayout, coverageScore } from './courtgen';

describe('generated courts', () => {
  it.each(COURT_PRESETS)('"%s" is sound on any ground, and the same each time', (preset) => {
    for (const [i, lv] of [1, 4, 8, 12].entries()) {
      const terrain = makeCourtTerrain(100 + i);
      const layout = courtLayout(preset, lv, terrain, undefined, 8, lv, 3);
      expect(layoutErrors(layout, terrain)).toEqual([]);
      expect(layout.posts).toHaveLength(courtAllowance(lv).guard);
      expect(courtLayout(preset, lv, terrain, undefined, 8, lv, 3)).toEqual(layout);
    }
  });

  it('have a wall without a gap around the stone, however small they are', () => {
    const flat = new Uint8Array(COURT_CELLS);
    // The open preset is left out because it has no wall that could close.
    for (const preset of ['ring', 'core'] as const) {
      for (let lv = 1; lv <= COURT_MAX_LV; lv++) {
        const { items } = courtLayout(preset, lv, flat);
        const seen = new Set(
          items.flatMap(({ k, x, z }) => (k === 'wall' || k === 'gate' ? [z * COURT_SIDE + x] : [])),
        );
        // Counted before the flood, because the flood adds open ground to the same set and the
        // failure message needs the number of wall pieces alone.
        const walls = seen.size;
        // The flood starts in the corner cell and treats wall pieces as already visited. It only
        // steps sideways, up and down, so if it reaches the stone's cell there is a real gap.
        const open = [0];
        for (let cell = open.pop(); cell !== undefined; cell = open.pop()) {
          if (seen.has(cell) || cell < 0 || cell >= COURT_CELLS) continue;
          seen.add(cell);
          open.push(cell - COURT_SIDE, cell + COURT_SIDE);
          // Cells are numbered row by row, so without these column checks a step left from column
          // 0 would come out at the end of the row above.
          if (cell % COURT_SIDE > 0) open.push(cell - 1);
          if (cell % COURT_SIDE < COURT_SIDE - 1) open.push(cell + 1);
        }
        const hq = items.find(({ k }) => k === 'hq');
        expect(hq && seen.has(hq.z * COURT_SIDE + hq.x), `${preset} ${lv} with ${walls} pieces`).toBe(false);
      }
    }
  });

  it.each([2, 3, 4, 8])('of level %i have their small towers inside the ring', (lv) => {
    const { items } = courtLayout('ring', lv, new Uint8Array(COURT_CELLS));
    const walls = items.filter(({ k }) => k === 'wall' || k === 'gate');
    const span = (way: 'x' | 'z') => [Math.min(...walls.map((w) => w[way])), Math.max(...walls.map((w) => w[way]))];
    const [[left = 0, right = 0], [top = 0, bottom = 0]] = [span('x'), span('z')];
    const small = items.filter(({ k }) => isTower(k) && sizeOf(k) === 2);
    const outside = small.filter(({ x, z }) => x < left || x > right || z < top || z > bottom);
    // The count matters too: with no small towers at all, the list of those outside would be empty
    // and prove nothing.
    expect([small.length > 3, outside]).toEqual([true, []]);
  });

  it('hold only the towers that the city knows', () => {
    const { items } = courtLayout('ring', 6, makeCourtTerrain(3), ['frost']);
    const towers = items.filter(({ k }) => (COURT_TOWER_ORDER as readonly string[]).includes(k));
    expect(towers.map(({ k }) => k)).toEqual(['frost', 'frost', 'frost']);
  });

  it('the best one covers no less ground than any preset with as many towers', () => {
    const terrain = makeCourtTerrain(8);
    const best = bestCourtLayout(2, terrain, COURT_TOWER_ORDER);
    expect(layoutErrors(best, terrain)).toEqual([]);
    expect(coverageScore(best, terrain)).toBeGreaterThanOrEqual(
      coverageScore(courtLayout('open', 2, terrain), terrain),
    );
  });
});

describe('a plan for attackers', () => {
  const terrain = makeCourtTerrain(1).fill(0);
  const att = [{ role: 'tank' }, { role: 'heal' }, { role: 'range', mech: true }];
  const tower = (x: number, z: number) => ({ k: 'ballista', x, z, lv: 1 });

  it('lands on the side that the towers guard least, the first one when all are alike', () => {
    // These stand at the top, left and bottom, which leaves the right side, number 1, with the
    // least threat. Its middle cell is 52, 28, and later places alternate 29, 27, 30, 26. The tank
    // takes place 0, the healer place 1 and the mech place 2; the engine takes place 1 again, but
    // in column 53.
    const items = [tower(27, 6), tower(6, 27), tower(27, 48)];
    const plan = autoPlan({ layout: { lv: 1, items, posts: [] }, att, eng: ['cat'] }, terrain, 'tank');
    expect(plan.grp).toEqual([0, 1, 0]);
    expect(plan.pri).toEqual(['tower', 'near', 'tower']);
    expect(plan.evs.map(({ u, x, z }) => [u, x, z])).toEqual([
      [0, 52, 28],
      [1, 52, 29],
      [2, 52, 27],
      [3, 53, 29],
    ]);
    const open = autoPlan({ layout: { lv: 1, items: [], posts: [] }, att }, terrain, 'hq');
    expect(open.evs[0]).toMatchObject({ x: 28, z: 3 });
    expect(open.pri).toEqual(['hq', 'hq', 'hq']);
  });
});
