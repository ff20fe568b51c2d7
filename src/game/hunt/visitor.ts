/*
 * Runs one visitor at a time, whose whole state is the record in `city.visitor`. `visitorArrives`
 * makes that record, and `stepVisitor` then works on it each tick: it ends the stay, counts down
 * `cd`, chooses prey, and either walks or strikes. Deleting the record is what ends a visit. Prey
 * is found again in `monsterById` by the id he remembers, so that index must be current before a
 * step.
 */
import { sectorPoint } from '../../core/map/zonegeo';
import { dist, dist2 } from '../../core/math';
import { line, pushLog } from '../../core/state/log';
import { MONSTERS } from '../../core/tables/monsters';
import { cityZones } from '../../core/tables/zones';
import type { City, VisitorRecord } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { reachablePoint } from '../land/obstacles';
import { pushEvent } from '../step/events';
import { facePoint } from '../step/facing';
import { monsterById } from '../step/fieldlists';

/** A traveller from the New Realm who hunts in one of the city's zones for a while, for the sport of it. */

const STAY = 600;
const REACH = 2.2;
const SMALL_BODY = 0.4;
/**
 * Also the mark above which `stepVisitor` keeps him standing: a kill sets `cd` to 4, so he rests
 * for 2.8 s and may walk during the last 1.2 s.
 */
const HIT_GAP = 1.2;
const KILL_GAP = 4;
/**
 * Share of full health that a blow takes; an unhurt monster that doesn't heal falls at the fourth:
 * 100, 70, 40, 10, 0.
 */
const HIT_SHARE = 0.3;
const SPEED = 4;
/** Later than this after his time was up, nobody saw him go. */
const SEEN_LEAVING = 5;
const ENTRY_DEPTH = 0.08;
const WAIT_DEPTH = 0.4;
/** They have rules of their own. */
const SET_PIECES: readonly string[] = ['lair', 'turtle', 'rival'];

/** The farthest of the city's own hunting grounds that no Crimson Moon stands over. */
function huntingGround(city: City): number {
  const zones = cityZones(city);
  // From the last zone down; index 0 is never tested and stands for no fit ground.
  for (let i = zones.length - 1; i > 0; i--) {
    const zone = zones[i];
    const state = city.zones[i];
    if (zone && state?.unlocked && !state.moon && !zone.front && !zone.wild && !zone.shared) return i;
  }
  return 0;
}

export function visitorArrives(city: City): number {
  const zone = huntingGround(city);
  const ground = cityZones(city)[zone];
  const [x, z] = ground ? sectorPoint(ground, ENTRY_DEPTH, 0) : [0, 0];
  city.visitor = { end: city.time + STAY, zone, x, z, cd: HIT_GAP, kills: 0 };
  city.visits = (city.visits ?? 0) + 1;
  pushEvent({ t: 'visitor', k: 'come', x, z, zone });
  return zone;
}

function leave(city: City, { end, kills, x, z, zone }: VisitorRecord): void {
  pushLog(city, line('sim.log.visitorBye', { n: kills }), 'info');
  // If his ground closes early, `end` still lies ahead and the event is sent; after a long jump in
  // time only the log tells of him.
  if (city.time < end + SEEN_LEAVING) pushEvent({ t: 'visitor', k: 'bye', x, z, zone });
  delete city.visitor;
}

/** He takes no prey from the city's heroes. */
function isFit(monster: Monster, zone: number): boolean {
  if (monster.zone !== zone || monster.hp <= 0 || monster.target >= 0) return false;
  if (monster.boss || monster.el || monster.ag || monster.moon) return false;
  return !SET_PIECES.includes(monster.type) && !MONSTERS[monster.type]?.mini;
}

function chooseTarget(city: City, visitor: VisitorRecord): Monster | undefined {
  const current = visitor.tgt === undefined ? undefined : monsterById.get(visitor.tgt);
  // He stays with his prey while it is fit, even if another comes nearer.
  if (current && isFit(current, visitor.zone)) return current;
  let best: Monster | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const monster of city.monsters) {
    if (!isFit(monster, visitor.zone)) continue;
    const d2 = dist2(visitor.x, visitor.z, monster.x, monster.z);
    // Equal distances go to the lower id, so the order of the list doesn't matter.
    if (d2 > least || (best && d2 === least && monster.id > best.id)) continue;
    best = monster;
    least = d2;
  }
  if (best) visitor.tgt = best.id;
  else delete visitor.tgt;
  return best;
}

function strike(visitor: VisitorRecord, monster: Monster): void {
  const { x, z, zone } = visitor;
  const amount = HIT_SHARE * monster.maxHp;
  visitor.cd = HIT_GAP;
  monster.hp -= amount;
  monster.tx = monster.x;
  monster.tz = monster.z;
  facePoint(monster, x, z);
  const blow = { t: 'visitor' as const, x, z, zone, tx: monster.x, tz: monster.z, n: Math.round(amount) };
  if (monster.hp > 0) {
    pushEvent({ ...blow, k: 'hit' });
    return;
  }
  monster.hp = 0;
  visitor.kills++;
  visitor.cd = KILL_GAP;
  delete visitor.tgt;
  pushEvent({ ...blow, k: 'kill', type: monster.type });
}

/** `paused` while time away is made up for: he waits for the city to wake. */
export function stepVisitor(city: City, dt: number, paused: boolean): void {
  const { visitor } = city;
  if (!visitor) return;
  if (paused) {
    // His end moves on by the time made up for, so that none of his stay is used up.
    visitor.end += dt;
    return;
  }
  const ground = cityZones(city)[visitor.zone];
  if (visitor.end <= city.time || !ground || !city.zones[visitor.zone]?.unlocked) {
    leave(city, visitor);
    return;
  }
  visitor.cd = Math.max(0, visitor.cd - dt);
  if (visitor.cd > HIT_GAP) return;

  const target = chooseTarget(city, visitor);
  const [x, z] = target ? [target.x, target.z] : sectorPoint(ground, WAIT_DEPTH, 0);
  const reach = target ? REACH + (MONSTERS[target.type]?.r ?? SMALL_BODY) : 0.5;
  const away = dist(visitor.x, visitor.z, x, z);
  if (away > reach) {
    // Aims for 0.8 of the reach, so that he stops well inside it, but goes no farther than one
    // tick allows: with a reach of 2.6, 3 m to go and a `dt` of 0.05, the share is min(0.92, 0.2)
    // / 3. `away` is above `reach` here, so it can't be zero.
    const share = Math.min(away - 0.8 * reach, SPEED * dt) / away;
    const { x: vx, z: vz } = visitor;
    const end = reachablePoint(vx, vz, vx + (x - vx) * share, vz + (z - vz) * share, 'walk');
    visitor.x = end.x;
    visitor.z = end.z;
  } else if (target && visitor.cd === 0) strike(visitor, target);
}
