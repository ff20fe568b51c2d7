import { fmtNum, t } from '../../core/i18n';
import type { CubeRoundResult } from '../../core/types/cube';
import { feed } from './hud';
import { PHASE_SECONDS, passes } from './marks';
import type { CubeRealmView } from './types';
import { fxOk, heroName, sfxR } from './viewkit';

/** Near the end of a phase the hero who earned the most points is its star. */

const FROM = 0.9;

interface Best {
  readonly id: number;
  /** Place of the tower, and the points. */
  readonly k: number;
  readonly points: number;
}

/** Of equals the first. */
export function bestHero(round: CubeRoundResult): Best | null {
  let best: Best | null = null;
  for (const [k, { h, hp }] of round.t.entries()) {
    for (const [j, points] of hp.entries()) {
      const id = h[j];
      if (id !== undefined && points > (best?.points ?? 0)) best = { id, k, points };
    }
  }
  return best;
}

export function stepStar(
  view: CubeRealmView,
  s: number,
  fraction: number,
  round: CubeRoundResult | null,
  night: boolean,
  jump: boolean,
): void {
  const star = round && fraction >= FROM ? bestHero(round) : null;
  const team = star && round?.t[star.k]?.id;
  const tv = view.towers.find(({ id }) => id === team);
  if ((star?.id ?? 0) !== view.starId) {
    view.starId = star?.id ?? 0;
    view.starName = star ? heroName(view, star.id) : '';
  }
  view.starK = tv?.k ?? -1;
  if (!star || !tv || !passes(view, s, jump, FROM * PHASE_SECONDS)) return;
  const fig = view.heroes.find(({ id }) => id === star.id);
  if (fig && fxOk(view, fig.x, fig.z)) view.fx.sparkle(fig.x, fig.z, 0xffd84a, 14, 0.6, fig.y + 1.3);
  sfxR(view, 'coin', 0.3);
  const words = { name: view.starName, p: fmtNum(Math.round(star.points)) };
  if (view.starName) feed(view, t(night ? 'kupv.f.starNight' : 'kupv.f.starDay', words), tv.k);
}
