import { t } from '../core/i18n';
import { hasLine } from '../net/send';
import { awaitAnswer } from '../windows/press';
import type { Ui } from '../windows/ui';
import type { Shell } from './context';

/** The door to every way out of the running city: each loads the page anew, and without a line there would be none. */

/** Its lord stays if he can't come back, with a word. `quiet`: he hasn't asked for it now, and it is tried again. */
export async function leaveCity(ui: Pick<Ui, 'toast'>, go: () => unknown, quiet = false): Promise<void> {
  const way = hasLine();
  awaitAnswer(way);
  if (await way) go();
  else if (!quiet) ui.toast(t('net.noWay'), 'err');
}

const LOOK_MS = 2000;

/** He comes back (some phones only tell `resume`) or leaves. No touch: two pages side by side would take the city from each other. */
const nextReturn = (): Promise<unknown> =>
  new Promise((done) => {
    for (const sign of ['visibilitychange', 'resume']) document.addEventListener(sign, done, { once: true });
  });

/**
 * For a page that has to start again: it does so as soon as it can, but not behind its lord's back. It would take the city from the
 * one that he looks at.
 */
async function startAgain(): Promise<void> {
  for (;;) {
    if (document.hidden) await nextReturn();
    else if (!(await hasLine())) await new Promise((later) => setTimeout(later, LOOK_MS));
    else if (!document.hidden) break;
  }
  location.reload();
}

/** Whoever comes back to a page plays there, though it was stopped before his eyes; two that lie side by side stay as they are. */
export async function startOnReturn(): Promise<void> {
  await nextReturn();
  await startAgain();
}

/** Starts the page again once the server has everything. */
export async function reload(shell: Pick<Shell, 'leaving' | 'session'>): Promise<void> {
  shell.leaving = true;
  await shell.session.flush();
  void startAgain();
}
