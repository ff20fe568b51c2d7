import { type KeepLiveView, loud } from './view';

/** Lines of news beside the keep, and the great ones on a cloth across it. */

const LINES = 5;
const OLD = 9;
const BANNER = 2.6;

/** Tells something once; what a key names isn't told again. */
export function announce(view: KeepLiveView, key: string, text: string, banner = false): void {
  if (view.news.told.has(key)) return;
  view.news.told.add(key);
  const line = document.createElement('div');
  line.className = banner ? 'klv-fl great' : 'klv-fl';
  line.textContent = text;
  view.hud.feed.prepend(line);
  view.news.lines.unshift({ key, line, at: view.time });
  while (view.news.lines.length > LINES) view.news.lines.pop()?.line.remove();
  // Nothing is greater than what rockets rise for.
  if (banner && loud(view) && view.triumph.rockets <= 0) hang(view, text);
}

export function hang(view: KeepLiveView, text: string, joy = false): void {
  const { ban } = view.hud;
  ban.textContent = text;
  ban.classList.toggle('joy', joy);
  ban.classList.add('on');
  view.news.bannerFor = BANNER;
}

/** The news that a slip tells, too, needn't be read twice while it is open. */
export function hideNews(view: KeepLiveView, key: string): void {
  for (const { line, key: of } of view.news.lines) line.hidden = of === key;
}

export function ageNews(view: KeepLiveView, dt: number): void {
  for (const { line, at } of view.news.lines) if (view.time - at > OLD) line.classList.add('old');
  if (view.news.bannerFor <= 0) return;
  view.news.bannerFor -= dt;
  if (view.news.bannerFor <= 0) view.hud.ban.classList.remove('on');
}

export function clearNews(view: KeepLiveView): void {
  view.news.told.clear();
  view.news.lines.length = view.news.bannerFor = 0;
  view.hud.feed.replaceChildren();
  view.hud.ban.classList.remove('on');
}
