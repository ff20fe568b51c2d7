/*
 * Draws the names of isles and keeps and the flags of held keeps straight onto the map's canvas.
 * Keep names and flags are drawn where they belong and then reported to the shared LabelRoom with
 * take, while isle names ask it for a place with find and stay undrawn when none comes back. Fonts
 * and letter spacing are canvas state, so they are set before each measurement, and both name
 * passes put the spacing back to 0px at their end.
 */
import { NUM_LOCALE } from '../../core/i18n';
import { drawnSky, isleName, type SkyIsle } from '../../core/map/isles';
import { SKY_SITE_TRAITS, skyTraitName } from '../../core/map/skysites';
import { clamp } from '../../core/math';
import type { KeepIndex } from '../../net/records/keep';
import { allyBannerColor } from '../../windows/kit/labels';
import type { LabelRoom } from './labelroom';
import { flagHeight, keepFlag } from './marks';
import { KeepTownArt } from './townart';
import type { SkyMapWindow } from './window';

/** Names of isles and keeps, and the flags of those who hold a keep. */

type Ctx = CanvasRenderingContext2D;

const KEEPS = [0, 1] as const;
const FONT = "Grenze, Georgia, 'Times New Roman', serif";
/**
 * Pixels, growing with zoom between two stops: scale 0.5 gives 14, and from scale 1.25 on it stays
 * at 23.
 */
const nameSize = (scale: number): number => clamp(8 + 12 * scale, 12, 23);
const upper = (text: string): string => text.toLocaleUpperCase(NUM_LOCALE);

function outlined(ctx: Ctx, text: string, x: number, y: number): void {
  // The stroke goes first, so that the fill covers its inner half and the letters keep their full
  // weight.
  ctx.strokeText(text, x, y);
  ctx.fillText(text, x, y);
}

export function drawIsleNames(map: SkyMapWindow, room: LabelRoom): void {
  const { ctx } = map;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.lineJoin = 'round';
  for (const isle of drawnSky().isles) if (isle.keep === undefined) drawIsleName(map, room, isle);
  ctx.letterSpacing = '0px';
}

function drawIsleName(map: SkyMapWindow, room: LabelRoom, isle: SkyIsle): void {
  const { ctx, scale, fit, w, h } = map;
  const size = nameSize(scale);
  const [x, y] = map.toScreen(isle.x, isle.y + 0.42 * isle.r);
  // Names are centred, so one whose middle lies just outside the canvas may still reach into it.
  if (x < -200 || x > w + 200 || y < -50 || y > h + 50) return;
  const name = upper(isle.name);
  ctx.font = `700 ${Math.round(size)}px ${FONT}`;
  ctx.letterSpacing = `${Math.round(0.18 * size)}px`;
  // Letter spacing counts in the measured width, so it has to be set by now.
  const half = ctx.measureText(name).width / 2;
  // Too long a name for its isle is left out: with r 50 at scale 1, half the name may take 85
  // pixels.
  if (half > 1.7 * isle.r * scale) return;
  const withSoil = scale > 1.7 * fit;
  const lines = withSoil ? 0.95 * size : 0;
  // Where a city stands, the name gives way up or down.
  const steps = Math.floor((1.3 * isle.r * scale) / (0.5 * size));
  // Places are middles of the whole block, hence the shift by half the second line. The wished
  // place comes first, then ever farther ones, down before up: at size 20 the shifts are 10, -10,
  // 20, -20 and so on.
  const places = [[x, y + lines / 2] as const];
  for (let n = 1; n <= steps; n++) {
    for (const side of [0.5, -0.5]) places.push([x, y + lines / 2 + side * n * size]);
  }
  const place = room.find(places, half, (size + lines) / 2);
  if (!place) return;
  // Back from the middle of the block to the middle of its first line.
  const top = place[1] - lines / 2;
  ctx.lineWidth = 3.5;
  ctx.strokeStyle = 'rgba(28, 20, 12, 0.8)';
  ctx.fillStyle = '#fff3d4';
  outlined(ctx, name, x, top);
  if (!withSoil) return;
  ctx.letterSpacing = '0px';
  ctx.font = `500 ${Math.round(0.72 * size)}px ${FONT}`;
  outlined(ctx, `${SKY_SITE_TRAITS[isle.biome]?.icon ?? ''} ${skyTraitName(isle.biome)}`, x, top + 0.95 * size);
}

// Keeps

export function ownerColour({ keeps }: SkyMapWindow, keep: KeepIndex): string | null {
  const owner = keeps?.keeps.find(({ id }) => id === keep)?.owner;
  return owner ? allyBannerColor(owner.banner, owner.id) : null;
}

function keepFont(ctx: Ctx, size: number): void {
  ctx.font = `700 ${Math.round(size)}px ${FONT}`;
  ctx.letterSpacing = `${Math.round(0.14 * size)}px`;
}

/** Seen from afar the two keeps are near each other, and their names smaller. */
function keepNameSize({ ctx, scale }: SkyMapWindow): number {
  // Measures both names at a trial size, then shrinks them in proportion if they would meet: with
  // 100 pixels between their middles and half widths adding up to 115, the factor is 0.8. The
  // canvas keeps the trial font, so the caller must set the final one.
  const size = 1.15 * nameSize(scale);
  keepFont(ctx, size);
  const [left, right] = [KeepTownArt.nameAt(0), KeepTownArt.nameAt(1)];
  const room = Math.abs(right.x - left.x) * scale;
  const half = drawnSky().keeps.reduce((sum, { id }) => sum + ctx.measureText(upper(isleName(id))).width / 2, 0);
  return size * Math.min(1, (0.92 * room) / half);
}

export function drawKeepNames(map: SkyMapWindow, room: LabelRoom): void {
  const { ctx } = map;
  const size = keepNameSize(map);
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.lineJoin = 'round';
  ctx.lineWidth = size < 12 ? 3 : 4;
  ctx.strokeStyle = 'rgba(40, 26, 10, 0.8)';
  for (const keep of KEEPS) {
    const at = KeepTownArt.nameAt(keep);
    let [x, y] = map.toScreen(at.x, at.y);
    if (map.art && ownerColour(map, keep)) {
      const flag = KeepTownArt.flagAt(keep);
      // A smaller y is higher on screen: the name moves above the flag, unless it already stands
      // higher.
      y = Math.min(y, map.toScreen(flag.x, flag.y)[1] - flagHeight(map.scale) - 4 - 0.6 * size);
    }
    const name = upper(isleName((drawnSky().keeps[keep] as SkyIsle).id));
    keepFont(ctx, size);
    ctx.fillStyle = keep ? '#d9ecff' : '#ffe2a0';
    outlined(ctx, name, x, y);
    room.take([x, y], ctx.measureText(name).width / 2, size / 2);
  }
  ctx.letterSpacing = '0px';
}

export function drawKeepFlags(map: SkyMapWindow, room: LabelRoom, t: number): void {
  const { w, h, keeps } = map;
  for (const keep of KEEPS) {
    const colour = ownerColour(map, keep);
    if (!colour) continue;
    const at = KeepTownArt.flagAt(keep);
    const [x, y] = map.toScreen(at.x, at.y);
    if (x < -w || x > 2 * w || y < -h || y > 2 * h) continue;
    const tag = keeps?.keeps.find(({ id }) => id === keep)?.owner?.tag ?? '';
    keepFlag(map, x, y, tag, colour, t);
    const high = flagHeight(map.scale);
    // With a flag 40 pixels high, this box runs from 4 pixels left of the foot to 40 right of it,
    // and 40 up.
    room.take([x + 0.45 * high, y - 0.5 * high], 0.55 * high, 0.5 * high);
  }
}
