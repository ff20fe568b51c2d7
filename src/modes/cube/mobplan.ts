import { clamp } from '../../core/math';
import type { CubeRoundResult, CubeTeam, CubeTeamResult } from '../../core/types/cube';
import { PHASE_MS } from '../../game/cube/record';
import { CUBE_SPIKE_CAP, cubeSkyTier } from '../../game/cube/round';
import { cubeHash, cubeRng } from './kit';
import type { Mob, TowerView } from './types';
import type { CubeRealmView } from './view';

/** Turns the number of creatures that a night's round counted as slain into a show that runs the same on every device. */

export const MOB = { walker: 0, crawler: 1, flyer: 2, brute: 3 } as const;
const MOB_SPEED = [3.4, 5.2, 6, 2.6] as const;

/** How a creature ends: at the heroes' hands, on a spike, or by the turret's bolt. */
export const MOB_END = { heroes: 0, spike: 1, turret: 2 } as const;

export const MOB_FADE = 0.7;
const SPAWN_RADIUS = 107;
const TORCH_REACH = 4;
const TORCH_SLOW = 0.6;
/** Nobody can tell more of them apart, and a damaged record must not stop the page. */
const MOBS_MOST = 2000;

/** Radius of the light of a tower's torches. */
const torchRadius = (tower: TowerView): number => tower.cubes.half + TORCH_REACH;

/** Spikes that stand when the phase begins. */
export function spikesReady({ dk, df }: Pick<CubeTeam, 'dk' | 'df'>): number {
  return clamp(Math.floor(dk || 0), 0, CUBE_SPIKE_CAP[clamp(df[2] ?? 0, 0, 3)] ?? 0);
}

// The way

/** Share of the way at which a creature comes into the light; 1 when it never does. */
function lightAt(mob: Mob, tower: TowerView, radius: number): number {
  const [ox, oz] = [mob.fromX - tower.x, mob.fromZ - tower.z];
  const [dx, dz] = [mob.toX - mob.fromX, mob.toZ - mob.fromZ];
  const c = ox * ox + oz * oz - radius * radius;
  if (c <= 0) return 0;
  const a = dx * dx + dz * dz;
  const b = ox * dx + oz * dz;
  const root = b * b - a * c;
  if (a <= 0 || root < 0) return 1;
  const s = (-b - Math.sqrt(root)) / a;
  return s >= 0 && s < 1 ? s : 1;
}

/** Reckons a creature's arrival from its way; the light of the torches slows whoever walks. */
function walk(mob: Mob, tower: TowerView, radius: number): void {
  const speed = MOB_SPEED[mob.kind] ?? 3;
  mob.length = Math.max(0.01, Math.hypot(mob.toX - mob.fromX, mob.toZ - mob.fromZ));
  mob.litShare = mob.flies || radius <= 0 ? 1 : lightAt(mob, tower, radius);
  mob.slow = mob.litShare < 1 ? TORCH_SLOW : 1;
  mob.litAt = mob.comesAt + (mob.litShare * mob.length) / speed;
  mob.arrivesAt = mob.litAt + ((1 - mob.litShare) * mob.length) / (speed * mob.slow);
}

/** Share of the way behind it at a time of the phase. */
export function wayShare(mob: Mob, t: number): number {
  const speed = (MOB_SPEED[mob.kind] ?? 3) / mob.length;
  const k = t < mob.litAt ? (t - mob.comesAt) * speed : mob.litShare + (t - mob.litAt) * speed * mob.slow;
  return clamp(k, 0, 1);
}

// The plan

function kindOf(roll: number, tier: number): number {
  if (tier >= 2 && roll < 0.28) return MOB.flyer;
  if (roll < 0.41) return MOB.brute;
  return roll < 0.71 ? MOB.crawler : MOB.walker;
}

function spawnAll(tower: TowerView, kills: number, tier: number, radius: number, seed: number): Mob[] {
  const draw = cubeRng((seed ^ Math.imul(tower.id + 1, 2_654_435_761)) >>> 0);
  const groups = clamp(Math.ceil(kills / 3), 1, 90);
  const list: Mob[] = [];
  for (let i = 0; i < kills; i++) {
    const share = 0.03 + (0.88 * (Math.floor((i * groups) / kills) + draw() * 0.6)) / groups;
    const comesAt = share * (PHASE_MS / 1000) + draw() * 6;
    const type = kindOf(draw(), tier);
    const from = tower.bearing + (draw() - 0.5) * 0.45;
    const far = SPAWN_RADIUS - draw() * 3;
    const side = tower.bearing + (draw() - 0.5) * 2.6;
    const near = tower.cubes.half + 1.1 + draw() * 1.4;
    const fight = 10 + draw() * 14;
    const mob: Mob = {
      tower: tower.place,
      kind: type,
      comesAt,
      arrivesAt: comesAt,
      diesAt: comesAt,
      fromX: Math.cos(from) * far,
      fromZ: Math.sin(from) * far,
      toX: tower.x + Math.cos(side) * near,
      toZ: tower.z + Math.sin(side) * near,
      flies: type === MOB.flyer,
      beat: draw() * 6,
      x: 0,
      y: 0,
      z: 0,
      seen: -1,
      hitAt: -9,
      foeX: 0,
      foeZ: 0,
      foughtAt: -9,
      hunters: 0,
      end: MOB_END.heroes,
      spike: -1,
      length: 1,
      litShare: 1,
      litAt: comesAt,
      slow: 1,
    };
    walk(mob, tower, radius);
    mob.diesAt = mob.arrivesAt + fight;
    list.push(mob);
  }
  return list;
}

/** The first to arrive on foot run into the spikes. */
function springSpikes(tower: TowerView, list: readonly Mob[], caught: number, stock: number, radius: number): void {
  let slot = stock - 1;
  let left = Math.min(caught, stock);
  for (const mob of [...list].sort((a, b) => a.arrivesAt - b.arrivesAt)) {
    if (left <= 0) return;
    if (mob.flies) continue;
    const spike = tower.spikes[slot];
    if (!spike) return;
    mob.end = MOB_END.spike;
    mob.spike = slot;
    mob.toX = spike[0];
    mob.toZ = spike[2];
    walk(mob, tower, radius);
    mob.diesAt = mob.arrivesAt + 0.12;
    tower.spikeTimes[slot--] = mob.diesAt;
    left--;
  }
}

/** The turret's share is spread over the night, each shot down on its way. */
function shootDown(tower: TowerView, list: readonly Mob[], shot: number, radius: number): void {
  const open = list.filter(({ end }) => end === MOB_END.heroes).sort((a, b) => a.comesAt - b.comesAt);
  const count = Math.min(open.length, Math.round(shot));
  for (let j = 0; j < count; j++) {
    const mob = open[Math.floor(((j + 0.5) * open.length) / count)];
    if (!mob) continue;
    const way = 0.55 + cubeHash(tower.id * 131 + j, 17) * 0.3;
    mob.end = MOB_END.turret;
    mob.toX = mob.fromX + (mob.toX - mob.fromX) * way;
    mob.toZ = mob.fromZ + (mob.toZ - mob.fromZ) * way;
    walk(mob, tower, radius);
    mob.diesAt = mob.arrivesAt;
  }
}

function planTower(tower: TowerView, team: CubeTeam, result: CubeTeamResult, seed: number): Mob[] {
  const kills = clamp(Math.floor(result.kills) || 0, 0, MOBS_MOST);
  if (kills === 0) return [];
  const radius = (team.df[1] ?? 0) > 0 ? torchRadius(tower) : 0;
  const list = spawnAll(tower, kills, cubeSkyTier(result.f0), radius, seed);
  springSpikes(tower, list, result.ab ?? 0, spikesReady(team), radius);
  shootDown(tower, list, result.tk ?? 0, radius);
  return list;
}

function planKey(view: CubeRealmView, round: CubeRoundResult | null): string {
  if (!round) return '';
  const results = round.t.map(({ id, kills, ab = 0, tk = 0 }) => [id, kills, ab, tk].join('.'));
  const teams = view.run?.t.map(({ df, dk }) => `${df.join('.')}.${dk}`) ?? [];
  return [view.run?.e, round.i, round.seed, results.join('|'), teams.join('|'), view.site.key].join('#');
}

/** Brings the creatures up to date with the current round; by day and without one there are none. */
export function planMobs(view: CubeRealmView, round: CubeRoundResult | null): void {
  const key = planKey(view, round);
  if (key === view.night.key) return;
  view.night.key = key;
  view.night.plans++;
  view.night.mobs = [];
  view.night.longest = 30;
  for (const tower of view.towers) tower.spikeTimes.fill(Number.POSITIVE_INFINITY);
  if (!round?.night) return;
  for (const tower of view.towers) {
    const team = view.run?.t.find(({ id }) => id === tower.id);
    const result = round.t.find(({ id }) => id === tower.id);
    if (team && result) view.night.mobs.push(...planTower(tower, team, result, round.seed));
  }
  view.night.mobs.sort((a, b) => a.comesAt - b.comesAt);
  for (const { comesAt, diesAt } of view.night.mobs)
    view.night.longest = Math.max(view.night.longest, diesAt - comesAt + MOB_FADE);
}
