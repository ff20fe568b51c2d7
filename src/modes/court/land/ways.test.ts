/*
 * Checks the yard and the ways on a small court with one ring of walls, whose northern side holds
 * a gate, more wall or a hole.
 */
import { expect, test } from 'vitest';
import { COURT_SIDE } from '../../../core/tables/courtgrid';
import { newKk } from '../../../game/court/siege/state';
import { smallCourt } from '../../../game/court/siege/testcourt';
import { courtWays } from './ways';

/** A square of walls around the stone, with a gate to the north unless something else stands there. */
function walled(north: 'gate' | 'wall' | null) {
  // The ring spans columns 22 to 33 and rows 40 to 51. Its sides skip the first and last step, as
  // the northern and southern rows already fill the corners.
  const walls = [];
  for (let a = 0; a < 12; a++) {
    const kind = a === 5 || a === 6 ? north : 'wall';
    if (kind) walls.push({ k: kind, x: 22 + a, z: 40 });
    walls.push({ k: 'wall', x: 22 + a, z: 51 });
    if (a > 0 && a < 11) walls.push({ k: 'wall', x: 22, z: 40 + a }, { k: 'wall', x: 33, z: 40 + a });
  }
  return courtWays(newKk(smallCourt([...walls, { k: 'watch', x: 40, z: 20 }], [])));
}

const inside = 42 * COURT_SIDE + 24;
const outside = 20 * COURT_SIDE + 20;

// Five ways are four bridges and the watch; the last one must end on a cell that an earlier one
// has trodden.
test('ways lead from every bridge and every house through the gate to the stone', () => {
  const { yard, ways } = walled('gate');
  expect([yard[inside], yard[outside]]).toEqual([1, 0]);
  expect(ways).toHaveLength(5);
  expect(ways[0]?.some((cell) => yard[cell])).toBe(true);
  const trodden = new Set(ways.slice(0, -1).flat());
  expect(trodden.has(ways.at(-1)?.at(-1) ?? -1)).toBe(true);
});

test('a hole in the wall opens the yard, and before a closed one the ways end', () => {
  expect(walled(null).yard[inside]).toBe(0);
  const { yard, ways } = walled('wall');
  expect(ways).toHaveLength(5);
  expect(ways.flat().filter((cell) => yard[cell])).toEqual([]);
});
