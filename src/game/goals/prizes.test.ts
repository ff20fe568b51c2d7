/*
 * Pays each prize into a fresh city with a New Realm beside it and compares the numbers of the
 * whole state before and after. A row holds a name, a function that pays and the expected
 * differences by dotted path, so a prize that touches something else fails just like one that pays
 * too little. Three rows send server orders through the dispatcher; the other two call game code
 * directly.
 */
import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { leaveCube } from '../cube/phases';
import { cubeState } from '../cube/record';
import { spawnRival } from '../defence/rivals';
import { rivalBeaten } from '../hunt/duelend';
import { dispatchCommand, type GivenArgs, packOrder, type ServerOrderName } from '../orders/commands';

/** What is told of a prize and booked, the event that ends with it, and the dice. */
const ASIDE = /^(log|story|income|totals|run|last|rng)$/;

/**
 * Anything but an object has no parts: a missing record compares as an empty one, and a changed
 * text or flag isn't reported.
 */
const partsOf = (value: unknown): object => (typeof value === 'object' && value !== null ? value : {});

/** Each number in a record that has become another one, and by how much. */
function changes(before: unknown, after: unknown, at = ''): Record<string, number> {
  if (typeof before === 'number' || typeof after === 'number') {
    // A number that is missing on one side counts as 0, so a counter created by the prize shows up
    // with its full value.
    const by = Number(after ?? 0) - Number(before ?? 0);
    return by === 0 ? {} : { [at]: by };
  }
  const [had, has] = [new Map(Object.entries(partsOf(before))), new Map(Object.entries(partsOf(after)))];
  // Keys of both sides are joined, so that added and removed fields are seen too. The names set
  // aside are skipped at every depth, in the realm as well as in the root.
  const parts = [...new Set([...had.keys(), ...has.keys()])].filter((part) => !ASIDE.test(part));
  return Object.assign({}, ...parts.map((part) => changes(had.get(part), has.get(part), at ? `${at}.${part}` : part)));
}

const order =
  <N extends ServerOrderName>(name: N, args: (hero: number) => GivenArgs<N>[0]) =>
  (root: City, realm: City): void =>
    void dispatchCommand(root, 1, name, packOrder(name, args(realm.heroes[1]?.id ?? -1)));

const nest = (titan: number) =>
  order('_nestPrize', (hero) => ({
    foe: 'Nest',
    gold: 250,
    mats: { scale: 2 },
    ley: 1,
    titan,
    chests: 1,
    hero,
    capped: false,
  }));
/**
 * The order is sent to the root city: gold and materials are expected in the realm, but the chest
 * in the root's daily store.
 */
const nestPrize = { 'realm.treasury': 250, 'realm.mats.scale': 2, 'realm.goods.ley': 1, 'daily.inv.chest': 1 };

test.each<[string, (root: City, realm: City) => void, Record<string, number>]>([
  ['a nest', nest(0), nestPrize],
  ['a nest with titan gear', nest(1), { ...nestPrize, 'realm.heroes.1.titan': 1 }],
  [
    'a boss of the map',
    order('_wbPrize', (hero) => ({
      boss: 'Wyrm',
      gold: 500,
      mats: { scale: 2 },
      relic: 'wyrm',
      hero,
      titan: 2,
      fame: 7,
      rank: 0,
    })),
    {
      'realm.treasury': 500,
      'realm.mats.scale': 2,
      'realm.fameBonus': 7,
      'realm.heroes.1.titan': 2,
      'relics.wyrm': 1,
    },
  ],
  [
    'an enemy before the gate',
    (_, realm) => {
      const [[hero], [rival]] = [realm.heroes, realm.monsters];
      if (hero && rival) rivalBeaten(realm, rival, hero);
    },
    { 'realm.heroes.0.bag': 620, 'realm.lords.0.losses': 1, 'realm.lords.0.taken': 620 },
  ],
  ['two goals of the Cube Realm', (root) => leaveCube(root), { 'kup.nis': 6, 'kup.n': 1 }],
])('the prize of %s changes what it names, and nothing else', (_, pay, won) => {
  const realm = newCity(9, 1);
  realm.heroes = [90, 95, 100].map((level) => newHero(realm, level, 'warrior', 'loyal'));
  // The fixed purse makes the expected gold known: all 620 must turn up in the hero's bag and in
  // what the lord has had taken.
  Object.assign(spawnRival(realm, 0, 100, -1, [0, 100]), { purse: 620 });
  const root = Object.assign(newCity(8), { realm });
  const run = { e: 1, i: 1, t: [], wait: [], ord: [], log: [], pts: 0, kills: 0, nid: 1, ref: 1 };
  cubeState(root).run = { ...run, gb: 6, gw: 2 };
  // Paying changes the cities in place, so without a deep copy both sides would be the same object
  // and no difference would ever show.
  const before = structuredClone(root);
  pay(root, realm);
  expect(changes(before, root)).toEqual(won);
});
