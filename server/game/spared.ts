import { MINUTE_MS } from '../../src/core/spans';

/** A clock that stood still for longer: nobody could be heard meanwhile. */
const PAUSE_MS = MINUTE_MS;

/**
 * What lords fight out on their own devices goes on while the server stops or its machine sleeps. Whoever was caught in it so may
 * still tell how it ended, and his silence was no flight.
 */
export class Spared {
  readonly #until = new Map<number, number>();
  #seen = Number.NEGATIVE_INFINITY;

  /** `running`: what is being fought; `ms`: for so long after a stop it can still be told. */
  constructor(
    private readonly running: () => readonly number[],
    private readonly ms: number,
  ) {
    this.look();
  }

  /** To be asked again and again: after a long silence there was a pause. */
  look(now = Date.now()): void {
    if (now - this.#seen > PAUSE_MS) for (const id of this.running()) this.#until.set(id, now + this.ms);
    this.#seen = now;
  }

  /** Until when it can be told though its time was up; 0 for what no pause has met. */
  until(id: number, now?: number): number {
    this.look(now);
    return this.#until.get(id) ?? 0;
  }
}
