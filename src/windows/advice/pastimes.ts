import { esc } from '../../core/esc';
import { rootOf } from '../../core/formulas/formulas';
import { dayTakings } from '../../core/formulas/income';
import { capital, inWords, t } from '../../core/i18n';
import { keyOf, spoken } from '../../core/said';
import { DAY_MS, MINUTE_S } from '../../core/spans';
import { DUNGEONS } from '../../core/tables/dungeons';
import type { City } from '../../core/types/city';
import type { Hero, StoryLine } from '../../core/types/hero';
import { HELPS_A_DAY } from '../../game/online/alliance';
import { ASSIST_MAX } from '../../game/online/assist';
import { VALE_PARTY } from '../../game/vale/lineup';
import type { AllianceRecord, HelpRequest } from '../../net/records/alliance';
import { hadOn } from '../../settings/pastimes';
import { firstName, splitEmoji } from '../kit/kit';
import { AWAY } from './chores';
import { firstMatch } from './free';
import { isBeset, isQuiet, today, valeOpen } from './rooms';
import { type Step, stepTo } from './steps';

/**
 * What a lord can do for its own sake while he would only look on. It costs nothing, and each request, match, place and hero stands
 * there once a day.
 */

// Allies

/** Builds of others with which he can help today: as many as the server lets him. */
export const helpWanted = ({ assist: { given, list } }: Pick<AllianceRecord, 'assist'>): readonly HelpRequest[] =>
  list.filter(({ mine, helped, n }) => !mine && !helped && n < ASSIST_MAX).slice(0, Math.max(0, HELPS_A_DAY - given));

let asked: readonly HelpRequest[] = [];

/** What the server says of his alliance, if he has one. */
export function noteHelp(ally?: AllianceRecord | null): void {
  asked = ally ? helpWanted(ally) : [];
}

/** Whoever asks later is named anew. */
function help(): Step | null {
  const latest = Math.max(...asked.map(({ id }) => id));
  return asked.length > 0
    ? stepTo(`pastime:help:${latest}`, `🤝 ${t('rira.now.help', { n: asked.length })}`, 'ally', 'help')
    : null;
}

// Places and fights

const vale = (city: City): Step | null =>
  valeOpen(rootOf(city))
    ? stepTo('pastime:vale', `🗿 ${t('axc.card')}`, 'axOpen', '', {
        why: capital(t('axc.desc', { n: inWords(VALE_PARTY) })),
      })
    : null;

/** The last match of his heroes, if he hasn't seen it. */
const match = (city: City): Step | null =>
  city.arena.pending && !firstMatch(city)
    ? stepTo(`pastime:match:${city.arena.season}`, `🎥 ${t('rira.w.jobArena')}`, 'watchArena')
    : null;

/** Another dungeon each day, for those whose heroes can't go there yet. */
function tour(city: City): Step | null {
  const d = Math.floor(Date.parse(today(city)) / DAY_MS) % DUNGEONS.length;
  const dungeon = DUNGEONS[d];
  if (!dungeon || rootOf(city).realm) return null;
  return stepTo('pastime:tour', `${t('tz.tour.go')}: ${dungeon.name}`, 'tzTour', d, { why: dungeon.desc });
}

// People

/** What his lord would like to hear of a hero: lines of his story, for so many seconds. */
const NEWS_S = 30 * MINUTE_S;
const NEWS: ReadonlySet<string | undefined> = new Set([
  'game.state.arrivedNote',
  'mission.note.raised',
  'sim.note.kadim',
  'sim.note.legend',
  'sim.note.levelMilestone',
  'sim.note.promoted',
  'sim.note.ultraRare',
  'wed.note.born',
  'wed.note.engaged',
  'wed.note.married',
]);

const newsOf = ({ time }: City, { story }: Hero): StoryLine | undefined =>
  story.filter(({ t: at, s }) => time - at < NEWS_S && NEWS.has(keyOf(s))).at(-1);

/** The one whom the button named: it stays with him, whoever has news meanwhile. */
const named = new WeakMap<City, number>();

/** Of those to whom he hasn't been led: different news before the same again, then the latest. */
function visit(city: City, had: readonly string[]): Step | null {
  const keyFor = ({ id }: Hero): string => `pastime:visit:${id}:`;
  const all = city.heroes
    .filter((hero) => !AWAY.includes(hero.state) && hero.goal.k !== 'sleep')
    .filter((hero) => !had.some((key) => key.startsWith(keyFor(hero))))
    .flatMap((hero) => {
      const news = newsOf(city, hero);
      const kind = keyOf(news?.s);
      return news && kind ? [{ hero, news, kind, heard: had.filter((key) => key.endsWith(kind)).length }] : [];
    })
    .sort((a, b) => a.heard - b.heard || b.news.t - a.news.t);
  const before = named.get(city);
  const found = all.find(({ hero }) => hero.id === before) ?? all[0];
  if (!found) return null;
  const { hero, news, kind } = found;
  named.set(city, hero.id);
  const [icon, words] = splitEmoji(spoken(news.s ?? news.m));
  return stepTo(keyFor(hero) + kind, esc(`${icon} ${firstName(hero)} · ${words}`), 'heroVisit', hero.id);
}

/**
 * From his second day on, and not while one of his cities has a raid, a siege or a giant. What takes the screen for a while isn't
 * offered shortly before that either, nor near a fight with a boss.
 */
export function pastimes(city: City, fightNear = false): Step[] {
  if (dayTakings(rootOf(city)) === 0 || isBeset(city)) return [];
  const had = hadOn(today(city));
  const far = !fightNear && isQuiet(city) ? [vale(city), match(city), tour(city)] : [];
  return [help(), ...far, visit(city, had)].filter((one) => one !== null).filter(({ key }) => !had.includes(key));
}
