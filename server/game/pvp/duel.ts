import { randomInt } from 'node:crypto';
import { dayKey } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { DRUM_BONUS } from '../../../src/core/tables/goods';
import type { FieldBattleInput, Fighter } from '../../../src/core/types/battle';
import { resolveField } from '../../../src/game/battles/resolve';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import { ARENA_WIN, ARENA_WOUND_MS, type PvpTactic } from '../../../src/game/online/pvp';
import type { PvpDesk } from './desk';
import { RULES } from './desk';
import type { Fights, Foe } from './fights';
import { nameOf, tagOf } from './foes';
import { type PvpLord, today } from './lords';

/** One fight of the arena, and what it brings to both lords. */

/** No fight moves a rating farther; one against a Shadow Lord counts half. */
const MOST_CHANGE = { lord: 32, shadow: 16 } as const;
const WIN_MINUTES = 10;
const LOST = { fame: 2, honor: 3 } as const;
const HELD = { fame: 5, honor: 5 } as const;
const REVENGE_MS = DAY_MS;

export interface ArenaDesk extends PvpDesk {
  readonly fights: Fights;
}

/** What a fight changes in the rating of who attacked. */
function ratingChange(own: number, foe: number, won: boolean, most: number): number {
  const odds = 1 / (1 + 10 ** ((foe - own) / 400));
  const change = Math.round(most * (Number(won) - odds));
  return won ? Math.max(1, change) : Math.min(-1, change);
}

export interface Meeting {
  readonly account: number;
  readonly foe: Foe;
  /** The fight that is taken revenge for, 0 for none. */
  readonly rev: number;
}

interface Attack {
  readonly won: boolean;
  /** The heroes who fought, and those of them who fell. */
  readonly team: readonly number[];
  readonly hurt: number[];
  /** By this number it can be watched. */
  readonly fight: number;
}

function payAttacker(desk: ArenaDesk, { account, foe, rev }: Meeting, { won, team, hurt, fight }: Attack): void {
  const { play, lords, wounds, race, gems } = desk;
  const times = rev ? 2 : 1;
  const { fame, honor } = won ? ARENA_WIN : LOST;
  const now = Date.now();
  const until = hurt.length ? now + ARENA_WOUND_MS : 0;
  const result = {
    k: 'arena' as const,
    won,
    foe: foe.name,
    hurt,
    until,
    fame: fame * times,
    ttl: [],
    mins: won ? WIN_MINUTES : 0,
    win: won ? [...team] : [],
    fight,
    honor: honor * times,
    ...(rev && { rev: true as const }),
  };
  play.order(account, 1, '_pvpRes', { result });
  lords.honour(account, 'arena', honor * times);
  if (until) wounds.add(account, until);
  if (won) race.score(account, 'arena');
  const day = dayKey(now);
  for (let i = 0; won && i < GEM_SOURCES.arenaDay; i++) {
    if (gems.earn(account, 'arena', GEM_SOURCES.arena, `arena:${day}:${i}`)) break;
  }
}

interface Defence {
  /** Who attacked. */
  readonly foe: string;
  readonly held: boolean;
  /** What the attacker's rating gained, the defender's loses. */
  readonly change: number;
  readonly team: readonly number[];
}

function payDefender(desk: ArenaDesk, account: number, { foe, held, change, team }: Defence): void {
  const { play, lords } = desk;
  const { fame, honor } = held ? HELD : { fame: 0, honor: 0 };
  const rest = { hurt: [], until: 0, mins: 0, win: held ? [...team] : [], ttl: [] };
  play.order(account, 1, '_pvpRes', { result: { k: 'def', won: held, foe, fame, ...rest } });
  lords.honour(account, 'def', honor);
  const lord = lords.get(account);
  const rating = Math.max(0, lord.rating - change);
  const best = Math.max(lord.best, rating);
  const score = held ? { w: lord.w + 1 } : { l: lord.l + 1 };
  lords.change(account, { rating, best, team: joined(lord, team), ...score });
}

/** Who has fought in a week: whoever falls in one fight is replaced in the next, and has won the league with the others. */
const joined = ({ team }: PvpLord, heroes: readonly number[]): string =>
  JSON.stringify([...new Set([...(JSON.parse(team) as number[]), ...heroes])]);

export const idsOf = (fighters: readonly Fighter[]): number[] => fighters.flatMap(({ heroId }) => heroId ?? []);

/** Decides the fight and writes down all that follows from it, at once. */
export function settle(desk: ArenaDesk, meeting: Meeting, fighters: Fighter[], tac: PvpTactic): void {
  const { play, lords, fights, push } = desk;
  const { account, foe, rev } = meeting;
  const now = Date.now();
  const lord = lords.get(account);
  const boost = lord.drum ? { boost: DRUM_BONUS } : {};
  const tag = tagOf(desk, account);
  const input: FieldBattleInput = {
    ...RULES,
    seed: randomInt(2 ** 32),
    a: { f: fighters, tac, name: nameOf(desk, account), ...(tag && { tag }), banner: lord.banner, ...boost },
    b: { f: [...foe.f], tac: foe.tac, name: foe.name, ...(foe.tag && { tag: foe.tag }), banner: foe.banner },
  };
  const { won, hp } = resolveField(input);
  const fallen = fighters.flatMap(({ heroId }, i) => (heroId !== undefined && (hp[0][i] ?? 0) <= 0 ? heroId : []));
  const team = idsOf(fighters);
  play.together(() => {
    const theirs = foe.ai ? foe.rating : lords.get(foe.id).rating;
    const change = ratingChange(lord.rating, theirs, won, foe.ai ? MOST_CHANGE.shadow : MOST_CHANGE.lord);
    const rating = Math.max(0, lord.rating + change);
    const { day, used, bought } = today(lord, now);
    lords.change(account, {
      rating,
      best: Math.max(lord.best, rating),
      w: lord.w + Number(won),
      l: lord.l + Number(!won),
      team: joined(lord, team),
      drum: 0,
      foesAt: 0,
      day,
      used: used + (rev ? 0 : 1),
      bought,
    });
    // The others can still be met until new ones are found.
    fights.setFoes(
      account,
      fights.foesOf(account).filter(({ id }) => id !== foe.id),
    );
    if (!foe.ai) payDefender(desk, foe.id, { foe: nameOf(desk, account), held: !won, change, team: idsOf(foe.f) });
    if (rev) fights.useRight(rev);
    // Two friends would live on it: once a day between the same two.
    const avengeable = won && !foe.ai && !rev && !fights.hadRight(account, foe.id, now - REVENGE_MS);
    const right = avengeable ? now + REVENGE_MS : 0;
    const who = { att: account, def: foe.ai ? null : foe.id, attName: nameOf(desk, account), defName: foe.name };
    const id = fights.add({ ...who, won: Number(won), d: change, rev: rev ? 1 : 0, time: now, right, input });
    payAttacker(desk, meeting, { won, team, hurt: fallen, fight: id });
    push(account, { k: 'fought', id, won });
    if (!foe.ai) push(foe.id, { k: 'defended', id, won: !won, name: nameOf(desk, account) });
  });
}
