import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { hallLevel } from '../../../src/core/state/city';
import { freeForMarch, SLEEP_HALL, squadSize } from '../../../src/game/online/war';
import { type Lord, Lords, until } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';

/** What befalls lords whose heroes wait for a rally, with a clock that the test moves. */

useSockets();
const game = new RealGame();
/** A Tuesday at noon in the game's own time: no Raid Hour, and no weekly event. */
const NOON = Date.UTC(2026, 10, 10, 9);
let lords: Lords;

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: NOON });
  await game.open();
  lords = new Lords(game);
});
afterAll(async () => {
  lords.close();
  vi.useRealTimers();
  await game.close();
});

const party = ({ net }: Lord): number[] =>
  net.root.heroes
    .filter((hero) => hero.raid === undefined && freeForMarch(hero))
    .slice(0, squadSize(hallLevel(net.root)))
    .map(({ id }) => id);

test('what protects a lord only since his heroes wait for a rally stays when it sets out', async () => {
  const raided = await lords.enter('Plundered', 600, (city) => {
    // All whom she has go along.
    city.heroes = city.heroes.slice(0, squadSize(hallLevel(city)));
    for (const plot of city.plots) if (plot.type !== 'townhall') Object.assign(plot, { type: null, level: 0 });
  });
  const buyer = await lords.enter('Shielded', 610, (city) => {
    city.treasury = 1e9;
  });
  const sleeper = await lords.enter('Sleeping', 620, (city) => {
    for (const plot of city.plots) if (plot.type === 'townhall') plot.level = SLEEP_HALL;
  });
  const [careless, sly] = [await lords.enter('Careless', 630), await lords.enter('Slyfoxes', 635)];
  const robber = await lords.enter('Robberin', 640, ({ heroes }) => {
    for (const hero of heroes) Object.assign(hero, { titan: 10, plus: 12, rune: 10, weapon: 9, armor: 9 });
  });
  const goal = await lords.enter('Goallord', 700);
  lords.ally('WLF', raided, buyer, sleeper, careless, sly);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  // They have one when they join, and were asked about it.
  const shield = game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?) WHERE account = ?");
  for (const { id } of [careless, sly]) shield.run(NOON + 9 * HOUR_MS, id);
  const shieldOf = ({ id }: Lord) => {
    const row = game.db.prepare('SELECT lord FROM war_lords WHERE account = ?').get(id) as { lord: string };
    const { shield, kind } = JSON.parse(row.lord) as { shield: number; kind: string };
    return { kind, hours: Math.round((10 * (shield - NOON)) / HOUR_MS) / 10 };
  };

  const raid = { part: 'treasury', w: 0 };
  expect(await raided.ask('openRally', { ...raid, to: goal.id, ids: party(raided), wait: 120 })).toEqual({});
  await until(() => buyer.war().rallies?.length === 1);
  const rally = buyer.war().rallies?.[0]?.id;
  for (const lord of [buyer, sleeper, careless, sly])
    expect(await lord.ask('joinRally', { rally, ids: party(lord), w: 0 })).toEqual({});
  sleeper.net.close();
  expect(await robber.ask('sendRaid', { ...raid, to: raided.id, ids: party(robber) })).toEqual({});
  vi.setSystemTime(NOON + MINUTE_MS);
  expect(await buyer.ask('requestShield', { kind: 's24' })).toEqual({});
  expect(await sly.ask('requestShield', { kind: 's8' })).toEqual({});
  vi.setSystemTime(NOON + 70 * MINUTE_MS);
  await until(() => shieldOf(raided).kind === 'raided' && shieldOf(sleeper).kind === 'sleep');

  const before = [raided, buyer, sleeper].map(shieldOf);
  vi.setSystemTime(NOON + 120 * MINUTE_MS + 1000);
  await until(() => buyer.war().rallies?.[0]?.state === 'out');
  expect([raided, buyer, sleeper].map(shieldOf)).toEqual(before);
  expect(shieldOf(careless).hours).toBeLessThan(0);
  // What he has bought since doesn't save the old one, and is all there: eight hours from the second on.
  expect(shieldOf(sly).hours).toBe(10);
  for (const [lord, err] of [
    [raided, 'shield'],
    [buyer, 'shield'],
    [sleeper, 'sleep'],
  ] as const)
    expect(await robber.ask('sendRaid', { ...raid, to: lord.id, ids: party(robber) })).toEqual({ err });
});

test('a raid ends the shield under which it was ordered, and the next one can be bought four hours later', async () => {
  vi.setSystemTime(NOON + DAY_MS);
  const lord = await lords.enter('Tunneled', 720, (city) => {
    city.treasury = 1e9;
  });
  const goal = await lords.enter('Goalcity', 740);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const row = game.db.prepare("SELECT lord ->> 'shield' AS shield FROM war_lords WHERE account = ?");
  const shielded = () => (row.get(lord.id) as { shield: number }).shield > Date.now();
  const raid = async (ordered: number): Promise<void> => {
    const args = { part: 'treasury', w: 0, to: goal.id, ids: party(lord).slice(0, 2) };
    expect(await lord.ask(`sendRaid?on=${ordered}`, args)).toEqual({});
  };
  const buy = () => lord.ask('requestShield', { kind: 's24' });
  expect(await buy()).toEqual({});
  // He had sent it from a tunnel, before.
  await raid(Date.now() - MINUTE_MS);
  expect(shielded()).toBe(true);
  vi.setSystemTime(Date.now() + MINUTE_MS);
  await raid(Date.now());
  expect([shielded(), await buy()]).toEqual([false, { err: 'cd' }]);
  vi.setSystemTime(Date.now() + 4 * HOUR_MS);
  expect(await buy()).toEqual({});
});

test('heroes whom their city hasn’t sent yet threaten nobody', async () => {
  vi.setSystemTime(NOON + 2 * DAY_MS);
  const [raider, goal] = [await lords.enter('Hesitant', 760), await lords.enter('Unharmed', 780)];
  const [caller, mate] = [await lords.enter('Callerin', 800), await lords.enter('Listener', 820)];
  lords.ally('HES', caller, mate);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const raid = { part: 'treasury', w: 0, to: goal.id };
  for (const [lord, order] of [
    [raider, 'sendRaid'],
    [caller, 'openRally'],
  ] as const) {
    // Their pages answer nothing from here on.
    Object.assign(lord.net.ws ?? {}, { send: () => {} });
    lord.ask(order, { ...raid, ids: party(lord), wait: 60 }).catch(() => {});
    await until(() => game.db.prepare('SELECT 1 FROM trips WHERE account = ?').get(lord.id) !== undefined);
  }
  for (const lord of [goal, mate]) {
    expect(await lord.ask('setDefMoves', { def: [] })).toEqual({});
    await until(() => lord.war().mv?.def?.length === 0);
  }
  expect([goal.war().marches, mate.war().rallies]).toEqual([[], []]);
});

test('a raid that was on the road when a lord woke still finds his Sleep Shield, and the next one can set out', async () => {
  vi.setSystemTime(NOON + 3 * DAY_MS);
  const [early, late] = [await lords.enter('Earlybird', 840), await lords.enter('Latecomer', 850)];
  const sleeper = await lords.add('Dormouse', (city) => {
    for (const plot of city.plots) if (plot.type === 'townhall') plot.level = SLEEP_HALL;
  });
  lords.place(sleeper, 900);
  const change = (sql: string): void =>
    void game.db.prepare(`UPDATE war_lords SET lord = ${sql} WHERE account = ?`).run(sleeper.id);
  change("json_set(lord, '$.shield', 0)");
  const send = ({ ask }: Lord, ids: number[]) => ask('sendRaid', { part: 'treasury', w: 0, to: sleeper.id, ids });
  expect(await send(early, party(early))).toEqual({});
  await until(() => early.war().marches[0]?.state === 'out');
  const arrive = early.war().marches[0]?.arrive ?? 0;
  const there = `'$.since', ${Date.now() - 10 * MINUTE_MS}, '$.seen', ${Date.now() - 1.5 * MINUTE_MS}`;
  change(
    `json_set(lord, '$.shield', ${Date.now() + 8 * HOUR_MS}, '$.kind', 'sleep', '$.slept', json('true'), ${there})`,
  );
  await lords.wake(sleeper);
  const shield = (): number =>
    (game.db.prepare("SELECT lord ->> 'shield' AS n FROM war_lords WHERE account = ?").get(sleeper.id) as { n: number })
      .n;
  await until(() => shield() < Date.now() + HOUR_MS);
  expect(shield()).toBeGreaterThan(arrive);
  expect(await send(late, party(late))).toEqual({ err: 'sleep' });
  vi.setSystemTime(arrive + 1000);
  await until(() => early.war().marches[0]?.state !== 'out');
  const { list } = await early.ask<{ list: object[] }>('fetchWarReports');
  expect(list[0]).toMatchObject({ bounced: true });
  vi.setSystemTime(shield() + 1000);
  expect(await send(late, party(late))).toEqual({});
});
