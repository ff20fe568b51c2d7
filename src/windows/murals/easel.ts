import { type Drag, Fingers } from '../../art/drawing/fingers';
import { BORDER, FACE_HEIGHT, FACE_WIDTH, newFaceImage, paintMuralImage } from '../../art/drawing/muralface';
import { clamp } from '../../core/math';
import { MURAL_COLUMNS, MURAL_PALETTE_RGB, MURAL_ROWS } from '../../core/mural';
import type { Cell } from './brush';
import type { MuralFace } from './face';
import { layUnder } from './picture';

/** The large picture of a face, which fingers and mouse paint on, move and bring nearer. */

/** What follows the pointer over the easel. Cells count from the picture's corner; the frame lies around them. */
export interface Hand {
  press(cell: Cell): void;
  move(cell: Cell): void;
  /** Without a cell the pointer was lifted beside the face. */
  lift(cell: Cell | null): void;
  /** The press was the beginning of something else: nothing of it stays. */
  cancel(): void;
  leave(): void;
}

/** What is drawn over the face. */
export interface Overlay {
  readonly grid: boolean;
  readonly mirror: boolean;
  /** Shows what the next press would paint. */
  ghost?(plot: (x: number, y: number, paint: number) => void): void;
}

/** Sizes of a cell on the screen, in CSS pixels. */
const CELL = { least: 2, whole: 8, most: 26 } as const;
const PIXEL_RATIO_MAX = 2;
/** Device pixels of a cell from which on its edges are drawn. */
const GRID_FROM = 4;
const WHEEL = 1.002;

interface Point {
  readonly x: number;
  readonly y: number;
}

export class Easel {
  readonly canvas = document.createElement('canvas');
  readonly #context = this.canvas.getContext('2d');
  readonly #sheet = document.createElement('canvas');
  readonly #image = newFaceImage();
  readonly #fingers = new Fingers();
  /** The press that paints; every other one moves the picture. */
  #painting: number | null = null;
  #last: Cell | null = null;
  #ratio = 1;
  #width = 0;
  #height = 0;
  /** CSS pixels of a cell when the whole face is in sight, and now. */
  #whole: number = CELL.least;
  #size: number = CELL.least;
  /** Where the picture's corner lies on the canvas. */
  #x = 0;
  #y = 0;

  constructor(
    private readonly hand: Hand,
    private readonly redraw: () => void,
  ) {
    const { canvas } = this;
    this.#sheet.width = FACE_WIDTH;
    this.#sheet.height = FACE_HEIGHT;
    canvas.addEventListener('pointerdown', (event) => this.#down(event));
    canvas.addEventListener('pointermove', (event) => this.#move(event));
    canvas.addEventListener('pointerup', (event) => this.#up(event, false));
    canvas.addEventListener('pointercancel', (event) => this.#up(event, true));
    canvas.addEventListener('pointerleave', () => {
      this.#last = null;
      if (this.#painting === null) hand.leave();
    });
    canvas.addEventListener('contextmenu', (event) => event.preventDefault());
    canvas.addEventListener(
      'wheel',
      (event) => {
        event.preventDefault();
        this.zoom(WHEEL ** -event.deltaY, this.#point(event));
      },
      { passive: false },
    );
  }

  // Where things are

  /** Fills its frame; what was in the middle stays there. True when the canvas is blank now and has to be drawn. */
  fit(): boolean {
    const { clientWidth, clientHeight } = this.canvas;
    const ratio = Math.min(PIXEL_RATIO_MAX, devicePixelRatio || 1);
    const same = clientWidth === this.#width && clientHeight === this.#height && ratio === this.#ratio;
    if (same || !clientWidth || !clientHeight) return false;
    const nearer = this.#size / this.#whole;
    const centre = this.#width ? this.#cellAt({ x: this.#width / 2, y: this.#height / 2 }) : null;
    this.#ratio = ratio;
    this.#width = clientWidth;
    this.#height = clientHeight;
    this.canvas.width = Math.round(clientWidth * this.#ratio);
    this.canvas.height = Math.round(clientHeight * this.#ratio);
    this.#whole = this.#sharp(
      clamp(Math.min(clientWidth / FACE_WIDTH, clientHeight / FACE_HEIGHT), CELL.least, CELL.whole),
    );
    this.#size = this.#sharp(Math.min(this.#whole * nearer, CELL.most));
    if (centre) this.#place(centre, { x: clientWidth / 2, y: clientHeight / 2 });
    else this.#place({ x: 0, y: 0 }, { x: 0, y: 0 });
    return true;
  }

  /** Cells of whole device pixels have straight edges. */
  #sharp(size: number): number {
    return Math.max(1, Math.floor(size * this.#ratio + 0.001)) / this.#ratio;
  }

  /** Brings the picture nearer, around a point that stays where it is. */
  zoom(factor: number, around: Point = { x: this.#width / 2, y: this.#height / 2 }): void {
    const cell = this.#cellAt(around);
    this.#size = clamp(this.#size * factor, this.#whole, CELL.most);
    this.#place(cell, around);
    this.redraw();
  }

  /** Puts a spot of the picture under a point of the canvas, as far as the picture's edges allow. */
  #place(cell: Point, at: Point): void {
    const edge = (room: number, picture: number, wanted: number): number =>
      picture <= room ? (room - picture) / 2 : clamp(wanted, room - picture, 0);
    this.#x = edge(this.#width, FACE_WIDTH * this.#size, at.x - cell.x * this.#size);
    this.#y = edge(this.#height, FACE_HEIGHT * this.#size, at.y - cell.y * this.#size);
  }

  /** In cells from the frame's corner, with fractions. */
  #cellAt({ x, y }: Point): Point {
    return { x: (x - this.#x) / this.#size, y: (y - this.#y) / this.#size };
  }

  #point({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): Point {
    const { left, top } = this.canvas.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  #cell(event: MouseEvent): Cell {
    const { x, y } = this.#cellAt(this.#point(event));
    return { x: Math.floor(x) - BORDER, y: Math.floor(y) - BORDER };
  }

  // Pointers

  #down(event: PointerEvent): void {
    event.preventDefault();
    this.canvas.setPointerCapture(event.pointerId);
    this.#fingers.down(event);
    const first = this.#fingers.size === 1;
    // A second finger: the first one wasn't painting after all. Or the page has missed how the last stroke ended.
    if (this.#painting !== null) this.hand.cancel();
    this.#painting = first && event.button === 0 ? event.pointerId : null;
    if (this.#painting === null) return;
    this.#last = this.#cell(event);
    this.hand.press(this.#last);
  }

  #move(event: PointerEvent): void {
    const drag = this.#fingers.move(event);
    if (drag && this.#painting === null) {
      this.#drag(drag);
      return;
    }
    const cell = this.#cell(event);
    if (cell.x === this.#last?.x && cell.y === this.#last.y) return;
    this.#last = cell;
    this.hand.move(cell);
  }

  /** One pointer moves the picture; with two it also comes nearer. */
  #drag({ dx, dy, pinch }: Drag): void {
    this.#place(this.#cellAt({ x: 0, y: 0 }), { x: dx, y: dy });
    if (pinch) this.zoom(pinch.zoom, this.#point({ clientX: pinch.x, clientY: pinch.y }));
    else this.redraw();
  }

  #up(event: PointerEvent, cancelled: boolean): void {
    this.#fingers.up(event);
    if (this.#painting !== event.pointerId) return;
    this.#painting = null;
    const { x, y } = this.#point(event);
    const inside = x >= 0 && y >= 0 && x < this.#width && y < this.#height;
    const cell = this.#cell(event);
    const { x: column, y: row } = cell;
    const onFace = column >= -BORDER && row >= -BORDER && column < MURAL_COLUMNS + BORDER && row < MURAL_ROWS + BORDER;
    this.hand.lift(!cancelled && inside && onFace ? cell : null);
  }

  // Drawing

  draw(face: MuralFace, { grid, mirror, ghost }: Overlay): void {
    const context = this.#context;
    const sheet = this.#sheet.getContext('2d');
    if (!context || !sheet) return;
    const image = layUnder(paintMuralImage(face.px, face.fr, false, this.#image));
    sheet.putImageData(new ImageData(image, FACE_WIDTH), 0, 0);
    const c = this.#size * this.#ratio;
    const [left, top] = [this.#x * this.#ratio, this.#y * this.#ratio];
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, this.canvas.width, this.canvas.height);
    context.imageSmoothingEnabled = false;
    context.drawImage(this.#sheet, left, top, FACE_WIDTH * c, FACE_HEIGHT * c);

    // From here on the face's own corner is the origin.
    context.translate(Math.round(left + BORDER * c), Math.round(top + BORDER * c));
    const [width, height] = [MURAL_COLUMNS * c, MURAL_ROWS * c];
    context.strokeStyle = 'rgb(255 255 255 / 0.55)';
    context.lineWidth = Math.max(1, c / 6);
    context.strokeRect(0, 0, width, height);
    if (grid && c >= GRID_FROM) {
      for (const [step, ink] of [
        [1, 'rgb(0 0 0 / 0.13)'],
        [8, 'rgb(0 0 0 / 0.3)'],
      ] as const) {
        context.fillStyle = ink;
        for (let x = step; x < MURAL_COLUMNS; x += step) context.fillRect(Math.round(x * c), 0, 1, height);
        for (let y = step; y < MURAL_ROWS; y += step) context.fillRect(0, Math.round(y * c), width, 1);
      }
    }
    if (mirror) {
      const line = Math.max(1, c / 4);
      context.fillStyle = 'rgb(124 196 255 / 0.9)';
      context.fillRect((width - line) / 2, -BORDER * c, line, FACE_HEIGHT * c);
    }
    if (!ghost) return;
    context.globalAlpha = 0.65;
    ghost((x, y, paint) => {
      if (x < 0 || y < 0 || x >= MURAL_COLUMNS || y >= MURAL_ROWS) return;
      context.fillStyle = `rgb(${MURAL_PALETTE_RGB[paint]?.join(' ')})`;
      context.fillRect(Math.round(x * c), Math.round(y * c), Math.ceil(c), Math.ceil(c));
    });
    context.globalAlpha = 1;
  }
}
