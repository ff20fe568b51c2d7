import { Group, Mesh } from 'three';
import { clamp, wrapAngle } from '../../core/math';
import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { castleRow, SHAPE } from './blueprint';
import { KING_SCALE } from './kingbody';
import { ARRIVED } from './kingroute';
import { cubeHash } from './kit';
import { MOB_END } from './mobplan';
import { turretKitGeometry } from './props/turrets';
import { mobHeart, strike } from './strokes';
import type { CubeRealmView, Mob, TowerBlueprint, TowerView, Turret, TurretKit, Xyz } from './types';
import { fxOk, sfxR } from './viewkit';

/** The turret of a tower: where it stands, whom it aims at, and its bolts. */

const SIZE = 1.1;
const BOLT_SPEED = 30;
/** Seconds between shots, by level. */
const PAUSE = [3, 2.4, 1.9, 1.4] as const;
const KING_PAUSE = 2.6;
const KING_REACH = 40;

// Its place

const cellKey = (x: number, y: number, z: number): number => (y * 64 + x + 32) * 64 + z + 32;

/** The cells that a shape's cubes fill. */
function occOf(view: CubeRealmView, d: TowerBlueprint): ReadonlySet<number> {
  let cells = view.occ.get(d.sh);
  if (!cells) {
    const taken = new Set<number>();
    for (let i = 0; i < d.n; i++) taken.add(cellKey(d.x[i] ?? 0, d.y[i] ?? 0, d.z[i] ?? 0));
    cells = taken;
    view.occ.set(d.sh, cells);
  }
  return cells;
}

/** On the ledge at the foot of the highest sky tier that the tower has reached; null while it has none. */
function ledgeSpot(view: CubeRealmView, tv: TowerView, floor: number): Xyz | null {
  const { d } = tv.bd;
  const tier = Math.max(...CUBE_TIER_FLOORS.filter((first) => floor > first), 0);
  if (tier === 0) return null;
  const width = d.sh === SHAPE.castle ? castleRow(tier).w : d.sh === SHAPE.spiral ? 5 : d.w;
  const out = d.sh === SHAPE.spiral ? 2 : (width + 1) / 2;
  const [cos, sin] = [Math.cos(tv.a), Math.sin(tv.a)];
  const onX = Math.abs(cos) >= Math.abs(sin);
  const end = (onX ? cos : sin) < 0 ? -out : out;
  const cells = occOf(view, d);
  for (const clear of [3, 2]) {
    for (const side of [0, 1, -1, 2, -2, 3, -3]) {
      if (Math.abs(side) >= out) continue;
      const [x, z] = onX ? [end, side] : [side, end];
      if (!cells.has(cellKey(x, tier, z))) continue;
      let free = 0;
      while (free < clear && !cells.has(cellKey(x, tier + 1 + free, z))) free++;
      if (free === clear) return [tv.x + x * 0.5, (tier + 1) * 0.5, tv.z + z * 0.5];
    }
  }
  return null;
}

export function turPlace(view: CubeRealmView, tv: TowerView): void {
  const floor = Math.floor(tv.top);
  if (floor === tv.turF) return;
  tv.turF = floor;
  const angle = tv.a + 1.75;
  const out = ((tv.bd.d.w + 2) / 2) * 0.5 + 1.1;
  const [x, z] = [tv.x + out * Math.cos(angle), tv.z + out * Math.sin(angle)];
  tv.turP = ledgeSpot(view, tv, floor) ?? [x, view.heightAt(x, z), z];
}

// The thing itself

function turKit(view: CubeRealmView, level: number): TurretKit {
  let kit = view.turKits.get(level);
  if (!kit) {
    kit = turretKitGeometry(level);
    view.turKits.set(level, kit);
    for (const [part, [solid, glow]] of Object.entries({ base: kit.base, head: kit.head })) {
      view.geoCache.set(`tur${level}${part}`, solid);
      view.geoCache.set(`tur${level}${part}G`, glow);
    }
  }
  return kit;
}

export function turBuild(view: CubeRealmView, tv: TowerView, level: number): void {
  const kit = turKit(view, level);
  const old = tv.tur;
  old?.g.removeFromParent();
  const g = new Group();
  const head = new Group();
  for (const [part, [solid, glow]] of [
    [g, kit.base],
    [head, kit.head],
  ] as const) {
    const mesh = new Mesh(solid, view.mat);
    mesh.castShadow = view.cast;
    part.add(mesh);
    if (level >= 3 && !view.lo) part.add(new Mesh(glow, view.glowVC));
  }
  head.position.y = kit.hy;
  g.scale.setScalar(SIZE);
  g.add(head);
  view.scene.add(g);
  tv.tur = { g, head, lv: level, aim: old?.aim ?? tv.a, shot: 0.5, boss: 1, lk: null };
}

export function turDrop(tv: TowerView): void {
  tv.tur?.g.removeFromParent();
  tv.tur = null;
}

// Its bolts

function turShot(view: CubeRealmView, tv: TowerView, x: number, y: number, z: number, land?: () => void): void {
  const { tur } = tv;
  if (!tur) return;
  const [tx, ty, tz] = tv.turP;
  const level = Math.max(1, tur.lv);
  const muzzle = ty + tur.head.position.y * SIZE;
  const from = [tx + 0.55 * Math.cos(tur.aim), tz + 0.55 * Math.sin(tur.aim)] as const;
  const look = { look: 'bolt', len: 8, land } as const;
  view.fx.projectile(from[0], muzzle, from[1], x, y, z, level >= 3 ? 0x8ff4ff : 0xffd890, 0.07, BOLT_SPEED, 0.15, look);
  sfxR(view, 'shoot', 0.15);
}

/** Where the bolt meets a creature that the turret brings down. */
function killSpot(view: CubeRealmView, tv: TowerView, mob: Mob): Xyz {
  return [mob.ex, mob.fly ? Math.floor(tv.top) * 0.5 + 1 : view.heightAt(mob.ex, mob.ez) + 0.45, mob.ez];
}

/** Seconds of the phase at which the bolt leaves that brings a creature down. */
function shotAt({ turP }: Pick<TowerView, 'turP'>, { t2, ex, ez }: Mob): number {
  return t2 - clamp(Math.hypot(ex - turP[0], ez - turP[2]) / BOLT_SPEED, 0.1, 1.2);
}

/** Follows the night's plan: aims at whatever is to fall next, and shoots in time. */
export function followPlan(view: CubeRealmView, t: number, jump: boolean): void {
  for (const tv of view.towers) if (tv.tur) tv.tur.lk = null;
  for (const mob of view.mobs) {
    if (mob.t0 > t) break;
    if (mob.role !== MOB_END.turret || mob.t2 < t - 1) continue;
    const tv = view.towers[mob.k];
    if (!tv?.tur) continue;
    const at = shotAt(tv, mob);
    if (t >= at - 1.2 && t < mob.t2 && (!tv.tur.lk || mob.t2 < tv.tur.lk.t2)) tv.tur.lk = mob;
    if (jump || view.prevT >= at || at > t || !fxOk(view, tv.x, tv.z)) continue;
    const [x, y, z] = killSpot(view, tv, mob);
    tv.tur.aim = Math.atan2(z - tv.turP[2], x - tv.turP[0]);
    turShot(view, tv, x, y, z);
  }
}

function nearestFoe(tv: TowerView, t: number): Mob | null {
  let best: Mob | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const mob of tv.foes) {
    const away = Math.hypot(mob.cx - tv.turP[0], mob.cz - tv.turP[2]);
    if (t >= mob.t2 || away >= least) continue;
    least = away;
    best = mob;
  }
  return best;
}

/** The King, while he is worth a bolt. */
function kingInSight(view: CubeRealmView, tv: TowerView, t: number, bossNight: boolean): boolean {
  const king = view.boss;
  if (!bossNight || t < ARRIVED || !king?.g.visible || king.gone) return false;
  return view.kph === 2 || Math.hypot(king.x - tv.turP[0], king.z - tv.turP[2]) <= KING_REACH;
}

function shootKing(view: CubeRealmView, tv: TowerView, tur: Turret, dt: number): void {
  tur.boss -= dt;
  const king = view.boss;
  if (tur.boss > 0 || !king) return;
  tur.boss = KING_PAUSE;
  const open = view.kph === 2;
  const { x, y, z } = open ? view.kCrown : { x: king.x, y: 3.4 * KING_SCALE, z: king.z };
  turShot(view, tv, x, y, z, () => view.fx.burst(x, z, open ? 0xffd84a : 0xffe0a0, open ? 7 : 5, 3, 0.12, y));
}

function shootFoe(view: CubeRealmView, tv: TowerView, tur: Turret, mob: Mob | null, t: number, dt: number): void {
  tur.shot -= dt;
  if (tur.shot > 0 || !mob || mob === tur.lk) return;
  tur.shot = (PAUSE[tur.lv] ?? 3) * (0.85 + 0.3 * cubeHash(tv.id, Math.floor(t)));
  turShot(view, tv, mob.cx, mobHeart(mob), mob.cz, () => strike(view, mob, -1, tv.turP[0], tv.turP[2]));
}

/** Turns a turret and lets it shoot at will; `fights` is a night with a round. */
export function stepTurret(
  view: CubeRealmView,
  tv: TowerView,
  tur: Turret,
  t: number,
  dt: number,
  fights: boolean,
  bossNight: boolean,
  jump: boolean,
): void {
  const [x, , z] = tv.turP;
  const foe = fights ? (tur.lk ?? nearestFoe(tv, t)) : null;
  const atKing = fights && !foe && kingInSight(view, tv, t, bossNight);
  let aim = tv.a + 0.9 * Math.sin(0.35 * view.time + 1.7 * tv.k);
  if (foe && foe === tur.lk && foe.seen < view.frameNo - 1) aim = Math.atan2(foe.ez - z, foe.ex - x);
  else if (foe) aim = Math.atan2(foe.cz - z, foe.cx - x);
  else if (atKing && view.boss) aim = Math.atan2(view.boss.z - z, view.boss.x - x);
  tur.aim = wrapAngle(tur.aim + wrapAngle(aim - tur.aim) * Math.min(1, dt * (fights ? 7 : 1.2)));
  tur.head.rotation.y = -tur.aim;
  tur.g.position.set(x, tv.turP[1], z);
  if (!fights || jump || !fxOk(view, tv.x, tv.z)) return;
  shootFoe(view, tv, tur, foe, t, dt);
  if (atKing) shootKing(view, tv, tur, dt);
}
