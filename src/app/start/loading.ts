import { loadTexts } from '../../core/i18n';

/** What comes after the start screen, in the order in which it is needed: all texts, the city with its rules, the interface. */

export async function loadSession(): Promise<typeof import('../../net/session')> {
  await loadTexts();
  return import('../../net/session');
}

export async function loadPicture(): Promise<typeof import('../picture')> {
  await loadTexts();
  return import('../picture');
}

export const loadInterface = (): Promise<typeof import('../enter')> => import('../enter');

/**
 * Begins while the player types his name, and goes on with what the first picture could do without as long as he does.
 * `stranger`: nobody has played on this device.
 */
export async function loadAhead(stranger: boolean): Promise<void> {
  try {
    const { loadRest, raiseAhead } = await loadPicture();
    await Promise.all([loadInterface(), stranger && raiseAhead()]);
    if (document.querySelector('#start form')) await loadRest();
  } catch {
    // A failure counts only once the thing is needed: then it is asked for again.
  }
}
