/*
 * Draws the panel of a standing building. buildingPanel picks the way: the gate in the realm, a
 * hero's house, or one of the two layouts, depending on the 'bld' switch. For the house and the
 * layouts, factsOf first reads the plot into one Facts object, and the pieces are then drawn from
 * it, so both layouts agree on prices, time left and what is allowed. The layouts share the
 * helpers for figures, effects, help and blocks, and a rule changed there changes both. The result
 * is an HTML string whose buttons name actions for others to carry out.
 */
import { housePicture } from '../../art/pictures/lord';
import { altered, inheritLevel } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { isFixedPlot } from '../../core/map/layout';
import { isRealm } from '../../core/state/city';
import {
  BUILDINGS,
  type BuildingId,
  buildingCost,
  buildingDesc,
  buildingEffect,
  buildingName,
  buildingUpkeep,
  isBuilding,
} from '../../core/tables/buildings';
import type { Errand } from '../../core/tables/errands';
import { SAND_TIME } from '../../core/tables/goods';
import { BUILDING_VARIANTS } from '../../core/tables/tuning';
import { fmtClock } from '../../core/timefmt';
import type { City, Plot } from '../../core/types/city';
import { ASSIST_ASK_LEAST, ASSIST_MAX, ASSIST_SHARE } from '../../game/online/assist';
import {
  buildDuration,
  builderFreeIn,
  cancelRefund,
  FREE_FINISH,
  fmtDuration,
  moveCost,
  plotLevelCap,
  scrapValue,
  upgradeBlock,
} from '../../game/town/build';
import { goodCount } from '../../game/town/goods';
import { homeNumber } from '../../game/town/homes';
import { awayNote, skipButtons } from '../dialogs/speed';
import {
  barHtml,
  cxDesc,
  cxIconButton,
  errHtml,
  homeName,
  levelLabel,
  splitEmoji,
  statChip,
  statChips,
} from '../kit/kit';
import { protoOn } from '../proto';
import type { Ui } from '../ui';
import { type BuildingExtra, buildingExtra } from './extra';
import { gatePanel } from './gate';
import { bedsFull, button, effectHere, pair, pairs, sideHead, variantPlus } from './parts';

/** The panel of a building, in two layouts drawn from the same facts. */

interface Facts {
  /**
   * A snapshot for a single drawing. It ages with the city's clock and treasury, so it must be
   * gathered anew each time and not be kept.
   */
  readonly plot: number;
  readonly type: string;
  readonly level: number;
  /**
   * The highest level in the table, or 0 for a type that isn't in it, which then counts as fully
   * built.
   */
  readonly max: number;
  readonly name: string;
  readonly icon: string;
  readonly build: Plot['build'];
  /**
   * Seconds until the work ends, never below 0, and 0 as well when nothing is being built. Look at
   * build to tell the two apart.
   */
  readonly left: number;
  /** Percent of the work that is done. */
  readonly done: number;
  /**
   * Why the next level can't be started, or undefined when it can.
   */
  readonly block: string | undefined;
  readonly cost: string;
  readonly time: string;
  /** The castle's level while it holds the building back. */
  readonly cap: number | undefined;
  readonly movable: boolean;
  /**
   * Whether the building can be torn down, which stays true while a standing one is being
   * upgraded.
   */
  readonly scrap: boolean;
  /**
   * What this kind of building adds of its own: a chip, rows, actions and a part for the top, each
   * of which may be missing.
   */
  readonly extra: BuildingExtra;
}

function factsOf(ui: Ui, plot: number): Facts | undefined {
  const { s } = ui;
  const site = s.plots[plot];
  if (!site?.type) return;
  const { type, level, build } = site;
  const row = BUILDINGS[type];
  const max = row?.maxLevel ?? 0;
  const left = build ? Math.max(0, build.end - s.time) : 0;
  // Without work the whole is 1 and the rest 0, so the division below stays sound and done comes
  // out as 100. With 200 seconds in all and 50 left, done is 75.
  const whole = build ? (build.dur ?? buildDuration(s, type, build.to)) : 1;
  // Kept below only while the castle's limit lies under the top level and there are levels to go.
  // It is then set even if the building hasn't reached it: level 3 of 10 with a limit of 5 gives
  // 5.
  const cap = plotLevelCap(s, type);
  return {
    plot,
    type,
    level,
    max,
    name: buildingName(type, isRealm(s)),
    icon: row?.icon ?? '',
    build,
    left,
    done: Math.round((1 - left / whole) * 100),
    block: upgradeBlock(s, plot),
    cost: fmtNum(level < max ? buildingCost(type, level + 1) : 0),
    time: fmtDuration(buildDuration(s, type, level + 1)),
    cap: cap < max && level < max ? cap : undefined,
    movable: plot !== 0 && type !== 'warp' && !isFixedPlot(plot) && !build,
    // What doesn't stand yet is canceled, for all of its gold.
    scrap: plot !== 0 && type !== 'warp' && type !== 'commons' && !(build && level === 0),
    extra: buildingExtra(ui, plot),
  };
}

/** Only gold can be waited for; everything else that bars the upgrade is told. */
function blockLine(city: City, { plot, block, build, level, max }: Facts): string {
  // During work, and at the top level, there is no upgrade button whose block would need a word.
  if (!block || build || level >= max) return '';
  // The same question is put again with endless gold. If the answer changes, gold was what stood
  // in the way, and the line stays empty since the price already tells it.
  const rich = altered(city, { treasury: Number.POSITIVE_INFINITY });
  if (upgradeBlock(rich, plot) !== block) return '';
  // A third try takes the work off all plots as well. If nothing blocks any more, busy builders
  // were the only hurdle and the time until one is free is added. If the castle is too low, say,
  // the block remains and no time is promised.
  const idle = altered(rich, { plots: city.plots.map(({ build: _, ...site }) => site) });
  const free = upgradeBlock(idle, plot) ? '' : ` ${t('rira.now.builder', { time: fmtClock(builderFreeIn(city)) })}.`;
  return errHtml(block + free);
}

// Work under way

function helpButton(ui: Ui, { plot, build, left }: Facts): string {
  if (!build || !ui.windows.assist?.can()) return '';
  const { assist } = ui.windows;
  const request = assist.of(ui.w, plot);
  if (request) return `<span class="muted">🤝 ${t('assist.cnt', { n: request.n, max: ASSIST_MAX })}</span>`;
  // Too little time left hides the button here, while the selection bar shows its tile turned off.
  // A request that is already open has been handled above, so its count stays visible to the end.
  if (left < ASSIST_ASK_LEAST) return '';
  const title = t('assist.tileTitle', { pct: Math.round(ASSIST_SHARE * 100) });
  // The dis option takes either a text that gives the reason or a plain yes or no. Work marked in
  // build.a gives the text; a question still on its way merely locks the button.
  return button('assistAsk', plot, `🤝 ${t('assist.tile')}`, {
    cls: 'sm green',
    title,
    dis: build.a ? t('ally.err.dup') : assist.asking(ui.w, plot),
  });
}

/** Ways to have the work done sooner. */
function hurryButtons(ui: Ui, facts: Facts): string {
  const { plot, left } = facts;
  if (ui.watching !== null) return '';
  // Once the rest is short enough to finish for free, this is the only button, so nobody spends
  // sand or a skip on it.
  if (left <= FREE_FINISH) {
    const title = t('daily.ui.finishTitle', { n: FREE_FINISH / 60 });
    return button('finishNow', plot, t('daily.ui.finishNow'), { cls: 'sm gold', title });
  }
  // Sand is offered only when some is in store. The value names the good and its target together,
  // such as 'sand:7' for plot 7.
  const sand = goodCount(ui.s, 'sand');
  const pour =
    sand > 0
      ? button('useGood', `sand:${plot}`, t('ui.plot.sand', { min: SAND_TIME / 60, n: sand }), { cls: 'sm gold' })
      : '';
  // Who holds nothing that skips time is led to where it comes from.
  const skip = skipButtons(ui, plot) || button('speedUp', plot, `⏩ ${t('ui.sel.speedUp')}`, { cls: 'sm' });
  return pour + skip + helpButton(ui, facts);
}

/**
 * Level 0 under construction is a new building that can't be used yet; from level 1 on it is an
 * upgrade, and the building works on meanwhile.
 */
const workNote = ({ level }: Facts) => t(level === 0 ? 'ui.plot.opensWhenDone' : 'ui.plot.keepsWorking');

// Figures

/** What a building's panel counts besides its upkeep: the gold that it earns, and who is inside. Nobody pays where he only rests. */
type Takings = 'guests' | 'rest' | 'gold' | 'none';
// biome-ignore format: in rows, as they are built
const TAKINGS: Readonly<Record<BuildingId, Takings>> = {
  inn: 'guests', blacksmith: 'guests', armorer: 'guests', alchemist: 'guests', market: 'guests', temple: 'guests',
  academy: 'guests', tavern: 'guests', casino: 'guests', chapel: 'guests', workshop: 'guests',
  school: 'guests', gym: 'guests', track: 'guests', anvil: 'guests', merc: 'guests', epic: 'guests',
  mining: 'guests', mechworks: 'guests',
  home: 'rest', hearth: 'rest', commons: 'rest',
  townhall: 'gold', bank: 'gold', arena: 'gold', motel: 'gold',
  house: 'none', guild: 'none', lodge: 'none', monument: 'none', warp: 'none', lookout: 'none', beacon: 'none',
  bastion: 'none', warhall: 'none', research: 'none', spacetech: 'none',
  tower: 'none', ballista: 'none', flametower: 'none', frosttower: 'none', catapult: 'none', missile: 'none',
};

/**
 * The errands that make a hero a visitor. One who has the plot as his goal for some other reason
 * isn't counted.
 */
const VISITS: ReadonlySet<Errand> = new Set(['buy', 'rest', 'sleep', 'fun', 'gamble', 'sell', 'wed']);

/**
 * Heroes are counted by the goal they have, without a look at where they are standing.
 */
const visitorsOf = (city: City, plot: number): number =>
  city.heroes.filter(({ goal }) => goal.plot === plot && VISITS.has(goal.k)).length;

function figures(city: City, { plot, type, level, extra }: Facts, perMinute: string): string[] {
  const upkeep = buildingUpkeep(type, level);
  const revenue = city.plots[plot]?.revenue ?? 0;
  // A type that isn't a known building falls back to 'guests' and shows both chips. The upkeep
  // chip comes in every case.
  const takings = isBuilding(type) ? TAKINGS[type] : 'guests';
  return [
    statChip('🔧', t('ui.plot.upkeep'), `−${fmtNum(upkeep)}${perMinute}`, 'bad'),
    takings === 'none' || takings === 'rest' ? '' : statChip('💰', t('ui.plot.revenue'), `+${fmtNum(revenue)}`, 'good'),
    takings === 'none' || takings === 'gold' ? '' : statChip('👣', t('ui.plot.visitors'), visitorsOf(city, plot)),
    extra.c ?? '',
  ];
}

/** What the New Realm adds to a building that both cities know. */
function realmRows(city: City, type: string, level: number): string {
  // Outside the realm there is no variant and thus no extra rows, even for a building that has one
  // there.
  const variant = isRealm(city) ? BUILDING_VARIANTS[type] : undefined;
  if (!variant || !isBuilding(type)) return '';
  // The higher of the two levels is the one that works: an inherited 6 beside a built 2 gives 6.
  // The row is shown only for variants that inherit, and then also says when there is nothing to
  // take over.
  const old = inheritLevel(city, type);
  const legacy =
    old > 0
      ? t('ui.bx.inheritVal', { n: old, eff: Math.max(old, level) })
      : `<i class="muted">${t('ui.bx.inheritNone')}</i>`;
  const bonus = level > 0 ? `✦ ${variantPlus(type, level)}` : '—';
  return (variant.inherit ? pair(t('ui.bx.inherit'), legacy) : '') + pair(t('ui.bx.realmBonus'), bonus);
}

/** What the next level brings: only the New Realm's own bonus where the old city's building already gives the rest. */
function nextEffect(city: City, type: string, level: number): string {
  const plus = isRealm(city) ? variantPlus(type, level) : '';
  const effect = effectHere(city, type, level);
  // The common effect is dropped in two cases: a house when the beds are full already, or a realm
  // bonus beside an effect that equals the level before. With an inherited 6, going from 2 to 3
  // may change nothing but the bonus. Without a bonus an unchanged effect is still shown, so the
  // line isn't left empty.
  const idle = (type === 'house' && bedsFull(city, type)) || (plus && effect === effectHere(city, type, level - 1));
  return [idle ? '' : effect, plus && `✦ ${plus}`].filter(Boolean).join(' ');
}

/** In a line and colour of its own: it is no gain. */
function bedsWarning(city: City, type: string): string {
  const full = bedsFull(city, type);
  return full && `<div class="warn">${full}</div>`;
}

function aboutText(city: City, type: string): string {
  const variant = isRealm(city) && BUILDING_VARIANTS[type];
  const of = variant ? `<br>${t('ui.plot.variantOf', { name: buildingName(type) })}` : '';
  return buildingDesc(type, isRealm(city)) + of;
}

/**
 * At level 0 nothing stands yet, so there is no present effect to show.
 */
const seff = (city: City, type: string, level: number): string =>
  level > 0 ? `<div class="seff" title="${t('ui.plot.effect')}">${effectHere(city, type, level)}</div>` : '';

// Card layout

/** How much of the price lies in the treasury, while it isn't all. */
function savedBar({ treasury }: City, type: string, level: number): string {
  // Takes the level to be bought, not the present one. Rounding down keeps the mark short of full
  // until the price is there: 999 of 1000 gives 99%, and from 1000 on there is no mark.
  const share = treasury / buildingCost(type, level);
  return share < 1 ? `<u class="saved" style="--p:${Math.floor(100 * share)}%"></u>` : '';
}

function cardControls(ui: Ui, facts: Facts): string {
  const { plot, type, level, max, build, block, cost, time, movable, scrap } = facts;
  const { s, moveFrom } = ui;
  const { side } = ui.windows;
  const { cancelArm, demolishArm } = side;
  const buttons: string[] = [];
  // Canceling and upgrading share the first place, so there is one of them at most; at the top
  // level without work there is neither.
  if (build) {
    const gold = fmtNum(cancelRefund(s, plot));
    const armed = cancelArm === plot;
    const title = t('ui.plot.cancelTitle', { gold });
    buttons.push(
      cxIconButton('cancelBuild', plot, '✖️', t(armed ? 'ui.sel.sure' : 'ui.sel.cancel'), title, {
        on: armed,
        sure: armed,
        tag: `+${gold}`,
      }),
    );
  } else if (level < max) {
    const title = block ?? t('ui.plot.upgrade', { cost, time });
    const sure = side.isAsked('upgrade', plot);
    buttons.push(
      cxIconButton('upgrade', plot, '⬆️', t(sure ? 'ui.sel.sure' : 'ui.sel.upgrade'), title, {
        sure,
        tag: `💰${cost}${savedBar(s, type, level + 1)}`,
        dis: block !== undefined,
        cls: 'up',
      }),
    );
  }
  // The facts already rule out a move during work, so this can't stand beside the cancel button.
  if (movable) {
    const sure = side.isAsked('moveStart', plot);
    const o = { on: sure || moveFrom === plot, sure, tag: fmtNum(moveCost(s, plot)) };
    const label = t(sure ? 'ui.sel.sure' : 'ui.sel.move');
    buttons.push(cxIconButton('moveStart', plot, '↔️', label, t('ui.plot.moveTitle'), o));
  }
  if (plot === 0) {
    // The label brings its own emoji from the translation; the palette stands in where a text has
    // none.
    const [icon, label] = splitEmoji(t('cos.btn'));
    buttons.push(cxIconButton('cosm', undefined, icon || '🎨', label, t('cos.btnTitle')));
  }
  if (scrap) {
    const armed = demolishArm === plot;
    const gold = fmtNum(scrapValue(s, plot));
    // The warning colour comes only with the armed state. Before that the button looks like its
    // neighbours and names the gold that comes back.
    const o = { tag: `+${gold}`, ...(armed && { on: true, sure: true, cls: 'red' }) };
    const title = t('ui.plot.demolishTitle', { gold });
    buttons.push(cxIconButton('demolish', plot, '🧱', t(armed ? 'ui.sel.sure' : 'ui.sel.demolish'), title, o));
  }
  return `<div class="hka">${buttons.join('')}</div>`;
}

function cardWork(ui: Ui, facts: Facts): string {
  const { build, done, left } = facts;
  if (!build) return '';
  const bar = `<div class="hkbar cxwork"><i>🏗️</i><em>${levelLabel(build.to)}</em>${barHtml(done)}<span>⏳ ${fmtClock(left)}</span></div>`;
  const hurry = hurryButtons(ui, facts);
  // The row for hurrying is left out whole when there is no button for it, as when watching
  // another city, so no empty box remains.
  return `${bar}${awayNote(ui, facts)}${cxDesc(workNote(facts))}${hurry && `<div class="acts keep">${hurry}</div>`}`;
}

/** Where one gain ends and the next begins; what stands in brackets belongs to its own. */
const NEXT_GAIN = /[,;] (?![^(]*\))| (?=✦)/;

function cardNext(city: City, { plot, type, level, max, build, time }: Facts): string {
  // Nothing is announced at the top level or during work, where the work's own bar already names
  // the level to come.
  if (level >= max || build) return '';
  const next = level + 1;
  const gains = nextEffect(city, type, next).split(NEXT_GAIN);
  const words = `▲ ${levelLabel(next)} <span class="muted">· ⏱\u00a0${time}</span>${gains.map((gain) => `<p>${gain}</p>`).join('')}`;
  // The picture shows the coming level with the plot's present focus, so the player sees what the
  // building will look like.
  const picture = housePicture(city, '', type, next, city.plots[plot]?.focus);
  return `<div class="cxnext">${picture}<div>${words}${bedsWarning(city, type)}</div></div>`;
}

export function plotPanelK(ui: Ui, plot: number): string {
  const facts = factsOf(ui, plot);
  if (!facts) return '';
  const { s } = ui;
  const { type, level, max, name, icon, cap, build, extra } = facts;
  const star = level >= max ? '⭐ ' : '';
  const badges = [
    `<span>${star}${t('ui.plot.level', { n: level, max })}</span>`,
    cap === undefined ? '' : `<span title="${t('ui.plot.hallCap', { n: cap + 1 })}">🏰 ${cap}</span>`,
  ];
  // During work the picture is that of the level being built, while the badge beside it still
  // gives the present one.
  const picture = housePicture(s, icon, type, build?.to ?? level, s.plots[plot]?.focus);
  const head = `<div class="hkh">${picture}<div><b class="nm">${name}</b><div class="hkb">${badges.join('')}</div></div></div>`;
  const acts = extra.a && `<div class="acts keep">${extra.a}</div>`;
  // Orders and the line about blocks are only for one's own city; the facts, figures and effects
  // below are shown when watching too.
  const controls = ui.watching === null ? cardControls(ui, facts) + blockLine(s, facts) : '';
  const tiles = `<div class="cxg">${figures(s, facts, '').join('')}</div>`;
  const rows = pairs(realmRows(s, type, level) + (extra.r ?? ''));
  return [
    head,
    controls,
    cardWork(ui, facts),
    seff(s, type, level),
    cardNext(s, facts),
    extra.top ?? '',
    acts ?? '',
    tiles,
    rows,
    cxDesc(aboutText(s, type)),
  ].join('');
}

// Classic layout

function classicControls(ui: Ui, { plot, level, max, build, block, cost, time, movable, scrap, extra }: Facts): string {
  const { s, moveFrom } = ui;
  const { cancelArm, demolishArm } = ui.windows.side;
  const buttons: string[] = [];
  if (build) {
    const gold = fmtNum(cancelRefund(s, plot));
    const armed = cancelArm === plot;
    const label = t(armed ? 'ui.plot.cancelConfirm' : 'ui.plot.cancel', { gold });
    const title = t('ui.plot.cancelTitle', { gold });
    buttons.push(button('cancelBuild', plot, label, { cls: armed ? 'sm on' : 'sm', title, sure: armed }));
  } else if (level < max) {
    // The title is set only when something blocks the upgrade, because price and time already
    // stand in the button's label.
    const o = { cls: 'gold', title: block, dis: block !== undefined };
    buttons.push(button('upgrade', plot, t('ui.plot.upgrade', { cost, time }), o));
  }
  if (movable) {
    const o = { cls: moveFrom === plot ? 'sm on' : 'sm', title: t('ui.plot.moveTitle') };
    buttons.push(button('moveStart', plot, t('ui.plot.move', { cost: fmtNum(moveCost(s, plot)) }), o));
  }
  if (plot === 0) buttons.push(button('cosm', '', t('cos.btn'), { cls: 'sm', title: t('cos.btnTitle') }));
  if (scrap) {
    const sure = demolishArm === plot;
    const label = t(sure ? 'ui.plot.demolishConfirm' : 'ui.plot.demolish');
    const title = t('ui.plot.demolishTitle', { gold: fmtNum(scrapValue(s, plot)) });
    buttons.push(button('demolish', plot, label, { cls: 'red sm', title, sure }));
  }
  return `<div class="acts">${buttons.join('')}${extra.a ?? ''}</div>`;
}

function classicWork(ui: Ui, facts: Facts): string {
  const { build, done, left } = facts;
  if (!build) return '';
  const head = `🏗️ <b>${t('ui.plot.underConstruction', { n: build.to })}</b> · ${t('ui.plot.remaining', { time: fmtClock(left) })}`;
  const hurry = hurryButtons(ui, facts);
  return `<div class="nextlvl">${head}<br><small class="muted">${workNote(facts)}</small>${barHtml(done, 'prog')}${awayNote(ui, facts)}${hurry && `<div class="acts">${hurry}</div>`}</div>`;
}

function classicNext(city: City, { type, level, max, build }: Facts): string {
  // The top level is tested before the work, and here it gets a line of its own; the card layout
  // puts a star in its heading instead.
  if (level >= max) return `<div class="good">${t('ui.plot.maxLevel')}</div>`;
  if (build) return '';
  return `<div class="nextlvl"><b>${t('ui.plot.nextLevel', { n: level + 1 })}</b> ${nextEffect(city, type, level + 1)}${bedsWarning(city, type)}</div>`;
}

function plotPanelHtml(ui: Ui, plot: number): string {
  const facts = factsOf(ui, plot);
  if (!facts) return '';
  const { s } = ui;
  const { type, level, max, name, icon, cap, extra } = facts;
  const hall = cap === undefined ? '' : ` <span class="muted">${t('ui.plot.hallCap', { n: cap + 1 })}</span>`;
  return [
    sideHead(icon, name, t('ui.plot.level', { n: level, max }) + hall),
    extra.top ?? '',
    ui.watching === null ? classicControls(ui, facts) + blockLine(s, facts) : '',
    classicWork(ui, facts),
    seff(s, type, level),
    statChips(...figures(s, facts, t('ui.top.perMin'))),
    pairs(realmRows(s, type, level) + (extra.r ?? '')),
    classicNext(s, facts),
    `<div class="desc">${aboutText(s, type)}</div>`,
  ].join('');
}

// Houses of heroes

/** A hero's house is his own: the lord only looks at it. */
function homePanel(ui: Ui, plot: number): string {
  const facts = factsOf(ui, plot);
  if (!facts) return '';
  const { s } = ui;
  // Cost, block, move and scrap are left aside on purpose: without them no button can slip into a
  // house that isn't the lord's to change.
  const { type, level, max, icon, build, left, done, extra } = facts;
  const sub = `${t('ui.plot.level', { n: level, max })} · ${t('ui.plot.homeSub', { n: homeNumber(plot) })}`;
  // A house at level 0 is being built for the first time; from level 1 on the same work counts as
  // an extension and is worded so.
  const work = build
    ? `<div class="nextlvl"><b>${t(level === 0 ? 'ui.home.stBuild' : 'ui.home.stGrow')}</b> · ${t('ui.plot.remaining', { time: fmtClock(left) })}${barHtml(done, 'prog')}</div>`
    : '';
  const next =
    level < max && !build
      ? `<div class="nextlvl"><b>${t('ui.plot.nextLevel', { n: level + 1 })}</b> ${buildingEffect(type, level + 1)}</div>`
      : '';
  const about = `<div class="desc">${buildingDesc(type)}</div>`;
  return sideHead(icon, homeName(s, plot), sub) + work + seff(s, type, level) + pairs(extra.r ?? '') + next + about;
}

/** The panel of a plot on which something stands. */
export function buildingPanel(ui: Ui, plot: number): string {
  const type = ui.s.plots[plot]?.type;
  // The machine has its special panel only in the realm; in the old city it goes through the
  // ordinary layouts. Houses must be caught before the layouts, which would give them controls.
  if (type === 'warp' && isRealm(ui.s)) return gatePanel(ui);
  if (type === 'home') return homePanel(ui, plot);
  return protoOn('bld') ? plotPanelK(ui, plot) : plotPanelHtml(ui, plot);
}
