/*
 * Plays out, against one running game, what a lord could gain by wandering between alliances,
 * lending out strong members or pestering others, and checks that the limits hold. The tests share
 * the game, its database and a date that they push forward, so their order matters and rows of one
 * are still there in the next. Steps go over the lords' own connections where they can; otherwise
 * rows are written straight into the database, or a module is opened on a desk made up for the
 * test. The server works on meanwhile, so its results are waited for before they are compared.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { dayKey, HUNT_BOSS_FROM, HUNTS_A_DAY } from '../../src/core/calendar';
import { hexAt, hexCenter, hexRing } from '../../src/core/map/terrain';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import { raceSlot } from '../../src/game/online/race';
import { freeForMarch, HOPELESS_RAIDS } from '../../src/game/online/war';
import type { ChatHistory } from '../../src/net/records/chat';
import { type Lord, Lords, until } from '../../tests/wire/lords';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import { grownCity } from '../../tools/bench/growncity';
import type { AllyDesk } from './ally/desk';
import { openFeuds } from './ally/feuds';
import { openMembers } from './ally/members';
import type { Muster } from './ally/muster';
import { openDeeds } from './deeds';
import type { KeepDesk } from './keep/desk';
import { newWar } from './keep/garrison';
import { openTreasury } from './keep/treasury';
import type { Siege } from './keep/war';

/** What a lord may gain or take from others with a second account, or with friends who lead alliances for him. */

useSockets();
const game = new RealGame(1500);
/** Ten in the morning in the game's own time. */
const MONDAY = Date.UTC(2026, 10, 9, 7);
let lords: Lords;
let strong: Lord;

/** Nobody has anything else to do. */
const atHome = { state: 'town', mis: undefined, hurt: undefined, party: undefined, goal: { k: 'idle' } };
/**
 * The first four heroes become party 1, which the abyss is entered with later. All others stay
 * without a party, and those are the ones that `free` finds for marches.
 */
const arm = (city: City): void => {
  for (const hero of city.heroes) Object.assign(hero, { ...atHome, titan: 8, plus: 8, rune: 8, weapon: 9, armor: 9 });
  const party = city.heroes.slice(0, 4);
  for (const hero of party) hero.party = 1;
  city.parties = [{ id: 1, name: 0, made: 0, kills: 0, bosses: 0, ids: party.map(({ id }) => id), lord: true }];
};
/**
 * Leaves no party behind and every hero at level 1, so that whatever such a city's alliance
 * achieves in a test comes from the guest.
 */
const weaken = (city: City): void => {
  for (const hero of city.heroes) Object.assign(hero, { ...atHome, level: 1, weapon: 0, armor: 0 });
  city.parties = [];
};
/**
 * Gives the first `n` heroes that are neither in a party nor on a raid, or fewer if there aren't
 * that many; callers don't check for that.
 */
const free = ({ net }: Lord, n: number): number[] =>
  net.root.heroes
    .filter((hero) => hero.party === undefined && hero.raid === undefined && freeForMarch(hero))
    .slice(0, n)
    .map(({ id }) => id);
const op = (lord: Lord, name: string, args: object = {}) => lord.ask('allyOp', { op: name, ...args });
/**
 * The text goes in right after FROM, so it holds the table and, if wanted, its condition; the
 * values fill the question marks in order.
 */
const count = (sql: string, ...values: unknown[]): number =>
  (game.db.prepare(`SELECT count(*) AS n FROM ${sql}`).get(...values) as { n: number }).n;
const giftsOf = ({ id }: Lord, like: string): number => count('gifts WHERE account = ? AND key LIKE ?', id, like);

beforeAll(async () => {
  // Only the date is faked. Timers stay real, so sockets and waiting go on as usual, while the
  // date also advances by itself between the jumps that the tests make.
  vi.useFakeTimers({ toFake: ['Date'], now: MONDAY, shouldAdvanceTime: true });
  await game.open();
  lords = new Lords(game, () => grownCity(20, 1));
  strong = await lords.enter('Strongarm', 782, arm);
});
afterAll(async () => {
  lords.close();
  vi.useRealTimers();
  await game.close();
});

/** Two second accounts in an alliance of their own. */
async function mules(tag: string, x: number): Promise<{ leader: Lord; ally: number }> {
  const leader = await lords.enter(`${tag}leader`, x, weaken);
  return { leader, ally: lords.ally(tag, leader, await lords.enter(`${tag}member`, x + 10, weaken)) };
}

/**
 * Both steps must answer with an empty object, so a guest who is refused fails the test here and
 * not at some later, less clear place.
 */
async function takeIn({ leader, ally }: { leader: Lord; ally: number }, lord = strong): Promise<void> {
  expect(await op(lord, 'apply', { ally })).toEqual({});
  expect(await op(leader, 'accept', { user: lord.id })).toEqual({});
}

test('who wanders from alliance to alliance is paid as often as others, and also when he was thrown out', async () => {
  const hosts = [await mules('AAA', 520), await mules('BBB', 560), await mules('CCC', 600)] as const;
  // Five seconds past noon in the game's time; then each of the three alliances must have its own
  // hunt open before anyone joins.
  vi.setSystemTime(MONDAY + 2 * HOUR_MS + 5000);
  await until(() => count('hunts WHERE over = 0') === hosts.length);
  const huntOf = (ally: number) => {
    const { hunt } = game.db.prepare('SELECT hunt FROM hunts WHERE ally = ?').get(ally) as { hunt: string };
    return JSON.parse(hunt) as { need: number[]; damage: Record<string, number> };
  };
  for (const host of hosts) {
    // The last tier is noted before he joins, because his joining is expected to raise it. With no
    // tiers at all it would count as 0.
    const before = huntOf(host.ally).need.at(-1) ?? 0;
    await takeIn(host);
    // The boss of an alliance is addressed by its number on top of HUNT_BOSS_FROM, so the same
    // attack goes to another boss in each round.
    expect(
      await strong.ask('sendBossAttack', { ids: free(strong, 4), w: 0, tier: HUNT_BOSS_FROM + host.ally }),
    ).toEqual({});
    game.hurry();
    await until(() => (huntOf(host.ally).damage[strong.id] ?? 0) > 0);
    const { need, damage } = huntOf(host.ally);
    // What was the last tier for two beginners isn't any more.
    expect(damage[strong.id]).toBeGreaterThan(before);
    // His damage beats the old last tier but not the new one: a strong guest raises what is needed
    // and can't finish a beginners' hunt alone.
    expect(need.at(-1)).toBeGreaterThan(damage[strong.id] ?? 0);
    expect(await op(host.leader, 'kick', { user: strong.id })).toEqual({});
  }
  vi.setSystemTime(MONDAY + 2 * HOUR_MS + 31 * MINUTE_MS);
  await until(() => count('hunts WHERE over = 1') === hosts.length);
  // He did damage in three hunts and was out of each alliance before its hunt ended. He is still
  // paid, but only as often as a day allows.
  expect(giftsOf(strong, 'hunt:%')).toBe(HUNTS_A_DAY);

  for (const [i, host] of hosts.slice(0, 2).entries()) {
    await takeIn(host);
    expect(await op(strong, 'feud')).toEqual({});
    await until(() => count('abysses WHERE ally = ?', host.ally) === 1);
    const { floors } = game.db.prepare('SELECT floors FROM abysses WHERE ally = ?').get(host.ally) as {
      floors: string;
    };
    // Each floor keeps its full size but has one point of life left, so that the party's trip can
    // bring the whole abyss down.
    const almost = (JSON.parse(floors) as { max: number }[]).map(({ max }) => ({ max, hp: 1 }));
    game.db.prepare('UPDATE abysses SET floors = ? WHERE ally = ?').run(JSON.stringify(almost), host.ally);
    expect(await strong.ask('abyssOp', { op: 'go', pid: 1 })).toEqual({});
    // He is below when they throw him out.
    expect(await op(host.leader, 'kick', { user: strong.id })).toEqual({});
    // Whoever fails there is hurt for an hour.
    vi.setSystemTime(Date.now() + 2 * HOUR_MS);
    await until(() => count('abysses WHERE down = 1') === i + 1);
    // Still one gift after the second round, though by then two abysses have fallen with his help.
    // The two jumps of two hours end at about half past four in the afternoon, so all of it
    // happens on one day of the game.
    expect(giftsOf(strong, 'aby:%')).toBe(1);
    // Only the stored city says whether a party is at home.
    await strong.net.flush();
  }
  // Two trips to a floor are all that he has on a day, wherever he goes.
  await takeIn(hosts[2]);
  expect(await strong.ask('abyssOp', { op: 'go', pid: 1 })).toEqual({ err: 'day' });
});

/** Who is paid by the owners of the keeps, with ten million in each treasury. */
function sharesOf(realm: readonly Lord[], ...owners: number[]): [account: number, gold: number][] {
  const shares: [number, number][] = [];
  // Membership is read from the real database, since that is what is tested. The realm is just the
  // lords handed in, and an award is noted in `shares` instead of being paid.
  const desk = {
    play: { owed: () => vi.fn(), standing: [] },
    members: openMembers(game.db),
    realm: () => realm.map(({ id }) => ({ id })),
    gifts: { award: (id: number, { reward }: { reward: { coin: number } }) => shares.push([id, reward.coin]) },
  };
  const war = newWar();
  // The first owner gets the first keep, the second the next one. An owner beyond the last keep
  // would be written to an object that nobody reads.
  for (const [k, owner] of owners.entries()) Object.assign(war.keeps[k] ?? {}, { owner, treasury: 10_000_000 });
  const siege = { war, now: Date.now(), say: vi.fn() };
  openTreasury(desk as unknown as KeepDesk).shareOut(siege as unknown as Siege);
  return shares;
}

test('a keep’s share of the week also goes to those who were thrown out just before it', async () => {
  const three = [
    await lords.enter('Hilda', 640),
    await lords.enter('Igor', 650),
    await lords.enter('Jana', 660),
  ] as const;
  const ally = lords.ally('KEP', ...three);
  const [hilda, igor, jana] = three;
  for (const { id } of [igor, jana]) expect(await op(hilda, 'kick', { user: id })).toEqual({});
  // One is taken back at once.
  expect(await op(igor, 'apply', { ally })).toEqual({});
  expect(await op(hilda, 'accept', { user: igor.id })).toEqual({});
  // Igor is back and Jana is out, yet all three get the same 2,000,000 from the treasury of
  // 10,000,000.
  expect(sharesOf(three, ally)).toEqual(three.map(({ id }) => [id, 2_000_000]));
  // Who is thrown out to and fro between the owners of both keeps is paid by one of them.
  const other = lords.ally('OTH', jana);
  // Jana now has a claim on both keeps, as one thrown out of the first owner's alliance and as a
  // member of the second's. Three shares and not four show that she is paid once.
  expect(sharesOf(three, ally, other)).toHaveLength(3);
  expect(await op(jana, 'leave')).toEqual({});
  // Two days later that is still so, and once she is taken back nobody gains by it that she was out.
  vi.setSystemTime(Date.now() + 2 * DAY_MS);
  // Keeps the accounts in the order of payment and doesn't remove doubles, so somebody paid twice
  // would show up in the comparison.
  const paid = (): number[] => sharesOf(three, ally).map(([id]) => id);
  expect(paid()).toEqual(three.map(({ id }) => id));
  expect(await op(jana, 'apply', { ally })).toEqual({});
  expect(await op(hilda, 'accept', { user: jana.id })).toEqual({});
  expect(paid()).toEqual(three.map(({ id }) => id));
  vi.setSystemTime(Date.now() + 2 * DAY_MS);
  // By now she has been a member again for two days, and the list is the same as when she was out.
  expect(paid()).toEqual(three.map(({ id }) => id));
});

test('who is thrown out in the middle of a feud has the cup that he wins elsewhere', async () => {
  // Two weeks on, which is later than the earlier tests have pushed the date, so the clock doesn't
  // run backwards.
  const monday = MONDAY + 14 * DAY_MS;
  // Thursday afternoon, with the week's feud under way, is when the fighter changes sides.
  vi.setSystemTime(monday + 3.3 * DAY_MS);
  const [host, rival] = [await lords.enter('Hosting', 800), await lords.enter('Rivalry', 820)];
  const fighter = await lords.enter('Fighter', 840);
  const [losers, winners] = [lords.ally('LOS', host, fighter), lords.ally('WIN', rival)];
  expect(await op(host, 'kick', { user: fighter.id })).toEqual({});
  expect(await op(fighter, 'apply', { ally: winners })).toEqual({});
  expect(await op(rival, 'accept', { user: fighter.id })).toEqual({});

  const prize = vi.fn();
  const doNothing = (): void => {};
  // The feuds get the real database and members. Chat, dues and news of changes do nothing, and
  // `together` simply runs its work, so the prizes are the one thing to be observed.
  const room = { db: game.db, members: openMembers(game.db), changed: doNothing, dues: { ask: doNothing } };
  const play = { together: (work: () => unknown) => work() };
  const desk = { ...room, play, chat: { say: doNothing } };
  const feuds = openFeuds(desk as unknown as AllyDesk, {} as Muster, prize);
  const { day } = raceSlot(monday);
  const part = game.db.prepare('INSERT INTO race_parts (day, ally, account, pts) VALUES (?, ?, ?, 500)');
  // The fighter has 500 points on each side: for the losers from before he was thrown out, for the
  // winners from after. Only the winners get a total as an alliance, which decides the feud.
  part.run(day + 1, losers, fighter.id);
  part.run(day + 4, winners, fighter.id);
  game.db.prepare('INSERT INTO race_allies (day, ally, pts) VALUES (?, ?, 500)').run(day + 4, winners);
  // The server has paired this week's alliances itself meanwhile, or has yet to do so.
  game.db.exec('DELETE FROM feuds');
  const pair = game.db.prepare("INSERT INTO feuds (ally, week, foe, tag, name) VALUES (?, ?, ?, '', '')");
  const week = dayKey(monday);
  // A feud is two rows, one seen from each side, so both must be written for the same week.
  pair.run(losers, week, winners);
  pair.run(winners, week, losers);
  vi.setSystemTime(monday + 6 * DAY_MS);
  // After so long a rest it waits for what was due meanwhile.
  for (const wait of [0, MINUTE_MS]) feuds.tick(Date.now() + wait);
  // Exactly one prize: the fighter's, for first place. He isn't paid again for his points with the
  // losers, and neither host nor rival, for whom no points were written, gets anything.
  expect(prize.mock.calls).toEqual([[fighter.id, expect.objectContaining({ place: 1 })]]);
});

test('a day is a day in however many alliances, and who is taken back hasn’t heard what was said of him', async () => {
  const [first, second] = [await mules('GGG', 860), await mules('HHH', 890)];
  const giver = await lords.enter('Giverone', 850);
  await takeIn(first, giver);
  const give = () => op(giver, 'donate', { mins: 60 });
  for (let i = 0; i < 2; i++) {
    expect(await give()).toEqual({});
    // A donation is open until the stored city has paid it. Waiting for the empty table lets the
    // first one be settled before the second is asked for.
    await until(() => count('ally_dues') === 0);
  }
  const said = async () => (await giver.ask<ChatHistory>('chatHistory')).a.map(({ text }) => text);
  first.leader.net.chat('a', 'Welcome!');
  // A chat line is sent without an answer to wait for, so the history is asked for until the line
  // appears. This also proves that he could read the chat while he was a member.
  await vi.waitFor(async () => expect(await said()).toContain('Welcome!'), 60_000);
  expect(await op(first.leader, 'kick', { user: giver.id })).toEqual({});
  first.leader.net.chat('a', 'Good that he is gone');
  await until(() => count("chat_lines WHERE text LIKE 'Good%'") === 1);
  vi.setSystemTime(Date.now() + MINUTE_MS);
  // The first host is the alliance that he gave to, the second one is new to him. Both must refuse
  // a third donation on the same day.
  for (const host of [first, second]) {
    await takeIn(host, giver);
    expect(await give()).toEqual({ err: 'daily' });
    expect(await said()).not.toContain('Good that he is gone');
    expect(await op(host.leader, 'kick', { user: giver.id })).toEqual({});
  }
});

test('an alliance has its place in the season by those who have long been in it, not by whom it borrows', async () => {
  const [lender, honest, borrower] = [await mules('LEN', 920), await mules('HON', 960), await mules('BOR', 990)];
  const stars = [await lords.enter('Starone', 1000, arm), await lords.enter('Startwo', 1010, arm)];
  const good = await lords.enter('Goodone', 1020, arm);
  // Written straight into the table with 0 as the time of joining, so that these lords count as
  // members of long standing, which nobody could become within a test.
  const join = game.db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, ?, 'member', 0)");
  for (const { id } of stars) join.run(id, lender.ally);
  join.run(good.id, honest.ally);
  for (const star of stars) {
    expect(await op(lender.leader, 'kick', { user: star.id })).toEqual({});
    await takeIn(borrower, star);
  }
  const rows = game.db.prepare(
    "SELECT tag FROM season_allies WHERE tag IN ('LEN', 'HON', 'BOR') ORDER BY season DESC, score DESC LIMIT 3",
  );
  // Those who look at the table let the server count anew.
  const standing = (order: string): Promise<void> =>
    until(() => {
      // Each look moves the date on by five seconds and asks for the table again. `standing`
      // therefore takes up game time, and the longer spans below leave room for it.
      vi.setSystemTime(Date.now() + 5000);
      if (good.net.live) good.net.rank('ally', -1);
      return (rows.all() as { tag: string }[]).map(({ tag }) => tag).join() === order;
    });
  // Both stars are already with the borrower, but for now they still count for the lender, and the
  // borrower comes last.
  await standing('LEN,HON,BOR');
  vi.setSystemTime(Date.now() + 4 * DAY_MS);
  // Four days later the stars count where they are, so the borrower leads and the lender falls
  // behind the honest alliance.
  await standing('BOR,HON,LEN');
  // Who is lent for an hour doesn't count for both, three days later.
  const [star] = stars;
  for (const [from, to] of [
    [borrower, lender],
    [lender, borrower],
  ] as const) {
    expect(await op(from.leader, 'kick', { user: star?.id })).toEqual({});
    await takeIn(to, star);
    vi.setSystemTime(Date.now() + HOUR_MS);
  }
  // Two hours have passed since he went to the lender and one since he came back. With this jump
  // it is three days and half an hour since the first move, but half an hour less than three days
  // since the second.
  vi.setSystemTime(Date.now() + 3 * DAY_MS - 1.5 * HOUR_MS);
  // The old rows go, so the order that is waited for must have been counted anew and can't be left
  // from before.
  game.db.exec('DELETE FROM season_allies');
  await standing('BOR,HON,LEN');
  // The lender counts its own two beginners and not the star, who was there for just an hour.
  expect(count("season_allies WHERE tag = 'LEN' AND n = 2")).toBe(1);
});

test('applications and rallies wash no chat away, and presents don’t cover the screen', async () => {
  const { leader, ally } = await mules('DDD', 700);
  const pest = await lords.enter('Pest', 720);
  for (let i = 0; i < 4; i++) {
    expect(await op(pest, 'apply', { ally })).toEqual({});
    expect(await op(pest, 'unapply', { ally })).toEqual({});
  }
  const { a } = await leader.ask<ChatHistory>('chatHistory');
  // Four applications, each taken back, leave a single line in the chat.
  expect(a.filter(({ sys }) => sys === 'ally.sys.applied')).toHaveLength(1);

  const own = lords.ally('PST', pest);
  // A set keeps each different answer once, in the order of its first coming: undefined for the
  // rallies that went through, then the refusal.
  const answers = new Set<string | undefined>();
  for (let i = 0; i < 7; i++) {
    const { err } = await pest.ask('openRally', { ids: free(pest, 1), w: 0, tier: 0, wait: 30 });
    answers.add(err);
    if (err) break;
    // Each rally is called back and its heroes are home before the next is opened, so a refusal
    // can't come from heroes who are still away.
    await until(() => pest.war().marches.some(({ state }) => state === 'gather'));
    const march = pest.war().marches.find(({ state }) => state === 'gather')?.id;
    expect(await pest.ask('recallMarch', { march })).toEqual({});
    game.hurry();
    await until(() => pest.war().marches.length === 0);
  }
  expect([...answers]).toEqual([undefined, 'often']);
  // Seven tries are on offer, but the refusal comes earlier, and five lines about rallies are all
  // that the chat has got.
  expect(count("chat_lines WHERE ally = ? AND sys = 'ally.sys.rally'", own)).toBe(5);

  await pest.ask('friendsOp', { op: 'add', user: leader.id });
  await leader.ask('friendsOp', { op: 'accept', user: pest.id });
  const give = async () => {
    // A present still under way would mix with the next one, so each waits until none is left
    // open.
    await until(() => count('presents WHERE n <> 0') === 0);
    return pest.ask('friendsOp', { op: 'send', to: leader.id, w: 0, gold: 1 });
  };
  for (let i = 0; i < 5; i++) expect(await give()).toEqual({});
  expect(await give()).toEqual({ err: 'pair' });
});

test('hopeless raids bring no points, and after some of them a city has peace', async () => {
  const victim = await lords.enter('Victim', 760, arm);
  const mule = await lords.enter('Mule', 780, weaken);
  const deeds = openDeeds(game.db);
  // Called once before the raids, with its answer dropped, so that the empty list after them
  // speaks of the raids alone.
  deeds.fresh();
  const raid = () => mule.ask('sendRaid', { to: victim.id, part: 'treasury', ids: free(mule, 1), w: 0 });
  for (let i = 0; i < HOPELESS_RAIDS; i++) {
    // Every shield is set to 0 before each raid, so that none stands in the way and the refusal
    // after the loop has to be the one for hopeless raids.
    game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
    expect(await raid()).toEqual({});
    game.hurry();
    await until(() => count("war_reports WHERE account = ? AND brief ->> 'hopeless'", mule.id) === i + 1);
  }
  expect(deeds.fresh()).toEqual([]);
  expect(deeds.ofWeek().get(victim.id)).toBeUndefined();
  expect(await raid()).toEqual({ err: 'hopeless' });
  // But whoever is offered his revenge may take it.
  game.db.prepare('INSERT INTO rights VALUES (?, ?, ?)').run(mule.id, victim.id, Date.now() + DAY_MS);
  expect(await raid()).toEqual({});
});

test('cities that were founded and left on one day hold nobody’s land for long', async () => {
  const place = hexAt(782, 500);
  const around = [2, 3].flatMap((ring) => hexRing(place.q, place.r, ring));
  // Tries the places in turn and takes the first that the server accepts. If all are refused it
  // throws, for otherwise the land would be compared without the new city.
  const found = async (name: string, spots: readonly (readonly [number, number])[]): Promise<void> => {
    const lord = await lords.add(name);
    for (const [q, r] of spots) if (!(await lord.ask('foundCity', hexCenter(q, r))).err) return;
    throw new Error('no site');
  };
  const land = (): number => {
    const row = game.db.prepare('SELECT land FROM sites WHERE account = ?').get(strong.id) as { land: string };
    return (JSON.parse(row.land) as { own: number[] }).own.length;
  };
  // Each new city deals out the land anew.
  const far = (x: number) =>
    Array.from({ length: 20 }, (_, i) => Object.values(hexAt(x, 500 + 12 * i)) as [number, number]);
  game.db.prepare('DELETE FROM sites WHERE account <> ?').run(strong.id);
  // With all other sites deleted, a city far from Strongarm makes the server deal out the land, so
  // `before` is what he holds without neighbours.
  await found('Farlander', far(600));
  const before = land();
  for (const name of ['Neara', 'Nearb', 'Nearc', 'Neard']) await found(name, around);
  // If he held 100 fields before, the four new neighbours must have left him fewer than 70.
  expect(land()).toBeLessThan(0.7 * before);
  vi.setSystemTime(Date.now() + 8 * DAY_MS);
  // The jump of eight days makes everybody look long absent. Strongarm must have been seen within
  // the last hour before the land is dealt again, or he might be taken for one who left.
  await until(
    () => count("war_lords WHERE account = ? AND lord ->> 'seen' > ?", strong.id, Date.now() - HOUR_MS) === 1,
  );
  await found('Farcomer', far(640));
  // Of 100 fields he must have more than 80 again, although the four cities beside him were never
  // removed.
  expect(land()).toBeGreaterThan(0.8 * before);
});
