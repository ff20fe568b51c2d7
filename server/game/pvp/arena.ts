import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import type { FieldBattleInput } from '../../../src/core/types/battle';
import { fieldPower } from '../../../src/game/battles/resolve';
import { ARENA_TEAM, type PvpTactic } from '../../../src/game/online/pvp';
import type { ArenaFight, ArenaFoe, ArenaRecord } from '../../../src/net/records/pvp';
import type { DoneOr } from '../../../src/net/refusals';
import type { Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { complain } from '../faults';
import { faceOf } from '../towns';
import { inRealm, type PvpDesk } from './desk';
import { type ArenaDesk, idsOf, type Meeting, settle } from './duel';
import { type Fight, type Foe, openFights } from './fights';
import { findFoes } from './foes';
import type { League } from './league';
import { ticketsOf } from './lords';

/** Fights of one team against another, for rating and honour. */

const FOES_MS = HOUR_MS;
/** In a New Realm just founded the team soon outgrows the foes who were made to match it: others are sought after so long. */
const GROWS_MS = 10 * MINUTE_MS;
/** When nobody was found, as for a New Realm that has no heroes yet, it is tried again after so long. */
const AGAIN_MS = MINUTE_MS;

export interface Arena {
  readonly operations: Operations<'pvpArenaFight' | 'loadArenaFight'>;
  foes(account: number): ArenaFoe[];
  fights(account: number): ArenaFight[];
  /** Finds others to fight when the last ones are an hour old. */
  refresh(account: number): void;
}

interface ArenaRoom extends ArenaDesk {
  /** Lords whose fight is under way, and those for whom foes are being sought. */
  readonly fighting: Set<number>;
  readonly seeking: Set<number>;
}

async function seek(room: ArenaRoom, account: number): Promise<void> {
  const { play, lords, fights, seeking, changed } = room;
  if (seeking.has(account) || !inRealm(room, account)) return;
  seeking.add(account);
  try {
    const foes = await findFoes(room, account);
    if (!play.accounts.byId(account)) return;
    play.together(() => {
      fights.setFoes(account, foes);
      lords.change(account, { foesAt: Date.now() - (foes.length ? 0 : FOES_MS - AGAIN_MS) });
    });
    changed(account);
  } finally {
    seeking.delete(account);
  }
}
const seekSoon = (room: ArenaRoom, account: number): void =>
  void seek(room, account).catch((error) => complain(`Foes for ${account}`, error));

/** He may have left the game, or his New Realm have gone with its age. */
const isThere = (room: ArenaRoom, { id, ai }: Foe): boolean =>
  ai || (room.play.accounts.byId(id) !== undefined && inRealm(room, id));

// A fight

async function meet(room: ArenaRoom, meeting: Meeting): Promise<void> {
  const { play, push } = room;
  const { account, foe } = meeting;
  const go = await play.ask(account, 1, '_pvpGo', {});
  // The city has told its lord why.
  if (!go || typeof go === 'string') return push(account, { k: 'err', err: 'gold' });
  // The heroes are those whom the city sends; how strong they are only the stored city says.
  const team = await play.look(account, { about: 'fighters', ids: idsOf(go.f), at: null, most: ARENA_TEAM });
  if (!team?.f.length) return push(account, { k: 'err', err: 'bad' });
  if (!isThere(room, foe)) push(account, { k: 'err', err: 'foe' });
  else settle(room, meeting, team.f, go.tac);
  seekSoon(room, account);
}

/** Its lord hears later how it went. */
function begin(room: ArenaRoom, meeting: Meeting): void {
  const { fighting, push } = room;
  const { account } = meeting;
  fighting.add(account);
  meet(room, meeting)
    .catch((error) => {
      complain(`The arena of ${account}`, error);
      push(account, { k: 'err', err: 'bad' });
    })
    .finally(() => fighting.delete(account));
}

/** The fight that gives a lord the right to strike back. */
function insultOf({ fights }: ArenaDesk, account: number, foe: unknown, id: unknown): Fight | null {
  const fight = fights.get(id);
  return fight?.def === account && fight.att === foe && fight.right > Date.now() ? fight : null;
}

/** Against the team that has beaten him: he has read how strong it is. Answers why not, or nothing. */
function avenge(room: ArenaRoom, account: number, insult: Fight | null): DoneOr<'pvp'> {
  if (!insult || !inRealm(room, insult.att)) return 'revenge';
  const { id, att, attName: name, input } = insult;
  const { f, tac, tag, banner } = (JSON.parse(input) as FieldBattleInput).a;
  const { rating } = room.lords.get(att);
  const about = { id: att, ai: false, name, ...(tag && { tag }), banner: Number(banner), rating };
  begin(room, { account, foe: { ...about, power: fieldPower(f), n: f.length, f, tac: tac as PvpTactic }, rev: id });
  return '';
}

/** Against one of those whom he was shown. Answers why not, or nothing. */
function challenge(room: ArenaRoom, account: number, id: unknown): DoneOr<'pvp'> {
  const { lords, fights } = room;
  if (ticketsOf(lords.get(account), Date.now()) <= 0) return 'tickets';
  const foe = fights.foesOf(account).find((one) => one.id === id);
  if (!foe || !isThere(room, foe)) {
    seekSoon(room, account);
    return 'foe';
  }
  begin(room, { account, foe, rev: 0 });
  return '';
}

const pvpArenaFight =
  (room: ArenaRoom): Operation<'pvpArenaFight'> =>
  (who, { foe, rev }) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`pvp ${who.id}`, CALLS)) return { err: 'busy' };
    if (!room.play.present(who.id)) return { err: 'offline' };
    if (!inRealm(room, who.id)) return { err: 'realm' };
    if (room.fighting.has(who.id)) return { err: 'busy' };
    const err = rev ? avenge(room, who.id, insultOf(room, who.id, foe, rev)) : challenge(room, who.id, foe);
    return err ? { err } : {};
  };

const loadArenaFight =
  ({ fights }: ArenaDesk): Operation<'loadArenaFight'> =>
  (who, { id }) => {
    if (!who) return { err: 'auth' };
    const row = fights.get(id);
    // What happened between two lords is nobody else's business.
    if (!row || (row.att !== who.id && row.def !== who.id)) return { err: 'bad' };
    const { att, def, won, d, input } = row;
    const about = { att, def: def ?? 0, won: won === 1, d, ai: def === null };
    return { ...about, input: JSON.parse(input) as FieldBattleInput } satisfies ArenaRecord;
  };

export function openArena(pvp: PvpDesk, league: League): Arena {
  const fights = openFights(pvp.db);
  const room: ArenaRoom = { ...pvp, fights, fighting: new Set(), seeking: new Set() };
  const { play, lords } = pvp;
  return {
    operations: { pvpArenaFight: pvpArenaFight(room), loadArenaFight: loadArenaFight(room) },
    foes: (account) =>
      fights.foesOf(account).map(({ f: _f, tac: _tac, ...foe }) => ({
        ...foe,
        lg: league.leagueOf(foe.rating),
        face: faceOf(foe.ai ? null : play.towns.card(foe.id), foe.id),
      })),
    fights: (account) =>
      fights.of(account, Date.now()).map(({ input, right, won, rev, def, ...fight }) => {
        // Whoever has begun a New Age since has nobody left to fight with.
        const canRev = def === account && right > Date.now() && inRealm(room, fight.att);
        return {
          ...fight,
          def: def ?? 0,
          mine: fight.att === account,
          won: won === 1,
          rev: rev === 1,
          canRev,
          ...(canRev && { power: fieldPower((JSON.parse(input) as FieldBattleInput).a.f) }),
        };
      }),
    refresh(account) {
      const grows = fights.foesOf(account).some(({ ai, n }) => ai && n < ARENA_TEAM);
      if (Date.now() - lords.get(account).foesAt >= (grows ? GROWS_MS : FOES_MS)) seekSoon(room, account);
    },
  };
}
