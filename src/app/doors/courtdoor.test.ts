import { expect, test, vi } from 'vitest';
import { pageHooks } from '../../net/unanswered';
import type { Shell } from '../context';
import { hostOf } from './courtdoor';

test('a search for a rival costs what stood on its button, though the city is stored first', async () => {
  const urls: string[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    urls.push(url);
    return new Response('{}');
  });
  let pressed: number | undefined = 20;
  vi.spyOn(pageHooks, 'price').mockImplementation(() => pressed);
  const session = { flush: () => new Promise((stored) => setTimeout(stored)) };
  const search = hostOf({ session } as unknown as Shell).net.find({ next: 1 });
  pressed = undefined;
  await search;
  expect(urls).toEqual([expect.stringMatching(/&c=20$/)]);
  vi.unstubAllGlobals();
});
