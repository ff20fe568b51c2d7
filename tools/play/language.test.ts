/*
 * Plays the same city once in Turkish and once in English, with the language set before the game's
 * modules are loaded, and keeps each outcome as one JSON record of cities and news desk. Both
 * records are then read through the English run's modules, and the two lists of lines must agree
 * once the names that stay as they were given have been swapped.
 */
import { expect, test, vi } from 'vitest';
import type { City } from '../../src/core/types/city';
import type { NewsDesk } from '../../src/core/types/news';

const TICKS = 3 * 1200;
const LOOK_TICKS = 200;

/** The game as it is in a language, and what a lord has lived there. */
async function playedIn(lang: 'en' | 'tr') {
  vi.unstubAllGlobals();
  // Without this the second run would get the modules already loaded for the first language. The
  // variable must also be set before the imports below.
  vi.resetModules();
  process.env['VANDRITH_LANG'] = lang;
  const { lineText } = await import('../../src/core/state/log');
  const { spoken } = await import('../../src/core/said');
  const { tList } = await import('../../src/core/i18n');
  const { newDesk, putDown } = await import('../../src/game/news/desk');
  const { sayAnew, spokenNews } = await import('../../src/game/news/spokennews');
  const { setEffects } = await import('../../src/game/step/events');
  const { gameTick } = await import('../../src/game/step/tick');
  const { lineNews } = await import('../../src/app/hud/feed');
  const { govern } = await import('./lord');
  const { cityPair } = await import('./pair');

  const root = cityPair('911.5,1421.1');
  const cities = ({ realm, ...home }: City): (City | Omit<City, 'realm'>)[] => (realm ? [home, realm] : [home]);
  setEffects(false);
  for (let i = 0; i < TICKS; i++) {
    if (i % LOOK_TICKS === 0) govern(root, () => {});
    gameTick(root, i);
  }
  const desk = newDesk();
  // Only the home city's last 50 log lines reach the desk.
  for (const line of root.log.slice(-50)) putDown(desk, spokenNews(lineNews(root, line)), 0);

  /** All that a record tells whoever reads it in this language. */
  const read = (save: string): string[] => {
    const { root: city, desk: left } = JSON.parse(save) as { root: City; desk: NewsDesk };
    // Must come before the texts of the list are gathered below.
    sayAnew(left);
    return [
      ...cities(city).flatMap(({ log }) => log.map(lineText)),
      ...cities(city).flatMap(({ heroes }) => heroes.flatMap(({ story }) => story.map(({ s, m }) => spoken(s ?? m)))),
      ...left.list.map(({ text }) => text),
    ];
  };
  // Nobody gets another name, and neither do the arena's rivals.
  return { save: JSON.stringify({ root, desk }), read, names: ['data.epithets', 'game.state.rivals'].flatMap(tList) };
}

test('what was lived in Turkish reads in English as if it had been lived in English, to the last figure', async () => {
  const turkish = await playedIn('tr');
  const english = await playedIn('en');
  // Names are paired by their place in the two lists.
  const renamed = (line: string): string =>
    turkish.names.reduce((text, name, i) => text.replaceAll(name, english.names[i] ?? name), line);
  const lines = english.read(english.save);
  // Two nearly empty lists would agree too easily.
  expect(lines.length).toBeGreaterThan(200);
  expect(english.read(turkish.save).map(renamed)).toEqual(lines);
});
