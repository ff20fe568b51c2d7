import { raidHourWindow } from '../../../src/core/calendar';
import { mapBoss } from '../../../src/core/map/land';
import { MINUTE_MS } from '../../../src/core/spans';
import { moveSlots, type ShieldKind, SLEEP_HALL } from '../../../src/game/online/war';
import type { BlackRaidNight } from '../../../src/net/records/alliance';
import type { WarMarch, WarState } from '../../../src/net/records/war';
import type { Database } from '../../database';
import type { Operation, Operations } from '../../http';
import { attempt, complain, every } from '../faults';
import type { Roads } from '../gems';
import type { Gifts } from '../gifts';
import { type Link, send } from '../links';
import type { Play } from '../play';
import { pushesOf } from '../pushes';
import type { Race } from '../race';
import type { World } from '../world';
import { heroesWith, openAid } from './aid';
import { openBossFights } from './bossfights';
import type { Allied, WarDesk } from './desk';
import { openFallen, openHurt } from './fallen';
import { defenceMoves, isAttackTactic, isDefenceTactic, openLords } from './lords';
import { type Nests, openNests } from './nests';
import { openNights } from './nights';
import { openParties } from './parties';
import { openRaids } from './raids';
import { openRallies } from './rallies';
import { openReports } from './reports';
import { openRevenge } from './revenge';
import { openRivals } from './rivals';
import { openScouts } from './scouts';
import { openThreats } from './threats';
import { openTrips, type StoredTrip } from './trips';
import { openBosses } from './worldbosses';

/** The wars of the lords: what each of them is told, and what happens when. */

const TICK_MS = 1000;
/** The war bell rings so long before a raid arrives. */
const BELL_MS = 10 * MINUTE_MS;
/** How long a lord trusts what his scout has seen. */
const SCOUTED_MS = 60 * MINUTE_MS;

type WarCall =
  | 'sendRaid'
  | 'sendBossAttack'
  | 'openRally'
  | 'openNestRally'
  | 'joinRally'
  | 'sendHelp'
  | 'recallMarch'
  | 'requestShield'
  | 'setTactic'
  | 'setDefTactic'
  | 'setDefMoves'
  | 'sendScout'
  | 'fetchRivals'
  | 'fetchRaidEstimate'
  | 'fetchWarReports'
  | 'fetchWarReport';

export interface War {
  readonly operations: Operations<WarCall>;
  /** Tells a lord how his war stands. */
  tell(link: Link): void;
  /** A lord's own party, for whoever wants to hurry it. */
  readonly roads: Roads;
  /** Called when a boss of the map has fallen, in the transaction that pays for it: who took part, the best first. */
  readonly onBossFall: ((tier: number, at: number, places: readonly number[]) => void)[];
  /** Adds parties of other kinds to what a lord sees on the road. */
  readonly marches: ((account: number) => WarMarch[])[];
  shielded(account: number): boolean;
  /** Until then a lord's fallen heroes can't be raised. */
  lock(account: number, until: number): void;
  /** Until then his heroes nurse the wounds that they brought home. */
  hurt(account: number, until: number): void;
  tellLord(...accounts: number[]): void;
  /** Writes a report for a lord and tells him. */
  report(account: number, brief: object, more: object): number;
  /** How an alliance fares in the Black Raid Night. */
  night(ally: number): BlackRaidNight;
  close(): void;
}

interface Neighbours {
  readonly gifts: Gifts;
  readonly race: Race;
  readonly allied: Allied;
}

export function openWar(db: Database, play: Play, world: World, { gifts, race, allied }: Neighbours): War {
  const lords = openLords(db);
  const trips = openTrips(db);
  const told = pushesOf('The war', (account) => {
    if (account > 0 && play.present(account)) play.tell(account, { t: 'war', w: stateFor(account) });
  });
  const nameOf = (account: number): string => play.accounts.byId(account)?.name ?? '?';
  const hallOf = (account: number): number => play.towns.card(account)?.hall ?? 0;
  const slots = (account: number): number => moveSlots(hallOf(account));
  const shielded = (account: number, now = Date.now()): boolean => lords.get(account).shield > now;

  const reports = openReports(
    db,
    (account) => {
      const { att, def, moves } = lords.get(account);
      const now = Date.now();
      const nem = revenge.nemesis(account, now);
      return {
        ...(nem && { nem: { name: nem.name, n: nem.n } }),
        ...{ sd: revenge.showdowns(account), wall: revenge.wall(account, now) },
        ...{ tac: { att, def }, mv: { slots: slots(account), def: moves } },
      };
    },
    told,
  );
  const desk: WarDesk = { db, play, world, gifts, race, allied, lords, trips, reports, nameOf, slots, told };
  const onBossFall: War['onBossFall'] = [];
  const marches: War['marches'] = [];
  const revenge = openRevenge(desk);
  const fallen = openFallen(db, play);
  const hurt = openHurt(db, play);
  const parties = openParties(desk);
  const aid = openAid(desk, parties);
  const raids = openRaids(desk, { parties, aid, revenge, fallen });
  const bosses = openBosses(
    db,
    play,
    () => world.sites().filter(({ id }) => !shielded(id)),
    (tier, boss, to) => {
      if (shielded(to)) return;
      const attack = { foe: boss.name, part: 'treasury' as const, attackers: [boss], kind: `wb${tier}` };
      raids
        .strike(to, { ...attack, bossShare: mapBoss(tier).loot, brief: { boss: tier } })
        .then((battle) => {
          if (!battle) return;
          const news = { wb: tier, def: play.accounts.byId(to)?.name ?? '?' };
          if (battle.won) allied.say(0, 'wb.sys.raided', { ...news, gold: battle.loot.gold });
          else allied.say(0, 'wb.sys.held', news);
        })
        .catch((error) => complain(`The boss ${tier}`, error));
    },
    (...fall) => {
      for (const hear of onBossFall) hear(...fall);
    },
    allied,
  );
  const fights = openBossFights(desk, { parties, bosses, hurt });
  const nests: Nests = openNests(desk, { parties, hurt });
  const rallies = openRallies(desk, { parties, raids, fights, nests });
  const threats = openThreats(desk, { raids });
  const nights = openNights(desk, { aid, hurt });
  const scouts = openScouts(desk);
  const rivals = openRivals(desk, revenge);

  // What each lord is told

  /** Nobody learns before the battle what the other side has in mind. */
  function marchOf(trip: StoredTrip, me: number): WarMarch {
    const { id, account, to, boss, nest, help, rally, via, foe, n, state, x, y } = trip;
    const { part, depart, arrive, back, ret, won, atac, dtac, engines, turned } = trip;
    const afar = boss !== undefined || nest !== undefined;
    return {
      ...{ id, kind: rally !== undefined ? 'rally' : help ? 'help' : boss === undefined ? 'raid' : 'boss', state },
      ...{ from: account, fromName: nameOf(account), to, toName: foe, n, depart, arrive },
      ...(part && { part }),
      ...(boss !== undefined && { boss }),
      ...(nest !== undefined && { nest }),
      ...((afar || turned) && { bx: x, by: y }),
      ...(rally !== undefined && { rally }),
      ...(via !== undefined && { via }),
      ...(back && { back }),
      ...(ret && { ret }),
      ...(won !== undefined && { won }),
      ...(account === me && atac && { atac }),
      ...(to === me && dtac && { dtac }),
      ...(account === me && engines.length && { eng: engines }),
    };
  }

  function marchesOf(account: number, now: number): WarMarch[] {
    const scouted = reports.scouted(account, now - SCOUTED_MS);
    const own = trips
      .all()
      // His allies' squads that still gather against somebody are no news for him.
      .filter(
        (trip) =>
          trip.account === account || (trip.to === account && (trip.state === 'out' || trip.state === 'station')),
      )
      .map((trip) => {
        const sc = trip.account === account && trip.part ? scouted.get(trip.to) : undefined;
        return { ...marchOf(trip, account), ...(sc && { sc }) };
      });
    return [...own, ...threats.marches(account), ...marches.flatMap((more) => more(account))];
  }

  /** Hostile parties on their way to other members of the alliance. */
  function raidsOnAllies(account: number): NonNullable<WarState['allyIn']> {
    const mates = allied.members(allied.of(account)).filter((id) => id !== account);
    if (!mates.length) return [];
    const lordly = trips
      .all()
      .filter(({ to, part, state }) => part && state === 'out' && mates.includes(to))
      .map((trip) => marchOf(trip, 0));
    return [...lordly, ...mates.flatMap(threats.marches)].map(({ id, rally, to, toName, fromName, n, arrive }) => ({
      ...{ id, to, toName, fromName, n, arrive },
      ...(rally !== undefined && { rally }),
    }));
  }

  function stateFor(account: number): WarState {
    const now = Date.now();
    const { shield, kind, shieldCd, slept, att, def, moves, raidMoves = [] } = lords.get(account);
    const { on, to } = raidHourWindow(now);
    const coming = bosses.coming(account);
    const ally = allied.of(account);
    const spy = reports.spy(account);
    return {
      me: world.site(account) ? account : 0,
      now,
      marches: marchesOf(account, now),
      ...(ally && { rallies: rallies.of(ally, account), allyIn: raidsOnAllies(account) }),
      scouts: scouts.of(account),
      ...(coming && { bossIn: coming }),
      hour: { on, to },
      threats: threats.of(account, now),
      help: heroesWith(trips, account),
      tac: { att, def },
      shield,
      ...(kind === 'sleep' && { sleep: true }),
      ...(kind === 'newbie' && { newbie: true }),
      shieldCd,
      ...(!slept && hallOf(account) <= SLEEP_HALL && { sleepFree: true }),
      unread: reports.unread(account),
      ...(spy && { spy }),
      ...(slots(account) > 0 && { mv: { slots: slots(account), att: raidMoves, def: moves } }),
      rev: revenge.rights(account, now),
    };
  }
  const tell = (link: Link): void => send(link, { t: 'war', w: stateFor(link.account.id) });

  // What a lord decides

  /** Lords whose cities are paying for a shield: the next one has to wait for its end. */
  const paying = new Set<number>();
  const requestShield: Operation<'requestShield'> = async (who, { kind }) => {
    if (!who) return { err: 'auth' };
    const now = Date.now();
    const err = lords.refuse(who.id, kind, now);
    if (err || paying.has(who.id)) return { err: err ?? 'cd' };
    paying.add(who.id);
    try {
      if ((await play.ask(who.id, 0, '_shield', { kind: kind as ShieldKind })) !== null) return { err: 'bad' };
      lords.bought(who.id, kind as ShieldKind, now);
      told(who.id);
      return {};
    } finally {
      paying.delete(who.id);
    }
  };

  const setDefTactic: Operation<'setDefTactic'> = (who, { side, tac }) => {
    if (!who) return { err: 'auth' };
    if (side === 'att' && isAttackTactic(tac)) lords.change(who.id, { att: tac });
    else if (side === 'def' && isDefenceTactic(tac)) lords.change(who.id, { def: tac });
    else return { err: 'bad' };
    told(who.id);
    return {};
  };

  const setDefMoves: Operation<'setDefMoves'> = (who, { def }) => {
    if (!who) return { err: 'auth' };
    const moves = def === 'auto' ? null : defenceMoves(def);
    if (def !== 'auto' && !moves) return { err: 'bad' };
    lords.change(who.id, { moves: moves?.slice(0, slots(who.id)) ?? null });
    told(who.id);
    return {};
  };

  const setTactic: Operation<'setTactic'> = (who, { key, side, tac }) => {
    if (!who) return { err: 'auth' };
    const attack = side === 'att' && isAttackTactic(tac) ? { atac: tac } : null;
    const defence = side === 'def' && isDefenceTactic(tac) ? { dtac: tac } : null;
    const tactic = attack ?? defence;
    const [, kind, id] = /^([mr])(\d{1,15})$/.exec(String(key)) ?? [];
    if (!tactic) return { err: 'bad' };
    const trip = kind === 'm' ? trips.find(Number(id)) : undefined;
    const mine = trip?.state === 'out' && trip.part && (attack ? trip.account : trip.to) === who.id;
    if (kind === 'r' && rallies.setTactic(Number(id), who.id, tactic)) told(who.id);
    else if (defence && threats.setTactic(Number(id), who.id, defence.dtac)) told(who.id);
    else if (trip && mine && trip.rally === undefined && !parties.busy(trip)) {
      trips.keep({ ...trip, ...tactic }, trip.arrive);
      told(who.id);
    } else return { err: 'bad' };
    return {};
  };

  /** Only those who stand by somebody, are on their way to him or wait for a rally can be called back. */
  const recallMarch: Operation<'recallMarch'> = (who, { march }) => {
    if (!who) return { err: 'auth' };
    const trip = Number.isSafeInteger(march) ? trips.find(Number(march)) : undefined;
    if (!trip?.party.length || trip.state === 'back' || parties.busy(trip)) return { err: 'bad' };
    if (trip.help && (trip.account === who.id || trip.to === who.id)) parties.recall(trip);
    else if (trip.state === 'gather' && trip.account === who.id) rallies.recall(trip);
    else return { err: 'bad' };
    return {};
  };

  const roads: Roads = (account, key) => {
    const [, kind, id] = /^([mr])(\d{1,15})$/.exec(key) ?? [];
    if (kind === 'r') return rallies.road(Number(id), account);
    const trip = trips.find(Number(id));
    if (trip?.account !== account || !trip.party.length || parties.busy(trip)) return null;
    const { state, arrive, depart, back = 0, part, to, rally } = trip;
    if (state !== 'back' && (state !== 'out' || rally !== undefined)) return null;
    const hasten = (end: number): void => {
      const sooner = state === 'out' ? { arrive: end, road: trip.road ?? arrive - depart } : { back: end };
      trips.keep({ ...trip, ...sooner }, end);
      told(account, to);
    };
    return { end: state === 'out' ? arrive : back, hostile: state === 'out' && part !== '', hasten };
  };

  // The clock

  /** One trip at a time: while a city is asked, the clock doesn't ask it again. */
  async function advance(trip: StoredTrip): Promise<void> {
    await parties.alone(trip, async () => {
      const { party, sent, state, help, boss, rally } = trip;
      // The server stopped before it knew who had left.
      if (!party.length && sent !== undefined) await parties.resume(trip);
      else if (!party.length) trips.end(trip);
      else if (state === 'back') parties.comeHome(trip);
      // Those go when the others do.
      else if (rally !== undefined || state !== 'out') return;
      else if (help) aid.arrive(trip);
      else if (boss !== undefined) fights.fight([trip]);
      else await raids.fight([trip]);
    });
  }

  function ringBells(now: number): void {
    for (const trip of trips.all()) {
      if (trip.rung || trip.state !== 'out' || !trip.part || trip.arrive - now > BELL_MS || parties.busy(trip))
        continue;
      trips.keep({ ...trip, rung: true }, trip.rally === undefined ? trip.arrive : Number.MAX_SAFE_INTEGER);
      const ally = allied.of(trip.to);
      const leads = trip.rally === undefined || trip.via === trip.account;
      const min = Math.max(1, Math.round((trip.arrive - now) / MINUTE_MS));
      if (ally && leads) {
        allied.say(ally, 'ally.sys.incoming', { att: nameOf(trip.account), def: nameOf(trip.to), min, to: trip.to });
        told(...allied.members(ally));
      }
      if (play.present(trip.to) || !leads) continue;
      play.ask(trip.to, 0, '_bell', {}).catch((error) => complain(`City ${trip.to}`, error));
    }
  }

  function tick(): void {
    const now = Date.now();
    for (const trip of trips.all())
      if (!trip.party.length && !parties.busy(trip)) advance(trip).catch((error) => complain(`Trip ${trip.id}`, error));
    for (const trip of trips.due(now))
      if (!parties.busy(trip)) advance(trip).catch((error) => complain(`Trip ${trip.id}`, error));
    attempt('The reinforcements', aid.tick);
    attempt('The rallies', () => rallies.tick(now));
    attempt('The Realm Lords', () => threats.tick(now));
    attempt('The bells', () => ringBells(now));
    attempt('The scouts', () => scouts.tick(now));
    attempt('The bosses', () => bosses.tick(now));
    attempt('The nests', () => nests.tick(now));
    attempt('The Black Raid Night', () => nights.tick(now));
    attempt('The banners', () => revenge.tick(now));
    attempt('The fallen', () => fallen.tick(now));
    attempt('The hurt', () => hurt.tick(now));
    const here = new Set(play.lords().map(({ account }) => account.id));
    for (const { id } of world.sites()) {
      if (lords.watch(id, here.has(id), hallOf(id), now)) told(id);
    }
  }
  const clock = every(TICK_MS, 'The war', tick);

  // What the map shows

  world.marks.push(({ id }) => {
    const now = Date.now();
    const { shield, kind } = lords.get(id);
    const sp = revenge.wall(id, now);
    return { ...(shield > now && { shield, sleep: kind === 'sleep' }), ...(sp.length && { sp }) };
  });
  world.layers.push(({ id }, now) => {
    const mates = allied.members(allied.of(id)).filter((one) => one !== id);
    return {
      bosses: [...bosses.live(id, now), ...allied.bosses().flatMap((some) => some.live(id, now))],
      bossDead: bosses.fallen(id, now),
      nests: nests.live(id, now),
      marches: trips
        .all()
        .filter(({ account }) => mates.includes(account))
        .map((trip) => marchOf(trip, 0)),
    };
  });

  return {
    operations: {
      ...{ requestShield, setTactic, setDefTactic, setDefMoves, recallMarch },
      ...{ sendRaid: raids.sendRaid, sendBossAttack: fights.sendBossAttack, sendHelp: aid.sendHelp },
      ...rallies.operations,
      ...rivals,
      ...reports.operations,
      sendScout: scouts.sendScout,
    },
    tell,
    roads,
    onBossFall,
    marches,
    shielded,
    lock: fallen.add,
    hurt: hurt.add,
    tellLord: told,
    report(account, brief, more) {
      const id = reports.add(account, brief, more);
      told(account);
      return id;
    },
    night: nights.record,
    close: () => clearInterval(clock),
  };
}
