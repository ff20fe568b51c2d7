import type { Chat } from './chat';
import type { Play } from './play';
import type { Boards } from './ranks/boards';

/** Tells the whole world what a lord has reached for the first time. */
export function openNews({ towns }: Play, boards: Boards, say: Chat['say']): void {
  towns.onKept.push(({ before, now: { id, name, realm, mech } }) => {
    if (realm && !before.realm) say(0, 'news.sys.realm', { name });
    // His best pilot may have left him, or the whole city have begun anew.
    if (mech && boards.highest('mech', 0, id, mech) && mech > before.mech) say(0, 'news.sys.mech', { name, mk: mech });
  });
}
