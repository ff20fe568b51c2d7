/*
 * Keeps the hired guards at the wall and the one visiting traveller in step with the city. For
 * guards, syncGuards brings the company to strength, finds the raider nearest to each post, turns
 * that into a goal and lets moveGuard walk, turn and pose the mesh; soldiers go by street
 * waypoints, drones straight. The counts per gate are shared by the guards of a frame and have to
 * be cleared before the first goal is worked out. For the traveller, syncGuest eases a figure
 * after the visitor's record, while guestEvent plays his arrival, departure and blows.
 */
import { Group, Mesh } from 'three';
import { ring } from '../../art/combat/blows';
import { guardDroneGeometry, guardGeometry } from '../../art/models/guards';
import { meshCache } from '../../art/models/kit';
import { t } from '../../core/i18n';
import { CITY_RADII, GATE_ANGLES, guardPost, polarPoint } from '../../core/map/layout';
import { DEGREE, dist2, wrapAngle } from '../../core/math';
import { isRealm } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { WALLS } from '../../core/tables/zones';
import type { City, VisitorRecord } from '../../core/types/city';
import type { EventOf } from '../../core/types/events';
import type { Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { guardsActive } from '../../game/defence/guardinfo';
import type { CityView } from '../city';
import { makeLabel } from '../labels/labelkit';
import { pitSink } from '../monsters/monsters';
import type { GuestFigure, HiredFigure } from '../types';
import { closestMon, monsterColor } from './attacks';
import { heroGeometry } from './herogeo';

/** The guard company on the wall, and the traveller on his mech. */

const GUARD_DRONE_Y = 3.2;
const SPEED = 5.5;
const TURN = 8;
/** Soldiers walk around the square on this ring, and cross it freely within the inner one. */
const RING = 10.5;
/**
 * Larger than the ring, so that a soldier on the ring already counts as inside the square and may
 * go straight to a goal in it.
 */
const SQUARE = 12;
/**
 * In degrees. The waypoint is reckoned anew each frame and stays this far ahead, so on a long way
 * round he drifts inward to about 10.5 × cos 25° ≈ 9.5.
 */
const RING_STEP = 25;

// Guards

const degreesOf = (x: number, z: number): number => Math.atan2(z, x) / DEGREE;
/** The way from one angle to another, -180 to 180. */
const turnBetween = (a: number, b: number): number => ((((b - a + 540) % 360) + 360) % 360) - 180;

function makeGuard(view: CityView, post: Point, drone: boolean): HiredFigure {
  const [x, z] = post;
  const geometry = drone ? meshCache('guard:drone', guardDroneGeometry) : meshCache('guard', guardGeometry);
  const m = new Mesh(geometry, view.lambert);
  if (drone) m.scale.setScalar(1.1);
  m.castShadow = true;
  m.rotation.order = 'YXZ';
  view.scene.add(m);
  return { m, x, z, face: Math.atan2(-z, x), walk: 0, swing: 0, d: drone, y: drone ? GUARD_DRONE_Y : 0 };
}

function muster(view: CityView, count: number, drone: boolean): void {
  const { people } = view;
  const { guards } = people;
  // One company is all drones or all soldiers. A count of zero leaves the figures alone, and they
  // wait hidden for the next company.
  if (count > 0 && drone !== people.guardD) {
    for (const { m } of guards) m.removeFromParent();
    guards.length = 0;
    people.guardD = drone;
  }
  while (guards.length < count) guards.push(makeGuard(view, guardPost(guards.length, count), drone));
  if (count !== people.guardN) view.drawing.dirty = true;
  people.guardN = count;
}

function nearestRaider(city: City, x: number, z: number): Monster | undefined {
  let best: Monster | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const monster of city.monsters) {
    if (monster.zone !== WALLS || monster.hp <= 0) continue;
    const d = dist2(monster.x, monster.z, x, z);
    // Squared distances are enough for comparing; of two equally near raiders the earlier in the
    // list stays chosen.
    if (d >= least) continue;
    least = d;
    best = monster;
  }
  return best;
}

/** Guards sent to each gate in this frame. */
const sent: number[] = GATE_ANGLES.map(() => 0);

/** Two staggered rows across the gateway nearest to a raider. */
function gateSpot(raider: Monster): Point {
  const angle = degreesOf(raider.x, raider.z);
  let gate = 0;
  let least = 360;
  GATE_ANGLES.forEach((each, i) => {
    // Measured across the seam at 180: from 170 to -170 it is 20 degrees, not 340.
    const away = Math.abs(turnBetween(each, angle));
    if (away >= least) return;
    least = away;
    gate = i;
  });
  const k = sent[gate] ?? 0;
  sent[gate] = k + 1;
  // The first four stand at -3.9, -1.3, 1.3 and 3.9 degrees from the gate's middle, by turns 3.2
  // and 4.8 inside the wall radius; from the fifth on the pattern repeats.
  return polarPoint(CITY_RADII.wallR - 3.2 - 1.6 * (k % 2), (GATE_ANGLES[gate] ?? 0) + 2.6 * ((k % 4) - 1.5));
}

/**
 * A raider at the wall is met at the gate; one further in is met 7 away from him on the line to
 * the guard's own post, so guards come at him from their own sides. That point lies beyond the
 * post when the post is nearer than 7.
 */
export function guardGoal(raider: Monster, post: Point): Point {
  if (Math.hypot(raider.x, raider.z) >= CITY_RADII.wallR - 0.5) return gateSpot(raider);
  const dx = post[0] - raider.x;
  const dz = post[1] - raider.z;
  // The 1 replaces a zero distance: with the raider on the very post, the goal is that post.
  const k = 7 / (Math.hypot(dx, dz) || 1);
  return [raider.x + dx * k, raider.z + dz * k];
}

/** The next step of a soldier's way, who keeps to the streets. */
export function streetStep(x: number, z: number, goal: Point): Point {
  const [gx, gz] = goal;
  const own = degreesOf(x, z);
  const turn = turnBetween(own, degreesOf(gx, gz));
  const r = Math.hypot(x, z);
  // Nearly the same direction from the centre, or both ends in the square: nothing to go around.
  if (Math.abs(turn) < 5 || (r < SQUARE && Math.hypot(gx, gz) < SQUARE)) return goal;
  // Straight in along his own angle first. The margin of 1 keeps a soldier who is slightly off the
  // ring on his way round.
  if (r > RING + 1) return polarPoint(RING, own);
  return polarPoint(RING, own + Math.sign(turn) * Math.min(RING_STEP, Math.abs(turn)));
}

function moveGuard(view: CityView, guard: HiredFigure, i: number, goal: Point, look: number, dt: number): void {
  const [tx, tz] = guard.d ? goal : streetStep(guard.x, guard.z, goal);
  const dx = tx - guard.x;
  const dz = tz - guard.z;
  const far = Math.hypot(dx, dz);
  const walking = far > 0.25;
  if (walking) {
    const step = Math.min(far, SPEED * dt) / far;
    guard.x += dx * step;
    guard.z += dz * step;
    guard.walk += 10 * dt;
  } else if (guard.d) guard.walk += dt;
  // Figures look along +x, and a turn about y leads from +x towards -z, hence the negated z.
  const turn = wrapAngle((walking ? Math.atan2(-dz, dx) : look) - guard.face);
  guard.face += turn * Math.min(1, TURN * dt);
  guard.swing = Math.max(0, guard.swing - 4 * dt);
  const { m, walk, swing, face } = guard;
  if (guard.d) {
    guard.y = GUARD_DRONE_Y + 0.18 * Math.sin(2.6 * walk + 1.7 * i);
    m.rotation.set(0.05 * Math.sin(2 * walk + i), face, (walking ? -0.3 : 0) + 0.3 * swing);
  } else {
    guard.y = walking ? 0.12 * Math.abs(Math.sin(walk)) : 0;
    m.rotation.set(0, face, 0.25 * swing);
  }
  m.position.set(guard.x, guard.y, guard.z);
  // A soldier at rest asks for no further frames, while a drone hovers on and does so as long as
  // it is in view.
  if (!(walking || guard.d || swing > 0 || Math.abs(turn) > 0.01) || !view.inView(guard.x, 1, guard.z, 2)) return;
  view.drawing.act.anim = true;
  if (walking) view.drawing.act.movers++;
}

export function syncGuards(view: CityView, city: City, dt: number): void {
  const count = isRealm(city) && guardsActive(city) ? (city.guard?.n ?? 0) : 0;
  if (count === 0 && view.people.guards.length === 0) return;
  muster(view, count, city.guard?.d === true);
  // Without this the counts would run on from the last frame, and guards could trade places at the
  // gate.
  sent.fill(0);
  view.people.guards.forEach((guard, i) => {
    guard.m.visible = i < count;
    if (i >= count) return;
    const post = guardPost(i, count);
    const raider = nearestRaider(city, ...post);
    const goal = raider ? guardGoal(raider, post) : post;
    const look = raider ? Math.atan2(guard.z - raider.z, raider.x - guard.x) : Math.atan2(-post[1], post[0]);
    moveGuard(view, guard, i, goal, look, dt);
  });
}

// The traveller

const GUEST_CLASS = 'engineer';
/** No hero has this id. */
const GUEST_MECH_ID = -7;
/** Beside heroes and their own machines he is a giant. */
const GUEST_SIZE = 2;
const GUEST_MECH = { k: 'gunner', mk: 3, f: 1 } as const;
const COME = 0xffc860;
const BYE = 0x9ad0ff;
const HIT_DELAY = 0.25;

function makeGuest(view: CityView, { x, z }: VisitorRecord): GuestFigure {
  const body = new Mesh(heroGeometry(view, GUEST_CLASS), view.lambert);
  body.rotation.order = 'YXZ';
  body.castShadow = view.heroShadow;
  const weapon = new Group();
  const group = new Group().add(body, weapon);
  view.scene.add(group);
  const label = makeLabel(view, 'lbl hero', `<span class="nm">🤖 ${t('game.events.mechguest.label')}</span>`);
  view.drawing.dirty = true;
  return { group, body, weapon, x, z, face: Math.atan2(-z, x), label };
}

export function syncGuest(view: CityView, city: City, dt: number): void {
  const { people } = view;
  const { visitor } = city;
  if (!visitor) {
    if (!people.guest) return;
    view.mechs?.drop(GUEST_MECH_ID);
    people.guest.group.removeFromParent();
    people.guest.label.remove();
    people.guest = null;
    view.drawing.dirty = true;
    return;
  }
  people.guest ??= makeGuest(view, visitor);
  const { guest } = people;
  const dx = visitor.x - guest.x;
  const dz = visitor.z - guest.z;
  const far = Math.hypot(dx, dz);
  // More than 6 off he is set down at once; nearer, a frame of 0.05 s covers 0.7 of the gap.
  const ease = far > 6 ? 1 : Math.min(1, 14 * dt);
  guest.x += dx * ease;
  guest.z += dz * ease;
  if (far > 0.03) guest.face += wrapAngle(Math.atan2(-dz, dx) - guest.face) * Math.min(1, TURN * dt);
  const height = -pitSink(view, visitor.zone, guest.x, guest.z);
  const body = CLASS_BY_ID[GUEST_CLASS]?.body ?? 'human';
  const mech = view.mechs?.step(GUEST_MECH_ID, GUEST_MECH, true, true, guest, dt, height, GUEST_SIZE, body);
  guest.group.position.set(guest.x, height, guest.z);
  guest.group.rotation.y = guest.face;
  if (!mech) return;
  if (mech.rig) delete mech.rig.root.userData.pick;
  guest.group.visible = mech.seen;
  if (mech.seen) view.mechs?.seat(mech, guest, guest.x, height, guest.z);
}

function showArrival(view: CityView, { x, z }: { readonly x: number; readonly z: number }, comes: boolean): void {
  const { fx, mechs } = view;
  ring(fx, x, z, comes ? COME : BYE, 3, 1);
  for (let k = 0; k < (view.fxLow ? 5 : 12); k++) {
    const a = (2 * Math.PI * k) / 12;
    const cos = Math.cos(a);
    const sin = Math.sin(a);
    mechs?.puffs.steam(x + 0.8 * cos, 0.3, z + 0.8 * sin, 1, 2.6 * cos, 0.6, 2.6 * sin, 0.4);
  }
  const text = comes ? t('game.events.mechguest.label') : t('game.events.mechguest.bye');
  fx.text(x, 4.4, z, `🤖 ${text}`, 'lvl', comes ? 1.8 : 3, 1.2);
  view.onSfx(comes ? 'mechStart' : 'mechSteam', [x, z]);
}

type GuestEvent = EventOf<'visitor'>;

function showBlow(view: CityView, event: Extract<GuestEvent, { k: 'hit' | 'kill' }>, x: number, z: number): void {
  // Looked up when the blow shows, not when the attack began, so after a delay it is the monster
  // nearest by then that flinches. The sparks fly even if none is found.
  const monster = closestMon(view, x, z);
  if (monster) {
    monster.hit = 1;
    monster.pb?.hurt();
  }
  view.fx.burst(x, z, 0xffffff, 4, 3, 0.12, 0.6);
  if (event.n && view.cam.dist < 90) view.fx.text(x, 1.6, z, String(event.n), 'dmg', 0.7);
  if (event.k === 'kill') view.fx.burst(x, z, monsterColor(event.type), 10, 4, 0.22);
}

export function guestEvent(view: CityView, event: GuestEvent, seen: boolean): void {
  if (event.k === 'come' || event.k === 'bye') {
    if (seen) showArrival(view, event, event.k === 'come');
    return;
  }
  const { tx, tz } = event;
  const { guest } = view.people;
  // Turned even when unseen; syncGuest keeps this angle for as long as he stands still.
  if (guest) guest.face = Math.atan2(guest.z - tz, tx - guest.x);
  if (!seen) return;
  // If the machine takes up the attack, the blow waits for it; otherwise it shows at once.
  if (view.mechs?.attack(GUEST_MECH_ID, tx, tz)) view.after(HIT_DELAY, () => showBlow(view, event, tx, tz));
  else showBlow(view, event, tx, tz);
}
