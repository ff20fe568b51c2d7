import { calendarOrders } from '../../server/game/calendar';
import { DAY_MINUTES, MINUTE_MS } from '../../src/core/spans';
import { newCity } from '../../src/core/state/newcity';
import type { City } from '../../src/core/types/city';
import { dispatchCommand } from '../../src/game/orders/commands';
import { wholeTrial } from '../../src/game/step/alone';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { creditAbsence } from '../../src/net/ticks';
import { govern, type Listener } from './lord';

/**
 * A city's life under a lord who plays as people do: a long first evening, then some sittings a day. In between the city
 * goes on without him.
 */

export const TICKS_A_MINUTE = 1200;
/** He looks at his city so often, in ticks. */
const LOOK_TICKS = 200;
const CALENDAR_TICKS = 20 * TICKS_A_MINUTE;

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
export const START = Date.UTC(2026, 2, 1, 21, 5);

/** Tells the city what day it is so many minutes after its founding. */
export function keepCalendar(root: City, minute: number): void {
  for (const { c, a } of calendarOrders(START + minute * MINUTE_MS)) dispatchCommand(root, 0, c, a);
}

interface Watch {
  /** The lord gave an order. */
  readonly order: Listener;
  /** After each tick. */
  tick(root: City): void;
  /** After each look that the lord takes; minutes count time at play. */
  look(root: City, minute: number, day: number): void;
  day(root: City, day: number): void;
  /** Before each look: the record with which to go on, for those who save and load in between. */
  renew(root: City): City;
}

/** A city that has lived already, and the last day that it has seen. */
interface Past {
  readonly root: City;
  readonly day: number;
}

/** Gives the minutes that he played. */
export function liveThrough(days: number, seed: number, watch: Partial<Watch>, past?: Past): number {
  setEffects(false);
  let root = past?.root ?? newCity(seed);
  const order: Listener = (given, city) => watch.order?.(given, city);
  let ticks = 0;
  let left = (past?.day ?? 0) * DAY_MINUTES;
  for (let day = 1 + (past?.day ?? 0); day <= days; day++) {
    for (const [from, minutes] of day === 1 ? FIRST_DAY : USUAL_DAY) {
      const start = (day - 1) * DAY_MINUTES + from;
      if (start > left) {
        // As his page does while he plays.
        wholeTrial(root);
        creditAbsence(root, (start - left) * 60);
      }
      setEffects(false);
      for (let i = 0; i < minutes * TICKS_A_MINUTE; i++) {
        if (i % CALENDAR_TICKS === 0) keepCalendar(root, start + i / TICKS_A_MINUTE);
        if (i % LOOK_TICKS === 0) {
          root = watch.renew?.(root) ?? root;
          govern(root, order);
        }
        gameTick(root, ticks++);
        watch.tick?.(root);
        if (i % LOOK_TICKS === 0) watch.look?.(root, ticks / TICKS_A_MINUTE, day);
      }
      left = start + minutes;
    }
    watch.day?.(root, day);
  }
  return ticks / TICKS_A_MINUTE;
}
