/*
 * A table of boss moves, each pairing plain timing numbers with small callbacks. `ok` holds a
 * move's condition, `start` paints its warnings through `warn`, and the last entry has only an
 * `end`, which calls helpers. The warnings carry the whole effect of a blow, with damage given as
 * a share to `abilityDamage`. Some last exactly as long as the cast by taking `cast.dur`; others
 * get a length of their own from `windUp`.
 */
import { anyoneWithin, type BossAbility, callHelp, standing } from './ability';
import { abilityDamage, warn, windUp } from './footwork';

/** The Frost Queen keeps her distance. She teaches to leave a line, to come close when the storm howls, and to share a blow. */

export const FROST_ABILITIES: readonly BossAbility[] = [
  {
    id: 'frost_lance',
    first: 2,
    cd: 7,
    cast: 1.2,
    start(run, boss, _target, cast) {
      const fan = boss.foe.phase > 0 ? 1 : 0;
      for (let i = -fan; i <= fan; i++) {
        warn(run, boss, {
          shape: 'line',
          x: boss.x,
          z: boss.z,
          r: 28,
          w: 1.2,
          face: cast.face + i * 0.42,
          dur: cast.dur,
          dmg: abilityDamage(run, boss, 0.18),
          kind: 'ice',
          slow: 0.3,
          slowT: 2,
        });
      }
    },
  },
  {
    id: 'frost_nova',
    first: 8,
    cd: 12,
    cast: 1.6,
    ok: (run, boss) => anyoneWithin(run, boss, 5),
    start(run, boss, _target, cast) {
      warn(run, boss, {
        shape: 'circle',
        x: boss.x,
        z: boss.z,
        r: 7,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.2),
        kind: 'frost',
        stun: 1,
      });
    },
  },
  {
    id: 'frost_tomb',
    first: 14,
    cd: 20,
    cast: 1,
    fix: true,
    // The circle is to be soaked by 2, so one hero standing alone must not get it.
    ok: (run) => standing(run).length > 1,
    start(run, boss, target) {
      warn(run, boss, {
        shape: 'circle',
        x: target.x,
        z: target.z,
        r: 3.4,
        dur: windUp(run, 3.6),
        dmg: abilityDamage(run, boss, 0.11),
        kind: 'ice',
        soak: 2,
        follow: target.id,
        lock: 0.8,
      });
    },
  },
  {
    id: 'frost_field',
    first: 10,
    cd: 15,
    cast: 1.2,
    start(run, boss) {
      // One patch for each standing hero, fixed where that hero is now; without `follow`, walking
      // off is enough.
      for (const hero of standing(run)) {
        warn(run, boss, {
          shape: 'circle',
          x: hero.x,
          z: hero.z,
          r: 3.2,
          dur: windUp(run, 1.5),
          dmg: abilityDamage(run, boss, 0.08),
          kind: 'frost',
          leave: { dur: 8, dps: abilityDamage(run, boss, 0.05), slow: 0.4, kind: 'frost' },
        });
      }
    },
  },
  {
    id: 'frost_storm',
    ph: 1,
    first: 24,
    cd: 28,
    cast: 3.2,
    start(run, boss, _target, cast) {
      // The donut begins 6 from her centre, which leaves a hole around her.
      warn(run, boss, {
        shape: 'donut',
        x: boss.x,
        z: boss.z,
        r0: 6,
        r: 50,
        dur: cast.dur,
        dmg: abilityDamage(run, boss, 0.32),
        kind: 'blizzard',
        slow: 0.4,
        slowT: 3,
      });
    },
  },
  {
    id: 'frost_call',
    forced: true,
    first: 0,
    cd: 0,
    cast: 1.6,
    fix: true,
    end: (run, boss) => callHelp(run, boss, ['lance', 'rime', 'lance', 'rime']),
  },
];
