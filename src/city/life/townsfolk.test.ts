/*
 * Runs the people of a made-up city through simulated time and checks head counts and bookkeeping,
 * not pictures. A helper builds the city, switches the people on and returns a function that moves
 * them on in small equal steps, by day unless told otherwise. The people get a seeded random
 * source, and the spans of time are long enough for walks, waits and acts to run their course.
 */
import { MeshLambertMaterial, Scene } from 'three';
import { expect, test, vi } from 'vitest';
import { mulberry32 } from '../../core/rand';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Person } from './folk';
import { TownsFolk } from './townsfolk';

vi.mock('../../settings/gfx', () => ({ quality: () => ({ ultra: false }), onQualityChange: () => undefined }));

const DAY = 1;
const NIGHT = 0.1;

/** A city with so many buildings, its people in the streets. */
function town(buildings: number, seed = 1): { city: City; folk: TownsFolk; live: (s: number, day?: number) => void } {
  const city = newCity(7);
  // With three buildings, plot 0 is the hall, plots 1 to 3 are inns of level 1 and the rest stay
  // empty.
  city.plots.forEach((plot, i) => {
    plot.type = i === 0 ? 'townhall' : i <= buildings ? 'inn' : null;
    plot.level = plot.type ? 1 : 0;
  });
  const folk = new TownsFolk(new Scene(), new MeshLambertMaterial(), mulberry32(seed));
  folk.trees = [
    [20, 5],
    [-14, 16],
  ];
  folk.setEnabled(true);
  const live = (seconds: number, day = DAY): void => {
    // One second is 20 updates, so live(0.2) makes 4 of them and live(60) makes 1200.
    for (let i = 0; i < seconds * 20; i++) folk.update(city, 0.05, day, 0);
  };
  return { city, folk, live };
}

const out = (group: readonly Person[]): number => group.filter(({ home }) => !home).length;

test.each([
  ['no building', 0, 4, 0],
  ['three buildings', 3, 7, 2],
  ['a large city', 15, 14, 2],
])('with %s, as many walk by day and by night as there should be', (_, buildings, byDay, byNight) => {
  // The day's limit is 4 plus the buildings, but no more than the 14 walkers there are: 0 gives 4,
  // 3 gives 7, and 15 would give 19 but stops at 14. At night the limit is 2.
  const { folk, live } = town(buildings);
  live(60);
  expect(out(folk.folk)).toBe(byDay);
  live(600, NIGHT);
  // Without a door to go home to, people stay out.
  expect(out(folk.folk)).toBe(byNight || byDay);
  expect(out(folk.workers)).toBe(0);
});

test('in a long day people sit, talk and work, and every seat and group is given back', () => {
  const { folk, live } = town(12);
  folk.murals = () => [{ x: 51, z: 5, tx: 53, tz: 5 }];
  const seen = new Set<string>();
  let talked = 0;
  for (let minute = 0; minute < 600; minute++) {
    live(1);
    for (const { act } of [...folk.folk, ...folk.workers]) if (act?.ph === 'do') seen.add(act.k);
    for (const seat of folk.seats) {
      // A taken seat and its sitter must point at each other, or the seat would stay blocked after
      // the sitter has left.
      expect(seat.who === null || seat.who.act?.seat === seat).toBe(true);
      if (seat.talk.m.length === 2) talked++;
    }
    for (const talk of folk.talks) expect(talk.m.every(({ act }) => act?.talk === talk)).toBe(true);
    expect(folk.talks.length).toBeLessThanOrEqual(3);
  }
  expect([...seen].sort()).toEqual(['chat', 'look', 'sit', 'sweep', 'water']);
  expect(talked).toBeGreaterThan(0);

  folk.setEnabled(false);
  expect([out(folk.folk), folk.talks.length, folk.crowd.visible, folk.near(0, 0, 60)]).toEqual([0, 0, false, false]);
  expect(folk.seats.every(({ who, talk }) => !who && talk.m.length === 0)).toBe(true);
  folk.setEnabled(true);
  live(30);
  expect(out(folk.folk)).toBeGreaterThan(4);
});

test('travellers walk about while the Caravanserai has guests', () => {
  const { city, folk, live } = town(6);
  city.guests = { list: [1, 2, 3].map((id) => ({ id, end: 99 })), timer: 0, next: 0, total: 0, spent: 0 };
  live(5);
  expect(out(folk.guests)).toBe(0);
  // The plot was an inn of level 1 and keeps that level; a motel of level 0 would send nobody out.
  Object.assign(city.plots[4] ?? {}, { type: 'motel' });
  live(5);
  expect(out(folk.guests)).toBe(3);
  city.guests.list.length = 1;
  live(300);
  expect(out(folk.guests)).toBe(1);
});

test('nobody walks through the castle', () => {
  const { folk, live } = town(12, 5);
  let nearest = 99;
  // 2000 rounds of 0.2 seconds make 400 seconds, looked at after every fourth update.
  for (let i = 0; i < 2000; i++) {
    live(0.2);
    for (const who of [...folk.folk, folk.collector])
      if (!who.home) nearest = Math.min(nearest, Math.hypot(who.x, who.z));
  }
  expect(nearest).toBeGreaterThan(4.4);
});

test('a festival draws the people to its fire, also by night, and lets them go again', () => {
  const { folk, live } = town(12);
  live(60);
  folk.festive = true;
  live(60, NIGHT);
  const dancers = folk.folk.filter(({ act }) => act?.k === 'dance');
  expect(dancers.length).toBeGreaterThan(5);
  // As many different slots as dancers means that no two dance on the same spot.
  expect(new Set(dancers.map(({ act }) => act?.slot)).size).toBe(dancers.length);
  folk.festive = false;
  live(5, NIGHT);
  expect(folk.folk.some(({ act }) => act?.k === 'dance')).toBe(false);
});
