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
import { gained, sit } from './sitting';

/**
 * Whether a closed page earns what the inn says, and what thieves take of a full treasury: `npm run play -- books [days]
 * [seed]`. After each day of a sensible lord's city one copy of it lives on for a while untouched, another is left alone.
 */

const MINUTES = 60;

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

function compare(root: City, day: number): (string | number)[][] {
  const open = sit(withoutSteward(copyOf(root)), MINUTES, { press: () => false, from: day * DAY_MINUTES });
  setEffects(false);
  const closed = creditAbsence(copyOf(root), 60 * MINUTES).cities;
  const inn = offlineBudget(root, 0).rate;
  return open.map((account, i) => {
    // A prize for an achievement may be more than the whole hour has earned, and comes once.
    const gain = (account.earned - account.dues) / MINUTES;
    const away = (closed[i]?.earned ?? 0) / MINUTES;
    const share = (part: number, whole: number): string => `${Math.round((100 * part) / Math.max(1, whole))}%`;
    const robbed = share(account.thieves, gained(account));
    return [`${day}`, i === 0 ? 'home' : 'New Realm', gain, away, share(away, gain), share(inn, 1), robbed];
  });
}

export function play([days = '8', seed = '41']: readonly string[] = []): void {
  const rows: (string | number)[][] = [];
  liveThrough(Number(days), Number(seed), {
    day: (root, day) => {
      rows.push(...compare(root, day));
      setEffects(false);
      console.error(`  day ${day}`);
    },
  });
  table(['day', 'city', 'open, gold/min', 'closed', 'closed of open', 'the inn says', 'thieves take'], rows);
}
