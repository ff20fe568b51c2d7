import type { GameSession } from './session';
import type { ServerMessage } from './wire';

/** Keeps what the server tells about the online modes and passes it on to their windows. */
export function hearNews(session: GameSession, message: ServerMessage): void {
  switch (message.t) {
    case 'war':
      session.war = message.w;
      session.onWar(message.w);
      break;
    case 'ally':
      session.ally = message.a;
      session.onAlly(message.a);
      break;
    case 'pvp':
      session.pvp = message.p;
      session.onPvp(message.p, message.ev);
      break;
    case 'season':
      session.season = message.i;
      session.onSeason(message.i);
      break;
    case 'rank':
      session.onRank(message.r);
      break;
    case 'neigh':
      session.neigh = message.r;
      session.onNeigh(message.r);
      break;
    case 'raceMe':
      session.raceMe = message.m;
      session.onRaceMe(message.m);
      break;
    case 'race':
      session.onRace(message.r);
      break;
    case 'friends':
      session.friendReq = message.req;
      session.onFriends(message.req);
      break;
    case 'gems':
      session.gems = message.g;
      session.onGems(message.g);
      break;
    case 'tok':
      session.tok = message.k;
      session.onTok(message.k);
      break;
    case 'chat':
      session.onChat(message.m);
      break;
    case 'chatErr':
      session.onChatErr(message.err, message.until);
      break;
  }
}
