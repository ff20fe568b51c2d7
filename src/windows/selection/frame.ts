import { askPictures } from '../../art/pictures/pictures';
import { housingCap } from '../../core/formulas/cityrules';
import { altered, inheritLevel } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { buildingName, isBuilding } from '../../core/tables/buildings';
import type { SelectionKind } from '../../core/types/selection';
import { cancelRefund, FREE_FINISH, upgradeBlock } from '../../game/town/build';
import { withKey } from '../../settings/keys';
import { type Actions, ordering } from '../action';
import { cubePanelHtml } from '../cube/panel';
import { lookAtWork } from '../dialogs/speed';
import { PanelActionBar } from '../kit/panelbits';
import { paintFigures } from '../kit/portrait';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { heroBar, plotBar } from './bar';
import { plotPanel } from './build';
import { dungeonPanelHtml } from './dungeon';
import { bazaarPanel } from './gate';
import { heroPanel } from './hero';
import { monsterPanel } from './monster';
import { wallPanel } from './wall';
import { zonePanel } from './zone';

/** What the player has picked: a bar at the bottom, a panel at the side, or both. */

/**
 * Heroes and buildings are shown as a bar first. An empty plot has nothing to put there: it opens its build menu.
 */
export function compactSel(ui: Ui): boolean {
  const sel = ui.view.selected;
  return sel?.kind === 'hero' || (sel?.kind === 'plot' && Boolean(ui.s.plots[sel.id]?.type));
}

const heroOf = (ui: Ui, id: number) => ui.s.heroes.find((hero) => hero.id === id);

/** The body of a panel; nothing when the picked one is gone and the panel keeps what it shows. */
const PANELS: Readonly<Partial<Record<SelectionKind, (ui: Ui, id: number) => string | undefined>>> = {
  hero: (ui, id) => {
    const hero = heroOf(ui, id);
    return hero && heroPanel(ui, hero);
  },
  monster: (ui, id) => {
    const monster = ui.s.monsters.find((one) => one.id === id);
    return monster && monsterPanel(ui, monster);
  },
  plot: plotPanel,
  zone: zonePanel,
  bazaar: bazaarPanel,
  wall: wallPanel,
  tz: dungeonPanelHtml,
  kup: cubePanelHtml,
};

/** A class attribute that belongs to an explanation. */
const EXPLAINS = /class="(?:(?:desc|sst|cxd)(?=["\s])|(?:[^"]*\s)?sdx(?=["\s]))/;

function descButton(ui: Ui): string {
  const { sideDesc } = ui.windows.side;
  const title = t(sideDesc ? 'ui.sel.descHide' : 'ui.sel.descShow');
  return `<button class="sdinfo cxi${sideDesc ? ' on' : ''}" data-act="sideDesc" title="${title}">i</button>`;
}

function renderBar(ui: Ui, id: number, isHero: boolean): void {
  const hero = isHero ? heroOf(ui, id) : undefined;
  if (hero) {
    ui.set(ui.selbar, heroBar(ui, hero));
    paintFigures(ui.selbar);
  } else if (!isHero) ui.set(ui.selbar, plotBar(ui, id));
}

/** Without `full` only the bar is drawn anew, with its countdowns. */
export function renderSide(ui: Ui, full = true): void {
  const sel = ui.view.selected;
  if (!sel) return;
  const { side, selbar, root } = ui;
  const { sideFull } = ui.windows.side;
  const compact = compactSel(ui);
  const isHero = sel.kind === 'hero';
  // The hero's sheet takes the place of his card; a building's bar stays beside its panel.
  // A building that moves leaves the plots free to be tapped.
  const moving = ui.moveFrom >= 0;
  const barShown = compact && !moving && !(isHero && sideFull);
  const barClass = barShown ? `show ${sel.kind}` : '';
  const panelShown = !moving && (!compact || sideFull);
  const sinks = !panelShown && side.classList.contains('show');
  side.classList.toggle('hw', isHero);
  side.classList.toggle('show', panelShown);
  const rises = barShown && !isHero && (sinks || selbar.className !== barClass);
  if (selbar.className !== barClass) selbar.className = barClass;
  root.classList.toggle('selon', barShown);
  root.classList.toggle('hsel', barShown && isHero);
  if (barShown) renderBar(ui, sel.id, isHero);
  // What has just been begun isn't hidden by its own buttons.
  if (rises) ui.onPanelUp?.();
  if (!full || (compact && !sideFull)) return;
  const build = PANELS[sel.kind];
  const body = build ? build(ui, sel.id) : '';
  if (body === undefined) return;
  const close = `<button class="close" data-act="close" title="${withKey(t('ui.common.close'), 'close')}">✕</button>`;
  const info = EXPLAINS.test(body) ? descButton(ui) : '';
  ui.set(side, `${close}${info}<div class="body">${PanelActionBar(body)}</div>`);
  if (isHero) paintFigures(side);
  else askPictures(side);
}

/** Seconds after which he has seen that "Finish" has gone. */
const DONE_S = 6;

/** What the player has unfolded or armed in the panel of the selection. */
export class SidePanel implements UiWindow {
  /** The panel stands beside the bar. */
  sideFull = false;
  sideDesc = false;
  /** Plots whose next press tears down or gives up; -1 for none. */
  demolishArm = -1;
  cancelArm = -1;
  /** Dungeon whose gate opens with the next press though its talisman would probably be wasted; -1 for none. */
  gateArm = -1;
  /** Party that the next press disbands, with its name and all that it has done; -1 for none. */
  partyArm = -1;
  /** Plot where the work has only just ended by itself; -1 for none. */
  #doneOn = -1;
  /** What has been asked for since then, and where. */
  #asked = '';
  /** Plot with "Finish" in its bar; -1 for none. */
  #endsOn = -1;
  #doneFor = 0;
  /** Plot whose work he has ended himself; it stands a moment later. */
  #ownEnd = -1;
  /** Such plots, until their end has been told. */
  readonly finished = new Set<number>();
  /** What the advisor wants built, and where. */
  advRec: { plot: number; type: string } | null = null;
  /** Buildings of later castle levels are listed. */
  laterOpen = false;
  /** Material whose sources are shown. */
  mechMat = '';
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      close: () => {
        if (compactSel(ui)) this.sideFull = false;
        else ui.select(null);
      },
      deselect: () => ui.select(null),
      sideInfo: () => {
        this.sideFull = !this.sideFull;
        renderSide(ui);
        ui.onPanelUp?.();
      },
      sideDesc: () => {
        this.sideDesc = !this.sideDesc;
        ui.side.classList.toggle('sdesc', this.sideDesc);
      },
      blater: () => {
        this.laterOpen = !this.laterOpen;
      },
      mechMat: (value) => {
        this.mechMat = this.mechMat === value ? '' : value;
      },
      demolish: (value) => {
        const plot = Number(value);
        if (this.demolishArm !== plot) this.#warn(plot);
        this.#armed('demolishArm', plot, () => ui.order('demolish', { plot }));
      },
      cancelBuild: (value) => this.#armed('cancelArm', Number(value), (plot) => ui.order('cancelBuild', { plot })),
      finishNow: ordering((value) => {
        const plot = Number(value);
        if (!ui.order('finishNow', { plot })) return;
        lookAtWork(ui, plot);
        this.#ownEnd = plot;
        this.finished.add(plot);
      }),
      upgrade: ordering((value) => {
        const plot = Number(value);
        if (!this.asksFirst('upgrade', plot, !upgradeBlock(ui.s, plot))) ui.order('upgrade', { plot });
      }),
      tzAsk: (value) => this.#armed('gateArm', Number(value), (dungeon) => ui.order('tzOpen', { dungeon, prize: 0 })),
      ptDrop: (value) => this.#armed('partyArm', Number(value), (party) => ui.order('ptDrop', { party })),
    };
  }

  /** "Finish" lay in this bar a moment ago: the first press on what costs something there may have been for that, and only asks. */
  asksFirst(act: string, plot: number, free = true): boolean {
    const asks = free && this.#doneOn === plot;
    this.#doneOn = -1;
    this.#asked = asks ? `${act} ${plot}` : '';
    return asks;
  }

  /** The next press on it answers that. */
  isAsked(act: string, plot: number): boolean {
    return this.#asked === `${act} ${plot}`;
  }

  /** Another thing has been picked. */
  fold(): void {
    this.#doneOn = -1;
    this.#asked = '';
    this.#endsOn = -1;
    this.demolishArm = -1;
    this.cancelArm = -1;
    this.gateArm = -1;
    this.partyArm = -1;
    this.sideFull = false;
    this.sideDesc = false;
  }

  /** Notices when the work on what he has picked ends by itself. */
  update(dt: number): void {
    const { view, s } = this.ui;
    const plot = view.selected?.kind === 'plot' ? view.selected.id : -1;
    const build = s.plots[plot]?.build;
    const works = build !== undefined;
    this.#doneFor += dt;
    // The question was about that work, not about the next one there.
    if (!s.plots[this.cancelArm]?.build) this.cancelArm = -1;
    if (!works && plot >= 0 && plot === this.#endsOn) {
      this.#doneOn = plot === this.#ownEnd ? -1 : plot;
      this.#doneFor = 0;
    } else if (works || this.#doneFor > DONE_S) this.#doneOn = -1;
    // Its next level may end by itself.
    if (!s.plots[this.#ownEnd]?.build) this.#ownEnd = -1;
    // What he has skipped stands a moment later, and "Finish" never lay there.
    const left = works ? build.end - s.time : Number.POSITIVE_INFINITY;
    if (left > 0) this.#endsOn = left <= FREE_FINISH ? plot : -1;
  }

  /** What is lost besides the building that is to be torn down. */
  #warn(plot: number): void {
    const { ui } = this;
    const gold = cancelRefund(ui.s, plot);
    if (gold > 0) ui.toast(t('ui.plot.demolishWork', { gold: fmtNum(gold) }), 'err');
    const { type, level: n = 0 } = ui.s.plots[plot] ?? {};
    const beds = housingCap(altered(ui.s, { plots: ui.s.plots.filter((_, i) => i !== plot) }));
    const heroes = ui.s.heroes.length;
    if (beds < Math.min(heroes, housingCap(ui.s))) ui.toast(t('ui.plot.demolishBeds', { beds, n: heroes }), 'err');
    const { realm } = ui.home;
    if (isRealm(ui.s) || !realm || !type || !isBuilding(type) || inheritLevel(realm, type) === 0) return;
    const own = buildingLevel(realm, type);
    if (own > 0 && own < n) ui.toast(t('ui.plot.demolishRealm', { name: buildingName(type, true), n, own }), 'err');
  }

  /** The first press asks, the second one acts. */
  #armed(field: 'demolishArm' | 'cancelArm' | 'gateArm' | 'partyArm', id: number, act: (id: number) => void): void {
    const sure = this[field] === id;
    this[field] = sure ? -1 : id;
    if (sure) act(id);
  }
}
