/*
 * Measures what different visits do to the night that follows them. Each lord's city lives through
 * one day and one night, and is then frozen as text, from which each visit starts with a copy of
 * its own. A visit is called once a minute for each city while the game ticks on; after it the
 * forecast is noted, the night is credited, and the results are averaged over the lords into a
 * table.
 */
import { MINUTE_S } from '../../src/core/spans';
import { citiesOf } from '../../src/core/state/city';
import { backToTown } from '../../src/core/state/hero';
import type { City } from '../../src/core/types/city';
import { NIGHT_S, usualAbsence } from '../../src/game/heroes/scouts';
import { loadCity } from '../../src/game/saves/migrate';
import { wholeTrial } from '../../src/game/step/alone';
import { awayEarnings } from '../../src/game/step/away';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { creditAbsence } from '../../src/net/ticks';
import { table } from './chronicle';
import { liveThrough, TICKS_A_MINUTE } from './life';

/**
 * Whether a night is worth what the city is worth, however its lord has played before: `npm run play -- nights [lords]`. After a
 * day of a sensible lord and a night, copies of his city live through different visits, and are left for another night.
 */

/** So long before he leaves his page has tried for the last time how the city lives without him. */
const TRIED_MINUTES = 4;
const SQUADS = 16;
const SQUADS_HOME = 27;
/**
 * Written into the heroes who are sent out; by it they are found again when they are due home.
 */
const RAID = 7;

/**
 * Called before the first tick of each minute, counted from 0, so a visit of 30 minutes sees 0 to
 * 29.
 */
type Visit = (city: City, minute: number) => void;

/** Both squads leave at once, and are back at that minute. */
const squads =
  (home = Number.POSITIVE_INFINITY): Visit =>
  ({ heroes }, minute) => {
    // Sorted as a copy, so that the city's own order of heroes stays as it is.
    const best = [...heroes].sort((a, b) => b.level - a.level).slice(0, SQUADS);
    if (minute === 0) for (const hero of best) Object.assign(hero, { state: 'away', raid: RAID, zone: -1, target: -1 });
    // Without a minute of return this is infinite and never matches, so the squads are still out
    // when the night begins.
    if (minute !== home) return;
    for (const hero of heroes) {
      if (hero.raid !== RAID) continue;
      hero.raid = undefined;
      backToTown(hero);
    }
  };

/** For the last ten minutes of half an hour. */
const late =
  (begin: (city: City, until: number) => void): Visit =>
  (city, minute) => {
    // The end is fixed in the city's own time: begun at minute 20, it lasts until about minute 30,
    // when he leaves.
    if (minute === 20) begin(city, city.time + 10 * MINUTE_S);
  };
/**
 * On from minute 0 to 28 and off at 29. The trial at minute 26 still sees the change, but the
 * night begins without it.
 */
const untilLast =
  (change: (city: City, on: boolean) => void): Visit =>
  (city, minute) =>
    change(city, minute < 29);

/**
 * A visit must last at least TRIED_MINUTES, or its trial never comes.
 */
const VISITS: readonly (readonly [name: string, minutes: number, visit: Visit])[] = [
  ['half an hour', 30, () => {}],
  ['15 minutes', 15, () => {}],
  ['5 minutes', 5, () => {}],
  ['squads out for 27 of 30', 30, squads(SQUADS_HOME)],
  ['5 minutes, squads still out', 5, squads()],
  ['a call to the wall', 30, late((city, until) => void (city.muster = until))],
  ['drums', 30, late((city, until) => void (city.buffs = { drum: until }))],
  ['a festival', 30, late((city, until) => void (city.edicts.festival = { until, readyAt: 0 }))],
  ['taxes of 50% until he leaves', 30, untilLast((city, on) => void (city.taxRate = on ? 0.5 : 0.1))],
  ['double prices until he leaves', 30, untilLast((city, on) => void (city.priceMul = on ? 2 : 1))],
];

/**
 * The gold that was forecast, the gold that the night really brought and the levels gained, each
 * summed over the cities.
 */
interface Night {
  readonly told: number;
  readonly gold: number;
  readonly levels: number;
}

function nightAfter(root: City, minutes: number, visit: Visit): Night {
  setEffects(false);
  for (let i = 0; i < minutes * TICKS_A_MINUTE; i++) {
    const minute = i / TICKS_A_MINUTE;
    if (Number.isInteger(minute)) for (const city of citiesOf(root)) visit(city, minute);
    // For 30 minutes this is minute 26: squads due at 27 are still away, and what began at 20 is
    // in force. The visit has already acted on this minute.
    if (minute === minutes - TRIED_MINUTES) wholeTrial(root);
    gameTick(root, i);
  }
  // Taken before the night is credited, since that changes the cities from which the forecast is
  // made.
  const told = citiesOf(root).reduce((sum, city) => sum + usualAbsence(city) * awayEarnings(city).gold, 0);
  const { cities } = creditAbsence(root, NIGHT_S);
  const sum = (of: (city: (typeof cities)[number]) => number): number =>
    cities.reduce((all, city) => all + of(city), 0);
  return { told, gold: sum(({ earned = 0 }) => earned), levels: sum(({ levels }) => levels) };
}

export function play([lords = '3']: readonly string[] = []): void {
  const rows = VISITS.map(([name]) => ({ name, nights: [] as Night[] }));
  for (let lord = 0; lord < Number(lords); lord++) {
    // Each lord gets a seed of his own: 7, 23, 39 and so on, the same ones at each run.
    liveThrough(1, 7 + 16 * lord, {
      day(root) {
        wholeTrial(root);
        creditAbsence(root, NIGHT_S);
        // Kept as text, so that what one visit does to its copy can't reach the next.
        const morning = JSON.stringify(root);
        VISITS.forEach(([name, minutes, visit], i) => {
          const copy = loadCity(JSON.parse(morning));
          if (copy) rows[i]?.nights.push(nightAfter(copy, minutes, visit));
          console.error(`  lord ${lord + 1}, ${name}`);
        });
      },
    });
  }
  // With no nights at all this gives NaN.
  const mean = (nights: readonly Night[], of: (night: Night) => number): number =>
    nights.reduce((sum, night) => sum + of(night), 0) / nights.length;
  // The first columns are means over the lords; those named after a lord hold his night's gold
  // alone, which shows how far the mean can be relied on.
  table(
    [
      'his visit',
      'told',
      'gold of the night',
      'levels',
      ...Array.from({ length: Number(lords) }, (_, i) => `lord ${i + 1}`),
    ],
    rows.map(({ name, nights }) => [
      name,
      mean(nights, ({ told }) => told),
      mean(nights, ({ gold }) => gold),
      mean(nights, ({ levels }) => levels),
      ...nights.map(({ gold }) => gold),
    ]),
  );
}
