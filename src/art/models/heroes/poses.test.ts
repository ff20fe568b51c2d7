/*
 * Checks the timing of weapon swings, what the body poses write to a mesh, and where a weapon's
 * tip lies. The swing tests sample swingPose at moments close to the borders of its phases. The
 * pose tests run on real hero geometry, because the morph weights that a pose can drive come from
 * there.
 */
import { Mesh } from 'three';
import { describe, expect, it } from 'vitest';
import { buildHeroGeometry } from './assembly';
import {
  encodeStride,
  handHeight,
  SWING_POSES,
  SWING_REST,
  sitPose,
  swingDuration,
  swingPose,
  swingWindup,
  tuckPose,
  walkPose,
} from './poses';
import { weaponTipPoint } from './weapons';

describe('swingPose', () => {
  // swingPose fills this one object and hands it back, so an expectation has to read it before the
  // next call overwrites it.
  const out = { ...SWING_REST };

  it('goes from rest through wind-up and hit back to rest, and ends', () => {
    expect(swingPose('sweep', 0, 0.55, 0.12, out)).toEqual(SWING_REST);
    expect(swingPose('sweep', 0.12, 0.55, 0.12, out)).toEqual(SWING_POSES.sweep.wind);
    expect(swingPose('sweep', 0.195, 0.55, 0.12, out)?.yaw).toBeCloseTo(SWING_POSES.sweep.hit.yaw, 5);
    expect(swingPose('sweep', 0.5499, 0.55, 0.12, out)?.yaw).toBeCloseTo(SWING_REST.yaw, 3);
    expect(swingPose('sweep', 0.55, 0.55, 0.12, out)).toBeNull();
  });

  it.each([
    ['stab', 0.5, 0.08],
    ['stab', 0.2, 0.05],
    ['sweep', 0.3, 0.03],
  ] as const)('a %s of %d s stays in its hit for %d s', (kind, duration, hold) => {
    // The end of the strike, worked out as in swingPose. A stab of 0.2 s winds up for 0.07 and
    // strikes for 0.03, so it hits at 0.1; its hold is cut from 0.08 to a quarter of the duration,
    // 0.05.
    const hit = swingWindup(duration) + Math.min(0.07, 0.15 * duration);
    const bodyAt = (time: number) => swingPose(kind, time, duration, swingWindup(duration), out)?.body;
    expect(bodyAt(hit + hold - 1e-4)).toBe(SWING_POSES[kind].hit.body);
    expect(bodyAt(hit + hold + 0.02)).toBeLessThan(SWING_POSES[kind].hit.body);
  });

  it('lasts as long as the class is slow', () => {
    expect([swingDuration(1, 1), swingDuration(2, 1), swingDuration(0.2, 1), swingDuration(1, 2)]).toEqual([
      0.55, 0.75, 0.3, 0.275,
    ]);
  });
});

describe('body poses', () => {
  it('drive the targets that a body has', () => {
    const human = new Mesh(buildHeroGeometry('mage', 0));
    const egg = new Mesh(buildHeroGeometry('bard', 0));
    for (const body of [human, egg]) {
      walkPose(body, 0, 1);
      sitPose(body, 0.5);
      tuckPose(body, 0.25);
      encodeStride(body, 1, true);
      expect([body.position.y, body.rotation.z, body.scale.z]).toEqual([0.045, -0.06, 1.01]);
    }
    // walkPose leaves a body with fewer than three weights alone, so the egg shows just its sit
    // and tuck.
    expect(human.morphTargetInfluences).toEqual([0, 1, 0, 0.5, 0.25]);
    expect(egg.morphTargetInfluences).toEqual([0.5, 0.25]);
  });
});

it('the tip of a weapon lies before the hand, and is worked out once', () => {
  const tip = weaponTipPoint('wand', 'magic', 'ghost');
  expect(tip.x).toBeGreaterThan(0.7);
  expect(Math.abs(tip.y - handHeight('ghost'))).toBeLessThan(0.15);
  expect(weaponTipPoint('wand', 'magic', 'ghost')).toBe(tip);
});
