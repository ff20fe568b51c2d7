/*
 * Drives a real server through one week of the war for the keeps with four lords, three in one
 * alliance and one without. The tests run in order on the same game: attacks planned in the first
 * are fought in the second, paid in the third, and the keep won is lived in during the last, so
 * none of them stands alone. Orders go out through act, and the answer is either a refusal in err
 * or the result. The test moves the date by hand while the server works on real timers, which is
 * why most effects are awaited with waitFor.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { t } from '../../../src/core/i18n';
import { DAY_MINUTES, MINUTE_MS } from '../../../src/core/spans';
import { keepWarWindow } from '../../../src/core/tables/keep';
import { resolveField } from '../../../src/game/battles/resolve';
import type { KeepOverview, KeepState, KeepTape, KeepWave } from '../../../src/net/records/keep';
import type { PvpPush } from '../../../src/net/records/pvp';
import { type Lord, Lords } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';

/** A week of the War of Dominion through the real server, with a calendar that the test moves. */

useSockets();
const game = new RealGame();
/** A Monday at ten in the morning, in the game's own time. */
const MONDAY = Date.UTC(2026, 10, 9, 7);
/**
 * Both times come from the same table that the rules use, so the test follows when the war's hours
 * are moved there.
 */
const { muster, from } = keepWarWindow(MONDAY);
const STANCE = { tac: 'charge', focus: 'weak' };

let lords: Lords;
let ada: Lord;
let bo: Lord;
let cem: Lord;
let loner: Lord;

/**
 * The lord's own view of the war, which nearly every check reads; it isn't counted by the limit on
 * orders, since that stands only at the door for keepOp and setDigLimit.
 */
const info = async (lord: Lord): Promise<KeepOverview> => (await lord.ask('fetchKeepInfo')) as unknown as KeepOverview;
const act = (lord: Lord, op: string, args: object = {}) => lord.ask('keepOp', { op, ...args });
/** In an order that stays the same when one of them gains a level. */
const heroes = ({ net }: Lord, first: number, n: number): number[] =>
  (net.root.realm?.heroes ?? [])
    .map(({ id }) => id)
    .sort((a, b) => a - b)
    .slice(first, first + n);
/** Some who stay at home. */
async function resting(lord: Lord, n: number): Promise<number[]> {
  // Out are those in squads, on guard and fallen; whoever remains among the first twenty can be
  // sent without a refusal for being busy.
  const { squads, guards, fallen } = await info(lord);
  const out = new Set([...fallen, ...[...squads, ...guards].flatMap((band) => band.heroes)]);
  return heroes(lord, 0, 20)
    .filter((id) => !out.has(id))
    .slice(0, n);
}
/**
 * The time up to which the server has carried the war, read straight from its table. It shows that
 * a tick has really happened, which the date alone wouldn't.
 */
const clock = (): number => (game.db.prepare('SELECT at FROM keep_clock').get() as { at: number }).at;

/** Lets the war go on, in steps that a server still takes for its own. */
async function play(until: () => Promise<boolean>, step = 55_000): Promise<void> {
  // At most 200 steps, with 55 seconds each about three hours of war, so a condition that never
  // comes true fails at the last line instead of hanging. Each step waits until the stored clock
  // has reached the new date; without that the date would run ahead of the server.
  for (let i = 0; i < 200 && !(await until()); i++) {
    const next = Date.now() + step;
    vi.setSystemTime(next);
    await vi.waitFor(() => expect(clock()).toBeGreaterThanOrEqual(next), { timeout: 60_000, interval: 20 });
  }
  expect(await until()).toBe(true);
}

beforeAll(async () => {
  // Only Date is faked. Intervals and sockets keep their real pace, so the server's own clock goes
  // on ticking while the test jumps through the week.
  vi.useFakeTimers({ toFake: ['Date'], now: MONDAY, shouldAdvanceTime: true });
  await game.open();
  lords = new Lords(game);
  const enter = (name: string, x: number): Promise<Lord> =>
    lords.enter(name, x, (city) => {
      city.realm = grownCity(20, 1, { x: 168, y: 525 });
      // Everybody is at home, unhurt and of the same level, so a refusal below comes from the rule
      // under test and not from the state of a hero.
      for (const hero of city.realm.heroes) Object.assign(hero, { state: 'town', hurt: 0, level: 70 });
    });
  // Entered one after another. The first of them leads the alliance: later ada may plan and decree
  // where bo is refused with 'role'.
  [ada, bo, cem] = [await enter('Adalet', 600), await enter('Borana', 620), await enter('Cemalet', 640)];
  loner = await enter('Lonerin', 700);
  lords.ally('WLF', ada, bo, cem);
});
afterAll(async () => {
  lords.close();
  vi.useRealTimers();
  await game.close();
});

test('in peace lords plan and nobody marches', async () => {
  // The count of cities may lag behind the lords who have just entered, so the question is
  // repeated until all three are there.
  const { state, can, cities, win } = await vi.waitFor(async () => {
    const now = await info(ada);
    expect(now.cities).toBe(3);
    return now;
  }, 60_000);
  expect({ state, can, cities, win }).toEqual({
    state: 'idle',
    can: true,
    cities: 3,
    win: { from, to: from + 60 * MINUTE_MS },
  });
  // The same order meets two refusals: ada has an alliance but comes before the muster, while the
  // loner is turned away at the door before the time matters.
  const go = { keep: 1, gate: 0, heroes: heroes(ada, 0, 8), ...STANCE };
  expect(await act(ada, 'go', go)).toEqual({ err: 'closed' });
  expect(await act(loner, 'go', go)).toEqual({ err: 'noally' });
  // Planning is for officers, so bo fails on his role before anything else; gate 3 in the next
  // order is refused even to ada. Only her second order leaves a plan behind.
  expect(await act(bo, 'atk', { keep: 1, gate: 0, at: 5, ...STANCE })).toEqual({ err: 'role' });
  expect(await act(ada, 'atk', { keep: 1, gate: 3, at: 5, ...STANCE })).toEqual({ err: 'bad' });
  expect(await act(ada, 'atk', { keep: 1, gate: 0, at: 0, ...STANCE })).toEqual({});
  // A promise to join may name no heroes at all. Such a plan is kept as it is and shown back to
  // him.
  expect(await act(bo, 'join', { keep: 1, heroes: [] })).toEqual({});
  expect((await info(bo)).join).toEqual({ keep: 1, heroes: [] });
  expect(await act(cem, 'join', { keep: 1, heroes: heroes(cem, 0, 8) })).toEqual({});
  expect((await info(loner)).atk).toEqual([null, null]);
  // His city keeps those whom he has named until they set off.
  const due = () => cem.net.root.realm?.pvp?.due ?? {};
  // Integer keys of an object come in rising order, and heroes() sorts by id as well, so the two
  // lists can be compared directly.
  await vi.waitFor(() => expect(Object.keys(due()).map(Number)).toEqual(heroes(cem, 0, 8)), 60_000);
  // Less than half the span away from its middle means strictly between muster and from. Were the
  // span 60 minutes long, a start at minute 10 would be 20 from the middle and pass, one at minute
  // 60 would be 30 away and fail.
  for (const at of Object.values(due())) expect(Math.abs(at - (muster + from) / 2)).toBeLessThan((from - muster) / 2);
});

test('the alliance takes the Sister Keep, although the server stops between two waves', async () => {
  const heard: PvpPush[] = [];
  cem.net.listen('pvp', ({ event }) => event && heard.push(event));
  // Two seconds past the muster, so that the next tick finds it already begun.
  vi.setSystemTime(muster + 2000);
  await vi.waitFor(async () => expect((await info(ada)).state).toBe('muster'), 60_000);
  for (const lord of [ada, bo, cem]) {
    // Two squads are the most a lord may have. ada and cem fill both places, while bo keeps one
    // free for the squad that his plan sends later; cem's plan will find no place.
    for (const first of lord === bo ? [0] : [0, 8]) {
      expect(await act(lord, 'go', { keep: 1, gate: 0, heroes: heroes(lord, first, 8), ...STANCE })).toEqual({});
    }
  }
  expect(await act(ada, 'go', { keep: 1, gate: 0, heroes: heroes(ada, 0, 1), ...STANCE })).toEqual({ err: 'squads' });
  // A squad of his own ally is no target for a raid.
  expect(await act(bo, 'raid', { id: (await info(ada)).squads[0]?.id })).toEqual({ err: 'bad' });
  // Asked by the loner about keep 0, which nobody attacks, to show that the state of the war
  // reaches those who have no part in it. The version from the first answer goes into the second
  // question.
  const great = async (v: number) => (await loner.ask('keepStateFetch', { keep: 0, v })) as unknown as KeepState;
  const calm = await great(0);
  expect(calm.war.state).toBe('muster');

  // Shorter steps than usual, because the checks below need a wave that is still being fought, and
  // longer ones could pass over it.
  await play(async () => (await info(ada)).keeps[1]?.zones?.some(({ w }) => w !== undefined) === true, 15_000);
  // Nobody attacks the Great Keep, and yet its watchers hear that the war is on.
  expect((await great(calm.v)).war?.state).toBe('war');
  // His squad went by itself: there is nothing left to join or to leave.
  expect((await info(bo)).join).toBeUndefined();
  // Hers are all out already, which she is told.
  const told = () => cem.net.root.realm?.log.filter(({ msg }) => msg.includes(t('keep.err.squads', { n: 2 })));
  await vi.waitFor(() => expect(told()).toHaveLength(1), 60_000);
  const { keeps } = await info(ada);
  const id = keeps[1]?.zones?.find(({ w }) => w)?.w;
  const wave = (await loner.ask('loadKeepFight', { id })) as unknown as KeepWave;
  expect(wave).toMatchObject({ keep: 1, zone: 0, entry: 0, state: 'live' });
  // The stored input is enough to compute the battle again, as a client does when it shows the
  // fight.
  expect(resolveField(wave.input).end).toBeGreaterThan(0);
  expect(Object.keys(wave.own ?? {})).toContain(String(ada.id));

  // The same keep seen by a fighter and by an outsider. ada gets the heroes of the first squad and
  // the defenders of the zone where her alliance fights; the loner gets neither list and finds the
  // zone in the fog.
  const near = (await ada.ask('keepStateFetch', { keep: 1, v: 0 })) as unknown as KeepState;
  const far = (await loner.ask('keepStateFetch', { keep: 1, v: 0 })) as unknown as KeepState;
  expect(near.squads[0]).toHaveProperty('h');
  expect(near.zones[0]).toHaveProperty('d');
  expect(far.squads[0]).not.toHaveProperty('h');
  expect(far.zones[0]).toMatchObject({ fog: 1 });

  // Whoever gives up at once never got in.
  const four = { keep: 1, heroes: await resting(bo, 4) };
  const below = await act(bo, 'delve', four);
  expect(below).toMatchObject({ run: { map: 'passage', party: [{}, {}, {}, {}], kr: { t: 300 } } });
  // One descent at a time: the first is still open, so the same order is refused until delveEnd
  // closes it.
  expect(await act(bo, 'delve', four)).toEqual({ err: 'delving' });
  expect((await info(bo)).delve).toMatchObject({
    keep: 1,
    id: below['id'],
    heroes: expect.arrayContaining(four.heroes),
  });
  // Ended without any input, the run counts as lost and damages nothing, yet the heroes come back
  // unhurt, as the next check shows.
  expect(await act(bo, 'delveEnd', { id: below['id'], inp: [] })).toMatchObject({ res: { win: false, sab: 0 } });
  expect((await info(bo)).fallen).not.toContain(four.heroes[0]);

  await play(async () => (await info(ada)).log.some(({ k }) => k === 'gate' || k === 'held'));
  // Taken just before the restart and compared just after it: the squads and the hours of the war
  // must come back from the database, not from memory.
  const before = await info(ada);
  await game.restart();
  const after = await info(ada);
  expect(after.squads.map(({ id: one }) => one)).toEqual(before.squads.map(({ id: one }) => one));
  expect(after.win).toEqual(before.win);

  await play(async () => (await info(ada)).keeps[1]?.owner?.tag === 'WLF');
  const taken = await info(bo);
  expect(taken.log.map(({ k }) => k)).toContain('take');
  // Which of the three has guards left depends on how the battles went, so only the sum is
  // checked: somebody who won must have stayed in the keep.
  expect(taken.guards.length + (await info(ada)).guards.length + (await info(cem)).guards.length).toBeGreaterThan(0);
  expect(await act(ada, 'go', { keep: 1, gate: 0, heroes: heroes(ada, 16, 2), ...STANCE })).toEqual({ err: 'own' });
  expect(await act(ada, 'repair', { keep: 1, zone: 0 })).toEqual({ err: 'akce' });
  // The record of a week stays closed while its war is on. The next test opens the same one after
  // the end.
  expect(await ada.ask('keepTapeFetch', { week: '2026-11-12', keep: 1 })).toEqual({ err: 'live' });
  // Each battle of his squads is told to him with its end, whatever he was about.
  await vi.waitFor(() => expect(heard).toContainEqual({ k: 'keep', id: expect.any(Number), keep: 1, won: true }));
  const [last] = heard.slice(-1);
  expect(await cem.ask('loadKeepFight', { id: last?.id })).toMatchObject({ own: { [cem.id]: { s: 0 } } });
  // No battle is told twice: as many different ids as messages.
  expect(new Set(heard.map(({ id }) => id)).size).toBe(heard.length);
});

test('a war that nobody could end is over as it stood, and all who fought are paid once', async () => {
  // One leap of 45 minutes instead of the small steps of play, so the server finds a gap in its
  // time and has to close the war without having fought it through.
  vi.setSystemTime(Date.now() + 45 * MINUTE_MS);
  await vi.waitFor(async () => expect((await info(ada)).state).toBe('idle'), 60_000);
  const now = await info(ada);
  // Lists such as took and tax go by keep: the first entry is for keep 0, which nobody took, the
  // second for keep 1.
  expect(now).toMatchObject({ seals: 1, akce: 20, last: { took: [false, true] } });
  await vi.waitFor(async () => expect(await info(ada)).toMatchObject({ bonus: 0.05, tax: [0, 0] }), 60_000);
  // The owners pay no tax, as the line before shows, while the loner pays 1.5 percent on account
  // of keep 1. Further down his city is told the same pair.
  await vi.waitFor(async () => expect((await info(loner)).tax).toEqual([0, 0.015]), 60_000);
  expect(now.win.from).toBe(from + 7 * DAY_MINUTES * MINUTE_MS);
  await vi.waitFor(() => expect(loner.net.root.realm?.pvp?.keep?.t).toEqual([0, 0.015]), 60_000);
  const { list } = (await ada.ask('fetchKeepWars')) as { list: { week: string }[] };
  expect(list).toMatchObject([{ week: '2026-11-12', took: [false, true], owners: [null, { tag: 'WLF' }] }]);
  const tape = (await loner.ask('keepTapeFetch', { week: '2026-11-12', keep: 1 })) as unknown as KeepTape;
  const rows = (kind: string) => tape.rows.filter(([, row]) => row[0] === kind);
  expect(rows('S')).not.toHaveLength(0);
  expect(rows('w').length).toBeGreaterThan(2);
  expect(rows('b').every(([, row]) => row[7] === '')).toBe(true);
  const { list: waves } = (await ada.ask('fetchKeepTapes')) as { list: object[] };
  expect(waves.length).toBeGreaterThan(0);
});

test('the new owners live in their keep: guards, bosses, decrees, seals', async () => {
  const guard = (lord: Lord, zone: number, first: number, n: number) =>
    act(lord, 'guard', { keep: 1, zone, heroes: heroes(lord, first, n) });
  // Those who fell in the war lie in bed for an hour.
  vi.setSystemTime(Date.now() + 90 * MINUTE_MS);
  // Squads that took the keep may still stand guard there. Sent home first, they don't count
  // against the limits checked below.
  await act(ada, 'unguard', { keep: 1 });
  expect(await guard(loner, 0, 0, 4)).toEqual({ err: 'noally' });
  expect(await guard(ada, 0, 0, 9)).toEqual({ err: 'many' });
  // Eight heroes are the most a lord may post in the whole keep, not in each zone. A ninth for
  // zone 1 is therefore refused, but hero number 7 may move there from zone 0: the total stays at
  // eight, split seven and one.
  expect(await guard(ada, 0, 0, 8)).toEqual({});
  expect(await guard(ada, 1, 8, 1)).toEqual({ err: 'many' });
  expect(await guard(ada, 1, 7, 1)).toEqual({});
  expect((await info(ada)).guards.map(({ zone, heroes: { length } }) => [zone, length])).toEqual([
    [0, 7],
    [1, 1],
  ]);

  // Guards may go down, too.
  const boss = { keep: 1, heroes: heroes(ada, 4, 8), tac: 'charge', focus: 'strong' };
  expect(await act(ada, 'boss', boss)).toMatchObject({ ok: true });
  const { life, tries } = await info(ada);
  expect(tries).toBe(1);
  expect(life[0]?.rows).toMatchObject([{ name: 'Adalet', n: 1 }]);
  // If the room were missing, its hp would be undefined and the comparison would fail, so the
  // fallback of 0 can't hide a gap.
  expect(life[0]?.rooms[0]?.hp).toBeLessThan(life[0]?.rooms[0]?.max ?? 0);

  expect(await act(bo, 'decree', { keep: 1, text: 'Mine' })).toEqual({ err: 'role' });
  expect(await act(ada, 'decree', { keep: 1, text: 'No sh1t on the stairs' })).toEqual({ err: 'words' });
  expect(await act(ada, 'decree', { keep: 1, text: 'No tax on honey' })).toEqual({});
  expect(await act(ada, 'decree', { keep: 1, text: 'Again' })).toEqual({ err: 'decreed' });
  expect((await info(loner)).keeps[1]?.decree).toBe('No tax on honey');
  // An untouched upgrade costs at least 600 gold, more than the treasury holds. This is also ada's
  // tenth order since the clock was moved, so another one within ten seconds would be answered
  // with 'cd'.
  expect(await act(ada, 'upg', { keep: 1, kind: 'gate' })).toEqual({ err: 'treasury' });

  // Nobody does more than ten things in ten seconds.
  vi.setSystemTime(Date.now() + 15_000);
  // What heals her heroes at home lets them fight here again.
  expect(await act(ada, 'boss', boss)).toEqual({ err: 'hurt' });
  // Honor is written straight into the table, since no battle here earns enough of it for sure to
  // buy the salve.
  game.db.prepare('UPDATE pvp_lords SET honor = 500').run();
  expect(await ada.ask('pvpShopBuy', { item: 'salve' })).toEqual({});
  await vi.waitFor(() => expect(ada.net.root.realm?.heroes.some(({ hurt }) => hurt)).toBe(false), 60_000);
  await ada.net.flush();
  expect(await act(ada, 'boss', boss)).toMatchObject({ ok: true });

  vi.setSystemTime(Date.now() + 15_000);
  const [sealed, hero] = heroes(ada, 0, 2);
  // Her city refuses, and the server stops before it has heard of that: the seal is still hers.
  Object.assign(ada.net.root.realm?.heroes.find(({ id }) => id === sealed) ?? {}, { hk: 1 });
  // From here her client is mute: the city's refusal can't reach the server before the restart.
  // The new connection brings its own send.
  Object.assign(ada.net.ws ?? {}, { send: () => {} });
  // Not awaited, because the order can't finish while the answer is held back; the catch takes the
  // failure that the restart may cause.
  act(ada, 'stamp', { hero: sealed }).catch(() => {});
  // The seal is taken before the city answers, and the restart must fall between these two
  // moments.
  await vi.waitFor(async () => expect((await info(ada)).seals).toBe(0), 60_000);
  await game.restart();
  await vi.waitFor(() => expect(ada.net.live).toBe(true), 60_000);
  await ada.net.flush();
  await vi.waitFor(async () => expect((await info(ada)).seals).toBe(1), 60_000);
  // The seal that came back is worth a full one: it works on another hero, and after that there is
  // none left.
  expect(await act(ada, 'stamp', { hero })).toEqual({});
  expect(ada.net.root.realm?.heroes.find(({ id }) => id === hero)?.hk).toBe(1);
  expect(await act(ada, 'stamp', { hero })).toEqual({ err: 'noseal' });
});
