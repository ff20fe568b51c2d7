/*
 * Tests the panels of the dungeon gates and the Cube Gate, and the mech rows, by drawing their
 * HTML from hand-made cities and looking for texts and buttons. The helper `open` turns the HTML
 * into a list of pressable buttons, each as its action and value, so that a test can compare what
 * the player could do. State is written straight into the city, and the panel is drawn again after
 * each change. Chances at a dungeon gate arrive later than the first drawing, so tests that depend
 * on them poll until the buttons are right.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { DUNGEONS, dungeonBoss } from '../../core/tables/dungeons';
import { fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { CubeRoundLog, CubeTeamLog } from '../../core/types/cube';
import type { DungeonRunRecord, DungeonState } from '../../core/types/dungeon';
import { setCubeQuota } from '../../game/cube/lord';
import { advanceCube } from '../../game/cube/phases';
import { cubePhaseStart, cubeTeamLabel } from '../../game/cube/record';
import { buttonOf } from '../action';
import { cubeAwaySummary } from '../cube/away';
import { cubePanelHtml } from '../cube/panel';
import { stillUi } from '../testui';
import { dungeonPanelHtml } from './dungeon';
import { heroMechBar, heroMechRow, mechworksRows } from './mech';

/** Buttons that can be pressed. */
const open = (html: string): string[] =>
  [...html.matchAll(/<button(?![^>]* disabled)[^>]*data-act="(\w+)"(?: data-v="([^"]*)")?/g)].map(([, act, v]) =>
    v === undefined ? `${act}` : `${act} ${v}`,
  );

describe('the gate of a Talisman Dungeon', () => {
  let city: City;
  beforeEach(() => {
    city = newCity(5, 1);
    city.treasury = 0;
    city.heroes = ['tank', 'warrior', 'ranger', 'priest'].map((cls) => newHero(city, 120, cls, 'brave'));
    for (const hero of city.heroes) hero.potions = 3;
  });
  // Every case starts from this state and lays its own fields over it. The spread is shallow:
  // `keys: {}` replaces the whole set of talismans instead of adding to it.
  const vault = { rng: 1, keys: { antler: 2 }, last: [], n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [] };
  // The four ids here are what the expected texts count as `n: 4`.
  const gate = { d: 0, end: 3000, prize: 0, heroes: [1, 2, 3, 4] };
  const facts = { n: 4, max: 8 };

  // The expected text is a function, so it is looked up when the case runs and not while the table
  // is built. Times count from 0: an end of 60 reads 1:00, and a gate ready since -45 has 15 of
  // its 60 seconds of gathering left.
  test.each<[string, Partial<DungeonState>, () => string, string[]]>([
    ['closed, with a talisman', {}, () => t('tz.state.closed'), ['tzOpen 0:0']],
    ['closed, without one', { keys: {} }, () => t('tz.need', { key: t('tz.k.antler') }), []],
    ['in use elsewhere', { gate: { ...gate, d: 1 } }, () => t('tz.state.closed'), []],
    ['open', { gate: { ...gate, end: 60 } }, () => t('tz.state.open', { ...facts, time: '1:00' }), []],
    ['gathering', { gate: { ...gate, ready: -45 } }, () => t('tz.state.gather', { ...facts, time: '0:15' }), []],
  ])('%s', async (_, zin, told, buttons) => {
    city.zin = { ...vault, ...zin };
    const ui = stillUi(city);
    // Buttons that merely lead to another dungeon or a hero are left out, so that what remains is
    // what acts on this gate.
    const acts = (): string[] =>
      open(dungeonPanelHtml(ui, 0)).filter((button) => !/^(focusDungeon|selHero)/.test(button));
    expect(dungeonPanelHtml(ui, 0)).toContain(told());
    // Nothing can be spent before the scouts have weighed the chances: a grey button would still ask the order.
    expect(dungeonPanelHtml(ui, 0)).not.toContain('tzOpen');
    // The panel is drawn anew at each try until the expected buttons are there, for at most 60,000
    // ms.
    await vi.waitFor(() => expect(acts()).toEqual(buttons), 60_000);
  });
});

test('a gate from which a team came back beaten says so before all else', () => {
  const city = newCity(5, 1);
  // Only the fields that matter here are filled in, hence the cast by way of `unknown`.
  const trip = { d: 0, ok: false, names: ['Ada'], room: 3, fallen: 7, set: {} } as unknown as DungeonRunRecord;
  city.zin = { rng: 1, keys: {}, last: [trip], n: 1, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [] };
  // The heading of the talismans cuts the panel in two: the defeat must stand above it and must
  // not be told again below.
  const [above = '', below = ''] = dungeonPanelHtml(stillUi(city), 0).split(t('tz.keys'));
  expect([above.includes(t('tz.lostFell')), above.includes('7 fell'), below.includes('7 fell')]).toEqual([
    true,
    true,
    false,
  ]);
  // The beaten team had gone to dungeon 0, so the gate of dungeon 1 says nothing of it.
  expect(dungeonPanelHtml(stillUi(city), 1)).not.toContain(t('tz.lostFell'));
});

// The way out takes 10 minutes, so the same way back ends at 20. A march with its own `home` goes
// by that, here 45 minutes, and one of kind "help" has no time of return to show.
test.each([
  ['by the way that it went', {}, '20m'],
  ['in company, and home by a way of its own', { home: 45 * MINUTE_MS }, '45m'],
  ['to stand by an ally until it is called back', { kind: 'help' }, null],
])('a gate says when a hero is back whose party has gone %s', (_, more, left) => {
  const city = newCity(5, 1);
  const hero = newHero(city, 120);
  // The hero is tied to his party by `raid`, which has to match the id of the march below.
  city.heroes = [Object.assign(hero, { raid: 7 })];
  city.zin = { rng: 1, keys: { antler: 1 }, last: [], n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [] };
  const ui = stillUi(city);
  const march = { id: 7, kind: 'raid', state: 'out', depart: 0, arrive: 10 * MINUTE_MS, ...more };
  // With the server's clock at 0, the time left equals the moment of return.
  Object.assign(ui, { war: { marches: [march] }, serverNow: () => 0 });
  // Takes the first word after the hourglass; a panel without one gives null, which is what the
  // "help" case expects.
  expect(/⏳\s(\S+)/.exec(dungeonPanelHtml(ui, 0))?.[1] ?? null).toBe(left);
});

// The first dungeon's talismans are traced to the lair, those of the second to the boss of the
// dungeon before it.
test('a gate without a talisman says where they come from', () => {
  const told = (d: number): string => dungeonPanelHtml(stillUi(newCity(5, 1)), d);
  const [first, second] = DUNGEONS;
  if (!first || !second) throw new Error('There are no two dungeons.');
  const boss = dungeonBoss(first).name;
  expect(told(0)).toContain(t('tz.keyHint', { boss: t('data.monster.lair.name'), n: 9 }));
  expect(told(1)).toContain(t('tz.keyHintRun', { prev: first.name, boss, n: 9 }));
});

test('a gate that no team could enter asks first, and the gold button leads to one that has a team', () => {
  const city = newCity(5, 1);
  const [easy, hard] = [DUNGEONS[0], DUNGEONS.at(-1)];
  const last = DUNGEONS.length - 1;
  // All four heroes have just the lowest level of the first dungeon: enough for that one, too
  // little for the last.
  city.heroes = Array.from({ length: 4 }, () => newHero(city, easy?.minL ?? 0));
  const keys = { [easy?.key ?? '']: 1, [hard?.key ?? '']: 1 };
  city.zin = { rng: 1, keys, last: [], n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [] };
  const ui = stillUi(city);
  // The order is caught and answered with true, so nothing in the city changes and the test sees
  // just whether it was given.
  const order = vi.spyOn(ui, 'order').mockReturnValue(true);
  // Goes through buttonOf with the side panel's own action, so that the arming kept in that panel
  // is part of the test.
  const press = (): void => buttonOf(ui.windows.side.actions.tzAsk ?? vi.fn()).run(`${last}`, {} as Element);
  // The button to the dungeon that has a team stands before the one that opens this gate, and the
  // latter asks instead of opening.
  expect(open(dungeonPanelHtml(ui, last)).slice(0, 2)).toEqual(['focusDungeon 0', `tzAsk ${last}`]);
  // The first press merely stores the dungeon in `gateArm`; the drawing after it shows the
  // question, with 0 heroes fit to enter. The second press finds the same dungeon armed and gives
  // the order.
  press();
  expect(order).not.toHaveBeenCalled();
  expect(dungeonPanelHtml(ui, last)).toContain(t('tz.openFew', { n: 0 }));
  press();
  expect(order).toHaveBeenCalledWith('tzOpen', { dungeon: last, prize: 0 });
});

test('a gate behind which hardly any team would win asks first, and offers gold for more heroes only then', async () => {
  const city = newCity(5, 1);
  city.heroes = Array.from({ length: 4 }, () => newHero(city, 95));
  const kl: DungeonState['kl'] = [[city.time, 0, 1000]];
  city.zin = { rng: 1, keys: { antler: 1 }, last: [], n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl };
  const ui = stillUi(city);
  const buttons = (): string[] => open(dungeonPanelHtml(ui, 0)).filter((button) => button.startsWith('tz'));
  // Until the chances are known there is no button to open the gate. Once they are, it must be the
  // asking one alone, without any offer of gold.
  await vi.waitFor(() => expect(buttons()).toEqual(['tzAsk 0']), 60_000);
  buttonOf(ui.windows.side.actions.tzAsk ?? vi.fn()).run('0', {} as Element);
  // Offers with gold appear after the press. The digit after the colon is 1 to 9, which tells them
  // from the plain "tzOpen 0:0".
  expect(buttons().slice(0, 2)).toEqual(['tzAsk 0', expect.stringMatching(/^tzOpen 0:[1-9]/)]);
});

test('before a talisman is spent the lord learns whether a team could come, and then who has', () => {
  const city = newCity(5, 1);
  // The least level is 95, so of 94, 95 and 120 two heroes could come: the limit itself counts.
  city.heroes = [94, 95, 120].map((level) => newHero(city, level));
  city.zin = { rng: 1, keys: { antler: 1 }, last: [], n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [] };
  const could = t('tz.could', { min: 4, max: 8, lv: 95, n: 2 });
  expect(dungeonPanelHtml(stillUi(city), 0)).toContain(could);
  const first = city.heroes[2]?.id ?? 0;
  // With the gate open and one hero there, the line about who could come must stay, and that hero
  // must become a button that selects him.
  city.zin.gate = { d: 0, end: 3000, prize: 0, heroes: [first] };
  const html = dungeonPanelHtml(stillUi(city), 0);
  expect(html).toContain(could);
  expect(open(html)).toContain(`selHero ${first}`);
});

describe('the Cube Gate', () => {
  // Builds the log of one round with a single team; odd rounds are nights, and `team` overrides
  // the quiet defaults.
  const round = (i: number, team: Partial<CubeTeamLog>): CubeRoundLog =>
    ({ i, night: i % 2 === 1, t: [{ id: 1, f0: 2, f1: 2, lost: 0, kills: 0, fall: [], ...team }] }) as CubeRoundLog;

  test('sums up what the player has not seen yet', () => {
    const city = newCity(5);
    const log = [round(0, { f1: 4 }), round(1, { lost: 1, f1: 3, kills: 5, fall: [7] }), round(2, { f1: 3 })];
    city.kup = { run: { e: 9, log } } as unknown as NonNullable<City['kup']>;
    // Round 0 has been seen, so rounds 1 and 2 are summed up, one of them a night. Each ends one
    // higher than it began, and the one lost in round 1 is added back, which makes `up` 3.
    expect(cubeAwaySummary(city, { e: 9, i: 0 })).toMatchObject({
      n: 2,
      nights: 1,
      teams: [{ id: 1, up: 3, lost: 1, kills: 5, fall: 1 }],
    });
    // What was seen belongs to another run, so its round number doesn't count and all three rounds
    // are new.
    expect(cubeAwaySummary(city, { e: 8, i: 70 })?.n).toBe(3);
    // The last round of this run has been seen: there is nothing to sum up.
    expect(cubeAwaySummary(city, { e: 9, i: 2 })).toBeUndefined();
  });

  test('lets a lord set the quota only while it stands open to him, and nobody in a watched city', () => {
    const city = newCity(5);
    const ui = stillUi(city);
    ui.mp = false;
    ui.serverNow = () => cubePhaseStart(504 * 20 + 3);
    expect(open(cubePanelHtml(ui))).toEqual(['kupTour']);
    // The higher level and the twelve heroes are what brings out the quota buttons; the clock
    // stays where it is.
    Object.assign(city.plots[0] ?? {}, { level: 4 });
    while (city.heroes.length < 12) city.heroes.push(newHero(city, 10));
    expect(open(cubePanelHtml(ui))).toEqual(['kupTour', 'kupQ 0', 'kupQ 4', 'kupQ -1']);
    // The city is the same as a moment ago, so the quota buttons can vanish only because somebody
    // else's city is being watched.
    ui.watching = 'Somebody';
    expect(open(cubePanelHtml(ui))).toEqual(['kupTour']);
  });

  test('says beside "−" who goes home, and which tower falls for it', () => {
    const city = newCity(5);
    const first = 504 * 20;
    Object.assign(city.plots[0] ?? {}, { level: 4 });
    while (city.heroes.length < 24) city.heroes.push(newHero(city, 30));
    // Twenty phases are played in order, so that a team has gone in before the panel is drawn.
    for (let i = 0; i < 20; i++) advanceCube(city, first + i);
    const { run } = city.kup ?? {};
    const [team] = run?.t ?? [];
    if (!run || !team) throw new Error('nobody has gone');
    const ui = stillUi(city);
    ui.serverNow = () => cubePhaseStart(first + 19);
    // Fewer would be called today, but nobody has sent those home who are there.
    city.heroes = city.heroes.filter(({ goal }, i) => goal.k === 'kup' || i % 2 === 0);
    // The "−" button has to start from those who are inside, not from the smaller number that the
    // thinned-out city would call today.
    const inside = run.ord.length;
    expect(open(cubePanelHtml(ui))).toContain(`kupQ ${inside - 1}`);
    expect(cubePanelHtml(ui)).not.toContain(t('kup.q.home', { n: inside }));
    // At a quota of 0 everyone inside has to leave, so the panel names their full number and the
    // team whose tower falls.
    setCubeQuota(city, 0);
    const html = cubePanelHtml(ui);
    for (const text of [t('kup.q.home', { n: inside }), cubeTeamLabel(run, team), t('kup.q.zero')]) {
      // Looks only at what comes before the note, found by its first 20 characters, since these
      // warnings belong beside the buttons.
      expect(html.slice(0, html.indexOf(t('kup.q.note').slice(0, 20)))).toContain(text);
    }
  });

  test('tells when those who wait inside can be watched', () => {
    const city = newCity(5);
    const first = 504 * 20;
    Object.assign(city.plots[0] ?? {}, { level: 4 });
    while (city.heroes.length < 40) city.heroes.push(newHero(city, 30));
    const ui = stillUi(city);
    // The clock stands 420,000 ms into the phase and the panel must say that 780,000 are left:
    // together 1,200,000 ms, a landing 20 minutes after the phase began.
    ui.serverNow = () => cubePhaseStart(first) + 420_000;
    advanceCube(city, first);
    const html = cubePanelHtml(ui);
    expect(html).toContain(t('kup.q.inside', { n: city.kup?.run?.wait.length }));
    expect(html).toContain(t('kup.lands', { left: fmtLeft(780_000) }));
    // One phase later they have landed, and the countdown gives way to the offer to watch.
    advanceCube(city, first + 1);
    ui.serverNow = () => cubePhaseStart(first + 1);
    expect(cubePanelHtml(ui)).toContain(t('kup.watch'));
  });

  test('keeps asking for the ranking while its panel is open', () => {
    const ui = stillUi(newCity(5));
    let now = 0;
    ui.mp = true;
    ui.serverNow = () => now;
    // Answers with null each time, so the panel has no ranking to show and still must not ask at
    // every drawing.
    const ask = vi.fn(async () => null);
    ui.windows.cube.top = ask;
    // One drawing a second for 300 seconds makes 300 drawings but just 5 requests, about one a
    // minute. The clock reads `now` anew at each call, so the loop moves it on.
    for (; now < 300_000; now += 1000) cubePanelHtml(ui);
    expect(ask).toHaveBeenCalledTimes(5);
  });
});

test('a wrecked mech has no shell to show, only the price of its renewal', () => {
  const city = newCity(5, 1);
  const hero = newHero(city, 100);
  hero.hp = heroMaxHp(city, hero);
  hero.mech = { k: 'gunner', mk: 1, f: 0.5 };
  city.heroes = [hero];
  expect(heroMechBar(city, hero)).toContain('width:50%');
  // `f` stays at 0.5; it is `w` alone that makes the bar vanish.
  hero.mech.w = 1;
  expect(heroMechBar(city, hero)).toBe('');
  expect(heroMechRow(city, hero)).toContain('class="bad"');
  expect(mechworksRows(stillUi(city), 1).r).toContain(t('mech.ui.wreck'));
});
