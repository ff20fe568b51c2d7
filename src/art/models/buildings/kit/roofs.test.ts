/*
 * Drops vertical rays on a grid over a gable roof of each kind and expects every ray to hit, so a
 * slit fails with its x and z in the message.
 */
import { DoubleSide, Mesh, MeshBasicMaterial, Raycaster, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { joinParts } from '../../kit';
import { gableRoof, type RoofKind } from './roofs';

it.each<RoofKind>(['slate', 'shingle', 'tile', 'thatch'])('a roof of %s lets no light through', (kind) => {
  const roof = new Mesh(
    joinParts(gableRoof(3, 2, 1.4, 2, 0x808080, { kind })),
    new MeshBasicMaterial({ side: DoubleSide }),
  );
  const down = new Vector3(0, -1, 0);
  const gaps: string[] = [];
  for (const x of [-1.2, -0.5, 0.3, 1]) {
    // A step of 0.01 is finer than the 0.03 left between neighbouring slates.
    for (let z = -1; z <= 1; z += 0.01) {
      const ray = new Raycaster(new Vector3(x, 9, z), down);
      if (!ray.intersectObject(roof).length) gaps.push(`${x.toFixed(2)},${z.toFixed(2)}`);
    }
  }
  expect(gaps).toEqual([]);
});
