import { cssColor } from '../../core/color';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeEventRecord, CubeState, CubeTeamSummary } from '../../core/types/cube';
import { CUBE_BOSS_TIERS, CUBE_SHAPES, cubeTeamCodeName } from '../../game/cube/record';
import { MEDALS } from '../../windows/kit/kit';
import { eventDateText, teamHeroes, tierOf } from './ceremonywords';
import { SKY_TIER_COLORS } from './kit';
import type { CubeRealmView } from './view';
import { play } from './viewkit';

/** The card at the end of an event: a podium, what the city has earned, and a picture of both to share. */

export class Ceremony {
  /** The event whose card is shown, -1 for none; since when, and whether it has counted up. */
  event = -1;
  since = 0;
  counted = false;
  /** Events whose card the player has put away. */
  hidden = new Set<number>();
}

const CONFETTI = 26;
/** The figures wait, then count up. */
const WAIT = 0.9;
const COUNT_SECONDS = 2.2;
/** The first stands in the middle. */
const PLACES = [1, 0, 2] as const;
const HEIGHTS = [82, 64, 50] as const;

// The card

export function isNewRecord({ best, last }: Pick<CubeState, 'best' | 'last'>, event: CubeEventRecord): boolean {
  const older = last.filter(({ e }) => e < event.e);
  return event.best > 0 && event.best >= best && older.every((one) => event.best > one.best);
}

function column(team: CubeTeamSummary, rank: number): string {
  const tier = tierOf(team);
  const shape = t(`kup.shape.${CUBE_SHAPES[team.sh ?? 0] ?? CUBE_SHAPES[0]}`);
  const name = team.nm === undefined ? '' : `<span class="kupv-pod-tn">${esc(cubeTeamCodeName(team.nm))}</span>`;
  return `<div class="kupv-pod-c r${rank}" style="--h:${HEIGHTS[rank]}%;--tc:${tier.color}">${name}
    <span class="kupv-pod-nm">${esc(teamHeroes(team))}</span>
    <span class="kupv-pod-sh">${esc(shape)} · ✨ ${fmtNum(team.pts)}</span>
    <i><em>${MEDALS[rank]}</em><b>🧱 ${team.fl}</b><small>${esc(tier.name)}</small></i></div>`;
}

function moreText({ kills, pts, boss, gw = 0, gb = 0 }: CubeEventRecord): string {
  return [
    t('kupv.cer.more', { kills: fmtNum(kills), pts: fmtNum(pts) }),
    boss > 0 && t('kupv.cer.boss', { n: boss, max: CUBE_BOSS_TIERS.length }),
    gw > 0 && t('kupv.cer.goals', { n: gw, nis: gb }),
  ]
    .filter(Boolean)
    .join(' · ');
}

function confetti(): string {
  const flakes = Array.from({ length: CONFETTI }, (_, k) => {
    const color = cssColor(SKY_TIER_COLORS[k % SKY_TIER_COLORS.length] ?? 0);
    return `<i class="kupv-cf" style="--x:${(37 * k) % 100}%;--d:${((0.29 * k) % 2.6).toFixed(2)}s;--c:${color}"></i>`;
  });
  return `<div class="kupv-cfx">${flakes.join('')}</div>`;
}

const button = (action: string, key: string, cls = 'btn'): string =>
  `<button class="${cls}" data-cer="${action}">${esc(t(key))}</button>`;

/** `tour`: nobody of the player's own city was there, so that there is nothing to keep and more to see. */
export function cardHtml(event: CubeEventRecord, fresh: boolean, tour = false): string {
  const { gold, xp, nis, heroes, best, teams } = event;
  const columns = PLACES.map((rank) => (teams[rank] ? column(teams[rank], rank) : ''));
  const prize = (icon: string, n: number): string => `<span>${icon} <b data-n="${Number(n) || 0}">0</b></span>`;
  const close = esc(t('kupv.cer.close'));
  return `<div class="kupv-cer-in">${fresh ? confetti() : ''}
    <button class="kupv-cer-x" data-cer="x" aria-label="${close}">✕</button>
    <b class="kupv-cer-tt">${esc(t('kupv.cer.title'))}</b>
    <small class="kupv-cer-sub">${esc(t('kupv.cer.sub', { when: eventDateText(event), n: heroes }))}</small>
    ${fresh ? `<div class="kupv-cer-rec">${esc(t('kupv.cer.rec', { n: best }))}</div>` : ''}
    <div class="kupv-pod">${columns.join('')}</div>
    <div class="kupv-cer-r">${prize('🪙', gold)}${prize('⭐', xp)}${prize('🎖\uFE0F', nis)}</div>
    <small class="kupv-cer-sub">${esc(moreText(event))}</small>
    ${tour ? `<small class="kupv-cer-sub">${esc(t('kupv.tour.prize'))}</small>` : ''}
    <div class="kupv-cer-b">${tour ? button('again', 'kupv.tour.again', 'btn gold') : button('save', 'kupv.cer.save', 'btn gold')}
      ${button('x', 'kupv.cer.close')}</div></div>`;
}

// Showing it

function countUp(view: CubeRealmView): void {
  const k = clamp((view.time - view.ceremony.since - WAIT) / COUNT_SECONDS, 0, 1);
  const share = 1 - (1 - k) ** 3;
  for (const figure of view.hud.card.querySelectorAll<HTMLElement>('[data-n]')) {
    figure.textContent = fmtNum(Math.round(Number(figure.dataset.n) * share));
  }
  if (k < 1) return;
  view.ceremony.counted = true;
  play(view, 'kupTick7');
}

/** Answers whether the card is shown. */
export function stepCard(view: CubeRealmView, running: boolean): boolean {
  const { kup } = view.city;
  const event = kup?.last[0];
  const { card } = view.hud;
  // Until the round that has just ended is counted, the latest record is last week's.
  const shown = !running && !view.run && kup !== undefined && event !== undefined && event.teams.length > 0;
  if (!shown || view.ceremony.hidden.has(event.e)) {
    card.hidden = true;
    view.ceremony.event = -1;
    return false;
  }
  if (view.ceremony.event !== event.e) {
    const fresh = isNewRecord(kup, event);
    card.innerHTML = cardHtml(event, fresh, view.tour !== null);
    card.hidden = false;
    Object.assign(view.ceremony, { event: event.e, since: view.time, counted: false });
    play(view, fresh ? 'win' : 'kupFloor');
  }
  if (!view.ceremony.counted) countUp(view);
  return true;
}
