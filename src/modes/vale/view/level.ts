import { Group, type Material, Mesh, MeshBasicMaterial, PointLight } from 'three';
import type { TitanState } from '../../../game/vale/types';
import { BANDS, BATCH_KINDS, type BatchKind } from './batches';
import { dressLand } from './dress';
import { buildCheckpoints, buildPortal, type CheckpointRecord, openPortal, tendFires } from './fixtures';
import { buildGates, type GateRecord, moveGates } from './gates';
import { titanGroundMesh } from './ground';
import { liquidMaterial } from './liquids';
import { newSite, type Site } from './place';
import { biomePropSets } from './propsets';
import { sharedSolidMaterial } from './util';

/** A level of more metres than this has a taller picture of its ground: kerbs and runes would blur. */
const LONG = 400;

/** What takes long to build of a level. */
export interface TitanLand {
  readonly group: Group;
  readonly site: Site;
  readonly gates: readonly GateRecord[];
  readonly solids: readonly Mesh[];
  /** What hangs in the air over the last stretch of the Vale. */
  readonly floats: Mesh | undefined;
  readonly waterMat: MeshBasicMaterial;
  readonly lavaMat: MeshBasicMaterial;
}

function* bakeBands(
  { batches }: Site,
  group: Group,
  materials: Readonly<Record<BatchKind, Material>>,
): Generator<void, Mesh[]> {
  const solids: Mesh[] = [];
  for (let band = 0; band < BANDS; band++) {
    for (const kind of BATCH_KINDS) {
      const geometry = batches.bake(kind, band);
      if (!geometry) continue;
      const mesh = new Mesh(geometry, materials[kind]);
      group.add(mesh);
      if (kind === 'solid') {
        mesh.receiveShadow = true;
        solids.push(mesh);
      }
      yield;
    }
  }
  return solids;
}

/** Grows the land of the level that is set, before anybody enters it. */
export function* growLand(low: boolean, phone: boolean): Generator<void, TitanLand> {
  const group = new Group();
  const site = newSite(low, yield* biomePropSets());
  const { z0, z1 } = site.level.bounds;
  group.add(yield* titanGroundMesh((low || phone ? 2048 : 3072) * (z1 - z0 > LONG ? 2 : 1)));
  yield* dressLand(site, low);
  const gates = buildGates(site, group, false);
  yield;
  const [solid, waterMat, lavaMat] = [sharedSolidMaterial(), liquidMaterial('water'), liquidMaterial('lava')];
  const glow = new MeshBasicMaterial({ vertexColors: true });
  const solids = yield* bakeBands(site, group, { solid, glow, water: waterMat, lava: lavaMat });
  const floating = site.batches.bakeFloat();
  const floats = floating && new Mesh(floating, solid);
  if (floats) group.add(floats);
  return { group, site, gates, solids, floats, waterMat, lavaMat };
}

/** The land of a run: ground, props and liquids in a few meshes, and what opens, burns and floats. */
export class TitanLevel {
  readonly group: Group;
  readonly gates: readonly GateRecord[];
  readonly cps: readonly CheckpointRecord[];
  readonly portal: Group;
  readonly swirl: Mesh;
  /** How far the portal has opened, 0 to 1. */
  pk = 0;
  readonly cpLight = new PointLight(0xffa040, 0, 18, 1.6);
  readonly portLight = new PointLight(0xc080ff, 0, 30, 1.4);
  /** A jolt that the camera takes up and clears. */
  shake = 0;
  /** Campfires lit since the last frame. */
  readonly ignited: CheckpointRecord[] = [];

  constructor(
    private readonly land: TitanLand,
    phone: boolean,
    shadows: boolean,
  ) {
    const { group, site, gates } = land;
    this.group = group;
    this.gates = gates;
    this.cps = buildCheckpoints(site.level, group, shadows);
    ({ portal: this.portal, swirl: this.swirl } = buildPortal(site.level, group, shadows));
    this.portLight.position.set(this.portal.position.x, 4.8, this.portal.position.z + 1);
    group.add(this.cpLight, this.portLight);
    this.setShadows(shadows, phone);
  }

  /** (heroX, heroZ) is where the led hero is drawn. */
  update(run: TitanState, dt: number, time: number, heroX: number, heroZ: number): void {
    moveGates(this, run, dt, heroX, heroZ);
    tendFires(this, run, dt, time, heroX, heroZ);
    openPortal(this, run, dt, time);
    const { waterMat, lavaMat, floats } = this.land;
    if (waterMat.map) waterMat.map.offset.y = (0.35 * time) % 1;
    if (lavaMat.map) lavaMat.map.offset.y = (0.06 * time) % 1;
    lavaMat.color.setScalar(0.86 + 0.14 * Math.sin(1.7 * time));
    if (!floats) return;
    floats.position.y = 0.7 * Math.sin(0.6 * time);
    floats.rotation.y = 0.004 * Math.sin(0.15 * time);
  }

  setShadows(shadows: boolean, phone: boolean): void {
    const { solids, floats } = this.land;
    for (const mesh of solids) mesh.castShadow = shadows && !phone;
    if (floats) floats.castShadow = shadows && !phone;
    for (const { m } of this.gates) m.castShadow = shadows;
  }
}
