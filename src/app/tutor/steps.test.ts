import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { spawnMonster } from '../../game/hunt/spawn';
import { buildOnPlot, setBounty } from '../../game/town/build';
import { TutorialCore } from './core';
import { TUTORIAL_STEPS } from './steps';
import type { StepContext } from './types';

function context(s: City, part: Partial<StepContext> = {}): StepContext {
  return {
    s,
    mp: true,
    touch: true,
    hx: true,
    sel: null,
    emptySel: false,
    calm: true,
    fought: s.raid.wave > 0,
    left: '',
    taxes: false,
    nav: false,
    more: false,
    advice: false,
    adv: false,
    cam: { x: 0, z: 0, dist: 70, yaw: 0 },
    placing: false,
    placeCand: false,
    placed: true,
    begun: false,
    since: { pan: 0, zoom: 0, rot: 0 },
    acts: new Set(),
    was: '',
    seen: () => false,
    ...part,
  };
}

const stepOf = (id: string) => {
  const step = TUTORIAL_STEPS.find((one) => one.id === id);
  if (!step) throw new Error(id);
  return step;
};

test('the first inn is led from the sign to the free finish', () => {
  const city = newCity(1);
  city.treasury = 1000;
  const inn = stepOf('b0');
  const plot = { kind: 'plot', id: 1 } as const;
  const phase = (part: Partial<StepContext> = {}): string | undefined => inn.view(context(city, part))?.phase;
  expect(inn.when(context(city))).toBe(true);
  expect(phase()).toBe('plot');
  expect(phase({ sel: plot, emptySel: true })).toBe('pick');
  expect(buildOnPlot(city, 1, 'inn')).toBeUndefined();
  expect(inn.when(context(city))).toBe(true);
  expect(inn.done(context(city))).toBe(false);
  expect(phase()).toBe('wait');
  expect(phase({ sel: plot })).toBe('fin');
  Object.assign(city.plots[1] ?? {}, { build: undefined, level: 1 });
  expect(inn.done(context(city))).toBe(true);
});

test('the next step takes over a building whose own step was skipped', () => {
  const city = newCity(1);
  city.treasury = 1000;
  const seen = (id: string): boolean => id === 'b0';
  expect(stepOf('b1').when(context(city))).toBe(false);
  expect(stepOf('b1').when(context(city, { seen }))).toBe(true);
  expect(stepOf('b1').view(context(city, { seen }))).toMatchObject({
    text: 'tut.s.b0.plot',
    anchor: { k: 'plot', for: 'inn' },
  });
});

/** The course after some steps; `next` tells which one is shown two seconds later. */
function course(city: City, ...had: string[]) {
  const seen = new Set(had);
  const store = { seen: (id: string) => seen.has(id), mark: (id: string) => void seen.add(id) };
  const core = new TutorialCore(TUTORIAL_STEPS, store, () => {});
  const next = (part: Partial<StepContext> = {}): string | undefined => {
    for (let i = 0; i < 40; i++) core.update(0.05, context(city, part));
    return core.update(0, context(city, part))?.step.id;
  };
  return { core, next };
}

test('whoever presses the button of the goal card needs no lesson about it', () => {
  const { core, next } = course(newCity(1), 'cam', 'zoom', 'b0');
  expect(next()).toBe('goal');
  core.note('advShow', '1:blacksmith');
  expect(next()).toBe('hero');
});

test('whoever builds on before he has met his heroes meets them after that', () => {
  const city = Object.assign(newCity(1), { treasury: 1000, tutorial: 1 });
  const { core, next } = course(city, 'cam', 'zoom', 'b0');
  for (const lesson of ['goal', 'hero']) {
    expect(next()).toBe(lesson);
    core.defer();
  }
  expect([next(), next(), next()]).toEqual(['b1', 'b1', 'b1']);
  city.tutorial = 2;
  expect(next()).toBe('hero');
});

test('whoever has read the lesson about taxes and closed its page has had it; before he could read it, it comes again', () => {
  const city = newCity(1);
  city.tutorial = 3;
  const { next } = course(city, 'cam', 'zoom', 'b0', 'goal', 'hero', 'b1', 'money', 'b2');
  expect(next()).toBe('tax');
  const looks = { left: 'manage', taxes: true };
  const shown = [next(looks), next(looks), next(), next(looks), next(looks), next(looks), next(looks)];
  expect(new Set(shown)).toEqual(new Set(['tax']));
  expect(next()).not.toBe('tax');
});

test('whoever has touched a hero has met them, though a raid takes the word before he has answered', () => {
  const city = newCity(1);
  city.tutorial = 1;
  const { next } = course(city, 'cam', 'zoom', 'b0', 'goal');
  const touched = { sel: { kind: 'hero', id: 1 } } as const;
  expect([next(), next(touched)]).toEqual(['hero', 'hero']);
  city.raid.active = true;
  expect(next(touched)).toBeUndefined();
  city.raid.active = false;
  expect([next(), next(touched)]).not.toContain('hero');
});

test('the lesson about taxes waits while the goal card leads elsewhere', () => {
  const city = newCity(1);
  city.tutorial = 3;
  const { next } = course(city, 'cam', 'zoom', 'b0', 'goal', 'hero', 'b1', 'money', 'b2');
  expect(next({ doing: 'raise:0' })).not.toBe('tax');
  expect(next({ doing: 'watch' })).toBe('tax');
  expect(next({ left: 'manage' })).toBe('tax');
  expect(stepOf('tax').view(context(city, { left: 'manage' }))?.phase).toBe('tab');
});

test.each<[string, Partial<City>]>([
  ['keeps his gold once the course has built all', { tutorial: 4 }],
  ['never builds the last of it', { tutorial: 3, time: 700 }],
])('whoever %s hears of taxes, and is let go', (_, state) => {
  const city = Object.assign(newCity(1), state);
  const { core, next } = course(city, 'cam', 'zoom', 'b0', 'goal', 'hero', 'b1', 'money', 'b2');
  expect(next({ doing: 'build:armorer' })).toBe('tax');
  core.skip();
  expect(next({ doing: 'build:armorer' })).toBe('grad');
});

test('whoever wants no inn is asked for it once more, and the rest of the course goes on', () => {
  const city = newCity(1);
  city.treasury = 1000;
  const { core, next } = course(city, 'cam', 'zoom');
  const had: (string | undefined)[] = [];
  for (let i = 0; i < 7; i++) {
    had.push(next({ doing: 'build:inn' }));
    core.skip();
  }
  expect(had).toEqual(['b0', 'goal', 'hero', 'b1', 'money', 'tax', 'grad']);
});

test('whoever has spent the gold for the inn learns meanwhile what costs nothing', () => {
  const city = newCity(1);
  city.treasury = 20;
  const { core, next } = course(city, 'cam', 'zoom');
  for (const lesson of ['goal', 'hero', 'money']) {
    expect(next({ doing: 'gifts' })).toBe(lesson);
    core.skip();
  }
  expect(next()).toBeUndefined();
  Object.assign(city, { treasury: 1000, time: 1 });
  expect(next()).toBe('b0');
});

test('a new lord meets the first boss while he has time for him, and is called when his heroes attack', () => {
  const city = newCity(1);
  Object.assign(city, { tutorial: 4, treasury: 500 });
  const boss = spawnMonster(city, 'glutton', 5, 0, 90, 90, true);
  const { core, next } = course(city, 'cam', 'zoom', 'b0', 'goal', 'hero', 'b1', 'money', 'b2', 'tax', 'grad');
  next({ doing: 'build:market' });
  expect(next({ doing: 'build:market' })).toBe('wait6');
  core.defer();
  expect(next({ doing: 'watch' })).toBe('bounty');
  // What the card says meanwhile doesn't take the word from her.
  const sel = { kind: 'monster', id: boss.id } as const;
  const now = () => core.update(0, context(city, { doing: 'raise:0', sel }))?.view.phase;
  expect(now()).toBe('put');
  // He was asked whether he is sure, and wasn't.
  core.note('bounty', '0:90');
  expect(now()).toBe('put');
  expect(setBounty(city, 0, 90)).toBeUndefined();
  expect(now()).toBe('info');
  core.ok();
  const [first, second] = city.heroes;
  if (!first || !second) throw new Error('A new city has heroes.');
  first.target = boss.id;
  for (let i = 0; i < 4; i++) next();
  expect(next()).toBe('wait6');
  second.target = boss.id;
  // The word about the advisor's chip waits for the end of the fight.
  expect([next({ adv: true }), next({ adv: true })]).toEqual(['fight', 'fight']);
  boss.hp = 0;
  Object.assign(city.zones[0] ?? {}, { bossKills: 1 });
  expect(next()).toBeUndefined();
});

test('whoever is being led to the boss goes on reading that while his heroes attack and fall back', () => {
  const city = newCity(1);
  Object.assign(city, { tutorial: 6, treasury: 500 });
  const boss = spawnMonster(city, 'glutton', 5, 0, 90, 90, true);
  const { core, next } = course(city, 'cam', 'zoom', 'b0', 'goal', 'hero', 'b1', 'money', 'b2', 'tax', 'grad');
  for (let i = 0; i < 5; i++) next();
  const attack = (on: boolean): string | undefined => {
    for (const hero of city.heroes) hero.target = on ? boss.id : -1;
    boss.hp -= 10;
    return next();
  };
  expect([next(), ...[true, false, true, false, true].map(attack)]).toEqual(Array(6).fill('bounty'));
  // He has had enough of it: the fight still calls him.
  core.skip();
  expect(next()).toBe('fight');
  // Whoever looks on needs no word about it, then or later.
  expect([next({ watches: true }), next()]).not.toContain('fight');
});

test('who always has something to build meets the first boss as soon as his goal waits for that one', () => {
  const city = newCity(1);
  Object.assign(city, { tutorial: 5, treasury: 500 });
  spawnMonster(city, 'glutton', 5, 0, 90, 90, true);
  const ctx = () => context(city, { doing: 'raise:2' });
  expect(stepOf('bounty').when(ctx())).toBe(false);
  city.tutorial = 6;
  expect(stepOf('bounty').when(ctx())).toBe(true);
});

test('nobody is told to build a house while one goes up', () => {
  const city = newCity(1);
  Object.assign(city, { treasury: 1000, tutorial: 2 });
  city.heroes.push(...city.heroes, ...city.heroes);
  const ctx = context(city, { doing: 'raise:2' });
  expect(stepOf('full').when(ctx)).toBe(true);
  expect(buildOnPlot(city, 1, 'house')).toBeUndefined();
  expect(stepOf('full').when(ctx)).toBe(false);
});

test('whoever builds instead of looking around needs no lesson about it', () => {
  const city = newCity(1);
  city.treasury = 1000;
  const { core, next } = course(city);
  for (const lesson of ['cam', 'zoom']) {
    expect(next()).toBe(lesson);
    core.defer();
  }
  expect(next()).toBe('b0');
  expect(buildOnPlot(city, 1, 'inn')).toBeUndefined();
  Object.assign(city.plots[1] ?? {}, { build: undefined, level: 1 });
  expect(next()).toBe('goal');
});

test('a raid is explained once it is over, and the course waits for its end', () => {
  const city = newCity(1);
  const { core, next } = course(city, 'cam', 'zoom');
  city.raid.active = true;
  expect(next()).toBeUndefined();
  city.raid.active = false;
  city.raid.wave = 1;
  expect(next()).toBe('raid');
  core.ok();
  expect(next()).toBe('b0');
});

test('of the first raid its lord hears beforehand, and nothing more once he is there', () => {
  const city = newCity(1);
  const { next } = course(city, 'cam', 'zoom');
  expect(next()).toBe('b0');
  const firstRaid = true;
  expect([next({ firstRaid }), next({ firstRaid })]).toContain('raid');
  const phase = (): string | undefined => stepOf('raid').view(context(city, { firstRaid }))?.phase;
  expect(phase()).toBe('soon');
  city.raid.active = true;
  expect([phase(), next({ firstRaid })]).toEqual(['on', 'raid']);
  expect(next({ firstRaid, atRaid: true })).toBeUndefined();
  Object.assign(city.raid, { active: false, wave: 1 });
  expect([next(), next()]).not.toContain('raid');
});

test('a lesson that can wait lets the first raid be explained, and comes back', () => {
  const city = newCity(1);
  city.tutorial = 1;
  const { core, next } = course(city, 'cam', 'zoom', 'b0', 'goal');
  expect(next()).toBe('hero');
  city.raid.wave = 1;
  // The castle's new card waits for a quiet moment, too: this one is about what he has just seen.
  expect([next({ calm: false }), next({ calm: false })]).toContain('raid');
  core.ok();
  expect(next()).toBe('hero');
});

test('whoever has beaten the first boss is told only what the next zone still takes', () => {
  const city = newCity(1);
  const text = () => stepOf('map').view(context(city, { sel: { kind: 'zone', id: 1 } }))?.text;
  expect(text()).toBe('tut.s.map.req');
  Object.assign(city.zones[0] ?? {}, { bossKills: 1 });
  expect(text()).toBe('tut.s.map.lv');
});

test("a fallen hero's name stays text", () => {
  const city = newCity(1);
  const [hero] = city.heroes;
  if (!hero) throw new Error('A new city has heroes.');
  Object.assign(hero, { state: 'dead', name: '<img src=x>' });
  expect(stepOf('death').view(context(city))?.params).toEqual({ name: '&lt;img src=x&gt;' });
});

test('the buttons that lead to a first site are on the map', async () => {
  const { cardOf } = await import('../../modes/worldmap/card');
  const map = { opts: { place: true, now: () => 0 }, data: { cities: [] }, info: () => undefined, busy: false };
  const markup = cardOf(map as unknown as Parameters<typeof cardOf>[0]);
  for (const placeCand of [false, true]) {
    const { anchor } = stepOf('place').view(context(newCity(1), { placing: true, placed: false, placeCand })) ?? {};
    const button = anchor?.k === 'dom' && /\[(data-w="\w+")\]/.exec(String(anchor.sel))?.[1];
    expect(markup).toContain(button);
  }
});
