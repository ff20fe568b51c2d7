/*
 * Turns a command name with untyped arguments into a call of a game rule on a city.
 * dispatchCommand finds the handler in commandTable, picks the home city or the New Realm,
 * refreshes shared state and then runs the handler. Handlers read their arguments by position,
 * convert or limit them, and answer badCommand when a value fits no known choice. Rules that
 * concern both cities, or the home city whatever the target, work on root, the others on s. The
 * result travels back unchanged, except that undefined becomes null.
 */
import { BUILDINGS } from '../core/buildings';
import { cityChanged } from '../core/city';
import { pickTitle } from '../core/collection';
import {
  buyCosmeticGold,
  grantChainCosmetic,
  grantCosmetics,
  grantRedNightCosmetic,
  listCosmetic,
  markCosmeticsSeen,
  selectCosmetic,
} from '../core/cosmrules';
import { KK_TOWER_KINDS } from '../core/courtgrid';
import { GOOD_BY_ID } from '../core/goods';
import { turnMoon } from '../core/moon';
import type { City } from '../core/types/city';
import type { OfflineReport } from '../core/types/report';
import { buildWallAddon, repairSection, repairWall, toggleGates, upgradeWall } from '../core/wall';
import { fundCasino, setCasino } from '../sim/casino';
import { setMineBonus } from '../sim/depths';
import { monstersChanged } from '../sim/fieldlists';
import { hireGuard } from '../sim/guests';
import { innAccept, innRecall, innRefuse } from '../sim/inn';
import { raiseLairBounty } from '../sim/lairs';
import { useRoadsOf } from '../sim/routing';
import { setTensionCap, skyFrontZone } from '../sim/tension';
import {
  clearSale,
  freeSale,
  gainSale,
  lockSale,
  paySale,
  transferIn,
  transferKept,
  transferOut,
} from '../sim/transfer';
import { pourOil } from '../sim/walltowers';
import { holdWarp, sendWarp } from '../sim/warp';
import { pickChampion } from './arena';
import {
  argEngineers,
  argFlag,
  argInt,
  argInts,
  argKey,
  argNum,
  argOneOf,
  argPos,
  argStr,
  argText,
  argWithin,
  badCommand,
  courtLayoutArg,
  fighterListArg,
  giftArg,
  lootArg,
  matsArg,
  pvpResultArg,
} from './args';
import { assistAsk, assistHelp, payChest, payScout } from './assist';
import { claimRedo, doubleOffline } from './awaygold';
import { blackRaidFight, blackRaidHurt } from './blackraid';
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
} from './build';
import { chooseEventAnswer, setEventPick } from './cityevents';
import {
  courtAnnounced,
  courtBond,
  courtHit,
  courtLock,
  courtPay,
  courtPrize,
  courtSieged,
  courtWin,
  kkDraw,
  kkGuards,
  kkLook,
  kkOpen,
  kkPlan,
  kkRate,
  kkSet,
  kkTm,
  kkTUp,
  kkUp,
  kkWs,
} from './court';
import {
  claimLogin,
  claimPack,
  claimPack2,
  claimQuest,
  claimQuestChest,
  claimWeeklyChest,
  claimWeeklyQuest,
  countDecision,
  dayRollover,
  spinWheel,
} from './daily';
import { callDiggers, cancelDigNotice, diggersBack, postDigNotice } from './dig';
import { openDungeon } from './dungeonrun';
import { endBuilder, isGemSpend, spendGems } from './gems';
import { announceGood, changeOffer, useStoredGood } from './goods';
import { buildImprovement, removeImprovement } from './improvements';
import {
  kupBuy,
  openCubeBridge,
  pickCubeGoal,
  raiseCubeSchema,
  raiseCubeSmith,
  raiseCubeWard,
  setCubeFocus,
  setCubeQuota,
  wearCubeLook,
} from './kup/lord';
import { advanceCube } from './kup/phases';
import { placeSite, setTerritory } from './land';
import { callLich } from './lich';
import { buyProject, foundRealm, giveGift, issueEdict, retireHero, setPrice, setTax } from './lord';
import { setMechSales, setMechSubsidy } from './mech';
import { declareAssault, raiseMissionPrize, rushMission, sendMission } from './missioncmd';
import { buyAgeNode, caravanArrived, friendSend, startNewAge } from './newage';
import { orbitalStrike } from './orbit';
import { dropParty, kickFromParty, leadParty, makeParty, upgradeHearth } from './partycmd';
import {
  addGladiatorTier,
  applyPvpResult,
  grantThroneTitle,
  healWounds,
  isPvpTactic,
  payWarDeclaration,
  pvpTeamSide,
  setHillBonus,
  setPvpTactic,
  setPvpTeam,
} from './pvp';
import { defendRaid } from './raiddefence';
import { allianceCoinBuy, nestPrize, nestReport, seasonAwards } from './season';
import { keepDue, keepHurt, keepKadim, keepSeal, setKeepShares } from './skykeeps';
import { openWeaponChest, receiveGift, SKIP_SECS, useSkip } from './storage';
import { abyssReturn, abyssSend, bossPrize, bossTripReport } from './trips';
import {
  ATTACK_TACTICS,
  DEFENCE_TACTICS,
  enginesArg,
  helpReport,
  isRaidTarget,
  marchOut,
  movesArg,
  musterHeroes,
  partyReturns,
  payAlliance,
  raidReport,
  raiseShield,
  ringBell,
  sendAllianceMats,
  setBell,
  unlockFallen,
} from './war';
import { buildWonder } from './wonder';
import { setMoonRule, setZoneRule, zonePick } from './zonerules';

/**
 * When the target is the home city, root and s are the same object, so a handler that changes both
 * is changing one city.
 */
export interface CommandContext {
  root: City;
  /** The city the command is meant for: the home city or the one of the New Realm. */
  s: City;
  /**
   * Read by dDouble, which passes it to doubleOffline. It is null unless the caller of
   * dispatchCommand supplies a report.
   */
  offRep: OfflineReport | null;
}

/** Nothing is success, a text is the reason of a refusal, anything else is a result that the caller uses. */
export type CommandResult = unknown;
/**
 * Arguments stay unknown on purpose of the type: a handler has to convert or test a value before a
 * typed rule accepts it. Absent trailing arguments arrive as undefined.
 */
type Handler = (ctx: CommandContext, ...args: unknown[]) => CommandResult;

/**
 * The shift by zero forces the number into the unsigned 32-bit range, so -1 becomes 4294967295.
 * NaN falls back to 0 first.
 */
const unsigned = (v: unknown): number => (argInt(v) || 0) >>> 0;
/**
 * Zero and NaN count as one minute. The limits handed on are 1 and 600, so a duration of nothing
 * can't come out of an unreadable argument.
 */
const minutesArg = (v: unknown): number => argWithin(argInt(v) || 1, 1, 600);
/**
 * Zero, false and the empty text are given values here, which is why handlers use this instead of
 * a plain truth test.
 */
const missing = (v: unknown): boolean => v === null || v === undefined;
/** A value that may be left out; anything else must be a number. */
const maybeNum = (v: unknown): number | null => (missing(v) ? null : argNum(v));
/**
 * The lower limit is 0 and the caller names the highest outcome code its rule knows: 2 for boss
 * trips, 3 for nests.
 */
const outcomeArg = (v: unknown, most: number): number => argWithin(v, 0, most);

/**
 * Ignores ctx.s, so the rule reaches both cities whichever one the command was aimed at, and the
 * home city goes first. Whatever the rule returns is dropped and the answer is null, which means
 * success.
 */
function bothCities(ctx: CommandContext, rule: (city: City) => void): null {
  rule(ctx.root);
  if (ctx.root.realm) rule(ctx.root.realm);
  return null;
}

/** Daily quests count the lord's spending on bounties and edicts. */
function countSpending(ctx: CommandContext, kind: 'bounty' | 'edict', result: CommandResult, counts = true) {
  // A missing result means success, so a refused purchase doesn't advance the quest. The count
  // goes to root even when the gold was spent in the New Realm, and the result is passed on
  // untouched either way.
  if (missing(result) && counts) countDecision(ctx.root, kind);
  return result;
}

/**
 * Handlers that take s follow the city the player has targeted; those that take root act on the
 * home city even when the target is the New Realm. Choose between them with care when adding a
 * command, because both have the type City and the compiler can't notice a mix-up.
 */
const playerCommands: Record<string, Handler> = {
  found: ({ s }, name) => foundRealm(s, argStr(name)),
  warpHold: ({ s }, hero) => holdWarp(s, argInt(hero)),
  warpSend: ({ s }, hero) => sendWarp(s, argInt(hero)),

  build: ({ s }, plot, kind) => {
    // The kind has to be a key of BUILDINGS. An unknown one is refused here, before buildOnPlot
    // could use it to look anything up.
    const known = argKey(kind, BUILDINGS);
    return known ? buildOnPlot(s, argInt(plot), known) : badCommand();
  },
  upgrade: ({ s }, plot) => upgradePlot(s, argInt(plot)),
  demolish: ({ s }, plot) => demolishPlot(s, argInt(plot)),
  cancelBuild: ({ s }, plot) => cancelBuild(s, argInt(plot)),
  finishNow: ({ s }, plot) => finishNow(s, argInt(plot)),
  move: ({ s }, from, to) => movePlot(s, argInt(from), argInt(to)),
  unlock: ({ s }, zone) => unlockZone(s, argInt(zone)),
  bounty: (ctx, zone, gold) => {
    // Negative and unreadable amounts become 0. A sum of 0 still reaches setBounty, but it isn't
    // counted as spending: -50 turns into 0, and sum > 0 is then false.
    const sum = Math.max(0, argInt(gold) || 0);
    return countSpending(ctx, 'bounty', setBounty(ctx.s, argInt(zone), sum), sum > 0);
  },
  grandBounty: (ctx, zone) => countSpending(ctx, 'bounty', grandBounty(ctx.s, argInt(zone))),
  focus: ({ s }, plot, focus) => {
    const known = argOneOf(focus, GUILD_FOCUS);
    return known ? setFocus(s, argInt(plot), known) : badCommand();
  },

  // An amnesty goes through issueEdict like other edicts but is left out of the daily quest count.
  edict: (ctx, id) => countSpending(ctx, 'edict', issueEdict(ctx.s, argStr(id)), id !== 'amnesty'),
  // Two branches exist, and whatever isn't exactly 'b' is taken as 'a', a missing argument
  // included.
  project: ({ s }, id, branch) => buyProject(s, argStr(id), branch === 'b' ? 'b' : 'a'),
  gift: (ctx, hero) => countSpending(ctx, 'bounty', giveGift(ctx.s, argInt(hero))),
  retire: ({ s }, hero) => retireHero(s, argInt(hero)),
  tax: ({ s }, rate) => {
    // An unreadable rate leaves the tax as it is and still answers null. The test matters because
    // NaN stored in a city would spread through every sum that uses it.
    if (!Number.isNaN(argNum(rate))) setTax(s, argNum(rate));
    return null;
  },
  price: ({ s }, factor) => {
    // Same treatment as the tax: NaN is dropped without a refusal.
    if (!Number.isNaN(argNum(factor))) setPrice(s, argNum(factor));
    return null;
  },

  wonder: ({ root, s }, id) => buildWonder(root, s, argStr(id)),
  wallUp: ({ s }) => upgradeWall(s),
  wallFix: ({ s }) => repairWall(s),
  gates: ({ s }) => toggleGates(s),
  secFix: ({ s }, section) => repairSection(s, argInt(section)),
  moatUp: ({ s }) => buildWallAddon(s, 'moat'),
  spikeUp: ({ s }) => buildWallAddon(s, 'spike'),
  oil: ({ s }) => pourOil(s),
  orbit: ({ s }) => orbitalStrike(s),
  hireGuard: ({ s }) => hireGuard(s),

  // Improvements, ages, titles and cosmetics in this group take root, so they belong to the home
  // city's record even if the player is in the New Realm.
  tesis: ({ root }, hex, kind) => buildImprovement(root, argInt(hex), argStr(kind)),
  tesisYik: ({ root }, hex) => removeImprovement(root, argInt(hex)),
  newAge: ({ root }, confirmed) => startNewAge(root, argFlag(confirmed)),
  ageBuy: ({ root }, node, confirmed) => buyAgeNode(root, argStr(node), argFlag(confirmed)),
  title: ({ root }, id) => pickTitle(root, argStr(id)),
  cosmSel: ({ root }, slot, id) => selectCosmetic(root, argStr(slot), argStr(id)),
  cosGold: ({ root, s }, id) => buyCosmeticGold(root, s, argStr(id)),
  cosmSeen: ({ root }) => {
    markCosmeticsSeen(root);
    return null;
  },

  pick: ({ s }, hero) => pickChampion(s, argInt(hero)),
  arenaSeen: ({ s }) => {
    // Clears the flag directly and has no way to refuse, so sending it twice does no harm.
    s.arena.pending = false;
    return null;
  },
  assault: ({ s }, lord) => declareAssault(s, argInt(lord)),
  misSend: ({ s }, mission, heroes) => sendMission(s, argInt(mission), argInts(heroes, 12)),
  misRush: ({ s }, mission) => rushMission(s, argInt(mission)),
  misPrize: (ctx, mission) => countSpending(ctx, 'bounty', raiseMissionPrize(ctx.s, argInt(mission))),
  evChoice: ({ s }, choice) => chooseEventAnswer(s, argInt(choice)),
  // A missing choice is passed as null instead of going through argInt, so the rule can tell no
  // choice apart from choice 0.
  evPick: ({ root, s }, id, choice) => setEventPick(root, s, argStr(id), missing(choice) ? null : argInt(choice)),

  offer: ({ s }, good, direction) => {
    const known = argKey(good, GOOD_BY_ID);
    // The direction shrinks to one step: 25 becomes 1, -3 becomes -1, and NaN becomes 0. The
    // client can't change the offer by more than a step per command this way.
    return known ? changeOffer(s, known, Math.sign(argNum(direction)) || 0) : badCommand();
  },
  announce: ({ s }, good) => {
    const known = argKey(good, GOOD_BY_ID);
    return known ? announceGood(s, known) : badCommand();
  },
  useGood: ({ s }, good, hero) => {
    const known = argKey(good, GOOD_BY_ID);
    // An absent hero stays undefined, which keeps it distinct from a hero whose id is 0.
    return known ? useStoredGood(s, known, missing(hero) ? undefined : argInt(hero)) : badCommand();
  },

  ptMake: ({ s }, heroes) => makeParty(s, argInts(heroes, 6)),
  ptUp: ({ s }, upgrade) => upgradeHearth(s, argStr(upgrade)),
  ptDrop: ({ s }, party) => dropParty(s, argInt(party)),
  ptLead: ({ s }, party, hero) => leadParty(s, argInt(party), argInt(hero)),
  ptKick: ({ s }, party, hero) => kickFromParty(s, argInt(party), argInt(hero)),
  mechSub: ({ s }, percent) => setMechSubsidy(s, argInt(percent)),
  mechSale: ({ s }, on) => setMechSales(s, argFlag(on)),
  // An unreadable prize becomes 0. Unlike bounty, the opening counts as spending whenever it
  // succeeds, whatever the prize.
  tzOpen: (ctx, dungeon, prize) =>
    countSpending(ctx, 'bounty', openDungeon(ctx.s, argInt(dungeon), argNum(prize) || 0)),

  kupQuota: ({ s }, n) => setCubeQuota(s, argInt(n)),
  kupFocus: ({ s }, n) => setCubeFocus(s, argInt(n)),
  kupSchema: ({ s }, n) => raiseCubeSchema(s, argInt(n)),
  kupGoal: ({ s }, n) => pickCubeGoal(s, argInt(n)),
  kupSmith: ({ s }) => raiseCubeSmith(s),
  kupWard: ({ s }) => raiseCubeWard(s),
  kupBridge: ({ s }) => openCubeBridge(s),
  kupBuy: ({ root, s }, item) => kupBuy(root, s, argStr(item)),
  kupLook: ({ s }, look) => wearCubeLook(s, argStr(look)),
  // The type is tested before argInt, so a text such as '3' is refused instead of being converted.
  // The _kup command forwards here and gets the same test.
  kup: ({ root }, phase) => (typeof phase === 'number' ? advanceCube(root, argInt(phase)) : badCommand()),
  evzone: ({ root }, period) => (typeof period === 'number' ? turnMoon(root, argInt(period)) : badCommand()),

  innOk: ({ s }, guest, gift) => innAccept(s, argInt(guest), argFlag(gift)),
  innNo: ({ s }, guest) => innRefuse(s, argInt(guest)),
  innBack: ({ s }, guest) => innRecall(s, argInt(guest)),
  zRule: ({ s }, zone, rule, value) => setZoneRule(s, argInt(zone), argInt(rule), argInt(value) || 0),
  zPick: ({ s }, zone, heroes) => zonePick(s, argInt(zone), argInts(heroes, 60)),
  zMoon: ({ s }, on) => setMoonRule(s, argFlag(on)),
  lairBounty: (ctx) => countSpending(ctx, 'bounty', raiseLairBounty(ctx.s)),
  casino: ({ s }, fee, pot) => {
    const [f, j] = [maybeNum(fee), maybeNum(pot)];
    // A fee or pot left out arrives as null and passes. If either one is NaN the whole command is
    // refused, so the two settings are never half applied.
    return Number.isNaN(f) || Number.isNaN(j) ? badCommand() : setCasino(s, f, j);
  },
  casFund: ({ s }, gold) => fundCasino(s, argNum(gold)),
  // Without a zone the cap applies to the one skyFrontZone picks for this city. Zone 0 counts as
  // given.
  skyCap: ({ s }, cap, zone) => setTensionCap(s, missing(zone) ? skyFrontZone(s) : argInt(zone), argInt(cap)),
  minePrim: ({ s }, n) => setMineBonus(s, argInt(n)),
  setActive: ({ root }, target) => {
    // The home city is stored as the absence of the field, not as 0. Asking for the New Realm
    // before it exists ends in the same place as asking for the home city.
    if (argInt(target) === 1 && root.realm) root.active = 1;
    else delete root.active;
    return null;
  },

  dLogin: ({ root, s }) => claimLogin(root, s),
  dPack: ({ root, s }) => claimPack(root, s),
  dPack2: ({ root, s }) => claimPack2(root, s),
  dQuest: ({ root, s }, quest) => claimQuest(root, s, argInt(quest)),
  wQuest: ({ root, s }, quest) => claimWeeklyQuest(root, s, argInt(quest)),
  dChest: ({ root, s }) => claimQuestChest(root, s),
  wChest: ({ root, s }) => claimWeeklyChest(root, s),
  dSpin: ({ root, s }) => spinWheel(root, s),
  dSkip: ({ root, s }, kind, plot) => {
    const known = argKey(kind, SKIP_SECS);
    // A plot of -1 stands for no plot given, since 0 may be sent as a real number.
    return known ? useSkip(root, s, known, missing(plot) ? -1 : argInt(plot)) : badCommand();
  },
  dDouble: ({ root, offRep }) => doubleOffline(root, offRep),
  dRedo: ({ root }) => claimRedo(root),
  openChest: ({ root, s }, hero) => openWeaponChest(root, s, argInt(hero)),

  // Negative and unreadable times become 0, so a muster can't be set to end in the past through
  // this argument.
  muster: ({ root }, seconds) => musterHeroes(root, Math.max(0, argInt(seconds) || 0)),
  // Only the number 1 and true switch the bell on. Other truthy values, such as 2 or 'on', switch
  // it off.
  bell: ({ root }, on) => setBell(root, on === 1 || on === true),
  lich: ({ root }, day) => callLich(root, argStr(day)),
  pvpTeam: ({ s }, heroes) => setPvpTeam(s, argInts(heroes, 10)),
  pvpTac: ({ s }, tactic) => (isPvpTactic(tactic) ? setPvpTactic(s, tactic) : badCommand()),

  kkOpen: ({ s }) => kkOpen(s),
  kkUp: ({ s }) => kkUp(s),
  kkWs: ({ s }) => kkWs(s),
  kkTUp: ({ s }, kind) => {
    const known = argOneOf(kind, KK_TOWER_KINDS);
    return known ? kkTUp(s, known) : badCommand();
  },
  kkSet: ({ s }, layout) => {
    const known = courtLayoutArg(layout);
    return known ? kkSet(s, known) : badCommand();
  },
  kkGuards: ({ s }, guards) => kkGuards(s, argInts(guards, 8)),
  kkPlan: ({ s }, slot, save) => kkPlan(s, argInt(slot), argFlag(save)),
  kkDraw: ({ s }, half) => kkDraw(s, argFlag(half)),
  kkRate: ({ s }, percent) => kkRate(s, argInt(percent)),
  kkLook: ({ s }, look) => kkLook(s, argInt(look)),
  kkTm: ({ s }, team) => {
    // Null is a valid request of its own and must be handled first: typeof null is 'object', so
    // the next test would let it through and the destructuring below would throw.
    if (team === null) return kkTm(s, null);
    if (typeof team !== 'object' || Array.isArray(team) || team === undefined) return badCommand();
    const { h, w, e } = team as Record<string, unknown>;
    return kkTm(s, { h: argInts(h, 12), w: argInts(w, 12), e: argEngineers(e) });
  },
  digNotice: ({ s }, wage) => postDigNotice(s, argNum(wage)),
  digCancel: ({ s }) => cancelDigNotice(s),
};

/**
 * Everything other than 1 means side 0, unreadable values included, so the keep rules receive a
 * valid side at all times.
 */
const keepSide = (v: unknown): 0 | 1 => (argInt(v) === 1 ? 1 : 0);

/** What only the server may order: their names begin with an underscore. */
const serverCommands: Record<string, Handler> = {
  _pvpGo: ({ s }) => pvpTeamSide(s),
  _pvpRes: ({ s }, result) => {
    const known = pvpResultArg(result);
    return known ? applyPvpResult(s, known) : badCommand();
  },
  _heal: (ctx, until) => {
    // Negative times have a meaning of their own here and collapse to -1, so -500 and -1 are the
    // same. Other values go through argPos. The result is then applied to the home city and the
    // New Realm alike.
    const n = argNum(until) < 0 ? -1 : argPos(until);
    return bothCities(ctx, (city) => healWounds(city, n));
  },
  // The share is capped at 0.3, so 0.5 sent is 0.3 stored.
  _hills: ({ s }, share) => setHillBonus(s, Math.min(0.3, argPos(share))),
  _glad: ({ s }, hero) => addGladiatorTier(s, argInt(hero)),
  _pvpPay: ({ root }, minutes, gold) => payWarDeclaration(root, minutesArg(minutes), argPos(gold)),
  // Forwards to the player command so that the check on the period lives in one place. The
  // optional call is there because a lookup in a Record may be undefined under strict index rules.
  _evzone: (ctx, period) => playerCommands.evzone?.(ctx, period),
  _kup: (ctx, phase) => playerCommands.kup?.(ctx, phase),

  _keep: ({ s }, tax0, tax1, bonus) => setKeepShares(s, argPos(tax0), argPos(tax1), argPos(bonus)),
  _keepDue: ({ s }) => keepDue(s),
  _keepHurt: ({ s }, side, heroes, until) => keepHurt(s, keepSide(side), argInts(heroes, 64), argPos(until)),
  _keepSeal: ({ s }, n) => keepSeal(s, argInt(n)),
  _keepKadim: ({ s }, side, name, heroes) => keepKadim(s, keepSide(side), argStr(name), argInts(heroes, 16)),

  _kkLock: ({ s }, until) => {
    // The rule's own return value is dropped, so this command reports success by definition. The
    // next two court commands do the same.
    courtLock(s, argPos(until));
    return null;
  },
  _kkAn: ({ s }, seconds, foe) => {
    courtAnnounced(s, argPos(seconds), argStr(foe));
    return null;
  },
  // The leading underscore marks an argument that isn't used but has to stay, because the foe is
  // read from the second position.
  _kkSg: ({ s }, _replay, foe) => {
    courtSieged(s, argStr(foe));
    return null;
  },
  _kkBond: ({ s }, defender, foe) => courtBond(s, argStr(defender), argStr(foe)),
  // The optional chaining lets a null or absent loss pass as undefined to argPos instead of
  // throwing. The share is capped at 1, a whole.
  _kkHit: ({ s }, foe, stars, share, loss, hurt, until, now) =>
    courtHit(s, {
      foe: argStr(foe),
      stars: argWithin(stars, 0, 3),
      share: Math.min(1, argPos(share)),
      loss: { st: argPos((loss as { st?: unknown } | null)?.st) },
      hurt: argInts(hurt, 8),
      until: argPos(until),
      now: argPos(now),
    }),
  _kkWin: ({ root, s }, win) => {
    if (typeof win !== 'object' || win === null) return badCommand();
    const w = win as Record<string, unknown>;
    // Anything but an array becomes an empty list. Cutting to twelve before the mapping bounds the
    // work, however long the list that arrives, and null entries are tolerated by the optional
    // chaining in the mapping.
    const mechs = Array.isArray(w.mech) ? w.mech.slice(0, 12) : [];
    return courtWin(root, s, {
      foe: argStr(w.foe),
      stars: argWithin(w.stars, 0, 3),
      gold: argPos(w.gold),
      ley: argWithin(w.ley, 0, 1),
      hurt: argInts(w.hurt, 12),
      until: argPos(w.until),
      crew: argInts(w.crew, 12),
      mech: mechs.map((m: { id?: unknown; f?: unknown } | null) => ({
        id: argInt(m?.id),
        f: Math.min(1, argPos(m?.f)),
      })),
      cost: argPos(w.cost),
      eng: argEngineers(w.eng),
      fix: argPos(w.fix),
    });
  },
  _kkPay: ({ s }, gold) => courtPay(s, argPos(gold)),
  // An unreadable league or rank becomes 0, but the period is passed on as argInt reads it.
  _kkPrize: ({ s }, period, league, rank, heroes) =>
    courtPrize(s, argInt(period), argInt(league) || 0, argInt(rank) || 0, argInts(heroes, 12)),

  _digCall: ({ s }, keep, count, time) => callDiggers(s, keepSide(keep), argWithin(count, 0, 8), argPos(time)),
  _digBack: ({ s }, heroes) => diggersBack(s, argInts(heroes, 64)),
  _tok: ({ root }, _n, id) => grantChainCosmetic(root, argStr(id)),
  _tokMk: ({ root }, _n, id) => grantChainCosmetic(root, argStr(id)),
  _tokOff: ({ root }, _n, id) => listCosmetic(root, argStr(id)),
  _title: ({ s }, title, until) => grantThroneTitle(s, title, argPos(until)),

  _march: ({ root, s }, trip, heroes, kind, foe) => {
    const k = argStr(kind);
    // 'help' and 'boss' are marches too, though they aren't raid targets, so they are let through
    // by name.
    if (!isRaidTarget(k) && k !== 'help' && k !== 'boss') return badCommand();
    // A help march is handed on with null as its target kind; 'boss' and the raid targets keep
    // their text.
    return marchOut(root, s, argInt(trip), argInts(heroes, 12), k === 'help' ? null : k, argStr(foe));
  },
  // The arguments are matched by position, so the unused _kind and _rally must keep their places.
  // Removing one would shift all that follow: the helpers would be read as the bonus's neighbour,
  // and so on.
  _raidHit: (
    { root },
    foe,
    part,
    attackers,
    seed,
    _kind,
    helpers,
    bonus,
    share,
    cap,
    tactic,
    route,
    hour,
    attMoves,
    defMoves,
    _rally,
    engines,
  ) => {
    const target = argStr(part);
    if (!isRaidTarget(target)) return badCommand();
    // Numbers that weigh on the fight are capped before it starts: the bonus at 0.5, the boss
    // share at 1 and the time cap at 600 minutes. The hour factor stays between 1 and 2, with 0
    // read as 1. Unknown tactics fall back to 'storm' and 'gates' instead of refusing, so the raid
    // still takes place. Missing defence moves stay null, which is different from an empty set of
    // moves.
    return defendRaid(root, {
      foe: argStr(foe),
      part: target,
      attackers: fighterListArg(attackers),
      seed: unsigned(seed),
      helpers: fighterListArg(helpers),
      bonus: Math.min(0.5, argPos(bonus)),
      bossShare: Math.min(1, argPos(share)),
      capMinutes: Math.min(600, argPos(cap)),
      tactic: argOneOf(tactic, ATTACK_TACTICS) ?? 'storm',
      route: argOneOf(route, DEFENCE_TACTICS) ?? 'gates',
      hour: Math.min(2, Math.max(1, argPos(hour) || 1)),
      attMoves: movesArg(attMoves, 'att'),
      defMoves: missing(defMoves) ? null : movesArg(defMoves, 'def'),
      engines: enginesArg(engines),
    });
  },
  _bell: ({ root }) => ringBell(root),
  _helpRep: ({ s }, trip, fallen, foe, attacker) =>
    helpReport(s, argInt(trip), argInts(fallen, 16), argStr(foe), argStr(attacker)),
  // The moves sit in the tenth position, behind two values that aren't used. They are read as
  // attacker's moves, since the party that reports is the one that marched out.
  _raidRep: ({ s }, trip, fallen, lock, won, foe, bounced, sleep, _report, _gold, moves) =>
    raidReport(s, {
      trip: argInt(trip),
      fallen: argInts(fallen, 16),
      lock: argPos(lock),
      won: argFlag(won),
      foe: argStr(foe),
      bounced: argFlag(bounced),
      sleep: argFlag(sleep),
      moves: movesArg(moves, 'att'),
    }),
  _raidBack: ({ root, s }, trip, loot, fame, foe, boss) =>
    partyReturns(root, s, argInt(trip), lootArg(loot), Math.max(0, argInt(fame) || 0), argStr(foe), argFlag(boss)),
  // Any kind but 'found' is booked as a donation.
  _allyPay: ({ root }, minutes, gold, kind) =>
    payAlliance(root, minutesArg(minutes), argPos(gold), kind === 'found' ? 'found' : 'donate'),
  _allyMats: ({ root }, id, n) => sendAllianceMats(root, argStr(id), Math.max(0, argInt(n) || 0)),

  _wbRep: ({ s }, trip, fallen, damage, outcome, boss, until) =>
    bossTripReport(
      s,
      argInt(trip),
      argInts(fallen, 16),
      argPos(damage),
      outcomeArg(outcome, 2),
      argStr(boss),
      argPos(until),
    ),
  // Gold, fame and rank can't go below 0, so a prize can't take anything away. The titan value is
  // limited to 0 through 3.
  _wbPrize: ({ root, s }, boss, gold, mats, relic, hero, titan, fame, rank) =>
    bossPrize(root, s, {
      boss: argStr(boss),
      gold: Math.max(0, argInt(gold) || 0),
      mats: matsArg(mats),
      relic: argStr(relic),
      hero: argInt(hero),
      titan: argWithin(titan, 0, 3),
      fame: Math.max(0, argInt(fame) || 0),
      rank: Math.max(0, argInt(rank) || 0),
    }),
  _abyss: ({ root }, trip, floor, end, party, need) =>
    abyssSend(root, argInt(trip), argInt(floor), argPos(end), argInt(party), argPos(need)),
  _abyssEnd: ({ root }, trip, until) => abyssReturn(root, argInt(trip), argPos(until)),
  _terr: ({ root }, territory) => setTerritory(root, territory),
  // Runs on both cities with the same clock value, as the fallen may be in either.
  _unlock: (ctx, now) => bothCities(ctx, (city) => unlockFallen(city, argPos(now))),
  _shield: ({ root }, kind) => raiseShield(root, argStr(kind)),
  _site: ({ root }, x, y) => placeSite(root, argNum(x), argNum(y)),
  _akce: ({ root }, kind) => allianceCoinBuy(root, argStr(kind)),

  // The seed is made unsigned so the fight gets the same 32-bit start from a negative number as
  // from its unsigned twin. The level is at least 1 and the bonus at most 0.5.
  _rnight: ({ s }, wave, hp, atk, level, seed, helpers, bonus, hurt, week) =>
    blackRaidFight(s, {
      wave: argInt(wave),
      hp: argPos(hp),
      atk: argPos(atk),
      level: Math.max(1, argInt(level) || 1),
      seed: unsigned(seed),
      helpers: fighterListArg(helpers),
      bonus: Math.min(0.5, argPos(bonus)),
      hurt: argPos(hurt),
      week: argStr(week),
    }),
  _rnHurt: ({ s }, raid, heroes, until, foe) =>
    blackRaidHurt(s, argInt(raid), argInts(heroes, 16), argPos(until), argStr(foe)),
  _rnAward: ({ root }) => {
    grantRedNightCosmetic(root);
    return null;
  },
  _nestRep: ({ s }, raid, heroes, hurt, damage, outcome, foe, split) =>
    nestReport(s, {
      raid: argInt(raid),
      heroes: argInts(heroes, 16),
      hurt: argPos(hurt),
      damage: argPos(damage),
      outcome: outcomeArg(outcome, 3),
      foe: argStr(foe),
      split: argFlag(split),
    }),
  // Limits differ from the boss prize: ley up to 3, titan up to 2 and chests up to 2.
  _nestPrize: ({ root, s }, foe, gold, mats, ley, titan, chests, hero, capped) =>
    nestPrize(root, s, {
      foe: argStr(foe),
      gold: Math.max(0, argInt(gold) || 0),
      mats: matsArg(mats),
      ley: argWithin(ley, 0, 3),
      titan: argWithin(titan, 0, 2),
      chests: argWithin(chests, 0, 2),
      hero: argInt(hero),
      capped: argFlag(capped),
    }),
  _season: ({ root }, season, awards) => seasonAwards(root, argInt(season), awards),

  _assistAsk: ({ s }, plot, request) => assistAsk(s, argInt(plot), argInt(request)),
  _assist: ({ s }, plot, request, helper) => assistHelp(s, argInt(plot), argInt(request), argStr(helper)),
  _scoutPay: ({ s }, minutes, gold, foe) => payScout(s, minutesArg(minutes), argPos(gold), argStr(foe)),
  // Unlike the other payments, the minutes go through argInt alone, without the limits of
  // minutesArg.
  _chestPay: ({ root, s }, minutes, kind) => payChest(root, s, argInt(minutes), kind === 'bn' ? 'bn' : 'wch'),

  _xfLock: ({ s }, hero, sale, name) => lockSale(s, argInt(hero), argInt(sale), argStr(name)),
  _xfGo: ({ s }, hero, sale, _name) => transferOut(s, argInt(hero), argInt(sale)),
  _xfFree: ({ s }, hero, sale) => freeSale(s, argInt(hero), argInt(sale)),
  _xfPay: ({ s }, n, gold, kind, name) => paySale(s, argInt(n), argPos(gold), kind === 'c' ? 'c' : 'p', argStr(name)),
  _xfKeep: ({ s }, hero, sale, gold) => transferKept(s, argInt(hero), argInt(sale), argPos(gold)),
  _xfIn: ({ s }, n, hero, gold, name) => transferIn(s, argInt(n), hero, argPos(gold), argStr(name)),
  // Kinds 'b' and 'r' are kept, and anything else is treated as 's'.
  _xfGain: ({ s }, n, gold, kind, name) =>
    gainSale(s, argInt(n), argPos(gold), argOneOf(kind, ['b', 'r']) ?? 's', argStr(name)),
  _xfClr: ({ s }, n) => clearSale(s, argInt(n)),

  _foes: ({ root }, list) => {
    if (!Array.isArray(list)) return badCommand();
    // The list is cut to four before empty names are dropped, so blanks use up places: with a
    // blank first and four names after it, three names are kept.
    const foes = list
      .slice(0, 4)
      .map(argStr)
      .filter((name) => name !== '');
    // An empty list removes the field, so code that reads root.foes finds either at least one name
    // or nothing.
    if (foes.length) root.foes = foes;
    else delete root.foes;
    return null;
  },
  _gift: ({ root, s }, id, reward, tr, en, from) =>
    receiveGift(root, s, argInt(id), giftArg(reward), argText(tr), argText(en), argText(from, 40)),
  // The goods are wrapped in a gift object so that giftArg can check them by the same rules as
  // other gifts. If nothing usable remains, an empty object is sent.
  _fsend: ({ s }, _n, gold, goods, _to, name) =>
    friendSend(s, Math.max(0, argInt(gold) || 0), giftArg({ goods }).goods ?? {}, argText(name, 40)),
  _caravan: ({ s }, direction, name, fame, robbed) =>
    caravanArrived(s, direction === 'to' ? 'to' : 'from', argText(name, 40), argWithin(fame, 0, 10), argFlag(robbed)),
  _gem: ({ root, s }, _n, kind, value, price) => {
    // The kind is checked before anything is spent, and the price can't be negative, so a spend
    // can't add gems through its price.
    const k = argStr(kind);
    return isGemSpend(k) ? spendGems(root, s, k, argNum(value), Math.max(0, argInt(price) || 0)) : badCommand();
  },
  _xbEnd: ({ root }, time) => endBuilder(root, argPos(time)),
  _cosOwn: ({ root }, record) => grantCosmetics(root, record),
  _day: ({ root }, day, bless) => dayRollover(root, argStr(day), argFlag(bless)),
  _live: (ctx, event) => bothCities(ctx, (city) => setLiveEvent(city, argNum(event))),
};

/**
 * NaN ends the event by deleting the field. Any other number is stored, 0 included, so test for
 * the field's presence and not for its truth.
 */
function setLiveEvent(city: City, event: number): void {
  if (Number.isNaN(event)) delete city.live;
  else city.live = event;
}

/**
 * A Map finds entered names alone, whereas a lookup on a plain object would also find inherited
 * ones such as 'toString'. The server entries are spread last and would win over a player command
 * of the same name; the underscore keeps the two sets apart.
 */
export const commandTable: ReadonlyMap<string, Handler> = new Map([
  ...Object.entries(playerCommands),
  ...Object.entries(serverCommands),
]);

/** Runs a command on its city: 0 the home city, 1 the one of the New Realm. */
export function dispatchCommand(
  root: City,
  target: number,
  name: string,
  args: readonly unknown[],
  offRep: OfflineReport | null = null,
): CommandResult {
  const handler = commandTable.get(name);
  // Any target but 1 means the home city. The New Realm may not exist yet, in which case s is
  // undefined and the command is refused below.
  const s = target === 1 ? root.realm : root;
  // Refusals come before the three calls below, so a bad name or target leaves the shared state
  // alone.
  if (!handler || !s || !Array.isArray(args)) return badCommand();
  // The handler's rules may read state kept outside the city, so the roads are pointed at s and
  // the change notices are given first. Moving them after the handler would let it work with what
  // the previous command left behind.
  useRoadsOf(s);
  monstersChanged();
  cityChanged();
  // Undefined becomes null so that success has one form. Other falsy results, such as 0, false or
  // an empty text, pass through unchanged.
  return handler({ root, s, offRep }, ...args) ?? null;
}
