import { type AdaptChange, adapt, forgetSteps, holdGfxSampling, stepActive } from './adapt';
import { nativeBuild, power, watchBattery, watchPowerSave } from './power';
import { readChoice, readFlag, readSetting, writeFlag, writeSetting } from './store';
import { appliedScale, isTouchScreen, scalePage, watchScreen } from './uiscale';

/** The player's graphics settings, and what is in force of them on this device, with this battery, at this load. */

export const GFX_LEVELS = ['low', 'high', 'ultra'] as const;
export type GfxLevel = (typeof GFX_LEVELS)[number];
export const RES_LEVELS = ['low', 'mid', 'high'] as const;
type ResLevel = (typeof RES_LEVELS)[number];
export const FPS_CHOICES = [20, 24, 30, 60] as const;
export const UI_SCALES = [0.8, 0.9, 1, 1.1] as const;

/** A phone or a tablet; chooses the defaults. */
export const touch = nativeBuild || isTouchScreen();
export const isTouchDevice = (): boolean => nativeBuild || isTouchScreen();

interface ShadowPreset {
  readonly size: number;
  readonly type: 'basic' | 'soft';
  readonly bias: number;
  readonly normalBias: number;
}
export const SHADOW: ShadowPreset = touch
  ? { size: 1024, type: 'basic', bias: -0.0012, normalBias: 0.08 }
  : { size: 2048, type: 'soft', bias: -0.0008, normalBias: 0.04 };
export const ULTRA_SHADOW = { size: 4096, radius: 2.5 } as const;
const ULTRA_PIXEL_CAP = 1.5;
export const SAVER_PRESET = { fps: 20, res: 'low', fxScale: 0.5 } as const;

/** An ultra look that the device couldn't hold stays off this long. */
const ULTRA_DROP_MS = 259_200_000;
/** Percent of the battery at which the saver turns on and off. */
export const BATTERY_SAVER = { on: 20, off: 25 } as const;
/** The frame rate of a device that is charging. */
export const CHARGED_FPS = 60;
const EVENT_BUFFER = 8;
const SMALL_SCREEN = 500;

export interface QualityRecord {
  readonly saver: boolean;
  readonly ultra: boolean;
  readonly auto: number;
  readonly fps: number;
  readonly res: ResLevel;
  readonly pixelRatio: number;
  readonly shadows: boolean;
  readonly shadowDim: boolean;
  readonly rain: boolean;
  readonly folk: boolean;
  readonly heroShadows: boolean;
  readonly fieldShadows: boolean;
  readonly fxScale: number;
}

type SaverSource = 'powerSave' | 'battery';

type GfxEvent =
  | { k: 'saver'; on: boolean; src: 'player' | SaverSource; eff: boolean }
  | { k: 'adapt'; lv: number; st: AdaptChange['to']; up: boolean; why: AdaptChange['why'] };

const defaultLevel: GfxLevel = touch ? 'high' : 'ultra';
const droppedAt = Number(readSetting('vd_gfxdn')) || 0;

const set = {
  level: readChoice('vd_gfxq', GFX_LEVELS) ?? (readSetting('vd_gfx') === 'low' ? 'low' : defaultLevel),
  fps: readChoice<number>('vd_fps', FPS_CHOICES) ?? (touch ? 30 : 60),
  res: readChoice('vd_res', RES_LEVELS),
  aa: readFlag('vd_aa', !touch),
  folk: readFlag('vd_folk', true),
  rain: readFlag('vd_rain', true),
  heroShadows: readSetting('vd_hshadow') === null ? null : readFlag('vd_hshadow', true),
  saver: readFlag('vd_saver', false),
  battSave: readFlag('vd_battsave', touch),
  chargeFps: readFlag('vd_chargefps', touch),
  adapt: readFlag('vd_adapt', touch),
  perf: readFlag('vd_perf', false),
  floats: readFlag('vd_gfxf', true),
  floatsKnown: readSetting('vd_gfxf') !== null,
  ultraDropped: droppedAt > 0 && Date.now() - droppedAt < ULTRA_DROP_MS,
  droppedNow: false,
};
/** A game that started under the saver stays without shadows until the player ends the saver. */
let shadowsOff = set.saver;
let canvasAa: boolean | null = null;

const savers = new Set<SaverSource>();
let saverDismissed = false;
let saverNotice = false;
let saverHandler: ((source: SaverSource) => void) | null = null;

// Reading

export const getGfxQuality = (): GfxLevel => set.level;
export const getLowGfx = (): boolean => set.level === 'low';
export const getFps = (): number => set.fps;
export const getRes = (): ResLevel => set.res ?? (set.level === 'low' ? 'low' : touch ? 'mid' : 'high');
export const getFolk = (): boolean => set.folk;
export const getRain = (): boolean => set.rain;
export const getHeroShadows = (): boolean => set.heroShadows ?? (!touch || set.level === 'ultra');
export const getAntialias = (): boolean => set.aa;
export const getSaver = (): boolean => set.saver;
export const isSaver = (): boolean => set.saver || savers.size > 0;
export const getBattSave = (): boolean => set.battSave;
export const getChargeFps = (): boolean => set.chargeFps;
export const hasBatteryApi = (): boolean => power.hasBattery;
export const hasPowerPlugin = (): boolean => power.hasPlugin;
/** The picture adapts itself to what the device can do. */
export const getAdapt = (): boolean => set.adapt;
export const getPerfStats = (): boolean => set.perf;
export const hasFloatBuffers = (): boolean => set.floats;
export const isUltraDropped = (): boolean => set.ultraDropped;
export const isChargeBoost = (): boolean => set.chargeFps && power.charging && set.fps < CHARGED_FPS && !isSaver();
export const fpsCap = (): number =>
  isSaver() ? Math.min(set.fps, SAVER_PRESET.fps) : isChargeBoost() ? CHARGED_FPS : set.fps;
export const getFxScale = (): number => (isSaver() || stepActive('fx') ? SAVER_PRESET.fxScale : 1);

const ultraChosen = (): boolean => set.level === 'ultra' && set.floats && !isSaver();
const ultraActive = (): boolean => ultraChosen() && !set.ultraDropped && !stepActive('ultra');
const ultraCapActive = (): boolean => ultraActive() || (ultraChosen() && (set.droppedNow || stepActive('ultra')));

function resInForce(): ResLevel {
  const res = getRes();
  if (isSaver() || stepActive('low')) return 'low';
  return stepActive('mid') && res === 'high' ? 'mid' : res;
}

function pixelRatioFor(res: ResLevel, cap: boolean): number {
  const device = globalThis.devicePixelRatio || 1;
  const ratio = res === 'low' ? (touch ? 0.75 : 1) : Math.min(device, res === 'high' ? 2 : touch ? 1.25 : 1.5);
  return (cap ? Math.min(ratio, ULTRA_PIXEL_CAP) : ratio) * appliedScale();
}

/** Nothing is spent on shadows just now: they fade, in whatever view. */
export const shadowsRest = (): boolean => isSaver() || stepActive('shadows');

/** The settings in force now. */
export function quality(): QualityRecord {
  const saver = isSaver();
  const res = resInForce();
  return {
    saver,
    ultra: ultraActive(),
    auto: adapt.level,
    fps: fpsCap(),
    res,
    pixelRatio: pixelRatioFor(res, ultraCapActive()),
    shadows: set.level !== 'low' && !shadowsOff,
    shadowDim: shadowsRest(),
    rain: set.rain && !saver && !stepActive('rain'),
    folk: set.folk && !saver && !stepActive('folk'),
    heroShadows: getHeroShadows(),
    fieldShadows: set.heroShadows ?? true,
    fxScale: getFxScale(),
  };
}

/** Whether this device can draw into buffers of fractions, which the ultra look needs. */
function getFloatBuffers(): boolean {
  if (set.floatsKnown) return set.floats;
  const gl = document.createElement('canvas').getContext('webgl2');
  set.floats = !!gl && !!(gl.getExtension('EXT_color_buffer_float') ?? gl.getExtension('EXT_color_buffer_half_float'));
  gl?.getExtension('WEBGL_lose_context')?.loseContext();
  return set.floats;
}

/** Smooth edges of the canvas, decided once; the ultra look smooths them by itself. */
export function canvasAntialias(): boolean {
  canvasAa ??= set.aa && !(ultraActive() && getFloatBuffers());
  return canvasAa;
}
export const aaAfterRestart = (): boolean => set.aa && canvasAa === false && !ultraActive();

// Telling others

type QualityListener = (record: QualityRecord) => void;
const listeners = new Set<QualityListener>();
let lastKey = '';

export function onQualityChange(listener: QualityListener): () => void {
  listeners.add(listener);
  lastKey = '';
  return () => listeners.delete(listener);
}

export function notifyQuality(): void {
  const record = quality();
  const key = Object.values(record).join('|');
  if (key === lastKey) return;
  lastKey = key;
  holdGfxSampling(3000);
  for (const listener of [...listeners]) {
    try {
      listener(record);
    } catch (error) {
      console.error(error);
    }
  }
}

let eventHandler: ((event: GfxEvent) => void) | null = null;
const waiting: GfxEvent[] = [];

function emitGfxEvent(event: GfxEvent): void {
  if (!eventHandler) {
    if (waiting.length < EVENT_BUFFER) waiting.push(event);
    return;
  }
  try {
    eventHandler(event);
  } catch {
    // Counting what players use must never disturb the game.
  }
}

export function onGfxEvent(handler: (event: GfxEvent) => void): void {
  eventHandler = handler;
  for (const event of waiting.splice(0)) emitGfxEvent(event);
}

/** Notes a step of the governor for the overlay and the statistics. */
export function recordAdaptChange(up: boolean, to: AdaptChange['to'], why: AdaptChange['why'], at: number): void {
  adapt.log.push({ at, up, to, why });
  if (adapt.log.length > 3) adapt.log.shift();
  emitGfxEvent({ k: 'adapt', lv: Math.max(0, adapt.level - 1), st: to, up, why });
}

/** The player's word counts: everything starts from the full picture again. */
function resetGovernor(): void {
  const eased = adapt.level > 0;
  forgetSteps();
  if (eased) recordAdaptChange(true, 'full', 'set', performance.now());
}

// Writing

export function setGfxQuality(level: GfxLevel): void {
  const changed = level !== set.level || adapt.level > 0 || set.ultraDropped;
  set.level = level;
  set.ultraDropped = set.droppedNow = false;
  writeSetting('vd_gfxdn', '0');
  writeSetting('vd_gfxq', level);
  writeSetting('vd_gfx', level === 'low' ? 'low' : 'high');
  if (changed) {
    resetGovernor();
    // What he has chosen anew is watched anew.
    adapt.told = false;
  }
  notifyQuality();
}

/** Ready for a plain switch between light and usual graphics. */
export function setLowGfx(on: boolean): void {
  if (on !== getLowGfx()) setGfxQuality(on ? 'low' : defaultLevel);
}

/** Stores a setting that changes the load; the governor then starts anew. */
function change<K extends 'fps' | 'res' | 'folk' | 'rain'>(name: K, value: (typeof set)[K], store: () => void): void {
  const changed = set[name] !== value;
  set[name] = value;
  store();
  if (changed) resetGovernor();
  notifyQuality();
}

export const setFps = (fps: number): void => change('fps', fps, () => writeSetting('vd_fps', String(fps)));
export const setRes = (res: ResLevel): void => change('res', res, () => writeSetting('vd_res', res));
export const setFolk = (on: boolean): void => change('folk', on, () => writeFlag('vd_folk', on));
export const setRain = (on: boolean): void => change('rain', on, () => writeFlag('vd_rain', on));

export function setHeroShadows(on: boolean): void {
  set.heroShadows = on;
  writeFlag('vd_hshadow', on);
  notifyQuality();
}

/** Takes effect with the next start: a canvas can't change its edges. */
export function setAntialias(on: boolean): void {
  set.aa = on;
  writeFlag('vd_aa', on);
}

export function setSaver(on: boolean): void {
  const changed = set.saver !== on;
  set.saver = on;
  writeFlag('vd_saver', on);
  if (!on) shadowsOff = false;
  if (changed) emitGfxEvent({ k: 'saver', on, src: 'player', eff: isSaver() });
  notifyQuality();
}

export function setBattSave(on: boolean): void {
  set.battSave = on;
  writeFlag('vd_battsave', on);
  saverDismissed = false;
  checkBattery();
  checkPowerSave();
}

export function setChargeFps(on: boolean): void {
  set.chargeFps = on;
  writeFlag('vd_chargefps', on);
  notifyQuality();
}

export function setAdapt(on: boolean): void {
  const changed = set.adapt !== on;
  set.adapt = on;
  writeFlag('vd_adapt', on);
  if (on) {
    set.ultraDropped = set.droppedNow = false;
    writeSetting('vd_gfxdn', '0');
    holdGfxSampling(5000);
  }
  if (changed) resetGovernor();
  notifyQuality();
}

export function setPerfStats(on: boolean): void {
  set.perf = on;
  writeFlag('vd_perf', on);
}

export function setFloatBuffers(ok: boolean): void {
  set.floats = ok;
  set.floatsKnown = true;
  writeFlag('vd_gfxf', ok);
}

let dropHandler = (): void => {};

/** Runs when the picture is too much for the device, though the player lets nothing be eased. */
export function onUltraDropped(handler: () => void): void {
  dropHandler = handler;
}

/** The device can't keep up. The ultra look rests for three days; all else is the player's to decide, who hears of it once. */
export function tellTooSlow(): void {
  adapt.told = true;
  if (ultraActive()) {
    set.ultraDropped = set.droppedNow = true;
    writeSetting('vd_gfxdn', String(Date.now()));
  }
  dropHandler();
}

// The automatic saver

function autoSaverSwitch(source: SaverSource, on: boolean): void {
  if (on && saverDismissed) {
    notifyQuality();
    return;
  }
  const before = isSaver();
  if (savers.has(source) !== on) {
    if (on) savers.add(source);
    else savers.delete(source);
    emitGfxEvent({ k: 'saver', on, src: source, eff: isSaver() });
    notifyQuality();
  }
  if (before || !isSaver()) return;
  if (saverHandler) saverHandler(source);
  else saverNotice = true;
}

function checkBattery(): void {
  const level = power.level;
  if (level === null) return;
  const was = savers.has('battery');
  const able = set.battSave && !power.charging;
  const on = able && (level < BATTERY_SAVER.on || (was && level < BATTERY_SAVER.off));
  if (on === was) notifyQuality();
  else autoSaverSwitch('battery', on);
}

function checkPowerSave(): void {
  const on = set.battSave && power.saveMode;
  if (on !== savers.has('powerSave')) autoSaverSwitch('powerSave', on);
}

export function onAutoSaver(handler: (source: SaverSource) => void): () => void {
  saverHandler = handler;
  if (saverNotice && !set.saver && savers.size > 0) handler(savers.has('powerSave') ? 'powerSave' : 'battery');
  saverNotice = false;
  return () => {
    if (saverHandler === handler) saverHandler = null;
  };
}

/** The player wants the full picture in spite of the battery, until he closes the game. */
export function dismissAutoSaver(): void {
  if (!savers.size) return;
  saverDismissed = true;
  savers.clear();
  notifyQuality();
}

if (touch) watchBattery(checkBattery);
if (nativeBuild) watchPowerSave(checkPowerSave);

// Size of the interface, on touch screens

export function defaultUiScale(): number {
  const small = typeof screen === 'undefined' ? Number.POSITIVE_INFINITY : Math.min(screen.width, screen.height);
  return small <= SMALL_SCREEN ? 0.9 : 1;
}
let uiScale = readChoice<number>('vandrith_uiscale', UI_SCALES);
export const getUiScale = (): number => uiScale ?? defaultUiScale();

function applyUiScale(scale = getUiScale()): void {
  if (isTouchDevice()) scalePage(scale);
}

export function setUiScale(scale: number): void {
  uiScale = scale;
  writeSetting('vandrith_uiscale', String(scale));
  applyUiScale(scale);
}

export function watchUiScale(): void {
  if (isTouchDevice()) watchScreen(getUiScale);
}
