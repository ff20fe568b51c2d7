import { cut, flare, ring } from '../../art/combat/blows';
import type { Spot } from '../../art/models/kit';
import type { BattleRows } from '../../core/types/battlerecord';
import { other, stands } from './fighters';
import type { Army, Place } from './rows';
import type { BattleShow } from './show';
import type { ShowFighter } from './types';

/**
 * Where two fronts stand apart, they fight in pairs in the strip between them: each pair has a place of its own with
 * bare ground around it. The others stand behind in loose ranks, and step in for who has fallen.
 */

/** The places, in the order in which they are taken: so far out and so far aside from the strip's middle. */
const PLACES: readonly Place[] = [
  { out: 2.4, aside: 0 },
  { out: -2.4, aside: -2.9 },
  { out: -2.4, aside: 2.9 },
  { out: 2.4, aside: 5.8 },
  { out: 2.4, aside: -5.8 },
  { out: -2.4, aside: 8.7 },
  { out: -2.4, aside: -8.7 },
  { out: 2.4, aside: 11.6 },
  { out: 2.4, aside: -11.6 },
];
/** Ground that a pair needs. */
const PAIR = 2;
/** From body to body, and how far they drive each other back and forth, so many times in a second. */
const APART = 0.95;
const DRIVE = { metres: 0.55, often: 0.45 } as const;
/** They stand across the battle, turned by so much, and circle each other: by so much, in so many seconds. */
const TURN = { usual: 0.5, more: 0.35, seconds: 7 } as const;
/** An heir comes from his ranks: nearest first, but rather who fights by hand, and whom the record has him strike. */
const CHOICE = { shooter: 12, blow: 3, blows: 6 } as const;
/** How far the others stand out of line, and how far they shift from foot to foot, in how many seconds. */
const LOOSE = { metres: 0.7, drift: 0.35, seconds: 5 } as const;

/** Seconds between two blows that fill the picture, and until one from afar may be it. */
const GREAT = { every: 1.2, afar: 0.8 } as const;
const BRIGHT = 0xfff0c0;
const GOLD = 0xffb428;
/** How far its arc reaches, and how wide the ground is lit. */
const SWEEP = 6.4;
const LIT = 5.2;
/** From farther away no blade reaches a rival: one of them is still on his way. */
const ARM = 3.6;

/** Two foes who fight each other. */
export interface Pair {
  readonly at: Place;
  readonly two: [ShowFighter | null, ShowFighter | null];
}

const share = (n: number): number => n - Math.floor(n);
/** Neighbours don't do the same at the same time. */
const ownShare = ({ index, side }: ShowFighter): number => share(0.618 * index + 0.37 * side);

/** Whom he has before him. */
export const rivalOf = ({ front: { pairs } }: BattleShow, fighter: ShowFighter): ShowFighter | null =>
  pairs.get(fighter)?.two[other(fighter.side)] ?? null;

// Who fights whom

/** Blows that the record still has between them. */
function blowsBetween({ clock }: BattleShow, a: ShowFighter, b: ShowFighter): number {
  let n = 0;
  for (const { at, foe } of a.plan) if (at > clock && foe === b.index) n++;
  for (const { at, foe } of b.plan) if (at > clock && foe === a.index) n++;
  return n;
}

/** Takes the best of those who wait. */
function stepIn(
  show: BattleShow,
  waiting: Set<ShowFighter>,
  [x, z]: Spot,
  rival: ShowFighter | null,
): ShowFighter | null {
  let best: ShowFighter | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const one of waiting) {
    const blows = rival ? Math.min(CHOICE.blows, blowsBetween(show, one, rival)) : 0;
    const cost = Math.hypot(one.x - x, one.z - z) + (one.kind === 'melee' ? 0 : CHOICE.shooter) - CHOICE.blow * blows;
    if (cost >= least) continue;
    least = cost;
    best = one;
  }
  if (best) waiting.delete(best);
  return best;
}

/** Whoever still has his foe goes on fighting him; all other places are filled from the ranks. */
export function pairUp(show: BattleShow, rows: BattleRows, armies: readonly [Army, Army]): void {
  const { front, attacker } = show;
  const waiting = [new Set<ShowFighter>(), new Set<ShowFighter>()] as const;
  for (const { hands, shooters } of armies) {
    for (const one of [...hands, ...shooters]) waiting[one.side].add(one);
  }
  const most = Math.min(waiting[0].size, waiting[1].size);
  const old = [...new Set(front.pairs.values())].map(({ at, two: [a, b] }): Pair => {
    return { at, two: [a && waiting[0].has(a) ? a : null, b && waiting[1].has(b) ? b : null] };
  });
  const left = ({ two: [a, b] }: Pair): number => Number(a !== null) + Number(b !== null);
  const free = PLACES.filter(
    (at) => !old.some((pair) => pair.at === at) && rows.free(...rows.at(at.out, at.aside), PAIR),
  );
  const taken = [...old, ...free.map((at): Pair => ({ at, two: [null, null] }))]
    .sort((a, b) => left(b) - left(a))
    .slice(0, most);
  for (const { two } of taken) for (const one of two) if (one) waiting[one.side].delete(one);
  const pairs = new Map<ShowFighter, Pair>();
  for (const pair of taken) {
    const spot = rows.at(pair.at.out, pair.at.aside);
    const { two } = pair;
    two[attacker] ??= stepIn(show, waiting[attacker], spot, two[other(attacker)]);
    two[other(attacker)] ??= stepIn(show, waiting[other(attacker)], spot, two[attacker]);
    for (const one of two) {
      if (!one) continue;
      pairs.set(one, pair);
      [one.homeX, one.homeZ] = spot;
    }
  }
  front.pairs = pairs;
}

// Where they stand

/** Who drives his rival back right now has more than 0, and who gives way less. */
export function pressing({ front, time }: BattleShow, fighter: ShowFighter): number {
  const first = front.pairs.get(fighter)?.two[0];
  if (!first) return 0;
  return (fighter === first ? 1 : -1) * Math.sin(2 * Math.PI * (DRIVE.often * time + ownShare(first)));
}

/** Where he fights right now; after the end everybody stays where he is. */
export function spotInLine(show: BattleShow, fighter: ShowFighter): Spot {
  const { front, axis, endOf, time } = show;
  const [v, y] = axis;
  const { homeX, homeZ, side, radius } = fighter;
  const [x, z] = [homeX + v * front.at, homeZ + y * front.at];
  if (!front.rows?.strip) return [x, z];
  if (show.ended) return [fighter.x, fighter.z];
  const pair = front.pairs.get(fighter);
  const own = ownShare(pair?.two[0] ?? fighter);
  if (!pair) {
    const back = LOOSE.metres * (2 * own - 1);
    const aside =
      LOOSE.metres * (2 * share(5.3 * own) - 1) + LOOSE.drift * Math.sin(2 * Math.PI * (time / LOOSE.seconds + own));
    return [x + v * back + y * aside, z + y * back - v * aside];
  }
  const beat = Math.sin(2 * Math.PI * (time / TURN.seconds + own));
  const turn = TURN.usual + TURN.more * beat;
  const room = radius + (rivalOf(show, fighter)?.radius ?? radius) + APART;
  // Half of them stand the other way round.
  const hand = (side === 0 ? 1 : -1) * (pair.at.out > 0 ? 1 : -1);
  const away = room / 2 - DRIVE.metres * pressing(show, fighter);
  const [out, aside] = [endOf[side] * Math.sin(turn) * away, hand * Math.cos(turn) * away];
  return [x + v * out + y * aside, z + y * out - v * aside];
}

/** From so near he looks at his foe. */
const NEAR = 12;

/** His heading between two blows: his rival, or else the nearest foe before him. */
export function heading(show: BattleShow, fighter: ShowFighter): number {
  const { x, z, side, guard } = fighter;
  const rival = rivalOf(show, fighter);
  if (rival) return Math.atan2(z - rival.z, rival.x - x);
  let face = guard;
  let least = NEAR * NEAR;
  for (const foe of show.sides[other(side)]) {
    const d = (foe.x - x) ** 2 + (foe.z - z) ** 2;
    if (d >= least || !stands(foe)) continue;
    least = d;
    face = Math.atan2(z - foe.z, foe.x - x);
  }
  return face;
}

// The one blow that everybody sees

/** Whether this blow is the next that fills the picture: one between two rivals, or else a shot that hits one of them. */
export function isGreat(show: BattleShow, a: ShowFighter, b: ShowFighter): boolean {
  const { front, time } = show;
  if (!show.inPairs || time < front.greatAt || b.thrown || b.fall > 0 || !front.pairs.has(b)) return false;
  const near = rivalOf(show, a) === b && Math.hypot(b.x - a.x, b.z - a.z) < ARM;
  if (!near && (a.kind === 'melee' || time < front.greatAt + GREAT.afar)) return false;
  front.greatAt = time + GREAT.every;
  return true;
}

/** A wide bright arc, around who strikes or before whom a shot hits, and light on the ground. */
export function drawGreat(show: BattleShow, a: ShowFighter, b: ShowFighter): void {
  const { fx } = show;
  const d = Math.hypot(b.x - a.x, b.z - a.z) || 1;
  const before = Math.min(d, ARM) / d;
  const [x, z] = [b.x - before * (b.x - a.x), b.z - before * (b.z - a.z)];
  cut(fx, x, b.groundY + 1, z, Math.atan2(a.z - b.z, b.x - a.x), SWEEP);
  flare(fx, b.x, b.z, LIT);
  ring(fx, b.x, b.z, GOLD, LIT, 0.6);
  fx.burst(b.x, b.z, BRIGHT, 12, 7, 0.16, b.groundY + b.hitY);
}
