import type { Chat } from './chat';
import type { Play } from './play';

/** Tells the whole world what a lord has reached for the first time. */
export function openNews({ towns }: Play, say: Chat['say']): void {
  towns.onKept.push(({ before, now: { name, realm, mech } }) => {
    if (realm && !before.realm) say(0, 'news.sys.realm', { name });
    if (mech > before.mech) say(0, 'news.sys.mech', { name, mk: mech });
  });
}
