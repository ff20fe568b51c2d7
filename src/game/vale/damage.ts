/*
 * Settles what happens when a blow lands. Damage goes through dealDamage, which scales the amount,
 * takes it from the health, books stats and threat, lets the fallen fall and then sets off gear
 * effects. Those effects call dealDamage again under kinds of their own, and the kind is what
 * keeps them from setting off one another without end. The threat booked there is what foeTarget
 * later reads to choose a victim.
 */
import { addShot } from './areas';
import { ITEM_FX } from './items';
import { SHOT_SPEEDS, TIME_EPS } from './numbers';
import { chance, freshStatus, isActive, isFoe, isHero, isTargetable, pushEvent, unitById } from './state';
import { applyDot, applyGuard, applySlow } from './status';
import type { FoeUnit, HeroUnit, Side, TitanHeroSpec, TitanState, Unit } from './types';

/** Blows, what they set off, and who falls. */

/** Fills `out` with the targetable units of a side whose bodies touch the circle. */
export function unitsInCircle(run: TitanState, side: Side, x: number, z: number, radius: number, out: Unit[]): Unit[] {
  // The caller owns the list and gets the same one back; its old content is lost.
  out.length = 0;
  const units = run.units;
  for (let i = 0; i < units.length; i++) {
    const unit = units[i];
    if (!unit || unit.side !== side || !isTargetable(unit)) continue;
    const dx = unit.x - x;
    const dz = unit.z - z;
    // The unit's own radius counts: a circle of 4 reaches a body of radius 1 whose centre is 5
    // away. Comparing squares saves the root.
    const reach = radius + unit.r;
    if (dx * dx + dz * dz <= reach * reach) out.push(unit);
  }
  return out;
}

/** A foe joins the fight, and everybody of its encounter with it. */
export function pullFoe(run: TitanState, foe: FoeUnit): void {
  const encounter = run.encs[foe.foe.enc];
  foe.foe.aggro = 1;
  // A foe without an encounter joins alone.
  if (!encounter) return;
  if (encounter.st === 1) encounter.st = 2;
  for (const id of encounter.ids) {
    const other = unitById(run, id);
    // Sets the flag directly instead of calling pullFoe again, so the members do not wake one
    // another in circles. The dead are skipped.
    if (other?.alive && isFoe(other) && other.foe.aggro === 0) other.foe.aggro = 1;
  }
}

/** Basic attacks and skills; what effects deal never sets off effects again. */
const onHitKind = (how: string): boolean =>
  how === 'melee' ||
  how === 'ranged' ||
  how === 'magic' ||
  how === 'bolt' ||
  how === 'rocket' ||
  how.startsWith('skill:');

/**
 * Classes not listed count 1: 100 damage by a tank books 180 threat, by others 100.
 */
const THREAT_MUL: Readonly<Record<string, number>> = { tank: 1.8, golem: 1.8 };

/** Gives the damage that was really dealt. */
export function dealDamage(
  run: TitanState,
  src: Unit | undefined,
  dst: Unit,
  amount: number,
  how: string,
  crit = false,
): number {
  // Written as a negation so that NaN is turned away along with zero and negative amounts.
  if (!isActive(dst) || !(amount > 0)) return 0;
  if (dst.st.iframe > TIME_EPS) {
    pushEvent(run, { k: 'miss', dst: dst.id });
    return 0;
  }
  const striker = src && isHero(src) ? src : undefined;
  const struck = isHero(dst) ? dst : undefined;
  let dealt = amount;
  if (src && src.st.rageT > 0) dealt *= 1 + src.st.rageF;
  // Looks at the health before this blow: below 30% it hits half again as hard.
  if (striker && (striker.hero.gm.fx & ITEM_FX.execute) !== 0 && dst.side === 1 && dst.hp < dst.maxHp * 0.3)
    dealt *= 1.5;
  // guardF is the share that gets through: a raging 150 with a guard of 0.4 becomes 60.
  if (dst.st.guardT > 0) dealt *= dst.st.guardF;
  if (struck) dealt *= struck.hero.spec.guard * (1 - struck.hero.gm.dr);
  // Capped at the health left, so stats, threat, life steal and effects all work with damage
  // really done, and health does not drop below zero.
  dealt = Math.min(dealt, dst.hp);
  dst.hp -= dealt;
  if (striker) {
    run.stats.dmg[striker.hero.slot] = (run.stats.dmg[striker.hero.slot] ?? 0) + dealt;
    striker.hero.calmT = 0;
  }
  if (struck) {
    run.stats.taken[struck.hero.slot] = (run.stats.taken[struck.hero.slot] ?? 0) + dealt;
    struck.hero.calmT = 0;
  }
  if (striker && isFoe(dst)) {
    const { slot, spec } = striker.hero;
    dst.foe.thr[slot] = (dst.foe.thr[slot] ?? 0) + dealt * (THREAT_MUL[spec.cls] ?? 1);
    if (dst.foe.aggro === 0) pullFoe(run, dst);
  }
  // Told before the fall, so listeners see the hit ahead of the death it causes.
  pushEvent(run, { k: 'hit', src: src ? src.id : -1, dst: dst.id, dmg: dealt, crit, how });
  // The fall comes before the gear, so effects below must check whether the victim is still
  // active. A struck hero who goes down answers with nothing; one raised by the phoenix still can.
  if (dst.hp <= 0) fallUnit(run, dst, src);
  if (striker && isActive(striker)) gearOnHit(run, striker, dst, dealt, how);
  if (struck && struck.hero.gm.fx !== 0 && isActive(struck) && src && src.side !== struck.side) {
    gearWhenStruck(run, struck, src, dealt, how);
  }
  return dealt;
}

function gearOnHit(run: TitanState, src: HeroUnit, dst: Unit, dealt: number, how: string): void {
  const { ls, fx } = src.hero.gm;
  // Life steal works on all damage the hero deals, splash and thorns included; the weapon effects
  // need a basic attack or a skill.
  if (ls > 0 && src.hp < src.maxHp) src.hp = Math.min(src.maxHp, src.hp + dealt * ls);
  if (fx !== 0 && onHitKind(how)) onHitProcs(run, src, dst, dealt);
}

function gearWhenStruck(run: TitanState, dst: HeroUnit, src: Unit, dealt: number, how: string): void {
  const { hero } = dst;
  if ((hero.gm.fx & ITEM_FX.thorns) !== 0 && how === 'melee' && isActive(src)) {
    // Sent back as 'thorns', not 'melee', so it cannot be answered by thorns in turn.
    dealDamage(run, dst, src, dealt * 0.6, 'thorns');
    pushEvent(run, { k: 'proc', src: dst.id, dst: src.id, fx: 'thorns' });
  }
  if ((hero.gm.fx & ITEM_FX.shield) !== 0 && hero.icd <= TIME_EPS) {
    // Raised after the blow that triggers it, so it halves those that follow for 3 seconds, and it
    // cannot come again until 14 have passed.
    hero.icd = 14;
    applyGuard(run, dst, 0.5, 3);
    pushEvent(run, { k: 'proc', src: dst.id, dst: dst.id, fx: 'shield' });
  }
}

/** What the weapon of a hero does beyond its blow. */
function onHitProcs(run: TitanState, src: HeroUnit, dst: Unit, dealt: number): void {
  const { spec, gm } = src.hero;
  if ((gm.fx & ITEM_FX.burn) !== 0) {
    // Based on attack per second of cooldown: 40 attack, a cooldown of 0.8 and 0.25 from gear give
    // 0.35 * 50 * 1.25 = 21.875.
    if (isActive(dst)) applyDot(dst, 0.35 * (spec.atk / spec.cd) * (1 + gm.atk), 3, src.id);
    pushEvent(run, { k: 'proc', src: src.id, dst: dst.id, fx: 'burn' });
  }
  if ((gm.fx & ITEM_FX.frost) !== 0 && isActive(dst)) {
    applySlow(run, dst, 0.3, 1.5);
    pushEvent(run, { k: 'proc', src: src.id, dst: dst.id, fx: 'frost' });
  }
  if ((gm.fx & ITEM_FX.cleave) !== 0) cleaveFrom(run, src, dst, dealt);
  if ((gm.fx & ITEM_FX.chain) !== 0 && chance(run, 0.3)) chainFrom(run, src, dst, dealt);
}

/**
 * One shared list is enough because 'cleave' damage sets off no further cleave that would refill
 * it during the loop.
 */
const cleft: Unit[] = [];

/**
 * Up to four neighbours of the victim take half of what it took. They are taken in list order, not
 * by distance.
 */
function cleaveFrom(run: TitanState, src: HeroUnit, dst: Unit, dealt: number): void {
  unitsInCircle(run, dst.side, dst.x, dst.z, 2.6, cleft);
  let hits = 0;
  for (let i = 0; i < cleft.length && hits < 4; i++) {
    const near = cleft[i];
    if (!near || near === dst) continue;
    dealDamage(run, src, near, dealt * 0.5, 'cleave');
    hits++;
  }
  if (hits > 0) pushEvent(run, { k: 'proc', src: src.id, dst: dst.id, fx: 'cleave' });
}

function chainFrom(run: TitanState, src: HeroUnit, dst: Unit, dealt: number): void {
  let from = dst;
  for (let jump = 0; jump < 2; jump++) {
    let next: Unit | undefined;
    // A squared distance: each jump reaches less than 6, measured between centres.
    let nearest = 36;
    for (const unit of run.units) {
      // Leaving out the first victim and the unit it jumps from means that nobody is struck twice
      // in the two jumps.
      if (unit.side !== dst.side || unit === dst || unit === from || !isTargetable(unit)) continue;
      const d = (unit.x - from.x) * (unit.x - from.x) + (unit.z - from.z) * (unit.z - from.z);
      if (d >= nearest) continue;
      nearest = d;
      next = unit;
    }
    if (!next) return;
    pushEvent(run, { k: 'proc', src: from.id, dst: next.id, fx: 'chain' });
    // Both jumps deal 60% of the first blow, so 100 gives 60 and 60, not 60 and 36.
    dealDamage(run, src, next, dealt * 0.6, 'chain');
    from = next;
  }
}

/**
 * Stops all motion of the unit first, then leaves the rest to its kind. A hero may come out of
 * this standing.
 */
export function fallUnit(run: TitanState, unit: Unit, killer: Unit | undefined): void {
  unit.hp = 0;
  unit.mx = 0;
  unit.mz = 0;
  unit.dashT = 0;
  unit.dashX = 0;
  unit.dashZ = 0;
  if (isHero(unit)) heroFalls(run, unit, killer);
  else if (isFoe(unit)) foeFalls(run, unit);
}

function heroFalls(run: TitanState, unit: HeroUnit, killer: Unit | undefined): void {
  const { hero } = unit;
  // Works once, as phx stays set. He rises with half his health and 1.2 seconds untouchable, and
  // is not counted as down.
  if ((hero.gm.fx & ITEM_FX.phoenix) !== 0 && !hero.phx) {
    hero.phx = true;
    unit.hp = unit.maxHp / 2;
    unit.st.iframe = Math.max(unit.st.iframe, 1.2);
    pushEvent(run, { k: 'proc', src: unit.id, dst: unit.id, fx: 'phoenix' });
    return;
  }
  hero.down = true;
  hero.downT = 0;
  hero.rev = 0;
  hero.rollT = 0;
  hero.pend = null;
  const guard = killer?.foe ? run.gs[killer.foe.g] : undefined;
  if (guard) guard.k++;
  // Clears buffs, burns and stuns alike, so none is left on him when he gets up.
  unit.st = freshStatus();
  unit.kx = 0;
  unit.kz = 0;
  unit.vx = 0;
  unit.vz = 0;
  run.stats.downs[hero.slot] = (run.stats.downs[hero.slot] ?? 0) + 1;
  pushEvent(run, { k: 'down', id: unit.id });
}

function foeFalls(run: TitanState, unit: FoeUnit): void {
  const { foe } = unit;
  unit.alive = false;
  unit.deadT = 0;
  unit.target = -1;
  const cast = foe.cast;
  if (cast) {
    foe.cast = null;
    // A cast that dies with its caster takes its ground markings along; those of other casters
    // stay.
    run.tele = run.tele.filter((tele) => !cast.tele.includes(tele.id));
  }
  run.stats.kills++;
  const guard = run.gs[foe.g];
  if (guard) guard.dead = 1;
  pushEvent(run, { k: 'die', id: unit.id });
}

/** Whom a foe attacks: the one who taunts it, the one who hurt it most, or the nearest. */
export function foeTarget(run: TitanState, unit: FoeUnit): HeroUnit | undefined {
  const taunter = unit.st.tauntT > 0 ? unitById(run, unit.st.tauntBy) : undefined;
  if (isTargetable(taunter) && isHero(taunter)) return taunter;
  let angriest: HeroUnit | undefined;
  let most = 0;
  let nearest: HeroUnit | undefined;
  let closest = Number.POSITIVE_INFINITY;
  for (let slot = 0; slot < 4; slot++) {
    const hero = run.units[slot];
    if (!isTargetable(hero) || !isHero(hero)) continue;
    // The present target counts 15% more: with 100 threat on it, a rival with 110 does not draw
    // the foe away, one with 116 does.
    const threat = (unit.foe.thr[slot] ?? 0) * (hero.id === unit.target ? 1.15 : 1);
    if (threat > most) {
      most = threat;
      angriest = hero;
    }
    const d = (hero.x - unit.x) * (hero.x - unit.x) + (hero.z - unit.z) * (hero.z - unit.z);
    if (d < closest) {
      closest = d;
      nearest = hero;
    }
  }
  // With no threat booked on a hero who can be hit, distance decides; undefined means that there
  // is none to hit.
  return angriest ?? nearest;
}

/** A plain blow at somebody of the other side, or a shot that is on its way to him. */
export function attack(
  run: TitanState,
  unit: Unit,
  target: Unit,
  { attack: style, splash }: TitanHeroSpec,
  dmg: number,
  crit: boolean,
): void {
  unit.swing = style === 'melee' ? 1 : 2;
  // Melee and bolt strike in this very step; the other styles deal their damage when the shot
  // arrives.
  if (style === 'melee' || style === 'bolt') {
    pushEvent(run, { k: 'swing', src: unit.id, dst: target.id });
    dealDamage(run, unit, target, dmg, style, crit);
    return;
  }
  // A rocket without a splash of its own gets radius 2, half damage and 3 targets; other shots
  // have no splash.
  const { r, f, n } = style === 'rocket' ? (splash ?? { r: 2, f: 0.5, n: 3 }) : { r: 0, f: 0, n: 0 };
  const { x, z, id } = unit;
  addShot(run, {
    x,
    z,
    tgt: target.id,
    spd: SHOT_SPEEDS[style],
    dmg,
    crit,
    aoe: r,
    aoeF: f,
    aoeN: n,
    src: id,
    hits: target.side,
    kind: style,
    life: 3,
  });
}
