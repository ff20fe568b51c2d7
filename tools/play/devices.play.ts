import { table } from './chronicle';
import { liveWeek, type Week } from './devices';
import { goneOf } from './marks';

/**
 * Whether page and server agree on whose city counts, whatever a lord does with his devices: `npm run play -- devices [weeks] [seed]`.
 * For whoever has changed `src/net` or `server/game/seats.ts`.
 */

/** So much of what happened before a fault is shown. */
const LAST = 20;

function tellFault({ seed, log }: Week): void {
  for (const line of log.slice(-LAST)) console.log(`    ${line}`);
  console.log(`  The same week again: npm run play -- devices 1 ${seed}`);
  process.exitCode = 1;
}

export async function play([weeks = '5', first = '1']: readonly string[] = []): Promise<void> {
  const rows: (string | number)[][] = [];
  for (let seed = Number(first); seed < Number(first) + Number(weeks); seed++) {
    const began = performance.now();
    const week = await liveWeek(seed);
    const { looks, stops, orders, halves, fault } = week;
    const lost = [goneOf(orders, week.stored).length, goneOf(halves, week.stored).length / 2] as const;
    const seconds = Math.round((performance.now() - began) / 1000);
    console.log(`  week ${seed}: ${looks} looks in ${seconds} s, ${fault || 'all holds'}`);
    if (fault) tellFault(week);
    rows.push([seed, looks, stops, orders.length, lost[0], halves.length / 2, lost[1], fault]);
  }
  table(['week', 'looks', 'stops', 'orders', 'lost', 'minutes', 'lost', 'fault'], rows);
}
