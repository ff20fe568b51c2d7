import { sumOf } from '../../core/state/city';
import { lordsMoonRecord } from '../../core/tables/moon';
import { PARTY_UPGRADES } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Court } from '../../core/types/court';
import type { CubeState } from '../../core/types/cube';
import { blankCube } from '../cube/record';
import type { HearthUpgrade } from '../heroes/partycmd';

/**
 * What a lord takes along into a New Age. Whatever he has bought with gems, honour or medals, or won for good, stays his;
 * so each field of the record has its word here, and a new one doesn't compile without. The end of something that he has
 * begun also has its row in `../step/passing.ts`, or it runs out while he is away.
 */

type Fate = 'stays' | 'goes';
type Fates<T> = Readonly<Record<keyof T, Fate>>;

/** The fields that stay, and no others. */
function keptOf<T extends object>(record: T, fates: Fates<T>): Partial<T> {
  const kept: Partial<T> = {};
  for (const key in fates) if (fates[key] === 'stays' && record[key] !== undefined) kept[key] = record[key];
  return kept;
}

const CUBE: Fates<CubeState> = {
  rng: 'stays',
  hi: 'goes',
  q: 'goes',
  foc: 'goes',
  wt: 'goes',
  ward: 'goes',
  pool: 'goes',
  nis: 'stays',
  best: 'stays',
  n: 'stays',
  last: 'stays',
  gq: 'goes',
  gn: 'goes',
  own: 'stays',
  pal: 'stays',
  pk: 'stays',
  sc: 'goes',
  bs: 'goes',
  run: 'goes',
};

const COURT: Fates<Court> = {
  lv: 'goes',
  tl: 'goes',
  L: 'goes',
  P: 'goes',
  g: 'goes',
  st: 'goes',
  ak: 'goes',
  terr: 'goes',
  gv: 'goes',
  ws: 'goes',
  tm: 'goes',
  fix: 'goes',
  lk: 'goes',
  lkBy: 'goes',
  lkId: 'goes',
  an: 'goes',
  anBy: 'goes',
  sc: 'goes',
  so: 'stays',
  sk: 'stays',
  got: 'goes',
  gr: 'goes',
  ad: 'goes',
  last: 'goes',
};

/** One Fellowship Hearth of both cities' ones; an upgrade that both had comes back once as medals. */
function oneHearth({ ocak, realm }: City): City['ocak'] {
  const there = realm?.ocak;
  if (!ocak || !there) return ocak ?? there;
  const one = { ...ocak, n: ocak.n + there.n, got: ocak.got + there.got };
  for (const key of Object.keys(PARTY_UPGRADES) as HearthUpgrade[]) {
    const [here = 0, other = 0] = [ocak[key], there[key]];
    if (other > here) one[key] = other;
    const twice = PARTY_UPGRADES[key].costs.slice(0, Math.min(here, other));
    one.n += twice.reduce((sum, cost) => sum + cost, 0);
  }
  return one;
}

/** What the new city has instead, of both old ones. */
type Heir<T> = (old: City, fresh: City) => T;
type CityFates = { readonly [K in keyof Required<City>]: Fate | Heir<City[K]> };

const CITY: CityFates = {
  v: 'goes',
  world: 'goes',
  rng: 'goes',
  bell: 'goes',
  bellSet: 'goes',
  time: 'stays',
  treasury: 'goes',
  taxRate: 'goes',
  priceMul: 'goes',
  plots: 'goes',
  zones: 'goes',
  heroes: 'goes',
  monsters: 'goes',
  // Nobody bears the number of one who lived before.
  nextId: ({ nextId, realm }, fresh) => Math.max(nextId, realm?.nextId ?? 0, fresh.nextId),
  immigrateTimer: 'goes',
  income: 'goes',
  incomeHist: 'goes',
  calm: 'goes',
  usual: 'goes',
  takings: 'goes',
  usualTax: 'goes',
  prizeMinute: 'goes',
  priceMinute: 'goes',
  great: 'goes',
  dare: 'goes',
  scouts: 'goes',
  minuteTimer: 'goes',
  totals: ({ totals, realm }) => {
    const all = { ...totals };
    for (const key in realm?.totals) all[key] = (all[key] ?? 0) + (realm?.totals[key] ?? 0);
    return all;
  },
  fameBonus: 'goes',
  log: 'goes',
  edicts: 'goes',
  cd: 'goes',
  arena: (old, { arena }) => ({
    ...arena,
    wins: sumOf(old, (city) => city.arena.wins),
    losses: sumOf(old, (city) => city.arena.losses),
  }),
  raid: 'goes',
  worldBoss: ({ worldBoss: { kills, lich } }, { worldBoss }) => ({
    ...worldBoss,
    kills,
    ...(lich && { lich: { ...lich, st: lich.st < 2 ? 3 : lich.st } }),
  }),
  lastSave: 'stays',
  tutorial: 'goes',
  relics: 'stays',
  goods: 'goes',
  mats: 'goes',
  forged: 'goes',
  offers: 'goes',
  ads: 'goes',
  missions: 'goes',
  achievements: 'stays',
  col: 'stays',
  cosm: 'stays',
  projects: 'goes',
  projB: 'goes',
  legends: 'stays',
  lair: (old, { lair }) => ({ ...lair, destroyed: sumOf(old, (city) => city.lair.destroyed ?? 0) }),
  questV: 'goes',
  geoV: 'goes',
  ecoV: 'goes',
  drillV: 'goes',
  cityEvent: 'goes',
  eventTimer: 'goes',

  clock: 'stays',
  dusk: 'goes',
  realm: 'goes',
  active: 'goes',
  sync: 'stays',

  inbox: 'goes',
  warpReady: 'goes',
  warped: 'goes',
  parties: 'goes',
  homes: 'goes',
  wed: 'goes',
  combos: 'goes',
  visitor: 'goes',
  visits: 'goes',
  pace: 'goes',
  turtle: 'goes',
  guests: 'goes',
  unpaidUntil: 'goes',
  retireAt: 'goes',
  xbu: 'goes',
  xbd: 'goes',
  guard: 'goes',
  lords: 'goes',
  siege: 'goes',
  horde: 'goes',
  wall: 'goes',
  wonders: 'stays',
  wonderDay: 'goes',
  allyPrice: 'goes',
  kk: 'goes',
  kkWas: ({ realm, kkWas }) => (realm?.kk ? keptOf(realm.kk, COURT) : kkWas),
  pvp: 'goes',
  zin: 'goes',
  kup: ({ kup }) => kup && { ...blankCube(), ...keptOf(kup, CUBE) },
  sky: 'goes',
  skyV: 'goes',
  site: 'stays',
  throne: 'goes',
  terr: 'goes',
  tes: 'goes',
  xfr: 'goes',
  xfo: 'goes',
  fab: 'goes',
  zr: 'goes',
  moonFree: 'goes',
  // Its upgrades are paid with medals.
  ocak: oneHearth,
  assaultReady: 'goes',
  lastEvent: 'goes',
  innQ: 'goes',
  innRest: 'goes',
  innF: 'goes',
  bazaar: 'goes',
  aby: 'goes',
  muster: 'goes',
  musterHunt: 'goes',
  daily: 'stays',
  gifts: 'stays',
  bless: 'stays',
  buffs: 'goes',
  evPick: 'stays',
  evz: lordsMoonRecord,
  live: 'stays',
  goals: ({ goals }) => ({ n: 0, runes: goals?.['runes'] ?? 0 }),
  rq: 'goes',
  cas: 'goes',
  // `endAge` adds to these.
  age: 'stays',
  agePts: 'stays',
  ageTot: 'stays',
  ageTree: 'stays',
  ageFrom: 'goes',
  ageHist: 'stays',
  seasonAw: 'stays',
  foes: 'stays',
  mine: 'goes',
  minePrim: 'goes',
  rnight: 'goes',
  digN: 'goes',
  // His week is paid, wherever he has worked.
  xb: ({ xb = 0, realm }) => Math.max(xb, realm?.xb ?? 0) || undefined,
  taught: 'stays',
  desk: 'stays',
};

function inherit<K extends keyof City>(old: City, fresh: City, key: K): void {
  const fate: Fate | Heir<City[K]> = CITY[key];
  if (fate === 'goes') return;
  const kept = fate === 'stays' ? old[key] : fate(old, fresh);
  if (kept !== undefined) fresh[key] = kept;
}

/** Gives a new city all that stays with the lord of an old one. */
export function takeAlong(old: City, fresh: City): void {
  for (const key of Object.keys(CITY) as (keyof City)[]) inherit(old, fresh, key);
}
