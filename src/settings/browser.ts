/**
 * What this browser can do. The types promise what phones lack: whoever needs such a thing asks here and hears yes or no, and
 * the linter sends everybody here who looks for himself.
 */
export const can = {
  /** An iPhone has no full screen for pages, nor has a page that is shown inside another app. */
  fillScreen: (): boolean => document.fullscreenEnabled === true,
  /** Keep the screen sideways or upright, however the phone is held. */
  holdScreen: (): boolean => typeof globalThis.screen?.orientation?.lock === 'function',
  /** Feel fingers; some laptops do, too. */
  feelTouch: (): boolean => globalThis.navigator?.maxTouchPoints > 0,
  /** Hand these to the device's own share sheet. */
  share: (load: ShareData): boolean => globalThis.navigator?.canShare?.(load) === true,
  tellBattery: (): boolean => 'getBattery' in (globalThis.navigator ?? {}),
  packSaves: (): boolean => typeof CompressionStream === 'function',
  takeGifsApart: (): boolean => typeof ImageDecoder === 'function',
  workAside: (): boolean => typeof Worker === 'function',
  drawAside: (): boolean => typeof Worker === 'function' && typeof OffscreenCanvas === 'function',
  /** All else that the game needs came to browsers earlier than these. */
  play: (): boolean =>
    'timeout' in AbortSignal && CSS.supports('selector(:has(a))') && typeof DecompressionStream === 'function',
} as const;
