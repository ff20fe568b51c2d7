import { raidHourWindow } from '../../../src/core/calendar';
import { SIEGE_ENGINES } from '../../../src/game/battles/moves';
import { fieldPower } from '../../../src/game/battles/resolve';
import {
  ENGINE_POWER_SHARE,
  isRaidTarget,
  MOVE_POWER_SHARE,
  movesArg,
  RAID_HOUR_MUL,
  type RaidPart,
  RIVAL_RANGE,
  RIVAL_RANGE_WIDE,
} from '../../../src/game/online/war';
import { argInts } from '../../../src/game/orders/args';
import type { RivalRow } from '../../../src/net/records/world';
import type { Args, Operation, Operations } from '../../http';
import { statements } from '../../statements';
import { allowed } from '../attempts';
import type { Site } from '../sitestore';
import type { Neighbour } from '../towns';
import type { WarRooms } from './rooms';

/** Whom a lord could fight, and how it might end. */

const RIVALS = 8;
const FEW_RIVALS = 3;
/** Each needs two looks. */
const ESTIMATES = { most: 60, within: 30_000 } as const;

/** High when a party beats as many as may ever be there, low when hardly anybody is enough. */
const chance = (ours: number, [few, many]: readonly [number, number]): 0 | 1 | 2 =>
  ours >= 1.25 * many ? 2 : ours >= 0.9 * few ? 1 : 0;

interface RivalDesk extends WarRooms {
  /** Whom a lord has raided, and when last. */
  raided(account: number): { readonly foe: number; readonly time: number }[];
}

/** Another lord, how far away he lives, and how strong he is beside the one who asks. */
interface Rival {
  readonly card: Neighbour;
  readonly d: number;
  readonly k: number;
  /** Of the own best party against those who guard his treasury. */
  readonly win: 0 | 1 | 2;
}

function rivalsOf({ play, world, allied }: RivalDesk, own: Neighbour, home: Site): Rival[] {
  // Others of the alliance are no rivals.
  const friends = new Set([own.id, ...allied.members(allied.of(own.id))]);
  const places = new Map(world.sites().map((site) => [site.id, site]));
  return play.towns.cards().flatMap((card) => {
    const site = friends.has(card.id) ? undefined : places.get(card.id);
    if (!site) return [];
    const d = Math.round(Math.hypot(site.x - home.x, site.y - home.y));
    const k = card.power / Math.max(1, own.power);
    const [away, ...awake] = card.guard;
    // Cards from before parties were compared know only the strongest heroes.
    const known = own.squad > 0 && away > 0;
    const win = known
      ? chance(own.squad, play.present(card.id) ? awake : [away, away])
      : chance(own.power, [card.power, card.power]);
    return [{ card, d, k, win }];
  });
}

/** Rivals as a lord reads of them: whether he may take revenge, and when he was there last. */
function rowsFor({ play, lords, allied, revenge, raided }: RivalDesk, me: number): (rival: Rival) => RivalRow {
  const now = Date.now();
  const rights = new Set(revenge.rights(me, now).map(({ foe }) => foe));
  const last = new Map(raided(me).map(({ foe, time }) => [foe, time]));
  return ({ card, d, k, win }) => {
    const { id, name, hall, rich } = card;
    const { shield, kind } = lords.get(id);
    const tag = allied.tag(id);
    return {
      ...{ id, name, online: play.present(id), d, hall, k, win },
      ...(shield > now && { shield, sleep: kind === 'sleep' }),
      ...(tag && { tag }),
      ...(rights.has(id) && { rev: true }),
      ...(rich && { rich: true }),
      ...(last.has(id) && { last: last.get(id) ?? 0 }),
    };
  };
}

const fetchRivals =
  (desk: RivalDesk): Operation<'fetchRivals'> =>
  (who) => {
    if (!who) return { err: 'auth' };
    const own = desk.play.towns.card(who.id);
    const home = desk.world.site(who.id);
    if (!own || !home) return { rows: [], pw: own?.power ?? 0 };
    const all = rivalsOf(desk, own, home);
    const rowOf = rowsFor(desk, who.id);
    const within = ([lo, hi]: readonly [number, number]): RivalRow[] =>
      all
        .filter(({ k }) => k >= lo && k <= hi)
        .sort((a, b) => a.d - b.d)
        .slice(0, RIVALS)
        .map(rowOf);
    const equals = within(RIVAL_RANGE);
    const wide = equals.length < FEW_RIVALS;
    return { me: who.id, rows: wide ? within(RIVAL_RANGE_WIDE) : equals, ...(wide && { wide }), pw: own.power };
  };

async function estimate(
  { play, parties, lords, slots }: RivalDesk,
  me: Site,
  site: Site,
  part: RaidPart,
  args: Args<'fetchRaidEstimate'>,
) {
  const w = args.w === 1 ? 1 : 0;
  const mine = await play.look(me.id, { about: 'party', w, ids: argInts(args.ids) });
  const attack = fieldPower(mine?.party ?? []);
  const arrive = Date.now() + parties.road(me.id, me, site, true);
  const hour = raidHourWindow(arrive).on ? RAID_HOUR_MUL : 1;
  const raid = mine && (await play.look(site.id, { about: 'raid', part, attack, hour, awake: play.present(site.id) }));
  if (!raid) return { err: 'target' };
  const engines = w === 1 ? (play.towns.card(me.id)?.engines ?? []) : [];
  const { att } = lords.get(me.id);
  const ae = engines.filter(([kind]) => (SIEGE_ENGINES[kind]?.tac ?? att) === att).length;
  const am = movesArg(args.moves, 'att').length;
  const ds = slots(site.id);
  const ours = attack * (1 + MOVE_POWER_SHARE * am + ENGINE_POWER_SHARE * ae);
  // Their moves strengthen them all.
  const share = 1 + MOVE_POWER_SHARE * ds;
  const { count: def, heroes, gold, mul, power } = raid;
  return { win: chance(ours / share, power), gold, mul, def, heroes, am, ae, ds };
}

function fetchRaidEstimate(desk: RivalDesk): Operation<'fetchRaidEstimate'> {
  const { world } = desk;
  /** Cities are large: each lord's looks come one after the other. */
  const turns = new Map<number, Promise<unknown>>();
  return (who, args) => {
    if (!who) return { err: 'auth' };
    const { to, part } = args;
    const [me, site] = [world.site(who.id), Number.isSafeInteger(to) ? world.site(to as number) : null];
    if (!me || !site || typeof part !== 'string' || !isRaidTarget(part)) return { err: 'target' };
    if (!allowed(`estimates ${who.id}`, ESTIMATES)) return { err: 'limit' };
    const turn = (turns.get(who.id) ?? Promise.resolve()).then(() => estimate(desk, me, site, part, args));
    turns.set(
      who.id,
      turn.catch(() => {}),
    );
    return turn;
  };
}

export function openRivals(war: WarRooms): Operations<'fetchRivals' | 'fetchRaidEstimate'> {
  const raided = statements(war.db).all<{ foe: number; time: number }>(
    `SELECT brief ->> 'foeId' AS foe, max(time) AS time FROM war_reports
     WHERE account = ? AND brief ->> 'side' = 'att' AND brief ->> 'part' IS NOT NULL GROUP BY foe`,
  );
  const desk: RivalDesk = { ...war, raided };
  return { fetchRivals: fetchRivals(desk), fetchRaidEstimate: fetchRaidEstimate(desk) };
}
