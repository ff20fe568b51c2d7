import { beginTrial, liveMinute, type Shown, type Trial } from '../game/step/alone';
import { setEffects, viewEvents } from '../game/step/events';
import { ownThread } from '../settings/sidethread';
import type { AloneJob } from './alone';

/** Lets a copy of a city live without its lord, beside the page. */

const thread = ownThread<AloneJob, Shown>();
// Nobody sees or hears of it.
setEffects(false);

let trial: Trial | null = null;

thread.onmessage = ({ data }) => {
  if (data) trial = beginTrial(data.root, data.place);
  if (!trial) throw new Error('There is no city to go on with.');
  thread.postMessage(liveMinute(trial));
  viewEvents.length = 0;
};
