/*
 * Turns an arriving blow into what is seen and heard: sparks or wounds, a number, a recoil, a new
 * bar and, once health is gone, a fall. `struck` only prepares this and returns a function to be
 * called at the moment of impact; when that finds the victim down it goes on to `fallen`, which
 * chooses the kind of fall or hands the battle's picked last victim to `finale`. Knocks act at
 * once through `knockOne`, or wait in `nextThrow` until `startQueued` has counted them down.
 */
import { explosion, ring } from '../../art/combat/blows';
import { death, hit } from '../../art/combat/gore';
import { FX_ELEMENT_COLORS } from '../../art/combat/tables';
import { isFighter, isRigBody } from '../../art/figures/fighter';
import { knock } from '../../art/figures/knock';
import { LYING } from '../../art/figures/troops';
import { fmtNum, t } from '../../core/i18n';
import { koCam, shot, slowMo } from './camera';
import { drop, gore, other, setBar, stands } from './fighters';
import { drawGreat, isGreat } from './fray';
import { finale } from './lastblow';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { Landing, ShowFighter } from './types';

/** What blows do to whom they strike: bars, numbers, knocks and falls. */

const GOLD = 0xffd23a;
const FLESH = 0xff6050;
const STONE = 2;
/** How hard the blow that fills the picture throws him back, and how much of that is towards his own ranks. */
const GREAT_KNOCK = { strength: 1.9, home: 0.7 } as const;
const SPARK = 0xfff4d0;
/** Numbers rise from here over a bar: a name may stand between them. */
const ABOVE_NAME = 0.75;

// A blow lands

function impactOf(show: BattleShow, a: ShowFighter, b: ShowFighter, crit: boolean): void {
  // Two fighters on the same spot have distance 0; dividing by 1 instead gives direction (0, 0)
  // and not NaN.
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  const [dx, dz] = [(b.x - a.x) / d, (b.z - a.z) / d];
  // The mark lies on the striker's side of the body, 0.6 radii from its middle: struck from x = 0,
  // a victim at x = 10 with radius 0.5 is hit at 9.7.
  const [x, z] = [b.x - 0.6 * b.radius * dx, b.z - 0.6 * b.radius * dz];
  const y = b.groundY + b.hitY - 0.2;
  // Grows with the body and stops at 2.2, which a radius of 2.5 reaches; a radius of 0.5 gives 1.
  const strength = Math.min(2.2, 0.7 + 0.6 * b.radius);
  // It sprays back at whoever struck.
  const wound = { x, y, z, dx: -dx, dz: -dz, strength, crit };
  // The plain bursts below are the fallback, for a show without `monsterFx` or when `hit` reports
  // that it drew nothing.
  if (show.monsterFx && hit(show.monsterFx, wound, gore(b), b.brain?.element ?? 'earth')) return;
  show.fx.burst(x, z, crit ? GOLD : FLESH, (crit ? 10 : 6) * strength, 4, 0.16, y);
  show.fx.burst(x, z, 0xfff4d0, 3, 2.5, 0.1, y);
}

/** In the strip between two fronts one blow at a time is seen from afar: he flies, and only its number is told. */
function greatBlow(show: BattleShow, a: ShowFighter, b: ShowFighter, damage: number): void {
  const [v, y] = show.axis;
  const home = GREAT_KNOCK.home * show.endOf[b.side];
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  drawGreat(show, a, b);
  knockOne(b, (b.x - a.x) / d + home * v, (b.z - a.z) / d + home * y, GREAT_KNOCK.strength);
  show.text([b.x, b.groundY + b.barY + ABOVE_NAME, b.z], fmtNum(Math.round(damage)), 'crit');
}

function showNumber(show: BattleShow, a: ShowFighter, b: ShowFighter, crit: boolean, damage: number): void {
  if (damage <= 0 || !(show.numbered || crit || b.structure || b.brain || a.brain)) return;
  const number = fmtNum(Math.round(damage));
  // In a crowd a word for each of them would hide the fight.
  const text = crit && show.numbered ? `${t('view.arenashow.crit')} ${number}` : number;
  show.text([b.x, b.groundY + b.barY + ABOVE_NAME, b.z], text, crit ? 'crit' : b.side === 0 ? 'hurt' : 'dmg');
}

/** What happens when a blow arrives; `health` is what it leaves. */
export function struck(
  show: BattleShow,
  a: ShowFighter,
  b: ShowFighter,
  crit: boolean,
  damage: number,
  health: number,
  loud: boolean,
): Landing {
  // `silent` leaves out the common sparks, the wound and the sound. Great blows, the ring and
  // number of a critical hit, the recoil, the bar and a possible fall still happen, so the state
  // stays right.
  const land = (silent = false): void => {
    if (show.inPairs) {
      if (isGreat(show, a, b)) greatBlow(show, a, b, damage);
      else if (!silent) show.fx.burst(b.x, b.z, SPARK, 2, 2, 0.08, b.groundY + b.hitY);
    } else {
      if (!silent) impactOf(show, a, b, crit);
      if (crit) ring(show.fx, b.x, b.z, GOLD, 0.8 + b.radius, 0.5);
      showNumber(show, a, b, crit, damage);
    }
    // Comes after `greatBlow`, which may just have set `thrown`: a body in flight gets no recoil
    // on top.
    if (!b.fixed && !b.thrown) {
      const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
      Object.assign(b, { recoil: 1, recoilX: (b.x - a.x) / d, recoilZ: (b.z - a.z) / d });
    }
    if (loud && !silent) show.sfx('hit', b);
    if (isFighter(b.body)) b.body.hurt();
    // Blows that waited for a boss's move may land after newer ones: the bar shows how it is now.
    const left = show.hp[b.side][b.index] ?? health;
    setBar(b, left);
    // Three tests let a fighter fall once: this blow took the last health, he has none now either,
    // and he is not falling yet. If the blow left 0 but `show.hp` is back at 30 when it lands, he
    // stays up.
    if (health <= 0 && left <= 0 && b.fall === 0) fallen(show, b, loud);
  };
  // Remembers which run the blow belongs to. Should `show.run` change before it lands, the
  // returned function does nothing, so an old blow cannot hurt fighters of a newer run.
  const { run } = show;
  return (silent) => {
    if (run === show.run) land(silent);
  };
}

// Falls

function structureFalls(show: BattleShow, fighter: ShowFighter, loud: boolean): void {
  const { fx } = show;
  const { x, z, structure, side } = fighter;
  const stone = structure === STONE;
  explosion(fx, x, z, 3, stone ? 0xffe08a : 0xc8b89a);
  fx.rocks(x, z, stone ? 0xffd77a : 0x8a7a66, 30, 1.6);
  if (stone) ring(fx, x, z, GOLD, 6, 1.2);
  if (loud) show.sfx(stone ? 'keepStone' : 'keepGate', fighter);
  if (show.story?.kind !== 'keep') return;
  fx.dust(x, z, 2.4);
  show.shake(stone ? 0.7 : 0.5);
  // Only the end of the timeline is slowed, when no entry is left to play. The maximum keeps a
  // longer slowing that is already under way.
  if (show.caps.slow && show.next >= (show.record?.timeline.length ?? 0)) show.slowFor = Math.max(show.slowFor, 1.2);
  if (structure !== 3)
    show.after(0.5, () => say(show, anyHero(show, other(side)), stone ? 'keepStone' : 'keepGate', 1, true));
}

const anotherBoss = (show: BattleShow, fighter: ShowFighter): boolean =>
  show.sides[fighter.side].some((one) => one !== fighter && one.brain && stands(one));

/**
 * Dies in two steps: `death` starts the first and returns how long it takes, and the explosion
 * follows after that delay, at the place noted when he fell.
 */
function bossDies(show: BattleShow, fighter: ShowFighter): void {
  const { monsterFx, fx, story } = show;
  const { brain, x, z, radius } = fighter;
  if (!monsterFx || !brain) return;
  const delay = death(monsterFx, x, z, radius, brain.element, fighter.barY);
  // In a keep, time slows only for the last boss standing on that side; in other stories it does
  // so for each one.
  if (story?.kind !== 'keep' || !anotherBoss(show, fighter)) slowMo(show, 1.5);
  shot(show, fighter, 0.6, 3.4);
  show.shake(0.3);
  show.sfx('boss', fighter);
  show.after(delay, () => {
    explosion(fx, x, z, 3.5, FX_ELEMENT_COLORS[brain.element][1]);
    show.shake(0.9);
    show.sfx('explode', fighter);
  });
}

/**
 * The boss's fall without `monsterFx`, and that of rig bodies without a brain. Colours come from
 * the body's own `skillFx` if it is a rig, which is asked first, and otherwise from the brain's
 * element.
 */
function plainBossDies(show: BattleShow, fighter: ShowFighter): void {
  const { fx } = show;
  const { x, z, body, brain } = fighter;
  if (isRigBody(body)) {
    const [light, dark] = body.skillFx;
    ring(fx, x, z, light, 7, 1.2);
    explosion(fx, x, z, 3.5);
    fx.burst(x, z, GOLD, 40, 6, 0.25, 1.5);
    fx.sparkle(x, z, dark, 24, 2.4);
  } else if (brain) {
    const [bright, main] = FX_ELEMENT_COLORS[brain.element];
    explosion(fx, x, z, 3.2, main);
    ring(fx, x, z, bright, 6.5, 1.2);
    fx.burst(x, z, GOLD, 30, 6, 0.25, 1.5);
  }
  fx.dust(x, z, 2);
  show.shake(0.6);
  show.sfx('boss', fighter);
  show.sfx('explode', fighter);
}

/**
 * Gives places in side 0's list, not fighters, and leaves out the fallen, structures and bosses.
 */
function heroesLeft(show: BattleShow): number[] {
  return show.sides[0].flatMap((one, i) => (i < 256 && stands(one) && !one.structure && !one.brain ? [i] : []));
}

/** A fighter is struck down. */
export function fallen(show: BattleShow, fighter: ShowFighter, loud: boolean): void {
  // `finale` does its own `drop`, camera and talk, so nothing below may run as well. It also sets
  // `ending`, which keeps the same victim from being sent there twice.
  if (fighter === show.last.victim && !fighter.ending) {
    finale(show, fighter);
    return;
  }
  const { side, x, z, brain, body, structure, speaker } = fighter;
  drop(fighter);
  koCam(show, fighter);
  // A speaker has a 55 percent chance of last words; in all other cases somebody on the other side
  // comments on the kill.
  if (speaker && Math.random() < 0.55) say(show, fighter, 'fall');
  else say(show, anyHero(show, other(side)), 'kill', 0.7);
  const great = !structure && (Boolean(brain) || isRigBody(body));
  const bossEpic = show.story?.kind === 'boss';
  if (structure) structureFalls(show, fighter, loud);
  else if (brain && show.monsterFx) bossDies(show, fighter);
  else if (isRigBody(body) || (brain && bossEpic)) plainBossDies(show, fighter);
  else show.fx.burst(x, z, 0xcccccc, 12);
  if (!great) return;
  if (bossEpic) {
    if (show.caps.slow && !show.eye.directed) show.slowFor = Math.max(show.slowFor, 1.2);
    show.after(0.5, () => say(show, anyHero(show, other(side)), 'bossDown', 1, true));
  }
  if (side === 1 && !fighter.hidden && show.onBossDown) {
    // The callback returns a time to hold the end for, and the longest one asked for wins.
    show.endHold = Math.max(show.endHold, show.onBossDown(x, z, fighter.radius, heroesLeft(show)));
  }
}

/** Was down before anybody looked. */
export function laid(fighter: ShowFighter): void {
  // Sets the final pose directly, with no effects, sound or talk. With `fall` at 1, a blow that
  // still lands on him cannot start a second fall.
  const { body, root, structure } = fighter;
  fighter.fall = 1;
  fighter.bar = false;
  if (isFighter(body)) {
    body.play('die');
    fighter.died = true;
  } else if (structure) {
    body.scale.y = 0.2;
    body.rotation.z = 0.12;
    root.position.y = -0.28;
  } else {
    body.rotation.z = LYING;
    root.position.y = -0.03;
  }
}

// Knocks

const sideOf = ({ walk }: ShowFighter): 1 | -1 => (Math.sin(7 * walk) < 0 ? -1 : 1);
/**
 * Those whom no knock moves. Mechs are not among them: they can be thrown at once, but
 * `knockLater` turns them away.
 */
const rooted = ({ structure, brain, hidden, ending, body }: ShowFighter): boolean =>
  Boolean(structure || brain || hidden || ending || isFighter(body));

/** Throws a fighter back; strength 0 makes him stagger. */
export function knockOne(fighter: ShowFighter, dx: number, dz: number, strength: number): void {
  const { nextThrow, walk } = fighter;
  // A stronger throw that is already waiting outranks this one, which is then lost; at equal
  // strength the new one wins.
  if (rooted(fighter) || (nextThrow && nextThrow.strength > strength)) return;
  // Without a direction, as for somebody exactly in the middle of a blast, one is derived from
  // `walk`, so the same value gives the same way.
  const [x, z] = dx || dz ? [dx, dz] : [Math.cos(2.3 * walk), Math.sin(2.3 * walk)];
  fighter.thrown = knock(fighter.thrown, x, z, strength, sideOf(fighter));
  // The new throw replaces whatever else was moving him, a waiting throw included.
  fighter.nextThrow = fighter.dodging = fighter.dragged = null;
}

export function knockAll(list: readonly ShowFighter[], x: number, z: number, radius: number, strength: number): void {
  for (const fighter of list) {
    const [dx, dz] = [fighter.x - x, fighter.z - z];
    const d = Math.hypot(dx, dz);
    // Measured to the edge of the body: a radius of 4 still reaches a fighter of radius 0.5 whose
    // middle is 4.5 away.
    if (d > radius + fighter.radius) continue;
    // The inner 45 percent hits a fifth harder, up to 1.5. With radius 4 and strength 1, everybody
    // closer than 1.8 gets 1.2. Strength 0 stays 0, a mere stagger.
    const near = strength > 0 && d < 0.45 * radius;
    knockOne(fighter, dx, dz, near ? Math.min(1.5, 1.2 * strength) : strength);
  }
}

export function knockLater(fighter: ShowFighter, dx: number, dz: number, strength: number, delay: number): void {
  if (rooted(fighter) || fighter.mech || (fighter.nextThrow && fighter.nextThrow.strength > strength)) return;
  fighter.nextThrow = { left: delay, dx, dz, strength: strength };
}

/** A knock that has waited for its moment. */
export function startQueued(fighter: ShowFighter, dt: number): void {
  const { nextThrow } = fighter;
  // The test itself counts down, so call this once per frame: a delay of 0.25 with steps of 0.125
  // throws on the second call.
  if (!nextThrow || (nextThrow.left -= dt) > 0) return;
  fighter.nextThrow = null;
  fighter.thrown = knock(fighter.thrown, nextThrow.dx, nextThrow.dz, nextThrow.strength, sideOf(fighter));
}
