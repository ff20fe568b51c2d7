/** How often somebody may try something before he has to wait. */
interface Limit {
  readonly most: number;
  /** Milliseconds. */
  readonly within: number;
}

/** What a lord may ask of one desk of the server. */
export const CALLS: Limit = { most: 30, within: 10_000 };

const tries = new Map<string, { count: number; until: number }>();
const CROWD = 10_000;
/** Old ones are dropped when there are more than this. */
let crowd = CROWD;

function dropOld(now: number): void {
  for (const [key, { until }] of tries) if (until <= now) tries.delete(key);
  // Whoever guesses with ever new names must not have all of them gone through at each call.
  crowd = Math.max(CROWD, 2 * tries.size);
}

/** Counts a try; false when it is one too many. */
export function allowed(key: string, { most, within }: Limit, now = Date.now()): boolean {
  if (tries.size > crowd) dropOld(now);
  const record = tries.get(key);
  // The server's own clock may have been set back since.
  if (!record || record.until <= now || record.until > now + within) {
    tries.set(key, { count: 1, until: now + within });
    return true;
  }
  record.count++;
  return record.count <= most;
}

export function forget(key: string): void {
  tries.delete(key);
}
