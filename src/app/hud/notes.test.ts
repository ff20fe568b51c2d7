import { beforeEach, expect, test, vi } from 'vitest';
import { raidHourWindow } from '../../core/calendar';
import { steadyIncome } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { LAIR_BURST } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Told } from '../../core/types/news';
import { fieldPower } from '../../game/battles/resolve';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { courtAnnounced, courtLock, courtSieged } from '../../game/court/reports';
import { defendRaid } from '../../game/defence/raiddefence';
import { newDesk, noteHeard, putDown } from '../../game/news/desk';
import { flagTold, nextFlag, type Scene, standing, Turns } from '../../game/news/turns';
import { openCourt } from '../../game/town/testlord';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarMarch, WarState } from '../../net/records/war';
import { buttonOf } from '../../windows/action';
import { incomingSiege } from '../../windows/selection/siegecard';
import { raidDefenceLog } from '../../windows/war/fights';
import { frameActions } from '../actions/frame';
import type { GameUi } from '../gameui';
import {
  ALL,
  Dangers,
  raiseShield,
  riskOf,
  shieldButton,
  shieldRaised,
  shutBy,
  tellGone,
  tellShutOut,
} from './dangers';
import { EventCard } from './eventcard';
import { cityNotes } from './notes';
import { RaidTale } from './raidtale';
import { renderSiegeCard, SiegeCard } from './siegecard';

// Nothing is open.
beforeEach(() => void vi.stubGlobal('document', { getElementById: () => null }));

const NOW = 1_000_000;
const raid = (id: number, left: number): WarMarch => ({
  ...{ id, kind: 'raid', state: 'out', from: 2, fromName: 'Kara', to: 1, toName: 'Home', part: 'treasury', n: 3 },
  ...{ depart: NOW - 60_000, arrive: NOW + left },
});

/** What waits has waited for a while. */
const waiting = (): Turns => Object.assign(new Turns(), { waitsFrom: Number.NEGATIVE_INFINITY });

const lord = (home: City) => ({
  ...{
    s: home,
    home,
    siege: null,
    keepAttacks: new Map(),
    watching: null,
    view: {},
    onScreen: {},
    serverNow: () => NOW,
  },
  alerts: { classList: { contains: () => false } },
  windows: {},
  eventCard: new EventCard(),
  ...{ dangers: new Dangers(), desk: newDesk(), turns: waiting(), tale: new RaidTale(), outlooks: new Map() },
});

const CITY = { place: 'city', now: 0 } as Scene;
const WINDOW = { place: 'window', now: 0 } as Scene;

test('of two raids the second stands above the city, where the first has its card; the report is listed alone', () => {
  const home = newCity(7);
  home.raid.active = true;
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000), raid(12, 90_000)] };
  const desk = { ...newDesk(), list: [{ k: 'report', rank: 'home', window: 'away', text: '' } as const] };
  const siege = incomingSiege(war, NOW);
  const ui = { ...lord(home), war, siege, desk };
  const notes = cityNotes(ui as unknown as GameUi);
  expect(notes.map(({ k, box = false }) => [k, box])).toEqual([
    ['inm1', false],
    ['inm12', false],
    ['raid', false],
    ['waits', true],
  ]);
  expect([CITY, WINDOW].map((scene) => standing(notes, scene).map(({ k }) => k))).toEqual([
    ['inm12'],
    ['inm1', 'inm12'],
  ]);
});

test('each danger has a line, and the orders of the one that its lord unfolds', () => {
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000), raid(2, 90_000)] };
  const ui = { ...lord(newCity(7)), war };
  const unfolded = (): string[] => {
    const notes = cityNotes(ui as unknown as GameUi, 'map');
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
  cityNotes(ui as unknown as GameUi, 'map');
  // Nor do they unfold by themselves once it is near.
  ui.serverNow = () => NOW + Math.max(0, minutes - 1) * MINUTE_MS;
  const notes = cityNotes(ui as unknown as GameUi, 'map');
  expect(notes.flatMap(({ k, html }) => (html.includes('data-act="shieldUp"') ? k : []))).toEqual(open);
});

test('the list of far dangers that he has opened over the city stays until he folds it', () => {
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [raid(1, 45 * MINUTE_MS)] } };
  ui.turns.hung.set('inm1', { ms: Number.POSITIVE_INFINITY, last: 0 });
  const stands = (open: boolean): boolean => {
    ui.dangers.picked = { k: ALL, open, at: performance.now() - HOUR_MS };
    return cityNotes(ui as unknown as GameUi)[0]?.stands === true;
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
    const [{ stands = false, far = false } = {}] = cityNotes(ui as unknown as GameUi);
    expect([stands, stands && !far]).toEqual([stays, holds]);
  },
);

test('the card of a raid hangs over the city alone, offers a shield, and a call to the wall where only the bell has rung', () => {
  const home = newCity(7);
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)] };
  // He has met it already: it comes unfolded.
  const siegeCard = Object.assign(new SiegeCard(), { sgMet: 'm1' });
  let shown = '';
  const more = { siegeCard, sgSlot: {}, set: (_: unknown, html: string) => void (shown = html) };
  const ui = { ...lord(home), war, siege: incomingSiege(war, NOW), ...more } as unknown as GameUi;
  cityNotes(ui);
  const reads = (): boolean[] => ['shieldUp', 'muster', 'musterOff'].map((act) => shown.includes(`data-act="${act}"`));
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, true, false]);
  home.muster = home.time + 60;
  home.log = [{ t: 0, k: 'war.log.bell', msg: '', kind: 'info' }];
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, true, false]);
  home.log.push({ t: 1, k: 'war.log.muster', msg: '', kind: 'info' });
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, false, true]);
  // Those who have been called for an earlier raid go before this one comes.
  home.muster = home.time + 40;
  renderSiegeCard(ui, 'city');
  expect(reads()).toEqual([true, true, false]);
  // A boss strikes before it, and ends the call that still lasts.
  home.muster = home.time + 60;
  ui.war = { ...war, bossIn: { tier: 1, arrive: NOW + 20_000 } };
  renderSiegeCard(ui, 'city');
  expect([...reads(), shown.includes('call again then')]).toEqual([true, false, true, true]);
  renderSiegeCard(ui, 'window');
  expect(shown).toBe('');
});

test.each([
  ['stand open where those for the one before it did', false],
  ['stay folded where he had folded those', true],
])('on a phone the orders for the next raid %s', (_, folded) => {
  vi.stubGlobal('innerWidth', 844);
  vi.stubGlobal('innerHeight', 390);
  const siegeCard = Object.assign(new SiegeCard(), { sgMet: 'm1' });
  if (folded) siegeCard.sgShut.add('m1');
  const slot = { siegeCard, sgSlot: {}, set() {} };
  for (const i of [1, 2]) {
    const war: WarState = { me: 1, now: NOW, marches: [raid(i, 50_000)] };
    const ui = { ...lord(newCity(7)), war, siege: incomingSiege(war, NOW), ...slot } as unknown as GameUi;
    renderSiegeCard(ui, 'city');
  }
  expect(siegeCard.sgShut.has('m2')).toBe(folded);
  vi.unstubAllGlobals();
});

test('who folds the card of a raid whose flag he had unfolded has that of the next one folded, too', () => {
  const ui = { ...lord(newCity(7)), siege: { id: 'm1' }, siegeCard: new SiegeCard() } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  buttonOf(frameActions['sgOpen'] ?? (() => {})).run(ui, '', {} as Element);
  Object.assign(ui, { siege: null, war: { me: 1, now: NOW, marches: [raid(2, 4 * MINUTE_MS)] } });
  cityNotes(ui, 'city');
  expect(ui.dangers.picked.open).toBe(false);
});

test('on a phone the orders for the defence, those for another danger and the choices of an event are never unfolded together', () => {
  vi.stubGlobal('innerWidth', 844);
  vi.stubGlobal('innerHeight', 390);
  const [siegeCard, eventCard] = [new SiegeCard(), new EventCard()];
  const dangers = new Dangers();
  const more = { siegeCard, eventCard, dangers, flags: {}, onScreen: {} };
  const ui = { siege: { id: 'm1' }, s: { cityEvent: { id: 'plague' } }, select() {}, ...more };
  const unfolded = ['evOpen', 'sgOpen', 'danger inm2:1', 'sgOpen', 'sgLook', 'evOpen', 'danger inm2:1', 'evOpen'].map(
    (press) => {
      const [act = '', value = ''] = press.split(' ');
      buttonOf(frameActions[act] ?? (() => {})).run(ui as unknown as GameUi, value, {} as Element);
      return [!siegeCard.sgShut.has('m1') && 'raid', dangers.picked.open && 'danger', eventCard.evOpen].filter(Boolean);
    },
  );
  expect(unfolded).toEqual([['plague'], ['raid'], ['danger'], ['raid'], [], ['plague'], ['danger'], ['plague']]);
  vi.unstubAllGlobals();
});

test.each<[string, Partial<WarState>]>([
  ['a raid', { marches: [raid(1, 50_000)] }],
  ['a declared raid', { threats: [{ id: 1, at: NOW, byName: 'Kara', part: 'treasury' }] as WarState['threats'] }],
  ['a boss', { bossIn: { tier: 0, arrive: NOW + 50_000 } }],
])('in the New Realm %s names the city that it comes to', (_, comes) => {
  const home = newCity(7);
  const war: WarState = { me: 1, now: NOW, marches: [], ...comes };
  const said = [home, newCity(8, 1)].map((s) => {
    const notes = cityNotes({ ...lord(home), s, war } as unknown as GameUi);
    return notes[0]?.html.includes(t('ui.top.toOldCity'));
  });
  expect(said).toEqual([false, true]);
});

test('what has cost the other city something names it behind the bell', () => {
  const home = newCity(7);
  const desk = newDesk();
  putDown(desk, { k: 'thief', rank: 'end', w: 0, loss: true, text: 'A thief got away.' }, NOW);
  const listed = (s: City): boolean[] =>
    cityNotes({ ...lord(home), s, desk } as unknown as GameUi).map(({ html }) => html.includes(t('ui.top.toOldCity')));
  const waits = listed(newCity(8, 1));
  noteHeard(desk, 'thief', NOW);
  expect([waits, listed(newCity(8, 1)), listed(home)]).toEqual([[true], [true], [false]]);
});

test.each([
  ['gathers on', 300_000],
  ['no other flag covers it in its last minute', 30_000],
])('a rally whose goal has a shield up by now is a danger with one way home, and %s', (_, left) => {
  const home = newCity(7);
  const waits = { ...raid(9, 0), kind: 'rally', state: 'gather', from: 1, to: 2, rally: 5 } as const;
  const rally = { id: 5, state: 'gather', mine: true, by: 1, byName: 'Ada', to: 2, toName: 'Kara', players: 1 };
  const rallies = [{ ...rally, end: NOW + left, shield: NOW + 9e6 }];
  const notes = cityNotes({ ...lord(home), war: { me: 1, now: NOW, marches: [waits], rallies } } as unknown as GameUi);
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
    for (const { k } of cityNotes(ui)) flagTold(ui.turns, k, 0);
    const notes = cityNotes(ui);
    // It threatens nobody: once he has read it no card waits until they are there.
    expect(notes.some(({ stands }) => stands)).toBe(false);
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
    const notes = cityNotes(ui as unknown as GameUi);
    html = notes.find(({ stands }) => stands)?.html ?? '';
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
      nextFlag(ui.turns, ui.desk, cityNotes(ui, 'window'), { ...WINDOW, now });
    }
    return standing(cityNotes(ui, 'window'), WINDOW).map(({ k }) => k);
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
  const [note, ...others] = cityNotes(abroad);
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
  const said = (): string => cityNotes(ui, 'window').find(({ k }) => k === 'siege')?.html ?? '';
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

test.each([
  [{ escort: NOW + 60_000 }, true, ''],
  [{ escort: NOW + 5000 }, false, 'can’t reach it'],
  [{ mates: ['Ada', 'Kit'] }, false, 'Ada, Kit'],
])(
  'an escort is offered while it can still catch the caravan, else the allies who can are named: %j',
  (more, ride, names) => {
    const robbers = [{ id: 1, car: 4, byName: 'Kara', arrive: NOW + 240_000, ...more }];
    const notes = cityNotes({
      ...lord(newCity(7)),
      war: { me: 1, now: NOW, marches: [], robbers },
    } as unknown as GameUi);
    const html = notes.find(({ k }) => k === 'rob1')?.html ?? '';
    expect([html.includes('data-act="caravan"'), html.includes(names)]).toEqual([ride, true]);
  },
);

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
  const notes = cityNotes(ui as unknown as GameUi);
  const note = notes.find(({ k }) => k.startsWith('keep'));
  expect(note && [note.k.split(' ')[2], note.stands === true]).toEqual(call);
});

test.each([
  [3, true],
  [1, false],
])('the boar calls only those who can still reach it: %i min before its end', (min, called) => {
  const home = newCity(7);
  const hunt = () => ({ open: { end: NOW + min * 60_000 } });
  const ui = { ...lord(home), windows: { social: { hunt, allyTag: () => '', hasAllies: () => false } } };
  const notes = cityNotes(ui as unknown as GameUi);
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
  const notes = cityNotes(ui as unknown as GameUi);
  const note = notes.find(({ k }) => k.startsWith('field'));
  expect(note ? note.stands === true : null).toBe(called);
});

test.each([
  ['', 'open', true],
  ['field', 'open', false],
  ['field', 'live', true],
])('nobody is called to where he is: with the tab "%s" before him, the battle %s', (tab, state, called) => {
  const pvp = { tab, fields: () => [{ id: 5, hill: -1, my: [1], state, at: NOW + 30_000 }] };
  const notes = cityNotes({ ...lord(newCity(7)), windows: { pvp } } as unknown as GameUi);
  expect(notes.some(({ k }) => k.startsWith('field'))).toBe(called);
});

test('whoever has read of the battle earlier is called anew in its last minute', () => {
  const nameAt = (now: number): string | undefined => {
    const pvp = { fields: () => [{ id: 5, hill: 2, my: [1], state: 'open', at: NOW + 240_000 }] };
    const notes = cityNotes({ ...lord(newCity(7)), serverNow: () => now, windows: { pvp } } as unknown as GameUi);
    return notes.find(({ k }) => k.startsWith('field'))?.k;
  };
  expect(nameAt(NOW + 200_000)).toBe(nameAt(NOW + 230_000));
  expect(nameAt(NOW)).not.toBe(nameAt(NOW + 200_000));
});

test('the gold at stake stands still while its lord owns about as much, whatever the last minutes have brought', () => {
  const home = newCity(7);
  const ui = { ...lord(home), war: { me: 1, now: NOW, marches: [raid(1, 50_000)] } };
  const stakeAt = (treasury: number, tax: number): string | undefined => {
    home.treasury = treasury;
    home.incomeHist = [{ ...home.income, tax }];
    return /≤\S+/.exec(cityNotes(ui as unknown as GameUi, 'map')[0]?.html ?? '')?.[0];
  };
  const first = stakeAt(1_000_000, 500);
  expect(first).toBeDefined();
  expect(stakeAt(990_000, 300)).toBe(first);
  expect(stakeAt(200_000, 300)).not.toBe(first);
});

test('he reads what raiders may carry off: less if they are much stronger, more in Raid Hour, an hour’s income for Realm Lords', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  const stakeFor = (pw: number, left = 50_000): number => {
    const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, left), pw }] };
    const html = cityNotes({ ...lord(home), war } as unknown as GameUi, 'map')[0]?.html ?? '';
    return Number.parseFloat(/≤([\d.]+)K/.exec(html)?.[1] ?? '');
  };
  let equal = 1;
  // Of raiders who will be beaten no sum is told.
  while (Number.isNaN(stakeFor(equal))) equal *= 1.1;
  expect(stakeFor(1e9) / stakeFor(equal)).toBeCloseTo(0.2, 1);
  // By then he may earn more.
  const hours = (1000 * stakeFor(0)) / (60 * steadyIncome(home));
  expect(hours).toBeGreaterThan(1);
  expect(hours).toBeLessThan(1.4);
  expect(stakeFor(equal, raidHourWindow(NOW).from - NOW) / stakeFor(equal)).toBeCloseTo(1.5, 1);
});

test('how a raid will end is told anew once it has clearly changed, and not with each level of a hero', () => {
  const home = newCity(7);
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  const train = (level: number): void => {
    for (const hero of home.heroes) hero.level = level;
  };
  const reads = (pw: number, dangers: Dangers): string | undefined => {
    // What he knows of it is a while old.
    for (const [id, known] of dangers.odds) dangers.odds.set(id, { ...known, at: Number.NEGATIVE_INFINITY });
    const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, 10 * MINUTE_MS), pw }] };
    const html = cityNotes({ ...lord(home), dangers, war } as unknown as GameUi, 'map')[0]?.html;
    return /hold|even|beaten/.exec(html ?? '')?.[0];
  };
  train(30);
  let pw = 1000;
  while (reads(pw, new Dangers()) !== 'beaten') pw *= 1.01;
  const dangers = new Dangers();
  const words = [30, 31, 29].map((level) => {
    train(level);
    return reads(pw, dangers);
  });
  train(31);
  const raw = reads(pw, new Dangers());
  train(60);
  expect([raw, ...words, reads(pw, dangers)]).toEqual(['even', 'beaten', 'beaten', 'beaten', 'hold']);
});

test.each<[string, pw: number, guests: number, word: RegExp | null, Partial<WarMarch>?]>([
  ['a hopeless one', 1, 0, /you’ll.hold/],
  ['one that is much stronger', 1e9, 0, /you’ll.be.beaten/],
  ['one that allies are strong enough for', 1e9, 1e12, /you’ll.hold/],
  ['one that allies are there for in time', 1e9, 1e12, /you’ll.hold/, { state: 'out', arrive: NOW + 49_000 }],
  ['one that allies come too late for', 1e9, 1e12, /you’ll.be.beaten/, { state: 'out', arrive: NOW + 51_000 }],
  ['one of whom nobody knows', 0, 0, null],
])('a raid’s line, and its card over the city, say how it will probably end: %s', (_, pw, guests, word, more) => {
  const ally: WarMarch = { ...raid(2, 0), kind: 'help', state: 'station', pw: guests, ...more };
  const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, 50_000), pw }, ally] };
  const ui = { ...lord(newCity(7)), war, siege: incomingSiege(war, NOW) };
  const line = cityNotes(ui as unknown as GameUi, 'map')[0]?.html;
  const { carded } = ui.dangers;
  for (const html of [line, carded && riskOf(carded)])
    if (word) expect(html).toMatch(word);
    else expect(html).not.toMatch(/you’ll|even/);
});

test('a call to the wall says before and after it what it changes, and puts no more gold at stake', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  // Twenty more are out hunting.
  for (let i = 0; i < 20; i++) home.heroes.push(Object.assign(newHero(home, 20), { x: 300, z: 300 }));
  const read = (pw: number): (string | undefined)[][] =>
    [0, home.time + 900].map((muster) => {
      const ui = { ...lord(Object.assign(home, { muster })), dangers };
      dangers.picked = { k: 'inm1', open: true };
      ui.dangers.odds.clear();
      const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, 10 * MINUTE_MS), pw }] };
      const html = cityNotes({ ...ui, war } as unknown as GameUi, 'map')[0]?.html ?? '';
      return [/≤\S+/, /[^>]* first[^<]*/, /\d+.h\W.*next shield in \d+.h/].map((part) => part.exec(html)?.[0]);
    });
  const dangers = new Dangers();
  const [[stake, change, shield] = [], after] = read(1e9);
  expect(change).toMatch(/^6 will fight, (\S+, ){2}\S+ first\W+still beaten\W+nobody hunts meanwhile$/);
  expect(shield).toMatch(/^2.h.· Kara turns back.· next shield in 6.h$/);
  // How many fight, and how it will end, stands above it by then.
  expect(after).toEqual([stake, change?.replace(/^6 will fight, |\W+still beaten/g, ''), shield]);
});

test.each<[string, Hero['state'], number, ours: string, call: string]>([
  ['three are away', 'away', 3, '0–3 of your 6 fight', '3 will fight'],
  ['one is left', 'away', 5, '0–1 of your 6 fight', '1 will fight'],
  ['all have fallen', 'dead', 6, '0–6 of your 6 fight', 'still beaten'],
])('where %s no hero is called late, and none is named who can’t come', (_, state, n, ours, call) => {
  const home = newCity(7);
  home.heroes = Array.from({ length: 6 }, () => newHero(home, 20));
  for (const hero of home.heroes.slice(0, n)) hero.state = state;
  const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, 10 * MINUTE_MS), pw: 1e9 }] };
  const ui = { ...lord(home), war } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  const html = cityNotes(ui, 'map')[0]?.html ?? '';
  expect(html).toContain(`<span>${ours}</span>`);
  expect(html).toMatch(new RegExp(`>${call}\\b`));
});

test.each([
  ['the first of two strikes ends their call', [1, 20], 0, ['Called', 'Called'], [false, true]],
  ['where the first turned back they can stay for the next', [20], 0, ['Keep them'], [false]],
  ['whom a shield turns away doesn’t end it', [1, 20], 5, [undefined, 'Keep them'], [false, false]],
])('heroes who were called to the wall: %s', (_, minutes, shielded, words, ends) => {
  const home = newCity(7);
  home.muster = home.time + 120;
  const marches = minutes.map((at, i) => raid(i, at * MINUTE_MS));
  const war: WarState = { me: 1, now: NOW, marches, shield: NOW + shielded * MINUTE_MS };
  const ui = { ...lord(home), war } as unknown as GameUi;
  const told = minutes.map((_, i) => {
    ui.dangers.picked = { k: `inm${i}`, open: true };
    return cityNotes(ui, 'map').find(({ k }) => k === `inm${i}`)?.html ?? '';
  });
  expect(told.map((html) => /Called|Call to|Keep them/.exec(html)?.[0])).toEqual(words);
  expect(told.map((html) => html.includes('call again then'))).toEqual(ends);
});

test('moves that he has forbidden his defense don’t count for it', () => {
  /** The weakest raid that it may not withstand. */
  const least = (def: readonly string[] | null): number => {
    for (let pw = 1; ; pw *= 1.05) {
      const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, 50_000), pw }], mv: { slots: 3, att: [], def } };
      const html = cityNotes({ ...lord(newCity(7)), war } as unknown as GameUi, 'map')[0]?.html;
      if (!html?.includes('hold')) return pw;
    }
  };
  expect(least(null) / least([])).toBeCloseTo(1.2, 1);
});

test('how much stronger raiders are he reads as the battle’s report tells it, with his moves', () => {
  const home = newCity(7);
  Object.assign(home.plots[0] ?? {}, { level: 9 });
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  for (const hero of home.heroes) [hero.x, hero.z] = [3, 3];
  home.muster = home.time + 900;
  const attackers = home.heroes.slice(0, 10).map((hero) => {
    const one = heroBattleSnapshot(home, hero);
    return { ...one, hp: 3 * one.hp, atk: 3 * one.atk };
  });
  const war: WarState = {
    ...{ me: 1, now: NOW, mv: { slots: 3, att: [], def: null } },
    marches: [{ ...raid(1, 10 * MINUTE_MS), n: 10, pw: fieldPower(attackers) }],
  };
  const ui = { ...lord(home), war } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  const told = Number(/([\d.]+)× as strong/.exec(cityNotes(ui, 'map')[0]?.html ?? '')?.[1]);
  const battle = defendRaid(home, {
    ...{ foe: 'Kara', part: 'treasury', attackers, seed: 1, helpers: [], bonus: 0, bossShare: 0, capMinutes: 0 },
    ...{ tactic: 'storm', route: 'gates', hour: 1, attMoves: [], defMoves: null, engines: [] },
  });
  const { result = '' } = raidDefenceLog(battle, 'Kara', 'Home', 'treasury', NOW);
  const powers = [...result.matchAll(/(?:attacker|defender) ⚔️\u00a0([\d,]+)/g)];
  const [att = 0, def = 1] = powers.map(([, power = '']) => Number(power.replace(',', '')));
  const times = att / def;
  expect(told / times).toBeGreaterThan(0.85);
  expect(told / times).toBeLessThan(1.15);
});

test('he reads who will meet whom, and why of two raids on one treasury the lesser may take more', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  const read = (...powers: number[]): string => {
    const marches = powers.map((pw, i) => ({ ...raid(i + 1, 10 * MINUTE_MS), pw }));
    const ui = { ...lord(home), war: { me: 1, now: NOW, marches } } as unknown as GameUi;
    ui.dangers.picked = { k: 'inm1', open: true };
    return cityNotes(ui, 'map').find(({ k }) => k === 'inm1')?.html ?? '';
  };
  const why = 'stronger raiders take less';
  expect(read(1e9)).toMatch(
    /3 raiders, [\d.,]+× as strong → Treasury.*[\d–]+ of your 2\d fight: the rest come too late/,
  );
  // Of one that will be beaten off no sum is told.
  expect([1e9, 1, 2500].map((pw) => read(1e9, pw).includes(why))).toEqual([false, false, true]);
  // In Raid Hour the stronger takes more.
  const marches = [
    { ...raid(1, raidHourWindow(NOW).from - NOW), pw: 2e9 },
    { ...raid(2, 10 * MINUTE_MS), pw: 1e9 },
  ];
  const ui = { ...lord(home), war: { me: 1, now: NOW, marches } } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  const all = cityNotes(ui, 'map').map(({ html }) => html);
  expect(all).toContainEqual(expect.stringContaining('as strong → Treasury'));
  expect(all.join()).not.toContain(why);
});

test.each([
  ['of two the first takes more', [2000, 1e9], true],
  ['the second would take more, but finds the shield that the first one leaves', [1e9, 2000], false],
  ['both are much stronger', [1e9, 1e9], false],
  ['it will be beaten off', [100], false],
])('a shield shines on a raid’s line and on its card where it saves more than it costs: %s', (_, powers, shines) => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 3000 }];
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  const marches = powers.map((pw, i) => ({ ...raid(i + 1, (i + 1) * 50_000), pw }));
  const war: WarState = { me: 1, now: NOW, marches };
  let card = '';
  const shown = { siegeCard: Object.assign(new SiegeCard(), { sgMet: 'm1' }), sgSlot: {} };
  const more = { ...shown, siege: incomingSiege(war, NOW), set: (_slot: unknown, html: string) => void (card = html) };
  const ui = { ...lord(home), war, ...more } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  const line = cityNotes(ui)[0]?.html ?? '';
  renderSiegeCard(ui, 'city');
  const gold = /class="btn sm gold" data-act="shieldUp"/;
  expect([line, card].map((html) => gold.test(html))).toEqual([shines, shines]);
});

test('the price of a shield stands while its button asks whether the press was meant', async () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)] };
  const ui = { ...lord(home), war, flags: {} } as unknown as GameUi;
  const price = () => /data-cost="(\d+)"/.exec(shieldButton(ui, NOW, 0))?.[1];
  const read = price();
  await raiseShield(ui, '');
  home.incomeHist = [{ ...home.income, tax: 3000 }];
  expect(price()).toBe(read);
  ui.dangers.askedAt = Number.NEGATIVE_INFINITY;
  expect(Number(price())).toBeGreaterThan(Number(read));
});

test('in Raid Hour the shield’s button says so and names no price; after it, it asks and sells again', async () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)], hour: { on: true, to: NOW + MINUTE_MS } };
  const ui = { ...lord(home), war, flags: {}, serverNow: () => NOW + MINUTE_MS } as unknown as GameUi;
  const [during, after] = [NOW, NOW + MINUTE_MS].map((now) => shieldButton(ui, now, 0));
  // The server may not have said yet that the hour is over.
  await raiseShield(ui, '');
  expect(shieldButton(ui, NOW + MINUTE_MS, 0)).toContain('class="sure"');
  expect(during).toMatch(/disabled.*Raid Hour/);
  expect(during).not.toContain('💰');
  expect(after).toContain('💰');
});

test('a shield that he has bought says at once whom it turns away, also from his caravan, and nobody says it again', () => {
  const threat = { id: 5, byName: 'Iron', part: 'treasury', at: NOW + MINUTE_MS } as const;
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + MINUTE_MS }];
  const war: WarState = {
    me: 1,
    now: NOW,
    marches: [raid(1, 50_000), raid(2, 3 * HOUR_MS)],
    threats: [threat],
    robbers,
  };
  const [known, told] = [new Set<string>(), [] as string[]];
  const tell = ({ k, text }: Told) => void (known.has(k) || told.push(spoken(text)));
  const ui = { ...lord(newCity(7)), war, tell, heard: (k: string) => known.add(k) } as unknown as GameUi;
  expect(spoken(shieldRaised(ui, 's2'))).toMatch(/until .*\. Kara, Iron, Ivo turn back at it\.$/);
  // The server has yet to hear of it.
  tellShutOut(ui, war);
  const shield = NOW + 2 * HOUR_MS + 500;
  tellShutOut(ui, { ...war, shield });
  // He has set out by now, and is told of as any other.
  ui.war = { ...war, shield, threats: [], marches: [{ ...raid(9, 2 * MINUTE_MS), fromName: 'Iron' }] };
  tellShutOut(ui, ui.war);
  expect(told).toEqual([]);
});

test('a raid that will fail comes after one that won’t', () => {
  const marches = [
    { ...raid(1, 70_000), pw: 1 },
    { ...raid(2, 90_000), pw: 1e9 },
  ];
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  const notes = cityNotes({ ...lord(home), war: { me: 1, now: NOW, marches } } as unknown as GameUi, 'map');
  expect(notes.slice(0, 2).map(({ k }) => k)).toEqual(['inm2', 'inm1']);
});

test('a declared battle is in the list behind the bell until he has given heroes, after a danger that he knows', () => {
  const home = { ...newCity(7), realm: newCity(8) };
  const keys = (my: number[]): string[] => {
    const field = { id: 5, kind: 'war', hill: -1, state: 'open', at: NOW + 9 * HOUR_MS, b: { tag: 'ELM' }, mine: 'a' };
    const pvp = { fields: () => [{ ...field, my, signed: 3 }], about: () => '' };
    const war = { me: 1, now: NOW, marches: [raid(1, 5 * MINUTE_MS)] };
    const ui = { ...lord(home), war, windows: { pvp } } as unknown as GameUi;
    ui.turns.hung.set('inm1', { ms: 60_000, last: 0 });
    return cityNotes(ui, 'map').map(({ k }) => k);
  };
  expect([keys([]), keys([1])]).toEqual([['inm1', 'gives 5'], ['inm1']]);
});

test('whoever comes after one who will win stands behind him, whatever he might take, and says why', () => {
  const home = Object.assign(newCity(7), { treasury: 1e6 });
  home.incomeHist = [{ ...home.income, tax: 500 }];
  for (let i = 0; i < 20; i++) home.heroes.push(newHero(home, 20));
  const read = (pw: number): [string, boolean][] => {
    const marches = [
      { ...raid(1, 10 * MINUTE_MS), pw },
      { ...raid(2, 11 * MINUTE_MS), fromName: 'Bilal', pw: 2000 },
    ];
    const ui = { ...lord(home), war: { me: 1, now: NOW, marches } } as unknown as GameUi;
    const said = [true, false].map((open) => {
      ui.dangers.picked = { k: 'inm2', open, listed: open };
      return cityNotes(ui, 'map').map(({ html }) => html.includes('if Kara wins first, a shield turns them back'));
    });
    // Folded and unfolded he reads the same.
    expect(said[1]).toEqual(said[0]);
    return cityNotes(ui, 'map').map(({ k }, i) => [k, said[0]?.[i] ?? false]);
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
    return cityNotes({ ...lord(home), war, siege: incomingSiege(war, NOW) } as unknown as GameUi, 'map')[0]?.k;
  };
  expect([first(5 * MINUTE_MS), first(84_000), first(84_000, 60_000)]).toEqual(['boss', 'inm1', 'boss']);
});

test('in a raid’s last minutes only a battle that wants heroes takes its place above a map', () => {
  const siege = incomingSiege({ me: 1, now: NOW, marches: [raid(1, 50_000)] }, NOW);
  const war = { me: 1, now: NOW, marches: [raid(1, 50_000)] };
  const home = newCity(7);
  Object.assign(home, { lair: { ...home.lair, id: 9, grow: LAIR_BURST - 30 }, monsters: [{ id: 9, hp: 1, maxHp: 1 }] });
  const callsAt = (my: readonly number[], minutes: number, raided = true): boolean[] => {
    const pvp = { fields: () => [{ id: 5, hill: 2, my, state: 'open', at: NOW + minutes * MINUTE_MS }] };
    const ui = { ...lord({ ...home, realm: home } as City), ...(raided && { war, siege }), windows: { pvp } };
    return cityNotes(ui as unknown as GameUi, 'map').flatMap(({ k, box = false }) =>
      /^field|^lair/.test(k) ? box : [],
    );
  };
  expect([callsAt([1], 1), callsAt([1], 1, false), callsAt([], 11)]).toEqual([
    [true, true],
    [false, false],
    [false, true],
  ]);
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
    const notes = cityNotes({ ...lord(home), windows: { pvp } } as unknown as GameUi);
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
    /Eagle Hill in 4:00 · (?!.*called up).*a defeat costs the hill</,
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
  const note = cityNotes(ui as unknown as GameUi).find(({ k }) => k.startsWith('field'))?.html;
  if (said) expect(note).toMatch(said);
  else expect(note).toBeUndefined();
});

test.each([
  ['in the city it stays, with its button', '', [true, true]],
  ['over another battle that he watches it is said once', 'field 4', [true, undefined]],
])('a battle of his has begun: %s', (_, news, stays) => {
  const foe = { tag: 'ELM' };
  const field = { id: 5, kind: 'war', hill: -1, state: 'live', at: NOW - 5000, a: foe, b: foe, mine: 'a', my: [1] };
  const windows = { pvp: { fields: () => [field], news } };
  const ui = { ...lord({ ...newCity(7), realm: newCity(8) } as City), windows } as unknown as GameUi;
  const stands = (): boolean | undefined => {
    const note = cityNotes(ui, 'window').find(({ k }) => k.startsWith('field'));
    if (note) ui.turns.hung.set(note.k, { ms: 60_000, last: 0 });
    return note?.stands;
  };
  expect([stands(), stands()]).toEqual(stays);
});

test.each([
  ['can give more heroes', [1], true],
  ['can only ask others', [1, 2], undefined],
])('in the last minute of its sign-ups a battle stays before him who %s', (_, my, stays) => {
  const about = { id: 5, kind: 'war', hill: -1, state: 'open', mine: 'a', a: {}, b: { tag: 'ELM' }, my };
  const field = { ...about, at: NOW + 10.5 * MINUTE_MS, signed: 9, come: { n: 9, k: 2 } };
  const realm = newCity(8);
  realm.heroes = [1, 2].map((id) => ({ ...newHero(realm, 5), id }));
  const windows = { pvp: { fields: () => [field] } };
  const ui = { ...lord({ ...newCity(7), realm } as City), windows } as unknown as GameUi;
  const stands = (): boolean | undefined => {
    const note = cityNotes(ui, 'window').find(({ k }) => k.startsWith('field'));
    if (note) ui.turns.hung.set(note.k, { ms: 60_000, last: 0 });
    return note?.stands;
  };
  expect([stands(), stands()]).toEqual([true, stays]);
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
  const notes = cityNotes(ui as unknown as GameUi).flatMap(({ k, html }) => (k.startsWith('field') ? html : []));
  expect(notes).toEqual([
    expect.stringMatching(/First \[F1\] in 2:00 · .*\[F2\] in 4:00/),
    expect.not.stringContaining('[F2]'),
  ]);
});

test('of two who may take about as much the nearer one is named first', () => {
  const robber = (id: number, gold: number, left: number) => ({
    ...{ id, car: id, byName: 'Ivo', arrive: NOW + left, load: { gold, goods: {} } },
  });
  const robbers = [robber(1, 50_000, 90_000), robber(2, 49_000, 60_000), robber(3, 200_000, 99_000)];
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [], robbers } } as unknown as GameUi;
  expect(cityNotes(ui, 'map').flatMap(({ k }) => /^rob\d/.exec(k) ?? [])).toEqual(['rob3', 'rob2', 'rob1']);
});

test.each([
  ['worth less than a shield', { gold: 50, goods: { ley: 1 } }, false],
  ['worth more', { gold: 5e6, goods: {} }, true],
])('against a caravan’s robber a shield is offered where it saves more than it costs: %s', (_, load, offered) => {
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + 60_000, load }];
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [], robbers } } as unknown as GameUi;
  ui.dangers.picked = { k: 'rob3', open: true };
  expect(cityNotes(ui)[0]?.html.includes('data-act="shieldUp"')).toBe(offered);
});

test.each([
  ['weaker than its guards', 100, /you’ll hold<|you’ll hold$/, 'Its guards have 500% of their power: you’ll hold.'],
  ['stronger than they', 1000, /you’ll be beaten.*≤15K/, 'Its guards have 50% of their power: you’ll be beaten.'],
])('of a caravan’s robbers he reads how it will probably end: %s', (_, pw, folded, open) => {
  const load = { gold: 50_000, goods: {} };
  const robbers = [{ ...{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + 60_000 }, n: 2, pw, guards: 500, load }];
  const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [], robbers } } as unknown as GameUi;
  ui.dangers.picked = { k: 'rob3', open: false };
  expect(cityNotes(ui, 'map')[0]?.html.replaceAll('\u00a0', ' ')).toMatch(folded);
  ui.dangers.picked = { k: 'rob3', open: true };
  const html = cityNotes(ui, 'map')[0]?.html.replaceAll('\u00a0', ' ');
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
  const robber = { ...{ id: 3, car: 2, byName: 'Kemal', arrive, n: 8, pw, guards: 500, load }, escort: NOW + left };
  const war: WarState = { me: 1, now: NOW, marches: [], caravans, robbers: [robber, { ...robber, id: 4, car: 1 }] };
  const ui = { ...lord(newCity(7)), war } as unknown as GameUi;
  const said = (open: boolean, k: string): string => {
    ui.dangers.picked = { k, open };
    return (cityNotes(ui, 'map').find((note) => note.k === k)?.html ?? '')
      .replaceAll('\u00a0', ' ')
      .replace(/<.?b>/g, '');
  };
  expect(said(false, 'rob3')).toMatch(folded);
  expect([said(true, 'rob3'), said(true, 'rob4')]).toEqual([
    expect.stringContaining('Kemal is after Lena’s caravan to you and catches it in 14m'),
    expect.stringContaining('Kemal is after your caravan to Tomas and'),
  ]);
});

test('an ally’s rally says until when he can join it, or why he can’t and when it sets out', () => {
  const rally = { id: 9, state: 'gather', by: 2, byName: 'Ivo', to: 3, toName: 'Kara', players: 1 };
  const ways = [5 * MINUTE_MS, MINUTE_MS, MINUTE_MS] as const;
  const flag = (more: object): string | undefined => {
    const rallies = [{ ...rally, end: NOW + 20 * MINUTE_MS, ways, ...more }];
    const war: WarState = { me: 1, now: NOW, marches: [], rallies };
    return cityNotes({ ...lord(newCity(7)), war } as unknown as GameUi).find(({ k }) => k === 'r9')?.html;
  };
  expect(flag({})).toMatch(/gathering · join within 15\smin</);
  expect(flag({ no: 'shield' })).toMatch(/gathering · 20\smin · /);
});

test('who gives up a raid or a caravan is told of, but not who has arrived or turns round before a shield', () => {
  const robber = (id: number, left: number) => ({ id, car: 1, byName: `Robber ${id}`, arrive: NOW + left });
  const before: WarState = {
    ...{ me: 1, now: NOW, marches: [raid(1, 500), raid(2, 90_000), raid(3, 95_000)] },
    robbers: [robber(4, 60_000), robber(5, 1000), robber(6, 60_000)],
  };
  const after = { ...before, marches: [raid(3, 95_000)], robbers: [robber(6, 60_000)] };
  const told: string[] = [];
  const ui = { tell: ({ k }: Told) => told.push(k) } as unknown as GameUi;
  tellGone(ui, before, after);
  expect(told).toEqual(['inm2 gone', 'rob4 gone']);
  tellGone(ui, before, { ...after, shield: NOW + 1e6 });
  expect(told).toHaveLength(2);
});

test('what he may take of a caravan stands on its robber’s line, and who turns round before a shield has a word', () => {
  const load = { gold: 50_000, goods: {} };
  const robbers = [{ id: 3, car: 1, byName: 'Ivo', arrive: NOW + 60_000, load }];
  const war: WarState = { me: 1, now: NOW, marches: [raid(1, 50_000)], robbers };
  const told: string[] = [];
  const ui = { ...lord(newCity(7)), war, tell: ({ text }: Told) => told.push(spoken(text)) } as unknown as GameUi;
  expect(cityNotes(ui, 'map').some(({ html }) => html.includes('Ivo') && html.includes('≤15K'))).toBe(true);
  tellShutOut(ui, war);
  expect(told).toEqual([]);
  tellShutOut(ui, { ...war, marches: [raid(1, 50_000), raid(2, 52_000)], shield: NOW + 55_000 });
  expect(told).toEqual([expect.stringContaining('Kara, Kara won’t get past')]);
  // It drops when he sets out on a raid himself.
  for (const shield of [0, NOW + 55_000]) tellShutOut(ui, { ...war, shield });
  expect(told[1]).toContain('Kara won’t get past');
  expect(shutBy(ui, NOW + 55_000, NOW)).toEqual(['Kara']);
});

test.each<[string, Partial<WarMarch>]>([
  ['rally', { kind: 'rally', via: 3, rally: 9 }],
  ['raid', {}],
])('the flag of a %s on its way says what it will bring him, and that it strikes before long', async (_, more) => {
  const squad: WarMarch = { ...raid(5, MINUTE_MS), from: 1, to: 2, toName: 'Kara', ...more };
  const goal = { id: 9, state: 'out', by: 3, byName: 'Ivo', to: 2, toName: 'Kara', part: 'treasury', end: NOW };
  const war: WarState = { me: 1, now: NOW, marches: [squad], rallies: [{ ...goal, players: 2, mine: true }] };
  const ui = { ...lord(newCity(7)), war } as unknown as GameUi;
  // The first time nobody can tell.
  const answers = [{ err: 'wait' }, { win: 2, gold: 220_000 }];
  vi.stubGlobal('fetch', async () => Response.json(answers.shift()));
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] });
  const flag = () => cityNotes(ui).find(({ k }) => k === 'o5S');
  expect(flag()).toMatchObject({ soon: true, html: expect.not.stringContaining('Chance') });
  for (let i = 0; i < 2; i++) await vi.advanceTimersByTimeAsync(MINUTE_MS).then(flag);
  await vi.waitFor(() => expect(flag()?.html).toContain('Chance to win: high · ~180K gold for you'));
  vi.useRealTimers();
});

test.each([
  ['before his rally sets out', true],
  ['in which he can join that of an ally', false],
  ['in which he can join one, while his own raid strikes later,', false, { ...raid(5, 0), from: 1, to: 2 }],
])('in the last minute %s its flag stays, whoever comes to the Inn', (_, mine, own?: WarMarch) => {
  const by = mine ? 1 : 3;
  const rally = { id: 9, state: 'gather', by, byName: 'Ada', to: 2, toName: 'Kara', part: 'treasury', players: 2 };
  const turns = new Turns();
  const city = newCity(7);
  const hangs = Array.from({ length: 90 }, (_, s) => {
    const rallies = [{ ...rally, end: NOW + 1000 * (90 - s), mine }];
    city.innQ = Array(1 + Math.floor(s / 20)).fill({});
    const marches = own ? [{ ...own, arrive: NOW + 1000 * (155 - s) }] : [];
    const ui = { ...lord(city), turns, war: { me: 1, now: NOW, marches, rallies } };
    return nextFlag(turns, newDesk(), cityNotes(ui as unknown as GameUi), { ...CITY, now: 1000 * s })?.k;
  });
  expect(hangs.slice(31)).toEqual(Array(59).fill('r9!'));
});

test('over the map, too, the flag of a rally that he can still call off says how it will probably end', () => {
  const rally = { id: 3, state: 'gather', by: 1, byName: 'Ada', to: 7, toName: 'Pavel', part: 'treasury', mine: true };
  const squad = { ...raid(5, 50_000), from: 1, to: 7, toName: 'Pavel', rally: 3, state: 'gather' };
  const squads = [['Ada', 8]];
  const war = { me: 1, now: NOW, marches: [squad], rallies: [{ ...rally, end: NOW + 50_000, players: 1, squads }] };
  const est = { win: 1, helped: true, fall: 4, gold: 9000, mul: 1, mates: 10 };
  const outlooks = new Map([['r3', { est, at: Date.now(), squads: String(squads), state: 'gather' }]]);
  const ui = { ...lord(newCity(7)), war, outlooks } as unknown as GameUi;
  const flag = (place: Scene['place']) => cityNotes(ui, place).find(({ k }) => k === 'r3!')?.html;
  const chance = 'Chance to win, all together: even · allies stand by Pavel';
  expect([flag('map'), flag('city')]).toEqual([
    // There it has room for one line more, and no names.
    expect.stringMatching(new RegExp(`sets out in 50s<small>🎯 ${chance}</small>`)),
    expect.stringContaining(`${chance} · a victory costs about 4 of yours`),
  ]);
});
