/*
 * Supplies the fortress's shared palette, surface painters and small props such as braziers,
 * runes, banners and snow heaps. A painter factory takes a seed and options and returns a function
 * that colours a point from its normal and position; the part helpers pair such a painter with a
 * geometry and a placement. Props made of several pieces are either laid out directly from a base
 * point and a scale, or built around the origin and then moved as a group. Those that take a
 * random source draw from it in a fixed order, which callers share.
 */
import { type BufferGeometry, Color, Vector3 } from 'three';
import { clamp, smoothstep, TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boulderGeometry, boxGeo, coneGeo, cylGeo, extrudeGeo, type Point2, torusArcGeo } from '../shapes/geo';
import { eulerQuat, type PartList, type ShapePart, type VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { rockPainter } from '../shapes/paint';
import { boxSpan, placeGroup, shapePart } from '../shapes/parts';
import {
  ellipseRing,
  type IcePaint,
  icePainter,
  loftGeo,
  ringJitter,
  snowPainter,
  spikeSpan,
  type TubeOptions,
  type TubeRadius,
  tubePart,
} from './loft';

/** What the frozen fortress is made of: its colours, its masonry, bronze and timber, snow, cold fire and runes. */

export const SNOWY = { snowAt: 0.5 } as const;

/**
 * Painters and props read these as defaults, so changing one value recolours everything that does
 * not pass its own.
 */
export const SUMMIT_COLORS = {
  snow: 0xf6faff,
  snowShade: 0xc4d8ea,
  deepIce: 0x1f558f,
  iceBlue: 0x4f9fd8,
  ice: 0x8fd0f0,
  paleIce: 0xcdf0ff,
  stoneDark: 0x232a37,
  stone: 0x434d60,
  stoneLight: 0x6a768a,
  statue: 0x8c98ab,
  bronze: 0x3f8a7e,
  frost: 0x4cb8ff,
  deepFlame: 0x2458ff,
  ember: 0xe4faff,
  rune: 0x8ff0ff,
  deepRune: 0x2fa8ff,
  slateDark: 0x1e2840,
  slate: 0x45587e,
  darkIron: 0x262c38,
  iron: 0x58627a,
  rust: 0x7a4a34,
  timber: 0x5e4a3a,
  timberDark: 0x2a221c,
  leather: 0x4a2e24,
  bone: 0xdcd4c0,
  oldBone: 0x8e8670,
  gold: 0xc9a24e,
  opening: 0x070c16,
  rope: 0xb9a276,
} as const;

const C = SUMMIT_COLORS;

/** Cloth at the top, cloth at the bottom, emblem. */
export type BannerColors = readonly [top: number, bottom: number, emblem: number];

/** Crimson, royal blue, violet. */
export const SUMMIT_BANNERS: readonly [BannerColors, BannerColors, BannerColors] = [
  [0xa01e2c, 0x4e0c16, 0xc9a24e],
  [0x2448a8, 0x0e1c4c, 0xdfe8f4],
  [0x5c2c86, 0x22102e, 0x8ff0ff],
];

/** Strokes [x0, y0, x1, y1] in a square of one unit. */
const SUMMIT_RUNES: readonly (readonly (readonly [number, number, number, number])[])[] = [
  [
    [0, -0.5, 0, 0.5],
    [0, 0.5, 0.36, 0.15],
    [0, -0.1, -0.36, -0.42],
  ],
  [
    [0, -0.5, 0, 0.5],
    [0, 0.5, 0.36, 0.25],
    [0, 0.12, 0.36, -0.14],
  ],
  [
    [-0.3, -0.5, 0.3, 0.5],
    [0.3, -0.5, -0.3, 0.5],
  ],
  [
    [0, -0.5, 0, 0.5],
    [-0.34, 0.12, 0, 0.5],
    [0.34, 0.12, 0, 0.5],
  ],
  [
    [-0.26, -0.5, -0.26, 0.5],
    [0.26, -0.5, 0.26, 0.5],
    [-0.26, 0.32, 0.26, -0.1],
  ],
  [
    [0, -0.5, 0, 0.5],
    [-0.32, -0.15, 0.32, 0.15],
  ],
];

/** The castle's mountain top. */
export const CASTLE_GATE_Y = 30;
/** Just above the tip of its great tower. */
export const CASTLE_TOWER_Y = 77.2;
/**
 * The bridge builder takes its length and the rise of its deck from here, while its piers and arch
 * use their own numbers and have to be adjusted by hand.
 */
export const GIANT_BRIDGE_DECK = { L: 16, W: 7, H: 1.6 } as const;

export interface StonePaint {
  readonly dark?: number;
  readonly light?: number;
  /** How fine its blotches are. */
  readonly f?: number;
  /** How steep a face may be and still hold snow. */
  readonly snowAt?: number;
  /**
   * Scales the snow cover: 1 is full and 0 keeps the stone bare however flat it lies.
   */
  readonly snow?: number;
  /**
   * Brightens or darkens the stone alone; the snow is blended in afterwards and keeps its own
   * colour. Alternating values make neighbouring blocks stand apart.
   */
  readonly tone?: number;
  /** The height up to which it is darker. */
  readonly foot?: number;
}

/** Copings, steps and caps. */
export const LIT = { light: 0x93a2b6 } as const satisfies StonePaint;
/** Their tops lie under snow. */
export const LEDGE = { ...LIT, snowAt: 0.5 } as const satisfies StonePaint;

export function summitStonePainter(seed = 0, options: StonePaint = {}): VertexPainter {
  const { f = 0.8, snowAt = 0.6, snow = 1, tone = 1, foot = 0 } = options;
  const dark = new Color(options.dark ?? C.stoneDark);
  const light = new Color(options.light ?? C.stoneLight);
  // Made once per painter, not once per point. `cover` is scratch space that is overwritten just
  // before it is read, so nothing carries over between calls.
  const [shade, bright, cover] = [new Color(C.snowShade), new Color(C.snow), new Color()];
  return (color, n, c) => {
    const p = valueNoise3(f * c.x + seed, 1.3 * f * c.y + 0.3 * seed, f * c.z - seed);
    // Replaces whatever colour came in. With noise at 0.5 a vertical face mixes 0.42 of the way to
    // light and a level top 0.60, so tops look lit even without snow.
    color.lerpColors(dark, light, clamp(0.42 + (p - 0.5) * 1.1 + n.y * 0.18, 0, 1)).multiplyScalar(tone);
    // Runs from 0.68 of the brightness at height 0 and below up to full at `foot`. The default of
    // 0 skips the step.
    if (foot) color.multiplyScalar(0.68 + 0.32 * smoothstep(0, foot, c.y));
    if (n.y < -0.4) color.multiplyScalar(0.72);
    // The noise shifts the snow line by up to 0.15 either way, which makes its edge ragged. With
    // snowAt 0.6 and noise 0.5, a level top has 1 against an upper limit of 0.82 and is fully
    // covered, while a vertical face has 0 and stays bare.
    const lies = smoothstep(snowAt, snowAt + 0.22, n.y + (p - 0.5) * 0.3) * snow;
    if (lies > 0) color.lerp(cover.lerpColors(shade, bright, p), lies);
  };
}

export function statuePainter(seed: number, options: StonePaint = {}): VertexPainter {
  // The caller's options come last and win over the statue values. A key passed as undefined wins
  // too, and the masonry default then applies.
  return summitStonePainter(seed, { dark: 0x343c4c, light: C.statue, snowAt: 0.62, f: 1.1, ...options });
}

function slatePainter(seed = 0): VertexPainter {
  const dark = new Color(C.slateDark);
  const light = new Color(C.slate);
  const shade = new Color(C.snowShade);
  const snow = new Color(C.snow);
  return (color, n, c) => {
    // Nearly level faces become plain snow and skip the slate and its noise altogether.
    if (n.y > 0.85) {
      color.copy(snow);
      return;
    }
    const v = valueNoise3(0.9 * c.x + seed, 0.7 * c.y, 0.9 * c.z - seed);
    color.lerpColors(dark, light, clamp(0.35 + (v - 0.5) + n.y * 0.4, 0, 1));
    // Dusting needs both an upward tilt and high noise, since the two factors are multiplied. A
    // roof face with n.y 0.35 and v of at least 0.62 gets about 0.78 * 0.9 = 0.70 of the snow
    // shade; a vertical face gets none.
    color.lerp(shade, smoothstep(0.12, 0.45, n.y) * smoothstep(0.45, 0.62, v) * 0.9);
  };
}

interface TimberPaint {
  readonly dark?: number;
  readonly light?: number;
}

export function timberPainter(seed = 0, options: TimberPaint = {}): VertexPainter {
  const dark = new Color(options.dark ?? C.timberDark);
  const light = new Color(options.light ?? C.timber);
  const snow = new Color(C.snow);
  return (color, n, c) => {
    // The noise changes more slowly along y than across it, which draws the blotches out into
    // upright streaks like grain.
    const s = valueNoise3(2.2 * c.x + seed, 0.8 * c.y, 2.2 * c.z - seed);
    color.lerpColors(dark, light, clamp(0.45 + (s - 0.5) * 1.2 + n.y * 0.15, 0, 1));
    // The limits are fixed, unlike those of the stone. Even the lowest noise leaves a level top at
    // 0.85, above 0.8, so it is fully covered.
    const lies = smoothstep(0.55, 0.8, n.y + (s - 0.5) * 0.3);
    if (lies > 0) color.lerp(snow, lies);
  };
}

export function patinaPainter(seed = 0): VertexPainter {
  const dark = new Color(0x2a4a44);
  const bronze = new Color(C.bronze);
  const verdigris = new Color(0x78c6ae);
  const snow = new Color(C.snow);
  return (color, n, c) => {
    const v = valueNoise3(2.4 * c.x + seed, 2.4 * c.y, 2.4 * c.z);
    color.lerpColors(dark, bronze, clamp(0.5 + (v - 0.5) * 1.4, 0, 1));
    // Green gathers where the noise is high, helped a little by facing up. On a vertical face v
    // 0.9 gives about 0.62, and v at or below 0.62 leaves the bronze as it was.
    color.lerp(verdigris, clamp((v - 0.62) * 2.2 + n.y * 0.2, 0, 1));
    if (n.y > 0.7) color.lerp(snow, smoothstep(0.7, 0.95, n.y) * 0.8);
  };
}

/**
 * Just the placement fields, so that one look object can carry these along with a painter's
 * options.
 */
type Placing = Pick<ShapePart, 'rot' | 'scale'>;

/** A painter decides about the whole colour; the part only says where it stands. */
const painted = (geo: BufferGeometry, pos: Point3, { rot, scale }: Placing, paint: VertexPainter): ShapePart => ({
  geo,
  color: C.stone,
  pos,
  rot,
  scale,
  paint,
});

/** Masonry; the seed varies its noise. */
export const stonePart = (geo: BufferGeometry, at: Point3, seed: number, look: StonePaint & Placing = {}): ShapePart =>
  painted(geo, at, look, summitStonePainter(seed, look));
/**
 * The same look serves twice: rot and scale go to the part, and the painter reads its stone
 * options and ignores the rest.
 */
export const statuePart = (geo: BufferGeometry, at: Point3, seed: number, look: StonePaint & Placing = {}): ShapePart =>
  painted(geo, at, look, statuePainter(seed, look));
export const bronzePart = (geo: BufferGeometry, at: Point3, seed: number, look: Placing = {}): ShapePart =>
  painted(geo, at, look, patinaPainter(seed));
export const slatePart = (geo: BufferGeometry, at: Point3, seed: number, look: Placing = {}): ShapePart =>
  painted(geo, at, look, slatePainter(seed));
export const timberPart = (
  geo: BufferGeometry,
  at: Point3,
  seed: number,
  look: TimberPaint & Placing = {},
): ShapePart => painted(geo, at, look, timberPainter(seed, look));
export const snowPart = (geo: BufferGeometry, at: Point3, seed: number, look: Placing = {}): ShapePart =>
  painted(geo, at, look, snowPainter(seed));

/** Rings that shine: gems, finials, bosses. */
export const runeGlow = { to: C.deepRune, glow: 1 } as const;

/** A tube whose facets all run the same way. */
export function sweepPart(
  path: readonly Point3[],
  radius: TubeRadius,
  color: number,
  options: TubeOptions & Pick<ShapePart, 'to' | 'glow' | 'paint'> & { readonly n?: number } = {},
): ShapePart {
  // Set after the spread, so the caller's options cannot turn it off.
  return tubePart(path, radius, color, { ...options, straight: true });
}

interface SummitCrystal {
  readonly glow: number;
  readonly paint: IcePaint;
  readonly color?: number;
  readonly sides?: number;
}

export function iceCrystal(from: Point3, to: Point3, radius: number, look: SummitCrystal): ShapePart {
  const { glow, paint, color = C.ice, sides = 5 } = look;
  // Glow goes to the part itself, while the paint settings go through icePainter; `color` is the
  // part's base colour.
  return spikeSpan(from, to, radius, color, { glow, n: sides, paint: icePainter(paint) });
}

/** Where `placeGroup` puts a point. */
export function placePoint(point: Point3, angles: Point3, offset: Point3, scale = 1): Point3 {
  // Scales, then turns, then moves, so the offset is neither scaled nor turned. Without a turn,
  // [1, 0, 0] at scale 2 and offset [0, 3, 0] becomes [2, 3, 0]. The input point is copied into a
  // new vector and stays as it was.
  const [x, y, z] = new Vector3(...point).multiplyScalar(scale).applyQuaternion(eulerQuat(angles)).toArray();
  return [x + offset[0], y + offset[1], z + offset[2]];
}

/** Low and slightly leaning; its rim lies below the ground. */
export function snowHeapGeo(rng: Rng, rx: number, rz: number, height: number, sides = 7): BufferGeometry {
  // One set of factors shapes both rings, so the belt bulges where the rim does. The peak shifts
  // by up to 0.2 of each radius and the belt by 0.6 of that, which gives an even lean. For rx 2.4
  // and height 0.9 the belt is 1.44 wide at y 0.558.
  const factors = ringJitter(rng, sides, 0.16);
  const x = rng.range(-0.2, 0.2) * rx;
  const z = rng.range(-0.2, 0.2) * rz;
  const rim = ellipseRing(-0.06, rx, rz, factors);
  const belt = ellipseRing(0.62 * height, 0.6 * rx, 0.6 * rz, factors, 0.6 * x, 0.6 * z);
  return loftGeo([rim, belt], { b: [x, height, z] });
}

export function snowHeap(rng: Rng, rx: number, rz: number, height: number, at: Point3, yaw = 0, sides = 7): ShapePart {
  const geo = snowHeapGeo(rng, rx, rz, height, sides);
  // The paint seed is drawn after the geometry has taken its own draws; swapping the two would
  // change the shape of existing heaps.
  return snowPart(geo, at, rng.range(0, 40), { rot: [0, yaw, 0] });
}

interface SnowBoulderOptions {
  readonly rough?: number;
  readonly detail?: number;
  /** Turned any way about y without it. */
  readonly rot?: Point3;
  readonly snow?: number;
}

export function snowBoulder(
  rng: Rng,
  sx: number,
  sy: number,
  sz: number,
  at: Point3,
  options: SnowBoulderOptions = {},
): ShapePart {
  const { rough = 0.3, detail = 0, snow = 1.6 } = options;
  const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail });
  // The yaw is drawn only when no rotation is given, so passing one also changes the draws that
  // follow, starting with the paint seed.
  const rot: Point3 = options.rot ?? [0, rng.range(0, 6), 0];
  // The rock painter's moss settings serve as snow here: the amount comes from `snow` and both
  // moss colours are snow colours.
  const cover = { moss: snow, mossDark: C.snowShade, mossLight: C.snow, seed: rng.range(0, 40) };
  return painted(geo, at, { rot }, rockPainter(C.stoneDark, C.stoneLight, cover));
}

/** [dx, dz, radius, height, colour] */
const FLAMES = [
  [0, 0, 0.3, 1, C.deepFlame],
  [0.13, 0.07, 0.2, 0.74, C.frost],
  [-0.11, -0.06, 0.19, 0.66, C.deepFlame],
  [0.03, -0.12, 0.16, 0.55, C.frost],
  [0, 0.02, 0.12, 0.45, C.ember],
] as const;

/** White at the base, swaying at the tip. */
export function frostFlame([x, y, z]: Point3, s = 1): ShapePart[] {
  // Cones are centred on their middle, so half the height is added to stand each on y. Offsets,
  // radii and heights scale with s; the wind does not.
  return FLAMES.map(([dx, dz, r, h, color]) =>
    shapePart(coneGeo(r * s, h * s, 5), color, [x + dx * s, y + (h * s) / 2, z + dz * s], undefined, {
      to: C.ember,
      glow: 1,
      wind: [0.2, 2.2],
    }),
  );
}

/**
 * The point given is the underside of the bowl, so callers pass the top of whatever carries it.
 * The ember disc lies just under the rim at 0.42 * s, and the tallest flame ends at 0.36 + 1.15 =
 * 1.51 times s.
 */
export function frostBrazier([x, y, z]: Point3, s = 1): PartList {
  const embers = { glow: 1, to: C.frost };
  return [
    shapePart(cylGeo(0.62 * s, 0.36 * s, 0.42 * s, 8), C.iron, [x, y + 0.21 * s, z], undefined, { to: C.darkIron }),
    shapePart(torusArcGeo(0.6 * s, 0.06 * s, TAU, 8), C.darkIron, [x, y + 0.42 * s, z], [RIGHT_ANGLE, 0, 0]),
    shapePart(cylGeo(0.52 * s, 0.52 * s, 0.05 * s, 8), C.ember, [x, y + 0.38 * s, z], undefined, embers),
    frostFlame([x, y + 0.36 * s, z], 1.15 * s),
  ];
}

interface RuneOptions {
  readonly color?: number;
  /** Depth of its strokes. */
  readonly d?: number;
  readonly glow?: number;
  readonly to?: number;
  readonly tilt?: number;
}

/** Looks along +z before it is turned. */
export function runeGlyph(glyph: number, size: number, at: Point3, yaw = 0, options: RuneOptions = {}): ShapePart[] {
  const { color = C.rune, d = 0.06, glow = 1, to = C.deepRune, tilt = 0 } = options;
  // Numbers past the end wrap round: with six runes, 7 gives the same as 1. A negative or
  // fractional number finds no entry and yields an empty list instead of an error.
  const strokes = SUMMIT_RUNES[glyph % SUMMIT_RUNES.length] ?? [];
  const parts = strokes.map(([x0, y0, x1, y1]) =>
    boxSpan([x0 * size, y0 * size, 0], [x1 * size, y1 * size, 0], 0.14 * size, color, { d, glow, to }),
  );
  // Strokes are laid out flat around the origin first, so the whole rune turns about its own
  // centre before it is moved.
  return placeGroup(parts, [tilt, yaw, 0], at);
}

interface BannerOptions {
  readonly wind?: number;
  readonly emblemGlow?: number;
}

/** Hangs from the middle of its top edge, ragged at the bottom. */
export function raggedBanner(
  w: number,
  h: number,
  [top, bottom, emblem]: BannerColors,
  at: Point3,
  yaw = 0,
  seed = 0,
  { wind = 0.9, emblemGlow = 0 }: BannerOptions = {},
): ShapePart[] {
  // Returns a negative height, since the banner hangs down from 0. The noise cuts off up to 18
  // percent: with h 8.5, a share of 1 and noise 0.5 the point lies at about -7.74. The k argument
  // gives each point its own noise.
  const hem = (k: number, share: number): number => -share * h * (0.82 + 0.18 * valueNoise3(3.1 * k + seed, seed, 1.3));
  /** Sways with the cloth behind it; given as shares of the height. */
  const sway = (low: number, high: number) => [wind * low, wind * high] as const;
  const cloth: Point2[] = [
    [-w / 2, 0],
    [w / 2, 0],
    [w / 2, hem(1, 0.82)],
    [0.3 * w, hem(2, 1)],
    [0.08 * w, hem(3, 0.84)],
    [-0.16 * w, hem(4, 0.98)],
    [-0.36 * w, hem(5, 0.8)],
    [-w / 2, hem(6, 0.9)],
  ];
  // Its lowest tip is at 0.46 of the height, while the shortest hem point is still at about 0.66,
  // so the emblem stays on the cloth.
  const diamond: Point2[] = [
    [0, -0.2 * h],
    [0.24 * w, -0.33 * h],
    [0, -0.46 * h],
    [-0.24 * w, -0.33 * h],
  ];
  const stripe: Point2[] = [
    [-w / 2, -0.06 * h],
    [w / 2, -0.06 * h],
    [w / 2, -0.1 * h],
    [-w / 2, -0.1 * h],
  ];
  // The cloth swings fully at its lower end and not at all at the top. The emblem pieces take the
  // matching shares, 0.9 * 0.46 = 0.414 below and 0.18 above for the diamond, so they move with
  // the cloth from their place 0.04 in front of it.
  const parts: ShapePart[] = [
    { geo: extrudeGeo(cloth, 0.05), color: top, to: bottom, wind: [wind, 0] },
    { geo: extrudeGeo(diamond), color: emblem, pos: [0, 0, 0.04], wind: sway(0.46, 0.2), glow: emblemGlow },
    { geo: extrudeGeo(stripe), color: emblem, pos: [0, 0, 0.04], wind: sway(0.1, 0.06) },
  ];
  return placeGroup(parts, [0, yaw, 0], at);
}

/** A glowing slit that stands proud of its wall. */
export function litWindow(at: Point3, width = 0.5, height = 1.3, yaw = 0, glow = 1): ShapePart {
  // The box is 0.3 deep around `at`, so a point on the wall's surface leaves 0.15 of it showing.
  return shapePart(boxGeo(width, height, 0.3), 0xaee8ff, at, [0, yaw, 0], { to: 0x3c8cff, glow });
}

/** A slab from its side profile (z, y), as thick along x. */
export function sideProfileSlab(outline: readonly Point2[], thickness: number): BufferGeometry {
  // The negative quarter turn sends the outline's first coordinate to +z; a positive one would
  // flip the profile front to back.
  return extrudeGeo(outline, thickness).rotateY(-RIGHT_ANGLE);
}
