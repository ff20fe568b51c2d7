import { newCity } from '../../src/core/city';
import type { City } from '../../src/core/types/city';
import { creditAbsence } from '../../src/net/ticks';
import { gameTick } from '../../src/rules/tick';
import { setEffects } from '../../src/sim/events';
import { calendarOrders } from '../../server/game/calendar';
import { dispatchCommand } from '../../src/rules/commands';
import { type Chronicle, closeDay, look, note, openChronicle, printChronicle, watchDeaths } from './chronicle';
import { govern, type Order } from './lord';

/**
 * A new city under a sensible lord: `npm run play -- city [days] [seed]`.
 * He plays as people do, a long first evening and then some sittings a day; in between the city lives on without him.
 */

const TICKS_A_MINUTE = 1200;
/** He looks at his city so often, in ticks. */
const LOOK_TICKS = 200;
const DAY_MINUTES = 1440;

/** Sittings of a day: when they begin and how long they last, in minutes. */
type Sitting = readonly [from: number, minutes: number];
const FIRST_DAY: readonly Sitting[] = [
  [0, 120],
  [180, 60],
  [420, 45],
  [720, 30],
];
const USUAL_DAY: readonly Sitting[] = [
  [0, 40],
  [300, 20],
  [660, 45],
];

/** A Monday, just after midnight where the server counts its days. */
const START = Date.UTC(2026, 2, 1, 21, 5);

/** The first thing that is no number, or not in the record as JSON would write it. */
function firstWrong(value: unknown, path = ''): string | null {
  if (typeof value === 'number') return Number.isFinite(value) ? null : `${path} is ${value}`;
  if (typeof value !== 'object' || value === null) return null;
  for (const key in value) {
    const wrong = firstWrong((value as Record<string, unknown>)[key], `${path}.${key}`);
    if (wrong) return wrong;
  }
  return null;
}

function tellCalendar(root: City, minute: number): void {
  for (const { c, a } of calendarOrders(START + minute * 60_000)) dispatchCommand(root, 0, c, a);
}

export function play([days = '3', seed = '7']: readonly string[] = []): void {
  setEffects(false);
  const root = newCity(Number(seed));
  const home = openChronicle(root);
  let realm: Chronicle | undefined;
  let ticks = 0;
  const began = performance.now();
  const eachCity = (rule: (chronicle: Chronicle) => void): void => {
    rule(home);
    if (root.realm) rule((realm ??= openChronicle(root.realm)));
  };
  const played = () => ticks / TICKS_A_MINUTE;
  const listen = (order: Order, city: City) => {
    const chronicle = city === root ? home : realm;
    if (chronicle) note(chronicle, order, played());
  };

  let left = 0;
  for (let day = 1; day <= Number(days); day++) {
    for (const [from, minutes] of day === 1 ? FIRST_DAY : USUAL_DAY) {
      const start = (day - 1) * DAY_MINUTES + from;
      if (start > left) creditAbsence(root, (start - left) * 60);
      setEffects(false);
      for (let i = 0; i < minutes * TICKS_A_MINUTE; i++) {
        if (i % (TICKS_A_MINUTE * 20) === 0) tellCalendar(root, start + i / TICKS_A_MINUTE);
        if (i % LOOK_TICKS === 0) govern(root, listen);
        gameTick(root, ticks++);
        eachCity(watchDeaths);
        if (i % LOOK_TICKS === 0) eachCity((chronicle) => look(chronicle, played(), day));
      }
      left = start + minutes;
    }
    eachCity((chronicle) => closeDay(chronicle, day));
    const wrong = firstWrong(root);
    if (wrong) throw new Error(`Day ${day}: ${wrong}`);
  }
  eachCity(printChronicle);
  const seconds = (performance.now() - began) / 1000;
  console.log(`\n  ${days} days with seed ${seed}: ${played().toFixed(0)} minutes of play in ${seconds.toFixed(1)} s`);
}
