import { esc } from '../../core/esc';
import { capital, fmtNum, inWords, t } from '../../core/i18n';
import { spoken } from '../../core/said';
import { HOUR_S } from '../../core/spans';
import {
  DUNGEON_BY_ID,
  DUNGEON_CITY_CUT,
  DUNGEON_GATE_TIME,
  DUNGEON_KEY_BY_ID,
  DUNGEON_KILL_LOG_WINDOW,
  DUNGEON_LV_HIT,
  DUNGEON_LV_HP,
  DUNGEON_LV_PAY,
  DUNGEON_MOBS,
  DUNGEON_PRIZE_SHARE,
  DUNGEONS,
  type Dungeon,
  dungeonBoss,
} from '../../core/tables/dungeons';
import { GOOD_BY_ID } from '../../core/tables/goods';
import { MATERIAL_BY_ID } from '../../core/tables/materials';
import { MONSTERS } from '../../core/tables/monsters';
import { SKILL_BY_ID } from '../../core/tables/skills';
import { niceRound, niceStep } from '../../core/tables/tuning';
import { fmtClock, fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { DungeonRun, DungeonRunRecord } from '../../core/types/dungeon';
import type { Hero } from '../../core/types/hero';
import {
  DUNGEON_GATHER_TIME,
  dungeonBusy,
  dungeonFolk,
  readyGate,
  wantedOutside,
} from '../../game/dungeon/dungeongate';
import { DUNGEON_TEAM_MAX, DUNGEON_TEAM_MIN } from '../../game/dungeon/dungeonrun';
import { dungeonRun, dungeonStep, RUN_TIME_MAX, type RunState } from '../../game/dungeon/dungeonsim';
import { type RunForecast, runForecast } from '../../game/dungeon/forecast';
import { foundItem } from '../../game/dungeon/found';
import { DUNGEON_KEYS_MAX, DUNGEON_POWER_MAX, dungeonKills24h, dungeonPower } from '../../game/dungeon/talismans';
import { roadHome } from '../../game/online/pvp';
import { inSlices } from '../../settings/slices';
import { heroStatusText } from '../kit/herostatus';
import { cxHead, firstName, fmtDecimal, shareText, statChip, statChips, type Tone } from '../kit/kit';
import { calledText } from '../kit/missed';
import { ODDS_TONES } from '../kit/plancard';
import type { Ui } from '../ui';
import { button, heroChips, muted, sideHead, wide } from './parts';

/** A gate of the Talisman Dungeons: whether it is open, who is inside, and what earlier teams brought home. */

// How the gate stands

/** What the lord may add for the team, as shares of the treasury. */
const PRIZE_SHARES = [0.01, 0.05, DUNGEON_PRIZE_SHARE] as const;

/** A round amount within what the gate accepts. */
function prizeOf(treasury: number, share: number): number {
  const most = Math.floor(Math.max(0, treasury) * Math.min(share, DUNGEON_PRIZE_SHARE));
  const round = niceRound(most);
  return Math.min(most, Math.floor(round > most ? niceStep(most, -1) : round));
}

/** A talisman would be wasted here: the gold button leads to a gate that suits the heroes, and this one asks first. */
function askButtons({ s, windows }: Ui, d: number, icon: string, question: string): string {
  const other = readyGate(s, d);
  const { icon: sign = '', gate = '' } = DUNGEONS[other] ?? {};
  const leads = other >= 0 && other < d;
  const lead = leads ? button('focusDungeon', other, t('tz.v.next', { icon: sign, gate }), { cls: 'gold' }) : '';
  const sure = windows.side.gateArm === d;
  const label = sure ? question : `${icon} ${t('tz.open')}`;
  return lead + button('tzAsk', d, label, { cls: sure ? 'sm red' : 'sm', title: prizeText(0), sure });
}

/** Where its talismans come from: the first one's out of lairs, most out of the chest of an easier dungeon's boss. */
function keySource(dungeon: Dungeon) {
  const from = DUNGEON_BY_ID[DUNGEON_KEY_BY_ID[dungeon.key]?.from.run ?? ''];
  const n = DUNGEON_KEYS_MAX;
  if (!from) return t('tz.keyHint', { boss: MONSTERS['lair']?.name ?? '', n });
  return t('tz.keyHintRun', { boss: dungeonBoss(from).name, prev: from.name, n });
}

function openButtons(ui: Ui, d: number, dungeon: Dungeon): string {
  const { s, watching, windows } = ui;
  const key = DUNGEON_KEY_BY_ID[dungeon.key];
  if ((s.zin?.keys[dungeon.key] ?? 0) < 1) {
    return muted(`${t('tz.need', { key: key?.name ?? '' })} ${keySource(dungeon)}`);
  }
  if (watching !== null) return '';
  const icon = key?.icon ?? '';
  const n = dungeonFolk(s, d);
  if (n < DUNGEON_TEAM_MIN) return askButtons(ui, d, icon, t('tz.openFew', { n }));
  const told = forecastOf(ui, d);
  const poor = told?.odds === 0;
  const label = `${icon} ${t('tz.open')}`;
  // No talisman is spent before the scouts have spoken: until then the button gives no order.
  if (told === undefined) return button('', '', label, { cls: 'gold', dis: t('tz.odds.wait') });
  const open = poor
    ? askButtons(ui, d, icon, t('tz.openPoor'))
    : button('tzOpen', `${d}:0`, label, { cls: 'gold', title: prizeText(0) });
  // Whoever has been asked may still draw more heroes with gold.
  if (poor && windows.side.gateArm !== d) return open;
  const prizes = [...new Set(PRIZE_SHARES.map((share) => prizeOf(s.treasury, share)))].filter((gold) => gold > 0);
  const more = prizes.map((gold) =>
    button('tzOpen', `${d}:${gold}`, `${icon} + 💰${fmtNum(gold)}`, { cls: 'sm', title: prizeText(gold), sure: poor }),
  );
  return more.length > 0 ? open + more.join('') + muted(prizeRule()) : open;
}

const prizeRule = () => t('tz.prize', { pct: shareText(1 - DUNGEON_CITY_CUT) });
const prizeText = (gold: number): string => `${prizeRule()}: ${gold > 0 ? `💰${fmtNum(gold)}` : t('tz.prizeNone')}`;

let way: RunState | undefined;

/** The camp that the team has come to. Its way is kept, and only walked on as time passes. */
function campOf({ set }: DungeonRun, inside: number): number {
  if (way?.set !== set || way.t > inside) way = dungeonRun(set);
  while (!way.done && way.t < inside) dungeonStep(way);
  return way.room;
}

function runState({ heroes, time }: City, run: DungeonRun, dungeon: Dungeon) {
  const inside = time - run.t0;
  const clock = fmtClock(run.end - time);
  if (inside >= 0) {
    const room = Math.min(dungeon.rooms.length, 1 + campOf(run, inside));
    return t('tz.state.in', { room, rooms: dungeon.rooms.length, time: clock });
  }
  const n = heroes.filter(({ id, state }) => state === 'away' && run.heroes.includes(id)).length;
  const facts = { n, max: run.heroes.length, time: fmtClock(-inside) };
  return t(n > 0 ? 'tz.state.prep' : 'tz.state.walk', facts);
}

function gateState({ time, muster = 0 }: City, gate: NonNullable<NonNullable<City['zin']>['gate']>): string {
  const { heroes, ready, end, prize } = gate;
  const facts = { n: heroes.length, max: DUNGEON_TEAM_MAX };
  const state =
    ready !== undefined && heroes.length >= DUNGEON_TEAM_MIN
      ? t('tz.state.gather', { ...facts, time: fmtClock(Math.max(ready + DUNGEON_GATHER_TIME, muster) - time) })
      : t('tz.state.open', { ...facts, time: fmtClock(end - time) });
  return prize > 0 ? `${state} · 💰${fmtNum(prize)}` : state;
}

/** How long a party on the road still takes, as far as anybody knows. */
export function roadLeft(ui: Ui, { raid }: Hero): string {
  const march = ui.war?.marches.find(({ id }) => id === raid);
  const home = march ? roadHome(march) : Number.POSITIVE_INFINITY;
  return Number.isFinite(home) ? ` · ⏳\u00a0${fmtLeft(home - ui.serverNow())}` : '';
}

/** Who else could come, and what keeps them. */
function busyText(ui: Ui, d: number): string {
  const busy = dungeonBusy(ui.s, d);
  if (!busy.length) return '';
  const doing = new Map<string, string[]>();
  for (const hero of busy) {
    const what = heroStatusText(ui.s, hero, ui.serverNow()) + roadLeft(ui, hero);
    doing.set(what, [...(doing.get(what) ?? []), esc(firstName(hero))]);
  }
  const rows = [...doing].map(([what, names]) => `${names.join(', ')}: ${what}`);
  return wide(`<b>${t('tz.busy', { n: busy.length })}</b><br>${rows.join('<br>')}`, 'muted');
}

/** Of so few it takes most of the gate's hour until enough feel like it. */
const FEW_FOLK = 2 * DUNGEON_TEAM_MIN;

/** Whom a team needs and who could come, before a talisman is spent and while its gate waits. */
function teamText(city: City, d: number, { minL }: Dungeon): string {
  const n = dungeonFolk(city, d);
  const text = t('tz.could', { min: DUNGEON_TEAM_MIN, max: DUNGEON_TEAM_MAX, lv: minL, n });
  const slow = n >= DUNGEON_TEAM_MIN && n < FEW_FOLK ? wide(t('tz.slow'), 'muted') : '';
  const call = calledText(city, wantedOutside(city));
  return wide(text, n < DUNGEON_TEAM_MIN ? 'bad' : '') + slow + (call && wide(call, 'bad'));
}

/** Seconds for which a forecast holds: heroes come and go, and grow stronger. */
const FORECAST_S = 60;

interface Forecast {
  readonly city: City;
  readonly d: number;
  readonly at: number;
  /** Undefined while it is being worked out. */
  told?: RunForecast | null;
}

let forecast: Forecast | undefined;

/** Teams are sent through in thought beside the frames, as long as the lord looks at the gate. */
function forecastOf(ui: Ui, d: number): RunForecast | null | undefined {
  const { s } = ui;
  const known = forecast?.city === s && forecast.d === d ? forecast : undefined;
  if (!known || s.time - known.at >= FORECAST_S) {
    const next: Forecast = { city: s, d, at: s.time, ...(known?.told && { told: known.told }) };
    forecast = next;
    const work = inSlices(runForecast(s, d)).then((told) => {
      next.told = told;
    });
    // Without an answer the gate opens all the same.
    void work.finally(() => {
      next.told ??= null;
      ui.dirty = true;
    });
  }
  return forecast?.told;
}

/** How a team would probably fare, before a talisman is spent. */
function forecastText(ui: Ui, d: number): string {
  const told = forecastOf(ui, d);
  if (told === undefined) return wide(t('tz.odds.wait'), 'muted');
  if (!told) return '';
  const { odds, time, late } = told;
  const how = t(`tz.odds.${odds > 0 ? 'win' : late ? 'late' : 'fall'}`, {
    time: fmtClock(time),
    max: fmtClock(RUN_TIME_MAX),
  });
  const word = t('plan.chance', { word: t(`war.riv.win.${odds}`) });
  return wide(`<b class="${ODDS_TONES[odds]}">${word}</b> · ${how}`);
}

function volunteers(city: City, d: number, dungeon: Dungeon, ids: readonly number[]): string {
  const few = ids.length < DUNGEON_TEAM_MIN;
  const come = city.heroes.filter(({ id }) => ids.includes(id));
  return (
    (few ? teamText(city, d, dungeon) + wide(t('tz.enough', { min: DUNGEON_TEAM_MIN }), 'muted') : '') + heroChips(come)
  );
}

/** What the gate is doing, and what can be done about it. */
function stateOf(ui: Ui, d: number, dungeon: Dungeon): [state: string, acts: string] {
  const { gate, run } = ui.s.zin ?? {};
  const busy = gate ?? run;
  const other = busy && busy.d !== d ? DUNGEONS[busy.d] : undefined;
  if (other) {
    return [t('tz.state.closed'), muted(t('tz.busyOther', { icon: other.icon, name: other.gate }))];
  }
  if (run) return [runState(ui.s, run, dungeon), button('tzWatch', '', t('tz.watch'), { cls: 'gold' })];
  if (gate) return [gateState(ui.s, gate), muted(prizeText(gate.prize))];
  return [t('tz.state.closed'), openButtons(ui, d, dungeon)];
}

// Figures and rules

function figures(city: City, d: number, dungeon: Dungeon): string {
  const { keys = {}, dw = [], dn = [], bt = [] } = city.zin ?? {};
  const key = DUNGEON_KEY_BY_ID[dungeon.key];
  const held = keys[dungeon.key] ?? 0;
  const power = dungeonPower(city, d);
  const tone: Tone = power > 6 ? 'bad' : power > 3 ? 'warn' : '';
  const least = `${t('ui.common.lvShort')} ${dungeon.minL}+`;
  return statChips(
    statChip(key?.icon ?? '', key?.name ?? '', `${held}/${DUNGEON_KEYS_MAX}`, held > 0 ? 'good' : ''),
    statChip('⚔️', t('tz.statsT'), `${dw[d] ?? 0}/${dn[d] ?? 0}`),
    bt[d] ? statChip('⏱️', t('tz.bestT'), fmtClock(bt[d]), 'good') : '',
    statChip('🗿', t('tz.powT'), `${power}/${DUNGEON_POWER_MAX}`, tone),
    dungeon.pay > 1 ? statChip('💰', t('tz.pay', { k: fmtDecimal(dungeon.pay) }), least) : '',
  );
}

/** Every kind of talisman, and the way to the gate that it opens. */
function vault({ zin }: City, shown: number): string {
  const chips = DUNGEONS.map(({ key, gate }, d) => {
    const title = esc(`${t('tz.gate')}: ${gate}`);
    const cls = d === shown ? 'chip on' : 'chip';
    const held = zin?.keys[key] ?? 0;
    return `<button class="${cls}" data-act="focusDungeon" data-v="${d}" title="${title}">${DUNGEON_KEY_BY_ID[key]?.icon ?? ''} ${held}</button>`;
  });
  return `${cxHead(t('tz.keys'))}<div class="cxdcs">${chips.join('')}</div>`;
}

const hazardText = ({ haz }: Dungeon) => (haz ? t(`tz.haz.${haz.fx}`) : '');

function notes(city: City, d: number, dungeon: Dungeon): string {
  const { n = 0, ok = 0, got = 0 } = city.zin ?? {};
  const percent = (share: number): number => Math.round(share * 100);
  const hazard = hazardText(dungeon);
  const power = {
    lv: dungeonPower(city, d),
    max: DUNGEON_POWER_MAX,
    n: fmtNum(dungeonKills24h(city, d)),
    h: DUNGEON_KILL_LOG_WINDOW / HOUR_S,
    hp: percent(DUNGEON_LV_HP),
    hit: percent(DUNGEON_LV_HIT),
    pay: percent(DUNGEON_LV_PAY),
  };
  const rules = { min: DUNGEON_TEAM_MIN, max: DUNGEON_TEAM_MAX, lv: dungeon.minL, mins: DUNGEON_GATE_TIME / 60 };
  return [
    dungeon.desc + (hazard && ` ${t('tz.hazard', { haz: hazard })}`),
    t('tz.powInfo', power),
    t('tz.rules', rules),
    `${keySource(dungeon)} ${t('tz.stats', { n, ok, got })}`,
  ]
    .map((text) => wide(text, 'muted sdx'))
    .join('');
}

// Earlier trips

function lootText(run: DungeonRunRecord): string {
  const { an, mat, mn = 1, good, key, nk, d } = run;
  const skill = an && SKILL_BY_ID[an];
  const item = foundItem(run);
  const material = mat && MATERIAL_BY_ID[mat];
  const find = good && GOOD_BY_ID[good];
  const own = DUNGEON_KEY_BY_ID[DUNGEONS[d]?.key ?? ''];
  const next = nk && DUNGEON_KEY_BY_ID[nk];
  const pieces = [
    skill && `🌠 ${skill.icon} ${skill.name}`,
    item && `${item.icon} ${spoken(item.name)}`,
    material && `${material.icon} ×${mn}`,
    find && `${find.icon} ${find.name}`,
    key && `${own?.icon ?? ''} ${t('tz.lastKey')}`,
    next && `${next.icon} ${next.name}`,
  ].filter(Boolean);
  return pieces.length > 0 ? `<br>${t('tz.lastLoot', { loot: pieces.join(' · ') })}` : '';
}

function tripRow(trip: DungeonRunRecord, index: number): string {
  const { d, ok, gold, xp, dur, rec, room, set, fallen, late } = trip;
  const names = `${DUNGEONS[d]?.icon ?? ''} ${trip.names.map(esc).join(', ')}`;
  const record = rec ? ` 🏆 ${t('tz.recTag')}` : '';
  const head = ok
    ? `${t('tz.lastOk', { names, gold: fmtNum(gold), xp: fmtNum(xp) })} · ⏱️\u00a0${fmtClock(dur)}${record}`
    : late
      ? t('tz.lastLate', { names, foe: DUNGEON_MOBS[late.mob]?.name ?? '', left: late.left })
      : t('tz.lastFail', { names, room: room + 1 });
  const power = (set.lv ?? 1) > 1 ? ` · 🗿${set.lv}` : '';
  const down = fallen > 0 ? ` · ${t('tz.fallen', { n: fallen })}` : '';
  return `<div class="tzrow"><span>${head}${power}${down}${lootText(trip)}</span>${button('tzReplay', index, t('tz.replay'), { cls: 'sm' })}</div>`;
}

/** What became of the last team here, when it came back beaten: whoever opens the gate again should know why. */
function lostHtml(d: number, { last: [trip] = [], gate, run }: NonNullable<City['zin']>): string {
  if (gate || run || !trip || trip.ok || trip.d !== d) return '';
  return wide(t(trip.late ? 'tz.lostLate' : 'tz.lostFell'), 'bad') + tripRow(trip, 0);
}

export function dungeonPanelHtml(ui: Ui, index = 0): string {
  const { s } = ui;
  const d = DUNGEONS[index] ? index : 0;
  const dungeon = DUNGEONS[d];
  if (!dungeon) return '';
  const [state, acts] = stateOf(ui, d, dungeon);
  const { gate, run, last = [], keys = {} } = s.zin ?? {};
  const waits = gate?.d === d && gate.heroes.length < DUNGEON_TEAM_MIN;
  const lost = s.zin ? lostHtml(d, s.zin) : '';
  const trips = last.map(tripRow).slice(lost ? 1 : 0);
  const opens = ui.watching === null && !gate && !run && (keys[dungeon.key] ?? 0) > 0;
  return [
    sideHead(dungeon.icon, dungeon.name, `${t('tz.title')} · ${dungeon.gate}`),
    wide(`<b>${state}</b>`),
    lost,
    opens && teamText(s, d, dungeon),
    opens && dungeonFolk(s, d) >= DUNGEON_TEAM_MIN && forecastText(ui, d),
    gate?.d === d && volunteers(s, d, dungeon, gate.heroes),
    acts && `<div class="acts keep tzacts">${acts}</div>`,
    (opens || waits) && busyText(ui, d),
    figures(s, d, dungeon),
    vault(s, d),
    notes(s, d, dungeon),
    trips.length > 0 && cxHead(t('tz.last')) + trips.join(''),
  ]
    .filter(Boolean)
    .join('');
}

// The tour

/** All dungeons, to be walked through without sending anybody; `tours` are cards of other places. */
export function dungeonTourHtml(city: City, tours = ''): string {
  const cards = DUNGEONS.map((dungeon, d) => {
    const { icon, name, gate, minL, rooms, hue } = dungeon;
    const hazard = hazardText(dungeon);
    const won = city.zin?.dw[d] ?? 0;
    const past = won > 0 ? `<span class="good">🏆 ${t('tz.tour.won', { n: won })}</span>` : muted(t('tz.tour.never'));
    const power = t('tz.tour.pow', { lv: dungeonPower(city, d), max: DUNGEON_POWER_MAX });
    const boss = `👑 ${t('tz.tour.boss', { boss: dungeonBoss(dungeon).name })}${hazard && ` · ⚠️ ${hazard}`}`;
    const go = button('tzTour', d, t('tz.tour.go'));
    return `<div class="tztcard" style="--tzh:#${hue.toString(16).padStart(6, '0')}"><i class="tztic">${icon}</i><div class="tztbody"><b>${name}</b><small>${t('tz.tour.info', { gate, lv: minL, n: rooms.length })}</small><small>${boss}</small><small>${past} · ${power}</small></div>${go}</div>`;
  });
  const close = `<div class="acts">${button('closeModal', '', t('ui.common.close'))}</div>`;
  return `<h2>🏔️ ${t('tz.tour.title')}</h2><p class="muted">${capital(t('tz.tour.desc', { n: inWords(DUNGEONS.length) }))}</p><div class="tztlist">${cards.join('')}</div>${tours && `${cxHead(t('tz.tour.more'))}<div class="tztlist">${tours}</div>`}${close}`;
}
