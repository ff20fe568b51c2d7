/*
 * Builds the egg-shaped priest and the sun staff as lists of coloured geometries, with forward
 * along +x and the figure's two sides along z. Two formulas carry the clothes: copePoint gives the
 * surface of the cope, on which trims, clasp, back emblem and veil are laid with small offsets,
 * and robeRadius gives the robe, which carries the bands, the buckle and the veil's free hem.
 * priestDress assembles what does not depend on the headgear, and priestBody adds emblem, halo,
 * and either a neck clasp or a circlet with a veil. A change to one of the two formulas therefore
 * moves the ornaments along with the cloth.
 */
import {
  type BufferGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  OctahedronGeometry,
  Shape,
  ShapeGeometry,
  TorusGeometry,
  Vector2,
} from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexScale,
  lerpPoint,
  type PartColor,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { LINE } from './body';
import {
  alongX,
  at,
  clothTone,
  cuffedHand,
  eggBlush,
  eggBox,
  eggFoot,
  eggPoint,
  eggShell,
  eggSpot,
  facingX,
  finePath,
} from './egg';
import { arcTorus, type BodyBuild, EGG_BODY, EGG_HAND, type HandColors, LIMB_OFF_ITEM, ultraGlow } from './parts';
import { eggOutward, gridSurface, type PointGrid } from './surfaces';

/** A white robe under a long cope, a book, and a halo. */

const SKIN = 0xf4cc9c;
const ROBE = 0xfbf8ef;
const GOLD = 0xf2c23e;
const DARK_GOLD = 0xc8922a;
const STOLE = 0x3f6fc0;
const GEM = 0xa8e4ff;
const HAIR = 0x8a4a26;
const STAFF_GOLD = 0xf6c844;

/** Closer to the body than a free hand: it carries the book. */
const PRIEST_FREE_HAND: Point3 = [0.2, 0.56, -0.56];

/** What the robe is made of; a skin brings its own. */
export interface PriestCloth {
  readonly robe: number;
  readonly cope: number;
  readonly sleeve: number;
  /** Along the edges of the cope. */
  readonly rim: number;
  /** Around the chest, the waist and the hem. */
  readonly bands: readonly [chest: number, belt: number, hem: number];
  readonly buckle: number;
  readonly gem: number;
  readonly sandal: number;
  /**
   * The tip colours the lowest piece of each ribbon, from elevation -0.66 down.
   */
  readonly stole: readonly [cloth: number, tip: number];
  /**
   * Shows just with `lash`, which adds the side locks.
   */
  readonly hair: number;
}

const WHITE_CLOTH: PriestCloth = {
  robe: ROBE,
  cope: 0xf4f0e6,
  sleeve: ROBE,
  rim: GOLD,
  bands: [GOLD, GOLD, GOLD],
  buckle: DARK_GOLD,
  gem: GEM,
  sandal: 0xb07a3e,
  stole: [STOLE, GOLD],
  hair: HAIR,
};

export const priestGem = (radius: number, place: Placement, gem = GEM, glow = 1.3): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(radius), ultraGlow(gem, glow), place);

/** The cover of the book. */
function priestTrim(color: number): number {
  return clothTone(color, [0.45, 0.8], [0.28, 0.42], 0.7);
}

// Cloth

/** A point of the cope, polar angle from the top: its collar is raised by `lift`, its hem flares. */
export function copePoint(polar: number, azimuth: number, offset = 0, lift = 0.12): Point3 {
  // Fades from 1 at the top to 0 at polar 0.72, squared so that it runs out without a crease.
  // Halfway, at 0.36, it is 0.25: the default lift then raises the cloth by 0.03.
  const collar = Math.max(0, 1 - polar / 0.72) ** 2;
  // The flare starts at 1.45 and is full at the hem: at 1.95 the reach has grown from 0.625 to
  // 0.675. The height uses 1.2 times the reach, so the cope is taller than it is wide.
  const reach = 0.625 + offset + 0.05 * Math.max(0, (polar - 1.45) / 0.5) ** 2;
  const out = reach * Math.sin(polar);
  return [
    out * Math.cos(azimuth) - 0.05 * collar,
    EGG_BODY.y + 1.2 * reach * Math.cos(polar) + lift * collar,
    out * Math.sin(azimuth),
  ];
}

/** How far the cope stands open at each side of the front. */
function copeOpening(polar: number): number {
  // The result is an azimuth in radians. The cope is closed down to 0.72, opens fast at first and
  // reaches 1 at 1.25 (halfway, at 0.985, it is already 0.75), then widens slowly to 1.12 at the
  // hem.
  if (polar <= 0.72) return 0;
  if (polar < 1.25) return 1 - (1 - (polar - 0.72) / 0.53) ** 2;
  return 1 + 0.12 * Math.min(1, (polar - 1.25) / 0.7);
}

const HEM = 1.95;
/**
 * 0.72 has to stay a row: the front starts to open there and copeTrims begins its edges there. The
 * rows lie closer together down to 1.25, where the opening curves.
 */
const COPE_ROWS = [0, 0.36, 0.72, 0.84, 0.97, 1.1, 1.25, 1.42, 1.66, HEM];

/** From one edge of the cope around the back to the other. */
function copeRow(polar: number, openAt: number, offset = 0): Point3[] {
  // `openAt` is separate from `polar` so that two rows can share one opening and their columns
  // stay in line. With an opening of 0 the first and the last point meet at the front and close
  // the ring.
  const open = copeOpening(openAt);
  return Array.from({ length: 17 }, (_, k) => copePoint(polar, open + (k / 16) * (2 * Math.PI - 2 * open), offset));
}

/**
 * At polar 0 the whole first row falls on one point, which closes the top of the cope.
 */
function copeSurface(color: PartColor): BufferGeometry {
  return gridSurface(
    COPE_ROWS.map((polar) => copeRow(polar, polar)),
    color,
    eggOutward,
  );
}

function copeTrims(color: PartColor): BufferGeometry[] {
  const rows = COPE_ROWS.filter((polar) => polar >= 0.72);
  const edges = SIDES.flatMap((side) => {
    // `inward` runs from the edge onto the cloth. Dividing by the sine keeps the ribbon about
    // equally wide where the circles get smaller: 0.075 stays 0.075 radians at the widest place,
    // but becomes about 0.114 at polar 0.72.
    const line = (inward: number, offset: number): Point3[] =>
      rows.map((polar) =>
        copePoint(polar, side * (copeOpening(polar) + inward / Math.max(0.3, Math.sin(polar))), offset),
      );
    // The first strip lies 0.012 above the cloth. The second starts on the same raised line and
    // goes down to 0.05 below it, facing the gap, which makes the thin cloth look thick at its
    // edge.
    return [
      gridSurface([line(0, 0.012), line(0.075, 0.012)], color, eggOutward),
      gridSurface([line(0, 0.012), line(0, -0.05)], hexScale(color, 0.85), () => [1, 0, -0.6 * side]),
    ];
  });
  // The hem band takes the opening of the hem for its upper row too, so both rows have the same
  // azimuths and the band does not slant at its ends.
  return [...edges, gridSurface([copeRow(HEM, HEM, 0.006), copeRow(1.86, HEM, 0.006)], color, eggOutward)];
}

/**
 * Horizontal radius of an ellipsoid 0.603 wide and 0.603 * 1.21 high. priestDress passes the same
 * two numbers to eggShell for the robe, so they have to change together. Beyond the top or bottom
 * the root is held at 0 and just the offset remains.
 */
export function robeRadius(height: number, offset = 0): number {
  return 0.603 * Math.sqrt(Math.max(0, 1 - ((height - EGG_BODY.y) / (0.603 * 1.21)) ** 2)) + offset;
}

/**
 * The band is straight between its two heights while the robe bulges, so the offset must be larger
 * than that bulge or the cloth would poke through. The cylinder has no caps.
 */
function robeBand(low: number, high: number, offset: number, color: PartColor): BufferGeometry {
  const band = new CylinderGeometry(robeRadius(high, offset), robeRadius(low, offset), high - low, 20, 1, true);
  return coloredMesh(band, color, { y: (low + high) / 2 });
}

/** A ribbon that hangs down the front. */
export function stoleStrip(
  path: readonly (readonly [elevation: number, azimuth: number])[],
  halfWidth: number,
  offset: number,
  color: PartColor,
): BufferGeometry {
  const edge = (side: number): Point3[] =>
    path.map(([elevation, azimuth]) => {
      // Turns a half width into an azimuth: the circle at this elevation shrinks with the cosine.
      // The floor of 0.3 takes over beyond about 1.27 radians and keeps the angle finite near the
      // poles.
      const shift = halfWidth / ((EGG_BODY.r + offset) * Math.max(0.3, Math.cos(elevation)));
      return eggPoint(elevation, azimuth + side * shift, offset);
    });
  return gridSurface([edge(-1), edge(1)], color, eggOutward);
}

/**
 * The tip begins at the point where the fall ends, so the ribbon has no gap. It is slightly wider
 * and lies 0.002 further out, which lets it cover the seam.
 */
function stole(side: number, [cloth, tip]: PriestCloth['stole']): BufferGeometry[] {
  const end: readonly (readonly [number, number])[] = [
    [-0.66, 0.54 * side],
    [-0.75, 0.52 * side],
    [-0.84, 0.51 * side],
  ];
  const fall: readonly (readonly [number, number])[] = [
    [0.1, 1.1 * side],
    [-0.06, 0.92 * side],
    [-0.22, 0.76 * side],
    [-0.38, 0.65 * side],
    [-0.53, 0.58 * side],
    [-0.66, 0.54 * side],
  ];
  return [stoleStrip(finePath(fall, 12), 0.065, 0.052, cloth), stoleStrip(end, 0.07, 0.054, tip)];
}

// Ornaments

/** Sixteen points: four long rays, four middle ones, and valleys. Faces forward. */
export function sunburstShape(long: number, middle: number, valley: number, depth = 0): BufferGeometry {
  // Odd points are valleys; of the even ones, 0, 4, 8 and 12 are long rays and 2, 6, 10 and 14
  // middle ones.
  const outline = Array.from({ length: 16 }, (_, k) => {
    const radius = k % 2 ? valley : k % 4 ? middle : long;
    const angle = (2 * Math.PI * k) / 16;
    return new Vector2(radius * Math.cos(angle), radius * Math.sin(angle));
  });
  const shape = new Shape(outline);
  if (!depth) return facingX(new ShapeGeometry(shape));
  // Extrusion runs from 0 to `depth`, so half of it is taken back to centre the plate on its own
  // plane.
  return facingX(new ExtrudeGeometry(shape, { depth, bevelEnabled: false }).translate(0, 0, -depth / 2));
}

/** On the back of the cope, or of the veil that covers it; built facing forward. */
export function placeBackEmblem(emblem: BufferGeometry[], lash: boolean): BufferGeometry[] {
  // The veil's middle column stands about 0.05 off the cope near this height, so with `lash` the
  // emblem is moved out to 0.06 or it would sink into the veil. The lean of 0.32 is a right angle
  // less the polar angle 1.25; change the two together.
  const [x, y] = copePoint(1.25, Math.PI, lash ? 0.06 : 0.024);
  return placeParts(emblem, { x, y, ry: Math.PI, rz: 0.32 });
}

const sunEmblem = (): BufferGeometry[] => [
  coloredMesh(sunburstShape(0.14, 0.095, 0.068, 0.05), GOLD),
  coloredMesh(alongX(cylinderPrim(0.048, 0.048, 0.03, 10)), ultraGlow(GEM, 1.3), { x: 0.02 }),
];

export function neckClasp(setting = DARK_GOLD, gem = GEM): BufferGeometry[] {
  // 0.72 is the lowest place where the front is still closed, so the clasp sits right above the
  // opening.
  const [x, y] = copePoint(0.72, 0, 0.03);
  // Flat on the cloth, which leans back here.
  const rz = RIGHT_ANGLE - 0.72;
  return [
    coloredMesh(new OctahedronGeometry(0.075), setting, { x, y: y - 0.04, rz, sx: 0.35, sy: 1.25 }),
    priestGem(0.05, { x: x + 0.02, y: y - 0.04, rz, sx: 0.55, sy: 1.3 }, gem),
  ];
}

/** The ornaments lie on its front cover, at x 0.045. */
function holyBook(color: number, ornaments: BufferGeometry[]): BufferGeometry[] {
  const spine = hexScale(color, 0.7);
  // Built around the origin: the covers are centred at x 0.035 and -0.035, and the front one ends
  // at 0.043, just under the ornaments.
  const parts = [
    coloredMesh(boxPrim(0.016, 0.28, 0.21), color, { x: 0.035 }),
    coloredMesh(boxPrim(0.016, 0.28, 0.21), spine, { x: -0.035 }),
    coloredMesh(boxPrim(0.056, 0.26, 0.19), 0xf6eed8, { z: 0.006 }),
    coloredMesh(boxPrim(0.086, 0.28, 0.02), spine, { z: -0.1 }),
    ...ornaments,
  ];
  // Placed by hand next to PRIEST_FREE_HAND, so a change to one needs a change to the other. The
  // ornaments are placed and tagged with the book and stay on its cover.
  return tagLimb(LIMB_OFF_ITEM, placeParts(parts, { x: 0.3, y: 0.62, z: -0.54, ry: 0.5, rz: 0.35 }));
}

function halo(): BufferGeometry {
  // A torus is built upright in the xy plane, so it is laid flat first; the two smaller turns then
  // tilt it.
  const ring = new TorusGeometry(0.27, 0.045, 6, 24).rotateX(RIGHT_ANGLE).rotateZ(-0.4).rotateX(-0.22);
  return coloredMesh(ring, ultraGlow(0xffe27a, 1.5), { x: -0.12, y: 1.86 });
}

// Head

/** The eyes are closed in a smile, so they never blink. */
function priestFace(lash: boolean): BufferGeometry[] {
  const up = 0.3;
  // Turns the face's measure of 0.12 into an angle on the egg. Brows, cheeks and lashes are set
  // off from the eyes in multiples of it, so the face keeps its proportions if the body radius
  // changes.
  const unit = 0.12 / EGG_BODY.r;
  const brow: Point3 = lash ? [0.048, 0.0264, 0.144] : [0.048, 0.036, 0.162];
  const detail = { steps: 10, sides: 4 };
  return [
    ...SIDES.flatMap((side) => {
      const around = 0.36 * side;
      const closed = eggSpot(up - 0.2 * unit, around, 0.004);
      const parts = [
        arcTorus(0.09, 0.024, LINE, closed, false, Math.PI, detail),
        eggBox(brow, lash ? 0x9a5a36 : 0xb08a5a, [up + (lash ? 1.2 : 1.55) * unit, around, 0.006], -0.2 * side),
        eggBlush(up - 1.45 * unit, side * (0.36 + 1.5 * unit), 0.084),
      ];
      if (lash) {
        // The lash goes to the outer corner of the eye: `side` mirrors both its azimuth and its
        // turn.
        const corner: Point3 = [up - 0.14 * unit, around + 0.81 * unit * side, 0.006];
        parts.push(eggBox([0.016, 0.0504, 0.024], LINE, corner, 1.25 * side));
      }
      return parts;
    }),
    arcTorus(0.1, 0.022, 0x5a1e1e, eggSpot(0.13, 0, 0.004), true, 0.8 * Math.PI, detail),
  ];
}

function sideLocks(hair: number): BufferGeometry[] {
  return SIDES.flatMap((side) => [
    coloredMesh(spherePrim(0.13, 8, 6), hair, {
      ...eggSpot(0.78, 0.2 * side, -0.02),
      rx: 0.5 * side,
      sx: 0.45,
      sy: 0.8,
      sz: 1.3,
    }),
    coloredMesh(spherePrim(0.075, 7, 6), hair, { ...eggSpot(0.28, 0.93 * side, -0.01), sx: 0.4, sy: 2 }),
  ]);
}

export function circlet(band = GOLD, gem = GEM): BufferGeometry[] {
  const line = (lift: number): Point3[] =>
    Array.from({ length: 7 }, (_, k) => {
      // Runs from -0.5 to 0.5 around the front. The band is highest in the middle, at elevation
      // 0.7, and drops to 0.58 at its ends.
      const around = -0.5 + k / 6;
      return eggPoint(0.7 - 0.24 * Math.abs(around) + lift, around, 0.012);
    });
  return [
    gridSurface([line(0), line(0.035)], band, eggOutward),
    priestGem(0.04, { ...eggSpot(0.63, 0, 0.02), sx: 0.5, sy: 1.5 }, gem),
  ];
}

/** Polar angle and half width of each row down the back; the last hangs free. */
const VEIL_ROWS: readonly (readonly [polar: number, half: number])[] = [
  [0.45, 0.48],
  [0.9, 0.62],
  [1.35, 0.67],
  [1.7, 0.62],
  [HEM, 0.52],
];

/** Its rows tell where something can be sewn on. */
export function priestVeil(cloth: number, band: number): { p: BufferGeometry[]; rows: PointGrid } {
  const columns = Array.from({ length: 9 }, (_, t) => t);
  // 0 at both side edges of the veil and 1 in its middle column, t = 4.
  const bulge = (t: number): number => Math.sin((Math.PI * t) / 8);
  // Distance from the cloth beneath: half the depth at the edges, the full depth in the middle,
  // plus a ripple that dies out at the edges. For depth 0.03 that makes 0.027 at the edge and
  // about 0.049 in the middle.
  const fold = (t: number, depth: number): number =>
    0.012 + depth * (0.5 + 0.5 * bulge(t)) + 0.012 * bulge(t) * Math.sin(2.2 * t);
  // Spreads the nine columns evenly to both sides of the middle of the back, at pi.
  const azimuth = (half: number, t: number): number => Math.PI - half + (t / 8) * 2 * half;
  const rows: Point3[][] = VEIL_ROWS.map(([polar, half], j) =>
    columns.map((t) => copePoint(polar, azimuth(half, t), fold(t, 0.022 + 0.004 * j), 0.1)),
  );
  // This row is measured from the robe instead of the cope. It is lowest in the middle, at 0.38,
  // and rises to 0.45 at the edges.
  const hem = columns.map((t): Point3 => {
    const y = 0.38 + 0.07 * (1 - bulge(t));
    const radius = robeRadius(y, fold(t, 0.04));
    return [radius * Math.cos(azimuth(0.4, t)), y, radius * Math.sin(azimuth(0.4, t))];
  });
  const [above = [], last = []] = rows.slice(-2);
  const between = (from: readonly Point3[], to: readonly Point3[], f: number): Point3[] =>
    from.map((point, t) => {
      const [x, y, z] = lerpPoint(point, to[t] ?? point, f);
      // Moves the point 0.008 away from the vertical axis, whatever its radius: at 0.4 the factor
      // is 1.02, which gives 0.408. Without it the border would lie in the veil's own surface.
      const out = 1 + 0.008 / Math.hypot(x, z);
      return [x * out, y, z * out];
    });
  // The border crosses the fold at the last cope row, so that row is part of it; a strip straight
  // from first to last would not follow the cloth there.
  const border: PointGrid = [between(above, last, 0.7), between(last, hem, 0), between(last, hem, 0.6)];
  const grid = [...rows, hem];
  return { p: [gridSurface(grid, cloth, eggOutward), gridSurface(border, band, eggOutward)], rows: grid };
}

/** All but what crowns the priest: clasp or circlet, emblem and halo. */
export function priestDress(
  color: number,
  lash: boolean,
  cloth: PriestCloth,
  bookOrnaments: BufferGeometry[],
): BufferGeometry[] {
  // The buckle sits at the middle height of the belt, 0.48 to 0.57, and 0.022 further out than the
  // belt's own offset.
  const medallion = robeRadius(0.525, 0.04);
  const [chest, belt, hem] = cloth.bands;
  return [
    eggShell(0.58, [16, 6], SKIN, [0.5, 1.8]),
    eggShell(0.603, [20, 6], cloth.robe, [1.66, Math.PI], undefined, 1.21),
    robeBand(0.69, 0.735, 0.012, chest),
    robeBand(0.48, 0.57, 0.018, belt),
    robeBand(0.15, 0.21, 0.012, hem),
    coloredMesh(alongX(cylinderPrim(0.075, 0.075, 0.03, 12)), cloth.buckle, { x: medallion, y: 0.525 }),
    priestGem(0.05, { x: medallion + 0.02, y: 0.525, sx: 0.5, sy: 1.3 }, cloth.gem),
    ...SIDES.map((side) => eggFoot(side, cloth.sandal)),
    ...SIDES.flatMap((side) => stole(side, cloth.stole)),
    ...cuffedHand(EGG_HAND, SKIN, cloth.sleeve),
    ...cuffedHand(PRIEST_FREE_HAND, SKIN, cloth.sleeve),
    ...holyBook(priestTrim(color), bookOrnaments),
    ...priestFace(lash),
    ...(lash ? sideLocks(cloth.hair) : []),
    copeSurface(cloth.cope),
    ...copeTrims(cloth.rim),
  ];
}

export const PRIEST_HANDS: HandColors = { c: SKIN };

export function priestBody(color: number, lash = false): BodyBuild {
  const seal = [
    coloredMesh(alongX(cylinderPrim(0.055, 0.055, 0.01, 12)), GOLD, { x: 0.045 }),
    priestGem(0.03, { x: 0.05, sx: 0.5 }),
  ];
  // `lash` has to reach dress, emblem and headgear alike, as the emblem's offset counts on the
  // veil being there.
  const p = [
    ...priestDress(color, lash, WHITE_CLOTH, seal),
    ...placeBackEmblem(sunEmblem(), lash),
    ...(lash ? [...circlet(), ...priestVeil(0xdde9fb, GOLD).p] : neckClasp()),
    halo(),
  ];
  return { p, hands: PRIEST_HANDS };
}

// Weapon

/** Seen from both sides. */
function staffRibbon(side: number): BufferGeometry[] {
  const grid: PointGrid = [
    [
      [0, 0.86, 0.03 * side],
      [0, 0.6, 0.06 * side],
    ],
    [
      [0, 0.86, 0.075 * side],
      [0.01, 0.6, 0.12 * side],
    ],
  ];
  // The same four points are built twice, facing opposite ways along x.
  return SIDES.map((face) => gridSurface(grid, STOLE, () => [face, 0, 0]));
}

export function sunStaffMesh(): BufferGeometry[] {
  // The head is built around the origin, facing forward, and then raised and leaned as one piece.
  const head = [
    coloredMesh(sunburstShape(0.3, 0.22, 0.14, 0.04), STAFF_GOLD),
    coloredMesh(facingX(new TorusGeometry(0.145, 0.022, 5, 20)), DARK_GOLD),
    coloredMesh(alongX(cylinderPrim(0.1, 0.1, 0.055, 14)), 0xfff0b0),
    coloredMesh(new OctahedronGeometry(0.07), ultraGlow(GEM, 1.5), { sx: 0.6, sy: 1.3 }),
  ];
  const parts = [
    ...placeParts(head, { y: 1.08, rz: 0.3 }),
    tubeBetween([0, -0.6, 0], [0, 0.9, 0], 0.03, 0.026, 0xf4ecd8, 8),
    coloredMesh(cylinderPrim(0.038, 0.038, 0.2, 8), 0x8a5a2b),
    coloredMesh(conePrim(0.036, 0.1, 8).rotateZ(Math.PI), STAFF_GOLD, { y: -0.64 }),
    ...[0.45, -0.4].map((y) => coloredMesh(cylinderPrim(0.037, 0.037, 0.03, 8), STAFF_GOLD, { y })),
    coloredMesh(conePrim(0.065, 0.14, 8).rotateZ(Math.PI), STAFF_GOLD, { y: 0.88 }),
    ...SIDES.flatMap(staffRibbon),
  ];
  // The staff is tilted first and shifted afterwards, so it turns about the grip at its origin; a
  // shift made before the tilt would be turned along with it.
  return placeParts(placeParts(parts, { rx: 0.345, rz: 0.1 }), at([0.1, 0, 0.05]));
}
