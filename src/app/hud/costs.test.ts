import { expect, test } from 'vitest';
import type { GameUi } from '../gameui';
import { Costs, listCosts, noteLoss } from './costs';
import type { Situation } from './voice';

test('what has cost the lord something stays behind the bell until he has read it there', () => {
  const ui = { costs: new Costs(), notes: [] as Situation[] } as GameUi;
  const bell = (now: readonly Situation[], listed = false): string[] => {
    ui.notes = [...now];
    listCosts(ui, listed);
    return ui.notes.map(({ k }) => k);
  };
  const bill = { k: 'raidEnd3', cost: true, html: '−5 <button>Raise the wall 💰300K</button>' };
  const clean = { k: 'raidEnd2', end: true, html: '' };
  expect(bell([clean])).toEqual(['raidEnd2']);
  expect(bell([bill])).toEqual(['raidEnd3']);
  noteLoss(ui, 'New Realm: −5');
  expect(bell([])).toEqual(['raidEnd3', 'New Realm: −5']);
  // By then its button would take another price.
  expect(ui.notes[0]?.html).toBe('−5 ');
  expect(bell([bill], true)).toEqual(['raidEnd3', 'New Realm: −5']);
  expect(bell([bill])).toEqual(['raidEnd3']);
  expect(bell([])).toEqual([]);
});
