import { PORTAL_PLOT } from '../../core/map/layout';
import type { City } from '../../core/types/city';
import { notePassed, noteTaken } from '../../settings/passedsteps';
import { noteHad } from '../../settings/pastimes';
import { type Agenda, agendaOf } from '../../windows/advice/agenda';
import { notePage, noteSeen, today } from '../../windows/advice/rooms';
import { isIdle, isPastime, passedKey, type Step } from '../../windows/advice/steps';
import type { GameUi } from '../gameui';

/** What is to be done now, for all who speak of it; worked out twice a second. */

const AGENDA_MS = 500;
/**
 * What costs gold stays the first thing to do for so long, however the treasury rises and falls in a raid. Whoever has had a step before
 * him for as long and hasn't pressed it has passed it over.
 */
const LEAD_MS = 30_000;

export class NowBoard {
  city: City | null = null;
  at = Number.NEGATIVE_INFINITY;
  agenda: Agenda | null = null;
  /** Since when its first step has been that. */
  leadAt = Number.NEGATIVE_INFINITY;
  /** Milliseconds for which he has had it before his eyes since. */
  seen = 0;
  /** The step that the player has gone to, kept though another one may have come before it. */
  taken = '';
}

export function agendaNow(ui: GameUi): Agenda {
  const { now: board, s, dirty } = ui;
  const time = performance.now();
  if (!board.agenda || board.city !== s || dirty || time - board.at >= AGENDA_MS) {
    const shown = board.city === s ? board.agenda : null;
    const stands = time - board.leadAt < LEAD_MS;
    const [lead] = shown?.steps ?? [];
    // Under a window or a map nobody sees it, nor while he is in a room, in which nobody asks.
    if (!ui.overlaid) board.seen += Math.min(time - board.at, 2 * AGENDA_MS);
    if (lead && board.seen >= LEAD_MS) noteLead(s, lead);
    board.agenda = agendaOf(s, shown, stands);
    if (board.agenda.steps[0]?.key !== lead?.key) Object.assign(board, { leadAt: time, seen: 0 });
    board.city = s;
    board.at = time;
  }
  return board.agenda;
}

/** It has stood on his button for long, and he didn't press it. */
function noteLead(city: City, step: Step): void {
  const { way } = step;
  if (way.act === 'newRoom') noteSeen(city, way.v);
  if (isPastime(step)) noteHad(step.key, today(city));
  // Whoever looks on at a giant hasn't passed it over.
  else if (!isIdle(step) && way.act !== 'focusWB') notePassed(passedKey(city, step), today(city));
}

/** What he presses he wants, wherever it stands. */
export function notePressed({ now, s, watching }: GameUi, act: string, v: string): void {
  if (watching === null) notePage(s, act, v);
  const step = now.agenda?.steps.find(({ way }) => way.act === act && way.v === v);
  if (!step) return;
  if (isPastime(step)) noteHad(step.key, today(s));
  else noteTaken(passedKey(s, step));
}

/** The player stands before what the step is about: only its last button is missing. */
function isAt({ s, view, leftOpen, tab, windows }: GameUi, { mark, way }: Step): boolean {
  if (mark === 'crier' || mark === 'festival') return leftOpen && tab === 'manage' && windows.manage.mtab === 'edicts';
  const { selected } = view;
  if (!selected) return false;
  const { kind, id } = selected;
  switch (mark) {
    case 'build':
      return kind === 'plot' && id === Number.parseInt(way.v, 10) && !s.plots[id]?.type;
    case 'upgrade':
    case 'room':
      return kind === 'plot' && id === Number(way.v);
    case 'warp':
    case 'warpAll':
      return kind === 'plot' && id === PORTAL_PLOT && windows.side.sideFull;
    case 'unlock':
      return kind === 'zone' && id === Number(way.v);
    case 'bounty':
      return kind === 'monster' && id === Number(way.v);
    case 'lair':
      return kind === 'monster' && id === s.lair.id;
    case 'wall':
      return kind === 'wall';
    default:
      return false;
  }
}

/** The step before whose last button the player stands, if there is one. */
export function stepAt(ui: GameUi, steps: readonly Step[]): Step | undefined {
  const { now: board } = ui;
  const found = [steps.find(({ key }) => key === board.taken), steps[0]].find((step) => step && isAt(ui, step));
  board.taken = found?.key ?? '';
  return found;
}
