import { isRecord } from '../../core/outside';
import { basisOf, readDraft, writeDraft } from '../../net/drafts';

/** Long texts outlive their page: a field whose markup names a draft in `data-draft` is kept while somebody writes in it. */

/** The draft, if there is one that was neither sent nor dropped; otherwise `text`. */
export function typedText(draft: string, text = ''): string {
  const typed = readDraft(draft);
  return typeof typed === 'string' ? typed : text;
}

/** The draft of a text that others may save meanwhile, such as an alliance's notice. */
interface TypedOver {
  readonly text: string;
  /** Stands for the saved text, in `data-was` of the field and in its id: when the saved text changes, it is another field. */
  readonly was: number;
  /** His own draft, begun over an earlier text than the saved one; he is offered it. */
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

/** Puts his earlier draft in the place of the saved text; what he has written since is offered in its turn. */
export function takeOlder(draft: string, saved: string): void {
  const { text, older, was } = typedOver(draft, saved);
  if (older !== null) writeDraft(draft, { text: older, was, older: text });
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
