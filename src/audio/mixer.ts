/** What the game sounds like. No sounds are built yet: the city is silent, but everybody already says what happens. */

export type MusicMood = 'boss' | 'tense' | null;

/** Plays the sound of something that happened, at its place when it has one. */
export function playCue(_name: string, _at?: { readonly x?: number; readonly z?: number }): void {}

/** The New Realm has its own land and music: `yd`, or nothing for the home city. */
export function setSoundTheme(_prefix: '' | 'yd'): void {}

/** Where the player listens: the camera's target, its distance and its direction. */
export function setListener(_x: number, _z: number, _dist: number, _yaw: number): void {}

export function setRainLevel(_level: number): void {}

export function updateAmbience(
  _dt: number,
  _daylight: number,
  _rain: number,
  _zone: { readonly key: string; readonly w: number },
): void {}

export function setMusicMood(_mood: MusicMood, _night: boolean, _force = false): void {}
