/*
 * Steps the side events of a phase once a frame and marks on the towers what a night has earned
 * them. Spoken events hang on moments in the phase, while the marks are worked out anew each frame
 * and compared with those that the tower already has. Fireworks go through a queue on the site: a
 * ceremony adds an entry, and later steps use it up. The schedules of all towers are read before
 * anything else is stepped.
 */
import { t } from '../../core/i18n';
import type { CubeRoundResult, CubeTeamLog } from '../../core/types/cube';
import { HOLD_POINTS } from '../../game/cube/cycle';
import { CLEAN_POINTS } from '../../game/cube/night';
import { stepChests } from './chests';
import { stepFavour } from './favour';
import { banner, feed } from './hud';
import { SKY_TIER_COLORS } from './kit';
import { PHASE_SECONDS, passes } from './marks';
import { stepPillars, stepPits } from './pits';
import { readSchedule } from './schedule';
import { stepSmith, stepWard } from './smith';
import { stepStar } from './star';
import { stepStorm, topOf } from './storm';
import type { PhaseMoment, TierRise, TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen, play, playSpaced, teamName } from './viewkit';

/** The smaller things that a phase brings to a team, besides building and fighting. */

const COLLAPSED = 0.9;
/** At this share of a night it is settled who came through it well. */
const SETTLED = 0.95;

// Marks on the flags

/** Whether a team came through the night so; told from its end until the next dusk. */
function earned(
  view: CubeRealmView,
  { id, result }: TowerView,
  honour: 'cl' | 'hd',
  round: CubeRoundResult | null,
  fraction: number,
): boolean {
  if (!round) return false;
  // The result of a night can be there before the night is over, so the mark is held back until
  // 0.95 of it has passed.
  if (round.night) return result?.[honour] === 1 && fraction >= SETTLED;
  // By day the honour comes from the log of the round before: day 42 looks for the entry with i
  // 41. If there is no such entry, or the team is not in it, there is no mark.
  const past: readonly CubeTeamLog[] = view.run?.log.find(({ i }) => i === round.i - 1)?.t ?? [];
  return past.find((team) => team.id === id)?.[honour] === 1;
}

function showHonours(view: CubeRealmView, tower: TowerView, round: CubeRoundResult | null, fraction: number): void {
  const [star, hold] = [earned(view, tower, 'cl', round, fraction), earned(view, tower, 'hd', round, fraction)];
  // Stops here in nearly every frame, so the decorations are marked stale only when a flag has
  // really changed.
  if (star === tower.star && hold === tower.held) return;
  tower.star = star;
  tower.held = hold;
  view.site.decoStale = true;
}

/**
 * Both text and line are translation keys, for the words over the tower and for the feed; up is
 * the height of those words above its top.
 */
interface Praise {
  readonly text: string;
  readonly line: string;
  readonly points: number;
  readonly up: number;
  readonly sparks: number;
}

function praise(view: CubeRealmView, tower: TowerView, { text, line, points, up, sparks }: Praise): void {
  feed(view, t(line, { team: teamName(tower), p: points }), tower.place);
  // The feed has the news either way; only sparks, floating words and the coin are left out for a
  // tower out of sight.
  if (!isSeen(view, tower.x, tower.z)) return;
  const y = topOf(tower);
  view.fx.sparkle(tower.x, tower.z, 0xffd84a, sparks, tower.cubes.half + 0.5, y + 1);
  view.fx.text(tower.x, y + up, tower.z, t(text, { p: points }), 'lvl', 2.6, 2.2);
  playSpaced(view, 'coin', 0.3);
}

/** What a night has cost and earned a team. */
function tellNight(view: CubeRealmView, tower: TowerView, s: number, jump: boolean): void {
  const { result } = tower;
  if (!result) return;
  if (result.lost > 0 && passes(view, s, jump, COLLAPSED * PHASE_SECONDS)) {
    feed(view, t('kupv.f.lost', { team: teamName(tower), k: result.lost }), tower.place);
  }
  // The same share as in earned, so the words and the mark on the flag come together. A team may
  // get both honours at once, and the heights 2.8 and 3.6 keep their words apart.
  if (!passes(view, s, jump, SETTLED * PHASE_SECONDS)) return;
  if (result.cl) {
    praise(view, tower, { text: 'kupv.cleanTxt', line: 'kupv.f.clean', points: CLEAN_POINTS, up: 2.8, sparks: 14 });
  }
  if (result.hd) {
    const sparks = view.low ? 8 : 18;
    praise(view, tower, { text: 'kupv.holdTxt', line: 'kupv.f.hold', points: HOLD_POINTS, up: 3.6, sparks });
  }
}

// A new sky

const BURSTS = 6;
/**
 * Seconds from one burst to the next: the six are due at 0, 0.28, 0.56, 0.84, 1.12 and 1.4.
 */
const BETWEEN = 0.28;

/**
 * Words and sound come at once, but the fireworks are only queued here; stepRises sets them off.
 */
export function ceremony(view: CubeRealmView, tower: TowerView, tier: number): void {
  const words = { team: teamName(tower), tier: t(`kup.tier.${tier}`) };
  banner(view, t('kupv.tierBan', words), 'tier', 3);
  play(view, 'level');
  feed(view, t('kupv.f.tier', words), tower.place);
  view.site.rises.push({ tower, t: 0, tier, burst: 0 });
}

function firework(view: CubeRealmView, { tower, tier, burst }: TierRise): void {
  // The caller counts the burst even when it is not drawn, so a rise out of sight ends on time
  // too.
  if (!isSeen(view, tower.x, tower.z)) return;
  const own = SKY_TIER_COLORS[tier] ?? SKY_TIER_COLORS[0];
  // Team colour, tier colour and pale yellow take turns: burst 4 gives index 1, the tier colour.
  const color = [tower.color, own, 0xfff0c0][burst % 3] ?? own;
  const [angle, far] = [2.1 * burst, burst % 2 ? 1.4 : 0.6];
  const [x, z] = [tower.x + far * Math.cos(angle), tower.z + far * Math.sin(angle)];
  view.fx.burst(x, z, color, view.low ? 8 : 16, 4.5, 0.18, topOf(tower) + 3 + 0.9 * (burst % 3));
  view.fx.sparkle(tower.x, tower.z, own, 6, tower.cubes.half + 0.6, topOf(tower) + 0.5);
  if (burst % 2 === 0) playSpaced(view, 'whoosh', 0.2);
}

function stepRises(view: CubeRealmView, dt: number): void {
  if (view.site.rises.length === 0) return;
  for (const rise of view.site.rises) {
    rise.t += dt;
    // A loop, so that a long frame catches up: after a first step of 0.6 seconds, bursts 0, 1 and
    // 2 go off together.
    while (rise.burst < BURSTS && rise.t >= rise.burst * BETWEEN) {
      firework(view, rise);
      rise.burst++;
    }
  }
  view.site.rises = view.site.rises.filter(({ burst }) => burst < BURSTS);
}

// The step

export function stepExtras(
  view: CubeRealmView,
  dt: number,
  { seconds: s, share: fraction, round, night, leapt: jump }: PhaseMoment,
): void {
  for (const tower of view.towers) readSchedule(view, tower, round);
  stepChests(view, s, jump);
  stepStorm(view, s, jump);
  for (const tower of view.towers) {
    if (night) tellNight(view, tower, s, jump);
    // Runs by day as well, because the marks of a night stay up through the day after it.
    showHonours(view, tower, round, fraction);
  }
  stepStar(view, s, fraction, round, night, jump);
  stepRises(view, dt);
  stepFavour(view, round);
  stepSmith(view, dt, view.city.kup?.wt ?? 0, jump);
  stepWard(view, view.city.kup?.ward ?? 0, jump);
  stepPits(view, fraction);
  stepPillars(view);
}
