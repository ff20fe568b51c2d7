/*
 * Three window classes each hand a Dialog a function that returns markup, and register the action
 * that opens it. The guide alone keeps state of its own: the current page and the flag for a first
 * visit. Statistics pass through two steps: the city is first turned into plain records, then one
 * of two renderers turns the same records into markup, so a figure added to the list shows in both
 * looks. The pages link to each other through button actions, as the rules lead back to guide page
 * 0.
 */
import { esc } from '../../core/esc';
import { rootOf } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { MINUTE_S } from '../../core/spans';
import { TOP_INN } from '../../core/tables/buildings';
import { innAwayCap, innAwayRate, LAIR_BURST, RETIRE_LEVEL, RUNES_MAX } from '../../core/tables/tuning';
import { playedText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { ARENA_INTERVAL, GRAND_EVERY } from '../../game/battles/arena';
import type { Actions } from '../action';
import { cxInfoButton, cxStat, firstName, levelLabel, splitEmoji, type Tone } from '../kit/kit';
import { protoOn } from '../proto';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { closeModal } from './frame';
import { guideHtml, guidePage } from './guide';

/** Pages to read: the guide, the rules, the city's statistics. */

const okButton = (): string => button('closeModal', '', t('ui.common.ok'), { cls: 'gold' });

export class GuideWindow implements UiWindow {
  /** Page that is open, or that he has read last: there he goes on who comes back to it. */
  guidePage = 0;
  /** It has opened by itself, for a new lord who looks around alone. */
  guideFirst = false;
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'guide',
      html: () => {
        // Plot 0 does not count: the town is still bare when no other plot has a type. One
        // building on plot 3 makes this false, and outside a first visit it is false whatever
        // stands there.
        const bare = this.guideFirst && ui.home.plots.every(({ type }, i) => i === 0 || !type);
        return guideHtml(this.guidePage, this.guideFirst, ui.mp, bare);
      },
      box: () => 'guidebox',
      // The flag lasts for one visit only; once the dialog has closed, the guide opens as an
      // ordinary one.
      closed: () => {
        this.guideFirst = false;
      },
    });
    // The value is turned into a number first, and an empty one becomes page 0.
    this.actions = { guide: (value) => this.open(Number(value)) };
  }

  /**
   * A guide that is already open is closed before the page changes and the dialog opens again. The
   * imported guidePage function settles which page is kept, so the field may differ from the
   * argument. Tracking counts from one: page 0 is reported as p 1.
   */
  open(page = 0): void {
    const { ui } = this;
    if (this.win.isOpen) closeModal(ui);
    this.guidePage = guidePage(page);
    this.win.open();
    ui.track('guide_page', { p: this.guidePage + 1, first: this.guideFirst });
  }
}

// Rules

const RULES = 17;

function rulesHtml(): string {
  // Keyed by rule number from 1, not by array index. Spans are divided down to minutes or hours,
  // and the rate is a fraction turned into whole percent, so 0.256 would read 26. Taking the
  // numbers from the tables keeps the text in step with the game's tuning.
  const words: Readonly<Record<number, Record<string, number>>> = {
    8: { min: LAIR_BURST / MINUTE_S },
    10: { min: ARENA_INTERVAL / MINUTE_S, n: GRAND_EVERY },
    14: { n: RETIRE_LEVEL },
    15: { n: RUNES_MAX },
    17: {
      base: Math.round(innAwayCap(0) / 3600),
      max: Math.round(innAwayCap(TOP_INN) / 3600),
      pct: Math.round(innAwayRate(TOP_INN) * 100),
    },
  };
  // RULES must match the numbered texts: index 7 reads ui.help.li08 with the words under 8. Rules
  // without an entry get undefined and must have no placeholders to fill.
  const rules = Array.from({ length: RULES }, (_, i) => {
    const [icon, text] = splitEmoji(t(`ui.help.li${String(i + 1).padStart(2, '0')}`, words[i + 1]));
    return `<li><i>${icon}</i><span>${text}</span></li>`;
  });
  return `<h2>${t('ui.top.gameTitle')}</h2><p>${t('ui.help.intro')}</p><ul class="rules">${rules.join('')}</ul><p class="muted">${t('ui.help.controls')}</p><div class="acts">${button('guide', 0, `← ${t('guide.back')}`)}${okButton()}</div>`;
}

export class RulesWindow implements UiWindow {
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, { key: 'rules', html: rulesHtml, box: () => 'rulesbox' });
    this.actions = { rules: () => this.win.open() };
  }
}

// Statistics

interface Figure {
  readonly icon: string;
  /**
   * A translation key, which the renderers pass through t; a champion's label is translated
   * already.
   */
  readonly label: string;
  /**
   * Goes into the page as it stands, so it may hold markup, as the arena score does.
   */
  readonly value: string;
  /**
   * Used by the card look only; the classic one ignores it.
   */
  readonly tone?: Tone;
}

/**
 * The order of this list is the order on screen. Play time is text and the arena score is markup,
 * so these two are written out instead of going through row, which formats a single number. A lair
 * count that is missing shows as 0.
 */
function figuresOf(city: City): Figure[] {
  const { totals, time, worldBoss, lair, arena } = city;
  const played = playedText(time);
  const row = (icon: string, label: string, value: number, tone: Tone = ''): Figure => ({
    icon,
    label,
    value: fmtNum(value),
    tone,
  });
  return [
    { icon: '⏱️', label: 'ui.manage.playTime', value: played },
    row('💰', 'ui.manage.totalTax', totals.tax, 'goldc'),
    row('🛒', 'ui.stats.shopService', totals.shop + totals.service, 'goldc'),
    row('⚔️', 'ui.manage.kills', totals.kills),
    row('👑', 'ui.manage.bosses', totals.bosses),
    row('🐉', 'ui.stats.worldBoss', worldBoss.kills),
    row('🕳️', 'ui.stats.lairs', lair.destroyed ?? 0),
    {
      icon: '🏟️',
      label: 'ui.stats.arena',
      value: `<span class="good">${arena.wins}</span>–<span class="bad">${arena.losses}</span>`,
    },
    row('⚰️', 'ui.manage.deaths', totals.deaths, 'bad'),
    row('🚶', 'ui.gate.arrived', totals.arrived),
    row('💢', 'ui.stats.left', totals.left),
    row('🎖️', 'ui.stats.legends', rootOf(city).legends.length),
  ];
}

interface Champion {
  readonly label: string;
  readonly hero: Hero;
  readonly value: string;
}

function championsOf({ heroes }: City): Champion[] {
  // A tie keeps the hero who comes earlier in the list: levels 4, 7, 7 give the second hero.
  // Without heroes the result is undefined.
  const best = (measure: (hero: Hero) => number): Hero | undefined =>
    heroes.reduce<Hero | undefined>((top, hero) => (top && measure(top) >= measure(hero) ? top : hero), undefined);
  const rows = [
    { label: 'ui.stats.topLevel', hero: best(({ level }) => level), value: ({ level }: Hero) => levelLabel(level) },
    { label: 'ui.stats.topKills', hero: best(({ kills }) => kills), value: ({ kills }: Hero) => fmtNum(kills) },
    { label: 'ui.stats.topTax', hero: best(({ taxPaid }) => taxPaid), value: ({ taxPaid }: Hero) => fmtNum(taxPaid) },
  ];
  // Rows without a hero drop out, so a city with no heroes yields an empty list. With heroes
  // present all three rows appear, even if the best count is 0.
  return rows.flatMap(({ label, hero, value }) => (hero ? [{ label: t(label), hero, value: value(hero) }] : []));
}

function classicStats(figures: readonly Figure[], champions: readonly Champion[]): string {
  const cells = figures.map(({ label, value }) => `<div><b>${value}</b><em>${t(label)}</em></div>`);
  // The hero's name is escaped here, while the value is already formatted text.
  const lines = champions.map(({ label, hero, value }) => `<p>${label}: <b>${esc(hero.name)}</b> · ${value}</p>`);
  return `<h2>${t('ui.stats.title')}</h2><div class="sumgrid">${cells.join('')}</div>${lines.join('')}`;
}

function cardStats(ui: Ui, figures: readonly Figure[], champions: readonly Champion[]): string {
  const head = `<div class="cxmh"><b>${splitEmoji(t('ui.stats.title'))[1]}</b><span class="cxdcs"></span>${cxInfoButton(ui.cxOn)}</div>`;
  const tiles = figures.map(({ icon, label, value, tone = '' }) => cxStat(icon, t(label), value, { cls: tone }));
  const tops = champions.map(({ label, hero, value }) => {
    // The label's own emoji becomes the card's icon; a label without one gets the medal. The card
    // shows the first name, the title the full one.
    const [icon, text] = splitEmoji(label);
    const title = `${text}: ${hero.name} · ${value}`;
    return cxStat(icon || '🏅', text, esc(firstName(hero)), { sub: value, title });
  });
  // The second grid is left out when there are no champions, so no empty block remains.
  return `${head}<div class="cxg">${tiles.join('')}</div>${tops.length > 0 ? `<div class="cxg">${tops.join('')}</div>` : ''}`;
}

/**
 * Reads the city at each call, so the numbers are those of the moment the markup is built.
 */
function statsHtml(ui: Ui): string {
  const figures = figuresOf(ui.s);
  const champions = championsOf(ui.s);
  const body = protoOn('stats') ? cardStats(ui, figures, champions) : classicStats(figures, champions);
  const collection = button('collection', '', `📖 ${t('col.btn')}`);
  return `${body}<div class="acts">${collection}${okButton()}</div>`;
}

export class StatsWindow implements UiWindow {
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, { key: 'stats', html: () => statsHtml(ui), box: () => 'statbox' });
    this.actions = { stats: { waits: true, run: () => this.win.open() } };
  }
}
