import { call } from '../../net/api';
import type { Actions } from '../../windows/action';
import { refusalOr } from '../../windows/kit/refusals';
import type { GameUi } from '../gameui';

/** How the heroes are to fight, on the march and behind the walls: the server keeps it for the battle. */

const sideOf = (side: string): 'att' | 'def' => (side === 'att' ? 'att' : 'def');

interface MovesAsked {
  /** The raid that they are for; empty for all to come. */
  readonly raid: string;
  readonly def: readonly string[] | 'auto';
  /** Those that were marked when he pressed. */
  readonly shown: string;
}

/**
 * The defence moves that a lord wants with a press of their picker: `raid|move|slots|marked ones`. As long as it still shows
 * the same as at the press before, that one counts as well: the server just hasn't answered yet.
 */
export function movesAfter(value: string, last: MovesAsked | null): MovesAsked {
  const [raid = '', move = '', slots = '', shown = ''] = value.split('|');
  if (move === 'auto') return { raid, shown, def: move };
  if (move === 'off') return { raid, shown, def: [] };
  const asked = last?.raid === raid && last.shown === shown && last.def !== 'auto' ? last.def : undefined;
  const list = asked ?? shown.split(',').filter(Boolean);
  const def = list.includes(move) ? list.filter((id) => id !== move) : [...list, move].slice(-Number(slots));
  return { raid, shown, def };
}

/** `settled` is called once the server has taken a choice. */
export function tacticActions(ui: GameUi, settled: () => void): Actions {
  let last: MovesAsked | null = null;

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
    async movesDef(value) {
      const asked = movesAfter(value, last);
      last = asked;
      const { def, raid } = asked;
      const done = await tell(call('setDefMoves', raid ? { def, raid } : { def }), 'war.mv.err');
      if (done) ui.track('moves', { v: def === 'auto' ? def : def.join(',') || 'off' });
      else if (last === asked) last = null;
    },
  };
}
