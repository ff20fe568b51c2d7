import type { RaidEstimate, RivalRow } from '../../../src/net/records/world';
import { argInts } from '../../../src/rules/args';
import { fieldPower } from '../../../src/rules/field/resolve';
import { isRaidTarget, moveSlots, movesArg } from '../../../src/rules/war';
import type { Operation, Operations } from '../../http';
import { allowed } from '../attempts';
import type { Play } from '../play';
import type { World } from '../world';
import type { WarLords } from './lords';

/** Whom a lord could fight, and how it might end. */

/** Power of rivals beside a lord's own, and where few such live near. */
const RANGE = [0.6, 1.6] as const;
const RANGE_WIDE = [0.35, 2.5] as const;
const RIVALS = 8;
const FEW_RIVALS = 3;
/** Each looks into two cities. */
const ESTIMATES = { most: 60, within: 30_000 } as const;

const chance = (ratio: number): 0 | 1 | 2 => (ratio >= 1.25 ? 2 : ratio >= 0.8 ? 1 : 0);

export function openRivals({
  play,
  world,
  lords,
}: {
  readonly play: Play;
  readonly world: World;
  readonly lords: WarLords;
}): Operations<'fetchRivals' | 'fetchRaidEstimate'> {
  const present = (account: number): boolean => play.lords().some((link) => link.account.id === account);

  const fetchRivals: Operation<'fetchRivals'> = (who) => {
    if (!who) return { err: 'auth' };
    const own = play.towns.card(who.id);
    const home = world.site(who.id);
    if (!own || !home) return { rows: [], pw: own?.power ?? 0 };
    const now = Date.now();
    const all = world.sites().flatMap(({ id, x, y }): RivalRow[] => {
      const card = id === who.id ? null : play.towns.card(id);
      if (!card) return [];
      const { shield, kind } = lords.get(id);
      const k = card.power / Math.max(1, own.power);
      const d = Math.round(Math.hypot(x - home.x, y - home.y));
      const safe = shield > now && { shield, sleep: kind === 'sleep' };
      return [
        {
          id,
          name: card.name,
          online: present(id),
          d,
          hall: card.hall,
          k,
          win: chance(1 / Math.max(0.01, k)),
          ...safe,
        },
      ];
    });
    const within = ([lo, hi]: readonly [number, number]): RivalRow[] =>
      all
        .filter(({ k }) => k >= lo && k <= hi)
        .sort((a, b) => a.d - b.d)
        .slice(0, RIVALS);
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
