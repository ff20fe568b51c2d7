import { clamp } from '../../../core/math';
import { partOf } from '../../../windows/kit/part';

/** A piece of the HUD that touches the page only when what it shows has changed. */
export class Sign {
  private readonly last = new Map<string, string | boolean>();

  constructor(readonly el: HTMLElement) {}

  private changed(key: string, value: string | boolean): boolean {
    if (this.last.get(key) === value) return false;
    this.last.set(key, value);
    return true;
  }

  text(value: string): void {
    if (this.changed('text', value)) this.el.textContent = value;
  }

  hint(value: string): void {
    if (this.changed('hint', value)) this.el.title = value;
  }

  is(name: string, on: boolean): void {
    if (this.changed(name, on)) this.el.classList.toggle(name, on);
  }

  /** A bar that is filled by this share. */
  fill(share: number): void {
    const scale = (Math.round(clamp(share, 0, 1) * 200) / 200).toString();
    if (this.changed('fill', scale)) this.el.style.transform = `scaleX(${scale})`;
  }

  /** A share for the style sheet, by the name of its variable. */
  share(name: '--p' | '--r', value: number): void {
    const share = (Math.round(clamp(value, 0, 1) * 100) / 100).toString();
    if (this.changed(name, share)) this.el.style.setProperty(name, share);
  }

  colour(value: string): void {
    if (this.changed('colour', value)) this.el.style.color = value;
  }

  /** Stands at a point of the page, turned by an angle; hides without one. */
  at(point: { readonly x: number; readonly y: number } | null, angle = 0): void {
    if (this.changed('shown', point !== null)) this.el.style.display = point ? '' : 'none';
    if (!point) return;
    const turn = Math.round(angle * 50) / 50;
    const half = (n: number): number => Math.round(2 * n) / 2;
    const place = `translate(${half(point.x)}px, ${half(point.y)}px)${turn === 0 ? '' : ` rotate(${turn}rad)`}`;
    if (this.changed('place', place)) this.el.style.transform = place;
  }

  /** Plays its entrance once more. */
  again(name: string): void {
    this.el.classList.remove(name);
    // Without a look at the page in between the browser would see no change.
    void this.el.offsetWidth;
    this.el.classList.add(name);
    this.last.set(name, true);
  }
}

/** Finds pieces by their class and wraps each once. */
export class Signs {
  private readonly found = new Map<string, Sign>();

  constructor(private readonly root: HTMLElement) {}

  get(selector: string): Sign {
    const known = this.found.get(selector);
    if (known) return known;
    const sign = new Sign(partOf(this.root, selector));
    this.found.set(selector, sign);
    return sign;
  }

  all(selector: string): Sign[] {
    return Array.from(this.root.querySelectorAll<HTMLElement>(selector), (el) => new Sign(el));
  }
}
