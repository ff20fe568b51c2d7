/*
 * Sends commands through dispatchCommand and checks both the answer and the changed city. Each
 * test starts with a new root city and a realm with three heroes and 1,000 gold. Within a test the
 * calls build on each other: awards already taken, a wave already fought or a night already lost
 * decide what the next call gives, so their order matters.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { nextRnightStart } from '../../core/tables/raidnight';
import type { City } from '../../core/types/city';
import { dispatchCommand } from '../orders/commands';
import { type BlackRaidResult, blackRaidWave } from './raidnight';

let root: City;
let realm: City;

beforeEach(() => {
  root = newCity(8);
  realm = newCity(9, 1);
  root.realm = realm;
  // Levels rise with the index, so heroes[2] is the strongest; the titan test relies on it.
  realm.heroes = [90, 95, 100].map((level) => newHero(realm, level, 'warrior', 'loyal'));
  realm.treasury = 1000;
});

const run = (name: string, ...args: unknown[]) => dispatchCommand(root, 1, name, args);

it('takes 24 new awards at a time, each once, and opens their chests', () => {
  const titles = Array.from({ length: 30 }, (_, i) => `title:season${i}_power_1`);
  const bad = ['title:Season_1', `title:${'a'.repeat(43)}`, 'gold:s1', 7, null];
  // The cut to 24 comes before the checks: 5 bad entries, the box and 18 titles fill it, and 19 of
  // them are new.
  expect(run('_season', 4, [...bad, 'box:s4_power_1', ...titles])).toBe(19);
  expect(root.daily?.inv?.chest).toBe(3);
  expect(run('_season', 4, [...titles.slice(0, 18), 'box:s4_power_1'])).toBe(0);
  expect(root.daily?.inv?.chest).toBe(3);
  // Of the first 24 titles 18 are known, so 6 are new; the last 6 of the 30 aren't reached.
  expect(run('_season', 4, titles)).toBe(6);
  // The oldest make room after many seasons.
  root.seasonAw = Array.from({ length: 400 }, (_, i) => `title:season${i}_war_1`);
  // The list is full at 400, so the new box pushes out an old title and the length stays, while
  // the chests go from 3 to 6.
  expect(run('_season', 5, ['box:s5_power_1'])).toBe(1);
  expect([root.daily?.inv?.chest, root.seasonAw.length]).toEqual([6, 400]);
});

it('hands titan gear to the strongest hero of the realm who can still use it', () => {
  const best = realm.heroes[2];
  if (!best) throw new Error('no hero');
  // The strongest is already at 10, so the piece goes to the hero of level 95.
  best.titan = 10;
  expect(run('_akce', 'titan')).toBeNull();
  expect(realm.heroes.map(({ titan }) => titan)).toEqual([undefined, 1, 10]);
  expect(run('_akce', 'banner')).toBeNull();
  expect(run('_akce', 'banner')).toContain('already own');
});

it('pays a nest’s spoils, and hurts only those who were there', () => {
  const [one, two] = realm.heroes;
  if (!one || !two) throw new Error('no heroes');
  // Both ids are sent below, but only this hero is on raid 5.
  one.raid = 5;
  run('_nestRep', 5, [one.id, two.id], 900, 12, 1, 'Nest', true);
  expect([one.hurt, two.hurt]).toEqual([900, undefined]);
  run('_nestPrize', 'Nest', 250, { scale: 2 }, 1, 0, 0, one.id, false);
  expect(realm).toMatchObject({ treasury: 1250, mats: { scale: 2 }, goods: { ley: 1 } });
});

describe('the Black Raid Night', () => {
  // Everything but wave, health, attack and week stays fixed, so the results can be repeated.
  const wave = (k: number, hp: number, atk: number, week = '2026-01-04') =>
    run('_rnight', k, hp, atk, 90, 5, [], 0, 0, week) as BlackRaidResult | null;

  it('brings the Black Bey in the last wave, and keeps the strength of each', () => {
    const last = blackRaidWave(20, 1e6, 1e4, 90);
    expect(last).toHaveLength(14);
    // Wave 20 has a strength of 1.6, and the leader holds 0.4 of it: 1,000,000 × 1.6 × 0.4 =
    // 640,000.
    expect(last[0]).toMatchObject({ level: 95, cleave: 2, hp: 640_000 });
    const health = (k: number) => blackRaidWave(k, 1e6, 1e4, 90).reduce((sum, { hp }) => sum + hp, 0);
    // Each raider's health is rounded, so the sum may be off a little; -2 allows a difference
    // below 50.
    expect(health(1)).toBeCloseTo(300_000, -2);
    expect(health(20)).toBeCloseTo(1_600_000, -2);
  });

  it('is over for a city once a wave broke through; each raider left takes his share of the rest', () => {
    const held = wave(1, 100, 10);
    expect(held).toMatchObject({ h: 1, g: 0, n: 5, x: 0 });
    expect(wave(1, 100, 10)).toBeNull();
    const fell = wave(2, 1e12, 1e12);
    expect(fell).toMatchObject({ h: 0, x: 3, n: 6 });
    let rest = 1000;
    // Same rounding, raider by raider, as in the plunder, with all 6 raiders still standing.
    for (let i = 0; i < 6; i++) rest -= Math.round(rest * 0.01);
    expect(realm.treasury).toBe(rest);
    expect(fell?.g).toBe(1000 - rest);
    expect(wave(3, 100, 10)).toBeNull();
    expect(wave(1, 100, 10, '2026-01-11')).toMatchObject({ h: 1 });
    // Three heroes fell in the fight, yet defending their own city doesn't kill them.
    expect(realm.heroes.every(({ state }) => state !== 'dead')).toBe(true);
  });

  it.each([
    ['2026-01-03T20:59:00Z', '2026-01-04T17:00:00Z'],
    ['2026-01-04T16:00:00Z', '2026-01-04T17:00:00Z'],
    ['2026-01-04T17:39:59Z', '2026-01-04T17:00:00Z'],
    ['2026-01-04T17:40:01Z', '2026-01-11T17:00:00Z'],
  ])('at %s the night is that of %s', (now, start) => {
    // A night still counts 39:59 after its start; a second past 40 minutes the next one is a week
    // later. toISOString writes milliseconds, so the expected text gets them too.
    expect(new Date(nextRnightStart(Date.parse(now))).toISOString()).toBe(start.replace('Z', '.000Z'));
  });
});
