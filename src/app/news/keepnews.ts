import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { keepName } from '../../core/tables/keep';
import type { PvpResult } from '../../game/orders/args';
import type { ChatMessage } from '../../net/records/chat';
import { sysText } from '../../windows/alliance/systext';
import { enter } from '../../windows/doors';
import { warHorn } from '../../windows/keep/warhorn';
import type { ToastAction } from '../../windows/uitypes';
import type { Shell } from '../context';
import { pvpEnd } from './ends';

/** A Sky Keep is taken, held or lost: the whole alliance hears of it at once, and after the war what it has won. */

/** The server tells the alliance right after those who have fought. */
const SAME_END_MS = 60_000;

/** When the end was told, by keep. */
const endTold = new Map<number, number>();

const toKeep = ({ ui }: Shell, label: string): ToastAction => ({
  label: t(label),
  run: () => enter(ui, 'pvp', (pvp) => pvp.open('keep', true)),
});

const GUARDS = 'home.guards';
const KEEP_TAB = 'pvp.tab.keep';

/** What the war has brought a lord who fought in it. */
export function keepWarEnded(shell: Shell, result: PvpResult, gold: number): void {
  const end = pvpEnd(result, gold);
  if (!end) return;
  endTold.set(result.kp ?? 0, performance.now());
  shell.ui.result({ ...end, go: toKeep(shell, end.won ? GUARDS : KEEP_TAB) });
}

/** The lines of the alliance's chat that nobody should have to look for there. */
export function onKeepLine(shell: Shell, { ch, sys, args }: ChatMessage): void {
  // Whoever watches the war sees the crowning.
  if (ch !== 'a' || document.getElementById('klv')) return;
  const { ui } = shell;
  const text = sysText({ sys, args }, String);
  if (sys === 'keep.sys.muster') warHorn('keepHorn');
  else if (sys === 'keep.sys.gateThem') {
    warHorn('keepGate');
    ui.alarm(text, toKeep(shell, KEEP_TAB));
  } else if (sys === 'keep.sys.taken') {
    playCue('win');
    ui.triumph(text, toKeep(shell, GUARDS));
  } else if (sys === 'keep.sys.lost') {
    playCue('lose');
    ui.alarm(text, toKeep(shell, KEEP_TAB));
  } else if (sys === 'keep.sys.held' || sys === 'keep.sys.won') {
    const keep = args?.['kp'] === 1 ? 1 : 0;
    if (performance.now() - (endTold.get(keep) ?? Number.NEGATIVE_INFINITY) < SAME_END_MS) return;
    const title = `🏰 ${keepName(keep)}`;
    ui.result({
      won: true,
      title,
      text: t(`keep.end.${sys === 'keep.sys.won' ? 'take' : 'hold'}`),
      go: toKeep(shell, GUARDS),
    });
  }
}
