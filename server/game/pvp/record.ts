/*
 * Puts together the state of the battles that a lord's client receives. stateFor reads the lord's
 * row, his membership and each room of PvpRooms into one PvpState, with hillStates and rivalsOf
 * supplying the hills and the possible enemies. stateAbroad starts from that same result and
 * empties the lists which a visitor to another city does without. Optional fields are left out
 * rather than sent empty.
 */
import { hillDayWindow } from '../../../src/core/calendar';
import type { PvpState } from '../../../src/net/records/pvp';
import { paidToday } from './aftermath';
import type { Arena } from './arena';
import { inRealm, type PvpDesk } from './desk';
import type { Fields } from './fields';
import type { Hills } from './hills';
import { type League, seasonAt, seasonEnd } from './league';
import { ticketsOf, today } from './lords';
import type { Throne } from './throne';

/** What each lord is told of the battles of the New Realm. */

/** The desk, and all the places where lords fight. */
export interface PvpRooms extends PvpDesk {
  readonly league: League;
  readonly arena: Arena;
  readonly hills: Hills;
  readonly throne: Throne;
  readonly fields: Fields;
}

/** The Banner Hills with their holders and what is to come there. */
export function hillStates({ members, hills, fields }: PvpRooms): PvpState['hills'] {
  // The holder is looked up by the hill's alliance id; when that finds nothing, the hill goes out
  // without an ally field.
  return hills.all().map(({ id, ally, until, safe }) => {
    const holder = members.alliance(ally);
    const fight = fields.pending(id);
    return {
      id,
      until,
      safe,
      ...(fight && { fight }),
      ...(holder && { ally: { id: ally, tag: holder.tag, name: holder.name } }),
    };
  });
}

/** Alliances that one can declare war on. */
function rivalsOf(rooms: PvpRooms, own: number): PvpState['allies'] {
  const { members, fields } = rooms;
  return members.alliances().flatMap(({ id, tag, name }) => {
    // His own alliance gets an empty list, so the test below drops it together with alliances that
    // have no member in the realm.
    const list = id === own ? [] : members.list(id);
    if (!list.some((member) => inRealm(rooms, member.id))) return [];
    const k = fields.beside(id, own);
    return [{ id, tag, name, n: list.length, ...(k > 0 && { k }) }];
  });
}

export function stateFor(rooms: PvpRooms, account: number): PvpState {
  const { members, lords, league, arena, fields, throne } = rooms;
  // Taken once, so that season, hill day, tickets and the weekly battle are reckoned from the same
  // moment.
  const now = Date.now();
  const lord = lords.get(account);
  const cuts = league.cuts();
  const season = seasonAt(now);
  const member = members.of(account);
  const { from, to } = hillDayWindow(now);
  const paid = paidToday(rooms, account);
  const place = league.placeOf(account);
  const { rating, honor, drum, w, l, best, lastLg, banner } = lord;
  return {
    lg: league.leagueOf(rating),
    rating,
    tickets: ticketsOf(lord, now),
    honor,
    drum: drum === 1,
    ...(cuts && { cuts }),
    season,
    seasonEnd: seasonEnd(season),
    w,
    l,
    best,
    lastLg,
    foes: arena.foes(account),
    fights: arena.fights(account),
    rank: league.table(),
    ...(place && { place }),
    role: member?.role ?? '',
    fields: fields.list(account),
    weekly: fields.weekly(now),
    declareAt: member ? fields.declareAt(member.ally) : 0,
    allies: member && member.role !== 'member' ? rivalsOf(rooms, member.ally) : [],
    hills: hillStates(rooms),
    hillDay: { from, to },
    throne: throne.state(account),
    ...(paid && { paid }),
    bought: today(lord, now).bought,
    banners: JSON.parse(lord.banners) as number[],
    banner,
  };
}

/** While he visits another city he hears of the battles of his alliance; all else has its place in his own. */
export function stateAbroad(rooms: PvpRooms, account: number): PvpState {
  // The prize wins over the income, which only stands in when the prize is undefined. With income
  // 20 and prize 30 he is told 30, with no prize 20; a prize of 0 stays 0, and the field is then
  // left out below.
  const { income: earned = 0, prize: income = earned } = rooms.play.towns.card(account)?.lands ?? {};
  return {
    ...stateFor(rooms, account),
    foes: [],
    fights: [],
    rank: [],
    allies: [],
    hills: [],
    banners: [],
    ...(income > 0 && { income }),
  };
}
