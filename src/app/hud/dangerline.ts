import { esc } from '../../core/esc';
import { fmtNum, t, unbroken } from '../../core/i18n';
import { strikeText } from '../../core/timefmt';
import type { Odds } from '../../game/online/odds';
import type { Flag } from '../../windows/kit/flag';
import { textButton } from '../../windows/kit/kit';
import type { Dangers } from './dangers';

/** One who means the lord harm, and his line: what it says folded and unfolded, and which lines he has unfolded. */

/** For so long a new danger says all there is; then it folds to one line, unless he has unfolded it. */
const UNFOLDED_MS = 12_000;

export interface Danger {
  /** The same from its first word to its end. */
  readonly k: string;
  /** It strikes the old city, and he looks at the New Realm. */
  readonly place?: string;
  readonly icon: string;
  readonly who: string;
  /** The text that says what he comes for, where neither his name nor his icon does. */
  readonly as?: 'war.danger.raid' | 'war.danger.robber';
  /** Heroes who come. */
  readonly n?: number;
  /** When it strikes, by the server's clock. */
  readonly at: number;
  /** When it has set out. */
  readonly since?: number;
  /** Until when its button helps, where that is over before it strikes: a folded line has one clock, and it is this one. */
  readonly closes?: { readonly at: number; readonly text: string } | undefined;
  /** The caravan that they are after: from whom, and to whom. */
  readonly way?: string;
  /** Nobody knows when: `at` only says how long it is worth a word. */
  readonly sometime?: boolean;
  /** What they are after, where that is neither his city nor gold. */
  readonly load?: string;
  /** It strikes nobody: his own heroes march in vain. */
  readonly vain?: boolean;
  /** How it will probably end: the raiders' chance. */
  readonly odds?: Odds | undefined;
  /** The same in a word of its own. */
  readonly word?: string | undefined;
  /** The gold that it may take by then; nothing where it will probably be beaten off. */
  readonly stake: number;
  /** The gold that it brings at least to beat it off, where he probably will. */
  readonly prize?: number;
  /** What a shield saves from all raids together. */
  readonly saves?: number;
  /** The whole danger in a sentence, for the unfolded line. */
  readonly text: string;
  /** Who will meet whom, in place of the sentence. */
  readonly sides?: string;
  /** What a defeat costs beside gold. */
  readonly fall?: string;
  /** That another one's victory turns him back: on the folded line it takes the place of his loot. */
  readonly late?: string;
  /** The button that shows the fight while it happens; it stands beside a folded line, too. */
  readonly film?: string;
  /** Buttons: what can be done about it. */
  readonly deeds: string;
}

export const ALL = '*';

export const button = (act: string, label: string, v = '', gold = false, cost?: number): string =>
  textButton('act', act, v, label, { cls: gold ? 'sm gold' : 'sm', cost });

export const isNew = ({ met }: Dangers, k: string): boolean => {
  const now = performance.now();
  if (!met.has(k)) met.set(k, now);
  return now - (met.get(k) ?? now) < UNFOLDED_MS;
};
/** He has asked for the list of all, and may have folded or unfolded a line of it since. */
export const isListed = ({ picked }: Dangers): boolean => (picked.k === ALL ? picked.open : picked.listed === true);
export const isOpen = ({ picked }: Dangers, k: string, otherwise = false): boolean =>
  picked.k === k ? picked.open : otherwise;

/** He presses something on an unfolded line: it stays for what comes of it, also where it has unfolded by itself. */
export function stayOpen(dangers: Dangers): void {
  const at = performance.now();
  dangers.picked = { ...dangers.picked, at };
  for (const k of dangers.met.keys()) if (isNew(dangers, k)) dangers.met.set(k, at);
}

/** No line begins with the dot between two facts, and none stands after a sentence. */
export const joined = (facts: readonly (string | number | false | undefined)[]): string =>
  facts
    .filter(Boolean)
    .join('\u00a0· ')
    .replaceAll(' · ', '\u00a0· ')
    .replace(/([.!])\u00a0· /g, '$1 ');

const endOf = ({ odds, word }: Danger): string =>
  odds === undefined ? '' : unbroken(`🛡️ ${word ?? t(`war.danger.odds.${odds}`)}`);

/** How it will probably end, and what it may take or bring: the same words on a line and on a raid's card. */
export const riskOf = (danger: Danger): string => {
  const { stake, load, prize = 0 } = danger;
  const gold =
    stake > 0 ? `≤${fmtNum(stake)}\u00a0💰` : prize > 0 && unbroken(t('war.danger.prize', { n: fmtNum(prize) }));
  return joined([endOf(danger), load ?? gold]);
};

/** One line that says who, how many, when and for how much; unfolded why, too, and what can be done. */
export function lineOf(danger: Danger, now: number, open: boolean): Flag {
  const { icon, who, as, way = '', n, at, closes, sometime, stake, text, sides, fall, late, film = '' } = danger;
  const { deeds, k, place = '' } = danger;
  const flag = { look: 'war-in danger', fold: { k, open } };
  const name = `${place}${icon} <b>${esc(as ? t(as, { foe: who }) : who)}</b>`;
  const left = !sometime && at - now >= 1000 && `⏳\u00a0${strikeText(at - now)}`;
  if (open) {
    const loss = stake > 0 && t('war.danger.stake', { n: fmtNum(stake) });
    const all = sides
      ? joined([name, left, riskOf(danger)]) + sides + (fall && `<small>${fall}</small>`)
      : esc(joined([place + text, loss]));
    return { ...flag, text: all, buttons: deeds + film };
  }
  const risk = late ? joined([endOf(danger), late]) : riskOf(danger);
  const first = closes && `⏳\u00a0${unbroken(closes.text)}`;
  const facts = joined([name, first, unbroken(esc(way)), n && `${n}\u00a0👥`, !first && left, risk]);
  return { ...flag, text: facts, buttons: film };
}
