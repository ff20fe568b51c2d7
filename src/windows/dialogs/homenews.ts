import { fmtNum, t } from '../../core/i18n';
import { goldIn, keyOf, spoken } from '../../core/said';
import { type LogLine, lineWords } from '../../core/state/log';
import { KEEP_IDS, keepCalled } from '../../core/tables/keep';
import { firstName } from '../../core/tables/names';
import { type HomePart, logRow } from '../../core/tables/tellers';
import { clockText, fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { OfflineReport } from '../../core/types/report';
import { timesOf } from '../../game/news/desk';
import { cityMark, hurts, regainText } from '../kit/labels';
import type { Ui } from '../ui';

/** The great news of the time away, found in the logs of both cities: the report of it begins with them. */

interface HomeNews {
  /** Plain text. */
  readonly text: string;
  /** The gold that it speaks of. */
  readonly gold: number;
  /** That has gone, and is missed. */
  readonly lost?: boolean;
  /** What can be done about it: an action, and the key of its label. */
  readonly go?: { readonly act: string; readonly label: string; readonly v?: string };
  /** Of raids, sieges and keeps, and what they have brought. */
  readonly war?: true;
}

/** Of each kind only a few, with one button for all: the log has the others. */
interface Kind {
  readonly most: number;
  /** Each takes the place of the one before it. */
  readonly latest?: true;
  readonly says: (line: LogLine) => boolean;
  readonly go?: HomeNews['go'];
}

const of =
  (part: HomePart): Kind['says'] =>
  ({ k }) =>
    logRow(k).home === part;

const WAR: readonly Kind[] = [
  { most: 2, says: of('held'), go: { act: 'homeKeep', label: 'home.guards' } },
  { most: 2, says: of('lost'), go: { act: 'homeKeep', label: 'pvp.tab.keep' } },
];
/** All that a lord learns who has sent nobody into the war. */
const NO_PART: Kind = { most: 1, says: of('bonus'), go: { act: 'homeKeep', label: 'pvp.tab.keep' } };
const REPORTS = { go: { act: 'reports', label: 'home.raids' } } as const;
/** Those on the own city. */
const RAIDS: Kind = { most: 3, says: of('raids'), ...REPORTS };
/** How the own ones have ended: he waits for that, however often others have plundered him since. */
const SENT: Kind = { most: 2, says: of('sent') };
const NIGHT: Kind = { most: 1, says: of('night'), go: { act: 'ally', label: 'rnight.title', v: 'war' } };
const COURT: Kind = { most: 2, says: of('court'), go: { act: 'kk', label: 'kk.btn' } };
/** Waited for a month: no other prize takes its place. */
const moonPrize: Kind['says'] = ({ p }) => keyOf(p?.['why']) === 'prize.moon';
/** From raids that had ended before he left, too; who comes without gold is no news. */
const LOOT: Kind = { most: 2, says: (line) => of('loot')(line) && Number(line.p?.['gold']) > 0 };
const ENDS: readonly Kind[] = [
  { most: 3, says: of('market'), go: { act: 'xfer', label: 'xf.ui.btn' } },
  { most: 2, says: of('arena'), go: { act: 'pvp', label: 'pvp.tab.arena', v: 'arena' } },
  { most: 2, says: of('abyss') },
  { most: 2, says: of('dungeons') },
  { most: 1, latest: true, says: of('giants') },
  { most: 2, says: of('beasts'), go: { act: 'reports', label: 'home.raids' } },
  { most: 1, latest: true, says: of('towers') },
  { most: 2, says: of('battles') },
  { most: 2, says: of('wounds') },
  { most: 2, says: of('seasons') },
  { most: 1, says: moonPrize },
  { most: 2, says: (line) => of('prizes')(line) && !moonPrize(line) },
  { most: 3, says: of('goals') },
  { most: 2, says: of('badges') },
  { most: 2, says: of('left') },
  // An answer that was given for him, and has cost something.
  {
    most: 1,
    says: (line) => of('answers')(line) && (line.kind === 'bad' || keyOf(line.p?.['msg']) === 'game.events.paid'),
  },
];

/** What happened to a city's own treasury and people. */
const IN_CITY: readonly (HomePart | undefined)[] = [
  'raids',
  'sent',
  'loot',
  'left',
  'answers',
  'goals',
  'battles',
  'arena',
  'wounds',
  'towers',
];

/** When each of those whom a line names as wounded is well again, by the server's clock. */
function healing({ heroes }: City, { p }: LogLine): number[] {
  const names = String(p?.['names']).split(', ');
  return heroes.flatMap(({ hurt, name }) => (hurt !== undefined && names.includes(firstName(name)) ? hurt : []));
}

/** An offer that he could have answered in the night has had its end, which is told as well; and the wounded may be well again. */
function isPast(city: City, line: LogLine): boolean {
  const { k, p } = line;
  if (logRow(k).home === 'wounds') return healing(city, line).length === 0;
  return k === 'xf.log.offer' && !city.heroes.some(({ name, sale }) => name === p?.['name'] && sale?.['o']);
}

const COMES_HOME: readonly (string | undefined)[] = ['war.log.back', 'war.log.loot'];
/** Whose gold it is, and how much. */
const lootIn = (line: LogLine): string => `${spoken(line.p?.['foe'] ?? '')} ${goldIn(lineWords(line))}`;

/** Without the loot of raids that have ended in the same time: their end names it. */
function toldOnce(lines: readonly LogLine[]): LogLine[] {
  const won = new Set(lines.filter(({ k }) => k === 'war.log.won').map(lootIn));
  return lines.filter((line) => !COMES_HOME.includes(line.k) || !won.has(lootIn(line)));
}

/** When the loot of a raid comes home that isn't there yet by the end of the report: its account doesn't have it. */
function onTheRoad({ war }: Ui, { k, p }: LogLine): string {
  const home = Number(p?.['home']);
  if (k !== 'war.log.won' || !home) return '';
  const foe = spoken(p?.['foe'] ?? '');
  // He may have hurried them.
  const party = war?.marches.find(({ from, state, toName }) => from === war.me && state === 'back' && toName === foe);
  return ` · ${t('home.loot', { at: clockText(party?.back ?? home) })}`;
}

/** A battle between alliances can be watched. */
const filmOf = ({ k, p }: LogLine): HomeNews['go'] =>
  logRow(k).home === 'battles' && p?.['battle']
    ? { act: 'fieldFight', label: 'pvp.replay', v: String(p['battle']) }
    : undefined;

/** Both cities count the same seconds, each from its own beginning: after weeks their sums differ by a trifle. */
const TRIFLE = 0.1;

export function homeNews(ui: Ui, report: OfflineReport): HomeNews[] {
  const { s, home, war, serverNow } = ui;
  const times = timesOf(report, home.time);
  const logged = report.cities.flatMap(({ world, since }) => {
    const city = world === 1 ? home.realm : home;
    if (since === undefined || !city) return [];
    const ahead = home.time - city.time;
    // A city that had to answer right after he left did so in that moment.
    const isToldOf = (at: number): boolean => times.some(([from, to]) => at >= from - TRIFLE && at <= to + TRIFLE);
    return city.log.filter((line) => line.t >= since && isToldOf(line.t + ahead) && !isPast(city, line));
  });
  const lines = toldOnce(logged);
  const brought = new Set(logged.filter(({ k }) => COMES_HOME.includes(k)).map(lootIn));
  const ofRealm = new Set<LogLine>(home.realm?.log);
  const placeOf = (line: LogLine): string =>
    IN_CITY.includes(logRow(line.k).home) ? cityMark(s, ofRealm.has(line) ? 1 : 0) : '';
  const healsIn = (line: LogLine): string => {
    const city = ofRealm.has(line) ? home.realm : home;
    const left = logRow(line.k).home === 'wounds' && city ? Math.max(...healing(city, line)) - serverNow() : 0;
    return left > 0 ? ` ⏳ ${fmtLeft(left)}` : '';
  };
  // Of one kind the dearest, and of those that cost nothing the last.
  const told = ({ most, latest, says, go }: Kind): HomeNews[] => {
    const all = lines.filter(says);
    const more = all.length > most && !latest ? ` · ${t('home.more', { n: all.length - most })}` : '';
    return all
      .reverse()
      .map((line) => ({ line, words: lineWords(line) }))
      .map(({ line, words }) => ({
        line,
        text:
          placeOf(line) +
          spoken(words) +
          (brought.has(lootIn(line)) ? '' : onTheRoad(ui, line)) +
          healsIn(line) +
          regainText(line, serverNow()),
        gold: goldIn(words),
      }))
      .sort((a, b) => b.gold - a.gold)
      .slice(0, most)
      .map(({ line, text, gold }, i) => {
        // Each keep has a button of its own.
        const keep = KEEP_IDS.find((id) => keyOf(line.p?.['keep']) === keyOf(keepCalled(id)));
        const own = go?.act === 'homeKeep' && keep !== undefined && { go: { ...go, v: String(keep) } };
        const film = filmOf(line);
        const way = own || (film && { go: film }) || (go && i === 0 && { go });
        const lost = line.kind === 'bad' && gold > 0 && hurts(ofRealm.has(line) ? (home.realm ?? home) : home, gold);
        return { text: i === most - 1 ? text + more : text, gold, lost, ...way };
      });
  };
  const keeps = WAR.flatMap(told);
  const raids = told(RAIDS);
  const sent = told({ ...SENT, ...(raids.length === 0 && REPORTS) });
  const left = (war?.shield ?? 0) - serverNow();
  const shield =
    raids.length && left > 0 ? [{ text: `🛡️ ${t('war.map.shieldOn', { time: fmtLeft(left) })}`, gold: 0 }] : [];
  const weight = (kind: readonly HomeNews[]): number => Math.max(0, ...kind.map(({ gold }) => gold));
  const wars = [keeps.length ? keeps : told(NO_PART), [...raids, ...shield], sent, told(NIGHT), told(COURT)];
  // The notice holds without him, and each shift is paid.
  const shifts = lines.filter(of('wages')).map((line) => goldIn(lineWords(line)));
  const gold = shifts.reduce((sum, wages) => sum + wages, 0);
  const dig = gold > 0 ? [{ text: t('home.dig', { n: shifts.length, gold: fmtNum(gold) }), gold }] : [];
  const heaviest = [...wars.sort((a, b) => weight(b) - weight(a)).flat(), ...told(LOOT)];
  return [...heaviest.map((one) => ({ ...one, war: true as const })), ...ENDS.flatMap(told), ...dig];
}

/** What the report begins with, if that is of war: the slip that leads to it says so, but for what he has heard until `known`. */
export function warNews(ui: Ui, report: OfflineReport, known: number): string {
  const times = timesOf(report, ui.home.time).filter(([, to]) => to > known);
  const [first] = homeNews(ui, { ...report, times });
  return first?.war ? first.text : '';
}
