/*
 * Builds the flags and banners of a keep as merged meshes, one for poles and one for cloths,
 * instead of a mesh for each flag. `buildFlags` first collects all the shapes in builders, and
 * `hoist` then turns them into meshes, so nothing can be added after it. Flags beside a stair go
 * into a second pair that hangs on the stair towers' group.
 */
import { Mesh, MeshLambertMaterial, type Object3D } from 'three';
import { KEEP_WORLD_THEMES } from '../../core/tables/keepcolors';
import type { TownPoint, TownWall } from '../skymap/towntypes';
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
  // The plan's x and y become the ground's x and z, while `at.z` is the height of the foot.
  const [x, z] = world.w(at.x, at.y);
  const [r, height, high, long] = main ? [0.22, 9, 3.6, 7] : [0.12, 3, 1.6, 3.2];
  poles.cyl(x, z, r, at.z, height, POLE, 5);
  const top = at.z + height;
  // For the main flag on ground 0 the cloth runs down the pole from 9 to 5.4, and its tip is 7
  // away at height 7.2.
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

/** On the inner face of a wall two hang between its towers, from rods. */
function hangBanners(world: KeepWorld, poles: KeepMeshBuilder, cloths: KeepMeshBuilder, wall: TownWall): void {
  const { pts, nrm, th, h, z } = wall;
  const [low, high] = [z + 2.6, z + h - 1.4];
  const trim = toColour(KEEP_WORLD_THEMES[world.k].trim);
  for (const share of [0.3, 0.7]) {
    // `pts` holds x and y in turn, so the index must be even. With 11 points the shares give
    // points 3 and 7, thus indices 6 and 14.
    const i = 2 * Math.round(share * (pts.length / 2 - 1));
    const [mx, mz] = world.w(pts[i] as number, pts[i + 1] as number);
    // Turned against the wall's normal, to face the other side; `at` then measures from that face
    // outward and along the wall.
    const [nx, nz] = [-(nrm[i] as number), -(nrm[i + 1] as number)];
    const at = (out: number, aside: number): [x: number, z: number] => [
      mx + (th / 2 + out) * nx - aside * nz,
      mz + (th / 2 + out) * nz + aside * nx,
    ];
    cloths.pennon(...at(0.16, 0), nx, nz, 2, low, high, CLOTH);
    // The trim lies 0.03 in front of the cloth, because surfaces at the same depth would flicker.
    poles.panel(...at(0.19, 0), nx, nz, 2, high - 0.9, high - 0.6, trim);
    const [[ax, az], [bx, bz]] = [at(0.2, -1.2), at(0.2, 1.2)];
    poles.beam([ax, high, az], [bx, high, bz], 0.16, 0.16, POLE);
  }
}

function hoist(world: KeepWorld, root: Object3D, poles: KeepMeshBuilder, cloths: KeepMeshBuilder): void {
  const meshes = [
    new Mesh(poles.build(), new MeshLambertMaterial({ vertexColors: true })),
    new Mesh(cloths.build(), world.flagMat),
  ];
  // The vertices are already in their final places, so the matrix needs no updating; moving a mesh
  // later would take an explicit `updateMatrix`.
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
  for (const item of world.P.items) if (item.t === 'wall') hangBanners(world, poles, cloths, item);
  if (plain) for (const gate of [...world.gates, ...world.inner]) addBanners(cloths, gate);
  hoist(world, world.root, poles, cloths);
  // `addFlag` fills both builders together, so testing the poles is enough for the cloths too.
  if (!ownPoles.empty) hoist(world, world.stairTowers, ownPoles, ownCloths);
}
