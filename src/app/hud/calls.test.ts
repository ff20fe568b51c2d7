import { expect, test } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { FieldEntry } from '../../net/records/pvp';
import type { GameUi } from '../gameui';
import { drawnNotes, lord, NOW, raid } from './testhome';

test.each([
  ['before the muster', '20:44', 'SUN', 3, undefined],
  ['at the muster', '20:50', 'SUN', 3, ['ahead', false]],
  ['in the last minute', '20:59', 'SUN', 3, ['soon', true]],
  ['as it begins', '21:01', 'SUN', 3, ['on', true]],
  ['during the war', '21:30', 'SUN', 3, ['on', false]],
  ['without an alliance', '21:30', '', 0, undefined],
  ['in one with too few cities', '21:30', 'SUN', 2, undefined],
  ['after the last bell', '22:01', 'SUN', 3, undefined],
])('the war for the Sky Keeps calls those who can fight in it: %s', (_, hour, tag, cities, call) => {
  const home = newCity(7);
  home.realm = newCity(8);
  const now = Date.parse(`2026-10-15T${hour}:00+03:00`);
  const windows = {
    social: { allyTag: () => tag, hasAllies: () => false, realms: () => cities, hunt: () => undefined },
  };
  const ui = { ...lord(home), windows, serverNow: () => now };
  const notes = drawnNotes(ui as unknown as GameUi);
  const note = notes.find(({ k }) => k.startsWith('keep'));
  expect(note && [note.k.split(' ')[2], note.spot === 'line']).toEqual(call);
});

test.each([
  ['an hour before it', 60, undefined],
  ['minutes before it', 4, false],
  ['in the last minute', 0.5, true],
  ['while its waves have their own place', -1, undefined],
])('the Black Raid Night calls a lord to keep his heroes at home: %s', (_, min, line) => {
  const home = newCity(7);
  home.realm = newCity(8);
  home.realm.pvp = { team: [], tac: '', night: NOW + min * MINUTE_MS };
  const note = drawnNotes(lord(home) as unknown as GameUi).find(({ k }) => k.startsWith('night'));
  expect(note && note.spot === 'line').toBe(line);
});

test.each([
  [3, true],
  [1, false],
])('the boar calls only those who can still reach it: %i min before its end', (min, called) => {
  const home = newCity(7);
  const hunt = () => ({ open: { end: NOW + min * 60_000 } });
  const ui = { ...lord(home), windows: { social: { hunt, allyTag: () => '', hasAllies: () => false } } };
  const notes = drawnNotes(ui as unknown as GameUi);
  expect(notes.some(({ k }) => k.startsWith('hunt'))).toBe(called);
});

test.each<[string, Partial<FieldEntry> | undefined, called: boolean | null]>([
  ['ten minutes before it', { state: 'open', at: NOW + 600_000 }, null],
  ['who hasn’t signed up, while he still can', { state: 'open', at: NOW + 780_000, my: [] }, false],
  [
    'whose heroes can’t fight, while others can take their places',
    { state: 'open', at: NOW + 780_000, my: [999] },
    false,
  ],
  ['who hasn’t signed up, when it is too late', { state: 'open', at: NOW + 240_000, my: [] }, null],
  ['four minutes before it', { state: 'open', at: NOW + 240_000 }, false],
  ['in its last minute', { state: 'open', at: NOW + 30_000 }, true],
  ['while it is fought', { state: 'live', at: NOW - 30_000 }, true],
  ['once it is over', undefined, null],
])('a battle of his alliance calls him, and lets nothing open before it: %s', (_, field, called) => {
  const home = newCity(7);
  home.realm = newCity(8);
  const fields = () => (field ? [{ id: 5, hill: -1, my: [1], ...field }] : []);
  const ui = { ...lord(home), windows: { pvp: { fields } } };
  const notes = drawnNotes(ui as unknown as GameUi);
  const note = notes.find(({ k }) => k.startsWith('field'));
  expect(note ? note.spot === 'line' : null).toBe(called);
});

test.each([
  ['', 'open', true],
  ['field', 'open', false],
  ['field', 'live', true],
])('nobody is called to where he is: with the tab "%s" before him, the battle %s', (tab, state, called) => {
  const pvp = { tab, fields: () => [{ id: 5, hill: -1, my: [1], state, at: NOW + 30_000 }] };
  const notes = drawnNotes({ ...lord(newCity(7)), windows: { pvp } } as unknown as GameUi);
  expect(notes.some(({ k }) => k.startsWith('field'))).toBe(called);
});

test('whoever has read of the battle earlier is called anew in its last minute', () => {
  const nameAt = (now: number): string | undefined => {
    const pvp = { fields: () => [{ id: 5, hill: 2, my: [1], state: 'open', at: NOW + 240_000 }] };
    const notes = drawnNotes({ ...lord(newCity(7)), serverNow: () => now, windows: { pvp } } as unknown as GameUi);
    return notes.find(({ k }) => k.startsWith('field'))?.k;
  };
  expect(nameAt(NOW + 200_000)).toBe(nameAt(NOW + 230_000));
  expect(nameAt(NOW)).not.toBe(nameAt(NOW + 200_000));
});

test('a declared battle is in the list behind the bell until he has given heroes, after a danger that he knows', () => {
  const home = { ...newCity(7), realm: newCity(8) };
  const keys = (my: number[]): string[] => {
    const field = { id: 5, kind: 'war', hill: -1, state: 'open', at: NOW + 9 * HOUR_MS, b: { tag: 'ELM' }, mine: 'a' };
    const pvp = { fields: () => [{ ...field, my, signed: 3 }], about: () => '' };
    const war = { me: 1, now: NOW, marches: [raid(1, 5 * MINUTE_MS)] };
    const ui = { ...lord(home), war, windows: { pvp } } as unknown as GameUi;
    ui.turns.hung.set('inm1', { ms: 60_000, last: 0 });
    return drawnNotes(ui, 'map').map(({ k }) => k);
  };
  expect([keys([]), keys([1])]).toEqual([['inm1', 'gives 5'], ['inm1']]);
});

test.each([
  ['on its day', 9, /sign-ups close in 8.h/],
  ['days before it', 50, undefined],
])('the week’s battle is there, too, as long as he can name heroes: %s', (_, hours, text) => {
  const home = { ...newCity(7), realm: newCity(8) };
  const field = {
    id: 0,
    kind: 'week',
    hill: -1,
    state: 'open',
    at: NOW + hours * HOUR_MS,
    mine: 'a',
    my: [],
    signed: 0,
  };
  const ui = { ...lord(home), windows: { pvp: { fields: () => [field], about: () => '' } } } as unknown as GameUi;
  const note = drawnNotes(ui).find(({ k }) => k === 'gives 0');
  if (text) expect(note?.html).toMatch(text);
  else expect(note).toBeUndefined();
});

test('whoever has declared a battle to which too few can come reads what becomes of it once sign-ups are closed', () => {
  const textFor = (signed: number, minutes = 1, more = {}): string => {
    const foe = { tag: 'ELM' };
    const field = {
      id: 5,
      kind: 'war',
      hill: -1,
      my: [1],
      state: 'open',
      at: NOW + minutes * MINUTE_MS,
      a: foe,
      b: foe,
    };
    const pvp = { fields: () => [{ ...field, mine: 'a', signed, ...more }] };
    const home = { ...newCity(7), realm: newCity(8) };
    const notes = drawnNotes({ ...lord(home), windows: { pvp } } as unknown as GameUi);
    return notes.find(({ k }) => k.startsWith('field'))?.html ?? '';
  };
  expect([textFor(0, 12, { my: [] }), textFor(9, 12, { my: [], mine: 'b' }), textFor(2), textFor(5)]).toEqual([
    expect.stringMatching(/sign-ups close in 2:00 · or there is no battle/),
    expect.stringMatching(/sign-ups close in 2:00 · or your best ones are called up/),
    expect.stringMatching(/\[ELM\]: fewer than 3 heroes.*gold is lost/),
    expect.stringMatching(/Battle against \[ELM\] in 1:00/),
  ]);
});

test.each<[string, number, Partial<FieldEntry>, RegExp | null]>([
  ['more could be named', 12, { my: [1] }, /only 3 of ours come, the enemy has 300%.*data-v="field:5"/],
  ['he has no more who can come, and asks others', 12, { my: [1, 2, 3, 4] }, /only 3 of ours come.*data-v="field"/],
  [
    'too few come, and he has no more',
    12,
    { my: [1, 2], signed: 2, come: { n: 2 } },
    /sign-ups close in 2:00 · or there is no battle.*data-v="field"/,
  ],
  [
    'guards are as strong as those who come',
    12,
    { my: [1, 2, 3, 4], signed: 4, kind: 'hill', hill: 1, b: undefined, come: { n: 4, k: 0.9 } },
    null,
  ],
  [
    'others want the hill, too',
    12,
    { my: [1, 2, 3, 4], signed: 4, kind: 'hill', hill: 1, b: undefined, come: { n: 4, k: 0.9 }, rivals: true },
    /others want it, too.*data-v="field"/,
  ],
  ['it is as good as won', 12, { my: [1, 2, 3, 4], signed: 9, come: { n: 9, k: 0.5 } }, null],
  ['all places are taken', 12, { my: [1], signed: 50 }, null],
  ['others have taken all places before he has given anybody', 12, { my: [], signed: 50 }, null],
  [
    'heroes of an ally won’t be there',
    12,
    { my: [1, 2, 3, 4], signed: 6, come: { n: 4, k: 3, out: [{ id: 2, by: 'Ivo', n: 2, why: 'away' }] } },
    /only 4 of our 6 come, the enemy has 300%.*data-v="field:5"/,
  ],
  [
    'it is too late for more',
    1,
    { my: [1] },
    /in 1:00 · 3 of ours come, the enemy has 300% of our power<.span><button[^>]*data-v="field"/,
  ],
  ['it has begun without his', 0, { my: [], state: 'live' }, /\[ELM\] has begun! · none of your heroes.*fieldFight/],
  ['others have declared it', 1, { my: [1], mine: 'b' }, /300% of our power · a defeat costs wounds, no gold</],
  [
    'others have declared it, and he has given nobody',
    4,
    { my: [], signed: 0, mine: 'b', come: { n: 3, k: 3, called: true } },
    /in 4:00 · your best ones are called up · 3 of ours come.*costs wounds, no gold<.*data-v="field"/,
  ],
  ['his alliance has declared it, and he has given nobody', 4, { my: [] }, /\[ELM\] in 4:00 · 3 of ours come/],
  [
    'his alliance may lose its hill, and others have taken all places',
    4,
    { my: [], signed: 50, mine: 'b', kind: 'hill', hill: 1, come: { n: 50, k: 1, lords: [['Ivo', 3]] } },
    /\[ELM\] attacks our hill Eagle Hill: battle in 4:00 · (?!.*called up).*a defeat costs the hill</,
  ],
  ['he can still give heroes', 12, { my: [], signed: 9 }, /close in 2:00 · you have given none · .*data-v="field:5"/],
  ['the places are taken by others', 4, { my: [], signed: 0, mine: 'b', come: { n: 50, lords: [['Ivo', 3]] } }, null],
  ['on the way to a hill', 0, { my: [1], hill: 1, state: 'live' }, /against \[ELM\] has begun!<.*fieldFight/],
  [
    'others want the hill',
    1,
    { my: [1], kind: 'hill', hill: 1, rivals: true },
    /Eagle Hill in 1:00 · others want it, too</,
  ],
  ['for a held hill', 0, { my: [1], kind: 'hill', hill: 1, state: 'live' }, /against \[ELM\] for Eagle Hill has/],
])('of a battle he reads who comes, and is led there: %s', (_, minutes, more, said) => {
  const foe = { tag: 'ELM' };
  const about = { id: 5, kind: 'war', hill: -1, state: 'open', at: NOW + minutes * MINUTE_MS, a: foe, b: foe };
  const field = { ...about, mine: 'a', signed: 3, come: { n: 3, k: 3 }, ...more };
  const realm = newCity(8);
  realm.heroes = [1, 2, 3, 4, 5].map((id) => ({ ...newHero(realm, 5), id, hurt: id > 4 ? NOW + HOUR_MS : 0 }));
  const ui = { ...lord({ ...newCity(7), realm } as City), windows: { pvp: { fields: () => [field] } } };
  const note = drawnNotes(ui as unknown as GameUi).find(({ k }) => k.startsWith('field'))?.html;
  if (said) expect(note).toMatch(said);
  else expect(note).toBeUndefined();
});

test.each([
  ['in the city it stays, with its button', '', [true, true]],
  ['over another battle that he watches it is said once', 'field 4', [true, false]],
])('a battle of his has begun: %s', (_, news, lasts) => {
  const foe = { tag: 'ELM' };
  const field = { id: 5, kind: 'war', hill: -1, state: 'live', at: NOW - 5000, a: foe, b: foe, mine: 'a', my: [1] };
  const windows = { pvp: { fields: () => [field], news } };
  const ui = { ...lord({ ...newCity(7), realm: newCity(8) } as City), windows } as unknown as GameUi;
  const stays = (): boolean => {
    const note = drawnNotes(ui, 'window').find(({ k }) => k.startsWith('field'));
    if (note) ui.turns.hung.set(note.k, { ms: 60_000, last: 0 });
    return note?.spot === 'line';
  };
  expect([stays(), stays()]).toEqual(lasts);
});

test.each([
  ['can give more heroes', [1], true],
  ['can only ask others', [1, 2], false],
])('in the last minute of its sign-ups a battle stays before him who %s', (_, my, lasts) => {
  const about = { id: 5, kind: 'war', hill: -1, state: 'open', mine: 'a', a: {}, b: { tag: 'ELM' }, my };
  const field = { ...about, at: NOW + 10.5 * MINUTE_MS, signed: 9, come: { n: 9, k: 2 } };
  const realm = newCity(8);
  realm.heroes = [1, 2].map((id) => ({ ...newHero(realm, 5), id }));
  const windows = { pvp: { fields: () => [field] } };
  const ui = { ...lord({ ...newCity(7), realm } as City), windows } as unknown as GameUi;
  const stays = (): boolean => {
    const note = drawnNotes(ui, 'window').find(({ k }) => k.startsWith('field'));
    if (note) ui.turns.hung.set(note.k, { ms: 60_000, last: 0 });
    return note?.spot === 'line';
  };
  expect([stays(), stays()]).toEqual([true, lasts]);
});

test('of two battles the later one is named with the next one before it', () => {
  const field = (id: number, minutes: number) => {
    const about = { id, kind: 'war', hill: -1, state: 'open', mine: 'a', my: [1], signed: 3 };
    return { ...about, at: NOW + minutes * MINUTE_MS, a: {}, b: { tag: `F${id}` } };
  };
  const realm = newCity(8);
  realm.heroes = [{ ...newHero(realm, 5), id: 1 }];
  const windows = { pvp: { fields: () => [field(2, 4), field(1, 2)] } };
  const ui = { ...lord({ ...newCity(7), realm } as City), windows };
  const notes = drawnNotes(ui as unknown as GameUi).flatMap(({ k, html }) => (k.startsWith('field') ? html : []));
  expect(notes).toEqual([
    expect.stringMatching(/First \[F1\] in 2:00 · .*\[F2\] in 4:00/),
    expect.not.stringContaining('[F2]'),
  ]);
});
