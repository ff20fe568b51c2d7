import { expect, test, vi } from 'vitest';
import type { FieldFighter } from '../../core/types/battle';
import type { FightRecord } from './show';
import { FightViewer } from './viewer';

const army = (more: Partial<FieldFighter> = {}): FieldFighter[] =>
  Array.from({ length: 5 }, (_, i) => ({
    ...{ name: `Hero ${i}`, cls: 'warrior', level: 20, hp: 900, atk: 100, cd: 1, ...more },
  }));

/** The board of a battle in which five who can merge into a Colossus meet five others, and what stands beside their names. */
function watch(kind: FightRecord['kind']) {
  vi.stubGlobal('requestAnimationFrame', () => 0);
  const heads = [{ textContent: '' }, { textContent: '' }];
  const board = { querySelector: (id: string) => heads[['#fwn0', '#fwn1'].indexOf(id)] ?? null };
  const box = { classList: { add() {} }, querySelector: (id: string) => (id === '#fwatch' ? board : null) };
  const host = {
    ...{ open: () => box as unknown as HTMLElement, shown: () => true, now: () => 0, me: () => 1 },
    ...{ watch3d() {}, back() {}, brought: () => '' },
  };
  const input = {
    ...{ v: 4, seed: 5 },
    a: { f: army({ ko: 1 }), tac: 'charge', name: 'Ada' },
    b: { f: army(), tac: 'wall', name: 'Bora' },
  };
  const viewer = new FightViewer({ input, own: {}, state: 'done', at: 0, ms: 1000, kind, hill: -1 }, 0, host);
  viewer.start();
  return { viewer, told: () => heads.map(({ textContent }) => textContent) };
}

test('who has merged into a Colossus still counts as strength of his side', () => {
  const { viewer, told } = watch('war');
  expect(told()).toEqual(Array(2).fill('5/5 standing · share of strength: 50%'));
  viewer.seek(viewer.out.timeline.find(({ ko }) => ko === 1)?.t ?? 0, true);
  expect(told()[0]).toMatch(/^1\/5 standing · .*: [45]\d%/);
});

test('in a Sky Keep, where gates hold the strongest, strength doesn’t say who is ahead', () => {
  expect(watch('keep').told()).toEqual(['5/5 standing', '5/5 standing']);
});
