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

/** What was typed over the text `was`, and what he had begun before that one was saved. */
function left(draft: string, was: number): readonly [typed: unknown, older: unknown] {
  const kept = readDraft(draft);
  // The last release didn't note what its drafts were begun over.
  if (!isRecord(kept)) return [null, kept];
  const { text, was: before, older } = kept;
  return before === was ? [text, older] : [null, text];
}

export function typedOver(draft: string, saved: string): TypedOver {
  const was = basisOf(saved);
  const [typed, older] = left(draft, was);
  return {
    text: typeof typed === 'string' ? typed : saved,
    was,
    older: typeof older === 'string' && older !== saved ? older : null,
  };
}

/** He goes on with what he had begun, over what is saved now. */
export function takeOlder(draft: string, saved: string): void {
  const { older, was } = typedOver(draft, saved);
  if (older !== null) writeDraft(draft, { text: older, was });
}

/** Hears all fields of the page. */
export function keepTyped({ target }: Event): void {
  if (!(target instanceof HTMLTextAreaElement || target instanceof HTMLInputElement)) return;
  const { value: text, dataset } = target;
  const { draft, was } = dataset;
  if (draft === undefined) return;
  if (was === undefined) writeDraft(draft, text);
  else {
    // What he had begun before is still offered.
    const [, older] = left(draft, Number(was));
    writeDraft(draft, { text, was: Number(was), older });
  }
}
