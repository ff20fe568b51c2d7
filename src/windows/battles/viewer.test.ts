/*
 * Drives the viewer without a real page: watch puts a few plain objects in place of the document,
 * the dialog and the game around it, starts the battle and hands back what a player would read
 * there. The tests then move time with seek alone and compare the two headings or the lines of the
 * log.
 */
import { expect, test, vi } from 'vitest';
import type { FieldFighter } from '../../core/types/battle';
import type { FightRecord } from './show';
import { FightViewer } from './viewer';

const army = (more: Partial<FieldFighter> = {}): FieldFighter[] =>
  Array.from({ length: 5 }, (_, i) => ({
    name: `Hero ${i}`,
    cls: 'warrior',
    level: 20,
    hp: 900,
    atk: 100,
    cd: 1,
    ...more,
  }));

/** The board of a battle in which five who can merge into a Colossus meet five others, and what stands beside their names. */
function watch(kind: FightRecord['kind'], state = 'done') {
  // The callback is dropped, so start asks for a frame that never comes. Otherwise frames would
  // move the battle on beside the test's own seeks.
  vi.stubGlobal('requestAnimationFrame', () => 0);
  const heads = [{ textContent: '' }, { textContent: '' }];
  const log: { innerHTML: string }[] = [];
  const lines = { append: (row: { innerHTML: string }) => log.push(row) };
  vi.stubGlobal('document', { createElement: () => ({}) });
  const board = {
    querySelector: (id: string) => (id === '#fwlog' ? lines : (heads[['#fwn0', '#fwn1'].indexOf(id)] ?? null)),
  };
  const box = { classList: { add() {} }, querySelector: (id: string) => (id === '#fwatch' ? board : null) };
  const host = {
    open: () => box as unknown as HTMLElement,
    shown: () => true,
    now: () => 0,
    me: () => 1,
    watch3d() {},
    back() {},
    brought: () => '',
  };
  const input = {
    v: 4,
    seed: 5,
    a: { f: army({ ko: 1 }), tac: 'charge', name: 'Ada' },
    b: { f: army(), tac: 'wall', name: 'Bora' },
  };
  const viewer = new FightViewer({ input, own: {}, state, at: 0, ms: 2000, kind, hill: -1 }, 0, host);
  viewer.start();
  return { viewer, log, told: () => heads.map(({ textContent }) => textContent) };
}

test('who has merged into a Colossus still counts as strength of his side', () => {
  const { viewer, told } = watch('war');
  expect(told()).toEqual(Array(2).fill('5/5 standing · share of strength: 50%'));
  viewer.seek(viewer.out.timeline.find(({ ko }) => ko === 1)?.t ?? 0, true);
  // Five merge into one, so the count of the standing goes 5 + 1 − 5 = 1, while their health still
  // counts through the Colossus. The share may lie anywhere from 40 to 59%, as blows can fall
  // before the merge.
  expect(told()[0]).toMatch(/^1\/5 standing · .*: [45]\d%/);
});

test('in a Sky Keep, where gates hold the strongest, strength doesn’t say who is ahead', () => {
  expect(watch('keep').told()).toEqual(['5/5 standing', '5/5 standing']);
});

test('each blow has the same time live and in the replay, and heroes of the same first name their full ones', () => {
  const told = (['live', 'done'] as const).map((state) => {
    const { viewer, log } = watch('war', state);
    viewer.seek(viewer.out.end, true);
    return log.map(({ innerHTML }) => innerHTML);
  });
  expect(told[0]).toEqual(told[1]);
  expect(told[0]?.find((line) => line.includes('💀'))).toMatch(/→ .*>Hero \d</);
});
