import { Mesh, MeshBasicMaterial, PlaneGeometry, type Texture } from 'three';
import { seaTexture } from '../../art/drawing/clouds';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { seededRandom } from '../../core/rand';
import type { KeepWorld } from './world';

/** A closed sea of clouds below the isle. */

const SIDE = 3200;
const TILE = 320;
/** How deep it lies, as a share of the isle's radius. */
const DEEP = 0.3;

/** Answers what drifts with the wind. */
export function* buildClouds(world: KeepWorld): Generator<void, Texture> {
  const map = seaTexture(seededRandom(17));
  map.repeat.setScalar(SIDE / TILE);
  world.disp.push(map);
  yield;
  const sea = new Mesh(new PlaneGeometry(SIDE, SIDE).rotateX(-RIGHT_ANGLE), new MeshBasicMaterial({ map }));
  sea.position.y = -DEEP * world.R;
  world.root.add(sea);
  return map;
}
