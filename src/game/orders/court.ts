import { HOUSING_LIMIT } from '../../core/formulas/cityrules';
import { isRecord } from '../../core/outside';
import { COURT_TOWER_ORDER } from '../../core/tables/courtgrid';
import type { CourtTeam } from '../../core/types/court';
import {
  drawFromStone,
  foundCourt,
  raiseCourtTower,
  raiseStone,
  raiseWorkshop,
  saveLayout,
  setGuards,
  setSiegeTeam,
  setStoneRate,
  usePlanSlot,
  wearStoneLook,
} from '../court/court';
import {
  type CourtWin,
  courtAnnounced,
  courtBond,
  courtHit,
  courtLock,
  courtPay,
  courtPrize,
  courtSieged,
  courtWin,
} from '../court/reports';
import { done, siegeToll } from './answers';
import { argEngineers, argFlag, argInt, argPos, argStr, argWithin, courtLayoutArg, listOf } from './args';
import { asked, BAD, free, ids, needed, oneOf, order, type Reader, within } from './order';

/** Heroes, guards and engines that besiege; null lets the city choose. */
const team: Reader<CourtTeam | null> = (value) => {
  if (value === null) return null;
  return isRecord(value) ? { h: ids(12)(value.h), w: ids(12)(value.w), e: argEngineers(value.e) } : BAD;
};

const win = needed((value): CourtWin | null => {
  if (!isRecord(value)) return null;
  return {
    foe: argStr(value.foe),
    stars: argWithin(value.stars, 0, 3),
    gold: argPos(value.gold),
    ley: argWithin(value.ley, 0, 1),
    hurt: ids(12)(value.hurt),
    until: argPos(value.until),
    crew: ids(12)(value.crew),
    mech: listOf(value.mech, 12).map((mech) =>
      isRecord(mech) ? { id: argInt(mech.id), f: Math.min(1, argPos(mech.f)) } : { id: Number.NaN, f: 0 },
    ),
    cost: argPos(value.cost),
    eng: argEngineers(value.eng),
    fix: argPos(value.fix),
    battle: argPos(value.battle),
    rating: argInt(value.rating) || 0,
  };
});

/** The Stone Court and its sieges. */
export const courtOrders = {
  kkOpen: order({}, ({ s }) => foundCourt(s)),
  kkUp: order({}, ({ s }) => raiseStone(s)),
  kkWs: order({}, ({ s }) => raiseWorkshop(s)),
  kkTUp: order({ kind: oneOf(COURT_TOWER_ORDER) }, ({ s }, { kind }) => raiseCourtTower(s, kind)),
  kkSet: free({ layout: needed(courtLayoutArg) }, ({ s }, { layout }) => saveLayout(s, layout)),
  kkGuards: free({ guards: ids(8) }, ({ s }, { guards }) => setGuards(s, guards)),
  kkPlan: order({ slot: argInt, save: argFlag }, ({ s }, { slot, save }) => usePlanSlot(s, slot, save)),
  kkDraw: free({ half: argFlag }, ({ s }, { half }) => drawFromStone(s, half)),
  kkRate: free({ percent: argInt }, ({ s }, { percent }) => setStoneRate(s, percent)),
  kkLook: free({ look: argInt }, ({ s }, { look }) => wearStoneLook(s, look)),
  kkTm: free({ team }, ({ s }, args) => setSiegeTeam(s, args.team)),

  /** Under attack: nothing can be changed for so many seconds. */
  _kkLock: order({ seconds: argPos, foe: argStr }, ({ s }, { seconds, foe }) => courtLock(s, seconds, foe)),
  /** A siege has been declared; 0 seconds call it off. */
  _kkAn: order({ seconds: argPos, foe: argStr }, ({ s }, { seconds, foe }) => courtAnnounced(s, seconds, foe)),
  /** It begins; `battle` can be watched. */
  _kkSg: order({ battle: argInt, foe: argStr }, ({ s }, { battle, foe }) => courtSieged(s, foe, battle)),
  /** An ally's stone has held. */
  _kkBond: order({ defender: argStr, foe: argStr }, ({ s }, { defender, foe }) => courtBond(s, defender, foe)),
  /** The stone was besieged: `share` of it was drained, `hurt` guards fell. `spare` only keeps its place. */
  _kkHit: asked(
    {
      foe: argStr,
      stars: within(0, 3),
      share: (value) => Math.min(1, argPos(value)),
      loss: (value) => ({ st: argPos(isRecord(value) ? value.st : 0) }),
      hurt: ids(8),
      until: argPos,
      now: argPos,
      spare: () => undefined,
      battle: argInt,
    },
    ({ s }, hit) => courtHit(s, hit),
    siegeToll,
  ),
  _kkWin: order({ win }, ({ root, s }, args) => courtWin(root, s, args.win)),
  _kkPay: asked({ gold: argPos }, ({ s }, { gold }) => courtPay(s, gold), done),
  _kkPrize: order(
    { period: argInt, league: argInt, rank: argInt, heroes: ids(HOUSING_LIMIT) },
    ({ s }, { period, league, rank, heroes }) => courtPrize(s, period, league || 0, rank || 0, heroes),
  ),
};
