import { Fingers } from '../../../art/drawing/fingers';
import type { Pen } from '../../../art/drawing/paint';
import '../../../styles/court.css';
import { askPictures } from '../../../art/pictures/pictures';
import { t } from '../../../core/i18n';
import { COURT_ITEM_SIZE, COURT_SIDE } from '../../../core/tables/courtgrid';
import type { City } from '../../../core/types/city';
import { courtTerrain } from '../../../game/court/court';
import type { CourtPlanMode } from '../../../game/court/courtgen';
import type { CourtKind } from '../../../game/court/siege/types';
import type { CourtFind, CourtInfo } from '../../../net/records/court';
import { cxApplyLayout } from '../../../windows/kit/kit';
import { morphHtml } from '../../../windows/kit/morph';
import { onPress } from '../../../windows/press';
import { windowStack } from '../../../windows/proto';
import { entered, leftBehind, placeIn } from '../../../windows/stepback';
import { putOnTop } from '../../../windows/window';
import { act, type DesignerTab, refreshInfo } from './actions';
import { type BoardView, fitTo, spanOf, wholeBoard, zoomTo } from './board';
import { drawCourt, drawLoupe, seenFromOutside } from './draw';
import { drawSiege } from './drawsiege';
import * as gestures from './gestures';
import type { CourtEditor, CourtGhost, DesignerHost, GridSpot } from './host';
import { panelHtml } from './panel';
import { CourtPlan } from './plan';
import { area3d, close3d, open3d, relook, sync3d } from './solid';
import { fullTrial, stopTrial, type Trial } from './trial';

/** The one window of the Stone Court: its stone, its layout, its army, and the sieges of others. */

const MESSAGE_MS = 4000;
const TICK_MS = 1000;
const LEAST_SIDE = 160;
/** Its place among the windows. */
const LAYER = 36;
/** Where a 3D view is looked at beyond the ground. */
const NOWHERE: GridSpot = { x: -COURT_SIDE, z: -COURT_SIDE, fx: -COURT_SIDE, fz: -COURT_SIDE };

interface Message {
  readonly text: string;
  readonly kind: 'ok' | 'err';
  readonly until: number;
}

export class CourtDesigner {
  readonly el = document.createElement('div');
  readonly map: HTMLElement;
  readonly canvas: HTMLCanvasElement;
  readonly #box: HTMLElement;
  readonly #head: HTMLElement;
  readonly #side: HTMLElement;
  readonly #note: HTMLElement;
  readonly #pen: Pen | null;
  #timer: ReturnType<typeof setInterval> | undefined;
  #html = '';
  /** A finger is on a button: the clock changes none of them before it leaves. */
  #pressed = false;
  /** The tab, and the rival, that were last shown. */
  #page = '';
  #flash: Message | null = null;

  readonly plan: CourtPlan;
  tab: DesignerTab = 'stone';
  /** The button that waits for its second press. */
  armed = '';
  planMode: CourtPlanMode = 'flat';
  /** The ranges of all towers are shown. */
  rings = false;

  // What the server has told
  info: CourtInfo | null = null;
  /** When it was asked for. */
  infoAt = Number.NEGATIVE_INFINITY;
  /** At the last look somebody besieged the stone. */
  #besieged = false;
  found: CourtFind | null = null;
  /** What the server has named as the price of the next search, which it reckons by an older save. */
  due = 0;
  /** A rival is being looked for. */
  busy = false;

  // The drawing board
  readonly view: BoardView = wholeBoard();
  readonly fingers = new Fingers();
  gesture: gestures.Gesture | null = null;
  ghost: (CourtGhost & { readonly why: string | undefined }) | null = null;
  /** The player has chosen the flat plan. */
  flat = false;
  d3: CourtEditor | null = null;
  d3Key = '';
  /** The look of the stone for which it was raised. */
  d3Look = 0;
  /** Ends the 3D view that is still being raised. */
  raising: AbortController | null = null;

  trial: Trial | null = null;
  raf = 0;

  constructor(readonly host: DesignerHost) {
    this.plan = new CourtPlan(() => this.city);
    this.plan.takeUp();
    this.el.id = 'kkwin';
    this.el.tabIndex = -1;
    this.el.dataset['window'] = 'kkwin';
    this.el.innerHTML = `<div class="box panel kkbox"><div class="kkhead"></div><div class="kkmap"><canvas></canvas><div class="kkeye"></div><div class="kkzoom">${gestures.viewButtonsHtml()}</div></div><div class="box kkside"></div><p class="kknote"></p></div>`;
    const part = <E extends HTMLElement>(name: string): E => this.el.querySelector<E>(name) as E;
    this.#box = part('.kkbox');
    this.map = part('.kkmap');
    this.canvas = part('canvas');
    this.#head = part('.kkhead');
    this.#side = part('.kkside');
    this.#note = part('.kknote');
    this.#pen = this.canvas.getContext('2d');
    cxApplyLayout(this.el, this.#side, true);
    document.body.append(this.el);
    this.#listen();
  }

  #listen(): void {
    let outside = false;
    this.el.addEventListener('pointerdown', ({ target }) => {
      outside = target === this.el;
    });
    placeIn(this.el, () => this);
    this.el.addEventListener('click', ({ target }) => {
      if (outside && target === this.el) this.leave();
    });
    const press = (action: string, value: string): void => {
      // The other hand presses it: it may take away what this one holds on the board.
      gestures.drop(this);
      act(this, action, value);
    };
    for (const part of [this.#head, this.#side]) {
      onPress(part, 'k', press);
      part.addEventListener('pointerdown', () => {
        this.#pressed = true;
      });
    }
    for (const end of ['pointerup', 'pointercancel']) {
      addEventListener(end, () => {
        this.#pressed = false;
      });
    }
    this.#side.addEventListener('change', ({ target }) => {
      if (target instanceof HTMLSelectElement) act(this, 'mode', target.value);
    });
    this.map.addEventListener('click', ({ target }) => {
      const id = (target as Element).closest<HTMLElement>('[data-z]')?.dataset['z'];
      if (id) gestures.pressView(this, id);
    });
    for (const board of [this.canvas, this.map.querySelector<HTMLElement>('.kkeye')]) {
      board?.addEventListener('pointerdown', (event) => gestures.down(this, event));
      board?.addEventListener('pointermove', (event) => gestures.move(this, event));
      board?.addEventListener('pointerup', (event) => gestures.up(this, event));
      board?.addEventListener('pointercancel', (event) => gestures.cancel(this, event));
      board?.addEventListener('pointerleave', () => gestures.leave(this));
      board?.addEventListener('wheel', (event) => gestures.wheel(this, event), { passive: false });
      board?.addEventListener('contextmenu', (event) => event.preventDefault());
    }
    // The browser has just laid out the page: the board is drawn after that.
    const fit = (): void => void (this.isOpen && this.fit());
    new ResizeObserver(() => setTimeout(fit)).observe(this.map);
  }

  get city(): City | null {
    return this.host.root.realm ?? null;
  }

  get isOpen(): boolean {
    return this.el.classList.contains('show');
  }

  /** The board shows the court that is being laid out, and nothing else goes on there. */
  get editable(): boolean {
    return !this.trial && !this.scouted;
  }

  /** The rival whose court is on the board. */
  get scouted(): CourtFind | null {
    return this.tab === 'attack' ? this.found : null;
  }

  /** The item that has left its place in the player's hand, -1 for none. */
  get lifted(): number {
    return this.gesture?.k === 'drag' && this.gesture.moved ? this.gesture.i : -1;
  }

  kindOf(kind: string): CourtKind {
    return (Object.hasOwn(COURT_ITEM_SIZE, kind) ? kind : 'wall') as CourtKind;
  }

  // Window

  readonly name = 'court';

  open(tab?: DesignerTab): void {
    if (tab) this.tab = tab;
    const { isOpen } = this;
    entered(this);
    this.el.classList.add('show');
    putOnTop(this);
    document.addEventListener('keydown', this.#key);
    clearInterval(this.#timer);
    this.#timer = setInterval(() => this.#pressed || this.render(), TICK_MS);
    refreshInfo(this);
    this.#html = '';
    this.render();
    this.fitView();
    // The board of a window that has just opened is fitted as soon as it has its size.
    if (isOpen) this.fit();
    // The page finds its styles now and its places with the next frame: both at once take longer than a frame may.
    void getComputedStyle(this.el).opacity;
    // The page lays itself out for that, which takes as long as all else here.
    setTimeout(() => this.el.focus({ preventScroll: true }));
  }

  close(): void {
    if (!this.isOpen) return;
    this.el.classList.remove('show');
    document.removeEventListener('keydown', this.#key);
    clearInterval(this.#timer);
    this.letGo();
    close3d(this);
    stopTrial(this);
    // The old court is the one that will be besieged.
    if (this.plan.draft) this.host.toast(t('kk.ui.draftKept'));
  }

  /** He closes it himself. */
  leave(): void {
    this.close();
    leftBehind(this);
  }

  back(): void {
    this.leave();
  }

  readonly #key = (event: KeyboardEvent): void => {
    // A question about gems lies above.
    if ([...windowStack].some(({ z, key }) => z > LAYER && key())) return;
    event.stopPropagation();
    if (event.key === 'Escape') this.leave();
    if (!(event.ctrlKey || event.metaKey) || event.key !== 'z') return;
    gestures.drop(this);
    act(this, 'undo', '');
  };

  /** Where an attack or a replay comes back to. */
  openAttack(): void {
    this.found = null;
    this.tab = 'attack';
    refreshInfo(this, true);
    this.open();
  }

  fullTrial(): void {
    fullTrial(this);
  }

  readonly say = (text: string, kind: Message['kind'] = 'ok'): void => {
    this.#flash = text ? { text, kind, until: performance.now() + MESSAGE_MS } : null;
    this.render();
  };

  /** Whoever goes on has read the last message: it would speak of the wrong step. */
  hush(): void {
    this.#flash = null;
  }

  render(): void {
    if (!this.isOpen) return;
    this.plan.keep();
    const { court } = this.plan;
    const besieged = court?.lk !== undefined;
    // How it has ended stands in the list at once.
    if (this.#besieged && !besieged) refreshInfo(this, true);
    this.#besieged = besieged;
    const solid = this.host.views.edit3d !== undefined && !this.flat;
    this.el.classList.toggle('kkwed', court !== null && this.host.views.edit3d !== undefined);
    // Who has no court yet is shown one, or told of it where there is no 3D.
    this.#box.classList.toggle('kkfirst', !court && solid);
    this.#box.classList.toggle('kknone', !court && !solid);
    this.#box.classList.toggle('kkflat', court !== null && !solid);
    if (!court) this.letGo();
    relook(this);
    void open3d(this);
    this.#label3d();
    this.#tell();
    const [head, body] = panelHtml(this);
    if (head + body === this.#html) return;
    this.#html = head + body;
    // Another page is read from its top.
    const page = `${this.tab} ${this.scouted?.id ?? ''}`;
    const scrollTop = page === this.#page ? this.#side.scrollTop : 0;
    morphHtml(this.#head, head);
    morphHtml(this.#side, body);
    if (this.#page) this.#side.scrollTop = scrollTop;
    this.#page = page;
    askPictures(this.#side);
  }

  #label3d(): void {
    const button = this.map.querySelector<HTMLElement>('[data-z="d3"]');
    const label = t(this.d3 ? 'kk.d3.to2' : 'kk.d3.to3');
    if (!button || button.textContent === label) return;
    button.textContent = label;
    button.title = t(this.d3 ? 'kk.d3.tip2' : 'kk.d3.tip3');
  }

  /** The last message, or why the thing in the player's hand can't stand where he holds it. */
  #tell(): void {
    if (this.#flash && performance.now() > this.#flash.until) this.#flash = null;
    const why = this.ghost?.why;
    const { text, kind } = why ? { text: why, kind: 'err' } : (this.#flash ?? { text: '', kind: '' });
    this.#note.className = text ? `kknote show ${kind}` : 'kknote';
    if (text && this.#note.textContent !== text) this.#note.textContent = text;
  }

  // Board

  /** Whatever was under way with the pointer is over. */
  letGo(): void {
    this.gesture = null;
    this.ghost = null;
  }

  toggle3d(): void {
    this.flat = this.d3 !== null;
    if (this.flat) close3d(this);
    else void open3d(this);
  }

  /** Gives the canvas the size that there is. */
  fit(): void {
    if (this.d3) {
      area3d(this, this.d3);
      return;
    }
    const { clientWidth, clientHeight } = this.map;
    const side = Math.max(LEAST_SIDE, Math.floor(Math.min(clientWidth, clientHeight)));
    const pixels = Math.round(side * Math.min(2, devicePixelRatio || 1));
    this.canvas.style.width = this.canvas.style.height = `${side}px`;
    if (this.canvas.width !== pixels) this.canvas.width = this.canvas.height = pixels;
    this.draw();
  }

  fitView(): void {
    const layout = this.scouted?.def.layout ?? this.plan.layout;
    if (layout) fitTo(this.view, layout);
    if (!this.d3) return;
    sync3d(this, this.d3);
    this.d3.home();
  }

  flatCell(clientX: number, clientY: number): GridSpot {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    const span = spanOf(this.view);
    const fx = this.view.x + ((clientX - left) / width) * span;
    const fz = this.view.z + ((clientY - top) / height) * span;
    return { x: Math.floor(fx), z: Math.floor(fz), fx, fz };
  }

  /** What lies under a point of the page; in 3D and with `pick` a structure that stands there comes first. */
  cell(clientX: number, clientY: number, pick: boolean): GridSpot {
    if (!this.d3) return this.flatCell(clientX, clientY);
    return (pick && this.d3.cell(clientX, clientY, true)) || this.d3.cell(clientX, clientY, false) || NOWHERE;
  }

  zoomAt(zoom: number, clientX: number, clientY: number): void {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    const { fx, fz } = this.flatCell(clientX, clientY);
    zoomTo(this.view, zoom, fx, fz, (clientX - left) / width, (clientY - top) / height);
    this.draw();
  }

  draw(): void {
    if (!this.isOpen) return;
    this.#tell();
    if (this.d3) {
      sync3d(this, this.d3);
      return;
    }
    const pen = this.#pen;
    if (!pen) return;
    const px = this.canvas.width / spanOf(this.view);
    pen.setTransform(1, 0, 0, 1, 0, 0);
    pen.clearRect(0, 0, this.canvas.width, this.canvas.height);
    const { court, layout } = this.plan;
    if (!court || !layout) return;
    pen.translate(-this.view.x * px, -this.view.z * px);
    if (this.trial) {
      drawSiege(pen, this.trial.st, px, this.trial.fx, true);
      return;
    }
    const rival = this.scouted;
    if (rival) {
      drawCourt(pen, seenFromOutside(rival.def.layout), courtTerrain(rival.def.terr), px, { rings: this.rings });
      return;
    }
    const { sel, gsel, tool } = this.plan;
    drawCourt(pen, layout, courtTerrain(court.terr), px, {
      sel,
      rings: this.rings,
      ghost: this.ghost,
      hide: this.lifted,
      secs: true,
      names: court.g.map((_, i) => String(i + 1)),
      ...(tool === 'guard' && { gsel }),
    });
    this.#magnify(pen);
  }
  /** A finger hides what it does. */
  #magnify(pen: Pen): void {
    const finger = this.fingers.first;
    const kind = this.gesture?.k;
    if (!finger?.touch || (kind !== 'aim' && kind !== 'wall' && !(kind === 'drag' && this.lifted >= 0))) return;
    const { left, top, width } = this.canvas.getBoundingClientRect();
    const scale = this.canvas.width / width;
    drawLoupe(pen, (finger.x - left) * scale, (finger.y - top) * scale);
  }
}
