/*
 * Runs `findFoes` on a grown city that answers its questions for real, with the rest of the desk
 * stubbed, and compares the weakest foe's power as heroes leave.
 */
import { expect, test } from 'vitest';
import { strongestFirst } from '../../../src/game/online/pvp';
import { grownCity } from '../../../tools/bench/growncity';
import { answerQuestion, type Question } from '../war/questions';
import type { PvpDesk } from './desk';
import { findFoes } from './foes';

test('Shadow Lords are as strong as the heroes who are at home, or as all while nobody is', async () => {
  const realm = grownCity(16, 1);
  const city = { ...grownCity(1, 0), realm };
  const desk = {
    play: { look: async (_: number, question: Question) => answerQuestion(city, question), towns: { cards: () => [] } },
    lords: { get: () => ({ rating: 1000 }) },
    // With nobody seen and no cards there are no real lords, so the first foe is the Shadow Lord
    // made for 0.75 of the team's power.
    seenSince: () => [],
  } as unknown as PvpDesk;
  const weakest = async (): Promise<number> => (await findFoes(desk, 1))[0]?.power ?? 0;
  const heroes = strongestFirst(realm, realm.heroes);
  const all = await weakest();
  for (const hero of heroes.slice(0, 8)) hero.raid = 1;
  const few = await weakest();
  expect(few).toBeGreaterThan(0);
  expect(few).toBeLessThan(0.9 * all);
  for (const hero of heroes) hero.raid = 1;
  // A precision of -2 lets the two differ by less than 50.
  expect(await weakest()).toBeCloseTo(all, -2);
});
