import { t } from '../../../core/i18n';
import {
  COURT_PRIORITIES,
  COURT_TOWER_KINDS,
  COURT_TRAP_KINDS,
  COURT_TRAPS,
  isTower,
  isTrap,
  KK_ALLOWANCE,
  kkLurkMax,
  kkTrapOpen,
} from '../../../core/tables/courtgrid';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import { courtErrText, courtTowerKinds, courtTowerLevel, layoutSaveError } from '../../../game/court/court';
import { COURT_PRESETS } from '../../../game/court/courtgen';
import type { CourtKind } from '../../../game/court/siege/types';
import { cxHead, cxIconButton } from '../../../windows/kit/kit';
import type { CourtDesigner } from './designer';
import { kindName, kindWhy } from './edit';
import { ITEM_ICONS } from './icons';
import { choice, key, levelText, para, row, shortName, warning } from './pieces';
import { type CourtPlan, EDIT_TOOLS, type LayoutCounts, layoutCounts, WALL_KINDS } from './plan';

/** The tools of the drawing board, and what each needs to be told. */

const PALETTE: readonly CourtKind[] = [...COURT_TOWER_KINDS, 'store', 'barracks', ...COURT_TRAP_KINDS];

/** What is still unsaved, and whether it can be saved; the last step can be taken back beside it. */
function draftHtml({ draft, undo }: CourtPlan, city: City, court: Court): string {
  if (!draft) return '';
  const error = layoutSaveError(city, court, draft);
  const verdict = error ? warning(courtErrText(error)) : para(`✓ ${t('kk.ui.valid')}`, 'good');
  const keys = row(
    key('save', '', `💾 ${t('kk.ui.save')}`, { cls: 'gold', dis: error !== '' }),
    key('undo', '', '↶', { dis: undo.length === 0, title: t('kk.ui.undo') }),
    key('revert', '', t('kk.ui.revert')),
  );
  return `<div class="kkdraft">${verdict}${keys}</div>`;
}

function usedOf(kind: CourtKind, counts: LayoutCounts, lv: number): string {
  const most = KK_ALLOWANCE(lv);
  if (isTower(kind)) return `${counts.per[kind] ?? 0}/${most.per}`;
  if (kind === 'lurk') return `${counts.lurk}/${kkLurkMax(lv)}`;
  if (isTrap(kind)) return `${counts.trap}/${most.trap}`;
  return kind === 'store' ? `${counts.store}/${most.store}` : `${counts.barracks}/${most.barr}`;
}

function paletteHtml(plan: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  const known = courtTowerKinds(city);
  const buttons = PALETTE.map((kind) => {
    const early = isTrap(kind) && !kkTrapOpen(kind, court.lv);
    const locked = isTower(kind) && !known.includes(kind);
    const note = early
      ? t('kk.ui.trapAt', { n: COURT_TRAPS[kind].lv })
      : locked
        ? '🔒'
        : usedOf(kind, counts, court.lv);
    const why = kindWhy(plan, kind, counts);
    const reason = why ?? (isTrap(kind) ? t(`kk.trd.${kind}`) : isTower(kind) ? t(`kk.td.${kind}`) : '');
    const title = reason ? `${kindName(kind)} · ${reason}` : kindName(kind);
    return cxIconButton('pick', kind, ITEM_ICONS[kind] ?? '', note, title, {
      ...{ at: 'k', on: plan.pick === kind, cls: why ? 'dim' : '' },
    });
  });
  const picked = isTrap(plan.pick) ? `kk.trd.${plan.pick}` : isTower(plan.pick) ? `kk.td.${plan.pick}` : '';
  const why = kindWhy(plan, plan.pick, counts);
  const about = `<b>${kindName(plan.pick)}</b> ${picked ? t(picked) : ''}`;
  return `<div class="kkpick">${buttons.join('')}</div>${para(about)}${why ? warning(why) : ''}${para(t('kk.ui.towers', { n: counts.tow, max: KK_ALLOWANCE(court.lv).tow }))}`;
}

function wallHtml({ wallK }: CourtPlan, { lv }: Court, { wall }: LayoutCounts): string {
  const kinds = WALL_KINDS.map((kind) => [kind, kindName(kind)] as const);
  return `<div class="kkrow">${choice('wallk', wallK, kinds)}<b>${wall}/${KK_ALLOWANCE(lv).wall}</b></div>${para(t('kk.ui.wallHint'))}`;
}

function guardHtml({ gsel, amb, layout }: CourtPlan, city: City, { g }: Court): string {
  if (g.length === 0) return `${warning(t('kk.ui.noGuards'))}${row(key('tab', 'guards', `🛡️ ${t('kk.tab.guards')}`))}`;
  const guards = g.map((id, i) => {
    const hero = city.heroes.find((one) => one.id === id);
    const posted = layout?.posts.some(({ u }) => u === i) ? ' 📍' : '';
    return key('gsel', i, `${i + 1}. ${hero ? shortName(hero) : '?'}${posted}`, { on: i === gsel });
  });
  return `${row(...guards)}${row(key('amb', '', `🫥 ${t('kk.ui.ambush')}`, { on: amb }))}${para(t('kk.ui.guardHint'))}`;
}

function chosenHtml({ layout, sel }: CourtPlan, court: Court): string {
  const item = layout?.items[sel];
  if (!item) return para(t('kk.ui.moveHint'));
  const name = `${ITEM_ICONS[item.k as CourtKind] ?? ''} ${kindName(item.k)}`;
  if (!isTower(item.k)) return `<div class="kkrow"><b>${name}</b></div>`;
  const priorities = COURT_PRIORITIES.map((pri) => [pri, t(`kk.tpri.${pri}`)] as const);
  const chosen = COURT_PRIORITIES.find((pri) => pri === item.pri);
  return `<div class="kkrow"><b>${name} · ${levelText(courtTowerLevel(court, item.k))}</b></div>${para(t('kk.ui.tpri'))}${choice('tpri', chosen, priorities)}`;
}

function toolHtml(plan: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  if (plan.tool === 'place') return paletteHtml(plan, city, court, counts);
  if (plan.tool === 'wall') return wallHtml(plan, court, counts);
  if (plan.tool === 'guard') return guardHtml(plan, city, court);
  return plan.tool === 'erase' ? para(t('kk.ui.eraseHint')) : chosenHtml(plan, court);
}

function plansHtml({ P }: Court): string {
  const slots = [0, 1, 2].map(
    (slot) =>
      `<span class="kkslot"><b>${slot + 1}</b>${key('psave', slot, '💾', { title: t('kk.ui.planSave') })}${key('pload', slot, '📂', { title: t('kk.ui.planLoad'), dis: !P[slot] })}</span>`,
  );
  return `${cxHead(t('kk.ui.plans'))}<div class="kkrow">${slots.join('')}</div>`;
}

export function editHtml({ plan, rings }: CourtDesigner, city: City, court: Court): string {
  const counts = layoutCounts(plan.layout ?? court.L);
  const tools = EDIT_TOOLS.map(({ id, icon }) => {
    const name = t(`kk.tool.${id}`);
    return cxIconButton('tool', id, icon, name, name, { at: 'k', on: plan.tool === id });
  });
  const presets = row(
    ...COURT_PRESETS.map((preset) => key('preset', preset, t(`kk.preset.${preset}`))),
    key('auto', '', `✨ ${t('kk.ui.auto')}`),
    key('rings', '', `◎ ${t('kk.ui.rings')}`, { on: rings }),
  );
  return `<div class="kktools">${tools.join('')}</div>${draftHtml(plan, city, court)}${toolHtml(plan, city, court, counts)}${presets}${plansHtml(court)}`;
}
