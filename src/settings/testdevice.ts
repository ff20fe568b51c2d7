/*
 * Loads the settings modules on a made-up device of stubbed browser globals, so that a test can
 * drive them by hand. The stubs must stand before the imports, for a module may read them while it
 * loads. Afterwards `frame` and `charge` move the clock and the battery that those stubs hand out.
 */
import { vi } from 'vitest';

/** A device as the settings see it while they load. */
interface Device {
  readonly touch?: boolean;
  readonly stored?: Readonly<Record<string, string>>;
  readonly pixelRatio?: number;
  readonly battery?: { level: number; charging: boolean };
}

export interface PacedPage {
  gfx: typeof import('./gfx');
  governor: typeof import('./governor');
  pacer: typeof import('./pacer');
  /** Lets a millisecond count pass until the next frame. */
  frame(ms: number): void;
  charge(level: number, charging?: boolean): void;
}

/** Loads the settings anew, as a start of the game on that device would. */
export async function startOn(device: Device = {}): Promise<PacedPage> {
  // Without this the imports below would give back modules that an earlier start had loaded, with
  // their state.
  vi.resetModules();
  localStorage.clear();
  for (const [key, value] of Object.entries(device.stored ?? {})) localStorage.setItem(key, value);

  // Moves only through `frame`: after a first `frame(16)`, both `performance.now()` and the
  // governor get 1016.
  let now = 1000;
  const battery = Object.assign(new EventTarget(), { level: 1, charging: false, ...device.battery });
  const page = Object.assign(new EventTarget(), {
    hidden: false,
    getElementById: () => null,
    body: { classList: { toggle: () => false } },
  });
  vi.stubGlobal('matchMedia', () => ({ matches: device.touch === true }));
  vi.stubGlobal('devicePixelRatio', device.pixelRatio ?? 2);
  vi.stubGlobal('navigator', device.battery ? { getBattery: async () => battery } : {});
  vi.stubGlobal('document', page);
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('performance', { now: () => now });

  const [gfx, governor, pacer] = await Promise.all([import('./gfx'), import('./governor'), import('./pacer')]);
  await Promise.resolve();
  return {
    gfx,
    governor,
    pacer,
    frame(ms) {
      now += ms;
      governor.watchFrame(now);
    },
    charge(level, charging = false) {
      // The values change before the event, so that a listener reads the new ones.
      Object.assign(battery, { level, charging });
      battery.dispatchEvent(new Event('levelchange'));
    },
  };
}
