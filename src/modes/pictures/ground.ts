import { Color, Mesh, PlaneGeometry, ShaderMaterial, type Texture } from 'three';

/** The island's ground, its ring of sand and the sea around it: one great square that mixes three tiles. */

const ISLAND_RADIUS = 58;
const SHORE = 8;
const SIZE = 6000;
export const HAZE = '#cfe2f0';

const VERTEX = /* glsl */ `
varying vec3 vPlace;
void main() {
  vec4 place = modelMatrix * vec4(position, 1.0);
  vPlace = place.xyz;
  gl_Position = projectionMatrix * viewMatrix * place;
}`;

const FRAGMENT = /* glsl */ `
uniform sampler2D tG;
uniform sampler2D tS;
uniform sampler2D tW;
uniform vec3 uSeam;
uniform float uT;
uniform float uR;
uniform float uShore;
uniform float uFlow;
uniform float uWAsp;
uniform vec3 uHaze;
varying vec3 vPlace;

float hash(vec2 q) {
  return fract(sin(dot(q, vec2(127.1, 311.7))) * 43758.5453);
}
float noise(vec2 p) {
  vec2 i = floor(p);
  vec2 f = fract(p);
  f = f * f * (3.0 - 2.0 * f);
  float low = mix(hash(i), hash(i + vec2(1.0, 0.0)), f.x);
  return mix(low, mix(hash(i + vec2(0.0, 1.0)), hash(i + vec2(1.0, 1.0)), f.x), f.y);
}
/** Where a tile's edges don't meet, its own middle lies over them. */
vec3 tile(sampler2D map, vec2 at, float seam) {
  vec3 color = texture2D(map, at).rgb;
  if (seam < 0.5) return color;
  vec2 edge = abs(fract(at) - 0.5) * 2.0;
  return mix(color, texture2D(map, at + 0.5).rgb, smoothstep(0.55, 1.0, max(edge.x, edge.y)));
}
void main() {
  vec2 p = vPlace.xz;
  float d = length(p) + (noise(p * 0.05) - 0.5) * 14.0 + (noise(p * 0.21) - 0.5) * 3.0;
  vec3 grass = tile(tG, p / 12.0, uSeam.x);
  vec3 sand = tile(tS, p / 8.0, uSeam.y);
  vec2 at = p / vec2(16.0 * uWAsp, 16.0);
  if (uFlow > 0.5) {
    at += uT * vec2(0.015, 0.01);
    at += vec2(sin(at.y * 6.0 + uT * 1.2), cos(at.x * 6.0 + uT)) * 0.012;
  }
  vec3 water = tile(tW, at, uSeam.z);
  float line = uR + uShore;
  water = mix(water, sand * 0.85 + water * 0.3, (1.0 - smoothstep(line, line + 7.0, d)) * 0.45);
  vec3 color = mix(grass, sand, smoothstep(uR - 1.2, uR + 1.2, d));
  color = mix(color, water, smoothstep(line - 0.6, line + 0.8, d));
  float surf = abs(d - line - 0.4 + sin(uT * 1.4 + noise(p * 0.3) * 6.0) * 0.5);
  color = mix(color, vec3(1.0), (1.0 - smoothstep(0.0, 0.9, surf)) * 0.55);
  color = mix(color, uHaze, smoothstep(180.0, 1400.0, distance(vPlace, cameraPosition)) * 0.9);
  gl_FragColor = vec4(color, 1.0);
  #include <colorspace_fragment>
}`;

export class Ground {
  readonly uniforms: {
    readonly tG: { value: Texture };
    readonly tS: { value: Texture };
    readonly tW: { value: Texture };
    /** 1 for each of ground, sand and sea whose picture has a seam. */
    readonly uSeam: { readonly value: [ground: number, sand: number, sea: number] };
    readonly uT: { value: number };
    readonly uR: { readonly value: number };
    readonly uShore: { readonly value: number };
    /** 1 moves a still sea. */
    readonly uFlow: { value: number };
    readonly uWAsp: { value: number };
    readonly uHaze: { readonly value: Color };
  };
  readonly mesh: Mesh;

  constructor(grass: Texture, sand: Texture, sea: Texture) {
    this.uniforms = {
      tG: { value: grass },
      tS: { value: sand },
      tW: { value: sea },
      uSeam: { value: [0, 0, 0] },
      uT: { value: 0 },
      uR: { value: ISLAND_RADIUS },
      uShore: { value: SHORE },
      uFlow: { value: 1 },
      uWAsp: { value: 1 },
      uHaze: { value: new Color(HAZE) },
    };
    const material = new ShaderMaterial({
      vertexShader: VERTEX,
      fragmentShader: FRAGMENT,
      uniforms: this.uniforms,
    });
    this.mesh = new Mesh(new PlaneGeometry(SIZE, SIZE).rotateX(-Math.PI / 2), material);
    this.mesh.renderOrder = -1;
  }
}
