import { t } from '../../core/i18n';
import { showDaily } from '../../panels/dialogs/daily';
import { closeModal } from '../../panels/dialogs/frame';
import { notifyAsked } from '../../panels/dialogs/offline';
import { claimAll, granted, spinShow } from '../../panels/dialogs/reward';
import type { ClaimName } from '../../rules/claims';
import { nameArgs } from '../../rules/commands';
import { FREEZE_MAX } from '../../rules/rewards';
import { type Action, type ActionTable, partsOf, redraw } from '../action';
import { goIn } from '../closeddoors';
import type { GameUi } from '../gameui';

/** A claim whose prize is shown. */
const claim =
  (name: ClaimName | 'dDouble'): Action =>
  (ui, value) =>
    granted(ui, name, ...nameArgs(name, partsOf(value)));

function skipTime(ui: GameUi, value: string): void {
  const [item, plot = -1] = partsOf(value);
  const kind = item === 'h6' ? 'h6' : 'h1';
  if (!ui.order('dSkip', { kind, plot: Number(plot) })) return;
  ui.toast(t('daily.toast.skipBuild', { h: kind === 'h6' ? 6 : 1 }), 'ok');
  redraw(ui);
}

function letIn(ui: GameUi, id: number, gift: boolean): void {
  ui.order('innOk', { guest: id, gift });
  ui.pxModal?.re();
}

function letAllIn(ui: GameUi): void {
  for (const guest of [...(ui.home.innQ ?? [])]) if (!ui.order('innOk', { guest: guest.id, gift: false })) break;
  ui.pxModal?.re();
}

/** What the report of the time away suggests: raise the castle, look at a zone, or build on a plot. */
function nextStep(ui: GameUi, value: string): void {
  closeModal(ui);
  const [step, id, type] = partsOf(value);
  if (step === 'hall') ui.select({ kind: 'plot', id: 0 }, true);
  else if (step === 'zone') ui.act('focusZone', String(id));
  else if (step === 'build') ui.act('advShow', `${id}:${type}`);
}

/** The question under the report: may the device call when the treasury is full? */
function answerNotify(ui: GameUi, value: string): void {
  notifyAsked(ui);
  if (value === '1') {
    ui.act('ntfPerm');
    ui.toast(t('notify.ask.thanks'), 'ok');
  }
  ui.pxModal?.re();
}

/** Dialogs: daily rewards, the time away, the inn, events, replays. */
export const dialogActions: ActionTable = {
  closeModal,

  innOk: (ui, value) => letIn(ui, Number(value), false),
  innGift: (ui, value) => letIn(ui, Number(value), true),
  innAll: letAllIn,
  innNo: (ui, value) => {
    ui.order('innNo', { guest: Number(value) });
    ui.pxModal?.re();
  },
  innBack: (ui, value) => {
    ui.order('innBack', { guest: Number(value) });
    ui.pxModal?.re();
  },

  backDo: nextStep,
  ntfAsk: answerNotify,
  redoBoard: (ui) => ui.act('tab', 'missions'),
  redoDaily: (ui) => {
    showDaily(ui);
    // It opens on what can be claimed; here the player was promised the quests.
    ui.dailyTab = 'quests';
    redraw(ui);
  },
  dDouble: claim('dDouble'),
  dDoubleAll: (ui) => {
    granted(ui, 'dDouble');
    claimAll(ui);
  },
  dLogin: claim('dLogin'),
  dPack: claim('dPack'),
  dPack2: claim('dPack2'),
  dChest: claim('dChest'),
  wChest: claim('wChest'),
  dQuest: claim('dQuest'),
  wQuest: claim('wQuest'),
  dSpin: (ui) => spinShow(ui),
  dSkip: skipTime,
  bagPick: (ui, value) => {
    ui.bagPick = value === 'tome' || value === 'chest' || value === 'march' ? value : '';
    redraw(ui);
    // The list opens under the items, below the edge of a low screen.
    ui.modalBox.querySelector('.bagpick')?.scrollIntoView({ block: 'center' });
  },
  dAll: claimAll,
  dCal: (ui, value) => {
    ui.calPick = Number(value);
    redraw(ui);
  },
  dTab: (ui, value) => {
    ui.dailyTab = value;
    redraw(ui);
  },
  freezeTip: (ui) => ui.toast(t('daily.ui.freezeTip', { max: FREEZE_MAX })),
  gem: (ui, value) => {
    const [kind = '', ...details] = partsOf(value);
    goIn(ui, ui.gems, 'hud.x.shop', (gems) => gems.ask(String(kind), ...details));
  },

  evSel: (ui, value) => {
    ui.evSel = value;
    redraw(ui);
  },
  evGo: (ui, value) => {
    closeModal(ui);
    if (value === 'wb') ui.act('focusWB');
    else if (value === 'turtle') ui.act('focusTurtle');
    else if (value === 'evz') {
      const zone = ui.s.zones.findIndex((one) => one.moon);
      if (zone >= 0) ui.act('focusZone', String(zone));
    } else if (value === 'kup') ui.openKup();
  },
  moonRank: (ui) => {
    closeModal(ui);
    ui.onMoonRank?.();
  },
  evKup: (ui) => {
    closeModal(ui);
    ui.openKup();
  },
  evAlly: (ui) => {
    closeModal(ui);
    goIn(ui, ui.social, 'ally.btn', (social) => social.openAlly('war'));
  },
  evKeep: (ui) => ui.onKeepTab?.(),
  axOpen: (ui) => {
    closeModal(ui);
    goIn(ui, ui.ax, 'ax.title', (vale) => vale.open());
  },

  replaySpeed: (ui, value) => {
    if (ui.replay) ui.replay.speed = Number(value);
    redraw(ui);
  },
  watchFight: (ui) => ui.onWatchFight?.(),
};
