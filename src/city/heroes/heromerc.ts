/*
 * Keeps one hired figure beside its hero, frame by frame. moveMerc is the way in: it matches
 * figure.merc to what the hero has hired, hides or builds the mesh, asks foeOf for an enemy and
 * then moves either a drone or a swordsman. Both kinds share approach and turnTo, which change the
 * HiredFigure in place; its x, z and face are the lasting state, and the mesh is written from them
 * afterwards. The returned boolean is worked out differently for the two kinds.
 */
import { type BufferGeometry, Mesh } from 'three';
import { guardGeometry } from '../../art/models/guards';
import { meshCache } from '../../art/models/kit';
import { droneGeometry } from '../../art/models/mech/drone';
import { gatesShut } from '../../core/formulas/wall';
import { CITY_RADII } from '../../core/map/layout';
import { wrapAngle } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { CityView } from '../city';
import { pitSink } from '../monsters/monsters';
import type { HeroFigure, HiredFigure, MonsterFigure } from '../types';
import { debut } from '../warmup';

/** Hired swords and drones: they follow their hero and stand by him in a fight. */

const MERC_GAP = 1.6;
const DRONE_Y = 2.4;
/** Unlike the blue ones that watch the wall. */
const DRONE_COLOR = 0xd8782c;
/**
 * The least pace, not the usual one: moveMerc takes the larger of this and three times the gap, so
 * from about 1.83 away the gap decides.
 */
const SPEED = 5.5;
/**
 * Beyond this gap approach covers the whole way in one step instead of walking it.
 */
const LOST = 14;

function makeMerc(view: CityView, hero: Hero, figure: HeroFigure): HiredFigure {
  const d = hero.merc?.d !== undefined;
  const geometry: BufferGeometry = d
    ? meshCache('drone', () => droneGeometry(DRONE_COLOR))
    : meshCache('guard', guardGeometry);
  const m = new Mesh(geometry, view.lambert);
  m.scale.setScalar(d ? 0.8 : 0.95);
  m.castShadow = view.q.heroShadows;
  // Yaw comes outermost, so the pitch and roll set later tilt him about his own heading.
  m.rotation.order = 'YXZ';
  m.userData.noBatch = true;
  debut(view, m);
  const angle = hero.face + 2.5;
  const [x, z] = [figure.x + MERC_GAP * Math.cos(angle), figure.z + MERC_GAP * Math.sin(angle)];
  return { m, x, z, face: hero.face, walk: 0, swing: 0, d, y: DRONE_Y };
}

/**
 * Gives a foe only while the hero hunts a living monster that has a figure and is near enough.
 * With a range of 2 and a scale of 1 the reach is 2 + 1 + 2 = 5.
 */
function foeOf(view: CityView, city: City, hero: Hero): MonsterFigure | undefined {
  if (hero.state !== 'hunting' || hero.target < 0) return;
  const monster = city.monsters.find(({ id }) => id === hero.target);
  if (!monster || monster.hp <= 0) return;
  const figure = view.beasts.mons.get(monster.id);
  const reach = (CLASS_BY_ID[hero.cls]?.range ?? 2) + (figure?.sc ?? 1) + 2;
  if (!figure || Math.hypot(monster.x - hero.x, monster.z - hero.z) > reach) return;
  const inside = (x: number, z: number): boolean => Math.hypot(x, z) < CITY_RADII.wallR;
  // A shut gate parts the two only when one stands inside the wall radius and the other outside.
  return inside(hero.x, hero.z) !== inside(monster.x, monster.z) && gatesShut(city) ? undefined : figure;
}

/** The land under him, or as high over it as his hero goes to the great isle. */
const footing = (view: CityView, { x, z }: HiredFigure, { zone }: Hero, { lift }: HeroFigure): number =>
  lift - pitSink(view, zone, x, z);

/**
 * The factor is capped at 1, so a long frame ends on the wanted heading and doesn't swing past it.
 */
const turnTo = (merc: HiredFigure, face: number, rate: number, dt: number): number => {
  const turn = wrapAngle(face - merc.face) * Math.min(1, rate * dt);
  merc.face += turn;
  return Math.abs(turn);
};

/** Moves toward a point and says how far it still was. */
function approach(
  merc: HiredFigure,
  x: number,
  z: number,
  stop: number,
  pace: (d: number) => number,
  dt: number,
): number {
  const [dx, dz] = [x - merc.x, z - merc.z];
  const d = Math.hypot(dx, dz);
  if (d <= stop) return d;
  // A share of the gap, not a length: 3 away at a pace of 9 and a dt of 0.1 gives 0.3, so he moves
  // 0.9. The early return above also keeps d from being zero here.
  const step = d > LOST ? 1 : Math.min(1, (dt * pace(d)) / d);
  merc.x += dx * step;
  merc.z += dz * step;
  return d;
}

function moveDrone(view: CityView, merc: HiredFigure, hero: Hero, figure: HeroFigure, foe?: MonsterFigure, dt = 0) {
  const angle = figure.face + 2.2;
  const [x, z] = [figure.x + figure.kx + 1.3 * Math.cos(angle), figure.z + figure.kz + 1.3 * Math.sin(angle)];
  const [fromX, fromZ] = [merc.x, merc.z];
  const d = approach(merc, x, z, 0.05, (far) => Math.max(4, 4 * far), dt);
  // The heading comes from the step just taken, with z negated because figures turn toward -z.
  // Close to its place the drone takes the hero's heading instead.
  const ahead = d > 0.4 ? Math.atan2(fromZ - merc.z, merc.x - fromX) : hero.face;
  turnTo(merc, foe ? Math.atan2(merc.z - foe.z, foe.x - merc.x) : ahead, 6, dt);
  // For a drone walk is a clock in seconds that drives the bobbing, and the hero's id shifts the
  // phase.
  merc.walk += dt;
  merc.swing = Math.max(0, merc.swing - 5 * dt);
  const above = DRONE_Y + 0.5 * figure.body.position.y + 0.12 * Math.sin(3 * merc.walk + hero.id);
  merc.y = footing(view, merc, hero, figure) + above;
  merc.m.position.set(merc.x, merc.y, merc.z);
  // The gap before the step sets the bank, which reaches its limit of 0.35 at 1.4 away.
  const bank = Math.min(0.35, 0.25 * d);
  merc.m.rotation.set(0.06 * Math.sin(2.3 * merc.walk + hero.id), merc.face, -bank + 0.3 * merc.swing);
  return view.inView(merc.x, merc.y, merc.z, 2);
}

/** Answers whether he moved enough to be drawn anew. */
export function moveMerc(view: CityView, city: City, hero: Hero, figure: HeroFigure, dt: number): boolean {
  const hired = hero.merc !== undefined && !figure.dead;
  // A dismissed drone is taken out here, because true differs from false. A dismissed swordsman
  // passes this check and is only hidden below, ready for the next hire.
  if (figure.merc && figure.merc.d !== (hero.merc?.d !== undefined)) {
    figure.merc.m.removeFromParent();
    figure.merc = null;
  }
  if (!hired && !figure.merc) return false;
  figure.merc ??= makeMerc(view, hero, figure);
  const { merc } = figure;
  merc.m.visible = hired && figure.group.visible;
  if (!merc.m.visible) return false;
  const foe = foeOf(view, city, hero);
  if (merc.d) return moveDrone(view, merc, hero, figure, foe, dt);

  let [x, z, stop] = [
    figure.x + MERC_GAP * Math.cos(hero.face + 2.5),
    figure.z + MERC_GAP * Math.sin(hero.face + 2.5),
    1,
  ];
  if (foe) {
    // Starts from the foe's side that faces the hero and goes 1.2 radians around, one way for odd
    // ids and the other for even. At a foe scale of 1 he stands 0.6 + 1.3 = 1.9 from its centre.
    const flank = Math.atan2(figure.z - foe.z, figure.x - foe.x) + (hero.id % 2 ? 1.2 : -1.2);
    const away = 0.6 * foe.sc + 1.3;
    [x, z, stop] = [foe.x + away * Math.cos(flank), foe.z + away * Math.sin(flank), 0.35];
  }
  const d = approach(merc, x, z, stop, (far) => Math.max(SPEED, 3 * far), dt);
  // Since d was measured before the step, the frame in which he arrives still counts as walking.
  const walking = d > stop;
  const ahead = walking ? Math.atan2(merc.z - z, x - merc.x) : hero.face;
  const turn = turnTo(merc, foe ? Math.atan2(merc.z - foe.z, foe.x - merc.x) : ahead, 8, dt);
  if (walking) merc.walk += 10 * dt;
  merc.swing = Math.max(0, merc.swing - 4 * dt);
  const ground = footing(view, merc, hero, figure);
  merc.m.position.set(merc.x, ground + (walking ? 0.12 * Math.abs(Math.sin(merc.walk)) : 0), merc.z);
  merc.m.rotation.set(0, merc.face, -0.45 * merc.swing);
  // Takes the bare ground height, so the blob doesn't hop along with his steps.
  view.people.blobs?.put(merc.x, ground, merc.z, 0.42, 1);
  return walking || merc.swing > 0 || turn > 0.01;
}
