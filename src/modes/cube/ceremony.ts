import { cssColor } from '../../core/csscolor';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeEventRecord, CubeState, CubeTeamSummary } from '../../core/types/cube';
import { CUBE_BOSS_TIERS, CUBE_SHAPES, cubeTeamCodeName } from '../../game/cube/record';
import { eventDateText, MEDALS, teamHeroes, tierOf } from './ceremonywords';
import { SKY_TIER_COLORS } from './kit';
import type { CubeRealmView } from './types';
import { sfx } from './viewkit';

/** The card at the end of an event: a podium, what the city has earned, and a picture of both to share. */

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

export function cerHtml(event: CubeEventRecord, fresh: boolean): string {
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
    <div class="kupv-cer-b"><button class="btn gold" data-cer="save">${esc(t('kupv.cer.save'))}</button>
      <button class="btn" data-cer="x">${close}</button></div></div>`;
}

// Showing it

function countUp(view: CubeRealmView): void {
  const k = clamp((view.time - view.cerT0 - WAIT) / COUNT_SECONDS, 0, 1);
  const share = 1 - (1 - k) ** 3;
  for (const figure of view.hud.cer.querySelectorAll<HTMLElement>('[data-n]')) {
    figure.textContent = fmtNum(Math.round(Number(figure.dataset.n) * share));
  }
  if (k < 1) return;
  view.cerDone = true;
  sfx(view, 'kupTick7');
}

/** Answers whether the card is shown. */
export function cerStep(view: CubeRealmView, running: boolean): boolean {
  const { kup } = view.s;
  const event = kup?.last[0];
  const { cer } = view.hud;
  const shown = !running && kup !== undefined && event !== undefined && event.teams.length > 0;
  if (!shown || view.cerHide.has(event.e)) {
    cer.hidden = true;
    view.cerE = -1;
    return false;
  }
  if (view.cerE !== event.e) {
    const fresh = isNewRecord(kup, event);
    cer.innerHTML = cerHtml(event, fresh);
    cer.hidden = false;
    Object.assign(view, { cerE: event.e, cerT0: view.time, cerDone: false });
    sfx(view, fresh ? 'win' : 'kupFloor');
  }
  if (!view.cerDone) countUp(view);
  return true;
}
