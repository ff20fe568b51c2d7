/*
 * Checks that a hero's companion rises by as much as the hero is lifted, for both kinds of `merc`.
 */
import { Group, Mesh } from 'three';
import { expect, it } from 'vitest';
import { SKY_DECK } from '../../core/tables/worldboss';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';
import { moveMerc } from './heromerc';

const view = { beasts: { mons: new Map() }, people: {}, zones: [], inView: () => true } as unknown as CityView;

it.each([
  ['a hired sword', false],
  ['a drone', true],
])('%s goes up to the great isle with its hero', (_who, d) => {
  // Builds a fresh companion and figure for each height, so the first step leaves nothing behind
  // for the second.
  const heightAt = (lift: number): number => {
    const merc = { m: new Mesh(), x: 0, z: 0, face: 0, walk: 0, swing: 0, d, y: 0 };
    const still = { x: 0, z: 0, kx: 0, kz: 0, face: 0, dead: false, group: new Group(), body: new Mesh() };
    const hero = { id: 2, face: 0, state: 'moving', target: -1, zone: -1, merc: d ? { d: 1 } : {} };
    moveMerc(view, {} as City, hero as Hero, { ...still, lift, merc } as unknown as HeroFigure, 0.1);
    return merc.m.position.y;
  };
  // Taking the difference cancels any height the companion keeps at lift 0.
  expect(heightAt(SKY_DECK) - heightAt(0)).toBeCloseTo(SKY_DECK);
});
