import { huntTripTime, isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { steadyIncome } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { tripFactor } from '../../core/map/sites';
import { rounded } from '../../core/math';
import { spoken } from '../../core/said';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { bossDisplayName } from '../../core/tables/zones';
import { durationText } from '../../core/timefmt';
import type { Fighter } from '../../core/types/battle';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { fieldPower } from '../../game/battles/resolve';
import { heroBattleSnapshot } from '../../game/battles/snapshot';
import { leftBehind } from '../../game/defence/raiddefence';
import { HELP_TIME_FACTOR, SCOUT_TIME_FACTOR } from '../../game/online/assist';
import {
  asFoe,
  type Blow,
  blowMinutes,
  bossGold,
  fightGold,
  healedBy,
  mayFall,
  usualBlow,
} from '../../game/online/blows';
import { fallenInVictory, heldOdds, oddsOf } from '../../game/online/odds';
import { declareCost } from '../../game/online/pvp';
import { nextChest, RACE_KINDS, raceSlot } from '../../game/online/race';
import { DARK_NESTS, NEST_OPENER_BONUS, NEST_SPAN, NEST_STROKE, nestShare } from '../../game/online/season';
import {
  DEAD_LOCK_MS,
  HURT_MS,
  HURT_SPAN,
  huntHurtUntil,
  lordsLoot,
  MOVE_MINUTES,
  marchSeconds,
  RALLY_ANSWER_MS,
} from '../../game/online/war';
import { CARAVAN_ROB_SHARE } from '../../game/town/newage';
import type { CaravanEntry, RaidEstimate } from '../../net/records/world';
import { keyFight } from '../../windows/advice/prey';
import { roughly } from '../../windows/kit/kit';
import { caravanErrText, warErrText } from '../../windows/kit/labels';
import { missedText } from '../../windows/kit/missed';
import { hopeless, minutes, type Plan } from '../../windows/kit/plancard';
import { attackersOf } from '../../windows/selection/siegecard';
import { isDear, joinEnds, lootWords } from '../../windows/war/war';
import type { Forecast, MarchCompose } from './compose';
import { allyPace, landOut } from './land';
import { caravanPos } from './places';
import type { Point } from './points';
import type { WorldMapWindow } from './window';

/** What the party that is being put together has before it. */

// The way

/** Ms on the road to a place, for the lord or an ally; an attack feels the land that it goes to. */
export function roadTo(map: WorldMapWindow, to: Point, hostile: boolean, from = map.mine): number {
  if (!from) return 0;
  const { x, y } = from;
  const pace = landOut(map, from) * allyPace(map);
  return marchSeconds(Math.hypot(to.x - x, to.y - y)) * tripFactor({ x, y }, to, hostile) * pace * 1000;
}

/** For those who shall stand by an ally. */
export const roadToAid = (map: WorldMapWindow, ally: Point): number => HELP_TIME_FACTOR * roadTo(map, ally, false);

/** For a scout to the city of somebody who is no ally. */
export const scoutRoad = (map: WorldMapWindow, city: Point): number => SCOUT_TIME_FACTOR * roadTo(map, city, true);

interface Way {
  /** Ms on the road, one way. */
  readonly road: number;
  /** Ms until they are there, and until they are home; those who stay come when they are called. */
  readonly there: number;
  readonly home?: number;
  /** Why they come too late. */
  readonly late?: string;
}

/** Squads ride to the point where they meet a caravan. */
export function toCaravan(map: WorldMapWindow, caravan: CaravanEntry, hostile: boolean): Way {
  const now = map.now();
  for (let at = now; at < caravan.arrive; at += MINUTE_MS / 2) {
    if (now + roadTo(map, caravanPos(caravan, at), hostile) > at) continue;
    const there = at - now;
    // An escort that brings it to its own gate is home with it.
    const back = !hostile && caravan.to === map.mine?.id ? 0 : there;
    return { road: there, there, home: (hostile ? there : caravan.arrive - now) + back };
  }
  return { road: 0, there: 0, late: caravanErrText('carLate') };
}

function toRally(map: WorldMapWindow, { rally: id }: MarchCompose): Way {
  const rally = map.info()?.rallies?.find((one) => one.id === id);
  const [join = 0, strike = 0, home = 0] = rally?.ways ?? [];
  const left = (rally?.end ?? 0) - map.now();
  const late = join > left && t('plan.late', { left: durationText(left), way: durationText(join) });
  return { road: join, there: left + strike, home: left + strike + home, ...(late && { late }) };
}

/** How many of his alliance can be with its leader before a rally sets out, and how many of them play just now. */
export function inTime(
  map: WorldMapWindow,
  wait: number,
): { readonly n: number; readonly max: number; readonly here: number } {
  const { mine, data } = map;
  if (!mine) return { n: 0, max: 0, here: 0 };
  const mates = data?.cities.filter((city) => city.id !== mine.id && map.mate(city)) ?? [];
  const near = mates.filter((mate) => roadTo(map, mine, false, mate) + RALLY_ANSWER_MS <= wait * MINUTE_MS);
  return { n: near.length, max: mates.length, here: near.filter(({ online }) => online).length };
}

function wayOf(map: WorldMapWindow, draft: MarchCompose, to: Point): Way {
  const { mode, wait, boss, nest, car } = draft;
  const { data } = map;
  const caravan = data?.caravans?.find(({ id }) => id === car);
  if (caravan) return toCaravan(map, caravan, mode === 'carAtk');
  if (mode === 'join') return toRally(map, draft);
  if (mode === 'help') {
    const road = roadToAid(map, to);
    return { road, there: road };
  }
  const { x = 0, y = 0 } = map.mine ?? {};
  const road =
    boss !== undefined && isHuntBoss(boss)
      ? 1000 * huntTripTime(Math.hypot(to.x - x, to.y - y))
      : roadTo(map, to, true);
  const there = (mode === 'rally' ? wait * MINUTE_MS : 0) + road;
  const foe = data?.bosses?.find(({ tier }) => tier === boss) ?? data?.nests?.find(({ id }) => id === nest);
  const left = (foe?.until ?? Number.POSITIVE_INFINITY) - map.now();
  const late = there > left && t('plan.gone', { left: durationText(left), way: durationText(there) });
  // A rally's squads go home by ways of their own, and no longer feel the land that they went to.
  const back = mode === 'rally' ? roadTo(map, to, false) : road;
  return { road, there, home: there + back, ...(late && { late }) };
}

// The end

/** The same party always reads the same, also while its wounds heal. */
function forecast(city: City, draft: MarchCompose, foe: Fighter, before: readonly Hero[][]): Forecast {
  const { ids, w, mode, wait } = draft;
  const key = [
    w,
    mode === 'rally' ? wait : 0,
    // Others may strike it meanwhile.
    Number(foe.hp.toPrecision(2)),
    ...[...ids].sort((a, b) => a - b),
    ...before.flatMap((squad) => squad.map(({ id }) => -id)),
  ].join();
  if (draft.seen?.key === key) return draft.seen;
  const blow = (heroes: readonly Hero[], hp: number): Blow =>
    usualBlow(
      heroes.map((hero) => heroBattleSnapshot(city, hero)),
      { ...foe, hp },
    );
  const left = before.reduce((hp, squad) => Math.max(1, hp - blow(squad, hp).deals), foe.hp);
  const party = city.heroes.filter(({ id }) => ids.has(id));
  draft.seen = { key, left, ...blow(party, left) };
  return draft.seen;
}

/** Own squads on the road to the same boss: they strike first, and leave less of it. */
function onTheRoad(map: WorldMapWindow, { boss }: MarchCompose, { heroes }: City): Hero[][] {
  const info = boss === undefined ? undefined : map.info();
  const mine = info?.marches.filter((one) => one.from === info.me && one.state === 'out' && one.boss === boss) ?? [];
  return mine.map(({ id }) => heroes.filter(({ raid }) => raid === id)).filter((squad) => squad.length > 0);
}

/** Whoever falls in a nest or on a hunt is only hurt. */
const sparesFallen = ({ boss = 0, nest }: MarchCompose): boolean => nest !== undefined || isHuntBoss(boss);

/** How long they rest who are hurt at that moment. */
function restOf({ boss = 0 }: MarchCompose, at: number): { readonly time: string } {
  const rest = isHuntBoss(boss) ? huntHurtUntil(at) - at : HURT_MS;
  return rest < HURT_MS ? { time: durationText(rest) } : HURT_SPAN;
}

/** What becomes of those who fall against a beast. */
const fallenNote = (draft: MarchCompose, at: number): string =>
  sparesFallen(draft) ? t('plan.hurt', restOf(draft, at)) : t('plan.raised');

/** For less than this part of what a blow is worth its lord reads why. */
const HALF_PAID = 0.5;

/** What they leave undone at home, where a beast can wait. */
function missedAtHome(city: City, ids: ReadonlySet<number>): string[] {
  const boss = keyFight(city);
  const party = city.heroes.filter(({ id }) => ids.has(id));
  const fight = boss ? party.filter(({ target }) => target === boss.id).length : 0;
  const cross = party.filter(({ warpNow }) => warpNow).length;
  return [
    boss && fight > 0 ? t('plan.fights', { n: fight, boss: bossDisplayName(city, boss) }) : '',
    cross > 0 ? t('plan.cross', { n: cross }) : '',
  ];
}

function againstBeast(map: WorldMapWindow, draft: MarchCompose, city: City): Partial<Plan> {
  const { boss, nest, ids, mode } = draft;
  const { bosses, nests } = map.data ?? {};
  const lair = nests?.find(({ id }) => id === nest);
  const giant = bosses?.find(({ tier }) => tier === boss);
  const beast = lair ?? giant;
  const income = steadyIncome(city);
  const spoils = lair && DARK_NESTS[lair.star - 1];
  const full = (spoils?.mins ?? 0) * income * (mode === 'rally' ? 1 + NEST_OPENER_BONUS : 1);
  const [few, many] = NEST_SPAN.map((part) => fmtNum(rounded(part * full)));
  const felled = spoils && t('plan.felled', { few, many });
  if (!beast?.atk || !ids.size) return {};
  const { max, atk } = beast;
  const tier = boss ?? 0;
  const { cd, cleave } = mapBoss(tier);
  // Those that belong to an alliance, or to a hunt, keep their wounds.
  const heals = giant && !giant.ally && !giant.hunt;
  const hp = heals ? healedBy(tier, beast.hp, max, wayOf(map, draft, giant).there) : beast.hp;
  const stroke = lair ? NEST_STROKE : { cd, cleave };
  const classes = city.heroes.flatMap(({ id, cls }) => (ids.has(id) ? cls : []));
  const share = lair ? nestShare(lair.star, classes) : 1;
  const before = onTheRoad(map, draft, city);
  // Behind its shield a nest holds out for so much longer.
  const { fall, fells, left, ...blow } = forecast(city, draft, asFoe(hp / share, atk, stroke), before);
  const deals = share * blow.deals;
  const won = giant && fightGold(city, giant, hp, left, { fall, fells, deals });
  const blows = won?.blows ?? 0;
  // Others who help share what its fall brings.
  const { prize, more } = won && mode === 'raid' ? won : { prize: 0, more: 0 };
  const gold = prize + lordsLoot(blows, fall < ids.size || sparesFallen(draft));
  const gain = felled ?? (gold + more >= 1 && t('plan.about', { n: roughly(gold, gold + more) }));
  const first = left > 1 ? t('plan.first', { hp: fmtNum(rounded(left)) }) : t('plan.firstFells');
  // Nobody stays dead: the damage is what counts, unless it is worth less than a minute of income and heals before the next blow.
  const vain = heals && fall === ids.size && blowMinutes(tier, deals, max) < 1;
  return {
    odds: fells ? 2 : vain ? 0 : 1,
    fall,
    deals: rounded(deals),
    ...(gain && { gain }),
    notes: [
      ...missedAtHome(city, ids),
      before.length ? first : '',
      mayFall({ fall, fells, deals: blow.deals }, left) ? t('plan.close') : '',
      // Blows are paid for until they have taken all of its health once.
      giant && blows < HALF_PAID * bossGold(blowMinutes(tier, deals, max), income, giant.loot) ? t('plan.paid') : '',
    ].filter(Boolean),
  };
}

function againstCaravan(draft: MarchCompose, city: City, { pw, gold, goods }: CaravanEntry): Partial<Plan> {
  const { ids } = draft;
  const party = city.heroes.filter(({ id }) => ids.has(id)).map((hero) => heroBattleSnapshot(city, hero));
  const ours = fieldPower(party);
  const loot = [
    gold > 0 ? t('plan.about', { n: fmtNum(rounded(lordsLoot(CARAVAN_ROB_SHARE * gold))) }) : '',
    goods > 0 ? t('plan.finds') : '',
  ].filter(Boolean);
  return {
    odds: oddsOf(ours, [pw, pw]),
    fall: fallenInVictory(party.length, ours, [pw, pw]),
    mortal: true,
    gain: loot.join(', '),
  };
}

function shareText(gold: readonly [few: number, many: number] = [0, 0]): string {
  const [few, many] = gold.map((one) => fmtNum(rounded(lordsLoot(one))));
  return few === many ? `~${few}` : `${few}–${many}`;
}

/** What another squad would change: the chance, where it is known, and his share. */
function pairText({ win, called, pairGold, more = 2, moreGold, pairWin, pairCalled }: RaidEstimate): string {
  const n = shareText(pairGold);
  if (pairWin === undefined) return t('plan.pair', { n });
  const chances = [pairCalled, pairWin].flatMap((odds) => (odds === undefined ? [] : t(`war.riv.win.${odds}`)));
  const all = moreGold ? t('plan.more', { m: more > 2 ? `2–${more}` : 2, n: shareText(moreGold) }) : '';
  const same = pairWin === win && pairCalled === called;
  const key = win === 2 && called === undefined ? 'plan.pairAlone' : same ? 'plan.pairSame' : 'plan.pairWin';
  return `${t(key, { n, word: chances.join('–') })}${all}.`;
}

/** Whoever may join a raid on a city: he reads what that changes for him. */
const tellsPair = ({ mode }: MarchCompose, est: RaidEstimate | null): est is RaidEstimate =>
  (mode === 'rally' || mode === 'join') && est?.pairGold !== undefined && est.gold > 0;

/** That his moves cost more than he can get: alone, or from so many allies on. */
function dearText(price: number, draft: MarchCompose, est: RaidEstimate): string {
  const { gold, span, pairGold, moreGold } = est;
  const dear = (most?: number): boolean => most !== undefined && isDear(price, draft.part, most);
  if (dear(span?.[1] ?? gold)) return t('plan.dear');
  if (!tellsPair(draft, est)) return '';
  if (dear(pairGold?.[1])) return t('plan.dearPair');
  return dear(moreGold?.[1]) ? t('plan.dearMore', { m: 2 }) : '';
}

/** Fewer of his heroes would do better: one press, and only they go. */
function fewerText([n, gold, ids]: NonNullable<RaidEstimate['fewer']>): string {
  const take = `<button class="btn sm" data-w="take" data-v="${ids}">${t('plan.take', { n })}</button>`;
  return `${t('plan.fewer', { n, gold: fmtNum(lordsLoot(gold)) })} ${take}`;
}

function againstCity(map: WorldMapWindow, draft: MarchCompose, city: City): Partial<Plan> {
  const { est, estErr } = map;
  const { mode, mv = [], part } = draft;
  const moves = mode === 'join' ? 0 : mv.length;
  const price = moves * declareCost(city, MOVE_MINUTES, 0);
  const cost = moves ? { cost: t('plan.played', { n: fmtNum(price) }) } : {};
  if (!est) return { ...cost, wait: esc(estErr) || t('war.est.loading') };
  const { fewer } = est;
  const shared = mode === 'rally' || mode === 'join';
  const loot = [
    spoken(lootWords(est, shared)),
    part === 'treasury' ? '' : t('plan.finds'),
    // They lie in the New Realm's stores.
    part === 'store' && map.cityOf(draft.to)?.realm ? t('plan.mats') : '',
  ].filter(Boolean);
  const notes = [
    fewer ? fewerText(fewer) : '',
    tellsPair(draft, est) ? pairText(est) : '',
    dearText(price, draft, est),
    t('plan.back', { h: DEAD_LOCK_MS / HOUR_MS }),
  ];
  const { win: odds, called, mates, tac, fall, falls } = est;
  const foe = est.helped && map.cityOf(draft.to)?.name;
  const helped = foe ? t('plan.besides', { n: est.helped, foe: esc(foe) }) : undefined;
  return { ...cost, odds, called, helped, mates, tac, fall, falls, mortal: true, gain: loot.join(', '), notes };
}

/** The first who are after a caravan that these heroes shall guard. */
function robberOf(map: WorldMapWindow, { mode, car }: MarchCompose) {
  const all = mode === 'carEsc' ? map.info()?.robbers?.filter((one) => one.car === car) : [];
  return all?.sort((a, b) => a.arrive - b.arrive)[0];
}

/** Who rides with a caravan fights off its robbers together with its guards, or falls with them. */
function besideCaravan(map: WorldMapWindow, draft: MarchCompose, city: City): Partial<Plan> {
  const { pw, guards = 0, arrive = 0 } = robberOf(map, draft) ?? {};
  const caravan = map.data?.caravans?.find(({ id }) => id === draft.car);
  const party = city.heroes.filter(({ id }) => draft.ids.has(id)).map((hero) => heroBattleSnapshot(city, hero));
  if (!pw || !caravan || !party.length || toCaravan(map, caravan, false).there > arrive - map.now()) return {};
  const ours = guards + fieldPower(party);
  return { odds: heldOdds(ours, pw), fall: fallenInVictory(party.length, ours, [pw, pw]), mortal: true };
}

/** The raid of a lord for which they come in time; of others nobody knows how strong they are. */
export function helpedAgainst(map: WorldMapWindow, draft: MarchCompose): number | undefined {
  const { id = 0, arrive = 0, way = Number.POSITIVE_INFINITY } = raidOnAlly(map, draft) ?? {};
  return id > 0 && map.now() + way <= arrive ? id : undefined;
}

/** How the next raid on their ally will probably end with them. */
function besideAlly(map: WorldMapWindow, draft: MarchCompose): Partial<Plan> {
  const { est } = map;
  return est && helpedAgainst(map, draft) ? { odds: est.win, fall: est.fall, mortal: true } : {};
}

/** How it will probably end for them, and what it costs and brings. */
export function endOf(map: WorldMapWindow, draft: MarchCompose, city: City): Partial<Plan> {
  const { mode, to: target, car } = draft;
  if (mode === 'help') return besideAlly(map, draft);
  if (mode === 'carEsc') return besideCaravan(map, draft, city);
  const caravan = map.data?.caravans?.find(({ id }) => id === car);
  if (caravan) return againstCaravan(draft, city, caravan);
  return target > 0 ? againstCity(map, draft, city) : againstBeast(map, draft, city);
}

/** Who isn't reckoned with yet. */
const company = ({ mode, to }: MarchCompose) => (mode === 'rally' || (mode === 'join' && !to) ? t('plan.alone') : '');

/** Why their lord should think again. */
export function doomOf(map: WorldMapWindow, draft: MarchCompose, city: City): string {
  // It was asked for, and nobody could tell; an ally is helped all the same.
  if (map.estErr && draft.mode !== 'help') return t('plan.unknown');
  // Whoever falls to a giant stands in the city again within a minute.
  if (draft.boss !== undefined) return '';
  const doom = hopeless({ n: draft.ids.size, ...endOf(map, draft, city) });
  const mates = map.est?.mates;
  const others = company(draft) || (mates ? t('plan.mates', { n: mates }) : '');
  return doom && `${doom} ${others}`.trim();
}

// The wall at home

/**
 * The attack on his city that these heroes will miss, for they come `home` later, and no shield that lasts until `safe` keeps it
 * away. Those of the New Realm never stand on that wall: their lord needn't keep them for it.
 */
export function missedAttack(
  map: WorldMapWindow,
  draft: MarchCompose,
  safe: number,
  home = Number.POSITIVE_INFINITY,
): string {
  const { w, ids } = draft;
  const info = map.info();
  if (!info || ids.size === 0) return '';
  const now = map.now();
  const next = attackersOf(info)
    .filter(({ at }) => at > Math.max(now, safe) && at < now + home)
    .sort((a, b) => a.at - b.at)[0];
  if (!next) return '';
  const attack = { foe: esc(next.who), time: durationText(next.at - now) };
  if (w === 1) {
    const robber = robberOf(map, draft);
    // An ally's caravan isn't saved by it.
    const saved = robber && !robber.of && robber.arrive > next.at;
    return t('plan.spared', attack) + (saved ? ` ${t('plan.convoy')}` : '');
  }
  const text = t('plan.missed', { ...attack, n: ids.size });
  return `<b class="bad">${text}</b>`;
}

/** Who defends the city while they are away. In the New Realm that is against monsters only: no lord raids it. */
export function guardText({ w, ids }: MarchCompose, city: City) {
  const n = leftBehind(city, ids);
  if (w === 1) return n && ids.size ? t('plan.stayRealm', { n }) : '';
  return n ? t('plan.stay', { n }) : `<b class="bad">${t('plan.bare')}</b>`;
}

/** Those of them who are to fight for the alliance: who has fallen until then, or isn't home, can't. */
export const promisedBattle = (map: WorldMapWindow, { w, ids }: MarchCompose, city: City): string =>
  w === 1 ? missedText(city, [...ids], map.now(), DEAD_LOCK_MS) : '';

/** Only the world boss who is at the altar misses these heroes: the next one is measured by those whom he will meet. */
export const missedGiant = ({ w, ids }: MarchCompose, city: City): string =>
  w === 0 && ids.size && city.worldBoss.active ? t('plan.altarOn', { n: ids.size }) : '';

/** The Black Raid Night comes for the New Realm before these heroes, who are home after `home`, can stand there again. */
export function missedNight(map: WorldMapWindow, draft: MarchCompose, home = 0) {
  const { w, ids, nest, boss = 0 } = draft;
  const start = map.opts.ally?.night() ?? 0;
  if (!start || w === 0 || !ids.size) return '';
  const left = start - map.now();
  if (left <= 0) return t('plan.nightOn', { n: ids.size });
  // Who is only wounded defends his own city.
  const rest = isHuntBoss(boss) || nest !== undefined ? 0 : DEAD_LOCK_MS;
  return left < home + rest ? t('plan.night', { time: durationText(left) }) : '';
}

// The plan

/** The first raid on its way to the ally whom these heroes shall help. */
function raidOnAlly(map: WorldMapWindow, { to }: MarchCompose) {
  const raids = map.info()?.allyIn?.filter((one) => one.to === to && one.arrive > map.now()) ?? [];
  return raids.sort((a, b) => a.arrive - b.arrive)[0];
}

/** Until when they can set out, or whether those who shall stand by somebody are there before his attacker. */
function timely(map: WorldMapWindow, draft: MarchCompose, there: number) {
  const rally = draft.mode === 'join' && map.info()?.rallies?.find(({ id }) => id === draft.rally);
  if (rally) {
    const left = joinEnds(rally) - map.now();
    const [way = 0] = rally.ways ?? [];
    return left > 0 ? t('plan.until', { time: durationText(left), by: esc(rally.byName), way: minutes(way) }) : '';
  }
  const robber = robberOf(map, draft);
  const raid = draft.mode === 'help' ? raidOnAlly(map, draft) : robber;
  const left = raid ? raid.arrive - map.now() : 0;
  if (left <= 0) return '';
  const time = durationText(left);
  if (there > left) return robber ? t('plan.afterRob', { foe: esc(robber.byName), time }) : t('plan.after', { time });
  return robber ? t('plan.before', { foe: esc(robber.byName) }) : '';
}

/** In its slot of the Realm Race a hit counts, too: how near it brings the lord to the next chest. */
function raceNote({ opts }: WorldMapWindow, { boss }: MarchCompose, at: number): string {
  const slot = raceSlot(at);
  if (boss === undefined || isHuntBoss(boss) || slot.theme !== 'hunt') return '';
  const record = opts.war?.race();
  const have = record?.n === slot.n ? record.pts : 0;
  const next = nextChest(have);
  const { points, cap } = RACE_KINDS.wboss;
  return next ? t('plan.race', { hits: cap / points, n: points, have: Math.floor(have), at: next.at }) : '';
}

export function planOf(map: WorldMapWindow, draft: MarchCompose, city: City, to: Point): Plan & Pick<Way, 'road'> {
  const { ids } = draft;
  const { late, ...way } = wayOf(map, draft, to);
  const shut = map.est?.no;
  const no = late ?? (shut && warErrText(shut));
  const end = endOf(map, draft, city);
  const notes = [
    ...(end.notes ?? []),
    timely(map, draft, way.there),
    end.odds === undefined || (draft.mode === 'rally' && tellsPair(draft, map.est)) ? '' : company(draft),
    raceNote(map, draft, map.now() + way.there),
  ];
  const spared = end.fall && end.deals !== undefined ? { spared: fallenNote(draft, map.now() + way.there) } : {};
  return { n: ids.size, ...way, ...end, ...spared, notes: notes.filter(Boolean), ...(no && { no }) };
}
