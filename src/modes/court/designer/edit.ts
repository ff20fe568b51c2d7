import { isWallTop, itemsByCell, placeError } from '../../../core/formulas/courtlayout';
import { inCourt } from '../../../core/formulas/courtterrain';
import { t } from '../../../core/i18n';
import {
  COURT_SIDE,
  COURT_TRAPS,
  courtAllowance,
  isTower,
  isTrap,
  lurkMax,
  sizeOf,
  trapOpen,
} from '../../../core/tables/courtgrid';
import type { CourtLayout, CourtPost } from '../../../core/types/court';
import { courtErrText, courtTerrain, courtTowerKinds } from '../../../game/court/court';
import { bestCourtLayout, COURT_PRESETS, courtLayout } from '../../../game/court/courtgen';
import type { CourtKind } from '../../../game/court/siege/types';
import type { Refusal } from '../../../game/orders/order';
import { type CourtPlan, type LayoutCounts, layoutCounts, WALL_KINDS } from './plan';

/** The tools of the drawing board. A refusal is its reason, and changes nothing. */

export const kindName = (kind: string) => t(`kk.k.${kind}`);
const tooMany = (kind: string) => t('kk.err.count', { what: kindName(kind) });
const misplaced = (code: string) => courtErrText(`item:0:${code}`);

/** The cell under the finger is the middle of what is placed. */
export const originAt = (kind: string, cell: number): number => cell - Math.floor((sizeOf(kind) - 1) / 2);

export function itemAt({ items }: CourtLayout, x: number, z: number): number {
  return inCourt(x, z) ? (itemsByCell(items)[z * COURT_SIDE + x] ?? -1) : -1;
}

/** In a tower, or on a wall. */
const onBuilding = ({ hide }: CourtPost): boolean => hide === 1 || hide === 3;

/** The post in building `b`, or the one on the open cell; -1 for none. */
const postAt = ({ posts }: CourtLayout, x: number, z: number, b: number): number =>
  posts.findIndex((post) => (onBuilding(post) ? b >= 0 && post.b === b : post.x === x && post.z === z));

/** Why no more things of that kind can be had, wherever they stood. */
export function kindWhy(plan: CourtPlan, kind: CourtKind, counts: LayoutCounts): Refusal {
  const { court } = plan;
  const city = plan.city();
  if (!court || !city) return t('kk.err.none');
  const most = courtAllowance(court.lv);
  if (isTower(kind)) {
    if (!courtTowerKinds(city).includes(kind)) return t('kk.err.locked');
    if (counts.tow >= most.tow) return tooMany('tow');
    return (counts.per[kind] ?? 0) >= most.per ? tooMany(kind) : undefined;
  }
  if (isTrap(kind)) {
    if (!trapOpen(kind, court.lv)) return t('kk.err.trapLv', { n: COURT_TRAPS[kind].lv });
    if (counts.trap >= most.trap) return tooMany('trap');
    return kind === 'lurk' && counts.lurk >= lurkMax(court.lv) ? tooMany(kind) : undefined;
  }
  if (kind === 'hq') return t('kk.err.bad');
  if (kind === 'store') return counts.store >= most.store ? tooMany(kind) : undefined;
  if (kind === 'barracks') return counts.barracks >= most.barr ? tooMany(kind) : undefined;
  return counts.wall >= most.wall ? tooMany('wall') : undefined;
}

/** Why a thing can't be built there. */
export function placeWhy(plan: CourtPlan, kind: CourtKind, x: number, z: number): Refusal {
  const { court, layout } = plan;
  if (!court || !layout) return t('kk.err.none');
  const refused = kindWhy(plan, kind, layoutCounts(layout));
  if (refused) return refused;
  const code = placeError(layout.items, courtTerrain(court.terr), kind, x, z);
  return code ? misplaced(code) : undefined;
}

/** Builds what was picked with its middle on the cell. */
export function place(plan: CourtPlan, kind: CourtKind, cellX: number, cellZ: number): Refusal {
  const { court } = plan;
  const [x, z] = [originAt(kind, cellX), originAt(kind, cellZ)];
  const refused = placeWhy(plan, kind, x, z);
  if (refused || !court) return refused;
  plan.snap(court).items.push({ k: kind, x, z, lv: 1 });
}

/** Why an item can't move there. */
export function moveWhy(plan: CourtPlan, i: number, x: number, z: number): Refusal {
  const { court, layout } = plan;
  const item = layout?.items[i];
  if (!court || !layout || !item) return t('kk.err.bad');
  const code = placeError(layout.items, courtTerrain(court.terr), item.k, x, z, i);
  return code ? misplaced(code) : undefined;
}

export function moveItem(plan: CourtPlan, i: number, x: number, z: number): Refusal {
  const { court } = plan;
  const refused = moveWhy(plan, i, x, z);
  if (refused || !court) return refused;
  const item = plan.snap(court).items[i];
  if (item) Object.assign(item, { x, z });
}

// Walls

export function beginStroke(plan: CourtPlan): void {
  if (plan.court) plan.snap(plan.court);
  plan.stroke = null;
}

function paint(plan: CourtPlan, x: number, z: number): void {
  const { court, draft, wallK } = plan;
  if (court && draft && !placeWhy(plan, wallK, x, z)) draft.items.push({ k: wallK, x, z, lv: 1 });
}

/** Draws the wall on to that cell; where none can stand it has a gap. */
export function paintTo(plan: CourtPlan, x: number, z: number): void {
  if (!inCourt(x, z)) return;
  const from = plan.stroke;
  plan.stroke = { x, z };
  if (!from) {
    paint(plan, x, z);
    return;
  }
  let { x: cx, z: cz } = from;
  while (cx !== x || cz !== z) {
    const [dx, dz] = [x - cx, z - cz];
    if (Math.abs(dx) >= Math.abs(dz)) cx += Math.sign(dx);
    else cz += Math.sign(dz);
    paint(plan, cx, cz);
  }
}

// Taking away

export function removeItem(plan: CourtPlan, draft: CourtLayout, i: number): void {
  draft.items.splice(i, 1);
  draft.posts = draft.posts.filter((post) => !(onBuilding(post) && post.b === i));
  for (const post of draft.posts) if (onBuilding(post) && post.b !== undefined && post.b > i) post.b--;
  if (plan.sel === i) plan.sel = -1;
  else if (plan.sel > i) plan.sel--;
}

/** A tower with a guard in it loses the guard first. */
export function erase(plan: CourtPlan, x: number, z: number): Refusal {
  const { court, layout } = plan;
  if (!court || !layout) return t('kk.err.none');
  const i = itemAt(layout, x, z);
  const isStone = layout.items[i]?.k === 'hq';
  const post = postAt(layout, x, z, isStone ? -1 : i);
  if (post >= 0) plan.snap(court).posts.splice(post, 1);
  else if (isStone) return t('kk.ui.hqStay');
  else if (i >= 0) removeItem(plan, plan.snap(court), i);
}

// Guards

const BESIDE = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

/** Where a guard would stand, or the reason why he can't. */
function newPost(plan: CourtPlan, layout: CourtLayout, x: number, z: number): Omit<CourtPost, 'u'> | string {
  const b = itemAt(layout, x, z);
  const item = layout.items[b];
  if (item) {
    if (isWallTop(item.k)) return { hide: 3, b, x: item.x, z: item.z };
    return isTower(item.k) ? { hide: 1, b, x: 0, z: 0 } : t('kk.err.postCell');
  }
  if (!inCourt(x, z)) return t('kk.err.postCell');
  if (!plan.amb) return { hide: 0, x, z };
  const besideWall = BESIDE.some(([dx, dz]) => isWallTop(layout.items[itemAt(layout, x + dx, z + dz)]?.k));
  return besideWall ? { hide: 2, x, z } : t('kk.err.postWall');
}

/** Posts the chosen guard, or calls off the one who stands there. */
export function guardAt(plan: CourtPlan, x: number, z: number): Refusal {
  const { court, layout } = plan;
  if (!court || !layout) return t('kk.err.none');
  if (court.g.length === 0) return t('kk.ui.noGuards');
  const b = itemAt(layout, x, z);
  const kind = layout.items[b]?.k ?? '';
  const there = postAt(layout, x, z, isTower(kind) || isWallTop(kind) ? b : -1);
  if (there >= 0) {
    const [post] = plan.snap(court).posts.splice(there, 1);
    if (post) plan.gsel = post.u;
    return;
  }
  const u = Math.min(plan.gsel, court.g.length - 1);
  const post = newPost(plan, layout, x, z);
  if (typeof post === 'string') return post;
  const draft = plan.snap(court);
  draft.posts = [...draft.posts.filter((other) => other.u !== u), { u, ...post }];
  const posted = new Set(draft.posts.map((other) => other.u));
  const others = court.g.map((_, step) => (u + 1 + step) % court.g.length);
  plan.gsel = others.find((guard) => !posted.has(guard)) ?? u;
}

/** Guard `i` has left: the others move up. */
export function dropGuardPosts(layout: CourtLayout, i: number): void {
  layout.posts = layout.posts.filter(({ u }) => u !== i);
  for (const post of layout.posts) if (post.u > i) post.u--;
}

export function swapGuardPosts({ posts }: CourtLayout, a: number, b: number): void {
  for (const post of posts) post.u = post.u === a ? b : post.u === b ? a : post.u;
}

// Whole layouts

/** Lays everything out anew: by a preset, or as well as it goes. Each press brings another of five variants. */
export function layOut(plan: CourtPlan, preset: string): void {
  const { court } = plan;
  const city = plan.city();
  if (!court || !city) return;
  plan.snap(court);
  const [terrain, towers] = [courtTerrain(court.terr), courtTowerKinds(city)];
  const known = COURT_PRESETS.find((name) => name === preset);
  plan.draft = known
    ? courtLayout(known, court.lv, terrain, towers, court.g.length, court.lv, 1 + (plan.steps % 5))
    : bestCourtLayout(court.lv, terrain, towers, court.g.length);
  plan.sel = -1;
  plan.relevel();
}

export const isWallKind = (kind: string): kind is (typeof WALL_KINDS)[number] =>
  (WALL_KINDS as readonly string[]).includes(kind);
