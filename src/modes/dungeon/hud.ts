/*
 * Builds the markup that is laid over the dungeon's picture and keeps it in step with the view's
 * state. The string from runMarkup has to be in the element before hudParts looks up its pieces by
 * class; the functions that follow write into those pieces. Two countdowns on the view drive the
 * rest: `hudT` spaces out the refresh of cards, clock and boss bar, and `banT` ends the current
 * banner. Banners share one element, so a new one replaces the last. Names and translated texts go
 * through esc before they enter markup.
 */
import { esc } from '../../core/esc';
import { powerOf } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { clamp, percent } from '../../core/math';
import { HOUR_S } from '../../core/spans';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  DUNGEON_KILL_LOG_WINDOW,
  DUNGEON_LV_HIT,
  DUNGEON_LV_HP,
  DUNGEON_LV_PAY,
  DUNGEON_MOBS,
  type DungeonRoom,
} from '../../core/tables/dungeons';
import { firstName } from '../../core/tables/names';
import { fmtClock } from '../../core/timefmt';
import { RUN_TIME_MAX } from '../../game/dungeon/dungeonsim';
import { DUNGEON_POWER_MAX } from '../../game/dungeon/talismans';
import { writeHtml } from '../../windows/kit/morph';
import { partOf } from '../../windows/kit/part';
import type { DungeonView, DungeonViewConfig, HudParts } from './types';

/** What lies over the picture: where the run stands, who is in it, and the great moments. */

const SPEEDS = [1, 2, 4] as const;
const HUD_EVERY = 0.25;
/**
 * Longer than HUD_EVERY, so each refresh renews the waiting banner before it runs out; once nobody
 * renews it, it goes within 0.6 seconds.
 */
const WAIT_BANNER = 0.6;
const SWORDS = '⚔\uFE0F';

/** 1 to 10, whatever was written down. */
export function powLv({ tour, pow, set }: Pick<DungeonViewConfig, 'tour' | 'pow' | 'set'>): number {
  // On a tour `pow` counts, otherwise the level of the set. A missing value becomes 1, 3.6 rounds
  // to 4, and 0 is lifted to 1.
  return clamp(Math.round((tour ? pow : set.lv) ?? 1), 1, DUNGEON_POWER_MAX);
}

/**
 * 45 of 60 gives 75%. `max` must not be 0.
 */
const share = (hp: number, max: number): string => `${Math.round((100 * hp) / max)}%`;
/** Creatures from this radius on need room in the picture, and are a camp of their own. */
export const GREAT = 2.5;
/**
 * Only the first kind listed in the room is looked at. A missing room, an empty one or an unknown
 * kind counts as radius 0 and so isn't elite.
 */
export const isElite = (room: DungeonRoom | undefined): boolean =>
  (DUNGEON_MOBS[room?.mobs[0]?.[0] ?? '']?.r ?? 0) >= GREAT;
export const roomBoss = (room: DungeonRoom | undefined) =>
  room?.mobs.map(([id]) => DUNGEON_MOBS[id]).find((mob) => mob?.boss);

// Markup

export function powerBadge(cfg: DungeonViewConfig): string {
  const lv = powLv(cfg);
  // Levels 1 to 3 give p1, 4 to 6 p2 and 7 upward p3, the same bands as the colours of the runes
  // on the power stone.
  const look = lv > 6 ? 'p3' : lv > 3 ? 'p2' : 'p1';
  const text = esc(t('tz.v.pow', { lv, max: DUNGEON_POWER_MAX }));
  return `<span class="tzvbadge tzvpow ${look}" title="${esc(t('tz.v.powTip', { h: DUNGEON_KILL_LOG_WINDOW / HOUR_S, hp: percent(DUNGEON_LV_HP), hit: percent(DUNGEON_LV_HIT), pay: percent(DUNGEON_LV_PAY) }))}">${text}</span>`;
}

export const bossMarkup = (name: string): string =>
  `<div class="watch-foe tzvboss" hidden><span>${esc(name)}</span><i><b></b></i></div>`;

export function runMarkup(cfg: DungeonViewConfig, boss: string, rooms: number): string {
  // Compared with undefined, so that a clock of 0 still counts as live. A live run gets no speed
  // buttons.
  const live = cfg.clock !== undefined;
  const speeds = SPEEDS.map((n) => `<button data-sp="${n}"${n === 1 ? ' class="on"' : ''}>${n}×</button>`).join('');
  return `
    <div class="watch-fx tzvfx"></div>
    <div class="watch-top">
      <b class="tzvtt">${esc(cfg.title)}</b>
      <span class="tzvbadge${live ? ' live' : ''}">${esc(t(live ? 'tz.v.live' : 'tz.v.replay'))}</span>
      ${powerBadge(cfg)}
      <span class="tzvroom">${esc(t('tz.v.room', { n: 1, m: rooms }))}</span><span class="tzvtime"></span>
      ${live ? '' : `<span class="watch-set">${speeds}</span>`}
      <button data-leave>${esc(t('tz.v.exit'))}</button>
    </div>
    ${bossMarkup(boss)}
    <div class="watch-ban tzvban" role="status"></div>
    <div class="watch-row tzvcards"></div>
    <div class="tzvloot" hidden></div>`;
}

export function hudParts(el: HTMLElement): HudParts {
  const one = (selector: string): HTMLElement => partOf(el, selector);
  return {
    fx: one('.tzvfx'),
    room: one('.tzvroom'),
    ban: one('.tzvban'),
    cards: one('.tzvcards'),
    boss: one('.tzvboss'),
    bossFill: one('.tzvboss b'),
    time: one('.tzvtime'),
    loot: el.querySelector<HTMLElement>('.tzvloot'),
  };
}

// Banners

export function banner(view: DungeonView, text: string, kind: string, seconds: number): void {
  const { ban } = view.hud;
  const name = `watch-ban tzvban on ${kind}`.trim();
  // The waiting banner comes through here several times a second, so the page is only touched when
  // something differs.
  if (ban.className !== name) ban.className = name;
  if (ban.textContent !== text) ban.textContent = text;
  view.banT = seconds;
}

export function hideBanner(view: DungeonView): void {
  view.banT = 0;
  // Text and kind stay behind. Since `on` is gone, the class no longer equals the one that
  // banner() wants, and the same banner can be shown again.
  view.hud.ban.classList.remove('on');
}

export function bannerStep(view: DungeonView, dt: number): void {
  // Without this the banner would be hidden anew on every step after its time is up.
  if (view.banT <= 0) return;
  view.banT -= dt;
  if (view.banT <= 0) hideBanner(view);
}

/** Tells which camp the heroes have come to. */
export function roomBanner(view: DungeonView, n: number, silent = false): void {
  const { dungeon, hud, host, ended } = view;
  const { rooms } = dungeon;
  // `n` counts from 0: the first of five rooms reads as 1 and 5. This is written even when silent
  // or ended, while the banner and its sound are held back.
  hud.room.textContent = t('tz.v.room', { n: n + 1, m: rooms.length });
  const room = rooms[n];
  // What was told before a leap in time is over.
  if (silent && !ended) hideBanner(view);
  if (silent || ended || !room) return;
  // Only the last room is announced by its boss; a boss in an earlier room goes by the room's own
  // name.
  const boss = n === rooms.length - 1 ? roomBoss(room) : undefined;
  banner(view, boss?.name ?? room.name, boss ? 'boss' : '', 2.2);
  host.sfx(boss ? 'boss' : 'horn');
}

// The heroes

function cardLines({ cfg }: DungeonView): string[] {
  return cfg.set.team.map(({ L, dps }) => `${t('ui.common.lv', { n: L })} · ⚡ ${fmtNum(powerOf(dps))}`);
}

export function cards(view: DungeonView): void {
  const { cfg, heroes, hud } = view;
  // Level and power are worked out once and kept, so a later change to the team shows only after
  // `cardSub` is cleared.
  view.cardSub ??= cardLines(view);
  const lines = view.cardSub;
  const html = cfg.set.team.map(({ n, c }, i) => {
    // Team and heroes are matched by index. Where no hero stands yet, 0 of 1 gives an empty bar
    // instead of a division by zero.
    const { hp = 0, max = 1, down = false } = heroes[i]?.u ?? {};
    const name = `${CLASS_BY_ID[c]?.icon ?? SWORDS} ${firstName(n)}`;
    return `<div class="watch-key tzvcard${down ? ' down' : ''}"><span>${esc(name)}</span><small>${esc(lines[i] ?? '')}</small>
      <i><b style="width:${share(hp, max)}"></b></i></div>`;
  });
  writeHtml(hud.cards, html.join(''));
}

/** What lies over the picture leaves this much of it free. */
export function measureHud(view: DungeonView): void {
  const { boss, cards, room } = view.hud;
  // The lower edge of the boss bar or the height of the top bar, whichever reaches farther down.
  view.board = Math.max(boss.offsetTop + boss.offsetHeight, room.parentElement?.offsetHeight ?? 0);
  // In a view 900 high with cards starting at 780, the foot is 120; cards without height take
  // nothing.
  view.foot = cards.offsetHeight > 0 ? view.height - cards.offsetTop : 0;
}

// Now and then

function waitBanner(view: DungeonView): void {
  const { inSet, heroes, wait } = view;
  // With five heroes, 0 inside says that the gate waits, 2 shows the count, and 5 shows the time
  // left.
  const [n, max] = [inSet.size, heroes.length];
  const text =
    n === 0
      ? t('tz.v.gateWait')
      : n < max
        ? t('tz.v.prepSome', { n, max })
        : t('tz.v.prepAll', { time: fmtClock(wait) });
  banner(view, text, 'tourban', WAIT_BANNER);
}

function timer({ wait, inSet, T, run }: DungeonView): string {
  // Whoever isn't done by then has lost.
  if (wait <= 0) return `⏳ ${fmtClock(Math.min(T, run.t))} / ${fmtClock(RUN_TIME_MAX)}`;
  return t(inSet.size > 0 ? 'tz.v.prep' : 'tz.state.walk', { time: fmtClock(wait) });
}

export function hudStep(view: DungeonView, dt: number): void {
  if (view.tour) return;
  view.hudT -= dt;
  if (view.hudT > 0) return;
  // Set back to the full interval, not added to, so a long step causes one refresh and no burst of
  // late ones.
  view.hudT = HUD_EVERY;
  const { hud, mobs, run, ended, wait } = view;
  // Cards come before measureHud below, which reads where they lie.
  cards(view);
  hud.time.textContent = timer(view);
  if (wait > 0 && view.land) waitBanner(view);
  const boss = mobs.find(({ mob }) => mob?.boss)?.u;
  const fights = boss?.awake === true && !boss.down;
  // Equal values mean that the bar is shown without a fight or hidden during one. Measuring makes
  // the browser lay out the page, so it happens only on such a change.
  if (hud.boss.hidden === fights) {
    hud.boss.hidden = !fights;
    measureHud(view);
  }
  if (fights) hud.bossFill.style.width = share(boss.hp, boss.max);
  // No mood once the run has ended or while nobody fights; an awake boss outranks an ordinary
  // fight.
  view.mood = ended || !run.fight ? null : fights ? 'boss' : 'tense';
}

export function listenSpeeds(view: DungeonView, signal: AbortSignal): void {
  const buttons = [...view.el.querySelectorAll<HTMLElement>('[data-sp]')];
  for (const button of buttons) {
    const press = (): void => {
      // A missing or zero number falls back to normal speed.
      view.speed = Number(button.dataset.sp) || 1;
      for (const one of buttons) one.classList.toggle('on', one === button);
      view.host.sfx('click');
    };
    // Aborting the signal takes the listeners off again.
    button.addEventListener('click', press, { signal });
  }
}
