import { lordPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t, UI_LANG } from '../../core/i18n';
import { percent } from '../../core/math';
import { GOODS } from '../../core/tables/goods';
import { agoText, clockText, playedText } from '../../core/timefmt';
import { CARAVAN_MINUTES, CARAVANS_MAX } from '../../game/online/war';
import { CARAVAN_ROB_SHARE, FRIEND_GOLD_CAP, FRIEND_GOLD_TAKEN } from '../../game/town/newage';
import { type Friend, type FriendsInfo, GOODS_A_DAY } from '../../net/records/friends';
import {
  type ButtonOptions,
  cxChip,
  cxDesc,
  cxHead,
  cxLine,
  cxLines,
  cxWinTop,
  sureLabel,
  textButton,
} from '../kit/kit';
import { inPlace } from '../kit/places';
import type { FriendsWindow, SendForm } from './friends';

/** The markup of the friends' window, in both layouts. */

type Request = FriendsInfo['inc'][number];

const button = (action: string, value: string | number, label: string, o: ButtonOptions = {}): string =>
  textButton('f', action, value, label, { cls: 'sm', ...o });

const TITLE = (): string => `👥 ${t('fr.title')}`;

/** Those who are here first, then by when they were. */
const inOrder = (friends: readonly Friend[]): Friend[] =>
  [...friends].sort(
    (a, b) => Number(b.online) - Number(a.online) || b.seen - a.seen || a.name.localeCompare(b.name, UI_LANG),
  );

const nameOf = ({ name, tag }: Friend): string => `${tag ? `<small>[${esc(tag)}]</small> ` : ''}${esc(name)}`;

function statLine({ online, seen, hall, lk }: Friend, now: number): string {
  const here = online ? t('fr.online') : seen ? t('fr.seen', { ago: agoText(now - seen) }) : t('fr.seenNever');
  return [
    t('fr.stat', { hall }),
    lk > 0 ? `<span title="${t('fr.likes', { n: lk })}">❤️ ${fmtNum(lk)}</span>` : '',
    here,
  ]
    .filter(Boolean)
    .join(' · ');
}

function giftButton({ busy, info }: FriendsWindow, { id, gifted }: Friend): string {
  const left = info?.giftsLeft ?? 0;
  if (gifted) return button('gift', id, `✓ ${t('fr.gifted')}`, { dis: t('fr.err.gifted') });
  return button('gift', id, `🎁 ${t('fr.gift')}`, {
    cls: 'sm gold',
    title: t('fr.giftT', { left }),
    dis: (left <= 0 && t('fr.err.daily')) || busy,
  });
}

function friendButtons({ busy, armed, host }: FriendsWindow, { id, rl }: Friend): string {
  const sure = armed === String(id);
  const caravans = rl && host.own().cash[1] !== null;
  const remove = `✖ ${t('fr.remove')}`;
  return [
    button('visit', id, `👁️ ${t('fr.visit')}`, { title: t('fr.visitT') }),
    button('sendform', id, `📦 ${t(caravans ? 'fr.sendAny' : 'fr.send')}`, { title: t('fr.sendT'), dis: busy }),
    button('dm', id, `✉️ ${t('fr.dm')}`),
    button('map', id, `🧭 ${t('fr.map')}`),
    button('remove', id, sure ? sureLabel(t('fr.sure'), remove) : remove, {
      cls: sure ? 'sm red' : 'sm',
      dis: busy,
      sure,
    }),
  ].join('');
}

function friendRow(win: FriendsWindow, friend: Friend, words: boolean): string {
  const { id, name, online, face } = friend;
  const open = win.opened === id;
  const dot = `<i class="adot${online ? ' on' : ''}"></i>`;
  const lord = words ? '' : lordPicture(face, '', online ? '' : 'away');
  const more = button('more', id, open ? '▴' : '…', {
    cls: open ? 'sm on' : 'sm',
    title: t('ally.more', { name: esc(name) }),
  });
  const row = cxLine(
    lord || (online ? '🟢' : '⚪'),
    (lord && dot) + nameOf(friend),
    statLine(friend, win.host.now()),
    giftButton(win, friend) + more,
  );
  return open ? `${row}<div class="appmore"><div class="acts">${friendButtons(win, friend)}</div></div>` : row;
}

function requestRow(win: FriendsWindow, { id, name, time, face }: Request, incoming: boolean): string {
  const dis = win.busy;
  const buttons = incoming
    ? button('accept', id, t('fr.accept'), { cls: 'sm gold', dis }) + button('decline', id, t('fr.decline'), { dis })
    : button('cancel', id, t('fr.cancel'), { dis });
  const ago = agoText(win.host.now() - time);
  return cxLine(lordPicture(face, incoming ? '📩' : '📨'), esc(name), ago, buttons, incoming ? 'on' : '');
}

function requests(win: FriendsWindow, list: readonly Request[], incoming: boolean): string {
  if (!list.length) return '';
  const head = cxHead(t(incoming ? 'fr.req.in' : 'fr.req.out', { n: list.length }));
  return head + cxLines(list.map((request) => requestRow(win, request, incoming)));
}

const addRow = ({ busy }: FriendsWindow): string =>
  `<div class="fradd"><input id="frname" maxlength="24" autocomplete="off" placeholder="${esc(t('fr.add.ph'))}" title="${esc(t('fr.add.title'))}">${button('add', '', `➕ ${t('fr.add.btn')}`, { cls: 'gold', dis: busy })}</div>`;

// The present

/** What was typed into the form so far; on its way nothing of it can be lost any more. */
const typedValue = ({ busy }: FriendsWindow, typed = ''): string => `value="${esc(typed)}"${busy ? '' : ' data-typed'}`;

function realmButtons(win: FriendsWindow, form: SendForm, w: 0 | 1): string {
  const shut = !win.realmOpen(form);
  const old = button('frw', 0, t('fr.send.old'), { cls: w === 0 ? 'sm on' : 'sm' });
  const fresh = button('frw', 1, `${t('fr.send.new')} 🐫`, {
    cls: w === 1 ? 'sm on' : 'sm',
    dis: shut,
    title: shut ? t('fr.send.newOff') : '',
  });
  return `${cxHead(t('fr.send.realm'))}<div class="seg">${old}${fresh}</div>`;
}

function goodsFields(win: FriendsWindow, form: SendForm): string {
  const stock = win.host.own().goods;
  const held = GOODS.filter(({ id }) => (stock[id] ?? 0) >= 1);
  if (!held.length) return `<p class="muted">${t('fr.send.nogoods')}</p>`;
  return cxLines(
    held.map(({ id, icon, name }) => {
      const n = Math.floor(stock[id] ?? 0);
      const field = `<input id="frg-${id}" inputmode="numeric" autocomplete="off" placeholder="0" ${typedValue(win, form.goods[id])} aria-label="${esc(name)}">`;
      return cxLine(icon, esc(name), t('fr.send.have', { n: fmtNum(n) }), field);
    }),
  );
}

/** When a caravan would be there that leaves now. */
function roadText({ info, host }: FriendsWindow, { id, name }: SendForm): string {
  const road = info?.roads?.[id];
  if (!road) return t('car.send.roads', CARAVAN_MINUTES);
  return t('car.send.road', { name: esc(name), time: playedText(road / 1000), at: clockText(host.now() + road) });
}

function formHtml(win: FriendsWindow, form: SendForm): string {
  const words = { name: esc(form.name) };
  const w = win.realmOf(form);
  const cash = Math.floor(win.host.own().cash[w] ?? 0);
  const left = t('fr.send.left', { left: fmtNum(win.goldLeft(w)), max: fmtNum(FRIEND_GOLD_CAP[w]) });
  const title = form.ally ? `🐫 ${t('car.send.title', words)}` : `🎁 ${t('fr.send.title', words)}`;
  const go = w === 1 ? `🐫 ${t('car.send.go')}` : `🎁 ${t('fr.send.go')}`;
  const takes = t('fr.send.takes', { n: FRIEND_GOLD_TAKEN[w] });
  const dis = win.busy;
  return [
    `<p><b>${title}</b></p><p class="muted">${t(form.ally ? 'car.send.desc' : 'fr.send.desc', words)} ${takes}</p>`,
    form.ally ? '' : realmButtons(win, form, w),
    cxHead(`💰 ${t('fr.send.gold')}`, `<small>${left} · ${t('fr.send.cash', { n: fmtNum(cash) })}</small>`),
    `<div class="fradd"><input id="frgold" inputmode="numeric" autocomplete="off" placeholder="0" ${typedValue(win, form.gold)} aria-label="${esc(t('fr.send.gold'))}">${button('frall', '', t('fr.send.all'), { cls: '' })}</div>`,
    w === 1
      ? `<p class="muted">🐫 ${roadText(win, form)} ${t('car.send.note', { pct: percent(CARAVAN_ROB_SHARE), n: CARAVANS_MAX })}</p>`
      : '',
    cxHead(t('fr.send.goods'), `<small>${t('fr.send.each', { n: GOODS_A_DAY })}</small>`),
    goodsFields(win, form),
    `<div class="acts">${button('sendback', '', t('fr.send.back'), { cls: '', back: true })}${button('dosend', '', go, { cls: 'gold', dis: (win.isEmpty(form) && t('fr.err.empty')) || dis })}</div>`,
  ].join('');
}

// Both layouts

const missing = ({ failed }: FriendsWindow): string =>
  failed ? `<p class="bad">${t('fr.listErr')}</p>` : `<p class="muted">${t('fr.loading')}</p>`;

function listHtml(win: FriendsWindow, info: FriendsInfo, words: boolean): string {
  const friends = inPlace(win.places, inOrder(info.friends)).map((friend) => friendRow(win, friend, words));
  return friends.length ? cxLines(friends) : `<p class="muted">${t('fr.none')}</p>`;
}

export function friendsHtml(win: FriendsWindow): string {
  const { info, form } = win;
  const close = `<div class="acts">${button('close', '', t('fr.close'), { cls: '' })}</div>`;
  const head = `<h2>${TITLE()}</h2>`;
  if (form) return head + formHtml(win, form);
  const about = `<p class="muted">${t('fr.desc')}</p>`;
  if (!info) return head + about + missing(win) + close;
  const count = cxHead(
    t('fr.count', { n: info.friends.length, max: info.max }),
    `<small>${t('fr.giftsLeft', { n: info.giftsLeft })}</small>`,
  );
  return `${head}${about}${requests(win, info.inc, true)}${count}${listHtml(win, info, true)}${requests(win, info.out, false)}${cxHead(t('fr.add.title'))}${addRow(win)}${close}`;
}

export function friendCardsHtml(win: FriendsWindow): string {
  const { info, form } = win;
  const n = info?.friends.length ?? 0;
  const chips = info
    ? [
        cxChip('👥', `${n}/${info.max}`, t('fr.count', { n, max: info.max })),
        cxChip('🎁', t('fr.giftsToday', { n: info.giftsLeft }), t('fr.giftsLeft', { n: info.giftsLeft })),
        info.inc.length ? cxChip('📩', info.inc.length, t('fr.req.in', { n: info.inc.length }), 'on') : '',
      ].join('')
    : '';
  const head = cxWinTop(TITLE(), chips, 'f');
  if (form) return head + formHtml(win, form);
  const about = cxDesc(t('fr.desc'));
  if (!info) return head + about + missing(win);
  return `${head}${about}${addRow(win)}${requests(win, info.inc, true)}${listHtml(win, info, false)}${requests(win, info.out, false)}`;
}
