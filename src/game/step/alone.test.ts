/*
 * Checks that a city's pace without its lord is taken from a copy living by itself, and from
 * nothing else. town builds a city and lets it live for a minute; shown runs a trial straight on
 * such a city until it has four calm minutes. The tests compare what then reaches awayIncome and
 * awayLessons with what must stay as it was in the city that is played.
 */
import { expect, it } from 'vitest';
import { HOUR_S } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import type { City, EdictId } from '../../core/types/city';
import { beginTrial, CALM_MINUTES, FEW_MINUTES, goOnAs, liveMinute, wholeTrial } from './alone';
import { awayLessons } from './away';
import { awayIncome } from './awayincome';
import { stepWorld } from './step';

function town(): City {
  const city = newCity(1);
  for (const [i, type] of (['market', 'tavern', 'blacksmith', 'alchemist'] as const).entries())
    city.plots[3 + i] = { type, level: 2, revenue: 0, builtAt: 0 };
  for (let i = 0; i < 1200; i++) stepWorld(city, STEP_DT);
  return city;
}

/** The first calm minutes after that. */
function shown(begin: (city: City) => void) {
  const city = town();
  begin(city);
  const trial = beginTrial(city);
  let last = liveMinute(trial);
  // Five minutes of settling come first, so the fourth calm one is there after the ninth.
  while (last.minutes.length < 4) last = liveMinute(trial);
  return last;
}
let usual: ReturnType<typeof shown> | undefined;
const orders = (id: EdictId) => (city: City) => {
  city.edicts[id] = { until: city.time + HOUR_S, readyAt: 0 };
};

it('a city without its lord earns something, and its heroes learn', () => {
  const city = town();
  wholeTrial(city);
  expect(city.calm).toHaveLength(CALM_MINUTES);
  expect(awayIncome(city).tax).toBeGreaterThan(0);
  expect(Math.min(...city.heroes.map((hero) => awayLessons(city, hero)))).toBeGreaterThan(0);
});

it('counts from ten calm minutes on, and then nothing else does', () => {
  const [city, other] = [town(), town()];
  const trial = beginTrial(other);
  const income = (): number => awayIncome(city).tax;
  const played = income();
  const seen = Array.from({ length: 15 }, () => {
    goOnAs(city, liveMinute(trial));
    return income();
  });
  // Five minutes only settle the copy, and goOnAs takes nothing below ten calm ones. So the
  // fifteenth call, at index 4 + 10 = 14, is the first that may change the income.
  expect(seen.indexOf(seen.find((tax) => tax !== played) ?? 0)).toBe(4 + FEW_MINUTES);
  const tried = income();
  // A huge tax in the city's own history must change nothing now, since calm minutes go before it.
  city.incomeHist = [{ ...city.income, tax: 1e6 }];
  expect(income()).toBe(tried);
});

it('what he has lived stays his own: his quests go by it', () => {
  const [city, other] = [town(), town()];
  wholeTrial(city);
  for (const one of [city, other]) for (let i = 0; i < 2400; i++) stepWorld(one, STEP_DT);
  const lived = ({ pace, heroes }: City) => [pace?.kills, heroes.map(({ xpRate }) => xpRate)];
  expect(lived(city)).toEqual(lived(other));
});

it.each<[string, (city: City) => void]>([
  ['drums', (city) => void (city.buffs = { drum: city.time + HOUR_S })],
  ['a charm', (city) => void (city.buffs = { charm: city.time + HOUR_S })],
  ['a festival', orders('festival')],
  ['an amnesty', orders('amnesty')],
  ['a call to arms', orders('war')],
  ['a call to the wall', (city) => void (city.muster = city.time + HOUR_S)],
  ['taxes of which somebody has had enough', ({ heroes }) => void Object.assign(heroes[0] ?? {}, { unhappyTime: 1e5 })],
  ['wounds', ({ heroes }) => void Object.assign(heroes[0] ?? {}, { hurt: Number.MAX_SAFE_INTEGER })],
])('it goes on as usual, whatever he has begun: %s', (_, begin) => {
  // Worked out once and kept for the later rows. beginTrial has to undo what begin has set.
  usual ??= shown(() => {});
  expect(shown(begin)).toEqual(usual);
});

it('of two cities one is tried at a time', () => {
  const home = town();
  home.realm = newCity(2, 1);
  const copy = structuredClone(home);
  const trial = beginTrial(copy, 1);
  liveMinute(trial);
  // Only the realm lives for that minute; its time is a sum of small steps, hence the rounding.
  expect([copy.time, Math.round((copy.realm?.time ?? 0) - home.realm.time)]).toEqual([home.time, 60]);
});

it('whoever comes after a trial brings his own gold, and no more guests', () => {
  const home = town();
  const realm = newCity(2, 1);
  home.realm = realm;
  realm.plots[1] = { type: 'motel', level: 5, revenue: 0, builtAt: 0 };
  const list = Array.from({ length: 12 }, (_, id) => ({ id, end: HOUR_S }));
  realm.guests = { list, timer: 20, next: 12, total: 12, spent: 0 };
  realm.heroes = town().heroes.map((hero) => ({ ...hero, level: 60 }));
  const income = (): number => awayIncome(realm).service;
  wholeTrial(home);
  const before = income();
  // Four copies of each hero make five times as many. spendingPower counts guests by the motel's
  // level alone, so service income must grow, but by less than double.
  realm.heroes.push(...[1, 2, 3, 4].flatMap((n) => realm.heroes.map((hero) => ({ ...hero, id: hero.id + 1000 * n }))));
  expect(income() / before).toBeGreaterThan(1);
  expect(income() / before).toBeLessThan(2);
});
