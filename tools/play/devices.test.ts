import { expect, test } from 'vitest';
import { liveWeek } from './devices';

test.each([5, 6, 12])(
  'what a lord does on several devices is there once, or he reads that it is gone: week %i',
  async (seed) => {
    const { fault, log } = await liveWeek(seed, 2);
    expect(fault, log.slice(-20).join('\n')).toBe('');
  },
);
