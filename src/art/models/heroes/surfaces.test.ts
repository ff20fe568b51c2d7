/*
 * Checks the surface builders through the geometry they return: vertex counts, sizes, normals and
 * colours. Small helpers turn buffer attributes into vectors, and the expected numbers are worked
 * out from the shape parameters. Several cases choose grids or step counts that put vertices
 * exactly where a value is measured, so changing those inputs can break an expectation without any
 * change in the builders.
 */
import { type BufferGeometry, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import { boxPrim, coloredMesh, linearColor, type Point3 } from '../kit';
import { outwardShare } from '../outward';
import { EGG_BODY } from './parts';
import {
  beadRing,
  bodyRadiusAt,
  eggOutward,
  gridSurface,
  gridSurfaceByNormals,
  gridSurfaceCellColors,
  pathStrip,
  roundedBox,
  roundedPlate,
  steelShade,
} from './surfaces';

const RED = 0xff0000;

function vertices(part: BufferGeometry, name: string): Vector3[] {
  const from = part.getAttribute(name);
  return Array.from({ length: from.count }, (_, i) => new Vector3().fromBufferAttribute(from, i));
}

function size(part: BufferGeometry): number[] {
  part.computeBoundingBox();
  return part.boundingBox?.getSize(new Vector3()).toArray() ?? [];
}

/** A cap over the origin: a pole, then closed rings. */
const cap: Point3[][] = [0, 0.4, 0.8].map((polar) =>
  Array.from({ length: 9 }, (_, i) => {
    // The ninth point repeats the first exactly, which closes the ring. At polar 0 the whole row
    // falls on one point, the pole.
    const a = ((i % 8) * Math.PI) / 4;
    return [Math.sin(polar) * Math.cos(a), Math.cos(polar), Math.sin(polar) * Math.sin(a)];
  }),
);

describe('grid surfaces', () => {
  it('close at a pole and along the seam, and turn to the side they are told', () => {
    const out = gridSurface(cap, RED, (p) => p);
    const inside = gridSurface(cap, RED, ([x, y, z]) => [-x, -y, -z]);
    // Cells at the pole keep one triangle because the other has no area: 8 there, plus 8 * 2 in
    // the next band, with three vertices each.
    expect(out.getAttribute('position').count).toBe((8 + 16) * 3);
    expect(outwardShare(out)).toBe(1);
    // On a unit sphere a point is also its own normal. Smoothed normals of so coarse a grid only
    // come close, hence 0.97.
    const points = vertices(out, 'position');
    for (const [i, normal] of vertices(out, 'normal').entries())
      expect(normal.dot(points[i] as Vector3)).toBeGreaterThan(0.97);
    expect(vertices(inside, 'normal')[0]?.y).toBeCloseTo(-1, 5);
    const byNormals = gridSurfaceByNormals(cap, cap, RED);
    expect(byNormals.getAttribute('position').array).toEqual(out.getAttribute('position').array);
  });

  it('keep cell and colour together when a corner collapses', () => {
    const grid: Point3[][] = [
      [
        [0, 0, 0],
        [0, 0, 0],
        [0, 0, 2],
      ],
      [
        [1, 0, 0],
        [1, 0, 1],
        [1, 0, 2],
      ],
    ];
    // The first two points coincide, so column 0 loses a triangle. Its colour entry must go too,
    // or the blue of column 1 would start too early or too late.
    const part = gridSurfaceCellColors(
      grid,
      (_row, column) => (column ? 0x0000ff : RED),
      () => [0, 1, 0],
    );
    const colors = vertices(part, 'color').map((c) => (c.x ? 'red' : 'blue'));
    expect(colors).toEqual([...Array(3).fill('red'), ...Array(6).fill('blue')]);
  });
});

describe('plates', () => {
  it('have the size asked for, and dark bevels wherever they stand', () => {
    const box = roundedBox(0.28, 0.22, 0.27, 0.035);
    for (const [i, length] of [0.28, 0.22, 0.27].entries()) expect(size(box)[i]).toBeCloseTo(length, 5);
    const plate = roundedPlate(0.28, 0.22, 0.27, 0.035, 0xffffff, { rx: 0.7 });
    const tones = vertices(plate, 'color').map((c) => c.x.toFixed(2));
    expect(new Set(tones)).toEqual(new Set(['1.00', '0.62']));
    // Four bevels at the front and four at the back, two triangles each. The tilt of 0.7 must not
    // matter, since bevels are picked before the plate is placed.
    expect(tones.filter((tone) => tone === '0.62')).toHaveLength(8 * 2 * 3);
  });
});

describe('beadRing', () => {
  it('is thickest at its beads, the first one at the front', () => {
    // With 24 steps there is a vertex every 15 degrees, so beads (every 60) and gaps (30 from a
    // bead) are hit exactly.
    const ring = vertices(beadRing(0.5, 0.05, 1, 6, RED, 0, { steps: 24, sides: 8 }), 'position');
    const reach = (angle: number) =>
      Math.max(...ring.filter((p) => Math.abs(Math.atan2(p.z, p.x) - angle) < 0.01).map((p) => Math.hypot(p.x, p.z)));
    expect(reach(0)).toBeCloseTo(0.5 + 0.05 * 1.18, 4);
    expect(reach(Math.PI / 3)).toBeCloseTo(reach(0), 4);
    expect(reach(Math.PI / 6)).toBeCloseTo(0.5 + 0.05 * 0.78, 4);
  });
});

describe('on the egg', () => {
  it('knows how wide it is', () => {
    // A height of 2 is beyond the egg, where the radius stops at 0 and only the margin is left.
    expect([bodyRadiusAt(EGG_BODY.y), bodyRadiusAt(2, 0.02)]).toEqual([0.58, 0.02]);
  });

  it.each([
    [
      'around the belly the strip is wide upward',
      [
        [0, -0.2],
        [0, 0],
        [0, 0.2],
      ] as const,
      1,
    ],
    [
      'up the front it is wide sideways',
      [
        [-0.2, 0],
        [0, 0],
        [0.2, 0],
      ] as const,
      2,
    ],
  ])('%s', (_name, path, axis) => {
    const strip = pathStrip(path, 0.03, 0.01, RED);
    // The strip is 2 * 0.03 wide. Upward, that width becomes an angle over the reach 0.58 + 0.01
    // and is stretched by the egg's height, giving about 0.072.
    expect(size(strip)[axis]).toBeCloseTo(axis === 1 ? (0.06 * 0.706) / 0.59 : 0.06, 2);
    for (const [i, normal] of vertices(strip, 'normal').entries())
      expect(
        normal.dot(new Vector3(...eggOutward(vertices(strip, 'position')[i]?.toArray() ?? [0, 0, 0]))),
      ).toBeGreaterThan(0);
  });
});

it('steelShade jumps to light at the knee', () => {
  // The box has no height, so its vertices share one y; dividing by the base colour leaves the
  // bare shading factor.
  const tone = (y: number) => {
    const part = steelShade(coloredMesh(boxPrim(1, 0, 1), 0x808080, { y }), 0, 1);
    return part.getAttribute('color').getX(0) / linearColor(0x808080)[0];
  };
  expect(tone(0)).toBeCloseTo(0.5, 5);
  expect(tone(0.4199)).toBeCloseTo(0.8, 3);
  expect(tone(0.4201)).toBeCloseTo(1, 3);
});
