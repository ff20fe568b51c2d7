import { t } from '../../core/i18n';
import {
  aaAfterRestart,
  BATTERY_SAVER,
  CHARGED_FPS,
  FPS_CHOICES,
  fpsCap,
  GFX_LEVELS,
  type GfxLevel,
  getAdapt,
  getAntialias,
  getBattSave,
  getChargeFps,
  getFolk,
  getFps,
  getFxScale,
  getGfxQuality,
  getHeroShadows,
  getPerfStats,
  getRain,
  getRes,
  getSaver,
  hasBatteryApi,
  hasFloatBuffers,
  hasPowerPlugin,
  isChargeBoost,
  isSaver,
  isUltraDropped,
  quality,
  RES_LEVELS,
  SAVER_PRESET,
} from '../../settings/gfx';
import { adaptSteps } from '../../settings/governor';
import { choicesOf, chosen, isOn } from '../../settings/switches';
import { settingsRow, sheet, switchRow } from './rows';

/** Battery, graphics and effects. */

const GFX_TITLES: Readonly<Record<GfxLevel, string>> = {
  low: 'ui.menu.gfxTitle',
  high: 'ui.set.gfxTitleHigh',
  ultra: 'ui.set.gfxTitleUltra',
};

function saverNote() {
  if (!isSaver()) return t('ui.set.saverNote');
  return t(getSaver() ? 'ui.set.saverNoteOn' : 'ui.set.saverAuto');
}

function adaptNote() {
  if (isSaver() && getAdapt()) return t('ui.set.adaptPaused');
  const steps = adaptSteps().map((step) => t(`ui.perf.step.${step}`));
  return steps.length ? t('ui.set.adaptNow', { steps: steps.join(', ') }) : t('ui.set.adaptNote');
}

function gfxNote(): string {
  const notes: string[] = [];
  if (getGfxQuality() === 'ultra' && !isSaver()) {
    const key = quality().ultra ? 'Ultra' : isUltraDropped() ? 'Retry' : 'Down';
    notes.push(t(`ui.set.gfxNote${key}`));
  }
  if (aaAfterRestart()) notes.push(t('ui.set.gfxNoteAa'));
  return notes.join(' · ');
}

function gfxRow(lock: boolean): string {
  const levels: readonly GfxLevel[] = hasFloatBuffers() ? GFX_LEVELS : GFX_LEVELS.filter((level) => level !== 'ultra');
  const picked = levels.find((level) => level === getGfxQuality()) ?? 'high';
  return settingsRow({
    label: t('ui.set.gfx'),
    act: 'gfx',
    options: levels.map((v) => ({ v, label: t(`ui.set.${v}`), title: t(GFX_TITLES[v]) })),
    now: lock ? 'low' : picked,
    note: gfxNote(),
    told: true,
    lock,
  });
}

function fpsRow(lock: boolean): string {
  return settingsRow({
    label: t('ui.set.fps'),
    act: 'fps',
    options: FPS_CHOICES.map((v) => ({ v, label: String(v) })),
    now: isChargeBoost() ? getFps() : fpsCap(),
    title: t('ui.set.fpsTitle'),
    note: isChargeBoost() ? t('ui.set.fpsCharging', { n: CHARGED_FPS }) : '',
    lock,
  });
}

function savingRows(): string {
  const os = hasPowerPlugin() ? 'Os' : '';
  return sheet(
    () =>
      switchRow('saver', 'ui.set.saver', isSaver(), {
        title: t('ui.set.saverTitle', { n: SAVER_PRESET.fps }),
        note: saverNote(),
        told: isSaver(),
        cls: 'saver',
      }),
    () =>
      (hasBatteryApi() || hasPowerPlugin()) &&
      switchRow('battAuto', 'ui.set.battAuto', getBattSave(), {
        title: t(`ui.set.battAutoTitle${os}`, BATTERY_SAVER),
        note: t(`ui.set.battAutoNote${os}`, BATTERY_SAVER),
      }),
    () =>
      hasBatteryApi() &&
      switchRow('chargeFps', 'ui.set.chargeFps', getChargeFps(), {
        title: t('ui.set.chargeFpsTitle', { n: CHARGED_FPS }),
        note: t('ui.set.chargeFpsNote', { n: CHARGED_FPS }),
      }),
    () => switchRow('adapt', 'ui.set.adapt', getAdapt(), { title: t('ui.set.adaptTitle'), note: adaptNote() }),
  );
}

function effectRows(): string {
  const few = getGfxQuality() === 'low' || getFxScale() < 1;
  return sheet(
    () => switchRow('arms', 'ui.set.arms', isOn('arms'), { title: t('ui.set.armsTitle') }),
    () =>
      switchRow('skfx', 'ui.set.skfx', isOn('skfx'), {
        title: t('ui.set.skfxTitle'),
        note: few && isOn('skfx') ? t('ui.set.skfxNote') : '',
      }),
    () =>
      isOn('skfx') &&
      settingsRow({
        label: t('ui.set.skfxNew'),
        act: 'skfxNew',
        options: [
          { v: 'on', label: t('ui.set.skfxNewOn') },
          { v: 'off', label: t('ui.set.skfxNewOff') },
        ],
        now: isOn('skfxNew') ? 'on' : 'off',
        title: t('ui.set.skfxNewTitle'),
      }),
    () =>
      switchRow('lootFx', 'ui.set.loot', isOn('loot'), {
        title: t('ui.set.lootTitle'),
        note: few && isOn('loot') ? t('ui.set.lootNote') : '',
      }),
  );
}

function cityRows(): string {
  return sheet(
    () =>
      settingsRow({
        label: t('ui.set.road'),
        act: 'road',
        options: choicesOf('road').map((v) => ({ v, label: t(`ui.set.road.${v}`) })),
        now: chosen('road'),
        title: t('ui.set.roadTitle'),
      }),
    () =>
      settingsRow({
        label: t('mural.set'),
        act: 'murShow',
        options: ['on', 'off'].map((v) => ({ v, label: t(`mural.set.${v}`) })),
        now: isOn('murals') ? 'on' : 'off',
        title: t('mural.set.title'),
      }),
    () =>
      settingsRow({
        label: t('mural.set.others'),
        act: 'murOthers',
        options: choicesOf('otherMurals').map((v) => ({ v, label: t(`mural.set.${v}`) })),
        now: chosen('otherMurals'),
        title: t('mural.set.othersTitle'),
      }),
  );
}

export function powerRows(): string {
  const lock = isSaver();
  const { res, folk, rain, shadows } = quality();
  return sheet(
    savingRows,
    () => gfxRow(lock),
    () =>
      settingsRow({
        label: t('ui.set.res'),
        act: 'res',
        options: RES_LEVELS.map((v) => ({ v, label: t(`ui.set.${v}`) })),
        now: lock ? res : getRes(),
        title: t('ui.set.resTitle'),
        lock,
      }),
    () => fpsRow(lock),
    () => switchRow('folk', 'ui.set.folk', lock ? folk : getFolk(), { title: t('ui.set.folkTitle'), lock }),
    () => switchRow('rainFx', 'ui.set.rain', lock ? rain : getRain(), { title: t('ui.set.rainTitle'), lock }),
    () =>
      switchRow('hshadow', 'ui.set.hshadow', getHeroShadows(), {
        title: t('ui.set.hshadowTitle'),
        note: lock || !shadows ? t('ui.set.hshadowNote') : '',
      }),
    effectRows,
    cityRows,
    () =>
      switchRow('aa', 'ui.set.aa', getAntialias(), {
        title: t('ui.set.aaTitle'),
        note: t('ui.set.aaNote'),
        told: true,
      }),
    () => switchRow('perf', 'ui.set.perf', getPerfStats()),
  );
}
