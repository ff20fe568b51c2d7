/*
 * Checks what the 3D overlay is given while a scouted rival's court is on show instead of the
 * lord's own.
 */
import { expect, test, vi } from 'vitest';
import type { CourtDesigner } from './designer';
import type { CourtEditor } from './host';
import { sync3d } from './solid';

test('a scouted court shows the guards who stand in the open, and nobody who hides', () => {
  const posts = [
    { u: 0, x: 10, z: 12, hide: 0 },
    { u: 1, x: 20, z: 20, hide: 2 },
    { u: 2, x: 0, z: 0, hide: 1, b: 0 },
  ];
  const layout = { lv: 3, items: [{ k: 'watch', x: 30, z: 30, lv: 1 }], posts };
  const scouted = { id: 7, def: { layout, terr: 1 } };
  const own = { layout: { lv: 1, items: [], posts: [] }, court: null, tool: 'move', sel: -1 };
  // This key equals the one worked out for scouted id 7, so no new state is built and the mock
  // editor needs no setState.
  const designer = { plan: own, scouted, trial: null, editable: false, rings: true, d3Key: 'rival 7' };
  const overlay = vi.fn();
  sync3d(designer as unknown as CourtDesigner, { overlay } as unknown as CourtEditor);
  const seen = [{ x: 10.5, z: 12.5, b: -1, n: '🛡️', on: false }];
  expect(overlay).toHaveBeenCalledWith({ ghost: null, sel: -1, hide: -1, rings: true, posts: seen });
});
