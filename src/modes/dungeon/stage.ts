/*
 * Assembles the state that the rest of the dungeon view reads and changes. makeView starts the run
 * from the config, writes the page's markup, sets up scene and camera, and joins these with the
 * starting values in one object. Land, creatures and hazard effects begin as null or empty and are
 * filled in once the assets are there, so code that runs earlier has to check for them.
 */
import { Color, Group, MeshLambertMaterial, PerspectiveCamera, Scene, Vector3 } from 'three';
import { EffectsEngine } from '../../art/combat/engine';
import type { RoomHost } from '../../art/drawing/room';
import { DUNGEONS } from '../../core/tables/dungeons';
import { dungeonRun } from '../../game/dungeon/dungeonsim';
import { quality } from '../../settings/gfx';
import { REACH, TOUR_REACH } from './camera';
import { cards, hudParts, roomBoss, runMarkup } from './hud';
import { atmosphereForSeed, VIEWER_BG } from './looks';
import { tourMarkup } from './tour';
import type { DungeonView, DungeonViewConfig, Spot } from './types';
import { barKit, heroView } from './units';

/** The whole view before its first frame: the page's layers, an empty scene, and the heroes who will come. */

/** The portal stands so far behind the place where the team gathers. */
const GATE_BACK = 2.6;

/**
 * Spread into every new view. Only plain numbers and flags belong here: a set, map or list would
 * be shared between views.
 */
const fresh = {
  time: 0,
  T: 0,
  speed: 1,
  wait: 0,
  ended: false,
  told: false,
  askIn: 0,
  aside: 0,
  open: 0,
  width: 1,
  height: 1,
  board: 0,
  foot: 0,
  usual: 1,
  hudT: 0,
  banT: 0,
};

/** A visitor starts a few steps inside, looking ahead. */
function cameraOf(tour: boolean, [x, z]: readonly [number, number], face: number) {
  const held = { lift: 0, zoom: 1, turned: 0, shake: 0, snapCam: true, goal: null };
  const shared = { ...held, half: [60, 60] as const, keys: new Set<string>() };
  if (!tour) return { ...shared, reach: REACH, focus: new Vector3(x, 0, z), yaw: 0.55, pitch: 0.84, dist: 16 };
  // The focus lies 6 metres ahead: from a start at (10, 0) with face 0 it is (16, 0), with a yaw
  // of -π/2.
  const focus = new Vector3(x + 6 * Math.cos(face), 0, z + 6 * Math.sin(face));
  return { ...shared, reach: TOUR_REACH, focus, yaw: face - Math.PI / 2, pitch: 0.9, dist: 22 };
}

export function makeView(host: RoomHost, cfg: DungeonViewConfig): DungeonView {
  const run = dungeonRun(cfg.set);
  const dungeon = DUNGEONS[cfg.set.d];
  if (!dungeon) throw new Error(`There is no dungeon ${cfg.set.d}.`);
  const { start, face = 0, rooms } = dungeon;
  const boss = roomBoss(rooms[rooms.length - 1]);
  const tour = cfg.tour === true;
  // Behind means against the facing: a start at (10, 4) with face 0 puts the portal at (7.4, 4),
  // and emerge leads the heroes out from there.
  const gate: Spot = { x: start[0] - GATE_BACK * Math.cos(face), z: start[1] - GATE_BACK * Math.sin(face) };

  const el = document.createElement('div');
  el.id = 'tzv';
  el.className = tour ? 'watch tour loading' : 'watch loading';
  const name = boss?.name ?? '';
  el.innerHTML = tour ? tourMarkup(cfg, dungeon, name) : runMarkup(cfg, name, rooms.length);
  // Has to follow the markup, as it picks its parts out of the element just filled.
  const hud = hudParts(el);

  const scene = new Scene();
  scene.background = new Color(VIEWER_BG);
  const camera = new PerspectiveCamera(46, 1, 0.3, 400);
  const fxRoot = new Group();
  scene.add(fxRoot);
  const view: DungeonView = {
    host,
    cfg,
    dungeon,
    boss,
    tour,
    gate,
    run,
    el,
    hud,
    scene,
    camera,
    fxRoot,
    ...fresh,
    R: host.renderer,
    live: cfg.clock !== undefined,
    cast: quality().shadows && host.renderer.shadowMap.enabled,
    fx: new EffectsEngine(fxRoot, camera, hud.fx),
    mat: new MeshLambertMaterial({ vertexColors: true }),
    bars: barKit(),
    shaders: [],
    land: null,
    makeBeast: null,
    vfx: null,
    gem: null,
    heroes: [],
    mobs: [],
    inSet: new Set(),
    inPre: null,
    chest: null,
    lootQ: [],
    sfxAt: new Map(),
    sndQ: [],
    mood: null,
    atm: cfg.atm ?? atmosphereForSeed(cfg.set.seed),
    cardSub: null,
    ...cameraOf(tour, start, face),
  };
  // heroView takes the finished view, so the heroes can't be part of the literal above. The run's
  // order is kept because playback finds a hero's figure by its unit's index.
  for (const unit of run.heroes) view.heroes.push(heroView(view, unit));
  if (!tour) cards(view);
  return view;
}
