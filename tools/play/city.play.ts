import type { City } from '../../src/core/types/city';
import { big, type Chronicle, closeDay, look, note, openChronicle, printChronicle, watchDeaths } from './chronicle';
import { liveThrough } from './life';
import { firstWrong } from './vigil';

/** A new city under a sensible lord, and how it went: `npm run play -- city [days] [seed]`. */

/** A month takes a while; on the side it says how far it is, and how large the record has grown. */
function tellProgress(root: City, day: number, seconds: number): void {
  const size = big(JSON.stringify(root).length);
  const heroes = root.heroes.length + (root.realm?.heroes.length ?? 0);
  const gold = big(root.treasury + (root.realm?.treasury ?? 0));
  console.error(
    `  day ${day}: ${heroes} heroes, ${gold} gold, a record of ${size} bytes, after ${seconds.toFixed(0)} s`,
  );
}

export function play([days = '3', seed = '7']: readonly string[] = []): void {
  const chronicles = new Map<City, Chronicle>();
  const chronicleOf = (city: City): Chronicle => {
    const chronicle = chronicles.get(city) ?? openChronicle(city);
    chronicles.set(city, chronicle);
    return chronicle;
  };
  const citiesOf = (root: City): City[] => (root.realm ? [root, root.realm] : [root]);
  let played = 0;
  const began = performance.now();
  const minutes = liveThrough(Number(days), Number(seed), {
    order: (order, city) => note(chronicleOf(city), order, played),
    tick: (root) => {
      watchDeaths(chronicleOf(root));
      if (root.realm) watchDeaths(chronicleOf(root.realm));
    },
    look: (root, minute, day) => {
      played = minute;
      for (const city of citiesOf(root)) look(chronicleOf(city), minute, day);
    },
    day: (root, day) => {
      for (const city of citiesOf(root)) closeDay(chronicleOf(city), day);
      const wrong = firstWrong(root);
      if (wrong) throw new Error(`On day ${day}, ${wrong}.`);
      tellProgress(root, day, (performance.now() - began) / 1000);
    },
  });
  for (const chronicle of chronicles.values()) printChronicle(chronicle);
  const seconds = ((performance.now() - began) / 1000).toFixed(0);
  console.log(`\n  ${days} days with seed ${seed}: ${minutes.toFixed(0)} minutes of play, worked out in ${seconds} s`);
}
