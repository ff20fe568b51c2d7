import { isRecord } from '../../core/outside';
import { credentials } from '../../net/credentials';
import { readDraft, writeDraft } from '../../net/drafts';
import type { ChatMessage } from '../../net/records/chat';
import { readStored, writeStored } from '../../settings/store';

/** What the lord has written to the chat and hasn't heard back as a line of his own yet. */

/** After so long without an answer a line is given back to whoever wrote it. */
const PATIENCE_MS = 60_000;
/** What was on its way, or still in the field, when the page closed; an older page kept it in its tab. */
const DRAFT = 'chat';
const OLD = 'vd_unsaid';

type Channel = ChatMessage['ch'];

export interface Partner {
  readonly id: number;
  readonly name: string;
}

export interface Unsaid {
  /** What its author calls it: sent twice with the same one, a line is said once. */
  readonly ref: string;
  readonly ch: Channel;
  readonly text: string;
  /** Whom a private line is for. */
  readonly dm: Partner | null;
  /** It didn't get through, and waits until there is room for it in the field. */
  readonly back: boolean;
}

const newRef = (): string => `${Date.now().toString(36)}${Math.random().toString(36).slice(2)}`;

const isUnsaid = (v: unknown): v is Unsaid =>
  isRecord(v) && typeof v['ref'] === 'string' && typeof v['text'] === 'string' && typeof v['ch'] === 'string';

function takeOld(): unknown {
  try {
    const kept: unknown = JSON.parse(readStored('sessionStorage', OLD) ?? 'null');
    writeStored('sessionStorage', OLD, null);
    return isRecord(kept) && kept['lord'] === credentials.name ? kept['lines'] : null;
  } catch {
    return null;
  }
}

/** Nobody wants to have said today what he wrote yesterday: it comes back to him. */
function readKept(): readonly Unsaid[] {
  const kept = readDraft(DRAFT) ?? takeOld();
  return Array.isArray(kept) ? kept.filter(isUnsaid).map((line) => ({ ...line, back: true })) : [];
}

export class UnsaidLines {
  #lines = readKept();
  /** The last one that was given back: sent once more as it was, it is still the same line. */
  #returned: Unsaid | null = null;
  /** What stands in the field. */
  #typed: Unsaid | null = null;

  constructor(
    readonly send: (ch: Channel, text: string, to: number | undefined, ref: string) => boolean,
    /** Nobody has answered. */
    readonly unanswered: (ref: string) => void,
  ) {}

  get lines(): readonly Unsaid[] {
    return this.#lines;
  }
  /** Where he has begun to write what stands in the field. */
  get typedIn(): Channel | undefined {
    return this.#typed?.ch;
  }

  #keep(lines: readonly Unsaid[]): void {
    this.#lines = lines;
    const all = this.#typed ? [...lines, this.#typed] : lines;
    writeDraft(DRAFT, all.length ? all : null);
  }

  #lineOf(ch: Channel, text: string, partner: Partner | null): Unsaid {
    const dm = ch === 'p' ? partner : null;
    const old = this.#returned;
    const same = old?.ch === ch && old.text === text && old.dm?.id === dm?.id;
    return { ref: same ? old.ref : newRef(), ch, text, dm, back: false };
  }

  /** The field holds this now. */
  write(ch: Channel, text: string, partner: Partner | null): void {
    this.#typed = text.trim() ? this.#lineOf(ch, text, partner) : null;
    this.#keep(this.#lines);
  }

  #post({ ch, text, dm, ref }: Unsaid): boolean {
    return this.send(ch, text, dm?.id, ref);
  }

  /** False when nothing could be sent. */
  say(ch: Channel, text: string, partner: Partner | null): boolean {
    const line = this.#lineOf(ch, text, partner);
    if (!this.#post(line)) return false;
    this.#keep([...this.#lines, line]);
    setTimeout(() => {
      if (this.#lines.includes(line)) this.unanswered(line.ref);
    }, PATIENCE_MS);
    return true;
  }

  /** On a new connection: what the last one has swallowed isn't lost, and what it has delivered isn't said twice. */
  sayAgain(): void {
    for (const line of this.#lines) if (!line.back) this.#post(line);
  }

  /** It has been said; answers the text that its author had got back meanwhile. */
  said(ref: string): string | undefined {
    if (this.#lines.some((line) => line.ref === ref)) this.#keep(this.#lines.filter((line) => line.ref !== ref));
    if (this.#returned?.ref !== ref) return undefined;
    const { text } = this.#returned;
    // The same words are a new line from now on.
    this.#returned = null;
    return text;
  }

  refuse(ref: string): void {
    this.#keep(this.#lines.map((line) => (line.ref === ref ? { ...line, back: true } : line)));
  }

  /** Gives back a line that belongs where the lord is writing. */
  takeBack(ch: Channel, partner: Partner | null): Unsaid | undefined {
    const line = this.#lines.find(
      ({ back, ch: where, dm }) => back && where === ch && (!dm || !partner || dm.id === partner.id),
    );
    if (!line) return undefined;
    this.#keep(this.#lines.filter((other) => other !== line));
    this.#returned = line;
    return line;
  }
}
