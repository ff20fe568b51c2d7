import { dayKey, hillDayWindow } from '../../../src/core/calendar';
import type { FieldBattleInput, FieldBattleResult } from '../../../src/core/types/battle';
import { resolveField } from '../../../src/game/battles/resolve';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import {
  FIELD_PRIZES,
  FIELD_WOUND_MS,
  hillRegain,
  PVP_TITLE_BITS,
  PVP_TITLES,
  type PvpTitle,
} from '../../../src/game/online/pvp';
import type { PvpResult } from '../../../src/game/orders/args';
import type { FieldRecord } from '../../../src/net/records/pvp';
import { moment } from '../moment';
import { bestOf, type Moment, type Share } from './army';
import type { Battle, Signed } from './battles';
import { goOn, putOff } from './declarations';
import { bringResult, type PvpDesk } from './desk';
import { calledOf, type FieldDesk, type FieldReturn, isForWay, PACE_MS, tellAllies } from './fielddesk';

/** What is told of a battle between alliances while it is fought, and what it brings to those who were there. */

const { won: WON, lost: LOST } = FIELD_PRIZES;
const NOTHING = { mins: 0, fame: 0, honor: 0 } as const;
const titleBit = (id: PvpTitle): number => PVP_TITLE_BITS[PVP_TITLES.findIndex((title) => title.id === id)] ?? 0;

const hurtOf = ({ a, b }: FieldBattleInput, { hp }: FieldBattleResult, s: 0 | 1, i: readonly number[]): number[] =>
  i.flatMap((at) => ((hp[s][at] ?? 0) <= 0 ? ((s ? b : a).f[at]?.heroId ?? []) : []));

/** Heroes of a lord who have fallen. */
export type Fallen = Pick<Signed, 'account' | 'heroes'>;

/** Who falls in a battle; whoever goes on to a hill does so unhurt. */
export function fallenIn(battle: Battle): Fallen[] {
  const input = JSON.parse(battle.input ?? 'null') as FieldBattleInput;
  const result = resolveField(input);
  const goesOn = (s: number): boolean => isForWay(battle) && result.won === (s === 0);
  return Object.entries(JSON.parse(battle.own ?? '{}') as FieldRecord['own']).flatMap(([id, { s, i }]) =>
    goesOn(s) ? [] : { account: Number(id), heroes: hurtOf(input, result, s, i) },
  );
}

/** What a battle was for one of those who had sent heroes. */
function returnOf(
  battle: Battle,
  input: FieldBattleInput,
  result: FieldBattleResult,
  { s, i }: Share & { s: 0 | 1 },
  stays: boolean,
): PvpResult {
  const won = result.won === (s === 0);
  const { mins, fame } = won ? WON : LOST;
  const own = s ? input.b : input.a;
  const foe = s ? input.a : input.b;
  const best = won ? bestOf(result.kills[s]) : -1;
  const ids = i.flatMap((at) => own.f[at]?.heroId ?? []);
  const hero = own.f[best]?.heroId;
  const ttl: [number, number][] = [
    ...(hero !== undefined && i.includes(best) ? [[hero, titleBit('hero')] as [number, number]] : []),
    ...(battle.kind === 'hill' && won && s === 0 ? ids.map((id): [number, number] => [id, titleBit('conq')]) : []),
  ];
  const hurt = hurtOf(input, result, s, i);
  const until = hurt.length ? moment() + FIELD_WOUND_MS : 0;
  // Whoever isn't in the alliance any more has fought a battle like any other: the hill is nothing to him.
  const isHill = battle.kind === 'hill' && stays;
  const isOthers = battle.kind === 'hill' && !stays;
  const gone = isHill && s === 1 && !won;
  const regain = gone && hillRegain(battle.at, moment());
  const army = isOthers ? '#ai' : (foe.name ?? '');
  const name = foe.tag ? `[${foe.tag}] ${foe.name ?? ''}` : army;
  return {
    k: isHill ? 'hill' : 'field',
    won,
    foe: name,
    hurt,
    until,
    mins,
    fame,
    ttl,
    win: won ? ids : [],
    fight: battle.id,
    ...(battle.hill >= 0 && !isOthers && { hl: battle.hill }),
    ...(isHill && {
      ...(won && { tier: s === 0 ? 'take' : 'hold' }),
      ...(gone && { lost: true }),
      ...(regain && { regain }),
    }),
  };
}

/** What declared battles have paid a lord today. Friends who declare war on each other would live on it: only the best one pays. */
export function paidToday({ lords }: Pick<PvpDesk, 'lords'>, account: number): 'won' | 'lost' | undefined {
  const had = lords.honourToday(account, 'war');
  return had >= WON.honor ? 'won' : had > 0 ? 'lost' : undefined;
}

export function payLord(desk: PvpDesk, account: number, { battle, result, declared }: FieldReturn): void {
  const { lords, wounds, race, gems } = desk;
  const { won, until } = result;
  const kind = declared ? 'war' : 'field';
  const had = declared && paidToday(desk, account);
  const paid = had ? FIELD_PRIZES[had] : NOTHING;
  const mins = Math.max(0, result.mins - paid.mins);
  const fame = Math.max(0, result.fame - paid.fame);
  const honor = Math.max(0, (won ? WON : LOST).honor - paid.honor);
  bringResult(desk, account, `field:${battle}`, {
    ...result,
    mins,
    fame,
    honor,
    ...(paid.mins && mins && { had: paid.mins }),
  });
  lords.honour(account, kind, honor);
  if (until) wounds.add(account, until);
  race.score(account, 'field');
  if (won) gems.earn(account, 'field', GEM_SOURCES.field, declared ? `war:${dayKey(moment())}` : `field:${battle}`);
}

/** An earlier declared battle of the day has paid as much to each lord who had heroes on that side. */
function isUnpaid(desk: FieldDesk, { kind }: Battle, own: FieldRecord['own'], side: number, won: boolean): boolean {
  const lords = Object.keys(own).filter((id) => own[id]?.s === side);
  if (kind === 'week' || !lords.length) return false;
  return lords.every((id) => {
    const had = paidToday(desk, Number(id));
    return had === 'won' || (had === 'lost' && !won);
  });
}

function tellEnd(
  desk: FieldDesk,
  battle: Battle,
  { a, b }: FieldBattleInput,
  { won, kills }: FieldBattleResult,
  own: FieldRecord['own'],
): void {
  const { say } = desk;
  const winner = won ? 0 : 1;
  const best = bestOf(kills[winner]);
  const hero = (winner ? b : a).f[best];
  // Those whom the server led have no lord: they are the army's.
  const owner =
    Object.values(own).find(({ s, i }) => s === winner && i.includes(best))?.n ?? (winner ? b : a).name ?? '';
  const victory = isForWay(battle) ? 'pvp.sys.wayWon' : 'pvp.sys.won';
  for (const [s, ally] of [battle.a, battle.b].entries()) {
    if (!ally) continue;
    const foe = (s ? a : b).name ?? '';
    const end = s === winner ? victory : 'pvp.sys.lost';
    const unpaid = end !== 'pvp.sys.wayWon' && isUnpaid(desk, battle, own, s, s === winner) && { unpaid: 1 };
    say(ally, end, { foe, hl: battle.hill, fid: battle.id, ...unpaid });
    if (hero) say(ally, 'pvp.sys.mvp', { name: hero.name, owner, n: kills[winner][best] ?? 0, hl: battle.hill });
  }
}

/** Whoever wins it holds it for a week from then on, also if it was theirs. */
function settleHill(desk: FieldDesk, { hill, a, b, at }: Battle, taken: boolean, held: boolean): void {
  const { hills, say } = desk;
  if (taken) {
    const day = hillDayWindow(at);
    hills.take(hill, a, at < day.from);
    say(a, 'pvp.sys.hillTaken', { hl: hill });
    if (b) say(b, 'pvp.sys.hillLost', { hl: hill });
    const { tag, name } = calledOf(desk, a);
    say(0, 'pvp.sys.world.hill', { hl: hill, tag, ally: name });
  } else if (b) {
    say(b, held ? 'pvp.sys.hillKept' : 'pvp.sys.hillHeld', { hl: hill });
    if (held) hills.renew(hill);
  }
  putOff(desk, hill);
}

export function finish(desk: FieldDesk, battle: Battle): void {
  const { play, members, battles, feuds, changed, bringHome } = desk;
  const input = JSON.parse(battle.input ?? 'null') as FieldBattleInput;
  const own = JSON.parse(battle.own ?? '{}') as FieldRecord['own'];
  const result = resolveField(input);
  const [ally, foe] = result.won ? [battle.a, battle.b] : [battle.b, battle.a];
  const fighters = (result.won ? input.a : input.b).f.length;
  // An alliance that has broken up in the battle takes nothing: whoever holds the hill has only lost a fight like any other.
  const vain = battle.kind === 'hill' && result.won && !members.alliance(battle.a);
  const about: Battle = vain && foe ? { ...battle, kind: 'war', hill: -1 } : battle;
  play.together(() => {
    battles.setState(battle.id, 'done');
    tellEnd(desk, about, input, result, own);
    const feud = ally && feuds.fieldWon({ id: battle.id, ally, foe, fighters, weekly: battle.kind === 'week' });
    for (const [id, share] of Object.entries(own)) {
      const account = Number(id);
      if (!play.accounts.byId(account)) continue;
      // Whoever goes on to the hill does so with all he has, and is paid there.
      if (isForWay(battle) && result.won === (share.s === 0)) continue;
      const stays = members.of(account)?.ally === (share.s ? battle.b : battle.a);
      const told = { ...returnOf(about, input, result, share, stays), ...(feud && { feud }) };
      bringHome(account, { battle: battle.id, result: told, declared: battle.kind !== 'week' });
    }
    if (battle.kind === 'hill') settleHill(desk, battle, result.won && !vain, !result.won);
    else if (isForWay(battle)) goOn(desk, battle, result.won);
  });
  // Whoever visits another city isn't among those who play.
  tellAllies(desk, battle.a, battle.b);
  if (battle.kind === 'hill') changed(...play.playing());
}

/** Lines that are due by now. */
export function tellStory({ play, battles, say }: FieldDesk, battle: Battle, now: number): void {
  const story = JSON.parse(battle.story ?? '[]') as Moment[];
  let { told } = battle;
  play.together(() => {
    for (; told < story.length; told++) {
      const { t, side, key, args } = story[told] as Moment;
      if (battle.at + t * PACE_MS > now) break;
      const ally = side ? battle.b : battle.a;
      if (ally) say(ally, key, args);
    }
    if (told > battle.told) battles.setTold(battle.id, told);
  });
}
