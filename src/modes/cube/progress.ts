/*
 * Moves a tower one step for a moment of the phase and shows what came of it. stepTower fetches
 * the records, works out height and base, sets the cubes, and then shows growth or a fall by
 * comparing with what the tower remembers from the step before. The remembered floors and top are
 * overwritten only after the effects have read them. stepLead compares the floors stored there, so
 * it belongs after the towers have been stepped.
 */
import type { Point3 } from '../../art/models/kit';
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
import type { PhaseMoment, TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen, play, playSpaced, teamName } from './viewkit';
import { climbFor } from './walk';

/** How high each tower stands at this moment, and what is to be seen of its growth and its fall. */

/** Height of a tower at a share of a phase that laid or cost floors. */
function phaseTop({ f0, f1, p0 = 0, p1 = 0, lost }: CubeTeamResult, f: number): number {
  const start = f0 + p0;
  const end = f1 + p1;
  // The tower first climbs as if nothing were lost. From 10 floors to 11 with 3 lost the peak is
  // 14: the curve is at about 13.7 when the fall begins at share 0.86, and stands at 11 from 0.94
  // on.
  const peak = Math.max(start, end + lost);
  let top = start + (peak - start) * clamp(f / 0.92, 0, 1);
  if (lost > 0) top -= (peak - end) * clamp((f - 0.86) / 0.08, 0, 1);
  return clamp(top, 0, CUBE_MAX_FLOORS);
}

/** By cubes where the plan lays them one by one, else by height. */
function heightOf(
  { plan, result, lastResult, team, cubes }: TowerView,
  { seconds, share }: PhaseMoment,
): { top: number; count?: number } {
  // Counting needs a phase without losses and a plan that adds cubes; otherwise `count` stays
  // undefined, which makes stepTower set the cubes by height. Taking FLIGHT_SECONDS off the clock
  // makes a cube count that much later than its time in the plan.
  if (plan && result && result.lost === 0 && plan.to > plan.from && plan.laid.length > 0) {
    const count = plan.from + countUpTo(plan.laid, (seconds - FLIGHT_SECONDS) / PHASE_SECONDS);
    return { top: topForCount(cubes.blueprint, count), count };
  }
  if (result) return { top: phaseTop(result, share) };
  return { top: lastResult ? phaseTop(lastResult, 1) : team.fl + (team.pr || 0) };
}

function baseOf({ result, lastResult, team }: TowerView, o: number): number {
  if (result) return result.b0 + (result.b1 - result.b0) * clamp(o / 0.9, 0, 1);
  return lastResult?.b1 ?? team.base;
}

// What is seen of it

const TICKS = [
  ...(['kupTick0', 'kupTick1', 'kupTick2', 'kupTick3'] as const),
  ...(['kupTick4', 'kupTick5', 'kupTick6', 'kupTick7'] as const),
] satisfies readonly CueName[];

/** Each cube of a floor sounds a little higher than the one before. */
function showGrowth(view: CubeRealmView, { cubes, x, z }: TowerView, grown: number, top: number): void {
  if (!isSeen(view, x, z)) return;
  const floor = Math.min(CUBE_MAX_FLOORS, Math.floor(top));
  if (grown > 2) {
    view.fx.sparkle(x, z, tierPalette(cubeSkyTier(floor))[0], 3, cubes.half, floor * 0.5);
    return;
  }
  const [cx, cy, cz] = cubes.at(cubes.shown - 1);
  view.fx.sparkle(cx, cz, 0xfff0c0, 5, 0.35, cy);
  const laid = cubes.shown - 1 - (cubes.blueprint.floorStart[floor] ?? 0);
  // With 15 cubes laid before it on a floor of 40, the new one gets 8 * 15 / 40 = 3, the fourth
  // tick. The clamp keeps the index within the eight ticks.
  const note = clamp(Math.floor((8 * laid) / cubesOnFloor(cubes.blueprint, floor)), 0, 7);
  playSpaced(view, TICKS[note] ?? 'kupTick0', 0.07);
}

function crumble(view: CubeRealmView, { x, z, top, cubes }: TowerView, fallen: readonly Point3[]): void {
  // `top` still holds the height before the fall, since stepTower stores the new one later, so the
  // rubble has the colour of the tier that stood.
  const [c] = tierPalette(cubeSkyTier(Math.max(0, Math.floor(top))));
  for (const [px, py, pz] of fallen) {
    const [dx, dz] = [px - x, pz - z];
    // A cube on the tower's axis would divide by zero. Beyond 0.2, dividing by the distance makes
    // the outward push independent of how far out the cube lay.
    const far = Math.max(0.2, Math.hypot(dx, dz));
    const h = cubeHash(round(7 * px), round(13 * py + 3 * pz));
    const speed = (1.6 + cubes.half * 0.5 + 2.2 * h) / far;
    const vx = dx * speed + (h - 0.5) * 1.5;
    const vz = dz * speed + (cubeHash(round(11 * pz), 5) - 0.5) * 1.5;
    addRubble(view, { x: px, y: py, z: pz, vx, vy: 1.5 + 3 * h, vz, turn: 6 * h, life: 2.2 + h, color: c });
  }
}

function showFall(view: CubeRealmView, tower: TowerView, fallen: readonly Point3[], lost: number, top: number): void {
  crumble(view, tower, fallen);
  view.fx.smoke(tower.x, tower.z, tower.cubes.half + 1, 0x9a8f80, view.low ? 4 : 8);
  // Rubble and smoke come with any fall; the shake and the bang need one in sight that changes the
  // floor number or takes more than 12 cubes.
  if (!isSeen(view, tower.x, tower.z) || (Math.floor(top) === tower.floors && lost <= 12)) return;
  view.cam.shake = Math.max(view.cam.shake, 0.35);
  play(view, 'explode');
}

function tellFloor(view: CubeRealmView, tower: TowerView, floor: number): void {
  const tier = cubeSkyTier(floor);
  if (tier > cubeSkyTier(tower.floors)) {
    ceremony(view, tower, tier);
    return;
  }
  feed(view, t('kupv.f.floor', { team: teamName(tower), fl: floor }), tower.place);
  if (isSeen(view, tower.x, tower.z)) playSpaced(view, 'kupFloor', 1.2);
}

function stepPiles(view: CubeRealmView, tower: TowerView, { share, leapt }: PhaseMoment): void {
  if (!tower.plan) return;
  const before = [tower.wood, tower.ore];
  const now = pileCountsAt(tower.plan, share);
  if (now[0] === tower.wood && now[1] === tower.ore) return;
  [tower.wood, tower.ore] = now;
  view.site.pilesStale = true;
  for (const [ore, count] of now.entries()) {
    const old = before[ore] ?? -1;
    // The sparkle sits at the last slot in use, capped at PILE_CUBES. An emptied pile asks for
    // slot -1, but the next line drops it, as 0 cannot exceed the old count.
    const [x, y, z] = pileSlot(tower, ore, Math.min(PILE_CUBES, count) - 1);
    if (leapt || old < 0 || count <= old || !isSeen(view, x, z)) continue;
    const tone = ore === 1 ? (MATERIAL_COLORS[tower.plan.material] ?? MATERIAL_COLORS[1]) : 0xe8c890;
    view.fx.sparkle(x, z, tone, 3, 0.25, y + 0.25);
    playSpaced(view, 'click', 0.25);
  }
}

// The step

/** The latest records of the team. */
function refresh(view: CubeRealmView, tower: TowerView, { round, lastRound }: PhaseMoment): void {
  const team = view.run?.t[tower.place];
  if (team?.id === tower.id) tower.team = team;
  const own = ({ id }: CubeTeamResult): boolean => id === tower.id;
  // `round` is the record of the phase here and hides the rounding function imported under the
  // same name.
  tower.result = round?.t.find(own) ?? null;
  tower.lastResult = tower.result ? null : (lastRound?.t.find(own) ?? null);
}

export function stepTower(view: CubeRealmView, tower: TowerView, moment: PhaseMoment): void {
  refresh(view, tower, moment);
  planFor(view, tower, moment);
  const { top, count } = heightOf(tower, moment);
  const base = baseOf(tower, moment.share);
  const { cubes } = tower;
  const before = cubes.shown;
  const fallen = count === undefined ? cubes.setTop(top) : cubes.setCount(count);
  if (cubes.shown !== tower.routeCubes) climbFor(view, tower, cubes.shown);
  const floor = Math.floor(top);
  // A negative count marks a tower without cubes set before; then, as after a leap, the difference
  // is no event to show.
  if (before >= 0 && !moment.leapt) {
    if (cubes.shown > before) showGrowth(view, tower, cubes.shown - before, top);
    else if (cubes.shown < before) showFall(view, tower, fallen, before - cubes.shown, top);
    if (moment.running && view.run && tower.floors >= 0 && floor > tower.floors) tellFloor(view, tower, floor);
  }
  // The base is compared in steps of 0.05: 3.02 gives 60 and 3.03 gives 61, so smaller movements
  // leave the decoration alone.
  const twentieths = round(base * 20);
  if (floor !== tower.floors || twentieths !== tower.baseStep) view.site.decoStale = true;
  tower.floors = floor;
  tower.baseStep = twentieths;
  tower.top = top;
  tower.base = base;
  stepPiles(view, tower, moment);
}

/** Tells who has taken the lead; whoever only draws level has not. */
export function stepLead(view: CubeRealmView, { running, leapt }: PhaseMoment): void {
  const { towers } = view;
  let first = towers[0];
  if (!first || towers.length < 2) return;
  // A tie keeps the tower that comes earlier. The leader is stored by place and read back as an
  // index, so the list must stay in order of place.
  for (const tower of towers) if (tower.floors > first.floors) first = tower;
  const old = towers[view.site.leader];
  if (old && first.floors <= old.floors) return;
  view.site.leader = first.place;
  if (!old || leapt || !running || !view.run) return;
  feed(view, t('kupv.f.lead', { team: teamName(first), fl: first.floors }), first.place);
  playSpaced(view, 'kupFloor', 1.2);
}
