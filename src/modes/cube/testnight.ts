import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  Group,
  InstancedMesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PerspectiveCamera,
  Points,
  PointsMaterial,
  Scene,
  Vector3,
} from 'three';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { advanceCube } from '../../game/cube/phases';
import { CUBE_WEEK_PHASES } from '../../game/cube/record';
import { chooseLadder } from './climb';
import { heroView } from './herofigure';
import { raiseTower } from './tower';
import type { CubeRealmView, TowerView, Xyz } from './types';
import { climbFor } from './walk';

/** An island without a screen, for tests: real rounds, real towers and heroes, and effects that are only counted. */

const START = CUBE_WEEK_PHASES * 10;

/** A city whose heroes have been inside since the event's first phase. */
function cityAt(phase: number): City {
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

function countingFx(shown: Shown): CubeRealmView['fx'] {
  const count = (name: string) => () => {
    shown[name] = (shown[name] ?? 0) + 1;
  };
  return new Proxy({}, { get: (_, name) => count(String(name)) }) as CubeRealmView['fx'];
}

function towerView(view: CubeRealmView, k: number, count: number): TowerView {
  const team = view.run?.t[k];
  if (!team) throw new Error(`no team ${k}`);
  const a = Math.PI / 2 + ((k + 0.5) / count) * 2 * Math.PI;
  const [x, z] = [62 * Math.cos(a), 62 * Math.sin(a)];
  const bd = raiseTower(view, view.boxMat, team.sh, x, z, undefined);
  const spk = Array.from({ length: 14 }, (_, i): Xyz => {
    const angle = a + (2.6 / 14) * (i % 2 ? (i + 1) / 2 : -i / 2);
    return [x + 3.5 * Math.cos(angle), 0, z + 3.5 * Math.sin(angle)];
  });
  const pile: [Xyz, Xyz] = [
    [x - 4, 0, z],
    [x, 0, z - 4],
  ];
  const tv = {
    ...{
      id: team.id,
      k,
      x,
      z,
      a,
      col: 0xe0574a,
      team,
      ph: view.run?.cur?.t[k] ?? null,
      ep: null,
      top: team.fl,
      bd,
      pile,
      spk,
    },
    ...{ trees: [[x + 20, z]], pit: [x, z + 20], plan: null, nb: -1, rt: null, rtN: -1, stand: [], roof: new Map() },
    ...{ lad: chooseLadder(bd.d, a + Math.PI / 2, () => 0), dLv: [-1, -1, -1], dIn: [2, 2, 2], dTo: [], tur: null },
    ...{ turP: [x, 0, z], turF: -1, spH: Array(14).fill(0), blkT: Array(14).fill(Number.POSITIVE_INFINITY) },
    ...{ foes: [], dustT: 0, ch: [], hop: [], pw: 0, po: 0 },
  } as unknown as TowerView;
  bd.setTop(tv.top);
  climbFor(view, tv, bd.shown);
  return tv;
}

/** The island at the start of a phase. */
export function islandAt(phase: number, shown: Shown = {}, news: string[] = []): CubeRealmView {
  const s = cityAt(phase);
  const mat = new MeshLambertMaterial();
  const basic = new MeshBasicMaterial();
  const unit = new BoxGeometry();
  const mesh = (slots = 64) => new InstancedMesh(unit, mat, slots);
  const points = new BufferGeometry();
  for (const name of ['position', 'color'])
    points.setAttribute(name, new BufferAttribute(new Float32Array(3 * 256), 3));
  const view = {
    ...{ s, run: s.kup?.run, scene: new Scene(), camera: new PerspectiveCamera(), fx: countingFx(shown) },
    cfg: { host: { sfx() {} } },
    ...{ lo: false, cast: false, cap: 48, geoCache: new Map(), unit, mat, boxMat: mat, glowVC: basic, kingMat: mat },
    ...{ carryMat: [mat], heightAt: () => 0, focus: new Vector3(), dist: 150, time: 100, speed: 1, T: 0, prevT: 0 },
    ...{ jump: false, frameNo: 1, phKey: '', shake: 0, towers: [], towerKey: '', pickLook: '', debris: [], foc: -1 },
    ...{ heroes: [], throws: [], throwMesh: mesh(), rp: new Vector3(), mobs: [], mobKey: '', mobGen: 0, mobLife: 30 },
    ...{ mobMesh: [0, 1, 2, 3].map(() => mesh()), mobGlow: [0, 1, 2, 3].map(() => mesh()), dShards: [] },
    ...{ eyes: new Points(points, new PointsMaterial()), turKits: new Map(), occ: new Map(), boss: null, kph: -1 },
    ...{ kphBan: '', kCrown: new Vector3(), bossStomp: -1, sfxAt: new Map(), sel: -1, starId: 0 },
    ...{ starCrown: new Group(), footMesh: mesh(), ladMesh: mesh(), spikeMesh: mesh(512), dflyMesh: mesh() },
    news,
  } as unknown as CubeRealmView;
  const teams = view.run?.t ?? [];
  for (const k of teams.keys()) view.towers.push(towerView(view, k, teams.length));
  for (const tv of view.towers) {
    for (const [j, id] of tv.team.h.entries()) {
      const hero = s.heroes.find((one) => one.id === id);
      view.heroes.push(heroView(view, id, hero, tv, j, view.heroes.length % 16));
    }
  }
  return view;
}

const FRAME = 1 / 20;

/** Lets the phase run from one second to another; the first frame is a leap to where it starts. */
export function watch(view: CubeRealmView, from: number, to: number, step: (t: number, dt: number) => void): void {
  view.prevT = -10;
  for (let t = from; t <= to; t += FRAME) {
    view.jump = t - view.prevT > 2;
    view.T = t;
    view.frameNo++;
    view.time += FRAME;
    step(t, FRAME);
    view.prevT = t;
  }
}
