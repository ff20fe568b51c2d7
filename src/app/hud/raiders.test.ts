import { expect, test } from 'vitest';
import { raidHourWindow } from '../../core/calendar';
import { steadyIncome } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Hero } from '../../core/types/hero';
import { fieldPower } from '../../game/battles/resolve';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { defendRaid } from '../../game/defence/raiddefence';
import type { WarMarch, WarState } from '../../net/records/war';
import { incomingSiege } from '../../windows/selection/siegecard';
import { raidDefenceLog } from '../../windows/war/fights';
import type { GameUi } from '../gameui';
import { riskOf } from './dangerline';
import { Dangers } from './dangers';
import { drawnNotes, lord, NOW, raid } from './testhome';

test.each<[string, Partial<WarState>]>([
  ['a raid', { marches: [raid(1, 50_000)] }],
  ['a declared raid', { threats: [{ id: 1, at: NOW, byName: 'Kara', part: 'treasury' }] as WarState['threats'] }],
  ['a boss', { bossIn: { tier: 0, arrive: NOW + 50_000 } }],
])('in the New Realm %s names the city that it comes to', (_, comes) => {
  const home = newCity(7);
  const war: WarState = { me: 1, now: NOW, marches: [], ...comes };
  const said = [home, newCity(8, 1)].map((s) => {
    const notes = drawnNotes({ ...lord(home), s, war } as unknown as GameUi);
    return notes[0]?.html.includes(t('ui.top.toOldCity'));
  });
  expect(said).toEqual([false, true]);
});

test('the gold at stake stands still while its lord owns about as much, whatever the last minutes have brought', () => {
  const home = newCity(7);
  const ui = { ...lord(home), war: { me: 1, now: NOW, marches: [raid(1, 50_000)] } };
  const stakeAt = (treasury: number, tax: number): string | undefined => {
    home.treasury = treasury;
    home.incomeHist = [{ ...home.income, tax }];
    return /≤\S+/.exec(drawnNotes(ui as unknown as GameUi, 'map')[0]?.html ?? '')?.[0];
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
    const html = drawnNotes({ ...lord(home), war } as unknown as GameUi, 'map')[0]?.html ?? '';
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
    const html = drawnNotes({ ...lord(home), dangers, war } as unknown as GameUi, 'map')[0]?.html;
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
  train(80);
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
  const line = drawnNotes(ui as unknown as GameUi, 'map')[0]?.html;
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
      const html = drawnNotes({ ...ui, war } as unknown as GameUi, 'map')[0]?.html ?? '';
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
  const html = drawnNotes(ui, 'map')[0]?.html ?? '';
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
    return drawnNotes(ui, 'map').find(({ k }) => k === `inm${i}`)?.html ?? '';
  });
  expect(told.map((html) => /Called|Call to|Keep them/.exec(html)?.[0])).toEqual(words);
  expect(told.map((html) => html.includes('call again then'))).toEqual(ends);
});

test('he is warned for his border land only where some of it can go', () => {
  const warned = [2, undefined].map((land) => {
    const march = { ...raid(1, 10 * MINUTE_MS), pw: 1e9, ...(land && { land }) };
    const ui = { ...lord(newCity(7)), war: { me: 1, now: NOW, marches: [march] } } as unknown as GameUi;
    ui.dangers.picked = { k: 'inm1', open: true };
    return /border land|no hero is lost/.exec(drawnNotes(ui, 'map')[0]?.html ?? '')?.[0];
  });
  expect(warned).toEqual(['border land', 'no hero is lost']);
});

test('he reads that the moves which play by themselves are counted where he reads how it will end', () => {
  const told = [{ pw: 1e9 }, {}].map((power) => {
    const marches = [{ ...raid(1, 10 * MINUTE_MS), ...power }];
    const war: WarState = { me: 1, now: NOW, marches, mv: { slots: 3, att: [], def: null } };
    const ui = { ...lord(newCity(7)), war } as unknown as GameUi;
    ui.dangers.picked = { k: 'inm1', open: true };
    return /automatic[^:]*/.exec(drawnNotes(ui, 'map')[0]?.html ?? '')?.[0];
  });
  expect(told).toEqual(['automatic, counted in', 'automatic']);
});

test('moves that he has forbidden his defense don’t count for it', () => {
  /** The weakest raid that it may not withstand. */
  const least = (def: readonly string[] | null): number => {
    for (let pw = 1; ; pw *= 1.05) {
      const war: WarState = { me: 1, now: NOW, marches: [{ ...raid(1, 50_000), pw }], mv: { slots: 3, att: [], def } };
      const html = drawnNotes({ ...lord(newCity(7)), war } as unknown as GameUi, 'map')[0]?.html;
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
    me: 1,
    now: NOW,
    mv: { slots: 3, att: [], def: null },
    marches: [{ ...raid(1, 10 * MINUTE_MS), n: 10, pw: fieldPower(attackers) }],
  };
  const ui = { ...lord(home), war } as unknown as GameUi;
  ui.dangers.picked = { k: 'inm1', open: true };
  const told = Number(/([\d.]+)× as strong/.exec(drawnNotes(ui, 'map')[0]?.html ?? '')?.[1]);
  const battle = defendRaid(home, {
    foe: 'Kara',
    part: 'treasury',
    attackers,
    seed: 1,
    helpers: [],
    bonus: 0,
    bossShare: 0,
    capMinutes: 0,
    tactic: 'storm',
    route: 'gates',
    hour: 1,
    attMoves: [],
    defMoves: null,
    engines: [],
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
    return drawnNotes(ui, 'map').find(({ k }) => k === 'inm1')?.html ?? '';
  };
  const why = 'stronger raiders take less';
  expect(read(1e9)).toMatch(
    /3 raiders, [\d.,]+× as strong → Treasury.*[\d–]+ of your 2\d fight: even if called, the rest hold the other gates/,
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
  const all = drawnNotes(ui, 'map').map(({ html }) => html);
  expect(all).toContainEqual(expect.stringContaining('as strong → Treasury'));
  expect(all.join()).not.toContain(why);
});
