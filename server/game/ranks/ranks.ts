import { DAY_OFFSET_MS } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { SEASON_GEMS } from '../../../src/game/online/gems';
import {
  AWARDS_AT_ONCE,
  SEASON_ALLY_BANNERS,
  SEASON_CATS,
  type SeasonCat,
  type SeasonTier,
} from '../../../src/game/online/season';
import type { NeighTable } from '../../../src/net/records/ranks';
import type { Database } from '../../database';
import type { Operation, Operations } from '../../http';
import { allowed } from '../attempts';
import type { Chat } from '../chat';
import { openDeeds } from '../deeds';
import type { Gems } from '../gems/gems';
import { type Link, type Message, send } from '../links';
import type { Play } from '../play';
import type { Ties } from '../social/ties';
import { faceOf } from '../towns';
import type { World } from '../world';
import { type Boards, type Entry, regionOf, standing } from './boards';
import type { Race } from './race';

/** The lords of this server in order of what their cities have come to, season by season. */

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
const COUNT_MS = 2000;
const QUESTIONS = { most: 60, within: 30_000 } as const;
/** Cities around the own one that make its neighbourhood. */
const NEIGHBOURS = 20;
const WONDER_TOP = 10;

/** Seasons are the months of the game's calendar; the first is January 2026. */
function seasonAt(ms: number): { s: number; end: number } {
  const local = new Date(ms + DAY_OFFSET_MS);
  const [year, month] = [local.getUTCFullYear(), local.getUTCMonth()];
  return { s: (year - 2026) * 12 + month + 1, end: Date.UTC(year, month + 1) - DAY_OFFSET_MS };
}

// Awards

function tierOf(place: number, regionPlace: number): SeasonTier | null {
  if (place === 1) return '1';
  if (place <= 3) return 'top3';
  if (place <= 10) return 'top10';
  if (regionPlace <= 3) return 'reg';
  return place <= 100 ? 'top100' : null;
}

function awardsOf(season: number, cat: SeasonCat, tier: SeasonTier): string[] {
  const box = `box:s${season}_${cat}_${tier}`;
  if (tier === 'top100') return [box];
  const looks = [`title:season${season}_${cat}_${tier}`, `cos:frame_s${season}`, box];
  return tier === 'reg' ? looks : [...looks, `cos:banner_s${season}`];
}

/** The first alliances; whoever has just joined one has no part in it. */
const ALLY_PLACES = 10;
const MEMBER_MS = 3 * DAY_MS;

function allyAwards(season: number, place: number): string[] {
  const tier = tierOf(place, Number.POSITIVE_INFINITY) ?? 'top10';
  const ids = [`title:season${season}_ally_${tier}`, `box:s${season}_ally_${tier}`];
  return place <= SEASON_ALLY_BANNERS ? [...ids, `cos:banner_s${season}`] : ids;
}

/** What the places of a table are worth, by account. */
function tiersOf(table: readonly Entry[]): Map<number, SeasonTier> {
  const places = new Map<number, number>();
  const tiers = new Map<number, SeasonTier>();
  for (const [i, { id, reg }] of table.entries()) {
    places.set(reg, (places.get(reg) ?? 0) + 1);
    const regionPlace = reg < 0 ? Number.POSITIVE_INFINITY : (places.get(reg) ?? 0);
    const tier = tierOf(i + 1, regionPlace);
    if (tier) tiers.set(id, tier);
  }
  return tiers;
}

interface AllyEntry {
  readonly id: number;
  readonly name: string;
  readonly tag: string;
  readonly n: number;
  readonly score: number;
}

interface Ranks extends Operations<'wonderRank'> {
  /** Tells a lord of the season, if he doesn't know already. */
  tell(link: Link): void;
  rank(link: Link, message: Message): void;
  neigh(link: Link): void;
  /** Looks through the cities, and ends a season that is over. */
  count(): void;
}

/** `gems` are given once for each key. */
export function openRanks(
  db: Database,
  play: Play,
  {
    world,
    boards,
    ties,
    gems,
    race,
    say,
  }: {
    readonly world: World;
    readonly boards: Boards;
    readonly ties: Ties;
    readonly gems: Gems;
    readonly race: Race;
    readonly say: Chat['say'];
  },
): Ranks {
  db.exec(SCHEMA);
  const addAward = db.prepare('INSERT OR IGNORE INTO awards (account, id) VALUES (?, ?)');
  const awards = db.prepare('SELECT id FROM awards WHERE account = ?');
  const putAlly = db.prepare(
    'INSERT OR REPLACE INTO season_allies (season, ally, name, tag, n, score) VALUES (?, ?, ?, ?, ?, ?)',
  );
  const allyTable = db.prepare(
    'SELECT ally AS id, name, tag, n, score FROM season_allies WHERE season = ? ORDER BY score DESC, ally',
  );
  const alliesOf = (season: number): AllyEntry[] => allyTable.all(season) as AllyEntry[];
  const deeds = openDeeds(db);
  const faceFor = (id: number): string => faceOf(play.towns.card(id), id);
  const told = new WeakMap<Link, string>();
  let counted = 0;

  function tell(link: Link): void {
    const i = {
      ...seasonAt(Date.now()),
      reg: regionOf(world.site(link.account.id)),
      ally: ties.ally(link.account.id) !== 0,
      awards: (awards.all(link.account.id) as { id: string }[]).map(({ id }) => id),
    };
    const line = JSON.stringify(i);
    if (told.get(link) === line) return;
    told.set(link, line);
    send(link, { t: 'season', i });
  }

  function countAllies(season: number): void {
    const sums = new Map<number, { n: number; score: number }>();
    for (const { id, power } of play.towns.cards()) {
      const ally = ties.ally(id);
      if (!ally || !Number.isFinite(power)) continue;
      const { n, score } = sums.get(ally) ?? { n: 0, score: 0 };
      sums.set(ally, { n: n + 1, score: score + Math.round(power) });
    }
    for (const [ally, { n, score }] of sums) {
      const { name, tag } = ties.called(ally);
      putAlly.run(season, ally, name, tag, n, score);
    }
  }

  function endSeasons(now: number): void {
    for (const season of new Set(SEASON_CATS.flatMap((cat) => boards.close(cat, now)))) {
      const won = new Map<number, Set<string>>();
      const firsts = new Set<number>();
      for (const cat of SEASON_CATS) {
        const table = boards.table(cat, season);
        for (const [account, tier] of tiersOf(table)) {
          won.set(account, new Set([...(won.get(account) ?? []), ...awardsOf(season, cat, tier)]));
        }
        if (table[0]) firsts.add(table[0].id);
      }
      const since = Date.now() - MEMBER_MS;
      for (const [i, { id: ally }] of alliesOf(season).slice(0, ALLY_PLACES).entries()) {
        for (const { id, since: joined } of ties.members(ally)) {
          if (joined <= since) won.set(id, new Set([...(won.get(id) ?? []), ...allyAwards(season, i + 1)]));
        }
      }
      for (const [account, ids] of won) {
        for (const id of ids) addAward.run(account, id);
        // A city takes so many at a time.
        for (let i = 0; i < ids.size; i += AWARDS_AT_ONCE)
          play.order(account, 0, '_season', { season, awards: [...ids].slice(i, i + AWARDS_AT_ONCE) });
        gems.earn(account, 'season', firsts.has(account) ? SEASON_GEMS[1] : SEASON_GEMS.any, `season:${season}`);
      }
      say(0, 'season.sys.world.end', { n: season });
      if (season === now - 1) say(0, 'season.sys.world.new', { n: now });
    }
  }

  function count(): void {
    const now = Date.now();
    if (Math.abs(now - counted) < COUNT_MS) return;
    counted = now;
    const { s } = seasonAt(now);
    db.transaction(() => {
      for (const { account, time, board, points } of deeds.fresh()) {
        boards.add(board, seasonAt(time).s, account, points);
        if (board === 'boss') race.score(account, 'wboss');
      }
      endSeasons(s);
      for (const { id, power, fame, arena } of play.towns.cards()) {
        if (![power, fame, arena].every(Number.isFinite)) continue;
        boards.latest('power', s, id, power);
        boards.gained('fame', s, id, fame);
        boards.highest('arena', s, id, arena);
      }
      countAllies(s);
    })();
    for (const link of play.lords()) tell(link);
  }

  function rank(link: Link, { cat, reg, s }: Message): void {
    const known = SEASON_CATS.find((category) => category === cat);
    if (!known || !Number.isInteger(reg) || !allowed(`ranks ${link.account.id}`, QUESTIONS)) return;
    count();
    const season = seasonAt(Date.now()).s;
    const asked = Number.isSafeInteger(s) ? (s as number) : season;
    const fin = asked < season;
    if (known === 'ally') {
      const table = standing(alliesOf(asked), ties.ally(link.account.id));
      const top = table.top.map((entry, i) => ({
        ...entry,
        face: faceFor(ties.leader(entry.id)),
        ...(i < ALLY_PLACES && { pays: tierOf(i + 1, Number.POSITIVE_INFINITY) ?? undefined }),
      }));
      send(link, { t: 'rank', r: { s: asked, cat: known, reg: Number(reg), ...table, top, fin } });
      return;
    }
    const all = boards.table(known, asked);
    const tiers = tiersOf(all);
    const table = standing(reg === -1 ? all : all.filter((entry) => entry.reg === reg), link.account.id);
    const top = table.top.map((entry) => {
      const ally = ties.ally(entry.id);
      const { name, tag } = ties.called(ally);
      return { ...entry, ...(ally && { tag, ally: name }), face: faceFor(entry.id), pays: tiers.get(entry.id) };
    });
    send(link, { t: 'rank', r: { s: asked, cat: known, reg: Number(reg), ...table, top, fin } });
  }

  /** The nearest cities on the map and the own one; nothing without a place there. */
  function neighbourhood(me: number): NeighTable['rows'] {
    const home = world.site(me);
    if (!home) return [];
    const fame = new Map(boards.table('fame', seasonAt(Date.now()).s).map(({ id, score }) => [id, score]));
    const raids = deeds.ofWeek();
    return world
      .sites()
      .map(({ id, x, y }) => ({ id, d: id === me ? -1 : Math.hypot(x - home.x, y - home.y) }))
      .sort((a, b) => a.d - b.d)
      .slice(0, NEIGHBOURS + 1)
      .flatMap(({ id, d }) => {
        const city = play.towns.card(id);
        if (!city) return [];
        const { name, power } = city;
        const { raid, def } = raids.get(id) ?? { raid: 0, def: 0 };
        const tag = ties.tag(id);
        const about = { id, name, ...(tag && { tag }), d: Math.max(0, Math.round(d)), face: faceFor(id) };
        return [{ ...about, power, fame: fame.get(id) ?? 0, raid, def }];
      });
  }

  function neigh(link: Link): void {
    const me = link.account.id;
    if (!allowed(`ranks ${me}`, QUESTIONS)) return;
    count();
    const rows = neighbourhood(me);
    send(link, { t: 'neigh', r: { me: rows.length ? me : 0, rows } });
  }

  const wonderRank: Operation<'wonderRank'> = (who) => {
    if (!who) return { err: 'auth' };
    const table = play.towns
      .cards()
      .flatMap(({ id, name, wonders }) => (wonders > 0 ? [{ id, name, score: wonders }] : []))
      .sort((a, b) => b.score - a.score || a.id - b.id);
    const { top, ...rest } = standing(table, who.id, WONDER_TOP);
    return { top: top.map((entry) => ({ ...entry, face: faceFor(entry.id) })), ...rest };
  };

  return { tell, rank, neigh, count, wonderRank };
}
