/*
 * Places, draws and ends the planned creatures for one moment t of the phase. stepMobs walks the
 * list in the order of coming, has march or besiege write the position into the creature and the
 * pose into one shared body, then sets off deaths and lets draw fill an instance slot. On the way
 * it gathers the foes of the towers, the towers under attack and the eyes seen from afar.
 * Positions come from t and not from the step before, so the clock may leap.
 */
import { Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/math';
import { CREATURE_COLORS, cubeHash } from './kit';
import { crossed } from './marks';
import { MOB, MOB_END, MOB_FADE, wayShare } from './mobplan';
import { burstCubes } from './rubble';
import { mobHeart } from './strokes';
import type { Mob, TowerView } from './types';
import type { CubeRealmView } from './view';
import { commit, isSeen, play, playSpaced } from './viewkit';

/** The creatures of the night as they march, fight and fall. */

const SIZE = [0.62, 0.62, 0.806, 0.713] as const;
const EYE_HEIGHT = [0.55, 0.32, 0.12, 0.85] as const;
const EYE_COLOR = [
  [1, 0.85, 0.3],
  [1, 0.5, 0.15],
  [1, 0.65, 0.25],
  [1, 0.35, 0.15],
] as const;
/** Seconds that a blow shows. */
const FLINCH = 0.22;
/** So near to its tower a creature may be attacked. */
const REACH = 14;

/**
 * The model looks along x, so roll turns about x and pitch about z, both in radians.
 */
interface Body {
  heading: number;
  pitch: number;
  roll: number;
  /** Lifted above where it stands. */
  lift: number;
  size: number;
}

/**
 * Shared scratch, so that posing a creature makes no new objects. It holds one creature at a time,
 * and nothing may keep a reference to it.
 */
const body: Body = { heading: 0, pitch: 0, roll: 0, lift: 0, size: 1 };
const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
const euler = new Euler(0, 0, 0, 'YXZ');
const scale = new Vector3();
const tone = new Color();

const flightHeight = (tower: TowerView): number => Math.floor(tower.top) * 0.5 + 1;

/** On its way to the tower. */
function march(view: CubeRealmView, mob: Mob, tower: TowerView, t: number): void {
  const k = wayShare(mob, t);
  mob.x = mob.fromX + (mob.toX - mob.fromX) * k;
  mob.z = mob.fromZ + (mob.toZ - mob.fromZ) * k;
  body.heading = Math.atan2(mob.toZ - mob.fromZ, mob.toX - mob.fromX);
  // Grows out of nothing in its first half second: 0.25 seconds after it comes, it has half its
  // size.
  body.size = clamp((t - mob.comesAt) / 0.5, 0, 1);
  const gait = 6 * t + mob.beat;
  if (mob.flies) {
    // Climbs from 2 to the tower's flight height along the way, so that besiege can take over at
    // the same level but for the bobbing.
    mob.y = 2 + (flightHeight(tower) - 2) * k + 0.4 * Math.sin(gait * 0.5);
    return;
  }
  mob.y = view.heightAt(mob.x, mob.z);
  if (mob.kind === MOB.walker) {
    body.lift = 0.12 * Math.abs(Math.sin(gait));
    body.roll = 0.16 * Math.sin(gait);
  } else if (mob.kind === MOB.crawler) {
    body.lift = 0.06 * Math.abs(Math.sin(2.4 * gait));
    body.roll = 0.05 * Math.sin(2.4 * gait);
  } else {
    body.lift = 0.16 * Math.abs(Math.sin(0.55 * gait));
    body.roll = 0.09 * Math.sin(0.55 * gait);
    body.pitch = -0.05;
  }
}

/** At the tower, until it falls. */
function besiege(view: CubeRealmView, mob: Mob, tower: TowerView, t: number): void {
  // Starts again from the end of the way on each step; otherwise the lunges added below would pile
  // up and carry it off.
  mob.x = mob.toX;
  mob.z = mob.toZ;
  // foughtAt runs on view.time, not on the phase's t. Its start of -9 keeps a creature that has
  // not fought from counting as engaged.
  const engaged = !mob.flies && view.time - mob.foughtAt < 1.2;
  body.heading = engaged
    ? Math.atan2(mob.foeZ - mob.z, mob.foeX - mob.x)
    : Math.atan2(tower.z - mob.z, tower.x - mob.x);
  mob.y = mob.flies ? flightHeight(tower) + 0.3 * Math.sin(3 * t + mob.beat) : view.heightAt(mob.x, mob.z);
  if (t >= mob.diesAt) {
    // Halfway through the fade, 0.35 seconds after death, gone is 0.5: half the size, tipped by
    // -0.7.
    const gone = clamp((t - mob.diesAt) / MOB_FADE, 0, 1);
    body.size = 1 - gone;
    body.pitch = -1.4 * gone;
  } else if (!mob.flies) {
    const pace = mob.kind === MOB.brute ? 2.6 : 4;
    // The negative half of the sine is cut off, so it thrusts forward, returns and waits for as
    // long again before the next thrust.
    const lunge = Math.max(0, Math.sin((t - mob.arrivesAt) * pace + mob.beat)) * (engaged ? 0.18 : 0.3);
    mob.x += Math.cos(body.heading) * lunge;
    mob.z += Math.sin(body.heading) * lunge;
    body.pitch = -0.22 * lunge;
  }
}

function draw(view: CubeRealmView, mob: Mob, t: number, slot: number): void {
  const mesh = view.night.bodies[mob.kind];
  const glow = view.night.glows[mob.kind];
  if (!mesh || !glow) return;
  const alive = t < mob.diesAt;
  // Falls from 1 to 0 after a blow: 0.11 seconds later it is 0.5, which pushes the creature 0.1
  // away from its foe. The dying do not flinch.
  const flinch = alive ? clamp(1 - (view.time - mob.hitAt) / FLINCH, 0, 1) : 0;
  let { x, z } = mob;
  if (flinch > 0) {
    // The floor keeps the division below finite when foe and creature stand on the same spot.
    const away = Math.max(0.01, Math.hypot(x - mob.foeX, z - mob.foeZ));
    x += ((x - mob.foeX) / away) * 0.2 * flinch;
    z += ((z - mob.foeZ) / away) * 0.2 * flinch;
  }
  const size = (SIZE[mob.kind] ?? 0.62) * body.size;
  const wide = size * (1 + 0.08 * flinch);
  const high = size * (1 - 0.16 * flinch);
  if (mob.flies) {
    const flap = Math.abs(Math.sin(14 * t + mob.beat));
    scale.set(size, high * (0.7 + 0.5 * flap), wide * (0.75 + 0.35 * flap));
  } else scale.set(wide, high, wide);
  // With the order YXZ the heading is the outermost turn, so pitch and roll stay in the creature's
  // own frame. The heading is negated because a positive turn about y leads from x towards -z,
  // while atan2 counts towards +z.
  turn.setFromEuler(euler.set(body.roll, -body.heading, body.pitch + 0.2 * flinch));
  matrix.compose(place.set(x, mob.y + body.lift, z), turn, scale);
  mesh.setMatrixAt(slot, matrix);
  glow.setMatrixAt(slot, matrix);
  const lit = 1 + 1.1 * flinch;
  // Torchlight tints those on foot from the moment they enter it; a litShare of 1 means that their
  // way stays outside.
  const warm = !view.low && !mob.flies && mob.litShare < 1 && t >= mob.litAt;
  if (warm) tone.setRGB(lit + 0.3, lit + 0.1, lit - 0.15);
  else tone.setRGB(lit, lit, lit);
  mesh.setColorAt(slot, tone);
}

/** What a creature leaves that a tower's own defences have killed. */
function dropSpoils(view: CubeRealmView, mob: Mob, tower: TowerView): void {
  const { x, z } = mob;
  const y = mobHeart(mob);
  const byTurret = mob.end === MOB_END.turret;
  if (!byTurret) {
    view.fx.sparkle(x, z, 0xdce8f0, 6, 0.5, y);
    playSpaced(view, 'pickHit', 0.1);
  }
  burstCubes(view, x, y, z, view.low ? 3 : 6, [CREATURE_COLORS[mob.kind] ?? 0xffffff], 2.2, 3);
  // A spike's kill leaves a shard on all but the low setting; a turret's kill needs a truthy
  // result.to as well.
  if (view.low || (byTurret && !tower.result?.to)) return;
  view.defence.shards.push({ x, y, z, tower, ore: byTurret && (tower.result?.toi ?? 0) > 0, t: 0 });
}

function die(view: CubeRealmView, mob: Mob, tower: TowerView): void {
  // Out of sight there is no burst, no sound and no shard either, since dropSpoils is called from
  // here.
  if (!isSeen(view, mob.x, mob.z)) return;
  const { fx } = view;
  const y = mobHeart(mob);
  fx.burst(mob.x, mob.z, CREATURE_COLORS[mob.kind] ?? 0xffffff, 10, 3.8, 0.22, y);
  fx.burst(mob.x, mob.z, 0xffb347, 5, 2.5, 0.12, y);
  fx.text(mob.x, y + 1, mob.z, '+2', 'gold', 0.7, 1.1);
  play(view, 'kill');
  if (mob.end !== MOB_END.heroes) dropSpoils(view, mob, tower);
}

function raiseDust(view: CubeRealmView, tower: TowerView, t: number): void {
  // There is no dt here, so a call counts as a thirtieth of a second.
  tower.dustIn -= 1 / 30;
  if (tower.dustIn > 0) return;
  // Set before the sight check, so an unseen tower also waits its full turn and does not test
  // again on the next step.
  tower.dustIn = 1.1 + cubeHash(tower.id, Math.floor(t)) * 0.8;
  if (!isSeen(view, tower.x, tower.z)) return;
  const out = tower.cubes.half + 0.6;
  view.fx.burst(
    tower.x + Math.cos(tower.bearing) * out,
    tower.z + Math.sin(tower.bearing) * out,
    0x9a8f80,
    6,
    1.5,
    0.2,
    0.3,
  );
}

/** The first creature that can still be about at a time of the phase. */
function firstSince(mobs: readonly Mob[], t: number): number {
  // Binary search, which needs the list sorted by comesAt, as planMobs leaves it. For 2, 5, 9 and
  // a t of 5 it gives index 1; when all came earlier it gives the length.
  let lo = 0;
  let hi = mobs.length;
  while (lo < hi) {
    const mid = (lo + hi) >> 1;
    if ((mobs[mid]?.comesAt ?? t) < t) lo = mid + 1;
    else hi = mid;
  }
  return lo;
}

/** Seen from afar, a creature is a pair of eyes in the dark. */
function addEye(view: CubeRealmView, mob: Mob, eyes: number): void {
  const { position, color } = view.night.eyes.geometry.attributes;
  const rgb = EYE_COLOR[mob.kind] ?? EYE_COLOR[0];
  position?.setXYZ(eyes, mob.x, mob.y + (EYE_HEIGHT[mob.kind] ?? 0.5), mob.z);
  color?.setXYZ(eyes, rgb[0], rgb[1], rgb[2]);
}

function showEyes(view: CubeRealmView, count: number): void {
  const { eyes } = view.night;
  const { position, color } = eyes.geometry.attributes;
  eyes.visible = count > 0;
  eyes.geometry.setDrawRange(0, count);
  if (count === 0) return;
  if (position) position.needsUpdate = true;
  if (color) color.needsUpdate = true;
  // The eyes fade in as the camera draws back: nothing at 50, half at 75, full from 100 on.
  eyes.material.opacity = clamp((view.cam.dist - 50) / 50, 0, 1);
}

const drawn = [0, 0, 0, 0];
const attacked = new Set<TowerView>();

export function stepMobs(view: CubeRealmView, t: number, jump: boolean, night: boolean): void {
  for (const tower of view.towers) tower.foes.length = 0;
  drawn.fill(0);
  attacked.clear();
  let eyes = 0;
  const { mobs } = view.night;
  // No creature is about for longer than night.longest, fade included, so whoever came before that
  // span can be skipped. By day the start is the end of the list, and the loop does not run.
  const from = night ? firstSince(mobs, t - view.night.longest) : mobs.length;
  for (let i = from; i < mobs.length; i++) {
    const mob = mobs[i];
    if (!mob || mob.comesAt > t) break;
    const tower = view.towers[mob.tower];
    // A later creature may still live although this one is gone, so the search goes on here,
    // whereas a comesAt in the future ends it.
    if (!tower || t >= mob.diesAt + MOB_FADE) continue;
    // March and besiege set only the parts of the pose that they need; without this the last
    // creature's tilt would carry over.
    body.pitch = body.roll = body.lift = 0;
    body.size = 1;
    if (t < mob.arrivesAt) march(view, mob, tower, t);
    else besiege(view, mob, tower, t);
    // Comes after the move, for die reads the new position, and before the slot limit, so that a
    // creature without a slot still gets its burst.
    if (crossed(view, mob.diesAt)) die(view, mob, tower);
    const slot = drawn[mob.kind] ?? 0;
    // With the slots of its kind used up, a creature is neither drawn nor entered as a foe, and
    // its seen frame stays old.
    if (slot >= view.night.most) continue;
    drawn[mob.kind] = slot + 1;
    mob.seen = view.clock.frame;
    draw(view, mob, t, slot);
    // The falling are still drawn while they fade, but can no longer be attacked.
    if (t >= mob.diesAt) continue;
    if (t >= mob.arrivesAt) attacked.add(tower);
    if (t >= mob.arrivesAt || Math.hypot(mob.x - tower.x, mob.z - tower.z) < tower.cubes.half + REACH)
      tower.foes.push(mob);
    // Counted after the slot check, so there are at most as many eyes as drawn bodies, which the
    // buffer from makeEyes can hold.
    if (view.cam.dist > 50) addEye(view, mob, eyes++);
  }
  if (!jump) for (const tower of attacked) raiseDust(view, tower, t);
  for (const [kind, mesh] of view.night.bodies.entries()) commit(mesh, drawn[kind] ?? 0);
  for (const [kind, mesh] of view.night.glows.entries()) commit(mesh, drawn[kind] ?? 0);
  showEyes(view, eyes);
}
