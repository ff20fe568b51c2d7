/*
 * Checks the models through the same entry that draws them. One sweep builds each kind at its
 * levels, up to ten, and measures the geometry, so a new entry in the building table is covered
 * without a new test. The others pin down odd input, the separation of one castle's colours from
 * the next, and the crystal tint, which is also tried on a plain box whose result can be worked
 * out by hand.
 */
import { type BufferGeometry, Color } from 'three';
import { describe, expect, it } from 'vitest';
import { BUILDINGS } from '../../../core/tables/buildings';
import { boxPrim, coloredMesh } from '../kit';
import { outwardShare } from '../outward';
import { DEFAULT_CASTLE_LOOK } from './castlelook';
import { buildBuildingMesh, crystalOverlay } from './dispatch';

/**
 * The zero box satisfies the type; a model that ended up with it would fail the height check
 * below.
 */
const boundsOf = (model: BufferGeometry) => {
  model.computeBoundingBox();
  const { min, max } = model.boundingBox ?? { min: { x: 0, y: 0, z: 0 }, max: { x: 0, y: 0, z: 0 } };
  return { min, max };
};
const colorsOf = (model: BufferGeometry): ArrayLike<number> => model.getAttribute('color').array;

describe('building models', () => {
  it.each(Object.values(BUILDINGS).map(({ id, maxLevel }) => [id, Math.min(10, maxLevel)] as const))(
    '%s is whole, stands on its plot and faces outward at every level',
    (kind, levels) => {
      for (let level = 1; level <= levels; level++) {
        const model = buildBuildingMesh(kind, level);
        const { min, max } = boundsOf(model);
        const places = model.getAttribute('position').array;
        expect(places.every(Number.isFinite), `level ${level}: every corner is somewhere`).toBe(true);
        expect(outwardShare(model), `level ${level}: faces`).toBeGreaterThan(0.995);
        // Foundations may reach below the ground, down to 0.7, but a lowest point above 0.05 would
        // leave the building floating.
        expect(min.y, `level ${level}: feet`).toBeGreaterThan(-0.7);
        expect(min.y, `level ${level}: feet`).toBeLessThan(0.05);
        expect(max.y, `level ${level}: height`).toBeGreaterThan(0.5);
        // The farthest reach from the origin along x or z in either direction, so a model that
        // sits off centre is caught too.
        const widest = Math.max(max.x, max.z, -min.x, -min.z);
        expect(widest, `level ${level}: its neighbours' ground`).toBeLessThan(6);
      }
    },
  );

  it('builds level 1 for a level below it, and nothing for what no city knows', () => {
    // `toString` is a name that plain objects inherit, so it shows that the lookup does not
    // mistake inherited names for buildings.
    const first = buildBuildingMesh('house', 1).getAttribute('position').array;
    expect(buildBuildingMesh('house', -3).getAttribute('position').array).toEqual(first);
    expect(buildBuildingMesh('toString', 1).getAttribute('position').count).toBe(0);
  });

  it('paints one castle by its look and the next by the usual one', () => {
    // The usual castle is built before and after the plum one; equal colours prove that a look
    // leaves nothing behind.
    const usual = colorsOf(buildBuildingMesh('townhall', 5));
    const plum = { ...DEFAULT_CASTLE_LOOK, skin: { ...DEFAULT_CASTLE_LOOK.skin, roof: 0x7a3fb0 } };
    expect(colorsOf(buildBuildingMesh('townhall', 5, undefined, false, plum))).not.toEqual(usual);
    expect(colorsOf(buildBuildingMesh('townhall', 5))).toEqual(usual);
    const vertices = (orn: string) =>
      buildBuildingMesh('townhall', 5, undefined, false, { ...DEFAULT_CASTLE_LOOK, orn }).getAttribute('position')
        .count;
    expect(vertices('lion')).toBeGreaterThan(vertices('none'));
  });

  it('tints only the upper part with crystal, and only kinds that the realm builds its own way', () => {
    const grey = 0x808080;
    const tower = () => coloredMesh(boxPrim(1, 2, 1), grey, { y: 1 });
    const crowned = crystalOverlay(tower(), [0, 2, 0]);
    const places = crowned.getAttribute('position');
    const colors = crowned.getAttribute('color');
    // The box is 2 tall, so its upper corners are at the very top, where the tint reaches its full
    // 0.6; the lower ones stay grey.
    const top = new Color(grey).lerp(new Color(0x6a7cff), 0.6);
    // The overlay joins its crystals behind the given geometry, so the first vertices are still
    // those of the box.
    for (let i = 0; i < tower().getAttribute('position').count; i++) {
      const wanted = places.getY(i) > 1 ? top : new Color(grey);
      expect(colors.getZ(i)).toBeCloseTo(wanted.b, 5);
    }
    const count = (kind: string, crystal: boolean) =>
      buildBuildingMesh(kind, 2, undefined, crystal).getAttribute('position').count;
    // More vertices mean that spire and pylons were added; the workshop must ignore the wish.
    expect(count('house', true)).toBeGreaterThan(count('house', false));
    expect(count('workshop', true)).toBe(count('workshop', false));
  });
});
