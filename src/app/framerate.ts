/** A frame may come so much before its turn. */
const EARLY_MS = 4;

/** Whether it is a frame's turn; the rhythm stays even when single frames come a little late. */
export function takesTurn(loop: { slot: number }, now: number, fps: number): boolean {
  const slot = 1000 / fps;
  const since = now - loop.slot;
  if (since < slot - EARLY_MS) return false;
  loop.slot = fps < 60 && since < 1.5 * slot ? loop.slot + slot : now;
  return true;
}
