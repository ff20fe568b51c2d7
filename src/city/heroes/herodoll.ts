/*
 * Puts flat drawings in place of hero models when drawings exist and are asked for. loadDolls
 * fetches the sprite code and stores it in people.dolls; until then the heroes stay models. Each
 * look at the heroes then runs beginDolls, which sets the ground directions and the tint held in
 * this module, then showDoll for the heroes in view, and at last the end of the sprite batch,
 * called from the hero loop. A figure keeps its former material in spr while a doll replaces it.
 */
import { Box3, Color, type Material, Mesh, MeshBasicMaterial, Vector3 } from 'three';
import type { HeroClass } from '../../core/tables/classes';
import { inDepths } from '../../core/tables/depths';
import type { Hero } from '../../core/types/hero';
import { getAntialias } from '../../settings/gfx';
import { addressFlag } from '../../settings/store';
import type { CityView } from '../city';
import { skyColorsAt } from '../sky/sky';
import type { HeroFigure } from '../types';
import { SPRITE_ART } from './heroart';
import { heroGeometry, NATURAL } from './herogeo';

/**
 * Drawn dolls in place of heroes' bodies, where somebody has drawn the class. Heroes are models unless the lord has asked
 * for drawings with `?dolls=1`.
 */

type Art = typeof import('../../modes/pictures/herosprite');

export interface Dolls {
  readonly art: Art;
  readonly sprites: InstanceType<Art['HeroSprites']>;
}

const PIXELS = 256;
const BRIGHTEST = 1.1;

/** Casts the hero's shadow and shows nothing else. */
const shadowOnly = new MeshBasicMaterial({ colorWrite: false, depthWrite: false });

export async function loadDolls(view: CityView): Promise<void> {
  if (!addressFlag('dolls', false) || Object.keys(SPRITE_ART).length === 0) return;
  try {
    const art = await import('../../modes/pictures/herosprite');
    // The geometry's own box also has room for every pose of its arms.
    const heightOf = (cls: string): number =>
      new Box3().setFromArray(heroGeometry(view, cls).getAttribute('position').array).max.y;
    const sprites = new art.HeroSprites(heightOf, PIXELS, getAntialias());
    view.scene.add(sprites.group);
    // Set last, so a failed load leaves null here and the heroes stay models.
    view.people.dolls = { art, sprites };
  } catch (error) {
    console.warn('[herosprite]', error);
  }
}

const right = new Vector3();
const forward = new Vector3();
const tint = new Color();

function lightOf(sky: Color, ground: Color, hemi: number, sun: Color, strength: number): [number, number, number] {
  const of = (c: 'r' | 'g' | 'b'): number => 0.6 * hemi * sky[c] + 0.4 * hemi * ground[c] + 0.5 * strength * sun[c];
  return [of('r'), of('g'), of('b')];
}

/** Dolls are drawn as they look at noon, and darken with the city. */
function readLight({ hemi, sun, light }: CityView): void {
  const now = lightOf(hemi.color, hemi.groundColor, hemi.intensity, sun.color, sun.intensity);
  const { hemiSky, hemiGround, hemiI, sun: noonSun, sunI } = skyColorsAt(1, true, light.skyDay, light.hemiDay);
  const noon = lightOf(hemiSky, hemiGround, hemiI, noonSun, sunI);
  // Each channel is taken against noon: 0.3 now and 0.6 at noon give 0.5. The floor of 0.001 keeps
  // a black channel from dividing by zero.
  const [r, g, b] = now.map((value, i) => Math.min(BRIGHTEST, value / Math.max(0.001, noon[i] ?? 1)));
  tint.setRGB(r ?? 1, g ?? 1, b ?? 1);
}

export function beginDolls(view: CityView): void {
  const { dolls } = view.people;
  if (!dolls) return;
  right.setFromMatrixColumn(view.camera.matrixWorld, 0).setY(0).normalize();
  // Column 2 of a camera's matrix points backward, so it is negated; height is dropped because
  // facing is judged on the ground.
  forward.setFromMatrixColumn(view.camera.matrixWorld, 2).negate().setY(0).normalize();
  readLight(view);
  dolls.sprites.begin(view.cam.pitch, tint);
}

function dress({ body, weapon }: HeroFigure, material: Material): void {
  for (const part of [body, ...weapon.children]) if (part instanceof Mesh) part.material = material;
}

type Strike = readonly [mode: 0 | 1, frame: 0 | 1 | 2 | 3];

function strikeOf({ art }: Dolls, figure: HeroFigure, { attack }: HeroClass, moving: boolean): Strike {
  const { mu, md, mw, swing, walk } = figure;
  // With mw 0.5 and md 1 the frames change at 0.2, 0.5 and 0.7.
  if (mu !== undefined) {
    if (mu < 0.4 * mw) return [1, 0];
    if (mu < mw) return [1, 1];
    return [1, mu < mw + 0.4 * (md - mw) ? 2 : 3];
  }
  if (attack !== 'melee' && swing > 0) return [1, art.atkFrame(1 - swing)];
  // A frame lasts about 1.75 of walk, some 0.17 s at the 10 per second that moveHero adds; the
  // second modulo keeps the index from 0 to 3.
  return [0, moving ? ((((Math.floor((0.9 * walk * 2) / Math.PI) % 4) + 4) % 4) as 0 | 1 | 2 | 3) : 0];
}

const tierOf = (gear: number): number => (gear < 3 ? 0 : gear < 6 ? 1 : 2);

/** `plain`: he stands, walks or strikes, and nothing else is up with him. */
export function showDoll(
  view: CityView,
  hero: Hero,
  figure: HeroFigure,
  cls: HeroClass,
  plain: boolean,
  moving: boolean,
  size: number,
): void {
  const { dolls, palette } = view.people;
  const { body, weapon, group } = figure;
  const own = !figure.dead && !figure.fem && !hero.skin && palette === NATURAL;
  const busy = figure.digF !== undefined || figure.sack?.visible === true || inDepths(figure.x, figure.z);
  if (!dolls || !own || !plain || busy || !dolls.sprites.ready(hero.cls)) {
    if (!figure.spr) return;
    // A material of his own is put back; the shared ones give way to whatever heroMat is now.
    const special = figure.spr !== view.lambert && figure.spr !== view.heroLook;
    dress(figure, special ? figure.spr : view.heroMat);
    figure.spr = undefined;
    return;
  }
  // Kept only on his first frame as a doll; later the body may already wear shadowOnly.
  figure.spr ??= body.material as Material;
  // Hiding needs no undoing here, since moveHero sets both flags again before each call.
  if (view.q.heroShadows && view.q.shadows) dress(figure, shadowOnly);
  else body.visible = weapon.visible = false;
  const [mode, frame] = strikeOf(dolls, figure, cls, moving);
  // The body's offset is in the group's own scale, so it is multiplied by size below.
  const { x, y, z } = group.position;
  const at = body.position;
  const { pitch } = view.cam;
  dolls.sprites.put(
    hero.cls,
    x + at.x * size,
    y + at.y * size,
    z + at.z * size,
    size * dolls.art.SPR_SCALE,
    {
      row: dolls.art.spriteDir(figure.face, right.x, right.z, forward.x, forward.z, pitch),
      mode,
      frame,
      helm: hero.armor > 0 ? tierOf(hero.armor) : -1,
      weapon: tierOf(hero.weapon),
    },
    figure.hf,
  );
}
