import { t } from '../../core/i18n';
import { call, callOp } from '../../net/api';
import type { Behind } from '../../windows/doors';
import { enter } from '../../windows/doors';
import { type FriendsHost, FriendsWindow, friendsErrText } from '../../windows/social/friends';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { watchCity } from '../restart';

/** Friends, and the kindness that lords do each other wherever they meet. */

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

export function friends(shell: Shell): Behind<'friends'> | undefined {
  const { session, ui, root, watchId } = shell;
  if (watchId !== null) {
    ui.onLike = () => void likeCity(shell, watchId, ui.watching ?? '');
    return;
  }
  const host: FriendsHost = {
    now: () => session.serverNow(),
    toast: (text, kind) => ui.toast(text, kind),
    async list() {
      const answer = await call('friendsList');
      return answer.err === undefined ? answer : null;
    },
    op: (op, args) => callOp('friendsOp', op, args),
    visit: (id) => void visitCity(shell, id),
    own: () => ({ cash: [root.treasury, root.realm?.treasury ?? null], goods: root.goods }),
    dm: (id, name) => enter(ui, 'chat', (chat) => chat.openDm(id, name)),
    map(id) {
      closeWindows();
      ui.windows.world.open({ city: id });
    },
  };
  const window = new FriendsWindow(host, session.news.last.friends);
  session.listen('friends', (requests) => {
    window.onPush(requests);
    ui.dirty = true;
  });
  return {
    open() {
      closeWindows();
      window.open();
    },
    dot: () => window.dot(),
    caravan: (id, name) => window.openAlly(id, name),
  };
}
