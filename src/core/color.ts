export const WHITE = 0xffffff;

/** Red, green and blue. */
export type Rgb = readonly [r: number, g: number, b: number];

/** A colour of the catalogue as style sheets and canvases write it. */
export const cssColor = (color: number): string => `#${color.toString(16).padStart(6, '0')}`;
