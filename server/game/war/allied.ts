import type { Operations } from '../../http';

/** What lords do together. Nobody has an alliance on this server yet, and each call says so. */
export const alliedOperations = {
  allyOp: () => ({ err: 'noally' }),
  openRally: () => ({ err: 'noally' }),
  openNestRally: () => ({ err: 'noally' }),
  joinRally: () => ({ err: 'rally' }),
  sendHelp: () => ({ err: 'notally' }),
  recallMarch: () => ({ err: 'bad' }),
} satisfies Partial<Operations>;
