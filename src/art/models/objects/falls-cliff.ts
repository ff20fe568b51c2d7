/*
 * Builds a rock wall by sweeping a side-on section along x and skinning the stations into
 * triangles, then dresses it with plants and boulders. The mesh and the dressing both read
 * cliffProfile, so plants follow a change of shape. Variation fades to nothing at x = -3 and 3,
 * which lets different variants share a seam. The rock's form depends on the variant alone,
 * through its seed, while the passed rng shapes the dressing, in call order.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { moved } from '../points';
import { type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import {
  FALLS_LEAF,
  FALLS_MOSS_DARK,
  FALLS_MOSS_LIGHT,
  FALLS_ROCK_DARK,
  FALLS_ROCK_LIGHT,
  FALLS_VINE,
  flowerColor,
  grassTuft,
  hangingVine,
  mossBoulder,
  mossCushion,
  smallFlower,
} from './falls-kit';

/** A stepped cliff in pieces of 6 that meet end to end, whatever their variants. */

const TIER_HEIGHTS = [-0.3, 1.5, 3.1, 4.9, 6.6, 8.3, 10] as const;
const TIER_DEPTHS = [1.75, 1.45, 1.2, 0.85, 0.65, 0.35] as const;

/** Points of the section: 2t is the foot of tier t, 2t + 1 its top. */
const LIP = 12;
/**
 * Point 12 is the rim's lower edge and 13 its upper one; four more run over the top and down the
 * back, 18 in all.
 */
const CREST = 13;

type ProfilePoint = readonly [depth: number, height: number];

/** Nothing but the plain section at both ends. */
const cliffEndFade = (x: number): number => 1 - Math.min(1, Math.abs(x) / 3) ** 4;

/**
 * A smooth hump: 1 at the centre, 0 from half outwards, and (1 - 0.25) squared = 0.5625 midway.
 * Clamping before the outer square matters, as squaring a negative would raise the far parts
 * again.
 */
const bump = (x: number, centre: number, half: number): number => Math.max(0, 1 - ((x - centre) / half) ** 2) ** 2;

/**
 * Positive values push a tier forward, negative ones cut into it. cliffProfile scales the result
 * by the end fade.
 */
function tierBump(variant: number, tier: number, x: number): number {
  if (variant === 0) {
    if (tier < 2) return 0.3 * bump(x, -1.5, 1);
    return tier === 3 || tier === 4 ? -0.6 * bump(x, 0.5, 1.7) : 0;
  }
  if (variant === 1) return tier < 4 ? 0.6 * bump(x, 0.2, 1.3) * (1 - 0.1 * tier) : -0.3 * bump(x, 0.2, 1.6);
  // A grotto at the foot under an overhanging lintel.
  if (tier < 2) return -0.95 * bump(x, -0.3, 1.15);
  // Tier 2 juts out over the recess in tiers 0 and 1. Both humps centre on x = -0.3, and so do the
  // shading in cliffPainter and the extra vines in cliffWall, so move them together.
  if (tier === 2) return 0.3 * bump(x, -0.3, 1.6);
  return tier === 4 ? -0.35 * bump(x, 1.3, 1) : 0;
}

function cliffProfile(variant: number, seed: number, x: number): ProfilePoint[] {
  const fade = cliffEndFade(x);
  const heights = TIER_HEIGHTS.map((height, j) => {
    if (j === 0) return height;
    return height + fade * (valueNoise3(0.55 * x + seed, 2.7 * j, 1.3) - 0.5) * (j === 6 ? 1.3 : 0.8);
  });
  const points: ProfilePoint[] = TIER_DEPTHS.flatMap((plain, t) => {
    const rough = (valueNoise3(0.8 * x + seed, 1.9 * t, 4.4) - 0.5) * 0.7;
    // The floor holds this noise constant over stretches 1.3 wide, so the rock steps like blocks;
    // 0.41 * t shifts the joints from tier to tier.
    const block = (valueNoise3(5.3 * Math.floor(x / 1.3 + 0.41 * t + seed), 3.1 * t, seed) - 0.5) * 0.8;
    const depth = plain + fade * (rough + block + tierBump(variant, t, x));
    const lean = fade * 0.34 * (valueNoise3(0.9 * x + seed, 5.1 * t, 8.8) - 0.38);
    // A tier's top and the next tier's foot share a height, which makes the ledge between them. At
    // x = 3, where fade is 0, tier 0 ends at depth 1.75 and tier 1 starts at 1.45 + 0.05 = 1.5,
    // both at height 1.5: a ledge 0.25 deep.
    return [
      [depth + (t ? 0.05 : 0.3), heights[t] as number],
      [depth + lean, heights[t + 1] as number],
    ] as const;
  });
  const [z, y] = points[LIP - 1] as ProfilePoint;
  points.push([z + 0.3, y + 0.06], [z + 0.34, y + 0.3], [-0.5, y + 0.44], [-1.7, y + 0.26], [-1.95, 5.4], [-2, -0.3]);
  return points;
}

const END = 3.16;
const STATIONS = [-END, ...Array.from({ length: 13 }, (_, i) => -3 + i / 2), END];

function cliffGeometry(variant: number, seed: number): Triangle[] {
  const sections = STATIONS.map((x, s) => {
    const end = Math.abs(x) === END;
    return cliffProfile(variant, seed, clamp(x, -3, 3)).map(([z, y], k): Point3 => {
      // The outermost stations repeat the section of x = -3 or 3, shrunk a little about height 5
      // and depth -0.3, so height 10 becomes 9.875. They tuck 0.16 into the neighbouring piece.
      if (end) return [x, 5 + 0.975 * (y - 5), -0.3 + 0.95 * (z + 0.3)];
      // Stations 1 and 13 are the seams at x = -3 and 3. They must stay unmoved, or adjoining
      // pieces would not meet.
      const jitter = s > 1 && s < 13 ? (valueNoise3(7.3 * s, 3.7 * k, seed) - 0.5) * 0.24 : 0;
      return [x + jitter, y, z];
    });
  });
  const triangles: Triangle[] = [];
  const at = (s: number, k: number): Point3 => (sections[s] as Point3[])[k] as Point3;
  for (let k = 0; k < 17; k++) {
    for (let s = 0; s < 14; s++) {
      const [a, b, c, d] = [at(s, k), at(s + 1, k), at(s + 1, k + 1), at(s, k + 1)];
      if ((s + k) % 2) triangles.push([a, b, c], [a, c, d]);
      else triangles.push([a, b, d], [b, c, d]);
    }
  }
  for (let k = 0; k < 18; k++) {
    // The fan wraps from point 17 back to 0, whereas the skin stops at 17 and leaves the underside
    // open. Its hub is the point the end sections shrink towards.
    const next = (k + 1) % 18;
    triangles.push([[-END, 5, -0.3], at(0, next), at(0, k)], [[END, 5, -0.3], at(14, k), at(14, next)]);
  }
  return triangles;
}

function cliffPainter(variant: number, seed: number): VertexPainter {
  const dark = new Color(FALLS_ROCK_DARK);
  const light = new Color(FALLS_ROCK_LIGHT);
  const wet = new Color(0x3d5150);
  const streak = new Color(0xe3eadb);
  const mossDark = new Color(FALLS_MOSS_DARK);
  const mossLight = new Color(FALLS_MOSS_LIGHT);
  const grassDark = new Color(FALLS_VINE);
  const grassLight = new Color(FALLS_LEAF);
  const green = new Color();
  // Changes color in place, layer by layer: rock, damp, then growth, so the order decides what
  // covers what. The slope n.y separates streaked steep faces from mossy or grassy flat ones.
  return (color, n, { x, y, z }) => {
    const a = valueNoise3(2.2 * x + seed, 2.2 * y, 2.2 * z);
    const strata = valueNoise3(seed, 1.9 * y + 0.8 * valueNoise3(0.4 * x, 0, seed), 3.3);
    const bands = 0.34 + 0.25 * smoothstep(-0.6, 0.9, n.y) + 1.5 * (strata - 0.5) + 0.45 * (a - 0.5);
    color.lerpColors(dark, light, clamp(bands, 0, 1));
    // Damp fades from half strength at y = 0.2 to none at 4.5. Downward faces add 0.45, so
    // undersides at the foot reach 0.95.
    color.lerp(wet, 0.5 * (1 - smoothstep(0.2, 4.5, y)) + (n.y < -0.3 ? 0.45 : 0));
    if (variant === 2 && y < 3 && z < 1.05 && Math.abs(x + 0.3) < 1) color.multiplyScalar(0.55);
    if (Math.abs(n.y) < 0.55) {
      const trickle = smoothstep(0.6, 0.72, valueNoise3(2.6 * x + seed, 0.12 * y, 7.7));
      color.lerp(streak, 0.7 * trickle * smoothstep(1, 3.5, y));
      const patch = smoothstep(0.52, 0.72, valueNoise3(0.8 * x + seed, 0.8 * y, 0.8 * z + 5));
      color.lerp(green.lerpColors(mossDark, mossLight, a), 0.6 * patch);
    }
    if (n.y > 0.5) {
      if (y > 8.9 && z < 1.2) {
        color.lerpColors(grassDark, grassLight, clamp(1.3 * a - 0.1, 0, 1));
      } else {
        const patch = smoothstep(0.38, 0.6, valueNoise3(0.7 * x + seed, 0.6 * y, 2.2));
        color.lerp(green.lerpColors(mossDark, mossLight, clamp(1.2 * a, 0, 1)), 0.25 + 0.7 * patch);
      }
    } else if (y > 9.2 && n.z > 0.5 && n.y > -0.2) {
      color.lerp(grassDark, 0.85);
    }
  };
}

interface CliffDress {
  /** Where vines hang from the lip. */
  readonly vines: readonly number[];
  /**
   * Ledge t is the flat between tier t and tier t + 1, so it runs from 0 to 4.
   */
  readonly tufts: readonly (readonly [x: number, ledge: number])[];
  readonly cushions: readonly (readonly [x: number, ledge: number, size: number])[];
  /** Boulders at the foot and on a ledge. */
  readonly foot: readonly [large: number, small: number];
  readonly boulder: readonly [x: number, ledge: number];
}

const DRESS: readonly [CliffDress, CliffDress, CliffDress] = [
  {
    vines: [-2.5, -1.9, -0.4, 1.1, 2.4],
    tufts: [
      [-2.2, 1],
      [0.2, 2],
      [0.9, 2],
      [2.1, 3],
      [-1, 4],
      [1.7, 0],
    ],
    cushions: [
      [0.5, 2, 0.6],
      [-1.6, 3, 0.4],
      [1.9, 4, 0.4],
    ],
    foot: [1.6, -2.2],
    boulder: [-0.9, 0],
  },
  {
    vines: [-2.6, -1.3, 0.3, 1.5, 2.5],
    tufts: [
      [-2.1, 2],
      [-0.4, 3],
      [0.9, 3],
      [2.2, 1],
      [1.8, 4],
      [-1.6, 0],
    ],
    cushions: [
      [0.2, 3, 0.6],
      [-2, 1, 0.42],
      [1.6, 2, 0.4],
    ],
    foot: [-1.9, 2.3],
    boulder: [-0.9, 4],
  },
  {
    vines: [-2.3, -0.9, 0.2, 1.6, 2.6],
    tufts: [
      [-2.3, 3],
      [-0.3, 2],
      [1.2, 3],
      [2.2, 1],
      [1.4, 0],
      [-1.5, 4],
    ],
    cushions: [
      [-0.3, 2, 0.55],
      [1.3, 3, 0.5],
      [-2.1, 4, 0.4],
    ],
    foot: [1.6, -2.2],
    boulder: [2, 4],
  },
];

export function cliffWall(rng: Rng, variant: number): PartList {
  const v = variant === 0 || variant === 1 ? variant : 2;
  const seed = 11 + 17.3 * v;
  const dress = DRESS[v];
  const profileAt = (x: number, k: number, dz = 0, dy = 0): Point3 => {
    const [z, y] = cliffProfile(v, seed, x)[k] as ProfilePoint;
    return [x, y + dy, z + dz];
  };
  const ledgeAt = (x: number, tier: number): Point3 => {
    const top = profileAt(x, 2 * tier + 1);
    // Midway between the tier's top edge and the foot of the next tier. Tier 5 has no such foot:
    // its next point is the lip.
    return [x, top[1], (top[2] + profileAt(x, 2 * tier + 2)[2]) / 2];
  };
  const parts: PartList[] = [
    { geo: trianglesGeometry(cliffGeometry(v, seed)), color: FALLS_ROCK_LIGHT, paint: cliffPainter(v, seed) },
  ];
  dress.vines.forEach((x, i) => {
    // Moves the third vine between tiers: variant 0 gives 1, 3, 1, 3, 1 and variant 1 gives 2, 4,
    // 2, 4, 2.
    const tier = 1 + ((2 * i + v) % 4);
    parts.push(
      hangingVine(rng, profileAt(x, LIP, 0.02, 0.1), rng.range(1.1, 1.7), { w: 0.2, out: 0.12 }),
      hangingVine(rng, profileAt(x + 0.24, LIP, 0.02, 0.1), rng.range(0.6, 1), { w: 0.15, out: 0.1, leaves: 1 }),
      hangingVine(rng, profileAt(0.8 * x + 0.3, 2 * tier + 1, 0.05, 0.02), rng.range(0.8, 1.3), { w: 0.17, out: 0.3 }),
    );
  });
  if (v === 2) {
    // Point 4 is the foot of tier 2, the edge above the grotto, so these hang across its opening.
    for (const x of [-0.9, -0.3, 0.3])
      parts.push(hangingVine(rng, profileAt(x, 4, 0.02, 0.05), rng.range(0.9, 1.5), { w: 0.16, out: 0.05, leaves: 1 }));
  }
  const overLip = { from: -0.6, sweep: 1.2, w: 0.42, bend: 1, color: 0xc4f088, to: FALLS_LEAF, wind: 0.6 };
  for (let k = 0; k < 9; k++) {
    // Even at full jitter x stays between -2.9 and 2.92, inside the seams.
    const x = -2.75 + 0.69 * k + rng.range(-0.15, 0.15);
    parts.push(grassTuft(rng, profileAt(x, CREST, -0.12, 0.02), 2, 0.5, overLip));
  }
  dress.tufts.forEach(([x, tier], i) => {
    const ledge = ledgeAt(x, tier);
    parts.push(grassTuft(rng, moved(ledge, 0, -0.02, 0.05), 5, 0.62, { from: -1.6, sweep: 3.2, w: 0.34 }));
    if (i % 2 === 0)
      parts.push(smallFlower(moved(ledge, 0.3, 0.12, 0.12), 0.13, flowerColor((i + v) % 3), { rot: [0.5, i, 0] }));
  });
  for (const [x, tier, size] of dress.cushions)
    parts.push(mossCushion(rng, moved(ledgeAt(x, tier), 0, 0.12 * size, 0.05), size, { scale: [1.5, 1, 0.8] }));
  const [large, small] = dress.foot;
  const wet = { wetTo: 1 };
  // Point 0 lies at height -0.3, so just its depth is used and the boulders get heights of their
  // own.
  parts.push(
    mossBoulder(rng, 0.62, [large, 0.28, profileAt(large - 0.05, 0)[2]], { detail: 1, paint: wet }),
    mossBoulder(rng, 0.36, [small, 0.14, profileAt(small + 0.1, 0)[2]], { paint: wet }),
    mossBoulder(rng, 0.5, moved(ledgeAt(...dress.boulder), 0, 0.12, 0.05), { detail: 1, moss: 1.2 }),
  );
  return parts;
}
