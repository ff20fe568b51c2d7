import { percent } from '../../core/math';
import {
  called,
  isWords,
  keyOf,
  listed,
  type Named,
  said,
  spoken,
  thingWords,
  type Words,
  words,
} from '../../core/said';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/spans';
import { DUNGEON_KEY_BY_ID, DUNGEON_MOBS, DUNGEONS } from '../../core/tables/dungeons';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { KEEP_OWN_BONUS, keepCalled } from '../../core/tables/keep';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import { RELIC_BY_ID } from '../../core/tables/relics';
import { clockText, durationWords, untilText } from '../../core/timefmt';
import type { ArenaMatch, City, MissionResult } from '../../core/types/city';
import type { DungeonRunRecord, RunLate } from '../../core/types/dungeon';
import type { Gain as KnownGain, NewsRow, Told } from '../../core/types/news';
import { movesBySide } from '../../game/battles/replay';
import { COURT_LEAGUES } from '../../game/court/court';
import type { CourtWin } from '../../game/court/reports';
import { defenceFame, type RaidBattle, type RaidWhy, tacticMatch } from '../../game/defence/raiddefence';
import { foundItem } from '../../game/dungeon/found';
import { missionCalled, missionKind } from '../../game/missions/missions';
import {
  FIELD_WOUND_MS,
  HILL_HELD_MS,
  HILL_REST_MS,
  HILLS,
  hillBonus,
  hillGold,
  PVP_LEAGUES,
} from '../../game/online/pvp';
import { BOSS_FALL_FIRST, type BossFall, type BossSpoils } from '../../game/online/trips';
import { lordsLoot, TACTIC_EDGE, WAR_TACTIC_ICONS } from '../../game/online/war';
import type { Loot, PvpResult } from '../../game/orders/args';
import type { ReadOrder } from '../../game/orders/commands';
import type { RallyMate } from '../../game/orders/war';
import { MEDALS, splitEmoji } from '../../windows/kit/kit';
import { regainWords } from '../../windows/kit/labels';
import { awardWords } from '../../windows/ranks/awards';
import { landWords, mateWords, stoodRow, turnedLines } from '../../windows/war/fights';
import { betterWords } from '../../windows/war/plan';
import { movesFree, movesPaid, powersOf, spoils } from '../../windows/war/summary';
import { weakness } from '../../windows/war/war';

/** What stands on the card of something that has ended: what happened, what it brought, and who did it. */

type Gain = KnownGain<Words>;
type Row = NewsRow<Words>;
export type End = Omit<Told, 'k'>;
type What = Omit<End, 'rank' | 'bad'>;

const badly = (won: boolean) => !won && { bad: true as const };
const end = (won: boolean, told: What): End => ({ rank: 'end', ...badly(won), ...told });
/** He has waited for it, or it comes but once. */
const moment = (won: boolean, told: What): End => ({ rank: 'moment', ...badly(won), ...told });

const goldGain = (gold: number): Gain[] => (gold > 0 ? [{ icon: '💰', text: words`+${gold}` }] : []);
const goldLoss = (gold: number): Gain[] => (gold > 0 ? [{ icon: '💰', text: words`−${gold}`, lost: true }] : []);
const fameGain = (fame: number): Gain[] => (fame > 0 ? [{ icon: '⭐', text: said('result.fame', { n: fame }) }] : []);
/** Of his alliance. */
export const coinGain = (coins = 0): Gain[] =>
  coins > 0 ? [{ icon: '🪙', text: words`+${said('plan.coins', { n: coins })}` }] : [];
/** Nothing for what this version doesn't know. */
type Thing = (Named & { readonly icon: string }) | undefined;
const thingGain = (thing: Thing, n = 1): Gain[] =>
  thing ? [{ icon: thing.icon, text: n > 1 ? words`${called(thing)} ×${n}` : called(thing) }] : [];

/** Those whom a raid has cost him, and until when. */
function heroesLost(n: number, lock: number): Gain[] {
  const text = words`${said('result.heroesLost', { n })} (${said('result.lock', { at: clockText(lock) })})`;
  return n > 0 ? [{ icon: '⚰️', text, lost: true }] : [];
}

/** All that somebody has carried off, from the lord's side. */
export function lootGains({ gold, goods, mats }: Loot, lost: boolean): Gain[] {
  const things = [
    ...Object.entries(goods).map(([id, n]) => [GOOD_BY_ID[id], n] as const),
    ...Object.entries(mats).map(([id, n]) => [MATERIAL_BY_ID[id], n] as const),
  ];
  if (!lost) return [...goldGain(gold), ...things.flatMap(([thing, n]) => thingGain(thing, n))];
  const thingLoss = (thing: Thing, n: number): Gain[] =>
    thing ? [{ icon: thing.icon, text: words`−${n} ${called(thing)}`, lost: true }] : [];
  return [...goldLoss(gold), ...things.flatMap(([thing, n]) => thingLoss(thing, n))];
}

/** `back`: when they live again, where that is known. */
function fallenRow(names: readonly string[], back?: Words): Row[] {
  if (names.length === 0) return [];
  const all = names.join(', ');
  return [[words`⚰️ ${said('result.fallen')}`, back ? words`${all} (${back})` : all]];
}
/** `ms` is how long their wounds still keep them in bed, to the minute. */
function hurtRow(names: readonly string[], ms: number): Row[] {
  const minutes = Math.round(ms / MINUTE_MS);
  if (!names.length || minutes <= 0) return [];
  return [[words`🩹 ${said('war.ep.hurt', { time: durationWords(minutes * MINUTE_MS) })}`, names.join(', ')]];
}
const matesRow = (names: readonly string[]): Row[] =>
  names.length ? [[words`🤝 ${said('result.with')}`, names.join(', ')]] : [];
/** Who has shared a victory, or a defeat, and what each carries home: also where the card has only a line for it. */
function together(mates: readonly RallyMate[], won: boolean): Words {
  const key = won && mates.some(({ gold }) => gold > 0) ? 'result.togetherWon' : 'result.together';
  return mates.length ? words` ${said(key, { names: listed(mates.map(mateWords)) })}` : '';
}
/** Some moves play when the first of all falls: he reads that there was one. */
function noneFell(mates: readonly RallyMate[]): Words {
  const n = mates.reduce((sum, { fell = 0 }) => sum + fell, 0);
  return n > 0 ? said('result.matesFell', { n }) : said('result.noneFell');
}
const ratingText = (d: number): Words => said('pvp.rep.d', { d: `${d > 0 ? '+' : '−'}${Math.abs(d)}` });
const ratingGain = (d: number): Gain[] =>
  d ? [{ icon: '🏆', text: ratingText(d), ...(d < 0 && { lost: true as const }) }] : [];

// Raids and caravans

/** The end that a report tells of: he hears of it once, at home or on a visit. */
export const reportName = (report: number): string => `report ${report}`;
const HIT = 'hit ';
/** The end of an attack on the old city, by the order that told the city of it. */
export const hitName = (hit: number): string => HIT + hit;
export const isHit = (k: string): boolean => k.startsWith(HIT);

export interface RaidNews extends Omit<ReadOrder<'_raidRep'>, 'trip' | 'fallen' | 'report'> {
  /** What his moves have cost him. */
  readonly fee?: number | undefined;
  /** All of his own fell in a victory: his loot is there at once, and none of it is theirs. */
  readonly noneLeft?: boolean | undefined;
}

/** When its loot is home, and in which of two cities. */
function homeRow(at: number, w: 0 | 1 | undefined): Row {
  const when = clockText(at);
  return [words`🏠 ${said('result.home')}`, w === undefined ? when : said(`result.home.${w}`, { at: when })];
}

/** For the end of its film, which has no sentence for them. */
export const sharesRow = ({ won, mates = [] }: Pick<RaidNews, 'won' | 'mates'>): Row[] =>
  won && mates.some(({ gold }) => gold > 0) ? [[words`🤝 ${said('result.shares')}`, listed(mates.map(mateWords))]] : [];

/** All that a party has brought home, in a line: from a storehouse that may be a dozen things. Nothing when its hands are empty. */
export function broughtHome(loot: Loot): Words {
  const gold = goldGain(lordsLoot(loot.gold)).map(({ icon, text }) => words`${icon}\u00a0${text}`);
  const all = [...gold, ...spoils(loot).map((one) => one.replace(' ', '\u00a0'))];
  return all.length ? listed(all) : '';
}

/**
 * The lord's own party has struck, or turned back; `fallen` are the names of those whom it lost, and `w` is where it goes home, if
 * he has two cities.
 */
export function raidEnd(news: RaidNews, fallen: readonly string[], w?: 0 | 1): End {
  const {
    won,
    bounced,
    foe,
    gold,
    car,
    rally = 0,
    mates = [],
    loot = { gold, goods: {}, mats: {} },
    home,
    lock,
    tac,
    unplayed,
    mul = 1,
    land = 0,
    noneLeft = false,
    moves,
    fee,
    stood,
  } = news;
  const raid = rally > 1 ? 'result.rally' : 'war.rep.attack';
  const none = mates.some((mate) => mate.gold > 0) ? 'idle' : 'poor';
  const battle = won ? (gold > 0 ? (noneLeft ? 'paid' : 'won') : none) : 'lost';
  const city = bounced ? listed(turnedLines(foe, news), ' ') : said(`result.raid.${battle}`);
  const how = car ? { k: `car.log.${car}`, p: { foe }, as: 'bare' as const } : city;
  // He has waited for it, and turned away it brings no gold that would lift it above the small news.
  return moment(won, {
    title: car ? said('car.fight.attTitle', { foe }) : words`${bounced ? '🛡️' : '⚔️'} ${said(raid, { foe })}`,
    text: words`${how}${together(mates, won)}${won && !bounced && !fallen.length ? words` ${noneFell(mates)}` : ''}`,
    // The party keeps its part.
    gains: [
      ...(won ? lootGains({ ...loot, gold: lordsLoot(loot.gold, !noneLeft) }, false) : []),
      ...movesPaid(moves, fee),
      ...heroesLost(fallen.length, lock),
    ],
    rows: [
      ...stoodRow(stood, foe),
      ...(won && percent(mul) < 100
        ? [[words`💰 ${said(`result.${weakness(mul)}`)}`, said('result.lessBy', { n: percent(mul) })] as const]
        : []),
      ...(won && home && broughtHome(loot) ? [homeRow(home, w)] : []),
      ...(won ? landRow(land, true) : []),
      ...tacticsRow(tac, true),
      ...(unplayed && !bounced ? [[said('war.mv.title'), said('result.moves', { n: unplayed })] as const] : []),
      ...fallenRow(fallen),
    ],
    weight: lordsLoot(gold, !noneLeft),
  });
}

const landRow = (n: number, attacked: boolean): Row[] =>
  n > 0 ? [[words`🗺️ ${said('result.land')}`, landWords(n, attacked)]] : [];

const shieldRow = (end: number, now: number): Row => [
  words`🛡️ ${said('result.shield')}`,
  said('result.shieldEnd', { time: durationWords(end - now), at: clockText(end) }),
];

/** Until when a shield stands, in the words of this text, and who turns back before it. */
export function shieldWords(key: string, end: number, now: number, shut: readonly string[]): Words {
  const up = said(key, { time: untilText(end, now) });
  return shut.length ? words`${up} ${said('war.toast.shut', { foe: listed(shut), n: shut.length })}` : up;
}

/** What came of the way in which he had chosen to fight: nobody knows before what the others choose. */
function tacticsRow(tac: RaidWhy['tac'] | undefined, attacked: boolean): Row[] {
  if (!tac) return [];
  const [ours, theirs] = attacked ? tac : ([tac[1], tac[0]] as const);
  const edge = attacked ? tacticMatch(...tac) : -tacticMatch(...tac);
  const end = edge === 0 ? 'even' : edge > 0 ? 'won' : 'lost';
  const met = said(`result.tac.${end}`, { tac: said(`war.tac.${theirs}`), n: percent(TACTIC_EDGE) });
  return [
    [
      words`${WAR_TACTIC_ICONS[ours]}\u00a0${said(`war.tac.${ours}`)}`,
      edge > 0 ? met : words`${met} (${betterWords(theirs)})`,
    ],
  ];
}

/** Why a city has held or fallen, unless the tactics have decided it. */
function powerRow(why: RaidWhy | undefined): Row[] {
  if (!why) return [];
  const [theirs, ours] = powersOf(why);
  return [[words`⚔️ ${said('result.power')}`, said('result.powers', { ours, theirs })]];
}

/** Few of his have fought for want of a call to the wall. */
const uncalled = ({ home: n = 0, all }: Partial<RaidWhy> = {}): Words =>
  all ? words` ${said('result.raided.uncalled', { n, all })}` : '';

/**
 * Somebody has attacked the old city itself; `shield` is when the peace ends that it has now, `now` the server's clock, and `shut`
 * are others on their way whom it turns away.
 */
export function raidedEnd(
  { foe, rally = [], land = 0, stood }: Pick<ReadOrder<'_raidHit'>, 'foe' | 'rally' | 'land' | 'stood'>,
  battle: Pick<RaidBattle, 'won' | 'loot' | 'prize' | 'fee' | 'saved' | 'free' | 'why' | 'deadDef'> &
    Partial<Pick<RaidBattle, 'timeline'>>,
  shield = 0,
  now = 0,
  shut: readonly string[] = [],
): End {
  const { won, loot, prize = 0, fee, saved, why, deadDef, timeline = [] } = battle;
  const peace = won && shield > now;
  const free = movesFree(battle);
  return moment(!won, {
    title: words`⚔️\u00a0${said('result.raided', { foe })}`,
    text: won ? words`${said('result.raided.lost')}${uncalled(why)}` : said('result.raided.held'),
    ...(peace && { slip: shieldWords('result.raided.shield', shield, now, shut) }),
    gains: [
      ...(won ? lootGains(loot, true) : [...goldGain(prize), ...fameGain(defenceFame(why))]),
      ...movesPaid(movesBySide(timeline)[1], fee, saved),
    ],
    rows: [
      ...stoodRow(stood),
      ...(won ? landRow(land, false) : []),
      ...(peace ? [shieldRow(shield, now)] : []),
      ...(shut.length ? [[words`↩️ ${said('result.shieldShut')}`, listed(shut)] as const] : []),
      ...powerRow(why),
      ...tacticsRow(why?.tac, false),
      ...(free ? [[said('war.mv.title'), free] as const] : []),
      ...matesRow(rally.slice(1).map(({ n }) => n)),
      ...fallenRow(deadDef, said('result.revive')),
    ],
    weight: won ? loot.gold : prize,
    hit: 0,
    ...(won && { loss: true }),
  });
}

/** Somebody has fallen upon a caravan of his. */
export function caravanEnd({ direction, name, foe, won, loot, escorts, fell, at }: ReadOrder<'_carHit'>): End {
  const text = { k: `car.log.${won ? 'hit' : 'safe'}.${direction}`, p: { name, foe }, as: 'bare' as const };
  const gains = won ? lootGains(loot, true) : [];
  const loss = won && { loss: true as const };
  const more = [
    ...(won && !gains.length ? [said('car.tookNone')] : []),
    ...(escorts ? [said('car.end.escort', { names: escorts })] : []),
    ...(fell ? [said('car.end.fell', { n: fell })] : []),
    ...(at ? [said('car.end.at', { at: clockText(at) })] : []),
  ];
  return end(!won, {
    title: said(won ? 'car.end.title' : 'car.end.safe'),
    text: listed([text, ...more], ' '),
    gains,
    weight: loot.gold,
    ...loss,
  });
}

// Battles between lords

const keepPicture = (keep: 0 | 1): string => `keep ${keep}`;
/** The end of the war for a keep, under which what it brings is gathered. */
export const keepOf = (keep: number): string => `keep:${keep}`;
const bonusGain = (keep: 0 | 1): Gain => ({
  icon: '📈',
  text: said('result.keep.bonus', { n: percent(KEEP_OWN_BONUS[keep]) }),
});

const bonusLoss = (keep: 0 | 1): Gain => ({
  icon: '📈',
  text: said('result.keep.atStake', { n: percent(KEEP_OWN_BONUS[keep]) }),
  lost: true,
});

/** His alliance has a keep, or keeps it: all that this brings him. */
export const keepHeld = (keep: 0 | 1, how: 'take' | 'hold', gold = 0): End =>
  moment(true, {
    of: keepOf(keep),
    picture: keepPicture(keep),
    title: words`👑\u00a0${keepCalled(keep)}`,
    text: said(`keep.end.${how}`),
    gains: [...goldGain(gold), bonusGain(keep)],
    weight: gold,
  });

/** A keep has been taken while the war goes on. */
export const keepTaken = (keep: 0 | 1, name: string, guards: boolean): End =>
  moment(true, {
    of: keepOf(keep),
    picture: keepPicture(keep),
    title: words`👑\u00a0${said('result.keep.taken', { keep: keepCalled(keep) })}`,
    text: said(guards ? 'result.keep.takenBy' : 'result.keep.broke', { name }),
  });

/** Others have broken its stone while the war goes on; `had`: it has brought him something. */
export const keepGone = (keep: 0 | 1, tag: string, ally: string, had: boolean): End =>
  moment(false, {
    of: keepOf(keep),
    picture: keepPicture(keep),
    title: words`💔\u00a0${said('result.keep.gone', { keep: keepCalled(keep) })}`,
    text: said('result.keep.goneTo', { tag, ally }),
    ...(had && { gains: [bonusLoss(keep)] }),
  });

type KeepEnd = Pick<PvpResult, 'kp' | 'tier' | 'lost' | 'holder' | 'breaker'>;

function keepEnd({ kp = 0, tier = 'try', lost, holder, breaker }: KeepEnd, gold: number): End {
  const rows: Row[] = [];
  if (holder) rows.push([said('result.keep.holder'), holder]);
  if (breaker) rows.push([said('result.keep.breaker'), breaker]);
  if (tier !== 'try') return { ...keepHeld(kp, tier, gold), rows: tier === 'take' ? rows.slice(1) : [] };
  return (lost ? moment : end)(false, {
    of: keepOf(kp),
    ...(lost && { picture: keepPicture(kp) }),
    title: words`🏰\u00a0${keepCalled(kp)}`,
    text: said(`keep.end.${lost ? 'lost' : 'try'}`),
    gains: [...goldGain(gold), ...(lost ? [bonusLoss(kp)] : [])],
    rows,
    weight: gold,
  });
}

/** Others have it when the war ends. */
export const keepOver = (kp: 0 | 1, holder: string): End => keepEnd({ kp, lost: true, holder }, 0);

const honourGain = (honor = 0): Gain[] => (honor > 0 ? [{ icon: '🎖️', text: said('result.honor', { n: honor }) }] : []);

/** How a battle between alliances has ended, or one for a hill; `ours`: it was ours before. */
export function battleWords(won: boolean, foe: Words, hill = -1, ours = false): Pick<Told, 'title' | 'text'> {
  if (hill < 0)
    return { title: words`⚔️\u00a0${said('pvp.f.title')}`, text: said(`result.field.${won ? 'won' : 'lost'}`, { foe }) };
  const end = ours ? (won ? 'kept' : 'gone') : won ? 'won' : 'lost';
  const n = percent(hillBonus(HILLS.find(({ id }) => id === hill)?.tier ?? 1));
  return {
    title: words`🚩\u00a0${said(`pvp.hill.${hill}`)}`,
    text: said(`result.hill.${end}`, { foe, n, rest: HILL_REST_MS / HOUR_MS }),
  };
}

/** Two alliances wanted the same hill, and only the winner of this battle goes on to it. */
export const wayLost = (hill: number): Words => said('result.field.way', { hill: said(`pvp.hill.${hill}`) });

/** What a hill that his alliance has just taken is to him. */
export function hillTaken(hill: number, realm: City | undefined): Words | null {
  const level = HILLS.find(({ id }) => id === hill)?.tier;
  if (!level) return null;
  const gold = realm ? hillGold(realm, level) : 0;
  const facts = { days: HILL_HELD_MS / DAY_MS, n: percent(hillBonus(level)), gold };
  return said(gold > 0 ? 'result.hill.gold' : 'result.hill.held', facts);
}

/** Nothing for the arena, whose fights have a word of their own. `names`: those of his who are wounded, or now champions. */
export function pvpEnd(
  result: PvpResult,
  gold: number,
  realm?: City,
  names: readonly string[] = [],
  now = 0,
): End | null {
  const { k, won, fame, hl = -1, lg = 0 } = result;
  const foe = result.foe === '#ai' ? said('pvp.aiArmy') : result.foe;
  const gains = [...goldGain(gold), ...fameGain(fame), ...honourGain(result.honor)];
  switch (k) {
    case 'keep':
      return keepEnd(result, gold);
    case 'field':
    case 'hill': {
      const told = battleWords(won, foe, k === 'hill' ? hl : -1, result.tier === 'hold' || result.lost);
      const hurt =
        names.length > 0 && said('result.field.hurt', { h: FIELD_WOUND_MS / HOUR_MS, names: names.join(', ') });
      const { had } = result;
      const paid = had ? said('pvp.log.part', { n: had }) : !gains.length && said('pvp.log.paid');
      const feud = result.feud ? said(`result.feud.${won ? 'us' : 'them'}`, { n: result.feud }) : null;
      const way = k === 'field' && hl >= 0 && wayLost(hl);
      const worth = result.tier === 'take' && hillTaken(hl, realm);
      const text = listed(
        [told.text, regainWords(result.regain, now), way, worth, hurt, feud, paid].filter(isWords),
        ' ',
      );
      // A hill that is gone has cost him more than the battle has brought.
      const gone = result.lost && { loss: true as const };
      return end(won, { ...told, text, gains, weight: gone ? Math.max(1, gold) : gold, ...gone });
    }
    case 'season': {
      const { icon, id } = PVP_LEAGUES[lg] ?? PVP_LEAGUES[0];
      const text = said('result.league', { lg: words`${icon} ${said(`pvp.lg.${id}`)}` });
      return end(true, {
        title: words`🏟️\u00a0${said('result.season')}`,
        text,
        gains,
        rows: names.length ? [[said('pvp.title.champ'), names.join(', ')]] : [],
      });
    }
    default:
      return null;
  }
}

/** The news of a fight in the arena: whoever has watched it to its end knows it. */
export const arenaName = (fight: number): string => `arena ${fight}`;
/** The same of a battle between alliances. */
export const fieldName = (battle: number): string => `battle ${battle}`;

/** A fight that he has sought himself; `hurt` are those of his who fell, for so many milliseconds. */
export function arenaEnd({ won, foe, fame, honor }: PvpResult, gold: number, hurt: readonly string[], ms: number): End {
  return end(won, {
    title: words`🏟️\u00a0${said('pvp.tab.arena')}`,
    text: said(won ? 'war.ep.subArenaWon' : 'war.ep.subArenaLost', { foe }),
    gains: [...goldGain(gold), ...fameGain(fame), ...honourGain(honor)],
    weight: gold,
    rows: hurtRow(hurt, ms),
  });
}

/** `gold` lay in his chests. */
export function seasonEnd({ season, awards, gems }: ReadOrder<'_season'>, gold: number): End {
  const won = awards.map(awardWords).filter((one) => one !== undefined);
  // Among other news, too, what he has won stands below the sentence that promises it.
  const gains: Gain[] = won.map((one) => ({ icon: splitEmoji(spoken(one))[0], text: { ...one, as: 'bare' } }));
  gains.push(...goldGain(gold));
  if (gems > 0) gains.push({ icon: '💎', text: words`+${gems}` });
  return end(true, {
    title: words`🏆\u00a0${said('season.title')}`,
    text: said('result.awards', { n: season }),
    gains,
    ...(gold > 0 && { weight: gold, hit: 0 }),
  });
}

// The Stone Court

/** The news of a siege's end: whoever has seen its film to the end knows it. */
export const siegeName = (battle: number): string => `siege ${battle}`;

/** `st` has left the stone, also where the court held; `earned` came in for that, and these guards are wounded. */
export function siegeEnd(
  { foe, stars, share, until, now }: ReadOrder<'_kkHit'>,
  { st, earned = 0 }: { readonly st: number; readonly earned?: number },
  hurt: readonly string[],
): End {
  const stands = stars === 0;
  // He has lost it, too, if more has run out of the stone than the court was paid.
  const won = stands && st <= earned;
  const held = st > 0 ? 'leaked' : 'held';
  const end = stands ? (won ? held : 'drained') : 'lost';
  // Nothing that befalls him costs as much.
  return moment(won, {
    title: words`🪨\u00a0${said('kk.btn')}`,
    text: said(`result.siege.${end}`, { foe, gold: st, pct: Math.round(100 * share) }),
    gains: won ? [...goldGain(earned), ...goldLoss(st)] : [...goldLoss(st), ...goldGain(earned)],
    weight: won ? earned : st,
    rows: [...(stands ? [] : [[said('result.stars'), '⭐'.repeat(stars)] as const]), ...hurtRow(hurt, until - now)],
    ...(!won && { loss: true }),
  });
}

/** His own siege of another's stone; `hurt` are those of his who fell, for so many milliseconds. */
export function ownSiegeEnd(
  { foe, stars, rating = 0 }: CourtWin,
  gold: number,
  hurt: readonly string[],
  ms: number,
): End {
  const how = stars > 0 ? 'won' : gold > 0 ? 'part' : 'lost';
  return moment(how !== 'lost', {
    title: words`🪨\u00a0${said('result.court', { foe })}`,
    text: said(`result.court.${how}`, { n: stars }),
    gains: [...goldGain(gold), ...ratingGain(rating)],
    rows: hurtRow(hurt, ms),
    weight: gold,
  });
}

export function courtPeriodEnd({ league, rank }: ReadOrder<'_kkPrize'>, gold: number): End {
  const { id } = COURT_LEAGUES[league] ?? COURT_LEAGUES[0];
  return end(true, {
    title: words`🪨\u00a0${said('result.period')}`,
    text: said('result.league', { lg: said(`kk.lg.${id}`) }),
    gains: goldGain(gold),
    rows: rank > 0 ? [[said('result.place'), `#${rank}`]] : [],
  });
}

// Bosses of the map

/** In no language. */
const nameOf = (foe: Words): string => keyOf(foe) ?? spoken(foe);
/** The fall of a boss, under which what it brings is gathered. */
export const bossOf = (boss: Words): string => `boss:${nameOf(boss)}`;
/** What the heroes who felled it bring home for their blows. */
export const purseGain = (gold: number): Gain[] =>
  gold > 0 ? [{ icon: '🐎', text: said('result.purse', { n: gold }) }] : [];

/** Who has dealt how much to it; `rank` is the lord's own place, from 0. */
const shareRows = ({ total, who }: BossFall, rank: number): Row[] =>
  who.map(({ name, dmg }, i) => {
    const place = i < BOSS_FALL_FIRST ? i : rank;
    const own = place === rank;
    const share = said('wb.card.pct', { n: percent(dmg / Math.max(1, total)) });
    return [
      words`${MEDALS[place] ?? `${place + 1}.`} ${name}${own ? words` (${said('wb.card.you')})` : ''}`,
      words`${Math.round(dmg)}\u00a0·\u00a0${share}`,
      own,
    ];
  });

export function bossEnd(
  { boss, rank, fame, fall, coins }: ReadOrder<'_wbPrize'>,
  { gold, mats, relic, gear }: BossSpoils,
): End {
  // An older server only names it.
  const tier = fall?.tier ?? MAP_BOSSES.find(({ nameKey }) => nameKey === keyOf(boss))?.tier;
  return moment(true, {
    of: bossOf(boss),
    ...(tier !== undefined && { picture: `boss ${tier}` }),
    weight: gold,
    title: words`🏆\u00a0${boss}`,
    text: said('result.boss', { n: rank + 1 }),
    gains: [
      ...goldGain(gold),
      ...fameGain(fame),
      ...Object.entries(mats).flatMap(([id, n]) => thingGain(MATERIAL_BY_ID[id], n)),
      ...thingGain(RELIC_BY_ID[relic]),
      ...(gear ? [{ icon: '', text: gear }] : []),
      ...coinGain(coins),
    ],
    ...(fall && { rows: shareRows(fall, rank) }),
  });
}

/** The fall of a nest: its spoils follow the squad's own report. */
export const nestOf = (nest: Words): string => `nest:${nameOf(nest)}`;

export function nestEnd({ foe, gold, mats, ley, chests }: ReadOrder<'_nestPrize'>): End {
  return moment(true, {
    of: nestOf(foe),
    text: said('nest.toast.prize', { foe, gold }),
    gains: [
      ...lootGains({ gold: 0, goods: ley ? { ley } : {}, mats }, false),
      ...(chests ? [{ icon: '🎁', text: said('daily.r.chest', { n: chests }) }] : []),
    ],
    weight: gold,
  });
}

// Expeditions

/** The Grand Tournament of the city's arena. */
export function tournamentEnd({ won, rival, reward, fame, relic }: ArenaMatch): End {
  const trophy = relic ? RELIC_BY_ID[relic] : undefined;
  return end(won, {
    title: said('ui.arena.grandIcon'),
    text: said(won ? 'war.ep.subArenaWon' : 'war.ep.subArenaLost', { foe: rival }),
    gains: [...goldGain(reward), ...fameGain(fame), ...thingGain(trophy)],
  });
}

export function missionEnd(result: MissionResult): End {
  const { ok, gold, share, names, dead, ni, good = '' } = result;
  const rows: Row[] = [[said('result.team'), names.join(', ')]];
  if (ok) rows.push([said('result.teamGold'), words`💰 ${share}`]);
  rows.push(...fallenRow(dead));
  return end(ok, {
    title: words`${missionKind(result).icon}\u00a0${missionCalled(result)}`,
    text: said(ok ? 'result.mission.ok' : 'result.mission.fail'),
    gains: [
      ...goldGain(ok ? gold : 0),
      ...thingGain(GOOD_BY_ID[good]),
      ...(ni ? [{ icon: '🎖', text: said('aby.r.ni', { n: ni }) }] : []),
    ],
    rows,
  });
}

const lateText = ({ mob, left }: RunLate): Words =>
  said('result.dungeon.late', { foe: called(DUNGEON_MOBS[mob]), left });

/** The news of a run's end: whoever has seen it in the dungeon knows it. */
export const dungeonName = ({ d, t: at }: DungeonRunRecord): string => `dungeon ${d} end ${at}`;

export function dungeonEnd(run: DungeonRunRecord): End {
  const { d, ok, names, fallen, room, late, gold, cut, xp, mat = '', mn = 1, good = '', nk = '' } = run;
  const dungeon = DUNGEONS[d];
  const { rooms = [], key = '' } = dungeon ?? {};
  const found = foundItem(run);
  const rows: Row[] = [[said('result.team'), names.join(', ')]];
  // The city's part stands among what the run has brought.
  if (gold > cut) rows.push([said('result.teamGold'), words`💰 ${gold - cut}`]);
  if (xp > 0) rows.push([said('result.xp'), words`⭐ ${xp}`]);
  if (fallen > 0) rows.push([words`🩹 ${said('result.wounded')}`, String(fallen)]);
  return end(ok, {
    title: dungeon ? thingWords(dungeon) : '',
    text: ok
      ? said('result.dungeon.ok')
      : late
        ? lateText(late)
        : said('result.dungeon.fail', { room: room + 1, m: rooms.length }),
    gains: [
      ...goldGain(cut),
      ...(found ? [{ icon: found.icon, text: found.name }] : []),
      ...thingGain(MATERIAL_BY_ID[mat], mn),
      ...thingGain(GOOD_BY_ID[good]),
      ...thingGain(DUNGEON_KEY_BY_ID[run.key ? key : '']),
      ...thingGain(DUNGEON_KEY_BY_ID[nk]),
    ],
    rows,
  });
}
