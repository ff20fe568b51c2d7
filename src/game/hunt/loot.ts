import { weekChanges } from '../../core/calendar';
import { countBeast } from '../../core/formulas/collection';
import {
  killGoldCityMul,
  killGoldRef,
  monsterXp,
  projectBonus,
  rootOf,
  variantLevel,
  xpLevelFactor,
  xpToNext,
} from '../../core/formulas/formulas';
import { heroDps } from '../../core/formulas/heropower';
import { dist2 } from '../../core/math';
import { rand, randPick } from '../../core/rand';
import { said, type Words, words } from '../../core/said';
import { buildingLevel, isRealm } from '../../core/state/city';
import { heroNote } from '../../core/state/log';
import { heroClass } from '../../core/tables/classes';
import { buffActive, CHARM_BONUS, GOODS, xpLevel } from '../../core/tables/goods';
import { ARTIFACT_BY_BOSS, artifactChance, LEGEND_ITEMS } from '../../core/tables/materials';
import { MONSTERS } from '../../core/tables/monsters';
import { bloodMoonKill, MOON_LORD } from '../../core/tables/moon';
import { relicBonus } from '../../core/tables/relics';
import {
  aggroGoldMul,
  aggroXpMul,
  bossGoldMul,
  KILL_XP_SHARE_MUL,
  SUPPORT_CREDIT_MUL,
  VAR_MONUMENT_BONUS,
} from '../../core/tables/tuning';
import { wonderBonus } from '../../core/tables/wonders';
import { ALTAR, bossCalled, sharedKind, WALLS } from '../../core/tables/zones';
import type { City, Party } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { currentWorldBoss } from '../defence/worldboss';
import { dropDungeonKey } from '../dungeon/talismans';
import { fieldParty } from '../heroes/auras';
import { gainXp, giveGood, grantXp } from '../heroes/gain';
import { pushEvent } from '../step/events';
import { heroById } from '../step/stepcache';
import { stewardOpen } from '../town/goods';
import { lordGives, WEEKEND_BLESS } from '../town/purse';
import {
  bestNames,
  lostToNeighbour,
  moonLordFell,
  raidBossFell,
  type Spoils,
  topDealer,
  weHurt,
  worldBossFell,
  worldBossGold,
  zoneBossFell,
} from './bossfall';
import { livingHero, luckyHero, offerArtifact, offerLegend } from './drops';
import { rivalBeaten } from './duelend';
import { lairDestroyed } from './lairs';
import { countTensionKill, tensionRewardMul } from './tension';
import { turtleKilled } from './turtle';

/** Every monster that dies pays here: into its hunters' bags, to the city, and in experience. */

export const ELITE_GOLD = 8;
export const ELITE_XP = 6;
/** What the treasury makes of a monster that towers and archers brought down. */
const DEFENCE_SHARE = 0.5;
const PARTY_SHARE_REACH2 = 25 * 25;

const ELITE_GOOD_CHANCE = 0.2;
const BOSS_GOOD_CHANCE = 0.25;
/** For each point of a raid's strength. */
const RAID_GOOD_CHANCE = 0.03;
const RAID_LEGEND_CHANCE = 0.12;
const RAID_XP_SHARE = 0.05;

// Experience

// Finds

const FINDS = GOODS.filter((good) => !good.raw).map((good) => good.id);

const giveRandomGood = (city: City, hero: Hero): void => giveGood(city, hero, randPick(city, FINDS));

/** Now and then a kill turns up one of the goods that belong to the zone. */
function searchPrey(city: City, hero: Hero, zone: number): void {
  if (zone < 0 || !stewardOpen(city)) return;
  const world = isRealm(city) ? 1 : 0;
  for (const good of GOODS) {
    if (good.drop > 0 && good.home[world].includes(zone) && rand(city) < good.drop) giveGood(city, hero, good.id);
  }
}

// What a kill is worth

/** Factors on a world boss's pay. */
export function worldBossReward(city: City, _monster: Monster): { gold: number; xp: number } {
  const altar = wonderBonus(rootOf(city), 'altar');
  return { gold: altar, xp: altar };
}

const isWorldBoss = (monster: Monster): boolean => monster.boss && monster.zone === ALTAR;

/** Tougher kinds pay more, and so do shared grounds in times of tension. */
function killFactor(city: City, monster: Monster): number {
  const tension = monster.sk && monster.wx === undefined ? tensionRewardMul(city, monster.zone, monster.sk) : 1;
  return (MONSTERS[monster.type]?.reward ?? 1) * tension;
}

/** What gold and experience have in common. */
function sharedFactor(city: City, monster: Monster): number {
  const raid = monster.zone === WALLS && monster.type !== 'rival' ? 1 + (city.raid.k ?? 0) : 1;
  return raid * (monster.moon ?? 1) * (monster.wx ?? 1) * killFactor(city, monster);
}

/** Gold that all who bring it down share. */
export function killGold(city: City, monster: Monster): number {
  const realmBoss = monster.boss && monster.zone >= 0 && isRealm(city);
  return (
    killGoldRef(monster.type, monster.level) *
    killGoldCityMul(city) *
    sharedFactor(city, monster) *
    (monster.el ? ELITE_GOLD : 1) *
    (buffActive(city, 'charm') ? 1 + CHARM_BONUS : 1) *
    (1 + VAR_MONUMENT_BONUS * variantLevel(city, 'monument')) *
    (city.bless ? 1 + WEEKEND_BLESS : 1) *
    (1 + relicBonus(city, 'pouch')) *
    (1 + projectBonus(city, 'mint', 'b')) *
    wonderBonus(rootOf(city), 'garden') *
    (1 + relicBonus(city, 'moonseal')) *
    (realmBoss ? bossGoldMul(buildingLevel(city, 'lookout')) : 1) *
    aggroGoldMul(monster.ag, monster.ax) *
    (isWorldBoss(monster) ? worldBossReward(city, monster).gold : 1)
  );
}

/** What bosses pay in a week of blood, beyond their usual gold. */
const bossWeek = (city: City): number => (weekChanges(city, 'bosses') ? 2 : 1);

/** What its lord reads of it: a world boss pays the treasury, too, and that is far more. */
export function lootGold(city: City, monster: Monster): number {
  const blood = monster.boss ? bossWeek(city) : 1;
  return isWorldBoss(monster)
    ? worldBossGold(city, { boss: monster, blood, pay: worldBossReward(city, monster).gold })
    : killGold(city, monster) * blood;
}

function killXp(city: City, monster: Monster): number {
  return (
    monsterXp(monster.type, monster.level) *
    sharedFactor(city, monster) *
    (monster.el ? ELITE_XP : 1) *
    aggroXpMul(monster.ag, monster.ax) *
    (isWorldBoss(monster) ? worldBossReward(city, monster).xp : 1)
  );
}

// Ordinary kills

const classLoot = (hero: Hero): number => heroClass(hero)?.loot ?? 1;

const creditWeight = (city: City, hero: Hero): number =>
  heroDps(city, hero) * (heroClass(hero)?.role ? SUPPORT_CREDIT_MUL : 1);

/** The hero, when he is the killer or a companion who hunts close by. */
function sharer(id: number, killer: Hero, monster: Monster): Hero | null {
  if (id === killer.id) return killer;
  const hero = heroById.get(id);
  if (hero?.state !== 'hunting' || hero.zone !== monster.zone) return null;
  return dist2(hero.x, hero.z, monster.x, monster.z) <= PARTY_SHARE_REACH2 ? hero : null;
}

/** Loot is split evenly, experience by what each is worth to the party. */
function partyKill(city: City, monster: Monster, killer: Hero, party: Party, gold: number, xp: number): void {
  let sharers = 0;
  let weights = 0;
  for (const id of party.ids) {
    const hero = sharer(id, killer, monster);
    if (!hero) continue;
    sharers++;
    weights += creditWeight(city, hero);
  }
  for (const id of party.ids) {
    const hero = sharer(id, killer, monster);
    if (!hero) continue;
    const part = weights > 0 ? creditWeight(city, hero) / weights : 1 / sharers;
    hero.bag += (gold * classLoot(hero)) / sharers;
    hero.tripKills += 1 / sharers;
    grantXp(city, hero, xp * KILL_XP_SHARE_MUL * xpLevelFactor(hero.level, monster.level) * part);
  }
  killer.kills++;
  searchPrey(city, killer, monster.zone);
  party.kills++;
  party.k = (party.k ?? 0) + 1;
  if (!monster.el) return;
  party.elites = (party.elites ?? 0) + 1;
  city.ocak ??= { n: 0, got: 0 };
  city.ocak.n++;
  city.ocak.got++;
  if (stewardOpen(city) && rand(city) < ELITE_GOOD_CHANCE) giveRandomGood(city, killer);
}

function loneKill(city: City, monster: Monster, killer: Hero, gold: number, xp: number): void {
  killer.bag += gold * classLoot(killer);
  killer.kills++;
  searchPrey(city, killer, monster.zone);
  killer.tripKills++;
  grantXp(city, killer, xp * xpLevelFactor(killer.level, monster.level));
  if (monster.zone !== WALLS || monster.type === 'rival' || !stewardOpen(city)) return;
  if (rand(city) < RAID_GOOD_CHANCE * (city.raid.k ?? 0)) giveRandomGood(city, killer);
}

function defenceKill(city: City, gold: number): void {
  const pay = gold * DEFENCE_SHARE;
  city.treasury += pay;
  city.income.service += pay;
  city.totals.service += pay;
}

// Bosses

function praise(city: City, hero: Hero, spoils: Spoils, share: number): void {
  const { boss, name, top } = spoils;
  if (hero === top) {
    const known = hero.story.some((line) => line.p === 2);
    heroNote(city, hero, said('sim.note.topDamage', { boss: name }), known ? undefined : 2);
    pushEvent({ t: 'bark', id: hero.id, k: 'victory' });
  } else if (isWorldBoss(boss) && share > 0.04) {
    heroNote(city, hero, said('sim.note.wbHelped', { icon: currentWorldBoss(city).icon, boss: name }));
  }
}

/** Pays everyone by his part of the damage; gives what is left of the bounty. */
function payDealers(city: City, spoils: Spoils, gold: number, xp: number): number {
  const { boss, total, bounty, blood, names } = spoils;
  const parties = new Set<Party>();
  let left = bounty;
  for (const key in boss.dmgBy) {
    const hero = livingHero(city, Number(key));
    if (!hero) continue;
    const share = (boss.dmgBy[key] ?? 0) / total;
    praise(city, hero, spoils, share);
    hero.bag += gold * blood * share * classLoot(hero);
    const part = Math.min(left, Math.round(bounty * share));
    lordGives(hero, part);
    left -= part;
    const fair = isWorldBoss(boss) ? 1 : xpLevelFactor(hero.level, boss.level);
    grantXp(city, hero, xp * Math.max(0.25, share) * fair);
    hero.bossKills++;
    if (share > 0.1) names.push(hero.name);
    const party = share > 0.02 ? city.parties?.find((one) => one.id === hero.party) : undefined;
    if (party) parties.add(party);
  }
  // In a great crowd nobody does a good part of it.
  if (names.length === 0) names.push(...bestNames(city, boss));
  for (const party of parties) party.bosses++;
  return left;
}

/** What the defenders get for a raid's boss, as a text for the kill's line. */
function raidBossRewards(city: City, boss: Monster, total: number, top: Hero | null): Words {
  let n = 0;
  for (const id in boss.dmgBy) {
    const hero = livingHero(city, Number(id));
    if (!hero) continue;
    gainXp(city, hero, xpToNext(xpLevel(hero.level), isRealm(city)) * RAID_XP_SHARE);
    n++;
  }
  if (top && stewardOpen(city)) giveRandomGood(city, top);
  const artifact = isRealm(city) ? ARTIFACT_BY_BOSS[boss.type] : undefined;
  const chance = isRealm(city) ? (artifact ? 2 * artifactChance(city.raid.zone) : 0) : RAID_LEGEND_CHANCE;
  if (rand(city) < chance && boss.dmgBy) {
    const hero = luckyHero(city, boss, total);
    if (hero && artifact) offerArtifact(city, boss, hero, artifact, city.raid.zone);
    else if (hero) offerLegend(city, boss, hero, randPick(city, LEGEND_ITEMS));
  }
  return n > 0 ? words` ${said('sim.log.raidBossXp', { n, pct: RAID_XP_SHARE * 100 })}` : '';
}

function bossFell(city: City, boss: Monster, gold: number, xp: number): void {
  const state = city.zones[boss.zone];
  const ofZone = state !== undefined && boss.type !== MOON_LORD;
  if (ofZone && sharedKind(city, boss.zone) && !weHurt(city, boss)) {
    lostToNeighbour(city, boss);
    return;
  }
  let total = 0;
  for (const id in boss.dmgBy) total += boss.dmgBy[id] ?? 0;
  const spoils: Spoils = {
    boss,
    name: bossCalled(city, boss),
    total: total || 1,
    bounty: ofZone ? state.bounty : 0,
    blood: bossWeek(city),
    pay: worldBossReward(city, boss).gold,
    top: livingHero(city, topDealer(boss)),
    names: [],
  };
  const left = payDealers(city, spoils, gold, xp);
  if (spoils.bounty > 0) {
    pushEvent({ t: 'coin', x: boss.x, z: boss.z, amount: spoils.bounty, kind: 'bounty' });
    city.treasury += left;
  }
  if (state && spoils.top && stewardOpen(city) && rand(city) < BOSS_GOOD_CHANCE) giveRandomGood(city, spoils.top);
  if (boss.type === MOON_LORD) moonLordFell(city, spoils);
  else if (ofZone) zoneBossFell(city, spoils);
  else if (boss.zone === WALLS) raidBossFell(city, spoils, raidBossRewards(city, boss, spoils.total, spoils.top));
  else if (boss.zone === ALTAR) worldBossFell(city, spoils);
}

// Every kill

function countKill(city: City, monster: Monster, killer: Hero | null, quiet: boolean): void {
  city.totals.kills++;
  if (!quiet) countBeast(city, monster.type);
  const state = city.zones[monster.zone];
  if (state) {
    state.kills++;
    bloodMoonKill(city, monster);
    if (!quiet) countTensionKill(city, monster.zone);
  }
  if (monster.ag === 2 && city.horde?.on) city.horde.on.kills++;
  dropDungeonKey(city, monster, killer, quiet);
}

function ordinaryKill(
  city: City,
  monster: Monster,
  killer: Hero | null,
  gold: number,
  xp: number,
  quiet: boolean,
): void {
  if (monster.type === 'rival') {
    if (monster.zone === WALLS && city.siege) city.siege.kills++;
    if (killer) rivalBeaten(city, monster, killer);
  }
  if (quiet) return;
  const party = killer ? fieldParty(killer) : undefined;
  if (!killer) defenceKill(city, gold);
  else if (party && party.z === monster.zone) partyKill(city, monster, killer, party, gold, xp);
  else loneKill(city, monster, killer, gold, xp);
}

/** Brings a monster's life to its end. `quiet` is a kill by a rival lord's hero, which pays nobody here. */
export function killMonster(city: City, monster: Monster, killer: Hero | null = null, quiet = false): void {
  monster.hp = 0;
  const { type, x, z } = monster;
  pushEvent({ t: 'kill', x, z, type, boss: monster.boss || type === 'lair' || type === 'turtle' });
  countKill(city, monster, killer, quiet);
  const gold = killGold(city, monster);
  const xp = killXp(city, monster);
  if (type === 'lair') lairDestroyed(city, monster, gold, xp);
  else if (type === 'turtle') turtleKilled(city, monster, gold, xp);
  else if (monster.boss && monster.dmgBy) bossFell(city, monster, gold, xp);
  else ordinaryKill(city, monster, killer, gold, xp, quiet);
}
