/*
 * Builds the markup of the drawing board: tool buttons, the state of the draft, the page of the
 * tool in hand, presets and plan slots. Nothing here changes the plan, the city or the court; the
 * functions read them and return strings, and a press is told only by the action and value that
 * its button carries. editHtml counts the layout on the board once and hands the counts down, so
 * the tool pages judge one and the same state. unsavedHtml lends the draft box to pages outside
 * the drawing board.
 */
import { capital, t } from '../../../core/i18n';
import {
  COURT_PRIORITIES,
  COURT_TOWER_KINDS,
  COURT_TOWER_STATS,
  COURT_TRAP_KINDS,
  COURT_TRAPS,
  courtAllowance,
  isTower,
  isTrap,
  lurkMax,
  towerFigures,
  trapFigures,
  trapOpen,
} from '../../../core/tables/courtgrid';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import {
  courtErrText,
  courtTowerKinds,
  courtTowerLevel,
  courtTowerPrice,
  layoutSaveError,
} from '../../../game/court/court';
import { COURT_PRESETS } from '../../../game/court/courtgen';
import type { CourtKind } from '../../../game/court/siege/types';
import { cxHead, cxIconButton } from '../../../windows/kit/kit';
import type { CourtDesigner } from './designer';
import { kindName, kindWhy } from './edit';
import { choice, key, kindPicture, levelText, para, row, shortName, upgradeKey, warning } from './pieces';
import { type CourtPlan, EDIT_TOOLS, type LayoutCounts, layoutCounts, WALL_KINDS } from './plan';

/** The tools of the drawing board, and what each needs to be told. */

/** What can be placed, by what it is for. */
const SHELVES: readonly (readonly [title: string, kinds: readonly CourtKind[]])[] = [
  ['kk.tab.towers', COURT_TOWER_KINDS],
  ['kk.k.trap', COURT_TRAP_KINDS],
  ['kk.title', ['store', 'barracks']],
];

/**
 * What is still unsaved, and whether it can be saved; the last step can be taken back beside it. A saved layout can become
 * wrong, too: a tower's building was torn down.
 */
function draftHtml({ draft, undo, older }: CourtPlan, city: City, court: Court): string {
  // Without a draft the saved layout is checked instead, which is how a layout that has become
  // wrong since it was saved still gets its warning.
  const error = layoutSaveError(city, court, draft ?? court.L);
  const offer = older ? `${para(t('draft.older'))}${row(key('older', '', t('draft.take')))}` : '';
  // No draft means nothing to save, undo or revert, so only the offer of the older draft and a
  // possible warning remain.
  if (!draft) return offer + (error && warning(courtErrText(error)));
  const verdict = error ? warning(courtErrText(error)) : para(`✓ ${t('kk.ui.valid')}`, 'good');
  // The error text itself is passed as what greys out the save key, so the verdict above and the
  // key can't disagree. Undo is grey while no step is on the stack.
  const keys = row(
    key('save', '', `💾 ${t('kk.ui.save')}`, { cls: 'gold', dis: error && courtErrText(error) }),
    key('undo', '', '↶', { dis: undo.length === 0, title: t('kk.ui.undo') }),
    key('revert', '', t('kk.ui.revert')),
  );
  return `<div class="kkdraft">${offer}${verdict}${keys}</div>`;
}

/** Nobody tries or attacks anything with a layout that isn't saved: that can be done here, too. */
export const unsavedHtml = (plan: CourtPlan, city: City, court: Court): string =>
  plan.draft ? warning(t('kk.ui.saveFirst')) + draftHtml(plan, city, court) : '';

/** How many of a kind there are, and may be. */
function usedOf(kind: CourtKind, counts: LayoutCounts, lv: number): readonly [n: number, max: number] {
  // The limits come from the level of the court, not from that of a single tower.
  const most = courtAllowance(lv);
  // This is the limit for one kind of tower. The limit for all towers together is a second one,
  // which goodsHtml checks by itself.
  if (isTower(kind)) return [counts.per[kind] ?? 0, most.per];
  // Must come before the isTrap line: layoutCounts counts a lurk among the traps as well, but it
  // has a maximum of its own, which would otherwise not be shown.
  if (kind === 'lurk') return [counts.lurk, lurkMax(lv)];
  if (isTrap(kind)) return [counts.trap, most.trap];
  if (kind === 'store') return [counts.store, most.store];
  // Wall, gate and moat share one count and one limit. The hq ends up here, too, with figures that
  // mean nothing for it; aboutHtml leaves them out.
  return kind === 'barracks' ? [counts.barracks, most.barr] : [counts.wall, most.wall];
}

const aboutText = (kind: CourtKind) =>
  isTrap(kind)
    ? t(`kk.trd.${kind}`, trapFigures(kind))
    : isTower(kind)
      ? t(`kk.td.${kind}`, towerFigures(kind))
      : t(`kk.bd.${kind}`);

/** What a thing does, how many there may be and what the next level costs, where it is chosen. */
function aboutHtml(kind: CourtKind, city: City, court: Court, counts: LayoutCounts, keys = ''): string {
  const tower = isTower(kind);
  // A tower has a level of its own, while everything else goes by the level of the court.
  const lv = tower ? courtTowerLevel(court, kind) : court.lv;
  const [n, max] = usedOf(kind, counts, court.lv);
  const facts = [
    tower ? t('kk.ui.reach', { n: COURT_TOWER_STATS[kind].r }) : '',
    kind === 'hq' ? '' : t('kk.ui.have', { n, max }),
  ].filter(Boolean);
  // A tower can't be raised past the court, nor while the city hasn't unlocked its kind. With a
  // tower at 4 and the court at 6, the key offers level 5 at the price of level 5; at 6 there is
  // no key.
  const next = tower && lv < court.lv && courtTowerKinds(city).includes(kind);
  const up = next
    ? upgradeKey('tup', kind, `⬆ ${levelText(lv + 1)}`, courtTowerPrice(kind, lv + 1), city.treasury)
    : '';
  const name = `${kindName(kind)}${isTrap(kind) ? '' : ` · ${levelText(lv)}`}`;
  const does = `<div><b>${name}</b><p>${aboutText(kind)}</p><small>${facts.join(' · ')}</small></div>`;
  return `<div class="kkabout">${kindPicture(kind, lv)}${does}${up || keys ? row(up, keys) : ''}</div>`;
}

/** The picked one tells all about itself in its place. */
function goodsHtml(kind: CourtKind, plan: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  // The reason why this kind can't be placed now, if there is one. It dims the button, which can
  // still be pressed: once picked, the kind shows the reason in words.
  const why = kindWhy(plan, kind, counts);
  if (plan.pick === kind) return `${aboutHtml(kind, city, court, counts)}${why ? warning(why) : ''}`;
  const early = isTrap(kind) && !trapOpen(kind, court.lv);
  const locked = isTower(kind) && !courtTowerKinds(city).includes(kind);
  const most = courtAllowance(court.lv).tow;
  // One more of this kind would be allowed, but no more towers at all.
  const towersFull = isTower(kind) && counts.tow >= most;
  // The first obstacle that applies is named: a trap the court's level hasn't opened, a tower the
  // city hasn't unlocked, then the limit for all towers. If none does, the note is used and
  // allowed, such as 2/3.
  const note = early
    ? t('kk.ui.trapAt', { n: COURT_TRAPS[kind].lv })
    : locked
      ? '🔒'
      : towersFull
        ? t('kk.ui.towers', { n: counts.tow, max: most })
        : usedOf(kind, counts, court.lv).join('/');
  const lv = isTower(kind) ? courtTowerLevel(court, kind) : court.lv;
  return `<button class="kkgood${why ? ' dim' : ''}" data-k="pick" data-v="${kind}">${kindPicture(kind, lv)}<b>${kindName(kind)}</b><small>${note}</small></button>`;
}

function paletteHtml(plan: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  const shelves = SHELVES.map(([title, kinds]) => {
    const goods = kinds.map((kind) => goodsHtml(kind, plan, city, court, counts));
    return `${cxHead(capital(t(title)))}<div class="kkpick">${goods.join('')}</div>`;
  });
  const towers = para(t('kk.ui.towers', { n: counts.tow, max: courtAllowance(court.lv).tow }));
  return `${shelves.join('')}${towers}`;
}

function wallHtml({ wallK }: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  // The pairs of value and label that choice expects.
  const kinds = WALL_KINDS.map((kind) => [kind, kindName(kind)] as const);
  return `${choice('wallk', wallK, kinds)}${aboutHtml(wallK, city, court, counts)}${para(t('kk.ui.wallHint'))}`;
}

function guardHtml({ gsel, amb, layout }: CourtPlan, city: City, { g }: Court): string {
  // Without guards there is nobody to post, so the only key leads to the tab where they are
  // chosen.
  if (g.length === 0) return `${warning(t('kk.ui.noGuards'))}${row(key('tab', 'guards', `🛡️ ${t('kk.tab.guards')}`))}`;
  // Guards are known by their place in g, not by the hero's id: the key carries that index, and a
  // post refers to it in u. A changed order in g would therefore change who stands at a post.
  const guards = g.map((id, i) => {
    // The id may belong to no hero of the city; the guard then keeps his number and shows a
    // question mark.
    const hero = city.heroes.find((one) => one.id === id);
    const posted = layout?.posts.some(({ u }) => u === i) ? ' 📍' : '';
    return key('gsel', i, `${i + 1}. ${hero ? shortName(hero) : '?'}${posted}`, { on: i === gsel });
  });
  return `${row(...guards)}${row(key('amb', '', `🫥 ${t('kk.ui.ambush')}`, { on: amb }))}${para(t('kk.ui.guardHint'))}`;
}

function chosenHtml({ layout, sel }: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  // With sel at -1 the lookup yields undefined, as it does for an index past the end, and the hint
  // is shown instead of an item.
  const item = layout?.items[sel];
  if (!item) return para(t('kk.ui.moveHint'));
  const kind = item.k as CourtKind;
  // The hq gets no key for removing it.
  const remove = kind === 'hq' ? '' : key('away', sel, `🧹 ${t('kk.ui.remove')}`, { cls: 'red' });
  const about = aboutHtml(kind, city, court, counts, remove);
  if (!isTower(kind)) return about;
  const priorities = COURT_PRIORITIES.map((pri) => [pri, t(`kk.tpri.${pri}`)] as const);
  // An item without a priority, or with an unknown one, leaves this undefined, and no option is
  // marked.
  const chosen = COURT_PRIORITIES.find((pri) => pri === item.pri);
  return `${about}${para(t('kk.ui.tpri'))}${choice('tpri', chosen, priorities)}`;
}

function toolHtml(plan: CourtPlan, city: City, court: Court, counts: LayoutCounts): string {
  if (plan.tool === 'place') return paletteHtml(plan, city, court, counts);
  if (plan.tool === 'wall') return wallHtml(plan, city, court, counts);
  if (plan.tool === 'guard') return guardHtml(plan, city, court);
  // What is left after the other tools is the move tool, whose page is about the chosen item.
  return plan.tool === 'erase' ? para(t('kk.ui.eraseHint')) : chosenHtml(plan, city, court, counts);
}

function plansHtml({ P }: Court, armed: string): string {
  const slots = [0, 1, 2].map((slot) => {
    // Saving and loading a slot take two presses. The first is remembered as action and slot: with
    // "psave:1" the save key of the slot labelled 2 shows the question mark, and no other key
    // does.
    const sure = (action: string): boolean => armed === `${action}:${slot}`;
    const save = key('psave', slot, sure('psave') ? '❓' : '💾', { title: t('kk.ui.planSave'), sure: sure('psave') });
    // An empty slot passes the reason why it can't be loaded, a filled one passes false.
    const load = key('pload', slot, sure('pload') ? '❓' : '📂', {
      title: t('kk.ui.planLoad'),
      dis: !P[slot] && t('kk.err.empty'),
      sure: sure('pload'),
    });
    return `<span class="kkslot"><b>${slot + 1}</b>${save}${load}</span>`;
  });
  return `${cxHead(t('kk.ui.plans'))}<div class="kkrow">${slots.join('')}</div>`;
}

export function editHtml({ plan, rings, armed }: CourtDesigner, city: City, court: Court): string {
  // The draft is counted if there is one, otherwise the saved layout.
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
  return `<div class="kktools">${tools.join('')}</div>${draftHtml(plan, city, court)}${toolHtml(plan, city, court, counts)}${presets}${plansHtml(court, armed)}`;
}
