/*
 * Paints the result of a battle on a canvas of its own and gives it away as a PNG. shareImage
 * makes the canvas and takes the title from resultTitle; paint then works from top to bottom, with
 * a running height that each block moves on by its own size. Texts and icons come from the helpers
 * of the card. The pen's state carries over from step to step, so the frame comes before the
 * shadow and the faded signature comes last.
 */
import { givePicture } from '../../art/drawing/givepicture';
import type { Pen } from '../../art/drawing/paint';
import { PICTURE_FONT } from '../../art/drawing/paint';
import { fmtNum, t } from '../../core/i18n';
import type { BattleSummary } from '../../core/types/battlerecord';
import { bestsOf, classIcon, levelText, moveTexts, resultTitle, SIDE_COLORS, starDeeds } from './resultcard';

/** The result of a battle as a picture in portrait, for the phone's share sheet or as a file. */

const [WIDTH, HEIGHT] = [1080, 1350];
const MIDDLE = WIDTH / 2;
/** Where rows begin and end. */
const [LEFT, RIGHT] = [110, 970];
/**
 * With gain, star and three bests the first move stands at 986 and the sixth at 1226. A seventh
 * would come to 1274 and run into the signature at 1280.
 */
const MOVES_SHOWN = 6;
const CREAM = '#eadcc0';
const GOLD = '#ffd76a';

type Weight = 400 | 700;

interface Words {
  readonly size: number;
  readonly color: string;
  readonly weight?: Weight;
  readonly x?: number;
  readonly align?: CanvasTextAlign;
  /** Longer texts are squeezed. */
  readonly most?: number;
}

/**
 * Sets font, colour and alignment anew for each text, so callers needn't put them back. Without x
 * and align the text is centred on the picture; whoever sets one mostly needs the other. y is the
 * baseline, and without `most` nothing is squeezed.
 */
function write(pen: Pen, text: string, y: number, how: Words): void {
  const { size, color, weight = 700, x = MIDDLE, align = 'center', most } = how;
  pen.font = `${weight} ${size}px ${PICTURE_FONT}`;
  pen.fillStyle = color;
  pen.textAlign = align;
  pen.fillText(text, x, y, most);
}

function paintFrame(pen: Pen, won: boolean): void {
  const sky = pen.createLinearGradient(0, 0, 0, HEIGHT);
  sky.addColorStop(0, won ? '#3a2a10' : '#2a1414');
  sky.addColorStop(1, '#120c08');
  pen.fillStyle = sky;
  pen.fillRect(0, 0, WIDTH, HEIGHT);
  pen.strokeStyle = won ? '#e0b040' : '#a04030';
  pen.lineWidth = 10;
  pen.strokeRect(30, 30, WIDTH - 60, HEIGHT - 60);
}

/** Both names on one line, each in its colour; long ones are squeezed together. */
function writeNames(pen: Pen, [ours, theirs]: readonly [string, string], y: number): void {
  const parts = [
    [ours, SIDE_COLORS[0]],
    [' ⚔ ', '#fff'],
    [theirs, SIDE_COLORS[1]],
  ] as const;
  // Must be the font that write sets below, size 46 at its default weight, and must be set before
  // measuring: otherwise the widths wouldn't fit the drawn text.
  pen.font = `700 46px ${PICTURE_FONT}`;
  const widths = parts.map(([text]) => pen.measureText(text).width);
  const full = widths.reduce((sum, width) => sum + width, 0);
  const squeeze = Math.min(1, 940 / full);
  pen.save();
  // Moves the origin to where the squeezed line begins: 540 - 470 = 70 for those 940. Only the
  // width is scaled, the letters keep their height.
  pen.translate(MIDDLE - (full * squeeze) / 2, y);
  pen.scale(squeeze, 1);
  let x = 0;
  parts.forEach(([text, color], i) => {
    write(pen, text, 0, { size: 46, color, x, align: 'left' });
    // Counted in unsqueezed widths, because the pen's scale already applies to x.
    x += widths[i] ?? 0;
  });
  // Without this all later texts would be shifted and squeezed as well.
  pen.restore();
}

/**
 * The box is 900 wide and the texts at most 880, which leaves 10 at each side. It is 200 high, and
 * paint moves on by 250 to keep the next row clear of it.
 */
function paintStar(pen: Pen, mvp: NonNullable<BattleSummary['mvp']>, y: number): void {
  pen.fillStyle = 'rgba(255,215,106,.12)';
  pen.fillRect(90, y, 900, 200);
  const most = 880;
  write(pen, `🎖️ ${t('war.ep.mvp')}`, y + 52, { size: 34, color: GOLD, most });
  const name = `${classIcon(mvp)} ${mvp.name}  ${levelText(mvp)}`;
  write(pen, name, y + 122, { size: 58, color: SIDE_COLORS[0], most });
  write(pen, starDeeds(mvp), y + 172, { size: 32, color: '#fff', weight: 400, most });
}

/**
 * The label grows to the right from one margin, the value to the left from the other, each
 * squeezed to its own limit.
 */
function writeRow(pen: Pen, y: number, label: string, value: string, color: string): void {
  write(pen, label, y, { size: 34, color: CREAM, weight: 400, x: LEFT, align: 'left', most: 380 });
  write(pen, value, y, { size: 36, color, x: RIGHT, align: 'right', most: 560 });
}

function paint(
  pen: Pen,
  sum: BattleSummary,
  names: readonly [string, string],
  won: boolean,
  { title, sub }: { readonly title: string; readonly sub: string },
): void {
  const { gain, good, mvp, fell, heroes, moves } = sum;
  paintFrame(pen, won);
  // Set only after the frame, and from here on it lies under every text.
  pen.shadowColor = 'rgba(0,0,0,.5)';
  pen.shadowBlur = 8;
  write(pen, title, 170, { size: 96, color: won ? '#ffe08a' : '#ff9a8a', most: 960 });
  write(pen, sub, 230, { size: 36, color: CREAM, weight: 400, most: 960 });
  writeNames(pen, names, 310);
  // The baseline of the next block. A block that is missing doesn't move it, so what follows
  // closes up without a gap.
  let y = 390;
  if (gain) {
    write(pen, gain, y, { size: 52, color: good ? GOLD : '#ff8a7a', most: 960 });
    y += 80;
  }
  if (mvp) {
    paintStar(pen, mvp, y);
    y += 250;
  }
  for (const { fighter, icon, label } of bestsOf(sum)) {
    const value = `${classIcon(fighter)} ${fighter.name} · ${fmtNum(fighter.v)}`;
    writeRow(pen, y, `${icon} ${label}`, value, SIDE_COLORS[fighter.side]);
    y += 62;
  }
  // These are the whole sides' numbers: unlike the card, the picture doesn't split a rally into
  // his own and his allies' heroes.
  const lost = `${fell[0]}/${heroes[0]}  ⚔  ${fell[1]}/${heroes[1]}`;
  writeRow(pen, y, `💀 ${t('war.ep.fell')}`, lost, '#fff');
  y += 80;
  for (const move of moves.slice(0, MOVES_SHOWN)) {
    const { icon, name, effect } = moveTexts(move);
    write(pen, `${icon} ${name} ${effect}`, y, { size: 32, color: SIDE_COLORS[move.side], weight: 400, most: 920 });
    y += 48;
  }
  // It isn't set back, so whatever is drawn after this would be faint too.
  pen.globalAlpha = 0.6;
  write(pen, 'Vandrith', 1280, { size: 30, color: '#fff' });
}

/** Hands the picture to the share sheet, or saves it: true when it was saved as a file. */
export async function shareImage(
  sum: BattleSummary,
  names: readonly [string, string],
  won: boolean,
  attacked: boolean,
): Promise<boolean> {
  const canvas = document.createElement('canvas');
  // The size is set before drawing, since a change of size clears a canvas and resets its pen.
  [canvas.width, canvas.height] = [WIDTH, HEIGHT];
  const pen = canvas.getContext('2d');
  // Without a pen there is no picture; false then means only that no file was saved.
  if (!pen) return false;
  const head = resultTitle(won, attacked, sum);
  paint(pen, sum, names, won, head);
  // The day in UTC, which around midnight can differ from the player's own.
  const name = `vandrith-akin-${new Date().toISOString().slice(0, 10)}.png`;
  return givePicture(canvas, name, head.title);
}
