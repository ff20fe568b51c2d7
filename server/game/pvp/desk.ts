import type { PvpResult } from '../../../src/game/orders/args';
import type { PvpPush } from '../../../src/net/records/pvp';
import type { Database } from '../../database';
import type { Feuds } from '../ally/feuds';
import type { Members } from '../ally/members';
import type { Gems } from '../gems/gems';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import type { Race } from '../ranks/race';
import type { Visits } from '../war/lords';
import type { War } from '../war/war';
import type { World } from '../world';
import type { PvpLords } from './lords';
import type { Wounds } from './wounds';

/** How battles of the arena and of the field are fought. */
export const RULES = { v: 4, maxT: 150 } as const;

/** What all parts of the battles between lords work with. */
export interface PvpDesk {
  readonly db: Database;
  readonly play: Play;
  readonly gems: Gems;
  readonly gifts: Gifts;
  readonly members: Members;
  readonly world: World;
  readonly race: Pick<Race, 'score'>;
  readonly feuds: Pick<Feuds, 'rival' | 'fieldWon'>;
  readonly lords: PvpLords;
  readonly seenSince: Visits['seenSince'];
  readonly wounds: Wounds;
  /** A lord's parties on the road, and those that come to him. */
  readonly marches: War['onRoad'];
  /** Called when a lord has healed all his wounded heroes. */
  readonly onSalve: ((account: number) => void)[];
  /** Tells an alliance something in its channel, or the whole world for 0; `key` is that of a text. */
  say(ally: number, key: string, args?: Readonly<Record<string, string | number>>): void;
  /** A lord's banner has a new colour, and with it perhaps that of his alliance. */
  flown(ally: number): void;
  /** Their records have changed. */
  changed(...accounts: number[]): void;
  /** Something has just happened to a lord. */
  push(account: number, event: PvpPush): void;
}

export const inRealm = ({ play }: Pick<PvpDesk, 'play'>, account: number): boolean =>
  (play.towns.card(account)?.realm ?? 0) > 0;

/** What a battle of the New Realm brings. Whose realm went with its age since then has the gold in his new city, once a key. */
export function bringResult(
  { play, gifts }: Pick<PvpDesk, 'play' | 'gifts'>,
  account: number,
  key: string,
  result: PvpResult,
): void {
  if (inRealm({ play }, account)) play.order(account, 1, '_pvpRes', { result });
  else if (result.mins > 0) gifts.give(account, key, { gold: result.mins });
}
