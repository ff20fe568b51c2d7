/*
 * Checks the HTML that the cards of the world map return, without a browser page. Each map is a
 * plain object that holds just the members the card under test reads, cast to WorldMapWindow, so a
 * card that starts to read another member needs it added here as well. The clock is a fixed `now`,
 * which makes every duration and deadline repeatable. Most assertions look for translated text or
 * for the `data-w` and `data-v` attributes that name a button's action and its target.
 */
import { expect, test } from 'vitest';
import { hillDayWindow } from '../../core/calendar';
import { t } from '../../core/i18n';
import { DAY_MS, MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { FieldEntry } from '../../net/records/pvp';
import type { CaravanEntry, NestEntry, WorldBossEntry } from '../../net/records/world';
import { cxRestyle } from '../../windows/kit/kit';
import { rallyButton } from './nests';
import { bossCard, caravanCard, finCard, hillCard, ownBattles } from './points';
import type { WorldMapWindow } from './window';

const boss = { tier: 0, hp: 10, max: 10, x: 5, y: 5, players: 0, total: 0, state: 'idle' };

// Each row gives the states of the marches, the damage already done, and what must and must not be
// in the card. Only a march that is still `out` names its hero, and only damage above zero (40 in
// the last row) brings the watch button.
test.each([
  ['before anybody went', [], 0, ['bossAtk'], ['bossWatch', 'armyGo']],
  ['while a party is on its way', ['out'], 0, ['armyGo', 'Brunhild', 'bossAtk'], ['bossWatch']],
  ['on the way home from the fight', ['back'], 40, ['armyGo', 'bossWatch', 'bossAtk'], ['Brunhild']],
] as const)('the card of a boss %s', (_, states, mine, shown, absent) => {
  const home = newCity(3);
  // The hero's `raid` equals the `id` of the march below. Through that match the card finds out
  // who is travelling; with different numbers the name would be missing in the second case.
  Object.assign(home.heroes[0] ?? {}, { name: 'Brunhild', raid: 7 });
  const marches = states.map((state) => ({
    id: 7,
    kind: 'raid',
    state,
    from: 1,
    to: 0,
    toName: 'Toad',
    n: 1,
    boss: 0,
    depart: 0,
    arrive: 900,
    back: 1800,
  }));
  const map = {
    compose: null,
    mine: null,
    data: { me: 1, now: 0 },
    // At 100 the party has neither reached the boss (900) nor come home (1800).
    now: () => 100,
    info: () => ({ me: 1, now: 0, marches }),
    cityOf: () => undefined,
    opts: { war: { home } },
  };
  const html = bossCard(map as unknown as WorldMapWindow, { ...boss, mine } as unknown as WorldBossEntry);
  for (const word of shown) expect(html).toContain(word);
  for (const word of absent) expect(html).not.toContain(word);
});

test('the card of a fallen boss says when it fell and by whose blow', () => {
  // The ranking is stamped 0, so this clock makes it exactly 30 minutes old. With empty `opts` and
  // no rank of his own the card adds neither his own rows nor a watch button.
  const map = { now: () => 30 * MINUTE_MS, data: { me: 1 }, cityOf: () => null, opts: {} } as unknown as WorldMapWindow;
  const fin = { at: 0, last: 'Elm', players: 2, total: 9, top: [{ id: 2, name: 'Elm', dmg: 9 }] };
  const html = finCard(map, 0, fin);
  // The brackets at both ends require this to be the whole text of its element, not a part of a
  // longer one.
  expect(html).toContain('>30 min ago · last blow by Elm · 2 players<');
});

/** The card of a caravan that is on its way for so many minutes, as `me` reads it; lord 2 has sent it. */
function caravanHtml(minutes: number, me = 1, info: object | null = null): string {
  // The caravan departs at 0 and the clock stands at 0, so `minutes` is both the whole journey and
  // the time that is left.
  const arrive = minutes * MINUTE_MS;
  // The city lies at the midpoint of the line from (280, 300) to (280, 380), 40 from either end,
  // so that only the length of the journey decides whether a party can still catch the caravan.
  const mine = { id: 1, x: 280, y: 340 };
  const map = {
    compose: null,
    mine,
    data: { me, now: 0 },
    now: () => 0,
    cityOf: () => null,
    info: () => info,
    opts: { war: { home: { ...newCity(3), realm: newCity(4) } } },
    terr: { map: new Map() },
  };
  const caravan = { id: 4, from: 2, to: 3, fx: 280, fy: 300, tx: 280, ty: 380, depart: 0, arrive, gold: 9, goods: 0 };
  return caravanCard(map as unknown as WorldMapWindow, caravan as unknown as CaravanEntry);
}

test.each([
  ['far from its goal', 60, false],
  ['almost there', 5, true],
])('a caravan %s can be followed or not', (_, minutes, late) => {
  const html = caravanHtml(minutes);
  // `[^>]*` keeps the match inside one tag. In the other case the tag must end right after
  // `data-v`, which proves that nothing was added to disable the button.
  expect(html).toMatch(late ? /data-v="4"[^>]* disabled/ : /data-v="4">/);
  expect(html.includes(t('car.card.late'))).toBe(late);
});

test('an escort comes too late only if it is there before none of the robbers', () => {
  const told = (...escorts: number[]): boolean => {
    const robbers = escorts.map((escort) => ({ car: 4, escort }));
    return caravanHtml(60, 2, { marches: [], robbers }).includes(t('car.note.late'));
  };
  // The clock is 0, so an escort that arrives at 0 is too late and one that arrives at 9 is not.
  // No robbers give no warning; one robber in time is enough to keep the escort worthwhile, hence
  // false for (0, 9).
  expect([told(), told(0), told(0, 9), told(0, 0)]).toEqual([false, true, false, true]);
});

test.each([
  [0, 'nest.card.noally', false],
  [2, 'nest.card.few', false],
  [3, 'nest.card.open', true],
])('an alliance of %i can call a rally on a nest, or reads why not', (members, said, can) => {
  const html = cxRestyle(rallyButton({ id: 4 } as NestEntry, members));
  expect(html).toContain(t(said, { n: members, min: 3 }));
  expect(html).not.toContain('cxd');
  expect(html.includes('data-v="4">')).toBe(can);
});

test('the map lists the declared battles that are to come or being fought, the next one first', () => {
  // `at` serves as the id as well. We are always side `b`, so the foe to be named is Elm on side
  // `a`.
  const battle = (kind: FieldEntry['kind'], at: number, state: FieldEntry['state'], hill = -1): FieldEntry => ({
    id: at,
    kind,
    hill,
    at,
    state,
    mine: 'b',
    a: { id: 2, name: 'Elm', tag: 'ELM' },
    b: { id: 1, name: 'Oak' },
    tac: 'charge',
    signed: 3,
    my: [],
  });
  // The list is handed over latest first, as the card has to sort it itself. At 3000 the weekly
  // battle and the finished one drop out, which leaves the war at 2000 before the hill at 9000.
  const fields = [
    battle('hill', 9000, 'open', 1),
    battle('week', 5000, 'open'),
    battle('war', 2000, 'live'),
    battle('hill', 1000, 'done', 2),
  ];
  const map = { now: () => 3000, opts: { pvp: { fields: () => fields } } } as unknown as WorldMapWindow;
  // The lazy parts pair each `data-w` with the nearest `<b>` after it, so every row yields its way
  // and its title.
  const ways = [...ownBattles(map).matchAll(/data-w="(\w+)".*?<b>(.*?)<\/b>/g)].map(([, way, name]) => [way, name]);
  expect(ways).toEqual([
    ['wars', '[ELM] Elm'],
    ['hillGo', '[ELM] attacks our hill Eagle Hill'],
  ]);
});

test.each([
  [
    'before anybody has declared war',
    undefined,
    [],
    '',
    ['Chance', '90%', 'costs', 'minutes of income', 'Attack', 'btn gold'],
  ],
  [
    'of a day that has had its war',
    undefined,
    [],
    'Tomorrow',
    ['Chance', '90%', 'costs', 'minutes of income', 'Tomorrow'],
  ],
  ['that only others can declare', undefined, [], 'Leader', ['Chance', '90%', 'minutes of income', 'Leader']],
  ['with a battle of ours to come', undefined, [1, 2], '', ['2 of your heroes signed up', 'btn gold']],
  ['that we hold', { id: 1, name: 'Oak', tag: 'OAK' }, [], '', ['[OAK] Oak', 'btn gold']],
])('a hill’s card says what a war for it costs and brings, and when ours is: %s', (_, ally, my, noWar, told) => {
  const realm = newCity(8);
  realm.incomeHist = [{ ...realm.income, tax: 5000 }];
  // Hill Day, on which guards are weaker, is over before a war that is declared now.
  const now = hillDayWindow(0).from + MINUTE_MS;
  const battle = { hill: 1, state: 'open', at: now + MINUTE_MS, mine: 'a', a: {}, my };
  // The latest comes first.
  const fields = my.length ? [{ ...battle, at: now + DAY_MS, my: [] }, battle] : [];
  const map = {
    now: () => now,
    info: () => null,
    data: { hills: [{ id: 1, ally }] },
    opts: {
      war: { home: { ...newCity(7), realm } },
      ally: { id: () => 1 },
      pvp: {
        fields: () => fields,
        paid: () => 'lost',
        noWar: () => noWar,
        warFrom: () => 0,
        declares: () => noWar !== 'Leader',
      },
    },
  } as unknown as WorldMapWindow;
  const html = hillCard(map, 1);
  // Every part is tested in every case: those not listed in `told` must be absent. No case lists
  // 'false', so it catches a condition that was printed into the HTML instead of an empty string.
  const parts = [
    'Chance',
    '90%',
    'costs',
    'minutes of income',
    'Attack',
    'Tomorrow',
    'Leader',
    '2 of your heroes signed up',
    '[OAK] Oak',
    'btn gold',
    'false',
  ];
  // The part stands on both sides of the comparison only so that a failure tells which one it was.
  for (const part of parts) expect([part, html.includes(part)]).toEqual([part, told.includes(part)]);
});
