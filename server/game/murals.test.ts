import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { emptyFace, encodeFace } from '../../src/core/mural';
import type { City } from '../../src/core/types/city';
import { server } from '../../src/net/address';
import { connect, type GameSession } from '../../src/net/session';
import { RealGame, useSockets } from '../../tests/wire/realgame';

useSockets();
const game = new RealGame();
const sessions: GameSession[] = [];

beforeAll(async () => {
  await game.open();
  server.base = game.url;
});
afterAll(() => {
  for (const session of sessions) session.close();
  return game.close();
});

interface Lord {
  readonly id: number;
  readonly net: GameSession;
  ask(name: string, args: object): Promise<Record<string, unknown>>;
  watch(city: number): Promise<GameSession>;
}

async function newLord(name: string): Promise<Lord> {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  const enter = async (watch: number | null): Promise<GameSession> => {
    const { net } = await connect(String(token), watch);
    sessions.push(net);
    return net;
  };
  const net = await enter(null);
  return { id, net, ask: (call, args) => game.ask(call, args, String(token)), watch: enter };
}

function changeCity(id: number, change: (city: City) => void): void {
  const { state } = game.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as { state: Uint8Array };
  const city = JSON.parse(gunzipSync(state).toString()) as City;
  change(city);
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify(city)), id);
}

const painted = (paint: number): string => encodeFace(emptyFace().fill(paint));
const face = (more: object = {}) => ({ world: 0, panel: 0, face: 1, d: painted(8), fr: 'wood', ...more });

test('a wall takes only what its lord has earned', async () => {
  const lord = await newLord('Painter');
  const refusals: [object, string][] = [
    [{ panel: 8 }, 'bad'],
    [{ face: 2 }, 'bad'],
    [{ d: painted(8).slice(4) }, 'bad'],
    [{ fr: 'lace' }, 'frame'],
    [{ fr: 'iron' }, 'frame'],
    [{ d: painted(33) }, 'paint'],
    [{ panel: 2 }, 'locked'],
    [{ world: 1 }, 'locked'],
  ];
  for (const [more, why] of refusals) {
    expect(await lord.ask('saveMural', face(more)), why).toEqual({ err: `mural.err.${why}` });
  }
  changeCity(lord.id, (city) => {
    city.wall = { lv: 3, hp: 3000 };
  });
  const fine = face({ panel: 5, d: painted(33), fr: 'iron' });
  expect(await lord.ask('saveMural', fine)).toEqual({});
  const { faces } = await lord.ask('fetchMurals', { world: 0 });
  expect(faces).toMatchObject([{ k: 11, d: fine.d, fr: 'iron' }]);
  await lord.ask('saveMural', { ...fine, d: encodeFace(emptyFace()), fr: '' });
  expect(await lord.ask('fetchMurals', { world: 0 })).toMatchObject({ faces: [] });
});

test('a New Age closes paints and frames, and leaves what was painted with them to its lord', async () => {
  const lord = await newLord('Heir');
  const rich = emptyFace().fill(33);
  changeCity(lord.id, (city) => {
    city.wall = { lv: 3, hp: 3000 };
  });
  expect(await lord.ask('saveMural', face({ d: encodeFace(rich), fr: 'iron' }))).toEqual({});
  changeCity(lord.id, (city) => {
    city.wall = { lv: 1, hp: 1000 };
  });
  const mended = encodeFace(rich.fill(8, 0, 5));
  expect(await lord.ask('saveMural', face({ d: mended, fr: 'iron' }))).toEqual({});
  expect(await lord.ask('saveMural', face({ d: mended, fr: 'gold' }))).toEqual({ err: 'mural.err.frame' });
  expect(await lord.ask('saveMural', face({ d: painted(32), fr: 'iron' }))).toEqual({ err: 'mural.err.paint' });
});

test('a picture that had to wait for its page takes the place of older ones only', async () => {
  const lord = await newLord('Traveller');
  const hangs = async () =>
    ((await lord.ask('fetchMurals', { world: 0 }))['faces'] as { d: string }[]).map(({ d }) => d);
  const before = Date.now() - 1000;
  await lord.ask('saveMural', face());
  expect(await lord.ask('saveMural', face({ d: painted(9), t: before }))).toEqual({});
  expect(await hangs()).toEqual([painted(8)]);
  await lord.ask('saveMural', face({ d: painted(9), t: Date.now() + 1000 }));
  expect(await hangs()).toEqual([painted(9)]);
  // An empty wall is as new as any picture.
  await lord.ask('saveMural', face({ d: encodeFace(emptyFace()), fr: '' }));
  await lord.ask('saveMural', face({ t: before }));
  expect(await hangs()).toEqual([]);
});

/** As somebody who has played for a while. */
async function settleIn({ id, net }: Lord): Promise<void> {
  Object.assign(net.root.plots[0] ?? {}, { level: 3 });
  await net.flush();
  game.db.prepare('UPDATE accounts SET made = 0 WHERE id = ?').run(id);
}

test('visitors like walls once a week, and three of them take a face down until it changes', async () => {
  const host = await newLord('Host');
  const guests = [await newLord('Guest1'), await newLord('Guest2'), await newLord('Guest3')] as const;
  const walls = { city: host.id, world: 0 };
  const [first] = guests;
  expect(await first.ask('muralLike', walls)).toEqual({ err: 'mural.err.visit' });
  await first.watch(host.id);
  expect(await first.ask('muralLike', walls)).toEqual({ err: 'mural.err.empty' });
  await host.ask('saveMural', face());
  expect(await first.ask('muralLike', walls)).toEqual({ lk: { me: true, n: 1, wk: 1 } });
  expect(await first.ask('muralLike', walls)).toEqual({ err: 'mural.err.liked' });
  expect(await host.ask('fetchMurals', { world: 0 })).toMatchObject({ lk: { me: false, n: 1, wk: 1 } });
  expect(await host.ask('muralTop', { world: 0 })).toMatchObject({
    list: [{ u: host.id, name: 'Host', wk: 1, faces: [{ k: 1, fr: 'wood' }] }],
    id: host.id,
    me: { n: 1, wk: 1 },
  });

  const seenBy = async ({ ask }: Lord): Promise<unknown[]> => (await ask('fetchMurals', walls)).faces as unknown[];
  const complaint = { ...walls, panel: 0, face: 1, reason: 'spam' };
  // A guest who came earlier means the picture that hung there then.
  expect(await first.ask('muralReport', { ...complaint, t: 1 })).toEqual({ err: 'mural.err.gone' });
  expect(await first.ask('muralReport', complaint)).toEqual({ hidden: false });
  expect(await first.ask('muralReport', complaint)).toEqual({ err: 'mural.err.dup' });
  expect([await seenBy(first), await seenBy(guests[1])].map(({ length }) => length)).toEqual([0, 1]);
  await guests[1].ask('muralReport', complaint);
  // Accounts that were made a moment ago take it down for nobody else, and whoever has blocked its lord doesn't see it.
  expect(await guests[2].ask('muralReport', complaint)).toEqual({ hidden: false });
  const judge = await newLord('Judge');
  await settleIn(judge);
  for (const on of [true, false]) {
    expect(await judge.ask('blockUser', { user: host.id, on })).toEqual({});
    expect(await seenBy(judge)).toHaveLength(on ? 0 : 1);
  }
  for (const guest of guests.slice(1)) await settleIn(guest);
  expect(await judge.ask('muralReport', complaint)).toEqual({ hidden: true });
  expect(await seenBy(host)).toMatchObject([{ k: 1, hide: 1 }]);
  // Whoever runs the server has the last word over those who have spoken.
  await game.play.obey(['show', 'Host', '0.1'], '');
  expect(await judge.ask('muralReport', complaint)).toEqual({ err: 'mural.err.dup' });
  expect(await seenBy(judge)).toHaveLength(1);
  const late = await newLord('Late');
  await settleIn(late);
  expect(await late.ask('muralReport', complaint)).toEqual({ hidden: false });
  await game.play.obey(['hide', 'Host', '0.1'], '');
  expect(await seenBy(host)).toMatchObject([{ k: 1, hide: 2 }]);
  // Nor does anybody see the same elsewhere, while the first still hangs there.
  expect(await host.ask('saveMural', face({ panel: 1 }))).toEqual({ hide: 2 });
  await host.ask('saveMural', face({ panel: 1, d: encodeFace(emptyFace()) }));
  game.db.prepare('UPDATE murals SET hide = 1').run();

  expect(await host.ask('saveMural', face({ fr: 'stone' }))).toEqual({ hide: 1 });
  expect(await seenBy(guests[1])).toHaveLength(0);
  await host.ask('saveMural', face({ d: painted(9) }));
  expect(await seenBy(first)).toHaveLength(1);

  // What was taken down doesn't come back by a detour, in another frame or at another place.
  for (const more of [{}, { fr: '' }, { panel: 1 }])
    expect(await host.ask('saveMural', face(more))).toEqual({ hide: 1 });
  expect(await seenBy(first)).toHaveLength(0);
  await host.ask('saveMural', face({ d: painted(9) }));
  game.db.prepare('UPDATE murals SET hide = 2 WHERE d = ?').run(painted(9));
  for (const d of [encodeFace(emptyFace()), painted(9)]) await host.ask('saveMural', face({ d, fr: '' }));
  expect(await seenBy(host)).toMatchObject([{ k: 1, hide: 2 }, { hide: 1 }]);
});
