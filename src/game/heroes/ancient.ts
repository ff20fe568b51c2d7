import { rand } from '../../core/rand';
import { called, said, type Words } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import { firstName } from '../../core/tables/names';
import { ANCIENT_SKILLS, SKILL_BY_ID, type Skill } from '../../core/tables/skills';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';

/** He has it from now on, and all hear from whom. */
export function passSkill(city: City, heir: Hero, skill: Skill, from: Words): void {
  heir.an = skill.id;
  const texts = { from, icon: skill.icon, skill: called(skill) };
  heroNote(city, heir, said('sim.note.kadim', texts));
  pushLog(city, line('sim.log.kadim', { ...texts, name: firstName(heir.name) }), 'good');
  pushEvent({ t: 'kadim', id: heir.id, sk: skill.id });
}

/** A great foe's Ancient Skill may pass to the first of the heroes who has none; gives him when it did. */
export function inheritAncientSkill(
  city: City,
  heroes: readonly Hero[],
  chance: number,
  from: Words,
): Hero | undefined {
  const heir = heroes.find((hero) => !hero.an && hero.state !== 'gone');
  if (!heir || rand(city) >= chance) return undefined;
  const skill = SKILL_BY_ID[ANCIENT_SKILLS[Math.floor(rand(city) * ANCIENT_SKILLS.length)] ?? ''];
  if (!skill) return undefined;
  passSkill(city, heir, skill, from);
  return heir;
}
