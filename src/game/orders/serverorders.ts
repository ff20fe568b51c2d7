import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { dispatchCommand } from './commands';

/** What the server tells a city to do; each number is carried out once. */
export interface ServerOrder {
  readonly n: number;
  readonly w: number;
  readonly c: string;
  readonly a: readonly unknown[];
}

/** Whatever happens in it, the server gets an answer. */
export function carryOut(root: City, { w, c, a }: ServerOrder, offRep: OfflineReport | null): unknown {
  try {
    return dispatchCommand(root, w, c, a, offRep) ?? null;
  } catch (error) {
    console.error(`The server's order ${c} failed:`, error);
    return 'error';
  }
}
