/*
 * Builds the raiders of one wave, fights them against a realm city and books the outcome in that
 * city. Control enters at blackRaidFight, which checks the wave against city.rnight, gathers
 * heroes, helpers and the watch, and runs a seeded two-team battle. Gold is taken only when the
 * raiders win. The record in city.rnight makes the waves of one week run in rising order and ends
 * the night after a loss. blackRaidHurt serves the other side, the city whose heroes were lent out
 * as helpers.
 */
import { cityMods } from '../../core/formulas/citymods';
import { wallRaidDefense } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { sum } from '../../core/math';
import { mulberry32 } from '../../core/rand';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { RNIGHT_STEAL_SHARE, RNIGHT_WAVES, rnightWaveMul, rnightWaveSize } from '../../core/tables/raidnight';
import { bastionTheftGuard } from '../../core/tables/tuning';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { eachDamage } from '../battles/replay';
import { heroBattleSnapshot, strengthened } from '../battles/snapshot';
import { twoTeamBattle } from '../battles/twoteam';
import { guards, towerAttack, towerCrew, towerHealth, watchCount, watchStats } from '../defence/watch';
import { pushEvent } from '../step/events';
import { towerSign } from './foes';
import { isLiving, namesOf, wound } from './march';
import { HURT_WORDS } from './war';

/** A wave of the Black Raid Night meets the city. Every device fights it out alike. */

const RAIDER_CLASSES = ['warrior', 'ranger', 'mage', 'berserker', 'rogue'] as const;
/** Part of the last wave's strength that its leader has alone. */
const LEADER_SHARE = 0.4;
const GUARDS_MUL = 1.5;

/** The attack of one blow that makes that much damage in a second. */
function blowOf(cls: string, dps: number): number {
  const { cd = 1, crit = 0 } = CLASS_BY_ID[cls] ?? {};
  // A longer cooldown needs a harder blow, and a higher crit a softer one. With cd 1 and crit 0,
  // 60 damage a second gives a blow of 100.
  return (dps * cd) / (0.6 * (1 + crit));
}

export function blackRaidWave(wave: number, hp: number, atk: number, level: number): Fighter[] {
  const strength = rnightWaveMul(wave);
  // The floors of 100 and 10 apply before the wave's multiplier, so a very weak city still meets
  // raiders of some strength.
  const health = Math.max(100, hp) * strength;
  const attack = Math.max(10, atk) * strength;
  const last = wave === RNIGHT_WAVES;
  // The wave's size includes the leader, so the last wave makes one common raider fewer and the
  // total stays the same.
  const count = rnightWaveSize(wave) - (last ? 1 : 0);
  // If the last wave has 14 raiders, the leader holds 0.4 of the strength and the other 13 split
  // 0.6, about 0.046 each.
  const share = (last ? 1 - LEADER_SHARE : 1) / count;
  const raiders = Array.from({ length: count }, (_, i): Fighter => {
    // The class comes from wave and place alone, with no dice. Wave 1 starts at index 7 % 5 = 2, a
    // mage, then berserker, rogue, warrior and ranger.
    const cls = RAIDER_CLASSES[(wave * 7 + i) % RAIDER_CLASSES.length] ?? 'warrior';
    return {
      name: t('rnight.raider', { n: i + 1 }),
      cls,
      level,
      hp: Math.max(1, Math.round(health * share)),
      atk: blowOf(cls, attack * share),
      cd: CLASS_BY_ID[cls]?.cd ?? 1,
    };
  });
  if (!last) return raiders;
  const bey: Fighter = {
    name: t('rnight.boss'),
    cls: 'warrior',
    level: level + 5,
    hp: Math.max(1, Math.round(health * LEADER_SHARE)),
    atk: blowOf('warrior', attack * LEADER_SHARE) / 2,
    cd: CLASS_BY_ID['warrior']?.cd ?? 1,
    cleave: 2,
  };
  return [bey, ...raiders];
}

interface BlackRaid {
  wave: number;
  hp: number;
  atk: number;
  level: number;
  seed: number;
  helpers: readonly Fighter[];
  bonus: number;
  /** Heroes whose wounds last longer than this stay in bed. */
  hurt: number;
  week: string;
}

export interface BlackRaidResult {
  /** 1 when the wave was held. */
  h: 0 | 1;
  /** Damage of the city's own people, and of each of its reinforcements. */
  o: number;
  /**
   * In the order of the helpers handed in, as are the places in d.
   */
  hd: number[];
  /** Reinforcements who fell, by their place, and how many of the city's heroes did. */
  d: number[];
  x: number;
  /** Raiders that came, and the gold they took. */
  n: number;
  g: number;
}

/**
 * A hero without a wound counts as 0 and so passes any limit from 0 up; a wound that ends exactly
 * at the limit passes too.
 */
const standsReady = (hero: Hero, limit: number): boolean =>
  isLiving(hero) &&
  hero.state !== 'away' &&
  hero.raid === undefined &&
  hero.mis === undefined &&
  !hero.dig &&
  (hero.hurt ?? 0) <= limit;

function watchOf(city: City): Fighter[] {
  const watch = watchStats(city);
  const towers = city.plots.filter(({ type, level }) => type === 'tower' && level > 0);
  return [
    ...guards(GUARDS_MUL * watchCount(hallLevel(city)), watch),
    ...towers.map(({ level }, i) => {
      // Towers are numbered among those that stand, not by plot, so an unbuilt one leaves no gap.
      const name = towerSign('tower', i + 1);
      return towerCrew(name, watch.level, watch.hp * towerHealth(level), watch.atk * towerAttack(level));
    }),
  ];
}

/** Each raider who is left helps himself, one after another. */
function plunder(city: City, raiders: number): number {
  // A guard above 1 is cut off here, so the share can't turn negative.
  const share =
    RNIGHT_STEAL_SHARE * cityMods(city).steal * Math.max(0, 1 - bastionTheftGuard(buildingLevel(city, 'bastion')));
  let gold = 0;
  for (let i = 0; i < raiders; i++) {
    // The share is of what is left, not of the first sum. With 1,000 gold and a share of 0.01 the
    // first takes 10, the second rounds 9.9 to 10, and 980 remain. Once the share rounds to 0, the
    // rest stays.
    const take = Math.max(0, Math.min(city.treasury, Math.round(city.treasury * share)));
    city.treasury -= take;
    gold += take;
  }
  return gold;
}

function tell(city: City, k: number, held: boolean, gold: number): void {
  const news = { k, n: RNIGHT_WAVES };
  if (!held) pushLog(city, line('rnight.log.fell', { ...news, gold }), 'bad');
  else pushLog(city, line(k === RNIGHT_WAVES ? 'rnight.log.boss' : 'rnight.log.held', news), 'good');
  pushEvent({ t: 'rnight', wave: k, held });
}

/** Gives nothing when the wave was fought already, or an earlier one broke through. */
export function blackRaidFight(city: City, raid: BlackRaid): BlackRaidResult | string | null {
  const { wave, week, helpers } = raid;
  // Written as a negated range so that NaN is refused as well.
  if (!isRealm(city) || !(wave >= 1 && wave <= RNIGHT_WAVES) || !week) return t('net.cmd.bad');
  const night = city.rnight;
  // A record of another week doesn't count, so a new week starts afresh. Within a week waves may
  // be skipped, but not repeated or fought after a loss.
  if (night?.wk === week && (wave <= night.w || night.f > 0)) return null;

  // Heroes come first among the defenders, then helpers, then the watch. The slices and places
  // below rely on this order.
  const heroes = city.heroes.filter((hero) => standsReady(hero, raid.hurt));
  const defenders = [
    ...heroes.map((hero) => heroBattleSnapshot(city, hero)),
    ...helpers.map((fighter) => ({ ...fighter, hp: fighter.max ?? fighter.hp })),
    ...watchOf(city),
  ];
  // The cap of 0.5 holds for raid.bonus alone; wall and city defence come on top. A bonus of 0.8
  // with 0.2 from the wall gives 0.7. The floor of -0.5 is for the whole sum.
  const bonus = Math.max(-0.5, Math.min(0.5, raid.bonus) + wallRaidDefense(city) + cityMods(city).def);
  const raiders = blackRaidWave(wave, raid.hp, raid.atk, raid.level);
  const fight = twoTeamBattle(mulberry32(raid.seed), raiders, strengthened(defenders, bonus));
  // The raiders are side 0, so won means their win; any other end counts as held.
  const held = !fight.won;

  const damage = defenders.map(() => 0);
  eachDamage(fight.timeline, ({ side, heal }, fighter, amount) => {
    // Healing by defenders is left out, or it would swell their damage.
    if (side === 1 && !heal) damage[fighter] = (damage[fighter] ?? 0) + amount;
  });
  const hd = damage.slice(heroes.length, heroes.length + helpers.length);
  // Places count from the first hero, so a helper's place needs heroes.length added.
  const down = (i: number): boolean => (fight.hp[1][i] ?? 0) <= 0;

  const g = held ? 0 : plunder(city, fight.hp[0].filter((hp) => hp > 0).length);
  // This record is what the check at the top reads next time; f keeps the wave that broke through,
  // or 0. The city's own fallen heroes are only counted in x and get no wound here.
  city.rnight = { wk: week, w: wave, f: held ? 0 : wave, t: city.time };
  tell(city, wave, held, g);
  return {
    h: held ? 1 : 0,
    o: Math.max(0, sum(damage) - sum(hd)),
    hd,
    d: helpers.flatMap((_, i) => (down(heroes.length + i) ? [i] : [])),
    x: heroes.filter((_, i) => down(i)).length,
    n: raiders.length,
    g,
  };
}

/** Our reinforcements fell in another city; they come home wounded. */
export function blackRaidHurt(city: City, raid: number, ids: readonly number[], until: number, foe: string): null {
  // The raid number must match too, so a listed hero who isn't on that raid is left unhurt.
  const hurt = city.heroes.filter((hero) => hero.raid === raid && ids.includes(hero.id) && isLiving(hero));
  for (const hero of hurt) wound(hero, until);
  if (hurt.length) pushLog(city, line('rnight.log.helpHurt', { names: namesOf(hurt), foe, ...HURT_WORDS }), 'info');
  return null;
}
