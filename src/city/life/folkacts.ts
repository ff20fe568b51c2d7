import { smoothstep, wrapAngle } from '../../core/math';
import { type Act, type ActKind, holdTool, type Person, setPose, stand, walk } from './folk';
import { dancePose } from './folkdance';
import { talkPose } from './folktalk';
import { lookPose, sweepPose, waterPose } from './folkwork';
import type { TownsFolk } from './townsfolk';

/** What the townsfolk do at a spot, from the way there to the last moment. */

/** Seconds from standing to an act's pose. */
const ACT_BLEND: Readonly<Record<ActKind, number>> = {
  sit: 0.7,
  chat: 0.35,
  sweep: 0.2,
  water: 0.4,
  look: 0.35,
  dance: 0.3,
};

/** Frees his seat and takes him out of his group. */
export function release(town: TownsFolk, who: Person): void {
  const { act } = who;
  who.act = null;
  if (act?.seat) act.seat.who = null;
  const talk = act?.talk;
  if (!talk) return;
  talk.m.splice(talk.m.indexOf(who), 1);
  if (!talk.bench && talk.m.length === 0) town.talks.splice(town.talks.indexOf(talk), 1);
}

/** Between standing at the start and the act's pose at its spot. */
function blendPose({ crowd }: TownsFolk, who: Person, act: Act): void {
  const s = smoothstep(0, 1, act.b);
  who.x = act.ax + (act.x - act.ax) * s;
  who.z = act.az + (act.z - act.az) * s;
  const right = who.carry + (act.k === 'water' ? 0.35 * s : 0);
  const yaw = act.ay + wrapAngle(act.yaw - act.ay) * s;
  setPose(crowd, who, act.k === 'sit' ? s : 0, who.carry, right, 0, 0, 0, yaw);
  holdTool(crowd, who, act.k === 'water' ? -0.8 * s : undefined);
}

function perform(town: TownsFolk, who: Person, act: Act, dt: number): void {
  let moves = true;
  switch (act.k) {
    case 'sit':
    case 'chat':
      moves = talkPose(town, who, act, dt);
      break;
    case 'look':
      lookPose(town, who, act);
      break;
    case 'sweep':
      sweepPose(town, who, act, dt);
      break;
    case 'water':
      waterPose(town, who, act);
      break;
    case 'dance':
      dancePose(town, who, act, dt);
  }
  if (moves) town.moving++;
  if (act.t > 0) return;
  act.ph = 'out';
  act.ay = act.yaw = who.yaw;
  if (act.k === 'sit') return;
  act.ax = act.x;
  act.az = act.z;
}

/** Whether the act took up the frame; who may no longer do it turns back on the way, or ends it. */
export function doAct(town: TownsFolk, who: Person, act: Act, dt: number, allowed: boolean): boolean {
  switch (act.ph) {
    case 'go':
      if (!allowed) {
        release(town, who);
        return false;
      }
      town.moving++;
      if (walk(town.crowd, who, dt)) return true;
      act.ph = 'in';
      act.ax = who.x;
      act.az = who.z;
      act.ay = who.yaw;
      return true;
    case 'do':
      act.t = allowed ? act.t - dt : 0;
      perform(town, who, act, dt);
      return true;
    default: {
      const step = dt / ACT_BLEND[act.k];
      act.b = Math.min(1, Math.max(0, act.b + (act.ph === 'in' ? step : -step)));
      town.moving++;
      blendPose(town, who, act);
      if (act.ph === 'in') {
        if (act.b === 1) act.ph = 'do';
      } else if (act.b === 0) {
        release(town, who);
        who.wait = 0.4 + 1.5 * town.rng();
        stand(town.crowd, who);
      }
      return true;
    }
  }
}
