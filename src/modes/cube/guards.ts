/*
 * Shows the guards' sally as a function of the fight's time: they fly out from the King, fight
 * before the towers, and fall or go home. For each guard, `post` writes its place into the shared
 * `body`, `stepGuard` shifts that by the time, and `stepGuards` copies it into two instanced
 * meshes, solid and glowing. Little is kept between frames, so the order of post, step and copy
 * must hold for every guard.
 */
import { type BufferGeometry, Euler, type InstancedMesh, Matrix4, Quaternion, Vector3 } from 'three';
import { clamp } from '../../core/math';
import type { CubeRoundResult, KingRoute } from '../../core/types/cube';
import { CUBE_GUARD_CUT, CUBE_KING_TIER, cubeSkyTier } from '../../game/cube/round';
import { FIGHT_SECONDS } from './kingroute';
import { crossed } from './marks';
import { guardGeometry } from './props/king';
import { burstCubes } from './rubble';
import type { SquareKing, TowerView } from './types';
import type { CubeRealmView } from './view';
import { commit, instances, isSeen, playSpaced } from './viewkit';

/** The Crown Guards, whom the King sends against every tower in the middle of the fight. */

const FLIGHT = 2.4;
const RETURN = 4;
const SIZE = 0.88;
const SHARDS = [0x4a4e6a, 0x3a3e56, 0xe8b84a, 0x6a6e86] as const;

/** From when to when they are out; null when they aren't worth the way. */
function guardWindow({ d }: Pick<KingRoute, 'd'>): readonly [from: number, to: number] | null {
  // Both are shares of the fight. If they come to 5 and 30 seconds, the start is put back to 8 and
  // the window is 22 long; 5 and 15 would leave 7, which is too short, so null.
  const [land = 0, guard = 0] = d;
  const from = Math.max(land * FIGHT_SECONDS, 8);
  const to = (land + guard) * FIGHT_SECONDS;
  return guard > 0 && to - from >= 8 ? [from, to] : null;
}

/** How many of a tower's guards its team cuts down. */
function guardsCut(result: CubeRoundResult['t'][number], heroes: number, share: number, guards: number): number {
  const tier = CUBE_KING_TIER[cubeSkyTier(result.f0)] ?? 1;
  const most = CUBE_GUARD_CUT * Math.max(heroes, 3) * tier * share;
  // With `most` at 400 and `gk` at 300, three of four guards fall. A share of 0 makes `most` 0 and
  // skips the division.
  return most > 0 ? Math.round(clamp((result.gk ?? 0) / most, 0, 1) * guards) : 0;
}

function cached(view: CubeRealmView, glow: boolean): BufferGeometry {
  const key = glow ? 'guardG' : 'guard';
  const known = view.look.shapes.get(key);
  if (known) return known;
  const [solid, shine] = guardGeometry(view.low);
  // Both shapes come from one call, so both are stored, whichever was asked for.
  view.look.shapes.set('guard', solid);
  view.look.shapes.set('guardG', shine);
  return glow ? shine : solid;
}

function meshes(view: CubeRealmView, needed: number): readonly [solid: InstancedMesh, glow: InstancedMesh] {
  const old = view.king.guards;
  // `instanceMatrix.count` is the room there is, not the number drawn, so the meshes are replaced
  // only when more are needed than fit.
  if (old && view.king.guardGlow && old.instanceMatrix.count >= needed) return [old, view.king.guardGlow];
  for (const mesh of [old, view.king.guardGlow]) {
    mesh?.removeFromParent();
    // Frees the instance data alone; the geometry stays in the cache and the material in the look,
    // and both are used again.
    mesh?.dispose();
  }
  const solid = instances(cached(view, false), view.look.lit, needed, view.shadows);
  const glow = instances(cached(view, true), view.look.shine, needed);
  view.scene.add(solid, glow);
  view.king.guards = solid;
  view.king.guardGlow = glow;
  return [solid, glow];
}

export function clearGuards(view: CubeRealmView): void {
  // Nothing is drawn with a count of 0, and the meshes stay for the next time.
  if (view.king.guards) view.king.guards.count = 0;
  if (view.king.guardGlow) view.king.guardGlow.count = 0;
}

/**
 * Scratch space for one guard at a time; what it holds is overwritten by the next `post`.
 */
const body = { x: 0, y: 0, z: 0, face: 0, spin: 0, size: SIZE };

/** Where a guard fights: before its tower, on the side of the island's middle. */
function post(view: CubeRealmView, tower: TowerView, r: number, count: number): void {
  const out = ((tower.cubes.blueprint.width + 2) / 2) * 0.5 + 1.8;
  // Spreads them evenly around the middle: four stand at -3.3, -1.1, 1.1 and 3.3, two in low
  // detail at -1.3 and 1.3.
  const side = (r - (count - 1) / 2) * (view.low ? 2.6 : 2.2);
  const [cos, sin] = [Math.cos(tower.bearing), Math.sin(tower.bearing)];
  body.x = tower.x - cos * out - sin * side;
  body.z = tower.z - sin * out + cos * side;
  body.y = view.heightAt(body.x, body.z);
  body.face = Math.atan2(tower.z - body.z, tower.x - body.x);
  body.spin = 0;
  body.size = SIZE;
}

/** Between the King (k 0) and the post (k 1). */
function fly(king: SquareKing, k: number, high: number, spins: boolean): void {
  const small = spins ? 0.35 : 0.4;
  const from = 3.75;
  // Expects the post in `body` and overwrites it with the point on the way, so it may run once per
  // `post`.
  body.x = king.x + (body.x - king.x) * k;
  body.z = king.z + (body.z - king.z) * k;
  body.y = from * (1 - k) + body.y * k + Math.sin(Math.PI * k) * high;
  body.size = SIZE * (small + (1 - small) * k);
  // Two full turns at the King, unwound to none on landing, so the guard arrives facing its tower.
  if (spins) body.spin = 2 * Math.PI * 2 * (1 - k);
}

function fall(view: CubeRealmView): void {
  if (!isSeen(view, body.x, body.z)) return;
  burstCubes(view, body.x, body.y + 0.8, body.z, view.low ? 4 : 10, SHARDS, 3, 4);
  view.fx.sparkle(body.x, body.z, 0x6fe0d8, 6, 0.6, body.y + 0.8);
  playSpaced(view, 'pickHit', 0.25);
}

const matrix = new Matrix4();
const place = new Vector3();
const turn = new Quaternion();
const euler = new Euler(0, 0, 0, 'YXZ');
const scale = new Vector3();

interface GuardTimes {
  readonly leave: number;
  /** When its last hour strikes; never for those who come home. */
  readonly death: number;
  readonly back: number;
}

function timesOf(tower: TowerView, r: number, dying: number, [from, to]: readonly [number, number]): GuardTimes {
  const leave = from + 0.45 * r + 0.3 * (tower.place % 4);
  const land = leave + FLIGHT;
  const back = to - RETURN;
  // Deaths are spread over the time between landing and a second before the return: with two
  // dying, a landing at 20 and a return at 51, guard 0 falls at 30.
  const death = r < dying ? land + ((back - 1 - land) * (r + 1)) / (dying + 1) : Number.POSITIVE_INFINITY;
  // In a short window the span above can be negative; this keeps a guard from dying before it has
  // landed.
  return { leave, death: Math.max(death, land), back };
}

/** Moves one guard; answers false when there is none to see. */
function stepGuard(
  view: CubeRealmView,
  king: SquareKing,
  { leave, death, back }: GuardTimes,
  beat: number,
  t: number,
  dt: number,
): boolean {
  if (t < leave) return false;
  if (t < leave + FLIGHT) {
    fly(king, (t - leave) / FLIGHT, 6, true);
    return true;
  }
  if (crossed(view, leave + FLIGHT) && isSeen(view, body.x, body.z)) {
    view.fx.dust(body.x, body.z, 0.8, 0x9a8f80, 6);
  }
  // Must stand before the next line, which hides the guard from the moment of its death on and
  // would swallow the burst.
  if (crossed(view, death)) fall(view);
  if (t >= death) return false;
  if (t >= back) {
    const home = clamp((t - back) / RETURN, 0, 1);
    // The flight out run backwards, low and without spin; the sine of the time makes it hop.
    fly(king, 1 - home, 0.8 * Math.abs(Math.sin(9 * t)), false);
    body.face = Math.atan2(king.z - body.z, king.x - body.x);
    return true;
  }
  const lunge = 0.35 * Math.max(0, Math.sin(5 * t + beat));
  body.x += Math.cos(body.face) * lunge;
  body.z += Math.sin(body.face) * lunge;
  // Scaling by dt gives about 0.7 sparks a second at any frame rate.
  if (!view.clock.leapt && Math.random() < 0.7 * dt && isSeen(view, body.x, body.z)) {
    const [x, z] = [body.x + 0.7 * Math.cos(body.face), body.z + 0.7 * Math.sin(body.face)];
    view.fx.burst(x, z, 0xffe0a0, 4, 2.5, 0.08, body.y + 1);
  }
  return true;
}

export function stepGuards(
  view: CubeRealmView,
  king: SquareKing,
  t: number,
  dt: number,
  round: CubeRoundResult | null,
): void {
  const window = round?.kr ? guardWindow(round.kr) : null;
  if (!round?.kr || !window || t < window[0] || t > window[1]) {
    clearGuards(view);
    return;
  }
  const count = view.low ? 2 : 4;
  // Room for four per tower even in low detail, where two are used.
  const [solid, glow] = meshes(view, 4 * view.towers.length);
  let slot = 0;
  for (const tower of view.towers) {
    const result = round.t.find(({ id }) => id === tower.id);
    if (!result) continue;
    const dying = guardsCut(result, result.h.length, round.kr.d[1] ?? 0, count);
    for (let r = 0; r < count; r++) {
      post(view, tower, r, count);
      // A guard out of sight takes no slot, so the matrices stay packed from 0 and `slot` ends as
      // the number to draw.
      if (!stepGuard(view, king, timesOf(tower, r, dying, window), 1.7 * r + tower.place, t, dt)) continue;
      // The face angle runs from +x towards +z, while a turn about y in three.js goes the other
      // way, hence the minus.
      turn.setFromEuler(euler.set(0, -body.face + body.spin, 0));
      matrix.compose(place.set(body.x, body.y, body.z), turn, scale.setScalar(body.size));
      solid.setMatrixAt(slot, matrix);
      glow.setMatrixAt(slot++, matrix);
    }
  }
  commit(solid, slot);
  commit(glow, slot);
}
