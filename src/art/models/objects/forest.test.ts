/*
 * Checks the built geometry of four object tables, joined into one lookup by id, without rendering
 * anything. The size and ground tests build an object from a seeded random source and measure the
 * box around its merged parts; the bridge and skull tests look at the separate parts instead.
 * Fixed seeds make a failure repeat exactly.
 */
import { Box3, type BufferAttribute, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { flatParts, mergeParts } from '../shapes/merge';
import { makeRng } from '../shapes/noise';
import { HUNT } from './hunt';
import { animalSkull } from './hunt-kit';
import { NATURE } from './nature';
import { PROPS } from './props';
import type { ObjectTable } from './type';
import { VOLCANO } from './volcano';

/**
 * On a shared id the later spread would silently replace the earlier entry, which the count of 69
 * below (23 + 15 + 13 + 18) catches.
 */
const LAND: ObjectTable = { ...NATURE, ...PROPS, ...HUNT, ...VOLCANO };

/**
 * A new generator for each call keeps one object's random draws from shifting those of the next.
 */
function bounds(id: string, variant = 0, seed = 7): Box3 {
  const parts = LAND[id]?.build(makeRng(seed), variant) ?? null;
  return new Box3().setFromBufferAttribute(mergeParts(parts).getAttribute('position') as BufferAttribute);
}

it('holds every kind of the forest and the volcano', () => {
  expect([NATURE, PROPS, HUNT, VOLCANO].map((table) => Object.keys(table).length)).toEqual([23, 15, 13, 18]);
  expect(Object.keys(LAND), 'ids that two tables share').toHaveLength(69);
});

it('lets nothing float', () => {
  for (const [id, { variants }] of Object.entries(LAND)) {
    // This limits the lowest point from above, so parts sunk into the ground pass.
    for (let v = 0; v < variants; v++) expect(bounds(id, v).min.y, `${id}/${v}`).toBeLessThan(0.05);
  }
});

/** Width, height and depth, and how far they may be off. */
it.each<[string, number, [number, number, number], number]>([
  ['cit', 0, [2.2, 1.15, 0.25], 0.1],
  ['sandik', 0, [0.88, 0.82, 0.88], 0.01],
  ['fici', 0, [0.81, 0.97, 0.81], 0.03],
  ['kopru', 0, [7.1, 2.9, 2.4], 0.1],
  ['uluAgac', 0, [11.5, 11.8, 11.5], 1.5],
  ['volkan', 0, [46, 26.5, 46], 2],
  ['bazaltSirt', 0, [7.3, 8.5, 5], 0.8],
  ['devIskelet', 0, [10.2, 4.4, 6.3], 0.5],
  ['magaraAgzi', 0, [10, 5.7, 8.3], 0.5],
  ['kayaKemer', 0, [10.4, 6.4, 3.8], 0.5],
  ['bazaltKopru', 0, [9.2, 3.2, 4.2], 0.3],
])('builds %s/%i to its size', (id, variant, size, off) => {
  const found = bounds(id, variant).getSize(new Vector3()).toArray();
  for (const axis of [0, 1, 2] as const) {
    expect(Math.abs((found[axis] as number) - size[axis]), `axis ${axis}: ${found[axis]}`).toBeLessThan(off);
  }
});

it('lays planks where walkers of a bridge are told to tread', () => {
  for (const id of ['kopru', 'bazaltKopru']) {
    const { deck, build } = LAND[id] ?? {};
    if (!deck || !build) throw new Error(`${id} is no bridge`);
    const middle = flatParts(build(makeRng(1), 0)).filter(({ pos }) => pos && Math.abs(pos[0]) < 0.5 && pos[2] < 0.1);
    // A part without a position counts as z = 9 and drops out. One digit in toBeCloseTo then lets
    // a plank lie less than 0.05 from deck.H.
    const planks = middle.filter(({ pos }) => Math.abs(pos?.[2] ?? 9) < 0.1);
    expect(planks.length).toBeGreaterThan(1);
    for (const { pos } of planks) expect(pos?.[1]).toBeCloseTo(deck.H, 1);
  }
});

it('gives a skull horns or antlers only when asked', () => {
  const counts = (['none', 'horns', 'antlers'] as const).map((gear) => flatParts(animalSkull(1, gear)).length);
  expect(counts[0]).toBe(6);
  expect(counts[1]).toBeGreaterThan(6);
  expect(counts[2]).toBeGreaterThan(counts[1] as number);
});
