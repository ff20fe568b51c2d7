import { t } from '../core/i18n';
import { call } from '../net/api';
import type { GameUi } from './gameui';

/** How the heroes are to fight, on the march and behind the walls: the server keeps it for the battle. */

const sideOf = (side: string): 'att' | 'def' => (side === 'att' ? 'att' : 'def');

/** `settled` is called once the server has taken a choice. */
export function wireTactics(ui: GameUi, settled: () => void): void {
  async function tell(asked: Promise<{ readonly err?: string | undefined }>, refusal: string): Promise<boolean> {
    const { err } = await asked;
    if (err) ui.toast(t(refusal), 'err');
    else settled();
    return !err;
  }

  ui.onTactic = async (key, side, tac) => {
    const done = await tell(call('setTactic', { key, side: sideOf(side), tac }), 'war.tac.err');
    if (done) ui.track('tactic', { k: side, v: tac, def: false });
  };
  ui.onTacticDef = async (side, tac) => {
    const done = await tell(call('setDefTactic', { side: sideOf(side), tac }), 'war.tac.err');
    if (done) ui.track('tactic', { k: side, v: tac, def: true });
  };
  ui.onMovesDef = async (moves) => {
    const done = await tell(call('setDefMoves', { def: moves ?? 'auto' }), 'war.mv.err');
    if (done) ui.track('moves', { v: moves ? moves.join(',') || 'off' : 'auto' });
  };
}
