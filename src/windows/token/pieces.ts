import { esc } from '../../core/esc';
import type { TokenState } from '../../net/records/token';
import { textButton } from '../kit/kit';

/** What all sections of the wallet are made of. */

export interface WalletView {
  readonly k: TokenState;
  /** Looks that the home city owns. */
  readonly own: readonly string[];
  /** Outside the phone app, where tokens may be spent. */
  readonly web: boolean;
  /** What waits for its second press: a look, `mk:` and a listing, `av:` and an adornment, `p:` and a poll. */
  readonly armed: string;
  /** The address of the portal, for those who have to go there by themselves. */
  readonly site: string;
  /** The form for another e-mail address is open. */
  readonly mail: boolean;
  readonly now: number;
}

type Value = string | number;

export const tokenButton = (action: string, value: Value, label: string, cls = '', dis = false, sure = false): string =>
  textButton('act', action, value, label, { cls: `sm ${cls}`.trim(), dis, sure });

/** A purchase needs two presses; the second is red. */
export function buyButton(
  { armed }: WalletView,
  key: string,
  action: string,
  value: Value,
  o: { readonly ask: string; readonly sure: string; readonly can: boolean },
): string {
  const sure = armed === key;
  return tokenButton(action, value, sure ? o.sure : o.ask, sure ? 'red' : 'gold', !o.can, sure);
}

export const section = (...parts: string[]): string => `<section class="asec">${parts.join('')}</section>`;
export const note = (text: string, cls = 'muted'): string => (text ? `<p class="${cls}">${text}</p>` : '');
/** Fields keep what is typed while the wallet is drawn anew. */
export const field = (name: string, attributes: string, placeholder = ''): string =>
  `<input name="${name}" ${attributes} placeholder="${esc(placeholder)}" aria-label="${esc(placeholder)}">`;
