/*
 * Builds one group of meshes for a list of falls: a curtain for each, a flat splash where wanted,
 * and a single cloud of points for the spray of them all. The shapes are made once on the
 * processor; after that the movement happens in the shaders, driven by the uniforms the caller
 * shares. Curtain, splash and spray take the landing distance from the same function, so they meet
 * at the foot. The random source runs through the falls in order, so a change to one shifts the
 * draws of those after it.
 */
import {
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  Group,
  Mesh,
  PlaneGeometry,
  Points,
  ShaderMaterial,
  UniformsLib,
  UniformsUtils,
} from 'three';
import type { Uniforms } from '../../../art/models/shapes/material';
import type { Rng } from '../../../art/models/shapes/noise';
import type { FallDef, LiquidColors } from './def';
import { SHADER_NOISE } from './shadernoise';
import type { WorldUniforms } from './uniforms';
import { LAVA_COLORS, liquidInputs } from './water';

/** Falls of water, lava and ice: a curtain over the lip, rings where it lands, and spray. */

type FallKind = NonNullable<FallDef['kind']>;

/**
 * `number` becomes uKind. The shaders test for 0 and 1 by value, and the curtain treats whatever
 * else comes as ice, so the numbers must change in both places.
 */
const KINDS: Readonly<Record<FallKind, { number: number; colors: Required<LiquidColors> }>> = {
  su: { number: 0, colors: { shallow: 0x9be8e2, deep: 0x2b86b8, foam: 0xf6fffd } },
  lav: { number: 1, colors: LAVA_COLORS },
  buz: { number: 2, colors: { shallow: 0xd9f3ff, deep: 0x6fb4dc, foam: 0xffffff } },
};

/**
 * Rows 0 to 4 lie flat from `back` behind the lip up to the lip itself; the other 14 of ROWS make
 * the drop.
 */
const BED_ROWS = 4;
const ROWS = 19;

const SHARED_INPUTS = `
uniform float uTime;
uniform vec3 uLight;
uniform float uGlow;
uniform int uKind;
uniform vec3 uShallow;
uniform vec3 uDeep;
uniform vec3 uFoam;
`;

/**
 * Works on gl_FragColor, so it has to come after the colour is set, at the end of main.
 */
const FINISH = `
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
`;

/**
 * aInfo holds the share across the width, the distance travelled along the surface, and how far
 * the drop has begun, from 0 on the bed to 1. The name mvPosition is needed by three's fog chunk.
 */
const CURTAIN_VERTEX = `
attribute vec3 aInfo;
varying vec3 vInfo;
varying float vY;
#include <fog_pars_vertex>
void main() {
  vInfo = aInfo;
  vY = position.y;
  vec4 mvPosition = modelViewMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}
`;

/**
 * Noise is sampled finely across and coarsely along the flow, which draws it out into streaks, and
 * time slides it downward; ice has speed 0 and stands still. Multiplying by uWidth keeps the
 * streaks the same size on wide and narrow falls. The sides fade over 0.45 and fray only as the
 * drop begins, since `ragged` is scaled by `fall`. Three defines OPAQUE for materials that are not
 * transparent, so lava and ice ignore that fade.
 */
const CURTAIN_PIXEL = `
${SHARED_INPUTS}
uniform float uWidth;
uniform float uHeight;
varying vec3 vInfo;
varying float vY;
#include <fog_pars_fragment>
${SHADER_NOISE}
void main() {
  float u = vInfo.x;
  float along = vInfo.y;
  float fall = smoothstep(0.0, 1.0, vInfo.z);
  float speed = uKind == 0 ? 7.5 : uKind == 1 ? 1.5 : 0.0;
  vec2 q = vec2(u * uWidth, along - uTime * speed);
  float nA = gFbm(q * vec2(1.5, 0.17));
  float nB = gFbm(q * vec2(3.4, 0.33) + 7.0);
  float side = min(u, 1.0 - u) * uWidth;
  float ragged = gNoise(vec2(along * 0.5 - uTime * speed * 0.4, u * 9.0)) - 0.2;
  float a = smoothstep(0.0, 0.45, side - ragged * 0.5 * fall);
  vec3 col;
  if (uKind == 0) {
    float streak = smoothstep(0.38, 0.7, nA) * 0.65 + smoothstep(0.5, 0.75, nB) * 0.5;
    float white = 1.0 - smoothstep(0.0, uHeight * 0.3, vY);
    col = mix(uDeep, uShallow, 0.35 + 0.65 * nB);
    col = mix(col, uFoam, clamp(streak * mix(0.3, 1.0, fall) + white * 0.7, 0.0, 1.0)) * uLight;
    a *= mix(0.72, 0.96, fall);
  } else if (uKind == 1) {
    float crust = smoothstep(0.45, 0.62, nA) * (1.0 - smoothstep(0.55, 0.8, nB) * 0.7);
    vec3 hot = mix(uShallow, uFoam, smoothstep(0.35, 0.8, nB) * 0.8 + (1.0 - fall) * 0.3);
    col = mix(hot * (0.9 + 0.2 * uGlow), uDeep * uLight, crust * 0.85);
  } else {
    float rib = gNoise(vec2(u * uWidth * 3.2, 1.7));
    float ice = gFbm(vec2(u * uWidth * 2.1, along * 0.22));
    col = mix(uDeep, uShallow, 0.3 + 0.7 * rib);
    col = mix(col, uFoam, smoothstep(0.5, 0.72, ice) * 0.75);
    col = mix(col, uDeep * 0.8, (1.0 - smoothstep(0.3, 0.45, rib)) * 0.4);
    vec2 cell = floor(vec2(u * uWidth, along) * 6.0);
    if (gHash(cell) >= 0.985) col += 0.35 * (0.5 + 0.5 * sin(uTime * 2.0 + gHash(cell + 3.1) * 40.0));
    col *= uLight;
  }
  #ifdef OPAQUE
    a = 1.0;
  #endif
  gl_FragColor = vec4(col, a);
  ${FINISH}
}
`;

const SPLASH_VERTEX = `
varying vec2 vAt;
#include <fog_pars_vertex>
void main() {
  vAt = uv * 2.0 - 1.0;
  vec4 mvPosition = modelViewMatrix * vec4(position, 1.0);
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}
`;

/**
 * The fade reaches 0 at r = 1, where the circle touches the plane's sides, so its square corners
 * stay unseen. Taking time away inside the sine makes the rings travel outward. The angle is
 * guarded because atan of two zeros is undefined.
 */
const SPLASH_PIXEL = `
${SHARED_INPUTS}
varying vec2 vAt;
#include <fog_pars_fragment>
${SHADER_NOISE}
void main() {
  float r = length(vAt);
  float angle = r > 0.0 ? atan(vAt.y, vAt.x) : 0.0;
  float n = gFbm(vec2(angle * 2.2, r * 3.0 - uTime * 0.9));
  float ring = smoothstep(0.55, 0.9, sin(r * 9.0 - uTime * 2.6 + n * 5.0) * 0.5 + 0.5);
  float fade = 1.0 - smoothstep(0.25, 1.0, r);
  float core = 1.0 - smoothstep(0.0, 0.6, r);
  if (uKind == 1) {
    vec3 hot = mix(uShallow, uFoam, core * (0.6 + 0.4 * n));
    gl_FragColor = vec4(hot * (0.9 + 0.2 * uGlow), clamp(core + ring * 0.3, 0.0, 1.0) * fade);
  } else {
    float white = (1.0 - smoothstep(0.0, 0.5, r)) * 0.9 + ring * 0.55 + n * 0.35;
    gl_FragColor = vec4(uFoam * uLight, clamp(white, 0.0, 1.0) * fade);
  }
  ${FINISH}
}
`;

/**
 * Each point loops through a life from 0 to 1, in about 3.6 to 6.3 seconds by its second seed,
 * drifting out and up. The sine makes it invisible at both ends, which hides the jump back to the
 * start. Dividing by the depth makes far points smaller.
 */
const SPRAY_VERTEX = `
uniform float uTime;
uniform float uScale;
attribute vec4 aSeed;
varying float vSeen;
#include <fog_pars_vertex>
void main() {
  float life = fract(aSeed.x + uTime * (0.16 + aSeed.y * 0.12));
  float way = aSeed.x * 37.0;
  vec3 at = position + vec3(cos(way), 0.0, sin(way)) * life * aSeed.w;
  at.y += life * (1.6 + aSeed.z * 2.6);
  vSeen = sin(life * 3.14159265) * 0.34;
  vec4 mvPosition = modelViewMatrix * vec4(at, 1.0);
  gl_Position = projectionMatrix * mvPosition;
  gl_PointSize = (1.4 + aSeed.z * 1.6 + life * 2.2) * uScale / -mvPosition.z;
  #include <fog_vertex>
}
`;

const SPRAY_PIXEL = `
uniform vec3 uLight;
varying float vSeen;
#include <fog_pars_fragment>
void main() {
  float a = 1.0 - smoothstep(0.0, 1.0, length(gl_PointCoord * 2.0 - 1.0));
  gl_FragColor = vec4(vec3(0.94, 0.98, 1.0) * uLight, a * a * vSeen);
  ${FINISH}
}
`;

/**
 * `fog: true` lets the renderer fill in the fog uniforms, so every material needs its own copy of
 * them. The uniforms passed in are kept as the same objects, not cloned: a new time set on the
 * shared ones reaches all the falls. Only solid ones write depth, so see-through water does not
 * cut off what is drawn after it.
 */
function fallMaterial(vertexShader: string, fragmentShader: string, uniforms: Uniforms, solid = false): ShaderMaterial {
  return new ShaderMaterial({
    vertexShader,
    fragmentShader,
    uniforms: { ...UniformsUtils.clone(UniformsLib.fog), ...uniforms },
    fog: true,
    side: DoubleSide,
    transparent: !solid,
    depthWrite: solid,
  });
}

/** Lands this far before its lip. */
const outOf = ({ height = 10, out = 1.1 + 0.07 * height }: FallDef): number => out;

/** A bed above the lip, then a curtain that swings outward, fuller in the middle. */
function cascadeGeometry(fall: FallDef, rng: Rng): BufferGeometry {
  // `height` and `foot` are levels on the map's scale, not a length, and height must be above
  // foot, since their difference is a divisor below.
  const { width = 8, height = 10, back = 5, y: foot = -0.18 } = fall;
  const out = outOf(fall);
  // Columns at most 0.9 wide, and no fewer than 4: a width of 8 gives 9.
  const columns = Math.max(4, Math.ceil(width / 0.9));
  const position: number[] = [];
  const info: number[] = [];
  const index: number[] = [];
  for (let column = 0; column <= columns; column++) {
    const u = column / columns;
    const x = (u - 0.5) * width;
    const jitter = (rng() - 0.5) * 0.5;
    // 1 in the middle, 0.75 at both sides, so the sides land closer to the rock.
    const bulge = 1 - (Math.abs(u - 0.5) * 2) ** 3 * 0.25;
    let along = 0;
    let [lastY, lastZ] = [height + 0.04, -back];
    for (let row = 0; row < ROWS; row++) {
      // 0 on the bed, then up to 1 at the last row.
      const s = Math.max(0, (row - BED_ROWS) / (ROWS - 1 - BED_ROWS));
      let y = height + 0.04;
      let z = -back + (back * row) / BED_ROWS;
      if (row > BED_ROWS) {
        y = height + (foot - height) * s ** 1.35;
        // Going outward with the root of the depth fallen gives the arc of thrown water. For
        // height 10, foot -0.18 and out 1.8, row 11 has s = 0.5: y is about 6.0 and z about 1.13
        // in the middle, before jitter. Math.max stops a rounding error from giving the root a
        // negative number.
        z = (out * bulge + jitter * 0.4) * Math.sqrt(Math.max(0, 1 - (y - foot) / (height - foot)));
      }
      along += Math.hypot(y - lastY, z - lastZ);
      [lastY, lastZ] = [y, z];
      position.push(x, y, z);
      info.push(u, along, Math.min(1, 3 * s));
      // The last column and the last row have no neighbour to form a quad with. Vertices are
      // stored column by column, so k + 1 is the next row and k + ROWS the next column.
      if (column === columns || row === ROWS - 1) continue;
      const k = column * ROWS + row;
      index.push(k, k + 1, k + ROWS, k + ROWS, k + 1, k + ROWS + 1);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(position), 3));
  geometry.setAttribute('aInfo', new BufferAttribute(new Float32Array(info), 3));
  geometry.setIndex(index);
  geometry.computeBoundingSphere();
  return geometry;
}

/** Where a fall lands. */
function fallFoot(fall: FallDef): readonly [x: number, z: number] {
  const { at, rot = 0 } = fall;
  const out = outOf(fall);
  // Same turn as the curtain's rotation.y: at (10, 0) with rot of a quarter turn and out 1.8, it
  // lands at (11.8, 0).
  return [at[0] + Math.sin(rot) * out, at[1] + Math.cos(rot) * out];
}

function splash(fall: FallDef, inputs: Uniforms): Mesh {
  const { width = 8, y = -0.18, rot = 0 } = fall;
  const [x, z] = fallFoot(fall);
  const pool = new Mesh(
    new PlaneGeometry(2, 2).rotateX(-Math.PI / 2),
    fallMaterial(SPLASH_VERTEX, SPLASH_PIXEL, inputs),
  );
  pool.position.set(x, y + 0.09, z);
  pool.rotation.y = rot;
  // The plane runs from -1 to 1, so these are half sizes: a width of 8 makes a splash about 9.9 by
  // 6.4.
  pool.scale.set(width * 0.62, 1, Math.max(2.4, width * 0.4));
  pool.renderOrder = 3;
  return pool;
}

function spray(fall: FallDef, rng: Rng, position: number[], seed: number[]): void {
  const { at, rot = 0, width = 8, y = -0.18 } = fall;
  const out = outOf(fall);
  // Seven points per unit of width, 56 for a width of 8.
  for (let i = Math.round(width * 7); i > 0; i--) {
    const e = (rng() - 0.5) * width * 0.95;
    const n = out + (rng() - 0.3) * 1.6;
    // The cloud is shared and has no turn of its own, so `rot` is worked in here, from across and
    // outward to map coordinates. Three numbers go in here and four into `seed`; both lists must
    // stay in step.
    position.push(
      at[0] + e * Math.cos(rot) + n * Math.sin(rot),
      y + 0.2,
      at[1] - e * Math.sin(rot) + n * Math.cos(rot),
    );
    seed.push(rng(), rng(), rng(), 0.6 + rng() * 2.2);
  }
}

export function createCascades(falls: readonly FallDef[], rng: Rng, shared: WorldUniforms): Group {
  const group = new Group();
  group.name = 'caglayanlar';
  const position: number[] = [];
  const seed: number[] = [];
  for (const fall of falls) {
    // The defaults for rot, width and height are written again in the helpers and must agree with
    // them. `foot` here says whether there is a splash, while in cascadeGeometry it is a level.
    const { at, rot = 0, width = 8, height = 10, kind = 'su', colors, foot = true, mist = true } = fall;
    const { number, colors: usual } = KINDS[kind];
    const inputs = { ...shared, ...liquidInputs(usual, colors), uKind: { value: number } };
    const size = { uWidth: { value: width }, uHeight: { value: height } };
    const curtain = new Mesh(
      cascadeGeometry(fall, rng),
      fallMaterial(CURTAIN_VERTEX, CURTAIN_PIXEL, { ...inputs, ...size }, kind !== 'su'),
    );
    curtain.name = `caglayan-${kind}`;
    // Stays at 0 because the geometry already holds the true heights.
    curtain.position.set(at[0], 0, at[1]);
    curtain.rotation.y = rot;
    curtain.renderOrder = 3;
    group.add(curtain);
    if (foot && kind !== 'buz') group.add(splash(fall, inputs));
    if (mist && kind === 'su') spray(fall, rng, position, seed);
  }
  // Without misty water there is no cloud, rather than an empty one.
  if (position.length) {
    const cloud = new BufferGeometry();
    cloud.setAttribute('position', new BufferAttribute(new Float32Array(position), 3));
    cloud.setAttribute('aSeed', new BufferAttribute(new Float32Array(seed), 4));
    const mist = new Points(cloud, fallMaterial(SPRAY_VERTEX, SPRAY_PIXEL, shared));
    mist.name = 'bugu';
    // The shader moves the points away from their stored places, which are what culling would
    // judge by.
    mist.frustumCulled = false;
    // After the curtains and splashes, which have 3, so the mist blends over them.
    mist.renderOrder = 5;
    group.add(mist);
  }
  return group;
}
