import { Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/math';
import { CREATURE_COLORS, cubeHash } from './kit';
import { crossed } from './marks';
import { MOB, MOB_END, MOB_FADE, walkK } from './mobplan';
import { burstCubes } from './rubble';
import { mobHeart } from './strokes';
import type { CubeRealmView, Mob, TowerView } from './types';
import { commit, fxOk, sfx, sfxR } from './viewkit';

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

interface Body {
  heading: number;
  pitch: number;
  roll: number;
  /** Lifted above where it stands. */
  lift: number;
  size: number;
}

const body: Body = { heading: 0, pitch: 0, roll: 0, lift: 0, size: 1 };
const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
const euler = new Euler(0, 0, 0, 'YXZ');
const scale = new Vector3();
const tone = new Color();

const flightHeight = (tv: TowerView): number => Math.floor(tv.top) * 0.5 + 1;

/** On its way to the tower. */
function march(view: CubeRealmView, mob: Mob, tv: TowerView, t: number): void {
  const k = walkK(mob, t);
  mob.cx = mob.sx + (mob.ex - mob.sx) * k;
  mob.cz = mob.sz + (mob.ez - mob.sz) * k;
  body.heading = Math.atan2(mob.ez - mob.sz, mob.ex - mob.sx);
  body.size = clamp((t - mob.t0) / 0.5, 0, 1);
  const gait = 6 * t + mob.ph;
  if (mob.fly) {
    mob.cy = 2 + (flightHeight(tv) - 2) * k + 0.4 * Math.sin(gait * 0.5);
    return;
  }
  mob.cy = view.heightAt(mob.cx, mob.cz);
  if (mob.type === MOB.walker) {
    body.lift = 0.12 * Math.abs(Math.sin(gait));
    body.roll = 0.16 * Math.sin(gait);
  } else if (mob.type === MOB.crawler) {
    body.lift = 0.06 * Math.abs(Math.sin(2.4 * gait));
    body.roll = 0.05 * Math.sin(2.4 * gait);
  } else {
    body.lift = 0.16 * Math.abs(Math.sin(0.55 * gait));
    body.roll = 0.09 * Math.sin(0.55 * gait);
    body.pitch = -0.05;
  }
}

/** At the tower, until it falls. */
function besiege(view: CubeRealmView, mob: Mob, tv: TowerView, t: number): void {
  mob.cx = mob.ex;
  mob.cz = mob.ez;
  const engaged = !mob.fly && view.time - mob.ht < 1.2;
  body.heading = engaged ? Math.atan2(mob.hz - mob.cz, mob.hx - mob.cx) : Math.atan2(tv.z - mob.cz, tv.x - mob.cx);
  mob.cy = mob.fly ? flightHeight(tv) + 0.3 * Math.sin(3 * t + mob.ph) : view.heightAt(mob.cx, mob.cz);
  if (t >= mob.t2) {
    const gone = clamp((t - mob.t2) / MOB_FADE, 0, 1);
    body.size = 1 - gone;
    body.pitch = -1.4 * gone;
  } else if (!mob.fly) {
    const pace = mob.type === MOB.brute ? 2.6 : 4;
    const lunge = Math.max(0, Math.sin((t - mob.t1) * pace + mob.ph)) * (engaged ? 0.18 : 0.3);
    mob.cx += Math.cos(body.heading) * lunge;
    mob.cz += Math.sin(body.heading) * lunge;
    body.pitch = -0.22 * lunge;
  }
}

function draw(view: CubeRealmView, mob: Mob, t: number, slot: number): void {
  const mesh = view.mobMesh[mob.type];
  const glow = view.mobGlow[mob.type];
  if (!mesh || !glow) return;
  const alive = t < mob.t2;
  const flinch = alive ? clamp(1 - (view.time - mob.hit) / FLINCH, 0, 1) : 0;
  let { cx: x, cz: z } = mob;
  if (flinch > 0) {
    const away = Math.max(0.01, Math.hypot(x - mob.hx, z - mob.hz));
    x += ((x - mob.hx) / away) * 0.2 * flinch;
    z += ((z - mob.hz) / away) * 0.2 * flinch;
  }
  const size = (SIZE[mob.type] ?? 0.62) * body.size;
  const wide = size * (1 + 0.08 * flinch);
  const high = size * (1 - 0.16 * flinch);
  if (mob.fly) {
    const flap = Math.abs(Math.sin(14 * t + mob.ph));
    scale.set(size, high * (0.7 + 0.5 * flap), wide * (0.75 + 0.35 * flap));
  } else scale.set(wide, high, wide);
  turn.setFromEuler(euler.set(body.roll, -body.heading, body.pitch + 0.2 * flinch));
  matrix.compose(place.set(x, mob.cy + body.lift, z), turn, scale);
  mesh.setMatrixAt(slot, matrix);
  glow.setMatrixAt(slot, matrix);
  const lit = 1 + 1.1 * flinch;
  const warm = !view.lo && !mob.fly && mob.kin < 1 && t >= mob.tin;
  if (warm) tone.setRGB(lit + 0.3, lit + 0.1, lit - 0.15);
  else tone.setRGB(lit, lit, lit);
  mesh.setColorAt(slot, tone);
}

/** What a creature leaves that a tower's own defences have killed. */
function defKill(view: CubeRealmView, mob: Mob, tv: TowerView): void {
  const { cx: x, cz: z } = mob;
  const y = mobHeart(mob);
  const byTurret = mob.role === MOB_END.turret;
  if (!byTurret) {
    view.fx.sparkle(x, z, 0xdce8f0, 6, 0.5, y);
    sfxR(view, 'pickHit', 0.1);
  }
  burstCubes(view, x, y, z, view.lo ? 3 : 6, [CREATURE_COLORS[mob.type] ?? 0xffffff], 2.2, 3);
  if (view.lo || (byTurret && !tv.ph?.to)) return;
  view.dShards.push({ x, y, z, tv, ore: byTurret && (tv.ph?.toi ?? 0) > 0, t: 0 });
}

function die(view: CubeRealmView, mob: Mob, tv: TowerView): void {
  if (!fxOk(view, mob.cx, mob.cz)) return;
  const { fx } = view;
  const y = mobHeart(mob);
  fx.burst(mob.cx, mob.cz, CREATURE_COLORS[mob.type] ?? 0xffffff, 10, 3.8, 0.22, y);
  fx.burst(mob.cx, mob.cz, 0xffb347, 5, 2.5, 0.12, y);
  fx.text(mob.cx, y + 1, mob.cz, '+2', 'gold', 0.7, 1.1);
  sfx(view, 'kill');
  if (mob.role !== MOB_END.heroes) defKill(view, mob, tv);
}

function raiseDust(view: CubeRealmView, tv: TowerView, t: number): void {
  tv.dustT -= 1 / 30;
  if (tv.dustT > 0) return;
  tv.dustT = 1.1 + cubeHash(tv.id, Math.floor(t)) * 0.8;
  if (!fxOk(view, tv.x, tv.z)) return;
  const out = tv.bd.half + 0.6;
  view.fx.burst(tv.x + Math.cos(tv.a) * out, tv.z + Math.sin(tv.a) * out, 0x9a8f80, 6, 1.5, 0.2, 0.3);
}

/** The first creature that can still be about at a time of the phase. */
function firstSince(mobs: readonly Mob[], t: number): number {
  let lo = 0;
  let hi = mobs.length;
  while (lo < hi) {
    const mid = (lo + hi) >> 1;
    if ((mobs[mid]?.t0 ?? t) < t) lo = mid + 1;
    else hi = mid;
  }
  return lo;
}

/** Seen from afar, a creature is a pair of eyes in the dark. */
function addEye(view: CubeRealmView, mob: Mob, eyes: number): void {
  const { position, color } = view.eyes.geometry.attributes;
  const rgb = EYE_COLOR[mob.type] ?? EYE_COLOR[0];
  position?.setXYZ(eyes, mob.cx, mob.cy + (EYE_HEIGHT[mob.type] ?? 0.5), mob.cz);
  color?.setXYZ(eyes, rgb[0], rgb[1], rgb[2]);
}

function showEyes(view: CubeRealmView, count: number): void {
  const { eyes } = view;
  const { position, color } = eyes.geometry.attributes;
  eyes.visible = count > 0;
  eyes.geometry.setDrawRange(0, count);
  if (count === 0) return;
  if (position) position.needsUpdate = true;
  if (color) color.needsUpdate = true;
  eyes.material.opacity = clamp((view.dist - 50) / 50, 0, 1);
}

const drawn = [0, 0, 0, 0];
const attacked = new Set<TowerView>();

export function stepMobs(view: CubeRealmView, t: number, jump: boolean, night: boolean): void {
  for (const tv of view.towers) tv.foes.length = 0;
  drawn.fill(0);
  attacked.clear();
  let eyes = 0;
  const { mobs } = view;
  const from = night ? firstSince(mobs, t - view.mobLife) : mobs.length;
  for (let i = from; i < mobs.length; i++) {
    const mob = mobs[i];
    if (!mob || mob.t0 > t) break;
    const tv = view.towers[mob.k];
    if (!tv || t >= mob.t2 + MOB_FADE) continue;
    body.pitch = body.roll = body.lift = 0;
    body.size = 1;
    if (t < mob.t1) march(view, mob, tv, t);
    else besiege(view, mob, tv, t);
    if (crossed(view, mob.t2)) die(view, mob, tv);
    const slot = drawn[mob.type] ?? 0;
    if (slot >= view.cap) continue;
    drawn[mob.type] = slot + 1;
    mob.seen = view.frameNo;
    draw(view, mob, t, slot);
    if (t >= mob.t2) continue;
    if (t >= mob.t1) attacked.add(tv);
    if (t >= mob.t1 || Math.hypot(mob.cx - tv.x, mob.cz - tv.z) < tv.bd.half + REACH) tv.foes.push(mob);
    if (view.dist > 50) addEye(view, mob, eyes++);
  }
  if (!jump) for (const tv of attacked) raiseDust(view, tv, t);
  for (const [kind, mesh] of view.mobMesh.entries()) commit(mesh, drawn[kind] ?? 0);
  for (const [kind, mesh] of view.mobGlow.entries()) commit(mesh, drawn[kind] ?? 0);
  showEyes(view, eyes);
}
