/*
 * Builds the castle's stone keep, the round tower at its corner and the half-timbered hall, each
 * as a list of coloured geometries. The exported builders work around their own middle with the
 * foot at y = 0 and move the whole list into place in their last step, so heights inside are
 * relative. castleKeep hands its wall height as top to keepRoof, which puts either a parapet or a
 * projecting timber storey there and sets the hipped roof and its dormers above. The level
 * switches parts on and changes sizes; no state is kept.
 */
import { type BufferGeometry, OctahedronGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, placeParts, RIGHT_ANGLE } from '../kit';
import { type CastleColors, castleBanner, castleFinial } from './castlelook';
import { crenellatedParapet, towerShaft } from './castlewalls';
import { GLASS_COLOR, jitterColor, shadeColor, TIMBER_COLOR } from './kit/color';
import { arrowSlit, doorParts, windowParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { gableRoof, pyramidRoof } from './kit/roofs';
import { cylinderAt, taperedBox } from './kit/solids';
import { chimney, corbelRing, cornerQuoins, halfTimbering, ledgeBand, stepParts, wallLamp } from './kit/walls';
import { barrel, crate, pennantPole } from './props';

/** The castle's great houses: the keep, the great tower at its corner and the hall beside them. */

const { LOG, PLANK, PLASTER, SLATE, STONE } = DETAIL_MAT;
const HOARDING = 0x6a4428;
const HOARDING_DARK = 0x4a2e1c;

interface HipOptions {
  over?: number;
  rows?: number;
  m?: number;
  x?: number;
  z?: number;
}

/** Slopes on all four sides; the ridge runs along the longer one, at least along z. */
function hipRoof(
  width: number,
  depth: number,
  height: number,
  y: number,
  color: number,
  { over = 0.2, rows = 5, m = SLATE, x = 0, z = 0 }: HipOptions = {},
): BufferGeometry[] {
  const [wide, deep] = [width + 2 * over, depth + 2 * over];
  const alongZ = deep >= wide;
  // Slopes of equal steepness leave a ridge as long as the difference between the two sides. The
  // minimum of 0.02 keeps the top of a square roof from shrinking to nothing.
  const ridge = Math.max(0.02, Math.abs(deep - wide));
  /** The outline, shrunk from the eaves (0) to the ridge (1). */
  const outline = (t: number): [number, number] => [
    wide + ((alongZ ? 0.02 : ridge) - wide) * t,
    deep + ((alongZ ? ridge : 0.02) - deep) * t,
  ];
  // Each course is 12 percent taller than its step, and its top edge is taken from the outline at
  // that same height, so neighbours overlap while their faces keep to the slope. With height 1.96
  // and 6 rows the step is about 0.327 and the course 0.366. The last one is held at t = 1, beyond
  // which the outline would go on shrinking below its ridge size.
  const course = (1.12 * height) / rows;
  const parts = Array.from({ length: rows }, (_, k) => {
    const top = outline(Math.min(1, (k + 1.12) / rows));
    const at = { x, y: y + (k * height) / rows + course / 2, z, m };
    return taperedBox(...outline(k / rows), ...top, course, jitterColor(color, 13 * k + 5, 0.07), at);
  });
  // Set on edge while it still runs along z; the quarter turn for a ridge along x follows in
  // placeParts, so the tilt stays about the beam's own length.
  const beam = coloredMesh(boxPrim(0.16, 0.16, ridge + 0.12), shadeColor(color, 0.78), { rz: Math.PI / 4, m });
  const eave = boxPrim(wide + 0.04, 0.08, deep + 0.04);
  return [
    ...parts,
    ...placeParts([beam], { x, y: y + height, z, ry: alongZ ? 0 : RIGHT_ANGLE }),
    coloredMesh(eave, shadeColor(color, 0.6), { x, y: y + 0.02, z, m: PLANK }),
  ];
}

function castleWindow(c: CastleColors, w: number, h: number, shutters = true): BufferGeometry[] {
  return windowParts({ w, h, arch: true, frame: c.quoin, sill: c.trim, shutter: shutters ? c.roofD : undefined });
}

/** A gabled window in a roof; its sill's middle is at the origin, the roof behind it. */
function dormerWindow(c: CastleColors, roof: number): BufferGeometry[] {
  return [
    coloredMesh(boxPrim(0.7, 0.5, 0.46), c.plaster, { x: -0.33, y: 0.2, m: PLASTER }),
    ...gableRoof(0.46, 0.7, 0.26, 0.44, roof, { kind: 'shingle', over: 0.08, x: -0.32, ridgeX: true, fill: c.plaster }),
    ...placeParts(windowParts({ w: 0.22, h: 0.28, frame: c.timber, sill: c.trim }), { x: 0.02, y: 0.22 }),
  ];
}

function hoarding(c: CastleColors, width: number, depth: number, top: number): BufferGeometry[] {
  const parts = [
    coloredMesh(boxPrim(width + 0.06, 0.16, depth + 0.06), c.trim, { y: top - 0.05, m: STONE }),
    coloredMesh(boxPrim(width + 0.62, 0.08, depth + 0.62), HOARDING_DARK, { y: top + 0.93, m: PLANK }),
    // The floor, seen from below between the joists.
    coloredMesh(boxPrim(width + 0.56, 0.05, depth + 0.56), HOARDING, { y: top + 0.15, m: PLANK }),
  ];
  for (const side of ['f', 'r', 'b', 'l'] satisfies Side[]) {
    const [length, out] = side === 'f' || side === 'b' ? [depth, width / 2] : [width, depth / 2];
    const wall: BufferGeometry[] = [];
    // The storey overhangs by 0.3 at both ends, hence length + 0.6. The planks come as near to
    // 0.42 as a whole number allows: length 2.8 gives 8 of 0.425, each made 0.012 narrower to
    // leave a joint.
    const panels = Math.round((length + 0.6) / 0.42);
    const panel = (length + 0.6) / panels;
    for (let k = 0; k < panels; k++) {
      const z = ((k + 0.5) / panels - 0.5) * (length + 0.6);
      wall.push(
        coloredMesh(boxPrim(0.08, 0.78, panel - 0.012), jitterColor(HOARDING, 5 * k + out, 0.1), {
          x: 0.26,
          y: 0.52,
          z,
          m: LOG,
        }),
      );
    }
    for (let k = 0; k < 5; k++)
      wall.push(
        coloredMesh(boxPrim(0.4, 0.1, 0.1), HOARDING_DARK, { x: 0.15, y: 0.08, z: ((k + 0.5) / 5 - 0.5) * length }),
      );
    for (const z of [-0.3, 0, 0.3])
      wall.push(coloredMesh(boxPrim(0.04, 0.34, 0.09), c.dark, { x: 0.295, y: 0.56, z: z * length }));
    // One end only, so that the four sides bring four posts.
    wall.push(
      coloredMesh(boxPrim(0.14, 0.88, 0.14), HOARDING_DARK, { x: 0.26, y: 0.5, z: length / 2 + 0.26, m: PLANK }),
    );
    parts.push(...mountOnFace(wall, side, out, 0, top));
  }
  return parts;
}

/** Turrets on the corners that the great tower leaves free. */
function bartizans(c: CastleColors, width: number, depth: number, top: number): BufferGeometry[] {
  // The corner toward +x and +z is missing because the great tower stands there. Each turret hangs
  // below top, from 2.25 under it to 0.05 under it, and so stays beneath the timber storey: at kh
  // = 5 it spans 2.75 to 4.95.
  const corners = [[1, -1], [-1, -1], [-1, 1]] as const; // biome-ignore format: three corners
  return corners.flatMap(([sx, sz]) => {
    const turn = Math.atan2(-sz, sx);
    return placeParts(
      [
        coloredMesh(conePrim(0.34, 0.5, 8), c.trim, { y: -2, rx: Math.PI, m: STONE }),
        coloredMesh(cylinderPrim(0.32, 0.32, 1, 8), c.tower, { y: -1.25, m: STONE }),
        coloredMesh(boxPrim(0.05, 0.36, 0.08), c.dark, {
          x: 0.31 * Math.cos(turn),
          y: -1.2,
          z: -0.31 * Math.sin(turn),
          ry: turn,
        }),
        ...pyramidRoof(0.72, 0, 0.7, -0.75, c.roof, { sides: 8, rows: 3, over: 0.02, m: SLATE }),
      ],
      { x: (sx * width) / 2, y: top, z: (sz * depth) / 2 },
    );
  });
}

export function castleKeep(
  c: CastleColors,
  level: number,
  cx: number,
  cz: number,
  width: number,
  depth: number,
  y0: number,
  kh: number,
): BufferGeometry[] {
  // Built around the keep's own middle, from its foot up.
  const front = width / 2;
  // Height of the ledge, 42 percent up the wall above the 0.8 plinth; the windows sit 48 percent
  // up what remains. For kh = 4.3 that is 2.27 and about 3.24.
  const band = 0.8 + 0.42 * (kh - 0.8);
  // The door goes to z = 0 of the whole castle, unless that is closer than 1.05 to the keep's +z
  // corner, where the great tower stands. Subtracting cz turns this into the keep's own
  // coordinate: cz = -0.35 and depth 2.8 put the door at 0.35.
  const door = Math.min(0, cz + depth / 2 - 1.05) - cz;
  const window = band + 0.48 * (kh - band);
  const parts = [
    taperedBox(width + 0.5, depth + 0.5, width + 0.04, depth + 0.04, 0.8, c.base, { y: 0.4, m: STONE }),
    coloredMesh(boxPrim(width, kh - 0.8, depth), c.wall, { y: (kh + 0.8) / 2, m: STONE }),
    ...cornerQuoins(width, depth, 0.8, kh - 1.05, c.quoin),
    ledgeBand(width, depth, band, c.trim, { t: 0.1, out: 0.05 }),
    // A porch of dressed stone brings the door out to the foot of the sloping plinth.
    coloredMesh(boxPrim(0.3, 1.62, 1.16), c.trim, { x: front + 0.1, y: 0.81, z: door, m: STONE }),
    coloredMesh(boxPrim(0.4, 0.1, 1.3), c.quoin, { x: front + 0.1, y: 1.66, z: door, m: STONE }),
    ...placeParts(
      doorParts({ w: 0.8, h: 1.35, arch: true, double: true, color: TIMBER_COLOR, frame: c.quoin, step: false }),
      { x: front + 0.24, y: 0.1, z: door },
    ),
    ...placeParts(stepParts(1, 1, 0.1, 0.26, c.base), { x: front + 0.25, z: door }),
    ...[-0.75, 0.75].flatMap((z) => placeParts(wallLamp(), { x: front, y: 1.35, z: door + z })),
    ...[0.2, 0.8].flatMap((t) =>
      mountOnFace(castleWindow(c, 0.34, 0.52, level < 8), 'f', front, (t - 0.5) * (depth - 0.55), window),
    ),
    ...mountOnFace(castleWindow(c, 0.32, 0.5), 'r', depth / 2, -0.35, window),
    ...mountOnFace(castleWindow(c, 0.32, 0.5), 'l', depth / 2, 0.35, window),
    ...mountOnFace(castleWindow(c, 0.32, 0.5, false), 'b', front, 0, window),
    ...mountOnFace(arrowSlit(0.45), 'r', depth / 2, 0.5, band - 0.6),
    ...mountOnFace(arrowSlit(0.45), 'l', depth / 2, -0.5, band - 0.6),
    ...keepRoof(c, level, width, depth, kh),
  ];
  if (level >= 8) parts.push(...bartizans(c, width, depth, kh));
  return placeParts(parts, { x: cx, y: y0, z: cz });
}

function keepRoof(c: CastleColors, level: number, width: number, depth: number, top: number): BufferGeometry[] {
  const hoarded = level >= 7;
  // castleTop repeats this rise for level 3, where it is 1.96, and keepBannerSpots depends on how
  // far the timber storey lifts and widens the roof. Growth stops at level 8 with 2.51.
  const rise = 1.75 + 0.07 * Math.min(level, 8) + (hoarded ? 0.2 : 0);
  const foot = top + (hoarded ? 0.95 : 0.2);
  const grow = hoarded ? 0.6 : -0.15;
  const over = hoarded ? 0.16 : 0.05;
  // Repeats the eaves size that hipRoof works out, so over must be the value passed there. The
  // finials are set apart along z, which fits the ridge only while depth is at least width.
  const wide = width + grow + 2 * over;
  const deep = depth + grow + 2 * over;
  const ridge = Math.abs(deep - wide) / 2;
  const parts = [
    ...(hoarded ? hoarding(c, width, depth, top) : crenellatedParapet(c, [0, top, 0], width, depth)),
    ...hipRoof(width + grow, depth + grow, rise, foot, c.roof, { over, rows: 6 }),
    ...[-ridge, ridge].flatMap((z) => castleFinial(c, 0, foot + rise + 0.08, z, level >= 9)),
  ];
  for (const side of (level >= 5 ? ['f', 'r', 'l'] : ['f']) satisfies Side[]) {
    // All slopes are equally steep: each recedes by the same length up to this height.
    const out = (side === 'f' ? wide : deep) / 2 - 0.11 * wide + 0.02;
    // At 0.22 of the rise a slope has moved in by 0.22 of half the width, which is where 0.11
    // comes from. At level 7 wide is 3.32, so the front dormer sits at 1.66 - 0.365 + 0.02, about
    // 1.315.
    parts.push(...mountOnFace(dormerWindow(c, c.roofD), side, out, 0, foot + 0.22 * rise));
  }
  return parts;
}

/** The tall round tower at the keep's front corner; a gallery hides where the keep's eaves run into it. */
export function greatTower(
  c: CastleColors,
  level: number,
  x: number,
  z: number,
  y0: number,
  height: number,
  gallery?: number,
): BufferGeometry[] {
  const roof = 1.7 + 0.22 * Math.max(0, level - 4);
  // Height of the roof's point above the tower's foot. Finial, gem and pennant are placed from it,
  // and castleTop adds up the same terms.
  const tip = height + 0.24 + roof;
  const gold = level >= 9;
  const parts = [
    coloredMesh(cylinderPrim(0.5, 0.57, 0.8, 10), c.base, { y: 0.4, m: STONE }),
    ...placeParts(towerShaft(0.48, 0.5, height - 0.8, c.tower), { y: 0.8 }),
    ...[0.3, 0.55, 0.8].map((up, k) => {
      // A negative turn leads toward +z, so the three slits climb round the side away from the
      // keep, at 0.5, 0.85 and 1.2 radians.
      const turn = -0.5 - 0.35 * k;
      const at = { x: 0.475 * Math.cos(turn), y: up * height, z: -0.475 * Math.sin(turn), ry: turn };
      return coloredMesh(boxPrim(0.07, 0.38, 0.1), c.dark, at);
    }),
    coloredMesh(cylinderPrim(0.53, 0.53, 0.1, 12), c.trim, { y: 0.66 * height, m: STONE }),
    ...corbelRing(0.52, height - 0.12, c.trim, 8),
    coloredMesh(cylinderPrim(0.62, 0.58, 0.3, 10), c.trim, { y: height + 0.11, m: STONE }),
    ...pyramidRoof(1.2, 0, roof, height + 0.24, c.roof, { sides: 10, rows: 4, over: 0.05, m: SLATE }),
    ...castleFinial(c, 0, tip, 0, gold),
  ];
  // Three rings stacked without gaps, from 0.34 below the given height to 0.26 above it. They
  // reach a radius of 0.76 against about 0.5 for the shaft, which is what covers the join.
  if (gallery !== undefined) {
    parts.push(
      coloredMesh(cylinderPrim(0.74, 0.52, 0.26, 12), c.trim, { y: gallery - 0.21, m: STONE }),
      coloredMesh(cylinderPrim(0.76, 0.76, 0.2, 12), c.tower, { y: gallery + 0.02, m: STONE }),
      coloredMesh(cylinderPrim(0.49, 0.74, 0.14, 12), c.trim, { y: gallery + 0.19, m: STONE }),
    );
  }
  if (gold) parts.push(...placeParts(towerCrown(c), { y: height + 0.3 }));
  if (level >= 10) {
    // Radius of the ring at 45 percent of the roof's height: 0.65 at the eaves, from 1.2 / 2 +
    // 0.05, has shrunk to 0.3575 there, and another 0.05 keeps the ring outside the slope. The
    // 0.45 in its y must stay the same.
    const band = 0.65 * (1 - 0.45) + 0.05;
    parts.push(
      coloredMesh(cylinderPrim(band - 0.02, band + 0.02, 0.1, 12), c.gold, { y: height + 0.24 + 0.45 * roof }),
      coloredMesh(new OctahedronGeometry(0.11), c.gem, { y: tip + 0.78, sy: 1.5 }),
    );
  }
  if (level >= 7) parts.push(...pennantPole(0, tip - 0.1, 0, c.banner, 1.15, 0.55));
  return placeParts(parts, { x, y: y0, z });
}

function towerCrown(c: CastleColors): BufferGeometry[] {
  const parts = [cylinderAt(0.6, 0.68, 0.12, c.gold, { y: -0.06 })];
  for (let k = 0; k < 8; k++) {
    // Even points are tall and carry a gem, so four of the eight do. A tall cone ends at 0.38, and
    // its gem is centred at 0.44 to sit on the tip.
    const tall = k % 2 === 0;
    const angle = (k / 8) * Math.PI * 2;
    const at = { x: 0.66 * Math.cos(angle), z: 0.66 * Math.sin(angle) };
    const [radius, high] = tall ? [0.08, 0.32] : [0.06, 0.2];
    parts.push(coloredMesh(conePrim(radius, high, 5), c.gold, { ...at, y: 0.06 + high / 2 }));
    if (tall) parts.push(coloredMesh(new OctahedronGeometry(0.075), c.gem, { ...at, y: 0.44, sy: 1.4 }));
  }
  return parts;
}

/** The half-timbered hall by the wall, its gable toward +x. */
export function hallAnnex(c: CastleColors, level: number, cx: number, cz: number, y0: number): BufferGeometry[] {
  // Top of the plaster storey, which is centred at 1.31 and 0.8 high; end is half its length of
  // 2.42. Roof, timbers, gable window and banners are placed by these two, so they must follow if
  // that box changes.
  const eave = 1.71;
  const end = 1.21;
  const parts = [
    coloredMesh(boxPrim(2.3, 0.85, 1.1), c.wall, { y: 0.425, m: STONE }),
    coloredMesh(boxPrim(2.46, 0.08, 1.26), c.timber, { y: 0.87, m: PLANK }),
    coloredMesh(boxPrim(2.42, 0.8, 1.22), c.plaster, { y: 1.31, m: PLASTER }),
    ...mountOnFace(halfTimbering(1.22, 0.8, 0.91, c.timber, 0.5), 'f', end),
    ...mountOnFace(halfTimbering(2.42, 0.8, 0.91, c.timber, 0.6), 'l', 0.61),
    ...gableRoof(1.22, 2.42, 0.9, eave, c.roofD, {
      ridgeX: true,
      kind: 'tile',
      fill: c.plaster,
      barge: c.timber,
      over: 0.22,
    }),
    ...placeParts(doorParts({ w: 0.6, h: 0.82, arch: true, color: TIMBER_COLOR, frame: c.quoin, step: false }), {
      x: 1.15,
    }),
    ...mountOnFace(windowParts({ w: 0.24, h: 0.3, frame: c.timber, glass: GLASS_COLOR }), 'f', end, 0, eave + 0.28),
    ...[-0.6, 0.6].flatMap((along) => mountOnFace(castleWindow(c, 0.26, 0.36, false), 'l', 0.61, along, 1.28)),
    ...chimney(-0.8, 0.25, eave - 0.2, 1.45, shadeColor(c.trim, 0.75)),
    ...barrel(1.42, -0.52, { r: 0.17, h: 0.42 }),
    ...crate(1.4, 0.55, 0.32, { ry: 0.2 }),
  ];
  if (level >= 8) for (const z of [-0.38, 0.38]) parts.push(...castleBanner(c, end + 0.02, 1.34, z, 0.55, 0.3));
  return placeParts(parts, { x: cx, y: y0, z: cz });
}
