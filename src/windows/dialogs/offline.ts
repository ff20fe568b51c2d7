import { playCue } from '../../art/sound/mixer';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { said, spoken, words } from '../../core/said';
import { buildingLevel, hallLevel } from '../../core/state/city';
import { TOP_INN } from '../../core/tables/buildings';
import { INN_FAST, innAwayCap, innAwayRate } from '../../core/tables/tuning';
import { durationText } from '../../core/timefmt';
import type { News } from '../../core/types/news';
import type { CityReport, OfflineReport } from '../../core/types/report';
import { dailyBadgeCount } from '../../game/goals/claims';
import { DAILY_FLAGS, dailyDone, openGains, reportGains } from '../../game/goals/daily';
import { claimableQuests } from '../../game/goals/quests';
import { forgetPassing, slipText, withUnread } from '../../game/news/desk';
import { calledUntil, signUpOpen } from '../../game/online/entry';
import { awayCap, innLevel, intoStone } from '../../game/step/away';
import { redoEarned, redoGold, redoOffer } from '../../game/step/awaygold';
import { besidesEarned } from '../../game/step/awayparts';
import { buildTimeWords, upgradeBlock } from '../../game/town/build';
import { realmFoundBlock } from '../../game/town/lord';
import { newAgeError } from '../../game/town/newage';
import { missionsOpen } from '../../game/town/opened';
import { ageFlag } from '../../net/flags';
import type { Actions } from '../action';
import { quickAction } from '../advice/agenda';
import { unfit } from '../advice/goalplan';
import { nextHallText } from '../advice/horizon';
import { enter } from '../doors';
import { cxChip, cxDesc, cxInfoButton, cxStat, type Tone, textButton } from '../kit/kit';
import { cityMark } from '../kit/labels';
import { protoOn } from '../proto';
import { declaredText } from '../pvp/odds';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { closeModal, openModal } from './frame';
import { homeNews } from './homenews';
import { keepPromise, tickPromise } from './promise';
import { giftLines } from './reward';

/** What the city did while its lord was away. */

const NAMED_UPS = 3;

type Sum = (field: keyof CityReport) => number;

/** Adds a number up over both cities; what a report lacks counts as nothing. */
const summing =
  ({ cities }: OfflineReport): Sum =>
  (field) =>
    cities.reduce((sum, city) => sum + (Number(city[field]) || 0), 0);

/** What the cities have earned by themselves. */
const gained = (report: OfflineReport): number => Math.round(reportGains(report).reduce((sum, gold) => sum + gold));

interface Account {
  readonly all: number;
  readonly tax: number;
  readonly sales: number;
  readonly upkeep: number;
  readonly missions: number;
  /** For heroes who crossed to the New Realm. */
  readonly fares: number;
  /** Into the City Stone. */
  readonly stone: number;
  /** What raids, their defence and prizes have taken from a treasury, or brought to it. */
  readonly besides: number;
}

/** Whole coins that add up to what the treasury has more or less. */
export function accountOf(cities: readonly CityReport[]): Account {
  const sum = (of: (city: CityReport) => number): number =>
    cities.reduce((gold, city) => gold + Math.round(of(city)), 0);
  const all = sum(({ treasury }) => treasury);
  const tax = sum((city) => city.tax);
  const upkeep = sum((city) => city.upkeep ?? 0);
  const missions = sum(({ pay = 0 }) => pay);
  const stone = sum(intoStone);
  const fares = sum((city) => city.fares ?? 0);
  const besides = sum(besidesEarned);
  // The rest is sales, rounding included.
  const sales = all - tax + upkeep - missions + fares + stone - besides;
  return { all, tax, sales, upkeep, missions, fares, stone, besides };
}

/** Each part that has brought or cost something: its icon, the key of its name, and the gold. */
function partsOfAccount({ upkeep, missions, fares, stone, besides }: Account) {
  const parts: readonly (readonly [icon: string, key: string, gold: number])[] = [
    ['🔧', 'proto.m.upkeep', -upkeep],
    ['📜', 'proto.of.missions', missions],
    ['🌀', 'ui.bx.warped', -fares],
    ['🪨', 'kk.of.stoneK', -stone],
    ['⚔️', 'ui.offline.besides', besides],
  ];
  return parts.filter(([, , gold]) => gold !== 0);
}

const seconds = (s: number) => durationText(s * 1000);
const signed = (gold: number): string => (gold < 0 ? '−' : '+') + fmtNum(Math.abs(gold));
const goldTone = (gold: number): Tone => (gold >= 0 ? 'goldc' : 'bad');

/** Leads to another page; what the report offers is still there afterwards. */
const wayOut = (act: string, label: string): string => textButton('act', 'onward', act, label, { cls: 'sm' });

// The story

interface Tale {
  icon?: string;
  text: string;
  button?: string;
}

/** The three heroes who rose most, and how many more there were. */
function levelUps(report: OfflineReport): string {
  const ups = report.cities.flatMap((city) => city.ups);
  ups.sort((a, b) => b.to - b.from - (a.to - a.from) || b.to - a.to);
  const rows = ups.slice(0, NAMED_UPS).map(({ name, from, to }) => `<b>${esc(name)}</b> ${from}→${to}`);
  const more = summing(report)('upN') - NAMED_UPS;
  if (rows.length > 0 && more > 0) rows.push(t('ui.offline.taleMore', { n: more }));
  return rows.join(' · ');
}

/** Heroes who wait at the inn, and those who retired into legend. */
function innTale(ui: Ui, report: OfflineReport): Tale[] {
  const sum = summing(report);
  const tales: Tale[] = [];
  const inn = sum('inn');
  const there = cityMark(ui.s, 0);
  if (inn > 0 && (ui.home.innQ?.length ?? 0) > 0) {
    const text = there + t('ui.offline.taleInn', { n: inn });
    tales.push({ icon: '🍺', text, button: wayOut('innOpen', t('inn.see')) });
  }
  const { home } = ui;
  // Who is away can't open them: so they were all the time.
  if (home.wall?.shut && buildingLevel(home, 'inn') > 0)
    tales.push({ icon: '🚪', text: there + t('ui.offline.taleShut') });
  if (home.realm?.wall?.shut && buildingLevel(home.realm, 'motel') > 0)
    tales.push({ icon: '🚪', text: t('ui.offline.taleShutRealm') });
  const n = sum('legendN');
  if (n > 0) {
    const names = report.cities.flatMap((city) => city.legends ?? []);
    const more = n - names.length;
    const list = names.map((name) => `<b>${esc(name)}</b>`).join(', ');
    const rest = more > 0 ? ` · ${t('ui.offline.taleMore', { n: more })}` : '';
    tales.push({ icon: '🏛️', text: t('ui.offline.taleLegend', { n, names: list + rest }) });
  }
  return tales;
}

/** What raids have cost in all, and who waits at the gates and on the board. */
function callingTales({ s }: Ui, { cities }: OfflineReport, sum: Sum): Tale[] {
  const tales: Tale[] = [];
  const raids = sum('raids');
  // Only the dearest of them are told one by one.
  if (raids > 1) {
    const text = cityMark(s, 0) + t('ui.offline.taleRaids', { n: raids, gold: fmtNum(sum('lost')) });
    tales.push({ icon: '🔥', text });
  }
  if (cities.some(({ turtle }) => turtle))
    tales.push({ icon: '🐢', text: cityMark(s, 0) + t('ui.offline.taleTurtle') });
  for (const city of cities)
    if (city.wb) tales.push({ icon: '🐉', text: cityMark(s, city.world) + t('ui.offline.taleWb') });
  for (const { world, board } of cities)
    if (board) tales.push({ icon: '📌', text: cityMark(s, world) + t('ui.offline.taleBoard', { n: board }) });
  for (const city of cities)
    if (city.card) tales.push({ icon: '🃏', text: cityMark(s, city.world) + t('ui.offline.taleCard') });
  return tales;
}

function storyHtml(tales: readonly Tale[]): string {
  const lines = tales.map(
    ({ icon, text, button = '' }) => `<p><span>${icon ? `${icon} ` : ''}${text}</span>${button}</p>`,
  );
  return lines.length > 0 ? `<div class="story">${lines.join('')}</div>` : '';
}

/** What else has gathered by the time that he reads the report. */
function gatheredTale(news: News): Tale {
  const { gains = [], watch, go } = news;
  const way = go ?? watch;
  return {
    text: esc([slipText(news), ...gains.map(({ icon, text }) => `${icon} ${text}`)].join(' ')),
    ...(way && { button: wayOut(`${way.act}:${way.v ?? ''}`, esc(way.label)) }),
  };
}

/** Monsters who came to one of his cities again and again, in one line. */
function raidsTale({ s }: Ui, raids: readonly News[]): Tale {
  const gold = raids.reduce((sum, { weight = 0 }) => sum + weight, 0);
  return {
    icon: '🔥',
    text: cityMark(s, raids[0]?.w ?? 0) + t('ui.offline.taleMonsters', { n: raids.length, gold: fmtNum(gold) }),
  };
}

function helpTale(helps: readonly News[]): Tale {
  const time = spoken(buildTimeWords(helps.reduce((sum, { help = 0 }) => sum + help, 0)));
  return { icon: '🤝', text: t('ui.offline.taleHelp', { n: helps.length, time }) };
}

/** What differs only by a number is one line, and so is all that one friend has sent. */
function gatheredTales(ui: Ui, others: readonly News[]): Tale[] {
  const raids = [0, 1].map((city) => others.filter(({ raid, w = 0 }) => raid && w === city));
  const helps = others.filter(({ help }) => help);
  const gifts = others.flatMap(({ gift }) => gift ?? []);
  const joined = (news: News): boolean =>
    news.gift !== undefined || [...raids, helps].some((kin) => kin.length > 1 && kin.includes(news));
  return [
    ...others.filter((news) => !joined(news)).map(gatheredTale),
    ...giftLines(ui, gifts).map((text) => ({ text: esc(text) })),
    ...(helps.length > 1 ? [helpTale(helps)] : []),
    ...raids.filter(({ length }) => length > 1).map((kin) => raidsTale(ui, kin)),
  ];
}

/** The gate to the New Realm is open, somebody could settle there, and he has no city there yet. */
const mayFound = ({ ui: { home, watching }, skip }: Scene): boolean =>
  !skip && !watching && !home.realm && !unfit(home) && realmFoundBlock(home) === undefined;

/** He has waited weeks for it. */
const foundingTale = (): Tale => ({
  icon: '🌍',
  text: t('rira.road.found'),
  button: wayOut('realmMap', t('ui.common.go')),
});

interface BattleAhead {
  readonly id: number;
  readonly at: number;
  readonly text: string;
  /** He can still give heroes to it. */
  readonly asks: boolean;
}

/** Declared battles of his alliance that are to come, the next one first, for a lord of the New Realm. */
function battlesAhead(ui: Ui): BattleAhead[] {
  if (!ui.home.realm) return [];
  const now = ui.serverNow();
  const ahead = (ui.windows.pvp?.fields() ?? []).filter(({ kind, state, at }) => {
    return kind !== 'week' && state === 'open' && at > now;
  });
  ahead.sort((one, other) => one.at - other.at);
  return ahead.map((field) => {
    const { id, at, my } = field;
    const text = esc(declaredText(field, now));
    const about = ui.windows.pvp?.about(field);
    return { id, at, text: about ? `${text} · ${about}` : text, asks: !my.length && signUpOpen(at, now) };
  });
}

const battleTale = ({ id, text, asks }: BattleAhead): Tale => ({
  text: `<span data-battle="${id}">${text}</span>`,
  button: asks ? wayOut(`pvp:field:${id}`, t('pvp.f.sign')) : wayOut('pvp:field', t('ui.common.go')),
});

/** What is still to come stands above all that has been. */
const aheadHtml = ({ ui, skip }: Scene): string => (skip ? '' : storyHtml(battlesAhead(ui).map(battleTale)));

/** What matters most of all that happened comes first, each line with what can be done about it. */
const newsHtml = (scene: Scene): string => {
  const { ui, report, skip, others } = scene;
  const own = storyHtml([
    ...(mayFound(scene) ? [foundingTale()] : []),
    ...(skip ? [] : homeNews(ui, report)).map(({ text, lost, go }) => ({
      text: lost ? `<b class="bad">${esc(text)}</b>` : esc(text),
      ...(go && { button: wayOut(go.v ? `${go.act}:${go.v}` : go.act, t(go.label)) }),
    })),
  ]);
  // It may have come after his return, and so isn't in the sums.
  const later = storyHtml(gatheredTales(ui, others));
  return own && later ? `${own}<p class="muted">${t('home.also')}</p>${later}` : own + later;
};

function offlineTale(ui: Ui, report: OfflineReport): string {
  const sum = summing(report);
  const tales: Tale[] = [];
  const tell = (icon: string, key: string, n: number, more: Record<string, unknown> = {}): void => {
    if (n > 0) tales.push({ icon, text: t(key, { n, ...more }) });
  };
  const ups = levelUps(report);
  if (ups) tales.push({ icon: '⭐', text: ups });
  else tell('⭐', 'ui.offline.taleLevels', sum('levels'));
  tell('⚔️', 'ui.offline.taleKills', sum('kills'));
  tell('💀', 'ui.offline.taleBosses', sum('bosses'));
  tell('🔨', 'ui.offline.taleBuilt', sum('built'));
  tell('📜', 'ui.offline.taleMissions', sum('missions'), { ok: sum('missionsOk') });
  tell('🎁', 'ui.offline.taleItems', sum('items'));
  tell('⛏️', 'ui.offline.taleDig', sum('dig'));
  const [gold, g] = [sum('stone'), sum('stoneG')];
  if (gold > 0 || g > 0) tell('🪨', g > 0 ? 'kk.of.stoneG' : 'kk.of.stone', Math.max(gold, g), { gold, g });
  return storyHtml([...tales, ...callingTales(ui, report, sum), ...innTale(ui, report)]);
}

function offlineTaleK(ui: Ui, report: OfflineReport): string {
  const sum = summing(report);
  const tile = (icon: string, key: string, n: number, value = fmtNum(n)): string =>
    n > 0 ? cxStat(icon, t(key), value) : '';
  const tiles = [
    tile('⭐', 'proto.of.levels', sum('levels')),
    tile('⚔️', 'proto.of.kills', sum('kills')),
    tile('💀', 'proto.of.bosses', sum('bosses')),
    tile('🔨', 'proto.of.built', sum('built')),
    tile('📜', 'proto.of.missions', sum('missions'), `${sum('missionsOk')}/${sum('missions')}`),
    tile('🎁', 'proto.of.items', sum('items')),
    tile('⛏️', 'proto.of.dig', sum('dig')),
    tile('🪨', 'kk.of.stoneK', sum('stone')),
  ];
  const ups = levelUps(report);
  const tales = [...(ups ? [{ icon: '⭐', text: ups }] : []), ...callingTales(ui, report, sum), ...innTale(ui, report)];
  return `<div class="cxg">${tiles.join('')}</div>${storyHtml(tales)}`;
}

// The dialog

interface Scene {
  ui: Ui;
  report: OfflineReport;
  skip: boolean;
  /** What he is told with it. */
  others: readonly News[];
  gold: number;
  /** Speed of the city without its lord, in percent. */
  rate: number;
  promised: boolean;
}

function capText({ ui, report, rate }: Scene) {
  const inn = innLevel(ui.home);
  const key = inn >= TOP_INN ? 'cappedMax' : inn + 1 < INN_FAST ? 'cappedTime' : 'capped';
  return t(`ui.offline.${key}`, { cap: capTime(ui, report), rate, lvl: INN_FAST });
}

const capTime = (ui: Ui, { cap }: OfflineReport) => seconds(cap ?? innAwayCap(innLevel(ui.home)));

function promiseLine({ promised, gold }: Scene): string {
  if (!promised) return '';
  const text = gold > 0 ? t('ui.offline.promiseGold', { gold: fmtNum(gold) }) : t('ui.offline.promise');
  return `<p>${text}</p>`;
}

function awayLine({ ui, report, skip, rate }: Scene) {
  const sim = seconds(report.seconds);
  if (skip) return t('daily.ui.skipText', { sim });
  const words = { away: seconds(report.away), sim, rate, cap: capTime(ui, report) };
  return t(report.capped ? 'ui.offline.awayCapped' : 'ui.offline.away', words);
}

/** What a better inn would have done for him. */
function innHtml({ ui, report, skip }: Scene): string {
  const { home } = ui;
  const lv = innLevel(home) + 1;
  if (skip || !report.capped || lv > TOP_INN) return '';
  const text = t('ui.offline.innNext', { lv, cap: seconds(awayCap(home, lv)) });
  const plot = ui.s.plots.findIndex(({ type, level }) => type === 'inn' && level + 1 === lv);
  // It may have to wait for a greater castle.
  const block = plot < 0 || upgradeBlock({ ...ui.s, treasury: Number.MAX_SAFE_INTEGER }, plot);
  return storyHtml([{ icon: '🍺', text, button: block ? '' : wayOut(`focusPlot:${plot}`, t('ui.common.go')) }]);
}

const estimate = ({ skip }: Scene) => t(skip ? 'daily.ui.skipEstimate' : 'ui.offline.estimate');
const cityLabel = ({ world }: CityReport): string =>
  world === 1 ? `🌀 ${t('ui.gate.realm')}` : `🏰 ${t('ui.manage.oldCity')}`;

function classicBody(scene: Scene): string {
  const { ui, report } = scene;
  const cell = (label: string, value: string, tone: Tone = ''): string =>
    `<div><b class="${tone}">${value}</b><em>${t(label)}</em></div>`;
  const cities = report.cities.map((city) => {
    const caption = report.cities.length > 1 ? `<h3>${cityLabel(city)}</h3>` : '';
    const account = accountOf([city]);
    const { all, tax, sales } = account;
    const others = partsOfAccount(account).map(([, key, gold]) => cell(key, signed(gold), goldTone(gold)));
    return `${caption}<div class="sumgrid">${cell('ui.top.treasury', signed(all), goldTone(all))}${cell('ui.manage.tax', fmtNum(tax))}${cell('ui.offline.sales', fmtNum(sales))}${others.join('')}</div>`;
  });
  const away = awayLine(scene) + (report.capped ? `<br>${capText(scene)}` : '');
  return `<h2>${t(scene.skip ? 'daily.ui.skipTitle' : 'ui.offline.title')}</h2>${promiseLine(scene)}<p class="muted">${away}</p>${aheadHtml(scene)}${innHtml(scene)}${cities.join('')}${newsHtml(scene)}${offlineTale(ui, report)}<p class="muted">${estimate(scene)}</p>`;
}

function cardBody(scene: Scene): string {
  const { ui, report, skip } = scene;
  const time = skip ? cxChip('⏩', seconds(report.seconds)) : `<span class="muted">${awayLine(scene)}</span>`;
  const title = t(skip ? 'daily.ui.skipTitle' : 'ui.offline.title');
  const head = `<div class="cxmh"><b>${title}</b><span class="cxdcs"></span>${cxInfoButton(ui.cxOn)}</div>`;
  const about = [skip && awayLine(scene), report.capped && capText(scene), estimate(scene)]
    .filter(Boolean)
    .join('<br>');
  const better = innHtml(scene);
  const capped = report.capped && !better ? `<small>${t('proto.of.capped', { cap: capTime(ui, report) })}</small>` : '';
  const own = report.cities.length > 1 ? report.cities : [];
  const account = accountOf(report.cities);
  const { all, tax, sales } = account;
  const tiles = [
    cxStat('💰', t('ui.top.treasury'), signed(all), { cls: goldTone(all) }),
    ...own.map(({ world, treasury }) => {
      const label = t(world === 1 ? 'ui.gate.realm' : 'ui.manage.oldCity');
      return cxStat(world === 1 ? '🌀' : '🏰', label, signed(treasury), { cls: goldTone(treasury) });
    }),
    cxStat('🏛️', t('ui.manage.tax'), fmtNum(tax)),
    cxStat('🛒', t('ui.offline.sales'), fmtNum(sales)),
    ...partsOfAccount(account).map(([icon, key, gold]) => cxStat(icon, t(key), signed(gold), { cls: goldTone(gold) })),
  ];
  return `${head}<div class="cxdcs">${time}${capped}</div>${aheadHtml(scene)}${better}${promiseLine(scene)}<div class="cxg">${tiles.join('')}</div>${newsHtml(scene)}${cxDesc(about)}${offlineTaleK(ui, report)}`;
}

/** What can be done about the gold of the time away, and where to go next. */
function offers(scene: Scene): string {
  const { ui, report, skip, gold } = scene;
  const { offline } = ui.windows;
  const { home } = ui;
  const notes: string[] = [];
  const buttons: string[] = [];
  const button = (act: string, label: string, o: { v?: string; gold?: boolean; title?: string } = {}): void => {
    const v = o.v === undefined ? '' : ` data-v="${o.v}"`;
    const title = o.title ? ` title="${o.title}"` : '';
    buttons.push(`<button class="btn${o.gold ? ' gold' : ''}" data-act="${act}"${v}${title}>${label}</button>`);
  };
  const [offer, abroad] = skip ? [0, 0] : openGains(home, report);
  const due = skip || offer + abroad > 0 ? undefined : redoOffer(home);
  // A finished quest that lies there is the task for it: claiming that doubles the gold once more.
  const again = due && claimableQuests(home) > 0 ? redoGold(due) : 0;
  const double = again + offer + abroad > 0;
  const redo = double ? undefined : due;
  // Whoever can have it once more needn't hear that the doubling is used.
  if (!skip && !due && gold > 0 && dailyDone(home, DAILY_FLAGS.double)) notes.push(t('daily.ui.doubleDone'));
  // The larger sum of an earlier absence has been kept for him.
  if (Math.round(offer + abroad) > gold) notes.push(t('daily.ui.doubleBest'));
  // The quests of the week don't count for it.
  const quests = home.daily?.quests?.some(({ got }) => !got) ?? false;
  const board = missionsOpen(home) || (home.realm !== undefined && missionsOpen(home.realm));
  if (redo) {
    const min = Math.max(1, Math.ceil((redo.until - home.time) / 60));
    notes.push(t(quests ? 'daily.ui.redoOffer' : 'daily.ui.redoTeam', { min, gold: fmtNum(redoGold(redo)) }));
  }
  const next = skip || mayFound(scene) ? '' : nextHallText(home);
  if (next) notes.push(next);

  const ownHome = !ui.watching && ui.s === home;
  const first = !skip && ownHome ? quickAction(home) : null;
  // Gifts, and the gold that can be had once more, have buttons of their own here.
  const isThere = first?.v === 'daily:' ? double || (redo && quests) : first?.v === 'tab:missions' && redo && board;
  const step = isThere ? null : first;
  button('closeModal', t('ui.offline.continue'), { gold: !double && !redo && !step });
  if (step) button('onward', step.label, { v: step.v, gold: !double && !redo });
  if (redo) {
    if (quests) button('redoDaily', t('daily.ui.redoDaily'), { gold: !board });
    if (board) button('redoBoard', t('daily.ui.redoBoard'), { gold: true });
  }
  if (double) {
    const n = dailyBadgeCount(home);
    const label = t(n > 0 ? 'daily.ui.doubleAll' : 'daily.ui.double', {
      gold: fmtNum(Math.round(again + offer + abroad)),
      n,
    });
    const title = t(n > 0 ? 'daily.ui.claimAllTitle' : 'daily.ui.doubleTitle');
    button(n > 0 ? 'dDoubleAll' : 'dDouble', label, { gold: true, title });
  }
  const ask = !skip && offline.offAsk === report ? offAskHtml(gold) : '';
  return `${notes.map((note) => `<p class="muted">${note}</p>`).join('')}${ask}<div class="acts"${due ? ' data-redo' : ''}>${buttons.join('')}</div>`;
}

/** The lord is back: he reads the report of his time away as soon as there is peace. */
export function comeHome(ui: Ui, report: OfflineReport): void {
  // Without an inn nobody has kept the books. Now the gold of this one is on offer.
  if (innLevel(ui.home) === 0) return;
  // The age that it tells of ends in a moment, as he has asked.
  if (ui.home.dusk && newAgeError(ui.home, ageFlag()) === null) return;
  forgetPassing(ui.desk);
  const k = `report ${Math.round(ui.home.time)}`;
  const whole = withUnread(ui.desk, report, ui.home.time);
  ui.tell({ k, of: 'report', rank: 'home', window: 'away', text: said('ui.offline.title'), report: whole });
}

/** Reports the time away, with all else that has gathered; `skip` reports a time skip instead, which offers nothing. */
export function showOffline(ui: Ui, report: OfflineReport, skip = false, others: readonly News[] = []): void {
  const { offline } = ui.windows;
  const { home } = ui;
  if (!skip && offline.backSent !== report) {
    offline.backSent = report;
    ui.track('back', { h: Math.round(report.away / 360) / 10, lv: hallLevel(home) });
  }
  offline.offRep = skip ? null : report;
  offline.battles = battlesAhead(ui).length;
  const gold = gained(report);
  const rate = Math.round((report.rate ?? innAwayRate(0)) * 100);
  const scene: Scene = { ui, report, skip, others, gold, rate, promised: !skip && keepPromise(ui, report, gold) };
  if (!skip && offline.offAsk !== report) offerNotify(ui, report);
  openModal(ui, (protoOn('offline') ? cardBody : classicBody)(scene) + offers(scene));
  ui.pxSet('offline', () => showOffline(ui, report, skip, others), 'offbox');
  // He puts it away himself, and with it what it still has to offer.
  const dismissed = (): void => {
    offline.offRep = null;
  };
  if (!skip) Object.assign(ui.pxModal ?? {}, { dismissed });
}

/** It comes by itself, whatever he is at: he reads of it once he can, and in which treasury it lies. */
function payRedo(ui: Ui): void {
  const [home, realm] = redoOffer(ui.home)?.g ?? [0, 0];
  const gold = ui.cmd('dRedo');
  if (typeof gold !== 'number') return;
  playCue('coin');
  const sum = said('daily.log.doubled', { gold });
  const each = words`${said('ui.manage.oldCity')} +${home}, ${said('ui.gate.realm')} +${realm}`;
  const both = home > 0 && realm > 0;
  const told = both ? { text: words`${sum} ${each}.` } : { text: sum, hit: realm > 0 ? (1 as const) : (0 as const) };
  ui.tell({ k: `redo ${Math.round(ui.home.time)}`, rank: 'word', ...told, weight: gold });
  ui.pxModal?.re();
}

/**
 * Pays the gold of the time away once more as soon as it is earned. While the offer comes and goes the dialog follows, and when the
 * server tells of battles only after it has opened; the time until these runs down.
 */
export function tickRedo(ui: Ui): void {
  if (!ui.watching && redoEarned(ui.home)) payRedo(ui);
  const { offline } = ui.windows;
  if (!offline.offRep || !ui.modalOpen || ui.pxModal?.k !== 'offline') return;
  const shown = ui.modalBox.querySelector('[data-redo]') !== null;
  const battles = battlesAhead(ui);
  if (battles.length !== offline.battles || shown !== (redoOffer(ui.home) !== undefined)) ui.pxModal?.re();
  for (const { id, at, text } of battles) {
    const line = ui.modalBox.querySelector(`[data-battle="${id}"]`);
    if (line) line.innerHTML = text;
    // He needn't hear once more that it has been declared.
    const told = calledUntil(at, ui.serverNow());
    for (const { k, until, go } of ui.desk.list) if (until === told && go?.act === 'pvp') ui.heard(k);
  }
}

// Notifications

const ASK_STORE = 'vd_ntfask';

function askedBefore(): boolean {
  try {
    return localStorage.getItem(ASK_STORE) !== null;
  } catch {
    return true;
  }
}

/** Whether this device has been asked, so that nobody is asked twice. */
function notifyAsked(ui: Ui): void {
  const { offline } = ui.windows;
  offline.offAsk = null;
  try {
    localStorage.setItem(ASK_STORE, '1');
  } catch {
    // Without storage the question never comes.
  }
}

function offerNotify(ui: Ui, report: OfflineReport): void {
  const { offline } = ui.windows;
  const settings = ui.notifySettings?.();
  if (settings?.can && !settings.granted && !askedBefore()) offline.offAsk = report;
}

function offAskHtml(gold: number): string {
  const text = gold > 0 ? t('notify.ask.offline', { gold: fmtNum(gold) }) : t('notify.ask.offlineNone');
  return `<div class="wnote">🔔 ${text}<div class="acts"><button class="btn sm" data-act="ntfAsk" data-v="0">${t('notify.ask.no')}</button><button class="btn sm" data-act="ntfAsk" data-v="1">${t('notify.ask.yes')}</button></div></div>`;
}

// What the report keeps between two drawings, and what its buttons do

export class OfflineWindow implements UiWindow {
  /** The report on screen, unless it tells of a time skip. */
  offRep: OfflineReport | null = null;
  /** The report under which the player is asked for notifications. */
  offAsk: OfflineReport | null = null;
  /** The one that keeps the promise. */
  offPromise: OfflineReport | null = null;
  /** How many battles to come the report on screen names. */
  battles = 0;
  /** The one whose return has been counted. */
  backSent: OfflineReport | null = null;
  /** Seconds until the note about the time away; -1 while none is due. */
  promiseT = -1;
  #redoT = 0;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      ntfAsk: (value) => this.#answerNotify(value === '1'),
      redoBoard: () => ui.act('tab', 'missions'),
      homeKeep: {
        waits: true,
        run(keep) {
          closeModal(ui);
          enter(ui, 'pvp', (pvp) => (keep ? pvp.keep(keep === '1' ? 1 : 0) : pvp.open('keep', true)));
        },
      },
      // Here the player was promised the quests.
      redoDaily: () => ui.windows.daily.open('quests'),
    };
  }

  update(dt: number): void {
    const { ui } = this;
    this.#redoT -= dt;
    if (this.#redoT <= 0) {
      this.#redoT = 1;
      tickRedo(ui);
    }
    if (this.promiseT >= 0) tickPromise(ui, dt);
  }

  /** May the device call when the treasury is full? */
  #answerNotify(yes: boolean): void {
    const { ui } = this;
    notifyAsked(ui);
    if (yes) ui.act('ntfPerm', 'called');
    ui.pxModal?.re();
  }
}
