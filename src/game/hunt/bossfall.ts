import { randRange } from '../../core/rand';
import { called, said, type Words, words } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { LICH_GOLD_MUL } from '../../core/tables/worldboss';
import { bossCalled, cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { awardRelic } from '../battles/arena';
import { lordOf } from '../defence/lords';
import { tellBlind, towersInReach } from '../defence/raidside';
import { currentWorldBoss, endWorldBoss } from '../defence/worldboss';
import { scaleReward } from '../goals/rewards';
import { bookIncome } from '../town/purse';
import { legendDrop, realmBossDrops } from './drops';

/** What a boss's fall means for the city: fame, news, the next boss, and what he leaves behind. */

export interface Spoils {
  readonly boss: Monster;
  readonly name: Words;
  /** All damage that the boss took. */
  readonly total: number;
  readonly bounty: number;
  /** Doubled in a week of blood. */
  readonly blood: number;
  /** Factor of a world boss's gold. */
  readonly pay: number;
  readonly top: Hero | null;
  /** Those who did more than a tenth of the work. */
  readonly names: string[];
}

/** Whoever did the most damage; the first of equals. */
export function topDealer(boss: Monster, least = Number.NEGATIVE_INFINITY, below = Number.POSITIVE_INFINITY): number {
  let best = Number.NaN;
  let most = Number.NEGATIVE_INFINITY;
  for (const key in boss.dmgBy) {
    const id = Number(key);
    const damage = boss.dmgBy[key] ?? 0;
    if (id < least || id >= below || damage <= most) continue;
    most = damage;
    best = id;
  }
  return best;
}

export function weHurt(city: City, boss: Monster): boolean {
  for (const hero of city.heroes) if ((boss.dmgBy?.[hero.id] ?? 0) > 0) return true;
  return false;
}

function restartBossTimer(city: City, index: number, spread: boolean): void {
  const state = city.zones[index];
  const zone = cityZones(city)[index];
  if (!state || !zone) return;
  state.bossTimer = zone.bossEvery * (spread ? randRange(city, 0.7, 1.3) : 1);
  delete state.help;
  delete state.helpBoss;
}

/** The heroes of another lord were faster; `more` ends the line. */
export function tellNeighbourWon(city: City, monster: Monster, more: Words = ''): void {
  const id = topDealer(monster, Number.NEGATIVE_INFINITY, 0);
  const lord = called(lordOf(Number.isNaN(id) ? 0 : -1 - id));
  pushLog(city, line('sim.log.bossKilledByNeighbor', { boss: bossCalled(city, monster), lord }, more), 'info');
}

export function lostToNeighbour(city: City, boss: Monster): void {
  restartBossTimer(city, boss.zone, true);
  tellNeighbourWon(city, boss);
}

/** Where towers did it, or nobody of them is left, it was the city. */
const victors = (names: readonly string[]): Words => names.join(', ') || said('sim.log.defenders');

/** Names of all who did something and haven't left for good, the best first. */
export function bestNames(city: City, boss: Monster): string[] {
  const dealers = city.heroes.filter((hero) => hero.state !== 'gone' && (boss.dmgBy?.[hero.id] ?? 0) > 0);
  dealers.sort((a, b) => (boss.dmgBy?.[b.id] ?? 0) - (boss.dmgBy?.[a.id] ?? 0));
  return dealers.map((hero) => hero.name);
}

export function raidBossFell(city: City, { boss, name }: Spoils, rewards: Words): void {
  city.fameBonus += 5;
  city.totals.bosses++;
  const names = victors(bestNames(city, boss).slice(0, 3));
  // Whoever still has to beat the one of that name on his own ground must not take this for it.
  const home = cityZones(city).findIndex((zone) => zone.boss === boss.type);
  const zone = cityZones(city)[home];
  const stands = zone !== undefined && !city.zones[home]?.bossKills;
  const more = stands ? words`${rewards} ${said('sim.log.raidBossKin', { zone: called(zone) })}` : rewards;
  pushLog(city, line('sim.log.raidBossDown', { boss: name, names }, more), 'boss');
}

export function moonLordFell(city: City, { name, names }: Spoils): void {
  city.fameBonus += 8;
  city.totals.bosses++;
  pushLog(city, line('sim.log.bossDefeated', { boss: name, names: victors(names.slice(0, 3)) }), 'boss');
}

export function zoneBossFell(city: City, { boss, name, total, bounty, names }: Spoils): void {
  const state = city.zones[boss.zone];
  const zone = cityZones(city)[boss.zone];
  if (!state || !zone) return;
  state.bounty = 0;
  const seeing = state.bossKills === 0 ? towersInReach(city) : [];
  state.bossKills++;
  restartBossTimer(city, boss.zone, isRealm(city));
  city.fameBonus += 5;
  city.totals.bosses++;
  let extra: Words = '';
  if (isRealm(city)) extra = realmBossDrops(city, boss, total);
  else if (zone.front) extra = legendDrop(city, boss, total);
  const news = { boss: name, names: victors(names.slice(0, 3)), bounty };
  pushLog(city, line(bounty > 0 ? 'sim.log.bossDefeatedBounty' : 'sim.log.bossDefeated', news, extra), 'boss');
  tellBlind(city, seeing);
}

/** A world boss brings the treasury at least so many minutes of its income. */
const WORLD_BOSS_MINUTES = 20;

const isLich = ({ worldBoss }: City): boolean => worldBoss.lich?.st === 1;

/** What its fall brings the treasury. */
export function worldBossGold(city: City, { boss, blood, pay }: Pick<Spoils, 'boss' | 'blood' | 'pay'>): number {
  const { gold: minutes = 0 } = scaleReward(city, { gold: WORLD_BOSS_MINUTES });
  return Math.round(Math.max(500 + 60 * boss.level, minutes) * pay * (isLich(city) ? LICH_GOLD_MUL : 1) * blood);
}

export function worldBossFell(city: City, spoils: Spoils): void {
  const { name, names } = spoils;
  const lich = isLich(city);
  const fame = lich ? 30 : 25;
  const gold = worldBossGold(city, spoils);
  city.treasury += gold;
  bookIncome(city, gold);
  city.fameBonus += fame;
  city.worldBoss.kills++;
  city.totals.bosses++;
  if (lich) {
    city.daily ??= {};
    city.daily.inv ??= {};
    city.daily.inv.chest = (city.daily.inv.chest ?? 0) + 1;
  }
  const news = { icon: currentWorldBoss(city).icon, boss: name, gold, fame, names: victors(names.slice(0, 4)) };
  pushLog(city, line(lich ? 'sim.log.lichDefeated' : 'sim.log.wbDefeated', news), 'boss');
  awardRelic(city, name);
  endWorldBoss(city, true);
}
