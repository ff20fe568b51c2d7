/*
 * Lays the flat ground in up to three layers and turns lists of placements into instanced meshes,
 * all added straight to the view's scene.
 */
import {
  type BufferGeometry,
  CircleGeometry,
  Color,
  InstancedMesh,
  Mesh,
  MeshLambertMaterial,
  Object3D,
  PlaneGeometry,
} from 'three';
import { CITY_RADII } from '../core/layout';
import { withGroundDetail } from '../models/detail';
import type { CityView } from './city';
import type { DecoItem } from './types';

/** The land below the city. */

const LAND = 620;
const FAR_LAND = 2400;
/**
 * Shared by all calls of instancedDeco; each item overwrites them, and the mesh copies the values
 * out.
 */
const color = new Color();
const place = new Object3D();

/** Turns placements into one instanced mesh of the scene, of which only what is in view gets drawn. */
export function instancedDeco(
  view: CityView,
  geometry: BufferGeometry,
  items: readonly DecoItem[],
  castShadow = true,
): InstancedMesh {
  const mesh = new InstancedMesh(geometry, view.lambert, items.length);
  items.forEach(({ x, z, s, r, c }, i) => {
    place.position.set(x, 0, z);
    place.rotation.set(0, r, 0);
    place.scale.setScalar(s);
    place.updateMatrix();
    mesh.setMatrixAt(i, place.matrix);
    if (c !== undefined) mesh.setColorAt(i, color.set(c));
  });
  mesh.castShadow = castShadow;
  mesh.receiveShadow = true;
  view.scene.add(mesh);
  view.decoCull?.add(mesh);
  return mesh;
}

function lay(view: CityView, geometry: BufferGeometry, tint: number, height: number): void {
  // Planes and circles are made upright in three.js, so the geometry itself is turned to face up.
  const mesh = new Mesh(geometry.rotateX(-Math.PI / 2), withGroundDetail(new MeshLambertMaterial({ color: tint })));
  mesh.position.y = height;
  mesh.receiveShadow = true;
  view.scene.add(mesh);
}

export function buildGround(view: CityView): void {
  lay(view, new PlaneGeometry(LAND, LAND), view.wd.grass, 0);
  lay(view, new CircleGeometry(CITY_RADII.coreR, 96), view.wd.city, 0.02);
  // The layers lie at -0.05, 0 and 0.02, because surfaces at the same height would flicker through
  // each other. With an isle, the outer land is left out.
  if (!view.isle) lay(view, new PlaneGeometry(FAR_LAND, FAR_LAND), view.wd.outer, -0.05);
}
