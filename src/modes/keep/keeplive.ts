import './keeplive.css';
import { NoToneMapping } from 'three';
import { fitPicture, giveBack, sceneParts } from '../../art/drawing/room';
import { clamp } from '../../core/math';
import { ownFrames } from '../../settings/ownframes';
import { inSlices } from '../../settings/slices';
import { arrive, camStep, focusHome } from './camera';
import { focusZone, meet, restart, secondOf, syncWave, tellEvent } from './fight';
import { stepShudder } from './gates';
import { hudStep } from './hud';
import { listen } from './input';
import { ageNews } from './news';
import { attachPanel, centre, paintPanel } from './panel';
import { listenBar, paintBar, stepReplay } from './replaybar';
import { makeView, SKY } from './stage';
import { type KeepLiveView, type KeepViewOptions, sceneOf } from './view';

/** The war for a Sky Keep takes the screen, and gives everything back when it closes. */

const HUD_EVERY = 0.25;
/** Seconds of battle that the show may differ from the server's clock, and of rest between two corrections. */
const DRIFT = 1.5;
const RESYNC = 2;

let shown: KeepWindow | null = null;

export class KeepWindow {
  readonly view: KeepLiveView;
  /** Done when the keep stands, or when the view was closed before. */
  readonly ready: Promise<void>;
  private readonly off = new AbortController();
  private entered = false;
  private stands = false;

  constructor(cfg: KeepViewOptions) {
    this.view = makeView(cfg);
    this.ready = this.start();
  }

  private async start(): Promise<void> {
    try {
      this.enter();
      await inSlices(raise(this.view), this.off.signal);
      this.begin();
    } catch (error) {
      if (this.view.closed) return;
      this.close();
      throw error;
    }
  }

  private enter(): void {
    const { view } = this;
    const { R, cast, cfg, el } = view;
    const { signal } = this.off;
    document.body.append(el);
    listen(view, () => this.close(), signal);
    listenBar(view, signal);
    addEventListener('resize', () => this.resize(), { signal });
    document.addEventListener('visibilitychange', () => (view.resync ||= !document.hidden), { signal });
    if (cfg.host) {
      this.entered = true;
      cfg.host.enter((dt) => this.frame(dt));
    } else ownFrames(view, (dt) => this.frame(dt));
    R.setClearColor(SKY, 1);
    R.toneMapping = NoToneMapping;
    R.autoClear = true;
    R.shadowMap.enabled = cast;
    this.resize();
    focusHome(view);
    arrive(view);
    camStep(view, 0);
  }

  /** The keep stands: the war is let in. */
  private begin(): void {
    const { view } = this;
    view.cfg.replay?.src.seek(view.vt, true);
    attachPanel(view, this.off.signal);
    this.firstZone();
    paintPanel(view);
    view.el.classList.remove('loading');
    this.stands = true;
  }

  private firstZone(): void {
    const { view } = this;
    const { zone, panel, demo } = view.cfg;
    if (panel && zone !== undefined) {
      view.picked = zone;
      view.panelOn = true;
    }
    const first = zone ?? sceneOf(view)?.zones.find(({ wave }) => wave)?.id;
    // The Hidden Passage has no place on the ground.
    if (first !== undefined && view.world.zones[first]) focusZone(view, first);
    view.auto = !demo && zone === undefined;
  }

  /** A view that fails leaves nothing of itself behind; the host tells the player. */
  private frame(dt: number): void {
    if (!this.stands || this.view.closed || document.hidden) return;
    try {
      step(this.view, dt);
    } catch (error) {
      this.close();
      throw error;
    }
  }

  private resize(): void {
    const { view } = this;
    fitPicture(view, view.cfg.host);
    centre(view);
  }

  close(): void {
    const { view } = this;
    if (view.closed) return;
    view.closed = true;
    if (shown === this) shown = null;
    const { cfg, show, el } = view;
    for (const part of [
      () => this.off.abort(),
      () => cfg.src.dispose?.(),
      () => show.dispose(),
      () => this.entered && cfg.host?.leave(),
      () => el.remove(),
      () => release(view),
      () => cfg.onClose?.(),
    ]) {
      try {
        part();
      } catch (error) {
        console.error('[klv]', error);
      }
    }
  }
}

// Opening

/** Builds the keep, and gives it to the graphics card part by part: all at once would hold up the page. */
function* raise(view: KeepLiveView): Generator<void> {
  const { world, lo, R, scene, camera, cfg } = view;
  yield* world.build(lo);
  const parts = world.root.children;
  const seen = parts.map(({ visible }) => visible);
  for (const part of parts) part.visible = false;
  R.setRenderTarget(null);
  for (const part of parts) {
    yield;
    // Nobody sees it yet: a single point will do.
    R.setScissorTest(true);
    R.setScissor(0, 0, 1, 1);
    part.visible = true;
    R.render(scene, camera);
    part.visible = false;
    R.setScissorTest(false);
  }
  for (const [i, part] of parts.entries()) part.visible = seen[i] ?? true;
  const id = sceneOf(view)?.zones.find(({ wave }) => wave)?.wave;
  const wave = id ? cfg.src.wave(id) : null;
  while (wave && !meet(view, wave)) yield;
}

// A frame

function readClock(view: KeepLiveView, dt: number): void {
  view.time += dt;
  if (view.cfg.replay) stepReplay(view, dt);
  else if (view.cfg.demo) view.vt += 1000 * dt * view.speed;
  else view.vt = view.cfg.now();
}

/** What is live keeps to the server's clock. */
function keepStep(view: KeepLiveView, dt: number): void {
  const { cfg, wave, show } = view;
  view.resyncT -= dt;
  if (cfg.demo || cfg.replay || !wave || !show.active) {
    view.resync = false;
    return;
  }
  const second = secondOf(view, wave);
  const drifted = second > 1 && Math.abs(second - show.clock) > DRIFT && view.resyncT <= 0;
  if (!view.resync && !drifted) return;
  view.resync = false;
  view.resyncT = RESYNC;
  restart(view);
}

/** Until the player looks around himself, the view goes where the fighting is. */
function followWar(view: KeepLiveView): void {
  const zones = sceneOf(view)?.zones ?? [];
  if (zones[view.zone]?.wave) return;
  const running = zones.find(({ wave }) => wave);
  if (running) focusZone(view, running.id);
}

function step(view: KeepLiveView, dt: number): void {
  const { cfg, show, world, camera, tokens, marks, fx, R, scene } = view;
  readClock(view, dt);
  cfg.src.tick?.();
  for (const event of cfg.src.events?.() ?? []) tellEvent(view, event);
  if (view.auto && !show.active) followWar(view);
  syncWave(view);
  keepStep(view, dt);
  const still = cfg.replay !== undefined && (view.held || view.paused || view.drag !== null);
  show.update(still ? 0 : dt);
  stepShudder(view, dt);
  world.update(dt, view.time, camera.position);
  marks?.update(view.time);
  camStep(view, dt);
  tokens.update(view.time, clamp(view.dist / 95, 1, 2.6), view.vt, camera.position);
  fx.update(dt, view.width, view.height);
  ageNews(view, dt);
  view.hudT -= dt;
  if (view.hudT <= 0) {
    view.hudT = HUD_EVERY;
    hudStep(view);
    if (++view.paints % 4 === 0) paintPanel(view);
  }
  paintBar(view);
  if (view.cast) R.shadowMap.needsUpdate = true;
  R.setRenderTarget(null);
  R.render(scene, camera);
}

// Giving back

function release(view: KeepLiveView): void {
  view.world.dispose();
  view.marks?.dispose();
  view.tokens.dispose();
  view.figures.dispose();
  giveBack(sceneParts(view.scene));
  view.sun.shadow.dispose();
  if (view.cfg.host) return;
  view.R.dispose();
  view.R.forceContextLoss();
}

/** Only one is ever open. */
export function openKeepLive(cfg: KeepViewOptions): KeepWindow {
  shown?.close();
  shown = new KeepWindow(cfg);
  return shown;
}
