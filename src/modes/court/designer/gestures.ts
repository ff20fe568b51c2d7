import type { Drag, Pinch } from '../../../art/drawing/fingers';
import { t } from '../../../core/i18n';
import { moveBy, spanOf } from './board';
import type { CourtDesigner } from './designer';
import { beginStroke, erase, guardAt, itemAt, moveItem, moveWhy, originAt, paintTo, place, placeWhy } from './edit';
import type { GridSpot } from './host';

/** Fingers and mouse on the drawing board. */

/** `wish`: the item that was chosen before, which goes where open ground is tapped; -1 for none. */
export type Gesture =
  | { readonly k: 'pan'; readonly wish: number }
  /** Two fingers zoom. */
  | { readonly k: 'pinch' }
  /** The 3D view turns, or moves with `pan`. */
  | { readonly k: 'orbit'; readonly pan: boolean; readonly wish: number }
  /** An item is moved: where it was taken hold of. */
  | { readonly k: 'drag'; readonly i: number; readonly dx: number; readonly dz: number; moved: boolean }
  | { readonly k: 'wall' }
  /** A finger shows where something is to happen, and lets it happen when it leaves. */
  | { readonly k: 'aim' };

/** Pixels that a finger may slip during a tap. */
const SLIP = 8;
/** A second finger that comes after so few cells of wall was meant to zoom. */
const ACCIDENT = 2;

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

function beginTwo(designer: CourtDesigner): void {
  const { plan, gesture } = designer;
  const drawn = (plan.draft?.items.length ?? 0) - (plan.undo.at(-1)?.items.length ?? 0);
  if (gesture?.k === 'wall' && drawn <= ACCIDENT) plan.back();
  designer.letGo();
  designer.gesture = { k: 'pinch' };
}

function panFlat({ view, canvas }: CourtDesigner, { dx, dy }: Drag): void {
  const scale = spanOf(view) / canvas.clientWidth;
  moveBy(view, -dx * scale, -dy * scale);
}

/** The ground moves with the fingers. */
function moveTwo(designer: CourtDesigner, drag: Drag, pinch: Pinch): void {
  const { d3, view } = designer;
  if (d3) {
    d3.zoomBy(1 / pinch.zoom);
    d3.pan(drag.dx, drag.dy);
    d3.yawBy(pinch.turn);
  } else {
    panFlat(designer, drag);
    designer.zoomAt(view.zoom * pinch.zoom, pinch.x, pinch.y);
  }
}

// One finger, or the mouse

export function down(designer: CourtDesigner, event: PointerEvent): void {
  const { plan, fingers } = designer;
  const { layout } = plan;
  if (!layout) return;
  designer.hush();
  (event.currentTarget as Element).setPointerCapture(event.pointerId);
  const { clientX, clientY, button, shiftKey } = event;
  fingers.down(event);
  // The page has missed how the last one ended.
  if (fingers.size === 1) drop(designer);
  if (fingers.size > 1) {
    beginTwo(designer);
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
function beginLook(designer: CourtDesigner, { button, shiftKey }: PointerEvent, wish = -1): void {
  const pan = button === 1 || shiftKey;
  designer.gesture = designer.d3 ? { k: 'orbit', pan, wish } : { k: 'pan', wish };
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
  const { plan, gesture, d3 } = designer;
  if (!plan.court) return;
  const drag = designer.fingers.move(event);
  if (drag?.pinch) moveTwo(designer, drag, drag.pinch);
  else if (drag && gesture?.k === 'orbit') {
    if (gesture.pan) d3?.pan(drag.dx, drag.dy);
    else d3?.rotate(drag.dx, drag.dy);
  } else if (drag && gesture?.k === 'pan') panFlat(designer, drag);
  else if (!designer.editable) return;
  else {
    const spot = designer.cell(event.clientX, event.clientY, false);
    if (gesture?.k === 'drag') dragTo(designer, gesture, spot);
    else if (gesture?.k === 'wall') paintTo(plan, spot.x, spot.z);
    else if (gesture?.k === 'aim' || event.pointerType === 'mouse') {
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
function sendTo(designer: CourtDesigner, i: number, { clientX, clientY }: PointerEvent): void {
  const { plan, say } = designer;
  const kind = plan.layout?.items[i]?.k;
  if (kind === undefined) return;
  const spot = designer.cell(clientX, clientY, false);
  const refused = moveItem(plan, i, originAt(kind, spot.x), originAt(kind, spot.z));
  if (refused) say(refused, 'err');
}

export function up(designer: CourtDesigner, event: PointerEvent): void {
  const { plan, fingers, gesture, ghost } = designer;
  const tapped = fingers.up(event) <= SLIP;
  if (!gesture || fingers.size > 1) return;
  designer.letGo();
  if (gesture.k === 'drag' && gesture.moved && ghost) {
    const refused = moveItem(plan, gesture.i, ghost.x, ghost.z);
    if (refused) designer.say(refused, 'err');
  } else if (gesture.k === 'wall') endStroke(designer);
  else if (gesture.k === 'pan' || gesture.k === 'orbit') {
    if (tapped) sendTo(designer, gesture.wish, event);
  } else if (gesture.k === 'aim') useTool(designer, designer.cell(event.clientX, event.clientY, plan.tool !== 'place'));
  designer.render();
  designer.draw();
}

export function cancel(designer: CourtDesigner, event: PointerEvent): void {
  designer.fingers.up(event);
  drop(designer);
  designer.draw();
}

/** Whatever was begun on the board ends here, and a wall stays as far as it is drawn. */
export function drop(designer: CourtDesigner): void {
  if (designer.gesture?.k === 'wall') endStroke(designer);
  designer.letGo();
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
