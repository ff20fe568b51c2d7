import { esc } from '../core/esc';
import { NUM_LOCALE, t } from '../core/i18n';
import { callOp } from '../net/api';
import { writeDraft } from '../net/drafts';
import { FEEDBACK_A_DAY, FEEDBACK_LENGTH, type FeedbackAnswer, type FeedbackMessage } from '../net/records/feedback';
import { pageClock } from '../net/serverclock';
import { tipped } from './kit/kit';
import { refusalText } from './kit/refusals';
import { typedText } from './kit/typed';

/** Ideas, faults and remarks for the developers, and what they answered. What is typed outlives the window, and its page. */

const FEEDBACK_CATS = { idea: '💡', bug: '🐞', bal: '⚖️', other: '💬' } as const;
type Category = keyof typeof FEEDBACK_CATS;
const STATE_ICONS: Readonly<Record<string, string>> = { new: '📨', seen: '👁️', plan: '🗓️', done: '✅', no: '🚫' };

/** The form is drawn anew when the list has failed to come, and must not ask again at once. */
const RETRY_MS = 10_000;

const DRAFT = 'feedback';

const state = {
  cat: 'idea' as Category,
  /** Null before the form was shown. */
  text: null as string | null,
  busy: false,
  left: FEEDBACK_A_DAY,
  list: null as readonly FeedbackMessage[] | null,
  loading: false,
  stale: false,
  failedAt: 0,
  err: '',
};

const isCategory = (cat: string): cat is Category => Object.hasOwn(FEEDBACK_CATS, cat);
const length = (): number => (state.text ?? '').trim().length;
/** Why it can't be sent yet; empty when it can. */
function sendBlock() {
  if (state.left <= 0) return refusalText('feedback', 'day');
  return length() < FEEDBACK_LENGTH.least ? refusalText('feedback', 'short') : '';
}
const canSend = (): boolean => !state.busy && !sendBlock();
const counter = (): string => `${length()} / ${FEEDBACK_LENGTH.most}`;
const date = (ms: number): string => new Date(ms).toLocaleDateString(NUM_LOCALE, { day: 'numeric', month: 'short' });
const deviceInfo = (): string => `${navigator.userAgent} · ${screen.width}×${screen.height}`;

function messageHtml({ cat, state: how, time, text, reply, rtime }: FeedbackMessage): string {
  const icon = isCategory(cat) ? FEEDBACK_CATS[cat] : '💬';
  const known = Object.hasOwn(STATE_ICONS, how) ? how : 'new';
  const answer = reply
    ? `<div class="fbre"><b>${t('fb.reply')}</b>${rtime ? ` <small>${date(rtime)}</small>` : ''}<p>${esc(reply)}</p></div>`
    : '';
  return `<div class="fbit"><header>${icon} ${t(`fb.cat.${isCategory(cat) ? cat : 'other'}`)}<span class="fbst fb-${known}">${STATE_ICONS[known]} ${t(`fb.state.${known}`)}</span><small>${date(time)}</small></header><p class="fbtx">${esc(text)}</p>${answer}</div>`;
}

const rested = (): boolean => pageClock() - state.failedAt > RETRY_MS;

function listHtml(): string {
  // It is asked for as soon as the form stands.
  if (!state.list) return `<p class="muted">${t(state.loading || rested() ? 'fb.loading' : 'fb.listErr')}</p>`;
  return state.list.length ? state.list.map(messageHtml).join('') : `<p class="muted">${t('fb.none')}</p>`;
}

export function feedbackHtml(): string {
  state.text ??= typedText(DRAFT);
  const cats = Object.entries(FEEDBACK_CATS).map(([id, icon]) => {
    const on = id === state.cat ? ' class="on" disabled' : '';
    return `<button${on} data-act="fbCat" data-v="${id}">${icon} ${t(`fb.cat.${id}`)}</button>`;
  });
  const left = state.left > 0 ? t('fb.left', { n: state.left }) : t('fb.dayFull', { n: FEEDBACK_A_DAY });
  const send = `<button class="btn gold fbSend" data-act="fbSend"${tipped('', sendBlock() || state.busy)}>${t(state.busy ? 'fb.sending' : 'fb.send')}</button>`;
  return [
    `<p class="snote">${t('fb.intro')}</p><div class="seg fbcats">${cats.join('')}</div>`,
    `<textarea class="fbText" data-draft="${DRAFT}" rows="6" maxlength="${FEEDBACK_LENGTH.most}" placeholder="${esc(t(`fb.ph.${state.cat}`))}">${esc(state.text)}</textarea>`,
    `<div class="fbbar"><span class="fbCnt">${counter()}</span><small>${left}</small>${send}</div>`,
    state.err && `<div class="fberr bad">${state.err}</div>`,
    `<h3>📜 ${t('fb.mine')}</h3><div class="fblist">${listHtml()}</div>`,
  ].join('');
}

function take({ list, left }: FeedbackAnswer): void {
  state.list = list;
  state.left = left;
}

async function fetchList(render: () => void): Promise<void> {
  state.loading = true;
  state.stale = false;
  const answer = await callOp('feedback', 'list', { dev: deviceInfo() });
  state.loading = false;
  if (answer.ok) take(answer);
  else state.failedAt = pageClock();
  render();
}

/** Wires the form after its markup was written; `caret` is where the player was typing. */
export function bindFeedback(root: Element, render: () => void, caret: { at: number } | null): void {
  const box = root.querySelector<HTMLTextAreaElement>('.fbText');
  box?.addEventListener('input', () => {
    state.text = box.value;
    const shown = root.querySelector('.fbCnt');
    if (shown) shown.textContent = counter();
    const send = root.querySelector<HTMLButtonElement>('.fbSend');
    if (!send) return;
    send.disabled = !canSend();
    send.title = sendBlock();
  });
  if (box && caret) {
    box.focus();
    box.setSelectionRange(caret.at, caret.at);
  }
  if ((!state.list || state.stale) && !state.loading && rested()) void fetchList(render);
}

/** The player has just turned to it: there may be an answer by now, and a new day has messages of its own. */
export const renewFeedback = (): void => {
  state.stale = true;
};

export function chooseFeedback(cat: string): void {
  if (isCategory(cat)) state.cat = cat;
}

export async function sendFeedback(ctx: string, done: (sent: boolean) => void): Promise<void> {
  if (state.busy || length() < FEEDBACK_LENGTH.least) return;
  state.busy = true;
  state.err = '';
  const text = state.text ?? '';
  const answer = await callOp('feedback', 'send', { cat: state.cat, text, dev: deviceInfo(), ctx });
  state.busy = false;
  if (answer.ok) {
    // What was typed while it was on its way stays.
    if (state.text === text) {
      state.text = '';
      writeDraft(DRAFT, null);
    }
    take(answer);
    done(true);
    return;
  }
  const code = answer.err ?? '';
  if (code === 'day') state.left = 0;
  state.err = refusalText('feedback', code);
  done(false);
}
