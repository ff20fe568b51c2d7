import { call, callOp } from '../../net/api';
import type { Behind } from '../../windows/doors';
import { enter } from '../../windows/doors';
import { type FriendsHost, FriendsWindow } from '../../windows/social/friends';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { likeCity, visitCity } from './kindness';

/** The lord's friends, and what he sends them. */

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
      // From the world map he comes back to it.
      const over = document.getElementById('world') !== null;
      if (!over) closeWindows();
      window.open(over);
    },
    dot: () => window.dot(),
    caravan: (id, name) => window.openAlly(id, name),
  };
}
