import { t } from '../../core/i18n';
import { keepWarWindow } from '../../core/tables/keep';
import type { PvpResult } from '../../game/orders/args';
import type { ChatMessage } from '../../net/records/chat';
import { getLowGfx } from '../../settings/gfx';
import { sysText } from '../../windows/alliance/systext';
import { enter } from '../../windows/doors';
import { warHorn } from '../../windows/keep/warhorn';
import type { ToastAction } from '../../windows/uitypes';
import type { Shell } from '../context';
import { readsMap } from '../hud/scene';
import { abroad, keepGone, keepHeld, keepOver, keepTaken, pvpEnd } from './ends';

/** A Sky Keep is taken, held or lost: the whole alliance hears of it at once, and after the war what it has won. */

/** The server tells the alliance right after those who have fought. */
const SAME_END_MS = 60_000;

/** When the end was told, by keep. */
const endTold = new Map<number, number>();

/** The last line of each keep: what one before it says is no news any more, and the end of the war has a card of its own. */
const lastWord = new Map<number, number>();
const ENDS: readonly (string | undefined)[] = ['keep.sys.held', 'keep.sys.won', 'keep.sys.over'];
const WORDS: readonly (string | undefined)[] = ['keep.sys.taken', 'keep.sys.lost', ...ENDS];

/** Whoever watches the war of a keep sees what becomes of it. */
export const seesKeepWar = (keep: number): boolean => document.getElementById('klv')?.dataset.war === String(keep);

const toKeep = ({ ui }: Shell, label: string, keep: 0 | 1 = 0): ToastAction => ({
  label: t(label),
  run() {
    // He sees there what has become of it.
    lastWord.delete(keep);
    enter(ui, 'pvp', (pvp) => pvp.keep(keep));
  },
});

const GUARDS = 'home.guards';
const KEEP_TAB = 'pvp.tab.keep';
const WIN_BACK = 'result.keep.back';

/** What the war has brought a lord who fought in it. */
export function keepWarEnded(shell: Shell, result: PvpResult, gold: number): void {
  const end = pvpEnd(result, gold);
  if (!end) return;
  endTold.set(result.kp ?? 0, performance.now());
  lastWord.delete(result.kp ?? 0);
  shell.ui.result({ ...abroad(end), go: toKeep(shell, end.won ? GUARDS : KEEP_TAB, result.kp) });
}

/** The last line of a keep that changed hands which this device has told. */
const HEARD = 'vd_keepheard';

const changesHands = ({ sys }: ChatMessage): boolean => sys === 'keep.sys.taken' || sys === 'keep.sys.lost';

function heardLine(): number {
  try {
    return Number(localStorage.getItem(HEARD));
  } catch {
    return 0;
  }
}

function markHeard(id: number): void {
  try {
    localStorage.setItem(HEARD, String(Math.max(id, heardLine())));
  } catch {
    // He hears of it again.
  }
}

/**
 * Lines that came while the page was closed, loading or without its server: as long as the war goes on, its lord hears who
 * has the keeps now. After it he learns how it has ended.
 */
export function keepLinesMissed(shell: Shell, lines: readonly ChatMessage[]): void {
  const now = shell.session.serverNow();
  const { from } = keepWarWindow(now);
  const heard = heardLine();
  // A line from another time, as after the server's clock was set, tells of no war that goes on.
  const missed = lines.filter((line) => changesHands(line) && line.id > heard && line.time >= from && line.time <= now);
  const last = new Map(missed.map((line) => [line.args?.['kp'], line]));
  for (const line of last.values()) onKeepLine(shell, line, true);
}

/** The lines of the alliance's chat that nobody should have to look for there. */
export function onKeepLine(shell: Shell, line: ChatMessage, missed = false): void {
  const { ch, id, sys, args } = line;
  if (changesHands(line)) markHeard(id);
  if (ch !== 'a') return;
  const keep = args?.['kp'] === 1 ? 1 : 0;
  if (WORDS.includes(sys)) lastWord.set(keep, id);
  const known = (): boolean => lastWord.get(keep) !== id;
  if (seesKeepWar(keep)) return;
  const { ui } = shell;
  const text = sysText({ sys, args }, String);
  if (sys === 'keep.sys.muster') warHorn('keepHorn');
  else if (sys === 'keep.sys.gateThem') {
    warHorn('keepGate');
    ui.alarm(text, toKeep(shell, KEEP_TAB, keep));
  } else if (sys === 'keep.sys.taken') {
    const end = keepTaken(keep, String(args?.['name']));
    ui.result({ ...abroad(end), known, go: toKeep(shell, GUARDS, keep) });
  } else if (sys === 'keep.sys.lost') {
    const go = toKeep(shell, WIN_BACK, keep);
    const live = (): void => enter(ui, 'pvp', () => ui.windows.tours.keepLive?.(keep));
    const watch = getLowGfx() ? undefined : { label: t('war.toast.watch'), run: live };
    const end = keepGone(keep, String(args?.['tag']), String(args?.['ally']));
    ui.result({ ...abroad(end), known, watch, go });
    // Its card waits for free hands: in a room, behind a window or beside a panel he would read it too late to win it back.
    const busy = shell.stage.room || ui.overlaid || ui.hasSel;
    if (!missed && busy && !readsMap(ui)) ui.alarm(text, go);
  } else if (ENDS.includes(sys)) {
    if (performance.now() - (endTold.get(keep) ?? Number.NEGATIVE_INFINITY) < SAME_END_MS) return;
    const lost = sys === 'keep.sys.over';
    const end = lost
      ? keepOver(keep, `[${args?.['tag']}] ${args?.['ally']}`)
      : keepHeld(keep, sys === 'keep.sys.won' ? 'take' : 'hold');
    ui.result({ ...abroad(end), go: toKeep(shell, lost ? KEEP_TAB : GUARDS, keep) });
  }
}
