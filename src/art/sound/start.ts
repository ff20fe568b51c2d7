import { makeAllCues } from './madecues';
import { startMusic, stopMusic } from './music';
import { audioOutput, openOutput } from './output';
import { loadSoundIndex } from './samples';
import { primeTracks, pruneTracks } from './tracks';

/** Sound begins with the player's first touch, before which browsers keep pages silent, and rests with the hidden page. */

let ended = false;

function wake(): void {
  const context = audioOutput()?.context;
  if (!context || document.hidden || ended) return;
  if (context.state !== 'running') void context.resume().catch(() => {});
  startMusic();
}

function rest(): void {
  stopMusic();
  void audioOutput()
    ?.context.suspend()
    .catch(() => {});
}

/** For good: no touch brings it back. */
export function endAudio(): void {
  ended = true;
  rest();
}

function followPage(): void {
  document.addEventListener('visibilitychange', () => (document.hidden ? rest() : wake()));
  // The shell of the packaged app tells in its own words.
  document.addEventListener('pause', rest);
  document.addEventListener('resume', wake);
}

const LIFTED = ['pointerup', 'touchend', 'click', 'keydown'] as const;

/**
 * Not every touch is enough: a finger counts only once it is lifted, on an iPhone not after a drag, and a call or a locked screen
 * takes the sound away again. So each one asks while there is silence.
 */
function wakeWithTouch(): void {
  const touch = (): void => {
    primeTracks();
    if (audioOutput()?.context.state !== 'running') wake();
  };
  for (const kind of LIFTED) addEventListener(kind, touch, true);
}

export function initAudio(): void {
  const first = !audioOutput();
  const output = openOutput();
  if (!output) return;
  if (first) {
    followPage();
    wakeWithTouch();
    makeAllCues(output.context);
    void loadSoundIndex(output.context, () => void pruneTracks());
  }
  wake();
}
