import { altered } from '../../core/formulas/formulas';
import { fmtNum } from '../../core/i18n';
import { buildingName } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import type { SelectionKind } from '../../core/types/selection';
import { isFought } from '../../game/hunt/bossdare';
import { TUTORIAL_QUESTS } from '../../game/step/tick';
import { FREE_FINISH, plotBuildBlock } from '../../game/town/build';
import { tutorialBuilding } from '../../windows/advice/intro';
import type { StepAnchor, StepContext, StepView, TutorialStep } from './types';

/** What most steps are made of: questions to the city, and the two common kinds of step. */

export const NOWHERE: StepAnchor = { k: 'none' };
export const control = (...sel: string[]): StepAnchor => ({ k: 'dom', sel });

// Questions

export const reachedGoal = ({ s, seen }: StepContext, goal: number, prev: string): boolean =>
  s.tutorial >= goal || seen(prev);

export const isSelected = ({ sel }: StepContext, kind: SelectionKind, id?: number): boolean =>
  sel?.kind === kind && (id === undefined || sel.id === id);

const constructionIndex = (city: City, kind: string): number =>
  city.plots.findIndex(({ type, build }) => type === kind && build !== undefined);

/** The current goal counts as met, even before the next tick pays it. */
const goalMet = (city: City): boolean => TUTORIAL_QUESTS[city.tutorial]?.done(city) === true;

export const heroToTap = ({ heroes }: City): boolean =>
  heroes.some(({ state }) => state !== 'dead' && state !== 'gone' && state !== 'away');

export const firstZoneBoss = ({ monsters }: City): Monster | undefined =>
  monsters.find(({ boss, zone, hp }) => boss && zone === 0 && hp > 0);

/** Heroes have gone for that boss; one alone before a sound one only wards him off. */
export function bossFight(city: City): boolean {
  const boss = firstZoneBoss(city);
  if (!boss) return false;
  let fighters = 0;
  for (const { target } of city.heroes) if (target === boss.id) fighters++;
  return fighters > (isFought(boss) ? 0 : 1);
}

/** The boss may fall before its bounty is seen: what the player pressed counts, too. While he stands, only what was paid does. */
export const bountyPlaced = ({ s, acts }: StepContext): boolean => acts.has('bounty') && firstZoneBoss(s) === undefined;

interface GoalSite {
  readonly kind: string | null;
  readonly canStart: boolean;
  /** Nothing but gold is missing for it. */
  readonly lacksGold: boolean;
}

let asked: { city: City; key: string; site: GoalSite } | null = null;

/** The building that the current goal asks for, and whether it could be started now; looked up twice a second. */
function goalSite(city: City): GoalSite {
  let standing = 0;
  let building = 0;
  for (const { type, build } of city.plots) {
    if (type) standing++;
    if (build) building++;
  }
  const key = `${city.tutorial}|${standing}|${building}|${Math.floor(city.time * 2)}`;
  if (asked?.city !== city || asked.key !== key) {
    const kind = tutorialBuilding(city) ?? null;
    const starts = (of: City): boolean =>
      kind !== null && of.plots.some((_, plot) => plotBuildBlock(of, plot, kind) === undefined);
    const canStart = starts(city);
    const lacksGold = !canStart && starts(altered(city, { treasury: Number.MAX_SAFE_INTEGER }));
    asked = { city, key, site: { kind, canStart, lacksGold } };
  }
  return asked.site;
}

/** He has spent the gold for the next building: what costs nothing can be taught meanwhile. */
export const savesForGoal = ({ s }: StepContext): boolean => goalSite(s).lacksGold;

// Makers

interface Note extends Pick<StepView, 'text' | 'params' | 'anchor' | 'dim' | 'mark'> {}

/** Tells something, until the player has read it. */
export function noteStep(
  id: string,
  kind: TutorialStep['kind'],
  when: (ctx: StepContext) => boolean,
  show: (ctx: StepContext) => Note,
): TutorialStep {
  return {
    id,
    kind,
    when: (ctx) => ctx.placed && when(ctx),
    done: () => false,
    view: (ctx) => ({ phase: '', ok: true, ...show(ctx) }),
  };
}

const FINISH = control('#selbar [data-act="finishNow"]', '#side [data-act="finishNow"]');

const GUIDED_TEXTS: Readonly<Record<string, string>> = {
  inn: 'tut.s.b0.plot',
  blacksmith: 'tut.s.b1.plot',
  alchemist: 'tut.s.b2.plot',
};

function siteView(ctx: StepContext, kind: string, guided: boolean): StepView {
  const params = { name: buildingName(kind) };
  if (ctx.emptySel && ctx.sel && plotBuildBlock(ctx.s, ctx.sel.id, kind) === undefined) {
    return { phase: 'pick', text: 'tut.s.b.pick', params, anchor: control('#side .bopt.brec'), mark: 'bopt' };
  }
  const text = (guided && GUIDED_TEXTS[kind]) || 'tut.s.bn.plot';
  return { phase: 'plot', text, params, anchor: { k: 'plot', for: kind }, gesture: 'tap' };
}

function workView(ctx: StepContext, kind: string, plot: number): StepView {
  const left = (ctx.s.plots[plot]?.build?.end ?? 0) - ctx.s.time;
  const picked = isSelected(ctx, 'plot', plot);
  if (picked && left <= FREE_FINISH) {
    return { phase: 'fin', text: 'tut.s.b.fin', params: { sec: fmtNum(FREE_FINISH) }, anchor: FINISH, dim: true };
  }
  return { phase: 'wait', text: picked ? 'tut.s.b.watch' : 'tut.s.b.wait', anchor: { k: 'bld', type: kind } };
}

/**
 * Leads to the building that a goal asks for. A guided step stays until it stands; the others end when the work begins.
 * `prev` lets the step take over from one that was skipped before its building stood; whoever skips that, too, isn't asked again.
 */
export function buildStep(
  id: string,
  goal: number,
  kind: TutorialStep['kind'],
  guided = false,
  prev?: string,
): TutorialStep {
  return {
    id,
    kind,
    when: (ctx) => {
      const { s, seen } = ctx;
      const reached = s.tutorial === goal || (s.tutorial === goal - 1 && prev !== undefined && seen(prev));
      if (!ctx.placed || !reached || goalMet(s)) return false;
      const site = goalSite(s);
      if (site.kind === null) return false;
      return (guided && constructionIndex(s, site.kind) >= 0) || site.canStart;
    },
    done: ({ s, seen }) => {
      if (s.tutorial > goal || (s.tutorial === goal && goalMet(s))) return true;
      if (s.tutorial < goal - 1 && prev !== undefined && seen(prev)) return true;
      const site = goalSite(s).kind;
      return !guided && s.tutorial === goal && site !== null && constructionIndex(s, site) >= 0;
    },
    view: (ctx) => {
      const site = goalSite(ctx.s).kind;
      if (site === null) return { phase: 'plot', text: 'tut.s.bn.plot', params: { name: '' }, anchor: NOWHERE };
      const plot = guided ? constructionIndex(ctx.s, site) : -1;
      return plot < 0 ? siteView(ctx, site, guided) : workView(ctx, site, plot);
    },
  };
}
