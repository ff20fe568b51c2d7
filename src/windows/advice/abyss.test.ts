/*
 * Checks when abyssTrip offers its step and when it offers none. The state and the city below
 * allow a trip; the first case leaves them so, and each other case spoils one condition. The state
 * given to noteAbyss outlives a call, so it is cleared after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { AbyssState } from '../../net/records/alliance';
import { abyssTrip, noteAbyss } from './abyss';

afterEach(() => noteAbyss());

/**
 * A need of 1 and an end at 1e9 keep odds and time from standing in the way; the cases override
 * single fields.
 */
const below: AbyssState = {
  cur: 1,
  floors: [],
  myDay: 0,
  myWeek: 0,
  trips: [],
  rows: [],
  log: [],
  top: [],
  need: 1,
  ends: 1e9,
};

function city(): City {
  const home = newCity(3);
  home.plots[1] = { type: 'lodge', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = Array.from({ length: 4 }, () => newHero(home, 30, 'warrior', 'normal'));
  home.parties = [{ id: 1, ids: home.heroes.map(({ id }) => id) }] as City['parties'];
  return home;
}

test.each<[string, Partial<AbyssState> | undefined, (home: City) => void, string | undefined]>([
  ['a party can go down', {}, () => {}, 'abyss'],
  ['he is in no alliance', undefined, () => {}, undefined],
  ['he has sent two today', { myDay: 2 }, () => {}, undefined],
  ['all floors have fallen', { cur: 0 }, () => {}, undefined],
  ['it would come home after the week has turned', { ends: 0 }, () => {}, undefined],
  ['nobody would win there', { need: 1e9 }, () => {}, undefined],
  ['a giant stands at the altar', {}, (home) => Object.assign(home.worldBoss, { active: true }), undefined],
  [
    'most of the party are away',
    {},
    (home) => home.heroes.slice(2).map((one) => Object.assign(one, { state: 'away' })),
    undefined,
  ],
])('who waits is led into the Abyss while a party can go: %s', (_, state, change, named) => {
  // An empty object still counts as a state and leaves `below` unchanged, while undefined is
  // passed on and means no alliance.
  noteAbyss(state && { ...below, ...state });
  const home = city();
  change(home);
  // A refusal is null, which `?.key` turns into the undefined of the table.
  expect(abyssTrip(home)?.key).toBe(named);
});
