/*
 * These tests play arena fights, alliance battles, hills and titles against one running server and
 * its database, which all of them share in turn, so rows and the date left by one are there for
 * the next. A test registers lords with `newLord`, puts cities, alliances or times in place by
 * SQL, asks for something through `Lord.ask`, and then waits with `until` for what the server
 * pushes to the open page. Jumps of the faked date bring on the hour of a battle or the end of a
 * week. Results are checked in the pushed state and in the tables.
 */
import { gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { dayKey, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { DRUM_BONUS } from '../../../src/core/tables/goods';
import type { City } from '../../../src/core/types/city';
import { fieldPower } from '../../../src/game/battles/resolve';
import { foundCourt } from '../../../src/game/court/court';
import { departMission, postMission } from '../../../src/game/missions/missions';
import { pvpTeamOf, TITLE_REST_MS } from '../../../src/game/online/pvp';
import { FEUD_FINAL_SHARE } from '../../../src/game/online/season';
import { server } from '../../../src/net/address';
import type { ArenaRecord, FieldRecord, PvpPush, PvpState } from '../../../src/net/records/pvp';
import { connect, type GameSession } from '../../../src/net/session';
import { holdStill } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import { NO_LOOT } from '../war/trips';

/** Battles between lords, through the calls and the socket of the real server, while the calendar runs ahead. */

useSockets();
/**
 * Opened once for the whole run. `restart` is used within tests to show what outlasts the memory
 * of the server, while the rows stay.
 */
const game = new RealGame();
/**
 * The pages that are open now. The interval below holds the heroes of each still, and `afterEach`
 * closes them; whoever closes one earlier takes it out of this list.
 */
let sessions: GameSession[] = [];
let frames: NodeJS.Timeout;

/** A Monday morning. */
const START = Date.UTC(2026, 10, 2, 6);
/**
 * The real pause between two ticks and also the step of the calendar, so between jumps the faked
 * date goes at about the pace of real time.
 */
const FRAME = 25;

beforeAll(async () => {
  // Nothing but `Date` is faked. Timers, sockets and `vi.waitFor` need real time to go on, and
  // `performance.now` stays real until a test puts a spy on it.
  vi.useFakeTimers({ toFake: ['Date'], now: START });
  await game.open();
  server.base = game.url;
  frames = setInterval(() => {
    // The calendar stands wherever a test puts it, and goes on from there.
    vi.setSystemTime(Date.now() + FRAME);
    // Heroes who lived on might lie dead at home in the hour of their battle.
    for (const session of sessions) holdStill(session);
  }, FRAME);
});
afterEach(() => {
  for (const session of sessions) session.close();
  sessions = [];
});
afterAll(async () => {
  // The interval has to end first: one more tick after `useRealTimers` would set the date again.
  clearInterval(frames);
  vi.useRealTimers();
  await game.close();
});

/**
 * Looks every 50 ms of real time, for a minute at most. A check that throws counts as not yet
 * true, so the getters of `Lord` may be used before their news has come. The message of a failure
 * is the source of the check, which tells what was waited for.
 */
const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check(), String(check)).toBe(true), { timeout: 60_000, interval: 50 });

/**
 * One player with two ways to the server: `ask` calls it directly with his token, `net` is his
 * open page with its own copy of his city. `net` is unset until `enter` has run.
 */
class Lord {
  net!: GameSession;
  /**
   * Gathered over all his pages: a second `enter` adds to the same list, so counts of events go on
   * from before.
   */
  events: PvpPush[] = [];
  constructor(
    readonly id: number,
    readonly name: string,
    readonly token: string,
  ) {}
  /**
   * A field and not a method, so it keeps its token when it is taken out of a lord by
   * destructuring, as the test of the hill wanted by several does.
   */
  ask = (op: string, args: object = {}): Promise<Record<string, unknown>> => game.ask(op, args, this.token);
  /**
   * What was pushed last, not an answer to a question. After an `ask` it may still be the old
   * state, hence the `until` after most changes.
   */
  get pvp(): PvpState {
    const state = this.net.news.last.pvp?.state;
    if (!state) throw new Error('no news of battles');
    return state;
  }
  /**
   * The page's own New Realm, not a copy: what a test changes here, such as a wound, is known to
   * the server after the page has sent it, for which `net.flush` is there.
   */
  get realm(): City {
    if (!this.net.root.realm) throw new Error('no New Realm');
    return this.net.root.realm;
  }
  async enter(): Promise<void> {
    const { net } = await connect(this.token, null);
    this.net = net;
    sessions.push(net);
    // News with a state but without an event is left out, so the length of `events` counts what
    // happened and not how often the state was sent.
    net.listen('pvp', ({ event }) => {
      if (event) this.events.push(event);
    });
    await net.flush();
    await until(() => net.news.last.pvp !== undefined);
  }
}

/**
 * Registers him and lets him enter once, so that a city of his is stored, then replaces that row
 * by a grown city and lets him enter again to load it. The twelve heroes by default are more than
 * an arena team of ten; a test that needs a weak lord asks for fewer.
 */
async function newLord(name: string, heroes = 12): Promise<Lord> {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  const lord = new Lord(id, name, String(token));
  await lord.enter();
  lord.net.close();
  sessions = sessions.filter((net) => net !== lord.net);
  // As long as the server counts him as present, it may still save his first city over the row
  // written below.
  await vi.waitFor(() => expect(game.play.present(id)).toBe(false), 60_000);
  const city = grownCity(4, 1);
  city.realm = grownCity(heroes, 1, { x: 168, y: 525 });
  city.treasury = 1e6;
  // The grown city takes over the `sync` of the stored one. It is spread last below, so it wins
  // over any that `grownCity` brings.
  const { sync } = game.stored(id);
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify({ ...city, sync })), id);
  await lord.enter();
  return lord;
}

/** A lord who has left; his stored city is as `work` leaves it, and so old. */
async function asleep({ id, net }: Lord, age: number, work: (city: City) => void): Promise<void> {
  // What the page has not sent yet goes out before it closes, so that `work` starts from his
  // latest city.
  await net.flush();
  net.close();
  await until(() => !game.play.present(id));
  // His last save is still being written.
  await game.play.towns.get(id).turn;
  const city = game.stored(id);
  work(city);
  const state = gzipSync(JSON.stringify(city));
  // With `at` set back by `age`, the server takes the city for one that was saved so long ago, and
  // has that much time to make up for.
  game.db.prepare('UPDATE cities SET state = ?, at = ? WHERE account = ?').run(state, Date.now() - age, id);
  // Whatever the server held of him in memory goes with the restart, so the row just written is
  // what counts.
  await game.restart();
}

/**
 * Adds up the log of honour instead of reading his balance, so it shows whether something was paid
 * twice. The sum over no rows is null, which becomes 0.
 */
const honourOf = ({ id }: Lord): number =>
  (game.db.prepare('SELECT sum(change) AS n FROM honor_log WHERE account = ?').get(id) as { n: number | null }).n ?? 0;

test('a lonely lord fights Shadow Lords until his tickets are used, shops, and the week pays him once', async () => {
  const ada = await newLord('Adalet');
  await until(() => ada.pvp.foes.length === 6);
  expect(ada.pvp.foes.every(({ ai, n }) => ai && n === 10)).toBe(true);
  const powers = ada.pvp.foes.map(({ power }) => power);
  // The six have to offer a choice: the strongest has more than 1.4 times the power of the
  // weakest, as 1500 would have beside 1000.
  expect(Math.max(...powers) / Math.min(...powers)).toBeGreaterThan(1.4);

  // A foe who is not on her list is refused, and it costs no ticket: five fights still follow.
  expect(await ada.ask('pvpArenaFight', { foe: 12345, rev: 0 })).toEqual({ err: 'foe' });
  for (let fight = 1; fight <= 5; fight++) {
    // Whom she has just read of may have been replaced already.
    await vi.waitFor(async () => {
      // Read anew at each try, as the list may have changed since the last one. The copy keeps
      // `sort` from turning round the list in the pushed state.
      const [weakest] = [...ada.pvp.foes].sort((a, b) => a.power - b.power);
      expect(await ada.ask('pvpArenaFight', { foe: weakest?.id, rev: 0 })).toEqual({});
    }, 60_000);
    // Each fight brings one event and takes one ticket, so after the third there are three events
    // and 5 - 3 = 2 tickets. Waiting for both keeps the next round from starting on old news.
    await until(() => ada.events.length === fight);
    await until(() => ada.pvp.tickets === 5 - fight);
    // Wounds would empty the team before the tickets are.
    for (const hero of ada.realm.heroes) hero.hurt = undefined;
  }
  expect(await ada.ask('pvpArenaFight', { foe: ada.pvp.foes[0]?.id, rev: 0 })).toEqual({ err: 'tickets' });
  const { w, l, honor, rating, fights } = ada.pvp;
  // Every fight is either won or lost, each is listed, and the honour she is shown is the sum of
  // the log.
  expect([w + l, fights.length, honor]).toEqual([5, 5, honourOf(ada)]);
  const record = await ada.ask('loadArenaFight', { id: fights[0]?.id });
  // A Shadow Lord has no account, so the defender is 0.
  expect(record).toMatchObject({ att: ada.id, def: 0, ai: true });

  // This goes past `honor_log`, so from here on her balance is no longer the sum that `honourOf`
  // gives.
  game.db.prepare('UPDATE pvp_lords SET honor = honor + 500').run();
  expect(await ada.ask('pvpShopBuy', { item: 'ticket' })).toEqual({});
  const [hero] = ada.realm.heroes;
  expect(await ada.ask('pvpShopBuy', { item: 'glad', hero: hero?.id })).toEqual({});
  // The same hero cannot get it twice at a time, and the refusal costs nothing, as the sum below
  // shows.
  expect(await ada.ask('pvpShopBuy', { item: 'glad', hero: hero?.id })).toEqual({ err: 'busy' });
  expect(await ada.ask('pvpShopBuy', { item: 'banner', color: 3 })).toEqual({});
  await until(() => hero?.glad === 1 && ada.pvp.banner === 3);
  // Three purchases went through: 20 + 60 + 100 = 180 of the 500 granted, so she has 320 more than
  // after her fights. The single ticket is the one she bought.
  expect(ada.pvp).toMatchObject({ tickets: 1, honor: honor + 500 - 20 - 60 - 100 });

  const gold = ada.realm.treasury;
  vi.setSystemTime(START + 7 * DAY_MS);
  await until(() => ada.pvp.season > 0 && ada.pvp.w === 0);
  // A new week brings the rating halfway back to 1000: 1060 would become 1030, and 940 would
  // become 970.
  expect(ada.pvp.rating).toBe(Math.round((1000 + rating) / 2));
  expect(ada.pvp.lastLg).toBeGreaterThanOrEqual(0);
  await until(() => ada.realm.log.some(({ msg }) => msg.includes('season over')));
  expect(ada.realm.treasury).toBeGreaterThan(gold);
  // Taken after the prize has come. The restart gives the server a chance to find the finished
  // week once more, and the sum must not grow by it.
  const paid = honourOf(ada);
  await game.restart();
  await until(() => ada.net.live);
  expect(honourOf(ada)).toBe(paid);
});

test('a lord who was beaten while away may strike back once, without a ticket', async () => {
  // Twelve heroes against three, so that the attack succeeds and there is something to avenge.
  const [bora, cem] = [await newLord('Borazan'), await newLord('Cemalet', 3)];
  await cem.net.flush();
  // Resets the time of the list of foes for all lords, so that it is made anew and can hold a lord
  // who has just come.
  game.db.prepare('UPDATE pvp_lords SET foesAt = 0').run();
  await until(() => bora.pvp.foes.some(({ id }) => id === cem.id));
  expect(await bora.ask('pvpArenaFight', { foe: cem.id, rev: 0 })).toEqual({});
  await until(() => cem.events.some(({ k }) => k === 'defended'));
  const [insult] = cem.pvp.fights;
  // `won` speaks of the attacker: for the beaten lord it is true while `mine` is false.
  expect(insult).toMatchObject({ mine: false, won: true, canRev: true, att: bora.id });
  // Both began with 1000, and what one gains the other loses, so the sum stays 2000.
  expect(bora.pvp.rating + cem.pvp.rating).toBe(2000);
  expect(cem.realm.heroes.every(({ hurt }) => hurt === undefined)).toBe(true);

  // Revenge belongs to the one who was attacked; the attacker cannot use the same fight for a free
  // one.
  expect(await bora.ask('pvpArenaFight', { foe: cem.id, rev: insult?.id })).toEqual({ err: 'revenge' });
  const { tickets } = cem.pvp;
  const before = honourOf(cem);
  // Her best have been hurt since: he meets the team of whose strength he has read.
  for (const hero of bora.realm.heroes.slice(0, 2)) hero.hurt = Date.now() + HOUR_MS;
  // The wounds are known to his page alone until now. Without this the server would still see a
  // healthy team, and the check of its power below would prove nothing.
  await bora.net.flush();
  expect(await cem.ask('pvpArenaFight', { foe: bora.id, rev: insult?.id })).toEqual({});
  await until(() => cem.events.some(({ k }) => k === 'fought'));
  await until(() => cem.pvp.fights[0]?.rev === true);
  const { input } = (await cem.ask('loadArenaFight', { id: cem.pvp.fights[0]?.id })) as unknown as ArenaRecord;
  // The defending side is as strong as the power in his list said, though two of its heroes have
  // been hurt since.
  expect(fieldPower(input.b.f)).toBe(insult?.power);
  // The arguments of an event are stored as a JSON array. `->>` gives its first element as text,
  // which is why it is parsed below; the highest `n` is the newest.
  const told = game.db.prepare(
    "SELECT a ->> '$[0]' AS result FROM events WHERE account = ? AND c = '_pvpRes' ORDER BY n DESC",
  );
  const { result } = told.get(cem.id) as { result: string };
  expect(JSON.parse(result)).toMatchObject({ fight: cem.pvp.fights[0]?.id, honor: honourOf(cem) - before });
  expect(cem.pvp.tickets).toBe(tickets);
  // Who wins this one is not fixed by the test, so either amount will do.
  expect([6, 30]).toContain(honourOf(cem) - before);
  expect(await cem.ask('pvpArenaFight', { foe: bora.id, rev: insult?.id })).toEqual({ err: 'revenge' });
  // Wounds end by the server's clock.
  vi.setSystemTime(Date.now() + HOUR_MS);
  await until(() => cem.realm.heroes.every(({ hurt }) => hurt === undefined));
  // Fight 1 was fought in the test before this one, and whoever had no part in it may not load it.
  // This relies on the tests running in order on the same database.
  expect(await bora.ask('loadArenaFight', { id: 1 })).toEqual({ err: 'bad' });

  // Once a day between the same two: friends could live on it.
  game.db.prepare('UPDATE pvp_lords SET foesAt = 0').run();
  await until(() => bora.pvp.foes.some(({ id }) => id === cem.id));
  expect(await bora.ask('pvpArenaFight', { foe: cem.id, rev: 0 })).toEqual({});
  await until(() => cem.events.filter(({ k }) => k === 'defended').length === 2);
  expect(cem.pvp.fights[0]).toMatchObject({ mine: false, won: true, canRev: false });
});

// Follows nine heroes on three ways: out on a raid, out on a mission, and sent out by an order
// that came after the city was stored. The server has to count who is home from the stored city,
// the time gone by and the orders still waiting.
test('a sleeping lord is defended by all who are home by now, in the arena and at his Stone Court', async () => {
  const uyku = await newLord('Uykucu');
  const team = pvpTeamOf(uyku.realm, () => true).map(({ id }) => id);
  const [robber = 0, guard = 0] = team;
  // Runs on the stored city. The first of the team is on raid 7, the next eight are on a mission,
  // and one of these, `guard`, is also posted at the Stone Court. So nine are away, and the tenth
  // stays at home.
  const sendOut = ({ realm }: City): void => {
    if (!realm) return;
    foundCourt(realm);
    Object.assign(realm.kk ?? {}, { g: [guard] });
    postMission(realm);
    const [mission] = realm.missions.list;
    if (!mission) throw new Error('no mission');
    mission.heroes = team.slice(1, 9);
    departMission(realm, mission);
    for (const hero of realm.heroes) if (team.slice(0, 9).includes(hero.id)) hero.state = 'away';
    Object.assign(realm.heroes.find(({ id }) => id === robber) ?? {}, { raid: 7 });
  };
  // How many the server would put up at this moment: first for the arena, with ten at most, then
  // as guards of the Stone Court.
  const defence = async (): Promise<number[]> => {
    const fighters = await game.play.look(uyku.id, { about: 'fighters', ids: 'team', at: Date.now(), most: 10 });
    const court = await game.play.look(uyku.id, { about: 'court', now: Date.now() });
    return [fighters?.f.length ?? 0, court?.defence?.guards.length ?? 0];
  };
  // `trip` is the same 7 as the `raid` of the robber, which ties this return to him.
  const back = { trip: 7, loot: NO_LOOT, fame: 0, foe: 'Ada', boss: false };
  await asleep(uyku, HOUR_MS, sendOut);
  game.play.order(uyku.id, 1, '_raidBack', back);
  // The mission is over within the hour he has slept, and the waiting order brings back the
  // robber, so all can fight and the guard stands at his post.
  expect(await defence()).toEqual([10, 1]);
  // The stored city stands as he left it.
  expect(game.stored(uyku.id).realm?.heroes.filter(({ state }) => state === 'away')).toHaveLength(9);
  // Whom he sent out in his last moment, before his city was stored, is on the way.
  const raiders = { trip: 8, heroes: team.slice(0, 4), part: 'boss', foe: 'Ada' } as const;
  game.play.order(uyku.id, 1, '_march', raiders);
  // Of twelve heroes four have marched, which leaves eight. The guard is the second of the team
  // and so among those four.
  expect(await defence()).toEqual([8, 0]);
});

/**
 * Founds an alliance straight in the tables and returns its id. The first lord given becomes its
 * leader, the others are members, which matters for whatever only a leader may do.
 */
function found(tag: string, ...lords: Lord[]): number {
  const add = 'INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, 0)';
  const ally = Number(game.db.prepare(add).run(tag, `The ${tag}`, tag.toLowerCase()).lastInsertRowid);
  const join = game.db.prepare('INSERT INTO members (account, ally, role, joined) VALUES (?, ?, ?, 0)');
  for (const [i, { id }] of lords.entries()) join.run(id, ally, i ? 'member' : 'leader');
  return ally;
}

test('alliances meet on Saturday, and who takes the first hill rules the realm', async () => {
  const [dila, emre, fatih] = [await newLord('Dilara'), await newLord('Emrah'), await newLord('Fatihan', 6)];
  const lords = [dila, emre, fatih];
  const [wolves, owls] = [found('WLF', dila, emre), found('OWL', fatih)];
  // A feud has a row for each side, so it is written in both directions. With it the two meet each
  // other in the battle of this week.
  const feud = game.db.prepare("INSERT OR REPLACE INTO feuds (ally, week, foe, tag, name) VALUES (?, ?, ?, '', '')");
  for (const [ally, foe] of [
    [wolves, owls],
    [owls, wolves],
  ])
    feud.run(ally, weekStartKey(dayKey(Date.now())), foe);
  const team = (lord: Lord, n: number): number[] => pvpTeamOf(lord.realm, () => true, n).map(({ id }) => id);
  // An `id` of 0 means the coming Saturday's battle; other battles are signed up for by their own
  // number.
  const sign = (lord: Lord, id: number, n: number) => lord.ask('pvpFieldSign', { id, heroes: team(lord, n) });
  // Five heroes are the most one lord may bring.
  expect(await sign(dila, 0, 6)).toEqual({ err: 'many' });
  expect(await dila.ask('pvpFieldSign', { id: 0, heroes: [987_654] })).toEqual({ err: 'bad' });
  expect(await emre.ask('pvpFieldTactic', { id: 0, tac: 'wall' })).toEqual({ err: 'role' });
  // Two want the last places in one moment, before somebody who has signed up leaves the alliance.
  const goer = 99_999;
  game.db.exec(`INSERT INTO accounts (id, name, called, pass, made) VALUES (${goer}, 'Goer', 'Goer', '', 0);
    INSERT INTO members (account, ally, role, joined) VALUES (${goer}, ${wolves}, 'member', 0)`);
  // Signs somebody up past the checks of the server. The made-up heroes only take up places here.
  const places = `INSERT INTO battle_heroes (battle, account, ally, heroes) SELECT id, ?, a, ? FROM battles WHERE a = ?`;
  game.db.prepare(places).run(goer, JSON.stringify(Array.from({ length: 41 }, (_, i) => i)), wolves);
  // With 41 places gone, the first five make 46 and still fit, the next five would make 51 and do
  // not. Both ask at once, so the server has to count and write in one step, or both would get in.
  const answers = await Promise.all([sign(dila, 0, 5), sign(emre, 0, 5)]);
  expect(answers.filter(({ err }) => err === 'full')).toHaveLength(1);
  // His 41 places must be free again as soon as he is no longer a member, or the lords could not
  // all sign up below.
  game.db.prepare('DELETE FROM members WHERE account = ?').run(goer);
  for (const lord of lords) expect(await sign(lord, 0, 5)).toEqual({});
  expect(await dila.ask('pvpFieldTactic', { id: 0, tac: 'wall' })).toEqual({});
  // One of the two had got in already and signs up again: that replaces his entry, so there are 10
  // and not 15.
  await until(() => emre.pvp.fields[0]?.signed === 10 && emre.pvp.fields[0].tac === 'wall');
  expect(emre.pvp.fields[0]).toMatchObject({ kind: 'week', state: 'open', at: emre.pvp.weekly, my: team(emre, 5) });

  const start = emre.pvp.weekly;
  // Their city knows of it, and keeps them at home for it, until it begins.
  const due = () => emre.net.root.realm?.pvp?.due;
  await until(() => Object.keys(due() ?? {}).length === 5);
  // Keyed by hero, each with the time of the battle that he is kept for.
  expect(due()).toEqual(Object.fromEntries(team(emre, 5).map((id) => [id, start])));
  vi.setSystemTime(start - MINUTE_MS);
  expect(await sign(fatih, 0, 3)).toEqual({ err: 'closed' });
  vi.setSystemTime(start);
  await until(() => lords.every(({ events }) => events.some(({ k }) => k === 'field')));
  const [field] = fatih.pvp.fields;
  expect(field).toMatchObject({ state: 'live', a: { tag: 'WLF' }, b: { tag: 'OWL' }, mine: 'b' });
  // While a battle is live, the state does not yet tell who wins.
  expect(field?.won).toBeUndefined();
  const { own } = (await fatih.ask('loadFieldFight', { id: field?.id })) as { own: object };
  expect(Object.keys(own)).toHaveLength(3);
  await until(() => Object.keys(due() ?? {}).length === 0);
  vi.setSystemTime(start + 600_000);
  await until(() => fatih.pvp.fields[0]?.state === 'done');
  // 1 stands for side a, whoever reads it: this lord is on side b and has lost. The winners have
  // 40 honour each, he has 10.
  expect(fatih.pvp.fields[0]?.won).toBe(1);
  expect(lords.map(honourOf)).toEqual([40, 40, 10]);
  const told = (key: string) => game.db.prepare('SELECT 1 FROM chat_lines WHERE sys = ?').get(key) !== undefined;
  // Lists the lines of chat that are missing, so a failure names them.
  expect(['start', 'tactic', 'won', 'lost', 'mvp'].filter((key) => !told(`pvp.sys.${key}`))).toEqual([]);
  await until(() => emre.realm.heroes.some(({ pvpW }) => pvpW === 1));
  // Saturday's battle is the final of the feud.
  await until(() => (emre.net.news.last.ally?.ally?.feud?.final ?? 0) >= FEUD_FINAL_SHARE.rivalMin);

  // Nobody but guards stands on the hills yet, and on Hill Day there are half as many.
  const hillDay = dila.pvp.hillDay.from;
  expect(await dila.ask('pvpDeclare', { hill: 0, hours: 2, hd: false })).toEqual({ err: 'bad' });
  expect(await dila.ask('pvpDeclare', { hill: 0, hours: 4, hd: true })).toEqual({ err: 'hd' });
  // What was refused with `hd` a moment ago is taken thirteen hours before Hill Day.
  vi.setSystemTime(hillDay - 13 * HOUR_MS);
  await until(() => dila.net.live);
  expect(await dila.ask('pvpDeclare', { hill: 0, hours: 4, hd: true })).toEqual({});
  // The war stands once the city that pays for it is stored.
  await until(() => dila.pvp.fields.some(({ kind }) => kind === 'hill'));
  const paid = game.db.prepare("SELECT r FROM events WHERE c = '_pvpPay'").get() as { r: string };
  expect(Number(paid.r)).toBeGreaterThan(0);
  expect(await dila.ask('pvpDeclare', { hill: 1, hours: 4, hd: false })).toEqual({ err: 'cd' });
  const id = dila.pvp.hills[0]?.fight;
  expect(await sign(dila, Number(id), 5)).toEqual({});
  expect(await sign(emre, Number(id), 1)).toEqual({});
  vi.setSystemTime(hillDay);
  await until(() => dila.pvp.fields.some((one) => one.id === id && one.state === 'live'));
  // Who adds only one hero makes the guards stronger by one.
  const guarded = (await dila.ask('loadFieldFight', { id })) as unknown as FieldRecord;
  expect(fieldPower(guarded.input.b.f) / fieldPower(guarded.input.a.f)).toBeCloseTo(0.525, 2);
  // He has lost a declared war today.
  game.db.prepare("INSERT INTO honor_log (account, kind, change, time) VALUES (?, 'war', 10, ?)").run(emre.id, hillDay);
  vi.setSystemTime(hillDay + 600_000);
  await until(() => fatih.pvp.hills[0]?.ally?.tag === 'WLF');
  await until(() => emre.realm.pvp?.hill === 0.2);
  expect(fatih.realm.pvp?.hill).toBeUndefined();
  const result = game.db.prepare(
    `SELECT a ->> '$[0].mins' AS mins, a ->> '$[0].fame' AS fame FROM events WHERE account = ? AND c = '_pvpRes'
     ORDER BY n DESC LIMIT 1`,
  );
  // The same victory for both, but he who has lost a war today gets 40 minutes instead of 60, and
  // 15 fame instead of 20.
  const prizes = [dila, emre].map(({ id: lord }) => result.get(lord));
  expect(prizes).toMatchObject([
    { mins: 60, fame: 20 },
    { mins: 40, fame: 15 },
  ]);

  await until(() => dila.pvp.throne.me);
  expect(await fatih.ask('pvpGiveTitle', { title: 'builder', name: 'Emrah' })).toEqual({ err: 'lord' });
  expect(await fatih.ask('pvpAskTitle', { title: 'jester' })).toEqual({ err: 'bad' });
  expect(await fatih.ask('pvpAskTitle', { title: 'trader' })).toEqual({});
  await until(() => dila.pvp.throne.reqs.length === 1);
  expect(await dila.ask('pvpGiveTitle', { title: 'trader', user: fatih.id })).toEqual({});
  await until(() => fatih.realm.throne?.id === 'trader');
  // The name is found in small letters, too; it is refused because this title was given just now.
  expect(await dila.ask('pvpGiveTitle', { title: 'trader', name: 'emrah' })).toEqual({ err: 'thcd' });
  expect(await fatih.ask('pvpAskTitle', { title: 'hunter' })).toEqual({ err: 'asked' });
  // In its second hour it is given to him once more, and lasts from then on.
  const first = fatih.realm.throne?.until ?? 0;
  vi.setSystemTime(Date.now() + TITLE_REST_MS);
  expect(await dila.ask('pvpGiveTitle', { title: 'trader', user: fatih.id })).toEqual({});
  await until(() => (fatih.realm.throne?.until ?? 0) >= first + TITLE_REST_MS);

  // Next Saturday only one alliance comes: the Lords' Army meets it, and is no stronger for a drum.
  expect(await sign(fatih, 0, 5)).toEqual({});
  game.db.prepare('UPDATE pvp_lords SET drum = 1 WHERE account = ?').run(fatih.id);
  vi.setSystemTime(fatih.pvp.weekly);
  await until(() => fatih.pvp.fields[0]?.state === 'live');
  expect(fatih.pvp.fields[0]?.b).toBeUndefined();
  const { input } = (await fatih.ask('loadFieldFight', { id: fatih.pvp.fields[0]?.id })) as unknown as FieldRecord;
  // The army is measured by his side without the drum, at 0.95 of it. The drum then lifts his side
  // alone, by the root of 1 + `DRUM_BONUS`, so the share falls below 0.95 by as much.
  expect(fieldPower(input.b.f) / fieldPower(input.a.f)).toBeCloseTo(0.95 / Math.sqrt(1 + DRUM_BONUS), 1);
});

/**
 * Leads a lord into a New Age, which takes his New Realm from him. The building and the heroes at
 * home are put in place so that the command is accepted, for which `exec` returns null. The wait
 * at the end is for the server to have noticed, too.
 */
async function newAge({ id, net, realm }: Lord): Promise<void> {
  Object.assign(realm.plots[5] ?? {}, { type: 'spacetech', level: 3 });
  for (const hero of [...net.root.heroes, ...realm.heroes]) hero.state = 'town';
  expect(net.exec(0, 'newAge', { confirmed: true })).toBeNull();
  await net.flush();
  await until(() => game.play.towns.card(id)?.realm === 0);
}

test('a city that never pays for its war keeps nobody from his', async () => {
  const [still, gul, young] = [await newLord('Sessizhan'), await newLord('Gulbahar'), await newLord('Yenicagan')];
  const [stl, roses] = [found('STL', still), found('GUL', gul)];
  found('YNG', young);
  const declare = (lord: Lord, to: number) => lord.ask('pvpDeclare', { to, hours: 4, hd: false });
  // From here on its page only listens.
  Object.assign(still.net.ws ?? {}, { send: () => {} });
  expect(await declare(still, roses)).toEqual({});
  // The first declaration between these two is not paid yet, and meanwhile it blocks one the other
  // way round. Five minutes later it no longer does.
  expect(await declare(gul, stl)).toEqual({ err: 'pending' });
  vi.setSystemTime(Date.now() + 5 * MINUTE_MS);
  expect(await declare(gul, stl)).toEqual({});
  await until(() => gul.pvp.fields[0]?.state === 'open');
  expect(await declare(young, stl)).toEqual({});
  await until(() => young.pvp.fields[0]?.state === 'open');
  const named = game.db.prepare('SELECT 1 FROM battle_heroes WHERE account = ?');
  const heroes = pvpTeamOf(young.realm, () => true, 3).map(({ id }) => id);
  expect(await young.ask('pvpFieldSign', { id: young.pvp.fields[0]?.id, heroes })).toEqual({});
  expect(named.get(young.id)).toBeDefined();
  await newAge(young);
  // Nobody counts any more on heroes who are gone.
  expect(named.get(young.id)).toBeUndefined();

  // The city pays by itself in the end: its gold comes back, and there is one war.
  const now = performance.now.bind(performance);
  // The server runs in this same process, so the spy puts its clock forward as well. `now` was
  // bound before: calling `performance.now` from within the mock would call the mock again without
  // end.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => now() + 5 * MINUTE_MS);
  const refund = game.db.prepare("SELECT 1 FROM gifts WHERE account = ? AND key LIKE 'war:%'");
  await until(() => refund.get(still.id) !== undefined);
  clock.mockRestore();
  await until(() => still.net.root.log.some(({ msg }) => /declaration of war .* gold back/.test(msg)));
  // The late payment founds no second war beside the one declared from the other side.
  expect(game.db.prepare('SELECT count(*) AS n FROM battles WHERE a = ?').get(stl)).toMatchObject({ n: 0 });

  // The others break up before it comes to their war: whoever paid for it has his gold back, too, but not in a New Age.
  game.db.prepare('DELETE FROM alliances WHERE id = ?').run(stl);
  vi.setSystemTime(gul.pvp.fields[0]?.at ?? 0);
  await until(() => refund.get(gul.id) !== undefined);
  vi.setSystemTime(Date.now() + HOUR_MS);
  await until(
    () => game.db.prepare("SELECT 1 FROM battles WHERE by = 'Yenicagan' AND state = 'void'").get() !== undefined,
  );
  // He paid, but the city that did so went with its age, so nothing comes back to him.
  expect(refund.get(young.id)).toBeUndefined();
  const said = game.db.prepare("SELECT sys FROM chat_lines WHERE sys LIKE '%Foe' ORDER BY id").all();
  expect(said).toEqual([{ sys: 'pvp.sys.voidFoe' }, { sys: 'pvp.sys.goneFoe' }]);
});

test('nobody prepares for a battle against those who have gone: a hill’s guards are back, a war is off', async () => {
  const [holder, claimant, foe] = [await newLord('Karacan'), await newLord('Lalezar'), await newLord('Mercanli')];
  // All three alliances are founded; only the number of the first is needed later.
  const [held] = [found('HLD', holder), found('CLM', claimant), found('FOE', foe)];
  game.db.prepare('INSERT INTO hills (id, ally, until, safe) VALUES (4, ?, ?, 0)').run(held, Date.now() + DAY_MS);
  expect(await claimant.ask('pvpDeclare', { hill: 4, hours: 4, hd: false })).toEqual({});
  expect(await foe.ask('pvpDeclare', { to: held, hours: 4, hd: false })).toEqual({});
  await until(() => holder.pvp.fields.length === 2 && claimant.pvp.fields[0]?.b?.tag === 'HLD');
  expect(await foe.ask('allyOp', { op: 'disband' })).toEqual({});
  await until(() => holder.pvp.fields.length === 1);
  const told = game.db.prepare("SELECT ally FROM chat_lines WHERE sys = 'pvp.sys.brokenUp'");
  // The line goes to the alliance that was to be attacked, and to no other.
  expect(told.all()).toEqual([{ ally: held }]);
  // Whoever paid for it may be another than he who has ended his alliance.
  expect(game.db.prepare("SELECT 1 FROM gifts WHERE account = ? AND key LIKE 'war:%'").get(foe.id)).toBeDefined();
  expect(await holder.ask('allyOp', { op: 'disband' })).toEqual({});
  // The claim itself stays when the holder is gone: it just has no opponent from an alliance any
  // more, and the odds are those against guards.
  await until(() => holder.pvp.fields.length === 0 && claimant.pvp.fields[0]?.b === undefined);
  expect(claimant.pvp.fields[0]).toMatchObject({ state: 'open', k: 0.9 });
});

test('whoever falls in a battle defends his alliance in no other one of that minute, and its own war takes place', async () => {
  const [weak, ...foes] = [await newLord('Vurgunhan', 6), await newLord('Yamanhan'), await newLord('Zorluhan')];
  const attacked = found('VRG', weak);
  for (const [i, foe] of foes.entries()) {
    found(`YZ${i}`, foe);
    expect(await foe.ask('pvpDeclare', { to: attacked, hours: 4, hd: false })).toEqual({});
  }
  expect(await weak.ask('pvpDeclare', { hill: 2, hours: 4, hd: false })).toEqual({});
  await until(() => weak.pvp.fields.length === 3 && foes.every(({ pvp }) => pvp.fields[0]?.state === 'open'));
  const { at } = game.db.prepare('SELECT max(at) AS at FROM battles').get() as { at: number };
  // All three battles in which this alliance takes part move to the latest of their times, so they
  // begin together.
  game.db.prepare('UPDATE battles SET at = ? WHERE ? IN (a, b)').run(at, attacked);
  for (const lord of [weak, ...foes])
    for (const { id } of lord.pvp.fields) {
      // The same five are named for each of his three battles, so the server has to settle who can
      // still come to which.
      const heroes = pvpTeamOf(lord.realm, () => true, 5).map((hero) => hero.id);
      expect(await lord.ask('pvpFieldSign', { id, heroes })).toEqual({});
    }
  for (const { net } of [weak, ...foes]) await net.flush();
  vi.setSystemTime(at + 1000);
  await until(() => weak.pvp.fields.every(({ state }) => state !== 'open'));
  const defended = weak.pvp.fields.filter(({ mine }) => mine === 'b');
  const [came = [], next = []] = defended.map(({ my }) => my);
  // Neither defence may be empty, or the check below, that no hero is in both, would hold for
  // nothing.
  expect([came.length, next.length].sort()).not.toContain(0);
  expect(came.filter((hero) => next.includes(hero))).toEqual([]);
  // His own attack has all five, whatever the two defences have cost him.
  expect(weak.pvp.fields.find(({ mine }) => mine === 'a')?.my).toHaveLength(5);
  // Who breaks up before it is over is still known by name there.
  for (const foe of foes) expect(await foe.ask('allyOp', { op: 'disband' })).toEqual({});
  vi.setSystemTime(at + HOUR_MS);
  await until(() => weak.pvp.fields.every(({ state }) => state === 'done'));
  expect(weak.pvp.fields.map(({ a }) => a.tag).sort()).toEqual(['VRG', 'YZ0', 'YZ1']);
});

test('whoever visits another city hears there of the battles of his alliance, and of little else from home', async () => {
  const [host, guest] = [await newLord('Misafirci'), await newLord('Gezginhan')];
  const [own] = [found('GZG', guest), found('EVS', host)];
  guest.net.close();
  sessions = sessions.filter((net) => net !== guest.net);
  // This page is not put into `sessions`, so the test closes it by itself at the end.
  const { net } = await connect(guest.token, host.id);
  const heard: unknown[] = [];
  net.listen('chat', ({ sys, text }) => void heard.push(sys ?? text));
  const battle = () => net.news.last.pvp?.state?.fields[0];
  expect(await host.ask('pvpDeclare', { to: own, hours: 4, hd: false })).toEqual({});
  host.net.chat('w', 'Good morning');
  await until(() => battle()?.state === 'open' && host.pvp.fields.length > 0);
  const heroes = pvpTeamOf(host.realm, () => true, 5).map(({ id }) => id);
  expect(await host.ask('pvpFieldSign', { id: battle()?.id, heroes })).toEqual({});
  await host.net.flush();
  vi.setSystemTime(battle()?.at ?? 0);
  await until(() => battle()?.state === 'live');
  vi.setSystemTime(Date.now() + 600_000);
  await until(() => battle()?.state === 'done' && heard.length > 1);
  // The greeting of the host is missing here: of the chat, just the two lines about the battle
  // reach the guest. Who wins is left open.
  expect(heard).toEqual(['pvp.sys.declaredOn', expect.stringMatching(/^pvp\.sys\.(won|lost)$/)]);
  expect(net.news.last.pvp?.state).toMatchObject({ foes: [], rank: [] });
  expect(Object.keys(net.news.last).sort()).toEqual(['chat', 'pvp', 'war']);
  net.close();
});

test('of all who want a hill at the same hour one goes on to it, unhurt, and who doesn’t come has to rest', async () => {
  const wanted = [await newLord('Gelmeyen', 3), await newLord('Halidehan'), await newLord('Ilgazhan')] as const;
  const [absent, ...rivals] = wanted;
  const allies = wanted.map((lord, i) => found(`HL${i}`, lord));
  const declare = (lord: Lord) => lord.ask('pvpDeclare', { hill: 3, hours: 4, hd: false });
  for (const lord of wanted) {
    expect(await declare(lord)).toEqual({});
    await until(() => lord.pvp.fields[0]?.state === 'open');
  }
  // They declared one after the other, so their times differ until this sets them all to the
  // latest.
  game.db.exec('UPDATE battles SET at = (SELECT max(at) FROM battles WHERE hill = 3) WHERE hill = 3');
  // The first lord signs up nobody, on purpose.
  for (const { net, pvp, realm, ask } of rivals) {
    const heroes = pvpTeamOf(realm, () => true, 5).map(({ id }) => id);
    expect(await ask('pvpFieldSign', { id: pvp.fields[0]?.id, heroes })).toEqual({});
    await net.flush();
  }
  await until(() => rivals.every(({ pvp }) => pvp.fields[0]?.rivals));
  type Row = { a: number; b: number; at: number; end: number; won: number; state: string };
  const battles = () => game.db.prepare('SELECT * FROM battles WHERE hill = 3 ORDER BY id').all() as Row[];
  const states = () => battles().map(({ state }) => state);
  vi.setSystemTime((battles()[2]?.at ?? 0) + 1000);
  // In order of id: the one without heroes is out, the claims of the two rivals wait, and a fourth
  // battle between those two has begun.
  await until(() => states().join() === 'shun,open,open,live');
  const said = game.db.prepare("SELECT args FROM chat_lines WHERE ally = ? AND sys = 'pvp.sys.hillShun'");
  const { args } = said.get(allies[0]) as { args: string };
  expect(JSON.parse(args)).toMatchObject({ hl: 3, came: 0, n: 3 });
  // It stays among the battles of his alliance, without a winner.
  await until(() => absent.pvp.fields[0]?.state === 'done');
  expect(absent.pvp.fields[0]?.won).toBeUndefined();
  const way = battles()[3];
  expect([way?.a, way?.b].sort()).toEqual(allies.slice(1).sort());
  vi.setSystemTime(way?.end ?? 0);
  await until(() => states().includes('lost') && states().includes('live'));
  // Row 1 is the claim of the first rival. If it is live he has won the way to the hill, otherwise
  // the second has. `absent` merely satisfies the type.
  const winner = rivals[battles()[1]?.state === 'live' ? 0 : 1] ?? absent;
  // He meets the guards with all his heroes, and is paid once, for that.
  await until(() => winner.pvp.fields.some(({ kind, state }) => kind === 'hill' && state === 'live'));
  const hill = winner.pvp.fields.find(({ kind }) => kind === 'hill');
  const { input } = (await winner.ask('loadFieldFight', { id: hill?.id })) as unknown as FieldRecord;
  // All five are there again after the fight between the rivals, and that fight has paid no
  // honour.
  expect([input.a.f.length, honourOf(winner)]).toEqual([5, 0]);
  // A day after the declaration it would otherwise be free to declare again.
  vi.setSystemTime(Date.now() + 21 * HOUR_MS);
  await until(() => absent.net.live);
  expect(await declare(absent)).toEqual({ err: 'cd' });
});

test('a lord whose New Realm has gone with its age has the gold of the arena’s week in his new city', async () => {
  const ege = await newLord('Egehan');
  // The foe is read within the function, so each new try takes the one who stands first by then.
  const fight = async () => expect(await ege.ask('pvpArenaFight', { foe: ege.pvp.foes[0]?.id, rev: 0 })).toEqual({});
  await vi.waitFor(fight, 60_000);
  await until(() => ege.pvp.w + ege.pvp.l === 1);
  const { root } = ege.net;
  const fought = game.db.prepare('SELECT team FROM pvp_lords WHERE account = ?');
  expect(fought.get(ege.id)).not.toEqual({ team: '[]' });
  await newAge(ege);
  // No hero of the next New Realm is a champion for what another one of his number has won.
  await until(() => (fought.get(ege.id) as { team: string }).team === '[]');
  vi.setSystemTime(Date.now() + 7 * DAY_MS);
  // The New Realm that fought is gone, so the message with the gold has to be in the log of the
  // root city.
  await until(() => root.log.some(({ msg }) => /arena’s week is over.*💰/.test(msg)));
});

test('whoever wants a hill whose holder’s week is up by then meets its guards, also if the server has slept until then', async () => {
  const [holder, claimant] = [await newLord('Onceki'), await newLord('Sonraki')];
  const [held] = [found('ONC', holder), found('SNR', claimant)];
  // The hold ends in an hour while the battle is at least four hours away, so the holder has no
  // claim to defend by then.
  game.db
    .prepare('INSERT OR REPLACE INTO hills (id, ally, until, safe) VALUES (2, ?, ?, 0)')
    .run(held, Date.now() + HOUR_MS);
  expect(await claimant.ask('pvpDeclare', { hill: 2, hours: 4, hd: false })).toEqual({});
  await until(() => claimant.pvp.fields[0]?.state === 'open');
  const heroes = pvpTeamOf(claimant.realm, () => true, 5).map(({ id }) => id);
  expect(await claimant.ask('pvpFieldSign', { id: claimant.pvp.fields[0]?.id, heroes })).toEqual({});
  await claimant.net.flush();
  expect(claimant.pvp.fields[0]?.b).toBeUndefined();
  // One jump passes both the end of the hold and the beginning of the battle, as if the server had
  // been down in between. The battle must still be against guards and not against the old holder.
  vi.setSystemTime(claimant.pvp.fields[0]?.at ?? 0);
  await until(() => claimant.pvp.fields[0]?.state === 'live');
  expect(claimant.pvp.fields[0]?.b).toBeUndefined();
});
