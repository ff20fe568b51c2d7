import { common } from './common';
import { hud } from './hud';
import { intro } from './intro';
import { net } from './net';
import { shell } from './shell';
import { uiframe } from './uiframe';
import { uiset } from './uiset';
import { view } from './view';
import { world } from './world';

/** Every file with a text of the start screen. */
export const EN: Readonly<Record<string, string>> = {
  ...common,
  ...hud,
  ...intro,
  ...net,
  ...shell,
  ...uiframe,
  ...uiset,
  ...view,
  ...world,
};
