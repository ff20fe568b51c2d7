import { expect, test } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { newCity } from '../../core/state/newcity';
import type { WarState } from '../../net/records/war';
import type { GameUi } from '../gameui';
import { drawnNotes, lord, NOW } from './testhome';

test.each([
  [{ escort: NOW + 60_000 }, true, ''],
  [{ escort: NOW + 5000 }, false, 'can’t reach it'],
  [{ mates: ['Ada', 'Kit'] }, false, 'Ada, Kit'],
])(
  'an escort is offered while it can still catch the caravan, else the allies who can are named: %j',
  (more, ride, names) => {
    const robbers = [{ id: 1, car: 4, byName: 'Kara', arrive: NOW + 240_000, ...more }];
    const notes = drawnNotes({
      ...lord(newCity(7)),
      war: { me: 1, now: NOW, marches: [], robbers },
    } as unknown as GameUi);
    const html = notes.find(({ k }) => k === 'rob1')?.html ?? '';
    expect([html.includes('data-act="caravan"'), html.includes(names)]).toEqual([ride, true]);
  },
);

test.each([
  ['worth less than a shield', { gold: 50, goods: { ley: 1 } }, false],
  ['worth more', { gold: 5e6, goods: {} }, true],
])('against a caravan’s robber a shield is offered where it saves more than it costs: %s', (_, load, offered) => {
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + 60_000, load }];
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [], robbers } } as unknown as GameUi;
  ui.dangers.picked = { k: 'rob3', open: true };
  expect(drawnNotes(ui)[0]?.html.includes('data-act="shieldUp"')).toBe(offered);
});

test.each([
  [
    'weaker than its guards',
    100,
    /you’ll hold<|you’ll hold$/,
    'Its guards have 500% of the robbers’ power: you’ll hold.',
  ],
  [
    'stronger than they',
    1000,
    /you’ll be beaten.*≤15K/,
    'Its guards have 50% of the robbers’ power: you’ll be beaten.',
  ],
])('of a caravan’s robbers he reads how it will probably end: %s', (_, pw, folded, open) => {
  const load = { gold: 50_000, goods: {} };
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + 60_000, n: 2, pw, guards: 500, load }];
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [], robbers } } as unknown as GameUi;
  ui.dangers.picked = { k: 'rob3', open: false };
  expect(drawnNotes(ui, 'map')[0]?.html.replaceAll('\u00a0', ' ')).toMatch(folded);
  ui.dangers.picked = { k: 'rob3', open: true };
  const html = drawnNotes(ui, 'map')[0]?.html.replaceAll('\u00a0', ' ');
  expect(html).toContain(open);
  // That no escort can come any more matters only to the one who needs it.
  expect(html?.includes('can’t reach it in time')).toBe(pw > 500);
});

test.each([
  ['as long as an escort can leave', 95_000, 1000, /Robber: Kemal · ⏳ Escort within 1:35 · Lena → you · 8 👥 · 🛡️/],
  ['once it is too late for one', 0, 1000, /Lena → you · 8 👥 · ⏳ 14m · /],
  ['where none is needed', 95_000, 100, /Lena → you · 8 👥 · ⏳ 14m · /],
])('a robber’s folded line names the caravan, and the clock that runs out first: %s', (_, left, pw, folded) => {
  const load = { gold: 20_000, goods: {} };
  const arrive = NOW + 14 * MINUTE_MS;
  const caravans = [
    { id: 1, direction: 'from', name: 'Tomas', load, arrive: arrive + 1 },
    { id: 2, direction: 'to', name: 'Lena', load, arrive: arrive + 1 },
  ] as const;
  const robber = { id: 3, car: 2, byName: 'Kemal', arrive, n: 8, pw, guards: 500, load, escort: NOW + left };
  const war: WarState = { me: 1, now: NOW, marches: [], caravans, robbers: [robber, { ...robber, id: 4, car: 1 }] };
  const ui = { ...lord(newCity(7)), war } as unknown as GameUi;
  const said = (open: boolean, k: string): string => {
    ui.dangers.picked = { k, open };
    return (drawnNotes(ui, 'map').find((note) => note.k === k)?.html ?? '')
      .replaceAll('\u00a0', ' ')
      .replace(/<.?b>/g, '');
  };
  expect(said(false, 'rob3')).toMatch(folded);
  expect([said(true, 'rob3'), said(true, 'rob4')]).toEqual([
    expect.stringContaining('Kemal is after Lena’s caravan to you and catches it in 14m'),
    expect.stringContaining('Kemal is after your caravan to Tomas and'),
  ]);
});
