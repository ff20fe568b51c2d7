import { t } from '../../../core/i18n';
import { moveBy, spanOf, zoomTo } from './board';
import type { CourtDesigner } from './designer';
import { beginStroke, erase, guardAt, itemAt, moveItem, moveWhy, originAt, paintTo, place, placeWhy } from './edit';
import type { GridSpot } from './host';

/** Fingers and mouse on the drawing board. */

interface Point {
  readonly x: number;
  readonly y: number;
}

/** A press on open ground that may still be a tap: the chosen item then goes there. */
interface Wish extends Point {
  readonly i: number;
}

export type Gesture =
  | { readonly k: 'pan'; x: number; y: number; readonly wish?: Wish | undefined }
  /** Two fingers on the flat plan: the point between them stays under them. */
  | { readonly k: 'pinch'; readonly d: number; readonly zoom: number; readonly fx: number; readonly fz: number }
  /** The 3D view turns, or moves with `pan`. */
  | { readonly k: 'orbit'; x: number; y: number; readonly pan: boolean; readonly wish?: Wish | undefined }
  | { readonly k: 'twist'; d: number; a: number; x: number; y: number }
  /** An item is moved: where it was taken hold of. */
  | { readonly k: 'drag'; readonly i: number; readonly dx: number; readonly dz: number; moved: boolean }
  | { readonly k: 'wall' }
  /** A finger shows where something is to happen, and lets it happen when it leaves. */
  | { readonly k: 'aim' };

/** Pixels that a finger may slip during a tap. */
const SLIP = 8;
/** A second finger that comes after so few cells of wall was meant to zoom. */
const ACCIDENT = 2;

const apart = (a: Point, b: Point): number => Math.max(1, Math.hypot(b.x - a.x, b.y - a.y));
const angleOf = (a: Point, b: Point): number => Math.atan2(b.y - a.y, b.x - a.x);
const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

function firstTwo({ touches }: CourtDesigner): readonly [Point, Point] | null {
  const [a, b] = touches.values();
  return a && b ? [a, b] : null;
}

/** What a tap does with the tool in hand. */
function useTool(designer: CourtDesigner, { x, z }: GridSpot): void {
  const { plan } = designer;
  const tools = {
    place: () => place(plan, plan.pick, x, z),
    erase: () => erase(plan, x, z),
    guard: () => guardAt(plan, x, z),
  } as const;
  if (plan.tool === 'move' || plan.tool === 'wall') return;
  const refused = tools[plan.tool]();
  designer.ghost = null;
  if (refused) designer.say(refused, 'err');
}

function aimAt(designer: CourtDesigner, spot: GridSpot): void {
  const { plan, ghost } = designer;
  if (plan.tool !== 'place') return;
  const [k, x, z] = [plan.pick, originAt(plan.pick, spot.x), originAt(plan.pick, spot.z)];
  if (ghost?.k === k && ghost.x === x && ghost.z === z) return;
  const why = placeWhy(plan, k, x, z);
  designer.ghost = { k, x, z, ok: !why, why };
  designer.draw();
}

// Two fingers

function beginTwo(designer: CourtDesigner, [a, b]: readonly [Point, Point]): void {
  const { plan, view, gesture, d3 } = designer;
  const drawn = (plan.draft?.items.length ?? 0) - (plan.undo.at(-1)?.items.length ?? 0);
  if (gesture?.k === 'wall' && drawn <= ACCIDENT) plan.back();
  designer.letGo();
  const { x, y } = between(a, b);
  if (d3) designer.gesture = { k: 'twist', d: apart(a, b), a: angleOf(a, b), x, y };
  else {
    const { fx, fz } = designer.flatCell(x, y);
    designer.gesture = { k: 'pinch', d: apart(a, b), zoom: view.zoom, fx, fz };
  }
}

function moveTwo(designer: CourtDesigner, [a, b]: readonly [Point, Point]): void {
  const { gesture, d3, view } = designer;
  const { x, y } = between(a, b);
  if (gesture?.k === 'pinch') {
    const { left, top, width, height } = designer.canvas.getBoundingClientRect();
    const zoom = (gesture.zoom * apart(a, b)) / gesture.d;
    zoomTo(view, zoom, gesture.fx, gesture.fz, (x - left) / width, (y - top) / height);
  } else if (gesture?.k === 'twist' && d3) {
    const [d, angle] = [apart(a, b), angleOf(a, b)];
    d3.zoomBy(gesture.d / d);
    d3.pan(x - gesture.x, y - gesture.y);
    d3.yawBy(Math.atan2(Math.sin(angle - gesture.a), Math.cos(angle - gesture.a)));
    Object.assign(gesture, { d, a: angle, x, y });
  }
}

// One finger, or the mouse

export function down(designer: CourtDesigner, event: PointerEvent): void {
  const { plan, touches } = designer;
  const { layout } = plan;
  if (!layout) return;
  designer.hush();
  (event.currentTarget as Element).setPointerCapture(event.pointerId);
  const { clientX, clientY, button, shiftKey } = event;
  const finger = event.pointerType === 'touch';
  if (finger) touches.set(event.pointerId, { x: clientX, y: clientY });
  const two = firstTwo(designer);
  if (two) {
    beginTwo(designer, two);
    designer.render();
    designer.draw();
    return;
  }
  const spot = designer.cell(clientX, clientY, plan.tool !== 'place' && plan.tool !== 'wall');
  const i = itemAt(layout, spot.x, spot.z);
  if (button > 0 || shiftKey || !designer.editable) beginLook(designer, event);
  else if (plan.tool === 'move' && i < 0) {
    beginLook(designer, event, plan.sel);
    plan.sel = -1;
  } else {
    // Whoever builds needs the tab where it is saved and undone.
    designer.tab = 'edit';
    beginWork(designer, spot, i, event);
  }
  designer.render();
  designer.draw();
}

/** The view moves along; an item that was chosen may go where it was pressed. */
function beginLook(designer: CourtDesigner, { clientX: x, clientY: y, button, shiftKey }: PointerEvent, i = -1): void {
  const wish = i >= 0 ? { x, y, i } : undefined;
  const pan = button === 1 || shiftKey;
  designer.gesture = designer.d3 ? { k: 'orbit', x, y, pan, wish } : { k: 'pan', x, y, wish };
}

/** The tool in hand is put to something; `i` is the item that was pressed. */
function beginWork(designer: CourtDesigner, spot: GridSpot, i: number, event: PointerEvent): void {
  const { plan } = designer;
  if (plan.tool === 'move') {
    const { x = 0, z = 0 } = plan.layout?.items[i] ?? {};
    // Who takes a tower by its top has the ground behind it under his finger.
    const { fx, fz } = designer.cell(event.clientX, event.clientY, false);
    plan.sel = i;
    designer.gesture = { k: 'drag', i, dx: fx - x, dz: fz - z, moved: false };
  } else if (plan.tool === 'wall') {
    beginStroke(plan);
    designer.gesture = { k: 'wall' };
    paintTo(plan, spot.x, spot.z);
  } else if (event.pointerType === 'touch') {
    designer.gesture = { k: 'aim' };
    aimAt(designer, spot);
  } else useTool(designer, spot);
}

function dragTo(designer: CourtDesigner, gesture: Gesture & { k: 'drag' }, { fx, fz }: GridSpot): void {
  const { plan, ghost } = designer;
  const item = plan.layout?.items[gesture.i];
  if (!item) return;
  const [x, z] = [Math.round(fx - gesture.dx), Math.round(fz - gesture.dz)];
  if (!gesture.moved && x === item.x && z === item.z) return;
  if (ghost?.x === x && ghost.z === z) return;
  gesture.moved = true;
  const why = moveWhy(plan, gesture.i, x, z);
  designer.ghost = { k: designer.kindOf(item.k), x, z, ok: !why, why };
}

export function move(designer: CourtDesigner, event: PointerEvent): void {
  const { plan, touches, gesture, d3, view } = designer;
  if (!plan.court) return;
  const { clientX, clientY, pointerId, pointerType } = event;
  if (touches.has(pointerId)) touches.set(pointerId, { x: clientX, y: clientY });
  const two = firstTwo(designer);
  if (two) moveTwo(designer, two);
  else if (gesture?.k === 'orbit') {
    const [dx, dy] = [clientX - gesture.x, clientY - gesture.y];
    if (gesture.pan) d3?.pan(dx, dy);
    else d3?.rotate(dx, dy);
    Object.assign(gesture, { x: clientX, y: clientY });
  } else if (gesture?.k === 'pan') {
    const scale = spanOf(view) / designer.canvas.clientWidth;
    moveBy(view, (gesture.x - clientX) * scale, (gesture.y - clientY) * scale);
    Object.assign(gesture, { x: clientX, y: clientY });
  } else if (!designer.editable) return;
  else {
    const spot = designer.cell(clientX, clientY, false);
    if (gesture?.k === 'drag') dragTo(designer, gesture, spot);
    else if (gesture?.k === 'wall') paintTo(plan, spot.x, spot.z);
    else if (gesture?.k === 'aim' || pointerType === 'mouse') {
      aimAt(designer, spot);
      return;
    }
  }
  if (gesture) designer.draw();
}

/** A wall of no cell is no step; a single tap that was refused tells why. */
function endStroke({ plan, say }: CourtDesigner): void {
  const { draft, undo, stroke, wallK } = plan;
  if (draft && draft.items.length === undo.at(-1)?.items.length) {
    plan.back();
    const why = stroke && placeWhy(plan, wallK, stroke.x, stroke.z);
    if (why) say(why, 'err');
  }
  plan.stroke = null;
}

/** The item that was chosen before goes where the player has tapped. */
function sendTo(designer: CourtDesigner, { x, y, i }: Wish, { clientX, clientY }: PointerEvent): void {
  const { plan, say } = designer;
  const kind = plan.layout?.items[i]?.k;
  if (kind === undefined || Math.hypot(clientX - x, clientY - y) > SLIP) return;
  const spot = designer.cell(clientX, clientY, false);
  const refused = moveItem(plan, i, originAt(kind, spot.x), originAt(kind, spot.z));
  if (refused) say(refused, 'err');
}

export function up(designer: CourtDesigner, event: PointerEvent): void {
  const { plan, touches, gesture, ghost } = designer;
  touches.delete(event.pointerId);
  if (!gesture || touches.size > 1) return;
  designer.letGo();
  if (gesture.k === 'drag' && gesture.moved && ghost) {
    const refused = moveItem(plan, gesture.i, ghost.x, ghost.z);
    if (refused) designer.say(refused, 'err');
  } else if (gesture.k === 'wall') endStroke(designer);
  else if ((gesture.k === 'pan' || gesture.k === 'orbit') && gesture.wish) sendTo(designer, gesture.wish, event);
  else if (gesture.k === 'aim') useTool(designer, designer.cell(event.clientX, event.clientY, plan.tool !== 'place'));
  designer.render();
  designer.draw();
}

export function cancel(designer: CourtDesigner, event: PointerEvent): void {
  designer.touches.delete(event.pointerId);
  if (designer.gesture?.k === 'wall') endStroke(designer);
  designer.letGo();
  designer.draw();
}

/** The mouse has left the board. */
export function leave(designer: CourtDesigner): void {
  if (designer.gesture || !designer.ghost) return;
  designer.ghost = null;
  designer.draw();
}

export function wheel(designer: CourtDesigner, event: WheelEvent): void {
  event.preventDefault();
  const { d3, view } = designer;
  if (d3) d3.zoomBy(event.deltaY > 0 ? 1.1 : 1 / 1.1);
  else designer.zoomAt(view.zoom * (event.deltaY < 0 ? 1.2 : 1 / 1.2), event.clientX, event.clientY);
}

// Buttons beside the board

const QUARTER = Math.PI / 4;

const VIEW_BUTTONS = [
  { id: 'd3', sign: '', title: '' },
  { id: 'in', sign: '+', title: 'kk.zoom.in' },
  { id: 'out', sign: '−', title: 'kk.zoom.out' },
  { id: 'fit', sign: '⤢', title: 'kk.zoom.fit' },
  { id: 'rl', sign: '↺', title: 'kk.d3.rotL' },
  { id: 'rr', sign: '↻', title: 'kk.d3.rotR' },
] as const;

export const viewButtonsHtml = (): string =>
  VIEW_BUTTONS.map(({ id, sign, title }) => {
    const hint = title && ` title="${t(title)}"`;
    return `<button class="cxib" data-z="${id}"${hint}>${sign}</button>`;
  }).join('');

export function pressView(designer: CourtDesigner, id: string): void {
  const { d3, view } = designer;
  const { left, top, width, height } = designer.canvas.getBoundingClientRect();
  const zoom = (factor: number) =>
    d3 ? d3.zoomBy(1 / factor ** 0.65) : designer.zoomAt(view.zoom * factor, left + width / 2, top + height / 2);
  if (id === 'd3') designer.toggle3d();
  else if (id === 'in') zoom(1.5);
  else if (id === 'out') zoom(1 / 1.5);
  else if (id === 'rl') d3?.yawBy(-QUARTER);
  else if (id === 'rr') d3?.yawBy(QUARTER);
  else if (d3) d3.home();
  else {
    designer.fitView();
    designer.draw();
  }
}
