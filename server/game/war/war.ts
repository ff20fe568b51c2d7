import { AGE_SHIELD_MS } from '../../../src/core/tables/ages';
import { moveSlots } from '../../../src/game/online/war';
import { argPos } from '../../../src/game/orders/args';
import type { BlackRaidNight } from '../../../src/net/records/alliance';
import type { WarMarch } from '../../../src/net/records/war';
import type { Database } from '../../database';
import type { Operations } from '../../http';
import { every } from '../faults';
import type { Roads } from '../gems/gems';
import { moment } from '../moment';
import type { Play } from '../play';
import { faceOf } from '../towns';
import type { World } from '../world';
import { roadOf, warActs } from './acts';
import { tickWar } from './clock';
import type { WarDesk } from './desk';
import { openLords } from './lords';
import type { Parties } from './parties';
import { openReports } from './reports';
import { openRevenge } from './revenge';
import { openRivals } from './rivals';
import { openRooms, type WarRooms } from './rooms';
import { marchesOf, marchOf, warStateOf } from './standing';
import { openTrips } from './trips';
import { openTurns } from './turns';

/** The wars of the lords: what each of them is told, and what happens when. */

const TICK_MS = 1000;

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
  /** A lord's own party, for whoever wants to hurry it. */
  readonly roads: Roads;
  /** How long a lord's party takes for a way, in ms. */
  readonly road: Parties['road'];
  readonly onRaidWon: WarDesk['onRaidWon'];
  readonly onBossFall: WarDesk['onBossFall'];
  readonly marches: WarDesk['marches'];
  /** What a lord sees on the road: his own parties, and those that come to him. */
  onRoad(account: number): WarMarch[];
  readonly caravans: WarDesk['caravans'];
  readonly robbers: WarDesk['robbers'];
  /** Now, or at another moment. */
  shielded(account: number, at?: number): boolean;
  /** Whoever attacks others needs no protection, but for what has gone up since he ordered it. */
  unshield(account: number, ordered: number): void;
  /** Until then a lord's fallen heroes can't be raised. */
  lock(account: number, until: number): void;
  /** Until then his heroes nurse the wounds that they brought home. */
  hurt(account: number, until: number): void;
  /** A lord has healed all his heroes, also those who stand by others. */
  heal(account: number): void;
  tellLord(...accounts: number[]): void;
  /** Writes a report for a lord and tells him. */
  report(account: number, brief: object, more: object): number;
  /** How an alliance fares in the Black Raid Night. */
  night(ally: number): BlackRaidNight;
  readonly nextNight: WarRooms['nights']['next'];
  close(): void;
}

type Neighbours = Pick<WarDesk, 'gifts' | 'race' | 'dues' | 'allied' | 'banner'>;

function openDesk(db: Database, play: Play, world: World, neighbours: Neighbours, told: WarDesk['told']): WarDesk {
  const lords = openLords(db);
  const slots = (account: number): number => moveSlots(play.towns.card(account)?.hall ?? 0);
  const reports = openReports(db, {
    head(account) {
      const { att, def, moves } = lords.get(account);
      const now = Date.now();
      const nem = revenge.nemesis(account, now);
      return {
        ...(nem && { nem: { name: nem.name, n: nem.n } }),
        sd: revenge.showdowns(account),
        wall: revenge.wall(account, now),
        tac: { att, def },
        mv: { slots: slots(account), def: moves },
      };
    },
    rights: (account) => new Set(revenge.rights(account, Date.now()).map(({ foe }) => foe)),
    read: told,
    face: (account) => faceOf(play.towns.card(account), account),
    paid: (account, order) => argPos(JSON.parse(play.towns.answerTo(play.towns.get(account), order) ?? '0')),
  });
  const revenge = openRevenge({ db, world });
  const nameOf = (account: number): string => play.accounts.byId(account)?.name ?? '?';
  return {
    db,
    play,
    world,
    ...neighbours,
    lords,
    trips: openTrips(db),
    reports,
    revenge,
    nameOf,
    slots,
    told,
    battles: openTurns(),
    onRaidWon: [],
    onBossFall: [],
    marches: [],
    caravans: [],
    robbers: [],
  };
}

/** What the map shows of the wars. */
function drawOnMap(war: WarRooms): void {
  const { world, lords, revenge, allied, bosses, nests, trips, reports } = war;
  world.marks.push(({ id }) => {
    const now = Date.now();
    const { shield, kind } = lords.get(id);
    const sp = revenge.wall(id, now);
    return { ...(shield > now && { shield, sleep: kind === 'sleep' }), ...(sp.length && { sp }) };
  });
  world.layers.push(({ id }, now) => {
    const mates = allied.members(allied.of(id)).filter((one) => one !== id);
    const fallen = reports.fallen(id);
    const { loot } = allied.perks(id);
    const live = [...bosses.live(id, now), ...allied.bosses().flatMap((some) => some.live(id, now))];
    return {
      bosses: live.map((boss) => ({ ...boss, fell: fallen.get(boss.tier), ...(loot > 0 && { loot }) })),
      bossDead: bosses.fallen(id, now),
      nests: nests.live(id, now),
      marches: trips
        .all()
        .filter(({ account }) => mates.includes(account))
        .map((trip) => marchOf(war, trip, 0)),
    };
  });
}

export function openWar(db: Database, play: Play, world: World, neighbours: Neighbours): War {
  const warOf = (account: number) => ({ t: 'war' as const, w: warStateOf(war, account) });
  const told = play.record('The war', warOf, warOf);
  const desk = openDesk(db, play, world, neighbours, told);
  const war = openRooms(desk);
  const { reports, raids, fights, aid, scouts, rallies, lords } = war;
  const clock = every(TICK_MS, 'The war', () => tickWar(war));
  play.onWaking.push(() => tickWar(war));
  drawOnMap(war);
  play.towns.onAge.push((before, { id, age }) => {
    if (age <= before.age) return;
    lords.protect(id, Date.now() + AGE_SHIELD_MS, 'newbie');
    // His new castle has no place for the moves of the old one.
    lords.change(id, { moves: null, once: undefined, raidMoves: [] });
  });

  return {
    operations: {
      ...warActs(war),
      sendRaid: raids.sendRaid,
      sendBossAttack: fights.sendBossAttack,
      sendHelp: aid.sendHelp,
      ...rallies.operations,
      ...openRivals(war),
      ...reports.operations,
      sendScout: scouts.sendScout,
    },
    roads: (...road) => roadOf(war, ...road),
    road: war.parties.road,
    onRaidWon: war.onRaidWon,
    onBossFall: war.onBossFall,
    marches: war.marches,
    onRoad: (account) => marchesOf(war, account, Date.now()),
    caravans: war.caravans,
    robbers: war.robbers,
    shielded: (account, at = moment()) => lords.shielded(account, at),
    unshield: lords.expose,
    lock: war.fallen.add,
    hurt: war.hurt.add,
    heal: aid.heal,
    tellLord: told,
    report(account, brief, more) {
      const id = reports.add(account, brief, more);
      told(account);
      return id;
    },
    night: war.nights.record,
    nextNight: war.nights.next,
    close: () => clearInterval(clock),
  };
}
