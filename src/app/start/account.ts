import { t } from '../../core/i18n';
import { call } from '../../net/api';
import { credentials } from '../../net/credentials';
import { signOut } from '../../net/signout';
import { awaitAnswer } from '../../windows/press';
import type { Shell } from '../context';
import { onStatus } from '../news/status';
import { toMainMenu } from '../restart';

/** What the player does with his account from within the game. */
export function wireAccount(shell: Shell): void {
  const { ui, session } = shell;
  const leave = async (): Promise<void> => {
    shell.leaving = true;
    if (await signOut(session)) toMainMenu();
    else {
      shell.leaving = false;
      ui.toast(t('net.stay'), 'err');
      // It may have ended meanwhile, and nobody was told.
      if (session.halted) onStatus(shell, session.status);
    }
  };
  ui.windows.account.onLogout = () => awaitAnswer(leave());
  ui.windows.account.onMyData = async () => {
    const data = await call('myData');
    return data.err ? null : JSON.stringify(data, null, 2);
  };
  ui.windows.account.onPass = async (old, pass) => (await call('changePassword', { old, pass })).err ?? null;
  ui.windows.account.onDeleteAccount = async (name) => {
    shell.leaving = true;
    const { err } = await call('deleteAccount', { name });
    if (err) {
      shell.leaving = false;
      // It may have ended meanwhile, and nobody was told.
      if (session.halted) onStatus(shell, session.status);
      return err;
    }
    session.close();
    credentials.clear();
    toMainMenu();
    return null;
  };
}
