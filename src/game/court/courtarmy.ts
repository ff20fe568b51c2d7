import { heroPower } from '../../core/formulas/heropower';
import { hallLevel } from '../../core/state/city';
import { heroAtk, heroMaxHp, heroSpeed, mechAtk } from '../../core/state/hero';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type {
  CourtDefence,
  CourtFighter,
  CourtRole,
  CourtSetup,
  CourtStrength,
  SiegeEngine,
} from '../../core/types/siege';
import { hasMech, mechShellMax } from '../heroes/mechstate';
import { heroReadyFilter, onMission } from '../online/pvp';
import { courtLayoutOf, courtTerrain, courtTowerKinds, layoutSaveError, presentHeroes, stoneCap } from './court';
import { courtLayout } from './courtgen';

/** Who fights in a siege: heroes as they are now, copied out of their city. */

/** Room that a hero takes up in a squad. */
export const MECH_SLOTS = 3;
export const WALK_SLOTS = 1;

export interface CourtSoldier {
  readonly h: Hero;
  readonly mech: boolean;
}

/** Heroes on foot that a castle of that level can send. */
export const teamCapacity = (castle: number): number => Math.min(12, 4 + castle);

export const squadSlots = (squad: readonly CourtSoldier[]): number =>
  squad.reduce((n, { mech }) => n + (mech ? MECH_SLOTS : WALK_SLOTS), 0);

export const heroFreeFilter = (now: number): ((hero: Hero) => boolean) => {
  const ready = heroReadyFilter(now);
  return (hero) => hero.state !== 'dead' && ready(hero);
};

const SHIELD_BEARERS: readonly string[] = ['tank', 'golem'];
const ARM = 2.5;

export function heroRole(cls: string): CourtRole {
  const { role, range = 0 } = CLASS_BY_ID[cls] ?? {};
  return role ?? (SHIELD_BEARERS.includes(cls) ? 'tank' : range > ARM ? 'ranged' : 'melee');
}

const classOf = ({ cls }: Hero) => (Object.hasOwn(CLASS_BY_ID, cls) ? CLASS_BY_ID[cls] : undefined);

/** A hero as he would fight in a court; nothing for one who can't. */
export function heroFighter(city: City, hero: Hero, onFoot = false): CourtFighter | null {
  const cls = classOf(hero);
  if (!cls || hero.state === 'dead' || hero.state === 'gone') return null;
  const owned = hasMech(city, hero);
  const mech = owned && !onFoot;
  const { cd, range, crit, regen, splash } = cls;
  return {
    id: hero.id,
    name: hero.name,
    cls: hero.cls,
    role: heroRole(hero.cls),
    hp: heroMaxHp(city, hero) + (mech ? mechShellMax(city, hero) * (hero.mech?.f ?? 1) : 0),
    atk: heroAtk(city, hero) / (owned && onFoot ? mechAtk(city, hero) : 1),
    cd,
    range,
    crit,
    regen,
    speed: heroSpeed(city, hero, 1),
    ...(splash && { splash: { ...splash } }),
    mech,
    power: heroPower(city, hero),
    ...(hero.skin && { skin: hero.skin }),
  };
}

const byPower =
  (city: City) =>
  (a: Hero, b: Hero): number =>
    heroPower(city, b) - heroPower(city, a) || a.id - b.id;

const GOOD_HEROES = 10;

/** What the city's good heroes deal and withstand on foot: its court is built by their measure. */
export function courtRef(city: City): CourtStrength {
  const best = [...city.heroes]
    .sort(byPower(city))
    .flatMap((hero) => heroFighter(city, hero, true) ?? [])
    .slice(0, GOOD_HEROES);
  // A city without heroes still has walls.
  if (best.length === 0) return { atk: 10, hp: 100 };
  const mean = (of: (one: CourtFighter) => number): number => best.reduce((sum, one) => sum + of(one), 0) / best.length;
  return { atk: mean(({ atk, cd }) => atk / cd), hp: mean(({ hp }) => hp) };
}

/** How full the City Stone is, 0 to 1. */
export function courtFill(city: City): number {
  return city.kk ? Math.min(1, Math.max(0, city.kk.st) / Math.max(1, stoneCap(city, city.kk))) : 0;
}

/** The city's court as it would defend itself at that time. */
export function courtDefence(city: City, now: number): CourtDefence | null {
  const court = city.kk;
  if (!court) return null;
  const atHome = heroReadyFilter(now);
  // They have been named for this, and come from a mission, too.
  const ready = (hero: Hero): boolean => atHome(hero) || (onMission(hero) && (hero.hurt ?? 0) <= now);
  const guards: CourtFighter[] = [];
  const places = new Map<number, number>();
  for (const [n, id] of court.g.entries()) {
    const hero = city.heroes.find((one) => one.id === id);
    const fighter = hero && ready(hero) ? heroFighter(city, hero) : null;
    if (!fighter) continue;
    places.set(n, guards.length);
    guards.push(fighter);
  }
  let layout = courtLayoutOf(court);
  layout.posts = layout.posts.flatMap((post) => {
    const u = places.get(post.u);
    return u === undefined ? [] : { ...post, u };
  });
  // A layout that has become wrong, as by a tower torn down, must not leave the stone bare.
  if (layoutSaveError(city, court, court.L)) {
    const towers = courtTowerKinds(city);
    layout = courtLayoutOf(court, courtLayout('ring', court.lv, courtTerrain(court.terr), towers, guards.length));
  }
  return {
    terr: court.terr,
    layout,
    ref: courtRef(city),
    guards,
    fill: courtFill(city),
    ...(court.sk && { look: court.sk }),
  };
}

/** Heroes for an attack: the chosen ones first, then the strongest, as many as the castle can send. */
export function courtArmyPick(
  city: City,
  now: number,
  first: readonly number[] = [],
  fill = true,
  walk: readonly number[] = [],
  usable: (hero: Hero) => boolean = heroFreeFilter(now),
): CourtSoldier[] {
  const room = teamCapacity(hallLevel(city));
  const pool = city.heroes.filter(usable);
  const chosen = new Set(first.flatMap((id) => pool.find((hero) => hero.id === id) ?? []));
  const others = fill ? pool.filter((hero) => !chosen.has(hero)).sort(byPower(city)) : [];
  const army: CourtSoldier[] = [];
  let used = 0;
  for (const h of [...chosen, ...others]) {
    if (used >= room) break;
    const mech = hasMech(city, h) && !walk.includes(h.id) && used + MECH_SLOTS <= room;
    army.push({ h, mech });
    used += mech ? MECH_SLOTS : WALK_SLOTS;
  }
  const last = army.at(-1);
  // At least one goes on foot.
  if (last && army.every(({ mech }) => mech)) army[army.length - 1] = { h: last.h, mech: false };
  return army;
}

/** Those of the lord's choice who are still with the city; nobody where the city chooses. */
export const chosenTeam = (city: City): number[] => presentHeroes(city, city.kk?.tm?.h ?? []).map(({ id }) => id);

/** The squad as its lord has chosen it, or the strongest. */
export function courtTeam(city: City, now: number): CourtSoldier[] {
  const chosen = chosenTeam(city);
  return courtArmyPick(city, now, chosen, chosen.length === 0, city.kk?.tm?.w);
}

export const attackerFighters = (city: City, squad: readonly CourtSoldier[]): CourtFighter[] =>
  squad.flatMap(({ h, mech }) => heroFighter(city, h, !mech) ?? []);

/** A siege before anybody has planned it. */
export function makeCourtSetup(
  defence: CourtDefence,
  att: readonly CourtFighter[],
  seed: number,
  eng: readonly SiegeEngine[] = [],
  attRef?: CourtStrength,
): CourtSetup {
  return { ...defence, att, eng, grp: [], pri: [], seed, ...(attRef && { attRef }) };
}
