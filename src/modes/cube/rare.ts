/*
 * Runs the rare events of the cube world step by step: a star falling beside a tower, a caravan
 * circling overhead and golden cubes raining down. The star and the caravan are built when first
 * needed, kept in view.rare and afterwards merely hidden or shown. The star follows the seconds of
 * the phase, the caravan eases in and out through view.rare.near, and the rain hands its cubes to
 * the shared rubble list. The step functions expect to be called repeatedly, also on days without
 * the event, because that is when they hide things again.
 */
import { type BufferGeometry, Group, Mesh } from 'three';
import type { Point3 } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { clamp, ease } from '../../core/math';
import { feed } from './hud';
import { snapToCell } from './kit';
import { PHASE_SECONDS, passes } from './marks';
import { addBox, type Boxes, merged } from './props/boxes';
import { caravanGeometry, starCraterGeometry } from './props/wonders';
import { addRubble, burstCubes } from './rubble';
import type { PhaseMoment, TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen, model, play, teamName } from './viewkit';

/** What rare days bring: a star that falls beside a tower, a caravan from the sky, and a rain of gold. */

export class RareThings {
  /** Of the fallen star. */
  star: { readonly crater: Group; readonly streak: Group } | null = null;
  /**
   * Stays null until the first caravan day; set together with caravanTag.
   */
  caravan: Group | null = null;
  caravanTag: HTMLElement | null = null;
  /** How near the caravan has come, 0 to 1. */
  near = 0;
}

const rand = Math.random;

// The falling star

const IMPACT = 0.045 * PHASE_SECONDS;
/**
 * The flight ends at IMPACT, so it begins this many seconds before it.
 */
const STREAK_SECONDS = 1.6;
/** Where it comes from, as seen from its crater. */
const HIGH: Point3 = [70, 95, -55];
const SPLINTERS = [0xfff0a0, 0x8ae4ff, 0xffd84a, 0x4a4038] as const;

/** A head of light with a long tail behind it; flies along +z. */
function streakGeometry(): BufferGeometry {
  const parts: Boxes = [];
  addBox(parts, 0.7, 0.7, 9, 0xfff4c0, { z: -4.5 });
  addBox(parts, 1.4, 1.4, 1.4, 0xffffff, { rz: 0.78 });
  return merged(parts);
}

function starParts(view: CubeRealmView): NonNullable<RareThings['star']> {
  if (view.rare.star) return view.rare.star;
  const crater = model(view, starCraterGeometry());
  const streak = new Group().add(new Mesh(streakGeometry(), view.look.shine));
  view.scene.add(crater, streak);
  view.rare.star = { crater, streak };
  return view.rare.star;
}

function craterSpot(view: CubeRealmView, { x, z, bearing, cubes }: TowerView): Point3 {
  const [angle, far] = [bearing + Math.PI / 2, cubes.half + 4.5];
  // Snapping comes before the height is read, so that the crater rests on the ground of the cell
  // it ends up in. With bearing 0 and half = 3 it lies 7.5 along +z from the tower before
  // snapping.
  const [cx, cz] = [snapToCell(x + far * Math.cos(angle)), snapToCell(z + far * Math.sin(angle))];
  return [cx, view.heightAt(cx, cz), cz];
}

function flyStreak(view: CubeRealmView, streak: Group, [x, y, z]: Point3, s: number): void {
  // Share of the flight done: 0 at 1.6 seconds before the impact, 1 at the impact. Because left
  // falls with the square of p, the star speeds up: halfway in time, 0.75 of the way is still
  // ahead, which puts it 71.25 above the crater.
  const p = (s - IMPACT + STREAK_SECONDS) / STREAK_SECONDS;
  streak.visible = p >= 0 && p < 1;
  if (!streak.visible) return;
  const left = 1 - p * p;
  streak.position.set(x + HIGH[0] * left, y + HIGH[1] * left, z + HIGH[2] * left);
  // Turns the group's +z towards the crater; the tail is built along -z and so trails behind.
  streak.lookAt(x, y, z);
  if (view.low || view.clock.frame % 2) return;
  view.fx.sparkle(streak.position.x, streak.position.z, 0xfff0a0, 3, 0.8, streak.position.y);
}

function land(view: CubeRealmView, tower: TowerView, [x, y, z]: Point3): void {
  const near = isSeen(view, x, z);
  // Taking the larger value keeps a stronger shake that is already going on; the flash below does
  // the same.
  view.cam.shake = Math.max(view.cam.shake, near ? 0.55 : 0.2);
  view.light.flash = Math.max(view.light.flash, 0.7);
  burstCubes(view, x, y + 0.4, z, view.low ? 10 : 24, SPLINTERS, 6, 9);
  if (near) {
    view.fx.smoke(x, z, 2.5, 0x8a7f70, view.low ? 5 : 10);
    view.fx.sparkle(x, z, 0xfff0a0, view.low ? 8 : 18, 2, y + 0.6);
  }
  play(view, 'explode');
  play(view, 'kupRare');
  feed(view, t('kupv.f.star', { team: teamName(tower) }), tower.place);
}

export function stepFallStar(
  view: CubeRealmView,
  { seconds: s, round, leapt: jump }: PhaseMoment,
  starDay: boolean,
): void {
  const tower = starDay && round ? view.towers.find(({ result }) => result?.sr === 1) : undefined;
  if (!tower) {
    if (view.rare.star) view.rare.star.crater.visible = view.rare.star.streak.visible = false;
    return;
  }
  const { crater, streak } = starParts(view);
  const spot = craterSpot(view, tower);
  crater.position.set(...spot);
  // Depends on the time alone and not on passes, so the crater also shows when the moment of
  // impact itself was skipped. The streak vanishes at the same second.
  crater.visible = s >= IMPACT;
  flyStreak(view, streak, spot, s);
  if (passes(view, s, jump, IMPACT)) land(view, tower, spot);
}

// The Sky Caravan

const ORBIT = { far: 26, high: 9, climb: 40, size: 2.2 } as const;

function caravan(view: CubeRealmView): Group {
  if (view.rare.caravan) return view.rare.caravan;
  const group = model(view, caravanGeometry());
  group.scale.setScalar(ORBIT.size);
  view.scene.add(group);
  const tag = document.createElement('div');
  tag.className = 'kupv-tag kupv-kvt';
  tag.textContent = t('kupv.kv');
  view.hud.tags.append(tag);
  view.rare.caravan = group;
  view.rare.caravanTag = tag;
  return group;
}

export function stepCaravan(view: CubeRealmView, dt: number, caravanDay: boolean): void {
  // Moves by 0.5 a second, so coming or leaving takes two seconds, and a change of day midway
  // turns back from where it is.
  view.rare.near = clamp(view.rare.near + (caravanDay ? 0.5 : -0.5) * dt, 0, 1);
  // Leaves before caravan() is called, so that neither model nor tag is made while there is
  // nothing to see.
  if (view.rare.near <= 0.01) {
    if (view.rare.caravan) view.rare.caravan.visible = false;
    return;
  }
  const group = caravan(view);
  const { time } = view;
  const angle = Math.PI / 2 + 1.9 + 0.012 * time;
  const near = ease(view.rare.near);
  group.visible = true;
  group.position.set(
    ORBIT.far * Math.cos(angle),
    ORBIT.high + ORBIT.climb * (1 - near) + 0.4 * Math.sin(0.7 * time),
    ORBIT.far * Math.sin(angle),
  );
  // Subtracting the angle turns the islet along with its orbit, so its +x side, where the camel
  // looks, points the way it travels. The sines add a slight rocking.
  group.rotation.set(0.03 * Math.sin(0.5 * time), -angle - Math.PI / 2, 0.03 * Math.sin(0.6 * time + 1));
}

// The Golden Cube Rain

export function stepGoldDay(view: CubeRealmView, dt: number): void {
  const { focus, dist } = view.cam;
  const { low } = view;
  // Adding a random fraction before rounding down keeps the average at 7 cubes a second (3 on low)
  // at any frame rate. With dt = 0.02 the sum is 0.14 plus the fraction, so about one frame in
  // seven drops a cube.
  const count = Math.floor(dt * (low ? 3 : 7) + rand());
  for (let n = 0; n < count; n++) {
    const angle = 2 * Math.PI * rand();
    // The square root spreads the cubes evenly over the area instead of crowding them in the
    // middle. At dist = 40 they fall 3 to 25 away; from dist = 100 on the limit is 58.
    const far = 3 + Math.sqrt(rand()) * Math.min(55, 0.55 * dist);
    addRubble(view, {
      x: focus.x + far * Math.cos(angle),
      y: 24 + 14 * rand(),
      z: focus.z + far * Math.sin(angle),
      vx: 0,
      vy: -2.5,
      vz: 0,
      turn: 6 * rand(),
      life: 3.6,
      color: rand() < 0.7 ? 0xffd84a : 0xfff0a0,
    });
  }
  // Lets a sparkle through about twice a second on average, and none on low.
  if (low || rand() >= 2 * dt) return;
  const [x, z] = [focus.x + 30 * (rand() - 0.5), focus.z + 30 * (rand() - 0.5)];
  view.fx.sparkle(x, z, 0xffd84a, 4, 1.2, view.heightAt(x, z) + 1);
}
