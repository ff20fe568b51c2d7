/*
 * Carries out the instant a boss's move hits. land marks the brain as hit, calls its stop and
 * picks the foes who aren't dodging; strike then draws the move and knocks bystanders about, and
 * only afterwards deliver hands out the blows gathered in the brain. The order counts: a leap
 * first puts the boss on its aimed point, and a pull first lets go of its victims. Each blow
 * carries its own land callback, and where the move doesn't reach the foe, a shard flies out to
 * bring it.
 */
import { impact, nova, slash, streak } from '../../art/combat/attacks';
import { explosion, flash, ring, shock as shockFx, swing } from '../../art/combat/blows';
import { rage } from '../../art/combat/gore';
import { projectile } from '../../art/combat/shots';
import type { Point3 } from '../../art/models/kit';
import { top } from './bossbody';
import { danger } from './dodge';
import { foes, stands, tint } from './fighters';
import { knockAll, knockOne } from './hits';
import type { BattleShow } from './show';
import type { BossBrain, GatheredBlow, ShowFighter } from './types';

/** The moment a boss's move strikes: the ground breaks, bystanders fly, and every gathered blow arrives. */

interface Impact {
  readonly show: BattleShow;
  readonly boss: ShowFighter;
  readonly brain: BossBrain;
  /** Colours of the boss. */
  readonly c1: number;
  readonly c2: number;
  /** Foes who aren't on their way out of harm's way. */
  readonly near: readonly ShowFighter[];
}

// A blow that the move itself can't bring

function shardFrom({ show, c2 }: Impact, { foe, land }: GatheredBlow, [x, y, z]: Point3): void {
  // The blow counts when the shard arrives, not when it leaves. The foe's place is read again
  // then, as it may have moved, and the push points away from where the shard started.
  const arrive = show.during(() => {
    land();
    show.fx.burst(foe.x, foe.z, c2, 10, 3, 0.16, foe.hitY);
    knockOne(foe, foe.x - x, foe.z - z, 0);
  });
  projectile(show.fx, [x, y, z], [foe.x, foe.groundY + foe.hitY, foe.z], c2, 0.26, 20, 1.8, { len: 1.6, land: arrive });
}

/**
 * Starts at the boss's centre unless told otherwise, and at least 1 above its ground.
 */
const shard = (now: Impact, blow: GatheredBlow, x = now.boss.x, z = now.boss.z): void =>
  shardFrom(now, blow, [x, now.boss.groundY + Math.max(1, now.boss.hitY), z]);

// What strikes

function shock({ show, brain, c1 }: Impact, radius: number, strength = 1): void {
  shockFx(show.fx, brain.aimX, brain.aimZ, radius, c1);
  // The element's effect spans the full reach even where the ring is smaller, as for a charge,
  // which passes three quarters of it.
  const blow = { x: brain.aimX, z: brain.aimZ, radius: brain.reach, scale: strength };
  if (show.monsterFx) impact(show.monsterFx, brain.element, blow);
}

function crash(now: Impact): void {
  const { show, boss, brain, c1, near } = now;
  const { aimX, aimZ, reach, move } = brain;
  const flew = move === 'leap' || move === 'throw';
  // The motion code only eases towards the aimed point and its last frame may stop short, so the
  // landing puts the boss exactly there.
  if (move === 'leap') {
    boss.x = aimX;
    boss.z = aimZ;
  }
  if (flew) explosion(show.fx, aimX, aimZ, (move === 'leap' ? 0.55 : 0.6) * reach, c1);
  shock(now, move === 'charge' ? 0.75 * reach : reach, flew ? 1.4 : 1);
  knockAll(near, aimX, aimZ, reach, move === 'leap' ? 1.5 : 1.2);
  show.shake(move === 'leap' ? 0.85 : move === 'charge' ? 0.45 : 0.6);
  show.sfx('slam', boss);
  if (move !== 'charge') show.sfx('explode', boss);
}

function whirl({ show, boss, brain, c1, near }: Impact): void {
  const { x, z } = boss;
  for (let i = 0; i < 6; i++) swing(show.fx, x, z, (i * Math.PI) / 3, brain.reach, c1, Math.max(0.8, 0.7 * boss.hitY));
  ring(show.fx, x, z, c1, 1.2 * brain.reach, 0.6);
  show.fx.dust(x, z, 1.2);
  knockAll(near, x, z, brain.reach, 1);
  show.shake(0.35);
  show.sfx('whoosh', boss);
}

function roars({ show, boss, brain, c1, near }: Impact): void {
  const { x, z, radius } = boss;
  ring(show.fx, x, z, 0xff3020, brain.reach, 0.8);
  ring(show.fx, x, z, c1, 0.6 * brain.reach, 0.8);
  show.fx.smoke(x, z, 2, 0x7a5a48);
  show.fx.dust(x, z, 1.6);
  if (show.monsterFx) rage(show.monsterFx, x, z, radius, brain.element, top(boss));
  knockAll(near, x, z, brain.reach, 0);
  show.shake(0.45);
  show.sfx('roar', boss);
}

function bursts(now: Impact): void {
  const { show, boss, brain, near } = now;
  const burst = { x: boss.x, z: boss.z, radius: brain.reach, height: top(boss) / 2 };
  if (show.monsterFx) nova(show.monsterFx, brain.element, burst);
  shockFx(show.fx, boss.x, boss.z, brain.reach, now.c1);
  knockAll(near, boss.x, boss.z, brain.reach, 1.2);
  show.shake(0.6);
  show.sfx('explode', boss);
  show.sfx('slam', boss);
}

function appears(now: Impact): void {
  const { show, boss, brain, near } = now;
  // By now blink in bossmotion has moved the boss and set the aim on its target, so the shock
  // belongs at the aim and not at the boss.
  shock(now, brain.reach);
  knockAll(near, brain.aimX, brain.aimZ, brain.reach, 1.2);
  show.shake(0.5);
  show.sfx('slam', boss);
}

function dives({ show, boss, brain, near }: Impact): void {
  const [fx, fz] = [Math.cos(brain.heading), -Math.sin(brain.heading)];
  const [from, to] = [{ x: brain.fromX, z: brain.fromZ }, { x: brain.toX, z: brain.toZ }]; // biome-ignore format: a way
  if (show.monsterFx) streak(show.monsterFx, brain.element, { from, to, height: boss.hitY, width: 1.4 * boss.radius });
  for (const foe of near) {
    // danger yields a direction for a foe the dive touches and nothing for the others. Half the
    // heading is added, so victims also fly a little onwards.
    const way = danger(brain, foe);
    if (way) knockOne(foe, way[0] + 0.5 * fx, way[1] + 0.5 * fz, 1);
  }
  show.shake(0.4);
  show.sfx('whoosh', boss);
  show.sfx('thud', boss);
}

function drags(now: Impact): void {
  const { show, boss, brain, near } = now;
  shock(now, brain.reach);
  // Pulled foes are knocked one by one below and then left out of knockAll, so that none is thrown
  // twice.
  const pulled = new Set(brain.pulled);
  for (const foe of pulled) {
    // Letting go comes before the knock: pull in bossmotion keeps placing a standing foe as long
    // as dragged is set, which would undo the throw.
    foe.dragged = null;
    if (stands(foe)) knockOne(foe, foe.x - boss.x, foe.z - boss.z, 1.2);
  }
  knockAll(
    near.filter((foe) => !pulled.has(foe)),
    ...([brain.aimX, brain.aimZ, brain.reach, 1.2] as const),
  );
  show.shake(0.5);
  show.sfx('slam', boss);
}

function strike(now: Impact): void {
  const { show, boss, brain, near } = now;
  switch (brain.move) {
    case 'slam':
    case 'leap':
    case 'charge':
    case 'throw':
      crash(now);
      return;
    case 'spin':
      whirl(now);
      return;
    case 'roar':
      roars(now);
      return;
    case 'nova':
      bursts(now);
      return;
    case 'blink':
      appears(now);
      return;
    case 'swoop':
      dives(now);
      return;
    case 'pull':
      drags({ show, boss, brain, near, c1: now.c1, c2: now.c2 });
      return;
    // Only a heavy strike shakes the ground here; the rest waits for deliverStrike. Rain, spikes
    // and breath have no case, since they are handled blow by blow in deliver.
    case 'strike':
      if (brain.heavy) show.shake(0.22);
  }
}

// What the gathered blows look like

function deliverStrike(now: Impact, blow: GatheredBlow): void {
  const { show, boss, brain, c1 } = now;
  const { foe, land } = blow;
  const [dx, dz] = [foe.x - boss.x, foe.z - boss.z];
  // Beyond arm's length the blow travels as a shard. A boss of radius 2 and a foe of 0.5 allow 5.1
  // between their centres.
  if (Math.hypot(dx, dz) > boss.radius + foe.radius + 2.6) {
    shard(now, blow);
    return;
  }
  const angle = Math.atan2(-dz, dx);
  const size = 1.4 + 0.4 * boss.radius;
  // Without monsterFx, or when slash gives back nothing, the plain swing below takes its place.
  const drawn =
    show.monsterFx &&
    slash(show.monsterFx, brain.element, [foe.x, foe.groundY + foe.hitY, foe.z], { angle, size, heavy: brain.heavy });
  if (!drawn) {
    swing(show.fx, foe.x, foe.z, angle, size, brain.heavy ? c1 : 0xffffff, foe.groundY + foe.hitY);
    if (brain.heavy) flash(show.fx, foe.x, foe.groundY + foe.hitY, foe.z, c1, 0.6);
  }
  if (brain.heavy) show.fx.dust(foe.x, foe.z, 0.9);
  land();
  knockOne(foe, dx, dz, brain.heavy ? 1.2 : 0);
  show.sfx(brain.heavy ? 'slam' : 'melee', foe);
}

/** Lands when something comes down or up at its own time. */
function atPoint({ show, brain }: Impact, { land }: GatheredBlow, t: number, then: () => void): void {
  // t runs on the same clock as brain.age, so the wait is the difference: t 1.4 at age 1.1 leaves
  // 0.3 s. A moment already past gives 0, never a negative wait.
  show.after(Math.max(0, t - brain.age), () => {
    land();
    then();
  });
}

function deliverRain(now: Impact, blow: GatheredBlow): void {
  const { show, brain } = now;
  const { foe } = blow;
  // A rain point names the foe it is meant for in b; a foe without a point gets a shard instead.
  const point = brain.points.find((one) => one.b === foe);
  if (!point) {
    shard(now, blow);
    return;
  }
  atPoint(now, blow, point.t, () => {
    knockOne(foe, foe.x - point.x, foe.z - point.z, 0);
    show.sfx(brain.element === 'storm' ? 'zap' : 'explode', foe);
    show.shake(0.18);
  });
}

function deliverSpikes(now: Impact, blow: GatheredBlow): void {
  const { show, boss, brain } = now;
  const { foe } = blow;
  // The widest gap that still counts as a hit, 1.7 plus the foe's radius. The loop narrows it down
  // to the closest spike and takes that one's time: with radius 0.5, spikes 2.0 and 1.1 away both
  // pass and the nearer wins, while one at 2.3 is skipped.
  let nearest = 0.9 + foe.radius + 0.8;
  // -1 stands for no spike near enough, so the times of the spikes must not be negative.
  let at = -1;
  for (const { x, z, t } of brain.points) {
    const d = Math.hypot(foe.x - x, foe.z - z);
    if (d > nearest) continue;
    nearest = d;
    at = t;
  }
  if (at < 0) {
    shard(now, blow);
    return;
  }
  atPoint(now, blow, at, () => {
    knockOne(foe, foe.x - boss.x, foe.z - boss.z, 1);
    show.sfx('thud', foe);
    show.shake(0.15);
  });
}

function deliverBreath(now: Impact, blow: GatheredBlow): void {
  const { show, brain, c1 } = now;
  const { foe, land } = blow;
  if (!danger(brain, foe)) {
    // Outside the breath the foe still gets its blow, as a shard from the aimed point at the
    // height of the mouth.
    shardFrom(now, blow, [brain.aimX, now.boss.groundY + 0.7 * top(now.boss), brain.aimZ]);
    return;
  }
  land();
  knockOne(foe, Math.cos(brain.heading), -Math.sin(brain.heading), 0);
  show.fx.burst(foe.x, foe.z, c1, 10, 3, 0.18, foe.hitY);
}

/** Whether the move reaches whom the blow is for. */
function reaches({ move, aimX, aimZ, reach, crushed, pulled }: BossBrain, b: ShowFighter): boolean {
  // Whoever was run over or dragged counts as reached wherever it is now, since the knock may
  // already have thrown it out of range.
  if (crushed.includes(b) || pulled.includes(b)) return true;
  // A roar reaches nobody by distance, so its blows go out as shards.
  return move !== 'roar' && Math.hypot(b.x - aimX, b.z - aimZ) <= reach + b.radius;
}

function deliver(now: Impact, blow: GatheredBlow): void {
  const { brain } = now;
  switch (brain.move) {
    case 'strike':
      deliverStrike(now, blow);
      return;
    case 'rain':
      deliverRain(now, blow);
      return;
    case 'spikes':
      deliverSpikes(now, blow);
      return;
    case 'breath':
      deliverBreath(now, blow);
      return;
    case 'swoop':
      if (danger(brain, blow.foe)) blow.land();
      else shard(now, blow);
      return;
    default:
      if (reaches(brain, blow.foe)) blow.land();
      else shard(now, blow, brain.aimX, brain.aimZ);
  }
}

export function land(show: BattleShow, boss: ShowFighter, brain: BossBrain): void {
  // The motion code reads this flag: a charge stops running and a pull draws no more tethers.
  brain.hit = true;
  brain.stop?.();
  brain.stop = null;
  const [c1, c2] = tint(show, boss);
  // Dodgers are spared the knock of the move, but blows gathered for them are delivered all the
  // same.
  const near = foes(show, brain.side).filter(({ dodging }) => !dodging);
  const now: Impact = { show, boss, brain, c1, c2, near };
  strike(now);
  const blows = brain.gathered;
  // Emptied before delivery, so a blow added by a callback goes into the new list and can't
  // lengthen the loop below.
  brain.gathered = [];
  for (const blow of blows) deliver(now, blow);
}
