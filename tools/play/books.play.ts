import { DAY_MINUTES } from '../../src/core/spans';
import { citiesOf } from '../../src/core/state/city';
import { GOODS } from '../../src/core/tables/goods';
import type { City } from '../../src/core/types/city';
import { loadCity } from '../../src/game/saves/migrate';
import { offlineBudget } from '../../src/game/step/away';
import { setEffects } from '../../src/game/step/events';
import { creditAbsence } from '../../src/net/ticks';
import { table } from './chronicle';
import { liveThrough } from './life';
import { gained, sit, usuallyGained } from './sitting';

/**
 * Whether a closed page earns what the inn says, and what thieves take of a full treasury: `npm run play -- books [days]
 * [lords]`. After each day of a sensible lord's city one copy of it lives on for a while untouched, another is left alone. What
 * one hour brings is a matter of luck: the last table is the mean of all lords.
 */

const MINUTES = 60;
/** He leaves about noon, and the open page stays in that day: a weekend begins at midnight, and brings more. */
const NOON = DAY_MINUTES / 2;

function copyOf(root: City): City {
  const copy = loadCity(JSON.parse(JSON.stringify(root)));
  if (!copy) throw new Error('the save was refused');
  return copy;
}

/** The Steward buys nothing while nobody is there: what he pays for goods is no loss of an open page. */
function withoutSteward(root: City): City {
  for (const city of citiesOf(root)) for (const { id } of GOODS) city.offers[id] = 0;
  return root;
}

interface Comparison {
  readonly place: string;
  /** Gold a minute. */
  readonly open: number;
  readonly closed: number;
  readonly inn: number;
  /** The thieves' part of what came in. */
  readonly robbed: number;
}

function compare(root: City, day: number): Comparison[] {
  const from = (day - 1) * DAY_MINUTES + NOON;
  const open = sit(withoutSteward(copyOf(root)), MINUTES, { press: () => false, from });
  setEffects(false);
  const closed = creditAbsence(copyOf(root), 60 * MINUTES).cities;
  const inn = offlineBudget(root, 0).rate;
  return open.map((account, i) => ({
    place: `day ${day}, ${i === 0 ? 'home' : 'New Realm'}`,
    open: usuallyGained(account) / MINUTES,
    closed: (closed[i]?.earned ?? 0) / MINUTES,
    inn,
    robbed: account.thieves / Math.max(1, gained(account)),
  }));
}

const HEAD = ['city', 'open, gold/min', 'closed', 'closed of open', 'the inn says', 'thieves take'];
const percent = (part: number): string => `${Math.round(100 * part)}%`;

function tell(rows: readonly Comparison[]): void {
  table(
    HEAD,
    rows.map(({ place, open, closed, inn, robbed }) => {
      const part = percent(closed / Math.max(1, open));
      return [place, open, closed, part, percent(inn), percent(robbed)];
    }),
  );
}

const mean = (values: readonly number[]): number => values.reduce((a, b) => a + b, 0) / values.length;

/** Each lord counts alike, however rich he is. */
function meanOf(rows: readonly Comparison[]): Comparison {
  const of = (value: (row: Comparison) => number): number => mean(rows.map(value));
  const open = of((row) => row.open);
  const closed = open * of((row) => row.closed / Math.max(1, row.open));
  const place = rows[0]?.place ?? '';
  return { place, open, closed, inn: of(({ inn }) => inn), robbed: of(({ robbed }) => robbed) };
}

export function play([days = '8', lords = '1']: readonly string[] = []): void {
  const rows: Comparison[] = [];
  for (let lord = 0; lord < Number(lords); lord++) {
    const first = rows.length;
    liveThrough(Number(days), 41 + 16 * lord, {
      day: (root, day) => {
        rows.push(...compare(root, day));
        setEffects(false);
        console.error(`  lord ${lord + 1}, day ${day}`);
      },
    });
    tell(rows.slice(first));
  }
  if (Number(lords) < 2) return;
  const places = [...new Set(rows.map(({ place }) => place))];
  const means = places.map((place) => meanOf(rows.filter((row) => row.place === place)));
  console.log('\n  All lords');
  tell(means);
}
