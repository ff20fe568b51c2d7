import type { Outcome } from '../../net/calls';
import type { Shell } from '../context';

/**
 * How a battle ended, until the server has heard it: it survives a lost connection and a closed page. A page that goes while
 * its lord still fights leaves what he has ordered so far: by that it ends, unless he comes back to it.
 */

const RETRY_MS = 20_000;

/** The server can't be reached, has been asked too much, or couldn't store it: it is to be told again. */
export const isUnheard = ({ err = '' }: Outcome): boolean => ['net', 'busy', 'cd', 'server'].includes(err);

export class Untold<End extends object, Answer extends Outcome> {
  /** The lord is still there, and tells it himself. */
  #fighting = false;
  /** He has told how it ended. */
  #over = false;

  /** Its place in the storage; an older page had one for all lords of the device. */
  readonly #place: string;

  constructor(
    private readonly shared: string,
    private readonly lord: Pick<Shell, 'name' | 'session'>,
    private readonly send: (end: End) => Promise<Answer>,
    /** Leaves it with the server, should the lord never come back. */
    private readonly hold: (soFar: End) => Promise<Outcome>,
    /** He was elsewhere when the server heard of it, and has read nothing of what has come of it. */
    private readonly heardLate?: (answer: Answer, end: End) => void,
  ) {
    this.#place = `${shared}_${lord.name}`;
    // Whoever fights writes down in this same moment how far he has come.
    document.addEventListener('visibilitychange', () => setTimeout(() => this.#entrust()));
    void this.#again();
    setInterval(() => void this.#again(), RETRY_MS);
  }

  #read(place = this.#place): End | null {
    try {
      const kept = JSON.parse(localStorage.getItem(place) ?? 'null') as { name?: string; fought?: End } | null;
      return (kept?.name === this.lord.name && kept.fought) || null;
    } catch {
      return null;
    }
  }

  #keep(fought: End | null): void {
    try {
      if (fought) localStorage.setItem(this.#place, JSON.stringify({ name: this.lord.name, fought }));
      else for (const place of [this.#place, this.shared]) if (this.#read(place)) localStorage.removeItem(place);
    } catch {
      // Without storage it can still be told by whoever has fought.
    }
  }

  /** `end`: how it ends if nothing more is ever heard of him. */
  begin(end: End): void {
    this.#fighting = true;
    this.#over = false;
    this.#keep(end);
  }

  /** It hasn't begun after all. */
  forget(): void {
    this.#keep(null);
  }

  /** What he has ordered since it began. */
  note(soFar: End): void {
    if (!this.#over) this.#keep(soFar);
  }

  #entrust(): void {
    const soFar = document.hidden && this.#fighting && !this.#over ? this.#read() : null;
    if (soFar) void this.hold(soFar);
  }

  leave(): void {
    this.#fighting = false;
  }

  async tell(end: End): Promise<Answer> {
    this.#over = true;
    this.#keep(end);
    const answer = await this.send(end);
    if (!isUnheard(answer)) this.#keep(null);
    return answer;
  }

  /** What the server still hasn't heard, wherever the lord is now. He may fight on another page while this one sleeps. */
  async #again(): Promise<void> {
    const free = this.lord.session.live && !this.#fighting;
    const end = free ? (this.#read() ?? this.#read(this.shared)) : null;
    if (!end) return;
    const answer = await this.tell(end);
    if (!isUnheard(answer)) this.heardLate?.(answer, end);
  }
}
