import { expect, test } from 'vitest';
import { NewsFeed } from './news';

test('all who listen hear the news until they end it, and the last news stay', () => {
  const feed = new NewsFeed();
  const heard: string[] = [];
  const end = feed.listen('friends', (n) => {
    heard.push(`first ${n}`);
    end();
  });
  feed.listen('friends', (n) => heard.push(`second ${n}`));
  feed.take({ t: 'friends', req: 1 });
  feed.take({ t: 'friends', req: 2 });
  feed.take({ t: 'later' } as never);
  expect(heard).toEqual(['first 1', 'second 1', 'second 2']);
  expect(feed.last.friends).toBe(2);
});
