import { intro } from '../../art/combat/gore';
import type { CameraWish } from '../../city/types';
import { other, stands } from './fighters';
import type { BattleShow } from './show';
import type { BossAct, CameraShot, ShowFighter } from './types';

/** Where a battle wants its host's camera: the show only asks, and tells how eagerly. */

const NEAR_BOSS = 0.62;
const WIDE = 1.14;
/** In a crowd somebody always stands before whom one looks at from nearer than this. */
const CROWDED = 0.8;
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

/** Room for a name over the bar. */
const NAME = 0.6;

const wish = (zoom: number, k: number): CameraWish => ({ zoom, k, min: 0, close: false });

const leads = ({ eye: { directed, armies } }: BattleShow): boolean => directed || armies;
const shotRuns = ({ eye: { shot, age } }: BattleShow): boolean => shot !== null && age < shot.seconds;

export class ShowEye {
  /** What the host's camera is asked for; nothing while the battle leads no camera. */
  wish: CameraWish | null = null;
  /** It stays near a boss or the field, or follows armies before a wall. */
  directed = false;
  armies = false;
  gate: readonly [x: number, z: number] | null = null;
  shot: CameraShot | null = null;
  age = 0;
  // Looks that a siege takes once
  firstFall = false;
  lastFall = false;
}

interface ShotOptions {
  readonly beside?: ShowFighter;
  readonly lock?: boolean;
  readonly min?: number;
}

/** Stays with one fighter or two for a while. */
export function shot(
  show: BattleShow,
  of: ShowFighter,
  zoom: number,
  seconds: number,
  { beside, lock = false, min = 0 }: ShotOptions = {},
): void {
  if (!leads(show) || (shotRuns(show) && show.eye.shot?.lock && !lock)) return;
  show.eye.shot = { of, beside, zoom: show.numbered ? zoom : Math.max(CROWDED, zoom), seconds, lock, min };
  show.eye.age = 0;
}

export function slowMo(show: BattleShow, seconds: number): void {
  if (leads(show) && !show.story?.live) show.slowFor = Math.max(show.slowFor, seconds);
}

/** In a siege the first to fall gets a look, and whoever falls last. */
export function koCam(show: BattleShow, fighter: ShowFighter): void {
  if (!show.eye.armies || fighter.structure) return;
  if (show.next >= (show.record?.timeline.length ?? 0)) {
    if (show.eye.lastFall || (show.ended && show.time - show.endedAt > 2)) return;
    show.eye.lastFall = true;
    slowMo(show, 1.3);
    shot(show, fighter, 0.55, 2.6);
  } else if (!show.eye.firstFall) {
    show.eye.firstFall = true;
    shot(show, fighter, NEAR_BOSS, 1.4);
  }
}

export function setUpCamera(show: BattleShow, siege: boolean, wall: number | undefined, late: boolean): void {
  const { ax, az, monsterFx, story } = show;
  const boss = [...show.sides[0], ...show.sides[1]].find(({ brain }) => brain);
  show.eye.directed =
    Boolean(monsterFx) && !siege && (Boolean(boss) || story?.kind === 'field' || story?.kind === 'keep');
  show.eye.armies = Boolean(monsterFx) && show.caps.pace && wall !== undefined;
  if (show.eye.directed && boss) {
    show.eye.wish = wish(late ? 1 : NEAR_BOSS, 3);
    if (!late) {
      if (monsterFx && boss.brain) intro(monsterFx, boss.x, boss.z, boss.radius, boss.brain.element);
      shot(show, boss, NEAR_BOSS, 2.2);
    }
  } else if (show.eye.directed) show.eye.wish = wish(1, 1.2);
  if (!show.eye.armies) return;
  const end = show.endOf[other(show.attacker)] * (wall ?? 0);
  show.eye.gate = [ax + show.axis[0] * end, az + show.axis[1] * end];
  show.eye.wish = wish(1, 1.1);
}

const movesBig = ({ sides }: BattleShow): boolean =>
  sides.some((side) => side.some(({ brain, fall }) => brain?.move && fall === 0 && BIG_MOVES.has(brain.move)));

/** One frame of what the camera is asked for, in real time. */
export function direct(show: BattleShow, dt: number): void {
  const { wish: cam, shot } = show.eye;
  if (!cam) return;
  cam.close = shotRuns(show);
  if (shot && cam.close) {
    show.eye.age += dt;
    Object.assign(cam, { zoom: shot.zoom, min: shot.min, k: 2.6 });
    return;
  }
  show.eye.shot = null;
  Object.assign(cam, { zoom: movesBig(show) ? WIDE : 1, min: 0, k: 1.2 });
}

/** Whoever stands so near to two who are looked at is in the picture from head to foot. */
const AROUND = 4;

/** Feet and heads of those whom the camera is to show: the one or two of a moment, or all who fight. */
export function eachSeen(show: BattleShow, visit: (x: number, y: number, z: number) => void): void {
  const see = ({ root, groundY, barY }: ShowFighter): void => {
    const { x, z } = root.position;
    visit(x, groundY, z);
    visit(x, groundY + barY + NAME, z);
  };
  const { wish: cam, shot } = show.eye;
  const moment = cam?.close ? shot : null;
  if (moment && !moment.beside) {
    see(moment.of);
    return;
  }
  const near = ({ x, z }: ShowFighter): boolean =>
    [moment?.of, moment?.beside].some((one) => one && Math.hypot(one.x - x, one.z - z) < AROUND);
  for (const side of show.sides) {
    for (const one of side) if (stands(one) && !one.structure && (!moment || near(one))) see(one);
  }
  if (moment) return;
  show.crowds.troops?.each((x, z) => visit(x, 0, z));
}
