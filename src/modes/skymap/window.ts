import { fmtPct, t } from '../../core/i18n';
import { drawnSky, isleAt, isleName } from '../../core/map/isles';
import { lordSeats, pickSkySite, skySiteCheck } from '../../core/map/skysites';
import { clamp } from '../../core/math';
import type { KeepIndex, KeepOverview } from '../../net/records/keep';
import { pageClock } from '../../net/serverclock';
import type { Point } from '../mapkit/gestures';
import { MapWindow, mapButton } from '../mapkit/mapwindow';
import { forgetSkyBase, type SkyBase, skyBaseImage } from './base';
import { canWatchKeep, momentPassed, renderCard } from './card';
import { drawSkyMap } from './draw';
import { BOSS_SPOT, bossRadius, markRadius, VIEW_BOUNDS } from './spots';
import { SkyTiles } from './tiles';
import { KeepTownArt } from './townart';
import { planTowns } from './townplan';

export interface SkyCity {
  readonly x: number;
  readonly y: number;
  readonly name: string;
  readonly tag?: string;
}

/** Health of the boss above the clouds; while he is slain, the local time at which he is back. */
export interface SkyBoss {
  readonly hp: number;
  readonly max: number;
  readonly respawn?: number;
}

/** What a lord who founds his second city must know and may do. */
export interface SkyFounding {
  readonly cost: string;
  readonly costOk: boolean;
  readonly pop: string;
  readonly popOk: boolean;
  /** How many of his heroes could live there. */
  readonly cross: number;
  /** What he must hear before he pays. */
  readonly doubt?: string;
  /** Why he can't found it at all. */
  err(): string | undefined;
  /** He looks at a free site: what he would see there can be made ready. */
  expect?(x: number, y: number): void;
  /** Gives the refusal: other lords may have come first. */
  found(x: number, y: number): Promise<string | undefined>;
}

export interface SkyMapOptions {
  readonly place?: SkyFounding;
  readonly mine?: SkyCity;
  /** That city is another lord's, whom the player visits. */
  readonly visit?: boolean;
  /** Markup above the map. */
  readonly note?: string;
  lordPow?(lord: number): number;
  others?(): Promise<readonly SkyCity[] | null>;
  boss?(): Promise<SkyBoss | null>;
  keeps?(): Promise<KeepOverview | null>;
  onCity?(): void;
  onWorld?(): void;
  onBoss?(): void;
  onKeep?(): void;
  onKeepLive?(keep: KeepIndex, info: KeepOverview): void;
}

type SkySelection =
  | { readonly k: 'city'; readonly c: SkyCity; readonly own: boolean }
  | { readonly k: 'isle' | 'lord'; readonly i: number }
  | { readonly k: 'keep'; readonly i: KeepIndex }
  | { readonly k: 'boss' };

/** What has come to its moment is asked for anew, no more often than this. */
const ASK_MS = 10_000;
/** How far the middle of the view may leave the isles. */
const PAN_MARGIN = 120;
const FIT = 0.96;
const ZOOM = { least: 0.8, most: 10, mine: 2.5, random: 2.2 } as const;
/** Pixels around a marker that still hit it. */
const REACH = 6;

function frameHtml({ place, note, mine, visit, onWorld }: SkyMapOptions): string {
  const buttons = [
    mapButton('in', '+', 'world.zoomIn'),
    mapButton('out', '−', 'world.zoomOut'),
    mine ? (visit ? mapButton('mine', '📍', 'world.card.watching') : mapButton('mine', t('sky.mine'))) : '',
    onWorld && !place ? mapButton('toWorld', t('sky.toWorld'), 'sky.toWorldT') : '',
  ];
  return `<canvas></canvas>
    <div class="wtop panel"><b>${t(place ? 'sky.place.title' : 'sky.title')}</b><button class="mclose" data-w="close" title="✕">✕</button></div>
    ${note && !place ? `<div class="ufk-note panel">${note}</div>` : ''}
    <div class="wzoom">${buttons.join('')}</div>
    <div class="wcard panel"></div>
    <div class="wload muted">${t('sky.loading')} <span></span></div>`;
}

/** The Sky Isles as a map: to look around in, or to choose the site of the second city. */
export class SkyMapWindow extends MapWindow {
  readonly opts: SkyMapOptions;
  /** The scale at which the isles fill the free part of the window; 0 before it has a size. */
  fit = 0;
  readonly idleMs = 80;

  sel: SkySelection | null = null;
  /** The site that a founder looks at, and why it was refused. */
  cand: { readonly x: number; readonly y: number } | null = null;
  errMsg = '';
  /** The server is being asked for it. */
  busy = false;

  /** The first picture is drawn. */
  begun = false;
  base: SkyBase | null = null;
  /** The pictures are whole. */
  painted = false;
  readonly tiles = new SkyTiles(() => {
    this.dirty = true;
  });
  /** The keeps' towns, as soon as they are planned. */
  art: KeepTownArt | null = null;

  others: readonly SkyCity[] = [];
  boss: SkyBoss | null = null;
  keeps: KeepOverview | null = null;
  /** Local time at which that came. */
  keepsAt = 0;
  /** The card counts down to wars and bosses. */
  readonly #tick = setInterval(() => {
    const { keeps, keepsAt } = this;
    const due = keeps && momentPassed(keeps, keepsAt) && pageClock() - this.#askedAt > ASK_MS;
    if (due) this.#load();
    this.render();
  }, 1000);
  #askedAt = 0;

  constructor(opts: SkyMapOptions) {
    super('sky', frameHtml(opts));
    this.opts = opts;
    this.el.classList.add('sky');
    if (opts.place) this.el.classList.add('founding');
    this.start();
    if (opts.mine && !opts.place) this.#showMine(opts.mine);
    this.#loadBase();
    this.#loadTowns();
    this.#load();
  }

  get placing(): boolean {
    return !this.closed && this.opts.place !== undefined;
  }
  get canLeave(): boolean {
    return true;
  }

  // What comes later

  async #loadBase(): Promise<void> {
    const note = this.el.querySelector('.wload');
    this.base = await skyBaseImage((share, sky) => {
      if (note?.lastElementChild) note.lastElementChild.textContent = fmtPct(Math.round(100 * share));
      this.base = sky;
      this.dirty = true;
    });
    this.painted = true;
    note?.remove();
    this.dirty = true;
  }

  async #loadTowns(): Promise<void> {
    await planTowns();
    if (this.closed) return;
    this.art = new KeepTownArt();
    this.dirty = true;
  }

  #load(): void {
    this.#askedAt = pageClock();
    const take = <T>(answer: Promise<T | null> | undefined, keep: (known: T) => void): void => {
      answer?.then((known) => {
        if (known === null || this.closed) return;
        keep(known);
        this.render();
        this.dirty = true;
      });
    };
    const { opts } = this;
    take(opts.others?.(), (others) => {
      this.others = others;
    });
    take(opts.boss?.(), (boss) => {
      this.boss = boss;
    });
    take(opts.keeps?.(), (keeps) => {
      this.keeps = keeps;
      this.keepsAt = pageClock();
    });
  }

  // View

  /** Width of the strip that the card takes from the map on wide windows. */
  get #side(): number {
    const strip = this.card.offsetWidth + 16;
    return this.w - strip > 1.1 * this.h ? strip : 0;
  }

  fitView(): void {
    const { x0, y0, x1, y1 } = VIEW_BOUNDS;
    const side = this.#side;
    const fit = Math.max(0, Math.min((this.w - side) / (x1 - x0), this.h / (y1 - y0)) * FIT);
    if (this.fit > 0) this.scale *= fit / this.fit;
    else if (fit > 0) {
      this.scale = fit;
      this.#centre((x0 + x1) / 2, (y0 + y1) / 2);
    }
    // A hidden window has no size; what it showed before comes back with it.
    if (fit > 0) this.fit = fit;
  }

  /** Puts a point into the middle of what the card leaves free. */
  #centre(x: number, y: number): void {
    this.cx = x - this.#side / 2 / this.scale;
    this.cy = y;
    this.dirty = true;
  }

  clampView(): void {
    const { x0, y0, x1, y1 } = VIEW_BOUNDS;
    this.cx = clamp(this.cx, x0 - PAN_MARGIN, x1 + PAN_MARGIN);
    this.cy = clamp(this.cy, y0 - PAN_MARGIN, y1 + PAN_MARGIN);
    this.dirty = true;
  }

  get middle(): Point {
    return [(this.w + this.#side) / 2, this.h / 2];
  }

  zoomAt([sx, sy]: Point, scale: number): void {
    if (this.fit <= 0) return;
    const [x, y] = this.toMap(sx, sy);
    this.scale = clamp(scale, ZOOM.least * this.fit, ZOOM.most * this.fit);
    this.cx = x - (sx - this.w / 2) / this.scale;
    this.cy = y - (sy - this.h / 2) / this.scale;
    this.clampView();
  }

  moving(): boolean {
    return true;
  }

  draw(): void {
    if (this.fit <= 0) this.resize();
    if (this.fit > 0) drawSkyMap(this, performance.now() / 1000);
  }

  // Taps and buttons

  tap(at: Point): void {
    if (this.opts.place) this.#pick(...this.toMap(...at));
    else this.#select(this.#hit(at));
  }

  #pick(x: number, y: number): void {
    this.cand = { x: Math.round(10 * x) / 10, y: Math.round(10 * y) / 10 };
    this.errMsg = '';
    if (!skySiteCheck(this.cand.x, this.cand.y, this.others)) this.opts.place?.expect?.(this.cand.x, this.cand.y);
    this.render();
    this.dirty = true;
  }

  #select(sel: SkySelection | null): void {
    this.sel = sel;
    this.render();
    this.dirty = true;
  }

  protected override putAway(): boolean {
    if (!this.sel || (this.sel.k === 'city' && this.sel.own)) return false;
    this.#select(null);
    return true;
  }

  #hit([px, py]: Point): SkySelection | null {
    const { mine } = this.opts;
    const away = ({ x, y }: { readonly x: number; readonly y: number }): number => {
      const [sx, sy] = this.toScreen(x, y);
      return Math.hypot(sx - px, sy - py);
    };
    let found: SkySelection | null = null;
    let best = markRadius(this.scale) + REACH;
    const offer = (d: number, sel: SkySelection): void => {
      if (d < best) [found, best] = [sel, d];
    };
    if (mine) offer(away(mine), { k: 'city', c: mine, own: true });
    for (const c of this.others) offer(away(c), { k: 'city', c, own: false });
    lordSeats().forEach((seat, i) => {
      offer(away(seat), { k: 'lord', i });
    });
    // He is larger than any city, and stands before it.
    if (this.boss && away(BOSS_SPOT) < bossRadius(this.scale) + REACH) return { k: 'boss' };
    if (found) return found;
    const { i } = isleAt(...this.toMap(px, py));
    const keep = drawnSky().isles[i]?.keep;
    if (keep !== undefined) return { k: 'keep', i: keep };
    return i < 0 ? null : { k: 'isle', i };
  }

  #showMine(mine: SkyCity): void {
    this.scale = Math.max(this.scale, ZOOM.mine * this.fit);
    this.#centre(mine.x, mine.y);
    this.#select({ k: 'city', c: mine, own: true });
  }

  #random(): void {
    const site = pickSkySite(this.others, Math.random);
    if (!site) return;
    this.scale = Math.max(this.scale, ZOOM.random * this.fit);
    this.#centre(site.x, site.y);
    this.clampView();
    this.#pick(site.x, site.y);
  }

  #askFounding(): void {
    const { cand } = this;
    const { place } = this.opts;
    if (!cand || !place || this.busy) return;
    const isle = drawnSky().isles[isleAt(cand.x, cand.y).i];
    this.ask({
      act: 'here',
      text:
        (place.doubt ? `<p class="warn">${place.doubt}</p>` : '') +
        t('sky.place.ask', { isle: `<b>${isle ? isleName(isle.id) : ''}</b>`, cost: `💰 ${place.cost}` }),
      yes: t('sky.place.yes'),
      firm: true,
      run: () => void this.#found(cand, place),
    });
  }

  async #found(cand: { readonly x: number; readonly y: number }, place: SkyFounding): Promise<void> {
    this.busy = true;
    this.render();
    const refusal = await place.found(cand.x, cand.y);
    this.busy = false;
    if (!refusal) return this.close();
    this.errMsg = refusal;
    this.render();
    // Somebody else may have settled there meanwhile.
    this.#load();
  }

  press(action: string): void {
    const { opts, sel, keeps } = this;
    const leave = (step: (() => void) | undefined): void => {
      this.close();
      step?.();
    };
    if (action === 'mine' && opts.mine) this.#showMine(opts.mine);
    else if (action === 'random') this.#random();
    else if (action === 'here') this.#askFounding();
    else if (action === 'toCity') leave(() => opts.onCity?.());
    else if (action === 'toWorld') leave(() => opts.onWorld?.());
    else if (action === 'toBoss') leave(() => opts.onBoss?.());
    else if (action === 'toKeep') leave(() => opts.onKeep?.());
    else if (action === 'toKeepLive' && sel?.k === 'keep' && keeps && canWatchKeep(this)) {
      leave(() => opts.onKeepLive?.(sel.i, keeps));
    }
  }

  render(): void {
    renderCard(this);
  }

  override close(): void {
    if (this.closed) return;
    super.close();
    clearInterval(this.#tick);
    forgetSkyBase();
    this.art?.dispose();
  }
}
