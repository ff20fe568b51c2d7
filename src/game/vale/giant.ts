/*
 * A table of boss moves built from warnings: circles, a cone and a set of rings around or ahead of
 * the boss. `start` paints everything at once when a move begins, while the boulder move uses
 * `tick` to paint again and again during one cast. Reaches are mostly written as `boss.r` plus a
 * margin, so they grow with the body. Damage comes from `abilityDamage` and is fixed when the
 * warning is painted.
 */
import { anyoneWithin, type BossAbility, callHelp, onBeat, standing } from './ability';
import { abilityDamage, aheadX, aheadZ, warn, windUp } from './footwork';
import { edgeDistance } from './state';

/** The Giant King: slow, close and heavy. He teaches to step aside, to stand behind him, and to move between two blows. */

const QUAKE_GAP = 1.3;
/**
 * Edges of three touching bands: 0 to 7, 7 to 13.5 and 13.5 to 21. Three bands need four edges, so
 * a further band needs both another number here and another turn of the loop.
 */
const QUAKE_RINGS = [0, 7, 13.5, 21] as const;

export const GIANT_ABILITIES: readonly BossAbility[] = [
  {
    id: 'giant_slam',
    first: 3,
    cd: 9,
    cast: 1.5,
    ok: (_run, boss, target) => edgeDistance(boss, target) < 6,
    start(run, boss, _target, cast) {
      // The centre lies 2 beyond the body's edge and the radius is 4.6, so straight ahead the blow
      // ends 6.6 past that edge.
      const reach = boss.r + 2;
      warn(run, boss, {
        shape: 'circle',
        x: aheadX(boss, reach),
        z: aheadZ(boss, reach),
        r: 4.6,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.24),
        kind: 'slam',
        knock: 8,
      });
    },
  },
  {
    id: 'giant_sweep',
    first: 7,
    cd: 10,
    cast: 1.4,
    ok: (_run, boss, target) => edgeDistance(boss, target) < 5,
    start(run, boss, _target, cast) {
      warn(run, boss, {
        shape: 'cone',
        x: boss.x,
        z: boss.z,
        r: boss.r + 6,
        ang: 1.15,
        face: cast.face,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.2),
        kind: 'crush',
        knock: 9,
      });
    },
  },
  {
    id: 'giant_boulder',
    first: 11,
    cd: 15,
    cast: 2.4,
    fix: true,
    tick(run, boss, cast) {
      // Between beats nothing happens; on a beat each standing hero gets a circle at the place he
      // holds then.
      if (!onBeat(boss, cast, 0.2, 0.9, 3)) return;
      for (const hero of standing(run)) {
        warn(run, boss, {
          shape: 'circle',
          x: hero.x,
          z: hero.z,
          r: 2.5,
          dur: windUp(run, 1.4),
          dmg: abilityDamage(run, boss, 0.14),
          kind: 'boulder',
          knock: 3,
        });
      }
    },
  },
  {
    id: 'giant_quake',
    ph: 1,
    first: 5,
    cd: 18,
    cast: 2,
    start(run, boss, _target, cast) {
      // From the inside out: whoever waits beside the first ring can step in behind it.
      for (let ring = 0; ring < 3; ring++) {
        // Ring 0 strikes after `cast.dur`, ring 1 after 1.3 seconds more and ring 2 after 2.6
        // more.
        warn(run, boss, {
          shape: ring === 0 ? 'circle' : 'donut',
          x: boss.x,
          z: boss.z,
          r0: QUAKE_RINGS[ring] ?? 0,
          r: QUAKE_RINGS[ring + 1] ?? 0,
          dur: cast.dur + ring * QUAKE_GAP,
          dmg: abilityDamage(run, boss, 0.2),
          kind: 'quake',
        });
      }
    },
  },
  {
    id: 'giant_call',
    forced: true,
    first: 0,
    cd: 0,
    cast: 1.6,
    fix: true,
    end: (run, boss) => callHelp(run, boss, ['cut', 'cut', 'spear', 'cut']),
  },
  {
    id: 'giant_stomp',
    ph: 2,
    first: 3,
    cd: 11,
    cast: 1.2,
    ok: (run, boss) => anyoneWithin(run, boss, 3.5),
    start(run, boss, _target, cast) {
      warn(run, boss, {
        shape: 'circle',
        x: boss.x,
        z: boss.z,
        r: boss.r + 3.8,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.17),
        kind: 'stomp',
        knock: 6,
        slow: 0.4,
        slowT: 2,
      });
    },
  },
];
