import { randomInt } from 'node:crypto';
import { mapBoss } from '../../../src/core/map/land';
import { mulberry32 } from '../../../src/core/rand';
import type { Fighter, TimelineEntry } from '../../../src/core/types/battle';
import { eachDamage } from '../../../src/game/battles/replay';
import { FIGHT_S, twoTeamBattle } from '../../../src/game/battles/twoteam';
import type { Operation } from '../../http';
import { fightersOf } from './aid';
import type { WarDesk } from './desk';
import type { Fallen } from './fallen';
import type { OwnBosses } from './ownbosses';
import { fallenIds, type Parties } from './parties';
import { dealtBy, placesOf } from './shares';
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

/** One fight of all squads against a single foe. */
interface Clash {
  readonly fighters: readonly Fighter[];
  readonly timeline: readonly TimelineEntry[];
  readonly damage: number;
  /** Damage of each squad, as parts of the whole. */
  readonly dealt: readonly number[];
  /** Places of the fallen. */
  readonly dead: readonly number[];
}

export function clash(squads: readonly StoredTrip[], foe: Fighter): Clash {
  const fighters = fightersOf(squads);
  const { timeline, hp } = twoTeamBattle(mulberry32(randomInt(2 ** 31)), fighters, [foe], FIGHT_S);
  const blows = fighters.map(() => 0);
  eachDamage(timeline, ({ side, heal }, fighter, amount) => {
    if (side === 0 && !heal) blows[fighter] = (blows[fighter] ?? 0) + amount;
  });
  const all = blows.reduce((sum, n) => sum + n, 0) || 1;
  return {
    ...{ fighters, timeline, damage: Math.round(foe.hp - Math.max(0, hp[1][0] ?? 0)) },
    dealt: dealtBy(squads, blows).map((n) => n / all),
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

export function openBossFights(
  desk: WarDesk,
  { parties, bosses, hurt }: { parties: Parties; bosses: WorldBosses; hurt: Fallen },
): BossFights {
  const { play, reports, allied, race, nameOf } = desk;
  const ownBoss = (tier: number): OwnBosses | undefined => allied.bosses().find((some) => some.has(tier));

  const meet: BossFights['meet'] = (tier, account) => {
    const now = Date.now();
    return ownBoss(tier)?.meet(tier, account, now) ?? bosses.meet(tier, now);
  };
  const road: BossFights['road'] = (tier, account, from, boss) =>
    ownBoss(tier)?.road(Math.hypot(boss.x - from.x, boss.y - from.y)) ?? parties.road(account, from, boss, true);

  const sendBossAttack: BossFights['sendBossAttack'] = (who, args) => {
    const party = parties.partyOf(who, args, 'attack');
    if (!who) return { err: 'auth' };
    if (typeof party === 'string') return { err: party };
    const tier = Number(args.tier);
    const boss = Number.isSafeInteger(tier) ? meet(tier, who.id) : null;
    if (!boss) return { err: 'boss' };
    const arrive = Date.now() + road(tier, who.id, party.home, boss);
    const plan = { to: 0, boss: tier, foe: boss.fighter.name, x: boss.x, y: boss.y, arrive };
    return parties.send(who.id, party, plan);
  };

  function missed(squads: readonly StoredTrip[]): void {
    for (const squad of squads) {
      const { id, account, w, boss = 0, foe } = squad;
      const brief = { side: 'att', foe, boss, won: false, bounced: true };
      reports.add(account, brief, { attName: nameOf(account), defName: foe });
      play.order(account, w, '_wbRep', { trip: id, fallen: [], damage: 0, outcome: 2, boss: foe, until: 0 });
      parties.turn(squad);
    }
  }

  /** Gold for the blows: a full fight of such a party is worth the whole sum. */
  function payOf(account: number, tier: number, damage: number): number {
    const { dps = 0, income = 0 } = play.towns.card(account) ?? {};
    return Math.round(mapBoss(tier).hitMins * income * Math.min(1, damage / Math.max(1, dps * FIGHT_S)));
  }

  function fight(squads: readonly StoredTrip[], over = (): void => {}): void {
    const [lead] = squads;
    if (!lead) return;
    const { account, boss = 0, foe } = lead;
    const now = Date.now();
    const met = meet(boss, account);
    const rally = lead.rally !== undefined;
    const say = (key: string, args: object = {}): void => {
      if (rally && allied.of(account)) allied.say(allied.of(account), `wb.sys.rally${key}`, { wb: boss, ...args });
    };
    if (!met) {
      play.together(() => {
        over();
        missed(squads);
        say('Gone');
      });
      return;
    }
    const own = ownBoss(boss);
    const { fighters, timeline, damage, dealt, dead } = clash(squads, met.fighter);
    const struck = squads
      .map((squad, i) => {
        const bonus = 1 + allied.perks(squad.account).boss;
        return { squad, damage: Math.floor(Math.min(met.fighter.hp, damage * (dealt[i] ?? 0) * bonus)) };
      })
      // The last blow is that of whoever has struck hardest.
      .sort((a, b) => a.damage - b.damage);
    const who = struck.map((one) => ({ name: nameOf(one.squad.account), dmg: one.damage })).reverse();
    play.together(() => {
      over();
      const felled = met.fighter.hp - damage < 1;
      const killed = struck
        .map(({ squad, damage: part }, i) => {
          const last = felled && i === struck.length - 1;
          return (own ?? bosses).hit(boss, squad.account, last ? Math.max(part, met.fighter.hp) : part, now);
        })
        .some(Boolean);
      const until = own?.hurt(now) ?? 0;
      for (const { squad, damage: part } of struck) {
        const loot = { ...NO_LOOT, gold: payOf(squad.account, boss, part) };
        const fallen = deadOf(squads, squad, dead);
        const brief = { side: 'att', foe, boss, won: killed, gold: loot.gold, deadAtt: fallen.length };
        reports.add(
          squad.account,
          { ...brief, ...(rally && { rally: squads.length }) },
          {
            ...{ attName: nameOf(squad.account), defName: foe, att: fighters, def: [met.fighter], timeline, loot },
            ...{ dealt: part, attDead: dead.map((i) => fighters[i]?.name ?? '') },
            ...(rally && { own: placesOf(squads, squad), who }),
          },
        );
        if (until && fallen.length) hurt.add(squad.account, until);
        const outcome = killed ? 1 : 0;
        play.order(squad.account, squad.w, '_wbRep', {
          trip: squad.id,
          fallen,
          damage: part,
          outcome,
          boss: foe,
          until,
        });
        parties.turn(squad, { fallen: until ? [] : fallen, won: killed, loot });
        if (rally) race.score(squad.account, 'rally');
      }
      say(killed ? 'Kill' : 'Hit', { dmg: damage });
    });
  }

  return { sendBossAttack, meet, road, fight };
}
