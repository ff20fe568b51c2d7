import { expect, test } from 'vitest';
import { NewsDesk } from './news';

test('all who listen hear the news until they end it, and the last news stay', () => {
  const desk = new NewsDesk();
  const heard: string[] = [];
  const end = desk.listen('friends', (n) => {
    heard.push(`first ${n}`);
    end();
  });
  desk.listen('friends', (n) => heard.push(`second ${n}`));
  desk.take({ t: 'friends', req: 1 });
  desk.take({ t: 'friends', req: 2 });
  desk.take({ t: 'later' } as never);
  expect(heard).toEqual(['first 1', 'second 1', 'second 2']);
  expect(desk.last.friends).toBe(2);
});
