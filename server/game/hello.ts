import { MINUTE_MS } from '../../src/core/spans';
import type { Message } from './links';
import { aloneFor, type Town } from './towns';

/**
 * Which page plays a city, and whose city counts: `docs/pageandserver.md`. Nothing here waits for anybody or changes anything; `seats.ts`
 * does what follows.
 */

/** What a page says as it comes to play. */
export interface Hello {
  /** How it names itself. */
  readonly page: string;
  /** It has just been loaded, and shows no city yet. Any other has a new connection. */
  readonly starts: boolean;
  /** Which city it has, or -1, and the last of the server's orders in that. */
  readonly ep: number;
  readonly ev: number;
  /** Up to when the city has lived that its device had kept for it, or 0. */
  readonly kept: number;
  /** He has come to it; nobody looks at it; or it only seeks its line again. */
  lord: 'here' | 'gone' | 'unsure';
  /** When he came to it, by the server's own clock. */
  readonly at: number;
  /** Another page has gone on under its name, and is there. */
  twin: boolean;
}

/** Milliseconds since 1970, since he may have come before this server started; it doesn't follow a clock that is set back. */
const now = (): number => performance.timeOrigin + performance.now();

export function readHello({ pg, live, ep, ev, kept, lord, ago }: Message): Hello {
  const starts = live !== true || typeof kept === 'number';
  const comes = lord === 'back' || (starts && lord !== 'gone');
  return {
    page: typeof pg === 'string' ? pg.slice(0, 40) : '',
    starts,
    ep: typeof ep === 'number' ? ep : -1,
    ev: typeof ev === 'number' ? Math.max(0, ev) : 0,
    kept: typeof kept === 'number' ? kept : 0,
    lord: comes ? 'here' : lord === 'gone' ? 'gone' : 'unsure',
    at: now() - (typeof ago === 'number' ? Math.min(Math.max(0, ago), MINUTE_MS) : 0),
    twin: false,
  };
}

/**
 * Whether the stored city is still the one that a page has. Another page may play on with a copy that its device had kept, but it hasn't
 * saved that yet. A city that has had orders which this server never gave has come from another store.
 */
export const isNewest = ({ ep, ev, brought }: Town, own: Hello): boolean =>
  own.ep >= (brought || ep) && own.ep <= ep && own.ev <= ev;

/** Whether the page that plays must leave the city to this one. */
function givesWay({ writer, open }: Town, { starts, lord, at }: Hello): boolean {
  // He may have come to that one since.
  const here = lord === 'here' && !(writer && writer.came > at);
  return here || (!open && (starts || lord !== 'gone'));
}

/** Whether he has played at another page since, or may be playing on there without a line. */
const isElsewhere = (town: Town, { page, starts, kept }: Hello): boolean =>
  starts ? !kept && aloneFor(town) > 0 : town.player ? town.player !== page : town.open;

/**
 * - `live`: it goes on with its city.
 * - `bring`: the same, but that is a new one from now on, since other pages may have it, too.
 * - `stored`: it gets the stored city.
 * - `elsewhere`: he plays at another page.
 * - `replace`: the page that plays must send its city and leave. Then ask again.
 * - `test`: its own old line is in its way, and perhaps dead. Then ask again.
 */
export type Answer = 'live' | 'bring' | 'stored' | 'elsewhere' | 'replace' | 'test';

/** What a page gets. The first line that fits counts. */
export function answerTo(town: Town, hello: Hello): Answer {
  const { writer } = town;
  const { page, starts, kept, lord, twin } = hello;
  const newest = isNewest(town, hello);
  if (newest && !starts && hello.ep === town.ep) return 'live';
  if (writer && !starts && writer.page === page && !twin) return 'test';
  if (writer) return givesWay(town, hello) ? 'replace' : 'elsewhere';
  // What the server has had already is no news: only its answer was lost.
  if (newest && (!starts || kept > town.at)) return 'bring';
  // It has nothing to bring, and would only be in the way of the one he plays at.
  if (lord === 'gone' && isElsewhere(town, hello)) return 'elsewhere';
  return 'stored';
}
