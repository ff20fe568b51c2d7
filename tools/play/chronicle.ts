import { steadyIncome } from '../../src/core/formulas/income';
import { hallLevel } from '../../src/core/state/city';
import { cityZones } from '../../src/core/tables/zones';
import type { City, IncomeRecord } from '../../src/core/types/city';
import type { Hero } from '../../src/core/types/hero';
import type { Order } from './wishes';

/** Writes down how a city fares, and sums it up in tables. Time counts minutes at play, not those away. */

interface Moment {
  readonly minute: number;
  readonly day: number;
}

export interface Chronicle {
  readonly city: City;
  readonly castle: Map<number, Moment>;
  readonly zones: Map<number, Moment>;
  readonly bosses: Map<number, Moment>;
  readonly deaths: Map<string, number>;
  readonly fallen: WeakMap<Hero, number>;
  readonly orders: Map<string, number>;
  /** Orders that he gave, and news that he heard, in each minute of the first half hour. */
  readonly busy: number[];
  readonly news: number[];
  newsSeen: number;
  readonly days: DayRow[];
  /** Gold spent today, and the minute's book in which the last of it was read. */
  spent: number;
  book: { record: IncomeRecord; read: number };
  raids: { held: number; lost: number; stolen: number };
  wave: number;
  deathsSeen: number;
  longestStill: { name: string; seconds: number };
  readonly still: WeakMap<Hero, { x: number; z: number; since: number }>;
}

interface DayRow {
  readonly day: number;
  readonly castle: number;
  readonly heroes: number;
  readonly top: number;
  readonly mean: number;
  readonly mood: number;
  readonly gold: number;
  readonly income: number;
  readonly upkeep: number;
  /** Gold that came in and went out over the whole day, away or not. */
  readonly gained: number;
  readonly spent: number;
  readonly deaths: number;
  readonly goal: number;
}

export const openChronicle = (city: City): Chronicle => ({
  city,
  castle: new Map(),
  zones: new Map(),
  bosses: new Map(),
  deaths: new Map(),
  fallen: new WeakMap(),
  orders: new Map(),
  busy: [],
  news: [],
  newsSeen: 0,
  days: [],
  spent: 0,
  book: { record: city.income, read: city.income.spent },
  raids: { held: 0, lost: 0, stolen: 0 },
  wave: city.raid.wave,
  deathsSeen: city.totals.deaths,
  longestStill: { name: '', seconds: 0 },
  still: new WeakMap(),
});

const PLACES: Readonly<Record<number, string>> = {
  [-1]: 'at the walls or in the streets',
  [-2]: 'world boss',
  [-3]: 'crystal turtle',
  [-4]: 'horde',
  [-5]: 'the Depths',
};

function placeOf(city: City, hero: Hero): string {
  if (hero.goal.k === 'mission' || hero.goal.k === 'tz' || hero.goal.k === 'kup') return hero.goal.k;
  if (hero.zone === -1 && hero.goal.k !== 'defend') return `on the road (${hero.goal.k})`;
  return cityZones(city)[hero.zone]?.name ?? PLACES[hero.zone] ?? 'elsewhere';
}

/** After every tick: whoever has just fallen, and where. */
export function watchDeaths(chronicle: Chronicle): void {
  const { city, fallen, deaths } = chronicle;
  if (city.totals.deaths === chronicle.deathsSeen) return;
  chronicle.deathsSeen = city.totals.deaths;
  for (const hero of city.heroes) {
    // Who comes from the other city has fallen there before.
    const known = fallen.get(hero) ?? hero.deaths - (hero.state === 'dead' ? 1 : 0);
    fallen.set(hero, hero.deaths);
    if (hero.deaths <= known) continue;
    const place = placeOf(city, hero);
    deaths.set(place, (deaths.get(place) ?? 0) + hero.deaths - known);
  }
}

export function note(chronicle: Chronicle, { command, args }: Order, minute: number): void {
  const name = command === 'build' ? `build ${args[1]}` : command;
  chronicle.orders.set(name, (chronicle.orders.get(name) ?? 0) + 1);
  countMinute(chronicle.busy, minute);
}

const HALF_HOUR = 30;

function countMinute(counts: number[], minute: number): void {
  const i = Math.floor(minute);
  if (i < HALF_HOUR) counts[i] = (counts[i] ?? 0) + 1;
}

/** What the builders do he knows already. */
function hearNews(chronicle: Chronicle, minute: number): void {
  if (minute > HALF_HOUR) return;
  const { city } = chronicle;
  for (const { t, kind } of city.log)
    if (t > chronicle.newsSeen && kind !== 'build') countMinute(chronicle.news, minute);
  chronicle.newsSeen = city.time;
}

/** A hero who neither moves nor changes what he does for long is stuck. */
function watchStill(chronicle: Chronicle, minute: number): void {
  const { city, still } = chronicle;
  for (const hero of city.heroes) {
    const moves = hero.state === 'moving' || hero.state === 'hunting';
    const was = still.get(hero);
    if (!moves || !was || was.x !== hero.x || was.z !== hero.z) {
      still.set(hero, { x: hero.x, z: hero.z, since: minute });
      continue;
    }
    const seconds = 60 * (minute - was.since);
    if (seconds <= chronicle.longestStill.seconds) continue;
    chronicle.longestStill = { name: `${hero.name} (${hero.state}, ${hero.goal.k}, zone ${hero.zone})`, seconds };
  }
}

/** A minute's book goes on to count until the next one is opened. */
function readBooks(chronicle: Chronicle): void {
  const { book, city } = chronicle;
  chronicle.spent += book.record.spent - book.read;
  if (book.record !== city.income) chronicle.spent += city.income.spent;
  chronicle.book = { record: city.income, read: city.income.spent };
}

export function look(chronicle: Chronicle, minute: number, day: number): void {
  const { city, castle, zones, bosses, raids } = chronicle;
  const now = { minute, day };
  for (let level = 2; level <= hallLevel(city); level++) if (!castle.has(level)) castle.set(level, now);
  city.zones.forEach((zone, i) => {
    if (zone.unlocked && !zones.has(i)) zones.set(i, now);
    if (zone.bossKills > 0 && !bosses.has(i)) bosses.set(i, now);
  });
  readBooks(chronicle);
  hearNews(chronicle, minute);
  watchStill(chronicle, minute);
  if (city.raid.wave <= chronicle.wave) return;
  chronicle.wave = city.raid.wave;
  const { last } = city.raid;
  raids.stolen += last?.g ?? 0;
  if (last && !last.won) raids.lost++;
  else raids.held++;
}

export function closeDay(chronicle: Chronicle, day: number): void {
  const { city } = chronicle;
  const heroes = city.heroes.filter(({ state }) => state !== 'gone');
  const levels = heroes.map(({ level }) => level);
  const minutes = Math.max(1, city.incomeHist.length);
  readBooks(chronicle);
  const before = chronicle.days.at(-1)?.gold ?? 0;
  chronicle.days.push({
    day,
    castle: hallLevel(city),
    heroes: heroes.length,
    top: Math.max(0, ...levels),
    mean: levels.reduce((a, b) => a + b, 0) / Math.max(1, levels.length),
    mood: heroes.reduce((sum, { happiness }) => sum + happiness, 0) / Math.max(1, heroes.length),
    gold: city.treasury,
    income: steadyIncome(city),
    upkeep: city.incomeHist.reduce((sum, { upkeep }) => sum + upkeep, 0) / minutes,
    gained: city.treasury - before + chronicle.spent,
    spent: chronicle.spent,
    deaths: city.totals.deaths,
    goal: (city.world === 1 ? (city.rq ?? 0) : city.tutorial) + (city.goals?.d ?? 0),
  });
  chronicle.spent = 0;
}

// Tables

export const big = (value: number): string => {
  if (!Number.isFinite(value)) return String(value);
  const abs = Math.abs(value);
  if (abs >= 1e9) return `${(value / 1e9).toFixed(1)}G`;
  if (abs >= 1e6) return `${(value / 1e6).toFixed(1)}M`;
  if (abs >= 1e4) return `${(value / 1e3).toFixed(1)}k`;
  return value.toFixed(abs < 10 && value % 1 ? 1 : 0);
};

export function table(head: readonly string[], rows: readonly (readonly (string | number)[])[]): void {
  const cells = [head, ...rows.map((row) => row.map((cell) => (typeof cell === 'number' ? big(cell) : cell)))];
  const widths = head.map((_, i) => Math.max(...cells.map((row) => (row[i] ?? '').length)));
  for (const row of cells) {
    console.log(
      `  ${row.map((cell, i) => (i ? cell.padStart(widths[i] ?? 0) : cell.padEnd(widths[i] ?? 0))).join('  ')}`,
    );
  }
}

const when = ({ minute, day }: Moment): string =>
  minute < 600 ? `min ${Math.round(minute)} (day ${day})` : `day ${day} (${(minute / 60).toFixed(0)} h of play)`;

const list = (counts: ReadonlyMap<string, number>): string =>
  [...counts]
    .sort((a, b) => b[1] - a[1])
    .map(([name, n]) => `${name} ${n}`)
    .join(', ') || 'none';

/** Levels of ten, so that one line tells who lives there. */
function heroLine(city: City): string {
  const bands = new Map<number, number>();
  for (const { level, state } of city.heroes) {
    if (state !== 'gone') bands.set(Math.floor(level / 10), (bands.get(Math.floor(level / 10)) ?? 0) + 1);
  }
  return [...bands]
    .sort((a, b) => a[0] - b[0])
    .map(([ten, n]) => `${ten * 10}+: ${n}`)
    .join(', ');
}

export function printChronicle(chronicle: Chronicle): void {
  const { city, castle, zones, bosses, raids, days } = chronicle;
  const places = cityZones(city);
  console.log(`\n  ${city.world === 1 ? 'The New Realm' : 'The home city'}`);
  table(
    [
      'day',
      'castle',
      'heroes',
      'best',
      'mean',
      'mood',
      'treasury',
      'income/min',
      'upkeep/min',
      'came in',
      'spent',
      'deaths',
      'goal',
    ],
    days.map((d) => [
      `${d.day}`,
      d.castle,
      d.heroes,
      d.top,
      Math.round(d.mean),
      Math.round(d.mood),
      Math.round(d.gold),
      Math.round(d.income),
      Math.round(d.upkeep),
      Math.round(d.gained),
      Math.round(d.spent),
      d.deaths,
      d.goal,
    ]),
  );
  console.log(`  castle   ${[...castle].map(([level, at]) => `${level}: ${when(at)}`).join(', ')}`);
  console.log(`  heroes   ${heroLine(city)}`);
  table(
    ['zone', 'opened', 'first boss', 'kills', 'bosses'],
    city.zones.flatMap((zone, i) => {
      if (!zone.unlocked && zone.kills === 0) return [];
      const [open, boss] = [zones.get(i), bosses.get(i)];
      return [
        [places[i]?.name ?? `${i}`, open ? when(open) : '-', boss ? when(boss) : '-', zone.kills, zone.bossKills],
      ];
    }),
  );
  console.log(`  deaths   ${list(chronicle.deaths)}`);
  console.log(`  raids    ${raids.held} held, ${raids.lost} lost, ${big(raids.stolen)} gold stolen`);
  console.log(`  orders   ${list(chronicle.orders)}`);
  if (chronicle.busy.length > 0) {
    const line = (counts: readonly number[]) => Array.from({ length: HALF_HOUR }, (_, i) => counts[i] ?? 0).join(' ');
    console.log('  the first half hour, minute by minute');
    console.log(`    orders ${line(chronicle.busy)}`);
    console.log(`    news   ${line(chronicle.news)}`);
  }
  const { name, seconds } = chronicle.longestStill;
  console.log(`  longest time that a hero in the field stood still: ${Math.round(seconds)} s${name && ` (${name})`}`);
}
