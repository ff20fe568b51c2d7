import { t } from '../core/i18n';
import { credentials } from '../net/credentials';
import { post } from '../net/post';
import { pageClock } from '../net/serverclock';
import { partOf } from '../windows/kit/part';
import { leaveCity } from './leave';

/** Faults that nothing in the game has caught: each is reported once, and one that keeps coming is shown to the player. */

type ErrorKind = 'err' | 'rej' | 'loop';

interface ErrorReport {
  readonly k: ErrorKind;
  readonly m: string;
  readonly s: string;
  readonly f: string;
}

const MESSAGE_MAX = 300;
const STACK_MAX = 2000;
const SOURCE_MAX = 160;

/** Harmless by itself, or from a script that tells nothing of its faults. */
const IGNORED_MESSAGE = /^ResizeObserver loop|^Script error\.?$/;
const IGNORED_SOURCE = /^(?:chrome|moz|safari(?:-web)?)-extension:/;
/** Browsers write `at place (address)` or `place@address`. */
const EXTENSION_FRAME = /(?:^\s*at .*|@)(?:chrome|moz|safari(?:-web)?)-extension:/m;
const FIRST_FRAME = /^.*:\d+:\d+\)?$/m;

/** So many times within the window is a loop. */
const WINDOW_MS = 10_000;
const LOOP_COUNT = 20;
/** Reports a visit: of new faults, and of all together. */
const FIRST_REPORTS = 20;
const ALL_REPORTS = 25;
const SIGNATURES_MAX = 200;

interface Seen {
  count: number;
  since: number;
  loop: boolean;
}

const seen = new Map<string, Seen>();
let sent = 0;
let installed = false;
let bar: HTMLElement | null = null;

// The sender

/** Reports that haven't arrived; they are tried again when the page is hidden. */
const unsent = new Set<ErrorReport>();

async function send(report: ErrorReport): Promise<void> {
  unsent.add(report);
  if (await post('errorReport', { ...report }, credentials.token)) unsent.delete(report);
}

function sendAgain(): void {
  for (const report of unsent) void send(report);
}

// The bar

function closeBar(): void {
  bar?.remove();
  bar = null;
  for (const entry of seen.values()) entry.loop = false;
}

function showErrorBar(): void {
  if (bar?.isConnected) return;
  bar = document.createElement('div');
  bar.className = 'errbar';
  bar.setAttribute('role', 'alert');
  bar.innerHTML = `<span>${t('net.errStuck')}</span><button class="btn sm">${t('net.errReload')}</button><button class="errx" aria-label="${t('net.errClose')}">✕</button>`;
  const words = partOf(bar, 'span');
  const toast = (word: string): void => words.replaceChildren(word);
  bar.querySelector('.btn')?.addEventListener('click', () => void leaveCity({ toast }, () => location.reload()));
  bar.querySelector('.errx')?.addEventListener('click', closeBar);
  document.body.append(bar);
}

// Counting

/** True for a fault that hasn't been seen before. */
function reportError(kind: 'err' | 'rej', message = '', stack = '', source = ''): boolean {
  const m = message.slice(0, MESSAGE_MAX);
  if (IGNORED_MESSAGE.test(m) || IGNORED_SOURCE.test(source) || EXTENSION_FRAME.test(stack)) return false;
  const report = { m, s: stack.slice(0, STACK_MAX), f: source.slice(0, SOURCE_MAX) };
  const signature = `${kind}|${m}|${FIRST_FRAME.exec(stack)?.[0].trim() ?? ''}`;
  const now = pageClock();
  const known = seen.get(signature);
  if (!known) {
    if (seen.size > SIGNATURES_MAX) return false;
    seen.set(signature, { count: 1, since: now, loop: false });
    if (sent < FIRST_REPORTS) {
      sent++;
      void send({ k: kind, ...report });
    }
    return true;
  }
  if (now - known.since > WINDOW_MS) {
    known.since = now;
    known.count = 1;
    return false;
  }
  known.count++;
  if (known.count < LOOP_COUNT || known.loop) return false;
  known.loop = true;
  if (sent < ALL_REPORTS) {
    sent++;
    void send({ k: 'loop', ...report });
  }
  showErrorBar();
  return false;
}

const headline = (error: Error): string => `${error.name}: ${error.message}`;

/** A fault that one part of the game has kept to itself; the rest goes on. */
export function contain(error: unknown): void {
  const known = error instanceof Error;
  const fresh = reportError('err', known ? headline(error) : String(error), known ? error.stack : '');
  if (fresh) console.error(error);
}

function reasonText(reason: unknown): string {
  if (typeof reason === 'string') return reason;
  try {
    return JSON.stringify(reason) ?? String(reason);
  } catch {
    return String(reason);
  }
}

export function installErrorHooks(): void {
  if (installed) return;
  installed = true;
  addEventListener('error', ({ error, message, filename = '', lineno, colno }) => {
    if (!message && !error) return;
    const known = error instanceof Error;
    const source = lineno ? `${filename}:${lineno}:${colno}` : filename;
    reportError('err', known ? headline(error) : String(message), known ? error.stack : '', source);
  });
  addEventListener('unhandledrejection', ({ reason }) => {
    if (reason instanceof Error) reportError('rej', headline(reason), reason.stack);
    else reportError('rej', reasonText(reason));
  });
  addEventListener('pagehide', sendAgain);
}
