/*
 * Renders both zone panels for one new city and looks for the moon tag without and with the zone's
 * flag.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { zoneRulesHtml, zoneRulesK } from './zonerules';

test('a hunting ground is marked with the Crimson Moon only while it shines there', () => {
  const city = newCity(1);
  const [, woods] = city.zones;
  if (!woods) throw new Error('A city has more than one hunting ground.');
  woods.unlocked = true;
  for (const panel of [zoneRulesHtml, zoneRulesK]) {
    // The first pass leaves the flag set on the shared city.
    delete woods.moon;
    expect(panel(city, 0, false, true)).not.toContain(t('zr.tagMoon'));
    woods.moon = true;
    expect(panel(city, 0, false, true)).toContain(t('zr.tagMoon'));
  }
});
