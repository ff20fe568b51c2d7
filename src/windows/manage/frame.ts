import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { PROJECT_HALL } from '../../game/town/lord';
import { cxDescState, tabLabel } from '../kit/kit';
import { isProtoPanel, type ProtoPanel, protoOn } from '../proto';
import type { Ui } from '../ui';
import { newMatch, renderArena } from './arena';
import { SECTIONS, type Section } from './manage';
import { renderMissions } from './missions';

const SUB_TABS = ['main', 'projects', 'kahya', 'last', 'zones', 'age', 'tok'] as const;
/** These share a button, and a second row of tabs. */
const PROJECT_GROUP: readonly string[] = ['projects', 'edicts', 'wonders'];

/** The screen whose layout switch decides how the open tab looks. */
export function pxLeft(ui: Ui): ProtoPanel | undefined {
  const id = ui.tab === 'manage' && ui.windows.manage.mtab !== 'main' ? ui.windows.manage.mtab : ui.tab;
  return isProtoPanel(id) ? id : undefined;
}

function subTabs(ui: Ui): string {
  const has = (id: keyof typeof SECTIONS | 'main'): boolean =>
    id === 'main' || (SECTIONS[id] as Section).open?.(ui) !== false;
  return SUB_TABS.filter(has)
    .map((id) => {
      const group = id === 'projects';
      const on = id === ui.windows.manage.mtab || (group && PROJECT_GROUP.includes(ui.windows.manage.mtab));
      const v = group && (ui.s.plots[0]?.level ?? 0) < PROJECT_HALL ? 'edicts' : id;
      return `<button${on ? ' class="on"' : ''} data-act="mtab" data-v="${v}">${t(id === 'main' ? 'ui.msub.city' : `ui.msub.${id}`)}</button>`;
    })
    .join('');
}

/** The New Realm has no arena; at home a dot tells of a match that nobody has seen. */
function arenaTab(ui: Ui): void {
  const button = ui.left.querySelector<HTMLElement>('.tabs [data-v="arena"]');
  if (!button) return;
  const hidden = isRealm(ui.s);
  button.style.display = hidden ? 'none' : '';
  if (hidden && ui.tab === 'arena') ui.tab = 'manage';
  ui.set(button, tabLabel(t('ui.tab.arena')) + (newMatch(ui) ? ' <span class="dot"></span>' : ''));
}

/** The hero whose sheet another tab has opened is gone: it is there again. */
function heroGone(ui: Ui): void {
  const { cameFrom, heroPick } = ui.windows.heroes;
  if (ui.tab === 'heroes' && cameFrom && !ui.s.heroes.some(({ id }) => id === heroPick)) ui.tab = cameFrom;
}

const VIEWS = {
  manage: (ui) => ui.windows.manage.render(),
  heroes: (ui) => ui.windows.heroes.render(),
  missions: renderMissions,
  arena: renderArena,
  log: (ui) => ui.windows.log.render(),
} as const satisfies Record<Ui['tab'], (ui: Ui) => void>;

/** A view that has just opened is read from its beginning; on a narrow screen its tab comes into sight. */
function showTabs(ui: Ui): void {
  const view = `${ui.tab}:${ui.tab === 'log' ? ui.windows.log.page : ui.windows.manage.mtab}`;
  if (ui.left.dataset.view === view) return;
  ui.left.dataset.view = view;
  ui.leftBody.parentElement?.scrollTo(0, 0);
  for (const button of ui.left.querySelectorAll(':is(.tabs, .sub) .on')) {
    button.scrollIntoView({ inline: 'center', block: 'nearest' });
  }
}

/** The management window: which tab is open, and its view. */
export function renderLeft(ui: Ui): void {
  heroGone(ui);
  arenaTab(ui);
  for (const button of ui.left.querySelectorAll<HTMLElement>('.tabs [data-act="tab"]')) {
    button.classList.toggle('on', button.dataset.v === ui.tab);
  }
  ui.set(ui.leftSub, ui.tab === 'manage' ? subTabs(ui) : ui.tab === 'log' ? ui.windows.log.tabs() : '');
  const screen = pxLeft(ui);
  const body = ui.leftBody;
  body.classList.toggle('cols', ui.tab !== 'heroes' && !(screen && protoOn(screen)));
  body.classList.toggle('cxon', cxDescState.on);
  body.parentElement?.classList.toggle('hsp', ui.tab === 'heroes');
  VIEWS[ui.tab](ui);
  showTabs(ui);
  const info = ui.left.querySelector('.wi');
  info?.classList.toggle('show', body.querySelector('.cxd') !== null);
  info?.classList.toggle('on', cxDescState.on);
}
