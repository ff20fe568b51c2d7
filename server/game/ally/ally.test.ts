/*
 * Plays through founding, joining, chatting, helping and giving with several lords on one running
 * game. A call answers {} or an err at once, while its effects reach the sessions later as news,
 * so state is awaited with until before it is checked. The tests share the game and its database,
 * and what one leaves behind can show up in the next. Where days or many gifts would be needed,
 * the tables are changed directly.
 */
import { afterEach, expect, test } from 'vitest';
import { DAY_MS, HOUR_MS, WEEK_MS } from '../../../src/core/spans';
import type { City } from '../../../src/core/types/city';
import { BANNER_TIER_MINUTES } from '../../../src/game/online/assist';
import type { AllianceRecord, AllianceState, AllianceSummary } from '../../../src/net/records/alliance';
import type { ChatHistory, ChatMessage } from '../../../src/net/records/chat';
import type { GameSession } from '../../../src/net/session';
import { type Sleeper, until } from '../../../tests/wire/lords';
import { lordsOf } from '../../../tests/wire/opened';
import { RealGame } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import { thisWeek } from '../calendar';

/** Lords found an alliance and live in it: through the calls and the socket of the real server, as a page does it. */

const game = new RealGame();
const lords = lordsOf(game, () => grownCity(8, 2));

afterEach(() => lords.sleep());

/**
 * The answer is {} when the action was done, otherwise an object with the reason in err.
 */
const op = (lord: Sleeper, name: string, args = {}) => lord.ask('allyOp', { op: name, ...args });
/**
 * The latest news that this session has got, which may lag behind the server.
 */
const stateOf = (net: GameSession): AllianceState => net.news.last.ally as AllianceState;
const allyOf = (net: GameSession): AllianceRecord => stateOf(net).ally as AllianceRecord;

test('an alliance is founded, grows, changes hands, and nobody does in it what is not his to do', async () => {
  const [ada, bo, cem] = [await lords.add('Adela'), await lords.add('Borina'), await lords.add('Cemile')];
  const [a, b, c] = [await lords.wake(ada), await lords.wake(bo), await lords.wake(cem)];
  // Noted before the founding, to see below that the city has paid for it.
  const gold = a.root.treasury;
  expect(await op(ada, 'found', { name: 'Wolves!', tag: 'WLF' })).toEqual({ err: 'name' });
  // The tag is sent in small letters and comes back as WLF.
  expect(await op(ada, 'found', { name: 'Gri Kurtlar', tag: 'wlf' })).toEqual({});
  // Until her city has paid the name is held, and she can found no second one.
  expect(await op(bo, 'found', { name: 'GRI KURTLAR', tag: 'ABC' })).toEqual({ err: 'taken' });
  await until(() => allyOf(a)?.tag === 'WLF');
  expect(a.root.treasury).toBeLessThan(gold);
  const { id } = allyOf(a);

  expect(await op(bo, 'apply', { ally: id })).toEqual({});
  // A second application to the same alliance is refused while the first is open.
  expect(await op(bo, 'apply', { ally: id })).toEqual({ err: 'applied' });
  expect(await bo.ask('allyList')).toMatchObject({ list: [{ id, admits: ada.name }] });
  await until(() => allyOf(a).apps.some((one) => one.id === bo.id));
  expect(await op(cem, 'accept', { user: bo.id })).toEqual({ err: 'noally' });
  expect(await op(ada, 'accept', { user: bo.id })).toEqual({});
  // The invitation finds Cemile though her name is written small.
  expect(await op(ada, 'invite', { name: 'cemile' })).toEqual({});
  // Two sessions have to catch up here: Cemile's with the invitation, Borina's with the
  // membership.
  await until(() => stateOf(c).invites.length === 1 && allyOf(b)?.n === 2);
  expect(await op(cem, 'join', { ally: id })).toEqual({});
  await until(() => allyOf(a).n === 3);

  // A plain member may neither throw anybody out nor write rules. After the promotion below Borina
  // may do both, but still can't throw out the leader.
  expect(await op(bo, 'kick', { user: cem.id })).toEqual({ err: 'role' });
  expect(await op(bo, 'rules', { rules: 'all mine' })).toEqual({ err: 'role' });
  expect(await op(ada, 'promote', { user: bo.id })).toEqual({});
  expect(await op(bo, 'kick', { user: ada.id })).toEqual({ err: 'role' });
  expect(await op(bo, 'profile', { about: 'We <b>howl</b>', req: 3 })).toEqual({});
  // The text comes back as it was written, tags included.
  expect(await cem.ask('allyProfile', { id })).toMatchObject({
    about: 'We <b>howl</b>',
    req: 3,
    leader: { id: ada.id },
  });

  for (const rules of ['', 'Be kind', 'Be kind', 'Be very kind']) expect(await op(bo, 'rules', { rules })).toEqual({});
  game.db.prepare('INSERT INTO mutes (account, until) VALUES (?, ?)').run(bo.id, Date.now() + HOUR_MS);
  // A mute covers more than the chat: rules and profile are texts that others read, too.
  for (const [what, args] of [
    ['rules', { rules: 'Be loud' }],
    ['profile', { about: 'The loud', req: 0 }],
  ] as const)
    expect(await op(bo, what, args)).toEqual({ err: 'muted' });
  game.db.exec('DELETE FROM mutes');
  const { a: lines } = await cem.ask<ChatHistory>('chatHistory');
  // Four calls have set the rules, one with nothing and one with the same words again, yet the
  // chat tells of them once.
  expect(lines.filter(({ sys }) => sys?.startsWith('ally.sys.rules'))).toHaveLength(1);

  // Plain objects inherit a property of this name, so a bare lookup in a table of materials would
  // find something. It has to be refused all the same.
  expect(await op(bo, 'donate', { mat: 'constructor' })).toEqual({ err: 'bad' });

  // The leader goes: the officer follows, and she can't come back today.
  expect(await op(ada, 'leave')).toEqual({});
  await until(() => allyOf(b).role === 'leader' && !stateOf(a).ally);
  expect(await op(ada, 'apply', { ally: id })).toEqual({ err: 'cd' });
  // Who is thrown out hears by whom.
  expect(await op(bo, 'kick', { user: cem.id })).toEqual({});
  await until(() => !stateOf(c).ally);
  expect(stateOf(c).out).toEqual({ ally: id, by: 'Borina', at: expect.any(Number) });
  expect(await op(bo, 'disband')).toEqual({});
  await until(() => !stateOf(b).ally);
  // The disbanded alliance is gone from the list; the next test counts on that when it compares
  // the whole list.
  expect(await cem.ask('allyList')).toEqual({ list: [] });
});

// Silence is made by moving the last visit of lords back in war_lords, and open calls are written
// straight into ally_calls with the age that the case needs.
test('who looks for an alliance finds those that answer, and a call that nobody answers makes room', async () => {
  const [fatma, lale] = [await lords.add('Fatimah'), await lords.add('Lalezar')];
  const { db } = game;
  const living = lords.ally('LIV', lale);
  const account = db.prepare("INSERT INTO accounts (name, pass, made) VALUES (?, '', 0)");
  // Twenty lords last seen 40 days ago. The first five get an alliance each; all twenty serve
  // further down as people with an open invitation.
  const gone = Array.from({ length: 20 }, (_, i) => ({ id: Number(account.run(`Gone ${i}`).lastInsertRowid) }));
  const left = db.prepare('INSERT INTO war_lords (account, lord) VALUES (?, ?)');
  for (const { id } of gone) left.run(id, JSON.stringify({ seen: Date.now() - 40 * DAY_MS }));
  const silent = gone.slice(0, 5).map((lord, i) => lords.ally(`GO${i}`, lord));
  const list = async () => (await fatma.ask<{ list: AllianceSummary[] }>('allyList')).list;
  const listed = async () => (await list()).map(({ id }) => id);
  const call = db.prepare('INSERT INTO ally_calls (ally, account, kind, time) VALUES (?, ?, ?, ?)');

  expect(await listed()).toEqual([living]);
  // Nobody is promised the answer of somebody who has stopped.
  const rest = db.prepare(
    "UPDATE war_lords SET lord = json_set(lord, '$.seen', lord ->> 'seen' - ?) WHERE account = ?",
  );
  const answers = [];
  // The first round moves Lalezar's last visit eight days back and the second takes that back. Her
  // alliance is listed both times, but after eight days without a name in admits.
  for (const days of [8, -8]) {
    rest.run(days * DAY_MS, lale.id);
    answers.push((await list())[0]?.admits);
  }
  expect(answers).toEqual([undefined, 'Lalezar']);
  expect(await op(fatma, 'apply', { ally: silent[0] })).toEqual({ err: 'asleep' });
  // Written into the table because apply refuses these alliances. Five open applications are as
  // many as Fatimah may have, so the sixth is refused below.
  for (const ally of silent) call.run(ally, fatma.id, 'app', Date.now() - DAY_MS);
  // What she has asked of them she can still take back.
  expect(await listed()).toHaveLength(6);
  expect(await op(fatma, 'apply', { ally: living })).toEqual({ err: 'apps' });
  // A week older, the first application no longer counts. That makes room for a new one, and its
  // alliance leaves the list: four silent ones and Lalezar's make five.
  db.prepare('UPDATE ally_calls SET time = time - ? WHERE ally = ?').run(WEEK_MS, silent[0] ?? 0);
  expect(await op(fatma, 'apply', { ally: living })).toEqual({});
  expect(await listed()).toHaveLength(5);

  // The same for invitations: with twenty open the next is refused, and once one of them has grown
  // too old it goes out.
  for (const { id } of gone) call.run(living, id, 'inv', Date.now() - DAY_MS);
  const [bahar] = [await lords.add('Baharane')];
  expect(await op(lale, 'invite', { user: bahar.id })).toEqual({ err: 'invs' });
  db.prepare('UPDATE ally_calls SET time = time - ? WHERE account = ?').run(WEEK_MS, gone[0]?.id ?? 0);
  expect(await op(lale, 'invite', { user: bahar.id })).toEqual({});

  // A world in which all have rested since has lost nobody.
  db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.seen', lord ->> 'seen' - ?)").run(40 * DAY_MS);
  // Open applications keep silent alliances on the list, as seen above, so they have to go before
  // the last check.
  db.exec('DELETE FROM ally_calls');
  // Lalezar's visit is now as old as those that hid the silent alliances at the start, yet hers is
  // listed: the others have moved back just as far.
  expect(await listed()).toEqual([living]);
});

test('each line of the chat reaches those whom it is meant for, and nobody who has blocked its author', async () => {
  const three = [await lords.add('Talker'), await lords.add('Friend'), await lords.add('Stranger')] as const;
  const [talker, friend, stranger] = three;
  lords.ally('TLK', talker, friend);
  const heard: Record<string, string[]> = {};
  const nets: GameSession[] = [];
  for (const lord of three) {
    const net = await lords.wake(lord);
    heard[lord.name] = [];
    net.listen('chat', ({ ch, text = '', from }: ChatMessage) => {
      // Lines without an author come from the game itself and would upset the counts.
      if (from) heard[lord.name]?.push(`${ch} ${text}`);
    });
    nets.push(net);
  }
  const [t, f, s] = nets as [GameSession, GameSession, GameSession];
  t.chat('w', 'to all');
  t.chat('a', 'to us');
  t.chat('p', 'to you', stranger.id);
  await until(() => heard['Talker']?.length === 3 && heard['Stranger']?.length === 2);
  // The author gets her own lines as well, the private one included.
  expect(heard).toEqual({
    Talker: ['w to all', 'a to us', 'p to you'],
    Friend: ['w to all', 'a to us'],
    Stranger: ['w to all', 'p to you'],
  });
  expect(await stranger.ask('blockUser', { user: talker.id, on: true })).toEqual({});
  t.chat('p', 'hello?', stranger.id);
  t.chat('w', 'hello!');
  // Friend's third line and Talker's fifth show that both new messages have gone out. Without
  // waiting for them, Stranger's count of two could merely mean that they were late.
  await until(() => heard['Friend']?.length === 3 && heard['Talker']?.length === 5);
  expect(heard['Stranger']).toHaveLength(2);
  const errors: string[] = [];
  s.listen('chatErr', ({ err }) => errors.push(err));
  // The block holds in both directions: Stranger can't write to somebody she has blocked either.
  s.chat('p', 'never mind', talker.id);
  s.chat('a', 'anybody?');
  await until(() => errors.length === 2);
  expect(errors).toEqual(['blocked', 'noally']);
  const history = (await stranger.ask('chatHistory')) as Record<'w' | 'a' | 'p', ChatMessage[]>;
  // The history leaves out the blocked author, too, even the lines that Stranger heard before the
  // block.
  expect([history.w, history.a, history.p].map((lines) => lines.filter(({ from }) => from).length)).toEqual([0, 0, 0]);
  expect(await friend.ask('reportUser', { user: talker.id, reason: 'spam' })).toEqual({});
  expect(await friend.ask('reportUser', { user: talker.id, reason: 'spam' })).toEqual({ err: 'dup' });
  expect(f.live).toBe(true);
});

// Follows one request for help and one gift through a build called off, a clock that runs ahead
// and a restart, then goes on to what gifts and coins can buy.
test('members help with builds and give for the level and the funds, each gift once, also when the server stops', async () => {
  const build = (city: City): void => {
    // Plot 0 is passed over, so it has no build when the 'nobuild' check asks for help with it.
    const plot = city.plots.findIndex(({ type }, i) => i > 0 && type);
    Object.assign(city.plots[plot] ?? {}, { build: { to: 9, start: city.time, end: city.time + 7200 } });
    city.treasury = 5_000_000;
    // It earned far more until lately, and prices follow only slowly.
    city.usual = 9000;
  };
  const [dora, emil] = [await lords.add('Doranna', build), await lords.add('Emilian', build)];
  const ally = lords.ally('HLP', dora, emil);
  const [d, e] = [await lords.wake(dora), await lords.wake(emil)];
  const plot = d.root.plots.findIndex((one) => one.build);
  expect(await op(dora, 'assist', { w: 0, plot })).toEqual({});
  expect(await op(dora, 'assist', { w: 0, plot })).toEqual({ err: 'dup' });
  expect(await op(dora, 'assist', { w: 0, plot: 0 })).toEqual({ err: 'nobuild' });
  await until(() => allyOf(e).assist.list.length === 1);
  const [request] = allyOf(e).assist.list;
  // Kept to see that the help brings the end nearer.
  const end = d.root.plots[plot]?.build?.end ?? 0;
  expect(await op(dora, 'assistHelp', { id: request?.id })).toEqual({ err: 'self' });
  expect(await op(emil, 'assistAll')).toEqual({});
  // assistAll has already helped with this request, so helping with it singly is refused.
  expect(await op(emil, 'assistHelp', { id: request?.id })).toEqual({ err: 'done' });
  await until(() => (d.root.plots[plot]?.build?.end ?? end) < end && allyOf(e).today === 1);

  // Who calls a build off takes back what he asked for, also when he has just asked, and asks anew for the same one.
  const anew = { ...d.root.plots[plot]?.build, a: undefined, to: 9, end: d.root.time + 7200 };
  for (let round = 0; round < 2; round++) {
    Object.assign(d.root.plots[plot] ?? {}, { build: undefined });
    await d.flush();
    // The request has to vanish for the other member before the next build begins, or the old one
    // could be mistaken for the new.
    await until(() => allyOf(e).assist.list.length === 0);
    Object.assign(d.root.plots[plot] ?? {}, { build: { ...anew } });
    await d.flush();
    expect(await op(dora, 'assist', { w: 0, plot })).toEqual({});
  }
  await until(() => allyOf(e).assist.list.length === 1);
  expect(allyOf(e).assist.list[0]?.id).toBe(d.root.plots[plot]?.build?.a);
  // By the clock it would be built, but the city has gone on more slowly without its lord.
  await d.flush();
  // Puts the recorded end far into the past. The server has to correct it from the city instead of
  // taking the build for finished.
  game.db.exec('UPDATE helps SET end = 1');
  await until(() => game.db.prepare('SELECT 1 FROM helps WHERE end > ?').get(Date.now()) !== undefined);

  const { treasury } = e.root;
  expect(await op(emil, 'donate', { mins: 60 })).toEqual({});
  // The gift of 60 minutes has used up the day.
  expect(await op(emil, 'donate', { mins: 60 })).toEqual({ err: 'daily' });
  expect(await op(emil, 'banner', { mins: 60 })).toEqual({ err: 'closed' });
  // It stops after the city has heard of the request, and before the alliance has.
  game.db.exec('UPDATE helps SET open = 0');
  await game.restart();
  // 1 from the help and 60 from the gift make 61. Had the restart lost the gift it would stay at
  // 1, and had it counted twice it would pass 61.
  await until(() => e.live && (allyOf(e)?.today ?? 0) === 61);
  expect(allyOf(e).assist.list).toHaveLength(1);
  const paid = treasury - e.root.treasury;
  expect(paid).toBeGreaterThan(0);
  const gift = game.db.prepare("SELECT args ->> 'n' AS n FROM chat_lines WHERE ally = ? AND sys = 'ally.sys.donated'");
  // One row, and with the same sum as in the log of the city: a gift announced again after the
  // restart would add a second.
  expect(gift.all(ally)).toEqual([{ n: e.root.log.find(({ k }) => k === 'ally.log.donate')?.p?.['n'] }]);
  expect(allyOf(e).xp).toBe(61);
  expect(allyOf(e).hearth).toMatchObject({ pts: 60, need: 120, kind: '' });
  expect(game.db.prepare('SELECT count(*) AS n FROM ally_dues').get()).toMatchObject({ n: 0 });

  // What a full week of gifts lights, and what coins buy.
  expect(await dora.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({ err: 'pool' });
  game.db.prepare("UPDATE ally_gifts SET n = 120 WHERE fund = 'pts' AND ally = ?").run(ally);
  // Emilian tries first, while the pool is full, so that the refusal is about his role and nothing
  // else.
  expect(await emil.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({ err: 'role' });
  expect(await dora.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({});
  expect(await dora.ask('akceOp', { op: 'buy', item: 'banner' })).toEqual({ err: 'akce' });
  game.db.prepare('INSERT OR REPLACE INTO ally_coins (account, n) VALUES (?, 500)').run(dora.id);
  expect(await dora.ask('akceOp', { op: 'buy', item: 'banner' })).toEqual({});
  // 350 coins would be enough for another banner, so it is the limit that refuses it.
  expect(await dora.ask('akceOp', { op: 'buy', item: 'banner' })).toEqual({ err: 'limit' });
  // 500 coins less the price of 150 leave 350.
  await until(() => d.root.cosm.own.includes('banner.ally') && allyOf(d)?.akce.n === 350);

  // Whoever has left makes the banner no dearer, but what was reached without him isn't had cheaper once he is back.
  expect(await op(emil, 'leave')).toEqual({});
  await until(() => allyOf(d).members.length === 1);
  expect(allyOf(d).banner.n).toBe(1);
  game.db
    .prepare("INSERT INTO ally_gifts VALUES (?, ?, 'bn', ?, ?)")
    .run(ally, thisWeek(), dora.id, BANNER_TIER_MINUTES[0]);
  const reached = game.db.prepare('UPDATE ally_weeks SET bn = 1, bnAt = ? WHERE ally = ?');
  reached.run(Date.now(), ally);
  const tier = () => game.db.prepare('SELECT max(bn) AS bn FROM ally_weeks WHERE ally = ?').get(ally);
  const guest = await lords.add('Gastin');
  const joins = async (lord: Sleeper) => {
    // Takes away the wait after leaving, which answered 'cd' in the first test and would keep
    // Emilian from coming back at once.
    game.db.exec('DELETE FROM ally_waits');
    expect(await op(dora, 'invite', { user: lord.id })).toEqual({});
    expect(await op(lord, 'join', { ally })).toEqual({});
    return tier();
  };
  // The guest comes first and the tier stays. Emilian had left before it was reached, so his
  // return takes it back to 0.
  expect([await joins(guest), await joins(emil)]).toMatchObject([{ bn: 1 }, { bn: 0 }]);
  // But what he has helped to reach falls for no newcomer when he goes once more and comes back.
  reached.run(1, ally);
  // The tier now carries the time 1, long before this leaving, so it counts as reached while he
  // was there.
  expect(await op(emil, 'leave')).toEqual({});
  expect(await joins(emil)).toMatchObject({ bn: 1 });
});
