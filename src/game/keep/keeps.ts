import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { said } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { presentHero } from '../../core/state/hero';
import { heroNote, type Line, line, pushLog } from '../../core/state/log';
import { CITIES_LEAST, keepCalled, SQUADS_LORD } from '../../core/tables/keep';
import { firstName } from '../../core/tables/names';
import type { City, PvpRecord } from '../../core/types/city';
import { inheritAncientSkill } from '../heroes/ancient';
import { namesOf, wound } from '../online/march';
import { pvpOf } from '../online/pvp';

/** What the lords of the two Sky Keeps take from a city of the New Realm, and what it has from holding one. */

const TAX_MAX = 0.1;
const BONUS_MAX = 0.3;
/** Chance that the keep's last boss leaves an Ancient Skill behind. */
export const ROOM_SKILL_CHANCE = 0.01;

type KeepRecord = NonNullable<PvpRecord['keep']>;

const owes = ({ d }: KeepRecord): boolean => d !== undefined && (d[0] >= 1 || d[1] >= 1);

function tellShares(city: City, before: KeepRecord | undefined, tax: number, bonus: number): void {
  const old = before?.b ?? 0;
  if (bonus > old) pushLog(city, line('keep.log.bonusOn', { n: Math.round(bonus * 100) }), 'good');
  else if (old > 0 && bonus === 0) pushLog(city, line('keep.log.bonusOff'), 'info');
  const taxed = before !== undefined && before.t[0] + before.t[1] > 0;
  if (!taxed && tax > 0) pushLog(city, line('keep.log.taxOn', { n: Math.round(tax * 1000) / 10 }), 'info');
}

/** The shares of the realm's tax that go to the two keeps, and the bonus of the city's alliance. */
export function setKeepShares(city: City, tax0: number, tax1: number, bonus: number): null {
  const pvp = pvpOf(city);
  const before = pvp.keep;
  const shares: KeepRecord['t'] = [clamp(tax0, 0, TAX_MAX), clamp(tax1, 0, TAX_MAX)];
  const b = clamp(bonus, 0, BONUS_MAX);
  tellShares(city, before, shares[0] + shares[1], b);
  const idle = shares[0] === 0 && shares[1] === 0 && b === 0;
  if (idle && !(before && owes(before))) delete pvp.keep;
  else pvp.keep = { t: shares, b, ...(before?.d ? { d: before.d } : {}) };
  return null;
}

/** Hands over what has been put aside for the keeps in whole gold; it has left the treasury already. */
export function keepDue(city: City): [number, number] {
  const keep = city.pvp?.keep;
  if (!keep?.d) return [0, 0];
  const [first, second] = keep.d;
  const due: [number, number] = [Math.floor(first), Math.floor(second)];
  keep.d = [first - due[0], second - due[1]];
  if (keep.t[0] === 0 && keep.t[1] === 0 && keep.b === 0) delete city.pvp?.keep;
  return due;
}

/** Heroes who fell in the battle for a keep come home wounded. */
export function keepHurt(city: City, keep: 0 | 1, ids: readonly number[], until: number): string | null {
  if (!isRealm(city)) return t('pvp.err.realm');
  const hurt = city.heroes.filter((hero) => hero.state !== 'gone' && ids.includes(hero.id));
  for (const hero of hurt) wound(hero, until);
  if (hurt.length) pushLog(city, line('keep.log.hurt', { keep: keepCalled(keep), names: namesOf(hurt) }), 'info');
  return null;
}

/** Why a squad that should have set off by the war plan is still at home; `part`: some of those whom its lord has named. */
export const STAYS = ['busy', 'hurt', 'squads', 'own', 'pact', 'few', 'sworn', 'part'] as const;
export type Stay = (typeof STAYS)[number];

export function stayLine(keep: 0 | 1, why: Stay): Line {
  const about = keepCalled(keep);
  if (why === 'part') return line('keep.log.part', { about });
  return line('keep.log.stay', {
    about,
    why: said(`keep.err.${why}`, { n: why === 'few' ? CITIES_LEAST : SQUADS_LORD }),
  });
}

export function keepStay(city: City, keep: 0 | 1, why: Stay): null {
  pushLog(city, stayLine(keep, why), 'bad');
  return null;
}

/** Stamps a hero with the Sovereign Seal; gives his id. */
export function keepSeal(city: City, id: number): number | string {
  if (!isRealm(city)) return t('pvp.err.realm');
  const hero = presentHero(city, id);
  if (!hero) return t('pvp.err.hero');
  if (hero.hk) return t('keep.err.sealed');
  hero.hk = 1;
  heroNote(city, hero, said('keep.note.seal'), 1);
  pushLog(city, line('keep.log.seal', { name: firstName(hero.name) }), 'good');
  return id;
}

/** The last boss room of a keep is cleared: its master's Ancient Skill may pass to one of the heroes. */
export function keepAncientSkill(city: City, keep: 0 | 1, boss: string, ids: readonly number[]): string | null {
  if (!isRealm(city)) return t('pvp.err.realm');
  const team = ids.flatMap((id) => city.heroes.filter((hero) => hero.id === id));
  inheritAncientSkill(city, team, ROOM_SKILL_CHANCE, boss ? said(`keep.boss.${boss}`) : keepCalled(keep));
  return null;
}
