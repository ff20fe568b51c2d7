import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { dayKey } from '../../src/core/calendar';
import type { City } from '../../src/core/types/city';
import { ALLY_FOUND, ALLY_GOLD_A_MINUTE } from '../../src/game/online/alliance';
import { SCOUT_LEAST, SCOUT_MINUTES } from '../../src/game/online/assist';
import { DECLARE_COST, declareCost } from '../../src/game/online/pvp';
import { shieldPrice } from '../../src/game/online/war';
import type { KeepOverview } from '../../src/net/records/keep';
import type { MarketInfo } from '../../src/net/records/market';
import { type Lord, until } from '../../tests/wire/lords';
import { lordsOf } from '../../tests/wire/opened';
import { RealGame } from '../../tests/wire/realgame';
import { newWar } from './keep/garrison';

/** Orders arrive late, and income rises meanwhile: nobody pays more than he has read. */

/** A Monday morning: there are no shields in the evening's Raid Hour. */
const START = Date.UTC(2026, 10, 2, 6);
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: START, shouldAdvanceTime: true }));
afterAll(() => void vi.useRealTimers());

const game = new RealGame();
const lords = lordsOf(game);

let foe: Lord;
beforeAll(async () => {
  foe = await lords.enter('Rivalin', 700);
});

const GOLD = 1e9;
const INCOME = { read: 5000, later: 6500 } as const;

/** Both of his cities earn so much a minute. */
function earn(cities: readonly City[], gold: number): void {
  for (const city of cities) {
    const minute = { tax: gold, shop: 0, service: 0, upkeep: 0, spent: 0 };
    Object.assign(city, { incomeHist: [minute], great: 0, usual: undefined, priceMinute: undefined });
  }
}

const inAlliance = (lord: Lord): void => void lords.ally(lord.name.slice(-3), lord);

interface Case {
  readonly call: string;
  readonly args: object;
  readonly price: (root: City) => number;
  readonly before?: (lord: Lord) => void;
}

const ofIncome =
  (minutes: number, least: number): Case['price'] =>
  (root) =>
    declareCost(root, minutes, least);

const CASES: Readonly<Record<string, Case>> = {
  shield: { call: 'requestShield', args: { kind: 's2' }, price: (root) => shieldPrice(root, 's2') },
  scout: {
    call: 'sendScout',
    args: { to: 0 },
    price: ({ realm }) => (realm ? declareCost(realm, SCOUT_MINUTES, SCOUT_LEAST) : 0),
  },
  founding: {
    call: 'allyOp',
    args: { op: 'found', name: 'Fair Prices', tag: 'FAI' },
    price: ofIncome(ALLY_FOUND.minutes, ALLY_FOUND.least),
  },
  gift: {
    call: 'allyOp',
    args: { op: 'donate', mins: 30 },
    before: inAlliance,
    price: ofIncome(30, 30 * ALLY_GOLD_A_MINUTE),
  },
  'declared war': {
    call: 'pvpDeclare',
    args: { hill: 3, hours: 6, hd: false },
    before: inAlliance,
    price: ofIncome(DECLARE_COST.mins, DECLARE_COST.min),
  },
};

test.each(Object.entries(CASES))(
  'a %s costs what was read, or nothing',
  async (what, { call, args, price, before }) => {
    const lord = await lords.enter(`Payer${what.length}`, 400 + 20 * Object.keys(CASES).indexOf(what));
    const { root } = lord.net;
    const cities = [root, ...(root.realm ? [root.realm] : [])];
    const gold = (): number => cities.reduce((sum, { treasury }) => sum + treasury, 0);
    // In some hours whoever pays also gets a prize of the Realm Race for it.
    const won = (): number =>
      root.log.reduce((sum, { k, p }) => sum + (k === 'prize.log' ? Number(p?.['gold']) : 0), 0);
    for (const city of cities) city.treasury = GOLD;
    before?.(lord);
    earn(cities, INCOME.read);
    const read = price(root);
    earn(cities, INCOME.later);
    await lord.net.flush();
    game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
    const press = async (cost: number): Promise<void> => {
      await lord.ask(`${call}?c=${cost}`, { ...args, ...('to' in args && { to: foe.id }) });
      await lord.net.flush();
      await until(() => !game.db.prepare('SELECT 1 FROM ally_dues WHERE account = ?').get(lord.id));
    };
    const had = gold();
    await press(read);
    expect(had - gold()).toBe(0);
    await press(price(root));
    await until(() => gold() < had);
    expect(had + won() - gold()).toBe(price(root));
  },
);

test('of two officers who press the same upgrade, the second isn’t charged for the next level', async () => {
  const ada = await lords.enter('Adalet', 600);
  const war = newWar();
  Object.assign(war, { week: dayKey(Date.now()), state: 'idle', paid: true, income: 1000 });
  Object.assign(war.keeps[1], { owner: lords.ally('WLF', ada), treasury: GOLD });
  game.db.prepare('INSERT OR REPLACE INTO keep_state (id, war) VALUES (1, ?)').run(JSON.stringify(war));
  await game.restart();
  await until(() => ada.net.live);
  const price = (await ada.ask<KeepOverview>('fetchKeepInfo')).life[0]?.cost[0] ?? 0;
  const press = (): Promise<object> => ada.ask(`keepOp?c=${price}`, { op: 'upg', keep: 1, kind: 'gate' });
  expect([await press(), await press()]).toEqual([{}, { err: `dearer ${3 * price}` }]);
});

test('a hero who has put up a dearer notice since, or none, isn’t bought at its price', async () => {
  const seller = await lords.enter('Fatma', 620, ({ heroes: [hero], time }) => {
    if (hero)
      Object.assign(hero, { sale: { ask: 5000, until: time + 1800 }, happiness: 5, unhappyTime: 70, gold: 5000 });
  });
  const buyer = await lords.enter('Gulay', 640);
  const { list } = await buyer.ask<MarketInfo>('xferInfo');
  const { ask: read = 0, hid } = list.find(({ u }) => u === seller.id) ?? {};
  const [hero] = seller.net.root.heroes;
  if (hero?.sale) hero.sale.ask = 6500;
  await seller.net.flush();
  const bid = { op: 'offer', u: seller.id, w: 0, hid, x: 0 };
  expect([read, await buyer.ask(`xferOp?c=${read}`, bid)]).toEqual([5000, { err: 'dearer 6500' }]);
  // He has cheered up since, and his city's last save doesn't tell.
  if (hero) hero.sale = undefined;
  expect(await buyer.ask('xferOp?c=6500', bid)).toEqual({ err: 'gone' });
});
