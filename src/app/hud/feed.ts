import { foreseeBeast } from '../../art/pictures/lord';
import { nextZone } from '../../core/formulas/cityrules';
import { called, goldIn, keyOf, said, spoken, words } from '../../core/said';
import { hallLevel, isRealm } from '../../core/state/city';
import { lineText, lineWords } from '../../core/state/log';
import { logRow } from '../../core/tables/tellers';
import { LICH_BOSS, WORLD_BOSSES } from '../../core/tables/worldboss';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { News, Told } from '../../core/types/news';
import { spokenNews, wordsOf } from '../../game/news/spokennews';
import { mayChat, type Scene } from '../../game/news/turns';
import { winsLeft } from '../../game/town/build';
import type { GameUi } from '../gameui';
import { fightEnd, firstOfAll, freesCastle, isFarEnd, isTitle, logFate } from '../news/logwords';
import { billKey } from './raidtale';

/** What the logs of both cities tell: a part of it is news, the rest small talk for whoever listens. */

const MOST = 3;
const FADE_AFTER_MS = 7000;
const GONE_AFTER_MS = 8000;

type Line = City['log'][number];

/** A line as a piece of news: whoever reads it, on whatever page, calls it by the same name. */
export function lineNews(city: City, line: Line, rank: 'joy' | 'word' = 'word'): Told {
  const { t: at, k, kind } = line;
  const text = lineWords(line);
  const bad = kind === 'bad' && { bad: true as const };
  const w = isRealm(city) ? 1 : 0;
  // After an absence several of a kind may have come in one moment.
  const n = city.log.filter((one) => one.k === k && one.t === at).findIndex((one) => lineText(one) === spoken(text));
  return { k: `log ${w} ${k} ${at.toFixed(1)} ${n}`, rank, w, text, weight: goldIn(text), ...bad };
}

type Card = Pick<Told, 'title' | 'gains' | 'go' | 'of' | 'until'> & Partial<Pick<Told, 'text'>>;

/** The card of a ground that he has opened himself follows the answer to his press, or never comes. */
const NEW_GROUND = 'new ground';
const AT_ONCE_MS = 6000;
/** The finger that has opened it may still be on the glass. */
const SAME_PRESS_MS = 500;
/** What tells that the way to the castle's next level is free. */
const castleWay = (city: City): string => `castle way ${isRealm(city) ? 1 : 0}`;

/** What the fall of a ground's boss opens: the next ground, and the castle's next level where that has waited for him. */
function opened(city: City, line: Line): Card {
  const next = nextZone(city);
  const ground = cityZones(city)[next];
  const foe = line.p?.['boss'] ?? '';
  const left = winsLeft(city, keyOf(foe) ?? '', next);
  const n = left ?? 0;
  const key = n > 0 ? 'result.winsToGround' : 'result.nextGround';
  const gains = ground ? [{ icon: ground.icon, text: said(key, { n, zone: called(ground) }) }] : [];
  // The first of all leads out, to what he has yet to see.
  if (firstOfAll(city) || !freesCastle(city, line)) {
    const title = firstOfAll(city) ? said('result.firstBoss') : said('result.bossFirst', { boss: foe });
    // The lord of a ground aside bars no way.
    if (!ground || left === undefined) return { title };
    return { title, gains, go: { label: said('view.main.show'), act: 'focusZone', v: String(next) } };
  }
  const lv = hallLevel(city) + 1;
  const go = { label: said('rira.sil.w', { lv }), act: 'look', v: 'plot 0' };
  return { title: said('result.castleFree', { lv }), gains, go, of: castleWay(city) };
}

/** What the siege of the week has left besides gold and fame: the log has named its relic in the same moment. */
function siegeSpoils({ log }: City, { t: at }: Line): Card {
  const { icon = '', name = '' } = log.find(({ k, t }) => k === 'game.arena.relic' && t === at)?.p ?? {};
  return {
    title: said('result.lich'),
    gains: [
      ...(name ? [{ icon: String(icon), text: name }] : []),
      { icon: '🎁', text: said('daily.r.chest', { n: 1 }) },
    ],
    go: { label: said('bag.btn'), act: 'bag' },
  };
}

/** A ground that he has long worked for lies open, and its boss waits there. */
function newGround(zone: Zone, { k }: Line, now: number): Card {
  const { icon, id, minL, maxL, bossKey, wild } = zone;
  return {
    title: words`${icon} ${said('result.ground', { zone: called(zone) })}`,
    // Under the Crimson Moon the log says who may go there. Wild monsters come by power, not by level.
    ...(k === 'game.actions.zoneUnlocked' &&
      !wild && {
        text: said('result.groundBoss', { boss: said(bossKey), a: minL, b: maxL }),
      }),
    go: { label: said('view.main.show'), act: 'focusZone', v: String(id) },
    of: NEW_GROUND,
    until: now + AT_ONCE_MS,
  };
}

/** The picture of a fallen boss, and of those who felled him. */
function trophy({ heroes }: City, boss: string, { p = {} }: Line): string {
  foreseeBeast(boss);
  const names = spoken(p['names'] ?? '').split(', ');
  const victors = heroes.filter(({ name }) => names.includes(name)).map(({ id }) => id);
  return ['trophy', boss, ...victors].join(' ');
}

function cardOf(ui: GameUi, city: City, line: Line, ground: Zone | undefined): Card {
  // It has cost days of income, and its sentence says what it brings.
  if (line.k === 'lv.w.log') return { title: said('result.wonder') };
  if (line.k === 'sim.log.lichDefeated') return siegeSpoils(city, line);
  return ground && !line.p?.['boss'] ? newGround(ground, line, ui.serverNow()) : opened(city, line);
}

/** He has waited for it: a card of its own, before all that waits. It says what that brings, and leads on. */
function celebrate(ui: GameUi, city: City, line: Line): void {
  const { k, p = {}, msg } = line;
  const named = (key: string): string => spoken(p[key] ?? '');
  const ground = cityZones(city).find((one) => keyOf(p['boss']) === one.bossKey || named('name') === one.name);
  const boss = k === 'sim.log.lichDefeated' ? LICH_BOSS.type : ground?.boss;
  ui.tell({
    ...lineNews(city, line),
    rank: 'moment',
    weight: Number.MAX_SAFE_INTEGER,
    ...(boss && { picture: trophy(city, boss, line) }),
    text: k ? { k, p, as: 'bare' } : msg,
    ...cardOf(ui, city, line, ground),
  });
}

/** The last fight of its kind has a bill, which bears the same name and says more. */
function nameOfBill(city: City, line: Line, later: readonly Line[]): Partial<Told> {
  const kind = fightEnd(line);
  if (!kind || later.some((one) => fightEnd(one) === kind)) return {};
  const { wave = 0 } = (kind === 'siege' ? city.siege : city.raid) ?? {};
  return { k: billKey(city, { kind, wave }) };
}

function tellFights(ui: GameUi, lines: readonly Line[]): void {
  for (const [i, line] of lines.entries()) {
    if (fightEnd(line)) tellLine(ui, ui.s, line, nameOfBill(ui.s, line, lines.slice(i + 1)));
  }
}

/** Told by a flag where it is something to be proud of, else by a slip; what it has cost stays behind the bell. */
function tellLine(ui: GameUi, city: City, line: Line, more: Partial<Told> = {}): void {
  const cheers = city === ui.s && logFate(city, line) === 'cheer';
  const { last } = logRow(line.k);
  const loss = line.kind === 'bad' && !last && { loss: true as const };
  const raid = fightEnd(line) === 'raid' && { raid: true as const };
  // A hero's next title takes the place of the one before it.
  const hero = isTitle(line) && city.heroes.find(({ name }) => name === line.p?.['name']);
  const news = lineNews(city, line, cheers ? 'joy' : 'word');
  const of = last ? `${line.k} ${news.w}` : hero && `title ${news.w} ${hero.id}`;
  // Who has left him for good is no small news that a night away makes old.
  const weight = last && (news.weight || 1);
  ui.tell({ ...news, ...loss, ...raid, ...(of && { of }), ...(weight && { weight }), ...more });
}

/** A word in passing does for what his other city has repelled. A world boss whom it has felled has a card. */
function tellFarEnd(ui: GameUi, city: City, line: Line, later: readonly Line[]): void {
  const giant = line.kind === 'boss' && WORLD_BOSSES.find(({ icon }) => icon === line.p?.['icon']);
  const more = giant
    ? { rank: 'end' as const, picture: trophy(city, giant.type, line) }
    : nameOfBill(city, line, later);
  tellLine(ui, city, line, more);
}

/** The lines of a log that nobody has read yet. */
function fresh(ui: GameUi, city: City): Line[] {
  const w = isRealm(city) ? 1 : 0;
  const { heard } = ui.desk;
  // A city that comes back from the server may be a little younger.
  const known = Math.min(heard[w] ?? city.time, city.time);
  const newest = Math.max(known, city.log.at(-1)?.t ?? 0);
  if (heard[w] !== newest) {
    ui.desk.heard = [0, 1].map((one) => (one === w ? newest : (heard[one] ?? 0)));
  }
  return newest > known ? city.log.filter(({ t: at }) => at > known) : [];
}

/** Of his other city he hears how an attack has ended, and what has cost it something. */
function hearFar(ui: GameUi, city: City): void {
  const lines = fresh(ui, city);
  for (const [i, line] of lines.entries()) {
    if (logFate(city, line) === 'feat') celebrate(ui, city, line);
    else if (isFarEnd(line) || logFate(city, line) === 'loss') tellFarEnd(ui, city, line, lines.slice(i + 1));
  }
}

/** He has gone on: he has pressed something else since he opened the ground. */
function isPast({ calm, serverNow }: GameUi, { of, until = 0 }: News): boolean {
  const age = AT_ONCE_MS - (until - serverNow());
  return of === NEW_GROUND && performance.now() - calm.playedAt < age - SAME_PRESS_MS;
}

/** A raid may hold up the card until he builds the castle, or even has it: it has no button then, and says what stays true. */
function castleBegun({ desk }: GameUi, city: City): void {
  const waits = (news: News): boolean => news.of === castleWay(city);
  if (!city.plots[0]?.build || !desk.list.some(waits)) return;
  const title = said('result.castleBegun', { lv: hallLevel(city) + 1 });
  desk.list = desk.list.map((news) => {
    if (!waits(news)) return news;
    const { of: _of, go: _go, ...fall } = news;
    const { go: _way, ...words } = wordsOf(news);
    return spokenNews({ ...fall, said: { ...words, title } });
  });
}

/** Takes in what the log alone has to tell, wherever its lord is; the answer is small talk, for whoever listens. */
export function hearLog(ui: GameUi): Line[] {
  if (ui.watching !== null) return [];
  const { s, home } = ui;
  for (const news of ui.desk.list) if (isPast(ui, news)) ui.heard(news.k);
  for (const city of [home, home.realm]) if (city) castleBegun(ui, city);
  const far = s === home ? home.realm : home;
  if (far) hearFar(ui, far);
  const lines = fresh(ui, s);
  if (lines.length > 0) tellFights(ui, lines);
  return lines.filter((line) => {
    const fate = logFate(s, line);
    if (fate === 'feat') celebrate(ui, s, line);
    else if ((fate === 'cheer' || fate === 'loss') && !fightEnd(line)) tellLine(ui, s, line);
    return fate === 'talk' && line.kind !== 'info';
  });
}

/** Small talk: what only the log knows, each line for a few seconds and only into a silence. */
export function renderFeed(ui: GameUi, scene: Scene): void {
  const lines = hearLog(ui);
  const silence = mayChat(scene);
  ui.feed.hidden = !silence;
  if (!silence) return;
  for (const one of lines) {
    const text = lineText(one);
    const line = document.createElement('p');
    line.className = one.kind;
    line.textContent = text;
    line.title = text;
    ui.feed.append(line);
    setTimeout(() => {
      line.style.opacity = '0';
    }, FADE_AFTER_MS);
    setTimeout(() => line.remove(), GONE_AFTER_MS);
  }
  while (ui.feed.childElementCount > MOST) ui.feed.firstElementChild?.remove();
}
