import { countDecision } from '../goals/daily';
import type { CommandContext } from './order';

/** Daily quests count the lord's spending on bounties and edicts. */
export function countSpending<R>(ctx: CommandContext, kind: 'bounty' | 'edict', result: R, counts = true): R {
  if ((result === null || result === undefined) && counts) countDecision(ctx.root, kind);
  return result;
}
