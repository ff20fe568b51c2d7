import { esc } from '../../core/esc';
import { capital, fmtNum, t } from '../../core/i18n';
import { listed, spoken } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { clockText, durationText } from '../../core/timefmt';
import { WAR_MOVES } from '../../game/battles/moves';
import { SCOUT_VIEW_LEVEL, scoutSlots } from '../../game/online/assist';
import { HOSTILE_HURRY_FLOOR_MS } from '../../game/online/gems';
import { lordsLoot, raidKey } from '../../game/online/war';
import { sentItems } from '../../game/town/newage';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import type { RaidEstimate } from '../../net/records/world';
import { cityMark, warErrText } from '../../windows/kit/labels';
import { ODDS_TONES } from '../../windows/kit/plancard';
import { incomingMarches, partyName } from '../../windows/selection/siegecard';
import { tacticPicker } from '../../windows/war/plan';
import {
  alliesLeft,
  caravanWords,
  hurryButton,
  isDear,
  joinFault,
  joinLeft,
  movesPrice,
  openRallies,
  outlookWords,
  ownMarch,
  squadsText,
} from '../../windows/war/war';
import type { MarchTarget } from './compose';
import { scoutRoad } from './plan';
import type { WorldMapWindow } from './window';

/** The player's parties as rows of a card: where they go, and when they are there. Beside them the rally that he could join. */

interface ArmyRow {
  readonly icon: string;
  readonly status: string;
  readonly buttons?: string;
  /** The status is long: its buttons stand below it. */
  readonly below?: true;
}

/** How many heroes, and when they are there; of a rally of `all`, how many of them are his own. */
const onTheWay = ({ n, arrive }: WarMarch, now: number, all = n): string =>
  `${t(all > n ? 'world.army.together' : 'world.army.out', { n, all, at: clockText(arrive) })} · ${durationText(arrive - now)}`;

const recallButton = (id: number, text: string, title = '', act = 'recall'): string =>
  `<button class="btn sm" data-w="${act}" data-v="${id}"${title && ` title="${title}"`}>↩️${text && ` ${text}`}</button>`;

/** Their goal is shielded by now: they march for nothing, and can be called back. */
const inVain = ({ icon, status }: ArmyRow, id: number): ArmyRow => ({
  icon,
  status: `${status} · <span class="bad">${t('war.req.shield')}</span>`,
  buttons: recallButton(id, t('ally.recall'), t('world.army.recallT')),
});

/** Parties of allies that stand in the player's city or come to it. */
function guestRow({ id, state, arrive, n }: WarMarch, now: number): ArmyRow {
  const status = state === 'station' ? t('world.army.guest') : `🐎 ${durationText(arrive - now)}`;
  return { icon: '🛡️', status: `${status} · ${n}\u00a0⚔`, buttons: recallButton(id, t('ally.sendBack')) };
}

function ownRow(map: WorldMapWindow, march: WarMarch, me: number, now: number): ArmyRow | null {
  const { id, kind, state, n, arrive, back = 0, gold = 0, rally, boss, nest, shield } = march;
  const help = kind === 'help';
  const hurry = hurryButton(march, me, now, 'w');
  const heroes = ` · ${n}\u00a0⚔`;
  if (state === 'back') {
    if (back <= now || n <= 0) return null;
    const home = `${t('world.army.back', { n, at: clockText(back) })} · ${durationText(back - now)}`;
    const loot = gold > 0 ? ` · 💰\u00a0+${fmtNum(lordsLoot(gold))}` : '';
    return { icon: '↩️', status: home + loot, buttons: hurry };
  }
  if (kind === 'car' || kind === 'esc') {
    if (state === 'station') return { icon: '🐫', status: t('world.army.escort') + heroes };
    return arrive > now ? { icon: '🐫', status: onTheWay(march, now) } : null;
  }
  if (state === 'station') {
    const recall = recallButton(id, t('ally.recall'), t('world.army.recallT'));
    return { icon: '🤝', status: t('world.army.station') + heroes, buttons: recall };
  }
  if (state === 'gather') {
    const common = map.info()?.rallies?.find((one) => one.id === rally);
    const { end = 0, by, shield: closed, heroes: all = n } = common ?? {};
    const gathers = t('world.army.gather', { time: durationText(Math.max(arrive, end) - now) });
    // Before a shield they can be called back from the road, too.
    const last = closed ? '' : `, ${t('ally.rally.then')}`;
    const allies = common?.joins ? alliesLeft(common, now) || ` · ${t('ally.rally.closed')}` : '';
    const status = `${gathers}${last} · ${all}\u00a0⚔${allies}`;
    const row: ArmyRow = { icon: '📯', status };
    const buttons =
      by === me ? recallButton(id, t('ally.rally.off'), '', 'callOff') : recallButton(id, t('ally.rally.recall'));
    return { ...(closed ? inVain(row, id) : row), buttons, below: true };
  }
  if (arrive <= now) return null;
  const way = onTheWay(march, now, map.info()?.rallies?.find((one) => one.id === rally)?.heroes);
  if (shield) return inVain({ icon: '⚔️', status: way }, id);
  const own = ownMarch(march, me);
  let why = rally === undefined ? '' : ` · ${t('ally.rally.gone')}`;
  if (!hurry && rally && !own) why += ` · <span title="${t('world.army.rallyT')}">${t('world.army.rally')}</span>`;
  else if (!hurry && own?.hostile) {
    const tip = t('world.army.lateT', { n: HOSTILE_HURRY_FLOOR_MS / MINUTE_MS });
    why += ` · <span title="${esc(tip)}">${t('world.army.late')}</span>`;
  }
  return {
    icon: help ? '🤝' : boss !== undefined || nest !== undefined ? '🐉' : '⚔️',
    status: way + why,
    buttons: hurry + (help ? recallButton(id, '', t('world.army.recallT')) : ''),
  };
}

/** Whoever marches on the player's city, also if he will turn round before its shield; the squads of a rally come as one. */
function attackRows(info: WarState, now: number, wanted: (march: WarMarch) => boolean): string[] {
  return incomingMarches(info).flatMap(({ march, foe, n, lords }) => {
    if (march.arrive <= now || !wanted(march)) return [];
    const name = `${esc(partyName(foe, lords))} → ${t('world.card.you')}`;
    const shut = march.arrive <= (info.shield ?? 0);
    const status = onTheWay({ ...march, n }, now) + (shut ? ` · ${t('world.army.shut')}` : '');
    const tone = shut ? 'muted' : 'bad';
    return `<div class="wrep" role="button" tabindex="0" data-w="armyGo" data-v="${march.id}"><span class="wico">${shut ? '🛡️' : '⚔️'}</span><div><b class="${tone}">${name}</b><small class="${tone}">${status}</small></div></div>`;
  });
}

export function armyRows(map: WorldMapWindow, wanted: (march: WarMarch) => boolean = () => true): string[] {
  const info = map.info();
  if (!info || map.opts.place) return [];
  const now = map.now();
  const own = info.marches.flatMap((march) => {
    const { id, kind, state, from, fromName, to, toName, rally } = march;
    if (!wanted(march)) return [];
    const own = from === info.me;
    const guest = !own && kind === 'help' && to === info.me && state !== 'back';
    if (!own && !guest) return [];
    const row = guest ? guestRow(march, now) : ownRow(map, march, info.me, now);
    if (!row) return [];
    const { players = '', byName = '' } = info.rallies?.find((one) => one.id === rally) ?? {};
    const goal = byName ? `${esc(byName)} → ${esc(toName)}` : esc(toName);
    const escort = kind === 'esc' ? t('world.army.yourEscort', { foe: esc(toName) }) : goal;
    const name = guest ? `${esc(fromName)} → ${t('world.card.you')}` : escort;
    const together = rally ? ` <span class="muted">👥\u00a0${players}</span>` : '';
    return `<div class="wrep${row.below ? ' below' : ''}" role="button" tabindex="0" data-w="armyGo" data-v="${id}"><span class="wico">${row.icon}</span><div><b>${name}</b>${together}<small class="muted">${row.status}</small></div>${row.buttons ?? ''}</div>`;
  });
  return [...attackRows(info, now, wanted), ...own];
}

/** Rallies of allies that gather, and that he can still join. */
function rallyRows(map: WorldMapWindow, wanted: (rally: WarRally) => boolean = () => true): string[] {
  const info = map.info();
  const now = map.now();
  if (!info || map.opts.place || map.compose) return [];
  return openRallies(info, now).flatMap((rally) => {
    if (!wanted(rally)) return [];
    const { id, byName, toName, players, end } = rally;
    const time = durationText(end - now);
    const join = `<button class="btn sm gold" data-w="join" data-v="${id}">${t('ally.rally.join')}</button>`;
    return `<div class="wrep"><span class="wico">📯</span><div><b>${esc(byName)} → ${esc(toName)}</b> <span class="muted">👥\u00a0${players}</span><small class="muted">${t('world.army.gather', { time })} · ${joinLeft(rally, now)}</small></div>${join}</div>`;
  });
}

/** Caravans that he has sent, and those that come to him. */
function caravanRows(map: WorldMapWindow): string[] {
  const info = map.info();
  const now = map.now();
  if (!info || map.opts.place) return [];
  return (info.caravans ?? []).flatMap(({ id, load, arrive }) => {
    if (arrive <= now) return [];
    const name = esc(capital(spoken(caravanWords(info, id))));
    const there = t('car.toast.road', { at: clockText(arrive) });
    const status = [esc(spoken(listed(sentItems(load)))), there, durationText(arrive - now)].join(' · ');
    return `<div class="wrep" role="button" tabindex="0" data-w="caravanGo" data-v="${id}"><span class="wico">🐫</span><div><b>${name}</b><small class="muted">${status}</small></div></div>`;
  });
}

/** His scouts on their way; `to`: only those who go to that city. */
function scoutRows(map: WorldMapWindow, to?: number): string[] {
  const now = map.now();
  const { scouts = [] } = (!map.opts.place && map.info()) || {};
  return scouts.flatMap((scout) => {
    const { arrive = 0, toName } = scout;
    if (arrive <= now || (to !== undefined && to !== scout.to)) return [];
    const status = `${t('car.toast.road', { at: clockText(arrive) })} · ${durationText(arrive - now)}`;
    return `<div class="wrep" role="button" tabindex="0" data-w="scoutGo" data-v="${scout.to}"><span class="wico">🔭</span><div><b>${esc(toName)}</b><small class="muted">${status}</small></div></div>`;
  });
}

/** Whether a scout can still tell him how they defend: one who is there before his raid strikes, from a tower that is high enough. */
function defenceWords(map: WorldMapWindow, { to, arrive }: WarMarch): string {
  const { home } = map.opts.war ?? {};
  const city = map.cityOf(to);
  if (!home || !city || scoutSlots(home) < SCOUT_VIEW_LEVEL.tac) return t('war.tac.blind');
  const [scout] = map.info()?.scouts ?? [];
  if (scout) return t(scout.to === to && (scout.arrive ?? 0) < arrive ? 'war.tac.scouted' : 'war.tac.blind');
  return t(map.now() + scoutRoad(map, city) < arrive ? 'war.tac.scout' : 'war.tac.blind');
}

/** How his own raid shall attack, on the card of its goal. */
function tacticRows(map: WorldMapWindow, wanted: (march: WarMarch) => boolean): string[] {
  const info = map.info();
  const now = map.now();
  const led = (info?.marches ?? []).filter((march) => {
    const { state, from, to, arrive, rally, via, kind, shield } = march;
    const leads = from === info?.me && (!rally || via === from);
    return leads && wanted(march) && state === 'out' && to > 0 && arrive > now && kind !== 'help' && !shield;
  });
  return led.map((march) => {
    const words = march.sc ? t('war.tac.choose') : defenceWords(map, march);
    return tacticPicker('att', march.atac, raidKey(march), info?.tac, march.sc, now, 'w', words);
  });
}

const section = (head: string, rows: readonly string[]): string =>
  rows.length ? `<div class="wsec">${head}<div class="wreps">${rows.join('')}</div></div>` : '';

/** All of them under a title and what he can join, or only those that are wanted. */
export const armySection = (map: WorldMapWindow, wanted?: (march: WarMarch) => boolean): string =>
  wanted
    ? section('', [...armyRows(map, wanted), ...tacticRows(map, wanted)])
    : section(`<b>${t('world.card.marches')}</b>`, [
        ...armyRows(map),
        ...scoutRows(map),
        ...caravanRows(map),
        ...rallyRows(map),
      ]);

/** On the card of the city that they go to. */
export const scoutsTo = (map: WorldMapWindow, city: number): string => section('', scoutRows(map, city));

/** On the card of the lord who has called it. */
export const calledBy = (map: WorldMapWindow, lord: number): string =>
  section(
    '',
    rallyRows(map, ({ by }) => by === lord),
  );

// The alliance's rally

type Goal = Pick<MarchTarget, 'to' | 'boss' | 'nest'>;

/** The rally that his alliance has on a goal: there can't be another. */
export const rallyOn = (map: WorldMapWindow, { to, boss, nest }: Goal): WarRally | undefined =>
  map.info()?.rallies?.find((one) => one.to === to && one.boss === boss && one.nest === nest);

/** Leads to the form with which he goes along, or says why he can't. */
export function joinButton(map: WorldMapWindow, rally: WarRally): string {
  const info = map.info();
  const fault = info ? joinFault(rally, info, map.now()) : 'net';
  if (fault) return `<span class="muted">${fault === 'joined' ? t('nest.card.joined') : warErrText(fault)}</span>`;
  const until = `<small class="muted">${joinLeft(rally, map.now())}</small>`;
  return `<button class="btn gold" data-w="join" data-v="${rally.id}">${t('ally.rally.join')}</button>${until}`;
}

/** His raid on a city, or the rally that he is in, has a chance of its own: that of those who are left at home means another one. */
export const strikes = (map: WorldMapWindow, city: number): boolean => {
  const { me, marches = [] } = map.info() ?? {};
  return marches.some(
    ({ from, to, kind, state }) =>
      from === me && to === city && kind !== 'help' && (state === 'out' || state === 'gather'),
  );
};

/** Why a scout who sets out now to a city would be too late for his lord's raid or rally on it; empty when he isn't. */
export function scoutLate(map: WorldMapWindow, city: number, there: number): string {
  const { me, marches = [], rallies = [] } = map.info() ?? {};
  // Whoever turns back before a shield strikes nobody.
  const own = marches.filter(({ from, to, kind, shield }) => from === me && to === city && kind !== 'help' && !shield);
  const startOf = ({ rally }: WarMarch): number => rallies.find(({ id }) => id === rally)?.end ?? there;
  if (own.some((march) => march.state === 'gather' && startOf(march) < there)) return t('scout.lateRally');
  return own.some(({ state, arrive }) => state === 'out' && arrive <= there) ? t('scout.lateRaid') : '';
}

/** His squad in a rally on a city. Before a shield there is nothing to win: its row says so. */
function squadIn(map: WorldMapWindow, { id, part, mine, shield }: WarRally): WarMarch | undefined {
  const { me, marches = [] } = map.info() ?? {};
  if (!mine || !part || shield) return undefined;
  return marches.find((march) => march.rally === id && march.from === me && march.state !== 'back');
}

/** A scout costs more gold than the rally that he is in can bring him. */
export function scoutDear(map: WorldMapWindow, city: number, price: number): boolean {
  const rally = rallyOn(map, { to: city });
  const squad = rally && squadIn(map, rally);
  const est = squad && map.opts.war?.outlook(squad, rally);
  return est ? isDear(price, rally.part, est.span?.[1] ?? est.gold) : false;
}

/** The rally on a goal: who has joined it, and whether he could; his own squad on the road has a row above that. */
export function rallyLine(map: WorldMapWindow, goal: Goal): string {
  const rally = map.compose ? undefined : rallyOn(map, goal);
  if (!rally) return '';
  const { state, players: p, end, arrive = 0, mine } = rally;
  if (state !== 'gather') {
    if (mine) return comradesHtml(map, rally);
    return `<div class="wnote goldc">${t('world.army.rallyOut', { at: clockText(arrive) })}</div>`;
  }
  const gathers = t('nest.card.gather', { p, time: durationText(end - map.now()) });
  return `<div class="acts"><b class="goldc">${gathers}</b>${joinButton(map, rally)}</div>${comradesHtml(map, rally)}`;
}

/** What its leader has prepared for the battle, and what the city that his heroes come from pays if it plays. */
function movesLine({ opts }: WorldMapWindow, rally: WarRally, est: RaidEstimate | null): string {
  const { home, info } = opts.war ?? {};
  const war = info?.();
  const terms = home && war && movesPrice(home, war, rally, est);
  if (!terms) return '';
  const names = rally.moves?.map((move) => `${WAR_MOVES[move]?.icon ?? ''} ${t(`war.mv.${move}`)}`).join(', ');
  const price = t('plan.played', { n: fmtNum(terms.price) });
  const cost = cityMark({ world: home.active ?? 0 }, terms.w) + t('plan.cost', { what: `💰\u00a0${price}` });
  const dear = terms.dear ? ` · <span class="bad">⚠️ ${t('plan.dearPart')}</span>` : '';
  return `<div class="wnote"><b>${t('war.mv.title')}</b> ${names} · ${cost}${dear}</div>`;
}

/** Whoever leads a rally looks for its tactic while it still gathers. */
const tacticLine = ({ state }: WarRally): string =>
  state === 'gather' ? `<div class="wnote muted">${t('ally.rally.tactic')}</div>` : '';

/** Who has joined, and for those who are in it how it will probably end for them all together. */
function comradesHtml(map: WorldMapWindow, rally: WarRally): string {
  const names = squadsText(rally);
  const { by, toName } = rally;
  const squad = squadIn(map, rally);
  const est = squad && map.opts.war?.outlook(squad, rally);
  const odds = est ? esc(spoken(outlookWords(est, toName))) : t(est === null ? 'war.est.err' : 'war.est.loading');
  const chance = squad ? `<div class="wnote ${est ? ODDS_TONES[est.win] : 'muted'}">${odds}</div>` : '';
  const tactic = squad?.from === by ? tacticLine(rally) : '';
  return (names && `<div class="wnote">👥 ${names}</div>`) + chance + movesLine(map, rally, est || null) + tactic;
}
