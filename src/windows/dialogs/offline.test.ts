import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import {
  dispatchCommand,
  type GivenArgs,
  type OrderOutcome,
  type PlayerOrderName,
  packOrder,
} from '../../game/orders/commands';
import { offlineReportDaily } from '../../game/step/awaygold';
import { creditAbsence } from '../../net/ticks';
import { stillUi } from '../testui';
import type { Ui } from '../ui';
import { comeHome, tickRedo } from './offline';

const shown = vi.hoisted(() => [] as string[]);
vi.mock('./frame', () => ({
  openModal: (_: unknown, html: string) => shown.push(html),
  closeModal: ({ pxModal }: Ui) => pxModal?.closed?.(),
}));

test('the second payout comes by itself once its task is done, with no dialog open', () => {
  const city = newCity(3);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const absence = (treasury: number): void => {
    const rest = { tax: 0, sales: 0, kills: 0, bosses: 0, levels: 0, built: 0, missions: 0, missionsOk: 0, items: 0 };
    const cities = [{ world: 0 as const, treasury, ...rest, upN: 0, ups: [] }];
    offlineReportDaily(city, { seconds: 7200, away: 7200, capped: false, cities });
  };
  absence(500);
  dispatchCommand(city, 0, 'dDouble', []);
  absence(300);
  const ui = stillUi(city);
  ui.exec = <N extends PlayerOrderName>(w: 0 | 1, name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(city, w, name, packOrder(name, args[0])) as OrderOutcome<N>;
  const { treasury } = city;
  tickRedo(ui);
  expect(city.treasury).toBe(treasury);
  city.missions.lordDone = 1;
  tickRedo(ui);
  tickRedo(ui);
  expect(city.treasury).toBe(treasury + 300);
});

test('the doubled gold is still on offer after another page, until it is taken or declined', () => {
  const city = newCity(3);
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 2 });
  city.time = 5000;
  city.incomeHist = [{ ...city.income, tax: 500 }];
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const report = creditAbsence(city, 4 * 3600);
  if (!report) throw new Error('no report');
  const ui = stillUi(city);
  ui.modalBox = { classList: { add() {} } } as unknown as HTMLElement;
  ui.modal = { classList: { contains: () => false } } as unknown as HTMLElement;
  const went: string[] = [];
  ui.act = (name) => void went.push(name);
  const offers = (): boolean => {
    shown.length = 0;
    ui.autoQ.shift()?.re();
    return shown[0]?.includes('dDouble') === true;
  };
  comeHome(ui, report);
  expect(offers()).toBe(true);
  for (const page of ['reports', 'kk']) {
    ui.actions.get('awayGo')?.run(page, ui.modalBox);
    expect(offers()).toBe(true);
  }
  expect(went).toEqual(['reports', 'kk']);
  expect(ui.autoQ).toEqual([]);
  ui.actions.get('awayGo')?.run('reports', ui.modalBox);
  comeHome(ui, report);
  expect(ui.autoQ).toHaveLength(1);
  expect(offers()).toBe(true);
  // Whoever is called away from it hasn't declined; who puts it away has.
  ui.pxModal?.closed?.();
  expect(offers()).toBe(true);
  ui.pxModal?.dismissed?.();
  ui.pxModal?.closed?.();
  expect(ui.autoQ).toEqual([]);
  comeHome(ui, report);
  expect(offers()).toBe(true);
  dispatchCommand(city, 0, 'dDouble', [], report);
  ui.actions.get('awayGo')?.run('reports', ui.modalBox);
  expect(ui.autoQ).toEqual([]);
});
