/*
 * Draws the panel of a plot and, where nothing stands, the cards of what may be built there.
 * plotPanel is the way in: it first goes over to the building that covers the plot, hands occupied
 * plots to buildingPanel, and gives a hero's lot only its description. For other empty ground,
 * kindsFor and offeredKinds choose the kinds, buildMenu asks for what blocks each of them and
 * sorts them into now and later, and optionCard draws each card. The cards carry the build action,
 * and nothing is built here.
 */
import { housePicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { inheritLevel } from '../../core/formulas/formulas';
import { noGold } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import {
  COMMONS_PLOT,
  coveringPlot,
  isBuildPlot,
  isDoublePlot,
  isHomeLot,
  isRealmSlot,
  isWallSlot,
  OUTER_RING,
  PLOT_SLOTS,
  PORTAL_PLOT,
  pairAnchor,
} from '../../core/map/layout';
import { districtOpen, isRealm } from '../../core/state/city';
import {
  BUILDINGS,
  buildingCost,
  buildingDesc,
  buildingName,
  commonsLots,
  isBuilding,
} from '../../core/tables/buildings';
import { WARP_LEY_COST } from '../../core/tables/goods';
import { BUILDING_VARIANTS, TOWER_TYPES } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { buildDuration, COMMONS_HALL, fmtDuration, plotBuildBlock } from '../../game/town/build';
import { freeHomeLot, homeLotsOpen, homelessHeroes, homeNumber } from '../../game/town/homes';
import { REALM_HALL } from '../../game/town/lord';
import { horizonSilhouettes } from '../advice/horizon';
import { goalPrize, ordinaryKinds } from '../advice/steps';
import { firstName } from '../kit/kit';
import type { Ui } from '../ui';
import { buildingPanel } from './building';
import { crystalSource } from './crystals';
import { towerSight } from './extra';
import { bedsFull, desc, effectHere, sideHead, variantPlus } from './parts';

/** An empty plot and all that could stand there. */

const WALL_RING = 30;

// What is on offer

function kindsFor(city: City, plot: number): readonly string[] {
  // The special plots are tested before the ordinary list, which is only for ground that none of
  // these tests claims. An empty list means that the plot offers nothing in this city, as with the
  // portal plot in the realm.
  if (plot === PORTAL_PLOT) return isRealm(city) ? [] : ['warp'];
  if (plot === COMMONS_PLOT) return isRealm(city) ? [] : ['commons'];
  if (isHomeLot(plot)) return [];
  if (isWallSlot(plot)) return isRealm(city) ? TOWER_TYPES : [];
  if (isDoublePlot(plot)) return isRealm(city) ? ['mechworks'] : [];
  return ordinaryKinds(city);
}

function offeredKinds(city: City, plot: number): string[] {
  const stands = (kind: string): boolean => city.plots.some(({ type }) => type === kind);
  // A unique kind drops out once one stands anywhere in the city, even if it is still being built.
  // The mechworks needs two plots, so it is offered only where pairAnchor finds a partner; a
  // negative answer means none.
  return kindsFor(city, plot).filter(
    (kind) => !(BUILDINGS[kind]?.unique && stands(kind)) && !(kind === 'mechworks' && pairAnchor(city, plot) < 0),
  );
}

/** What the golden button, too, would have built. */
function suggestBuild(ui: Ui, kinds: readonly string[]): string | undefined {
  // Only the first building step of the agenda counts: 'build:inn' gives 'inn'. If that kind isn't
  // among those passed in, there is no suggestion, and later steps aren't tried.
  const asked = ui
    .agenda()
    .steps.find(({ key }) => key.startsWith('build:'))
    ?.key.slice('build:'.length);
  return kinds.find((kind) => kind === asked);
}

/**
 * One kind as it is offered on the chosen plot.
 */
interface Offer {
  readonly kind: string;
  /**
   * Where the building would really go. For the mechworks this is the anchor of the pair, which
   * may be the neighbour of the plot that was selected.
   */
  readonly target: number;
  /**
   * Undefined when it can be built right now, otherwise the reason as text for the player.
   */
  readonly block: string | undefined;
  readonly best: boolean;
}

function optionCard({ s, watching }: Ui, { kind, target, block, best }: Offer): string {
  const row = BUILDINGS[kind];
  const cost = buildingCost(kind, 1);
  // That gold is missing the price says.
  const told = block && block !== noGold(cost) ? block : '';
  const variant = isRealm(s) ? BUILDING_VARIANTS[kind] : undefined;
  // Only a realm variant that inherits looks up the old city's level; 0 means there is nothing to
  // take over, and the note is left out.
  const old = variant?.inherit && isBuilding(kind) ? inheritLevel(s, kind) : 0;
  const legacy = old > 0 ? ` · ${t('ui.build.inherit', { n: old })}` : '';
  const prize = goalPrize(s, kind);
  const parts = [
    best ? `<u class="brtag">★ ${t('ui.build.rec')}</u>` : '',
    housePicture(s, row?.icon ?? '', kind, 1),
    `<b>${buildingName(kind, isRealm(s))}<small>💰 ${fmtNum(cost)} · ⏱\u00a0${fmtDuration(buildDuration(s, kind, 1))}</small></b>`,
    `<span class="muted">${told || (kind === 'house' && bedsFull(s, kind)) || effectHere(s, kind, 1)}</span>`,
    variant && !told ? `<span>✦ ${variantPlus(kind, 1)}${legacy}</span>` : '',
    kind === 'mechworks' ? `<span>⬌ ${t('mech.ui.pairHint')}</span>` : '',
    kind === 'tower' ? towerSight(s, target, 1) : '',
    prize ? `<span>🎯 ${t('hud.goal')}: ${prize}</span>` : '',
  ];
  // While watching another city each card is disabled, even one that nothing blocks. The value on
  // the button joins plot and kind, such as '12:inn'.
  const off = block !== undefined || watching !== null;
  return `<button class="bopt${best ? ' brec' : ''}" data-act="build" data-v="${target}:${kind}" title="${esc(block ?? buildingDesc(kind, isRealm(s)))}"${off ? ' disabled' : ''}>${parts.join('')}</button>`;
}

function buildMenu(ui: Ui, plot: number): string {
  const { s } = ui;
  const { advRec, laterOpen } = ui.windows.side;
  const kinds = offeredKinds(s, plot);
  const found = kinds.map((kind) => {
    const target = kind === 'mechworks' ? pairAnchor(s, plot) : plot;
    return { kind, target, block: plotBuildBlock(s, target, kind) };
  });
  // Advice given for this plot beats the agenda's suggestion, but only while its kind is still on
  // offer here. It is taken even if something blocks it at the moment.
  const advised = advRec?.plot === plot && kinds.includes(advRec.type) ? advRec.type : undefined;
  // What only lacks gold is still a good idea; what can't stand here isn't.
  const sound = found.filter(({ kind, block }) => block === undefined || s.treasury < buildingCost(kind, 1));
  const best =
    advised ??
    suggestBuild(
      ui,
      sound.map(({ kind }) => kind),
    );
  const offers = found.map((offer): Offer => ({ ...offer, best: offer.kind === best }));
  // The recommended card stays among the first even when it is blocked, so it can't vanish behind
  // the fold. The sort then lifts it to the top and leaves the others in their order, as sorting
  // is stable.
  const now = offers.filter((offer) => offer.best || offer.block === undefined);
  const later = offers.filter((offer) => !now.includes(offer));
  now.sort((a, b) => Number(b.best) - Number(a.best));
  const cards = (list: readonly Offer[]): string => list.map((offer) => optionCard(ui, offer)).join('');
  // The fold appears only if both groups have cards. With 2 ready and 5 blocked, the 5 hide behind
  // the button; with none ready, all are shown at once and no button is needed.
  const split = now.length > 0 && later.length > 0;
  const fold = split
    ? `<button class="blater${laterOpen ? ' on' : ''}" data-act="blater">${laterOpen ? '▾' : '▸'} ${t('ui.build.later', { n: later.length })}</button>`
    : '';
  const all = !split || laterOpen;
  const ahead = isBuildPlot(plot) && later.length > 0 && all ? horizonSilhouettes(ui.home) : '';
  return `<div class="bopts">${cards(now)}${fold}${all ? cards(later) : ''}</div>${ahead}`;
}

// What kind of ground it is

/** Who builds next in the Outer District. */
function commonsInfo(city: City) {
  // The homeless hero with the most gold is next.
  const next = homelessHeroes(city).sort((a, b) => b.gold - a.gold)[0];
  if (!next) return t('ui.home.lotNoneHomeless');
  const n = homeNumber(freeHomeLot(city));
  return t('ui.home.lotNote', { n, name: esc(firstName(next)), gold: fmtNum(next.gold) });
}

function homeLot(city: City, plot: number): string {
  const n = homeNumber(plot);
  const open = homeLotsOpen(city);
  // The lots open in the order of their numbers: with 4 open, number 5 is closed. A closed lot
  // tells how many there can be at most and doesn't name the next builder.
  const closed =
    n > open
      ? `<p class="muted">${t('ui.plot.homeClosed', { open, max: commonsLots(BUILDINGS['commons']?.maxLevel ?? 0) })}</p>`
      : '';
  const next = !closed && districtOpen(city) ? `<p>🛖 ${commonsInfo(city)}</p>` : '';
  return sideHead('🏠', t('ui.plot.home'), t('ui.plot.homeSub', { n })) + desc(t('ui.plot.homeDesc')) + closed + next;
}

function whereabouts(plot: number): string {
  if (isWallSlot(plot)) return `🎯 ${t('def.view.slot')} · ${t('def.plot.slotHint')}`;
  if (isRealmSlot(plot)) return t('ui.plot.realmQuarter');
  // A plot without an entry counts as radius 0 and so as inner. The wall ring is asked first: a
  // radius of 31 lies by the wall, one of exactly 30 doesn't.
  const r = PLOT_SLOTS[plot]?.r ?? 0;
  return t(r > WALL_RING ? 'ui.plot.wallside' : r > OUTER_RING ? 'ui.plot.outer' : 'ui.plot.inner');
}

function ground(ui: Ui, plot: number): string {
  if (plot === PORTAL_PLOT) {
    return (
      sideHead('🌀', t('ui.plot.ancientGate'), t('ui.plot.ancientGateSub')) +
      desc(t('ui.plot.ancientGateDesc', { n: REALM_HALL })) +
      crystalSource(ui, WARP_LEY_COST[1])
    );
  }
  if (plot === COMMONS_PLOT) {
    const text = t('ui.plot.commonsDesc', { n: COMMONS_HALL, lots: commonsLots(1) });
    return sideHead('🏕️', t('ui.plot.commons'), t('ui.plot.commonsSub')) + desc(text);
  }
  const where = `${whereabouts(plot)} · ${t('ui.plot.num', { n: plot })}`;
  return sideHead('🏗️', t('ui.plot.empty'), where) + desc(t('ui.plot.emptyDesc'));
}

/** The panel of a plot: its building, or what may be built there. */
export function plotPanel(ui: Ui, plot: number): string {
  // A building on two plots is stored on one of them. Selecting the other leads to the same panel;
  // a negative answer means that the plot stands for itself, which is also what ends this call to
  // itself.
  const covering = coveringPlot(ui.s, plot);
  if (covering >= 0) return plotPanel(ui, covering);
  if (ui.s.plots[plot]?.type) return buildingPanel(ui, plot);
  return isHomeLot(plot) ? homeLot(ui.s, plot) : ground(ui, plot) + buildMenu(ui, plot);
}
