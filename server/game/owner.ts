import { PASSWORD_LENGTH } from '../../src/core/lordname';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import type { Database } from '../database';
import type { Account } from '../http';
import { statements } from '../statements';
import type { Accounts } from './accounts/accounts';
import { soundPassword } from './accounts/passwords';
import type { Peace } from './ally/peace';
import { plain } from './faults';
import { openMuralStore } from './muralstore';

/** What whoever runs the server tells it from his own machine, by `npm run lord`. */

export const OWNER_HELP = `npm run lord -- …
  reports               letters to you, and lords and pictures that others have reported
  answer 7 Thank you!   answers letter 7
  mute Ada 7d           she may not write for so long (30m, 12h, 7d); 0 lets her write again
  keepout Ada           signs her out everywhere; nobody gets in before she has a new password
  password Ada          asks for her new password, and signs her out everywhere
  hide Ada 0.5          takes a picture down, as "reports" names it
  show Ada 0.5          lets it hang, or shows it again
  remove Ada forever    takes her city and all else`;

/** Lines of each kind. */
const SHOWN = 20;
const SPANS = { m: MINUTE_MS, h: HOUR_MS, d: DAY_MS } as const;

/** In the server's own time; some machines have no other words for it. */
const when = (time: number): string => new Date(time).toLocaleString('sv').slice(0, 16);

/** Nothing for what is no span. */
function spanOf(text = ''): number | undefined {
  const [, count, unit] = /^(\d{1,4})([mhd]?)$/.exec(text) ?? [];
  return count && (unit || count === '0') ? Number(count) * SPANS[(unit || 'm') as keyof typeof SPANS] : undefined;
}

/** What was done, or an `Error` that says why nothing was. `secret` never stands among the words, which others could read. */
export type Obey = (words: readonly string[], secret: string) => Promise<string>;

export function openOwner(db: Database, accounts: Accounts, peace: Peace): Obey {
  const { change, all } = statements(db);
  const murals = openMuralStore(db);
  const letters = all<{ id: number; name: string; time: number; cat: string; text: string }>(
    `SELECT f.id, name, time, cat, text FROM feedback AS f JOIN accounts AS a ON a.id = account
     WHERE reply IS NULL ORDER BY f.id DESC LIMIT ${SHOWN}`,
  );
  const reported = all<{ name: string; by: string; time: number; reason: string; lines: string }>(
    `SELECT a.name, b.name AS by, time, reason, lines FROM reports JOIN accounts AS a ON a.id = about
     JOIN accounts AS b ON b.id = account ORDER BY reports.id DESC LIMIT ${SHOWN}`,
  );
  const answer = change('UPDATE feedback SET reply = ?, rtime = ? WHERE id = ?');

  function lord(name = ''): Account {
    const found = accounts.named(name);
    if (!found) throw new Error(name ? `Nobody is called ${name}.` : OWNER_HELP);
    return found;
  }

  function pictureOf(name?: string, place = ''): readonly [called: string, city: number, world: 0 | 1, k: number] {
    const { id, name: called } = lord(name);
    const [, world, k] = /^([01])\.(\d+)$/.exec(place) ?? [];
    return [called, id, world === '1' ? 1 : 0, Number(k ?? -1)];
  }

  function reports(): string {
    const parts = [
      ...letters().map(({ id, name, time, cat, text }) => `Letter ${id}, ${when(time)}, ${name} (${cat}): ${text}`),
      ...reported().map(({ name, by, time, reason, lines }) => {
        const [first] = JSON.parse(lines) as { text?: string }[];
        return `Reported ${when(time)} by ${by}: ${name} (${reason})${first?.text ? `: ${first.text}` : ''}`;
      }),
      ...murals
        .doubtful()
        .map(
          ({ name, world, k, hide, reasons }) =>
            `${hide ? 'Hidden' : 'Reported'} picture: ${name} ${world}.${k} (${reasons ?? ''})`,
        ),
    ];
    // One by one: a letter's second line mustn't look like the next report.
    return parts.map(plain).join('\n') || 'There is nothing to look at.';
  }

  const acts: Readonly<Record<string, (words: readonly string[], secret: string) => string | Promise<string>>> = {
    reports,
    answer([id, ...text]) {
      if (!text.length) throw new Error(OWNER_HELP);
      if (!answer(text.join(' '), Date.now(), Number(id))) throw new Error(`There is no letter ${id}.`);
      return `Letter ${id} is answered.`;
    },
    mute([name, span]) {
      const { id, name: called } = lord(name);
      const ms = spanOf(span);
      if (ms === undefined) throw new Error('For how long? 30m, 12h or 7d; 0 lets a lord write again.');
      peace.mute(id, ms && Date.now() + ms);
      return ms ? `${called} may not write until ${when(Date.now() + ms)}.` : `${called} may write again.`;
    },
    async keepout([name]) {
      const found = lord(name);
      await accounts.relock(found, '');
      return `${found.name} is signed out, and nobody gets in.`;
    },
    async password([name], secret) {
      const found = lord(name);
      if (!soundPassword(secret))
        throw new Error(`A password has ${PASSWORD_LENGTH.least} to ${PASSWORD_LENGTH.most} letters.`);
      await accounts.relock(found, secret);
      return `${found.name} has a new password, and is signed out everywhere.`;
    },
    hide([name, place = '']) {
      const [called, ...picture] = pictureOf(name, place);
      if (!murals.takeOff(...picture)) throw new Error(`${called} has no picture ${place}.`);
      return `Nobody but ${called} sees that picture any more.`;
    },
    show([name, place = '']) {
      const [called, ...picture] = pictureOf(name, place);
      if (!murals.show(...picture)) throw new Error(`${called} has no hidden or reported picture ${place}.`);
      return `Everybody sees the picture of ${called}.`;
    },
    remove([name, sure]) {
      const found = lord(name);
      if (sure !== 'forever') throw new Error(`This can't be undone. If you mean it: remove ${found.name} forever`);
      accounts.remove(found);
      return `${found.name} is gone.`;
    },
  };
  return async ([act = '', ...words], secret) => {
    if (!Object.hasOwn(acts, act)) throw new Error(OWNER_HELP);
    return (await acts[act]?.(words, secret)) ?? '';
  };
}
