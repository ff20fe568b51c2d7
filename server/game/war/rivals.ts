import { fieldPower } from '../../../src/game/battles/resolve';
import { isRaidTarget, moveSlots, movesArg } from '../../../src/game/online/war';
import { argInts } from '../../../src/game/orders/args';
import type { RaidEstimate, RivalRow } from '../../../src/net/records/world';
import type { Operation, Operations } from '../../http';
import { allowed } from '../attempts';
import type { WarDesk } from './desk';
import type { Revenge } from './revenge';

/** Whom a lord could fight, and how it might end. */

/** Power of rivals beside a lord's own, and where few such live near. */
const RANGE = [0.6, 1.6] as const;
const RANGE_WIDE = [0.35, 2.5] as const;
const RIVALS = 8;
const FEW_RIVALS = 3;
/** Each looks into two cities. */
const ESTIMATES = { most: 60, within: 30_000 } as const;

const chance = (ratio: number): 0 | 1 | 2 => (ratio >= 1.25 ? 2 : ratio >= 0.8 ? 1 : 0);

export function openRivals(desk: WarDesk, revenge: Revenge): Operations<'fetchRivals' | 'fetchRaidEstimate'> {
  const { db, play, world, lords, allied } = desk;
  const raided = db.prepare(
    `SELECT brief ->> 'foeId' AS foe, max(time) AS time FROM war_reports
     WHERE account = ? AND brief ->> 'side' = 'att' AND brief ->> 'part' IS NOT NULL GROUP BY foe`,
  );

  const fetchRivals: Operation<'fetchRivals'> = (who) => {
    if (!who) return { err: 'auth' };
    const own = play.towns.card(who.id);
    const home = world.site(who.id);
    if (!own || !home) return { rows: [], pw: own?.power ?? 0 };
    const now = Date.now();
    const rights = new Set(revenge.rights(who.id, now).map(({ foe }) => foe));
    const last = new Map((raided.all(who.id) as { foe: number; time: number }[]).map(({ foe, time }) => [foe, time]));
    // Others of the alliance are no rivals.
    const friends = new Set([who.id, ...allied.members(allied.of(who.id))]);
    const places = new Map(world.sites().map((site) => [site.id, site]));
    const all = play.towns.cards().flatMap((card) => {
      const site = friends.has(card.id) ? undefined : places.get(card.id);
      if (!site) return [];
      const d = Math.round(Math.hypot(site.x - home.x, site.y - home.y));
      return [{ card, d, k: card.power / Math.max(1, own.power) }];
    });
    const rowOf = ({ card, d, k }: (typeof all)[number]): RivalRow => {
      const { id, name, hall, rich } = card;
      const { shield, kind } = lords.get(id);
      const tag = allied.tag(id);
      return {
        ...{ id, name, online: play.present(id), d, hall, k, win: chance(1 / Math.max(0.01, k)) },
        ...(shield > now && { shield, sleep: kind === 'sleep' }),
        ...(tag && { tag }),
        ...(rights.has(id) && { rev: true }),
        ...(rich && { rich: true }),
        ...(last.has(id) && { last: last.get(id) ?? 0 }),
      };
    };
    const within = ([lo, hi]: readonly [number, number]): RivalRow[] =>
      all
        .filter(({ k }) => k >= lo && k <= hi)
        .sort((a, b) => a.d - b.d)
        .slice(0, RIVALS)
        .map(rowOf);
    const equals = within(RANGE);
    const wide = equals.length < FEW_RIVALS;
    return { me: who.id, rows: wide ? within(RANGE_WIDE) : equals, ...(wide && { wide }), pw: own.power };
  };

  const fetchRaidEstimate: Operation<'fetchRaidEstimate'> = async (
    who,
    { to, w, part, ids, moves },
  ): Promise<RaidEstimate | { err: string }> => {
    if (!who) return { err: 'auth' };
    if (!Number.isSafeInteger(to) || typeof part !== 'string' || !isRaidTarget(part)) return { err: 'target' };
    if (!allowed(`estimates ${who.id}`, ESTIMATES)) return { err: 'limit' };
    const [mine, target] = await Promise.all([
      play.look(who.id, { about: 'party', w: w === 1 ? 1 : 0, ids: argInts(ids) }),
      play.look(to as number, { about: 'defence', part }),
    ]);
    if (!mine || !target) return { err: 'target' };
    const ratio = fieldPower(mine.party) / Math.max(1, target.power);
    const engines = w === 1 ? (play.towns.card(who.id)?.engines.length ?? 0) : 0;
    const income = play.towns.card(to as number)?.income ?? 0;
    return {
      win: chance(ratio),
      gold: Math.round(Math.min(target.treasury * 0.15, income * 240)),
      def: target.count,
      heroes: target.heroes,
      mul: ratio > 2 ? Math.max(0.1, 2 / ratio) : 1,
      am: movesArg(moves, 'att').length,
      ae: engines,
      ds: moveSlots(play.towns.card(to as number)?.hall ?? 0),
    };
  };
  return { fetchRivals, fetchRaidEstimate };
}
