import { readDraft, writeDraft } from '../../net/drafts';

/** Long texts outlive their page: a field whose markup names a draft in `data-draft` is kept while somebody writes in it. */

/** What was typed and neither sent nor dropped, or else the text as it stands. */
export function typedText(draft: string, text = ''): string {
  const typed = readDraft(draft);
  return typeof typed === 'string' ? typed : text;
}

/** Hears all fields of the page. */
export function keepTyped({ target }: Event): void {
  if (!(target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement)) return;
  const { draft } = target.dataset;
  if (draft) writeDraft(draft, target.value);
}
