import { expect, test } from 'vitest';
import { championOf, faceText, readFace } from './face';

const LOOKS = ['keep.azure', '', 'pat.sun', ''];

test('a face arrives as it was sent', () => {
  const champion = championOf('warrior', '', 'f');
  const face = { hall: 7, looks: LOOKS, champion };
  expect(readFace(faceText(face))).toEqual(face);
  expect(readFace(faceText({ ...face, champion: null }))).toEqual({ ...face, champion: null });
});

test.each<[what: string, told: unknown, hall: number, keep: string, cls: string | undefined]>([
  ['markup', '"><img src=x>|<b>|||<i>|<u>|x', 1, '', undefined],
  ['names of every object', '3|constructor|__proto__|||toString||m', 3, '', undefined],
  ['a castle without end', '1e9|keep.azure||||warrior||m', 10, 'keep.azure', 'warrior'],
  ['a banner for a keep', '-4|banner.hall||||mage|constructor|?', 1, '', 'mage'],
])('of %s only what the tables know remains', (_what, told, hall, keep, cls) => {
  const face = readFace(told);
  expect([face?.hall, face?.looks[0], face?.champion?.cls]).toEqual([hall, keep, cls]);
  expect(face?.looks.slice(1)).toEqual(['', '', '']);
  expect(face?.champion?.skin ?? '').toBe('');
});

test.each([undefined, null, '', 7, {}])('%s is no face', (told) => expect(readFace(told)).toBeNull());
