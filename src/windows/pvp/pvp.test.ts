/*
 * Renders the battles window from hand-made state and checks what a lord reads there, along with
 * the numbers behind it. Most cases build a realm with `newCity`, wrap it in a small host whose
 * `now()` returns a fixed time, and cast plain objects through `unknown` to `PvpPanel` and
 * `PvpState`. The HTML or text that comes back is matched by regular expression, so wording and
 * order are part of what is checked. Because the casts silence the compiler, a render function
 * that starts to read another field fails here only when it runs. Income cases instead feed
 * minutes into `incomeHist` and compare the gold that follows.
 */
import { describe, expect, it } from 'vitest';
import { noteUsual, prizeMinute, steadyIncome, steadyTax } from '../../core/formulas/income';
import { HOUR_MS, MINUTE_MS, MINUTE_S, WEEK_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { FieldFighter } from '../../core/types/battle';
import type { DungeonState } from '../../core/types/dungeon';
import type { Hero } from '../../core/types/hero';
import { applyPvpResult, hillGold } from '../../game/online/pvp';
import type { FieldEntry, PvpState } from '../../net/records/pvp';
import type { WarMarch } from '../../net/records/war';
import { arenaHtml, isDoubtful, pickForTeam } from './arena';
import { fieldHtml, heldText, mostText, strongestFor } from './field';
import { missing } from './fit';
import { canCallHillDay, hillDayOf, hillsHtml } from './hills';
import { pvpFightView, pvpLogText } from './log';
import { asKnown, declaredText } from './odds';
import type { PvpPanel } from './panel';
import { shopHtml } from './shop';
import { aheadText, minutesGold } from './terms';

it('whoever wants revenge reads how strong both sides are before he presses once more', () => {
  const realm = newCity(2, 1);
  realm.heroes = [newHero(realm, 20)];
  // The id 9 and the attacker 5 come back in the armed string `rev:5:9` below, so changing one of
  // them here without the other would leave the button unarmed.
  const fight = {
    id: 9,
    mine: false,
    won: true,
    d: 12,
    att: 5,
    attName: 'Ada',
    def: 1,
    defName: 'Bora',
    time: 0,
  };
  const info = { lg: 0, foes: [], rank: [], fights: [{ ...fight, rev: false, canRev: true, power: 191_000 }] };
  // Renders the same fight with a different `armed` value. The power of 191,000 must show as 191K
  // only when the string names this very fight; an empty string stands for the first look, before
  // any press.
  const told = (armed: string): boolean => {
    const host = { now: () => 0, info: () => ({ ...info, fields: [] }) };
    return /theirs ⚔️ 191K/.test(
      arenaHtml({ realm, armed, host } as unknown as PvpPanel, info as unknown as PvpState, true),
    );
  };
  expect([told(''), told('rev:5:9')]).toEqual([false, true]);
});

describe('Hill Day', () => {
  // One hour, given once. The cases below expect it to come round every 168 hours, so later dates
  // are worked out from this one.
  const hillDay = { from: 100 * HOUR_MS, to: 101 * HOUR_MS };

  // Columns are now, expected start and whether it is open, in hours. The end is exclusive: at 101
  // the day is over and the next starts at 100 + 168 = 268. At 437, just as the third one ends,
  // the next starts at 100 + 504 = 604.
  it.each([
    ['before it', 90, 100, false],
    ['while it lasts', 100, 100, true],
    ['as it ends', 101, 268, false],
    ['weeks later', 101 + 2 * 168, 100 + 3 * 168, false],
  ])('is known %s', (_, now, from, open) => {
    expect(hillDayOf({ hillDay }, now * HOUR_MS)).toEqual({ from: from * HOUR_MS, to: (from + 1) * HOUR_MS, open });
  });

  // Both ends of the window count: exactly 24 hours and exactly 12 hours ahead are allowed, and
  // one millisecond beyond either end is refused.
  it.each([
    [24 * HOUR_MS + 1, false],
    [24 * HOUR_MS, true],
    [12 * HOUR_MS, true],
    [12 * HOUR_MS - 1, false],
  ])('can be called %i ms before: %s', (wait, can) => {
    // `from` lies a week after zero so that subtracting the wait still gives a positive time.
    const day = { from: WEEK_MS, to: WEEK_MS + HOUR_MS, open: false };
    expect(canCallHillDay(day, WEEK_MS - wait)).toBe(can);
  });
});

// The same state is read at two hours of the day. At 8 a newly declared war would still fall on
// the day whose prize is already `paid`; at 19 it falls on the next day, and the prize is promised
// again.
it.each([
  ['that would be fought today', 8, /Today’s victory has paid all of it/],
  ['that would be fought tomorrow', 19, /victory brings you/],
])('what the day has paid counts for a war %s', (_, hour, says) => {
  const host = { root: newCity(1, 0), now: () => hour * HOUR_MS, realms: () => 9, marches: () => [] };
  const allies = [{ id: 2, name: 'Elm', tag: 'ELM', n: 3 }];
  const info = { role: 'leader', weekly: WEEK_MS, declareAt: 0, allies, fields: [], paid: 'won' };
  const win = { host, chosen: () => '', realm: newCity(2, 1) } as unknown as PvpPanel;
  // The later `role` overrides the one in `info`, so leader and member see otherwise identical
  // state.
  const tab = (role: string): string => fieldHtml(win, { ...info, role } as unknown as PvpState, true);
  // Above that head it would seem to be the prize of a rally.
  expect(
    tab('leader')
      .split('Declare war')
      .map((part) => says.test(part)),
  ).toEqual([false, true]);
  // A member is told neither, since the sentence belongs to the form for declaring a war.
  expect(tab('member')).not.toMatch(says);
});

// The list after the name is taken apart into `by` and `state`. An empty list leaves `by`
// undefined and so puts no war in `fields`; a list of one falls back to the state `open`. A war
// that is `done` must not block a new one.
it.each([
  ['nobody', [], false],
  ['it has declared war on us', ['a'], true],
  ['that war is over', ['a', 'done'], false],
])('offers a war on an alliance unless one is to come: %s', (_, [by, state = 'open'], refused) => {
  const root = { ...newCity(1, 0), treasury: 1e9 };
  const host = { root, now: () => 0, realms: () => 9 };
  const [us, elm] = [
    { id: 1, name: 'Oak' },
    { id: 2, name: 'Elm', tag: 'ELM' },
  ];
  // Elm is side `a` and we are side `b`, so this is a war declared on us. It has to block our own
  // declaration against the same alliance just as one of ours would.
  const war = {
    id: 4,
    kind: 'war',
    hill: -1,
    a: elm,
    b: us,
    mine: 'b',
    at: HOUR_MS,
    state,
    tac: 'charge',
    signed: 0,
    my: [],
  };
  const info = { role: 'leader', weekly: WEEK_MS, declareAt: 0, allies: [{ ...elm, n: 4 }], fields: by ? [war] : [] };
  const html = fieldHtml({ host, chosen: () => '' } as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html.includes('You already have a pending battle')).toBe(refused);
});

// Twenty minutes ahead sign-ups are still open, five minutes ahead they are closed. What follows
// from an empty list depends on the side: an attacker without heroes gets no battle, while a
// defender's best ones fight anyway.
it.each([
  ['declared by us, while others can still be named', 'a', 20, /At least 3 heroes/],
  ['declared by us, when it is too late', 'a', 5, /Sign-ups are closed\.<.*there will be no battle/],
  ['declared on us, while others can still be named', 'b', 20, /fewer than 3 heroes, his best ones fight, too/],
  ['declared on us', 'b', 5, /Sign-ups are closed.*begins by itself.*takes no gold.*wounded/],
])('says what becomes of a battle for which nobody has been named: %s', (_, mine, minutes, said) => {
  // Elm stands on both sides, so the foe has the same name whichever side `mine` points to.
  // Several cases below rely on the same trick.
  const elm = { id: 5, name: 'Elm', tag: 'ELM' };
  const war = { id: 1, kind: 'war', hill: -1, a: elm, b: elm, mine, at: minutes * MINUTE_MS, state: 'open' };
  const info = { role: 'member', weekly: WEEK_MS, fields: [{ ...war, tac: 'wall', signed: 0, my: [] }] };
  const html = fieldHtml({ host: { now: () => 0 } } as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html).toMatch(said);
});

// The battle is `done` but carries no outcome. Who failed to come is told from `mine` alone,
// because the side that declared the war is the one that had to bring heroes.
it.each([
  ['on us', 'b', /No battle: they didn’t come · /],
  ['by us', 'a', /No battle: too few of ours came · /],
])('keeps a battle declared %s to which nobody came, without a result or a replay', (_, mine, said) => {
  const elm = { id: 5, name: 'Elm', tag: 'ELM' };
  const war = { id: 1, kind: 'war', hill: -1, a: elm, b: elm, mine, at: 0, state: 'done', tac: 'wall' };
  const info = { role: 'member', weekly: WEEK_MS, fields: [{ ...war, signed: 5, my: [] }] };
  const html = fieldHtml({ host: { now: () => HOUR_MS } } as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html).toMatch(said);
  // Without a fight there is nothing to replay, so the button with the action `field` must be
  // missing as well as the words for the result.
  expect(html).not.toMatch(/Victory<|Defeat<|data-y="field"/);
});

// `come.k` is the enemy's strength as a share of ours: 3 reads as 300%, 0.8 as 80%. `n` is how
// many of ours come, out of `signed`. When `n` is there without `k`, one side has too few for a
// battle: ours for `a`, theirs for the last row with `b`.
it.each([
  ['others can still be named for', 20, { n: 3, k: 3 }, /Only 3 of our 4 heroes come, .*300%/],
  ['it is too late for others', 5, { n: 3, k: 3 }, /3 of our 4 heroes come, and the enemy has 300%/],
  ['ours are stronger', 20, { n: 9, k: 0.8, called: true }, /9 of our heroes come, and the enemy has 80%/],
  ['nobody knows who will come', 20, undefined, /Their lords have 100% of our lords’ power/],
  ['too few are named', 20, { n: 2 }, /Too few heroes are named yet.*🎯 Chance if all our lords give heroes: even\./],
  ['wounds leave too few', 5, { n: 2 }, /^(?!.*Chance to win).*there will be no battle/],
  [
    'the others can still name more',
    20,
    { n: 4, k: 0.4, could: true },
    /has 40% of .*high\. They can still name others/,
  ],
  ['they have too few who can come', 20, { n: 9 }, /too few of their heroes can come/, 'b'],
])('tells the odds of a battle by the heroes who come: %s', (_, minutes, come, said, mine = 'a') => {
  const elm = { id: 5, name: 'Elm', tag: 'ELM' };
  const war = { id: 1, kind: 'war', hill: -1, a: elm, b: elm, mine, at: minutes * MINUTE_MS, state: 'open' };
  // Spreading an undefined `come` adds no key, so that row really lacks the field and the text has
  // to fall back to the `k` of 1, all lords against all lords. That is also where the row with too
  // few named gets its even chance.
  const field = { ...war, tac: 'wall', signed: 4, my: [], k: 1, ...(come && { come }) };
  const info = { role: 'member', weekly: WEEK_MS, fields: [field] };
  const html = fieldHtml({ host: { now: () => 0 } } as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html).toMatch(said);
});

// The hill's name alone would not tell whether we attack or defend, so the wording must turn with
// `mine` in both places and in `declaredText`.
it('an attack on our own hill is called one where it is named, and where heroes are chosen for it', () => {
  const realm = newCity(2, 1);
  const [fox, oak] = [
    { id: 2, name: 'Fox', tag: 'FOX' },
    { id: 1, name: 'Oak' },
  ];
  const battle = { id: 4, kind: 'hill', hill: 3, a: fox, b: oak, mine: 'b', at: HOUR_MS, state: 'open', tac: 'wall' };
  const field = { ...battle, signed: 0, my: [] } as unknown as FieldEntry;
  const info = { role: 'member', weekly: WEEK_MS, fields: [field] };
  const host = { now: () => 0, marches: () => [], info: () => info };
  // `sign.id` matches the battle's id, which opens the choice of heroes for it.
  const win = { realm, host, order: null, sign: { id: 4, had: [], ids: [] } };
  const html = fieldHtml(win as unknown as PvpPanel, info as unknown as PvpState, true);
  // Exactly two: once in the list of battles and once above the heroes to choose from. A third
  // mention fails as surely as a missing one.
  expect(html.match(/\[FOX\] attacks our hill Windy Slope/g)).toHaveLength(2);
  // `1\D` demands that no digit follows the 1, so a time such as 10 or 15 would not pass for one
  // hour.
  expect(declaredText(field, 0)).toMatch(/\[FOX\] attacks our hill Windy Slope: battle in 1\D/);
  expect(declaredText({ ...field, mine: 'a' }, 0)).toMatch(/Battle for Windy Slope in 1\D/);
});

// The battle has no side `b`, which makes guards the enemy. They match the strength of whoever
// comes, so more allies change nothing. That sentence would mislead where too few come, where
// rivals may be the real enemy, or where all 50 places are taken and nobody could join anyway.
it.each([
  ['enough come', { n: 5, k: 1 }, {}, true],
  ['too few come', { n: 2 }, {}, false],
  ['others want the hill, too', { n: 5, k: 1 }, { rivals: true }, false],
  ['all places are taken', { n: 50, k: 1 }, { signed: 50 }, false],
])('more allies don’t help against guards, and that is said only where it is so: %s', (_, come, more, said) => {
  const battle = { id: 1, kind: 'hill', hill: 1, a: { id: 1, tag: 'OAK' }, mine: 'a', at: HOUR_MS, state: 'open' };
  const field = { ...battle, tac: 'wall', signed: 5, my: [], come, ...more };
  const info = { role: 'member', weekly: WEEK_MS, fields: [field] };
  const html = fieldHtml({ host: { now: () => 0 } } as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html.includes('so the chance stays the same')).toBe(said);
});

// Corrects the server's odds by what the lord's own city knows. In the first row 5 come at k 2;
// one is wounded, so 4 come and the enemy's share rises to 2 × 5 / 4 = 2.5. Heroes the server has
// already left out must not be taken off twice. From 7 to 6 the expected 2.35 is a little more
// than 2 × 7 / 6 ≈ 2.33, so a plain head count does not explain every row.
it.each([
  ['of five one is wounded', 5, [1], { n: 5, k: 2 }, { n: 4, k: 2.5 }],
  ['the server knows it, too', 5, [1], { n: 4, k: 2 }, { n: 4, k: 2 }],
  ['too few are left', 3, [1], { n: 3, k: 2 }, { n: 2 }],
  ['the best are called up', 12, [1], { n: 9, k: 2, called: true }, { n: 9, k: 2, called: true }],
  [
    'allies miss some, too',
    9,
    [1],
    { n: 7, k: 2, out: [{ n: 2 }] },
    { n: 6, k: expect.closeTo(2.35), out: [{ n: 2 }] },
  ],
  [
    'his own is home before the server thinks so',
    9,
    [],
    { n: 8, k: 2, mine: 1 },
    { n: 9, k: expect.closeTo(1.8), mine: 1 },
  ],
])('whoever won’t be there counts neither for the odds: %s', (_, signed, late, come, seen) => {
  // Only the number of late heroes is passed, not who they are. `out` holds the allies' missing
  // heroes and `mine` those of his whom the server counts as missing, which is why 8 can grow to 9
  // once his own is home.
  expect(asKnown({ signed, come } as FieldEntry, late.length).come).toEqual(seen);
});

// The counterpart for guards: the five whom the server missed are back, so `n` goes from 5 to 10,
// yet `k` stays 1. Against a real alliance the share would have fallen.
it('guards are as strong as those who come, however many are home before the server thinks so', () => {
  const field = { kind: 'hill', mine: 'a', signed: 10, come: { n: 5, k: 1, mine: 5 } } as FieldEntry;
  expect(asKnown(field, 0).come).toMatchObject({ n: 10, k: 1 });
});

// With heroes named the chance rests on `come.k`, so 1.3 reads as 130%. With `n` at 0 there is
// nobody to compare, and the guards are measured against our best instead. With rivals no share is
// shown at all.
it.each([
  ['by those who come', { come: { n: 5, k: 1.3 } }, /130% of our power .*low/],
  ['by his best while nobody is named', { come: { n: 0 } }, /90% as strong as our best .*even/],
  ['not where others want it, too', { come: { n: 5, k: 1.3 }, rivals: true }, /Held by guards \(20 heroes\) · ⚔️/],
])('the chance of a battle for a hill to come stands in the list of hills, too: %s', (_, more, says) => {
  const us = { id: 1, name: 'Oak' };
  const battle = { kind: 'hill', hill: 1, a: us, mine: 'a', at: 20 * MINUTE_MS, state: 'open', signed: 5, my: [] };
  const throne = { titles: [], reqs: [] };
  const info = { role: 'member', declareAt: 0, allies: [], hills: [], fields: [{ ...battle, ...more }], throne };
  const host = { root: newCity(1), now: () => 0, realms: () => 9, marches: () => [], ally: () => 1, me: () => 1 };
  const win = { host, chosen: () => '', realm: newCity(2, 1) } as unknown as PvpPanel;
  const html = hillsHtml(win, info as unknown as PvpState, true);
  // Cuts out the part between hill 1 and hill 2, since the same words about another hill would
  // otherwise satisfy the pattern. The `s` flag lets the dot cross line breaks.
  expect(/data-hill="1".*?(?=data-hill="2")/s.exec(html)?.[0]).toMatch(says);
});

// Two sources of strength: the holder's own `k` of 0.75, all lords against all lords, serves until
// somebody is named; after that `come.k` of 2.5 takes its place. The wording changes along with
// the number, so the reader knows which of the two he sees.
it.each([
  ['before anybody pays for it', [], /75% of our power · 🎯 Chance if all our lords give heroes: high/],
  ['while nobody is named', [{ come: { n: 0 } }], /75% of our power · 🎯 Chance if all our lords give heroes: high/],
  ['once it is known who comes', [{ come: { n: 5, k: 2.5 } }], /250% of our power · 🎯 Chance to win: low/],
])('the chance against those who hold a hill says on what it rests: %s', (_, battles, says) => {
  const [us, elm] = [
    { id: 1, name: 'Oak' },
    { id: 2, name: 'Elm', tag: 'ELM', n: 4, k: 0.75 },
  ];
  const war = { kind: 'hill', hill: 1, a: us, b: elm, mine: 'a', at: 20 * MINUTE_MS, state: 'open', signed: 5, my: [] };
  const fields = battles.map((more) => ({ ...war, ...more }));
  const hills = [{ id: 1, ally: elm, until: WEEK_MS, safe: 0 }];
  const info = { role: 'leader', declareAt: 0, allies: [elm], hills, fields, throne: { titles: [], reqs: [] } };
  const host = { root: newCity(1), now: () => 0, realms: () => 9, marches: () => [], ally: () => 1, me: () => 1 };
  const win = { host, chosen: () => '', realm: newCity(2, 1) } as unknown as PvpPanel;
  const html = hillsHtml(win, info as unknown as PvpState, true);
  expect(/data-hill="1".*?(?=data-hill="2")/s.exec(html)?.[0]).toMatch(says);
});

// Now is 0, so `hours` is the time left. Thirty hours is too early to call the day and five is too
// late, but at five a war can still be timed to end its preparation within that hour. At one hour
// the text goes back to the general rule.
it.each([
  ['days before it', 30, /Declaring for Hill Day is possible/],
  ['on its afternoon', 5, /A war whose preparation ends between .* is fought on Hill Day, too/],
  ['in its last hour', 1, /Declaring for Hill Day is possible/],
])('a lord reads how he can still fight on Hill Day: %s', (_, hours, says) => {
  const hillDay = { from: hours * HOUR_MS, to: (hours + 1) * HOUR_MS };
  const throne = { titles: [], reqs: [] };
  const info = { role: 'leader', declareAt: 0, allies: [], hills: [], fields: [], throne, hillDay };
  const host = { root: newCity(1), now: () => 0, realms: () => 9, marches: () => [], ally: () => 1, me: () => 1 };
  const win = { host, chosen: () => '', realm: newCity(2, 1) } as unknown as PvpPanel;
  expect(hillsHtml(win, info as unknown as PvpState, true)).toMatch(says);
});

// `pvp.hill` is already 0.3 with three hills. A fourth must give an empty string rather than a
// line that promises +0%.
it('beside three hills that bring the most already a fourth one brings nothing', () => {
  const realm = newCity(2, 1);
  realm.incomeHist = [{ ...realm.income, tax: 5000 }];
  realm.pvp = { team: [], tac: 'charge', hill: 0.3 };
  const held = (...ids: number[]) => ids.map((id) => ({ id, ally: { id: 1, name: 'Oak' } }));
  const texts = [held(1, 2, 3), held(1, 2, 3, 4)].map((hills) => heldText(realm, 1, hills));
  expect(texts).toEqual([expect.stringMatching(/^This hill brings you \+10% tax and XP, ~\S+ gold an hour\.$/), '']);
});

// Tier 1 adds 0.1, so 0.2 + 0.1 just fits under 0.3 and nothing is said. In floating point that
// sum comes out slightly above 0.3, so a comparison without rounding or tolerance would fail the
// first row.
it.each([
  [0.2, 1, /^$/],
  [0.2, 2, /at most \+30%/],
  [0.3, 1, /at most \+30%/],
])('with a bonus of %d he reads whether a hill of tier %i brings less than it says', (hill, tier, says) => {
  const realm = { ...newCity(2, 1), pvp: { team: [], tac: 'charge' as const, hill } };
  expect(mostText(realm, tier)).toMatch(says);
});

// 1000 a minute × 60 minutes × 10% gives 6000 an hour. The odd minutes 9000 and 0 stay in the
// history for the rounds after them, yet must not move the value.
it('a hill is worth the same a minute later, whatever that minute has brought', () => {
  const realm = newCity(2, 1);
  realm.incomeHist = Array.from({ length: 30 }, () => ({ ...realm.income, tax: 1000 }));
  const told = [1000, 9000, 0].map((tax) => {
    // Drops the oldest minute for the new one, so the history stays at 30 entries. `noteUsual` has
    // to follow the change, before `hillGold` is asked.
    realm.incomeHist = [...realm.incomeHist.slice(1), { ...realm.income, tax }];
    noteUsual(realm);
    return hillGold(realm, 1);
  });
  expect(told).toEqual([6000, 6000, 6000]);
});

it('a battle pays what was promised, whatever the minutes between have brought', () => {
  const realm = newCity(2, 1);
  const hero = { hurt: [], until: 0, win: [], ttl: [], fame: 0 };
  // Lives through one minute: the income goes into the history, which is cut to the last 30, and
  // then `noteUsual` takes notice of it.
  const minute = (tax: number): void => {
    realm.incomeHist = [...realm.incomeHist, { ...realm.income, tax }].slice(-30);
    noteUsual(realm);
  };
  for (let n = 0; n < 40; n++) minute(1000);
  expect(minutesGold(realm, 60)).toBe('60K');
  // These three would lift a plain mean of the last 30 minutes to (27 × 1000 + 15,000) / 30 =
  // 1400, and so the pay to 84,000. The tolerance of 3000 rules that out.
  for (const tax of [9000, 1000, 5000]) minute(tax);
  const paid = Number(applyPvpResult(realm, { ...hero, k: 'hill', won: true, foe: 'Fox', mins: 60 }));
  expect(Math.abs(paid - 60_000)).toBeLessThan(3000);
  // A lasting change must arrive in the end: after three hours at 2000 the promise for 60 minutes
  // is 120K.
  for (let n = 0; n < 180; n++) minute(2000);
  expect(minutesGold(realm, 60)).toBe('120K');
});

// The other side of that steadiness: a value that lags too far would cheat a growing city. Tax
// doubles every 30 minutes, from 1000 to about 15,600 after two hours, and the promise must still
// exceed 70% of `steadyIncome`.
it.each([
  ['battles', prizeMinute],
  ['hills', steadyTax],
])('a young city that doubles its income in half an hour is promised most of it for %s', (_what, minuteOf) => {
  const realm = newCity(2, 1);
  for (let n = 0; n < 120; n++) {
    realm.incomeHist = [...realm.incomeHist, { ...realm.income, tax: 1000 * 2 ** (n / 30) }].slice(-30);
    noteUsual(realm);
  }
  expect(minuteOf(realm) / steadyIncome(realm)).toBeGreaterThan(0.7);
});

// `tax` here includes the 500 from missions, so only 1500 − 500 = 1000 counts, and 1000 × 60 × 10%
// = 6000. Counting all of it would give 9000.
it('a hill adds to taxes and not to the pay of missions', () => {
  const realm = newCity(2, 1);
  realm.incomeHist = [{ ...realm.income, tax: 1500, mis: 500 }];
  expect(hillGold(realm, 1)).toBe(6000);
});

it('in a city that has grown a hill is worth two hours later what it will bring', () => {
  const realm = newCity(2, 1);
  const live = (minutes: number, tax: number): number => {
    for (let i = 0; i < minutes; i++) {
      realm.incomeHist = [...realm.incomeHist, { ...realm.income, tax }].slice(-30);
      noteUsual(realm);
    }
    return hillGold(realm, 1);
  };
  expect(live(60, 1000)).toBe(6000);
  // At 4000 a minute the hill will bring 24,000 an hour. Two hours after the jump at least 80% of
  // that, 19,200, must be shown; the value may still lag, but not by more.
  expect(live(120, 4000)).toBeGreaterThan(0.8 * 24_000);
});

// The battle begins at minute 60 and `minute` is the time of reading, so at 55 sign-ups are over.
// `more` is spread last and may replace `signed` and `mine`. With 1000 tax a minute the prize of
// an hour reads as ~60K.
it.each([
  ['whom his heroes will meet', { my: [1], signed: 9, come: { n: 9, k: 0.8 } }, 0, /the enemy has 80%/],
  ['what he misses', { my: [] }, 0, /victory brings you ~60K 💰 if your heroes fight/],
  ['that it is too late', { my: [] }, 55, /none of your heroes is there/],
  ['who is called up when others come for him', { my: [], mine: 'b' }, 0, /your best ones are called up/],
])('before a declared battle he reads %s', (_, more, minute, says) => {
  const realm = newCity(2, 1);
  realm.incomeHist = [{ ...realm.income, tax: 1000 }];
  // The id is fixed to 1 so that `my: [1]` in the first row means this hero.
  realm.heroes = [{ ...newHero(realm, 5, 'warrior', 'loyal'), id: 1 }];
  const battle = { kind: 'war', mine: 'a', at: 60 * MINUTE_MS, state: 'open', signed: 0, ...more };
  expect(aheadText(battle as unknown as FieldEntry, realm, undefined, [], minute * MINUTE_MS)).toMatch(says);
});

// Heroes are being chosen for battle 2 at minute 60. The first is also named for battle 1 at
// minute 20, which comes before it; the second for battle 3 at minute 200, which comes after. The
// third is wounded until minute 80, so he misses the battle he was named for.
it('at the choice of heroes stands who fights elsewhere, and what follows', () => {
  const realm = newCity(2, 1);
  realm.heroes = Array.from({ length: 3 }, () => newHero(realm, 5, 'warrior', 'loyal'));
  const [first, later, hurt] = realm.heroes.map(({ id }) => id);
  Object.assign(realm.heroes[2] ?? {}, { hurt: 80 * MINUTE_MS });
  const battle = (id: number, minutes: number, my: unknown[]) => {
    const foe = { id, name: `Foe${id}`, tag: `F${id}` };
    const at = minutes * MINUTE_MS;
    return { id, kind: 'war', hill: -1, a: foe, b: foe, mine: 'a', at, state: 'open', tac: 'wall', signed: 5, my };
  };
  const info = {
    role: 'member',
    weekly: WEEK_MS,
    fields: [battle(1, 20, [first]), battle(2, 60, [hurt]), battle(3, 200, [later])],
  };
  const host = { now: () => 0, marches: () => [], info: () => info };
  const win = { realm, host, order: null, sign: { id: 2, ids: [hurt] } };
  const html = fieldHtml(win as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html).toMatch(/whoever falls in one battle misses the next\./);
  // Sorted because only the marks matter here, not the order in which the cards stand.
  expect(html.match(/(?:also fights|first elsewhere:) \[F\d\]|not in time/g)?.sort()).toEqual([
    'also fights [F3]',
    'first elsewhere: [F1]',
    'not in time',
  ]);
  expect(html).toMatch(/Won’t be there: \S+ \(wounded for 1\D+20/);
});

it.each([
  ['war on us', 'war', 'b', [], /Sign-ups are closed\. Your best ones are called up\..*Your choice wasn’t saved/],
  ['war of ours', 'war', 'a', [], /Sign-ups are closed\. None of your heroes is there\..*Your choice wasn’t saved/],
  ['weekly battle', 'week', 'a', [], /Sign-ups are closed\. None of your heroes is there\..*Your choice wasn’t saved/],
  ['war for which he had saved it', 'war', 'b', [1], /Sign-ups are closed\.<(?!.*Your choice wasn’t saved)/],
])(
  'sign-ups that close while he chooses leave the choice where it is, and say who comes: %s',
  (_, kind, mine, my, says) => {
    const realm = newCity(2, 1);
    realm.heroes = [{ ...newHero(realm, 5, 'warrior', 'loyal'), id: 1 }];
    const elm = { id: 5, name: 'Elm', tag: 'ELM' };
    const at = HOUR_MS;
    const week = kind === 'week';
    const battle = { id: 4, kind, hill: -1, a: elm, b: elm, mine, at, tac: 'wall', signed: 5, my };
    // A weekly battle is named by number 0 together with its time, since the number alone would
    // fit every week. `had` is what was saved and `ids` what is picked now; when the two are
    // equal, as in the last row, there is no unsaved choice to report.
    const sign = { id: week ? 0 : 4, ...(week && { week: at }), had: my, ids: [1] };
    // Renders the window at a minute of the hour before the battle, or after it has begun. Once
    // the state is no longer `open`, `weekly` already points to the battle a week later.
    const shown = (minute: number, state = 'open'): string => {
      // Once it has begun, those stand there who fight: the best whom he hadn't named, too.
      const fights = state === 'open' ? my : [...my, 2, 3];
      const fields = [{ ...battle, state, my: kind === 'war' && mine === 'b' ? fights : my }];
      const info = { role: 'member', weekly: state === 'open' ? at : at + WEEK_MS, fields };
      const host = { now: () => minute * MINUTE_MS, marches: () => [], info: () => info };
      return fieldHtml({ realm, host, order: null, sign } as unknown as PvpPanel, info as unknown as PvpState, true);
    };
    const list = /<div class="cxcg cxpick".*?<button[^>]*data-y="signPick"[^>]*>/;
    const [open, shut, fought] = [shown(49), shown(51), shown(61, 'live')].map((html) => {
      // Keeps only the heading right above the hero cards and the first 400 characters from the
      // start of the cards, so that the list of battles cannot supply the words looked for.
      return html.slice(html.lastIndexOf('<div class="cxh">', html.search(list)), html.search(list) + 400);
    });
    // At minute 49 one minute is left, which puts the close ten minutes before the battle at 60;
    // minute 51 is past it. The pattern ends right after `data-v="1"`, so a disabled button does
    // not match.
    expect(open).toMatch(/Sign-ups close in 1\D.*data-y="signPick" data-v="1">/);
    expect(shut).toMatch(says);
    expect(shut).toMatch(/data-y="signPick" data-v="1"[^>]* disabled/);
    // The next weekly battle has the same number, and he hasn't chosen for that.
    expect(fought).toMatch(says);
  },
);

// Open battles go by time, not by id: the one in 1 hour stands before the one in 4. The one that
// is done follows them although its time is earliest.
it('names first which of our battles comes next, and the weekly one after them', () => {
  const entry = (id: number, hours: number, state = 'open') => {
    const foe = { id, name: `Foe${id}`, tag: `F${id}` };
    return {
      id,
      kind: 'war',
      hill: -1,
      a: foe,
      b: foe,
      mine: 'a',
      at: hours * HOUR_MS,
      state,
      tac: 'wall',
      signed: 0,
      my: [],
    };
  };
  const info = { role: 'member', weekly: WEEK_MS, fields: [entry(1, 4), entry(2, 1), entry(3, -1, 'done')] };
  const html = fieldHtml({ host: { now: () => 0 } } as unknown as PvpPanel, info as unknown as PvpState, true);
  expect(html.match(/Foe\d(?= ⚔️)|Weekly field battle(?=<)/g)).toEqual(['Foe2', 'Foe1', 'Foe3', 'Weekly field battle']);
});

it('tells a fight of the arena from the side of its viewer', () => {
  const fighter = (name: string, atk: number): FieldFighter => ({
    name,
    cls: 'warrior',
    level: 5,
    hp: 900,
    atk,
    cd: 1,
  });
  // Seed and both teams are the whole input of the replay, so both viewers see the same fight and
  // only the sides are swapped.
  const input = {
    v: 4,
    seed: 7,
    a: { f: [fighter('Strong', 90)], tac: 'charge', name: 'Ada' },
    b: { f: [fighter('Weak', 9)], tac: 'wall', name: '<b>Bora' },
  };
  const record = { input, att: 1, def: 2, won: true, d: 12, ai: false };
  const attacker = pvpFightView(record, 1);
  const defender = pvpFightView(record, 2);
  expect([attacker.won, attacker.ours[0]?.name, attacker.timeline[0]?.side]).toEqual([true, 'Strong', 0]);
  // Everything turns for the defender: a fight won by the attacker is lost, his own hero is Weak,
  // and the first stroke, side 0 for the attacker, is side 1 for him.
  expect([defender.won, defender.ours[0]?.name, defender.timeline[0]?.side]).toEqual([false, 'Weak', 1]);
  expect(attacker.result).toContain('+12');
  expect(defender.result).toContain('−12');
  // As long as he hasn't heard how it ended, he reads there what it has brought.
  const news = { k: 'arena 4', rank: 'end', text: '', gains: [{ icon: '⭐', text: '+10 fame' }] } as const;
  expect(pvpFightView(record, 1, news)).toMatchObject({
    result: expect.stringContaining('+10 fame'),
    epic: { news: { k: 'arena 4' } },
  });
  // Only who attacks has wounded heroes, and reads who they are and for how long.
  const beaten = { ...record, input: { ...input, a: input.b, b: input.a }, won: false };
  expect([attacker, defender].map(({ result }) => /Wounded/.test(result ?? ''))).toEqual([false, false]);
  // The teams are swapped along with `won`, so the weak hero now attacks and loses, and his name
  // must stand among the wounded.
  expect(pvpFightView(beaten, 1).result).toMatch(/Wounded for 30.*Weak/);
});

// Checks the passed object itself, because `pvpLogText` fills in the words there: `#g` becomes the
// guards of hill 2, and `us: 0` makes it the other side's.
it('gives chat lines about battles their words', () => {
  const args: Record<string, unknown> = { hl: 2, foe: '#g', us: 0, ti: 'trader' };
  pvpLogText(args);
  expect(args).toMatchObject({
    foe: 'Red Ridge Guards',
    hill: 'Red Ridge',
    side: 'Their',
    ti: expect.stringContaining('Merchant'),
  });
});

it('picks heroes for the team until it is full, and forgets those who have left', () => {
  const city = newCity(3, 1);
  city.heroes = Array.from({ length: 12 }, () => newHero(city, 5, 'warrior', 'loyal'));
  const ids = city.heroes.map(({ id }) => id);
  // Nine real heroes and one id that nobody in the city has. The team looks full at ten, but the
  // unknown id must go first and make room for one more.
  city.pvp = { team: [...ids.slice(0, 9), 98_765], tac: 'charge' };
  expect(pickForTeam(city, ids[9] ?? 0)).toEqual(ids.slice(0, 10));
  // Picking someone already in the team takes him out. The result lacks the hero added above,
  // which shows that `pickForTeam` returns a new list and leaves the stored team as it was.
  expect(pickForTeam(city, ids[0] ?? 0)).toEqual(ids.slice(1, 9));
  city.pvp.team = ids.slice(0, 10);
  expect(pickForTeam(city, ids[11] ?? 0)).toBeNull();
});

// Losing an arena fight wounds the attacker's heroes for 30 minutes. A battle due in 29 would be
// missed, one due in 31 would not, so only the first calls for a question.
it.each([
  ['soon', 29, true],
  ['once they are well again', 31, false],
])('an arena fight is asked about when its heroes are to fight for their alliance %s', (_, minutes, asked) => {
  const realm = newCity(2, 1);
  const hero = newHero(realm, 60);
  realm.heroes = [hero];
  realm.pvp = { team: [], tac: 'charge', due: { [hero.id]: minutes * MINUTE_MS } };
  const win = { realm, host: { now: () => 0, info: () => ({ foes: [] }) } } as unknown as PvpPanel;
  expect(isDoubtful(win, 5)).toBe(asked);
});

// The last column is the minute from which he can fight again. A raid that arrives at minute 20
// needs as long for the way back, hence 40. A mission gives 0, since it does not keep him from the
// battle.
it.each<[string, Partial<Hero>, number]>([
  ['wounded for half an hour', { hurt: 30 * MINUTE_MS }, 30],
  ['fallen in a raid', { state: 'dead', lock: 90 * MINUTE_MS }, 90],
  ['on the way to a raid', { state: 'away', raid: 4 }, 40],
  ['on the way home', { state: 'away', raid: 5 }, 12],
  ['in a rally that still gathers, an hour ahead', { state: 'away', raid: 6 }, 60],
  ['on a mission for an hour', { state: 'away', mis: 3 }, 0],
  ['digging in a keep', { state: 'away', dig: { k: 1, u: 50 * MINUTE_MS } }, 50],
  ['in a dungeon', { state: 'away', mis: -1 }, 8],
])(
  'a hero who has been named for a battle is missed there unless he can fight again by then: %s',
  (_, change, from) => {
    const realm = newCity(2, 1);
    const hero = Object.assign(newHero(realm, 60), change);
    realm.heroes = [hero];
    // Set in all rows, though only the hero with `mis: -1` is held by it. The end of the run
    // counts in seconds of the realm's own time, while marches and battles count in milliseconds.
    realm.zin = { run: { heroes: [hero.id], end: realm.time + 8 * MINUTE_S } } as DungeonState;
    const march = (id: number, more: object) => ({ id, depart: 0, arrive: 20 * MINUTE_MS, ...more }) as WarMarch;
    const back = march(5, { state: 'back', back: 12 * MINUTE_MS });
    const marches = [march(4, { state: 'out' }), back, march(6, { state: 'gather' })];
    const lateFor = (at: number) => missing(realm, { my: [hero.id], at }, marches, 0).length;
    // Pins the border to the millisecond: at the expected time nobody is missing, one millisecond
    // earlier he is.
    expect([lateFor(from * MINUTE_MS), lateFor(from * MINUTE_MS - 1)]).toEqual([0, 1]);
  },
);

it.each([
  ['a drum that he has', { honor: 0, drum: true }, 'drum', null],
  ['a drum that he can’t pay', { honor: 0 }, 'drum', 'Not enough honor.'],
  ['a sixth ticket', { honor: 999, bought: 5 }, 'ticket', 'You have reached today’s purchase limit.'],
])('the honor shop says why nobody can buy %s', (_, has, item, why) => {
  const win = { host: { now: () => 0 }, realm: newCity(2, 1) } as unknown as PvpPanel;
  const info = { bought: 0, drum: false, banners: [], banner: 0, ...has } as unknown as PvpState;
  const [card = ''] = new RegExp(`<button[^>]*data-v="${item}"[^>]*>`).exec(shopHtml(win, info, true)) ?? [];
  expect(card).toContain('disabled');
  // A card without a `title` gives null. For a drum he already has, that is expected even though
  // he also has no honor: the button is disabled without complaining about the price.
  expect(/title="([^"]*)"/.exec(card)?.[1] ?? null).toBe(why);
});

it('with one press the strongest who can be there are chosen, also for a weekly battle that nobody has signed up for', () => {
  const realm = newCity(2, 1);
  // Ids equal levels, so the result reads as a ranking. The hero of level 70 is wounded for two
  // hours and the battle is in one, so he drops out although he is the strongest.
  realm.heroes = [40, 10, 70, 20, 60, 30, 50].map((level, i) => ({
    ...newHero(realm, level, 'warrior', 'loyal'),
    id: level,
    hurt: i === 2 ? 2 * HOUR_MS : 0,
  }));
  const info = { weekly: HOUR_MS, fields: [] };
  const host = { now: () => 0, marches: () => [], info: () => info };
  const sign = { id: 0, week: HOUR_MS, had: [], ids: [] };
  // Five are chosen, in falling order; the sixth who could come, level 10, is left out.
  expect(strongestFor({ host, order: null, sign } as unknown as PvpPanel, realm)).toEqual([60, 50, 40, 30, 20]);
});
