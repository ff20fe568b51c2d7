import { isRealm } from '../../core/state/city';
import type { City } from '../../core/types/city';
import type { ViewEvent } from '../../core/types/events';

/** What the views and sounds still have to show; the shell empties it once a frame. */
export const viewEvents: ViewEvent[] = [];

let effectsOn = true;
/** The city that lives or obeys just now is that of the New Realm. */
let inRealm = false;

/** Takes the events that follow for those of a city. */
export function eventsFrom(city: City | null): void {
  inRealm = city !== null && isRealm(city);
}

export function pushEvent(event: ViewEvent): void {
  if (effectsOn) pushAlways(event);
}

/** For what the views must know even of a time that nobody watched. */
export function pushAlways(event: ViewEvent): void {
  if (inRealm) event.realm = true;
  viewEvents.push(event);
}

export function effectsShown(): boolean {
  return effectsOn;
}

/** Off while the session runs through time that nobody watched; nothing of it reaches the views. */
export function setEffects(on: boolean): void {
  effectsOn = on;
  viewEvents.length = 0;
}
