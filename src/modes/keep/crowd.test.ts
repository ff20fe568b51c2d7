/*
 * Checks, under a clock that moves on by 3 ms whenever it is read, that figures become ready over
 * successive `begin` calls and can then be put. Wanted keys gather in a set, so one that several
 * classes share is waited for once.
 */
import { expect, test, vi } from 'vitest';
import { CLASSES } from '../../core/tables/classes';
import { figureKey, KeepCrowd, mechKeys } from './crowd';

test('everybody has a figure, on foot and on every kind of mech; new ones come piece by piece', () => {
  let now = 0;
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 3));
  const crowd = new KeepCrowd(2);
  const wanted = new Set(['soldier', figureKey('nobody', true), figureKey('nobody', false)]);
  for (const { id } of CLASSES) for (const key of [figureKey(id, false), ...(mechKeys(id, 3) ?? [])]) wanted.add(key);
  crowd.begin();
  // A set keeps the order in which keys were added, so `first` is 'soldier'.
  const [first = '', second = ''] = wanted;
  expect([crowd.ready(first), crowd.ready(second)], 'one takes up the frame').toEqual([true, false]);
  for (const key of wanted) {
    for (let frame = 0; !crowd.ready(key) && frame < 60; frame++) crowd.begin();
    expect(crowd.ready(key), key).toBe(true);
    expect(crowd.put(key, 0xff0000, 0, 0, 0, 0, 1, 0, true), key).toBe(true);
  }
  expect(mechKeys('nobody', 3)).toBeNull();
  expect(mechKeys('priest', 3)?.[0], 'as in his city').toBe('r:medic:3');
  crowd.dispose();
  clock.mockRestore();
});
