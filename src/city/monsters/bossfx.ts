/*
 * Shows the blows of bosses and passes them on to the heroes they strike. Bosses that move by
 * themselves strike through a timer, and those that play clips report each impact, which is turned
 * into one record and drawn by its kind. World bosses have a third path in two steps: a cast that
 * marks the ground, then a blast that knocks heroes back and draws the landing. Blows out of sight
 * skip the effects but still reach the heroes. The casts share one effects director, kept on the
 * view.
 */
import { Vector3 } from 'three';
import { breath, gather, impact, nova, rain, type StrikePoint, spikes } from '../../art/combat/attacks';
import { crack, crescent, flash, ring, shock, swing } from '../../art/combat/blows';
import { fireBreath, meteorBlast, meteors, mouthFire, rearDust, spit } from '../../art/combat/firebosses';
import { MonsterEffects } from '../../art/combat/monster';
import { fireball, projectile } from '../../art/combat/shots';
import { FX_ELEMENT_COLORS, type FxElement, WB_ELEMENT } from '../../art/combat/tables';
import { warnCone, warn as warnFx, warnLine } from '../../art/combat/warnings';
import type { ClipImpact } from '../../art/figures/clipplayer';
import type { Point3 } from '../../art/models/kit';
import { WHITE } from '../../core/color';
import { clamp } from '../../core/math';
import { type BossCast, WB_CASTS } from '../../core/tables/worldboss';
import type { EventOf } from '../../core/types/events';
import { inCastShape } from '../../game/defence/worldbosstick';
import type { CityView } from '../city';
import { hitHero, slamKnock } from '../heroes/heroknock';
import type { MonsterFigure } from '../types';

/** What a boss's blows look like: where they land, and the great casts of world bosses. */

const NEAR = 120;
const BLAST_NEAR = 140;
/** As far as a world boss's casts reach. */
const CAST_REACH = 20;
/**
 * Height at which missiles aim and wounds burst, above ground level.
 */
const CHEST = 1.1;
const DUST = 0x9a8a70;
const BLOOD = 0xff5050;
/** The effects of a cast run on for so long after it. */
const EFFECTS_LAST = 8;
/** The slowest game rate to which casts are stretched. */
const MIN_RATE = 0.25;
const FREEZE = 0.07;

// Strikes of bosses that move by themselves

function procLands(view: CityView, figure: MonsterFigure, x: number, z: number, heavy: boolean, skill: boolean): void {
  const { pb, mesh } = figure;
  // The timer may fire after the boss has lost its model or left the scene; then the blow is
  // dropped altogether, with no hit on the hero.
  if (!pb || figure.ph0 !== undefined || !mesh.parent) return;
  const { fx, fxLow } = view;
  const seen = view.inView(x, 1, z, 6) || view.inView(figure.x, 3, figure.z, 6);
  if (seen) {
    // The difference in z is negated because a positive turn about the y axis leads from +x
    // towards -z. A target straight towards -z gives a quarter turn.
    const angle = Math.atan2(figure.z - z, x - figure.x);
    const [light, dark] = pb.skillFx;
    // The two kinds are told apart by their first effect colour alone, so recolouring a boss can
    // change how its blows look and sound.
    const lich = pb.skillFx[0] !== REAPER_LIGHT;
    if (lich && !heavy) {
      // The hit waits until the missile lands, so this branch returns before the common `hitHero`
      // below; otherwise the hero would be struck twice.
      projectile(fx, [figure.x, 4.2, figure.z], [x, CHEST, z], light, 0.3, 18, 0.4, {
        land: () => {
          fx.burst(x, z, dark, 10, 4, 0.2, 1);
          hitHero(view, figure, x, z, false, true);
        },
      });
      view.onSfx('skill', [x, z]);
      return;
    }
    if (!lich) swing(fx, x, z, angle, 2.6);
    fx.burst(x, z, dark, heavy ? 18 : 8, heavy ? 5 : 3, 0.22, 1);
    if (skill) {
      ring(fx, figure.x, figure.z, light, 6, 0.9);
      fx.burst(figure.x, figure.z, dark, 24, 6, 0.25, 2);
    } else if (heavy) {
      ring(fx, x, z, light, 2.6, 0.5);
      if (!fxLow) fx.dust(x, z, 1.2);
    }
    // A lich's light blow has returned already, so one that gets here without a skill is heavy.
    view.onSfx(skill ? 'skill' : lich ? 'slam' : heavy ? 'reap' : 'whoosh', [x, z]);
    if (heavy && view.cam.dist < NEAR) view.rock(skill ? 0.45 : 0.3);
  }
  hitHero(view, figure, x, z, heavy, seen);
}
const REAPER_LIGHT = 0x60ff90;

export function procStrike(
  view: CityView,
  figure: MonsterFigure,
  x: number,
  z: number,
  heavy: boolean | undefined,
): void {
  const { pb } = figure;
  if (!pb) return;
  // Read before `strike` is called, so that it tells whether an earlier move was still running.
  const busy = pb.busy;
  const skill = pb.strike(heavy);
  const { blow } = pb;
  // With no new swing to wait for, the hit is passed on at once, as a light and unseen one.
  if (busy || !blow) {
    hitHero(view, figure, x, z, false, false);
    return;
  }
  // `blow.at` is in seconds: 0.4 waits 400 ms, and a negative time counts as 0. The weight comes
  // from the blow that was chosen, not from the argument, which may be undefined.
  setTimeout(() => procLands(view, figure, x, z, blow.heavy, skill), 1000 * Math.max(0, blow.at));
}

// Blows of bosses that play clips

/** One blow as it lands: from where, on whom, how hard. */
interface Blow {
  readonly figure: MonsterFigure;
  readonly at: Vector3;
  readonly tx: number;
  readonly tz: number;
  readonly heavy: boolean;
  /** Colour, size of the effect, and its reach in the world. */
  readonly color: number;
  readonly size: number;
  readonly d: number;
  /** Direction from the boss to whom it strikes. */
  readonly angle: number;
}

/**
 * The common end of a seen blow. Direct blows reach it from `bossImpact`; thrown ones call it when
 * they land.
 */
function strikes(view: CityView, { figure, tx, tz, heavy }: Blow): void {
  wbHitFx(view, figure, tx, tz, heavy);
  hitHero(view, figure, tx, tz, heavy, true);
}

const shakeNear = (view: CityView, amount: number): void => {
  if (view.cam.dist < NEAR) view.rock(amount);
};

/**
 * Centred on the point of impact, not on the target: a foot or fist hits the ground there, and
 * `reach` scales crack, dust and ring together.
 */
function pound(view: CityView, { at, color, heavy }: Blow, reach: number): void {
  const { fx, fxLow } = view;
  crack(fx, at.x, at.z, reach);
  fx.dust(at.x, at.z, reach, DUST, fxLow ? 8 : 22);
  ring(fx, at.x, at.z, color, 2.2 * reach, 0.55);
  if (!fxLow) fx.burst(at.x, at.z, color, 12, 4, 0.2, 0.3);
  view.onSfx('slam', [at.x, at.z]);
  shakeNear(view, heavy ? 0.5 : 0.22);
}

function tear(view: CityView, { tx, tz, color, heavy, d, angle }: Blow, bite: boolean): void {
  // A claw's arc is turned by 0.6 radians to slash across the line of attack, while a bite goes
  // straight along it.
  swing(view.fx, tx, tz, bite ? angle : angle + 0.6, 1.2 + 0.6 * d, bite ? WHITE : color);
  view.fx.burst(tx, tz, bite ? BLOOD : color, heavy ? 12 : 6, 3, 0.14, CHEST);
  view.onSfx(bite ? 'bite' : 'whoosh', [tx, tz]);
  if (heavy) shakeNear(view, 0.3);
}

/**
 * The arc is drawn around the boss itself and grows with `d`, but the dust rises where the limb
 * passes.
 */
function sweep(view: CityView, { figure, at, color, heavy, d, angle }: Blow): void {
  swing(view.fx, figure.x, figure.z, angle, 1.5 + 1.6 * d, color);
  view.fx.dust(at.x, at.z, 0.6 * d, DUST, view.fxLow ? 5 : 12);
  view.onSfx('whoosh', [at.x, at.z]);
  if (heavy) shakeNear(view, 0.3);
}

function hurlArc(view: CityView, blow: Blow): void {
  const { figure, at, tx, tz, color, heavy, size } = blow;
  const { fx, fxLow } = view;
  crescent(fx, [at.x, at.y, at.z], [tx, CHEST, tz], color, 0.45 * size + 0.25, heavy ? 12 : 16, () => {
    fx.burst(tx, tz, color, heavy ? 18 : 9, heavy ? 4.5 : 2.5, 0.16, 1);
    if (heavy) ring(fx, tx, tz, color, 2.4, 0.5);
    // The hero is struck on landing, so `bossImpact` must not strike for this kind as well.
    strikes(view, blow);
  });
  view.onSfx(heavy ? 'reap' : 'whoosh', [at.x, at.z]);
  if (!heavy || fxLow || !figure.clip) return;
  const hand = figure.clip.point('kolL', [0.66, 2.2, -0.56], new Vector3());
  fx.sparkle(hand.x, hand.z, color, 14, 0.4, hand.y);
}

function hurlFire(view: CityView, blow: Blow): void {
  const { at, tx, tz, color, heavy, d } = blow;
  const { fx, fxLow } = view;
  fireball(fx, [at.x, at.y, at.z], [tx, CHEST, tz], color, 0.2 + 0.14 * d, heavy ? 12 : 15, 0.7, () => {
    fx.burst(tx, tz, color, heavy ? 18 : 9, 4, 0.18, 1);
    if (heavy) {
      ring(fx, tx, tz, color, 2.4 + 0.6 * d, 0.5);
      if (!fxLow) crack(fx, tx, tz, 0.8 + 0.3 * d);
      shakeNear(view, 0.35);
    }
    view.onSfx(heavy ? 'slam' : 'skill', [tx, tz]);
    strikes(view, blow);
  });
  view.onSfx(heavy ? 'breath' : 'skill', [at.x, at.z]);
  flash(fx, at.x, at.y, at.z, color, 0.25 + 0.15 * d);
  if (heavy && !fxLow) fx.sparkle(at.x, at.z, color, 16, 0.5, at.y);
}

function breathe(view: CityView, { at, tx, tz, color, heavy, d }: Blow): void {
  const { fx, fxLow } = view;
  // The numbers are copied out because the later fireballs start up to 210 ms from now, when the
  // vector may hold another place.
  const { x, y, z } = at;
  for (let i = 0; i < (fxLow ? 2 : 4); i++) {
    setTimeout(() => {
      // A random shift between -0.6 and 0.6, added to x and taken from z, scatters the shots along
      // one diagonal.
      const j = 1.2 * Math.random() - 0.6;
      fireball(fx, [x, y, z], [tx + j, 1, tz - j], color, 0.18 + 0.05 * d, 20, 0.2);
    }, 70 * i);
  }
  const bursts = fxLow ? 4 : 8;
  for (let i = 1; i <= bursts; i++) {
    const n = i / bursts;
    // Height runs evenly from the mouth to the chest: from 3.1, the burst halfway is at 2.1.
    // Counting from 1 leaves out the mouth and puts the last burst on the target.
    const height = y + (CHEST - y) * n;
    fx.burst(x + (tx - x) * n, z + (tz - z) * n, color, fxLow ? 3 : 6, 1.5 + 2 * n, 0.18 + 0.12 * n, height);
  }
  view.onSfx('breath', [x, z]);
  shakeNear(view, heavy ? 0.4 : 0.2);
}

/** A clip's blow lands. */
export function bossImpact(view: CityView, figure: MonsterFigure, { fx: look, at, heavy }: ClipImpact): void {
  const { clip, sc = 1 } = figure;
  if (!clip) return;
  const { tx, tz } = clip;
  // Out of sight means that neither the target nor the point of impact shows; the margin grows
  // with the boss's size. The hero still gets the hit, marked as unseen.
  if (!view.inView(tx, 1, tz, 6) && !view.inView(at.x, at.y, at.z, 6 + sc)) {
    hitHero(view, figure, tx, tz, heavy, false);
    return;
  }
  if (heavy && !view.fxLow) clip.stop = FREEZE;
  const size = look?.size ?? 1;
  // Large bodies get larger effects, but small ones don't shrink below a floor: at size 1, a scale
  // of 3 gives 1.5, while a scale of 1 gives 0.6 instead of 0.5.
  const d = size * Math.max(0.6, 0.5 * sc);
  const angle = Math.atan2(figure.z - tz, tx - figure.x);
  const blow: Blow = { figure, at, tx, tz, heavy, color: look?.color ?? WHITE, size, d, angle };
  // Kinds that throw something return, as their hit comes later. The others break and strike at
  // the end, and so does a blow with no look or an unlisted one.
  switch (look?.k) {
    case 'arc':
      hurlArc(view, blow);
      return;
    case 'cast':
      hurlFire(view, blow);
      return;
    case 'slam':
      pound(view, blow, d);
      break;
    case 'stomp':
      pound(view, blow, 0.75 * d);
      break;
    case 'bite':
    case 'claw':
      tear(view, blow, look.k === 'bite');
      break;
    case 'tail':
    case 'sweep':
      sweep(view, blow);
      break;
    case 'breath':
      breathe(view, blow);
      break;
    default:
      if (heavy) shakeNear(view, 0.3);
  }
  strikes(view, blow);
}

// World bosses

/** The effects of the casts, kept for a while after each. */
export function wbFx(view: CityView): MonsterEffects {
  const { beasts } = view;
  if (!beasts.bfx) {
    beasts.bfx = new MonsterEffects(view.scene, view.camera, view.fx);
    beasts.bfx.setQuality(view.q, view.fxLow);
  }
  // Looked at before the timer is refilled, so casts that follow while it still runs don't warm
  // the effects again.
  if (beasts.bfxT <= 0) beasts.bfx.warm();
  beasts.bfxT = EFFECTS_LAST;
  return beasts.bfx;
}

/** A world boss's blow leaves a trace of its element. */
function wbHitFx(view: CityView, { wb }: MonsterFigure, x: number, z: number, heavy: boolean): void {
  if (wb) impact(wbFx(view), wb, { x, z, radius: heavy ? 2.4 : 1.2, scale: heavy ? 1 : 0.5 });
}

const BITES: readonly string[] = ['bite', 'breath', 'cast'];

/** Where a rigged boss's mouth is now. */
function wbMouthNow(figure: MonsterFigure | undefined): Point3 | null {
  // The mouth is found through the boss's own blows: the first of light and heavy that comes from
  // a mouth names the bone and the offset. Without a clip or such a blow the answer is null, and
  // callers fall back to an estimate.
  const atk = figure?.clip?.m.atk;
  const look = [atk?.light.fx, atk?.heavy.fx].find((fx) => fx && BITES.includes(fx.k));
  if (!figure?.clip || !look) return null;
  const { x, y, z } = figure.clip.point(look.bone, look.p, new Vector3());
  return [x, y, z];
}

/** Where a boss's mouth is when it faces a direction. */
function wbMouth(figure: MonsterFigure | undefined, x: number, z: number, ux: number, uz: number): Point3 {
  // A missing figure counts as size 3 standing on the ground, which puts the mouth 2.7 ahead and
  // 5.1 up.
  const size = figure?.sc ?? 3;
  return [x + 0.9 * size * ux, (figure?.by ?? 0) + 1.7 * size, z + 0.9 * size * uz];
}

interface Cast {
  readonly def: BossCast;
  readonly figure: MonsterFigure | undefined;
  readonly element: FxElement;
  readonly x: number;
  readonly z: number;
  readonly ax: number;
  readonly az: number;
  readonly angle: number;
  readonly ux: number;
  readonly uz: number;
  readonly points: readonly (readonly [x: number, z: number])[];
}

/**
 * Both events carry the same fields, so a blast is worked out from its own event and needs nothing
 * kept from the cast.
 */
type CastEvent = EventOf<'wbCast' | 'wbBlast'>;

function castOf(view: CityView, event: CastEvent): Cast | null {
  const { type, id, i: place, x, z, ax, az, p: flat = [] } = event;
  const def = WB_CASTS[type]?.[place];
  if (!def) return null;
  // The sign of z is turned here and turned back in `uz`: an aim straight towards -z gives a
  // quarter turn, and `ux`, `uz` come out as 0 and -1. An aim on the boss's own spot yields +x.
  const angle = Math.atan2(-(az - z), ax - x);
  const points: [number, number][] = [];
  // Points come as a flat list of pairs: 1, 2, 3, 4 gives (1, 2) and (3, 4). An odd number at the
  // end is dropped.
  for (let i = 0; i + 1 < flat.length; i += 2) points.push([flat[i] ?? 0, flat[i + 1] ?? 0]);
  const figure = view.beasts.mons.get(id);
  const element = WB_ELEMENT[type] ?? 'earth';
  return { def, figure, element, x, z, ax, az, angle, ux: Math.cos(angle), uz: -Math.sin(angle), points };
}

function windUp({ def, figure }: Cast): void {
  const atk = figure?.clip?.m.atk;
  if (!figure?.clip || !atk) return;
  if (atk.roar) figure.clip.play(atk.roar);
  // The figure gets the plain wind-up time, not the stretched one that the ground marks use.
  figure.cw = { left: def.wind, go: def.k === 'meteor' };
}

/** Marks the ground, and gives what takes the marks back. */
function warn({ fx }: CityView, cast: Cast, color: number, seconds: number, points: readonly StrikePoint[]) {
  const { def, x, z, angle, ux, uz } = cast;
  const look = { dur: seconds, tone: color };
  if (def.k === 'quake') return warnFx(fx, x, z, def.r, seconds, color);
  // The default angle here, and the default width of a line below, must match those in `blastCone`
  // and `blastLine`, or the marks would differ from the blast.
  if (def.k === 'cone') return warnCone(fx, cast, { yaw: angle, len: def.r, half: def.half ?? 0.6, ...look });
  if (def.k === 'line') {
    return warnLine(fx, cast, { x: x + def.r * ux, z: z + def.r * uz }, { width: def.w ?? 3, ...look });
  }
  // What is left is a meteor cast: one mark per point, each with its own time, and a single
  // function that takes them all back.
  const marks = points.map((point) => warnFx(fx, point.x, point.z, def.r, point.t, color));
  return (): void => {
    for (const takeBack of marks) takeBack();
  };
}

/** A fire boss rears up, spits flames, and throws its rocks into the sky. */
function wbRoarFx(
  view: CityView,
  figure: MonsterFigure | undefined,
  director: MonsterEffects,
  x: number,
  z: number,
  size: number,
  rocks: number,
  wind: number,
): void {
  const t = 1.9 / Math.max(MIN_RATE, view.gRate);
  // Asked anew for each flame and rock, because the roaring clip moves the head between them.
  const mouth = (): Point3 => wbMouthNow(figure) ?? [x, (figure?.by ?? 0) + 3 * size, z];
  if (figure?.clip?.m.atk?.roar) {
    director.later(0.3 * t, () => rearDust(director, x, z, size));
    for (let k = 0; k < 4; k++) director.later(t * (0.32 + 0.12 * k), () => mouthFire(director, mouth(), 1.2));
  }
  for (let k = 0; k < rocks; k++) {
    // Rocks leave between 28% and 52% of the wind-up. With a single rock the divisor stays 1,
    // which avoids dividing zero by zero.
    const at = wind * (0.28 + (0.24 * k) / Math.max(1, rocks - 1));
    director.later(at, () => spit(director, mouth(), Math.min(0.5, 0.18 * wind)));
  }
}

/** Who stands far from the boss sees the ground before him marked, too. */
const isCastSeen = (view: CityView, { x, z }: CastEvent): boolean =>
  !view.shows.lair && view.inView(x, 1, z, CAST_REACH);

/** A world boss winds up: the ground shows where the blow will land. */
export function wbCastFx(view: CityView, event: CastEvent): void {
  const cast = castOf(view, event);
  if (!cast) return;
  // Comes before the check of sight, so the boss roars even when the effects on the ground are
  // skipped.
  windUp(cast);
  if (!isCastSeen(view, event)) return;
  const { def, figure, element, x, z, ux, uz } = cast;
  const [, main] = FX_ELEMENT_COLORS[element];
  // A slowed game stretches the wind-up: 2 seconds at half rate become 4. The floor on the rate
  // keeps it to at most four times the plain length.
  const seconds = def.wind / Math.max(MIN_RATE, view.gRate);
  const points = cast.points.map(([px, pz], i): StrikePoint => ({ x: px, z: pz, t: seconds + 0.05 * i }));
  const unwarn = warn(view, cast, main, seconds, points);
  // Kept on the figure so that the marks can be taken back later; a cast without a figure leaves
  // its marks to their own duration.
  if (figure) figure.unwarn = unwarn;
  const director = wbFx(view);
  const mouth = wbMouth(figure, x, z, ux, uz);
  const size = figure?.sc ?? 3;
  const meteor = def.k === 'meteor';
  const radius = def.k === 'quake' ? 0.6 * def.r : 1.2 * size;
  gather(director, element, { mouth, x, z, radius, seconds });
  const rich = element === 'fire' && director.rich;
  if (rich) wbRoarFx(view, figure, director, x, z, size, meteor ? points.length : 0, seconds);
  // `meteors` does its work inside this condition, and is tried for a rich fire cast alone. If it
  // declines, or the cast isn't one of those, the plain rain falls instead.
  if (meteor && !(rich && meteors(director, points, clamp(0.4 * seconds, 0.3, 0.9)))) {
    rain(director, element, points, def.r);
  }
  view.fx.text(x, mouth[1] + 3, z, `${def.name}!`, 'crit', 1.6, 1.3);
  view.onSfx(meteor ? 'summon' : 'roar', [x, z]);
}

function knockBack(view: CityView, { def, x, z, ax, az, points }: Cast): void {
  // A push of 2.5 gives 1.2; from 5.5 on the strength stays at 1.8.
  const strength = Math.min(1.8, 0.7 + def.push / 5);
  for (const hero of view.people.heroes.values()) {
    const hold = hero.slamHold;
    // A hold counts only in the very simulation moment in which it was set; others are left as
    // they are.
    if (!hold || hold.st !== view.simT) continue;
    // Tested against the place stored in the hold, not where the hero's figure stands now.
    const hit =
      def.k === 'meteor'
        ? points.some(([px, pz]) => Math.hypot(px - hold.x, pz - hold.z) <= def.r + 0.05)
        : inCastShape(def, x, z, ax, az, hold.x, hold.z);
    if (hit && !view.mechs?.riding(hero.id)) slamKnock(hero, strength);
    else hero.slamHold = undefined;
  }
}

/**
 * Like the other blasts, answers how hard the camera should shake; `wbBlastFx` applies it if the
 * camera is near.
 */
function blastQuake(view: CityView, { def, element, x, z }: Cast, director: MonsterEffects): number {
  const [light, main, dark] = FX_ELEMENT_COLORS[element];
  nova(director, element, { x, z, radius: def.r });
  shock(view.fx, x, z, 0.7 * def.r, light, dark);
  crack(view.fx, x, z, 0.45 * def.r);
  if (element === 'frost') {
    const n = view.fxLow ? 8 : 14;
    const points = Array.from({ length: n }, (_, k): StrikePoint => {
      const a = (2 * Math.PI * k) / n + 0.3 * Math.random();
      // Between 45% and 90% of the radius, so the spikes stay inside the marked circle.
      const r = def.r * (0.45 + 0.45 * Math.random());
      return { x: x + r * Math.cos(a), z: z + r * Math.sin(a), t: 0.02 * k };
    });
    spikes(director, element, points, 2.4);
  } else ring(view.fx, x, z, main, def.r, 0.6);
  view.onSfx('slam', [x, z]);
  return 0.6;
}

function blastCone(
  view: CityView,
  { def, figure, element, x, z, angle, ux, uz }: Cast,
  director: MonsterEffects,
): number {
  const fire = element === 'fire';
  const half = def.half ?? 0.6;
  // Fire leaves the mouth as the clip poses it now; other elements, or a boss whose mouth can't be
  // found, use the estimate.
  const mouth = (fire && wbMouthNow(figure)) || wbMouth(figure, x, z, ux, uz);
  const rich = fire && fireBreath(director, mouth, { x, z, angle, reach: def.r, half }, 0.75);
  if (!rich) breath(director, element, { mouth, angle, reach: def.r, half, seconds: 0.75 });
  view.onSfx(fire ? 'mechFlame' : 'breath', [x, z]);
  return rich ? 0.55 : 0.45;
}

/** Where the ice of a lance of reach `r` breaks out of the ground, as distances from the boss. */
function lanceSteps(size: number, r: number): number[] {
  const steps: number[] = [];
  // For size 3 and reach 10 the steps are 1.8, 3.3, 4.8, 6.3, 7.8 and 9.3. A reach shorter than
  // the first step gives none.
  for (let d = 0.6 * size; d <= r; d += 1.5) steps.push(d);
  return steps;
}

function blastLine(
  view: CityView,
  { def, figure, element, x, z, angle, ux, uz }: Cast,
  director: MonsterEffects,
): number {
  if (element === 'frost') {
    const points = lanceSteps(figure?.sc ?? 3, def.r).map((d, k) => ({ x: x + d * ux, z: z + d * uz, t: 0.025 * k }));
    spikes(director, element, points, 2.8);
  } else {
    const mouth = wbMouth(figure, x, z, ux, uz);
    breath(director, element, { mouth, angle, reach: def.r, half: 0.08, seconds: 0.55 });
    impact(director, element, { x: x + def.r * ux, z: z + def.r * uz, radius: 0.8 * (def.w ?? 3) });
  }
  view.onSfx('slam', [x, z]);
  return 0.45;
}

function blastMeteors(view: CityView, { def, element, x, z, points }: Cast, director: MonsterEffects): number {
  let rich = false;
  if (element === 'fire') {
    points.forEach(([px, pz], i) => {
      // Every point must get its blast, so the loop runs on after the first success, where `some`
      // would stop.
      if (meteorBlast(director, px, pz, def.r, 0.05 * i)) rich = true;
    });
  }
  view.onSfx('slam', [x, z]);
  return rich ? 0.6 : 0.5;
}

const BLASTS = { quake: blastQuake, cone: blastCone, line: blastLine, meteor: blastMeteors } as const;

/** The cast lands. */
export function wbBlastFx(view: CityView, event: CastEvent): void {
  const cast = castOf(view, event);
  if (!cast) return;
  // Done before the check of sight, since heroes' holds must be settled even where the blast isn't
  // drawn.
  knockBack(view, cast);
  if (!isCastSeen(view, event)) return;
  const shake = BLASTS[cast.def.k](view, cast, wbFx(view));
  if (view.cam.dist < BLAST_NEAR) view.rock(shake);
}
