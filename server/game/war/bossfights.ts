import { randomInt } from 'node:crypto';
import { isHuntBoss } from '../../../src/core/calendar';
import { percent } from '../../../src/core/math';
import { mulberry32 } from '../../../src/core/rand';
import type { Fighter, TimelineEntry } from '../../../src/core/types/battle';
import { eachDamage } from '../../../src/game/battles/replay';
import { FIGHT_S, twoTeamBattle } from '../../../src/game/battles/twoteam';
import { blowMinutes } from '../../../src/game/online/blows';
import type { Operation } from '../../http';
import { moment } from '../moment';
import { fightersOf } from './aid';
import { type Champion, championOf, incomeOf } from './champions';
import type { WarDesk } from './desk';
import type { Fallen } from './fallen';
import type { Blow, OwnBosses } from './ownbosses';
import { fallenIds, type Parties } from './parties';
import { calledFor } from './raidend';
import { dealtBy, ownPart, placesOf, withHearth } from './shares';
import { NO_LOOT, type StoredTrip } from './trips';
import type { BossFight, WorldBosses } from './worldbosses';

/** Parties that meet a boss of the map, alone or in a rally. */

export interface BossFights {
  readonly sendBossAttack: Operation<'sendBossAttack'>;
  /** The boss as a lord would find it. */
  meet(tier: number, account: number): BossFight | null;
  /** Ms on the way there. */
  road(tier: number, account: number, from: Parameters<Parties['road']>[1], boss: BossFight): number;
  fight(squads: readonly StoredTrip[], over?: () => void): void;
}

interface FightDesk extends WarDesk {
  readonly parties: Parties;
  readonly bosses: WorldBosses;
  readonly hurt: Fallen;
}

/** One fight of all squads against a single foe. */
interface Clash {
  readonly fighters: readonly Fighter[];
  readonly timeline: readonly TimelineEntry[];
  readonly damage: number;
  /** Damage of each squad, as parts of the whole. */
  readonly dealt: readonly number[];
  champion(squad: StoredTrip): Champion;
  /** Places of the fallen. */
  readonly dead: readonly number[];
}

/** More than any party can take from it. */
const ENDLESS = 1e15;

/**
 * Whoever has come together strikes together: a foe that would fall before everybody has had his first blow falls by the blows
 * of all. Nothing when it holds out for longer.
 */
function felledAtOnce(seed: number, fighters: readonly Fighter[], foe: Fighter): TimelineEntry[] | null {
  const round = Math.max(...fighters.map(({ cd }) => cd));
  const still = { ...foe, hp: ENDLESS, max: ENDLESS, atk: 0 };
  const { timeline } = twoTeamBattle(mulberry32(seed), fighters, [still], round);
  const blows = timeline.filter(({ side, heal }) => side === 0 && !heal);
  const all = blows.reduce((sum, { dmg }) => sum + dmg, 0);
  return all < foe.hp ? null : blows.map((blow) => ({ ...blow, dmg: Math.ceil((blow.dmg * foe.hp) / all) }));
}

function battleWith(squads: readonly StoredTrip[], fighters: readonly Fighter[], foe: Fighter) {
  const seed = randomInt(2 ** 31);
  const timeline = squads.length > 1 ? felledAtOnce(seed, fighters, foe) : null;
  if (timeline) return { timeline, hp: [fighters.map(({ hp }) => hp), [0]] as const };
  return twoTeamBattle(mulberry32(seed), fighters, [foe], FIGHT_S);
}

export function clash(squads: readonly StoredTrip[], foe: Fighter): Clash {
  const fighters = fightersOf(squads);
  const { timeline, hp } = battleWith(squads, fighters, foe);
  const blows = fighters.map(() => 0);
  eachDamage(timeline, ({ side, heal }, fighter, amount) => {
    if (side === 0 && !heal) blows[fighter] = (blows[fighter] ?? 0) + amount;
  });
  const all = blows.reduce((sum, n) => sum + n, 0) || 1;
  return {
    fighters,
    timeline,
    damage: Math.round(foe.hp - Math.max(0, hp[1][0] ?? 0)),
    dealt: dealtBy(squads, blows).map((n) => n / all),
    champion: (squad) => championOf(squads, squad, blows),
    dead: hp[0].flatMap((left, i) => (left <= 0 && i < fighters.length ? i : [])),
  };
}

/** The heroes of one squad who fell in a common fight. */
export function deadOf(squads: readonly StoredTrip[], squad: StoredTrip, dead: readonly number[]): number[] {
  const places = placesOf(squads, squad);
  return fallenIds(
    squad.party,
    dead.filter((place) => places.includes(place)).map((place) => place - (places[0] ?? 0)),
  );
}

const ownBoss = ({ allied }: FightDesk, tier: number): OwnBosses | undefined =>
  allied.bosses().find((some) => some.has(tier));

function meet(desk: FightDesk, tier: number, account: number, now = moment()): BossFight | null {
  return ownBoss(desk, tier)?.meet(tier, account, now) ?? desk.bosses.meet(tier, now);
}

/** Gold for the blows, for the city that has sent them. */
function payOf(desk: FightDesk, { squad, damage }: Struck, { foe, before }: Met): number {
  const { account, w, boss = 0 } = squad;
  const minutes = blowMinutes(boss, damage, foe.max ?? foe.hp, before[account]);
  return withHearth(desk, account, incomeOf(desk.play, account, w) * minutes);
}

// What comes of a march. All of it runs inside the caller's transaction

/** The boss is dead or gone, or that of an alliance to which they belong no more: everybody turns. */
function missed(desk: FightDesk, squads: readonly StoredTrip[]): void {
  const { play, reports, parties, allied, nameOf } = desk;
  for (const squad of squads) {
    const { id, account, w, boss = 0, foe } = squad;
    const own = ownBoss(desk, boss);
    const apart = own !== undefined && own.of(boss) !== allied.of(account);
    const brief = { side: 'att', foe, boss, won: false, bounced: true, ...(apart && { apart }) };
    reports.add(account, brief, { attName: nameOf(account), defName: foe });
    const outcome = apart ? 3 : 2;
    play.order(account, w, '_wbRep', { trip: id, fallen: [], damage: 0, outcome, boss: foe, until: 0 });
    parties.turn(squad);
  }
}

interface Struck {
  readonly squad: StoredTrip;
  readonly damage: number;
  readonly champion: Champion;
}

interface Met {
  readonly foe: Fighter;
  /** What each lord had dealt to it before. */
  readonly before: BossFight['damage'];
  readonly clash: Clash;
}

interface Outcome extends Met {
  readonly won: boolean;
  /** Until when the fallen are hurt; 0 when they are dead. */
  readonly until: number;
}

/** What each squad has dealt; the last blow is that of whoever has struck hardest. */
function struckBy(
  desk: FightDesk,
  squads: readonly StoredTrip[],
  { foe, clash: { damage, dealt, champion } }: Met,
): Struck[] {
  return squads
    .map((squad, i) => {
      const { account, boss = 0 } = squad;
      const bonus = (1 + desk.allied.perks(account).boss) * (1 + (ownBoss(desk, boss)?.bonus(boss) ?? 0));
      const part = Math.floor(Math.min(foe.hp, damage * (dealt[i] ?? 0) * bonus));
      return { squad, champion: champion(squad), damage: part };
    })
    .sort((a, b) => a.damage - b.damage);
}

/** Blows as the boss takes them: a fight that is won fells it, so that the last one is worth at least what the others leave of it. */
function blowsFor(struck: readonly Struck[], { foe, clash: { damage } }: Met): Blow[] {
  const felled = foe.hp - damage < 1;
  let left = foe.hp;
  return struck.map(({ squad: { account }, champion, damage: part }, i) => {
    const last = felled && i === struck.length - 1;
    const blow = { account, champion, damage: last ? Math.max(part, left) : part };
    left -= part;
    return blow;
  });
}

/** Each squad hears how it went and turns for home. */
function sendHome(desk: FightDesk, squads: readonly StoredTrip[], struck: readonly Struck[], outcome: Outcome): void {
  const { foe: met, clash: battle, won, until } = outcome;
  const { fighters, timeline, dead } = battle;
  const { play, reports, parties, hurt, race, nameOf } = desk;
  const who = struck.map(({ squad, damage }) => ({ name: nameOf(squad.account), dmg: damage })).reverse();
  const health = struck.reduce((hp, { damage }) => hp - damage, met.hp);
  // The beast of a hunt is fresh for everybody: it never wears down.
  const fresh = squads.some(({ boss = 0 }) => isHuntBoss(boss));
  const left = !won && !fresh && { left: Math.max(1, percent(health / (met.max ?? met.hp))) };
  for (const part of struck) {
    const { squad, damage } = part;
    const { id, account, w, boss = 0, foe, rally } = squad;
    const loot = { ...NO_LOOT, gold: payOf(desk, part, outcome) };
    const fallen = deadOf(squads, squad, dead);
    const shared = rally !== undefined;
    // The hurt still carry it home.
    const noneLeft = !until && fallen.length === squad.party.length;
    const brief = {
      side: 'att',
      foe,
      boss,
      won,
      ...left,
      gold: loot.gold,
      deadAtt: fallen.length,
      ...(noneLeft && { noneLeft }),
    };
    const report = reports.add(
      account,
      { ...brief, ...(shared && { rally: squads.length }) },
      {
        attName: nameOf(account),
        defName: foe,
        att: fighters,
        def: [met],
        timeline,
        loot,
        dealt: damage,
        attDead: dead.map((i) => fighters[i]?.name ?? ''),
        ...(shared && { ...ownPart(squads, squad, dead), who }),
      },
    );
    if (until && fallen.length) hurt.add(account, until);
    const news = { fallen, damage, outcome: won ? 1 : 0, boss: foe, until, gold: loot.gold, report, ...left };
    play.order(account, w, '_wbRep', { trip: id, ...news });
    parties.turn(squad, { fallen: until ? [] : fallen, won, loot });
    if (shared) race.score(account, 'rally');
    if (damage > 0 && !fresh) race.score(account, 'wboss');
  }
}

function fight(desk: FightDesk, squads: readonly StoredTrip[], over: () => void): void {
  const { play, allied } = desk;
  const [lead] = squads;
  if (!lead) return;
  const { account, boss = 0 } = lead;
  const say = (key: string, args: object = {}): void => {
    const ally = calledFor(desk, lead);
    if (ally) allied.say(ally, `wb.sys.rally${key}`, { wb: boss, ...args });
  };
  const own = ownBoss(desk, boss);
  // However long the server reckons, the boss doesn't heal meanwhile: it would outlive its last blow.
  const now = moment();
  const found = meet(desk, boss, account, now);
  play.together(() => {
    over();
    if (!found) {
      missed(desk, squads);
      return say('Gone');
    }
    const { fighter: foe, damage: before } = found;
    const met = { foe, before, clash: clash(squads, foe) };
    const struck = struckBy(desk, squads, met);
    const won = (own ?? desk.bosses).hit(boss, blowsFor(struck, met), now);
    sendHome(desk, squads, struck, { ...met, won, until: own?.hurt(now) ?? 0 });
    const dmg = struck.reduce((sum, { damage }) => sum + damage, 0);
    return say(won ? 'Kill' : 'Hit', { dmg: Math.min(foe.hp, dmg) });
  });
}

export function openBossFights(desk: FightDesk): BossFights {
  const { parties } = desk;
  const road: BossFights['road'] = (tier, account, from, boss) =>
    ownBoss(desk, tier)?.road(Math.hypot(boss.x - from.x, boss.y - from.y)) ?? parties.road(account, from, boss, true);
  return {
    road,
    meet: (tier, account) => meet(desk, tier, account),
    fight: (squads, over = () => {}) => fight(desk, squads, over),
    sendBossAttack(who, args) {
      const tier = Number(args.tier);
      const party = parties.partyOf(who, args, isHuntBoss(tier) ? 'hunt' : 'attack');
      if (!who) return { err: 'auth' };
      if (typeof party === 'string') return { err: party };
      const boss = Number.isSafeInteger(tier) ? meet(desk, tier, who.id) : null;
      if (!boss) return { err: 'boss' };
      const arrive = moment() + road(tier, who.id, party.home, boss);
      const plan = { to: 0, boss: tier, foe: boss.fighter.name, x: boss.x, y: boss.y, arrive };
      return parties.send(who.id, party, plan);
    },
  };
}
