/*
 * Draws a moon that is fixed in the upper right of the picture, and snow that falls over a disc of
 * ground. Tension sets level and the camera's look sets fade; from these two update derives the
 * moon's size and opacity and the number of flakes drawn. The flakes are placed once, when the
 * object is made; afterwards the clock alone moves them, in the vertex shader.
 */
import {
  BufferAttribute,
  BufferGeometry,
  Mesh,
  type PerspectiveCamera,
  PlaneGeometry,
  Points,
  type Scene,
  ShaderMaterial,
  Vector3,
} from 'three';
import { clamp, smoothstep } from '../../core/math';
import { MOON_NOISE, MOON_OUTPUT } from './moonshader';

/** The moon over the great isle in the sky and the snow under it: both grow with the tension there. */

const FULL_TENSION = 10;
const FLAKES = { touch: 1400, desk: 3200 } as const;
/** Share of the flakes that weak devices draw. */
const LOW_SHARE = 0.35;
const SNOW_HEIGHT = 48;
/** Half the side of its square, this far before the camera, at this place of the picture. */
const SIZE = 92;
/**
 * The moon's sheet isn't depth tested but is still clipped, so this has to stay nearer than the
 * camera's far plane.
 */
const AWAY = 500;
const SPOT = { x: 0.6, y: 0.52 } as const;
/** Metres beyond the isle's edge from which it is still looked at. */
const MARGIN = 60;

/**
 * The centre in uView is already in the camera's space, so just the projection is applied and the
 * mesh's own position has no effect.
 */
const MOON_VERTEX = /* glsl */ `
uniform float uSize;
uniform vec3 uView;
varying vec2 vAt;
void main() {
  vAt = position.xy;
  gl_Position = projectionMatrix * vec4(uView + vec3(position.xy * uSize, 0.0), 1.0);
}`;

/**
 * Across the sheet vAt runs from -1 to 1. Inside R the point is read as a place on a ball, from
 * which come the turning surface and its shading; outside, glow, star and frost die away with e,
 * the distance from the rim. The cosine of 3 * angle peaks six times a turn in size, which makes
 * the star's six long arms. Alpha ends at radius 1, so the square's corners don't show.
 */
const MOON_FRAGMENT = /* glsl */ `
uniform float uTime;
uniform float uLevel;
uniform float uFade;
varying vec2 vAt;
${MOON_NOISE}
const float R = 0.24;

vec3 disc(vec2 s, float pulse) {
  vec3 n = vec3(s, sqrt(max(0.0, 1.0 - dot(s, s))));
  vec2 land = 1.7 * vec2(atan(n.x, n.z) + 0.01 * uTime, asin(clamp(n.y, -1.0, 1.0)));
  float plains = smoothstep(0.4, 0.7, cloudNoise(1.4 * land + 5.0));
  float cracks = 0.6 * (1.0 - smoothstep(0.0, 0.035, abs(cloudNoise(4.0 * land) - 0.5)));
  vec3 color = mix(vec3(0.93, 0.96, 1.0), vec3(0.55, 0.7, 0.9), 0.8 * plains);
  color = mix(color, vec3(0.62, 0.78, 0.98), cracks);
  color = mix(color, vec3(1.0), 0.8 * smoothstep(0.55, 0.85, abs(n.y)));
  color *= 0.88 + 0.22 * cloudNoise(12.0 * land);
  color *= 0.5 + 0.55 * max(dot(n, normalize(vec3(0.35, 0.4, 0.85))), 0.0);
  color = color * (0.55 + 0.45 * pow(n.z, 0.4)) + 0.6 * pow(1.0 - n.z, 3.0) * vec3(0.75, 0.9, 1.0);
  return color * (0.76 + 0.16 * uLevel) * (1.0 + pulse) / 2.0;
}

void main() {
  float t = uTime, L = uLevel, r = length(vAt), e = max(r - R, 0.0), angle = atan(vAt.y, vAt.x);
  float pulse = 1.0 + (0.05 + 0.18 * L) * sin(t * (1.0 + 1.6 * L)) * smoothstep(0.2, 0.7, L);
  float glow = (0.25 + 0.95 * L) * pulse
    * (0.7 * exp(-e * (20.0 - 10.0 * L)) + 0.22 * exp(-e * (8.0 - 3.0 * L)) + 0.06 * L * exp(-3.0 * e));
  float six = 3.0 * (angle + 0.02 * t);
  float arms = pow(abs(cos(six)), 60.0) + 0.45 * pow(abs(cos(six + 1.5708)), 90.0);
  float star = arms * exp(-e * (6.0 - 2.5 * L)) * smoothstep(0.35, 0.95, L) * (0.8 + 0.2 * sin(2.3 * t));
  float frost = cloudNoise(vec2(2.0 * angle + 0.03 * t, 6.0 * r - 0.05 * t)) * exp(-4.0 * e) * (0.15 + 0.35 * L);
  vec3 color = mix(vec3(0.78, 0.9, 1.0), vec3(1.0), clamp(1.5 * star + 0.3 * glow, 0.0, 1.0));
  float alpha = clamp(glow + star + frost, 0.0, 1.0) * (1.0 - smoothstep(0.82, 1.0, r));

  float inside = 1.0 - smoothstep(R - 0.004, R + 0.004, r);
  if (inside > 0.0) {
    color = mix(color, disc(vAt / R, pulse), inside);
    alpha = mix(alpha, 0.85 + 0.15 * smoothstep(0.0, 0.4, L), inside);
  }

  float bands = band(vAt.y + 0.05 + 0.03 * sin(0.05 * t), 6.0) + 0.6 * band(vAt.y - 0.17, 8.0);
  float noise = 0.7 * cloudNoise(vec2(2.4 * vAt.x - 0.03 * t, 7.0 * vAt.y + 3.0))
    + 0.3 * cloudNoise(vec2(5.0 * vAt.x - 0.05 * t, 12.0 * vAt.y));
  float cover = 0.6 * smoothstep(0.45, 0.75, noise) * min(bands, 1.0) * (1.0 - smoothstep(0.25, 0.6, r));
  color = mix(color, vec3(0.88, 0.93, 1.0) * (0.5 + 0.5 * L), cover);
  alpha = max(alpha, 0.7 * cover) * uFade;
  if (alpha < 0.003) discard;
  ${MOON_OUTPUT}
}`;

/**
 * The mod sends a flake that has passed the ground back to the top: one from 10 at speed 4 is at
 * -10 after 5 seconds, which becomes 38 of 48. At both ends vShown is 0, so the jump isn't seen.
 */
const SNOW_VERTEX = /* glsl */ `
attribute float aSpd;
uniform float uTime;
uniform float uH;
uniform float uScale;
varying float vShown;
void main() {
  vec3 at = position;
  float y = mod(position.y - aSpd * uTime, uH);
  at.x += 1.6 * sin(0.5 * uTime + 7.0 * aSpd) + 0.5 * sin(1.7 * uTime + position.x);
  at.z += 1.6 * cos(0.4 * uTime + 5.0 * aSpd);
  at.y = y;
  vShown = smoothstep(0.0, 2.0, y) * (1.0 - smoothstep(0.8 * uH, uH, y));
  vec4 seen = modelViewMatrix * vec4(at, 1.0);
  gl_Position = projectionMatrix * seen;
  gl_PointSize = clamp((0.16 + 0.03 * aSpd) * uScale / max(1.0, -seen.z), 1.5, 26.0);
}`;

const SNOW_FRAGMENT = /* glsl */ `
varying float vShown;
void main() {
  float soft = 1.0 - smoothstep(0.15, 0.5, length(gl_PointCoord - 0.5));
  if (soft * vShown < 0.01) discard;
  gl_FragColor = vec4(vec3(0.94, 0.97, 1.0), 0.85 * soft * vShown);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

function moonShader(): ShaderMaterial {
  return new ShaderMaterial({
    uniforms: {
      uTime: { value: 0 },
      uSize: { value: SIZE },
      uLevel: { value: 0 },
      uFade: { value: 0 },
      uView: { value: new Vector3(0, 0, -AWAY) },
    },
    vertexShader: MOON_VERTEX,
    fragmentShader: MOON_FRAGMENT,
    transparent: true,
    depthWrite: false,
    depthTest: false,
    fog: false,
  });
}

function snowfall(count: number, x: number, z: number, radius: number): BufferGeometry {
  // A fixed seed gives the same snow each time. Places are drawn without regard to the index, so
  // the first flakes of the list cover the whole disc, just thinner; update relies on that.
  let s = 9137;
  const random = (): number => {
    s = (Math.imul(1_103_515_245, s) + 12_345) >>> 0;
    return s / 2 ** 32;
  };
  const places = new Float32Array(3 * count);
  const speeds = new Float32Array(count);
  for (let i = 0; i < count; i++) {
    const angle = 2 * Math.PI * random();
    // The root spreads the flakes evenly over the area: a draw of 0.25 gives half the radius, and
    // that inner disc holds a quarter of the area.
    const away = radius * Math.sqrt(random());
    places.set([x + away * Math.cos(angle), SNOW_HEIGHT * random(), z + away * Math.sin(angle)], 3 * i);
    speeds[i] = 2 + 4 * random();
  }
  return new BufferGeometry()
    .setAttribute('position', new BufferAttribute(places, 3))
    .setAttribute('aSpd', new BufferAttribute(speeds, 1));
}

const forward = new Vector3();

export class FrostMoon {
  readonly moon = new Mesh(new PlaneGeometry(2, 2), moonShader());
  readonly snow: Points<BufferGeometry, ShaderMaterial>;
  private readonly flakes: number;
  /** Strength, 0 to 1; below 0 before the first frame. */
  private level = -1;
  private fade = 0;

  constructor(
    scene: Scene,
    private readonly x: number,
    private readonly z: number,
    private readonly radius: number,
    touch: boolean,
  ) {
    this.flakes = touch ? FLAKES.touch : FLAKES.desk;
    this.snow = new Points(
      snowfall(this.flakes, x, z, radius),
      new ShaderMaterial({
        uniforms: { uTime: { value: 0 }, uH: { value: SNOW_HEIGHT }, uScale: { value: 900 } },
        vertexShader: SNOW_VERTEX,
        fragmentShader: SNOW_FRAGMENT,
        transparent: true,
        depthWrite: false,
      }),
    );
    this.snow.geometry.setDrawRange(0, 0);
    // Culling goes by the geometry's own place, which the shaders override, so it has to be off.
    this.moon.visible = this.snow.visible = this.moon.frustumCulled = this.snow.frustumCulled = false;
    this.moon.renderOrder = 5;
    scene.add(this.moon, this.snow);
  }

  get shown(): boolean {
    return this.moon.visible || this.snow.visible;
  }

  hide(): void {
    // The level stays, so the next sight fades in from nothing at the strength it had.
    this.fade = 0;
    this.moon.visible = this.snow.visible = false;
  }

  update(dt: number, time: number, tension: number, low: boolean, pixelRatio: number, camera: PerspectiveCamera): void {
    const wish = clamp(tension / FULL_TENSION, 0, 1);
    // The first call takes the wish as it is; later ones close the gap at a rate of 0.6 a second,
    // 1.8 percent at dt 0.03.
    this.level = this.level < 0 ? wish : this.level + (wish - this.level) * Math.min(1, 0.6 * dt);
    const seen = this.inSight(camera);
    // Takes two thirds of a second from 0 to 1 or back.
    this.fade = clamp(this.fade + (seen ? 1.5 : -1.5) * dt, 0, 1);
    this.moon.visible = this.fade > 0;
    if (this.moon.visible) this.shine(time, camera);

    // It thins out with the moon: all flakes at once would be seen to go.
    const share = this.level < 0.05 ? 0 : this.level ** 0.8 * (low ? LOW_SHARE : 1) * this.fade;
    this.snow.visible = share > 0;
    if (!this.snow.visible) return;
    const { uTime, uScale } = this.snow.material.uniforms;
    if (uTime) uTime.value = time;
    if (uScale) uScale.value = 900 * pixelRatio;
    // At level 0.5, fully faded in and not on low, 3200 * 0.5 ** 0.8 draws the first 1838 flakes.
    this.snow.geometry.setDrawRange(0, Math.round(this.flakes * share));
  }

  /** Whether the camera looks down at the isle. */
  private inSight(camera: PerspectiveCamera): boolean {
    camera.getWorldDirection(forward);
    // A level or upward look doesn't meet the ground, and a nearly level one would divide by
    // almost 0.
    if (forward.y >= -0.05) return false;
    // Length of the look down to y = 0: from a height of 31 with forward.y at -0.43 it is 72
    // metres.
    const way = -camera.position.y / forward.y;
    const [x, z] = [camera.position.x + way * forward.x, camera.position.z + way * forward.z];
    return Math.hypot(x - this.x, z - this.z) < this.radius + MARGIN;
  }

  /** It keeps its place in the picture, wherever the camera goes. */
  private shine(time: number, { fov, aspect }: PerspectiveCamera): void {
    const { uTime, uLevel, uSize, uFade, uView } = this.moon.material.uniforms;
    // Half the picture's height at that distance; the 360 halves fov while turning it into
    // radians. For fov 40 it is 182, so at aspect 1.5 the moon stands 164 to the right and 95 up.
    const half = AWAY * Math.tan((fov * Math.PI) / 360);
    if (uTime) uTime.value = time;
    if (uLevel) uLevel.value = this.level;
    // Grows from 78 when calm to 110 at full tension.
    if (uSize) uSize.value = SIZE * (0.85 + 0.35 * this.level);
    if (uFade) uFade.value = smoothstep(0, 1, this.fade);
    (uView?.value as Vector3 | undefined)?.set(SPOT.x * half * aspect, SPOT.y * half, -AWAY);
  }
}
