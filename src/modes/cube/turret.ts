/*
 * Stands a turret on a tower, turns it and fires its bolts, which come in two kinds. Planned bolts
 * belong to creatures whose death by turret is already in the night's record: `followPlan` times
 * them backwards from `diesAt` and leaves the next victim in `target`. Bolts at will come from
 * `stepTurret`, which turns the head and shoots at other foes or the King. All of it reads
 * `turretSpot`, so `placeTurret` has to come first, and `followPlan` has to run before
 * `stepTurret` in a frame, or the turret follows a stale target.
 */
import { Group, Mesh } from 'three';
import { projectile } from '../../art/combat/shots';
import type { Point3 } from '../../art/models/kit';
import { clamp, wrapAngle } from '../../core/math';
import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { castleRow, SHAPE } from './blueprint';
import { KING_SCALE } from './kingbody';
import { ARRIVED } from './kingroute';
import { cubeHash } from './kit';
import { MOB_END } from './mobplan';
import { turretKitGeometry } from './props/turrets';
import { mobHeart, strike } from './strokes';
import type { Mob, TowerBlueprint, TowerView, Turret, TurretKit } from './types';
import type { CubeRealmView } from './view';
import { isSeen, playSpaced } from './viewkit';

/** The turret of a tower: where it stands, whom it aims at, and its bolts. */

const SIZE = 1.1;
/**
 * World units a second. The flight of a bolt and the lead in `shotAt` both use it, so that a
 * planned bolt lands as its creature dies.
 */
const BOLT_SPEED = 30;
/** Seconds between shots, by level. */
const PAUSE = [3, 2.4, 1.9, 1.4] as const;
const KING_PAUSE = 2.6;
const KING_REACH = 40;

// Its place

const cellKey = (x: number, y: number, z: number): number => (y * 64 + x + 32) * 64 + z + 32;

/** The cells that a shape's cubes fill. */
function cellsOf(view: CubeRealmView, d: TowerBlueprint): ReadonlySet<number> {
  // Kept by shape, as all towers of a shape share one blueprint. The set holds every cube the
  // shape can ever have, not just those laid so far, so a spot found free stays free as the tower
  // grows.
  let cells = view.defence.taken.get(d.shape);
  if (!cells) {
    const taken = new Set<number>();
    for (let i = 0; i < d.count; i++) taken.add(cellKey(d.x[i] ?? 0, d.y[i] ?? 0, d.z[i] ?? 0));
    cells = taken;
    view.defence.taken.set(d.shape, cells);
  }
  return cells;
}

/** A place on the ledge at the foot of a sky tier, given by its first floor. */
function ledgeSpot(view: CubeRealmView, tower: TowerView, tier: number): Point3 | null {
  const { blueprint } = tower.cubes;
  const width =
    blueprint.shape === SHAPE.castle ? castleRow(tier).width : blueprint.shape === SHAPE.spiral ? 5 : blueprint.width;
  // The ring of cells just outside the wall: with a width of 5 the cubes reach from -2 to 2, and
  // the ledge is at 3. The spiral uses its outermost cells instead.
  const out = blueprint.shape === SHAPE.spiral ? 2 : (width + 1) / 2;
  const [cos, sin] = [Math.cos(tower.bearing), Math.sin(tower.bearing)];
  const onX = Math.abs(cos) >= Math.abs(sin);
  const end = (onX ? cos : sin) < 0 ? -out : out;
  const cells = cellsOf(view, blueprint);
  // Looks along the whole side for three free cells above the ledge before it settles for two.
  // Within a side it starts at the middle and works outwards, leaving out the corners.
  for (const clear of [3, 2]) {
    for (const side of [0, 1, -1, 2, -2, 3, -3]) {
      if (Math.abs(side) >= out) continue;
      const [x, z] = onX ? [end, side] : [side, end];
      if (!cells.has(cellKey(x, tier, z))) continue;
      let free = 0;
      while (free < clear && !cells.has(cellKey(x, tier + 1 + free, z))) free++;
      // Cubes are half a unit wide, and the turret stands on top of row `tier`, hence the 1 added
      // to it.
      if (free === clear) return [tower.x + x * 0.5, (tier + 1) * 0.5, tower.z + z * 0.5];
    }
  }
  return null;
}

/** On the highest ledge with room that the tower has reached; ornaments fill some. Null while it has none. */
function highSpot(view: CubeRealmView, tower: TowerView, floor: number): Point3 | null {
  // Copied first, because `reverse` works in place and would turn the shared list around.
  for (const tier of [...CUBE_TIER_FLOORS].reverse()) {
    const spot = tier > 0 && floor > tier ? ledgeSpot(view, tower, tier) : null;
    if (spot) return spot;
  }
  return null;
}

/**
 * Does its search again when the tower's whole floor changes, and is cheap to call otherwise.
 * Without a ledge the turret stands on the ground, 1.75 radians round from the tower's bearing; a
 * width of 5 puts it 3.5 * 0.5 + 1.1 = 2.85 units from the middle.
 */
export function placeTurret(view: CubeRealmView, tower: TowerView): void {
  const floor = Math.floor(tower.top);
  if (floor === tower.turretFloor) return;
  tower.turretFloor = floor;
  const angle = tower.bearing + 1.75;
  const out = ((tower.cubes.blueprint.width + 2) / 2) * 0.5 + 1.1;
  const [x, z] = [tower.x + out * Math.cos(angle), tower.z + out * Math.sin(angle)];
  tower.turretSpot = highSpot(view, tower, floor) ?? [x, view.heightAt(x, z), z];
}

// The thing itself

function turretKit(view: CubeRealmView, level: number): TurretKit {
  let kit = view.defence.turrets.get(level);
  if (!kit) {
    kit = turretKitGeometry(level);
    view.defence.turrets.set(level, kit);
    for (const [part, [solid, glow]] of Object.entries({ base: kit.base, head: kit.head })) {
      view.look.shapes.set(`tur${level}${part}`, solid);
      view.look.shapes.set(`tur${level}${part}G`, glow);
    }
  }
  return kit;
}

/**
 * Replaces the turret with one of the given level but keeps its aim, so that an upgrade doesn't
 * make it jump round. The geometry belongs to the kit shared by all turrets of that level, so the
 * old group is detached and not disposed of. `stepTurret` gives the group its position.
 */
export function buildTurret(view: CubeRealmView, tower: TowerView, level: number): void {
  const kit = turretKit(view, level);
  const old = tower.turret;
  old?.group.removeFromParent();
  const group = new Group();
  const head = new Group();
  for (const [part, [solid, glow]] of [
    [group, kit.base],
    [head, kit.head],
  ] as const) {
    const mesh = new Mesh(solid, view.look.lit);
    mesh.castShadow = view.shadows;
    part.add(mesh);
    if (level >= 3 && !view.low) part.add(new Mesh(glow, view.look.shine));
  }
  head.position.y = kit.headHeight;
  group.scale.setScalar(SIZE);
  group.add(head);
  view.scene.add(group);
  tower.turret = {
    group,
    head,
    level,
    aim: old?.aim ?? tower.bearing,
    shotIn: 0.5,
    kingShotIn: 1,
    target: null,
  };
}

export function dropTurret(tower: TowerView): void {
  tower.turret?.group.removeFromParent();
  tower.turret = null;
}

// Its bolts

function shootBolt(view: CubeRealmView, tower: TowerView, x: number, y: number, z: number, land?: () => void): void {
  const { turret } = tower;
  if (!turret) return;
  const [tx, ty, tz] = tower.turretSpot;
  const level = Math.max(1, turret.level);
  // The head's height is measured inside the scaled group, so it needs SIZE to become a height in
  // the world.
  const muzzle = ty + turret.head.position.y * SIZE;
  const from = [tx + 0.55 * Math.cos(turret.aim), tz + 0.55 * Math.sin(turret.aim)] as const;
  const look = { look: 'bolt', len: 8, land } as const;
  projectile(
    view.fx,
    [from[0], muzzle, from[1]],
    [x, y, z],
    level >= 3 ? 0x8ff4ff : 0xffd890,
    0.07,
    BOLT_SPEED,
    0.15,
    look,
  );
  playSpaced(view, 'shoot', 0.15);
}

/** Where the bolt meets a creature that the turret brings down. */
function killSpot(view: CubeRealmView, tower: TowerView, mob: Mob): Point3 {
  return [mob.toX, mob.flies ? Math.floor(tower.top) * 0.5 + 1 : view.heightAt(mob.toX, mob.toZ) + 0.45, mob.toZ];
}

/** Seconds of the phase at which the bolt leaves that brings a creature down. */
function shotAt({ turretSpot }: Pick<TowerView, 'turretSpot'>, { diesAt, toX, toZ }: Mob): number {
  // A creature 12 units away that dies at 20 is shot at 19.6, as 12 / 30 = 0.4. The lead stays
  // between 0.1 and 1.2 seconds, however near or far it is.
  return diesAt - clamp(Math.hypot(toX - turretSpot[0], toZ - turretSpot[2]) / BOLT_SPEED, 0.1, 1.2);
}

/** Follows the night's plan: aims at whatever is to fall next, and shoots in time. */
export function followPlan(view: CubeRealmView, t: number, jump: boolean): void {
  for (const tower of view.towers) if (tower.turret) tower.turret.target = null;
  for (const mob of view.night.mobs) {
    // Relies on the mobs being sorted by `comesAt`.
    if (mob.comesAt > t) break;
    if (mob.end !== MOB_END.turret || mob.diesAt < t - 1) continue;
    const tower = view.towers[mob.tower];
    if (!tower?.turret) continue;
    const at = shotAt(tower, mob);
    // Takes aim from 1.2 seconds before the shot until the creature dies; of several, the one that
    // dies first wins.
    if (t >= at - 1.2 && t < mob.diesAt && (!tower.turret.target || mob.diesAt < tower.turret.target.diesAt))
      tower.turret.target = mob;
    // Fires in the one frame in which the clock passes `at`. After a leap in time the missed bolts
    // are dropped rather than fired all at once.
    if (jump || view.clock.before >= at || at > t || !isSeen(view, tower.x, tower.z)) continue;
    const [x, y, z] = killSpot(view, tower, mob);
    tower.turret.aim = Math.atan2(z - tower.turretSpot[2], x - tower.turretSpot[0]);
    shootBolt(view, tower, x, y, z);
  }
}

function nearestFoe(tower: TowerView, t: number): Mob | null {
  let best: Mob | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const mob of tower.foes) {
    const away = Math.hypot(mob.x - tower.turretSpot[0], mob.z - tower.turretSpot[2]);
    if (t >= mob.diesAt || away >= least) continue;
    least = away;
    best = mob;
  }
  return best;
}

/** The King, while he is worth a bolt. */
function kingInSight(view: CubeRealmView, tower: TowerView, t: number, bossNight: boolean): boolean {
  const king = view.king.figure;
  if (!bossNight || t < ARRIVED || !king?.group.visible || king.gone) return false;
  // His distance counts until phase 2; from then on he is shot at from anywhere.
  return view.king.phase === 2 || Math.hypot(king.x - tower.turretSpot[0], king.z - tower.turretSpot[2]) <= KING_REACH;
}

function shootKing(view: CubeRealmView, tower: TowerView, tur: Turret, dt: number): void {
  // Runs down just while the King is what the turret aims at, so foes in between put off the next
  // shot.
  tur.kingShotIn -= dt;
  const king = view.king.figure;
  if (tur.kingShotIn > 0 || !king) return;
  tur.kingShotIn = KING_PAUSE;
  const open = view.king.phase === 2;
  const { x, y, z } = open ? view.king.crownAt : { x: king.x, y: 3.4 * KING_SCALE, z: king.z };
  shootBolt(view, tower, x, y, z, () => view.fx.burst(x, z, open ? 0xffd84a : 0xffe0a0, open ? 7 : 5, 3, 0.12, y));
}

function shootFoe(view: CubeRealmView, tower: TowerView, tur: Turret, mob: Mob | null, t: number, dt: number): void {
  tur.shotIn -= dt;
  // The planned target is left to `followPlan`. The wait keeps running down without a foe, so the
  // next one to turn up is shot at right away.
  if (tur.shotIn > 0 || !mob || mob === tur.target) return;
  // The spread comes from a hash of the tower and the second, not from chance, so it is the same
  // everywhere. At level 1 a hash of 0.5 gives exactly 2.4 seconds.
  tur.shotIn = (PAUSE[tur.level] ?? 3) * (0.85 + 0.3 * cubeHash(tower.id, Math.floor(t)));
  shootBolt(view, tower, mob.x, mobHeart(mob), mob.z, () =>
    strike(view, mob, -1, tower.turretSpot[0], tower.turretSpot[2]),
  );
}

/** Turns a turret and lets it shoot at will; `fights` is a night with a round. */
export function stepTurret(
  view: CubeRealmView,
  tower: TowerView,
  tur: Turret,
  t: number,
  dt: number,
  fights: boolean,
  bossNight: boolean,
  jump: boolean,
): void {
  const [x, , z] = tower.turretSpot;
  const foe = fights ? (tur.target ?? nearestFoe(tower, t)) : null;
  const atKing = fights && !foe && kingInSight(view, tower, t, bossNight);
  let aim = tower.bearing + 0.9 * Math.sin(0.35 * view.time + 1.7 * tower.place);
  // A planned target that wasn't drawn lately has an outdated position, so the turret looks to
  // where it is bound.
  if (foe && foe === tur.target && foe.seen < view.clock.frame - 1) aim = Math.atan2(foe.toZ - z, foe.toX - x);
  else if (foe) aim = Math.atan2(foe.z - z, foe.x - x);
  else if (atKing && view.king.figure) aim = Math.atan2(view.king.figure.z - z, view.king.figure.x - x);
  // Wrapping the difference turns the head the short way round. A frame of 0.05 seconds covers 35%
  // of the rest in a fight and 6% in peace; the cap at 1 keeps a long frame from overshooting.
  tur.aim = wrapAngle(tur.aim + wrapAngle(aim - tur.aim) * Math.min(1, dt * (fights ? 7 : 1.2)));
  // Angles here run from x towards z, while a positive turn about y in three.js runs the other
  // way.
  tur.head.rotation.y = -tur.aim;
  tur.group.position.set(x, tower.turretSpot[1], z);
  // Past this point the waits run down, so they stand still while nobody sees the tower.
  if (!fights || jump || !isSeen(view, tower.x, tower.z)) return;
  shootFoe(view, tower, tur, foe, t, dt);
  if (atKing) shootKing(view, tower, tur, dt);
}
