import { expect, it, vi } from 'vitest';
import { t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { AGE_NODE_BY_ID } from '../../core/tables/ages';
import { skyFrontZone } from '../../game/hunt/tension';
import {
  dispatchCommand,
  type GivenArgs,
  type OrderOutcome,
  type PlayerOrderName,
  packOrder,
} from '../../game/orders/commands';
import { creditAbsence } from '../../net/ticks';
import { buttonOf } from '../action';
import { comeHome } from '../dialogs/offline';
import { stillUi } from '../testui';
import type { Ui } from '../ui';
import { ManageTab } from './manage';
import { wondersHtml } from './wonders';

vi.mock('../../net/flags', () => ({ ageFlag: () => true }));
const asked = vi.hoisted(() => [] as string[]);
vi.mock('../dialogs/frame', () => ({ openModal: (_: unknown, html: string) => asked.push(html), closeModal() {} }));

it('a gift of the Age tree is asked for with its price before its points are spent', () => {
  const home = Object.assign(newCity(3), { agePts: 50 });
  const order = <N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(home, 0, name, packOrder(name, ...args));
  const { actions } = new ManageTab({ home, s: home, order } as unknown as Ui);
  const press = (name: string): void => buttonOf(actions[name] ?? (() => {})).run('gold', {} as Element);
  press('ageNode');
  expect(home.agePts).toBe(50);
  const cost = AGE_NODE_BY_ID['gold']?.cost[0] ?? 0;
  expect(asked[0]).toContain(t('age.tree.ask', { cost, have: 50 }));
  expect(asked[0]).toMatch(/data-act="ageBuy" data-v="gold" data-sure/);
  press('ageBuy');
  expect(home).toMatchObject({ ageTree: { gold: 1 }, agePts: 50 - cost });
});

it('a New Age that waited for heroes asks in a calm moment of a later visit, and begins once he means it', () => {
  const home = newCity(3);
  const realm = newCity(4, 1);
  home.realm = realm;
  Object.assign(realm.zones[skyFrontZone(realm)] ?? {}, { bossKills: 1 });
  const [hero] = home.heroes;
  if (hero) hero.mis = 1;
  dispatchCommand(home, 0, 'ageWait', [true, true]);
  const ui = Object.assign(stillUi(home), { modalBox: { classList: { add() {} } } });
  ui.exec = (w, name, ...args) => dispatchCommand(home, w, name, packOrder(name, ...args)) as OrderOutcome<typeof name>;
  const began = vi.fn();
  ui.onAge = began;
  const tab = new ManageTab(ui);
  tab.update(1);
  expect(began).not.toHaveBeenCalled();
  if (hero) hero.mis = undefined;
  ui.atPeace = () => false;
  tab.update(1);
  expect(began).not.toHaveBeenCalled();
  ui.atPeace = () => true;
  // Away meanwhile: no report of the old age comes between.
  Object.assign(home.plots[1] ?? {}, { type: 'inn', level: 2 });
  comeHome(ui, creditAbsence(home, 3600));
  expect(ui.desk.list).toEqual([]);
  tab.update(1);
  for (const step of ui.queued.splice(0)) step();
  expect([began.mock.calls.length, asked.at(-1)]).toEqual([0, expect.stringMatching(/"ageStop".*"ageGo"/)]);
  // By its cross he says "not yet", and isn't asked again until he calls it anew.
  ui.pxModal?.dismissed?.();
  const times = asked.length;
  tab.update(60);
  expect([home.dusk, asked.length]).toEqual([undefined, times]);
  dispatchCommand(home, 0, 'ageWait', [true, true]);
  buttonOf(tab.actions['ageGo'] ?? (() => {})).run('', {} as Element);
  expect(began).toHaveBeenCalledOnce();
  // He has called it in this visit.
  tab.update(60);
  expect(began).toHaveBeenCalledTimes(2);
  dispatchCommand(home, 0, 'ageWait', [false, true]);
  tab.update(60);
  expect(began).toHaveBeenCalledTimes(2);
});

it('the wonders of an earlier Age are seen before the new city may build any', () => {
  const home = Object.assign(newCity(3), { treasury: 1e9 });
  const closed = wondersHtml(home, home);
  expect(closed).not.toContain('data-act="wonder"');
  home.wonders = { colossus: 2 };
  const panel = wondersHtml(home, home);
  expect(panel).toContain(closed);
  expect(panel).toContain('★★☆☆☆');
  // What one costs in a young city is no price to reckon with.
  expect(panel).not.toContain('💰');
  const cards = [...panel.matchAll(/<button[^>]*data-act="wonder"[^>]*>/g)].map(([tag]) => tag);
  expect(cards.filter((tag) => !tag.includes(' disabled'))).toEqual([]);
  expect(cards).toHaveLength(5);
});
