import { UI_LANG } from '../../core/i18n';
import { MURAL_COLUMNS, MURAL_ROWS } from '../../core/mural';
import { type Brush, type Cell, cellAt, drawLine, drawRect, floodFill, inFace, mirrored, setCell } from './brush';
import type { Hand, Overlay } from './easel';
import type { MuralEditor } from './editor';
import { remember } from './face';
import { drawText, LINE_HEIGHT, lettersIn, normalizeMuralText, textWidth } from './font';
import { blitStamp, drawStamp, STAMPS } from './stamps';

/** What each tool does under the painter's hand. */

export const MURAL_TOOLS = [
  ['pen', '✏️'],
  ['erase', '🧽'],
  ['fill', '🪣'],
  ['pick', '💧'],
  ['line', '╱'],
  ['rect', '▭'],
  ['box', '■'],
  ['text', '🔤'],
  ['stamp', '🖼️'],
] as const;
export type MuralTool = (typeof MURAL_TOOLS)[number][0];

/** These paint while the pointer is down, the others where it is lifted. */
export const STROKES: readonly MuralTool[] = ['pen', 'erase', 'line', 'rect', 'box'];

export interface Stroke {
  readonly from: Cell;
  readonly before: Uint8Array;
  last: Cell;
}

const brushOf = ({ tool, color, size, mirror }: MuralEditor): Brush => ({
  paint: tool === 'erase' ? 0 : color,
  size,
  mirror,
});

// Text

export const TEXT_MAX = lettersIn(MURAL_COLUMNS, 1);
const textScale = ({ textBig }: MuralEditor): number => (textBig ? 2 : 1);
export const textFit = (editor: MuralEditor): number => lettersIn(MURAL_COLUMNS, textScale(editor));
export const paintable = (text: string): string => normalizeMuralText(text, UI_LANG).slice(0, TEXT_MAX);

/** The text's top left when its middle is at `cell`; a text that fits stays within the face. */
function textOrigin(editor: MuralEditor, { x, y }: Cell): Cell {
  const scale = textScale(editor);
  const width = textWidth(editor.text, scale);
  const height = LINE_HEIGHT * scale;
  const within = (at: number, room: number): number => (room < 0 ? at : Math.min(Math.max(at, 0), room));
  return {
    x: within(x - Math.floor(width / 2), MURAL_COLUMNS - width),
    y: within(y - Math.floor(((LINE_HEIGHT - 1) * scale) / 2), MURAL_ROWS - height),
  };
}

function plotText(editor: MuralEditor, cell: Cell, plot: (x: number, y: number) => void): void {
  const { x, y } = textOrigin(editor, cell);
  drawText(editor.text, x, y, textScale(editor), plot);
}

// Stamps

function stampPlace(editor: MuralEditor, { x, y }: Cell) {
  const stamp = STAMPS[editor.stamp];
  const scale = editor.stampBig ? 2 : 1;
  const [w, h] = [stamp?.w ?? 0, stamp?.h ?? 0];
  return { stamp, scale, x: x - Math.floor((w * scale) / 2), y: y - Math.floor((h * scale) / 2) };
}

/** What a text or a stamp would look like under the pointer. */
export function ghostOf(editor: MuralEditor): Overlay['ghost'] {
  const { hover, tool, color, flip } = editor;
  if (!hover) return undefined;
  // Letters that will erase are shown in black.
  if (tool === 'text') return (plot) => plotText(editor, hover, (x, y) => plot(x, y, color || 1));
  if (tool !== 'stamp') return undefined;
  const { stamp, scale, x, y } = stampPlace(editor, hover);
  return (plot) => stamp && drawStamp(stamp, x, y, flip, scale, plot);
}

// The hand

function stroke(editor: MuralEditor, { from, before, last }: Stroke, to: Cell): void {
  const { px } = editor.current;
  const brush = brushOf(editor);
  if (editor.tool === 'pen' || editor.tool === 'erase') drawLine(px, last, to, brush);
  else {
    px.set(before);
    if (editor.tool === 'line') drawLine(px, from, to, brush);
    else drawRect(px, from, to, brush, editor.tool === 'box');
  }
}

function pick(editor: MuralEditor, cell: Cell): void {
  editor.color = inFace(cell) ? (editor.current.px[cellAt(cell)] ?? 0) : 0;
  editor.tool = editor.color ? 'pen' : 'erase';
  editor.render();
}

/** One touch of the bucket, the letters or a stamp. */
function press(editor: MuralEditor, cell: Cell): void {
  const { tool, color, mirror, flip, current } = editor;
  const before = current.px.slice();
  if (tool === 'fill') {
    floodFill(current.px, cell, color);
    if (mirror) floodFill(current.px, mirrored(cell), color);
  } else if (tool === 'text') plotText(editor, cell, (x, y) => setCell(current.px, { x, y }, color));
  else {
    const { stamp, scale, x, y } = stampPlace(editor, cell);
    if (stamp) blitStamp(current.px, stamp, x, y, flip, scale);
  }
  if (remember(current, before)) editor.changed();
}

export const handOf = (editor: MuralEditor): Hand => ({
  press(cell) {
    editor.hover = cell;
    if (STROKES.includes(editor.tool)) {
      editor.stroke = { from: cell, before: editor.current.px.slice(), last: cell };
      stroke(editor, editor.stroke, cell);
    }
    editor.redraw();
  },
  move(cell) {
    editor.hover = cell;
    if (editor.stroke) {
      stroke(editor, editor.stroke, cell);
      editor.stroke.last = cell;
    }
    if (editor.stroke || ghostOf(editor)) editor.redraw();
  },
  lift(cell) {
    const done = editor.stroke;
    editor.stroke = null;
    if (done) {
      if (remember(editor.current, done.before)) editor.changed();
    } else if (cell && editor.tool === 'pick') pick(editor, cell);
    else if (cell) press(editor, cell);
  },
  cancel() {
    if (editor.stroke) editor.current.px.set(editor.stroke.before);
    editor.stroke = null;
    editor.hover = null;
    editor.redraw();
  },
  leave() {
    editor.hover = null;
    editor.redraw();
  },
});
