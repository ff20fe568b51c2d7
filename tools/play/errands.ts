import { mulberry32 } from '../../src/core/rand';
import { MINUTE_MS } from '../../src/core/spans';
import { citiesOf } from '../../src/core/state/city';
import type { City } from '../../src/core/types/city';
import { DIG_SHIFT_MS, digFairWage } from '../../src/game/keep/dig';
import { freeForMarch } from '../../src/game/online/war';
import { dispatchCommand, type OrderArgs, packOrder, type ServerOrderName } from '../../src/game/orders/commands';
import { serverTime, tellTime } from '../../src/game/step/clock';
import { START } from './life';

/** The server's part in the lives of heroes: squads raid other cities, diggers work below a keep, parties go down into the Abyss. */

const ERRAND_MS = 5 * MINUTE_MS;
/** So many are under way at once, and so often the next one sets out, as a share of all looks. */
const MOST = 6;
const OFTEN = 0.1;
const SQUAD = 5;
const FOE = 'Ada';
/** The level of those who dig. */
const DIGGER = 90;

interface Errand {
  readonly back: number;
  end(): void;
}

export class Errands {
  #out: Errand[] = [];
  #last = 0;
  readonly #random: () => number;

  constructor(
    private readonly root: City,
    seed: number,
  ) {
    this.#random = mulberry32(seed);
    tellTime(root, START);
  }

  /** At each look: whoever is due comes home, and somebody may set out. */
  look(): void {
    const now = serverTime(this.root) ?? START;
    const due = this.#out.filter(({ back }) => back <= now);
    this.#out = this.#out.filter(({ back }) => back > now);
    for (const errand of due) errand.end();
    if (this.#out.length >= MOST || this.#random() >= OFTEN) return;
    const end = this.#begin(now, ++this.#last);
    if (end) this.#out.push({ back: now + ERRAND_MS, end });
  }

  #order<N extends ServerOrderName>(w: number, name: N, args: OrderArgs<N>): unknown {
    return dispatchCommand(this.root, w, name, packOrder(name, args));
  }

  /** What ends it; nothing when nobody went. */
  #begin(now: number, trip: number): (() => void) | null {
    const kind = this.#random();
    if (kind < 0.6) return this.#raid(trip, this.root.realm && kind < 0.3 ? 1 : 0);
    return kind < 0.8 ? this.#dig(now) : this.#descend(now, trip);
  }

  #raid(trip: number, w: 0 | 1): (() => void) | null {
    const free = citiesOf(this.root)[w]?.heroes.filter(freeForMarch) ?? [];
    const from = Math.floor(this.#random() * Math.max(1, free.length - SQUAD));
    const heroes = free.slice(from, from + SQUAD).map(({ id }) => id);
    if (!Array.isArray(this.#order(w, '_march', { trip, heroes, part: 'treasury', foe: FOE }))) return null;
    return () => {
      const lock = (serverTime(this.root) ?? START) + ERRAND_MS;
      const news = { won: true, foe: FOE, bounced: false, sleep: false, report: 0, gold: 0, moves: [] };
      this.#order(w, '_raidRep', { trip, fallen: heroes.slice(0, 1), lock, ...news });
      const loot = { gold: 0, goods: {}, mats: {} };
      this.#order(w, '_raidBack', { trip, loot, fame: 0, foe: FOE, boss: false });
    };
  }

  #dig(time: number): (() => void) | null {
    const { realm } = this.root;
    if (!realm) return null;
    realm.digN ??= Math.round(4 * digFairWage(realm, DIGGER));
    const heroes = this.#order(1, '_digCall', { keep: 0, count: 2, time: time + DIG_SHIFT_MS });
    if (!Array.isArray(heroes) || heroes.length === 0) return null;
    return () => void this.#order(1, '_digBack', { heroes });
  }

  #descend(now: number, trip: number): (() => void) | null {
    const parties = this.root.parties ?? [];
    const party = parties[Math.floor(this.#random() * parties.length)]?.id ?? 0;
    const args = { trip, floor: 1, end: now + ERRAND_MS, party, need: 1 };
    if (!Array.isArray(this.#order(0, '_abyss', args))) return null;
    return () => void this.#order(0, '_abyssEnd', { trip, until: now + 2 * ERRAND_MS });
  }
}
