import type { Reward } from '../../../src/core/types/city';
import { bossSign } from '../../../src/game/online/foes';
import type { Give } from '../owed';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';

/** What members get for something that their alliance has done together. */

interface Prize {
  /** What it is for: each is given once. */
  readonly key: string;
  readonly coins?: number;
  readonly reward?: Reward;
  /** Minutes of income for a boss of the alliance's own, by his place among those who struck it. */
  readonly boss?: { readonly tier: number; readonly minutes: number; readonly rank: number };
  /** For the day's quests. */
  readonly gems?: number;
}

export type GivePrize = Give<Prize>;

export const openPrizes = ({ play, gifts, gems }: AllyDesk, coins: Coins): GivePrize =>
  play.owed<Prize>('alliance', (account, { key, reward, boss, ...prize }) => {
    if (boss) {
      const { tier, minutes, rank } = boss;
      const gold = Math.round(minutes * (play.towns.card(account)?.income ?? 0));
      const rest = { mats: {}, relic: '', hero: 0, titan: 0, fame: 0 };
      play.order(account, 0, '_wbPrize', { boss: bossSign(tier), gold, rank, ...rest });
    }
    if (reward) gifts.give(account, key, reward);
    if (prize.coins) coins.earn(account, prize.coins, key);
    if (prize.gems) gems.earn(account, 'aquest', prize.gems, key);
  });
