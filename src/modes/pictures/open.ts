/*
 * Runs a room where figures cut from picture sheets walk about an island while a camera circles
 * it. loadResim paints the plain island and returns a function that builds the screen; start sets
 * the loading going without waiting for it and lets frames be drawn once the room is handed over.
 * The sheets are shared out between worker threads, and each troupe joins the scene when it is
 * ready, so code that walks through troupes has to bear empty places. Sheets that finish after the
 * host's signal has aborted free themselves, and close frees those already in place.
 */
import { partOf } from '../../windows/kit/part';
import './pictures.css';
import { DirectionalLight, HemisphereLight, PerspectiveCamera, Scene, Vector2 } from 'three';
import { type Drawing, readyPrograms } from '../../art/drawing/programs';
import { giveBackPainted, handOver, plainPicture, type Room, type RoomHost, sceneParts } from '../../art/drawing/room';
import { ShadowDecals } from '../../art/models/herolook';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { type Random, seededRandom } from '../../core/rand';
import { touch } from '../../settings/gfx';
import { inSlices } from '../../settings/slices';
import { SpriteCrowd } from './crowd';
import type { SheetSpec } from './cutter';
import { HAZE } from './ground';
import { IslandScenery, type PlainIsland, plainIsland } from './island';
import { reportLines, sheetName } from './report';
import { CuttingThread, cutSheets, type WalkAtlas } from './sheetcut';
import { type Steering, steer, zoom } from './steer';
import { populate, stepUnits, unitOf, type Wanderer } from './units';

/** The Picture Section: figures that somebody drew walk about an island of their own. */

const SHEETS = import.meta.glob<string>('../../assets/resim/*.{png,jpg,jpeg,webp,PNG,JPG,JPEG,WEBP}', {
  query: '?url',
  import: 'default',
  eager: true,
});

/** Pixels of a cell, by what the screen can show when the camera is near. */
const CELL = touch ? 160 : clamp(32 * Math.ceil((0.21 * innerHeight * devicePixelRatio) / 32), 160, 256);
const THREADS = 2;
const ANISOTROPY = touch ? 4 : 8;
const TOUCH_PIXELS = 1.25;
const CROWD = 512;
const SPIN = 0.06;
const STEEP = 0.95;
const EYES = 1.6;
const ZOOM = 1.3;

/**
 * The sorted order fixes each sheet's index, and with it the thread that cuts it and its place in
 * troupes.
 */
function sheetSpecs(): SheetSpec[] {
  return Object.keys(SHEETS)
    .sort((a, b) => a.localeCompare(b))
    .map((path) => {
      const id = path.replace(/^.*\//, '').replace(/\.(png|webp|jpe?g)$/i, '');
      const { hop = false, mirror, drop } = unitOf(id);
      // mirror and drop are spread in only when they are set, so otherwise the keys are absent and
      // not undefined.
      return { id, url: SHEETS[path] ?? '', hop, ...(mirror && { mirror }), ...(drop && { drop }) };
    });
}

const MARKUP = (): string => `
  <div class="watch-top">
    <b>${esc(t('rsb.name'))}</b><span class="rsb-tag">${esc(t('rsb.tag'))}</span><span class="rsb-sp"></span>
    <button data-k="spin" class="on">${esc(t('rsb.turn'))}</button>
    <button data-k="in">+</button><button data-k="out">−</button>
    <button data-k="cut">${esc(t('rsb.cut'))}</button>
    <button data-leave>${esc(t('rsb.exit'))}</button>
  </div>
  <div class="rsb-hud">${esc(t('rsb.loading'))}</div>
  <div class="rsb-sheet" hidden></div>`;

/** All figures of one sheet. */
interface Troupe {
  readonly atlas: WalkAtlas;
  readonly crowd: SpriteCrowd;
  readonly units: readonly Wanderer[];
}

/**
 * Steering works on this object directly: it is handed to steer and zoom, and frame reads yaw,
 * pitch and dist afresh each time. Whatever changes the view only has to write those fields.
 */
export class PictureSectionScreen implements Room {
  readonly el = document.createElement('div');
  readonly steering: Steering = { pointers: new Map(), drag: null, pinch: 0 };
  yaw = 0.35;
  pitch = STEEP;
  dist = 30;
  private spin = true;
  private readonly scene = new Scene();
  private readonly camera = new PerspectiveCamera(40, 1, 0.5, 6000);
  private readonly blobs = new ShadowDecals(this.scene, CROWD);
  private readonly mz: IslandScenery;
  /** In the order of the sheets; each comes as soon as it is cut, and its place is empty until then. */
  private readonly troupes: Troupe[] = [];
  /** Milliseconds until the last one was. */
  private cutMs = 0;
  private readonly threads = Array.from({ length: THREADS }, () => new CuttingThread());
  private readonly specs = sheetSpecs();
  /**
   * The renderer belongs to the host and outlives the room. frame may lower its pixel ratio, so
   * the first value is kept here for close to put back.
   */
  private readonly pr0: number;
  private readonly size = new Vector2();
  /** The first picture can come. */
  private ready = false;

  constructor(
    private readonly host: RoomHost,
    plain: PlainIsland,
    private readonly rnd: Random,
  ) {
    const { renderer, signal } = host;
    this.pr0 = renderer.getPixelRatio();
    this.el.id = 'rsb';
    this.el.className = 'watch loading';
    this.el.innerHTML = MARKUP();
    this.el.addEventListener('click', ({ target }) => this.press(target), { signal });
    steer(this, signal);
    const sun = new DirectionalLight('#fff0d8', 2);
    sun.position.set(-30, 54, 36);
    this.scene.add(new HemisphereLight('#dbe8ff', '#5a4a3a', 1.5), sun);
    const sharp = Math.min(ANISOTROPY, renderer.capabilities.getMaxAnisotropy());
    this.mz = new IslandScenery(this.scene, plain, rnd, sharp);
  }

  async start(): Promise<void> {
    const { host } = this;
    host.quiet(true);
    plainPicture(host.renderer, HAZE, false);
    // Not awaited on purpose: the room opens with the plain island, and pictures and figures come
    // later. The catch is needed because nobody else listens to this promise.
    this.load().catch((error: unknown) => console.error('[pictures]', error));
    await handOver(this.drawing, host.signal);
    this.el.classList.remove('loading');
    this.ready = true;
  }

  private get drawing(): Drawing {
    return { R: this.host.renderer, scene: this.scene, camera: this.camera };
  }

  private part(selector: string): HTMLElement {
    return partOf(this.el, selector);
  }

  /**
   * Scenery and sheets load at the same time, but cutMs covers the sheets alone. The threads can
   * end as soon as the last sheet is in, even while scenery is still arriving.
   */
  async load(): Promise<void> {
    const begun = performance.now();
    const scenery = this.mz.load(CELL).then(() => this.paintHud());
    await Promise.all(this.specs.map((spec, i) => this.welcome(spec, i)));
    this.cutMs = performance.now() - begun;
    this.endThreads();
    this.paintHud();
    await scenery;
  }

  /** Cuts a sheet, and lets its figures walk. */
  private async welcome(spec: SheetSpec, i: number): Promise<void> {
    // Sheets take turns on the threads: of five, the first thread gets 0, 2 and 4 and the second 1
    // and 3.
    const atlas = await cutSheets([spec], CELL, this.threads[i % THREADS]?.cut);
    const units = populate(atlas, this.rnd);
    // The crowd has room for at least one figure, even when the atlas yields no units.
    const crowd = new SpriteCrowd(atlas, Math.max(1, units.length), { a2c: true });
    await readyPrograms(this.drawing, undefined, crowd.mesh);
    // The room may have closed during the waits. close goes through troupes only, and this sheet
    // isn't there yet, so it has to free its own crowd and texture.
    if (this.host.signal.aborted) {
      crowd.dispose();
      atlas.tex.dispose();
      return;
    }
    this.scene.add(crowd.mesh);
    // Sheets finish in any order. If the third comes first, troupes has length 3 with two holes;
    // forEach, reduce and flatMap skip holes, while for...of would meet undefined.
    this.troupes[i] = { atlas, crowd, units };
  }

  private endThreads(): void {
    for (const thread of this.threads) thread.end();
  }

  paintHud(): void {
    if (this.host.signal.aborted) return;
    // cutMs stays 0 until all sheets are in place, so the map never runs over holes, which it
    // would keep.
    const cut = this.cutMs > 0 ? { ms: this.cutMs, atlases: this.troupes.map(({ atlas }) => atlas) } : null;
    const units = this.troupes.reduce((sum, one) => sum + one.units.length, 0);
    this.part('.rsb-hud').textContent = reportLines(this.mz.state, cut, units, this.specs.length).join('\n');
  }

  async showSheet(): Promise<void> {
    const sheet = this.part('.rsb-sheet');
    const { troupes, mz } = this;
    // flatMap is used because it leaves out the places of sheets that aren't cut yet; map would
    // pass the holes on to the loop below.
    const all = troupes.flatMap(({ atlas }) => [atlas]);
    if (mz.propAtlas) all.push(mz.propAtlas);
    if (!all.length) return;
    sheet.hidden = !sheet.hidden;
    sheet.replaceChildren();
    if (sheet.hidden) return;
    for (const one of all) {
      const names = document.createElement('div');
      names.className = 'rsb-names';
      const title = (id: string): string => (one === mz.propAtlas ? t('rsb.m.suslar') : sheetName(id));
      names.innerHTML = one.sheets
        .map(({ id, w, h }) => `<span>${esc(title(id))} <small>${w}×${h}</small></span>`)
        .join('');
      const picture = one.preview();
      picture.className = 'rsb-cv';
      sheet.append(names, picture);
      // Each is some megabytes of pixels.
      await new Promise(requestAnimationFrame);
      // During the wait the sheet may have been hidden, or hidden and opened again. In the second
      // case the newer call has removed this picture, so the older one stops here and doesn't add
      // its pictures twice.
      if (sheet.hidden || !picture.isConnected) return;
    }
  }

  setSpin(on: boolean): void {
    this.spin = on;
    this.part('[data-k=spin]').classList.toggle('on', on);
  }

  /**
   * One listener serves the whole room. A click anywhere in the open sheet hides it, and only
   * buttons of the top bar go on to a sound and an action; the leave button has no data-k, so it
   * gets the sound alone here.
   */
  private press(target: EventTarget | null): void {
    if (!(target instanceof Element)) return;
    const sheet = target.closest<HTMLElement>('.rsb-sheet');
    if (sheet) sheet.hidden = true;
    const button = target.closest<HTMLElement>('.watch-top button');
    if (!button) return;
    this.host.sfx('click');
    const { k } = button.dataset;
    if (k === 'spin') this.setSpin(!this.spin);
    else if (k === 'in') zoom(this, 1 / ZOOM);
    else if (k === 'out') zoom(this, ZOOM);
    else if (k === 'cut') void this.showSheet();
  }

  /**
   * Hides the sheet and tells whether it was open, so the caller can see if the step back has been
   * used up.
   */
  back(): boolean {
    const sheet = this.part('.rsb-sheet');
    const shown = !sheet.hidden;
    sheet.hidden = true;
    return shown;
  }

  frame(dt: number): void {
    if (!this.ready) return;
    const { camera, scene, blobs, mz, troupes, pitch, dist, size } = this;
    const { renderer } = this.host;
    // Looked at in every frame, so a ratio that was raised in the meantime comes down again.
    if (touch && renderer.getPixelRatio() > TOUCH_PIXELS) renderer.setPixelRatio(TOUCH_PIXELS);
    renderer.getSize(size);
    if (this.spin) this.yaw += dt * SPIN;
    // The camera sits on a sphere around the island. At pitch 0.95 and dist 30 it is about 17.5
    // out and 24.4 up and looks at the ground, as look is 0. At pitch 0 it is 30 out at a height
    // of 1.6 and looks level across the island.
    const away = Math.cos(pitch) * dist;
    const look = EYES * (1 - Math.min(1, pitch / STEEP));
    camera.position.set(Math.sin(this.yaw) * away, look + Math.sin(pitch) * dist, Math.cos(this.yaw) * away);
    // A height of 0 would otherwise make the aspect infinite or NaN and spoil the projection
    // matrix.
    camera.aspect = size.x / Math.max(1, size.y);
    camera.updateProjectionMatrix();
    camera.lookAt(0, look, 0);
    // Scenery and troupes put their shadows into the same decals, so both must draw between this
    // begin and the end below.
    blobs.begin();
    mz.update(dt, camera, blobs);
    troupes.forEach(({ atlas, crowd, units }) => {
      crowd.begin();
      stepUnits(units, dt, this, this.rnd, atlas, crowd, blobs);
      crowd.end();
    });
    blobs.end(1);
    renderer.render(scene, camera);
  }

  close(): void {
    const { renderer } = this.host;
    if (renderer.getPixelRatio() !== this.pr0) renderer.setPixelRatio(this.pr0);
    // After a finished load the threads have been ended already, so end has to bear a second call.
    this.endThreads();
    this.troupes.forEach(({ atlas, crowd }) => {
      crowd.dispose();
      atlas.tex.dispose();
    });
    this.blobs.dispose();
    this.mz.dispose();
    giveBackPainted(sceneParts(this.scene));
  }
}

/** Paints the island before the room opens, while the city goes on; it is the same at every visit. */
export async function loadResim(): Promise<(host: RoomHost) => Room> {
  // The fixed seed makes the painting repeatable. The room goes on drawing from the same
  // generator, so its numbers continue where the painting stopped.
  const rnd = seededRandom(7);
  const plain = await inSlices(plainIsland(rnd));
  return (host) => new PictureSectionScreen(host, plain, rnd);
}
