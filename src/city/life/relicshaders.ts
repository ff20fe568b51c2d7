/*
 * Holds the shader code of the relic's light and dust and makes a material from it by layer name.
 * The geometry stays as it was built: the vertex code spreads, throws or lifts it according to the
 * uniforms, and hands positions and tones to the fragment code through the varyings.
 * relicLayerMaterial joins a shared head, the layer's own code and a common ending.
 */
import { AddEquation, CustomBlending, DoubleSide, type IUniform, OneFactor, ShaderMaterial, ZeroFactor } from 'three';

/** The light that comes down with the relic, layer by layer: what each looks like at a moment. */

/** Every layer of one effect reads the same record. */
export type RelicUniforms = Record<
  | 'uTime'
  /** Seconds since it struck, and since the running wave began; -1 without one. */
  | 'uImpactAge'
  | 'uPulseAge'
  /** Of the running wave, and the farthest it gets. */
  | 'uRadius'
  | 'uMaxRadius'
  | 'uColor'
  | 'uDetail',
  IUniform
>;

/**
 * Goes into both stages, so their varyings agree. A layer that reads vShown or vTone in its
 * fragment code must set it in its vertex code; the flat ones set just vAt.
 */
const HEAD = /* glsl */ `
uniform float uTime;
uniform float uImpactAge;
uniform float uPulseAge;
uniform float uRadius;
uniform float uMaxRadius;
uniform vec3 uColor;
uniform float uDetail;
varying vec2 vAt;
varying float vShown;
varying float vTone;
`;

/**
 * faced moves the centre into view space first and adds the corner there, which keeps the quad
 * turned to the camera. The corner thereby misses the model's scale, so the length of the first
 * matrix column puts it back; this counts on a scale that is equal along the axes.
 */
const VERTEX_HEAD = /* glsl */ `${HEAD}
attribute vec4 aSeed;
/** A point of a quad that faces the camera. */
vec4 faced(vec3 at, float size) {
  vec4 seen = modelViewMatrix * vec4(at, 1.0);
  seen.xy += position.xy * size * length(modelMatrix[0].xyz);
  return projectionMatrix * seen;
}
`;

/**
 * noise blends the hashes of four grid corners; a step of one row adds 57 to the number that is
 * hashed. line is full up to 0.4 of its width and gone at the width: with 0.1, full to 0.04 and
 * nothing from 0.1 on.
 */
const FRAGMENT_HEAD = /* glsl */ `${HEAD}
const float TURN = 6.2831853;
float hash(float n) { return fract(sin(n * 127.1) * 43758.5453); }
float noise(vec2 q) {
  vec2 i = floor(q), f = fract(q);
  f = f * f * (3.0 - 2.0 * f);
  float a = i.x + 57.0 * i.y;
  return mix(mix(hash(a), hash(a + 1.0), f.x), mix(hash(a + 57.0), hash(a + 58.0), f.x), f.y);
}
float line(float d, float width) { return 1.0 - smoothstep(0.4 * width, width, abs(d)); }
`;

/** Flat on the ground; `reach` is a radius. */
const flat = (reach: string): string => /* glsl */ `
void main() {
  vAt = position.xz;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position.x * ${reach}, 0.09, position.z * ${reach}, 1.0);
}`;

interface RelicLayer {
  readonly vertex: string;
  /**
   * Must leave main open and set gl_FragColor by its end: the material adds the color conversion
   * and the closing brace.
   */
  readonly fragment: string;
  readonly additive: boolean;
}

/**
 * Worked out in polar form, with r = 1 at 6.4 units. The two large triangles stand a sixth of a
 * turn apart and make a star, while the small one turns the other way. The letters fill 30 cells
 * between r = 0.7 and 0.86; hashes of the cell's number choose the strokes, so a letter keeps its
 * shape as the ring turns. The fade from 11.35 to 12.2 repeats fade0 and fade1 of the timeline and
 * has to change with them.
 */
const SIGIL: RelicLayer = {
  vertex: flat('6.4'),
  fragment: /* glsl */ `
/** The sides of a triangle that turns. */
float triangle(vec2 p, float turn, float size) {
  float a = atan(p.y, p.x) + turn;
  float side = cos(mod(a, TURN / 3.0) - TURN / 6.0) * length(p);
  return line(side - 0.5 * size, 0.014);
}
void main() {
  float r = length(vAt), a = atan(vAt.y, vAt.x);
  if (r > 1.0) discard;
  float light = line(r - 0.97, 0.018) + 0.7 * line(r - 0.9, 0.01) + 0.8 * line(r - 0.66, 0.014) + line(r - 0.3, 0.016);
  light += 0.9 * triangle(vAt, 0.35 * uTime, 0.9) + 0.9 * triangle(vAt, 0.35 * uTime + TURN / 6.0, 0.9);
  light += 0.7 * triangle(vAt, -0.6 * uTime, 0.56);
  // Letters between the outer circles
  float cell = (a / TURN + 0.02 * uTime) * 30.0, id = mod(floor(cell), 30.0);
  vec2 sign = vec2(fract(cell), (r - 0.7) / 0.16);
  if (uDetail > 0.5 && sign.y > 0.0 && sign.y < 1.0 && sign.x > 0.2 && sign.x < 0.8) {
    float stem = line(sign.x - (hash(id) > 0.5 ? 0.28 : 0.72), 0.11);
    float slant = line(sign.x - mix(0.28, 0.72, hash(id + 9.0) > 0.5 ? sign.y : 1.0 - sign.y), 0.1);
    float roof = line(sign.y - (hash(id + 40.0) > 0.5 ? 0.88 : 0.12), 0.14);
    light += 0.8 * max(stem, hash(id + 70.0) > 0.4 ? slant : roof);
  }
  light += 0.25 * exp(-5.0 * r) + 0.1 * (1.0 - r);
  light *= 0.85 + 0.15 * sin(3.0 * uTime);
  float shown = smoothstep(0.0, 0.9, uTime) * (1.0 - smoothstep(11.35, 12.2, uTime));
  gl_FragColor = vec4(mix(uColor, vec3(1.0), 0.3), min(1.0, light) * shown);`,
  additive: true,
};

/**
 * The ring runs out at 1.5 of the radius a second, so after 0.4 seconds it is at 0.6, or 4.2
 * units. The fade from r = 0.8 to 1 keeps the sheet's square corners dark. At 0.65 seconds, when
 * sync hides the layer, exp(-5 * age) is down to about 0.04.
 */
const IMPACT: RelicLayer = {
  vertex: flat('7.0'),
  fragment: /* glsl */ `
void main() {
  float r = length(vAt), a = atan(vAt.y, vAt.x), age = max(uImpactAge, 0.0);
  float rays = 0.6 + 0.4 * noise(vec2(a * 5.0, 2.0));
  float light = exp(-4.0 * r) * rays * 2.4 + line(r - 1.5 * age, 0.12);
  gl_FragColor = vec4(mix(uColor, vec3(1.0), 0.7), light * exp(-5.0 * age) * (1.0 - smoothstep(0.8, 1.0, r)));`,
  additive: true,
};

/**
 * d is the distance from the front, negative inside. The trail fades slowly behind it, to 0.22 at
 * d = -2, and fast ahead of it, to 0.11 at d = 0.5. The extra tenth of the radius leaves room for
 * that glow when the wave is at its farthest. The fade ends at 1.6, the pulseLife of the timeline.
 */
const WAVE: RelicLayer = {
  vertex: flat('uMaxRadius * 1.1'),
  fragment: /* glsl */ `
void main() {
  float d = length(vAt) * uMaxRadius * 1.1 - uRadius;
  float trail = d < 0.0 ? exp(0.75 * d) : exp(-9.0 * d * d);
  float light = exp(-8.0 * d * d) + 0.55 * trail * (0.5 + 0.5 * sin(6.0 * d - 5.0 * uTime));
  float fade = 1.0 - smoothstep(0.7, 1.6, uPulseAge);
  gl_FragColor = vec4(mix(uColor, vec3(1.0), 0.35 * exp(-20.0 * d * d)), 0.85 * light * fade);`,
  additive: true,
};

/**
 * Follows at 0.72 of the wave's radius. The 12 must stay a whole number, or the pattern would
 * break where the angle jumps from half a turn to minus half a turn.
 */
const ECHO: RelicLayer = {
  vertex: flat('uMaxRadius'),
  fragment: /* glsl */ `
void main() {
  float r = length(vAt) * uMaxRadius, a = atan(vAt.y, vAt.x);
  float ring = line(r - 0.72 * uRadius, 0.16) * (0.55 + 0.45 * cos(12.0 * a + 2.0 * uTime));
  gl_FragColor = vec4(uColor, 0.6 * ring * (1.0 - smoothstep(0.5, 1.5, uPulseAge)));`,
  additive: true,
};

/** A wall of mist that rolls outward at the height of a man's chest. */
const SMOKE_RING: RelicLayer = {
  vertex: /* glsl */ `
void main() {
  vAt = vec2(uv.x, uv.y);
  float high = 0.5 + 0.8 * min(1.0, uPulseAge);
  vec3 at = vec3(position.x * uRadius * 0.96, 1.1 + position.y * 2.0 * high, position.z * uRadius * 0.96);
  gl_Position = projectionMatrix * modelViewMatrix * vec4(at, 1.0);
}`,
  fragment: /* glsl */ `
void main() {
  float mist = noise(vec2(vAt.x * 34.0 + uTime, vAt.y * 3.0 - 1.4 * uTime));
  if (uDetail > 0.5) mist = 0.65 * mist + 0.35 * noise(vec2(vAt.x * 90.0 - uTime, vAt.y * 7.0));
  float edge = sin(3.14159 * vAt.y);
  float fade = smoothstep(0.0, 0.15, uPulseAge) * (1.0 - smoothstep(0.6, 1.55, uPulseAge));
  gl_FragColor = vec4(mix(uColor, vec3(1.0), 0.45), 0.3 * smoothstep(0.25, 0.8, mist) * edge * fade);`,
  additive: true,
};

/**
 * vAt.y is 0 at the lower end, by the relic, so the light is strongest there and down to a third
 * halfway up. It is gone at 1.48, when sync hides the layer.
 */
const STREAK: RelicLayer = {
  vertex: /* glsl */ `
void main() {
  vAt = uv;
  gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.0);
}`,
  fragment: /* glsl */ `
void main() {
  float light = pow(1.0 - vAt.y, 1.6) * (0.7 + 0.3 * noise(vec2(vAt.x * 20.0, vAt.y * 4.0 + 9.0 * uTime)));
  gl_FragColor = vec4(mix(uColor, vec3(1.0), 0.5), 0.55 * light * (1.0 - smoothstep(1.3, 1.48, uTime)));`,
  additive: true,
};

/** Earth that is thrown up: fine at first, and lumps that fall back. */
const thrown = (speed: string, size: string): string => /* glsl */ `
void main() {
  vAt = position.xy;
  vTone = aSeed.w;
  float age = max(uImpactAge, 0.0), a = aSeed.x * 6.2831853;
  float out_ = 0.5 + 0.9 * aSeed.y + age * ${speed} * (0.3 + aSeed.z);
  float y = 0.15 + age * (2.5 + 5.0 * aSeed.w) - 7.5 * age * age;
  vShown = 1.0 - smoothstep(0.8, 1.5, age);
  gl_Position = faced(vec3(cos(a) * out_, max(0.1, y), sin(a) * out_), ${size});
}`;

/**
 * A puff grows to 2.5 times its size in the first second. vTone is the same seed that sets the
 * upward speed, so the lighter grains also fly higher. Blended normally, because added light could
 * not show dark earth.
 */
const DUST: RelicLayer = {
  vertex: thrown('3.4', '(0.07 + 0.16 * aSeed.z) * (1.0 + 1.5 * max(uImpactAge, 0.0))'),
  fragment: /* glsl */ `
void main() {
  float soft = 1.0 - smoothstep(0.3, 1.0, length(vAt) * 2.0);
  gl_FragColor = vec4(mix(vec3(0.3, 0.22, 0.13), vec3(0.62, 0.52, 0.36), vTone), 0.55 * soft * vShown);`,
  additive: false,
};

/**
 * The quad faces the camera, so the lump is turned inside it, by up to 4.5 radians a second either
 * way. What lies outside the diamond is cut away, and a slanted line parts a dark side from a
 * light one.
 */
const CHUNKS: RelicLayer = {
  vertex: thrown('2.6', '0.16 + 0.26 * aSeed.z'),
  fragment: /* glsl */ `
void main() {
  float turn = 9.0 * uTime * (vTone - 0.5);
  vec2 p = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * vAt;
  if (abs(p.x) + 0.7 * abs(p.y) > 0.34 + 0.1 * vTone) discard;
  vec3 stone = mix(vec3(0.16, 0.14, 0.12), vec3(0.36, 0.32, 0.27), step(0.0, p.x + 0.4 * p.y));
  gl_FragColor = vec4(stone, vShown);`,
  additive: false,
};

/** Dust that spreads low over the ground. */
const SKIRT: RelicLayer = {
  vertex: flat('5.5'),
  fragment: /* glsl */ `
void main() {
  float r = length(vAt), age = max(uImpactAge, 0.0);
  float front = 0.25 + 0.7 * (1.0 - exp(-2.6 * age));
  float cloud = noise(vAt * 7.0 + 3.0) * 0.7 + noise(vAt * 15.0) * 0.3;
  float ring = smoothstep(front - 0.4, front, r) * (1.0 - smoothstep(front, front + 0.12, r));
  gl_FragColor = vec4(0.55, 0.46, 0.33, 0.7 * ring * smoothstep(0.2, 0.7, cloud) * (1.0 - smoothstep(0.4, 1.5, age)));`,
  additive: false,
};

/** Sparks that rise from the circle as long as it shines. */
const MOTES: RelicLayer = {
  vertex: /* glsl */ `
void main() {
  vAt = position.xy;
  float life = fract(uTime * (0.22 + 0.2 * aSeed.w) + aSeed.z), a = aSeed.x * 6.2831853 + 0.4 * uTime;
  float away = 0.8 + 5.4 * sqrt(aSeed.y);
  vShown = sin(3.14159 * life) * smoothstep(1.3, 2.2, uTime) * (1.0 - smoothstep(11.6, 12.7, uTime));
  gl_Position = faced(vec3(cos(a) * away, 0.2 + 3.4 * life, sin(a) * away), 0.1 + 0.14 * aSeed.w);
}`,
  fragment: /* glsl */ `
void main() {
  float light = pow(max(0.0, 1.0 - 2.0 * length(vAt)), 2.0);
  gl_FragColor = vec4(mix(uColor, vec3(1.0), 0.5), light * vShown);`,
  additive: true,
};

/** By name; the order is that in which they are drawn. */
const RELIC_LAYERS = {
  'relic-sigil': SIGIL,
  'relic-impact': IMPACT,
  'relic-healing-wave': WAVE,
  'relic-healing-echo': ECHO,
  'relic-magic-smoke-ring': SMOKE_RING,
  'relic-streak': STREAK,
  'relic-skirt': SKIRT,
  'relic-dust': DUST,
  'relic-chunks': CHUNKS,
  'relic-motes': MOTES,
} as const satisfies Readonly<Record<string, RelicLayer>>;
export type RelicLayerName = keyof typeof RELIC_LAYERS;

/** Light adds itself to the picture and leaves its alpha alone. */
export function relicLayerMaterial(name: RelicLayerName, uniforms: RelicUniforms): ShaderMaterial {
  const { vertex, fragment, additive } = RELIC_LAYERS[name];
  // The blending below no longer weighs the color by alpha, so it is done here: 0.8 at an alpha of
  // 0.5 adds 0.4.
  const end = additive ? 'gl_FragColor.rgb *= gl_FragColor.a;' : '';
  const blending = additive
    ? ({
        blending: CustomBlending,
        blendEquation: AddEquation,
        blendSrc: OneFactor,
        blendDst: OneFactor,
        blendSrcAlpha: ZeroFactor,
        blendDstAlpha: OneFactor,
      } as const)
    : {};
  // The uniforms are handed on as they are, not cloned, so what sync writes reaches every layer. A
  // single pass keeps three from drawing the back and front sides in turn.
  return new ShaderMaterial({
    uniforms,
    vertexShader: VERTEX_HEAD + vertex,
    fragmentShader: `${FRAGMENT_HEAD}${fragment}
  gl_FragColor = linearToOutputTexel(gl_FragColor);
  ${end}
}`,
    transparent: true,
    depthWrite: false,
    side: DoubleSide,
    forceSinglePass: true,
    toneMapped: false,
    fog: false,
    ...blending,
  });
}
