import { PerspectiveCamera, Vector3 } from 'three';
import { clamp, DEGREE } from '../../../core/math';
import { isBossId, TITAN_BOSSES } from '../../../game/vale/foes';
import { currentLevel } from '../../../game/vale/layout';
import { arenaEncounter, unitById } from '../../../game/vale/state';
import type { TitanState, Unit } from '../../../game/vale/types';
import { readSetting, writeSetting } from '../../../settings/store';
import type { FigurePlace, TitanUnitViews } from './units';

/** The camera that follows the lord's hero. It always looks toward -z, so that up on the screen is one way for all. */

const CAM_DIST = 20;
const FIGHT_DIST = { least: 30, most: 42 } as const;
/** What a hero takes up in the picture, to each side and upward. */
const HERO_ROOM = { aside: 1.5, top: 3 } as const;
const ZOOM = { least: 0.5, most: 1.7, key: 'vd_ax_zoom' } as const;

function storedZoom(): number {
  const zoom = Number.parseFloat(readSetting(ZOOM.key) ?? '');
  return zoom >= ZOOM.least && zoom <= ZOOM.most ? zoom : 1;
}

/** From farther away it looks down more steeply. */
const pitchOfZoom = (zoom: number): number =>
  DEGREE * (zoom < 1 ? 40 + (15 * (zoom - ZOOM.least)) / (1 - ZOOM.least) : 55 + (7 * (zoom - 1)) / (ZOOM.most - 1));

const place = (): FigurePlace => ({ x: 0, y: 0, z: 0, top: 0, r: 0, vis: false });
const hero = place();
const other = place();
const spot = new Vector3();

/** A part of the page, in its pixels. */
export interface PagePart {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** Somebody who has to be in the picture. */
interface Held {
  readonly x: number;
  readonly z: number;
  readonly top: number;
  readonly aside: number;
}

export class ValeCamera {
  readonly camera = new PerspectiveCamera(50, 1, 0.5, 400);
  /** Where the canvas lies on the page. */
  readonly screen = { left: 0, top: 0, w: 1, h: 1 };
  /** What it looks at on the ground. */
  x: number;
  z: number;
  dist = CAM_DIST;
  pitch: number;
  shake = 0;
  private look = 1;
  private wanted = storedZoom();
  private zoomed = this.wanted;
  private started = false;
  private readonly goal = { x: 0, z: 0, dist: CAM_DIST, look: 1 };
  /** The part of the picture that a fight has for itself, from -1 to 1, up and to the right. */
  private free = { left: -1, right: 1, low: -1, high: 1 };

  constructor(x: number, z: number) {
    this.x = x;
    this.z = z;
    this.pitch = pitchOfZoom(this.zoomed);
  }

  measure(canvas: HTMLCanvasElement): void {
    const { left, top, width, height } = canvas.getBoundingClientRect();
    Object.assign(this.screen, { left, top, w: Math.max(1, width), h: Math.max(1, height) });
    this.camera.aspect = this.screen.w / this.screen.h;
    this.camera.updateProjectionMatrix();
  }

  /** Fights are kept inside a part of the page. */
  leaveRoom({ left, top, right, bottom }: PagePart): void {
    const { screen } = this;
    const across = (px: number): number => (2 * (px - screen.left)) / screen.w - 1;
    const up = (py: number): number => 1 - (2 * (py - screen.top)) / screen.h;
    this.free = { left: across(left), right: across(right), low: up(bottom), high: up(top) };
  }

  zoom(factor: number): void {
    this.wanted = clamp(this.wanted * factor, ZOOM.least, ZOOM.most);
    writeSetting(ZOOM.key, this.wanted.toFixed(3));
  }

  jolt(strength: number): void {
    this.shake = Math.max(this.shake, strength);
  }

  /** Moves on; gives where the lord's hero is drawn. */
  follow(run: TitanState, units: TitanUnitViews, dt: number): FigurePlace {
    const led = run.units[run.ctl];
    if (led && !units.pos(led.id, hero)) Object.assign(hero, { x: led.x, z: led.z });
    const titan = this.frame(run, units);
    const { goal, screen } = this;
    const aspect = screen.w / screen.h;
    if (aspect < 1) goal.dist *= 1 + 0.5 * (1 - aspect);
    this.zoomed += (this.wanted - this.zoomed) * (this.started ? Math.min(1, 10 * dt) : 1);
    goal.dist *= this.zoomed;
    this.pitch = pitchOfZoom(this.zoomed);
    if (titan) this.hold([{ x: hero.x, z: hero.z, ...HERO_ROOM }, titan]);
    const zooming = Math.abs(this.zoomed - this.wanted) > 0.01;
    const ease = (rate: number): number => (this.started ? Math.min(1, rate * dt) : 1);
    this.x += (goal.x - this.x) * ease(6);
    this.z += (goal.z - this.z) * ease(6);
    this.dist += (goal.dist - this.dist) * ease(zooming ? 10 : 2);
    this.look += (goal.look - this.look) * ease(2);
    this.started = true;
    this.stand(dt);
    return hero;
  }

  /** Chooses what has to be in the picture; answers the titan who must not leave it. */
  private frame(run: TitanState, units: TitanUnitViews): Held | undefined {
    const { goal } = this;
    Object.assign(goal, { x: hero.x, z: hero.z, dist: CAM_DIST, look: 1 });
    const arena = currentLevel().arenas[run.seal];
    if (!arena) return undefined;
    const boss = sealedBoss(run);
    if (!boss || !units.pos(boss.id, other)) {
      goal.x += 0.3 * (arena.x - hero.x);
      goal.z += 0.3 * (arena.z - hero.z);
      goal.dist = FIGHT_DIST.least;
      return undefined;
    }
    const titan = { x: other.x, z: other.z, top: other.top, aside: other.r };
    goal.x += 0.4 * (other.x - hero.x);
    goal.z += 0.4 * (other.z - hero.z);
    goal.look = Math.min(6, 0.2 * other.top);
    let spread = Math.hypot(other.x - goal.x, other.z - goal.z);
    for (let slot = 0; slot < 4; slot++) {
      const unit = run.units[slot];
      if (!unit?.alive || !units.pos(unit.id, other)) continue;
      spread = Math.max(spread, Math.hypot(other.x - goal.x, other.z - goal.z));
    }
    const def = boss.foe?.def ?? '';
    const size = isBossId(def) ? TITAN_BOSSES[def].scale : 0;
    goal.dist = clamp(18 + 0.9 * spread + 0.5 * size, FIGHT_DIST.least, FIGHT_DIST.most);
    // Nobody follows him into the air or under the ground.
    return boss.off ? undefined : titan;
  }

  /** Shifts the goal no more than needed, and steps back where that isn't enough, until all of them have room. */
  private hold(all: readonly Held[]): void {
    const { camera, free, goal, pitch } = this;
    const [sin, cos] = [Math.sin(pitch), Math.cos(pitch)];
    const rise = Math.tan((camera.fov * DEGREE) / 2);
    const reach = rise * camera.aspect;
    // Along the camera's own axes each edge of the free part is a plane; all must stand on its inner side.
    let [left, low, right, high] = [1e9, 1e9, -1e9, -1e9];
    for (const { x, z, top, aside } of all) {
      // From the ground before him to the top of his head.
      for (const [y, at] of [
        [0, z + aside],
        [top, z],
      ] as const) {
        const ahead = -y * sin - at * cos;
        const up = y * cos - at * sin;
        left = Math.min(left, x - aside - free.left * reach * ahead);
        right = Math.max(right, x + aside - free.right * reach * ahead);
        low = Math.min(low, up - free.low * rise * ahead);
        high = Math.max(high, up - free.high * rise * ahead);
      }
    }
    const ahead = Math.min(
      -goal.look * sin - goal.z * cos - goal.dist,
      (left - right) / ((free.right - free.left) * reach),
      (low - high) / ((free.high - free.low) * rise),
    );
    const up = clamp(goal.look * cos - goal.z * sin, high + free.high * rise * ahead, low + free.low * rise * ahead);
    goal.x = clamp(goal.x, right + free.right * reach * ahead, left + free.left * reach * ahead);
    goal.dist = (up * cos - ahead * sin - goal.look) / sin;
    goal.z = -up * sin - ahead * cos - goal.dist * cos;
  }

  private stand(dt: number): void {
    const { camera, x, z, dist, look, pitch } = this;
    const p = this.shake * this.shake;
    const jitter = (far: number): number => (2 * Math.random() - 1) * far * p;
    const [ox, oy, oz] = [jitter(0.8), jitter(0.6), jitter(0.8)];
    this.shake *= Math.exp(-5 * dt);
    if (this.shake < 0.01) this.shake = 0;
    camera.position.set(x + ox, look + dist * Math.sin(pitch) + oy, z + dist * Math.cos(pitch) + oz);
    camera.lookAt(x + ox / 2, look, z + oz / 2);
    camera.updateMatrixWorld();
  }

  /** The point of the ground under a point of the page. */
  ground(px: number, py: number): { x: number; z: number } | null {
    const { left, top, w, h } = this.screen;
    const from = this.camera.position;
    spot.set((2 * (px - left)) / w - 1, 1 - (2 * (py - top)) / h, 0.5).unproject(this.camera);
    const down = from.y - spot.y;
    if (down <= 0) return null;
    const k = from.y / down;
    return { x: from.x + (spot.x - from.x) * k, z: from.z + (spot.z - from.z) * k };
  }

  /** Where a point of the world stands on the page; nothing when it lies behind the camera. */
  project(x: number, y: number, z: number): { x: number; y: number } | null {
    spot.set(x, y, z).applyMatrix4(this.camera.matrixWorldInverse);
    if (spot.z >= 0) return null;
    spot.applyMatrix4(this.camera.projectionMatrix);
    const { left, top, w, h } = this.screen;
    return { x: left + ((spot.x + 1) / 2) * w, y: top + ((1 - spot.y) / 2) * h };
  }
}

/** The living titan of the arena that is closed. */
function sealedBoss(run: TitanState): Unit | undefined {
  for (const id of run.encs[arenaEncounter(run, run.seal)]?.ids ?? []) {
    const unit = unitById(run, id);
    if (unit?.alive && unit.kind === 'boss') return unit;
  }
  return undefined;
}
