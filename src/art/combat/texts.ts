import { type Camera, type Object3D, Vector3 } from 'three';
import { clamp } from '../../core/math';
import { FX_BUDGET, fxCount } from './kit';

/** Numbers and words that rise over the city; their elements are used again and again. */

interface FloatingText {
  readonly el: HTMLElement;
  /** A number: where there is no room for it, it stays away. */
  readonly minor: boolean;
  // Its size, where it stands, and how far it has moved out of the way of others; all in pixels
  w: number;
  h: number;
  px: number;
  py: number;
  up: number;
  /** How large it is drawn, and how clearly. */
  scale: number;
  shade: number;
  readonly x: number;
  readonly y: number;
  readonly z: number;
  t: number;
  readonly life: number;
  readonly rise: number;
}

const spot = new Vector3();
const NUMBERS: ReadonlySet<string> = new Set(['dmg', 'hurt', 'crit', 'heal']);
/** So often a new text looks for room above those that are in its way. */
const TRIES = 5;
const GAP = 5;

function shade(text: FloatingText, wanted: number): void {
  if (text.shade === wanted) return;
  text.shade = wanted;
  text.el.style.opacity = wanted.toFixed(2);
}

export class FloatingTexts {
  private floats: FloatingText[] = [];
  private readonly idle: HTMLElement[] = [];
  private readonly sizes = new Map<string, Readonly<Pick<FloatingText, 'w' | 'h'>>>();

  constructor(
    private readonly scene: Object3D,
    private readonly camera: Camera,
    private readonly layer: HTMLElement,
  ) {}

  add(
    [x, y, z]: readonly [number, number, number],
    text: string,
    style: string,
    life: number,
    rise: number,
    tint = '',
  ): void {
    while (this.floats.length >= fxCount(FX_BUDGET.floats)) this.dropOldest();
    const el = this.idle.pop() ?? document.createElement('div');
    if (!el.parentElement) this.layer.append(el);
    el.className = `fl ${style}`;
    el.textContent = text;
    el.style.setProperty('--tint', tint);
    // Until the next frame nobody knows where it stands.
    el.style.opacity = '0';
    const place = { x: x + 0.5 * (Math.random() - 0.5), y, z };
    const unmeasured = { w: 0, h: 0, px: 0, py: 0, up: 0, scale: 0, shade: 0 };
    this.floats.push({ el, minor: NUMBERS.has(style), ...unmeasured, ...place, t: 0, life, rise });
  }

  /** The one nearest to its end. */
  private dropOldest(): void {
    let oldest = this.floats[0];
    for (const one of this.floats) if (oldest && one.t / one.life > oldest.t / oldest.life) oldest = one;
    if (!oldest) return;
    this.floats.splice(this.floats.indexOf(oldest), 1);
    this.rest(oldest.el);
  }

  private rest(el: HTMLElement): void {
    el.style.opacity = '0';
    this.idle.push(el);
  }

  fade(style: string): void {
    for (const one of this.floats) if (one.el.classList.contains(style)) one.t = Math.max(one.t, 0.9 * one.life);
  }

  /** True when one of them is on the screen. */
  update(dt: number, width: number, height: number): boolean {
    let seen = false;
    let over = false;
    // All new ones are measured before anything else changes the page.
    for (const one of this.floats) if (one.t === 0) this.measure(one);
    for (const one of this.floats) {
      const isNew = one.t === 0;
      one.t += dt;
      if (one.t >= one.life) {
        this.rest(one.el);
        over = true;
      } else if (this.place(one, width, height, isNew)) seen = true;
    }
    if (over) this.floats = this.floats.filter(({ t, life }) => t < life);
    if (!this.floats.length) this.clearPage();
    return seen;
  }

  /** Asking for a size has the page laid out: texts that differ in their digits alone are measured once. */
  private measure(one: FloatingText): void {
    const { el } = one;
    const kind = `${el.className} ${el.textContent?.replace(/\d/g, '0')}`;
    const size = this.sizes.get(kind) ?? { w: el.offsetWidth + GAP, h: el.offsetHeight };
    this.sizes.set(kind, size);
    Object.assign(one, size);
  }

  /** Those of a great battle would lie in the page for ever, unseen. */
  private clearPage(): void {
    for (const el of this.idle) el.remove();
    this.idle.length = 0;
  }

  /** Moves a new text up until it covers no other; false when there is no room. */
  private findRoom(text: FloatingText): boolean {
    for (let tries = 0; tries < TRIES; tries++) {
      const other = this.floats.find(
        (one) =>
          one !== text &&
          one.t > 0 &&
          Math.abs(one.px - text.px) < (one.w + text.w) / 2 &&
          Math.abs(one.py - text.py) < (one.h + text.h) / 2,
      );
      if (!other) return true;
      const higher = text.py - (other.py - (other.h + text.h) / 2);
      text.up += higher;
      text.py -= higher;
    }
    return false;
  }

  private place(text: FloatingText, width: number, height: number, isNew: boolean): boolean {
    const { el, x, y, z, t, life, rise } = text;
    spot.set(x, y + t * rise, z);
    if (this.scene.parent) this.scene.localToWorld(spot);
    spot.project(this.camera);
    if (spot.z > 1) {
      shade(text, 0);
      return false;
    }
    text.px = ((spot.x + 1) / 2) * width;
    // Words of somebody in the picture stay in it whole.
    const half = text.w / 2;
    if (!text.minor && Math.abs(spot.x) <= 1 && text.w < width) text.px = clamp(text.px, half, width - half);
    text.py = ((1 - spot.y) / 2) * height - text.up;
    if (isNew && !this.findRoom(text) && text.minor) {
      text.t = life;
      el.style.opacity = '0';
      return false;
    }
    const { px, py } = text;
    const p = t / life;
    const scale = p < 0.15 ? 0.6 + 3 * p : 1.05;
    el.style.translate = `${px.toFixed(1)}px ${py.toFixed(1)}px`;
    if (scale !== text.scale) el.style.transform = `translate(-50%,-50%) scale(${scale.toFixed(2)})`;
    text.scale = scale;
    shade(text, p > 0.7 ? (1 - p) / 0.3 : 1);
    return px >= 0 && py >= 0 && px <= width && py <= height;
  }
}
