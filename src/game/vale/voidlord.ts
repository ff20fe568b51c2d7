/*
 * Describes the Void Lord's abilities as a table of timings and callbacks. The `start` callbacks
 * lay down warnings and hazards, `tick` drags heroes along, and `end` releases orbs or calls help.
 * Several read `boss.foe.phase` to add orbs, beams or marks as the fight goes on. Headings put
 * sine on x and cosine on z, so 0 points along +z, and every new shape here has to keep to that.
 */
import { fastCos, fastSin, TAU } from '../../core/math';
import { rand } from '../../core/rand';
import { arenaOf, type BossAbility, callHelp, standing } from './ability';
import { addHazard } from './areas';
import { abilityDamage, warn, windUp } from './footwork';
import type { FoeUnit, TitanState } from './types';

/** The Void Lord asks for all that the others taught: lines, rings, marks to carry off and zones to fill, and a beam to roll through. */

const STAR_RAYS = 5;
/** Metres a second that his pull drags a hero, and how far it is felt. */
const PULL = 2.4;
const PULL_REACH = 20;

/**
 * The rays share one origin and stand a fifth of a turn, 72 degrees, apart, so `face` only decides
 * how the whole star is turned.
 */
function star(run: TitanState, boss: FoeUnit, face: number, dur: number): void {
  for (let i = 0; i < STAR_RAYS; i++) {
    warn(run, boss, {
      shape: 'line',
      x: boss.x,
      z: boss.z,
      r: 34,
      w: 1.5,
      face: face + (i * TAU) / STAR_RAYS,
      dur,
      dmg: abilityDamage(run, boss, 0.2),
      kind: 'void',
    });
  }
}

export const VOID_ABILITIES: readonly BossAbility[] = [
  {
    id: 'void_orb',
    first: 3,
    cd: 9,
    cast: 0.9,
    end(run, boss, cast) {
      // Phase 0 gives three orbs, and each further phase gives one more.
      const orbs = 3 + boss.foe.phase;
      for (let i = 0; i < orbs; i++) {
        // Centres the fan on the cast's heading: three orbs go at -0.5, 0 and 0.5 radians, four at
        // -0.75, -0.25, 0.25 and 0.75. With an even number none flies straight ahead.
        const heading = cast.face + (i - (orbs - 1) / 2) * 0.5;
        const sin = fastSin(heading);
        const cos = fastCos(heading);
        addHazard(run, {
          shape: 'circle',
          x: boss.x + sin * (boss.r + 1.5),
          z: boss.z + cos * (boss.r + 1.5),
          r: 1.6,
          arm: 0.6,
          dur: 7,
          dps: abilityDamage(run, boss, 0.24),
          src: boss.id,
          hits: 0,
          kind: 'void',
          vx: sin * 3.4,
          vz: cos * 3.4,
        });
      }
    },
  },
  {
    id: 'void_beam',
    ph: 1,
    first: 6,
    cd: 24,
    cast: 7,
    fix: true,
    start(run, boss, _target, cast) {
      // The coin toss picks the sense of the sweep. Its sign is used again for the starting angle,
      // so both must come from this one draw.
      const spin = (rand(run) < 0.5 ? -1 : 1) * 0.42;
      // From phase 2 a second beam lies half a turn from the first, since the beams share the full
      // circle evenly.
      const beams = boss.foe.phase > 1 ? 2 : 1;
      for (let i = 0; i < beams; i++) {
        addHazard(run, {
          shape: 'line',
          x: boss.x,
          z: boss.z,
          r: 34,
          w: 0.9,
          // It starts beside the one he looks at and sweeps away from him first.
          face: cast.face + Math.sign(spin) * 0.5 + (i * TAU) / beams,
          arm: windUp(run, 1.6),
          dur: cast.dur,
          dps: abilityDamage(run, boss, 0.4),
          src: boss.id,
          hits: 0,
          kind: 'void_beam',
          spin,
        });
      }
    },
  },
  {
    id: 'void_pull',
    first: 12,
    cd: 18,
    cast: 2.6,
    // The blast reaches 7 metres while the pull is felt out to 20, so heroes who stand clear of
    // the circle are still drawn towards it.
    start(run, boss, _target, cast) {
      warn(run, boss, {
        shape: 'circle',
        x: boss.x,
        z: boss.z,
        r: 7,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.26),
        kind: 'abyss',
        knock: 8,
      });
    },
    tick(run, boss) {
      for (const hero of standing(run)) {
        const dx = boss.x - hero.x;
        const dz = boss.z - hero.z;
        const d = Math.sqrt(dx * dx + dz * dz);
        // Heroes close to the boss are left alone, which also keeps the division by `d` below away
        // from zero.
        if (d < boss.r + 1 || d > PULL_REACH) continue;
        // A push loses a fifth of its speed at each step; this much holds it steady.
        hero.kx += (dx / d) * PULL * 0.2;
        // At 2.4 a step takes off 0.48 and leaves 1.92, and this adds the 0.48 back. Change the
        // share here if the loss per step ever changes.
        hero.kz += (dz / d) * PULL * 0.2;
      }
    },
  },
  {
    id: 'void_rift',
    first: 18,
    cd: 24,
    cast: 1,
    fix: true,
    // One rift carries a `soak` of 2, so a lone hero never gets this ability.
    ok: (run) => standing(run).length > 1,
    start(run, boss, _target, cast) {
      for (let i = 0; i < 2; i++) {
        // The rifts open 1.2 radians to either side of the heading and 9 metres out, which puts
        // them almost 17 metres apart.
        const heading = cast.face + (i === 0 ? 1.2 : -1.2);
        warn(run, boss, {
          shape: 'circle',
          x: boss.x + fastSin(heading) * 9,
          z: boss.z + fastCos(heading) * 9,
          r: 3,
          dur: windUp(run, 4.4),
          dmg: abilityDamage(run, boss, 0.1),
          kind: 'rift',
          soak: i === 0 ? 2 : 1,
        });
      }
    },
  },
  {
    id: 'void_mark',
    first: 8,
    cd: 14,
    cast: 0.8,
    fix: true,
    start(run, boss) {
      const heroes = standing(run);
      const marks = Math.min(heroes.length, boss.foe.phase > 1 ? 2 : 1);
      // A random starting place, then neighbours in the list with wrap-around. As there are never
      // more marks than heroes, nobody is marked twice: with three heroes and a start of 2, two
      // marks go to 2 and 0. With nobody standing the loop below does not run.
      const first = Math.floor(rand(run) * heroes.length);
      for (let i = 0; i < marks; i++) {
        const hero = heroes[(first + i) % heroes.length];
        if (!hero) continue;
        warn(run, boss, {
          shape: 'circle',
          x: hero.x,
          z: hero.z,
          r: 4.6,
          dur: windUp(run, 3.4),
          dmg: abilityDamage(run, boss, 0.18),
          kind: 'shadow',
          follow: hero.id,
          lock: 0.5,
        });
      }
    },
  },
  {
    id: 'void_call',
    forced: true,
    first: 0,
    cd: 0,
    cast: 1.6,
    fix: true,
    end: (run, boss) => callHelp(run, boss, ['spawn', 'rift', 'spawn', 'rift']),
  },
  {
    id: 'void_collapse',
    ph: 2,
    first: 30,
    cd: 30,
    cast: 3.8,
    start(run, boss, _target, cast) {
      // The ring is centred on the arena rather than the boss, so the free middle of 7 metres
      // stays in one place wherever he stands; his own position serves only when there is no
      // arena.
      const arena = arenaOf(run, boss);
      warn(run, boss, {
        shape: 'donut',
        x: arena?.x ?? boss.x,
        z: arena?.z ?? boss.z,
        r0: 7,
        r: 50,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.45),
        kind: 'void',
      });
    },
  },
  {
    id: 'void_nova',
    ph: 2,
    first: 8,
    cd: 15,
    cast: 1.7,
    start(run, boss, _target, cast) {
      star(run, boss, cast.face, cast.dur);
      // The second star is turned by half a gap, 36 degrees, so its rays run between those of the
      // first, and it lasts 1.4 longer. Ground between the early rays is therefore what the late
      // ones cross.
      star(run, boss, cast.face + TAU / STAR_RAYS / 2, cast.dur + 1.4);
    },
  },
];
