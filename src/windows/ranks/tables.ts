import type { RankTable } from '../../net/records/ranks';

/** The season's tables as they have come, and when to ask for them again. */

/** A table that is older than this is asked for again. */
export const RANK_ASK_GAP = 60_000;
/** Nothing is asked for twice within this time. */
export const RANK_ASK_MIN = 1500;

const keyOf = (s: number, cat: string, reg: number): string => `${s}:${cat}:${reg}`;

export class SeasonTables {
  /** The last question couldn't be sent. */
  lost = false;
  readonly #tables = new Map<string, RankTable>();
  readonly #asked = new Map<string, number>();

  get(s: number, cat: string, reg: number): RankTable | undefined {
    return this.#tables.get(keyOf(s, cat, reg));
  }

  put(table: RankTable): void {
    this.#tables.set(keyOf(table.s, table.cat, table.reg), table);
  }

  clear(): void {
    this.#tables.clear();
    this.#asked.clear();
  }

  /** Asks when the table is missing or old, or at once with `force`. A final one stays as it is. */
  ask(s: number, cat: string, reg: number, now: number, force: boolean, send: () => boolean): void {
    const key = keyOf(s, cat, reg);
    const age = now - (this.#asked.get(key) ?? Number.NEGATIVE_INFINITY);
    const known = this.#tables.get(key);
    if (age < RANK_ASK_MIN || (!force && known && (known.fin || age < RANK_ASK_GAP))) return;
    this.#asked.set(key, now);
    this.lost = !send();
  }
}
