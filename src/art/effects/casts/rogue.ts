/*
 * Builds four timed cast effects: a step through shadow past a foe, a fan of daggers, a smoke bomb
 * and a flurry of cuts. An effect works out its places from the options, queues pictures and
 * sounds on the VFXSystem with delays in seconds from the cast, and returns the hits and duration,
 * plus an area or end position where it has one. The visibility tests hold back only pictures and
 * sounds, while hits are computed and the caster is moved without them. Drawing and result repeat
 * the same moments as plain numbers, so a changed timing must be changed in both.
 */
import { Vector3 } from 'three';
import { DECAL, SHAPE } from '../ids';
import { flatDir, type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable, ParticlePreset } from '../types';
import { DEBRIS, dustRing, impact, theme } from '../vocab';
import {
  above,
  along,
  anyAngle,
  around,
  facing,
  facingQuat,
  handPoint,
  onDisc,
  shakeIfAsked,
  shout,
  sideOf,
  tilted,
  toVec,
} from './kit';

/** Shadows, daggers and smoke: the rogues. */

const SHADOW = theme(0xc89aff, 0x6a1cff);
const STEEL = theme(0xf4ecff, 0xa884ff);
const POWDER = theme(0xfff0d8, 0xb89cff);
const CUTS = theme(0xd0f0ff, 0x2f96ff);
const CUT_COLORS = [0xffffff, 0x7fd0ff, 0xb79aff, 0x4aa8ff, 0xff9ad8] as const;

const GLOOM: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.5, 0.9],
  size: [0.5, 0.8],
  grow: 1.9,
  drag: 2.6,
  gravity: -0.8,
  spin: [-1.5, 1.5],
  color: 0x4a2a80,
  colorEnd: 0x140a24,
  alpha: 0.8,
  additive: 0,
};
/**
 * The life range matters to smokeFill, which stops adding puffs 2.4 seconds early because the
 * longest-lived puff lasts that long.
 */
const FOG: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [1.6, 2.4],
  size: [1.1, 1.7],
  grow: 1.9,
  drag: 1.9,
  gravity: -0.15,
  spin: [-0.5, 0.5],
  color: 0xc4bcd4,
  colorEnd: 0x6e6882,
  alpha: 0.85,
  additive: 0,
};
const FUSE_SPARKS: ParticlePreset = {
  shape: SHAPE.SPARK,
  life: [0.15, 0.35],
  size: [0.05, 0.08],
  grow: 0.3,
  drag: 2,
  gravity: 6,
  stretch: 0.04,
  color: 0xfff0b0,
  colorEnd: 0xff8a20,
};
const FUSE_SMOKE: ParticlePreset = {
  shape: SHAPE.SMOKE,
  life: [0.4, 0.7],
  size: [0.2, 0.32],
  grow: 2,
  drag: 2,
  gravity: -0.5,
  spin: [-1, 1],
  color: 0xd8d2e4,
  colorEnd: 0x8a849c,
  alpha: 0.6,
  additive: 0,
};
const GLIMMER: ParticlePreset = {
  shape: SHAPE.GLOW,
  life: [0.7, 1.2],
  size: [0.14, 0.24],
  grow: 0.3,
  drag: 1,
  gravity: -0.5,
  color: 0xe8d8ff,
  colorEnd: 0x8a5aff,
};

// Behind the foe in one step

function golgeAdimi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { target, behind = 1.4 } = options;
  const from = toVec(options.from);
  // The step follows this direction, so a positive behind puts the end point past the foe and not
  // in front of him.
  const dir = facing(options);
  const back = dir.clone().negate();
  const end = along(vfx, target, dir, behind);
  const chest = above(vfx, target, 0.85);
  // Called before the visibility test because it also moves the caster, which must happen even
  // when nothing is drawn.
  stepThroughShadow(vfx, options, from, end, dir);
  if (vfx.isVisibleSegment(from, end, 3)) {
    shadowWay(vfx, from, end);
    const normal = tilted(back, 0.9);
    // Both slashes share this arc, so the bright narrow blade lies on the dark wide one. They
    // start at 0.3 and the hit falls at 0.34, just after the swing begins.
    const arc = { normal, toward: back, arc: 2.6, delay: 0.3, duration: 0.24 };
    vfx.slash(chest, { ...arc, radius: 1.15, width: 0.55, color: 0x1b0d30, additive: 0 });
    vfx.slash(chest, { ...arc, radius: 1.2, width: 0.22, color: SHADOW.core, intensity: 1.4 });
    impact(vfx, chest, target, SHADOW, { size: 0.9, dir: back, delay: 0.34 });
    vfx.sound('savurma', target, 0.25);
    vfx.sound('hancerSaplanma', target, 0.34, { gain: 1.2 });
  }
  // The vector end is also read by the callback at 0.2 seconds, so changing endPosition in place
  // before then would move the spot where the caster appears.
  return { duration: 0.8, hits: [{ time: 0.34, position: chest }], endPosition: end };
}

/**
 * Hides the caster at 0.04, moves him while he is unseen and shows him again at 0.2, turned back
 * toward the foe. Without a caster object there is nothing to move and the rest of the effect
 * still plays.
 */
function stepThroughShadow(
  vfx: VFXSystem,
  { caster }: EffectNeeds<'from'>,
  from: Vector3,
  end: Vector3,
  dir: Vector3,
): void {
  if (!caster) return;
  vfx.ghost(caster, { color: 0x5a2bb0, opacity: 0.6, duration: 0.5 });
  // Two afterimages stand at one third and two thirds of the way, appearing at 0.09 and 0.14
  // seconds, between the vanishing and the arrival.
  for (const j of [1, 2]) {
    const position = from.clone().lerp(end, j / 3);
    const look = { color: 0x7a4cff, opacity: 0.35, additive: true, duration: 0.35, delay: 0.04 + 0.05 * j };
    vfx.ghost(caster, { ...look, position, quaternion: facingQuat(dir) });
  }
  vfx.after(0.04, () => {
    caster.visible = false;
  });
  // Position and rotation are set before visible, so he is not shown at the old place. The
  // direction is cloned because negate changes a vector in place.
  vfx.after(0.2, () => {
    caster.position.copy(end);
    caster.quaternion.copy(facingQuat(dir.clone().negate()));
    caster.visible = true;
  });
}

/**
 * Draws the departure at once and the arrival at 0.2, the moment stepThroughShadow shows the
 * caster again. The streaks between start at 0.03 and take 0.17, so they reach the end exactly
 * then.
 */
function shadowWay(vfx: VFXSystem, from: Point, end: Point): void {
  const heart = above(vfx, from, 0.8);
  const arrival = above(vfx, end, 0.8);
  vfx.decal(DECAL.VORTEX, from, { r0: 1.3, r1: 1.6, duration: 0.7, color: 0x7a3cff });
  vfx.burst(GLOOM, heart, vfx.n(14), { speed: [1, 3], radius: 0.4, up: 0.6 });
  vfx.burst(SHADOW.spark, heart, vfx.n(10), { speed: [3, 6], up: 1 });
  vfx.burst(SHADOW.glow, heart, 1, { sizeMul: 1.4 });
  // At three heights a wide dark band is laid under a thin bright one. The dark band has additive
  // 0, as adding a near-black colour to the scene would hardly show.
  for (const height of [0.35, 0.9, 1.45]) {
    const way = [above(vfx, from, height), above(vfx, end, height)] as const;
    const run = { delay: 0.03, duration: 0.17 };
    vfx.trail(...way, { ...run, length: 0.14, width: 0.75, color: 0x140a24, intensity: 0.9, additive: 0 });
    vfx.trail(...way, { ...run, length: 0.1, width: 0.25, color: SHADOW.core, intensity: 1.3 });
  }
  vfx.line(SHADOW.mote, heart, arrival, vfx.n(14), { t0: 0.03, t1: 0.2, radius: 0.5, speed: [0.3, 1] });
  vfx.decal(DECAL.VORTEX, end, { r0: 1, r1: 1.5, duration: 0.6, color: 0x7a3cff, delay: 0.2 });
  vfx.burst(GLOOM, arrival, vfx.n(10), { delay: 0.2, speed: [1, 2.5], radius: 0.3, up: 0.6 });
  vfx.burst(SHADOW.ring, arrival, 1, { delay: 0.2, sizeMul: 1.2 });
  vfx.burst(SHADOW.glow, arrival, 1, { delay: 0.2, sizeMul: 1.2 });
  vfx.sound('golgeGecis', from);
  vfx.sound('golgeBelirme', end, 0.2);
}

// Daggers in a fan, the middle one first

function hancerYelpazesi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, count = 9, spread = 1.25 } = options;
  const { unit } = vfx;
  const dir = facing(options);
  const hand = handPoint(vfx, from, dir, 1);
  // Measured in units, one past the target and at least 6, so daggers thrown at a near foe still
  // fly a fair way.
  const reach = Math.max(6, toVec(from).distanceTo(toVec(target)) / unit + 1);
  const seen = vfx.isVisible(from, reach * unit + 2);
  if (seen) {
    const arc = { toward: dir, radius: 1, arc: 2, width: 0.3, duration: 0.16 };
    vfx.slash(along(vfx, from, dir, 0.2, 1), { ...arc, color: STEEL.core });
    vfx.burst(STEEL.glow, hand, 1, { sizeMul: 0.8 });
    vfx.sound('savurma', from);
    for (const delay of [0, 0.025, 0.05]) vfx.sound('hancerFirlat', from, delay);
  }
  const trails = [{ width: 0.14, length: 0.07, color: STEEL.core, intensity: 1.1 }];
  const hits: EffectHit[] = [];
  for (let j = 0; j < count; j++) {
    // Spreads the daggers evenly about the facing direction, in radians. With 9 daggers and a
    // spread of 1.25, the first gets -0.625, the fifth 0 and the last 0.625. A single dagger goes
    // straight, which also avoids dividing by zero.
    const yaw = count > 1 ? (j / (count - 1) - 0.5) * spread : 0;
    const way = dir.clone().applyAxisAngle(UP, yaw);
    // Delay grows with the distance from the middle of the fan: of 9 daggers the fifth leaves at 0
    // and the outermost two at 0.056 seconds.
    const delay = Math.abs(j - (count - 1) / 2) * 0.014;
    // All daggers end at the same height above the target's ground, whatever the height of the
    // hand.
    const aim = along(vfx, hand, way, reach).setY(target.y + 0.75 * unit);
    // Flight time uses the same 24 units per second that is given to shoot below; change both
    // together or hits part from the daggers. A path of 6 units takes 0.25 seconds on top of the
    // delay.
    const time = delay + hand.distanceTo(aim) / (24 * unit);
    hits.push({ time, position: aim });
    // The hit is already recorded here, so an unseen fan still strikes.
    if (!seen) continue;
    const look = { scale: 1.1, pitchSpin: 22, emissive: 0.3, tint: STEEL.core, trails };
    vfx.shoot('dagger', hand, aim, { delay, speed: 24, arc: 0.15, ...look });
    impact(vfx, aim, null, STEEL, { size: 0.5, dir: way, delay: time });
    vfx.sound('hancerSaplanma', aim, time, { gain: 0.7 });
  }
  // The leading 0 keeps the duration at 0.3 when count is 0, since Math.max over nothing gives
  // minus infinity.
  return { duration: Math.max(0, ...hits.map(({ time }) => time)) + 0.3, hits };
}

// Smoke to vanish in

const BOMB_FLIGHT = 0.6;
/**
 * Shared by the thrown bomb and the fuse trail, which must follow the same curve.
 */
const BOMB_ARC = 2.8;

/**
 * Throws the bomb, bursts it after BOMB_FLIGHT and keeps the cloud standing for duration. The
 * radius comes in units; reach is the scaled form for the result and the visibility test, while
 * decals and bursts take the unscaled one.
 */
function dumanBombasi(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { from, target, radius = 3.5, duration = 4.5 } = options;
  const dir = facing(options);
  const reach = radius * vfx.unit;
  if (vfx.isVisibleSegment(from, target, reach + 2)) {
    const low = above(vfx, target, 0.15);
    smokeThrow(vfx, from, handPoint(vfx, from, dir, 1.1), low);
    smokeBurst(vfx, target, low, radius, duration);
    smokeFill(vfx, low, radius, duration);
  }
  const center = toVec(target);
  // With the default 4.5 the area opens at 0.6 and closes at 5.1, which is also the whole
  // duration.
  return {
    duration: BOMB_FLIGHT + duration,
    hits: [{ time: BOMB_FLIGHT, position: above(vfx, target, 0.15) }],
    area: { center, radius: reach, start: BOMB_FLIGHT, duration },
  };
}

function smokeThrow(vfx: VFXSystem, from: Point, hand: Point, low: Point): void {
  vfx.shoot('bomb', hand, low, { duration: BOMB_FLIGHT, arc: BOMB_ARC, scale: 1.6, pitchSpin: 9 });
  for (let i = 0; i < 15; i++) {
    // Samples the flight at 15 points from 0 to 1, both ends included, and delays each puff until
    // the bomb gets there. The eighth has u 0.5 and fires at 0.3 seconds.
    const u = i / 14;
    const fuse = above(vfx, vfx.pathPoint(hand, low, BOMB_ARC, u), 0.25);
    vfx.burst(FUSE_SPARKS, fuse, 3, { delay: BOMB_FLIGHT * u, speed: [1, 2.5], up: 1 });
    vfx.burst(FUSE_SMOKE, fuse, 1, { delay: BOMB_FLIGHT * u });
  }
  vfx.sound('savurma', from, 0, { gain: 0.8 });
  vfx.sound('fitil', from, 0.02);
}

function smokeBurst(vfx: VFXSystem, target: Point, low: Point, radius: number, duration: number): void {
  const delay = BOMB_FLIGHT;
  vfx.burst(POWDER.glow, low, 1, { delay, sizeMul: 3.2 });
  vfx.burst(POWDER.star, low, 3, { delay, speed: [1, 3], sizeMul: 1.5 });
  vfx.burst(POWDER.spark, low, vfx.n(18), { delay, speed: [4, 9], up: 2 });
  vfx.burst(FOG, low, vfx.n(22), { delay, flat: true, speed: [3, 8], radius: 0.4, up: 0.8 });
  vfx.burst(FOG, above(vfx, low, 0.8), vfx.n(10), { delay: delay + 0.05, speed: [1.5, 4], up: 1, sizeMul: 1.2 });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: radius + 1, duration: 0.5, color: 0xd8ccff, delay });
  // The ground shade outlasts the area by 0.8 seconds, so the floor does not clear before the last
  // smoke.
  const shade = { r0: 0.9 * radius, r1: 1.1 * radius, duration: duration + 0.8, color: 0x2a2633, alpha: 0.35 };
  vfx.decal(DECAL.SOFT, target, { ...shade, delay });
  vfx.sound('dumanPuf', target, delay);
}

/** Puff after puff for as long as the smoke must stand. */
function smokeFill(vfx: VFXSystem, low: Point, radius: number, duration: number): void {
  const puffs = vfx.n(30);
  // Puffs start between 1 and 1 + span. For a duration of 4.5 the span is 2.1, so the last starts
  // near 3.0 and fades by about 5.4, close to the area's end at 5.1. The floor of 0.5 keeps the
  // span positive for short smokes.
  const span = Math.max(0.5, duration - 2.4);
  for (let j = 0; j < puffs; j++) {
    // Here the radius is multiplied by the unit, unlike the burst radius below, which stays in
    // plain units.
    const at = onDisc(vfx, low, 0.8 * radius * vfx.unit, randomIn(0, 0.6));
    vfx.burst(FOG, at, 1, { delay: 1 + (j / puffs) * span, speed: [0.2, 0.6], up: 0.3 });
  }
  const late = { delay: 0.9, jitter: Math.max(0.5, duration - 1), radius: 0.8 * radius };
  vfx.burst(GLIMMER, above(vfx, low, 1), vfx.n(12), late);
}

// A thousand cuts

const FIRST_CUT = 0.16;
const CUT_GHOST = { color: 0x9fd8ff, opacity: 0.4, additive: true, duration: 0.3 } as const;

/**
 * Scatters count cuts over span seconds around the chest, then lands one closing cut. The caster
 * dashes to a point 1.3 units before the foe and is back there shortly before the end.
 */
function binKesik(vfx: VFXSystem, options: EffectNeeds<'from' | 'target'>): EffectResult {
  const { target, count = 24, span = 1.35 } = options;
  const from = toVec(options.from);
  const dir = facing(options);
  const chest = above(vfx, target, 0.9);
  const end = along(vfx, target, dir, -1.3);
  // With the default span this is 1.63 seconds; the dance, the rune, the shout and the closing cut
  // are all timed from it.
  const last = FIRST_CUT + span + 0.12;
  const seen = vfx.isVisibleSegment(from, target, 4);
  cutterEverywhere(vfx, options, { from, end, dir, span, last });
  const hits: EffectHit[] = [];
  for (let j = 0; j < count; j++) {
    // Twenty-four cuts in 1.35 seconds lie about 0.056 apart, and the random 0.03 is small enough
    // that they keep their order. Many more cuts in the same span could overtake one another.
    const delay = FIRST_CUT + (j / count) * span + randomIn(0, 0.03);
    const duration = randomIn(0.14, 0.2);
    const at = along(vfx, chest, new Vector3().randomDirection(), 0.3);
    // The blow counts 35 percent into the swing; oneCut repeats this share for its sparks and
    // sound.
    hits.push({ time: delay + 0.35 * duration, position: at });
    if (seen) oneCut(vfx, target, at, { nth: j, delay, duration });
  }
  if (seen) {
    cutDash(vfx, from, end);
    vfx.decal(DECAL.RUNE, target, { r0: 1.6, r1: 1.8, duration: last, color: CUTS.edge, alpha: 0.6, spin: -4 });
    // The clamp matters for a very short span: below 0.07 the shout would otherwise get a negative
    // delay.
    shout(vfx, options, 'hiya', target, Math.max(0, last - 0.35), 0.8);
    lastCut(vfx, target, chest, dir, last);
  }
  shakeIfAsked(vfx, options, last, 0.4, 0.3);
  // Only this hit carries final, which sets the closing blow apart from the small ones. It stands
  // even if count is 0.
  hits.push({ time: last + 0.05, position: chest, final: true });
  return { duration: last + 0.6, hits, endPosition: end };
}

interface Dance {
  readonly from: Vector3;
  readonly end: Vector3;
  readonly dir: Vector3;
  /** Seconds that the cuts take, and when the last of them falls. */
  readonly span: number;
  readonly last: number;
}

/** The caster is seen here and there around his foe, and in the end before him. */
function cutterEverywhere(vfx: VFXSystem, { caster, target }: EffectNeeds<'target'>, dance: Dance): void {
  const { from, end, dir, span, last } = dance;
  if (!caster) return;
  const middle = toVec(target);
  vfx.ghost(caster, { ...CUT_GHOST, opacity: 0.45, duration: 0.35 });
  // Squaring p makes the dash start slowly and end fast. It is over at 0.12, before the first cut
  // at 0.16. The from vector must stay fixed meanwhile, as reading the moving position would bend
  // the path.
  vfx.tween(0.12, (p) => caster.position.lerpVectors(from, end, p * p));
  for (let j = 0; j < 6; j++) {
    vfx.after(FIRST_CUT + (j * span) / 6, () => {
      // The afterimage is made before the move, so it stays at the place he leaves.
      vfx.ghost(caster, CUT_GHOST);
      caster.position.copy(around(vfx, middle, anyAngle(), 1.4 * vfx.unit));
      // Reads the position set just above, so the order of these two lines decides that he faces
      // the foe.
      caster.quaternion.copy(facingQuat(flatDir(caster.position, middle)));
    });
  }
  // Falls 0.04 seconds after span has run out, hence after the sixth hop at five sixths of it, so
  // no hop can carry him off again.
  vfx.after(last - 0.08, () => {
    vfx.ghost(caster, CUT_GHOST);
    caster.position.copy(end);
    caster.quaternion.copy(facingQuat(dir));
  });
}

interface Cut {
  readonly nth: number;
  readonly delay: number;
  readonly duration: number;
}

function oneCut(vfx: VFXSystem, target: Point, at: Vector3, { nth, delay, duration }: Cut): void {
  // Adding 1.1 upward to a unit vector leaves at least 0.1 of height, even for one pointing
  // straight down. The sum is therefore never zero when normalized, and the swings lean toward the
  // horizontal.
  const normal = new Vector3().randomDirection().addScaledVector(UP, 1.1).normalize();
  const blade = { radius: randomIn(1.1, 1.8), arc: randomIn(2.4, 3.6), width: randomIn(0.3, 0.5), growth: 0.3 };
  vfx.slash(at, { normal, ...blade, delay, duration, color: CUT_COLORS[nth % CUT_COLORS.length], intensity: 1.5 });
  const hit = delay + 0.35 * duration;
  vfx.burst(CUTS.spark, at, vfx.n(5), { delay: hit, speed: [3, 8] });
  vfx.burst(CUTS.glow, at, 1, { delay: delay + 0.3 * duration, sizeMul: 0.45 });
  vfx.sound('savurma', target, delay, { gain: 0.7 });
  if (nth % 2 === 0) vfx.sound('kilicVurus', target, hit, { gain: 0.6 });
  // Only cuts 0, 3, 6 and so on go on to draw a straight streak through the point; of 24 cuts, 8
  // do. The blade sound above plays on the even ones.
  if (nth % 3) return;
  const chord = new Vector3().randomDirection();
  const streak = { duration: 0.07, length: 0.07, width: 0.08, intensity: 1.6 };
  vfx.trail(along(vfx, at, chord, -1.8), along(vfx, at, chord, 1.8), { ...streak, delay });
}

function cutDash(vfx: VFXSystem, from: Point, end: Point): void {
  const dash = { duration: 0.12, length: 0.1, width: 0.5, color: CUTS.edge, intensity: 1.2 };
  vfx.trail(above(vfx, from, 0.9), above(vfx, end, 0.9), dash);
  dustRing(vfx, end, { size: 0.6 });
  vfx.sound('atilma', from);
}

/**
 * Crosses two wide slashes tilted opposite ways, the second 0.04 later, and adds a nearly full
 * ring at 0.06. The side vector is cloned before negating because the first slash was given the
 * original.
 */
function lastCut(vfx: VFXSystem, target: Point, chest: Point, dir: Vector3, delay: number): void {
  const side = sideOf(dir);
  const cross = { radius: 2.2, arc: 2.7, width: 0.7, duration: 0.3, intensity: 1.6 };
  vfx.slash(chest, { ...cross, normal: tilted(dir, 0.75), toward: side, delay });
  const other = { normal: tilted(dir, -0.75), toward: side.clone().negate(), delay: delay + 0.04 };
  vfx.slash(chest, { ...cross, ...other, color: CUTS.core });
  const round = { radius: 2.6, arc: 1.9 * Math.PI, width: 0.5, duration: 0.36, color: CUTS.edge, intensity: 1.2 };
  vfx.slash(above(vfx, target, 0.5), { ...round, delay: delay + 0.06 });
  vfx.burst(CUTS.glow, chest, 1, { delay, sizeMul: 3 });
  vfx.burst(CUTS.spark, chest, vfx.n(30), { delay, speed: [5, 12], up: 2 });
  vfx.burst(CUTS.star, chest, vfx.n(5), { delay, speed: [1, 3], sizeMul: 1.3 });
  vfx.burst(DEBRIS, target, vfx.n(8), { delay, dir: UP, spread: 1, speed: [4, 7] });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.5, r1: 5, duration: 0.5, color: CUTS.edge, alpha: 0.8, delay });
  dustRing(vfx, target, { size: 1.3, delay });
  vfx.sound('kesikFinal', target, delay - 0.1);
  vfx.sound('sokDalgasi', target, delay + 0.05, { gain: 0.8 });
}

/**
 * The keys are the function names themselves, so renaming a function also renames its entry in the
 * table.
 */
export const ROGUE: EffectTable = { golgeAdimi, hancerYelpazesi, dumanBombasi, binKesik };
