import {
  BufferAttribute,
  BufferGeometry,
  Group,
  InstancedMesh,
  PerspectiveCamera,
  Points,
  PointsMaterial,
  Scene,
  Vector3,
} from 'three';
import type { Point3 } from '../../art/models/kit';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { advanceCube } from '../../game/cube/phases';
import { CUBE_WEEK_PHASES } from '../../game/cube/record';
import { chooseLadder } from './climb';
import { Defence } from './defence';
import { People } from './heroes';
import { heroFigure } from './herofigure';
import { King } from './king';
import { CREATURE_COLORS } from './kit';
import { Look } from './look';
import { Clock } from './phase';
import { Rubble } from './rubble';
import { PhaseStar } from './star';
import { raiseTower } from './tower';
import { Site } from './towers';
import type { Ground, TowerView } from './types';
import type { CubeRealmView } from './view';
import { climbFor } from './walk';

/** An island without a screen, for tests: real rounds, real towers and heroes, and effects that are only counted. */

const START = CUBE_WEEK_PHASES * 10;

/** A city whose heroes have been inside since the event's first phase. */
function cityAt(phase: number): City {
  // Phases are played one after another and the last is included, so even phase 0 advances the
  // event once. The hero list is emptied first, which leaves just the forty made here, ten of each
  // class.
  const city = newCity(5);
  city.heroes = [];
  Object.assign(city.plots[0] ?? {}, { level: 8 });
  const classes = ['warrior', 'ranger', 'mage', 'tank'];
  for (let i = 0; i < 40; i++) city.heroes.push(newHero(city, 20 + i, classes[i % 4], 'brave'));
  city.treasury = 1e6;
  for (let i = 0; i <= phase; i++) advanceCube(city, START + i);
  return city;
}

/** Effects that were asked for, by name. */
export type Shown = Record<string, number>;

/**
 * Any property read from this object is a function that adds one under its own name, so new
 * effects need no entry here. Reading alone counts nothing, and the calls return undefined. The
 * caller's object is changed in place.
 */
function countingFx(shown: Shown): CubeRealmView['fx'] {
  const count = (name: string) => () => {
    shown[name] = (shown[name] ?? 0) + 1;
  };
  return new Proxy({}, { get: (_, name) => count(String(name)) }) as CubeRealmView['fx'];
}

/**
 * Towers share out a circle of radius 62, each in the middle of its slice: with four teams the
 * first stands at 135 degrees, near x -44, z 44.
 */
function towerView(view: CubeRealmView, k: number, count: number): TowerView {
  const team = view.run?.t[k];
  if (!team) throw new Error(`no team ${k}`);
  const a = Math.PI / 2 + ((k + 0.5) / count) * 2 * Math.PI;
  const [x, z] = [62 * Math.cos(a), 62 * Math.sin(a)];
  const cubes = raiseTower(view, view.look.cubes, team.sh, x, z, undefined);
  // Spikes alternate around the outward bearing: steps 0, 1, -1, 2, -2 and so on up to 7.
  const spikes = Array.from({ length: 14 }, (_, i): Point3 => {
    const angle = a + (2.6 / 14) * (i % 2 ? (i + 1) / 2 : -i / 2);
    return [x + 3.5 * Math.cos(angle), 0, z + 3.5 * Math.sin(angle)];
  });
  const piles: [Point3, Point3] = [
    [x - 4, 0, z],
    [x, 0, z - 4],
  ];
  // The cast through unknown silences the compiler about missing fields, so a field that tested
  // code begins to read must be added here by hand.
  const tower = {
    id: team.id,
    place: k,
    x,
    z,
    bearing: a,
    color: 0xe0574a,
    team,
    top: team.fl,
    cubes,
    result: view.run?.cur?.t[k] ?? null,
    lastResult: null,
    plan: null,
    wood: 0,
    ore: 0,
    nightBuilder: -1,
    piles,
    trees: [[x + 20, z]],
    pit: [x, z + 20],
    route: null,
    routeCubes: -1,
    stands: [],
    roof: new Map(),
    lane: chooseLadder(cubes.blueprint, a + Math.PI / 2, () => 0),
    defences: [-1, -1, -1],
    defenceAt: [2, 2, 2],
    defenceWork: [],
    turret: null,
    turretSpot: [x, 0, z],
    turretFloor: -1,
    spikes,
    spikeHeights: Array(14).fill(0),
    spikeTimes: Array(14).fill(Number.POSITIVE_INFINITY),
    foes: [],
    dustIn: 0,
    chests: [],
    hoppers: [],
  } as unknown as TowerView;
  // Cubes have to be laid first: until then `shown` is -1, and the climb is worked out from that
  // number.
  cubes.setTop(tower.top);
  climbFor(view, tower, cubes.shown);
  return tower;
}

/**
 * One object serves every view made here. It has no trees or pits, which is why each tower is
 * given its own above.
 */
const flat: Ground['island'] = {
  group: new Group(),
  pits: [],
  trees: [],
  gateZ: 0,
  heightAt: () => 0,
  update() {},
  dispose() {},
};

/** The island at the start of a phase. */
export function islandAt(phase: number, shown: Shown = {}, news: string[] = []): CubeRealmView {
  const city = cityAt(phase);
  const look = new Look();
  // The same object goes into the view and to the constructors below, so all of them share one
  // scene and one look.
  const ground = { scene: new Scene(), look, low: false, shadows: false, island: flat };
  const creatures = () => CREATURE_COLORS.map(() => new InstancedMesh(look.box, look.lit, 64));
  const points = new BufferGeometry();
  for (const name of ['position', 'color'])
    points.setAttribute(name, new BufferAttribute(new Float32Array(3 * 256), 3));
  const view = {
    ...ground,
    city,
    run: city.kup?.run,
    camera: new PerspectiveCamera(),
    fx: countingFx(shown),
    options: { host: { sfx() {} } },
    heightAt: () => 0,
    time: 100,
    towers: [],
    clock: new Clock(0),
    heard: new Map(),
    news,
    cam: { focus: new Vector3(), dist: 150, shake: 0, chosen: -1 },
    site: new Site(ground),
    people: new People(ground),
    star: new PhaseStar(ground),
    rubble: new Rubble(ground),
    defence: new Defence(ground),
    king: new King(),
    favour: { job: -1 },
    light: { flash: 0, flares: [] },
    night: {
      mobs: [],
      key: '',
      plans: 0,
      longest: 30,
      most: 48,
      bodies: creatures(),
      glows: creatures(),
      eyes: new Points(points, new PointsMaterial()),
    },
  } as unknown as CubeRealmView;
  view.clock.frame = 1;
  view.defence.spikes = new InstancedMesh(look.box, look.lit, 512);
  const teams = view.run?.t ?? [];
  // Heroes come after all towers, since each figure is handed the tower it belongs to. Without a
  // run there are no teams, and both lists stay empty.
  for (const k of teams.keys()) view.towers.push(towerView(view, k, teams.length));
  for (const tower of view.towers) {
    for (const [j, id] of tower.team.h.entries()) {
      const hero = city.heroes.find((one) => one.id === id);
      view.people.heroes.push(heroFigure(view, id, hero, tower, j, view.people.heroes.length % 16));
    }
  }
  return view;
}

const FRAME = 1 / 20;

/** Lets the phase run from one second to another; the first frame is a leap to where it starts. */
export function watch(view: CubeRealmView, from: number, to: number, step: (t: number, dt: number) => void): void {
  // Ten seconds before zero makes the first frame count as a leap: from 0 the gap is 10, above the
  // limit of 2, while later frames differ by 0.05. `before` moves on only after the step, so the
  // step can still see the previous second.
  view.clock.before = -10;
  for (let t = from; t <= to; t += FRAME) {
    view.clock.leapt = t - view.clock.before > 2;
    view.clock.seconds = t;
    view.clock.frame++;
    view.time += FRAME;
    step(t, FRAME);
    view.clock.before = t;
  }
}
