import type { Reward } from '../../../src/core/types/city';
import { bossGold } from '../../../src/game/online/blows';
import { bossSign } from '../../../src/game/online/foes';
import type { BossFall } from '../../../src/game/online/trips';
import type { Give } from '../owed';
import { type Champion, heirOf } from '../war/champions';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import type { Funds } from './funds';

/** What members get for something that their alliance has done together. */

interface Prize {
  /** What it is for: a lord has it once, with however many alliances he has done it. */
  readonly key: string;
  /** How often he may have it, where the day or the week brings it several times. */
  readonly times?: number;
  readonly coins?: number;
  readonly reward?: Reward;
  /** The place that the reward is for, from 1; of a feud 1 is the winner's and 2 the loser's. */
  readonly place?: number;
  /** Minutes of income for a boss of the alliance's own, by his place among those who struck it. */
  readonly boss?: {
    readonly tier: number;
    readonly minutes: number;
    readonly rank: number;
    readonly champion?: Champion | undefined;
    /** Missing in what an older server still owes. */
    readonly fall?: BossFall;
  };
  /** For the day's quests. */
  readonly gems?: number;
}

export type GivePrize = Give<Prize>;

const keysOf = ({ key, times = 1 }: Prize): string[] =>
  times > 1 ? Array.from({ length: times }, (_, i) => `${key}:${i + 1}`) : [key];

export const openPrizes = ({ play, gifts, gems, members }: AllyDesk, purse: Coins, funds: Funds): GivePrize =>
  play.owed<Prize>('alliance', (account, prize) => {
    const { coins, reward, place = 0, boss } = prize;
    const key = keysOf(prize).find((one) => !coins || purse.earn(account, coins, one));
    if (key === undefined) return;
    if (boss) {
      const { tier, minutes, rank, champion, fall } = boss;
      const { w, hero, income } = heirOf(play, account, champion);
      const ally = members.of(account)?.ally;
      const loot = ally ? funds.perks(ally).loot : 0;
      const rest = { mats: {}, relic: '', titan: 0, fame: 0, fall, coins };
      const gold = bossGold(minutes, income, loot);
      play.order(account, w, '_wbPrize', { boss: bossSign(tier), gold, rank, hero, ...rest });
    }
    if (reward) gifts.give(account, key, reward, { place, coins });
    if (prize.gems) gems.earn(account, 'aquest', prize.gems, key);
  });
