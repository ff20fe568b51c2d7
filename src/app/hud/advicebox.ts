import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { buildingName } from '../../core/tables/buildings';
import { fmtClock } from '../../core/timefmt';
import { missionKind, missionTitle } from '../../game/missions/missions';
import { EDICTS } from '../../game/town/lord';
import { barHtml, levelLabel } from '../../windows/kit/kit';
import { adviceHtml } from '../../windows/manage/advice';
import type { GameUi } from '../gameui';

function timeRow(act: string, v: string, name: string, left: number, total: number): string {
  const filled = total > 0 ? (1 - Math.max(0, left) / total) * 100 : 100;
  return `<button class="arow" data-act="${act}" data-v="${v}"><span>${name}</span><span>${fmtClock(left)}</span>${barHtml(filled)}</button>`;
}

function workRows({ s }: GameUi): string[] {
  const rows: string[] = [];
  s.plots.forEach(({ type, build, builtAt }, i) => {
    if (!type || !build) return;
    const name = `🔨 ${buildingName(type, isRealm(s))} → ${levelLabel(build.to)}`;
    rows.push(timeRow('focusPlot', String(i), name, build.end - s.time, build.dur ?? build.end - builtAt));
  });
  for (const mission of s.missions.list) {
    if (!mission.out || mission.end === undefined) continue;
    const name = `${missionKind(mission).icon} ${esc(missionTitle(mission))}`;
    rows.push(timeRow('tab', 'missions', name, mission.end - s.time, mission.dur));
  }
  for (const { id, icon, name } of EDICTS) {
    const until = s.edicts[id]?.until ?? 0;
    if (until > s.time) rows.push(timeRow('tab', 'manage', `${icon} ${name}`, until - s.time, 0));
  }
  return rows;
}

/** The drop-down of the advisor: what is under way, then what he would do next. */
export function adviceBox(ui: GameUi): string {
  const rows = workRows(ui).join('') || `<p class="muted">${t('hud.none')}</p>`;
  const advice = adviceHtml(ui) || `<h3>${t('ui.manage.advisor')}</h3><p class="muted">${t('hud.noAdvice')}</p>`;
  return `<h3>${t('hud.ongoing')}</h3>${rows}${advice}`;
}
