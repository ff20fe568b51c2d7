/*
 * Turns a level into low-poly meshes: builders push coloured primitives into a body list and a
 * glow list, then join each list into one geometry, so stone and light stay apart. The whole and
 * the broken stone share one base and one shaft formula, and the runes and cracks find the sloping
 * faces through that same formula. Cracks therefore fit only a stone of the same level. The
 * crystal vein takes no level and uses neither base nor shaft. Nothing but constants is kept
 * between calls.
 */
import { type BufferGeometry, DodecahedronGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { clamp } from '../../../core/math';
import { DETAIL_MAT } from '../detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  joinParts,
  type PartColor,
  type Parts,
  type Placement,
  placeParts,
  RIGHT_ANGLE,
} from '../kit';
import { flatNormals } from './kit/solids';

/** The City Stone: whole, felled, and the ley vein that the court's store sells. */

/** Stone, what shines on it, and how high above the ground gold flows in. */
interface StoneGeometry {
  readonly body: BufferGeometry;
  readonly glow: BufferGeometry;
  readonly top: number;
}

const { STONE } = DETAIL_MAT;
const LEY = 0x6fe8ff;
const ROCK = 0x4a5068;
const GOLD = 0xc9a85a;
const DARK = 0x3c4258;
const CAP = 0x5c6278;
/**
 * TOP_HALF and FOOT_HALF are corner radii of a four-sided cylinder. The flat of a face lies nearer
 * the axis, by cos 45°: 0.62 becomes about 0.438 at the foot, 0.42 about 0.297 at the top.
 */
const TOP_HALF = 0.42;
const FOOT_HALF = 0.62;
/**
 * Top of the three layers of 0.3 that stoneBase stacks; the shaft and its runes start here.
 */
const BASE = 0.9;
const TAPER = FOOT_HALF - TOP_HALF;
const FACES = [0, 1, 2, 3] as const;

/**
 * Runs from 2.76 at level 1 to 4.2 at level 10; levels outside that range keep the nearest end's
 * height.
 */
const shaftHeight = (level: number): number => 2.6 + 0.16 * clamp(level, 1, 10);
/**
 * Tiers add up: 1 brings corner spikes, 2 a gold cap and ring, 3 a large floating gem.
 */
const stoneTier = (level: number): number => (level >= 10 ? 3 : level >= 7 ? 2 : level >= 4 ? 1 : 0);

/** Distance of a face from the axis at a height, and how far it leans inward. */
const faceInset = (h: number, shaft: number): number => (FOOT_HALF - (TAPER * h) / shaft) * Math.SQRT1_2;
const faceTilt = (shaft: number): number => Math.atan((TAPER * Math.SQRT1_2) / shaft);

const gem = (radius: number, color: PartColor, at: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), color, at);

interface Rune {
  /** Radians of the face, and height on the shaft. */
  readonly f: number;
  readonly t: number;
  /**
   * Long runs up the face and wide across it, before tilt turns the bar within the face; aside
   * then shifts it sideways, and out sets its middle off the stone.
   */
  readonly long: number;
  readonly wide: number;
  readonly tilt?: number;
  readonly aside?: number;
  readonly out?: number;
}

/** A flat bar that lies on a face of the shaft. */
function runeBar(shaft: number, color: PartColor, rune: Rune): BufferGeometry {
  const { f, t, long, wide, tilt = 0, aside = 0, out = 0.014 } = rune;
  // The bar is 0.02 thick, so the default out of 0.014 leaves its inner side 0.004 clear of the
  // stone and the two surfaces don't flicker.
  const away = faceInset(t, shaft) + out;
  const bar = coloredMesh(boxPrim(0.02, long, wide), color, { rx: tilt });
  // The order matters: tilt and sideways shift happen while the face still looks along +x, then
  // the bar leans with the taper, and only then turns to its face. The results are dropped, so
  // this relies on placeParts moving the geometry in place.
  placeParts([bar], { z: aside });
  placeParts([bar], { rz: faceTilt(shaft) });
  placeParts([bar], { ry: f, x: Math.cos(f) * away, y: BASE + t, z: -Math.sin(f) * away });
  return bar;
}

/** Two steps and a block, with a ring of light and eight small lamps. */
function stoneBase(body: Parts, glow: Parts, ley: PartColor): void {
  const turned = { ry: Math.PI / 8, m: STONE };
  body.push(
    flatNormals(coloredMesh(cylinderPrim(1.85, 1.95, 0.3, 8), 0x5a5864, { y: 0.15, ...turned })),
    flatNormals(coloredMesh(cylinderPrim(1.4, 1.5, 0.3, 8), 0x67646f, { y: 0.45, ...turned })),
    coloredMesh(boxPrim(1.15, 0.3, 1.15), 0x726f7a, { y: 0.75, m: STONE }),
  );
  glow.push(coloredMesh(new TorusGeometry(1.2, 0.045, 4, 28), ley, { y: 0.61, rx: RIGHT_ANGLE }));
  for (let i = 0; i < 8; i++) {
    const a = (i / 8) * 2 * Math.PI + Math.PI / 8;
    // A turn of -a points the long side of the lamp outward from the axis, on the lowest step.
    const at = { x: 1.62 * Math.cos(a), y: 0.31, z: 1.62 * Math.sin(a), ry: -a };
    glow.push(coloredMesh(boxPrim(0.22, 0.05, 0.05), ley, at));
  }
}

/** A line up each face, crossed by bars, chevrons and diamonds. */
function runeBands(glow: Parts, shaft: number, ley: PartColor): void {
  for (const face of FACES) {
    const f = face * RIGHT_ANGLE;
    // The line covers 0.06 to 0.92 of the shaft, short of both ends.
    const line = 0.86 * shaft;
    glow.push(runeBar(shaft, ley, { f, t: 0.06 * shaft + line / 2, long: line, wide: 0.045 }));
    for (let j = 0; j < 4; j++) {
      const t = shaft * (0.16 + 0.2 * j);
      const wide = 1.1 * faceInset(t, shaft);
      // Adding the face number shifts the sequence, so neighbouring faces differ at the same
      // height: face 0 starts with a bar, face 1 with a chevron.
      const pattern = (face + j) % 3;
      if (pattern === 0) glow.push(runeBar(shaft, ley, { f, t, long: 0.05, wide }));
      else if (pattern === 1) {
        for (const side of [-1, 1]) {
          const bar = { long: 0.05, wide: 0.55 * wide, tilt: 0.6 * side, aside: 0.22 * wide * side };
          glow.push(runeBar(shaft, ley, { f, t, ...bar }));
        }
      } else glow.push(runeBar(shaft, ley, { f, t, long: 0.13, wide: 0.13, tilt: Math.PI / 4 }));
    }
  }
}

/** Four-sided and turned, so that its faces look along the axes. */
const shaftPart = (top: number, foot: number, height: number, color: PartColor, at: Placement): BufferGeometry =>
  placeParts(
    [flatNormals(coloredMesh(cylinderPrim(top, foot, height, 4), color, { ry: Math.PI / 4, m: STONE }))],
    at,
  )[0] as BufferGeometry;

export function stoneGeometry(level: number, ley: PartColor = LEY, stone: PartColor = ROCK): StoneGeometry {
  const shaft = shaftHeight(level);
  const tier = stoneTier(level);
  const top = BASE + shaft;
  const body: Parts = [];
  const glow: Parts = [];
  stoneBase(body, glow, ley);
  // The cap slab ends 0.14 above the shaft and the cone adds 0.66, so its tip stands at top + 0.8,
  // where the small gem sits.
  body.push(
    shaftPart(TOP_HALF, FOOT_HALF, shaft, stone, { y: BASE + shaft / 2 }),
    coloredMesh(boxPrim(0.68, 0.14, 0.68), CAP, { y: top + 0.07, m: STONE }),
    flatNormals(coloredMesh(conePrim(0.5, 0.66, 4), tier >= 2 ? GOLD : DARK, { y: top + 0.47, ry: Math.PI / 4 })),
  );
  runeBands(glow, shaft, ley);
  glow.push(gem(0.09, ley, { y: top + 0.82 }));
  if (tier >= 1) {
    for (const x of [-0.3, 0.3]) {
      for (const z of [-0.3, 0.3]) body.push(coloredMesh(conePrim(0.08, 0.34, 5), 0x6a6f84, { x, y: top + 0.31, z }));
    }
  }
  if (tier >= 2) {
    const y = BASE + 0.8 * shaft;
    body.push(coloredMesh(new TorusGeometry(0.78, 0.055, 6, 28), GOLD, { y, rx: RIGHT_ANGLE }));
    for (const k of FACES) {
      // The faces look along the axes, so the diagonals put these gems off the shaft's corners.
      const a = Math.PI / 4 + k * RIGHT_ANGLE;
      glow.push(gem(0.1, ley, { x: 0.78 * Math.cos(a), y, z: 0.78 * Math.sin(a) }));
    }
  }
  if (tier >= 3) glow.push(gem(0.32, ley, { y: top + 1.45, sy: 1.6 }));
  // The large gem reaches 1.45 + 0.32 * 1.6, about 1.96 above the shaft, hence 2; lower tiers use
  // the cone's tip at 0.8.
  return { body: joinParts(body), glow: joinParts(glow), top: top + (tier >= 3 ? 2 : 0.8) };
}

const STUMP_TEETH = [
  [0.15, 0.1, 0.36],
  [-0.18, -0.05, 0.3],
  [0.02, -0.2, 0.26],
] as const;

export function brokenStoneGeometry(level: number, ley: PartColor = LEY, stone: PartColor = ROCK): StoneGeometry {
  const shaft = shaftHeight(level);
  const stump = 0.42 * shaft;
  // Corner radius at the break, about 0.536, used for both pieces so that they match. The 0.42 is
  // the stump's share of the shaft, not TOP_HALF.
  const half = FOOT_HALF - TAPER * 0.42;
  const body: Parts = [];
  const glow: Parts = [];
  stoneBase(body, glow, ley);
  body.push(shaftPart(half, FOOT_HALF, stump, stone, { y: BASE + stump / 2 }));
  for (const [x, z, r] of STUMP_TEETH) {
    const at = { x, y: BASE + stump + 0.4 * r, z, ry: 4 * x, rz: 2 * z };
    body.push(flatNormals(coloredMesh(conePrim(0.6 * r, r, 4), stone, at)));
  }
  const rest = shaft - stump;
  // Almost a quarter turn, so the thick end lies lower. At level 10 it dips to about -0.14, which
  // is why the test allows a little below ground.
  const fallen = { rz: -(RIGHT_ANGLE - 0.12), ry: 0.4 };
  // Half the fallen piece plus nearly half the 0.66 cone, so the cone bites 0.03 into the shaft's
  // end.
  const reach = rest / 2 + 0.3;
  body.push(
    shaftPart(TOP_HALF, half, rest, stone, { x: 1.9, y: 0.38, z: 0.6, ...fallen }),
    flatNormals(
      coloredMesh(conePrim(0.5, 0.66, 4), DARK, {
        x: 1.9 + Math.cos(0.4) * reach,
        y: 0.42,
        z: 0.6 - Math.sin(0.4) * reach,
        ...fallen,
      }),
    ),
  );
  for (let k = 0; k < 9; k++) {
    const r = 1.1 + 0.35 * (k % 3);
    // The upper step has a radius of 1.4. Rubble beyond it rests on the lower step at 0.3, the
    // rest at 0.6, each raised by half its height of 0.12.
    const y = r > 1.4 ? 0.36 : 0.66;
    const at = { x: r * Math.cos(2.4 * k), y, z: r * Math.sin(2.4 * k), ry: 2.4 * k, rz: 0.7 * k, m: STONE };
    body.push(coloredMesh(boxPrim(0.18 + 0.1 * (k % 2), 0.12, 0.14), k % 2 ? stone : CAP, at));
  }
  for (const face of FACES) {
    // The whole shaft height is passed, not the stump's, because the stump keeps the slope of the
    // uncut shaft.
    glow.push(runeBar(shaft, ley, { f: face * RIGHT_ANGLE, t: 0.45 * stump, long: 0.8 * stump, wide: 0.045 }));
  }
  return { body: joinParts(body), glow: joinParts(glow), top: BASE + stump + 0.3 };
}

/**
 * Each row holds x, z, height and lean.
 */
const VEIN_CRYSTALS = [
  [0, 0, 1.4, 0],
  [0.42, 0.2, 0.9, 0.35],
  [-0.38, 0.28, 0.8, -0.4],
  [0.1, -0.45, 1, 0.25],
  [-0.3, -0.3, 0.65, -0.3],
] as const;

export function veinGeometry(ley: PartColor = LEY): StoneGeometry {
  const body: Parts = [
    coloredMesh(cylinderPrim(1.35, 1.5, 0.28, 9), 0x5e5a56, { y: 0.14, m: STONE }),
    coloredMesh(cylinderPrim(0.95, 1.05, 0.12, 9), 0x2e3440, { y: 0.32 }),
  ];
  for (let k = 0; k < 9; k++) {
    const a = (k / 9) * 2 * Math.PI;
    const r = 0.32 + 0.08 * (k % 3);
    const at = { x: 1.15 * Math.cos(a), y: 0.3 + 0.4 * r, z: 1.15 * Math.sin(a), ry: a, rz: 0.4 * k, m: STONE };
    body.push(coloredMesh(new DodecahedronGeometry(r), k % 2 ? 0x6a6560 : 0x57534f, at));
  }
  // A gem of radius 0.22 is 0.44 high, so this stretch makes it f high with its foot at 0.38, on
  // the dark disc. The first crystal ends at 0.38 + 1.4 = 1.78, the returned top.
  const glow = VEIN_CRYSTALS.map(([x, z, f, a]) =>
    gem(0.22, ley, { x, y: 0.38 + 0.5 * f, z, sy: f / 0.44, rz: a, rx: 0.6 * a }),
  );
  return { body: joinParts(body), glow: joinParts(glow), top: 1.78 };
}

/** Cracks up three of its faces, and scorched ground on its step. */
export function scarGeometry(level: number): BufferGeometry {
  const shaft = shaftHeight(level);
  const parts: Parts = [];
  for (const e of [0, 1, 3]) {
    let t = shaft * (0.25 + 0.08 * e);
    let aside = 0.08 * (e - 1);
    for (let j = 0; j < 6 && t < 0.95 * shaft; j++) {
      const long = 0.22 + 0.06 * ((7 * j + e) % 3);
      const tilt = (j % 2 ? 0.5 : -0.45) + 0.1 * e;
      // With out at 0.024 the crack's outer side stands 0.01 beyond that of a rune, so it covers
      // the light where they cross.
      const crack = { f: e * RIGHT_ANGLE, t: t + long / 2, long, wide: 0.035, tilt, aside, out: 0.024 };
      parts.push(runeBar(shaft, 0x141218, crack));
      // Each piece starts after 0.85 of the last, so they overlap, and aside drifts the way the
      // piece leans to keep the crack joined.
      t += 0.85 * long;
      aside += 0.5 * long * Math.sin(tilt);
    }
  }
  for (let k = 0; k < 6; k++) {
    const a = 1.05 * k + 0.3;
    // The patches are 0.02 thick, so at 0.62 they show just above the step's top at 0.6.
    const at = { x: 0.98 * Math.cos(a), y: 0.62, z: 0.98 * Math.sin(a) };
    parts.push(coloredMesh(cylinderPrim(0.34 + 0.12 * (k % 2), 0.4, 0.02, 8), 0x1e1c22, at));
  }
  return joinParts(parts);
}
