import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { dispatchCommand } from '../../game/orders/commands';
import { IntroStore } from './intro';

test('who is led by the advisor is led on from another device, until he sends him away', () => {
  vi.stubGlobal('localStorage', undefined);
  const city = newCity(1);
  const phone = new IntroStore();
  phone.changed = () => dispatchCommand(city, 0, 'taught', [phone.taught]);
  phone.setMode('full');
  phone.mark('cam');
  phone.mark('zoom');
  const desk = new IntroStore();
  desk.mark('b0');
  desk.goOn(city.taught ?? '');
  expect([desk.mode(), desk.taught]).toEqual(['full', 'cam zoom b0']);
  phone.setMode('short');
  phone.mark('see.map');
  desk.goOn(city.taught ?? '');
  expect([desk.mode(), desk.seen('see.map')]).toEqual(['short', true]);
  // Asked for in another lord's city, the lessons begin anew at home, whatever that one remembers.
  desk.beginAtHome();
  desk.goOn(city.taught ?? '');
  expect([desk.mode(), desk.taught]).toEqual(['full', 'welcome']);
  vi.unstubAllGlobals();
});
