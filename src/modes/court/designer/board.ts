import { clamp } from '../../../core/math';
import { COURT_SIDE, sizeOf } from '../../../core/tables/courtgrid';
import type { CourtLayout } from '../../../core/types/court';

/** Which part of the court the flat plan shows: a square of cells. */

export interface BoardView {
  zoom: number;
  /** Its top left corner, in cells. */
  x: number;
  z: number;
}

const MAX_ZOOM = 6;
/** Cells left free around a layout. */
const MARGIN = 8;

export const wholeBoard = (): BoardView => ({ zoom: 1, x: 0, z: 0 });
export const spanOf = ({ zoom }: BoardView): number => COURT_SIDE / zoom;

function keepInside(view: BoardView): void {
  const most = COURT_SIDE - spanOf(view);
  view.x = clamp(view.x, 0, most);
  view.z = clamp(view.z, 0, most);
}

/** Zooms so that a point of the grid stays at its place in the picture, given as shares of the width and height. */
export function zoomTo(view: BoardView, zoom: number, fx: number, fz: number, atX: number, atZ: number): void {
  view.zoom = clamp(zoom, 1, MAX_ZOOM);
  view.x = fx - atX * spanOf(view);
  view.z = fz - atZ * spanOf(view);
  keepInside(view);
}

export function moveBy(view: BoardView, dx: number, dz: number): void {
  view.x += dx;
  view.z += dz;
  keepInside(view);
}

/** Shows everything that stands, with some room around it. */
export function fitTo(view: BoardView, { items }: CourtLayout): void {
  let [x0, z0, x1, z1] = [COURT_SIDE, COURT_SIDE, 0, 0];
  for (const { k, x, z } of items) {
    x0 = Math.min(x0, x);
    z0 = Math.min(z0, z);
    x1 = Math.max(x1, x + sizeOf(k));
    z1 = Math.max(z1, z + sizeOf(k));
  }
  if (x1 <= x0) {
    Object.assign(view, wholeBoard());
    return;
  }
  const side = Math.max(x1 - x0, z1 - z0) + MARGIN;
  zoomTo(view, COURT_SIDE / side, (x0 + x1) / 2, (z0 + z1) / 2, 0.5, 0.5);
}
