import { Scene, type Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import type { EffectsEngine } from './engine';
import { LootDrops } from './loot';

vi.mock('./blows', () => ({ ring: () => {} }));

/** The same luck every time: the spoils take hold of chance while they load. */
const luck = vi.hoisted(() => {
  const state = { seed: 0 };
  Math.random = () => (state.seed = (state.seed * 997.13 + 0.31) % 1);
  return state;
});

const sounds: string[] = [];
const nothing = (): void => {};
const fx = { dust: nothing, sparkle: nothing, burst: nothing, text: nothing };

/** Hero 7 stands at 3, 0; nobody else is there. */
function ground(): LootDrops {
  const hero = (id: number, out: Vector3): boolean => {
    out.set(3, 0.9, 0);
    return id === 7;
  };
  const host = { fx: fx as unknown as EffectsEngine, hero, sfx: (cue: string) => sounds.push(cue), shake: nothing };
  return new LootDrops(new Scene(), host);
}

/** Lets time pass; answers the most that lay about at once. */
function pass(loot: LootDrops, seconds: number): number {
  let most = 0;
  for (let t = 0; t < seconds; t += 1 / 30) {
    loot.update(1 / 30);
    most = Math.max(most, loot.count);
  }
  return most;
}

beforeEach(() => {
  sounds.length = 0;
  luck.seed = 0.13;
});

test('all that a boss leaves reaches its hero, and the empty chests go', () => {
  const loot = ground();
  loot.bossChests(0, 0, 0, 4, 4, 5, 20, [7], 1, 0, 4);
  expect(loot.count).toBe(4);
  // Twenty coins, five prizes and their containers, some of them in turn.
  expect(pass(loot, 6)).toBeGreaterThan(20);
  pass(loot, 14);
  expect(loot.count).toBe(0);
  expect(sounds).toContain('level');
});

test('one chest alone holds everything', () => {
  const loot = ground();
  loot.bossChests(0, 0, 0, 3, 1, 3, 11, [7], 1, 0, 4);
  pass(loot, 2.7);
  expect(loot.count).toBe(1 + 3 + 11);
});

test('without heroes the chests are empty', () => {
  const loot = ground();
  loot.bossChests(0, 0, 0, 3, 3, 3, 30, [], 1, 0, 4);
  expect(pass(loot, 20)).toBe(3);
  expect(loot.count).toBe(0);
});

test('too many things push out the least missed, chests last', () => {
  const loot = ground();
  loot.drop('chest', 3, 0, 0, 0, -1);
  for (let i = 0; i < 40; i++) loot.drop('gem', 1, 0, 0, 0, -1);
  expect(loot.count).toBe(32);
  pass(loot, 7);
  // Gems have gone by now; the chest still stands.
  expect(loot.count).toBe(1);
});

test('clearing also forgets what was still to fall', () => {
  const loot = ground();
  loot.bossChests(0, 0, 0, 4, 6, 6, 30, [7], 1, 0, 4, 1.2);
  loot.clear();
  expect(pass(loot, 3)).toBe(0);
});
