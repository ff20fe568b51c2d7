import { setLanguage, t } from '../../core/i18n';
import { showGuide } from '../../panels/dialogs/pages';
import { notYet } from '../../panels/notyet';
import type { Action, ActionTable } from '../action';
import type { GameUi } from '../gameui';
import { renderMenu, toggleMenu } from '../menu';
import { protoFlip } from '../protoflip';

const TABS = ['main', 'power', 'ctrl', 'fb', 'proto'] as const;

function openTab(ui: GameUi, value: string): void {
  const tab = TABS.find((one) => one === value);
  if (!tab) return;
  ui.setTab = tab;
  renderMenu(ui, false);
}

async function toggleFullscreen(): Promise<void> {
  if (document.fullscreenElement) await document.exitFullscreen();
  else await document.documentElement.requestFullscreen();
}

/** Rows of the settings, account dialogs and feedback that have no window yet. */
const WAITING = [
  'aa',
  'adapt',
  'arms',
  'assistAuto',
  'battAuto',
  'chargeFps',
  'chatLvl',
  'delAsk',
  'fbCat',
  'fbSend',
  'folk',
  'fps',
  'gfx',
  'heroLabels',
  'hshadow',
  'labels',
  'lootFx',
  'murOthers',
  'murShow',
  'music',
  'mute',
  'mvol',
  'myData',
  'ntfCat',
  'ntfEv',
  'ntfOn',
  'ntfPerm',
  'ntfPush',
  'orient',
  'passAsk',
  'perf',
  'quit',
  'rainFx',
  'remind',
  'res',
  'road',
  'rude',
  'saver',
  'sksfx',
  'skfx',
  'skfxNew',
  'tele',
  'twist',
  'uiScale',
  'vol',
] as const;

/** A button of the menu that leads out of it. */
const leaving =
  (act: (ui: GameUi) => void): Action =>
  (ui) => {
    toggleMenu(ui, false);
    act(ui);
  };

/** Settings and account. */
export const menuActions: ActionTable = {
  ...Object.fromEntries(WAITING.map((name) => [name, (ui: GameUi) => notYet(ui, t('hud.settings'))])),
  sTab: openTab,
  lang: (ui, value) => {
    ui.onSave?.();
    if (value === 'tr' || value === 'en') setLanguage(value);
  },
  proto: protoFlip,
  fbOpen: (ui) => {
    toggleMenu(ui, true);
    openTab(ui, 'fb');
  },
  help: leaving((ui) => showGuide(ui)),
  intro: leaving((ui) => ui.onIntro?.()),
  tutRestart: leaving((ui) => ui.onTutRestart?.()),
  ranks: leaving((ui) => ui.onRanks?.()),
  fullscreen: () => void toggleFullscreen().catch(() => {}),
  mainMenu: (ui) => ui.onMainMenu?.(),
  logout: (ui) => ui.onLogout?.(),
  save: (ui) => ui.onSave?.(),
};
