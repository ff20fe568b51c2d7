import type { CueName } from '../../art/sound/cues';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeTeamResult } from '../../core/types/cube';
import { CUBE_MAX_FLOORS } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import { cubesOnFloor, tierPalette, topForCount } from './blueprint';
import { ceremony } from './extras';
import { feed } from './hud';
import { cubeHash, MATERIAL_COLORS, round } from './kit';
import { PHASE_SECONDS } from './marks';
import { FLIGHT_SECONDS, PILE_CUBES, pileSlot } from './piles';
import { countUpTo, pileCountsAt } from './plan';
import { planFor } from './planner';
import { addRubble } from './rubble';
import type { CubeRealmView, PhaseMoment, TowerView, Xyz } from './types';
import { fxOk, sfx, sfxR, tn } from './viewkit';
import { climbFor } from './walk';

/** How high each tower stands at this moment, and what is to be seen of its growth and its fall. */

/** Height of a tower at a share of a phase that laid or cost floors. */
function phaseTop({ f0, f1, p0 = 0, p1 = 0, lost }: CubeTeamResult, f: number): number {
  const start = f0 + p0;
  const end = f1 + p1;
  const peak = Math.max(start, end + lost);
  let top = start + (peak - start) * clamp(f / 0.92, 0, 1);
  if (lost > 0) top -= (peak - end) * clamp((f - 0.86) / 0.08, 0, 1);
  return clamp(top, 0, CUBE_MAX_FLOORS);
}

/** By cubes where the plan lays them one by one, else by height. */
function heightOf({ plan, ph, ep, team, bd }: TowerView, { s, o }: PhaseMoment): { top: number; count?: number } {
  if (plan && ph && ph.lost === 0 && plan.c1 > plan.c0 && plan.put.length > 0) {
    const count = plan.c0 + countUpTo(plan.put, (s - FLIGHT_SECONDS) / PHASE_SECONDS);
    return { top: topForCount(bd.d, count), count };
  }
  if (ph) return { top: phaseTop(ph, o) };
  return { top: ep ? phaseTop(ep, 1) : team.fl + (team.pr || 0) };
}

function baseOf({ ph, ep, team }: TowerView, o: number): number {
  if (ph) return ph.b0 + (ph.b1 - ph.b0) * clamp(o / 0.9, 0, 1);
  return ep?.b1 ?? team.base;
}

// What is seen of it

const TICKS = [
  ...(['kupTick0', 'kupTick1', 'kupTick2', 'kupTick3'] as const),
  ...(['kupTick4', 'kupTick5', 'kupTick6', 'kupTick7'] as const),
] satisfies readonly CueName[];

/** Each cube of a floor sounds a little higher than the one before. */
function showGrowth(view: CubeRealmView, { bd, x, z }: TowerView, grown: number, top: number): void {
  if (!fxOk(view, x, z)) return;
  const floor = Math.min(CUBE_MAX_FLOORS, Math.floor(top));
  if (grown > 2) {
    view.fx.sparkle(x, z, tierPalette(cubeSkyTier(floor))[0], 3, bd.half, floor * 0.5);
    return;
  }
  const [cx, cy, cz] = bd.at(bd.shown - 1);
  view.fx.sparkle(cx, cz, 0xfff0c0, 5, 0.35, cy);
  const laid = bd.shown - 1 - (bd.d.off[floor] ?? 0);
  const note = clamp(Math.floor((8 * laid) / cubesOnFloor(bd.d, floor)), 0, 7);
  sfxR(view, TICKS[note] ?? 'kupTick0', 0.07);
}

function crumble(view: CubeRealmView, { x, z, top, bd }: TowerView, fallen: readonly Xyz[]): void {
  const [c] = tierPalette(cubeSkyTier(Math.max(0, Math.floor(top))));
  for (const [px, py, pz] of fallen) {
    const [dx, dz] = [px - x, pz - z];
    const far = Math.max(0.2, Math.hypot(dx, dz));
    const h = cubeHash(round(7 * px), round(13 * py + 3 * pz));
    const speed = (1.6 + bd.half * 0.5 + 2.2 * h) / far;
    const vx = dx * speed + (h - 0.5) * 1.5;
    const vz = dz * speed + (cubeHash(round(11 * pz), 5) - 0.5) * 1.5;
    addRubble(view, { x: px, y: py, z: pz, vx, vy: 1.5 + 3 * h, vz, r: 6 * h, life: 2.2 + h, c });
  }
}

function showFall(view: CubeRealmView, tv: TowerView, fallen: readonly Xyz[], lost: number, top: number): void {
  crumble(view, tv, fallen);
  view.fx.smoke(tv.x, tv.z, tv.bd.half + 1, 0x9a8f80, view.lo ? 4 : 8);
  if (!fxOk(view, tv.x, tv.z) || (Math.floor(top) === tv.fl && lost <= 12)) return;
  view.shake = Math.max(view.shake, 0.35);
  sfx(view, 'explode');
}

function tellFloor(view: CubeRealmView, tv: TowerView, floor: number): void {
  const tier = cubeSkyTier(floor);
  if (tier > cubeSkyTier(tv.fl)) {
    ceremony(view, tv, tier);
    return;
  }
  feed(view, t('kupv.f.floor', { team: tn(tv), fl: floor }), tv.k);
  if (fxOk(view, tv.x, tv.z)) sfxR(view, 'kupFloor', 1.2);
}

function stepPiles(view: CubeRealmView, tv: TowerView, { o, jump }: PhaseMoment): void {
  if (!tv.plan) return;
  const before = [tv.pw, tv.po];
  const now = pileCountsAt(tv.plan, o);
  if (now[0] === tv.pw && now[1] === tv.po) return;
  [tv.pw, tv.po] = now;
  view.pileDirty = true;
  for (const [ore, count] of now.entries()) {
    const old = before[ore] ?? -1;
    const [x, y, z] = pileSlot(tv, ore, Math.min(PILE_CUBES, count) - 1);
    if (jump || old < 0 || count <= old || !fxOk(view, x, z)) continue;
    const tone = ore === 1 ? (MATERIAL_COLORS[tv.plan.oreT] ?? MATERIAL_COLORS[1]) : 0xe8c890;
    view.fx.sparkle(x, z, tone, 3, 0.25, y + 0.25);
    sfxR(view, 'click', 0.25);
  }
}

// The step

/** The latest records of the team. */
function refresh(view: CubeRealmView, tv: TowerView, { c, last }: PhaseMoment): void {
  const team = view.run?.t[tv.k];
  if (team?.id === tv.id) tv.team = team;
  const own = ({ id }: CubeTeamResult): boolean => id === tv.id;
  tv.ph = c?.t.find(own) ?? null;
  tv.ep = tv.ph ? null : (last?.t.find(own) ?? null);
}

export function stepTower(view: CubeRealmView, tv: TowerView, moment: PhaseMoment): void {
  refresh(view, tv, moment);
  planFor(view, tv, moment);
  const { top, count } = heightOf(tv, moment);
  const base = baseOf(tv, moment.o);
  const { bd } = tv;
  const before = bd.shown;
  const fallen = count === undefined ? bd.setTop(top) : bd.setCount(count);
  if (bd.shown !== tv.rtN) climbFor(view, tv, bd.shown);
  const floor = Math.floor(top);
  if (before >= 0 && !moment.jump) {
    if (bd.shown > before) showGrowth(view, tv, bd.shown - before, top);
    else if (bd.shown < before) showFall(view, tv, fallen, before - bd.shown, top);
    if (moment.running && view.run && tv.fl >= 0 && floor > tv.fl) tellFloor(view, tv, floor);
  }
  const twentieths = round(base * 20);
  if (floor !== tv.fl || twentieths !== tv.bq) view.decoDirty = true;
  tv.fl = floor;
  tv.bq = twentieths;
  tv.top = top;
  tv.b = base;
  stepPiles(view, tv, moment);
}

/** Tells who has taken the lead; whoever only draws level has not. */
export function stepLead(view: CubeRealmView, { running, jump }: PhaseMoment): void {
  const { towers } = view;
  let first = towers[0];
  if (!first || towers.length < 2) return;
  for (const tv of towers) if (tv.fl > first.fl) first = tv;
  const old = towers[view.leadK];
  if (old && first.fl <= old.fl) return;
  view.leadK = first.k;
  if (!old || jump || !running || !view.run) return;
  feed(view, t('kupv.f.lead', { team: tn(first), fl: first.fl }), first.k);
  sfxR(view, 'kupFloor', 1.2);
}
