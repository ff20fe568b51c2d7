/*
 * Shows a page of buttons that play sounds and music, at full speed or slower. One click listener
 * reads the name from the button and passes it to play, which first stops the running loop and
 * music and then picks the way to play by the kind of name. The chosen speed, the running loop,
 * the music timer and the effects player are kept in the module between presses.
 */
import { BED_NAMES, isBed } from '../../src/art/sound/beds';
import { CUE_NAMES, isCue } from '../../src/art/sound/cues';
import { SFXPlayer } from '../../src/art/sound/made/player';
import { byCategory } from '../../src/art/sound/made/registry';
import { makeAllCues, makeSound } from '../../src/art/sound/madecues';
import { playCue } from '../../src/art/sound/mixer';
import { MOODS, type Mood } from '../../src/art/sound/mood';
import { playBar } from '../../src/art/sound/music';
import { type Output, openOutput } from '../../src/art/sound/output';
import { newScore, writeBar } from '../../src/art/sound/score';

/** Every sound and every mood of the music at a press, also slowed down. */

const SPEEDS = [1, 0.5, 0.25] as const;
/**
 * Seconds of music planned ahead, far more than the 100 ms between two looks, so that a late timer
 * leaves no gap.
 */
const AHEAD = 1.2;

const STYLE = `
  .shelf-sounds { font: 15px/1.5 system-ui, sans-serif; margin: 24px; }
  .shelf-sounds h2 { font-size: 17px; margin: 18px 0 6px; }
  .shelf-sounds button { font: inherit; margin: 0 6px 6px 0; padding: 4px 10px; border: 1px solid #b9c3c9; border-radius: 6px; background: #fff; }
  .shelf-sounds button:active, .shelf-sounds button.on { background: #26323a; color: #fff; }
`;

let player: SFXPlayer | null = null;
let loop: AudioBufferSourceNode | null = null;
let music: ReturnType<typeof setInterval> | undefined;
let speed = 1;

/**
 * The timer only plans bars; the sound runs on the audio clock. With bars of 2 s the first starts
 * at 0.1 s, and the next is planned once the clock has passed 0.9 s, when 2.1 comes within 1.2 s.
 */
function playMood(output: Output, mood: Mood): void {
  const { context } = output;
  const score = newScore();
  let next = context.currentTime + 0.1;
  music = setInterval(() => {
    while (next < context.currentTime + AHEAD) next += playBar(output, writeBar(score, mood), next);
  }, 100);
}

/**
 * Playing at rate 0.5 takes twice as long and sounds an octave lower. Beds come this way at full
 * speed too, and only they loop, so only they are remembered for stopping.
 */
async function playSlow({ context, effects }: Output, name: string): Promise<void> {
  const buffer = await makeSound(context, name, 0, true);
  const source = new AudioBufferSourceNode(context, { buffer, playbackRate: speed, loop: isBed(name) });
  source.connect(effects);
  source.start();
  if (isBed(name)) loop = source;
}

function play(name: string): void {
  const output = openOutput();
  if (!output) return;
  // Browsers hold audio back until the user acts; this runs inside a click.
  void output.context.resume();
  loop?.stop();
  loop = null;
  clearInterval(music);
  // Stands after the stopping above, which is all that silence needs.
  if (name === 'silence') return;
  // The order matters where a name is in several lists: mood first, then cue, then bed, and what
  // is left goes to the effects player.
  const mood = MOODS.find((one) => one === name);
  if (mood) playMood(output, mood);
  else if (isCue(name) && speed === 1) playCue(name);
  else if (isCue(name) || isBed(name)) void playSlow(output, name);
  else {
    player ??= new SFXPlayer({ context: output.context });
    player.play(name, { rate: speed });
    document.title = `${player.memoryMB().toFixed(1)} MB of sounds`;
  }
}

const row = (title: string, names: readonly string[]): string =>
  `<h2>${title}</h2>${names.map((name) => `<button data-sound="${name}">${name}</button>`).join('')}`;

export function showSounds(): void {
  const effects = Object.entries(byCategory()).map(([category, list]) =>
    row(
      `Effects: ${category}`,
      list.map(({ id }) => id),
    ),
  );
  const speeds = SPEEDS.map((one) => `<button data-speed="${one}">${one}×</button>`).join('');
  document.body.innerHTML = `<style>${STYLE}</style><div class="shelf-sounds">${speeds}${row('Music', [...MOODS, 'silence'])}${row('Cues', CUE_NAMES)}${effects.join('')}${row('Lands', BED_NAMES)}</div>`;
  document.body.addEventListener('click', ({ target }) => {
    const { dataset } = target as HTMLElement;
    // Counts from the next press on; what already sounds keeps its rate.
    if (dataset.speed) speed = Number(dataset.speed);
    if (dataset.sound) play(dataset.sound);
  });
  const output = openOutput();
  // Makes the cues ahead of the first press.
  if (output) makeAllCues(output.context);
}
