import { mkdirSync, writeFileSync } from 'node:fs';
import { encodeWav } from '../../src/art/sound/made/dsp';
import { cues } from './cues';
import { bars, difference, type Heard } from './ear';
import { effects } from './effects';
import { beds, music } from './music';

/**
 * Prints what every sound is like and which two can hardly be told apart.
 * `npm run listen coin` looks only at names with this word; `npm run listen coin wav` also writes them into shots/.
 */

const [wish = '', option] = process.argv.slice(2);
const word = wish.toLowerCase();
/** Decibels between two pictures from which on an ear tells them apart without effort. */
const ALIKE = 6;

function write(sounds: readonly Heard[]): void {
  mkdirSync('shots', { recursive: true });
  for (const { name, sound } of sounds) writeFileSync(`shots/${name}.wav`, new Uint8Array(encodeWav(sound)));
}

function print(title: string, sounds: readonly Heard[]): void {
  if (!sounds.length) return;
  if (option === 'wav') write(sounds);
  console.log(`\n${title.padEnd(18)} seconds  peak  loudness  60 Hz ──────────── 12 kHz`);
  for (const one of sounds) {
    const faults = [
      one.peak > 0.95 && 'tears',
      one.peak < 0.02 && 'silent',
      title !== 'lands' && one.click > 0.01 && 'clicks',
    ].filter(Boolean);
    const figures = [one.seconds.toFixed(2).padStart(7), one.peak.toFixed(2), one.loudness.toFixed(1).padStart(8)];
    console.log(`${one.name.padEnd(18)} ${figures.join('  ')}  │${bars(one)}│ ${faults.join(' ')}`);
  }
  const pairs = sounds.flatMap((a, i) => sounds.slice(i + 1).map((b) => ({ a, b, by: difference(a, b) })));
  const near = pairs.sort((a, b) => a.by - b.by).filter(({ by }, i) => by < ALIKE || i < 12);
  console.log('nearest:', near.map(({ a, b, by }) => `${a.name} ~ ${b.name} ${by.toFixed(1)}`).join(', '));
}

print('cues', cues(word));
print('effects', effects(word));
print('lands', beds(word));
print('music', music(word));
