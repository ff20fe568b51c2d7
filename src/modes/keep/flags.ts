import { Mesh, MeshLambertMaterial, type Object3D } from 'three';
import type { TownPoint } from '../skymap/towntypes';
import { KeepMeshBuilder, toColour } from './meshbuilder';
import { CLOTH } from './pieces';
import { DOOR_HEIGHT, type KeepGate } from './space';
import { besideStair } from './spots';
import type { KeepWorld } from './world';

/** The owner's flags. */

const POLE = toColour([90, 80, 70]);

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
  cloths.tri([x, top, z], [x, top - high, z], [x + long, top - high / 2, z + 0.15 * long], CLOTH);
}

/** Two banners beside a gate; where there is ornament they are part of it. */
function addBanners(cloths: KeepMeshBuilder, { x, z, nx, nz, tx, tz, hd, hw, top }: KeepGate): void {
  const out = hd + 0.2;
  for (const aside of [-hw - 2, hw + 2]) {
    const [px, pz] = [x + out * nx + aside * tx, z + out * nz + aside * tz];
    cloths.pennon(px, pz, nx, nz, 1.9, DOOR_HEIGHT - 1, top - 0.2, CLOTH);
  }
}

function hoist(world: KeepWorld, root: Object3D, poles: KeepMeshBuilder, cloths: KeepMeshBuilder): void {
  const meshes = [
    new Mesh(poles.build(), new MeshLambertMaterial({ vertexColors: true })),
    new Mesh(cloths.build(), world.flagMat),
  ];
  for (const mesh of meshes) mesh.matrixAutoUpdate = false;
  root.add(...meshes);
}

export function buildFlags(world: KeepWorld, plain: boolean): void {
  const [poles, cloths] = [new KeepMeshBuilder(), new KeepMeshBuilder()];
  const [ownPoles, ownCloths] = [new KeepMeshBuilder(), new KeepMeshBuilder()];
  for (const at of world.P.banners) {
    if (besideStair(world, at)) addFlag(world, ownPoles, ownCloths, at, false);
    else addFlag(world, poles, cloths, at, false);
  }
  addFlag(world, poles, cloths, world.P.flag, true);
  if (plain) for (const gate of [...world.gates, ...world.inner]) addBanners(cloths, gate);
  hoist(world, world.root, poles, cloths);
  if (ownPoles.pos.length) hoist(world, world.stairTowers, ownPoles, ownCloths);
}
