import { HOUSING_LIMIT } from '../../core/formulas/cityrules';
import type { SiteLand } from '../../core/map/land';
import { BUILDINGS } from '../../core/tables/buildings';
import { orbitalStrike } from '../defence/orbit';
import { buildWallAddon, repairSection, repairWall, toggleGates, upgradeWall } from '../defence/wall';
import { pourOil } from '../defence/walltowers';
import { keepBuilt } from '../goals/quests';
import { setMechSales, setMechSubsidy } from '../heroes/mech';
import { holdWarp, sendAll, sendWarp } from '../heroes/warp';
import { setMoonRule, setZoneRule, zonePick } from '../heroes/zonerules';
import { setMineBonus } from '../hunt/depths';
import { raiseLairBounty } from '../hunt/lairs';
import { setTensionCap, skyFrontZone } from '../hunt/tension';
import { buildImprovement, removeImprovement } from '../land/improvements';
import { placeSite, setTerritory } from '../land/land';
import {
  buildOnPlot,
  cancelBuild,
  demolishPlot,
  finishNow,
  GUILD_FOCUS,
  grandBounty,
  movePlot,
  setBounty,
  setFocus,
  unlockZone,
  upgradePlot,
} from '../town/build';
import { fundCasino, setCasino } from '../town/casino';
import { hireGuard } from '../town/guests';
import { foundRealm } from '../town/lord';
import { buildWonder } from '../town/wonder';
import { argFlag, argInt, argNum, argStr } from './args';
import { amount, figure, free, ids, keyOf, many, maybe, oneOf, order, unread } from './order';
import { countSpending } from './spending';

/** The city's ground: its buildings, walls and zones, and the land around it. */
export const cityOrders = {
  found: order({ place: argStr }, ({ s }, { place }) => foundRealm(s, place)),
  warpHold: free({ hero: argInt }, ({ s }, { hero }) => holdWarp(s, hero)),
  warpSend: order({ hero: argInt }, ({ s }, { hero }) => sendWarp(s, hero)),
  warpAll: order({ heroes: ids(HOUSING_LIMIT) }, ({ s }, { heroes }) => sendAll(s, heroes)),

  build: order({ plot: argInt, kind: keyOf(BUILDINGS) }, ({ s }, { plot, kind }) => buildOnPlot(s, plot, kind)),
  upgrade: order({ plot: argInt }, ({ s }, { plot }) => upgradePlot(s, plot)),
  demolish: order({ plot: argInt }, ({ s, root }, { plot }) => keepBuilt(root, () => demolishPlot(s, plot))),
  cancelBuild: order({ plot: argInt }, ({ s }, { plot }) => cancelBuild(s, plot)),
  finishNow: order({ plot: argInt }, ({ s }, { plot }) => finishNow(s, plot)),
  move: order({ from: argInt, to: argInt }, ({ s }, { from, to }) => movePlot(s, from, to)),
  focus: order({ plot: argInt, focus: oneOf(GUILD_FOCUS) }, ({ s }, { plot, focus }) => setFocus(s, plot, focus)),

  unlock: order({ zone: argInt }, ({ s }, { zone }) => unlockZone(s, zone)),
  bounty: many({ zone: argInt, gold: amount }, (ctx, { zone, gold }) =>
    countSpending(ctx, 'bounty', setBounty(ctx.s, zone, gold), gold > 0),
  ),
  grandBounty: order({ zone: argInt }, (ctx, { zone }) => countSpending(ctx, 'bounty', grandBounty(ctx.s, zone))),
  lairBounty: many({}, (ctx) => countSpending(ctx, 'bounty', raiseLairBounty(ctx.s))),
  skyCap: free({ cap: argInt, zone: maybe(argInt) }, ({ s }, { cap, zone }) =>
    setTensionCap(s, zone ?? skyFrontZone(s), cap),
  ),
  zRule: free({ zone: argInt, mode: argInt, cap: argInt }, ({ s }, { zone, mode, cap }) =>
    setZoneRule(s, zone, mode, cap || 0),
  ),
  zPick: free({ zone: argInt, heroes: ids(60) }, ({ s }, { zone, heroes }) => zonePick(s, zone, heroes)),
  zMoon: free({ on: argFlag }, ({ s }, { on }) => setMoonRule(s, on)),

  wallUp: order({}, ({ s }) => upgradeWall(s)),
  wallFix: many({}, ({ s }) => repairWall(s)),
  gates: free({}, ({ s }) => toggleGates(s)),
  secFix: many({ section: argInt }, ({ s }, { section }) => repairSection(s, section)),
  moatUp: order({}, ({ s }) => buildWallAddon(s, 'moat')),
  spikeUp: order({}, ({ s }) => buildWallAddon(s, 'spike')),
  oil: order({}, ({ s }) => pourOil(s)),
  orbit: order({}, ({ s }) => orbitalStrike(s)),
  hireGuard: order({}, ({ s }) => hireGuard(s)),

  wonder: order({ id: argStr }, ({ root, s }, { id }) => buildWonder(root, s, id)),
  mechSub: free({ percent: argInt }, ({ s }, { percent }) => setMechSubsidy(s, percent)),
  mechSale: free({ on: argFlag }, ({ s }, { on }) => setMechSales(s, on)),
  minePrim: free({ percent: argInt }, ({ s }, { percent }) => setMineBonus(s, percent)),
  /** Entry fee and jackpot; one that is missing follows the heroes' purses. */
  casino: free({ fee: maybe(figure), pot: maybe(figure) }, ({ s }, { fee, pot }) =>
    setCasino(s, fee ?? null, pot ?? null),
  ),
  casFund: order({ gold: argNum }, ({ s }, { gold }) => fundCasino(s, gold)),

  tesis: order({ hex: argInt, kind: argStr }, ({ root }, { hex, kind }) => buildImprovement(root, hex, kind)),
  tesisYik: order({ hex: argInt }, ({ root }, { hex }) => removeImprovement(root, hex)),
  setActive: free({ city: argInt }, ({ root }, { city }) => {
    if (city === 1 && root.realm) root.active = 1;
    else delete root.active;
  }),

  _site: order({ x: argNum, y: argNum }, ({ root }, { x, y }) => placeSite(root, x, y)),
  _terr: order({ land: unread<SiteLand | null> }, ({ root }, { land }) => setTerritory(root, land)),
};
