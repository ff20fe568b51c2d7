/*
 * Draws the glowing and shading sprites of a world without textures: flat instanced discs on the
 * ground and points that drift in the air. All shapes and movement come from the shaders, so after
 * creation only uniforms need to change. Discs hand out their strength through `userData`, motes
 * take theirs from inputs that the caller keeps. None of them write depth, and their render orders
 * (1 dark, 3 bright, 4 motes) leave 2 for the water between them.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  Color,
  InstancedMesh,
  type IUniform,
  Matrix4,
  NormalBlending,
  PlaneGeometry,
  Points,
  ShaderMaterial,
} from 'three';
import type { Rng } from '../../../art/models/shapes/noise';
import type { TerrainField } from './field';
import type { WorldUniforms } from './uniforms';

/** Soft discs on the ground, dark under things and bright under lamps, and the lights that float over it. */

export interface Disc {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  readonly gy: number;
  readonly color?: number;
}

const DISC_VERTEX = `
varying vec2 vAt;
varying vec3 vTint;
varying float vPhase;
void main() {
  vAt = uv * 2.0 - 1.0;
  vTint = vec3(1.0);
  #ifdef USE_INSTANCING_COLOR
    vTint = instanceColor;
  #endif
  vPhase = instanceMatrix[3].x * 1.7 + instanceMatrix[3].z * 2.3;
  gl_Position = projectionMatrix * modelViewMatrix * instanceMatrix * vec4(position, 1.0);
}
`;

/**
 * The darkness lies in the alpha: full up to 0.15 of the radius, then falling to nothing at the
 * rim. At strength 0.3 the middle has alpha 0.3, and at 0.575 of the radius 0.5 * 0.5 * 0.3 =
 * 0.075.
 */
const SHADOW_PIXEL = `
uniform float uStrength;
varying vec2 vAt;
void main() {
  float a = 1.0 - smoothstep(0.15, 1.0, length(vAt));
  gl_FragColor = vec4(0.02, 0.05, 0.04, a * a * uStrength);
}
`;

/**
 * Added to the picture, so the fade is in the colour and alpha stays 1. The flicker moves between
 * 0.86 and 1, and its phase comes from the disc's position, so that lamps don't flicker in step.
 */
const POOL_PIXEL = `
uniform float uStrength;
uniform float uTime;
varying vec2 vAt;
varying vec3 vTint;
varying float vPhase;
void main() {
  float a = 1.0 - smoothstep(0.0, 1.0, length(vAt));
  float flicker = 0.93 + 0.07 * sin(uTime * 7.0 + vPhase) * sin(uTime * 3.1 + vPhase * 0.6);
  gl_FragColor = vec4(vTint * a * a * uStrength * flicker, 1.0);
}
`;

export type Discs = InstancedMesh<PlaneGeometry, ShaderMaterial> & {
  readonly userData: { uStrength: IUniform<number> };
};

/** Discs that overlap lie a little over each other, so that they don't flicker. */
export function createDiscs(list: readonly Disc[], shared: WorldUniforms, bright: boolean): Discs {
  // Bright discs start at 0 and stay invisible until someone raises the strength.
  const uStrength = { value: bright ? 0 : 0.3 };
  const material = new ShaderMaterial({
    vertexShader: DISC_VERTEX,
    fragmentShader: bright ? POOL_PIXEL : SHADOW_PIXEL,
    uniforms: { uStrength, uTime: shared.uTime },
    transparent: true,
    depthWrite: false,
    blending: bright ? AdditiveBlending : NormalBlending,
  });
  // The plane is 2 wide and laid flat, so scaling it by `r` gives a disc with a radius of `r`.
  const mesh = new InstancedMesh(new PlaneGeometry(2, 2).rotateX(-Math.PI / 2), material, list.length);
  const place = new Matrix4();
  const tint = new Color();
  const lift = bright ? 0.045 : 0.02;
  list.forEach(({ x, z, r, gy, color }, i) => {
    // Seven heights, 0.0015 apart: disc 6 lies 0.009 above disc 0, and disc 7 is back at the
    // bottom. On equal ground the highest dark disc, at 0.029, stays below the lowest bright one,
    // at 0.045.
    mesh.setMatrixAt(i, place.makeScale(r, 1, r).setPosition(x, gy + lift + (i % 7) * 0.0015, z));
    // The first call creates the colour attribute. If no disc has a colour, there is none and the
    // shader falls back to white.
    if (color !== undefined) mesh.setColorAt(i, tint.setHex(color));
  });
  mesh.frustumCulled = false;
  mesh.renderOrder = bright ? 3 : 1;
  // The same uniform object that the material holds, so writing its value here changes the
  // picture.
  return Object.assign(mesh, { userData: { uStrength } });
}

/**
 * Each mote sways around its place by up to 0.9 sideways and 0.4 up or down, with phases from its
 * seed. Size shrinks with depth: 0.08 * 900 / 10 gives about 7 pixels at 10 m. With `uBlink` at 0
 * it shines steadily, at 1 it fades in and out fully.
 */
const MOTE_VERTEX = `
uniform float uTime;
uniform float uScale;
uniform float uSize;
uniform float uBlink;
attribute float aSeed;
varying float vSeen;
void main() {
  float s = aSeed * 6.2831853;
  vec3 at = position + vec3(
    sin(uTime * 0.37 + 3.0 * s) * 0.9,
    sin(uTime * 0.6 + 5.0 * s) * 0.4,
    cos(uTime * 0.31 + 7.0 * s) * 0.9);
  float wave = 0.5 + 0.5 * sin(uTime * (1.2 + aSeed * 1.5) + 11.0 * s);
  vSeen = mix(1.0, smoothstep(0.35, 0.9, wave), uBlink);
  vec4 seen = modelViewMatrix * vec4(at, 1.0);
  gl_Position = projectionMatrix * seen;
  gl_PointSize = uSize * uScale / -seen.z;
}
`;

const MOTE_PIXEL = `
uniform vec3 uColor;
uniform float uPower;
varying float vSeen;
void main() {
  float d = length(gl_PointCoord * 2.0 - 1.0);
  float halo = 1.0 - smoothstep(0.0, 1.0, d);
  gl_FragColor = vec4(uColor * (halo * halo + 0.6 * (1.0 - smoothstep(0.0, 0.3, d))) * vSeen * uPower, 1.0);
}
`;

export interface MoteInputs {
  readonly uColor: IUniform<Color>;
  readonly uPower: IUniform<number>;
  readonly uSize: IUniform<number>;
  readonly uBlink: IUniform<number>;
}

export const moteInputs = (): MoteInputs => ({
  uColor: { value: new Color(0xffffff) },
  uPower: { value: 0.3 },
  uSize: { value: 0.08 },
  uBlink: { value: 0 },
});

export function createMotes(
  count: number,
  field: TerrainField,
  rng: Rng,
  shared: WorldUniforms,
  inputs: MoteInputs,
): Points {
  const position = new Float32Array(count * 3);
  const seed = new Float32Array(count);
  const [hx, hz] = field.half;
  // Four draws for each mote, in a fixed order; changing that order moves them on every map.
  // Heights count from the tier below, and with the least height of 0.5 the sway still leaves 0.1
  // above it.
  for (let i = 0; i < count; i++) {
    const x = rng.range(-hx, hx);
    const y = rng.range(0.5, 2.6);
    const z = rng.range(-hz, hz);
    position.set([x, y + field.tierAt(x, z), z], i * 3);
    seed[i] = rng();
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setAttribute('aSeed', new BufferAttribute(seed, 1));
  // The spread copies only the outer object. The uniforms inside stay shared, so the clock and the
  // caller's inputs reach this shader.
  const material = new ShaderMaterial({
    vertexShader: MOTE_VERTEX,
    fragmentShader: MOTE_PIXEL,
    uniforms: { ...shared, ...inputs },
    transparent: true,
    depthWrite: false,
    blending: AdditiveBlending,
  });
  const motes = new Points(geometry, material);
  // Bounds would be taken from the resting positions and know nothing of the sway in the shader.
  motes.frustumCulled = false;
  motes.renderOrder = 4;
  return motes;
}
