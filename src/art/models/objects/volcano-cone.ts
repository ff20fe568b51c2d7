/*
 * Builds a volcano as one closed grid of 19 rows from rim to foot and 53 columns around, then
 * sorts its faces by surface so that each kind gets its own paint and glow. `coneColumns` fixes
 * what each column is, `columnAngles` says where it lies in a row, and `coneRow` turns both into
 * points; the first two must list the columns in the same order. `coneFaces` joins the rows and
 * folds the rim down into the crater. Boulders, vents, pools and steam are set on the slope
 * afterwards through the same height and channel formulas. All random draws come from one `rng`,
 * so their order shapes the result.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { moved } from '../points';
import { ballGeo, boulderGeometry, coneGeo, cylGeo, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { rockPainter } from '../shapes/paint';
import { mirrored, shapePart, times } from '../shapes/parts';
import {
  aroundY,
  lavaPainter,
  orientTriangles,
  pushQuad,
  VOLCANO_BASALT,
  VOLCANO_BASALT_DARK,
  VOLCANO_BASALT_MID,
  VOLCANO_LAVA,
  VOLCANO_LAVA_HOT,
  VOLCANO_SULPHUR_DARK,
} from './volcano-kit';

/**
 * A whole mountain, 22 m in radius, with a lake of lava in its crater and four channels down its front.
 * `e` runs from 0 at the crater's rim to 1 at the foot.
 */

interface Channel {
  /** Angles at the rim and at the foot. */
  readonly top: number;
  readonly base: number;
  /** The first row in which it is open lava. */
  readonly from: number;
  /**
   * In metres. The open bed is 0.4 of this at the rim and 1.15 of it at the foot.
   */
  readonly width: number;
  /**
   * Largest sideways swing, in radians; it fades to 0 at the rim and the foot.
   */
  readonly meander: number;
  readonly phase: number;
}

/**
 * Must stay sorted by angle without overlap, as `columnAngles` spreads ridges in the gap between
 * each channel and the next. The two with `from` 0 start at the crater and cut the rim; the others
 * break out of the slope.
 */
const CHANNELS: readonly Channel[] = [
  { top: -0.98, base: -1.02, from: 7, width: 1.5, meander: 0.08, phase: 1.3 },
  { top: -0.44, base: -0.38, from: 0, width: 2.1, meander: 0.1, phase: 4.1 },
  { top: 0.42, base: 0.25, from: 0, width: 1.7, meander: 0.09, phase: 2.2 },
  { top: 0.98, base: 0.88, from: 10, width: 1.35, meander: 0.07, phase: 5.6 },
];

const ROWS = 18;
/**
 * Ridge columns between neighbouring channels. This count and the next are read by both
 * `coneColumns` and `columnAngles`, which keeps their lists equally long: 4 x 4 + 3 x 4 + 25 = 53.
 */
const RIDGES_BETWEEN = 4;
const RIDGES_BEHIND = 25;
const NOTCH_Y = 20.6;

const radiusAt = (e: number): number => 3.2 + 18.8 * e;

/** Lower toward +z, where the lava runs. */
function rimHeight(angle: number): number {
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  // The noise is sampled along a circle, through sine and cosine, so the height is the same after
  // a full turn and no seam shows. The base height is 25.2 at the back and 22.2 at the front.
  return 25.2 - 3 * smoothstep(-0.3, 0.9, cos) + (valueNoise3(2.2 * sin + 5, 2.2 * cos, 1.7) - 0.5) * 1.6;
}

/** Steep near the top, with faint terraces. */
function slopeHeight(e: number, angle: number): number {
  const wander = 6 * valueNoise3(1.6 * Math.sin(angle) + 4, 1.6 * Math.cos(angle), 2.2);
  // Fades out toward both ends, so the terraces shift neither the rim nor the foot.
  const ripple = 0.042 * smoothstep(0, 0.14, e) * smoothstep(1, 0.86, e) * Math.sin(20 * e + wander);
  const left = 1 - clamp(e + ripple, 0, 1);
  // At the rim `left` is 1 and the weights add up to the full height; at the foot it is 0. Halfway
  // down, without ripple, 0.21 + 0.13 leaves about a third of the rim's height. The clamp above
  // keeps `left` from going negative, which the 2.2 power could not take.
  return (0.42 * left + 0.58 * left ** 2.2) * rimHeight(angle);
}

/**
 * Gives `top` at the rim and `base` at the foot, as the swing is multiplied by a sine that
 * vanishes at both ends.
 */
const channelAngle = ({ top, base, meander, phase }: Channel, e: number): number =>
  top + (base - top) * e ** 0.8 + meander * Math.sin(9 * e + phase) * Math.sin(Math.PI * e);

const slopePoint = (e: number, angle: number, lift = 0): Point3 =>
  aroundY(angle, radiusAt(e), slopeHeight(e, angle) + lift);

// The surface is a grid: rows down the slope, columns around it.

type Column =
  | { readonly kind: 'ridge'; readonly amplitude: number; readonly channel?: undefined }
  | { readonly kind: 'bank' | 'lava'; readonly channel: Channel };

function coneColumns(rng: Rng): Column[] {
  return CHANNELS.flatMap((channel, k): Column[] => [
    { kind: 'bank', channel },
    { kind: 'lava', channel },
    { kind: 'lava', channel },
    { kind: 'bank', channel },
    ...times(k < CHANNELS.length - 1 ? RIDGES_BETWEEN : RIDGES_BEHIND, (j): Column => {
      const amplitude = rng.range(0.35, 1);
      // Signs alternate, so neighbouring columns become gully and crest. The amplitude is drawn
      // once per column and used in all rows, which lets a ridge run down the whole slope.
      return { kind: 'ridge', amplitude: j % 2 ? amplitude : -amplitude };
    }),
  ]);
}

function columnAngles(row: number): number[] {
  const e = row / ROWS;
  const radius = radiusAt(e);
  const beds = CHANNELS.map((channel) => {
    const open = row >= channel.from;
    const middle = channelAngle(channel, e);
    // A width in metres over the radius gives an angle. For width 2.1 the half bed is 0.42 m at
    // the rim, or 0.13 rad, and 1.21 m at the foot, or 0.055 rad. Above its first open row a
    // channel keeps a narrow bed, so the column count never changes.
    const bed = (open ? (channel.width * (0.4 + 0.75 * e)) / 2 : 0.15 + 0.3 * e) / radius;
    const edge = bed + (open ? 0.4 + 0.6 * e : 0.3 + 0.4 * e) / radius;
    return [middle - edge, middle - bed, middle + bed, middle + edge] as const;
  });
  return beds.flatMap((bed, k) => {
    const from = bed[3];
    const next = beds[k + 1];
    if (next) {
      const share = (next[0] - from) / (RIDGES_BETWEEN + 1);
      return [...bed, ...times(RIDGES_BETWEEN, (j) => from + share * (j + 1))];
    }
    // The way round the back, from the last channel to the first one a full turn later.
    const arc = (beds[0]?.[0] ?? 0) + Math.PI * 2 - from;
    // Close together beside the channels, far apart at the back.
    const behind = times(RIDGES_BEHIND, (j) => {
      const t = (j + 1) / (RIDGES_BEHIND + 1);
      // The sine makes the steps half the average beside the channels and one and a half times the
      // average at the back. The angle still grows throughout, so the columns stay in order.
      return from + arc * (t - Math.sin(2 * Math.PI * t) / (4 * Math.PI));
    });
    return [...bed, ...behind];
  });
}

function coneRow(rng: Rng, columns: readonly Column[], row: number): Point3[] {
  const e = row / ROWS;
  const angles = columnAngles(row);
  const last = angles.length - 1;
  return columns.map((column, p) => {
    let angle = angles[p] as number;
    let radius = radiusAt(e);
    if (column.kind === 'ridge') {
      const before = angles[p - 1] ?? (angles[last] as number) - Math.PI * 2;
      const after = angles[p + 1] ?? (angles[0] as number) + Math.PI * 2;
      // Shifts a ridge by at most 0.28 of the gap to its nearer neighbour. Even if two neighbours
      // move toward each other, they use up 0.56 of the gap and cannot cross.
      angle += rng.range(-0.28, 0.28) * Math.min(angle - before, after - angle);
    }
    let y = slopeHeight(e, angle);
    const open = column.channel && row >= column.channel.from;
    if (column.kind === 'ridge') {
      radius = radius * (1 + 0.05 * column.amplitude * e) + rng.range(-0.3, 0.3) * e;
      // The sine is 0 at the rim and the foot, so ridges swell in the middle of the slope.
      y += (1.1 * column.amplitude + rng.range(-0.3, 0.3)) * Math.sin(Math.PI * e) ** 0.8;
    } else if (open) y += column.kind === 'lava' ? -0.6 - 0.3 * e : 0.3;
    // The rim replaces the radius and height worked out above. Open channels are cut down to 20.8
    // in the bed and 21.6 on the banks; the other columns take the full rim height.
    if (row === 0) {
      radius = 3.2 * (1 + 0.28 * (valueNoise3(3 * Math.sin(angle) + 9, 3 * Math.cos(angle), 4.4) - 0.5));
      y = open ? NOTCH_Y + (column.kind === 'lava' ? 0.2 : 1) : rimHeight(angle);
    }
    // The foot is sunk into the ground.
    return aroundY(angle, radius, row === ROWS ? -0.4 : y);
  });
}

type Surface = 'rock' | 'bank' | 'lava' | 'lip' | 'wall';

/** What lies between two columns in a row. */
function between(column: Column, next: Column, row: number): Surface {
  const { channel } = column;
  // A ridge has no channel, and the outer side of a bank meets a ridge, so both count as rock.
  if (!channel || channel !== next.channel || row < channel.from) return 'rock';
  return column.kind === 'lava' && next.kind === 'lava' ? 'lava' : 'bank';
}

function coneFaces(rng: Rng): Record<Surface, Triangle[]> {
  const faces: Record<Surface, Triangle[]> = { rock: [], bank: [], lava: [], lip: [], wall: [] };
  const columns = coneColumns(rng);
  const rows = times(ROWS + 1, (row) => coneRow(rng, columns, row));
  const around = columns.length;
  const at = (row: number, p: number): Point3 => rows[row]?.[p % around] as Point3;
  for (let row = 0; row < ROWS; row++) {
    columns.forEach((column, p) => {
      // A strip is judged by its lower row. A channel that opens in row 7 therefore has its first
      // lava between rows 6 and 7, widening from the narrow bed to the open one.
      const set = faces[between(column, columns[(p + 1) % around] as Column, row + 1)];
      const [a, b, c, d] = [at(row, p), at(row, p + 1), at(row + 1, p + 1), at(row + 1, p)];
      // The diagonal alternates like a chessboard, so the slope shows no common slant.
      if ((row + p) % 2) set.push([a, b, c], [a, c, d]);
      else set.push([a, b, d], [b, c, d]);
    });
  }
  columns.forEach((column, p) => {
    // Judged at row 0, where just the two channels that start at the crater are open. There the
    // lava continues over the lip; elsewhere the first band is lip and the next two are wall.
    const spills = between(column, columns[(p + 1) % around] as Column, 0) === 'lava';
    const here = craterWall(at(0, p));
    const next = craterWall(at(0, p + 1));
    for (let k = 0; k < 3; k++) {
      const set = spills ? faces.lava : k ? faces.wall : faces.lip;
      pushQuad(set, here[k] as Point3, next[k] as Point3, next[k + 1] as Point3, here[k + 1] as Point3);
    }
  });
  return faces;
}

/** From a point of the rim over the lip and down to the lake. */
function craterWall(rim: Point3): Point3[] {
  const [x, y, z] = rim;
  const out = Math.hypot(x, z);
  const inward = (radius: number, height: number): Point3 => [(x / out) * radius, height, (z / out) * radius];
  // A rim at 24 drops to 23.4, 21.94 and 20.35. In a notch at 20.8 the limits give 20.75 and 20.7
  // instead, so the lava falls gently all the way inward. The last ring lies below the lake's
  // surface, which hides it.
  return [
    rim,
    inward(out - 0.42, Math.max(20.75, y - 0.6)),
    inward(2.7, 20.7 + 0.4 * Math.max(0, y - 20.9)),
    inward(2.25, 20.35),
  ];
}

// Paint

function conePainter(): VertexPainter {
  const [dark, light, pale] = [new Color(0x2e292b), new Color(0x776d6f), new Color(0xa0969a)];
  const [rust, scorched, foot] = [new Color(0x7a4630), new Color(0xa04a24), new Color(0x3b3537)];
  return (color, n, c) => {
    const p = valueNoise3(0.33 * c.x + 3, 0.33 * c.y, 0.33 * c.z);
    const q = valueNoise3(1.3 * c.x, 1.3 * c.y + 7, 1.3 * c.z);
    // The layers build on one another, so their order counts: faces that look up are lighter, then
    // come pale tops, bands about 5 m apart in height, rust patches, scorching from 16.8 upward,
    // and last the dark foot below 3.
    color.lerpColors(dark, light, clamp(smoothstep(0.3, 0.8, n.y) * 0.75 + (q - 0.5) * 0.5 + 0.12, 0, 1));
    color.lerp(pale, smoothstep(0.78, 0.97, n.y) * 0.6);
    color.multiplyScalar(0.74 + 0.34 * (0.5 + 0.5 * Math.sin(1.25 * c.y + 6 * p)));
    if (p > 0.58) color.lerp(rust, (p - 0.58) * 1.4);
    color.lerp(scorched, smoothstep(16.8, 24, c.y) * 0.6);
    color.lerp(foot, smoothstep(3, 0, c.y) * 0.75);
  };
}

function heatedPainter(): VertexPainter {
  const rock = conePainter();
  const hot = new Color(0xa83a12);
  return (color, n, c) => {
    // Must run first, since the rock painter overwrites the colour it is given.
    rock(color, n, c);
    color.lerp(hot, 0.6);
  };
}

/** The higher, the hotter; dark patches of crust float on it. */
function streamPainter(): VertexPainter {
  const [lava, hot, crust] = [new Color(VOLCANO_LAVA), new Color(VOLCANO_LAVA_HOT), new Color(0x8a2408)];
  return (color, _, c) => {
    const v = valueNoise3(0.9 * c.x + 3, 0.9 * c.y, 0.9 * c.z);
    color.lerpColors(lava, hot, clamp((c.y / 24) * 0.85 + (v - 0.5) * 0.9, 0, 1));
    if (v < 0.32) color.lerp(crust, (0.32 - v) * 2.4);
  };
}

// What lies on the slopes

const stone = (rng: Rng, [sx, sy, sz]: Point3, rough: number, detail = 0): ShapePart['geo'] =>
  boulderGeometry(rng, { sx, sy, sz, rough, detail });

function slopeBoulders(rng: Rng): ShapePart[] {
  const placed: ShapePart[] = [];
  // Stops at 15 boulders or after 60 tries, so crowded ground can end up with fewer instead of
  // looping on.
  for (let k = 0; k < 60 && placed.length < 15; k++) {
    const angle = rng.range(-1.75, 1.75);
    // The first ones lie around the foot.
    const e = placed.length < 5 ? rng.range(0.9, 1.02) : rng.range(0.16, 0.9);
    const s = (0.75 + 1.25 * e) * rng.range(0.75, 1.2);
    const radius = radiusAt(e);
    // Skips any spot too near a channel. The clearance is in metres and is divided by the radius
    // to compare angles: width 1.5 and size 1 need 3.1 m, about 0.14 rad at the foot. It counts
    // along the whole line, even above the point where the lava breaks out.
    if (CHANNELS.some((ch) => Math.abs(angle - channelAngle(ch, e)) <= (0.6 * ch.width + 1.2 + s) / radius)) continue;
    const [, y] = slopePoint(Math.min(e, 0.99), angle, 0.12 * s);
    const size: Point3 = [s, s * rng.range(0.7, 1), s * rng.range(0.75, 1)];
    placed.push(
      shapePart(
        stone(rng, size, 0.34, placed.length % 3 ? 0 : 1),
        VOLCANO_BASALT,
        aroundY(angle, radius, y),
        [0, rng.range(0, 6), 0],
        { paint: rockPainter(0x2c2729, 0x8a8083, { seed: k }) },
      ),
    );
  }
  return placed;
}

/** The vent where a channel starts on the slope, and the pool where it ends. */
function channelEnds(rng: Rng, channel: Channel, ch: number): PartList {
  const { from, width } = channel;
  const foot = channelAngle(channel, 1);
  return [
    from > 0 && slopeVent(rng, channel, ch),
    shapePart(stone(rng, [1.05 * width, 0.42, 1.7], 0.28, 1), VOLCANO_LAVA, aroundY(foot, 22.5, 0.02), [0, foot, 0], {
      glow: 1,
      paint: lavaPainter(3 * ch + 1, { f: 0.9, cool: 0x8a2408 }),
    }),
    mirrored((side) =>
      shapePart(
        stone(rng, [0.8, 0.7, 0.9], 0.34),
        VOLCANO_BASALT,
        aroundY(foot + (side * (width + 0.9)) / 22, 22.2, 0.15),
        [0, side + ch, 0],
        { paint: rockPainter(0x2c2729, 0x857a78, { seed: ch + 3 * side }) },
      ),
    ),
  ];
}

function slopeVent(rng: Rng, channel: Channel, ch: number): PartList {
  const { from, width } = channel;
  // Lies just over halfway between the last closed row and the first open one, so the vent covers
  // the place where the bed widens. For `from` 7 this is 6.55 / 18, about 0.36.
  const e = (from - 0.45) / ROWS;
  const angle = channelAngle(channel, e);
  return [
    shapePart(
      stone(rng, [0.55 * width, 0.6, 0.55 * width], 0.25),
      VOLCANO_LAVA_HOT,
      slopePoint(e, angle, -0.1),
      [0, 0, 0],
      { glow: 1, paint: lavaPainter(ch, { f: 0.8 }) },
    ),
    [-1, 0, 1].map((j) =>
      shapePart(
        stone(rng, [0.95, 0.95, 0.85], 0.34),
        VOLCANO_BASALT,
        slopePoint(e - 0.035 + 0.03 * Math.abs(j), angle + (j * 0.75 * width) / radiusAt(e), 0.25),
        [0, 2.1 * j, 0],
        { paint: rockPainter(0x2c2729, 0x8a7a78, { seed: 7 * ch + j }) },
      ),
    ),
  ];
}

/** `e` and angle. */
const STEAM_VENTS = [
  [0.6, -0.68],
  [0.36, 0.7],
  [0.74, 0.02],
] as const;

function steamVents(): PartList {
  return STEAM_VENTS.map(([e, angle], k) => {
    const at = slopePoint(e, angle);
    const turn: Point3 = [0, k, 0];
    // From the bottom up: a chimney sunk 0.25 into the slope, a rim, a glowing mouth that ends
    // 0.01 above the rim, and three puffs that grow and drift sideways as they rise.
    return [
      shapePart(cylGeo(0.34, 1, 1, 6), 0x7a6a52, moved(at, 0, 0.25, 0), turn, { to: VOLCANO_BASALT_DARK }),
      shapePart(cylGeo(0.36, 0.42, 0.1, 6), VOLCANO_SULPHUR_DARK, moved(at, 0, 0.76, 0), turn),
      shapePart(cylGeo(0.24, 0.24, 0.04, 6), 0x3a1408, moved(at, 0, 0.8, 0), turn, { glow: 0.6 }),
      [0.45, 0.62, 0.85].map((r, j) =>
        shapePart(ballGeo(r, 0), 0xddd6d0, moved(at, 0.3 * j, 1.35 + 1.05 * j, 0.12 * j), [j, k + j, 0], {
          scale: [1, 0.8, 1],
          glow: 0.2,
          wind: 0.5 + 0.6 * j,
        }),
      ),
    ];
  });
}

export function volcanoCone(rng: Rng): PartList {
  const faces = coneFaces(rng);
  const surface = (set: Surface, color: number, more: Partial<ShapePart>): ShapePart =>
    shapePart(trianglesGeometry(orientTriangles(faces[set])), color, [0, 0, 0], [0, 0, 0], more);
  return [
    surface('rock', VOLCANO_BASALT_MID, { paint: conePainter() }),
    surface('bank', VOLCANO_BASALT_MID, { glow: 0.3, paint: heatedPainter() }),
    surface('lava', VOLCANO_LAVA, { glow: 1, paint: streamPainter() }),
    surface('lip', 0xffa648, { glow: 0.85 }),
    surface('wall', 0x6a2410, { to: VOLCANO_LAVA_HOT, glow: 0.9 }),
    shapePart(coneGeo(2.6, 0.22, 12), VOLCANO_LAVA_HOT, [0, 20.71, 0], [0, 0, 0], { to: VOLCANO_LAVA, glow: 1 }),
    times(5, (k) => {
      const angle = 1.3 * k + 0.4;
      // Gives 0.6, 1.15 or 1.7, all inside the lake's radius of 2.6. The height falls by 0.07 per
      // metre, close to the slope of the flat lava cone, so the floes float at its surface.
      const out = 0.6 + 0.55 * (k % 3);
      const floe = stone(rng, [rng.range(0.3, 0.55), 0.08, rng.range(0.22, 0.4)], 0.3);
      return shapePart(floe, 0x4a2014, aroundY(angle, out, 20.8 - 0.07 * out), [0, angle, 0]);
    }),
    slopeBoulders(rng),
    CHANNELS.map((channel, ch) => channelEnds(rng, channel, ch)),
    steamVents(),
  ];
}
