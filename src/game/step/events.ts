import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { EventKind, ViewEvent } from '../../core/types/events';

/** What the views and sounds still have to show; the shell empties it once a frame. */
export const viewEvents: ViewEvent[] = [];

/** What the lord is told of, wherever he is. All else is only to be seen and heard, and gone with its moment. */
const NEWS: ReadonlySet<EventKind> = new Set([
  ...(['raid', 'breach', 'gap', 'horde', 'siege', 'rnight', 'help', 'turtle', 'cityEvent'] as const),
  ...(['built', 'mission', 'tz', 'kup', 'abyss', 'arena', 'warp'] as const),
  ...(['rare', 'kadim', 'relic', 'drop', 'jackpot'] as const),
]);

export const isNews = (event: ViewEvent): boolean =>
  event.t === 'mech' ? event.k === 'buy' || event.k === 'up' : NEWS.has(event.t);

/** `news`: of a time that nobody watches, what its lord must hear of all the same. */
type Effects = boolean | 'news';

let effects: Effects = true;
/** The city that lives or obeys just now is that of the New Realm. */
let inRealm = false;

/** Takes the events that follow for those of a city. */
export function eventsFrom(city: City | null): void {
  inRealm = city !== null && isRealm(city);
}

export function pushEvent(event: ViewEvent): void {
  if (effects !== true) {
    if (effects !== 'news' || !isNews(event)) return;
    event.late = true;
  }
  pushAlways(event);
}

/** For what the views must know even of a time that nobody watched. */
export function pushAlways(event: ViewEvent): void {
  if (inRealm) event.realm = true;
  viewEvents.push(event);
}

export function effectsShown(): boolean {
  return effects === true;
}

/** Other than on while the session runs through time that nobody watched. What has waited to be told stays. */
export function setEffects(on: Effects): void {
  effects = on;
  let kept = 0;
  for (const event of viewEvents) if (isNews(event)) viewEvents[kept++] = event;
  viewEvents.length = kept;
}
