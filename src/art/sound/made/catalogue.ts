import { MAGIC_SOUNDS } from './magic';
import { NATURE_SOUNDS } from './nature';
import { registerSound, type SoundRow } from './registry';
import { VOICE_SOUNDS } from './voices';
import { WEAPON_SOUNDS } from './weapons';

/** Every sound that effects, skills and dangers may ask for. */
const CATALOGUE = { ...WEAPON_SOUNDS, ...MAGIC_SOUNDS, ...VOICE_SOUNDS, ...NATURE_SOUNDS };

/** A name without a recipe doesn't compile. */
export type SoundId = keyof typeof CATALOGUE;
export const SOUND_IDS = Object.keys(CATALOGUE) as SoundId[];

for (const [id, row] of Object.entries<SoundRow>(CATALOGUE)) registerSound(id, ...row);
