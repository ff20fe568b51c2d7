/*
 * Runs the hero loop twice over one digger, with a bare stub of the city view, to see that what
 * happened while he was hidden still shows on his return.
 */
import { Group, Mesh } from 'three';
import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';
import { People, syncHeroes } from './heroes';
import { heroGeometry } from './herogeo';

const people = new People();
/**
 * With stepped set, each call also reads what the game says of heroes who are hidden.
 */
const view = {
  people,
  time: 10,
  gRate: 1,
  stepped: true,
  zones: [],
  places: {},
  inView: () => true,
  cam: { dist: 30 },
  camera: { position: { x: 0, y: 20, z: 0 } },
  q: {},
  drawing: { act: {} },
  shows: { veilAt: null },
  town: { plots: [] },
  selected: null,
  mechs: null,
  fxLow: true,
} as unknown as CityView;

it('a digger whom nobody saw leave comes back with his sack', () => {
  const city = newCity(7);
  const hero = Object.assign(newHero(city, 5), { cls: 'warrior' });
  city.heroes = [hero];
  const figure = {
    id: hero.id,
    cls: hero.cls,
    body3: 'human',
    pal: people.palette,
    dg: false,
    up: false,
    kn: null,
    upT: 0,
    group: new Group(),
    body: new Mesh(heroGeometry(view, hero.cls)),
    weapon: new Group(),
    tomb: new Group(),
    x: 64,
    z: 0,
    face: 0,
    walk: 0,
    stride: 0,
    swing: 0,
    sk: 0,
    sy: 0,
    lift: 0,
    kx: 0,
    kz: 0,
    hf: 0,
    sackT: 0,
  } as unknown as HeroFigure;
  // Already registered, so syncHeroes follows this figure instead of building one.
  people.heroes.set(hero.id, figure);
  Object.assign(hero, { state: 'away', goal: { k: 'dig' }, dig: { k: 0, u: 0 } });
  // Away, he is hidden, and moveHero returns before it reaches the sack.
  syncHeroes(view, city, 0.1);
  Object.assign(hero, { state: 'moving', goal: { k: 'idle' }, dig: undefined });
  // The dig is gone from the hero by now, so the sack has to come from what the figure kept.
  syncHeroes(view, city, 0.1);
  expect(figure.sack?.visible).toBe(true);
});
