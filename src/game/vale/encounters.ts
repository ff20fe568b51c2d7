/*
 * Moves each fight through its states, kept in st: 0 not yet spawned, 1 spawned and waiting, 2
 * fighting, 3 cleared. run.encs lists the packs first and the arenas after them, and
 * updateEncounters walks that list, spawning foes as the party comes near and noticing when they
 * have fallen. An arena also closes through run.seal, which holds its index, or -1 while none is
 * closed. checkWipe takes one STEP off its countdown per call, then puts running fights back to 0
 * and the party back at its fire.
 */
import { fastAtan2, PI } from '../../core/math';
import { spawnBoss } from './bosses';
import { fallUnit, pullFoe } from './damage';
import { spawnGuards } from './guards';
import { levelOf } from './layout';
import { dropPackLoot } from './loot';
import { spawnMob } from './mobs';
import { PARTY_GAP } from './newrun';
import { STEP, TIME_EPS } from './numbers';
import { recoverAfterBoss, recoverAfterFight } from './recovery';
import { arenaEncounter, freshStatus, gatesOf, heroAt, isActive, isFoe, pushEvent, unitById } from './state';
import type { Encounter, FoeUnit, HeroUnit, LevelArena, LevelPack, TitanState } from './types';
import { walkableLine } from './walk';

/** The fights along the way: packs that sleep until somebody comes near, and arenas that close behind the party. */

const WAKE = 75;
/** So far inside its rim an arena closes. */
const ENTERED = 3;
/** Whoever stands so far inside already stays where he is. */
const INSIDE = 1.2;
const ENTRY_DEPTH = 3;
const WIN_DELAY = 5;
const WIPE_DELAY = 4;

/**
 * Compares squares to spare the root; the rim itself counts as inside. d must not be negative,
 * because squaring would hide the sign.
 */
const within = (dx: number, dz: number, d: number): boolean => dx * dx + dz * dz <= d * d;

/** Whether anybody on his feet is this near. */
function partyNear(run: TitanState, x: number, z: number, d: number): boolean {
  for (let slot = 0; slot < 4; slot++) {
    const hero = run.units[slot];
    if (isActive(hero) && within(hero.x - x, hero.z - z, d)) return true;
  }
  return false;
}

/**
 * An id that no longer leads to a foe gives undefined, which callers treat like a fallen one.
 */
function foeOf(run: TitanState, id: number | undefined): FoeUnit | undefined {
  const unit = id === undefined ? undefined : unitById(run, id);
  return unit && isFoe(unit) ? unit : undefined;
}

/** A pack sends its first one still standing; an arena its boss. */
function firstFoe(run: TitanState, { ids }: Encounter): FoeUnit | undefined {
  for (const id of ids) {
    const foe = foeOf(run, id);
    if (foe?.alive) return foe;
  }
  return undefined;
}

/**
 * With engaged set, only foes whose aggro is not 0 count. tickPack asks both ways to tell a beaten
 * pack from one that has calmed down.
 */
function anyAlive(run: TitanState, { ids }: Encounter, engaged: boolean): boolean {
  for (const id of ids) {
    const foe = foeOf(run, id);
    if (foe?.alive && (!engaged || foe.foe.aggro !== 0)) return true;
  }
  return false;
}

const fighting = (run: TitanState): boolean => run.encs.some(({ st }) => st === 2);

function seesFrom(run: TitanState, hero: HeroUnit, x: number, z: number): boolean {
  return walkableLine(levelOf(run), gatesOf(run), hero.x, hero.z, x, z);
}

/**
 * The first hero who is near enough with a walkable line pulls one foe, and that ends the check
 * for this step.
 */
function checkPackAggro(run: TitanState, pack: LevelPack, encounter: Encounter): void {
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!hero || !isActive(hero)) continue;
    if (within(hero.x - pack.x, hero.z - pack.z, pack.aggro) && seesFrom(run, hero, pack.x, pack.z)) {
      const foe = firstFoe(run, encounter);
      if (foe) pullFoe(run, foe);
      return;
    }
    // Mobs stand off the pack's centre, so each is measured too: with an aggro of 10, a hero 13
    // from the centre is only 9 from a mob standing 4 out on his side.
    for (const id of encounter.ids) {
      const foe = foeOf(run, id);
      if (!foe?.alive || !within(hero.x - foe.x, hero.z - foe.z, pack.aggro)) continue;
      if (!seesFrom(run, hero, foe.x, foe.z)) continue;
      pullFoe(run, foe);
      return;
    }
  }
}

/** True when the pack was cleared in this step. */
function tickPack(run: TitanState, pack: LevelPack, index: number, encounter: Encounter): boolean {
  if (encounter.st === 0) {
    if (!partyNear(run, pack.x, pack.z, WAKE)) return false;
    for (const { def, dx, dz } of pack.mobs) spawnMob(run, def, pack.x + dx, pack.z + dz, index);
    encounter.st = 1;
  } else if (encounter.st === 1) checkPackAggro(run, pack, encounter);
  else if (encounter.st === 2) {
    // Must come before the calm test below: with nobody alive that one holds as well, and a beaten
    // pack would go back to waiting without its loot.
    if (!anyAlive(run, encounter, false)) {
      encounter.st = 3;
      dropPackLoot(run, pack);
      return true;
    }
    // All who still live have lost interest, so the pack waits to be pulled again.
    if (!anyAlive(run, encounter, true)) encounter.st = 1;
  }
  return false;
}

/** True when the arena was cleared in this step. */
function tickArena(run: TitanState, arena: LevelArena, index: number, encounter: Encounter): boolean {
  if (encounter.st === 0) {
    if (!partyNear(run, arena.x, arena.z, WAKE)) return false;
    if (arena.boss === 'guards') spawnGuards(run, index, arenaEncounter(run, index));
    else spawnBoss(run, index);
    encounter.st = 1;
    return false;
  }
  if (encounter.st === 3) return false;
  // A boss who was shot at from outside closes the ring as well: nobody picks him off from the door.
  const entered = encounter.st === 2 || partyNear(run, arena.x, arena.z, arena.r - ENTERED);
  // While a fight goes on, entered stays true; the test of seal is what keeps the arena from being
  // engaged anew at every step.
  if (run.seal < 0 && entered) {
    engageArena(run, index);
    return false;
  }
  if (encounter.st !== 2) return false;
  const first = encounter.ids[0] ?? -1;
  // Guards must all fall, but a boss arena ends with its first id, whatever else still stands;
  // defeatBoss fells the rest.
  const stands = arena.boss === 'guards' ? anyAlive(run, encounter, false) : foeOf(run, first)?.alive;
  if (stands) return false;
  defeatBoss(run, index, first);
  return true;
}

export function updateEncounters(run: TitanState): void {
  const { packs, arenas } = levelOf(run);
  let cleared = false;
  for (let i = 0; i < run.encs.length; i++) {
    const encounter = run.encs[i];
    if (!encounter) continue;
    const pack = packs[i];
    // With 6 packs, encs[6] belongs to arena 0.
    const arena = arenas[i - packs.length];
    // The tick stands left of the ||, so one cleared fight does not keep the later ones from being
    // ticked.
    if (pack) cleared = tickPack(run, pack, i, encounter) || cleared;
    else if (arena) cleared = tickArena(run, arena, i - packs.length, encounter) || cleared;
  }
  if (cleared && !run.kr && !fighting(run)) recoverAfterFight(run);
}

/** Closes an arena around the whole party. */
function engageArena(run: TitanState, index: number): void {
  const arena = levelOf(run).arenas[index];
  const encounter = run.encs[arenaEncounter(run, index)];
  if (!arena || !encounter) return;
  const boss = firstFoe(run, encounter);
  if (boss) pullFoe(run, boss);
  encounter.st = 2;
  run.seal = index;
  const ax = arena.x - arena.inX;
  const az = arena.z - arena.inZ;
  const length = Math.sqrt(ax * ax + az * az);
  // Unit vector from the way in towards the centre; if both are the same point, +x stands in to
  // avoid dividing by zero.
  const dx = length > 0 ? ax / length : 1;
  const dz = length > 0 ? az / length : 0;
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    // The fallen are brought in too. In an arena of radius 20 the ring closes once somebody is
    // within 17, and whoever is within 18.8 keeps his place.
    if (!hero || within(hero.x - arena.x, hero.z - arena.z, arena.r - INSIDE)) continue;
    const depth = ENTRY_DEPTH + (slot % 2) * 0.6;
    // Gives -2.25, -0.75, 0.75 and 2.25 across the way in, while depth alternates between 3 and
    // 3.6, so no two heroes land on one spot.
    const aside = (slot - 1.5) * 1.5;
    halt(hero);
    hero.x = arena.inX + dx * depth - dz * aside;
    hero.z = arena.inZ + dz * depth + dx * aside;
    hero.face = fastAtan2(arena.x - hero.x, arena.z - hero.z);
  }
  pushEvent(run, { k: 'engage', id: boss ? boss.id : -1, arena: index });
}

/**
 * For heroes who are set down elsewhere: a dash or roll begun at the old place must not carry on
 * at the new one.
 */
function halt(hero: HeroUnit): void {
  hero.vx = 0;
  hero.vz = 0;
  hero.kx = 0;
  hero.kz = 0;
  hero.dashT = 0;
  hero.dashX = 0;
  hero.dashZ = 0;
  hero.hero.rollT = 0;
  hero.hero.pend = null;
}

function defeatBoss(run: TitanState, index: number, bossId: number): void {
  const encounter = run.encs[arenaEncounter(run, index)];
  if (!encounter) return;
  encounter.st = 3;
  if (run.seal === index) run.seal = -1;
  run.stats.bossT[index] = run.time;
  pushEvent(run, { k: 'bossdead', id: bossId, arena: index });
  for (const id of encounter.ids) {
    const foe = foeOf(run, id);
    if (foe?.alive) fallUnit(run, foe, undefined);
  }
  // Drops only what this fight's own units caused. It follows the falls above, so anything a fall
  // leaves under these ids goes as well.
  const others = ({ src }: { src: number }) => !encounter.ids.includes(src);
  run.tele = run.tele.filter(others);
  run.haz = run.haz.filter(others);
  run.shots = run.shots.filter(others);
  if (!run.kr) {
    recoverAfterFight(run);
    recoverAfterBoss(run);
  }
  if (index === levelOf(run).arenas.length - 1) run.endT = WIN_DELAY;
}

/** Four seconds after the last hero fell the party starts over at its campfire; in a keep's passage it has lost. */
export function checkWipe(run: TitanState): void {
  // Once the last foe is beaten, whatever still burns takes nothing back.
  let saved = run.endT > 0;
  for (let slot = 0; slot < 4; slot++) if (isActive(run.units[slot])) saved = true;
  // A wipeT of 0 means that no countdown is running.
  if (run.wipeT === 0) {
    if (saved) return;
    run.wipeT = WIPE_DELAY;
    run.wipes++;
    pushEvent(run, { k: 'wipe' });
    return;
  }
  // Somebody is up again before the time ran out, so the wipe counted at the start is taken back.
  if (saved) {
    run.wipeT = 0;
    run.wipes--;
    return;
  }
  run.wipeT -= STEP;
  // Repeated subtraction may end a hair above zero, hence the small tolerance.
  if (run.wipeT > TIME_EPS) return;
  run.wipeT = 0;
  if (run.kr) {
    run.done = 3;
    pushEvent(run, { k: 'lose', why: 'wipe' });
    return;
  }
  resetFights(run);
  respawnParty(run);
}

function resetFights(run: TitanState): void {
  // bossT has one entry per arena, so the rest of the list are packs.
  const packs = run.encs.length - run.stats.bossT.length;
  run.encs.forEach((encounter, i) => {
    if (encounter.st !== 2) return;
    encounter.st = 0;
    encounter.ids = [];
    if (i >= packs) pushEvent(run, { k: 'reset', arena: i - packs });
  });
  // Relies on the states set just above: foes of a fight now at 0 go, since they will be spawned
  // afresh, while those of waiting or cleared fights stay. Foes without an encounter stay only if
  // they were not fighting.
  run.units = run.units.filter(({ foe }) => {
    if (!foe) return true;
    const encounter = run.encs[foe.enc];
    return encounter ? encounter.st !== 0 : foe.aggro === 0;
  });
  run.tele = [];
  run.haz = [];
  run.shots = [];
  run.seal = -1;
}

function respawnParty(run: TitanState): void {
  const fire = levelOf(run).cps[run.cp] ?? { x: 0, z: 0 };
  for (let slot = 0; slot < 4; slot++) {
    const unit = heroAt(run, slot);
    if (!unit) continue;
    const { hero } = unit;
    halt(unit);
    // Lines the four up evenly about the fire, at -1.5, -0.5, 0.5 and 1.5 gaps.
    unit.x = fire.x + (slot - 1.5) * PARTY_GAP;
    unit.z = fire.z;
    unit.face = PI;
    unit.mx = 0;
    unit.mz = 0;
    unit.hp = unit.maxHp;
    unit.st = freshStatus();
    unit.target = -1;
    unit.atkT = 0;
    hero.down = false;
    hero.downT = 0;
    hero.rev = 0;
    hero.dodgeCd = 0;
    hero.calmT = 99;
    hero.wpT = 0;
    hero.wpId = -1;
    hero.skT = [0, 0, 0, 0];
  }
  run.cmd = 0;
  run.cmdX = fire.x;
  run.cmdZ = fire.z;
  pushEvent(run, { k: 'respawn' });
}
