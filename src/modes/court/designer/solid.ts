import { t } from '../../../core/i18n';
import type { CourtFighter } from '../../../core/types/siege';
import { courtRef, heroFighter, makeCourtSetup } from '../../../game/court/courtarmy';
import { newKk } from '../../../game/court/siege/state';
import type { CourtState } from '../../../game/court/siege/types';
import type { CourtDesigner } from './designer';
import { postCentre } from './draw';
import type { CourtEditor } from './host';

/** The drawing board in 3D: the same tools, another picture. */

/** What the picture depends on; it is built anew only when this changes. */
function layoutKey({ plan }: CourtDesigner): string {
  const { court, layout } = plan;
  return court && layout ? [court.lv, court.g.join(), JSON.stringify(layout)].join('|') : '';
}

/** The court with its guards on their posts, and nobody who attacks. */
function editState({ plan }: CourtDesigner): CourtState | null {
  const { court, layout } = plan;
  const city = plan.city();
  if (!city || !court || !layout) return null;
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
  const defence = { terr: court.terr, layout: { ...layout, posts }, ref: courtRef(city), guards };
  return newKk(makeCourtSetup(defence, [], 1));
}

/** It may still be shown: the player may have gone on while it loaded. */
const wanted = ({ isOpen, tab, trial, d3 }: CourtDesigner): boolean => isOpen && tab === 'edit' && !trial && !d3;

export async function open3d(designer: CourtDesigner): Promise<void> {
  const { edit3d } = designer.host.views;
  const state = editState(designer);
  if (!edit3d || !state || designer.d3Busy || !wanted(designer)) return;
  designer.d3Busy = true;
  try {
    const editor = await edit3d(state, () => close3d(designer));
    if (!editor) return;
    if (!wanted(designer)) {
      editor.leave();
      return;
    }
    designer.d3 = editor;
    designer.d3Key = layoutKey(designer);
    designer.letGo();
    designer.el.classList.add('kk3d');
    area3d(designer, editor);
    designer.render();
    designer.draw();
  } catch (error) {
    console.error('[kk]', error);
    designer.say(t('kk.d3.fail'), 'err');
  } finally {
    designer.d3Busy = false;
  }
}

export function close3d(designer: CourtDesigner): void {
  const { d3 } = designer;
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

/** Tells the 3D view what has changed. */
export function sync3d(designer: CourtDesigner, editor: CourtEditor): void {
  const { plan, ghost, rings } = designer;
  const { layout } = plan;
  if (!layout) return;
  const key = layoutKey(designer);
  const state = key === designer.d3Key ? null : editState(designer);
  if (state) {
    designer.d3Key = key;
    editor.setState(state);
  }
  const posts = layout.posts.flatMap((post) => {
    const centre = postCentre(layout, post);
    if (!centre) return [];
    const b = post.hide === 1 || post.hide === 3 ? (post.b ?? -1) : -1;
    return { x: centre[0], z: centre[1], b, n: String(post.u + 1), on: plan.tool === 'guard' && post.u === plan.gsel };
  });
  editor.overlay({ ghost, sel: plan.sel, hide: designer.lifted, rings, posts });
}
