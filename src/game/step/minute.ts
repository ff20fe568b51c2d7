/*
 * Settles a city's accounts each time its minute timer runs out. Upkeep and interest are booked
 * into the running income record first; then that record is completed, added to the history and
 * replaced by an empty one. A payment moved below that point would land in the next minute.
 */
import { updateCollection } from '../../core/formulas/collection';
import { serviceIncomeRef } from '../../core/formulas/formulas';
import {
  earnedIn,
  HISTORY_MINUTES,
  noteGreat,
  noteTakings,
  noteUsual,
  payGold,
  steadyIncome,
} from '../../core/formulas/income';
import { MINUTE_S } from '../../core/spans';
import { cityChanged, plotOfKind } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { heroWage } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { noteDoneQuests } from '../goals/daily';
import { casinoRefresh } from '../town/casino';
import { cityUpkeep } from '../town/economy';
import { guestSpending } from '../town/guests';
import { innDepartures } from '../town/innqueue';
import { addIncome, bankEarns, ownSavings } from '../town/purse';
import { updatePace } from './pace';

/** What falls due once a minute. */

const UNPAID_TIME = 90;

/** Buildings are paid first; what is left then goes round among the heroes. */
function payUpkeep(city: City): void {
  const { build, wages, k } = cityUpkeep(city);
  // With 100 in the treasury, 60 due for buildings and 80 for wages, the buildings get 60, the
  // wages 40, and each hero half his wage. A treasury below zero pays nothing.
  const paidBuild = Math.min(Math.max(0, city.treasury), build);
  const paidWages = Math.min(Math.max(0, city.treasury) - paidBuild, wages);
  payGold(city, paidBuild + paidWages);
  city.income.upkeep += paidBuild + paidWages;
  // Without wages due the share is 1, as 0 / 0 would put NaN into every purse.
  const share = wages === 0 ? 1 : paidWages / wages;
  for (const hero of city.heroes) if (hero.state !== 'gone') hero.gold += heroWage(hero.level) * k * share;
  if (share >= 0.999) return;
  // The mark lasts 90 seconds and is renewed every 60, so a row of unpaid minutes is logged once.
  if ((city.unpaidUntil ?? 0) <= city.time) pushLog(city, line('sim.log.salariesUnpaid'), 'bad');
  city.unpaidUntil = city.time + UNPAID_TIME;
}

function payInterest(city: City): void {
  const plot = plotOfKind(city, 'bank');
  if (plot < 0) return;
  addIncome(city, Math.round(bankEarns(city)), plot, 'service');
}

export function minuteTick(city: City, dt: number): void {
  city.minuteTimer -= dt;
  if (city.minuteTimer > 0) return;
  // Adding keeps the overshoot: a timer at -0.02 goes on from 59.98, so minutes don't drift.
  city.minuteTimer += 60;
  payUpkeep(city);
  casinoRefresh(city);
  payInterest(city);
  if (city.guests?.list.length) guestSpending(city);
  innDepartures(city);
  updatePace(city);
  updateCollection(city);
  cityChanged();
  city.income.purses = ownSavings(city);
  city.income.before = steadyIncome(city);
  noteTakings(city, MINUTE_S, earnedIn(city.income));
  city.incomeHist.push(city.income);
  // While the history is short the count is negative, and splice then removes nothing.
  city.incomeHist.splice(0, city.incomeHist.length - HISTORY_MINUTES);
  noteGreat(city, serviceIncomeRef(city), serviceIncomeRef(city, false));
  noteUsual(city);
  // It must be a new object, since the old one now belongs to the history.
  city.income = { tax: 0, shop: 0, service: 0, spent: 0, upkeep: 0 };
  if (city.daily) noteDoneQuests(city);
}
