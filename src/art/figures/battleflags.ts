/*
 * Raises a flag for each wave that has fighters fit to bear one, lets it trail its bearer, and
 * topples it once nobody in the wave can carry it. `build` turns the lists of places into flags,
 * and `update` then moves, tilts and ripples them. Both look fighters up by index, so the order of
 * `fighters` must hold from one call to the next. Poles are clones that share one set of shapes,
 * while cloth, material and texture belong to the single flag and go with it in `remove`.
 */
import {
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Group,
  Mesh,
  MeshLambertMaterial,
  PlaneGeometry,
  type Scene,
} from 'three';
import { ease } from '../../core/math';
import type { AttackStyle } from '../../core/tables/classes';
import type { BattleWave } from '../../core/types/battlerecord';
import { bannerTexture } from './banners';

/** A flag for each allied lord's troops: one of them carries it, and the next takes it up when he falls. */

/** What a flag needs to know of who may carry it. */
interface FlagBearer {
  readonly x: number;
  readonly z: number;
  readonly kind: AttackStyle;
  readonly fall: number;
  readonly hidden: boolean;
  readonly mech: boolean;
  /** Above 0 for gates, stones and buildings. */
  readonly structure: number;
}

/** How high the soil of a battle lies. */
export const GROUND = 0.12;
/**
 * Both are multiples of the `forward` vector: with forward (0, 1) the flag settles 0.35 behind its
 * bearer and 0.55 to his +x side.
 */
const BEHIND = 0.35;
const BESIDE = 0.55;
const FALL = { seconds: 0.9, tilt: 1.42 } as const;
const CLOTH = { width: 0.95, height: 1.25, top: 3.38 } as const;

function makePole(): Mesh[] {
  const wood = new MeshLambertMaterial({ color: 0x6b4526 });
  const gold = new MeshLambertMaterial({ color: 0xe0b040, emissive: 0x3a2808 });
  const bar = new CylinderGeometry(0.03, 0.03, 1.05, 5).rotateZ(Math.PI / 2);
  return [
    new Mesh(new CylinderGeometry(0.035, 0.045, 3.25, 6).translate(0, 1.925, 0), wood),
    new Mesh(bar.translate(0, 3.42, 0), wood),
    new Mesh(new ConeGeometry(0.09, 0.26, 6).translate(0, 3.68, 0), gold),
  ];
}

/**
 * Made with the first flag and kept from then on. `remove` must leave these shapes and materials
 * alone, since later clones draw with them too.
 */
let pole: readonly Mesh[] | null = null;

/** Pole, bar and tip share their shapes and looks with those of all flags. */
function flagParts(): Mesh[] {
  pole ??= makePole();
  return pole.map((part) => part.clone());
}

const carries = (fighter: FlagBearer | undefined): fighter is FlagBearer =>
  fighter !== undefined && fighter.fall === 0 && !fighter.hidden;

class Flag {
  bearer = -1;
  x = 0;
  z = 0;
  /** Seconds that it has been falling; once begun it never rises again. */
  private drop = 0;
  private readonly group = new Group();
  /**
   * A group inside the turned one, so that the fall tips about the flag's own side axis whichever
   * way it faces.
   */
  private readonly tilt = new Group();
  private readonly cloth: Mesh<PlaneGeometry, MeshLambertMaterial>;
  private readonly rest: Float32Array;

  constructor(
    scene: Scene,
    wave: BattleWave,
    private readonly k: number,
    private readonly members: readonly number[],
    fighters: readonly FlagBearer[],
    private readonly forward: readonly [x: number, z: number],
  ) {
    const { width, height, top } = CLOTH;
    const shape = new PlaneGeometry(width, height, 2, 6).translate(0, top - height / 2, 0);
    this.rest = Float32Array.from(shape.getAttribute('position').array);
    // The pennant leaves its notch unpainted; `alphaTest` drops those texels, so the plane's
    // rectangle doesn't show there.
    const look = new MeshLambertMaterial({ map: bannerTexture(wave), side: DoubleSide, alphaTest: 0.5 });
    this.cloth = new Mesh(shape, look);
    this.tilt.add(...flagParts(), this.cloth);
    this.group.add(this.tilt);
    this.group.rotation.y = Math.atan2(forward[0], forward[1]);
    // The mean place of the wave serves to choose the first bearer, and the flag then starts where
    // he stands. With nobody to carry it, it stays at the mean. `members` must not be empty, which
    // `build` sees to.
    for (const i of members) {
      this.x += (fighters[i]?.x ?? 0) / members.length;
      this.z += (fighters[i]?.z ?? 0) / members.length;
    }
    this.bearer = this.nearest(fighters);
    const bearer = fighters[this.bearer];
    if (bearer) [this.x, this.z] = [bearer.x, bearer.z];
    this.group.position.set(this.x, GROUND, this.z);
    scene.add(this.group);
  }

  /** Better somebody who fights hand to hand, on foot. */
  private nearest(fighters: readonly FlagBearer[]): number {
    // The first pass admits only melee fighters on foot, the second whoever can carry: a melee
    // fighter 10 away beats a ranged one 1 away.
    for (const anybody of [false, true]) {
      let best = -1;
      let least = Number.POSITIVE_INFINITY;
      for (const i of this.members) {
        const one = fighters[i];
        if (!carries(one) || !(anybody || (one.kind === 'melee' && !one.mech))) continue;
        const d = (one.x - this.x) ** 2 + (one.z - this.z) ** 2;
        if (d >= least) continue;
        least = d;
        best = i;
      }
      if (best >= 0) return best;
    }
    return -1;
  }

  update(dt: number, time: number, fighters: readonly FlagBearer[]): void {
    if (!carries(fighters[this.bearer])) this.bearer = this.nearest(fighters);
    const bearer = fighters[this.bearer];
    if (bearer && this.drop === 0) {
      const [fx, fz] = this.forward;
      // With dt 1/60 the flag closes about 13% of the gap; from dt 0.125 on, the cap lands it on
      // the spot instead of overshooting.
      const share = Math.min(1, 8 * dt);
      this.x += (bearer.x - BEHIND * fx + BESIDE * fz - this.x) * share;
      this.z += (bearer.z - BEHIND * fz - BESIDE * fx - this.z) * share;
      this.group.position.set(this.x, GROUND, this.z);
    } else this.drop = Math.min(FALL.seconds, this.drop + dt);
    const k = this.drop / FALL.seconds;
    this.tilt.rotation.x = -FALL.tilt * ease(k);
    this.wave(time, 1 - k);
  }

  /** Its lower edge flies freest, and bellies back. */
  private wave(time: number, wind: number): void {
    const points = this.cloth.geometry.getAttribute('position');
    for (let i = 0; i < points.count; i++) {
      const [x, y] = [this.rest[3 * i] ?? 0, this.rest[3 * i + 1] ?? 0];
      // 0 at the bar, where the cloth stays fixed, and 1 at the lower edge, where z swings between
      // -0.28 and 0.04 in full wind. z is worked out from the resting shape each time, so the sway
      // never piles up; `k` shifts the phase from flag to flag.
      const low = (CLOTH.top - y) / CLOTH.height;
      points.setZ(i, wind * low * (0.16 * Math.sin(4.2 * time + 3.1 * low + 2 * x + 1.7 * this.k) - 0.12 * low));
    }
    points.needsUpdate = true;
  }

  remove(): void {
    this.group.removeFromParent();
    this.cloth.geometry.dispose();
    this.cloth.material.map?.dispose();
    this.cloth.material.dispose();
  }
}

export class BattleFlags {
  private flags: (Flag | null)[] = [];
  private time = 0;

  constructor(private readonly scene: Scene) {}

  /** `members` are the places of each wave's fighters in their list, `forward` is where they attack. */
  build(
    waves: readonly BattleWave[],
    members: readonly (readonly number[])[],
    fighters: readonly FlagBearer[],
    forward: readonly [x: number, z: number],
  ): void {
    this.clear();
    this.flags = waves.map((wave, k) => {
      const able = (members[k] ?? []).filter((i) => !fighters[i]?.structure);
      // Null holds the place of a wave without a flag, so that `at` can go on using the wave's
      // number as index.
      return able.length ? new Flag(this.scene, wave, k, able, fighters, forward) : null;
    });
  }

  /**
   * Hands out the flag itself, so x and z change under the reader with later updates.
   */
  at(wave: number): { readonly x: number; readonly z: number } | null {
    return this.flags[wave] ?? null;
  }

  update(dt: number, fighters: readonly FlagBearer[]): void {
    this.time += dt;
    for (const flag of this.flags) flag?.update(dt, this.time, fighters);
  }

  clear(): void {
    for (const flag of this.flags) flag?.remove();
    this.flags = [];
  }
}
