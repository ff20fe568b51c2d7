/*
 * Decides, step by step, what a pack monster does. mobThink is the entry and its order is the
 * priority: stun, a running cast, idling, the way home, and last a target to fight. fightBy then
 * picks shooting, blowing up, charging or close combat by the monster's kind. Attacks with a
 * wind-up start a cast together with a ground warning, and mobCastTick carries the cast on in
 * later steps. Cooldown slots, mode and aggro live on the foe itself, and settleHome puts them
 * back when a chase is given up.
 */
import { fastCos, fastSin } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { addShot } from './areas';
import { dealDamage, fallUnit, foeTarget } from './damage';
import {
  CHARGE_DMG,
  MOB_BLAST_KIND,
  MOB_CHARGE_DMG,
  MOB_SLAM_DMG,
  PACK_HP_MUL,
  SECTION_GROWTH,
  TITAN_MOBS,
  type TitanMob,
} from './foes';
import {
  abilityDamage,
  aheadX,
  aheadZ,
  breakCast,
  faceToward,
  headingTo,
  hitDamage,
  hunt,
  ofArena,
  stand,
  startCast,
  walkPath,
  walkToward,
  warn,
  windUp,
} from './footwork';
import { levelOf } from './layout';
import { STEP, TIME_EPS } from './numbers';
import { edgeDistance, isFoe, isTargetable, pushEvent, unitById } from './state';
import type { FoeUnit, HeroUnit, TitanState, Unit } from './types';
import { spawnFoe } from './units';

/** The monsters that stand in packs along the path and come to the aid of the titans. */

/** What a mob keeps in its cooldown slots. */
const BLOWS = 0;
/**
 * Time until a new spot is chosen; it runs down only while the mob idles.
 */
const STROLL = 2;
/**
 * Runs down on each call of mobThink, even while stunned or casting.
 */
const CHARGE = 3;

/** A mob's state of mind. */
const HOMEWARD = 1;
/** A lancer's charge: ten metres, in whole steps. */
const RUSH = { steps: 12, speed: 25 } as const;
/** A pack gives up a chase this far from home. */
const LEASH = 45;

const defOf = (mob: FoeUnit): TitanMob => TITAN_MOBS[mob.foe.def] ?? (TITAN_MOBS.cut as TitanMob);

export function spawnMob(run: TitanState, id: string, x: number, z: number, enc: number): FoeUnit {
  const def = TITAN_MOBS[id] ?? (TITAN_MOBS.cut as TitanMob);
  const { sc } = run;
  const level = levelOf(run);
  const pack = level.packs[enc];
  // Encounter numbers count the packs first and the arenas after them. On the titan map with its
  // 12 packs, 13 is the second arena and so section 1. Helpers in an arena go without the health
  // factor for packs.
  const section = pack ? pack.sec : Math.max(0, enc - level.packs.length);
  const body = {
    kind: 'mob',
    look: def.look,
    x,
    z,
    y: def.fly,
    r: def.r,
    cd: def.cd,
    range: def.range,
    speed: def.speed,
    hp: def.hp * sc.dps * sc.hp * (pack ? PACK_HP_MUL : 1) * (1 + SECTION_GROWTH.hp * section),
    atk: def.hit * sc.ref * sc.dmg * (1 + SECTION_GROWTH.dmg * section),
  } as const;
  // Random starting times keep the monsters of a pack from strolling and charging in step.
  const stroll = 2 + 2 * rand(run);
  const charge = 2 * rand(run);
  return spawnFoe(run, body, { def: id, enc, elite: def.elite, a: x, b: z, cds: [0, 0, stroll, charge] });
}

/** An unpulled mob saunters about its post; `a` and `b` are where it is going. */
function idle(run: TitanState, mob: FoeUnit): void {
  const { foe } = mob;
  const dx = foe.a - mob.x;
  const dz = foe.b - mob.z;
  // Within 0.4 of the spot it stops, so it does not jitter around it.
  if (dx * dx + dz * dz > 0.16) walkToward(mob, foe.a, foe.b, 0.3);
  else stand(mob);
  const left = (foe.cds[STROLL] ?? 0) - STEP;
  foe.cds[STROLL] = left;
  if (left > 0) return;
  foe.cds[STROLL] = randRange(run, 3, 7);
  // Measured from home and not from where the mob stands, so it cannot drift away over time.
  foe.a = foe.hx + randRange(run, -1.6, 1.6);
  foe.b = foe.hz + randRange(run, -1.6, 1.6);
}

function mobCastTick(run: TitanState, mob: FoeUnit): void {
  const { foe } = mob;
  const cast = foe.cast;
  if (!cast) return;
  cast.t += STEP;
  // Only a bomber keeps after its prey during the cast, at 0.55 of its pace; the others stand
  // still.
  const prey = cast.ab === 'mob_boom' ? unitById(run, cast.tgt) : undefined;
  if (isTargetable(prey) && edgeDistance(mob, prey) > 0.8) walkToward(mob, prey.x, prey.z, 0.55);
  else stand(mob);
  if (cast.t < cast.dur - TIME_EPS) return;
  // The cast is over first: a fall takes the warnings of a running cast with it, and this blast is yet to come.
  foe.cast = null;
  if (cast.ab === 'mob_boom') fallUnit(run, mob, undefined);
  if (cast.ab !== 'mob_charge') return;
  mob.dashT = RUSH.steps * STEP;
  mob.dashX = fastSin(cast.face) * RUSH.speed;
  mob.dashZ = fastCos(cast.face) * RUSH.speed;
  // Set when the ride begins, not when it is announced, so a charge broken off by a stun leaves
  // the cooldown at zero and can be tried again.
  foe.cds[CHARGE] = randRange(run, 5, 7);
  // Holds back the next blow for a moment after the ride.
  mob.atkT = Math.max(mob.atkT, 0.6);
}

function settleHome(run: TitanState, mob: FoeUnit): void {
  const { foe, st } = mob;
  stand(mob);
  mob.hp = mob.maxHp;
  mob.target = -1;
  // Damage over time ends here too, or it would go on eating at the restored health.
  st.dotT = 0;
  st.dotDps = 0;
  st.dotSrc = -1;
  foe.aggro = 0;
  foe.mode = 0;
  foe.thr.fill(0);
  foe.cds[BLOWS] = 0;
  foe.a = foe.hx;
  foe.b = foe.hz;
  const encounter = run.encs[foe.enc];
  // The encounter goes back to state 1 once no living member has aggro left. This mob's own was
  // cleared above, so the last one home makes the change.
  if (encounter?.st !== 2) return;
  for (const id of encounter.ids) {
    const other = unitById(run, id);
    if (other?.alive && isFoe(other) && other.foe.aggro !== 0) return;
  }
  encounter.st = 1;
}

function mobReturn(run: TitanState, mob: FoeUnit): void {
  const { hx, hz } = mob.foe;
  // A tenth of full health per unit of time on the way; arriving fills up the rest.
  mob.hp = Math.min(mob.maxHp, mob.hp + mob.maxHp * 0.1 * STEP);
  if ((mob.x - hx) * (mob.x - hx) + (mob.z - hz) * (mob.z - hz) > 1.5 * 1.5) walkPath(run, mob, hx, hz, 1);
  else settleHome(run, mob);
}

function shootOrCast(run: TitanState, mob: FoeUnit, def: TitanMob, target: HeroUnit, d: number): void {
  // Comes half a unit further in than its range before it stops to attack.
  if (d > def.range - 0.5) {
    hunt(run, mob, target);
    return;
  }
  // The negative pace backs away from a target that comes too close, while the next line keeps the
  // mob facing it.
  if (d < 2.5) walkToward(mob, target.x, target.z, -0.8);
  else stand(mob);
  faceToward(mob, target);
  if (mob.atkT > 0) return;
  mob.atkT = mob.cd;
  if (def.ai === 'ranged') {
    mob.swing = 2;
    addShot(run, {
      x: mob.x,
      z: mob.z,
      y: mob.y + 1,
      tgt: target.id,
      spd: 18,
      dmg: hitDamage(mob),
      src: mob.id,
      hits: 0,
      kind: def.look,
      life: 2.5,
    });
    return;
  }
  const ash = mob.foe.def === 'ash';
  // The cast binds the mob for 0.6, while the warning gets a wind-up of 1.4. The circle stays
  // where the target stood at the start, so walking out of it helps.
  startCast(run, mob, ash ? 'mob_ash' : 'mob_rock', 0.6, target.x, target.z, target.id);
  const blast = warn(run, mob, {
    shape: 'circle',
    x: target.x,
    z: target.z,
    r: ash ? 2.6 : 3.2,
    dur: windUp(run, 1.4),
    dmg: hitDamage(mob),
    kind: MOB_BLAST_KIND[mob.foe.def] ?? 'rock',
  });
  if (ash) blast.leave = { dur: 5, dps: abilityDamage(run, mob, 0.04), slow: 0.2, kind: 'fire' };
}

function blowUp(run: TitanState, mob: FoeUnit, target: HeroUnit, d: number): void {
  if (d > 2) {
    hunt(run, mob, target);
    return;
  }
  // Cast and warning share one duration, so the bomber falls when its circle runs out; the circle
  // follows it until then.
  const dur = windUp(run, 1);
  startCast(run, mob, 'mob_boom', dur, target.x, target.z, target.id);
  warn(run, mob, {
    shape: 'circle',
    x: mob.x,
    z: mob.z,
    r: 3,
    dur,
    dmg: hitDamage(mob),
    kind: 'fire',
    knock: 5,
    follow: mob.id,
    lock: 0.35,
  });
}

/** Lancers ride at the one who keeps farthest away, as far as their run carries. */
function chargeTarget(run: TitanState, mob: FoeUnit): Unit | undefined {
  let choice: Unit | undefined;
  // Doubles as the lower limit: of heroes at 2, 6, 9 and 12 the one at 9 is chosen. At equal
  // distance the lower slot stays.
  let farthest = 3;
  for (let slot = 0; slot < 4; slot++) {
    const hero = run.units[slot];
    if (!isTargetable(hero)) continue;
    const d = edgeDistance(mob, hero);
    if (d <= farthest || d > 10) continue;
    farthest = d;
    choice = hero;
  }
  return choice;
}

function charge(run: TitanState, mob: FoeUnit, target: Unit): void {
  // The direction is fixed now and the warned line drawn along it, so the target can step aside
  // during the wind-up.
  const face = headingTo(mob, target.x, target.z);
  const dur = windUp(run, 0.9);
  mob.face = face;
  startCast(run, mob, 'mob_charge', dur, target.x, target.z, target.id);
  warn(run, mob, {
    shape: 'line',
    x: mob.x,
    z: mob.z,
    r: 12,
    w: 1.2,
    face,
    dur,
    dmg: abilityDamage(run, mob, MOB_CHARGE_DMG[mob.foe.def] ?? CHARGE_DMG),
    kind: MOB_BLAST_KIND[mob.foe.def] ?? 'slam',
    knock: 7,
  });
}

/** Every third blow of some is a heavy one; elites take turns between the ground before them and all around their front. */
function specialBlow(run: TitanState, mob: FoeUnit, target: HeroUnit, share: number, blows: number): void {
  const { elite } = mob.foe;
  // Blows arrive here as multiples of 3. For an elite the 3rd gives 1, a slam, and the 6th gives
  // 2, a cone; others always slam.
  const cone = elite && (blows / 3) % 2 === 0;
  const dur = windUp(run, elite ? 1 : 0.85);
  // Turned first, because the circle is placed ahead of the mob.
  mob.face = headingTo(mob, target.x, target.z);
  startCast(run, mob, cone ? 'mob_cone' : 'mob_slam', dur, target.x, target.z, target.id);
  const reach = mob.r + 1;
  warn(run, mob, {
    shape: cone ? 'cone' : 'circle',
    x: cone ? mob.x : aheadX(mob, reach),
    z: cone ? mob.z : aheadZ(mob, reach),
    r: cone ? mob.r + 5 : elite ? 3.2 : 2.6,
    ang: cone ? 0.75 : 0,
    face: mob.face,
    dur,
    dmg: abilityDamage(run, mob, share),
    kind: MOB_BLAST_KIND[mob.foe.def] ?? 'slam',
    knock: cone ? 6 : 5,
  });
}

function closeCombat(run: TitanState, mob: FoeUnit, def: TitanMob, target: HeroUnit, d: number): void {
  if (d > def.range) {
    hunt(run, mob, target);
    return;
  }
  stand(mob);
  faceToward(mob, target);
  // It keeps turning with the target while it waits for the next blow.
  if (mob.atkT > 0) return;
  mob.atkT = mob.cd;
  const special = MOB_SLAM_DMG[mob.foe.def];
  if (special !== undefined) {
    // Counted only for kinds with an entry in MOB_SLAM_DMG, and set back to 0 on settling at home.
    const blows = (mob.foe.cds[BLOWS] ?? 0) + 1;
    mob.foe.cds[BLOWS] = blows;
    if (blows % 3 === 0) {
      specialBlow(run, mob, target, special, blows);
      return;
    }
  }
  mob.swing = 1;
  pushEvent(run, { k: 'swing', src: mob.id, dst: target.id });
  dealDamage(run, mob, target, hitDamage(mob), 'melee');
}

export function mobThink(run: TitanState, mob: FoeUnit): void {
  const { foe } = mob;
  const def = defOf(mob);
  foe.cds[CHARGE] = Math.max(0, (foe.cds[CHARGE] ?? 0) - STEP);
  if (mob.st.stun > 0) {
    breakCast(run, mob);
    stand(mob);
    return;
  }
  // A begun cast is played out before aggro, leash or target are looked at, so losing the target
  // does not stop it.
  if (foe.cast) {
    mobCastTick(run, mob);
    return;
  }
  if (foe.aggro === 0) {
    idle(run, mob);
    return;
  }
  // Checked before a target is sought, so a mob on its way home does not turn round for a hero
  // here.
  if (foe.mode === HOMEWARD) {
    mobReturn(run, mob);
    return;
  }
  const target = foeTarget(run, mob);
  const astray = (mob.x - foe.hx) * (mob.x - foe.hx) + (mob.z - foe.hz) * (mob.z - foe.hz) > LEASH * LEASH;
  // Monsters of an arena do not go home, however far they stray; without a target they stand and
  // wait.
  if ((!target || astray) && !ofArena(run, mob)) {
    foe.mode = HOMEWARD;
    foe.t = 0;
    mob.target = -1;
    mobReturn(run, mob);
    return;
  }
  mob.target = target ? target.id : -1;
  if (!target) {
    stand(mob);
    return;
  }
  fightBy(run, mob, def, target);
}

function fightBy(run: TitanState, mob: FoeUnit, def: TitanMob, target: HeroUnit): void {
  const d = edgeDistance(mob, target);
  if (def.ai === 'ranged' || def.ai === 'caster') {
    shootOrCast(run, mob, def, target, d);
    return;
  }
  if (def.ai === 'bomber') {
    blowUp(run, mob, target, d);
    return;
  }
  // When the cooldown still runs or nobody is between 3 and 10 away, a charger fights at close
  // quarters like the rest.
  const rideAt = def.ai === 'charger' && (mob.foe.cds[CHARGE] ?? 0) <= 0 ? chargeTarget(run, mob) : undefined;
  if (rideAt) charge(run, mob, rideAt);
  else closeCombat(run, mob, def, target, d);
}
