import { call } from '../../net/api';
import type { Actions } from '../../windows/action';
import { refusalOr } from '../../windows/kit/refusals';
import type { GameUi } from '../gameui';

/** How the heroes are to fight, on the march and behind the walls: the server keeps it for the battle. */

const sideOf = (side: string): 'att' | 'def' => (side === 'att' ? 'att' : 'def');

/** `settled` is called once the server has taken a choice. */
export function tacticActions(ui: GameUi, settled: () => void): Actions {
  async function tell(asked: Promise<{ readonly err?: string | undefined }>, refusal: string): Promise<boolean> {
    const { err } = await asked;
    if (err) ui.toast(refusalOr(err, refusal), 'err');
    else settled();
    return !err;
  }

  return {
    tactic: {
      stays: true,
      async run(value) {
        const [key = '', side = '', tac = ''] = value.split('|');
        const done = await tell(call('setTactic', { key, side: sideOf(side), tac }), 'war.tac.err');
        if (done) ui.track('tactic', { k: side, v: tac, def: false });
      },
    },
    tacticDef: {
      stays: true,
      async run(value) {
        const [side = '', tac = ''] = value.split('|');
        const done = await tell(call('setDefTactic', { side: sideOf(side), tac }), 'war.tac.err');
        if (done) ui.track('tactic', { k: side, v: tac, def: true });
      },
    },
    /** With the key of a raid before them they are for that one alone. */
    async movesDef(value) {
      const [list = '', raid] = value.split('|').reverse();
      const moves = list === 'auto' ? undefined : list.split(',').filter(Boolean);
      const def = moves ?? 'auto';
      const done = await tell(call('setDefMoves', raid ? { def, raid } : { def }), 'war.mv.err');
      if (done) ui.track('moves', { v: moves ? moves.join(',') || 'off' : 'auto' });
    },
  };
}
