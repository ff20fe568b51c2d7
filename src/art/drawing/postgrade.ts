/*
 * Turns a daylight value into a set of grading numbers and applies them to a drawn picture in one
 * full-screen shader. `gradeAt` blends the constants of `POST_SETTINGS` and keeps no state;
 * `GradeLook.set` writes its result into the uniforms that the material reads, and `encode` picks
 * whether the shader encodes colours itself. The bloom numbers of a grade don't reach this shader:
 * `PostPipeline` hands them to the bloom pass, which runs before the grading. Two further shaders
 * copy a picture, one of them turning texels with infinities or NaNs black.
 */
import { ShaderMaterial, type Texture, Vector3 } from 'three';
import type { Rgb } from '../../core/color';
import { clamp, smoothstep } from '../../core/math';

/** The last touch on the picture: brightness, colour by the time of day, darker corners. */

interface Tints {
  /**
   * Both are offsets per channel, which `gradeAt` weighs and adds to 1.
   */
  readonly shadow: Rgb;
  readonly light: Rgb;
}

/**
 * Dusk, dawn and night hold differences, not final values: at full night the bloom threshold is
 * 1.15 - 0.35 = 0.8. Dawn has only tints, so a low morning sun takes its lift and bloom from dusk.
 */
export const POST_SETTINGS = {
  shade: { radius: 1.4, blend: 1, samples: 16, scale: 0.75, smoothing: 32, smoothRadius: 16 },
  bloom: { strength: 0.32, radius: 0.45, threshold: 1.15 },
  exposure: 1.15,
  grade: { saturation: 1.06, contrast: 1.05, vignette: 0.1, toe: 0.3 },
  dusk: { shadow: [-0.06, -0.025, 0.06], light: [0.045, 0.01, -0.045], lift: 0.008, bloom: 0.08 },
  night: { shadow: [-0.07, -0.015, 0.1], light: [-0.015, 0, 0.035], lift: 0.03, bloom: 0.3, threshold: -0.35 },
  dawn: { shadow: [-0.03, -0.02, 0.04], light: [0.03, -0.004, 0] },
} as const;

interface Grade {
  readonly exposure: number;
  readonly saturation: number;
  readonly contrast: number;
  readonly lift: number;
  /**
   * Factors by now, with 1 leaving a channel alone; the shader goes from `shadow` to `light` as a
   * pixel gets brighter.
   */
  readonly shadow: Rgb;
  readonly light: Rgb;
  readonly bloom: number;
  readonly threshold: number;
}

/** How the picture is graded at a daylight of 0 (midnight) to 1 (noon); without `phases` only its brightness follows. */
export function gradeAt(daylight: number, dawn: boolean, phases = true): Grade {
  const { dusk, night, bloom, grade, exposure } = POST_SETTINGS;
  const dark = phases ? 1 - smoothstep(0.04, 0.3, daylight) : 0;
  // The two weights overlap at low light: at 0.17 `dark` is 0.5 and `twilight` about 0.34. At 0.35
  // they are 0 and 1, and from 0.7 up both are 0, which leaves the tints neutral.
  const twilight = phases ? smoothstep(0.1, 0.28, daylight) * (1 - smoothstep(0.42, 0.7, daylight)) : 0;
  const tints: Tints = dawn ? POST_SETTINGS.dawn : dusk;
  const tint = (a: Rgb, b: Rgb): Rgb => [
    1 + a[0] * twilight + b[0] * dark,
    1 + a[1] * twilight + b[1] * dark,
    1 + a[2] * twilight + b[2] * dark,
  ];
  // Daylight out of range must not push exposure, saturation or contrast past their settings. At 0
  // all three are 1, which changes nothing.
  const day = clamp(daylight, 0, 1);
  return {
    exposure: 1 + (exposure - 1) * day,
    saturation: 1 + (grade.saturation - 1) * day,
    contrast: 1 + (grade.contrast - 1) * day,
    lift: dusk.lift * twilight + night.lift * dark,
    shadow: tint(tints.shadow, night.shadow),
    light: tint(tints.light, night.light),
    bloom: bloom.strength + dusk.bloom * twilight + night.bloom * dark,
    threshold: bloom.threshold + night.threshold * dark,
  };
}

/**
 * Corners come straight from the position, so no camera matrix takes part.
 */
const QUAD_VERTEX = /* glsl */ `
varying vec2 vUv;
void main() {
  vUv = uv;
  gl_Position = vec4( position.xy, 0.0, 1.0 );
}
`;

// Dark and saturated colours keep more of their weakest channel than the plain neutral curve leaves them.
const GRADE_FRAGMENT = /* glsl */ `
uniform sampler2D tDiffuse;
uniform float exposure;
uniform float sat;
uniform float con;
uniform float vig;
uniform float toe;
uniform float lift;
uniform vec3 shT;
uniform vec3 hiT;
varying vec2 vUv;

vec3 neutral( vec3 c ) {
  c *= exposure;
  float x = min( c.r, min( c.g, c.b ) );
  c -= toe * ( x < 0.08 ? x - 6.25 * x * x : 0.04 );
  float peak = max( c.r, max( c.g, c.b ) );
  if ( peak < 0.76 ) return c;
  float d = 0.24;
  float top = 1.0 - d * d / ( peak + d - 0.76 );
  float g = 1.0 - 1.0 / ( 0.15 * ( peak - top ) + 1.0 );
  return mix( c * top / peak, vec3( top ), g );
}

vec3 encoded( vec3 c ) {
  c = max( c, vec3( 0.0 ) );
  return mix( 1.055 * pow( c, vec3( 0.41666 ) ) - 0.055, 12.92 * c, vec3( lessThanEqual( c, vec3( 0.0031308 ) ) ) );
}

void main() {
  vec3 c = neutral( texture2D( tDiffuse, vUv ).rgb );
  #ifdef SRGB_OUT
    c = encoded( c );
  #endif
  float l = dot( c, vec3( 0.2126, 0.7152, 0.0722 ) );
  float chroma = max( c.r, max( c.g, c.b ) ) - min( c.r, min( c.g, c.b ) );
  c = l + ( c - l ) * ( 1.0 + ( sat - 1.0 ) * ( 1.0 - smoothstep( 0.12, 0.42, chroma ) ) );
  c = ( c - 0.5 ) * con + 0.5;
  c *= mix( shT, hiT, smoothstep( 0.05, 0.7, l ) );
  c += lift * ( 1.0 - c ) * ( 1.0 - smoothstep( 0.0, 0.45, l ) );
  vec2 q = vUv - 0.5;
  c *= 1.0 - vig * smoothstep( 0.12, 0.62, 2.0 * dot( q, q ) );
  gl_FragColor = vec4( clamp( c, 0.0, 1.0 ), 1.0 );
}
`;

/** Values that a float buffer may hold but no picture should: they would spread through everything after. */
export const SAFE_COPY = /* glsl */ `
uniform float opacity;
uniform sampler2D tDiffuse;
varying vec2 vUv;
void main() {
  vec4 texel = texture2D( tDiffuse, vUv );
  uvec4 exponent = floatBitsToUint( texel ) & 0x7f800000u;
  if ( any( equal( exponent, uvec4( 0x7f800000u ) ) ) ) texel = vec4( 0.0 );
  gl_FragColor = opacity * clamp( texel, 0.0, 2048.0 );
}
`;

/** A picture as it is. */
export const copyMaterial = (picture: Texture): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: { tDiffuse: { value: picture } },
    vertexShader: QUAD_VERTEX,
    fragmentShader: /* glsl */ `
uniform sampler2D tDiffuse;
varying vec2 vUv;
void main() {
  gl_FragColor = vec4( texture2D( tDiffuse, vUv ).rgb, 1.0 );
}
`,
    depthTest: false,
    depthWrite: false,
    toneMapped: false,
  });

export class GradeLook {
  /**
   * The material holds these very objects as its uniforms, so writing a `value` is enough. They
   * must be declared before `material`, whose initialiser reads them.
   */
  private readonly knobs = {
    tDiffuse: { value: null as Texture | null },
    exposure: { value: 1 },
    sat: { value: 1 },
    con: { value: 1 },
    vig: { value: POST_SETTINGS.grade.vignette },
    toe: { value: POST_SETTINGS.grade.toe },
    lift: { value: 0 },
    shT: { value: new Vector3(1, 1, 1) },
    hiT: { value: new Vector3(1, 1, 1) },
  };
  readonly material = new ShaderMaterial({
    uniforms: this.knobs,
    vertexShader: QUAD_VERTEX,
    fragmentShader: GRADE_FRAGMENT,
    depthTest: false,
    depthWrite: false,
    toneMapped: false,
  });

  set(picture: Texture, grade: Grade): void {
    const { knobs } = this;
    knobs.tDiffuse.value = picture;
    knobs.exposure.value = grade.exposure;
    knobs.sat.value = grade.saturation;
    knobs.con.value = grade.contrast;
    knobs.lift.value = grade.lift;
    knobs.shT.value.fromArray(grade.shadow);
    knobs.hiT.value.fromArray(grade.light);
  }

  /** The screen takes encoded colours, unless the browser does that itself. */
  encode(on: boolean): void {
    // A define is fixed when the program is built, so the change needs the rebuild that
    // `needsUpdate` asks for. That is costly, and `PostPipeline` calls this only when the answer
    // differs from last time.
    this.material.defines = on ? { SRGB_OUT: '' } : {};
    this.material.needsUpdate = true;
  }
}
