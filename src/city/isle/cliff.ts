/*
 * Builds the cliff as one mesh and strews rocks along its top. Columns of points stand at even
 * steps along the isle's line; each follows the profile, bent by waves and chance, and
 * neighbouring columns are joined point by point into coloured triangles. Both builders draw from
 * the random source passed in, so a draw added anywhere changes all that comes after it.
 */
import { colorHex, mixRgb, rgbColor } from '../../art/drawing/paint';
import { DETAIL_MAT } from '../../art/models/detail';
import { Facets } from '../../art/models/facets';
import type { Point3 } from '../../art/models/kit';
import { rockClusterGeometry } from '../../art/models/scenery';
import type { Rgb } from '../../core/color';
import { BIOME_ROCK } from '../../core/map/isles';
import { smoothstep } from '../../core/math';
import type { IsleBiome } from './biomes';
import type { RealmIsle } from './isle';
import { MASK_RIVER, MASK_ROAD } from './mask';
import type { IsleItem, IsleStage } from './stage';

/** The face of the cliff, from the grass down into the clouds, and the rocks along its top. */

const HALF = 900;
/**
 * In metres: from -900 to 900 this gives 451 columns, with 450 strips between them.
 */
const STEP = 4;

/** From the top down: height, how far the rock lies inward, and the rows down to the next line. */
const PROFILE = [
  [-0.06, 1.2, 1],
  [-1.3, -0.35, 2],
  [-4.5, 0.1, 2],
  [-10, 0.8, 3],
  [-18, 2.4, 4],
  [-28, 5.5, 4],
  [-40, 11, 1],
  [-55, 19, 1],
  [-74, 30, 1],
  [-98, 44, 1],
  [-122, 58, 0],
] as const;

export const isleRock = (biome: IsleBiome): { top: Rgb; mid: Rgb; deep: Rgb } =>
  BIOME_ROCK[biome === 'none' ? 'cloud' : biome];

/** A point of the face: how far inward and how high, and the line of the profile that it belongs to. */
interface FacePoint {
  readonly inward: number;
  readonly y: number;
  readonly row: number;
}

interface Column {
  readonly along: number;
  readonly points: readonly FacePoint[];
  readonly wet: boolean;
}

/** The lines of the profile at one place: bulges and ribs stretch the deep part, and the waterfall has cut a notch. */
function profileAt(isle: RealmIsle, along: number, random: () => number): { inward: number; y: number }[] {
  const [, , , p3 = 0, p4 = 0] = isle.rim?.p ?? [];
  const { fall } = isle;
  const [x, z] = isle.linePt(along);
  // Two waves multiply to a bulge between 0.75 and 1.3. Above 1 the deep lines hang lower and lie
  // less far inward, so the rock stands out.
  const bulge = 0.75 + 0.55 * (0.5 + 0.5 * Math.sin(along / 37 + p3)) * (0.5 + 0.5 * Math.sin(along / 11 + p4));
  const wave = Math.max(0, Math.sin(along / 6.3 + 3 * p3) * Math.sin(along / 19 + p4));
  const rib = wave * wave * (0.6 + 0.5 * random());
  const nearFall = fall !== null && Math.hypot(x - fall.x, z - fall.z) < 14;
  const notch = nearFall ? 1 - smoothstep(2.4, 6.4, isle.besideFall(x, z)) : 0;
  return PROFILE.map(([height, depth], i) => {
    const u = i / 10;
    const deep = i >= 4;
    let y: number = height;
    let inward: number = depth;
    if (deep) {
      // The stretch grows with u, which is 0 at the top line and 1 at the last: with a bulge of
      // 1.3 and no rib, -122 becomes -158.6.
      y *= (1 + (bulge - 1) * u) * (1 + rib * u * u * 0.9);
      inward *= 1 + (1 - bulge) * 0.6;
    }
    if (i >= 2) {
      y += (random() - 0.5) * (deep ? 4 : 1.6);
      inward += (random() - 0.5) * 1.4;
    }
    // The notch spares the grass line and all lines below the fifth; the fifth takes half of it,
    // to lead back to the plain face.
    return { y, inward: inward + notch * (i === 0 || i > 4 ? 0 : i === 4 ? 1.4 : 2.8) };
  });
}

function columnAt(isle: RealmIsle, along: number, random: () => number): Column {
  const [p0 = 0] = isle.rim?.p ?? [];
  const { fall } = isle;
  const lines = profileAt(isle, along, random);
  const points: FacePoint[] = [];
  lines.forEach((from, row) => {
    const to = lines[row + 1] ?? from;
    // The last line has no rows below it but must still give one point. The steps come from the
    // profile and not from the place, so each column has 21 points and buildCliff can join them by
    // index.
    const steps = PROFILE[row]?.[2] || 1;
    for (let a = 0; a < steps; a++) {
      const y = from.y + ((to.y - from.y) * a) / steps;
      // Only points between two lines get a ledge, of up to 0.32 m; it follows the height, so it
      // runs on from column to column.
      const ledge = a > 0 && row >= 2 ? 0.32 * Math.sin(1.1 * y + 0.013 * along + p0) : 0;
      points.push({ y, inward: from.inward + ((to.inward - from.inward) * a) / steps - ledge, row });
    }
  });
  const [x, z] = isle.linePt(along);
  return { along, points, wet: fall !== null && Math.hypot(x - fall.x, z - fall.z) < 7 };
}

const MOSS: Rgb = [62, 96, 56];
/**
 * Both rows are included. The growth wave, between -1 and 1, must exceed `above`, so 0.1 covers
 * far more rock than 0.5; `share` is how much of the colour is then mixed in.
 */
const SPECIAL: Readonly<
  Record<IsleBiome, readonly [from: number, to: number, above: number, share: number, rgb: Rgb]>
> = {
  none: [1, 1, 0.5, 0.45, MOSS],
  cloud: [1, 1, 0.5, 0.45, MOSS],
  bloom: [1, 1, 0.5, 0.45, MOSS],
  ember: [3, 10, 0.6, 0.8, [255, 110, 40]],
  crystal: [6, 10, 0.2, 0.7, [190, 160, 255]],
  frost: [6, 10, 0.1, 0.65, [226, 238, 250]],
};

/** Answers the colour of the rock at a place: layers, darker and bluer below, with what the biome grows on it. */
function rockPainter(isle: RealmIsle): (along: number, y: number, row: number, wet: boolean) => readonly [Rgb, number] {
  const { top, mid, deep } = isleRock(isle.biome);
  const [p0 = 0, p1 = 0, p2 = 0] = isle.rim?.p ?? [];
  const strata = [
    mid,
    mixRgb(mid, top, 0.6),
    mixRgb(mid, deep, 0.32),
    mixRgb(mid, [218, 204, 178], 0.38),
    mixRgb(mid, top, 0.3),
    mixRgb(top, deep, 0.45),
  ];
  const [from, to, above, share, rgb] = SPECIAL[isle.biome];
  return (along, y, row, wet) => {
    const layer = -y / 3.3 + 0.9 * Math.sin(0.031 * along + p0) + 0.4 * Math.sin(0.11 * along + p2);
    const stratum = Math.floor(layer);
    // Near the top the waves can make the number negative, and % keeps the sign: this way -1
    // becomes 5 instead of missing the list.
    let color = strata[((stratum % 6) + 6) % 6] ?? mid;
    if (row === 0) color = top;
    else {
      if (y > -4.2) color = mixRgb(top, [62, 48, 38], 0.3);
      // Nothing down to -30, full at -170. At -100 it is 0.5, which mixes in 17.5 % of the deep
      // colour and then 9 % of blue.
      const depth = smoothstep(30, 170, -y);
      color = mixRgb(mixRgb(color, deep, 0.35 * depth), [128, 146, 196], 0.18 * depth);
    }
    if (wet) color = mixRgb(color, [70, 74, 72], 0.4);
    const grown = Math.sin(0.21 * along + 1.7 * row + p1) * Math.sin(0.057 * along + p2);
    // Comes after the darkening, so that what grows or glows deep down keeps its own colour.
    if (row >= from && row <= to && grown > above) color = mixRgb(color, rgb, share);
    return [color, layer - stratum < 0.22 ? 1.24 : 1.14];
  };
}

export function buildCliff(isle: RealmIsle, stage: IsleStage, random: () => number): void {
  const { SOIL, STONE } = DETAIL_MAT;
  const columns: Column[] = [];
  for (let along = -HALF; along <= HALF; along += STEP) columns.push(columnAt(isle, along, random));
  const paint = rockPainter(isle);
  const face = new Facets();
  const spot = ({ along }: Column, { inward, y }: FacePoint): Point3 => {
    const [x, z] = isle.linePt(along, -inward);
    return [x, y, z];
  };
  columns.forEach((left, j) => {
    const right = columns[j + 1];
    if (!right) return;
    left.points.forEach((upper, i) => {
      const [lower, upper2, lower2] = [left.points[i + 1], right.points[i], right.points[i + 1]];
      if (!lower || !upper2 || !lower2) return;
      // One colour for both triangles, taken at their middle height. The wet look ends after four
      // quads, about 7 m down.
      const [rgb, light] = paint(left.along, (upper.y + lower.y) / 2, upper.row, left.wet && i < 4);
      const color = rgbColor(rgb, light + (random() - 0.5) * 0.03);
      const material = upper.row === 0 ? SOIL : STONE;
      const [a, b, c, d] = [spot(left, upper), spot(right, upper2), spot(left, lower), spot(right, lower2)];
      face.tri(a, b, c, color, material);
      face.tri(b, d, c, color, material);
    });
  });
  stage.whole(face.geometry(), false);
}

export function buildRimRocks(isle: RealmIsle, stage: IsleStage, random: () => number): void {
  const { top, mid } = isleRock(isle.biome);
  const rocks: IsleItem[] = [];
  for (let along = -620; along < 620; along += 3 + 5 * random()) {
    const [x, z] = isle.linePt(along, -0.8 - 3.2 * random());
    if (isle.bits(x, z) & (MASK_RIVER | MASK_ROAD)) continue;
    const size = random();
    // About one rock in seven may grow to 2.7; the others stay below 1.6.
    const s = 0.5 + size * (random() < 0.15 ? 2.2 : 1.1);
    rocks.push({ x, z, s, r: 6 * random(), c: colorHex(mixRgb(mid, top, 0.5 * random())) });
  }
  stage.inst(rockClusterGeometry(0xd0d0d0), rocks, true);
}
