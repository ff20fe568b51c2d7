import { can } from '../../settings/browser';
import { choose, chosen } from '../../settings/switches';

/** The screen needs a moment to turn. */
const TURN_MS = 700;

/** For a phone whose rotation is locked: full screen, and the picture turned. Where that can't be, it is played upright. */
export async function turnPicture(): Promise<void> {
  try {
    await document.documentElement.requestFullscreen();
    if (can.holdScreen()) await screen.orientation.lock('landscape');
  } catch {
    // Not every browser can; what counts is how the screen stands afterwards.
  }
  setTimeout(() => document.body.classList.toggle('free-orient', innerWidth < innerHeight), TURN_MS);
}

/** Holds the screen the way the player chose. Browsers allow it in full screen only and say so by refusing. */
export function lockOrientation(): void {
  const choice = chosen('orient');
  // Whoever holds his phone upright on purpose isn't asked to turn it.
  document.body.classList.toggle('free-orient', choice === 'free');
  if (!can.holdScreen()) return;
  if (choice === 'auto') screen.orientation.unlock();
  else screen.orientation.lock(choice === 'land' ? 'landscape' : 'any').catch(() => {});
}

/** The player's choice for this device, as in the settings. */
export function playUpright(): void {
  choose('orient', 'free');
  lockOrientation();
}
