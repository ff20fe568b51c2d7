import type { City } from '../core/types/city';
import { Ui } from './ui';
import type { UiView } from './uitypes';

/** An interface for tests of panels: they only make markup and never touch the page. */

const view: UiView = { selected: null, follow: null, inputLocked: false, focus() {}, invalidate() {} };

class StillUi extends Ui {
  toast(): void {}
  atPeace(): boolean {
    return true;
  }
  act(): void {}
  select(): void {}
  noteEvents(): void {}
}

export const stillUi = (city: City): Ui => new StillUi({} as HTMLElement, city, view);
