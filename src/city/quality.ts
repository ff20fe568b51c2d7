/*
 * Carries a graphics record into the live scene. applyQuality stores the record on the view, then
 * compares it with what is in force, so that shadow maps and canvas size are redone only on a
 * change, and ends with setUltra. That one builds or disposes the post pipeline and brings hero
 * materials, sky light, dome and sun shadow into step with it. The post module is loaded on demand
 * into one variable shared by the whole module, so the ultra look may come on some time after it
 * was asked for.
 */
import { BasicShadowMap, type Material, Mesh, type Object3D } from 'three';
import { ULTRA_LIGHT } from '../art/drawing/ultra';
import { setDetailUltra } from '../art/models/detail';
import { canvasAntialias, getAntialias, type QualityRecord, SHADOW, ULTRA_SHADOW } from '../settings/gfx';
import type { CityView } from './city';
import { LABEL_HZ, SAVER_LABEL_HZ } from './labels/labels';
import { HEMI_DAY } from './sky/daylight';
import type { HeroFigure } from './types';

/** Brings everything in the city in line with the graphics settings. */

/** Heroes cast shadows by one setting, their graves by the other. */
function heroCast(view: CityView, { body, weapon, tomb, merc }: HeroFigure): void {
  body.castShadow = view.heroShadow;
  if (merc) merc.m.castShadow = view.heroShadow;
  // traverse also visits the weapon itself, not just its parts.
  weapon.traverse((part) => {
    part.castShadow = view.heroShadow;
  });
  tomb.castShadow = view.fieldShadow;
}

function setSunShadow(view: CityView, ultra: boolean): void {
  const { sun, renderer } = view;
  // A BasicShadowMap has hard edges whatever the radius, so the finer map is used with the other
  // types only.
  const fine = ultra && renderer.shadowMap.type !== BasicShadowMap;
  const size = fine ? ULTRA_SHADOW.size : SHADOW.size;
  sun.shadow.radius = fine ? ULTRA_SHADOW.radius : 1;
  if (sun.shadow.mapSize.x === size) return;
  sun.shadow.mapSize.set(size, size);
  // Three allocates a shadow map only when there is none, so the old one must go before the new
  // size counts.
  sun.shadow.map?.dispose();
  sun.shadow.map = null;
  renderer.shadowMap.needsUpdate = true;
}

/** Gives all hero figures the material now in use. */
function heroMats(view: CityView): void {
  const { people } = view;
  const swap = (object: Object3D | undefined): void => {
    if (!(object instanceof Mesh)) return;
    const own = object.material as Material;
    // Only the two shared hero materials are exchanged; a part with a material of its own keeps
    // it.
    if (own === view.lambert || own === view.heroLook) object.material = view.heroMat;
  };
  const dress = ({ body, weapon }: HeroFigure): void => {
    swap(body);
    for (const part of weapon.children) swap(part);
  };
  for (const hero of people.heroes.values()) dress(hero);
  for (const walker of people.walkers) dress(walker.v);
  if (!view.heroFx) people.blobs?.end(0);
}

let finish: typeof import('../art/drawing/post') | null = null;

/** The finishing touches of the ultra look; without them the city stays plain. */
export async function loadFinish(): Promise<void> {
  // A failed import leaves null, so a later call tries again.
  finish ??= await import('../art/drawing/post').catch(() => null);
}

export function setUltra(view: CityView, wanted: boolean): void {
  if (wanted && !finish) {
    void loadFinish().then(() => {
      // The setting may have changed during loading, so the current one is read, not the wanted of
      // the first call. After a failed load nothing is called, which keeps this from going round
      // for ever.
      if (finish) setUltra(view, view.q.ultra);
    });
  }
  const on = wanted && !view.postHold && finish !== null;
  if (on && finish && !view.post) {
    view.post = new finish.PostPipeline(view.renderer, view.scene, view.camera, getAntialias());
    // Before the canvas has a width there is no size to pass on.
    if (view.w) view.post.setSize(view.w, view.h, view.q.pixelRatio);
  } else if (!on && view.post) {
    view.post.dispose();
    view.post = null;
  }
  heroMats(view);
  setDetailUltra(on);
  view.light.hemiDay.set(on ? ULTRA_LIGHT.sky : HEMI_DAY);
  view.dome.ultra = on;
  setSunShadow(view, on);
}

/** Draws another view's picture. A canvas made for the ultra look has no smooth edges of its own. */
export function drawHeld(view: CityView, draw: () => void): void {
  if (!finish || !getAntialias() || canvasAntialias()) {
    draw();
    return;
  }
  view.resolve ??= new finish.ResolvePass();
  view.resolve.draw(view.renderer, draw);
}

export function applyQuality(view: CityView, q: QualityRecord): void {
  const { places } = view;
  // Stored before all else, because setUltra reads the pixel ratio from view.q.
  view.q = q;
  const { sun, renderer, fxLow } = view;
  if (sun.castShadow !== q.shadows) {
    sun.castShadow = q.shadows;
    for (const lair of view.shows.lairs.values()) lair.setShadows(q.shadows);
    renderer.shadowMap.needsUpdate = true;
  }
  for (const lair of view.shows.lairs.values()) lair.setQuality(q, fxLow);
  view.folk.setEnabled(q.folk);
  view.ambient.apply(q);
  if (view.heroShadow !== q.heroShadows || view.fieldShadow !== q.fieldShadows) {
    view.heroShadow = q.heroShadows;
    view.fieldShadow = q.fieldShadows;
    for (const hero of view.people.heroes.values()) heroCast(view, hero);
    renderer.shadowMap.needsUpdate = true;
  }
  view.labels.labelHz = q.saver ? SAVER_LABEL_HZ : LABEL_HZ;
  for (const thing of [places.gate, places.dust, view.isle, places.vale]) thing?.setLow?.(fxLow);
  for (const thing of [view.skfx, view.beasts.bfx, view.comboprops, view.relics]) thing?.setQuality(q, fxLow);
  setUltra(view, q.ultra);
  if (renderer.getPixelRatio() !== q.pixelRatio) view.resize();
  view.invalidate();
}
