/*
 * Checks finished hero geometry by reading vertex positions and colours back from the parts. Two
 * of the tests take parts by their place in the list, so the order in which the builders return
 * them matters here.
 */
import { describe, expect, it } from 'vitest';
import { linearColor } from '../kit';
import { berserkerHair } from './berserker';
import { cyborgBody } from './cyborg';
import { pirateBody } from './pirate';

describe('bodies', () => {
  it('the berserker has no hair in front of his eyes', () => {
    for (const part of berserkerHair().slice(0, 2)) {
      const position = part.getAttribute('position');
      for (let i = 0; i < position.count; i++) {
        // The angle away from the front, seen from above; 1.11 is about 64 degrees to either side.
        expect(Math.abs(Math.atan2(position.getZ(i), position.getX(i)))).toBeGreaterThan(1.11);
      }
    }
  });

  it('the skin of the cyborg ends where the metal begins', () => {
    const [skin] = cyborgBody(0x808080).p;
    const position = skin?.getAttribute('position');
    // The tolerance is for rounding: the sine of pi is not exactly 0.
    expect(Math.max(...Array.from({ length: position?.count ?? 0 }, (_, i) => position?.getZ(i) ?? 1))).toBeLessThan(
      1e-6,
    );
  });

  it('a red coat gets a golden sash, and any other a red one', () => {
    const wears = (coat: number, cloth: number): boolean =>
      pirateBody(coat).p.some((part) => {
        const color = part.getAttribute('color');
        // The first vertex stands for the whole part.
        return linearColor(cloth).every((value, k) => Math.abs(color.getComponent(0, k) - value) < 1e-6);
      });
    const [gold, red] = [0xd89a2a, 0x9e1c26];
    expect([wears(0xc03030, gold), wears(0xc03030, red)]).toEqual([true, false]);
    expect([wears(0x3060c0, gold), wears(0x3060c0, red)]).toEqual([false, true]);
  });
});
