/*
 * Shows the turret, torches and spikes of each tower as the phase goes on, and the material that
 * flies around them. stepDefence first brings all levels up to date, since turrets and spikes
 * depend on them, then steps the turrets and fills two instanced meshes shared by all towers. The
 * laying functions take the first free slot and return the next one, so their calls must be
 * chained and the last value committed. Most of what stands is worked out from the share of the
 * phase, which lets a jump in time land on the right state.
 */
import type { InstancedMesh } from 'three';
import { Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import type { Point3 } from '../../art/models/kit';
import { t as text } from '../../core/i18n';
import { clamp, ease } from '../../core/math';
import { CUBE_SCHEMA_MAX, cubeDefenceName } from '../../game/cube/record';
import { CUBE_SPIKE_CAP } from '../../game/cube/round';
import { banner, feed } from './hud';
import { MATERIAL_COLORS } from './kit';
import { PHASE_SECONDS, passes } from './marks';
import { spikesReady } from './mobplan';
import { pileSlot } from './piles';
import { countUpTo } from './plan';
import { burstCubes } from './rubble';
import { buildTurret, dropTurret, followPlan, placeTurret, stepTurret } from './turret';
import type { Ground, KillShard, PhaseMoment, TowerView, TurretKit } from './types';
import type { CubeRealmView } from './view';
import { commit, instances, isNews, isSeen, playSpaced, teamName } from './viewkit';

/** The defences that a team builds around its tower by day, and what they do at night. */

export class Defence {
  /**
   * One mesh for the spikes of all towers.
   */
  spikes: InstancedMesh;
  /** What flies to the defences and to the piles. */
  readonly flights: InstancedMesh;
  /**
   * Each shard ages by its t and leaves the list after FLIGHT seconds.
   */
  shards: KillShard[] = [];
  /** By level. */
  readonly turrets = new Map<number, TurretKit>();
  /** Cells taken by a shape's cubes. */
  readonly taken = new Map<number, ReadonlySet<number>>();

  constructor({ scene, look }: Ground) {
    // The towers make room in it.
    this.spikes = instances(look.box, look.lit, 1);
    this.flights = instances(look.box, look.cubes, MOST_FLIGHTS);
    scene.add(this.spikes, this.flights);
  }
}

/**
 * The first three index the levels in df, defences and defenceAt. A refill occurs only as a kind
 * of work and has no level of its own.
 */
const PART = { turret: 0, torches: 1, spikes: 2, refill: 3 } as const;
/** By level of the torch ring. */
export const TORCHES = [0, 4, 8, 12] as const;
const ICONS = ['🏹', '🔥', '🔺'] as const;
const SPIKE_SIZE = 1.2;
const FLIGHT = 1.2;
/**
 * Wood and shards of all towers share these slots; what finds none is not drawn.
 */
const MOST_FLIGHTS = 48;

// What stands

const levelOf = (df: readonly number[] | undefined, part: number): number => clamp(Math.trunc(df?.[part] ?? 0), 0, 3);

/** Level that a defence shows at a share of the phase. */
function levelAt(tower: TowerView, part: number, fraction: number): number {
  const before = levelOf(tower.team.df, part);
  if (!tower.result) return tower.lastResult ? levelOf(tower.lastResult.df, part) : before;
  const after = levelOf(tower.result.df, part);
  // A rise waits for its planned share, and the default of 2 lies beyond the end of the phase. A
  // loss shows at 0.9. From 1 to 2 with a plan of 0.5, the tower shows 1 up to the middle and 2
  // from there on.
  const from = after > before ? (tower.defenceAt[part] ?? 2) : 0.9;
  return fraction >= from ? after : before;
}

/** A torch of the ring around a tower. */
export function torchAt(tower: TowerView, i: number, count: number): readonly [x: number, z: number] {
  // The half step keeps the ring's torches off the bearing itself: the first of 4 stands 45
  // degrees beside it.
  const angle = tower.bearing + ((i + 0.5) / count) * 2 * Math.PI;
  const radius = tower.cubes.half + 4;
  return [tower.x + radius * Math.cos(angle), tower.z + radius * Math.sin(angle)];
}

/** Where work on a defence goes on. */
function workSpot(view: CubeRealmView, tower: TowerView, part: number, n: number): Point3 {
  // Work on a refill goes to the spikes.
  const kind = Math.min(part, PART.spikes);
  // The level still to come counts too, so that wood flies to places which the new level will add.
  const level = Math.max(1, tower.defences[kind] ?? 0, levelOf(tower.result?.df, kind));
  if (part === PART.turret) return [tower.turretSpot[0], tower.turretSpot[1] + 0.5, tower.turretSpot[2]];
  if (part === PART.torches) {
    const count = TORCHES[level] ?? 4;
    const [x, z] = torchAt(tower, n % count, count);
    return [x, view.heightAt(x, z) + 1.3, z];
  }
  const [x, y, z] = tower.spikes[n % (CUBE_SPIKE_CAP[level] ?? 5)] ?? [tower.x, 0, tower.z];
  return [x, y + 0.3, z];
}

function tellRise(view: CubeRealmView, tower: TowerView, part: number, level: number): void {
  if (isSeen(view, tower.x, tower.z)) {
    const [x, y, z] = workSpot(view, tower, part, 0);
    view.fx.sparkle(x, z, 0xffe08a, 12, 0.8, y);
    playSpaced(view, 'shield', 0.3);
  }
  const words = { ic: ICONS[part], team: teamName(tower), p: cubeDefenceName(part), n: level };
  feed(view, text('kupv.f.def', words), tower.place);
  if (level === CUBE_SCHEMA_MAX) banner(view, text('kupv.defMax', words), 'tier', 3);
}

function breakTurret(view: CubeRealmView, { turretSpot: [x, y, z] }: TowerView): void {
  if (!isSeen(view, x, z)) return;
  burstCubes(view, x, y + 0.5, z, view.low ? 6 : 14, [0x8a5a34, 0x7a7f88, 0x5a606c], 4, 5);
  playSpaced(view, 'explode', 0.4);
}

function showLevels(view: CubeRealmView, tower: TowerView, fraction: number, tells: boolean): void {
  for (const part of [PART.turret, PART.torches, PART.spikes]) {
    const old = tower.defences[part];
    const level = levelAt(tower, part, fraction);
    if (level === old) continue;
    // Stored before any news, as workSpot reads it to find the place for the sparkle.
    tower.defences[part] = level;
    // The torches are laid with the deco, which is redone only when it is marked stale.
    if (part === PART.torches) view.site.decoStale = true;
    // A negative old level means that nothing has been shown yet; that first level, like one
    // reached by a jump, appears silently.
    if (old < 0 || !tells) continue;
    if (level > old) tellRise(view, tower, part, level);
    else if (part === PART.turret) breakTurret(view, tower);
  }
  const level = tower.defences[PART.turret];
  if (level <= 0) {
    if (tower.turret) dropTurret(tower);
    return;
  }
  // Placed again on each step, while the model is rebuilt only when its level differs.
  placeTurret(view, tower);
  if (tower.turret?.level !== level) buildTurret(view, tower, level);
}

// Spikes

/** Spikes that stand ready at a share of a day or without a round. */
function stockShown(tower: TowerView, fraction: number): number {
  const start = spikesReady(tower.team);
  if (!tower.result) return tower.lastResult ? (tower.lastResult.df ? (tower.lastResult.dk ?? 0) : 0) : start;
  // By day the stock never shrinks, even if the result names fewer spikes.
  const end = Math.max(start, tower.result.dk ?? start);
  const refills = tower.defenceWork.filter((part) => part === PART.refill).length;
  // With no refill in the plan there is no delivery to wait for, so the stock changes at one fixed
  // share.
  if (refills === 0) return fraction >= 0.35 ? end : start;
  // defenceOut holds the shares at which wood leaves; it counts as delivered one flight later.
  const done = countUpTo(tower.plan?.defenceOut ?? [], fraction - FLIGHT / PHASE_SECONDS);
  const arrived = tower.defenceWork.slice(0, done).filter((part) => part === PART.refill).length;
  // From 2 to 7 spikes with two of three refills delivered: 2 + floor(5 * 2 / 3) = 5.
  return start + Math.floor(((end - start) * arrived) / refills);
}

const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
const euler = new Euler();
const scale = new Vector3();
const tone = new Color();

function laySpikes(
  view: CubeRealmView,
  tower: TowerView,
  first: number,
  t: number,
  fraction: number,
  night: boolean,
  snap: boolean,
  dt: number,
): number {
  const room = CUBE_SPIKE_CAP[Math.max(0, tower.defences[PART.spikes])] ?? 0;
  const fights = night && tower.result !== null;
  const stock = fights ? spikesReady(tower.team) : stockShown(tower, fraction);
  const fallen = fights && (tower.result?.lost ?? 0) > 0 && fraction >= 0.9;
  let slot = first;
  for (const [n, [x, y, z]] of tower.spikes.entries()) {
    // A spike stands while its number is below both the stock and the room of the level. In a
    // fight it also goes down at its own time; one without a time stays up.
    const up = n < stock && n < room && !fallen && (!fights || t < (tower.spikeTimes[n] ?? Number.POSITIVE_INFINITY));
    const old = tower.spikeHeights[n] ?? 0;
    // Rising takes about 0.45 seconds and sinking about 0.56. A snap goes straight to the end, so
    // that a jump shows no movement.
    const h = snap ? Number(up) : clamp(old + (up ? 2.2 : -1.8) * dt, 0, 1);
    tower.spikeHeights[n] = h;
    // A hidden spike takes no slot, so slots and spike numbers may differ.
    if (h <= 0.01) continue;
    turn.setFromEuler(euler.set(0, tower.bearing + 0.7 * n, 0));
    matrix.compose(place.set(x, y - (1 - h) * 0.6, z), turn, scale.setScalar(SPIKE_SIZE));
    view.defence.spikes.setMatrixAt(slot++, matrix);
  }
  return slot;
}

// What flies to and from the piles

function layFlight(
  view: CubeRealmView,
  slot: number,
  from: Point3,
  to: Point3,
  k: number,
  arc: number,
  color: number,
): void {
  // Only the way from start to end is eased; the arc follows k itself and is 0 at both ends.
  const e = ease(clamp(k, 0, 1));
  place.set(
    from[0] + (to[0] - from[0]) * e,
    from[1] + (to[1] - from[1]) * e + Math.sin(Math.PI * k) * arc,
    from[2] + (to[2] - from[2]) * e,
  );
  matrix.compose(place, turn.setFromEuler(euler.set(5 * k, 3 * k, 0)), scale.setScalar(0.4));
  view.defence.flights.setMatrixAt(slot, matrix);
  view.defence.flights.setColorAt(slot, tone.setHex(color));
}

const groundWay = (a: Point3, b: Point3): number => Math.hypot(b[0] - a[0], b[2] - a[2]);
const woodTop = (tower: TowerView): Point3 => pileSlot(tower, 0, clamp(tower.wood, 0, 35));

/** Wood on its way to the defences. */
function layWork(view: CubeRealmView, tower: TowerView, first: number, fraction: number): number {
  const left = tower.plan?.defenceOut ?? [];
  let slot = first;
  const going = countUpTo(left, fraction);
  // Runs over the pieces that left within the last FLIGHT seconds: earlier ones have arrived,
  // later ones have not left.
  for (let i = countUpTo(left, fraction - FLIGHT / PHASE_SECONDS); i < going && slot < MOST_FLIGHTS; i++) {
    const from = woodTop(tower);
    const to = workSpot(view, tower, tower.defenceWork[i] ?? PART.turret, i);
    // Seconds since leaving, as a part of the flight: 0.6 of 1.2 seconds gives 0.5.
    const k = ((fraction - (left[i] ?? 0)) * PHASE_SECONDS) / FLIGHT;
    // Long and climbing ways get a higher arc: 10 metres along the ground and 4 up give 0.8 + 1 +
    // 1 = 2.8.
    const arc = 0.8 + 0.1 * groundWay(from, to) + 0.25 * Math.max(0, to[1] - from[1]);
    layFlight(view, slot++, from, to, k, arc, MATERIAL_COLORS[0]);
  }
  return slot;
}

/** What slain creatures leave, on its way to the piles. */
function layShards(view: CubeRealmView, first: number, jump: boolean, dt: number): number {
  if (jump) view.defence.shards = [];
  let slot = first;
  let done = 0;
  for (const shard of view.defence.shards) {
    // Shards age even when no slot is free, so a crowded night does not hold them back.
    shard.t += dt;
    if (shard.t >= FLIGHT) done++;
    else if (slot < MOST_FLIGHTS) {
      const { tower, ore } = shard;
      const from: Point3 = [shard.x, shard.y, shard.z];
      // Found anew on each step, so the shard still lands on top when the pile has changed
      // meanwhile.
      const to = ore ? pileSlot(tower, 1, clamp(tower.ore, 0, 35)) : woodTop(tower);
      const color = MATERIAL_COLORS[ore ? (tower.plan?.material ?? 1) : 0] ?? MATERIAL_COLORS[0];
      layFlight(view, slot++, from, to, shard.t / FLIGHT, 1 + 0.1 * groundWay(from, to), color);
    }
  }
  // The list is copied only when something has arrived.
  if (done > 0) view.defence.shards = view.defence.shards.filter(({ t }) => t < FLIGHT);
  return slot;
}

// The news

function tellNight(view: CubeRealmView, tower: TowerView, t: number, jump: boolean): void {
  const { result, plan } = tower;
  if (!result || !isNews(view, tower)) return;
  const first = plan?.laid[0];
  if (first !== undefined && passes(view, t, jump, first * PHASE_SECONDS)) {
    feed(view, text('kupv.f.torchWork', { team: teamName(tower) }), tower.place);
  }
  if (!passes(view, t, jump, 0.93 * PHASE_SECONDS)) return;
  const list = (['ab', 'tk'] as const).flatMap((key) => {
    // Counts that round to 0 are left out, and with none left there is no news at all.
    const n = Math.round(result[key] ?? 0);
    return n > 0 ? [text(`kupv.def.${key}`, { n })] : [];
  });
  if (list.length > 0)
    feed(view, text('kupv.f.defNight', { team: teamName(tower), list: list.join(', ') }), tower.place);
}

type DefenceMoment = Pick<PhaseMoment, 'seconds' | 'share' | 'round' | 'night' | 'leapt' | 'king'>;

export function stepDefence(
  view: CubeRealmView,
  dt: number,
  { seconds: t, share: fraction, round, night, leapt: jump, king }: DefenceMoment,
): void {
  const fights = night && round !== null;
  // A separate loop, so that every turret stands at its level before followPlan runs.
  for (const tower of view.towers) showLevels(view, tower, fraction, round !== null && !jump);
  if (fights) followPlan(view, t, jump);
  let spikes = 0;
  let flights = 0;
  for (const tower of view.towers) {
    if (tower.turret) {
      // By day or without a round, a target left from the fight must not be kept.
      if (!fights) tower.turret.target = null;
      stepTurret(view, tower, tower.turret, t, dt, fights, king, jump);
    }
    spikes = laySpikes(view, tower, spikes, t, fraction, night, jump || !round, dt);
    if (round && !night && !view.low) flights = layWork(view, tower, flights, fraction);
    if (fights) tellNight(view, tower, t, jump);
  }
  commit(view.defence.spikes, spikes);
  // Shards come after the wood, which therefore has the first claim on the slots.
  commit(view.defence.flights, layShards(view, flights, jump, dt));
}
