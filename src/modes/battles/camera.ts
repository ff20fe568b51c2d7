import { intro } from '../../art/combat/gore';
import type { CameraWish } from '../../city/types';
import { other, stands } from './fighters';
import type { BattleShow } from './show';
import type { BossAct, ShowFighter } from './types';

/** Where a battle wants its host's camera: the show only asks, and tells how eagerly. */

const NEAR_BOSS = 0.62;
const WIDE = 1.14;
/** Moves that need room in the picture. */
export const BIG_MOVES: ReadonlySet<BossAct> = new Set<BossAct>([
  'leap',
  'charge',
  'rain',
  'nova',
  'breath',
  'swoop',
  'spikes',
  'throw',
]);

const wish = (x: number, z: number, zoom: number, k: number): CameraWish => ({
  ...{ x, z, zoom, k },
  ...{ dist: undefined, min: undefined, span: undefined },
});

const leads = ({ directed, epCam }: BattleShow): boolean => directed || epCam;
const shotRuns = ({ shotQ, shotT }: BattleShow): boolean => shotQ !== null && shotT < shotQ.dur;

interface ShotOptions {
  readonly x?: number;
  readonly z?: number;
  readonly b2?: ShowFighter;
  readonly lock?: boolean;
  readonly min?: number;
}

/** Stays with one fighter, two, or a spot for a while. */
export function shot(
  show: BattleShow,
  b: ShowFighter | null,
  zoom: number,
  dur: number,
  { x = 0, z = 0, b2, lock = false, min = 0 }: ShotOptions = {},
): void {
  if (!leads(show) || (shotRuns(show) && show.shotQ?.lock && !lock)) return;
  show.shotQ = { b, b2, x, z, zoom, dur, lock, min };
  show.shotT = 0;
}

export function slowMo(show: BattleShow, seconds: number): void {
  if (leads(show) && !show.ep?.live) show.slowT = Math.max(show.slowT, seconds);
}

/** In a siege the first to fall gets a look, and whoever falls last. */
export function koCam(show: BattleShow, fighter: ShowFighter): void {
  if (!show.epCam || fighter.st) return;
  if (show.idx >= (show.res?.timeline.length ?? 0)) {
    if (show.finShot || (show.ended && show.time - show.endT > 2)) return;
    show.finShot = true;
    slowMo(show, 1.3);
    shot(show, fighter, 0.55, 2.6);
  } else if (!show.koShot) {
    show.koShot = true;
    shot(show, fighter, NEAR_BOSS, 1.4);
  }
}

export function setUpCamera(show: BattleShow, siege: boolean, wall: number | undefined, late: boolean): void {
  const { ax, az, bfx, ep } = show;
  const boss = [...show.f[0], ...show.f[1]].find(({ bb }) => bb);
  Object.assign(show, { shotQ: null, shotT: 0, koShot: false, finShot: false });
  show.directed = Boolean(bfx) && !siege && (Boolean(boss) || ep?.kind === 'field' || ep?.kind === 'keep');
  show.epCam = Boolean(bfx) && show.cap.pace && wall !== undefined;
  if (show.directed && boss) {
    show.cam = wish(boss.x, boss.z, late ? 1 : NEAR_BOSS, 3);
    if (!late) {
      if (bfx && boss.bb) intro(bfx, boss.x, boss.z, boss.rad, boss.bb.el);
      shot(show, boss, NEAR_BOSS, 2.2);
    }
  } else if (show.directed) show.cam = wish(ax, az, 1, 1.2);
  if (!show.epCam) return;
  show.epAx = show.axis;
  const end = show.sgn[other(show.att)] * (wall ?? 0);
  show.gate = [ax + show.axis[0] * end, az + show.axis[1] * end];
  show.cam = wish(ax, az, 1, 1.1);
  frameEpic(show, show.cam);
}

/** Boss and heroes share the picture. */
function frameFight(show: BattleShow, cam: CameraWish): void {
  let boss: ShowFighter | null = null;
  let [x, z, n] = [0, 0, 0];
  for (const side of show.f) {
    for (const fighter of side) {
      if (fighter.st || fighter.hide) continue;
      if (fighter.bb) {
        if (!boss || fighter.fall === 0) boss = fighter;
      } else if (fighter.fall === 0) {
        x += fighter.x;
        z += fighter.z;
        n++;
      }
    }
  }
  const at = boss ?? { x: show.ax, z: show.az };
  cam.x = n ? 0.45 * at.x + (0.55 * x) / n : at.x;
  cam.z = n ? 0.45 * at.z + (0.55 * z) / n : at.z;
  cam.zoom = boss?.bb?.k && BIG_MOVES.has(boss.bb.k) ? WIDE : 1;
  cam.k = 1.2;
}

function followShot(show: BattleShow, cam: CameraWish): void {
  const { shotQ } = show;
  if (!shotQ) return;
  const { b, b2, zoom, min } = shotQ;
  const at = b?.g.position ?? shotQ;
  cam.x = b2 ? (at.x + b2.g.position.x) / 2 : at.x;
  cam.z = b2 ? (at.z + b2.g.position.z) / 2 : at.z;
  cam.zoom = zoom;
  cam.k = 2.6;
  cam.dist = undefined;
  cam.min = min || undefined;
  cam.span = b && b2 ? Math.hypot(b2.g.position.x - at.x, b2.g.position.z - at.z) + b.rad + b2.rad : undefined;
}

/** One frame of what the camera is asked for, in real time. */
export function direct(show: BattleShow, dt: number): void {
  const { cam } = show;
  if (!cam) return;
  if (shotRuns(show)) {
    show.shotT += dt;
    followShot(show, cam);
    return;
  }
  show.shotQ = null;
  cam.min = cam.span = undefined;
  if (show.epCam) {
    frameEpic(show, cam);
    cam.k = 1.1;
  } else frameFight(show, cam);
}

const FRAME = { margin: 3, perMetre: 0.48, near: 36, far: 60, aside: 8 } as const;

/** Both armies of a siege. */
function frameEpic(show: BattleShow, cam: CameraWish): void {
  const { ax, az, troops } = show;
  const [px, pz] = show.epAx;
  let [low, high, across, weight] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY, 0, 0];
  const count = (x: number, z: number, w: number): void => {
    const d = (x - ax) * px + (z - az) * pz;
    low = Math.min(low, d);
    high = Math.max(high, d);
    across += w * ((x - ax) * pz - (z - az) * px);
    weight += w;
  };
  for (const side of show.f) for (const one of side) if (stands(one) && !one.st) count(one.x, one.z, 3);
  troops?.each((x, z) => count(x, z, 1));
  if (!weight) return;
  const { margin, perMetre, near, far, aside } = FRAME;
  const dist = Math.min(far, Math.max(near, ((high - low) / 2 + margin) / perMetre));
  const along = Math.min((low + high) / 2, low - margin + perMetre * dist);
  const off = Math.min(aside, Math.max(-aside, across / weight));
  cam.x = ax + px * along + pz * off;
  cam.z = az + pz * along - px * off;
  cam.dist = dist;
  cam.zoom = 1;
}
