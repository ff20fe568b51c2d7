import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { WarMarch, WarState } from '../../net/records/war';
import { incomingSiege } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { cityNotes } from './notes';
import { RaidTale } from './raidtale';
import type { Situation } from './voice';

const NOW = 1_000_000;
const raid = (id: number, left: number): WarMarch => ({
  ...{ id, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', part: 'treasury', n: 3 },
  ...{ depart: NOW - 60_000, arrive: NOW + left },
});

test('the raid with a card of its own and the report that waits are listed, and only the others show in the strip', () => {
  const home = newCity(7);
  home.raid.active = true;
  // The same digits begin both keys.
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000), raid(12, 90_000)] };
  const notes: Situation[] = [];
  const autoQ = [{ k: 'offline', re() {} }];
  const siege = incomingSiege(war, NOW);
  cityNotes({ s: home, home, war, siege, autoQ, tale: new RaidTale(), serverNow: () => NOW } as GameUi, notes);
  expect(notes.map(({ k, box = false }) => [k, box])).toEqual([
    ['inm1S!', true],
    ['inm12S', false],
    ['raid', false],
    ['waits', true],
  ]);
});

test.each([
  ['before the muster', '20:44', 'SUN', undefined],
  ['at the muster', '20:50', 'SUN', 'keep muster'],
  ['during the war', '21:30', 'SUN', 'keep war'],
  ['without an alliance', '21:30', '', undefined],
  ['after the last bell', '22:01', 'SUN', undefined],
])('the war for the Sky Keeps calls those who can fight in it: %s', (_, hour, tag, k) => {
  const home = newCity(7);
  home.realm = newCity(8);
  const now = Date.parse(`2026-10-15T${hour}:00+03:00`);
  const notes: Situation[] = [];
  const windows = { social: { allyTag: () => tag } };
  const ui = { s: home, home, windows, autoQ: [], tale: new RaidTale(), serverNow: () => now };
  cityNotes(ui as unknown as GameUi, notes);
  expect(notes.find((note) => note.k.startsWith('keep'))?.k).toBe(k);
});
