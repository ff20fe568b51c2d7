/*
 * Plays one alliance against a real game server and checks that the strength of shared foes and
 * goals fits the lords who are there. The setup enters six lords, makes one of them long absent,
 * founds the alliance with a single member, then adds the others and moves the clock to Monday
 * noon. Most tests read what the server has made, from the lords' news or straight from the
 * database, and work out with the game's own battle code how many fights it would take. They share
 * one game and one clock and leave traces in both, so their order matters; the last puts everybody
 * to sleep.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { heroPower } from '../../../src/core/formulas/heropower';
import { mapBoss } from '../../../src/core/map/land';
import { mulberry32 } from '../../../src/core/rand';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import { hallLevel } from '../../../src/core/state/city';
import { heroMaxHp } from '../../../src/core/state/hero';
import { MAP_BOSSES } from '../../../src/core/tables/mapboss';
import type { Fighter } from '../../../src/core/types/battle';
import type { City } from '../../../src/core/types/city';
import type { Hero } from '../../../src/core/types/hero';
import { fieldPower } from '../../../src/game/battles/resolve';
import { heroBattleSnapshot } from '../../../src/game/battles/snapshot';
import { twoTeamBattle } from '../../../src/game/battles/twoteam';
import { ABYSS_TRIPS } from '../../../src/game/online/alliance';
import { abyssExpected } from '../../../src/game/online/trips';
import { freeForMarch, squadSize } from '../../../src/game/online/war';
import { unpackOrder } from '../../../src/game/orders/commands';
import type { AllianceRecord } from '../../../src/net/records/alliance';
import type { WorldBossEntry } from '../../../src/net/records/world';
import { type Lord, Lords, until } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';

/** Whatever lords are to fell together can be felled by those who are there, fight by fight. */

useSockets();
const game = new RealGame();
/** A Monday at noon in the game's own time: a boar comes. */
const MONDAY_NOON = Date.UTC(2026, 10, 9, 9, 0, 5);
const CREW = 4;
let lords: Lords;
/**
 * The five lords who stay, from Ada to Ela in rising strength. Tests pick them by position, and
 * the founder of the alliance is the first.
 */
const here: Lord[] = [];
/** The day's goals while the founder was the only member. */
let alone: readonly number[] = [];

const arm = ({ heroes }: City, might: number): void => {
  for (const hero of heroes) Object.assign(hero, { titan: might, plus: might, rune: might, weapon: 9, armor: 9 });
};

beforeAll(async () => {
  // Only the date is faked, so real timers go on driving sockets and waits. The clock also runs on
  // by itself between the jumps, and it starts a day early to leave room for what has to happen
  // before the Monday.
  vi.useFakeTimers({ toFake: ['Date'], now: MONDAY_NOON - DAY_MS, shouldAdvanceTime: true });
  await game.open();
  lords = new Lords(game, () => ({ ...grownCity(24, 1), realm: grownCity(12, 2, { x: 168, y: 525 }) }));
  // The strongest of all has left for good; the New Realms are stronger than the cities that go into the Abyss.
  for (const [i, name] of ['Gonelord', 'Ada', 'Bora', 'Cem', 'Deniz', 'Ela'].entries()) {
    // At home the might rises with the position: Ada gets 4 + 1 = 5, Ela 4 + 5 = 9, and the first
    // lord 10. The second city gets 10 for everybody.
    const shape = (city: City): void => {
      arm(city, i ? 4 + i : 10);
      if (city.realm) arm(city.realm, 10);
    };
    here.push(await lords.enter(name, 300 + 20 * i, shape));
  }
  const [gone] = here.splice(0, 1) as [Lord];
  gone.net.close();
  // His row is edited only once the server no longer counts him as playing. A last visit at time 0
  // then makes him long absent.
  await until(() => !game.play.playing().has(gone.id));
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.seen', 0) WHERE account = ?").run(gone.id);
  // A first generation of the map's bosses has fallen.
  game.db.exec("UPDATE map_bosses SET boss = json_set(boss, '$.dead', 1); DELETE FROM nests");
  // At first the founder is alone, and looks at what awaits him.
  const [ada, ...others] = here as [Lord, ...Lord[]];
  const ally = lords.ally('WLF', ada);
  vi.setSystemTime(MONDAY_NOON - 10 * MINUTE_MS);
  expect(await ada.ask('allyOp', { op: 'feud' })).toEqual({});
  await until(() => allyOf(ada)?.abyss.floors.length === 5);
  // Read while the founder is still the only member; a later test multiplies these numbers, so the
  // others must not have joined yet.
  alone = allyOf(ada)?.quest.goal ?? [];
  // The members are written straight into the table, the absent lord among them, so the alliance
  // has six members of whom five are there. This comes before the clock moves to noon and the wait
  // for hunt and boss.
  const join = game.db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, ?, 'member', 0)");
  for (const { id } of [...others, gone]) join.run(id, ally);
  vi.setSystemTime(MONDAY_NOON);
  await until(() => allyOf(ada)?.hunt.open !== undefined && allyOf(ada)?.aboss !== undefined);
});
afterAll(async () => {
  lords.close();
  vi.useRealTimers();
  await game.close();
});

/**
 * What this lord's client was last told, not what the database holds. It may lag behind the
 * server, hence the waits around it.
 */
const allyOf = (lord: Lord | undefined): AllianceRecord | null | undefined => lord?.net.news.last.ally?.ally;

/** A city's strongest heroes, well again. */
const best = (city: City, n: number): Hero[] =>
  [...city.heroes].sort((a, b) => heroPower(city, b) - heroPower(city, a)).slice(0, n);
const wellOf = (city: City): Fighter[] =>
  best(city, squadSize(hallLevel(city))).map((hero) => heroBattleSnapshot(city, hero, heroMaxHp(city, hero)));
/** The better one of his two cities sends it. */
function partyOf({ net: { root } }: Lord): Fighter[] {
  // Each city fills a party up to the size its own hall allows. Without a second city the first
  // stands here twice, which doesn't change the choice.
  const parties = [root, root.realm ?? root].map(wellOf);
  return parties.sort((a, b) => fieldPower(b) - fieldPower(a))[0] ?? [];
}

/** All heroes of both cities, in parties. */
function squadsOf({ net: { root } }: Lord): Fighter[][] {
  const size = squadSize(hallLevel(root));
  return [root, root.realm ?? root].flatMap((city) => {
    const all = best(city, city.heroes.length).map((hero) => heroBattleSnapshot(city, hero, heroMaxHp(city, hero)));
    // The last squad takes what is left: ten heroes at a size of four make squads of 4, 4 and 2.
    // The size comes from the first city's hall for both cities.
    return Array.from({ length: Math.ceil(all.length / size) }, (_, i) => all.slice(i * size, (i + 1) * size));
  });
}

/** How often a force has to go, each time well again; `heals` is what its foe gets back in between. */
function strikes(force: readonly Fighter[], foe: Fighter, heals = 0): number {
  const { hp: max } = foe;
  // Healing is added before each fight and capped at full health, so it does nothing for the
  // first. With 100 health, 40 dealt each time and 25 healed, 60, 45, 30, 15 and 0 are left: five
  // fights, where three would do without healing. A foe that outheals the force ends at 500. The
  // round number is the seed, so a run can be repeated.
  let [left, n] = [max, 0];
  for (; left >= 1 && n < 500; n++) {
    const { hp } = twoTeamBattle(mulberry32(n), force, [{ ...foe, hp: Math.min(max, left + heals), max }]);
    left = hp[1][0] ?? 0;
  }
  return n;
}
const foeOf = ({ tier, max, atk = 0 }: Pick<WorldBossEntry, 'tier' | 'max' | 'atk'>): Fighter => {
  const { cleave, cd } = mapBoss(tier);
  return { name: '', cls: 'warrior', level: 50, hp: max, atk, cleave, cd, mon: 'wb' };
};

/** What they deal in one fight with a foe that has no end. */
const dealt = (party: readonly Fighter[], tier: number, atk: number): number => {
  // The health is far beyond what a party can deal, so the result isn't cut off by a foe that
  // falls early. The fixed seed gives the same result for the same party.
  const endless = foeOf({ tier, max: 1e12, atk });
  return endless.hp - (twoTeamBattle(mulberry32(1), party, [endless]).hp[1][0] ?? 0);
};
/** The blows of a boss that an alliance has for itself, as the server keeps it. */
const blowOf = (table: string, column: string): number =>
  (game.db.prepare(`SELECT ${column} ->> 'atk' AS atk FROM ${table}`).get() as { atk: number }).atk;

test('a boss of the map falls to a few rallies, the greatest to those of some weeks', async () => {
  const { bosses } = (await here[0]?.ask<{ bosses: WorldBossEntry[] }>('fetchWorld')) ?? { bosses: [] };
  const force = here.flatMap(partyOf);
  // A boss missing from the list gives NaN, which is below no limit, so the test fails instead of
  // passing over it.
  const rallies = MAP_BOSSES.map(({ tier, regen, still }) => {
    const boss = bosses.find((one) => one.tier === tier);
    // An hour from one to the next, and some each day for those who never leave.
    return boss ? strikes(force, foeOf(boss), boss.max * regen * (still ? 6 : 1)) : Number.NaN;
  });
  // The limits go by position in the table of bosses and are exclusive: below 2 means that the
  // first must fall to a single rally.
  for (const [tier, most] of [2, 3, 4, 6, 90, 25].entries()) expect(rallies[tier], `boss ${tier}`).toBeLessThan(most);
});

test('the boss of the week falls to members who each go when they like, three times a day', () => {
  const { tier = 0, max = 0 } = allyOf(here[0])?.aboss ?? {};
  const atk = blowOf('ally_bosses', 'boss');
  const round = here.map((lord) => dealt(partyOf(lord), tier, atk)).reduce((sum, one) => sum + one, 0);
  // One round is a fight by each of the five. Seven rounds are one a day for a week, and 21 are
  // three a day: the first must not be enough, the second must be more than enough.
  expect(max / round).toBeGreaterThan(7);
  expect(max / round).toBeLessThan(21);
});

test('one squad reaches the first tier of a hunt, all squads of all lords the last, those of one lord never', () => {
  const { tier = 0, need = [] } = allyOf(here[0])?.hunt.open ?? {};
  // Should the hunt or its tiers be missing, NaN makes the comparisons below fail.
  const [first = Number.NaN, last = Number.NaN] = [need[0], need.at(-1)];
  const atk = blowOf('hunts', 'hunt');
  const hosts = here.map((lord) => squadsOf(lord).map((squad) => dealt(squad, tier, atk)));
  const all = hosts.map((host) => host.reduce((sum, one) => sum + one, 0));
  // The best single squad of each lord has to pass the first tier, even that of the weakest. The
  // last tier must lie between what the strongest lord deals with all his squads and what all five
  // deal together.
  for (const host of hosts) expect(Math.max(...host)).toBeGreaterThan(first);
  expect(all.reduce((sum, one) => sum + one, 0)).toBeGreaterThan(last);
  expect(Math.max(...all)).toBeLessThan(last);
});

test('three lords destroy a nest in the day that it stands', async () => {
  const rows = (): { nest: string }[] => game.db.prepare('SELECT nest FROM nests').all() as { nest: string }[];
  await until(() => rows().length > 2);
  // Three from the middle, Bora, Cem and Deniz, so neither the weakest nor the strongest decides
  // the result. The nest heals nothing between fights and must fall within six.
  const force = here.slice(1, 4).flatMap(partyOf);
  for (const { nest } of rows()) {
    const { star, max, atk } = JSON.parse(nest) as { star: number; max: number; atk: number };
    const foe = { name: '', cls: 'warrior', level: 20 * star, hp: max, atk, cd: 2, cleave: 2, mon: 'wb' };
    expect(strikes(force, foe), `${star} stars`).toBeLessThan(7);
  }
});

test('the Abyss is cleared by the trips of one week, also by those whose best heroes live in the New Realm', () => {
  const { floors = [], need = 0 } = allyOf(here[0])?.abyss ?? {};
  // Only heroes of the first city go, although those in the second are armed better. This is the
  // weaker case that the week's trips still have to cover.
  const round = here.map(({ net: { root } }) => abyssExpected(root, best(root, CREW), 1, need));
  const health = floors.reduce((sum, { max }) => sum + max, 0);
  const trips = health / round.reduce((sum, one) => sum + one, 0);
  expect(trips).toBeGreaterThan(2);
  expect(trips).toBeLessThan(ABYSS_TRIPS.week);
});

test('the boss of the week grows with those who join, and what has been done stays the same part', async () => {
  const stored = (): string => (game.db.prepare('SELECT boss FROM ally_bosses').get() as { boss: string }).boss;
  const bossNow = () => JSON.parse(stored()) as { max: number; hp: number; tolls: Record<string, number> };
  const made = stored();
  const { max, tolls } = bossNow();
  // As if it had come for one of them alone.
  const [first, toll] = Object.entries(tolls).find(([, one]) => one > 0) ?? ['', 0];
  // The row is cut down to one member's toll and half its health, with the old maximum kept. The
  // server has to notice the missing members and add them; the wait ends when there are as many
  // tolls as before. The toll that stays must be above 0, which rules out the absent lord.
  const put = game.db.prepare('UPDATE ally_bosses SET boss = ?');
  put.run(JSON.stringify({ ...JSON.parse(made), hp: max / 2, tolls: { [first]: toll } }));
  await until(() => Object.keys(bossNow().tolls).length === Object.keys(tolls).length);
  expect(bossNow().max / max).toBeGreaterThan(3);
  expect(bossNow().hp / bossNow().max).toBeCloseTo(0.5, 3);
  // Who has long been away counts for nothing, and isn't taken for new when he comes back.
  const gone = game.db.prepare("SELECT id FROM accounts WHERE name = 'Gonelord'").get() as { id: number };
  // He has an entry, but with 0: the entry marks him as known, and the zero keeps him from adding
  // to the boss.
  expect(bossNow().tolls[gone.id]).toBe(0);
  put.run(made);
});

test('the goals of the day grow with those who join, and not with a lord who has left', () => {
  // Five times the founder's goals, though the table lists six members: a goal of 40 becomes 200,
  // not 240.
  expect(allyOf(here[0])?.quest.goal).toEqual(alone.map((goal) => here.length * goal));
});

test('what a party wins comes to the city that has sent it, also when nobody returns', async () => {
  const [ada] = here as [Lord];
  const { net } = ada;
  const ids = net.root.realm?.heroes.filter(freeForMarch).map(({ id }) => id) ?? [];
  const strike = (tier: number, from: number, to: number) =>
    ada.ask('sendBossAttack', { tier, ids: ids.slice(from, to), w: 1 });
  // Taken before the first strike, because the treasury must later equal exactly this plus the
  // reported gold. All four heroes of that strike die, so the gold can't depend on anybody coming
  // home.
  const gold = net.root.realm?.treasury ?? 0;
  // Enough of them each time that one lives to strike.
  expect(ids.length).toBeGreaterThan(9);
  expect(await strike(3, 0, 4)).toEqual({});
  game.hurry();
  const fought = async () => (await ada.ask<{ list: { gold: number; deadAtt: number }[] }>('fetchWarReports')).list;
  await vi.waitFor(
    async () => expect(await fought()).toMatchObject([{ deadAtt: 4, gold: expect.any(Number) }]),
    60_000,
  );
  const [{ gold: won } = { gold: 0 }] = await fought();
  expect(won).toBeGreaterThan(0);
  await until(() => net.root.realm?.treasury === gold + won);

  game.db.prepare("UPDATE map_bosses SET boss = json_set(boss, '$.hp', 1, '$.at', ?)").run(Date.now() + DAY_MS);
  // The next six heroes go, since the first four are dead. With 1 health left a single blow fells
  // the boss, so the prize doesn't hang on the party's strength.
  expect(await strike(3, 4, 10)).toEqual({});
  game.hurry();
  const prize = game.db.prepare("SELECT w, a FROM events WHERE c = '_wbPrize' AND account = ?");
  await until(() => prize.get(ada.id) !== undefined);
  const { w, a } = prize.get(ada.id) as { w: number; a: string };
  const { hero, relic, titan } = unpackOrder('_wbPrize', JSON.parse(a) as unknown[]) ?? {};
  expect({ w, relic, titan }).toEqual({ w: 1, relic: 'horn', titan: 2 });
  expect(ids.slice(0, 10)).toContain(hero);

  // To the boar everybody sends as many as he likes.
  const { tier = 0 } = allyOf(ada)?.hunt.open ?? {};
  const home = net.root.heroes.filter(freeForMarch).map(({ id }) => id);
  // Three parties of one hero each, sent without letting time pass for the earlier ones to return;
  // none may be refused.
  for (const i of [0, 1, 2]) expect(await ada.ask('sendBossAttack', { tier, ids: [home[i]], w: 0 })).toEqual({});
});

test('while everybody rests, what awaits them stays as hard as it was', async () => {
  const health = (table: string, column: string): number[] =>
    (game.db.prepare(`SELECT ${column} ->> 'max' AS max FROM ${table}`).all() as { max: number }[]).map(
      ({ max }) => max,
    );
  const shared = (): number[] => [...health('map_bosses', 'boss'), ...health('ally_bosses', 'boss')];
  // Maxima are compared, not current health, so the damage done in earlier tests doesn't count.
  // Old and new values are paired by position, with the map's bosses first.
  const before = shared();
  const week = game.db.prepare('SELECT week FROM ally_bosses').get();
  lords.sleep();
  await until(() => game.play.playing().size === 0);
  // Ten days after that Monday lies in the following week, so a new weekly boss is due. The nests
  // are deleted so that those measured below were made after the long rest.
  vi.setSystemTime(MONDAY_NOON + 10 * DAY_MS);
  game.db.exec('DELETE FROM nests');
  await game.restart();
  await until(() => health('nests', 'nest').length > 2);
  await vi.waitFor(() => expect(game.db.prepare('SELECT week FROM ally_bosses').get()).not.toEqual(week), 60_000);
  for (const [i, max] of shared().entries()) expect(max / (before[i] ?? 0)).toBeGreaterThan(0.5);
  expect(Math.min(...health('nests', 'nest'))).toBeGreaterThan(1e6);
});
