import { paintHome } from '../../city/ground/homeground';
import { loadTexts } from '../../core/i18n';
import { inSlices } from '../../settings/slices';
import type { Crossing } from '../restart';
import { loadStartPicture, START_PICTURES } from './startpictures';

/** What comes after the start screen, in the order in which it is needed: all texts, the city with its rules, the interface. */

/** Loads a thing once; after a failure the next who needs it tries again. */
function once<T>(load: () => Promise<T>): () => Promise<T> {
  let loading: Promise<T> | null = null;
  return () => {
    loading ??= load().catch((error) => {
      loading = null;
      throw error;
    });
    return loading;
  };
}

/** Whatever has tables comes after it: they keep the words that they find. */
const loadWords = once(loadTexts);

export const loadPicture = once(() => loadWords().then(() => import('../picture')));
// Its rules would only take their part of the line from the city, which has more to build with.
export const loadSession = once(() => loadPicture().then(() => import('../../net/session')));
export const loadInterface = once(() => loadWords().then(() => import('../enter')));

/** Safari before 17 never says when such a file has come. */
const tellsOf = (link: HTMLLinkElement): boolean => link.rel !== 'modulepreload' || link.relList.supports(link.rel);

const fetchFile = (href: string): Promise<unknown> =>
  new Promise((done) => {
    const link = Object.assign(document.createElement('link'), {
      // Asked for as the page itself will: else the browser takes what has come for another file.
      ...(href.endsWith('.css') ? { rel: 'preload', as: 'style', crossOrigin: '' } : { rel: 'modulepreload' }),
      href,
      onload: done,
      onerror: done,
    });
    document.head.append(link);
    if (!tellsOf(link)) done(null);
  });

/** The city would take the line from the picture behind the form; it waits no longer than this, in milliseconds. */
const PICTURE_MS = 1000;

const pictureShown = (): Promise<unknown> =>
  Promise.race([
    loadStartPicture(START_PICTURES[0]).catch(() => {}),
    new Promise((done) => setTimeout(done, PICTURE_MS)),
  ]);

/** The line shouldn't rest while the device works on what has come: it brings the next files meanwhile. */
async function fetchAhead(): Promise<void> {
  const steps = document.querySelector<HTMLMetaElement>('meta[name=next-files]')?.content.split(', ') ?? [];
  for (const step of steps) await Promise.all(step.split(' ').map(fetchFile));
}

const isTyping = (): boolean => document.querySelector('#start form') !== null;

/**
 * Begins while the player types his name, and goes on with what the first picture could do without as long as he does.
 * `stranger`: nobody has played on this device. `asked`: the server has been asked for the city. True when the device
 * turns out not to be able to draw one.
 */
export async function loadAhead(stranger: boolean, crossing: Crossing | null, asked: Promise<void>): Promise<boolean> {
  try {
    if (crossing)
      loadWords()
        .then(() => import('../../city/grownparts'))
        .catch(() => {});
    else if (stranger) {
      paintHome();
      await pictureShown();
    }
    void fetchAhead();
    const { loadRest, raiseBeyond, raiseFirst } = await loadPicture();
    const raised = crossing ? raiseBeyond(crossing, asked) : stranger && raiseFirst();
    await Promise.all([loadInterface(), raised]);
    if (!isTyping()) return false;
    const { practise } = await loadSession();
    await inSlices(practise());
    if (isTyping()) await loadRest();
    return false;
  } catch (error) {
    // Any other failure counts only once the thing is needed: then it is asked for again.
    return (error as Error).name === 'NoGraphics';
  }
}
