import { expect, test, vi } from 'vitest';
import { emptyFace, encodeFace } from '../../core/mural';
import { newCity } from '../../core/state/newcity';
import { buttonOf } from '../../windows/action';
import type { Shell } from '../context';
import { muralWalls } from './mural';

const answers = vi.hoisted((): (() => void)[] => []);
vi.mock('../../net/api', () => ({
  call: async (name: string) => {
    if (name === 'muralReport') return new Promise((done) => answers.push(() => done({ hidden: false })));
    const face = { d: encodeFace(emptyFace().fill(8)), fr: '' };
    return { faces: [0, 1, 2].map((k) => ({ ...face, k })), lk: null };
  },
}));
vi.mock('../../windows/dialogs/frame', () => ({ closeModal() {}, openModal() {} }));
vi.mock('../../windows/murals/picture', () => ({ muralThumb: () => '' }));

test('a face that he has reported stays out of his sight, however many reports are under way', async () => {
  const hangs = new Set<number>();
  const setFace = (key: number, cells: unknown): void => void (cells ? hangs.add(key) : hangs.delete(key));
  const view = { wall: { mural: { show() {}, setFace } }, invalidate() {}, onPick() {} };
  const { actions } = muralWalls({
    ui: { toast() {} },
    view,
    watchId: 7,
    name: 'Ada',
    shownCity: newCity(1),
  } as unknown as Shell);
  await vi.waitFor(() => expect([...hangs]).toEqual([0, 1, 2]));
  for (const press of ['0:spam', '1:lewd']) buttonOf(actions?.['murRep'] ?? vi.fn()).run(press, {} as Element);
  for (const answer of answers) answer();
  await vi.waitFor(() => expect([...hangs]).toEqual([2]));
});
