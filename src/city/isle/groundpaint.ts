/*
 * Paints the isle's share of the ground picture on the caller's canvas, with the brush turning
 * metres into pixels. The painting is a generator that pauses between slices of spots, so that the
 * work can be spread out. It must be run to its end, because the faded sides, the river and the
 * ley line follow in one go after the last pause. The cut along the cliff is a separate call and
 * erases what was painted beyond the line before it.
 */
import { blotCluster, canvasPen, glowBlot } from '../../art/drawing/paint';
import { beltAt, RIM_HALF } from '../../core/map/zonegeo';
import { smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import { LEY_HALF } from './bounds';
import type { LeyLine, RealmIsle } from './isle';
import { LAND_TILE, speck, TILE_PIXELS, tone } from './landtile';

/** What the isle adds to the picture of the land around the city. */

interface GroundBrush {
  readonly pen: CanvasRenderingContext2D;
  /** From metres to the canvas. */
  readonly px: (metres: number) => number;
  /** Pixels in a metre. */
  readonly k: number;
}

/** Width of the band in which the picture runs into the land around it. */
const EDGE_BAND = 46;
/** The square before the castle stays as the city paints it. */
const CITY_HEART = 40;
/**
 * One stop for every 10 m of the line's 1120 m.
 */
const LEY_STOPS = 112;
/** Spots that a slice of the painting lays on. */
const SLICE_SPOTS = 64;

// biome-ignore format: widest first
const RIVER_STROKES = [
  ['rgba(52,78,52,0.16)', 15],
  ['rgba(70,92,60,0.18)', 12],
  ['rgba(222,206,160,0.7)', 9.4],
  ['rgba(186,170,124,0.75)', 7.4],
  ['rgba(132,124,98,0.8)', 6],
  ['rgba(40,90,140,0.9)', 5],
] as const;

/** Much in the city and in the wild, little where the belts have their own colours. */
function keepChance(x: number, z: number): number {
  if (x * x + z * z < CITY_HEART * CITY_HEART) return 0;
  const belt = beltAt(x, z);
  // A negative belt keeps every spot. Otherwise three in ten stay up to belt 6 and all from 6.6
  // on; 6.3 gives 0.65.
  return belt < 0 ? 1 : 0.3 + 0.7 * smoothstep(6, 6.6, belt);
}

function* scatter(isle: RealmIsle, { pen, px, k }: GroundBrush, random: () => number): Generator<void> {
  const { soil, biome } = isle;
  const [moss, lit, dirt] = [tone(soil.moss), tone(soil.lit), tone(soil.dirt)];
  const spot = (): Point => [(2 * random() - 1) * RIM_HALF, (2 * random() - 1) * RIM_HALF];
  for (let i = 0; i < 520; i++) {
    // Stands before any continue, so dropped spots count too and no slice exceeds 64. The first
    // pause comes before anything is painted.
    if (i % SLICE_SPOTS === 0) yield;
    const [x, z] = spot();
    const kind = random();
    const radius = (7 + 14 * random()) * k;
    const stretch = 1 + 1.2 * random();
    if (random() > keepChance(x, z)) continue;
    if (kind < 0.45) blotCluster(pen, px(x), px(z), radius, moss, 0.1, random, stretch);
    else if (kind < 0.75) blotCluster(pen, px(x), px(z), radius, lit, 0.09, random, stretch);
    else blotCluster(pen, px(x), px(z), 0.6 * radius, dirt, 0.08, random, stretch);
  }
  for (let i = 0; i < 7000; i++) {
    if (i % SLICE_SPOTS === 0) yield;
    const [x, z] = spot();
    const color = random() < 0.5 ? moss : lit;
    const radius = (0.5 + 0.9 * random()) * k;
    if (random() <= keepChance(x, z)) glowBlot(pen, px(x), px(z), radius, color, 0.12);
  }
  if (biome === 'none') return;
  for (let i = 0; i < 260; i++) {
    if (i % SLICE_SPOTS === 0) yield;
    const [x, z] = spot();
    if (random() > keepChance(x, z)) continue;
    const count = 3 + Math.floor(7 * random());
    const spread = 3 + 6 * random();
    for (let n = 0; n < count; n++) {
      // Only the middle of the group was tested, so its specks may stray up to 9 m to each side,
      // even to where the chance is lower.
      const [sx, sz] = [x + (random() - 0.5) * 2 * spread, z + (random() - 0.5) * 2 * spread];
      speck(pen, biome, px(sx), px(sz), k, random);
    }
  }
}

/** The picture's four sides fade into the tile that the land around it is laid with. */
function blendEdge(tile: HTMLCanvasElement, { pen, px, k }: GroundBrush): void {
  const side = pen.canvas.width;
  const depth = Math.ceil(EDGE_BAND * k);
  const scale = (LAND_TILE * k) / TILE_PIXELS;
  for (const [x, y, upright, flip] of [
    [0, 0, false, false],
    [0, side - depth, false, true],
    [0, 0, true, false],
    [side - depth, 0, true, true],
  ] as const) {
    const band = canvasPen(upright ? depth : side, upright ? side : depth);
    const pattern = band.createPattern(tile, 'repeat');
    if (!pattern) return;
    // Ties the pattern to the zero point of the map instead of the corner of the band, so that the
    // tiles run on from one band to the next.
    pattern.setTransform(new DOMMatrix([scale, 0, 0, scale, px(0) - x, px(0) - y]));
    band.fillStyle = pattern;
    band.fillRect(0, 0, side, side);
    const fade = band.createLinearGradient(0, 0, upright ? depth : 0, upright ? 0 : depth);
    for (let i = 0; i <= 8; i++) {
      // Full at the outer side and nothing at the inner one; flip tells which end is outside. The
      // power holds the middle down: halfway it is 0.379 instead of 0.5.
      fade.addColorStop(flip ? i / 8 : 1 - i / 8, `rgba(0,0,0,${(smoothstep(0, 1, i / 8) ** 1.4).toFixed(3)})`);
    }
    band.globalCompositeOperation = 'destination-in';
    band.fillStyle = fade;
    band.fillRect(0, 0, side, side);
    pen.drawImage(band.canvas, x, y);
  }
}

function stroke({ pen, px, k }: GroundBrush, line: readonly Point[], style: string | CanvasGradient, width: number) {
  pen.strokeStyle = style;
  pen.lineWidth = width * k;
  pen.beginPath();
  // On an empty path the first lineTo only sets the start, so no moveTo is needed.
  for (const [x, z] of line) pen.lineTo(px(x), px(z));
  pen.stroke();
}

interface LeyLayer {
  readonly rgb: string;
  readonly alpha: number;
  readonly width: number;
  /** How much of its strength is left where the line is dimmed. */
  readonly left: (dim: number) => number;
}

/**
 * The ten wide layers are faint but add up: in the middle they cover about 23 %, at the outer
 * sides only 2.6 %. Where the line is dimmed to 0.5, the dark bed keeps 0.75 of its strength and
 * the bright core only 0.25.
 */
const LEY_LAYERS: readonly LeyLayer[] = [
  ...Array.from({ length: 10 }, (_, j): LeyLayer => {
    const u = j / 9;
    const rgb = [146 + 40 * u, 98 + 50 * u, 238 + 17 * u].map(Math.round).join(',');
    return { rgb, alpha: 0.026, width: 22 - 17 * u, left: (dim) => dim };
  }),
  ...[4.6, 3.7, 2.8, 1.9].map((width): LeyLayer => {
    return { rgb: '60,36,110', alpha: 0.075, width, left: (dim) => 0.5 + 0.5 * dim };
  }),
  { rgb: '204,178,255', alpha: 0.16, width: 1.3, left: (dim) => dim * dim },
  { rgb: '240,230,255', alpha: 0.22, width: 0.5, left: (dim) => dim * dim },
];

function paintLey(isle: RealmIsle, brush: GroundBrush, ley: LeyLine, random: () => number): void {
  const { pen, px, k } = brush;
  const ends = isle.mapLey;
  if (!ends) return;
  const [[x0, z0], [x1, z1]] = ends;
  const at = (along: number, across = 0): Point => [
    ley.x + ley.fx * along - ley.fz * across,
    ley.z + ley.fz * along + ley.fx * across,
  ];
  // These 113 values become evenly spaced stops between the two ends of mapLey. They fall in the
  // right place only if those ends lie 560 m either way, in the same order.
  const dims = Array.from({ length: LEY_STOPS + 1 }, (_, i) =>
    isle.leyDim(...at(-LEY_HALF + (2 * LEY_HALF * i) / LEY_STOPS)),
  );
  for (const { rgb, alpha, width, left } of LEY_LAYERS) {
    const fade = pen.createLinearGradient(px(x0), px(z0), px(x1), px(z1));
    dims.forEach((dim, i) => {
      fade.addColorStop(i / LEY_STOPS, `rgba(${rgb},${(alpha * left(dim)).toFixed(3)})`);
    });
    stroke(brush, ends, fade, width);
  }
  for (let i = 0; i < 360; i++) {
    const along = (2 * random() - 1) * LEY_HALF;
    const across = (random() - 0.5) * (random() < 0.7 ? 4 : 10);
    const [x, z] = at(along, across);
    const radius = (0.4 + 0.8 * random()) * k;
    glowBlot(pen, px(x), px(z), radius, random() < 0.6 ? '226,200,255' : '160,232,255', 0.7 * isle.leyDim(x, z));
  }
}

/** Lies over the belts and under the roads. */
export function* paintIsleGround(isle: RealmIsle, brush: GroundBrush, tile: HTMLCanvasElement): Generator<void> {
  const random = seededRandom(isle.seed + 101);
  yield* scatter(isle, brush, random);
  // After the spots, so that they fade out at the sides too; before the river and the ley line,
  // which the bands would otherwise cover.
  blendEdge(tile, brush);
  brush.pen.lineJoin = brush.pen.lineCap = 'round';
  if (isle.river) for (const [style, width] of RIVER_STROKES) stroke(brush, isle.river, style, width);
  if (isle.ley) paintLey(isle, brush, isle.ley, random);
}

/** Comes last: beyond the cliff nothing is left. */
export function cutIsleGround(isle: RealmIsle, brush: GroundBrush): void {
  if (!isle.rim) return;
  const { pen, px } = brush;
  const line = isle.line(-560, 560, 3);
  const lit = tone(isle.soil.lit);
  pen.lineJoin = 'round';
  // The strokes are centred on the line and the cut takes their outer half: of 7 m, 3.5 m remain.
  stroke(brush, line, `rgba(${lit},0.22)`, 7);
  stroke(brush, line, `rgba(${lit},0.2)`, 3.6);
  stroke(brush, line, 'rgba(70,58,46,0.6)', 1);
  pen.save();
  // Erases wherever it fills, so the colour only has to be opaque. The restore brings back normal
  // painting for whoever uses the pen next.
  pen.globalCompositeOperation = 'destination-out';
  pen.fillStyle = '#000';
  pen.beginPath();
  for (const [x, z] of isle.beside(line, 900)) pen.lineTo(px(x), px(z));
  pen.fill();
  pen.restore();
}
