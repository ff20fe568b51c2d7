/*
 * Draws a city as a square icon, with the detail set by a tier from 0 to 4 that comes from its
 * hall level. `cityTileIcon` hands a painter to `keepIcon`, which either draws a plain castle sign
 * or lays out a town from back to front: ground, wall, houses, wall towers, keep. A suburb takes
 * the same path but gets houses alone. Lengths are fractions of `HEX` around `MIDDLE`, and colours
 * of lords come as three channels without `rgb()`.
 */
import type { Pen } from '../../art/drawing/paint';
import { HEX_W } from '../../core/map/terrain';
import { mulberry32 } from '../../core/rand';
import { keepIcon } from '../mapkit/symbols';
import { hexPath } from './hexes';

/** Cities as small illustrated towns, each in its hex. */

const ICON_PX = 192;
/** Width of the hex in the icon; the rest is room for roofs and flags. */
const HEX = 128;
const MIDDLE = ICON_PX / 2;
/** Size of an icon on the map, in hexes. */
export const CITY_ICON_SCALE = ICON_PX / HEX;

type CityTier = 0 | 1 | 2 | 3 | 4;
/**
 * Two hall levels share a tier: 1 and 2 give 0, 3 and 4 give 1, and from 9 on it stays 4. A hall
 * of 0 is lifted to tier 0 instead of going negative, as the tier is an index into the tables
 * below.
 */
export const citySizeTier = (hall: number): CityTier => Math.min(4, Math.floor(Math.max(0, hall - 1) / 2)) as CityTier;
/** Hexes that the suburbs of such a city fill. */
export const SPILL_COUNT = [0, 0, 1, 2, 3] as const;

const ROOFS = ['#a83c2a', '#8e3424', '#b9542a', '#7a3e26', '#963030', '#5e4a8a'] as const;

function outline(ctx: Pen, points: readonly (readonly [x: number, y: number])[]): void {
  ctx.beginPath();
  points.forEach(([x, y], i) => {
    if (i === 0) ctx.moveTo(x, y);
    else ctx.lineTo(x, y);
  });
  ctx.closePath();
}

/**
 * The shadow goes first, shifted right and down, then the wall, then the roof over its upper edge.
 * `x`, `y` is a point near the top of the wall, not the foot of the house.
 */
function drawHouse(ctx: Pen, x: number, y: number, size: number, roof: string): void {
  ctx.fillStyle = 'rgba(30, 20, 10, 0.28)';
  ctx.fillRect(x - 0.38 * size, y, size, 0.62 * size);
  ctx.fillStyle = '#efe2c4';
  ctx.fillRect(x - 0.5 * size, y - 0.12 * size, size, 0.62 * size);
  ctx.lineWidth = Math.max(1, 0.08 * size);
  ctx.strokeStyle = 'rgba(40, 26, 14, 0.85)';
  outline(ctx, [
    [x - 0.62 * size, y - 0.1 * size],
    [x, y - 0.62 * size],
    [x + 0.62 * size, y - 0.1 * size],
  ]);
  ctx.fillStyle = roof;
  ctx.fill();
  ctx.stroke();
  ctx.strokeRect(x - 0.5 * size, y - 0.12 * size, size, 0.62 * size);
}

/**
 * Here `y` is the foot and the tower rises by `th`; battlements and flag stand above that. An
 * empty `flag` leaves out the pole too.
 */
function drawTower(ctx: Pen, x: number, y: number, tw: number, th: number, flag = ''): void {
  ctx.fillStyle = 'rgba(30, 20, 10, 0.3)';
  ctx.fillRect(x - 0.3 * tw, y - th + 0.2 * tw, tw, th);
  ctx.fillStyle = '#c9c0ae';
  ctx.fillRect(x - tw / 2, y - th, tw, th);
  for (let k = 0; k < 3; k++) ctx.fillRect(x - tw / 2 + (k * tw) / 2.5, y - th - 0.22 * tw, 0.26 * tw, 0.24 * tw);
  ctx.fillStyle = '#a89e8a';
  ctx.fillRect(x - tw / 2, y - th, 0.32 * tw, th);
  ctx.lineWidth = Math.max(1.2, 0.08 * tw);
  ctx.strokeStyle = 'rgba(40, 30, 20, 0.9)';
  ctx.strokeRect(x - tw / 2, y - th, tw, th);
  if (!flag) return;
  ctx.beginPath();
  ctx.moveTo(x, y - th - 0.2 * tw);
  ctx.lineTo(x, y - th - 1.2 * tw);
  ctx.stroke();
  outline(ctx, [
    [x, y - th - 1.2 * tw],
    [x + 0.8 * tw, y - th - 0.95 * tw],
    [x, y - th - 0.7 * tw],
  ]);
  ctx.fillStyle = flag;
  ctx.fill();
  ctx.stroke();
}

/**
 * Starts a new path, so whatever was outlined before is gone and a later fill or stroke sees this
 * hex alone.
 */
function hexAround(ctx: Pen, factor: number): void {
  ctx.beginPath();
  hexPath(ctx, MIDDLE, MIDDLE, HEX / HEX_W, factor);
}

/** From afar: a hex in the lord's colour with a castle wall. */
function paintSimple(ctx: Pen, tier: CityTier, colour: string): void {
  hexAround(ctx, 0.9);
  ctx.fillStyle = `rgba(${colour}, 0.92)`;
  ctx.fill();
  ctx.lineWidth = 0.07 * HEX;
  ctx.strokeStyle = 'rgba(30, 20, 10, 0.9)';
  ctx.stroke();

  const width = HEX * (0.2 + 0.06 * tier);
  const height = 0.62 * width;
  const foot = MIDDLE + height / 2;
  const left = MIDDLE - width / 2;
  const merlons = 3 + Math.min(2, tier);
  const step = width / merlons;
  const wall: [number, number][] = [[left, foot]];
  // Each step is a merlon over 55% of its width, then a gap cut down to 78% of the height. Tier 0
  // has 3 steps, tier 2 and above 5. The last gap ends at the right edge, where the closing points
  // rise to full height again.
  for (let k = 0; k < merlons; k++) {
    const x = left + k * step;
    wall.push([x, foot - height], [x + 0.55 * step, foot - height]);
    wall.push([x + 0.55 * step, foot - 0.78 * height], [x + step, foot - 0.78 * height]);
  }
  wall.push([left + width, foot - height], [left + width, foot]);
  ctx.lineWidth = 0.025 * HEX;
  ctx.strokeStyle = 'rgba(30, 20, 10, 0.85)';
  ctx.fillStyle = '#fbf3e0';
  outline(ctx, wall);
  ctx.fill();
  ctx.stroke();
  if (tier < 2) return;

  // The tower on the wall keeps the fill and stroke set for the wall, so it must be drawn before
  // the flag changes the fill.
  const top = foot - height - 0.75 * height;
  ctx.fillRect(MIDDLE - 0.15 * width, top, 0.3 * width, 0.75 * height);
  ctx.strokeRect(MIDDLE - 0.15 * width, top, 0.3 * width, 0.75 * height);
  if (tier < 3) return;
  ctx.beginPath();
  ctx.moveTo(MIDDLE, top);
  ctx.lineTo(MIDDLE, top - 0.12 * HEX);
  ctx.stroke();
  outline(ctx, [
    [MIDDLE, top - 0.12 * HEX],
    [MIDDLE + 0.09 * HEX, top - 0.085 * HEX],
    [MIDDLE, top - 0.05 * HEX],
  ]);
  ctx.fillStyle = tier === 4 ? '#ffd166' : '#fbf3e0';
  ctx.fill();
  ctx.stroke();
}

function paintGround(ctx: Pen, colour: string): void {
  hexAround(ctx, 0.92);
  ctx.fillStyle = 'rgba(78, 60, 38, 0.82)';
  ctx.fill();
  hexAround(ctx, 0.8);
  ctx.fillStyle = 'rgba(176, 150, 104, 0.95)';
  ctx.fill();
  // The outer hex is traced again because the path now holds the smaller one. Both strokes then
  // follow it: the thin dark line runs down the middle of the broad coloured one.
  hexAround(ctx, 0.92);
  ctx.lineWidth = 0.06 * HEX;
  ctx.strokeStyle = `rgb(${colour})`;
  ctx.stroke();
  ctx.lineWidth = 0.015 * HEX;
  ctx.strokeStyle = 'rgba(20, 14, 8, 0.85)';
  ctx.stroke();
}

function paintTownWall(ctx: Pen, tier: CityTier, ring: number): void {
  const radius = ring + 0.08 * HEX;
  ctx.beginPath();
  ctx.ellipse(MIDDLE, MIDDLE + 0.05 * HEX, radius, 0.86 * radius, 0, 0, 2 * Math.PI);
  const stone = tier >= 2;
  ctx.lineWidth = (stone ? 0.045 : 0.025) * HEX;
  ctx.strokeStyle = stone ? '#c4baa2' : '#6a4626';
  ctx.stroke();
  ctx.lineWidth = 0.012 * HEX;
  ctx.strokeStyle = 'rgba(30, 22, 14, 0.85)';
  ctx.stroke();
}

function paintWallTowers(ctx: Pen, tier: CityTier, ring: number): void {
  const size = 0.075 * HEX;
  const radius = ring + 0.08 * HEX;
  const count = tier === 4 ? 6 : 4;
  // Starting at 45 degrees puts four towers on the diagonals. The centre and the 0.86 flattening
  // match the ellipse of the town wall, so both must change together.
  for (let k = 0; k < count; k++) {
    const angle = (2 * Math.PI * k) / count + Math.PI / 4;
    const y = MIDDLE + 0.05 * HEX + 0.86 * Math.sin(angle) * radius + 0.6 * size;
    drawTower(ctx, MIDDLE + Math.cos(angle) * radius, y, size, 1.2 * size);
  }
}

function paintKeep(ctx: Pen, tier: CityTier, colour: string): void {
  const width = HEX * ([0.1, 0.12, 0.15, 0.18, 0.21][tier] as number);
  const height = width * ([1.3, 1.5, 1.6, 1.7, 1.8][tier] as number);
  if (tier >= 3) {
    for (const side of [-1, 1]) {
      drawTower(ctx, MIDDLE + side * 0.75 * width, MIDDLE + 0.07 * HEX, 0.55 * width, 0.75 * height);
    }
  }
  // Drawn after the side towers so that it overlaps them. Tier 0 passes no flag, so such a town
  // shows its lord only by the rim of its hex.
  drawTower(ctx, MIDDLE, MIDDLE + 0.09 * HEX, width, height, tier >= 1 ? `rgb(${colour})` : '');
}

function paintTown(ctx: Pen, tier: CityTier, colour: string, suburb: boolean): void {
  // All towns of a size are laid out alike.
  const random = mulberry32(tier * 977 + (suburb ? 31 : 0) + 5);
  const count = suburb ? 2 + tier : ([4, 6, 9, 11, 14][tier] as number);
  const ring = HEX * (suburb ? 0.18 : ([0.16, 0.21, 0.25, 0.27, 0.28][tier] as number));
  const size = HEX * (suburb ? 0.12 : ([0.15, 0.14, 0.13, 0.12, 0.115][tier] as number));
  if (!suburb) paintGround(ctx, colour);
  // Houses are spread evenly by angle with some jitter, and `k % 3` puts them at 55%, 77.5% or
  // 100% of the ring. Sorting by `y` lets lower houses cover those behind. The roofs draw on the
  // same random sequence afterwards, so one more or one fewer call here recolours the town.
  const houses = Array.from({ length: count }, (_, k) => {
    const angle = (2 * Math.PI * k) / count + 0.5 * random();
    const away = ring * (0.55 + 0.45 * ((k % 3) / 2)) + 0.03 * HEX * random();
    return [MIDDLE + Math.cos(angle) * away, MIDDLE + 0.86 * Math.sin(angle) * away + 0.05 * HEX] as const;
  }).sort(([, a], [, b]) => a - b);
  if (!suburb && tier >= 1) paintTownWall(ctx, tier, ring);
  for (const [x, y] of houses) {
    drawHouse(ctx, x, y, size, ROOFS[Math.floor(random() * ROOFS.length)] as string);
  }
  if (suburb) return;
  if (tier >= 2) paintWallTowers(ctx, tier, ring);
  paintKeep(ctx, tier, colour);
}

type TownLook = 'simple' | 'town' | 'suburb';

/**
 * The key names all three inputs of the picture; anything new that changes the drawing has to go
 * into it as well.
 */
export const cityTileIcon = (tier: CityTier, colour: string, look: TownLook): HTMLCanvasElement =>
  keepIcon(`city ${tier} ${colour} ${look}`, ICON_PX, (ctx) => {
    if (look === 'simple') paintSimple(ctx, tier, colour);
    else paintTown(ctx, tier, colour, look === 'suburb');
  });
