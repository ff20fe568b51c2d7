/*
 * Turns the simulation's hits, big skills and ambushes into what is seen: flashes, projectiles,
 * coins, rings and words. It reads the battle's state and writes nothing to it; what has to last
 * between blows, such as the time of the last coin, is kept on the scene. A hit first sets the
 * striker's figure in motion, then goes on to a structure or a foe, where the effect of the
 * striker's class is tried before a plain one. A big skill works likewise, with plain rings to
 * fall back on when the skill effects draw nothing.
 */
import { flash, ring, shock } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import { WHITE } from '../../core/color';
import { CLASS_KIT, SKILL_BY_ID, type Skill } from '../../core/tables/skills';
import type { CourtBuilding, CourtFx, CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { worldOf } from './engines/wallplan';
import { RANGED_FROM } from './figure';
import { bodyOf, chestOf, few, jolt, type Place, placeOf, pointOf, sideColor, topAt } from './fxkit';
import type { CourtScene } from './scene';

/** What heroes, soldiers and guards do to each other, and to what stands in their way. */

const COIN = 0xffd040;
/**
 * The scene keeps the time of the last coin, so all strikers share this gap: a crowd at the `hq`
 * brings no more coins than one quick striker.
 */
const COIN_GAP = touch ? 0.45 : 0.25;
/** Plain blows land at this share of the height that they are given. */
const BLOW_SHARE = 0.7;
/**
 * Roles whose big skill goes to their own side, around themselves, instead of to a target.
 */
const SUPPORTS = ['heal', 'buff', 'ward', 'tank'] as const;
/**
 * Reach is in cells around the aim; `most` limits how many places one skill gets to draw on.
 */
const STRUCK = { reach: 3.2, most: 24 } as const;
const { hypot, min } = Math;

const colorOf = (scene: CourtScene, { i }: CourtUnit): number => {
  const view = scene.units.get(i);
  return (view && !view.er && view.cls?.color) || WHITE;
};

/** A hero's own way to strike; false when he has none and the plain one has to do. */
function ownBlow(scene: CourtScene, unit: CourtUnit, from: Place, to: Place, high: number): boolean {
  // Units without a class of their own go straight to the plain effects.
  if (unit.npc || !unit.spec.cls) return false;
  // Only ranged strikers pass the tip of their weapon on; for the others it stays undefined.
  const tip = unit.spec.range > RANGED_FROM ? scene.units.tip(unit.i) : undefined;
  return scene.skfx.basic({
    cls: unit.spec.cls,
    x: from.x,
    z: from.z,
    tx: to.x,
    tz: to.z,
    high: high / BLOW_SHARE,
    tip,
  });
}

/**
 * `v` counts in the buildings or in the units, depending on `on`. If striker or target can't be
 * found, nothing is drawn.
 */
export function struck(scene: CourtScene, state: CourtState, { u, v, on }: Extract<CourtFx, { k: 'hit' }>): void {
  const unit = state.u[u];
  const b = on === 'b' ? state.b[v] : undefined;
  const foe = on === 'u' ? state.u[v] : undefined;
  if (!unit || !(b ?? foe)) return;
  scene.units.attack(unit);
  if (b) hitStructure(scene, state, unit, b);
  else if (foe) hitFoe(scene, state, unit, foe);
}

function hitStructure(scene: CourtScene, state: CourtState, unit: CourtUnit, b: CourtBuilding): void {
  const { fx } = scene;
  const from = bodyOf(scene, unit);
  const centre = placeOf(b);
  const far = hypot(from.x - centre.x, from.z - centre.z);
  // The blow lands on the near side, 0.42 of the size from the centre, but never beyond the
  // striker: with size 2 and a distance of 4 it is 0.84 / 4 = 0.21 of the way. At distance 0 the
  // check avoids a division by zero, and the centre is taken.
  const way = far > 0 ? min(0.42 * b.s, far) / far : 0;
  const at = { x: centre.x + (from.x - centre.x) * way, z: centre.z + (from.z - centre.z) * way };
  const top = topAt(scene, b.id);
  // Half the height, at most 1.3: a structure 2 high is struck at 1, one 4 high at 1.3.
  const high = min(1.3, 0.5 * top);
  const chest = chestOf(scene, state, unit);
  const view = scene.bv[b.id];
  // Structures with a section are shown by the walls, which take the hit at its place; the others
  // have a view of their own.
  if (b.sec >= 0) scene.walls.hit(b.sec, at.x, at.z, 0);
  else if (view && !view.dead) view.hit = 0.06;
  if (b.k === 'hq' && scene.time - scene.coinT >= COIN_GAP) {
    scene.coinT = scene.time;
    projectile(fx, [centre.x, 0.7 * top, centre.z], [from.x, chest + 0.2, from.z], COIN, 0.08, 7, 0.9);
    if (!touch) {
      const { ley } = scene.models.look;
      projectile(fx, [centre.x, 0.55 * top, centre.z], [from.x, chest, from.z], ley, 0.05, 9, 0.6);
    }
    fx.sparkle(at.x, at.z, 0xffe080, few(3, 5), 0.5, high);
  }
  if (ownBlow(scene, unit, from, at, high)) return;
  // Reached only without an effect of the class. On touch devices only units with an odd number
  // raise dust in close combat, which halves the bursts.
  if (unit.spec.range > RANGED_FROM) {
    projectile(fx, [from.x, chest, from.z], [at.x, high, at.z], colorOf(scene, unit), 0.08, 22, 0.4);
  } else if (!touch || unit.i % 2) fx.burst(at.x, at.z, 0xd8c8a8, 3, 2, 0.08, 0.7);
}

function hitFoe(scene: CourtScene, state: CourtState, unit: CourtUnit, foe: CourtUnit): void {
  const { fx, units } = scene;
  const far = unit.spec.range > RANGED_FROM;
  const from = bodyOf(scene, unit);
  const to = bodyOf(scene, foe);
  // Chance alone decides whether a close blow pushes the foe, more often for a tank; shots never
  // do. It is for show: the state keeps his position.
  const pushes = !far && Math.random() < (unit.spec.role === 'tank' ? 0.45 : 0.25);
  units.hurt(foe.i, unit.x, unit.z, pushes ? 0.5 : 0);
  if (ownBlow(scene, unit, from, to, to.h)) return;
  if (far) {
    const color = unit.npc ? WHITE : colorOf(scene, unit);
    projectile(fx, [from.x, chestOf(scene, state, unit), from.z], [to.x, to.h, to.z], color, 0.07, 22, 0.4);
  } else flash(fx, to.x, to.h, to.z, WHITE, 0.25);
}

// The big skill

const bigSkill = ({ npc, spec }: CourtUnit): Skill | undefined =>
  npc ? undefined : SKILL_BY_ID[(Object.hasOwn(CLASS_KIT, spec.cls) && CLASS_KIT[spec.cls]?.[3]) || ''];

export function unleashed(scene: CourtScene, state: CourtState, unit: CourtUnit): void {
  const { fx, units } = scene;
  units.ult(unit.i);
  const at = bodyOf(scene, unit);
  const color = sideColor(unit);
  const skill = bigSkill(unit);
  // No skill is found for an `npc` or a class without a kit. With a skill, its name is shown even
  // if `cast` draws nothing.
  const drawn = skill ? cast(scene, state, unit, skill) : false;
  if (skill) fx.text(at.x, at.y + 0.5, at.z, `${skill.icon} ${skill.name}`, 'skill', 1.2, 1);
  if (drawn) ring(fx, at.x, at.z, color, 1.4, 0.5);
  else {
    ring(fx, at.x, at.z, WHITE, 2.2, 0.6);
    shock(fx, at.x, at.z, 1.8, color);
    fx.sparkle(at.x, at.z, color, 14, 0.9, 0.5 * at.y);
  }
  jolt(scene, 0.1);
}

function cast(scene: CourtScene, state: CourtState, unit: CourtUnit, skill: Skill): boolean {
  const supports = SUPPORTS.some((role) => role === unit.spec.role);
  // A foe comes before a building, and without either the skill is centred on the unit itself.
  // Supports skip both and always take themselves.
  const foe = supports ? undefined : state.u[unit.tu];
  const b = supports ? undefined : state.b[unit.tb];
  const aim = foe ?? (b ? { x: b.cx, z: b.cz } : unit);
  const side = supports ? unit.side : 1 - unit.side;
  // The sides are 0 and 1, so `1 - unit.side` is the other one. The caster is left out, and the
  // limit keeps the first in the order of the units, not the nearest.
  const hits = state.u
    .filter(
      (one) =>
        one !== unit && one.dep && !one.out && one.side === side && hypot(one.x - aim.x, one.z - aim.z) <= STRUCK.reach,
    )
    .slice(0, STRUCK.most)
    .map(({ x, z }) => ({ x: worldOf(x), y: 0.6, z: worldOf(z) }));
  // With nobody near the aim, the targeted building is what gets struck.
  if (!hits.length && b) hits.push({ ...placeOf(b), y: 0.8 });
  const { x, z } = bodyOf(scene, unit);
  const to = aim === unit ? { x, z } : pointOf(aim);
  return scene.skfx.skill({
    skill,
    id: unit.i,
    cls: unit.spec.cls,
    female: scene.sexOf(unit.i),
    x,
    z,
    tx: to.x,
    tz: to.z,
    hits,
    tip: scene.units.tip(unit.i),
  });
}

/** A guard springs out of hiding. */
export function ambush(scene: CourtScene, state: CourtState, unit: CourtUnit): void {
  const { x, z } = pointOf(unit);
  const chest = chestOf(scene, state, unit);
  flash(scene.fx, x, chest, z, 0xff3020, 0.6, 6);
  scene.fx.text(x, chest + 0.8, z, '!', 'crit', 1);
}
