import { t } from '../../core/i18n';
import type { BattleOutcome, CourtBattle } from './battle';
import { endedWell } from './resultcard';

/** The end of a battle: the stone breaks open, and the result is asked for. */

/** Seconds that the broken stone is looked at. */
const OPEN_SECONDS = 2.8;
/** How near the stone is seen beside the result. */
const RESULT_ZOOM = 0.3;
const RETRY_MS = 3000;
const TRIES = 3;

const stoneFell = ({ st }: CourtBattle): boolean => st.b[st.stone]?.dead === true;

const wait = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

/** A server out of reach is asked again by itself, then whenever the player wants. */
async function ask(battle: CourtBattle): Promise<BattleOutcome | string> {
  const { cfg, evs, st, su } = battle;
  for (let left = TRIES; left > 0 && !battle.gone; left--) {
    if (left < TRIES) await wait(RETRY_MS);
    try {
      return await cfg.finish(evs, st, su);
    } catch (error) {
      console.warn('[kk]', error);
      if (!battle.gone) battle.say(t('kk.v.netErr'), true);
    }
  }
  return t('net.err.net');
}

export async function askResult(battle: CourtBattle): Promise<void> {
  if (battle.asking || battle.outcome) return;
  battle.asking = true;
  battle.outErr = '';
  battle.redraw();
  const answer = await ask(battle);
  battle.asking = false;
  if (battle.gone) return;
  battle.redraw();
  if (typeof answer === 'string') {
    battle.outErr = answer;
    return;
  }
  battle.outcome = answer;
  if (!answer.hq || battle.phase !== 'open') return;
  battle.scene?.treasure(battle.st, Boolean(answer.loot?.crystal));
  if (endedWell(battle)) battle.sfx('win');
}

export function openResult(battle: CourtBattle): void {
  const { st, scene } = battle;
  battle.enterPhase('open');
  scene?.setAims(st, []);
  const stone = st.b[st.stone];
  if (stone?.dead) {
    scene?.eye.lookAt(stone.cx, stone.cz, 0.55, 0.9);
    battle.sfx('boss');
  }
  void askResult(battle);
}

/** Shows the result once it has come, and the stone has been looked at. */
export function openFrame(battle: CourtBattle): void {
  if (battle.asking || (stoneFell(battle) && battle.phaseT < OPEN_SECONDS)) return;
  battle.enterPhase('result');
  battle.host.quiet(true);
  const { st, scene } = battle;
  const stone = st.b[st.stone];
  if (stone) scene?.eye.beside(stone.cx, stone.cz, RESULT_ZOOM);
  // A late answer has been cheered just now.
  battle.sfx(endedWell(battle) ? 'win' : 'lose', 1);
}
