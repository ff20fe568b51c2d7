/*
 * Draws the snow, rain, ash or dust of a dungeon as one cloud of points that the vertex shader
 * moves from fixed seeds and the shared clock. On the processor's side `set` only states a wish;
 * `update` must run for `amount` to follow it and for anything to show. When another weather is
 * still visible, the wish waits until `amount` has sunk, and then `begin` copies its row of the
 * table into the uniforms. `inputs` is the link between both sides: the material holds the same
 * value objects, so a write there shows in the next frame. The clock, scale and light come from
 * the shared uniforms, which the world changes.
 */
import {
  AddEquation,
  BufferAttribute,
  BufferGeometry,
  Color,
  CustomBlending,
  OneFactor,
  OneMinusSrcAlphaFactor,
  Points,
  ShaderMaterial,
  Vector2,
  Vector3,
} from 'three';
import type { MapPoint, WeatherKind } from './def';
import type { WorldUniforms } from './uniforms';

interface Weather {
  readonly color: number;
  readonly alpha: number;
  /**
   * Height of the point in world units, before each particle's own factor of 0.6 to 1.4 and the
   * shrinking with distance.
   */
  readonly size: number;
  /** Metres a second, down and across. */
  readonly fall: number;
  /**
   * Metres a second along x and z; each particle takes 0.7 to 1.3 of it.
   */
  readonly drift: MapPoint;
  /**
   * How many metres a particle swings to either side of its way.
   */
  readonly sway: number;
  /** 1 draws thin slanted streaks. */
  readonly streak: number;
  /** Share that glows and rises. */
  readonly ember: number;
}

const WEATHERS: Readonly<Record<WeatherKind, Weather>> = {
  kar: { color: 0xffffff, alpha: 0.9, size: 0.11, fall: 1.5, drift: [1.3, 0.4], sway: 0.6, streak: 0, ember: 0 },
  tipi: { color: 0xf4f9ff, alpha: 0.85, size: 0.13, fall: 3.2, drift: [9, 2.5], sway: 1.3, streak: 0, ember: 0 },
  kul: { color: 0x3a3436, alpha: 0.8, size: 0.09, fall: 0.7, drift: [0.8, 0.3], sway: 0.7, streak: 0, ember: 0.28 },
  yagmur: { color: 0xc9e6f5, alpha: 0.5, size: 0.42, fall: 19, drift: [2.2, 0.6], sway: 0, streak: 1, ember: 0 },
  ciseleme: { color: 0xe6f6fb, alpha: 0.3, size: 0.07, fall: 0.9, drift: [0.6, 0.9], sway: 0.9, streak: 0, ember: 0 },
  toz: { color: 0xfff0dc, alpha: 0.85, size: 0.1, fall: 2.6, drift: [0.3, 0.2], sway: 0.35, streak: 0, ember: 0 },
};

/** The particles fill a box around the focus; who leaves it comes back on the other side. */
const BOX = [44, 15, 36] as const;

/**
 * Nothing is stored between frames: a particle's place is its seed plus speed times time, wrapped
 * by `mod` into the box around the focus. Moving the focus therefore doesn't drag the cloud along.
 * `aSeed.z` is a rank from 0 to 1, and only ranks up to `uAmount` show: at 0.6, about 900 of 1500.
 * `edge` fades particles out over two metres at the sides and near height zero, which hides the
 * jump there.
 */
const VERTEX = `
uniform float uTime;
uniform float uScale;
uniform float uSize;
uniform float uFall;
uniform float uSway;
uniform float uEmber;
uniform float uAmount;
uniform vec2 uDrift;
uniform vec3 uFocus;
attribute vec4 aSeed;
varying float vSeen;
varying float vEmber;
const vec3 BOX = vec3(${BOX.map((side) => side.toFixed(1)).join(', ')});
void main() {
  float ember = step(aSeed.w, uEmber);
  vec3 p = position * BOX;
  p.y += uTime * mix(-uFall * (0.7 + 0.6 * aSeed.x), 1.6 + 1.4 * aSeed.x, ember);
  p.xz += uDrift * uTime * (0.7 + 0.6 * aSeed.y);
  p.x += sin(uTime * (0.6 + aSeed.y) + aSeed.z * 40.0) * uSway;
  p.z += cos(uTime * (0.5 + aSeed.x) + aSeed.z * 23.0) * uSway;
  vec3 c = uFocus + vec3(0.0, BOX.y * 0.5 - 0.5, 0.0);
  p = mod(p - c + BOX * 0.5, BOX) - BOX * 0.5 + c;
  float edge = min(min(BOX.x * 0.5 - abs(p.x - c.x), BOX.z * 0.5 - abs(p.z - c.z)), p.y + 0.3);
  vSeen = step(aSeed.z, uAmount) * smoothstep(0.0, 2.0, edge)
    * mix(1.0, 0.5 + 0.5 * sin(uTime * 5.0 + aSeed.z * 90.0), ember);
  vEmber = ember;
  vec4 seen = modelViewMatrix * vec4(p, 1.0);
  gl_Position = projectionMatrix * seen;
  gl_PointSize = uSize * (0.6 + 0.8 * aSeed.y) * mix(1.0, 0.8, ember) * uScale / -seen.z;
}
`;

/** Colours come premultiplied: ash covers what is behind it, embers only add light. */
const PIXEL = `
uniform vec3 uColor;
uniform vec3 uLight;
uniform float uAlpha;
uniform float uStreak;
varying float vSeen;
varying float vEmber;
void main() {
  if (vSeen < 0.01) discard;
  vec2 q = gl_PointCoord * 2.0 - 1.0;
  q.x += q.y * 0.18 * uStreak;
  float a = (1.0 - smoothstep(0.35, 1.0, length(vec2(q.x * (1.0 + 8.0 * uStreak), q.y)))) * vSeen;
  gl_FragColor = vEmber > 0.5
    ? vec4(vec3(1.0, 0.5, 0.12) * a * 1.4, 0.0)
    : vec4(linearToOutputTexel(vec4(uColor * uLight, 1.0)).rgb, 1.0) * a * uAlpha;
}
`;

/** Always the same cloud, whatever the map's seed. */
function particles(count: number): BufferGeometry {
  let state = 1_234_567;
  const draw = (): number => {
    // `Math.imul` keeps the low 32 bits that a plain product would round away, and `>>> 0` makes
    // them unsigned, so `draw` stays from 0 to just below 1.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
  const position = new Float32Array(count * 3);
  const seed = new Float32Array(count * 4);
  for (let i = 0; i < count; i++) {
    position.set([draw(), draw(), draw()], i * 3);
    // The third seed is the rank, not a draw: places don't depend on it, so a smaller amount thins
    // the cloud evenly.
    seed.set([draw(), draw(), i / count, draw()], i * 4);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setAttribute('aSeed', new BufferAttribute(seed, 4));
  return geometry;
}

/** What falls or drifts through the air of a dungeon. The graphics card moves it. */
export class WeatherParticles {
  readonly points: Points<BufferGeometry, ShaderMaterial>;
  /**
   * The weather begun last; it keeps its name after the air has cleared.
   */
  kind: WeatherKind | null = null;
  /**
   * Share of the particles that shows now; it runs after `target`.
   */
  amount = 0;
  private target = 0;
  /**
   * Waits here while another weather fades out.
   */
  private next: { readonly kind: WeatherKind; readonly amount: number } | null = null;
  /**
   * Change of `amount` per second, so `fade` is the time for a whole step from 0 to 1: 0.6 at a
   * fade of 2.5 is reached after 1.5 seconds.
   */
  private rate = 1;
  private readonly inputs = {
    uSize: { value: 0 },
    uFall: { value: 0 },
    uSway: { value: 0 },
    uEmber: { value: 0 },
    uAlpha: { value: 0 },
    uStreak: { value: 0 },
    uAmount: { value: 0 },
    uDrift: { value: new Vector2() },
    uFocus: { value: new Vector3() },
    uColor: { value: new Color() },
  };

  constructor(shared: WorldUniforms, count = 1500) {
    const material = new ShaderMaterial({
      vertexShader: VERTEX,
      fragmentShader: PIXEL,
      uniforms: { ...shared, ...this.inputs },
      transparent: true,
      depthWrite: false,
      blending: CustomBlending,
      blendEquation: AddEquation,
      blendSrc: OneFactor,
      blendDst: OneMinusSrcAlphaFactor,
    });
    this.points = new Points(particles(count), material);
    this.points.name = 'hava';
    this.points.visible = false;
    // The geometry holds places in a unit cube at the origin, so culling by its bounds would hide
    // a cloud that the shader puts elsewhere.
    this.points.frustumCulled = false;
    this.points.renderOrder = 6;
  }

  /** Fades to this weather, through clear air when another one shows; null clears the air. */
  set(kind: WeatherKind | null, amount = 0.6, fade = 2.5): void {
    // Checked before anything changes, so an unknown name leaves the running fade as it was.
    if (kind && !Object.hasOwn(WEATHERS, kind)) throw new Error(`Bilinmeyen hava: ${kind}`);
    // The floor keeps a fade of zero from dividing by zero.
    this.rate = 1 / Math.max(0.05, fade);
    this.next = null;
    if (!kind) this.target = 0;
    else if (kind === this.kind || !this.kind || this.amount <= 0.001) this.begin(kind, amount);
    else {
      this.next = { kind, amount };
      this.target = 0;
    }
  }

  /**
   * Changes all looks at once, so call it only in clear air or for the kind that already shows.
   * `amount` stays as it is and climbs or sinks from there.
   */
  private begin(kind: WeatherKind, amount: number): void {
    const { size, fall, sway, ember, alpha, streak, drift, color } = WEATHERS[kind];
    const { inputs } = this;
    this.kind = kind;
    this.target = amount;
    this.next = null;
    inputs.uSize.value = size;
    inputs.uFall.value = fall;
    inputs.uSway.value = sway;
    inputs.uEmber.value = ember;
    inputs.uAlpha.value = alpha;
    inputs.uStreak.value = streak;
    inputs.uDrift.value.set(...drift);
    inputs.uColor.value.set(color);
  }

  update(dt: number, focus?: { readonly x: number; readonly z: number }, lift = 0): void {
    const step = dt * this.rate;
    // Moves by at most one step and lands exactly on the target, without swinging past it.
    this.amount += Math.max(-step, Math.min(step, this.target - this.amount));
    if (this.amount <= 0.001 && this.next) this.begin(this.next.kind, this.next.amount);
    this.points.visible = this.amount > 0.001;
    this.inputs.uAmount.value = this.amount;
    // Without a focus the box stays where it was last.
    if (focus) this.inputs.uFocus.value.set(focus.x, lift, focus.z);
  }
}
