/*
 * Runs the hero poses on bare three.js objects, with no scene or renderer. Each figure from
 * standing carries the fields that poseHero reads and changes, and its step function advances them
 * by a chosen time. The cases then measure the outcome: how low a blade comes, how far a push
 * tilts the body, what riding does to a push and how bright the colours are.
 */
import { Group, Mesh, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import { swingDuration, swingWindup, weaponReach } from '../../art/models/heroes/poses';
import { CLASS_BY_ID, CLASSES } from '../../core/tables/classes';
import { setFloatBuffers, setGfxQuality } from '../../settings/gfx';
import type { CityView } from '../city';
import { loadGrown } from '../grown';
import type { HeroFigure } from '../types';
import { People } from './heroes';
import { heroGeometry, heroWeapon } from './herogeo';
import { knockHero, poseKnock, stepKnock } from './heroknock';
import { poseHero } from './heropose';

const view = { time: 10, gRate: 1, heroFx: true, people: new People() } as unknown as CityView;

function standing(id: string) {
  const cls = CLASS_BY_ID[id];
  if (!cls) throw new Error(`there is no class ${id}`);
  const body = new Mesh(heroGeometry(view, id));
  body.rotation.order = 'YXZ';
  const blade = new Mesh(heroWeapon(view, cls.weapon));
  blade.scale.setScalar(weaponReach(cls.weapon, cls.attack));
  // The blade has to be the first child, because strike and shoot take weapon.children[0] and
  // leave the weapon unposed if that is no mesh.
  const weapon = new Group().add(blade);
  weapon.rotation.order = 'YXZ';
  const group = new Group().add(body, weapon);
  // An aimT of minus infinity means that no shot was ever fired, so the weapon isn't held up at
  // the start.
  const still = { x: 0, z: 0, face: 0, walk: 0, stride: 0, swing: 0, aim: 0, aimT: Number.NEGATIVE_INFINITY, sk: 0 };
  const figure = { ...still, id: 1, cls: id, body3: cls.body ?? 'human', group, body, weapon } as unknown as HeroFigure;
  const step = (dt: number): void => poseHero(view, figure, cls, false, dt, 1);
  return { cls, figure, blade, step };
}

const point = new Vector3();

/**
 * Goes through the vertices in world space, so the world matrices must be up to date before the
 * call. A mesh without vertices gives infinity.
 */
function lowest(mesh: Mesh): number {
  const position = mesh.geometry.getAttribute('position');
  let y = Number.POSITIVE_INFINITY;
  for (let i = 0; i < position.count; i++) {
    y = Math.min(y, point.fromBufferAttribute(position, i).applyMatrix4(mesh.matrixWorld).y);
  }
  return y;
}

describe('a blow', () => {
  const fighters = CLASSES.filter(({ attack }) => attack === 'melee').map(({ id }) => id);

  it.each(fighters)('of the %s stays above the ground', (id) => {
    const { cls, figure, blade, step } = standing(id);
    // A mu of 0 starts the blow. poseHero adds the time of each step and sets mu to undefined once
    // swingPose has no more to give, which ends the loop below.
    figure.mu = 0;
    figure.md = swingDuration(cls.cd, 1);
    figure.mw = swingWindup(figure.md);
    while (figure.mu !== undefined) {
      step(0.01);
      figure.group.updateMatrixWorld(true);
      expect(lowest(blade)).toBeGreaterThan(-0.1);
    }
  });
});

it.each(['pirate', 'ghost', 'warrior'])('a pushed %s sways, and stands upright again', (id) => {
  const { figure, step } = standing(id);
  knockHero(figure, 5, 0, 0);
  let most = 0;
  for (let frame = 0; frame < 60; frame++) {
    const knocked = stepKnock(view, figure, 1 / 60);
    step(1 / 60);
    // Comes after step, because poseHero writes the body's rotation and the tilt of the push goes
    // on top.
    if (knocked) poseKnock(figure);
    most = Math.max(most, Math.abs(figure.body.rotation.z));
  }
  expect(most).toBeLessThan(0.6);
  expect(figure.body.rotation.z).toBeCloseTo(0);
});

it('a machine takes the blow for its rider, and stands', () => {
  const { figure } = standing('warrior');
  knockHero(figure, 5, 0, 1);
  expect(stepKnock(view, figure, 0.2)).toBeGreaterThan(0);
  expect(Math.abs(figure.kx)).toBeGreaterThan(0);
  const riding = { ...view, mechs: { riding: () => true } } as unknown as CityView;
  // The array is filled from left to right, so kx and kn are read after stepKnock has dropped the
  // push that was still under way.
  expect([stepKnock(riding, figure, 0.02), figure.kx, figure.kn]).toEqual([0, 0, null]);
});

it('what glows on a body and in its hand follows the ultra look', async () => {
  await loadGrown();
  setFloatBuffers(true);
  const brightest = (ultra: boolean): number[] => {
    setGfxQuality(ultra ? 'ultra' : 'high');
    const parts = [heroGeometry(view, 'cyborg'), heroWeapon(view, 'raygun')];
    return parts.map((part) => Math.max(...part.getAttribute('color').array));
  };
  const bright = brightest(true);
  brightest(false).forEach((plain, i) => void expect(bright[i]).toBeGreaterThan(1.5 * plain));
  // Going to ultra, to high and back must give the first values again, so nothing of the plainer
  // look may stick.
  expect(brightest(true)).toEqual(bright);
});
