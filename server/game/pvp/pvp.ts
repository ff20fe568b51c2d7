import { hillDayWindow } from '../../../src/core/calendar';
import type { PvpPush, PvpState } from '../../../src/net/records/pvp';
import type { Database } from '../../database';
import type { Operations } from '../../http';
import { attempt, every } from '../faults';
import { type Link, send } from '../links';
import type { Play } from '../play';
import { pushesOf } from '../pushes';
import { shared } from '../shared';
import { openArena } from './arena';
import { inRealm, type PvpDesk } from './desk';
import { openFields } from './fields';
import { openHills } from './hills';
import { openLeague, seasonAt, seasonEnd } from './league';
import { openPvpLords, type PvpLords, ticketsOf, today } from './lords';
import { openHonourShop } from './shop';
import { openThrone } from './throne';
import { openWounds } from './wounds';

/** The battles between the lords of the New Realm. */

const TICK_MS = 1000;
/** The map is the same for all who look at it. */
const MAP_MS = 2000;

type PvpCalls =
  | 'pvpArenaFight'
  | 'loadArenaFight'
  | 'pvpShopBuy'
  | 'pvpFieldSign'
  | 'pvpFieldTactic'
  | 'pvpDeclare'
  | 'loadFieldFight'
  | 'pvpGiveTitle'
  | 'pvpAskTitle';

interface Pvp {
  readonly operations: Operations<PvpCalls>;
  /** Tells a lord how his battles stand. */
  tell(link: Link): void;
  /** Gives a lord honour, or takes it. */
  readonly honour: PvpLords['honour'];
  /** Colour of a lord's banner, 0 for none; an alliance flies that of its leader. */
  banner(account: number): number;
  close(): void;
}

type PvpNeeds = Pick<PvpDesk, 'gems' | 'members' | 'world' | 'race' | 'feuds' | 'say' | 'flown'>;

export function openPvp(db: Database, play: Play, needs: PvpNeeds): Pvp {
  const { members, world } = needs;
  const told = pushesOf('The battles', (account) => play.tell(account, { t: 'pvp', p: recordOf(account) }));
  const lords = openPvpLords(db);
  const wounds = openWounds(db, play);
  function push(account: number, event: PvpPush): void {
    // The record that comes with it has to hold what has happened.
    setImmediate(() => attempt('A battle', () => play.tell(account, { t: 'pvp', p: recordOf(account), ev: event })));
  }
  const desk: PvpDesk = { ...needs, db, play, lords, wounds, changed: told, push };
  const league = openLeague(desk);
  const arena = openArena(desk, league);
  const shop = openHonourShop(desk);
  const hills = openHills(desk);
  const throne = openThrone(desk, hills);
  const fields = openFields(desk, hills);

  function hillStates(): PvpState['hills'] {
    return hills.all().map(({ id, ally, until, safe }) => {
      const holder = members.alliance(ally);
      const fight = fields.pending(id);
      return {
        ...{ id, until, safe, ...(fight && { fight }) },
        ...(holder && { ally: { id: ally, tag: holder.tag, name: holder.name } }),
      };
    });
  }

  /** Alliances that one can declare war on. */
  const rivals = (own: number): PvpState['allies'] =>
    members.alliances().flatMap(({ id, tag, name }) => {
      const list = id === own ? [] : members.list(id);
      return list.some((member) => inRealm(desk, member.id)) ? [{ id, tag, name, n: list.length }] : [];
    });

  function recordOf(account: number): PvpState {
    const now = Date.now();
    const lord = lords.get(account);
    const cuts = league.cuts();
    const season = seasonAt(now);
    const member = members.of(account);
    const { from, to } = hillDayWindow(now);
    const { rating, honor, drum, w, l, best, lastLg, banner } = lord;
    return {
      ...{ lg: league.leagueOf(rating), rating, tickets: ticketsOf(lord, now), honor, drum: drum === 1 },
      ...(cuts && { cuts }),
      ...{ season, seasonEnd: seasonEnd(season), w, l, best, lastLg },
      ...{ foes: arena.foes(account), fights: arena.fights(account), rank: league.table() },
      ...{ role: member?.role ?? '', fields: fields.list(account), weekly: fields.weekly(now) },
      declareAt: member ? fields.declareAt(member.ally) : 0,
      allies: member && member.role !== 'member' ? rivals(member.ally) : [],
      ...{ hills: hillStates(), hillDay: { from, to }, throne: throne.state(account) },
      ...{ bought: today(lord, now).bought, banners: JSON.parse(lord.banners) as number[], banner },
    };
  }

  // What the map shows

  const banners = shared(MAP_MS, () => {
    const colors = new Map<number, number>();
    for (const { id: ally } of members.alliances()) {
      const list = members.list(ally);
      const leader = list.find(({ role }) => role === 'leader');
      const color = leader ? lords.get(leader.id).banner : 0;
      if (color) for (const { id } of list) colors.set(id, color);
    }
    return colors;
  });
  const leagues = shared(MAP_MS, () => new Map(league.table().map(({ id, lg }) => [id, lg])));
  world.marks.push(({ id }) => {
    const [lg, bn] = [leagues().get(id), banners().get(id)];
    return { ...(lg !== undefined && { lg }), ...(bn && { bn }) };
  });
  world.layers.push(() => ({
    hills: hillStates().map(({ ally, fight, ...hill }) => ({
      ...hill,
      ...(ally && { ally: { id: ally.id, name: ally.name, tag: ally.tag ?? '' } }),
      ...(fight && { fight: true }),
    })),
  }));

  const clock = every(TICK_MS, 'The battles', () => {
    const now = Date.now();
    attempt('The league', () => league.tick(now));
    attempt('The wounded', () => wounds.tick(now));
    attempt('The fields', () => fields.tick(now));
    attempt('The hills', () => hills.tick(now));
    for (const { account } of play.lords()) arena.refresh(account.id);
  });

  return {
    honour: lords.honour,
    banner: (account) => lords.get(account).banner,
    operations: {
      ...arena.operations,
      ...fields.operations,
      ...throne.operations,
      pvpShopBuy: shop.pvpShopBuy,
    },
    tell(link) {
      send(link, { t: 'pvp', p: recordOf(link.account.id) });
      arena.refresh(link.account.id);
    },
    close() {
      clearInterval(clock);
      arena.close();
    },
  };
}
