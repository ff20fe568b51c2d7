/*
 * Simulates puffs on the CPU and draws them as two point clouds, alpha-blended smoke and additive
 * glow. The effect methods turn a place and a few numbers into options for one or both clouds;
 * each update then ages and moves the puffs, drops the dead ones and rewrites the vertex buffers
 * in list order. Adding touches no buffer, so new puffs show up only after the next update. The
 * factor that turns sizes into pixels comes either from `update` or from a hook that runs before
 * each render.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  type Camera,
  DynamicDrawUsage,
  type IUniform,
  NormalBlending,
  PerspectiveCamera,
  Points,
  type Scene,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
  Vector2,
  type WebGLRenderer,
} from 'three';
import { getFxScale, touch } from '../../settings/gfx';

/** Smoke and fire as clouds of soft points that face the screen. */

interface PuffOptions {
  readonly n?: number;
  /** Jitter of the speed and of the place. */
  readonly spread?: number;
  readonly jitter?: number;
  readonly life?: number;
  readonly size?: number;
  /** End size by start size. */
  readonly grow?: number;
  readonly vx?: number;
  readonly vy?: number;
  readonly vz?: number;
  readonly c0?: number;
  readonly c1?: number;
  readonly a?: number;
  /**
   * Share of the speed lost per second; `grav` is a downward acceleration, so a positive value
   * makes puffs fall.
   */
  readonly drag?: number;
  readonly grav?: number;
}

interface Puff {
  x: number;
  y: number;
  z: number;
  vx: number;
  vy: number;
  vz: number;
  t: number;
  readonly life: number;
  readonly s0: number;
  readonly s1: number;
  readonly c0: number;
  readonly c1: number;
  readonly a: number;
  readonly drag: number;
  readonly grav: number;
  /**
   * Fixed at birth and carried along with the puff, so that its outline stays the same when it
   * moves to another slot in the buffers.
   */
  readonly seed: number;
}

/**
 * The depth is held at 0.1 or more, so a puff at the camera plane does not divide by zero. Each
 * fog include needs a line of its own, because the glow cloud cuts them out with a pattern that
 * ends in a line break.
 */
const VERTEX = /* glsl */ `
attribute float aSize;
attribute vec4 aCol;
attribute float aSeed;
uniform float uScale;
varying vec4 vCol;
varying float vSeed;
#include <fog_pars_vertex>
void main() {
  vCol = aCol;
  vSeed = aSeed;
  vec4 mvPosition = modelViewMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * mvPosition;
  gl_PointSize = aSize * uScale / max(0.1, -mvPosition.z);
  #include <fog_vertex>
}`;

/** Colours are chosen as they look on a screen. */
const TO_LINEAR = /* glsl */ `
vec3 toLinear(vec3 c) {
  return mix(pow((c + 0.055) / 1.055, vec3(2.4)), c / 12.92, vec3(lessThanEqual(c, vec3(0.04045))));
}`;

/**
 * The rim wobbles between about 0.59 and 1.01 of the half width, with a phase from the seed. Whole
 * multiples of the angle let the outline close without a seam. Colour runs from 1.15 times at the
 * top of the point to 0.8 times at the bottom.
 */
const SMOKE = /* glsl */ `
varying vec4 vCol;
varying float vSeed;
#include <common>
#include <fog_pars_fragment>
${TO_LINEAR}
void main() {
  vec2 c = gl_PointCoord - 0.5;
  float r = 2.0 * length(c), angle = atan(c.y, c.x);
  float edge = 0.8 + 0.14 * sin(3.0 * angle + 6.2832 * vSeed) + 0.07 * sin(7.0 * angle - 11.0 * vSeed);
  float mask = 1.0 - smoothstep(0.45 * edge, edge, r);
  if (mask < 0.01) discard;
  gl_FragColor = vec4(toLinear(min(vec3(1.0), vCol.rgb * (0.8 + 0.35 * (0.5 - c.y)))), vCol.a * mask);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;

/**
 * The colour factor goes from 0.6 at the rim to 1.4 in the middle, cut off at full brightness.
 * There is no fog here: mixed into an additive point, the fog colour would add light.
 */
const GLOW = /* glsl */ `
varying vec4 vCol;
varying float vSeed;
#include <common>
${TO_LINEAR}
void main() {
  float mask = pow(max(0.0, 1.0 - 2.0 * length(gl_PointCoord - 0.5)), 1.6);
  if (mask < 0.01) discard;
  gl_FragColor = vec4(toLinear(min(vec3(1.0), vCol.rgb * (0.6 + 0.8 * mask))), vCol.a * mask);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

/** One of the three channels on the way from a colour to another. */
const channel = (from: number, to: number, share: number, shift: number): number =>
  (((from >> shift) & 255) * (1 - share) + ((to >> shift) & 255) * share) / 255;

/** A pool of points that never grows: the oldest makes room for the newest. */
class PointCloud {
  readonly points: Points<BufferGeometry, ShaderMaterial>;
  /**
   * The material holds this same object, so setting `value` here is enough to reach the shader. It
   * is added after the fog uniforms are cloned, which keeps it shared.
   */
  readonly scale: IUniform<number> = { value: 600 };
  /**
   * Oldest first: new puffs go to the end and `update` keeps the order, so `shift` removes the
   * oldest.
   */
  private readonly ps: Puff[] = [];
  private readonly position: BufferAttribute;
  private readonly size: BufferAttribute;
  private readonly color: BufferAttribute;
  private readonly seed: BufferAttribute;

  constructor(
    scene: Scene,
    readonly cap: number,
    glow: boolean,
  ) {
    const geometry = new BufferGeometry();
    const buffer = (name: string, width: number): BufferAttribute => {
      const attribute = new BufferAttribute(new Float32Array(cap * width), width).setUsage(DynamicDrawUsage);
      geometry.setAttribute(name, attribute);
      return attribute;
    };
    this.position = buffer('position', 3);
    this.size = buffer('aSize', 1);
    this.color = buffer('aCol', 4);
    this.seed = buffer('aSeed', 1);
    geometry.setDrawRange(0, 0);
    // Fog has to agree in the uniforms, the shader text and the `fog` flag, since the renderer
    // writes the fog uniforms when the flag is on.
    const material = new ShaderMaterial({
      uniforms: Object.assign(glow ? {} : UniformsUtils.clone(UniformsLib.fog), { uScale: this.scale }),
      vertexShader: glow ? VERTEX.replace(/#include <fog\w*>\n/g, '') : VERTEX,
      fragmentShader: glow ? GLOW : SMOKE,
      transparent: true,
      depthWrite: false,
      fog: !glow,
      blending: glow ? AdditiveBlending : NormalBlending,
    });
    this.points = new Points(geometry, material);
    // A bounding sphere would be computed once and go stale as the puffs move, so culling stays
    // off.
    this.points.frustumCulled = false;
    this.points.visible = false;
    this.points.renderOrder = glow ? 5 : 4;
    this.points.raycast = () => {};
    scene.add(this.points);
  }

  get live(): boolean {
    return this.ps.length > 0;
  }

  add(x: number, y: number, z: number, options: PuffOptions = {}): void {
    const {
      n = 1,
      spread = 0.3,
      jitter = 0,
      life = 1.2,
      size = 0.4,
      grow = 3,
      a = 0.7,
      drag = 0.6,
      grav = 0,
    } = options;
    // With only `c0` given, the puff keeps that colour for life; the light grey end applies when
    // both are left out.
    const { vx = 0, vy = 0.8, vz = 0, c0 = 0x555555, c1 = options.c0 ?? 0x999999 } = options;
    const share = getFxScale();
    // The random part keeps the average right when effects are reduced: 3 puffs at a share of 0.5
    // give 1 or 2, equally often. A share above 1 adds nothing.
    const count = share >= 1 ? Math.ceil(n) : Math.floor(n * share + Math.random());
    for (let i = 0; i < count; i++) {
      if (this.ps.length >= this.cap) this.ps.shift();
      const s0 = size * (0.75 + 0.5 * Math.random());
      this.ps.push({
        x: x + (Math.random() - 0.5) * jitter,
        y: y + (Math.random() - 0.5) * 0.6 * jitter,
        z: z + (Math.random() - 0.5) * jitter,
        vx: vx + (Math.random() - 0.5) * 2 * spread,
        vy: vy + (Math.random() - 0.5) * spread,
        vz: vz + (Math.random() - 0.5) * 2 * spread,
        t: 0,
        life: life * (0.75 + 0.5 * Math.random()),
        s0,
        s1: s0 * grow,
        c0,
        c1,
        a,
        drag,
        grav,
        seed: Math.random(),
      });
    }
  }

  clear(): void {
    this.ps.length = 0;
    this.points.geometry.setDrawRange(0, 0);
    this.points.visible = false;
  }

  update(dt: number, scale: number): void {
    // A scale of 0 means that the present one stays.
    if (scale > 0) this.scale.value = scale;
    const { ps, position, size, color, seed, points } = this;
    let kept = 0;
    for (const puff of ps) {
      puff.t += dt;
      if (puff.t >= puff.life) continue;
      // Compacts in place while reading: `kept` never runs ahead of the puff being read, so no
      // unread entry is overwritten.
      ps[kept] = puff;
      move(puff, dt);
      const s = puff.t / puff.life;
      const { c0, c1 } = puff;
      position.setXYZ(kept, puff.x, puff.y, puff.z);
      // Growth is fast at first: three quarters of it are done at half the lifetime.
      size.setX(kept, puff.s0 + (puff.s1 - puff.s0) * (1 - (1 - s) ** 2));
      // Fades in over the first eighth of the life, then out, so `a` itself is never quite
      // reached: the peak is about 0.84 of it.
      const alpha = puff.a * Math.min(1, 8 * s) * (1 - s) ** 1.3;
      color.setXYZW(kept, channel(c0, c1, s, 16), channel(c0, c1, s, 8), channel(c0, c1, s, 0), alpha);
      seed.setX(kept, puff.seed);
      kept++;
    }
    ps.length = kept;
    points.geometry.setDrawRange(0, kept);
    points.visible = kept > 0;
    if (kept === 0) return;
    for (const attribute of [position, size, color, seed]) {
      // Only the used front part is uploaded. Ranges from a frame that was not drawn would
      // otherwise pile up.
      attribute.clearUpdateRanges();
      attribute.addUpdateRange(0, kept * attribute.itemSize);
      attribute.needsUpdate = true;
    }
  }

  dispose(): void {
    this.points.removeFromParent();
    this.points.geometry.dispose();
    this.points.material.dispose();
  }
}

function move(puff: Puff, dt: number): void {
  // Held at 0 so that a long frame stops a puff instead of throwing it backwards.
  const damp = Math.max(0, 1 - puff.drag * dt);
  puff.vx *= damp;
  puff.vz *= damp;
  puff.vy = puff.vy * damp - puff.grav * dt;
  puff.x += puff.vx * dt;
  puff.y += puff.vy * dt;
  puff.z += puff.vz * dt;
  // The ground lies at 0.05. A puff that arrives at a speed of 2 leaves upwards with 0.4 and keeps
  // its sideways speed.
  if (puff.y >= 0.05) return;
  puff.y = 0.05;
  puff.vy = 0.2 * Math.abs(puff.vy);
}

/**
 * Pixels per unit of size at distance 1, for a full vertical angle in degrees. A height of 1080
 * and 60 degrees give about 935, so a puff of size 0.4 at distance 10 is about 37 pixels wide.
 */
const pointScale = (height: number, fov: number): number => height / (2 * Math.tan((fov * Math.PI) / 360));

/** Smoke and glow together, and what machines make of them. */
export class SmokeGlowClouds {
  private readonly dark: PointCloud;
  private readonly bright: PointCloud;

  constructor(scene: Scene, autoScale = false) {
    this.dark = new PointCloud(scene, touch ? 320 : 900, false);
    this.bright = new PointCloud(scene, touch ? 260 : 700, true);
    // The render hook now sets the scale, so `update` can be given a height of 0 to leave it
    // alone.
    if (autoScale) for (const cloud of [this.dark, this.bright]) followCamera(cloud);
  }

  get live(): boolean {
    return this.dark.live || this.bright.live;
  }

  smoke(x: number, y: number, z: number, options: PuffOptions): void {
    this.dark.add(x, y, z, options);
  }

  glow(x: number, y: number, z: number, options: PuffOptions): void {
    this.bright.add(x, y, z, options);
  }

  clear(): void {
    this.dark.clear();
    this.bright.clear();
  }

  update(dt: number, height: number, fov: number): void {
    const scale = height > 0 ? pointScale(height, fov) : 0;
    this.dark.update(dt, scale);
    this.bright.update(dt, scale);
  }

  dispose(): void {
    this.dark.dispose();
    this.bright.dispose();
  }

  /**
   * Asks for a single puff, so a plume needs repeated calls. More power makes it larger, faster,
   * denser and longer-lived, and above 0.5 also darker at birth.
   */
  exhaust(x: number, y: number, z: number, power = 0): void {
    const look = { c0: power > 0.5 ? 0x2a2624 : 0x3a3634, c1: 0x9a948c, a: 0.55 + 0.2 * power };
    const way = { life: 1.6 + 0.6 * power, vy: 1.4 + 0.6 * power, spread: 0.25, drag: 0.5 };
    this.smoke(x, y, z, { size: 0.22 + 0.12 * power, grow: 4.2, ...way, ...look });
  }

  steam(x: number, y: number, z: number, n = 6, vx = 0, vy = 1.2, vz = 0, size = 0.25): void {
    const look = { c0: 0xf4f4f0, c1: 0xd8dcdc, a: 0.6 };
    this.smoke(x, y, z, { n, size, grow: 4, life: 0.9, vx, vy, vz, spread: 0.6, drag: 2.2, ...look });
  }

  fire(x: number, y: number, z: number, n = 6, width = 0.4, rise = 1.6): void {
    const flame = { c0: 0xffe080, c1: 0xff3a08, a: 0.9, drag: 1.4, life: 0.5, grow: 1.8 };
    this.glow(x, y, z, { n, size: 0.35 + 0.5 * width, vy: rise, spread: 1.4 * width, jitter: width, ...flame });
    const smoke = { c0: 0x2a2220, c1: 0x6a625a, a: 0.5, life: 1.4, grow: 3.5 };
    // Half as many smoke puffs as flames, rounded up: 5 flames bring 3. They start higher and
    // outlive the flames.
    const count = Math.ceil(n / 2);
    this.smoke(x, y + 0.3, z, {
      n: count,
      size: 0.3 + 0.4 * width,
      vy: 0.8 * rise,
      spread: width,
      jitter: width,
      ...smoke,
    });
  }

  sparks(x: number, y: number, z: number, n = 8, speed = 3, color = 0xffc060, size = 0.09): void {
    const look = { c0: 0xfff0c0, c1: color, a: 1, grow: 0.4, life: 0.45 };
    // Sparks shrink to 0.4 of their size and fly in an arc: at speed 3 they rise with about 2.1
    // and turn down after roughly 0.23 seconds.
    this.glow(x, y, z, { n, size, vy: 0.7 * speed, spread: speed, drag: 0.6, grav: 9, ...look });
  }

  dust(x: number, z: number, radius = 0.5, count = 5, color = 0x8a7a64): void {
    // One call per puff, because each needs its own direction away from the centre.
    for (let i = 0; i < count; i++) {
      const angle = 2 * Math.PI * Math.random();
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const way = { vx: cos * 2.4 * radius, vy: 0.4, vz: sin * 2.4 * radius, spread: 0.2, drag: 2.6 };
      const look = { size: 0.3 + 0.25 * radius, grow: 2.6, life: 1.1, c0: color, c1: 0xb8ab94, a: 0.5 };
      this.smoke(x + 0.4 * radius * cos, 0.15, z + 0.4 * radius * sin, { ...way, ...look });
    }
  }

  heal(x: number, y: number, z: number, n = 4, vx = 0, vy = 0.8, vz = 0): void {
    const speed = { vx, vy, vz };
    const light = { c0: 0xb8ffc8, c1: 0x30d070, a: 0.75, drag: 1.2, life: 0.8, grow: 1.6, size: 0.3, spread: 0.35 };
    const mist = { c0: 0xeafff0, c1: 0xc8f0d8, a: 0.4, drag: 1.8, life: 0.9, grow: 3, size: 0.28, spread: 0.4 };
    this.glow(x, y, z, { n, ...speed, ...light });
    this.smoke(x, y, z, { n: Math.ceil(n / 2), ...speed, ...mist });
  }
}

/**
 * Scratch vector for the hook, which would otherwise allocate one per render.
 */
const drawn = new Vector2();

/** Points keep their size in metres whatever they are drawn on. */
function followCamera({ points, scale }: PointCloud): void {
  points.onBeforeRender = (renderer: WebGLRenderer, _scene: Scene, camera: Camera) => {
    // A render target may differ in height from the canvas, so this is looked up for every render.
    const high = renderer.getRenderTarget()?.height ?? renderer.getDrawingBufferSize(drawn).y;
    const wanted = pointScale(high, camera instanceof PerspectiveCamera ? camera.fov : 50);
    if (wanted === scale.value) return;
    scale.value = wanted;
    // Without this the renderer may skip the upload when the material is already in use.
    points.material.uniformsNeedUpdate = true;
  };
}
