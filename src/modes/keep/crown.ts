/*
 * Builds the glowing stone with its shaft of light, and the flags of a keep. `makeStone` hands its
 * meshes back unplaced, whereas `buildFlags` merges poles and cloths into two meshes and adds them
 * to the world itself.
 */
import {
  AdditiveBlending,
  CylinderGeometry,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  OctahedronGeometry,
} from 'three';
import type { KeepTown, TownPoint } from '../skymap/towntypes';
import { KeepMeshBuilder, toColour } from './meshbuilder';
import { CLOTH } from './pieces';
import type { KeepWorld } from './world';

/** What crowns a keep: the City Stone in its light, and the owner's flags. */

const POLE = toColour([90, 80, 70]);

export function makeStone({ stone: { z }, hallTop }: KeepTown) {
  const stoneMat = new MeshLambertMaterial({ color: 0xffd36a, emissive: 0x8a6010, flatShading: true });
  const stone = new Mesh(new OctahedronGeometry(3.2), stoneMat);
  stone.scale.y = 1.7;
  const light = new MeshBasicMaterial({
    color: 0xffe6a0,
    transparent: true,
    opacity: 0.2,
    blending: AdditiveBlending,
    side: DoubleSide,
    depthWrite: false,
  });
  // As tall as the gap between the hall's top and the stone. It is open at both ends, so both
  // sides of the wall are drawn.
  const shaft = new Mesh(new CylinderGeometry(1.4, 2.6, z - hallTop, 12, 1, true), light);
  return { stone, stoneMat, shaft };
}

function addFlag(
  world: KeepWorld,
  poles: KeepMeshBuilder,
  cloths: KeepMeshBuilder,
  at: TownPoint,
  main: boolean,
): void {
  const [x, z] = world.w(at.x, at.y);
  const [r, height, high, long] = main ? [0.22, 9, 3.6, 7] : [0.12, 3, 1.6, 3.2];
  poles.cyl(x, z, r, at.z, height, POLE, 5);
  const top = at.z + height;
  // A pennant: for the main flag, the hoist edge is 3.6 high and the tip lies 7 along x, 1.8 below
  // the top and 1.05 aside in z.
  cloths.tri([x, top, z], [x, top - high, z], [x + long, top - high / 2, z + 0.15 * long], CLOTH);
}

export function buildFlags(world: KeepWorld): void {
  const [poles, cloths] = [new KeepMeshBuilder(), new KeepMeshBuilder()];
  for (const at of world.P.banners) addFlag(world, poles, cloths, at, false);
  addFlag(world, poles, cloths, world.P.flag, true);
  const meshes = [
    new Mesh(poles.build(), new MeshLambertMaterial({ vertexColors: true })),
    new Mesh(cloths.build(), world.flagMat),
  ];
  // The vertices are already in world coordinates, so the matrices stay at identity and need no
  // updates.
  for (const mesh of meshes) mesh.matrixAutoUpdate = false;
  world.root.add(...meshes);
}
