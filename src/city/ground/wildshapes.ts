import { BufferAttribute, BufferGeometry, Color, Float32BufferAttribute, Matrix4, Quaternion, Vector3 } from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { DETAIL_MAT } from '../../art/models/detail';
import { TAU } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';

/** The shapes that the wild land is dressed with. */

/** From this glow on a part shines by itself; what others only light up, such as the ground below crystals, has less. */
const SHINES = 0.32;

/** A piece of scenery for the city's material: what shines by itself takes the windows' light and wakes with the lamps. */
export function cityForm(scenery: BufferGeometry): BufferGeometry {
  const form = new BufferGeometry();
  for (const name of ['position', 'normal', 'color']) form.setAttribute(name, scenery.getAttribute(name));
  const glow = scenery.getAttribute('glow');
  const mat = new Float32Array(glow.count);
  for (let i = 0; i < glow.count; i++) if (glow.getX(i) > SHINES) mat[i] = DETAIL_MAT.GLASS;
  form.setAttribute('mat', new BufferAttribute(mat, 1));
  return form;
}

/** How much of its own colours a tinted plant loses. */
const WASH = 0.85;

/** The same shape in pale tones, so that a tint shows as it is. */
export function paleForm(form: BufferGeometry): BufferGeometry {
  const pale = form.clone();
  const colors = pale.getAttribute('color');
  for (let i = 0; i < colors.count; i++) {
    const [r, g, b] = [colors.getX(i), colors.getY(i), colors.getZ(i)];
    const light = Math.min(1, 1.2 * Math.sqrt(0.3 * r + 0.59 * g + 0.11 * b));
    colors.setXYZ(i, r + WASH * (light - r), g + WASH * (light - g), b + WASH * (light - b));
  }
  return pale;
}

/** How a piece stands in its group. */
interface Stand {
  readonly x: number;
  readonly z: number;
  readonly turn: number;
  readonly size: number;
  readonly tint?: number | undefined;
}

const UP = new Vector3(0, 1, 0);

function stood(form: BufferGeometry, { x, z, turn, size, tint }: Stand): BufferGeometry {
  const piece = form
    .clone()
    .applyMatrix4(
      new Matrix4().compose(
        new Vector3(x, 0, z),
        new Quaternion().setFromAxisAngle(UP, turn),
        new Vector3(size, size, size),
      ),
    );
  if (tint === undefined) return piece;
  const { r, g, b } = new Color(tint);
  const colors = piece.getAttribute('color');
  for (let i = 0; i < colors.count; i++) {
    colors.setXYZ(i, r * colors.getX(i), g * colors.getY(i), b * colors.getZ(i));
  }
  return piece;
}

export type Piece = readonly [form: BufferGeometry, stand: Stand];

/** Several pieces as one shape. */
export function joinForms(pieces: readonly Piece[]): BufferGeometry {
  return mergeGeometries(pieces.map(([form, stand]) => stood(form, stand)));
}

/** Lies or floats flat: lit as the ground is. */
function flatGeometry(points: readonly number[]): BufferGeometry {
  const form = new BufferGeometry();
  form.setAttribute('position', new Float32BufferAttribute(points, 3));
  const up = points.map((_, i) => (i % 3 === 1 ? 1 : 0));
  form.setAttribute('normal', new Float32BufferAttribute(up, 3));
  return form;
}

/** The outline of a patch of about one metre's radius. */
const RAGGED: readonly Point[] = Array.from({ length: 40 }, (_, i) => {
  const a = (TAU * i) / 40;
  const r = 0.95 + 0.03 * Math.sin(2 * a + 1) + 0.045 * Math.sin(3 * a + 4) + 0.025 * Math.sin(7 * a + 1);
  return [r * Math.cos(a), r * Math.sin(a)];
});

/** The next point of an outline, round again after the last one. */
const after = (outline: readonly Point[], i: number): Point => outline[(i + 1) % outline.length] ?? [0, 0];

/** A ragged disc that lies on the ground. */
export function patchGeometry(): BufferGeometry {
  const corner = ([x, z]: Point): number[] => [x, 0, z];
  return flatGeometry(RAGGED.flatMap((at, i) => [0, 0, 0, ...corner(after(RAGGED, i)), ...corner(at)]));
}

/** Lies on the ground around a point, and fades out from an inner outline to an outer one of as many points. */
export function fadingGeometry([x, z]: Point, inner: readonly Point[], outer: readonly Point[]): BufferGeometry {
  const corners = inner.flatMap((near, i): (readonly [Point, number])[] => {
    const [far, nextNear, nextFar] = [outer[i] ?? near, after(inner, i), after(outer, i)];
    const middle: readonly [Point, number][] = [[[x, z], 1], [nextNear, 1], [near, 1]]; // biome-ignore format: a triangle a line
    return [...middle, [near, 1], [nextNear, 1], [nextFar, 0], [near, 1], [nextFar, 0], [far, 0]];
  });
  const form = flatGeometry(corners.flatMap(([at]) => [at[0], 0, at[1]]));
  const shades = corners.flatMap(([, alpha]) => [1, 1, 1, alpha]);
  form.setAttribute('color', new Float32BufferAttribute(shades, 4));
  return form;
}

/** The same, with a soft edge. */
export const softPatchGeometry = (): BufferGeometry =>
  fadingGeometry(
    [0, 0],
    RAGGED.map(([x, z]): Point => [0.62 * x, 0.62 * z]),
    RAGGED.map(([x, z]): Point => [1.1 * x, 1.1 * z]),
  );

const BLOSSOMS = 32;

/** Blossoms strewn over some metres; white, so that each drift shows its own colour. */
export function driftGeometry(): BufferGeometry {
  const rng = seededRandom(5);
  const points: number[] = [];
  for (let i = 0; i < BLOSSOMS; i++) {
    const [a, far] = [TAU * rng(), 3 * Math.sqrt(rng())];
    const [x, z] = [1.5 * far * Math.cos(a), far * Math.sin(a)];
    const [y, r, turn] = [0.16 + 0.2 * rng(), 0.07 + 0.06 * rng(), TAU * rng()];
    /** Two of the four tips point a little upward. */
    const tip = (k: number): number[] => {
      const to = turn + (k * TAU) / 4;
      return [x + r * Math.cos(to), y + (k % 2 ? 0.05 : 0), z + r * Math.sin(to)];
    };
    points.push(...tip(0), ...tip(2), ...tip(1), ...tip(0), ...tip(3), ...tip(2));
  }
  const form = flatGeometry(points);
  const white = new Float32Array(points.length).fill(1);
  form.setAttribute('color', new BufferAttribute(white, 3));
  form.setAttribute('mat', new BufferAttribute(new Float32Array(points.length / 3), 1));
  return form;
}
