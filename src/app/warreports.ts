import { t } from '../core/i18n';
import { call } from '../net/api';
import { fightFromReport, raidDefenceLog } from '../net/panels/war/fights';
import { warPlanHtml } from '../net/panels/war/plan';
import { scoutReportHtml, warReportsHtml } from '../net/panels/war/reports';
import type { ReportList, WarReport } from '../net/records/reports';
import { openFight } from '../panels/dialogs/fight';
import { closeModal, openModal } from '../panels/dialogs/frame';
import { protoOn } from '../panels/proto';
import type { RaidBattle } from '../rules/raiddefence';
import type { Shell } from './context';
import { wireTactics } from './tactics';

/** The reports of battles and scouts, and the fights that they tell of. */

async function askReports(): Promise<ReportList | null> {
  const answer = await call('fetchWarReports');
  return answer.err === undefined ? answer : null;
}

async function askReport(id: number): Promise<WarReport | null> {
  const answer = await call('fetchWarReport', { id });
  return answer.err === undefined ? answer : null;
}

export function wireWarReports(shell: Shell): void {
  const { ui, session } = shell;
  const now = (): number => session.serverNow();

  type Page = (data: ReportList | null) => string;
  const list: Page = (data) => warReportsHtml(data, now(), protoOn('reports'));
  const plan: Page = (data) => warPlanHtml(data, now());
  const isOpen = (): boolean => ui.modalOpen && ui.pxModal?.k === 'reports';
  let shown = list;

  function show(page: Page, data: ReportList | null): void {
    shown = page;
    openModal(ui, page(data));
    ui.pxSet('reports', () => showAgain(data), 'cxrepbox');
  }

  /** The open page after a change of its layout or its news, at the place where the player was reading. */
  function showAgain(data: ReportList | null): void {
    const { scrollTop } = ui.modalBox;
    show(shown, data);
    ui.modalBox.scrollTop = scrollTop;
  }

  // What the lord has settled is marked on the open plan.
  wireTactics(ui, async () => {
    const data = isOpen() ? await askReports() : null;
    if (data && isOpen()) showAgain(data);
  });

  ui.onReports = async () => {
    shell.closeOnlineWindows();
    openModal(ui, `<h2>${t('war.rep.title')}</h2><p class="muted repwait">${t('war.rep.loading')}</p>`);
    const data = await askReports();
    // Whoever has closed it meanwhile doesn't want it any more.
    if (ui.modalOpen && ui.modalBox.querySelector('.repwait')) show(list, data);
  };
  ui.onWarPlan = async () => {
    show(plan, await askReports());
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
        const record = await load();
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
