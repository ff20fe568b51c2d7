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

/** For a page that has to start again: it does so as soon as it can. */
async function startAgain(): Promise<void> {
  while (!(await hasLine())) await new Promise((later) => setTimeout(later, LOOK_MS));
  location.reload();
}

/** Starts the page again once the server has everything. */
export async function reload(shell: Pick<Shell, 'leaving' | 'session'>): Promise<void> {
  shell.leaving = true;
  await shell.session.flush();
  void startAgain();
}
