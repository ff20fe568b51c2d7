import { esc } from '../../core/esc';
import { selectedCosmetic } from '../../core/formulas/cosmrules';
import { guildFocus, rootOf } from '../../core/formulas/formulas';
import { t } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { classSchool, SCHOOL_ICONS, SCHOOL_NAMES } from '../../core/tables/classes';
import { COSMETIC_BY_ID, cosmeticName } from '../../core/tables/cosmetics';
import type { City } from '../../core/types/city';
import { CITY_EVENTS } from '../../game/goals/cityevents';
import { FREE_FINISH, GUILD_FOCUS } from '../../game/town/build';
import { stepOf, underWork } from './goalplan';
import { type Step, stepTo } from './steps';

/** What costs a lord no gold, for the minutes in which he has none. */

const FIRST_SEASON = 1;

/** The last minute of a work is his for the asking. */
function finish(city: City): Step | null {
  const plot = city.plots.findIndex(
    ({ type, build }) => type !== 'home' && build && build.end > city.time && build.end - city.time <= FREE_FINISH,
  );
  return plot < 0 ? null : stepOf(underWork(city, plot));
}

/** A story of the city waits for his answer: the button unfolds its card. */
function answer(city: City): Step | null {
  const event = city.cityEvent;
  const kind = event && CITY_EVENTS.find(({ id }) => id === event.id);
  if (!kind) return null;
  return stepTo(`story:${kind.id}`, `${kind.icon} ${kind.title}`, 'evOpen', kind.id, {
    why: esc(kind.text(city, event)),
  });
}

/** Before the first match he may say who fights; in the same window its clock runs down. */
function champions(city: City): Step | null {
  const { season, picks } = city.arena;
  if (isRealm(city) || buildingLevel(city, 'arena') === 0 || season > FIRST_SEASON || picks.length > 0) return null;
  return stepTo('champions', `🏟️ ${t('rira.now.champions')}`, 'tab', 'arena');
}

/** What is over in a moment. */
export const brief = (city: City): (Step | null)[] => [champions(city), answer(city), finish(city)];

/** The first match of his heroes, as long as he hasn't seen it: of the later ones there is one every ten minutes. */
export function firstMatch(city: City): Step | null {
  const { pending, last } = city.arena;
  if (!pending || last?.season !== FIRST_SEASON) return null;
  return stepTo('match', `🎥 ${t('rira.now.match', { rival: esc(last.rival) })}`, 'watchArena');
}

/** A look that the city has earned, and that he hasn't tried on. */
function newLook(city: City): Step | null {
  const { cosm } = rootOf(city);
  const look = (cosm.new ?? [])
    .map((id) => COSMETIC_BY_ID[id])
    .filter((one) => one && selectedCosmetic(cosm, one.slot).id !== one.id)
    .at(-1);
  if (!look) return null;
  return stepTo('wear', `🎨 ${t('rira.now.wear', { name: cosmeticName(look.id) })}`, 'cosm', look.slot);
}

/** So many times as many heroes make another discipline worth the change. */
const MORE = 1.5;

/** The guild strengthens those who fight in one way: it should be what most do. */
function discipline(city: City): Step | null {
  const plot = city.plots.findIndex(({ type, level }) => type === 'guild' && level > 0);
  if (plot < 0 || (city.cd['guild'] ?? 0) > city.time) return null;
  const count = (school: string): number => city.heroes.filter(({ cls }) => classSchool(cls) === school).length;
  const [best] = [...GUILD_FOCUS].sort((a, b) => count(b) - count(a));
  if (!best || count(best) <= MORE * Math.max(1, count(guildFocus(city)))) return null;
  const label = `${SCHOOL_ICONS[best]} ${t('rira.now.guild', { school: SCHOOL_NAMES[best] })}`;
  return stepTo('focus', label, 'focus', `${plot}:${best}`, {
    why: t('rira.now.guildWhy', { n: count(best), all: city.heroes.length }),
  });
}

/** What he can see or choose at any time. */
export const leisure = (city: City): (Step | null)[] => [newLook(city), discipline(city)];
