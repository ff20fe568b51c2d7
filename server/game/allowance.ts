/** What somebody may use up: so much at once, and so much a second in the long run. */
export class Allowance {
  readonly #most: number;
  readonly #perMs: number;
  #left: number;
  #at = Date.now();

  constructor(most: number, perSecond: number) {
    this.#most = this.#left = most;
    this.#perMs = perSecond / 1000;
  }

  /** Takes it even if it isn't there; gives the ms until the debt is paid. */
  spend(amount: number, now = Date.now()): number {
    this.#left = Math.min(this.#most, this.#left + Math.max(0, now - this.#at) * this.#perMs) - amount;
    this.#at = now;
    return Math.max(0, -this.#left / this.#perMs);
  }
}
