import { describe, expect, it } from 'vitest';
import { mulberry32 } from '../../../core/rand';
import type { MapDefinition } from './def';
import { type MapEventMessage, MapEventScheduler } from './events';
import { makeField } from './field';
import type { Anchor } from './place';
import type { DungeonWorld } from './world';

const MAP: MapDefinition = {
  size: [80, 80],
  water: [
    {
      type: 'dere',
      id: 'orta',
      surge: true,
      points: [
        [0, -40],
        [0, 0],
        [0, 40],
      ],
    },
    { type: 'golet', at: [24, 20], r: 5 },
  ],
  ground: { zones: [{ at: [-20, 20], r: 9, style: 'buz' }] },
};
/**
 * Both share one name, so `anchor('agiz')` finds only the first; the second is reached through the
 * `anchors` list.
 */
const VENTS: readonly Anchor[] = [
  { name: 'agiz', type: 'gazBacasi', x: 6, y: 1, z: 8 },
  { name: 'agiz', type: 'fumarol', x: -9, y: 1, z: 5 },
];
const LANES = [{ from: [-30, 0], to: [30, 0], width: 5 }] as const;

/** A world as far as events know it, and what is done to it. */
function land(events: MapDefinition['events'], anchors = VENTS) {
  const done: string[] = [];
  const heard: MapEventMessage[] = [];
  const world = {
    def: { ...MAP, events },
    field: makeField(MAP),
    anchors,
    liquid: 'su',
    eventTargets: null,
    random: mulberry32(4),
    anchor: (name: string) => anchors.find((anchor) => anchor.name === name) ?? null,
    setWeather: (kind: string | null) => done.push(`weather ${kind}`),
    setGloom: (level: number) => done.push(`gloom ${level}`),
    surge: (id: string) => ({ id, path: [], length: 80, width: 3, speed: 5, duration: 30 }),
  };
  const run = new MapEventScheduler(world as unknown as DungeonWorld);
  run.on((message) => heard.push(message));
  // Quarter seconds add up exactly in binary, so `pass(40)` is 160 updates without drift.
  const pass = (seconds: number): void => {
    for (let t = 0; t < seconds; t += 0.25) run.update(0.25, { x: 0, z: 0 });
  };
  // The flatMap drops all but the `fx` messages and narrows their type at the same time.
  return { run, heard, done, pass, blows: () => heard.flatMap((one) => (one.what === 'fx' ? one : [])) };
}

describe('the events of a map', () => {
  // Type, effect of its blows, fewest and most of them.
  it.each([
    ['patlama', 'volkanPatlamasi', 1, 1],
    ['atesYagmuru', 'atesTopu', 5, 8],
    ['lavAkisi', 'akinti', 1, 1],
    ['puskurme', 'lavPuskurmesi', 2, 2],
    ['sel', 'akinti', 1, 1],
    ['gayzer', 'gayzer', 2, 2],
    ['dalga', 'dalga', 1, 1],
    ['firtina', 'saganakSimsek', 5, 11],
    ['cig', 'cig', 1, 1],
    ['sarkit', 'buzSarkiti', 4, 6],
    ['buzCatlagi', 'buzCatlagi', 1, 3],
    ['tipi', 'karFirtinasi', 3, 6],
    ['gocuk', 'kayaDusmesi', 4, 6],
    ['sarkitYagmuru', 'tasSarkit', 5, 8],
    ['gazSizintisi', 'zehirBulutu', 1, 1],
    ['yarasaAkini', 'yarasaSurusu', 1, 1],
    ['kuleAtesi', 'ayazGullesi', 4, 6],
    ['ejderGecisi', 'ayazNefesi', 1, 1],
  ])('%s strikes with %s and ends', (type, fx, least, most) => {
    const { run, heard, done, pass, blows } = land([{ type, lanes: LANES }]);
    // Without `every` the event doesn't start by itself, so it has to be called.
    expect(run.trigger(type)).toBe(true);
    pass(40);
    const struck = blows().filter((blow) => blow.fx === fx);
    expect(struck.length).toBeGreaterThanOrEqual(least);
    expect(struck.length).toBeLessThanOrEqual(most);
    for (const { opts, damage } of struck) {
      expect(damage).toBeGreaterThan(0);
      // A blow may carry either place, both or neither; whichever is there must have finite
      // numbers, which catches NaN from a failed calculation.
      for (const at of [opts.target, opts.position]) {
        if (at) expect(Object.values(at as object).every(Number.isFinite)).toBe(true);
      }
    }
    // The first message must be the start, and the end must come exactly once.
    expect([heard[0]?.what, heard.filter(({ what }) => what === 'end').length]).toEqual(['start', 1]);
    // Events that touch the sky must leave it as usual: their last two calls clear gloom and
    // weather, in either order. For the others the list is empty and there is nothing to check.
    if (done.length > 0) expect(done.slice(-2).sort()).toEqual(['gloom 0', 'weather null']);
  });

  it('come by themselves, but never two at once', () => {
    const { run, heard, pass } = land([
      { type: 'dalga', every: [20, 32], first: 3 },
      { type: 'sel', every: [20, 32], first: 4 },
    ]);
    const starts: number[] = [];
    run.on(({ what }) => what === 'start' && starts.push(heard.length));
    run.enabled = false;
    pass(10);
    expect(starts).toEqual([]);
    run.enabled = true;
    // Both first times, 3 and 4, went by during the ten seconds switched off, yet only one event
    // may start in this second.
    pass(1);
    expect(heard.filter(({ what }) => what === 'start').map(({ type }) => type)).toEqual(['dalga']);
    // The second gets its turn within ten more seconds; the first can't return yet, as its pause
    // is at least 20.
    pass(10);
    expect(heard.filter(({ what }) => what === 'start').map(({ type }) => type)).toEqual(['dalga', 'sel']);
  });

  it('are known by name', () => {
    // An unknown type throws while the scheduler is being set up, before any trigger or update.
    expect(() => land([{ type: 'deprem' }])).toThrow('deprem');
    // A known type that this map doesn't list is refused with false, not with an error.
    expect(land([]).run.trigger('sel')).toBe(false);
  });
});
