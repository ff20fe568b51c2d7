import { clamp } from '../../core/math';
import type { CubeRoundResult, CubeTeam, CubeTeamResult } from '../../core/types/cube';
import { PHASE_MS } from '../../game/cube/record';
import { CUBE_SPIKE_CAP, cubeSkyTier } from '../../game/cube/round';
import { cubeHash, cubeRng } from './kit';
import type { CubeRealmView, Mob, TowerView } from './types';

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
const torchRadius = (tv: TowerView): number => tv.bd.half + TORCH_REACH;

/** Spikes that stand when the phase begins. */
export function dk0({ dk, df }: Pick<CubeTeam, 'dk' | 'df'>): number {
  return clamp(Math.floor(dk || 0), 0, CUBE_SPIKE_CAP[clamp(df[2] ?? 0, 0, 3)] ?? 0);
}

// The way

/** Share of the way at which a creature comes into the light; 1 when it never does. */
function lightAt(mob: Mob, tv: TowerView, radius: number): number {
  const [ox, oz] = [mob.sx - tv.x, mob.sz - tv.z];
  const [dx, dz] = [mob.ex - mob.sx, mob.ez - mob.sz];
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
export function walk(mob: Mob, tv: TowerView, radius: number): void {
  const speed = MOB_SPEED[mob.type] ?? 3;
  mob.len = Math.max(0.01, Math.hypot(mob.ex - mob.sx, mob.ez - mob.sz));
  mob.kin = mob.fly || radius <= 0 ? 1 : lightAt(mob, tv, radius);
  mob.slow = mob.kin < 1 ? TORCH_SLOW : 1;
  mob.tin = mob.t0 + (mob.kin * mob.len) / speed;
  mob.t1 = mob.tin + ((1 - mob.kin) * mob.len) / (speed * mob.slow);
}

/** Share of the way behind it at a time of the phase. */
export function walkK(mob: Mob, t: number): number {
  const speed = (MOB_SPEED[mob.type] ?? 3) / mob.len;
  const k = t < mob.tin ? (t - mob.t0) * speed : mob.kin + (t - mob.tin) * speed * mob.slow;
  return clamp(k, 0, 1);
}

// The plan

function kindOf(roll: number, tier: number): number {
  if (tier >= 2 && roll < 0.28) return MOB.flyer;
  if (roll < 0.41) return MOB.brute;
  return roll < 0.71 ? MOB.crawler : MOB.walker;
}

function spawnAll(tv: TowerView, kills: number, tier: number, radius: number, seed: number): Mob[] {
  const draw = cubeRng((seed ^ Math.imul(tv.id + 1, 2_654_435_761)) >>> 0);
  const groups = clamp(Math.ceil(kills / 3), 1, 90);
  const list: Mob[] = [];
  for (let i = 0; i < kills; i++) {
    const share = 0.03 + (0.88 * (Math.floor((i * groups) / kills) + draw() * 0.6)) / groups;
    const t0 = share * (PHASE_MS / 1000) + draw() * 6;
    const type = kindOf(draw(), tier);
    const from = tv.a + (draw() - 0.5) * 0.45;
    const far = SPAWN_RADIUS - draw() * 3;
    const side = tv.a + (draw() - 0.5) * 2.6;
    const near = tv.bd.half + 1.1 + draw() * 1.4;
    const fight = 10 + draw() * 14;
    const mob: Mob = {
      ...{ k: tv.k, type, t0, t1: t0, t2: t0 },
      ...{ sx: Math.cos(from) * far, sz: Math.sin(from) * far },
      ...{ ex: tv.x + Math.cos(side) * near, ez: tv.z + Math.sin(side) * near },
      ...{ fly: type === MOB.flyer, ph: draw() * 6, cx: 0, cy: 0, cz: 0, seen: -1 },
      ...{ hit: -9, hx: 0, hz: 0, ht: -9, n: 0, role: MOB_END.heroes, blk: -1, len: 1, kin: 1, tin: t0, slow: 1 },
    };
    walk(mob, tv, radius);
    mob.t2 = mob.t1 + fight;
    list.push(mob);
  }
  return list;
}

/** The first to arrive on foot run into the spikes. */
function springSpikes(tv: TowerView, list: readonly Mob[], caught: number, stock: number, radius: number): void {
  let slot = stock - 1;
  let left = Math.min(caught, stock);
  for (const mob of [...list].sort((a, b) => a.t1 - b.t1)) {
    if (left <= 0) return;
    if (mob.fly) continue;
    const spike = tv.spk[slot];
    if (!spike) return;
    mob.role = MOB_END.spike;
    mob.blk = slot;
    mob.ex = spike[0];
    mob.ez = spike[2];
    walk(mob, tv, radius);
    mob.t2 = mob.t1 + 0.12;
    tv.blkT[slot--] = mob.t2;
    left--;
  }
}

/** The turret's share is spread over the night, each shot down on its way. */
function shootDown(tv: TowerView, list: readonly Mob[], shot: number, radius: number): void {
  const open = list.filter(({ role }) => role === MOB_END.heroes).sort((a, b) => a.t0 - b.t0);
  const count = Math.min(open.length, Math.round(shot));
  for (let j = 0; j < count; j++) {
    const mob = open[Math.floor(((j + 0.5) * open.length) / count)];
    if (!mob) continue;
    const way = 0.55 + cubeHash(tv.id * 131 + j, 17) * 0.3;
    mob.role = MOB_END.turret;
    mob.ex = mob.sx + (mob.ex - mob.sx) * way;
    mob.ez = mob.sz + (mob.ez - mob.sz) * way;
    walk(mob, tv, radius);
    mob.t2 = mob.t1;
  }
}

function planTower(tv: TowerView, team: CubeTeam, result: CubeTeamResult, seed: number): Mob[] {
  const kills = clamp(Math.floor(result.kills) || 0, 0, MOBS_MOST);
  if (kills === 0) return [];
  const radius = (team.df[1] ?? 0) > 0 ? torchRadius(tv) : 0;
  const list = spawnAll(tv, kills, cubeSkyTier(result.f0), radius, seed);
  springSpikes(tv, list, result.ab ?? 0, dk0(team), radius);
  shootDown(tv, list, result.tk ?? 0, radius);
  return list;
}

function planKey(view: CubeRealmView, round: CubeRoundResult | null): string {
  if (!round) return '';
  const results = round.t.map(({ id, kills, ab = 0, tk = 0 }) => [id, kills, ab, tk].join('.'));
  const teams = view.run?.t.map(({ df, dk }) => `${df.join('.')}.${dk}`) ?? [];
  return [view.run?.e, round.i, round.seed, results.join('|'), teams.join('|'), view.towerKey].join('#');
}

/** Brings the creatures up to date with the current round; by day and without one there are none. */
export function planMobs(view: CubeRealmView, round: CubeRoundResult | null): void {
  const key = planKey(view, round);
  if (key === view.mobKey) return;
  view.mobKey = key;
  view.mobGen++;
  view.mobs = [];
  view.mobLife = 30;
  for (const tv of view.towers) tv.blkT.fill(Number.POSITIVE_INFINITY);
  if (!round?.night) return;
  for (const tv of view.towers) {
    const team = view.run?.t.find(({ id }) => id === tv.id);
    const result = round.t.find(({ id }) => id === tv.id);
    if (team && result) view.mobs.push(...planTower(tv, team, result, round.seed));
  }
  view.mobs.sort((a, b) => a.t0 - b.t0);
  for (const { t0, t2 } of view.mobs) view.mobLife = Math.max(view.mobLife, t2 - t0 + MOB_FADE);
}
