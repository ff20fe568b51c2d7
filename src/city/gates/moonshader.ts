/*
 * Holds the shader that draws the moon on a flat square, with its noise and its colour output kept
 * as text that can be put into a fragment shader. The vertex part turns the square to the camera
 * and works out how much of it shows; the fragment part builds the picture from noise and distance
 * alone, without a texture. `cloudNoise` adds five ever finer layers whose weights sum to just
 * under 1, so its result stays between 0 and 1. The output text expects `color` and `alpha` to be
 * set before it.
 */
import { ShaderMaterial } from 'three';

/** The Crimson Moon as a picture that always faces the camera: disc, halo, and clouds that pass before it. */

/** Half the side of the square that holds moon and halo, in metres. */
const MOON_SIZE = 42;

/** Chance, smooth noise and clouds; both moons are made of them. */
export const MOON_NOISE = /* glsl */ `
float cellHash(vec2 q) { return fract(sin(dot(q, vec2(127.1, 311.7))) * 43758.5453); }
float smoothNoise(vec2 q) {
  vec2 i = floor(q), f = fract(q);
  f = f * f * (3.0 - 2.0 * f);
  float low = mix(cellHash(i), cellHash(i + vec2(1.0, 0.0)), f.x);
  return mix(low, mix(cellHash(i + vec2(0.0, 1.0)), cellHash(i + vec2(1.0)), f.x), f.y);
}
float cloudNoise(vec2 q) {
  float sum = 0.0, weight = 0.5;
  for (int i = 0; i < 5; i++) {
    sum += weight * smoothNoise(q);
    q = 2.03 * q + vec2(1.7, 9.2);
    weight *= 0.5;
  }
  return sum;
}
float band(float y, float width) { return exp(-y * y * width * width); }`;

/** Colours are chosen as they look on a screen; the renderer wants light. */
export const MOON_OUTPUT = /* glsl */ `
  color = clamp(color, 0.0, 4.0);
  color = mix(pow((color + 0.055) / 1.055, vec3(2.4)), color / 12.92, vec3(lessThanEqual(color, vec3(0.04045))));
  gl_FragColor = vec4(color, alpha);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>`;

/**
 * Only the centre goes through the model and view matrices; the corners are added afterwards in
 * view space, which keeps the square facing the camera whatever the mesh's rotation. The plane
 * must span -1 to 1, so that uSize is half the side and `vAt` measures from the middle. Since the
 * square isn't drawn where its geometry lies, culling by the geometry would be wrong. `vShown`
 * depends on how steeply the camera looks down on the centre: full up to a height share of 0.25,
 * half at 0.335, none from 0.42.
 */
const VERTEX = /* glsl */ `
uniform float uSize;
varying vec2 vAt;
varying float vShown;
void main() {
  vAt = position.xy;
  // Whoever looks down on the land wants to see that and not the moon.
  vec3 down = cameraPosition - (modelMatrix * vec4(0.0, 0.0, 0.0, 1.0)).xyz;
  vShown = 1.0 - smoothstep(0.25, 0.42, normalize(down).y);
  vec4 centre = modelViewMatrix * vec4(0.0, 0.0, 0.0, 1.0);
  centre.xy += position.xy * uSize;
  gl_Position = projectionMatrix * centre;
}`;

/**
 * Layers are laid in order: halo, disc, clouds, flash. The flash comes after the clouds so that it
 * shines over them, and `vShown` is multiplied in last because it has to fade everything alike. R
 * is a share of the square: 0.27 of 42 gives a disc about 11.3 in radius. `open` takes the halo to
 * nothing between 0.75 and 1, or the square's edges would show. The small lower limits on r and
 * sum prevent a division by zero, and the one under the root in `disc` keeps pixels just past the
 * rim valid.
 */
const FRAGMENT = /* glsl */ `
uniform float uTime;
uniform float uFlash;
varying vec2 vAt;
varying float vShown;
${MOON_NOISE}
const float R = 0.27;

vec2 turned(vec2 v, float a) { return vec2(cos(a) * v.x - sin(a) * v.y, sin(a) * v.x + cos(a) * v.y); }

float craters(vec2 q, vec2 light) {
  vec2 cell = floor(q), at = fract(q);
  float sum = 0.0;
  for (int i = -1; i <= 1; i++) {
    for (int j = -1; j <= 1; j++) {
      vec2 next = vec2(float(i), float(j)), id = cell + next;
      if (cellHash(id + 3.1) < 0.62) continue;
      vec2 v = (at - next - 0.2 - 0.6 * vec2(cellHash(id), cellHash(id + 5.3))) / (0.14 + 0.2 * cellHash(id + 9.7));
      float d = length(v);
      sum += (1.0 - smoothstep(0.85, 1.0, d)) * (0.55 * dot(v, light) - 0.12);
      sum += 0.12 * smoothstep(0.9, 1.0, d) * (1.0 - smoothstep(1.1, 1.35, d));
    }
  }
  return sum;
}

vec3 disc(vec2 s) {
  float t = uTime;
  vec3 n = vec3(s, sqrt(max(0.0, 1.0 - dot(s, s))));
  vec2 land = 1.6 * vec2(atan(n.x, n.z) + 0.012 * t, asin(clamp(n.y, -1.0, 1.0)));
  float seas = smoothstep(0.42, 0.68, cloudNoise(1.3 * land + 2.0));
  vec2 light = normalize(vec2(0.35, 0.45));
  float relief = craters(2.6 * land, light) + 0.55 * craters(6.0 * land + 11.0, light);
  vec3 color = mix(vec3(1.0, 0.3, 0.24), vec3(0.5, 0.05, 0.1), 0.9 * seas);
  color *= (0.85 + 0.3 * cloudNoise(14.0 * land)) * (1.0 + relief);
  color *= 0.45 + 0.6 * max(dot(n, normalize(vec3(-0.35, -0.45, 0.82))), 0.0);
  color *= 0.5 + 0.5 * pow(n.z, 0.45);
  float rim = pow(1.0 - n.z, 3.0) * (0.35 + 0.65 * max(dot(s, vec2(-0.6, -0.8)), 0.0));
  return color + 0.9 * rim * vec3(1.0, 0.42, 0.32);
}

void main() {
  float t = uTime, r = length(vAt), e = max(r - R, 0.0);
  vec2 way = vAt / max(r, 0.0001);
  float open = 1.0 - smoothstep(0.75, 1.0, r);
  float pulse = 0.92 + 0.08 * sin(1.3 * t) + 0.03 * sin(3.7 * t);
  float glow = (0.75 * exp(-16.0 * e) + 0.38 * exp(-5.0 * e) + 0.14 * exp(-2.0 * e)) * pulse;
  float rays = 1.6 * pow(cloudNoise(3.2 * turned(way, 0.025 * t) + 4.0), 2.2)
    + 1.2 * pow(cloudNoise(5.5 * turned(way, -0.018 * t) - (3.0 * r - 0.12 * t)), 3.0);
  float corona = 0.55 * rays * exp(-4.2 * e) * smoothstep(R - 0.01, R + 0.04, r);
  float ring = 0.12 * pulse * band(r - 1.55 * R - 0.012 * sin(0.7 * t), 38.0);
  float sum = glow + corona + ring;
  vec3 color = (glow * vec3(1.0, 0.18, 0.22) + corona * vec3(1.0, 0.42, 0.3) + ring * vec3(1.0, 0.5, 0.45))
    / max(sum, 0.0001);
  float alpha = clamp(sum, 0.0, 1.0) * open;

  float inside = 1.0 - smoothstep(R - 0.004, R + 0.004, r);
  if (inside > 0.0) {
    color = mix(color, disc(vAt / R), inside);
    alpha = mix(alpha, 1.0, inside);
  }

  float bands = band(vAt.y + 0.06 - 0.03 * sin(0.05 * t), 5.0) + 0.7 * band(vAt.y - 0.2, 7.0);
  float noise = 0.7 * cloudNoise(vec2(2.2 * vAt.x - 0.035 * t, 7.5 * vAt.y + 3.0))
    + 0.3 * cloudNoise(vec2(5.0 * vAt.x - 0.06 * t, 12.0 * vAt.y));
  float cover = 0.85 * smoothstep(0.42, 0.72, noise) * min(bands, 1.0) * (1.0 - smoothstep(0.3, 0.7, r));
  float lit = 0.7 * exp(-6.0 * e) * (1.0 - smoothstep(0.52, 0.72, noise));
  color = mix(color, mix(vec3(0.24, 0.05, 0.09), vec3(0.85, 0.2, 0.2), lit), cover);
  alpha = max(alpha, cover);

  color += vec3(1.0, 0.35, 0.3) * uFlash * (0.5 * inside + 0.8 * exp(-6.0 * e));
  alpha = max(alpha, 0.6 * uFlash * exp(-5.0 * e) * open);
  alpha *= vShown;
  if (alpha < 0.003) discard;
  ${MOON_OUTPUT}
}`;

/**
 * Each call makes a material with uniforms of its own, so moons can differ in time and flash. Both
 * start at 0 and move only when the owner writes them. The soft edges need blending, and without
 * depth writes the square's faint parts don't hide what is drawn after it.
 */
export const bloodMoonShader = (): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: { uTime: { value: 0 }, uSize: { value: MOON_SIZE }, uFlash: { value: 0 } },
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    transparent: true,
    depthWrite: false,
    fog: false,
  });
