import { esc } from '../../core/esc';
import { wallLevel, wallRaidDefense } from '../../core/formulas/wall';
import { fmtNum, t } from '../../core/i18n';
import { twoDigitStep } from '../../core/math';
import { HOUR_MS, MINUTE_MS } from '../../core/spans';
import { MAP_BOSSES, type MapBoss } from '../../core/tables/mapboss';
import { firstName } from '../../core/tables/names';
import { strikeText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { leftBehind, mostFee, mostLoot } from '../../game/defence/raiddefence';
import { asFoe, bossPower } from '../../game/online/blows';
import {
  bossKey,
  DEFAULT_MOVES,
  isRaidTarget,
  LOOTED_MS,
  movesAgainst,
  THREAT_LOOT_MINUTES,
  THREAT_ROAD_MS,
} from '../../game/online/war';
import type { MarchingBoss, WarMarch, WarState } from '../../net/records/war';
import { changeNote, fmtDecimal } from '../../windows/kit/kit';
import { cityMark, raidPartLabel } from '../../windows/kit/labels';
import {
  alliesText,
  attackersOf,
  bossesOn,
  helpersOf,
  type Incoming,
  incomingMarches,
  partyName,
} from '../../windows/selection/siegecard';
import { musterButton } from '../../windows/war/banners';
import { tacticPicker } from '../../windows/war/plan';
import type { GameUi } from '../gameui';
import { type Danger, joined } from './dangerline';
import { callEnds, type KnownOdds, plunders, raidOdds, raidWord } from './raidodds';
import { asks, longerButton, shieldButton } from './shield';

/** Lords and bosses on their way to his city: who will meet whom, what a call to the wall changes, and what they may take. */

/** What he has read of a raid's loot holds until he has spent more than this part of his treasury. */
const SAME_WEALTH = 0.1;

/** How many of his heroes meet them. */
function meetText({ home }: GameUi, [few, many]: KnownOdds['meet']): string {
  const n = few < many ? `${few}–${many}` : `${many}`;
  // Those of his other city are no less his: he would wonder where they stay.
  const ours = home.realm ? 'war.danger.oursOld' : 'war.danger.ours';
  return t(many < 1 ? 'war.danger.guards' : ours, { n, all: home.heroes.length });
}

/** Who comes at a call to the wall, and before it how it will end then: later the raid's own line says how many, and that. */
function callChange(known: KnownOdds | undefined): string {
  if (!known) return '';
  const { mustered, call } = known;
  const { meet, first } = call;
  const [without, called] = call.odds;
  const [, n] = meet;
  const still = called === 2 && without === 2;
  // Those who have fallen may be up again by then: they can't be named yet.
  const up = first.filter(({ state }) => state !== 'dead');
  const named = n < 1 || up.length > 0;
  const how = n < 1 ? 'guards' : mustered ? 'first' : 'yours';
  const who = named && t(`war.danger.${how}`, { n, names: esc(up.map(({ name }) => firstName(name)).join(', ')) });
  // Where it stays open, the number says what the call is worth.
  const [was, then] = [raidWord(call.without, without), raidWord(call.called, called)];
  const more = called === 1 && was === then && call.called < call.without;
  const worth = more && t('war.danger.then', { times: fmtDecimal(call.called) });
  const end = !mustered && (worth || (still ? t('war.danger.still') : then));
  return changeNote(joined([who, end, t('war.danger.idle')]));
}

/** Calls them for what strikes then, or sends them home. A call ends with the first strike, whoever's it is. */
function callButton(ui: GameUi, war: WarState, at: number, change = '', called = ''): string {
  const now = ui.serverNow();
  const ends = callEnds(war, at, now);
  const first = ends < at && attackersOf(war).find((one) => one.at === ends);
  const note = first ? changeNote(t('war.muster.first', { foe: esc(first.who) })) : change;
  return musterButton(ui.home, ends, now, note, called);
}

/** The call to the wall for a raid; while the shield's button asks, what else he can buy stands in its place. */
export const raidCall = (ui: GameUi, war: WarState, at: number, known: KnownOdds | undefined, called = ''): string =>
  asks(ui.dangers) ? longerButton() : callButton(ui, war, at, callChange(known), called);

/** Who meets whom, and how much stronger raiders are: what decides that isn't the power that stands beside each hero. */
function sidesHtml(ui: GameUi, known: KnownOdds, { n, march }: Incoming, allies: string): string {
  const { part = 'treasury', boss } = march;
  const row = (icon: string, who: string): string => `<b>${icon}</b><span>${who}</span>`;
  const [, many] = known.meet;
  // Whoever is out on his orders holds no gate. A call brings no more of them here, only the strongest first.
  const rest = many > 0 && many < leftBehind(ui.home, new Set());
  const why = rest ? `: ${t(known.mustered ? 'war.danger.gates' : 'war.danger.never')}` : '';
  const wall = wallLevel(ui.home) > 0 && wallRaidDefense(ui.home) === 0 && t('war.danger.wall');
  const home = joined([meetText(ui, known.meet) + why, boss !== undefined && t('war.danger.all'), wall]);
  const times = fmtDecimal(known.times);
  const theirs = t(boss === undefined ? 'war.danger.theirs' : 'war.danger.alone', {
    n,
    times,
    part: esc(raidPartLabel(part)),
  });
  return `<span class="sides">${row('⚔️', theirs)}${row('🛡️', home)}${allies && row('🤝', allies)}</span>`;
}

/** The next sum of two figures above it. */
function roundUp(gold: number): number {
  const step = twoDigitStep(gold);
  return step * Math.ceil(gold / step);
}

/**
 * The moves that will play against that raid, and what they cost at most: the report mustn't be the first to name them. They stand
 * below the tactics, which a phone has no room for otherwise.
 */
function movesHtml({ home, dangers }: GameUi, { mv }: WarState, raid: string): string {
  if (!mv) return '';
  const chosen = movesAgainst(raid, mv.def ?? null, mv.once);
  const moves: readonly string[] = chosen ?? DEFAULT_MOVES.slice(0, mv.slots);
  if (moves.length === 0) return '';
  const list = moves.map((id) => t(`war.mv.${id}`)).join(', ');
  const gold = fmtNum(roundUp(mostFee(home, moves.length)));
  // Where he reads how it will end, they are part of that.
  const how = chosen ? 'moves' : dangers.odds.has(raid) ? 'counted' : 'auto';
  return `<span class="wtac"><small>${t(`war.danger.${how}`, { list, gold })}</small></span>`;
}

/**
 * The most that danger `k` may take, which strikes at `at`. What he has read holds, unless he has spent much since, or has got more
 * than he usually earns. `cap`: minutes of income, the most that may be taken; 0 for no limit. `mul`: the factor of the usual loot, or
 * of a boss's.
 */
function stakeOf(
  ui: GameUi,
  { k, part, at, cap = 0 }: { readonly k: string; readonly part: string; readonly at: number; readonly cap?: number },
  mul = 1,
  boss = false,
): number {
  if (!isRaidTarget(part)) return 0;
  const { home, dangers } = ui;
  const { treasury } = home;
  const gold = mul * mostLoot(home, part, Math.max(0, at - ui.serverNow()) / MINUTE_MS, { cap, greedy: !boss });
  const read = dangers.stakes.get(k);
  if (read && gold <= read.gold && treasury > (1 - SAME_WEALTH) * read.treasury) return read.gold;
  const most = roundUp(gold);
  dangers.stakes.set(k, { gold: most, treasury });
  return most;
}

/** Of the old city, above whose treasury he may not stand just now. */
const atHome = ({ s }: GameUi): Pick<Danger, 'place'> => ({ place: cityMark(s, 0) });

/** A boss of the map comes as raiders do, and everybody who is at home meets it. */
function bossRaid(home: City, to: number, { tier, arrive, hp = 0, atk = 0 }: MarchingBoss): Incoming[] {
  const boss = MAP_BOSSES.find((one) => one.tier === tier);
  if (!boss) return [];
  const pw = bossPower(asFoe(hp, atk, boss), home);
  const n = Number.POSITIVE_INFINITY;
  const march: WarMarch = {
    id: 0,
    kind: 'boss',
    state: 'out',
    from: 0,
    fromName: boss.name,
    to,
    toName: '',
    boss: tier,
    n,
    depart: arrive,
    arrive,
  };
  return [{ march, id: bossKey(tier), foe: boss.name, n, lords: 1, pw }];
}

const bossOf = ({ march }: Incoming): MapBoss | undefined => MAP_BOSSES.find(({ tier }) => tier === march.boss);

/** A raid, and what can be known of its end. */
interface Foreseen {
  readonly k: string;
  readonly raid: Incoming;
  readonly part: string;
  readonly known: KnownOdds | undefined;
  /** The most that it may take. */
  readonly gold: number;
}

function foresee(ui: GameUi, war: WarState, raid: Incoming): Foreseen {
  const { part = 'treasury', arrive: at } = raid.march;
  const boss = bossOf(raid);
  const odds = isRaidTarget(part) ? raidOdds(ui, war, raid, part) : undefined;
  // A boss takes the same of whoever meets it, and brings him nothing.
  const known = odds && boss ? { ...odds, mul: boss.loot, prize: 0 } : odds;
  const k = `in${raid.id}`;
  const held = known?.odds === 0;
  // Only of Realm Lords nobody knows how strong they are.
  const cap = raid.pw || boss ? 0 : THREAT_LOOT_MINUTES;
  const gold = held ? 0 : stakeOf(ui, { k, part, at, cap }, boss?.loot ?? known?.mul, boss !== undefined);
  return { k, raid, part, known, gold };
}

/**
 * Of two raids on one treasury the lesser one may take more, and the greater one says why; in Raid Hour it may be the other way
 * round.
 */
const takesLess = ({ raid, part, known }: Foreseen, all: readonly Foreseen[]): boolean =>
  known !== undefined &&
  !bossOf(raid) &&
  all.some((one) => one.part === part && one.gold && one.known && one.raid.pw < raid.pw && one.known.mul > known.mul);

/** Who meets whom, and what follows if the city falls; `before`: who has probably plundered it by then. */
function endOf(
  ui: GameUi,
  { war, all, now }: { readonly war: WarState; readonly all: readonly Foreseen[]; readonly now: number },
  one: Foreseen,
  before: Foreseen | undefined,
) {
  const { raid, known } = one;
  if (!known) return;
  const { arrive: at, peace, land } = raid.march;
  const h = (before?.raid.march.peace ?? peace ?? LOOTED_MS) / HOUR_MS;
  // Whom that shield turns away may be worth more than what this one takes.
  const later = attackersOf(war).some((other) => other.at > at);
  const turns = before
    ? t('war.danger.before', { foe: esc(partyName(before.raid.foe, before.raid.lords)), h })
    : later && t('war.danger.after', { h });
  const falls = known.odds > 0;
  const fall = [
    turns && `<b>${turns}</b>`,
    t(land ? 'war.danger.fall' : 'war.danger.unhurt'),
    takesLess(one, all) && t('war.danger.unlike'),
  ];
  // Who holds by himself needn't read that nobody comes.
  const asked = (falls && ui.windows.social?.hasAllies()) || helpersOf(war, at).length > 0;
  return {
    word: raidWord(known.times, known.odds),
    sides: sidesHtml(ui, known, raid, asked ? alliesText(war, at, now) : ''),
    fall: falls ? joined(fall) : '',
    ...(!falls && { prize: known.prize }),
    ...(before && turns && falls && { late: turns }),
  };
}

export function raids(ui: GameUi, war: WarState, now: number): Danger[] {
  const bosses = bossesOn(war).flatMap((boss) => bossRaid(ui.home, war.me, boss));
  const coming = [...incomingMarches(war), ...bosses].sort((a, b) => a.march.arrive - b.march.arrive);
  const all = coming.map((raid) => foresee(ui, war, raid));
  // What a shield saves: the first who wins plunders, and the shield after that turns the others away.
  const first = all.find(({ known }) => plunders(known));
  const isLate = ({ raid }: Foreseen): boolean => first !== undefined && raid.march.arrive > first.raid.march.arrive;
  const saves = Math.max(0, ...all.map((one) => (isLate(one) ? 0 : one.gold)));
  return all.map((one) => {
    const { raid, part, known, k, gold: stake } = one;
    const { march, id, foe, n, lords } = raid;
    const { arrive: at, depart: since, dtac } = march;
    const who = partyName(foe, lords);
    const boss = bossOf(raid);
    const time = strikeText(at - now);
    const text = boss
      ? t('wb.banner.in', { boss: who, time })
      : t('war.banner.in', { foe: who, part: raidPartLabel(part), n, time });
    // No tactic impresses a boss.
    const tactic = boss ? '' : tacticPicker('def', dtac, id, war.tac);
    const deeds = raidCall(ui, war, at, known) + shieldButton(ui, now, saves, k) + tactic + movesHtml(ui, war, id);
    const end = endOf(ui, { war, all, now }, one, isLate(one) ? first : undefined);
    const danger = { k, ...atHome(ui), who, at, odds: known?.odds, stake, saves, text, deeds, ...end };
    return boss ? { ...danger, icon: boss.icon } : { ...danger, icon: '⚔️', as: 'war.danger.raid', n, since };
  });
}

export function announced(ui: GameUi, war: WarState, now: number): Danger[] {
  const { threats = [] } = war;
  return threats.map(({ id, at: leaves, byName: who, part }): Danger => {
    const at = leaves + THREAT_ROAD_MS;
    const text = t('war.banner.threat', { foe: who, part: raidPartLabel(part), time: strikeText(at - now) });
    const k = `th${id}`;
    const stake = stakeOf(ui, { k, part, at, cap: THREAT_LOOT_MINUTES });
    const deeds = callButton(ui, war, at) + shieldButton(ui, now, stake, k);
    return { k, ...atHome(ui), icon: '📜', who, as: 'war.danger.raid', at, stake, text, deeds };
  });
}
