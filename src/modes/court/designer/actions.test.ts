import { expect, test, vi } from 'vitest';
import { newCity } from '../../../core/state/newcity';
import { ENGINE_KINDS } from '../../../core/tables/courtgrid';
import { foundCourt } from '../../../game/court/court';
import { act, refreshInfo } from './actions';
import type { CourtDesigner } from './designer';
import { CourtPlan } from './plan';
import { attackHtml } from './siegetabs';
import { trialHtml } from './trialtab';

/** The window without its page. */
function designer(tab: CourtDesigner['tab'], info: () => Promise<unknown> = async () => null) {
  const city = newCity(42, 1);
  Object.assign(city, { treasury: 1e9, heroes: [] });
  city.plots[0] = { type: 'townhall', level: 8, revenue: 0, builtAt: 0 };
  foundCourt(city);
  if (city.kk) city.kk.ws = 1;
  const [said, exec] = [vi.fn(), vi.fn()];
  const host = { now: () => 0, exec, net: { info }, views: {} };
  const rest = { hush() {}, render() {}, draw() {}, infoAt: Number.NEGATIVE_INFINITY, info: null, say: said };
  const window = { ...rest, tab, host, plan: new CourtPlan(() => city) } as unknown as CourtDesigner;
  return { window, said, exec };
}

test('without a ready hero a tap on a siege engine says why nothing comes of it', () => {
  const { window, said, exec } = designer('team');
  act(window, 'teng', ENGINE_KINDS[0] ?? '');
  expect(said.mock.calls).toEqual([[expect.stringContaining('No ready heroes'), 'err']]);
  expect(exec).not.toHaveBeenCalled();
});

test('whoever has an unsaved layout reads on the grey buttons that it is to be saved first', () => {
  const { window } = designer('trial');
  const { plan } = window;
  const city = plan.city();
  if (!city?.kk) throw new Error('no court');
  expect(trialHtml(window, city, city.kk)).toContain('title="No hero can go');
  plan.edit(city.kk);
  for (const page of [trialHtml, attackHtml]) {
    const html = page(window, city, city.kk);
    expect(html).toContain('title="Save or discard');
    expect(html).not.toContain('title="No hero can go');
  }
});

test('the server is asked once by a window that opens, and again when it had no answer', async () => {
  const info = vi.fn(async () => null);
  const { window } = designer('attack', info);
  refreshInfo(window, true);
  refreshInfo(window);
  expect(info).toHaveBeenCalledTimes(1);
  await Promise.resolve();
  await Promise.resolve();
  refreshInfo(window);
  expect(info).toHaveBeenCalledTimes(2);
});

test('a rival who is found late waits on his page, and takes nobody away from his own court', async () => {
  const { window } = designer('attack');
  const rival = { id: 3 };
  let found = (_: object): void => {};
  Object.assign(window.host.net, { find: () => new Promise((done) => (found = done)) });
  act(window, 'find', '');
  window.tab = 'edit';
  found(rival);
  await vi.waitFor(() => expect(window.found).toBe(rival));
  expect([window.tab, window.busy]).toEqual(['edit', false]);
});
