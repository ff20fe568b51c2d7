import type { Database } from '../../database';
import type { Operations } from '../../http';
import { attempt, every } from '../faults';
import type { Play } from '../play';
import { shared } from '../shared';
import { openVisits } from '../war/lords';
import { openArena } from './arena';
import { inRealm, type PvpDesk } from './desk';
import { allyBanner } from './fielddesk';
import { type Fields, openFields } from './fields';
import { openHills } from './hills';
import { openLeague } from './league';
import { openPvpLords, type PvpLords } from './lords';
import { hillStates, type PvpRooms, stateAbroad, stateFor } from './record';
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
  /** Gives a lord honour, or takes it. */
  readonly honour: PvpLords['honour'];
  readonly onSalve: PvpDesk['onSalve'];
  readonly push: PvpDesk['push'];
  /** Colour of a lord's banner, 0 for none; an alliance flies that of its leader. */
  banner(account: number): number;
  /** Whom a lord has named for battles to come, and when they are. */
  readonly awaited: Fields['awaited'];
  close(): void;
}

type PvpNeeds = Pick<PvpDesk, 'gems' | 'gifts' | 'members' | 'world' | 'race' | 'feuds' | 'say' | 'flown' | 'marches'>;

/** By lord, for the map. */
function bannersOf({ members, lords }: PvpDesk): ReadonlyMap<number, number> {
  const colors = new Map<number, number>();
  for (const { id: ally } of members.alliances()) {
    const color = allyBanner({ members, lords }, ally);
    if (color) for (const { id } of members.list(ally)) colors.set(id, color);
  }
  return colors;
}

/** Leagues and banners of the cities on the map, and the hills. */
function showOnMap(rooms: PvpRooms): void {
  const { world, league } = rooms;
  const banners = shared(MAP_MS, () => bannersOf(rooms));
  const leagues = shared(MAP_MS, () => new Map(league.table().map(({ id, lg }) => [id, lg])));
  world.marks.push(({ id }) => {
    const [lg, bn] = [leagues().get(id), banners().get(id)];
    return { ...(lg !== undefined && { lg }), ...(bn && { bn }) };
  });
  world.layers.push(() => ({
    hills: hillStates(rooms).map(({ ally, fight, ...hill }) => ({
      ...hill,
      ...(ally && { ally: { id: ally.id, name: ally.name, tag: ally.tag ?? '' } }),
      ...(fight && { fight: true }),
    })),
  }));
}

export function openPvp(db: Database, play: Play, needs: PvpNeeds): Pvp {
  const lords = openPvpLords(db);
  const wounds = openWounds(db, play);
  const desk: PvpDesk = {
    ...needs,
    db,
    play,
    lords,
    wounds,
    seenSince: openVisits(db).seenSince,
    onSalve: [],
    changed: play.record(
      'The battles',
      (account) => ({ t: 'pvp', p: stateFor(rooms, account) }),
      (account) => (inRealm(desk, account) ? { t: 'pvp', p: stateAbroad(rooms, account) } : null),
    ),
    // The record that comes with it has to hold what has happened.
    push(account, ev) {
      const tell = (): void => play.tell(account, { t: 'pvp', p: stateFor(rooms, account), ev });
      setImmediate(() => attempt('A battle', tell));
    },
  };
  const league = openLeague(desk);
  const arena = openArena(desk, league);
  const hills = openHills(desk);
  const throne = openThrone(desk, hills);
  const fields = openFields(desk, hills);
  const rooms: PvpRooms = { ...desk, league, arena, hills, throne, fields };
  showOnMap(rooms);

  const clock = every(TICK_MS, 'The battles', () => {
    const now = Date.now();
    attempt('The league', () => league.tick(now));
    attempt('The wounded', () => wounds.tick(now));
    // Whose week is up has left his hill before others come to it, also when the server has slept.
    attempt('The hills', () => hills.tick(now, fields.fought));
    attempt('The fields', () => fields.tick(now));
    for (const account of play.playing()) attempt(`The arena of ${account}`, () => arena.refresh(account));
  });

  return {
    honour: lords.honour,
    onSalve: desk.onSalve,
    push: desk.push,
    banner: (account) => lords.get(account).banner,
    operations: {
      ...arena.operations,
      ...fields.operations,
      ...throne.operations,
      ...openHonourShop(desk),
    },
    awaited: fields.awaited,
    close: () => clearInterval(clock),
  };
}
