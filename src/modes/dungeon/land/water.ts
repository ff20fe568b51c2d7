/*
 * Makes the single mesh that shows all liquid of a map and paints it in a patched Lambert
 * material. Grid cells near water become triangles whose corners carry the distance to the shore
 * and the data of the nearest channel; the pixel shader decides from these what is wet. Surges
 * never touch the geometry: whoever runs them writes head and tail into `uSurge`, and the shader
 * reveals that stretch of the channel. Water and lava share one program and differ only in
 * uniforms.
 */
import { BufferAttribute, BufferGeometry, Color, type IUniform, Mesh, MeshLambertMaterial, Vector2 } from 'three';
import { type Uniforms, writeAfter } from '../../../art/models/shapes/material';
import type { LiquidColors, MapDefinition } from './def';
import { WATER_LEVEL } from './field';
import { SHADER_NOISE } from './shadernoise';
import type { Surface } from './surface';
import type { WorldUniforms } from './uniforms';

/** One surface for all ponds, streams and surge channels of a map, of water or of lava. */

export type Liquid = 'su' | 'lav';

/**
 * In lava, `deep` colours the crust, `shallow` the melt, and `foam` its hottest parts.
 */
export const LAVA_COLORS = { shallow: 0xff5a12, deep: 0x2a1310, foam: 0xffd76a } as const;
const WATER_COLORS = { shallow: 0x6fdccf, deep: 0x1f72a8, foam: 0xf2fffb } as const;
/**
 * Slots in `uSurge`, and so the most channels that can run separately: the shader clamps the index
 * to 0 to 3, and higher ones would follow the last slot. It is written into the shader text, so it
 * must stay a whole number.
 */
const CHANNELS = 4;

/**
 * `vFlow` holds the distance to the nearest channel, its index, the length along it and the offset
 * to the side. The index is interpolated across a triangle like the rest, which is why the shader
 * rounds it before use.
 */
const INPUTS = `
uniform float uTime;
uniform vec3 uShallow;
uniform vec3 uDeep;
uniform vec3 uFoam;
uniform float uLava;
uniform float uGlow;
uniform float uShine;
uniform float uFlow;
uniform vec2 uSurge[${CHANNELS}];
varying float vShore;
varying vec4 vFlow;
varying vec2 vAt;
`;

/** Crust drifts over the melt; none forms along the shore and at the front of a surge. */
const LAVA = `
vec4 lavaSurface(vec2 q, float d, float n, float front, float drift, out vec3 glow) {
  vec2 warp = vec2(gNoise(q * 0.5 + uTime * 0.05), gNoise(q * 0.5 + 31.0 - uTime * 0.04));
  Cell v = gVoro(q * 0.5 + warp * 0.55 + drift * uTime * vec2(0.03, 0.017));
  float molten = smoothstep(0.34, 0.62, gFbm(q * 0.16 + vec2(0.0, uTime * 0.012) + 5.0));
  float plate = smoothstep(0.04, 0.2 + molten * 0.5, v.edge) * (1.0 - molten * 0.55) * (1.0 - front)
    * smoothstep(0.02, 0.4, d + (n - 0.5) * 0.3);
  float pulse = 0.82 + 0.18 * sin(uTime * 1.3 + v.rnd * 19.0 + n * 4.0);
  vec3 hot = mix(uShallow, uFoam,
    clamp(molten * 0.45 + front * 0.8 + (1.0 - smoothstep(0.0, 0.05, v.edge)) * 0.5, 0.0, 1.0));
  vec3 crust = uDeep * (0.65 + 0.7 * fract(v.rnd * 7.3)) * (0.85 + 0.3 * gNoise(q * 3.1));
  glow = hot * (1.0 - plate) * pulse * (0.85 + 0.25 * uGlow) + uShallow * plate * 0.07;
  return vec4(mix(hot * 0.5, crust, plate), 1.0);
}
`;

/**
 * `d` grows from the shore inwards: the colour is fully deep at 1.7, and opacity rises from 0.6 to
 * 0.9 at 1.5, while foam pushes it to 0.96. Streaks and a foaming front are added only in a
 * running surge.
 */
const WATER = `
vec4 waterSurface(vec2 q, float d, float n, float front, float running, out vec3 glow) {
  vec3 col = mix(uShallow, uDeep, smoothstep(0.0, 1.7, d));
  vec2 warp = vec2(gNoise(q * 0.7 + uTime * 0.11), gNoise(q * 0.7 + 31.0 - uTime * 0.09)) * 1.1;
  Cell a = gVoro(q * 0.8 + uTime * vec2(0.10, 0.06) + warp);
  Cell b = gVoro(q * 1.3 - uTime * vec2(0.08, -0.05) - warp * 0.8);
  float net = (1.0 - smoothstep(0.0, 0.10, a.edge)) * 0.6 + (1.0 - smoothstep(0.0, 0.07, b.edge)) * 0.4;
  col += uFoam * net * net * 0.2 * smoothstep(0.15, 0.9, d);
  col = mix(col, uDeep * 0.82,
    smoothstep(0.45, 0.75, gFbm(q * 0.35 - uTime * 0.03)) * 0.35 * smoothstep(0.3, 1.2, d));
  float rings = smoothstep(0.78, 0.95, sin((d - uTime * 0.22) * 7.0 + n * 5.0)) * (1.0 - smoothstep(0.25, 1.3, d)) * 0.5;
  float foam = clamp(1.0 - smoothstep(0.05, 0.15, d + (n - 0.5) * 0.25) + rings, 0.0, 1.0);
  if (running > 0.5) {
    float streak = smoothstep(0.5, 0.8, gFbm(q * vec2(1.7, 0.3) + 4.0));
    foam = clamp(foam + streak * 0.6 + front * (0.6 + 0.4 * n), 0.0, 1.0);
  }
  col = mix(col, uFoam, foam);
  glow = col * uShine * (0.5 + 0.3 * uGlow) * (0.85 + 0.3 * n);
  return vec4(col, mix(mix(0.6, 0.9, smoothstep(0.0, 1.5, d)), 0.96, foam));
}
`;

/** A surge channel shows only where its surge is; its pattern slides along with it. */
const SURFACE = `
vec4 liquidColor(out vec3 glow) {
  float still = -vShore - 0.17;
  float bed = -vFlow.x - 0.10;
  vec2 surge = uSurge[int(clamp(floor(vFlow.y + 0.5), 0.0, ${CHANNELS - 1}.0))];
  float ahead = surge.x - vFlow.z;
  float wet = smoothstep(0.0, 0.7, ahead) * smoothstep(0.0, 2.0, vFlow.z - surge.y) * step(0.01, surge.x - surge.y);
  float inStill = smoothstep(-0.14, -0.02, still);
  float inBed = smoothstep(-0.14, -0.02, bed) * wet;
  if (max(inStill, inBed) < 0.004) discard;
  bool running = inBed > inStill;
  float d = running ? bed : still;
  vec2 q = running ? vec2(vFlow.w, vFlow.z - uTime * uFlow) : vAt;
  float front = running ? 1.0 - smoothstep(0.0, 2.6, ahead) : 0.0;
  float n = gFbm(q * 1.2 + uTime * 0.12);
  vec4 col = uLava > 0.5
    ? lavaSurface(q, d, n, front, running ? 0.0 : 1.0, glow)
    : waterSurface(q, d, n, front, running ? 1.0 : 0.0, glow);
  return vec4(col.rgb, col.a * max(inStill, inBed));
}
`;

function waterMaterial(inputs: Uniforms): MeshLambertMaterial {
  // White, as the shader overwrites the diffuse colour with its own; the Lambert lighting still
  // works on the result. Without depth writing, the transparent surface doesn't hide what is drawn
  // after it.
  const material = new MeshLambertMaterial({ color: 0xffffff, transparent: true, depthWrite: false });
  material.onBeforeCompile = (shader) => {
    // Puts the uniform objects themselves into the shader, so later writes to their values arrive
    // without compiling again.
    Object.assign(shader.uniforms, inputs);
    const declared =
      'attribute float aShore;\nattribute vec4 aFlow;\nvarying float vShore;\nvarying vec4 vFlow;\nvarying vec2 vAt;';
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <common>', declared);
    const passed = 'vShore = aShore;\nvFlow = aFlow;\nvAt = position.xz;';
    shader.vertexShader = writeAfter(shader.vertexShader, '#include <begin_vertex>', passed);
    // GLSL needs a function before its first use: noise before the two liquids, and both before
    // the function that picks one.
    const painters = INPUTS + SHADER_NOISE + LAVA + WATER + SURFACE;
    let pixel = writeAfter(shader.fragmentShader, '#include <common>', painters);
    // `ownLight` is declared here and added to the emission further down, so this chunk has to
    // come before the emissive one, as it does in the Lambert shader.
    pixel = writeAfter(pixel, '#include <color_fragment>', 'vec3 ownLight;\ndiffuseColor = liquidColor(ownLight);');
    pixel = writeAfter(pixel, '#include <emissivemap_fragment>', 'totalEmissiveRadiance += ownLight;');
    shader.fragmentShader = pixel;
  };
  // One key for all liquids, since the shader text never depends on the inputs. If it ever does,
  // the key has to tell the variants apart, or materials would get each other's program.
  material.customProgramCacheKey = () => 'world-water';
  return material;
}

/** Cells of the grid that reach into water, with shared corners; null without any. */
function* waterGeometry(surface: Surface, terraced: boolean): Generator<void, BufferGeometry | null> {
  const { columns, rows, x0, z0, dx, dz, still, channel, flow, tier } = surface;
  // Maps a grid point to its vertex, -1 while it has none; `used` maps back from vertex to grid
  // point.
  const corner = new Int32Array(columns * rows).fill(-1);
  const used: number[] = [];
  const index: number[] = [];
  // Distances are negative inside water. The shader shows nothing until about 0.03 inside a pond's
  // edge, or 0.04 outside a channel's, so cells dropped beyond 0.1 can't cut into a visible shore.
  const dry = (i: number): boolean => (still[i] as number) > 0.1 && (channel[i] as number) > 0.1;
  const vertex = (i: number): number => {
    // `push` returns the new length, so one less is the index of the vertex just added.
    // Neighbouring cells that ask again get the same one.
    if (corner[i] === -1) corner[i] = used.push(i) - 1;
    return corner[i] as number;
  };
  for (let row = 0; row < rows - 1; row++) {
    for (let column = 0; column < columns - 1; column++) {
      const i = row * columns + column;
      const below = i + columns;
      // A single corner near water keeps the cell. Channel beds count too, even while dry, because
      // a surge may fill them later.
      if (dry(i) && dry(i + 1) && dry(below) && dry(below + 1)) continue;
      // Second is the corner below, third the one to the right. In this order both triangles face
      // up; swapped, they would be culled from above.
      const [a, b, c, d] = [vertex(i), vertex(below), vertex(i + 1), vertex(below + 1)];
      index.push(a, b, c, c, b, d);
    }
    if (row % 4 === 3) yield;
  }
  // An empty mesh is avoided here, and createWater passes the null on to its caller.
  if (!used.length) return null;
  const position = new Float32Array(used.length * 3);
  const normal = new Float32Array(used.length * 3);
  const shore = new Float32Array(used.length);
  const flows = new Float32Array(used.length * 4);
  // Undoes row * columns + column: with 5 columns, point 13 is column 3 in row 2.
  used.forEach((i, at) => {
    // Without terraces everything lies at one level. With them each corner takes the height of its
    // own tier.
    const y = WATER_LEVEL + (terraced ? (tier[i] as number) : 0);
    position.set([x0 + (i % columns) * dx, y, z0 + Math.floor(i / columns) * dz], at * 3);
    normal[at * 3 + 1] = 1;
    shore[at] = still[i] as number;
    // The distance goes first, and the three flow numbers follow it in the order that the shader
    // expects.
    flows[at * 4] = channel[i] as number;
    flows.set(flow.subarray(i * 3, i * 3 + 3), at * 4 + 1);
  });
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.setAttribute('normal', new BufferAttribute(normal, 3));
  geometry.setAttribute('aShore', new BufferAttribute(shore, 1));
  geometry.setAttribute('aFlow', new BufferAttribute(flows, 4));
  geometry.setIndex(index);
  geometry.computeBoundingSphere();
  return geometry;
}

export interface WaterMesh extends Mesh<BufferGeometry, MeshLambertMaterial> {
  readonly userData: {
    /** How fast the pattern of a surge slides, m/s. */
    readonly uFlow: IUniform<number>;
    /** For each channel, how far along it the wet stretch begins (x) and ends (y). */
    readonly uSurge: IUniform<Vector2[]>;
  };
}

interface WaterOptions {
  readonly liquid: Liquid;
  readonly colors: MapDefinition['waterColors'];
  readonly terraced: boolean;
}

/** The three colours of a liquid, a map's own over the usual ones. */
export function liquidInputs(usual: Required<LiquidColors>, colors: LiquidColors = {}): Uniforms {
  // Defaults apply to each colour by itself, so a map can change just one.
  const { shallow = usual.shallow, deep = usual.deep, foam = usual.foam } = colors;
  return {
    uShallow: { value: new Color(shallow) },
    uDeep: { value: new Color(deep) },
    uFoam: { value: new Color(foam) },
  };
}

export function* createWater(
  surface: Surface,
  shared: WorldUniforms,
  { liquid, colors, terraced }: WaterOptions,
): Generator<void, WaterMesh | null> {
  const geometry = yield* waterGeometry(surface, terraced);
  if (!geometry) return null;
  const lava = liquid === 'lav';
  // Head and tail both at -4 mean dry, as the shader needs the head ahead of the tail. A surge
  // with head 10 and tail -4 is fully wet at 5 and ends at 10; the tail so far back keeps the
  // channel's start from fading.
  const moving = {
    uFlow: { value: lava ? 1.6 : 5 },
    uSurge: { value: Array.from({ length: CHANNELS }, () => new Vector2(-4, -4)) },
  };
  // `glow` reaches only the water's own light, which is none by default; lava shines without it.
  const material = waterMaterial({
    ...liquidInputs(lava ? LAVA_COLORS : WATER_COLORS, colors),
    ...moving,
    uTime: shared.uTime,
    uGlow: shared.uGlow,
    uLava: { value: lava ? 1 : 0 },
    uShine: { value: colors?.glow ?? 0 },
  });
  const mesh = new Mesh(geometry, material);
  mesh.name = liquid;
  mesh.receiveShadow = true;
  // After the dark discs at 1 and before the bright ones at 3, so that pools of light also fall on
  // the water.
  mesh.renderOrder = 2;
  // The very objects that the material uses, so that setting a surge here shows in the next frame.
  return Object.assign(mesh, { userData: moving });
}
