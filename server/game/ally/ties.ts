import type { Ties } from '../social/ties';
import type { Members } from './members';
import type { Peace } from './peace';

/** What the rest of the server asks about alliances and the blocked. */
export function tiesOf(members: Members, peace: Peace): Ties {
  const ally = (account: number): number => members.of(account)?.ally ?? 0;
  return {
    ally,
    tag: (account) => members.alliance(ally(account))?.tag ?? '',
    called(id) {
      const { name = '?', tag = '' } = members.alliance(id) ?? {};
      return { name, tag };
    },
    leader: (id) => members.list(id).find(({ role }) => role === 'leader')?.id ?? 0,
    members: members.list,
    sharers: members.sharers,
    blocks: peace.blocks,
    muted: (account) => peace.muted(account) > 0,
  };
}
