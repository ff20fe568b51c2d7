/*
 * Keeps the loudness settings in memory, read from the store once when the module loads. A setter
 * changes the value, stores it and then tells the listeners, who get no arguments and read what
 * they need through the getters.
 */
import { readFlag, readSetting, writeFlag, writeSetting } from '../view/pace/store';

/** How loud the game is: sounds and music apart, each with a switch of its own. */

const percent = (key: string, fallback: number): number => {
  const stored = Number.parseInt(readSetting(key) ?? '', 10);
  // A missing or unreadable setting parses to NaN, which fails both comparisons, so the fallback
  // stands; a stored 101 falls back too.
  return stored >= 0 && stored <= 100 ? stored : fallback;
};

const now = {
  muted: readFlag('vd_muted', false),
  volume: percent('vd_vol', 70),
  music: readFlag('vd_music', true),
  musicVolume: percent('vd_mvol', 55),
};

type VolumeListener = () => void;
const listeners = new Set<VolumeListener>();
const tell = (): void => {
  for (const listener of listeners) listener();
};

export function onVolume(listener: VolumeListener): void {
  listeners.add(listener);
  // Called at once, so that a new listener starts from the current values.
  listener();
}

export const isMuted = (): boolean => now.muted;
export const getVolume = (): number => now.volume;
export const isMusicOn = (): boolean => now.music;
export const getMusicVolume = (): number => now.musicVolume;

export function setMuted(on: boolean): void {
  now.muted = on;
  writeFlag('vd_muted', on);
  tell();
}

export function setVolume(value: number): void {
  now.volume = value;
  writeSetting('vd_vol', String(value));
  tell();
}

export function setMusic(on: boolean): void {
  now.music = on;
  writeFlag('vd_music', on);
  tell();
}

export function setMusicVolume(value: number): void {
  now.musicVolume = value;
  writeSetting('vd_mvol', String(value));
  tell();
}
