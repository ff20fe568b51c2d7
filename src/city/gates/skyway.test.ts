/*
 * Sends one stub hero through skyWay, up to the great isle and back, and checks the lift of his
 * figure at each stop. All steps share that figure, which holds the state skyWay carries from call
 * to call, so their order matters.
 */
import { expect, test } from 'vitest';
import { frontGatePoint } from '../../core/map/zonegeo';
import { PORTAL_SPOTS, SKY_DECK } from '../../core/tables/worldboss';
import { REALM_ZONES, type Zone } from '../../core/tables/zones';
import type { Hero, Point } from '../../core/types/hero';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';
import { skyWay } from './skyway';

const [gx, gz] = PORTAL_SPOTS[0] as Point;
const arrive = frontGatePoint(REALM_ZONES[9] as Zone);

test('who goes to the great isle rises to its gate and comes back down from there; others walk below', () => {
  const flashes: number[] = [];
  const fx = { burst: () => {}, sparkle: (x: number) => flashes.push(Math.round(x)) };
  const view = { fx, places: { great: { arrive } }, inView: () => true, drawing: { act: {} } } as unknown as CityView;
  const figure = { x: gx - 100, z: gz, lift: 0, skyT: false } as HeroFigure;
  const go = ([x, z]: Point, ...path: number[]): number => {
    skyWay(view, { x, z, path } as Hero, figure);
    Object.assign(figure, { x, z });
    return Math.round(figure.lift);
  };
  expect(go([gx - 100, gz], gx, gz, ...arrive)).toBe(0);
  // At 44 m he is halfway between 64 and 24, where smoothstep gives one half.
  expect(go([gx - 44, gz], gx, gz, ...arrive)).toBe(SKY_DECK / 2);
  expect(go([gx, gz], ...arrive)).toBe(SKY_DECK);
  expect(go(arrive)).toBe(0);
  expect(flashes).toEqual([gx, arrive[0]].map(Math.round));
  // Having crossed back at an islet he stays aloft, though his path ends on the land.
  expect(go([gx, gz], 0, 0)).toBe(SKY_DECK);
  expect(go([gx - 80, gz], 0, 0)).toBe(0);
  expect(go([gx - 10, gz], gx, gz)).toBe(0);
});
