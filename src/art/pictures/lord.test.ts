/*
 * Checks through the markup of `housePicture` that a chosen keep look changes the castle's picture
 * and leaves the inn's alone.
 */
import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { COSMETICS } from '../../core/tables/cosmetics';
import { housePicture } from './lord';

test('the castle is pictured in the look that its lord has chosen, other houses as everybody has them', () => {
  const city = newCity(3);
  // A function, so that each call reads the city as it is then.
  const pictures = () => ['townhall', 'inn'].map((type) => housePicture(city, '', type, 4));
  const [castle, inn] = pictures();
  const look = COSMETICS.filter(({ slot }) => slot === 'keep')[1];
  city.cosm.sel.keep = look?.id ?? '';
  expect(pictures()[0]).toContain(city.cosm.sel.keep);
  expect(pictures()[0]).not.toBe(castle);
  expect(pictures()[1]).toBe(inn);
});
