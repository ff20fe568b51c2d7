/*
 * Creates the effects, gates and labels of the city and stores or returns them for the view. Gates
 * made here may still be unbuilt: the dungeon and cube gates get their meshes later, in the frame
 * loop, while the isle and the vale are built at once. It also decides which sounds are near
 * enough to be heard.
 */
import { DUNGEONS } from '../core/dungeons';
import { t } from '../core/i18n';
import { dist2 } from '../core/math';
import type { CityView } from './city';
import { makeLabel } from './labelkit';
import { makeEffects } from './later/effects';
import { makeCubeGate, makeDungeonGates, makeRidgePass, makeSkyGate, makeValeGate } from './later/places';
import { makeBeam, makeComboEffects, makeFolk, makeHeroEffects, makeLoot, makeMechs, makeShow } from './later/quiet';
import type {
  BattleShow,
  BeamTurret,
  ComboEffects,
  EffectsEngine,
  HeroEffects,
  LootDrops,
  MechFleet,
  TownsFolk,
} from './types';

/** Hangs into the city what other areas make: effects, loot, mechs, townsfolk, battles, gates. */

/** Things farther from the camera's target than this share of its distance aren't heard. */
const EARSHOT = 0.7;
const EAR_DIST = 80;

interface Hung {
  fx: EffectsEngine;
  loot: LootDrops;
  skfx: HeroEffects;
  combofx: ComboEffects;
  comboprops: ComboEffects;
  beam: BeamTurret;
  mechs: MechFleet;
  folk: TownsFolk;
  arenaShow: BattleShow;
}

/** Plays a cue when its place is near what the camera looks at. */
export function soundAt(view: CityView, cue: string, x: number, z: number): void {
  // Squared, because dist2 gives a squared distance: at a camera distance of 50, cues within 35
  // are heard. From 80 on, all is silent.
  const near = (EARSHOT * view.dist) ** 2;
  if (view.dist < EAR_DIST && dist2(x, z, view.target.x, view.target.z) < near) view.onSfx(cue, [x, z]);
}

/**
 * Only returns the parts; the caller has to put them on the view before frames or fights use them.
 */
export function hangEffects(view: CityView): Hung {
  return {
    fx: makeEffects(view.scene, view.camera, view.fxLayer),
    loot: makeLoot(),
    skfx: makeHeroEffects(),
    combofx: makeComboEffects(),
    comboprops: makeComboEffects(),
    beam: makeBeam(),
    mechs: makeMechs(),
    folk: makeFolk(),
    arenaShow: makeShow(),
  };
}

export function hangGates(view: CityView): void {
  const { scene, zones, pickables } = view;
  zones.forEach((zone, index) => {
    if (!zone.front) return;
    if (zone.front.sky) {
      view.great = makeSkyGate(view, zone);
      // The index is kept beside the gate because updateLand asks for the tension of this zone in
      // every frame.
      view.greatZone = index;
      pickables.push(...view.great.gates);
    } else pickables.push(makeRidgePass(view, zone));
    // The view holds one pass label, so that of an earlier front is taken off before it is
    // replaced.
    view.passLabel?.remove();
    view.passLabel = makeLabel(view, 'lbl zone');
  });
  if (view.realm) {
    view.tzg = makeDungeonGates();
    view.tzLabels = DUNGEONS.map(() => makeLabel(view, 'lbl zone'));
    view.tzStoneLabel = makeLabel(view, 'lbl zone');
  }
  view.kupg = makeCubeGate();
  view.kupLabel = makeLabel(view, 'lbl zone');
  view.isle?.build(scene, view.lambert, view.wd.grass, (mesh) => view.decoCull?.add(mesh));
  // Without a moonlit zone findIndex gives -1, the lookup finds nothing, and the city gets no
  // vale.
  const moonlit = zones.findIndex((zone) => zone.moon);
  const zone = zones[moonlit];
  if (!zone) return;
  view.valeZone = moonlit;
  view.vale = makeValeGate(zone);
  view.vale.build(scene);
}

export function hangLabels(view: CityView): void {
  view.wbLabel = makeLabel(view, 'lbl boss wb');
  view.kahyaLabel = makeLabel(view, 'lbl zone', t('view.view.kahyaLabel'));
  view.boardLabel = makeLabel(view, 'lbl zone', t('mission.view.label'));
}
