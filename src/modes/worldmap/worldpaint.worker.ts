import { servePaint } from '../mapkit/paintpool';
import { type PaintJob, TerrainPainter } from './painter';

/** Paints the world beside the page. */

servePaint((job: PaintJob) => new TerrainPainter(job));
