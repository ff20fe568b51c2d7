/*
 * Builds the fixtures of a CityView and ties them to it through small hook objects, by which
 * effects, loot and mechs reach its camera, sounds and figures. hangEffects returns what it makes
 * for the caller to keep, while hangGates, hangLabels and hangGrown write into the view, its
 * places and its labels. hangGates takes grown parts from neededParts, which throws before they
 * have loaded; hangGrown asks grownParts and leaves quietly without them, so it can be called
 * again later.
 */
import { Group, type Object3D, type Scene } from 'three';
import { EffectsEngine } from '../art/combat/engine';
import { HeroEffects } from '../art/combat/hero';
import { LootDrops, type LootHost } from '../art/combat/loot';
import { readyPrograms } from '../art/drawing/programs';
import type { MarchingColumn } from '../art/figures/column';
import type { MechHooks } from '../art/figures/mech/hooks';
import { OrbitalBeam } from '../art/figures/orbitalbeam';
import { t } from '../core/i18n';
import { dist2 } from '../core/math';
import { DUNGEONS } from '../core/tables/dungeons';
import { touch } from '../settings/gfx';
import { inSlices } from '../settings/slices';
import type { PortalScene } from './buildings/scene';
import type { CityView } from './city';
import { CubeRealmGate } from './gates/cubegate';
import type { DungeonGates } from './gates/dungeongates';
import type { ValeGate } from './gates/moongate';
import { lairPitDecal } from './gates/pithaze';
import type { SkyGate } from './gates/skygate';
import { instancedDeco } from './ground/deco';
import { grownParts, neededParts } from './grown';
import type { GrownParts } from './grownparts';
import { makeLabel } from './labels/labelkit';
import { TownsFolk } from './life/townsfolk';
import type { Ally, CubeGate, HeroFigure, InstancedDeco } from './types';

/** Hangs into the city what other areas make: effects, loot, mechs, townsfolk, battles, gates. */

/** Gates and portals into other lands; each comes with its zone. */
export class Places {
  great: SkyGate | null = null;
  /**
   * An index into the view's zones; -1 stands for none, as 0 is a valid zone.
   */
  greatZone = -1;
  tzg: DungeonGates | null = null;
  cubeGate: CubeGate | null = null;
  vale: ValeGate | null = null;
  valeZone = -1;
  /** The warp portal of the warp machine. */
  gate: PortalScene | null = null;
  /** The army of a siege on its way. */
  dust: MarchingColumn | null = null;
}

/** From farther away nothing small is heard or shown. */
const NEAR_DIST = 80;

/**
 * Made together by hangEffects, since the loot needs the very engine that is returned beside it.
 */
interface Hung {
  fx: EffectsEngine;
  loot: LootDrops;
  skfx: HeroEffects;
  beam: OrbitalBeam;
  folk: TownsFolk;
}

/** Whether a point lies within a reach of what the camera looks at in the city. */
const atTarget = ({ cam: { target }, inLair }: CityView, x: number, z: number, reach: number): boolean =>
  !inLair && dist2(x, z, target.x, target.z) < reach * reach;

/**
 * A hero who is away, indoors or dead has a figure still, but nothing may fly to him or count him
 * as present.
 */
const inSight = ({ away, inside, dead }: HeroFigure): boolean => !(away || inside || dead);

/**
 * The engine comes as an argument because hangEffects calls this before it has handed the engine
 * to its caller.
 */
function lootHooks(view: CityView, fx: EffectsEngine): LootHost {
  return {
    fx,
    // Writes the hero's place into `out` and tells whether it did; on false `out` is untouched and
    // must not be used. The offsets kx and kz are added so that the point follows the body where
    // it is drawn, not just where the hero stands.
    hero(id, out) {
      const hero = view.people.heroes.get(id);
      if (!hero || !inSight(hero)) return false;
      out.set(hero.x + hero.kx, hero.group.position.y + hero.body.position.y + 0.9, hero.z + hero.kz);
      return true;
    },
    sfx(cue, x, z) {
      // The reach grows with the camera's distance: at 40 a sound carries 28 from the target, and
      // from 80 on there is none.
      if (view.cam.dist < NEAR_DIST && atTarget(view, x, z, 0.7 * view.cam.dist)) view.onSfx(cue, [x, z]);
    },
    shake: (amount) => view.rock(amount),
  };
}

function alliesAround(view: CityView, x: number, z: number, radius: number): Ally[] {
  const found: Ally[] = [];
  for (const hero of view.people.heroes.values()) {
    const d = Math.hypot(hero.x - x, hero.z - z);
    // The lower bound leaves out whoever stands on the point itself, so that a hero at the centre
    // isn't counted as his own ally.
    if (d > 0.3 && d <= radius && hero.group.visible && inSight(hero)) found.push({ x: hero.x, y: 0, z: hero.z, d });
  }
  return found.sort((a, b) => a.d - b.d);
}

/**
 * Scene, effects and materials are read once, so they must be in the view before hangGrown builds
 * the fleet. The functions ask the view at each call and so follow later changes of fxLow or
 * heroShadow.
 */
function mechHooks(view: CityView): MechHooks {
  return {
    scene: view.scene,
    fx: view.fx,
    mat: view.lambert,
    glow: view.glowMat,
    inView: (x, y, z, radius) => view.inView(x, y, z, radius),
    near: (x, z) => view.cam.dist < NEAR_DIST && atTarget(view, x, z, 1.1 * view.cam.dist),
    sfx: (cue) => view.onSfx(cue),
    shake: (amount) => view.rock(amount),
    low: () => view.fxLow,
    shadow: () => view.heroShadow,
  };
}

/** Makes programs ready before their first picture; settles in any case. */
export function prepare(view: CityView, root: Object3D, scene: Scene = view.scene): Promise<void> {
  const { post, renderer: R, camera } = view;
  return readyPrograms({ R, scene, camera, target: post?.target }, undefined, root).catch(() => {});
}

async function hangPass(view: CityView, { ridgePass }: GrownParts): Promise<void> {
  const { scene, zones, lambert, wd } = view;
  // The pass belongs to the first zone with a front on the ground; a front in the sky gets its
  // gate in hangGates.
  const zone = zones.find(({ front }) => front && !front.sky);
  if (!zone) return;
  const instanced: InstancedDeco = (geometry, items, shadow) => instancedDeco(view, geometry, items, shadow);
  const land = new Group();
  const door = await inSlices(ridgePass(land, zone, zones, lambert, instanced, wd.outer));
  // The land joins the scene only after this wait, and its door becomes pickable with it, so
  // nobody sees or picks a half-made pass.
  await prepare(view, land);
  scene.add(land);
  view.pickables.push(door);
  view.invalidate();
}

/** Machines, feats of heroes, the Crimson Moon, the far pass: what only a grown city comes to see. */
export function hangGrown(view: CityView): void {
  const parts = grownParts();
  if (!parts) return;
  const { places, zones, scene, q, fxLow } = view;
  // The fleet doubles as the mark that all this has been hung: a second call ends here, and
  // without it relics, pass and gate would be added twice.
  if (view.mechs) return;
  view.mechs = new parts.MechFleet(mechHooks(view));
  void hangPass(view, parts);
  view.relics = new parts.ComboFxPool(scene, (part) => prepare(view, part));
  view.comboprops = new parts.ZoneEffects(
    scene,
    (id) => {
      // Looked up at each call, so the props follow a monster that moves and lose one that is
      // gone; a figure with ph0 set counts as gone although it is still in the map.
      const figure = view.beasts.mons.get(id);
      // A boss still lies there for a while.
      return figure?.ph0 === undefined ? figure : undefined;
    },
    (root) => void prepare(view, root),
  );
  for (const thing of [view.relics, view.comboprops]) thing.setQuality(q, fxLow);
  // Without a moonlit zone this is -1, the lookup gives undefined, and the function ends before
  // the gate.
  const moonlit = zones.findIndex((zone) => zone.moon);
  const zone = zones[moonlit];
  if (!zone) return;
  // The first frame moves it to where the moon stands.
  places.valeZone = -1;
  places.vale = new parts.ValeGate(zone);
  places.vale.build(scene);
  places.vale.setLow(fxLow);
  void prepare(view, places.vale.spare.group);
}

/**
 * Nothing here touches the grown parts, so it works for a lord's first city too.
 */
export function hangEffects(view: CityView): Hung {
  const { scene } = view;
  const fx = new EffectsEngine(scene, view.camera, view.fxLayer);
  const shake = (amount: number): void => view.rock(amount);
  return {
    fx,
    loot: new LootDrops(scene, lootHooks(view, fx)),
    skfx: new HeroEffects(scene, view.camera, {
      shake,
      follow: () => view.follow,
      allies: (x, z, radius) => alliesAround(view, x, z, radius),
      warm: (root) => prepare(view, root),
      shown: view.shown,
    }),
    beam: new OrbitalBeam(scene),
    folk: new TownsFolk(scene, view.lambert),
  };
}

/**
 * With a zone in the sky or in a realm the grown parts must have loaded before this is called, or
 * neededParts throws midway, with some of the gates already hung.
 */
export function hangGates(view: CityView): void {
  const { places, labels } = view;
  const { scene, zones, pickables, isle } = view;
  const instanced: InstancedDeco = (geometry, items, shadow) => instancedDeco(view, geometry, items, shadow);
  zones.forEach((zone, index) => {
    // Where the isle has a rim, the decal gets a function for its edge; elsewhere it gets none.
    if (zone.pit) scene.add(lairPitDecal(zone, isle?.rim ? (x, z) => isle.edge(x, z) : undefined));
    if (!zone.front) return;
    if (zone.front.sky) {
      places.great = new (neededParts().SkyGate)(scene, zone, view.lambert, instanced, touch, view.pictures);
      places.greatZone = index;
      pickables.push(...places.great.gates);
    }
    // Zones with a front share one label: the former is removed first, so that one stays in the
    // page however many zones there are.
    labels.passLabel?.remove();
    labels.passLabel = makeLabel(view, 'lbl zone');
  });
  if (view.realm) {
    places.tzg = new (neededParts().DungeonGates)(view.lambert, touch || view.fxLow, (mesh) =>
      view.decoCull?.add(mesh),
    );
    // One for each row of DUNGEONS and in the same order, so a dungeon's index finds its label.
    labels.tzLabels = DUNGEONS.map(() => makeLabel(view, 'lbl zone'));
    labels.tzStoneLabel = makeLabel(view, 'lbl zone');
  }
  places.cubeGate = new CubeRealmGate(view.lambert, touch || view.fxLow);
  labels.cubeLabel = makeLabel(view, 'lbl zone');
  view.isle?.build(scene, view.lambert, view.land, (mesh) => view.decoCull?.add(mesh));
}

export function hangLabels(view: CityView): void {
  const { labels } = view;
  labels.wbLabel = makeLabel(view, 'lbl boss wb');
  labels.kahyaLabel = makeLabel(view, 'lbl zone');
  labels.boardLabel = makeLabel(view, 'lbl zone', t('mission.view.label'));
}
