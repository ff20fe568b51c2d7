import { promisify } from 'node:util';
import { gunzip } from 'node:zlib';
import { HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import { type Database, markStore } from '../database';
import { type Operation, type Operations, openOperations, ROUTES, sendJson } from '../http';
import { openAlliances } from './ally/ally';
import { openMembers } from './ally/members';
import { tiesOf } from './ally/ties';
import { allowed } from './attempts';
import { openChat } from './chat';
import { openCourt } from './court/court';
import { openDues } from './dues';
import { attempt, every, note } from './faults';
import { openFeedback } from './feedback';
import { openGems } from './gems/gems';
import { openGifts } from './gifts';
import { openKeeps } from './keep/keeps';
import { openMurals } from './murals';
import { markNewborns } from './newborns';
import { openNews } from './news';
import { openNumbered } from './numbered';
import { openOwnData } from './owndata';
import { type Obey, openOwner } from './owner';
import { type Listener, openPlay, type Play } from './play';
import { openPvp } from './pvp/pvp';
import { openBoards } from './ranks/boards';
import { openCubeRank } from './ranks/cube';
import { openMoonBoard } from './ranks/moon';
import { openRace } from './ranks/race';
import { RACE_KEPT } from './ranks/racetables';
import { openRanks } from './ranks/ranks';
import { shared } from './shared';
import { openSocial } from './social/social';
import { sweepAll } from './sweeps';
import { openTokens } from './token/tokens';
import { tellWanted } from './wanted';
import { openWar } from './war/war';
import { openWorld } from './world';

/** Features that can be switched off for everybody: the New Age, the Vale of Titans. */
const FLAGS = { age: true, ax: true } as const;
/** How often the rankings look whether a season or a moon is over, and the borders whether a castle has grown. */
const RANKS_MS = 30_000;
const unpack = promisify<Uint8Array, Buffer>(gunzip);
/** Whoever watches over the server asks now and then, and others may ask as often as they like. */
const HEALTH_MS = 5000;
/** A whole city is much to write down. */
const OWN_DATA = { most: 5, within: MINUTE_MS } as const;
const ERROR_REPORTS = { most: 30, within: MINUTE_MS } as const;
/** Letters of one in the log. */
const REPORT_MAX = 2000;

/** Small services of the page that keep nothing. */
function openServices(
  db: Database,
  play: Play,
): Operations<'myData' | 'usageEvents' | 'forgetDevice' | 'pushToken' | 'errorReport'> {
  ROUTES.set('/api/flags', (_req, res) => sendJson(res, FLAGS));
  // It writes: a store on a full disk can still be read, and keeps nothing.
  const health = shared(HEALTH_MS, () => {
    markStore(db);
    return { ok: true };
  });
  ROUTES.set('/health', (_req, res) => sendJson(res, health()));

  const ownData = openOwnData(db);
  const myData: Operation<'myData'> = async (who) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`own data ${who.id}`, OWN_DATA)) return { err: 'limit' };
    const rest = Buffer.from(JSON.stringify(ownData(who)));
    const row = play.towns.stored(who.id);
    // The city is long, and JSON already.
    const city = row ? await unpack(row.state) : Buffer.from('null');
    return Buffer.concat([Buffer.from('{"city":'), city, Buffer.from(','), rest.subarray(1)]);
  };

  // This server counts nobody's steps and sends no notices, so there is nothing to keep or to forget.
  const usageEvents: Operation<'usageEvents'> = () => ({});
  const forgetDevice: Operation<'forgetDevice'> = () => ({});
  const pushToken: Operation<'pushToken'> = (_who, { off }) => (off === true ? {} : { err: 'off' });

  const errorReport: Operation<'errorReport'> = (who, { k, m, s, f }) => {
    const report = JSON.stringify([k, m, s, f].map((part) => String(part ?? '').slice(0, REPORT_MAX)));
    const page = who ? `${who.name}'s page` : 'A page';
    if (allowed('error reports', ERROR_REPORTS)) note(`${page} failed: ${report.slice(0, REPORT_MAX)}`);
    return {};
  };
  return { myData, usageEvents, forgetDevice, pushToken, errorReport };
}

/** Each area of the game with those that it needs. Some need each other: what they ask later goes through a function. */
function openAreas(db: Database, play: Play) {
  const members = openMembers(db);
  const chat = openChat(db, play, members, (account) => alliances.told(account));
  const ties = tiesOf(members, chat.peace);
  openCubeRank(play);
  const world = openWorld(db, play);
  const gifts = openGifts(db, play);
  const boards = openBoards(db, RACE_KEPT);
  const race = openRace(db, play, { world, boards, gifts, ties, say: chat.say });
  const dues = openDues(db, play);
  const war = openWar(db, play, world, {
    gifts,
    race,
    dues,
    banner: (account) => pvp.banner(account),
    allied: {
      of: ties.ally,
      tag: ties.tag,
      members: (ally) => ties.members(ally).map(({ id }) => id),
      perks: (account) => alliances.perks(account),
      bosses: () => alliances.bosses,
      say: chat.say,
      changed: (ally) => alliances.changed(ally),
      earn: (...coins) => alliances.earn(...coins),
    },
  });
  markNewborns(db, world);
  const gems = openGems(db, play, war);
  const social = openSocial(db, play, { world, war, gifts, ties });
  chat.peace.onBlock.push(social.part);
  social.onCaravan.push((account) => race.score(account, 'caravan'));
  const ranks = openRanks(db, play, { world, boards, ties, gems, say: chat.say });
  const alliances = openAlliances({
    db,
    play,
    world,
    war,
    gifts,
    gems,
    race,
    members,
    chat,
    dues,
    banner: (account) => pvp.banner(account),
    holds: (ally) => keeps.holds(ally),
  });
  const court = openCourt(db, play, { war, gifts, dues, gems, ties, say: chat.say });
  const pvp = openPvp(db, play, {
    gems,
    gifts,
    members,
    world,
    race,
    feuds: alliances.feuds,
    say: chat.say,
    marches: war.onRoad,
    flown: (ally) => alliances.changed(ally),
  });
  const tokens = openTokens(db, play, { world, war, boards, members, chat });
  const keeps = openKeeps(db, play, {
    members,
    chat,
    gifts,
    gems,
    dues,
    coins: alliances.coins,
    chest: alliances.chest,
    race,
    feuds: alliances.feuds,
    honour: pvp.honour,
    push: pvp.push,
    banner: pvp.banner,
    tokens: tokens.ledger,
  });
  pvp.onSalve.push(war.heal, keeps.heal);
  tokens.dug.push(keeps.dug);
  tellWanted(play, (account) => war.nextNight(ties.ally(account)), pvp.awaited, keeps.awaited);
  dues.resume();
  const moon = openMoonBoard(play, { boards, gems, ties, say: chat.say });
  openNews(play, boards, chat.say);
  const murals = openMurals(db, { play, ties, areFriends: social.areFriends });
  return { chat, world, race, war, gems, social, ranks, alliances, court, pvp, tokens, keeps, moon, murals };
}

type Areas = ReturnType<typeof openAreas>;

/** Whatever a page can call. */
function openCalls(db: Database, play: Play, areas: Areas): void {
  const { chat, world, war, gems, social, ranks, alliances, court, pvp, tokens, keeps, moon, murals } = areas;
  openOperations({
    ...play.accounts.operations,
    ...openNumbered(db, play),
    ...openServices(db, play),
    ...openFeedback(db),
    ...murals,
    ...world.operations,
    ...war.operations,
    ...gems.operations,
    ...social.operations,
    ...pvp.operations,
    ...tokens.operations,
    ...alliances.operations,
    ...chat.operations,
    ...court.operations,
    ...keeps.operations,
    moonBoard: moon.moonBoard,
    wonderRank: ranks.wonderRank,
  });
}

export interface Game extends Play {
  readonly obey: Obey;
}

/**
 * Fills the tables and doors of `../http`. Closing it stores what is still in memory. `awayMs`: how long a lord whose
 * connection has ended is waited for before his city answers by itself.
 */
export async function startGame(db: Database, awayMs?: number): Promise<Game> {
  const listeners = new Map<string, Listener>();
  const play = openPlay(db, listeners, awayMs);
  const areas = openAreas(db, play);
  const { chat, world, race, war, gems, social, ranks, alliances, court, pvp, tokens, keeps, moon } = areas;
  openCalls(db, play, areas);
  listeners.set('chat', chat.hear);
  listeners.set('rank', ranks.rank);
  listeners.set('race', race.hear);
  listeners.set('neigh', ranks.neigh);
  // Whoever comes right after the start reads of a season that has ended meanwhile where he reads of his night.
  attempt('The seasons', ranks.count);
  for (const hear of play.onWaking) attempt('What has happened meanwhile', hear);
  const counting = every(RANKS_MS, 'The rankings', () => {
    attempt('The seasons', ranks.count);
    attempt('The moon', moon.count);
    attempt('The borders', world.settleLand);
  });
  const sweeping = every(HOUR_MS, 'What is old', () => sweepAll(db));
  return {
    ...play,
    obey: openOwner(db, play.accounts, chat.peace),
    close: async () => {
      clearInterval(counting);
      clearInterval(sweeping);
      await keeps.close();
      for (const area of [war, gems, social, race, alliances]) area.close();
      await court.close();
      pvp.close();
      tokens.close();
      return play.close();
    },
  };
}
