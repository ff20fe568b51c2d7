/*
 * Checks the monster table against the bodies that can be built, and the order in which bodyKind()
 * chooses among them.
 */
import { expect, it } from 'vitest';
import { MONSTERS } from '../../core/tables/monsters';
import { hasBossModel } from '../models/bosses/registry';
import { MONSTER_KINDS } from '../models/monsters';
import { bodyKind } from './monsterbody';

/** The nest is a mound, and a rival lord's hero a hero. */
const MADE_ELSEWHERE = ['lair', 'rival'];

it('every monster has the body that its row names: an unknown `model` would be a ball, an unknown `mob` left out', () => {
  const known = new Set([...MONSTER_KINDS, ...MADE_ELSEWHERE]);
  const wrong = Object.entries(MONSTERS).filter(([type, { model, mob }]) => {
    return !known.has(model) || (mob && bodyKind(type, hasBossModel) === 'plain');
  });
  // Comparing rows and not a count makes a failure name the type with its `model` and `mob`.
  expect(wrong.map(([type, { model, mob }]) => [type, model, mob])).toEqual([]);
});

it('a body that moves by itself comes before a great boss’s model, and that before an artist’s file', () => {
  // One type for each kind, in falling order of precedence; `blob` falls through to the last.
  const kinds = ['death', 'worldboss', 'fenyra', 'blob'].map((type) => bodyKind(type, hasBossModel));
  expect(kinds).toEqual(['proc', 'great', 'file', 'plain']);
});
