import { death, hit } from '../../art/combat/gore';
import { FX_ELEMENT_COLORS } from '../../art/combat/tables';
import { isFighter, isRigBody } from '../../art/figures/fighter';
import { knock } from '../../art/figures/knock';
import { fmtNum, t } from '../../core/i18n';
import { koCam, shot, slowMo } from './camera';
import { finale } from './epic';
import { drop, gore, other, setBar, stands } from './fighters';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { Landing, ShowFighter } from './types';

/** What blows do to whom they strike: bars, numbers, knocks and falls. */

const GOLD = 0xffd23a;
const FLESH = 0xff6050;
const STONE = 2;
const LYING = 1.45;

// A blow lands

function impactOf(show: BattleShow, a: ShowFighter, b: ShowFighter, crit: boolean): void {
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  const [dx, dz] = [(b.x - a.x) / d, (b.z - a.z) / d];
  const [x, z] = [b.x - 0.6 * b.rad * dx, b.z - 0.6 * b.rad * dz];
  const y = b.ly + b.hy - 0.2;
  const strength = Math.min(2.2, 0.7 + 0.6 * b.rad);
  const wound = { x, y, z, dx, dz, strength, crit };
  if (show.bfx && hit(show.bfx, wound, gore(b), b.bb?.el ?? 'earth')) return;
  show.fx.burst(x, z, crit ? GOLD : FLESH, (crit ? 10 : 6) * strength, 4, 0.16, y);
  show.fx.burst(x, z, 0xfff4d0, 3, 2.5, 0.1, y);
}

function showNumber(show: BattleShow, a: ShowFighter, b: ShowFighter, crit: boolean, damage: number): void {
  if (damage <= 0 || !(show.nums || crit || b.st || b.bb || a.bb)) return;
  const number = fmtNum(Math.round(damage));
  const text = crit ? `${t('view.arenashow.crit')} ${number}` : number;
  show.text([b.x, b.ly + b.barY + 0.3, b.z], text, crit ? 'crit' : b.side === 0 ? 'hurt' : 'dmg');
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
  const land = (silent = false): void => {
    if (!silent) impactOf(show, a, b, crit);
    if (crit) show.fx.ring(b.x, b.z, GOLD, 0.8 + b.rad, 0.5);
    showNumber(show, a, b, crit, damage);
    if (!b.fixed && !b.kn) {
      const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
      Object.assign(b, { rec: 1, rcx: (b.x - a.x) / d, rcz: (b.z - a.z) / d });
    }
    if (loud && !silent) show.sfx('hit', b);
    if (isFighter(b.body)) b.body.hurt();
    // Blows that waited for a boss's move may land after newer ones: the bar shows how it is now.
    const left = show.hp[b.side][b.i] ?? health;
    setBar(b, left);
    if (health <= 0 && left <= 0 && b.fall === 0) fallen(show, b, loud);
  };
  const { run } = show;
  return (silent) => {
    if (run === show.run) land(silent);
  };
}

// Falls

function structureFalls(show: BattleShow, fighter: ShowFighter, loud: boolean): void {
  const { fx } = show;
  const { x, z, st, side } = fighter;
  const stone = st === STONE;
  fx.explosion(x, z, 3, stone ? 0xffe08a : 0xc8b89a);
  fx.rocks(x, z, stone ? 0xffd77a : 0x8a7a66, 30, 1.6);
  if (stone) fx.ring(x, z, GOLD, 6, 1.2);
  if (loud) show.sfx(stone ? 'keepStone' : 'keepGate', fighter);
  if (show.ep?.kind !== 'keep') return;
  fx.dust(x, z, 2.4);
  show.shake(stone ? 0.7 : 0.5);
  if (show.cap.slow && show.idx >= (show.res?.timeline.length ?? 0)) show.slowT = Math.max(show.slowT, 1.2);
  if (st !== 3) show.after(0.5, () => say(show, anyHero(show, other(side)), stone ? 'keepStone' : 'keepGate', 1, true));
}

const anotherBoss = (show: BattleShow, fighter: ShowFighter): boolean =>
  show.f[fighter.side].some((one) => one !== fighter && one.bb && stands(one));

function bossDies(show: BattleShow, fighter: ShowFighter): void {
  const { bfx, fx, ep } = show;
  const { bb, x, z, rad } = fighter;
  if (!bfx || !bb) return;
  const delay = death(bfx, x, z, rad, bb.el, fighter.barY);
  if (ep?.kind !== 'keep' || !anotherBoss(show, fighter)) slowMo(show, 1.5);
  shot(show, fighter, 0.6, 3.4);
  show.shake(0.3);
  show.sfx('boss', fighter);
  show.after(delay, () => {
    fx.explosion(x, z, 3.5, FX_ELEMENT_COLORS[bb.el][1]);
    show.shake(0.9);
    show.sfx('explode', fighter);
  });
}

function plainBossDies(show: BattleShow, fighter: ShowFighter): void {
  const { fx } = show;
  const { x, z, body, bb } = fighter;
  if (isRigBody(body)) {
    const [light, dark] = body.skillFx;
    fx.ring(x, z, light, 7, 1.2);
    fx.explosion(x, z, 3.5);
    fx.burst(x, z, GOLD, 40, 6, 0.25, 1.5);
    fx.sparkle(x, z, dark, 24, 2.4);
  } else if (bb) {
    const [bright, main] = FX_ELEMENT_COLORS[bb.el];
    fx.explosion(x, z, 3.2, main);
    fx.ring(x, z, bright, 6.5, 1.2);
    fx.burst(x, z, GOLD, 30, 6, 0.25, 1.5);
  }
  fx.dust(x, z, 2);
  show.shake(0.6);
  show.sfx('boss', fighter);
  show.sfx('explode', fighter);
}

function heroesLeft(show: BattleShow): number[] {
  return show.f[0].flatMap((one, i) => (i < 256 && stands(one) && !one.st && !one.bb ? [i] : []));
}

/** A fighter is struck down. */
export function fallen(show: BattleShow, fighter: ShowFighter, loud: boolean): void {
  if (fighter === show.finB && !fighter.fin) {
    finale(show, fighter);
    return;
  }
  const { side, x, z, bb, body, st, nm } = fighter;
  drop(fighter);
  koCam(show, fighter);
  if (nm && Math.random() < 0.55) say(show, fighter, 'fall');
  else say(show, anyHero(show, other(side)), 'kill', 0.7);
  const great = !st && (Boolean(bb) || isRigBody(body));
  const bossEpic = show.ep?.kind === 'boss';
  if (st) structureFalls(show, fighter, loud);
  else if (bb && show.bfx) bossDies(show, fighter);
  else if (isRigBody(body) || (bb && bossEpic)) plainBossDies(show, fighter);
  else show.fx.burst(x, z, 0xcccccc, 12);
  if (!great) return;
  if (bossEpic) {
    if (show.cap.slow && !show.directed) show.slowT = Math.max(show.slowT, 1.2);
    show.after(0.5, () => say(show, anyHero(show, other(side)), 'bossDown', 1, true));
  }
  if (side === 1 && !fighter.hide && show.onBossDown) {
    show.hold = Math.max(show.hold, show.onBossDown(x, z, fighter.rad, heroesLeft(show)));
  }
}

/** Was down before anybody looked. */
export function laid(fighter: ShowFighter): void {
  const { body, g, st } = fighter;
  fighter.fall = 1;
  fighter.bar = false;
  if (isFighter(body)) {
    body.play('die');
    fighter.died = true;
  } else if (st) {
    body.scale.y = 0.2;
    body.rotation.z = 0.12;
    g.position.y = -0.28;
  } else {
    body.rotation.z = LYING;
    g.position.y = -0.03;
  }
}

// Knocks

const sideOf = ({ walk }: ShowFighter): 1 | -1 => (Math.sin(7 * walk) < 0 ? -1 : 1);
const rooted = ({ st, bb, hide: hidden, fin, body }: ShowFighter): boolean =>
  Boolean(st || bb || hidden || fin || isFighter(body));

/** Throws a fighter back; strength 0 makes him stagger. */
export function knockOne(fighter: ShowFighter, dx: number, dz: number, strength: number): void {
  const { kq, walk } = fighter;
  if (rooted(fighter) || (kq && kq.s > strength)) return;
  const [x, z] = dx || dz ? [dx, dz] : [Math.cos(2.3 * walk), Math.sin(2.3 * walk)];
  fighter.kn = knock(fighter.kn, x, z, strength, sideOf(fighter));
  fighter.kq = fighter.dg = fighter.pl = null;
}

export function knockAll(list: readonly ShowFighter[], x: number, z: number, radius: number, strength: number): void {
  for (const fighter of list) {
    const [dx, dz] = [fighter.x - x, fighter.z - z];
    const d = Math.hypot(dx, dz);
    if (d > radius + fighter.rad) continue;
    const near = strength > 0 && d < 0.45 * radius;
    knockOne(fighter, dx, dz, near ? Math.min(1.5, 1.2 * strength) : strength);
  }
}

export function knockLater(fighter: ShowFighter, dx: number, dz: number, strength: number, delay: number): void {
  if (rooted(fighter) || fighter.mech || (fighter.kq && fighter.kq.s > strength)) return;
  fighter.kq = { t: delay, dx, dz, s: strength };
}

/** A knock that has waited for its moment. */
export function startQueued(fighter: ShowFighter, dt: number): void {
  const { kq } = fighter;
  if (!kq || (kq.t -= dt) > 0) return;
  fighter.kq = null;
  fighter.kn = knock(fighter.kn, kq.dx, kq.dz, kq.s, sideOf(fighter));
}
