/*
 * Checks in which order lighter forms are made and that a mesh is drawn with them from afar. A
 * fake worker holds each job until `work` releases one, so a test decides when an answer comes,
 * while the forms are computed by the real `seenForms`. The queue of jobs is shared, so the first
 * test empties it before the second begins.
 */
import { BoxGeometry, BufferAttribute, type BufferGeometry, Mesh, PerspectiveCamera, SphereGeometry } from 'three';
import { expect, test, vi } from 'vitest';
import { seenForms } from './seen';
import type { SeenJob } from './seen.worker';

/** Answers one job whenever it is told to. */
class SlowWorker {
  static jobs: (() => void)[] = [];
  onmessage: ((event: { data: unknown }) => void) | null = null;
  postMessage({ points, looks }: SeenJob): void {
    SlowWorker.jobs.push(() => this.onmessage?.({ data: seenForms(points, looks) }));
  }
}
vi.stubGlobal('Worker', SlowWorker);
/**
 * A static import would be hoisted above the stub, so these modules are loaded only once the fake
 * is in place.
 */
const { askForms } = await import('./forms');
const { lightenAfar } = await import('./ladder');

async function work(): Promise<void> {
  SlowWorker.jobs.shift()?.();
  // The timer fires after the pending promise callbacks, so `order` can hand over its forms and
  // post the next job.
  await new Promise((done) => setTimeout(done));
}
const ball = (): BufferGeometry => new SphereGeometry(1, 16, 12).toNonIndexed();

test('forms for a far eye are made for all shapes first, and those of many copies before others', async () => {
  const taken: string[] = [];
  const ask = (name: string, copies: number): void =>
    askForms(
      ball(),
      (forms) => {
        taken.push(`${name}${forms[0] ? ' near' : ''}${forms[4] ? ' far' : ''}`);
      },
      () => copies,
    );
  // What the worker has already keeps its turn.
  for (const name of ['first', 'second', 'third', 'fourth']) ask(name, 2);
  // Four jobs are already ordered, so these two wait; the tree's 90 copies outweigh the hut,
  // though it was asked for later.
  ask('hut', 1);
  ask('tree', 90);
  // 12 triangles are fewer than the least 100.
  askForms(new BoxGeometry().toNonIndexed(), () => taken.push('needs none'));
  const packed = ball();
  const { count } = packed.getAttribute('position');
  packed.setAttribute('position', new BufferAttribute(new Int16Array(3 * count).fill(32_767), 3, true));
  askForms(packed, () => taken.push('has units of its own'));
  askForms(ball().scale(90, 1, 90), () => taken.push('is a whole landscape'));
  while (SlowWorker.jobs.length) await work();
  const names = ['first', 'second', 'third', 'fourth', 'tree', 'hut'];
  expect(taken.slice(0, 6)).toEqual(names.map((name) => `${name} far`));
  // The second round adds to the forms of the first, hence both words.
  expect(taken.slice(6).sort()).toEqual(names.map((name) => `${name} near far`).sort());
});

test('who walks about is drawn by fewer triangles from afar, and as a whole by everybody else', async () => {
  const geometry = new SphereGeometry(1, 16, 12);
  const whole = geometry.index?.count ?? 0;
  const mesh = new Mesh(geometry);
  lightenAfar(mesh);
  const renderer = { getDrawingBufferSize: (size: { set: (w: number, h: number) => unknown }) => size.set(800, 400) };
  const drawnFrom = (distance: number): number[] => {
    const camera = new PerspectiveCamera(40);
    camera.position.z = distance;
    camera.updateMatrixWorld();
    const moment = [renderer, undefined, camera, geometry] as unknown as Parameters<Mesh['onBeforeRender']>;
    const lit = [renderer, undefined, camera, camera, geometry] as unknown as Parameters<Mesh['onBeforeShadow']>;
    mesh.onBeforeShadow(...lit);
    const shadow = geometry.drawRange.count;
    mesh.onAfterShadow(...lit);
    mesh.onBeforeRender(...moment);
    const { count } = geometry.drawRange;
    mesh.onAfterRender(...moment);
    return [count, shadow];
  };
  // No form exists yet, so these counts are dropped. By `formAt` a pixel here is 1.75 * 300 / 549,
  // about 0.96, beyond the coarsest cell of 0.8.
  drawnFrom(300);
  await work();
  const [seen = whole, shadow = whole] = drawnFrom(300);
  expect(seen).toBeLessThan(whole / 2);
  expect(shadow).toBeLessThan(whole);
  expect(drawnFrom(5)).toEqual([whole, whole]);
  expect(geometry.drawRange).toEqual({ start: 0, count: whole });
});
