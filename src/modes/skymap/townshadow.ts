import { addShape, frameRect } from './townbrush';
import { convexHull } from './townshape';
import type { KeepTown, TownItem } from './towntypes';

/** Shadows of a town, all in one path: where two meet it gets no darker. */

/** Where the shadow of a point one unit high falls. */
const SHADOW_STEP = [0.45, 0.5] as const;

const cast = (pts: readonly number[], z: number): number[] =>
  pts.map((v, i) => v + z * (i % 2 ? SHADOW_STEP[1] : SHADOW_STEP[0]));

/** Hulls all turn the same way, so they never cut holes into each other. */
const sweep = (path: Path2D, foot: readonly number[], z0: number, z1: number): void =>
  addShape(path, convexHull([...cast(foot, z0), ...cast(foot, z1)]));

const circle = (x: number, y: number, r: number, n = 10): number[] =>
  Array.from({ length: n }, (_, i) => (2 * Math.PI * i) / n).flatMap((a) => [x + r * Math.cos(a), y + r * Math.sin(a)]);

function addShadow(path: Path2D, item: TownItem): void {
  const { z, h } = item;
  if (item.t === 'wall') {
    const { pts, nrm, th } = item;
    const side = (i: number, out: number): number => (pts[i] as number) + ((nrm[i] as number) * out * th) / 2;
    for (let i = 0; i + 3 < pts.length; i += 2) {
      const foot = [1, -1].flatMap((out) => [side(i, out), side(i + 1, out), side(i + 2, out), side(i + 3, out)]);
      sweep(path, foot, z, z + h + 1);
    }
  } else if (item.t === 'tower') {
    const { x, y, r, rh } = item;
    sweep(path, circle(x, y, r), z, z + h);
    if (rh <= 0) return;
    const eaves = [x - 1.1 * r, y, x, y - 1.1 * r, x + 1.1 * r, y, x, y + 1.1 * r];
    addShape(path, convexHull([...cast(eaves, z + h), ...cast([x, y], z + h + rh)]));
  } else if (item.t === 'box') {
    if (item.kind !== 'dock' && item.kind !== 'step') {
      sweep(path, frameRect(item, item.w, item.d), z, z + h + 0.55 * item.rh);
    }
  } else if (item.t === 'slab') {
    sweep(path, item.pts, z, z + h);
    for (const kid of item.kids) addShadow(path, kid);
  } else if (item.t === 'dome') sweep(path, circle(item.x, item.y, item.r), z, z + h + item.r);
  else sweep(path, circle(item.x, item.y, item.r, 6), z, z + 0.8 * h);
}

const shadows = new WeakMap<KeepTown, Path2D>();

/** Pauses after every item that it works out, which it does only once. */
export function* drawShadows(g: CanvasRenderingContext2D, town: KeepTown): Generator<void> {
  let path = shadows.get(town);
  if (!path) {
    path = new Path2D();
    for (const item of town.items) {
      addShadow(path, item);
      yield;
    }
    shadows.set(town, path);
  }
  g.fillStyle = 'rgba(26, 34, 58, 0.3)';
  g.fill(path);
  yield;
}
