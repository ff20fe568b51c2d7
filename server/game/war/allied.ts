import type { Operations } from '../../http';

/** What lords do together in war. Nobody gathers on this server yet, and each call says so. */
export const alliedOperations = {
  openRally: () => ({ err: 'noally' }),
  openNestRally: () => ({ err: 'noally' }),
  joinRally: () => ({ err: 'rally' }),
  sendHelp: () => ({ err: 'notally' }),
  recallMarch: () => ({ err: 'bad' }),
} satisfies Partial<Operations>;
