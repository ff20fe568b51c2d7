import { type Camera, type Object3D, Vector3 } from 'three';
import { FX_BUDGET, fxCount } from './kit';

/** Numbers and words that rise over the city; their elements are used again and again. */

interface FloatingText {
  readonly el: HTMLElement;
  readonly x: number;
  readonly y: number;
  readonly z: number;
  t: number;
  readonly life: number;
  readonly rise: number;
}

const spot = new Vector3();

export class FloatingTexts {
  private floats: FloatingText[] = [];
  private readonly idle: HTMLElement[] = [];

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
    el.style.opacity = '1';
    this.floats.push({ el, x: x + 0.5 * (Math.random() - 0.5), y, z, t: 0, life, rise });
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
    for (const one of this.floats) {
      one.t += dt;
      if (one.t >= one.life) {
        this.rest(one.el);
        over = true;
      } else if (this.place(one, width, height)) seen = true;
    }
    if (over) this.floats = this.floats.filter(({ t, life }) => t < life);
    if (!this.floats.length) this.clearPage();
    return seen;
  }

  /** Those of a great battle would lie in the page for ever, unseen. */
  private clearPage(): void {
    for (const el of this.idle) el.remove();
    this.idle.length = 0;
  }

  private place({ el, x, y, z, t, life, rise }: FloatingText, width: number, height: number): boolean {
    spot.set(x, y + t * rise, z);
    if (this.scene.parent) this.scene.localToWorld(spot);
    spot.project(this.camera);
    if (spot.z > 1) {
      el.style.opacity = '0';
      return false;
    }
    const [px, py] = [((spot.x + 1) / 2) * width, ((1 - spot.y) / 2) * height];
    const p = t / life;
    const scale = p < 0.15 ? 0.6 + 3 * p : 1.05;
    el.style.transform = `translate(${px.toFixed(1)}px,${py.toFixed(1)}px) translate(-50%,-50%) scale(${scale.toFixed(2)})`;
    el.style.opacity = p > 0.7 ? ((1 - p) / 0.3).toFixed(2) : '1';
    return px >= 0 && py >= 0 && px <= width && py <= height;
  }
}
