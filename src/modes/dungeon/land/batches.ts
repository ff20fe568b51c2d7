import { type BufferGeometry, InstancedMesh, Matrix4, type MeshDepthMaterial } from 'three';
import { growObject, objectType } from '../../../art/models/objects/registry';
import type { LowPolyMaterial } from '../../../art/models/shapes/material';
import type { Item } from './place';

/**
 * Things of one shape are drawn by one call. Where together they have more triangles than this, they are split by
 * area, so that those out of sight cost nothing; finer parts would cost more in calls than they save.
 */
const SPLIT_FROM = 6000;

function shapesOf(items: readonly Item[]): Map<string, Item[]> {
  const shapes = new Map<string, Item[]>();
  for (const item of items) {
    const key = `${item.type}/${item.variant}`;
    const members = shapes.get(key);
    if (members) members.push(item);
    else shapes.set(key, [item]);
  }
  return shapes;
}

const extent = (values: readonly number[]): number => Math.max(...values) - Math.min(...values);

/** Halves a group across its longer side until its parts are small, or narrower than `chunk` metres. */
function splitByArea(members: readonly Item[], triangles: number, chunk: number): (readonly Item[])[] {
  if (chunk <= 0 || members.length * triangles < SPLIT_FROM) return [members];
  const wide = extent(members.map(({ x }) => x));
  const deep = extent(members.map(({ z }) => z));
  if (Math.max(wide, deep) < chunk) return [members];
  const sorted = [...members].sort(wide > deep ? (a, b) => a.x - b.x : (a, b) => a.z - b.z);
  const half = sorted.length >> 1;
  return [sorted.slice(0, half), sorted.slice(half)].flatMap((part) => splitByArea(part, triangles, chunk));
}

function sways(geometry: BufferGeometry): boolean {
  const wind = geometry.getAttribute('wind');
  for (let i = 0; i < wind.count; i++) if (wind.getX(i) > 0) return true;
  return false;
}

interface BatchLook {
  readonly chunk: number;
  readonly shadows: boolean;
  readonly material: LowPolyMaterial;
  /** For the shadows of what sways. */
  readonly windDepth: MeshDepthMaterial;
}

function batch(key: string, members: readonly Item[], geometry: BufferGeometry, look: BatchLook): InstancedMesh {
  const { shadows, material, windDepth } = look;
  const { cast = true, receive = cast } = objectType((members[0] as Item).type);
  const mesh = new InstancedMesh(geometry, material, members.length);
  const place = new Matrix4();
  members.forEach(({ x, y, z, rot, sx, s, tint }, i) => {
    const cos = Math.cos(rot);
    const sin = Math.sin(rot);
    place.set(cos * sx, 0, sin * s, x, 0, s, 0, y, -sin * sx, 0, cos * s, z, 0, 0, 0, 1);
    mesh.setMatrixAt(i, place);
    mesh.setColorAt(i, tint);
  });
  mesh.name = key;
  mesh.castShadow = shadows && cast;
  mesh.receiveShadow = shadows && receive;
  if (mesh.castShadow && sways(geometry)) mesh.customDepthMaterial = windDepth;
  mesh.computeBoundingSphere();
  return mesh;
}

/** A shape that no world had yet grows in steps of its own. */
export function* batchItems(items: readonly Item[], look: BatchLook): Generator<void, InstancedMesh[]> {
  const meshes: InstancedMesh[] = [];
  // What there is most of is small: it grows first, since a great thing takes much longer in code that never ran.
  const shapes = [...shapesOf(items)].sort(([, a], [, b]) => b.length - a.length);
  for (const [key, members] of shapes) {
    const { type, variant } = members[0] as Item;
    yield;
    const geometry = yield* growObject(type, variant);
    yield;
    const triangles = geometry.getAttribute('position').count / 3;
    for (const part of splitByArea(members, triangles, look.chunk)) meshes.push(batch(key, part, geometry, look));
  }
  return meshes;
}
