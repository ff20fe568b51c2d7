import { type BufferGeometry, Color, InstancedMesh, type Material, Object3D, type Vector3 } from 'three';
import type { CityView } from '../city';
import type { DecoItem } from '../types';

/** Everything that stands around in numbers is one mesh for each shape. */

const color = new Color();
const place = new Object3D();

/** One shape at all its places; `size` may stretch it. */
export function decoMesh<Item extends DecoItem>(
  material: Material,
  geometry: BufferGeometry,
  items: readonly Item[],
  castShadow: boolean,
  size: (item: Item, scale: Vector3) => void = ({ s }, scale) => scale.setScalar(s),
): InstancedMesh {
  const mesh = new InstancedMesh(geometry, material, items.length);
  items.forEach((item, i) => {
    place.position.set(item.x, 0, item.z);
    place.rotation.set(0, item.r, 0);
    size(item, place.scale);
    place.updateMatrix();
    mesh.setMatrixAt(i, place.matrix);
    if (item.c !== undefined) mesh.setColorAt(i, color.set(item.c));
  });
  mesh.castShadow = castShadow;
  mesh.receiveShadow = true;
  return mesh;
}

export function addDeco(view: CityView, mesh: InstancedMesh, grows = false): InstancedMesh {
  // It stands in many places, and stays in them.
  mesh.updateMatrix();
  mesh.matrixAutoUpdate = false;
  view.scene.add(mesh);
  view.decoCull?.add(mesh, grows);
  return mesh;
}

export function instancedDeco(
  view: CityView,
  geometry: BufferGeometry,
  items: readonly DecoItem[],
  castShadow = true,
): InstancedMesh {
  return addDeco(view, decoMesh(view.lambert, geometry, items, castShadow));
}

/** One thing, drawn with all that stands around in numbers; it stays where it is put next. */
export function singleDeco(view: CityView, geometry: BufferGeometry, castShadow = true): InstancedMesh {
  const mesh = instancedDeco(view, geometry, [{ x: 0, z: 0, r: 0, s: 1 }], castShadow);
  mesh.matrixAutoUpdate = true;
  return mesh;
}

/** For runs of wall and beams: each piece is stretched along itself by its size. */
export function instancedScaled(view: CityView, geometry: BufferGeometry, items: readonly DecoItem[]): InstancedMesh {
  return addDeco(
    view,
    decoMesh(view.lambert, geometry, items, true, ({ s }, scale) => scale.set(s, 1, 1)),
  );
}
