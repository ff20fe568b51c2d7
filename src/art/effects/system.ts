/*
 * Turns calls such as `burst`, `shoot` or `cast` into records in pools, which are written once and
 * then move by the shared time uniform. Emitters scale lengths by `unit`, add the delay to the
 * clock and hand the result to a pool. A host calls `update` once a frame, which moves the clock,
 * runs due tasks, updates the pools and then reads the camera for the next visibility tests. Work
 * for later goes through the task list, so it slows down with `timeScale`. Scratch vectors are
 * shared by the emitters, so their contents last only for the step that filled them.
 */
import { type Camera, Frustum, Group, Matrix4, type Object3D, Sphere, Vector3 } from 'three';
import { clamp, TAU } from '../../core/math';
import { SKILLS } from './catalogue';
import { Ghosts } from './ghosts';
import { DECAL, type DecalId } from './ids';
import type { EffectUniforms } from './materials';
import {
  anchorGeometry,
  arrowGeometry,
  bombGeometry,
  cardGeometry,
  crystalGeometry,
  daggerGeometry,
  dieGeometry,
  kegGeometry,
  rockGeometry,
} from './models';
import { type Point, UP } from './points';
import {
  DecalPool,
  DomePool,
  type EffectPool,
  ParticlePool,
  ProjectilePool,
  SlashPool,
  sampleRange,
  TrailPool,
} from './pools';
import { CameraShake } from './shake';
import { TaskList } from './tasks';
import type {
  AttachOptions,
  BoltOptions,
  BurstOptions,
  CloneFn,
  ConvergeOptions,
  DecalOptions,
  DomeOptions,
  EffectOptions,
  EffectResult,
  GhostOptions,
  LineOptions,
  ParticlePreset,
  ProjectileKind,
  ShootOptions,
  SlashOptions,
  SoundOptions,
  SoundSink,
  TrailOptions,
  TrailStyle,
} from './types';
import { basis } from './vocab';

/** How many of each can be there at once; the oldest make room. */
const CAPACITY = {
  particles: 24576,
  decals: 1024,
  slashes: 1024,
  trails: 4096,
  arrows: 2048,
  daggers: 1024,
  bombs: 128,
  crystals: 1024,
  rocks: 256,
  dice: 64,
  cards: 128,
  kegs: 64,
  anchors: 16,
  domes: 128,
} as const;

export interface SystemOptions {
  readonly scene: Object3D;
  /** Without one everything counts as seen. */
  readonly camera?: Camera;
  /** World length of one effect unit. */
  readonly unit?: number;
  /** Share of the particles that are drawn. */
  readonly quality?: number;
  /** False: everything counts as seen. */
  readonly cull?: boolean;
  /**
   * Laid over the defaults key by key, so a host names only the pools it wants to resize.
   */
  readonly capacity?: Partial<Record<keyof typeof CAPACITY, number>>;
  readonly cloneFn?: CloneFn;
  readonly audio?: SoundSink;
}

/**
 * One shared default for all option arguments, which saves an object per call. Nothing may write
 * to it.
 */
const NONE = {} as const;
/** Marks that darken or cover the ground; the others add light. */
const COVERING: ReadonlySet<DecalId> = new Set([DECAL.SCORCH, DECAL.SOFT, DECAL.VORTEX, DECAL.CRACK, DECAL.TRAP]);

/**
 * Plays effects on a scene: its pools of elements that move by themselves, a clock with tasks, and whatever effects ask
 * of the camera and the ears. Lengths and speeds are in effect units, times in seconds, positions in the world.
 */
export class VFXSystem {
  readonly scene: Object3D;
  readonly camera: Camera | undefined;
  /**
   * Emitters multiply lengths by this before they reach a pool. The particle pool also gets it
   * directly, because lengths inside a preset aren't scaled here.
   */
  readonly unit: number;
  /**
   * Applied by `n` alone. `burst`, `converge` and `line` emit exactly the count they are given, so
   * a caller has to pass it through `n` first.
   */
  quality: number;
  readonly cull: boolean;
  readonly cloneFn: CloneFn | undefined;
  /** Hosts set it for the length of a cast only. */
  audio: SoundSink | undefined;
  /** Seconds since the start, by the effects' own clock. */
  time = 0;
  /**
   * Applies to the coming `dt` only, so a change never makes the clock jump.
   */
  timeScale = 1;
  /**
   * Every pool receives this same object, so one write in `update` moves them all. Change the
   * value inside it; a new object wouldn't reach them.
   */
  readonly uniforms: EffectUniforms = { uTime: { value: 0 } };
  readonly root = new Group();
  readonly skills = SKILLS;
  readonly particles: ParticlePool;
  readonly decals: DecalPool;
  readonly slashes: SlashPool;
  readonly trails: TrailPool;
  readonly domes: DomePool;
  readonly projectiles: Readonly<Record<ProjectileKind, ProjectilePool>>;
  private readonly pools: readonly EffectPool[];
  private readonly tasks = new TaskList();
  /**
   * Field initialisers run before the constructor's body, so `scene`, `unit` and the other options
   * are still unset when `Ghosts` receives `this`.
   */
  private readonly ghosts = new Ghosts(this);
  private readonly shaking = new CameraShake();

  /**
   * 1 and 0 are the neutral values outside a cast: the gain is multiplied and the priority added.
   */
  private castGain = 1;
  private castPriority = 0;

  /**
   * Holds the view as of the last `look`; `isVisible` doesn't read the camera itself.
   */
  private readonly frustum = new Frustum();
  private readonly matrix = new Matrix4();
  private readonly sphere = new Sphere();
  /**
   * Scratch space that avoids an allocation per particle. `direct` overwrites `axisX` and `axisY`
   * when it fills a cone, so neither may be passed as its `out`.
   */
  private readonly heading = new Vector3();
  private readonly offset = new Vector3();
  private readonly axisX = new Vector3();
  private readonly axisY = new Vector3();
  private readonly normal = new Vector3();

  constructor(options: SystemOptions) {
    const { scene, camera, unit = 1, quality = 1, cull = true, cloneFn, audio } = options;
    this.scene = scene;
    this.camera = camera;
    this.unit = unit;
    this.quality = quality;
    this.cull = cull;
    this.cloneFn = cloneFn;
    this.audio = audio;
    const room = { ...CAPACITY, ...options.capacity };
    const { uniforms } = this;
    this.particles = new ParticlePool(room.particles, uniforms, unit);
    this.decals = new DecalPool(room.decals, uniforms);
    this.slashes = new SlashPool(room.slashes, uniforms);
    this.trails = new TrailPool(room.trails, uniforms);
    this.projectiles = {
      arrow: new ProjectilePool(arrowGeometry(), room.arrows, uniforms, 'arrows'),
      dagger: new ProjectilePool(daggerGeometry(), room.daggers, uniforms, 'daggers'),
      bomb: new ProjectilePool(bombGeometry(), room.bombs, uniforms, 'bombs'),
      crystal: new ProjectilePool(crystalGeometry(), room.crystals, uniforms, 'crystals'),
      rock: new ProjectilePool(rockGeometry(), room.rocks, uniforms, 'rocks'),
      die: new ProjectilePool(dieGeometry(), room.dice, uniforms, 'dice'),
      card: new ProjectilePool(cardGeometry(), room.cards, uniforms, 'cards'),
      keg: new ProjectilePool(kegGeometry(), room.kegs, uniforms, 'kegs'),
      anchor: new ProjectilePool(anchorGeometry(), room.anchors, uniforms, 'anchors'),
    };
    this.domes = new DomePool(room.domes, uniforms);
    const { particles, decals, slashes, trails, domes } = this;
    // `update`, `dispose` and the root group all work from this list, so a new pool has to be
    // entered here as well.
    this.pools = [particles, decals, slashes, trails, ...Object.values(this.projectiles), domes];
    this.root.name = 'VFX';
    for (const { mesh } of this.pools) this.root.add(mesh);
    scene.add(this.root);
    // Effects may be cast before the first `update`, and their visibility tests need a filled
    // frustum.
    this.look();
  }

  // The clock

  update(dt: number): void {
    // The order matters: tasks must see the new time, and pools come after the tasks so that they
    // take in what those have just emitted. A frame's tasks are therefore tested against the view
    // from the end of the previous update.
    this.time += dt * this.timeScale;
    this.uniforms.uTime.value = this.time;
    this.tasks.run(this.time);
    for (const pool of this.pools) pool.update(this.time);
    this.look();
  }

  after(delay: number, fn: () => void): void {
    const at = this.time + delay;
    // Start and end are equal and there is no `fn`, so only `done` is called. With a delay of 0 it
    // still waits for the next `update`.
    this.tasks.add({ start: at, end: at, done: fn });
  }

  /** Calls `fn` with 0 to 1 in every frame of a while. */
  tween(duration: number, fn: (progress: number) => void, delay = 0, done?: () => void): void {
    const start = this.time + delay;
    this.tasks.add({ start, end: start + duration, fn, done });
  }

  /** Calls `fn` again and again where something is, as long as it can be seen there. */
  attach(
    target: Object3D | Point,
    fn: (point: Point, index: number, elapsed: number) => void,
    duration: number,
    interval = 0.1,
    { delay = 0, radius = 2 }: AttachOptions = NONE,
  ): void {
    // Keeps the object itself and not a copy, so the calls follow a moving target. A node's
    // `position` is relative to its parent but is used as a world position here, so the parents
    // mustn't move it.
    const point = 'position' in target ? target.position : target;
    const start = this.time + delay;
    const reach = radius * this.unit;
    let next = 0;
    let count = 0;
    // Runs in every frame of the tween and lets through at most one call per frame. With an
    // interval of 0.05 and a frame of 0.2, `next` goes from 0 to 0.05, which is already past, and
    // is then set to 0.25.
    const tick = (): void => {
      const elapsed = this.time - start;
      if (elapsed < next) return;
      next += interval;
      // Drops the intervals a long frame has missed; otherwise they would be made up in a burst of
      // calls over the following frames.
      if (next <= elapsed) next = elapsed + interval;
      // Counted before the visibility test, so the index goes on while the target is out of view.
      const index = count++;
      if (this.isVisible(point, reach)) fn(point, index, elapsed);
    };
    this.tween(duration, tick, delay);
  }

  // What is seen

  private look(): void {
    const { camera, matrix } = this;
    if (!camera) return;
    // Also renews the inverse matrix used below, so a camera moved since the last drawing is seen
    // where it is now.
    camera.updateMatrixWorld();
    matrix.multiplyMatrices(camera.projectionMatrix, camera.matrixWorldInverse);
    this.frustum.setFromProjectionMatrix(matrix);
  }

  /** The radius is in world units. */
  isVisible({ x, y, z }: Point, radius = 0): boolean {
    // Without culling or a camera there is no frustum to trust, so everything passes.
    if (!this.cull || !this.camera) return true;
    this.sphere.center.set(x, y, z);
    this.sphere.radius = radius;
    return this.frustum.intersectsSphere(this.sphere);
  }

  /**
   * Tests one ball around the whole segment. From (0, 0, 0) to (6, 8, 0) the centre is (3, 4, 0)
   * and the radius 5 plus the margin. A long segment may pass although it only runs close by the
   * view, but one that crosses the view isn't missed.
   */
  isVisibleSegment(a: Point, b: Point, margin = 0): boolean {
    const half = Math.hypot(b.x - a.x, b.y - a.y, b.z - a.z) / 2;
    this.offset.set((a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2);
    return this.isVisible(this.offset, half + margin);
  }

  /** How many of `count` elements this device draws. */
  n(count: number): number {
    // At least 1 for any positive count, so a low quality thins an effect out but doesn't remove
    // it.
    return count <= 0 ? 0 : Math.max(1, Math.round(count * this.quality));
  }

  // Effects by name

  /** Plays a named effect and tells when and where it strikes. */
  cast(name: string, options: EffectOptions = NONE): EffectResult {
    // Looks at own keys only, or a name like `constructor` would find something inherited and get
    // past the check below.
    const skill = Object.hasOwn(this.skills, name) ? this.skills[name] : undefined;
    if (!skill) throw new Error(`Bilinmeyen yetenek: ${name}`);
    this.castGain = options.volume ?? 1;
    this.castPriority = options.priority ?? 0;
    try {
      // The `finally` puts the neutral values back even if the skill throws. They cover only what
      // runs before `fn` returns; a sound started from a later task plays without them.
      return skill.fn(this, options);
    } finally {
      this.castGain = 1;
      this.castPriority = 0;
    }
  }

  // The camera

  shake(strength = 0.3, duration = 0.3): void {
    // The strength is a length and is scaled; the duration runs on the effects' clock. The call
    // has no effect while a stronger shake is running.
    this.shaking.start(strength * this.unit, duration, this.time);
  }

  /** For hosts whose camera these effects may shake: after `update`, before drawing. */
  applyShake(camera = this.camera): void {
    if (camera) this.shaking.apply(camera, this.time);
  }

  // Sound

  /** Plays a cue now or later, as loud as the running cast. */
  sound(name: string, position?: Point | null, delay = 0, options: SoundOptions = NONE): void {
    const { audio, timeScale } = this;
    if (!audio) return;
    // Put together at once and not when the cue plays, so a delayed sound keeps the gain and
    // priority of its cast. Only x and z of the position are passed on.
    const told = {
      ...options,
      ...(position && { position: { x: position.x, z: position.z } }),
      gain: (options.gain ?? 1) * this.castGain,
      priority: (options.priority ?? 0) + this.castPriority,
    };
    // At normal speed the sink does the waiting. Otherwise the delay has to run on the effects'
    // clock, so a task waits and the sink gets no delay.
    if (timeScale === 1) audio.play(name, { ...told, delay });
    else {
      // A time scale of 0.25 gives a rate of 0.5 and one of 2 gives 1: sounds drop to half the
      // rate at most and are never sped up.
      const rate = (options.rate ?? 1) * clamp(timeScale, 0.5, 1);
      this.after(delay, () => audio.play(name, { ...told, rate }));
    }
  }

  // Emitters

  /** Writes a random direction into `out`: all around, in a cone, or over flat ground. */
  private direct(out: Vector3, dir: Point | undefined, spread: number, flat: boolean): Vector3 {
    // On flat ground `spread` is the largest angle to either side of `dir`; without `dir`, or from
    // a half turn up, the whole circle is used.
    if (flat) {
      const narrow = dir && spread < Math.PI;
      const angle = narrow ? Math.atan2(dir.z, dir.x) + (2 * Math.random() - 1) * spread : Math.random() * TAU;
      return out.set(Math.cos(angle), 0, Math.sin(angle));
    }
    const angle = Math.random() * TAU;
    if (!dir || spread >= Math.PI) {
      // An evenly random height spreads the directions evenly over the sphere; an evenly random
      // angle would crowd them at the poles.
      const y = 2 * Math.random() - 1;
      const s = Math.sqrt(1 - y * y);
      return out.set(s * Math.cos(angle), y, s * Math.sin(angle));
    }
    // Picks the cosine evenly between `cos(spread)` and 1, which covers the cap evenly. For a
    // spread of 60 degrees it lies between 0.5 and 1. `dir` must have length 1, or the result is
    // stretched along it.
    const c = 1 - Math.random() * (1 - Math.cos(spread));
    // Rounding can push `1 - c * c` just below 0, and the root would then be NaN.
    const s = Math.sqrt(Math.max(0, 1 - c * c));
    basis(dir, this.axisX, this.axisY);
    out.set(dir.x * c, dir.y * c, dir.z * c);
    return out.addScaledVector(this.axisX, s * Math.cos(angle)).addScaledVector(this.axisY, s * Math.sin(angle));
  }

  /** Particles that fly out. */
  burst(preset: ParticlePreset, position: Point, count: number, options: BurstOptions = NONE): void {
    const { dir, spread = Math.PI, flat = false, speed = 0, radius = 0, shell = false, up = 0, vel } = options;
    const { delay = 0, jitter = 0, life = -1, sizeMul = 1 } = options;
    const { unit, heading, offset } = this;
    // A velocity that all particles of the burst share, added to each one's own direction.
    const [vx, vy, vz] = vel ? [vel.x * unit, vel.y * unit, vel.z * unit] : [0, 0, 0];
    const start = this.time + delay;
    for (let i = 0; i < count; i++) {
      const s = sampleRange(speed) * unit;
      // Particles that stand still need no direction, so the random draws are skipped.
      if (s === 0) heading.set(0, 0, 0);
      else this.direct(heading, dir, spread, flat).multiplyScalar(s);
      if (radius > 0) {
        // The root spreads points evenly over a flat disc; in a ball they gather towards the
        // middle. `shell` puts them all at the full radius.
        const far = radius * unit * (shell ? 1 : Math.sqrt(Math.random()));
        this.direct(offset, undefined, Math.PI, flat).multiplyScalar(far);
      } else offset.set(0, 0, 0);
      this.particles.emit(
        preset,
        position.x + offset.x,
        position.y + offset.y,
        position.z + offset.z,
        heading.x + vx,
        heading.y + up * unit + vy,
        heading.z + vz,
        start + Math.random() * jitter,
        life,
        sizeMul,
      );
    }
  }

  /** Particles that fly in and reach the point at the end of their life. */
  converge(preset: ParticlePreset, target: Point, count: number, options: ConvergeOptions = NONE): void {
    // `time` is both the life and the divisor of the velocity, so it must be greater than 0.
    const { radius = 2, time = 0.4, flat = false, delay = 0, jitter = 0, sizeMul = 1 } = options;
    const { offset } = this;
    for (let i = 0; i < count; i++) {
      this.direct(offset, undefined, Math.PI, flat);
      // Mirrors directions that point clearly down, so few particles start below the target, where
      // the ground may be.
      if (!flat && offset.y < -0.2) offset.y = -offset.y;
      // Starts between 0.6 and 1 of the radius. For radius 5, unit 1 and time 0.5 that is 3 to 5
      // away, at a speed of 6 to 10. The offset is already in world length, so the velocity
      // mustn't be scaled again.
      offset.multiplyScalar(radius * this.unit * (0.6 + 0.4 * Math.random()));
      this.particles.emit(
        preset,
        target.x + offset.x,
        target.y + offset.y,
        target.z + offset.z,
        -offset.x / time,
        -offset.y / time,
        -offset.z / time,
        this.time + delay + Math.random() * jitter,
        time,
        sizeMul,
      );
    }
  }

  /** Particles along a way. */
  line(preset: ParticlePreset, a: Point, b: Point, count: number, options: LineOptions = NONE): void {
    const { radius = 0, t0 = 0, t1 = t0, up = 0, speed = 0, sizeMul = 1 } = options;
    const { unit, heading, offset } = this;
    for (let i = 0; i < count; i++) {
      // Five particles sit at 0, 0.25, 0.5, 0.75 and 1. A single one goes in the middle, where the
      // division would be 0 / 0. The same fraction spaces the start times from `t0` to `t1`.
      const f = count === 1 ? 0.5 : i / (count - 1);
      this.direct(heading, undefined, Math.PI, false).multiplyScalar(sampleRange(speed) * unit);
      this.direct(offset, undefined, Math.PI, false).multiplyScalar(radius * unit * Math.random());
      this.particles.emit(
        preset,
        a.x + (b.x - a.x) * f + offset.x,
        a.y + (b.y - a.y) * f + offset.y,
        a.z + (b.z - a.z) * f + offset.z,
        heading.x,
        heading.y + up * unit,
        heading.z,
        this.time + t0 + (t1 - t0) * f,
        -1,
        sizeMul,
      );
    }
  }

  /** The arc of a blade. */
  slash(centre: Point, options: SlashOptions = NONE): void {
    const { arc = 2.4, toward, normal = UP, radius = 1.2, width = 0.35, delay = 0, duration = 0.22 } = options;
    const { additive = 1, growth = 0.15, color = 0xffffff, intensity = 1 } = options;
    let { axisX, axisY } = options;
    // Given axes count only as a pair. Otherwise both come from the normal, which is copied first
    // so that normalising it leaves the caller's vector alone.
    if (!axisX || !axisY) {
      axisX = this.axisX;
      axisY = this.axisY;
      basis(this.normal.set(normal.x, normal.y, normal.z).normalize(), this.axisX, this.axisY);
    }
    // Centres the arc on `toward`, measured in the plane of the two axes. If it points along
    // `axisX`, an arc of 2.4 starts at -1.2. Without it `start` is used, or a random angle.
    const start = toward
      ? Math.atan2(dot(toward, axisY), dot(toward, axisX)) - arc / 2
      : (options.start ?? Math.random() * TAU);
    this.slashes.emit(
      centre.x,
      centre.y,
      centre.z,
      axisX,
      axisY,
      radius * this.unit,
      arc,
      width * this.unit,
      start,
      this.time + delay,
      duration,
      additive,
      growth,
      color,
      intensity,
    );
  }

  /** Something that flies; answers in how many seconds it arrives. */
  shoot(kind: ProjectileKind, from: Point, to: Point, options: ShootOptions = NONE): number {
    const { speed = 25, delay = 0, arc = 0, stick = 0, scale = 1, pitchSpin = 0, rollSpin = 0 } = options;
    const { emissive = 0, tint = 0xffffff, tintMix = 0, trails } = options;
    const far = Math.hypot(to.x - from.x, to.y - from.y, to.z - from.z);
    // A given duration wins over the speed. The distance is the straight one, so a higher arc
    // makes the flight faster and not longer.
    const flight = options.duration ?? far / (speed * this.unit);
    const start = this.time + delay;
    const rise = arc * this.unit;
    const size = scale * this.unit;
    const pool = this.projectiles[kind];
    pool.emit(from, to, start, flight, rise, stick, size, pitchSpin, rollSpin, emissive, tint, tintMix);
    // Trails get the same start, flight and rise as the projectile, which keeps them on its path.
    if (trails) for (const style of trails) this.ribbon(from, to, start, flight, rise, style);
    // Counts from now and includes the delay, but not the time it sticks after landing.
    return delay + flight;
  }

  /**
   * `start` is a clock time and `arc` already a world length; only the width is still scaled here.
   * `length` is a time, as in `bolt`, and stays as it is.
   */
  private ribbon(from: Point, to: Point, start: number, duration: number, arc: number, style: TrailStyle): void {
    const { length = 0.1, width = 0.2, intensity = 1, additive = 1, color = 0xffffff } = style;
    this.trails.emit(from, to, start, duration, arc, length, width * this.unit, intensity, additive, color);
  }

  /** A streak of light whose head runs from one point to the other. */
  trail(from: Point, to: Point, options: TrailOptions = NONE): void {
    const { delay = 0, duration = 0.3, arc = 0 } = options;
    this.ribbon(from, to, this.time + delay, duration, arc * this.unit, options);
  }

  /** Lightning: across in a quarter of its time, and seen for the rest. */
  bolt(from: Point, to: Point, options: BoltOptions = NONE): void {
    // The default of 0.18 gives 0.045 seconds to cross and 0.135 to linger. `amp` goes in as an
    // extra last argument, which `ribbon` leaves out.
    const { duration = 0.18, delay = 0, arc = 0, width = 0.2, intensity = 1.3, additive = 1 } = options;
    const { color = 0xffffff, amp = 0.35 } = options;
    const { unit } = this;
    this.trails.emit(
      from,
      to,
      this.time + delay,
      duration * 0.25,
      arc * unit,
      duration * 0.75,
      width * unit,
      intensity,
      additive,
      color,
      amp * unit,
    );
  }

  /**
   * Radius is in effect units and scaled here; the dome starts after the delay and gets `duration`
   * seconds.
   */
  dome(centre: Point, options: DomeOptions = NONE): void {
    const { radius = 3, delay = 0, duration = 3, color = 0x6fa8ff, alpha = 1 } = options;
    const { x, y, z } = centre;
    this.domes.emit(x, y, z, radius * this.unit, this.time + delay, duration, color, alpha);
  }

  /** A mark on the ground. */
  decal(type: DecalId, position: Point, options: DecalOptions = NONE): void {
    const { delay = 0, duration = 0.5, color = 0xffffff, alpha = 1, spin = 0 } = options;
    // Each radius falls back to the other and then to 1: `r1` of 3 alone gives a steady 3, and
    // only two different values make the mark change size.
    const { r0 = options.r1 ?? 1, r1 = r0, rot = Math.random() * TAU } = options;
    const { unit } = this;
    this.decals.emit(
      type,
      position.x,
      // Just above the ground, or the two would fight for every pixel.
      position.y + 0.03 * unit,
      position.z,
      r0 * unit,
      r1 * unit,
      this.time + delay,
      duration,
      color,
      alpha,
      options.additive ?? (COVERING.has(type) ? 0 : 1),
      rot,
      spin,
    );
  }

  /** A copy of a figure that grows a little and fades away. */
  ghost(node: Object3D | null | undefined, options: GhostOptions = NONE): void {
    // A missing figure is let through silently, so callers needn't check for one.
    if (node) this.ghosts.show(node, options);
  }

  /** A point of the arched way that projectiles and trails take. */
  pathPoint(a: Point, b: Point, arc: number, u: number, out = new Vector3()): Vector3 {
    // Must stay the same curve as `pathPos` in the shaders, or things placed by it leave the drawn
    // path. The factor `4 * u * (1 - u)` is 0 at both ends, 0.75 at a quarter and 1 in the middle,
    // so `arc` is the full height.
    out.set(a.x + (b.x - a.x) * u, a.y + (b.y - a.y) * u, a.z + (b.z - a.z) * u);
    out.y += arc * this.unit * 4 * u * (1 - u);
    return out;
  }

  // Its end

  stats() {
    // Looks only at the ends, so elements still waiting for their delay count as alive.
    // `drawCalls` is the number of pools, hidden ones included.
    const alive = ({ ring }: EffectPool): number => ring.countAlive(this.time);
    return {
      particles: alive(this.particles),
      decals: alive(this.decals),
      slashes: alive(this.slashes),
      trails: alive(this.trails),
      projectiles: Object.values(this.projectiles).reduce((sum, pool) => sum + alive(pool), 0),
      domes: alive(this.domes),
      drawCalls: this.pools.length,
      tasks: this.tasks.length,
    };
  }

  /**
   * Clearing the tasks drops pending callbacks without calling them, so a later `update` can't
   * emit into disposed pools through them.
   */
  dispose(): void {
    this.root.removeFromParent();
    for (const pool of this.pools) pool.dispose();
    this.ghosts.clear();
    this.tasks.clear();
  }
}

const dot = (a: Point, b: Point): number => a.x * b.x + a.y * b.y + a.z * b.z;
