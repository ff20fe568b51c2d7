/*
 * Checks finished parts and colours: accents stay colourful for grey classes, the rocket's glove
 * meets its launcher, and flipWinding turns faces and normals together.
 */
import { Box3, type BufferAttribute, type BufferGeometry, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import { boxPrim, coloredMesh } from '../kit';
import { outwardShare } from '../outward';
import { flipWinding } from './cloth';
import { colorSpread } from './ghost';
import { medicAccent } from './medic';
import { LIMB_HANDS, WEAPON_HAND } from './parts';
import { launcherMesh, rocketBody } from './rocket';
import { rogueAccent } from './rogue';

function boxOf(part: BufferGeometry): Box3 {
  return new Box3().setFromBufferAttribute(part.getAttribute('position') as BufferAttribute);
}

describe('class bodies', () => {
  it.each([
    ['rogue', rogueAccent],
    ['medic', medicAccent],
  ])('%s wears a strong colour even when the class colour is grey', (_name, accent) => {
    for (const grey of [0x000000, 0x808080, 0xffffff]) expect(colorSpread(accent(grey))).toBeGreaterThan(0.3);
  });

  it('the rocket closes its left hand on the grip of the launcher', () => {
    const hands = rocketBody(0xd8602a).p.filter((part) => part.userData.limb === LIMB_HANDS);
    // Both hands carry the same tag, so the one that reaches farthest to the front is taken.
    const [glove] = hands.map(boxOf).sort((a, b) => b.max.x - a.max.x);
    // The launcher is modelled around the hand that holds it and must be moved there before the
    // boxes can be compared.
    const grips = launcherMesh().map((part) => boxOf(part).translate(new Vector3(...WEAPON_HAND)));
    const centre = glove?.getCenter(new Vector3()) ?? new Vector3();
    expect(grips.some((grip) => grip.containsPoint(centre))).toBe(true);
  });
});

it('a flipped surface faces the other way and still agrees with its normals', () => {
  for (const box of [boxPrim(1, 1, 1), coloredMesh(boxPrim(1, 1, 1), 0)]) {
    // Read before the flip, because flipWinding negates the normals in place. It swaps the second
    // and third corner of a triangle, so vertex 0 stays comparable.
    const before = new Vector3().fromBufferAttribute(box.getAttribute('normal'), 0);
    const flipped = coloredMesh(flipWinding(box), 0);
    expect(outwardShare(flipped)).toBe(1);
    expect(new Vector3().fromBufferAttribute(flipped.getAttribute('normal'), 0).dot(before)).toBe(-1);
  }
});
