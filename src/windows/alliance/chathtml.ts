/*
 * Turns the state of a chat panel into markup: a frame that is set when the panel is built, and
 * the parts within it that change. chatHtml gives each part under the class of its element in the
 * frame, and the panel replaces those whose text differs from what it has shown last. Nothing here
 * changes the panel or its host; both are just read. A tap finds its way back through an action
 * name and a value on the button, which the panel looks up among its own actions, so a name
 * changed here has to change there, too.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { DAY_MS, MINUTE_MS } from '../../core/spans';
import { chatRow } from '../../core/tables/tellers';
import { clockText, durationText, momentFormat, timeText } from '../../core/timefmt';
import { signUpOpen } from '../../game/online/entry';
import { CHAT_TEXT_MAX, type ChatMessage } from '../../net/records/chat';
import type { FieldEntry } from '../../net/records/pvp';
import { badgeHtml, splitEmoji, textButton } from '../kit/kit';
import { joinEnds, joinFault } from '../war/war';
import type { ChatPanel } from './chat';
import { CHAT_CATEGORIES, helpTarget, rallyTarget, sysText } from './systext';
import type { Unsaid } from './unsaid';
import { isStaff } from './view';

/** The chat as markup: what never changes, and the parts that do. */

export const CHANNELS = ['w', 'a', 'p'] as const;
/** A mute that lasts longer is for good. */
const FOREVER_MS = 365 * DAY_MS;
/**
 * Each needs a text under ally.quick. The button carries the key, and the panel translates it when
 * tapped, so the line goes out in the language of the sender.
 */
const QUICK = ['hi', 'thanks', 'coming', 'gg', 'gl', 'wait', 'sorry', 'bye'] as const;
const EMOJI = ['👍', '❤️', '😂', '😮', '😢', '🔥', '⚔️', '🎉'] as const;
/**
 * The panel takes 'other' for a value that it doesn't find here.
 */
export const REASONS = ['abuse', 'harass', 'hate', 'spam', 'other'] as const;

/**
 * Exactly 365 days are still told as a time, one millisecond more is for good. What is left is
 * never shown as less than a minute: 20 seconds become one minute, and so does an end that has
 * passed or is 0.
 */
export function muteText(until: number, now: number) {
  if (until - now > FOREVER_MS) return t('ally.mute.perm');
  return t('ally.mute.until', { time: durationText(Math.max(MINUTE_MS, until - now)) });
}

/**
 * The type matters for the smiley button, which stands inside the form: without it, a tap would
 * submit the line.
 */
const button = (action: string, value: string | number, label: string, cls = 'sm', title = ''): string =>
  textButton('y', action, value, label, { cls, title, attrs: ' type="button"' });

/**
 * The classes are the keys of chatHtml, and the panel finds its field by the name msg. The field
 * belongs to none of the changing parts, so drawing them anew leaves alone what he is typing.
 */
export function CHAT_PARTS(): string {
  const words = QUICK.map((id) => button('qsend', `ally.quick.${id}`, t(`ally.quick.${id}`)));
  const faces = EMOJI.map((emoji) => button('qemo', emoji, emoji));
  return `<header><div class="chead cxtabs"></div><span class="cgear"></span><button class="mclose" data-y="chatClose" title="${esc(t('ui.common.close'))}">✕</button></header>
    <div class="cfilt"></div><div class="cpin"></div><div class="clist"></div><div class="cpick"></div><div class="cnote"></div>
    <div class="cquick"><div>${words.join('')}</div><div>${faces.join('')}</div></div>
    <form><span class="cto"></span>${button('quick', '', '😊', '', t('ally.quick.btn'))}<input name="msg" maxlength="${CHAT_TEXT_MAX}" autocomplete="off" placeholder="${esc(t('ally.chat.ph'))}"><button class="btn gold" aria-label="${esc(t('ally.chat.btn'))}">➤</button></form>`;
}

const tabsHtml = (chat: ChatPanel): string =>
  CHANNELS.map((id) => {
    const [icon, text] = splitEmoji(t(`ally.chat.${id}`));
    const on = id === chat.ch;
    // The open channel shows no number, as its lines are in view.
    const dot = on ? '' : badgeHtml(chat.unread(id));
    return `<button${on ? ' class="on"' : ''} data-y="ch" data-v="${id}"><i>${icon}</i>${text}${dot}</button>`;
  }).join('');

function gearHtml({ filtOpen, hide }: ChatPanel): string {
  // The gear stays lit while something is hidden, also with the filter closed.
  const cls = filtOpen || hide.size ? 'cxi on' : 'cxi';
  return `<button class="${cls}" data-y="filt" title="${esc(t('ally.chat.filter'))}">⚙</button>`;
}

/**
 * The set holds what is hidden, so a button is on when its kind is missing from it.
 */
function filterHtml({ filtOpen, hide }: ChatPanel): string {
  if (!filtOpen) return '';
  const kinds = CHAT_CATEGORIES.map(
    (id) =>
      `<button class="${hide.has(id) ? '' : 'on'}" data-y="fcat" data-v="${id}" aria-pressed="${!hide.has(id)}">${t(`ally.chat.f.${id}`)}</button>`,
  );
  return `<small>${t('ally.chat.fTitle')}</small><div class="seg">${kinds.join('')}</div>`;
}

function pinHtml({ ch, host }: ChatPanel): string {
  const { ally } = host.ally();
  if (ch !== 'a' || !ally?.pin) return '';
  const off = isStaff(ally.role) ? button('unpin', '', '✕', 'sm', t('ally.unpin')) : '';
  return `<p>📌 <b>${esc(ally.pin.name)}</b> ${esc(ally.pin.text)}</p>${off}`;
}

// Lines

const dayText = momentFormat({ day: 'numeric', month: 'short' });

/**
 * The day appears from twelve hours on, whatever the calendar says: a line from last night, eleven
 * hours old, shows its time alone.
 */
const chatTime = (ms: number, now: number): string =>
  `<small>${now - ms < DAY_MS / 2 ? '' : `${dayText(ms)} `}${timeText(ms)}</small>`;

/**
 * The name travels along because the panel keeps it with the tapped lord. Without a line, data-m
 * is left out, and the panel takes that for 0.
 */
const nameLink = (id: number, name: string, msg = 0): string =>
  `<a role="button" tabindex="0" data-y="name" data-v="${id}" data-n="${esc(name)}"${msg ? ` data-m="${msg}"` : ''}>${esc(name)}</a>`;

function playerLine({ host }: ChatPanel, line: ChatMessage): string {
  const { id, ch, from = 0, name = '?', tag, st = 0, af, to = 0, toName, time, text } = line;
  const mine = from === host.me();
  // Only st 1 to 4 give a class: his own line with st 2 becomes 'cm mine st2'.
  const cls = ['cm', mine && 'mine', st > 0 && st < 5 && `st${st}`, af && 'af'].filter(Boolean).join(' ');
  const mark = `${af ? '🌠 ' : ''}${tag ? `[${esc(tag)}] ` : ''}`;
  // The link to the receiver carries no line, since the line isn't his: a report from there names
  // none, and a receiver of 0 can't be picked.
  const toWhom = ch === 'p' ? ` → ${nameLink(to, toName ?? '?')}` : '';
  // By this id the panel finds the first new line when it scrolls back.
  return `<div class="${cls}" id="cm${ch}${id}"><b>${mark}${nameLink(from, name, id)}${toWhom}</b> ${esc(text)} ${chatTime(time, host.now())}</div>`;
}

/** Lines about the Sky Keeps after which there is something to do there. */
const KEEP_CALLS: ReadonlySet<string> = new Set(
  ['muster', 'plan', 'pactOffer', 'gateThem', 'zoneLost', 'delveIn', 'raided', 'raidWon', 'raidHeld'].map(
    (line) => `keep.sys.${line}`,
  ),
);

/** The declared battle of which a line speaks. */
const battleOf = (fields: readonly FieldEntry[], { at, hl = -1, tag }: NonNullable<ChatMessage['args']>) =>
  fields.find((one) => {
    // The tag may be that of either side. A line without one becomes the word 'undefined', which
    // doesn't equal a missing tag.
    const war = one.kind === 'war' && [one.a.tag, one.b?.tag].includes(String(tag));
    // The hour and the hill must both fit; a line without a hill counts as -1.
    return one.state === 'open' && one.at === at && one.hill === hl && (one.kind === 'hill' || war);
  });

function lineButtons({ host }: ChatPanel, line: ChatMessage): string {
  const { sys, args = {} } = line;
  const war = host.war();
  const buttons: string[] = [];
  const rallies = sys === 'ally.sys.rally';
  // Looked up in the war as it is now, so an old line loses its button once the rally is gone.
  const rally = rallies ? war?.rallies?.find(({ id }) => id === args['id']) : undefined;
  if (war && rally && !joinFault(rally, war, host.now())) {
    const until = t('ally.rally.by', { at: clockText(joinEnds(rally)) });
    buttons.push(`${button('joinRally', rally.id, t('ally.rally.join'), 'sm gold')} <small>${until}</small>`);
  }
  const target = rallies ? rallyTarget(line, war) : sys === 'hunt.sys.open' ? rallyTarget(line, null) : null;
  if (target) {
    const { city, boss, nest } = target;
    // Compared with undefined, so that a 0 is passed on as well.
    const more = `${boss === undefined ? '' : ` data-w="${boss}"`}${nest === undefined ? '' : ` data-k="${nest}"`}`;
    buttons.push(`<button class="btn sm" data-y="akin" data-v="${city}"${more}>🧭 ${t('ally.akin')}</button>`);
  }
  const help = helpTarget(line, host.ally(), host.me(), host.now());
  if (help) buttons.push(button('help', help, `🤝 ${t('ally.helpTitle')}`, 'sm green'));
  // A missing number becomes NaN, which isn't above 0, so there is no button.
  if ((sys === 'pvp.sys.start' || sys === 'pvp.sys.hillStart') && Number(args['fid']) > 0) {
    buttons.push(button('field', Number(args['fid']), `👁️ ${t('pvp.watch')}`));
  }
  if (chatRow(sys) === 'call' && host.grown() && signUpOpen(Number(args['at']), host.now())) {
    // When no battle fits, 0 opens the list for whichever he wants, under the label for somebody
    // who has given no heroes.
    const { id = 0, my = [] } = battleOf(host.fields(), args) ?? {};
    const label = my.length ? `✏️ ${t('pvp.f.signEdit', { n: my.length })}` : t('pvp.f.sign');
    buttons.push(button('sign', id, label, my.length ? 'sm' : 'sm gold'));
  }
  if (sys && KEEP_CALLS.has(sys)) buttons.push(button('keep', 0, t('pvp.tab.keep')));
  return buttons.join('');
}

function lineHtml(chat: ChatPanel, line: ChatMessage): string {
  if (!line.sys) return playerLine(chat, line);
  const text = sysText(line);
  // A line without a text vanishes, and isn't counted among the hidden ones either.
  if (!text) return '';
  const { ch, id, time } = line;
  return `<div class="cm sys" id="cm${ch}${id}">${text} ${chatTime(time, chat.host.now())} ${lineButtons(chat, line)}</div>`;
}

/** It stands where it will stand once everybody has heard it. */
function unsaidLine({ ref, text, dm, back }: Unsaid): string {
  const toWhom = dm ? `<b>→ ${esc(dm.name)}</b> ` : '';
  // It has no id from the server yet, so its ref stands in; back tells a line that didn't get
  // through from one still on its way.
  return `<div class="cm mine unsaid" id="cm${esc(ref)}">${toWhom}${esc(text)} <small>${t(back ? 'ally.chat.unsent' : 'ally.chat.sending')}</small></div>`;
}

function listHtml(chat: ChatPanel): string {
  const { ch, lines, host } = chat;
  const unsaid = chat.unsaid.lines.filter((line) => line.ch === ch).map(unsaidLine);
  const shown = lines[ch].filter((line) => chat.shows(line));
  // Of ten lines with three in a hidden category, the link says 3. Its value 1 opens the filter
  // and never closes it, unlike the gear.
  const hidden = lines[ch].length - shown.length;
  const more = hidden
    ? `<p class="muted"><a role="button" tabindex="0" data-y="filt" data-v="1">⚙️ ${t('ally.chat.fHidden', { n: hidden })}</a></p>`
    : '';
  const none = ch === 'a' && !host.ally().ally ? 'ally.chat.noAlly' : ch === 'p' ? 'ally.chat.noDm' : 'ally.chat.empty';
  const said = shown.map((line) => lineHtml(chat, line));
  // The note for an empty channel also appears when everything is hidden, below the link that says
  // how much.
  const list = [...said, ...unsaid].join('') || `<p class="muted">${t(none)}</p>`;
  return `<p class="muted">${t('ally.chat.rules')}</p>${more}${list}`;
}

// The lord whose name was tapped

function pickHtml({ pick, reporting, ch, host }: ChatPanel): string {
  if (!pick) return '';
  const name = esc(pick.name);
  // The reasons take the place of the other buttons; pickReport leads both there and back, as it
  // switches over each time.
  if (reporting) {
    const reasons = REASONS.map((id) => button('report', id, t(`ally.report.${id}`)));
    return `<b>${t('ally.report.title', { name })}</b><div class="acts">${reasons.join('')}${button('pickReport', '', t('net.back'))}</div><small>${t('ally.report.note')}</small>`;
  }
  const { blocked, ally } = host.ally();
  // For a blocked lord, writing and befriending are left out and unblocking takes the place of
  // blocking, but he can still be reported.
  const shut = blocked.some(({ id }) => id === pick.id);
  const staff = ally && isStaff(ally.role);
  const member = ally?.members.some(({ id }) => id === pick.id);
  const buttons = [
    shut ? '' : button('pickDm', '', `✉️ ${t('ally.dm')}`),
    shut ? button('pickUnblock', '', t('ally.unblock')) : button('pickBlock', '', t('ally.block')),
    shut ? '' : button('pickFriend', '', t('fr.pick.add')),
    button('pickReport', '', t('ally.report.btn')),
    staff && !member ? button('pickInvite', '', t('ally.inviteBtn')) : '',
    staff && ch === 'a' && pick.msg ? button('pickPin', '', t('ally.pin')) : '',
    button('pickClose', '', '✕', 'sm', t('ui.common.close')),
  ];
  return `<b>${name}</b><div class="acts">${buttons.join('')}</div>`;
}

/** The parts that change, by the class of their element. */
export function chatHtml(chat: ChatPanel): Readonly<Record<string, string>> {
  const { ch, dm, chosen, host } = chat;
  const { muted = 0 } = host.ally();
  const now = host.now();
  // A part with nothing to show must be an empty text and not be left out: the panel goes through
  // the keys that it gets, and a missing one would keep its old markup.
  return {
    chead: tabsHtml(chat),
    cgear: gearHtml(chat),
    cfilt: filterHtml(chat),
    cpin: pinHtml(chat),
    clist: listHtml(chat),
    cpick: pickHtml(chat),
    cnote: muted > now ? `🔇 ${muteText(muted, now)}` : '',
    cto: ch === 'p' && dm ? `→ ${esc(dm.name)} ${chosen ? button('dmClear', '', '✕') : ''}` : '',
  };
}
