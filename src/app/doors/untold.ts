import type { Outcome } from '../../net/calls';

/** How a battle ended, until the server has heard it: it survives a lost connection and a closed page. */

const RETRY_MS = 20_000;

/** The server can't be reached, has been asked too much, or couldn't store it: it is to be told again. */
export const isUnheard = ({ err = '' }: Outcome): boolean => ['net', 'busy', 'cd', 'server'].includes(err);

export class Untold<End extends object, Answer extends Outcome> {
  /** The lord is still there, and tells it himself. */
  #fighting = false;

  /** Its place in the storage; an older page had one for all lords of the device. */
  readonly #place: string;

  constructor(
    private readonly shared: string,
    private readonly name: string,
    private readonly send: (end: End) => Promise<Answer>,
  ) {
    this.#place = `${shared}_${name}`;
    void this.#again();
    setInterval(() => void this.#again(), RETRY_MS);
  }

  #read(place = this.#place): End | null {
    try {
      const kept = JSON.parse(localStorage.getItem(place) ?? 'null') as { name?: string; fought?: End } | null;
      return (kept?.name === this.name && kept.fought) || null;
    } catch {
      return null;
    }
  }

  #keep(fought: End | null): void {
    try {
      if (fought) localStorage.setItem(this.#place, JSON.stringify({ name: this.name, fought }));
      else for (const place of [this.#place, this.shared]) if (this.#read(place)) localStorage.removeItem(place);
    } catch {
      // Without storage it can still be told by whoever has fought.
    }
  }

  begin(): void {
    this.#fighting = true;
  }

  leave(): void {
    this.#fighting = false;
  }

  async tell(end: End): Promise<Answer> {
    this.#keep(end);
    const answer = await this.send(end);
    if (!isUnheard(answer)) this.#keep(null);
    return answer;
  }

  /** What the server still hasn't heard, wherever the lord is now. */
  async #again(): Promise<void> {
    const end = this.#fighting ? null : (this.#read() ?? this.#read(this.shared));
    if (end) await this.tell(end);
  }
}
