import { Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { t as text } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeRoundResult } from '../../core/types/cube';
import { cubeDefenceName } from '../../game/cube/record';
import { CUBE_SPIKE_CAP } from '../../game/cube/round';
import { banner, feed } from './hud';
import { MATERIAL_COLORS } from './kit';
import { PHASE_SECONDS, passes } from './marks';
import { dk0 } from './mobplan';
import { pileSlot } from './piles';
import { countUpTo } from './plan';
import { burstCubes } from './rubble';
import { followPlan, stepTurret, turBuild, turDrop, turPlace } from './turret';
import type { CubeRealmView, TowerView, Xyz } from './types';
import { commit, feedOk, fxOk, sfxR, tn } from './viewkit';

/** The defences that a team builds around its tower by day, and what they do at night. */

const PART = { turret: 0, torches: 1, spikes: 2, refill: 3 } as const;
const ICONS = ['🏹', '🔥', '🔺'] as const;
const TORCHES = [0, 4, 8, 12] as const;
const SPIKE_SIZE = 1.2;
const FLIGHT = 1.2;
const MOST_FLIGHTS = 48;

// What stands

const levelOf = (df: readonly number[] | undefined, part: number): number => clamp(Math.trunc(df?.[part] ?? 0), 0, 3);

/** Level that a defence shows at a share of the phase. */
function lvAt(tv: TowerView, part: number, fraction: number): number {
  const before = levelOf(tv.team.df, part);
  if (!tv.ph) return tv.ep ? levelOf(tv.ep.df, part) : before;
  const after = levelOf(tv.ph.df ?? tv.team.df, part);
  const from = after > before ? (tv.dIn[part] ?? 2) : 0.9;
  return fraction >= from ? after : before;
}

/** A torch of the ring around a tower. */
export function torchAt(tv: TowerView, i: number, count: number): readonly [x: number, z: number] {
  const angle = tv.a + ((i + 0.5) / count) * 2 * Math.PI;
  const radius = tv.bd.half + 4;
  return [tv.x + radius * Math.cos(angle), tv.z + radius * Math.sin(angle)];
}

/** Where work on a defence goes on. */
function defSpot(view: CubeRealmView, tv: TowerView, part: number, n: number): Xyz {
  const kind = Math.min(part, PART.spikes);
  const level = Math.max(1, tv.dLv[kind] ?? 0, levelOf(tv.ph?.df, kind));
  if (part === PART.turret) return [tv.turP[0], tv.turP[1] + 0.5, tv.turP[2]];
  if (part === PART.torches) {
    const count = TORCHES[level] ?? 4;
    const [x, z] = torchAt(tv, n % count, count);
    return [x, view.heightAt(x, z) + 1.3, z];
  }
  const [x, y, z] = tv.spk[n % (CUBE_SPIKE_CAP[level] ?? 5)] ?? [tv.x, 0, tv.z];
  return [x, y + 0.3, z];
}

function tellRise(view: CubeRealmView, tv: TowerView, part: number, level: number): void {
  if (fxOk(view, tv.x, tv.z)) {
    const [x, y, z] = defSpot(view, tv, part, 0);
    view.fx.sparkle(x, z, 0xffe08a, 12, 0.8, y);
    sfxR(view, 'shield', 0.3);
  }
  const words = { ic: ICONS[part], team: tn(tv), p: cubeDefenceName(part), n: level };
  feed(view, text('kupv.f.def', words), tv.k);
  if (level === 3) banner(view, text('kupv.defMax', words), 'tier', 3);
}

function breakTurret(view: CubeRealmView, { turP: [x, y, z] }: TowerView): void {
  if (!fxOk(view, x, z)) return;
  burstCubes(view, x, y + 0.5, z, view.lo ? 6 : 14, [0x8a5a34, 0x7a7f88, 0x5a606c], 4, 5);
  sfxR(view, 'explode', 0.4);
}

function showLevels(view: CubeRealmView, tv: TowerView, fraction: number, tells: boolean): void {
  for (const part of [PART.turret, PART.torches, PART.spikes]) {
    const old = tv.dLv[part];
    const level = lvAt(tv, part, fraction);
    if (level === old) continue;
    tv.dLv[part] = level;
    if (part === PART.torches) view.decoDirty = true;
    if (old < 0 || !tells) continue;
    if (level > old) tellRise(view, tv, part, level);
    else if (part === PART.turret) breakTurret(view, tv);
  }
  const level = tv.dLv[PART.turret];
  if (level <= 0) {
    if (tv.tur) turDrop(tv);
    return;
  }
  turPlace(view, tv);
  if (tv.tur?.lv !== level) turBuild(view, tv, level);
}

// Spikes

/** Spikes that stand ready at a share of a day or without a round. */
function stockShown(tv: TowerView, fraction: number): number {
  const start = dk0(tv.team);
  if (!tv.ph) return tv.ep ? (tv.ep.df ? (tv.ep.dk ?? 0) : 0) : start;
  const end = Math.max(start, tv.ph.dk ?? start);
  const refills = tv.dTo.filter((part) => part === PART.refill).length;
  if (refills === 0) return fraction >= 0.35 ? end : start;
  const done = countUpTo(tv.plan?.dOut ?? [], fraction - FLIGHT / PHASE_SECONDS);
  const arrived = tv.dTo.slice(0, done).filter((part) => part === PART.refill).length;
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
  tv: TowerView,
  first: number,
  t: number,
  fraction: number,
  night: boolean,
  snap: boolean,
  dt: number,
): number {
  const room = CUBE_SPIKE_CAP[Math.max(0, tv.dLv[PART.spikes])] ?? 0;
  const fights = night && tv.ph !== null;
  const stock = fights ? dk0(tv.team) : stockShown(tv, fraction);
  const fallen = fights && (tv.ph?.lost ?? 0) > 0 && fraction >= 0.9;
  let slot = first;
  for (const [n, [x, y, z]] of tv.spk.entries()) {
    const up = n < stock && n < room && !fallen && (!fights || t < (tv.blkT[n] ?? Number.POSITIVE_INFINITY));
    const old = tv.spH[n] ?? 0;
    const h = snap ? Number(up) : clamp(old + (up ? 2.2 : -1.8) * dt, 0, 1);
    tv.spH[n] = h;
    if (h <= 0.01) continue;
    turn.setFromEuler(euler.set(0, tv.a + 0.7 * n, 0));
    matrix.compose(place.set(x, y - (1 - h) * 0.6, z), turn, scale.setScalar(SPIKE_SIZE));
    view.spikeMesh.setMatrixAt(slot++, matrix);
  }
  return slot;
}

// What flies to and from the piles

const ease = (k: number): number => k * k * (3 - 2 * k);

function layFlight(view: CubeRealmView, slot: number, from: Xyz, to: Xyz, k: number, arc: number, color: number): void {
  const e = ease(clamp(k, 0, 1));
  place.set(
    from[0] + (to[0] - from[0]) * e,
    from[1] + (to[1] - from[1]) * e + Math.sin(Math.PI * k) * arc,
    from[2] + (to[2] - from[2]) * e,
  );
  matrix.compose(place, turn.setFromEuler(euler.set(5 * k, 3 * k, 0)), scale.setScalar(0.4));
  view.dflyMesh.setMatrixAt(slot, matrix);
  view.dflyMesh.setColorAt(slot, tone.setHex(color));
}

const groundWay = (a: Xyz, b: Xyz): number => Math.hypot(b[0] - a[0], b[2] - a[2]);
const woodTop = (tv: TowerView): Xyz => pileSlot(tv, 0, clamp(tv.pw, 0, 35));

/** Wood on its way to the defences. */
function layWork(view: CubeRealmView, tv: TowerView, first: number, fraction: number): number {
  const left = tv.plan?.dOut ?? [];
  let slot = first;
  const going = countUpTo(left, fraction);
  for (let i = countUpTo(left, fraction - FLIGHT / PHASE_SECONDS); i < going && slot < MOST_FLIGHTS; i++) {
    const from = woodTop(tv);
    const to = defSpot(view, tv, tv.dTo[i] ?? PART.turret, i);
    const k = ((fraction - (left[i] ?? 0)) * PHASE_SECONDS) / FLIGHT;
    const arc = 0.8 + 0.1 * groundWay(from, to) + 0.25 * Math.max(0, to[1] - from[1]);
    layFlight(view, slot++, from, to, k, arc, MATERIAL_COLORS[0]);
  }
  return slot;
}

/** What slain creatures leave, on its way to the piles. */
function layShards(view: CubeRealmView, first: number, jump: boolean, dt: number): number {
  if (jump) view.dShards = [];
  let slot = first;
  let done = 0;
  for (const shard of view.dShards) {
    shard.t += dt;
    if (shard.t >= FLIGHT) done++;
    else if (slot < MOST_FLIGHTS) {
      const { tv, ore } = shard;
      const from: Xyz = [shard.x, shard.y, shard.z];
      const to = ore ? pileSlot(tv, 1, clamp(tv.po, 0, 35)) : woodTop(tv);
      const color = MATERIAL_COLORS[ore ? (tv.plan?.oreT ?? 1) : 0] ?? MATERIAL_COLORS[0];
      layFlight(view, slot++, from, to, shard.t / FLIGHT, 1 + 0.1 * groundWay(from, to), color);
    }
  }
  if (done > 0) view.dShards = view.dShards.filter(({ t }) => t < FLIGHT);
  return slot;
}

// The news

function tellNight(view: CubeRealmView, tv: TowerView, t: number, jump: boolean): void {
  const { ph, plan } = tv;
  if (!ph || !feedOk(view, tv)) return;
  const first = plan?.put[0];
  if (first !== undefined && passes(view, t, jump, first * PHASE_SECONDS)) {
    feed(view, text('kupv.f.torchWork', { team: tn(tv) }), tv.k);
  }
  if (!passes(view, t, jump, 0.93 * PHASE_SECONDS)) return;
  const list = (['ab', 'tk'] as const).flatMap((key) => {
    const n = Math.round(ph[key] ?? 0);
    return n > 0 ? [text(`kupv.def.${key}`, { n })] : [];
  });
  if (list.length > 0) feed(view, text('kupv.f.defNight', { team: tn(tv), list: list.join(', ') }), tv.k);
}

export function stepDef(
  view: CubeRealmView,
  dt: number,
  t: number,
  fraction: number,
  round: CubeRoundResult | null,
  night: boolean,
  jump: boolean,
  bossNight: boolean,
): void {
  const fights = night && round !== null;
  for (const tv of view.towers) showLevels(view, tv, fraction, round !== null && !jump);
  if (fights) followPlan(view, t, jump);
  let spikes = 0;
  let flights = 0;
  for (const tv of view.towers) {
    if (tv.tur) {
      if (!fights) tv.tur.lk = null;
      stepTurret(view, tv, tv.tur, t, dt, fights, bossNight, jump);
    }
    spikes = laySpikes(view, tv, spikes, t, fraction, night, jump || !round, dt);
    if (round && !night && !view.lo) flights = layWork(view, tv, flights, fraction);
    if (fights) tellNight(view, tv, t, jump);
  }
  commit(view.spikeMesh, spikes);
  commit(view.dflyMesh, layShards(view, flights, jump, dt));
}
