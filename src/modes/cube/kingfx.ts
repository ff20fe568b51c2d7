/*
 * Turns spots on the king's body into flying rubble and stages his end. shatter throws a large
 * burst, sets off the signs and sounds, and leaves a countdown in view.king.goldRain. stepGoldRain
 * takes the seconds that have passed, drops gold until the countdown runs out, and then sets it
 * back to null.
 */
import { Box3, Vector3 } from 'three';
import { ring } from '../../art/combat/blows';
import { t as text } from '../../core/i18n';
import { banner, feed } from './hud';
import { addRubble } from './rubble';
import type { SquareKing } from './types';
import type { CubeRealmView } from './view';
import { isSeen, play } from './viewkit';

/** What the Square King breaks off, and how he ends. */

const BODY_SHARDS = [0x4a4e6a, 0x3a3e56, 0xe8b84a] as const;
const OTHER_SHARDS = [...BODY_SHARDS, 0x8a2a2a, 0xc8ccd8] as const;
const RAIN_SECONDS = 4.5;
const RAIN_CUBES = 70;
const rand = Math.random;

const box = new Box3();
const point = new Vector3();

/** Throws cubes off his body, wherever its parts are just now. */
export function kingShards(view: CubeRealmView, king: SquareKing, count: number, speed: number, up: number): void {
  king.group.updateMatrixWorld(true);
  for (let i = 0; i < count; i++) {
    // The body gets 45% outright and its share of the rest: with the seven parts from kingFigure
    // that is 0.45 + 0.55 / 7, about 53% of the cubes.
    const place = rand() < 0.45 ? 0 : Math.floor(rand() * king.parts.length);
    const part = king.parts[place];
    if (!part) continue;
    if (!part.geometry.boundingBox) part.geometry.computeBoundingBox();
    box.copy(part.geometry.boundingBox ?? box);
    point.set(rand(), rand(), rand()).multiply(box.max.clone().sub(box.min)).add(box.min);
    part.localToWorld(point);
    const [dx, dz] = [point.x - king.x, point.z - king.z];
    // The floor of 0.1 prevents a division by zero for a point right on his axis. Offsets of 3 and
    // 4 give 5, so a v of 10 splits into 6 and 8.
    const away = Math.max(0.1, Math.hypot(dx, dz));
    const v = speed * (0.5 + rand());
    const colors = place === 0 ? BODY_SHARDS : OTHER_SHARDS;
    addRubble(view, {
      x: point.x,
      y: point.y,
      z: point.z,
      vx: (dx / away) * v,
      vy: up * (0.3 + rand()),
      vz: (dz / away) * v,
      turn: 6 * rand(),
      life: 2 + 1.6 * rand(),
      color: colors[Math.floor(rand() * colors.length)] ?? 0x4a4e6a,
    });
  }
}

export function shatter(view: CubeRealmView, king: SquareKing): void {
  const { x, z } = king;
  kingShards(view, king, view.low ? 60 : 150, 9, 11);
  view.king.goldRain = { t: RAIN_SECONDS, x, z };
  ring(view.fx, x, z, 0xffd84a, 16);
  view.fx.sparkle(x, z, 0xffd84a, view.low ? 14 : 34, 5, 3);
  banner(view, text('kupv.bossFell'), 'boss', 4);
  feed(view, text('kupv.f.bossFell'), -1);
  view.cam.shake = Math.max(view.cam.shake, 1);
  play(view, 'explode');
  play(view, 'win');
}

/** Cubes of gold over the place where he fell. */
export function stepGoldRain(view: CubeRealmView, dt: number): void {
  const rain = view.king.goldRain;
  if (!rain) return;
  rain.t -= dt;
  if (rain.t <= 0) {
    view.king.goldRain = null;
    return;
  }
  // Adding rand() before rounding down keeps the average right when a frame is owed less than one
  // cube: a dt of 0.016 is owed 0.25, so about every fourth frame drops one. The cap of 4 stops a
  // long frame from dropping a heap.
  const count = Math.min(4, Math.floor((RAIN_CUBES / RAIN_SECONDS) * dt * (view.low ? 0.4 : 1) + rand()));
  for (let i = 0; i < count; i++) {
    const a = 2 * Math.PI * rand();
    // The root spreads the cubes evenly over the disc; without it they would crowd in the middle.
    const d = 13 * Math.sqrt(rand());
    addRubble(view, {
      x: rain.x + d * Math.cos(a),
      y: 24 + 10 * rand(),
      z: rain.z + d * Math.sin(a),
      vx: 0,
      vy: -4,
      vz: 0,
      turn: 6 * rand(),
      life: 3.5,
      color: rand() < 0.7 ? 0xffd84a : 0xfff0a0,
    });
  }
  if (rand() < 3 * dt && isSeen(view, rain.x, rain.z)) view.fx.sparkle(rain.x, rain.z, 0xffd84a, 6, 8, 0.5);
}
