import type { ViewEvent } from '../core/types/events';

/** What the views and sounds still have to show; the shell empties it once a frame. */
export const viewEvents: ViewEvent[] = [];

let effectsOn = true;

export function pushEvent(event: ViewEvent): void {
  if (effectsOn) viewEvents.push(event);
}

export function effectsShown(): boolean {
  return effectsOn;
}

/** Off while the session runs through time that nobody watched; nothing of it reaches the views. */
export function setEffects(on: boolean): void {
  effectsOn = on;
  viewEvents.length = 0;
}
