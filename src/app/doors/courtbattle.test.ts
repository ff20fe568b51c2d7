import { beforeEach, expect, test, vi } from 'vitest';
import type { Room, RoomHost } from '../../art/drawing/room';
import { Turns } from '../../game/news/turns';
import type { CourtBattleCfg } from '../../modes/court/battle';
import type { CourtDesigner } from '../../modes/court/designer/designer';
import { close3d, open3d } from '../../modes/court/designer/solid';
import { call, callOp } from '../../net/api';
import type { CourtFind } from '../../net/records/court';
import { emptyPage, game, hidePage, page, roomCalled } from '../teststage';
import { wireSieges } from './courtbattle';

/** Their file comes when the line lets it through. */
const line = vi.hoisted(() => ({ held: Promise.resolve() }));

/** What the last battle was opened with, and how the picture in the designer ends. */
const seen: { battle?: CourtBattleCfg; raise(stands: boolean): void; raised: number } = { raise() {}, raised: 0 };

const rooms = {
  openKkBattle(_: RoomHost, cfg: CourtBattleCfg): Room {
    seen.battle = cfg;
    return roomCalled('battle', { left: () => cfg.done(false) });
  },
  openKkEdit(host: RoomHost, _: unknown, closed: (broken: boolean) => void) {
    seen.raised++;
    const ready = new Promise<boolean>((done) => {
      seen.raise = done;
    });
    const left = (broken: boolean): void => {
      seen.raise(false);
      closed(broken);
    };
    const marks = { area() {}, survey() {}, overlay() {}, setState() {} };
    return { ...roomCalled('editor', { within: true, left }), ...marks, ready, leave: () => host.leave() };
  },
};
vi.mock('../../modes/court/open', () => line.held.then(() => rooms));
vi.mock('../../modes/court/localoutcome', () => ({ localOutcome: () => ({ stars: 3 }) }));
vi.mock('../../net/api', () => ({ call: vi.fn(async () => ({ err: 'net' })), callOp: vi.fn() }));

let stored: string | null = null;
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  emptyPage();
  stored = null;
  seen.raised = 0;
  vi.stubGlobal('localStorage', {
    getItem: (place: string) => (place.startsWith('vandrith_siege_') ? stored : null),
    setItem: (_: string, text: string) => {
      stored = text;
    },
    removeItem: () => {
      stored = null;
    },
  });
  vi.mocked(callOp)
    .mockReset()
    .mockResolvedValue({ su: { grp: [0], pri: ['hq'] }, flagCost: 0, est: { open: 1, st: 1 } } as never);
});

const settle = async (ms = 100): Promise<void> => {
  await vi.advanceTimersByTimeAsync(10);
  await vi.dynamicImportSettled();
  await vi.advanceTimersByTimeAsync(ms);
};

function court(live = true) {
  const { shell, stage, view, ui } = game();
  const openAttack = vi.fn();
  const heard = vi.fn();
  const turns = new Turns();
  Object.assign(ui, { heard, turns, desk: { list: [] } });
  Object.assign(ui.windows, { kk: { openAttack } });
  Object.assign(shell.session, { flush: async () => {}, live });
  wireSieges(shell);
  const state = { isOpen: true, flat: false, d3: null, raising: null, trial: { su: {}, st: {} } };
  const deaf = { letGo() {}, render() {}, draw() {}, fit() {}, say: vi.fn() };
  const map = { getBoundingClientRect: () => ({}) };
  const el = { classList: { add() {}, remove() {} } };
  const designer = { ...state, ...deaf, map, el, plan: { court: {} }, host: { views: shell.courtViews } };
  const shut = (): void => {
    designer.isOpen = false;
    close3d(designer as unknown as CourtDesigner);
  };
  const raise = (): void => void open3d(designer as unknown as CourtDesigner);
  return { shell, stage, view, ui, designer, shut, raise, openAttack, heard, turns };
}

const rival = { id: 5, foe: { name: 'Foe', lv: 3, est: { open: 1, st: 1 } } } as unknown as CourtFind;

// The first test: whoever comes later has the file.
test('no siege begins whose lord has stopped waiting for its file', async () => {
  const { shell, stage, openAttack } = court();
  let arrive = (): void => {};
  line.held = new Promise((done) => (arrive = done));
  shell.courtViews.attack?.(rival);
  await vi.advanceTimersByTimeAsync(130_000);
  expect([openAttack.mock.calls.length, stage.free]).toEqual([1, true]);
  arrive();
  await settle();
  expect(callOp).not.toHaveBeenCalled();
});

test.each([
  ['its file loads', 0],
  ['it is raised', 200],
])('an attack from the designer opens although its 3D picture has only come as far as %s', async (_, ms) => {
  const { shell, stage, shut, raise } = court();
  raise();
  await (ms ? settle(ms) : vi.advanceTimersByTimeAsync(0));
  shut();
  expect([stage.free, page.size]).toEqual([true, 0]);
  shell.courtViews.attack?.(rival);
  await settle();
  expect([...page]).toEqual(['battle']);
  seen.raise(true);
  await settle();
  expect([...page]).toEqual(['battle']);
});

test('a siege is fought although the first answer to its lord was lost', async () => {
  const { shell, heard } = court();
  vi.mocked(callOp).mockResolvedValueOnce({ err: 'net' } as never);
  shell.courtViews.attack?.(rival);
  await settle(3000);
  expect([...page]).toEqual(['battle']);
  vi.mocked(callOp).mockResolvedValue({ eng: [] } as never);
  await seen.battle?.finish([{ k: 'end', t: 9 }], {} as never, {} as never);
  expect(heard).toHaveBeenCalledExactlyOnceWith('siege 5');
});

test('a siege of which its lord hears nothing more is over before anybody has landed', async () => {
  const { shell, stage, openAttack } = court();
  vi.mocked(callOp).mockResolvedValue({ err: 'net' } as never);
  shell.courtViews.attack?.(rival);
  await settle(10_000);
  expect([openAttack.mock.calls.length, stage.free]).toEqual([1, true]);
  vi.mocked(callOp)
    .mockReset()
    .mockResolvedValue({} as never);
  await vi.advanceTimersByTimeAsync(60_000);
  const end = { id: rival.id, evs: [{ k: 'end', t: 0 }] };
  expect(vi.mocked(callOp).mock.calls).toEqual([['courtOp', 'end', end]]);
});

test('a 3D picture that fails is told of once, and the plan serves from then on', async () => {
  const { stage, designer, raise, ui } = court();
  raise();
  await settle();
  seen.raise(true);
  await settle();
  expect(designer.d3).not.toBeNull();
  const { room } = stage;
  if (room)
    room.frame = () => {
      throw new Error('no memory');
    };
  stage.frame(0.1);
  for (let second = 0; second < 5; second++) {
    raise();
    await settle(1000);
  }
  expect([designer.d3, designer.flat, seen.raised, ui.toast.mock.calls.length]).toEqual([null, true, 1, 1]);
});

test('a recording asked for over the open designer comes, however long it takes', async () => {
  const { shell, raise } = court();
  const tape = { su: {}, evs: [], gold: 0 } as never;
  vi.mocked(call).mockImplementationOnce(() => new Promise((done) => setTimeout(() => done(tape), 5000)));
  shell.courtReplay?.(5, 'Foe → ada');
  for (let second = 0; second < 6; second++) {
    raise();
    await settle(1000);
  }
  expect([...page]).toEqual(['battle']);
});

test('a recording that starts by itself gives way to the battle that the lord asks for', async () => {
  const { shell } = court();
  vi.mocked(call).mockImplementationOnce(() => new Promise(() => {}));
  shell.courtReplay?.(5, 'Foe → ada', true);
  await settle();
  shell.courtViews.attack?.(rival);
  await settle();
  expect([...page]).toEqual(['battle']);
});

test.each([
  ['leaves before its end is back in his city, and has yet to hear of it', false, [0, undefined]],
  ['sees how his court falls can mend it, and needs no other card', true, [1, 'siege 5']],
])('whoever %s', async (_what, toTheEnd, expected) => {
  const { shell, stage, ui, openAttack, heard, turns } = court();
  const openLayout = vi.fn();
  Object.assign(ui.windows, { kk: { openAttack, openLayout } });
  vi.mocked(call).mockResolvedValueOnce({ su: {}, evs: [], ours: true, gold: 9 } as never);
  shell.courtReplay?.(5, 'Foe → ada', true);
  await settle();
  // Until then no flag gives it away.
  const kept = [...turns.lying];
  if (toTheEnd) await seen.battle?.finish([], {} as never, {} as never);
  stage.leave();
  expect([kept, [...turns.lying]]).toEqual([['siege 5'], []]);
  expect([openLayout.mock.calls.length, heard.mock.lastCall?.[0]]).toEqual(expected);
  expect(openAttack).not.toHaveBeenCalled();
});

test('a siege whose end the server could not hear is told later, whatever the lord looks at meanwhile', async () => {
  const { shell, stage, raise, openAttack, heard } = court();
  shell.courtViews.attack?.(rival);
  await settle();
  const ends = (): unknown[] => vi.mocked(callOp).mock.calls.filter(([, op]) => op === 'end');
  vi.mocked(callOp).mockResolvedValue({ err: 'net' } as never);
  const { su } = seen.battle ?? {};
  await expect(seen.battle?.finish([{ k: 'end', t: 9 }], {} as never, su as never)).rejects.toThrow();
  // As long as he is there, the result is his to ask for.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ends()).toHaveLength(1);

  stage.leave();
  expect(openAttack).toHaveBeenCalledOnce();
  raise();
  await settle();
  expect([...page]).toEqual(['editor']);
  vi.mocked(callOp).mockResolvedValue({} as never);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ends()).toHaveLength(2);
  expect(stored).toBeNull();
  // Nobody has shown him the result: the news of it is to be told.
  expect(heard).not.toHaveBeenCalled();
});

test('a siege goes on when its page is shown again, and the next page ends it by what was ordered', async () => {
  const { shell } = court();
  const told = (...ops: string[]) => vi.mocked(callOp).mock.calls.filter(([, op]) => ops.includes(op));
  shell.courtViews.attack?.(rival);
  await settle();
  const ordered = { id: rival.id, evs: [{ k: 'ult', t: 40, u: 0 }], grp: [0], pri: ['hq'] };
  seen.battle?.ordered?.(ordered.evs as never, ordered as never);
  hidePage(true);
  await settle(60_000);
  // Should nobody ever come back, the server knows how far he had come.
  expect(told('hold', 'end')).toEqual([['courtOp', 'hold', ordered]]);
  hidePage(false);
  // Another tab is still open that he played in before.
  court(false);
  await settle(60_000);
  expect(told('end')).toEqual([]);
  vi.clearAllTimers();
  court();
  await settle();
  expect(told('end')).toEqual([['courtOp', 'end', ordered]]);
  expect(stored).toBeNull();
});

test('a report whose recording cannot be had opens no window', async () => {
  const { shell, ui, openAttack } = court();
  shell.courtReplay?.(5, 'Foe → ada');
  await settle();
  expect(ui.toast).toHaveBeenCalledOnce();
  expect(openAttack).not.toHaveBeenCalled();
});
