import { foreseeBeast } from '../../art/pictures/lord';
import { called, goldIn, said, spoken } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { lineText, lineWords } from '../../core/state/log';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Told } from '../../core/types/news';
import { mayChat, type Scene } from '../../game/news/turns';
import type { GameUi } from '../gameui';
import { fightEnd, isFarEnd, isTitle, logFate } from '../news/logwords';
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

/** The first boss has fallen: a card of its own, before all that waits. It leads on to the ground that he barred. */
function celebrate(ui: GameUi, line: Line): void {
  const { zones, heroes } = ui.s;
  const next = zones.findIndex(({ unlocked }) => !unlocked);
  const ground = cityZones(ui.s)[next];
  const boss = cityZones(ui.s)[zones.findIndex(({ bossKills }) => bossKills > 0)]?.boss ?? '';
  foreseeBeast(boss);
  const names = String(line.p?.['names'] ?? '').split(', ');
  const victors = heroes.filter(({ name }) => names.includes(name)).map(({ id }) => id);
  ui.tell({
    ...lineNews(ui.s, line),
    rank: 'moment',
    weight: Number.MAX_SAFE_INTEGER,
    picture: ['trophy', boss, ...victors].join(' '),
    title: said('result.firstBoss'),
    text: line.k && line.p ? { k: line.k, p: line.p, as: 'bare' } : line.msg,
    gains: [{ icon: ground?.icon ?? '', text: said('result.nextGround', { zone: called(ground) }) }],
    go: { label: said('view.main.show'), act: 'focusZone', v: String(next) },
  });
}

/** The last fight of its kind has a bill, which bears the same name and says more. */
function tellFights(ui: GameUi, lines: readonly Line[]): void {
  const { s } = ui;
  for (const [i, line] of lines.entries()) {
    const kind = fightEnd(line);
    if (!kind) continue;
    const last = !lines.some((later, j) => j > i && fightEnd(later) === kind);
    const { wave = 0 } = (kind === 'siege' ? s.siege : s.raid) ?? {};
    const raid = kind === 'raid' && { raid: true as const };
    tellLine(ui, s, line, { ...(last && { k: billKey(s, { kind, wave }) }), ...raid });
  }
}

/** Told by a flag where it is something to be proud of, else by a slip; what it has cost stays behind the bell. */
function tellLine(ui: GameUi, city: City, line: Line, more: Partial<Told> = {}): void {
  const cheers = city === ui.s && logFate(city, line) === 'cheer';
  const loss = line.kind === 'bad' && { loss: true as const };
  // A hero's next title takes the place of the one before it.
  const hero = isTitle(line) && city.heroes.find(({ name }) => name === line.p?.['name']);
  const news = lineNews(city, line, cheers ? 'joy' : 'word');
  ui.tell({ ...news, ...loss, ...(hero && { of: `title ${news.w} ${hero.id}` }), ...more });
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

/** Takes in what the log alone has to tell, wherever its lord is; the answer is small talk, for whoever listens. */
export function hearLog(ui: GameUi): Line[] {
  if (ui.watching !== null) return [];
  const { s, home } = ui;
  // Of the other city he hears how an attack has ended.
  const far = s === home ? home.realm : home;
  if (far) for (const line of fresh(ui, far)) if (isFarEnd(line)) tellLine(ui, far, line);
  const lines = fresh(ui, s);
  if (lines.length > 0) tellFights(ui, lines);
  return lines.filter((line) => {
    const fate = logFate(s, line);
    if (fate === 'feat') celebrate(ui, line);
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
