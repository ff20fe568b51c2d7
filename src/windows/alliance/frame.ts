import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import type { AllianceRecord } from '../../net/records/alliance';
import { cxChip, cxTabs, cxWinTop, type TabRow } from '../kit/kit';
import { growHtml, helpHtml, questsHtml } from './activity';
import { infoHtml, manageHtml, membersHtml } from './members';
import { ALLY_TABS, type AllianceView, type AllyTab, btn, isStaff, roleIcon, roleText } from './view';
import { warHtml } from './war';
import { hearthWaits, huntTabHtml } from './weekly';

/** A member's window: the name of his alliance, its tabs, and the one that is open. */

const TABS: Readonly<Record<AllyTab, (v: AllianceView, ally: AllianceRecord) => string>> = {
  info: infoHtml,
  members: membersHtml,
  help: helpHtml,
  quests: questsHtml,
  hunt: huntTabHtml,
  grow: growHtml,
  war: warHtml,
  manage: manageHtml,
};

function badgeOf(v: AllianceView, ally: AllianceRecord, tab: AllyTab): number {
  const { apps, role } = ally;
  if (tab === 'grow') return Number(hearthWaits(ally));
  if (tab === 'manage') return isStaff(role) ? apps.length : 0;
  if (tab === 'help') return v.helps;
  return tab === 'war' ? v.alarms : 0;
}

export function memberHtml(v: AllianceView, ally: AllianceRecord): string {
  const { tag, name, level, n, max, role } = ally;
  const title = `[${esc(tag)}] <span>${esc(name)}</span>`;
  const rows = ALLY_TABS.map((id): TabRow => [id, t(`ally.tab.${id}`), badgeOf(v, ally, id)]);
  const tabs = cxTabs('y', 'tab', v.tab, rows);
  const body = TABS[v.tab](v, ally);
  const map = `🧭 ${t('ally.toMap')}`;
  if (!v.cards) {
    const line = t('ally.head', { lv: level, n, max, role: roleText(role) });
    const foot = btn(v, 'map', v.me, map) + btn(v, 'close', '', t('ui.common.close'));
    return `<h2>🤝 ${title}</h2><p>${line}</p>${tabs}${body}<div class="acts">${foot}</div>`;
  }
  const icon = roleIcon(role);
  const chips = [
    cxChip('⭐', level, t('ally.level', { n: level })),
    cxChip('👥', `${n}/${max}`, t('ally.tab.members')),
    icon ? cxChip(icon, '', roleText(role)) : '',
    `<button class="cxdc" data-y="map" data-v="${v.me}" title="${esc(t('ally.toMap'))}">🧭</button>`,
  ];
  return cxWinTop(title, chips.join(''), 'y', { tabs }) + body;
}
