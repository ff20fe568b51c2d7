/*
 * Turns a record of all teams and a seed into the result of one phase, night or day. cubeRound
 * opens a mutable Site for each team, pays the wages, hands the sites to nights or days, then
 * settles the King's damage and reads the results off. The helpers change the sites in place, so
 * order matters: damage and points must be final before teamResult rounds them. Bridges are the
 * one link between teams, which is why partners are worked out first.
 */
import type { CubeRoundResult, CubeTeamResult } from '../../core/types/cube';
import { BRIDGE_POINTS } from './cycle';
import { resolveDay } from './day';
import { cubeBossFight, type KingPlan } from './king';
import { nightGuards, resolveNight } from './night';
import { CLOUD_FLOOR, CUBE_RARES, cubeIsKingNight, cubeIsNight, isEyeDay, RARE_GIFTS } from './record';
import { CUBE_CITY_CUT, CUBE_KING_POINTS, CUBE_SHIFT_POINTS, CUBE_TIER_POINTS } from './round';
import {
  addPoints,
  type CubeRoundInput,
  type CubeTeamInput,
  floorsOf,
  focusFactor,
  openSite,
  type Site,
  sharePoints,
  strikeStorm,
} from './tower';

/**
 * One phase of the Cube Realm for all teams at once, from a plain record and a seed. Every team draws from a generator
 * of its own, so none changes another's luck, and every device sees the same phase.
 */

const WHOLE_BRIDGE = 0.999999;

/**
 * Rounds to the nearest, so 0.9996 with 3 digits gives 1; progress goes through floor3 instead,
 * which gives 0.999.
 */
const round = (value: number, digits: number): number => Math.round(value * 10 ** digits) / 10 ** digits;
/** Progress is never shown further than it is. */
const floor3 = (value: number): number => Math.floor(value * 1000 + 1e-6) / 1000;

/** The place of the team at the bridge's other end, -1 for none. */
function partnerOf(teams: readonly CubeTeamInput[], { id, br, fl }: CubeTeamInput): number {
  // A team that names itself has no partner, and neither has one whose tower stands below the
  // cloud floor.
  if (br === undefined || br === id || fl < CLOUD_FLOOR) return -1;
  // Both ends must name each other: if 1 names 2 but 2 names 3, team 1 gets -1. The result is a
  // place in the list, not a team id.
  return teams.findIndex((other) => other.id === br && other.br === id && other.fl >= CLOUD_FLOOR);
}

/**
 * Leaves the key out when the value is 0, so whoever reads the result must take a missing key as
 * 0.
 */
const optional = <K extends string>(key: K, value: number): { [P in K]?: number } =>
  (value ? { [key]: value } : {}) as { [P in K]?: number };

function teamResult(site: Site, paired: boolean): CubeTeamResult {
  const { input, notes } = site;
  const { cl, st, sr, hd, bn } = notes;
  // Judged on the defences left at the end of the phase; with no level and no spikes left, df and
  // dk are both omitted.
  const defended = site.df.some((level) => level > 0) || site.dk > 0;
  return {
    id: input.id,
    sh: site.sh,
    f0: site.f0,
    f1: site.fl,
    ...optional('p0', floor3(site.p0)),
    ...optional('p1', floor3(site.pr)),
    b0: round(site.b0, 4),
    b1: round(site.base, 4),
    pts: round(
      site.points.reduce((sum, one) => sum + one, 0),
      2,
    ),
    kills: site.kills,
    lost: site.lost,
    fall: input.h.flatMap(({ id }, place) => (site.fallen.has(place) ? [id] : [])),
    jobs: site.jobs,
    got: site.got.map(Math.round),
    ch: site.chests,
    bd: round(site.dealt, 3),
    h: input.h.map(({ id }) => id),
    hp: site.points.map((points) => round(points * (1 - CUBE_CITY_CUT), 2)),
    m: site.m.map((amount) => round(amount, 1)),
    dep: round(site.dep, 2),
    ...(defended ? { df: site.df, dk: site.dk } : {}),
    ...(cl ? { cl } : {}),
    ...(st ? { st } : {}),
    ...(sr ? { sr } : {}),
    ...(hd ? { hd } : {}),
    ...(bn ? { bn } : {}),
    ...optional('ab', notes.ab),
    ...optional('tk', round(notes.tk, 2)),
    ...optional('nw', round(notes.nw, 3)),
    ...optional('dw', notes.dw),
    ...(notes.to > 0 ? { to: round(notes.to, 2), toi: notes.toi } : {}),
    ...optional('ks', round(notes.ks, 4)),
    ...optional('gk', round(site.guards, 3)),
    ...optional('cr', round(site.crown, 3)),
    ...(paired ? { bb: site.bb >= WHOLE_BRIDGE ? 1 : floor3(site.bb) } : {}),
    ...optional('bh', round(notes.bh, 2)),
  };
}

/** Pays for the damage to the King, never for more than he had left; gives his health afterwards. */
function wearKing(sites: readonly Site[], health: number): number {
  const total = sites.reduce((sum, { dealt }) => sum + dealt, 0);
  // With blows of 80 and 120 against 100 health the scale is 0.5, so the teams are credited with
  // 40 and 60. Guards and crown shrink alike and keep their proportion to the whole.
  const scale = total > health ? health / total : 1;
  for (const site of sites) {
    site.dealt *= scale;
    site.guards *= scale;
    site.crown *= scale;
    for (const place of site.active) addPoints(site, place, (site.hits[place] ?? 0) * scale * CUBE_KING_POINTS);
  }
  const left = health - total * scale;
  // Rounding errors could leave a sliver of health; it must become exactly 0, because cubeRound
  // tests for that to report his death.
  return left <= 1e-6 ? 0 : left;
}

function nights(input: CubeRoundInput, sites: readonly Site[], partners: readonly number[], king: KingPlan | null) {
  const crimson = input.rare === CUBE_RARES.indexOf('red');
  // All guards are summed before the first night is resolved, so what a partner lends doesn't
  // depend on the order of the teams.
  const guards = sites.map((site) => nightGuards(input, site).reduce((sum, one) => sum + one, 0));
  // Also settled beforehand, since a collapse during the night can set bb to 0. Both halves must
  // be complete.
  const whole = partners.map(
    (partner, place) => partner >= 0 && [place, partner].every((end) => (sites[end]?.bb ?? 0) >= WHOLE_BRIDGE),
  );
  let wave = 0;
  // Thanks are noted on the partner's site, which may come earlier or later in this loop, so they
  // can't be paid out here.
  sites.forEach((site, place) => {
    const partner = partners[place] ?? -1;
    const lent = whole[place] ? (guards[partner] ?? 0) : 0;
    const night = resolveNight({ input, crimson, king, lent }, site, place);
    wave = Math.max(wave, night.wave);
    const helper = sites[partner];
    if (helper) helper.notes.bh += night.thanks;
    strikeStorm(site);
  });
  // Needs a second pass: only after every night and storm are the losses and thanks of both ends
  // known. The bonus is multiplied by the active heroes because sharePoints divides by them, so
  // each gets BRIDGE_POINTS in full.
  sites.forEach((site, place) => {
    const stood = whole[place] && site.lost === 0 && sites[partners[place] ?? -1]?.lost === 0;
    if (stood) site.notes.bn = 1;
    sharePoints(site, site.notes.bh + (stood ? BRIDGE_POINTS * site.active.length : 0));
  });
  return wave;
}

function days(input: CubeRoundInput, sites: readonly Site[], partners: readonly number[], seed: number): void {
  const golden = input.rare === CUBE_RARES.indexOf('gold');
  // The unsigned shift keeps the place from being negative for a negative seed, and the length
  // check avoids a remainder by zero. With -1 no team is lucky.
  const lucky = input.rare === CUBE_RARES.indexOf('star') && sites.length > 0 ? (seed >>> 0) % sites.length : -1;
  sites.forEach((site, place) => {
    const watched = isEyeDay(input.i) && input.kt === site.input.id;
    resolveDay({ input, golden, star: place === lucky, watched }, site, (partners[place] ?? -1) >= 0);
    strikeStorm(site);
  });
}

export function cubeRound(input: CubeRoundInput, seed: number): CubeRoundResult {
  const { i, boss } = input;
  const night = cubeIsNight(i);
  const focus = (job: number) => focusFactor(input, job);
  // Without a plan, by day, on other nights or with no health left, the King takes no part and his
  // health passes through unchanged.
  const king = night && cubeIsKingNight(i) && boss !== undefined && boss > 0 ? cubeBossFight(input, focus) : null;
  const rare = input.rare !== undefined && CUBE_RARES[input.rare] ? input.rare : undefined;
  const teams = input.t.map((team) => ({ ...team, fl: floorsOf(team) }));
  const partners = teams.map((team) => partnerOf(teams, team));
  const sites = teams.map((team) => openSite(input, team, seed, night));
  for (const site of sites) {
    // On the lowest sky tier this is 20 * 0.5 * 1 = 10 points a hero, on the next 11.5. Resting
    // heroes aren't in active and get nothing.
    const wage = 20 * CUBE_SHIFT_POINTS * (CUBE_TIER_POINTS[site.tier] ?? 1);
    for (const place of site.active) addPoints(site, place, wage);
  }
  let wave = 0;
  if (night) wave = nights(input, sites, partners, king);
  else days(input, sites, partners, seed);
  const health = king ? wearKing(sites, boss ?? 0) : boss;
  // Comes after wages, night and King, so the gift multiplies all of them, and before the results
  // and the city's cut are taken.
  if (night && rare === CUBE_RARES.indexOf('red')) {
    for (const site of sites) site.points = site.points.map((own) => RARE_GIFTS.points * own);
  }
  const t = sites.map((site, place) => teamResult(site, (partners[place] ?? -1) >= 0));
  // Summed from unrounded points. A team's pts stay whole, while its hp list already has the cut
  // taken off.
  const all = sites.reduce((sum, { points }) => sum + points.reduce((own, one) => own + one, 0), 0);
  return {
    i,
    night,
    seed,
    wave: round(wave, 2),
    t,
    foc: input.foc,
    cut: round(all * CUBE_CITY_CUT, 2),
    ...(health === undefined ? {} : { boss: health }),
    ...(king && health === 0 ? { bk: 1 as const } : {}),
    ...(rare === undefined ? {} : { rare }),
    ...(isEyeDay(i) && input.kt !== undefined ? { kt: input.kt } : {}),
    ...(king
      ? {
          kr: {
            t: teams[king.target]?.id ?? -1,
            t2: teams[king.second]?.id ?? -1,
            p0: king.from,
            d: king.shares.map((share) => round(share, 4)),
          },
        }
      : {}),
  };
}
