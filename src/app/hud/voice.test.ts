import { expect, test } from 'vitest';
import {
  dropSlip,
  gathered,
  mayChat,
  mayOpen,
  nextFlag,
  nextNews,
  type Scene,
  type Situation,
  slipLaid,
  Voice,
  wantFlag,
  wantSlip,
} from './voice';

const QUIET: Scene = {
  ...{ now: 0, alarm: false, near: false, covered: false, listed: false, card: false, hands: false },
  ...{ advised: false, dimmed: false, slip: false },
};
const RAID: Situation = { k: 'raid', hot: true, html: '' };
const FIGHT: Situation = { ...RAID, hang: Number.POSITIVE_INFINITY };
const LAIR: Situation = { k: 'lair', html: '' };
const INN: Situation = { k: 'inn', html: '' };
const END: Situation = { k: 'raidEnd', end: true, html: '' };

interface Minute {
  /** What goes on in each second. */
  at(second: number): { situations?: Situation[]; scene?: Partial<Scene> };
  triumphs?: readonly string[];
  seconds: number;
}

/** Which flag hangs in which seconds: `raid 0-7`. */
function flags({ at, triumphs = [], seconds }: Minute): string[] {
  const voice = new Voice();
  for (const text of triumphs) wantFlag(voice, { k: text, rank: 'triumph', text });
  const seen: { k: string; from: number; to: number }[] = [];
  for (let s = 0; s < seconds; s++) {
    const { situations = [], scene } = at(s);
    const k = nextFlag(voice, situations, { ...QUIET, now: 1000 * s, ...scene })?.k;
    const last = seen.at(-1);
    if (k && last?.k === k && last.to === s - 1) last.to = s;
    else if (k) seen.push({ k, from: s, to: s });
  }
  return seen.map(({ k, from, to }) => `${k} ${from}-${to}`);
}

const alarm = { alarm: true };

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
      triumphs: ['boss'],
      at: (s) =>
        s < 3 || s >= 15 ? { situations: s < 3 ? [LAIR] : [END, LAIR] } : { situations: [RAID, LAIR], scene: alarm },
    },
    ['boss 0-2', 'raid 3-10', 'raidEnd 15-22', 'boss 23-27', 'lair 28-35'],
  ],
  [
    'triumphs keep their distance, however long that takes, the newest first',
    { seconds: 90, triumphs: ['boss', 'wedding', 'child', 'title', 'zone'], at: () => ({}) },
    ['zone 0-7', 'title 20-27', 'child 40-47', 'wedding 60-67', 'boss 80-87'],
  ],
  [
    'nothing hangs, and no time runs, under a window',
    { seconds: 30, at: (s) => ({ situations: [LAIR], scene: { covered: s > 3 && s < 12 } }) },
    ['lair 0-3', 'lair 12-15'],
  ],
  [
    'a situation that was first read in the list needs no flag, a triumph does',
    {
      seconds: 30,
      triumphs: ['boss'],
      at: (s) => ({ situations: s < 5 ? [LAIR] : [LAIR, INN], scene: { listed: s < 5 } }),
    },
    ['boss 5-12', 'inn 13-20'],
  ],
  [
    'a fight hangs until its bill comes and lets another alarm speak between, a bill until it is read',
    {
      seconds: 60,
      at: (s) =>
        s < 30
          ? { situations: [FIGHT, ...(s < 4 ? [] : [{ ...LAIR, hot: true }])], scene: { ...alarm, listed: s < 2 } }
          : { situations: [{ ...END, hang: 14_000 }] },
    },
    ['raid 2-3', 'lair 4-11', 'raid 12-29', 'raidEnd 30-43'],
  ],
  [
    'a situation that comes back later is news again',
    { seconds: 60, at: (s) => ({ situations: s < 10 || s > 45 ? [LAIR] : [] }) },
    ['lair 0-7', 'lair 46-53'],
  ],
])('flags: %s', (_name, minute, expected) => expect(flags(minute)).toEqual(expected));

test('an alarm is told by its situation, and by itself where there is none', () => {
  const voice = new Voice();
  for (const k of ['raid', 'gate']) wantFlag(voice, { k, rank: 'alarm', text: '' });
  const next = (now: number) => nextFlag(voice, [RAID], { ...QUIET, ...alarm, now });
  expect([next(0)?.k, voice.words.length]).toEqual(['gate', 1]);
  for (let s = 1; s < 8; s++) next(1000 * s);
  expect(next(8000)).toBe(RAID);
});

test('news waits for the slip before it, for peace and for a free view, however long', () => {
  const voice = new Voice();
  const tell = (text: string) => wantSlip(voice, { text, kind: '' });
  const next = (now: number, scene: Partial<Scene> = {}) => nextNews(voice, { ...QUIET, now, ...scene })?.text;
  for (const text of ['inn opened', 'inn opened', 'mission done', 'battle begun', 'house built']) tell(text);
  dropSlip(voice, 'battle begun');
  expect([next(0, alarm), next(0, { covered: true }), next(0, { card: true })]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  expect(next(0)).toBe('inn opened');
  slipLaid(voice, 0, true);
  expect([next(3000), next(4000)]).toEqual([undefined, 'mission done']);
  expect([next(600_000, { covered: true }), next(600_000), next(600_000)]).toEqual([
    undefined,
    'house built',
    undefined,
  ]);
  // Who has watched a battle to its end needs no news of it; who left before does.
  let watched = false;
  const known = (): boolean => watched;
  wantSlip(voice, { text: 'the raid is lost', kind: '', known });
  wantSlip(voice, { text: 'the gate has held', kind: '', known });
  expect([next(610_000, { covered: true }), next(611_000)]).toEqual([undefined, 'the raid is lost']);
  watched = true;
  expect(next(612_000)).toBeUndefined();
});

test('more than a handful is told together, triumphs first, but for the one that hangs', () => {
  const voice = new Voice();
  for (const text of ['boss', 'wedding']) wantFlag(voice, { k: text, rank: 'triumph', text });
  for (let i = 0; i < 4; i++) wantSlip(voice, { text: `news ${i}`, kind: '' });
  for (const now of [0, 1000]) nextFlag(voice, [], { ...QUIET, now });
  expect(gathered(voice)).toEqual([]);
  wantSlip(voice, { text: 'news 4', kind: '' });
  wantSlip(voice, { text: 'seen', kind: '', known: () => true });
  expect(gathered(voice).map(({ text }) => text)).toEqual(['boss', ...[0, 1, 2, 3, 4].map((i) => `news ${i}`)]);
  expect([voice.words.map(({ k }) => k), voice.news, gathered(voice)]).toEqual([['wedding'], [], []]);
});

test('of what is told together small change comes last, the smallest at the end', () => {
  const voice = new Voice();
  const inOrder = ['+25K gold', 'a relic: XP +8%', 'a house', '+5,250 gold', '+1.250 altın', '+250 gold'];
  for (const i of [5, 0, 3, 1, 4, 2]) wantSlip(voice, { text: inOrder[i] ?? '', kind: 'ok' });
  expect(gathered(voice).map(({ text }) => text)).toEqual(inOrder);
});

test.each<[string, Partial<Scene>, chat: boolean, open: boolean]>([
  ['a quiet city', {}, true, true],
  ['a raid', alarm, false, false],
  ['a raid in a few seconds', { near: true }, true, false],
  ['a window over the city', { covered: true }, false, false],
  ['a list or a finger on the screen', { hands: true }, true, false],
  ['a word of the advisor', { advised: true }, false, true],
  ['a slip in its place', { slip: true }, false, false],
])('%s: who may chat, and what may open by itself', (_name, scene, chat, open) => {
  expect([mayChat({ ...QUIET, ...scene }), mayOpen({ ...QUIET, ...scene })]).toEqual([chat, open]);
});
