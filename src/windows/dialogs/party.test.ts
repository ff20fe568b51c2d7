/*
 * Checks that PartyWindow.update prunes the choice by way of a redraw: building the markup filters
 * the picked ids. The frame module is mocked, so no real modal is drawn.
 */
import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { stillUi } from '../testui';
import { PartyWindow } from './party';

vi.mock('./frame', () => ({ openModal() {}, refreshModal: (_: unknown, html: string) => html }));

test('a hero who sets out to leave while his lord still chooses is no longer chosen for a party', () => {
  const city = newCity(5);
  city.heroes = ['tank', 'ranger', 'priest'].map((cls) => newHero(city, 1, cls));
  const ui = stillUi(city);
  const party = new PartyWindow(ui);
  Object.defineProperty(ui, 'modalOpen', { get: () => ui.pxModal !== null });
  Object.assign(ui, { modalBox: {} });
  party.win.open();
  const [first, ...others] = city.heroes;
  party.ptSel.ids = city.heroes.map(({ id }) => id);
  // Changed after the choice is made, so that update meets an id that no longer qualifies.
  if (first) first.goal = { k: 'leave' };
  party.update();
  expect(party.ptSel.ids).toEqual(others.map(({ id }) => id));
});
