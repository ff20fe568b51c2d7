import { can } from './browser';

/** What the device tells of its battery and of the system's power saving. */

interface Battery extends EventTarget {
  readonly level: number;
  readonly charging: boolean;
}

interface PowerPlugin {
  isPowerSaveMode(): Promise<{ powerSave: boolean }>;
  addListener(event: 'powerSaveChange', listener: (state: { powerSave: boolean }) => void): unknown;
}

/** What the phone app lays into the page that it shows. */
interface AppShell {
  readonly plugins?: { readonly Power?: PowerPlugin };
}

const page = globalThis as { appShell?: AppShell };

/** The game runs inside its phone app. */
export const nativeBuild = page.appShell !== undefined;

export const power = {
  /** Whole percent; null while the device hasn't told. */
  level: null as number | null,
  charging: false,
  hasBattery: false,
  saveMode: false,
  hasPlugin: false,
};

/** Calls back on every change of the battery, and whenever the page is shown again. */
export function watchBattery(changed: () => void): void {
  if (!can.tellBattery()) return;
  power.hasBattery = true;
  (navigator as Navigator & { getBattery(): Promise<Battery> }).getBattery().then(
    (battery) => {
      const read = (): void => {
        power.level = Math.round(battery.level * 100);
        power.charging = battery.charging;
        changed();
      };
      battery.addEventListener('levelchange', read);
      battery.addEventListener('chargingchange', read);
      document.addEventListener('visibilitychange', () => {
        if (!document.hidden) read();
      });
      read();
    },
    () => {
      power.hasBattery = false;
    },
  );
}

export function watchPowerSave(changed: () => void): void {
  const plugin = page.appShell?.plugins?.Power;
  if (!plugin) return;
  power.hasPlugin = true;
  const read = (state: { powerSave: boolean }): void => {
    power.saveMode = state.powerSave;
    changed();
  };
  try {
    plugin.addListener('powerSaveChange', read);
    plugin.isPowerSaveMode().then(read, () => {
      power.hasPlugin = false;
    });
  } catch {
    power.hasPlugin = false;
  }
}
