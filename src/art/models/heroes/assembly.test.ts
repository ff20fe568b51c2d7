/*
 * Tests the hero meshes from the single steps up to the finished figure. Tiny hand-made geometries
 * pin down how far each limb moves in each morph target and which surface kind a part gets. Then
 * the classes from the table are built with and without lashes and checked for ground contact,
 * outward faces and repeatable output.
 */
import { BufferAttribute, type BufferGeometry, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import { CLASSES } from '../../../core/tables/classes';
import { boxPrim, coloredMesh, joinParts, tagLimb } from '../kit';
import { outwardShare } from '../outward';
import { heightRange } from '../vertexkit';
import { buildHeroGeometry } from './assembly';
import { classBody } from './classes';
import { addLimbMorphs, surfAttribute } from './heromesh';
import { glowColor, SURF_KIND } from './parts';

/**
 * Rounds away float noise to four decimals. Adding 0 turns a negative zero into a plain one, which
 * toEqual would otherwise tell apart.
 */
function moved(geometry: BufferGeometry, target: number, vertex: number): number[] {
  const by = geometry.morphAttributes.position?.[target];
  if (!by) throw new Error(`no target ${target}`);
  return new Vector3()
    .fromBufferAttribute(by as BufferAttribute, vertex)
    .toArray()
    .map((v) => Math.round(v * 1e4) / 1e4 + 0);
}

/** One vertex for each limb and height. */
function limbs(rows: readonly (readonly [limb: number, y: number])[]): BufferGeometry {
  const parts = rows.map(([limb, y]) => {
    // A box without size puts all its 36 vertices on one point, so the first vertex of each part
    // can speak for the whole part.
    const [part] = tagLimb(limb, [coloredMesh(boxPrim(0, 0, 0), 0, { x: 0.1, y, z: 0.2 })]);
    return part.setAttribute('limb', new BufferAttribute(new Float32Array(36).fill(limb), 1));
  });
  const geometry = joinParts(parts);
  addLimbMorphs(geometry);
  return geometry;
}

describe('addLimbMorphs', () => {
  it('moves each limb by its own height', () => {
    const geometry = limbs([
      [1, 0.2],
      [2, 0.2],
      [1, 0.5],
      [3, 0.74],
      [4, 1.2],
      [7, 0.78],
      [0, 0.1],
    ]);
    // Reads one vertex per row above, in the same order; the parts lie 36 vertices apart.
    const at = (target: number) => [0, 1, 2, 3, 4, 5, 6].map((part) => moved(geometry, target, part * 36));
    const still = [0, 0, 0];
    // The legs take targets 0 to 2: the stride, then a lift for each leg. Sit and tuck follow.
    expect(geometry.userData.mc).toEqual({ sit: 3, tuck: 4 });
    expect(at(0)).toEqual([[0.26, 0, 0], [-0.26, 0, 0], still, [-0.15, 0, 0], [-0.15, 0, 0], still, still]);
    expect(at(1)).toEqual([[0, 0.1, 0], still, still, still, still, still, still]);
    expect(at(2)).toEqual([still, [0, 0.1, 0], still, still, still, still, still]);
    expect(at(3)).toEqual([
      [0.3, 0.14, 0],
      [0.3, 0.14, 0],
      still,
      [0.12, -0.2, 0.12],
      [0.12, -0.2, 0.12],
      still,
      still,
    ]);
    // Every part that moves here ends at the same point, x 0, y 0.8, z 0. The one at 1.2 drops by
    // 0.4, the one at 0.74 rises by 0.06.
    expect(at(4)).toEqual([still, still, still, [-0.1, 0.06, -0.2], [-0.1, -0.4, -0.2], [-0.1, 0.02, -0.2], still]);
    expect(geometry.hasAttribute('limb')).toBe(false);
  });

  it('gives a body without legs two targets, and a stiff one none', () => {
    // Without limbs 1 and 2 the three leg targets are left out, so sit moves up to index 0.
    expect(limbs([[5, 0.1]]).userData.mc).toEqual({ sit: 0, tuck: 1 });
    const stiff = limbs([[0, 0.1]]);
    expect([stiff.morphAttributes.position, stiff.userData.mc]).toEqual([undefined, undefined]);
  });
});

describe('surfAttribute', () => {
  const part = (color: Parameters<typeof coloredMesh>[1]) => coloredMesh(boxPrim(1, 1, 1), color);
  it.each([
    ['gold by its colour', part(0xe0b030), SURF_KIND.GOLD],
    ['a glowing part is no metal', part(glowColor(0xe0b030, 2)), SURF_KIND.MATTE],
    ['cloth', part(0x7a48d8), SURF_KIND.MATTE],
    ['a tag wins', Object.assign(part(0xe0b030), { userData: { surf: SURF_KIND.GEM } }), SURF_KIND.GEM],
  ])('%s', (_name, geometry, kind) => {
    // Comparing sets demands one single kind across all vertices of the part.
    expect(new Set(surfAttribute(geometry).array)).toEqual(new Set([kind]));
  });
});

describe('heroes', () => {
  const looks = CLASSES.flatMap(({ id, color, body }) => [false, true].map((lash) => ({ id, color, body, lash })));

  it.each(looks)('$id, lash $lash: stands on the ground, faces outward, and comes out the same twice', (look) => {
    const { p } = classBody(look.id, look.color, look.lash);
    // Keeps the failing parts in the list, so a failure shows them instead of a bare false.
    expect(p.filter((part) => outwardShare(part) < 0.999)).toEqual([]);
    // Two builds in a row reveal randomness, or shared parts that the first build has changed.
    const [one, two] = [0, 1].map(() => buildHeroGeometry(look.id, look.color, look.body, look.lash)) as [
      BufferGeometry,
      BufferGeometry,
    ];
    expect(one.getAttribute('position').array).toEqual(two.getAttribute('position').array);
    expect(one.getAttribute('color').array).toEqual(two.getAttribute('color').array);
    const [low, high] = heightRange(one);
    // The ghost's iron ball is sunk into the ground.
    expect(low).toBeGreaterThan(look.id === 'ghost' ? -0.21 : -0.05);
    expect(low).toBeLessThan(0.2);
    expect(high).toBeGreaterThan(1.3);
    expect(one.userData.mc.tuck).toBe(one.userData.mc.sit + 1);
  });

  it('wears no flower without lashes, and its class body when nobody made the skin', () => {
    const count = (lash: boolean, skin?: string) =>
      buildHeroGeometry('engineer', 0, undefined, lash, skin).getAttribute('position').count;
    expect(count(true)).toBeGreaterThan(count(false));
    // An unknown skin id must fall back to the class body, so the vertex count stays the same.
    expect(count(false, 'engineer.unknown')).toBe(count(false));
  });
});
