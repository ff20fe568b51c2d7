/** Draws the page larger or smaller than the phone would, through its viewport. */

let applied = 1;
let lastWidth = 0;

/** The scale in force; the picture's own resolution follows it. */
export const appliedScale = (): number => applied;

export const isTouchScreen = (): boolean => globalThis.matchMedia?.('(pointer: coarse)').matches ?? false;

const screenWidth = (): number => {
  const shown = globalThis.visualViewport;
  return shown ? shown.width * shown.scale : innerWidth;
};

/** Small letters grow, and nothing else does. */
export const showLargePrint = (on: boolean): void => void document.documentElement.classList.toggle('large-print', on);

export function viewportContent(scale: number, width: number): string {
  if (scale === 1) return 'width=device-width, initial-scale=1.0, viewport-fit=cover';
  const wide = Math.round(width / scale);
  return `width=${wide}, initial-scale=${(width / wide).toFixed(4)}, viewport-fit=cover`;
}

export function scalePage(scale: number): void {
  const meta = document.querySelector<HTMLMetaElement>('meta[name=viewport]');
  if (!meta) return;
  const content = viewportContent(scale, screenWidth());
  applied = scale;
  document.documentElement.style.setProperty('--scale', String(scale));
  if (meta.content !== content) meta.content = content;
}

/** Applies the scale again whenever the screen turns. */
export function watchScreen(scale: () => number): void {
  const look = (): void => {
    const width = Math.round(screenWidth());
    if (width === lastWidth) return;
    scalePage(scale());
    lastWidth = Math.round(screenWidth());
  };
  look();
  addEventListener('orientationchange', () => setTimeout(look, 120));
  addEventListener('resize', look);
}
