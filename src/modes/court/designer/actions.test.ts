/*
 * Presses the designer's buttons through act and refreshInfo, and reads the pages of the trial and
 * attack tabs as text. Each test gets a real city with a founded court and a real plan, while the
 * window is a plain object whose say and exec are mocks. As exec changes nothing, a test writes
 * into city.kk by hand whatever an accepted order would have left there.
 */
import { expect, test, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../../core/spans';
import { newHero } from '../../../core/state/hero';
import { newCity } from '../../../core/state/newcity';
import { ENGINE_KINDS } from '../../../core/tables/courtgrid';
import { foundCourt } from '../../../game/court/court';
import { courtTeam } from '../../../game/court/courtarmy';
import { act, refreshInfo } from './actions';
import type { CourtDesigner } from './designer';
import { CourtPlan } from './plan';
import { attackHtml } from './siegetabs';
import { trialHtml } from './trialtab';

/** The window without its page. */
function designer(tab: CourtDesigner['tab'], info: () => Promise<unknown> = async () => null) {
  const city = newCity(42, 1);
  // No heroes to begin with: each test adds the ones that it needs.
  Object.assign(city, { treasury: 1e9, heroes: [] });
  city.plots[0] = { type: 'townhall', level: 8, revenue: 0, builtAt: 0 };
  foundCourt(city);
  // With a workshop level the press on an engine gets past the check for free slots and reaches
  // the one for heroes.
  if (city.kk) city.kk.ws = 1;
  const [said, exec] = [vi.fn(), vi.fn()];
  const host = { now: () => 0, exec, net: { info }, views: {} };
  // With infoAt at minus infinity, the first refresh of a tab that shows server data counts as
  // overdue.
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

test('a squad takes as many as the largest castle can send, and whoever adds one more reads why not', () => {
  const { window, said, exec } = designer('team');
  const city = window.plan.city();
  if (!city?.kk) throw new Error('no court');
  for (let i = 0; i < 13; i++) city.heroes.push(newHero(city, 100, 'warrior', 'loyal'));
  // Thirteen heroes give one to add and twelve others.
  const [one = 0, ...others] = city.heroes.map(({ id }) => id);
  // One of them has left the city since he was chosen.
  city.kk.tm = { h: [999, ...others.slice(1)], w: [], e: [] };
  // The list holds twelve ids, but 999 is no hero of this city. Eleven remain, so the twelfth is
  // let in and the order goes out.
  act(window, 'tadd', String(one));
  expect(exec).toHaveBeenCalledTimes(1);
  // Now all twelve are at home. The count of orders stays at one, because the refusal comes before
  // exec.
  city.kk.tm.h = others;
  act(window, 'tadd', String(one));
  expect(exec).toHaveBeenCalledTimes(1);
  expect(said).toHaveBeenLastCalledWith('No slots left', 'err');
});

test('whoever has an unsaved layout reads on the grey buttons that it is to be saved first', () => {
  const { window } = designer('trial');
  const { plan } = window;
  const city = plan.city();
  if (!city?.kk) throw new Error('no court');
  expect(trialHtml(window, city, city.kk)).toContain('title="No hero can go');
  // Opens a draft, which from here on outranks the lack of heroes as the reason given.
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
  // The call before has just set infoAt, so this one falls within the 30 seconds and asks nothing.
  refreshInfo(window);
  expect(info).toHaveBeenCalledTimes(1);
  // Lets the handler of the answer run. It finds null and puts infoAt back to minus infinity, so
  // the next call asks at once.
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
  // The search runs up to its await within this call, so found already holds the resolver when the
  // next lines use it.
  act(window, 'find', '');
  window.tab = 'edit';
  found(rival);
  await vi.waitFor(() => expect(window.found).toBe(rival));
  expect([window.tab, window.busy]).toEqual(['edit', false]);
});

test('the chance to win stays while it is read, and a report that is too old leads to a new one', () => {
  let now = 0;
  const { window } = designer('attack');
  // The clock reads the variable, so a later change of now moves the time for the page too.
  Object.assign(window.host, { now: () => now, shield: () => 2 * HOUR_MS });
  const city = window.plan.city();
  if (!city?.kk) throw new Error('no court');
  const { kk } = city;
  for (let i = 0; i < 20; i++) city.heroes.push(newHero(city, 100 - i, 'warrior', 'loyal'));
  const squad = courtTeam(city, now).map(({ h }) => h.id);
  const foe = { name: 'Bo', lv: 3, r: 1000, bot: false, rev: false, est: { open: 5000, st: 1440 } };
  const found = { id: 1, until: 5 * MINUTE_MS, foe, trial: { odds: 2, fall: 1, squad }, next: 70 };
  Object.assign(window, { found });
  const page = (): string => attackHtml(window, city, kk);
  const odds = 'Chance to win';
  expect(page()).toContain(odds);
  expect(page()).toContain('1,440');
  expect(page()).toContain('Your own shield falls');
  // The chance is that of a star: the gold goes by what the stone has lost.
  expect(page()).not.toContain('Won or lost');
  Object.assign(found.trial, { odds: 0, drained: 0.2 });
  expect(page()).toMatch(/Won or lost, it will probably bring 💰 [1-9]/u);
  const [first = 0] = squad;
  // He is due 20 minutes from now, as the clock still stands at 0.
  city.pvp = { team: [], tac: 'charge', due: { [first]: 20 * MINUTE_MS } };
  expect(page()).toMatch(/to fight for your alliance in 20/);
  // One of them has been wounded, and another one takes his place.
  Object.assign(city.heroes[0] ?? {}, { hurt: HOUR_MS });
  expect(courtTeam(city, now).map(({ h }) => h.id)).not.toEqual(squad);
  expect(page()).toContain(odds);
  const few = city.heroes.slice(1, 4);
  // Three chosen heroes are too far from the squad for which the chance was reckoned.
  kk.tm = { h: few.map(({ id }) => id), w: [], e: [] };
  expect(page()).not.toContain(odds);
  delete kk.tm;
  const all = city.heroes;
  // The same three, this time because the city has no others to choose from.
  city.heroes = few;
  expect(page()).not.toContain(odds);
  city.heroes = all;
  // Exactly the moment in until: the report already counts as too old then.
  now = 5 * MINUTE_MS;
  expect(page()).toContain('too old');
  expect(page()).toContain('data-k="find"');
  expect(page()).not.toContain('data-k="kgo"');
  expect(page()).not.toContain('💰70');
});
