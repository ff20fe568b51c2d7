import { turnMoon } from '../../core/tables/moon';
import type { City } from '../../core/types/city';
import {
  buyCubeItem,
  openCubeBridge,
  pickCubeGoal,
  raiseCubeSchema,
  raiseCubeSmith,
  raiseCubeWard,
  setCubeFocus,
  setCubeQuota,
  wearCubeLook,
} from '../cube/lord';
import { advanceCube } from '../cube/phases';
import { callLich } from '../defence/lich';
import {
  claimLogin,
  claimPack,
  claimPack2,
  claimQuest,
  claimQuestChest,
  claimWeeklyChest,
  claimWeeklyQuest,
  dayRollover,
  spinWheel,
} from '../goals/daily';
import { rewardCity } from '../goals/rewards';
import { endBuilder, GEM_SPENDS, spendGems } from '../online/gems';
import { seasonAwards } from '../online/season';
import { claimRedo, doubleOffline } from '../step/awaygold';
import { openWeaponChest, receiveGift, SKIP_SECS, useSkip } from '../town/storage';
import { gemsUsed } from './answers';
import { argFlag, argInt, argNum, argPos, argStr, argText, giftArg } from './args';
import { bothCities } from './cities';
import { amount, asked, figure, free, keyOf, many, maybe, oneOf, order, text, unread } from './order';

const moonTurns = order({ period: figure }, ({ root }, { period }) => turnMoon(root, Math.trunc(period)));
const cubeTurns = order({ phase: figure }, ({ root }, { phase }) => advanceCube(root, Math.trunc(phase)));

function setLiveEvent(city: City, event: number): void {
  if (Number.isNaN(event)) delete city.live;
  else city.live = event;
}

/** What the days, weeks and events bring: rewards, gifts, gems, the moon, the Cube Realm. */
export const calendarOrders = {
  dLogin: free({}, ({ root }) => claimLogin(root, rewardCity(root))),
  dPack: free({}, ({ root }) => claimPack(root, rewardCity(root))),
  dPack2: free({}, ({ root }) => claimPack2(root, rewardCity(root))),
  dQuest: free({ quest: argInt }, ({ root }, { quest }) => claimQuest(root, rewardCity(root), quest)),
  wQuest: free({ quest: argInt }, ({ root }, { quest }) => claimWeeklyQuest(root, rewardCity(root), quest)),
  dChest: free({}, ({ root }) => claimQuestChest(root, rewardCity(root))),
  wChest: free({}, ({ root }) => claimWeeklyChest(root, rewardCity(root))),
  dSpin: free({}, ({ root }) => spinWheel(root, rewardCity(root))),
  dSkip: many({ kind: keyOf(SKIP_SECS), plot: maybe(argInt) }, ({ root, s }, { kind, plot }) =>
    useSkip(root, s, kind, plot ?? -1),
  ),
  dDouble: free({}, ({ root, offRep }) => doubleOffline(root, offRep)),
  dRedo: free({}, ({ root }) => claimRedo(root)),
  openChest: many({ hero: argInt }, ({ root, s }, { hero }) => openWeaponChest(root, s, hero)),
  lich: free({ day: argStr }, ({ root }, { day }) => callLich(root, day)),

  kupQuota: free({ n: argInt }, ({ s }, { n }) => setCubeQuota(s, n)),
  kupFocus: free({ n: argInt }, ({ s }, { n }) => setCubeFocus(s, n)),
  kupSchema: order({ n: argInt }, ({ s }, { n }) => raiseCubeSchema(s, n)),
  kupGoal: free({ n: argInt }, ({ s }, { n }) => pickCubeGoal(s, n)),
  kupSmith: order({}, ({ s }) => raiseCubeSmith(s)),
  kupWard: order({}, ({ s }) => raiseCubeWard(s)),
  kupBridge: order({}, ({ s }) => openCubeBridge(s)),
  kupBuy: order({ item: argStr }, ({ root, s }, { item }) => buyCubeItem(root, s, item)),
  kupLook: free({ look: argStr }, ({ s }, { look }) => wearCubeLook(s, look)),

  kup: cubeTurns,
  _kup: cubeTurns,
  /** Ready for a page that turns the moon by itself. */
  evzone: moonTurns,
  _evzone: moonTurns,
  /** True when the city has come to a new day. */
  _day: order({ day: argStr, bless: argFlag }, ({ root }, { day, bless }) => dayRollover(root, day, bless)),
  /** The event of the week by its place in `LIVE_EVENTS`. */
  _live: order({ event: argNum }, (ctx, { event }) => bothCities(ctx, (city) => setLiveEvent(city, event))),
  /** The `gems` that come with them are in his purse; the card names them. */
  _season: order({ season: argInt, awards: unread<readonly string[]>, gems: argPos }, ({ root }, { season, awards }) =>
    seasonAwards(root, season, awards),
  ),

  /**
   * A city takes each `id` once. The message comes in both languages, `from` is empty for one of the server's own. `why`
   * names a prize, and `place` the one that it is given for; the `coins` that come with it are his alliance's.
   */
  _gift: order(
    {
      id: argInt,
      reward: giftArg,
      tr: argText,
      en: argText,
      from: text(40),
      why: maybe(text(20)),
      place: maybe(amount),
      coins: maybe(amount),
    },
    ({ root, s }, { id, reward, ...words }) => receiveGift(root, s, id, reward, words),
  ),
  /** Something bought with gems: `value` is what the kind needs, `paid` what the server has charged. */
  _gem: asked(
    { id: argInt, kind: oneOf(GEM_SPENDS), value: argNum, paid: amount },
    ({ root, s }, { kind, value, paid }) => spendGems(root, s, kind, value, paid),
    gemsUsed,
  ),
  _xbEnd: order({ time: argPos }, ({ root }, { time }) => endBuilder(root, time)),
};
