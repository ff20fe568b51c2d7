/*
 * Paints the results of one event on a canvas that is never added to the page, and hands it over
 * as a PNG. savePicture makes the canvas, drawCard paints from back to front, and drawTeam adds a
 * podium column with its texts for each of up to three teams. All of them share one pen, whose
 * alignment, shadow and opacity carry over from one call to the next, so the order of the steps in
 * drawCard matters.
 */
import { givePicture } from '../../art/drawing/givepicture';
import type { Pen } from '../../art/drawing/paint';
import { PICTURE_FONT } from '../../art/drawing/paint';
import { fmtNum, t } from '../../core/i18n';
import type { CubeEventRecord, CubeTeamSummary } from '../../core/types/cube';
import { cubeTeamCodeName } from '../../game/cube/record';
import { MEDALS } from '../../windows/kit/kit';
import { eventDateText, eventStart, teamHeroes, tierOf } from './ceremonywords';
import { banner } from './hud';
import { cubeRng } from './kit';
import type { CubeRealmView } from './view';

/** The ceremony as a picture, upright for a phone, to keep or to send to friends. */

const [WIDTH, HEIGHT] = [1080, 1350];
const MIDDLE = WIDTH / 2;
const GOLD = '#ffe08a';
/** Foot of the podium, and its three columns by rank. */
const BASE = 1000;
/**
 * The index is the rank, with the first in the middle. The centres lie 330 apart and the columns
 * are 290 wide, which leaves gaps of 40.
 */
const COLUMNS = [
  { x: 540, high: 560, rim: '#ffd84a' },
  { x: 210, high: 440, rim: '#cfd6e0' },
  { x: 870, high: 350, rim: '#d08a4a' },
] as const;
const COLUMN_WIDTH = 290;
/** Edge of the cubes that a column is made of. */
const CUBE = { high: 40, wide: 41 } as const;

interface Line {
  readonly size: number;
  readonly color?: string;
  readonly bold?: boolean;
  readonly most?: number;
}

/**
 * Sets font and colour anew each time, but takes alignment, shadow and opacity from the pen as
 * they are. Text wider than `most` is squeezed to fit.
 */
function write(pen: Pen, text: string, x: number, y: number, { size, color = '#ffffff', bold, most }: Line): void {
  pen.font = `${bold ? 'bold ' : ''}${size}px ${PICTURE_FONT}`;
  pen.fillStyle = color;
  pen.fillText(text, x, y, most);
}

/**
 * Whatever else draw changes on the pen, such as its fill, is undone too.
 */
function withoutShadow(pen: Pen, draw: () => void): void {
  pen.save();
  pen.shadowColor = 'transparent';
  draw();
  pen.restore();
}

/**
 * Spreads the colours evenly, three of them at 0, 0.5 and 1. It needs at least two, since a single
 * one would divide zero by zero.
 */
function gradient(pen: Pen, y0: number, y1: number, colors: readonly string[]): CanvasGradient {
  const fill = pen.createLinearGradient(0, y0, 0, y1);
  for (const [i, color] of colors.entries()) fill.addColorStop(i / (colors.length - 1), color);
  return fill;
}

function drawSky(pen: Pen, e: number): void {
  pen.fillStyle = gradient(pen, 0, HEIGHT, ['#8fc8ff', '#3a5a8a', '#141c2e']);
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  const draw = cubeRng(e * 31 + 7);
  for (let i = 0; i < 46; i++) {
    // Size, opacity, x and y are drawn in this order from one sequence seeded by the event;
    // swapping them changes the picture.
    const size = 18 + 56 * draw();
    pen.fillStyle = `rgba(255,255,255,${(0.04 + 0.08 * draw()).toFixed(3)})`;
    pen.fillRect(draw() * WIDTH, draw() * HEIGHT * 0.62, size, size);
  }
}

function drawBlock(pen: Pen, rank: number, color: string): void {
  const { x, high, rim } = COLUMNS[rank] ?? COLUMNS[0];
  const [left, top] = [x - COLUMN_WIDTH / 2, BASE - high];
  pen.fillStyle = gradient(pen, top, BASE, [color, '#2a3448']);
  pen.fillRect(left, top, COLUMN_WIDTH, high);
  pen.fillStyle = 'rgba(0,0,0,.16)';
  // The joints are counted up from the foot, so a row cut short lies at the top. The first column,
  // 560 high, has exactly 14 rows.
  for (let y = BASE - CUBE.high; y > top; y -= CUBE.high) pen.fillRect(left, y, COLUMN_WIDTH, 2);
  for (let dx = CUBE.wide; dx < COLUMN_WIDTH; dx += CUBE.wide) pen.fillRect(left + dx, top, 2, high);
  pen.fillStyle = rim;
  // Painted last, so that it covers the upright joints.
  pen.fillRect(left, top, COLUMN_WIDTH, 20);
}

function drawTeam(pen: Pen, team: CubeTeamSummary, rank: number): void {
  const { x, high } = COLUMNS[rank] ?? COLUMNS[0];
  const tier = tierOf(team);
  const top = BASE - high;
  withoutShadow(pen, () => drawBlock(pen, rank, tier.color));
  write(pen, MEDALS[rank] ?? '', x, top - 26, { size: 86 });
  write(pen, `🧱 ${team.fl}`, x, top + 96, { size: 60, bold: true, most: 270 });
  write(pen, tier.name, x, top + 140, { size: 30 });
  const points = `✨ ${fmtNum(team.pts)}`;
  // A team without nm has its heroes in bold where the name would stand, and its points move up a
  // line.
  if (team.nm === undefined) {
    write(pen, teamHeroes(team), x, 1048, { size: 30, bold: true, most: 310 });
    write(pen, points, x, 1088, { size: 28, most: COLUMN_WIDTH });
    return;
  }
  write(pen, cubeTeamCodeName(team.nm), x, 1046, { size: 32, bold: true, color: GOLD, most: 310 });
  write(pen, teamHeroes(team), x, 1082, { size: 25, most: 310 });
  write(pen, points, x, 1116, { size: 26, most: COLUMN_WIDTH });
}

function drawCard(pen: Pen, event: CubeEventRecord, fresh: boolean): void {
  const { e, heroes, best, teams, gold, xp, nis, kills, pts } = event;
  // The sky fills the whole canvas, so it must come first; it is also painted before the shadow is
  // set.
  drawSky(pen, e);
  pen.textAlign = 'center';
  pen.shadowColor = 'rgba(0,0,0,.45)';
  pen.shadowBlur = 8;
  write(pen, t('kupv.cer.title'), MIDDLE, 118, { size: 66, bold: true, color: GOLD, most: 1000 });
  const when = t('kupv.cer.sub', { when: eventDateText(event), n: heroes });
  write(pen, `🧊 ${t('kup.name')} · ${when}`, MIDDLE, 176, { size: 34, most: 1000 });
  if (fresh) write(pen, t('kupv.cer.rec', { n: best }), MIDDLE, 248, { size: 46, bold: true, color: '#ffd84a' });
  for (const [rank, team] of teams.slice(0, COLUMNS.length).entries()) drawTeam(pen, team, rank);
  const prizes = `🪙 ${fmtNum(gold)}    ⭐ ${fmtNum(xp)}    🎖\uFE0F ${fmtNum(nis)}`;
  write(pen, prizes, MIDDLE, 1196, { size: 50, bold: true, color: GOLD, most: 1020 });
  write(pen, t('kupv.cer.more', { kills: fmtNum(kills), pts: fmtNum(pts) }), MIDDLE, 1252, { size: 30 });
  // Stays on the pen, so anything written after this would be faint too.
  pen.globalAlpha = 0.6;
  write(pen, 'Vandrith', MIDDLE, 1318, { size: 28, bold: true });
}

export async function savePicture(view: CubeRealmView, event: CubeEventRecord, fresh: boolean): Promise<void> {
  const canvas = document.createElement('canvas');
  canvas.width = WIDTH;
  canvas.height = HEIGHT;
  const pen = canvas.getContext('2d');
  if (!pen) return;
  drawCard(pen, event, fresh);
  // The day in UTC, as year, month and day, for the file name.
  const day = eventStart(event.e).toISOString().slice(0, 10);
  const saved = await givePicture(canvas, `vandrith-kup-${day}.png`, t('kup.name'));
  if (saved) banner(view, t('kupv.cer.saved'), '', 2);
}
