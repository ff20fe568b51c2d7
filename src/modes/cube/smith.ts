import { Group, Mesh } from 'three';
import { GATE_GOLD, GATE_TEAL } from '../../city/gates/cubegate';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { CUBE_PICKS, CUBE_WARD_MAX } from '../../game/cube/record';
import { feed } from './hud';
import { CUBE_SIZE, cubeHash } from './kit';
import { ANVIL } from './plaza';
import { pickGeo, pickGlows } from './props/picks';
import type { CubeRealmView } from './types';
import { fxOk, sfx } from './viewkit';

/** What the city's points have bought for everybody: the Cube Smith's best pickaxe, and the Foundation Stone. */

/** The anvil throws sparks only when somebody is near enough to see them. */
const SPARK_REACH = 90;

function layPick(view: CubeRealmView, tier: number): void {
  view.anvilPick?.removeFromParent();
  const [solid, glow] = pickGeo(view, tier);
  const pick = new Group().add(new Mesh(solid, view.mat));
  if (!view.lo && pickGlows(tier, view.pickLook)) pick.add(new Mesh(glow, view.glowVC));
  pick.position.set(0.05, 1.12, 0.02);
  pick.rotation.set(Math.PI / 2, 0, 0.3);
  pick.scale.setScalar(0.8);
  view.anvilG.add(pick);
  view.anvilPick = pick;
}

function showNewPick(view: CubeRealmView, tier: number): void {
  const { fx, anvilG } = view;
  const y = anvilG.position.y + 1.9;
  for (const color of [0xff8a2a, 0xffd84a, 0xff8a2a]) fx.burst(ANVIL.x, ANVIL.z, color, 14, 3.2, 0.12, y);
  fx.sparkle(ANVIL.x, ANVIL.z, 0xffe08a, view.lo ? 6 : 14, 1, y);
  sfx(view, 'pickHit');
  sfx(view, 'level');
  feed(view, t('kupv.f.smith', { wpn: t(`kup.wpn.${CUBE_PICKS[tier]}`) }), -1);
}

export function stepSmith(view: CubeRealmView, dt: number, unlocked: number, jump: boolean): void {
  const tier = clamp(Math.trunc(unlocked), 0, CUBE_PICKS.length - 1);
  if (tier !== view.anvilWt) {
    layPick(view, tier);
    if (view.anvilWt >= 0 && tier > view.anvilWt && !jump) showNewPick(view, tier);
    view.anvilWt = tier;
  }
  view.anvilT -= dt;
  if (view.anvilT > 0) return;
  view.anvilT = 2.2 + 2 * cubeHash(Math.floor(view.time), 3);
  if (view.lo || view.dist > SPARK_REACH || !fxOk(view, ANVIL.x, ANVIL.z)) return;
  view.fx.burst(ANVIL.x, ANVIL.z, 0xffa040, 5, 1.8, 0.06, view.anvilG.position.y + 1.8);
}

export function stepWard(view: CubeRealmView, stone: number, jump: boolean): void {
  const level = clamp(Math.trunc(stone), 0, CUBE_WARD_MAX);
  if (level === view.wardLv) return;
  const rises = view.wardLv >= 0 && level > view.wardLv && !jump;
  view.wardLv = level;
  view.decoDirty = true;
  if (!rises) return;
  const color = level === CUBE_WARD_MAX ? GATE_GOLD : GATE_TEAL;
  for (const { x, z, bd } of view.towers) {
    if (!fxOk(view, x, z)) continue;
    const far = ((bd.d.w + 1) / 2) * CUBE_SIZE;
    for (const sx of [-far, far]) for (const sz of [-far, far]) view.fx.sparkle(x + sx, z + sz, color, 6, 0.3, 0.9);
  }
  sfx(view, 'shield');
  feed(view, t('kupv.f.ward', { lv: level, max: CUBE_WARD_MAX }), -1);
}
