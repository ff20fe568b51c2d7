/*
 * Builds the HUD's markup as one string and afterwards finds its elements again. The string from
 * hudMarkup has to be in the page before hudParts is called on the element around it. Class names
 * and data attributes tie the two together, and the click handling reads the same attributes, so a
 * rename has to be made in all these places. The replay bar's arithmetic is here as well, for
 * placing marks by time.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import {
  KEEP_PASS_ICON,
  KEEP_ZONES,
  type KeepId,
  type KeepZone,
  keepName,
  keepZoneCount,
} from '../../core/tables/keep';
import { valeFlag } from '../../net/flags';
import { touch } from '../../settings/gfx';
import { keepZoneName } from '../../windows/keep/keeplabels';
import { tip } from '../../windows/kit/kit';
import { partOf } from '../../windows/kit/part';
import type { KeepReplayInfo, MarkKind, ReplayMark } from './records';
import type { KeepViewOptions } from './view';
import { eventText } from './words';

/** What lies over the keep, before anything is known of the war. */

const DIRECTIONS = ['⬆️', '➡️', '⬇️', '⬅️'] as const;
/**
 * Used only for zones without a gate number; the others get an arrow.
 */
const WARDS = { out: '🏘️', in: '🏯', hall: '💠', gate: '🚪' } as const;
export const REPLAY_SPEEDS = [1, 10, 30, 60] as const;
/**
 * hudMarkup marks the button for 1 as chosen, so the list has to contain 1.
 */
const TOUR_SPEEDS = [1, 3, 10] as const;
/** A replay begins so long before its war. */
const LEAD_IN = 60_000;

const MARKS: Readonly<Record<MarkKind, string>> = {
  war: '#f2eee4',
  gate: '#e0a040',
  zone: '#ffd06a',
  take: '#ff5a4a',
  clash: '#c080ff',
  delve: '#6ac8ff',
  raid: '#8fe08a',
};

/**
 * Numbers outside 0 to 3 give an empty string.
 */
export const gateArrow = (gate: number): string => DIRECTIONS[gate] ?? '';

function zoneButton(keep: KeepId, { id, kind, gate }: KeepZone): string {
  const name = keepZoneName(keep, id);
  // A gate's button shows its direction in place of the zone's name, which stays in the title.
  const [icon, short] = gate === undefined ? [WARDS[kind], name] : [gateArrow(gate), t(`keep.dir.${gate}`)];
  return `<button data-z="${id}" title="${esc(name)}">${icon}<span>${esc(short)}</span></button>`;
}

function passButton(keep: KeepId): string {
  const name = esc(t('keep.zone.pass'));
  // The pass has no entry in the zone table, so its button carries the zone count as its number.
  return `<button data-z="${keepZoneCount(keep)}" title="${name}">${KEEP_PASS_ICON}<span>${name}</span></button>`;
}

// Replay

export const barStart = ({ from }: KeepReplayInfo): number => from - LEAD_IN;
/**
 * Position on the bar, 0 at its start and 1 at the end. With from at 60,000 and end at 180,000 the
 * bar starts at 0, and the war's beginning lies at a third. Times outside give values below 0 or
 * above 1; the result is not clamped.
 */
export const barShare = (info: KeepReplayInfo, at: number): number =>
  (at - barStart(info)) / Math.max(1, info.end - barStart(info));

function markHtml(info: KeepReplayInfo, { t: at, k, ev }: ReplayMark): string {
  const share = barShare(info, at);
  // Marks outside the bar's span are left out, not pushed to its ends.
  if (share < 0 || share > 1) return '';
  const title = esc(ev ? eventText(ev) : t('klv.warOn'));
  return `<i style="left:${(100 * share).toFixed(2)}%;--c:${MARKS[k] ?? '#ffffff'}" title="${title}"></i>`;
}

function replayHtml(info: KeepReplayInfo): string {
  // The action's name is also the key of its tip, except for 'sp', whose tip is filed under
  // 'speed'.
  const button = (action: string, icon: string): string =>
    `<button data-rp="${action}" ${tip(`klv.rp.${action === 'sp' ? 'speed' : action}`, { list: REPLAY_SPEEDS.map((times) => `${times}×`).join(' · ') })}>${icon}</button>`;
  return `<div class="klv-rp">
    ${button('prev', '⏮')}${button('play', '⏸')}${button('next', '⏭')}${button('sp', '1×')}
    <div class="klv-rpbar" ${tip('klv.rp.bar')}><div class="klv-rpfill"></div>${info.marks
      .map((mark) => markHtml(info, mark))
      .join('')}<div class="klv-rpknob"></div></div>
    <span class="klv-rpt"></span>
  </div>`;
}

// All of it

export function hudMarkup({ k, tag, demo, panel, replay }: KeepViewOptions): string {
  const speeds = TOUR_SPEEDS.map((n) => `<button data-sp="${n}"${n === 1 ? ' class="on"' : ''}>${n}×</button>`);
  // Dropping empty hints first keeps a lone dot from trailing when there is no panel.
  const fingers = [t('klv.hintTouch'), panel ? t('klv.hintCard') : ''].filter(Boolean).join(' · ');
  const hint = touch ? fingers : t('klv.hint');
  const zones = (KEEP_ZONES[k] ?? []).map((zone) => zoneButton(k, zone)).join('');
  // Tour speeds, panel and replay bar appear only if their options are set, which is why hudParts
  // allows for their absence. Names and labels are escaped because the result is used as HTML.
  return `
    <div class="watch-fx klv-fx"></div>
    <div class="watch-fx klv-signs"></div>
    <div class="watch-top">
      <b class="klv-tt">🏰 ${esc(keepName(k))}</b>
      ${tag ? `<span class="klv-tag">${esc(tag)}</span>` : ''}
      <span class="klv-clock"></span>
      ${demo ? `<span class="watch-set klv-sp">${speeds.join('')}<button data-re>${esc(t('klv.replay'))}</button></span>` : ''}
      <span class="klv-gates"></span>
      <span class="klv-stone" ${tip('keep.ui.stone')}>💠<i><b></b></i> <em></em></span>
      <span class="watch-set klv-ways">
        <button class="klv-mine" data-mine ${tip('klv.mineTip')} hidden>🎯 <span>${esc(t('klv.mine'))}</span></button>
        ${panel ? `<button class="klv-pnb" data-pnb ${tip('klv.panelTip')}>📋</button>` : ''}
        <button class="klv-home" data-home ${tip('klv.home')}>🏝️</button>
        <button data-leave>${esc(t('klv.exit'))}</button>
      </span>
    </div>
    <div class="klv-tide" ${tip('klv.tide')} hidden></div>
    <div class="watch-hint">${esc(hint)}</div>
    <div class="watch-ban boss klv-ban" role="status"></div>
    <div class="watch-feed klv-feed"></div>
    <div class="klv-sq" hidden></div>
    <div class="klv-low"><div class="klv-after" hidden></div>${replay ? replayHtml(replay.info) : ''}
      <div class="klv-zones">${zones}${panel && valeFlag() ? passButton(k) : ''}</div>
    </div>
    ${panel ? '<div class="klv-pn cxkeep" hidden></div><div class="klv-sh"></div>' : ''}`;
}

export function hudParts(el: HTMLElement) {
  // For parts that are in the markup whatever the options are; those that depend on an option go
  // through maybe and can be null.
  const one = (selector: string): HTMLElement => partOf(el, selector);
  const maybe = (selector: string): HTMLElement | null => el.querySelector<HTMLElement>(selector);
  return {
    title: one('.klv-tt'),
    clock: one('.klv-clock'),
    gates: one('.klv-gates'),
    stone: one('.klv-stone b'),
    left: one('.klv-stone em'),
    tide: one('.klv-tide'),
    mine: one('.klv-mine'),
    ban: one('.klv-ban'),
    after: one('.klv-after'),
    feed: one('.klv-feed'),
    squad: one('.klv-sq'),
    panelButton: maybe('.klv-pnb'),
    panel: maybe('.klv-pn'),
    sheet: maybe('.klv-sh'),
    play: maybe('[data-rp="play"]'),
    bar: maybe('.klv-rpbar'),
    fill: maybe('.klv-rpfill'),
    knob: maybe('.klv-rpknob'),
    clock2: maybe('.klv-rpt'),
    zones: [...el.querySelectorAll<HTMLElement>('[data-z]')],
  };
}
/**
 * Derived from the function, so a part added there is known to the type at once.
 */
export type HudParts = ReturnType<typeof hudParts>;
