import type { City } from '../../core/types/city';
import { lair, notYet } from './land';
import { type Look, lookAt } from './look';
import type { Advice } from './needs';
import { fallen, gates, housing, leftovers, mood } from './people';
import { bloodyPass, crystals, realmBuildings, refounding, spaceCenter, weddings } from './realms';
import { idleGold } from './works';

/** In this order: some hold their tongue when an earlier one has spoken, and the first of equals is heard. */
const THOUGHTS: Readonly<Record<string, (look: Look) => void>> = {
  housing,
  fallen,
  mood,
  gates,
  lair,
  notYet,
  idleGold,
  realmBuildings,
  spaceCenter,
  bloodyPass,
  refounding,
  crystals,
  weddings,
  leftovers,
};

/** The most pressing things to do in a city. */
export function buildAdvice(city: City, count = 3): Advice[] {
  const look = lookAt(city);
  for (const [name, think] of Object.entries(THOUGHTS)) {
    look.thought = name;
    think(look);
  }
  return look.said.sort((a, b) => b.pri - a.pri).slice(0, count);
}
