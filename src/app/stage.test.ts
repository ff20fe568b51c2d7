import { beforeEach, expect, test, vi } from 'vitest';
import type { Room, RoomHost } from '../art/drawing/room';
import { setMusicMood } from '../art/sound/music';
import { entered, showAgain } from '../windows/stepback';
import { putOnTop } from '../windows/window';
import { wireCubeRealm } from './doors/cuberealm';
import { wireDungeons } from './doors/dungeons';
import type { Wish } from './stage';
import { body, emptyPage, game, page, press, roomCalled } from './teststage';

vi.mock('../art/sound/music', () => ({ setMusicMood: vi.fn() }));
vi.mock('../modes/cube/open', () => ({ loadIsland: async () => ({}), openKupView: () => roomCalled('cube') }));
vi.mock('../modes/dungeon/open', () => ({ openTzTour: () => roomCalled('dungeon') }));

beforeEach(emptyPage);

test('whoever asks for a second room while the first still loads gets one, and the next after it', async () => {
  const { shell, stage } = game();
  wireCubeRealm(shell);
  wireDungeons(shell);
  const { cube, tours } = shell.ui.windows;
  cube.watch();
  tours.tzTour(0);
  await vi.waitUntil(() => stage.room, 30_000);
  await vi.dynamicImportSettled();
  tours.tzTour(0);
  await vi.dynamicImportSettled();
  expect([...page]).toEqual(['cube']);
  press('Escape');
  expect([...page]).toEqual([]);
  tours.tzTour(0);
  await vi.waitUntil(() => stage.room, 30_000);
  expect([...page]).toEqual(['dungeon']);
});

test('the city gets its renderer back as it was', () => {
  const { stage, view, renderer } = game();
  stage.leave();
  expect(view.holdPost).not.toHaveBeenCalled();

  const room = roomCalled('first');
  stage.show(() => room);
  renderer.toneMapping = 0;
  renderer.clear.set(0xffffff);
  renderer.shadowMap.autoUpdate = true;
  // Another room takes its place.
  const next = roomCalled('next');
  stage.show(() => next);
  stage.frame(0.1);
  expect(room.close).toHaveBeenCalledOnce();
  expect(next.frame).toHaveBeenCalledWith(0.1);
  expect([[...page], view.inputLocked, body.has('axon')]).toEqual([['next'], true, true]);

  stage.leave();
  expect([stage.room, page.size, view.inputLocked, body.size]).toEqual([null, 0, false, 0]);
  expect([renderer.toneMapping, renderer.clear.getHex(), renderer.shadowMap.autoUpdate]).toEqual([4, 0x102030, false]);
  expect(renderer.shadowMap.needsUpdate).toBe(true);
});

test('whoever has waited in vain for a room may open another one, and gets no second one later', async () => {
  const { stage } = game();
  let arrive = (): void => {};
  const slow = stage.open(
    () => new Promise<object>((done) => (arrive = () => done({}))),
    () => roomCalled('slow'),
  );
  const open = (name: string) =>
    stage.open(
      async () => ({}),
      () => roomCalled(name),
    );
  await open('at once');
  expect([...page]).toEqual([]);
  const now = performance.now();
  vi.spyOn(performance, 'now').mockReturnValue(now + 5000);
  await open('later');
  expect([...page]).toEqual(['later']);
  stage.leave();
  arrive();
  await slow;
  expect([[...page], stage.free, body.size]).toEqual([[], true, 0]);
  vi.mocked(performance.now).mockRestore();
});

test.each<readonly [first: Wish, second: Wish, ms: number, opens: string]>([
  [{}, {}, 100, 'first'],
  [{}, { unasked: true }, 5000, 'first'],
  [{ unasked: true }, {}, 100, 'second'],
  [{}, { begun: true }, 100, 'second'],
  [{ begun: true }, {}, 5000, 'first'],
  [{ begun: true }, { begun: true }, 5000, 'first'],
])('of two rooms on their way, %o and %o %i ms later, the %s opens', async (first, second, ms, opens) => {
  const { stage } = game();
  const now = vi.spyOn(performance, 'now').mockReturnValue(0);
  let arrive = (): void => {};
  const files = new Promise<object>((done) => (arrive = () => done({})));
  const open = (name: string, wish: Wish) =>
    stage.open(
      () => files,
      () => roomCalled(name),
      wish,
    );
  const one = open('first', first);
  now.mockReturnValue(ms);
  const other = open('second', second);
  // Whoever has to give way learns it at once, whatever still loads.
  await (opens === 'first' ? other : one);
  arrive();
  await Promise.all([one, other]);
  expect([...page]).toEqual([opens]);
  now.mockRestore();
});

const fault = (): never => {
  throw new Error('no memory');
};

test.each<[string, () => Promise<object>, () => Room, boolean]>([
  ['while it loads', async () => fault(), () => roomCalled('it'), false],
  ['while it is made', async () => ({}), fault, false],
  ['as it starts', async () => ({}), () => roomCalled('it', { start: fault }), true],
  ['later in its start', async () => ({}), () => roomCalled('it', { start: async () => fault() }), true],
  ['in a frame', async () => ({}), () => roomCalled('it', { frame: fault }), true],
  ['in a frame, and cannot even close', async () => ({}), () => roomCalled('it', { frame: fault, close: fault }), true],
])('a room that fails %s gives the screen back, and the player is told', async (_, load, make, wasMade) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { stage, view, ui } = game();
  const otherwise = vi.fn();
  let room: Room | null = null;
  await stage.open(
    load,
    () => {
      room = make();
      return room;
    },
    { otherwise },
  );
  stage.frame(0.1);
  expect([stage.free, page.size, view.inputLocked, body.size]).toEqual([true, 0, false, 0]);
  expect(ui.toast.mock.calls).toEqual([[expect.any(String), 'err']]);
  // One of them leads the player back.
  expect(otherwise).toHaveBeenCalledTimes(wasMade ? 0 : 1);
  if (wasMade) expect((room as unknown as Room).left).toHaveBeenCalledExactlyOnceWith(true);
});

test('a window that fails as it opens says so, and offers a new page when trying again is in vain', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('navigator', { onLine: true });
  const { stage, ui } = game();
  const open = (put: () => void) => stage.fetch(Promise.resolve({}), put);
  expect([await open(fault), await open(fault), await open(() => {}), await open(fault)]).toEqual([
    ...[false, false, true, false],
  ]);
  const plain = [expect.any(String), 'err'];
  expect(ui.toast.mock.calls).toEqual([
    plain,
    [...plain, { label: expect.any(String), run: expect.any(Function) }],
    plain,
  ]);
});

test('a window comes although the room in which it was asked for has been left, but not over a new one', async () => {
  const { stage } = game();
  const put = vi.fn();
  const ask = () => stage.fetch(Promise.resolve({}), put);
  stage.show(() => roomCalled('one', { within: true }));
  const first = ask();
  stage.leave();
  expect(await first).toBe(true);
  const second = ask();
  stage.show(() => roomCalled('other'));
  expect(await second).toBe(false);
});

test('a window opens once, however often it was asked for while it loaded, and its failure is told once', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { stage, ui } = game();
  const put = vi.fn();
  const press3 = (answer: () => Promise<object>) => Promise.all([1, 2, 3].map(() => stage.fetch(answer(), put)));
  expect(await press3(async () => ({}))).toEqual([false, false, true]);
  expect(put).toHaveBeenCalledOnce();
  await press3(() => Promise.reject(new Error('offline')));
  expect(ui.toast).toHaveBeenCalledOnce();
});

test('a room that comes late stays away from a player who has gone elsewhere, unless the server has begun it', async () => {
  const { stage } = game();
  const overlay = { name: 'window', isOpen: false, close: () => Object.assign(overlay, { isOpen: false }) };
  const goElsewhere = async (): Promise<object> => {
    overlay.isOpen = true;
    putOnTop(overlay);
    return {};
  };
  await stage.open(goElsewhere, () => roomCalled('late'));
  expect([page.size, overlay.isOpen]).toEqual([0, true]);
  overlay.close();
  await stage.open(goElsewhere, () => roomCalled('begun'), { begun: true });
  expect([[...page], overlay.isOpen]).toEqual([['begun'], false]);
});

test('a room closes the windows, but not the one in which it is shown', () => {
  const { stage } = game();
  const overlay = { name: 'window', isOpen: true, close: vi.fn() };
  putOnTop(overlay);
  stage.show(() => roomCalled('inside', { within: true }));
  expect(overlay.close).not.toHaveBeenCalled();
  stage.show(() => roomCalled('alone'));
  expect(overlay.close).toHaveBeenCalled();
});

test('a view inside a window ends with that, and doesn’t open it again', () => {
  const { stage } = game();
  const open = vi.fn();
  const window = { name: 'court', isOpen: true, open, close() {} };
  showAgain(window);
  entered({ name: 'room', isOpen: false });
  const leaveRoom: (() => void)[] = [];
  for (const within of [true, false]) {
    stage.show((host) => {
      leaveRoom.push(host.leave);
      return roomCalled('view', within ? { within } : {});
    });
    window.isOpen = false;
    open.mockClear();
    leaveRoom.pop()?.();
    expect(open).toHaveBeenCalledTimes(within ? 0 : 1);
  }
});

test.each([
  ['he has asked for', false, 1],
  ['is shown by itself', true, 0],
])('a room that %s leads back to where he has pressed last, or to the city', async (_, unasked, times) => {
  const { stage } = game();
  const list = { name: 'list', isOpen: false, open: vi.fn() };
  showAgain(list);
  list.open.mockClear();
  let leave = (): void => {};
  const make = (_loaded: object, host: RoomHost): Room => {
    leave = host.leave;
    return roomCalled('siege');
  };
  await stage.open(async () => ({}), make, { unasked });
  leave();
  expect(list.open).toHaveBeenCalledTimes(times);
});

test('the music of a battle ends in the next room, unless that has danger of its own', () => {
  const { stage } = game();
  stage.show(() => roomCalled('quiet'));
  stage.frame(0.1);
  expect(setMusicMood).toHaveBeenLastCalledWith(null, false);
  const place = { amb: '', day: 1, mood: 'boss', x: 0, z: 0, dist: 20, yaw: 0 } as const;
  stage.show((host) => ({ ...roomCalled('loud'), frame: (dt: number) => host.audio.frame(dt, place) }));
  stage.frame(0.1);
  expect(setMusicMood).toHaveBeenLastCalledWith('boss', false, true);
});
