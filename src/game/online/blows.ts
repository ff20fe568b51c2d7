import { weekChanges } from '../../core/calendar';
import { steadyIncome } from '../../core/formulas/income';
import { mapBoss } from '../../core/map/land';
import { mulberry32 } from '../../core/rand';
import { HOUR_MS } from '../../core/spans';
import { heroMaxHp } from '../../core/state/hero';
import { MAP_BOSS_RANK_SHARES, MAP_BOSS_SHARE } from '../../core/tables/mapboss';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import { fieldPower } from '../battles/resolve';
import { DAMAGE_SCALE, twoTeamBattle } from '../battles/twoteam';

/** What a party usually does to a beast that outlives a fight: its lord reads the same wherever he is told of it. */

export interface Blow {
  /** So many of the party usually fall. */
  readonly fall: number;
  readonly deals: number;
  /** The beast falls in every fight that was tried, and would with a little more health. */
  readonly fells: boolean;
}

/** The beast as its foes meet it. */
export const asFoe = (hp: number, atk: number, stroke: Pick<Fighter, 'cd' | 'cleave'>): Fighter => ({
  name: '',
  cls: 'warrior',
  level: 1,
  mon: 'wb',
  hp,
  atk,
  ...stroke,
});

const FIGHTS = 5;
/** The same party deals a tenth more in one fight than in another. */
const SPARE = 1.1;

export function usualBlow(party: readonly Fighter[], foe: Fighter): Blow {
  const hardy = { ...foe, hp: SPARE * foe.hp };
  let [fall, deals, fells] = [0, 0, true];
  for (let seed = 1; seed <= FIGHTS; seed++) {
    const { hp } = twoTeamBattle(mulberry32(seed), party, [hardy]);
    const left = Math.max(0, hp[1][0] ?? 0);
    fall += hp[0].filter((health) => health <= 0).length;
    deals += Math.min(foe.hp, hardy.hp - left);
    if (left > 0) fells = false;
  }
  return { fall: Math.round(fall / FIGHTS), deals: deals / FIGHTS, fells };
}

/** From this part of its health on nobody can tell whether it falls. */
const CLOSE = 0.85;
export const mayFall = ({ deals, fells }: Blow, hp: number): boolean => !fells && deals >= CLOSE * hp;

/** Whoever fights alone fights on unweakened until he falls: he is a match for so many times his own power. */
const ALONE = 1.25;

/** The power of a boss that comes for a city, beside that of raiders: it strikes several at once, but takes nobody more than he has. */
export function bossPower(boss: Fighter, city: City): number {
  const health = city.heroes.reduce((sum, hero) => sum + heroMaxHp(city, hero), 0) / Math.max(1, city.heroes.length);
  const atk = Math.min(boss.atk, health / DAMAGE_SCALE);
  return Math.round(ALONE * Math.sqrt(boss.cleave ?? 1) * fieldPower([{ ...boss, atk }]));
}

/** What a boss of the map has of its health after so many ms: it grows back between two fights. */
export const healedBy = (tier: number, hp: number, max: number, ms: number): number =>
  Math.min(max, hp + (max * mapBoss(tier).regen * ms) / HOUR_MS);

/**
 * Minutes of income that so much damage to a boss of the map is worth, `max` being its full health. Whoever takes all of that
 * from it gets the whole sum, in parts; from the greatest ones nobody gets more than a part of it.
 */
export function blowMinutes(tier: number, damage: number, max: number, earlier = 0): number {
  const { hitMins, cap = hitMins } = mapBoss(tier);
  const minutes = (dealt: number): number => Math.min(cap, (hitMins * dealt) / max);
  return minutes(earlier + damage) - minutes(earlier);
}

/** Gold of a boss, for blows or for its fall: `loot` is what the alliance's hearth adds. */
export const bossGold = (minutes: number, income: number, loot = 0): number =>
  Math.round(minutes * income * (1 + loot));

/** One attacker's part of the prize, for the first ones more than the whole; places count from 0. */
export const prizePart = (place: number, dealt: number, total: number, players: number): number =>
  ((1 - MAP_BOSS_SHARE) * dealt) / Math.max(1, total) + MAP_BOSS_SHARE / players + (MAP_BOSS_RANK_SHARES[place] ?? 0);

/** In a week of blood the prize for a fall on the map is doubled. */
export const prizeMul = (city: City): number => (weekChanges(city, 'bosses') ? 2 : 1);

/** A boss of the map, with the damage that all have dealt to it, and its lord. */
interface Wounded {
  readonly tier: number;
  readonly mine: number;
  readonly total: number;
  readonly players: number;
  readonly top?: readonly { readonly dmg: number }[];
}

/** Minutes of income that its fall brings a lord who takes the health that it has left. */
function fallMinutes(city: City, { tier, mine, total, players, top = [] }: Wounded, hp: number): number {
  const dealt = mine + hp;
  const place = top.filter(({ dmg }) => dmg > dealt).length;
  const part = prizePart(place, dealt, total + hp, players + (mine > 0 ? 0 : 1));
  return mapBoss(tier).killMins * Math.min(1, part) * prizeMul(city);
}

interface Prey extends Wounded {
  readonly max: number;
  readonly loot?: number;
}

/** Gold that a squad's fight with a boss of the map is worth. */
interface FightGold {
  readonly blows: number;
  /** For its fall, where that is sure. */
  readonly prize: number;
  /** The same where nobody can tell whether it falls. */
  readonly more: number;
}

/** `hp`: what it has as the first squad arrives; `left`: what those before this one have left of it. */
export function fightGold(city: City, boss: Prey, hp: number, left: number, blow: Blow): FightGold {
  const { tier, max, mine, loot } = boss;
  const paid = (minutes: number): number => bossGold(minutes, steadyIncome(city), loot);
  const fall = left > 1 ? paid(fallMinutes(city, boss, hp)) : 0;
  return {
    blows: paid(blowMinutes(tier, blow.deals, max, mine + hp - left)),
    prize: blow.fells ? fall : 0,
    more: mayFall(blow, left) ? fall : 0,
  };
}
