import type { Group } from 'three';
import { fmtNum, t } from '../../core/i18n';
import type { CubeRoundResult } from '../../core/types/cube';
import { feed } from './hud';
import { PHASE_SECONDS, passes } from './marks';
import { starCrownGeometry } from './props/plaza';
import type { Ground } from './types';
import type { CubeRealmView } from './view';
import { heroName, isSeen, model, playSpaced } from './viewkit';

/** Near the end of a phase the hero who earned the most points is its star. */

export class PhaseStar {
  /** Id of the hero, 0 for none, and what he is called. */
  hero = 0;
  name = '';
  /** Place of his tower, -1 for none. */
  tower = -1;
  /** Floats over him. */
  readonly crown: Group;

  constructor(ground: Ground) {
    this.crown = model(ground, starCrownGeometry());
    this.crown.visible = false;
    ground.scene.add(this.crown);
  }
}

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
  const tower = view.towers.find(({ id }) => id === team);
  if ((star?.id ?? 0) !== view.star.hero) {
    view.star.hero = star?.id ?? 0;
    view.star.name = star ? heroName(view, star.id) : '';
  }
  view.star.tower = tower?.place ?? -1;
  if (!star || !tower || !passes(view, s, jump, FROM * PHASE_SECONDS)) return;
  const fig = view.people.heroes.find(({ id }) => id === star.id);
  if (fig && isSeen(view, fig.x, fig.z)) view.fx.sparkle(fig.x, fig.z, 0xffd84a, 14, 0.6, fig.y + 1.3);
  playSpaced(view, 'coin', 0.3);
  const words = { name: view.star.name, p: fmtNum(Math.round(star.points)) };
  if (view.star.name) feed(view, t(night ? 'kupv.f.starNight' : 'kupv.f.starDay', words), tower.place);
}
