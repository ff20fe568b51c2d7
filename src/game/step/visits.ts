import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { lichEligible } from '../defence/lich';
import { turtleScheduled } from '../hunt/turtle';

/** The world boss and the Crystal Turtle are announced by the clock, and a lord can have himself reminded of them. */

type Visits = NonNullable<OfflineReport['due']>;

/** So long they stay where they have come to. */
const STAY = 540;
/** They come before his eyes. */
const AT_ONCE = 1;

export const visitsDue = (home: City): Visits => ({
  ...(!home.worldBoss.active && lichEligible(home) && { boss: home.worldBoss.timer }),
  ...(home.turtle && turtleScheduled(home) && { turtle: home.turtle.timer }),
});

/** Whoever is back in time, or a little late, finds them when their clock said; for all others they wait as he left them. */
const untilVisit = (due: number, away: number): number => (away < due + STAY ? Math.max(AT_ONCE, due - away) : due);

/** `due`: as it was when he left, so many seconds ago; others may have woken the city since. */
export function keepAppointments({ worldBoss, turtle }: City, due: Visits, away: number): void {
  if (due.boss !== undefined && !worldBoss.active) worldBoss.timer = untilVisit(due.boss, away);
  if (due.turtle !== undefined && turtle && turtle.id < 0) turtle.timer = untilVisit(due.turtle, away);
}
