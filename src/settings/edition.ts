/**
 * Names the way in which this build draws a city: another one may draw it differently, and what the browser has kept is of no
 * use then. Empty while the game is being worked on, and outside of a page.
 */
export const EDITION = globalThis.document?.querySelector<HTMLMetaElement>('meta[name=look]')?.content ?? '';
