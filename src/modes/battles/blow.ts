/*
 * Carries out single blows and heals of the battle record. The entry is applied to the health
 * table first, whatever is shown of it. Then the blow goes into a boss's queue, is settled without
 * effects, or is acted out as a shot, a class effect, a swing or a throw. What the blow does to
 * its victim is wrapped in a landing callback, which travels with it and is called when the fist
 * or missile arrives.
 */
import { Vector3 } from 'three';
import { beam } from '../../art/combat/beams';
import { explosion, swing } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import { isRigBody } from '../../art/figures/fighter';
import { WHITE } from '../../core/color';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { TimelineEntry } from '../../core/types/battle';
import { applyTimelineEvent } from '../../game/battles/replay';
import { koCam } from './camera';
import { drop, other, setBar } from './fighters';
import { rivalOf } from './fray';
import { fallen, struck } from './hits';
import type { BattleShow } from './show';
import type { Blow, Landing, ShowFighter } from './types';

/** One plain blow of the record: who lunges, what flies, and when it lands. */

const GOLD = 0xffd23a;
/** Hand to hand no farther than this; beyond, one throws. */
const ARMS_LENGTH = 3;
/** How much farther a lunge goes where the fronts stand apart. */
const DART = 1.6;
/** A structure's wall of health moves at the latest now. */
const STAGE_WAITS = 1.5;

/**
 * Yaw that points a model's x axis from a to b. Turning about y in three takes x towards minus z,
 * hence the swapped z: a foe straight along z gives minus a quarter turn.
 */
const angleTo = (a: ShowFighter, b: ShowFighter): number => Math.atan2(a.z - b.z, b.x - a.x);

/** Who fights in a pair doesn't turn his back on his rival, wherever his blow tells. */
const before = (show: BattleShow, a: ShowFighter, b: ShowFighter): ShowFighter => rivalOf(show, a) ?? b;

/**
 * Sets how far and which way the body leans for the blow: 1 is a full lunge, 0.4 the recoil of a
 * shot. In a line, a foe 60 degrees off the guard leaves half the lunge, and one at 90 degrees the
 * least, 0.3.
 */
function turn(show: BattleShow, a: ShowFighter, b: ShowFighter, lunge: 1 | 0.4): void {
  // Two fighters on the same spot would otherwise divide by zero.
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  // In a front a comrade stands beside him: he has room ahead only, unless he fights in a pair.
  const room = show.front.kind === 'line' && !rivalOf(show, a) ? Math.max(0.3, Math.cos(angleTo(a, b) - a.guard)) : 1;
  const dart = show.inPairs ? DART : 1;
  // Who shoots leans away from his shot.
  const way = lunge === 1 ? room * dart : -1;
  Object.assign(a, { lunge, lungeX: (way * (b.x - a.x)) / d, lungeZ: (way * (b.z - a.z)) / d });
}

function shoots({ show, a, b, land }: Blow<BattleShow>): void {
  const { shooter } = a;
  if (!shooter) return;
  const arrive = show.during(() => {
    // The blow counts before the blast is drawn, and it counts without one too.
    land();
    if (!shooter.boom) return;
    explosion(show.fx, b.x, b.z, shooter.boom);
    show.fx.dust(b.x, b.z, shooter.boom);
  });
  const { y, c, s, v, arc, len } = shooter;
  projectile(show.fx, [a.x, a.groundY + y, a.z], [b.x, b.groundY + b.hitY, b.z], c, s, v, arc, { len, land: arrive });
}

/**
 * Scratch vector for inStyle, valid within one call; its numbers are handed on, never the vector
 * itself.
 */
const target = new Vector3();

/** The effects of the hero's own class, where they can be drawn. */
function inStyle({ show, a, b, crit, loud, land }: Blow<BattleShow>): boolean {
  const { heroFx } = show;
  if (!heroFx || a.mech || a.brain) return false;
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  // Stops the effect short of the victim's middle. At distance 3 and radius 0.5 it ends at 0.9 of
  // the way.
  const near = Math.max(0, d - 0.6 * b.radius) / d;
  target.set(a.x + (b.x - a.x) * near, b.groundY + b.hitY, a.z + (b.z - a.z) * near);
  const color = CLASS_BY_ID[a.cls]?.color;
  // On refusal nothing has been turned or landed yet, so the caller can still show the blow in a
  // plain way.
  if (!heroFx.basic({ cls: a.cls, color, x: a.x, z: a.z, tx: target.x, tz: target.z, high: target.y, crit }))
    return false;
  const melee = a.kind === 'melee';
  turn(show, a, b, melee ? 1 : 0.4);
  if (a.cls === 'wisp') beam(show.fx, [a.x, a.groundY + a.hitY, a.z], [target.x, target.y, target.z]);
  // Read after basic has started the effect, so that the landing waits for this one.
  show.after(Math.max(0.02, heroFx.lastT), land);
  if (loud) show.sfx(melee ? 'melee' : 'shoot', a);
  return true;
}

function swings({ show, a, b, crit, loud, land }: Blow<BattleShow>): void {
  // The body faces the rival of its pair, while the landing still belongs to the foe in the
  // record.
  const at = before(show, a, b);
  turn(show, a, at, 1);
  const high = a.groundY + Math.max(0.7, 0.85 * a.hitY);
  // Whoever waits behind a pair has nobody before him.
  if (!show.inPairs || rivalOf(show, a)) {
    const tone = crit && !show.inPairs ? GOLD : WHITE;
    swing(show.fx, a.x, a.z, angleTo(a, at), 1.2 + 0.9 * a.radius, tone, high);
  }
  land();
  if (loud) show.sfx(a.mech ? 'mechPunch' : 'melee', a);
}

function shotColor(a: ShowFighter, thrown: boolean): number {
  if (thrown) return 0xa89c88;
  if (a.kind === 'magic' || a.kind === 'bolt') return 0xc080ff;
  return a.kind === 'rocket' ? 0xff8a30 : 0xffe070;
}

function sends(blow: Blow<BattleShow>): void {
  const { show, a, b, toss, loud, land } = blow;
  turn(show, a, b, 0.4);
  // When the mechs take the shot over, landing the blow is their task as well.
  if (a.mech && !toss && show.mechs?.shot(blow)) return;
  const rocket = a.kind === 'rocket' && !toss;
  const size = rocket ? 0.5 : a.mech ? 0.22 : toss ? 0.2 : 0.12;
  // Stones and the shots of a pinned fighter fly in a curve, the rest flat.
  const arc = toss || a.pinnedUntil > show.clock ? 1.2 : 0;
  const options = { ...(rocket && { look: 'rocket' as const }), len: a.mech ? 2 : 1, land: show.during(land) };
  const color = shotColor(a, toss);
  projectile(show.fx, [a.x, a.groundY + a.hitY, a.z], [b.x, b.groundY + b.hitY, b.z], color, size, 22, arc, options);
  if (loud) show.sfx(a.mech ? 'mechGun' : 'shoot', a);
}

/**
 * Tries the ways to show a blow from the most special to the plainest, and the first that accepts
 * it ends the search. A pinned mech skips its own moves, and a throw skips the class effects.
 */
function deal(blow: Blow<BattleShow>, gap: number): void {
  const { show, a, b, loud, toss } = blow;
  const pinned = a.pinnedUntil > show.clock;
  const melee = a.kind === 'melee' && !toss;
  // A fighter with a shooter is not turned here and keeps the direction it has.
  if (!a.shooter) {
    a.face = angleTo(a, melee ? before(show, a, b) : b);
    a.body.rotation.y = a.face;
  }
  if (a.shooter) {
    shoots(blow);
    if (loud) show.sfx('shoot', a);
  } else if (a.mech && a.body.userData.mech && !pinned && show.mechs?.go(blow, melee, gap)) {
    return;
  } else if (!toss && inStyle(blow)) {
    return;
  } else if (melee) swings(blow);
  else sends(blow);
}

/** Structures tell the stage of their health when the blow lands, everybody else at once. */
function tellStage(show: BattleShow, b: ShowFighter, health: number, land: Landing, now: boolean): Landing {
  const stage = show.record?.stage;
  if (!stage?.hit) return land;
  const tell = (): void => {
    // Blows may land in another order than the record's. If those leaving 80 and 60 arrive
    // reversed, the 80 is dropped and the wall doesn't heal. It also makes the second of the two
    // calls below harmless.
    if (b.structure && health >= b.toldHp) return;
    b.toldHp = health;
    stage.hit?.(b.side, b.index, health);
  };
  if (!b.structure || now) {
    tell();
    return land;
  }
  // Whichever comes first tells the stage: this timer or the landing.
  show.after(STAGE_WAITS, tell);
  return (silent) => {
    tell();
    land(silent);
  };
}

function dropsAtOnce(show: BattleShow, b: ShowFighter, health: number): void {
  setBar(b, health);
  // Somebody already falling must not be felled a second time.
  if (health > 0 || b.fall > 0) return;
  if (b.structure || isRigBody(b.body)) fallen(show, b, false);
  else {
    drop(b);
    koCam(show, b);
  }
}

/** `shown` false: too much happens in this frame. True when the blow counts as shown. */
export function plainHit(show: BattleShow, entry: TimelineEntry, i: number, shown: boolean, loud: boolean): boolean {
  const a = show.sides[entry.side][entry.a];
  const b = show.sides[other(entry.side)][entry.b];
  // Applied before any return, or the health table would fall behind the record.
  const { now: health } = applyTimelineEvent(show.hp, entry);
  if (!a || !b) return false;
  const crit = Boolean(entry.crit);
  // A standing boss shows nothing yet: the blow waits until one of its moves lands it. The stage
  // hears of it at once, since that may take a while.
  if (a.brain && a.fall === 0) {
    const land = struck(show, a, b, crit, entry.dmg, health, loud);
    a.brain.wait.push({ foe: b, land: tellStage(show, b, health, land, true) });
    return false;
  }
  // The last blow is acted out even in a crowded frame.
  if (!shown && i !== show.last.index) {
    tellStage(show, b, health, () => {}, true);
    dropsAtOnce(show, b, health);
    return true;
  }
  // Measured from skin to skin: centres 5 apart with radii 0.5 and 0.8 leave 3.7, which is too far
  // for hands.
  const far = Math.hypot(b.x - a.x, b.z - a.z) - a.radius - b.radius > ARMS_LENGTH;
  const hands = a.kind === 'melee' && !a.shooter && !a.brain;
  // A pinned hand fighter throws at any distance. An unpinned one does so when far off, if
  // throwing is allowed and the front is no line.
  const toss = hands && (a.pinnedUntil > show.clock || (far && show.caps.toss && show.front.kind !== 'line'));
  const land = tellStage(show, b, health, struck(show, a, b, crit, entry.dmg, health, loud), false);
  // A blow without a noted gap is treated as having endless time after it.
  deal({ show, a, b, crit, loud, land, toss }, show.gaps[i] ?? Number.POSITIVE_INFINITY);
  return true;
}

const HEALING = 0x9dffb0;

export function heal(show: BattleShow, entry: TimelineEntry, shown: boolean, amount: string): void {
  const { now } = applyTimelineEvent(show.hp, entry);
  const a = show.sides[entry.side][entry.a];
  // Healer and healed are on the same side, unlike the two of a blow.
  const b = show.sides[entry.side][entry.b];
  if (!b) return;
  // The bar moves even when nothing else of the healing is shown.
  setBar(b, now);
  if (!shown) return;
  // Whoever heals himself sends nothing through the air.
  if (a && a !== b) {
    projectile(show.fx, [a.x, a.groundY + 1, a.z], [b.x, b.groundY + 1, b.z], HEALING, 0.12, 16);
  }
  if (show.inPairs) return;
  show.fx.sparkle(b.x, b.z, 0x7ef08a, 8);
  show.text([b.x, b.groundY + b.barY, b.z], amount, 'heal');
}
