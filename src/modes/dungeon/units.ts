/*
 * Builds the three.js figures for a run's heroes and creatures and keeps them in line with the
 * run's units. Every figure holds its unit as `u`, besides copies of its place that `snapViews`
 * sets outright and `keepPlaces` renews before a step. Creatures are added in the run's own order,
 * so that one index serves both `run.mobs` and `view.mobs`; `viewOf` relies on it. `joinMobs` adds
 * them piecemeal, and `syncMobs` runs it through in one go. The health bars share the geometries
 * and materials of one kit.
 */
import {
  BoxGeometry,
  type BufferAttribute,
  type BufferGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
} from 'three';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight } from '../../art/models/heroes/poses';
import { weaponGeometry } from '../../art/models/heroes/weapons';
import { CLASS_BY_ID, type HeroClass } from '../../core/tables/classes';
import { DUNGEON_MOBS } from '../../core/tables/dungeons';
import { heroSex } from '../../core/tables/names';
import type { DungeonRunUnit } from '../../game/dungeon/dungeonsim';
import { atOnce } from '../../settings/slices';
import { SPIRIT_COLOR } from './looks';
import type { BarKit, DungeonView, HealthBar, HeroView, MobView } from './types';

/** Makes the figures of a run: its heroes at once, its creatures when they have loaded, and reinforcements as they come. */

const HERO_HEIGHT = 1.35;
const HERO_RADIUS = 0.35;
const HERO_RANGED = 4;
const MOB_RANGED = 3;
const BAR_HEIGHT = 0.13;
/** Later than this a creature that joins has been called, and appears out of nothing. */
const CALLED_FROM = 0.5;

// Health bars

export function barKit(): BarKit {
  // Without the depth test nothing in the scene covers a bar, but back and fill no longer sort by
  // depth either. `renderOrder` in `healthBar` settles which of them lies on top.
  const onTop = { depthTest: false, depthWrite: false, transparent: true } as const;
  return {
    back: new PlaneGeometry(1, BAR_HEIGHT),
    // It grows from its left edge.
    fill: new PlaneGeometry(1, BAR_HEIGHT).translate(0.5, 0, 0),
    dark: new MeshBasicMaterial({ color: 0x111418, opacity: 0.75, ...onTop }),
    hero: new MeshBasicMaterial({ color: 0x62e07c, ...onTop }),
    mob: new MeshBasicMaterial({ color: 0xe0584a, ...onTop }),
  };
}

function healthBar({ bars }: DungeonView, root: Group, height: number, width: number, kind: 'hero' | 'mob'): HealthBar {
  const group = new Group();
  const back = new Mesh(bars.back, bars.dark);
  const fill = new Mesh(bars.fill, bars[kind]);
  // Both planes are 1 wide, so the scale is the width itself. Whoever changes the fill later has
  // to scale by share times `width`, not by the share alone.
  back.scale.x = fill.scale.x = width;
  back.renderOrder = 10;
  fill.renderOrder = 11;
  // The fill's geometry runs from 0 to 1, so its origin belongs at the left end: at a width of 1.1
  // a full bar reaches from -0.55 to 0.55.
  fill.position.set(-width / 2, 0, 0.001);
  group.position.y = height;
  group.add(back, fill);
  root.add(group);
  return { group, fill, width };
}

// Heroes

const classOf = (id: string): HeroClass | undefined => CLASS_BY_ID[Object.hasOwn(CLASS_BY_ID, id) ? id : 'warrior'];

/** How tall a body stands; the walk's morph targets would make it taller. */
function standingHeight(geometry: BufferGeometry): number {
  const points = geometry.getAttribute('position') as BufferAttribute;
  // Both start at 0, so the origin counts as part of the body: points between 0.1 and 1.5 give a
  // height of 1.5, not 1.4.
  let [low, high] = [0, 0];
  for (let i = 0; i < points.count; i++) {
    low = Math.min(low, points.getY(i));
    high = Math.max(high, points.getY(i));
  }
  return high - low;
}

const placed = ({ x, z, face }: DungeonRunUnit) => ({ px: x, pz: z, vx: x, vz: z, face });

export function heroView(view: DungeonView, u: DungeonRunUnit): HeroView {
  const { cfg, cast, mat, scene } = view;
  const member = cfg.set.team[u.i];
  const cls = classOf(u.type);
  const shape = cls?.body;
  // The city's own record goes first; without one the name in the team has to do, and there is no
  // skin. A unit without a team member has no looks and is not taken for female.
  const looks = member && (cfg.known?.(member.id, member.c) ?? { name: member.n });
  const female = looks !== undefined && heroSex(looks) === 'f';
  const geometry = buildHeroGeometry(cls?.id ?? 'warrior', cls?.color ?? 0xffffff, shape, female, looks?.skin);
  // A body 1.8 high is scaled by 0.75. The floor of 0.5 keeps the scale at 2.7 or less, even for
  // an empty geometry, where dividing by 0 would make it endless.
  const s = HERO_HEIGHT / Math.max(0.5, standingHeight(geometry));
  const root = new Group();
  const rig = new Group();
  rig.scale.setScalar(s);
  rig.rotation.order = 'YXZ';
  const body = new Mesh(geometry, mat);
  body.rotation.order = 'YXZ';
  body.castShadow = cast;
  const ranged = (member?.rg ?? 0) > HERO_RANGED;
  const wpn = new Group();
  const weapon = new Mesh(cls ? weaponGeometry(cls.weapon) : new BoxGeometry(0.4, 0.1, 0.1), mat);
  weapon.scale.setScalar(ranged ? 1.15 : 1.5);
  weapon.position.set(0.25, handHeight(shape), 0.45);
  wpn.add(weapon);
  rig.add(body, wpn);
  root.add(rig);
  // The hero starts out of sight; building him does not yet bring him on.
  root.visible = false;
  scene.add(root);
  return {
    u,
    root,
    rig,
    body,
    wpn,
    s,
    ranged,
    human: !shape,
    col: cls?.color ?? 0xffffff,
    bar: healthBar(view, root, 1.8, 1.1, 'hero'),
    h: HERO_HEIGHT,
    r: HERO_RADIUS,
    ...placed(u),
    walk: 0,
    swing: 0,
    hitT: 0,
    downT: 0,
    em: -1,
    po: null,
  };
}

// Creatures

function mobView(view: DungeonView, u: DungeonRunUnit, c: MobView['c']): MobView {
  const mob = DUNGEON_MOBS[u.type];
  const { height, radius } = c.def;
  const root = new Group();
  root.add(c.object);
  view.scene.add(root);
  // A boss gets no bar over its head. The others' bars grow with the creature's `r` and start
  // hidden.
  const bar = mob?.boss ? null : healthBar(view, root, height + 0.35, 1.3 * (mob?.r ?? 1), 'mob');
  if (bar) bar.group.visible = false;
  return {
    u,
    root,
    bar,
    mob,
    c,
    h: height,
    r: 0.7 * radius,
    ranged: (mob?.range ?? 0) > MOB_RANGED,
    col: SPIRIT_COLOR,
    ...placed(u),
    died: false,
    atkAt: 0,
    atkKind: 0,
    unwarn: null,
    roam: null,
  };
}

/** Gives a figure to every creature that has joined, one in a step. */
export function* joinMobs(view: DungeonView): Generator<void> {
  const { mobs, run, makeBeast } = view;
  // The number of figures made so far is the place of the next unit. It is read again after each
  // pause, so units that join the run in the meantime are found too. Without `makeBeast` the loop
  // ends at once, and a later call takes up where this one stopped.
  for (let unit = run.mobs[mobs.length]; makeBeast && unit; unit = run.mobs[mobs.length]) {
    mobs.push(mobView(view, unit, makeBeast(unit.type)));
    yield;
  }
}

/** The same at once. Whoever comes in a hurry comes without a show. */
export function syncMobs(view: DungeonView, quiet: boolean): void {
  const { mobs, run, fx } = view;
  if (mobs.length === run.mobs.length) return;
  // Taken before the new figures are added; `slice` below then picks out just the newcomers for
  // their show.
  const before = mobs.length;
  atOnce(joinMobs(view));
  if (quiet || run.t <= CALLED_FROM) return;
  for (const { c, u } of mobs.slice(before)) {
    c.revive();
    fx.sparkle(u.x, u.z, SPIRIT_COLOR, 14, 1.2, 0.5);
  }
}

// All of them

export const viewOf = (view: DungeonView, unit: DungeonRunUnit): HeroView | MobView | undefined =>
  unit.hero ? view.heroes[unit.i] : view.mobs[unit.i];

/** Puts everybody where the run has them. */
export function snapViews(view: DungeonView): void {
  // Missing creatures come first, so that the loops below place them as well. It is quiet, since a
  // jump to a moment should not show their arrival.
  syncMobs(view, true);
  for (const one of view.heroes) {
    Object.assign(one, placed(one.u));
    // Counts the fall as 9 seconds past.
    if (one.u.down) one.downT = 9;
  }
  for (const one of view.mobs) {
    Object.assign(one, placed(one.u));
    // `died` makes sure that `die` is not called a second time when the views are snapped again.
    if (!one.u.down || one.died) continue;
    one.died = true;
    one.c.die();
    one.root.visible = false;
  }
}

/** Everybody glides on from here to where the next step takes him. */
export function keepPlaces({ heroes, mobs }: DungeonView): void {
  // Has to run before the step moves the units; afterwards both ends of the glide would be the
  // same place.
  for (const one of heroes) [one.px, one.pz] = [one.u.x, one.u.z];
  for (const one of mobs) [one.px, one.pz] = [one.u.x, one.u.z];
}
