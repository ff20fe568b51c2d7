/*
 * Builds each skin of every class that has at least one builder, in both looks, and compares it
 * with the same hero without a skin. The cases are computed from the skin table and the registry
 * while the file loads, so a new skin is covered without edits here.
 */
import type { BufferGeometry } from 'three';
import { describe, expect, it } from 'vitest';
import { SKINS } from '../../../core/tables/skins';
import { buildHeroGeometry } from '../heroes/assembly';
import { heightRange } from '../vertexkit';
import { findSkinBuilder, SKIN_BUILDERS } from './registry';

const COLOR = 0x3a7ac8;

const pointsOf = (hero: BufferGeometry): ArrayLike<number> => hero.getAttribute('position').array;

/** Classes whose skins are still to come have no builder at all; half a class is a mistake. */
const built = SKINS.filter(({ cls }) => Object.keys(SKIN_BUILDERS).some((id) => id.startsWith(`${cls}.`)));

describe('skins', () => {
  it.each(built.flatMap(({ id, cls }) => [false, true].map((lash) => ({ id, cls, lash }))))(
    '$id, feminine $lash: stands on the ground, has hands, is not the plain class',
    ({ id, cls, lash }) => {
      const builder = findSkinBuilder(id);
      if (!builder) throw new Error('no builder');
      expect(builder(COLOR, lash).hands?.c).toBeTypeOf('number');

      // The null entry yields the plain hero, with the same colour and look, so a difference can
      // come only from the skin.
      const [skinned, plain] = [id, null].map((skin) => buildHeroGeometry(cls, COLOR, undefined, lash, skin));
      if (!skinned || !plain) throw new Error('no hero');
      expect(Array.from(pointsOf(skinned)).every(Number.isFinite)).toBe(true);
      const [foot, top] = heightRange(skinned);
      expect(foot).toBeGreaterThan(-0.06);
      expect(foot).toBeLessThan(0.06);
      expect(top).toBeGreaterThan(1.3);
      expect(pointsOf(skinned)).not.toEqual(pointsOf(plain));
    },
  );

  it('knows only its own ids', () => {
    // 'constructor' exists on ordinary objects through their prototype, so a bare property lookup
    // would wrongly find something.
    for (const id of ['', null, undefined, 'constructor', 'golem.mos']) expect(findSkinBuilder(id)).toBeNull();
    // The opposite direction: a builder whose id is absent from the table fails here.
    expect(Object.keys(SKIN_BUILDERS).filter((id) => !SKINS.some((skin) => skin.id === id))).toEqual([]);
  });
});
