/*
 * Builds the bosses through the registry and checks the finished geometry together with the motion
 * record kept in its userData. In the first suite each type is built once, while tests are
 * collected, and its three checks share that body, so none of them may change it. The second suite
 * covers keys, name heights, the recoloured sky beasts and repeatable building.
 */
import { describe, expect, it } from 'vitest';
import { MONSTERS } from '../../../core/tables/monsters';
import type { Clip, MotionRecord, Track } from '../motion';
import { outwardShare } from '../outward';
import {
  ANCIENT_TYPES,
  hasBossModel,
  monsterGeometry,
  monsterKey,
  OLD_BOSS_TYPES,
  REALM_BOSS_TYPES,
  topAt,
  WB_BOSS_TYPES,
} from './registry';

/**
 * A type that is not in the table falls back to 'blob' and colour 0. Building also records the
 * body's height, which topAt reads later.
 */
function build(type: string) {
  const { model = 'blob', color = 0 } = MONSTERS[type] ?? {};
  const geometry = monsterGeometry(type, model, color);
  return { geometry, motion: geometry.userData.motion as MotionRecord };
}

/**
 * Takes the values of the first and last keys; an empty track gives undefined twice and so fails a
 * comparison with zeros.
 */
const ends = (track: Track): readonly (number | undefined)[] => [track[0]?.[1], track.at(-1)?.[1]];

function tracksOf({ bones = {}, body = {}, morph = {} }: Clip): Track[] {
  return [...Object.values(bones).flatMap((turns) => Object.values(turns)), ...Object.values({ ...body, ...morph })];
}

// Sky beasts are the ancient ones in other colours.
const BODIES = [...REALM_BOSS_TYPES, ...OLD_BOSS_TYPES, ...ANCIENT_TYPES.slice(0, 6), ...WB_BOSS_TYPES];

describe.each(BODIES)('the body of %s', (type) => {
  const { geometry, motion } = build(type);

  it('is whole, faces outward and stands on the ground', () => {
    expect(geometry.getAttribute('position').array.every(Number.isFinite)).toBe(true);
    expect(outwardShare(geometry.toNonIndexed())).toBeGreaterThan(0.98);
    const low = geometry.boundingBox?.min.y;
    expect(low).toBeLessThan(0.1);
    // The others stand; a swimmer is half under water.
    if (motion.kind !== 'swim') expect(low).toBeGreaterThan(-0.35);
  });

  it('hangs on its own bones', () => {
    const index = geometry.getAttribute('skinIndex').array;
    const weight = geometry.getAttribute('skinWeight').array;
    // Bone numbers start at 1 because 0 is the root, so the highest number equals the count of
    // bones. This also proves that the last bone carries some vertices.
    expect(Math.max(...new Set(index))).toBe(motion.bones?.length);
    for (let i = 0; i < weight.length; i += 4) {
      // Skinning fills just the first two of the four slots, own bone and parent, so these must
      // add up to 1.
      expect((weight[i] ?? 0) + (weight[i + 1] ?? 0)).toBeCloseTo(1, 5);
    }
  });

  it('strikes, roars and falls with bones that it has', () => {
    const { light, heavy, roar, die } = motion.atk ?? {};
    const names = ['', ...(motion.bones ?? []).map(({ name }) => name)];
    for (const clip of [light, heavy, roar, die]) {
      if (!clip) throw new Error(`${type} lacks a clip.`);
      expect(names).toEqual(expect.arrayContaining(Object.keys(clip.bones ?? {})));
      if (clip.fx) expect(names).toContain(clip.fx.bone);
      // A clip that ends must start and finish at rest, or the body would jump; the fall is exempt
      // because it holds its last pose.
      if (clip !== die) for (const track of tracksOf(clip)) expect(ends(track)).toEqual([0, 0]);
    }
    expect(die?.hold).toBe(true);
  });
});

describe('the registry of great bosses', () => {
  it('leaves other monsters to their plain models', () => {
    expect(hasBossModel('blob')).toBe(false);
    // 0xff0000 is 16711680 in decimal.
    expect(monsterKey('blob', 'blob', 0xff0000)).toBe('blob:16711680');
    expect(monsterKey('lich', 'lich', 0xff0000)).toBe('lich');
    expect(monsterGeometry('blob', 'blob', 0xff0000).userData.motion).toBeUndefined();
  });

  it('hangs names above the head, but never too low', () => {
    // No height is recorded for a plain model, so 0 + 0.15 loses to the floor of 2.6.
    expect(topAt('blob')).toBe(2.6);
    const { geometry } = build('giantking');
    // Positions are stored as x, y, z, so index 1 of each three is the height.
    const heights = geometry.getAttribute('position').array.filter((_value, i) => i % 3 === 1);
    expect(topAt('giantking')).toBeCloseTo(Math.max(...heights) + 0.15);
  });

  it('gives sky beasts other eyes and nothing else', () => {
    const colors = ['sabretooth', 'skysabre'].map((type) =>
      Array.from(monsterGeometry(type, '', 0xc8a070).getAttribute('color').array),
    );
    // Counts colour components, not vertices: one recoloured vertex can add up to three.
    const changed = colors[0]?.filter((value, i) => value !== colors[1]?.[i]).length ?? 0;
    expect(changed).toBeGreaterThan(50);
    expect(changed).toBeLessThan(0.1 * (colors[0]?.length ?? 0));
  });

  it('builds the same body every time', () => {
    const [a, b] = [build('golem'), build('golem')].map(({ geometry }) => geometry.getAttribute('position').array);
    expect(a).toEqual(b);
  });
});
