import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { outsideHtml } from './outside';
import type { AllianceView } from './view';

test.each([false, true])(
  'the price of an alliance follows his income, and both layouts say so in words (cards: %s)',
  (cards) => {
    const home = newCity(1);
    home.treasury = 1e9;
    home.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
    const state = { invites: [], applied: [], cd: 0, blocked: [], ally: null };
    const html = outsideHtml({ cards, home, state, offered: true, list: [], armed: '' } as unknown as AllianceView);
    expect(html).toMatch(cards ? /120 min of income \(1,000\/min/ : /2 h/);
    expect(html).not.toContain('false');
  },
);

test('whoever is called by an alliance joins it from the list, too, and applies to the others', () => {
  const [oak, elm] = [1, 2].map((id) => ({ id, tag: 'TAG', name: 'Name', level: 1, n: 1, max: 20, req: 0 }));
  const state = { invites: [oak], applied: [], cd: 0, blocked: [], ally: null };
  const view = { cards: true, home: newCity(1), state, list: [oak, elm], armed: '' };
  const html = outsideHtml(view as unknown as AllianceView);
  expect([...html.matchAll(/data-y="(join|apply)" data-v="(\d)"/g)].map(([, act, id]) => `${act} ${id}`)).toEqual([
    'join 1',
    'join 1',
    'apply 2',
  ]);
});

test('whoever has applied reads whose answer he waits for', () => {
  const elm = { id: 2, tag: 'TAG', name: 'Name', level: 1, n: 1, max: 20, req: 0, admits: 'Ada <3' };
  const view = { cards: true, home: newCity(1), list: [elm], armed: '' };
  const [before, after] = [[], [2]].map((applied) =>
    outsideHtml({ ...view, state: { invites: [], applied, cd: 0, blocked: [] } } as unknown as AllianceView),
  );
  expect(before).not.toContain('waiting');
  expect(after).toContain('waiting for Ada &lt;3’s answer');
});

test.each([
  ['before he can found one', {}, /until Castle 3, then holds/],
  ['on the day on which he can', { allyPrice: 15_000 }, /💰.*15K.*holds through your second day/s],
  ['later', { allyPrice: 15_000, takings: { s: 0, g: 0, days: [1, 1] } }, /The price rises with your income\./],
])('a lord reads %s whether the price will rise', (_, fields, told) => {
  const home = Object.assign(newCity(1), fields);
  home.priceMinute = 1000;
  home.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  const state = { invites: [], applied: [], cd: 0, blocked: [], ally: null };
  for (const cards of [true, false])
    expect(outsideHtml({ cards, home, state, offered: true, list: [], armed: '' } as unknown as AllianceView)).toMatch(
      told,
    );
});
