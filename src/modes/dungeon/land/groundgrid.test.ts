/*
 * Builds the mesh for a small land with a path, a ramped terrace and a pond, so that fine and
 * plain squares meet in many places. It then checks that squares save triangles and that no seam
 * is open. Both generators are run to their end with `atOnce`.
 */
import { expect, it } from 'vitest';
import { atOnce } from '../../../settings/slices';
import { makeField } from './field';
import { groundGeometry } from './groundgrid';
import { sampleSurface } from './surface';

it('covers the land without a gap, in large squares where it is bare', () => {
  const field = makeField({
    size: [40, 30],
    ground: {
      paths: [
        {
          points: [
            [-20, 0],
            [20, 6],
          ],
        },
      ],
      tiers: { steps: [{ z: -8, ramps: [{ x: 3, width: 6 }] }] },
    },
    water: [{ type: 'golet', at: [8, -3], r: 3 }],
  });
  const surface = atOnce(sampleSurface(field, 4, 0.5));
  const { index, attributes } = atOnce(groundGeometry(surface));
  const corners = Array.from(index?.array ?? []);
  // Six corners make the two triangles of a cell; all fine, the count would equal the number of
  // cells.
  expect(corners.length / 6).toBeLessThan(0.6 * (surface.columns - 1) * (surface.rows - 1));

  // Every edge that only one triangle has lies on the rim of the land.
  const edges = new Map<string, number>();
  for (let i = 0; i < corners.length; i += 3) {
    for (const [a, b] of [
      [0, 1],
      [1, 2],
      [2, 0],
    ] as const) {
      const key = [corners[i + a], corners[i + b]].sort().join();
      edges.set(key, (edges.get(key) ?? 0) + 1);
    }
  }
  // The rim lies at half the size plus the margin: 20 + 4 and 15 + 4.
  const onRim = (corner: number): boolean =>
    Math.abs(attributes.position?.getX(corner) ?? 0) === 24 || Math.abs(attributes.position?.getZ(corner) ?? 0) === 19;
  const open = [...edges].filter(([key, count]) => count !== 2 && !key.split(',').map(Number).every(onRim));
  expect(open).toEqual([]);
});
