/*
 * Moves the shots, warnings and hazards of a run on by one STEP, each list through its own tick
 * function. A shot flies at its target and strikes on arrival, a warning counts down to a single
 * blow, and a hazard strikes in beats while it lasts. A warning with a `leave` adds a hazard when
 * it goes off, which tickHazards then carries on.
 */
import { addHazard, inHazard, isLocked, unitsInShape } from './areas';
import { dealDamage, unitsInCircle } from './damage';
import { STEP, TIME_EPS } from './numbers';
import { isActive, isTargetable, unitById } from './state';
import { applySlow, applyStun, knockBack } from './status';
import type { Hazard, Shot, Telegraph, TitanState, Unit } from './types';

/** Damage that comes later: shots in flight, warnings on the ground, and ground that hurts. */

/** Every hero takes this share of a blast that too few of them shared. */
const SOAK_FAILED = 1.5;
const HAZARD_BEAT = 0.5;
const HAZARD_SLOW = 0.3;

const caught: Unit[] = [];

/** Whom the splash around a shot reaches, nearest first, beside the one it hit. */
function splash(run: TitanState, shot: Shot, src: Unit | undefined, hit: Unit | undefined, dmg: number): void {
  // The unit struck directly is left out, since it has already taken the shot's own damage.
  const near = unitsInCircle(run, shot.hits, shot.x, shot.z, shot.aoe, []).filter((unit) => unit !== hit);
  const far = ({ x, z }: Unit) => (x - shot.x) * (x - shot.x) + (z - shot.z) * (z - shot.z);
  // Equal distances fall back on the id, so the cut at `aoeN` doesn't depend on the order of the
  // list.
  near.sort((a, b) => far(a) - far(b) || a.id - b.id);
  for (const unit of near.slice(0, shot.aoeN)) dealDamage(run, src, unit, dmg, shot.kind, shot.crit);
}

/** True when the shot is over. */
function advanceShot(run: TitanState, shot: Shot): boolean {
  const aimed = shot.tgt >= 0 ? unitById(run, shot.tgt) : undefined;
  const target = isTargetable(aimed) ? aimed : undefined;
  // The last place of the target is kept, so a shot whose target is lost still flies there and can
  // splash.
  if (target) {
    shot.tx = target.x;
    shot.tz = target.z;
  }
  const dx = shot.tx - shot.x;
  const dz = shot.tz - shot.z;
  const d = Math.sqrt(dx * dx + dz * dz);
  const stride = shot.spd * STEP;
  // A shot arrives once the rest of the way fits into one stride plus the target's radius, so it
  // can't overshoot. One whose life runs out before that ends without striking.
  if (d > stride + (target ? target.r : 0)) {
    shot.x += (dx / d) * stride;
    shot.z += (dz / d) * stride;
    shot.life -= STEP;
    return shot.life <= TIME_EPS;
  }
  shot.x = shot.tx;
  shot.z = shot.tz;
  const src = unitById(run, shot.src);
  const struck = target?.side === shot.hits ? target : undefined;
  if (struck) {
    dealDamage(run, src, struck, shot.dmg, shot.kind, shot.crit);
    // The damage just dealt may have put the unit out of action, hence the check before the stun.
    if (shot.stun > 0 && isActive(struck)) applyStun(run, struck, shot.stun);
  }
  if (shot.aoe > 0) splash(run, shot, src, struck, shot.tgt < 0 ? shot.dmg : shot.dmg * shot.aoeF);
  return true;
}

function detonateShared(run: TitanState, tele: Telegraph, src: Unit | undefined, inside: readonly Unit[]): void {
  const how = `tele:${tele.kind}`;
  const able: Unit[] = [];
  for (let slot = 0; slot < 4; slot++) {
    const hero = run.units[slot];
    if (isTargetable(hero) && hero.side === tele.hits) able.push(hero);
  }
  const sharing = inside.filter((unit) => unit.hero !== null);
  // The number needed never exceeds the heroes who can be hit. With `soak` 3 and `dmg` 100, three
  // sharers take 100 each and four take 75; if only two of three able heroes stand inside, all
  // three take 150.
  const needed = Math.min(tele.soak, able.length);
  if (sharing.length < needed) for (const unit of able) dealDamage(run, src, unit, tele.dmg * SOAK_FAILED, how);
  else for (const unit of sharing) dealDamage(run, src, unit, (tele.dmg * needed) / sharing.length, how);
}

/** The time of a warning is up. */
function detonateTelegraph(run: TitanState, tele: Telegraph): void {
  const src = unitById(run, tele.src);
  const inside = unitsInShape(run, tele.hits, tele, []);
  if (tele.soak > 0) detonateShared(run, tele, src, inside);
  else {
    for (const unit of inside) {
      dealDamage(run, src, unit, tele.dmg, `tele:${tele.kind}`);
      if (!isActive(unit)) continue;
      if (tele.stun > 0) applyStun(run, unit, tele.stun);
      if (tele.knock > 0) knockBack(unit, tele.x, tele.z, tele.knock);
      if (tele.slow > 0) applySlow(run, unit, tele.slow, tele.slowT);
    }
  }
  const { shape, x, z, r, r0, w, ang, face, kind, leave } = tele;
  run.ev.push({ k: 'boom', x, z, r, kind, shape, face, r0, w, ang });
  if (leave) addHazard(run, { shape, x, z, r, r0, w, ang, face, ...leave, src: tele.src, hits: tele.hits });
}

/** Moves every warning on, and strikes with those whose time is up. */
export function tickTelegraphs(run: TitanState): void {
  let due: Telegraph[] | undefined;
  for (const tele of run.tele) {
    const followed = isLocked(tele) ? undefined : unitById(run, tele.follow);
    if (isActive(followed)) {
      tele.x = followed.x;
      tele.z = followed.z;
    }
    tele.t += STEP;
    if (tele.t >= tele.dur - TIME_EPS) (due ??= []).push(tele);
  }
  if (!due) return;
  // The due warnings leave the list before they go off, so one added during a blast isn't lost.
  // Both tests compare the same values, so each warning lands on exactly one side.
  run.tele = run.tele.filter((tele) => tele.t < tele.dur - TIME_EPS);
  for (const tele of due) detonateTelegraph(run, tele);
}

function tickHazard(run: TitanState, hazard: Hazard): void {
  const before = hazard.t;
  hazard.t += STEP;
  hazard.x += hazard.vx * STEP;
  hazard.z += hazard.vz * STEP;
  hazard.face += hazard.spin * STEP;
  // Time since arming. The hazard drifts and turns before that too, but touches nobody.
  const armed = hazard.t - hazard.arm + TIME_EPS;
  if (armed < 0) return;
  const armedBefore = before - hazard.arm + TIME_EPS;
  // The first step after arming is a beat, then each step that crosses a multiple of HAZARD_BEAT:
  // from 0.49 to 0.51 the floor goes from 0 to 1.
  const beat = armedBefore < 0 || Math.floor(armed / HAZARD_BEAT) > Math.floor(armedBefore / HAZARD_BEAT);
  // A slowing hazard goes on between beats, because its slow is applied anew at every step.
  if (!beat && hazard.slow <= 0) return;
  caught.length = 0;
  for (const unit of run.units) {
    if (unit.side === hazard.hits && isTargetable(unit) && inHazard(hazard, unit.x, unit.z, unit.r)) caught.push(unit);
  }
  const src = beat && caught.length > 0 ? unitById(run, hazard.src) : undefined;
  for (let i = 0; i < caught.length; i++) {
    const unit = caught[i];
    if (!unit) continue;
    if (hazard.slow > 0) applySlow(run, unit, hazard.slow, HAZARD_SLOW);
    // One beat deals the damage of its half second: 20 `dps` makes 10.
    if (beat && hazard.dps > 0) dealDamage(run, src, unit, hazard.dps * HAZARD_BEAT, `haz:${hazard.kind}`);
  }
}

export function tickHazards(run: TitanState): void {
  if (run.haz.length === 0) return;
  for (const hazard of run.haz) tickHazard(run, hazard);
  run.haz = run.haz.filter((hazard) => hazard.t < hazard.dur - TIME_EPS);
}

export function tickShots(run: TitanState): void {
  if (run.shots.length === 0) return;
  const flying = run.shots;
  // A fresh list catches shots added while these strike; in the old one the filter would pass them
  // over and they would be lost.
  run.shots = [];
  const still = flying.filter((shot) => !advanceShot(run, shot));
  // Shots that were loosed meanwhile follow those in flight.
  run.shots = still.concat(run.shots);
}
