import {
  AdditiveBlending,
  BufferGeometry,
  CylinderGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  OctahedronGeometry,
  Vector3,
} from 'three';
import { clamp } from '../../core/math';
import { hash01 } from './meshbuilder';
import type { KeepSpace } from './space';
import { stoneDoor } from './spots';

/** The Dominion Stone: it floats above its hall, comes down to the hall's door when it is fought for, and cracks. */

const RADIUS = 3.2;
const TALL = 1.7;
/** Before the door it is smaller, and stands so far from the wall. */
const BELOW = { scale: 0.78, out: 1.6, high: 5 } as const;
const FALL = 0.45;
/** How far the pieces of a stone that is almost broken stand apart. */
const GAPE = 0.42;
const CORE = 0.62;
const HEART = 0.3;

interface Shard {
  readonly corners: readonly Vector3[];
  readonly out: Vector3;
  /** Damage from which on it is loose. */
  readonly from: number;
}

/** Each of the eight faces bursts into three, not quite evenly; a shard reaches almost to the middle. */
function shards(): Shard[] {
  const all: Shard[] = [];
  for (let face = 0; face < 8; face++) {
    const [sx, sy, sz] = [1, 2, 4].map((bit) => (face & bit ? RADIUS : -RADIUS)) as [number, number, number];
    const tips = [new Vector3(sx, 0, 0), new Vector3(0, sy, 0), new Vector3(0, 0, sz)] as const;
    if (sx * sy * sz < 0) (tips as unknown as Vector3[]).reverse();
    const share = [0, 1, 2].map((i) => 0.2 + hash01(7 * face + i));
    const sum = share.reduce((a, b) => a + b, 0);
    const knot = new Vector3();
    for (const [i, tip] of tips.entries()) knot.addScaledVector(tip, (share[i] as number) / sum);
    for (let i = 0; i < 3; i++) {
      const corners = [tips[i] as Vector3, tips[(i + 1) % 3] as Vector3, knot];
      const out = corners.reduce((middle, corner) => middle.add(corner), new Vector3()).divideScalar(3 * RADIUS);
      all.push({ corners, out, from: 0.85 * hash01(3.1 * face + 11.7 * i) });
    }
  }
  return all;
}

/** Positions of all shards at a damage of 0 to 1. */
function burst(all: readonly Shard[], damage: number): number[] {
  return all.flatMap(({ corners, out, from }) => {
    const away = out.clone().multiplyScalar(damage > from ? GAPE * (0.35 + damage) * RADIUS * 0.6 : 0);
    const [a, b, c] = corners.map((corner) => corner.clone().add(away)) as [Vector3, Vector3, Vector3];
    const heart = out
      .clone()
      .multiplyScalar(HEART * RADIUS)
      .add(away);
    return [a, b, c, b, a, heart, c, b, heart, a, c, heart].flatMap(({ x, y, z }) => [x, TALL * y, z]);
  });
}

export class KeepStone {
  readonly root = new Group();
  private readonly all = shards();
  private readonly shell: Mesh<BufferGeometry, MeshLambertMaterial>;
  private readonly core: Mesh;
  private readonly shaft: Mesh<CylinderGeometry, MeshBasicMaterial>;
  private readonly home: Vector3;
  /** Where it hangs while it is fought for. */
  readonly door: Vector3;
  private readonly roof: number;
  /** Health that is shown, and how far it has come down; both 0 to 1. */
  private shown = 1;
  private down = 0;
  share = 1;
  struck = false;

  constructor(space: KeepSpace) {
    const { stone, hallTop } = space.P;
    const [x, z] = space.w(stone.x, stone.y);
    this.home = new Vector3(x, stone.z, z);
    this.roof = hallTop;
    const at = stoneDoor(space);
    this.door = new Vector3(at.x, at.y + BELOW.high, at.z + BELOW.out);
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute(burst(this.all, 0), 3));
    this.shell = new Mesh(geometry, new MeshLambertMaterial({ color: 0xffd36a, flatShading: true }));
    this.core = new Mesh(new OctahedronGeometry(CORE * RADIUS), new MeshBasicMaterial({ color: 0xfff4c4 }));
    this.core.scale.y = TALL;
    const light = new MeshBasicMaterial({
      color: 0xffe6a0,
      transparent: true,
      opacity: 0.2,
      blending: AdditiveBlending,
      side: DoubleSide,
      depthWrite: false,
    });
    this.shaft = new Mesh(new CylinderGeometry(1.4, 2.6, stone.z - hallTop, 12, 1, true), light);
    this.shell.add(this.core);
    this.root.add(this.shell, this.shaft);
  }

  /** Where it is now. */
  get at(): Vector3 {
    return this.shell.position;
  }

  /** Whether it is fought for; `snap` spares the way when somebody has just come. */
  strike(on: boolean, snap: boolean): void {
    this.struck = on;
    if (snap) this.down = on ? 1 : 0;
  }

  update(dt: number, time: number): void {
    const { shell, shaft, home, door, share } = this;
    this.down = clamp(this.down + (this.struck ? FALL : -FALL) * dt, 0, 1);
    // Out over the eaves first, then down.
    const way = (1 - Math.cos(Math.PI * this.down)) / 2;
    const [out, sunk] = [Math.sin((way * Math.PI) / 2), 1 - Math.cos((way * Math.PI) / 2)];
    shell.position.set(
      home.x + (door.x - home.x) * out,
      home.y + (door.y - home.y) * sunk + 0.6 * (1 - 0.6 * way) * Math.sin(0.9 * time),
      home.z + (door.z - home.z) * out,
    );
    shell.scale.setScalar(1 + (BELOW.scale - 1) * way);
    shell.rotation.y += 0.35 * dt;
    shaft.position.set(shell.position.x, (home.y + this.roof) / 2 + (door.y - home.y) * sunk, shell.position.z);
    shaft.material.opacity = 0.08 + 0.16 * share + 0.04 * Math.sin(2.1 * time);
    shell.material.emissive.setRGB(0.55 * share + 0.08, 0.38 * share + 0.05, 0.08 * share);
    if (Math.abs(share - this.shown) < 0.01 && share > 0 === this.shown > 0) return;
    this.shown = share;
    const position = shell.geometry.getAttribute('position') as Float32BufferAttribute;
    position.set(burst(this.all, 1 - share));
    position.needsUpdate = true;
  }
}
