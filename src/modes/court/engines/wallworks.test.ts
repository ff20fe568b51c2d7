/*
 * Checks the plan of the towers, the heights where figures stand, the course of a section's ruin,
 * and the soundness of the shapes. A small made-up siege goes through the real layout functions,
 * and its sections can be changed, as a running siege would change them. The wall works then
 * follow it frame by frame with effects that merely record what they are asked for. Since the
 * works notice changes in `frame`, a test has to change the section first and call `frame` before
 * it looks.
 */
import { type BufferGeometry, MeshBasicMaterial } from 'three';
import { expect, test } from 'vitest';
import { outwardShare } from '../../../art/models/outward';
import { itemsByCell, wallSections } from '../../../core/formulas/courtlayout';
import { COURT_SIDE } from '../../../core/tables/courtgrid';
import { atOnce } from '../../../settings/slices';
import { gateGeometry, gateLeafGeometry } from './gateshape';
import { WALL_RANKS } from './rank';
import { rubbleGeometry } from './rubbleshape';
import { wallTowerGeometry } from './towershape';
import { planTowers, type WallSectionState, type WallState } from './wallplan';
import { wallGeometry } from './wallshape';
import { WallWorks } from './wallworks';

/**
 * Lifts `readonly`, so that a test may wound or fell a section in place.
 */
type Live<T> = { -readonly [K in keyof T]: T[K] };
interface Siege extends WallState {
  readonly sec: readonly Live<WallSectionState>[];
}

/** A square of wall from 10 to 29 with a gate in its lower side, and the headquarters in its middle. */
function siege(posts: readonly (readonly [number, number])[] = [], level = 5): Siege {
  // The headquarters takes a half width of 2 below, so its middle is at 20, 20, the middle of the
  // square.
  const items = [{ k: 'hq', x: 18, z: 18 }];
  for (let i = 10; i < 30; i++) {
    items.push({ k: 'wall', x: i, z: 10 }, { k: i === 19 ? 'gate' : 'wall', x: i, z: 29 });
    // Leaves out 10 and 29, since the rows above have already set the four corners.
    if (i > 10 && i < 29) items.push({ k: 'wall', x: 10, z: i }, { k: 'wall', x: 29, z: i });
  }
  const occ = itemsByCell(items);
  const b = items.map(({ k, x, z }) => {
    const half = k === 'hq' ? 2 : 0.5;
    return { k, x, z, cx: x + half, cz: z + half, lv: level };
  });
  // The index serves as id, because the works look up both sections and their views by position.
  const sec = wallSections(items, occ).map(({ bs, gate }, id) => {
    const xs = bs.map((i) => items[i]?.x ?? 0);
    const zs = bs.map((i) => items[i]?.z ?? 0);
    const bounds = { x0: Math.min(...xs), x1: Math.max(...xs), z0: Math.min(...zs), z1: Math.max(...zs) };
    return { id, gate, bs, ...bounds, hp: 100, mx: 100, st: 0, dead: false };
  });
  // A post off the buildings becomes -1, which the plan passes over.
  const u = posts.map(([x, z]) => ({ side: 1, top: occ[z * COURT_SIDE + x] ?? -1 }));
  return { b, occ, u, sec };
}

function walls(state: Siege) {
  const said: string[] = [];
  const seen = { bursts: 0 };
  const fx = {
    // Chips and rocks share one counter, enough to tell whether a blow had any effect.
    burst: () => void seen.bursts++,
    rocks: () => void seen.bursts++,
    dust: () => {},
    smoke: () => {},
    plume: () => {},
    text: (_x: number, _y: number, _z: number, text: string) => void said.push(text),
  };
  const [plain, flash] = [new MeshBasicMaterial(), new MeshBasicMaterial()];
  const works = new WallWorks(state, plain, flash, fx, 0xb8342a, false);
  // Raising is a generator, so nothing is built until it is run through to its end.
  atOnce(works.raise(state));
  const bars: number[] = [];
  const frame = (dt = 0.1): number => works.frame(state, dt, (_x, _y, _z, _width, share) => bars.push(share));
  return { works, frame, said, seen, bars };
}

/**
 * Bounds include both ends. The cell must belong to a section, as the cast hides a miss.
 */
const wallAt = (state: Siege, x: number, z: number) =>
  state.sec.find((one) => x >= one.x0 && x <= one.x1 && z >= one.z0 && z <= one.z1) as Live<WallSectionState>;

test('towers stand at the corners, along the runs, and away from gates', () => {
  const cells = planTowers(siege()).map(({ cell }) => [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)] as const);
  const along = (row: number): number[] =>
    cells
      .filter(([, z]) => z === row)
      .map(([x]) => x)
      .sort((a, b) => a - b);
  // Corners settle first. Then 17 is the first cell 7 away from 10, and 24 is too close to 29. In
  // the other row the gate at 19 bars 16 to 22, and what remains is too near a corner.
  expect(along(10)).toEqual([10, 17, 29]);
  expect(along(29)).toEqual([10, 29]);
});

test('who stands on a tower stands high until it breaks', () => {
  const state = siege([[10, 10]]);
  const { works, frame } = walls(state);
  const at = wallAt(state, 10, 10);
  const heights = (): number[] => [
    works.towerY(10 * COURT_SIDE + 10),
    works.towerY(10 * COURT_SIDE + 29),
    works.walkOf(at.id),
  ];
  // At this level the rank leaves heights unscaled. The tower at 29 has nobody on it, hence -1.
  expect(heights()).toEqual([3.09, -1, 1.6]);
  at.st = 3;
  frame();
  expect(heights()).toEqual([2.3, -1, 1.3]);
  at.dead = true;
  frame();
  expect(heights()[0]).toBe(-1);
  expect(works.walkOf(999)).toBe(1.6);
});

test('the stone raises its walls, and whoever stands on them', () => {
  const heights = [1, 4, 7, 10].map((level) => {
    const { works } = walls(siege([[10, 10]], level));
    return [works.walkOf(0), works.topOf(0), works.towerY(10 * COURT_SIDE + 10)];
  });
  // `slice(1)` shifts the index, so `heights[i]` is the level before `higher`.
  for (const [i, higher] of heights.slice(1).entries()) {
    for (const [k, height] of higher.entries()) expect(height).toBeGreaterThan(heights[i]?.[k] ?? 0);
  }
});

test('a section shows its losses, breaks in one go and leaves rubble', () => {
  const state = siege();
  const { works, frame, said, seen, bars } = walls(state);
  const at = wallAt(state, 15, 10);
  const view = works.sv[at.id];
  at.hp = 60;
  at.st = 2;
  // Stage 2 shakes with 0.08 + 0.03 * 2 = 0.14. The next frame finds nothing new and answers 0.
  expect(frame()).toBeCloseTo(0.14);
  expect([said, bars]).toEqual([['−40'], [0.6]]);
  expect(frame()).toBe(0);
  at.dead = true;
  expect(frame()).toBeGreaterThan(0.3);
  expect([view?.body.visible, view?.rubble.visible]).toEqual([true, true]);
  // The frame of the collapse has already counted 0.1 of the fall, so twelve more make 1.3 and
  // pass its 1.2 without hanging on rounding.
  for (let i = 0; i < 12; i++) frame();
  expect([view?.body.visible, view?.rubble.visible]).toEqual([false, true]);
  const before = seen.bursts;
  // Neither a fallen section nor an unknown one may throw chips.
  works.hit(at.id, 0, 0, 1);
  works.hit(999, 0, 0, 1);
  expect(seen.bursts).toBe(before);
});

test('all shapes look outward and stand on the ground', () => {
  const shapes: [string, BufferGeometry][] = [['leaf', gateLeafGeometry(0.9, 1.1)]];
  const cloth = 0xb8342a;
  for (const rank of WALL_RANKS) {
    shapes.push([`heap ${rank.id}`, rubbleGeometry(3, true, rank)]);
    for (const stage of [0, 1, 2, 3]) {
      const of = `${stage} of ${rank.id}`;
      shapes.push(
        [`wall ${of}`, wallGeometry(5, stage, rank, cloth)],
        [`gate ${of}`, gateGeometry(3, stage, cloth, rank)],
      );
      for (const open of [true, false])
        shapes.push([`tower ${of}`, wallTowerGeometry(stage, open, 2.75, 0.6, cloth, rank)]);
    }
  }
  // Nearly all of a shape must face outward, and its lowest point must lie near the ground,
  // neither floating nor sunk deep.
  for (const [name, shape] of shapes) {
    shape.computeBoundingBox();
    expect(outwardShare(shape), name).toBeGreaterThan(0.999);
    expect(shape.boundingBox?.min.y, name).toBeGreaterThan(-0.5);
    expect(shape.boundingBox?.min.y, name).toBeLessThan(0.1);
  }
});
