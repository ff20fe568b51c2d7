import type { KeepOps } from '../../../src/net/records/keep';
import type { TokenState } from '../../../src/net/records/token';
import type { Database } from '../../database';
import type { Account, Operations } from '../../http';
import { allowed } from '../attempts';
import { every } from '../faults';
import { asked } from '../ops';
import type { Play } from '../play';
import { shared } from '../shared';
import { guardActs, planActs, squadActs, wallActs } from './acts';
import { type KeepClock, tick } from './clock';
import { setWindow, TICK_MS } from './course';
import type { KeepActs, KeepDesk, KeepLord, KeepNeeds, KeepRefusal, RealmLord } from './desk';
import { KEEP_FORMS } from './forms';
import { lifeActs } from './life';
import { keepLooks } from './looks';
import { type Mines, openMines } from './mine';
import { pactActs } from './pacts';
import { openPassage } from './passage';
import { openPlanned, type Planned } from './planned';
import { openStanding } from './standing';
import { openTreasury } from './treasury';
import { lordIn } from './war';

/** The War of Dominion for both Sky Keeps: its parts, its clock, and the door for what lords do in it. */

const CALLS = { most: 10, within: 10_000 } as const;
/** Who has a city in the New Realm, and whose: nobody needs it fresher. */
const REALM_MS = 2000;
/** What he asks of the war, and how much may be dug in the alliance's mine. */
type Affair = keyof KeepOps | 'limit';
/** A lord may do these whatever has become of his alliance. */
const OWN_AFFAIRS: readonly Affair[] = ['recall', 'sq', 'raid', 'delveEnd', 'delveHold'];
/** What officers settle for all needs no city in the New Realm: theirs may have gone with its age. */
const FOR_ALL: readonly Affair[] = [
  ...(['pact', 'pactOk', 'pactNo', 'atk', 'atkOff', 'order'] as const),
  ...(['def', 'oil', 'repair', 'limit'] as const),
];

type KeepDoor = Operations<'keepOp' | 'setDigLimit'>;

interface Keeps {
  readonly operations: KeepDoor & ReturnType<typeof keepLooks>;
  /** A lord has healed all his heroes: they may fight here again. */
  heal(account: number): void;
  /** Whether an alliance has one of them. */
  holds(ally: number): boolean;
  /** Whom a lord has named for a planned attack, and when they set off. */
  readonly awaited: Planned['awaited'];
  /** What a lord has dug this week. */
  dug(account: number): TokenState['mine'];
  close(): Promise<void>;
}

function realmLords({ members }: KeepNeeds, play: Play): RealmLord[] {
  return play.towns.cards().flatMap((card): RealmLord[] => {
    if (!card.realm) return [];
    const { ally = 0, joined = 0 } = members.of(card.id) ?? {};
    return [{ id: card.id, ally, joined, card }];
  });
}

function keepDoor({ members, play }: KeepDesk, acts: KeepActs, mines: Mines): KeepDoor {
  const pace = ({ id }: Account): boolean => allowed(`keeps ${id}`, CALLS);
  function lordOf(who: Account, op: Affair): KeepLord | KeepRefusal {
    const me = members.of(who.id);
    const card = play.towns.card(who.id);
    if (me && card && (card.realm || FOR_ALL.includes(op))) return { ...me, card };
    if (card && OWN_AFFAIRS.includes(op))
      return { ...who, card, ally: 0, role: 'member', joined: 0, points: 0, reads: 0 };
    return me ? 'realm' : 'noally';
  }
  return {
    async keepOp(who, args) {
      if (!who) return { err: 'auth' };
      if (!pace(who)) return { err: 'cd' };
      const act = asked(KEEP_FORMS, acts, args);
      if (!act) return { err: 'bad' };
      const me = lordOf(who, act.op);
      return typeof me === 'string' ? { err: me } : act.run(me);
    },
    setDigLimit(who, args) {
      if (!who) return { err: 'auth' };
      if (!pace(who)) return { err: 'cd' };
      const me = lordOf(who, 'limit');
      const err = typeof me === 'string' ? me : mines.setLimit(me, args);
      return err ? { err } : {};
    },
  };
}

export function openKeeps(db: Database, play: Play, needs: KeepNeeds): Keeps {
  const standing = openStanding(db, play, needs);
  const { war, change } = standing;
  const desk: KeepDesk = {
    ...needs,
    play,
    war,
    change,
    realm: shared(REALM_MS, () => realmLords(needs, play)),
    below: (account) => war().delves.flatMap((one) => (one.lord === account ? one.heroes.map(({ id }) => id) : [])),
  };
  const passage = openPassage(db, desk, standing.together);
  const mines = openMines(desk);
  const acts: KeepActs = {
    ...squadActs(desk),
    ...guardActs(desk),
    ...planActs(desk),
    ...wallActs(desk),
    ...pactActs(desk),
    ...lifeActs(desk),
    ...passage.acts,
  };
  const parts = { desk, standing, mines, passage, treasury: openTreasury(desk), planned: openPlanned(desk) };
  const state: KeepClock = { ...parts, cleaned: 0 };
  if (!war().to) setWindow(war(), Date.now());
  const clock = every(TICK_MS, 'The War of Dominion', () => tick(state));
  return {
    operations: { ...keepDoor(desk, acts, mines), ...keepLooks(standing, desk, mines) },
    heal(account) {
      if (!Object.keys(war().lords[account]?.sore ?? {}).length) return;
      change((siege) => {
        lordIn(siege.war, account).sore = {};
      });
    },
    holds: (ally) => war().keeps.some(({ owner }) => owner === ally),
    awaited: parts.planned.awaited,
    dug: mines.dug,
    close() {
      clearInterval(clock);
      return passage.delves.close();
    },
  };
}
