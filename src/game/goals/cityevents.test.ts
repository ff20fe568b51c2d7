import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City, CityEvent } from '../../core/types/city';
import { dispatchCommand } from '../orders/commands';
import { normalizeRoot } from '../saves/migrate';
import { minuteTick } from '../step/minute';
import { innArrivals, innQueueSize } from '../town/innqueue';
import {
  CITY_EVENTS,
  chooseEventAnswer,
  cityEventTick,
  eventChoiceCost,
  isOverpriced,
  startCityEvent,
} from './cityevents';

let city: City;
beforeEach(() => {
  city = newCity(8);
  city.treasury = 1e5;
  city.time = 2000;
  city.totals.bosses = 1;
  (['blacksmith', 'armorer', 'arena', 'temple', 'inn'] as const).forEach((type, i) => {
    city.plots[i + 1] = { type, level: 3, revenue: 0, builtAt: 0 };
  });
  for (const zone of city.zones.slice(0, 3)) zone.unlocked = true;
  for (let level = 5; level < 12; level++) city.heroes.push(newHero(city, level));
});
const pick = (id: string, choice: number | null) => dispatchCommand(city, 0, 'evPick', [id, choice]);

/** Hides all events but one from the draw; only the rules for players forbid to hide them. */
function only(id: string): void {
  city.evPick = Object.fromEntries(CITY_EVENTS.filter((kind) => kind.id !== id).map((kind) => [kind.id, -1]));
}

function start(id: string): CityEvent {
  only(id);
  const event = startCityEvent(city, 90);
  if (!event) throw new Error(`no ${id}`);
  return event;
}

/** A text whose key and placeholders have all been filled. */
const SPOKEN = /^(?!.*(game\.|\{|undefined|NaN)).+$/s;

it.each(CITY_EVENTS.flatMap((kind) => kind.choices.map((_, choice) => [kind.id, choice] as const)))(
  'tells the story of %s and carries out answer %d',
  (id, choice) => {
    const event = start(id);
    const kind = CITY_EVENTS.find((one) => one.id === id);
    expect(kind?.text(city, event)).toMatch(SPOKEN);
    // Nobody quarrels with himself.
    expect(new Set(event.heroes).size).toBe(event.heroes?.length ?? 0);
    expect(kind?.choices[choice]?.label(city, event)).toMatch(SPOKEN);
    const cost = eventChoiceCost(city, event, choice);
    const { spent } = city.income;
    expect(dispatchCommand(city, 0, 'evChoice', [choice])).toBeNull();
    expect(city.income.spent).toBe(spent + cost);
    expect(city.log.at(-1)?.msg).toMatch(SPOKEN);
    expect(city.cityEvent).toBeNull();
    for (const { hp, happiness } of city.heroes) expect(hp > 0 && happiness >= 0 && happiness <= 100).toBe(true);
    // The same story never comes twice in a row.
    expect(startCityEvent(city, 90)).toBeUndefined();
  },
);

it.each([
  ['plague', 0, 'good'],
  ['plague', 1, 'bad'],
])('tells what came of the %s and answer %d as %s news', (id, choice, kind) => {
  start(id);
  chooseEventAnswer(city, choice);
  expect(city.log.at(-1)?.kind).toBe(kind);
});

it.each([
  ['thieves', 1],
  ['caravan', 0],
  ['duel', 0],
  ['stranger', 0],
])('the answer to %s turns out the same when it is given again', (id, choice) => {
  start(id);
  const told = [1, 2, 3, 4, 5, 6].map((rng) => {
    const again = { ...structuredClone(city), rng: rng * 1e8 };
    expect(chooseEventAnswer(again, choice)).toBeUndefined();
    return again.log.at(-1)?.msg;
  });
  expect(new Set(told).size).toBe(1);
});

it('tells what thieves take, how likely the heroes who are there catch them, and whether it is worth paying', () => {
  const event = start('thieves');
  const thieves = CITY_EVENTS.find(({ id }) => id === 'thieves');
  const odds = (): string | undefined => thieves?.choices[1]?.label(city, event);
  expect([thieves?.text(city, event), odds()]).toEqual([
    expect.stringContaining('12%'),
    expect.stringContaining('75%'),
  ]);
  const asksTooMuch = (): boolean => isOverpriced(city, event, event.cost ?? 0);
  expect(asksTooMuch()).toBe(true);
  for (const hero of city.heroes) hero.state = 'away';
  expect([odds(), asksTooMuch()]).toEqual([expect.stringContaining('35%'), false]);
});

it('asks rich cities for more', () => {
  city.treasury = 1000;
  expect(start('thieves').cost).toBe(110);
  city.lastEvent = '';
  expect(start('feast').cost).toBe(120);
  city.lastEvent = '';
  city.treasury = 1e6;
  expect(start('feast').cost).toBe(7500);
});

it('asks for the Traveler in Iron no oftener than for others once he was sent away', () => {
  const weight = (): number | undefined => CITY_EVENTS.find(({ id }) => id === 'mechguest')?.weight(city);
  start('mechguest');
  expect(weight()).toBe(6);
  chooseEventAnswer(city, 0);
  expect(weight()).toBe(1);
});

it('refuses answers that are none or too dear', () => {
  expect(chooseEventAnswer(city, 0)).toBe(t('game.events.none'));
  const { cost } = start('feast');
  city.treasury = 10;
  const before = JSON.stringify(city);
  expect(chooseEventAnswer(city, 2)).toBe(t('game.events.badChoice'));
  expect(chooseEventAnswer(city, 0)).toBe(t('game.err.noGoldCost', { cost }));
  expect(pick('feast', 0)).toBe(t('game.err.noGoldCost', { cost }));
  expect(pick('feast', -1)).toBe(t('game.events.badChoice'));
  expect(pick('constructor', 0)).toBe(t('game.events.badChoice'));
  expect(JSON.stringify(city)).toBe(before);
});

it('gives standing answers by itself, in both cities, and the free one when the gold is short', () => {
  city.realm = newCity(9, 1);
  expect(pick('feast', 0)).toBeNull();
  expect(city.realm.evPick).toBe(city.evPick);
  for (const { id } of CITY_EVENTS) if (city.evPick && id !== 'feast') city.evPick[id] = -1;
  const { fameBonus } = city;
  expect(startCityEvent(city, 90)).toBeUndefined();
  expect([city.cityEvent, city.fameBonus]).toEqual([null, fameBonus + 5]);
  // The price grows with the city: what has been paid unasked stands in the log.
  expect(city.log.at(-1)?.msg).toMatch(/📌.*💰 −\d/);
  city.lastEvent = '';
  city.treasury = 0;
  startCityEvent(city, 90);
  expect(city.log.at(-1)?.msg).toContain(t('game.events.feast.skipRes'));
  expect(pick('*', null)).toBeNull();
  expect(city.realm.evPick).toEqual({});
});

it('hides a quarrel for good, even while it is asked about', () => {
  start('quarrel');
  city.evPick = {};
  expect(pick('quarrel', -1)).toBeNull();
  expect(city.cityEvent).toBeNull();
  city.lastEvent = '';
  only('quarrel');
  Object.assign(city.evPick, { quarrel: -1 });
  expect(startCityEvent(city, 90)).toBeUndefined();
});

it('comes by itself, waits while nobody watches, and ends with the free answer', () => {
  only('feast');
  city.eventTimer = 1;
  const tick = (dt: number, quiet = false) => {
    city.time += dt;
    return cityEventTick(city, dt, true, quiet);
  };
  expect(tick(0.5)).toBeUndefined();
  expect(tick(0.5)?.id).toBe('feast');
  expect(city.eventTimer).toBeGreaterThanOrEqual(240);
  tick(500, true);
  expect(city.cityEvent?.until).toBe(city.time + 90);
  tick(90);
  expect(city.cityEvent).toBeNull();
  expect(city.log.at(-1)?.msg).toContain(t('game.events.feast.skipRes'));
});

it.each([
  ['in the city that isn’t on screen', { active: 1 as const }, { active: undefined }],
  ['while monsters are at the gate', { raid: { active: true } }, { raid: { active: false } }],
])('waits %s', (_when, begins, ends) => {
  city.realm = newCity(9, 1);
  normalizeRoot(city);
  start('feast');
  const set = ({ active, raid }: { active?: 1 | undefined; raid?: { active: boolean } }): void => {
    if (active) city.active = active;
    else delete city.active;
    Object.assign(city.raid, raid);
  };
  set(begins);
  for (let n = 0; n < 5; n++) {
    city.time += 100;
    cityEventTick(city, 100, true, false);
  }
  expect(city.cityEvent?.until).toBe(city.time + 90);
  set(ends);
  // Somebody else has spoken in its place.
  dispatchCommand(city, 0, 'evWait', [30]);
  city.time += 100;
  cityEventTick(city, 100, true, false);
  expect(city.cityEvent?.id).toBe('feast');
  city.time += 20;
  cityEventTick(city, 90, true, false);
  expect(city.cityEvent).toBeNull();
});

it('fills the inn with travellers while there are beds and houses', () => {
  city.plots[9] = { type: 'house', level: 5, revenue: 0, builtAt: 0 };
  const size = innQueueSize(city);
  let came = 0;
  for (let minute = 0; minute < 60; minute++) came += innArrivals(city, 60);
  expect(came).toBe(size);
  expect(new Set(city.innQ?.map(({ id }) => id)).size).toBe(size);
  expect(innArrivals(city, 9000)).toBe(0);
  expect(city.innF).toBeUndefined();
  city.wall = { lv: 1, hp: 1, shut: true };
  city.time += 50_000;
  expect(innArrivals(city, 9000)).toBe(0);
  // Those who waited too long go on, also while their lord plays.
  minuteTick(city, 60);
  expect(city.innQ).toBeUndefined();
});

it.each([
  ['the merchant asks more than the smith', 3, 1e5, true],
  ['he asks less', 3, 1, false],
  ['the smith has nothing better', 0, 1e5, false],
])('knows when weapons are cheaper at home: %s', (_, smith, cost, over) => {
  const city = newCity(5);
  if (smith) city.plots[1] = { type: 'blacksmith', level: smith, revenue: 0, builtAt: 0 };
  const heroes = city.heroes.map((hero) => Object.assign(hero, { weapon: smith ? 0 : 9 }).id);
  expect(isOverpriced(city, { id: 'merchant', until: 90, heroes }, cost)).toBe(over);
});

it('names the gold that the owner of a lost caravan pays, and knows when a search isn’t worth it', () => {
  const event = start('caravan');
  const kind = CITY_EVENTS.find(({ id }) => id === 'caravan');
  expect(String(kind?.text(city, event))).toContain('you get about 450 gold');
  const brought = [1, 2, 3, 4, 5, 6, 7, 8].map((rng) => {
    city.treasury = 0;
    kind?.choices[0]?.apply(city, { ...event, rng });
    return city.treasury;
  });
  expect(new Set(brought)).toEqual(new Set([0, 450]));
  // It is found seven times in ten.
  expect([310, 320].map((cost) => isOverpriced(city, event, cost))).toEqual([false, true]);
});
