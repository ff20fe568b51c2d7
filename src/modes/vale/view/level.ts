/*
 * Raises the land of the current level and keeps it moving during a run. raiseLand lets a worker
 * grow the land, or grows it on the page in slices if the answer is null, then makes the pictures
 * its own and builds the meshes. TitanLevel takes that land, adds campfires, portal and lights to
 * the same group, and its update drives them frame by frame. The level has to be set before
 * raiseLand and stay the same until TitanLevel is built, since both read currentLevel.
 */
import { Group, type Material, Mesh, MeshBasicMaterial, PointLight } from 'three';
import { shapeFrom } from '../../../art/models/plainshape';
import { receive, type Sent } from '../../../city/ground/pictureforms';
import { currentLevel } from '../../../game/vale/layout';
import type { TitanState } from '../../../game/vale/types';
import { SideThread } from '../../../settings/sidethread';
import { inSlices } from '../../../settings/slices';
import type { BatchKind } from './batches';
import { buildCheckpoints, buildPortal, type CheckpointRecord, openPortal, tendFires } from './fixtures';
import { type GateRecord, hangGates, moveGates } from './gates';
import { groundMesh } from './ground';
import type { GroundPictures } from './groundpaint';
import { type GrownLand, growLand, type LandJob } from './land';
import { liquidMaterial } from './liquids';
import { sharedSolidMaterial } from './util';

/** A level of more metres than this has a taller picture of its ground: kerbs and runes would blur. */
const LONG = 400;

/** What was grown of a level before anybody enters it. */
export interface TitanLand {
  readonly group: Group;
  readonly gates: readonly GateRecord[];
  readonly solids: readonly Mesh[];
  readonly floats: Mesh | null;
  readonly waterMat: MeshBasicMaterial;
  readonly lavaMat: MeshBasicMaterial;
}

/**
 * One thread for the whole module. The URL stands inside the Worker call because bundlers
 * recognise a worker's file by this pattern.
 */
const grower = new SideThread<LandJob, GrownLand<Sent> | null>(
  () => new Worker(new URL('./land.worker.ts', import.meta.url), { type: 'module' }),
);

const ownPictures = async ({ map, glow, mask }: GroundPictures<HTMLCanvasElement | Sent>): Promise<GroundPictures> => ({
  map: await receive(map),
  glow: await receive(glow),
  mask: await receive(mask),
});

/** Raises the land of the level that is set. */
export async function raiseLand(low: boolean, phone: boolean, signal: AbortSignal): Promise<TitanLand> {
  const { id: map, bounds } = currentLevel();
  // A long level gets 4096 pixels when low or on a phone and 6144 otherwise; one of 400 metres or
  // less gets half of that.
  const height = (low || phone ? 2048 : 3072) * (bounds.z1 - bounds.z0 > LONG ? 2 : 1);
  const job = { map, low, height };
  const grown = (await grower.ask(job)) ?? (await inSlices(growLand(job), signal));
  const ground = await ownPictures(grown.ground);
  // The worker is not given the signal, so an abort during its work or while the pictures arrive
  // is noticed here, before any mesh is built.
  signal.throwIfAborted();
  return inSlices(buildLand({ ...grown, ground }), signal);
}

function* buildLand({ ground, still, floating, gates }: GrownLand): Generator<void, TitanLand> {
  const group = new Group().add(groundMesh(ground));
  yield;
  const solid = sharedSolidMaterial();
  const waterMat = liquidMaterial('water');
  yield;
  const lavaMat = liquidMaterial('lava');
  yield;
  const glow = new MeshBasicMaterial({ vertexColors: true });
  const materials: Readonly<Record<BatchKind, Material>> = { solid, glow, water: waterMat, lava: lavaMat };
  const solids: Mesh[] = [];
  for (const [kind, shape] of still) {
    const mesh = new Mesh(shapeFrom(shape), materials[kind]);
    group.add(mesh);
    // Glow, water and lava use unlit materials, on which a shadow would not show, so only solid
    // meshes take part in shadows.
    if (kind !== 'solid') continue;
    mesh.receiveShadow = true;
    solids.push(mesh);
  }
  const floats = floating && new Mesh(shapeFrom(floating), solid);
  if (floats) group.add(floats);
  return { group, gates: hangGates(gates, group), solids, floats, waterMat, lavaMat };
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

  /**
   * Adds to the land's own group instead of a new one, so a TitanLand serves one TitanLevel: a
   * second would hang its lights into the same group again.
   */
  constructor(
    private readonly land: TitanLand,
    phone: boolean,
    shadows: boolean,
  ) {
    const { group, gates } = land;
    const level = currentLevel();
    this.group = group;
    this.gates = gates;
    this.cps = buildCheckpoints(level, group, shadows);
    ({ portal: this.portal, swirl: this.swirl } = buildPortal(level, group, shadows));
    this.portLight.position.set(this.portal.position.x, 4.8, this.portal.position.z + 1);
    group.add(this.cpLight, this.portLight);
    // Comes last because it goes through this.gates, which must be assigned by then.
    this.setShadows(shadows, phone);
  }

  /** (heroX, heroZ) is where the led hero is drawn. */
  update(run: TitanState, dt: number, time: number, heroX: number, heroZ: number): void {
    moveGates(this, run, dt, heroX, heroZ);
    tendFires(this, run, dt, time, heroX, heroZ);
    openPortal(this, run, dt, time);
    const { waterMat, lavaMat, floats } = this.land;
    // The remainder keeps the offset below 1 however long the run lasts: at 10 seconds 3.5 becomes
    // 0.5, which looks the same on a repeating picture.
    if (waterMat.map) waterMat.map.offset.y = (0.35 * time) % 1;
    if (lavaMat.map) lavaMat.map.offset.y = (0.06 * time) % 1;
    // The lava breathes between 0.72 and 1 of its full brightness.
    lavaMat.color.setScalar(0.86 + 0.14 * Math.sin(1.7 * time));
    if (!floats) return;
    floats.position.y = 0.7 * Math.sin(0.6 * time);
    floats.rotation.y = 0.004 * Math.sin(0.15 * time);
  }

  /**
   * May be called again at any time to switch shadows. On a phone the land and the floating things
   * cast none even with shadows on, while the gates still do.
   */
  setShadows(shadows: boolean, phone: boolean): void {
    const { solids, floats } = this.land;
    for (const mesh of solids) mesh.castShadow = shadows && !phone;
    if (floats) floats.castShadow = shadows && !phone;
    for (const { m } of this.gates) m.castShadow = shadows;
  }
}
