import { type Pixels, paintInSlices, paintPool } from '../mapkit/paintpool';
import type { SkyPaintJob } from './painter';

/** The page needs a painter of its own only where workers fail. */
async function paintHere(job: SkyPaintJob, done: (px: Pixels) => void): Promise<void> {
  try {
    const { IslePainter } = await import('./painter');
    paintInSlices(new IslePainter(job), done);
  } catch (error) {
    console.error(error);
    done(new Uint8ClampedArray(4 * job.w * job.h));
  }
}

/** Comes with the pixels of a piece of the sky. */
export const paintSky = paintPool<SkyPaintJob>(
  () => new Worker(new URL('./skypaint.worker.ts', import.meta.url), { type: 'module' }),
  (job, done) => void paintHere(job, done),
);
