import { said } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { keepName, keepWarWindow } from '../../core/tables/keep';
import type { ToldWay } from '../../core/types/news';
import type { PvpResult } from '../../game/orders/args';
import type { ChatMessage } from '../../net/records/chat';
import { getLowGfx } from '../../settings/gfx';
import { sysText } from '../../windows/alliance/systext';
import { warHorn } from '../../windows/keep/warhorn';
import type { Shell } from '../context';
import { type End, keepGone, keepHeld, keepOver, keepTaken, pvpEnd } from './ends';

/** A Sky Keep is taken, held or lost: the whole alliance hears of it at once, and after the war what it has won. */

const ENDS: readonly (string | undefined)[] = ['keep.sys.held', 'keep.sys.won', 'keep.sys.over'];

/** Whoever watches the war of a keep sees what becomes of it. */
export const seesKeepWar = (keep: number): boolean => document.getElementById('klv')?.dataset.war === String(keep);

const toKeep = (label: string, keep: 0 | 1 = 0): ToldWay => ({ label: said(label), act: 'homeKeep', v: String(keep) });

const GUARDS = 'home.guards';
const KEEP_TAB = 'pvp.tab.keep';
const WIN_BACK = 'result.keep.back';

/** The end of a war has one name, whether the lord has fought in it or his alliance tells him. */
const warName = (now: number, keep = 0): string => `keep war ${keepWarWindow(now).from} ${keep}`;

/** What the war has brought a lord who fought in it. */
export function keepWarEnded({ session, ui }: Shell, result: PvpResult, gold: number): void {
  const end = pvpEnd(result, gold);
  const go = toKeep(end?.bad ? KEEP_TAB : GUARDS, result.kp);
  if (end) ui.tell({ ...end, ...(gold > 0 && { hit: 1 }), go, k: warName(session.serverNow(), result.kp) });
}

/** What a keep brings, and its guards, are for cities of the New Realm: who has none reads what has happened. */
function tellKeep({ ui }: Shell, { gains, ...end }: End, k: string, go: ToldWay): void {
  if (ui.home.realm) ui.tell({ ...end, ...(gains && { gains }), k, go });
  else ui.tell({ ...end, k, go: toKeep(KEEP_TAB, go.v === '1' ? 1 : 0) });
}

/** After a gate has fallen the fight for the stone takes about so long. */
const ATTACK_MS = 10 * MINUTE_MS;

/** Others have broken a gate of the keep. */
const BROKEN = 'keep.sys.gateThem';

const changesHands = ({ sys }: Pick<ChatMessage, 'sys'>): boolean =>
  sys === 'keep.sys.taken' || sys === 'keep.sys.lost';

/**
 * Lines that came while the page was closed, loading or without its server: as long as the war goes on, its lord hears who
 * has the keeps now. After it he learns how it has ended.
 */
export function keepLinesMissed(shell: Shell, lines: readonly ChatMessage[]): void {
  const now = shell.session.serverNow();
  const { from } = keepWarWindow(now);
  const goesOn = ({ sys, time }: ChatMessage): boolean => sys === BROKEN && now < time + ATTACK_MS;
  // A line from another time, as after the server's clock was set, tells of no war that goes on.
  const missed = lines.filter((line) => (changesHands(line) || goesOn(line)) && line.time >= from && line.time <= now);
  const last = new Map(missed.map((line) => [line.args?.['kp'], line]));
  for (const line of last.values()) onKeepLine(shell, line);
}

/** The lines of the alliance's chat that nobody should have to look for there. */
export function onKeepLine(shell: Shell, { ch, id, sys, args, time }: ChatMessage): void {
  if (ch !== 'a') return;
  const { session, ui } = shell;
  const { realm } = ui.home;
  const keep = args?.['kp'] === 1 ? 1 : 0;
  const k = `keep line ${id}`;
  if (changesHands({ sys }) || ENDS.includes(sys)) ui.keepAttacks.delete(keep);
  if (seesKeepWar(keep)) ui.heard(k);
  else if (sys === 'keep.sys.muster') warHorn('keepHorn');
  else if (sys === BROKEN) {
    warHorn('keepGate');
    const text = sysText({ sys, args }, String);
    ui.keepAttacks.set(keep, { name: keepName(keep), by: `[${args?.['tag']}]`, text, until: time + ATTACK_MS });
  } else if (sys === 'keep.sys.taken') {
    tellKeep(shell, keepTaken(keep, String(args?.['name']), realm !== undefined), k, toKeep(GUARDS, keep));
  } else if (sys === 'keep.sys.lost') {
    // Who took it in this war has had nothing of it yet.
    const had = (realm?.pvp?.keep?.b ?? 0) > 0;
    const end = keepGone(keep, String(args?.['tag']), String(args?.['ally']), had);
    const watch = !getLowGfx() && { watch: { label: said('war.toast.watch'), act: 'keepWatch', v: String(keep) } };
    tellKeep(shell, { ...end, ...watch }, k, toKeep(WIN_BACK, keep));
  } else if (ENDS.includes(sys)) {
    const lost = sys === 'keep.sys.over';
    const end = lost
      ? keepOver(keep, `[${args?.['tag']}] ${args?.['ally']}`)
      : keepHeld(keep, sys === 'keep.sys.won' ? 'take' : 'hold');
    tellKeep(shell, end, warName(session.serverNow(), keep), toKeep(lost ? KEEP_TAB : GUARDS, keep));
  }
}
