/*
 * Plays wars between test lords against one running server and its database, and checks what each
 * of them is answered, shown and left with. The first four lords enter once and live through the
 * whole file, so alliances, reports and used heroes of one test are the starting point of the
 * next, and the order of the tests matters. A lord acts by asking the server; what he sees is then
 * polled until it fits. Hurrying the game and writing straight to the tables bring about moments
 * which would otherwise take hours. Tests therefore wait for one stage of a march to show before
 * they push on to the next, and bring heroes home before they count on them again.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { BELL_MS, freeForMarch } from '../../../src/game/online/war';
import type { Lord } from '../../../tests/wire/lords';
import { lordsOf } from '../../../tests/wire/opened';
import { RealGame } from '../../../tests/wire/realgame';
import { forget } from '../attempts';
import { NO_LOOT } from './trips';

/** What lords do for each other and against each other in war, through the real server. */

const game = new RealGame();
const lords = lordsOf(game);
let ada: Lord;
let bo: Lord;
let cem: Lord;
let foe: Lord;

// The awaits in the list run one after another, so each lord has entered before the next one
// begins, and all four are there when the alliance is made.
beforeAll(async () => {
  [ada, bo, cem, foe] = [
    await lords.enter('Adalet', 600),
    await lords.enter('Borana', 620),
    await lords.enter('Cemalet', 640),
    await lords.enter('Rivalin', 700),
  ];
  lords.ally('WLF', ada, bo, cem);
  // Without a WHERE this takes the shield from every lord who has entered so far. Raids and
  // rallies against a shielded lord turn back or are refused, as later tests show, and so those
  // which let new lords in take their shields away again.
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
});

/**
 * The expect inside makes a false condition throw, and that is what waitFor needs to try again: a
 * false that is merely returned would count as done. The condition must answer at once, since a
 * promise is not `true`; checks that have to ask the server use vi.waitFor directly. String(check)
 * puts the text of the condition into the failure, as it would otherwise say only that false is
 * not true.
 */
const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check(), String(check)).toBe(true), { timeout: 60_000, interval: 100 });
/**
 * Filters first and cuts afterwards, so heroes who are already on a march drop out and the same
 * call picks others the next time. With 14 free heroes, from 0 and n 8 it gives the first eight of
 * them; with only three free it gives three and doesn't complain.
 */
const party = ({ net }: Lord, from: number, n: number): number[] =>
  net.root.heroes
    .filter((hero) => hero.raid === undefined && freeForMarch(hero))
    .slice(from, from + n)
    .map(({ id }) => id);
/**
 * Counts heroes, not marches. The list of marches and the heroes of the city are two separate
 * things to read, so the tests wait until the one is empty and the other is 0 before they take a
 * lord to be wholly at home.
 */
const abroad = ({ net }: Lord): number => net.root.heroes.filter(({ raid }) => raid !== undefined).length;
/**
 * The tests read entry 0 as the latest report of a lord.
 */
const reportsOf = async (lord: Lord) => (await lord.ask('fetchWarReports')).list as Record<string, unknown>[];

test('allies gather against a rival, whom a friend has come to help, and share what he loses', async () => {
  const other = await lords.enter('Helperin', 720);
  const fox = lords.ally('FOX', foe, other);
  // The same two heroes are offered twice, and only the goal differs: ada is in another alliance,
  // foe is in his own. A refusal must leave them free, or the second call would have nobody to
  // send.
  expect(await other.ask('sendHelp', { to: ada.id, ids: party(other, 0, 2), w: 0 })).toEqual({ err: 'notally' });
  expect(await other.ask('sendHelp', { to: foe.id, ids: party(other, 0, 2), w: 0 })).toEqual({});
  // The march has to be seen on its way before the game is hurried. Afterwards `help` is 2 because
  // it counts the heroes who stand by him, not the one lord who sent them.
  await until(() => foe.war().marches.length === 1);
  game.hurry();
  await until(() => foe.war().help === 2);

  const raid = { to: foe.id, part: 'treasury', w: 0 };
  // A wait of 45 is refused, while 30, 60 and 120 are taken in these tests. The refused call must
  // not leave a rally behind, since the next one for the same goal would then be a twin.
  expect(await ada.ask('openRally', { ...raid, ids: party(ada, 0, 8), wait: 45 })).toEqual({ err: 'bad' });
  expect(await ada.ask('openRally', { ...raid, ids: party(ada, 0, 8), wait: 60, moves: ['volley'] })).toEqual({});
  // One alliance can't gather twice for the same goal at a time: ada's rally is open, so bo's is
  // refused even though his heroes are free.
  expect(await bo.ask('openRally', { ...raid, ids: party(bo, 0, 8), wait: 60 })).toEqual({ err: 'twin' });
  await until(() => bo.war().rallies?.length === 1);
  const rally = bo.war().rallies?.[0]?.id;
  expect(await foe.ask('joinRally', { rally, ids: party(foe, 0, 2), w: 0 })).toEqual({ err: 'noally' });
  // Its leader reads until when the nearest of them can still come.
  const [led, seen] = [ada, bo].map((lord) => lord.war().rallies?.[0]);
  // The two checks enclose the moment. If the rally sets out at minute 60 and bo's way to ada
  // takes 10, `joins` has to lie at 50 or later, but before 60.
  expect(led?.joins).toBeLessThan(led?.end ?? 0);
  expect(led?.joins).toBeGreaterThanOrEqual((seen?.end ?? 0) - (seen?.ways?.[0] ?? 0));
  expect(seen).not.toHaveProperty('joins');
  // Whoever has won there three times this week doesn't come again in company.
  const victory = JSON.stringify({ side: 'att', won: true, foeId: foe.id });
  const report = game.db.prepare("INSERT INTO war_reports (account, time, brief, more) VALUES (?, ?, ?, '{}')");
  // Three won attacks on foe are enough for the refusal. They are written as bare reports: the
  // side, the victory and the id of the foe are all that the brief holds.
  for (let i = 0; i < 3; i++) report.run(cem.id, Date.now(), victory);
  expect(await cem.ask('joinRally', { rally, ids: party(cem, 0, 8), w: 0 })).toEqual({ err: 'pair' });
  // But for his revenge.
  const squad = { ...raid, ids: party(cem, 0, 8) };
  expect(await cem.ask('fetchRaidEstimate', squad)).toMatchObject({ no: 'pair' });
  // The row gives cem a right against foe for one hour, and it outweighs the three victories: the
  // very same squad is no longer refused.
  game.db.prepare('INSERT INTO rights VALUES (?, ?, ?)').run(cem.id, foe.id, Date.now() + HOUR_MS);
  expect(await cem.ask('fetchRaidEstimate', squad)).not.toHaveProperty('no');
  game.db.prepare('DELETE FROM rights').run();
  // Both the right and the invented victories go again, so that whatever cem reads later comes
  // from rallies he was really in.
  game.db.prepare('DELETE FROM war_reports WHERE account = ?').run(cem.id);
  expect(await bo.ask('joinRally', { rally, ids: party(bo, 0, 8), w: 0 })).toEqual({});
  // A lord joins a rally once, with one party: further heroes of his are refused although they are
  // free.
  expect(await bo.ask('joinRally', { rally, ids: party(bo, 0, 2), w: 0 })).toEqual({ err: 'joined' });
  // He learns of it when it has set out, and not with what tactic.
  expect(foe.war().marches).toHaveLength(1);
  game.hurry();
  // There is one march for each lord in the rally, ada's and bo's, beside that of the helper,
  // which alone was there a moment ago. This hurry has ended only the gathering; the next one
  // brings them to the gate.
  await until(() => foe.war().marches.filter(({ kind }) => kind === 'rally').length === 2);
  const [first] = foe.war().marches.filter(({ kind }) => kind === 'rally');
  expect(first).not.toHaveProperty('atac');
  // The key is an `r` and the id of the rally, so one choice holds against all who come with it. A
  // single march is named with an `m` in the same place.
  expect(await foe.ask('setTactic', { key: `r${rally}`, side: 'def', tac: 'oil' })).toEqual({});
  expect(await foe.ask('setDefMoves', { def: ['prayer'], raid: `r${rally}` })).toEqual({});
  expect(await bo.ask('setTactic', { key: `r${rally}`, side: 'att', tac: 'night' })).toEqual({ err: 'bad' });
  const { records } = await ada.ask<{ records: { trips: { trip: string }[] } }>('myData');
  // The list with a single entry also checks that ada has exactly one trip. That trip must not
  // show her the tactic which foe has just chosen for his defence.
  expect(records.trips.map(({ trip }) => JSON.parse(trip))).toEqual([expect.not.objectContaining({ dtac: 'oil' })]);

  const gold = foe.net.root.treasury;
  game.hurry();
  // Both halves are needed: the marches have turned round, and the rally itself is gone. Only then
  // are the reports read.
  await until(() => ada.war().marches.every(({ state }) => state === 'back') && (ada.war().rallies?.length ?? 0) === 0);
  const [lost] = await reportsOf(foe);
  const shares = [(await reportsOf(ada))[0], (await reportsOf(bo))[0]];
  expect(lost).toMatchObject({ side: 'def', foe: 'Adalet', rally: 2 });
  expect(shares).toMatchObject([{ rally: 2, won: lost?.['won'] }, { rally: 2 }]);
  // Sharing must neither lose nor make gold. Of 1001 taken, 501 and 500 would do, but 500 and 500
  // would not. A share without a number would turn the sum into NaN and fail as well.
  expect(shares.reduce((sum, one) => sum + Number(one?.['gold']), 0)).toBe(lost?.['gold']);
  // Each of them reads what the other one carries home.
  const ends = game.db
    .prepare("SELECT a ->> '$[15]' AS mates, a ->> '$[17]' AS tac FROM events WHERE c = '_raidRep' ORDER BY account")
    .all();
  // And what the defence had chosen.
  expect(ends).toMatchObject(Array(2).fill({ tac: '["storm","oil"]' }));
  const carried = (lord: Lord, i: number) => ({ name: lord.name, gold: shares[i]?.['gold'] });
  // The rows come in the order of the accounts, ada's before bo's. So the first one names bo with
  // the gold of share 1, and the second one ada with that of share 0: nobody finds himself among
  // his mates.
  expect(ends.map((end) => JSON.parse((end as { mates: string }).mates))).toEqual([
    [carried(bo, 1)],
    [carried(ada, 0)],
  ]);
  // The lords stand in the order of the rally, its leader first, and the moves as a pair, those of
  // the attack before those of the defence.
  expect(await foe.ask('fetchWarReport', { id: lost?.['id'] })).toMatchObject({
    ral: [ada, bo].map(({ id, name }) => ({ u: id, n: name })),
    why: { mv: [['volley'], ['prayer']] },
  });
  // Each lord reads what his own moves have cost, and all who stood by the city.
  await vi.waitFor(async () => expect((await reportsOf(ada))[0]).toHaveProperty('fee'));
  const [{ fee } = {}] = await reportsOf(ada);
  // The log groups the digits, so a fee of 1200 reads 1,200, and it has a true minus sign instead
  // of a hyphen; the text searched for must have both. Exactly one such line means that she has
  // been charged once.
  expect(
    ada.net.root.log.filter(({ msg }) => msg.includes(`Arrow Rain (−${Number(fee).toLocaleString('en')} gold)`)),
  ).toHaveLength(1);
  const own = foe.net.root.log.some(({ msg }) => msg.includes('moves played: Temple Prayer'));
  const read = await Promise.all(
    [ada, bo, foe].map(async (lord) => lord.ask('fetchWarReport', { id: (await reportsOf(lord))[0]?.['id'] })),
  );
  // ada called the volley and pays for it, and bo called nothing and has no fee. Whether foe's
  // prayer was played depends on the battle, so his value is taken from his own log and not fixed
  // beforehand.
  expect(read.map((report) => report['fee'] !== undefined)).toEqual([true, false, own]);
  expect(read[0]?.['fee']).toBe(fee);
  expect(read).toMatchObject(Array(3).fill({ stood: [{ name: 'Helperin', n: 2 }] }));
  // Of all who fell together each of them knows his own.
  const losses = [
    await ada.ask('fetchWarReport', { id: shares[0]?.['id'] }),
    await bo.ask('fetchWarReport', { id: shares[1]?.['id'] }),
  ];
  // Put one after the other, ada's dead and bo's must give the whole list of the attack in its
  // order. That shows at once that no hero is missing, counted twice or shown to the wrong lord.
  expect(losses.flatMap((report) => report['ownDead'])).toEqual(losses[0]?.['attDead']);
  expect(losses.map((report) => (report['ownDead'] as string[]).length)).toEqual(shares.map((one) => one?.['deadAtt']));
  // Whoever stood by him hears of it, too, whether he has lost anybody or not.
  const { won } = lost ?? {};
  expect(await reportsOf(other)).toMatchObject([{ side: 'help', foe: 'Adalet', ally: 'Rivalin', won }]);
  // `won` comes from the report of foe but speaks of the attackers: true means that his city fell.
  // The log of the helper and the line in the chat both follow from it.
  const end = won ? 'The city was plundered.' : 'The city held!';
  await until(
    () =>
      other.net.root.log.filter(({ msg }) => msg.endsWith(`Rivalin against the raid by Adalet. ${end}`)).length === 1,
  );
  // All who were called to his aid read how it has ended.
  const said = game.db.prepare('SELECT sys FROM chat_lines WHERE ally = ? ORDER BY id DESC').get(fox);
  expect(said).toMatchObject({ sys: `ally.sys.${won ? 'fell' : 'held'}` });
  // Nothing here fixes who wins, so the loss of gold and the right to revenge are checked only
  // when the city has fallen.
  if (lost?.['won']) {
    expect(foe.net.root.treasury).toBeLessThan(gold);
    expect(foe.war().rev).toMatchObject([{ foe: ada.id }]);
  }
  game.hurry();
  await until(() => [ada, bo].every((lord) => lord.war().marches.length === 0 && abroad(lord) === 0));

  const [guest] = other.war().marches;
  expect(await ada.ask('recallMarch', { march: guest?.id })).toEqual({ err: 'bad' });
  // After the battle the helper may have no march left to call back, and then there is nothing to
  // do. If there is one, foe can send it home though it isn't his, while ada, who has no part in
  // it, was refused.
  if (guest) {
    expect(await foe.ask('recallMarch', { march: guest.id })).toEqual({});
    game.hurry();
    await until(() => other.war().marches.length === 0 && abroad(other) === 0);
  }
  // Whether the guests have been sent home or none was left, nobody may still be counted as help
  // when the next test begins.
  await until(() => foe.war().help === 0);
});

/** His heroes have waited at home for a rally that never set out. */
const stayed = ({ net }: Lord): boolean => net.root.log.some(({ msg }) => msg.includes('didn’t have to leave'));

/** They gather, strike and come home. */
async function rally(call: 'openRally' | 'openNestRally', goal: object, members: readonly Lord[]): Promise<void> {
  // The first of the members leads and the others join him in their order, so the list also
  // decides whose heroes wait at home and whose travel to him first.
  const [lead, ...rest] = members;
  if (!lead) return;
  // Each member brings eight heroes, if he has that many free. The rally must be his only one,
  // since its id is read from the first place of the list.
  expect(await lead.ask(call, { ...goal, ids: party(lead, 0, 8), w: 0, wait: 60 })).toEqual({});
  await until(() => lead.war().rallies?.length === 1);
  const id = lead.war().rallies?.[0]?.id;
  for (const lord of rest) expect(await lord.ask('joinRally', { rally: id, ids: party(lord, 0, 8), w: 0 })).toEqual({});
  game.hurry();
  // A rally which has broken up is gone from the list, and its state is then undefined. That isn't
  // 'gather' either, so the wait ends for it just as for one which has set out.
  await until(() => lead.war().rallies?.[0]?.state !== 'gather');
  game.hurry();
  // `every` is true for an empty list, so a lord whose heroes are back already doesn't hold up the
  // others. The last hurry is for those who are still on their way home.
  await until(() => members.every((lord) => lord.war().marches.every(({ state }) => state === 'back')));
  game.hurry();
  await until(() => members.every((lord) => lord.war().marches.length === 0 && abroad(lord) === 0));
}

test('only three lords together can strike a nest; its wounds stay, and its fall pays all of them', async () => {
  await until(() => game.db.prepare('SELECT count(*) AS n FROM nests').get() !== undefined);
  const { nests } = (await ada.ask('fetchWorld')) as { nests: { id: number; hp: number }[] };
  const nest = nests[0]?.id;
  const gather = (...members: Lord[]) => rally('openNestRally', { nest }, members);
  expect(await foe.ask('openNestRally', { nest: -1, ids: party(foe, 0, 2), w: 0, wait: 60 })).toEqual({ err: 'nest' });
  // There are two of them.
  expect(await foe.ask('openNestRally', { nest, ids: party(foe, 0, 2), w: 0, wait: 60 })).toEqual({ err: 'few' });
  await gather(ada, bo);
  // Two lords may open such a rally, as their alliance has three, but when the time is up only two
  // have gathered. They part without a blow, and the report says so with `apart`.
  expect((await reportsOf(ada))[0]).toMatchObject({ nest, bounced: true, apart: true });
  // ada leads, so her heroes never had to leave. Those of bo had gone to her and had to walk back,
  // and his log has no such line.
  expect([ada, bo].map(stayed)).toEqual([true, false]);

  // The first blow would fell it, also through its shield: all who have come have their part in it.
  game.db.prepare("UPDATE nests SET nest = json_set(nest, '$.hp', 100, '$.star', 5) WHERE id = ?").run(nest);
  await gather(ada, bo, cem);
  const [last] = await reportsOf(cem);
  expect(last).toMatchObject({ nest, won: true, rally: 3, gold: expect.any(Number) });
  expect(last).not.toHaveProperty('split');
  const { who } = await cem.ask<{ who: { dmg: number }[] }>('fetchWarReport', { id: last?.['id'] });
  // The nest has just 100 hit points left, and still each of the three is credited with more than
  // 10: the first blow doesn't take the whole of it from those who struck beside him.
  expect(who.map(({ dmg }) => dmg > 10)).toEqual([true, true, true]);
  await until(() => [ada, bo, cem].every(({ net }) => net.root.log.some(({ msg }) => msg.includes('Spoils of'))));
  expect(((await ada.ask('fetchWorld')) as { nests: object[] }).nests).not.toContainEqual(
    expect.objectContaining({ id: nest }),
  );
  const coins = game.db.prepare('SELECT count(*) AS n FROM ally_coins').get();
  // There is one row for each of the three lords, and none from the two lords who parted before
  // the nest.
  expect(coins).toMatchObject({ n: 3 });
});

test('a boss pays all who fell it together, also whom it would not have needed, and nobody for what others have done', async () => {
  const weak = "UPDATE map_bosses SET boss = json_set(boss, '$.hp', 1000, '$.at', ?) WHERE tier = 1";
  game.db.prepare(weak).run(Date.now() + HOUR_MS);
  // With `to: 0` the goal is no lord but a boss, which `tier` picks, and so there is no part of a
  // city to name.
  await rally('openRally', { to: 0, tier: 1, part: '' }, [ada, bo]);
  const prizes = game.db.prepare("SELECT account FROM events WHERE c = '_wbPrize' ORDER BY account").all();
  // Only those who were there are paid: cem is in the same alliance, but has stayed at home and
  // gets no prize.
  expect(prizes).toEqual([{ account: ada.id }, { account: bo.id }]);
  const { dealt } = game.db.prepare("SELECT boss ->> '$.fin.total' AS dealt FROM map_bosses WHERE tier = 1").get() as {
    dealt: number;
  };
  // Each blow is a whole number.
  expect(dealt).toBeLessThan(1050);
});

test('who relied on a lord hears that he goes, and who gathers against a boss or a nest that it is gone', async () => {
  const ally = game.db.prepare('SELECT ally FROM members WHERE account = ?').get(ada.id) as { ally: number };
  const told = game.db.prepare('SELECT sys, args FROM chat_lines WHERE ally = ? ORDER BY id DESC');
  // Reads the newest line of ada's alliance. After a recall it is called without any waiting, so
  // the line must have been written by the time the server answers.
  const last = () => {
    const { sys, args } = told.get(ally.ally) as { sys: string; args: string };
    return [sys, JSON.parse(args)];
  };
  const home = async (...all: Lord[]): Promise<void> => {
    game.hurry();
    await until(() => all.every((lord) => lord.war().marches.length === 0 && abroad(lord) === 0));
  };
  expect(await bo.ask('sendHelp', { to: ada.id, ids: party(bo, 0, 2), w: 0 })).toEqual({});
  await until(() => bo.war().marches.length === 1);
  expect(await bo.ask('recallMarch', { march: bo.war().marches[0]?.id })).toEqual({});
  expect(last()).toEqual(['ally.sys.helpLeave', { name: 'Borana', n: 2, def: 'Adalet' }]);
  await home(bo);

  // Calls and joins are kept for each lord under a key of their own. The rallies of the tests
  // before count towards them, so they are forgotten before ada and bo gather again.
  for (const lord of [ada, bo]) for (const what of ['rallies', 'joins']) forget(`${what} ${lord.id}`);
  expect(await ada.ask('openRally', { to: 0, tier: 0, part: '', w: 0, wait: 30, ids: party(ada, 0, 4) })).toEqual({});
  await until(() => bo.war().rallies?.length === 1);
  const rally = bo.war().rallies?.[0]?.id;
  expect(await bo.ask('joinRally', { rally, ids: party(bo, 0, 3), w: 0 })).toEqual({});
  await until(() => bo.war().marches.length === 1);
  expect(await bo.ask('recallMarch', { march: bo.war().marches[0]?.id })).toEqual({});
  expect(last()).toEqual(['ally.sys.rallyLeave', { name: 'Borana', n: 3, by: 'Adalet', id: rally }]);
  // A time of death in the future is enough to call off whoever is still gathering against this
  // boss. Nobody has struck it, so no prize or battle comes into it.
  const felled = game.db.prepare("UPDATE map_bosses SET boss = json_set(boss, '$.dead', ?) WHERE tier = 0");
  felled.run(Date.now() + HOUR_MS);
  await until(() => ada.war().rallies?.length === 0);
  expect(last()).toEqual(['wb.sys.rallyOff', { wb: 0, who: ada.name }]);
  // The boss has to stand again, since the next test gathers against the same tier.
  felled.run(0);
  await home(ada, bo);

  const { nests } = (await ada.ask('fetchWorld')) as { nests: { id: number; star: number }[] };
  // The star is read before the nest is deleted: the line in the chat still names it when the row
  // is gone.
  const { id, star } = nests[0] ?? {};
  expect(await ada.ask('openNestRally', { nest: id, w: 0, wait: 30, ids: party(ada, 0, 4) })).toEqual({});
  await until(() => ada.war().rallies?.length === 1);
  game.db.prepare('DELETE FROM nests WHERE id = ?').run(id);
  await until(() => ada.war().rallies?.length === 0);
  expect(last()).toMatchObject(['nest.sys.rallyOff', { nest: star }]);
  await home(ada);

  // Against a lord nobody marches alone who has called for others.
  const shield = game.db.prepare("SELECT lord ->> '$.shield' AS until FROM war_lords WHERE account = ?");
  const safe = Date.now() + HOUR_MS;
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0) WHERE account = ?").run(foe.id);
  // ada has an hour of shield when she calls the others. Nobody comes and she never sets out, so
  // at the end the shield must still hold the very same time: only calling for a rally doesn't
  // cost it.
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?) WHERE account = ?").run(safe, ada.id);
  const raid = { to: foe.id, part: 'treasury', w: 0, wait: 30 };
  expect(await ada.ask('openRally', { ...raid, ids: party(ada, 0, 4) })).toEqual({});
  await until(() => ada.war().rallies?.length === 1);
  game.hurry();
  await until(() => ada.war().rallies?.length === 0);
  expect(last()).toEqual(['ally.sys.rallyAlone', { def: 'Rivalin', who: ada.name }]);
  await home(ada);
  expect(shield.get(ada.id)).toMatchObject({ until: safe });
});

test('whoever leaves the alliance leaves its rallies and its cities, and a leader takes his rally with him', async () => {
  expect(await bo.ask('sendHelp', { to: ada.id, ids: party(bo, 0, 2), w: 0 })).toEqual({});
  const raid = { to: 0, tier: 0, part: '', w: 0, wait: 30 };
  expect(await cem.ask('openRally', { ...raid, ids: party(cem, 0, 4) })).toEqual({});
  await until(() => bo.war().rallies?.length === 1);
  const rally = bo.war().rallies?.[0]?.id;
  expect(await bo.ask('joinRally', { rally, ids: party(bo, 0, 4), w: 0 })).toEqual({});
  // bo now has two parties out, one with ada as help and one with cem for the rally. Both must
  // turn round when he is no longer a member.
  await until(() => bo.war().marches.length === 2);
  // He is taken out of the table and doesn't ask to leave, so the server has to notice by itself
  // that his marches have no alliance behind them.
  game.db.prepare('DELETE FROM members WHERE account = ?').run(bo.id);
  // Who has hardly left is home in a moment.
  await until(() => bo.war().marches.every(({ state }) => state === 'back'));
  // Whoever relied on him learns of it.
  await until(() => cem.war().rallies?.[0]?.players === 1);
  const said = game.db.prepare(
    "SELECT args ->> 'name' AS name FROM chat_lines WHERE sys = 'ally.sys.rallyLeave' ORDER BY id DESC",
  );
  expect(said.get()).toMatchObject({ name: 'Borana' });
  const squad = cem.war().marches[0]?.id;
  // This squad is the leader's own, and calling it back ends the whole rally. The count of 0 in
  // the table at the end proves that none is left over, neither his nor an older one.
  expect(await cem.ask('recallMarch', { march: squad })).toEqual({});
  // His own heroes have waited before his gate: nobody has to hurry them.
  await until(() => cem.war().marches.length === 0 && abroad(cem) === 0);
  game.hurry();
  await until(() => bo.war().marches.length === 0 && abroad(bo) === 0);
  // Only the others have been on the road.
  expect([cem, bo].map(stayed)).toEqual([true, false]);
  expect(game.db.prepare('SELECT count(*) AS n FROM rallies').get()).toMatchObject({ n: 0 });
});

test('a rally that the server forgets on its way is fought once, and everybody comes home but those of a lord who is gone', async () => {
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const guest = await lords.enter('Visitorin', 740);
  game.db
    .prepare('INSERT INTO members (account, ally, role, joined) SELECT ?, ally, role, 0 FROM members WHERE account = ?')
    .run(guest.id, ada.id);
  const raid = { to: foe.id, part: 'store', w: 0, wait: 120 };
  expect(await ada.ask('openRally', { ...raid, ids: party(ada, 0, 6) })).toEqual({});
  await until(() => guest.war().rallies?.length === 1);
  const rally = guest.war().rallies?.[0]?.id;
  for (const lord of [cem, guest])
    expect(await lord.ask('joinRally', { rally, ids: party(lord, 0, 4), w: 0 })).toEqual({});
  game.hurry();
  await until(() => foe.war().marches.filter(({ kind }) => kind === 'rally').length === 3);
  // Her heroes are already on the way when she leaves the game. From here on the test waits only
  // for ada and cem, as nobody is left to whom her party could return.
  expect(await guest.ask('deleteAccount', { name: guest.name })).toEqual({});

  const battles = (): number =>
    (
      game.db.prepare("SELECT count(*) AS n FROM events WHERE account = ? AND c = '_raidHit'").get(foe.id) as {
        n: number;
      }
    ).n;
  // foe has been raided in tests before, so both his battles and his reports are compared with
  // their number from before this one.
  const before = battles();
  const reports = (await reportsOf(foe)).length;
  // Her city doesn't answer while the line is down: the server stops with the battle in the air.
  foe.net.ws?.close();
  game.hurry();
  // The question to his city must have been written before the server stops. Otherwise the restart
  // would only show a battle that begins later, and not one that is already under way.
  await until(() => battles() === before + 1);
  await game.restart();
  await until(() => [ada, cem, foe].every(({ net }) => net.live));
  game.hurry();
  await until(() => [ada, cem].every((lord) => lord.war().marches.every(({ state }) => state === 'back')));
  // The server has taken up the old battle and not asked for a second one: with 1 event before
  // there are 2 now, and 3 would mean that it was fought twice. The reports have to grow by one in
  // the same way.
  expect(battles()).toBe(before + 1);
  expect(await reportsOf(foe)).toHaveLength(reports + 1);
  game.hurry();
  await until(() => [ada, cem].every((lord) => lord.war().marches.length === 0 && abroad(lord) === 0));
});

test('before a shield that outlasts the way nobody joins a rally, and those who have gathered keep their own', async () => {
  const [lead, mate, late, goal] = [
    await lords.enter('Leaderin', 840),
    await lords.enter('Matelord', 850),
    await lords.enter('Latelord', 860),
    await lords.enter('Goallord', 900),
  ];
  lords.ally('SUN', lead, mate, late);
  const shield = game.db.prepare(
    "UPDATE war_lords SET lord = json_set(lord, '$.shield', ?, '$.kind', 'bought') WHERE account = ?",
  );
  const shieldOf = ({ id }: Lord): number =>
    (game.db.prepare("SELECT lord ->> 'shield' AS end FROM war_lords WHERE account = ?").get(id) as { end: number })
      .end;
  for (const { id } of [lead, mate, late, goal]) shield.run(0, id);
  const raid = { to: goal.id, part: 'treasury', w: 0 };
  expect(await lead.ask('openRally', { ...raid, ids: party(lead, 0, 8), wait: 60 })).toEqual({});
  await until(() => late.war().rallies?.length === 1);
  const rally = late.war().rallies?.[0]?.id;
  // A function and not a value, because the answer changes: it is asked again after mate has
  // joined and the shield of the goal has gone up.
  const look = () => late.ask('fetchRaidEstimate', { ...raid, ids: party(late, 0, 8), rally });
  // His heroes go with those who are there already.
  expect(await look()).toMatchObject({ mates: 8, fall: expect.any(Number) });
  expect(await look()).not.toHaveProperty('no');
  expect(await mate.ask('joinRally', { rally, ids: party(mate, 0, 8), w: 0 })).toEqual({});
  await until(() => lead.war().rallies?.[0]?.players === 2);
  // Its leader sees whom he leads, and how they would fare together.
  const squads = [
    [lead.name, 8],
    [mate.name, 8],
  ];
  expect(lead.war().rallies?.[0]).toMatchObject({ mine: true, squads });
  // With no ids of his own the leader asks about the rally as it stands. His eight heroes are his
  // side, so `mates` counts only the eight of the other lord; late, who isn't in it, reads 16 for
  // the same rally.
  const whole = await lead.ask('fetchRaidEstimate', { ...raid, ids: [], rally });
  expect(whole).toMatchObject({ mates: 8, win: expect.any(Number) });

  const own = Date.now() + 5 * HOUR_MS;
  shield.run(own, mate.id);
  // That of the leader has gone up since he called them.
  shield.run(own, lead.id);
  const raised = "UPDATE war_lords SET lord = json_set(lord, '$.raised', ?) WHERE account = ?";
  // The mark lies after the call of the rally, and that is what lets the leader keep his shield
  // through the battle. mate has been given no such mark here.
  game.db.prepare(raised).run(Date.now(), lead.id);
  shield.run(Date.now() + 9 * HOUR_MS, goal.id);
  expect(await look()).toMatchObject({ mates: 16, no: 'shield' });
  expect(await late.ask('joinRally', { rally, ids: party(late, 0, 8), w: 0 })).toEqual({ err: 'shield' });
  game.hurry();
  await until(() => lead.war().rallies?.[0]?.state === 'out');
  // The rally sets out, but the shield of the goal has nine hours to go and would outlast the way.
  // As long as no fight is ahead, mate's shield is left as it was.
  expect(shieldOf(mate)).toBe(own);
  // It falls before they are there: they fight after all, and nobody can leave them any more.
  shield.run(0, goal.id);
  expect(await mate.ask('recallMarch', { march: mate.war().marches[0]?.id })).toEqual({ err: 'rally' });
  game.hurry();
  // Now they really attack. mate's shield falls to 0, while that of the leader keeps its five
  // hours.
  await until(() => shieldOf(mate) === 0);
  expect(shieldOf(lead)).toBe(own);
});

test('who is plundered by a lord who leaves the game meanwhile hears of it, and has his hours of peace', async () => {
  // The two cities are made so unequal that the raid has to succeed: strong heroes here, and over
  // there a single one with nothing built but the townhall. The victory is checked below as a
  // fixed value.
  const robber = await lords.enter('Robberin', 760, ({ heroes }) => {
    for (const hero of heroes) Object.assign(hero, { titan: 10, plus: 12, rune: 10, weapon: 9, armor: 9 });
  });
  const victim = await lords.enter('Victimin', 780, (city) => {
    city.heroes = city.heroes.slice(0, 1);
    for (const plot of city.plots) if (plot.type !== 'townhall') Object.assign(plot, { type: null, level: 0 });
  });
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  // The city fights, and what it answers gets lost for a while.
  const { net } = victim;
  const send = net.send.bind(net);
  // Only the messages of type `evr` are swallowed, and all others still go out, so the city stays
  // connected while the server waits for what it answers. The old send is bound first because it
  // is called without its object.
  net.send = (message) => (message['t'] === 'evr' ? undefined : send(message));
  const hit = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_raidHit'");
  expect(await robber.ask('sendRaid', { to: victim.id, part: 'store', w: 0, ids: party(robber, 0, 8) })).toEqual({});
  game.hurry();
  await until(() => hit.get(victim.id) !== undefined);
  expect(await robber.ask('deleteAccount', { name: robber.name })).toEqual({});
  // The robber is gone by now. The old send has to be back before the flush, or the answer would
  // be swallowed once more and the report would never come.
  net.send = send;
  await net.flush();
  await vi.waitFor(async () => expect(await reportsOf(victim)).toMatchObject([{ side: 'def', won: true }]), 60_000);
  await until(() => (victim.war().shield ?? 0) > Date.now());
});

test('a Sleep Shield turns a party back, and both lords read of it; one whose lord becomes an ally comes home, too', async () => {
  const [raider, sleeper] = [await lords.enter('Raiderin', 800), await lords.enter('Sleeperin', 820)];
  const shield = game.db.prepare(
    "UPDATE war_lords SET lord = json_set(lord, '$.shield', ?, '$.kind', 'sleep') WHERE account = ?",
  );
  const raid = async (): Promise<void> => {
    // The shield is taken away before each raid, since the parts before have left one standing.
    // Those who want it up again set it after the party has gone.
    shield.run(0, sleeper.id);
    const ids = party(raider, 0, 2);
    expect(await raider.ask('sendRaid', { to: sleeper.id, part: 'store', w: 0, ids })).toEqual({});
  };
  const homeward = (n: number): Promise<void> =>
    until(() => raider.war().marches.filter(({ state }) => state === 'back').length === n);
  // He hears of it on the way, can call them back, and pays nobody to be there sooner.
  await raid();
  await until(() => raider.war().marches.length === 1);
  const march = raider.war().marches[0]?.id;
  // A raid can't simply be called back. The same request for the same march is granted below, once
  // a shield stands before it.
  expect(await raider.ask('recallMarch', { march })).toEqual({ err: 'bad' });
  const end = Date.now() + 9 * HOUR_MS;
  shield.run(end, sleeper.id);
  // Each change is waited for before the next one is written. Otherwise the server might see only
  // the last value, and nothing would show that a shield can also vanish from a march.
  await until(() => raider.war().marches[0]?.shield === end);
  shield.run(0, sleeper.id);
  await until(() => raider.war().marches[0]?.shield === undefined);
  shield.run(end, sleeper.id);
  await until(() => raider.war().marches[0]?.shield === end);
  expect(await raider.ask('gemHurry', { key: `m${march}`, how: 'gem', cost: 99 })).toEqual({ err: 'hurry' });
  expect(await raider.ask('recallMarch', { march })).toEqual({});
  game.hurry();
  await until(() => raider.war().marches.length === 0 && abroad(raider) === 0);

  await raid();
  shield.run(Date.now() + 9 * HOUR_MS, sleeper.id);
  game.hurry();
  await homeward(1);
  const turned = { bounced: true, sleep: true, part: 'store' };
  // The list has to have exactly this one report: the party called back on its way has left none
  // behind, for either lord.
  expect(await reportsOf(raider)).toMatchObject([{ ...turned, side: 'att', foe: 'Sleeperin' }]);
  expect(await reportsOf(sleeper)).toMatchObject([{ ...turned, side: 'def', foe: 'Raiderin' }]);

  game.hurry();
  await until(() => raider.war().marches.length === 0 && abroad(raider) === 0);
  await raid();
  const ally = lords.ally('PAX', raider, sleeper);
  // Nobody is called against one of them, who will turn back.
  await new Promise((done) => setTimeout(done, 500));
  // That a line is missing can't be waited for, as it is missing from the start. The half second
  // before gives the server time to write one if it were going to.
  expect(
    game.db.prepare("SELECT 1 FROM chat_lines WHERE ally = ? AND sys = 'ally.sys.incoming'").get(ally),
  ).toBeUndefined();
  expect(raider.war().allyIn ?? []).toEqual([]);
  await until(() => sleeper.war().marches.length === 0);
  const key = `m${raider.war().marches[0]?.id}`;
  expect(await raider.ask('gemHurry', { key, how: 'gem', cost: 99 })).toEqual({ err: 'hurry' });
  game.hurry();
  await homeward(1);
  expect((await reportsOf(raider))[0]).toMatchObject({ bounced: true, sleep: false, turned: 'ally' });
  // It is still the report of the shield. A raider who turns back because he is an ally now reads
  // of it himself, but the other lord gets nothing new.
  expect(await reportsOf(sleeper)).toHaveLength(1);
});

test('allies who are called when a raid has set out can be there before it, and are home as soon', async () => {
  const [goal, friend] = [await lords.enter('Calledin', 860), await lords.enter('Nearbyin', 880)];
  const raider = await lords.enter('Nextdoor', 870);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const raid = { to: goal.id, part: 'treasury', w: 0, ids: party(raider, 0, 2) };
  expect(await raider.ask('sendRaid', raid)).toEqual({});
  await until(() => goal.war().marches.length === 1);
  // He stands alone when the clock first looks at it: those whom he joins then are called, too.
  await new Promise((done) => setTimeout(done, 500));
  const ally = lords.ally('CAL', goal, friend);
  const called = game.db.prepare("SELECT 1 FROM chat_lines WHERE ally = ? AND sys = 'ally.sys.incoming'");
  await until(() => called.get(ally) !== undefined && friend.war().allyIn?.length === 1);
  const [{ arrive: strikes } = { arrive: 0 }] = friend.war().allyIn ?? [];
  // The call has come while the raid is still further away than the bell, so it isn't the bell
  // that has brought it.
  expect(strikes - Date.now()).toBeGreaterThan(BELL_MS);
  expect(await friend.ask('sendHelp', { to: goal.id, ids: party(friend, 0, 2), w: 0 })).toEqual({});
  await until(() => friend.war().marches.length === 1);
  // The difference of these two is the friend's way. It is compared with the time which goal has
  // read, where a precision of −3 allows 500 ms, and later with his way home, which has to match
  // exactly.
  const [{ id, depart, arrive } = { id: 0, depart: 0, arrive: 0 }] = friend.war().marches;
  // The raided lord has read how long that takes.
  expect(arrive - depart).toBeCloseTo(goal.war().aid ?? 0, -3);
  expect(arrive + 5 * MINUTE_MS).toBeLessThan(strikes);
  // Only this one march is made due. Hurrying the whole game could bring the raid to the gate as
  // well, and the help has to be there before it.
  game.db.prepare('UPDATE trips SET due = 0 WHERE id = ?').run(id);
  await until(() => goal.war().help === 2);
  expect(await friend.ask('recallMarch', { march: id })).toEqual({});
  await until(() => friend.war().marches[0]?.state === 'back');
  const { back = 0, ret = 0 } = friend.war().marches[0] ?? {};
  expect(back - ret).toBe(arrive - depart);
  game.hurry();
  await until(() => [raider, friend].every((lord) => lord.war().marches.every(({ state }) => state === 'back')));
  game.hurry();
  await until(() => [raider, friend].every((lord) => lord.war().marches.length === 0 && abroad(lord) === 0));
});

test('a shield before a rally is told to its lords at once; whoever stays turns back unhurt, and pays for no moves', async () => {
  const [goal, friend] = [await lords.enter('Shieldin', 660), await lords.enter('Friendin', 670)];
  const ally = lords.ally('SHD', goal, friend);
  const shield = game.db.prepare(
    "UPDATE war_lords SET lord = json_set(lord, '$.shield', ?, '$.kind', 'bought') WHERE account = ?",
  );
  shield.run(0, goal.id);
  const raid = { to: goal.id, part: 'treasury', w: 0, wait: 60, moves: ['volley'] };
  // Her rallies in the tests before took her hours.
  forget(`rallies ${ada.id}`);
  // Counts the lines about moves that cost gold. ada has paid for a volley in an earlier test, so
  // the number is compared with the one from before and not with 0.
  const paid = (): number => ada.net.root.log.filter(({ msg }) => /moves played.*gold/.test(msg)).length;
  const before = paid();
  expect(await ada.ask('openRally', { ...raid, ids: party(ada, 0, 4) })).toEqual({});
  await until(() => cem.war().rallies?.length === 1);
  const rally = cem.war().rallies?.[0]?.id;
  expect(await cem.ask('joinRally', { rally, ids: party(cem, 0, 4), w: 0 })).toEqual({});
  await until(() => cem.war().rallies?.[0]?.mine === true);
  expect(cem.war().rallies?.[0]).not.toHaveProperty('shield');
  // What she has prepared is hers alone to know.
  expect([ada, cem].map((lord) => lord.war().rallies?.[0]?.moves)).toEqual([['volley'], undefined]);
  const end = Date.now() + 9 * HOUR_MS;
  shield.run(end, goal.id);
  await until(() => [ada, cem].every((lord) => lord.war().rallies?.[0]?.shield === end));
  game.hurry();
  await until(() => cem.war().rallies?.[0]?.state === 'out' && cem.war().marches[0]?.shield === end);
  // An ally is called to help only when it is gone.
  const called = game.db.prepare("SELECT args FROM chat_lines WHERE ally = ? AND sys = 'ally.sys.incoming'");
  const isCalled = (): boolean => called.get(ally) !== undefined && Boolean(friend.war().allyIn?.length);
  expect(await friend.ask('setDefTactic', { side: 'def', tac: 'gates' })).toEqual({});
  await until(() => friend.war().allyIn?.length === 0);
  expect(called.get(ally)).toBeUndefined();
  shield.run(0, goal.id);
  await until(isCalled);
  // Whoever could help reads how that would end.
  const help = friend.war().allyIn?.[0]?.id;
  const aid = { to: goal.id, part: 'treasury', ids: party(friend, 0, 6), w: 0, help };
  const alone = await friend.ask<{ def: number }>('fetchRaidEstimate', { ...aid, ids: party(friend, 0, 1) });
  // The two questions differ in five heroes, six against one, and `def` has to differ by just as
  // many: whoever is offered as help is counted on the side of the city.
  expect(await friend.ask('fetchRaidEstimate', aid)).toMatchObject({ win: expect.any(Number), def: alone.def + 5 });
  // ada asks about the same raid, but she isn't an ally of the raided lord, so she can't reckon
  // with it as help.
  expect(await ada.ask('fetchRaidEstimate', { ...aid, ids: party(ada, 0, 6) })).toEqual({ err: 'target' });
  // When the bell rings they know.
  const near = "UPDATE trips SET trip = json_set(trip, '$.arrive', ?) WHERE trip ->> 'to' = ?";
  game.db.prepare(near).run(Date.now() + 5 * MINUTE_MS, goal.id);
  const rung = game.db.prepare("SELECT 1 FROM trips WHERE trip ->> 'to' = ? AND trip ->> 'rung' = 1");
  // Both parties of the rally go through the bell, ada's and cem's, and still the allies are
  // called only once for the two of them together.
  await until(() => rung.all(goal.id).length === 2);
  expect(called.all(ally)).toHaveLength(1);
  shield.run(end, goal.id);
  await until(() => cem.war().marches[0]?.shield === end);
  const [squad] = cem.war().marches;
  expect(await cem.ask('recallMarch', { march: squad?.id })).toEqual({});
  expect(ada.war().rallies).toHaveLength(1);
  // Read before the hurry, because it moves the times. What has to stay the same is the length of
  // the way home, from `arrive` to `home` here and from `ret` to `back` afterwards.
  const { home = 0, arrive = 0 } = ada.war().marches[0] ?? {};
  game.hurry();
  await until(() => ada.war().marches.every(({ state }) => state === 'back'));
  // She has read when they will be home: that way is another than the one to the goal.
  const { back = 0, ret = 0 } = ada.war().marches[0] ?? {};
  expect(back - ret).toBe(home - arrive);
  const [report] = await reportsOf(ada);
  expect(report).toMatchObject({ bounced: true, turned: 'bought', rally: 1, foe: 'Shieldin' });
  // cem has left in time, so one lord is turned back at the gate, and both reports count him
  // alone. The one move that was prepared comes out as unplayed and costs nothing.
  expect(goal.war().turned).toEqual([{ id: expect.any(Number), foe: ada.name, raid: `r${rally}`, lords: 1 }]);
  expect(await ada.ask('fetchWarReport', { id: report?.['id'] })).toMatchObject({ unplayed: 1 });
  game.hurry();
  await until(() => [ada, cem].every((lord) => lord.war().marches.length === 0 && abroad(lord) === 0));
  expect(paid()).toBe(before);
});

test('whoever gathers for a lord who leaves the game, or against one, goes home and reads why', async () => {
  const [lead, mate, goal, friend] = [
    await lords.enter('Cagiran', 930),
    await lords.enter('Katilan', 940),
    await lords.enter('Giden', 960),
    await lords.enter('Dostluk', 970),
  ];
  const ally = lords.ally('GON', lead, mate);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  // Takes the lines about rallies in the order in which they were written, without their common
  // beginning, so that three whole rallies can be compared as one short list.
  const lines = (): string[] => {
    const told = game.db.prepare(
      "SELECT sys FROM chat_lines WHERE ally = ? AND sys LIKE 'ally.sys.rally%' ORDER BY id",
    );
    return (told.all(ally) as { sys: string }[]).map(({ sys }) => sys.replace('ally.sys.', ''));
  };
  const home = () => until(() => mate.war().marches.length === 0 && abroad(mate) === 0);
  const gather = async (to: number): Promise<void> => {
    const raid = { to, part: 'treasury', w: 0, wait: 60 };
    expect(await lead.ask('openRally', { ...raid, ids: party(lead, 0, 4) })).toEqual({});
    await until(() => mate.war().rallies?.length === 1);
    const rally = mate.war().rallies?.[0]?.id;
    expect(await mate.ask('joinRally', { rally, ids: party(mate, 0, 4), w: 0 })).toEqual({});
  };
  await gather(goal.id);
  expect(await goal.ask('deleteAccount', { name: goal.name })).toEqual({});
  await until(() => mate.war().rallies?.length === 0);
  game.hurry();
  await home();
  await until(() => lead.war().marches.length === 0 && abroad(lead) === 0);
  // One who joins them meanwhile is struck by nobody, nor by himself.
  await gather(friend.id);
  game.db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, ?, 'member', 0)").run(friend.id, ally);
  await until(() => mate.war().rallies?.length === 0);
  game.hurry();
  await home();
  await until(() => lead.war().marches.length === 0 && abroad(lead) === 0);
  await gather(foe.id);
  expect(await lead.ask('deleteAccount', { name: lead.name })).toEqual({});
  // The leader is gone with his account, and there is nobody left to ask about his marches. Only
  // mate's heroes have to find their way home.
  await until(() => mate.war().marches.every(({ state }) => state === 'back'));
  game.hurry();
  await home();
  const ends = ['rallyGone', 'rallyAlly', 'rallyLeft'];
  // Each rally gives three lines, its call, its one joiner and its own end: rally, rallyJoin,
  // rallyGone, then rally, rallyJoin, rallyAlly, and so on, nine in all. A line written twice
  // would fail here as well.
  expect(lines()).toEqual(ends.flatMap((end) => ['rally', 'rallyJoin', end]));
});

test('who has changed over to a raided lord since their rally set out turns back, and the others fight without him', async () => {
  const [lead, mate, goal] = [
    await lords.enter('Sadikhan', 930),
    await lords.enter('Donekhan', 940),
    await lords.enter('Hedefhan', 960),
  ];
  lords.ally('OLD', lead, mate);
  const other = lords.ally('NEW', goal);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const raid = { to: goal.id, part: 'treasury', w: 0, wait: 60 };
  expect(await lead.ask('openRally', { ...raid, ids: party(lead, 0, 4) })).toEqual({});
  await until(() => mate.war().rallies?.length === 1);
  const rally = mate.war().rallies?.[0]?.id;
  expect(await mate.ask('joinRally', { rally, ids: party(mate, 0, 4), w: 0 })).toEqual({});
  game.hurry();
  await until(() => lead.war().rallies?.[0]?.state === 'out');
  await until(() => goal.war().marches.length === 2);
  // This happens only after both marches have been seen on the road to goal. From now on mate is
  // an ally of the lord he is marching against.
  game.db.prepare("UPDATE members SET ally = ?, role = 'member' WHERE account = ?").run(other, mate.id);
  // Nor does he stand among those whom the raided lord expects.
  await until(() => goal.war().marches.length === 1);
  // Whoever leads them reckons without him, too.
  await until(() => lead.war().rallies?.[0]?.players === 1);
  const now = await lead.ask('fetchRaidEstimate', { to: goal.id, part: 'treasury', rally, ids: [], w: 0 });
  // The leader is the only one left in the reckoning, so the field is missing altogether and isn't
  // 0.
  expect(now).not.toHaveProperty('mates');
  game.hurry();
  await vi.waitFor(async () => expect(await reportsOf(goal)).toMatchObject([{ side: 'def', foe: lead.name }]), 60_000);
  expect(await reportsOf(goal)).toMatchObject([{ rally: 1 }]);
  // mate still reads of two lords, as it was when they set out, while the raided lord has counted
  // only the one who really fought.
  expect(await reportsOf(mate)).toMatchObject([{ bounced: true, turned: 'ally', rally: 2 }]);
  expect((await reportsOf(lead))[0]).not.toHaveProperty('turned');
  game.hurry();
  await until(() => mate.war().marches.length === 0 && abroad(mate) === 0);
});

// The first value is both the end of the title and the switch: the empty text leaves the server
// running, the other one restarts it. The second value goes into the names as well, so that the
// two runs on the same server don't meet each other's lords.
test.each([
  ['', 780],
  [', also when the server stops in between', 830],
])('of raids that meet one plunders, and the others turn back before its shield%s', async (stops, x) => {
  const weak = await lords.enter(`Weakling${x}`, x, ({ heroes }) => {
    for (const hero of heroes) Object.assign(hero, { level: 1, weapon: 0, armor: 0 });
  });
  const robbers = [
    await lords.enter(`Robbera${x}`, x + 10),
    await lords.enter(`Robberb${x}`, x + 20),
    await lords.enter(`Robberc${x}`, x + 30),
  ];
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  // The last one has just closed his page: his city takes a while to answer.
  weak.net.close();
  const raid = { to: weak.id, part: 'treasury', w: 0 };
  for (const robber of robbers) expect(await robber.ask('sendRaid', { ...raid, ids: party(robber, 0, 8) })).toEqual({});
  // The one bound time is used in all places of ?1. Adding the id lets the raids arrive a few
  // milliseconds apart and in a fixed order: 41, 42 and 43 come at now + 41, + 42 and + 43. Due
  // time and arrival must agree, and trips which are already due are left alone.
  const hurry = game.db.prepare(
    "UPDATE trips SET due = ?1 + id, trip = json_set(trip, '$.arrive', ?1 + id, '$.road', 60000) WHERE due > ?1",
  );
  hurry.run(Date.now());
  const begun = game.db.prepare("SELECT 1 FROM trips WHERE trip ->> 'hit'");
  // The first raid must have begun its battle, with the answer of the city still to come, before
  // anything else happens. Only then do the other two, the Realm Lord and the restart fall into
  // the middle of it.
  await until(() => begun.get() !== undefined);
  // A Realm Lord comes while they fight.
  game.db.prepare("INSERT INTO threats (account, day, lord, part, at) VALUES (?, '', -1, 'treasury', 0)").run(weak.id);
  if (stops) await game.restart();
  await until(() => robbers.every((robber) => robber.war().marches.some(({ state }) => state === 'back')));
  const ends = (await Promise.all(robbers.map(reportsOf))).map(([report]) => report?.['turned'] ?? report?.['won']);
  // Each robber gives the reason why he turned back or, if there is none, whether he has won. The
  // default sort compares them as text, so 'raided' comes before true, whichever of the three was
  // first.
  expect(ends.sort()).toEqual(['raided', 'raided', true]);
  const waits = game.db.prepare('SELECT 1 FROM threats WHERE account = ? AND over = 0');
  await until(() => waits.get(weak.id) === undefined);
  const battles = game.db.prepare("SELECT n FROM events WHERE account = ? AND c = '_raidHit'");
  // One question to the city for all three raids: those who turned back never fought, and the
  // restart hasn't asked again.
  expect(battles.all(weak.id)).toHaveLength(1);
});

test('a squad that has come home since its lord left, or will have by then, is reckoned with', async () => {
  // Fourteen of her heroes are away on trip 77 in the city she has left behind. The squad below
  // carries the same number, and that is how the two belong together.
  const sleeper = await lords.add('Dreamerin', ({ heroes }) => {
    for (const hero of heroes.slice(0, 14)) Object.assign(hero, { state: 'away', raid: 77 });
  });
  const squad = { trip: 77, loot: NO_LOOT };
  const aid = { raiders: 12, helpers: [], bonus: 0, awake: false };
  // Asks her city, as she left it, how many heroes would meet a raid, and takes no answer as 0.
  // Everything but `back` is the same in each question, so a different number can come only from
  // the squads that are home by then.
  const meets = async (back: readonly (typeof squad)[]): Promise<number> => {
    const question = { about: 'raid', part: 'treasury', attack: 1, hour: 1, aid, left: 900, back } as const;
    return (await game.play.look(sleeper.id, question))?.heroes ?? 0;
  };
  const [few, more] = [await meets([]), await meets([squad])];
  expect(more).toBeGreaterThan(few);
  // Now the return is an order waiting for her city. The last question names no squad and still
  // has to find as many heroes as the one that did, so both ways of coming home count alike.
  game.play.order(sleeper.id, 0, '_raidBack', { ...squad, fame: 0, foe: 'Adalet', boss: true });
  expect(await meets([])).toBe(more);
});
