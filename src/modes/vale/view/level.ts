import { Group, type Material, Mesh, MeshBasicMaterial, PointLight } from 'three';
import type { TitanState } from '../../../game/vale/types';
import { BANDS, BATCH_KINDS, type BatchKind, type LevelBatches } from './batches';
import { dressLand } from './dress';
import { buildCheckpoints, buildPortal, type CheckpointRecord, openPortal, tendFires } from './fixtures';
import { buildGates, type GateRecord, moveGates } from './gates';
import { titanGroundMesh } from './ground';
import { liquidMaterial } from './liquids';
import { newSite } from './place';
import { sharedSolidMaterial } from './util';

/** A level of more metres than this has a taller picture of its ground: kerbs and runes would blur. */
const LONG = 400;

/** The land of a run, built once: ground, props and liquids in a few meshes, and what opens, burns and floats. */
export class TitanLevel {
  readonly group = new Group();
  /** What hangs in the air over the last stretch of the Vale. */
  readonly floats: Mesh | undefined;
  readonly solids: readonly Mesh[];
  readonly waterMat = liquidMaterial('water');
  readonly lavaMat = liquidMaterial('lava');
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
  readonly ignited: number[] = [];

  constructor(low: boolean, phone: boolean, shadows: boolean) {
    const { group } = this;
    const site = newSite(low);
    const { z0, z1 } = site.level.bounds;
    group.add(titanGroundMesh((low || phone ? 2048 : 3072) * (z1 - z0 > LONG ? 2 : 1)));
    dressLand(site, low);
    this.gates = buildGates(site, group, shadows);
    this.solids = this.bakeBands(site.batches);
    const floating = site.batches.bakeFloat();
    if (floating) group.add((this.floats = new Mesh(floating, sharedSolidMaterial())));
    this.cps = buildCheckpoints(site.level, group, shadows);
    ({ portal: this.portal, swirl: this.swirl } = buildPortal(site.level, group, shadows));
    this.portLight.position.set(this.portal.position.x, 4.8, this.portal.position.z + 1);
    group.add(this.cpLight, this.portLight);
    this.setShadows(shadows, phone);
  }

  private bakeBands(batches: LevelBatches): Mesh[] {
    const materials: Record<BatchKind, Material> = {
      solid: sharedSolidMaterial(),
      glow: new MeshBasicMaterial({ vertexColors: true }),
      water: this.waterMat,
      lava: this.lavaMat,
    };
    const solids: Mesh[] = [];
    for (let band = 0; band < BANDS; band++) {
      for (const kind of BATCH_KINDS) {
        const geometry = batches.bake(kind, band);
        if (!geometry) continue;
        const mesh = new Mesh(geometry, materials[kind]);
        this.group.add(mesh);
        if (kind !== 'solid') continue;
        mesh.receiveShadow = true;
        solids.push(mesh);
      }
    }
    return solids;
  }

  /** (heroX, heroZ) is where the led hero is drawn. */
  update(run: TitanState, dt: number, time: number, heroX: number, heroZ: number): void {
    moveGates(this, run, dt, heroX, heroZ);
    tendFires(this, run, dt, time, heroX, heroZ);
    openPortal(this, run, dt, time);
    if (this.waterMat.map) this.waterMat.map.offset.y = (0.35 * time) % 1;
    if (this.lavaMat.map) this.lavaMat.map.offset.y = (0.06 * time) % 1;
    this.lavaMat.color.setScalar(0.86 + 0.14 * Math.sin(1.7 * time));
    if (!this.floats) return;
    this.floats.position.y = 0.7 * Math.sin(0.6 * time);
    this.floats.rotation.y = 0.004 * Math.sin(0.15 * time);
  }

  setShadows(shadows: boolean, phone: boolean): void {
    for (const mesh of this.solids) mesh.castShadow = shadows && !phone;
    if (this.floats) this.floats.castShadow = shadows && !phone;
    for (const { m } of this.gates) m.castShadow = shadows;
  }
}
