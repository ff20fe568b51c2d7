/*
 * Turns the time of day into light and paints the sky with it. `daylightAt` makes a daylight value
 * from a phase, and `skyColorsAt` blends the two neighbouring key moments around that value into
 * one shared record. The keys for afternoon and noon are partly filled from the world's own
 * colours before each blend. `SkyDome` takes finished colours through `update` and hands them to a
 * shader, which adds glow, stars, clouds and hills by view direction.
 */
import { BackSide, Color, Mesh, ShaderMaterial, SphereGeometry, Vector3 } from 'three';
import { clamp, DEGREE, smoothstep, TAU } from '../../core/math';

/** The colours of the day, and the sky that they are painted on. */

export interface SkyColors {
  readonly zen: Color;
  readonly hor: Color;
  readonly hemiSky: Color;
  readonly hemiGround: Color;
  readonly sun: Color;
  sunI: number;
  hemiI: number;
  /** Where the fog begins and closes. */
  near: number;
  far: number;
  glow: number;
  /** Height of the light above the horizon, in radians. */
  elev: number;
}

type Tints = 'zen' | 'hor' | 'hemiSky' | 'hemiGround' | 'sun';
type Amounts = 'sunI' | 'hemiI' | 'near' | 'far' | 'glow';
interface SkyKey extends Record<Tints, Color>, Record<Amounts, number> {
  readonly d: number;
}

/**
 * The order here and in `AMOUNTS` is the order of the arrays given to `skyKey`; moving a name
 * means moving the numbers of every key.
 */
const TINTS: readonly Tints[] = ['zen', 'hor', 'hemiSky', 'hemiGround', 'sun'];
const AMOUNTS: readonly Amounts[] = ['sunI', 'hemiI', 'near', 'far', 'glow'];

function skyKey(d: number, tints: readonly number[], amounts: readonly number[]): SkyKey {
  const key: Record<string, Color | number> = { d };
  TINTS.forEach((name, i) => {
    key[name] = new Color(tints[i]);
  });
  AMOUNTS.forEach((name, i) => {
    key[name] = amounts[i] ?? 0;
  });
  return key as unknown as SkyKey;
}

/**
 * The first number is the daylight at which the key holds unmixed; between two keys the values are
 * blended.
 */
const NIGHT = skyKey(0, [0x0d1633, 0x2c3a5e, 0x90a6e4, 0x2a2e40, 0x8fa8ff], [0.75, 1.3, 150, 430, 0.35]);
const DUSK = skyKey(0.15, [0x27325f, 0x8c6e90, 0x9aa0d4, 0x3c3644, 0xff8a5c], [0.5, 1.1, 160, 440, 0.9]);
const GOLDEN = skyKey(0.34, [0x5a78b2, 0xf0b083, 0xe2cac4, 0x5a4638, 0xffb676], [1.7, 1.1, 175, 455, 1]);
// Zenith, horizon and light from above of the day come from the world's own sky.
const AFTERNOON = skyKey(0.6, [0, 0, 0, 0x5a4a3a, 0xffe6c4], [1.8, 1.25, 195, 475, 0.45]);
/**
 * Zeros among the tints are only placeholders: `deriveDay` fills the first three, and the next
 * line sets the sun.
 */
const NOON = skyKey(1, [0, 0, 0, 0x5a4a3a, 0], [2.1, 1.55, 200, 480, 0.3]);
NOON.sun.setRGB(1, 0.96, 0.85);
/**
 * Must stay in rising order of `d`, from 0 to 1, since the search in `skyColorsAt` stops at the
 * first key that isn't below the daylight.
 */
const SKY_KEYS = [NIGHT, DUSK, GOLDEN, AFTERNOON, NOON] as const;

const NOON_ZENITH = new Color(0x5a8ad6);
const NOON_HORIZON = new Color(0xe9eff2);
const AFTERNOON_HORIZON = new Color(0xf3e4cc);
/** The horizon of a rosy sky. */
const ROSE = new Color(0xeab0b6);

const MOON_HEIGHT = 42;

/** A phase of the day is 0.25 at noon and 0.75 at midnight. */
export const isMorning = (phase: number): boolean => Math.cos(TAU * phase) > 0;

/** How light it is, 0 to 1. The night begins at half past nine and lasts until shortly before dawn, which is over sooner than an evening. */
export function daylightAt(phase: number): number {
  // A sine over the day: 1 at noon, 0 at midnight, 0.5 halfway between.
  const height = 0.5 + 0.5 * Math.sin(TAU * phase);
  // Morning and evening cut off the dark end at different heights. At 19:00 and at 5:00 the height
  // is about 0.37: the evening keeps all of it, while the morning is left with about 0.1.
  return height * (isMorning(phase) ? smoothstep(0.25, 0.6, height) : smoothstep(0.09, 0.2, height));
}

const out: SkyColors = {
  zen: new Color(),
  hor: new Color(),
  hemiSky: new Color(),
  hemiGround: new Color(),
  sun: new Color(),
  sunI: 0,
  hemiI: 0,
  near: 0,
  far: 0,
  glow: 0,
  elev: 0,
};

/** What `out` was last worked out for: most frames ask for the same light as the one before. */
const last = { daylight: Number.NaN, rosy: false, skyDay: new Color(), hemiDay: new Color() };

/**
 * Noon comes first because the afternoon's zenith is mixed from noon's finished one. Each colour
 * starts with a copy, so the caller's colours stay as they are and repeated calls don't pile up.
 */
function deriveDay(skyDay: Color, hemiDay: Color): void {
  NOON.zen.copy(skyDay).multiplyScalar(0.78).lerp(NOON_ZENITH, 0.42);
  NOON.hor.copy(skyDay).lerp(NOON_HORIZON, 0.28);
  NOON.hemiSky.copy(hemiDay);
  AFTERNOON.zen.copy(NOON.zen).lerp(GOLDEN.zen, 0.15);
  AFTERNOON.hor.copy(skyDay).lerp(AFTERNOON_HORIZON, 0.32);
  AFTERNOON.hemiSky.copy(hemiDay).lerp(GOLDEN.hemiSky, 0.2);
}

/**
 * Colours and lights for a daylight of 0 (midnight) to 1 (noon); a low sun may be `rosy`.
 * The record is used again by the next call.
 */
export function skyColorsAt(daylight: number, rosy: boolean, skyDay: Color, hemiDay: Color): SkyColors {
  // The NaN in `last` equals nothing, so the first call is sure to work the colours out.
  const same = daylight === last.daylight && rosy === last.rosy;
  // Whoever changes the returned record gets those changes back here while the inputs stay the
  // same; `inTwilight` therefore answers with a new record.
  if (same && skyDay.equals(last.skyDay) && hemiDay.equals(last.hemiDay)) return out;
  last.daylight = daylight;
  last.rosy = rosy;
  // Copied, not referenced: a caller may alter its colour in place, and the comparison above would
  // then never notice.
  last.skyDay.copy(skyDay);
  last.hemiDay.copy(hemiDay);
  const x = clamp(daylight, 0, 1);
  deriveDay(skyDay, hemiDay);
  let to: SkyKey = NOON;
  let from: SkyKey = AFTERNOON;
  // Finds the pair of keys around `x`. For 0.5 it passes dusk and golden and stops between golden
  // (0.34) and afternoon (0.6), which gives a `u` of about 0.67. The clamp above guarantees that
  // noon ends the search at the latest.
  for (let i = 0; i < SKY_KEYS.length - 1; i++) {
    from = SKY_KEYS[i] as SkyKey;
    to = SKY_KEYS[i + 1] as SkyKey;
    if (x <= to.d) break;
  }
  const u = smoothstep(from.d, to.d, x);
  for (const name of TINTS) out[name].lerpColors(from[name], to[name], u);
  for (const name of AMOUNTS) out[name] = from[name] + (to[name] - from[name]) * u;
  // The rose fades in from 0.08 to 0.25, stays at its full 0.6 until 0.4 and is gone at 0.62.
  if (rosy) out.hor.lerp(ROSE, 0.6 * smoothstep(0.08, 0.25, x) * (1 - smoothstep(0.4, 0.62, x)));
  // The sun's own height in degrees, from 6 up to 64 at noon.
  const day = 6 + 58 * x ** 1.25;
  // One light serves as moon and sun. Up to 0.1 it stands at the moon's 42 degrees, then glides to
  // the sun's path, which it joins at 0.26, about 17 degrees high.
  out.elev = (MOON_HEIGHT + (day - MOON_HEIGHT) * smoothstep(0.1, 0.26, x)) * DEGREE;
  return out;
}

/**
 * The vertex position serves as the view direction, which holds only while the sphere is centred
 * on the camera.
 */
const VERTEX = /* glsl */ `
varying vec3 vDir;
void main() {
  vDir = position;
  gl_Position = projectionMatrix * modelViewMatrix * vec4( position, 1.0 );
}
`;

/**
 * Layers go from far to near: gradient, glow, stars and the moon's disc, clouds, then hills, so
 * that each covers what lies behind it. The disc sits in the direction of `uSunDir` and shows only
 * when `uNight` is above 0. Both rows of hills fade into `uFog` at their foot, to meet the fogged
 * land without an edge.
 */
const FRAGMENT = /* glsl */ `
uniform vec3 uZen;
uniform vec3 uHor;
uniform vec3 uFog;
uniform vec3 uSunCol;
uniform vec3 uHill;
uniform vec3 uSunDir;
uniform float uGlow;
uniform float uNight;
uniform float uCloud;
uniform float uHills;
uniform float uTime;
varying vec3 vDir;

float hash( vec2 p ) {
  p = fract( p * vec2( 123.34, 456.21 ) );
  p += dot( p, p + 45.32 );
  return fract( p.x * p.y );
}

float grain( vec2 p ) {
  vec2 i = floor( p );
  vec2 f = fract( p );
  f *= f * ( 3.0 - 2.0 * f );
  return mix(
    mix( hash( i ), hash( i + vec2( 1.0, 0.0 ) ), f.x ),
    mix( hash( i + vec2( 0.0, 1.0 ) ), hash( i + vec2( 1.0, 1.0 ) ), f.x ),
    f.y
  );
}

float fbm( vec2 p ) {
  float sum = 0.0;
  float weight = 0.5;
  for ( int i = 0; i < 4; i++ ) {
    sum += weight * grain( p );
    p = 2.03 * p + 7.1;
    weight *= 0.5;
  }
  return sum;
}

float ridge( vec2 e, float a, float k ) {
  float p = 1.0 - abs( sin( 3.0 * a + k ) );
  float q = 0.5 + 0.5 * sin( 7.0 * a + 2.3 * k );
  float s = 0.45 * p * p + 0.2 * q + 0.4 * fbm( 5.0 * e + 3.1 * k );
  return 0.004 + 0.075 * s * s + 0.012 * fbm( 14.0 * e + k );
}

float foot( float h, float top, float bottom ) {
  return 1.0 - smoothstep( bottom, top, h );
}

vec3 clouds( vec3 color, vec3 d ) {
  vec2 w = d.xz / ( d.y + 0.3 ) * 1.3 + vec2( 0.004 * uTime, 0.0 );
  float n = 0.7 * fbm( w ) + 0.3 * fbm( 2.3 * w + 3.0 );
  float cover = smoothstep( 0.5, 0.7, n ) * smoothstep( 0.02, 0.12, d.y ) * ( 1.0 - smoothstep( 0.4, 0.85, d.y ) );
  float bright = clamp( 1.6 * dot( uHor, vec3( 0.3, 0.55, 0.15 ) ), 0.12, 1.0 );
  vec3 light = mix( vec3( 1.0, 0.99, 0.97 ), uSunCol, 0.35 * uGlow ) * bright;
  float lit = smoothstep( 0.45, 0.75, fbm( w - 0.25 * uSunDir.xz ) );
  return mix( color, mix( mix( 0.78 * light, uZen, 0.25 ), light, lit ), 0.9 * cover * uCloud );
}

vec3 hills( vec3 color, vec3 d ) {
  vec2 e = normalize( d.xz + 0.00001 );
  float a = atan( d.z, d.x );
  float far = 1.45 * ridge( e, a, 1.7 ) + 0.014;
  float near = 0.7 * ridge( 1.3 * e, a, 4.1 );
  vec3 farColor = mix( uHor, uHill, 0.3 + 0.28 * clamp( d.y / max( far, 0.001 ), 0.0, 1.0 ) );
  vec3 nearColor = mix( uHor, uHill * vec3( 0.78, 1.1, 0.8 ), 0.74 );
  float farMask = 1.0 - smoothstep( far - 0.003, far + 0.001, d.y );
  float nearMask = 1.0 - smoothstep( near - 0.002, near + 0.001, d.y );
  color = mix( color, mix( farColor, uFog, 0.6 * foot( d.y, far / 4.0, -0.01 ) ), uHills * farMask );
  return mix( color, mix( nearColor, uFog, foot( d.y, 0.6 * near, -0.012 ) ), uHills * nearMask );
}

void main() {
  vec3 d = normalize( vDir );
  float t = pow( smoothstep( -0.02, 0.55, d.y ), 0.65 );
  vec3 color = mix( uHor, uZen, t );
  float s = max( dot( d, uSunDir ), 0.0 );
  // Land and clouds end in the plain colour of the horizon: a glow behind them would draw a line there.
  float above = smoothstep( -0.02, 0.09, d.y );
  color += uSunCol * uGlow * above * ( 0.55 * pow( s, 6.0 ) + 0.35 * pow( s, 48.0 ) ) * ( 1.0 - 0.5 * t );
  if ( uNight > 0.0 ) {
    vec2 g = d.xz / max( 0.08, d.y + 0.25 ) * 90.0;
    float star = step( 0.996, hash( floor( g ) ) ) * smoothstep( 0.08, 0.4, d.y );
    color += vec3( 0.75, 0.8, 1.0 ) * star * uNight * 0.55;
    color += vec3( 0.85, 0.9, 1.0 ) * smoothstep( 0.99955, 0.9997, s ) * uNight * 1.1;
  }
  if ( uCloud > 0.0 && d.y > 0.0 ) color = clouds( color, d );
  if ( uHills > 0.0 && d.y > -0.05 ) color = hills( color, d );
  gl_FragColor = vec4( color, 1.0 );
  #include <colorspace_fragment>
}
`;

interface SkyLook {
  readonly zen: Color;
  readonly hor: Color;
  readonly fog: Color;
  readonly sunDir: Vector3;
  readonly sun: Color;
  readonly glow: number;
  readonly night: number;
  readonly hill: Color;
  readonly time: number;
}

/** A sphere around the camera, drawn before everything else. */
export class SkyDome {
  readonly mesh: Mesh<SphereGeometry, ShaderMaterial>;
  readonly u = {
    uZen: { value: new Color() },
    uHor: { value: new Color() },
    uFog: { value: new Color() },
    uSunCol: { value: new Color() },
    uHill: { value: new Color(0x4a5a58) },
    uSunDir: { value: new Vector3(0, 1, 0) },
    uGlow: { value: 0 },
    uNight: { value: 0 },
    uCloud: { value: 0 },
    uHills: { value: 0 },
    uTime: { value: 0 },
  };
  ultra = false;

  constructor(readonly hillsOk: boolean) {
    // The camera sits inside the sphere, hence the back faces. Without depth test and depth
    // writing, the dome never hides anything that is drawn after it.
    const material = new ShaderMaterial({
      uniforms: this.u,
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      side: BackSide,
      fog: false,
      depthTest: false,
      depthWrite: false,
      toneMapped: false,
    });
    this.mesh = new Mesh(new SphereGeometry(500, 32, 16), material);
    this.mesh.renderOrder = -1_000_000;
    this.mesh.frustumCulled = false;
    // `update` writes both matrices itself; automatic updates would rebuild them from the mesh's
    // unused position.
    this.mesh.matrixAutoUpdate = this.mesh.matrixWorldAutoUpdate = false;
  }

  get hillsOn(): boolean {
    return this.ultra && this.hillsOk;
  }

  update(at: Vector3, look: SkyLook): void {
    this.mesh.matrix.makeTranslation(at);
    // Set directly, so a parent's transform has no effect on the dome.
    this.mesh.matrixWorld.copy(this.mesh.matrix);
    const { u } = this;
    // Values are copied into the existing uniforms, so the caller may reuse its colours and
    // vectors afterwards.
    u.uZen.value.copy(look.zen);
    u.uHor.value.copy(look.hor);
    u.uFog.value.copy(look.fog);
    u.uSunDir.value.copy(look.sunDir);
    u.uSunCol.value.copy(look.sun);
    u.uHill.value.copy(look.hill);
    u.uGlow.value = look.glow;
    u.uNight.value = look.night;
    u.uCloud.value = this.ultra ? 1 : 0;
    // Clouds need only `ultra`, hills also the permission given to the constructor.
    u.uHills.value = this.hillsOn ? 1 : 0;
    u.uTime.value = look.time;
  }
}

/** What the horizon of a late afternoon above the clouds fades into. */
export const CLOUD_HAZE = new Color(0xd9dfe6);
/**
 * Horizon, fog and hill share one colour object, so changing one in place changes all three and
 * `CLOUD_HAZE`.
 */
export const ABOVE_CLOUDS: SkyLook = {
  zen: new Color(0x5f93d2),
  hor: CLOUD_HAZE,
  fog: CLOUD_HAZE,
  hill: CLOUD_HAZE,
  sun: new Color(0xffcf96),
  sunDir: new Vector3(-0.72, 0.2, -0.66).normalize(),
  glow: 0.42,
  night: 0,
  time: 0,
};
