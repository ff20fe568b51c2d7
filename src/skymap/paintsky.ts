import { IslePainter, type SkyPaintJob } from './painter';
import { paintInSlices, paintPool } from './paintpool';

/** Comes with the pixels of a piece of the sky. */
export const paintSky = paintPool<SkyPaintJob>(
  () => new Worker(new URL('./skypaint.worker.ts', import.meta.url), { type: 'module' }),
  (job, done) => paintInSlices(new IslePainter(job), done),
);
