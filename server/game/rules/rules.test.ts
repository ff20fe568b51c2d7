import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, expect, test, vi } from 'vitest';
import { loadAllTexts } from '../../../src/core/language';
import { HOUR_MS } from '../../../src/core/spans';
import { newCity } from '../../../src/core/state/newcity';
import { isTrap } from '../../../src/core/tables/courtgrid';
import type { City } from '../../../src/core/types/city';
import type { OfflineReport } from '../../../src/core/types/report';
import { courtTerrain } from '../../../src/game/court/court';
import { courtLayout } from '../../../src/game/court/courtgen';
import { dispatchCommand } from '../../../src/game/orders/commands';
import { openCourt } from '../../../src/game/town/testlord';
import { applyChanges } from '../../../src/net/changes';
import { homeNews } from '../../../src/windows/dialogs/homenews';
import { stillUi } from '../../../src/windows/testui';
import { grownCity } from '../../../tools/bench/growncity';
import { openRules } from './rules';

const rules = openRules();
afterAll(() => rules.stop());
const state = new Uint8Array(gzipSync(JSON.stringify(newCity(1))));
const look = { job: 'look', state, at: 0, off: null, commands: [], events: [], question: { about: 'stock' } } as const;

test('a save is read although lords go on asking about cities', async () => {
  const done: string[] = [];
  const saved = rules.askLater('en', () => {
    done.push('save');
    return look;
  });
  // The rules are still loading when the save has waited for longer than any question.
  await new Promise((later) => setTimeout(later, 1100));
  const asked = Array.from({ length: 20 }, () => rules.ask('en', look).then(() => done.push('look')));
  await Promise.all([saved, ...asked]);
  expect(done[0]).toBe('save');
});

test("a further thread that can't start takes no work from the one that does it", async () => {
  await rules.ask('en', look);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubEnv('VANDRITH_THREADS', '/nowhere');
  const asked = Array.from({ length: 2000 }, () => rules.ask('en', look));
  expect((await Promise.all(asked)).every(({ gold }) => gold > 0)).toBe(true);
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test('guests get the city without what foes have to find out, the same way with each save', async () => {
  const root = newCity(1);
  root.realm = newCity(2, 1);
  openCourt(root);
  const { kk } = root.realm;
  if (!kk) throw new Error('no court');
  kk.L = courtLayout('ring', kk.lv, courtTerrain(kk.terr), [], 4);
  kk.P = [kk.L, null, null];
  root.realm.pvp = { team: [1], tac: 'wall' };
  const hidden = ({ realm }: City) => [
    ...(realm?.kk?.L.items ?? []).filter(({ k }) => isTrap(k)),
    ...(realm?.kk?.L.posts ?? []).filter(({ hide }) => hide > 0),
    ...(realm?.kk?.P ?? []).filter(Boolean),
    ...(realm?.pvp?.team ?? []),
  ];
  expect(hidden(root).length).toBeGreaterThan(3);
  const opened = <T>(bytes: Uint8Array | null): T => JSON.parse(gunzipSync(bytes ?? '').toString());
  const frame = { k: 0, who: 'Ada' };
  const state = new Uint8Array(gzipSync(JSON.stringify(root)));
  const woken = await rules.ask('en', {
    job: 'wake',
    state,
    at: 0,
    now: 0,
    ep: 0,
    off: null,
    commands: [],
    events: [],
    frame,
  });
  expect(hidden(opened<City>(woken.state))).toEqual(hidden(root));
  expect(hidden(opened<{ state: City }>(woken.frame).state)).toEqual([]);
  const save = (no: number, shown: Uint8Array | null) => {
    const bytes = new Uint8Array(gzipSync(JSON.stringify({ no, k: 0, at: 0, state: { ...root, treasury: no } })));
    return rules.ask('en', { job: 'read', save: bytes, last: null, relay: 0, shown, sold: [] });
  };
  const first = await save(1, null);
  const second = await save(2, first.forward);
  const seen = opened<{ state: City }>(first.forward).state;
  expect(hidden(seen)).toEqual([]);
  expect(applyChanges(seen, opened<{ changes: unknown }>(second.added).changes)).toEqual({ ...seen, treasury: 2 });
});

test('what a lord orders last before he leaves is no news of his time away', async () => {
  const root = newCity(1);
  Object.assign(root.plots[1] ?? {}, { type: 'inn', level: 2 });
  dispatchCommand(root, 0, '_day', ['2024-01-01', false]);
  Object.assign(root.daily ?? {}, { gain: [5000, 0] });
  const state = new Uint8Array(gzipSync(JSON.stringify(root)));
  const double = { k: 1, w: 0, c: 'dDouble', a: [], time: 1000, pg: 'phone', ev: 0, size: { bytes: 0, lists: 0 } };
  const woken = await rules.ask('en', {
    job: 'wake',
    state,
    at: 0,
    now: HOUR_MS,
    ep: 0,
    off: null,
    commands: [double],
    events: [],
    frame: { k: 0 },
  });
  const city = JSON.parse(gunzipSync(woken.state).toString()) as City;
  const doubled = (text: string): boolean => /doubled.*5,000/.test(text);
  expect(city.log.map(({ msg }) => msg).filter(doubled)).toHaveLength(1);
  const report = JSON.parse(woken.off ?? '') as OfflineReport;
  expect(homeNews(stillUi(city), report).filter(({ text }) => doubled(text))).toEqual([]);
});

test('an order that his page took as he left is done, though the city has a few coins less than it had there', async () => {
  const root = grownCity(8, 1);
  const { bounty = 0 } = root.zones[0] ?? {};
  const order = { k: 1, w: 0, c: 'bounty', time: 0, pg: 'phone', ev: 0, size: { bytes: 0, lists: 0 } };
  const [few, many] = await Promise.all(
    [20, 1_000_000].map(async (short) => {
      const gold = Math.ceil(root.treasury) + short;
      const { state } = await rules.ask('en', {
        job: 'wake',
        state: new Uint8Array(gzipSync(JSON.stringify(root))),
        at: 0,
        now: HOUR_MS,
        ep: 0,
        off: null,
        commands: [{ ...order, a: [0, gold] }],
        events: [],
        frame: { k: 0 },
      });
      const { zones, sync } = JSON.parse(gunzipSync(state).toString()) as City;
      return [(zones[0]?.bounty ?? 0) - bounty === gold, sync?.lost?.length ?? 0];
    }),
  );
  expect([few, many]).toEqual([
    [true, 0],
    [false, 1],
  ]);
});

test('a city is told in the language of its lord', async () => {
  const frame = { k: 0 };
  const wake = { job: 'wake', state: null, at: 0, now: 0, ep: 0, off: null, commands: [], events: [], frame } as const;
  for (const lang of ['en', 'tr'] as const) {
    const { state: founded } = await rules.ask(lang, wake);
    const { log } = JSON.parse(gunzipSync(founded).toString()) as City;
    expect(log[0]?.msg).toBe((await loadAllTexts(lang))['game.state.founded']);
  }
});
