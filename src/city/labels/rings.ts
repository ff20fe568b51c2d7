import { DoubleSide, Mesh, MeshBasicMaterial, RingGeometry, type Scene, SphereGeometry } from 'three';
import { buildingSpot, isWallSlot } from '../../core/map/layout';
import type { City } from '../../core/types/city';
import type { Selection } from '../../core/types/selection';
import { slotLift } from '../buildings/plots';
import type { CityView } from '../city';

/** Rings under what is chosen and under what the mouse passes. */

const HALL_RING = 5.5;
const PLOT_RING = 3.8;
const SLOT_RING = 1.35;

function flatRing(color: number, opacity: number): Mesh<RingGeometry, MeshBasicMaterial> {
  const geometry = new RingGeometry(0.85, 0.93, 32).rotateX(-Math.PI / 2);
  const material = new MeshBasicMaterial({ color, opacity, transparent: true, depthWrite: false, side: DoubleSide });
  const ring = new Mesh(geometry, material);
  ring.visible = false;
  return ring;
}

/** Deep enough a gold to be seen on pale paving as well as on grass. */
function ringLook({ material }: Mesh<RingGeometry, MeshBasicMaterial>): void {
  material.color.set(0xffd25a);
  material.opacity = 0.8;
}

/** The rings under what is picked and under what the pointer rests on, and the shield of the world boss. */
export class Marks {
  hoverPick: Selection | null = null;
  readonly selRing = flatRing(0xfff0b0, 0.45);
  readonly hoverRing = flatRing(0xffffff, 0.22);
  readonly wbShield = new Mesh(
    new SphereGeometry(1, 20, 14),
    new MeshBasicMaterial({ color: 0xa8e8ff, opacity: 0.3, transparent: true, depthWrite: false }),
  );
  selSeen = '';

  constructor(scene: Scene) {
    ringLook(this.selRing);
    this.wbShield.visible = false;
    scene.add(this.selRing, this.hoverRing, this.wbShield);
  }
}

interface RingPlace {
  x: number;
  z: number;
  size: number;
  y: number;
}

const ring: RingPlace = { x: 0, z: 0, size: 1, y: 0.08 };

function placeRing(x: number, z: number, size: number, y = 0.08): RingPlace {
  ring.x = x;
  ring.z = z;
  ring.size = size;
  ring.y = y;
  return ring;
}

function ringPlace(view: CityView, city: City): RingPlace | null {
  const chosen = view.inputLocked ? null : view.selected;
  if (chosen?.kind === 'hero') {
    const hero = view.people.heroes.get(chosen.id);
    return hero ? placeRing(hero.x + hero.kx, hero.z + hero.kz, 1, 0.08 + hero.fy + hero.lift) : null;
  }
  if (chosen?.kind === 'monster') {
    const figure = view.beasts.mons.get(chosen.id);
    return figure && city.monsters.includes(figure.who) ? placeRing(figure.x, figure.z, 1.6 * figure.sc) : null;
  }
  if (chosen?.kind !== 'plot') return null;
  const [x, z] = buildingSpot(chosen.id);
  if (isWallSlot(chosen.id)) return placeRing(x, z, SLOT_RING, slotLift(city) + 0.08);
  return placeRing(x, z, chosen.id === 0 ? HALL_RING : PLOT_RING);
}

function updateHover(view: CityView): void {
  const { selected } = view;
  const { hoverRing, hoverPick } = view.marks;
  const same = hoverPick?.kind === selected?.kind && hoverPick?.id === selected?.id;
  const seen = view.inputLocked || same ? null : hoverPick;
  const figure =
    seen?.kind === 'hero'
      ? view.people.heroes.get(seen.id)
      : seen?.kind === 'monster'
        ? view.beasts.mons.get(seen.id)
        : undefined;
  const { position } = hoverRing;
  const visible = figure !== undefined;
  if (visible !== hoverRing.visible || (figure && (figure.x !== position.x || figure.z !== position.z))) {
    view.drawing.dirty = true;
  }
  hoverRing.visible = visible;
  if (figure) position.set(figure.x, 0.07, figure.z);
}

export function updateSelection(view: CityView, city: City): void {
  const { marks } = view;
  const chosen = view.inputLocked ? null : view.selected;
  const key = chosen ? `${chosen.kind}:${chosen.id}` : '';
  if (key !== marks.selSeen) {
    marks.selSeen = key;
    view.drawing.dirty = true;
  }
  view.labels.zoneRings.forEach((mesh, i) => {
    mesh.visible = chosen?.kind === 'zone' && view.zones[i]?.id === chosen.id;
  });
  const place = ringPlace(view, city);
  marks.selRing.visible = place !== null;
  if (place) {
    const size = place.size * (1 + 0.04 * Math.sin(4 * view.time));
    marks.selRing.position.set(place.x, place.y, place.z);
    marks.selRing.scale.set(size, 1, size);
    if (view.inView(place.x, place.y, place.z, place.size + 0.5)) view.drawing.act.anim = true;
  }
  updateHover(view);
}
