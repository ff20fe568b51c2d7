/*
 * Holds the building blocks for drawing many effects in few calls: instanced batches, shared
 * shapes, and shaders for streaks and puffs. A frame writes instances from index 0 with the
 * setters, then commitInstances shows and uploads just that many. The setters share scratch
 * objects and only write into the mesh's arrays, so nothing reaches the screen before the commit.
 * The two shaders read the instance matrix in their own ways, so a batch needs the setter that
 * suits its material.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  CanvasTexture,
  CircleGeometry,
  Color,
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  type Material,
  Matrix4,
  PlaneGeometry,
  Quaternion,
  RingGeometry,
  ShaderMaterial,
  SRGBColorSpace,
  UniformsLib,
  UniformsUtils,
  Vector3,
} from 'three';
import type { Rgb } from '../../core/color';
import { getFxScale, touch } from '../../settings/gfx';

/** Budgets, batches and small shapes that all effects are drawn with. */

/** How many of each can be there at once. */
export const FX_BUDGET = touch
  ? ({ parts: 500, projs: 150, beams: 120, floats: 12 } as const)
  : ({ parts: 1400, projs: 400, beams: 300, floats: 70 } as const);
export const ROCKET_CAP = touch ? 24 : 64;

/** What is left of a budget while the device saves its strength. */
export const fxCount = (budget: number): number => Math.max(1, Math.floor(budget * getFxScale()));

// Batches

export function makeInstancedPool(
  geometry: BufferGeometry,
  material: Material,
  room: number,
  colors = false,
): InstancedMesh {
  // The room is fixed here: indexes and counts given later must stay within it. The batch is
  // hidden until a commit has something to draw.
  const mesh = new InstancedMesh(geometry, material, room);
  mesh.count = 0;
  mesh.visible = false;
  // Instances lie far from where the bare geometry is, so culling by bounds could drop ones that
  // are in view.
  mesh.frustumCulled = false;
  // Keeps effects from being hit when the scene is searched with a ray.
  mesh.raycast = () => {};
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  // Three numbers for each instance. The puff shader reads instanceColor without asking whether it
  // is there, so its batches need colors.
  if (colors)
    mesh.instanceColor = new InstancedBufferAttribute(new Float32Array(3 * room), 3).setUsage(DynamicDrawUsage);
  return mesh;
}

/** Draws the first `count`, and sends no more than those. */
export function commitInstances(mesh: InstancedMesh, count: number): void {
  mesh.count = count;
  mesh.visible = count > 0;
  // An empty batch is hidden, so there is nothing to upload.
  if (count === 0) return;
  for (const attribute of [mesh.instanceMatrix, mesh.instanceColor]) {
    if (!attribute) continue;
    // Ranges add up when a batch is committed again before it is drawn, so the old one goes first.
    attribute.clearUpdateRanges();
    // Counted in numbers, not instances: ten instances send 160 for the matrices and 30 for the
    // colors.
    attribute.addUpdateRange(0, count * attribute.itemSize);
    attribute.needsUpdate = true;
  }
}

const UP = new Vector3(0, 1, 0);
const AHEAD = new Vector3(1, 0, 0);
/**
 * Scratch shared by the setters below and overwritten by each call, so never keep a reference to
 * one.
 */
const matrix = new Matrix4();
const turn = new Quaternion();
const place = new Vector3();
const way = new Vector3();
const size = new Vector3();

export function setInstanceYawed(
  mesh: InstancedMesh,
  i: number,
  x: number,
  y: number,
  z: number,
  yaw: number,
  sx: number,
  sy = sx,
  sz = sx,
): void {
  turn.setFromAxisAngle(UP, yaw);
  mesh.setMatrixAt(i, matrix.compose(place.set(x, y, z), turn, size.set(sx, sy, sz)));
}

/** Its x axis points along a direction. */
export function setInstanceAlong(
  mesh: InstancedMesh,
  i: number,
  at: Vector3,
  direction: Vector3,
  length: number,
  width: number,
): void {
  // A direction of no length can't be normalized, so such an instance points along +x. The limit
  // is for the squared length, about 0.00003 in length.
  if (direction.lengthSq() < 1e-9) way.copy(AHEAD);
  else way.copy(direction).normalize();
  // Works only with unit vectors, which both branches above provide.
  turn.setFromUnitVectors(AHEAD, way);
  mesh.setMatrixAt(i, matrix.compose(at, turn, size.set(length, width, width)));
}

// Shapes

/** The point of a curve with four control points, and the way it goes there. */
export function cubicBezier(p: readonly number[], t: number, point: Vector3, tangent: Vector3): void {
  // The points lie in p one after another as x, y, z, twelve numbers in all; a missing one counts
  // as 0. Values of 0, 1, 2 and 3 on one axis give 1.5 at t = 0.5, with a slope of 3. The tangent
  // keeps that length, so normalize it where a unit vector is needed.
  const s = 1 - t;
  const at = (a: number) => {
    const [p0 = 0, p1 = 0, p2 = 0, p3 = 0] = [p[a], p[a + 3], p[a + 6], p[a + 9]];
    return [
      s * s * s * p0 + 3 * s * s * t * p1 + 3 * s * t * t * p2 + t * t * t * p3,
      3 * s * s * (p1 - p0) + 6 * s * t * (p2 - p1) + 3 * t * t * (p3 - p2),
    ] as const;
  };
  const [[x, dx], [y, dy], [z, dz]] = [at(0), at(1), at(2)];
  point.set(x, y, z);
  tangent.set(dx, dy, dz);
}

/**
 * Corners run from -1 to 1 because the shaders use them as coordinates: the streak tells tail from
 * head by the sign of x, and the puff measures its distance from the middle. There are no normals
 * or texture coordinates.
 */
export const quadGeometry = (): BufferGeometry => {
  const quad = new BufferGeometry();
  quad.setAttribute('position', new BufferAttribute(new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, 1, 0]), 3));
  quad.setIndex([0, 1, 2, 0, 2, 3]);
  return quad;
};

/**
 * Kept for good and shared by everyone who asks for the same arc, so a caller must not change or
 * dispose of them.
 */
const arcs = new Map<number, readonly [sector: BufferGeometry, rim: BufferGeometry]>();

/** A flat sector around +x and its rim, for arcs a twentieth apart. */
export function arcGeometries(half: number): readonly [sector: BufferGeometry, rim: BufferGeometry] {
  // The half angle in radians: 0.52 becomes 0.5, so near values share one pair and the map stays
  // small.
  const arc = Math.round(half * 20) / 20;
  const known = arcs.get(arc);
  if (known) return known;
  // Both are made upright around +x, then laid flat on the ground.
  const pair = [
    new CircleGeometry(1, 24, -arc, 2 * arc).rotateX(-Math.PI / 2),
    new RingGeometry(0.94, 1, 24, 1, -arc, 2 * arc).rotateX(-Math.PI / 2),
  ] as const;
  arcs.set(arc, pair);
  return pair;
}

/** A strip from 0 to 1 along +x, and the bar at its end. */
export const lineGeometries = (): readonly [fill: BufferGeometry, end: BufferGeometry] => [
  new PlaneGeometry(1, 1).rotateX(-Math.PI / 2).translate(0.5, 0, 0),
  new PlaneGeometry(0.06, 1).rotateX(-Math.PI / 2).translate(0.97, 0, 0),
];

/** A crescent that bulges toward +x; its inner edge is black and vanishes in the light. */
export function slashArcGeometry(): BufferGeometry {
  const steps = 24;
  const points: number[] = [];
  const greys: number[] = [];
  const index: number[] = [];
  for (let k = 0; k <= steps; k++) {
    const angle = -1.25 + (2.5 * k) / steps;
    // Thickest in the middle at 0.36 and nothing at both tips. The floor of 0 matters, as a
    // negative number to a fractional power is NaN.
    const thick = 0.36 * Math.max(0, Math.cos(((angle / 1.25) * Math.PI) / 2)) ** 0.8;
    // From 1 in the middle down to 0.3 at the tips.
    const bright = 1 - (0.7 * Math.abs(angle)) / 1.25;
    for (const [far, grey] of [
      [1, 0.8 * bright],
      [1 - thick, 0],
      [1 - thick / 2, bright],
    ] as const) {
      // biome-ignore format: outer, inner, middle
      points.push(far * Math.cos(angle), far * Math.sin(angle), 0);
      greys.push(grey, grey, grey);
    }
    // The last step has no next one to join, so it adds points but no triangles.
    if (k === steps) continue;
    const [o, i, m] = [3 * k, 3 * k + 1, 3 * k + 2];
    // Four triangles for each step: two between the outer and middle edges, two between the middle
    // and inner ones. All wind the same way.
    index.push(o, o + 3, m, o + 3, m + 3, m, m, m + 3, i, m + 3, i + 3, i);
  }
  const ribbon = new BufferGeometry();
  ribbon.setAttribute('position', new BufferAttribute(new Float32Array(points), 3));
  ribbon.setAttribute('color', new BufferAttribute(new Float32Array(greys), 3));
  ribbon.setIndex(index);
  return ribbon;
}

/** Broken ground around a heavy blow. */
export function shadowTexture(): CanvasTexture {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = 128;
  const pen = canvas.getContext('2d');
  // Without a 2D context the texture simply stays empty.
  if (pen) {
    const soot = pen.createRadialGradient(64, 64, 4, 64, 64, 34);
    soot.addColorStop(0, 'rgba(20,14,10,0.85)');
    soot.addColorStop(1, 'rgba(20,14,10,0)');
    pen.fillStyle = soot;
    pen.fillRect(0, 0, 128, 128);
    pen.strokeStyle = 'rgba(16,10,6,0.95)';
    pen.lineCap = 'round';
    // Eleven cracks, about 0.57 radians apart, each turned by up to 0.4 at random, so they stay in
    // order around the middle and no two textures are alike.
    for (let k = 0; k < 11; k++) drawCrack(pen, (k / 11) * 2 * Math.PI + 0.4 * Math.random());
  }
  const texture = new CanvasTexture(canvas);
  // Canvas colors are sRGB; without this they would be taken as linear and look too bright.
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

function drawCrack(pen: CanvasRenderingContext2D, from: number): void {
  let [angle, far, width] = [from, 8, 3.2];
  pen.beginPath();
  pen.moveTo(64 + far * Math.cos(angle), 64 + far * Math.sin(angle));
  // Each step goes 6 to 14 outward and bends a little, so a crack has four to nine steps and ends
  // between 58 and 72 from the middle.
  while (far < 58) {
    far += 6 + 8 * Math.random();
    angle += 0.5 * (Math.random() - 0.5);
    pen.lineTo(64 + far * Math.cos(angle), 64 + far * Math.sin(angle));
    width = Math.max(0.8, 0.8 * width);
  }
  // One stroke has one width, so it belongs to the whole crack: four steps leave about 1.3, seven
  // or more the least, 0.8.
  pen.lineWidth = width;
  pen.stroke();
}

// Streaks of light

const STREAK_VERTEX = /* glsl */ `
varying float vAlong;
varying float vAcross;
varying float vLong;
varying vec3 vTint;
void main() {
  mat4 m = modelMatrix * instanceMatrix;
  vec3 head = m[3].xyz;
  float len = length(m[0].xyz);
  float w = max(1e-4, length(m[1].xyz));
  vec3 dir = m[0].xyz / max(len, 1e-6);
  vec3 side = cross(cameraPosition - head, dir);
  side = length(side) < 1e-5 ? vec3(0.0, 1.0, 0.0) : normalize(side);
  float along = position.x < 0.0 ? -(len + w) : w;
  vAlong = along / w;
  vAcross = position.y;
  vLong = max(len / w, 0.001);
  #ifdef USE_INSTANCING_COLOR
    vTint = instanceColor;
  #else
    vTint = vec3(1.0);
  #endif
  gl_Position = projectionMatrix * viewMatrix * vec4(head + dir * along + side * position.y * w, 1.0);
}`;

/**
 * Lengths are in half widths, with 0 at the head. For a streak 4 long, the point at -2 has a tail
 * of 0.5, where the shape has narrowed to 0.65 and the fade is half. Past either end the distance
 * grows again, which rounds the tips. Alpha stays 1 because blending adds the color, so darkness
 * is what makes it vanish.
 */
const STREAK_FRAGMENT = /* glsl */ `
varying float vAlong;
varying float vAcross;
varying float vLong;
varying vec3 vTint;
#include <common>
void main() {
  float tail = clamp(1.0 + vAlong / vLong, 0.0, 1.0);
  float off = vAlong > 0.0 ? vAlong : max(0.0, -vAlong - vLong);
  float d = length(vec2(off, vAcross / mix(0.3, 1.0, tail)));
  if (d >= 1.0) discard;
  float g = (1.0 - d) * (1.0 - d);
  float fade = tail * tail * (3.0 - 2.0 * tail);
  float core = (1.0 - smoothstep(0.0, 0.45, d)) * fade;
  gl_FragColor = vec4(vTint * g * (0.25 + 0.75 * fade) * 1.4 + core * 0.85, 1.0);
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}`;

/** Each instance faces the camera and trails behind its head. */
export const streakMaterial = (): ShaderMaterial =>
  new ShaderMaterial({
    vertexShader: STREAK_VERTEX,
    fragmentShader: STREAK_FRAGMENT,
    transparent: true,
    blending: AdditiveBlending,
    depthWrite: false,
  });

// Smoke

const PUFF_VERTEX = /* glsl */ `
varying vec2 vAt;
varying vec4 vTint;
#include <fog_pars_vertex>
uniform vec3 ambientLightColor;
#if NUM_HEMI_LIGHTS > 0
  struct HemisphereLight { vec3 direction; vec3 skyColor; vec3 groundColor; };
  uniform HemisphereLight hemisphereLights[ NUM_HEMI_LIGHTS ];
#endif
#if NUM_DIR_LIGHTS > 0
  struct DirectionalLight { vec3 direction; vec3 color; };
  uniform DirectionalLight directionalLights[ NUM_DIR_LIGHTS ];
#endif
void main() {
  // The matrix says where a puff is, its radius and how dense it is.
  float r = instanceMatrix[0].x;
  vec4 mvPosition = modelViewMatrix * vec4(instanceMatrix[3].xyz, 1.0);
  // Toward the camera, so that none is cut off by the ground.
  gl_Position = projectionMatrix * (mvPosition + vec4(r * position.xy, r, 0.0));
  vAt = position.xy;
  // At night it doesn't shine.
  vec3 light = ambientLightColor;
  #if NUM_HEMI_LIGHTS > 0
    light += mix(hemisphereLights[0].groundColor, hemisphereLights[0].skyColor, 0.8);
  #endif
  #if NUM_DIR_LIGHTS > 0
    light += 0.7 * directionalLights[0].color;
  #endif
  vTint = vec4(instanceColor * light, instanceMatrix[1].y);
  #include <fog_vertex>
}`;

/**
 * Here d is the squared distance from the middle, so a puff keeps its full density out to about
 * 0.45 of its radius and then fades to nothing at the edge. Brightness goes from 0.3 at the bottom
 * to 0.7 at the top.
 */
const PUFF_FRAGMENT = /* glsl */ `
varying vec2 vAt;
varying vec4 vTint;
#include <fog_pars_fragment>
void main() {
  float d = dot(vAt, vAt);
  if (d >= 1.0) discard;
  // Lighter above, so that each looks round.
  gl_FragColor = vec4(vTint.rgb * (0.5 + 0.2 * vAt.y), vTint.a * smoothstep(0.0, 0.8, 1.0 - d));
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
  #include <fog_fragment>
}`;

/** Each instance is a soft ball that fades out toward its edge, as bright as the scene's light makes it. */
export const puffMaterial = (): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: UniformsUtils.merge([UniformsLib.lights, UniformsLib.fog]),
    vertexShader: PUFF_VERTEX,
    fragmentShader: PUFF_FRAGMENT,
    lights: true,
    fog: true,
    transparent: true,
    depthWrite: false,
  });

/**
 * The matrix is a record and not a real scale: radius in the first column, density in the second.
 * Another material would draw it as a flattened shape.
 */
export function setPuff(mesh: InstancedMesh, i: number, x: number, y: number, z: number, r: number, a: number): void {
  mesh.setMatrixAt(i, matrix.makeScale(r, a, 1).setPosition(x, y, z));
}

const probe = new Color();
/**
 * Setting a number turns sRGB into the linear values that shaders work with: 0x808080 gives about
 * 0.216 for each part, not 0.5. The array is new each time, so it may be kept.
 */
export const tintOf = (color: number): Rgb => {
  probe.set(color);
  return [probe.r, probe.g, probe.b];
};

/** Somewhere between so much less and so much more. */
export const spread = (range: number): number => (2 * Math.random() - 1) * range;
