/*
 * Builds the king's section of the panel from a run and the present time. It first works out
 * whether he is here or on which night he comes next, then puts his target, the list of his phases
 * and the outcome of his last night together. The health bar goes around that when the run has a
 * boss. Nothing is stored; each call reckons all of it anew.
 */
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import type { CubeRun } from '../../core/types/cube';
import { HOLD_POINTS } from '../../game/cube/cycle';
import {
  CUBE_BOSS_TIERS,
  CUBE_KING_NIGHTS,
  CUBE_KING_PHASES,
  cubeBossDealt,
  cubeBossTier,
  cubePhaseAt,
  cubePhaseStart,
  cubeTeamLabel,
  PHASE_MS,
} from '../../game/cube/record';
import {
  CUBE_CROWN_POUND,
  CUBE_CROWN_RANGED,
  CUBE_KING_STEPS,
  CUBE_NEAR_BONUS,
  cubeKingPhase,
  cubeKingStartPhase,
} from '../../game/cube/round';
import { teamById } from '../../game/cube/works';
import { cubeClock } from '../../net/cubeclock';
import { cxHead, shareText } from '../kit/kit';
import { fmtMul } from './words';

/** The Square King: how he fares, whom he has in his eye, and how the last of his nights went. */

const labelOf = (run: CubeRun, id: number | undefined) => {
  const team = teamById(run, id);
  return team ? cubeTeamLabel(run, team) : '';
};

function lastNight(run: CubeRun): string {
  // A phase without a king, or one in which he had no target, falls to −1 here and is passed over;
  // the last of the rest is his latest night.
  const log = run.log.filter(({ kr }) => (kr?.t ?? -1) >= 0).at(-1);
  const entry = log?.t.find(({ id }) => id === log.kr?.t);
  const team = labelOf(run, log?.kr?.t);
  // Nothing is told if the team can't be found any more, or if it neither held out nor lost
  // anything.
  if (!entry || !team || !(entry.hd || entry.lost > 0)) return '';
  const outcome = entry.hd
    ? `<b class="good">${t('kup.kral.held', { team, n: HOLD_POINTS })}</b>`
    : `<b class="bad">${t('kup.kral.fell', { team, n: entry.lost })}</b>`;
  const pounded = (entry.ks ?? 0) > 0.005 ? ` (${t('kup.away.ks', { pct: shareText(entry.ks ?? 0) })})` : '';
  return `<p class="muted">${t('kup.kral.last')}: ${outcome}${pounded}</p>`;
}

interface Visit {
  /** He is here now; else he comes next night. */
  readonly now: boolean;
  /**
   * Place in CUBE_KING_PHASES, not an id.
   */
  readonly phase: number;
  readonly eye: number | undefined;
  /**
   * Second target; set only while he is here and in the last of his phases.
   */
  readonly second: number | undefined;
}

/** The share of the phase that has passed; whole when the event has gone on without us. */
function progressOf(run: CubeRun, ms: number): number {
  const clock = cubeClock(ms);
  const { open, i, p } = cubePhaseAt(clock);
  // A quarter of the phase gone gives 0.25. If the gate is closed, or the clock is in another
  // phase than the run, it is 1.
  return open && i === run.i ? clamp((clock - cubePhaseStart(p)) / PHASE_MS, 0, 1) : 1;
}

function visitOf(run: CubeRun, ms: number): Visit | undefined {
  const { boss, cur, kt, i } = run;
  const route = cur?.kr;
  if (route && boss) {
    // The phase depends on his health now, his health when this phase began and how far it has
    // gone. If the run kept no starting health, the present one stands in, as if he had not been
    // hurt yet.
    const { p } = cubeKingPhase(route, boss.hp, cur.boss ?? boss.hp, boss.max, progressOf(run, ms));
    return { now: true, phase: p, eye: route.t, second: p === CUBE_KING_PHASES.length - 1 ? route.t2 : undefined };
  }
  // The first night after the current phase is the next one only because the nights are listed in
  // rising order. After the last of them there is no visit to tell of.
  const night = CUBE_KING_NIGHTS.find((one) => one > i);
  if (night === undefined) return undefined;
  // Before he has first come there is no health to read, so he is reckoned as unhurt: 1 of 1.
  const { hp, max } = boss ?? { hp: 1, max: 1 };
  return { now: false, phase: cubeKingStartPhase(night, hp, max), eye: kt, second: undefined };
}

const phaseName = (phase: number) => t(`kup.kph.${CUBE_KING_PHASES[phase]}`);

function phaseList(current: number): string {
  const words = { near: fmtMul(CUBE_NEAR_BONUS), crown: fmtMul(CUBE_CROWN_RANGED), hit: fmtMul(CUBE_CROWN_POUND) };
  const rows = CUBE_KING_PHASES.map((id, phase) => {
    const now = phase === current;
    const cls = now ? ' on' : phase < current ? ' past' : '';
    const effect = `<small${now ? '' : ' class="sdx"'}>${t(`kup.kph.${id}.fx`, words)}</small>`;
    return `<div class="kup-kph${cls}"><b>${now ? '▸ ' : ''}${phaseName(phase)}</b>${effect}</div>`;
  });
  return `<div class="kup-kphs">${rows.join('')}</div>`;
}

/** What is known of his phase, and the markup that tells more; nothing when there is nothing to tell. */
function cubeKingInfo(run: CubeRun, ms: number): { ph: string; html: string } | undefined {
  const tail = lastNight(run);
  // A dead king has no next visit, but his last night is still told below.
  const dead = run.boss !== undefined && run.boss.hp <= 0;
  const visit = dead ? undefined : visitOf(run, ms);
  if (!visit) return tail ? { ph: '', html: tail } : undefined;
  const { now, phase, eye, second } = visit;
  const target = labelOf(run, eye);
  const other = labelOf(run, second);
  const seen = target
    ? `<p>👁️ ${t(now ? 'kup.kral.eyeNight' : 'kup.kral.eyeDay', { team: target })}${other && ` ${t('kup.kral.eye2', { team: other })}`}</p>`
    : '';
  const ph = t(now ? 'kup.kral.phNow' : 'kup.kral.phNext', { ph: phaseName(phase) });
  return { ph, html: seen + phaseList(phase) + tail };
}

/** His health, with a mark at each damage tier and at each of his phases. */
export function cubeKingHtml(run: CubeRun, ms: number): string {
  const { boss } = run;
  const info = cubeKingInfo(run, ms);
  if (!boss) return info ? `<div class="kup-sec kup-boss">${info.html}</div>` : '';
  const dealt = cubeBossDealt(run);
  const health = boss.max > 0 ? boss.hp / boss.max : 0;
  const state =
    health <= 0
      ? `<b class="good">${t('kup.boss.dead')}</b>`
      : `<small>${t('kup.boss.hp', { pct: shareText(health) })}</small>`;
  // The bar fills with the damage dealt, not with the health left. Damage tiers therefore stand at
  // their own share, while his phases, given as health, are turned round: a step at 0.7 is drawn
  // at 30%. The last tier gets no mark.
  const mark = (share: number, cls = ''): string => `<u${cls && ` class="${cls}"`} style="left:${share * 100}%"></u>`;
  const marks =
    CUBE_BOSS_TIERS.slice(0, -1)
      .map((share) => mark(share))
      .join('') + CUBE_KING_STEPS.map((share) => mark(1 - share, 'kph')).join('');
  const step = t('kup.boss.step', { n: cubeBossTier(dealt), max: CUBE_BOSS_TIERS.length });
  const facts = [t('kup.boss.dealt', { pct: shareText(dealt) }), step, info?.ph].filter(Boolean).join(' · ');
  return `<div class="kup-sec kup-boss">${cxHead(t('kup.boss.name'), state)}<div class="kup-bbar"><i style="width:${Math.min(100, dealt * 100)}%"></i>${marks}</div><small>${facts}</small>${info?.html ?? ''}</div>`;
}
