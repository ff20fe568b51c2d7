import type { ResolvePass } from '../../art/drawing/post';
import { stepActive } from '../../settings/adapt';
import { getAntialias, isSaver } from '../../settings/gfx';
import { readFlag } from '../../settings/store';

/**
 * A court's fight is full of small things: there edges are smooth on a phone, too, while it can bear that, unless the
 * player has said otherwise.
 */
export class SmoothEdges {
  private pass: ResolvePass | null = null;
  private readonly wanted: boolean;

  constructor(lo: boolean) {
    this.wanted = !lo && !getAntialias() && readFlag('vd_aa', true);
  }

  async load(signal: AbortSignal): Promise<void> {
    if (!this.wanted || this.pass) return;
    const drawing = await import('../../art/drawing/post').catch(() => null);
    if (drawing && !signal.aborted) this.pass ??= new drawing.ResolvePass();
  }

  /** What draws with them now, if anything does. */
  get inForce(): ResolvePass | null {
    return getAntialias() || stepActive('mid') || isSaver() ? null : this.pass;
  }

  dispose(): void {
    this.pass?.dispose();
  }
}
