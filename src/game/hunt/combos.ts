/*
 * Starts joint skills of two heroes and plays them out over time. `tryCombo` finds the partner,
 * checks the fight at the midpoint between the two and has `startCombo` add a run to
 * `city.combos`; `comboStep` later fires its pulses by the clock and drops it when they are spent.
 * The run keeps its centre, zone and damage from the start, so it goes on when the heroes walk
 * off. On the heroes, `cbT` bars another combo until its time comes, and `cbA` holds them still at
 * the beginning.
 */
import { abilityAtk } from '../../core/formulas/heropower';
import { dist2 } from '../../core/math';
import { buildingLevel } from '../../core/state/city';
import { MONSTERS } from '../../core/tables/monsters';
import { COMBO_BY_ID, COMBOS, type Combo, SKILL_DMG_MUL, skillPow } from '../../core/tables/skills';
import type { City, ComboRun } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { creditHelp, SHOWN_HEAL } from '../heroes/auras';
import { giveGuard, giveRage, skillHit } from '../heroes/heroskills';
import { pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { huntersIn, monsterById, monstersIn } from '../step/fieldlists';
import { heroById } from '../step/stepcache';
import { bodyWithin } from './damage';
import { fullHealth } from './odds';

/** What two heroes of matching classes do together when they stand close and the fight asks for it. */

const HURT_SHARE = 0.6;

const openers: ReadonlySet<string> = new Set(COMBOS.flatMap(({ a }) => a));
/** Whether heroes of the class start combos; others only join them. */
export const opensCombos = (cls: string): boolean => openers.has(cls);

const isWithin = (at: { x: number; z: number }, x: number, z: number, r: number): boolean =>
  dist2(at.x, at.z, x, z) <= r * r;
const isLair = (monster: Monster): boolean => monster.type === 'lair';
const canDrag = (monster: Monster): boolean => !monster.boss && !isLair(monster);

// Start

/** Heroes around the centre who fight, and whether the fight is a hard one. */
const fight = { count: 0, boss: false, hurt: false };

/**
 * Leaves its answer in the shared `fight`, which the next call overwrites, so it must be read at
 * once. Only hunters whose target is alive count as fighters.
 */
function lookAround(city: City, zone: number, x: number, z: number, r: number): void {
  fight.count = 0;
  fight.boss = false;
  fight.hurt = false;
  for (const hero of huntersIn(city, zone)) {
    if (hero.state !== 'hunting' || hero.zone !== zone || !isWithin(hero, x, z, r)) continue;
    const foe = hero.target < 0 ? undefined : monsterById.get(hero.target);
    if (!foe || foe.hp <= 0) continue;
    fight.count++;
    fight.boss ||= foe.boss;
    fight.hurt ||= hero.hp < HURT_SHARE * fullHealth(city, hero);
  }
}

/** Whether the situation around the centre asks for the combo. */
export function comboReady(city: City, combo: Combo, zone: number, x: number, z: number): boolean {
  const { kind, r } = combo;
  if (kind === 'heal' || kind === 'wall') {
    lookAround(city, zone, x, z, r);
    if (fight.count < 2) return false;
    if (fight.boss || fight.hurt) return true;
    // Healing is decided here: with nobody hurt and no boss it takes four fighters. Of the two
    // kinds, only a wall goes on to count monsters.
    if (kind === 'heal') return fight.count >= 4;
  }
  let near = 0;
  let far = 0;
  for (const monster of monstersIn(city, zone)) {
    if (monster.hp <= 0 || monster.peace || !isWithin(monster, x, z, r)) continue;
    if (kind === 'zap' && monster.boss) return true;
    if (kind === 'pull' && !canDrag(monster)) continue;
    near++;
    if (!isWithin(monster, x, z, 4)) far++;
  }
  if (kind === 'wall') return near >= 5;
  return near >= 4 && (kind !== 'pull' || far >= 2);
}

/** An ordinary beast this many times as tough as a standard one is worth a mark. */
const HARDY = 6;

/** The toughest monster around that is worth marking. */
function markTarget(city: City, zone: number, x: number, z: number, r: number): Monster | null {
  let best: Monster | null = null;
  for (const monster of monstersIn(city, zone)) {
    if (monster.hp <= 0 || monster.peace || isLair(monster) || !isWithin(monster, x, z, r)) continue;
    // This `hp` comes from the table, so a hardy kind stays worth a mark when wounded. A type
    // without an entry counts as 1 and is passed over. Bosses and monsters with `el` skip the
    // test.
    if (!monster.boss && !monster.el && (MONSTERS[monster.type]?.hp ?? 1) < HARDY) continue;
    if (!best || monster.hp > best.hp) best = monster;
  }
  return best;
}

function findPartner(city: City, hero: Hero, combo: Combo): Hero | null {
  let partner: Hero | null = null;
  // Starts at the square of the greatest distance allowed and shrinks with each find, so the
  // nearest wins; of two equally near, the later one.
  let least = combo.pair * combo.pair;
  for (const other of huntersIn(city, hero.zone)) {
    if (other === hero || other.state !== 'hunting' || other.zone !== hero.zone) continue;
    if (!other.sk?.length || (other.cbT ?? 0) > city.time) continue;
    if (other.skA !== undefined || other.cbA !== undefined || !combo.b.includes(other.cls)) continue;
    const d2 = dist2(hero.x, hero.z, other.x, other.z);
    if (d2 > least) continue;
    least = d2;
    partner = other;
  }
  return partner;
}

function bind(city: City, hero: Hero, combo: Combo, x: number, z: number): void {
  hero.cbT = city.time + combo.cd;
  hero.cbA = city.time + combo.w;
  facePoint(hero, x, z);
}

function startCombo(city: City, combo: Combo, hero: Hero, partner: Hero, marked: Monster | null): void {
  const x = (hero.x + partner.x) / 2;
  const z = (hero.z + partner.z) / 2;
  const aimX = marked?.x ?? x;
  const aimZ = marked?.z ?? z;
  bind(city, hero, combo, aimX, aimZ);
  bind(city, partner, combo, aimX, aimZ);
  const run: ComboRun = { k: combo.id, x, z, zone: hero.zone, t0: city.time, n: 0, a: hero.id, b: partner.id };
  // Added up once for both heroes; later pulses use this figure even if their strength changes. A
  // combo without `mul` gets no `p`, which `comboPulse` reads as 0.
  const power = combo.mul ? abilityAtk(city, hero) + abilityAtk(city, partner) : 0;
  if (power > 0) run.p = power * SKILL_DMG_MUL * skillPow(buildingLevel(city, 'school'));
  const event = { t: 'combo' as const, k: combo.id, a: hero.id, b: partner.id, x, z };
  if (marked) {
    run.m = marked.id;
    // `damageMonster` multiplies what heroes deal to the marked one by `vF` as long as `vU` lies
    // ahead.
    marked.vU = city.time + (combo.vt ?? 0);
    marked.vF = combo.vuln ?? 1;
    pushEvent({ ...event, m: marked.id, tx: marked.x, tz: marked.z });
  } else pushEvent(event);
  city.combos ??= [];
  city.combos.push(run);
}

/** Starts the first combo that the hero, a partner and the fight allow. */
export function tryCombo(city: City, hero: Hero): boolean {
  if (!hero.sk?.length || (hero.cbT ?? 0) > city.time) return false;
  // The order of the table decides between combos that fit. For each, only the nearest partner is
  // tried; if the place between the two won't do, the next combo gets its turn.
  for (const combo of COMBOS) {
    if (!combo.a.includes(hero.cls)) continue;
    const partner = findPartner(city, hero, combo);
    if (!partner) continue;
    const x = (hero.x + partner.x) / 2;
    const z = (hero.z + partner.z) / 2;
    const marked = combo.kind === 'mark' ? markTarget(city, hero.zone, x, z, combo.r) : null;
    if (combo.kind === 'mark' ? !marked : !comboReady(city, combo, hero.zone, x, z)) continue;
    startCombo(city, combo, hero, partner, marked);
    return true;
  }
  return false;
}

/** While a combo begins its two heroes stand still; true while that takes the hero's tick. */
export function comboHold(city: City, hero: Hero): boolean {
  if (hero.cbA === undefined) return false;
  if (city.time < hero.cbA) return true;
  hero.cbA = undefined;
  return false;
}

// Pulses

/** The one who started it, or his partner when he has fallen or left. */
function creditedHero(run: ComboRun): Hero | undefined {
  const first = heroById.get(run.a);
  if (first && first.state !== 'dead' && first.state !== 'gone') return first;
  return heroById.get(run.b) ?? first;
}

function helpHeroes(city: City, combo: Combo, run: ComboRun): void {
  const starter = heroById.get(run.a);
  for (const hero of huntersIn(city, run.zone)) {
    if (hero.state !== 'hunting' || hero.zone !== run.zone || !isWithin(hero, run.x, run.z, combo.r)) continue;
    if (combo.heal) {
      const max = fullHealth(city, hero);
      // Never heals beyond full: with a maximum of 1000, 950 left and a `heal` of 0.1 it gives 50,
      // not 100. A hero at or above full gets nothing.
      const amount = Math.min(max - hero.hp, max * combo.heal);
      if (amount > 0) {
        hero.hp += amount;
        if (amount > SHOWN_HEAL * max) pushEvent({ t: 'heal', x: hero.x, z: hero.z, amount: Math.round(amount) });
        if (starter) creditHelp(starter, hero, amount);
      }
    }
    if (combo.rage) giveRage(city, hero, combo.rage, combo.rt ?? 0);
    if (combo.guard) giveGuard(city, hero, combo.guard, combo.gt ?? 0);
  }
}

/**
 * Pulls towards the centre but stops 2 short of it. With a `pull` of 4, a monster at 10 comes to 6
 * and one at 5 only to 2. The early return also keeps `d` from being 0 in the division.
 */
function drag(monster: Monster, x: number, z: number, pull: number): void {
  const d = Math.sqrt(dist2(monster.x, monster.z, x, z));
  if (d <= 2) return;
  const step = Math.min(pull, d - 2) / d;
  monster.x += (x - monster.x) * step;
  monster.z += (z - monster.z) * step;
}

function strikeMonsters(city: City, combo: Combo, run: ComboRun, dealer: Hero | undefined, damage: number): void {
  const starter = heroById.get(run.a);
  // A taunt needs a starter who still hunts in the zone, or monsters would turn to someone who
  // isn't there. The damage can go on without him, through `creditedHero`.
  const taunts = combo.taunt && starter?.state === 'hunting' && starter.zone === run.zone;
  for (const monster of monstersIn(city, run.zone)) {
    if (monster.hp <= 0 || monster.peace || !bodyWithin(monster, run.x, run.z, combo.r)) continue;
    if (combo.pull && canDrag(monster)) drag(monster, run.x, run.z, combo.pull);
    if (taunts && monster.target >= 0 && !isLair(monster)) monster.target = run.a;
    if (dealer && damage > 0) skillHit(city, dealer, monster, damage, combo.stun);
  }
}

/** One pulse of a running combo. */
function comboPulse(city: City, combo: Combo, run: ComboRun): void {
  // `mul` holds one factor per pulse, and a missing one means no damage. With a `p` of 100 and a
  // `mul` of [2], the first pulse has 200 to deal and later ones can only help, drag or taunt.
  const damage = (run.p ?? 0) * (combo.mul?.[run.n] ?? 0);
  const dealer = damage > 0 ? creditedHero(run) : undefined;
  const event = { t: 'comboP' as const, k: combo.id, x: run.x, z: run.z, n: run.n };
  if (combo.kind === 'mark') {
    const marked = monsterById.get(run.m ?? -1);
    if (marked && dealer && marked.hp > 0) skillHit(city, dealer, marked, damage, combo.stun);
    pushEvent(marked ? { ...event, tx: marked.x, tz: marked.z } : event);
    return;
  }
  if (combo.heal || combo.rage || combo.guard) helpHeroes(city, combo, run);
  if (damage > 0 || combo.pull || combo.taunt) strikeMonsters(city, combo, run, dealer, damage);
  pushEvent(event);
}

/** Fires the pulses that are due and forgets the combos that have ended. */
export function comboStep(city: City): void {
  const { combos } = city;
  if (!combos) return;
  let kept = 0;
  for (const run of combos) {
    const combo = COMBO_BY_ID[run.k];
    if (!combo) continue;
    // A loop, as a long step can make several pulses due. With `first` 1 and `every` 2 they come
    // 1, 3 and 5 seconds after `t0`. `n` goes up after the pulse, because `comboPulse` uses it as
    // the index.
    while (run.n < combo.pulses && city.time >= run.t0 + combo.first + run.n * combo.every) {
      comboPulse(city, combo, run);
      run.n++;
    }
    // Moves unfinished runs to the front of the same array while reading it; `kept` never passes
    // the reading place, so nothing unread is overwritten. Runs whose id the table lacks drop out
    // as well.
    if (run.n < combo.pulses) combos[kept++] = run;
  }
  combos.length = kept;
}
