import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import type { Situation } from '../../game/news/situations';

/** What hangs over the city, a window or a room: its words and its buttons, which become markup only where it hangs. */
export interface Flag {
  /** Its cloth, by the names of the style sheet. */
  readonly look: string;
  /** Its first words, as markup: by them it goes where there is no room for more. */
  readonly text: string;
  /** What stands below them. */
  readonly about?: string;
  readonly buttons?: string;
  /** A press on its words unfolds it, or folds it again: the danger that it is about. */
  readonly fold?: { readonly k: string; readonly open: boolean };
}

/** What goes on, with its flag. */
export type Note = Situation & Flag;

/** `more`: what belongs to its words, and not to its buttons. */
export function flagHtml({ look, text, about = '', buttons = '', fold }: Flag, more = ''): string {
  const words = text + about;
  if (!fold) return `<div class="banner ${look}"><span>${words}</span>${more}${buttons}</div>`;
  const { k, open } = fold;
  // A finger that means the line needn't find its arrow.
  const press = `data-act="danger" data-v="${esc(`${k}:${open ? 0 : 1}`)}"`;
  const arrow = `<button class="evx" title="${esc(t('war.danger.deeds'))}">${open ? '▴' : '▾'}</button>`;
  // Many words go on below what stands beside the first.
  return open
    ? `<div class="banner ${look} open"><span ${press}>${arrow}${more}${words}</span>${buttons}</div>`
    : `<div class="banner ${look}"><span ${press}>${arrow}${words}</span>${more}${buttons}</div>`;
}
