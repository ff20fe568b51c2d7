import { type BufferGeometry, Color, InstancedMesh, Object3D } from 'three';
import type { CityView } from '../city';
import type { DecoItem } from '../types';

/** Everything that stands around in numbers is one mesh for each shape. */

const color = new Color();
const place = new Object3D();

function instances(
  view: CityView,
  geometry: BufferGeometry,
  items: readonly DecoItem[],
  castShadow: boolean,
  size: (item: DecoItem) => void,
): InstancedMesh {
  const mesh = new InstancedMesh(geometry, view.lambert, items.length);
  items.forEach((item, i) => {
    place.position.set(item.x, 0, item.z);
    place.rotation.set(0, item.r, 0);
    size(item);
    place.updateMatrix();
    mesh.setMatrixAt(i, place.matrix);
    if (item.c !== undefined) mesh.setColorAt(i, color.set(item.c));
  });
  mesh.castShadow = castShadow;
  mesh.receiveShadow = true;
  view.scene.add(mesh);
  view.decoCull?.add(mesh);
  return mesh;
}

export function instancedDeco(
  view: CityView,
  geometry: BufferGeometry,
  items: readonly DecoItem[],
  castShadow = true,
): InstancedMesh {
  return instances(view, geometry, items, castShadow, ({ s }) => place.scale.setScalar(s));
}

/** For runs of wall and beams: each piece is stretched along itself by its size. */
export function instancedScaled(view: CityView, geometry: BufferGeometry, items: readonly DecoItem[]): InstancedMesh {
  return instances(view, geometry, items, true, ({ s }) => place.scale.set(s, 1, 1));
}
