/*
 * Pins the naming rules with fixed draws: the search for a free name is bounded, a name made for a
 * sex reads back as that sex, and the epithet settles what an ambiguous first name leaves open.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '../rand';
import { FEMALE_NAMES, FIRST_NAMES, firstName, heroName, heroNameOfSex, heroSex, UNISEX_NAMES } from './names';

describe('hero names', () => {
  it('end the search for a free first name after nine draws', () => {
    let draws = 0;
    const draw = () => {
      draws++;
      return 0.5;
    };
    // With each first name taken, the pick and its eight rerolls all fail; the tenth draw is for
    // the epithet.
    const name = heroName(draw, new Set(FIRST_NAMES));
    expect(FIRST_NAMES).toContain(firstName(name));
    expect(draws).toBe(10);
  });

  it('tell the sex that a child was named for', () => {
    const draw = mulberry32(4);
    for (const sex of ['f', 'm'] as const) {
      for (let i = 0; i < 60; i++) expect(heroSex({ name: heroNameOfSex(draw, sex, 'the Bold') })).toBe(sex);
    }
  });

  it('leave a name that tells nothing to the epithet, always with the same answer', () => {
    const [unisex] = UNISEX_NAMES;
    const sexes = ['the Bold', 'the Swift', 'Ironhand', 'the Quiet'].map((by) => heroSex({ name: `${unisex} ${by}` }));
    expect(new Set(sexes).size).toBe(2);
    expect(FEMALE_NAMES.has(unisex ?? '')).toBe(false);
  });
});
