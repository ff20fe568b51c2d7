import { t } from '../../core/i18n';
import { HOUR_S, MINUTE_S } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import { SAND_TIME } from '../../core/tables/goods';
import { durationText, fmtClock } from '../../core/timefmt';
import { finishGems } from '../../game/online/gems';
import { timeWithoutLord } from '../../game/step/away';
import { buildDuration, FREE_FINISH } from '../../game/town/build';
import { goodCount } from '../../game/town/goods';
import { SKIP_SECS } from '../../game/town/storage';
import { type Actions, ordering, partsOf } from '../action';
import { barHtml, cxDesc, cxIconButton, cxInfoButton, levelLabel, splitEmoji } from '../kit/kit';
import { protoOn } from '../proto';
import { button, sideHead } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { closeModal } from './frame';

/** Every way to have a building finished sooner, beside a clock that runs. */

interface Work {
  readonly plot: number;
  readonly icon: string;
  readonly name: string;
  readonly to: number;
  readonly left: number;
  /** Percent. */
  readonly done: number;
  /** So little is left that the builders finish it for nothing. */
  readonly free: boolean;
}

function workOn({ s }: Ui, plot: number): Work | undefined {
  const site = s.plots[plot];
  if (!site?.type || !site.build) return undefined;
  const { type, build } = site;
  const left = Math.max(0, build.end - s.time);
  const whole = build.dur ?? buildDuration(s, type, build.to);
  return {
    plot,
    icon: BUILDINGS[type]?.icon ?? '',
    name: buildingName(type, isRealm(s)),
    to: build.to,
    left,
    done: Math.round((1 - left / whole) * 100),
    free: left <= FREE_FINISH,
  };
}

// What can be done

interface Offer {
  readonly act: string;
  readonly v: string | number;
  readonly icon: string;
  /** Under the icon of a card tile. */
  readonly short: string;
  /** On a button of the classic layout. */
  readonly label: string;
  readonly title?: string;
  readonly held?: number;
}

function skipOffers({ home }: Ui, plot: number): Offer[] {
  const inv = home.daily?.inv ?? {};
  return (['h1', 'h6'] as const)
    .filter((kind) => (inv[kind] ?? 0) >= 1)
    .map((kind) => {
      const held = Math.floor(inv[kind] ?? 0);
      const h = SKIP_SECS[kind] / HOUR_S;
      return {
        act: 'dSkip',
        v: `${kind}:${plot}`,
        icon: '⏩',
        short: t('proto.sp.hours', { h: `−${h}` }),
        label: t('daily.ui.useSkip', { h, n: held }),
        title: t('daily.ui.invSkipDesc', { h }),
        held,
      };
    });
}

/** The same items beside the building itself; nothing when none are held. */
export const skipButtons = (ui: Ui, plot: number): string =>
  skipOffers(ui, plot)
    .map(({ act, v, label, title }) => button(act, v, label, { cls: 'sm', title }))
    .join(' ');

function offersFor(ui: Ui, { plot, free }: Work): Offer[] {
  if (free) {
    const label = t('daily.ui.finishNow');
    const title = t('daily.ui.finishTitle', { n: FREE_FINISH / MINUTE_S });
    return [{ act: 'finishNow', v: plot, icon: '⚡', short: label, label, title }];
  }
  const offers: Offer[] = [];
  const sand = goodCount(ui.s, 'sand');
  if (sand > 0) {
    const min = SAND_TIME / MINUTE_S;
    const label = t('ui.plot.sand', { min, n: sand });
    const short = t('proto.al.mins', { m: `−${min}` });
    offers.push({ act: 'useGood', v: `sand:${plot}`, icon: '⏳', short, label, held: sand });
  }
  offers.push(...skipOffers(ui, plot));
  if (ui.windows.gems) {
    const n = finishGems(ui.s, plot);
    const label = t('gem.ui.finishBtn', { n });
    offers.push({ act: 'gem', v: `finish:${plot}:${n}`, icon: '💎', short: String(n), label });
  }
  return offers;
}

/** A work has been finished from elsewhere, as by the goal's button: its lord is led there, and it rises before his eyes. */
export function lookAtWork(ui: Ui, plot: number): void {
  const { selected } = ui.view;
  if (selected?.kind !== 'plot' || selected.id !== plot) ui.select({ kind: 'plot', id: plot }, true);
}

// The dialog

/** The clock carries a class of its own: it tells whether this dialog is still the one on screen. */
const clock = ({ left }: Work): string => `<span class="spclk">${fmtClock(left)}</span>`;

const note = ({ free }: Work) => t(free ? 'daily.ui.finishTitle' : 'ui.speed.free', { n: FREE_FINISH / MINUTE_S });

/** Whoever leaves shortly before the end needn't hear of it. */
const AWAY_LEAST = 10 * MINUTE_S;

/** Builders who nobody looks after take longer, too. */
export function awayNote({ home }: Ui, { left }: Pick<Work, 'left'>): string {
  if (left < AWAY_LEAST) return '';
  const seconds = timeWithoutLord(home, left);
  const text = Number.isFinite(seconds)
    ? t('ui.speed.away', { time: durationText(1000 * seconds) })
    : t('ui.speed.stays');
  return `<p class="muted">🌙 ${text}</p>`;
}

function classicBody(ui: Ui, work: Work): string {
  const offers = offersFor(ui, work);
  const { icon, name, to, free } = work;
  const line = t('ui.speed.left', { name: `${icon} ${name}`, lv: to, time: clock(work) });
  const hint = offers.some(({ act }) => act === 'dSkip') ? `<br>${t('daily.ui.skipHint')}` : '';
  const buttons = offers.map(({ act, v, label, title }) => button(act, v, label, { cls: free ? 'gold' : '', title }));
  const none = `<p>${t('ui.speed.none')}</p><div class="acts">${button('closeModal', '', t('ui.common.close'))}${button('daily', '', t('daily.ui.title'), { cls: 'gold' })}</div>`;
  const controls = offers.length > 0 ? `<div class="acts">${buttons.join('')}</div>` : none;
  return `<h2>${t('ui.speed.title')}</h2><p>${line}</p>${barHtml(work.done, 'prog')}${awayNote(ui, work)}<p class="muted">${note(work)}${hint}</p>${controls}`;
}

function tiles(offers: readonly Offer[], free: boolean): string {
  if (offers.length === 0) {
    const [icon, label] = splitEmoji(t('daily.ui.title'));
    return `<p class="muted">${t('ui.speed.none')}</p><div class="hka">${cxIconButton('daily', undefined, icon || '🎁', label, '', { cls: 'up' })}</div>`;
  }
  const row = offers.map(({ act, v, icon, short, label, title, held }) => {
    const about = [splitEmoji(label)[1], title].filter(Boolean).join(' · ');
    return cxIconButton(act, v, icon, short, about, { cls: free ? 'up' : '', ...(held ? { tag: `×${held}` } : {}) });
  });
  return `<div class="hka">${row.join('')}</div>`;
}

function cardBody(ui: Ui, work: Work): string {
  const head = `<div class="cxmh"><b>${splitEmoji(t('ui.speed.title'))[1]}</b><span class="cxdcs"></span>${cxInfoButton(ui.cxOn)}</div>`;
  const about = work.free ? note(work) : `${note(work)}<br>${t('daily.ui.skipModal')}`;
  const progress = `<div class="spbar">${barHtml(work.done, 'prog')}${clock(work)}</div>`;
  return `${head}${sideHead(work.icon, work.name, levelLabel(work.to))}${progress}${awayNote(ui, work)}${cxDesc(about)}${tiles(offersFor(ui, work), work.free)}`;
}

const markup = (ui: Ui, work: Work): string => (protoOn('speed') ? cardBody : classicBody)(ui, work);

export class SpeedWindow implements UiWindow {
  /** Plot whose work is shown; -1 for none. */
  speedFor = -1;
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'speed',
      html: () => {
        const work = workOn(ui, this.speedFor);
        return work ? markup(ui, work) : '';
      },
      box: () => 'speedbox',
      closed: () => {
        this.speedFor = -1;
      },
    });
    this.actions = {
      speedUp: (value) => this.open(Number(value)),
      dSkip: ordering((value) => this.#skip(value)),
    };
  }

  open(plot: number): void {
    const { ui } = this;
    if (!workOn(ui, plot)) {
      closeModal(ui);
      return;
    }
    if (this.win.isOpen) closeModal(ui);
    this.speedFor = plot;
    this.win.open();
  }

  /** Follows the clock; what is held and what gems cost change with it. */
  update(): void {
    const { ui, win, speedFor } = this;
    if (speedFor < 0 || !win.isOpen) return;
    const work = workOn(ui, speedFor);
    if (!work?.left) {
      closeModal(ui);
      lookAtWork(ui, speedFor);
    } else if (ui.modalBox.querySelector('.spclk')?.textContent !== fmtClock(work.left)) win.follow();
  }

  #skip(value: string): void {
    const { ui } = this;
    const [item, plot = -1] = partsOf(value);
    const kind = item === 'h6' ? 'h6' : 'h1';
    if (!ui.order('dSkip', { kind, plot: Number(plot) })) return;
    ui.toast(t('daily.toast.skipBuild', { h: kind === 'h6' ? 6 : 1 }), 'ok');
    ui.pxModal?.re();
  }
}
