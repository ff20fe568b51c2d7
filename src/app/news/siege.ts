import { playCue } from '../../art/sound/mixer';
import { bumpPace } from '../../settings/pacer';
import type { SiegeView } from '../../windows/uitypes';
import type { Shell } from '../context';
import { nearSiege } from '../hud/scene';

/** Bells, drums and tense music while a raid comes near. */

const DRUMS_S = 10;
const LOUD_DRUMS_S = 3;
const SMOOTH_MS = 15_000;
const TENSE_MS = 40_000;

const heard = { siege: '', second: 0 };
/** A raid was on its way in the last frame in which the gate was out of sight. */
let coming = false;

function announce({ id, left }: SiegeView): boolean {
  if (id === heard.siege) return false;
  heard.siege = id;
  if (left > 0) playCue('bell');
  return left > 0;
}

function drum(left: number): void {
  const second = Math.ceil(left / 1000);
  if (left <= 0 || second > DRUMS_S || second === heard.second) return;
  heard.second = second;
  playCue(second <= LOUD_DRUMS_S ? 'warDrum' : 'warDrumLo');
}

/** Once a frame, before the city is drawn. */
export function siegeTension({ ui, view }: Shell): 'tense' | null {
  const siege = nearSiege(ui);
  ui.siege = view.wall.gateShow ? null : siege;
  // How it ended has the last word, as after any alarm.
  if (view.wall.gateShow) ui.turns.alarmAt = performance.now();
  view.setDust(siege && !view.wall.gateShow && !view.realm ? siege.p : null);
  if (view.wall.gateShow) {
    heard.second = 0;
    if (siege) announce(siege);
    return siege || coming ? 'tense' : null;
  }
  coming = siege !== null;
  if (!siege) {
    heard.second = 0;
    return null;
  }
  if (announce(siege)) bumpPace('evt', 3000);
  drum(siege.left);
  if (siege.left < SMOOTH_MS) bumpPace('show', 1000);
  return siege.left < TENSE_MS ? 'tense' : null;
}
