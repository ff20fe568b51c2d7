/*
 * Checks that an absence credited by creditAbsence comes out the same however it is cut into
 * parts. The tests build a city and its realm with fixed money, heroes and guests, then pass the
 * report of each part into the next call so that it covers the whole absence. The first test also
 * attacks both cities before each part; the others follow a city story and the timers of a world
 * boss and a turtle.
 */
import { expect, it } from 'vitest';
import { HOUR_MS, HOUR_S } from '../core/spans';
import { heroMaxHp, newHero } from '../core/state/hero';
import { newCity } from '../core/state/newcity';
import type { BuildingId } from '../core/tables/buildings';
import type { City } from '../core/types/city';
import type { OfflineReport } from '../core/types/report';
import { CITY_EVENTS } from '../game/goals/cityevents';
import { heroDied } from '../game/heroes/death';
import { normalizeRoot } from '../game/saves/migrate';
import { serverTime, tellTime } from '../game/step/clock';
import { creditAbsence } from './ticks';

const LEFT_AT = 1.7e12;
const WOUND_MS = HOUR_MS / 2;

function settle(city: City, kind: BuildingId, trade: number): void {
  city.plots[3] = { type: kind, level: 3, revenue: 0, builtAt: 0 };
  city.heroes = [30, 30, 30, 30, 30, 30].map((level) => newHero(city, level, 'warrior', 'normal'));
  for (const hero of city.heroes) hero.hp = heroMaxHp(city, hero);
  city.treasury = 50_000;
  city.incomeHist = [{ tax: 100, shop: trade, service: trade, spent: 0, upkeep: 250 }];
  // A hero has bought something great.
  city.great = trade / 2;
}

/** Both cities with their heroes, and guests in the New Realm's Caravanserai who will soon want to leave. */
function cities(): City {
  const root = newCity(1);
  const realm = newCity(2, 1);
  root.realm = realm;
  settle(root, 'inn', 300);
  settle(realm, 'motel', 3000);
  const list = Array.from({ length: 6 }, (_, id) => ({ id, end: 300 }));
  realm.guests = { list, timer: 1e9, next: 7, total: 6, spent: 0 };
  normalizeRoot(root);
  // The clock is set last, on the finished root. Wound times and the expected time of return both
  // count from this moment.
  tellTime(root, LEFT_AT);
  return root;
}

/** Somebody attacks: in each city one hero falls and another is hurt. */
function attack(root: City, n: number): void {
  for (const city of [root, root.realm ?? root]) {
    // The victims move on by one each part and wrap around: part 5 fells hero 5 and hurts hero 0.
    // Whoever was hurt in one part is thus the one to fall in the next.
    const [fallen, hurt] = [city.heroes[n % 6], city.heroes[(n + 1) % 6]];
    if (fallen && fallen.state !== 'dead') heroDied(city, fallen);
    // The wound is stored as the moment it ends, in milliseconds, not as a duration.
    if (hurt) hurt.hurt = (serverTime(city) ?? 0) + WOUND_MS;
  }
}

function leave(parts: number, hours: number): { root: City; report: OfflineReport | null } {
  const root = cities();
  let report: OfflineReport | null = null;
  for (let n = 0; n < parts; n++) {
    attack(root, n);
    report = creditAbsence(root, (hours * HOUR_S) / parts, report);
  }
  return { root, report };
}

it.each([6, 40])('%i hours away are the same in one piece or in many', (hours) => {
  const whole = leave(1, hours);
  for (const parts of [1, 4, 16]) {
    const { root, report } = leave(parts, hours);
    expect(report).toMatchObject({ away: hours * HOUR_S, capped: whole.report?.capped });
    expect(report?.seconds).toBeCloseTo(whole.report?.seconds ?? 0);
    [root, root.realm ?? root].forEach((city, i) => {
      const same = i === 0 ? whole.root : whole.root.realm;
      // One digit of precision lets the treasuries differ by up to 5 percent, as the number of
      // attacks differs with the number of parts.
      expect(city.treasury / (same?.treasury ?? 0)).toBeCloseTo(1, 1);
      expect(report?.cities[i]?.treasury).toBeCloseTo(city.treasury - 50_000);
      expect(city.heroes.filter(({ state }) => state === 'dead')).toEqual([]);
      const now = serverTime(city) ?? 0;
      // A wound may still be open on return, so just those whose end has passed count as wrong.
      // Six hours in 16 parts are 22.5 minutes each: the last wound of 30 minutes has 7.5 left.
      expect(city.heroes.filter(({ hurt }) => hurt !== undefined && hurt <= now)).toEqual([]);
    });
    expect(serverTime(root)).toBeCloseTo(LEFT_AT + hours * HOUR_MS);
  }
});

it.each([1, 4, 12])('an absence in %i parts brings one story, whoever has answered it', (parts) => {
  const root = cities();
  // Each event has its pick beforehand, so no story should be left waiting in cityEvent at the
  // end.
  root.evPick = Object.fromEntries(CITY_EVENTS.map(({ id }) => [id, 0]));
  let [stories, last, report]: [number, string | undefined, OfflineReport | null] = [0, root.lastEvent, null];
  for (let n = 0; n < parts; n++) {
    report = creditAbsence(root, (8 * HOUR_S) / parts, report);
    if (root.lastEvent !== last) stories++;
    last = root.lastEvent;
  }
  expect([stories, root.cityEvent]).toEqual([1, null]);
});

it.each([
  ['in time', 10, [900, 900]],
  ['a little late', 30, [1, 1]],
  ['the next morning', 600, [1500, 1500]],
])('a world boss and a turtle come when their clock said for a lord who is back %s', (_when, minutes, left) => {
  for (const parts of [1, 7]) {
    const root = cities();
    Object.assign(root.plots[0] ?? {}, { level: 8 });
    root.worldBoss.timer = 1500;
    root.turtle = { timer: 1500, id: -1, kills: 0, gone: 0 };
    let report: OfflineReport | null = null;
    for (let n = 0; n < parts; n++) report = creditAbsence(root, (minutes * 60) / parts, report);
    const { worldBoss, turtle } = root;
    // Both timers start at 1500 seconds. Ten minutes away take 600 and leave 900; after thirty
    // they would have run out 300 seconds ago, yet are expected to be held at the last second,
    // with neither boss nor turtle there. Rounding up lets a fraction of that second pass as 1.
    expect([worldBoss.active, turtle.id, Math.ceil(worldBoss.timer), Math.ceil(turtle.timer)]).toEqual([
      false,
      -1,
      ...left,
    ]);
  }
});
