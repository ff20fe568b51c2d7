import { Vector3 } from 'three';
import { clamp } from '../../core/math';
import type { CityView } from '../city';
import type { Label, LabelState } from '../types';

/** A label hangs at a point of the world; the page is touched only where something changed. */

const spot = new Vector3();

const freshState = (): LabelState => ({
  vis: false,
  nx: 0,
  ny: 0,
  wpx: 0,
  wpy: 0,
  gen: 0,
  px: Number.NaN,
  py: Number.NaN,
  html: '',
  spelt: -1,
  hp: -1,
  sel: false,
  dead: false,
  raid: false,
  lock: false,
  pvp: false,
  tight: false,
  mkw: -1,
});

/** A hidden label in the view's layer; `html` is markup of our own. */
export function makeLabel(view: CityView, classes: string, html = ''): Label {
  const element = document.createElement('div');
  element.className = classes;
  element.innerHTML = html;
  element.style.display = 'none';
  view.labelLayer.append(element);
  return Object.assign(element, { lc: freshState() });
}

/** Writes markup into a label's first child where it is another one than before. */
export function writeLabel(label: Label, html: string): void {
  if (label.lc.html === html) return;
  label.lc.html = html;
  let holder = label.firstElementChild;
  if (!holder) {
    holder = document.createElement('span');
    holder.className = 'nm';
    label.append(holder);
  }
  holder.innerHTML = html;
}

/** Whether its words are to be looked up again: a few times a second will do, while a label keeps up with its thing. */
export function spells({ labels }: CityView, { lc }: Label): boolean {
  if (lc.spelt === labels.spelling) return false;
  lc.spelt = labels.spelling;
  return true;
}

type LabelFlag = 'sel' | 'dead' | 'raid' | 'lock' | 'pvp' | 'tight';

export function flagLabel(label: Label, flag: LabelFlag, on: boolean): void {
  if (label.lc[flag] === on) return;
  label.lc[flag] = on;
  label.classList.toggle(flag === 'lock' ? 'locked' : flag, on);
}

/** Width of a health bar in whole percent. */
export function setHealth(label: Label, bar: HTMLElement | null, share: number): void {
  const percent = Math.round(clamp(share, 0, 1) * 100);
  if (!bar || label.lc.hp === percent) return;
  label.lc.hp = percent;
  bar.style.width = `${percent}%`;
}

/** Where a point of the world stands on the screen; false when it isn't on it. */
export function proj(view: CityView, { lc }: Label, x: number, y: number, z: number): boolean {
  spot.set(x, y, z).project(view.camera);
  lc.nx = spot.x;
  lc.ny = spot.y;
  lc.vis = spot.z < 1 && spot.z > -1 && Math.abs(spot.x) < 1.1 && Math.abs(spot.y) < 1.1;
  lc.wpx = (0.5 + 0.5 * spot.x) * view.w;
  lc.wpy = (0.5 - 0.5 * spot.y) * view.h;
  return lc.vis;
}

/** Writes a label's place into the page when it is another one. */
export function hang(label: Label): void {
  const { lc } = label;
  if (Math.abs(lc.px - lc.wpx) < 0.25 && Math.abs(lc.py - lc.wpy) < 0.25) return;
  lc.px = lc.wpx;
  lc.py = lc.wpy;
  // A browser reads this ten times faster than a chain of transforms.
  label.style.translate = `${lc.wpx.toFixed(1)}px ${lc.wpy.toFixed(1)}px`;
}

/** Shows a projected label until the next pass of the labels. */
export function showLbl(view: CityView, label: Label): void {
  const { labels } = view;
  const { lc } = label;
  if (lc.gen !== labels.labelGen) labels.labelNext.push(label);
  if (lc.gen === 0) label.style.display = '';
  lc.gen = labels.labelGen;
  hang(label);
}

export function unpaint(label: Label): void {
  label.lc.gen = 0;
  label.lc.vis = false;
  label.style.display = 'none';
}

/** Half the width of a short name, and its height; its foot stands at its point. */
const NAME = { w: 46, h: 16 } as const;
/** The sign over an empty plot: it stays beside what speaks of it. */
const SIGN = { w: 18, h: 26 } as const;

/** Whether something of the interface lies over a label of that size. */
export const underHud = (
  { labels: { hudBoxes } }: CityView,
  { wpx, wpy }: LabelState,
  { w, h }: { w: number; h: number } = NAME,
): boolean =>
  hudBoxes.some(({ left, top, right, bottom }) => wpx > left - w && wpx < right + w && wpy > top && wpy < bottom + h);

/** Projects and shows in one step, unless a button lies there. */
export function placeLabel(view: CityView, label: Label, x: number, y: number, z: number): boolean {
  const size = label.classList.contains('empty') ? SIGN : NAME;
  if (!proj(view, label, x, y, z) || underHud(view, label.lc, size)) return false;
  showLbl(view, label);
  return true;
}
