/*
 * Runs `stepTags` on plain objects in place of towers and tags, but with a real camera, since the
 * results depend on true projection. The picture is 844 by 390 pixels throughout. Covered are
 * folding of names, the limit below the top bars, and the sideways shift.
 */
import { PerspectiveCamera } from 'three';
import { expect, test } from 'vitest';
import { stepTags } from './tags';
import type { CubeRealmView } from './view';

test('of towers behind each other the nearest is named, or the one that was chosen', () => {
  // Filled by the fake `classList`: `few` is the class a tag gets when its name is folded away.
  const folded: boolean[] = [];
  const towers = [0, -6, -12].map((z, place) => {
    const classList = { toggle: (name: string, on: boolean) => name === 'few' && (folded[place] = on) };
    return { x: 0, z, place, floors: 12, team: {}, tagKey: '', tag: { classList, style: {}, innerHTML: '' } };
  });
  const camera = new PerspectiveCamera(50, 2, 1, 900);
  camera.position.set(0, 30, 60);
  camera.lookAt(0, 8, 0);
  // `project` uses the inverse of the camera's world matrix. Nothing is rendered here, so it has
  // to be brought up to date by hand.
  camera.updateMatrixWorld();
  const cam = { chosen: -1, dist: 60 };
  const view = { camera, cam, towers, rare: {}, light: { dark: 0 } } as unknown as CubeRealmView;
  stepTags(view, 844, 390);
  expect(folded).toEqual([false, true, true]);
  // Choosing the farthest tower puts it before all others in the order, so its name must unfold.
  cam.chosen = 2;
  stepTags(view, 844, 390);
  expect(folded[2]).toBe(false);
});

test('a tag keeps below the bar of the Square King', () => {
  const style = { transform: '' };
  const tag = { classList: { toggle: () => false }, style, innerHTML: '' };
  const camera = new PerspectiveCamera(50, 2, 1, 900);
  camera.position.set(0, -2, 60);
  camera.updateMatrixWorld();
  const towers = [{ x: 0, z: 0, place: 0, floors: 17, team: {}, tagKey: '', tag }];
  const heightOf = (boss?: object): number => {
    const view = {
      camera,
      cam: { chosen: -1, dist: 60 },
      towers,
      rare: {},
      light: { dark: 0 },
      run: { boss },
    } as unknown as CubeRealmView;
    stepTags(view, 844, 390);
    return Number(/, ([\d.]+)px/.exec(style.transform)?.[1]);
  };
  const free = heightOf();
  expect(free).toBeLessThan(124);
  // With a boss the limit is 96 pixels of bars plus 28 of tag height, 124 in all.
  expect(heightOf({})).toBe(124);
});

test('a tag steps aside from a tower behind it, but not out of the picture', () => {
  const camera = new PerspectiveCamera(48, 2, 1, 900);
  camera.position.set(0, 90, 150);
  camera.lookAt(0, 0, 0);
  camera.updateMatrixWorld();
  const shiftsFor = (x: number, nearX = 0): (string | undefined)[] => {
    const towers = [
      { x: nearX, z: 30 },
      { x, z: -30 },
    ].map((at, place) => {
      const tag = { classList: { toggle: () => false }, style: { marginLeft: '' }, innerHTML: '' };
      return { ...at, place, floors: 30, team: {}, tagKey: '', tag };
    });
    stepTags(
      { camera, cam: { chosen: -1, dist: 60 }, towers, rare: {}, light: { dark: 0 } } as unknown as CubeRealmView,
      844,
      390,
    );
    return towers.map(({ tag }) => tag.style.marginLeft);
  };
  // Too far apart sideways to cover each other, so nothing moves.
  expect(shiftsFor(60)).toEqual(['0px', '0px']);
  const [near = '', far] = shiftsFor(12);
  // The far tower stands to the right, so the near tag moves left; the far one hides nobody and
  // stays.
  expect(Number.parseInt(near, 10)).toBeLessThan(0);
  expect(far).toBe('0px');
  // At the left edge there is no room to go further left, so the shift is cut to nothing.
  expect(shiftsFor(-150, -115)).toEqual(['0px', '0px']);
});
