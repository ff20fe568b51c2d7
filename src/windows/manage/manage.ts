/*
 * Draws the management window and carries out its buttons. ManageTab keeps the state, and its
 * render leads to either the main view or one entry of SECTIONS. The main view joins sliders that
 * are written once with a block that is redrawn each time; manageStatic tells whether the sliders
 * stand, and whoever overwrites the left body must clear it. Watches, mood and income are worked
 * out as plain data and then laid out as rows or as tiles. Apart from drawing, update starts a New
 * Age that was called earlier, once its conditions are met.
 */
import { edictActive } from '../../core/formulas/formulas';
import { incomeRates } from '../../core/formulas/income';
import { wallHp, wallLevel, wallMaxHp } from '../../core/formulas/wall';
import { fmtNum, NUM_LOCALE, t } from '../../core/i18n';
import { buildingLevel, districtOpen, isRealm } from '../../core/state/city';
import { BUILDINGS } from '../../core/tables/buildings';
import { MONSTERS } from '../../core/tables/monsters';
import { WALLS } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import { CALL_HALL, CALL_HEROES } from '../../game/defence/lich';
import { lordName } from '../../game/defence/lords';
import { FIRST_DEFENDERS } from '../../game/defence/raids';
import { FIRST_SIEGE, SIEGE_HEROES } from '../../game/defence/sieges';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { ZONE_CAP_STEPS } from '../../game/heroes/zonerules';
import type { GivenArgs } from '../../game/orders/commands';
import { happinessInputs, happinessTarget, UNHAPPY_BELOW } from '../../game/town/economy';
import { STEWARD_HALL, stewardOpen } from '../../game/town/goods';
import { homeLotsOpen, homelessHeroes } from '../../game/town/homes';
import { newAgeError } from '../../game/town/newage';
import { ageFlag } from '../../net/flags';
import { type Actions, commands, ordering } from '../action';
import { today } from '../advice/rooms';
import { eventClock, remindBtn, worldBossDue } from '../dialogs/events';
import { closeModal, openModal } from '../dialogs/frame';
import { cxDesc, cxHead, cxStat, cxTabs, moodIcon, moodTip, type StatOptions, type Tone } from '../kit/kit';
import { bindSlider } from '../kit/slider';
import { isProtoPanel, protoOn } from '../proto';
import { casinoSection } from '../selection/casino';
import { mechworksSection } from '../selection/mech';
import { mineSection } from '../selection/mine';
import type { Ui } from '../ui';
import type { LeftView } from '../uitypes';
import { closedPage } from './advice';
import { ageAskHtml, ageNodeAskHtml, agePanelHtml, agePanelK } from './age';
import { costFigures, figureTile, incomeChart, lastMinuteHtml, lastMinuteK, netIncomeText } from './income';
import { edictsHtml, edictsK, projectsHtml, projectsK } from './projects';
import { kahyaHtml, kahyaK, matsHtml } from './steward';
import { isWonderBoard, wondersHtml } from './wonders';
import { zoneRulesHtml, zoneRulesK } from './zonerules';

/** The lord's desk: taxes and prices, what the city waits for, and what it earns. */

const PROJECT_GROUP = ['projects', 'edicts', 'wonders'] as const;

// What the city waits for

interface Watch {
  icon: string;
  /** Label of the row, and the shorter one of the tile. */
  row: string;
  tile: string;
  value: string;
  /**
   * In the rows an alert replaces the tone; a tile hands both on to cxStat.
   */
  alert?: boolean;
  title?: string;
  tone?: Tone;
  /** The time of day at which it is due. */
  clock?: string;
  /** Leads to what it tells of. */
  act?: string;
}

function raidWatch(city: City, enemies: string): Watch {
  const { active, timer } = city.raid;
  // A running raid shows the number of enemies. Otherwise the countdown appears once the city has
  // FIRST_DEFENDERS heroes, and a dash stands there until then.
  const value = active ? enemies : city.heroes.length >= FIRST_DEFENDERS ? fmtClock(timer) : '—';
  const row = t('ui.manage.raid');
  return { icon: '🚨', row, tile: active ? row : t('proto.m.raid'), value, alert: active };
}

/**
 * Siege and arrivals are read from the city on screen, the treasury from home. When both are the
 * same city, the old city's row shows 0.
 */
function realmWatches(ui: Ui, enemies: string): Watch[] {
  const { s, home } = ui;
  const { siege } = s;
  const names = { icon: '🏴', row: t('ui.manage.siege'), tile: t('proto.m.siege') };
  // The lord's name doubles as the sign that a siege is running: an empty one selects the row with
  // the countdown.
  const lord = siege?.active ? lordName(s, siege.lord) : '';
  // A city may have no siege record yet; its countdown then starts from FIRST_SIEGE.
  const wait = s.heroes.length >= SIEGE_HEROES ? fmtClock(siege?.timer ?? FIRST_SIEGE) : '—';
  return [
    lord
      ? { ...names, tile: names.row, value: enemies, alert: true, title: lord }
      : { ...names, value: wait, title: t('ui.manage.siegeTitle', { n: SIEGE_HEROES }) },
    {
      icon: '🌀',
      row: t('ui.manage.arrived'),
      tile: t('proto.m.arrived'),
      value: String(s.totals.arrived),
      title: t('ui.manage.arrivedTitle'),
    },
    {
      icon: '🏰',
      row: t('ui.manage.oldCity'),
      tile: t('proto.m.oldCity'),
      value: `💰 ${fmtNum(home === s ? 0 : home.treasury)}`,
      title: t('ui.manage.oldCityTitle'),
      tone: 'goldc',
    },
  ];
}

function worldBossWatch(ui: Ui): Watch {
  const city = ui.s;
  const { icon, short, type } = currentWorldBoss(city);
  const { active, timer, lich } = city.worldBoss;
  const names = { icon, row: short, tile: short };
  // While the boss is active the timer is shown as an alert, and neither clock nor reminder is
  // added.
  if (active) return { ...names, value: fmtClock(timer), alert: true };
  const due = worldBossDue(city);
  // A city without a lich record passes this test too, since undefined is not 0; only a state of
  // exactly 0 withholds the clock.
  const clock = due && lich?.st !== 0 ? eventClock(city, 'wb') : '';
  // A guest sees the time but gets no reminder button. Without a clock there is no button either,
  // so the two strings can be joined freely below.
  const bell = clock && ui.watching === null ? remindBtn(ui, 'wb', true) : '';
  const next = t('ui.manage.nextWorldBoss', { name: MONSTERS[type]?.name ?? '' });
  return {
    ...names,
    value: due ? fmtClock(timer) : '🔒',
    clock: clock && t('ui.manage.at', { time: clock }) + bell,
    title: due ? next : next + t('ui.manage.worldBossReq', { hall: CALL_HALL, heroes: CALL_HEROES }),
  };
}

function wallWatch(city: City): Watch {
  const lv = wallLevel(city);
  // Points are shown relative to the maximum for this level and kind of city: 450 of 600 reads as
  // 75.
  const pct = Math.round((100 * wallHp(city)) / wallMaxHp(lv, isRealm(city)));
  const value = t('wall.manageVal', { lv, pct });
  return { icon: '🧱', row: t('wall.manage'), tile: t('proto.m.wall'), value, act: 'wall' };
}

function watches(ui: Ui): Watch[] {
  const { s } = ui;
  // Only living monsters in the WALLS zone count. The same text serves both raid and siege, so
  // each shows the total at the wall and not its own share.
  const n = s.monsters.filter(({ zone, hp }) => zone === WALLS && hp > 0).length;
  const enemies = t('ui.manage.enemies', { n });
  const raid = raidWatch(s, enemies);
  // A realm has rows for siege, arrivals and the old city where another city has the world boss
  // and the arena.
  if (isRealm(s)) return [raid, wallWatch(s), ...realmWatches(ui, enemies)];
  const match = buildingLevel(s, 'arena') > 0 ? fmtClock(s.arena.timer) : t('ui.manage.none');
  const arena = { icon: '🏟️', row: t('ui.tab.arena'), tile: t('proto.k.arena'), value: match };
  return [raid, wallWatch(s), worldBossWatch(ui), arena];
}

// How the heroes feel

function mood(city: City): { mean: number; tone: Tone; unhappy: string } {
  const { heroes } = city;
  // Gathered once for the whole city and handed to the calculation of each hero, so it isn't
  // repeated within the loop.
  const inputs = happinessInputs(city);
  // The mean is taken over what happinessTarget gives, while the count of the unhappy goes by
  // present happiness. The two can therefore disagree: a good mean may stand beside several
  // unhappy heroes.
  const sum = heroes.reduce((all, hero) => all + happinessTarget(city, hero, inputs), 0);
  const mean = heroes.length > 0 ? Math.round(sum / heroes.length) : 0;
  const n = heroes.filter(({ happiness }) => happiness < UNHAPPY_BELOW).length;
  // From 50 the tone is good, from 30 to 49 neutral, and below that bad. A city without heroes has
  // mean 0 and so falls under bad.
  const tone = mean >= 50 ? 'good' : mean >= 30 ? '' : 'bad';
  return { mean, tone, unhappy: n > 0 ? t('ui.manage.unhappy', { n }) : '' };
}

/** Who lives outside the wall, and who sleeps where. */
function districtLine(city: City): string {
  if (!districtOpen(city)) return '';
  // Counts sleepers by the type of building they lie in. The key null collects those whose goal
  // names no plot or a plot that is not there.
  const asleep = new Map<string | null, number>();
  let porch = 0;
  for (const { state, goal } of city.heroes) {
    // A goal counts only while the hero is busy with it; one still on the way to bed is not yet
    // asleep.
    if (state !== 'busy') continue;
    if (goal.k === 'porch') porch++;
    if (goal.k !== 'sleep') continue;
    // A missing plot number becomes -1, which no array entry has, so the lookup ends in null and
    // not in the first plot.
    const place = city.plots[goal.plot ?? -1]?.type ?? null;
    asleep.set(place, (asleep.get(place) ?? 0) + 1);
  }
  const homes = Object.values(city.homes ?? {});
  const n = homelessHeroes(city).length;
  const [e, lots] = [homes.length, homeLotsOpen(city)];
  const top = buildingLevel(city, 'commons') >= (BUILDINGS['commons']?.maxLevel ?? 0);
  const full = top ? 'ui.home.needTurn' : 'ui.home.needLots';
  // The first case that fits decides: nobody homeless, then lots still free, then all lots built
  // on. With 3 homes on 5 lots and someone homeless the line speaks of gold; with 5 on 5 it
  // depends on whether the commons has reached its highest level.
  const way = n === 0 ? 'ui.home.allHoused' : e < lots ? 'ui.home.needGold' : full;
  const all = t('ui.home.watch', {
    e,
    lots,
    m: n,
    a: asleep.get('home') ?? 0,
    b: asleep.get('hearth') ?? 0,
    c: asleep.get('inn') ?? 0,
    d: asleep.get('commons') ?? 0,
    f: asleep.get(null) ?? 0,
    g: porch,
  });
  return `<p class="muted" title="${all}">${t('ui.home.district', { e, lots })} ${t(way, { n })}</p>`;
}

// Buildings that are run from here

interface BuildingSection {
  /**
   * Compared with mbld to find the open tab, so it must differ from the ids of the other sections.
   */
  id: string;
  tab: string;
  /** A short word on how it stands. */
  sub: string;
  /** Its buttons and its rows. */
  go: string;
  body: string;
}

/** Each says nothing while the city lacks the building. */
const BUILDINGS_RUN: readonly ((ui: Ui) => BuildingSection | undefined)[] = [
  casinoSection,
  mechworksSection,
  mineSection,
];

function bldTabs(ui: Ui, card: boolean): string {
  const sections = BUILDINGS_RUN.map((section) => section(ui)).filter((section) => section !== undefined);
  // The building remembered in mbld may be absent from this city, for instance after a switch to
  // another one. The first section at hand then takes its place, and with no sections the whole
  // block is left out.
  const current = sections.find(({ id }) => id === ui.windows.manage.mbld) ?? sections[0];
  if (!current) return '';
  const tabs = cxTabs(
    'act',
    'mbld',
    current.id,
    sections.map(({ id, tab }) => [id, tab] as const),
  );
  return `<div class="${card ? 'mbld' : 'icard mbld'}">${tabs}<div class="cxh mbldh">${current.sub}${current.go}</div>${current.body}</div>`;
}

// The main view

function mainHtml(ui: Ui): string {
  const { s } = ui;
  const { mean, tone, unhappy } = mood(s);
  // The dues are contained in upkeep, so both layouts subtract them before listing the costs: an
  // upkeep of 120 with dues of 20 is shown as 100 and 20. Listing upkeep whole beside the dues
  // would count them twice.
  const { tax, shop, service, upkeep, dues, net } = incomeRates(s);
  const happy = `<span class="${tone}">${moodIcon(mean)} ${mean}</span>${unhappy && ` <small class="bad">${unhappy}</small>`}`;
  const rows = watches(ui).map(
    ({ row, value, alert, title = '', tone: cls = '', clock, act }) =>
      `<span title="${title}">${act ? `<button class="lnk" data-act="${act}">${row}</button>` : row}</span><span class="${alert ? 'bad' : cls}" title="${title}">${value}${clock ? ` <small class="rmdclk">${clock}</small>` : ''}</span>`,
  );
  const entry = (label: string, value: string, cls: Tone): string =>
    `<span>${t(label)}</span><span class="${cls}">${value}</span>`;
  const income = [
    entry('ui.manage.tax', fmtNum(tax), 'goldc'),
    entry('ui.manage.shopSales', fmtNum(shop), 'goldc'),
    entry('ui.manage.services', fmtNum(service), 'goldc'),
    ...costFigures(upkeep - dues, dues).map(({ label, value, tone = '' }) => entry(label, value, tone)),
  ];
  const total = `<small>${t('ui.manage.counted')}</small><span class="${net < 0 ? 'bad' : 'good'}">${netIncomeText(s)}</span>`;
  return `<div class="kv"><span>${t('ui.manage.expectedHappy')}</span><span>${happy}</span></div><div class="timers kv">${rows.join('')}</div>${districtLine(s)}${isRealm(s) ? matsHtml(ui) : ''}<div class="icard">${cxHead(t('ui.msub.income'), total)}<div class="kv">${income.join('')}</div>${incomeChart(ui)}</div>${bldTabs(ui, false)}`;
}

function watchTile({ icon, tile, value, alert, title, tone, clock, act }: Watch): string {
  const o: StatOptions = {
    alert: alert === true,
    title: title ?? tile,
    cls: tone ?? '',
    sub: clock ? `<span class="rmdclk">${clock}</span>` : '',
  };
  // Set only when there is one, so that a tile leading nowhere carries no act key at all.
  if (act) o.act = act;
  return cxStat(icon, tile, value, o);
}

function manageK(ui: Ui): string {
  const { s } = ui;
  const { mean, tone, unhappy } = mood(s);
  const { tax, shop, service, upkeep, dues, net } = incomeRates(s);
  const happy = cxStat(moodIcon(mean), t('proto.m.happy'), mean, {
    cls: tone,
    title: moodTip(s),
    sub: unhappy || t('ui.manage.expected'),
  });
  // Label and title are keys of texts, not texts; without a title of its own a tile repeats its
  // label there.
  const gold = (icon: string, label: string, value: number, title = label): string =>
    cxStat(icon, t(label), fmtNum(value), { cls: 'goldc', title: t(title) });
  const income = [
    cxStat('💰', t('proto.m.income'), netIncomeText(s), {
      cls: net < 0 ? 'bad' : 'good',
      title: t('ui.msub.income'),
      act: 'mtab',
      v: 'last',
    }),
    gold('🏦', 'ui.manage.tax', tax),
    gold('🏪', 'ui.chart.shop', shop, 'ui.manage.shopSales'),
    gold('🍺', 'ui.chart.service', service, 'ui.manage.services'),
    ...costFigures(upkeep - dues, dues).map(figureTile),
  ];
  const more = `<small>${t('ui.manage.counted')}</small><button class="lnk muted" data-act="mtab" data-v="last">${t('ui.msub.more')}</button>`;
  return `<div class="cxg">${happy}${watches(ui).map(watchTile).join('')}</div>${districtLine(s)}${isRealm(s) ? matsHtml(ui) : ''}<div class="cxinc">${cxHead(t('ui.msub.income'), more)}<div class="cxg">${income.join('')}</div>${incomeChart(ui, true)}</div>${bldTabs(ui, true)}`;
}

// Sliders: written once, so that a finger on them is never interrupted

interface SliderDef {
  /**
   * Also the id of the input, and with a v appended that of the figure beside it. renderMain
   * writes to #taxv and #pricev by name, so a renamed slider needs a change there too.
   */
  id: 'tax' | 'price';
  label: string;
  hint: string;
  /** Its gist, for a card that keeps the hint folded. */
  gist?: string;
  /**
   * In percent, while the city stores shares: 35 on the tax slider is a taxRate of 0.35, and 200
   * on the price slider a priceMul of 2.
   */
  range: readonly [min: number, max: number, step: number];
  now: (city: City) => number;
}

const SLIDERS: readonly SliderDef[] = [
  {
    id: 'tax',
    label: 'ui.manage.taxRate',
    hint: 'ui.manage.taxHint',
    range: [0, 50, 1],
    now: ({ taxRate }) => taxRate,
  },
  {
    id: 'price',
    label: 'ui.manage.priceMul',
    hint: 'ui.manage.priceHint',
    gist: 'ui.manage.priceGist',
    range: [50, 200, 5],
    now: ({ priceMul }) => priceMul,
  },
];

function writeSliders(ui: Ui, card: boolean): void {
  const sliders = SLIDERS.map(({ id, label, hint, gist, range: [min, max, step] }) => {
    // A card shows a note only for a slider that has a gist; the full hints of both then go
    // together into cxDesc below.
    const text = card ? gist : hint;
    const note = text ? `<small>${t(text)}</small>` : '';
    return `<label class="slider"><span>${t(label)}</span><b id="${id}v"></b><input id="${id}" type="range" min="${min}" max="${max}" step="${step}">${note}</label>`;
  });
  const hints = cxDesc(SLIDERS.map(({ hint }) => t(hint)).join('<br>'));
  // The body is written directly and not through ui.set, so whatever the cache holds for it no
  // longer matches the page and has to go.
  ui.cache.delete(ui.leftBody);
  ui.leftBody.innerHTML = `${card ? `<div class="cxtop">${sliders.join('')}</div>${hints}` : sliders.join('')}<div id="mdyn"></div>`;
  for (const { id, now } of SLIDERS) {
    const input = ui.leftBody.querySelector<HTMLInputElement>(`#${id}`);
    if (!input) continue;
    // Rounding removes the remainder of binary fractions: 0.29 * 100 gives 28.999999999999996,
    // which belongs at 29.
    input.value = String(Math.round(now(ui.s) * 100));
    bindSlider(input, (percent) => {
      const share = percent / 100;
      // The two orders name their argument differently, rate and factor, so the id alone cannot be
      // passed through.
      if (id === 'tax') ui.cmd('tax', { rate: share });
      else ui.cmd('price', { factor: share });
    });
  }
}

function renderMain(ui: Ui): void {
  const { s } = ui;
  const card = protoOn('manage');
  // While the flag stands, a rate changed from elsewhere reaches the figures below but not the
  // handle of the slider. Code that changes such a value has to clear the flag, as the price
  // action does.
  if (!ui.windows.manage.manageStatic) writeSliders(ui, card);
  ui.windows.manage.manageStatic = true;
  const write = (id: string, markup: string): void => {
    // The targets are part of the markup from writeSliders, which is why it has to run first. One
    // that is not found is passed over.
    const element = ui.leftBody.querySelector(id);
    if (element) ui.set(element, markup);
  };
  const amnesty = edictActive(s, 'amnesty') ? t('ui.manage.amnesty') : '';
  write('#taxv', t('ui.manage.taxValue', { n: Math.round(s.taxRate * 100) }) + amnesty);
  write('#pricev', `×${s.priceMul.toLocaleString(NUM_LOCALE, { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`);
  write('#mdyn', card ? manageK(ui) : mainHtml(ui));
}

// The other views

/** The rules of either city can be seen from both. */
function zonesOf({ s, home, windows }: Ui): [city: City, tab: 0 | 1, hasRealm: boolean, here: boolean] {
  // The realm is shown only if it exists and is picked; a zrTab of 1 without a realm falls back to
  // home and reports tab 0. The last entry tells whether the rules shown belong to the city on
  // screen.
  const { realm } = home;
  return realm && windows.manage.zrTab === 1
    ? [realm, 1, true, realm === s]
    : [home, 0, realm !== undefined, home === s];
}

/** A view of the management window behind a button of its own. */
export interface Section {
  html(ui: Ui, card: boolean): string;
  /** Without a place in this city its button is missing. */
  open?(ui: Ui): boolean;
}

const stewardLocked = (ui: Ui): string => closedPage(ui, t('ui.msub.kahyaLocked', { n: STEWARD_HALL }));

function wonderBoard({ mp, windows: { manage } }: Ui): Parameters<typeof wondersHtml>[2] {
  // The order of the cases matters: a folded board gives null before anything else is asked, and a
  // null board counts as still awaited before its form is checked. An answer that isWonderBoard
  // rejects ends as err.
  if (!manage.wBoardOn) return null;
  if (!mp) return 'sp';
  if (manage.wBoard === null) return 'busy';
  return isWonderBoard(manage.wBoard) ? manage.wBoard : 'err';
}

/** They come from the New Realm: until then nobody has to read about them, unless he has been given some. */
const tokensMatter = ({ windows, home }: Ui): boolean => {
  // Where windows.tok is missing the button stays away, even for a lord who has a realm.
  const tokens = windows.tok?.info();
  return Boolean(tokens && (home.realm || tokens.n > 0));
};

/** By the id that its button carries. A new one is its own file and a line here. */
export const SECTIONS = {
  projects: { html: (ui, card) => (card ? projectsK(ui) : `<h3>${t('ui.manage.projects')}</h3>${projectsHtml(ui)}`) },
  edicts: { html: (ui, card) => (card ? edictsK : edictsHtml)(ui) },
  wonders: { html: (ui) => wondersHtml(ui.home, ui.s, wonderBoard(ui)) },
  kahya: { html: (ui, card) => (stewardOpen(ui.s) ? (card ? kahyaK : kahyaHtml)(ui) : stewardLocked(ui)) },
  last: { html: (ui, card) => (card ? lastMinuteK : lastMinuteHtml)(ui) },
  zones: { html: (ui, card) => (card ? zoneRulesK : zoneRulesHtml)(...zonesOf(ui)) },
  age: { html: (ui, card) => (card ? agePanelK : agePanelHtml)(ui), open: ({ mp }) => mp && ageFlag() },
  tok: { html: ({ windows }) => windows.tok?.html() ?? '', open: tokensMatter },
} as const satisfies Readonly<Record<string, Section>>;

/**
 * The same table under a wider type: here an arbitrary string may be looked up and can yield
 * undefined, while SECTIONS keeps its exact keys for those who import it.
 */
const sections: Readonly<Record<string, Section | undefined>> = SECTIONS;

function renderManage(ui: Ui): void {
  const tab = ui.windows.manage;
  const { mtab } = tab;
  if (mtab === 'main') {
    renderMain(ui);
    return;
  }
  // What follows replaces the sliders, so the main view has to write them again when it is next
  // opened.
  tab.manageStatic = false;
  // Projects, edicts and wonders share a row of tabs above their content; other sections are drawn
  // without it.
  const inGroup = (PROJECT_GROUP as readonly string[]).includes(mtab);
  const group = inGroup
    ? `<div class="mpsub">${cxTabs(
        'act',
        'mtab',
        mtab,
        PROJECT_GROUP.map(
          (id) => [id, id === 'projects' ? `🏗️ ${t('ui.manage.projects')}` : t(`ui.msub.${id}`)] as const,
        ),
      )}</div>`
    : '';
  // An mtab that names no section opens the last-minute view, so a stale or mistyped id never
  // leaves the window empty.
  const section = sections[mtab] ?? SECTIONS.last;
  ui.set(ui.leftBody, group + section.html(ui, isProtoPanel(mtab) && protoOn(mtab)));
}

// What its buttons do

/** A click on a rule shows the next one in the row. */
function nextCap(ui: Ui, value: string): void {
  // The button carries city and zone: 1:3 means zone 3 of the realm, and a first figure other than
  // 1 means home. Missing parts count as 0.
  const [w = 0, zone = 0] = value.split(':').map(Number);
  const rule = (w === 1 ? ui.home.realm : ui.home)?.zr?.[zone];
  // A cap that is not among the steps gives -1, so the next click starts at the first step. The
  // remainder below leads from the last step back to the first: with four steps, (3 + 1) % 4 is 0.
  // The mode is sent along unchanged.
  const at = ZONE_CAP_STEPS.findIndex((step) => step === (rule?.cap ?? 0));
  orderFor(ui, w, 'zRule', { zone, mode: rule?.m ?? 0, cap: ZONE_CAP_STEPS[(at + 1) % ZONE_CAP_STEPS.length] ?? 0 });
}

/** Open, picked, closed, and open again. */
function nextMode(ui: Ui, value: string): void {
  // The third figure is the mode the button showed, and the next one is counted from it and not
  // from the stored rule: 2 becomes (2 + 1) % 3, so 0. The stored cap goes along, since the order
  // carries both.
  const [w = 0, zone = 0, shown = 0] = value.split(':').map(Number);
  const rule = (w === 1 ? ui.home.realm : ui.home)?.zr?.[zone];
  orderFor(ui, w, 'zRule', { zone, mode: (shown + 1) % 3, cap: rule?.cap ?? 0 });
}

/** Rules of both cities are set from one table, whichever city is on screen. */
function orderFor<N extends 'zRule' | 'zMoon'>(ui: Ui, city: number, name: N, ...args: GivenArgs<N>): void {
  // The city is named explicitly because ui.s may be the other one. Only a string is treated as a
  // refusal and shown; other results pass in silence.
  const refusal = ui.exec(city === 1 ? 1 : 0, name, ...args);
  if (typeof refusal === 'string') ui.toast(refusal, 'err');
}

const stopAge = (ui: Ui): void => void ui.order('ageWait', { on: false, confirmed: ageFlag() });

/**
 * Closing the question counts as an answer only while home.dusk is set. If no age has been called
 * there is nothing to take back, and no handler is attached.
 */
function askForAge(ui: Ui): void {
  openModal(ui, ageAskHtml(ui.home));
  ui.pxSet('age', () => askForAge(ui), 'agebox');
  // Who closes the question by its cross has answered it, too: else it would come again and again.
  if (ui.home.dusk) Object.assign(ui.pxModal ?? {}, { dismissed: () => stopAge(ui) });
}

/** Until then the server has the city, and the page begins anew. */
const DAWN_RETRY = 15;

/**
 * These fields outlast a single draw and are also changed from outside: LogTab, for one, clears
 * manageStatic when it takes over the left body.
 */
export class ManageTab implements LeftView {
  /** The section that is open. */
  mtab = 'main';
  /** The building that is run from the main view. */
  mbld = '';
  /** The sliders stand and only what is beside them is drawn anew. */
  manageStatic = false;
  /** The ranking of the wonders is unfolded, and what the server told of it. */
  wBoardOn = false;
  /**
   * Null while the answer is awaited. The type stays unknown because the answer is stored
   * unchecked; wonderBoard tests its form before it is drawn.
   */
  wBoard: unknown = null;
  /** Seconds until the New Age is tried again. */
  #dawn = 0;
  /** The day on which he has said in this visit that he means it. */
  #ageDay = '';
  /** City whose zone rules are shown: at first the one on screen. */
  zrTab: number;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.zrTab = isRealm(ui.s) ? 1 : 0;
    this.actions = {
      mtab: (value) => {
        // Set before the tab is opened, so that whatever is drawn by that action already finds the
        // section picked.
        this.mtab = value;
        ui.act('tab', 'manage');
      },
      mbld: (value) => {
        this.mbld = value;
      },
      ...commands(ui, 'edict', 'offer', 'project', 'wonder'),
      price: (factor) => {
        // A refused order ends here: the slider stays as it is, and no success is announced.
        if (!ui.order('price', { factor: Number(factor) })) return;
        // The slider shows it, should it be open.
        this.manageStatic = false;
        // Whoever has pressed it elsewhere finds the way back.
        const slider = { label: t('ui.tab.manage'), run: () => ui.act('mtab', 'main') };
        // Read after the order, so the message tells what the city now has: a priceMul of 0.8
        // gives the text for low prices with 80, while 1 and above give the other.
        const said = ui.s.priceMul < 1 ? 'ui.manage.priceLow' : 'ui.manage.priceSet';
        ui.toast(t(said, { n: fmtNum(100 * ui.s.priceMul) }), 'ok', slider);
      },
      ageNode: (node) => openModal(ui, ageNodeAskHtml(ui.home, node)),
      ageBuy: ordering((node) => {
        // The question is closed whether or not the purchase goes through; only the message
        // depends on the outcome.
        closeModal(ui);
        if (ui.order('ageBuy', { node, confirmed: ageFlag() })) ui.toast(t('age.toast.bought'), 'ok');
      }),
      wrank: () => this.#toggleWonders(),
      zrW: (value) => {
        this.zrTab = Number(value);
      },
      zrCap: ordering((value) => nextCap(ui, value)),
      zrMode: ordering((value) => nextMode(ui, value)),
      zrMoon: ordering((value) => {
        // The order speaks of on, the city of moonFree: on is sent as true where moonFree is true,
        // and as false where it is false or missing.
        const city = value === '1' ? ui.home.realm : ui.home;
        orderFor(ui, Number(value), 'zMoon', { on: city?.moonFree === true });
      }),
      ageAsk: () => askForAge(ui),
      ageGo: () => {
        // Noted before the attempt, so that the consent holds even if the start is refused now.
        // update can then try again on the same day without asking a second time.
        this.#ageDay = today(ui.home);
        const refusal = ui.onAge?.();
        if (refusal) ui.toast(refusal, 'err');
        else closeModal(ui);
      },
      ageStop() {
        stopAge(ui);
        if (ui.modalOpen) closeModal(ui);
      },
    };
  }

  /** The New Age that the lord has asked for begins in a calm moment, when nobody is out any more. */
  update(dt: number): void {
    // The countdown runs down on every call, even below zero, so the first attempt comes as soon
    // as the conditions allow. An age must have been called, the city on screen must not be a
    // guest's view, and peace must reign; newAgeError has the last word and must return null.
    const { ui } = this;
    this.#dawn -= dt;
    if (!ui.home.dusk || this.#dawn > 0 || ui.watching !== null || !ui.atPeace()) return;
    if (newAgeError(ui.home, ageFlag()) !== null) return;
    // Set before either path is taken, so that 15 seconds pass before another attempt, whatever
    // becomes of this one.
    this.#dawn = DAWN_RETRY;
    // Nothing brings the old one back: whoever has called it at an earlier visit is asked on the day on which it happens.
    if (this.#ageDay === today(ui.home)) ui.onAge?.();
    else if (!ui.queued.includes(this.#askAgain)) ui.later(this.#askAgain);
  }

  /** He may have called it off meanwhile. */
  readonly #askAgain = (): void => {
    // Runs from a queue, possibly well after update placed it there. Being a field and not a fresh
    // closure it stays the same function, which is how update finds it in ui.queued and avoids
    // adding it twice.
    if (this.ui.home.dusk) askForAge(this.ui);
  };

  render(): void {
    renderManage(this.ui);
  }

  #toggleWonders(): void {
    const { ui } = this;
    this.wBoardOn = !this.wBoardOn;
    if (!this.wBoardOn) return;
    // Each unfolding drops the earlier ranking, so the board shows as busy until a new answer
    // arrives and old figures are not taken for current ones.
    this.wBoard = null;
    // The answer arrives after the draw that followed the click, so dirty has to be set for it to
    // appear. Where onWonderRank is missing the whole chain is skipped and the board stays null.
    void ui.onWonderRank?.().then((board) => {
      this.wBoard = board;
      ui.dirty = true;
    });
  }
}
