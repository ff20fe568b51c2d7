/*
 * Moves and draws the soldiers around the heroes of a battle, using one instanced mesh for each
 * side and kind of weapon. build raises the companies and makes the pools; each update then takes
 * losses, moves the companies to their heroes, steps the soldiers, pushes them apart and writes
 * their matrices. A soldier goes from 'stands' through 'dying' and 'dead' to 'gone', or through
 * 'flees' to 'gone', and a negative t is the wait before a fall or flight begins. The material and
 * the scratch pose and goal are shared by the whole module.
 */
import { type InstancedMesh, MeshLambertMaterial, Object3D, type Scene } from 'three';
import { clamp, facing, smoothstep, wrapAngle } from '../../core/math';
import type { Side } from '../../core/types/battle';
import { commitInstances, makeInstancedPool } from '../combat/kit';
import { troopFlagGeometry, troopGeometry } from '../models/soldiers';
import { GROUND } from './battleflags';
import {
  type Company,
  chance,
  type Fighters,
  frontFirst,
  type Healths,
  raiseSide,
  type Soldier,
  type TroopPlan,
} from './company';
import { keepInside, type Spot } from './crowdground';
import { jostle } from './jostle';

/**
 * The soldiers of a great battle. They decide nothing: they follow their heroes, fall as these lose health, run when
 * their side breaks and cheer when it has won.
 */

const SCALE = 0.56;
/**
 * Farther than 4 from his place a soldier hurries at 4.9 * 1.45, about 7.1 a second; fighting cuts
 * either pace to 0.3 of it.
 */
const WALK = { speed: 4.9, far: 4, hurry: 1.45, fighting: 0.3 } as const;
const FLEE = { speed: 6.2, sinks: 2.6, gone: 3.4 } as const;
/**
 * The fall is timed in 'dying'; sinking and vanishing are timed from 0 again in 'dead'.
 */
const DEATH = { falls: 0.42, sinks: 6, gone: 7.4 } as const;
/**
 * Radians, about 83 degrees: a little short of flat.
 */
export const LYING = 1.45;
const SPARKS_MOST = 2;

/**
 * Made by the first build and kept for later ones, so clear leaves it alone.
 */
let lit: MeshLambertMaterial | null = null;
const pose = new Object3D();
// Yaw is applied outermost, so a soldier tips along his own facing whichever way he looks.
pose.rotation.order = 'YXZ';
const goal: Spot = { x: 0, z: 0 };

/**
 * Turns the shorter way round; the cap on the share keeps a long frame from overshooting.
 */
const turned = (face: number, to: number, share: number): number => face + wrapAngle(to - face) * Math.min(1, share);

interface Pools {
  /** By side, hand to hand and from afar. */
  readonly soldiers: readonly (readonly [melee: InstancedMesh, ranged: InstancedMesh])[];
  readonly flags: InstancedMesh | null;
}

export class TroopCrowd {
  /** Soldiers who fight hand to hand in this frame, and where one of them does. */
  fights = 0;
  readonly fightAt = { x: 0, z: 0 };
  private time = 0;
  private sparks = 0;
  private plan: TroopPlan | null = null;
  private companies: readonly Company[] = [];
  private soldiers: readonly Soldier[] = [];
  private pools: Pools | null = null;

  constructor(
    private readonly scene: Scene,
    private readonly spark: (x: number, z: number) => void,
  ) {}

  // Its life

  build(
    fighters: Fighters,
    include: (side: Side, i: number) => boolean,
    health: Healths,
    max: Healths,
    plan: TroopPlan,
  ): void {
    // The old meshes must leave the scene before the pools that list them are replaced.
    this.clear();
    this.plan = plan;
    this.companies = ([0, 1] as const).flatMap((side) =>
      raiseSide(plan, side, fighters[side] ?? [], (i) => include(side, i), health[side] ?? [], max[side] ?? []),
    );
    this.soldiers = this.companies.flatMap(({ soldiers }) => soldiers);
    if (!this.soldiers.length) return;
    lit ??= new MeshLambertMaterial({ vertexColors: true });
    // Pools are sized for all soldiers who could ever need a slot, and at least 1 even if a side
    // has none of that kind.
    const room = (fits: (soldier: Soldier) => boolean): number => Math.max(1, this.soldiers.filter(fits).length);
    const pool = (side: Side, ranged: boolean): InstancedMesh =>
      makeInstancedPool(
        troopGeometry(side, ranged),
        lit as MeshLambertMaterial,
        room((one) => one.c.side === side && one.ranged === ranged),
      );
    const flagged = this.soldiers.some(({ c }) => c.tint);
    this.pools = {
      soldiers: ([0, 1] as const).map((side) => [pool(side, false), pool(side, true)] as const),
      flags: flagged
        ? makeInstancedPool(
            troopFlagGeometry(),
            lit,
            room(({ c }) => c.tint !== null),
            true,
          )
        : null,
    };
    for (const mesh of this.meshes()) this.scene.add(mesh);
    this.draw();
  }

  clear(): void {
    // Must come before pools is set to null, because meshes() reads from it.
    for (const mesh of this.meshes()) {
      mesh.removeFromParent();
      mesh.dispose();
    }
    this.pools = null;
    this.companies = this.soldiers = [];
    this.fights = 0;
  }

  private meshes(): InstancedMesh[] {
    const { soldiers = [], flags = null } = this.pools ?? {};
    return [...soldiers.flat(), ...(flags ? [flags] : [])];
  }

  /** `cheering` is the side that has won, -1 while they fight. */
  update(dt: number, fighters: Fighters, health: Healths, cheering: Side | -1): void {
    if (!this.plan || !this.soldiers.length) return;
    this.time += dt;
    this.sparks = this.fights = 0;
    // Losses come first, so whoever is struck down now no longer marches in this frame.
    this.losses(fighters, health, false);
    for (const company of this.companies) {
      const hero = fighters[company.side]?.[company.i];
      // A hidden or absent hero leaves the company's last place as it was, and its soldiers keep
      // to that.
      if (!hero || hero.hidden) continue;
      company.x = hero.x;
      company.z = hero.z;
    }
    for (const soldier of this.soldiers) this.step(this.plan, soldier, dt, cheering);
    jostle(this.soldiers, fighters);
    // Jostling may have pushed soldiers over the edge, so the bounds are applied after it. Those
    // who flee are kept inside by flee itself.
    for (const soldier of this.soldiers) if (soldier.st === 'stands') keepInside(this.plan, soldier);
    this.draw();
  }

  /** All losses at once. */
  skip(fighters: Fighters, health: Healths): void {
    this.losses(fighters, health, true);
    this.draw();
  }

  // What is asked of it

  /** A side runs; tells how many did, and where they were. */
  rout(side: Side, out?: Spot): number {
    const { plan } = this;
    const running = this.soldiers.filter(({ st, c }) => st === 'stands' && c.side === side);
    for (const company of this.companies) {
      if (company.side !== side) continue;
      // Marks the company as finished, so losses won't thin or disband it later.
      company.out = true;
      company.cap = 0;
    }
    // With nobody left to run, out keeps whatever it held.
    if (!plan || !running.length) return 0;
    if (out) {
      out.x = running.reduce((sum, { x }) => sum + x, 0) / running.length;
      out.z = running.reduce((sum, { z }) => sum + z, 0) / running.length;
    }
    frontFirst(plan, side, running).forEach((soldier, k) => {
      soldier.st = 'flees';
      // The flight spreads through the ranks: the soldier at k = 20 waits 1 s plus his own share
      // from chance.
      soldier.t = -0.05 * k - 0.45 * chance(soldier.n + 7);
    });
    return running.length;
  }

  /** Who is about to fall still counts. */
  standing(side: Side): number {
    let n = 0;
    for (const { c, st, t } of this.soldiers) {
      // With t below 0 a dying soldier hasn't begun to tip and still looks upright.
      if (c.side === side && (st === 'stands' || (st === 'dying' && t < 0))) n++;
    }
    return n;
  }

  each(visit: (x: number, z: number) => void): void {
    for (const { st, x, z } of this.soldiers) if (st === 'stands') visit(x, z);
  }

  // Losses

  private losses(fighters: Fighters, health: Healths, instant: boolean): void {
    for (const company of this.companies) {
      const { side, i, n, hp, out } = company;
      const hero = fighters[side]?.[i];
      if (!hero || hero.hidden || out) continue;
      if (hero.fall > 0) this.disband(company, instant);
      else {
        // Rounds up, so a soldier falls only when his full share of health is gone: 12 soldiers at
        // 51 of 100 give 6.12, hence 7. The tiny subtraction stops rounding noise above a whole
        // number from adding one.
        const left = Math.ceil((n * Math.max(0, health[side]?.[i] ?? 0)) / hp - 1e-6);
        // The cap only goes down, so healing raises nobody. At least one stays while the hero
        // hasn't fallen.
        const cap = Math.min(company.cap, Math.max(1, left));
        if (cap < company.cap) this.thin(company, cap, instant);
      }
    }
  }

  private front({ side, soldiers }: Company): Soldier[] {
    const standing = soldiers.filter(({ st }) => st === 'stands');
    return this.plan ? frontFirst(this.plan, side, standing) : standing;
  }

  private thin(company: Company, cap: number, instant: boolean): void {
    company.cap = cap;
    const standing = this.front(company);
    // The foremost go first: with 8 standing and a cap of 6, the first two fall, the second 0.09 s
    // later apart from chance. An instant loss skips the fall and lies there at once.
    standing.slice(0, standing.length - cap).forEach((soldier, k) => {
      soldier.st = instant ? 'dead' : 'dying';
      soldier.t = instant ? 0 : -0.09 * k - 0.3 * chance(soldier.n + 11);
    });
  }

  /** Without their hero, half of them fall and half run. */
  private disband(company: Company, instant: boolean): void {
    company.out = true;
    company.cap = 0;
    this.front(company).forEach((soldier, k) => {
      // Even places fall and odd ones run: of five, three fall and two flee. If instant, all five
      // vanish without either.
      const falls = k % 2 === 0;
      soldier.st = instant ? 'gone' : falls ? 'dying' : 'flees';
      soldier.t = falls ? -0.07 * k - 0.25 * chance(soldier.n) : -0.3 * chance(soldier.n + 5);
    });
  }

  // One soldier's frame

  private step(plan: TroopPlan, soldier: Soldier, dt: number, cheering: Side | -1): void {
    // 'gone' has no case, so such a soldier stays untouched.
    switch (soldier.st) {
      case 'stands':
        this.march(plan, soldier, dt, cheering);
        break;
      case 'dying':
        soldier.t += dt;
        // Also holds those still waiting with a negative t.
        if (soldier.t < DEATH.falls) break;
        soldier.st = 'dead';
        soldier.t = 0;
        break;
      case 'dead':
        soldier.t += dt;
        // Lies still for 6 s, then sinks: at 6.7 s he is halfway, at -0.4.
        soldier.y = -0.8 * clamp((soldier.t - DEATH.sinks) / (DEATH.gone - DEATH.sinks), 0, 1);
        if (soldier.t >= DEATH.gone) soldier.st = 'gone';
        break;
      case 'flees':
        this.flee(plan, soldier, dt);
    }
  }

  private flee(plan: TroopPlan, soldier: Soldier, dt: number): void {
    soldier.t += dt;
    if (soldier.t < 0) return;
    const back = plan.endOf[soldier.c.side];
    const aside = 0.06 * soldier.aside;
    // Runs toward his own side's end, drifting outward by 0.06 of his distance from the middle
    // file, so the crowd fans out.
    const [dx, dz] = [plan.px * back + plan.pz * aside, plan.pz * back - plan.px * aside];
    soldier.x += dx * FLEE.speed * dt;
    soldier.z += dz * FLEE.speed * dt;
    keepInside(plan, soldier);
    soldier.face = facing(dx, dz);
    soldier.mv = 1;
    soldier.walk += 4.5 * FLEE.speed * dt;
    const sunk = clamp((soldier.t - FLEE.sinks) / (FLEE.gone - FLEE.sinks), 0, 1);
    // Bobs with his steps until 2.6 s, then sinks; at 3 s he is at -0.45.
    soldier.y = sunk > 0 ? -0.9 * sunk : Math.abs(Math.sin(0.7 * soldier.walk)) * 0.13;
    if (soldier.t >= FLEE.gone) soldier.st = 'gone';
  }

  private march(plan: TroopPlan, soldier: Soldier, dt: number, cheering: Side | -1): void {
    const { c, ahead: df, aside: db, foe } = soldier;
    // Opposite to his own end, which is toward the enemy; the goal is the hero's place plus the
    // soldier's offsets ahead and aside.
    const ahead = -plan.endOf[c.side];
    goal.x = c.x + plan.px * ahead * df + plan.pz * db;
    goal.z = c.z + plan.pz * ahead * df - plan.px * db;
    const fights = cheering === -1 && foe?.st === 'stands';
    // A lunge set to 1 by strike runs out in a quarter of a second.
    soldier.lg = Math.max(0, soldier.lg - 4 * dt);
    const [dx, dz] = [goal.x - soldier.x, goal.z - soldier.z];
    const d = Math.hypot(dx, dz);
    // Within this distance he counts as arrived, which keeps him from trembling around his goal.
    if (d > 0.06) {
      const speed = WALK.speed * (d > WALK.far ? WALK.hurry : 1) * (fights ? WALK.fighting : 1);
      // Never farther than the goal itself, so a long frame can't carry him past it.
      const step = Math.min(d, speed * dt);
      soldier.x += (dx / d) * step;
      soldier.z += (dz / d) * step;
      soldier.walk += 4.5 * step;
      soldier.mv = Math.min(1, soldier.mv + 8 * dt);
      // Small corrections don't turn him, and a fighter's facing is left to strike.
      if (!fights && d > 0.3) soldier.face = turned(soldier.face, facing(dx, dz), 10 * dt);
    } else {
      soldier.mv = Math.max(0, soldier.mv - 6 * dt);
      if (!fights) soldier.face = turned(soldier.face, facing(plan.px * ahead, plan.pz * ahead), 5 * dt);
    }
    if (fights && foe) this.strike(soldier, foe, dt);
    // Winners jump up to 0.3, each in his own phase. Others bob by 0.13 at most, fading with mv as
    // they halt.
    soldier.y =
      c.side === cheering
        ? Math.abs(Math.sin(7 * this.time + soldier.ph)) * 0.3
        : Math.abs(Math.sin(0.7 * soldier.walk)) * 0.13 * soldier.mv;
  }

  private strike(soldier: Soldier, foe: Soldier, dt: number): void {
    const { x, z } = soldier;
    // Keeps the place of the 1st, 8th, 15th fighter and so on, so the last of these in the frame
    // remains.
    if (this.fights++ % 7 === 0) {
      this.fightAt.x = x;
      this.fightAt.z = z;
    }
    soldier.face = turned(soldier.face, facing(foe.x - x, foe.z - z), 12 * dt);
    soldier.cd -= dt;
    if (soldier.cd > 0) return;
    soldier.lg = 1;
    soldier.cd = 0.5 + 0.7 * chance(soldier.walk + x);
    // The blow and its cooldown already count; only the spark is left out when two have been shown
    // in this update or chance is against it.
    if (this.sparks >= SPARKS_MOST || chance(3 * z + this.time) >= 0.35) return;
    this.sparks++;
    this.spark((x + foe.x) / 2, (z + foe.z) / 2);
  }

  // The picture

  private draw(): void {
    const { pools } = this;
    if (!pools) return;
    const drawn = [0, 0, 0, 0];
    let flags = 0;
    for (const soldier of this.soldiers) {
      // The gone take no slot, so the living move up and a soldier's index can change between
      // frames.
      if (soldier.st === 'gone') continue;
      const { side } = soldier.c;
      const kind = soldier.ranged ? 1 : 0;
      place(soldier);
      // Counters run by side and kind: 0 and 1 for side 0, 2 and 3 for side 1, the odd ones
      // ranged.
      const at = drawn[2 * side + kind] ?? 0;
      drawn[2 * side + kind] = at + 1;
      pools.soldiers[side]?.[kind].setMatrixAt(at, pose.matrix);
      if (!pools.flags || !soldier.c.tint) continue;
      pools.flags.setMatrixAt(flags, pose.matrix);
      // The colour is written anew with each matrix, since the slot may have belonged to another
      // company before.
      pools.flags.setColorAt(flags++, soldier.c.tint);
    }
    pools.soldiers.forEach((kinds, side) => {
      kinds.forEach((mesh, kind) => {
        commitInstances(mesh, drawn[2 * side + kind] ?? 0);
      });
    });
    if (pools.flags) commitInstances(pools.flags, flags);
  }
}

/**
 * Fills the shared pose, which draw must copy before the next soldier. The model looks along its
 * +x, so the lunge moves by cos and minus sin of the yaw. The sine of lg carries it out and back,
 * farthest at 0.26 when lg is 0.5. The sign of tip decides whether he falls forward or backward.
 */
function place({ st, t, lg, tip, x, y, z, face }: Soldier): void {
  const fallen = st === 'dead' ? 1 : st === 'dying' ? smoothstep(0, DEATH.falls, t) : 0;
  const lunge = st === 'stands' ? Math.sin(Math.PI * lg) : 0;
  pose.position.set(x + 0.26 * lunge * Math.cos(face), GROUND + y - 0.05 * fallen, z - 0.26 * lunge * Math.sin(face));
  pose.rotation.y = face;
  pose.rotation.z = fallen * LYING * tip - 0.32 * lunge;
  pose.scale.setScalar(SCALE);
  pose.updateMatrix();
}
