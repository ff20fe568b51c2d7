import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';

/** Whether the lord has called his heroes to the gate. */

/** They wait so many seconds longer than until the raid is due: it may be fought late. */
export const MUSTER_SPARE_S = 60;

/** The heroes are called to the wall and stay in the city until the muster ends; that is still so in so many `seconds`. */
export const musterOn = (city: City, seconds = 0): boolean => (city.muster ?? 0) > city.time + seconds;

/** Whoever comes when only hunters are called: nobody leaves a boss, a giant or the turtle for the monsters at the walls. */
export const hunts = ({ monsters }: City, { state, zone, goal, target }: Hero): boolean =>
  state === 'hunting' &&
  zone >= 0 &&
  goal.k !== 'defend' &&
  !monsters.some(({ id, boss, hp }) => boss && id === target && hp > 0);

/** Whether the call is for him, too. */
export const isCalled = (city: City, hero: Hero): boolean => musterOn(city) && (!city.musterHunt || hunts(city, hero));

/** What the log says of the alarm bell: who came, or that nobody was out. */
const BELL: readonly string[] = ['war.log.bell', 'war.log.bellHome'];

/** Only the alarm bell has called them. One that rings while their lord's own call lasts changes nothing about it. */
function rungFor({ log }: City): boolean {
  const calls = log.filter(({ k = '', p }) => k === 'war.log.muster' || (BELL.includes(k) && !p?.called));
  return BELL.includes(calls.at(-1)?.k ?? '');
}

/** Their lord himself has called them all: for him the strongest come. Where only the bell has rung, or hunters are called, he still can. */
export const lordCalls = (city: City, seconds = 0): boolean =>
  musterOn(city, seconds) && !city.musterHunt && !rungFor(city);
