/*
 * Turns the points in kp into defence levels, which a team shares in od, and pickaxe tiers, which
 * w holds for each place, and then keeps the bridge links between teams in order. Purchases count
 * at once, so what one place buys changes the prices and needs that later places of the team meet.
 * A bridge is stored twice, as br on both teams, and the pair helpers accept it only when the two
 * sides name each other.
 */
import { line, pushLog } from '../../core/state/log';
import type { City } from '../../core/types/city';
import type { CubeRun, CubeState, CubeTeam } from '../../core/types/cube';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';
import { cubeTrait } from './crew';
import { CUBE_DEFENCE_PRICE, CUBE_PICK_PRICE } from './cycle';
import { CLOUD_FLOOR, CUBE_DEFENCES, CUBE_TRAITS, cubeSchemaLevel, cubeTeamCalled } from './record';
import { cubeSkyTier } from './round';

/** What teams decide between two phases: what their heroes buy, and which towers a bridge joins. */

// Shopping

const CUBE_BASE_LOW = 0.6;
/** A base below this share worries even an ordinary hero. */
const BASE_WORN = 0.9;
/** Taste for turret, torches and spikes, in the order of `CUBE_TRAITS`. */
const CUBE_DEFENCE_TASTE = [
  [1, 1, 1],
  [1.3, 0.8, 0.8],
  [1.2, 0.9, 1],
  [1, 1, 1.4],
  [1, 1.3, 1.1],
] as const;

/**
 * Weights in the order turret, torches, spikes. On tier 2, with four heroes, one entry in rest and
 * six pickaxe tiers between them, they come to 1.625, 1.45 and 1; a base below 0.6 would lift the
 * last to 1.5.
 */
function defenceNeeds(team: CubeTeam): number[] {
  const tier = cubeSkyTier(team.fl);
  // The divisor is at least 1, because this is reached only from the loop over h in shopForPhase.
  const picks = team.w.reduce((sum, one) => sum + one, 0) / team.h.length;
  const ground = tier <= 1 ? 1.5 : tier === 2 ? 1 : 0.6;
  return [
    1 + 0.5 * Math.max(0, tier - 1) + (0.5 * team.rest.length) / team.h.length,
    1 + 0.3 * picks,
    ground * (team.base < CUBE_BASE_LOW ? 1.5 : 1),
  ];
}

/**
 * Buys greedily: every round takes the affordable level with the most taste times need per point,
 * until nothing qualifies. The needs are worked out once, since nothing bought here alters fl, w,
 * rest or base.
 */
function orderCubeDefences(kup: CubeState, team: CubeTeam, place: number, trait: number): void {
  const needs = defenceNeeds(team);
  for (;;) {
    let chosen = -1;
    let most = 0;
    let cost = 0;
    for (const kind of CUBE_DEFENCES.keys()) {
      const level = team.od[kind] ?? 0;
      // Prices are indexed by the level to be reached, so a missing entry means there is no
      // further level to buy.
      const price = CUBE_DEFENCE_PRICE[kind]?.[level + 1];
      if (price === undefined || level >= cubeSchemaLevel(kup.sc, kind) || (team.kp[place] ?? 0) < price) continue;
      const worth = ((CUBE_DEFENCE_TASTE[trait]?.[kind] ?? 1) * (needs[kind] ?? 1)) / price;
      // On equal worth the kind that comes first stays chosen.
      if (worth <= most) continue;
      [chosen, most, cost] = [kind, worth, price];
    }
    if (chosen < 0) return;
    team.kp[place] = (team.kp[place] ?? 0) - cost;
    team.od[chosen] = (team.od[chosen] ?? 0) + 1;
    // Holds the hero who paid for the latest level of this kind, replacing whoever paid before.
    team.ob[chosen] = team.h[place] ?? -1;
  }
}

/**
 * Tiers are bought in turn and none is skipped. With 10 points and next prices of 4 and 7, the
 * first is bought and the remaining 6 end the loop; a tier without a price ends it too.
 */
function buyPickaxes(kup: CubeState, team: CubeTeam, place: number): void {
  for (let tier = (team.w[place] ?? 0) + 1; tier <= kup.wt; tier++) {
    const price = CUBE_PICK_PRICE[tier] ?? Number.POSITIVE_INFINITY;
    if ((team.kp[place] ?? 0) < price) return;
    team.kp[place] = (team.kp[place] ?? 0) - price;
    team.w[place] = tier;
  }
}

const CAREFUL: readonly string[] = ['cautious', 'loyal'];

/** Careful heroes see to the tower first, the others to their pickaxe. */
export function shopForPhase(kup: CubeState, team: CubeTeam, heroes: ReadonlyMap<number, Hero>): void {
  for (const [place, id] of team.h.entries()) {
    const trait = cubeTrait(heroes.get(id)?.trait ?? 'normal');
    const temper = CUBE_TRAITS[trait] ?? 'normal';
    const towerFirst = CAREFUL.includes(temper) || (temper === 'normal' && team.base < BASE_WORN);
    if (!towerFirst) buyPickaxes(kup, team, place);
    orderCubeDefences(kup, team, place, trait);
    if (towerFirst) buyPickaxes(kup, team, place);
  }
}

// Bridges

export const teamById = (run: CubeRun, id: number | undefined): CubeTeam | undefined =>
  id === undefined ? undefined : run.t.find((team) => team.id === id);

/** The team at the other end, when both agree on the bridge. */
function bridgePartner(run: CubeRun, team: CubeTeam): CubeTeam | undefined {
  const partner = teamById(run, team.br);
  return partner && partner !== team && partner.br === team.id ? partner : undefined;
}

/** A bridge's two teams, the one of lower id first; whole bridges only when asked. */
export function bridgePairs(run: CubeRun, whole = false): [CubeTeam, CubeTeam][] {
  return run.t.flatMap((team): [CubeTeam, CubeTeam][] => {
    const partner = bridgePartner(run, team);
    // Both teams find each other here, so the pair is given from the lower id alone and appears
    // once.
    if (!partner || partner.id < team.id) return [];
    const stands = (team.bb ?? 0) >= 1 && (partner.bb ?? 0) >= 1;
    return !whole || stands ? [[team, partner]] : [];
  });
}

function dropBridge(team: CubeTeam): void {
  delete team.br;
  delete team.bb;
}

export function updateCubeBridges(city: City, kup: CubeState, run: CubeRun, announce: boolean): void {
  const canBridge = (team: CubeTeam): boolean => kup.bs === 1 && team.fl >= CLOUD_FLOOR;
  for (const [a, b] of bridgePairs(run)) {
    if (canBridge(a) && canBridge(b)) continue;
    // Must be read before dropBridge, which deletes bb.
    const begun = (a.bb ?? 0) > 0 || (b.bb ?? 0) > 0;
    dropBridge(a);
    dropBridge(b);
    if (!announce || !begun) continue;
    pushLog(city, line('kups.log.bridgeFall', { a: cubeTeamCalled(run, a), b: cubeTeamCalled(run, b) }), 'bad');
    pushEvent({ t: 'kup', k: 'bridge', team: a.id, id: b.id, n: 0 });
  }
  // A one-sided link would leave br set and keep its team out of the free list below.
  for (const team of run.t) if (!bridgePartner(run, team)) dropBridge(team);
  const free = run.t.filter((team) => team.br === undefined && canBridge(team));
  // Highest floors pair first, and ids settle ties. Floors 9, 7, 7 and 4 give 9 with the 7 of
  // lower id, then 7 with 4; an odd team at the end stays single.
  free.sort((a, b) => b.fl - a.fl || a.id - b.id);
  for (let i = 0; i + 1 < free.length; i += 2) {
    const [a, b] = [free[i], free[i + 1]];
    if (!a || !b) break;
    a.br = b.id;
    b.br = a.id;
    if (!announce) continue;
    pushLog(city, line('kups.log.bridgePair', { a: cubeTeamCalled(run, a), b: cubeTeamCalled(run, b) }), 'info');
  }
}
