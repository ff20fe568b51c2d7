import type { Vector3 } from 'three';
import { MathUtils, PerspectiveCamera, Plane, Raycaster, Vector3 as Vector, Vector2 } from 'three';
import { clamp, ease, lerp, TAU } from '../../core/math';
import { COURT_MIDDLE, COURT_SIDE, isTrap } from '../../core/tables/courtgrid';
import type { CourtBuilding, CourtState, CourtUnit } from '../../game/court/siege/types';

/** The eye over a court: it circles a point of the ground, flies from view to view, and tells what lies under a finger. */

const rad = MathUtils.degToRad;

interface Look {
  x: number;
  z: number;
  /** Times the distance from which the whole court is seen. */
  zoom: number;
  yaw: number;
  pitch: number;
}

/** Cells of the grid; the middle of a cell ends in .5. */
export interface GridPoint {
  readonly x: number;
  readonly z: number;
}

interface ScreenBox {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

const COURT_FOV = 42;
const PITCH = { min: rad(16), max: rad(82) } as const;
const ZOOM = { min: 0.11, max: 1.35 } as const;
const REACH = COURT_MIDDLE + 2;
const GROUND = 0.2;
/** In place of the unit that is followed: most of those who attack. */
const FIGHT = -2;
const NEAREST_FIGHT = 0.15;
/** Cells that are seen around those who fight. */
const FIGHT_ROOM = 3.5;
/** It looks between each of them and the middle of what he strikes, at most so many cells before him. */
const AHEAD = 2;
/** The eye sinks so low behind those who attack that the court stands whole before them, if nothing stands between. */
const LOW = rad(26);
/** Cells to both sides in which structures hide a fight from a low eye, and how many of them keep it up. */
const HIDING = { aside: 4, most: 4 } as const;
const HOME: Readonly<Look> = { x: 0, z: 1, zoom: 1, yaw: 0, pitch: rad(50) };
const SURVEY_FROM: Readonly<Look> = { x: 12, z: -12, zoom: 1.6, yaw: rad(140), pitch: rad(28) };
const SURVEY_TO: Readonly<Look> = { x: 0, z: 0, zoom: 0.68, yaw: 0, pitch: rad(34) };
/** Shares of the way to another part of the page, a second. */
const GLIDE = 6;
/** A tap beside a structure means it when it isn't farther than this. */
const NEAR = 1.2;
/** Room that a label needs, in pixels. */
const LABEL = { w: 24, h: 22 } as const;
const PROBE = { from: 2.2, to: 0.25, by: 0.3, rim: 0.08 } as const;

/** Cells around a hero in which others are watched with him, and by how many more another group draws the eye away. */
const TOGETHER = 7;
const MORE = 2;

const together = (a: GridPoint, b: GridPoint): boolean => Math.hypot(a.x - b.x, a.z - b.z) <= TOGETHER;
const outside = (p: number, from: number, size: number): number => Math.max(from - p, 0, p - from - size);

export class CourtCamera {
  readonly camera = new PerspectiveCamera(COURT_FOV, 1, 0.5, 420);
  /** Where it goes, and what is shown meanwhile. */
  cam: Look = { ...HOME };
  cur: Look = { ...HOME };
  fly: { t: number; readonly dur: number; readonly from: Look } | null = null;
  /** It turns by itself. */
  orbit = false;
  /** The unit that it stays with, `FIGHT`, or -1. */
  follow = -1;
  shake = 0;
  /** Attackers who are watched in a fight, and the one in the midst of those who are seen. */
  private readonly afield: CourtUnit[] = [];
  private core: CourtUnit | undefined;
  /** The canvas on the page. */
  rect = { left: 0, top: 0, w: 1, h: 1 };
  /** The part of the page in whose middle the court is shown, and the one to which it glides. */
  area: ScreenBox | null = null;
  private goal: ScreenBox | null = null;
  private readonly ray = new Raycaster();
  private readonly plane = new Plane(new Vector(0, 1, 0), -GROUND);
  private readonly at = new Vector();
  private readonly px = new Vector2();

  constructor(private readonly canvas: HTMLCanvasElement) {
    this.resize();
  }

  private flyTo(from: Look, to: Look, dur: number): void {
    this.cam = to;
    this.fly = { t: 0, dur, from: { ...from } };
  }

  /** Whoever touches the view takes it as it stands. */
  private grab(): void {
    if (this.follow === FIGHT) this.follow = -1;
    if (this.fly) this.cam = { ...this.cur };
    this.fly = null;
    this.orbit = false;
  }

  scout(dur: number): void {
    this.flyTo(SURVEY_FROM, { ...SURVEY_TO }, dur);
    this.orbit = true;
  }

  skipFly(): void {
    this.fly = null;
  }

  planView(): void {
    if (this.orbit) this.home(0.9);
  }

  home(dur = 0.7): void {
    this.lookAt(COURT_MIDDLE, COURT_MIDDLE, HOME.zoom, dur, true);
  }

  /** `straight` also turns it back to where it looked at first. */
  lookAt(x: number, z: number, zoom: number, dur = 0.8, straight = false): void {
    this.grab();
    this.follow = -1;
    const { yaw, pitch } = this.cam;
    // No wall may hide what it goes to.
    const turn = straight
      ? { yaw: Math.round(yaw / TAU) * TAU, pitch: HOME.pitch }
      : { yaw, pitch: Math.max(pitch, HOME.pitch) };
    this.flyTo(this.cam, { ...turn, x: x - COURT_MIDDLE, z: z - COURT_MIDDLE + 1, zoom }, dur);
  }

  /** Stays with those who attack, until somebody takes the view. */
  followFight(): void {
    this.follow = FIGHT;
  }

  followU(unit: number): void {
    this.grab();
    this.follow = unit;
    const { cam } = this;
    if (cam.pitch >= HOME.pitch) return;
    // He may go where walls would hide him from a low eye: it rises without going farther away.
    const zoom = (cam.zoom * this.whole(cam.pitch)) / this.whole(HOME.pitch);
    this.flyTo(cam, { ...cam, pitch: HOME.pitch, zoom }, 0.8);
  }

  yawBy(angle: number): void {
    this.grab();
    this.cam.yaw += angle;
  }

  rotate(dx: number, dy: number): void {
    this.grab();
    this.cam.yaw -= 0.0065 * dx;
    this.cam.pitch = clamp(this.cam.pitch + 0.0045 * dy, PITCH.min, PITCH.max);
  }

  pan(dx: number, dy: number): void {
    this.grab();
    this.follow = -1;
    const { cam } = this;
    const k = (this.dist() / Math.max(200, this.rect.h)) * 1.1;
    const f = (dy * k) / Math.sin(cam.pitch);
    const sin = Math.sin(cam.yaw);
    const cos = Math.cos(cam.yaw);
    cam.x = clamp(cam.x - dx * k * cos - f * sin, -REACH, REACH);
    cam.z = clamp(cam.z + dx * k * sin - f * cos, -REACH, REACH);
  }

  zoomBy(factor: number): void {
    this.grab();
    this.cam.zoom = clamp(this.cam.zoom * factor, ZOOM.min, ZOOM.max);
  }

  /** From how far the whole court is seen. */
  private whole(pitch: number): number {
    const { area, camera } = this;
    const aspect = area ? area.w / Math.max(1, area.h) : camera.aspect;
    const n = Math.tan(rad(COURT_FOV / 2));
    const r = COURT_MIDDLE + 1.5;
    return Math.max((r * Math.sin(pitch)) / n, r / (n * Math.max(0.4, aspect)));
  }

  /** How far it stands from the point that it looks at. */
  dist(look = this.cam): number {
    const { area, rect } = this;
    return this.whole(look.pitch) * look.zoom * (area ? rect.h / Math.max(1, area.h) : 1);
  }

  /** From 0, as it looks at the whole court, to 1, low behind those who attack. */
  get sunk(): number {
    return clamp((HOME.pitch - this.cam.pitch) / (HOME.pitch - LOW), 0, 1);
  }

  /** How well a low eye would see a point of the court, 0 to 1. */
  private openTo(x: number, z: number, structures: readonly CourtBuilding[]): number {
    const sin = Math.sin(this.cam.yaw);
    const cos = Math.cos(this.cam.yaw);
    let between = 0;
    for (const { k, dead, cx, cz } of structures) {
      const dx = cx - x;
      const dz = cz - z;
      if (dead || dx * sin + dz * cos < 1 || Math.abs(dx * cos - dz * sin) > HIDING.aside) continue;
      if (k !== 'moat' && !isTrap(k)) between++;
    }
    return 1 - Math.min(1, between / HIDING.most);
  }

  /** In whose midst the view stands: a chosen hero, else whoever has most others near him. */
  private midst(chosen: number): CourtUnit | undefined {
    const { afield, core } = this;
    let best: CourtUnit | undefined;
    let most = 0;
    for (const one of afield) {
      if (one.i === chosen) return one;
      let n = core && together(one, core) ? MORE : 0;
      for (const other of afield) if (together(one, other)) n++;
      if (n <= most) continue;
      best = one;
      most = n;
    }
    this.core = best;
    return best;
  }

  private fightStep({ u, b, nHero }: CourtState, chosen: number, dt: number): void {
    const { afield, cam } = this;
    afield.length = 0;
    let heroes = false;
    for (const unit of u) {
      const { i, side, dep, out, back } = unit;
      // Engines trail far behind; they are watched once nobody else is left.
      if (side || !dep || out || back || (heroes && i >= nHero)) continue;
      heroes ||= i < nHero;
      afield.push(unit);
    }
    const core = this.midst(chosen);
    if (!core) return;
    let [x0, x1, z0, z1] = [COURT_SIDE, 0, COURT_SIDE, 0];
    let [n, x, z, ux, uz] = [0, 0, 0, 0, 0];
    for (const unit of afield) {
      if (!together(core, unit)) continue;
      const { cx, cz } = b[unit.tb] ?? { cx: unit.x, cz: unit.z };
      n++;
      ux += unit.x;
      uz += unit.z;
      x += unit.x - COURT_MIDDLE + clamp(0.5 * (cx - unit.x), -AHEAD, AHEAD);
      z += unit.z - COURT_MIDDLE + clamp(0.5 * (cz - unit.z), -AHEAD, AHEAD);
      x0 = Math.min(x0, unit.x);
      x1 = Math.max(x1, unit.x);
      z0 = Math.min(z0, unit.z);
      z1 = Math.max(z1, unit.z);
    }
    const pitch = lerp(HOME.pitch, LOW, this.openTo(ux / n, uz / n, b));
    // It sinks without coming nearer.
    const near = this.whole(HOME.pitch) / this.whole(cam.pitch);
    const zoom = near * clamp((Math.max(x1 - x0, z1 - z0) + FIGHT_ROOM) / COURT_SIDE, NEAREST_FIGHT, 1);
    x /= n;
    z /= n;
    // From the whole court, or from another fight, it comes at once; after that it only drifts.
    const far = clamp(Math.max(cam.zoom - zoom, (3 * Math.hypot(x - cam.x, z - cam.z)) / COURT_SIDE), 0, 0.5);
    const k = Math.min(1, (0.9 + 4 * far) * dt);
    cam.x += (x - cam.x) * k;
    cam.z += (z - cam.z) * k;
    cam.zoom += (zoom - cam.zoom) * k;
    cam.pitch += (pitch - cam.pitch) * k;
  }

  private followStep(state: CourtState, chosen: number, dt: number): void {
    const { u } = state;
    if (this.follow === FIGHT && !this.fly) this.fightStep(state, chosen, dt);
    if (this.follow < 0) return;
    const unit = u[this.follow];
    if (!unit?.dep || unit.out) {
      this.follow = -1;
      return;
    }
    const k = Math.min(1, 3 * dt);
    this.cam.x += (unit.x - COURT_MIDDLE - this.cam.x) * k;
    this.cam.z += (unit.z - COURT_MIDDLE + 0.6 - this.cam.z) * k;
  }

  /** One frame, before anything is drawn; `chosen` is the unit that the player has selected. */
  camStep(state: CourtState, dt: number, chosen = -1): void {
    this.glide(dt);
    this.followStep(state, chosen, dt);
    const { cam, fly, cur } = this;
    if (this.orbit && !fly) cam.yaw += 0.16 * dt;
    let s = 1;
    if (fly) {
      fly.t += dt;
      const r = Math.min(1, fly.t / fly.dur);
      s = ease(r);
      if (r >= 1) this.fly = null;
    }
    const from = fly?.from ?? cam;
    cur.x = from.x + (cam.x - from.x) * s;
    cur.z = from.z + (cam.z - from.z) * s;
    cur.zoom = from.zoom + (cam.zoom - from.zoom) * s;
    cur.yaw = from.yaw + (cam.yaw - from.yaw) * s;
    cur.pitch = from.pitch + (cam.pitch - from.pitch) * s;
    this.shake = Math.max(0, this.shake - 1.5 * dt);
    const x = cur.x + (Math.random() - 0.5) * this.shake;
    const z = cur.z + (Math.random() - 0.5) * this.shake;
    const d = this.dist(cur);
    const flat = Math.cos(cur.pitch) * d;
    this.camera.position.set(x + Math.sin(cur.yaw) * flat, Math.sin(cur.pitch) * d, z + Math.cos(cur.yaw) * flat);
    this.camera.lookAt(x, 0, z);
    // Fingers and labels ask between this frame and the next.
    this.camera.updateMatrixWorld();
  }

  resize(): void {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    const w = Math.max(1, width);
    const h = Math.max(1, height);
    this.rect = { left, top, w, h };
    const { area, camera } = this;
    camera.aspect = w / h;
    if (area) {
      const dx = w / 2 - (area.x + area.w / 2 - left);
      const dy = h / 2 - (area.y + area.h / 2 - top);
      camera.setViewOffset(w, h, dx, dy, w, h);
    } else camera.clearViewOffset();
    camera.updateProjectionMatrix();
  }

  /** Centres the court in a part of the page. */
  setArea(area: ScreenBox): void {
    this.goal = area;
    if (this.area) return;
    this.area = area;
    this.resize();
  }

  /** Circles a point, in the part of the page that a card at its right or lower end leaves free. */
  beside(x: number, z: number, zoom: number): void {
    const { left, top, w, h } = this.rect;
    this.setArea({ x: left, y: top, w, h });
    this.setArea(w > h ? { x: left, y: top, w: 0.52 * w, h } : { x: left, y: top, w, h: 0.5 * h });
    this.lookAt(x, z, zoom, 2.2);
    this.orbit = true;
  }

  private glide(dt: number): void {
    const { area, goal } = this;
    if (!area || !goal || area === goal) return;
    const k = Math.min(1, GLIDE * dt);
    const near = (from: number, to: number): number => from + (to - from) * k;
    const { x, y, w, h } = goal;
    const there = Math.abs(area.y - y) + Math.abs(area.h - h) + Math.abs(area.x - x) + Math.abs(area.w - w) < 1;
    this.area = there ? goal : { x: near(area.x, x), y: near(area.y, y), w: near(area.w, w), h: near(area.h, h) };
    this.resize();
  }

  /** Where the last ray meets a height. */
  private crossing(height: number): Vector3 | null {
    this.plane.constant = -height;
    return this.ray.ray.intersectPlane(this.plane, this.at);
  }

  /** The ground under a point of the page, or the point at another height; nothing above the horizon. */
  cellAt(px: number, py: number, height = GROUND): GridPoint | null {
    const { left, top, w, h } = this.rect;
    this.ray.setFromCamera(this.px.set(((px - left) / w) * 2 - 1, 1 - ((py - top) / h) * 2), this.camera);
    const hit = this.crossing(height);
    return hit && { x: hit.x + COURT_MIDDLE, z: hit.z + COURT_MIDDLE };
  }

  /**
   * The structure under a point of the page, -1 for none: whatever stands in front by its height, else what is close to
   * the ground point. `topOf` tells how high a structure is drawn.
   */
  pickB(
    { b }: CourtState,
    [px, py]: readonly [number, number],
    topOf: (id: number) => number,
    test: (structure: CourtBuilding) => boolean,
    near = true,
  ): number {
    const ground = this.cellAt(px, py);
    if (!ground) return -1;
    const open = b.filter((one) => !one.dead && test(one));
    for (let t: number = PROBE.from; t > PROBE.to; t -= PROBE.by) {
      const hit = this.crossing(GROUND + t);
      if (!hit) continue;
      const x = hit.x + COURT_MIDDLE;
      const z = hit.z + COURT_MIDDLE;
      const found = open.find(
        (one) =>
          topOf(one.id) >= GROUND + t && outside(x, one.x, one.s) <= PROBE.rim && outside(z, one.z, one.s) <= PROBE.rim,
      );
      if (found) return found.id;
    }
    let best = -1;
    let bestDist = near ? NEAR : 0;
    for (const one of open) {
      const dist = Math.hypot(outside(ground.x, one.x, one.s), outside(ground.z, one.z, one.s));
      if (dist >= bestDist) continue;
      best = one.id;
      bestDist = dist;
    }
    return best;
  }

  /** Puts a label of the layer over a point of the world, unless it would cover one of `others`. */
  place(label: HTMLElement, x: number, y: number, z: number, others: [left: number, top: number][] = []): void {
    const { x: px, y: py, z: depth } = this.at.set(x, y, z).project(this.camera);
    const left = ((px + 1) / 2) * this.rect.w;
    const top = ((1 - py) / 2) * this.rect.h;
    const covers = others.some(([ox, oy]) => Math.abs(ox - left) < LABEL.w && Math.abs(oy - top) < LABEL.h);
    label.hidden = depth > 1 || covers;
    if (label.hidden) return;
    others.push([left, top]);
    label.style.left = `${left}px`;
    label.style.top = `${top}px`;
  }
}
