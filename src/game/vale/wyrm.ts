/*
 * Drives the Elder Wyrm on the ground and in the air. Its abilities warn of cones, circles and
 * lanes, many of which leave fire. The end of `wyrm_flight` takes it off the field and resets the
 * counters that `flyOver` then advances step by step. After the last lane `flyOver` queues
 * `wyrm_land`, whose start places the boss and whose end puts it back on the field.
 */
import { angleDiff, clamp, fastCos, fastSin, PI, TAU } from '../../core/math';
import { rand } from '../../core/rand';
import { arenaOf, type BossAbility, SLOT, standing } from './ability';
import { abilityDamage, headingTo, warn, windUp } from './footwork';
import { STEP } from './numbers';
import { edgeDistance, heroAt, isTargetable, pushEvent } from './state';
import type { FoeUnit, TitanState } from './types';

/** The Elder Wyrm: fire before it, a tail behind it, and at each new phase it takes to the sky and burns lanes across the ground. */

export const ALOFT = 1;
const FLIGHT = { lanes: 4, every: 1.6 } as const;

const FIRE = (run: TitanState, boss: FoeUnit, dur: number) => ({
  dur,
  dps: abilityDamage(run, boss, 0.06),
  slow: 0,
  kind: 'fire',
});

function someoneBehind(run: TitanState, boss: FoeUnit): boolean {
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (!isTargetable(hero) || edgeDistance(boss, hero) > 5) continue;
    // Behind means more than 2 radians, about 115 degrees, off its facing to either side, so
    // heroes at its flanks do not provoke the tail.
    if (Math.abs(angleDiff(boss.face, headingTo(boss, hero.x, hero.z))) > 2) return true;
  }
  return false;
}

/** A burning lane through one of the heroes, all across the arena. */
function burnLane(run: TitanState, boss: FoeUnit): void {
  const heroes = standing(run);
  const prey = heroes[Math.floor(rand(run) * heroes.length)];
  // Both random draws are made before the check for prey, so a lane uses up two of them even when
  // nobody stands.
  const face = rand(run) * TAU;
  if (!prey) return;
  const half = 22;
  // The line begins 22 metres before the hero and runs for 44, so the hero is at its middle
  // whichever way it is turned.
  warn(run, boss, {
    shape: 'line',
    x: prey.x - fastSin(face) * half,
    z: prey.z - fastCos(face) * half,
    r: 2 * half,
    w: 2,
    face,
    dur: windUp(run, 1.5),
    dmg: abilityDamage(run, boss, 0.17),
    kind: 'fire',
    leave: FIRE(run, boss, 3),
  });
}

/** While aloft: `t` is the time in the air, `b` the lanes burnt so far. */
export function flyOver(run: TitanState, boss: FoeUnit): void {
  const { foe } = boss;
  foe.t += STEP;
  // Nothing to bite from up there.
  boss.atkT = Math.max(boss.atkT, 0.5);
  if (foe.b < FLIGHT.lanes) {
    // With these numbers the lanes fall due at 0.96, 2.56, 4.16 and 5.76 on the flight's clock.
    if (foe.t < (foe.b + 0.6) * FLIGHT.every) return;
    // Not as it takes off: it has just spoken of its new phase.
    if (foe.b === 0) pushEvent(run, { k: 'say', id: boss.id, key: 'axb.say.wyrm.fly' });
    // Counted even when `burnLane` finds no prey; otherwise the flight could not run out of lanes
    // and land.
    foe.b++;
    burnLane(run, boss);
    return;
  }
  // The last `SLOT.count` entries of `cds` are special slots behind the abilities' own cooldowns,
  // so the index is reckoned from the end.
  const queue = foe.cds.length - SLOT.count + SLOT.queue;
  if (foe.t >= (foe.b + 0.8) * FLIGHT.every && foe.cds[queue] === 0) {
    // The queue holds an ability's index plus one, because 0 means empty; landing, at index 4,
    // goes in as 5. Looking it up by id keeps this right if the table is reordered.
    foe.cds[queue] = WYRM_ABILITIES.findIndex((ability) => ability.id === 'wyrm_land') + 1;
  }
}

export const WYRM_ABILITIES: readonly BossAbility[] = [
  {
    id: 'wyrm_breath',
    first: 3,
    cd: 10,
    cast: 1.7,
    start(run, boss, _target, cast) {
      warn(run, boss, {
        shape: 'cone',
        x: boss.x,
        z: boss.z,
        r: boss.r + 13,
        ang: 0.5,
        face: cast.face,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.22),
        kind: 'fire',
        leave: FIRE(run, boss, 4),
      });
    },
  },
  {
    id: 'wyrm_tail',
    first: 5,
    cd: 7,
    cast: 1,
    ok: someoneBehind,
    // The cone is set half a turn from the facing, on the side that `someoneBehind` has just
    // looked at.
    start(run, boss, _target, cast) {
      warn(run, boss, {
        shape: 'cone',
        x: boss.x,
        z: boss.z,
        r: boss.r + 5,
        ang: 0.9,
        face: boss.face + PI,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.14),
        kind: 'crush',
        knock: 9,
      });
    },
  },
  {
    id: 'wyrm_fireball',
    first: 9,
    cd: 16,
    cast: 1,
    fix: true,
    start(run, boss) {
      // Every standing hero gets a circle of their own, so heroes close together lay their fires
      // on top of each other.
      for (const hero of standing(run)) {
        warn(run, boss, {
          shape: 'circle',
          x: hero.x,
          z: hero.z,
          r: 2.7,
          dur: windUp(run, 2.8),
          dmg: abilityDamage(run, boss, 0.12),
          kind: 'ember',
          follow: hero.id,
          lock: 0.5,
          leave: FIRE(run, boss, 4),
        });
      }
    },
  },
  {
    id: 'wyrm_flight',
    forced: true,
    first: 0,
    cd: 0,
    cast: 1.4,
    fix: true,
    // `b` still holds 4 after an earlier flight. Without the reset the next one would burn no
    // lanes.
    end(_run, boss) {
      boss.off = true;
      boss.foe.mode = ALOFT;
      boss.foe.t = 0;
      boss.foe.b = 0;
    },
  },
  {
    id: 'wyrm_land',
    forced: true,
    first: 0,
    cd: 0,
    cast: 1.9,
    start(run, boss, target, cast) {
      const arena = arenaOf(run, boss);
      // The limit is set for each axis, and 0.7 keeps even the corner inside the circle: with
      // `room` at 16 it is 11.2 either way, about 15.8 from the centre.
      const room = arena ? arena.r - boss.r - 1 : 0;
      // It comes down where its prey stands now, but never on the rim.
      cast.x = arena ? clamp(target.x, arena.x - room * 0.7, arena.x + room * 0.7) : target.x;
      cast.z = arena ? clamp(target.z, arena.z - room * 0.7, arena.z + room * 0.7) : target.z;
      // The boss is moved as the cast starts, while it is still off the field, so that body and
      // warning share one spot.
      boss.x = cast.x;
      boss.z = cast.z;
      warn(run, boss, {
        shape: 'circle',
        x: cast.x,
        z: cast.z,
        r: 6.5,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.28),
        kind: 'fire',
        knock: 10,
      });
    },
    end(_run, boss) {
      // Being on the field and the flight mode are cleared together, the counterpart of what
      // `wyrm_flight` sets at its end.
      boss.off = false;
      boss.foe.mode = 0;
    },
  },
];
