import { t } from '../core/i18n';
import { call } from '../net/api';
import { fightFromReport, raidDefenceLog } from '../net/panels/war/fights';
import { warPlanHtml } from '../net/panels/war/plan';
import { scoutReportHtml, warReportsHtml } from '../net/panels/war/reports';
import type { ReportList, WarReport } from '../net/panels/war/types';
import { openFight } from '../panels/dialogs/fight';
import { closeModal, openModal } from '../panels/dialogs/frame';
import type { FightRecord } from '../panels/fightrecord';
import { protoOn } from '../panels/proto';
import type { RaidBattle } from '../rules/raiddefence';
import type { Shell } from './context';

/** The reports of battles and scouts, and the fights that they tell of. */

async function askReports(): Promise<ReportList | null> {
  const answer = await call('fetchWarReports');
  return Array.isArray(answer['list']) ? (answer as unknown as ReportList) : null;
}

async function askReport(id: number): Promise<WarReport | null> {
  const answer = await call('fetchWarReport', { id });
  return answer.err ? null : (answer as unknown as WarReport);
}

export function wireWarReports(shell: Shell): void {
  const { ui, session } = shell;
  const now = (): number => session.serverNow();

  /** Shows a dialog that draws itself anew when the player changes its layout. */
  function show(html: () => string): void {
    openModal(ui, html());
    ui.pxSet('reports', () => show(html), 'cxrepbox');
  }

  ui.onReports = async () => {
    shell.closeOnlineWindows();
    openModal(ui, `<h2>${t('war.rep.title')}</h2><p class="muted">${t('war.rep.loading')}</p>`);
    const data = await askReports();
    show(() => warReportsHtml(data, now(), protoOn('reports')));
  };
  ui.onWarPlan = async () => {
    const data = await askReports();
    show(() => warPlanHtml(data, now()));
  };
  ui.onReport = async (id) => {
    const report = await askReport(Number(id));
    if (!report) return ui.toast(t('war.rep.err'), 'err');
    if (report.intel) return openModal(ui, scoutReportHtml(report, now()));
    const { side, won = false, boss, nest, car } = report;
    if (boss === undefined && nest === undefined && !car) ui.track('report_open', { side, won });
    openFight(ui, fightFromReport(report));
  };
  ui.onRevenge = (city) => {
    ui.track('revenge');
    closeModal(ui);
    ui.onScoutRaid?.(city);
  };

  shell.fights = {
    watchAction: (load) => ({
      label: t('war.toast.watch'),
      async run() {
        const record = (await load()) as FightRecord | null;
        if (record) openFight(ui, record);
      },
    }),
    // Battles are told in the dialog; nothing plays by itself over the city.
    showLiveFight: () => {},
    defence: (result, foe, part) => raidDefenceLog(result as RaidBattle, foe, shell.name, part || 'treasury', now()),
    async report(id) {
      const report = await askReport(id);
      return report && fightFromReport(report);
    },
  };
}
