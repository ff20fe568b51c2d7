import { biquad, finishSound, type Samples, scaleInPlace, toSamples } from './dsp';

/** How loud a sound seems, and how to make it as loud as it should be. */

/** The ear sums up about this much; a shorter sound seems softer than it is. */
const WINDOW = 0.12;
const PEAK = 0.89;
/** Where a sound is pushed further than this, its blows turn into a wall. */
const MOST_DRIVE = 3.2;

/** Decibels of the loudest moment, weighted like an ear: deaf to the deepest, keen around 3 kHz. */
export function loudness(sound: Samples): number {
  const heard = biquad(biquad(sound, 'hp', 130, 0.6), 'peak', 3000, 0.5, 4);
  const window = toSamples(WINDOW);
  const hop = window >> 2;
  let most = 0;
  for (let from = 0; from === 0 || from + hop < heard.length; from += hop) {
    let sum = 0;
    const end = Math.min(heard.length, from + window);
    for (let i = from; i < end; i++) sum += (heard[i] ?? 0) ** 2;
    most = Math.max(most, sum / window);
  }
  return 10 * Math.log10(most + 1e-12);
}

/** Leaves quiet samples alone and bends the loud ones under the ceiling. */
function limit(sound: Samples, drive: number): Samples {
  const knee = 0.6 * PEAK;
  const room = PEAK - knee;
  for (let i = 0; i < sound.length; i++) {
    const x = (sound[i] ?? 0) * drive;
    const over = Math.abs(x) - knee;
    sound[i] = over > 0 ? Math.sign(x) * (knee + room * Math.tanh(over / room)) : x;
  }
  return sound;
}

/** Finishes a sound at the given loudness, in decibels; softer only when it can't be that loud without tearing. */
export function masterAt(sound: Samples, level: number): Samples {
  const out = finishSound(sound);
  for (let pass = 0; pass < 2; pass++) {
    const drive = 10 ** ((level - loudness(out)) / 20);
    if (drive <= 1) scaleInPlace(out, drive);
    else limit(out, Math.min(MOST_DRIVE, drive));
  }
  return out;
}
