import { expect, test } from 'vitest';
import type { News } from '../../core/types/news';
import { addGains, forgetLosses, joinDesks, newDesk, noteHeard, putDown } from './desk';

const news = (k: string, more: Partial<News> = {}): News => ({ k, rank: 'end', text: k, ...more });
const names = (list: readonly { k: string }[]): string[] => list.map(({ k }) => k);

test('what has happened is told once under its name, and the last word of a thing takes the place of the others', () => {
  const desk = newDesk();
  for (const one of [news('raid 1'), news('raid 1'), news('taken', { of: 'keep' }), news('lost', { of: 'keep' })]) {
    putDown(desk, one);
  }
  expect(names(desk.list)).toEqual(['raid 1', 'lost']);
  expect([addGains(desk, 'keep', [{ icon: '', text: '+5' }]), addGains(desk, 'boss', [])]).toEqual([true, false]);
  expect(desk.list[1]?.gains).toHaveLength(1);
  noteHeard(desk, 'raid 1', 0);
  putDown(desk, news('raid 1'));
  expect(names(desk.list)).toEqual(['lost']);
});

test('two pages of one lord know together what he has been told, and what it has cost him until he has read it', () => {
  const [phone, desk] = [newDesk(), newDesk()];
  for (const device of [phone, desk]) putDown(device, news('raided', { loss: true }));
  putDown(desk, news('arena'));
  noteHeard(phone, 'raided', 0);
  const joined = joinDesks(phone, desk);
  expect([names(joined.list), names(joined.losses)]).toEqual([['arena'], ['raided']]);
  forgetLosses(joined, 0);
  expect(joinDesks(joined, phone).losses).toEqual([]);
});

test('what may happen again in a city is news again after a while, and an alarm each time', () => {
  const desk = newDesk();
  for (const one of [news('built', { w: 0 }), news('gate', { w: 0, rank: 'alarm' }), news('raid 1')])
    putDown(desk, one);
  for (const k of ['built', 'gate', 'raid 1']) noteHeard(desk, k, 0);
  noteHeard(desk, 'later', 2 * 3_600_000);
  for (const k of ['built', 'gate', 'raid 1']) putDown(desk, news(k));
  expect(names(desk.list)).toEqual(['built', 'gate']);
});
