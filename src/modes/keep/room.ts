import './keep.css';
import { readyPrograms } from '../../art/drawing/programs';
import {
  fitPicture,
  giveBack,
  handOver,
  plainPicture,
  type Room,
  renewShadows,
  sceneParts,
} from '../../art/drawing/room';
import { forgeMech, forgetMechs } from '../../art/figures/mech/statue';
import { CLOUD_HAZE } from '../../city/sky/sky';
import { clamp } from '../../core/math';
import { inSlices } from '../../settings/slices';
import { mixAir } from './air';
import { approach, arrive, camStep, focusHome } from './camera';
import { dressAhead, focusZone, meet, restart, secondOf, syncWave, tellEvent } from './fight';
import { stepShudder } from './gates';
import { hudStep } from './hud';
import { listen } from './input';
import { ageNews } from './news';
import { attachPanel, back, centre, paintPanel } from './panel';
import { listenBar, paintBar, stepReplay } from './replaybar';
import { moveSides } from './sides';
import { stepYard } from './siegeyard';
import { moveSigns } from './signs';
import { makeView } from './stage';
import { stepTriumph } from './triumph';
import { type KeepLiveView, type KeepViewOptions, onPhone, sceneOf } from './view';

/** The war for a Sky Keep, which is watched in place of the city. */

const HUD_EVERY = 0.25;
/** Seconds of battle that the show may differ from the server's clock, and of rest between two corrections. */
const DRIFT = 1.5;
const RESYNC = 2;
/** From so near the towers before the hall would hide who attacks it. */
const HALL_NEAR = 80;
/** From so far beside the fight for an outer court those who wait are seen. */
const AWAY = 34;

export class KeepRoom implements Room {
  readonly view: KeepLiveView;
  readonly el: HTMLElement;
  private stands = false;

  constructor(private readonly cfg: KeepViewOptions) {
    this.view = makeView(cfg);
    this.el = this.view.el;
  }

  async start(): Promise<void> {
    const { view } = this;
    const { signal } = this.cfg.host;
    listen(view);
    listenBar(view, signal);
    document.addEventListener('visibilitychange', () => (view.resync ||= !document.hidden), { signal });
    plainPicture(view.R, CLOUD_HAZE.getHex(), view.cast);
    focusHome(view);
    arrive(view);
    camStep(view, 0);
    const { world, lo } = view;
    await Promise.all([world.paint(lo, signal), inSlices(world.build(lo), signal)]);
    await inSlices(meetWave(view), signal);
    await inSlices(this.begin(), signal);
    await handOver(view, signal);
    view.el.classList.remove('loading');
    // The board takes as long as a picture to be laid out: it is now, and not within the first frame.
    view.el.getBoundingClientRect();
    this.stands = true;
    await readyPrograms(view, signal, dressAhead(view));
  }

  /** The keep stands: the war is let in. */
  private *begin(): Generator<void> {
    const { view } = this;
    view.cfg.replay?.src.seek(view.vt, true);
    yield;
    attachPanel(view, this.cfg.host.signal);
    this.firstZone();
    yield;
    paintPanel(view);
    if (view.fight.zone < 0) {
      // Now it is known what the panel leaves free.
      focusHome(view);
      arrive(view);
    }
    yield;
    live(view, 0);
  }

  private firstZone(): void {
    const { view } = this;
    const { zone, card, panel, demo } = view.cfg;
    if (panel && zone !== undefined) {
      view.beside.picked = zone;
      // Whoever came to watch has the picture to himself on a phone.
      view.beside.on ||= card === true || !onPhone();
    }
    const first = zone ?? sceneOf(view)?.zones.find(({ wave }) => wave)?.id;
    // The Hidden Passage has no place on the ground.
    if (first !== undefined && view.world.zones[first]) {
      focusZone(view, first);
      approach(view);
    }
    view.auto = !demo && zone === undefined;
  }

  frame(dt: number): void {
    if (!this.stands || document.hidden) return;
    live(this.view, dt);
    draw(this.view);
  }

  resize(): void {
    fitPicture(this.view);
    centre(this.view);
  }

  back(): boolean {
    return back(this.view);
  }

  close(): void {
    const { cfg, show, world, marks, tokens, sides, edges, figures, signs, scene, sun } = this.view;
    cfg.src.dispose?.();
    show.dispose();
    world.dispose();
    marks?.dispose();
    tokens.dispose();
    sides.bases.dispose();
    sides.bases.customDepthMaterial?.dispose();
    sides.spots.dispose();
    sides.spots.customDepthMaterial?.dispose();
    sides.standards.dispose();
    sides.livery.dispose();
    edges.dispose();
    figures.dispose();
    forgetMechs();
    giveBack(sceneParts(signs.pin));
    giveBack(sceneParts(scene));
    sun.shadow.dispose();
  }

  left(broken: boolean): void {
    this.cfg.onClose?.(broken);
  }
}

// Opening

/** Those who fight as the view opens come in with the first frame; their machines are built piece by piece. */
function* meetWave(view: KeepLiveView): Generator<void> {
  const id = sceneOf(view)?.zones.find(({ wave }) => wave)?.wave;
  const wave = id ? view.cfg.src.wave(id) : null;
  if (!wave) return;
  const { a, b } = wave.input;
  for (const { cls, mon, mk } of [...a.f, ...b.f]) if (mk && !mon) yield* forgeMech(cls, mk);
  while (!meet(view, wave)) yield;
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
  const { cfg, show } = view;
  const { wave } = view.fight;
  view.resyncT -= dt;
  if (cfg.demo || cfg.replay || !wave || !show.active) {
    view.resync = false;
    return;
  }
  const second = secondOf(view, wave);
  // What has ended isn't cheered twice.
  const drifted = !show.ended && second > 1 && Math.abs(second - show.clock) > DRIFT && view.resyncT <= 0;
  if (!view.resync && !drifted) return;
  view.resync = false;
  view.resyncT = RESYNC;
  restart(view);
}

/** Until the player looks around himself, the view goes where the fighting is. */
function followWar(view: KeepLiveView): void {
  const zones = sceneOf(view)?.zones ?? [];
  if (zones[view.fight.zone]?.wave) return;
  const running = zones.find(({ wave }) => wave);
  if (running) focusZone(view, running.id);
}

function live(view: KeepLiveView, dt: number): void {
  const { cfg, show, world, camera, tokens, marks, fx } = view;
  readClock(view, dt);
  cfg.src.tick?.();
  for (const event of cfg.src.events?.() ?? []) tellEvent(view, event);
  if (view.auto && !show.active) followWar(view);
  syncWave(view);
  keepStep(view, dt);
  const still = cfg.replay !== undefined && (view.replay.held || view.replay.paused || view.replay.drag !== null);
  show.update(still ? 0 : dt);
  stepShudder(view, dt);
  stepTriumph(view, dt);
  world.update(dt, view.time, camera.position);
  world.stairTowers.visible = view.dist > HALL_NEAR || world.zones[view.fight.zone]?.kind !== 'hall';
  marks?.update(view.time);
  camStep(view, dt);
  tokens.update(view.time, clamp(view.dist / 95, 1, 2.6), view.vt, camera.position);
  // Behind an outer court's open gate they would seem to hang in its arch,
  // and within it they would stand among those who fight.
  const away = view.dusk < 0.5 || Math.hypot(view.focus.x - show.ax, view.focus.z - show.az) > AWAY;
  tokens.root.visible = (view.free && away) || !show.active || world.zones[view.fight.zone]?.kind !== 'out';
  fx.update(dt, view.width, view.height);
  mixAir(view);
  stepYard(view, dt);
  moveSides(view, dt);
  moveSigns(view);
  ageNews(view, dt);
  view.hudT -= dt;
  if (view.hudT <= 0) {
    view.hudT = HUD_EVERY;
    hudStep(view);
    if (++view.beside.paints % 4 === 0) paintPanel(view);
  }
  paintBar(view);
}

function draw({ R, scene, camera, sun, dome, air, cast, dusk, edges }: KeepLiveView): void {
  dome.update(camera.position, air);
  renewShadows(R, sun, cast);
  const smooth = dusk > 0.01 && edges.inForce;
  if (smooth) smooth.draw(R, () => R.render(scene, camera));
  else R.render(scene, camera);
}

export const openKeepLive = (cfg: KeepViewOptions): KeepRoom => new KeepRoom(cfg);
