import { inCourt, inStrip } from '../../core/formulas/courtterrain';
import { COURT_SIDE, SIEGE_GROUPS, T_ROCK } from '../../core/tables/courtgrid';
import type { CourtOrder, CourtSetup } from '../../core/types/siege';
import { autoPlan } from '../../game/court/courtgen';
import { newKk } from '../../game/court/siege/state';
import type { CourtBattle } from './battle';
import type { GridPoint } from './camera';

/** The plan of an attack: who lands where, in which group, and what each goes for. */

/** How far from its wished cell a card may land, in cells. */
const SPREAD = 4;

/** The setup with each hero going for what his group goes for. */
export function planSetup({ su, gpri }: CourtBattle): CourtSetup {
  return { ...su, grp: [...su.grp], pri: su.grp.map((group) => gpri[group] ?? 'tower') };
}

/** Why a card can't land on a cell, as a text key; nothing when it can. */
export function landingError({ terr, st, drops }: CourtBattle, { x, z }: GridPoint, card: number): string {
  if (!inCourt(x, z) || !inStrip(x, z)) return 'kk.v.stripOnly';
  const cell = z * COURT_SIDE + x;
  if (terr[cell] === T_ROCK || st.occ[cell] !== -1) return 'kk.v.cellBusy';
  for (const [other, at] of drops) if (other !== card && at.x === x && at.z === z) return 'kk.v.cellBusy';
  return '';
}

/** Takes a card in hand, -1 for none; what its group goes for can then be chosen. */
export function takeCard(battle: CourtBattle, card: number): void {
  battle.sel = card;
  battle.selG = battle.su.grp[card] ?? battle.selG;
}

/** Shows the plan as it stands now. */
export function rebuildPlan(battle: CourtBattle): void {
  const { scene, drops, aims, flags } = battle;
  battle.st = newKk(planSetup(battle));
  for (const id of flags) {
    const building = battle.st.b[id];
    if (building) building.flag = true;
  }
  scene?.setPlan(battle.st, drops);
  const lines = [...aims].flatMap(([card, b]) => {
    const from = drops.get(card);
    return from ? { x0: from.x + 0.5, z0: from.z + 0.5, b } : [];
  });
  scene?.setAims(battle.st, lines);
  battle.redraw();
}

/** Each group goes for what its first hero does. */
export function readPriorities({ su, gpri }: CourtBattle): void {
  for (let group = 0; group < SIEGE_GROUPS; group++) {
    const first = su.grp.indexOf(group);
    if (first >= 0) gpri[group] = su.pri[first] ?? 'tower';
  }
}

/** The advisor's groups and priorities; answers the cells where he would land everybody. */
export function adviseGroups(battle: CourtBattle): Map<number, GridPoint> {
  const plan = autoPlan(battle.su, battle.terr, 'flat');
  battle.su = { ...battle.su, grp: plan.grp, pri: plan.pri };
  readPriorities(battle);
  return cellsOf(plan.evs);
}

const cellsOf = (evs: ReturnType<typeof autoPlan>['evs']): Map<number, GridPoint> =>
  new Map(evs.map(({ u, x, z }) => [u, { x, z }]));

/** The free cell nearest to the wished one. */
export function freeCell(battle: CourtBattle, wish: GridPoint, card: number, spread = SPREAD): GridPoint | null {
  for (let ring = 0; ring <= spread; ring++) {
    for (let dz = -ring; dz <= ring; dz++) {
      for (let dx = -ring; dx <= ring; dx++) {
        if (Math.max(Math.abs(dx), Math.abs(dz)) !== ring) continue;
        const cell = { x: wish.x + dx, z: wish.z + dz };
        if (!landingError(battle, cell, card)) return cell;
      }
    }
  }
  return null;
}

/** Lands everybody who has no cell yet, and counts them. */
function landRest(battle: CourtBattle, wishes: ReadonlyMap<number, GridPoint>): number {
  let landed = 0;
  for (const [card, wish] of wishes) {
    if (battle.drops.has(card)) continue;
    const cell = freeCell(battle, wish, card);
    if (!cell) continue;
    battle.drops.set(card, cell);
    landed++;
  }
  return landed;
}

export function takeAdvice(battle: CourtBattle): void {
  battle.drops.clear();
  landRest(battle, adviseGroups(battle));
}

/** Nobody stays behind: those without a cell land where the advisor wants them, and go for what the player has chosen. */
export const landEverybody = (battle: CourtBattle): number =>
  landRest(battle, cellsOf(autoPlan(battle.su, battle.terr, 'flat').evs));

export function clearPlan({ drops, aims, flags }: CourtBattle): void {
  drops.clear();
  aims.clear();
  flags.clear();
}

/** The plan as the battle's first orders. */
export function openingOrders({ drops, aims, flags }: CourtBattle): CourtOrder[] {
  return [
    ...[...flags].map((b) => ({ k: 'flag', b }) as const),
    ...[...drops].map(([u, { x, z }]) => ({ k: 'drop', u, x, z }) as const),
    ...[...aims].flatMap(([u, b]) => (drops.has(u) ? ({ k: 'aim', u, b } as const) : [])),
  ];
}
