/*
 * Swaps the global Worker for an in-process fake, then checks that raiseBody gives the same
 * geometry as a direct monsterGeometry call, once with the worker answering and once with it
 * reporting an error.
 */
import type { BufferGeometry } from 'three';
import { expect, test, vi } from 'vitest';
import type { BodyJob } from './body.worker';
import { monsterGeometry } from './registry';

/** Builds what it is asked for, or fails. */
class Builder {
  static works = true;
  onmessage: ((event: { data: unknown }) => void) | null = null;
  onerror: (() => void) | null = null;
  async postMessage(job: BodyJob): Promise<void> {
    const answers: unknown[] = [];
    vi.stubGlobal('self', { postMessage: (parcel: unknown) => answers.push(structuredClone(parcel)) });
    await import('./body.worker');
    if (!Builder.works) this.onerror?.();
    else {
      (self as unknown as { onmessage(event: { data: BodyJob }): void }).onmessage({ data: job });
      this.onmessage?.({ data: answers[0] });
    }
  }
  terminate(): void {}
}
vi.stubGlobal('Worker', Builder);
const { raiseBody } = await import('./raise');

function saved(body: BufferGeometry): unknown {
  // Each geometry gets its own uuid, which would make equal bodies differ, so it is dropped.
  // toJSON leaves out the bounding box, so that is compared separately.
  const { uuid, ...all } = body.toJSON();
  return JSON.stringify([all, body.boundingBox]);
}

test.each([true, false])(
  'a body is the same wherever it is built, also when nobody can work beside the page',
  async (works) => {
    Builder.works = works;
    const raised = await raiseBody('sabretooth', '', 0xc8a070);
    expect(saved(raised)).toEqual(saved(monsterGeometry('sabretooth', '', 0xc8a070)));
  },
);
