import { MINUTE_MS } from '../../src/core/spans';
import { allowed } from './attempts';

/** One lord's fault is nobody else's: it is written down, and the server goes on. */

/** Whoever breaks things on purpose must not fill the disk with it. */
const LINES = { most: 60, within: MINUTE_MS } as const;
const LINE_MAX = 600;
/** No fault of the program: it doesn't matter where it was met. */
const DISK_FULL = /disk is full|ENOSPC/;

/** What was under way when the server stopped: it is taken up again when it starts. */
export class Stopped extends Error {}

/** Makes a text from outside safe to print: no control characters, and each further line is indented. */
export const plain = (text: string): string => text.replace(/[^\n\P{Cc}]/gu, '?').replaceAll('\n', '\n  ');

/** A line for whoever runs the server. */
export const note = (text: string): void => console.error(`${new Date().toLocaleString('sv')} ${plain(text)}`);

function reasonOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  const { message, stack = message } = error;
  return DISK_FULL.test(message) ? message : stack;
}

export function complain(what: string, error: unknown): void {
  if (error instanceof Stopped || !allowed('complaints', LINES)) return;
  note(`${what}: ${reasonOf(error).slice(0, LINE_MAX)}`);
}

/** Does a piece of work whose failure must not keep the next one from being done. */
export function attempt(what: string, work: () => void): void {
  try {
    work();
  } catch (error) {
    complain(what, error);
  }
}

/** What is asked of one of several cities; null when its answer fails, so that the others needn't do without theirs. */
export async function answerOrNull<T>(what: string, answer: Promise<T>): Promise<T | null> {
  try {
    return await answer;
  } catch (error) {
    // They are all asked again when the server starts.
    if (error instanceof Stopped) throw error;
    complain(what, error);
    return null;
  }
}

/** A clock that outlives its errors. */
export const every = (ms: number, what: string, work: () => void): NodeJS.Timeout =>
  setInterval(() => attempt(what, work), ms);
