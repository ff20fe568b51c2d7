import { chosen } from '../view/pace/switches';

/** Holds the screen the way the player chose. Browsers allow it in full screen only and say so by refusing. */
export function lockOrientation(): void {
  const orientation: Partial<ScreenOrientation> | undefined = globalThis.screen?.orientation;
  const choice = chosen('orient');
  // Whoever holds his phone upright on purpose isn't asked to turn it.
  document.body.classList.toggle('free-orient', choice === 'free');
  if (choice === 'auto') orientation?.unlock?.();
  else orientation?.lock?.(choice === 'land' ? 'landscape' : 'any').catch(() => {});
}
