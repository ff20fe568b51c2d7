import { loadAllTexts } from '../../src/core/language';
import { beginWith } from '../../src/core/pagetexts';

/** Runs in the empty page: brings in whatever a test asks for, with the styles that it needs. */

const stages = import.meta.glob([
  '/tests/browser/*{stage,run}.ts',
  '!/tests/browser/stage.ts',
  '/src/game/court/court.ts',
]);

const texts = beginWith(loadAllTexts);
const stageOf = (path: string): Promise<unknown> => texts.then(stages[path]);

declare global {
  interface Window {
    stageOf: typeof stageOf;
  }
}

window.stageOf = stageOf;
