import { expect, test } from 'vitest';
import { dispatchCommand, packOrder, readAnswer, unpackOrder } from '../../src/game/orders/commands';
import { grownCity } from '../../tools/bench/growncity';

/** As it comes over the wire. */
const sent = (value: unknown): unknown => JSON.parse(JSON.stringify(value));

function fightRaid() {
  const raider = grownCity(20, 2);
  const heroes = raider.heroes.slice(0, 6).map(({ id }) => id);
  const march = packOrder('_march', { trip: 1, heroes, part: 'treasury', foe: 'Bora' });
  const party = sent(dispatchCommand(raider, 0, '_march', march));
  const order = packOrder('_raidHit', { foe: 'Ada', part: 'treasury', attackers: party, seed: 7, kind: 'raid' });
  return { party, battle: sent(dispatchCommand(grownCity(20, 2), 0, '_raidHit', order)) as object };
}
const raid = fightRaid();

test('what an honest city answers reaches the server whole', () => {
  expect(readAnswer('_march', raid.party)).toEqual(raid.party);
  expect(readAnswer('_raidHit', raid.battle)).toEqual(raid.battle);
});

test.each([
  ['a party of nobody', '_march', []],
  ['no list', '_march', { length: 3 }],
  ['no battle', '_raidHit', {}],
  ['a blow of no side', '_raidHit', { ...raid.battle, timeline: [{ t: 0, side: 2, a: 0, b: 0, dmg: 1 }] }],
  ['a blow of no weight', '_raidHit', { ...raid.battle, timeline: [{ t: 0, side: 0, a: 0, b: 0 }] }],
  ['an unknown fighter', '_raidHit', { ...raid.battle, att: [{ cls: 'nobody' }] }],
  ['half a price', '_scoutPay', [5]],
  ['markup for a price', '_scoutPay', ['<b>', 1]],
  ['a record for nothing', '_shield', { ok: 1 }],
] as const)('%s is no answer', (_what, name, answer) => {
  expect(readAnswer(name, answer)).toBe('error');
});

test('arguments keep their places, and what is left out at the end does not travel', () => {
  const places = packOrder('_raidHit', { foe: 'Ada', part: 'store', seed: 7, capMinutes: 5 });
  expect(places).toEqual(['Ada', 'store', undefined, 7, undefined, undefined, undefined, undefined, 5]);
  expect(unpackOrder('_raidHit', places)).toMatchObject({ foe: 'Ada', seed: 7, capMinutes: 5, attackers: [] });
  expect(unpackOrder('_raidHit', ['Ada', 'nowhere'])).toBeNull();
});
