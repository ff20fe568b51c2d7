/*
 * Builds the battle grounds without a canvas and checks the geometry they leave behind:
 * repeatable, finite, within a triangle budget and clear of the fighting area. A fixed seed and a
 * mute pen make two builds comparable number by number. A last test dresses a siege with different
 * tactics and looks at the parts that result.
 */
import { describe, expect, test } from 'vitest';
import type { Pen } from '../../../art/drawing/paint';
import { joinParts } from '../../../art/models/kit';
import { mulberry32 } from '../../../core/rand';
import { atOnce } from '../../../settings/slices';
import { type BackdropParts, type BackdropTheme, emptyParts, type SiegeLook } from './kit';
import { BACKDROP_THEMES, backdropOf } from './table';

/** Takes every stroke and draws nothing. */
const pen = new Proxy({} as Pen, {
  // Any property reads as a function that does nothing. Gradients are the exception, since
  // painters call `addColorStop` on what they get back.
  get: (_, key) => (key === 'createRadialGradient' ? () => ({ addColorStop: () => {} }) : () => {}),
  // A setter trap that didn't return true would throw in strict module code.
  set: () => true,
});

function built(theme: BackdropTheme, seed = 5): BackdropParts {
  const parts = emptyParts();
  atOnce(theme.build(parts, mulberry32(seed), pen, theme.glow ? pen : null));
  return parts;
}

/**
 * Empty lists are dropped, so both builds must fill the same ones for the indices to match.
 */
const lists = ({ solid, far, glow, water, veil }: BackdropParts) =>
  [solid, far.map(({ geo }) => geo), glow, water, veil].filter((list) => list.length > 0);

/**
 * Each table index with no place, then five named places at tier 8.
 */
const GROUNDS = [
  ...BACKDROP_THEMES.map((_, tier) => [tier, ''] as const),
  ...['gate', 'out', 'in', 'hall', 'camp'].map((place) => [8, place] as const),
];

describe.each(GROUNDS)('ground %i %s', (tier, place) => {
  const theme = backdropOf(tier, place);
  const parts = built(theme);

  test('looks the same each time and is cheap enough to fight on', () => {
    const again = built(theme);
    let triangles = 0;
    lists(parts).forEach((list, i) => {
      const whole = joinParts(list).getAttribute('position');
      const other = joinParts(lists(again)[i] ?? []).getAttribute('position');
      // NaN differs from itself, but the finite check also catches an infinity that both builds
      // share.
      expect(whole.array.every((v, k) => Number.isFinite(v) && v === other.array[k])).toBe(true);
      triangles += whole.count / 3;
    });
    expect(parts.far.map(({ at }) => at)).toEqual(again.far.map(({ at }) => at));
    expect(triangles).toBeLessThan(300_000);
  });

  test('leaves room for the fighters', () => {
    // The gate of a keep spans the battle itself.
    if (place === 'gate') return;
    // A part counts as tall if one of its vertices lies between 1.6 and 4 high and less than 8
    // from the centre. Low clutter and things overhead pass.
    const tall = parts.solid.filter((part) => {
      const at = part.getAttribute('position');
      return Array.from({ length: at.count }, (_, i) => i).some(
        (i) => at.getY(i) > 1.6 && at.getY(i) < 4 && Math.hypot(at.getX(i), at.getZ(i)) < 8,
      );
    });
    expect(tall).toHaveLength(0);
  });
});

test('tactics dress a siege', () => {
  const dressed = (look: SiegeLook): BackdropParts => {
    const parts = emptyParts();
    BACKDROP_THEMES[9]?.dress?.(parts, mulberry32(1), look);
    return parts;
  };
  const bare = dressed({});
  expect(bare.solid).toHaveLength(2);
  expect(dressed({ tac: 'storm', dtac: '' }).solid.length).toBeGreaterThan(50);
  expect(dressed({ tac: 'gate', dtac: 'oil' }).vents).toHaveLength(2);
  // Open leaves stand across the wall, not along it.
  const [shut] = bare.solid;
  // The first solid is a gate leaf; when open it must reach over 1 further towards negative z than
  // when shut.
  const [open] = dressed({ tac: '', dtac: 'sortie' }).solid;
  shut?.computeBoundingBox();
  open?.computeBoundingBox();
  expect(open?.boundingBox?.min.z).toBeLessThan((shut?.boundingBox?.min.z ?? 0) - 1);
});
