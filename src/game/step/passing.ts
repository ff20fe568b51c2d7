import { citiesOf, isRealm } from '../../core/state/city';
import { GOODS } from '../../core/tables/goods';
import type { City, EdictId } from '../../core/types/city';

/**
 * All that holds for a while only. What the lord has begun, or would decide, waits for him while he is away. And minutes in which
 * heroes earn more or less by it than they usually do tell nothing of how the city goes on without him.
 */

interface Passing {
  /** When it is over; a time gone by, or none, when nothing is under way. */
  readonly end: (city: City) => number | undefined;
  /** Puts its end off. What has none goes by. */
  readonly wait?: (city: City, seconds: number) => void;
  /** Heroes earn or learn more, or less, meanwhile. */
  readonly makes?: 'more' | 'less';
}

type Clock<K extends string> = { [_ in K]?: number } | null | undefined;

/** Something whose end stands in that field. */
const clock = <K extends string>(field: K, find: (city: City) => Clock<K>): Passing => ({
  end: (city) => find(city)?.[field],
  wait: (city, seconds) => {
    const owner: { [_ in string]?: number } | null | undefined = find(city);
    if (owner) owner[field] = (owner[field] ?? 0) + seconds;
  },
});
const edict = (id: EdictId): Passing => clock('until', ({ edicts }) => edicts[id]);
const boost = (passing: Passing): Passing => ({ ...passing, makes: 'more' });

/** The Long Watch isn't among them: it is meant for the time away. */
const PASSING: readonly Passing[] = [
  boost(edict('festival')),
  boost(edict('amnesty')),
  boost(edict('war')),
  boost(clock('drum', ({ buffs }) => buffs)),
  boost(clock('charm', ({ buffs }) => buffs)),
  // What it teaches is no part of a hero's pace.
  edict('grand'),
  edict('homeaid'),
  clock('fest', ({ wed }) => wed),
  // Both cities have the same notices.
  ...GOODS.map(({ id }) => clock(id, (city) => (isRealm(city) ? null : city.ads))),
  clock('end', ({ guard }) => guard),
  clock('end', ({ zin }) => zin?.gate),
  clock('end', ({ visitor }) => visitor),
  clock('until', ({ cityEvent }) => cityEvent),
  // Lords who have declared a raid don't wait: whoever was called stands at the wall when they come.
  { end: ({ muster }) => muster, makes: 'less' },
];

/** Whether something has held in the last seconds by which heroes earn more, or less. */
export const heldLately = (city: City, makes: 'more' | 'less', seconds: number): boolean =>
  PASSING.some((one) => one.makes === makes && (one.end(city) ?? 0) > city.time - seconds);

/** Puts off what was under way when the lord left, so many seconds ago. */
export function waitForLord(city: City, seconds: number): void {
  const left = city.time - seconds;
  for (const { end, wait } of PASSING) if ((end(city) ?? 0) > left) wait?.(city, seconds);
  const { guests, horde } = city;
  for (const guest of guests?.list ?? []) guest.end += seconds;
  // Nobody pays for another one before it is over; the Long Watch went on, and is renewed for the next night.
  const { long: _, ...edicts } = city.edicts;
  for (const issued of Object.values(edicts)) issued.readyAt = Math.max(issued.readyAt, issued.until);
  if (!horde) return;
  horde.next += seconds;
  if (horde.on) horde.on.t0 += seconds;
}

/**
 * What strengthens heroes waits for their lord, too, but helps nobody in a fight that comes later than it would have lasted, so
 * many seconds after he left. Calling the answer brings it back.
 */
export function restBoosts(root: City, away: number): () => void {
  const boosts = citiesOf(root).flatMap((city) =>
    PASSING.flatMap(({ end, wait, makes }) =>
      wait && makes === 'more' && (end(city) ?? 0) > city.time ? (seconds: number) => wait(city, seconds) : [],
    ),
  );
  for (const move of boosts) move(-away);
  return () => {
    for (const move of boosts) move(away);
  };
}
