/*
 * Plays a thirteen-second effect from one clock. update adds time to elapsed, and sync works out
 * from it and the current options where the pyramid is, how opaque it is, which layers show and
 * what their shaders read. Because no other motion is carried from frame to frame, the effect can
 * be reset or moved ahead by several seconds in one step. The shader layers share one uniforms
 * record, and the two solid materials share one depth uniform.
 */
import {
  type BufferGeometry,
  Color,
  CylinderGeometry,
  Group,
  InstancedBufferAttribute,
  InstancedBufferGeometry,
  type IUniform,
  Mesh,
  MeshLambertMaterial,
  PlaneGeometry,
} from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { clamp, smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { type RelicLayerName, type RelicUniforms, relicLayerMaterial } from './relicshaders';

/** A relic falls from the sky, and waves of healing light go out from where it stands. */

const SEED = 829_652;

/** Seconds from the start. */
const RELIC_TIMELINE = {
  impact: 1.35,
  pulse0: 3.35,
  pulseGap: 2,
  pulses: 5,
  pulseLife: 1.6,
  fade0: 11.35,
  fade1: 12.2,
  motes: 12.7,
  end: 13,
} as const;
/** How far its waves reach at size 1. */
export const RELIC_RADIUS = 9;

interface RelicOptions {
  readonly size: number;
  readonly speed: number;
  /** How finely it is drawn, and how many particles fly. */
  readonly detail: number;
  readonly density: number;
  /** Of the waves. */
  readonly spread: number;
  readonly color: string;
}

const RELIC_DEFAULTS: RelicOptions = { size: 1, speed: 1, detail: 1, density: 0.5, spread: 1, color: '#f5cc75' };
const RELIC_OPTION_RANGES = {
  size: [0.25, 2],
  speed: [0.25, 2],
  detail: [0.25, 2],
  density: [0.125, 1],
  spread: [0.5, 1.5],
} as const;

/** Particles at full density. */
const COUNTS = { 'relic-dust': 240, 'relic-chunks': 32, 'relic-motes': 96 } as const;
type Swarm = keyof typeof COUNTS;

function mergeOptions(base: RelicOptions, wish: Partial<RelicOptions>): RelicOptions {
  const pick = (key: keyof typeof RELIC_OPTION_RANGES): number => {
    // The fallback catches a missing value, but NaN and Infinity get through it and are turned
    // back below. A finite value out of range is clamped, so a size of 3 becomes 2.
    const value = wish[key] ?? base[key];
    const [least, most] = RELIC_OPTION_RANGES[key];
    return clamp(Number.isFinite(value) ? value : base[key], least, most);
  };
  // Six hex digits or nothing: a color name or a short form such as #fff leaves the color as it
  // was.
  const color = wish.color && /^#[\da-f]{6}$/i.test(wish.color) ? wish.color : base.color;
  return {
    size: pick('size'),
    speed: pick('speed'),
    detail: pick('detail'),
    density: pick('density'),
    spread: pick('spread'),
    color,
  };
}

function seededQuadInstances(count: number, random: () => number): InstancedBufferGeometry {
  const quad = new PlaneGeometry(1, 1);
  const swarm = new InstancedBufferGeometry();
  swarm.setIndex(quad.index);
  swarm.setAttribute('position', quad.getAttribute('position'));
  // Four random numbers per quad, made for the full count. The constructor fills the swarms in a
  // fixed order from one seeded generator, so changing one count also changes the swarms after it.
  const seeds = Float32Array.from({ length: 4 * count }, random);
  return swarm.setAttribute('aSeed', new InstancedBufferAttribute(seeds, 4));
}

// The relic itself: a pyramid on three sides, in tiers, with a golden heart that shines through the joints

const BODY = { r: 1.35, h: 3 } as const;

/** From one height to another. */
function tier(from: number, to: number, size = 1): BufferGeometry {
  // Both ends are measured against the same straight slope, so separate tiers line up: the radius
  // is 1.35 at the ground, about 0.86 at height 1.1 and 0 at the tip.
  const wide = (y: number): number => size * BODY.r * (1 - y / BODY.h);
  return new CylinderGeometry(wide(to), wide(from), to - from, 3, 1).toNonIndexed().translate(0, (from + to) / 2, 0);
}

/**
 * Leaves gaps of 0.12 between the tiers, through which the slimmer gold body shows.
 */
const pyramid = (): BufferGeometry => mergeGeometries([tier(0, 1.1), tier(1.22, 1.95), tier(2.07, BODY.h)]);

/** Cuts away what has sunk into the ground, wherever the ground lies lower than its picture. */
function relicBurialPatch(material: MeshLambertMaterial, depth: IUniform<number>): MeshLambertMaterial {
  // Both materials get the very same uniform object, so one change of its value in fall reaches
  // both without a new compile.
  material.onBeforeCompile = (shader) => {
    shader.uniforms.uRelicBurialDepth = depth;
    shader.vertexShader = shader.vertexShader
      .replace('#include <common>', '#include <common>\nvarying float vRelicHeight;')
      .replace('#include <begin_vertex>', '#include <begin_vertex>\nvRelicHeight = position.y;');
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', '#include <common>\nvarying float vRelicHeight;\nuniform float uRelicBurialDepth;')
      .replace('void main() {', 'void main() {\n  if (vRelicHeight < uRelicBurialDepth) discard;');
  };
  // Keeps the patched program apart from that of a plain Lambert material in three's cache, and
  // lets stone and gold share one where their other settings agree.
  material.customProgramCacheKey = () => 'relic-burial';
  return material;
}

/**
 * The owner places and scales group, inner carries the size option and the visibility, and relic
 * carries the fall, so none of these overwrites another.
 */
export class RelicDescent {
  /** Stands on the ground; its scale brings the waves to the wanted reach. */
  readonly group = new Group();
  private readonly inner = new Group();
  private readonly relic = new Group();
  private readonly layers = new Map<RelicLayerName, Mesh>();
  /**
   * Has to stand before stone and gold, whose initialisers read it.
   */
  private readonly depth: IUniform<number> = { value: 0 };
  private readonly stone = relicBurialPatch(new MeshLambertMaterial({ transparent: true }), this.depth);
  private readonly gold = relicBurialPatch(
    new MeshLambertMaterial({ color: 0xffe9b0, emissive: 0xffc860, transparent: true }),
    this.depth,
  );
  private readonly uniforms: RelicUniforms = {
    uTime: { value: 0 },
    uImpactAge: { value: -1 },
    uPulseAge: { value: -1 },
    uRadius: { value: 0 },
    uMaxRadius: { value: RELIC_RADIUS },
    uColor: { value: new Color() },
    uDetail: { value: 1 },
  };
  private options = RELIC_DEFAULTS;
  private elapsed = 0;

  constructor(options: Partial<RelicOptions> = {}) {
    const random = seededRandom(SEED);
    // Spans -1 to 1 on the ground, so a shader can multiply a position by the radius it wants.
    const sheet = new PlaneGeometry(2, 2).rotateX(-Math.PI / 2);
    for (const name of [
      'relic-sigil',
      'relic-impact',
      'relic-healing-wave',
      'relic-healing-echo',
      'relic-skirt',
    ] as const)
      this.addLayer(name, sheet);
    this.addLayer('relic-magic-smoke-ring', new CylinderGeometry(1, 1, 1, 64, 1, true));
    for (const name of ['relic-dust', 'relic-chunks', 'relic-motes'] as const) {
      this.addLayer(name, seededQuadInstances(COUNTS[name], random));
    }
    const tail = new CylinderGeometry(0.15, 1.1, 9, 16, 1, true).translate(0, 5, 0);
    this.relic.add(new Mesh(pyramid(), this.stone), new Mesh(tier(0, 0.97 * BODY.h, 0.86), this.gold));
    this.addLayer('relic-streak', tail, this.relic);
    this.inner.add(this.relic);
    this.group.add(this.inner);
    this.setOptions(options);
  }

  private addLayer(name: RelicLayerName, geometry: BufferGeometry, parent = this.inner): void {
    const mesh = new Mesh(geometry, relicLayerMaterial(name, this.uniforms));
    mesh.name = name;
    // The shaders move the vertices far from where the geometry has them, so culling by its bounds
    // could drop layers that are in view.
    mesh.frustumCulled = false;
    // Higher than the 0 of the solid bodies, so the light is drawn after them.
    mesh.renderOrder = 4;
    this.layers.set(name, mesh);
    parent.add(mesh);
  }

  get finished(): boolean {
    return this.elapsed >= RELIC_TIMELINE.end;
  }

  reset(): void {
    this.elapsed = 0;
    this.sync();
  }

  setOptions(wish: Partial<RelicOptions>): void {
    this.options = mergeOptions(this.options, wish);
    const { size, detail, color, spread } = this.options;
    const { uColor, uDetail, uMaxRadius } = this.uniforms;
    uColor.value.set(color);
    uDetail.value = detail;
    uMaxRadius.value = RELIC_RADIUS * spread;
    this.stone.color.set(color).multiplyScalar(0.82);
    this.stone.emissive.copy(this.stone.color).multiplyScalar(0.12);
    this.inner.scale.setScalar(size);
    this.sync();
  }

  update(dt: number): void {
    this.elapsed += dt * this.options.speed;
    this.sync();
  }

  /** Brings everything to this moment. */
  private sync(): void {
    const now = this.elapsed;
    const { impact, fade0, fade1, pulseLife, motes } = RELIC_TIMELINE;
    const { uTime, uImpactAge, uPulseAge, uRadius, uMaxRadius } = this.uniforms;
    const struck = now >= impact ? now - impact : -1;
    const pulse = pulseAge(now);
    uTime.value = now;
    uImpactAge.value = struck;
    uPulseAge.value = pulse;
    // Quick at first, then slower: with a reach of 9, a wave 0.8 seconds old is at 0.12 + 8.88 *
    // 0.75 = 6.78.
    uRadius.value = pulse < 0 ? 0 : 0.12 + (uMaxRadius.value - 0.12) * (1 - (1 - pulse / pulseLife) ** 2);
    this.inner.visible = !this.finished;

    const fade = smoothstep(1, 1.04, now) * (1 - smoothstep(fade0, fade1, now));
    this.fall(now);
    for (const material of [this.stone, this.gold]) {
      material.opacity = fade;
      // A half-faded relic that wrote depth would hide the light behind it, which is drawn later.
      material.depthWrite = fade > 0.98;
    }

    const show = (name: RelicLayerName, on: boolean): void => {
      const layer = this.layers.get(name);
      if (layer) layer.visible = on;
    };
    show('relic-sigil', now < fade1);
    show('relic-streak', now >= 1 && now < 1.48);
    show('relic-impact', struck >= 0 && struck < 0.65);
    for (const name of ['relic-healing-wave', 'relic-healing-echo', 'relic-magic-smoke-ring'] as const)
      show(name, pulse >= 0);
    for (const name of ['relic-skirt', 'relic-dust', 'relic-chunks'] as const) show(name, struck >= 0 && struck < 1.5);
    show('relic-motes', now < motes);
    for (const name of Object.keys(COUNTS) as Swarm[]) {
      const swarm = this.layers.get(name)?.geometry;
      if (swarm instanceof InstancedBufferGeometry) {
        // Draws the seeds from the front, so a lower density drops particles at the end and leaves
        // the others as they were: 96 motes at 0.3 give 29.
        swarm.instanceCount = Math.round(COUNTS[name] * this.options.density);
      }
    }
  }

  /** Faster and faster, and at last a little into the ground. */
  private fall(now: number): void {
    const air = clamp((now - 1) / 0.35, 0, 1);
    const sunk = clamp((now - RELIC_TIMELINE.impact) / 0.08, 0, 1);
    // Halfway through the fall it is still at 5.6 of 7.5, and at impact at 0; within the next 0.08
    // seconds it sinks to -0.6.
    const y = 7.5 * (1 - air * air) - 0.6 * (1 - (1 - sunk) ** 3);
    this.relic.position.y = y;
    this.depth.value = Math.max(0, -y);
    this.relic.visible = now >= 1 && now < RELIC_TIMELINE.fade1;
  }

  dispose(): void {
    this.group.removeFromParent();
    this.group.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.geometry.dispose();
      part.material.dispose();
    });
  }
}

/** Seconds since the running wave began, -1 between them. */
function pulseAge(now: number): number {
  const { pulse0, pulseGap, pulses, pulseLife } = RELIC_TIMELINE;
  // The cap keeps a sixth wave from following the one begun at 11.35. At 5.1, k is 0 and the age
  // 1.75, more than the 1.6 a wave lives, so the answer is -1; at 5.4, k is 1 and the age 0.05.
  // Before the first wave k is negative.
  const k = Math.min(pulses - 1, Math.floor((now - pulse0) / pulseGap));
  const age = now - pulse0 - k * pulseGap;
  return k >= 0 && age < pulseLife ? age : -1;
}
