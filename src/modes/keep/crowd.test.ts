import { expect, test } from 'vitest';
import { CLASSES } from '../../core/tables/classes';
import { figureKey, KeepCrowd, mechKeys } from './crowd';

test('everybody has a figure, on foot and on every kind of mech; new ones come a few in each frame', () => {
  const crowd = new KeepCrowd(2);
  const wanted = new Set(['soldier', figureKey('nobody', true), figureKey('nobody', false)]);
  for (const { id } of CLASSES) for (const key of [figureKey(id, false), ...(mechKeys(id, 3) ?? [])]) wanted.add(key);
  crowd.begin();
  const [first = '', second = '', third = ''] = wanted;
  expect([first, second, third].map((key) => crowd.ready(key))).toEqual([true, true, false]);
  for (const key of wanted) {
    crowd.begin();
    expect(crowd.ready(key), key).toBe(true);
    expect(crowd.put(key, 0xff0000, 0, 0, 0, 0, 1, 0, true), key).toBe(true);
  }
  expect(mechKeys('nobody', 3)).toBeNull();
  crowd.dispose();
});
