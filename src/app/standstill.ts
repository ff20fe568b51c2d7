import { endAudio } from '../art/sound/start';

/**
 * The session has ended for good, and the page with it: nothing here lives on, draws, sounds or asks the server any more until it is
 * loaded anew. Whatever goes on in a page waits for a clock or for the next frame: none of them comes.
 */
export function standStill(): void {
  // Both are numbered in the order in which they were asked for; repeated ones are numbered with the others.
  for (let id = Number(setTimeout(() => {})); id > 0; id--) clearTimeout(id);
  for (let id = requestAnimationFrame(() => {}); id > 0; id--) cancelAnimationFrame(id);
  for (const animation of document.getAnimations()) animation.pause();
  endAudio();
}
