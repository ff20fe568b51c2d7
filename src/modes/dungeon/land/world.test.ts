/*
 * Builds real worlds with `createWorld` and asks them what the game would ask: where one can walk,
 * what is wet, what the weather and events do. Most tests lay just the pieces they need on a small
 * bare map. Time passes only through `world.update`, so the tests step it by hand and need no
 * timers.
 */
import { Scene } from 'three';
import { expect, it } from 'vitest';
import { DUNGEON_MOBS, DUNGEONS } from '../../../core/tables/dungeons';
import { DUNGEON_MAPS } from './atlas';
import type { MapDefinition } from './def';
import { createWorld } from './scene';
import type { DungeonWorld } from './world';

/**
 * Reaches from -20 to 20 on both axes.
 */
const bare: MapDefinition = { size: [40, 40], seed: 4 };
const build = (def: MapDefinition) => createWorld({ ...bare, ...def }, { step: 2, margin: 4 });

/** How far something solid pushes a walker aside. */
function pushed(world: DungeonWorld, x: number, z: number): number {
  // A point that is free comes back unchanged and gives 0; one beyond the border counts as pushed
  // too.
  const [px, pz] = world.resolve(x, z);
  return Math.hypot(px - x, pz - z);
}

it.each(Object.values(DUNGEONS))('$name: heroes reach every camp of its land on dry ground', async (dungeon) => {
  const def = DUNGEON_MAPS[dungeon.map];
  if (!def) throw new Error(`no land ${dungeon.map}`);
  const world = await createWorld(def, { step: 2 });
  // Collected instead of failing at the first, so that one run names each bad point.
  const stuck: string[] = [];
  for (const { name, via, x, z } of dungeon.rooms) {
    for (const [px, pz] of [...via, [x, z] as const]) {
      // A nudge of up to 1.5 is accepted, as a walker still gets by.
      if (world.isWater(px, pz) || pushed(world, px, pz) > 1.5) stuck.push(`${name} at ${px}, ${pz}`);
    }
  }
  expect(stuck).toEqual([]);
  expect(world.camps.filter(({ type }) => !(type in DUNGEON_MOBS))).toEqual([]);
  expect(world.stats.meshes).toBeLessThan(250);
  // `items` holds placed and scattered objects together; what isn't placed by hand was scattered.
  const scattered = world.items.length - (def.objects?.length ?? 0);
  // A scatter's count is a wish, since some spots are refused: of 100, more than 60 must stand.
  expect(scattered).toBeGreaterThan((def.scatter ?? []).reduce((sum, { count }) => sum + count, 0) * 0.6);
});

it('builds the same land again, and ends when it is told to', async () => {
  const def: MapDefinition = {
    scatter: [{ types: ['mese', 'cimen'], count: 60, cluster: [3, 1], minDist: 1 }],
    clear: [[0, 0, 8]],
  };
  // Built side by side, so random state shared between two builds would show as a difference.
  const [first, second] = await Promise.all([build(def), build(def)]);
  expect(first.items).toEqual(second.items);
  expect(first.items.length).toBe(60);
  expect(Math.min(...first.items.map(({ x, z }) => Math.hypot(x, z)))).toBeGreaterThan(8);
  await expect(createWorld(bare, { signal: AbortSignal.abort() })).rejects.toThrow();
  await expect(build({ objects: [{ type: 'yok', at: [0, 0] }] })).rejects.toThrow('Bilinmeyen harita objesi: yok');
});

it('opens a fence where a path crosses, and lets bridges be walked', async () => {
  // The path runs along z and the stream along x; they cross at the origin, under the bridge. The
  // fence stands across the path at z = 10.
  const world = await build({
    ground: {
      paths: [
        {
          points: [
            [0, -20],
            [0, 20],
          ],
          width: 3,
        },
      ],
    },
    water: [
      {
        type: 'dere',
        points: [
          [-20, 0],
          [20, 0],
        ],
        width: 4,
      },
    ],
    objects: [{ type: 'kopru', at: [0, 0], rot: Math.PI / 2, scale: 1 }],
    lines: [
      {
        type: 'cit',
        points: [
          [-10, 10],
          [10, 10],
        ],
      },
    ],
  });
  // The deck counts as dry, while the stream beside it at x = 8 stays wet.
  expect([world.isWater(0, 0), world.isWater(8, 0)]).toEqual([false, true]);
  expect(world.heightAt(0, 0)).toBeGreaterThan(0.3);
  expect([world.blocked(0, 10), world.blocked(6, 10)]).toEqual([false, true]);
  expect(pushed(world, 6, 10.1)).toBeGreaterThan(0.3);
  // The half size of 20 less the radius of 1 leaves 19, with the signs kept.
  expect(world.resolve(99, -99, 1)).toEqual([19, -19]);
});

it('lets a surge run down a dry channel, and fills it again while it drains', async () => {
  const world = await build({
    liquid: 'lav',
    water: [
      {
        type: 'dere',
        id: 'yatak',
        surge: true,
        points: [
          [0, -15],
          [0, 15],
        ],
        width: 4,
      },
    ],
  });
  // The channel starts at z = -15, so these two points lie 5 and 25 metres along it.
  const wade = () => [-10, 10].map((z) => world.liquidAt(0, z));
  const wait = (seconds: number) => {
    for (let t = 0; t < seconds; t += 0.25) world.update(0.25);
  };
  expect(world.surge('yok')).toBeNull();
  expect(wade()).toEqual([null, null]);
  // 30 metres at 10 a second take 3 seconds to fill, 2 to hold and 3 to drain: 8.
  expect(world.surge('yatak', { speed: 10, hold: 2 })).toMatchObject({ length: 30, width: 4, duration: 8 });
  // The front is 10 metres along: past the first point, short of the second.
  wait(1);
  expect(wade()).toEqual(['lav', null]);
  wait(3);
  expect(wade()).toEqual(['lav', 'lav']);
  // At 6.5 seconds the tail, which set off at 5, is 15 metres along, between the two points.
  wait(2.5);
  expect(wade()).toEqual([null, 'lav']);
  // Started again by its index while it drains: the dry part is wet at once, before any time
  // passes.
  world.surge(0, { speed: 10, hold: 2 });
  expect(wade()).toEqual(['lav', 'lav']);
  wait(7);
  expect(wade()).toEqual([null, null]);
});

it('changes hour, weather and gloom', async () => {
  const world = await build({ atmospheres: { gece: { fog: 0x010203, motes: { size: 3 } } }, weather: { kind: 'kar' } });
  const scene = new Scene();
  // The map gives only the size of the motes; `blink` must survive from the hour's own record.
  expect(world.setAtmosphere('gece', scene)).toMatchObject({ fog: 0x010203, motes: { size: 3, blink: 1 } });
  expect(scene.fog?.color.getHex()).toBe(0x010203);
  world.update(1);
  world.setWeather('yagmur', 0.8, 1);
  world.update(0.25);
  // Snow stood at 0.5 and loses 0.25 at a fade of 1 second; rain has to wait until it is gone.
  expect([world.weather.kind, world.weather.amount]).toEqual(['kar', 0.25]);
  world.update(0.5);
  world.update(2);
  expect([world.weather.kind, world.weather.amount]).toEqual(['yagmur', 0.8]);
  expect(() => world.setWeather('sis' as 'kar')).toThrow('Bilinmeyen hava: sis');
  expect(world.weather.kind).toBe('yagmur');
});

it('tells its listeners of an event, whose weather comes and goes', async () => {
  const world = await build({ events: [{ type: 'firtina', first: 60 }] });
  const heard: string[] = [];
  const leave = world.on(({ what, type }) => heard.push(`${what} ${type}`));
  const wait = (seconds: number): void => {
    for (let t = 0; t < seconds; t += 0.5) world.update(0.5);
  };
  // This map has no `sel`, so there is nothing to start.
  expect([world.triggerEvent('sel'), world.triggerEvent('firtina')]).toEqual([false, true]);
  wait(10);
  expect([world.weather.kind, world.weather.amount]).toEqual(['yagmur', 1]);
  wait(15);
  expect([heard[0], heard.at(-1), world.weather.amount]).toEqual(['start firtina', 'end firtina', 0]);
  // Without a pause of its own it comes by itself just once.
  wait(120);
  // One start was triggered above, the other came by itself.
  expect(heard.filter((one) => one.startsWith('start')).length).toBe(2);
  leave();
  world.triggerEvent('firtina');
  expect(heard.filter((one) => one.startsWith('start')).length).toBe(2);
});
