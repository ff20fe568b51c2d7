/*
 * Plays real runs step by step and checks which texts the banners write. A stub for the signs
 * keeps the last text by selector, so no page is needed. `step` hands the events of a step to
 * `tell` before it calls `update`, the order the HUD keeps too. The tests push a run on by moving
 * or felling its units, and they look for words of the English texts.
 */
import { beforeEach, expect, test } from 'vitest';
import { fallUnit } from '../../../game/vale/damage';
import { neutralInput } from '../../../game/vale/input';
import { levelOf } from '../../../game/vale/layout';
import { newRun } from '../../../game/vale/newrun';
import { passageRun } from '../../../game/vale/passage';
import { isFoe } from '../../../game/vale/state';
import { runStep } from '../../../game/vale/step';
import { PARTY } from '../../../game/vale/testparty';
import type { TitanState } from '../../../game/vale/types';
import { Banners } from './banners';
import type { Signs } from './sign';

const said = new Map<string, string>();
let banners: Banners;

beforeEach(() => {
  said.clear();
  // Switching classes does nothing here, so a text stays in `said` after its banner has run out,
  // until another one replaces it.
  const get = (name: string) => ({ text: (text: string) => said.set(name, text), is: () => {}, again: () => {} });
  banners = new Banners({ get } as unknown as Signs);
});

function step(run: TitanState): void {
  runStep(run, neutralInput());
  for (const event of run.ev) banners.tell(run, event);
  banners.update(run, 1 / 30);
}

function bring(run: TitanState, place: { x: number; z: number } | undefined): void {
  for (const hero of run.units.slice(0, 4)) Object.assign(hero, { x: place?.x, z: place?.z });
}

function fell(run: TitanState): void {
  for (const hero of run.units.slice(0, 4)) fallUnit(run, hero, undefined);
}

test('a titan who falls beside his fire is what the party reads of', () => {
  const run = newRun({ seed: 1, diff: 0, party: PARTY });
  bring(run, levelOf(run).arenas[0]);
  while (run.seal < 0) step(run);
  for (const foe of run.units.filter(isFoe)) fallUnit(run, foe, undefined);
  while (run.seal >= 0) step(run);
  step(run);
  expect(said.get('.axh-ban b')).toContain('Giant King');
  expect(said.get('.axh-note')).toContain('campfire');
});

test('a party that starts over reads where, and that its titan has recovered', () => {
  const run = newRun({ seed: 1, diff: 0, party: PARTY });
  bring(run, levelOf(run).arenas[0]);
  while (run.seal < 0) step(run);
  fell(run);
  step(run);
  expect(said.get('.axh-ban small')).toContain('campfire');
  while (run.seal >= 0) step(run);
  expect(said.get('.axh-ban b')).toContain('back on its feet');
  expect(said.get('.axh-note')).toContain('Giant King');
});

test('nobody below a keep is promised another try', () => {
  const run = newRun(passageRun(5, PARTY));
  bring(run, levelOf(run).cps[1]);
  step(run);
  expect(run.cp).toBe(1);
  fell(run);
  // The countdown after a wipe opens with an empty small line, and below a keep nothing fills it.
  // `?? ''` covers a line that was not yet written.
  while (run.done === 0) {
    expect(said.get('.axh-ban small') ?? '').toBe('');
    step(run);
  }
  expect(said.get('.axh-ban b')).toContain('Team down');
});
