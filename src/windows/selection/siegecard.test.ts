/*
 * Checks which raid is picked for a warning and what a raided lord reads of his allies. The
 * records are built around one fixed clock, so arrival times are plain offsets in milliseconds and
 * the limits can be tested to the millisecond. Overrides are spread last in the march helper and
 * replace its defaults.
 */
import { expect, test } from 'vitest';
import type { WarMarch, WarState } from '../../net/records/war';
import { alliesText, incomingSiege } from './siegecard';

const NOW = 1_000_000;
const march = (id: number, left: number, more: Partial<WarMarch> = {}): WarMarch => ({
  id,
  kind: 'raid',
  state: 'out',
  from: 2,
  fromName: `Lord ${id}`,
  to: 1,
  toName: 'Home',
  depart: NOW - 60_000,
  arrive: NOW + left,
  part: 'bazaar',
  n: 3,
  ...more,
});
const war = (marches: WarMarch[], shield = 0): WarState => ({ me: 1, now: NOW, marches, shield });

// Both limits are inclusive: 180,000 ms ahead and 8000 ms past still count, one more doesn't. A
// shield that ends at the very moment of arrival still holds the raid off. Of marches 2 and 3,
// which arrive together, the one listed first wins.
test.each<[string, WarState, string | null]>([
  ['three minutes away', war([march(1, 180_000)]), 'm1'],
  ['farther', war([march(1, 180_001)]), null],
  ['just arrived', war([march(1, -8000)]), 'm1'],
  ['long arrived', war([march(1, -8001)]), null],
  ['held off by the shield', war([march(1, 5000)], NOW + 5000), null],
  ['the earlier one', war([march(1, 9000), march(2, 5000), march(3, 5000)]), 'm2'],
  ['friends and strangers', war([march(1, 5000, { kind: 'help' }), march(2, 5000, { to: 7 })]), null],
  ['going home', war([march(1, 5000, { state: 'back' })]), null],
])('a raid %s', (_name, record, id) => {
  expect(incomingSiege(record, NOW)?.id ?? null).toBe(id);
});

test('a rally is one raid under the name of the lord who called it', () => {
  const allies = [march(4, 60_000, { rally: 9, via: 5 }), march(5, 60_000, { rally: 9, from: 5, via: 5, n: 4 })];
  // The road takes 120,000 ms and half of it is left, hence p is 0.5; n is 3 + 4.
  expect(incomingSiege(war(allies), NOW)).toMatchObject({ id: 'r9', foe: 'Lord 5 +1', n: 7, left: 60_000, p: 0.5 });
});

test.each<[string, left: number, helper: Partial<WarMarch>, says: string]>([
  ['one who stands there', 300_000, { state: 'station', arrive: NOW - 1 }, 'Ada stands by you with 3'],
  ['one who is there in time', 300_000, { arrive: NOW + 299_000 }, 'Ada comes with 3 in 4m\u00a059s'],
  ['one who comes too late', 300_000, { arrive: NOW + 301_000 }, 'Ada comes too late'],
  ['nobody yet', 900_000, { state: 'back' }, 'allies told: nobody on the way yet'],
  ['nobody who could still be there', 100_000, { state: 'back' }, 'too late for allies to come'],
])('a raided lord reads of the allies who will fight for him: %s', (_, left, helper, says) => {
  const ally = march(2, 0, { kind: 'help', fromName: 'Ada', ...helper });
  expect(alliesText({ ...war([march(1, left), ally]), aid: 200_000 }, NOW + left, NOW)).toBe(says);
});
