import { type Group, Mesh } from 'three';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { CityView } from '../city';
import { grownParts } from '../grown';
import { poseHero } from '../heroes/heropose';
import type { HeroFigure, PortalWalker } from '../types';

/** Heroes who cross the warp portal: cut off where they meet its crystal, one after another. */

const SPARK = 0xc8a0ff;
/** Seconds between two who leave or arrive, and the longest that one waits for his turn. */
const QUEUE = { 1: { gap: 0.9, most: 3.6 }, [-1]: { gap: 0.45, most: 1.8 } } as const;

/** Puts the portal over the warp machine's stones; level 0 takes it away. */
export function setGate(view: CityView, group: Group, level: number): void {
  const { places } = view;
  places.gate?.dispose();
  places.gate = null;
  const parts = grownParts();
  if (level <= 0 || !parts) return;
  const gate = new parts.PortalScene(level, view.fxLow);
  gate.group.userData.fixed = true;
  group.add(gate.group);
  gate.attach();
  places.gate = gate;
  // Heroes on their way through end at its plane.
  view.renderer.localClippingEnabled = true;
}

/** The walk clock at which a newcomer starts; below 0 he waits. */
export function queueClock(walkers: readonly Pick<PortalWalker, 'dir' | 't'>[], dir: 1 | -1): number {
  const { gap, most } = QUEUE[dir];
  let last = Number.POSITIVE_INFINITY;
  for (const walker of walkers) if (walker.dir === dir) last = Math.min(last, walker.t);
  return last === Number.POSITIVE_INFINITY ? 0 : Math.max(Math.min(0, last - gap), -most);
}

function warpSound(view: CityView): void {
  // A battle on its own ground is far from here.
  if (!view.inLair) view.onSfx('warp', view.places.gate?.center());
}

/** Switches a hero to the materials that end at the portal, or back. */
function clipHero(view: CityView, { group }: HeroFigure, on: boolean): void {
  const { lambert, heroLook } = view;
  const { gate } = view.places;
  group.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const { userData, material } = part;
    if (on) {
      if (!gate || (material !== lambert && material !== heroLook)) return;
      userData.warpClip = material;
      part.material = material === heroLook ? gate.clipLookMat : gate.clipMat;
    } else if (userData.warpClip) {
      part.material = userData.warpClip === heroLook ? view.heroMat : lambert;
      delete userData.warpClip;
    }
  });
}

/** He is no longer one of the city's heroes, only a figure on its way out. */
function seeOff(view: CityView, hero: HeroFigure): void {
  view.people.heroes.delete(hero.id);
  view.mechs?.drop(hero.id);
  hero.group.visible = true;
  hero.label.remove();
  if (hero.badge) hero.badge.visible = false;
  hero.merc?.m.removeFromParent();
  hero.merc = null;
}

/** A hero leaves through the portal or comes out of it. */
export function warpEvent(view: CityView, id: number, leaving: boolean): void {
  const { people } = view;
  const hero = people.heroes.get(id);
  const cls = CLASS_BY_ID[hero?.cls ?? ''];
  if (!hero || !cls || !view.places.gate) {
    warpSound(view);
    return;
  }
  const dir = leaving ? 1 : -1;
  const t = queueClock(people.walkers, dir);
  if (leaving) seeOff(view, hero);
  clipHero(view, hero, true);
  people.walkers.push({ v: hero, cls, id, dir, t, x0: hero.x, z0: hero.z, crossed: false });
}

function finish(view: CityView, { v, dir }: PortalWalker): void {
  if (dir === 1) v.group.removeFromParent();
  else clipHero(view, v, false);
}

function cross(view: CityView, walker: PortalWalker): void {
  const { gate } = view.places;
  if (!gate) return;
  walker.crossed = true;
  const [x, z] = gate.center();
  gate.pulse();
  view.fx.sparkle(x, z, SPARK, 22, 1.2);
  warpSound(view);
}

function step(view: CityView, walker: PortalWalker, dt: number): boolean {
  const { gate } = view.places;
  const { act } = view.drawing;
  if (!gate) return true;
  const { v, dir, cls, id, x0, z0 } = walker;
  walker.t += dt;
  const at = gate.walk(dir, walker.t, x0, z0);
  if (view.inView(at.x, 1, at.z, 2)) {
    act.anim = true;
    if (at.moving) act.movers++;
  }
  if (!walker.crossed && (dir === 1 ? at.lx < gate.px + 0.45 : walker.t > 0)) cross(view, walker);
  if (dir === 1) {
    if (at.moving) v.walk += 10 * dt;
    v.x = at.x;
    v.z = at.z;
    if (walker.t > 0) v.face = at.face;
    v.group.position.set(at.x, at.y, at.z);
    poseHero(view, v, cls, at.moving, dt, id);
  }
  return at.done;
}

export function updateGate(view: CityView, dt: number): void {
  const { gate } = view.places;
  const { walkers } = view.people;
  if (!gate) {
    // The portal was torn down under their feet.
    for (const walker of walkers) finish(view, walker);
    walkers.length = 0;
    return;
  }
  const [x, z] = gate.center();
  if (view.inView(x, 3, z, 6)) {
    gate.update(dt, view.time);
    view.drawing.act.anim = true;
  }
  for (let i = walkers.length - 1; i >= 0; i--) {
    const walker = walkers[i];
    if (!walker || !step(view, walker, dt)) continue;
    finish(view, walker);
    walkers.splice(i, 1);
  }
}
