import { PORTAL_PLOT } from '../../src/core/map/layout';
import { citiesOf } from '../../src/core/state/city';
import { heroMaxHp } from '../../src/core/state/hero';
import { newCity } from '../../src/core/state/newcity';
import { REALM_FOUND_COST, WARP_LEVEL } from '../../src/core/tables/tuning';
import type { City } from '../../src/core/types/city';
import { grownCity } from '../bench/growncity';
import { table } from './chronicle';
import { give, order } from './lord';
import { type Account, cameIn, gained, sit } from './sitting';

/**
 * Lords who press the golden button and nothing else: `npm run play -- hours [lords] [hours]`. Nine in their first hour, then
 * some through six hours, at home and in a New Realm whose old city is poor.
 */

/** What heroes have bought by the time they reach that level: so they were in the lives of lords who played for a week. */
const VETERAN = { level: WARP_LEVEL, weapon: 5, armor: 5, training: 27, rune: 5, rank: 2 };

/** A grown home with little gold, whose first thirteen are fit to cross to the New Realm that it has just founded. */
function founders(): City {
  const root = grownCity(60, 6);
  root.plots[0] = { type: 'townhall', level: 10, revenue: 0, builtAt: 0 };
  root.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  root.treasury = REALM_FOUND_COST + 1e6;
  for (const hero of root.heroes.slice(0, 13)) {
    Object.assign(hero, VETERAN);
    hero.hp = heroMaxHp(root, hero);
  }
  if (!give(root, root, order('found', 'coast'), () => {})) throw new Error('no New Realm');
  return root;
}

const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

const GOALS = ['castle 2', 'tavern', 'academy', 'guild', 'castle 3', 'castle 4', 'castle 5'] as const;
const HEAD = ['lord', ...GOALS, 'came in', 'gained', 'thieves %', 'looted %', 'busy min'];

function tell(title: string, accounts: readonly Account[]): void {
  const rows = accounts.map((account) => {
    const when = GOALS.map((goal) => account.reached.get(goal) ?? Number.POSITIVE_INFINITY);
    const share = (gold: number): number => (100 * gold) / Math.max(1, gained(account));
    const { thieves, looted, busy } = account;
    return [...when, cameIn(account), gained(account), share(thieves), share(looted), busy.size];
  });
  const middle = HEAD.slice(1).map((_, i) => median(rows.map((row) => row[i] ?? 0)));
  const cells = (row: readonly number[]): string[] =>
    row.map((value) => (Number.isFinite(value) ? Math.round(value).toLocaleString('en') : '-'));
  console.log(`\n  ${title}`);
  table(HEAD, [...rows.map((row, i) => [`${i + 1}`, ...cells(row)]), ['median', ...cells(middle)]]);
}

export function play([lords = '9', hours = '6']: readonly string[] = []): void {
  const seeds = (n: number): number[] => Array.from({ length: n }, (_, i) => 11 + 10 * i);
  const few = Math.ceil(Number(lords) / 3);
  const first = seeds(Number(lords)).flatMap((seed) => sit(newCity(seed), 60));
  tell('The first hour', first);
  if (Number(hours) <= 1) return;
  const minutes = 60 * Number(hours);
  const home = seeds(few).flatMap((seed) => sit(newCity(seed), minutes));
  tell(`${hours} hours at home`, home);
  const pairs = seeds(few).map((seed) => {
    const root = founders();
    for (const city of citiesOf(root)) city.rng = seed;
    return sit(root, minutes);
  });
  tell(
    `${hours} hours of a New Realm`,
    pairs.flatMap(([, realm]) => realm ?? []),
  );
  tell(
    'its old city meanwhile',
    pairs.flatMap(([old]) => old ?? []),
  );
}
