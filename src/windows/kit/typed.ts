import { isRecord } from '../../core/outside';
import { basisOf, readDraft, writeDraft } from '../../net/drafts';

/** Long texts outlive their page: a field whose markup names a draft in `data-draft` is kept while somebody writes in it. */

/** What was typed and neither sent nor dropped, or else the text as it stands. */
export function typedText(draft: string, text = ''): string {
  const typed = readDraft(draft);
  return typeof typed === 'string' ? typed : text;
}

/** The same for a text that others may save, too. */
export interface TypedOver {
  readonly text: string;
  /** For `data-was` of its field, and for its id: over another text it is another field. */
  readonly was: number;
  /** What he had begun before this one was saved. */
  readonly older: string | null;
}

export function typedOver(draft: string, saved: string): TypedOver {
  const left = readDraft(draft);
  const was = basisOf(saved);
  // The last release didn't note what its drafts were begun over.
  const { text, was: before } = isRecord(left) ? left : { text: left };
  if (typeof text !== 'string' || text === saved) return { text: saved, was, older: null };
  return before === was ? { text, was, older: null } : { text: saved, was, older: text };
}

/** He goes on with what he had begun, over what is saved now. */
export function takeOlder(draft: string, saved: string): void {
  const { older, was } = typedOver(draft, saved);
  if (older !== null) writeDraft(draft, { text: older, was });
}

/** Hears all fields of the page. */
export function keepTyped({ target }: Event): void {
  if (!(target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement)) return;
  const { draft, was } = target.dataset;
  if (draft) writeDraft(draft, was === undefined ? target.value : { text: target.value, was: Number(was) });
}
