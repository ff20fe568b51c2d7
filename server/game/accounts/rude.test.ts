/*
 * Runs isRude over one table of texts it has to let pass and one of texts it has to catch, so a
 * change to its patterns shows which word it errs on.
 */
import { expect, test } from 'vitest';
import { isRude } from './rude';

test.each([
  ...[
    'Nazım',
    'Nazife',
    'NAZİRE',
    'Nazik',
    'Nazile',
    'Nazilli',
    'Nazmi',
    'Nazım1923',
    'Nazim_Hikmet',
    'Şahit',
    'Muhittin',
    'Cuntaya Hayır',
  ],
  ...['Klasiktir, eksiktir, fiziktir.', 'Şahitler ve muhitler', 'Nazik olun, selam verin.'],
  ...[
    'Scunthorpe',
    'Essex',
    'Ashita',
    'A snigger and a niggle',
    'Who are we? Whoever comes',
    'Mishits don’t count',
    'Assassin',
  ],
])('an honest name or sentence is let pass: %s', (text) => {
  expect(isRude(text)).toBe(false);
});

// NaziLord is caught after the split before its capital, Nazi88 after its closing digits are cut
// off.
test.each([
  ...[
    'sh1t_lord',
    'ShitLord',
    'f_u_c_k',
    'Motherfucker',
    'NaziLord',
    'Nazi88',
    'N4zi',
    'Hitler1',
    'Niggers',
    'Nazilere selam',
  ],
  ...['SİKTİR', 'siktirgit', 'Oro5pu', 'ibneler', 'No sh1t on the stairs'],
])('a rude one isn’t, however it is dressed up: %s', (text) => {
  expect(isRude(text)).toBe(true);
});
