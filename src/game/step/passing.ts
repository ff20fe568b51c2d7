import { citiesOf, isRealm } from '../../core/state/city';
import { GOODS } from '../../core/tables/goods';
import type { City, EdictId } from '../../core/types/city';

/** All that the lord has begun, or would decide, waits for him while he is away. */

interface Passing {
  /** When it is over; a time gone by, or none, when nothing is under way. */
  readonly end: (city: City) => number | undefined;
  /** Puts its end off. */
  readonly wait: (city: City, seconds: number) => void;
  /** Heroes earn or learn more meanwhile. */
  readonly boost?: true;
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
const boost = (passing: Passing): Passing => ({ ...passing, boost: true });

/** The crier calls somebody at once, and the Long Watch is meant for the time away. */
const EDICTS: Readonly<Record<Exclude<EdictId, 'recruit' | 'long'>, 'boost' | 'waits'>> = {
  festival: 'boost',
  amnesty: 'boost',
  war: 'boost',
  // What it teaches is no part of a hero's pace.
  grand: 'waits',
  homeaid: 'waits',
};

const PASSING: readonly Passing[] = [
  ...Object.entries(EDICTS).map(([id, kind]) => {
    const edict = clock('until', ({ edicts }) => edicts[id as EdictId]);
    return kind === 'boost' ? boost(edict) : edict;
  }),
  boost(clock('drum', ({ buffs }) => buffs)),
  boost(clock('charm', ({ buffs }) => buffs)),
  clock('fest', ({ wed }) => wed),
  // Both cities have the same notices.
  ...GOODS.map(({ id }) => clock(id, (city) => (isRealm(city) ? null : city.ads))),
  clock('end', ({ guard }) => guard),
  clock('end', ({ zin }) => zin?.gate),
  clock('end', ({ visitor }) => visitor),
  clock('until', ({ cityEvent }) => cityEvent),
];

/** Puts off what was under way when the lord left, so many seconds ago. */
export function waitForLord(city: City, seconds: number): void {
  const left = city.time - seconds;
  for (const { end, wait } of PASSING) if ((end(city) ?? 0) > left) wait(city, seconds);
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
    PASSING.flatMap(({ end, wait, boost }) =>
      boost && (end(city) ?? 0) > city.time ? (seconds: number) => wait(city, seconds) : [],
    ),
  );
  for (const move of boosts) move(-away);
  return () => {
    for (const move of boosts) move(away);
  };
}
