import type { CityView } from '../../city/city';
import { getAdapt, isSaver } from '../../settings/gfx';
import { openPanels } from '../../windows/window';
import type { GameUi } from '../gameui';
import { overCity } from './onscreen';

const MEASURE_EVERY = 0.5;
/** A window hides the city when it fills this share of the screen. */
const BIG = 0.5;

/** The things that may lie over the city, as bits. */
const MAP = 1;
const WINDOWED = 2;
const MENU = 4;
const LEFT = 8;
const CHAT = 16;

export class Covering {
  /** The city is hidden, and by which of the things above. */
  cover = false;
  coverSet = 0;
  coverT = 0;
  /** For what the left column was last measured; empty when it has to be measured again. */
  fitKey = '';
  /** The same of the top row: its width and parts, then how much is written on them. */
  topParts = '';
  topText = 0;
}

const map = (): Element | null => document.getElementById('world');

function isBig(element: Element | null): boolean {
  const box = element?.getBoundingClientRect();
  return !!box && box.width > 0 && box.width * box.height >= BIG * innerWidth * innerHeight;
}

function openThings(ui: GameUi): number {
  if (ui.view.inputLocked || document.body.classList.contains('cine') || !(getAdapt() || isSaver())) return 0;
  return (
    (map() ? MAP : 0) |
    (openPanels().length ? WINDOWED : 0) |
    (ui.menu.classList.contains('show') ? MENU : 0) |
    (ui.leftOpen ? LEFT : 0) |
    (document.getElementById('chat')?.classList.contains('show') ? CHAT : 0)
  );
}

/** Whether a panel hides the city, which is then drawn more slowly. Without `dt` nothing is measured. */
export function coversCity(ui: GameUi, dt: number): boolean {
  const { covering } = ui;
  if (dt === 0) return covering.cover;
  const open = openThings(ui);
  if (open !== covering.coverSet) {
    const more = (open & ~covering.coverSet) !== 0;
    ui.view.invalidate();
    covering.coverSet = open;
    covering.coverT = 0;
    // The frame in which a window opens is the browser's, which has to lay it out: it is measured in the next one.
    if (more) return (covering.cover = true);
  }
  if (open === 0) {
    covering.coverT = 0;
    return (covering.cover = false);
  }
  covering.coverT -= dt;
  if (covering.coverT > 0) return covering.cover;
  covering.coverT = MEASURE_EVERY;
  return (covering.cover =
    (open & (LEFT | CHAT)) !== 0 ||
    ((open & MAP) !== 0 && isBig(map())) ||
    ((open & WINDOWED) !== 0 && openPanels().some(({ box }) => isBig(box))) ||
    ((open & MENU) !== 0 && isBig(ui.menu.querySelector('.mwin'))));
}

/** Tells the city's labels, and the mark of a fight, where something lies over them. */
export function tellLabels({ onScreen }: GameUi, view: CityView): void {
  const canvas = view.canvas.getBoundingClientRect();
  const k = view.w / (canvas.width || 1);
  const { left: x, top: y } = canvas;
  onScreen.over = overCity(onScreen);
  view.labels.hudBoxes = onScreen.over.map(({ left, top, right, bottom }) => ({
    left: k * (left - x),
    top: k * (top - y),
    right: k * (right - x),
    bottom: k * (bottom - y),
  }));
}

/** The left column of buttons stands in one line as long as nothing below it is in the way. */
export function fitLeftColumn(ui: GameUi): void {
  const column = ui.hud.lc;
  const count = column.childElementCount;
  const key = `${count}|${ui.cache.get(ui.quest)?.length ?? 0}|${ui.root.className}|${ui.selbar.className}`;
  if (key === ui.covering.fitKey) return;
  ui.covering.fitKey = key;
  const first = column.firstElementChild?.getBoundingClientRect();
  if (!first?.height || count < 2) {
    column.classList.remove('lcol');
    return;
  }
  const gap = Number.parseFloat(getComputedStyle(column).rowGap) || 6;
  const bottom = first.top + count * first.height + (count - 1) * gap;
  const own = column.getBoundingClientRect();
  let limit = innerHeight;
  for (const other of [ui.hud.chat, ui.hud.bl, ui.selbar]) {
    const box = other.getBoundingClientRect();
    const overlaps = box.left < own.right && box.right > own.left;
    if (box.height > 0 && box.top > own.top && overlaps) limit = Math.min(limit, box.top);
  }
  column.classList.toggle('lcol', bottom + 8 <= limit);
}

/** What the top row gives up, one after the other, until the treasury has its place. */
const GIVES_WAY = ['short', 'nomood', 'noincome', 'nogems', 'noheroes'] as const;

/** What stands beside each other in it, upright as well. */
const NEIGHBOURS = [
  ['.hxl', '.hmoney'],
  ['.hxm', '.hxic'],
] as const;

/** By how much its parts run over the edge and over each other. */
function topRowExcess(row: HTMLElement): number {
  const end = row.getBoundingClientRect().right - Number.parseFloat(getComputedStyle(row).paddingRight);
  let excess = 0;
  for (const part of row.querySelectorAll('.hxr > *')) {
    excess += Math.max(0, part.getBoundingClientRect().right - end - 1);
  }
  for (const [before, after] of NEIGHBOURS) {
    const next = row.querySelector(after)?.getBoundingClientRect().left;
    if (next) excess += Math.max(0, (row.querySelector(before)?.getBoundingClientRect().right ?? 0) - next);
  }
  return excess;
}

/** The treasury is always seen, whatever else stands in the top row. */
export function fitTopRow({ covering, hud, w }: GameUi): void {
  const row = hud.tl;
  const parts = `${innerWidth}|${w}|${row.querySelectorAll('button').length}`;
  const text = row.textContent?.length ?? 0;
  if (parts === covering.topParts && text === covering.topText) return;
  // A shorter number gives nothing back: the parts would come and go with every coin.
  if (parts !== covering.topParts) row.classList.remove(...GIVES_WAY);
  covering.topParts = parts;
  covering.topText = text;
  let excess = topRowExcess(row);
  for (const step of GIVES_WAY) {
    if (excess === 0) return;
    if (row.classList.contains(step)) continue;
    row.classList.add(step);
    const left = topRowExcess(row);
    // Upright it has two lines, and perhaps only the other one is too long.
    if (left >= excess) row.classList.remove(step);
    else excess = left;
  }
}
