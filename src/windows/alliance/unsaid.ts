import { credentials } from '../../net/credentials';
import type { ChatMessage } from '../../net/records/chat';
import { readStored, writeStored } from '../../settings/store';

/** What the lord has written to the chat and hasn't heard back as a line of his own yet. */

/** After so long without an answer a line is given back to whoever wrote it. */
const PATIENCE_MS = 60_000;
/** Of this tab: what was on its way when the page closed. */
const STORE = 'vd_unsaid';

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

interface Kept {
  readonly lord: string;
  readonly lines: readonly Unsaid[];
}

const newRef = (): string => `${Date.now().toString(36)}${Math.random().toString(36).slice(2)}`;

/** Nobody wants to have said today what he wrote yesterday: it comes back to him. */
function readKept(): readonly Unsaid[] {
  try {
    const kept = JSON.parse(readStored('sessionStorage', STORE) ?? 'null') as Kept | null;
    return kept?.lord === credentials.name ? kept.lines.map((line) => ({ ...line, back: true })) : [];
  } catch {
    return [];
  }
}

export class UnsaidLines {
  #lines = readKept();
  /** The last one that was given back: sent once more as it was, it is still the same line. */
  #returned: Unsaid | null = null;

  constructor(
    readonly send: (ch: Channel, text: string, to: number | undefined, ref: string) => boolean,
    /** Nobody has answered. */
    readonly unanswered: (ref: string) => void,
  ) {}

  get lines(): readonly Unsaid[] {
    return this.#lines;
  }

  #keep(lines: readonly Unsaid[]): void {
    this.#lines = lines;
    const kept: Kept = { lord: credentials.name, lines };
    writeStored('sessionStorage', STORE, lines.length ? JSON.stringify(kept) : null);
  }

  #post({ ch, text, dm, ref }: Unsaid): boolean {
    return this.send(ch, text, dm?.id, ref);
  }

  /** False when nothing could be sent. */
  say(ch: Channel, text: string, partner: Partner | null): boolean {
    const dm = ch === 'p' ? partner : null;
    const old = this.#returned;
    const same = old?.ch === ch && old.text === text && old.dm?.id === dm?.id;
    const line = { ref: same ? old.ref : newRef(), ch, text, dm, back: false };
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
