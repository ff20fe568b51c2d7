/*
 * Builds the reusable cave pieces: painters that colour a face by its normal and position, bare
 * geometries, and part builders that join the two. A part builder shapes its geometry first and
 * then hands it to `shapePart` or a span helper, often with a painter whose noise seed is drawn or
 * derived on the spot. Random choices come from the caller's `rng`, so the order and number of
 * draws decide the result: one draw added or skipped changes whatever is built later from the same
 * generator. Painters change the colour they are given in place and keep no state between calls.
 */
import { type BufferGeometry, Color, Vector3 } from 'three';
import { clamp, smoothstep, TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import {
  ballGeo,
  boulderGeometry,
  boxGeo,
  cylGeo,
  domeGeo,
  facetGeo,
  type Triangle,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { cylSpan, mirrored, shapePart } from '../shapes/parts';
import { ellipseRing, loftGeo, pushFacingTri, ringJitter, type SpikeOptions, spikeSpan, tubePart } from './loft';

/** What the deep cave is made of: its colours, its stone, dripstone, crystals, mushrooms and bones. */

export const CAVE_COLORS = {
  shadow: 0x16181e,
  stoneDark: 0x262a33,
  stoneMid: 0x3c414c,
  stoneLight: 0x6c7384,
  stoneTop: 0x9ba3b3,
  dripDark: 0x5e4e3e,
  dripMid: 0x9c8566,
  dripLight: 0xcdb994,
  dripTop: 0xeee0c0,
  timber: 0x8f6d4a,
  timberDark: 0x4f3b2b,
  timberLight: 0xb08a5e,
  iron: 0x3a3f4a,
  steel: 0x8a909c,
  rust: 0x8a4a2c,
  rope: 0xb9a276,
  canvas: 0xd8925a,
  canvasDark: 0x7a4a2e,
  bone: 0xe4d8b8,
  boneDark: 0x9a8a6a,
  emptiness: 0x07080b,
  lamp: 0xffd27a,
  lampGlow: 0xffa040,
  web: 0xeef2f8,
  gas: 0x9cff5a,
  gasPale: 0xe6ffb0,
  gasDark: 0x3f9a2a,
  moss: 0x7affc0,
  mossDark: 0x1f6a52,
  rune: 0x6fffe0,
  shaftLight: 0xfff2c8,
} as const;

/**
 * Taken out of the table because the painters and parts below use them as their default tones.
 */
const { bone, boneDark, dripDark, dripLight, dripMid, dripTop, stoneDark, stoneLight, stoneMid, stoneTop } =
  CAVE_COLORS;

export interface CrystalPalette {
  /** At the foot. */
  readonly deep: number;
  /**
   * The painter passes through this tone at the middle of its scale, and a crystal's core fades to
   * it.
   */
  readonly mid: number;
  /** At the tip. */
  readonly hi: number;
  /**
   * Start colour of the inner spike built by `crystalCorePart`.
   */
  readonly core: number;
}

/**
 * `satisfies` checks each entry against `CrystalPalette` but keeps the exact keys, so a misspelt
 * palette name fails to compile.
 */
export const CRYSTAL_PALETTES = {
  camgobegi: { deep: 0x1a6aa0, mid: 0x4fd6f0, hi: 0xd8fbff, core: 0xf0ffff },
  mor: { deep: 0x4a2a9a, mid: 0xa476f2, hi: 0xf0e0ff, core: 0xfbf2ff },
  kehribar: { deep: 0x94440e, mid: 0xf0a030, hi: 0xffeab4, core: 0xfff8dc },
} as const satisfies Record<string, CrystalPalette>;

/** The crystals of a type's three variants. */
export const VARIANT_CRYSTALS: readonly [CrystalPalette, CrystalPalette, CrystalPalette] = [
  CRYSTAL_PALETTES.camgobegi,
  CRYSTAL_PALETTES.mor,
  CRYSTAL_PALETTES.kehribar,
];

/**
 * The keys match those of `GlowMushroomOptions`, so an entry can serve directly as options for
 * `glowMushroom`; the stem then keeps its default colours.
 */
export const GLOW_MUSHROOM_PALETTES = [
  { cap: 0x4fd8c8, capD: 0x1f7a8a, gill: 0xc8fff4, spot: 0xf2fffc },
  { cap: 0xb07af0, capD: 0x4a2a8a, gill: 0xf0d8ff, spot: 0xfbf0ff },
  { cap: 0x6fe0f0, capD: 0x2a4aa0, gill: 0xd8f8ff, spot: 0xffffff },
] as const;

/** Tip of the giant crystal. */
export const GIANT_CRYSTAL_TIP: Point3 = [0.35, 6.7, -0.2];
/**
 * Shared with the vents, whose main chimneys end their profile at this height.
 */
export const VENT_MOUTH_Y = 0.7;
export const BRIDGE_DECK = { L: 8, W: 2.6, H: 0.6 } as const;

/**
 * Unit length, so its dot product with a unit normal stays within -1 and 1 and the light term in
 * `crystalPainter` has a known limit.
 */
const CRYSTAL_LIGHT_DIR = new Vector3(0.45, 0.45, 0.77).normalize();

/** Lays coats over each other, the first one undermost. */
export function coats(...painters: readonly VertexPainter[]): VertexPainter {
  // One colour object runs through all painters in turn. A painter that begins with `lerpColors`,
  // as the rock, dripstone, crystal and earth painters do, overwrites what came before, so it
  // belongs first and tints follow.
  return (color, n, c) => {
    for (const paint of painters) paint(color, n, c);
  };
}

/** Mixes a colour in, as much as the face and its place call for. */
export function tintPainter(toward: number, amount: (n: Vector3, c: Vector3) => number): VertexPainter {
  // Made once per painter, not once per call.
  const tint = new Color(toward);
  return (color, n, c) => {
    const share = amount(n, c);
    // Zero and negative shares leave the colour alone. There is no upper limit: `lerp` with 1.1
    // goes a tenth past the tint, which the crust of the gas vents uses.
    if (share > 0) color.lerp(tint, share);
  };
}

/**
 * Stacks four narrowing rings and ends them in a point. With height 3 and radius 0.42 the rings
 * lie at y -0.3, 0.84, 1.74 and 2.52, so the lowest is sunk in the floor and hides the seam on
 * uneven ground.
 */
function stalagmiteGeo(
  rng: Rng,
  height: number,
  radius: number,
  sides = 6,
  lean: readonly [x: number, z: number] = [0, 0],
): BufferGeometry {
  const phase = rng.range(0, TAU);
  // One set of factors serves all rings, so a bulge in the outline continues up the stone as a
  // ridge.
  const factors = ringJitter(rng, sides, 0.18);
  const profile = [
    [-0.1, 1],
    [0.28, 0.66],
    [0.58, 0.4],
    [0.84, 0.17],
  ] as const;
  const rings = profile.map(([up, out], i) => {
    // The buried ring stays unstretched and takes no random draw.
    const stretch = i ? rng.range(0.9, 1.1) : 1;
    // Without the floor at zero the buried ring, at -0.1, would shift against the lean.
    const along = Math.max(0, up);
    const r = radius * out;
    // Each ring turns 0.25 radians further than the one below, which gives the stone a slight
    // twist.
    return ellipseRing(up * height, r * stretch, r, factors, lean[0] * along, lean[1] * along, phase + 0.25 * i);
  });
  return loftGeo(rings, { b: [lean[0], height, lean[1]] });
}

/**
 * The origin is the point of attachment: the root ring sits 0.05 above it, inside the ceiling, and
 * the tip hangs at -length. The tip strays by at most 0.04 on each axis, whatever the length.
 */
export function stalactiteGeo(rng: Rng, length: number, radius: number, sides = 5): BufferGeometry {
  const factors = ringJitter(rng, sides, 0.15);
  const phase = rng.range(0, TAU);
  const root = ellipseRing(0.05, radius, radius, factors, 0, 0, phase);
  const belt = ellipseRing(-0.35 * length, 0.62 * radius, 0.62 * radius, factors, 0, 0, phase + 0.3);
  return loftGeo([root, belt], { a: true, b: [rng.range(-0.04, 0.04), -length, rng.range(-0.04, 0.04)] });
}

/** A flat patch on the floor: a puddle, a pool of light, dust, a shadow. */
export function floorPatchGeo(rng: Rng, rx: number, rz: number, points = 8, jitter = 0.25, y = 0): BufferGeometry {
  // One factor per point; the count must match `points`, since the fan below wraps round by that
  // number.
  const factors = ringJitter(rng, points, jitter);
  const ring = ellipseRing(y, rx, rz, factors, 0, 0, rng.range(0, TAU));
  const triangles: Triangle[] = [];
  ring.forEach((point, k) => {
    // A fan about the centre. The remainder joins the last point to the first, and the up vector
    // gives the side the triangles should face.
    pushFacingTri(triangles, [0, y, 0], point, ring[(k + 1) % points] as Point3, [0, 1, 0], true);
  });
  return trianglesGeometry(triangles);
}

interface CaveRockPaint {
  readonly dark?: number;
  readonly mid?: number;
  readonly light?: number;
  readonly top?: number;
  /** How light upward faces turn. */
  readonly cap?: number;
  /** Streaks of flowstone on steep faces. */
  readonly flow?: number;
  /**
   * Has an effect only when `flow` is above 0.
   */
  readonly flowColor?: number;
  /**
   * Strength of the glow colour where moss grows; 0 switches it off.
   */
  readonly moss?: number;
  /** The height above which no moss glows. */
  readonly mossTop?: number;
}

/**
 * Lays the tones from base to detail, so later steps cover earlier ones. A level top face with
 * noise 0.5 starts at 0.45 + 0.3 = 0.75 of the way from dark to mid, gets no light speckle, and
 * then turns 80% towards the top tone with the default `cap`.
 */
export function caveRockPainter(seed = 0, options: CaveRockPaint = {}): VertexPainter {
  const { cap = 0.8, flow = 0, moss = 0, mossTop = 0.8 } = options;
  const dark = new Color(options.dark ?? stoneDark);
  const mid = new Color(options.mid ?? stoneMid);
  const light = new Color(options.light ?? stoneLight);
  const top = new Color(options.top ?? stoneTop);
  const streak = new Color(options.flowColor ?? dripLight);
  const shadow = new Color(CAVE_COLORS.shadow);
  const glow = new Color(CAVE_COLORS.moss);
  return (color, n, c) => {
    // The seed moves the sampling point, so equal shapes with different seeds get different
    // patches.
    const s = valueNoise3(c.x * 2.3 + seed, c.y * 2.3, c.z * 2.3 - seed);
    color.lerpColors(dark, mid, clamp(0.45 + (s - 0.5) * 1.2 + n.y * 0.3, 0, 1));
    color.lerp(light, clamp((s - 0.6) * 2.4, 0, 1));
    color.lerp(top, smoothstep(0.35, 0.85, n.y) * cap);
    if (flow) {
      // Height is sampled at 0.22 against 1.9 sideways, which stretches the noise into long
      // vertical runs.
      const runs = smoothstep(0.56, 0.72, valueNoise3(c.x * 1.9 + seed, c.y * 0.22, c.z * 1.9 + 3));
      // Full strength up to a slope of 0.4 in `n.y`, fading to nothing at 0.8, so that streaks
      // keep to the walls.
      color.lerp(streak, runs * flow * (1 - smoothstep(0.4, 0.8, Math.abs(n.y))));
    }
    // The edges fall from -0.35 to -0.85, so the shadow deepens as a face turns downward, to 80%
    // at most.
    if (n.y < -0.35) color.lerp(shadow, smoothstep(-0.35, -0.85, n.y) * 0.8);
    // The noise height is fixed at 7, so the patches depend on x and z alone and do not change
    // with the height of the ledge.
    if (moss && n.y > 0.3 && c.y < mossTop)
      color.lerp(glow, smoothstep(0.68, 0.8, valueNoise3(c.x * 2 + seed, 7, c.z * 2)) * moss);
  };
}

interface DripstonePaint {
  readonly dark?: number;
  readonly mid?: number;
  readonly light?: number;
  readonly top?: number;
  /** Rings to a unit of height. */
  readonly bands?: number;
  /** The height up to which the foot is wet. */
  readonly wet?: number;
}

/**
 * Mixes wavy horizontal bands with fine noise, then adds highlights, a damp foot and dark
 * undersides in that order.
 */
export function dripstonePainter(seed = 0, options: DripstonePaint = {}): VertexPainter {
  const { bands = 2.4, wet = 0 } = options;
  const dark = new Color(options.dark ?? dripDark);
  const mid = new Color(options.mid ?? dripMid);
  const light = new Color(options.light ?? dripLight);
  const top = new Color(options.top ?? dripTop);
  const damp = new Color(stoneDark);
  return (color, n, c) => {
    const s = valueNoise3(c.x * 2.6 + seed, c.y * 2.6, c.z * 2.6 - seed);
    // Shifts the phase of the bands from place to place, so they wander instead of forming level
    // stripes.
    const wave = 5 * valueNoise3(c.x * 1.2 + seed, c.y * 0.5, c.z * 1.2);
    // `bands` multiplies height inside the sine, so at 2.4 one full light and dark cycle takes
    // about 2.6 units before the wave bends it.
    const band = 0.5 + 0.5 * Math.sin(c.y * bands + wave);
    color.lerpColors(dark, mid, clamp(0.25 + band * 0.6 + (s - 0.5) * 0.5, 0, 1));
    color.lerp(light, clamp((s - 0.58) * 2.2, 0, 1) * 0.7);
    color.lerp(top, smoothstep(0.3, 0.9, n.y) * 0.8);
    // Strongest at height 0 and gone at `wet`: with 0.35, a point at 0.175 is mixed 30% towards
    // the damp tone. A `wet` of 0 skips the step and its zero-width range.
    if (wet) color.lerp(damp, smoothstep(wet, 0, c.y) * 0.6);
    // Comes last so that it darkens whatever the other steps have left on an underside.
    if (n.y < -0.4) color.multiplyScalar(0.62);
  };
}

/**
 * Picks the tone by facing, light and noise, not by height along the crystal.
 */
export function crystalPainter(palette: CrystalPalette, seed = 0): VertexPainter {
  const deep = new Color(palette.deep);
  const mid = new Color(palette.mid);
  const high = new Color(palette.hi);
  return (color, n, c) => {
    const s = valueNoise3(c.x * 2.2 + seed, c.y * 2.2, c.z * 2.2 + seed);
    const lit = Math.max(0, n.dot(CRYSTAL_LIGHT_DIR)) * 0.45;
    // With noise 0.5, an upright face out of the light gets about 0.26 and lies between deep and
    // mid; a face pointing straight up gets about 0.73 and lies between mid and high.
    const k = clamp(smoothstep(-0.7, 0.9, n.y) * 0.45 + (s - 0.5) * 0.8 + lit + 0.08, 0, 1);
    if (k < 0.5) color.lerpColors(deep, mid, 2 * k);
    else color.lerpColors(mid, high, 2 * k - 1);
  };
}

interface EarthPaint {
  readonly dark?: number;
  readonly mid?: number;
  readonly light?: number;
}

export function earthPainter(seed = 0, options: EarthPaint = {}): VertexPainter {
  const dark = new Color(options.dark ?? 0x2e2924);
  const mid = new Color(options.mid ?? 0x5a4e42);
  const light = new Color(options.light ?? 0x9a8a72);
  return (color, n, c) => {
    const s = valueNoise3(c.x * 3.1 + seed, c.y * 3.1, c.z * 3.1);
    color.lerpColors(dark, mid, clamp(0.4 + (s - 0.5) * 1.3 + n.y * 0.35, 0, 1));
    // Needs both an upward face and enough noise, so level ground is dusted in patches, by 75% at
    // most.
    color.lerp(light, smoothstep(0.55, 0.95, n.y) * 0.75 * clamp(s * 1.5, 0, 1));
  };
}

interface CaveRockOptions {
  readonly rough?: number;
  readonly detail?: number;
  readonly flatTop?: number;
  /** Turned any way about y without it. */
  readonly rot?: Point3;
  readonly paint?: CaveRockPaint;
}

export function caveRockPart(
  rng: Rng,
  sx: number,
  sy: number,
  sz: number,
  pos: Point3,
  options: CaveRockOptions = {},
): ShapePart {
  const { rough = 0.3, detail = 0, flatTop, paint } = options;
  const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail, flatTop });
  // A given rotation saves one random draw, so adding or removing `rot` also changes the paint
  // seed and everything drawn after it.
  const rot: Point3 = options.rot ?? [0, rng.range(0, TAU), 0];
  return shapePart(geo, stoneMid, pos, rot, { paint: caveRockPainter(rng.range(0, 50), paint) });
}

interface StalagmiteOptions {
  /**
   * Sideways offset of the tip in units, not an angle.
   */
  readonly lean?: readonly [x: number, z: number];
  readonly y?: number;
  readonly n?: number;
  readonly wet?: number;
  readonly paint?: DripstonePaint;
}

export function stalagmitePart(
  rng: Rng,
  x: number,
  z: number,
  height: number,
  radius: number,
  options: StalagmiteOptions = {},
): ShapePart {
  const { y = 0, n = 6, wet = 0.35, paint } = options;
  // The default lean grows with height, up to 8% of it on each axis, so tall and short stones tilt
  // alike.
  const lean = options.lean ?? [rng.range(-0.08, 0.08) * height, rng.range(-0.08, 0.08) * height];
  const geo = stalagmiteGeo(rng, height, radius, n, lean);
  // Shifted one step lighter than the painter's own defaults. `paint` is spread last and so
  // overrides these tones and `wet`.
  const tones = { dark: dripMid, mid: dripLight, light: dripTop, wet, ...paint };
  return shapePart(geo, dripMid, [x, y, z], undefined, { paint: dripstonePainter(rng.range(0, 50), tones) });
}

/** Hangs down from its place. */
export function stalactitePart(rng: Rng, pos: Point3, length: number, radius: number, n = 5): ShapePart {
  const geo = stalactiteGeo(rng, length, radius, n);
  return shapePart(geo, dripLight, pos, undefined, { paint: dripstonePainter(rng.range(0, 50), { bands: 4 }) });
}

interface CrystalOptions extends Pick<SpikeOptions, 'tip' | 'base' | 'spin'> {
  readonly n?: number;
  readonly glow?: number;
  /** Of its pattern; crystals on the same point share one without it. */
  readonly seed?: number;
}

/**
 * Draws nothing from a generator: the pattern follows from the foot. A crystal starting at [2, 0,
 * 1] gets seed 17, and one at the same x and z but another height gets the same.
 */
export function crystalPart(
  from: Point3,
  to: Point3,
  radius: number,
  palette: CrystalPalette,
  options: CrystalOptions = {},
): ShapePart {
  const { n = 6, tip = 0.3, base = 0.75, spin = 0, glow = 0.42, seed = from[0] * 7 + from[2] * 3 } = options;
  const paint = crystalPainter(palette, seed);
  return spikeSpan(from, to, radius, palette.hi, { n, tip, base, spin, to: palette.deep, glow, paint });
}

/** The bright heart of a crystal. */
export function crystalCorePart(
  from: Point3,
  to: Point3,
  radius: number,
  palette: Pick<CrystalPalette, 'core' | 'mid'>,
): ShapePart {
  // Has no painter, so it fades plainly from core to mid, at full glow.
  return spikeSpan(from, to, radius, palette.core, { n: 5, tip: 0.5, to: palette.mid, glow: 1 });
}

interface GlowMushroomOptions {
  readonly lean?: readonly [x: number, z: number];
  readonly cap?: number;
  readonly capD?: number;
  readonly stem?: number;
  readonly stemD?: number;
  readonly gill?: number;
  readonly spot?: number;
  /** Height of the cap as a share of its radius. */
  readonly flatCap?: number;
  readonly capGlow?: number;
  readonly wind?: number;
  /** Only large caps have spots without it. */
  readonly spots?: boolean;
}

/**
 * Stem, cap and gills share the point `top`, so lean and height move them together; the spots are
 * placed from it too. The foot is taken to stand at height 0.
 */
export function glowMushroom(
  rng: Rng,
  x: number,
  z: number,
  height: number,
  capRadius: number,
  options: GlowMushroomOptions = {},
): ShapePart[] {
  const { flatCap = 0.62, wind, spots = capRadius > 0.12, cap = 0x4fd8c8, capD = 0x1f8a9a, capGlow = 0.5 } = options;
  const { stem = 0xd8d4e6, stemD = 0x7a7490, gill = 0xc8fff4, spot = 0xf2fffc } = options;
  const lean = options.lean ?? [rng.range(-0.12, 0.12) * height, rng.range(-0.12, 0.12) * height];
  const top: Point3 = [x + lean[0], height, z + lean[1]];
  const r = capRadius;
  // The pair gives the foot no sway and the top as much as the cap, which keeps the stem rooted
  // and joined to it.
  const sway = wind === undefined ? undefined : ([0, wind] as const);
  const tilt: Point3 = [rng.range(-0.15, 0.15), rng.range(0, 3), rng.range(-0.15, 0.15)];
  const dome = { to: capD, scale: [1, flatCap, 1], glow: capGlow, wind } as const;
  const parts = [
    cylSpan([x, -0.02, z], top, 0.22 * r, stem, { r1: 0.16 * r, seg: 5, to: stemD, wind: sway }),
    shapePart(domeGeo(r, 7, 2), cap, top, tilt, dome),
    shapePart(cylGeo(0.9 * r, 0.3 * r, 0.22 * r, 6), gill, [top[0], top[1] - 0.1 * r, top[2]], undefined, {
      glow: 1,
      wind,
    }),
  ];
  // Without spots the loop never starts and takes no random draws.
  for (let i = 0; spots && i < 3; i++) {
    const a = rng.range(0, TAU);
    const d = r * rng.range(0.25, 0.6);
    // Follows the dome with a parabola, raised by 0.005 to clear the surface. With r 0.2, d 0.1
    // and `flatCap` 0.62 the spot sits about 0.056 above `top`.
    const y = top[1] + 0.55 * r * (1 - (d / r) ** 2) * flatCap + 0.005;
    const at: Point3 = [top[0] + Math.cos(a) * d, y, top[2] + Math.sin(a) * d];
    parts.push(shapePart(facetGeo(0.12 * r), spot, at, [0, a, 0], { scale: [1, 0.4, 1], glow: 0.8, wind }));
  }
  return parts;
}

/**
 * The knobs are centred on the ends, so the bone reaches 1.7 radii past each point: 0.068 at the
 * default radius.
 */
export function caveBone(a: Point3, b: Point3, radius = 0.04): ShapePart[] {
  const knob = (at: Point3): ShapePart => shapePart(ballGeo(1.7 * radius, 0), bone, at);
  return [cylSpan(a, b, radius, bone, { seg: 5, to: boneDark }), knob(a), knob(b)];
}

/** Looks along +z. */
export function caveSkull(s = 1, horns = false): PartList {
  // `side` is 1 or -1 and mirrors x, so one curve serves both horns; it rises outward from the
  // side of the skull.
  const horn = (side: number): Point3[] => [
    [side * 0.1 * s, 0.08 * s, -0.02 * s],
    [side * 0.3 * s, 0.2 * s, -0.06 * s],
    [side * 0.38 * s, 0.42 * s, 0.02 * s],
  ];
  // All measures scale with `s` about the centre of the braincase, so the jaw hangs below the
  // origin and a caller must lift the skull to rest it on the floor.
  return [
    shapePart(ballGeo(0.15 * s, 1), bone, undefined, undefined, { scale: [1, 0.88, 1.1], to: boneDark }),
    cylSpan([0, -0.02 * s, 0.08 * s], [0, -0.07 * s, 0.34 * s], 0.085 * s, bone, { r1: 0.055 * s, seg: 6 }),
    mirrored((side) => shapePart(ballGeo(0.045 * s, 0), CAVE_COLORS.emptiness, [side * 0.075 * s, 0.02 * s, 0.11 * s])),
    shapePart(boxGeo(0.12 * s, 0.03 * s, 0.1 * s), boneDark, [0, -0.1 * s, 0.24 * s]),
    horns && mirrored((side) => tubePart(horn(side), [0.045 * s, 0.012 * s], boneDark, { n: 4, point: true })),
  ];
}
