/*
 * Plays a lord who presses the buttons of the keep war and checks what follows. Most tests take
 * the same path: `overview` makes what the server would tell, `panel` puts it beside a realm of
 * twenty heroes, `press` runs an entry of `KEEP_ACTIONS`, and the test then reads the draft, the
 * order that went out, or the HTML drawn from both. State lives on the `war` object of one test,
 * so the sheet has to be opened before heroes are picked, and heroes picked before `ksend`. Some
 * tests borrow single methods from `KeepWarPanel.prototype`, and one builds the real panel to
 * follow its polling.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { t } from '../../core/i18n';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { keepWarWindow, keepZoneCount } from '../../core/tables/keep';
import type { KeepOverview, KeepRecord } from '../../net/records/keep';
import { buttonOf } from '../action';
import { refusalText } from '../kit/refusals';
import type { PvpPanel } from '../pvp/panel';
import { KEEP_ACTIONS } from './actions';
import type { KeepDraft } from './draft';
import { keepZoneName } from './keeplabels';
import { keepMap } from './map';
import { KeepWarPanel } from './panel';
import { draftHtml } from './sheet';
import { zonePanel } from './zone';

/**
 * A keep without an owner and without the optional `zones`. Code that branches on `keep.zones`
 * therefore takes its quiet way unless a test adds them.
 */
const zoneless = (id: 0 | 1): KeepRecord => ({
  id,
  owner: null,
  since: 0,
  treasury: 0,
  lv: [0, 0, 0, 0, 0],
  stone: [1, 1, 0] as const,
});

/**
 * Starts from peace, with a window that is open from 0 and nobody posted. `more` is spread last
 * and replaces whole fields without merging them, so a test that changes one keep has to pass
 * both.
 */
function overview(more: Partial<KeepOverview> = {}): KeepOverview {
  return {
    now: 0,
    state: 'idle',
    win: { from: 0, to: 1e9 },
    keeps: [zoneless(0), zoneless(1)],
    can: true,
    cities: 3,
    bonus: 0,
    tax: [0, 0],
    akce: 0,
    seals: 0,
    guards: [],
    squads: [],
    atk: [null, null],
    joined: [0, 0],
    def: [[], []],
    fallen: [],
    life: [],
    tries: 0,
    digOn: false,
    dig: [],
    pacts: [],
    log: [],
    rank: [],
    ...more,
  };
}

/** The panel of a lord with heroes 1 to 20; what it orders is noted down. */
function panel(info: KeepOverview) {
  // Returns the object that the actions change, the spy for its orders, and a way to press a
  // button.
  const realm = newCity(1);
  // The id and state come after the spread so that they win over those of `newHero`. Tests can
  // then name heroes by 1 to 20, and all of them are at home until a test says otherwise.
  realm.heroes = Array.from({ length: 20 }, (_, i) => ({
    ...newHero(realm, 90, 'warrior', 'loyal'),
    id: i + 1,
    state: 'town',
  }));
  // Resolves to an object, which counts as an accepted order. A refusal is null, and a test has to
  // ask for it.
  const order = vi.fn(async () => ({}));
  // Holds just the members that the pressed actions and the drawn sheets read. The casts hide the
  // rest from the compiler, so an action that begins to use another member of the panel fails here
  // at run time. The clock stands at 0, which makes the end of a window equal to the time left.
  const war = { info, realm, draft: null as KeepDraft | null, order, now: () => 0, render() {}, doors: {}, pvp: {} };
  // Hands the value over as text, as a button's `data-v` does. The result is passed on so that a
  // test can await `ksend`. A name that `KEEP_ACTIONS` lacks does nothing and returns undefined,
  // so a misspelt press shows up only in what the test expects later.
  const press = (action: string, value: string | number = 0): unknown => {
    const act = KEEP_ACTIONS[action];
    return act && buttonOf(act).run(war as unknown as KeepWarPanel, String(value));
  };
  return { war, order, press };
}

// In the two short codes the last digit is the zone and the digit before it the keep: 12 is zone 2
// of keep 1, and 3 is zone 3 of keep 0. The long code also yields `g`, which the order must leave
// out for the short ones.
it.each([
  [12, { keep: 1, zone: 2 }],
  [3, { keep: 0, zone: 3 }],
  [1052, { keep: 0, zone: 5, g: 2 }],
])('pours oil at the gate that button %i stands for', (code, gate) => {
  const { order, press } = panel(overview());
  press('koil', code);
  expect(order).toHaveBeenCalledWith('oil', gate, expect.anything());
});

// Hero 99 isn't among the twenty of the realm, though the server still lists him both at a post
// and in a joint attack. Each sheet must open with those who are left: 1 of [1, 99], then 2 of [2,
// 99].
it('offers no place that a hero holds who has left the city since', () => {
  const atk = { gate: 0, at: 5, tac: 'charge', focus: 'weak' } as const;
  const guards = [{ keep: 0 as const, zone: 0, heroes: [1, 99] }];
  const { war, press } = panel(overview({ guards, atk: [null, atk], join: { keep: 1, heroes: [2, 99] } }));
  press('kgd', '0:0');
  // Read before the next press, because `kjoin` puts another draft in place of this one.
  const posted = war.draft?.ids;
  press('kjoin', '1');
  expect([posted, war.draft?.ids]).toEqual([[1], [2]]);
});

// The last two columns are indexes into `wars`: which window the server reports and which one the
// panel must name. Only in `settle` do they differ: the reported window has a second left, yet the
// next war is named.
it.each([
  ['idle', 'before the war', 0, 0],
  ['war', 'in it', 0, 0],
  ['settle', 'right after it', 0, 1],
] as const)('in state %s, %s, names the war that runs or comes', (state, _, held, named) => {
  const first = keepWarWindow(0);
  // The second window is looked up from the end of the first, so the two follow each other
  // whatever their length is.
  const wars = [first, keepWarWindow(first.to)] as const;
  const now = state === 'idle' ? 0 : first.to - 1000;
  // Borrowed from the prototype and called on an object that has nothing but a clock. This works
  // as long as the method takes everything else from its argument.
  const { window } = KeepWarPanel.prototype;
  expect(window.call({ now: () => now } as KeepWarPanel, overview({ state, win: wars[held] }))).toEqual(wars[named]);
});

/**
 * Six heroes at the first zone of keep 0. Tests below share this list, and `as const` keeps them
 * from changing it by mistake.
 */
const posted = [{ keep: 0, zone: 0, heroes: [1, 2, 3, 4, 5, 6] }] as const;

// The limit holds for the keep, not for the zone. Six stand at zone 0, so zone 4 can take 7 and 8,
// which makes eight. Hero 9 would be one too many, while hero 1 is already counted and may change
// his post.
it('shares the guards of a lord among the zones of a keep', () => {
  const { war, press } = panel(overview({ guards: posted }));
  press('kgd', '0:4');
  for (const hero of [7, 8, 9, 1]) press('kpick', hero);
  // The ninth finds no place; the first only moves over.
  expect(war.draft?.ids).toEqual([7, 8, 1]);
});

// `there` is how many of the alliance are in the passage, `own` those of them who are his, and
// `room` how many he may have there. The passage takes four: with three others there is room for
// 1, and if both who are there are his own he may fill all 4.
it.each([
  ['nobody stands there', 0, [], 4],
  ['another lord has posted three', 3, [], 1],
  ['others fill it', 4, [], 0],
  ['he has posted two himself', 2, [1, 2], 4],
])('picks no more for the Hidden Passage than fit in while %s', (_, there, own, room) => {
  // The passage has no entry among the zones. Its number is the one after the last, which is the
  // zone count itself.
  const zone = keepZoneCount(0);
  // One entry for each zone and a last one for the passage, all zero but that last one.
  const our = [...Array.from({ length: zone }, () => 0), there];
  // Hero 20 gets a post at zone 1 in every row, so that picking him for the passage below can be
  // seen to fail.
  const guards = [...(own.length ? [{ keep: 0, zone, heroes: own } as const] : []), { keep: 0, zone: 1, heroes: [20] }];
  const { war, press } = panel(overview({ guards, keeps: [{ ...zoneless(0), our }, zoneless(1)] } as object));
  press('kgd', `0:${zone}`);
  press('kauto');
  // Also nobody who stands at another post.
  press('kpick', 20);
  expect(war.draft?.ids).toHaveLength(room);
  const full = refusalText('keep', 'passFull');
  expect(draftHtml(war as unknown as KeepWarPanel, war.info).includes(full)).toBe(room === 0);
  // A draft filled at an ordinary zone can be larger than the passage allows. Moving it there must
  // cut it to the room left, or leave him with the two whom he already has there.
  press('kgd', '0:0');
  press('kauto');
  press('kzone', zone);
  expect(war.draft?.ids).toHaveLength(own.length || room);
});

// Of the posted 1 to 6 only hero 6 is still in the realm. The order must name him and the newly
// picked 7, and none of those who are gone.
it('sends nobody who has left the city since he was posted', async () => {
  const { war, order, press } = panel(overview({ guards: posted }));
  war.realm.heroes = war.realm.heroes.filter(({ id }) => id > 5);
  press('kgd', '0:0');
  press('kpick', 7);
  await press('ksend');
  expect(order).toHaveBeenCalledWith('guard', { keep: 0, zone: 0, heroes: [6, 7] }, expect.anything());
});

// Tries the three ways to change a post: taking one off, adding one, and clearing all. None may
// touch the draft.
it('holds guards at their post while the war is on', () => {
  const { war, press } = panel(overview({ state: 'war', guards: posted }));
  press('kgd', '0:0');
  press('kpick', 1);
  press('kpick', 7);
  press('kclear');
  expect(war.draft?.ids).toEqual([1, 2, 3, 4, 5, 6]);
});

// The eleven at zone 6 are more than the eight a lord may post in a keep in peace, yet those
// listed in `free` may still move. Hero 3 stands there without being free and hero 12 would be
// new, so both are turned away.
it('lets those who have just taken a keep change their post in war, also when all posts are full', () => {
  const taken = { keep: 0, zone: 6, heroes: Array.from({ length: 11 }, (_, i) => i + 1), free: [1, 2] } as const;
  const { war, press } = panel(overview({ state: 'war', guards: [taken] }));
  press('kgd', '0:2');
  for (const hero of [1, 2, 3, 12]) press('kpick', hero);
  expect(war.draft?.ids).toEqual([1, 2]);
});

// Both bounds are tested: `ksend` with three sends nothing, and a fifth pick changes nothing. The
// draft has to stay open after the first `ksend`, or hero 4 would have nowhere to go.
it('sends four heroes through the passage, and no others', async () => {
  const { order, press } = panel(overview({ state: 'war' }));
  press('kdelve', 1);
  for (const hero of [1, 2, 3]) press('kpick', hero);
  await press('ksend');
  expect(order).not.toHaveBeenCalled();
  press('kpick', 4);
  press('kpick', 5);
  await press('ksend');
  expect(order).toHaveBeenCalledWith('delve', { keep: 1, heroes: [1, 2, 3, 4] });
});

// The first and third row share the same `pw`, so the difference between them comes from the mode:
// a guard post isn't asked about twice, however the numbers stand.
it.each([
  ['a gate that ten times as many hold', 'go', 1e9, true],
  ['a gate that nobody holds', 'go', 0, false],
  ['a guard post', 'guard', 1e9, false],
])('asks twice before it sends a squad to %s: %s against %d', (_, mode, pw, asked) => {
  // A single zone is enough, since the sheet is opened for zone 0.
  const zones = [{ n: 9, hp: 1, max: 1, pw, q: 0, gate: [1, 9] as const }];
  const { war, press } = panel(overview({ state: 'war', keeps: [{ ...zoneless(0), zones }, zoneless(1)] }));
  press(mode === 'go' ? 'kgo' : 'kgd', '0:0');
  press('kauto');
  expect(KeepWarPanel.prototype.asksTwice.call(war as unknown as KeepWarPanel, 'ksend')).toBe(asked);
});

// A dot doesn't match a line break, so these patterns need the sheet's text on one line. The `\D`
// behind the 1 keeps a longer number, such as 10 or 15, from passing for one minute.
it.each([
  ['his allies aren’t counted yet', HOUR_MS, 1e9, /Chance to win: low.*Whoever joins isn’t counted yet/],
  ['nothing of them where he wins alone', HOUR_MS, 0, /^(?!.*isn’t counted yet)/],
  ['that his squad would come too late', MINUTE_MS, 0, /Too late: the war ends in 1\D/],
])('whoever marches on a gate reads %s', (_, to, pw, says) => {
  const zones = [{ n: 9, hp: 1, max: 1, pw, q: 0, gate: [1, 9] as const }];
  const { war, press } = panel(
    overview({ state: 'war', win: { from: 0, to }, keeps: [{ ...zoneless(0), zones }, zoneless(1)] }),
  );
  press('kgo', '0:0');
  press('kauto');
  expect(draftHtml(war as unknown as KeepWarPanel, war.info)).toMatch(says);
});

// The boss has far more health than a squad can take from him and hits for 1. So the sheet has a
// number to show for the damage, and can promise that nobody falls.
it('tells before a boss is struck what a squad does to him', () => {
  const foes = [{ name: '#b:bronze', cls: 'warrior', level: 9, hp: 1e9, atk: 1, cd: 1 }];
  const rooms = [{ i: 0, st: 'open' as const, hp: 1e9, max: 1e9, foes }];
  const life = [{ keep: 0 as const, rooms, rows: [], cost: [], decreed: false, nicked: false }];
  const { war, press } = panel(overview({ life }));
  press('kboss', 0);
  press('kauto');
  expect(draftHtml(war as unknown as KeepWarPanel, war.info)).toMatch(/About [\d.,]+[KM]? damage.*Nobody falls/);
});

// The war is on in all three rows. Guards who are already posted are held then, but a lord without
// a post there can still send new ones, which the second row relies on.
it.each([
  ['kgo', '0:0', 'go'],
  ['kgd', '0:0', 'guard'],
  ['kboss', 0, 'boss'],
])('sends all whom he has picked, and nobody else: %s', async (sheet, place, order) => {
  const { order: given, press } = panel(overview({ state: 'war' }));
  press(sheet, place);
  for (const hero of [3, 5, 8]) press('kpick', hero);
  await press('ksend');
  expect(given).toHaveBeenCalledExactlyOnceWith(
    order,
    expect.objectContaining({ heroes: [3, 5, 8] }),
    expect.anything(),
  );
});

// The first `ksend` gets null and must leave gate and hour as they were set. The second gets the
// spy's usual object, and that closes the draft.
it('keeps an order that the server refuses, and closes one that went out', async () => {
  const { war, order, press } = panel(overview());
  press('kplan', '0:2');
  press('kat', 10);
  order.mockResolvedValueOnce(null as never);
  await press('ksend');
  expect(war.draft).toMatchObject({ mode: 'plan', gate: 2, at: 10 });
  await press('ksend');
  expect(war.draft).toBeNull();
});

it('looks anew after a refusal, so that nobody presses an old price again', async () => {
  vi.stubGlobal('fetch', async () => new Response('{"err":"dearer 300"}'));
  const refresh = vi.fn();
  // Turns whatever answer comes into null, the sign of a refusal. `order` has to see that null and
  // ask for fresh numbers by itself.
  const settle = (asked: Promise<unknown>): Promise<null> => asked.then(() => null);
  const war = { pvp: { settle }, refresh } as unknown as KeepWarPanel;
  expect(await KeepWarPanel.prototype.order.call(war, 'upg', { keep: 0, kind: 'gate' })).toBeNull();
  expect(refresh).toHaveBeenCalled();
  vi.unstubAllGlobals();
});

// The answers are held back so that the test decides when each arrives. `refresh` comes while the
// first question is still open, so the wish has to be remembered: the next `tick` must ask at once
// instead of waiting out the usual pause.
it('asks again soon when something was ordered while the last answer was on its way', async () => {
  const answers: (() => void)[] = [];
  vi.stubGlobal('fetch', () => new Promise((done) => answers.push(() => done(Response.json(overview())))));
  const war = new KeepWarPanel(
    { render() {} } as unknown as PvpPanel,
    {} as ConstructorParameters<typeof KeepWarPanel>[1],
  );
  war.tick();
  war.refresh();
  // The request may go out a little after `tick` has returned, so the test waits for it before it
  // answers.
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  answers[0]?.();
  await vi.waitFor(() => expect(war.asking).toBe(false));
  war.tick();
  expect(war.asking).toBe(true);
  vi.unstubAllGlobals();
});

// All twenty are posted: 7 to 20 at keep 1, and 1 to 6 at keep 0, whose boss is chosen. Exactly
// the six of that keep may go down.
it('leaves the guards of the other keep out of those who can go down to a boss, and takes its own', () => {
  const elsewhere = Array.from({ length: 14 }, (_, i) => i + 7);
  const { war, press } = panel(overview({ guards: [{ keep: 1, zone: 0, heroes: elsewhere }, ...posted] }));
  press('kboss', 0);
  press('kauto');
  // Sorted as a copy, because the order in which `kauto` picks isn't what is tested.
  expect([...(war.draft?.ids ?? [])].sort((a, b) => a - b)).toEqual([1, 2, 3, 4, 5, 6]);
});

/**
 * Leaves seven of the twenty, 14 to 20, who can all go in one squad. Anyone missing or added shows
 * at once.
 */
const THIRTEEN = Array.from({ length: 13 }, (_, i) => i + 1);

// Being busy is recorded in two places. The first two rows mark the heroes of the realm, the third
// gives a list in the server's overview, and the choice must heed both.
it.each([
  ['were hired for the mine', { dig: { k: 0, u: 1 } }, {}],
  ['are still on their way to the gate for a raid', { raid: 3 }, {}],
  ['are in the Hidden Passage', {}, { delve: { keep: 1, id: 1, dl: 9, heroes: THIRTEEN } }],
] as const)('leaves those who %s out of the strongest', (_, errand, more) => {
  const { war, press } = panel(overview(more));
  for (const hero of war.realm.heroes) if (THIRTEEN.includes(hero.id)) Object.assign(hero, errand);
  press('kgo', '0:0');
  press('kauto');
  expect([...(war.draft?.ids ?? [])].sort((a, b) => a - b)).toEqual([14, 15, 16, 17, 18, 19, 20]);
});

const ally = { id: 1, tag: 'A', name: 'A' };
/**
 * The squad waits at keep 1. `deep` is spread in only when it is given, so an ordinary squad lacks
 * the key altogether.
 */
const squad = (id: number, deep?: true) => ({
  id,
  keep: 1 as const,
  zone: 0,
  st: 'q' as const,
  at: 0,
  heroes: [id],
  n: 1,
  hp: 1,
  max: 1,
  tac: 'charge' as const,
  focus: 'weak' as const,
  ...(deep && { deep }),
});

// The squads are at keep 1 while the panel shows a gate of keep 0, so the limit of two counts over
// both keeps. A squad that came through the passage takes up none of it.
it.each([
  ['two squads', [squad(1), squad(2)], false],
  ['a squad and one that came through the passage', [squad(1), squad(2, true)], true],
])('with %s out, says before the choice of heroes whether another may go', (_, squads, free) => {
  const { war } = panel(overview({ state: 'war', ally, squads }));
  const html = zonePanel(war as unknown as KeepWarPanel, war.info, zoneless(0), 0);
  expect([html.includes(t('keep.map.attackHere')), html.includes(t('keep.ui.allOut'))]).toEqual([free, !free]);
});

// A pact binds only once `ok` is true. While it is still open the attack button stays.
it('offers no attack on the keep of a pact partner, and says why', () => {
  const partner = { id: 2, tag: 'B', name: 'B' };
  const keep = { ...zoneless(0), owner: { ...partner, banner: 0 } };
  const attack = (ok: boolean): string => {
    const pacts = [{ ally: partner, ok, mine: true }];
    const { war } = panel(overview({ state: 'war', ally, role: 'leader', pacts, keeps: [keep, zoneless(1)] }));
    return zonePanel(war as unknown as KeepWarPanel, war.info, keep, 0);
  };
  // The tag must end right behind the value, so a button with a further attribute there, such as
  // `disabled`, doesn't match.
  const open = /<button class="btn sm gold" data-y="kgo"[^>]*0:0">/;
  expect([open.test(attack(false)), open.test(attack(true))]).toEqual([true, false]);
  expect(attack(true)).toContain(t('keep.err.pact'));
});

// Owner 0 means that nobody holds the keep, and then the lord has no alliance either. Owner 2 is a
// friend or a foe depending on the pact.
it.each([
  ['a lord without an alliance', 0, null],
  ['a pact partner', 2, 2],
  ['a foe', 2, null],
  ['his own alliance', 1, null],
] as const)('tells beside the flat map what it is for, when the keep belongs to %s', (_, owner, friend) => {
  const named = (id: number) => ({ id, tag: 'B', name: 'B' });
  const pacts = friend ? [{ ally: named(friend), ok: true, mine: true }] : [];
  const keep = { ...zoneless(0), owner: owner ? { ...named(owner), banner: 0 } : null };
  const info = overview({ pacts, keeps: [keep, zoneless(1)], ...(owner && { ally }) });
  // Sends `keepMap` down its flat way with the built-in picture. With no zone chosen, the hint for
  // the lord's role is drawn too, so a text missing for a role would show as its raw key.
  const doors = { live3d: () => false, pictures: () => null };
  const war = { ...panel(info).war, doors, shownKeep: 0, zone: null, at: 0 } as unknown as KeepWarPanel;
  expect(keepMap(war, info)).not.toContain('keep.map.');
});

// Sixteen are two squads of eight, twice what one lord may post in peace. In war the panel has to
// say so; in peace he may still rearrange them.
it('says that both squads who took a keep fill all guard posts of their lord', () => {
  const guards = [{ keep: 0, zone: 6, heroes: Array.from({ length: 16 }, (_, i) => i + 1) }] as const;
  const html = (state: 'war' | 'idle'): string => {
    const keep = { ...zoneless(0), owner: { ...ally, banner: 0 } };
    const { war } = panel(overview({ state, ally, guards, keeps: [keep, zoneless(1)] }));
    return zonePanel(war as unknown as KeepWarPanel, war.info, keep, 6);
  };
  expect(html('war')).toContain(t('keep.ui.guardFull'));
  expect(html('idle')).toContain(t('keep.map.guardEdit'));
});

// `health` lists the gates from zone 0 on. With [9, 0] the second is down, so there is a way in
// and the hint at zone 6 has to go.
it('asks for a gate to be broken only while all of them stand', () => {
  const hint = (...health: number[]): boolean => {
    const zones = health.map((hp) => ({ n: 0, hp: 0, max: 0, pw: 0, q: 0, gate: [hp, 9] as const }));
    const keep = { ...zoneless(0), zones };
    const { war } = panel(overview({ state: 'war', ally, keeps: [keep, zoneless(1)] }));
    return zonePanel(war as unknown as KeepWarPanel, war.info, keep, 6).includes(t('keep.map.viaGate'));
  };
  expect([hint(9, 9), hint(9, 0)]).toEqual([true, false]);
});

// The columns are the gate's health and its guards, the strength of the hall, the ending foretold,
// and the zone of the fight. In the second row the gate is broken, but one guard keeps the fight
// there. In the last the gate is weak, so the forecast must reach the overwhelming hall behind it.
it.each([
  ['the gate while it stands', [9, 1], 1, 'safe.2', 0],
  ['the gate while somebody holds it', [0, 1], 1, 'safe.2', 0],
  ['the hall once all before it is open', [0, 0], 1e12, 'end.0', 6],
  ['the hall behind a gate that is soon taken', [1, 1], 1e12, 'end.0', 0],
])('foretells the fight at %s', (_, [door = 0, guards = 0], hall, end, zone) => {
  // The `gate` key is left out unless a health is given, so only true gates carry one.
  const held = (n: number, pw: number, hp?: number) => ({
    n,
    pw,
    hp: n,
    max: n,
    q: 0,
    ...(hp !== undefined && { gate: [hp, 9] as const }),
  });
  const gates = [held(guards, guards, door), held(1, 1, 9), held(1, 1, 9), held(1, 1, 9)];
  // The fifth and sixth zones are empty and the inner gate is already broken. Nothing but the
  // first gate can bar the way to the hall, which is zone 6.
  const inner = { ...held(0, 0), ig: [[0, 9] as const] };
  const keep = { ...zoneless(0), zones: [...gates, held(0, 0), inner, held(1, hall)] };
  const { war, press } = panel(overview({ state: 'war', ally, keeps: [keep, zoneless(1)] }));
  press('kgo', '0:0');
  press('kpick', 1);
  const html = draftHtml(war as unknown as KeepWarPanel, war.info);
  expect(html).toContain(t(`plan.${end}`, { n: 1, fall: 1 }));
  expect(html.includes(t('keep.ui.wayOpen', { zone: keepZoneName(0, 6) }))).toBe(zone === 6);
});

// Two cities are one short of the three needed. If the button were missing, the last check would
// get undefined and fail in both rows.
it.each([
  [2, false],
  [3, true],
])("lets officers of an alliance with %i cities plan an attack, or says at the gate why they can't", (cities, can) => {
  const { war } = panel(overview({ ally, cities, can, role: 'leader' }));
  const html = zonePanel(war as unknown as KeepWarPanel, war.info, zoneless(0), 0);
  expect(html.includes(t('keep.ui.few', { n: 3, c: cities }))).toBe(!can);
  expect(/<button[^>]*data-y="kplan"[^>]*>/.exec(html)?.[0].includes('disabled')).toBe(!can);
});

// Reads the sources of this folder and collects the action names written out in them. Names put
// together at run time don't match the pattern and go untested.
it('does something at every button', () => {
  const code = readdirSync(import.meta.dirname)
    .filter((file) => !file.endsWith('.test.ts'))
    .map((file) => readFileSync(join(import.meta.dirname, file), 'utf8'))
    .join('\n');
  const named = [...code.matchAll(/(?:button\(war, '|data-y=")(\w+)/g)].map(([, name = '']) => name);
  // With no names found, the next check would pass without testing anything.
  expect(named.length).toBeGreaterThan(0);
  // Asks for own keys, so that an inherited name such as `toString` doesn't count as an action.
  expect(named.filter((name) => !Object.hasOwn(KEEP_ACTIONS, name))).toEqual([]);
});
