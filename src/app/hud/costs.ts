import { esc } from '../../core/esc';
import type { GameUi } from '../gameui';
import type { Situation } from './voice';

/** What has cost the lord something: it waits behind the bell until he has opened it, however long its flag has hung. */

/** The log has the others. */
const MOST = 5;

export class Costs {
  readonly unread = new Map<string, Situation>();
  readonly read = new Set<string>();
}

/** What helped then may be done by now, or cost something else. */
const DEEDS = /<button.*?<\/button>/g;

function keep({ unread, read }: Costs, note: Situation): void {
  if (read.has(note.k)) return;
  // It has been told, and wants no flag.
  unread.set(note.k, { k: note.k, box: true, html: note.html.replace(DEEDS, '') });
  const [oldest] = unread.keys();
  if (unread.size > MOST && oldest !== undefined) unread.delete(oldest);
}

/** What he has only read in passing, where the list isn't drawn. */
export const noteCost = ({ costs }: GameUi, note: Situation): void => keep(costs, note);

/** A loss that only words have told of. */
export function noteLoss({ costs }: GameUi, text: string): void {
  keep(costs, { k: text, html: `<div class="banner raid"><span>${esc(text)}</span></div>` });
}

/** Adds them to what goes on now; `listed`: he reads the list. */
export function listCosts({ costs, notes }: GameUi, listed: boolean): void {
  const { unread, read } = costs;
  for (const note of notes) if (note.cost) keep(costs, note);
  for (const k of unread.keys()) {
    if (listed) read.add(k);
    else if (read.has(k)) unread.delete(k);
  }
  for (const note of unread.values()) if (!notes.some(({ k }) => k === note.k)) notes.push(note);
}
