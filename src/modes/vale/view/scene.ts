/*
 * Shows one run on the screen. `openView` builds the costly parts in steps and returns the view;
 * `prepare` then settles the figures and hands the scene to the graphics card before the first
 * `frame`. Each frame moves first and draws afterwards: the camera follows the hero, the other
 * parts are brought in line with the run, and events and waiting blows are played on top. Changes
 * of quality reach the parts through a subscription, and `dispose` ends that along with all
 * waiting work.
 */
import { Scene, Vector3, type WebGLRenderer } from 'three';
import { EffectsEngine } from '../../../art/combat/engine';
import { HeroEffects, type HeroFxHooks } from '../../../art/combat/hero';
import { type Drawing, readyPrograms } from '../../../art/drawing/programs';
import { handOver, renewShadows } from '../../../art/drawing/room';
import type { HeroPalette } from '../../../core/tables/cosmetics';
import { isBossId, TITAN_BOSSES, TITAN_MOBS } from '../../../game/vale/foes';
import { levelOf } from '../../../game/vale/layout';
import { isActive } from '../../../game/vale/state';
import type { RunEvent, TitanState } from '../../../game/vale/types';
import { getLowGfx, onQualityChange, type QualityRecord, quality, touch } from '../../../settings/gfx';
import { inSlices } from '../../../settings/slices';
import type { SkinOf } from '../worn';
import { Atmosphere } from './atmosphere';
import { preloadBeasts } from './beast';
import { type PagePart, ValeCamera } from './camera';
import { fireFx, playEvents } from './events';
import { landBlows, type WaitingHit } from './hits';
import { type TitanLand, TitanLevel } from './level';
import { TitanLoot } from './loot';
import { AmbientMotes } from './motes';
import { TitanShots } from './shots';
import { type FigurePlace, TitanUnitViews } from './units';
import { disposeTree, sharedSolidMaterial } from './util';
import { TitanTelegraphs } from './warnings';

/** The picture of one run: everything that stands, moves and flashes in it, and the camera that looks at it. */

interface TitanViewOptions {
  readonly land: TitanLand;
  readonly renderer: WebGLRenderer;
  /** Where numbers and words float. */
  readonly layer: HTMLElement;
  readonly pal: HeroPalette | undefined;
  readonly skin: SkinOf;
}

/** Heroes are drawn larger than in the city, and so are their skills. */
const SKILL_SIZE = 1.25;
/** A foe this near to the pointer is meant. */
const PICK_REACH = 40;

/**
 * Both must agree: the quality setting and the renderer's own switch.
 */
const castsShadows = ({ shadows }: QualityRecord, { shadowMap }: WebGLRenderer): boolean =>
  shadows && shadowMap.enabled;

/** Puts a view together, a part at a time. */
export function* openView(run: TitanState, options: TitanViewOptions): Generator<void, TitanView> {
  const level = new TitanLevel(options.land, touch, castsShadows(quality(), options.renderer));
  yield;
  const loot = new TitanLoot();
  yield;
  return new TitanView(run, options, level, loot);
}

/**
 * Shared scratch that `units.pos` fills for `pickFoe`. Its values last only until the next call.
 */
const place: FigurePlace = { x: 0, y: 0, z: 0, top: 0, r: 0, vis: false };

export class TitanView {
  readonly scene = new Scene();
  readonly cam: ValeCamera;
  /** Skills are heard from where the lord's hero stands. */
  private readonly ears = new Vector3();
  readonly units: TitanUnitViews;
  readonly warnings = new TitanTelegraphs();
  /**
   * The number of motes is settled here; `setQuality` doesn't change it later.
   */
  private readonly motes = new AmbientMotes(getLowGfx() ? 0 : touch ? 140 : 260);
  readonly shots = new TitanShots();
  readonly fx: EffectsEngine;
  readonly skfx: HeroEffects;
  /** Blows whose blade is still on its way. */
  readonly waiting: WaitingHit[] = [];
  /** The lord's hero while he casts, -1 otherwise: his own skills are drawn in full. */
  casting = -1;
  time = 0;
  private readonly air: Atmosphere;
  /**
   * Counts the calls of `move`, including the one in `prepare`. The first call and the even ones
   * are treated specially.
   */
  private frames = 0;
  /**
   * The quality last applied. `shadowed` reads it, so it must be set before the constructor asks
   * for shadows.
   */
  private q: QualityRecord = quality();
  private readonly unfollow: () => void;
  /** Ends with the run. */
  private readonly open = new AbortController();

  constructor(
    run: TitanState,
    readonly options: TitanViewOptions,
    readonly level: TitanLevel,
    readonly loot: TitanLoot,
  ) {
    const { renderer, layer, pal, skin } = options;
    const low = getLowGfx();
    // The camera starts on the unit under control, or at the origin if there is none.
    const led = run.units[run.ctl];
    this.cam = new ValeCamera(led?.x ?? 0, led?.z ?? 0);
    this.air = new Atmosphere(this.scene, this.shadowed);
    this.units = new TitanUnitViews(pal, this.q.fieldShadows, this.shadowed, skin);
    // At low quality no beasts are allowed, so none are loaded ahead either.
    if (low) this.units.beastCap = 0;
    else {
      const ahead = levelOf(run).packs.flatMap(({ mobs }) => mobs.map(({ def }) => TITAN_MOBS[def]?.look ?? ''));
      // Looks of the present units and of the packs to come. The set drops repeats, so a pack of
      // ten alike asks for one look.
      preloadBeasts(new Set([...run.units.map(({ look }) => look), ...ahead]));
    }
    this.scene.add(
      this.level.group,
      this.units.group,
      this.warnings.group,
      this.shots.group,
      this.loot.group,
      this.motes.points,
    );
    // Both effect engines need the camera, so they come after it.
    this.fx = new EffectsEngine(this.scene, this.cam.camera, layer);
    this.skfx = new HeroEffects(this.scene, this.cam.camera, this.skillHooks(run), SKILL_SIZE);
    this.skfx.setQuality(this.q, low || this.q.fxScale < 1);
    this.measure();
    addEventListener('resize', this.measure);
    this.unfollow = onQualityChange((q) => this.setQuality(q));
    renderer.shadowMap.needsUpdate = true;
    this.expectTitans(run);
  }

  /** Those who are still to be met, the next one first. */
  private expectTitans(run: TitanState): void {
    // A missing or negative time means not yet met: with [310, -1] and three arenas, the second
    // and third remain.
    const ahead = levelOf(run).arenas.filter((_, i) => (run.stats.bossT[i] ?? -1) < 0);
    const looks = ahead.flatMap(({ boss }) => (isBossId(boss) ? TITAN_BOSSES[boss].look : []));
    const { signal } = this.open;
    // If readying the programs fails, the error is swallowed and the body can still be used. Only
    // when the view has been closed does the abort go on to the caller.
    this.units.expect(looks, (body) => readyPrograms(this.drawing, signal, body).catch(() => signal.throwIfAborted()));
  }

  private get drawing(): Drawing {
    return { R: this.options.renderer, scene: this.scene, camera: this.cam.camera };
  }

  private get shadowed(): boolean {
    return castsShadows(this.q, this.options.renderer);
  }

  private skillHooks(run: TitanState): HeroFxHooks {
    const { cam } = this;
    return {
      shake: (strength) => cam.jolt(strength),
      // Read anew at each call, since `casting` changes during the run.
      follow: () => this.casting,
      allies(x, z, radius) {
        const away = (unit: { x: number; z: number }): number => Math.hypot(unit.x - x, unit.z - z);
        // Units of side 0 within the radius, its rim included. `filter` makes a new array, so
        // sorting it leaves the order of `run.units` alone.
        const friends = run.units.filter((unit) => unit.side === 0 && isActive(unit) && away(unit) <= radius);
        return friends.sort((a, b) => away(a) - away(b));
      },
      warm: (root) => readyPrograms(this.drawing, this.open.signal, root),
    };
  }

  /**
   * An arrow function kept in a field: it holds on to `this`, and `removeEventListener` gets the
   * very function that was added.
   */
  private readonly measure = (): void => this.cam.measure(this.options.renderer.domElement);

  private setQuality(q: QualityRecord): void {
    // Must be read before `q` is replaced, because the getter looks at `this.q`.
    const before = this.shadowed;
    const changed = q.fieldShadows !== this.q.fieldShadows;
    this.q = q;
    this.skfx.setQuality(q, getLowGfx() || q.fxScale < 1);
    // Skill effects take every change, but shadows are set again only if one of the two shadow
    // settings differs.
    if (before === this.shadowed && !changed) return;
    this.air.sun.castShadow = this.shadowed;
    this.level.setShadows(this.shadowed, touch);
    this.units.setShadows(q.fieldShadows, this.shadowed);
  }

  /** Everybody takes his place, and the graphics card gets the scene. No frame comes meanwhile. */
  async prepare(run: TitanState, signal: AbortSignal): Promise<void> {
    // A run that goes on may do so before a titan.
    await this.units.arrived(run);
    await inSlices(this.units.welcome(run), signal);
    // No time passes and alpha is 1, so everything stands where the latest step left it. This
    // counts as the first frame, and the air takes its full value at once instead of easing in.
    this.move(run, 0, 1, []);
    // Comes after the move so that the scene already holds the figures that will be drawn.
    await handOver(this.drawing, signal);
  }

  /** `alpha` is the share of the running step that has passed; `events` what happened since the last frame. */
  frame(run: TitanState, dt: number, alpha: number, events: readonly RunEvent[]): void {
    this.move(run, dt, alpha, events);
    this.draw(run);
  }

  private move(run: TitanState, dt: number, alpha: number, events: readonly RunEvent[]): void {
    this.time += dt;
    this.frames++;
    const { cam, units, level, fx, time } = this;
    // The shake is used up here. Whatever is added later in this move is felt in the next frame.
    cam.jolt(level.shake);
    level.shake = 0;
    const first = this.frames === 1;
    // The camera goes first, because its pitch and centre are passed on to the figures, motes and
    // loot below.
    const hero = cam.follow(run, units, dt);
    units.setPitch(cam.pitch);
    units.sync(run, { dt, time, alpha }, cam.x, cam.z);
    units.setRage(time);
    // Eases towards the hero's surroundings: a frame of 0.02 s covers 4 % of the way, and one of
    // half a second or more all of it.
    this.air.update(hero.x, hero.z, cam.dist, first ? 1 : Math.min(1, 2 * dt));
    level.update(run, dt, time, hero.x, hero.z);
    this.motes.update(dt, time, cam.x, cam.z);
    this.warnings.sync(run, alpha, time, units);
    this.shots.sync(run, alpha);
    this.loot.sync(run, dt, time, alpha, cam.x, cam.z);
    fireFx(this, level.ignited);
    // Emptied in place once the fires have been shown, so that none is lit twice.
    level.ignited.length = 0;
    // The figures have been synced by now, so effects start from their places in this frame.
    playEvents(this, run, events);
    landBlows(this, run, dt);
    fx.update(dt, cam.screen.w, cam.screen.h);
    this.skfx.update(dt, this.ears.set(cam.x, 0, cam.z));
  }

  private draw(run: TitanState): void {
    const { renderer } = this.options;
    const { cam, air } = this;
    air.followSun(run, cam.x, cam.z);
    // On touch devices shadows are renewed every second frame. As `prepare` counts as frame 1, the
    // first frame drawn after it is even and gets them.
    renewShadows(renderer, air.sun, this.shadowed && (!touch || this.frames % 2 === 0));
    renderer.render(this.scene, cam.camera);
  }

  // What controls and signs ask

  /** The camera never turns. */
  yaw(): number {
    return 0;
  }
  zoom(factor: number): void {
    this.cam.zoom(factor);
  }
  leaveRoom(part: PagePart): void {
    this.cam.leaveRoom(part);
  }
  ground(px: number, py: number): { x: number; z: number } | null {
    return this.cam.ground(px, py);
  }
  screen(x: number, y: number, z: number): { x: number; y: number } | null {
    return this.cam.project(x, y, z);
  }

  /** The foe that is drawn under a point of the page, or -1. */
  pickFoe(run: TitanState, px: number, py: number): number {
    // The reach is the score to beat, so a foe at 40 or beyond is never found.
    let best = PICK_REACH;
    let found = -1;
    for (const unit of run.units) {
      // `units.pos` has to run before `place.vis` is read, since it fills `place`. Friends, the
      // dead and figures out of sight are passed over.
      if (unit.side !== 1 || !unit.alive || unit.off || !this.units.pos(unit.id, place) || !place.vis) continue;
      const y = place.y + 0.45 * place.top;
      const middle = this.screen(place.x, y, place.z);
      // A second point, one radius to the side, turns the figure's width into pixels. This works
      // because the camera never turns.
      const edge = this.screen(place.x + place.r, y, place.z);
      if (!middle || !edge) continue;
      // Distance to the outline, not to the middle: 60 pixels away from a foe 25 wide to each side
      // scores 35 and counts, 70 scores 45 and doesn't. Inside the outline it is negative.
      const score = Math.hypot(px - middle.x, py - middle.y) - Math.abs(edge.x - middle.x);
      // On a tie the foe found earlier stays.
      if (score >= best) continue;
      best = score;
      found = unit.id;
    }
    return found;
  }

  dispose(): void {
    // First of all, so that work still waiting on the signal stops before its objects are
    // released.
    this.open.abort();
    removeEventListener('resize', this.measure);
    this.unfollow();
    this.units.dispose();
    this.warnings.dispose();
    this.shots.dispose();
    this.loot.dispose();
    this.skfx.dispose();
    // Has to come before `clear`, which takes the children out of the scene.
    disposeTree(this.scene);
    sharedSolidMaterial().dispose();
    this.air.sun.shadow.dispose();
    this.scene.clear();
    // Takes away the numbers and words that still float.
    this.options.layer.replaceChildren();
    this.options.renderer.shadowMap.needsUpdate = true;
  }
}
