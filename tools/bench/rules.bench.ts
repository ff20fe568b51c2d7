/*
 * Builds cities of 10, 20, 40 and 80 heroes and times their ticks, then times a long catch-up, a
 * field battle, a cube round and the loading and writing of a save. `bench` does this in a fixed
 * sequence and returns the rows together at the end. `time` makes an input before it reads the
 * clock, and the median of its runs becomes the figure. The catch-up and the serialising get a
 * city of their own for each run, while the battle and the cube round reuse one object.
 */
import { HOUR_S } from '../../src/core/spans';
import type { FieldFighter } from '../../src/core/types/battle';
import type { City } from '../../src/core/types/city';
import { resolveField } from '../../src/game/battles/resolve';
import { cubeRound } from '../../src/game/cube/resolve';
import type { CubeHeroInput } from '../../src/game/cube/tower';
import { loadCity } from '../../src/game/saves/migrate';
import { catchUp } from '../../src/game/step/away';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { grownCity, zonesFilled } from './growncity';
import type { Row } from './row';

/** What the rules cost in a grown city. Medians of short runs, so that a busy machine doesn't spoil the figures. */

function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  // The run counts used here are odd, so 21 values give the one at index 10. An even count would
  // give the upper of the two middle ones, and an empty list gives 0.
  return sorted[Math.floor(sorted.length / 2)] ?? 0;
}

/** Milliseconds of one call; `prepare` isn't counted. */
function time<T>(runs: number, prepare: () => T, run: (input: T) => unknown): number {
  const taken: number[] = [];
  for (let i = 0; i < runs; i++) {
    const input = prepare();
    const start = performance.now();
    // The result is neither kept nor awaited, so `run` has to do its work synchronously to be
    // measured in full.
    run(input);
    taken.push(performance.now() - start);
  }
  return median(taken);
}

/** A quarter of a minute of play in one run, three minutes in all. */
const TICKS = 300;
const TICK_RUNS = 21;

/**
 * The same city and one running tick number go through all batches. The first batch is not
 * measured, which keeps warming up out of the median; the 21 measured ones then cover ticks 300 to
 * 6599.
 */
function tickCost(city: City): number {
  let n = 0;
  const run = () => {
    for (let i = 0; i < TICKS; i++) gameTick(city, n++);
  };
  run();
  // From milliseconds a batch to microseconds a tick: 6 ms for 300 ticks is 20 µs.
  return (time(TICK_RUNS, () => null, run) * 1000) / TICKS;
}

const CLASSES = ['warrior', 'tank', 'ranger', 'mage', 'rogue', 'priest', 'bard', 'shaman', 'golem', 'cyborg'];
/**
 * Levels run from 60 to 79, and `from` shifts them so that two armies differ: fighter 5 has level
 * 75 with 0 and 78 with 3.
 */
const army = (n: number, from: number): FieldFighter[] =>
  Array.from({ length: n }, (_, i) => {
    const level = 60 + ((i * 7 + from) % 20);
    const cls = CLASSES[i % CLASSES.length] ?? 'warrior';
    return {
      name: `${cls} ${i}`,
      cls,
      level,
      hp: 900 * level,
      atk: 60 * level,
      cd: 1,
      ...(i % 10 ? {} : { ko: 1, mk: 2 }),
    };
  });

/**
 * Ids don't repeat across teams: team 0 has 1 to 5, team 2 has 11 to 15.
 */
const cubeCrew = (team: number): CubeHeroInput[] =>
  Array.from({ length: 5 }, (_, i) => ({ id: team * 5 + i + 1, r: 1 + i / 5, w: 2, tr: i % 5, rg: i % 2 ? 1 : 0 }));
const cubeTeams = Array.from({ length: 8 }, (_, id) => {
  return { id: id + 1, fl: 14, pr: 0.4, base: 1, m: [80, 60, 30, 10, 4], dep: 5, sh: id % 3, h: cubeCrew(id) };
});

export function bench(): Row[] {
  setEffects(false);
  const rows: Row[] = [];
  const ticks = new Map<number, number>();
  for (const heroes of [10, 20, 40, 80]) {
    const city = grownCity(heroes);
    // Read before the ticks, so that the name tells how full the city was when the measuring
    // began.
    const filled = Math.round(100 * zonesFilled(city));
    const value = tickCost(city);
    ticks.set(heroes, value);
    const name = `tick, ${heroes} heroes (zones ${filled}% full)`;
    rows.push(heroes === 40 ? { name, value, unit: 'µs', goal: 50 } : { name, value, unit: 'µs' });
  }
  // Four times the heroes may cost five times as much: with 20 µs at 20 heroes, 80 may take 100
  // µs.
  const growth = (ticks.get(80) ?? 0) / (ticks.get(20) ?? 1);
  rows.push({ name: 'growth from 20 to 80 heroes', value: growth, unit: 'times', goal: 5 });

  const city = grownCity(40);
  const text = JSON.stringify(city);
  // Each call parses the text anew, so no run sees what an earlier one did to its city.
  const copy = (): City => loadCity(JSON.parse(text)) ?? city;
  const away = 12 * HOUR_S;
  rows.push({
    name: '12-hour catch-up',
    value: time(15, copy, (root) => catchUp(root, away, away, false)),
    unit: 'ms',
    goal: 20,
  });
  const battle = { v: 4, seed: 77, a: { f: army(50, 0), tac: 'charge' }, b: { f: army(50, 3), tac: 'wall' } };
  rows.push({ name: 'field battle, 50 against 50', value: time(15, () => battle, resolveField), unit: 'ms', goal: 10 });
  const night = { i: 41, foc: -1, ward: 2, t: cubeTeams };
  rows.push({
    name: 'Cube Realm round, 8 teams',
    value: time(
      51,
      () => night,
      (input) => cubeRound(input, 7),
    ),
    unit: 'ms',
  });
  // Parsing happens in `prepare`, so that only `loadCity` is timed.
  rows.push({ name: 'save: validate', value: time(15, () => JSON.parse(text), loadCity), unit: 'ms' });
  rows.push({ name: 'save: serialise', value: time(15, copy, (root) => JSON.stringify(root)), unit: 'ms' });
  rows.push({ name: 'save: size', value: text.length / 1024, unit: 'KiB' });
  return rows;
}
