import { t } from '../../../core/i18n';
import type { City } from '../../../core/types/city';
import type { CourtLayout } from '../../../core/types/court';
import type { CourtFighter } from '../../../core/types/siege';
import { courtFill, courtRef, heroFighter, makeCourtSetup } from '../../../game/court/courtarmy';
import { newKk } from '../../../game/court/siege/state';
import type { CourtState } from '../../../game/court/siege/types';
import type { CourtFind } from '../../../net/records/court';
import type { CourtDesigner } from './designer';
import { postCentre, seenFromOutside } from './draw';
import type { CourtEditor, EditOverlay } from './host';
import { promisedSetup } from './promise';

/** The drawing board in 3D: the same tools, another picture. */

/** What the picture depends on; it is built anew only when this changes. */
function courtKey({ plan, trial, scouted }: CourtDesigner): string {
  const { court, layout } = plan;
  if (trial) return `trial ${trial.su.seed}`;
  if (scouted) return `rival ${scouted.id}`;
  return court && layout ? [court.lv, court.g.join(), JSON.stringify(layout)].join('|') : '';
}

/** A rival's court as his besiegers know it. */
function rivalState({ def }: CourtFind, city: City): CourtState {
  const defence = { terr: def.terr, layout: seenFromOutside(def.layout), ref: courtRef(city), guards: [] };
  return newKk(makeCourtSetup(defence, [], 1));
}

/** The court with its guards on their posts, and nobody who attacks; or the one that is fought for or scouted. */
function shownState({ plan, trial, scouted, city: own }: CourtDesigner): CourtState | null {
  if (trial) return trial.st;
  if (scouted && own) return rivalState(scouted, own);
  const { court, layout } = plan;
  const city = plan.city();
  if (!city) return null;
  if (!court || !layout) {
    return newKk(promisedSetup(courtRef(city)));
  }
  const guards: CourtFighter[] = [];
  const places = new Map<number, number>();
  for (const [u, id] of court.g.entries()) {
    const hero = city.heroes.find((one) => one.id === id);
    const fighter = hero ? heroFighter(city, hero) : null;
    if (!fighter) continue;
    places.set(u, guards.length);
    guards.push(fighter);
  }
  const posts = layout.posts.flatMap((post) => {
    const u = places.get(post.u);
    return u === undefined ? [] : { ...post, u };
  });
  const fill = courtFill(city);
  const defence = { terr: court.terr, layout: { ...layout, posts }, ref: courtRef(city), guards, fill, look: court.sk };
  return newKk(makeCourtSetup(defence, [], 1));
}

export async function open3d(designer: CourtDesigner): Promise<void> {
  const { isOpen, flat, d3, host } = designer;
  const { edit3d } = host.views;
  if (!edit3d || !isOpen || flat || d3 || designer.raising) return;
  const raising = new AbortController();
  const { signal } = raising;
  designer.raising = raising;
  designer.el.classList.add('kkwait');
  try {
    // The window opens with the plan; what stands in the court is worked out after that.
    await new Promise((resolve) => setTimeout(resolve));
    const state = signal.aborted ? null : shownState(designer);
    if (!state) return;
    const key = courtKey(designer);
    const editor = await edit3d(state, signal, (broken) => {
      // The plan serves as well.
      designer.flat ||= broken;
      close3d(designer);
    });
    if (!editor || !(await editor.ready) || signal.aborted) return;
    designer.d3 = editor;
    // A battle that has begun meanwhile is still to be shown.
    designer.d3Key = designer.trial ? '' : key;
    designer.letGo();
    designer.d3Look = designer.plan.court?.sk ?? 0;
    designer.el.classList.add('kk3d');
    area3d(designer, editor);
    if (!designer.plan.court) editor.survey();
    designer.render();
    designer.draw();
  } catch (error) {
    console.error('[kk]', error);
    designer.flat = true;
    designer.say(t('kk.d3.fail'), 'err');
  } finally {
    if (designer.raising === raising) settle(designer);
  }
}

/** No view is being raised any more. */
function settle(designer: CourtDesigner): void {
  designer.raising = null;
  designer.el.classList.remove('kkwait');
}

/** Also ends a view that isn't ready yet. */
export function close3d(designer: CourtDesigner): void {
  const { d3, raising } = designer;
  settle(designer);
  raising?.abort();
  if (!d3) return;
  designer.d3 = null;
  designer.letGo();
  designer.el.classList.remove('kk3d');
  d3.leave();
  if (!designer.isOpen) return;
  designer.fit();
  designer.render();
}

export function area3d({ map }: CourtDesigner, editor: CourtEditor): void {
  const { x, y, width, height } = map.getBoundingClientRect();
  editor.area({ x, y, w: width, h: height });
}

/** Another look of the stone needs another picture; it is raised with the next render. */
export function relook(designer: CourtDesigner): void {
  if (designer.d3 && designer.d3Look !== (designer.plan.court?.sk ?? 0)) close3d(designer);
}

/** What stands over the guards' posts; `chosen` is the guard in hand. */
function postMarks(layout: CourtLayout, name: (guard: number) => string, chosen = -1): EditOverlay['posts'] {
  return layout.posts.flatMap((post) => {
    const centre = postCentre(layout, post);
    if (!centre) return [];
    const b = post.hide === 1 || post.hide === 3 ? (post.b ?? -1) : -1;
    return { x: centre[0], z: centre[1], b, n: name(post.u), on: post.u === chosen };
  });
}

/** Tells the 3D view what has changed. */
export function sync3d(designer: CourtDesigner, editor: CourtEditor): void {
  const { plan, ghost, rings, editable, trial, scouted } = designer;
  const { layout } = plan;
  if (!layout) return;
  const key = courtKey(designer);
  const state = key === designer.d3Key ? null : shownState(designer);
  if (state) {
    designer.d3Key = key;
    editor.setState(state, trial !== null);
  }
  if (!editable) {
    const rival = trial ? null : scouted;
    const seen = rival ? postMarks(seenFromOutside(rival.def.layout), () => '🛡️') : [];
    editor.overlay({ ghost: null, sel: -1, hide: -1, rings: rival !== null && rings, posts: seen });
    return;
  }
  const posts = postMarks(layout, (u) => String(u + 1), plan.tool === 'guard' ? plan.gsel : -1);
  editor.overlay({ ghost, sel: plan.sel, hide: designer.lifted, rings, posts });
}
