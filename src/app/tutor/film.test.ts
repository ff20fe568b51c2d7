import { expect, test, vi } from 'vitest';
import { CityCam } from '../../city/camera';
import type { CityView } from '../../city/city';
import { newCity } from '../../core/state/newcity';
import { playIntro } from './film';
import { introScript } from './filmshots';

vi.mock('../../art/sound/start', () => ({ initAudio() {} }));

test('no film begins over a room that was opened while its cast was on its way, and the cast goes home', async () => {
  vi.useFakeTimers();
  const beasts = { mons: new Map(), extraMons: [] };
  const city = newCity(1);
  const home = { x: 0, z: 0, dist: 50, yaw: 0, pitch: 0.5 };
  let free = true;
  const view = { beasts, cam: new CityCam() } as unknown as CityView;
  const film = playIntro(view, city, introScript(city, home, true), () => free);
  expect(beasts.extraMons).not.toEqual([]);
  free = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect([await film, beasts.extraMons]).toEqual([null, []]);
});
