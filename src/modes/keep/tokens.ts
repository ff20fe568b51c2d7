/*
 * Draws the planner's tokens and ships with instanced meshes, so that hundreds of them cost few
 * draw calls. `layout` takes a new scene and replaces the lists; `update` then moves walkers,
 * picks who is near enough for a figure, and writes people and ships into the meshes, or returns
 * early if nothing would look different. squadPlace and squadAt read the positions the last update
 * left, so right after a layout walkers are still at their start. `dispose` ends its use.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  type Camera,
  Color,
  Euler,
  Group,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshLambertMaterial,
  Quaternion,
  SphereGeometry,
  Vector3,
} from 'three';
import { clamp } from '../../core/math';
import { touch as touchDevice } from '../../settings/gfx';
import { figureKey, KeepCrowd, mechKeys, showSlots } from './crowd';
import type { KeepScene } from './records';
import { type LayoutOptions, onWalk, Planner, type Ship, type Token, type Walk } from './tokenplan';
import type { KeepWorld } from './world';

/** Everybody of the war whose fight isn't shown: pawns from afar, figures near the camera, and ships in the air. */

const MAX_TOKENS = 640;
const MAX_SHIPS = 32;
/** Nearer than this a pawn becomes a figure, and stays one a little longer. */
const NEAR = { dist: 125, all: 200, mechs: 64 } as const;
const NEAR_TOUCH = { dist: 100, all: 80, mechs: 24 } as const;
/**
 * Added to the distance for those who are figures already: one that turned at 125 turns back only
 * at 139, so a camera on the border causes no flicker.
 */
const LINGER = 14;
const FIGURE_SCALE = 0.8;
const MECH_PAWN = 1.3;
const HULL_COLOR = 0x7a5232;

export class KeepTokens {
  readonly root = new Group();
  private list: Token[] = [];
  private walks: readonly Walk[] = [];
  private ships: Ship[] = [];
  private readonly egg: InstancedMesh;
  private readonly cap: InstancedMesh;
  private readonly hull: InstancedMesh;
  private readonly bag: InstancedMesh;
  /**
   * Missing in the low setting, where everybody stays a pawn.
   */
  private readonly crowd: KeepCrowd | undefined;
  private readonly near: typeof NEAR | typeof NEAR_TOUCH;
  /**
   * Infinitely far away, so the first camera position counts as a move.
   */
  private readonly seen = new Vector3(Number.POSITIVE_INFINITY, 0, 0);
  private scale = -1;
  /**
   * Asks for a redraw at the next update even if the camera stands still.
   */
  private dirty = true;
  private moves = false;
  /**
   * Scratch objects, reused to spare allocations for each token and frame. Whatever they hold
   * lasts only until the next use.
   */
  private readonly at = new Matrix4();
  private readonly turn = new Quaternion();
  private readonly euler = new Euler();
  private readonly place = new Vector3();
  private readonly size = new Vector3();
  private readonly tone = new Color();

  constructor(
    private readonly world: KeepWorld,
    lo = false,
    touch: boolean = touchDevice,
  ) {
    this.near = touch ? NEAR_TOUCH : NEAR;
    this.egg = this.instanced(pawnBody(lo), MAX_TOKENS);
    this.cap = this.instanced(pawnCap(lo), MAX_TOKENS);
    this.hull = this.instanced(shipHull(), MAX_SHIPS, HULL_COLOR);
    this.bag = this.instanced(shipBag(lo), MAX_SHIPS);
    if (lo) return;
    this.crowd = new KeepCrowd(this.near.all);
    this.root.add(this.crowd.root);
  }

  private instanced(geometry: BufferGeometry, slots: number, color = 0xffffff): InstancedMesh {
    const mesh = new InstancedMesh(geometry, new MeshLambertMaterial({ color }), slots);
    // The instances spread over the whole keep and move, so bounds taken from them once would not
    // hold, and the mesh could vanish while some are in view.
    mesh.frustumCulled = false;
    showSlots(mesh, 0);
    this.root.add(mesh);
    return mesh;
  }

  layout(scene: KeepScene, opts: LayoutOptions): void {
    // The planner lays everything out; lists beyond the meshes' capacity are cut off at the end.
    const plan = new Planner(this.world, scene, opts);
    if (scene.ks) plan.fromState(scene.ks);
    else plan.fromCounts();
    const before = this.list;
    this.list = plan.list.slice(0, MAX_TOKENS);
    this.walks = plan.walks;
    this.ships = plan.ships.slice(0, MAX_SHIPS);
    this.list.forEach((token, i) => {
      const old = before[i];
      // Figures stay figures across a layout if the same kind and colour stands at the same index.
      // Otherwise those in the lingering range would drop to pawns with each new scene.
      token.n = old?.n === true && old.k === token.k && old.c === token.c;
    });
    // Without walks, ships or hopping, a picture changes only with the camera or the scale.
    this.moves = this.walks.length > 0 || this.ships.length > 0 || this.list.some(({ b }) => b >= 0);
    this.dirty = true;
  }

  update(time: number, scale: number, now: number, camera: Vector3): void {
    const still = this.seen.distanceTo(camera) < 1.5 && Math.abs(scale - this.scale) < 0.02;
    if (!this.dirty && !this.moves && still) return;
    // Cleared before drawing, because a figure that isn't loaded sets it again during the draw.
    this.dirty = false;
    this.seen.copy(camera);
    this.scale = scale;
    // Walkers have to be moved before choosing, as the choice goes by their distance.
    for (const token of this.list) {
      const walk = this.walks[token.m];
      if (walk) onWalk(this.world, token, walk, now);
    }
    if (this.crowd) this.choose(camera);
    this.draw(time, scale);
    this.sail(time, scale, now);
  }

  /** Who is near enough for a figure. */
  private choose(camera: Vector3): void {
    const { dist, all, mechs } = this.near;
    const close: Token[] = [];
    for (const token of this.list) {
      token.d = (token.x - camera.x) ** 2 + (token.y - camera.y) ** 2 + (token.z - camera.z) ** 2;
      // Both sides are squared, which spares a root. Those aboard never become figures.
      token.n = !token.off && token.d < (dist + (token.n ? LINGER : 0)) ** 2;
      if (token.n) close.push(token);
    }
    // Turns all but the nearest back into pawns. The list is sorted in place, and only if it is
    // over the limit.
    const keep = (some: Token[], limit: number): void => {
      if (some.length <= limit) return;
      some.sort((a, b) => a.d - b.d);
      for (const token of some.slice(limit)) token.n = false;
    };
    // The overall limit comes first, and the mechs' limit then counts only those who are left.
    // Places it frees are not given to others.
    keep(close, all);
    keep(
      close.filter(({ mk, n }) => mk && n),
      mechs,
    );
  }

  /**
   * Returns the shared matrix, so it must be copied into a mesh before the next call.
   */
  private pose(x: number, y: number, z: number, yaw: number, scale: number): Matrix4 {
    this.turn.setFromEuler(this.euler.set(0, yaw, 0));
    return this.at.compose(this.place.set(x, y, z), this.turn, this.size.setScalar(scale));
  }

  // People

  private draw(time: number, scale: number): void {
    const { crowd, egg, cap } = this;
    let [pawns, caps] = [0, 0];
    crowd?.begin();
    this.list.forEach((token, i) => {
      // A token gets a figure or a pawn, not both: if no figure could be put, it falls through to
      // the pawn.
      if (token.off || (token.n && crowd && this.figure(crowd, token, i, time, scale))) return;
      const { x, y, z, b, c, h, s, mk } = token;
      const size = scale * s * (mk ? MECH_PAWN : 1);
      const hop = b >= 0 ? Math.abs(Math.sin(7 * time + b)) * 0.5 * scale : 0;
      const at = this.pose(x, y + hop, z, 0, size);
      egg.setMatrixAt(pawns, at);
      egg.setColorAt(pawns++, this.tone.set(c));
      // A negative h means no cap. Caps therefore have their own counter and don't share indices
      // with the pawns.
      if (h < 0) return;
      cap.setMatrixAt(caps, at);
      cap.setColorAt(caps++, this.tone.set(h));
    });
    crowd?.end();
    showSlots(egg, pawns);
    showSlots(cap, caps);
  }

  /** False while there is none: a pawn stands there for a frame. */
  private figure(crowd: KeepCrowd, token: Token, i: number, time: number, scale: number): boolean {
    const { x, y, z, b, c, s, k, mk = 0, fx, fz, mv } = token;
    // Turning about y takes the x axis to (cos, -sin) in x and z, so the z part is negated to face
    // along (fx, fz).
    const yaw = Math.atan2(-fz, fx);
    const mech = mechKeys(k, mk);
    if (mech && k !== undefined) {
      // A mech needs both of its parts; with only one loaded it remains a pawn.
      if (!crowd.ready(mech[0]) || !crowd.ready(mech[1])) return this.later();
      const hop =
        b >= 0 ? Math.abs(Math.sin(5 * time + b)) * 0.18 : mv ? Math.abs(Math.sin(4.2 * time + 1.3 * i)) * 0.2 : 0;
      const sway = mv ? 0.07 * Math.sin(4.2 * time + 1.3 * i) : 0;
      // The height comes twice, with the hop for the body and without it as the ground below.
      return crowd.putMech(mech, k, mk, c, x, y + hop, z, yaw + sway, y);
    }
    const warden = s > 1;
    const key = figureKey(k, warden);
    if (!crowd.ready(key)) return this.later();
    const size = scale * FIGURE_SCALE * s;
    // Fighters hop by their phase b. Walkers have none and use their index, so a column doesn't
    // bounce as one.
    const hop =
      b >= 0 ? Math.abs(Math.sin(7 * time + b)) * 0.35 : mv ? Math.abs(Math.sin(9 * time + 1.3 * i)) * 0.12 : 0;
    return crowd.put(key, c, x, y + hop * scale, z, yaw, size, y, !warden);
  }

  private later(): false {
    // Without this a still camera over a still scene would skip the updates, and the pawn would
    // stay after its figure has loaded.
    this.dirty = true;
    return false;
  }

  // Ships

  private sail(time: number, scale: number, now: number): void {
    // Grows more slowly than the scale: 1.35 at 1, and held at 2.2 from about 2.55 on.
    const size = Math.min(2.2, 0.8 + 0.55 * scale);
    this.ships.forEach((ship, i) => {
      const { a, b, t0, t1, ph, yaw, c } = ship;
      // Ships slow down towards the berth: at half the time, `left` is 0.5 and three quarters of
      // the way are done.
      const left = 1 - clamp((now - t0) / (t1 - t0), 0, 1);
      const done = 1 - left * left;
      ship.cx = a[0] + (b[0] - a[0]) * done;
      ship.cy = a[1] + (b[1] - a[1]) * done + 0.35 * Math.sin(1.4 * time + ph);
      ship.cz = a[2] + (b[2] - a[2]) * done;
      // Hull and bag share one matrix, so their shapes are built with the right distance between
      // them.
      const at = this.pose(ship.cx, ship.cy, ship.cz, yaw + 0.04 * Math.sin(0.9 * time + ph), size);
      this.hull.setMatrixAt(i, at);
      this.bag.setMatrixAt(i, at);
      this.bag.setColorAt(i, this.tone.set(c));
    });
    showSlots(this.hull, this.ships.length);
    showSlots(this.bag, this.ships.length);
  }

  /** Puts the point above a squad's head into `at`; false when it isn't on the ground or in the air. */
  squadPlace(squad: number, at: Vector3): boolean {
    const lift = 3 * Math.max(1, this.scale);
    const ship = this.ships.find(({ q }) => q === squad);
    // People ashore come before the ship, so the point moves to the first one who has landed while
    // the ship still lies at its berth.
    const first = this.list.find(({ q, off }) => q === squad && !off);
    if (first) at.set(first.x, first.y + lift, first.z);
    else if (ship) at.set(ship.cx, ship.cy + 2 * lift, ship.cz);
    return first !== undefined || ship !== undefined;
  }

  /** The squad under a point of the picture; none while they are hidden. */
  squadAt(camera: Camera, px: number, py: number, width: number, height: number, radius: number): number | null {
    if (!this.root.visible) return null;
    let found: number | null = null;
    let least = radius;
    const test = (x: number, y: number, z: number, squad: number): void => {
      // Projection gives -1 to 1 on both axes with y upward; the picture's y runs downward, hence
      // 1 - y. A depth above 1 lies outside the view and is skipped.
      const point = this.place.set(x, y, z).project(camera);
      if (point.z > 1) return;
      const away = Math.hypot(((point.x + 1) / 2) * width - px, ((1 - point.y) / 2) * height - py);
      // Starting from `radius`, only something nearer than the best so far counts; on a tie the
      // earlier one wins, people before ships.
      if (away < least) [least, found] = [away, squad];
    };
    const lift = 0.8 * Math.max(1, this.scale);
    // Tokens without a squad, such as guards, can't be picked.
    for (const { x, y, z, q, off } of this.list) if (q !== undefined && !off) test(x, y + lift, z, q);
    for (const { cx, cy, cz, q } of this.ships) test(cx, cy, cz, q);
    return found;
  }

  dispose(): void {
    // Removing meshes from the scene frees nothing on the graphics card; geometry, material and
    // instance data each need their own call.
    for (const mesh of [this.egg, this.cap, this.hull, this.bag]) {
      mesh.geometry.dispose();
      (mesh.material as Material).dispose();
      mesh.dispose();
    }
    this.crowd?.dispose();
    this.root.clear();
  }
}

// Shapes

function reshape(geometry: BufferGeometry, change: (point: Vector3) => void): BufferGeometry {
  // Changes the geometry it is given. `change` must write into its point, and the normals are
  // renewed afterwards because the old ones no longer fit the shape.
  const positions = geometry.getAttribute('position');
  const point = new Vector3();
  for (let i = 0; i < positions.count; i++) {
    change(point.fromBufferAttribute(positions, i));
    positions.setXYZ(i, point.x, point.y, point.z);
  }
  geometry.computeVertexNormals();
  return geometry;
}

/** Stands on the ground, wider at the foot. */
function pawnBody(lo: boolean): BufferGeometry {
  const egg = new SphereGeometry(0.5, lo ? 8 : 10, lo ? 6 : 7);
  return reshape(egg, (point) => {
    // At the foot, y = -0.5 widens by 1.15; at the top, 0.5 narrows to 0.94. The stretch and lift
    // then put the foot at exactly 0 and the top at 1.3.
    const wide = point.y < 0 ? 1 - 0.3 * point.y : 1 - 0.12 * point.y;
    point.set(point.x * wide, 1.3 * point.y + 0.65, point.z * wide);
  });
}

/**
 * The upper half of a flattened ball. Its top is at about 1.38, just above the pawn's 1.3, so it
 * shows.
 */
const pawnCap = (lo: boolean): BufferGeometry =>
  new SphereGeometry(0.36, lo ? 7 : 9, 3, 0, 2 * Math.PI, 0, Math.PI / 2).scale(1, 0.7, 1).translate(0, 1.13, 0);

const shipHull = (): BufferGeometry =>
  reshape(new BoxGeometry(1.5, 0.75, 4.2), (point) => {
    // Only the lower corners move in, which tapers the box to a keel.
    if (point.y < 0) point.set(0.55 * point.x, point.y, 0.55 * point.z);
  });

/**
 * Its underside is at 2.25 - 1.35 = 0.9, which leaves air above the hull's deck at 0.375.
 */
const shipBag = (lo: boolean): BufferGeometry =>
  new SphereGeometry(1, lo ? 9 : 12, lo ? 6 : 8).scale(1.55, 1.35, 3.1).translate(0, 2.25, 0);
