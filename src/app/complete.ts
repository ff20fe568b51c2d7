import '../styles/keep.css';
import '../styles/tutor.css';
import '../styles/watch.css';
import { LATER_WINDOWS } from '../windows/laterwindows';
import { addWindows } from '../windows/windows';
import type { Shell } from './context';
import { wireFights } from './doors/fights';
import { startTimers } from './timers';
import { startTutor, tutorAbroad } from './tutor/start';
import { addOnlineWindows } from './windows';

/** The part of the interface that comes right after the first picture. */
export function complete(shell: Shell): void {
  addWindows(shell.ui, LATER_WINDOWS);
  wireFights(shell);
  addOnlineWindows(shell);
  if (shell.watchId === null) startTutor(shell);
  else tutorAbroad(shell);
  startTimers(shell);
  shell.ui.calm.unadvised = false;
  shell.ui.dirty = true;
  shell.ui.tellComplete();
}
