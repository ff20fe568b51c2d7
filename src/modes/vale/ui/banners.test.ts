import { expect, test } from 'vitest';
import { fallUnit } from '../../../game/vale/damage';
import { neutralInput } from '../../../game/vale/input';
import { levelOf } from '../../../game/vale/layout';
import { newRun } from '../../../game/vale/newrun';
import { isFoe } from '../../../game/vale/state';
import { runStep } from '../../../game/vale/step';
import { PARTY } from '../../../game/vale/testparty';
import { Banners } from './banners';
import type { Signs } from './sign';

test('a titan who falls beside his fire is what the party reads of', () => {
  const said = new Map<string, string>();
  const get = (name: string) => ({ text: (text: string) => said.set(name, text), is: () => {}, again: () => {} });
  const banners = new Banners({ get } as unknown as Signs);
  const run = newRun({ seed: 1, diff: 0, party: PARTY });
  const arena = levelOf(run).arenas[0];
  for (const hero of run.units.slice(0, 4)) Object.assign(hero, { x: arena?.x, z: arena?.z });
  const step = (): void => {
    runStep(run, neutralInput());
    for (const event of run.ev) banners.tell(run, event);
  };
  while (run.seal < 0) step();
  for (const foe of run.units.filter(isFoe)) fallUnit(run, foe, undefined);
  while (run.seal >= 0) step();
  step();
  expect(said.get('.axh-ban b')).toContain('Giant King');
  expect(said.get('.axh-note')).toContain('campfire');
});
