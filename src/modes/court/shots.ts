/*
 * Turns siege events into flying shots, flashes, dust and jolts. The exported functions take one
 * event each, look up in the state what it names, and return early when something they can't do
 * without is gone. What belongs to an impact is put off with `scene.after` by the time of flight,
 * so sight and blow meet. A catapult's stone spans two events: `engineShot` notes its aim in
 * `scene.stones`, and `landed` takes it out again to tell a stone from a plain explosion.
 */
import { lightning } from '../../art/combat/beams';
import { crack, explosion, flash } from '../../art/combat/blows';
import { fireball, missile, projectile } from '../../art/combat/shots';
import { clamp } from '../../core/math';
import { type CourtTowerKind, isTrap } from '../../core/tables/courtgrid';
import type { CourtFx, CourtState } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { worldOf } from './engines/wallplan';
import { bodyOf, chestOf, DUST, few, hitB, jolt, placeOf, pointOf, shake, topAt } from './fxkit';
import type { CourtScene } from './scene';

/** What towers and siege engines throw, and where it lands. */

type Of<K extends CourtFx['k']> = Extract<CourtFx, { readonly k: K }>;

interface ShotLook {
  readonly color: number;
  readonly size: number;
  /** Cells a second. */
  readonly speed: number;
}

const SHOT_LOOKS: Readonly<Record<CourtTowerKind, ShotLook>> = {
  watch: { color: 0xffe2a0, size: 0.07, speed: 26 },
  bastion: { color: 0xd8d0c0, size: 0.12, speed: 22 },
  ballista: { color: 0xc8a060, size: 0.14, speed: 30 },
  flame: { color: 0xff7a1a, size: 0.18, speed: 14 },
  frost: { color: 0x8fd8ff, size: 0.12, speed: 24 },
  catapult: { color: 0x8a7a66, size: 0.3, speed: 10 },
  missile: { color: 0xd0d6d4, size: 0.1, speed: 30 },
};
/**
 * These kinds hand `units.hurt` 0.5 as its last argument, the others 0.
 */
const PUSHES: readonly CourtTowerKind[] = ['ballista', 'bastion'];

/**
 * Beyond this many the oldest aim is dropped, and if its stone still lands, `landed` shows it as a
 * plain explosion.
 */
const STONES_MOST = 24;
const SAME_POINT = 1e-6;
const { hypot, max, min } = Math;

export function towerShot(scene: CourtScene, state: CourtState, { b: id, u, tw }: Of<'shot'>): void {
  const b = state.b[id];
  const unit = state.u[u];
  if (!b || !unit) return;
  const { fx } = scene;
  const from = placeOf(b);
  const to = pointOf(unit);
  const top = topAt(scene, id);
  const chest = chestOf(scene, state, unit);
  const { color, size, speed } = SHOT_LOOKS[tw];
  const view = scene.bv[id];
  // Full recoil; `sway` in the structures lets it run out at 6 a second, so within about 0.17 s.
  if (view) view.rec = 1;
  if (tw === 'missile') missile(fx, [from.x, top, from.z], 0, -1, to.x, to.z, 0, u % 2 ? 1 : -1, 1);
  else if (tw === 'flame') fireball(fx, [from.x, top - 0.2, from.z], [to.x, chest, to.z], color, size, speed, 0.2);
  else if (tw === 'frost') lightning(fx, from.x, from.z, to.x, to.z, 0.7 * top);
  else {
    const bolt = tw === 'ballista';
    const options = { len: bolt ? 3 : 2 };
    projectile(fx, [from.x, top - 0.15, from.z], [to.x, chest, to.z], color, size, speed, bolt ? 0.3 : 0.6, options);
  }
  // On touch devices the flash is kept for units with an odd index, which halves the load roughly.
  if (tw !== 'frost' && tw !== 'flame' && (!touch || u % 2)) {
    flash(fx, from.x, top - 0.1, from.z, tw === 'missile' ? 0xffb040 : 0xfff0c0, 0.22);
  }
  // The hurt waits for the shot to arrive: a watch shot over 13 cells at speed 26 takes 0.5 s.
  // Frost strikes at once, and the missile gets a fixed 0.7 s. A new speed in the table therefore
  // moves the hit along with the shot.
  const wait = tw === 'frost' ? 0 : tw === 'missile' ? 0.7 : hypot(to.x - from.x, to.z - from.z) / speed;
  scene.after(wait, () => scene.units.hurt(u, b.cx, b.cz, PUSHES.includes(tw) ? 0.5 : 0));
}

export function towerShell(scene: CourtScene, state: CourtState, { b: id, x, z, land }: Of<'shell'>): void {
  const b = state.b[id];
  if (!b) return;
  const view = scene.bv[id];
  if (view) view.rec = 1;
  const from = placeOf(b);
  const to = pointOf({ x, z });
  // The speed is fitted to the landing time: 12 cells with 2 s left give 6 a second. Exactly no
  // time left counts as 1.2 s, and less than 0.3 s, even a time already past, counts as 0.3 s.
  const speed = hypot(to.x - from.x, to.z - from.z) / max(0.3, land - state.t || 1.2);
  fireball(scene.fx, [from.x, topAt(scene, id), from.z], [to.x, 0.3, to.z], 0x8a7a66, 0.26, speed, 2.2);
}

/** The stone of an engine's catapult lands where it was aimed; anything else simply explodes. */
export function landed(scene: CourtScene, state: CourtState, { x, z, r }: Of<'boom'>): void {
  // Both events must carry the same aim to within `SAME_POINT`. Of several stones aimed at one
  // spot the first is taken, so each landing uses up one entry.
  const i = scene.stones.findIndex((one) => Math.abs(one.x - x) < SAME_POINT && Math.abs(one.z - z) < SAME_POINT);
  if (i < 0) {
    boom(scene, state, x, z, r);
    return;
  }
  scene.stones.splice(i, 1);
  const { fx } = scene;
  const at = pointOf({ x, z });
  fx.dust(at.x, at.z, 0.9, DUST, few(10, 18));
  fx.rocks(at.x, at.z, 0x8a8478, few(4, 7), 0.9);
  fx.burst(at.x, at.z, 0x9a8e78, few(6, 10), 4, 0.14, 0.6);
  if (!touch) crack(fx, at.x, at.z, 0.8);
  scene.walls.area(at.x, at.z, r, 1);
  for (const b of state.b) {
    // Wall sections are left to `walls.area` above. The distance is measured in grid cells from
    // the building's middle, so half its size is added: a radius of 1.5 reaches a building of size
    // 2 whose middle is up to 2.5 away.
    if (b.dead || b.sec >= 0 || isTrap(b.k) || hypot(b.cx - x, b.cz - z) > r + b.s / 2) continue;
    shake(scene, b, 0.8);
  }
  scene.units.blast(state, x, z, max(1, r));
  jolt(scene, 0.15);
}

function boom(scene: CourtScene, state: CourtState, x: number, z: number, r: number): void {
  const at = pointOf({ x, z });
  explosion(scene.fx, at.x, at.z, max(0.8, r), 0xffa040);
  if (!touch) crack(scene.fx, at.x, at.z, max(0.6, 0.7 * r));
  scene.units.blast(state, x, z, max(1, r));
  jolt(scene, 0.12);
}

export function engineShot(scene: CourtScene, state: CourtState, event: Of<'fire'>): void {
  const engine = state.u[event.u];
  if (!engine) return;
  const { fx, units } = scene;
  // Without a muzzle point from the figure, the shot leaves the engine's own place at height 1.
  const from = units.engFire(event.u) ?? { ...pointOf(engine), y: 1 };
  const foe = state.u[event.v];
  const b = state.b[event.b];
  const body = foe && bodyOf(scene, foe);
  // A foe's figure is the aim if there is one, otherwise the point the event names.
  const to = body ?? pointOf(event);
  const far = hypot(to.x - from.x, to.z - from.z);
  const top = scene.tops[event.b] ?? 1;
  if (engine.spec.eng === 'cat') {
    scene.stones.push({ x: event.x, z: event.z });
    if (scene.stones.length > STONES_MOST) scene.stones.shift();
    const swing = 0.25;
    // The arm swings first, and that time comes off the flight. With 2 s to landing, 1.75 s are
    // left in the air, so 14 cells are flown at 8 a second. The flight lasts at least 0.5 s, even
    // if the stone then comes down late.
    const flight = max(0.5, (event.land - state.t || 1.4) - swing);
    const high = b ? min(1.6, 0.6 * top) : 0.4;
    // Taken out now, so that the delayed throw starts from these numbers whatever becomes of
    // `from` during the swing.
    const { x, y, z } = from;
    scene.after(swing, () =>
      projectile(fx, [x, y, z], [to.x, high, to.z], 0x77726a, 0.2, far / flight, 2.5 + 0.3 * far),
    );
    return;
  }
  const speed = 30;
  const high = body ? body.h : b ? min(1.5, 0.55 * top) : 0.6;
  flash(fx, from.x, from.y, from.z, 0xfff0c0, 0.2);
  // A bolt at a foe leaves the building alone; the foe is hurt by the timer below instead.
  const land = b && !foe ? () => hitB(scene, b, to.x, to.z, 1) : undefined;
  projectile(fx, [from.x, from.y, from.z], [to.x, high, to.z], 0x5a3a20, 0.07, speed, 0.25, { len: 5, land });
  if (foe) scene.after(far / speed, () => units.hurt(foe.i, engine.x, engine.z, 1));
}

export function ramBlow(scene: CourtScene, state: CourtState, { u, b: id }: Of<'ram'>): void {
  const b = state.b[id];
  const ram = state.u[u];
  if (!b || !ram) return;
  scene.units.engRam(u);
  scene.after(0.1, () => {
    const { fx } = scene;
    const view = scene.units.get(u);
    // The ram's place is read when the blow falls and held to the building's footprint, so the
    // splinters fly from its edge: with `b.x` 10 and size 2, a ram at 13 strikes at 12. The clamp
    // works in grid cells and must come before `worldOf`.
    const x = worldOf(clamp(view?.rx ?? ram.x, b.x, b.x + b.s));
    const z = worldOf(clamp(view?.rz ?? ram.z, b.z, b.z + b.s));
    hitB(scene, b, x, z, 1);
    if (b.sec >= 0) scene.walls.ram(b.sec);
    fx.burst(x, z, 0x8a5a32, few(3, 6), 2.5, 0.08, 0.6);
    fx.dust(x, z, 0.5, DUST, few(4, 8));
    jolt(scene, 0.08);
  });
}

export function docked(scene: CourtScene, state: CourtState, { s, on }: Of<'dock'>): void {
  const bs = state.sec[s]?.bs ?? [];
  // The middle piece of the section stands for all of it: index 2 of five. An empty or unknown
  // section looks up -1, finds no piece and shows nothing.
  const piece = state.b[bs[Math.floor(bs.length / 2)] ?? -1];
  if (!on || !piece) return;
  const { x, z } = placeOf(piece);
  scene.fx.dust(x, z, 0.6, DUST, few(6, 12));
  scene.walls.hit(s, x, z, 0);
  jolt(scene, 0.06);
}
