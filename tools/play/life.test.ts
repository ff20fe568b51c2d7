/*
 * Runs two copies of a city side by side, one played straight through and one that is regularly
 * turned into JSON and loaded again. Both generators hand over the city's text minute by minute,
 * so the comparison stops at the first minute that differs and shows the text around it.
 */
import { describe, expect, it } from 'vitest';
import { newCity } from '../../src/core/state/newcity';
import type { City } from '../../src/core/types/city';
import { loadCity } from '../../src/game/saves/migrate';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { creditAbsence } from '../../src/net/ticks';
import { govern } from './lord';
import { cityPair } from './pair';

const TICKS_A_MINUTE = 1200;
const LOOK_TICKS = 200;

/** The city's text after every minute under a busy lord, who is away once; saved and loaded every so many ticks. */
function* minutes(start: City, count: number, saveEvery: number): Generator<string> {
  let root = start;
  for (let i = 1; i <= count * TICKS_A_MINUTE; i++) {
    // Ticks count from 1, so with an infinite interval the remainder is the tick itself and no
    // save takes place.
    if (i % saveEvery === 0) {
      const loaded = loadCity(JSON.parse(JSON.stringify(root)));
      if (!loaded) throw new Error('the save was refused');
      root = loaded;
    }
    // For 20 minutes the absence falls on tick 12000, for 6 on tick 3600.
    if (i === Math.floor(count / 2) * TICKS_A_MINUTE) creditAbsence(root, 10_000);
    setEffects(false);
    if (i % LOOK_TICKS === 0) govern(root, () => {});
    gameTick(root, i);
    if (i % TICKS_A_MINUTE === 0) yield JSON.stringify(root);
  }
}

describe('the same city under the same lord', () => {
  it.each([
    ['new', 20, () => newCity(11)],
    ['grown, with a New Realm', 6, () => cityPair('coast')],
  ])('goes the same way when it is saved and loaded on the way: %s', (_, count, make) => {
    // Each run makes its own city, because the ticks change it in place.
    const straight = minutes(make(), count, Number.POSITIVE_INFINITY);
    // A prime number of ticks: the loads fall on every phase of what happens by turns.
    const reloaded = minutes(make(), count, 1009);
    let minute = 0;
    for (const text of straight) {
      const other = reloaded.next().value ?? '';
      minute++;
      if (text === other) continue;
      const at = [...text].findIndex((char, i) => char !== other[i]);
      expect.fail(`Minute ${minute}: …${text.slice(at - 80, at + 40)}… became …${other.slice(at - 20, at + 40)}…`);
    }
    // Had the first run yielded nothing, the loop would have passed without comparing.
    expect(minute).toBe(count);
  });
});
