/*
 * Runs a boss as a small state machine. Blows of the record queue up in its brain; when it is
 * idle, it chooses a move from its kit by who is near, far or struck. Starting the move fills in
 * where it aims, when it strikes and when it ends, and marks the ground. Every frame then ages the
 * move, lands the gathered blows once the strike time is reached, and puts the body back at the
 * end. A boss that falls takes a short way out, so that no blow is lost.
 */
import { blink, breath, gather, lob, pull, rain, spikes } from '../../art/combat/attacks';
import { FX_ELEMENT_COLORS } from '../../art/combat/tables';
import { warn, warnCone, warnLine } from '../../art/combat/warnings';
import { isRigBody } from '../../art/figures/fighter';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { castBody, mouth, swingBody, top, turnTo } from './bossbody';
import { land } from './bossland';
import { bossMove, goesBack } from './bossmotion';
import { ahead, distance, hasGround, LEAPS, REACHING, RUN_SPEED, type Sight, wayEnd } from './bossway';
import { BIG_MOVES, shot } from './camera';
import { dodge } from './dodge';
import { foes, other, stands } from './fighters';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { BossAct, BossBrain, ImpactPoint, ShowFighter } from './types';

/** A boss gathers the blows that the record gives it, picks a move that suits them, and lands them all at once. */

type Boss = ShowFighter & { brain: BossBrain };
/**
 * Narrows the type, so that callers can reach the brain without a null check.
 */
export const isBoss = (fighter: ShowFighter): fighter is Boss => fighter.brain !== null;

const RED = 0xff3020;
const ORANGE = 0xff7030;
/** Everybody within this of a boss's skin is near it. */
const NEAR = 2.4;

// Choice

const nextGap = (brain: BossBrain): BossAct => brain.kit.gap[brain.gapMoves++ % brain.kit.gap.length] ?? 'leap';

function stepMove(brain: BossBrain, near: number): BossAct {
  const { kit } = brain;
  const cycle = brain.rage ? kit.rage : kit.plan;
  // The counter is not reset when rage begins, so the other list is entered wherever the count
  // falls: step 5 in a list of three gives its last entry. An empty list gives a plain strike.
  const step = cycle[brain.step++ % cycle.length] ?? 'strike';
  switch (step) {
    case 'gap':
      return nextGap(brain);
    case 'crowd':
      // Two or more near get the crowd move of the kit. A single one gets a slam instead, unless
      // that move is a nova, and with nobody near the boss closes the gap.
      if (near >= 2) return kit.crowd;
      if (near === 1) return kit.crowd === 'nova' ? 'nova' : 'slam';
      return nextGap(brain);
    case 'slam':
      return near ? 'slam' : nextGap(brain);
    case 'spin':
      if (near >= 2) return 'spin';
      return near ? 'strike' : nextGap(brain);
    default:
      return step;
  }
}

function corrected(boss: Boss, move: BossAct, near: number, { target, far }: Sight): BossAct {
  const { brain, radius } = boss;
  const { kit, strikes } = brain;
  // Pulling and throwing are for distant foes. If even the farthest is this close, the boss hits
  // by hand, slam and strike depending on how many strikes it has made.
  if ((move === 'pull' || move === 'throw') && distance(boss, far) < radius + 2.5) {
    move = near ? (strikes % 2 ? 'slam' : 'strike') : 'leap';
  }
  // Comes after the check above, which may itself ask for a leap. A boss that stays still blinks
  // and a flying one swoops.
  if (move === 'leap') move = kit.still ? 'blink' : kit.fly ? 'swoop' : 'leap';
  // A strike would hit empty air here, so the distance is closed first.
  if (move === 'strike' && !near && distance(boss, target) > radius + 4.4) return nextGap(brain);
  return move;
}

/** Where walls or edges are in the way of a leap, it is another move of its kit that reaches somebody. */
function grounded({ kit, rage }: BossBrain, move: BossAct, near: number, sight: Sight): BossAct {
  // Moves that don't leap need no free ground and always pass.
  const possible = (one: BossAct): boolean => !LEAPS.has(one) || hasGround(sight, one);
  if (possible(move)) return move;
  if (near) return kit.crowd;
  // Gap and crowd are placeholders in a plan, not moves that can be begun.
  const others = [...kit.gap, ...(rage ? kit.rage : kit.plan)].filter((one) => one !== 'gap' && one !== 'crowd');
  return others.find((one) => (LEAPS.has(one) || REACHING.has(one)) && possible(one)) ?? 'strike';
}

function choose(show: BattleShow, boss: Boss): void {
  const { brain, radius, index, side, max } = boss;
  // The queue becomes this move's load, and a fresh one starts for what comes in later.
  brain.gathered = brain.wait;
  brain.wait = [];
  const all = foes(show, side);
  const [first] = all;
  // With nobody left to aim at, the blows still have to count, so they land without a move.
  if (!first) {
    landAll(brain);
    return;
  }
  const close = all.filter((foe) => distance(boss, foe) <= radius + NEAR);
  const far = all.reduce((a, b) => (distance(boss, b) > distance(boss, a) ? b : a), first);
  // Somebody the record says is struck comes first, so that the move goes where its blows will
  // show. Without one it is somebody near, then simply the first foe.
  const struck = brain.gathered.find(({ foe }) => stands(foe))?.foe;
  const sight: Sight = { show, boss, all, far, target: struck ?? close[0] ?? first };
  // Rage comes once, at half health or less, as read from the record: 200 of 400 is enough. The
  // roar replaces the planned step, which stays next in line.
  const enraged = !brain.rage && (show.hp[side][index] ?? 0) <= max / 2;
  const wanted = enraged ? 'roar' : corrected(boss, stepMove(brain, close.length), close.length, sight);
  const move = grounded(brain, wanted, close.length, sight);
  if (move === 'roar' || BIG_MOVES.has(move)) say(show, anyHero(show, other(side)), 'bossBig', 0.5);
  begin(show, boss, move, sight);
}

// The moves begin

/** What each move needs to know to begin. */
interface Start extends Sight {
  readonly boss: Boss;
  readonly brain: BossBrain;
  /** Radius, 1 in a rage, distance to the target, main colour of its element. */
  readonly radius: number;
  /**
   * A number, so that it can be multiplied into reach and length.
   */
  readonly fury: 0 | 1;
  readonly away: number;
  readonly tone: number;
  /** Marks the ground until the move strikes. */
  mark(remove: () => void): void;
}

/**
 * Middle and reach of the area that the move strikes.
 */
function aimAt(brain: BossBrain, x: number, z: number, r: number): void {
  brain.aimX = x;
  brain.aimZ = z;
  brain.reach = r;
}

/**
 * Reads the aim and the strike time from the brain, so both must be set before this is called.
 */
function disc({ show, brain, mark }: Start, tone: number): void {
  mark(warn(show.fx, brain.aimX, brain.aimZ, brain.reach, brain.at, tone));
}

/** Power flows together at the boss's mouth, or at another point of it. */
function gathers({ show, boss, brain }: Start, radius: number, seconds: number, at = mouth(boss)): void {
  if (show.monsterFx) gather(show.monsterFx, brain.element, { mouth: at, x: boss.x, z: boss.z, radius, seconds });
}

/** Something of a move that comes later, if the boss still stands then. */
function soon({ show, boss }: Start, seconds: number, action: () => void): void {
  show.after(seconds, () => {
    // The timer itself is not cancelled when the boss falls, hence the check at the moment it
    // fires.
    if (boss.fall === 0) action();
  });
}

function strike(start: Start): void {
  const { show, boss, brain, target } = start;
  // Every third strike is heavy, and only that one marks the ground and gathers power.
  brain.heavy = ++brain.strikes % 3 === 0;
  aimAt(brain, target.x, target.z, 0);
  brain.at = swingBody(boss, target.x, target.z, brain.heavy, 0.36);
  brain.end = brain.at + 0.3;
  if (!brain.heavy) return;
  start.mark(warn(show.fx, target.x, target.z, 1.1 + target.radius, brain.at, ORANGE));
  gathers(start, 1, brain.at);
}

function slam(start: Start): void {
  const { boss, brain, radius, fury, away, target } = start;
  // In front of the boss, but no farther off than the target. With radius 1.5 and in a rage the
  // circle reaches 3.75.
  const [x, z] = ahead(boss, Math.min(away, radius + 1.1));
  aimAt(brain, x, z, 2.4 + 0.5 * radius + 0.6 * fury);
  brain.at = swingBody(boss, target.x, target.z, true, 0.62);
  brain.end = brain.at + 0.5;
  disc(start, RED);
}

function leap(start: Start): void {
  const { boss, brain, radius, fury } = start;
  const [x, z] = wayEnd(start, 'leap');
  turnTo(boss, x, z);
  aimAt(brain, x, z, 2.8 + 0.55 * radius + 0.6 * fury);
  // A leap over 10 units takes 0.9 in the air and so strikes at 1.22. From about 13.3 units on,
  // the time stays at 1.
  brain.air = 0.6 + Math.min(0.4, 0.03 * Math.hypot(x - boss.x, z - boss.z));
  brain.at = 0.32 + brain.air;
  brain.end = brain.at + 0.5;
  disc(start, RED);
}

function spin(start: Start): void {
  const { boss, brain, radius, target } = start;
  aimAt(brain, boss.x, boss.z, radius + 2.1);
  brain.at = 0.425;
  brain.end = 1;
  // Turns the other way round on odd and even steps of the plan.
  brain.spin = brain.step % 2 ? 1 : -1;
  // The time that swingBody returns is not used: a spin strikes at its own fixed moment.
  swingBody(boss, target.x, target.z, false, 0);
  disc(start, ORANGE);
}

function charge(start: Start): void {
  const { show, boss, brain, radius } = start;
  const [x, z] = wayEnd(start, 'charge');
  turnTo(boss, x, z);
  aimAt(brain, x, z, radius + 1.5);
  // Taken after the turn towards the end of the run, not from the first look at the target.
  brain.heading = boss.face;
  brain.length = Math.hypot(x - boss.x, z - boss.z);
  // A short start, then the run at constant speed, so the strike falls on the arrival.
  brain.at = 0.45 + brain.length / RUN_SPEED;
  brain.end = brain.at + 0.45;
  disc(start, ORANGE);
  if (show.monsterFx)
    start.mark(warnLine(show.fx, boss, { x, z }, { width: 1.2 * radius, dur: brain.at, tone: ORANGE }));
}

function roar(start: Start): void {
  const { show, boss, brain } = start;
  const { body } = boss;
  // From the next choice on, moves come from the rage list, and this also keeps the roar from
  // being chosen for half health again.
  brain.rage = true;
  aimAt(brain, boss.x, boss.z, 7);
  const loudest = isRigBody(body) ? body.roar() : -1;
  // Strikes at the loudest point of the roar, held between 0.3 and 0.9. Below zero means that
  // there is none, and then 0.45 serves.
  brain.at = loudest < 0 ? 0.45 : clamp(loudest, 0.3, 0.9);
  brain.end = brain.at + 0.6;
  if (isRigBody(body)) body.rage();
  show.text([boss.x, boss.groundY + top(boss) + 1, boss.z], `😡 ${t('view.arenashow.rage')}`, 'crit', 1.8);
  shot(show, boss, 0.62, brain.end + 0.5);
  gathers(start, 1.4, brain.at);
}

function breathe(start: Start): void {
  const { show, boss, brain, radius, fury, tone, target } = start;
  const [x, y, z] = mouth(boss);
  aimAt(brain, x, z, 0);
  // The jet starts at 0.75 and lasts 1, so the blows land 0.28 into it and the move outlasts it.
  // The cone opens about 24 degrees to either side. Radius 1.5 in a rage gives a length of 10.5.
  Object.assign(brain, { heading: boss.face, halfAngle: 0.42, length: radius + 7.5 + 1.5 * fury, at: 1.03, end: 2.05 });
  castBody(boss, target.x, target.z);
  gathers(start, 1, 0.75);
  const cone = { yaw: brain.heading, len: brain.length, half: brain.halfAngle };
  start.mark(warnCone(show.fx, { x, z }, { ...cone, dur: brain.at, tone }));
  show.sfx('roar', boss);
  soon(start, 0.75, () => {
    const jet = { angle: brain.heading, reach: brain.length, half: brain.halfAngle, seconds: 1 };
    if (show.monsterFx) breath(show.monsterFx, brain.element, { mouth: [x, y, z], ...jet });
    show.sfx(brain.element === 'fire' ? 'mechFlame' : 'breath', boss);
  });
}

function raining(start: Start): void {
  const { show, boss, brain, fury, tone, all } = start;
  // Somebody with several blows in the load gets one impact, and the fallen get none.
  const struck = [...new Set(brain.gathered.map(({ foe }) => foe))].filter(stands);
  const points: ImpactPoint[] = struck.map((b, k) => ({ x: b.x, z: b.z, t: 0.9 + 0.1 * k, b }));
  // The list is never empty here, because choose returns early without foes.
  const cx = all.reduce((sum, { x }) => sum + x, 0) / all.length;
  const cz = all.reduce((sum, { z }) => sum + z, 0) / all.length;
  const more = fury ? 6 : 3;
  // Extra impacts follow the last aimed one by 0.09 each. Without any aimed ones they start at
  // 0.81 + 0.09, so the first impact comes at 0.9 either way.
  let next = points.at(-1)?.t ?? 0.81;
  for (let k = 0; k < more; k++) {
    const a = (2 * Math.PI * k) / more + brain.step;
    // The steps of 0.618 scatter the distances between 2 and 6.5 without clumps or chance. For k 0
    // and step 1 it is about 3.4.
    const d = 2 + ((0.618 * k + 0.31 * brain.step) % 1) * 4.5;
    next += 0.09;
    points.push({ x: cx + d * Math.cos(a), z: cz + d * Math.sin(a), t: next });
  }
  aimAt(brain, cx, cz, 1.5 + 0.4 * fury);
  // The whole load lands with the first impact; the later ones are for show until the end.
  Object.assign(brain, { points, at: points[0]?.t ?? 0.9, end: next + 0.5 });
  for (const point of points) start.mark(warn(show.fx, point.x, point.z, brain.reach, point.t, tone));
  castBody(boss, cx, cz);
  const [mx, my, mz] = mouth(boss);
  gathers(start, 1.2, 0.8, [mx, my + 1, mz]);
  if (show.monsterFx) rain(show.monsterFx, brain.element, points, brain.reach);
  show.sfx('summon', boss);
}

function nova(start: Start): void {
  const { show, boss, brain, radius, fury, tone, target } = start;
  aimAt(brain, boss.x, boss.z, radius + 4 + 0.8 * fury);
  brain.at = 0.75;
  brain.end = 1.3;
  castBody(boss, target.x, target.z);
  gathers(start, 0.7 * brain.reach, brain.at, [boss.x, boss.groundY + top(boss) / 2, boss.z]);
  disc(start, tone);
  show.sfx('skill', boss);
}

function spiking(start: Start): void {
  const { show, boss, brain, radius, away, tone } = start;
  const [ax, az] = ahead(boss, radius + 1);
  aimAt(brain, boss.x, boss.z, 0.9);
  brain.heading = boss.face;
  // Reaches 3 beyond the target, at least 7 beyond the boss's radius and never more than 14.
  // Radius 1.5 and a target 9 away give 12.
  brain.length = Math.min(14, Math.max(radius + 7, away + 3));
  brain.at = swingBody(boss, ax, az, true, 0.5);
  const points: ImpactPoint[] = [];
  // Spikes run outwards 1.5 apart, each 0.07 after the one before. Radius 1.5 and length 12 give
  // seven, the last 0.42 after the strike.
  for (let d = radius + 0.6, k = 0; d <= brain.length; d += 1.5, k++) {
    const [x, z] = ahead(boss, d);
    points.push({ x, z, t: brain.at + 0.07 * k });
  }
  brain.points = points;
  brain.end = (points.at(-1)?.t ?? brain.at) + 0.55;
  const [x, z] = ahead(boss, brain.length);
  start.mark(warnLine(show.fx, boss, { x, z }, { width: 1.8, dur: brain.at, tone }));
  if (show.monsterFx) spikes(show.monsterFx, brain.element, points, 1.6 + 0.5 * radius);
}

function blinking(start: Start): void {
  const { show, boss, brain, radius, tone, target } = start;
  aimAt(brain, target.x, target.z, 0.5 * radius + 1.8);
  // Where the boss reappears, which is kept apart from the aim: the strike is centred on the
  // target.
  [brain.toX, brain.toZ] = wayEnd(start, 'blink');
  brain.heavy = true;
  brain.at = 0.93;
  brain.end = brain.at + 0.4;
  disc(start, tone);
  const to = { x: brain.toX, z: brain.toZ };
  if (show.monsterFx) blink(show.monsterFx, brain.element, { from: boss, to, top: top(boss), time: 0.32 });
  show.sfx('warp', boss);
}

function swoop(start: Start): void {
  const { show, boss, brain, radius, away, tone, target } = start;
  const [x, z] = wayEnd(start, 'swoop');
  const far = Math.hypot(x - boss.x, z - boss.z);
  aimAt(brain, target.x, target.z, 0.6 * radius + 1.4);
  brain.heading = boss.face;
  brain.length = far;
  brain.air = far / 15;
  // Strikes when it passes the target, not at the end of the flight. With the target 8 away on a
  // way of 12, it flies 0.8, strikes at 0.9 and ends at 1.6.
  brain.at = 0.4 + (Math.max(0, away - 0.5) / far) * brain.air;
  brain.end = 0.4 + brain.air + 0.4;
  [brain.toX, brain.toZ] = [x, z];
  start.mark(warnLine(show.fx, boss, { x: brain.toX, z: brain.toZ }, { width: 2 * radius, dur: brain.at, tone }));
  show.sfx('whoosh', boss);
}

/**
 * Limits just the extra victim below; foes in the load are pulled even if there are more of them.
 */
const PULLED_MOST = 4;

function pulling(start: Start): void {
  const { show, boss, brain, radius, tone, target, far } = start;
  const [x, z] = ahead(boss, radius + 1.3);
  aimAt(brain, x, z, 0.4 * radius + 2);
  brain.at = 0.95;
  brain.end = 1.4;
  // Whoever is fixed in place or already close to the skin is left where he is.
  const victims = new Set(
    brain.gathered.map(({ foe }) => foe).filter((b) => stands(b) && !b.fixed && distance(boss, b) > radius + 1.6),
  );
  if (victims.size < PULLED_MOST && !far.fixed) victims.add(far);
  brain.pulled = [...victims];
  let reach = radius + 4;
  for (const foe of brain.pulled) {
    // A dodge would fight with the pull over where he stands. The start kept here is what he is
    // dragged from, until finish clears it.
    foe.dodging = null;
    foe.dragged = { x0: foe.x, z0: foe.z, y: 0 };
    // The effect must reach out to the farthest of those pulled.
    reach = Math.max(reach, distance(boss, foe));
  }
  castBody(boss, target.x, target.z);
  disc(start, tone);
  if (show.monsterFx) pull(show.monsterFx, brain.element, { x: boss.x, z: boss.z, radius: reach, time: brain.at });
  show.sfx(brain.element === 'soul' ? 'reap' : 'whoosh', boss);
}

function throwing(start: Start): void {
  const { show, boss, brain, radius, fury, tone, all, far } = start;
  // The farthest foe is within 3 of himself, so the group has at least one member and the averages
  // below can't divide by zero.
  const group = all.filter((foe) => distance(far, foe) <= 3);
  const x = group.reduce((sum, foe) => sum + foe.x, 0) / group.length;
  const z = group.reduce((sum, foe) => sum + foe.z, 0) / group.length;
  turnTo(boss, x, z);
  aimAt(brain, x, z, 2.6 + 0.25 * radius + 0.5 * fury);
  const off = swingBody(boss, x, z, true, 0.45);
  // A throw over 10 units flies 0.8, counted from the moment the hand lets go.
  brain.air = 0.55 + 0.025 * Math.hypot(x - boss.x, z - boss.z);
  brain.at = off + brain.air;
  brain.end = brain.at + 0.45;
  disc(start, tone);
  soon(start, off, () => {
    // Asked for at the release, since the swing has moved the body by then.
    const [mx, my, mz] = mouth(boss);
    const boulder = { from: [mx, my + 0.6, mz], to: { x, z }, time: brain.air, size: 0.8 + 0.25 * radius } as const;
    if (show.monsterFx) lob(show.monsterFx, brain.element, boulder);
    show.sfx('whoosh', boss);
  });
}

/**
 * The type demands a start for every move, so a new one can't be forgotten here.
 */
const MOVES: Readonly<Record<BossAct, (start: Start) => void>> = {
  strike,
  slam,
  leap,
  spin,
  charge,
  roar,
  breath: breathe,
  rain: raining,
  nova,
  spikes: spiking,
  blink: blinking,
  swoop,
  pull: pulling,
  throw: throwing,
};

function begin(show: BattleShow, boss: Boss, move: BossAct, sight: Sight): void {
  const { brain, x, z } = boss;
  const { target } = sight;
  Object.assign(brain, { move, age: 0, hit: false, halfway: false, fromX: x, fromZ: z });
  // Whatever the last move left behind is cleared before the new one fills in its own values; a
  // move sets just what it needs.
  Object.assign(brain, { heavy: false, puff: 0, air: 0, crushed: [], pulled: [], points: [], stop: null });
  // Comes before the move starts, because several of them aim straight ahead or copy the direction
  // the boss faces.
  turnTo(boss, target.x, target.z);
  const marks: (() => void)[] = [];
  MOVES[move]({
    ...sight,
    boss,
    brain,
    radius: boss.radius,
    fury: brain.rage ? 1 : 0,
    away: distance(boss, target),
    tone: FX_ELEMENT_COLORS[brain.element][1],
    mark: (remove) => marks.push(remove),
  });
  brain.stop = () => {
    for (const remove of marks) remove();
  };
  // Comes last, when aim, reach and strike time are known.
  dodge(show, brain);
}

// Its frame

function landAll(brain: BossBrain): void {
  // Both queues are emptied before the first blow lands, so a landing that looks at the brain
  // finds nothing left to give twice.
  const blows = [...brain.gathered, ...brain.wait];
  brain.gathered = [];
  brain.wait = [];
  for (const { land } of blows) land();
}

function finish({ brain, root, body, face, bodyY }: Boss): void {
  brain.move = null;
  // Frees those who were pulled, also when a fall breaks the move off halfway.
  for (const foe of brain.pulled) foe.dragged = null;
  brain.pulled = [];
  root.position.y = 0.12;
  root.scale.setScalar(1);
  root.rotation.y = 0;
  body.rotation.y = face;
  // The remaining pose is reset by kind of body: a rig stops its stride, and a simple body is set
  // upright at its resting height.
  if (isRigBody(body)) {
    if (body.stride !== undefined) body.stride = 0;
  } else if (!('strike' in body)) {
    body.rotation.z = 0;
    body.position.y = bodyY;
  }
}

/** A boss that falls takes its marks back, and its last blows land at once. */
function cancel(boss: Boss): void {
  const { brain } = boss;
  brain.stop?.();
  brain.stop = null;
  // Marks go first, then the blows land, and the body is put back last if a move was running.
  landAll(brain);
  if (brain.move) finish(boss);
}

/**
 * Waiting blows count too, so a boss between two moves is not yet done.
 */
const occupied = ({ move, gathered, wait }: BossBrain): boolean =>
  move !== null || gathered.length > 0 || wait.length > 0;

export function think(show: BattleShow, boss: Boss, dt: number): void {
  const { brain } = boss;
  if (boss.fall > 0) {
    // Cancelling leaves nothing occupied, so this happens once and not in every frame of the fall.
    if (occupied(brain)) cancel(boss);
    return;
  }
  if (!brain.move) {
    // Going back to its place has precedence; a move is chosen in a frame where the boss has no
    // way to go. The new move starts to age in the next frame.
    if (!goesBack(show, boss, dt) && brain.wait.length) choose(show, boss);
    return;
  }
  brain.age += dt;
  // Blows that come in before the strike join this move. Later ones wait for the next.
  if (!brain.hit && brain.wait.length) {
    brain.gathered.push(...brain.wait);
    brain.wait = [];
  }
  // Moves the boss first, so that the blows land from where it stands in this frame.
  bossMove(show, boss, brain, dt);
  if (!brain.hit && brain.age >= brain.at) land(show, boss, brain);
  // Its own blow may have ended the battle that it was shown in.
  if (brain.move && brain.hit && brain.age >= brain.end) finish(boss);
}

/** The show doesn't end while a boss has something to give. */
export const busyBoss = (show: BattleShow): boolean =>
  show.sides.some((side) => side.some(({ brain }) => brain && occupied(brain)));
