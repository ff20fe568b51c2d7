import { Mesh, MeshLambertMaterial, PlaneGeometry, Texture } from 'three';
import { groundTexture } from '../../../art/drawing/paint';
import { withGroundDetail } from '../../../art/models/detail';
import { currentLevel } from '../../../game/vale/layout';
import type { GroundPictures } from './groundpaint';

/** The whole ground of a level, with its pictures on it. */

const mask = new Texture();
let material: MeshLambertMaterial | undefined;

/** Ground beyond the level's edge, so that no camera sees its end. */
const MARGIN = 200;

/** The mask and the material stay for the next level; the pictures go with this one. */
export function groundMesh(pictures: GroundPictures): Mesh {
  const [map, glow] = [groundTexture(pictures.map), groundTexture(pictures.glow)];
  mask.image = pictures.mask;
  mask.needsUpdate = true;
  mask.flipY = map.flipY;
  material ??= withGroundDetail(new MeshLambertMaterial({ emissive: 0xffffff, emissiveIntensity: 1.6 }), { mask });
  const paper = material;
  paper.map = map;
  paper.emissiveMap = glow;
  paper.needsUpdate = true;
  // The pictures are large: they go when the level goes.
  map.addEventListener('dispose', () => {
    if (paper.map === map) paper.map = paper.emissiveMap = null;
  });

  const { x0, x1, z0, z1 } = currentLevel().bounds;
  const [width, depth] = [x1 - x0, z1 - z0];
  const plane = new PlaneGeometry(width + 2 * MARGIN, depth + 2 * MARGIN);
  plane.rotateX(-Math.PI / 2).translate((x0 + x1) / 2, 0, (z0 + z1) / 2);
  const place = plane.getAttribute('position');
  const uv = plane.getAttribute('uv');
  for (let i = 0; i < place.count; i++) {
    uv.setXY(i, (place.getX(i) - x0) / width, 1 - (place.getZ(i) - z0) / depth);
  }
  const ground = new Mesh(plane, paper);
  ground.receiveShadow = true;
  ground.renderOrder = -1;
  return ground;
}
