import { COURT_TOWER_ORDER } from '../../src/core/tables/courtgrid';
import type { CourtFighter, CourtSetup } from '../../src/core/types/siege';
import { courtTerrain, workshopCap, workshopEngines, workshopSlots } from '../../src/game/court/court';
import { MECH_SLOTS, teamCapacity } from '../../src/game/court/courtarmy';
import { type CourtPreset, courtLayout } from '../../src/game/court/courtgen';
import { fighter, REF } from '../../src/game/court/siege/testcourt';

/** Courts of each level and squads against them, as lords have them who are equally far. */

const CLASSES = [
  ...['warrior', 'ranger', 'tank', 'mage', 'priest', 'rogue', 'berserker', 'cyborg', 'bard', 'golem'],
  ...['engineer', 'wisp', 'shaman', 'pirate', 'farmer', 'gambler', 'ghost', 'medic', 'rocket', 'streamer'],
] as const;
export const ARMIES = ['foot', 'mechs', 'shooters', 'brawlers'] as const;
export type Army = (typeof ARMIES)[number];
const KINDS: Readonly<Record<Army, readonly string[]>> = {
  foot: CLASSES,
  mechs: CLASSES,
  shooters: ['ranger', 'mage', 'cyborg', 'wisp', 'pirate', 'ghost', 'priest'],
  brawlers: ['warrior', 'tank', 'berserker', 'rogue', 'golem', 'engineer', 'priest'],
};

/** Robots get better with the city. */
const markOf = (lv: number): number => Math.min(5, 1 + Math.floor(lv / 3));

/** A court can be built from castle 3 on; the last levels of both come together. */
const castleOf = (lv: number): number => Math.round(3 + (7 * (lv - 1)) / 11);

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

export function setupOf(lv: number, preset: CourtPreset, army: Army, seed: number): CourtSetup {
  const terr = 100 + seed;
  const guards = squad('foot', Math.min(8, 1 + lv), seed + 5, lv);
  const layout = courtLayout(
    preset,
    lv,
    courtTerrain(terr),
    COURT_TOWER_ORDER.slice(0, 2 + lv),
    guards.length,
    lv,
    seed,
  );
  const ws = workshopCap(lv);
  const eng = workshopEngines(ws)
    .slice(seed % 2)
    .slice(0, workshopSlots(ws))
    .map((k) => ({ k, lv: ws }));
  const att = squad(army, teamCapacity(castleOf(lv)), seed, lv);
  return { terr, layout, ref: REF, guards, fill: 0.5, att, eng, attRef: REF, grp: [], pri: [], seed };
}
