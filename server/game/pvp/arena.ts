import { HOUR_MS } from '../../../src/core/spans';
import type { FieldBattleInput } from '../../../src/core/types/battle';
import { ARENA_TEAM } from '../../../src/game/online/pvp';
import type { ArenaFight, ArenaFoe, ArenaRecord } from '../../../src/net/records/pvp';
import type { Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { complain } from '../faults';
import { faceOf } from '../towns';
import { inRealm, type PvpDesk } from './desk';
import { type ArenaDesk, idsOf, type Meeting, settle } from './duel';
import { type Fight, openFights } from './fights';
import { findFoes, realFoe } from './foes';
import type { League } from './league';
import { ticketsOf } from './lords';

/** Fights of one team against another, for rating and honour. */

const FOES_MS = HOUR_MS;

interface Arena {
  readonly operations: Operations<'pvpArenaFight' | 'loadArenaFight'>;
  foes(account: number): ArenaFoe[];
  fights(account: number): ArenaFight[];
  /** Finds others to fight when the last ones are an hour old. */
  refresh(account: number): void;
  close(): void;
}

/** The fight that gives a lord the right to strike back. */
function insultOf({ fights }: ArenaDesk, account: number, foe: unknown, id: unknown): Fight | null {
  const fight = fights.get(id);
  return fight?.def === account && fight.att === foe && fight.right > Date.now() ? fight : null;
}

export function openArena(pvp: PvpDesk, league: League): Arena {
  const { play, lords, push, changed } = pvp;
  const fights = openFights(pvp.db);
  const desk: ArenaDesk = { ...pvp, fights };
  let closed = false;
  /** Lords whose fight is under way, and those for whom foes are being sought. */
  const fighting = new Set<number>();
  const seeking = new Set<number>();

  async function seek(account: number): Promise<void> {
    if (seeking.has(account) || !inRealm(desk, account)) return;
    seeking.add(account);
    try {
      const foes = await findFoes(desk, account);
      if (!play.accounts.byId(account)) return;
      play.together(() => {
        fights.setFoes(account, foes);
        lords.change(account, { foesAt: Date.now() });
      });
      changed(account);
    } finally {
      seeking.delete(account);
    }
  }
  const seekSoon = (account: number): void =>
    void seek(account).catch((error) => {
      if (!closed) complain(`Foes for ${account}`, error);
    });

  async function meet(meeting: Meeting): Promise<void> {
    const { account } = meeting;
    const go = await play.ask(account, 1, '_pvpGo', {});
    // The city has told its lord why.
    if (!go || typeof go === 'string') return push(account, { k: 'err', err: 'gold' });
    // The heroes are those whom the city sends; how strong they are only the stored city says.
    const team = await play.look(account, { about: 'fighters', ids: idsOf(go.f), at: null, most: ARENA_TEAM });
    if (!team?.f.length) return push(account, { k: 'err', err: 'bad' });
    settle(desk, meeting, team.f, go.tac);
    seekSoon(account);
  }

  function begin(meeting: Meeting): void {
    const { account } = meeting;
    fighting.add(account);
    meet(meeting)
      .catch((error) => {
        complain(`The arena of ${account}`, error);
        push(account, { k: 'err', err: 'bad' });
      })
      .finally(() => fighting.delete(account));
  }

  const pvpArenaFight: Operation<'pvpArenaFight'> = async (who, { foe: id, rev }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`pvp ${who.id}`, CALLS)) return { err: 'busy' };
    if (!play.present(who.id)) return { err: 'offline' };
    if (!inRealm(desk, who.id)) return { err: 'realm' };
    if (fighting.has(who.id)) return { err: 'busy' };
    const lord = lords.get(who.id);
    if (rev) {
      const insult = insultOf(desk, who.id, id, rev);
      if (!insult) return { err: 'revenge' };
      fighting.add(who.id);
      const foe = await realFoe(desk, insult.att).catch(() => null);
      fighting.delete(who.id);
      if (!foe) return { err: 'foe' };
      begin({ account: who.id, foe, rev: insult.id });
      return {};
    }
    if (ticketsOf(lord, Date.now()) <= 0) return { err: 'tickets' };
    const foe = fights.foesOf(who.id).find((one) => one.id === id);
    if (!foe || (!foe.ai && !play.accounts.byId(foe.id))) {
      seekSoon(who.id);
      return { err: 'foe' };
    }
    begin({ account: who.id, foe, rev: 0 });
    return {};
  };

  const loadArenaFight: Operation<'loadArenaFight'> = (who, { id }) => {
    if (!who) return { err: 'auth' };
    const row = fights.get(id);
    // What happened between two lords is nobody else's business.
    if (!row || (row.att !== who.id && row.def !== who.id)) return { err: 'bad' };
    const { att, def, won, d, input } = row;
    const about = { att, def: def ?? 0, won: won === 1, d, ai: def === null };
    return { ...about, input: JSON.parse(input) as FieldBattleInput } satisfies ArenaRecord;
  };

  return {
    operations: { pvpArenaFight, loadArenaFight },
    foes: (account) =>
      fights.foesOf(account).map(({ f: _f, tac: _tac, ...foe }) => ({
        ...foe,
        lg: league.leagueOf(foe.rating),
        face: faceOf(foe.ai ? null : play.towns.card(foe.id), foe.id),
      })),
    fights: (account) =>
      fights.of(account).map(({ input: _input, right, won, rev, def, ...fight }) => ({
        ...fight,
        ...{ def: def ?? 0, mine: fight.att === account, won: won === 1, rev: rev === 1 },
        canRev: def === account && right > Date.now(),
      })),
    refresh(account) {
      if (Date.now() - lords.get(account).foesAt >= FOES_MS) seekSoon(account);
    },
    close() {
      closed = true;
    },
  };
}
