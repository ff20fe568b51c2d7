/*
 * Puts the designer's window together: a head with level and tabs, and the page of the open tab
 * below. panelHtml is the way in; without a city or a court it returns the introduction instead,
 * so the other functions can rely on both. The pages come from the table BODIES, by the id of the
 * tab.
 */
import { esc } from '../../../core/esc';
import { t } from '../../../core/i18n';
import { hallLevel } from '../../../core/state/city';
import { COURT_MAX_LV } from '../../../core/tables/courtgrid';
import { fmtClock } from '../../../core/timefmt';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import {
  COURT_HALL,
  COURT_OPEN_PRICE,
  courtOpen,
  drawBlock,
  SIEGE_DUE,
  stoneCap,
  stoneFull,
  stoneLvCap,
  stoneLvPrice,
  stoneOpenPart,
} from '../../../game/court/court';
import { cxChip, cxTabs, cxWinTop } from '../../../windows/kit/kit';
import { DESIGNER_TABS, type DesignerTab } from './actions';
import type { CourtDesigner } from './designer';
import { editHtml } from './layouttab';
import { goldText, key, levelText, para, upgradeKey, warning } from './pieces';
import { attackHtml, rankHtml } from './siegetabs';
import { stoneHtml } from './stonetab';
import { guardsHtml, teamHtml } from './teamtabs';
import { towersHtml } from './towerstab';
import { trialHtml } from './trialtab';

/** The side of the designer that is read and pressed. */

function introHtml(city: City | null): string {
  // Without a city, too, the hall is named as what is needed.
  const build =
    city && courtOpen(city)
      ? key('open', '', t('kk.ui.build', { gold: goldText(COURT_OPEN_PRICE) }), { cls: 'gold' })
      : warning(t('kk.err.hall', { n: COURT_HALL }));
  return `${para(t('kk.ui.intro'), '')}${build}`;
}

function levelControl(city: City, { lv }: Court): string {
  // The highest level is tested first, so a finished court doesn't show a lock. After that the
  // hall sets the cap, and only below it is a price shown.
  if (lv >= COURT_MAX_LV) return cxChip('', t('kk.ui.maxLv'));
  if (lv >= stoneLvCap(hallLevel(city))) return cxChip('🔒', '', t('kk.err.cap', { n: lv - 1 }));
  return upgradeKey('up', '', `⬆ ${levelText(lv + 1)}`, stoneLvPrice(lv + 1), city.treasury);
}

/** What the stone holds, for the tabs that speak of something else. */
function poolLine(city: City, court: Court): string {
  // A stock below zero is shown as 0.
  const [pool, cap] = [Math.max(0, court.st), stoneCap(city, court)];
  const full = stoneFull(city, court);
  const { lk, lkBy } = court;
  // Only with a known besieger is there a name and a clock; otherwise the short text for a locked
  // stone stands in.
  const besieger = lkBy && `${t('kk.st.lockShortBy', { foe: esc(lkBy) })} · ${fmtClock(lk ?? 0)}`;
  // One state is shown, the most pressing first: locked, then an announced siege, then a full
  // stone, and last the part that lies open.
  const state = lk
    ? `<span class="warn">⚠ ${besieger || t('kk.st.lockShort')}</span>`
    : court.an
      ? `<span class="warn">${t('kk.st.anShort', { foe: esc(court.anBy || '?') })} · ${fmtClock(court.an - SIEGE_DUE)}</span>`
      : full
        ? `<span class="warn">${t('kk.st.fullShort')}</span>`
        : `<span class="muted">🔓 ${goldText(stoneOpenPart(court))}</span>`;
  // Anything truthy here blocks the draw key. It turns green only if nothing blocks it and the
  // stone is full, when drawing matters most.
  const dis = drawBlock(court);
  const draw = key('draw', 'all', `⬇ ${t('kk.st.draw')}`, { dis, cls: !dis && full ? 'green' : '' });
  return `<div class="kkpool" title="${esc(t('kk.st.tip'))}"><b>💰 ${goldText(pool)} / ${goldText(cap)}</b>${state}${draw}</div>`;
}

function headHtml(city: City, court: Court, tab: DesignerTab): string {
  const tabs = DESIGNER_TABS.map(({ id, icon }) => [id, `${icon} ${t(`kk.tab.${id}`)}`] as const);
  const chips = `${cxChip('', levelText(court.lv))}${levelControl(city, court)}`;
  return cxWinTop(`🪨 ${t('kk.title')}`, chips, 'k', { tabs: cxTabs('k', 'tab', tab, tabs) });
}

/**
 * The Record type demands a page for each tab id, so a new tab without one doesn't compile. A page
 * may take fewer arguments than it is given.
 */
const BODIES: Readonly<Record<DesignerTab, (designer: CourtDesigner, city: City, court: Court) => string>> = {
  stone: stoneHtml,
  edit: editHtml,
  towers: towersHtml,
  guards: guardsHtml,
  team: teamHtml,
  trial: trialHtml,
  attack: attackHtml,
  rank: rankHtml,
};

/** The window's head with its tabs, and the page below. */
export function panelHtml(designer: CourtDesigner): readonly [head: string, body: string] {
  const { city, tab } = designer;
  const court = city?.kk;
  if (!city || !court) return [cxWinTop(`🪨 ${t('kk.title')}`, '', 'k', { info: false }), introHtml(city)];
  // The stone tab goes without this line, since the stone is its own subject.
  const pool = tab === 'stone' ? '' : poolLine(city, court);
  return [headHtml(city, court, tab), `${pool}${BODIES[tab](designer, city, court)}`];
}
