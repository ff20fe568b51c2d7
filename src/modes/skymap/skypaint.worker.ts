import { servePaint } from '../mapkit/paintpool';
import { IslePainter, type SkyPaintJob } from './painter';

/** Paints the sky beside the page. */

servePaint((job: SkyPaintJob) => new IslePainter(job));
