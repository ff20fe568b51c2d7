import {
  type BufferGeometry,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  type Texture,
} from 'three';
import { seaTexture } from '../../art/drawing/clouds';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { KeepWorld } from './world';

/** A closed sea of clouds below the isle. */

const SIDE = 3200;
const TILE = 320;
/** How deep it lies, as a share of the isle's radius. */
const DEEP = 0.3;
/** The isle's shadow on it: where its middle lies, away from the sun, and where it begins and ends, in shares as well. */
const SHADOW = { x: 0.22, z: 0.17, core: 0.85, end: 1.5 } as const;
const SHADE = [0.32, 0.4, 0.62] as const;
const CELLS = 64;

function seaShape(R: number): BufferGeometry {
  const shape = new PlaneGeometry(SIDE, SIDE, CELLS, CELLS).rotateX(-RIGHT_ANGLE);
  const at = shape.getAttribute('position');
  const colors = Array.from({ length: at.count }, (_, i) => {
    const [x, z] = [at.getX(i) / R, at.getZ(i) / R];
    const dark = 1 - smoothstep(SHADOW.core, SHADOW.end, Math.hypot(x - SHADOW.x, z - SHADOW.z));
    return SHADE.map((share) => 1 - (1 - share) * dark);
  });
  return shape.setAttribute('color', new Float32BufferAttribute(colors.flat(), 3));
}

/** Answers what drifts with the wind. */
export function* buildClouds(world: KeepWorld): Generator<void, Texture> {
  const map = yield* seaTexture(seededRandom(17));
  map.repeat.setScalar(SIDE / TILE);
  world.disp.push(map);
  yield;
  const sea = new Mesh(seaShape(world.R), new MeshBasicMaterial({ map, vertexColors: true }));
  sea.position.y = -DEEP * world.R;
  world.root.add(sea);
  return map;
}
