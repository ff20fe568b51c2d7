import { dayKey, LIVE_EVENTS, liveEventAt, weekStartKey } from '../../src/core/calendar';
import { MINUTE_MS } from '../../src/core/spans';
import { moonPhase } from '../../src/core/tables/moon';
import { CUBE_PHASES, cubePhaseAt } from '../../src/game/cube/record';
import { due, type Standing } from '../../src/game/orders/known';

/** A machine that starts with its clock behind has it set right soon: until then no day that is over comes back. */
const CLOCK_SET_MS = 10 * MINUTE_MS;

const weekend = (day: string): boolean => [0, 6].includes(new Date(`${day}T00:00:00Z`).getUTCDay());

/** The day on which this week began. */
export const thisWeek = (): string => weekStartKey(dayKey(Date.now()));

/** While the gate is closed its clock stands still, so that no city is told every twenty minutes. */
function cubePhase(ms: number): number {
  const { p, i } = cubePhaseAt(ms);
  return p - Math.max(0, i - CUBE_PHASES);
}

/** Where the calendar stands for a city that has had this day. */
export function calendarOrders(ms: number, known?: unknown): Standing[] {
  const day = dayKey(ms);
  const { id } = liveEventAt(ms);
  const isBack = typeof known === 'string' && day < known && performance.now() < CLOCK_SET_MS;
  return [
    ...(isBack ? [] : [due(0, '_day', { day, bless: weekend(day) })]),
    due(0, '_live', { event: LIVE_EVENTS.findIndex((event) => event.id === id) }),
    due(0, '_evzone', { period: moonPhase(ms) }),
    due(0, '_kup', { phase: cubePhase(ms) }),
  ];
}
