/*
 * Decides one hero's step by filling the same input record that a player's hands would fill; it
 * moves and hurts nobody itself. `heroThink` gathers the party's shared plan, the threats and a
 * target into a `Turn`, then takes the first duty that applies: escape, a shared blow, a mark to
 * carry off, a fallen friend, a fight, or the way onward. Helpers write a direction, a target and
 * perhaps a skill into `out`, which must be cleared first since they set only what they need.
 */
import { fastCos, fastSin } from '../../core/math';
import { isLocked, sealedArenaOf } from './areas';
import { chooseEscape, dangerAt, scanThreats, type ThreatScan } from './danger';
import { clearInput } from './input';
import { levelOf } from './layout';
import { TIME_EPS } from './numbers';
import { type PartyContext, partyContext, type Role } from './party';
import { advanceToObjective, followLeader, seekLoot, settleIntent, steerTo, walkTo } from './route';
import { chooseSkill } from './skillsense';
import { pickHeroTarget, positionForAttack, preferredGap, supportPosition } from './stance';
import { edgeDistance, gatesOf, heroAt, isActive } from './state';
import type { FoeUnit, HeroUnit, Telegraph, TitanState, TitanStepInput } from './types';
import { clampToWalkable } from './walk';

/** What a hero whom nobody leads does in this step, told in the same words as the lord's own hands. */

/** With less than this left only a roll gets him out. */
const DODGE_URGENCY = 0.35;
/** Beyond this a follower lets his foe be and catches up. */
const LOST = 26;
/** How far a hero who holds a place may stray from it. */
const POST = 3;

/**
 * Gathered once per decision, so that the helpers judge by the same target and leader.
 */
interface Turn {
  readonly run: TitanState;
  readonly context: PartyContext;
  readonly hero: HeroUnit;
  readonly role: Role;
  readonly leader: HeroUnit;
  readonly auto: boolean;
  readonly target: FoeUnit | undefined;
}

function attackOn(out: TitanStepInput, target: FoeUnit | undefined): void {
  if (!target) return;
  out.atk = true;
  out.tgt = target.id;
}

function useSomething(turn: Turn, engaged: boolean, threatened: boolean, out: TitanStepInput): void {
  const { run, context, hero, role, target } = turn;
  chooseSkill(run, context, hero, { target, role, engaged, threatened }, out);
}

function flee(turn: Turn, threat: Readonly<ThreatScan>, out: TitanStepInput): void {
  const { run, context, hero, role, target } = turn;
  // The gap to keep from the foe while escaping: wide for ranged and support, 1 for fighters, 0
  // without a target.
  const distance = target ? (role === 'ranged' || role === 'support' ? preferredGap(hero) : 1) : 0;
  const safe = chooseEscape(run, hero, target, context.boss, distance, out);
  attackOn(out, target);
  const urgent = threat.rem < DODGE_URGENCY;
  const rested = hero.hero.dodgeCd <= TIME_EPS;
  // A roll needs a rested hero and either a beam or time left on the threat. For a beam the scan's
  // own direction replaces the chosen escape.
  if (urgent && rested && (threat.beam || threat.rem > 0)) {
    out.dodge = true;
    if (threat.beam) {
      out.mx = threat.rx;
      out.mz = threat.rz;
    }
    return;
  }
  // When no roll came of it, a skill may still help, if the escape isn't safe or time is short.
  if (!safe || urgent) useSomething(turn, true, true, out);
}

/** Stands well inside a blow that is to be shared. */
function standIn(hero: HeroUnit, blow: Telegraph, out: TitanStepInput): void {
  // For a radius of 3 he is content within 1.2 m of the middle; for tiny blows 0.6 m is enough, so
  // that he doesn't jitter about the point.
  const near = Math.max(0.6, 0.4 * blow.r);
  const dx = blow.x - hero.x;
  const dz = blow.z - hero.z;
  if (dx * dx + dz * dz > near * near) steerTo(out, hero, blow.x, blow.z, 1.5);
}

/** Carries the mark to those who will share it. */
function bringTo({ run, context, hero }: Turn, blow: Telegraph, out: TitanStepInput): void {
  let helpers = 0;
  let friends = 0;
  const sum = { hx: 0, hz: 0, fx: 0, fz: 0 };
  for (let slot = 0; slot < 4; slot++) {
    const other = heroAt(run, slot);
    if (!isActive(other) || other === hero) continue;
    friends++;
    sum.fx += other.x;
    sum.fz += other.z;
    if (context.soak[slot] !== blow) continue;
    helpers++;
    sum.hx += other.x;
    sum.hz += other.z;
  }
  if (friends === 0) return;
  // Goes to the middle of the assigned helpers, or of all active friends when none is assigned,
  // and stops within half the radius.
  const x = helpers > 0 ? sum.hx / helpers : sum.fx / friends;
  const z = helpers > 0 ? sum.hz / helpers : sum.fz / friends;
  const dx = x - hero.x;
  const dz = z - hero.z;
  if (dx * dx + dz * dz > (blow.r / 2) * (blow.r / 2)) steerTo(out, hero, x, z, 2);
}

/** Takes a mark away from everybody whom its blast would reach; false when nobody is near. */
function carryAway({ run, hero, target }: Turn, mark: Telegraph, out: TitanStepInput): boolean {
  let px = 0;
  let pz = 0;
  for (let slot = 0; slot < 4; slot++) {
    const other = heroAt(run, slot);
    if (!isActive(other) || other === hero) continue;
    const dx = hero.x - other.x;
    const dz = hero.z - other.z;
    // The floor avoids a division by zero when two stand on the same spot.
    const d = Math.max(Math.sqrt(dx * dx + dz * dz), 1e-4);
    // Nearer friends push harder: with a mark of 4, a body of 0.5 and a distance of 2, the push is
    // 4; from 6 m on it is nothing.
    const overlap = mark.r + other.r + 1.5 - d;
    if (overlap <= 0) continue;
    px += (dx / d) * overlap;
    pz += (dz / d) * overlap;
  }
  const length = Math.sqrt(px * px + pz * pz);
  // Pushes from opposite sides can also cancel out; then too he goes on with his other duties.
  if (length < 1e-4) return false;
  out.mx = px / length;
  out.mz = pz / length;
  // Looks 2 m ahead for a wall or danger before he commits to the direction.
  const x = hero.x + out.mx * 2;
  const z = hero.z + out.mz * 2;
  const wall = clampToWalkable(levelOf(run), gatesOf(run), sealedArenaOf(run, hero), x, z, hero.r).hit;
  if (wall || dangerAt(run, hero.id, x, z, hero.r + 0.2, 2.5) > 0) {
    // Odd and even slots turn to opposite sides, so that two carriers in the same spot part.
    const turn = hero.hero.slot % 2 === 1 ? 1.2 : -1.2;
    const { mx, mz } = out;
    // Adds the turn to the heading: (0, 1) turned by 1.2 becomes about (0.93, 0.36).
    out.mx = mx * fastCos(turn) + mz * fastSin(turn);
    out.mz = mz * fastCos(turn) - mx * fastSin(turn);
  }
  attackOn(out, target);
  return true;
}

function helpFriend(run: TitanState, hero: HeroUnit, slot: number, out: TitanStepInput): void {
  const fallen = heroAt(run, slot);
  if (!fallen) return;
  const dx = fallen.x - hero.x;
  const dz = fallen.z - hero.z;
  // Close enough: `out` stays empty, so he stands by his friend without attacking.
  if (dx * dx + dz * dz <= 1.4 * 1.4) return;
  walkTo(run, hero, fallen.x, fallen.z, out, 1.5);
  settleIntent(run, hero, out);
}

function backToPost({ run, hero }: Turn, out: TitanStepInput): void {
  const dx = run.cmdX - hero.x;
  const dz = run.cmdZ - hero.z;
  if (dx * dx + dz * dz > POST * POST) walkTo(run, hero, run.cmdX, run.cmdZ, out, 2);
}

function fight(turn: Turn, target: FoeUnit, out: TitanStepInput): void {
  const { run, context, hero, role, leader, auto } = turn;
  const dx = leader.x - hero.x;
  const dz = leader.z - hero.z;
  // Only a follower turns back, and not out of a sealed arena, where he has to fight on.
  if (run.cmd === 0 && !auto && sealedArenaOf(run, hero) < 0 && dx * dx + dz * dz > LOST * LOST) {
    followLeader(run, context, hero, leader, out);
  } else if (run.cmd === 1 && !auto) {
    backToPost(turn, out);
    // At his post he strikes what comes within range but doesn't chase it.
    if (edgeDistance(hero, target) <= hero.range) attackOn(out, target);
  } else {
    if (role === 'support' && supportPosition(run, hero, out)) attackOn(out, target);
    else positionForAttack(run, context, hero, target, role, out);
    // Left to itself the attack closes in blindly; this way he looks where he goes.
    if (out.mx === 0 && out.mz === 0 && edgeDistance(hero, target) > hero.range) {
      walkTo(run, hero, target.x, target.z, out, 0);
    }
  }
  settleIntent(run, hero, out);
  // Skills are considered in each of the three cases, even while he catches up with his leader.
  useSomething(turn, true, false, out);
}

function wander(turn: Turn, out: TitanStepInput): void {
  const { run, context, hero, leader, auto } = turn;
  // With foes about but no target chosen, he saves his skills.
  if (context.foes.length === 0) useSomething(turn, false, false, out);
  if (auto) {
    // On his own he looks for loot around himself and otherwise heads for the objective; a
    // follower searches around his leader.
    if (!seekLoot(run, hero, hero, out, true)) advanceToObjective(run, hero, out);
  } else if (run.cmd === 1) backToPost(turn, out);
  else if (!seekLoot(run, hero, leader, out, false)) followLeader(run, context, hero, leader, out);
  settleIntent(run, hero, out);
}

/** Fills `out` for one hero; `auto` when he is the led one and the lord has let go. */
export function heroThink(run: TitanState, hero: HeroUnit, out: TitanStepInput, auto: boolean): void {
  clearInput(out);
  // `out` is already cleared here, so a hero who is down gives no orders left over from an earlier
  // step.
  if (!isActive(hero) || run.done !== 0) return;
  hero.hero.ai.mode = auto ? run.tick : -1;
  const context = partyContext(run);
  const { slot } = hero.hero;
  // A hero left to himself is his own leader; one whose leader can't be found falls back on
  // himself too.
  const leader = auto ? hero : (heroAt(run, run.ctl) ?? hero);
  const role = context.role[slot] ?? 'melee';
  const { st } = hero;
  // The pace with which he can really escape: 4.2 slowed by 0.4 gives 2.52. The floor of 0.5 keeps
  // the scan from working with a pace of zero.
  const speed = Math.max(0.5, hero.speed * (1 - st.slowF) * (1 + st.hasteF));
  const threat = scanThreats(run, hero, context.react[slot] ?? 0.7, speed);
  const target = pickHeroTarget(run, context, hero, role, auto, leader);
  const turn: Turn = { run, context, hero, role, leader, auto, target };
  // Danger comes before any duty, even before raising a friend.
  if (threat.on) {
    flee(turn, threat, out);
    return;
  }
  const blow = threat.share ?? context.soak[slot];
  if (blow) {
    // A mark that still moves is carried to the helpers; once locked its place is fixed, and he
    // must stand in it like the others.
    if (threat.share && !isLocked(blow)) bringTo(turn, blow, out);
    else standIn(hero, blow, out);
    // He strikes what he can reach from here, but does not go after it.
    if (target) {
      out.tgt = target.id;
      useSomething(turn, true, false, out);
    }
    return;
  }
  // When nobody is near enough to be hurt, the mark is no reason to leave his other duties.
  if (threat.spread && carryAway(turn, threat.spread, out)) return;
  const fallen = context.rev[slot] ?? -1;
  if (fallen >= 0) helpFriend(run, hero, fallen, out);
  else if (target) fight(turn, target, out);
  else wander(turn, out);
}
