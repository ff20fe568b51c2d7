import { WebGLRenderer } from 'three';
import { SHEET_YAW } from '../../art/models/heroes/poses';
import type { Figure } from '../../art/pictures/figure';
import { askPictures, layer, picturesDrawn } from '../../art/pictures/pictures';
import { esc } from '../../core/esc';
import { heroSex } from '../../core/tables/names';
import type { Hero } from '../../core/types/hero';

/**
 * The figure on a hero's sheet: a picture until the player turns it. Only then the page draws, with a renderer of its own;
 * so it does for heroes at rest on devices that can't draw beside the page.
 */

/** Pixels of a side, twice as many as panels show. */
const SIZE = 192;
const TURN_PER_PIXEL = 0.014;
/** Nobody has turned a hero for so long: the graphics memory goes back to the city. */
const IDLE_MS = 60_000;

// Drawing

let renderer: WebGLRenderer | null | undefined;
let art: typeof import('../../art/pictures/figure') | undefined;
let idle = 0;
/** The one that was drawn last; a sheet shows one hero. */
let drawn: { readonly key: string; readonly figure: Figure } | undefined;

async function loadArt(): Promise<void> {
  art = await import('../../art/pictures/figure');
}

/** Null on devices that can't have a second one. */
function sharedRenderer(): WebGLRenderer | null {
  if (renderer !== undefined) return renderer;
  try {
    renderer = new WebGLRenderer({ antialias: true, alpha: true });
    renderer.setSize(SIZE, SIZE, false);
  } catch {
    renderer = null;
  }
  return renderer;
}

function forget(): void {
  if (drawn) art?.dispose(drawn.figure.scene);
  drawn = undefined;
}

function restLater(): void {
  clearTimeout(idle);
  idle = window.setTimeout(() => {
    forget();
    renderer?.dispose();
    renderer?.forceContextLoss();
    renderer = undefined;
  }, IDLE_MS);
}

/** Keys are class, look and sex. */
function figureOf(key: string): Figure | null {
  if (drawn?.key === key) return drawn.figure;
  forget();
  const figure = art?.makeFigure(...key.split('|')) ?? null;
  if (figure) drawn = { key, figure };
  return figure;
}

/** Draws a figure turned to an angle; false when the device can't. */
function drawFigure(canvas: HTMLCanvasElement, key: string, yaw: number): boolean {
  const pen = canvas.getContext('2d');
  const painter = pen && sharedRenderer();
  const figure = painter && figureOf(key);
  if (!figure) return false;
  figure.turntable.rotation.y = yaw;
  painter.render(figure.scene, figure.camera);
  restLater();
  pen.clearRect(0, 0, SIZE, SIZE);
  pen.drawImage(painter.domElement, 0, 0, SIZE, SIZE);
  return true;
}

// On the sheet

interface FigureState {
  readonly key: string;
  yaw: number;
  /** His picture stands for him, and the canvas over it is empty. */
  still?: boolean;
}

const states = new WeakMap<HTMLCanvasElement, FigureState>();

/** The frame of a hero's figure; `paintFigures` fills it once it is on the page. */
export function figureHtml(hero: Hero, title: string): string {
  if (renderer === null && !picturesDrawn()) return '';
  const key = `${hero.cls}|${hero.skin ?? ''}|${heroSex(hero)}`;
  return `<span class="hqf" title="${title}">${layer(`figure|${key}`)}<canvas width="${SIZE}" height="${SIZE}" data-fig="${esc(key)}"></canvas></span>`;
}

const atRest = ({ yaw }: FigureState): boolean => yaw === SHEET_YAW && picturesDrawn();

function show(canvas: HTMLCanvasElement, state: FigureState): void {
  state.still = atRest(state);
  if (state.still) canvas.getContext('2d')?.clearRect(0, 0, SIZE, SIZE);
  else if (art) drawFigure(canvas, state.key, state.yaw);
  else {
    loadArt().then(
      () => show(canvas, state),
      // He stands as he stood.
      () => {},
    );
  }
  markTurned(canvas, state);
}

const markTurned = (canvas: HTMLCanvasElement, { still }: FigureState): void =>
  void canvas.parentElement?.classList.toggle('turned', !still);

let listening = false;

/** Shows the figures of a panel that are new or somebody else's; a turned one stays as it is. */
export function paintFigures(panel: Element): void {
  for (const canvas of panel.querySelectorAll<HTMLCanvasElement>('.hqf > canvas')) {
    const key = canvas.dataset.fig ?? '';
    const known = states.get(canvas);
    const state = known?.key === key ? known : { key, yaw: SHEET_YAW };
    states.set(canvas, state);
    // The panel around it has been written anew.
    if (state.still === atRest(state)) markTurned(canvas, state);
    else show(canvas, state);
    if (!listening) document.addEventListener('pointerdown', figureDragStart);
    listening = true;
  }
  askPictures(panel);
}

let dragging = false;

/** Sideways the figure turns, up and down the sheet scrolls; a tap turns it back. */
function figureDragStart(event: PointerEvent): void {
  const canvas = event.target;
  if (dragging || event.button !== 0 || !(canvas instanceof HTMLCanvasElement)) return;
  const state = states.get(canvas);
  if (!state || !canvas.parentElement?.classList.contains('hqf')) return;
  const { pointerId, clientX } = event;
  const from = state.yaw;
  let moved = false;
  dragging = true;
  try {
    canvas.setPointerCapture(pointerId);
  } catch {
    // The pointer is gone already; its end will be told to the window.
  }
  const turn = (yaw: number): void => {
    state.yaw = yaw;
    show(canvas, state);
  };
  const move = (next: PointerEvent): void => {
    if (next.pointerId !== pointerId) return;
    const dx = next.clientX - clientX;
    moved ||= Math.abs(dx) > 3;
    if (moved) turn(from + dx * TURN_PER_PIXEL);
  };
  const end = (last: PointerEvent): void => {
    if (last.pointerId !== pointerId) return;
    dragging = false;
    window.removeEventListener('pointermove', move);
    window.removeEventListener('pointerup', end);
    window.removeEventListener('pointercancel', end);
    if (!moved && last.type === 'pointerup') turn(SHEET_YAW);
  };
  window.addEventListener('pointermove', move);
  window.addEventListener('pointerup', end);
  window.addEventListener('pointercancel', end);
}
