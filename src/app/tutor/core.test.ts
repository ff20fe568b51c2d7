import { beforeEach, expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { TutorialCore } from './core';
import type { StepView, TutorialContext, TutorialStep } from './types';

const seen = new Set<string>();
const told: string[] = [];
const store = { seen: (id: string) => seen.has(id), mark: (id: string) => void seen.add(id) };

beforeEach(() => {
  seen.clear();
  told.length = 0;
});

const context = (): TutorialContext => ({
  s: newCity(1),
  mp: true,
  touch: false,
  hx: true,
  sel: null,
  emptySel: false,
  calm: true,
  fought: false,
  left: '',
  taxes: false,
  nav: false,
  more: false,
  advice: false,
  adv: false,
  cam: { x: 0, z: 0, dist: 70, yaw: 3.1 },
  placing: false,
  placeCand: false,
  placed: true,
});

const words: StepView = { phase: '', text: 'x', anchor: { k: 'none' }, ok: true };
const step = (id: string, part: Partial<TutorialStep> = {}): TutorialStep => ({
  id,
  kind: 'core',
  when: () => true,
  done: () => false,
  view: () => words,
  ...part,
});
const engine = (...steps: TutorialStep[]): TutorialCore =>
  new TutorialCore(steps, store, (event, { id }) => told.push(`${event} ${id}`));

/** The ids on screen over some seconds, without repeats. */
function run(core: TutorialCore, seconds: number, ctx = context()): string[] {
  const ids: string[] = [];
  for (let i = 0; i < seconds * 20; i++) {
    const id = core.update(0.05, ctx)?.step.id ?? '-';
    if (ids.at(-1) !== id) ids.push(id);
  }
  return ids;
}

test('the course runs in order, passes over what is done, and keeps tips for a calm moment', () => {
  const core = engine(step('old', { done: () => true }), step('a'), step('tip', { kind: 'tip' }), step('b'));
  expect(run(core, 1)).toEqual(['-', 'a']);
  expect(core.update(0, context())).toMatchObject({ n: 2, of: 3 });
  core.ok();
  expect(run(core, 2)).toEqual(['-', 'b']);
  core.skip();
  expect(run(core, 7.5)).toEqual(['-']);
  expect(run(core, 2)).toEqual(['-', 'tip']);
  expect([...seen]).toEqual(['old', 'a', 'b']);
  expect(told).toEqual(['show a', 'done a', 'show b', 'skip b', 'show tip']);
});

test('whoever begins elsewhere meets no number twice', () => {
  let builds = false;
  const build = step('build', { when: () => builds, view: () => ({ ...words, phase: 'site' }) });
  const core = engine(step('look', { when: () => !builds }), build, step('zoom', { when: () => !builds }));
  const number = (): unknown => {
    run(core, 2);
    return core.update(0, context())?.n;
  };
  expect(number()).toBe(1);
  builds = true;
  expect(number()).toBe(2);
  builds = false;
  expect(number()).toBe(1);
  core.ok();
  expect(number()).toBe(3);
});

test('what only tells something goes when the player has read it and does something else', () => {
  const core = engine(step('a'), step('b', { view: () => ({ ...words, ok: false }) }));
  run(core, 2);
  core.note('upgrade', '');
  expect(run(core, 2)).toEqual(['a']);
  core.note('upgrade', '');
  expect(run(core, 5)).toEqual(['-', 'b']);
  core.note('upgrade', '');
  expect(run(core, 1)).toEqual(['b']);
});

test('no tip begins over a window or before the card of a new castle, and the farewell comes before them', () => {
  const ctx = context();
  const farewell = step('farewell', { when: ({ left }) => left === '' });
  const core = engine(step('tax'), farewell, step('tip', { kind: 'tip' }));
  run(core, 1, ctx);
  core.ok();
  Object.assign(ctx, { calm: false, left: 'manage' });
  expect(run(core, 20, ctx)).toEqual(['-']);
  Object.assign(ctx, { calm: true, left: '' });
  expect(run(core, 1, ctx).at(-1)).toBe('farewell');
  core.ok();
  ctx.calm = false;
  expect(run(core, 20, ctx)).toEqual(['-']);
  ctx.calm = true;
  expect(run(core, 1, ctx).at(-1)).toBe('tip');
});

test('a step ends by what the player does with the camera, across the turn of the compass', () => {
  const core = engine(step('turn', { done: ({ since }) => since.rot >= 0.25 }));
  const ctx = context();
  run(core, 1, ctx);
  ctx.cam.yaw = -3.1;
  expect(run(core, 0.5, ctx)).toEqual(['turn']);
  ctx.cam.yaw = -2.8;
  run(core, 0.1, ctx);
  expect(told).toEqual(['show turn', 'done turn']);
});

test('a step whose moment passes keeps its bubble briefly; one that fails leaves the others alone', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  let wanted = true;
  const fails = step('fails', {
    when: () => {
      throw new Error('no answer');
    },
  });
  const core = engine(fails, step('a', { when: () => wanted }), step('b'));
  expect(run(core, 1)).toEqual(['-', 'a']);
  wanted = false;
  expect(run(core, 0.4)).toEqual(['a']);
  wanted = true;
  expect(run(core, 0.4)).toEqual(['a']);
  wanted = false;
  expect(run(core, 1.2)).toEqual(['a', '-', 'b']);
  expect(told).toEqual(['show a', 'show b']);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test('a deferred step makes room and comes back', () => {
  const core = engine(step('a'), step('b'));
  run(core, 1);
  core.defer();
  expect(run(core, 1)).toEqual(['-', 'b']);
  core.ok();
  expect(run(core, 5)).toEqual(['-', 'a']);
});
