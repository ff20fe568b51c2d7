/*
 * Checks the rig builder on tiny plates whose heights tell them apart after merging. Parts are
 * pushed into an array shared with the builder, tagged with bones and channels, merged, and then
 * looked up by height to read their skin weights and morph offsets.
 */
import type { BufferGeometry } from 'three';
import { describe, expect, it } from 'vitest';
import { boxPrim, coloredMesh } from '../kit';
import type { MotionRecord } from '../motion';
import { legChannels, RigBuilder, ROOT, riseChannel, STILL } from './rig';

/** A thin plate at a height, so that each of its corners lies there. */
const plate = (y: number): BufferGeometry => coloredMesh(boxPrim(0.002, 0.0002, 0.002), 0xffffff, { y });

/** What the vertices at a height carry. */
function at(geometry: BufferGeometry, y: number) {
  const position = geometry.getAttribute('position');
  // A plate is 0.0002 thick, so its corners lie within the tolerance of 0.001. Heights are those
  // after scaling.
  const i =
    Array.from({ length: position.count }, (_, k) => k).find((k) => Math.abs(position.getY(k) - y) < 0.001) ?? -1;
  const index = geometry.getAttribute('skinIndex');
  const weight = geometry.getAttribute('skinWeight');
  const moved = (geometry.morphAttributes.position ?? []).map((target) => target.getY(i));
  return { bones: [index.getX(i), index.getY(i)], weights: [weight.getX(i), weight.getY(i)], moved };
}

describe('a boss that is rigged', () => {
  it('bends softly at a joint, rises with its body and leaves the ground alone', () => {
    const parts: BufferGeometry[] = [];
    const rig = new RigBuilder(parts);
    // The joint is at height 2 and blends within a distance of 1; the merge at scale 0.5 moves it
    // to height 1.
    const waist = rig.bone('govde', [0, 2, 0], ROOT, 1);
    rig.on(ROOT, () => parts.push(plate(1)));
    parts.push(plate(2), plate(3.5));
    rig.add(STILL, () => parts.push(plate(0)));
    // Comes last: it gives the waist to the two loose plates, but passes over the one already on
    // the root and the still one.
    rig.rest(waist);
    const geometry = rig.merge({ kind: 'hover', bob: 0.1 }, [riseChannel(0.2)], 0.5);

    expect(at(geometry, 0)).toMatchObject({ bones: [0, 0], weights: [1, 0], moved: [0] });
    expect(at(geometry, 0.5).bones).toEqual([0, 0]);
    expect(at(geometry, 1).bones).toEqual([waist, 0]);
    // This plate lies almost on the joint, where the bone and its parent share the weight by
    // halves.
    expect(at(geometry, 1).weights[0]).toBeCloseTo(0.5, 2);
    // Before scaling it was 1.5 from the joint, beyond the soft distance, so the bone has full
    // weight.
    expect(at(geometry, 1.75)).toMatchObject({ bones: [waist, 0], weights: [1, 0] });
    expect(at(geometry, 1.75).moved[0]).toBeCloseTo(0.1);
    // A hovering gait has a cycle of 1 by default, and both cycle and bob shrink with the scale: 1
    // to 0.5, 0.1 to 0.05.
    expect(geometry.userData.motion).toMatchObject({ bob: 0.05, cycle: 0.5, s: 0.5, ch: ['rise'] });
    expect((geometry.userData.motion as MotionRecord).bones).toEqual([{ name: 'govde', parent: 0, at: [0, 1, 0] }]);
  });

  it('walks as far as its legs reach', () => {
    const parts: BufferGeometry[] = [];
    const rig = new RigBuilder(parts);
    rig.limb(legChannels([0, 1, 0], 0, 'A', 0.3), () => parts.push(plate(0)));
    const { cycle, ch } = rig.merge({ kind: 'walk' }).userData.motion as MotionRecord;
    // The leg is 1 long and swings by 0.3, so its reach is 0.3 and the cycle is 4 * 0.3 = 1.2.
    expect(cycle).toBeCloseTo(1.2);
    expect(ch).toEqual(['step', 'liftA']);
  });
});
