import { mapBoss } from '../../core/map/land';
import { rounded } from '../../core/math';
import { called, isWords, listed, said, type Values, type Words, words } from '../../core/said';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/spans';
import { BATTLE_NEWS_MS, chatRow } from '../../core/tables/tellers';
import { pvpDateText } from '../../core/timefmt';
import type { Told, ToldWay } from '../../core/types/news';
import { calledUntil, signUpOpen } from '../../game/online/entry';
import { foeCalled } from '../../game/online/foes';
import { FIELD_WOUND_MS, hillRegain, prizeOf } from '../../game/online/pvp';
import type { ChatMessage } from '../../net/records/chat';
import type { FieldEntry } from '../../net/records/pvp';
import type { WarRally } from '../../net/records/war';
import { regainWords } from '../../windows/kit/labels';
import type { Shell } from '../context';
import type { GameUi } from '../gameui';
import { rallyOdds } from '../hud/rallyodds';
import { battleWords, hillTaken, wayLost } from './ends';

/** The lines of the alliance's chat that nobody should have to look for there, but for those about the Sky Keeps. */

/** That a rally was called off is news for so long. */
const RALLY_NEWS_MS = DAY_MS;
/** Later the rally itself says who is in it. */
const JOINED_MS = 5 * MINUTE_MS;
const JOINS = 'ally.sys.rallyJoin';
const ON_HILL = 'pvp.sys.hillAttacked';
/** Others have declared it. */
const ON_US = ['pvp.sys.declaredOn', ON_HILL];
/** Others had declared it and didn't come, or are no more: nothing is lost. */
const SPARED = ['pvp.sys.stayed', 'pvp.sys.stayedHurt', 'pvp.sys.brokenUp'];
/** Whoever has won the way to a hill goes on to it, and is paid there. */
const GOES_ON = 'pvp.sys.wayWon';

type Args = NonNullable<ChatMessage['args']>;
type Line = Omit<Told, 'k' | 'rank'> & { readonly k?: string };

/** The number of each line's news is its time, so that whoever reads the chat up to there has read it. */
const nameOf = ({ id, time }: ChatMessage): string => `line ${time} ${id}`;

function valuesOf(args: Args): Values {
  const { hl, at, wb } = args;
  const boss = typeof wb === 'number' ? mapBoss(wb) : undefined;
  const own = Object.entries(args).flatMap(([name, value]) =>
    typeof value === 'number' ? [[name, value]] : typeof value === 'string' ? [[name, foeCalled(value)]] : [],
  );
  return {
    ...(Object.fromEntries(own) as Values),
    ...(typeof hl === 'number' && hl >= 0 && { hill: said(`pvp.hill.${hl}`) }),
    ...(typeof at === 'number' && { when: pvpDateText(at) }),
    ...(boss && { boss: words`${boss.icon} ${called(boss)}` }),
  };
}

const toField = (label: string): ToldWay => ({ label: said(label), act: 'pvp', v: 'field' });

/** The first word of a battle's end, for a lord whose heroes were there while he visited another city. */
export const abroadName = (battle: number): string => `abroad ${battle}`;

/**
 * How a battle of his alliance has ended, for a lord whose heroes weren't there: the others hear of it with what it brought them.
 * That lies in his own city, and on a visit he hears only who has won.
 */
function fieldEnd({ session, ui }: Shell, sys: string, args: Args, time: number): Line | null {
  const { fields = [], paid, income = 0 } = session.news.last.pvp?.state ?? {};
  const field = fields.find(({ id }) => id === args['fid']);
  if (!field) return null;
  // None if those who wanted it broke up in the battle: whose it was it still is.
  const hill = Number(args['hl'] ?? field.hill);
  if (sys === GOES_ON) {
    // Whoever comes later hears how the battle there has ended.
    const isOver = fields.some(
      (one) => one.kind === 'hill' && one.hill === hill && one.state === 'done' && one.at >= field.at,
    );
    return isOver ? null : { text: said(sys, valuesOf(args)), go: toField('pvp.f.open') };
  }
  const { id, kind, mine, my } = field;
  const abroad = ui.watching !== null;
  if (my.length && !abroad) return null;
  const won = sys === 'pvp.sys.won';
  // Whoever was away isn't told that a hill is ours which others have taken since: of that he hears.
  const lostSince = (one: FieldEntry): boolean =>
    one.kind === 'hill' && one.hill === hill && one.mine === 'b' && one.won === 1 && one.at > field.at;
  if (won && kind === 'hill' && fields.some(lostSince)) return null;
  const foe = args['foe'] === '#ai' ? said('pvp.aiArmy') : String(args['foe']);
  const { title, text } = battleWords(won, foe, kind === 'hill' ? hill : -1, mine === 'b');
  const go = { label: said('pvp.replay'), act: 'fieldFight', v: String(id) };
  // The hill itself brings something to each of them.
  const taken = kind === 'hill' && won && mine === 'a' && hillTaken(hill, abroad ? undefined : ui.home.realm);
  const way = kind === 'war' && hill >= 0 && wayLost(hill);
  const { mins, fame, honor } = prizeOf(won, kind === 'week' ? undefined : paid);
  const gold = rounded(income * mins);
  const prize = gold > 0 ? said('result.field.gold', { gold, fame, honor }) : said('result.field.home');
  const brought = my.length ? prize : taken || said('result.field.none');
  const his = my.length > 0 && { k: abroadName(id), abroad: true as const };
  const gone = !won && kind === 'hill' && hill >= 0 && mine === 'b';
  const regain = gone && regainWords(hillRegain(field.at, time), ui.serverNow());
  const parts = [text, regain, way, brought].filter(isWords);
  const cost = gone && { loss: true as const, weight: Math.max(1, gold) };
  return { title, text: listed(parts, ' '), go, ...(!won && { bad: true }), ...cost, ...his };
}

/** The rally against a city that he is in, and that an ally has joined or left: his part of the loot is another by now. */
function sharedRally({ session, name }: Shell, { sys = '', args = {} }: ChatMessage): WarRally | undefined {
  if (chatRow(sys) !== 'join' || args['name'] === name) return undefined;
  return session.news.last.war?.rallies?.find(({ id, mine, part }) => mine && part && id === args['id']);
}

function wordOf(shell: Shell, line: ChatMessage): Line | null {
  const { sys = '', args = {}, time } = line;
  const { ui, name } = shell;
  const row = chatRow(sys);
  const text = said(sys, valuesOf(args));
  if (row === 'rally') {
    const mine = String(args['who']).split(',').includes(name);
    const until = time + RALLY_NEWS_MS;
    return mine && args['by'] !== name ? { text, until, bad: true } : null;
  }
  if (row === 'join') {
    const soon = time + JOINED_MS;
    if (args['by'] !== name) return sharedRally(shell, line) ? { text, until: soon } : null;
    return { text: said(sys === JOINS ? 'ally.rally.joined' : 'ally.rally.left', valuesOf(args)), until: soon };
  }
  // On a visit the city on the page isn't his, and the server tells of battles only whoever has one in the New Realm.
  if (!row || !(ui.watching === null ? ui.home.realm : shell.session.news.last.pvp)) return null;
  const lasts = time + BATTLE_NEWS_MS;
  if (row === 'off') return { text, until: lasts, ...(!SPARED.includes(sys) && { bad: true }) };
  if (row === 'end') {
    const end = fieldEnd(shell, sys, args, time);
    return end && { until: lasts, ...end };
  }
  // He has been told what it cost him.
  if (args['by'] === name) return null;
  const at = Number(args['at']);
  const now = ui.serverNow();
  // Its flag speaks of it by then.
  const until = calledUntil(at, now);
  const call = { text, until, go: toField(signUpOpen(at, now) ? 'pvp.f.sign' : 'pvp.f.open') };
  if (!ON_US.includes(sys)) return call;
  const cost = said(`pvp.f.cost.${sys === ON_HILL ? 'hill' : 'war'}`, { h: FIELD_WOUND_MS / HOUR_MS });
  return { ...call, text: words`${text} ${said('pvp.f.called')} ${cost}`, bad: true };
}

export function onAllyLine(shell: Shell, line: ChatMessage): void {
  const word = line.ch === 'a' && wordOf(shell, line);
  if (!word) return;
  const tell = (more: Words = ''): void => {
    shell.ui.tell({ k: nameOf(line), ...word, text: more ? words`${word.text} ${more}` : word.text, rank: 'word' });
  };
  const rally = sharedRally(shell, line);
  if (rally && (word.until ?? 0) > shell.ui.serverNow()) void rallyOdds(shell.ui, rally).then(tell);
  else tell();
}

/** Lines that came while the page was closed, loading or without its server, but for what he has read in the chat. */
export function allyLinesMissed(shell: Shell, lines: readonly ChatMessage[]): void {
  const read = shell.ui.desk.chat?.['a'] ?? 0;
  for (const line of lines) if (line.time > read) onAllyLine(shell, line);
}

/** He has read the alliance's chat up to there. */
export function allyLinesRead(ui: GameUi, until: number): void {
  for (const { k } of ui.desk.list) {
    const [name, time] = k.split(' ');
    if (name === 'line' && Number(time) <= until) ui.heard(k);
  }
}
