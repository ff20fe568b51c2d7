import { quality } from './gfx';

const LONGEST_STEP = 0.1;

/** Gives a view without a host its frames, as often as the settings allow, until it is closed. */
export function ownFrames(view: { readonly closed: boolean }, frame: (dt: number) => void): void {
  let last = performance.now();
  let owed = 0;
  const next = (now: number): void => {
    if (view.closed) return;
    requestAnimationFrame(next);
    owed += Math.min(LONGEST_STEP, (now - last) / 1000);
    last = now;
    if (owed < 1 / quality().fps - 0.002) return;
    const dt = Math.min(LONGEST_STEP, owed);
    owed = 0;
    frame(dt);
  };
  requestAnimationFrame(next);
}
