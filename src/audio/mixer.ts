/** Plays the sound of something that happened. No sounds are built yet: the city is silent. */
export function playCue(_name: string, _at?: { x: number; z: number }): void {}
