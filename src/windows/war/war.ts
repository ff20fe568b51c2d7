import { isHuntBoss } from '../../core/calendar';
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { percent, rounded } from '../../core/math';
import { listed, type Said, said, type Words, words } from '../../core/said';
import { citiesOf } from '../../core/state/city';
import { clockText, durationText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { SIEGE_ENGINES, WAR_MOVES } from '../../game/battles/moves';
import { HOSTILE_HURRY_FLOOR_MS } from '../../game/online/gems';
import {
  type EngineLevel,
  lordsLoot,
  moveFee,
  RAID_HOUR_MUL,
  RALLY_HEROES,
  RICH_MUL,
  raidKey,
  SQUADS_MAX,
} from '../../game/online/war';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import type { RaidEstimate } from '../../net/records/world';
import { chanceWords, fallText } from '../kit/plancard';

/** What the player sees of marches, moves and engines wherever they are shown. */

export interface OwnMarch {
  /** `r` and the number of a rally, or `m` and that of a march. */
  readonly key: string;
  readonly end: number;
  /** It goes against another player's city. */
  readonly hostile: boolean;
  readonly name: string;
  readonly back: boolean;
}

/** The player's own party on the road, as far as he sets its pace; none that goes to a shielded city. */
export function ownMarch(march: WarMarch, me: number): OwnMarch | null {
  const { id, kind, state, from, toName, n, arrive, back, via, rally, boss, nest, shield } = march;
  if (from !== me || kind === 'car' || kind === 'esc' || shield) return null;
  if (state === 'out') {
    if (rally && via !== me) return null;
    const hostile = boss === undefined && nest === undefined && kind !== 'help';
    return { key: raidKey(march), end: arrive, hostile, name: toName, back: false };
  }
  if (state !== 'back' || !back || n <= 0) return null;
  return { key: `m${id}`, end: back, hostile: false, name: toName, back: true };
}

/** Who is on his way home hinders nobody from setting out. */
const partiesOut = ({ me, marches }: WarState, counts: (march: WarMarch) => boolean): number =>
  marches.filter((march) => march.from === me && march.state !== 'back' && counts(march)).length;
/** To a hunt go as many as their lord likes. */
export const raidsOut = (war: WarState): number =>
  partiesOut(war, ({ kind, boss = 0 }) => kind !== 'help' && kind !== 'esc' && !isHuntBoss(boss));
/** Those who stand by allies, or ride along with caravans. */
export const supportsOut = (war: WarState, kind: 'help' | 'esc'): number => partiesOut(war, (one) => one.kind === kind);

/** Why a lord can't go along with a rally of his alliance, as a code; nothing when he can. */
export function joinFault(rally: WarRally, war: WarState, now: number): string {
  const { state, mine, by, no, heroes = 0 } = rally;
  if (state !== 'gather') return 'rally';
  if (mine || by === war.me) return 'joined';
  if (no) return no;
  if (heroes >= RALLY_HEROES) return 'full';
  if (now > joinEnds(rally)) return 'late';
  return raidsOut(war) >= SQUADS_MAX ? 'max' : '';
}

/** Those of his alliance that he can join. */
export const openRallies = (war: WarState, now: number): WarRally[] =>
  (war.rallies ?? []).filter((rally) => !joinFault(rally, war, now));

/** Until when he must send his heroes: they have a way to go to its leader. */
export const joinEnds = ({ end, ways }: WarRally): number => end - (ways?.[0] ?? 0);
export const joinLeft = (rally: WarRally, now: number): string =>
  t('ally.rally.until', { time: durationText(joinEnds(rally) - now) });
/** The same for its leader: until when the nearest of his allies can still come; empty when nobody can. */
export const alliesLeft = ({ joins = 0 }: WarRally, now: number): string =>
  now < joins ? ` · ${t('ally.rally.open', { at: clockText(joins) })}` : '';

/** One of his caravans, as a sentence names it: where it goes, or from whom it comes. */
export function caravanWords({ caravans }: WarState, car: number): Said {
  const own = caravans?.find(({ id }) => id === car);
  return own ? said(`car.own.${own.direction}`, { name: own.name }) : said('car.own');
}

/** Who has joined a rally, each with his heroes; empty as long as its leader is alone. */
export const squadsText = ({ squads = [] }: WarRally): string =>
  squads.length > 1 ? squads.map(([lord, n]) => `${esc(lord)}\u00a0${n}`).join(', ') : '';

/** His party in a rally, as long as it can be called home: until it sets out, or while it goes to a shielded city. */
export const recallable = ({ id }: WarRally, { marches, me }: WarState): WarMarch | undefined =>
  marches.find(({ rally, from, state, shield }) => rally === id && from === me && (state === 'gather' || shield));

/** Above this percentage of the usual loot the defense isn't worth a word. */
const MOST_LOOT = 95;
/** So many more or less are about the same. */
const ROUGHLY = 5;
/** Below this one it is far weaker than whoever plunders it. */
const FAR_WEAKER = 80;

/** How the texts name a defense that leaves raiders only this share of the loot. */
export const weakness = (mul: number): 'less' | 'weaker' => (percent(mul) < FAR_WEAKER ? 'less' : 'weaker');

/** The gold that a victory will probably bring him, and why it isn't the usual loot; `own`: his part of what they all carry off. */
export function lootWords(est: RaidEstimate, own: boolean): Words {
  const { gold, span, mul, least = mul, most = mul, hour, rich, lords = 1 } = est;
  if (gold <= 0) return '';
  const [few = 0, many = 0] = span?.map((one) => rounded(lordsLoot(one))) ?? [];
  const about = said(`plan.${span ? 'span' : 'about'}${own ? 'Own' : ''}`, { n: rounded(lordsLoot(gold)), few, many });
  const [low, part, high] = [percent(least), percent(mul), percent(most)];
  const varies = low <= MOST_LOOT && said('plan.lessFew');
  const left = high - low > ROUGHLY ? said('plan.partSpan', { few: low, n: high }) : said('plan.part', { n: part });
  const why = [
    own && lords > 1 && said('plan.sharers', { n: lords }),
    part <= MOST_LOOT ? said(`plan.${weakness(mul)}${lords > 1 ? 'All' : ''}`, { part: left }) : varies,
    // That part is gone if they strike at another time.
    hour && said('war.fight.whyHour', { n: percent(RAID_HOUR_MUL - 1) }),
    rich && said('war.fight.whyRich', { n: percent(RICH_MUL - 1) }),
  ].filter((one) => typeof one === 'object');
  return why.length ? words`${about} (${listed(why, ' · ')})` : about;
}

/** Moves that cost more gold than he can get; of other parts of a city gold is the least. */
export const isDear = (price: number, part: string | undefined, most: number): boolean =>
  part === 'treasury' && price > lordsLoot(most);

/**
 * What the moves of a rally that he leads cost if they play, which of his cities pays, and whether that is more than his part of the loot
 * can be; nothing when he has chosen none.
 */
export function movesPrice(home: City, war: WarState, { id, part, moves = [] }: WarRally, est?: RaidEstimate | null) {
  const squad = war.marches.find(({ rally, from }) => rally === id && from === war.me);
  const payer = squad && citiesOf(home).find(({ heroes }) => heroes.some(({ raid }) => raid === squad.id));
  if (!moves.length || !payer) return null;
  const price = moves.length * moveFee(payer);
  return { w: payer === home.realm ? 1 : 0, price, dear: est ? isDear(price, part, est.span?.[1] ?? est.gold) : false };
}

/** The chance of a raid on its way, or a rally, and whether allies stand by the lord there, `foe`. */
export function oddsWords(est: RaidEstimate, foe: string): Words {
  const chance = chanceWords(est.win, est);
  return est.helped ? words`${chance} · ${said('plan.besides', { n: est.helped, foe })}` : chance;
}

/** How many of his heroes it will probably cost him; null when all come home. */
export function costWords(est: RaidEstimate): Said | null {
  const { win, called } = est;
  const fall = fallText(est);
  // What allies are good for: the word may stay the same with each of them.
  const sure = win === 2 && called === undefined;
  if (win > 0 && fall) return said(sure ? 'plan.ownFall' : 'plan.ownOrAll', { n: fall });
  return sure ? null : said('plan.allFall');
}

/** What it will probably bring a lord, too: in the order in which its plan has said it. */
export function outlookWords(est: RaidEstimate, foe: string): Words {
  const chance = oddsWords(est, foe);
  const cost = costWords(est);
  const end = cost ? words`${chance} · ${cost}` : chance;
  return est.gold > 0 ? words`${end} · ${lootWords(est, true)}` : end;
}

/** A button that offers to shorten the road; nothing when it is too late. `at` names the action's attribute. */
export function hurryButton(march: WarMarch, me: number, now: number, at = 'act'): string {
  const own = ownMarch(march, me);
  const left = own ? own.end - now : 0;
  if (!own || left <= (own.hostile ? HOSTILE_HURRY_FLOOR_MS : 0)) return '';
  return `<button class="btn sm" data-${at}="hurry" data-v="${own.key}" title="${t('gem.hurry.btnT')}">💨 ${t('gem.hurry.btn')}</button>`;
}

export function moveTip(id: string): string {
  const { v, n = 0, dur = 0 } = WAR_MOVES[id] ?? { v: 0 };
  return `${t(`war.mv.${id}`)}: ${t(`war.mvT.${id}`, { v: percent(v), n, dur })}`;
}

/** One chip for each engine that goes along. */
export function enginesHtml(engines: readonly EngineLevel[]): string {
  return engines
    .map(([kind, lv]) => {
      const engine = SIEGE_ENGINES[kind];
      if (!engine) return '';
      const { icon, tac, v, n = 0, dur = 0 } = engine;
      const only = tac ? ` (${t('war.eng.tacOnly', { tac: t(`war.tac.${tac}`) })})` : '';
      const tip = `${t(`war.engT.${kind}`, { v: percent(v(lv)), n, dur })}${only}`;
      const name = t('war.eng.name', { icon, name: t(`kk.eng.${kind}`), lv });
      return `<span class="chip" title="${esc(tip)}">${name}</span>`;
    })
    .join('');
}

/** A flag for each banner that still hangs. */
export function spoilsWallHtml(
  banners: readonly { readonly name?: string; readonly until: number }[],
  now: number,
): string {
  return banners
    .filter(({ until }) => until > now)
    .map(({ name = '?', until }) => {
      const title = t('rev.flagT', { name: esc(name), time: durationText(until - now) });
      return `<span title="${title}">🚩</span>`;
    })
    .join('');
}
