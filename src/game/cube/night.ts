/*
 * Fights one night for one tower. The wave is weighed against guards, turret, lent help and torch,
 * which splits the creatures into slain ones and ones that reach the base. The steps then work on
 * the same Site, adding points, materials, floors, damage and falls to it. Their order counts: the
 * kills must be known before they are rewarded, and spikes spring before the base is struck. Luck
 * comes from `site.draw`, so moving a step that draws changes what later draws decide.
 */
import { HOLD_POINTS } from './cycle';
import type { KingPlan } from './king';
import { CUBE_GUARD_FOCUS, CUBE_MAX_FLOORS, cubeDay } from './record';
import {
  CUBE_BRIDGE_HELP,
  CUBE_CROWN_POUND,
  CUBE_CROWN_RANGED,
  CUBE_FALL_SHAPE,
  CUBE_FLYERS,
  CUBE_HIT,
  CUBE_KING_WAVE,
  CUBE_POUND,
  CUBE_RANGED_TIER,
  CUBE_RED_WAVE,
  CUBE_SECOND_POUND,
  CUBE_SPIKE_WOOD,
  CUBE_TIER_SHIELD,
  CUBE_TORCH_BONUS,
  CUBE_TORCH_WORK,
  CUBE_TURRET_COVER,
  CUBE_TURRET_ORE,
  CUBE_TURRET_POWER,
  CUBE_TURRET_SHAPE,
  CUBE_WAVE_GROWTH,
  CUBE_WORK,
  floorCost,
} from './round';
import {
  addMaterial,
  addPoints,
  buildFloors,
  type CubeRoundInput,
  damageBase,
  dropHeroes,
  focusFactor,
  guardStrength,
  type Site,
  sharePoints,
} from './tower';

/** A night at the foot of a tower: the wave, the defence, and what both leave behind. */

interface NightSetting {
  readonly input: CubeRoundInput;
  readonly crimson: boolean;
  /** The Square King's plan, on his nights. */
  readonly king: KingPlan | null;
  /** Defence lent across the whole bridge. */
  readonly lent: number;
}

interface NightOutcome {
  /**
   * A strength, not a head count: about three creatures come for each point of it.
   */
  readonly wave: number;
  /** Points that the bridge's other team earned by its help. */
  readonly thanks: number;
}

const KILL_POINTS = 2;
export const CLEAN_POINTS = 15;

/** A whole number of creatures; the fraction is left to luck. */
function countDraw(amount: number, draw: () => number): number {
  // An amount of 4.3 gives 5 when the draw is below 0.3 and 4 otherwise, so the average stays 4.3.
  // One draw is used even if the amount is whole.
  const whole = Math.floor(amount);
  return whole + (draw() < amount - whole ? 1 : 0);
}

function waveSize({ input, crimson, king }: NightSetting, site: Site): number {
  const growth = 1 + CUBE_WAVE_GROWTH * cubeDay(input.i);
  // A team of one or two faces the wave of three heroes, and resting heroes count as well. Draws
  // from 0 to 1 vary the wave between 0.85 and 1.15 of its size.
  const crew = Math.max(site.input.h.length, 3);
  return growth * crew * (0.85 + 0.3 * site.draw()) * (king ? CUBE_KING_WAVE : 1) * (crimson ? CUBE_RED_WAVE : 1);
}

/** Points and spoils of the creatures slain before they reached the base; gives the thanks to the bridge's other team. */
function rewardKills(site: Site, guards: readonly number[], turret: number, help: number): number {
  const defence = guards.reduce((sum, one) => sum + one, 0) + turret + help;
  if (defence <= 0) return 0;
  // Kills are split by strength: with guards of 3 and 2, a turret of 4 and help of 1, 20 kills
  // make 2 per point of defence. The guards earn 12 and 8 points, the turret 16 for the team, and
  // 4 go back as thanks. The torch is left out because it strengthens all parts alike and wouldn't
  // change the split.
  const each = site.kills / defence;
  for (const place of site.active) addPoints(site, place, KILL_POINTS * each * (guards[place] ?? 0));
  if (turret > 0) {
    const shot = each * turret;
    sharePoints(site, KILL_POINTS * shot);
    const ore = site.fl < CUBE_MAX_FLOORS ? floorCost(site.fl, site.sh).t : 0;
    // Material 0, which also stands in at full height, comes in four times the amount of other
    // kinds.
    const spoils = shot * CUBE_TURRET_ORE * (ore > 0 ? 1 : 4);
    addMaterial(site, ore, spoils);
    site.notes.tk = shot;
    site.notes.to = spoils;
    site.notes.toi = ore;
  }
  return KILL_POINTS * each * help;
}

/** Spikes hold creatures that walk; gives how many get on. */
function springSpikes(site: Site, reaching: number): number {
  if (site.dk <= 0 || reaching <= 0) return reaching;
  // Flyers pass over the spikes. If 10 arrive and a fifth of them fly, 8 walk; 5 spikes then catch
  // 5, are used up, and let 5 get on.
  const walking = reaching - Math.round(reaching * (CUBE_FLYERS[site.tier] ?? 0));
  const caught = Math.min(walking, site.dk);
  site.dk -= caught;
  site.kills += caught;
  site.notes.ab = caught;
  site.notes.dw = caught * CUBE_SPIKE_WOOD;
  addMaterial(site, 0, site.notes.dw);
  sharePoints(site, KILL_POINTS * caught);
  return reaching - caught;
}

function poundingOn(king: KingPlan | null, place: number): number {
  if (!king) return 0;
  const [land = 0, guard = 0, crown = 0] = king.shares;
  // The target is pounded in all three phases of the King, the second tower in the last one alone.
  // A `second` of -1 matches no place.
  if (place === king.target) return CUBE_POUND * (land + guard + CUBE_CROWN_POUND * crown);
  return place === king.second ? CUBE_POUND * CUBE_CROWN_POUND * CUBE_SECOND_POUND * crown : 0;
}

function strikeBase(site: Site, reaching: number, pounding: number, chosen: boolean): void {
  // Pounding by itself is enough to spoil a clean night, even if no creature gets through.
  if (reaching <= 0 && pounding <= 0) {
    site.notes.cl = 1;
    sharePoints(site, CLEAN_POINTS);
    return;
  }
  site.notes.ks = Math.min(site.base, pounding / site.sturdy);
  // The bonus for holding out goes to the King's target alone, and is skipped when damageBase
  // answers true.
  if (damageBase(site, (reaching * CUBE_HIT + pounding) / site.sturdy) || !chosen) return;
  site.notes.hd = 1;
  sharePoints(site, HOLD_POINTS);
}

/** High up, the fight itself throws heroes off the tower. */
function fightOnHigh(site: Site, through: number): void {
  if (site.tier < 2) return;
  const cover = 1 - CUBE_TURRET_COVER * (site.df[0] ?? 0);
  const risk = 0.06 * (site.tier - 1) * (0.4 + through) * (CUBE_FALL_SHAPE[site.sh] ?? 1) * cover;
  // On tier 2, with half the wave getting through, a shape factor of 1 and no turret, the risk is
  // 0.06 * 1 * 0.9 = 0.054: about 0.070 for a ranged hero and 0.038 for another.
  dropHeroes(site, (place) => risk * (site.input.h[place]?.rg ? 1.3 : 0.7));
}

function fightKing(site: Site, king: KingPlan, team: number): void {
  // The plan's damage is for a whole night, so it is scaled by the share of the night spent in the
  // phase it belongs to.
  const [land = 0, guard = 0, crown = 0] = king.shares;
  const hits = king.byHero[team] ?? [];
  const turretCrown = (king.turret[team] ?? 0) * CUBE_CROWN_RANGED * crown;
  const turret = (king.turret[team] ?? 0) * (land + guard) + turretCrown;
  site.guards = (king.guards[team] ?? 0) * guard;
  site.crown = turretCrown;
  site.dealt = turret + site.guards;
  for (const place of site.active) {
    const atCrown = (hits[2]?.[place] ?? 0) * crown;
    const own = (hits[0]?.[place] ?? 0) * land + (hits[1]?.[place] ?? 0) * guard + atCrown;
    if (site.input.h[place]?.rg) site.crown += atCrown;
    // Turret and guard damage is spread evenly over the active heroes, so that the hits written
    // here add up to `site.dealt`. With nobody active the loop doesn't run, and nothing is divided
    // by zero.
    site.hits[place] = own + (turret + site.guards) / site.active.length;
    site.dealt += own;
  }
}

/** What a team's heroes are worth at night, by their places. */
export const nightGuards = (input: CubeRoundInput, site: Site): number[] =>
  site.input.h.map((hero) => (hero.rest ? 0 : guardStrength(hero, site.tier, focusFactor(input, CUBE_GUARD_FOCUS))));

export function resolveNight(setting: NightSetting, site: Site, place: number): NightOutcome {
  const { input, king } = setting;
  const wave = waveSize(setting, site);
  const guards = nightGuards(input, site);
  const [turretLevel = 0, torchLevel = 0] = site.df;
  const turret =
    (CUBE_TURRET_POWER[turretLevel] ?? 0) *
    (CUBE_TURRET_SHAPE[site.sh] ?? 1) *
    (1 + CUBE_RANGED_TIER * site.tier) *
    focusFactor(input, CUBE_GUARD_FOCUS);
  const torch = 1 + (CUBE_TORCH_BONUS[torchLevel] ?? 0);
  const help = CUBE_BRIDGE_HELP * setting.lent;
  const defence = (guards.reduce((sum, one) => sum + one, 0) + help + turret) * torch;
  const creatures = Math.max(1, Math.round(3 * wave));
  // Equal strengths let half the wave through; a defence twice as strong as the wave lets through
  // 1 / (1 + 4), a fifth.
  const through = wave ** 2 / (wave ** 2 + defence ** 2);
  const shield = 1 - (CUBE_TIER_SHIELD[site.tier] ?? 0);
  const reaching = Math.min(creatures, countDraw(creatures * through * shield, site.draw));
  site.kills = creatures - reaching;
  const thanks = rewardKills(site, guards, turret, help);
  // Night building follows the rewards, so the turret's ore was chosen by the height before it,
  // and precedes the strike at the base.
  if (torchLevel > 0) {
    const strength = site.active.reduce((sum, at) => sum + (site.input.h[at]?.r ?? 0), 0);
    site.notes.nw = buildFloors(site, (CUBE_TORCH_WORK[torchLevel] ?? 0) * CUBE_WORK * strength, site.sh);
  }
  // The spikes spring while the arguments are worked out, before strikeBase begins. Without a King
  // `king?.target` is undefined, so no place counts as chosen.
  strikeBase(site, springSpikes(site, reaching), poundingOn(king, place), place === king?.target);
  fightOnHigh(site, through);
  if (king) fightKing(site, king, place);
  return { wave, thanks };
}
