import { runnerPicture } from '../../art/pictures/lord';
import { HUNT_LEAD } from '../../core/calendar';
import { esc } from '../../core/esc';
import { capital, fmtNum, fmtPct, inWords, t } from '../../core/i18n';
import { regionList } from '../../core/map/regions';
import { MINUTE_MS } from '../../core/spans';
import { clockText, fmtLeft } from '../../core/timefmt';
import {
  kindName,
  kindPoints,
  nextChest,
  RACE_CHAMP_REWARD,
  RACE_CHEST_ICONS,
  RACE_CHEST_POINTS,
  RACE_CHEST_REWARDS,
  RACE_DAY_LEAST,
  RACE_DAY_PLACES,
  RACE_KINDS,
  RACE_SLOT_REWARDS,
  RACE_THEME_ICON,
  RACE_THEMES,
  type RaceKindId,
  type RaceSlot,
  raceDayReward,
  raceKinds,
  raceSlot,
  SLOTS_A_DAY,
  slotsOfDay,
  themeName,
} from '../../game/online/race';
import type { RaceBoard, RaceRecord } from '../../net/records/race';
import type { EventEntry } from '../dialogs/evententry';
import {
  barHtml,
  cxChip,
  cxDesc,
  cxHead,
  cxLine,
  cxLines,
  cxRankLine,
  cxTabs,
  cxWinTop,
  MEDALS,
  muted,
  plainText,
} from '../kit/kit';
import { button } from '../selection/parts';
import type { RaceHost, RaceWindow } from './race';

/** The markup of the Realm Race, in both layouts. */

const TITLE = (): string => `🏁 ${t('race.title')}`;

/** The slot that is running, and what the lord has in it: a record of an earlier one counts for nothing. */
interface Now {
  readonly slot: RaceSlot;
  readonly points: number;
  readonly got: number;
  readonly kinds: Readonly<Record<string, number>>;
}

function nowOf(me: RaceRecord, now: number): Now {
  const slot = raceSlot(now);
  const current = me.n === slot.n;
  return { slot, points: current ? me.pts : 0, got: current ? me.got : 0, kinds: current ? me.kinds : {} };
}

function pointsText({ day, ally }: RaceRecord, points: number): string {
  const parts = [t('race.myPts', { n: fmtNum(points) }), t('race.dayPts', { n: fmtNum(day) })];
  if (ally !== undefined) parts.push(t('race.allyPts', { n: fmtNum(ally) }));
  return parts.join(' · ');
}

/** What keeps the lord from points in this slot. */
function shutNote({ me, twoCities }: Pick<RaceHost, 'me' | 'twoCities'>, { theme }: RaceSlot) {
  if (theme === 'ally') return me()?.ally === undefined ? t('race.noAlly') : '';
  return theme === 'war' && !twoCities() ? t('race.noRealm') : '';
}

function champText({ champ }: RaceRecord, now: number): string {
  if (!champ || champ.until <= now) return '';
  return `<p>${t('race.champ', { name: esc(champ.name), time: fmtLeft(champ.until - now) })}</p>`;
}

/** What the week is about, while there is still something to be done about it. */
function weekText({ week }: RaceRecord): string {
  if (!week) return '';
  const { rank, pts, name = '', gap = 0 } = week;
  const key = rank === 0 ? 'race.week.lead' : rank > 1 ? 'race.week.ahead' : 'race.week.after';
  const near = name && t(key, { name: esc(name), n: fmtNum(gap) });
  const own = rank > 0 && t('race.week', { rank, n: fmtNum(pts) });
  return [own, near, t('race.week.prize')].filter(Boolean).join(' ');
}

function scheduleHtml(current: RaceSlot): string {
  const cells = slotsOfDay(current.day).map(({ n, start, end, theme }) => {
    const state = n === current.n ? ' class="on"' : n < current.n ? ' class="past"' : '';
    const time = clockText(start);
    const title = esc(`${time}–${clockText(end)} · ${themeName(theme)}`);
    return `<div${state} title="${title}"><i>${RACE_THEME_ICON[theme]}</i><b>${time}</b><small>${themeName(theme)}</small></div>`;
  });
  return `<div class="rcslots">${cells.join('')}</div>`;
}

function kindRow(id: RaceKindId, scored: number): string {
  const { icon, cap } = RACE_KINDS[id];
  const note = [t('race.cap', { n: fmtNum(cap) }), scored > 0 ? `✔ ${fmtNum(scored)}` : ''].filter(Boolean).join(' · ');
  return cxLine(icon, kindName(id), note, kindPoints(id), scored >= cap ? 'won' : '');
}

function chestRow(host: RaceHost, i: number, { points, got }: Now): string {
  const at = RACE_CHEST_POINTS[i] ?? 0;
  const open = (got & (1 << i)) !== 0;
  const state = open ? `✔ ${t('race.chest.got')}` : fmtPct(Math.floor(Math.min(1, points / at) * 100));
  const reward = host.reward(RACE_CHEST_REWARDS[i] ?? {});
  return cxLine(RACE_CHEST_ICONS[i] ?? '🎁', fmtNum(at), reward, state, open ? 'won' : '');
}
const chests = (host: RaceHost, now: Now): string =>
  cxLines(RACE_CHEST_POINTS.map((_, i) => chestRow(host, i, now))) +
  (host.twoCities() ? muted(`🏰 ${t('race.rw.old')}`) : '');

const themeText = (): string => `${t('race.off')} ${t('ui.common.notAway')}`;

function rulesText() {
  const words = {
    top: RACE_SLOT_REWARDS.length,
    day: RACE_DAY_PLACES,
    min: fmtNum(RACE_DAY_LEAST),
    bronze: fmtNum(RACE_CHEST_POINTS[0]),
  };
  return t('race.rules', words);
}

function rewardRows({ reward }: RaceHost): string {
  const slot = RACE_SLOT_REWARDS.map((one, i) => `${MEDALS[i]} ${reward(one)}`).join(' ');
  const day = `🥇 ${reward(raceDayReward(1))} 🥈🥉 ${reward(raceDayReward(2))} 4–${RACE_DAY_PLACES} ${reward(raceDayReward(4))}`;
  return [
    `<p>🏁 ${t('race.rw.top', { n: RACE_SLOT_REWARDS.length })}: ${slot}</p>`,
    `<p>📦 ${t('race.rw.day', { n: RACE_DAY_PLACES })}: ${day}</p>`,
    `<p>🏆 ${t('race.rw.champ')}: ${reward(RACE_CHAMP_REWARD)}</p>`,
  ].join('');
}

function favouriteNote({ notify, reminders }: RaceHost) {
  if (!notify) return t('race.favApp');
  return reminders() ? t('race.favNote', { min: HUNT_LEAD / MINUTE_MS }) : t('race.favOff');
}

function favouriteSelect(host: RaceHost): string {
  const chosen = host.favourite.get();
  const option = (value: string, label: string): string =>
    `<option value="${value}"${value === chosen ? ' selected' : ''}>${label}</option>`;
  const themes = RACE_THEMES.map((theme) => option(theme, `${RACE_THEME_ICON[theme]} ${themeName(theme)}`));
  const title = esc(`${t('race.fav')}: ${favouriteNote(host)}`);
  return `<select id="rcfav" title="${title}">${option('', `⏰ ${t('race.favNone')}`)}${themes.join('')}</select>`;
}

// Tables

const ownRank = (win: RaceWindow, { me }: RaceBoard) => {
  const ally = win.tab === 'ally';
  if (!me) return t(ally ? 'race.meNoAlly' : 'race.meNone');
  return t(ally ? 'race.meAlly' : 'race.me', { rank: me.rank, n: fmtNum(me.score) });
};

function tableRows(win: RaceWindow, board: RaceBoard): string {
  if (!board.top.length) return muted(t('race.empty'));
  return cxLines(
    board.top.map(({ id, name, tag, score, face }, i) => {
      const tagged = tag ? `<small>[${esc(tag)}]</small> ` : '';
      const open = win.tab === 'ally' && win.host.ally !== undefined;
      const label = open
        ? `<button class="btn sm" data-rc="ally" data-v="${id}">${tagged}${esc(name)}</button>`
        : tagged + esc(name);
      const lane = `style="--at:${(score / Math.max(1, board.top[0]?.score ?? 1)).toFixed(3)}"`;
      return cxRankLine(i, label, '', fmtNum(score), board.me?.rank === i + 1, face ? lane : '', (sign) =>
        runnerPicture(face, sign),
      );
    }),
  );
}

function scopeRow(win: RaceWindow): string {
  if (win.tab === 'ally') return muted(t('race.allyDesc'));
  const scopes = (['slot', 'day'] as const).map(
    (sc) =>
      `<button class="btn sm${sc === win.scope ? ' on' : ''}" data-rc="sc" data-v="${sc}">${t(`race.sc.${sc}`)}</button>`,
  );
  const region = regionList()[win.host.region()]?.name ?? t('race.noReg');
  return `<div class="seg">${scopes.join('')}</div>${win.tab === 'reg' ? muted(`📍 ${region}`) : ''}`;
}

function tableHtml(win: RaceWindow): string {
  if (win.tab === 'reg' && win.host.region() < 0) return muted(t('race.noRegLong'));
  const { board } = win;
  if (!board) return muted(t('race.loading'));
  const { me, total } = board;
  const chips = [
    cxChip('🏅', me ? `#${me.rank}` : '—', plainText(ownRank(win, board)), me ? 'on' : ''),
    cxChip('👥', fmtNum(total), t('race.total', { n: fmtNum(total) })),
  ];
  const absent = me ? '' : muted(ownRank(win, board));
  return `<div class="cxdcs">${chips.join('')}</div>${tableRows(win, board)}${absent}`;
}

const TABS = ['reg', 'all', 'ally'] as const;

// Classic layout

export function raceHtml(win: RaceWindow): string {
  const { host } = win;
  const me = host.me();
  const close = `<div class="acts"><button class="btn" data-rc="close">${t('ui.common.close')}</button></div>`;
  if (!me) return `<h2>${TITLE()}</h2>${muted(t('race.loading'))}${close}`;
  const now = nowOf(me, host.now());
  const { slot, points } = now;
  const left = t('race.left', { time: fmtLeft(slot.end - host.now()) });
  const tabs = TABS.map(
    (tab) =>
      `<button class="btn sm${tab === win.tab ? ' on' : ''}" data-rc="tab" data-v="${tab}">${t(`race.tab.${tab}`)}</button>`,
  );
  const fold = `<button class="btn sm" data-rc="info">${win.info ? '▾' : '▸'} ${t('race.rw.title')}</button>`;
  const kinds = raceKinds(slot.theme).map((id) => kindRow(id, now.kinds[id] ?? 0));
  const shut = shutNote(host, slot);
  const theme = `${RACE_THEME_ICON[slot.theme]} ${themeName(slot.theme)}`;
  return [
    `<h2>${TITLE()}</h2><p><b>${theme}</b> <span class="muted">${left}</span></p><p>${pointsText(me, points)}</p>`,
    champText(me, host.now()),
    me.week ? muted(weekText(me)) : '',
    scheduleHtml(slot),
    cxHead(`${RACE_THEME_ICON[slot.theme]} ${t('race.table', { theme: themeName(slot.theme) })}`),
    muted(themeText()),
    shut && muted(shut),
    cxLines(kinds),
    cxHead(`🎁 ${t('race.chests')}`, fold),
    win.info ? `<p class="muted">${rulesText()}</p>${rewardRows(host)}` : '',
    chests(host, now),
    `<p>⏰ ${t('race.fav')} ${favouriteSelect(host)} <small class="muted">${favouriteNote(host)}</small></p>`,
    `<div class="seg">${tabs.join('')}</div>`,
    scopeRow(win),
    tableHtml(win),
    close,
  ].join('');
}

// Card layout

export function raceCardsHtml(win: RaceWindow): string {
  const { host } = win;
  const me = host.me();
  if (!me) return cxWinTop(TITLE(), '', 'rc') + muted(t('race.loading'));
  const now = nowOf(me, host.now());
  const { slot, points } = now;
  const left = fmtLeft(slot.end - host.now());
  const chips = [
    cxChip(RACE_THEME_ICON[slot.theme], themeName(slot.theme)),
    cxChip('⏳', left, t('race.left', { time: left })),
    cxChip('⭐', fmtNum(points), plainText(pointsText(me, points)), 'on'),
  ];
  const head = cxHead(
    `${RACE_THEME_ICON[slot.theme]} ${t('race.table', { theme: themeName(slot.theme) })}`,
    favouriteSelect(host),
  );
  const kinds = raceKinds(slot.theme).map((id) => kindRow(id, now.kinds[id] ?? 0));
  const shut = shutNote(host, slot);
  const tabs = cxTabs(
    'rc',
    'tab',
    win.tab,
    TABS.map((tab) => [tab, t(`race.tab.${tab}`)]),
  );
  return [
    cxWinTop(TITLE(), chips.join(''), 'rc'),
    champText(me, host.now()),
    me.week ? muted(weekText(me)) : '',
    scheduleHtml(slot),
    cxDesc(`${themeText()} ${rulesText()}${rewardRows(host)}`),
    `<div class="cxtop"><div>${head}${shut && muted(shut)}${cxLines(kinds)}${cxHead(`🎁 ${t('race.chests')}`)}${chests(host, now)}</div>`,
    `<div>${tabs}${scopeRow(win)}${tableHtml(win)}</div></div>`,
  ].join('');
}

// The dialog of events

export function raceEntry(host: Pick<RaceHost, 'me' | 'now' | 'twoCities'>): EventEntry | undefined {
  const { me, now } = host;
  const record = me();
  if (!record) return undefined;
  const { slot, points } = nowOf(record, now());
  const next = nextChest(points);
  const time = fmtLeft(Math.max(0, slot.end - now()));
  const words = { theme: themeName(slot.theme), time, n: fmtNum(points) };
  const way = next
    ? `${barHtml(next.fill * 100, 'prog')}<small>${fmtNum(points)} / ${fmtNum(next.at)}</small>`
    : t('race.ev.allTiers');
  const shut = shutNote(host, slot);
  const scores = slot.theme !== 'ally' || !shut;
  return {
    id: 'race',
    icon: '🏁',
    name: t('race.title'),
    group: 'on',
    status: `${RACE_THEME_ICON[slot.theme]} ${t('race.ev.now', words)}`,
    about: [capital(t('race.ev.desc', { n: inWords(SLOTS_A_DAY) })), shut, weekText(record), scores ? way : ''].filter(
      Boolean,
    ),
    control: button('race', '', t('race.ev.open'), { cls: scores ? 'sm gold' : 'sm' }),
  };
}
