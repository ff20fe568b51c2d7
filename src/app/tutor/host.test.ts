import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { spawnMonster } from '../../game/hunt/spawn';
import type { Shell } from '../context';
import type { StepAnchor, StepView, TutorialStep } from './types';

vi.mock('./targets', () => ({
  WorldTargets: class {
    calledHero = 3;
    rect = () => ({ state: 'on' });
    focus() {}
    letGo() {}
  },
}));

const lists = { menu: false, more: false, alerts: false, hallCard: false };
type List = keyof typeof lists;

test('the advisor leaves the word to an open list, but leads on through the one that holds the map', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const body = { classList: { contains: () => false } };
  vi.stubGlobal('document', { body, querySelector: () => null, getElementById: () => null });
  const { TutorialHost } = await import('./host');
  const root = newCity(7);
  const list = (name: List) => ({ classList: { contains: () => lists[name] } });
  const ui = {
    ...Object.fromEntries(Object.keys(lists).map((name) => [name, list(name as List)])),
    watching: null,
    modalOpen: false,
    tutorMark() {},
    siege: null as { left: number } | null,
    tale: { thief: null },
    s: root,
    home: root,
  };
  const view = { cam: { dist: 70 } };
  const shell = { ui, view, root, shownCity: root, stage: { room: null } } as unknown as Shell;
  const host = new TutorialHost(shell, () => false);
  const busyWith = (open: List): boolean => {
    lists[open] = true;
    const busy = host.busy();
    lists[open] = false;
    return busy;
  };
  const all = Object.keys(lists) as List[];
  expect(host.busy()).toBe(false);
  expect(all.filter(busyWith)).toEqual(all);
  host.mark('map');
  expect(all.filter(busyWith)).toEqual(['menu', 'alerts', 'hallCard']);
  // From half a minute before a raid until its end.
  const quiet = (left: number | null): boolean => {
    ui.siege = left === null ? null : { left: 1000 * left };
    return host.busy();
  };
  expect([60, 25, 0, null].map(quiet)).toEqual([false, true, true, false]);
});

test('whoever reads a panel is told only what it is about', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const { TutorialHost } = await import('./host');
  const panel = (id: string) => ({
    classList: { contains: () => true },
    matches: () => false,
    querySelector: (selector: string) => (selector.startsWith(id) ? {} : null),
  });
  const shown = { panel: true };
  const side = { ...panel('#side'), classList: { contains: () => shown.panel } };
  const root = { dataset: { step: '' } };
  const s = newCity(7);
  const view = { cam: { dist: 50, target: { x: 90, z: 90 } } };
  const ui = { side, selbar: panel('#selbar'), leftOpen: false, root, s, view, watching: null };
  const host = new TutorialHost({ ui, view: {}, root: {} } as unknown as Shell, () => false);
  const cases: readonly [TutorialStep['kind'], StepAnchor, calledAway: boolean][] = [
    ['core', { k: 'none' }, true],
    ['core', { k: 'hero' }, true],
    ['core', { k: 'dom', sel: '.hb' }, true],
    ['core', { k: 'dom', sel: ['#selbar .gold', '#side .gold'] }, false],
    ['core', { k: 'plot' }, false],
    ['tip', { k: 'mon', id: 1 }, true],
    ['tip', { k: 'none' }, false],
    ['now', { k: 'none' }, false],
  ];
  for (const [kind, anchor, calledAway] of cases) {
    const step = { kind } as TutorialStep;
    expect(host.interrupts(step, { anchor } as StepView), `${kind} ${JSON.stringify(anchor)}`).toBe(calledAway);
  }
  // Only the bar with the ringed button is open.
  shown.panel = false;
  const manage = (): boolean =>
    host.interrupts({ kind: 'core' } as TutorialStep, { anchor: { k: 'dom', sel: '.hb' } } as StepView);
  expect(manage()).toBe(false);
  ui.root.dataset.step = 'upgrade';
  expect(manage()).toBe(true);
  // A window lies over the panel now.
  ui.leftOpen = true;
  const window = (kind: TutorialStep['kind']): boolean =>
    host.interrupts({ kind } as TutorialStep, { anchor: { k: 'dom', sel: '#left' } } as StepView);
  expect(window('core')).toBe(false);
  // His heroes fight a boss before his eyes.
  const boss = spawnMonster(s, 'glutton', 5, 0, 95, 90, true);
  Object.assign(s.heroes[0] ?? {}, { state: 'hunting', target: boss.id });
  expect([window('core'), window('tip'), window('now')]).toEqual([true, true, false]);
  // What he can do about it he is still told.
  const bounty = { kind: 'tip', about: 'boss' } as TutorialStep;
  const toldOf = (anchor: StepAnchor): boolean => !host.interrupts(bounty, { anchor } as StepView);
  expect([toldOf({ k: 'mon', id: boss.id }), toldOf({ k: 'none' })]).toEqual([true, false]);
});

test('a lesson that leads to a plot ends a move, and is silent while another one goes on', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const { TutorialHost } = await import('./host');
  const ui = { moveFrom: 4, act: vi.fn() };
  const host = new TutorialHost({ ui, view: {}, root: {} } as unknown as Shell, () => false);
  const plot: StepAnchor = { k: 'plot', for: 'inn' };
  host.begin({ anchor: { k: 'none' } } as StepView);
  expect(ui.act).not.toHaveBeenCalled();
  host.begin({ anchor: plot } as StepView);
  expect(ui.act).toHaveBeenCalledExactlyOnceWith('moveCancel');
  expect(host.rect(plot)).toBeNull();
  ui.moveFrom = -1;
  expect(host.rect(plot)).toEqual({ state: 'on' });
});

test('a hero waits to be touched as long as somebody may be looking for him', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const { TutorialHost } = await import('./host');
  const exec = vi.fn();
  const ui = { view: { selected: null } };
  const host = new TutorialHost({ ui, view: {}, root: {}, session: { exec } } as unknown as Shell, () => false);
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  const asked = (minutes: number): number => {
    exec.mockClear();
    for (const end = now + minutes * 60_000; now < end; now += 1000) host.rect({ k: 'hero' });
    return exec.mock.calls.length;
  };
  expect(asked(2)).toBe(6);
  expect(asked(60)).toBeLessThan(6);
  host.focus({ k: 'hero' });
  expect(asked(1)).toBe(3);
});

test('while the chat lies over the goal’s card the advisor leads himself', async () => {
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  const chat = { classList: { contains: (name: string) => name === 'show' } };
  vi.stubGlobal('document', { getElementById: (id: string) => (id === 'chat' ? chat : null) });
  const { TutorialHost } = await import('./host');
  const root = newCity(7);
  const closed = { classList: { contains: () => false } };
  const ui = {
    nav: closed,
    more: closed,
    advice: closed,
    quest: closed,
    leftOpen: false,
    watching: null,
    s: root,
    home: root,
    view: {},
    tale: { thief: null, bill: null },
    fightMark: { fight: null },
    turns: { flag: null },
    desk: { list: [] },
    windows: {},
    revealedKeys: new Set<string>(),
  };
  const view = { selected: null, cam: { target: { x: 0, z: 0 }, dist: 70, yaw: 0 } };
  const shell = { ui, view, root, placed: true, placingProbe: () => false } as unknown as Shell;
  expect(new TutorialHost(shell, () => false).ctx().doing).toBeUndefined();
});
