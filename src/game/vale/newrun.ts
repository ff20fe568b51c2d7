/*
 * Builds the complete starting state of a run from its setup. Foes are scaled by the party's
 * summed damage per second and its average health divided by guard, together with the factors of
 * the chosen difficulty. Heroes are lined up at the level's first checkpoint, geared, and then cut
 * to the share of health they bring along. Encounters, chests and guards begin untouched.
 */
import { clamp, PI } from '../../core/math';
import { noGear, refreshGear } from './items';
import { levelOf } from './layout';
import { HERO_PACE, HERO_RADIUS, POTIONS, ROLE_PULSE } from './numbers';
import type { Difficulty, FoeScale, RunSetup, TitanHeroSpec, TitanState, Unit } from './types';
import { newUnit } from './units';

/** Begins a run. */

/** What the four difficulties do to the health, the blows and the warnings of foes. */
const SCALES: readonly Pick<FoeScale, 'hp' | 'dmg' | 'tele'>[] = [
  { hp: 0.7, dmg: 0.9, tele: 1.25 },
  { hp: 1, dmg: 1.3, tele: 1 },
  { hp: 1.35, dmg: 2.15, tele: 0.9 },
  { hp: 1.8, dmg: 2.7, tele: 0.8 },
];

/** Strong parties meet strong foes: every fight is as long and as dangerous for any city. */
function foeScale(party: readonly TitanHeroSpec[], diff: Difficulty): FoeScale {
  let dps = 0;
  let ref = 0;
  for (const { atk, cd, hp, guard } of party) {
    dps += atk / cd;
    ref += hp / guard / party.length;
  }
  const { hp, dmg, tele } = SCALES[diff] ?? { hp: 1, dmg: 1, tele: 1 };
  return { dps, hp, ref, dmg, tele };
}

/** The four stand side by side. */
export const PARTY_GAP = 1.6;

/**
 * Slots 0 to 3 stand at -2.4, -0.8, 0.8 and 2.4 from the start and get ids 1 to 4, below the 10
 * from which later ids are counted.
 */
function heroUnit(spec: TitanHeroSpec, slot: number, x: number, z: number, health = 1): Unit {
  const { cls: look, hp, atk, cd, range, speed } = spec;
  const unit = newUnit(slot + 1, 0, {
    kind: 'hero',
    look,
    x: x + (slot - 1.5) * PARTY_GAP,
    z,
    face: PI,
    r: HERO_RADIUS,
    hp,
    atk,
    cd,
    range,
    speed: speed * HERO_PACE,
  });
  unit.atkT = 0;
  // Calm starts far above the 5 seconds that resting asks for, so a wounded hero may recover at
  // once where rest is allowed. The first pulses are staggered by slot: 1.25, 2.25, 3.25 and 4.25
  // seconds.
  unit.hero = {
    slot,
    spec,
    skT: [0, 0, 0, 0],
    down: false,
    downT: 0,
    rev: 0,
    rollT: 0,
    rollX: 0,
    rollZ: 0,
    dodgeCd: 0,
    calmT: 99,
    auraT: ROLE_PULSE.t * (0.25 + 0.2 * slot),
    ai: { mode: 0, t: 0, x: 0, z: 0, tgt: -1 },
    pend: null,
    wpT: 0,
    wpX: 0,
    wpZ: 0,
    wpId: -1,
    eq: ['', '', ''],
    gm: noGear(),
    icd: 0,
    phx: false,
  };
  refreshGear(unit);
  // Comes after the gear, so the share is taken of the health as it then stands. Even a share of 0
  // leaves 1 point, so nobody begins at zero.
  unit.hp = Math.max(1, unit.hp * health);
  return unit;
}

export function newRun({ seed, diff: asked, party, map = '', guards = [], kr, hpf = [] }: RunSetup): TitanState {
  const level = levelOf({ map });
  const start = level.cps[0] ?? { x: 0, z: 0 };
  // Fractions are cut and the rest is held within the table: 2.7 becomes 2, 7 becomes 3, and NaN
  // becomes 0.
  const diff = clamp(Math.trunc(asked) || 0, 0, 3) as Difficulty;
  // Packs must come before arenas in the encounters, because other code finds an arena by adding
  // the number of packs to its index. A slot without an entry in `hpf` starts at full health.
  return {
    v: 2,
    seed: seed >>> 0,
    rng: seed | 0,
    tick: 0,
    time: 0,
    diff,
    map: level.id,
    sc: foeScale(party, diff),
    units: party.map((spec, slot) => heroUnit(spec, slot, start.x, start.z, hpf[slot])),
    nextId: 10,
    ctl: 0,
    cmd: 0,
    cmdX: start.x,
    cmdZ: start.z,
    tele: [],
    haz: [],
    shots: [],
    ev: [],
    cp: 0,
    encs: [...level.packs, ...level.arenas].map(() => ({ st: 0, ids: [] })),
    seal: -1,
    wipeT: 0,
    wipes: 0,
    done: 0,
    endT: 0,
    fight: false,
    stats: {
      dmg: [0, 0, 0, 0],
      heal: [0, 0, 0, 0],
      taken: [0, 0, 0, 0],
      downs: [0, 0, 0, 0],
      kills: 0,
      bossT: level.arenas.map(() => -1),
      chests: 0,
      items: 0,
      pots: 0,
    },
    chests: level.chests.map(() => 0),
    drops: [],
    pots: POTIONS.start,
    potCd: 0,
    gs: guards.map(({ spec, u, hpf }) => ({ spec, u, hpf, id: -1, dead: 0, k: 0 })),
    kr: kr ? { t: kr.t } : null,
  };
}
