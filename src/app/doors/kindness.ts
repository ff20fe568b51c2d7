import { t } from '../../core/i18n';
import { callOp } from '../../net/api';
import { friendsErrText } from '../../windows/kit/labels';
import type { Shell } from '../context';
import { leaveCity } from '../leave';
import { watchCity } from '../restart';

/** The kindness that lords do each other wherever they meet. */

/** Leaves the own city for a look at another one. */
export const visitCity = (shell: Shell, id: number, w?: 0 | 1): Promise<void> =>
  leaveCity(shell.ui, async () => {
    shell.leaving = true;
    await shell.session.flush();
    watchCity(id, w);
  });

export async function likeCity({ ui }: Shell, id: number, name: string): Promise<void> {
  const { err } = await callOp('friendsOp', 'like', { user: id });
  if (err) ui.toast(friendsErrText(err), 'err');
  else ui.toast(t('fr.toast.like', { name }), 'ok');
}

/** True once he has been asked. */
export async function addFriend({ ui }: Shell, id: number, name: string): Promise<boolean> {
  const { err } = await callOp('friendsOp', 'add', { user: id });
  if (err) ui.toast(friendsErrText(err), 'err');
  else ui.toast(t('fr.toast.sent', { name }), 'ok');
  return !err;
}
