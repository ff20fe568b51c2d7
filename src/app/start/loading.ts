import { loadTexts } from '../../core/i18n';
import type { Crossing } from '../restart';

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
 * `stranger`: nobody has played on this device. `asked`: the server has been asked for the city.
 */
export async function loadAhead(stranger: boolean, crossing: Crossing | null, asked: Promise<void>): Promise<void> {
  try {
    if (crossing) import('../../city/grownparts').catch(() => {});
    const { loadRest, raiseBeyond, raiseFirst } = await loadPicture();
    const raised = crossing ? raiseBeyond(crossing, asked) : stranger && raiseFirst();
    await Promise.all([loadInterface(), raised]);
    if (document.querySelector('#start form')) await loadRest();
  } catch {
    // A failure counts only once the thing is needed: then it is asked for again.
  }
}
