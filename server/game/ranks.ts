import { DAY_OFFSET_MS } from '../../src/core/calendar';
import { type Link, type Message, send } from './links';
import type { Play } from './play';
import type { CityCard } from './rulesjobs';

/** The lords of this server in order of what their cities have come to. */

const TOP = 100;
const CATEGORIES = ['power', 'fame', 'boss', 'arena'] as const satisfies readonly (keyof CityCard)[];

/** Seasons are the months of the game's calendar; the first is January 2026. */
function seasonAt(ms: number): { s: number; end: number } {
  const local = new Date(ms + DAY_OFFSET_MS);
  const [year, month] = [local.getUTCFullYear(), local.getUTCMonth()];
  return { s: (year - 2026) * 12 + month + 1, end: Date.UTC(year, month + 1) - DAY_OFFSET_MS };
}

export function tellSeason(link: Link): void {
  // Nobody has a place on the world map yet, so no region either.
  send(link, { t: 'season', i: { ...seasonAt(Date.now()), reg: -1, ally: false, awards: [] } });
}

export function answerRank(play: Play, link: Link, { cat, reg, s }: Message): void {
  const season = seasonAt(Date.now()).s;
  const asked = Number.isSafeInteger(s) ? (s as number) : season;
  const by = CATEGORIES.find((category) => category === cat);
  // Tables of regions, alliances and past seasons have no entries here.
  const rows = by && asked === season && reg === -1 ? play.towns.cards().sort((a, b) => b[by] - a[by]) : [];
  const table = rows.map((city) => ({ id: city.id, name: city.name, score: by ? city[by] : 0 }));
  const place = table.findIndex(({ id }) => id === link.account.id);
  const me = table[place];
  send(link, {
    t: 'rank',
    r: {
      s: asked,
      cat,
      reg,
      top: table.slice(0, TOP),
      ...(me && { me: { rank: place + 1, score: me.score } }),
      total: table.length,
      fin: asked < season,
    },
  });
}

export function answerNeigh(link: Link): void {
  send(link, { t: 'neigh', r: { me: 0, rows: [] } });
}
