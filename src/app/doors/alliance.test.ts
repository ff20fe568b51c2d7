import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { NewsFeed, type NewsMessage } from '../../net/news';
import { turn } from '../../settings/switches';
import { knowsAbyss } from '../../windows/advice/abyss';
import { AllianceWindow } from '../../windows/alliance/window';
import type { Shell } from '../context';
import { adviseOfAlliance, helpDoor } from './alliance';

test('members are asked for help with a build that has just begun, and again after a refusal until they agree', async () => {
  const root = newCity(1);
  const [plot] = root.plots;
  if (!plot) throw new Error('no plot');
  let stored = structuredClone(root);
  const session = { flush: async () => void (stored = structuredClone(root)) };
  const asked: boolean[] = [];
  const ask = async (_w: number, index: number): Promise<void> => {
    const agreed = stored.plots[index]?.build !== undefined && asked.length > 0;
    asked.push(agreed);
    if (agreed) plot.build = { ...plot.build, end: 7200, to: 2, a: 5 };
  };
  const ally = { state: { ally: {} }, ask } as unknown as AllianceWindow;
  const door = helpDoor({ session, root } as unknown as Pick<Shell, 'session' | 'root'>, ally);
  const play = async (seconds: number): Promise<void> => {
    for (let i = 0; i < seconds; i++) {
      door.update?.(1);
      await new Promise(setImmediate);
    }
  };
  turn('assist', true);
  plot.build = { to: 2, end: 7200 };
  await play(10);
  expect(asked).toEqual([false]);
  await play(200);
  expect(asked).toEqual([false, true]);
});

test('whoever presses twice asks for help once, and the button rests until the answer', async () => {
  const asked: number[] = [];
  const session = { flush: async () => {} };
  const ally = { state: { ally: {} }, ask: async (_w: number, plot: number) => void asked.push(plot) };
  const door = helpDoor({ session, root: newCity(1) } as unknown as Pick<Shell, 'session' | 'root'>, ally as never);
  door.ask(0, 7);
  door.ask(0, 7);
  expect([door.asking(0, 7), door.asking(1, 7)]).toEqual([true, false]);
  await new Promise(setImmediate);
  expect([asked, door.asking(0, 7)]).toEqual([[7], false]);
});

test('a request for help counts for the build that bears it, not for the same one begun anew', () => {
  const root = newCity(1);
  const request = { id: 3, mine: true, w: 0, plot: 7, bld: 'inn', lv: 4, n: 2 };
  const { requestOf } = AllianceWindow.prototype;
  const ally = { state: { ally: { assist: { list: [request] } } }, requestOf };
  const door = helpDoor({ session: {}, root } as unknown as Pick<Shell, 'session' | 'root'>, ally as never);
  const shown = [3, undefined].map((a) => {
    root.plots[7] = { type: 'inn', level: 3, revenue: 0, builtAt: 0, build: { to: 4, end: 900, ...(a && { a }) } };
    return door.of(0, 7);
  });
  expect(shown).toEqual([request, undefined]);
});

test('whoever comes back to his alliance is led into its Abyss, and nobody who has left it', () => {
  const news = new NewsFeed();
  const tell = (ally?: object): void => news.take({ t: 'ally', a: { ally } } as NewsMessage);
  tell({ abyss: {}, assist: { given: 0, list: [] } });
  adviseOfAlliance({ news, listen: (kind, hear) => news.listen(kind, hear) });
  const known = [knowsAbyss()];
  tell();
  expect([...known, knowsAbyss()]).toEqual([true, false]);
});
