/*
 * Builds the markup of the chronicle: one page with the log, newest line first, and one with
 * achievements and legends. LogTab keeps which page is open; its tab buttons change that through
 * the logPage action, and render draws the page chosen. Log lines come from the city on screen, s,
 * while achievements and legends are read from home. The second page has two layouts, picked by a
 * proto switch, and both take their figures from the same helpers.
 */
import { esc } from '../../core/esc';
import { legendLevelBonus } from '../../core/formulas/cityrules';
import { fmtNum, t } from '../../core/i18n';
import { lineText } from '../../core/state/log';
import { CLASS_BY_ID, classTitle } from '../../core/tables/classes';
import { firstName } from '../../core/tables/names';
import { fmtClock } from '../../core/timefmt';
import type { City, Legend } from '../../core/types/city';
import { ACHIEVEMENTS, type Achievement, achLevel, achShownTier, achThreshold } from '../../game/goals/achievements';
import { fmtDuration } from '../../game/town/build';
import type { Actions } from '../action';
import { achTierLabel, barHtml, cxHead, levelLabel } from '../kit/kit';
import { protoOn } from '../proto';
import type { Ui } from '../ui';
import type { LeftView } from '../uitypes';

/** The city's chronicle: all that happened, and on a page of its own what the lord has reached and who became a legend. */

const TIERS = 4;
/**
 * Limits the rows drawn only; the bonus beside the heading is asked of the city and not summed
 * from these rows.
 */
const LEGENDS_SHOWN = 30;

interface Progress {
  def: Achievement;
  tier: string;
  label: string;
  text: string;
  /** Percent of the way to the next goal; nothing when there is none. */
  share?: number;
}

/**
 * Progress is measured from the goal last reached, not from zero: with goals of 10 and 50 and a
 * value of 20, level 1 gives (20 - 10) / (50 - 10), so 25 percent. Where no further goal exists
 * the share is left out, and the layouts take that as done.
 */
function progressOf(city: City, def: Achievement): Progress {
  const level = achLevel(city, def.id);
  // Levels above the fourth keep the class t4, while the label still gets the full level.
  const about = { def, tier: `t${Math.min(TIERS, level)}`, label: achTierLabel(level) };
  const next = achThreshold(def, level);
  if (next === undefined) return { ...about, text: t('ui.log.achDone') };
  const value = def.value(city);
  const before = level > 0 ? (achThreshold(def, level - 1) ?? 0) : 0;
  // The clamp holds the bar between empty and full when the value has fallen below the last goal
  // or run past the next.
  const share = Math.max(0, Math.min(1, (value - before) / (next - before)));
  return { ...about, text: `${def.what(next)} · ${fmtNum(value)}/${fmtNum(next)}`, share: share * 100 };
}

/**
 * Takes from the end, so it relies on legends being appended in order. The slice is a copy, which
 * keeps reverse from turning the city's own list around.
 */
const newest = ({ legends }: City): Legend[] => legends.slice(-LEGENDS_SHOWN).reverse();
const legendIcon = ({ cls }: Legend): string => CLASS_BY_ID[cls]?.icon ?? '🎖️';
const legendTitle = ({ cls, rank }: Legend): string => (CLASS_BY_ID[cls] ? classTitle(cls, rank) : '');

function deeds({ kills, bossKills, arenaWins, retired, joined }: Legend): string {
  const arena = arenaWins > 0 ? t('ui.legends.arena', { n: arenaWins }) : '';
  const served = t('ui.legends.served', { time: fmtDuration(retired - joined) });
  return t('ui.legends.kills', { kills: fmtNum(kills), bosses: bossKills }) + arena + served;
}

const tiersGot = (city: City) => {
  // Each achievement can give at most TIERS towards the maximum shown, so ten of them would read
  // as out of 40.
  const got = ACHIEVEMENTS.reduce((sum, { id }) => sum + achShownTier(city, id), 0);
  return t('ui.log.tiers', { got, max: TIERS * ACHIEVEMENTS.length });
};

/** Where a raid or a scout goes, and which moves he plays, is for its lord alone to know: a guest may be his foe. */
const MARCHES: readonly (string | undefined)[] = [
  ...['war.log.out', 'scout.log.out', 'car.log.rob'],
  ...['war.log.moves', 'war.log.movesFree'],
];

/**
 * The filter returns a new array, so the reversal leaves the stored log as it is. Escaping comes
 * after lineText has filled in the names, so that markup within a name is covered too.
 */
const entries = ({ s: { log }, watching }: Ui): string =>
  log
    .filter(({ k }) => watching === null || !MARCHES.includes(k))
    .map((line) => `<p class="${line.kind}"><span class="t">${fmtClock(line.t)}</span>${esc(lineText(line))}</p>`)
    .reverse()
    .join('');

function legendsHtml({ home }: Ui): string {
  if (home.legends.length === 0) return '';
  const rows = newest(home).map(
    (legend) =>
      `<div class="relic"><i>${legendIcon(legend)}</i><b>${esc(legend.name)}</b> <span class="muted">${levelLabel(legend.level)} ${legendTitle(legend)}</span><br><small>${deeds(legend)}</small></div>`,
  );
  const bonus = t('ui.legends.bonus', { n: legendLevelBonus(home) });
  return `<h3>${t('ui.legends.title')} <small class="muted">${bonus}</small></h3><div class="relics">${rows.join('')}</div>`;
}

function fameHtml(ui: Ui): string {
  const { home } = ui;
  const rows = ACHIEVEMENTS.map((def) => {
    // An achievement without a next goal has no share, and the default draws its bar full.
    const { tier, label, text, share = 100 } = progressOf(home, def);
    return `<div class="ach ${tier}"><i>${def.icon}</i><div><b>${def.name}</b> <span>${label}</span><br><small>${esc(text)}</small>${barHtml(share)}</div></div>`;
  });
  return `<h3>${t('ui.log.achievements')} <small class="muted">${tiersGot(home)}</small></h3><div class="achs">${rows.join('')}</div>${legendsHtml(ui)}`;
}

function fameK({ home }: Ui): string {
  const cards = ACHIEVEMENTS.map((def) => {
    const { tier, label, text, share } = progressOf(home, def);
    // The test is for undefined and not for zero: an achievement just begun has share 0 and must
    // still get its empty bar.
    const bar = share === undefined ? '' : barHtml(share);
    const done = share === undefined ? ' done' : '';
    return `<div class="cxac ${tier}${done}" title="${esc(`${def.name}: ${text}`)}"><i>${def.icon}</i><em>${label}</em><b>${def.name}</b>${bar}</div>`;
  });
  const legends = newest(home).map((legend) => {
    const title = esc(`${legendTitle(legend)} · ${deeds(legend)}`);
    return `<span class="cxdc" title="${title}">${legendIcon(legend)} <b>${esc(firstName(legend.name))}</b> <small>${levelLabel(legend.level)}</small></span>`;
  });
  const hall =
    legends.length > 0
      ? `${cxHead(t('ui.legends.title'), t('ui.legends.bonus', { n: legendLevelBonus(home) }))}<div class="cxlgd cxdcs">${legends.join('')}</div>`
      : '';
  return `${cxHead(t('ui.log.achievements'), tiersGot(home))}<div class="cxacs">${cards.join('')}</div>${hall}`;
}

const PAGES = ['log', 'achievements'] as const;

export class LogTab implements LeftView {
  page: (typeof PAGES)[number] = 'log';
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      logPage: (value) => {
        // Whatever is not the achievements page falls back to the log, so page holds nothing
        // outside PAGES.
        this.page = value === 'achievements' ? value : 'log';
      },
    };
  }

  tabs(): string {
    const button = (id: string): string =>
      `<button${id === this.page ? ' class="on"' : ''} data-act="logPage" data-v="${id}">${t(`ui.log.${id}`)}</button>`;
    return PAGES.map(button).join('');
  }

  render(): void {
    const { ui, page } = this;
    const cards = protoOn('log');
    // This page overwrites the left body, where the sliders of the management view may stand; with
    // the flag cleared, that view writes them anew at its next draw.
    ui.windows.manage.manageStatic = false;
    const log = `<div class="log${cards ? ' cxlog' : ''}">${entries(ui)}</div>`;
    ui.set(ui.leftBody, page === 'log' ? log : (cards ? fameK : fameHtml)(ui));
  }
}
