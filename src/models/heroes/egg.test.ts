/*
 * Pins down how hero builders answer to the paint they are given, and two limits on their shapes.
 * Colours are compared as rounded hue, saturation and lightness, shapes by reading vertex
 * positions directly.
 */
import { describe, expect, it } from 'vitest';
import { linearColor } from '../kit';
import { berserkerHair, berserkerTrim } from './berserker';
import { cyborgBody, cyborgTrim } from './cyborg';
import { hslOf } from './egg';
import { golemTrim } from './golem';
import { pirateBody, pirateTrim } from './pirate';
import { priestTrim } from './priest';
import { streamerTrim } from './streamer';

describe('cloth in the class colour', () => {
  const grey = 0x909090;
  // Both orange inputs have a hue near 0.08; the duller one must move to 0.73 while the vivid one
  // keeps its hue. The trims run while this table is built, before any test starts.
  it.each([
    ['a grey berserker still wears a colour', berserkerTrim(grey), 0, 0.5, 0.55],
    ['white paint makes no white sash', golemTrim(0xffffff), 0.57, 0.56, 0.39],
    ['nor white armour', cyborgTrim(0xffffff), 0.57, 0.66, 0.49],
    ['a grey pirate is dressed in navy', pirateTrim(grey), 0.62, 0.58, 0.36],
    ['a pale book is bound in a deep tone', priestTrim(0xffe8a0), 0.13, 0.8, 0.42],
    ['an orange hoodie turns violet against the skin', streamerTrim(0xc08040), 0.73, 0.5, 0.4],
    ['a glaring orange one stays', streamerTrim(0xff8000), 0.08, 0.72, 0.4],
  ])('%s', (_name, color, h, s, l) => {
    const tone = hslOf(color);
    expect([tone.h, tone.s, tone.l].map((value) => Math.round(value * 100) / 100)).toEqual([h, s, l]);
  });
});

describe('bodies', () => {
  it('the berserker has no hair in front of his eyes', () => {
    for (const part of berserkerHair().slice(0, 2)) {
      const position = part.getAttribute('position');
      for (let i = 0; i < position.count; i++) {
        // The angle is measured from +x, so no vertex may fall within about 64 degrees to either
        // side of it.
        expect(Math.abs(Math.atan2(position.getZ(i), position.getX(i)))).toBeGreaterThan(1.11);
      }
    }
  });

  it('the skin of the cyborg ends where the metal begins', () => {
    const [skin] = cyborgBody(0x808080).p;
    const position = skin?.getAttribute('position');
    expect(Math.max(...Array.from({ length: position?.count ?? 0 }, (_, i) => position?.getZ(i) ?? 1))).toBeLessThan(
      1e-6,
    );
  });

  it('a red coat gets a golden sash, and any other a red one', () => {
    // Looks for a part whose first vertex has the cloth's colour. The hex goes through
    // `linearColor` first, because the attribute holds converted channels, and 1e-6 absorbs
    // rounding.
    const wears = (coat: number, cloth: number): boolean =>
      pirateBody(coat).p.some((part) => {
        const color = part.getAttribute('color');
        return linearColor(cloth).every((value, k) => Math.abs(color.getComponent(0, k) - value) < 1e-6);
      });
    const [gold, red] = [0xd89a2a, 0x9e1c26];
    expect([wears(0xc03030, gold), wears(0xc03030, red)]).toEqual([true, false]);
    expect([wears(0x3060c0, gold), wears(0x3060c0, red)]).toEqual([false, true]);
  });
});
