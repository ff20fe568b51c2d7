import { t } from '../../core/i18n';
import type { CubeRoundResult, CubeTeamLog } from '../../core/types/cube';
import { HOLD_POINTS } from '../../game/cube/cycle';
import { CLEAN_POINTS } from '../../game/cube/night';
import { stepChests } from './chests';
import { stepFoc } from './favour';
import { banner, feed } from './hud';
import { SKY_TIER_COLORS } from './kit';
import { PHASE_SECONDS, passes } from './marks';
import { stepPillars, stepPits } from './pits';
import { evFor } from './schedule';
import { stepSmith, stepWard } from './smith';
import { stepStar } from './star';
import { stepStorm, topOf } from './storm';
import type { CubeRealmView, TierRise, TowerView } from './types';
import { fxOk, sfx, sfxR, tn } from './viewkit';

/** The smaller things that a phase brings to a team, besides building and fighting. */

const COLLAPSED = 0.9;
/** At this share of a night it is settled who came through it well. */
const SETTLED = 0.95;

// Marks on the flags

/** Whether a team came through the night so; told from its end until the next dusk. */
function earned(
  view: CubeRealmView,
  { id, ph }: TowerView,
  honour: 'cl' | 'hd',
  round: CubeRoundResult | null,
  fraction: number,
): boolean {
  if (!round) return false;
  if (round.night) return ph?.[honour] === 1 && fraction >= SETTLED;
  const past: readonly CubeTeamLog[] = view.run?.log.find(({ i }) => i === round.i - 1)?.t ?? [];
  return past.find((team) => team.id === id)?.[honour] === 1;
}

function showHonours(view: CubeRealmView, tv: TowerView, round: CubeRoundResult | null, fraction: number): void {
  const [star, hold] = [earned(view, tv, 'cl', round, fraction), earned(view, tv, 'hd', round, fraction)];
  if (star === tv.star && hold === tv.hold) return;
  tv.star = star;
  tv.hold = hold;
  view.decoDirty = true;
}

interface Praise {
  readonly text: string;
  readonly line: string;
  readonly points: number;
  readonly up: number;
  readonly sparks: number;
}

function praise(view: CubeRealmView, tv: TowerView, { text, line, points, up, sparks }: Praise): void {
  feed(view, t(line, { team: tn(tv), p: points }), tv.k);
  if (!fxOk(view, tv.x, tv.z)) return;
  const y = topOf(tv);
  view.fx.sparkle(tv.x, tv.z, 0xffd84a, sparks, tv.bd.half + 0.5, y + 1);
  view.fx.text(tv.x, y + up, tv.z, t(text, { p: points }), 'lvl', 2.6, 2.2);
  sfxR(view, 'coin', 0.3);
}

/** What a night has cost and earned a team. */
function tellNight(view: CubeRealmView, tv: TowerView, s: number, jump: boolean): void {
  const { ph } = tv;
  if (!ph) return;
  if (ph.lost > 0 && passes(view, s, jump, COLLAPSED * PHASE_SECONDS)) {
    feed(view, t('kupv.f.lost', { team: tn(tv), k: ph.lost }), tv.k);
  }
  if (!passes(view, s, jump, SETTLED * PHASE_SECONDS)) return;
  if (ph.cl) {
    praise(view, tv, { text: 'kupv.cleanTxt', line: 'kupv.f.clean', points: CLEAN_POINTS, up: 2.8, sparks: 14 });
  }
  if (ph.hd) {
    const sparks = view.lo ? 8 : 18;
    praise(view, tv, { text: 'kupv.holdTxt', line: 'kupv.f.hold', points: HOLD_POINTS, up: 3.6, sparks });
  }
}

// A new sky

const BURSTS = 6;
const BETWEEN = 0.28;

export function ceremony(view: CubeRealmView, tv: TowerView, tier: number): void {
  const words = { team: tn(tv), tier: t(`kup.tier.${tier}`) };
  banner(view, t('kupv.tierBan', words), 'tier', 3);
  sfx(view, 'level');
  feed(view, t('kupv.f.tier', words), tv.k);
  view.cere.push({ tv, t: 0, ti: tier, n: 0 });
}

function firework(view: CubeRealmView, { tv, ti, n }: TierRise): void {
  if (!fxOk(view, tv.x, tv.z)) return;
  const own = SKY_TIER_COLORS[ti] ?? SKY_TIER_COLORS[0];
  const color = [tv.col, own, 0xfff0c0][n % 3] ?? own;
  const [angle, far] = [2.1 * n, n % 2 ? 1.4 : 0.6];
  const [x, z] = [tv.x + far * Math.cos(angle), tv.z + far * Math.sin(angle)];
  view.fx.burst(x, z, color, view.lo ? 8 : 16, 4.5, 0.18, topOf(tv) + 3 + 0.9 * (n % 3));
  view.fx.sparkle(tv.x, tv.z, own, 6, tv.bd.half + 0.6, topOf(tv) + 0.5);
  if (n % 2 === 0) sfxR(view, 'whoosh', 0.2);
}

function stepCere(view: CubeRealmView, dt: number): void {
  if (view.cere.length === 0) return;
  for (const rise of view.cere) {
    rise.t += dt;
    while (rise.n < BURSTS && rise.t >= rise.n * BETWEEN) {
      firework(view, rise);
      rise.n++;
    }
  }
  view.cere = view.cere.filter(({ n }) => n < BURSTS);
}

// The step

export function stepExtras(
  view: CubeRealmView,
  dt: number,
  s: number,
  fraction: number,
  round: CubeRoundResult | null,
  night: boolean,
  jump: boolean,
): void {
  for (const tv of view.towers) evFor(view, tv, round);
  stepChests(view, s, jump);
  stepStorm(view, s, jump);
  for (const tv of view.towers) {
    if (night) tellNight(view, tv, s, jump);
    showHonours(view, tv, round, fraction);
  }
  stepStar(view, s, fraction, round, night, jump);
  stepCere(view, dt);
  stepFoc(view, round);
  stepSmith(view, dt, view.s.kup?.wt ?? 0, jump);
  stepWard(view, view.s.kup?.ward ?? 0, jump);
  stepPits(view, fraction);
  stepPillars(view);
}
