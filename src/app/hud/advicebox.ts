import { esc } from '../../core/esc';
import { capital, t } from '../../core/i18n';
import { mapBoss } from '../../core/map/land';
import { isRealm } from '../../core/state/city';
import { buildingName } from '../../core/tables/buildings';
import { fmtClock } from '../../core/timefmt';
import { missionKind, missionTitle } from '../../game/missions/missions';
import { EDICTS } from '../../game/town/lord';
import { isPleasure, priced, reason, type Step } from '../../windows/advice/steps';
import { barHtml, levelLabel } from '../../windows/kit/kit';
import { adviceRow, callRow } from '../../windows/manage/advice';
import type { GameUi } from '../gameui';
import { agendaNow } from './agenda';

function timeRow(act: string, v: string, name: string, left: number, total: number): string {
  const filled = total > 0 ? (1 - Math.max(0, left) / total) * 100 : 100;
  return `<button class="arow" data-act="${act}" data-v="${v}"><span>${name}</span><span>${fmtClock(left)}</span>${barHtml(filled)}</button>`;
}

/** His squads on the road; the map shows where. */
function squadRows(ui: GameUi): string[] {
  const { me, marches = [] } = ui.war ?? {};
  return marches.flatMap(({ kind, from, n, state, boss, toName, depart, arrive, back = arrive, ret = arrive }) => {
    const out = state === 'out';
    if (from !== me || n <= 0 || (!out && state !== 'back')) return [];
    const [begun, end] = out ? ([depart, arrive] as const) : ([ret, back] as const);
    const foe = esc(boss === undefined ? toName : mapBoss(boss).name);
    const icon = kind === 'help' || kind === 'esc' ? '🤝' : '⚔️';
    return timeRow(
      'world',
      '',
      `${icon} ${out ? '→' : '←'} ${foe}`,
      (end - ui.serverNow()) / 1000,
      (end - begun) / 1000,
    );
  });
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

const stepRow = (step: Step, first: boolean): string =>
  `<div class="edict adv step"><div>${reason(step)}<button class="btn sm${first && !isPleasure(step) ? ' gold' : ''}" data-act="${step.way.act}" data-v="${esc(step.way.v)}">${priced(step)}</button></div></div>`;

/** What the goal card says first comes first here, too; behind it what else can be done, and what can't be done yet. */
function stepRows(ui: GameUi): string {
  const { goal, wait, castle, saving, steps, later } = agendaNow(ui);
  const [first, ...others] = steps;
  const now = first ? `<h3>${t('rira.now.now')}</h3>${stepRow(first, true)}` : '';
  const also = others.length
    ? `<h3>${t('rira.now.also')}</h3>${others.map((one) => stepRow(one, false)).join('')}`
    : '';
  const goalRow =
    goal && wait
      ? `<div class="edict adv"><i>🎯</i><div class="muted">${goal.text}<small>${capital(wait.line)}</small></div></div>`
      : '';
  // On a low screen the card has no room for it.
  const savingRow = saving && `<div class="edict adv"><i>💰</i><div class="muted">${saving}</div></div>`;
  const castleRow = castle && `<div class="edict adv"><i>🏰</i><div class="muted">${castle}</div></div>`;
  const rest =
    goalRow +
    castleRow +
    savingRow +
    later
      .slice(0, 2)
      .map((advice) => adviceRow(ui, advice))
      .join('');
  return now + also + (rest && `<h3>${t('rira.now.later')}</h3>${rest}`);
}

/** Whoever visits a city has no say in it. */
const adviceHtml = (ui: GameUi): string => (ui.watching === null ? callRow(ui) + stepRows(ui) : '');

/** The drop-down of the advisor: what he would do now, then what is under way. */
export function adviceBox(ui: GameUi): string {
  const advice = adviceHtml(ui) || `<h3>${t('ui.manage.advisor')}</h3><p class="muted">${t('hud.noAdvice')}</p>`;
  const rows =
    [...(ui.watching ? [] : squadRows(ui)), ...workRows(ui)].join('') || `<p class="muted">${t('hud.none')}</p>`;
  return `${advice}<h3>${t('hud.ongoing')}</h3>${rows}`;
}
