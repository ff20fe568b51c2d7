/*
 * Simulates a lord's screen second by second and checks which flag, slip or card tells him what
 * waits, and when. A case builds a scene, a list of situations and a desk, then asks `nextFlag`
 * and `nextTurn` what comes next. One `Turns` object carries the memory from call to call, so a
 * test must make its calls in order of time. What counts as read goes back through `noteHeard`,
 * which takes it off the desk; where a test leaves that out, silence has to come from `Turns`
 * itself. The scene's `now` is in milliseconds, while expectations are mostly written in whole
 * seconds.
 */
import { expect, test } from 'vitest';
import type { News, NewsDesk, Rank } from '../../core/types/news';
import { newDesk, noteHeard } from './desk';
import type { Situation } from './situations';
import {
  flagsRead,
  flagTold,
  lookAway,
  lookBack,
  mayChat,
  mayOpen,
  nextFlag,
  nextTurn,
  type Scene,
  slipLaid,
  standing,
  Turns,
} from './turns';

/**
 * A calm city in which `idle` is the one switch that is on. Cases spread their own fields over it,
 * so a change here shifts the ground under nearly all of them. `full` is left out, and set only by
 * the test of a small screen.
 */
const QUIET: Scene = {
  now: 0,
  place: 'city',
  reads: false,
  alarm: false,
  danger: false,
  raided: false,
  asked: false,
  listed: false,
  castle: false,
  hands: false,
  works: false,
  chosen: false,
  panel: false,
  idle: true,
  advised: false,
  dimmed: false,
  slip: false,
  film: '',
};
/**
 * The key doubles as the text, so a failed expectation names the piece of news. Without an `until`
 * a `word` counts as small in `desk.ts`, and `more` comes last so that it may override anything
 * before it. Tests put the result straight on the list, past the limits and lapse times that
 * `putDown` would add.
 */
const news = (k: string, rank: Rank = 'word', more: Partial<News> = {}): News => ({ k, rank, text: k, ...more });

// Flags

const RAID: Situation = { k: 'raid', kind: 'raiders' };
/**
 * The same key as `RAID`, so both are one situation to whatever remembers by key. Its flag has no
 * end of its own, and leaves only when the situation goes or another one gets a turn.
 */
const FIGHT: Situation = { ...RAID, hang: Number.POSITIVE_INFINITY };
/**
 * Neither this kind nor `calm` has a `means`, so `isHot` is false for both and an alarm may keep
 * them waiting.
 */
const LAIR: Situation = { k: 'lair', kind: 'lair' };
const INN: Situation = { k: 'inn', kind: 'calm' };
/**
 * The kind `won` is marked as an outcome in `MANNERS`, though it harms nobody. That is why it can
 * come before news that was interrupted by the alarm.
 */
const END: Situation = { k: 'raidEnd', kind: 'won' };

/**
 * The script of one simulated stretch of time. `at` is asked once for each second and must give
 * the whole state of that second, since nothing is carried over from the one before.
 */
interface Minute {
  /** What goes on in each second. */
  at(second: number): { situations?: Situation[]; scene?: Partial<Scene> };
  /**
   * Keys in the order in which they came, so the last is the newest and is told first. Of five
   * joys `zone` hangs in 0-7 and `title` from 20: eight seconds of flag, then twelve empty ones.
   */
  joys?: readonly string[];
  /**
   * The last second played is one less than this, and a flag that still hangs then is cut off
   * there: with 45 the final entry reads `battle 28-44`.
   */
  seconds: number;
}

/** Which flag hangs in which seconds: `raid 0-7`. */
function flags({ at, joys = [], seconds }: Minute): string[] {
  // One memory for the whole stretch. A new one in each second would forget what has hung already,
  // and the first flag would never give way.
  const turns = new Turns();
  const desk = { ...newDesk(), list: joys.map((k) => news(k, 'joy')) };
  const seen: { k: string; from: number; to: number }[] = [];
  // The flag is chosen before anything is put away, so a joy still counts as hanging in the second
  // in which it is found read. `noteHeard` gets the clock 0 throughout; what is heard stays known
  // for `MEMORY_MS`, far longer than the 90 seconds of the longest case.
  for (let s = 0; s < seconds; s++) {
    const { situations = [], scene } = at(s);
    const k = nextFlag(turns, desk, situations, { ...QUIET, now: 1000 * s, ...scene })?.k;
    for (const read of flagsRead(turns, desk, situations)) noteHeard(desk, read.k, 0);
    const last = seen.at(-1);
    // A run grows only if the same key hung in the second just before. After a gap a new entry
    // begins, which is how `lair 0-2` and `lair 8-12` come to stand apart.
    if (k && last?.k === k && last.to === s - 1) last.to = s;
    else if (k) seen.push({ k, from: s, to: s });
  }
  // Both ends are included: `0-7` means eight seconds.
  return seen.map(({ k, from, to }) => `${k} ${from}-${to}`);
}

const alarm = { alarm: true };

// Most expectations rest on eight seconds for a flag. In the first case `lair` has 0-7 and `inn`
// 8-15, and the remaining 14 seconds stay empty although both situations go on: neither gets a
// second turn.
test.each<[string, Minute, string[]]>([
  [
    'one after the other, each for its time and never twice',
    { seconds: 30, at: () => ({ situations: [LAIR, INN] }) },
    ['lair 0-7', 'inn 8-15'],
  ],
  [
    'in the dark around a lesson nothing hangs but an alarm',
    {
      seconds: 20,
      // Dark in seconds 3-7 and again from 14. The flag has hung for three seconds when it goes
      // dark and gets its other five in 8-12, so the darkness uses up none of its time. From 14
      // the alarm is on as well, and the raid hangs in spite of the dark.
      at: (s) => ({
        situations: s < 14 ? [LAIR] : [RAID],
        scene: { dimmed: s >= 3 && (s < 8 || s >= 14), alarm: s >= 14 },
      }),
    },
    ['lair 0-2', 'lair 8-12', 'raid 14-19'],
  ],
  [
    'an alarm interrupts the others, and its end is told before they go on',
    {
      seconds: 50,
      joys: ['boss'],
      // `boss` has two seconds before the raid and its other six in 23-28, after the outcome. In
      // 10-14 the raid has had its eight seconds, yet nothing takes its place, because the alarm
      // still holds the others back.
      at: (s) =>
        s < 2 || s >= 15 ? { situations: s < 2 ? [LAIR] : [END, LAIR] } : { situations: [RAID, LAIR], scene: alarm },
    },
    ['boss 0-1', 'raid 2-9', 'raidEnd 15-22', 'boss 23-28', 'lair 29-36'],
  ],
  [
    'joys keep their distance, however long that takes, the newest first',
    { seconds: 90, joys: ['boss', 'wedding', 'child', 'title', 'zone'], at: () => ({}) },
    ['zone 0-7', 'title 20-27', 'child 40-47', 'wedding 60-67', 'boss 80-87'],
  ],
  [
    'nothing hangs, and no time runs, under a window',
    { seconds: 30, at: (s) => ({ situations: [LAIR], scene: { place: s > 3 && s < 12 ? 'window' : 'city' } }) },
    ['lair 0-3', 'lair 12-15'],
  ],
  [
    'a situation that was first read in the list needs no flag, a joy does',
    {
      seconds: 30,
      joys: ['boss'],
      // While the list is open, in seconds 0-4, the lair is read there and never hangs later. The
      // joy hasn't been read that way and takes the first free place at 5.
      at: (s) => ({ situations: s < 5 ? [LAIR] : [LAIR, INN], scene: { listed: s < 5 } }),
    },
    ['boss 5-12', 'inn 13-20'],
  ],
  [
    'the time that runs down to a battle hangs on, and gives way to what is new',
    {
      seconds: 45,
      joys: ['joy'],
      // A long `hang` doesn't mean one unbroken turn. After its first eight seconds the battle
      // lets the joy speak, comes back at 16, and gives way again at 20 when the inn appears.
      at: (s) => ({
        situations: [{ k: 'battle', kind: 'battle', hang: 60_000 }, ...(s < 20 ? [] : [INN])],
      }),
    },
    ['battle 0-7', 'joy 8-15', 'battle 16-19', 'inn 20-27', 'battle 28-44'],
  ],
  [
    'beside it nothing begins to speak either while he has his hands full',
    {
      seconds: 30,
      // With his hands full the battle simply stays, twelve seconds past its usual eight. The inn,
      // there from the start, begins at 20, as soon as his hands are free.
      at: (s) => ({
        situations: [{ k: 'battle', kind: 'battle', hang: 60_000 }, INN],
        scene: { hands: s < 20 },
      }),
    },
    ['battle 0-19', 'inn 20-27', 'battle 28-29'],
  ],
  [
    'a fight hangs until its bill comes and lets another alarm speak between, a bill until it is read',
    {
      seconds: 60,
      // The fight is first seen in the open list, so the monsters, new at second 4, speak before
      // it. They need the kind `monsters`: a plain `lair` has no `means` and would have to wait
      // for the end of the alarm. The bill then hangs for its own 14 seconds, 30-43.
      at: (s) =>
        s < 30
          ? {
              situations: [FIGHT, ...(s < 4 ? [] : [{ ...LAIR, kind: 'monsters' as const }])],
              scene: { ...alarm, listed: s < 4 },
            }
          : { situations: [{ ...END, hang: 14_000 }] },
    },
    ['lair 4-11', 'raid 12-29', 'raidEnd 30-43'],
  ],
  [
    'a situation that comes back later is news again',
    { seconds: 60, at: (s) => ({ situations: s < 10 || s > 45 ? [LAIR] : [] }) },
    ['lair 0-7', 'lair 46-53'],
  ],
])('flags: %s', (_name, minute, expected) => expect(flags(minute)).toEqual(expected));

// The news `raid` shares its key with the situation, whose own flag says it, so `gate` comes first
// and the raid follows.
test('what a situation says with a flag of its own needs no other word, unless nobody has seen it', () => {
  const turns = new Turns();
  const desk = { ...newDesk(), list: [news('raid', 'alarm'), news('gate', 'alarm'), news('bill', 'joy')] };
  // Here reading is settled before the next flag is chosen, the other way round than in `flags`:
  // what was read up to the last second is off the desk before this one is decided.
  const look = (s: number, situations: Situation[]): string | undefined => {
    for (const { k } of flagsRead(turns, desk, situations)) noteHeard(desk, k, 0);
    return nextFlag(turns, desk, situations, { ...QUIET, now: 1000 * s })?.k;
  };
  expect(look(0, [RAID])).toBe('gate');
  for (let s = 1; s < 9; s++) look(s, [RAID]);
  for (let s = 9; s < 13; s++) expect(look(s, [RAID])).toBe('raid');
  // Who has had the bill before him for a moment only hears of it once more.
  const bill = { ...END, k: 'bill' };
  // Shows the bill as a situation for some seconds, then takes it away and looks once more. The
  // look has to come before the length is read, since it may itself clear the desk. Two seconds
  // leave the news there to be told; after the later three it is gone.
  const hangs = (from: number, seconds: number): unknown[] => {
    for (let s = from; s < from + seconds; s++) look(s, [bill]);
    return [look(from + seconds, []), desk.list.length];
  };
  expect(hangs(30, 2)).toEqual(['bill', 1]);
  expect(hangs(33, 3)).toEqual([undefined, 0]);
});

// `lying` holds the keys of slips that still lie before him. While `hit` is among them `look` has
// to wait, but `siege`, marked `bad`, gets through.
test('what a raid has cost him lies there until he plays on, unless something else presses', () => {
  const turns = new Turns();
  const look = news('look', 'word');
  const desk = { ...newDesk(), list: [{ ...news('hit', 'end'), loss: true as const }, look] };
  const next = (): string | undefined => nextTurn(turns, desk, [], { ...QUIET, place: 'window' })?.news[0]?.k;
  turns.lying.add('hit');
  expect(next()).toBeUndefined();
  desk.list.push({ ...news('siege', 'word'), bad: true });
  expect(next()).toBe('siege');
  turns.lying.clear();
  desk.list = [look];
  expect(next()).toBe('look');
  // Another raid on its way keeps the card of his own city closed until a slip would say it.
  desk.list = [{ ...news('hit', 'end'), loss: true }, news('lair', 'end', { w: 0 })];
  // Two minutes of danger are played twice on the same `turns`, first with the slip of `hit` lying
  // there, then without. `some` stops at the first turn given, so the order of the two runs
  // matters.
  const told = [true, false].map((lies) => {
    turns.lying[lies ? 'add' : 'delete']('hit');
    const looks = Array.from({ length: 120 }, (_, s) => ({ ...QUIET, danger: true, now: 1000 * s }));
    return looks.some((scene) => nextTurn(turns, desk, [], scene) !== null);
  });
  expect(told).toEqual([false, true]);
});

test('the report of his absence lets him read the slip of a plundering first', () => {
  const turns = new Turns();
  const desk = {
    ...newDesk(),
    list: [news('hit', 'moment', { hit: 0, loss: true }), news('home', 'home', { window: 'away' })],
  };
  const told: string[] = [];
  // Nothing is taken off the desk here; `lying` alone keeps `hit` from being told again. The slip
  // comes at second 10 and is laid for 12,000 ms, so the report opens at 10 + 12 = 22. The loop
  // ends there, or the same card would be offered again.
  for (let s = 0; s < 40; s++) {
    const now = 1000 * s;
    const turn = nextTurn(turns, desk, [], { ...QUIET, ...alarm, now });
    if (!turn) continue;
    told.push(`${turn.form} ${turn.news[0]?.k} ${s}`);
    if (turn.form === 'card') break;
    turns.lying.add('hit');
    slipLaid(turns, now, true, 12_000);
  }
  expect(told).toEqual(['slip hit 10', 'card home 22']);
});

// The news stays on the desk throughout, so it is the memory in `turns` that keeps both flag and
// slip silent: first through `lying`, then through `flagTold`.
test('what a slip says needs no flag, while it lies there and after it', () => {
  const turns = new Turns();
  const desk = { ...newDesk(), list: [news('horde', 'alarm')] };
  const horde = [{ ...RAID, k: 'horde' }];
  const next = (now: number): (string | undefined)[] => {
    const scene = { ...QUIET, now };
    return [nextFlag(turns, desk, horde, scene)?.k, nextTurn(turns, desk, horde, scene)?.news[0]?.k];
  };
  turns.lying.add('horde');
  expect(next(0)).toEqual([undefined, undefined]);
  turns.lying.clear();
  flagTold(turns, 'horde', 6000);
  expect(next(7000)).toEqual([undefined, undefined]);
});

test.each<[string, second: number | undefined, at: (second: number) => Situation[], scene: Partial<Scene>]>([
  ['he reads it on its flag', undefined, () => [LAIR], {}],
  ['its flag isn’t up yet', 5, (s) => (s < 5 ? [] : [RAID, LAIR]), {}],
  ['monsters hold its place', 0, () => [RAID, LAIR], alarm],
  ['they come before he has read it', 2, (s) => (s < 2 ? [LAIR] : [RAID, LAIR]), {}],
  ['he looks at a window', 0, () => [LAIR], { place: 'window' }],
])('what a flag says is said by a slip only where that doesn’t hang: %s', (_, told, at, scene) => {
  // `rally` names `lair` as the flag that speaks for it, and its distant `until` keeps it from
  // lapsing. When the raid takes the place at second 2, the lair has hung for only two seconds, so
  // a slip says it at once. `noteHeard` then removes it, or each later second would add another
  // entry.
  const turns = new Turns();
  const desk = { ...newDesk(), list: [news('rally', 'word', { flag: 'lair', until: 9e9 })] };
  const slips: number[] = [];
  for (let s = 0; s < 30; s++) {
    const now = { ...QUIET, now: 1000 * s, ...scene };
    nextFlag(turns, desk, at(s), now);
    for (const { k } of flagsRead(turns, desk, at(s))) noteHeard(desk, k, 0);
    if (!nextTurn(turns, desk, at(s), now)) continue;
    slips.push(s);
    noteHeard(desk, 'rally', 0);
  }
  expect(slips).toEqual(told === undefined ? [] : [told]);
});

// Slips and cards

const CASTLE = news('castle', 'moment', { window: 'castle', w: 0 });
const HOME = news('home', 'home', { window: 'away' });
const RAIDED = news('raid', 'moment', { weight: 60 });
/**
 * It has a `hit` but no `w`: the loss concerns a city, though the news isn't filed as an event in
 * one.
 */
const LOST = news('lost', 'end', { hit: 0, loss: true, weight: 9 });
const MISSION = news('mission', 'end', { weight: 900, w: 0 });
const FALL = news('fall', 'moment', { w: 0 });
/**
 * The table below plays at 1e6, long after this `until`, and still expects the card: dropping
 * lapsed news is left to `clearDesk`, which isn't called there.
 */
const GROUND = news('ground', 'moment', { w: 0, until: 4000 });
/**
 * With `w` it belongs to one of his cities and is held back while a window or the map is open.
 * `SCOUT` has none, and may be told over a window.
 */
const BUILT = news('built', 'word', { w: 0 });
const SCOUT = news('scout');
const DAY = news('day', 'day', { window: 'daily' });
/**
 * `HOME` must stay first, since a case drops it with `slice(1)`. The expected card names `raid`
 * before `mission` although they weigh 60 and 900, so weight isn't the first thing compared; among
 * news of one rank it puts `n6` before `n1`.
 */
const CITY = [HOME, MISSION, RAIDED, BUILT, SCOUT, DAY];

/** What he is told in each situation, and by what. */
test.each<[situation: string, scene: Partial<Scene>, waits: readonly News[], told: string]>([
  [
    'a calm city: all that has gathered on one card, the report first, then the heaviest',
    {},
    CITY,
    'card home raid mission',
  ],
  ['a calm city with small news alone', {}, [BUILT, SCOUT], 'slip built'],
  ['a slip that still lies there: what comes next is a card', { slip: true }, [MISSION, BUILT], ''],
  ['monsters at the walls', { alarm: true }, CITY.slice(1), ''],
  [
    'monsters at the walls, a slip, and the report of his absence',
    { alarm: true, slip: true },
    CITY,
    'card home raid mission',
  ],
  ['the bill of a raid before him, and the report of his absence', { danger: true }, [HOME, BUILT], 'card home'],
  ['plundered since he came back: that before the report of his absence', {}, [LOST, ...CITY], 'card lost'],
  ['the same with the next one on his way', { danger: true }, [LOST, ...CITY], ''],
  ['another lord on his way to him, or just fought off', { danger: true, raided: true }, [HOME, MISSION, BUILT], ''],
  ['a question open', { asked: true }, [HOME, CASTLE], ''],
  ['the list behind the bell', { listed: true }, [CASTLE], ''],
  ['a slip that still lies there, and the castle has grown', { slip: true }, [CASTLE, BUILT], 'card castle'],
  ['a finger on the screen', { hands: true }, [CASTLE, RAIDED], ''],
  ['the castle chosen', { chosen: true }, [CASTLE], 'card castle'],
  ['its panel over the city', { chosen: true, panel: true }, [CASTLE], ''],
  ['a building chosen', { chosen: true }, [MISSION, BUILT], 'slip built'],
  ['the ground of a boss chosen', { chosen: true }, [RAIDED], 'card raid'],
  ['work in his hands, and the report of his absence', { works: true }, [MISSION, HOME], 'card home mission'],
  ['work in his hands: small news waits with the end of his raid', { works: true }, [RAIDED, BUILT], ''],
  ['a boss has fallen while he builds', { works: true }, [FALL, BUILT], 'card fall'],
  ['a boss has fallen while he chooses', { works: true, chosen: true }, [FALL], ''],
  ['the ground that he has just opened', { works: true, chosen: true, panel: true }, [GROUND], 'card ground'],
  [
    'six joys of a first day while he chooses',
    { works: true, chosen: true, panel: true },
    [1, 2, 3, 4, 5, 6].map((n) => news(`joy${n}`, 'joy', { w: 0, until: 2e6 })),
    '',
  ],
  [
    'a heap of small news while he reads a panel',
    { chosen: true, panel: true },
    [1, 2, 3, 4, 5, 6].map((n) => news(`n${n}`)),
    'slip n1',
  ],
  ['the castle’s card before him', { castle: true }, [RAIDED, BUILT], ''],
  ['a lesson in the dark', { dimmed: true }, [BUILT], ''],
  ['a window: what happens beyond his cities', { place: 'window' }, CITY, 'slip raid'],
  ['a window: what happens in them', { place: 'window' }, [BUILT, MISSION, CASTLE], ''],
  ['a room: how something far away has ended', { place: 'room' }, [SCOUT, RAIDED], 'slip raid'],
  ['a battle: not how it will end', { place: 'window', film: 'raid' }, [SCOUT, RAIDED], 'slip scout'],
  ['a room, and small news', { place: 'room' }, [SCOUT, BUILT], ''],
  ['a sheet over a room', { place: 'room', reads: true }, [RAIDED], ''],
  ['the map: what happens beyond his cities', { place: 'map' }, [BUILT, HOME, RAIDED], 'slip raid'],
  ['the map: what happens in them', { place: 'map' }, [BUILT, MISSION, CASTLE], ''],
  ['nothing but the day’s rewards', {}, [DAY], 'card day'],
  ['the day’s rewards, and the advisor speaks', { advised: true }, [DAY], ''],
  ['the day’s rewards, and a window is open', { idle: false }, [DAY], ''],
  ['the day’s rewards, and other news', {}, [DAY, BUILT], 'slip built'],
  ['what was kept for him', {}, [news('gold', 'kept')], ''],
  ['the castle and other ends: each has its card, the castle’s first', {}, [MISSION, CASTLE], 'card castle'],
  [
    'more than a handful of small news',
    {},
    [1, 2, 3, 4, 5, 6].map((n) => news(`n${n}`, 'word', { weight: n })),
    'card n6 n5 n4 n3 n2 n1',
  ],
  [
    'among them a war, a theft and a joy',
    {},
    [
      ...[news('look'), news('hall', 'joy', { w: 0 }), news('war', 'word', { go: { label: 'Go', act: 'pvp' } })],
      ...[BUILT, SCOUT, news('theft', 'word', { w: 0, loss: true, weight: 9 })],
    ],
    'card theft war hall look built scout',
  ],
])('%s', (_situation, scene, waits, told) => {
  // Each row gets a fresh memory and a copy of its list, so no row can disturb the next through
  // the shared constants. The result is the form followed by the keys in their order on it; no
  // turn at all gives an empty text.
  const turn = nextTurn(new Turns(), { ...newDesk(), list: [...waits] }, [], { ...QUIET, now: 1e6, ...scene });
  expect(turn ? [turn.form, ...turn.news.map(({ k }) => k)].join(' ') : '').toBe(told);
});

test.each([
  ['the castle’s card waits', CASTLE, 8],
  ['the report of his absence doesn’t', HOME, 0],
])('until the warning of a thief has been read %s', (_what, card, second) => {
  const turns = new Turns();
  const desk = { ...newDesk(), list: [card] };
  const thief = [{ ...RAID, k: 'thief1' }];
  const opens = (now: number): boolean => {
    const scene = { ...QUIET, now };
    nextFlag(turns, desk, thief, scene);
    return nextTurn(turns, desk, thief, scene)?.form === 'card';
  };
  // The seconds are tried in order on one memory, and `find` stops at the first card. The warning
  // hangs in 0-7, so the castle's card can open at 8 at the earliest.
  expect([...Array(10).keys()].find((s) => opens(1000 * s))).toBe(second);
});

test('whoever is at work in his city hears by a slip how his raid has ended, once it has waited for its card', () => {
  const turns = new Turns();
  const desk = { ...newDesk(), list: [RAIDED] };
  // One `turns` sees all three moments, and the wait is counted from the first: at 9,000 ms it is
  // still too short, at 10,000 the slip comes.
  const next = (now: number): string | undefined => nextTurn(turns, desk, [], { ...QUIET, works: true, now })?.form;
  expect([next(0), next(9000), next(10_000)]).toEqual([undefined, undefined, 'slip']);
});

test.each<[string, Partial<Situation>, opens: boolean]>([
  ['far away', {}, true],
  ['about to strike', { when: 'soon' }, false],
  ['asks him how it shall attack', { asks: true }, false],
])('whether the day’s rewards open while his own party is on its way: it is %s', (_, own, opens) => {
  const turn = nextTurn(new Turns(), { ...newDesk(), list: [DAY] }, [{ k: 'o1', kind: 'march', ...own }], QUIET);
  expect(turn !== null).toBe(opens);
});

test.each([FALL, MISSION])('what he had no moment for in a minute bursts in no more, a slip says it: $k', (one) => {
  const turns = new Turns();
  let now = 0;
  /** The first thing that he is told within so many seconds. */
  const within = (seconds: number, scene: Partial<Scene> = {}, list = [one]): string | undefined => {
    // `now` lives outside the helper, so each call goes on where the last one ended. The desk is
    // built anew every second, which leaves `turns` alone to know how long something has waited.
    for (const end = now + 1000 * seconds; now < end; now += 1000) {
      const busy = { ...QUIET, works: true, chosen: true, now, ...scene };
      const turn = nextTurn(turns, { ...newDesk(), list }, [], busy);
      if (turn) return turn.form;
    }
    return undefined;
  };
  expect([within(40), within(90, alarm)]).toEqual([undefined, undefined]);
  // Neither the raid nor a window counts, nor how long something else has waited before it.
  expect([within(40), within(600, { place: 'window' }), within(15)]).toEqual([undefined, undefined, undefined]);
  // The minute must be unbroken. The news has already waited 40, 40 and 15 seconds between
  // interruptions without a slip. After `next` has stood in its place the count starts over: 59
  // seconds aren't enough, and the slip comes within the next five.
  expect([within(50, {}, [{ ...one, k: 'next' }]), within(59), within(5)]).toEqual([undefined, undefined, 'slip']);
  // Nobody asks during these ten minutes, and they don't count as waiting for the news that
  // follows.
  now += 600_000;
  expect(within(50, {}, [{ ...one, k: 'much later' }])).toBe(undefined);
});

test('a slip lets the one before it be read, and what can wait lets him have his city for a while', () => {
  const turns = new Turns();
  const desk: NewsDesk = { ...newDesk(), list: [BUILT, DAY] };
  const next = (now: number): string | undefined => nextTurn(turns, desk, [], { ...QUIET, now })?.news[0]?.k;
  // Small news needs only about four seconds after a slip. The day's rewards need a minute after a
  // card: one at 10,000 ms holds them back at 60,000 and lets them through at 70,000.
  slipLaid(turns, 0, true);
  expect([next(3000), next(4000)]).toEqual([undefined, 'built']);
  noteHeard(desk, 'built', 0);
  turns.cardAt = 10_000;
  expect([next(60_000), next(70_000)]).toEqual([undefined, 'day']);
  // One that offers him something to do gives him time for that.
  slipLaid(turns, 80_000, false);
  expect(next(90_000)).toBe('day');
  // With `true` the slip holds the rewards back for a minute, from 90,000 to 150,000 ms; with
  // `false` ten seconds were enough.
  slipLaid(turns, 90_000, true);
  expect([next(140_000), next(150_000)]).toEqual([undefined, 'day']);
});

test('over what fills a small screen a danger is told once, and again as it strikes; small news waits', () => {
  const turns = new Turns();
  const desk: NewsDesk = { ...newDesk(), list: [news('look', 'word', { go: { label: 'Look', act: 'cosm', v: '' } })] };
  const boss: Situation = { k: 'boss', kind: 'raiders', spot: 'line', when: 'soon' };
  const hangs = (second: number, one: Situation): boolean => {
    const scene: Scene = { ...QUIET, place: 'window', full: true, now: 1000 * second };
    nextFlag(turns, desk, [one], scene);
    expect(nextTurn(turns, desk, [one], scene)).toBeNull();
    return standing([one], scene, turns).length > 0;
  };
  const seconds = Array.from({ length: 20 }, (_, i) => i);
  // The calls change `turns`, so `filter` has to run through the seconds in order. Second 7 is the
  // last in which the line stands, and it returns at 21 under the same key only because `when` has
  // become `now`.
  expect(seconds.filter((second) => hangs(second, boss)).at(-1)).toBe(7);
  expect(hangs(21, { ...boss, when: 'now' })).toBe(true);
  const after = { ...QUIET, now: 60_000 };
  nextFlag(turns, desk, [], after);
  expect(nextTurn(turns, desk, [], after)?.news[0]?.k).toBe('look');
});

test.each<[string, Partial<Scene>, chat: boolean, open: boolean]>([
  ['a quiet city', {}, true, true],
  ['a raid', { alarm: true }, false, false],
  ['a raid in a few seconds', { danger: true }, true, false],
  ['a window over the city', { place: 'window' }, false, false],
  ['a finger on the screen', { hands: true }, true, false],
  ['a word of the advisor', { advised: true }, false, true],
  ['a slip in its place', { slip: true }, false, false],
])('%s: who may chat, and what may open by itself', (_name, scene, chat, open) => {
  // The two answers are independent: a finger on the screen forbids only what opens by itself, a
  // word of the advisor only the chat.
  expect([mayChat({ ...QUIET, ...scene }), mayOpen({ ...QUIET, ...scene })]).toEqual([chat, open]);
});

test.each([
  ['in his first seconds back he has missed', 5000, 'away'],
  ['later he hasn’t', 20_000, ''],
])('what comes %s', (_, at, where) => {
  const turns = new Turns();
  const desk = { ...newDesk(), list: [news('raid')] };
  lookAway(turns, 'away');
  // The first look back fixes what was there already. `rally` comes after it, and whether it still
  // counts as missed depends on the time since then: after 5 seconds it does, after 20 no longer.
  lookBack(turns, desk, 0);
  desk.list = [...desk.list, news('rally')];
  lookBack(turns, desk, at);
  expect(turns.where).toBe(where);
});
