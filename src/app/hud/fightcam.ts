import { clampTarget, isAway, type Stand, standAgain, whereItStands } from '../../city/camera';
import type { CameraPose } from '../../city/flight';
import { climber, thiefToSee } from '../../city/monsters/thieves';
import { CITY_RADII } from '../../core/map/layout';
import { clamp, DEGREE, wrapAngle } from '../../core/math';
import { bumpPace, recentInput } from '../../settings/pacer';
import type { Shell } from '../context';
import { clearCity } from './escape';
import { sceneOf } from './scene';

/**
 * The camera that goes to a fight at the walls, stays with it until the player touches it, and then goes back. By itself it
 * only looks at the thief of the first raid, as he climbs.
 */

const THIEF_DIST = 25;
/** A thief and a fight this near to each other share the picture, the fight with so much of it while he does this or that. */
const BOTH = 36;
const BOTH_DIST = 32;
const ASIDE = { sneaks: 0.25, climbs: 0.05 } as const;
/** Seconds of his run in which those who shake their fists are still in the picture. */
const SEEN_OFF = 1.3;
/** So near to the square nobody asks for the way there. */
const AT_HOME = 30;
/** Seconds of peace before the camera goes back. */
const AFTERMATH = 2.5;
const PACE = 2.2;
/** Who asked for less motion gets cuts instead of flights, and only when the fight has left the picture. */
const calm = matchMedia('(prefers-reduced-motion: reduce)');
const CUT = 16;
/** So far down the picture, on a low screen and on others, as a share of the camera's distance. */
const UNDER_FLAG = { low: 0.16, high: 0.06 } as const;
const LOW = 560;
/**
 * Seen from outside, and not farther than this from the way straight out, no wall or tower hides what happens before them; and what
 * happens behind them none hides from farther round than the other.
 */
const FREE_SIDE = 40 * DEGREE;
const INNER_SIDE = 115 * DEGREE;
/** In a gate its middle crosses the line to and fro as raiders fall: it has to be so many metres beyond for the other side. */
const IN_GATE = 4;
/** So near to the wall it may hide something. */
const NEAR_WALL = CITY_RADII.wallR - 12;

/** A place, and how far from it the camera stands. */
export interface Look {
  readonly x: number;
  readonly z: number;
  readonly dist: number;
}

export class FightCam {
  /** View time since which the camera stays with the fight; -1 while it doesn't. */
  since = -1;
  /** Where it was before, and the view time at which the fight ended. */
  home: Stand | null = null;
  endedAt = -1;
  /** The fight is before the wall, and not behind it. */
  before: boolean | undefined;
  /** Nobody has asked for it. */
  byItself = false;
  /** The player has taken the camera over out there, and may want to go back. */
  stays = false;
  /** He has been led to a fight before. */
  knows = false;
  /** The first thief has been shown, or nobody had time for him. */
  thiefSeen = false;
}

/** The fight, and with it the thief as long as he is near and hasn't got a start; he alone only once it is over. */
function lookOf({ view }: Shell, fight: Look | null): Look | null {
  const thief = thiefToSee(view);
  if (!thief) return fight;
  const { monster, act, s } = thief;
  const { x, z } = monster;
  if (!fight) return { x, z, dist: THIEF_DIST };
  const both = (act !== 'run' || s < SEEN_OFF) && Math.hypot(fight.x - x, fight.z - z) < BOTH;
  if (!both) return fight;
  const k = act === 'sneak' ? ASIDE.sneaks : ASIDE.climbs;
  return { x: x + (fight.x - x) * k, z: z + (fight.z - z) * k, dist: BOTH_DIST };
}

/** With the least turn to where nothing hides the place. */
function freeYaw(cam: FightCam, yaw: number, { x, z }: Look): number {
  const away = Math.hypot(x, z);
  if (away < NEAR_WALL) return yaw;
  const out = Math.atan2(x, z);
  const turn = wrapAngle(yaw - out);
  const line = cam.before === undefined ? 0 : cam.before ? -IN_GATE : IN_GATE;
  cam.before = away > CITY_RADII.wallR + line;
  if (cam.before) return out + clamp(turn, -FREE_SIDE, FREE_SIDE);
  return out + (turn < 0 ? Math.min(turn, -INNER_SIDE) : Math.max(turn, INNER_SIDE));
}

/** The flag and the boards hang over the upper part of the picture: what matters stands below its middle. */
function poseFor({ ui, view: { cam } }: Shell, look: Look): CameraPose {
  const { x, z, dist } = look;
  const yaw = freeYaw(ui.fightMark.cam, cam.yaw, look);
  const up = dist * (innerHeight <= LOW ? UNDER_FLAG.low : UNDER_FLAG.high);
  return { x: x - Math.sin(yaw) * up, z: z - Math.cos(yaw) * up, dist, yaw, pitch: cam.pitch };
}

/** A step of the flight; gives what is left of it. */
function glide({ view }: Shell, { x, z, dist, yaw }: Omit<CameraPose, 'pitch'>, dt: number): number {
  const { cam } = view;
  const step = Math.min(1, PACE * dt);
  cam.target.x += (x - cam.target.x) * step;
  cam.target.z += (z - cam.target.z) * step;
  cam.dist += (dist - cam.dist) * step;
  cam.yaw += wrapAngle(yaw - cam.yaw) * step;
  clampTarget(view);
  view.invalidate(100);
  const turn = cam.dist * Math.abs(wrapAngle(yaw - cam.yaw));
  return Math.hypot(x - cam.target.x, z - cam.target.z) + Math.abs(dist - cam.dist) + turn;
}

function goThere({ view, ui }: Shell, byItself: boolean): void {
  const { cam } = ui.fightMark;
  cam.home ??= whereItStands(view);
  cam.since = view.time;
  cam.endedAt = -1;
  cam.byItself = byItself;
  cam.knows ||= !byItself;
  ui.tale.watched = !byItself;
  ui.dirty = true;
}

/** The answer to "Watch": the fight, not the square. Whatever lies over it goes. */
export function watchFight(shell: Shell, fight: Look | null): void {
  const { view, ui } = shell;
  if (!clearCity(ui)) return;
  const look = lookOf(shell, fight);
  if (!look) {
    // He has pressed too late: the victors still stand there.
    const { x, z, dist } = ui.fightMark.over ?? { x: 0, z: 0 };
    view.focus(x, z, dist);
    return;
  }
  ui.select(null);
  goThere(shell, false);
  // From another land, or for eyes that want no flights, it jumps.
  if (view.away || calm.matches) cutTo(shell, poseFor(shell, look));
}

function cutTo({ view, ui }: Shell, { x, z, dist, yaw }: CameraPose): void {
  view.focus(x, z, dist, yaw);
  // It has moved the camera itself.
  ui.fightMark.cam.since = view.time;
}

/** In his first raid a lord who is doing nothing else is shown how the thief gets away. */
function showThief(shell: Shell, now: number): void {
  const { ui, view } = shell;
  const { cam } = ui.fightMark;
  if (cam.thiefSeen || !climber(view)) return;
  cam.thiefSeen = true;
  const { raid } = ui.s;
  const first = ui.watching === null && raid.wave === (raid.active ? 0 : 1);
  const { place, hands, castle, dimmed, listed } = sceneOf(ui);
  const means = hands || recentInput(now) || ui.hasSel || ui.moveFrom >= 0 || ui.eventCard.evOpen !== '';
  const busy = means || place !== 'city' || castle || dimmed || listed;
  const elsewhere = view.away || view.inputLocked || view.showing || view.follow !== null;
  if (!first || busy || elsewhere || calm.matches) return;
  bumpPace('evt', 3000);
  goThere(shell, true);
}

/** What it looks at now: where it has gone by itself, the thief alone. */
function subject(shell: Shell, fight: Look | null): Look | null {
  if (!shell.ui.fightMark.cam.byItself) return lookOf(shell, fight);
  const thief = climber(shell.view);
  return thief ? { x: thief.monster.x, z: thief.monster.z, dist: THIEF_DIST } : null;
}

function letGo({ ui }: Shell): void {
  const { cam } = ui.fightMark;
  cam.since = cam.endedAt = -1;
  cam.before = undefined;
  cam.home = null;
  ui.tale.watched = false;
  ui.dirty = true;
}

/** Each frame: it goes to the fight, sees the end of it, and goes back to where it was. */
export function leadCamera(shell: Shell, fight: Look | null, now: number, dt: number): void {
  const { view, ui } = shell;
  const { cam } = ui.fightMark;
  if (cam.since < 0) showThief(shell, now);
  if (cam.stays) cam.stays = Math.hypot(view.cam.target.x, view.cam.target.z) > AT_HOME;
  if (cam.since < 0) return;
  // The player, a film or a battle leads it now.
  const led = view.inputLocked || view.inBattle || view.cam.camUser > cam.since || view.follow !== null;
  if (led || ui.hasSel) {
    cam.stays = !cam.byItself && view.cam.camUser > cam.since;
    letGo(shell);
    return;
  }
  const look = subject(shell, fight);
  if (look) {
    cam.endedAt = -1;
    const pose = poseFor(shell, look);
    const off = Math.hypot(pose.x - view.cam.target.x, pose.z - view.cam.target.z);
    if (!calm.matches) glide(shell, pose, dt);
    else if (off > CUT) cutTo(shell, pose);
    return;
  }
  if (cam.endedAt < 0) cam.endedAt = view.time;
  if (!cam.byItself && view.time - cam.endedAt < AFTERMATH) return;
  const { home } = cam;
  // To another land no flight leads back, either.
  if (home && (calm.matches || isAway(home))) standAgain(view, home);
  else if (home && glide(shell, { ...home, x: home.target.x, z: home.target.z }, dt) > 0.6) return;
  letGo(shell);
}
