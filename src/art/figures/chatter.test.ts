/*
 * Drives the scheduler by hand through a fake stage whose clock the tests set and whose bubbles
 * land in `shown`. Each test starts from an empty city, adds its heroes, and then checks who spoke
 * after a `tick` or an `event`. Chance is pinned, so the outcomes depend on time, distance and the
 * chat switch alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { choose } from '../../settings/switches';
import { type ChatterContext, ChatterScheduler, type ChatterStage } from './chatter';
import { lineList } from './chatterlines';

let city: City;
let context: ChatterContext;
let shown: { id: number; text: string; forced: boolean }[];
let stage: ChatterStage;

function hero(wishes: Partial<Hero> = {}): Hero {
  const one = Object.assign(newHero(city, 5, 'warrior', 'normal'), { state: 'town', x: 0, z: 0 }, wishes);
  city.heroes.push(one);
  return one;
}

beforeEach(() => {
  // With 0 each `lucky` roll succeeds, `any` takes the first entry, and the waits are at their
  // shortest, 9 for the next idle remark.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  choose('chat', 'norm');
  city = newCity(3);
  city.heroes = [];
  context = { s: city, far: false, rain: 0 };
  shown = [];
  stage = {
    time: 0,
    bubble: (id, text, forced = false) => {
      const words = typeof text === 'string' ? text : text();
      if (words) shown.push({ id, text: words, forced });
      return words !== '';
    },
    near: ({ heroes }) => heroes.map((h) => ({ h, x: h.x, z: h.z })),
  };
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return () => vi.restoreAllMocks();
});

test('a hero talks in passing; with chatter off he keeps quiet until something happens', () => {
  const { id } = hero();
  const chat = new ChatterScheduler();
  chat.tick(stage, context);
  expect(shown).toEqual([]);
  stage.time = 9;
  chat.tick(stage, context);
  expect(shown).toHaveLength(1);

  choose('chat', 'off');
  stage.time = 60;
  chat.tick(stage, context);
  expect(shown).toHaveLength(1);
  chat.event(stage, context, { t: 'bark', id, k: 'fun' });
  expect(lineList('data.bark.fun')).toContain(shown[1]?.text);
});

test('what nobody has written lines for passes in silence', () => {
  const { id } = hero();
  const chat = new ChatterScheduler();
  // `skin` has no entry in `BOUGHT`, and no hero was added under 999 for the bark.
  chat.event(stage, context, { t: 'buy', id, item: 'skin' });
  chat.event(stage, context, { t: 'bark', id: 999, k: 'fun' });
  expect(shown).toEqual([]);
});

test('who stands alone mourns nobody; a friend does, by name, unless the reply comes too late', () => {
  const fallen = hero({ name: 'Bora $& <b>', state: 'dead' });
  const chat = new ChatterScheduler();
  const death = { t: 'death' as const, id: fallen.id, x: 0, z: 0 };
  chat.event(stage, context, death);
  stage.time = 2;
  chat.tick(stage, context);
  expect(shown.map(({ id }) => id)).toEqual([fallen.id]);

  const friend = hero({ x: 3 });
  chat.event(stage, context, death);
  stage.time = 4;
  chat.tick(stage, context);
  expect(shown.at(-1)).toMatchObject({ id: friend.id, forced: true });

  const { length } = shown;
  chat.event(stage, context, death);
  choose('chat', 'off');
  // The mourner's answer was due at 4 + 1.5 = 5.5, so at 9 it is 3.5 late and gets dropped.
  // Switching chat off also keeps the idle remark, due since 8, from adding a bubble; the one
  // extra line is the last words of the fallen.
  stage.time = 9;
  chat.tick(stage, context);
  expect(shown).toHaveLength(length + 1);
});
