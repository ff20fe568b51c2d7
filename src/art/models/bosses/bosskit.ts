import { type BufferGeometry, Color, DodecahedronGeometry, Quaternion, TorusGeometry, Vector3 } from 'three';
import { clamp, smoothstep, TAU } from '../../../core/math';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexMix,
  hexScale,
  joinParts,
  lerpPoint,
  linearColor,
  type Placement,
  type Point3,
  spherePrim,
} from '../kit';
import { addScaled, unitVec } from '../points';

/** What great bosses are made of: spikes, horns, rocks, eyes and chains, and paint that follows a place. */

export const UP = new Vector3(0, 1, 0);

const point = new Vector3();
const aim = new Vector3();
const turn = new Quaternion();
const paint = new Color();

// Numbers and points

/** The same for the same pair on every run: 0 up to 1. */
export function hash2(x: number, y = 0): number {
  const v = Math.sin(127.1 * x + 311.7 * y) * 43758.5453;
  return v - Math.floor(v);
}

export const toArray3 = ({ x, y, z }: Vector3): Point3 => [x, y, z];

export const directionTo = (from: Point3, to: Point3): Point3 => unitVec(addScaled(to, from, -1));

// Paint and place

export function recolorVertices(part: BufferGeometry, color: (x: number, y: number, z: number) => number) {
  const at = part.getAttribute('position');
  const colors = part.getAttribute('color');
  for (let i = 0; i < at.count; i++) {
    paint.setHex(color(at.getX(i), at.getY(i), at.getZ(i)));
    colors.setXYZ(i, paint.r, paint.g, paint.b);
  }
  return part;
}

/** Nothing keeps a triangle's colour. */
export function recolorFaces(
  part: BufferGeometry,
  color: (x: number, y: number, z: number, face: number) => number | null,
): BufferGeometry {
  const at = part.getAttribute('position').array;
  const colors = part.getAttribute('color');
  const middle = (i: number, axis: number): number =>
    ((at[3 * i + axis] ?? 0) + (at[3 * i + 3 + axis] ?? 0) + (at[3 * i + 6 + axis] ?? 0)) / 3;
  for (let i = 0; i < colors.count; i += 3) {
    const own = color(middle(i, 0), middle(i, 1), middle(i, 2), i / 3);
    if (own === null) continue;
    paint.setHex(own);
    for (let k = 0; k < 3; k++) colors.setXYZ(i + k, paint.r, paint.g, paint.b);
  }
  return part;
}

/** How far two colours may differ in linear light and still be one. */
const SAME_COLOR = 0.04;

type Recolor = (light: number, r: number, g: number, b: number) => Point3;

/** Changes every vertex that has the colour of a light; the first that fits counts. */
function changeLights(model: BufferGeometry, lights: readonly number[], change: Recolor): BufferGeometry {
  const colors = model.getAttribute('color');
  const shades = lights.map(linearColor);
  for (let i = 0; i < colors.count; i++) {
    const [r, g, b] = [colors.getX(i), colors.getY(i), colors.getZ(i)];
    const light = shades.findIndex((s) => Math.abs(s[0] - r) + Math.abs(s[1] - g) + Math.abs(s[2] - b) < SAME_COLOR);
    if (light >= 0) colors.setXYZ(i, ...change(light, r, g, b));
  }
  return model;
}

/** Makes lights brighter than daylight, so that they still glow at night. */
export const glowing = (model: BufferGeometry, lights: readonly number[], strength = 1.7): BufferGeometry =>
  changeLights(model, lights, (_light, r, g, b) => [strength * r, strength * g, strength * b]);

/** Gives lights other colours. */
export function recolorLights(model: BufferGeometry, changes: readonly (readonly [from: number, to: number])[]) {
  const next = changes.map(([, to]) => linearColor(to));
  return changeLights(
    model,
    changes.map(([from]) => from),
    (light, r, g, b) => next[light] ?? [r, g, b],
  );
}

/** Turns what stands along y into a direction, then moves it. */
export function standAlong(part: BufferGeometry, at: Point3, direction: Point3): BufferGeometry {
  part.applyQuaternion(turn.setFromUnitVectors(UP, aim.set(...direction).normalize()));
  return part.translate(...at);
}

export function shiftParts(parts: BufferGeometry[], x: number, y: number, z: number): BufferGeometry[] {
  for (const part of parts) part.translate(x, y, z);
  return parts;
}

// Spikes and horns

/** Stands with its base at a point; its tip may fade into a colour of its own. */
export function spikeCone(
  at: Point3,
  direction: Point3,
  radius: number,
  height: number,
  color: number,
  segments = 6,
  tip?: number,
): BufferGeometry {
  const spike = coloredMesh(conePrim(radius, height, segments), color, { y: height / 2 });
  if (tip !== undefined) recolorVertices(spike, (_x, y) => hexMix(color, tip, smoothstep(0.2, 1, y / height)));
  return standAlong(spike, at, direction);
}

export function hornPart(
  at: Point3,
  direction: Point3,
  length: number,
  radius: number,
  color: number,
  tip: number,
  segments = 6,
): BufferGeometry {
  const horn = joinParts([
    coloredMesh(cylinderPrim(0.9 * radius, radius, 0.72 * length, segments), color, { y: 0.36 * length }),
    coloredMesh(conePrim(0.9 * radius, 0.28 * length, segments), color, { y: 0.86 * length }),
  ]);
  horn.computeVertexNormals();
  recolorVertices(horn, (_x, y) => hexMix(color, tip, clamp(y / length, 0, 1) ** 1.2));
  return standAlong(horn, at, direction);
}

/** One great horn, and smaller ones around it that lean away. */
export function hornCluster(
  at: Point3,
  direction: Point3,
  count: number,
  length: number,
  radius: number,
  color: number,
  tip: number,
  random: () => number,
  jitter = 0.55,
): BufferGeometry[] {
  const around = (spread: number): Point3 => [
    (random() - 0.5) * spread,
    (random() - 0.5) * spread,
    (random() - 0.5) * spread,
  ];
  return Array.from({ length: count }, (_, i) => {
    if (i === 0) return hornPart(at, direction, length, radius, color, tip);
    const way = unitVec(addScaled(direction, around(2 * jitter)));
    const share = 0.35 + 0.5 * random();
    return hornPart(addScaled(at, around(2.2 * radius)), way, share * length, radius * share ** 0.6, color, tip);
  });
}

// Stone, rings, eyes, chains

/** A lump with flat faces of slightly different brightness; a share of them may glint in another colour. */
export function rockLump(
  at: Point3,
  radius: number,
  color: number,
  placement: Placement = {},
  detail = 0,
  specks = 0,
  speck = 0x7fe8ff,
): BufferGeometry {
  const [x, y, z] = at;
  const lump = coloredMesh(new DodecahedronGeometry(radius, detail), color, { x, y, z, ...placement });
  lump.computeVertexNormals();
  return recolorFaces(lump, (cx, cy, cz) => {
    if (specks > 0 && hash2(31 * cx + 7 * cz, 17 * cy) < specks) return speck;
    return hexScale(color, 0.84 + 0.3 * hash2(13 * cy + cx, 29 * cz));
  });
}

/** A ring, or a piece of one, that stands in the xy plane. */
export function torusArc(
  ring: number,
  tube: number,
  color: number,
  placement: Placement = {},
  segments = 24,
  arc = TAU,
): BufferGeometry {
  return coloredMesh(new TorusGeometry(ring, tube, 6, segments, arc), color, placement);
}

/** An eye with a slit pupil that looks forward and to its side. */
export function eyeParts(
  [x, y, z]: Point3,
  r: number,
  iris: number,
  side: number,
  pupil = 0x08100c,
  socket = 0x101418,
): BufferGeometry[] {
  return [
    // Set so far back that the eyeball stands out of it.
    coloredMesh(spherePrim(1.25 * r, 10, 8), socket, { x: x - 0.5 * r, y, z: z - 0.45 * side * r }),
    coloredMesh(spherePrim(r, 12, 9), iris, { x, y, z }),
    coloredMesh(boxPrim(0.28 * r, 1.2 * r, 0.2 * r), pupil, {
      x: x + 0.35 * r,
      y,
      z: z + 0.85 * side * r,
      ry: -0.6 * side,
    }),
    coloredMesh(spherePrim(0.22 * r, 6, 5), 0xffffff, { x: x + 0.55 * r, y: y + 0.45 * r, z: z + 0.6 * side * r }),
  ];
}

/** Links that hang between two points, every other one turned across the chain. */
export function chainLinks(from: Point3, to: Point3, sag: number, count: number, color: number): BufferGeometry[] {
  aim.set(to[0] - from[0], to[1] - from[1], to[2] - from[2]).normalize();
  turn.setFromUnitVectors(point.set(1, 0, 0), aim);
  return Array.from({ length: count }, (_, k) => {
    const f = (k + 0.5) / count;
    const [x, y, z] = lerpPoint(from, to, f);
    const link = coloredMesh(new TorusGeometry(0.04, 0.012, 4, 8), color, { sx: 1.4, sy: 1, sz: 1 });
    if (k % 2) link.rotateY(Math.PI / 2);
    return link.applyQuaternion(turn).translate(x, y - sag * Math.sin(Math.PI * f), z);
  });
}
