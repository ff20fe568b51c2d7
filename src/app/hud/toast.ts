import { playCue } from '../../art/sound/mixer';
import { t } from '../../core/i18n';
import { MINUTE_MS } from '../../core/spans';
import { cityZones } from '../../core/tables/zones';
import type { Gain } from '../../core/types/news';
import { READ_MS, slipLaid } from '../../game/news/turns';
import { onPress } from '../../windows/press';
import type { ToastAction, ToastKind } from '../../windows/uitypes';
import type { GameUi } from '../gameui';

const MOST = 4;
const SHOWN_MS = 2200;
/** A long one stays until it has been read. */
const LETTER_MS = 45;
/** A toast that can be pressed stays until it has been read twice. */
const ACTION_SHOWN_MS = 6000;
/** What has been won is counted one by one, and then looked at. */
const GAIN_MS = 700;
const WON_MS = 1500;
const FADE_MS = 500;
/** Whoever touches nothing for longer has put his phone down. */
const WATCHES_MS = 3 * MINUTE_MS;

/** The zone of the shown city that a text names, -1 for none; the longest name counts. */
function zoneInMsg(ui: GameUi, text: string): number {
  let found = -1;
  let length = 0;
  cityZones(ui.s).forEach((zone, i) => {
    if (zone.name.length > length && text.includes(zone.name)) {
      found = i;
      length = zone.name.length;
    }
  });
  return found;
}

function zoneAction(ui: GameUi, text: string): ToastAction | undefined {
  const zone = zoneInMsg(ui, text);
  if (zone < 0) return undefined;
  return { label: t('ui.toast.goZone'), run: () => ui.act('focusZone', String(zone), ui.toasts) };
}

function runAction(ui: GameUi, action: ToastAction): void {
  if (document.body.classList.contains('axon')) {
    ui.later(() => action.run());
    showToast(ui, t('axc.later'));
  } else action.run();
}

function gainChip({ icon, text, lost }: Gain, i: number): HTMLElement {
  const chip = document.createElement('b');
  chip.className = lost ? 'gain lost' : 'gain';
  chip.style.setProperty('--i', String(i));
  chip.textContent = `${icon} ${text}`.trim();
  return chip;
}

/** How a slip lies there. */
interface Manner {
  /** It is still there when he looks at his screen again, and plays on. */
  readonly stays?: boolean;
  /** It tells of news: its time is over, or he has pressed it; `seen`: it lay there in sight to the end. */
  leave?(seen: boolean): void;
}

/** It fades after so many milliseconds. */
function fade({ turns }: GameUi, slip: HTMLElement, shown: number, { stays, leave: left }: Manner): void {
  const laid = performance.now();
  const gone = new AbortController();
  // He leaves for his other city, where he needn't read it again.
  const leavePage = (): void => {
    if (!document.hidden && performance.now() - laid >= READ_MS) left?.(true);
  };
  const leave = (ms: number, watched = true): void => {
    if (left && watched) addEventListener('pagehide', leavePage, { signal: gone.signal });
    setTimeout(() => {
      // An answer to a press has lain on it: it waits until both have been read.
      const more = left && slip.isConnected ? turns.slipAt - performance.now() : 0;
      if (more > 0) return leave(more, watched);
      gone.abort();
      slip.style.opacity = '0';
      left?.(!document.hidden && (watched || slip.isConnected));
      setTimeout(() => slip.remove(), FADE_MS);
    }, ms);
  };
  if (!stays) {
    leave(shown);
    return;
  }
  const back = new AbortController();
  const played = (): void => {
    back.abort();
    const past = performance.now() - laid;
    leave(Math.max(SHOWN_MS, shown - past), past < WATCHES_MS);
  };
  // Escape leads out of the map, too.
  for (const kind of ['pointerdown', 'keydown'] as const) {
    addEventListener(kind, played, { capture: true, signal: back.signal });
  }
}

/** A slip of paper at the bottom of the screen that answers what the player did. */
export function showToast(
  ui: GameUi,
  text: string,
  kind: ToastKind = '',
  action?: ToastAction,
  gains: readonly Gain[] = [],
  manner: Manner = {},
): void {
  if (kind === 'err') {
    action ??= zoneAction(ui, text);
    playCue('error');
  }
  const slip = document.createElement('div');
  const told = manner.leave && 'news';
  slip.className = ['toast', kind, action && 'act', gains.length && 'got', told].filter(Boolean).join(' ');
  slip.textContent = text;
  slip.append(...gains.map(gainChip));
  if (action) {
    const link = document.createElement('span');
    link.className = 'lnk';
    link.textContent = action.label;
    slip.append(link);
    // Each is a button of its own: what one of them has asked of the server holds up no other.
    slip.dataset['slip'] = text;
    const pressed = (): void => {
      slip.remove();
      manner.leave?.(true);
      runAction(ui, action);
    };
    onPress(slip, 'slip', pressed);
  }
  // He has had the time to read the last one. An answer only covers it for a moment.
  const under = ui.toasts.querySelector('.news');
  if (told) under?.remove();
  ui.toasts.append(slip);
  ui.onScreen.fresh = true;
  // Small talk gives up its place at once.
  ui.feed.hidden = true;
  const won = gains.length && WON_MS + GAIN_MS * gains.length;
  while (ui.toasts.childElementCount > MOST) ui.toasts.querySelector(':scope > :not(.news)')?.remove();
  // Whoever has read of something to be done has to find its button, too.
  const acts = told && action && LETTER_MS * text.length > ACTION_SHOWN_MS ? READ_MS : 0;
  const reads = Math.max(told ? READ_MS : SHOWN_MS, LETTER_MS * text.length) + won + acts;
  slipLaid(ui.turns, performance.now(), action !== undefined, under && !told ? reads + READ_MS : reads);
  fade(ui, slip, action ? ACTION_SHOWN_MS : reads, manner);
}
