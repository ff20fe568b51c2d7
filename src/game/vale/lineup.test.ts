/*
 * Feeds lineup short texts of heroes and compares the chosen names in order, strongest first.
 */
import { expect, test } from 'vitest';
import { lineup } from './lineup';
import type { Role } from './party';

/**
 * Healers and bards share the support role; what sets them apart is the heals flag.
 */
const ROLES: Readonly<Record<string, Role>> = { m: 'melee', r: 'ranged', s: 'support', h: 'support' };
/** `m90 s50 h40`: a fighter of power 90, a bard of power 50 and a healer of power 40. */
const people = (text: string) =>
  text.split(' ').map((name) => ({
    name,
    heals: name.startsWith('h'),
    role: ROLES[name.charAt(0)] ?? 'melee',
    power: Number(name.slice(1)),
  }));

// With m60 as the one to give way, support needs 0.15 × 60 = 9 and an archer 0.4 × 60 = 24. So h15
// gets in, while s8 and r10 stay at home.
test.each([
  ['the strongest have all roles', 'm90 r80 s70 m60 m50', 'm90 r80 s70 m60'],
  ['others make room for a healer and an archer', 'm90 m80 m70 m60 r50 s40', 'm90 m80 r50 s40'],
  ['nobody comes who is far too weak', 'm90 m80 m70 m60 r10 s8', 'm90 m80 m70 m60'],
  ['a healer is never as strong as those who fight', 'm90 m80 r70 m60 h15', 'm90 m80 r70 h15'],
  ['a healer is wanted before somebody in front', 'r90 r80 r70 r60 m50 s45', 'r90 r80 m50 s45'],
  ['a healer takes the bard’s place', 'm90 m80 r70 s65 h50', 'm90 m80 r70 h50'],
  ['no healer comes who is far too weak', 'm90 m80 r70 s65 h8', 'm90 m80 r70 s65'],
  ['three are all there are', 's30 m90 m80', 'm90 m80 s30'],
])('%s', (_, all, chosen) => {
  expect(lineup(people(all)).map(({ name }) => name)).toEqual(chosen.split(' '));
});
