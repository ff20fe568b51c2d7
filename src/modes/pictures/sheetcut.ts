import type { DataTexture } from 'three';
import { can } from '../../settings/browser';
import { CELLS, type CutSheet, cutSheet, foot, type SheetReport, type SheetSpec, unopened } from './cutter';
import { loadSheetImage, pixelTexture, texturePicture } from './image';
import type { SheetImage } from './pixels';

/** Cuts walk sheets into one texture: beside the page where it can, else between its frames. */

export interface WalkAtlas {
  /** Whoever ordered the atlas disposes of it. */
  readonly tex: DataTexture;
  readonly cols: number;
  readonly rows: number;
  /** Side of a cell in pixels. */
  readonly px: number;
  readonly foot: number;
  readonly sheets: readonly SheetReport[];
  readonly bytes: number;
  readonly ms: number;
  cell(sheet: number, row: number, column: number): number;
  preview(): HTMLCanvasElement;
}

type Cutter = (spec: SheetSpec, px: number) => Promise<CutSheet>;

const breathe = (): Promise<void> => new Promise((done) => setTimeout(done));

export const cutHere =
  (load: (url: string) => Promise<SheetImage> = loadSheetImage): Cutter =>
  async (spec, px) => {
    const image = await load(spec.url).catch(() => null);
    if (!image) return unopened(spec.id);
    const steps = cutSheet(spec, image, px);
    let step = steps.next();
    while (!step.done) {
      await breathe();
      step = steps.next();
    }
    return step.value;
  };

/** A thread that cuts one sheet after the other; where there is none, or it fails, the page cuts. */
export class CuttingThread {
  private worker: Worker | null = null;
  private broken = !can.drawAside();
  private last: Promise<unknown> = Promise.resolve();

  readonly cut: Cutter = (spec, px) => {
    const next = this.last.then(async () => (await this.order(spec, px)) ?? cutHere()(spec, px));
    this.last = next;
    return next;
  };

  private order(spec: SheetSpec, px: number): Promise<CutSheet | null> {
    if (this.broken) return Promise.resolve(null);
    this.worker ??= new Worker(new URL('./cut.worker.ts', import.meta.url), { type: 'module' });
    const { worker } = this;
    return new Promise((done) => {
      worker.onmessage = ({ data }: MessageEvent<CutSheet>) => done(data);
      worker.onerror = worker.onmessageerror = () => {
        this.end();
        done(null);
      };
      worker.postMessage({ spec: { ...spec, url: new URL(spec.url, document.baseURI).href }, px });
    });
  }

  end(): void {
    this.broken = true;
    this.worker?.terminate();
  }
}

/** A bad sheet stops nothing: its report says what was wrong. */
export async function cutSheets(specs: readonly SheetSpec[], px = 256, cut?: Cutter): Promise<WalkAtlas> {
  const begun = performance.now();
  const rows = Math.max(1, specs.length);
  const [w, h] = [CELLS * px, rows * px];
  const atlas: SheetImage = { w, h, d: new Uint8ClampedArray(4 * w * h) };
  const thread = new CuttingThread();
  const sheets: SheetReport[] = [];
  for (const [i, spec] of specs.entries()) {
    const { report, strip } = await (cut ?? thread.cut)(spec, px);
    sheets.push(report);
    if (strip) atlas.d.set(strip.d, i * strip.d.length);
  }
  thread.end();
  const tex = pixelTexture(atlas);
  return {
    tex,
    cols: CELLS,
    rows,
    px,
    foot,
    sheets,
    bytes: Math.round((w * h * 4 * 4) / 3),
    ms: performance.now() - begun,
    cell: (sheet, row, column) => CELLS * sheet + 4 * row + column,
    preview: () => texturePicture(tex),
  };
}
