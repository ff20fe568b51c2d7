import { polarPoint, RING_ROADS } from '../../core/map/layout';
import { clamp, dist2 } from '../../core/math';
import { type Act, begin, type Person, type Seat, setPose, type Talk } from './folk';
import type { TownsFolk } from './townsfolk';

/** Benches, and people who stand or sit together and talk. */

/** By radius and degrees: on the square they face the castle, along the ring road the street. */
const BENCH_SPOTS: readonly (readonly [radius: number, degrees: number])[] = [
  [6.5, 148],
  [6.5, 218],
  [6.5, 338],
  [6.5, 120],
  [14.4, 86],
  [14.4, 258],
  [14.4, 22],
  [14.4, 182],
];
const SQUARE = 9;
/** From a bench's middle to each of its two seats. */
const SEAT_STEP = 0.27;
const BEFORE_SEAT = 0.55;

interface Bench {
  readonly x: number;
  readonly z: number;
  readonly yaw: number;
}

export const BENCHES: readonly Bench[] = BENCH_SPOTS.map(([radius, degrees]) => {
  const [x, z] = polarPoint(radius, degrees);
  return { x, z, yaw: (-degrees * Math.PI) / 180 + (radius < SQUARE ? Math.PI : 0) };
});

const newTalk = (x: number, z: number, dir: number, bench: boolean): Talk => ({
  x,
  z,
  dir,
  bench,
  m: [],
  sp: 0,
  sw: 0,
  age: 0,
});

export function benchSeats(): Seat[] {
  return BENCHES.flatMap(({ x, z, yaw }) => {
    const talk = newTalk(x, z, yaw, true);
    return ([-1, 1] as const).map((side): Seat => {
      const step = SEAT_STEP * side;
      return { x: x + step * Math.sin(yaw), z: z + step * Math.cos(yaw), yaw, side, talk, who: null };
    });
  });
}

/** Most people would rather sit down beside somebody than alone. */
export function startSit(town: TownsFolk, who: Person): boolean {
  const { rng } = town;
  const free = town.seats.filter((seat) => !seat.who);
  const beside = free.filter(({ talk }) => talk.m.length === 1);
  const choice = beside.length > 0 && rng() < 0.7 ? beside : free;
  const seat = choice[Math.floor(rng() * choice.length)];
  if (!seat) return false;
  const { x, z, yaw, talk } = seat;
  const before = { x: x + BEFORE_SEAT * Math.cos(yaw), z: z - BEFORE_SEAT * Math.sin(yaw) };
  const act = begin(who, 'sit', { x, z, yaw }, 14 + 26 * rng(), before);
  act.seat = seat;
  act.talk = talk;
  seat.who = who;
  talk.m.push(who);
  return true;
}

// Standing groups

const MAX_GROUPS = 3;
const MAX_TALKERS = 3;
/** Nobody joins a group later than this, or from farther away. */
const JOIN_AGE = 10;
const JOIN_DIST = 30;
/** Where the first, second and third stand: along the group's axis and beside it. */
const SLOTS = [
  [0.55, 0],
  [-0.55, 0],
  [0, 0.62],
] as const;

function openGroup(town: TownsFolk, who: Person): Talk | null {
  const { rng, talks } = town;
  const open = talks.filter(
    ({ m, age, x, z }) => m.length < MAX_TALKERS && age < JOIN_AGE && dist2(x, z, who.x, who.z) < JOIN_DIST ** 2,
  );
  if (open.length > 0 && rng() < 0.8) return open[Math.floor(rng() * open.length)] ?? null;
  if (talks.length >= MAX_GROUPS) return null;
  // On the square, or on the edge of the ring road, clear of the hedges beside it.
  const radius = rng() < 0.5 ? 5.8 + 1.4 * rng() : RING_ROADS[0] + (rng() < 0.5 ? -0.9 : 0.9);
  const [x, z] = polarPoint(radius, 360 * rng());
  const talk = newTalk(x, z, 2 * Math.PI * rng(), false);
  talks.push(talk);
  return talk;
}

export function startChat(town: TownsFolk, who: Person): boolean {
  const talk = openGroup(town, who);
  if (!talk) return false;
  const slot = SLOTS.findIndex((_, i) => !talk.m.some(({ act }) => act?.slot === i));
  const [ahead, beside] = SLOTS[slot] ?? SLOTS[0];
  const [cos, sin] = [Math.cos(talk.dir), Math.sin(talk.dir)];
  const dx = ahead * cos - beside * sin;
  const dz = ahead * sin + beside * cos;
  const [x, z] = [talk.x + dx, talk.z + dz];
  const act = begin(who, 'chat', { x, z, yaw: Math.atan2(dz, -dx) }, 12 + 18 * town.rng());
  act.talk = talk;
  act.slot = slot;
  talk.m.push(who);
  return true;
}

const talks = (who: Person | undefined): boolean => who?.act?.ph === 'do';

function talkers({ m }: Talk): number {
  let count = 0;
  for (const who of m) if (talks(who)) count++;
  return count;
}

/** Passes the word on, sometimes back to who just had it. */
export function updateTalk(talk: Talk, dt: number, rng: () => number): void {
  talk.age += dt;
  talk.sw -= dt;
  const count = talkers(talk);
  if (count < 2 || (talk.sw > 0 && talks(talk.m[talk.sp]))) return;
  let pick = Math.floor(rng() * count);
  talk.sp = talk.m.findIndex((who) => talks(who) && pick-- === 0);
  talk.sw = 1.6 + 3 * rng();
}

// Poses

const ALONE = 9;

/** Whether he moves: who sits by himself keeps still. */
export function talkPose(town: TownsFolk, who: Person, act: Act, dt: number): boolean {
  const { talk, seat } = act;
  const i = town.t + who.phase;
  const company = talk !== undefined && talkers(talk) > 1;
  let aim = 0;
  if (company) {
    act.alone = 0;
    if (seat) aim = 0.3 * seat.side;
  } else {
    act.alone += dt;
    if (!seat) {
      aim = 0.5 * Math.sin(0.6 * i);
      if (act.alone > ALONE) act.t = 0;
    }
  }
  act.turn += (aim - act.turn) * Math.min(1, 3 * dt);
  const speaks = company && talk.m[talk.sp] === who;
  act.say = clamp(act.say + (speaks ? 4 : -4) * dt, 0, 1);
  const { say } = act;
  const still = !company && seat !== undefined && Math.abs(act.turn) < 0.01 && say === 0;
  if (still) act.turn = 0;
  const nod = company && Math.sin(0.8 * i) > 0.5 ? 0.09 * Math.abs(Math.sin(7 * i)) : 0;
  const left = 0.08 + 0.22 * Math.max(0, Math.sin(2.3 * i + 1));
  const right = 0.2 + 0.35 * (0.5 + 0.5 * Math.sin(4.1 * i));
  const pitch = -say * (0.05 + 0.03 * Math.sin(3.2 * i)) - (1 - say) * nod;
  const roll = say * 0.03 * Math.sin(1.7 * i);
  setPose(town.crowd, who, seat ? 1 : 0, say * left, say * right, 0, roll, pitch, act.yaw + act.turn);
  return !still;
}
