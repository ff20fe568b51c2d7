import { t } from '../../core/i18n';
import { callOp } from '../../net/api';
import { friendsErrText } from '../../windows/kit/labels';
import type { Shell } from '../context';
import { watchCity } from '../restart';

/** The kindness that lords do each other wherever they meet. */

/** Leaves the own city for a look at another one. */
export async function visitCity(shell: Shell, id: number): Promise<void> {
  shell.leaving = true;
  await shell.session.flush();
  watchCity(id);
}

export async function likeCity({ ui }: Shell, id: number, name: string): Promise<void> {
  const { err } = await callOp('friendsOp', 'like', { user: id });
  if (err) ui.toast(friendsErrText(err), 'err');
  else ui.toast(t('fr.toast.like', { name }), 'ok');
}

export async function addFriend({ ui }: Shell, id: number, name: string): Promise<void> {
  const { err } = await callOp('friendsOp', 'add', { user: id });
  if (err) ui.toast(friendsErrText(err), 'err');
  else ui.toast(t('fr.toast.sent', { name }), 'ok');
}
