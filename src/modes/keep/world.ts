import { DoubleSide, Group, MeshLambertMaterial, type Texture, type Vector3 } from 'three';
import { giveBack, sceneParts } from '../../art/drawing/room';
import { clamp } from '../../core/math';
import { buildClouds } from './clouds';
import { buildDoor } from './doors';
import { buildFlags } from './flags';
import { buildIsle } from './isle';
import { keepPainting } from './painting';
import { type KeepDeco, showNear } from './pieces';
import { softlyShaded } from './softshade';
import { DOOR_HEIGHT, type KeepDoor, type KeepGate, KeepSpace } from './space';
import { addPosts, clearSpots } from './spots';
import { KeepStone } from './stone';
import { buildStatic } from './town';

const NOBODY = 0x8a8a8a;
const DOOR_SPEED = 0.6;
/** Shares of a painted cloud field that pass by in a second. */
const WIND = 0.003;

/** A Sky Keep to look at: the isle, the town, the gates, the Dominion Stone and the owner's flags, all below `root`. */
export class KeepWorld extends KeepSpace {
  readonly root = new Group();
  /** Farthest point of the rim. */
  readonly R: number;
  readonly stone: KeepStone;
  /** They leave the picture while the hall behind them is looked at from near. */
  readonly stairTowers = new Group();
  /** All cloth in the owner's colour. */
  readonly flagMat = new MeshLambertMaterial({ color: NOBODY, side: DoubleSide });
  /** The isle's top, once it is painted. */
  readonly turf = softlyShaded(new MeshLambertMaterial());
  readonly disp: Texture[] = [];
  private decoOut: KeepDeco | undefined;
  private clouds: Texture | undefined;

  constructor(k: 0 | 1) {
    super(k);
    this.R = Math.max(...this.K.prof);
    this.clear = clearSpots(this);
    addPosts(this);
    this.stone = new KeepStone(this);
    this.root.add(this.stone.root, this.stairTowers);
    for (const gate of this.inner) this.setGate(gate, 1, 1, true);
  }

  async paint(low: boolean, signal: AbortSignal): Promise<void> {
    const map = await keepPainting({ k: this.k, low }, signal);
    this.turf.map = map;
    this.disp.push(map);
  }

  /** Puts the isle and its town below `root`, piece by piece. */
  *build(lo: boolean): Generator<void> {
    yield* buildIsle(this, lo);
    this.clouds = yield* buildClouds(this);
    const deco = yield* buildStatic(this, lo);
    for (const door of this.doors) {
      yield;
      buildDoor(this, door, deco);
      showDoor(door);
    }
    yield;
    buildFlags(this, deco === undefined);
    yield;
    if (deco) this.decoOut = yield* deco.finish(this.root, this.flagMat);
  }

  override setGate(gate: KeepGate, hp: number, want = 0, snap = false): void {
    super.setGate(gate, hp, want, snap);
    const door = this.door(gate);
    if (door) showDoor(door);
  }

  setStone(share: number): void {
    this.stone.share = clamp(share, 0, 1);
  }

  stoneHp(): number {
    return this.stone.share;
  }

  /** Flags and banners take a colour; null is that of a keep without an owner. */
  setOwner(colour: number | string | null): void {
    this.flagMat.color.set(colour ?? NOBODY);
  }

  update(dt: number, time: number, camera: Vector3): void {
    if (this.clouds) this.clouds.offset.x += WIND * dt;
    if (this.decoOut) {
      showNear(this.decoOut.near, camera);
      this.decoOut.glowMat?.color.setScalar(0.9 + 0.06 * Math.sin(7.3 * time) + 0.04 * Math.sin(12.9 * time));
    }
    for (const door of this.doors) {
      door.open += clamp(door.want - door.open, -DOOR_SPEED * dt, DOOR_SPEED * dt);
      if (door.leaf) door.leaf.position.y = DOOR_HEIGHT / 2 + door.open * (DOOR_HEIGHT - 0.6);
    }
    this.stone.update(dt, time);
  }

  dispose(): void {
    giveBack(sceneParts(this.root));
    for (const texture of this.disp) texture.dispose();
    this.root.clear();
  }
}

/** A battered door darkens and hangs askew; a broken one lies before its gate. */
function showDoor({ G, hp, broken, leaf, mat, rubble }: KeepDoor): void {
  if (!leaf || !mat || !rubble) return;
  leaf.visible = !broken;
  rubble.visible = broken;
  const o = 0.35 + 0.65 * hp;
  mat.color.setRGB(o, o * (0.75 + 0.25 * hp), o * (0.7 + 0.3 * hp));
  leaf.rotation.z = (G.g % 2 ? -1 : 1) * (1 - hp) * 0.05;
}
