import { server } from './address';

/** Features that the server can switch off for everybody. */

const FLAGS_TIMEOUT_MS = 5000;
const KEYS = { age: 'vd_flag_age', ax: 'vd_flag_ax' } as const;
type Flag = keyof typeof KEYS;

function lastKnown(flag: Flag): boolean {
  try {
    return localStorage.getItem(KEYS[flag]) === '1';
  } catch {
    return false;
  }
}

const flags: Record<Flag, boolean> = { age: lastKnown('age'), ax: lastKnown('ax') };
let asked = false;

function setFlag(flag: Flag, on: boolean): void {
  flags[flag] = on;
  try {
    localStorage.setItem(KEYS[flag], on ? '1' : '0');
  } catch {}
}

/** A New Age may be begun. */
export const ageFlag = (): boolean => flags.age;
/** The Vale of Titans stands among the events. */
export const valeFlag = (): boolean => flags.ax;

async function ask(): Promise<void> {
  const response = await fetch(`${server.base}/api/flags`, { signal: AbortSignal.timeout(FLAGS_TIMEOUT_MS) });
  if (!response.ok) return;
  const answer = (await response.json()) as { age?: unknown; ax?: unknown } | null;
  if (!answer) return;
  setFlag('age', answer.age === true);
  if (typeof answer.ax === 'boolean') setFlag('ax', answer.ax);
}

/** Asks once a visit; without an answer the flags stay as they were last time. */
export function fetchFlags(): void {
  if (asked) return;
  asked = true;
  ask().catch(() => {});
}
