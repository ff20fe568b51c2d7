import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { cxDesc } from '../../windows/kit/kit';
import { bindSlider } from '../../windows/kit/slider';
import { protoOn } from '../../windows/proto';
import { contain } from '../errors';
import type { GameUi } from '../gameui';

/** What the settings window is made of. */

interface Option {
  readonly v: string | number;
  readonly label: string;
  readonly title?: string;
}

interface SettingsRow {
  readonly label: string;
  readonly act: string;
  readonly options: readonly Option[];
  /** The value that is marked: the chosen one, or the one in force while the row is locked. */
  readonly now: string | number;
  readonly title?: string;
  readonly note?: string;
  /** The note says what is in force, or why nothing happens yet: it isn't folded away. */
  readonly told?: boolean;
  readonly cls?: string;
  readonly wide?: boolean;
  /** The battery saver decides: nothing can be chosen. */
  readonly lock?: boolean;
}

/** Each row is made by itself: one that fails is left out and reported, and the rest of the sheet stands. */
export function sheet(...rows: readonly (() => string | false | undefined)[]): string {
  const made = (row: (typeof rows)[number]): string => {
    try {
      return row() || '';
    } catch (error) {
      contain(error);
      return '';
    }
  };
  return rows.map(made).join('');
}

const hint = (title: string | undefined): string => (title ? ` title="${esc(title)}"` : '');

/** A remark under a row; the card layout folds it away, unless it has to be told. */
export function note(text: string | undefined, told = false): string {
  if (!text) return '';
  return protoOn('settings') && !told ? cxDesc(text) : `<p class="snote">${text}</p>`;
}

/** A labelled group of the settings with whatever stands in it. */
export const group = (label: string, content: string, cls = '', title?: string): string =>
  `<div class="sgrp${cls && ` ${cls}`}"><div class="slab"${hint(title)}>${label}</div>${content}</div>`;

export function settingsRow(row: SettingsRow): string {
  const { act, now, lock } = row;
  const button = ({ v, label, title = row.title }: Option): string => {
    const on = v === now;
    const off = on || lock ? ' disabled' : '';
    return `<button class="${on ? 'on' : ''}" data-act="${act}" data-v="${v}"${hint(lock ? t('ui.set.saverLock') : title)}${off}>${label}</button>`;
  };
  const cls = [row.wide && 'wide', lock && 'lock', row.cls].filter(Boolean).join(' ');
  return group(row.label, `<div class="seg">${row.options.map(button).join('')}</div>${note(row.note, row.told)}`, cls);
}

const onOff = (): Option[] => [
  { v: 'on', label: t('ui.set.on') },
  { v: 'off', label: t('ui.set.off') },
];

/** A row with the values on and off. */
export const switchRow = (act: string, key: string, on: boolean, more: Partial<SettingsRow> = {}): string =>
  settingsRow({ label: t(key), act, options: onOff(), now: on ? 'on' : 'off', ...more });

export interface MenuButton {
  readonly act: string;
  /** Markup; a leading symbol becomes the icon and a muted part in parentheses the second line. */
  readonly label: string;
  readonly color?: 'green' | 'red' | '';
  readonly title?: string;
  /** In place of a symbol that the fonts don't draw. */
  readonly icon?: string;
}

const ICON = /^(\S*\p{ExtPict}\S*|[^\p{L}\p{N}\s]+)\s*/u;
const MUTED = /\s*<[^>]*muted[^>]*>\((.*?)\)<\/[^>]*>\s*/;

export function menuButton({ act, label, color = 'green', title, icon: own }: MenuButton): string {
  if (!protoOn('settings')) {
    return `<button class="btn ${color}" data-act="${act}"${hint(title)}>${label}</button>`;
  }
  const sub = MUTED.exec(label)?.[1];
  const whole = label.replace(MUTED, '');
  const icon = ICON.exec(whole);
  const text = icon ? whole.slice(icon[0].length) : whole;
  return `<button class="hkt${color === 'red' ? ' red' : ''}" data-act="${act}"${hint(title ?? text)}><i>${own ?? icon?.[1] ?? '•'}</i><span>${text}${sub ? `<small>${sub}</small>` : ''}</span></button>`;
}

interface VolumeRow {
  readonly id: 'vol' | 'mvol';
  readonly act: string;
  readonly label: string;
  readonly on: boolean;
  readonly value: number;
}

export function volumeRow({ id, act, label, on, value }: VolumeRow): string {
  return `<div class="svol"><button class="btn sm stog" data-act="${act}" aria-pressed="${on}" title="${t('ui.set.toggle')}">${on ? '🔊' : '🔇'}</button><label for="${id}">${label}</label><span>${value}</span><input type="range" id="${id}" min="0" max="100" value="${value}"></div>`;
}

/** The setting follows the finger; the window isn't drawn anew under it. */
export function bindVolume(ui: GameUi, id: VolumeRow['id'], set: (value: number) => void): void {
  const slider = ui.menu.querySelector<HTMLInputElement>(`#${id}`);
  if (!slider) return;
  slider.addEventListener('pointerdown', () => {
    ui.settings.menuDrag = true;
  });
  bindSlider(slider, (value) => {
    set(value);
    const shown = slider.parentElement?.querySelector('span');
    if (shown) shown.textContent = String(value);
  });
  slider.addEventListener('change', () => ui.track('setting', { k: id, v: Number(slider.value) }));
}
