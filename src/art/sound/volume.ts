import { clamp } from '../../core/math';
import { readFlag, readSetting, writeFlag, writeSetting } from '../../settings/store';

/** How loud the game is, and its music: two sliders, each with a switch. */

const wholePercent = (value: number): number => Math.round(clamp(value || 0, 0, 100));

function storedPercent(key: string, fallback: number): number {
  const stored = readSetting(key);
  return stored === null ? fallback : wholePercent(Number(stored));
}

const now = {
  muted: readFlag('vd_muted', false),
  volume: storedPercent('vd_vol', 70),
  music: readFlag('vd_music', true),
  musicVolume: storedPercent('vd_mvol', 55),
};

const LOUDEST = 0.4;
/** Seconds in which the music follows its switch and its slider. */
const GLIDE = { turn: 0.3, slide: 0.1 } as const;

type VolumeListener = (glide: number) => void;
let listener: VolumeListener = () => {};

/** The output follows every change from now on. */
export function onVolume(follow: VolumeListener): void {
  listener = follow;
}

export const isMuted = (): boolean => now.muted;
export const getVolume = (): number => now.volume;
export const isMusicOn = (): boolean => now.music;
export const getMusicVolume = (): number => now.musicVolume;

/** What the sliders and switches come to. Who mutes the game hears nothing, no music either. */
export const masterGain = (): number => (now.muted ? 0 : (LOUDEST * now.volume) / 100);
export const musicGain = (): number => (now.music ? now.musicVolume / 100 : 0);

export function setMuted(on: boolean): boolean {
  now.muted = on;
  writeFlag('vd_muted', on);
  listener(GLIDE.turn);
  return on;
}

export function setVolume(value: number): void {
  now.volume = wholePercent(value);
  writeSetting('vd_vol', String(now.volume));
  listener(GLIDE.slide);
}

export function setMusicOn(on: boolean): void {
  now.music = on;
  writeFlag('vd_music', on);
  listener(GLIDE.turn);
}

export function setMusicVolume(value: number): void {
  now.musicVolume = wholePercent(value);
  writeSetting('vd_mvol', String(now.musicVolume));
  listener(GLIDE.slide);
}
