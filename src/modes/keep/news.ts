import { type KeepLiveView, loud } from './view';

/** Lines of news beside the keep, and the great ones on a cloth across it. */

const LINES = 5;
const OLD = 9;
const BANNER = 2.6;

/** Tells something once; what a key names isn't told again. */
export function announce(view: KeepLiveView, key: string, text: string, banner = false): void {
  if (view.told.has(key)) return;
  view.told.add(key);
  const line = document.createElement('div');
  line.className = 'klv-fl';
  line.textContent = text;
  view.hud.feed.prepend(line);
  view.lines.unshift({ key, line, at: view.time });
  while (view.lines.length > LINES) view.lines.pop()?.line.remove();
  // Nothing is greater than what rockets rise for.
  if (banner && loud(view) && view.rockets <= 0) hang(view, text);
}

export function hang(view: KeepLiveView, text: string, joy = false): void {
  const { ban } = view.hud;
  ban.textContent = text;
  ban.classList.toggle('joy', joy);
  ban.classList.add('on');
  view.banT = BANNER;
}

/** The news that a slip tells, too, needn't be read twice while it is open. */
export function hideNews(view: KeepLiveView, key: string): void {
  for (const { line, key: of } of view.lines) line.hidden = of === key;
}

export function ageNews(view: KeepLiveView, dt: number): void {
  for (const { line, at } of view.lines) if (view.time - at > OLD) line.classList.add('old');
  if (view.banT <= 0) return;
  view.banT -= dt;
  if (view.banT <= 0) view.hud.ban.classList.remove('on');
}

export function clearNews(view: KeepLiveView): void {
  view.told.clear();
  view.lines.length = view.banT = 0;
  view.hud.feed.replaceChildren();
  view.hud.ban.classList.remove('on');
}
