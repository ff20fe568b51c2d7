/*
 * Pairs the teams that name each other, sets their towers side by side on the ring, and lays
 * planks, rails, lamps and a flag between them. stepBridges turns the moment of the phase into a
 * share for each half and lays everything anew only when the pairs or shares differ from the key
 * in view.bridges. Before laying, it compares the new shares with the remembered ones to tell of
 * fallen halves and finished bridges. Whoever moves the towers must clear that key.
 */
import type { InstancedMesh } from 'three';
import { hexMix } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeTeam } from '../../core/types/cube';
import { BRIDGE_POINTS } from '../../game/cube/cycle';
import { CLOUD_FLOOR } from '../../game/cube/record';
import { feed } from './hud';
import { CUBE_SIZE, round } from './kit';
import { Layer } from './layer';
import { PHASE_SECONDS, passes } from './marks';
import type { PhaseMoment, TowerView } from './types';
import type { CubeRealmView } from './view';
import { instances, isNews, isSeen, playSpaced, teamName } from './viewkit';

/** Sky bridges: two teams build towards each other, each from its own tower, and the nights gnaw at both halves. */

export class Bridges {
  /** How much of its half each team at a bridge shows, by its id. */
  shown = new Map<number, number>();
  /** What was laid last; null once the towers have moved. */
  key: string | null = '';
  mesh: InstancedMesh | null = null;
  glow: InstancedMesh | null = null;
}

const DECK = CLOUD_FLOOR * CUBE_SIZE;
const PLANK = 0.45;
/** Steps in which a half is shown to grow. */
const STEPS = 16;
/** Share of its place by which a tower moves towards its partner. */
const DRAWN = 0.175;
const FALLS = 0.9;
const WOOD = { even: 0x9a6a3a, odd: 0x8a5c30, rail: 0x6a4628, post: 0x5a3a20, pole: 0x5a4030 } as const;

/**
 * The team with the lower id comes first, and Shares follow the same order.
 */
type Pair = readonly [TowerView, TowerView];
type Shares = readonly [number, number];

// Who stands where

/** The team that a bridge leads to; only when that team says so too. */
export function bridgePartner(teams: readonly Pick<CubeTeam, 'id' | 'br'>[], i: number): number {
  const own = teams[i];
  if (own?.br === undefined) return -1;
  const k = teams.findIndex(({ id }) => id === own.br);
  // An unknown id gives k = -1, where teams[k] is undefined, so the comparison fails and the
  // answer is -1 as well.
  return k !== i && teams[k]?.br === own.id ? k : -1;
}

/** Each team's bearing on the ring of towers. Partners are neighbours, and stand a little closer. */
export function ringAngles(teams: readonly Pick<CubeTeam, 'id' | 'br'>[]): number[] {
  const order: number[] = [];
  for (const i of teams.keys()) {
    if (order.includes(i)) continue;
    order.push(i);
    const partner = bridgePartner(teams, i);
    if (partner >= 0 && !order.includes(partner)) order.push(partner);
  }
  const slot = (2 * Math.PI) / Math.max(1, teams.length);
  const angles = teams.map(() => 0);
  for (const [p, i] of order.entries()) angles[i] = Math.PI / 2 + (p + 0.5) * slot;
  // Partners lie next to each other in the order, so one pass finds every pair. Their places 0.5
  // and 1.5 become 0.675 and 1.325 slots, a gap of 0.65. The extra p++ steps over the partner
  // already moved.
  for (let p = 0; p + 1 < order.length; p++) {
    const [a = 0, b = 0] = [order[p], order[p + 1]];
    if (bridgePartner(teams, a) !== b) continue;
    angles[a] = (angles[a] ?? 0) + DRAWN * slot;
    angles[b] = (angles[b] ?? 0) - DRAWN * slot;
    p++;
  }
  return angles;
}

function pairsOf({ towers }: CubeRealmView): Pair[] {
  const pairs: Pair[] = [];
  for (const tower of towers) {
    const { id, br } = tower.team;
    const other = br === undefined ? undefined : towers.find(({ team }) => team.id === br);
    // Comparing the ids takes each pair once, from its lower id, and rules out a team that names
    // itself.
    if (other && other.team.br === id && id < other.team.id) pairs.push([tower, other]);
  }
  return pairs;
}

/** How much of its half a team has standing: it grows through the day, and what the night takes falls near its end. */
export function shareShown(
  { team, result }: Pick<TowerView, 'team' | 'result'>,
  fraction: number,
  night: boolean,
): number {
  const start = team.bb ?? 0;
  // Without a result the end equals the start, so the half stands still; a result without bb
  // counts as 0.
  const end = result ? (result.bb ?? 0) : start;
  // Growth runs from 0.1 to 0.9 of the day: from 0.25 to 0.75, half the day shows 0.5.
  const grown = start + (end - start) * clamp((fraction - 0.1) / 0.8, 0, 1);
  const share = night ? (fraction < FALLS ? start : end) : grown;
  // Coarse steps keep the key in stepBridges unchanged for many calls; a smooth share would lay
  // the bridges anew each time.
  return round(clamp(share, 0, 1) * STEPS) / STEPS;
}

// Laying

interface Span {
  readonly x: number;
  readonly z: number;
  readonly alongX: number;
  readonly alongZ: number;
  readonly long: number;
  readonly planks: number;
  readonly sag: number;
}

/**
 * The span starts 0.25 outside one tower's side and ends 0.25 before the other's. Towers 20 apart
 * with halves of 2.5 leave 14.5, which makes 33 planks and a sag of about 0.51. The lower limits
 * prevent a division by zero and keep at least one plank when towers nearly touch.
 */
function spanOf([a, b]: Pair): Span {
  const [dx, dz] = [b.x - a.x, b.z - a.z];
  const far = Math.max(0.01, Math.hypot(dx, dz));
  const [ux, uz] = [dx / far, dz / far];
  const start = a.cubes.half + 0.25;
  const long = Math.max(PLANK, far - b.cubes.half - 0.25 - start);
  const planks = Math.ceil(long / PLANK);
  return {
    x: a.x + ux * start,
    z: a.z + uz * start,
    alongX: ux,
    alongZ: uz,
    long,
    planks,
    sag: Math.min(1.4, 0.035 * long),
  };
}

function layPair(pair: Pair, [first, second]: Shares, solid: Layer, glow: Layer): void {
  const { x, z, alongX, alongZ, long, planks, sag } = spanOf(pair);
  const yaw = -Math.atan2(alongZ, alongX);
  // A parabola: DECK at both ends, lower by the full sag at r = 0.5.
  const high = (r: number): number => DECK - 4 * sag * r * (1 - r);
  /** A point along the span, and aside of it. */
  const at = (r: number, aside: number): [number, number] => [
    x + alongX * long * r - alongZ * aside,
    z + alongZ * long * r + alongX * aside,
  ];
  const step = long / planks;
  for (let i = 0; i < planks; i++) {
    const r = (i + 0.5) / planks;
    // Each team fills its half from its own tower. Of 20 planks, shares 0.5 and 1 lay 0 to 4 and
    // 10 to 19, leaving a gap between.
    if (r > first / 2 && r < 1 - second / 2) continue;
    const y = high(r);
    // The slope of the curve in high, so that planks and rails follow the sag.
    const pitch = Math.atan((-4 * sag * (1 - 2 * r)) / long);
    const wood = hexMix(i % 2 ? WOOD.odd : WOOD.even, pair[r < 0.5 ? 0 : 1].color, 0.12);
    const [px, pz] = at(r, 0);
    solid.box(px, y, pz, [step * 0.96, 0.16, 1.5], wood, yaw, 0, pitch);
    for (const s of [-0.7, 0.7]) {
      const [sx, sz] = at(r, s);
      solid.box(sx, y + 0.6, sz, [step, 0.07, 0.07], WOOD.rail, yaw, 0, pitch);
      if (i % 3 === 0) solid.box(sx, y + 0.3, sz, [0.08, 0.6, 0.08], WOOD.post, yaw);
    }
  }
  // A finished half gets a lamp post at its own tower, even while the other is still being built.
  for (const [end, share] of [first, second].entries()) {
    if (share < 1) continue;
    const [px, pz] = at(end, 0.7);
    solid.box(px, high(end) + 0.55, pz, [0.1, 1.1, 0.1], WOOD.post, yaw);
    const lamp = hexMix(pair[end === 0 ? 0 : 1].color, 0xffe2a0, 0.6);
    glow.box(px, high(end) + 1.2, pz, [0.26, 0.3, 0.26], lamp, yaw);
  }
  // The flag, with a cloth in each team's colour, needs both halves whole.
  if (first < 1 || second < 1) return;
  const y = high(0.5);
  const [px, pz] = at(0.5, -0.7);
  solid.box(px, y + 1, pz, [0.1, 2, 0.1], WOOD.pole, yaw);
  for (const [side, { color }] of pair.entries()) {
    const out = side === 0 ? -0.32 : 0.32;
    solid.box(px + alongX * out, y + 1.6, pz + alongZ * out, [0.62, 0.55, 0.05], color, yaw);
  }
  solid.box(px, y + 2.05, pz, [0.14, 0.14, 0.14], 0xe8b830, yaw);
}

function roomFor(
  { scene, shadows, look: { box } }: CubeRealmView,
  mesh: InstancedMesh | null,
  material: InstancedMesh['material'],
  needed: number,
  slots: number,
): InstancedMesh {
  // A mesh with enough slots is used again. Otherwise the old one leaves the scene and frees its
  // instance buffers, so the caller must store the mesh returned here.
  if (mesh && mesh.instanceMatrix.count >= needed) return mesh;
  mesh?.removeFromParent();
  mesh?.dispose();
  const larger = instances(box, material, slots, shadows);
  scene.add(larger);
  return larger;
}

function layBridges(view: CubeRealmView, pairs: readonly Pair[], shares: readonly Shares[]): void {
  // Counts whole bridges, whatever the shares, so growth never outruns the slots. Each plank
  // brings two rails, every third one two posts, and the 8 covers the two lamp posts and the four
  // boxes of the flag. For 33 planks that is 99 + 22 + 8 = 129. A box added in layPair must be
  // counted here.
  const needed = pairs.reduce((sum, pair) => {
    const { planks } = spanOf(pair);
    return sum + 3 * planks + 2 * Math.ceil(planks / 3) + 8;
  }, 0);
  view.bridges.mesh = roomFor(view, view.bridges.mesh, view.look.cubes, needed, Math.max(32, needed + 64));
  view.bridges.glow = roomFor(
    view,
    view.bridges.glow,
    view.look.glow,
    2 * pairs.length,
    Math.max(8, 2 * pairs.length + 8),
  );
  view.bridges.glow.castShadow = false;
  const solid = new Layer(view.bridges.mesh);
  const glow = new Layer(view.bridges.glow);
  for (const [i, pair] of pairs.entries()) layPair(pair, shares[i] ?? [0, 0], solid, glow);
  solid.done();
  glow.done();
}

// What is told of them

const middle = ([a, b]: Pair): [number, number] => [(a.x + b.x) / 2, (a.z + b.z) / 2];

function tellChange(view: CubeRealmView, pair: Pair, old: Shares, now: Shares): void {
  const [a, b] = pair;
  for (const [side, tower] of pair.entries()) {
    // Only a half that drops to nothing is told; one that merely shrinks passes silently.
    if (!old[side] || now[side]) continue;
    const other = pair[side === 0 ? 1 : 0];
    // A quarter of the way to the other tower is the middle of this team's half.
    const [x, z] = [tower.x + (other.x - tower.x) / 4, tower.z + (other.z - tower.z) / 4];
    if (isSeen(view, x, z)) {
      view.fx.smoke(x, z, 3, 0x9a8f80, view.low ? 3 : 6);
      playSpaced(view, 'explode', 1);
    }
    feed(view, t('kupv.f.bridgeFall', { team: teamName(tower) }), tower.place);
  }
  // Told once, on the change to two whole halves: from 0.9375 and 1 to 1 and 1, but not while both
  // stay at 1.
  if (now[0] < 1 || now[1] < 1 || (old[0] === 1 && old[1] === 1)) return;
  feed(view, t('kupv.f.bridge', { a: teamName(a), b: teamName(b) }), a.place);
  const [x, z] = middle(pair);
  if (!isSeen(view, x, z)) return;
  view.fx.sparkle(x, z, 0xffe0a0, view.low ? 8 : 16, 2.5, DECK + 0.4);
  playSpaced(view, 'kupFloor', 1.2);
}

function tellNight(view: CubeRealmView, pair: Pair): void {
  const [a, b] = pair;
  const [x, z] = middle(pair);
  if (isSeen(view, x, z)) {
    view.fx.text(x, DECK + 2.2, z, t('kupv.bridgeTxt', { p: BRIDGE_POINTS }), 'lvl', 2.6, 2.2);
    playSpaced(view, 'coin', 0.3);
  }
  // The text above the bridge depends on what is seen, the news line on whether either team is
  // news.
  if (!isNews(view, a) && !isNews(view, b)) return;
  feed(view, t('kupv.f.bridgeNight', { a: teamName(a), b: teamName(b), p: BRIDGE_POINTS }), a.place);
}

export function stepBridges(
  view: CubeRealmView,
  { seconds: s, share: fraction, round: result, night, leapt: jump }: PhaseMoment,
): void {
  const pairs = pairsOf(view);
  const shares = pairs.map(([a, b]): Shares => [shareShown(a, fraction, night), shareShown(b, fraction, night)]);
  // Holds ids and shares but no positions, so a moved tower alone doesn't change it.
  const key = pairs.map(([a, b], i) => `${a.team.id}-${b.team.id}:${shares[i]?.join(':')}`).join('|');
  if (key !== view.bridges.key) {
    view.bridges.key = key;
    const before = view.bridges.shown;
    // A fresh map drops teams whose bridge is gone; a later bridge of theirs then starts without
    // an old share to compare.
    view.bridges.shown = new Map();
    for (const [i, pair] of pairs.entries()) {
      const now = shares[i] ?? [0, 0];
      const [first, second] = [before.get(pair[0].team.id), before.get(pair[1].team.id)];
      // New pairs and leaps in time are recorded without being told.
      if (first !== undefined && second !== undefined && !jump) tellChange(view, pair, [first, second], now);
      view.bridges.shown.set(pair[0].team.id, now[0]).set(pair[1].team.id, now[1]);
    }
    layBridges(view, pairs, shares);
  }
  // The mark at 0.95 comes after FALLS, so the halves have fallen before the night's points are
  // told.
  if (!night || !result || !passes(view, s, jump, 0.95 * PHASE_SECONDS)) return;
  for (const pair of pairs) if (pair[0].result?.bn && pair[1].result?.bn) tellNight(view, pair);
}
