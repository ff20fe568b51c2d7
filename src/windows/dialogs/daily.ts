import { dayKey, dayTime } from '../../core/calendar';
import { fmtNum, fmtPct, t } from '../../core/i18n';
import { dailyBadgeCount, dailyGold } from '../../game/goals/claims';
import { DAILY_FLAGS, dailyDone, freezeCount, pack2State, streakPreview } from '../../game/goals/daily';
import { claimableQuests, dailyQuestsDone, weeklyReadyCount } from '../../game/goals/quests';
import { FREEZE_MAX, rewardCity } from '../../game/goals/rewards';
import { nameArgs } from '../../game/orders/commands';
import { WEEKEND_BLESS } from '../../game/town/purse';
import { type Actions, ordering, partsOf } from '../action';
import { badgeHtml, cxChip, cxInfoButton, cxRestyle, splitEmoji } from '../kit/kit';
import { protoOn } from '../proto';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { loginTab, packTab, questsTab, weeklyTab, wheelTab } from './dailytabs';
import { Dialog } from './dialog';
import { claimAll, doubleGold, granted, payeeMark, spinShow } from './reward';

/** Everything that a new day brings, under five tabs. */

/** Buttons that claim something; the prize is shown. */
const CLAIMS = ['dLogin', 'dPack', 'dPack2', 'dChest', 'wChest', 'dQuest', 'wQuest'] as const;

const DAY_MINUTES = 1440;

interface Tab {
  readonly id: string;
  /** How many things can be taken there. */
  readonly ready: number;
  readonly done: boolean;
  /** How far quests have been claimed. */
  readonly got?: string;
  readonly body: (ui: Ui) => string;
}

const gotOf = (quests: readonly { got?: 1 }[] | undefined): string =>
  quests && quests.length > 0 ? `${quests.filter(({ got }) => got).length}/${quests.length}` : '';

function tabsOf({ home }: Ui): readonly Tab[] {
  const { quests, week } = home.daily ?? {};
  const did = (flag: keyof typeof DAILY_FLAGS): boolean => dailyDone(home, DAILY_FLAGS[flag]);
  const chest = dailyQuestsDone(home) && !did('chest');
  return [
    { id: 'login', ready: did('login') ? 0 : 1, done: did('login'), body: loginTab },
    {
      id: 'quests',
      ready: claimableQuests(home) + Number(chest),
      done: did('chest'),
      got: gotOf(quests),
      body: questsTab,
    },
    {
      id: 'weekly',
      ready: weeklyReadyCount(home),
      done: Boolean(week?.chest),
      got: gotOf(week?.quests),
      body: weeklyTab,
    },
    { id: 'wheel', ready: did('spin') ? 0 : 1, done: did('spin'), body: wheelTab },
    {
      id: 'pack',
      ready: Number(!did('pack')) + Number(pack2State(home) === 'ready'),
      done: did('pack') && did('pack2'),
      body: packTab,
    },
  ];
}

const tabName = (id: string): readonly [icon: string, name: string] => splitEmoji(t(`daily.ui.${id}`));

function tabButton({ id, ready, done, got }: Tab, current: string, card: boolean): string {
  const [icon, name] = tabName(id);
  const badge = badgeHtml(ready) || (done ? '<small class="good">✓</small>' : got ? `<small>${got}</small>` : '');
  return `<button${id === current ? ' class="on"' : ''} data-act="dTab" data-v="${id}" title="${name}"><i>${icon}</i>${card ? t(`proto.d.${id}`) : name}${badge}</button>`;
}

// The frame

function resetTime(ui: Ui) {
  const now = ui.serverNow();
  const minutes = Math.max(0, Math.round((dayTime(dayKey(now), DAY_MINUTES) - now) / 60_000));
  return t('daily.ui.resetIn', { h: Math.floor(minutes / 60), m: minutes % 60 });
}

const named = (icon: string, value: string | number, name: string): string =>
  `<span class="cxdc">${icon} <b>${value}</b><small>${name}</small></span>`;

function headChips(ui: Ui): string {
  const { home, s } = ui;
  const streak = dailyDone(home, DAILY_FLAGS.login) ? (home.daily?.streak ?? 0) : streakPreview(home);
  const n = Math.round(WEEKEND_BLESS * 100);
  const bless = s.bless ? cxChip('🌾', `+${fmtPct(n)}`, t('daily.ui.blessTitle', { n })) : '';
  const freeze = `<button class="cxdc" data-act="freezeTip" title="${t('daily.ui.freezeCap')}">❄️ <b>${freezeCount(home)}/${FREEZE_MAX}</b><small>${t('daily.ui.freezeCap')}</small></button>`;
  return (
    bless + named('🔥', streak, t('daily.ui.streakCap')) + named('⏳', resetTime(ui), t('daily.ui.resetCap')) + freeze
  );
}

function markup(ui: Ui, card: boolean): string {
  const tabs = tabsOf(ui);
  const current = tabs.find(({ id }) => id === ui.windows.daily.dailyTab) ?? tabs[0];
  const n = dailyBadgeCount(ui.home);
  const gold = dailyGold(ui.home, rewardCity(ui.home));
  const sum = gold > 0 ? `<br>${payeeMark(ui, { gold })}+${fmtNum(gold)}&nbsp;💰` : '';
  const label = `<span>${t('daily.ui.claimAll', { n })}${sum}</span>`;
  const all = n > 0 ? button('dAll', '', label, { cls: 'gold', title: t('daily.ui.claimAllTitle') }) : '';
  const body = `<div class="dmain" data-tab="${current?.id}">${current?.body(ui) ?? ''}</div>`;
  const buttons = tabs.map((tab) => tabButton(tab, current?.id ?? '', card)).join('');
  const title = tabName('title')[1];
  if (!card) {
    return `<h2>${title}</h2><div class="ssts">${headChips(ui)}${all}</div><div class="tabs">${buttons}</div>${body}`;
  }
  const head = `<div class="cxmh"><b>${title}</b><span class="cxdcs">${headChips(ui)}</span>${cxInfoButton(ui.cxOn)}</div>`;
  return `${head}<div class="dside"><div class="cxtabs">${buttons}</div>${all}</div>${cxRestyle(body)}`;
}

/** The day's gifts, quests, wheel and pack. */
export class DailyWindow implements UiWindow {
  dailyTab = '';
  /** Day of the calendar whose gift is described; -1 for none. */
  calPick = -1;
  /** Degrees by which the wheel is turned. */
  wheelRot = 0;
  spinning = false;
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'daily',
      html: () => markup(ui, protoOn('daily')),
      box: () => (protoOn('daily') ? 'dailybox cxdaily' : 'dailybox'),
      live: () => !this.spinning,
      closed: () => {
        this.spinning = false;
      },
    });
    this.actions = {
      daily: { waits: true, run: (value) => this.open(tabsOf(ui).find(({ id }) => id === value)?.id) },
      dTab: (value) => {
        this.dailyTab = value;
        this.win.re();
      },
      dCal: (value) => {
        this.calPick = Number(value);
        this.win.re();
      },
      freezeTip: () => ui.toast(t('daily.ui.freezeTip', { max: FREEZE_MAX })),
      dSpin: () => spinShow(ui),
      dAll: () => claimAll(ui),
      dDouble: ordering(() => doubleGold(ui)),
      dDoubleAll: () => claimAll(ui, true),
      ...Object.fromEntries(
        CLAIMS.map((name) => [name, ordering((value: string) => granted(ui, name, ...nameArgs(name, partsOf(value))))]),
      ),
    };
  }

  /** Opens on something that can be claimed, or on the tab that is asked for. */
  open(tab?: string): void {
    const { ui } = this;
    if (!ui.home.daily?.day) return;
    this.calPick = -1;
    const waits = tabsOf(ui).filter((one) => one.ready > 0);
    // The wheel is for play: what only has to be taken comes before it.
    const gifts = waits.filter(({ id }) => id !== 'wheel');
    const ready = gifts.length > 0 ? gifts : waits;
    if (tab) this.dailyTab = tab;
    else if (!ready.some(({ id }) => id === this.dailyTab)) this.dailyTab = ready[0]?.id ?? (this.dailyTab || 'login');
    this.win.open();
    // On a low screen it may lie below the edge.
    ui.modalBox.querySelector('.dmain .ready button:enabled')?.scrollIntoView({ block: 'nearest' });
  }

  update(dt: number): void {
    this.win.update(dt);
  }
}
