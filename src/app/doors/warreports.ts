import { t } from '../../core/i18n';
import { moveFee } from '../../game/online/war';
import { call } from '../../net/api';
import type { ReportList } from '../../net/records/reports';
import { closeModal, openModal, refreshModal } from '../../windows/dialogs/frame';
import type { Behind } from '../../windows/doors';
import { protoOn } from '../../windows/proto';
import { dialogPlace, showAgain } from '../../windows/stepback';
import { fightFromReport } from '../../windows/war/fights';
import { warPlanHtml } from '../../windows/war/plan';
import { scoutReportHtml, warReportsHtml } from '../../windows/war/reports';
import { closeWindows } from '../../windows/window';
import type { Shell } from '../context';
import { tacticActions } from '../hud/tactics';
import { askReport, awaited, lastFight } from './fights';

/** The reports of battles and scouts, and the fights that they tell of. */

const REDRAW_S = 1;

async function askReports(): Promise<ReportList | null> {
  const answer = await call('fetchWarReports');
  return answer.err === undefined ? answer : null;
}

export function warReports(shell: Shell): Behind<'reports'> {
  const { ui, session } = shell;
  const now = (): number => session.serverNow();

  type Page = (data: ReportList | null) => string;
  const list: Page = (data) =>
    warReportsHtml(data, now(), protoOn('reports'), moveFee(ui.home), ui.windows.social?.inAlly());
  /** The reports themselves as far as the way back goes: whoever leaves now isn't led to them. */
  const loading: Page = () => `<h2>${t('war.rep.title')}</h2><p class="muted">${t('war.rep.loading')}</p>`;
  const plan: Page = (data) => warPlanHtml(data, now(), moveFee(ui.home));
  const isOpen = (): boolean => ui.modalOpen && ui.pxModal?.k === 'reports';
  let shown = list;
  /** What the open page shows, and its markup. */
  let data: ReportList | null = null;
  let drawn = '';
  let wait = 0;

  function show(page: Page, news: ReportList | null): void {
    shown = page;
    data = news;
    drawn = page(data);
    openModal(ui, drawn);
    ui.pxSet(
      'reports',
      () => redraw(news),
      'cxrepbox',
      () => void open(),
    );
  }

  /** The open page after a change of its layout or its news, at the place where the player was reading. */
  function redraw(news: ReportList | null): void {
    const { scrollTop } = ui.modalBox;
    show(shown, news);
    ui.modalBox.scrollTop = scrollTop;
  }

  /** What the lord has settled is marked on the open page, and a battle that has ended meanwhile stands there, too. */
  async function renew(): Promise<void> {
    const news = isOpen() ? await askReports() : null;
    if (news && isOpen()) redraw(news);
  }
  let last = session.news.last.war?.lastReport ?? 0;
  session.listen('war', ({ lastReport = 0 }) => {
    if (lastReport > last) void renew();
    last = lastReport;
  });

  async function open(): Promise<void> {
    closeWindows();
    show(loading, null);
    const news = await askReports();
    // Whoever has closed it meanwhile doesn't want it any more.
    if (isOpen() && shown === loading) show(list, news);
  }

  async function openReport(id: number): Promise<void> {
    const place = dialogPlace(ui);
    const back = isOpen() ? () => showAgain(place) : undefined;
    const report = await awaited(shell, askReport(id));
    if (!report) return ui.toast(t('war.rep.err'), 'err');
    if (report.intel) return openModal(ui, scoutReportHtml(report, now()));
    const { side, won = false, boss, nest, car } = report;
    if (boss === undefined && nest === undefined && !car) ui.track('report_open', { side, won });
    shell.fights?.tell(fightFromReport(report), back);
  }

  return {
    open: () => void open(),
    /** How long ago each battle was follows the clock. */
    update(dt) {
      wait += dt;
      if (wait < REDRAW_S || !isOpen()) return;
      wait = 0;
      drawn = refreshModal(ui, shown(data), drawn);
    },
    actions: {
      reports: { waits: true, run: () => void open() },
      warPlan: async () => show(plan, await askReports()),
      report: (id) => void openReport(Number(id)),
      async lastFight(what) {
        const fight = await awaited(shell, lastFight(shell.fights, what));
        if (fight) shell.fights?.tell(fight);
        else void open();
      },
      revenge(city) {
        ui.track('revenge');
        closeModal(ui);
        ui.act('scoutRaid', city);
      },
      ...tacticActions(ui, renew),
    },
  };
}
