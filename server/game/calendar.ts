import { dayKey, LIVE_EVENTS, liveEventAt, weekStartKey } from '../../src/core/calendar';
import { moonPhase } from '../../src/core/tables/moon';
import { CUBE_PHASES, cubePhaseAt } from '../../src/game/cube/record';
import { type OrderArgs, packOrder, type ServerOrderName } from '../../src/game/orders/commands';

interface Order {
  readonly c: string;
  readonly a: readonly unknown[];
}

const due = <N extends ServerOrderName>(c: N, args: OrderArgs<N>): Order => ({ c, a: packOrder(c, args) });

const weekend = (day: string): boolean => [0, 6].includes(new Date(`${day}T00:00:00Z`).getUTCDay());

/** The day on which this week began. */
export const thisWeek = (): string => weekStartKey(dayKey(Date.now()));

/** While the gate is closed its clock stands still, so that no city is told every twenty minutes. */
function cubePhase(ms: number): number {
  const { p, i } = cubePhaseAt(ms);
  return p - Math.max(0, i - CUBE_PHASES);
}

/** Where the calendar stands: each city hears of it when it opens and whenever a line changes. */
export function calendarOrders(ms: number): Order[] {
  const day = dayKey(ms);
  const { id } = liveEventAt(ms);
  return [
    due('_day', { day, bless: weekend(day) }),
    due('_live', { event: LIVE_EVENTS.findIndex((event) => event.id === id) }),
    due('_evzone', { period: moonPhase(ms) }),
    due('_kup', { phase: cubePhase(ms) }),
  ];
}
