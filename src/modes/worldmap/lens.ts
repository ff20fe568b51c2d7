import { readChoice, writeSetting } from '../../settings/store';

/** What the colours of the map tell: alliances, power, what the land yields, or nothing. */

export const LENSES = ['pol', 'pow', 'res', 'plain'] as const;
export type Lens = (typeof LENSES)[number];
export const LENS_ICONS: Readonly<Record<Lens, string>> = { pol: '🏳️', pow: '💪', res: '🌾', plain: '🗺️' };

const STORE = 'vd_lens';

export const readLens = (): Lens => readChoice(STORE, LENSES) ?? 'pol';
export const storeLens = (lens: Lens): void => writeSetting(STORE, lens);

/** Green for the weak, over yellow to red for those far above the player. */
export function powerColour(ratio: number): string {
  if (ratio < 0.5) return '120, 170, 110';
  if (ratio < 0.8) return '150, 196, 104';
  if (ratio < 1.25) return '232, 200, 92';
  return ratio < 2 ? '226, 142, 70' : '200, 70, 58';
}

/** The lord's own alliance. Others may look like it to some eyes: its borders are drawn double. */
export const ALLY_COLOUR = '96, 200, 176';
const ALLIANCE_COLOURS = [
  '208, 96, 80',
  '88, 136, 208',
  '112, 176, 96',
  '216, 168, 72',
  '160, 104, 200',
  '216, 120, 168',
  '136, 144, 88',
  '176, 128, 88',
  '120, 120, 200',
] as const;
export const allianceColour = (id: number): string => ALLIANCE_COLOURS[id % ALLIANCE_COLOURS.length] as string;
