/*
 * Turns requests for effects into instance records and draws each kind with a single mesh. A
 * subclass fixes the shape, material and record layout; its `emit` reserves a slot in the ring,
 * giving the time the element ends, and fills it float by float in exactly the layout's order.
 * `update` then sends what was written and decides whether the mesh is drawn at all. Start times
 * and the `now` of `update` must come from the same effect clock that drives the shaders. One
 * module-wide `tone` serves for colour conversion, so its components are copied out before the
 * next use.
 */
import {
  type BufferGeometry,
  Color,
  type InstancedBufferGeometry,
  Mesh,
  PlaneGeometry,
  type ShaderMaterial,
  SphereGeometry,
} from 'three';
import { TAU } from '../../core/math';
import { decalMaterial } from './decals';
import type { DecalId } from './ids';
import {
  domeMaterial,
  type EffectUniforms,
  particleMaterial,
  projectileMaterial,
  slashMaterial,
  trailMaterial,
} from './materials';
import type { Point } from './points';
import { InstanceRing, instancedGeometry, type RecordLayout } from './ring';
import type { ParticlePreset, Range } from './types';

/**
 * All that effects draw: each pool is one draw call, and each element one record that is written once, number by number:
 * an object and a list for each take a hundred times as long.
 */

const tone = new Color();

/**
 * A plain number comes back as it is; a pair such as [0.2, 0.6] gives a value from 0.2 up to, but
 * not including, 0.6.
 */
export const sampleRange = (range: Range): number =>
  typeof range === 'number' ? range : range[0] + Math.random() * (range[1] - range[0]);

export class EffectPool {
  readonly ring: InstanceRing;
  readonly geometry: InstancedBufferGeometry;
  readonly mesh: Mesh;

  constructor(
    base: BufferGeometry,
    readonly material: ShaderMaterial,
    name: string,
    capacity: number,
    layout: RecordLayout,
    renderOrder: number,
  ) {
    // The sizes add up to the length of one record, 26 floats for particles. Each entry's third
    // number is its offset and must equal the sum of the sizes before it, or attributes would read
    // their neighbours' values.
    this.ring = new InstanceRing(
      layout.reduce((sum, [, size]) => sum + size, 0),
      capacity,
    );
    this.geometry = instancedGeometry(base, this.ring, layout);
    this.mesh = new Mesh(this.geometry, material);
    this.mesh.name = `vfx.${name}`;
    // Lower numbers are drawn first among the transparent meshes: decals 10, trails 20, slashes
    // 30, domes 35, particles 40.
    this.mesh.renderOrder = renderOrder;
    // Only the shader knows where the elements are.
    this.mesh.frustumCulled = false;
    // Keeps three's raycaster from ever reporting an effect as hit; the base shape says nothing
    // about where elements appear.
    this.mesh.raycast = () => {};
    this.mesh.userData.noAo = true;
    this.mesh.visible = false;
  }

  /** Sends new records, and spares the draw while nothing lives. */
  update(now: number): void {
    this.ring.flush(this.geometry);
    // Holds also while an element still waits for its start, since only end times count here.
    this.mesh.visible = now < this.ring.lastEnd;
  }

  /**
   * Each pool creates its own material, so freeing it does not touch another pool.
   */
  dispose(): void {
    this.geometry.dispose();
    this.material.dispose();
  }
}

/** A sheet from 0 to 1 along x, cut into pieces; across it y runs between two edges. */
const ribbon = (pieces: number, low: number): BufferGeometry => {
  // The plane is centred on the origin, so it is shifted to fit: `low` 0 gives y from 0 to 1, for
  // the slash, and -1 gives -1 to 1, for the trail.
  const sheet = new PlaneGeometry(1, 1 - low, pieces, 1).translate(0.5, (1 + low) / 2, 0);
  // The strip shaders work from `position` alone.
  sheet.deleteAttribute('normal');
  sheet.deleteAttribute('uv');
  return sheet;
};

export class ParticlePool extends EffectPool {
  /** Start and end colour of each preset met, with their alphas. */
  private readonly packed = new WeakMap<ParticlePreset, Float32Array>();
  /**
   * A burst mostly repeats one preset; remembering the last one skips the map lookup for each
   * further particle.
   */
  private lastPreset: ParticlePreset | null = null;
  /**
   * Not read before `colorsOf` replaces it, because no preset equals the initial null.
   */
  private lastColors: Float32Array = new Float32Array(8);

  constructor(
    capacity: number,
    uniforms: EffectUniforms,
    private readonly unit: number,
  ) {
    super(
      new PlaneGeometry(1, 1),
      particleMaterial(uniforms),
      'particles',
      capacity,
      [
        ['aPos', 3, 0],
        ['aVel', 3, 3],
        ['aTime', 4, 6],
        ['aCol0', 4, 10],
        ['aCol1', 4, 14],
        ['aSize', 4, 18],
        ['aShape', 4, 22],
      ],
      40,
    );
  }

  /** One particle by hand: place and speed in world units, `start` on the effect clock. */
  emit(
    preset: ParticlePreset,
    x: number,
    y: number,
    z: number,
    vx: number,
    vy: number,
    vz: number,
    start: number,
    life = -1,
    sizeMul = 1,
  ): void {
    // Colours are cached per preset object, so changing a preset's colours after its first use has
    // no effect.
    const colors = preset === this.lastPreset ? this.lastColors : this.colorsOf(preset);
    // Zero or less, like the default -1, means that the preset decides.
    const seconds = life > 0 ? life : sampleRange(preset.life ?? 0.5);
    const { array } = this.ring;
    // `unit` scales the preset's size and gravity, but not the speeds passed in. A size of 0.3
    // with a unit of 2 and a `sizeMul` of 1.5 becomes 0.9.
    const size = sampleRange(preset.size ?? 0.3) * this.unit * sizeMul;
    let i = this.ring.alloc(start + seconds);
    array[i++] = x;
    array[i++] = y;
    array[i++] = z;
    array[i++] = vx;
    array[i++] = vy;
    array[i++] = vz;
    // May lie in the future: the shader keeps the particle hidden until the clock gets there,
    // which is how delays work.
    array[i++] = start;
    array[i++] = seconds;
    array[i++] = preset.drag ?? 0;
    array[i++] = (preset.gravity ?? 0) * this.unit;
    // Fills `aCol0` and `aCol1` in one go; the index then has to skip those eight floats by hand.
    array.set(colors, i);
    i += 8;
    array[i++] = size;
    array[i++] = size * (preset.grow ?? 1);
    array[i++] = preset.rotate === false ? 0 : Math.random() * TAU;
    array[i++] = preset.spin === undefined ? 0 : sampleRange(preset.spin);
    array[i++] = preset.shape ?? 0;
    // Any value above 0 makes the shader ignore the rotation and spin written above.
    array[i++] = preset.stretch ?? 0;
    array[i++] = Math.random();
    array[i] = preset.additive ?? 1;
  }

  private colorsOf(preset: ParticlePreset): Float32Array {
    let colors = this.packed.get(preset);
    if (!colors) {
      // The defaults build on each other: without `colorEnd` the hue stays, and without `alphaEnd`
      // the particle fades to nothing.
      const { color = 0xffffff, alpha = 1, colorEnd = color, alphaEnd = 0 } = preset;
      colors = new Float32Array(8);
      tone.set(color).toArray(colors, 0);
      colors[3] = alpha;
      tone.set(colorEnd).toArray(colors, 4);
      colors[7] = alphaEnd;
      this.packed.set(preset, colors);
    }
    this.lastPreset = preset;
    this.lastColors = colors;
    return colors;
  }
}

export class DecalPool extends EffectPool {
  constructor(capacity: number, uniforms: EffectUniforms) {
    super(
      new PlaneGeometry(2, 2),
      decalMaterial(uniforms),
      'decals',
      capacity,
      [
        ['aCenter', 3, 0],
        ['aParams', 4, 3],
        ['aTiming', 4, 7],
        ['aColor', 4, 11],
        ['aAdd', 1, 15],
      ],
      10,
    );
  }

  emit(
    type: DecalId,
    x: number,
    y: number,
    z: number,
    r0: number,
    r1: number,
    start: number,
    duration: number,
    color: number,
    alpha: number,
    additive: number,
    rotation: number,
    spin: number,
  ): void {
    // The writes follow the layout, not the parameter list: `type` and `spin` complete `aParams`
    // before `start`, while `rotation` comes after `duration` in `aTiming`.
    const { array } = this.ring;
    let i = this.ring.alloc(start + duration);
    array[i++] = x;
    array[i++] = y;
    array[i++] = z;
    array[i++] = r0;
    array[i++] = r1;
    array[i++] = type;
    array[i++] = spin;
    array[i++] = start;
    array[i++] = duration;
    array[i++] = rotation;
    array[i++] = Math.random();
    tone.set(color);
    array[i++] = tone.r;
    array[i++] = tone.g;
    array[i++] = tone.b;
    array[i++] = alpha;
    array[i] = additive;
  }
}

export class SlashPool extends EffectPool {
  constructor(capacity: number, uniforms: EffectUniforms) {
    super(
      ribbon(40, 0),
      slashMaterial(uniforms),
      'slashes',
      capacity,
      [
        ['aCenter', 3, 0],
        ['aAxisX', 3, 3],
        ['aAxisY', 3, 6],
        ['aParams', 4, 9],
        ['aTiming', 4, 13],
        ['aColor', 4, 17],
      ],
      30,
    );
  }

  /**
   * `axisX` and `axisY` span the plane of the swing and should be perpendicular and of length 1,
   * or the arc becomes an ellipse or changes size. Angles are in radians; `startAngle` is measured
   * from `axisX` toward `axisY`, and a negative `arc` sweeps the other way. `radius` is the middle
   * of the band at birth, half the `width` lying on each side.
   */
  emit(
    cx: number,
    cy: number,
    cz: number,
    axisX: Point,
    axisY: Point,
    radius: number,
    arc: number,
    width: number,
    startAngle: number,
    start: number,
    duration: number,
    additive: number,
    growth: number,
    color: number,
    intensity: number,
  ): void {
    const { array } = this.ring;
    let i = this.ring.alloc(start + duration);
    array[i++] = cx;
    array[i++] = cy;
    array[i++] = cz;
    array[i++] = axisX.x;
    array[i++] = axisX.y;
    array[i++] = axisX.z;
    array[i++] = axisY.x;
    array[i++] = axisY.y;
    array[i++] = axisY.z;
    array[i++] = radius;
    array[i++] = arc;
    array[i++] = width;
    array[i++] = startAngle;
    array[i++] = start;
    array[i++] = duration;
    array[i++] = additive;
    array[i++] = growth;
    tone.set(color);
    array[i++] = tone.r;
    array[i++] = tone.g;
    array[i++] = tone.b;
    array[i] = intensity;
  }
}

/**
 * Projectiles and trails share these 14 floats, so the colour each of them appends starts at
 * offset 14.
 */
const FLIGHT: RecordLayout = [
  ['aStart', 3, 0],
  ['aEnd', 3, 3],
  ['aTiming', 4, 6],
  ['aStyle', 4, 10],
];

/** The first ten floats of everything that flies. */
function writeFlight(
  array: Float32Array,
  i: number,
  from: Point,
  to: Point,
  start: number,
  duration: number,
  arc: number,
  after: number,
): void {
  array[i++] = from.x;
  array[i++] = from.y;
  array[i++] = from.z;
  array[i++] = to.x;
  array[i++] = to.y;
  array[i++] = to.z;
  array[i++] = start;
  array[i++] = duration;
  array[i++] = arc;
  // Seconds that follow the flight: the time a projectile sticks, or how far a trail's tail lags
  // behind its head.
  array[i] = after;
}

export class ProjectilePool extends EffectPool {
  constructor(model: BufferGeometry, capacity: number, uniforms: EffectUniforms, kind: string) {
    super(model, projectileMaterial(uniforms), kind, capacity, [...FLIGHT, ['aTint', 4, 14]], 0);
  }

  /**
   * Spins are radians per second and stop on landing. A `tintMix` of 0 keeps the model's own
   * colours, yet `tint` still matters, since `emissive` adds it as a glow that no light affects.
   */
  emit(
    from: Point,
    to: Point,
    start: number,
    duration: number,
    arc: number,
    stick: number,
    scale: number,
    pitchSpin: number,
    rollSpin: number,
    emissive: number,
    tint: number,
    tintMix = 0,
  ): void {
    const { array } = this.ring;
    // The same sum the vertex shader uses as its end; a shorter one could hide the pool while a
    // model still sticks.
    let i = this.ring.alloc(start + duration + stick);
    writeFlight(array, i, from, to, start, duration, arc, stick);
    // `writeFlight` advanced only its own copy of the index.
    i += 10;
    array[i++] = scale;
    array[i++] = pitchSpin;
    array[i++] = rollSpin;
    array[i++] = emissive;
    tone.set(tint);
    array[i++] = tone.r;
    array[i++] = tone.g;
    array[i++] = tone.b;
    array[i] = tintMix;
  }
}

export class TrailPool extends EffectPool {
  constructor(capacity: number, uniforms: EffectUniforms) {
    // The trail shader measures a bolt's direction over half a piece each way, written there as
    // 0.5 / 36, so the 36 here and there belong together.
    super(ribbon(36, -1), trailMaterial(uniforms), 'trails', capacity, [...FLIGHT, ['aColor', 4, 14]], 20);
  }

  /** With an `amp` it is lightning. */
  emit(
    from: Point,
    to: Point,
    start: number,
    duration: number,
    arc: number,
    length: number,
    width: number,
    intensity: number,
    additive: number,
    color: number,
    amp = 0,
  ): void {
    const { array } = this.ring;
    // `length` is a time, not a distance: the ribbon lives on until its tail has arrived too.
    let i = this.ring.alloc(start + duration + length);
    writeFlight(array, i, from, to, start, duration, arc, length);
    i += 10;
    array[i++] = width;
    array[i++] = intensity;
    array[i++] = additive;
    array[i++] = amp;
    tone.set(color);
    array[i++] = tone.r;
    array[i++] = tone.g;
    array[i++] = tone.b;
    array[i] = 1;
  }
}

/** The upper half of a ball. */
function domeGeometry(): BufferGeometry {
  // With radius 1 a corner's position is also its normal, and its y runs from 1 at the crown to 0
  // at the foot; the dome shader builds on both.
  const dome = new SphereGeometry(1, 28, 9, 0, TAU, 0, Math.PI / 2);
  dome.deleteAttribute('uv');
  dome.deleteAttribute('normal');
  return dome;
}

export class DomePool extends EffectPool {
  constructor(capacity: number, uniforms: EffectUniforms) {
    super(
      domeGeometry(),
      domeMaterial(uniforms),
      'domes',
      capacity,
      [
        ['aCenter', 3, 0],
        ['aParams', 4, 3],
        ['aColor', 4, 7],
      ],
      35,
    );
  }

  emit(
    x: number,
    y: number,
    z: number,
    radius: number,
    start: number,
    duration: number,
    color: number,
    alpha: number,
  ): void {
    const { array } = this.ring;
    let i = this.ring.alloc(start + duration);
    array[i++] = x;
    array[i++] = y;
    array[i++] = z;
    array[i++] = radius;
    array[i++] = start;
    array[i++] = duration;
    // Shifts wave and blinking, so that domes raised together do not pulse in step.
    array[i++] = Math.random();
    tone.set(color);
    array[i++] = tone.r;
    array[i++] = tone.g;
    array[i++] = tone.b;
    array[i] = alpha;
  }
}
