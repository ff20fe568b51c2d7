import { isRecord } from '../../core/outside';
import { callDiggers, cancelDigNotice, diggersBack, postDigNotice } from '../keep/dig';
import { keepAncientSkill, keepDue, keepHurt, keepSeal, keepStay, STAYS, setKeepShares } from '../keep/keeps';
import {
  addGladiatorTier,
  applyPvpResult,
  callHeroes,
  grantThroneTitle,
  HILLS_BONUS_MAX,
  healWounds,
  PVP_TACTICS,
  payWarDeclaration,
  pvpTeamSide,
  setHillBonus,
  setPvpTactic,
  setPvpTeam,
} from '../online/pvp';
import { arenaSide, count, heroIds, pair } from './answers';
import { argInt, argNum, argPos, argStr, pvpResultArg } from './args';
import { bothCities } from './cities';
import { asked, free, ids, needed, oneOf, order, read, unread, within } from './order';

/** The Great Keep and the Sister Keep. */
const keep = (value: unknown): 0 | 1 => (argInt(value) === 1 ? 1 : 0);
const minutes = (value: unknown): number => within(1, 600)(argInt(value) || 1);
/** Wounds that end before this time are healed; -1 heals all. */
const until = (value: unknown): number => (argNum(value) < 0 ? -1 : argPos(value));

/** When each of them is needed, by his id, in server ms. */
function hours(value: unknown): Record<string, number> {
  const all = isRecord(value) ? Object.entries(value).slice(0, 64) : [];
  return Object.fromEntries(all.map(([hero, at]) => [hero, argPos(at)]));
}

/** The New Realm's battles between lords: arena, fields, hills, throne, and the Sky Keeps with their mine. */
export const leagueOrders = {
  pvpTeam: free({ heroes: ids(10) }, ({ s }, { heroes }) => setPvpTeam(s, heroes)),
  pvpTac: free({ tactic: oneOf(PVP_TACTICS) }, ({ s }, { tactic }) => setPvpTactic(s, tactic)),

  /** The team that the city sends into the arena now. */
  _pvpGo: asked({}, ({ s }) => pvpTeamSide(s), arenaSide),
  _pvpRes: order({ result: needed(pvpResultArg) }, ({ s }, { result }) => applyPvpResult(s, result)),
  /** The price of a declared war, in minutes of income, but no less than `least` gold. */
  _pvpPay: asked(
    { minutes, least: argPos, read },
    ({ root }, { minutes, least, read }) => payWarDeclaration(root, minutes, least, read),
    count,
  ),
  /** Gladiator Armour: answers its new tier. */
  _glad: asked({ hero: argInt }, ({ s }, { hero }) => addGladiatorTier(s, hero), count),
  _heal: order({ until }, (ctx, args) => bothCities(ctx, (city) => healWounds(city, args.until))),
  _hills: order({ share: argPos }, ({ s }, { share }) => setHillBonus(s, Math.min(HILLS_BONUS_MAX, share))),
  /** When its heroes are needed in the New Realm. */
  _due: order({ night: argPos, due: hours }, ({ s }, { night, due }) => callHeroes(s, night, due)),
  /** An empty title takes back the one that the city has. */
  _title: order({ title: unread<string>, until: argPos }, ({ s }, args) => grantThroneTitle(s, args.title, args.until)),

  // Sky Keeps

  /** What the city owes of its income to the holders of both keeps, and what its own alliance gains by a keep. */
  _keep: order({ great: argPos, sister: argPos, bonus: argPos }, ({ s }, { great, sister, bonus }) =>
    setKeepShares(s, great, sister, bonus),
  ),
  /** Hands over what the city has put aside for both keeps. */
  _keepDue: asked({}, ({ s }) => keepDue(s), pair),
  _keepHurt: order({ keep, heroes: ids(64), until: argPos }, ({ s }, args) =>
    keepHurt(s, args.keep, args.heroes, args.until),
  ),
  _keepStay: order({ keep, why: oneOf(STAYS) }, ({ s }, args) => keepStay(s, args.keep, args.why)),
  _keepSeal: asked({ hero: argInt }, ({ s }, { hero }) => keepSeal(s, hero), count),
  /** The last boss of a keep fell; `boss` names it. */
  _keepKadim: order({ keep, boss: argStr, heroes: ids(16) }, ({ s }, args) =>
    keepAncientSkill(s, args.keep, args.boss, args.heroes),
  ),

  digNotice: order({ wage: argNum }, ({ s }, { wage }) => postDigNotice(s, wage)),
  digCancel: order({}, ({ s }) => cancelDigNotice(s)),
  /** Hires up to `count` diggers for a shift that ends at `time`. */
  _digCall: asked(
    { keep, count: within(0, 8), time: argPos },
    ({ s }, args) => callDiggers(s, args.keep, args.count, args.time),
    heroIds,
  ),
  _digBack: order({ heroes: ids(64) }, ({ s }, { heroes }) => diggersBack(s, heroes)),
};
