import type { City } from '../../core/types/city';
import { explore, hallBoss, lair } from './land';
import { type Look, lookAt } from './look';
import type { Advice } from './needs';
import { essentials, fallen, gates, housing, leftovers, mood } from './people';
import { bloodyPass, crystals, realmBuildings, refounding, spaceCenter, weddings } from './realms';
import { castle, idleGold, project } from './works';

/** In this order: some hold their tongue when an earlier one has spoken, and the first of equals is heard. */
const THOUGHTS: readonly ((look: Look) => void)[] = [
  housing,
  essentials,
  fallen,
  mood,
  gates,
  lair,
  explore,
  castle,
  hallBoss,
  idleGold,
  project,
  realmBuildings,
  spaceCenter,
  bloodyPass,
  refounding,
  crystals,
  weddings,
  leftovers,
];

/** The most pressing things to do in a city. */
export function buildAdvice(city: City, count = 3): Advice[] {
  const look = lookAt(city);
  for (const think of THOUGHTS) think(look);
  return look.said.sort((a, b) => b.pri - a.pri).slice(0, count);
}
