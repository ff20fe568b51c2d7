import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { PvpPush, PvpState } from '../../net/records/pvp';
import { PvpPanel } from '../../windows/pvp/panel';
import type { Shell } from '../context';
import { pvpBattles } from './pvp';

const film = vi.hoisted(() => ({ come: (_fight?: object): void => {} }));
vi.mock('../../net/api', () => ({
  call: () =>
    new Promise((done) => {
      film.come = (fight = { err: 'net' }) => done(fight);
    }),
}));
vi.mock('../../windows/pvp/log', async (real) => ({ ...(await real<object>()), pvpFightView: () => ({}) }));
vi.mock('./keepwar', () => ({ openKeepWar: vi.fn() }));
vi.mock('../../windows/window', () => ({
  closeWindows: vi.fn(),
  PanelWindow: class {
    readonly el = { addEventListener: vi.fn() };
    readonly render = vi.fn();
  },
}));

test('how an arena fight has ended shows with its film, whatever else the server tells until then', async () => {
  const news = { last: { pvp: { state: { fields: [], fights: [] } as unknown as PvpState } } };
  let hear = (_: { readonly event?: Pick<PvpPush, 'k' | 'id'> }): void => {};
  const listen = (_: string, heard: typeof hear): void => {
    hear = heard;
  };
  const session = { news, listen, serverNow: () => 0 };
  const shell = { watchId: null, session, root: { realm: {} }, ui: { toast: vi.fn() } } as unknown as Shell;
  const door = pvpBattles(shell);
  news.last.pvp.state = { fields: [], fights: [{ canRev: true }] } as unknown as PvpState;
  hear({ event: { k: 'fought', id: 7 } });
  // New foes have been found.
  hear({});
  expect(door?.dot()).toBe(0);
  film.come();
  await vi.waitFor(() => expect(door?.dot()).toBe(1));
});

test('the news of an arena fight waits for its film, also while that is on its way', async () => {
  const fights = { tell: vi.fn(), awaited: (coming: unknown) => coming, films: false };
  const session = { news: { last: {} }, listen: vi.fn(), serverNow: () => 0 };
  const ui = { desk: { list: [] }, windows: {} };
  const door = pvpBattles({ watchId: null, session, ui, fights } as unknown as Shell);
  door?.film('arena', 7);
  const heard = [door?.news];
  film.come({});
  await vi.waitFor(() => expect(fights.tell).toHaveBeenCalledOnce());
  // He has left the dialog for the film.
  for (const films of [true, false, true]) {
    Object.assign(fights, { films });
    heard.push(door?.news);
  }
  // The last one is another battle.
  expect(heard).toEqual(['arena 7', 'arena 7', '', '']);
});

test('a battle for which nobody has signed up is one of his only while he still can', () => {
  const at = 3_600_000;
  const week = { weekly: at, role: 'member', fights: [] };
  const declared = { id: 7, kind: 'war', state: 'open', at: at - 60_000, signed: 0, my: [] };
  const nextAt = (minutes: number, fields: readonly object[]): number[] | undefined => {
    const last = { pvp: { state: { ...week, fields } as unknown as PvpState } };
    const session = { news: { last }, listen: vi.fn(), serverNow: () => at - minutes * 60_000 };
    return pvpBattles({ watchId: null, session, ui: {} } as unknown as Shell)
      ?.fields()
      .map(({ id }) => id);
  };
  expect([nextAt(13, [declared]), nextAt(13, []), nextAt(9, [declared])]).toEqual([[7, 0], [0], []]);
  // Who is attacked has to fight.
  expect(nextAt(9, [{ ...declared, mine: 'b' }])).toEqual([7]);
});

test('Battles opens where its number comes from', () => {
  const tabFor = (fields: readonly object[], fights: readonly object[], war: object | null = null) => {
    const host = { root: { realm: {} }, now: () => 0, war: () => war, info: () => ({ fields, fights }) };
    return new PvpPanel(host as unknown as ConstructorParameters<typeof PvpPanel>[0]).calledTo();
  };
  const [live, revenge] = [{ state: 'live' }, { canRev: true }];
  expect([tabFor([live], [revenge]), tabFor([], [revenge]), tabFor([], [{}])]).toEqual(['field', 'arena', undefined]);
  const rally = { state: 'gather', end: 9, ways: [5] };
  const called = (...rallies: object[]) => tabFor([], [], { me: 1, marches: [], rallies });
  expect([called(rally), called({ ...rally, mine: true }), called({ ...rally, end: 4 })]).toEqual([
    'field',
    undefined,
    undefined,
  ]);
});

test('whoever has sold a hero whom he had named for a battle can name another one', () => {
  const realm = newCity(2, 1);
  realm.heroes = [1, 2].map((id) => ({ ...newHero(realm, 60), id }));
  const fields = [{ id: 7, kind: 'war', state: 'open', my: [1, 99] }];
  const host = { root: { realm }, info: () => ({ fields }) };
  const panel = new PvpPanel(host as unknown as ConstructorParameters<typeof PvpPanel>[0]);
  panel.signFor(7);
  panel.signPick(2);
  // The server takes only those who are there.
  expect(panel.sign?.ids).toEqual([1, 2]);
});

test('allies are asked for heroes where these are needed, and invited where they only may come', () => {
  const said: string[] = [];
  const field = { id: 5, kind: 'hill', hill: 1, mine: 'a', at: 3_600_000, signed: 9 };
  const fields = [
    { ...field, come: { n: 9, k: 1 } },
    { ...field, id: 6, signed: 2, come: { n: 0, out: [{ id: 8, by: 'Eve', n: 2, why: 'hurt' }] } },
  ];
  const host = {
    root: {},
    now: () => 0,
    war: () => null,
    info: () => ({ fields }),
    onChat: (line: string) => said.push(line),
    onWrite: (lord: number, name: string, line: string) => said.push(`${lord} ${name}: ${line}`),
  };
  const panel = new PvpPanel(host as unknown as ConstructorParameters<typeof PvpPanel>[0]);
  for (const { id } of fields) panel.callAllies(id);
  panel.write(6, 8);
  expect(said).toEqual([
    expect.stringMatching(/^Room for/),
    expect.stringMatching(/^We need/),
    expect.stringMatching(/^8 Eve: 2 of your heroes can’t come: Eagle Hill\./),
  ]);
});

test('whoever comes for a battle chooses heroes there, and whoever comes from a hill finds it in the list', () => {
  const session = { news: { last: {} }, listen: vi.fn(), serverNow: () => 0 };
  const door = pvpBattles({ watchId: null, session, ui: {} } as unknown as Shell);
  const went: unknown[] = [];
  for (const step of ['open', 'choose', 'showHill'] as const) {
    vi.spyOn(PvpPanel.prototype, step).mockImplementation((to?: unknown) => void went.push([step, to]));
  }
  door?.open('field:7');
  door?.open('hills:3');
  expect(went).toEqual([
    ['open', 'field'],
    ['choose', 7],
    ['open', 'hills'],
    ['showHill', 3],
  ]);
});
