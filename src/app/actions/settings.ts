import { setSkillFx, setSkillSfx } from '../../art/combat/settings';
import { isMusicOn, isMuted, setMusicOn, setMuted } from '../../art/sound/volume';
import { t } from '../../core/i18n';
import {
  dismissAutoSaver,
  FPS_CHOICES,
  GFX_LEVELS,
  RES_LEVELS,
  setAdapt,
  setAntialias,
  setBattSave,
  setChargeFps,
  setFolk,
  setFps,
  setGfxQuality,
  setHeroShadows,
  setPerfStats,
  setRain,
  setRes,
  setSaver,
  setUiScale,
  UI_SCALES,
} from '../../settings/gfx';
import { type Choice, choose, type Flag, turn } from '../../settings/switches';
import { showLargePrint } from '../../settings/uiscale';
import { enter } from '../../windows/doors';
import type { ActionTable, FrameAction } from '../action';
import type { GameUi } from '../gameui';
import { renderMenu } from '../menu/menu';
import { setUsage } from '../news/telemetry';
import { askPermission, permission } from '../notify/plugin';
import { changePrefs, flipCategory, notifyPrefs } from '../notify/prefs';
import { isReminder, toggleReminder } from '../notify/reminders';
import { lockOrientation } from '../start/orientation';

/** A press on a row stores the value, and the open window shows it. */
const setting =
  (store: (value: string, ui: GameUi) => void): FrameAction =>
  (ui, value) => {
    store(value, ui);
    ui.onSettings?.();
    if (ui.menu.classList.contains('show')) renderMenu(ui);
  };

const flag = (set: (on: boolean) => void): FrameAction => setting((value) => set(value === 'on'));
const stored = (name: Flag): FrameAction => flag((on) => turn(name, on));
const picked = (name: Choice): FrameAction => setting((value) => choose(name, value));

/** One of the offered values; the markup of a page can be changed by anybody who sits before it. */
const oneOf = <T extends string | number>(choices: readonly T[], set: (value: T) => void): FrameAction =>
  setting((value) => {
    const found = choices.find((one) => String(one) === value);
    if (found !== undefined) set(found);
  });

/** `called`: he has been asked whether the city may call him, and has said yes. */
async function allowNotes(ui: GameUi, called: boolean): Promise<void> {
  await askPermission();
  if (permission() === 'denied') ui.toast(t('notify.set.denied'), 'err');
  else if (called && permission() === 'granted') {
    changePrefs({ on: true });
    ui.toast(t('notify.ask.thanks'), 'ok');
  }
  if (ui.menu.classList.contains('show')) renderMenu(ui);
}

async function remind(ui: GameUi, kind: string): Promise<void> {
  if (!isReminder(kind)) return;
  const { ok, msg } = await toggleReminder(ui.home, kind);
  ui.toast(msg, ok ? 'ok' : 'err');
  ui.pxModal?.re();
}

/** The rows of the settings window. */
export const settingActions: ActionTable = {
  saver: flag((on) => {
    setSaver(on);
    // What the battery switched on goes off with it.
    if (!on) dismissAutoSaver();
  }),
  battAuto: flag(setBattSave),
  chargeFps: flag(setChargeFps),
  adapt: flag(setAdapt),
  gfx: oneOf(GFX_LEVELS, setGfxQuality),
  res: oneOf(RES_LEVELS, setRes),
  fps: oneOf(FPS_CHOICES, setFps),
  folk: flag(setFolk),
  rainFx: flag(setRain),
  hshadow: flag(setHeroShadows),
  aa: flag(setAntialias),
  perf: flag(setPerfStats),
  uiScale: oneOf(UI_SCALES, setUiScale),
  print: flag((on) => {
    turn('print', on);
    showLargePrint(on);
  }),

  arms: stored('arms'),
  skfx: flag(setSkillFx),
  skfxNew: stored('skfxNew'),
  sksfx: flag(setSkillSfx),
  lootFx: stored('loot'),
  assistAuto: stored('assist'),
  heroLabels: stored('heroLabels'),
  labels: stored('labels'),
  rude: stored('rude'),
  murShow: setting((value, ui) => {
    turn('murals', value === 'on');
    enter(ui, 'mural', (mural) => mural.show());
  }),
  murOthers: setting((value, ui) => {
    choose('otherMurals', value);
    enter(ui, 'mural', (mural) => mural.show());
  }),
  road: picked('road'),
  chatLvl: picked('chat'),
  twist: picked('twist'),
  orient: setting((value) => {
    choose('orient', value);
    lockOrientation();
  }),

  music: setting(() => setMusicOn(!isMusicOn())),
  mute: setting(() => setMuted(!isMuted())),
  tele: flag(setUsage),

  ntfOn: flag((on) => changePrefs({ on })),
  ntfEv: setting(() => changePrefs({ ev: !notifyPrefs().ev })),
  ntfCat: setting((value) => flipCategory('off', value)),
  ntfPush: setting((value) => flipCategory('poff', value)),
  ntfPerm: (ui, value) => void allowNotes(ui, value === 'called'),
  remind: (ui, value) => void remind(ui, value),
};
