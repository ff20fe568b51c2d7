import { tintOf } from '../../art/combat/kit';
import type { Point3 } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { keepName } from '../../core/tables/keep';
import { focusHome } from './camera';
import { hang } from './news';
import type { KeepScene } from './records';
import { isOurs, type KeepLiveView, SUN, sfx } from './view';

/** The keep has become the player's own, or is still his when the war ends: rockets rise over its hall. */

const ROCKETS = 16;
const EVERY = 0.32;
const TONES = [0xffb020, 0xff4a2c, 0x2fd0a0, 0xff70c8];
const SPARKS = 44;
/** Metres above the hall's terrace, least and most. */
const HIGH = [24, 48] as const;
/** From low before the front stair, so that the rockets stand over the hall. */
const SEAT = { up: 26, dist: 150, pitch: 0.3, yaw: Math.PI } as const;

function rocket({ fx, world }: KeepLiveView, n: number): void {
  const tint = tintOf(TONES[n % TONES.length] ?? 0);
  const [way, out] = [6.3 * Math.random(), world.hallR * (0.4 + Math.random())];
  const y = world.P.hallTop + HIGH[0] + (HIGH[1] - HIGH[0]) * Math.random();
  const [x, z] = [out * Math.cos(way), out * Math.sin(way)];
  for (let i = fx.room(SPARKS); i > 0; i--) {
    const up = 2 * Math.random() - 1;
    const [round, flat] = [6.3 * Math.random(), Math.sqrt(1 - up * up)];
    const speed = 22 + 8 * Math.random();
    const fly: Point3 = [speed * flat * Math.cos(round), speed * up + 5, speed * flat * Math.sin(round)];
    fx.spawn([x, y, z], fly, 1.2 + 0.8 * Math.random(), 1.8 + Math.random(), tint, 10);
  }
}

/** Each frame. */
export function stepTriumph(view: KeepLiveView, dt: number): void {
  if (view.triumph.rockets <= 0) return;
  view.triumph.nextIn -= dt;
  if (view.triumph.nextIn > 0) return;
  view.triumph.nextIn = EVERY;
  rocket(view, --view.triumph.rockets);
  if (view.triumph.rockets === 0 && !view.free) focusHome(view);
}

/** Tells of a keep won or lost. `ended`: the last bell has just rung. */
export function watchCrown(view: KeepLiveView, scene: KeepScene, ended: boolean): void {
  const { cfg } = view;
  const { lord } = view.triumph;
  const tag = scene.owner?.tag ?? '';
  const changed = lord !== null && lord !== tag;
  view.triumph.lord = tag;
  if (cfg.replay) return;
  const ours = isOurs(view, scene);
  // Lost it stays, whoever takes it next.
  if (changed && ours) view.after.crown = 'won';
  else if (changed && lord && lord === cfg.ally) {
    view.after.crown = scene.owner && 'lost';
    hang(view, `💔 ${t('klv.fallen', { keep: keepName(cfg.k) })}`);
  }
  if (!(changed || ended) || !ours) return;
  view.triumph.rockets = ROCKETS;
  // What there is to do now is told when all have risen.
  view.hud.after.hidden = true;
  view.free = view.auto = false;
  const { up, ...seat } = SEAT;
  view.goal = { x: 0, y: view.world.P.hallTop + up, z: 0, ...seat };
  view.sunGoal = SUN;
  hang(view, `👑 ${t('klv.ours', { keep: keepName(cfg.k) })}`, true);
  sfx(view, 'win');
}
