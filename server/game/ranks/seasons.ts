import { DAY_OFFSET_MS } from '../../../src/core/calendar';
import { WEEK_MS } from '../../../src/core/spans';
import { SEASON_GEMS } from '../../../src/game/online/gems';
import { AWARDS_AT_ONCE, SEASON_CATS, SEASON_MEMBER_MS, type SeasonTier } from '../../../src/game/online/season';
import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Chat } from '../chat';
import { type Deed, type Deeds, openDeeds } from '../deeds';
import type { Gems } from '../gems/gems';
import type { Give } from '../owed';
import type { Play } from '../play';
import type { Ties } from '../social/ties';
import type { Neighbour } from '../towns';
import { openVisits, READ_UNTIL } from '../war/lords';
import { ALLY_PLACES, allyAwards, awardsOf, tiersOf } from './awards';
import type { Boards, Entry } from './boards';

/** What the cities have come to is counted season by season; the best are rewarded when it ends. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS awards (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    id TEXT NOT NULL,
    PRIMARY KEY (account, id)
  ) WITHOUT ROWID;
  /* Alliances as they stood when they were last counted. */
  CREATE TABLE IF NOT EXISTS season_allies (
    season INTEGER NOT NULL,
    ally INTEGER NOT NULL,
    name TEXT NOT NULL,
    tag TEXT NOT NULL,
    n INTEGER NOT NULL,
    score INTEGER NOT NULL,
    PRIMARY KEY (season, ally)
  ) WITHOUT ROWID;
`;
/** Cities are looked through no more often than this. */
export const COUNT_MS = 2000;

/** Seasons are the months of the game's calendar; the first is January 2026. */
const endOf = (season: number): number => Date.UTC(2026, season) - DAY_OFFSET_MS;

export function seasonAt(ms: number): { s: number; end: number } {
  const local = new Date(ms + DAY_OFFSET_MS);
  const s = (local.getUTCFullYear() - 2026) * 12 + local.getUTCMonth() + 1;
  return { s, end: endOf(s) };
}

interface AllyEntry {
  readonly id: number;
  readonly name: string;
  readonly tag: string;
  readonly n: number;
  readonly score: number;
}

export interface SeasonNeighbours {
  readonly boards: Boards;
  readonly ties: Ties;
  /** They are given once for each key. */
  readonly gems: Gems;
  readonly say: Chat['say'];
}

interface SeasonPrize {
  readonly season: number;
  readonly awards: readonly string[];
  /** He was the first in something. */
  readonly first: boolean;
}

interface SeasonDesk extends SeasonNeighbours, Pick<Seasons, 'alliesOf' | 'worth'> {
  readonly play: Play;
  readonly prize: Give<SeasonPrize>;
  readonly forgetAllies: (season: number) => boolean;
  readonly addAlly: (season: number, ally: number, name: string, tag: string, n: number, score: number) => boolean;
}

export interface Seasons {
  readonly deeds: Deeds;
  /** The alliances of a season, the strongest first. */
  alliesOf(season: number): AllyEntry[];
  /** What the places of a season's table are worth, by account, and how many of its lords still played at its end, or play now. */
  worth(season: number, table: readonly Entry[]): { tiers: ReadonlyMap<number, SeasonTier>; lords: number };
  /** All that a lord has won in seasons. */
  awards(account: number): string[];
  /** Looks through the cities, unless that was done a moment ago, and ends a season that is over. */
  count(): void;
}

/**
 * For each lord the alliance for which he counts in a season, and with which he wins. He must have been there for some days, so that
 * none borrows him for the last evening; and it is only one, however often he was thrown out and taken in.
 */
function homesOf({ play, ties }: SeasonDesk, season: number): ReadonlyMap<number, number> {
  const since = Math.min(Date.now(), endOf(season)) - SEASON_MEMBER_MS;
  const homes = new Map<number, number>();
  for (const ally of new Set(play.towns.cards().map(({ id }) => ties.ally(id)))) {
    if (!ally) continue;
    for (const [id, joined] of ties.sharers(ally, SEASON_MEMBER_MS)) {
      if (joined <= since && (!homes.has(id) || ties.ally(id) === ally)) homes.set(id, ally);
    }
  }
  return homes;
}

function countAllies(desk: SeasonDesk, season: number): void {
  const { play, ties, forgetAllies, addAlly } = desk;
  const sums = new Map<number, { n: number; score: number }>();
  for (const [id, ally] of homesOf(desk, season)) {
    const power = play.towns.card(id)?.power ?? Number.NaN;
    if (!Number.isFinite(power)) continue;
    const { n, score } = sums.get(ally) ?? { n: 0, score: 0 };
    sums.set(ally, { n: n + 1, score: score + Math.round(power) });
  }
  // One that has broken up has no place any more.
  forgetAllies(season);
  for (const [ally, { n, score }] of sums) {
    const { name, tag } = ties.called(ally);
    addAlly(season, ally, name, tag, n, score);
  }
}

/** What everybody has won in a season, and who was first in something. */
function winnersOf(desk: SeasonDesk, season: number) {
  const { boards, alliesOf, worth } = desk;
  const won = new Map<number, Set<string>>();
  const win = (account: number, ids: readonly string[]): void => {
    won.set(account, new Set([...(won.get(account) ?? []), ...ids]));
  };
  const firsts = new Set<number>();
  for (const cat of SEASON_CATS) {
    const { tiers, lords } = worth(season, boards.table(cat, season));
    for (const [account, tier] of tiers) {
      win(account, awardsOf(season, cat, tier, lords));
      if (tier === '1') firsts.add(account);
    }
  }
  // Whoever was there in that season was counted in it.
  const all = boards.table('power', season);
  const there = new Set(all.map(({ id }) => id));
  const { lords } = worth(season, all);
  const places = alliesOf(season).map(({ id }) => id);
  for (const [id, ally] of homesOf(desk, season)) {
    const place = places.indexOf(ally) + 1;
    if (place > 0 && place <= ALLY_PLACES && there.has(id)) win(id, allyAwards(season, place, lords));
  }
  return { won, firsts };
}

/** Whoever has only looked in makes nobody's prize larger, and whoever came for the last evening wins none. */
function openWorth(db: Database): Seasons['worth'] {
  const { all, numbers } = statements(db);
  const visits = all<{ id: number; last: number }>(`SELECT account AS id, ${READ_UNTIL} AS last FROM war_lords`);
  const begun = numbers('SELECT id FROM accounts WHERE made > ?');
  return (season, table) => {
    const end = Math.min(Date.now(), endOf(season));
    const last = new Map(visits(end).map((visit) => [visit.id, visit.last]));
    const seen = table.map(({ id }) => Math.min(end, last.get(id) ?? 0));
    // Counted back from the last visit of any of them: perhaps no server ran when the season ended.
    const latest = seen.reduce((one, other) => Math.max(one, other), 0);
    const late = new Set(begun(endOf(season) - SEASON_MEMBER_MS));
    return {
      tiers: tiersOf(table.filter(({ id }) => !late.has(id))),
      lords: seen.filter((at) => at > latest - WEEK_MS).length,
    };
  };
}

/** Each lord's titles, and gems for the best. */
function openPrizes(db: Database, play: Play, gems: Gems): SeasonDesk['prize'] {
  const addAward = statements(db).change('INSERT OR IGNORE INTO awards (account, id) VALUES (?, ?)');
  return play.owed('season', (account, { season, awards, first }) => {
    for (const id of awards) addAward(account, id);
    const won = first ? SEASON_GEMS[1] : SEASON_GEMS.any;
    // A city takes so many at a time.
    for (let i = 0; i < awards.length; i += AWARDS_AT_ONCE) {
      const some = awards.slice(i, i + AWARDS_AT_ONCE);
      play.order(account, 0, '_season', { season, awards: some, gems: i === 0 ? won : 0 });
    }
    gems.earn(account, 'season', won, `season:${season}`);
  });
}

function endSeasons(desk: SeasonDesk, now: number): void {
  const { boards, say, prize } = desk;
  for (const season of new Set(SEASON_CATS.flatMap((cat) => boards.close(cat, now)))) {
    const { won, firsts } = winnersOf(desk, season);
    for (const [account, ids] of won) prize(account, { season, awards: [...ids], first: firsts.has(account) });
    say(0, 'season.sys.world.end', { n: season });
    if (season === now - 1) say(0, 'season.sys.world.new', { n: now });
  }
}

export function openSeasons(db: Database, play: Play, neighbours: SeasonNeighbours): Seasons {
  db.exec(SCHEMA);
  const { boards } = neighbours;
  const { seenSince } = openVisits(db);
  const { change, all } = statements(db);
  const alliesOf = all<AllyEntry>(
    'SELECT ally AS id, name, tag, n, score FROM season_allies WHERE season = ? ORDER BY score DESC, ally',
  );
  const desk: SeasonDesk = {
    ...neighbours,
    play,
    alliesOf,
    worth: openWorth(db),
    prize: openPrizes(db, play, neighbours.gems),
    forgetAllies: change('DELETE FROM season_allies WHERE season = ?'),
    addAlly: change('INSERT INTO season_allies (season, ally, name, tag, n, score) VALUES (?, ?, ?, ?, ?, ?)'),
  };
  const awards = all<{ id: string }>('SELECT id FROM awards WHERE account = ?');
  const deeds = openDeeds(db);
  const score = play.owed<Omit<Deed, 'account'>>('deed', (account, { time, board, points }) => {
    boards.add(board, seasonAt(time).s, account, points);
  });
  play.towns.onAge.push(({ id, fame }, now) => {
    const { s } = seasonAt(Date.now());
    boards.gained('fame', s, id, fame);
    boards.restart('fame', s, id, fame, now.fame);
  });
  let counted = 0;
  /** A city that is saved has a new card: the others stand in the season's tables already. */
  let known = { season: 0, cards: new WeakSet<Neighbour>() };

  /** Who hasn't come in a season has no place in it. */
  function newCards(s: number): Neighbour[] {
    if (known.season !== s) known = { season: s, cards: new WeakSet() };
    const here = new Set(seenSince(endOf(s - 1)));
    return play.towns
      .cards()
      .filter((card) => !known.cards.has(card) && here.has(card.id))
      .filter(({ power, fame, arena }) => [power, fame, arena].every(Number.isFinite));
  }

  return {
    deeds,
    alliesOf,
    worth: desk.worth,
    awards: (account) => awards(account).map(({ id }) => id),
    count() {
      const now = Date.now();
      if (Math.abs(now - counted) < COUNT_MS) return;
      counted = now;
      const { s } = seasonAt(now);
      const cards = newCards(s);
      play.together(() => {
        for (const { account, ...deed } of deeds.fresh()) score(account, deed);
        endSeasons(desk, s);
        for (const { id, power, fame, arena } of cards) {
          boards.latest('power', s, id, power);
          boards.gained('fame', s, id, fame);
          boards.highest('arena', s, id, arena);
        }
        countAllies(desk, s);
      });
      for (const card of cards) known.cards.add(card);
    },
  };
}
