import { isFighter } from '../../art/figures/fighter';
import { KNOCK, type KnockPose, knockStep } from '../../art/figures/knock';
import { clampThroughGate } from '../../art/figures/ringwall';
import { dodgeStep } from './dodge';
import { startQueued } from './hits';
import { lift } from './move';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/** The frame of one body: lunges and recoils, flights and falls. */

const GROUND = 0.12;
const LYING = 1.45;
const FALLS = { structure: 0.8, body: 2.5 } as const;

const pose: KnockPose = { ox: 0, oz: 0, y: 0, rx: 0, ry: 0, rz: 0, sy: 1, move: false, down: false };

const less = (v: number, by: number): number => Math.max(0, v - by);

/** How far a lunge, a recoil and a boss's pull carry the body. */
function offset({ lunge, lx, lz, rec, rcx, rcz, rad }: ShowFighter): readonly [number, number] {
  const ahead = Math.sin(Math.PI * lunge) * (0.3 + 0.55 * rad);
  const back = Math.sin(Math.PI * rec) * 0.18;
  return [lx * ahead + rcx * back, lz * ahead + rcz * back];
}

function flies(show: BattleShow, fighter: ShowFighter, dt: number, ox: number, oz: number): boolean {
  const { kn, kb, g, body, face } = fighter;
  if (!kn) return false;
  const told = knockStep(kn, kb, dt, fighter.fall > 0, pose);
  if (!told) {
    fighter.kn = null;
    fighter.down = false;
    body.rotation.set(0, face, 0);
    body.scale.y = Math.abs(body.scale.x);
    return false;
  }
  fighter.down = pose.down;
  const [x, z] = [fighter.x + ox, fighter.z + oz];
  const at = show.ringWall
    ? clampThroughGate(show.ringWall, x, z, x + pose.ox, z + pose.oz, 0.7 * fighter.rad)
    : ([x + pose.ox, z + pose.oz] as const);
  g.position.set(at[0], GROUND + pose.y, at[1]);
  body.rotation.set(pose.rx, face + pose.ry, pose.rz);
  body.scale.y = Math.abs(body.scale.x) * pose.sy;
  if (told & KNOCK.LANDS) {
    if (kb === 'ghost') show.fx.sparkle(at[0], at[1], 0xffe060, 8, 0.6);
    else show.fx.dust(at[0], at[1], 0.6, undefined, 8);
    show.sfx('thud', fighter);
  }
  return true;
}

function lean({ stride, lunge, rec, kind, rad, fixed, st, ma, body }: ShowFighter): void {
  if (fixed || st || ma) return;
  const reach = kind !== 'melee' ? -0.14 : rad > 0.6 ? 0.2 : 0.34;
  body.rotation.z = -0.06 * stride - Math.sin(Math.PI * lunge) * reach + 0.2 * Math.sin(Math.PI * rec);
}

function falls(fighter: ShowFighter, dt: number): void {
  const { body, g, st } = fighter;
  if (isFighter(body)) {
    if (!fighter.died) body.play('die');
    fighter.died = true;
    fighter.fall = Math.min(1, fighter.fall + FALLS.body * dt);
    return;
  }
  fighter.fall = Math.min(1, fighter.fall + (st ? FALLS.structure : FALLS.body) * dt);
  const { fall } = fighter;
  if (st) {
    body.scale.y = Math.abs(body.scale.x) * (1 - 0.8 * fall);
    body.rotation.z = 0.12 * fall;
    g.position.y = GROUND - 0.4 * fall;
  } else {
    body.rotation.z = LYING * fall;
    g.position.y = GROUND - 0.15 * fall;
  }
}

function grows(fighter: ShowFighter, dt: number): void {
  if (fighter.grow >= 1) return;
  fighter.grow = Math.min(1, fighter.grow + 1.5 * dt);
  fighter.g.scale.setScalar(0.25 + 0.75 * (1 - (1 - fighter.grow) ** 3));
}

function settleDown(fighter: ShowFighter, dt: number): void {
  const held = fighter.hs > 0;
  fighter.hs = less(fighter.hs, dt);
  if (!held) {
    fighter.lunge = less(fighter.lunge, 3.2 * dt);
    fighter.rec = less(fighter.rec, 5 * dt);
  }
  fighter.kick = less(fighter.kick, 7 * dt);
}

export function animate(show: BattleShow, fighter: ShowFighter, dt: number): void {
  const { g, body, fin, pl } = fighter;
  lift(show, fighter, dt);
  grows(fighter, dt);
  if (isFighter(body)) body.advance?.(dt);
  if (fin) {
    if (fin.done) return;
    fin.step(dt);
    fighter.x = fin.x;
    fighter.z = fin.z;
    if (fin.done) show.finAt = show.time;
    return;
  }
  const held = fighter.hs > 0;
  settleDown(fighter, dt);
  if (fighter.ma) show.mechs?.step(show, fighter, dt, held);
  startQueued(fighter, dt);
  const [ox, oz] = offset(fighter);
  if (flies(show, fighter, dt, ox, oz) || dodgeStep(show, fighter, dt)) return;
  const moving = fighter.bb?.k;
  g.position.x = fighter.x + ox;
  g.position.z = fighter.z + oz;
  if (fighter.fall > 0) {
    falls(fighter, dt);
    return;
  }
  if (pl) {
    g.position.y = GROUND + pl.y;
    body.rotation.z = 0.5 * Math.min(1, pl.y / 0.4);
    return;
  }
  if (moving) return;
  g.position.y = GROUND;
  lean(fighter);
  if (!show.march && !fighter.fixed) body.rotation.y = fighter.face;
}
