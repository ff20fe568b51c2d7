import { grantChainCosmetic, grantCosmetics, listCosmetic } from '../../core/formulas/cosmrules';
import type { Hero } from '../../core/types/hero';
import {
  clearSale,
  freeSale,
  gainSale,
  lockSale,
  paySale,
  transferIn,
  transferKept,
  transferOut,
} from '../heroes/transfer';
import { assistAsk, assistHelp, payChest, payScout } from '../online/assist';
import { allianceCoinBuy } from '../online/season';
import { payAlliance, sendAllianceMats } from '../online/war';
import { caravanArrived, caravanHit, friendSend } from '../town/newage';
import { buildHelp, count, done, pair, sentItems } from './answers';
import { argFlag, argInt, argPos, argStr, argWithin, giftArg, lootArg } from './args';
import { amount, asked, maybe, needed, order, read, text, unread, within, wordOf } from './order';

const minutes = (value: unknown): number => argWithin(argInt(value) || 1, 1, 600);
const names = needed((value) => (Array.isArray(value) ? value.slice(0, 4).map(argStr).filter(Boolean) : null));

/** What passes between lords: dues of the alliance, build help, gifts, caravans, heroes and looks for sale. */
export const lordOrders = {
  // The alliance. Prices are minutes of income, but no less than `least` gold; the answer is what was paid

  _allyPay: asked(
    { minutes, least: argPos, kind: wordOf(['donate', 'found']), read },
    ({ root }, { minutes, least, kind, read }) => payAlliance(root, minutes, least, kind, read),
    count,
  ),
  _allyMats: asked({ id: argStr, n: amount }, ({ root }, { id, n }) => sendAllianceMats(root, id, n), count),
  /** For the War Chest or the banner. */
  _chestPay: asked(
    { minutes: argInt, kind: wordOf(['wch', 'bn']), read },
    ({ root, s }, { minutes, kind, read }) => payChest(root, s, minutes, kind, read),
    count,
  ),
  /** Bought with Alliance Coins: `banner`, `feud`, `titan`. */
  _akce: asked({ kind: argStr }, ({ root }, { kind }) => allianceCoinBuy(root, kind), done),

  /** Asks for help with a build: its kind, its level and the seconds left, or `nobuild`, `short`, `dup`. */
  _assistAsk: asked(
    { plot: argInt, request: argInt },
    ({ s }, { plot, request }) => assistAsk(s, plot, request),
    buildHelp,
  ),
  /** Seconds that the help has saved, and those left; `gone` when the build is over. */
  _assist: asked(
    { plot: argInt, request: argInt, helper: argStr },
    ({ s }, { plot, request, helper }) => assistHelp(s, plot, request, helper),
    pair,
  ),
  /** Answers the price and the level of the Lookout Tower; `road` says how many milliseconds he needs. */
  _scoutPay: asked(
    { minutes, least: argPos, foe: argStr, read, road: maybe(amount) },
    ({ s }, { minutes, least, foe, read }) => payScout(s, minutes, least, foe, read),
    pair,
  ),

  /** Ready for a server that tells of whom the city's people speak. */
  _foes: order({ names }, ({ root }, { names }) => {
    if (names.length > 0) root.foes = names;
    else delete root.foes;
  }),

  // Gifts and caravans

  /**
   * Takes a gift out of the city; the answer is what it really had. `to` is for the toast, `name` for the log, and `road` says
   * how many milliseconds a caravan needs.
   */
  _fsend: asked(
    {
      id: argInt,
      gold: amount,
      goods: (value: unknown) => giftArg({ goods: value }).goods ?? {},
      to: text(40),
      name: text(40),
      road: maybe(amount),
    },
    ({ s }, { gold, goods, name }) => friendSend(s, gold, goods, name),
    sentItems,
  ),
  /** `to`: one has come to this city, with its `load`; `from`: its own has arrived. */
  _caravan: asked(
    {
      direction: wordOf(['from', 'to']),
      name: text(40),
      fame: within(0, 10),
      robbed: argFlag,
      load: maybe(lootArg),
    },
    ({ s }, { direction, name, fame, robbed }) => caravanArrived(s, direction, name, fame, robbed),
    done,
  ),

  /** Somebody fell upon a caravan that went to `name`, or came from him; `by` is the robber's account. */
  _carHit: order(
    {
      direction: wordOf(['from', 'to']),
      name: text(40),
      foe: argStr,
      by: amount,
      won: argFlag,
      loot: lootArg,
      report: amount,
      // Whose heroes rode with it, how many of its guards and of those fell, and when it is there.
      escorts: maybe(text(80)),
      fell: maybe(amount),
      at: maybe(amount),
    },
    ({ s }, { direction, name, foe, won, loot }) => caravanHit(s, direction, name, foe, won ? loot : null),
  ),

  // A hero changes his lord. Each order answers in one word, the same one when it comes again

  _xfLock: asked(
    { hero: argInt, sale: argInt, buyer: argStr },
    ({ s }, { hero, sale, buyer }) => lockSale(s, hero, sale, buyer),
    done,
  ),
  _xfFree: asked({ hero: argInt, sale: argInt }, ({ s }, { hero, sale }) => freeSale(s, hero, sale), done),
  /** `p` the price, `c` the counter-offer with which his lord keeps him. */
  _xfPay: asked(
    { sale: argInt, gold: argPos, kind: wordOf(['p', 'c']), name: argStr },
    ({ s }, { sale, gold, kind, name }) => paySale(s, sale, gold, kind, name),
    done,
  ),
  _xfGo: asked(
    { hero: argInt, sale: argInt, buyer: argStr },
    ({ s }, { hero, sale }) => transferOut(s, hero, sale),
    done,
  ),
  /** `hero` is his record as the seller's city gave it away. */
  _xfIn: asked(
    { sale: argInt, hero: unread<Partial<Hero>>, gold: argPos, seller: argStr },
    ({ s }, { sale, hero, gold, seller }) => transferIn(s, sale, hero, gold, seller),
    done,
  ),
  _xfKeep: asked(
    { hero: argInt, sale: argInt, gold: argPos },
    ({ s }, { hero, sale, gold }) => transferKept(s, hero, sale, gold),
    done,
  ),
  /** `s` the seller's gold, `b` the buyer's back, `r` a counter-offer back. */
  _xfGain: asked(
    { sale: argInt, gold: argPos, kind: wordOf(['s', 'b', 'r']), name: argStr },
    ({ s }, { sale, gold, kind, name }) => gainSale(s, sale, gold, kind, name),
    done,
  ),
  _xfClr: order({ sale: argInt }, ({ s }, { sale }) => clearSale(s, sale)),

  // Looks bought with tokens: from the showcase, from another lord, and given to be sold. `n` numbers the purchase

  _tok: asked({ n: argInt, look: argStr }, ({ root }, { look }) => grantChainCosmetic(root, look), done),
  _tokMk: asked({ n: argInt, look: argStr }, ({ root }, { look }) => grantChainCosmetic(root, look), done),
  _tokOff: asked({ n: argInt, look: argStr }, ({ root }, { look }) => listCosmetic(root, look), done),
  /** All that the lord owns; it replaces the city's list. */
  _cosOwn: order(
    { looks: unread<{ readonly own: readonly string[]; readonly skins?: readonly string[] }> },
    ({ root }, { looks }) => grantCosmetics(root, looks),
  ),
};
