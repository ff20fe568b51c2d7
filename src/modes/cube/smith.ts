/*
 * Sets the anvil up on the island and keeps it and the ward in step with two values passed in as
 * numbers. `stepSmith` turns its number into an index of `CUBE_PICKS` and swaps the mesh on the
 * anvil when that index changes; `stepWard` clamps its own number and marks the decoration stale.
 * Both compare with what `view.smith` remembers, so an unchanged value costs next to nothing.
 * Effects, sound and message come with a rise seen live, not with the first known value or a jump
 * in time.
 */
import { Group, Mesh } from 'three';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { GATE_GOLD, GATE_TEAL } from '../../city/gates/cubegate';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { CUBE_PICKS, CUBE_WARD_MAX } from '../../game/cube/record';
import { feed } from './hud';
import { CUBE_SIZE, cubeHash } from './kit';
import { pickGlows, pickParts } from './props/picks';
import { anvilGeometry } from './props/plaza';
import type { Ground } from './types';
import type { CubeRealmView } from './view';
import { isSeen, model, play } from './viewkit';

/** What the city's points have bought for everybody: the Cube Smith's best pickaxe, and the Foundation Stone. */

export const ANVIL = { x: -6.5, z: -5.5 } as const;

export class Smith {
  readonly anvil: Group;
  /** The best pickaxe lies on the anvil. */
  pick: Group | null = null;
  /** Its tier, and the Foundation Stone's level; -1 before they are known. */
  tier = -1;
  ward = -1;
  sparksIn = 0;

  constructor(ground: Ground) {
    this.anvil = model(ground, anvilGeometry());
    this.anvil.position.set(ANVIL.x, ground.island.heightAt(ANVIL.x, ANVIL.z), ANVIL.z);
    // atan2(x, z) is the turn that points local +z away from the origin; the right angle then sets
    // the anvil crosswise to that direction.
    this.anvil.rotation.y = Math.atan2(ANVIL.x, ANVIL.z) + RIGHT_ANGLE;
    this.anvil.scale.setScalar(1.5);
    ground.scene.add(this.anvil);
  }
}

/** The anvil throws sparks only when somebody is near enough to see them. */
const SPARK_REACH = 90;

function layPick(view: CubeRealmView, tier: number): void {
  view.smith.pick?.removeFromParent();
  const [solid, glow] = pickParts(view.look, view.site.pickLook, tier);
  const pick = new Group().add(new Mesh(solid, view.look.lit));
  if (!view.low && pickGlows(tier, view.site.pickLook)) pick.add(new Mesh(glow, view.look.shine));
  // Position and scale are in the anvil's own space and so are multiplied by its 1.5: the pick
  // lies 1.68 above the anvil's foot and is drawn at 1.2 times its size.
  pick.position.set(0.05, 1.12, 0.02);
  pick.rotation.set(Math.PI / 2, 0, 0.3);
  pick.scale.setScalar(0.8);
  view.smith.anvil.add(pick);
  view.smith.pick = pick;
}

function showNewPick(view: CubeRealmView, tier: number): void {
  const { fx } = view;
  const { anvil } = view.smith;
  const y = anvil.position.y + 1.9;
  for (const color of [0xff8a2a, 0xffd84a, 0xff8a2a]) fx.burst(ANVIL.x, ANVIL.z, color, 14, 3.2, 0.12, y);
  fx.sparkle(ANVIL.x, ANVIL.z, 0xffe08a, view.low ? 6 : 14, 1, y);
  play(view, 'pickHit');
  play(view, 'level');
  feed(view, t('kupv.f.smith', { wpn: t(`kup.wpn.${CUBE_PICKS[tier]}`) }), -1);
}

export function stepSmith(view: CubeRealmView, dt: number, unlocked: number, jump: boolean): void {
  const tier = clamp(Math.trunc(unlocked), 0, CUBE_PICKS.length - 1);
  if (tier !== view.smith.tier) {
    layPick(view, tier);
    // Needs the old tier, so it must run before the next line stores the new one. From -1 the pick
    // is laid silently.
    if (view.smith.tier >= 0 && tier > view.smith.tier && !jump) showNewPick(view, tier);
    view.smith.tier = tier;
  }
  view.smith.sparksIn -= dt;
  if (view.smith.sparksIn > 0) return;
  // Rearmed before the checks below, so an anvil out of view waits its turn as well.
  view.smith.sparksIn = 2.2 + 2 * cubeHash(Math.floor(view.time), 3);
  if (view.low || view.cam.dist > SPARK_REACH || !isSeen(view, ANVIL.x, ANVIL.z)) return;
  view.fx.burst(ANVIL.x, ANVIL.z, 0xffa040, 5, 1.8, 0.06, view.smith.anvil.position.y + 1.8);
}

export function stepWard(view: CubeRealmView, stone: number, jump: boolean): void {
  const level = clamp(Math.trunc(stone), 0, CUBE_WARD_MAX);
  if (level === view.smith.ward) return;
  // Worked out before `ward` is overwritten, otherwise no level would ever count as a rise.
  const rises = view.smith.ward >= 0 && level > view.smith.ward && !jump;
  view.smith.ward = level;
  view.site.decoStale = true;
  if (!rises) return;
  const color = level === CUBE_WARD_MAX ? GATE_GOLD : GATE_TEAL;
  for (const { x, z, cubes } of view.towers) {
    if (!isSeen(view, x, z)) continue;
    // Half a cube beyond the wall: a blueprint 5 wide gives 3 cubes from the centre, and the loops
    // sparkle at the four corners.
    const far = ((cubes.blueprint.width + 1) / 2) * CUBE_SIZE;
    for (const sx of [-far, far]) for (const sz of [-far, far]) view.fx.sparkle(x + sx, z + sz, color, 6, 0.3, 0.9);
  }
  play(view, 'shield');
  feed(view, t('kupv.f.ward', { lv: level, max: CUBE_WARD_MAX }), -1);
}
