import { DAY_MS } from '../../../src/core/spans';
import { FEUD } from '../../../src/game/online/alliance';
import type { AllianceDamage } from '../../../src/net/records/alliance';
import { statements } from '../../statements';
import type { Neighbour } from '../towns';
import { SEEN } from '../war/lords';
import type { AllyDesk } from './desk';

/** How strong an alliance is, and where it stands. */

const ACTIVE_MS = FEUD.days * DAY_MS;
const TOP = 10;

/** What each lord adds to something that is made for those who are there. */
export type Parts = Readonly<Record<string, number>>;
export const wholeOf = (parts: Parts): number => Object.values(parts).reduce((sum, part) => sum + part, 0);

export interface Muster {
  /** Members who have played in the last week. */
  active(ally: number): number[];
  /** Cards of the members who have played in the week before the last visit of any of them. */
  cards(ally: number): Neighbour[];
  /** Whether a member has played since a week before that moment; if nobody at all played then, since a week before anybody last did. */
  awake(ally: number, moment: number): boolean;
  /** Damage a second of all of these together, and the health of a good hero of theirs. */
  strength(ally: number): { readonly dps: number; readonly body: number };
  /**
   * What each who is there adds: as it was noted, of a newcomer and of one who is back from a rest what he can do now, and
   * nothing of one who only rests. `known` itself while nobody has come or gone.
   */
  parts(ally: number, can: (lord: Neighbour) => number, known?: Parts): Parts;
  /** Amid their cities; `n` keeps what stands there apart. None while nobody has a place on the map. */
  place(ally: number, n: number): { readonly x: number; readonly y: number } | null;
}

export function openMuster({ db, play, world, members }: Pick<AllyDesk, 'db' | 'play' | 'world' | 'members'>): Muster {
  const { one, number, numbers } = statements(db);
  // Only visits of their lords count: the server also wakes cities by itself, for its orders.
  const active = numbers(
    `SELECT account FROM members JOIN cities USING (account) JOIN war_lords USING (account)
     WHERE ally = ? AND ${SEEN} > ?`,
  );
  const latest = number(`SELECT max(${SEEN}) FROM members JOIN war_lords USING (account) WHERE ally = ?`);
  const lastBefore = number(`SELECT max(${SEEN}) FROM war_lords WHERE ${SEEN} < ?`);
  const middle = one<{ x: number | null; y: number | null }>(
    'SELECT avg(x) AS x, avg(y) AS y FROM sites JOIN members USING (account) WHERE ally = ?',
  );
  const cards = (ally: number): Neighbour[] =>
    active(ally, Math.min(Date.now(), latest(ally)) - ACTIVE_MS).flatMap((id) => play.towns.card(id) ?? []);
  /** How far from the middle. */
  const APART = 12;
  return {
    active: (ally) => active(ally, Date.now() - ACTIVE_MS),
    cards,
    awake: (ally, moment) => active(ally, (lastBefore(moment) || moment) - ACTIVE_MS).length > 0,
    strength(ally) {
      const all = cards(ally);
      const sum = (of: (card: Neighbour) => number): number => all.reduce((total, card) => total + of(card), 0);
      return { dps: sum(({ dps }) => dps), body: sum(({ body }) => body) / Math.max(1, all.length) };
    },
    parts(ally, can, known = {}) {
      // Whose blows still count is reckoned with, too.
      const ids = [...members.sharers(ally).keys()];
      const same = ids.length === Object.keys(known).length && ids.every((id) => id in known);
      if (same && ids.every((id) => known[id])) return known;
      const awake = new Map(cards(ally).map((lord) => [lord.id, lord]));
      const now = (lord?: Neighbour): number => (lord && can(lord)) || 0;
      const parts = Object.fromEntries(ids.map((id) => [id, known[id] || now(awake.get(id))]));
      return same && ids.every((id) => parts[id] === known[id]) ? known : parts;
    },
    place(ally, n) {
      const { x = null, y = null } = middle(ally) ?? {};
      if (x === null || y === null || !world.sites().length) return null;
      return { x: Math.round(x + APART * Math.cos(2 * n)), y: Math.round(y + APART * Math.sin(2 * n)) };
    },
  };
}

/** Accounts and what they have dealt, the best first. */
export const ranked = (damage: Readonly<Record<string, number>>): [account: number, damage: number][] =>
  Object.entries(damage)
    .map(([id, dealt]): [number, number] => [Number(id), dealt])
    .sort((a, b) => b[1] - a[1] || a[0] - b[0]);

/** A ranking as one of them sees it. */
export function topOf(
  damage: Readonly<Record<string, number>>,
  me: number,
  nameOf: (id: number) => string,
  squads?: Readonly<Record<string, number>>,
): { top: AllianceDamage[]; mine: number; rank?: number; players: number; total: number } {
  const all = ranked(damage);
  const place = all.findIndex(([id]) => id === me);
  return {
    top: all.slice(0, TOP).map(([id, dmg]) => ({ id, name: nameOf(id), dmg, ...(squads && { n: squads[id] ?? 1 }) })),
    mine: damage[me] ?? 0,
    ...(place >= 0 && { rank: place + 1 }),
    players: all.length,
    total: all.reduce((sum, [, dealt]) => sum + dealt, 0),
  };
}
