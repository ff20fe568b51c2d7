/*
 * Checks the part kit against results worked out separately with three's own matrices, or by hand
 * from simple solids. Parts are made by `coloredMesh`, merged by `joinParts` and moved by
 * `placeParts`, and the tests watch which of these steps change their input and which copy it.
 * Positions and normals are compared with small tolerances because the attributes hold 32-bit
 * floats.
 */
import { type BufferGeometry, Euler, Matrix3, Matrix4, Quaternion, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  headPoint,
  hexScale,
  joinParts,
  type Placement,
  type Point3,
  placeParts,
  spherePrim,
  tubeBetween,
} from './kit';

function vectors(geometry: BufferGeometry, name: string): Vector3[] {
  const attribute = geometry.getAttribute(name);
  return Array.from({ length: attribute.count }, (_, i) => new Vector3().fromBufferAttribute(attribute, i));
}

function extent(geometry: BufferGeometry): Vector3 {
  geometry.computeBoundingBox();
  return geometry.boundingBox?.getSize(new Vector3()) ?? new Vector3();
}

describe('coloredMesh', () => {
  it('gives a loose part with colour and material, and leaves an indexed source alone', () => {
    // A box comes with an index, so `coloredMesh` works on a copy. Six faces of two triangles give
    // the 36 loose vertices expected below.
    const source = boxPrim(1, 1, 1);
    const part = coloredMesh(source, 0x808080, { x: 3, m: 14 });
    expect(part.index).toBeNull();
    expect(Object.keys(part.attributes).sort()).toEqual(['color', 'mat', 'normal', 'position']);
    expect(part.getAttribute('position').count).toBe(36);
    expect(new Set(part.getAttribute('mat').array)).toEqual(new Set([14]));
    // 0x80 is 128/255 = 0.502 in sRGB, which is about 0.216 in linear light.
    expect(part.getAttribute('color').getX(35)).toBeCloseTo(0.2158, 3);
    expect(source.getAttribute('uv')).toBeDefined();
    expect(extent(source).x).toBe(1);
    // The part has no index any more, so the same object is recoloured and returned. Leaving out
    // `m` sets its material back to 0 instead of keeping 14.
    expect(coloredMesh(part, [1.7, 1.7, 1.7])).toBe(part);
    expect(part.getAttribute('color').getX(0)).toBeCloseTo(1.7, 5);
    expect(part.getAttribute('mat').getX(0)).toBe(0);
  });

  it.each<[string, Placement]>([
    ['turned about every axis', { x: 1, y: 2, z: 3, rx: 0.4, ry: 1.1, rz: -0.7 }],
    ['stretched and turned', { s: 2, sy: 0.5, rx: 1.5707, rz: 0.3 }],
    ['mirrored', { sz: -1, ry: 0.5 }],
  ])('puts a part in place, normals included: %s', (_name, at) => {
    const s = at.s ?? 1;
    const matrix = new Matrix4().compose(
      new Vector3(at.x ?? 0, at.y ?? 0, at.z ?? 0),
      new Quaternion().setFromEuler(new Euler(at.rx ?? 0, at.ry ?? 0, at.rz ?? 0)),
      new Vector3(at.sx ?? s, at.sy ?? s, at.sz ?? s),
    );
    // three takes the inverse transpose here, while the kit uses cofactors. The two differ by the
    // determinant, whose sign matters for the mirrored case.
    const upright = new Matrix3().getNormalMatrix(matrix);
    // Without an index this geometry is changed in place by `coloredMesh`, so the expected points
    // and normals must be taken before that call.
    const before = cylinderPrim(0.5, 1, 2, 5).toNonIndexed();
    const points = vectors(before, 'position').map((v) => v.applyMatrix4(matrix));
    const normals = vectors(before, 'normal').map((v) => v.applyMatrix3(upright).normalize());
    const part = coloredMesh(before, 0, at);
    for (const [i, v] of vectors(part, 'position').entries())
      expect(v.distanceTo(points[i] as Vector3)).toBeLessThan(1e-5);
    for (const [i, v] of vectors(part, 'normal').entries())
      expect(v.distanceTo(normals[i] as Vector3)).toBeLessThan(1e-5);
  });

  it('presses a part flat with scale 0 and still lights its face', () => {
    // A scale of 0 leaves no inverse matrix, but the cofactors still turn a normal to plus or
    // minus x. A normal without any x part, as at a pole, comes out as zero, so not all are
    // counted.
    const part = coloredMesh(spherePrim(), 0, { sx: 0 });
    expect(extent(part).x).toBeCloseTo(0, 6);
    expect(vectors(part, 'normal').filter((n) => Math.abs(Math.abs(n.x) - 1) < 1e-6).length).toBeGreaterThan(300);
  });
});

describe('joinParts', () => {
  it('keeps the order and the parts, and knows its bounds', () => {
    const parts = [coloredMesh(boxPrim(1, 1, 1), 0xff0000, { m: 4 }), coloredMesh(spherePrim(), 0x0000ff, { y: 10 })];
    const model = joinParts(parts);
    expect(model.getAttribute('color').getX(35)).toBe(1);
    expect(model.getAttribute('color').getZ(36)).toBe(1);
    expect(model.getAttribute('mat').getX(35)).toBe(4);
    expect(model.getAttribute('mat').getX(36)).toBe(0);
    // The box begins at -0.5 and the sphere ends at 11, so the middle is (11 - 0.5) / 2 = 5.25.
    // Doubling the model moves it to 10.5.
    expect(model.boundingSphere?.center.y).toBeCloseTo(5.25, 1);
    placeParts([model], { s: 2 });
    expect(model.boundingSphere?.center.y).toBeCloseTo(10.5, 1);
    // The sphere is still 2 high: the merged model has arrays of its own, so scaling it leaves the
    // parts alone.
    expect(parts[1] && extent(parts[1]).y).toBeCloseTo(2, 5);
  });

  it('refuses parts that do not fit together', () => {
    const odd = coloredMesh(boxPrim(1, 1, 1), 0);
    odd.deleteAttribute('mat');
    expect(() => joinParts([coloredMesh(boxPrim(1, 1, 1), 0), odd])).toThrow(/cannot join 2 parts/);
    expect(() => joinParts([])).toThrow(/cannot join/);
  });
});

it('a tube runs from a to b, wide end first, whichever way it points', () => {
  const ends: [Point3, Point3][] = [
    [
      [0, 0, 0],
      [0, 0, 1],
    ],
    [
      [1, 2, 3],
      [1, -2, 3],
    ],
    [
      [0, 1, 0],
      [2, 2, -3],
    ],
  ];
  for (const [a, b] of ends) {
    const [from, to] = [new Vector3(...a), new Vector3(...b)];
    const axis = to.clone().sub(from).normalize();
    for (const v of vectors(tubeBetween(a, b, 0.4, 0.1, 0), 'position')) {
      // The tube has a single height segment, so each vertex lies at one end or the other. The
      // middle of a cap is at distance 0, hence an upper limit and not an exact radius.
      const along = v.clone().sub(from).dot(axis);
      const nearStart = Math.abs(along) < 1e-5;
      expect(nearStart || Math.abs(along - from.distanceTo(to)) < 1e-5).toBe(true);
      expect(v.distanceTo(nearStart ? from : to)).toBeLessThan(nearStart ? 0.401 : 0.101);
    }
  }
});

it('headPoint lays a part on the surface, its front outward', () => {
  const head = { y: 1.45, r: 0.42 };
  expect(headPoint(head, 0, 0)).toMatchObject({ x: 0.42, y: 1.45, z: 0 });
  const at = headPoint(head, 0.5, -1.2, 0.05);
  const centre = new Vector3(0, 1.45, 0);
  const outward = new Vector3(at.x, at.y, at.z).sub(centre);
  expect(outward.length()).toBeCloseTo(0.47, 6);
  const front = new Vector3(1, 0, 0).applyEuler(new Euler(0, at.ry, at.rz));
  expect(front.distanceTo(outward.normalize())).toBeLessThan(1e-6);
});

it('halves a colour in linear light', () => {
  // 0x80 is 0.216 in linear light; half of it, 0.108, goes back to sRGB as 92, which is 0x5c.
  // Halving the hex value itself would give 0x40.
  expect(hexScale(0x808080, 0.5)).toBe(0x5c5c5c);
});
