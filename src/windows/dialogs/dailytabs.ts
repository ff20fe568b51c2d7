import { dayTime, weekDaysLeft } from '../../core/calendar';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { clamp, percent } from '../../core/math';
import { HOUR_S, MINUTE_S, WEEK_MS } from '../../core/spans';
import { hoursText } from '../../core/timefmt';
import type { QuestRecord, Reward, Worth } from '../../core/types/city';
import { dailyBadgeCount } from '../../game/goals/claims';
import {
  CALENDAR_DAYS,
  CHEST_FREEZE_CHANCE,
  CHEST_RELIC_CHANCE,
  DAILY_FLAGS,
  DAILY_PACK_REWARD,
  DAILY_QUEST_REWARD,
  dailyDone,
  dayLeft,
  firstDailyDay,
  freezeCount,
  freezesUsed,
  GRAND_DAYS,
  isGrandDay,
  isMidDay,
  LOGIN_REWARDS,
  loginDayIndex,
  PACK2_BREAK_SECS,
  PACK2_PLAY_SECS,
  PACK2_REWARD,
  pack2State,
  pack2Wait,
  QUEST_CHEST_REWARD,
  SPIN_WHEEL,
  WEEKLY_CHEST_REWARD,
  WEEKLY_QUEST_REWARD,
} from '../../game/goals/daily';
import {
  DAILY_QUEST_ICONS,
  dailyQuestProgress,
  dailyQuestsDone,
  weeklyQuestProgress,
  weeklyQuestsDone,
} from '../../game/goals/quests';
import { rewardCity, scaleReward } from '../../game/goals/rewards';
import { GEM_PRICES } from '../../game/online/gems';
import { redoGold, redoOffer } from '../../game/step/awaygold';
import { SKIP_SECS } from '../../game/town/storage';
import { barHtml, cxChip, cxHead, howBox, iconImg, splitEmoji } from '../kit/kit';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import { noSkip } from './bag';
import { calIcon, payeeMark, rewardHtml, rewardItems, rewardLine, WHEEL_SLICES } from './reward';

/** What stands under each tab of the daily rewards. */

/** All that a tab has to say today. */
const slip = (text: string): string => `<p class="slip">${text}</p>`;
const notice = (text: string, more = ''): string => `<div class="wnote">${text}${more}</div>`;

const claimed = (): string => `<b class="good">✓ ${t('daily.ui.claimed')}</b>`;

/** The gold leaf is on the button that claims all. */
const claimButton = (act: string, v: string | number, ready: boolean): string =>
  button(act, v, t('daily.ui.claim'), { cls: 'sm', dis: !ready });

interface CardParts {
  readonly state: 'done' | 'ready' | '';
  readonly icon: string;
  /** Markup under the name. */
  readonly body: string;
  readonly name: string;
  readonly right: string;
}

const card = ({ state, icon, name, body, right }: CardParts): string =>
  `<div class="dcard${state && ` ${state}`}"><i>${icon}</i><div><b>${name}</b>${body}</div><span>${right}</span></div>`;

/** Gold grows with the city's income: what was taken on another day than that of `worth` shows no amount. */
function chips(ui: Ui, reward: Reward, taken = false, worth?: Worth): string {
  const { gold, ...rest } = reward;
  const old = taken && !worth;
  const coins = old && gold ? cxChip(iconImg('gold'), t('ui.common.gold'), '', 'goldc') : '';
  const there = taken ? '' : payeeMark(ui, reward);
  const items = rewardHtml(ui, old ? rest : scaleReward(rewardCity(ui.home), reward, worth));
  return `<span class="cxdcs">${there && `<small>${there}</small>`}${coins}${items}</span>`;
}
const inline = (ui: Ui, reward: Reward): string => `<b>${rewardLine(rewardItems(ui, reward))}</b>`;

function restoreNote({ home }: Ui, onQuests = false): string {
  const rest = home.daily?.rest;
  if (!rest) return '';
  if (rest.ok) return notice(t('daily.ui.restored', { n: rest.n }));
  const go = onQuests ? '' : ` ${button('dTab', 'quests', t('daily.ui.toQuests'), { cls: 'sm' })}`;
  return notice(t('daily.ui.restoreOffer', { n: rest.n }), go);
}

// Login calendar

/** Today's place in the calendar, before the claim and after it. */
function todayIndex({ home }: Ui): number {
  const streak = home.daily?.streak ?? 1;
  return dailyDone(home, DAILY_FLAGS.login) ? (Math.max(1, streak) - 1) % CALENDAR_DAYS : loginDayIndex(home);
}

const dayLabel = (index: number): string =>
  isGrandDay(index)
    ? `👑 ${t('daily.ui.day', { n: index + 1 })} · ${t('daily.ui.bigDay')}`
    : t('daily.ui.day', { n: index + 1 });

const inDays = (n: number) => (n === 1 ? t('daily.ui.tomorrow') : t('daily.ui.inDays', { n }));

function calendar(ui: Ui, today: number, done: boolean): string {
  const days = LOGIN_REWARDS.map((reward, i) => {
    const past = i < today || (i === today && done);
    const classes = [
      past && 'past',
      i === today && !done && 'today',
      isGrandDay(i) && 'grand',
      isMidDay(i) && 'mid',
      i === ui.windows.daily.calPick && 'pick',
    ];
    const items = rewardItems(ui, scaleReward(rewardCity(ui.home), reward, ui.home.daily?.worth), false);
    const title = `${t('daily.ui.day', { n: i + 1 })}: ${items.map(({ text }) => text).join(' · ')}`;
    const icon = isGrandDay(i) ? '👑' : calIcon(reward);
    const more = items.length > 1 ? '<sup>+</sup>' : '';
    return `<button class="${classes.filter(Boolean).join(' ')}" data-act="dCal" data-v="${i}" title="${title}"><span>${icon}${more}</span><small>${i + 1}</small></button>`;
  });
  return `<div class="dcal">${days.join('')}</div>`;
}

/** The picked day, or else the next grand one. */
function dayDetail(ui: Ui, today: number, done: boolean): string {
  const { daily } = ui.windows;
  const picked = daily.calPick >= 0 && daily.calPick < CALENDAR_DAYS;
  let shown = daily.calPick;
  if (!picked) {
    shown = (today + 1) % CALENDAR_DAYS;
    while (!isGrandDay(shown)) shown = (shown + 1) % CALENDAR_DAYS;
  }
  const past = shown < today || (shown === today && done);
  let when = inDays((shown - today + CALENDAR_DAYS) % CALENDAR_DAYS || CALENDAR_DAYS);
  if (picked && past) when = t('daily.ui.claimed');
  else if (picked && shown === today) when = t('daily.ui.today');
  const caption = picked ? dayLabel(shown) : `${t('daily.ui.nextBig')} · ${t('daily.ui.day', { n: shown + 1 })}`;
  return `<div class="dday"><span><b>${caption}</b> <small>${when}</small></span>${chips(ui, LOGIN_REWARDS[shown] ?? {}, picked && past, shown < today ? undefined : ui.home.daily?.worth)}</div>`;
}

export function loginTab(ui: Ui): string {
  const { home } = ui;
  const today = todayIndex(ui);
  const done = dailyDone(home, DAILY_FLAGS.login);
  const used = freezesUsed(home);
  const froze = used > 0 ? notice(t('daily.ui.frozeUsed', { n: used, left: freezeCount(home) })) : '';
  const now = card({
    state: done ? 'done' : 'ready',
    icon: isGrandDay(today) ? '👑' : '📅',
    name: `${t('daily.ui.today')} · ${splitEmoji(dayLabel(today))[1]}`,
    body: chips(ui, LOGIN_REWARDS[today] ?? {}, done, home.daily?.worth),
    right: done ? claimed() : claimButton('dLogin', '', true),
  });
  return (
    howBox(t('daily.ui.loginHint', { half: GRAND_DAYS, n: CALENDAR_DAYS })) +
    froze +
    restoreNote(ui) +
    now +
    calendar(ui, today, done) +
    dayDetail(ui, today, done)
  );
}

// Wheel of fortune

const GAP = 0.8;

const WHEEL_PAINT = `conic-gradient(${SPIN_WHEEL.map(({ color }, i) => {
  const { from = 0, to = 0 } = WHEEL_SLICES[i] ?? {};
  return `${color} ${from}deg ${to - GAP}deg, #1c130a ${to - GAP}deg ${to}deg`;
}).join(', ')})`;

function wheelDisc({ windows }: Ui): string {
  const icons = SPIN_WHEEL.map(({ r }, i) => {
    const { from = 0, to = 0 } = WHEEL_SLICES[i] ?? {};
    return `<i style="--a: ${(from + to) / 2}deg">${calIcon(r)}</i>`;
  });
  const turn = windows.daily.wheelRot % 360;
  return `<div class="wheel"><div style="background: ${WHEEL_PAINT}; transform: rotate(${turn}deg); --turn: ${turn}deg">${icons.join('')}</div></div>`;
}

function spinControls(ui: Ui): string {
  const { home } = ui;
  const { gems } = ui.windows;
  const { spinning } = ui.windows.daily;
  // What was won is told when the wheel stands still.
  if (spinning) return button('dSpin', '', t('daily.ui.spin'), { cls: 'gold', dis: true });
  if (!dailyDone(home, DAILY_FLAGS.spin))
    return button('dSpin', '', t('daily.ui.spin'), { cls: dailyBadgeCount(home) > 0 ? '' : 'gold' });
  const won = home.daily?.wr;
  const list = won ? rewardLine(rewardItems(ui, won, false)) : '';
  const left = gems?.left('spin') ?? 0;
  const again = left > 0 ? button('gem', 'spin', t('gem.ui.spinBtn', { n: GEM_PRICES.spin.cost, left })) : '';
  return `${list && `<b>${t('daily.ui.won', { list })}</b>`}<small class="good">✓ ${t('daily.ui.spun')}</small>${again}`;
}

/** Whole percents that make a hundred: what rounding down has left goes to those who lose most by it. */
function wholeShares(): number[] {
  const exact = WHEEL_SLICES.map(({ share }) => 100 * share);
  const whole = exact.map(Math.floor);
  const left = 100 - whole.reduce((sum, n) => sum + n, 0);
  const byLoss = exact.map((n, i) => [n % 1, i] as const).sort((a, b) => b[0] - a[0]);
  for (const [, i] of byLoss.slice(0, left)) whole[i] = (whole[i] ?? 0) + 1;
  return whole;
}

export function wheelTab(ui: Ui): string {
  // Spins for gems pay the old city.
  const payee = dailyDone(ui.home, DAILY_FLAGS.spin) && !ui.windows.daily.spinning ? ui.home : rewardCity(ui.home);
  const shares = wholeShares();
  const legend = SPIN_WHEEL.map(({ r, color }, i) => {
    const share = t('daily.ui.chance', { n: shares[i] ?? 0 });
    const line = rewardItems(ui, scaleReward(payee, r), false).map(({ icon, text }) => `${icon} ${text}`);
    return `<p><i style="background: ${color}"></i><span>${line.join(' + ')}</span><b>${share}</b></p>`;
  });
  return `${howBox(t('daily.ui.wheelHint'))}<div class="dspin">${wheelDisc(ui)}<div><div class="dlegend">${legend.join('')}</div><div class="dwon">${spinControls(ui)}</div></div></div>`;
}

// Speed-ups

function secondPack(ui: Ui): string {
  const { home } = ui;
  const first = dailyDone(home, DAILY_FLAGS.pack);
  const done = dailyDone(home, DAILY_FLAGS.pack2);
  const state = pack2State(home);
  const when = { h: PACK2_PLAY_SECS / HOUR_S, m: PACK2_BREAK_SECS / MINUTE_S };
  const min = Math.ceil(pack2Wait(home) / MINUTE_S);
  const left = dayLeft(home);
  const late = left > PACK2_BREAK_SECS ? 'daily.ui.pack2Break' : 'daily.ui.pack2Late';
  const opens = pack2Wait(home) < left ? 'daily.ui.pack2Wait' : late;
  const wait = state === 'wait' ? `<small class="warn">${t(opens, { min, ...when })}</small>` : '';
  let note = t('daily.ui.pack2Need');
  if (first) note = t(firstDailyDay(home) ? 'daily.ui.pack2First' : 'daily.ui.pack2Desc', when);
  return card({
    state: done ? 'done' : state === 'ready' ? 'ready' : '',
    icon: iconImg('skip1'),
    name: t('daily.ui.pack2'),
    body: `${chips(ui, PACK2_REWARD, done)}${wait}<small>${note}</small>`,
    right: done ? claimed() : claimButton('dPack2', '', state === 'ready'),
  });
}

function morningPack(ui: Ui): string {
  if (firstDailyDay(ui.home)) return slip(t('daily.ui.packFirst'));
  const done = dailyDone(ui.home, DAILY_FLAGS.pack);
  return card({
    state: done ? 'done' : 'ready',
    icon: iconImg('skip6'),
    name: t('daily.ui.packToday'),
    body: `${chips(ui, DAILY_PACK_REWARD, done)}<small>${t('daily.ui.packDesc')}</small>`,
    right: done ? claimed() : claimButton('dPack', '', true),
  });
}

function storage({ home }: Ui): string {
  const inv = home.daily?.inv ?? {};
  const tile = (icon: string, count: number, name: string, about: string, use = ''): string =>
    `<div class="ditem${count > 0 ? '' : ' none'}" title="${about}"><i>${icon}</i><div><b>${name}</b><small>×${count}</small></div>${count > 0 ? use : ''}</div>`;
  const skips = (['h1', 'h6'] as const).map((kind) => {
    const h = SKIP_SECS[kind] / HOUR_S;
    const use = button('dSkip', kind, t('daily.ui.use'), {
      cls: 'sm',
      title: t('daily.ui.skipHint'),
      dis: noSkip(home),
    });
    const icon = iconImg(kind === 'h1' ? 'skip1' : 'skip6');
    return tile(icon, inv[kind] ?? 0, t('daily.ui.invSkip', { h }), t('daily.ui.invSkipDesc', { h }), use);
  });
  const chest = tile(iconImg('wchest'), inv.chest ?? 0, t('daily.ui.invChest'), t('daily.ui.invChestDesc'));
  return `<div class="dstore">${skips.join('')}${chest}</div>`;
}

export const packTab = (ui: Ui): string =>
  howBox(t('daily.ui.skipHint')) + morningPack(ui) + secondPack(ui) + cxHead(t('daily.ui.inv')) + storage(ui);

// Quests of the day and of the week

interface QuestList {
  readonly quests: readonly QuestRecord[];
  readonly progress: (index: number) => number;
  readonly reward: Reward;
  readonly act: 'dQuest' | 'wQuest';
}

function rerollButton({ windows: { gems } }: Ui, index: number): string {
  if (!gems || gems.left('reroll') <= 0) return '';
  const n = GEM_PRICES.reroll.cost;
  return button('gem', `reroll:${index}`, `🔄 ${n} 💎`, { cls: 'sm', title: t('gem.ui.rerollTitle', { n }) });
}

function questCards(ui: Ui, { quests, progress, reward, act }: QuestList): string {
  const ready = quests.map((quest, i) => !quest.got && progress(i) >= quest.goal);
  const cards = quests.map((quest, i) => {
    const { id, goal, got, worth } = quest;
    const amount = (n: number): string => (id === 'tax' ? fmtNum(n) : String(n));
    const done = clamp(progress(i), 0, goal);
    const reroll = act === 'dQuest' && !got && !ready[i] ? rerollButton(ui, i) : '';
    const state = got ? 'done' : ready[i] ? 'ready' : '';
    // The report of his absence counts all the others; the Arena's clock stands still meanwhile.
    const when = id === 'arena' ? 'daily.ui.hereArena' : act === 'dQuest' && id === 'missions' ? 'daily.ui.here' : '';
    const here = when && !state ? `<small>${t(when)}</small>` : '';
    return card({
      state,
      icon: DAILY_QUEST_ICONS[id as keyof typeof DAILY_QUEST_ICONS] ?? '🎯',
      name: t(`daily.q.${id}`, { n: amount(goal) }),
      body: `<div class="dprog">${barHtml((done / goal) * 100, 'prog')}<small>${amount(done)} / ${amount(goal)}</small></div>${chips(ui, reward, Boolean(got), worth)}${here}`,
      right: got ? claimed() : reroll + claimButton(act, i, ready[i] === true),
    });
  });
  return cards.join('');
}

interface Chest {
  readonly name: string;
  readonly act: 'dChest' | 'wChest';
  readonly reward: Reward;
  readonly taken: boolean;
  readonly open: boolean;
  readonly notes: string;
  readonly worth?: Worth | undefined;
}

function chestCard(
  ui: Ui,
  quests: readonly QuestRecord[],
  { name, act, reward, taken, open, notes, worth }: Chest,
): string {
  const n = quests.filter(({ got }) => got).length;
  const pips = quests.map(({ got }) => (got ? '●' : '○')).join('');
  const count = `<small title="${t('daily.ui.questsGot', { n, max: quests.length })}">${pips}</small>`;
  const ready = open && !taken;
  return card({
    state: taken ? 'done' : ready ? 'ready' : '',
    icon: iconImg('gift'),
    name,
    body: chips(ui, reward, taken, worth) + notes,
    right: taken ? claimed() : count + claimButton(act, '', ready),
  });
}

export function questsTab(ui: Ui): string {
  const { home } = ui;
  const quests = home.daily?.quests ?? [];
  const redo = redoOffer(home);
  const min = redo ? Math.max(1, Math.ceil((redo.until - home.time) / MINUTE_S)) : 0;
  const offer = redo ? notice(t('daily.ui.redoNote', { min, gold: fmtNum(redoGold(redo)) })) : '';
  const luck = [
    cxChip('❄️', fmtPct(percent(CHEST_FREEZE_CHANCE)), t('daily.ui.chestFreeze', { n: percent(CHEST_FREEZE_CHANCE) })),
    cxChip(
      iconImg('relic'),
      fmtPct(percent(CHEST_RELIC_CHANCE)),
      t('daily.ui.chestRelic', { n: percent(CHEST_RELIC_CHANCE) }),
    ),
  ];
  const list: QuestList = {
    quests,
    progress: (i) => dailyQuestProgress(home, i),
    reward: DAILY_QUEST_REWARD,
    act: 'dQuest',
  };
  const chest = chestCard(ui, quests, {
    name: t('daily.ui.questChest'),
    act: 'dChest',
    reward: QUEST_CHEST_REWARD,
    taken: dailyDone(home, DAILY_FLAGS.chest),
    open: dailyQuestsDone(home),
    notes: `<span class="cxdcs">${luck.join('')}</span>`,
  });
  const about = howBox(t('daily.ui.questHint', { reward: inline(ui, DAILY_QUEST_REWARD) }));
  return about + restoreNote(ui, true) + offer + questCards(ui, list) + chest;
}

export function weeklyTab(ui: Ui): string {
  const { home } = ui;
  const { week, w0, day } = home.daily ?? {};
  const about = howBox(t('daily.ui.weeklyHint', { reward: inline(ui, WEEKLY_QUEST_REWARD) }));
  if (!week) return about + slip(t(w0 ? 'daily.ui.weekFirst' : 'daily.ui.weekNone'));
  const left = day ? weekDaysLeft(day) : 0;
  const list: QuestList = {
    quests: week.quests,
    progress: (i) => weeklyQuestProgress(home, i),
    reward: WEEKLY_QUEST_REWARD,
    act: 'wQuest',
  };
  const chest = chestCard(ui, week.quests, {
    name: t('daily.ui.weeklyChest'),
    act: 'wChest',
    reward: WEEKLY_CHEST_REWARD,
    taken: Boolean(week.chest),
    worth: week.worth,
    open: weeklyQuestsDone(home),
    notes: '',
  });
  const next = hoursText({ from: dayTime(week.key, 0) + WEEK_MS });
  const until = `<small>${left > 1 ? t('daily.ui.weekLeft', { n: left, ...next }) : t('daily.ui.weekLast', next)}</small>`;
  return about + questCards(ui, list) + chest + until;
}
