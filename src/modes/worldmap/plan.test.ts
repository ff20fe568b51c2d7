/*
 * Checks what a lord reads before he sends a party out: chance, losses, gold, timing, and what his
 * heroes will miss meanwhile. The maps are built by hand with just the fields that the tested path
 * reads, then endOf, planOf or one of the warnings turns map, draft and city into text or numbers.
 * Where a clock is needed it stands at 0, except in the race test, so minutes times MINUTE_MS
 * serve both as moments and as spans. A draft keeps its last forecast in `seen`, so a test that
 * changes one draft between calls also depends on the key of that cache.
 */
import { expect, test } from 'vitest';
import { HUNT_BOSS_FROM } from '../../core/calendar';
import { steadyIncome } from '../../core/formulas/income';
import { fmtNum } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { spoken } from '../../core/said';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import type { City } from '../../core/types/city';
import { spawnMonster } from '../../game/hunt/spawn';
import { themeSlot } from '../../game/online/race';
import { marchers, partyReturns } from '../../game/online/war';
import type { WarState } from '../../net/records/war';
import type { CaravanEntry, RaidEstimate, WorldBossEntry } from '../../net/records/world';
import { notePrey, prey } from '../../windows/advice/prey';
import { planColour, planHtml } from '../../windows/kit/plancard';
import { outlookWords } from '../../windows/war/war';
import type { MarchCompose } from './compose';
import {
  doomOf,
  endOf,
  guardText,
  inTime,
  missedAttack,
  missedGiant,
  missedNight,
  planOf,
  promisedBattle,
  toCaravan,
} from './plan';
import type { WorldMapWindow } from './window';

/**
 * These two lie 460 units apart on one line, so swapping them changes the land at each end but not
 * the distance.
 */
const STEPPE = { id: 1, x: 740, y: 340 };
const MEADOW = { id: 2, x: 280, y: 340 };

test.each([
  ['whose land makes his marches fast', MEADOW, STEPPE, 1],
  ['who only goes to such a land', STEPPE, MEADOW, 0],
])('an ally %s reaches a rally by his own pace', (_, mine, mate, n) => {
  // No city here carries `online`, hence `here: 0`, and `max` counts the ally even when he is too
  // slow.
  const map = {
    mine,
    data: { me: mine.id, cities: [mine, mate] },
    mate: () => true,
    opts: {},
    terr: { map: new Map() },
  };
  // Within these 30 minutes must fit the ally's road and RALLY_ANSWER_MS. The road is reckoned
  // from his city to the leader's, so the land he starts from sets his pace.
  expect(inTime(map as unknown as WorldMapWindow, 30)).toEqual({ n, max: 1, here: 0 });
});

test.each([
  ['in time', 10, ''],
  ['too late for the first', 5, 'They come too late for the raid that arrives in 5.min'],
])('whoever sends heroes to an ally next door reads whether they are there before a raid: %s', (_, minutes, says) => {
  const [mine, mate] = [MEADOW, { ...MEADOW, id: 3, x: MEADOW.x + 10 }];
  // The raid at 60 minutes stands first in the list on purpose: raidOnAlly sorts by arrival, so
  // the second one decides. The road of 10 units takes longer than 5 minutes but no longer than
  // 10.
  const allyIn = [60, minutes].map((at, id) => ({ id, to: mate.id, toName: 'Ada', arrive: at * MINUTE_MS }));
  const map = {
    mine,
    data: { me: mine.id, cities: [mine, mate] },
    now: () => 0,
    info: () => ({ marches: [], allyIn }),
    opts: {},
    terr: { map: new Map() },
  } as unknown as WorldMapWindow;
  const draft = { mode: 'help', to: mate.id, w: 0, ids: new Set([4]) } as unknown as MarchCompose;
  const { notes = [] } = planOf(map, draft, newCity(1), mate);
  // Helpers who come in time get no note whatever, since only a caravan's robber has a text for
  // that case. Without an estimate besideAlly adds nothing either, so the whole list must be
  // empty.
  expect(notes.join()).toMatch(says ? new RegExp(says) : /^$/);
});

test('an escort that brings a caravan to its own gate is home with it', () => {
  const map = { mine: MEADOW, now: () => 0, opts: {}, terr: { map: new Map() } } as unknown as WorldMapWindow;
  const road = { fx: STEPPE.x, fy: STEPPE.y, tx: MEADOW.x, ty: MEADOW.y, depart: 0, arrive: 60 * MINUTE_MS };
  const after = (to: number): number => {
    // The squad meets the caravan on its way, rides with it until it arrives, and then needs
    // `there` once more to get home. Dividing the time after arrival by `there` gives 0 for the
    // own gate and 1 for a foreign one.
    const { there, home = 0 } = toCaravan(map, { ...road, to } as CaravanEntry, false);
    return (home - road.arrive) / there;
  };
  expect([after(MEADOW.id), after(9)]).toEqual([0, 1]);
});

// The raid strikes at minute 10, and a warning needs it to fall after the shield ends and before
// the heroes are home. So 25 is too late, 9 is early enough, and a shield until 11 covers it.
// Heroes of the New Realm get another text, which names neither Kara nor their number.
test.each<[string, named: boolean, home: number | undefined, safe: number, Partial<MarchCompose>?]>([
  ['who come back after it', true, 25, 0],
  ['who stay away', true, undefined, 0],
  ['who are back in time', false, 9, 0],
  ['whose city is shielded by then', false, 25, 11],
  ['of the New Realm', false, 25, 0, { w: 1 }],
])('a raid on its way is named before heroes are sent out %s', (_, named, home, safe, more) => {
  const arrive = 10 * MINUTE_MS;
  const raid = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', n: 3, depart: 0 };
  const info = { me: 1, now: 0, marches: [{ ...raid, arrive }] } as unknown as WarState;
  const draft = { w: 0, ids: new Set([4, 5]), ...more } as MarchCompose;
  const map = { now: () => 0, info: () => info } as unknown as WorldMapWindow;
  // An undefined `home` has to stay undefined, so that missedAttack falls back to infinity,
  // meaning heroes who don't return by themselves. Multiplying it would give NaN, and no raid is
  // earlier than that.
  const text = missedAttack(map, draft, safe * MINUTE_MS, home && home * MINUTE_MS);
  expect([/Kara.*2 heroes/.test(text), /New Realm don’t fight there/.test(text)]).toEqual([named, more?.w === 1]);
});

// An empty wall is an alarm in the old city, but with w 1 and nobody left guardText stays silent.
test.each([
  ['some of the old city', 0, 2, /2 heroes stay at home/],
  ['all of the old city', 0, 0, /Nobody stays at home/],
  ['some of the New Realm, where only monsters come', 1, 2, /2 heroes stay to face the New Realm’s monsters/],
  ['all of the New Realm', 1, 0, /^$/],
] as const)('before an attack he reads who defends his city meanwhile: he sends %s', (_, w, stay, says) => {
  const city = newCity(1, w);
  city.heroes = Array.from({ length: 5 }, () => newHero(city, 20));
  // The first `stay` heroes are kept back and the rest of the five are sent.
  const ids = new Set(city.heroes.slice(stay).map(({ id }) => id));
  expect(guardText({ w, ids } as MarchCompose, city)).toMatch(says);
});

test.each([
  ['his own caravan, robbed later', true, 20, {}],
  ['his own caravan, robbed before', false, 5, {}],
  ['an ally’s caravan', false, 20, { of: 'Ada' }],
])('the shield that a plundering brings saves what an escort is sent to: %s', (_, saved, minutes, more) => {
  const raid = { id: 1, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, n: 3, arrive: 10 * MINUTE_MS };
  // The earliest robber decides, whatever the order of the list. With 40 and 20 he comes at 20,
  // after the raid at 10, so the shield is there before him; with 40 and 5 he is too early, though
  // the other one would be late enough.
  const robbers = [40, minutes].map((at) => ({ id: at, car: 7, byName: 'Ivo', arrive: at * MINUTE_MS, ...more }));
  const map = { now: () => 0, info: () => ({ me: 1, now: 0, marches: [raid], robbers }) } as unknown as WorldMapWindow;
  const draft = { w: 1, ids: new Set([4]), mode: 'carEsc', car: 7 } as unknown as MarchCompose;
  expect(missedAttack(map, draft, 0).includes('saves this caravan')).toBe(saved);
});

// Hero8 is due in some rows but is not in the party, so his name must not appear. Names come in
// the order of their battles, not of their ids: 5 minutes stands before 30. With w 0
// promisedBattle answers without looking at the battles.
test.each<[string, says: RegExp, due: Record<number, number>, w?: 0 | 1]>([
  ['it begins soon', /Hero4 is to fight for your alliance in 30.min/, { 4: 30, 8: 30 }],
  ['there are several', /Hero5, Hero4 are to fight for your alliance in 5.min, 30.min/, { 4: 30, 5: 5 }],
  ['none of them has been named', /^$/, { 8: 30 }],
  ['it is far away', /^$/, { 4: 700 }],
  ['they live in the old city', /^$/, { 4: 30 }, 0],
])('a battle that waits for heroes is named before they are sent out: %s', (_, says, minutes, w = 1) => {
  const map = { now: () => 0 } as unknown as WorldMapWindow;
  const draft = { w, ids: new Set([4, 5]) } as unknown as MarchCompose;
  const due = Object.fromEntries(Object.entries(minutes).map(([id, n]) => [id, n * MINUTE_MS]));
  const heroes = [4, 5, 8].map((id) => ({ id, name: `Hero${id} Oak` }));
  expect(promisedBattle(map, draft, { heroes, pvp: { due } } as unknown as City)).toMatch(says);
});

test.each([
  ['he is there', true, /is at the altar: 2 heroes will be missing/],
  ['he may come while they are away, and is the weaker for it', false, /^$/],
])('a march tells whom the world boss will miss: %s', (_, active, says) => {
  const city = newCity(1);
  city.worldBoss.active = active;
  expect(missedGiant({ w: 0, ids: new Set([1, 2]) } as unknown as MarchCompose, city)).toMatch(says);
});

// The party is home after 4 minutes. On a hunt or at a nest that alone counts, so a night in 3
// minutes is missed and one in 30 is not. On other raids DEAD_LOCK_MS is added for those who may
// fall, which makes 300 minutes too soon and 3000 far enough. A start of 0 stands for no night,
// not for one that begins now.
test.each<[string, named: boolean, left: number, Partial<MarchCompose>?]>([
  ['a hunt from which they are back in time', false, 30, { boss: HUNT_BOSS_FROM }],
  ['a hunt that ends too late', true, 3, { boss: HUNT_BOSS_FROM }],
  ['a nest that only hurts them', false, 50, { nest: 1 }],
  ['a raid in which some may fall', true, 300],
  ['a raid days before it', false, 3000],
  ['heroes of the old city', false, 30, { w: 0 }],
  ['an alliance that has no night', false, 0],
])('the Black Raid Night is named before heroes are sent out: %s', (_, named, left, more) => {
  const opts = { ally: { night: () => left * MINUTE_MS } };
  const map = { now: () => 0, opts } as unknown as WorldMapWindow;
  const draft = { w: 1, ids: new Set([4, 5]), ...more } as MarchCompose;
  expect(missedNight(map, draft, 4 * MINUTE_MS)).toMatch(named ? /Black Raid Night in/ : /^$/);
});

test('the gold foretold for a boss is what comes to the treasury when the party is home', () => {
  const city = newCity(1);
  city.incomeHist = [{ tax: 50_000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  city.heroes = [60, 60, 60].map((level) => newHero(city, level, 'warrior'));
  const draft = { w: 0, ids: new Set(city.heroes.map(({ id }) => id)), mode: 'raid', to: 0, boss: 1 };
  const bosses = [{ tier: 1, hp: 1000, max: 1000, atk: 1, mine: 0, total: 0, players: 0 }];
  const map = { data: { bosses }, info: () => null, now: () => 0 };
  // With so little health and attack the boss falls and nobody is lost, so the forecast holds both
  // the pay for the blows and the prize for the kill.
  const { gain, fall } = endOf(map as unknown as WorldMapWindow, draft as MarchCompose, city);
  expect(fall).toBe(0);
  const gold = mapBoss(1).hitMins * steadyIncome(city);
  // A hero belongs to a march through `raid`; the 4 must match the id handed to partyReturns.
  for (const hero of city.heroes) hero.raid = 4;
  const { treasury } = city;
  partyReturns(city, city, 4, { gold, goods: {}, mats: {} }, 0, '', 'boss');
  const prize = mapBoss(1).killMins * steadyIncome(city);
  // The gold for blows goes through partyReturns and is read from the growth of the treasury,
  // while the prize is added here in full. The sum is cut to two significant digits, because the
  // plan shows rounded gold.
  expect(gain).toContain(fmtNum(Number((prize + city.treasury - treasury).toPrecision(2))));
});

// At 0.45 and 0.55 of its health the boss stands around the edge of what two squads can fell. With
// `dealt` at 1 its whole health has been paid for once already, which leaves the prize for its
// fall.
test.each([
  ['who falls to the second', 0.45, 0],
  ['of whom nobody can tell', 0.55, 0],
  ['whose fall alone would still be paid', 0.55, 1],
])('the golden button names the gold that the plans of both squads name, for a boss %s', (_, part, dealt) => {
  const city = newCity(3);
  Object.assign(city.plots[0] ?? {}, { level: 7 });
  Object.assign(city, { treasury: 0, incomeHist: [{ ...city.income, tax: 5000 }] });
  city.heroes = Array.from({ length: 18 }, () =>
    Object.assign(newHero(city, 150, 'warrior', 'normal'), { weapon: 5, armor: 5, rune: 8 }),
  );
  const { tier = 0, minHp: max = 0, minAtk: atk = 0 } = MAP_BOSSES[0] ?? {};
  const boss: WorldBossEntry = {
    tier,
    hp: part * max,
    max,
    atk,
    x: 0,
    y: 0,
    state: 'idle',
    players: 0,
    total: dealt * max,
    mine: dealt * max,
  };
  /** From its least to its most, in thousands. */
  const sums = (text = ''): number[] => {
    // Any run of digits counts as a number, so this holds only while the texts show whole
    // thousands; a decimal point would split one sum in two. A text with a single sum gives the
    // same least and most, and a missing text gives 0 for both.
    const [least = 0, most = least] = [...text.matchAll(/\d+/g)].map(Number);
    return [least, most];
  };
  // prey is given just the city, so the bosses must be noted before it is asked.
  notePrey([boss]);
  const button = sums(prey(city)?.adds);
  const marches: object[] = [];
  const map = { data: { bosses: [boss] }, info: () => ({ me: 1, marches }), now: () => 0 } as unknown as WorldMapWindow;
  // Both squads are picked before the callback runs, while no hero is on the road yet. The first
  // then gets its march, so the second forecast finds it there and starts from the health it
  // leaves. March id 0 is valid, as onTheRoad compares it strictly.
  const squads = [marchers(city).slice(0, 9), marchers(city).slice(9)].map((squad, id) => {
    const draft = { w: 0, ids: new Set(squad.map((hero) => hero.id)), mode: 'raid', to: 0, boss: tier } as MarchCompose;
    const { gain } = endOf(map, draft, city);
    for (const hero of squad) hero.raid = id;
    marches.push({ id, from: 1, state: 'out', boss: tier });
    return sums(gain);
  });
  for (const end of [0, 1]) {
    const both = squads.reduce((sum, ends) => sum + (ends[end] ?? 0), 0);
    // Each text is rounded for itself, so the two sums may differ from the button by 5 percent.
    expect(Math.abs(both - (button[end] ?? 0))).toBeLessThanOrEqual(0.05 * both);
  }
});

// The lord's part is 80 percent of the loot: 5000 reads as 4,000, and 9000 as 7,200. The wording
// follows from comparing the chances with one more squad to those without it: equal ones say
// "still", a sure win alone has its own text, and a second value for a lord who is there makes a
// span.
test.each([
  ['whose lord sleeps', {}, 'with one the chance is high, your part ~4,000 gold.'],
  ['whose lord is there', { pairCalled: 1 }, 'with one the chance is even–high, your part ~4,000 gold.'],
  ['that he can take alone', { win: 2 }, 'You can win alone, and that brings you most: with one ally ~4,000'],
  [
    'that may call many or few to the wall',
    { pairGold: [5000, 9000] },
    'with one the chance is high, your part 4,000–7,200 gold.',
  ],
  [
    'that two or three may strike',
    { more: 3, moreGold: [1000, 3000] },
    'with one the chance is high, your part ~4,000 gold, with 2–3: 800–2,400.',
  ],
  ['where one isn’t enough', { pairWin: 1 }, 'With one ally the chance is still even, and your part ~4,000 gold.'],
])('before a rally one more squad is said to give the chance that it gives: against a city %s', (_, more, says) => {
  // pairText is reached only with `pairGold` set and `gold` above 0, so rows may change these but
  // not drop them.
  const est = { win: 1, fall: 2, mul: 1, gold: 9000, pairGold: [5000, 5000], pairWin: 2, ...more };
  const draft = { mode: 'rally', to: 7, part: 'treasury', ids: new Set([1]) } as unknown as MarchCompose;
  const { notes = [] } = endOf({ est } as unknown as WorldMapWindow, draft, newCity(1));
  expect(notes.join(' ')).toContain(says);
});

// The checks run from fewest allies to more and stop at the first that is too dear. The upper end
// of a span decides: 9000 covers the price of the move and 2000 doesn't, while the 1000 at the
// lower end is ignored, as the last row shows.
test.each([
  ['alone', { gold: 1000 }, /than this raid can bring/],
  ['with one ally', { pairGold: [1000, 2000] }, /With just one ally the moves already cost more/],
  ['with several', { pairGold: [1000, 9000], moreGold: [1000, 2000] }, /With 2 allies the moves cost more/],
  ['never', { pairGold: [1000, 9000], moreGold: [1000, 9000] }, /^(?!.*the moves cost)/i],
])('before he calls a rally a lord reads when his moves cost more than his part: %s', (_, more, says) => {
  const city = newCity(1);
  city.usual = 1000;
  const est = { win: 2, fall: 0, mul: 1, gold: 9000, pairWin: 2, ...more };
  const draft = { mode: 'rally', to: 7, part: 'treasury', ids: new Set([1]), mv: ['horn'] };
  const { notes = [] } = endOf({ est } as unknown as WorldMapWindow, draft as unknown as MarchCompose, city);
  expect(notes.join(' ')).toMatch(says);
});

test('a lord reads beside his chance that allies stand by the target', () => {
  const est = { win: 0, fall: 2, mul: 1, gold: 9000, helped: 5 };
  const draft = { mode: 'raid', to: 7, part: 'treasury', ids: new Set([1]) } as unknown as MarchCompose;
  const map = { est, cityOf: () => ({ name: 'Kara' }) } as unknown as WorldMapWindow;
  const plan = planHtml({ n: 12, ...endOf(map, draft, newCity(1)) });
  // The closing bracket pins the end of the line, so nothing may follow the number of helpers.
  expect(plan).toContain('Chance to win: low · Kara is helped by 5 allied heroes<');
});

test.each<[string, Partial<RaidEstimate>, string]>([
  ['alone', {}, '🎯 Chance to win: even'],
  ['with allies', { mates: 24 }, '🎯 Chance to win, all together: even'],
  [
    'against a lord who is there',
    { called: 0 },
    '🎯 Chance to win: even · if its lord sees you and calls his heroes: low',
  ],
])('before a rally is called and after it the same party reads the same chance: %s', (_, more, chance) => {
  // One estimate feeds both texts, the plan before the call and the outlook after it. `mates`
  // changes the label to "all together", and `called` adds the second chance.
  const est = { win: 1, fall: 2, mul: 1, gold: 9000, ...more } as RaidEstimate;
  const draft = { mode: 'rally', to: 7, part: 'treasury', ids: new Set([1]) } as unknown as MarchCompose;
  const plan = planHtml({ n: 12, ...endOf({ est } as unknown as WorldMapWindow, draft, newCity(1)) });
  expect([plan, spoken(outlookWords(est, 'Kara'))]).toEqual([
    expect.stringContaining(`>${chance}<`),
    expect.stringMatching(
      new RegExp(`^${chance} · a victory costs about 2 of yours, a defeat all · .*~7,200 gold for you$`),
    ),
  ]);
});

// Green needs a kill. Red needs a boss that heals, a party that falls to the last hero, and a blow
// worth less than one minute of income; a blow that is worth more keeps the button gold although
// the boss survives.
test.each([
  ['that falls', 1000, 1, 'green'],
  ['that pays for their blows', 100_000, 1000, 'gold'],
  ['that fells them all for next to nothing', 200_000_000, 1_000_000, 'red'],
])('the button that sends heroes against a boss %s has the color of what comes of it', (_, max, atk, colour) => {
  const city = newCity(5);
  city.incomeHist = [{ tax: 50_000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  city.heroes = [30, 30].map((level) => newHero(city, level, 'warrior'));
  const draft = { w: 0, ids: new Set(city.heroes.map(({ id }) => id)), mode: 'raid', to: 0, boss: 1 };
  const bosses = [{ tier: 1, hp: max, max, atk, mine: 0, total: 0, players: 0 }];
  const map = { data: { bosses }, info: () => null, now: () => 0 } as unknown as WorldMapWindow;
  expect(planColour(endOf(map, draft as unknown as MarchCompose, city))).toBe(colour);
});

test('a boss heals while a rally gathers: whoever waits for others reads what he meets then', () => {
  const city = newCity(1);
  city.heroes = [40, 40, 40].map((level) => newHero(city, level, 'warrior'));
  const draft = { w: 0, ids: new Set(city.heroes.map(({ id }) => id)), to: 0, boss: 0 } as unknown as MarchCompose;
  const bosses = [{ tier: 0, hp: 7000, max: 70_000, atk: 500, mine: 0, total: 0 }];
  // All ways are 0, so a joining squad strikes exactly when the rally ends, after the same two
  // hours of healing as with a wait of 120 minutes.
  const info = { marches: [], rallies: [{ id: 3, end: 2 * HOUR_MS, ways: [0, 0, 0] }] };
  const map = { data: { bosses }, info: () => info, now: () => 0 } as unknown as WorldMapWindow;
  const odds = (change: Partial<MarchCompose>) => endOf(map, Object.assign(draft, change), city).odds;
  // The same draft is changed from call to call. The third answer must be 2 again, which works
  // because the wait and the healed health are part of the cache key.
  expect([odds({ mode: 'raid' }), odds({ mode: 'rally', wait: 120 }), odds({ mode: 'raid' })]).toEqual([2, 1, 2]);
  expect(odds({ mode: 'join', rally: 3, ids: new Set(draft.ids), seen: undefined })).toBe(1);
});

test('who strikes through a shield can fell a nest, and is told so', () => {
  const city = newCity(1);
  city.heroes = [60, 60, 60].map((level) => newHero(city, level, 'warrior'));
  const draft = { w: 0, ids: new Set(city.heroes.map(({ id }) => id)), mode: 'raid', to: 0, nest: 1 };
  // Neither a clock nor marches are needed: a nest doesn't heal in the forecast, and onTheRoad
  // asks for marches only when there is a boss.
  const map = { data: { nests: [{ id: 1, star: 5, hp: 1000, max: 1000, atk: 1 }] } };
  // The party fights the nest's health divided by its share, and the damage is multiplied by that
  // share again. A kill therefore reads as the 1000 that the nest has, however large the share is.
  expect(endOf(map as unknown as WorldMapWindow, draft as MarchCompose, city)).toMatchObject({ odds: 2, deals: 1000 });
});

test('whoever calls a rally on a nest reads more gold than those who join it', () => {
  const city = newCity(1);
  city.heroes = [newHero(city, 60, 'warrior')];
  city.incomeHist = [{ ...city.income, tax: 1000 }];
  const map = { data: { nests: [{ id: 1, star: 5, hp: 1e6, max: 1e6, atk: 1 }] } } as unknown as WorldMapWindow;
  const draft = { w: 0, ids: new Set(city.heroes.map(({ id }) => id)), to: 0, nest: 1 };
  // The gold for a nest is what its fall would bring, whatever the forecast says of this blow, so
  // one hero is enough here. The caller's sum is raised by NEST_OPENER_BONUS before it is split
  // into least and most.
  const gains = ['rally', 'join'].map((mode) => endOf(map, { ...draft, mode } as MarchCompose, city).gain);
  expect(gains).toEqual([expect.stringContaining('40K–200K'), expect.stringContaining('36K–180K')]);
});

test('a second squad reads what the first will leave it, and nobody is warned of those who soon stand in the city again', () => {
  const city = newCity(1);
  city.heroes = Array.from({ length: 6 }, () => newHero(city, 40, 'warrior'));
  const [first, second] = [city.heroes.slice(0, 3), city.heroes.slice(3)];
  // This march is listed from the start but has no heroes until `raid` is set below, and empty
  // squads are left out. That is why the first plan still counts as alone.
  const march = { id: 7, from: 1, state: 'out', boss: 0 };
  const info = (): unknown => ({ me: 1, marches: [march] });
  const plan = (hp: number) => {
    const draft = { w: 0, ids: new Set(second.map(({ id }) => id)), mode: 'raid', to: 0, boss: 0 } as MarchCompose;
    const bosses = [{ tier: 0, hp, max: hp, atk: 9000 }];
    const map = { data: { bosses }, info, now: () => 0 } as unknown as WorldMapWindow;
    return { ...endOf(map, draft, city), doom: doomOf(map, draft, city) };
  };
  const alone = plan(1e6);
  // Three fallen and a chance of 0 would be hopeless elsewhere, but doomOf returns early for a
  // boss. Its number 0 counts as one, since the check is against undefined.
  expect([alone.fall, alone.odds, alone.doom, alone.notes]).toEqual([3, 0, '', []]);
  for (const hero of first) hero.raid = march.id;
  expect(plan(1e6).notes).toEqual([expect.stringContaining('strikes first')]);
  // Together they fell whom each of them only hurts.
  const { deals = 0 } = alone;
  // Both squads are equally strong, so the first takes about 1.0 of these 1.3 parts. The second
  // finds some 0.3 left, fells the boss and deals less than half of its own full blow.
  const both = plan(1.3 * deals);
  expect([both.odds, (both.deals ?? 0) < 0.5 * deals]).toEqual([2, true]);
  // Here the first squad alone is enough. The health left is held at 1 rather than 0, and that 1
  // selects the other note.
  expect(plan(0.1 * deals).notes).toEqual([expect.stringContaining('fell it first')]);
});

test.each([
  ['in the slot of hunts', 0, 136, /136.* 300/],
  ['with all chests open', 0, 1000, undefined],
  ['in any other slot', 1, 136, undefined],
])('a blow against a boss says what it brings in the race: %s', (_, later, pts, said) => {
  const hunts = themeSlot('hunt', 0);
  // One minute into the slot, or into the one that follows it when `later` is 1. The note goes by
  // the moment of the blow, but with no city of his own the road takes 0.
  const now = hunts.start + later * (hunts.end - hunts.start) + MINUTE_MS;
  const city = newCity(1);
  // The points count only if the record carries the number of the current slot; otherwise the lord
  // would read 0 instead of 136.
  const war = { home: city, race: () => ({ n: hunts.n, pts }) };
  const map = { data: { bosses: [] }, now: () => now, info: () => null, mine: null, opts: { war } };
  const draft = { w: 0, ids: new Set(), mode: 'raid', to: 0, boss: 0 } as unknown as MarchCompose;
  const notes = planOf(map as unknown as WorldMapWindow, draft, city, { x: 0, y: 0 }).notes ?? [];
  expect(notes.find((note) => note.includes('Realm Race'))).toEqual(said && expect.stringMatching(said));
});

test('whoever chooses heroes against a boss of the map reads what they leave undone at home', () => {
  const city = newCity(1);
  const [fighter, settler, idle] = [60, 60, 60].map((level) => newHero(city, level, 'warrior'));
  if (!fighter || !settler || !idle) throw new Error('no heroes');
  city.heroes = [fighter, settler, idle];
  // A hero counts as fighting when his target is the very monster that keyFight finds for the
  // city; another target would not be mentioned.
  fighter.target = spawnMonster(city, 'glutton', 5, 0, 80, 80, true).id;
  settler.warpNow = 1;
  const bosses = [{ tier: 1, hp: 1000, max: 1000, atk: 1, mine: 0, total: 0, players: 0 }];
  const map = { data: { bosses }, info: () => null, now: () => 0 } as unknown as WorldMapWindow;
  const notes = (heroes: readonly { id: number }[]): string => {
    const draft = { w: 0, ids: new Set(heroes.map(({ id }) => id)), mode: 'raid', to: 0, boss: 1 };
    return endOf(map, draft as MarchCompose, city).notes?.join(' ') ?? '';
  };
  // The fight comes before the crossing because missedAtHome lists them in that order, and a hero
  // is counted only if he is in the party.
  expect(notes(city.heroes)).toMatch(/1 of them is fighting .+ 1 of them is about to go to the New Realm/);
  expect(notes([idle])).not.toContain('of them');
});
