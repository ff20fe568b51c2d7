import { HOUR_S } from '../spans';
import type { HeroTrait } from '../types/hero';

const GIFT_TRAIT: Readonly<Partial<Record<HeroTrait, number>>> = { loyal: 1.5, greedy: 0.4, cautious: 0.8 };

/** What contented heroes leave at the stone, and the blessing they get for it. */
export const STONE_GIFT = {
  happy: 70,
  share: 0.05,
  trait: GIFT_TRAIT,
  /** Minutes of the city's income. */
  cap: 5,
  /** Seconds until the next gift; the blessing lasts as long. */
  cd: HOUR_S,
  xp: 0.1,
} as const;
