import { MECH_SHELL_SHARE } from '../../../core/formulas/cityrules';
import { seededRandom } from '../../../core/rand';
import { CLASS_BY_ID } from '../../../core/tables/classes';
import { COURT_TOWER_ORDER, SIEGE_AIMS } from '../../../core/tables/courtgrid';
import { MECH_MARK_MUL } from '../../../core/tables/tuning';
import type { CourtItem, CourtPost } from '../../../core/types/court';
import type { CourtFighter, CourtSetup, SiegeEngine } from '../../../core/types/siege';
import { courtTerrain, workshopEngines, workshopSlots } from '../court';
import { heroRole } from '../courtarmy';
import { COURT_PRESETS, courtLayout } from '../courtgen';

/** Sieges for tests and tools: fighters of any class, and courts as lords build them. */

export const REF = { atk: 300, hp: 5000 } as const;

/** A hero of that class as good as the court's measure, or so many times as good, in a mech of that mark or on foot. */
export function fighter(cls: string, id = 0, strength = 1, mark = 0): CourtFighter {
  const { hp = 1, atk = 1, cd = 1, range = 1.9, speed = 4.2, crit = 0, regen = 0, splash } = CLASS_BY_ID[cls] ?? {};
  const shell = MECH_MARK_MUL[mark] ?? 1;
  return {
    id,
    name: cls,
    cls,
    role: heroRole(cls),
    cd,
    range,
    speed,
    crit,
    regen,
    mech: mark > 0,
    power: 1,
    hp: REF.hp * hp * strength * (mark ? 1 + MECH_SHELL_SHARE * shell : 1),
    atk: REF.atk * atk * strength * shell,
    ...(splash && { splash }),
  };
}

const CLASSES = Object.keys(CLASS_BY_ID);

/** Any court, any army, anything chosen. */
export function randomSetup(seed: number): CourtSetup {
  const rnd = seededRandom(seed);
  const whole = (n: number): number => Math.floor(rnd() * n);
  const pick = <T>(list: readonly T[]): T => list[whole(list.length)] as T;
  const lv = 1 + whole(12);
  const party = (n: number): CourtFighter[] =>
    Array.from({ length: n }, (_, id) =>
      fighter(pick(CLASSES), id, 0.7 + 0.6 * rnd(), rnd() < 0.15 ? 1 + whole(5) : 0),
    );
  const terr = 1 + whole(500);
  const guards = party(Math.min(8, 1 + lv));
  const layout = courtLayout(
    pick(COURT_PRESETS),
    lv,
    courtTerrain(terr),
    COURT_TOWER_ORDER,
    guards.length,
    lv,
    1 + whole(5),
  );
  const ws = whole(7);
  const eng: SiegeEngine[] = workshopEngines(ws)
    .slice(0, workshopSlots(ws))
    .map((k) => ({ k, lv: ws }));
  const att = party(4 + whole(9));
  return {
    terr,
    layout,
    ref: REF,
    guards,
    fill: rnd(),
    bond: whole(6),
    att,
    eng,
    seed: whole(2 ** 31),
    grp: att.map(() => whole(4)),
    pri: att.map(() => pick(SIEGE_AIMS)),
  };
}

/** A court of just these things, around a stone that stands out of the way. */
export function smallCourt(
  items: readonly Partial<CourtItem>[],
  att: readonly CourtFighter[],
  more: Partial<CourtSetup> & { readonly posts?: readonly CourtPost[] } = {},
): CourtSetup {
  const { posts = [], ...rest } = more;
  const all = [{ k: 'hq', x: 26, z: 44 }, ...items].map((item) => ({ k: 'wall', x: 0, z: 0, lv: 1, ...item }));
  return {
    terr: 0,
    layout: { lv: 1, items: all, posts: [...posts] },
    ref: REF,
    guards: [],
    att,
    seed: 1,
    grp: att.map(() => 0),
    pri: att.map(() => 'near' as const),
    ...rest,
  };
}
