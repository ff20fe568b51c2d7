import { chestTier, SEASON_CATS, type SeasonCat, type SeasonTier } from '../../../src/game/online/season';
import { NEIGHBOURS } from '../../../src/game/online/war';
import type { NeighTable, SeasonInfo } from '../../../src/net/records/ranks';
import type { Database } from '../../database';
import type { Operations } from '../../http';
import { allowed } from '../attempts';
import { type Link, type Message, send } from '../links';
import type { Play } from '../play';
import { shared } from '../shared';
import { faceOf } from '../towns';
import type { World } from '../world';
import { ALLY_PLACES, tierOf } from './awards';
import { type Boards, regionOf, standing } from './boards';
import { COUNT_MS, openSeasons, type SeasonNeighbours, type Seasons, seasonAt } from './seasons';

/** The lords of this server in order of what their cities have come to. */

const QUESTIONS = { most: 60, within: 30_000 } as const;
const WONDER_TOP = 10;

interface Ranks extends Operations<'wonderRank'> {
  rank(link: Link, message: Message): void;
  neigh(link: Link): void;
  count(): void;
}

interface RankDesk extends SeasonNeighbours {
  readonly play: Play;
  readonly world: World;
  readonly seasons: Seasons;
  readonly table: Boards['table'];
}

const faceFor = ({ play }: RankDesk, id: number): string => faceOf(play.towns.card(id), id);

/** What a place pays among so many lords. */
const prize = (pays: SeasonTier | null | undefined, lords: number) =>
  pays ? { pays, chest: chestTier(pays, lords) } : {};

/** Alliances by the power of their members, as a lord sees them: all for -1, or those that are led from one region. */
function allyTable(desk: RankDesk, { season, reg }: { season: number; reg: number }, me: number) {
  const { ties, seasons, world } = desk;
  const all = seasons.alliesOf(season);
  const paid = all.slice(0, ALLY_PLACES).map(({ id }) => id);
  const { lords } = seasons.worth(season, desk.table('power', season));
  const here = ({ id }: { id: number }): boolean => reg === -1 || regionOf(world.site(ties.leader(id))) === reg;
  const table = standing(all.filter(here), ties.ally(me));
  const top = table.top.map((entry) => ({
    ...entry,
    face: faceFor(desk, ties.leader(entry.id)),
    ...(paid.includes(entry.id) && prize(tierOf(paid.indexOf(entry.id) + 1, Number.POSITIVE_INFINITY), lords)),
  }));
  return { ...table, top };
}

/** The lords of one region, or of all for -1. */
function lordTable(desk: RankDesk, cat: string, { season, reg }: { season: number; reg: number }, me: number) {
  const { table: tableOf, ties, seasons } = desk;
  const all = tableOf(cat, season);
  const { tiers, lords } = seasons.worth(season, all);
  const table = standing(reg === -1 ? all : all.filter((entry) => entry.reg === reg), me);
  const top = table.top.map((entry) => {
    const ally = ties.ally(entry.id);
    const { name, tag } = ties.called(ally);
    return {
      ...entry,
      ...(ally && { tag, ally: name }),
      face: faceFor(desk, entry.id),
      ...prize(tiers.get(entry.id), lords),
    };
  });
  return { ...table, top };
}

/** The nearest cities on the map and the own one; nothing without a place there. */
function neighbourhood(desk: RankDesk, me: number): NeighTable['rows'] {
  const { play, world, table, ties, seasons } = desk;
  const home = world.site(me);
  if (!home) return [];
  const fame = new Map(table('fame', seasonAt(Date.now()).s).map(({ id, score }) => [id, score]));
  const raids = seasons.deeds.ofWeek();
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
      const about = { id, name, ...(tag && { tag }), d: Math.max(0, Math.round(d)), face: faceFor(desk, id) };
      return [{ ...about, power, fame: fame.get(id) ?? 0, raid, def }];
    });
}

/** Lords by the wonders in their cities. */
const wonderRank =
  (desk: RankDesk): Ranks['wonderRank'] =>
  (who) => {
    if (!who) return { err: 'auth' };
    const table = desk.play.towns
      .cards()
      .flatMap(({ id, name, wonders }) => (wonders > 0 ? [{ id, name, score: wonders }] : []))
      .sort((a, b) => b.score - a.score || a.id - b.id);
    const { top, ...rest } = standing(table, who.id, WONDER_TOP);
    const named = top.map((entry) => ({ ...entry, tag: desk.ties.tag(entry.id), face: faceFor(desk, entry.id) }));
    return { top: named, ...rest };
  };

/** What a lord is told of the season. */
const seasonFor = ({ world, ties, seasons }: RankDesk, id: number): SeasonInfo => ({
  ...seasonAt(Date.now()),
  reg: regionOf(world.site(id)),
  ally: ties.ally(id) !== 0,
  awards: seasons.awards(id),
});

/** The table that a lord has asked for. */
function tellTable(desk: RankDesk, link: Link, cat: SeasonCat, { reg, s }: Message): void {
  const me = link.account.id;
  const now = seasonAt(Date.now()).s;
  const season = Number.isSafeInteger(s) ? Number(s) : now;
  const about = { s: season, cat, reg: Number(reg), fin: season < now };
  const which = { season, reg: about.reg };
  const table = cat === 'ally' ? allyTable(desk, which, me) : lordTable(desk, cat, which, me);
  send(link, { t: 'rank', r: { ...about, ...table } });
}

export function openRanks(
  db: Database,
  play: Play,
  { world, ...neighbours }: SeasonNeighbours & { readonly world: World },
): Ranks {
  const seasons = openSeasons(db, play, neighbours);
  const desk: RankDesk = { ...neighbours, play, world, seasons, table: shared(COUNT_MS, neighbours.boards.table) };
  play.record('The season', (account) => ({ t: 'season', i: seasonFor(desk, account) }));
  const { count } = seasons;
  return {
    count,
    rank(link, message) {
      const cat = SEASON_CATS.find((category) => category === message['cat']);
      if (!cat || !Number.isInteger(message['reg']) || !allowed(`ranks ${link.account.id}`, QUESTIONS)) return;
      count();
      tellTable(desk, link, cat, message);
    },
    neigh(link) {
      const me = link.account.id;
      if (!allowed(`ranks ${me}`, QUESTIONS)) return;
      count();
      const rows = neighbourhood(desk, me);
      send(link, { t: 'neigh', r: { me: rows.length ? me : 0, rows } });
    },
    wonderRank: wonderRank(desk),
  };
}
