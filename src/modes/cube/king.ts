/*
 * Moves and draws the King for one frame at a time, with stepKing as the way in. It works out his
 * health from the round and the share of the phase, then either hides him, lets him shatter, or
 * poses him. The arrival or the walk writes the pose into the shared bearing, and bear puts it on
 * the figure; rage, crown, arrows and guards follow. What must last between frames, such as
 * counted blows, announced phases and timers, lives on view.king and on the figure.
 */
import { type InstancedMesh, MeshLambertMaterial, type Sprite, Vector3 } from 'three';
import { thunder } from '../../art/combat/beams';
import { crack as crackFx, ring } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import { fmtNum, t as text } from '../../core/i18n';
import { clamp, smooth, smoothstep, wrapAngle } from '../../core/math';
import type { CubeRoundResult } from '../../core/types/cube';
import { CUBE_KING_PHASES } from '../../game/cube/record';
import { stepCrown } from './crown';
import { clearGuards, stepGuards } from './guards';
import { banner, feed } from './hud';
import { KING_LANDING, kingFigure } from './kingbody';
import { kingShards, shatter, stepGoldRain } from './kingfx';
import { ARRIVED, type KingHealth, type KingWay, kingHealth, kingPhaseStart, kingWay, WALK_SECONDS } from './kingroute';
import { cubeHash } from './kit';
import { crossed } from './marks';
import { crackSprite } from './paintings';
import { burstCubes } from './rubble';
import type { PhaseMoment, SquareKing } from './types';
import type { CubeRealmView } from './view';
import { isSeen, play, playSpaced } from './viewkit';

/** The Square King's nights: his fall from the sky, his walk from tower to tower, his rage, and his end. */

/** He and what comes with him, each made when it is first needed. */
export class King {
  figure: SquareKing | null = null;
  /**
   * Its colour multiplies the vertex colours, so rage can tint everything drawn with it by
   * changing one value.
   */
  readonly material = new MeshLambertMaterial({ vertexColors: true });
  /** His phase while he stands, else -1; the phase last announced. */
  phase = -1;
  told = '';
  readonly crownAt = new Vector3();
  /** Blows so far, -1 before the first is counted. */
  stomps = -1;
  /** In the sky, before he falls through it. */
  crack: Sprite | null = null;
  goldRain: { t: number; readonly x: number; readonly z: number } | null = null;
  guards: InstancedMesh | null = null;
  guardGlow: InstancedMesh | null = null;
}

/**
 * Start and end of the fall in seconds of the phase, and the height it starts from.
 */
const FALL = { from: 1.2, to: 2.8, height: 90 } as const;
const LANDING_CUBES = [0xd8d0bc, 0xcbc2ad, 0x9a8f80] as const;
const TOWER_CUBES = [0xc9c1ad, 0x9a8f80, 0x7a3e30] as const;
const EARTH_CUBES = [0x9a8f80, 0x7a6a52, 0xb4ab98] as const;
/**
 * Tint by phase: red stays full while green and blue sink, so he grows redder.
 */
const RAGE_BODY = [
  [1, 1, 1],
  [1, 0.8, 0.76],
  [1, 0.64, 0.58],
] as const;

/**
 * The pose for one frame: lift is a height, the others end up as joint rotations in radians.
 */
interface Bearing {
  arms: number;
  lean: number;
  lift: number;
  /** Swing of the legs and of the arms against them. */
  legs: number;
  swing: number;
  cape: number;
}

/**
 * Shared and reused to spare an object a frame. stepKing must zero it first, because the pose code
 * leaves alone what it does not move.
 */
const bearing: Bearing = { arms: 0, lean: 0, lift: 0, legs: 0, swing: 0, cape: 0 };

// His health

function hideKing(view: CubeRealmView): void {
  view.hud.king.hidden = true;
  view.el.classList.remove('kupv-bossy');
  view.king.phase = -1;
  if (view.king.crack) view.king.crack.visible = false;
  clearGuards(view);
  const king = view.king.figure;
  if (!king) return;
  king.group.visible = false;
  king.crown.visible = false;
  // With -1 the next phase seen counts as the starting point, so he does not roar for a rise
  // nobody watched.
  king.rage = -1;
  king.broken = -1;
  king.gone = false;
}

function showHealth(view: CubeRealmView, { hp, max, phase: p, down }: KingHealth): void {
  const { king, kingFill, kingText } = view.hud;
  king.hidden = false;
  view.el.classList.add('kupv-bossy');
  king.classList.toggle('r1', !down && p === 1);
  king.classList.toggle('r2', !down && p === 2);
  // 450 of 900 gives 50.0%. The style and the text below are only written when they change, which
  // spares the page needless work.
  const width = `${(100 * clamp(down ? 0 : hp / max, 0, 1)).toFixed(1)}%`;
  if (kingFill.style.width !== width) kingFill.style.width = width;
  const phase = text(`kup.kph.${CUBE_KING_PHASES[p]}`);
  const line = down ? text('kupv.bossDown') : `${fmtNum(hp)} / ${fmtNum(max)} · ${phase}`;
  if (kingText.textContent !== line) kingText.textContent = line;
}

// His arrival

function showCrack(view: CubeRealmView, t: number): void {
  // Fades in over 0.35 seconds and out from 1.2 to 2.8, when he lands: at 2 seconds it is at 0.5.
  // At 0 or below the sprite is hidden, and none is made.
  const opacity = Math.min(1, t / 0.35) * (1 - clamp((t - FALL.from) / 1.6, 0, 1));
  if (opacity <= 0) {
    if (view.king.crack) view.king.crack.visible = false;
    return;
  }
  if (!view.king.crack) {
    view.king.crack = crackSprite();
    view.scene.add(view.king.crack);
  }
  const { crack } = view.king;
  crack.visible = true;
  crack.position.set(KING_LANDING[0], 46, KING_LANDING[1]);
  crack.scale.setScalar(26 + 6 * t);
  crack.material.opacity = opacity;
  crack.material.rotation = 0.08 * t;
}

function arrivalFx(view: CubeRealmView, king: SquareKing, t: number): void {
  const { fx } = view;
  const [x, z] = KING_LANDING;
  for (const mark of [0.25, 0.75]) {
    if (!crossed(view, mark)) continue;
    thunder(fx, x, z, 46);
    view.light.flash = 1;
    play(view, 'zap');
  }
  if (crossed(view, FALL.from)) play(view, 'whoosh');
  if (!view.clock.leapt && t >= FALL.from && t < FALL.to && view.clock.frame % 3 === 0) {
    // bear runs later in the frame, so this height is the one from the frame before.
    fx.sparkle(x, z, 0xff8a4a, 4, 2, king.group.position.y + 6);
  }
  if (crossed(view, FALL.to)) {
    ring(fx, x, z, 0xffd090, 18);
    crackFx(fx, x, z, 3.2);
    fx.smoke(x, z, 5, 0x9a8f80, view.low ? 8 : 20);
    burstCubes(view, x, 0.6, z, view.low ? 14 : 36, LANDING_CUBES, 9, 9);
    // Taking the larger value keeps a weaker shake from cutting a stronger one short.
    view.cam.shake = Math.max(view.cam.shake, 1.4);
    play(view, 'explode');
    play(view, 'slam');
  }
  if (crossed(view, 3.3)) {
    play(view, 'roar');
    ring(fx, x, z, 0xff7040, 10);
  }
}

function arrive(view: CubeRealmView, king: SquareKing, t: number): void {
  [king.x, king.z] = KING_LANDING;
  king.face = Math.PI / 2;
  if (t < FALL.to) {
    const k = (t - FALL.from) / (FALL.to - FALL.from);
    // He waits far up at 400, then falls ever faster: halfway through the time, at 2 seconds, he
    // is still at 67.5 of 90.
    bearing.lift = t < FALL.from ? 400 : FALL.height * (1 - k * k);
    bearing.arms = 2.5;
  } else {
    // The roar swells from 3.2 to 3.8 seconds and ebbs from 5.6 to 6.8; the crouch is deepest on
    // landing and gone 0.45 seconds later.
    const roar = smoothstep(3.2, 3.8, t) * (1 - smoothstep(5.6, 6.8, t));
    const crouch = 1 - smoothstep(FALL.to, FALL.to + 0.45, t);
    // The resting 0.5 has faded by ARRIVED, since the walk starts from a pose of zeros.
    bearing.arms = 0.5 * (1 - smoothstep(6.4, ARRIVED, t)) + 2.2 * roar + 0.6 * crouch;
    bearing.lean = 0.2 * roar - 0.32 * crouch;
    bearing.lift = -0.5 * crouch;
  }
  arrivalFx(view, king, t);
}

// His walk

/** Arms up, and down on whatever stands before him. */
function raiseArms(s: number, stomps: readonly number[]): void {
  for (const at of stomps) {
    const left = at - s;
    // A blow moves the arms from 1.5 seconds before it until 1.6 after. Where two of these spans
    // overlap, the later one in the list wins.
    if (left > 1.5 || left < -1.6) continue;
    if (left > 0.22) {
      // The arms have 0.9 seconds to go up and then wait at the top until 0.22 before the blow.
      const up = smooth((1.5 - left) / 0.9);
      bearing.arms = 2.75 * up;
      bearing.lean = 0.14 * up;
    } else if (left > 0) {
      // Squared, so the arms speed up: 0.11 seconds before the blow they have come down by only a
      // quarter of the way. They end at 0.9 and the lean at -0.32, just where the branch below
      // starts.
      const down = ((0.22 - left) / 0.22) ** 2;
      bearing.arms = 2.75 - 1.85 * down;
      bearing.lean = 0.14 - 0.46 * down;
    } else {
      const rest = 1 - smoothstep(0, 1.6, -left);
      bearing.arms = 0.9 * rest;
      bearing.lean = -0.32 * rest;
    }
  }
}

function stomp(view: CubeRealmView, king: SquareKing, phase: number, atTower: boolean): void {
  // The blow lands 4.4 ahead of him, along the way he faces.
  const x = king.x + 4.4 * Math.cos(king.face);
  const z = king.z + 4.4 * Math.sin(king.face);
  ring(view.fx, x, z, phase > 0 ? 0xff9a60 : 0xffd090, 9 + 2 * phase);
  crackFx(view.fx, x, z, 3);
  view.fx.smoke(x, z, 3, 0x9a8f80, view.low ? 5 : 12);
  burstCubes(view, x, 0.5, z, view.low ? 6 : 16, atTower ? TOWER_CUBES : EARTH_CUBES, 6, 8);
  view.cam.shake = Math.max(view.cam.shake, 0.8);
  play(view, 'slam');
  play(view, 'explode');
}

/** Every blow has a number, so that none is shown twice. */
function countStomps(view: CubeRealmView, king: SquareKing, way: KingWay, phase: number, atTower: boolean): void {
  const passed = way.stomps.filter((at) => at <= way.seconds).length;
  // In cycle 2 the third blow is 19. The numbers keep rising over the cycles as long as one has no
  // more than eight blows.
  const number = 8 * way.cycle + passed;
  // The first count only sets the mark, so old blows are not shown to someone who looks in. A new
  // cycle raises the number before any blow has fallen, hence the check on passed.
  const fresh = view.king.stomps >= 0 && number > view.king.stomps && passed > 0;
  view.king.stomps = number;
  if (fresh && !view.clock.leapt) stomp(view, king, phase, atTower);
}

function stepFeet(view: CubeRealmView, king: SquareKing, t: number, s: number, phase: number): void {
  // The stride grows over the first 0.8 seconds of the walk and dies away over the last 0.8, so he
  // starts and stops without a jerk.
  const stride = smoothstep(0, 0.8, s) * (1 - smoothstep(WALK_SECONDS - 0.8, WALK_SECONDS, s));
  const swing = stride * Math.sin(2.4 * t);
  bearing.legs = 0.42 * swing;
  bearing.swing = 0.32 * swing;
  // The body is highest when the legs pass each other, twice in each full swing.
  bearing.lift = 0.22 * stride * Math.abs(Math.cos(2.4 * t));
  bearing.cape = 0.16 * stride;
  // A new number about every 1.31 seconds, whenever the swing goes through zero.
  const foot = Math.floor((2.4 * t) / Math.PI);
  if (foot === king.foot) return;
  // Noted before the checks below, so a step taken out of sight or during a leap is not made up
  // for later.
  king.foot = foot;
  if (view.clock.leapt || !isSeen(view, king.x, king.z)) return;
  const side = foot % 2 === 0 ? 1.3 : -1.3;
  const [cos, sin] = [Math.cos(king.face), Math.sin(king.face)];
  view.fx.dust(king.x + 0.6 * cos - side * sin, king.z + 0.6 * sin + side * cos, 1.1 + 0.4 * phase, 0x9a8f80, 8);
  // In his first phase a step raises dust only; shaking and thuds come with rage.
  if (phase === 0) return;
  view.cam.shake = Math.max(view.cam.shake, 0.08 + 0.08 * phase);
  playSpaced(view, 'thud', 0.4);
}

function walkAndPound(
  view: CubeRealmView,
  king: SquareKing,
  t: number,
  dt: number,
  round: CubeRoundResult | null,
  health: KingHealth,
): void {
  // The place follows from the time and the round and is not added up frame by frame, so late and
  // early viewers see him at the same spot.
  const way = kingWay(view, t, round, health);
  king.x = way.x;
  king.z = way.z;
  // The turn does not depend on the frame rate: a frame of 1/30 second closes 8% of the gap, a
  // whole second about 92%. After a leap he faces the right way at once.
  const turn = view.clock.leapt ? 1 : 1 - 0.92 ** (30 * dt);
  king.face = wrapAngle(king.face + wrapAngle(way.face - king.face) * turn);
  if (way.walking) stepFeet(view, king, t, way.seconds, health.phase);
  raiseArms(way.seconds, way.stomps);
  const target = way.goal?.id;
  const route = round?.kr;
  // Without the check on target, a missing goal would equal a missing t2 and count as a tower.
  const atTower = route !== undefined && target !== undefined && (target === route.t || target === route.t2);
  countStomps(view, king, way, health.phase, atTower);
}

// His rage

function announce(view: CubeRealmView, t: number, round: CubeRoundResult | null, phase: number, rose: boolean): void {
  if (phase < 1 || t < ARRIVED) return;
  // The clock's phase is part of the key, so the same rage can be announced again on another
  // night.
  const key = `${view.clock.phase}|${phase}`;
  if (view.king.told === key) return;
  // Set before the test for lateness, so a phase passed over in silence is not announced
  // afterwards.
  view.king.told = key;
  const route = round?.kr;
  // With a route the news is good for eight seconds after the phase began; without one, the rise
  // itself must have been seen in this frame.
  if (route ? t >= kingPhaseStart(route, phase) + 8 : !rose) return;
  banner(view, text(`kupv.rage${phase}`), 'boss', 3);
  feed(view, text(`kupv.f.rage${phase}`), -1);
}

function rage(
  view: CubeRealmView,
  king: SquareKing,
  t: number,
  dt: number,
  round: CubeRoundResult | null,
  phase: number,
): void {
  const rose = king.rage >= 0 && phase > king.rage;
  king.rage = phase;
  if (rose && t >= ARRIVED && !view.clock.leapt) {
    kingShards(view, king, view.low ? 10 : 26, 5, 7);
    ring(view.fx, king.x, king.z, 0xff4a2a, 9);
    view.cam.shake = Math.max(view.cam.shake, 0.5);
    play(view, 'roar');
  }
  announce(view, t, round, phase, rose);
  for (const glow of king.calm) glow.visible = phase === 0;
  for (const glow of king.raging) glow.visible = phase > 0;
  // Swings between 0 and 1, faster in the last phase.
  const pulse = 0.5 + 0.5 * Math.sin((phase === 2 ? 7 : 4) * view.time);
  const [red, green, blue] = RAGE_BODY[phase] ?? RAGE_BODY[0];
  view.king.material.color.setRGB(red, green, blue);
  if (phase === 0) view.king.material.emissive.setRGB(0, 0, 0);
  else view.king.material.emissive.setRGB(0.05 + (phase === 2 ? 0.2 : 0.08) * pulse, phase === 2 ? 0.03 : 0, 0);
  if (phase === 0 || t < ARRIVED || view.clock.leapt || view.low) return;
  king.shedIn -= dt;
  if (king.shedIn > 0) return;
  // Restarted before the check for visibility, so shards do not pile up while he is out of view.
  king.shedIn = phase === 2 ? 0.35 : 0.9;
  if (isSeen(view, king.x, king.z)) kingShards(view, king, Math.random() < 0.5 ? 1 : 2, 2.5, 3);
}

/** One bow after the other, from the tops of the towers. */
function shootKing(view: CubeRealmView, king: SquareKing, t: number, dt: number, open: boolean): void {
  if (t < FALL.to || view.clock.leapt) return;
  king.shotIn -= dt;
  if (king.shotIn > 0) return;
  king.shotIn = open ? 0.22 : 0.35;
  // Only archers who are on their feet and above 1 in height shoot.
  const archers = view.people.heroes.filter(({ ranged, toppled, y }) => ranged && toppled === 0 && y > 1);
  // The choice changes five times a second and follows the clock, not chance. With no archers the
  // index finds nothing and the shot is skipped.
  const hero = archers[Math.floor(cubeHash(Math.floor(5 * t), 11) * archers.length)];
  if (!hero) return;
  const { x, y, z } = view.king.crownAt;
  const land = open ? () => view.fx.burst(x, z, 0xffd84a, 5, 3, 0.12, y) : undefined;
  // In the last phase they aim at the crown, before that at his body, 4.25 up.
  const [tx, ty, tz] = open ? [x, y, z] : [king.x, 4.25, king.z];
  projectile(view.fx, [hero.x, hero.y + 1, hero.z], [tx, ty, tz], hero.color, 0.14, 26, 0.6, { land });
}

function bear(view: CubeRealmView, king: SquareKing, t: number): void {
  const { group, torso, arms, legs, cape } = king;
  // The spin shrinks from 1.28 to 0 by the landing, so he touches down facing the right way.
  const spin = t > FALL.from && t < FALL.to ? 0.8 * (FALL.to - t) : 0;
  group.position.set(king.x, view.heightAt(king.x, king.z) + bearing.lift, king.z);
  // Negative because his face is measured from x towards z, while a positive turn about y goes the
  // other way in three.js.
  group.rotation.y = -king.face + spin;
  torso.rotation.z = bearing.lean;
  arms[0].rotation.z = bearing.arms - bearing.swing;
  arms[1].rotation.z = bearing.arms + bearing.swing;
  legs[0].rotation.z = bearing.legs;
  legs[1].rotation.z = -bearing.legs;
  cape.rotation.z = -0.1 - bearing.cape - 0.08 * bearing.arms + 0.04 * Math.sin(1.7 * view.time);
}

/** The round on show, as long as it belongs to this night. */
const nightRound = ({ run }: CubeRealmView): CubeRoundResult | null => (run?.cur?.night ? run.cur : null);

export function stepKing(
  view: CubeRealmView,
  dt: number,
  {
    seconds: t,
    share: fraction,
    king: bossNight,
    leapt: jump,
  }: Pick<PhaseMoment, 'seconds' | 'share' | 'king' | 'leapt'>,
): void {
  // Comes before the early returns, so gold already falling goes on when he is dead or hidden.
  stepGoldRain(view, dt);
  if (!bossNight || view.towers.length === 0) {
    hideKing(view);
    return;
  }
  const king = kingFigure(view);
  const round = nightRound(view);
  const health = kingHealth(view, round, fraction);
  showHealth(view, health);
  view.king.phase = health.down ? -1 : health.phase;
  if (health.down) {
    // He shatters only if he was still standing in the frame before and time did not leap;
    // otherwise he is simply absent.
    if (!king.gone && king.group.visible && !jump) shatter(view, king);
    king.gone = true;
    king.group.visible = false;
    if (view.king.crack) view.king.crack.visible = false;
    clearGuards(view);
    return;
  }
  // Undone when he has health again, as after going back in time, so that his fall can be shown
  // anew.
  king.gone = false;
  king.group.visible = true;
  Object.assign(bearing, { arms: 0, lean: 0, lift: 0, legs: 0, swing: 0, cape: 0 });
  showCrack(view, t);
  if (t < ARRIVED) arrive(view, king, t);
  else walkAndPound(view, king, t, dt, round, health);
  // Must follow the arrival or walk, which fill in the pose and his place.
  bear(view, king, t);
  const open = health.phase === 2;
  rage(view, king, t, dt, round, health.phase);
  stepCrown(view, king, open, health.hp / health.max, jump);
  shootKing(view, king, t, dt, open);
  stepGuards(view, king, t, dt, round);
}
