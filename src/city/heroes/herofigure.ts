/*
 * Builds the scene group of a hero, refits it when his looks change and takes it down again.
 * createHero files the new figure in view.people.heroes under the hero's id, and the other
 * functions change that same figure in place. Creating, refitting and removing mark view.drawing
 * dirty. Badge and ore sack are made when first needed, then only shown or hidden. noteShift sets
 * the time limit that showSack reads, so it has to run first.
 */
import { type BufferGeometry, Group, Mesh, MeshBasicMaterial, OctahedronGeometry } from 'three';
import { lightenAfar } from '../../art/drawing/ladder';
import { weaponReach } from '../../art/models/heroes/poses';
import { coloredMesh, joinParts, meshCache } from '../../art/models/kit';
import { graveGeometry } from '../../art/models/scenery';
import { heroPalette } from '../../core/formulas/cosmrules';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { heroSex } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { CityView } from '../city';
import { makeLabel } from '../labels/labelkit';
import type { HeroFigure } from '../types';
import { debut } from '../warmup';
import { heroGeometry, heroWeapon } from './herogeo';

/** A hero's figure, and the mark of his rank on it. */

const badges = [0xe8eef4, 0xffd040].map((color) => new MeshBasicMaterial({ color }));
const badgeGeometry = new OctahedronGeometry(0.12).scale(1, 1.4, 0.5);

const grave = (): BufferGeometry => meshCache('grave', graveGeometry);

/**
 * A class missing from the table still gets a figure, with melee reach and a human body3.
 */
export function createHero(view: CityView, city: City, hero: Hero): HeroFigure {
  const cls = CLASS_BY_ID[hero.cls];
  const fem = heroSex(hero) === 'f';
  const group = new Group();
  const body = new Mesh(heroGeometry(view, hero.cls, fem, heroPalette(city.cosm), hero.skin), view.heroMat);
  lightenAfar(body);
  // With this order the turn about Y comes first, so a tilt about X leans him along his own
  // facing, whichever way he looks.
  body.rotation.order = 'YXZ';
  body.castShadow = view.q.heroShadows;
  const blade = new Mesh(heroWeapon(view, cls?.weapon ?? ''), view.heroMat);
  blade.castShadow = view.q.heroShadows;
  // The reach scales the blade inside its group, so refitHero can swap the geometry and keep the
  // size.
  blade.scale.setScalar(weaponReach(cls?.weapon ?? '', cls?.attack ?? 'melee'));
  const weapon = new Group();
  weapon.rotation.order = 'YXZ';
  weapon.add(blade);
  const tomb = new Mesh(grave(), view.lambert);
  tomb.castShadow = view.q.fieldShadows;
  group.add(body, weapon, tomb);
  group.position.set(hero.x, 0, hero.z);
  group.userData.pick = { kind: 'hero', id: hero.id };
  // Heroes move in every frame: a batch would only be in their way.
  for (const part of [body, weapon]) part.userData.noBatch = true;
  debut(view, group);
  // The `i` inside `.hp` has to stay: it is looked up below as hpBar, and the cast there would
  // hide a null.
  const label = makeLabel(view, 'lbl hero', '<span class="nm"></span><div class="hp"><i></i></div>');
  const figure: HeroFigure = {
    id: hero.id,
    cls: hero.cls,
    fem,
    body3: cls?.body ?? 'human',
    group,
    body,
    weapon,
    tomb,
    aura: false,
    badge: null,
    merc: null,
    label,
    hpBar: label.querySelector('.hp i') as HTMLElement,
    x: hero.x,
    z: hero.z,
    face: hero.face,
    walk: 0,
    stride: 0,
    swing: 0,
    lastHp: hero.hp,
    pal: view.people.palette,
    skin: hero.skin,
    ultra: view.q.ultra,
    away: false,
    inside: false,
    veil: false,
    dead: false,
    seat: null,
    vein: undefined,
    up: false,
    upT: 0,
    sk: 0,
    sit: false,
    sy: 0,
    fy: 0,
    lift: 0,
    far: undefined,
    skyT: false,
    slamHold: undefined,
    kn: null,
    kx: 0,
    kz: 0,
    mu: undefined,
    md: 0,
    mw: 0,
    aim: 0,
    aimT: Number.NEGATIVE_INFINITY,
    armRests: false,
    zz: 0,
    hf: 0,
    dg: false,
    sackT: 0,
    sack: null,
    digF: undefined,
    dig: null,
    digG: null,
    headLamp: null,
    spr: undefined,
  };
  view.people.heroes.set(hero.id, figure);
  view.drawing.dirty = true;
  return figure;
}

/** New colours, another skin or another glow need another body. */
export function refitHero(view: CityView, city: City, hero: Hero, figure: HeroFigure): void {
  const { ultra } = view.q;
  // The palette is compared by identity, so colours changed inside the same object would go
  // unnoticed here.
  if (figure.pal === view.people.palette && figure.skin === hero.skin && figure.ultra === ultra) return;
  figure.pal = view.people.palette;
  figure.skin = hero.skin;
  figure.ultra = ultra;
  figure.body.geometry = heroGeometry(view, hero.cls, figure.fem, heroPalette(city.cosm), hero.skin);
  // A new geometry doesn't renew the mesh's morph influences by itself, and not all bodies carry
  // the same arm morphs.
  figure.body.updateMorphTargets();
  const [blade] = figure.weapon.children;
  if (blade instanceof Mesh) blade.geometry = heroWeapon(view, CLASS_BY_ID[hero.cls]?.weapon ?? '');
  figure.armRests = false;
  view.drawing.dirty = true;
}

/**
 * Body and weapon geometries come from caches that other heroes share, so they are detached here
 * and not disposed.
 */
export function removeHero(view: CityView, figure: HeroFigure): void {
  figure.group.removeFromParent();
  figure.merc?.m.removeFromParent();
  figure.headLamp?.light.dispose();
  figure.label.remove();
  view.people.heroes.delete(figure.id);
  view.mechs?.drop(figure.id);
  view.drawing.dirty = true;
}

export function showBadge(view: CityView, hero: Hero, figure: HeroFigure): void {
  const rank = hero.rank ?? 0;
  if (rank <= 0) return;
  if (!figure.badge) {
    figure.badge = new Mesh(badgeGeometry, badges[0]);
    figure.badge.userData.noBatch = true;
    figure.group.add(figure.badge);
  }
  const { badge } = figure;
  // Rank 1 takes the first material; rank 2 gives min(1, 1) = 1, and rank 5 gives the second one
  // too.
  badge.material = badges[Math.min(1, rank - 1)] ?? badge.material;
  badge.visible = !figure.dead;
  // Bobs 0.06 about a height of 2.25 above the body's own; the id shifts the phase, so neighbours
  // don't bob in step.
  badge.position.y = 2.25 + figure.body.position.y + 0.06 * Math.sin(2 * view.time + hero.id);
  badge.rotation.y = 2 * view.time;
}

// The ore sack that diggers carry home

const sackGeometry = (): BufferGeometry =>
  meshCache('ore sack', () => {
    // The sack's top is at 0.2 * 1.15 = 0.23, so lumps at height 0.22 poke out of it.
    const ore = ([x, y, z]: readonly [number, number, number], turn: number) =>
      coloredMesh(new OctahedronGeometry(0.07), 0x9fc0ff, { x, y, z, rx: turn, ry: 0.7 * turn });
    return joinParts([
      coloredMesh(new OctahedronGeometry(0.2, 2), 0x8a6a44, { sx: 0.9, sy: 1.15 }),
      ore([0.02, 0.22, 0.05], 0.3),
      ore([-0.05, 0.22, -0.06], 1.1),
      ore([0.06, 0.22, -0.02], 2),
    ]);
  });

const CARRY_SECONDS = 120;

/** After a shift he carries it for a while, whether or not anybody sees him; another errand ends that. */
export function noteShift(view: CityView, hero: Hero, figure: HeroFigure): void {
  const digs = hero.dig !== undefined;
  // Only the change from digging to not digging starts the clock: a shift that ends at 500 lasts
  // until 620. Later calls leave that limit alone while his goal is idle, and any other goal
  // clears it.
  if (figure.dg && !digs) figure.sackT = view.time + CARRY_SECONDS;
  else if (hero.goal.k !== 'idle') figure.sackT = 0;
  figure.dg = digs;
}

export function showSack(view: CityView, hero: Hero, figure: HeroFigure): void {
  const homeward = hero.state === 'moving' && hero.goal.k === 'idle';
  const carries = (view.time < figure.sackT || hero.mine?.ore !== undefined) && homeward;
  if (carries && !figure.sack) {
    // Hung on the body, so it follows the body's pose; built once and hidden between trips.
    figure.sack = new Group();
    figure.sack.position.set(-0.3, 0.85, 0);
    figure.sack.rotation.z = -0.25;
    figure.sack.add(new Mesh(sackGeometry(), view.lambert));
    figure.body.add(figure.sack);
  }
  if (figure.sack) figure.sack.visible = carries;
}
