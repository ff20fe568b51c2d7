import { grantRedNightCosmetic } from '../../core/formulas/cosmrules';
import { isRecord } from '../../core/outside';
import { defendRaid, type RaidWhy } from '../defence/raiddefence';
import { blackRaidFight, blackRaidHurt } from '../online/raidnight';
import { nestPrize, nestReport } from '../online/season';
import { abyssReturn, abyssSend, BOSS_FALL_FIRST, type BossFall, bossPrize, bossTripReport } from '../online/trips';
import {
  ATTACK_TACTICS,
  CARAVAN_ERRANDS,
  DEFENCE_TACTICS,
  ESCORT_ENDS,
  enginesArg,
  GUESTS_MAX,
  helpReport,
  marchOut,
  movesArg,
  musterHeroes,
  partyReturns,
  RAID_PARTS,
  RALLY_HEROES,
  ROBBERY_ENDS,
  raidReport,
  raiseShield,
  ringBell,
  setBell,
  TURNED_BY,
  unlockFallen,
} from '../online/war';
import { abyssEnd, blackRaidEnd, done, pair, party, raidBattle } from './answers';
import { argFlag, argFoe, argInt, argOneOf, argPos, argStr, fighterListArg, listOf, lootArg, matsArg } from './args';
import { bothCities } from './cities';
import { amount, asked, free, ids, maybe, oneOf, order, read, unread, within } from './order';

const atMost =
  (most: number) =>
  (value: unknown): number =>
    Math.min(most, argPos(value));
const seed = (value: unknown): number => (argInt(value) || 0) >>> 0;
const level = (value: unknown): number => Math.max(1, argInt(value) || 1);
const onOff = (value: unknown): boolean => value === 1 || value === true;

function bossFall(value: unknown): BossFall | undefined {
  if (!isRecord(value)) return undefined;
  const who = listOf(value['who'], BOSS_FALL_FIRST + 1).filter(isRecord);
  return {
    tier: argInt(value['tier']) || 0,
    total: argPos(value['total']),
    who: who.map(({ name, dmg }) => ({ name: argStr(name), dmg: argPos(dmg) })),
  };
}

/** The lords of a rally: who, by what name, the colour of the banner. */
export type RallyRow = { readonly u: number; readonly n: string; readonly bn?: number };

/** A lord who has come along, and the gold that he carries home. */
export type RallyMate = {
  readonly name: string;
  readonly gold: number;
  /** How many of his fell. */
  readonly fell?: number;
  /** All of his fell: none of the gold is theirs. */
  readonly noneLeft?: true;
};

function tactics(value: unknown): RaidWhy['tac'] | undefined {
  const [att, def] = listOf(value, 2);
  const [ours, theirs] = [argOneOf(att, ATTACK_TACTICS), argOneOf(def, DEFENCE_TACTICS)];
  return ours && theirs && [ours, theirs];
}

const mates = (value: unknown): RallyMate[] =>
  listOf(value, RALLY_HEROES)
    .filter(isRecord)
    .map(({ name, gold, fell, noneLeft }) => ({
      name: argStr(name),
      gold: argPos(gold),
      ...(argPos(fell) > 0 && { fell: argPos(fell) }),
      ...(noneLeft === true && { noneLeft }),
    }));

/** A lord who has stood by a city, and how many heroes he had there. */
export type Helper = { readonly name: string; readonly n: number };
const helpers = (value: unknown): readonly Helper[] =>
  listOf(value, GUESTS_MAX)
    .filter(isRecord)
    .map(({ name, n }) => ({ name: argStr(name), n: argPos(n) }));

/** Raids, marches, bosses, nests and the nights of the black raid. Times such as `until` are server ms. */
export const warOrders = {
  muster: free({ seconds: amount, hunters: maybe(onOff) }, ({ root }, { seconds, hunters }) =>
    musterHeroes(root, seconds, hunters),
  ),
  bell: free({ on: onOff }, ({ root }, { on }) => setBell(root, on)),

  // A party and its way

  /**
   * The heroes leave; the answer is the party as it stands. `foe` is whom it meets, or the ally it helps. With `car` it goes
   * to a caravan of his; pages from before that take it for a march on a boss.
   */
  _march: asked(
    {
      trip: argInt,
      heroes: ids(12),
      part: oneOf([...RAID_PARTS, 'help', 'boss']),
      foe: argFoe,
      car: maybe(oneOf(CARAVAN_ERRANDS)),
    },
    ({ root, s }, { trip, heroes, part, foe, car }) =>
      marchOut(root, s, trip, heroes, car ?? (part === 'help' ? null : part), foe),
    party,
  ),
  /**
   * A party has fought abroad: `report` can be opened, `gold` is what it carries home. The answer is what the lord's moves have cost.
   */
  _raidRep: order(
    {
      trip: argInt,
      fallen: ids(16),
      lock: argPos,
      won: argFlag,
      foe: argStr,
      bounced: argFlag,
      sleep: argFlag,
      report: amount,
      gold: amount,
      moves: (value) => movesArg(value, 'att'),
      car: maybe(oneOf(ROBBERY_ENDS)),
      turned: maybe(oneOf(TURNED_BY)),
      /** So many of the lord's moves were never played. */
      unplayed: maybe(amount),
      /** So many lords came together. */
      rally: maybe(amount),
      /** All that it carries home. */
      loot: maybe(lootArg),
      mates: maybe(mates),
      /** When it is home with that. */
      home: maybe(amount),
      /** How they attacked, and how the city was defended. */
      tac: maybe(tactics),
      /** The share of the usual loot that a far weaker target leaves. */
      mul: maybe(atMost(1)),
      /** So many border hexes are his for a time. */
      land: maybe(amount),
      /** Who stood by the city. */
      stood: maybe(helpers),
    },
    ({ s }, news) => raidReport(s, news),
  ),
  /** A party has stood by somebody who was attacked. */
  _helpRep: order(
    {
      trip: argInt,
      fallen: ids(16),
      foe: argStr,
      attacker: argFoe,
      report: maybe(amount),
      car: maybe(oneOf(ESCORT_ENDS)),
      won: maybe(argFlag),
    },
    ({ s }, news) => helpReport(s, news),
  ),
  _raidBack: order(
    {
      trip: argInt,
      loot: lootArg,
      fame: amount,
      foe: argFoe,
      boss: argFlag,
      car: maybe(argFlag),
      /** So many are left to carry it. */
      n: maybe(amount),
      /** Their lord has called his rally off before it set out. */
      off: maybe(argFlag),
    },
    ({ root, s }, { trip, loot, fame, foe, boss, car, off }) =>
      partyReturns(root, s, trip, loot, fame, foe, off ? 'rally' : car ? 'caravan' : boss ? 'boss' : 'raid'),
  ),

  // The city is attacked

  /**
   * A raid arrives; the answer is the battle. `kind` is `raid`, or `wb` and the tier of a world boss: then `bossShare`
   * is the part of the usual loot that it takes, and what follows `capMinutes` is left out.
   */
  _raidHit: asked(
    {
      foe: argFoe,
      part: oneOf(RAID_PARTS),
      attackers: (value) => fighterListArg(value),
      seed,
      kind: argStr,
      helpers: (value) => fighterListArg(value),
      bonus: atMost(0.5),
      bossShare: atMost(1),
      capMinutes: atMost(600),
      tactic: (value) => argOneOf(value, ATTACK_TACTICS),
      route: (value) => argOneOf(value, DEFENCE_TACTICS),
      hour: maybe((value) => Math.min(2, Math.max(1, argPos(value) || 1))),
      attMoves: maybe((value) => movesArg(value, 'att')),
      /** None leaves the choice to the city's captains. */
      defMoves: maybe((value) => movesArg(value, 'def')),
      rally: maybe(unread<readonly RallyRow[]>),
      engines: maybe(enginesArg),
      /** For so many milliseconds it is left alone once it has been plundered. */
      peace: maybe(amount),
      /** So many border hexes the attacker takes with a victory. */
      land: maybe(amount),
      /** Whose heroes the helpers are. */
      stood: maybe(helpers),
      /** Gold that lay there when they came. */
      had: maybe(amount),
    },
    (
      { root },
      { tactic = 'storm', route = 'gates', hour = 1, attMoves = [], defMoves = null, engines = [], ...raid },
    ) => defendRaid(root, { ...raid, tactic, route, hour, attMoves, defMoves, engines }),
    raidBattle,
  ),
  _bell: asked({}, ({ root }) => ringBell(root), done),
  _shield: asked({ kind: argStr, read }, ({ root }, { kind, read }) => raiseShield(root, kind, read), done),
  _unlock: order({ now: argPos }, (ctx, { now }) => bothCities(ctx, (city) => unlockFallen(city, now))),

  // Bosses of the map, the Abyss, nests

  /** `outcome`: 1 the boss fell, 2 it was gone, 3 it was that of an alliance which the lord has left. */
  _wbRep: order(
    {
      trip: argInt,
      fallen: ids(16),
      damage: argPos,
      outcome: within(0, 3),
      boss: argFoe,
      until: argPos,
      /** What the blows were worth, and the report of them. */
      gold: maybe(amount),
      report: maybe(amount),
      /** Percent of its health that one who still stands has left. */
      left: maybe(amount),
    },
    ({ s }, { trip, fallen, damage, outcome, boss, until, left }) =>
      bossTripReport(s, trip, fallen, damage, outcome, boss, until, left),
  ),
  /** `rank` counts from 0; `hero` gets the titan gear, 0 leaves it to the city. */
  _wbPrize: order(
    {
      boss: argFoe,
      gold: amount,
      mats: matsArg,
      relic: argStr,
      hero: argInt,
      titan: within(0, 3),
      fame: amount,
      rank: amount,
      fall: maybe(bossFall),
      /** Of his alliance. */
      coins: maybe(amount),
    },
    ({ root, s }, prize) => bossPrize(root, s, prize),
  ),
  /** Answers how many went down, and the damage to expect of them. */
  _abyss: asked(
    { trip: argInt, floor: argInt, end: argPos, party: argInt, need: argPos },
    ({ root }, { trip, floor, end, party, need }) => abyssSend(root, trip, floor, end, party, need),
    pair,
  ),
  _abyssEnd: asked(
    { trip: argInt, until: argPos },
    ({ root }, { trip, until }) => abyssReturn(root, trip, until),
    abyssEnd,
  ),
  /** `outcome`: 1 the nest is destroyed, 2 it was gone, 3 too few came; `split`: its shield held. */
  _nestRep: order(
    {
      raid: argInt,
      heroes: ids(16),
      hurt: argPos,
      damage: argPos,
      outcome: within(0, 3),
      foe: argFoe,
      split: argFlag,
    },
    ({ s }, news) => nestReport(s, news),
  ),
  _nestPrize: order(
    {
      foe: argFoe,
      gold: amount,
      mats: matsArg,
      ley: within(0, 3),
      titan: within(0, 2),
      chests: within(0, 2),
      hero: argInt,
      capped: argFlag,
    },
    ({ root, s }, prize) => nestPrize(root, s, prize),
  ),

  // The nights of the black raid

  /** `hp` and `atk` are the city's measure, `hurt` leaves those in bed who are wounded for longer. */
  _rnight: asked(
    {
      wave: argInt,
      hp: argPos,
      atk: argPos,
      level,
      seed,
      helpers: (value) => fighterListArg(value),
      bonus: atMost(0.5),
      hurt: argPos,
      week: argStr,
    },
    ({ s }, raid) => blackRaidFight(s, raid),
    blackRaidEnd,
  ),
  _rnHurt: order({ raid: argInt, heroes: ids(16), until: argPos, foe: argStr }, ({ s }, { raid, heroes, until, foe }) =>
    blackRaidHurt(s, raid, heroes, until, foe),
  ),
  _rnAward: order({}, ({ root }) => grantRedNightCosmetic(root)),
};
