import { setLanguage, t } from '../../core/i18n';
import { hallLevel } from '../../core/state/city';
import { openDoor } from '../../windows/doors';
import { chooseFeedback, sendFeedback } from '../../windows/feedback';
import type { ActionTable, FrameAction } from '../action';
import type { GameUi } from '../gameui';
import { protoFlip } from '../hud/protoflip';
import { runningBuild } from '../hud/updatebar';
import { leaveCity } from '../leave';
import { renderMenu, toggleMenu } from '../menu/menu';
import { steam } from '../start/steam';

const TABS = ['main', 'power', 'ctrl', 'fb', 'proto'] as const;

function openTab(ui: GameUi, value: string): void {
  const tab = TABS.find((one) => one === value);
  if (!tab) return;
  ui.settings.setTab = tab;
  renderMenu(ui, false);
}

async function toggleFullscreen(ui: GameUi): Promise<void> {
  // Escape ends it, too, and the button says what it does next.
  document.onfullscreenchange = () => ui.menu.classList.contains('show') && renderMenu(ui);
  if (document.fullscreenElement) await document.exitFullscreen();
  else await document.documentElement.requestFullscreen();
}

/** A button of the menu that leads out of it. */
const leaving =
  (act: (ui: GameUi) => void): FrameAction =>
  (ui) => {
    toggleMenu(ui, false);
    act(ui);
  };

function changeLanguage(ui: GameUi, value: string): void {
  if (value !== 'tr' && value !== 'en') return;
  void leaveCity(ui, async () => {
    // The page starts again at once: what was played last is stored first.
    await ui.onFlush?.();
    setLanguage(value);
  });
}

/** What the developers need to know to understand a message. */
const context = ({ home }: GameUi): string =>
  `build ${runningBuild() || 'dev'} · castle ${hallLevel(home)} · ${home.realm ? 'realm' : 'home'}`;

function send(ui: GameUi): void {
  void sendFeedback(context(ui), (sent) => {
    if (sent) ui.toast(t('fb.sent'), 'ok');
    if (ui.menu.classList.contains('show')) renderMenu(ui);
  });
  renderMenu(ui);
}

/** The settings window's tabs, buttons, account and feedback. */
export const menuActions: ActionTable = {
  sTab: openTab,
  lang: changeLanguage,
  proto: protoFlip,
  help: leaving((ui) => ui.windows.guide.open()),
  intro: leaving((ui) => ui.onIntro?.()),
  tutRestart: leaving((ui) => ui.onTutRestart?.()),
  ranks: leaving((ui) => openDoor(ui, 'ranks')),
  fullscreen: (ui) => void toggleFullscreen(ui).catch(() => {}),
  mainMenu: (ui) => ui.onMainMenu?.(),
  quit: () => steam?.quit(),
  save: (ui) => ui.onSave?.(),

  fbOpen: (ui) => {
    toggleMenu(ui, true);
    openTab(ui, 'fb');
  },
  fbCat: (ui, value) => {
    chooseFeedback(value);
    renderMenu(ui);
  },
  fbSend: send,
};
