import { hasSpaceTech } from '../../core/formulas/cityrules';
import { variantLevel } from '../../core/formulas/formulas';
import { noGold, payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { guardPost } from '../../core/map/layout';
import { randRange } from '../../core/rand';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import {
  FLEET_DMG_MUL,
  FLEET_RANGE_MUL,
  GUARD_HIRE_TIME,
  GUARD_RANGE,
  GUARD_SHOT_CD,
  GUARD_SHOT_DMG,
  GUEST_STAY,
  GUEST_TREASURY_SHARE,
  guardCount,
  guardHireCost,
  guestCap,
  guestInterval,
  guestSpend,
  VAR_TAVERN_BONUS,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { hordeCount } from '../defence/defence';
import { guardsActive } from '../defence/guardinfo';
import { nearestAttacker } from '../defence/walltowers';
import { killMonster } from '../hunt/loot';
import { pushEvent } from '../step/events';
import { stepCache } from '../step/stepcache';
import { addIncome } from './purse';

/** Strangers in the New Realm's city: guests of the Caravanserai, and soldiers hired for a while. */

// Guests

export function guestArrivals(city: City, dt: number): void {
  const level = buildingLevel(city, 'motel');
  if (level === 0) {
    if (city.guests?.list.length) city.guests.list = [];
    return;
  }
  city.guests ??= { list: [], timer: 20, next: 1, total: 0, spent: 0 };
  const { guests, time } = city;
  // The list is sorted by departure.
  const first = guests.list[0];
  if (first && first.end <= time) guests.list = guests.list.filter((guest) => guest.end > time);
  if (city.wall?.shut) return;
  guests.timer -= dt;
  if (guests.timer > 0) return;
  guests.timer = guestInterval(level) * randRange(city, 0.6, 1.4);
  if (guests.list.length >= guestCap(level)) return;
  const end = time + randRange(city, ...GUEST_STAY);
  const later = guests.list.findIndex((guest) => guest.end > end);
  guests.list.splice(later < 0 ? guests.list.length : later, 0, { id: guests.next++, end });
  guests.total++;
}

/** Where guests leave what they don't pay at the Caravanserai. */
const GUEST_SHOPS = ['market', 'tavern', 'alchemist', 'blacksmith', 'armorer', 'epic'] as const;
const COAST_SPENDING = 1.1;

/** What the guests spend in a minute. */
export const guestsPay = (city: City): number =>
  (city.guests?.list.length ?? 0) *
  guestSpend(buildingLevel(city, 'motel')) *
  (1 + VAR_TAVERN_BONUS * variantLevel(city, 'tavern')) *
  (city.site?.spot === 'coast' ? COAST_SPENDING : 1);

/** Once a minute. */
export function guestSpending(city: City): void {
  const motel = plotOfKind(city, 'motel');
  if (!city.guests || buildingLevel(city, 'motel') === 0) return;
  const spend = guestsPay(city);
  addIncome(city, spend * GUEST_TREASURY_SHARE, motel, 'service');
  const rest = spend * (1 - GUEST_TREASURY_SHARE);
  const shops = GUEST_SHOPS.filter((kind) => buildingLevel(city, kind) > 0);
  for (const kind of shops) {
    addIncome(city, rest / shops.length, plotOfKind(city, kind), kind === 'tavern' ? 'service' : 'shop');
  }
  if (shops.length === 0) addIncome(city, rest, motel, 'service');
  city.guests.spent += Math.round(spend);
}

// The guard company

/** Why no guard company can be hired now. */
export function guardHireBlock(city: City): string | undefined {
  const level = buildingLevel(city, 'merc');
  if (level === 0) return t('game.err.needMerc');
  if (guardsActive(city)) return t('game.err.guardOn');
  const cost = guardHireCost(level);
  return city.treasury < cost ? noGold(cost) : undefined;
}

export function hireGuard(city: City): string | undefined {
  const block = guardHireBlock(city);
  if (block) return block;
  const level = buildingLevel(city, 'merc');
  const gold = guardHireCost(level);
  const n = guardCount(level);
  payGold(city, gold);
  city.guard = { end: city.time + GUARD_HIRE_TIME, n, cd: 0, kills: 0 };
  const drones = hasSpaceTech(city, 'drone');
  if (drones) city.guard.d = true;
  pushLog(
    city,
    line(drones ? 'uzay.log.droneHired' : 'sim.log.guardHired', { n, min: GUARD_HIRE_TIME / 60, gold }),
    'good',
  );
}

function guardVolley(city: City, guard: NonNullable<City['guard']>): void {
  const range = GUARD_RANGE * (guard.d ? FLEET_RANGE_MUL : 1);
  const share = GUARD_SHOT_DMG * (guard.d ? FLEET_DMG_MUL : 1);
  for (let i = 0; i < guard.n; i++) {
    const [x, z] = guardPost(i, guard.n);
    const foe = nearestAttacker(city, x, z, range);
    if (!foe) continue;
    const amount = foe.maxHp * share;
    foe.hp -= amount;
    pushEvent({ t: 'guard', i, x, z, tx: foe.x, tz: foe.z });
    pushEvent({ t: 'hit', x: foe.x, z: foe.z, y: 1.2, amount: Math.round(amount), crit: false, onHero: false });
    if (foe.hp > 0) continue;
    guard.kills++;
    killMonster(city, foe);
  }
}

export function guardTick(city: City, dt: number): void {
  const { guard } = city;
  if (!guard) return;
  if (guard.end <= city.time) {
    pushLog(city, line('sim.log.guardEnd', { kills: guard.kills }), 'info');
    delete city.guard;
    return;
  }
  if (stepCache.wallFoes === 0 && hordeCount === 0) return;
  guard.cd -= dt;
  if (guard.cd > 0) return;
  guard.cd += GUARD_SHOT_CD;
  guardVolley(city, guard);
}
