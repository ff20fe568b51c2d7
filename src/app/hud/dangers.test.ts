import { beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { courtAnnounced, courtLock, courtSieged } from '../../game/court/reports';
import { stands } from '../../game/news/situations';
import { flagTold, holdsCards, nextFlag, standing } from '../../game/news/turns';
import { openCourt } from '../../game/town/testlord';
import type { WarState } from '../../net/records/war';
import { incomingSiege } from '../../windows/selection/siegecard';
import type { GameUi } from '../gameui';
import { ALL } from './dangerline';
import { drawnNotes, lord, NOW, raid, WINDOW } from './testhome';

// Nothing is open.
beforeEach(() => void vi.stubGlobal('document', { getElementById: () => null }));

test('each danger has a line, and the orders of the one that its lord unfolds', () => {
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000), raid(2, 90_000)] };
  const ui = { ...lord(newCity(7)), war };
  const unfolded = (): string[] => {
    const notes = drawnNotes(ui as unknown as GameUi, 'map');
    return notes.flatMap(({ k, html }) => (html.includes('data-act="shieldUp"') ? k : []));
  };
  expect(unfolded()).toEqual([]);
  ui.dangers.picked = { k: 'inm2', open: true };
  expect(unfolded()).toEqual(['inm2']);
});

test.each([
  ['a minute later', 1, ['inm2']],
  ['much later', 20, []],
])('where a raid has struck whose orders he had unfolded, those for one %s stand there: %s', (_, minutes, open) => {
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [raid(2, minutes * MINUTE_MS)] } };
  ui.dangers.picked = { k: 'inm1', open: true };
  drawnNotes(ui as unknown as GameUi, 'map');
  // Nor do they unfold by themselves once it is near.
  ui.serverNow = () => NOW + Math.max(0, minutes - 1) * MINUTE_MS;
  const notes = drawnNotes(ui as unknown as GameUi, 'map');
  expect(notes.flatMap(({ k, html }) => (html.includes('data-act="shieldUp"') ? k : []))).toEqual(open);
});

test('the list of far dangers that he has opened over the city stays until he folds it', () => {
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [raid(1, 45 * MINUTE_MS)] } };
  ui.turns.hung.set('inm1', { ms: Number.POSITIVE_INFINITY, last: 0 });
  const stands = (open: boolean): boolean => {
    ui.dangers.picked = { k: ALL, open, at: performance.now() - HOUR_MS };
    return drawnNotes(ui as unknown as GameUi)[0]?.spot === 'line';
  };
  expect([stands(true), stands(false)]).toEqual([true, false]);
});

test.each([
  [45, false, false],
  [25, true, false],
  [10, true, true],
])(
  'a raid in %i minutes that has been read: its line stays (%s), and cards wait for it (%s)',
  (minutes, stays, holds) => {
    const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [raid(1, minutes * MINUTE_MS)] } };
    ui.turns.hung.set('inm1', { ms: Number.POSITIVE_INFINITY, last: 0 });
    const [note] = drawnNotes(ui as unknown as GameUi);
    expect([note?.spot === 'line', note !== undefined && holdsCards(note)]).toEqual([stays, holds]);
  },
);

test.each([
  ['gathers on', 300_000],
  ['no other flag covers it in its last minute', 30_000],
])('a rally whose goal has a shield up by now is a danger with one way home, and %s', (_, left) => {
  const home = newCity(7);
  const waits = { ...raid(9, 0), kind: 'rally', state: 'gather', from: 1, to: 2, rally: 5 } as const;
  const rally = { id: 5, state: 'gather', mine: true, by: 1, byName: 'Ada', to: 2, toName: 'Kara', players: 1 };
  const rallies = [{ ...rally, end: NOW + left, shield: NOW + 9e6 }];
  const notes = drawnNotes({ ...lord(home), war: { me: 1, now: NOW, marches: [waits], rallies } } as unknown as GameUi);
  expect(notes.map(({ k, html }) => [k, html.includes('data-act="rallyRecall"')])).toEqual([
    ['r5S', true],
    ['r5', false],
  ]);
});

test('a raid whose goal has raised a shield can be called back, and nobody is asked to pay for its haste', () => {
  const out = { ...raid(9, 14 * MINUTE_MS), from: 1, to: 2, toName: 'Kara' };
  const told = (march: object): [string, boolean, boolean][] => {
    const war = { me: 1, now: NOW, marches: [{ ...out, ...march }] };
    const ui = { ...lord(newCity(7)), war } as unknown as GameUi;
    for (const { k } of drawnNotes(ui)) flagTold(ui.turns, k, 0);
    const notes = drawnNotes(ui);
    // It threatens nobody: once he has read it no card waits until they are there.
    expect(notes.some(stands)).toBe(false);
    return notes.map(({ k, html }) => [k, html.includes('data-act="rallyRecall"'), html.includes('data-act="hurry"')]);
  };
  expect(told({})).toEqual([['o9', false, true]]);
  expect(told({ shield: NOW + 9e6 })).toEqual([['m9S', true, false]]);
});

test('a siege declared on the court stands on the screen for all of its time, before a raid that is nearer and takes less', () => {
  const home = newCity(7);
  const realm = newCity(8, 1);
  home.realm = realm;
  openCourt(home);
  if (realm.kk) realm.kk.st = 1e9;
  realm.incomeHist = [{ ...realm.income, tax: 1e5 }];
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 240_000)], hour: { on: true, to: NOW + 3e6 } };
  const ui = { ...lord(home), war };
  const listed = (): string[] => {
    const notes = drawnNotes(ui as unknown as GameUi);
    html = notes.find(stands)?.html ?? '';
    return notes.map(({ k }) => k);
  };
  let html = '';
  courtAnnounced(realm, 1800, 'Leofwin');
  expect(listed().slice(0, 2)).toEqual(['court', 'inm1']);
  expect(html).toMatch(/Leofwin .* 15m/);
  expect(html).toContain('data-act="kk"');
  expect(html).toContain('data-act="shieldUp"');
  if (realm.kk) realm.kk.an = 901;
  listed();
  expect(html).toContain(' 0:01');
  // A shield has called it off: the raid is the next danger.
  courtAnnounced(realm, 0, '');
  expect(listed()[0]).toBe('inm1');
  expect(html).toContain('Kara');
  // The lord's own shield does nothing for the keep of his alliance.
  Object.assign(war, { shield: NOW + 9e6 });
  ui.keepAttacks.set(1, { name: 'West Keep', text: '', until: NOW + 6e5 });
  expect(listed()[0]).toBe('keep1');
});

test('a raid that comes in an hour is told wherever he is, then waits for its last quarter', () => {
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [raid(1, 60 * MINUTE_MS)] } } as unknown as GameUi;
  let now = 0;
  const stands = (seconds: number): string[] => {
    for (; seconds > 0; seconds--) {
      now += 1000;
      nextFlag(ui.turns, ui.desk, drawnNotes(ui, 'window'), { ...WINDOW, now });
    }
    return standing(drawnNotes(ui, 'window'), WINDOW).map(({ k }) => k);
  };
  expect([stands(5), stands(5)]).toEqual([['inm1'], []]);
  Object.assign(ui.war ?? {}, { marches: [raid(1, 60 * MINUTE_MS), raid(2, 10 * MINUTE_MS)] });
  // Beside a nearer one it counts.
  expect(stands(60)).toEqual(['inm2', 'inm1']);
});

test('whoever visits another city reads who marches on his own, and the way home', () => {
  const war = { me: 1, now: NOW, marches: [{ ...raid(1, 50_000), pw: 1 }] };
  const abroad = { ...lord(newCity(9)), war, watching: 'Finn' } as unknown as GameUi;
  abroad.dangers.picked = { k: 'inm1', open: true };
  const [note, ...others] = drawnNotes(abroad);
  expect([others, note?.html]).toEqual([[], expect.stringMatching(/Your own city.*Kara.*data-act="goHome"/)]);
  // The walls before him are another lord's.
  expect(note?.html).not.toContain('Your defense');
});

test('he reads who besieges his stone, and for how long at most, and can watch it', () => {
  const home = newCity(7);
  const realm = newCity(8, 1);
  home.realm = realm;
  openCourt(home);
  const ui = { ...lord(home), war: null } as unknown as GameUi;
  const said = (): string => drawnNotes(ui, 'window').find(({ k }) => k === 'siege')?.html ?? '';
  courtLock(realm, 300, 'Ece');
  // The server goes on locking it.
  courtLock(realm, 360);
  expect(said()).toMatch(/Ece.*\b6:00/);
  // Also on a page that has just been loaded.
  courtSieged(realm, 'Ece', 9);
  expect(said()).toMatch(/data-act="kkWatch" data-v="9 .*Ece/);
  courtLock(realm, 0);
  expect(said()).toBe('');
});

test('a raid that will fail comes after one that won’t', () => {
  const marches = [
    { ...raid(1, 70_000), pw: 1 },
    { ...raid(2, 90_000), pw: 1e9 },
  ];
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  const notes = drawnNotes({ ...lord(home), war: { me: 1, now: NOW, marches } } as unknown as GameUi, 'map');
  expect(notes.slice(0, 2).map(({ k }) => k)).toEqual(['inm2', 'inm1']);
});

test('whoever comes after one who will win stands behind him, whatever he might take, and says why', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  const read = (pw: number): [string, boolean][] => {
    const marches = [
      // She takes revenge.
      { ...raid(1, 10 * MINUTE_MS), pw, peace: 4 * HOUR_MS },
      { ...raid(2, 11 * MINUTE_MS), fromName: 'Bilal', pw: 2000 },
    ];
    const ui = { ...lord(home), war: { me: 1, now: NOW, marches } } as unknown as GameUi;
    const said = [true, false].map((open) => {
      ui.dangers.picked = { k: 'inm2', open, listed: open };
      return drawnNotes(ui, 'map').map(({ html }) =>
        /if Kara wins first, a free 4.h shield turns them back/.test(html),
      );
    });
    // Folded and unfolded he reads the same.
    expect(said[1]).toEqual(said[0]);
    return drawnNotes(ui, 'map').map(({ k }, i) => [k, said[0]?.[i] ?? false]);
  };
  expect([1e9, 1].map(read)).toEqual([
    [
      ['inm1', false],
      ['inm2', true],
    ],
    [
      ['inm2', false],
      ['inm1', false],
    ],
  ]);
});

test('the next blow is named before one that is far and may take more', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  const first = (left: number, boss = 9 * MINUTE_MS): string | undefined => {
    // Of nobody it is known whether he will win.
    const near = { ...raid(1, left), part: 'bazaar' };
    const bossIn = { tier: 1, arrive: NOW + boss };
    const war: WarState = { me: 1, now: NOW, marches: [near, raid(2, 8 * MINUTE_MS)], bossIn };
    return drawnNotes({ ...lord(home), war, siege: incomingSiege(war, NOW) } as unknown as GameUi, 'map')[0]?.k;
  };
  expect([first(5 * MINUTE_MS), first(84_000), first(84_000, 60_000)]).toEqual(['inboss1', 'inm1', 'inboss1']);
});

test('of two bosses on their way he reads of both', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  const [bossIn, next] = [5, 9].map((minutes, tier) => ({ tier, arrive: NOW + minutes * MINUTE_MS }));
  const war = { me: 1, now: NOW, marches: [], bossIn, bossesIn: [next] };
  const notes = drawnNotes({ ...lord(home), war } as unknown as GameUi, 'map');
  expect(notes.map(({ k }) => k)).toEqual(expect.arrayContaining(['inboss0', 'inboss1']));
});

test('of two who may take about as much the nearer one is named first', () => {
  const robber = (id: number, gold: number, left: number) => ({
    id,
    car: id,
    byName: 'Ivo',
    arrive: NOW + left,
    load: { gold, goods: {} },
  });
  const robbers = [robber(1, 50_000, 90_000), robber(2, 49_000, 60_000), robber(3, 200_000, 99_000)];
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [], robbers } } as unknown as GameUi;
  expect(drawnNotes(ui, 'map').flatMap(({ k }) => /^rob\d/.exec(k) ?? [])).toEqual(['rob3', 'rob2', 'rob1']);
});
