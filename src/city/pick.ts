import { type Intersection, type Object3D, Plane, Vector2, Vector3 } from 'three';
import { BAZAAR_SECTOR, COMMONS_PLOT } from '../core/map/layout';
import { zoneDist } from '../core/map/zonegeo';
import type { Zone } from '../core/tables/zones';
import type { Point } from '../core/types/hero';
import type { Selection } from '../core/types/selection';
import type { CityView } from './city';
import type { Label, Pick } from './types';

/** What lies under a point of the screen. */

/** Plots can be hit by their labels from nearer than this. */
const LABEL_DIST = 110;
const LABEL_MARGIN = 10;
const SIGN_MARGIN = 3;
/** Radii between which the outer district will be built. */
const DISTRICT = [41, 51.5] as const;

const device = new Vector2();
const ground = new Plane(new Vector3(0, 1, 0));
const spot = new Vector3();

function ndc(view: CityView, x: number, y: number): Vector2 {
  const box = view.canvas.getBoundingClientRect();
  return device.set(((x - box.left) / box.width) * 2 - 1, 1 - ((y - box.top) / box.height) * 2);
}

/** Where the ground lies under a point of the screen. */
export function groundPoint(view: CityView, x: number, y: number): Point | null {
  view.raycaster.setFromCamera(ndc(view, x, y), view.camera);
  return view.raycaster.ray.intersectPlane(ground, spot) ? [spot.x, spot.z] : null;
}

/** How far a point of the screen lies from the middle of a label that it meets; nothing beside it. */
function overLabel(label: Label, x: number, y: number, margin = LABEL_MARGIN): number | undefined {
  const { vis, gen, wpx, wpy } = label.lc;
  if (!vis || gen === 0 || !Number.isFinite(wpx + wpy)) return undefined;
  const dx = Math.abs(x - wpx);
  const dy = Math.abs(wpy - label.offsetHeight / 2 - y);
  return dx <= label.offsetWidth / 2 + margin && dy <= label.offsetHeight / 2 + margin ? dx + dy : undefined;
}

/** An empty plot is chosen by its label too, which is easier to hit than the bare ground. */
function pickPlotLabel(view: CityView, x: number, y: number): Selection | null {
  if (!view.labels.showLabels || view.cam.dist >= LABEL_DIST) return null;
  let best: Selection | null = null;
  let least = Number.POSITIVE_INFINITY;
  view.town.plots.forEach(({ group, label }, id) => {
    if (!group.parent || !label.classList.contains('empty')) return;
    const away = overLabel(label, x, y);
    if (away === undefined || away >= least) return;
    least = away;
    best = { kind: 'plot', id };
  });
  return best;
}

/** A name stands for its place, whatever lies behind it. */
function pickName({ labels, places, town }: CityView, x: number, y: number): Selection | null {
  if (!labels.showLabels) return null;
  const gate = places.cubeGate?.group.visible ? places.cubeGate.pick : null;
  const names: readonly (readonly [Label | null, Selection | null])[] = [
    [labels.kahyaLabel, { kind: 'steward', id: 0 }],
    [labels.boardLabel, { kind: 'board', id: 0 }],
    [town.bazaarLabel, { kind: 'bazaar', id: 0 }],
    [labels.cubeLabel, gate],
  ];
  return names.find(([label]) => label && overLabel(label, x, y) !== undefined)?.[1] ?? null;
}

/** Names over heroes and monsters and signs over houses stand close together: the nearest that is hit. */
function pickSign({ people, beasts, town }: CityView, x: number, y: number): Selection | null {
  let best: Selection | null = null;
  let least = Number.POSITIVE_INFINITY;
  const look = (label: Label | null, kind: 'hero' | 'monster' | 'plot', id: number): void => {
    const away = label ? overLabel(label, x, y, SIGN_MARGIN) : undefined;
    if (away === undefined || away >= least) return;
    least = away;
    best = { kind, id };
  };
  for (const { label, id } of people.heroes.values()) look(label, 'hero', id);
  for (const [id, { label }] of beasts.mons) look(label, 'monster', id);
  for (const [id, { group, label }] of town.plots.entries()) if (group.parent) look(label, 'plot', id);
  return best;
}

function pickOf({ object, instanceId }: Intersection): Pick | null {
  for (let node: Object3D | null = object; node; node = node.parent) {
    const pick = node.userData.pick as Pick | undefined;
    if (!pick) continue;
    const sections = node.userData.sec as readonly number[] | undefined;
    const section = instanceId === undefined ? undefined : sections?.[instanceId];
    return section === undefined ? pick : { kind: 'wall', id: section + 1 };
  }
  return null;
}

function candidates(view: CityView): Object3D[] {
  const list: Object3D[] = [];
  for (const hero of view.people.heroes.values()) if (hero.group.visible) list.push(hero.group);
  view.mechs?.pickables(list);
  for (const monster of view.beasts.mons.values()) if (monster.mesh.visible) list.push(monster.mesh);
  for (const plot of view.town.plots) if (plot.group.parent) list.push(plot.group);
  for (const thing of view.pickables) if (thing.visible) list.push(thing);
  return list;
}

/** The figure that stands nearest to a point of the ground. */
function nearestFigure(view: CityView, x: number, z: number): Selection | null {
  let best: Selection | null = null;
  let least = Math.max(1.2, 0.02 * view.cam.dist);
  for (const hero of view.people.heroes.values()) {
    const d = Math.hypot(hero.x - x, hero.z - z);
    if (hero.inside || hero.veil || hero.away || d >= least) continue;
    least = d;
    best = { kind: 'hero', id: hero.id };
  }
  for (const [id, monster] of view.beasts.mons) {
    const d = Math.hypot(monster.x - x, monster.z - z);
    if (d >= least) continue;
    least = d;
    best = { kind: 'monster', id };
  }
  return best;
}

function pickLand(view: CityView, x: number, z: number): Selection | null {
  const r = Math.hypot(x, z);
  const angle = ((Math.atan2(z, x) * 180) / Math.PI + 360) % 360;
  const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
  if (r > r0 && r < r1 && angle > a0 && angle < a1) return { kind: 'bazaar', id: 0 };
  // The Outer District is the old city's alone.
  const closed = !view.realm && view.town.districtDeco?.visible === false;
  if (closed && r > DISTRICT[0] && r < DISTRICT[1]) {
    return { kind: 'plot', id: COMMONS_PLOT };
  }
  // Land in the sky isn't meant by a tap on the haze below it.
  const meant = ({ belt, front }: Zone): boolean => belt === undefined && (!front?.sky || view.cam.inFront !== null);
  const zone =
    view.zones.find((each) => meant(each) && zoneDist(each, x, z) < 2) ??
    view.zones.find((each) => each.belt !== undefined && zoneDist(each, x, z) < 0);
  return zone ? { kind: 'zone', id: zone.id } : null;
}

/** `strict` answers only what is really under the point: no labels, no land. */
export function pickAt(view: CityView, x: number, y: number, strict = false): Selection | null {
  const label = strict ? null : (pickPlotLabel(view, x, y) ?? pickName(view, x, y) ?? pickSign(view, x, y));
  if (label) return label;
  view.raycaster.setFromCamera(ndc(view, x, y), view.camera);
  for (const hit of view.raycaster.intersectObjects(candidates(view))) {
    const pick = pickOf(hit);
    if (pick) return pick;
  }
  const at = groundPoint(view, x, y);
  const figure = at && nearestFigure(view, ...at);
  if (figure || strict) return figure;
  return at && pickLand(view, ...at);
}

/** How near the mouse must pass a figure's middle, and how high that is. */
const HOVER_REACH = 0.75;
const MIDDLE = 0.95;

/** Notes the figure under a mouse that passes by: measured along the look, which is cheaper than hitting meshes. */
export function hover(view: CityView, x: number, y: number): void {
  const { marks } = view;
  marks.hoverPick = null;
  if (view.inputLocked || view.shows.lair) return;
  const { raycaster, camera } = view;
  raycaster.setFromCamera(ndc(view, x, y), camera);
  const { ray } = raycaster;
  let least = Number.POSITIVE_INFINITY;
  const look = (figure: { readonly x: number; readonly z: number }, height: number, reach: number): boolean => {
    const away = ray.distanceSqToPoint(spot.set(figure.x, height, figure.z)) / reach ** 2;
    if (away >= Math.min(1, least)) return false;
    least = away;
    return true;
  };
  const reach = Math.max(HOVER_REACH, 0.012 * view.cam.dist);
  for (const hero of view.people.heroes.values()) {
    if (hero.inside || hero.veil || hero.away || !hero.group.visible) continue;
    if (look(hero, hero.group.position.y + MIDDLE, reach)) marks.hoverPick = { kind: 'hero', id: hero.id };
  }
  for (const [id, monster] of view.beasts.mons) {
    if (!monster.mesh.visible) continue;
    const size = Math.max(0.5, monster.sc);
    if (look(monster, monster.mesh.position.y + size, Math.max(reach, size))) marks.hoverPick = { kind: 'monster', id };
  }
}
