/*
 * Keeps a full set of light, fog and glow values for each named hour, and lays a map's own changes
 * over the one asked for. Without changes the shared table entry itself is returned, so callers
 * must not write to it.
 */
import type { Atmosphere, AtmosphereName, MapDefinition } from './def';

/** The hours of a dungeon: light, fog and how strongly things glow. A map may adjust each. */
const ATMOSPHERES: Readonly<Record<AtmosphereName, Atmosphere>> = {
  gunduz: {
    fog: 0x86b3a6,
    fogNear: 55,
    fogFar: 150,
    sky: 0xeaf5ff,
    earth: 0x4a5c3c,
    ambient: 1.25,
    sun: 0xfff0d8,
    sunPower: 1.9,
    sunDir: [0.5, 1, 0.38],
    glow: 1.15,
    pools: 0,
    lamps: 0,
    blob: 0.3,
    cloud: 0.14,
    motes: { color: 0xfff8d8, power: 0.32, size: 0.07, blink: 0 },
  },
  gunBatimi: {
    fog: 0xa06a58,
    fogNear: 50,
    fogFar: 140,
    sky: 0xffc7a0,
    earth: 0x3a3550,
    ambient: 0.95,
    sun: 0xff9550,
    sunPower: 2.1,
    sunDir: [0.95, 0.42, 0.3],
    glow: 1.35,
    pools: 0.45,
    lamps: 0.5,
    blob: 0.26,
    cloud: 0.06,
    motes: { color: 0xffd9a0, power: 0.55, size: 0.08, blink: 0.3 },
  },
  gece: {
    fog: 0x121a2e,
    fogNear: 40,
    fogFar: 120,
    sky: 0x6f88d0,
    earth: 0x182034,
    ambient: 0.62,
    sun: 0x9ab6ff,
    sunPower: 0.85,
    sunDir: [-0.45, 1, 0.32],
    glow: 2,
    pools: 1,
    lamps: 1,
    blob: 0.36,
    cloud: 0,
    motes: { color: 0xd4ff7a, power: 1, size: 0.1, blink: 1 },
  },
};

export function atmosphereOf(name: AtmosphereName, { atmospheres }: MapDefinition): Atmosphere {
  // Asks for an own key, since inherited names such as `toString` would otherwise pass.
  if (!Object.hasOwn(ATMOSPHERES, name)) throw new Error(`Bilinmeyen atmosfer: ${name}`);
  const usual = ATMOSPHERES[name];
  const own = atmospheres?.[name];
  // `motes` is merged separately: a plain spread would replace it whole, and a map that changes
  // only `power` would lose colour, size and blink.
  return own ? { ...usual, ...own, motes: { ...usual.motes, ...own.motes } } : usual;
}
