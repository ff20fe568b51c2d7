/*
 * Paints the ground of the current level onto three canvases: colours, glow and mask. paintGround
 * runs the stages in order, each over the one before: the plain ground from noise, patches,
 * paving, wear, rune circles, nooks and cracks. It and the longer stages are generators that yield
 * between small pieces of work, so the caller must run them to the end to get the pictures. After
 * the plain ground the stages draw on one seeded source of chance, so one more or one less call to
 * random changes what is painted after it.
 */
import { blotCluster, canvasPen, glowBlot, type Pen, parseRgb, rgbaText } from '../../../art/drawing/paint';
import type { Rgb } from '../../../core/color';
import { clamp, smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import { currentLevel } from '../../../game/vale/layout';
import type { LevelBounds, LevelSpur } from '../../../game/vale/types';
import { biomeMix, clearanceAt, groundNoise, type RoadSegment, roadSegments } from './fields';
import { BIOME_LOOK, type BiomeIndex, biomeIndex, PATCHES, PATH_COLOR, PATH_MASK } from './looks';

/**
 * The whole ground of a level as pictures: its colours, what glows in it, and a mask that tells the paving apart.
 * The pens draw in metres of the level.
 */

interface Brush {
  readonly color: Pen;
  readonly glow: Pen;
  readonly mask: Pen;
  readonly bounds: LevelBounds;
  readonly random: () => number;
}

/** Painted on the page, or beside it. */
export interface GroundPictures<Picture = HTMLCanvasElement | ImageBitmap> {
  readonly map: Picture;
  readonly glow: Picture;
  readonly mask: Picture;
}

/**
 * The mask keeps this size whatever height is asked for; measureOut fits the level to it.
 */
const MASK_W = 256;
const MASK_H = 1536;

const rgbText = (rgb: Rgb): string => rgb.map(Math.round).join(',');
const scaleRgb = ([r, g, b]: Rgb, by: number): Rgb => [
  Math.min(255, r * by),
  Math.min(255, g * by),
  Math.min(255, b * by),
];
const glowText = (biome: BiomeIndex): string => rgbText(parseRgb(BIOME_LOOK[biome].glow));

// The land itself

/** The plain ground, a quarter as fine as the canvas that it is drawn onto. */
function* baseGround(
  width: number,
  height: number,
  { x0, x1, z0, z1 }: LevelBounds,
): Generator<void, HTMLCanvasElement> {
  const pen = canvasPen(width >> 2, height >> 2);
  const { width: columns, height: rows } = pen.canvas;
  const picture = pen.createImageData(columns, rows);
  let at = 0;
  for (let i = 0; i < rows; i++) {
    yield;
    const z = z0 + ((i + 0.5) / rows) * (z1 - z0);
    for (let j = 0; j < columns; j++) {
      const x = x0 + ((j + 0.5) / columns) * (x1 - x0);
      const c = clearanceAt(x, z);
      const { a, b, t } = biomeMix(x, z);
      const [from, to] = [BIOME_LOOK[a], BIOME_LOOK[b]];
      const coarse = groundNoise(0.07 * x, 0.07 * z);
      const middle = groundNoise(0.31 * x + 5, 0.31 * z);
      const fine = groundNoise(0.9 * x, 0.9 * z + 3);
      // c is above 0 on the floor and below 0 outside. The two blend over 2.4 metres: -1.2 gives
      // all outside, 0 gives half, 1.2 gives all floor.
      const onFloor = smoothstep(-1.2, 1.2, c);
      const lit = (0.86 + 0.16 * coarse + 0.08 * middle + 0.05 * fine) * (0.7 + 0.3 * smoothstep(0, 2.6, c));
      const far = clamp(-c / 7, 0, 1);
      const litOutside = 0.78 + 0.3 * coarse + 0.12 * middle + 0.06 * fine;
      for (const channel of [0, 1, 2] as const) {
        const floor = from.floor[channel] + (to.floor[channel] - from.floor[channel]) * t;
        const rim = from.rim[channel] + (to.rim[channel] - from.rim[channel]) * t;
        const wall = from.wall[channel] + (to.wall[channel] - from.wall[channel]) * t;
        const outside = (rim + (wall - rim) * far) * litOutside;
        // The picture's bytes round and cap what is stored, so light above 255 stays at 255 and
        // does not wrap round.
        picture.data[at++] = outside + (floor * lit - outside) * onFloor;
      }
      // New image data is fully transparent; without this the ground would not show.
      picture.data[at++] = 255;
    }
  }
  pen.putImageData(picture, 0, 0);
  return pen.canvas;
}

function anyPoint({ bounds: { x0, x1, z0, z1 }, random }: Brush): [x: number, z: number] {
  return [x0 + random() * (x1 - x0), z0 + random() * (z1 - z0)];
}

function biomeAt({ random }: Brush, x: number, z: number): BiomeIndex {
  const { a, b, t } = biomeMix(x, z);
  // One biome is picked by chance instead of mixing the two: at t 0.25 a quarter of the marks
  // belong to b, so a border breaks up into speckles.
  return random() < t ? b : a;
}

function* dapple(brush: Brush): Generator<void> {
  const { color, random } = brush;
  // One patch for every 900 pixels, not per area of the level: 900 by 6000 pixels give 6000
  // patches. A finer picture thus has more of them and uses chance differently.
  const count = Math.round((color.canvas.width * color.canvas.height) / 900);
  for (let i = 0; i < count; i++) {
    yield;
    const [x, z] = anyPoint(brush);
    const c = clearanceAt(x, z);
    if (c < -40) continue;
    const palette = PATCHES[biomeAt(brush, x, z)];
    const [rgb, alpha] = palette[Math.floor(random() * palette.length)] ?? ['0,0,0', 0];
    const radius = 1.5 + 5 * random();
    blotCluster(color, x, z, radius, rgb, c > 0 ? alpha * 0.7 : alpha, random, 1 + random());
  }
  for (let i = 0; i < 3 * count; i++) {
    yield;
    const [x, z] = anyPoint(brush);
    glowBlot(color, x, z, 0.3 + 0.7 * random(), random() < 0.5 ? '0,0,0' : '255,255,255', 0.06);
  }
}

// Roads

function line(pen: Pen, x1: number, z1: number, x2: number, z2: number, width: number, style: string): void {
  pen.strokeStyle = style;
  pen.lineWidth = width;
  pen.beginPath();
  pen.moveTo(x1, z1);
  pen.lineTo(x2, z2);
  pen.stroke();
}

/** Half the width of the paving on a road. */
const pavedHalf = (road: RoadSegment): number => Math.min(4.2, 0.45 * road.r);

function pave({ color, mask, random }: Brush, road: RoadSegment): void {
  const { x1, z1, x2, z2 } = road;
  const biome = biomeIndex(road.bi);
  const stone = PATH_COLOR[biome];
  const half = pavedHalf(road);
  // For r 6 half is 2.7: a band 5.4 wide, then a lighter core of 2.7 on it. The mask gets two such
  // steps in red.
  line(color, x1, z1, x2, z2, 2 * half, rgbaText(stone, 0.5));
  line(color, x1, z1, x2, z2, half, rgbaText(scaleRgb(stone, 1.12), 0.2));
  line(mask, x1, z1, x2, z2, 1.7 * half, `rgba(255,0,0,${PATH_MASK[biome] * 0.55})`);
  line(mask, x1, z1, x2, z2, half, `rgba(255,0,0,${PATH_MASK[biome]})`);
  const length = Math.hypot(x2 - x1, z2 - z1);
  const heading = Math.atan2(z2 - z1, x2 - x1);
  for (let s = 0; s < length; s += 1.35) {
    for (const side of [-1, 1]) {
      if (random() < 0.45) continue;
      const across = side * (half + 0.35 + (random() - 0.5) * 0.3);
      const p = 0.9 + 0.5 * random();
      // The saved state brings back the measure in metres for the next stone. The order matters:
      // first along the road, then turned, and only then does a shift in y lead across the road.
      color.save();
      color.translate(x1 + Math.cos(heading) * s, z1 + Math.sin(heading) * s);
      color.rotate(heading);
      color.translate(0, across);
      color.rotate((random() - 0.5) * 0.35);
      color.fillStyle = rgbaText(scaleRgb(stone, 0.55), 0.55);
      color.fillRect(-p / 2, -0.22, p, 0.62);
      color.fillStyle = rgbaText(scaleRgb(stone, 1.18 + 0.12 * random()), 0.8);
      color.fillRect(-p / 2, -0.28, p - 0.1, 0.5);
      color.restore();
    }
  }
}

function wear({ color, mask, random }: Brush, { x1, z1, x2, z2, bi }: RoadSegment): void {
  const length = Math.hypot(x2 - x1, z2 - z1);
  const floor = rgbText(BIOME_LOOK[biomeIndex(bi)].floor);
  // A road of length 0 skips the loop, so the lines below never divide by 0.
  for (let s = 6 * random(); s < length; s += 3 + 7 * random()) {
    const x = x1 + ((x2 - x1) * s) / length + (random() - 0.5) * 4;
    const z = z1 + ((z2 - z1) * s) / length + (random() - 0.5) * 4;
    const radius = 1.2 + 2.4 * random();
    glowBlot(color, x, z, radius, floor, 0.5 + 0.35 * random());
    // The mask is blackened at the very spot where floor covers the colour, so both pictures agree
    // on where paving is gone.
    glowBlot(mask, x, z, radius, '0,0,0', 0.6 + 0.4 * random());
  }
}

// Signs in the ground

function circle(pen: Pen, x: number, z: number, radius: number): void {
  pen.beginPath();
  pen.arc(x, z, radius, 0, TAU);
}

function glyph(pen: Pen, x: number, z: number, size: number, kind: number): void {
  pen.beginPath();
  // kind runs from 0 to 1 and gives each sign a third: a cross, an open wedge or a ring.
  if (kind < 1 / 3) {
    pen.moveTo(x - size, z);
    pen.lineTo(x + size, z);
    pen.moveTo(x, z - size);
    pen.lineTo(x, z + size);
  } else if (kind < 2 / 3) {
    pen.moveTo(x - size, z + size);
    pen.lineTo(x, z - size);
    pen.lineTo(x + size, z + size);
  } else pen.arc(x, z, 0.7 * size, 0, TAU);
  pen.stroke();
}

function paintRuneCircle(brush: Brush, x: number, z: number, radius: number, biome: BiomeIndex, rings: number): void {
  const { color, glow, mask, random } = brush;
  const look = BIOME_LOOK[biome];
  color.fillStyle = rgbaText(scaleRgb(look.floor, 1.08), 0.55);
  circle(color, x, z, 0.97 * radius);
  color.fill();
  // Green marks the circles where red marks the roads; at 0.9 it hides most of a road that runs in
  // underneath.
  mask.fillStyle = 'rgba(0,255,0,0.9)';
  circle(mask, x, z, 0.95 * radius);
  mask.fill();
  color.strokeStyle = rgbaText(look.rim, 0.55);
  color.lineWidth = 0.18;
  for (let ring = 1; ring <= rings; ring++) {
    // The 0.3 keeps the outermost ring inside the filled disc: radius 10 with 5 rings ends at
    // 9.43, the disc at 9.7.
    const inner = (radius * (ring - 1)) / (rings + 0.3);
    const outer = (radius * ring) / (rings + 0.3);
    circle(color, x, z, outer);
    color.stroke();
    const spokes = 6 + 6 * ring;
    for (let i = 0; i < spokes; i++) {
      const angle = (i / spokes) * TAU + 0.3 * ring;
      const [c, s] = [Math.cos(angle), Math.sin(angle)];
      // Width and colour must match those set before the loop, since line leaves them on the pen
      // and the next ring is stroked with them.
      line(color, x + inner * c, z + inner * s, x + outer * c, z + outer * s, 0.18, rgbaText(look.rim, 0.55));
    }
  }
  color.strokeStyle = rgbaText(look.rim, 0.8);
  color.lineWidth = 1.1;
  circle(color, x, z, radius - 0.9);
  color.stroke();

  const light = glowText(biome);
  glow.strokeStyle = `rgba(${light},0.32)`;
  glow.lineWidth = 0.3;
  for (const r of [radius - 2.4, 0.22 * radius]) {
    // arc throws on a negative radius, which a circle smaller than 2.4 would give.
    circle(glow, x, z, Math.max(0, r));
    glow.stroke();
  }
  glow.strokeStyle = `rgba(${light},0.6)`;
  glow.lineWidth = 0.24;
  const glyphs = Math.round(1.4 * radius);
  for (let i = 0; i < glyphs; i++) {
    const angle = (i / glyphs) * TAU;
    const at = radius - 3.6;
    glyph(glow, x + at * Math.cos(angle), z + at * Math.sin(angle), 0.9, random());
  }
  const star = (i: number): [number, number] => {
    const angle = (i * TAU) / 6;
    return [x + 0.22 * radius * Math.cos(angle), z + 0.22 * radius * Math.sin(angle)];
  };
  // Joining each point to the next but one makes two triangles, a six-pointed star. Points 6 and 7
  // wrap round to 0 and 1 by their angle.
  for (let i = 0; i < 6; i++) line(glow, ...star(i), ...star(i + 2), 0.24, `rgba(${light},0.6)`);
}

/** The trodden way from the road to a nook, with stepping stones of which every second one glows. */
function paintNook(brush: Brush, { mx, mz, cx, cz, cr, R, bi }: LevelSpur): void {
  const { color, glow, random } = brush;
  const biome = biomeIndex(bi);
  const { floor } = BIOME_LOOK[biome];
  const length = Math.hypot(cx - mx, cz - mz);
  // The centre must lie apart from (mx, mz), or there is no direction to work out.
  const [dx, dz] = [(cx - mx) / length, (cz - mz) / length];
  const [x, z] = [mx + dx * (R - 1.2), mz + dz * (R - 1.2)];
  line(color, x, z, cx, cz, 3.2, rgbaText(scaleRgb(floor, 0.68), 0.6));
  line(color, x, z, cx, cz, 1.8, rgbaText(scaleRgb(floor, 0.85), 0.5));
  const light = glowText(biome);
  let i = 0;
  // With R 6, length 20 and cr 4 the stones run from 4.5 to 17, eleven of them; the rune circle is
  // painted last and covers the end of the way.
  for (let s = R - 1.5; s < length - 0.5 * cr; s += 1.25) {
    const aside = i % 2 === 0 ? 0.5 : -0.5;
    const [sx, sz] = [mx + dx * s - dz * aside, mz + dz * s + dx * aside];
    const turn = Math.atan2(dz, dx) + random();
    color.fillStyle = rgbaText(scaleRgb(PATH_COLOR[biome], 0.5), 0.6);
    color.beginPath();
    color.ellipse(sx, sz + 0.14, 0.6, 0.44, turn, 0, TAU);
    color.fill();
    color.fillStyle = rgbaText(scaleRgb(PATH_COLOR[biome], 1.2), 0.95);
    color.beginPath();
    color.ellipse(sx, sz, 0.56, 0.42, turn, 0, TAU);
    color.fill();
    if (i % 2 === 0) glowBlot(glow, mx + dx * s, mz + dz * s, 0.5, light, 0.55);
    i++;
  }
  paintRuneCircle(brush, cx, cz, cr, biome, 3);
}

function paintCrack(
  pen: Pen,
  { random }: Brush,
  x: number,
  z: number,
  steps: number,
  width: number,
  style: string,
): void {
  let angle = random() * TAU;
  pen.strokeStyle = style;
  pen.lineWidth = width;
  pen.beginPath();
  pen.moveTo(x, z);
  // steps may be a fraction: 3.4 draws four pieces. Each piece is 1.4 metres long and turns by at
  // most 0.55.
  for (let i = 0; i < steps; i++) {
    angle += (random() - 0.5) * 1.1;
    x += 1.4 * Math.cos(angle);
    z += 1.4 * Math.sin(angle);
    pen.lineTo(x, z);
    if (random() >= 0.12) continue;
    const side = angle + (random() < 0.5 ? 0.9 : -0.9);
    pen.lineTo(x + 2 * Math.cos(side), z + 2 * Math.sin(side));
    // Back to the fork, so that the crack goes on from there and not from the tip of the branch.
    pen.moveTo(x, z);
  }
  pen.stroke();
}

function* crackGround(brush: Brush): Generator<void> {
  const { color, glow, random } = brush;
  for (let i = 0; i < 1400; i++) {
    yield;
    const [x, z] = anyPoint(brush);
    const c = clearanceAt(x, z);
    if (c < -26) continue;
    const crack = (pen: Pen, steps: number, width: number, rgb: string, alpha: number): void =>
      paintCrack(pen, brush, x, z, steps, width, `rgba(${rgb},${alpha})`);
    // Biomes other than these get no cracks.
    switch (biomeAt(brush, x, z)) {
      case 2:
        if (c > -2 && random() < 0.5) crack(color, 3 + 6 * random(), 0.12, '138,184,216', 0.5);
        break;
      case 3:
        if (c > 0) {
          if (random() < 0.35) crack(glow, 3 + 5 * random(), 0.14, '255,90,16', 0.45);
        } else {
          const steps = 4 + 8 * random();
          const width = 0.25 + 0.25 * random();
          crack(glow, steps, width, random() < 0.3 ? '255,176,64' : '255,90,16', 0.75);
          // Starts at the same point as the glowing crack but takes a course of its own, as
          // paintCrack draws new numbers from chance.
          crack(color, 3, 0.4, '20,12,10', 0.5);
        }
        break;
      case 4:
        if (random() < 0.45) crack(glow, 3 + 6 * random(), 0.12, '154,64,255', c > 0 ? 0.3 : 0.55);
        break;
    }
  }
}

// The pictures

function blacken(pen: Pen): void {
  const { width, height } = pen.canvas;
  // The rectangle is in pixels, so the scale is reset first. paintGround therefore calls this
  // before measureOut, whose measure would otherwise be lost.
  pen.setTransform(1, 0, 0, 1, 0, 0);
  pen.fillStyle = '#000';
  pen.fillRect(0, 0, width, height);
}

/** From here on the pen draws in metres of the level. */
function measureOut(pen: Pen, { x0, x1, z0, z1 }: LevelBounds): void {
  const kx = pen.canvas.width / (x1 - x0);
  const kz = pen.canvas.height / (z1 - z0);
  // x0 and z0 land on pixel 0: with bounds of -50 to 50 on 1000 pixels, kx is 10 and x 0 falls on
  // 500.
  pen.setTransform(kx, 0, 0, kz, -x0 * kx, -z0 * kz);
  pen.lineCap = pen.lineJoin = 'round';
}

/** Height in pixels; the width follows from the level. */
export function* paintGround(height: number): Generator<void, GroundPictures<HTMLCanvasElement>> {
  const level = currentLevel();
  const { bounds } = level;
  const width = Math.round((height * (bounds.x1 - bounds.x0)) / (bounds.z1 - bounds.z0));
  const color = canvasPen(width, height);
  const glow = canvasPen(width, height);
  const mask = canvasPen(MASK_W, MASK_H);
  color.imageSmoothingQuality = 'high';
  // Width and height are pixels here, so this has to happen before measureOut changes the pen.
  color.drawImage(yield* baseGround(width, height, bounds), 0, 0, width, height);
  const brush: Brush = { color, glow, mask, bounds, random: seededRandom(4242) };
  for (const pen of [glow, mask]) {
    yield;
    blacken(pen);
  }
  for (const pen of [color, glow, mask]) measureOut(pen, bounds);
  yield* dapple(brush);
  const roads = roadSegments();
  for (const road of roads) {
    yield;
    pave(brush, road);
  }
  // A loop of its own, so that paving laid later at a crossing does not cover the wear of an
  // earlier road.
  for (const road of roads) {
    yield;
    wear(brush, road);
  }
  for (const { x, z, r, bi } of level.arenas) {
    yield;
    paintRuneCircle(brush, x, z, r, biomeIndex(bi), 5);
  }
  for (const spur of level.spurs) {
    yield;
    paintNook(brush, spur);
  }
  yield* crackGround(brush);
  return { map: color.canvas, glow: glow.canvas, mask: mask.canvas };
}
