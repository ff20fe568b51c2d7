import { expect, test } from 'vitest';
import { incomeRates } from '../../core/formulas/income';
import { newCity } from '../../core/state/newcity';
import { minuteTick } from '../../game/step/minute';
import type { Ui } from '../ui';
import { costFigures, figureTile, lastMinuteHtml, lastMinuteK, netIncomeText } from './income';

const minute = (tax: number, upkeep: number, once = 0) => ({ tax, shop: 10, service: once, once, spent: 500, upkeep });

test('the income that a lord reads is the usual minute after upkeep', () => {
  const city = newCity(3);
  city.income = minute(40, 20);
  expect(netIncomeText(city)).toBe('+30');
  city.incomeHist = [minute(100, 30), minute(200, 30, 5000)];
  expect(netIncomeText(city)).toBe('+130');
  // Long ago was a feast; since then the Steward buys what heroes bring.
  city.incomeHist = [minute(9000, 0), ...Array.from({ length: 5 }, () => ({ ...minute(40, 20), dues: 60 }))];
  expect(netIncomeText(city)).toBe('−30');
  // Gold that he had given his heroes for gear comes back for a minute, and wages rise with it as long as that lasts.
  city.incomeHist = [{ ...minute(40, 4000), shop: 900_010, back: 900_000 }];
  expect(netIncomeText(city)).toBe('+25');
  // In the minutes after it they hunt, and buy nothing.
  city.incomeHist = [
    ...Array.from({ length: 5 }, () => minute(400, 20)),
    { ...minute(40, 20), shop: 900_010, back: 900_000 },
    ...Array.from({ length: 5 }, () => ({ ...minute(0, 20), dues: 20 })),
  ];
  expect(netIncomeText(city)).toBe('+166');
  // While they fight a giant nobody earns anything.
  city.worldBoss.active = true;
  expect(netIncomeText(city)).toBe('−15');
});

test('upkeep has one name and one value in both tabs, and what the Steward buys stands beside it', () => {
  const ui = { s: newCity(3), home: newCity(4), watching: null } as unknown as Ui;
  ui.s.incomeHist = Array.from({ length: 5 }, () => ({ ...minute(9000, 40), dues: 25, aid: 5, spent: 65 }));
  const { upkeep, dues } = incomeRates(ui.s);
  for (const html of [
    costFigures(upkeep - dues, dues)
      .map(figureTile)
      .join(''),
    lastMinuteK(ui),
  ]) {
    expect(html).toMatch(/−25<.*Steward, bonuses.*−40<.*Upkeep \+ wages/s);
  }
  expect(lastMinuteHtml(ui)).toMatch(/Spent<\/span><span class="bad">0</);
});

test('upkeep and wages are explained by what that minute has paid, however much the one before it had earned', () => {
  const city = newCity(3);
  city.treasury = 1e6;
  for (const hero of city.heroes) hero.level = 60;
  city.incomeHist = [minute(0, 20), minute(90, 20), minute(0, 20)];
  minuteTick(city, 60);
  const paid = Math.round(city.incomeHist.at(-1)?.upkeep ?? 0);
  const [, build, wages] = /buildings 💰(\d+), wages 💰(\d+)/.exec(lastMinuteHtml({ s: city } as Ui)) ?? [];
  expect(paid).toBeGreaterThan(0);
  expect(Number(build) + Number(wages)).toBe(paid);
});
