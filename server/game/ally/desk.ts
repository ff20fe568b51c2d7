import type { AllianceOps } from '../../../src/net/records/alliance';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Account } from '../../http';
import type { Chat } from '../chat';
import type { Dues } from '../dues';
import type { Gems } from '../gems/gems';
import type { Gifts } from '../gifts';
import type { Acts } from '../ops';
import type { Play } from '../play';
import type { Race } from '../ranks/race';
import type { War } from '../war/war';
import type { World } from '../world';
import { isStaff, type Member, type Members } from './members';

/** What all parts of an alliance's life work with. */
export interface AllyDesk {
  readonly db: Database;
  readonly play: Play;
  readonly world: World;
  readonly war: War;
  readonly gifts: Gifts;
  readonly gems: Gems;
  readonly race: Race;
  readonly members: Members;
  readonly chat: Chat;
  /** Colour of a lord's banner, 0 for none; an alliance flies that of its leader. */
  banner(account: number): number;
  readonly dues: Dues;
  /** Whether an alliance has a Sky Keep. */
  holds(ally: number): boolean;
  /** Its record has changed: every member is told. */
  changed(...allies: number[]): void;
  /** The same for what grows all the time: the members hear of it now and then. */
  grown(ally: number): void;
  /** The same for single lords. */
  told(...accounts: number[]): void;
}

export type AllyRefusal = RefusalIn<'ally'>;
export type AllyActs = Acts<Account, AllianceOps, AllyRefusal>;
/** Does it, or gives the code of a refusal. */
type Act<Who, Args> = (who: Who, args: Args) => AllyRefusal | undefined | Promise<AllyRefusal | undefined>;

/** For somebody who belongs to an alliance. */
export const forMember =
  <Args>({ members }: Pick<AllyDesk, 'members'>, act: Act<Member, Args>): Act<Account, Args> =>
  ({ id }, args) => {
    const me = members.of(id);
    return me ? act(me, args) : 'noally';
  };
/** Leaders and officers. */
export const forStaff = <Args>(desk: Pick<AllyDesk, 'members'>, act: Act<Member, Args>): Act<Account, Args> =>
  forMember(desk, (me, args) => (isStaff(me) ? act(me, args) : 'role'));
export const forLeader = <Args>(desk: Pick<AllyDesk, 'members'>, act: Act<Member, Args>): Act<Account, Args> =>
  forMember(desk, (me, args) => (me.role === 'leader' ? act(me, args) : 'role'));

// Control characters, but for the ends of lines.
const CONTROL = /[\p{Cc}\p{Cf}]/gu;
/** What a lord has written, trimmed and no longer than it may be; `lines` when it may have several. */
export function wordsOf(value: unknown, most: number, lines = false): string {
  if (typeof value !== 'string') return '';
  const clean = value
    .slice(0, 4 * most)
    .normalize('NFC')
    .replace(/\r\n?/g, '\n')
    .replace(CONTROL, (sign) => (sign === '\n' && lines ? sign : ''));
  return [...clean.trim()].slice(0, most).join('').trim();
}
