/*
 * Spawns the arena titans and drives each through a step of its fight. An engaged titan first
 * counts down its timers and crosses health thresholds, then pays for any stuns, then carries on
 * its cast, starts a new move, or walks and strikes. The state that links these stages sits in
 * foe.cds: one cooldown per ability in list order, followed by SLOT.count extra entries for the
 * queue, the pauses and a few flags. Both parts are found by position, so the ability list and the
 * array must keep the same order.
 */
import { angleDiff, turnToward } from '../../core/math';
import { rand } from '../../core/rand';
import { type BossAbility, SLOT } from './ability';
import { addShot, unitsInShape } from './areas';
import { dealDamage, foeTarget } from './damage';
import { type BossId, ENRAGE_RATE, isBossId, SECTION_GROWTH, TITAN_BOSSES, type TitanBoss } from './foes';
import { aheadX, aheadZ, breakCast, headingTo, hitDamage, stand, windUp } from './footwork';
import { FROST_ABILITIES } from './frostqueen';
import { GIANT_ABILITIES } from './giant';
import { levelOf } from './layout';
import { STEP, TIME_EPS } from './numbers';
import { arenaEncounter, edgeDistance, isTargetable, pushEvent, unitById } from './state';
import type { AreaShape, FoeUnit, TitanState, Unit } from './types';
import { spawnFoe } from './units';
import { VOID_ABILITIES } from './voidlord';
import { ALOFT, flyOver, WYRM_ABILITIES } from './wyrm';

/** The titans: how they choose among their moves, grow angrier, stagger, and what they do in between. */

const BOSS_ABILITIES: Readonly<Record<BossId, readonly BossAbility[]>> = {
  giant: GIANT_ABILITIES,
  frost: FROST_ABILITIES,
  wyrm: WYRM_ABILITIES,
  void: VOID_ABILITIES,
};

/** What each phase calls for at once. */
const PHASE_CALLS: Readonly<Record<BossId, readonly (readonly string[])[]>> = {
  giant: [[], ['giant_call']],
  frost: [[], ['frost_call', 'frost_storm']],
  wyrm: [[], ['wyrm_flight'], ['wyrm_flight']],
  void: [[], ['void_call'], ['void_collapse']],
};

/** Near enough for a blow; beyond it those who can, shoot. */
const ARM = 3.2;
/**
 * Loaded into foe.a when the stagger meter fills and counted down by STEP.
 */
const STAGGERED = 3;
/** After a move it stays where it is for a moment: the time to strike back. */
const OPENING = 0.5;

/**
 * A foe whose def is no known boss id is handled as a giant, so the lookups by BossId below find
 * an entry.
 */
const bossId = (boss: FoeUnit): BossId => (isBossId(boss.foe.def) ? boss.foe.def : 'giant');

/**
 * Health and damage grow linearly with the arena index: index 0 gets the plain scaled values,
 * index 2 gets twice SECTION_GROWTH on top. Without an arena at that index a giant appears at the
 * origin and keeps its default facing.
 */
export function spawnBoss(run: TitanState, index: number): FoeUnit {
  const arena = levelOf(run).arenas[index];
  const id: BossId = arena && isBossId(arena.boss) ? arena.boss : 'giant';
  const def = TITAN_BOSSES[id];
  const enc = arenaEncounter(run, index);
  const x = arena?.x ?? 0;
  const z = arena?.z ?? 0;
  const { sc } = run;
  const body = {
    kind: 'boss',
    look: def.look,
    x,
    z,
    y: def.fly,
    r: def.r,
    cd: def.cd,
    range: def.range,
    speed: def.speed,
    hp: def.hp * sc.dps * sc.hp * (1 + SECTION_GROWTH.hp * index),
    atk: def.hit * sc.ref * sc.dmg * (1 + SECTION_GROWTH.dmg * index),
  } as const;
  // Abilities start on their `first` delay, not ready at once. The zeros behind them mean an empty
  // queue, no pause and not yet engaged.
  const cds = [...BOSS_ABILITIES[id].map(({ first }) => first), ...new Array<number>(SLOT.count).fill(0)];
  const boss = spawnFoe(run, body, { def: id, enc, elite: true, stgMax: def.stgMax, cds });
  if (arena) boss.face = headingTo(boss, arena.inX, arena.inZ);
  return boss;
}

/**
 * The key joins the boss def and the line, for example axb.say.frost.p1 when the frost boss enters
 * phase 1.
 */
function say(run: TitanState, boss: FoeUnit, line: string): void {
  pushEvent(run, { k: 'say', id: boss.id, key: `axb.say.${boss.foe.def}.${line}` });
}

/**
 * No skill stops a titan on the spot: stuns fill its meter, and a full one breaks its cast and brings it to its knees.
 * `a` is the time it still needs to get up.
 */
function staggered(run: TitanState, boss: FoeUnit): boolean {
  const { foe, st } = boss;
  // While it is down, st.stun is overwritten with the time left, so stuns landing now neither
  // lengthen the fall nor fill the meter. In the step where foe.a reaches 0 this gives false and
  // the titan acts again at once.
  if (foe.a > 0) {
    foe.a = Math.max(0, foe.a - STEP);
    st.stun = foe.a;
    return foe.a > 0;
  }
  if (st.stun <= 0) return false;
  // Stun time turns into meter one to one: a stun of 1.5 adds 1.5 to stg, capped at stgMax. The
  // stun itself is then cleared, so below a full meter the titan goes on with its step.
  foe.stg = Math.min(foe.stgMax, foe.stg + st.stun);
  st.stun = 0;
  if (foe.stg < foe.stgMax - TIME_EPS) return false;
  foe.stg = 0;
  foe.a = STAGGERED;
  st.stun = STAGGERED;
  // With no cast to break, the interrupt is announced from here.
  if (foe.cast) breakCast(run, boss);
  else pushEvent(run, { k: 'interrupt', id: boss.id });
  // A beam lives on its caster's will.
  run.haz = run.haz.filter((hazard) => hazard.src !== boss.id || hazard.spin === 0);
  return true;
}

/**
 * Runs just after the phase number rises. Abilities that belong to the new phase start their
 * `first` delay now, since growAngry has been counting it down since the spawn.
 */
function bossPhaseStart(boss: FoeUnit, abilities: readonly BossAbility[]): void {
  const { foe } = boss;
  const base = abilities.length;
  abilities.forEach((ability, i) => {
    if ((ability.ph ?? 0) === foe.phase) foe.cds[i] = ability.first;
  });
  for (const id of PHASE_CALLS[bossId(boss)][foe.phase] ?? []) {
    // Stored as index + 1, because 0 marks an empty slot; an id not in the list yields 0 and
    // queues nothing.
    const call = abilities.findIndex((ability) => ability.id === id) + 1;
    // The first call takes `queue`, the next waits in `queued`. PHASE_CALLS gives no boss more
    // than two calls over all its phases, so two slots are enough even if several phases begin in
    // one step.
    foe.cds[base + (foe.cds[base + SLOT.queue] === 0 ? SLOT.queue : SLOT.queued)] = call;
  }
}

function growAngry(run: TitanState, boss: FoeUnit, def: TitanBoss, abilities: readonly BossAbility[]): void {
  const { foe } = boss;
  // The fight time allowed grows with the root of the health scale: with sc.hp at 4 the titan
  // enrages after twice def.enrage.
  if (!foe.enraged && foe.fightT >= def.enrage * Math.sqrt(run.sc.hp)) {
    foe.enraged = true;
    pushEvent(run, { k: 'enrage', id: boss.id });
    say(run, boss, 'enrage');
  }
  const rate = foe.enraged ? ENRAGE_RATE : 1;
  const kept = abilities.length;
  for (let i = 0; i < foe.cds.length; i++) {
    const left = foe.cds[i] ?? 0;
    // Cooldowns, pause and rest are times and run down here. The queue slots hold ability numbers
    // and `engaged` is a flag, so counting those down would corrupt them.
    const counts = i < kept || i === kept + SLOT.pause || i === kept + SLOT.rest;
    if (counts && left > 0) foe.cds[i] = left - STEP * rate;
  }
  // One heavy blow can cross several thresholds. With thresholds of 0.6 and 0.3, a drop from 70%
  // to 20% health starts both phases in order, each with its own event and calls.
  for (let next = def.phases[foe.phase]; next !== undefined && boss.hp < boss.maxHp * next; ) {
    foe.phase++;
    pushEvent(run, { k: 'phase', id: boss.id, phase: foe.phase });
    say(run, boss, `p${foe.phase}`);
    bossPhaseStart(boss, abilities);
    next = def.phases[foe.phase];
  }
}

/**
 * Keeps where the target stood when the cast began. If the target can no longer be hit, the titan
 * aims at its own position and keeps its facing. The cast is stored and the titan turned before
 * `start` runs, so that hook finds both in place.
 */
function bossCast(run: TitanState, boss: FoeUnit, ability: BossAbility, dur: number, tgt: number): void {
  const { foe } = boss;
  const found = unitById(run, tgt);
  const target = isTargetable(found) ? found : boss;
  const face = target === boss ? boss.face : headingTo(boss, target.x, target.z);
  const cast = { ab: ability.id, t: 0, dur, x: target.x, z: target.z, face, tgt, tele: [] };
  foe.cast = cast;
  // Counts back from the end of cds, as the ability list is not at hand here; it is the same entry
  // as abilities.length + SLOT.beats.
  foe.cds[foe.cds.length - SLOT.count + SLOT.beats] = 0;
  if (ability.id !== 'wyrm_tail' && ability.id !== 'wyrm_flight') boss.face = face;
  stand(boss);
  pushEvent(run, { k: 'cast', id: boss.id, ab: ability.id, dur });
  ability.start?.(run, boss, target, cast);
}

/** A queued move first, otherwise any that is ready, each as likely as the next. */
function nextMove(run: TitanState, boss: FoeUnit, target: Unit, abilities: readonly BossAbility[]): number {
  // Gives an index into abilities, or -1 for no move. Queued moves skip the cooldown, phase and
  // `ok` checks and are the only ones begun while aloft.
  const { foe } = boss;
  const first = abilities.length + SLOT.queue;
  const second = abilities.length + SLOT.queued;
  const queued = foe.cds[first] ?? 0;
  if (queued > 0) {
    foe.cds[first] = foe.cds[second] ?? 0;
    foe.cds[second] = 0;
    return queued - 1;
  }
  if (foe.mode === ALOFT) return -1;
  let choice = -1;
  let candidates = 0;
  for (let i = 0; i < abilities.length; i++) {
    const ability = abilities[i];
    if (!ability || ability.forced || (foe.cds[i] ?? 0) > 0 || foe.phase < (ability.ph ?? 0)) continue;
    if (ability.ok && !ability.ok(run, boss, target)) continue;
    candidates++;
    // Picks evenly in one pass: the second candidate replaces the first with chance 1/2, the third
    // replaces the choice with chance 1/3. With three ready, each ends up at 1/3.
    if (rand(run) * candidates < 1) choice = i;
  }
  return choice;
}

function startMove(run: TitanState, boss: FoeUnit, target: Unit, abilities: readonly BossAbility[]): boolean {
  const { foe } = boss;
  const index = nextMove(run, boss, target, abilities);
  const ability = abilities[index];
  if (!ability) return false;
  // Charged when the cast begins, so it already runs down during the cast. From phase 2 on the
  // frost boss waits 0.7 of it: 10 becomes 7.
  foe.cds[index] = ability.cd * (foe.def === 'frost' && foe.phase >= 2 ? 0.7 : 1);
  bossCast(run, boss, ability, ability.fix ? ability.cast : windUp(run, ability.cast), target.id);
  return true;
}

/** How far each likes to stand from its prey: closer than `near` it backs away, farther than `far` it follows. */
const STANDOFF: Readonly<Record<BossId, { far: number; near: number; back: number }>> = {
  giant: { far: 1.2, near: -9, back: 0 },
  frost: { far: 11, near: 6, back: -0.6 },
  wyrm: { far: 1.2, near: -9, back: 0 },
  void: { far: 9, near: 3, back: -0.4 },
};

/**
 * Sets the walking direction, scaled by `factor`, which lets a cast slow the walk.
 */
function bossChase(boss: FoeUnit, target: Unit, factor: number): void {
  const { foe } = boss;
  // From phase 2 the void boss returns towards its home point when more than 10 away, and leaves
  // its target alone until then.
  if (foe.def === 'void' && foe.phase >= 2) {
    const dx = foe.hx - boss.x;
    const dz = foe.hz - boss.z;
    const d = Math.sqrt(dx * dx + dz * dz);
    if (d > 10) {
      boss.mx = (dx / d) * factor;
      boss.mz = (dz / d) * factor;
      return;
    }
  }
  const { far, near, back } = STANDOFF[bossId(boss)];
  const room = edgeDistance(boss, target);
  // 1 walks in, a negative value backs off, 0 holds. The frost boss follows at a gap of 12, holds
  // at 8 and retreats at 0.6 speed at 5. Aloft, it closes to a gap of 1 and does not back off.
  const approach = room > (foe.mode === ALOFT ? 1 : far) ? 1 : foe.mode !== ALOFT && room < near ? back : 0;
  const dx = target.x - boss.x;
  const dz = target.z - boss.z;
  // The floor avoids a division by zero when both stand on the same spot.
  const d = Math.max(Math.sqrt(dx * dx + dz * dz), 1e-4);
  boss.mx = (dx / d) * approach * factor;
  boss.mz = (dz / d) * approach * factor;
}

/**
 * One shape and one list serve all titans' blows; bossAttack sets position, reach and facing
 * before each use.
 */
const cleave: AreaShape = { shape: 'cone', x: 0, z: 0, r: 0, r0: 0, w: 0, ang: 0.65, face: 0 };
const struck: Unit[] = [];

function bossAttack(run: TitanState, boss: FoeUnit, target: Unit): void {
  const { def } = boss.foe;
  boss.atkT = boss.cd;
  if (def !== 'frost' && edgeDistance(boss, target) <= ARM) {
    boss.swing = 1;
    pushEvent(run, { k: 'swing', src: boss.id, dst: target.id });
    cleave.x = boss.x;
    cleave.z = boss.z;
    cleave.r = boss.r + 3.5;
    cleave.face = boss.face;
    unitsInShape(run, 0, cleave, struck);
    // The chosen target is hit even if the cone misses it, and the check keeps it from being hit
    // twice.
    if (!struck.includes(target)) struck.push(target);
    for (const hero of struck) dealDamage(run, boss, hero, hitDamage(boss), 'melee');
    return;
  }
  boss.swing = 2;
  addShot(run, {
    x: aheadX(boss, boss.r * 0.6),
    z: aheadZ(boss, boss.r * 0.6),
    y: boss.y + 4,
    tgt: target.id,
    spd: 17,
    dmg: hitDamage(boss, def === 'void' ? 0.9 : 1),
    src: boss.id,
    hits: 0,
    kind: def === 'frost' ? 'frostbolt' : 'shadowbolt',
    life: 2.5,
  });
}

/**
 * Movement follows the present target, which may differ from the one stored in the cast. With no
 * target the cast still runs on.
 */
function castOn(run: TitanState, boss: FoeUnit, target: Unit | undefined, abilities: readonly BossAbility[]): void {
  const { foe } = boss;
  const cast = foe.cast;
  const ability = abilities.find(({ id }) => id === cast?.ab);
  if (!cast || !ability) {
    foe.cast = null;
    return;
  }
  cast.t += STEP;
  if (ability.move !== undefined && target) bossChase(boss, target, ability.move);
  else stand(boss);
  ability.tick?.(run, boss, cast);
  // `tick` may have broken or replaced the cast; its end must not run then.
  if (foe.cast !== cast || cast.t < cast.dur - TIME_EPS) return;
  // Cleared before `end`, so a new cast begun there is not wiped out.
  foe.cast = null;
  // Pause holds back the next move, rest holds back the feet. After a move it stands for 0.5, then
  // may walk and strike until 1.1 is over, or 0.8 from phase 2. Enraged, both run down faster.
  foe.cds[abilities.length + SLOT.pause] = foe.phase >= 2 ? 0.8 : 1.1;
  foe.cds[abilities.length + SLOT.rest] = OPENING;
  ability.end?.(run, boss, cast);
}

/**
 * Resting stops the walk but not the plain attacks.
 */
function prowl(run: TitanState, boss: FoeUnit, target: Unit, def: TitanBoss, resting: boolean): void {
  const { foe } = boss;
  if (resting) stand(boss);
  else bossChase(boss, target, 1);
  const rate = foe.enraged ? ENRAGE_RATE : 1;
  const heading = headingTo(boss, target.x, target.z);
  if (boss.mx === 0 && boss.mz === 0) boss.face = turnToward(boss.face, heading, 2.5 * STEP * rate);
  // This adds to the turn above: standing, the giant turns at 2.5 + 1.5 = 4 radians a second, and
  // it also turns while walking.
  if (foe.def === 'giant' && foe.phase >= 2) boss.face = turnToward(boss.face, heading, 1.5 * STEP * rate);
  const room = edgeDistance(boss, target);
  if (boss.atkT > 0 || room > def.range) return;
  // A melee blow waits until the target is within 0.7 radians of the facing; shots go off at any
  // angle.
  if (room > ARM || foe.def === 'frost' || Math.abs(angleDiff(boss.face, heading)) < 0.7) bossAttack(run, boss, target);
}

/**
 * The order matters: growAngry comes before the stagger check, so cooldowns and phases go on while
 * the titan kneels, and calls queued meanwhile wait until it is up.
 */
export function bossThink(run: TitanState, boss: FoeUnit): void {
  const { foe } = boss;
  if (foe.aggro === 0) {
    stand(boss);
    return;
  }
  const def = TITAN_BOSSES[bossId(boss)];
  const abilities = BOSS_ABILITIES[def.id];
  const engaged = abilities.length + SLOT.engaged;
  if (foe.cds[engaged] === 0) {
    foe.cds[engaged] = 1;
    say(run, boss, 'engage');
  }
  growAngry(run, boss, def, abilities);
  if (staggered(run, boss)) {
    stand(boss);
    return;
  }
  if (!foe.cast && foe.mode === ALOFT) flyOver(run, boss);
  const target = foeTarget(run, boss);
  // foeTarget favours the target remembered here, which keeps the titan from flipping between
  // heroes of similar threat.
  if (target) boss.target = target.id;
  if (foe.cast) {
    castOn(run, boss, target, abilities);
    return;
  }
  if (!target) {
    stand(boss);
    return;
  }
  if ((foe.cds[abilities.length + SLOT.pause] ?? 0) <= 0 && startMove(run, boss, target, abilities)) return;
  prowl(run, boss, target, def, (foe.cds[abilities.length + SLOT.rest] ?? 0) > 0);
}
