/*
 * Checks that merging parts gives triangles that look outward, with the right colours, sway, bones
 * and painter calls, and that the shape and placement helpers keep the conventions builders rely
 * on. The tests read the merged attributes corner by corner, three to a triangle. Most parts come
 * from one white box, so expected values can be worked out by hand.
 */
import { type BufferGeometry, type Color, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import type { Point3 } from '../kit';
import { ballGeo, bladeGeometry, boxGeo, cylGeo, extrudeGeo, leafOutline, torusArcGeo } from './geo';
import { mergeParts, type PartList, type ShapePart } from './merge';
import { cylSpan, limbChain, placeGroup, radial, spanFrame } from './parts';

/**
 * Two units tall about the origin, so its foot is at y = -1 and its top at y = 1.
 */
const box = (more: Partial<ShapePart> = {}): ShapePart => ({ geo: boxGeo(1, 2, 1), color: 0xffffff, ...more });

/**
 * Returns a new vector each time, so callers may use `sub` and `cross`, which change it in place.
 */
const corner = (geometry: BufferGeometry, i: number, name = 'position'): Vector3 =>
  new Vector3().fromBufferAttribute(geometry.getAttribute(name), i);

/** Six times the volume that the triangles enclose: negative when they look inward. */
function volume(geometry: BufferGeometry): number {
  let sum = 0;
  // Steps by whole triangles, so the geometry must not be indexed. For the plain box the sum is 6
  // × 2 = 12.
  for (let i = 0; i < geometry.getAttribute('position').count; i += 3)
    sum += corner(geometry, i).dot(corner(geometry, i + 1).cross(corner(geometry, i + 2)));
  return sum;
}

describe('merged parts', () => {
  // An odd number of negative scales turns triangles inside out, an even number does not; both
  // kinds are here, along with outlines drawn in either direction.
  it.each<[string, PartList]>([
    ['as it is', box()],
    ['mirrored', box({ scale: [-1, 1, 1] })],
    ['mirrored on every axis', box({ scale: [-2, -1, -1] })],
    ['mirrored twice', box({ scale: [-1, -1, 1] })],
    ['a span straight down', cylSpan([0, 3, 0], [0, 1, 0], 0.4, 0)],
    ['an outline drawn clockwise', { geo: extrudeGeo([...leafOutline(1, 0.5)].reverse()), color: 0 }],
    ['an outline drawn the other way', { geo: extrudeGeo(leafOutline(1, 0.5)), color: 0 }],
  ])('look outward: %s', (_, part) => {
    const merged = mergeParts(part);
    expect(volume(merged)).toBeGreaterThan(0);
    // The stored normal must agree with the corner order too, as the volume test says nothing
    // about it.
    const normal = corner(merged, 0, 'normal');
    const edges = corner(merged, 1)
      .sub(corner(merged, 0))
      .cross(corner(merged, 2).sub(corner(merged, 0)));
    expect(edges.normalize().dot(normal)).toBeCloseTo(1);
  });

  it('run from the foot colour and sway to those of the top, in the part’s own space', () => {
    // `color` belongs to the top and `to` to the foot. The half turn puts the top at y = 4 and the
    // foot at y = 6, so a gradient taken after placement would come out reversed. The null and
    // false entries must be skipped.
    const merged = mergeParts([[null, [box({ to: 0, wind: [0, 1], rot: [0, 0, Math.PI], pos: [0, 5, 0] })]], false]);
    for (let i = 0; i < merged.getAttribute('position').count; i++) {
      // Turned upside down, the part's top is now below.
      const isTop = corner(merged, i).y < 5;
      expect(merged.getAttribute('color').getX(i)).toBe(isTop ? 1 : 0);
      expect(merged.getAttribute('wind').getX(i)).toBe(isTop ? 1 : 0);
    }
  });

  it('carry bones and sway only where a part asks for them', () => {
    expect(Object.keys(mergeParts([]).attributes)).toEqual(['position', 'normal', 'color', 'glow']);
    expect(mergeParts([]).boundingSphere?.radius).toBe(0);
    // A box has 12 triangles, 36 corners, so index 36 is the first corner of the second box. Once
    // one part names a bone, the others get bone 0.
    const rigged = mergeParts([box(), box({ bone: 3 })]);
    const { skinIndex, skinWeight } = rigged.attributes;
    expect([skinIndex?.getX(0), skinIndex?.getX(36), skinWeight?.getX(36), skinWeight?.getY(36)]).toEqual([0, 3, 1, 0]);
    expect(rigged.hasAttribute('wind')).toBe(false);
    // A bone given by name fails when the name cannot be resolved, and the message has to contain
    // it.
    expect(() => mergeParts(box({ bone: 'kok' }))).toThrow('kok');
  });

  it('hand the painter each corner’s own colour with its triangle', () => {
    const seen: number[] = [];
    const paint = (color: Color, normal: Vector3, centre: Vector3) => {
      seen.push(color.r, normal.z, centre.z);
      // The painter answers by changing the colour in place; a value above 1 shows that it is not
      // clamped.
      color.setRGB(2, 0, 0);
    };
    const geo = bladeGeometry(1, 1, 0);
    const merged = mergeParts({ geo, color: 0xffffff, to: 0, pos: [0, 0, 7], paint });
    // The first triangle has two corners at the foot and one at 0.55 of the height, hence 0, 0 and
    // 0.55. The blade is flat, so its normal is +z, and `pos` puts its centre at z = 7.
    expect(seen.slice(0, 9)).toEqual([0, 1, 7, 0, 1, 7, expect.closeTo(0.55), 1, 7]);
    expect(merged.getAttribute('color').getX(0)).toBe(2);
  });
});

describe('shapes that builders count on', () => {
  it('start where their numbers say', () => {
    expect(corner(cylGeo(1, 1, 2, 4), 0).toArray()).toEqual([0, 1, 1]);
    const quarter = torusArcGeo(1, 0.1, Math.PI / 2, 4);
    quarter.computeBoundingBox();
    expect(quarter.boundingBox?.min.toArray().map((v) => v.toFixed(1))).toEqual(['0.0', '0.0', '-0.1']);
    const faces = [0, 1, 2, 3].map((detail) => ballGeo(1, detail).getAttribute('position').count / 3);
    expect(faces).toEqual([20, 80, 180, 320]);
  });

  it('span two points, also when these are one', () => {
    const { length, midpoint, rotation } = spanFrame([1, 1, 1], [1, 1, 4]);
    expect([length, ...midpoint]).toEqual([3, 1, 1, 2.5]);
    expect(new Vector3(0, 1, 0).applyQuaternion(rotation).z).toBeCloseTo(1);
    // Two equal points have no direction; the identity rotation is expected instead of NaN.
    expect(spanFrame([1, 1, 1], [1, 1, 1]).rotation.w).toBe(1);
  });

  it('stand around a circle: a ring repeats no place, an arc has both ends', () => {
    const angles = (count: number, start: number, arc?: number): number[] => {
      const found: number[] = [];
      radial(count, (_s, _c, _i, angle) => void found.push(angle) as undefined, start, arc);
      return found.map((angle) => Number((angle / Math.PI).toFixed(3)));
    };
    // A full ring leaves out the end, which would repeat the start, while an arc of three spreads
    // over two gaps to reach both ends.
    expect(angles(4, 0)).toEqual([0, 0.5, 1, 1.5]);
    expect(angles(3, 0, Math.PI)).toEqual([0, 0.5, 1]);
    // A single item has no gap to divide by and stands at the start.
    expect(angles(1, Math.PI, 1)).toEqual([1]);
  });

  it('bend limbs in balls and end them in a tip', () => {
    const points: Point3[] = [
      [0, 0, 0],
      [0, 1, 0],
      [1, 1, 0],
    ];
    const limb = limbChain(points, 0.2, 0.1, 0, { point: true, wind: 1 });
    // Three points make two segments, the last a cone because of `point`, followed by one ball at
    // the bend.
    expect(limb.map(({ geo }) => geo.type)).toEqual(['CylinderGeometry', 'ConeGeometry', 'IcosahedronGeometry']);
    expect(limb[2]?.wind).toBeUndefined();
  });

  it('move as a group and leave the given parts alone', () => {
    const part = box({ pos: [1, 0, 0], rot: [0, 0, 0.3] });
    const [moved] = placeGroup([part], [0, Math.PI / 2, 0], [0, 5, 0], 2);
    // Scaling gives (2, 0, 0), the quarter turn about y (0, 0, -2), and the move (0, 5, -2).
    // Adding 0 turns -0 into 0, which `toEqual` tells apart.
    expect(moved?.pos?.map((v) => Math.round(v * 1e6) / 1e6 + 0)).toEqual([0, 5, -2]);
    expect([moved?.scale, part.pos]).toEqual([2, [1, 0, 0]]);
  });
});
