import { KK_TOWER_KINDS } from '../../src/core/courtgrid';
import type { CourtFighter, CourtSetup } from '../../src/core/types/siege';
import { siegeOutcome } from '../../src/court/sim/outcome';
import { fighter, REF } from '../../src/court/sim/testcourt';
import type { CourtOutcome } from '../../src/court/sim/types';
import { courtTerrain, workshopCap, workshopEngines, workshopSlots } from '../../src/rules/court';
import { MECH_SLOTS, teamCapacity } from '../../src/rules/courtarmy';
import { COURT_PLAN_MODES, COURT_PRESETS, type CourtPreset, courtLayout } from '../../src/rules/courtgen';
import { besiege, type Lord } from './besieger';

/**
 * Lords besiege courts of cities as strong as their own: `npm run play -- court [sieges for each] [stone level]`. It prints
 * the mean of the stars, how often there was at least one, and how often there were three.
 */

const LEVELS = [1, 3, 5, 8, 12] as const;
const LORDS: readonly Lord[] = ['plain', 'keen'];
const CLASSES = [
  ...['warrior', 'ranger', 'tank', 'mage', 'priest', 'rogue', 'berserker', 'cyborg', 'bard', 'golem'],
  ...['engineer', 'wisp', 'shaman', 'pirate', 'farmer', 'gambler', 'ghost', 'medic', 'rocket', 'streamer'],
] as const;
const ARMIES = ['foot', 'mechs', 'shooters', 'brawlers'] as const;
type Army = (typeof ARMIES)[number];
const KINDS: Readonly<Record<Army, readonly string[]>> = {
  foot: CLASSES,
  mechs: CLASSES,
  shooters: ['ranger', 'mage', 'cyborg', 'wisp', 'pirate', 'ghost', 'priest'],
  brawlers: ['warrior', 'tank', 'berserker', 'rogue', 'golem', 'engineer', 'priest'],
};

/** Robots get better with the city. */
const markOf = (lv: number): number => Math.min(5, 1 + Math.floor(lv / 3));

function squad(army: Army, room: number, seed: number, lv: number): CourtFighter[] {
  const classes = KINDS[army];
  const heroes: CourtFighter[] = [];
  for (let used = 0; used < room; ) {
    const mech = army === 'mechs' && used + MECH_SLOTS < room;
    heroes.push(
      fighter(
        classes[(seed * 3 + heroes.length) % classes.length] ?? 'warrior',
        heroes.length + 1,
        1,
        mech ? markOf(lv) : 0,
      ),
    );
    used += mech ? MECH_SLOTS : 1;
  }
  return heroes;
}

function setupOf(lv: number, preset: CourtPreset, army: Army, seed: number): CourtSetup {
  const terr = 100 + seed;
  const guards = squad('foot', Math.min(8, 1 + lv), seed + 5, lv);
  const layout = courtLayout(preset, lv, courtTerrain(terr), KK_TOWER_KINDS.slice(0, 2 + lv), guards.length, lv, seed);
  const ws = workshopCap(lv);
  const eng = workshopEngines(ws)
    .slice(seed % 2)
    .slice(0, workshopSlots(ws))
    .map((k) => ({ k, lv: ws }));
  const att = squad(army, teamCapacity(Math.min(10, Math.max(3, lv))), seed, lv);
  return { terr, layout, ref: REF, guards, fill: 0.5, att, eng, attRef: REF, grp: [], pri: [], seed };
}

function tell(title: string, ends: readonly CourtOutcome[]): void {
  const part = (fits: (one: CourtOutcome) => boolean): string =>
    `${Math.round((100 * ends.filter(fits).length) / ends.length)} %`.padStart(6);
  const mean = (of: (one: CourtOutcome) => number): number => ends.reduce((n, one) => n + of(one), 0) / ends.length;
  console.log(
    title.padEnd(22),
    mean(({ stars }) => stars).toFixed(2),
    part(({ stars }) => stars > 0),
    part(({ stars }) => stars === 3),
    `down ${Math.round(100 * mean(({ pct }) => pct))} %`.padEnd(10),
    `stone ${part(({ hq }) => hq)}`,
    `${Math.round(mean(({ t }) => t))} s`.padStart(6),
    `fallen ${mean(({ fallen }) => fallen.length).toFixed(1)}`,
  );
}

export function play([sieges = '6', level]: readonly string[]): void {
  const levels = level ? [Number(level)] : LEVELS;
  const ends: { lv: number; lord: Lord; preset: string; army: string; mode: string; end: CourtOutcome }[] = [];
  for (const lv of levels) {
    for (const lord of LORDS) {
      for (const preset of COURT_PRESETS) {
        for (const army of ARMIES) {
          for (let seed = 1; seed <= Number(sieges); seed++) {
            const mode = COURT_PLAN_MODES[seed % COURT_PLAN_MODES.length] ?? 'flat';
            const su = setupOf(lv, preset, army, seed);
            ends.push({ lv, lord, preset, army, mode, end: siegeOutcome(besiege(su, lord, mode), su) });
          }
        }
      }
    }
  }
  console.log('                       stars   won three');
  for (const by of ['lv', 'preset', 'army', 'mode'] as const) {
    for (const lord of LORDS) {
      for (const value of new Set(ends.map((one) => one[by]))) {
        const some = ends.filter((one) => one[by] === value && one.lord === lord).map(({ end }) => end);
        tell(`${lord} ${by} ${value}`, some);
      }
    }
  }
}
