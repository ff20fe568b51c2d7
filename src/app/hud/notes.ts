import { esc } from '../../core/esc';
import { gateBroken } from '../../core/formulas/wall';
import { capital, fmtNum, t } from '../../core/i18n';
import { MONSTERS } from '../../core/tables/monsters';
import { LAIR_BURST } from '../../core/tables/tuning';
import { LICH_BOSS } from '../../core/tables/worldboss';
import { cityZones } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import type { News } from '../../core/types/news';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { openGains } from '../../game/goals/daily';
import { lairBountyStep } from '../../game/hunt/lairs';
import { slipText } from '../../game/news/desk';
import { inTurn, isRead, type Scene, type Situation } from '../../game/news/turns';
import { adLeft, adPrice, goodAdvertised, goodOffer } from '../../game/town/goods';
import { sparesLair } from '../../windows/advice/agenda';
import { classes, textButton } from '../../windows/kit/kit';
import { cityMark, cityNamed } from '../../windows/kit/labels';
import { hordeBannerHtml, wallBannerHtml } from '../../windows/selection/walls';
import { musterBanner, type OddsOf } from '../../windows/war/banners';
import type { GameUi } from '../gameui';
import { callNotes } from './calls';
import { isListed } from './dangerline';
import { dangerNotes, monstersWait } from './dangers';
import { shows } from './hud';
import { assaultNote, banner } from './raidnote';
import { flagOdds } from './rallyodds';
import { siegeHold } from './scene';
import { atItsPlace, waitingNews } from './speak';

/** The situations that the city reports from above, each with a key that stays while it stays the same. */

const LAIR_URGENT = 60;
/** A gate that falls is news, however long the walls have been in danger. */
export const brokenGate = ({ world = 0 }: City): string => `wall!${world}`;

interface NoteButton {
  v?: string;
  cls?: string;
  title?: string;
  off?: boolean;
}

const button = (act: string, label: string, { v, cls, title, off }: NoteButton = {}): string =>
  textButton('act', act, v ?? '', label, { cls: classes('sm', cls), title, dis: off });

const health = (monster: Monster | undefined): number => (monster ? Math.round((100 * monster.hp) / monster.maxHp) : 0);

const monsterOf = ({ s }: GameUi, id: number | undefined): Monster | undefined =>
  id === undefined || id < 0 ? undefined : s.monsters.find((one) => one.id === id);

function hordeNote({ s }: GameUi): Situation | null {
  const html = hordeBannerHtml(s);
  if (!html || !s.horde?.on) return null;
  const gap = ((s.wall?.gap ?? 0) >> s.horde.on.sec) & 1;
  return { k: `horde${s.horde.wave}${gap ? 'g' : ''}`, hot: true, html };
}

/** He comes every Friday, and is news each time. */
export const lichName = ({ worldBoss }: City): string => `${LICH_BOSS.type} ${worldBoss.lich?.week}`;

function bossNote(ui: GameUi): Situation | null {
  const { worldBoss } = ui.s;
  if (!worldBoss.active) return null;
  const { type, icon } = currentWorldBoss(ui.s);
  const state = (worldBoss.shield > 0 ? t('ui.banner.shield') : '') + (worldBoss.enraged ? t('ui.banner.enraged') : '');
  const hp = t('ui.common.hpPct', { n: health(monsterOf(ui, worldBoss.id)) });
  const text = `${icon} ${MONSTERS[type]?.name ?? ''} · ${hp}${state} · ${fmtClock(worldBoss.timer)}`;
  const k = type === LICH_BOSS.type ? lichName(ui.s) : type;
  return { k, html: banner('wb', text, button('focusWB', t('ui.common.go'))) };
}

function lairNote(ui: GameUi): Situation | null {
  const { lair, treasury } = ui.s;
  const monster = monsterOf(ui, lair.id);
  if (!monster) return null;
  const left = Math.max(0, LAIR_BURST - lair.grow);
  const urgent = left < LAIR_URGENT;
  const bounty = lair.bounty > 0 ? ` · 💰${fmtNum(lair.bounty)}` : '';
  const zone = cityZones(ui.s)[lair.zone]?.name ?? '';
  const text = t('ui.banner.lair', { zone, n: health(monster), time: fmtClock(left) }) + bounty;
  const cost = lairBountyStep(ui.s);
  const raise = button('lairBounty', t('ui.lair.addBounty', { n: fmtNum(cost) }), {
    cls: sparesLair(ui.s) ? 'gold' : '',
    title: t('ui.banner.lairBountyTitle'),
    off: treasury < cost,
  });
  const html = banner('lair', text, raise + button('focusLair', t('ui.common.go')));
  return { k: `lair${monster.id}${urgent ? '!' : ''}`, hot: urgent, html };
}

function innNote({ s }: GameUi): Situation | null {
  const n = s.world === 1 ? 0 : (s.innQ?.length ?? 0);
  if (!n) return null;
  return {
    k: `inn${n}`,
    html: banner('inn', t('inn.banner', { n }), button('innOpen', t('inn.see'), { cls: 'gold' })),
  };
}

function turtleNote(ui: GameUi): Situation | null {
  const { s } = ui;
  const turtle = s.world === 1 ? undefined : monsterOf(ui, s.turtle?.id);
  if (!turtle) return null;
  const leaves = turtle.target < 0 ? t('ui.banner.turtleLeaves', { time: fmtClock(turtle.life ?? 0) }) : '';
  const running = goodAdvertised(s, 'ley');
  const cost = adPrice(s, 'ley');
  const call = button(
    'announce',
    running ? `📣 ${fmtClock(adLeft(s, 'ley'))}` : t('ui.banner.turtleAd', { n: fmtNum(cost) }),
    {
      v: 'ley',
      cls: running ? 'on' : 'gold',
      title: t('ui.banner.turtleAdTitle'),
      off: running || goodOffer(s, 'ley') < 1 || s.treasury < cost,
    },
  );
  const text = t('ui.banner.turtle', { n: health(turtle) }) + leaves;
  return { k: `turtle${turtle.id}`, html: banner('turtle', text, call + button('focusTurtle', t('ui.common.go'))) };
}

/** What opens by itself before long isn't counted yet: whoever then looks for it would find nothing. */
const WAITS_MS = 10_000;

/** What he reads there of several things: that which has brought or cost most. */
function heaviestText(news: readonly News[]): string {
  const [first] = [...news].sort((a, b) => (b.weight ?? 0) - (a.weight ?? 0));
  if (!first) return '';
  const { title, text, gains = [] } = first;
  const gold = gains.find(({ icon }) => icon === '💰');
  const parts = [esc(title ?? text), gold && `<b>${esc(gold.text)} 💰</b>`];
  const more = news.length > 1 ? t('result.rest', { n: news.length - 1 }) : '';
  return `${parts.filter(Boolean).join(' ')}<small>${[title && esc(text), more].filter(Boolean).join(' ')}</small>`;
}

/** The gold for which a report that he has read was kept: whoever left it for another page finds it here. */
function doubling({ home }: GameUi, { rank, report }: News): string {
  const [old, realm] = report && rank === 'kept' ? openGains(home, report) : [0, 0];
  return old + realm > 0 ? t('daily.ui.double', { gold: fmtNum(Math.round(old + realm)) }) : '';
}

/** What has gathered waits until the lord's hands are free: here he finds it at once. */
function waitingNote(ui: GameUi): Situation | null {
  const { turns, alerts } = ui;
  const news = waitingNews(ui).map((one) => atItsPlace(ui, one));
  const [first] = news;
  const now = performance.now();
  turns.waitsFrom = first ? Math.min(now, turns.waitsFrom) : Number.POSITIVE_INFINITY;
  if (!first || (now - turns.waitsFrom < WAITS_MS && !shows(alerts))) return null;
  const report = first.window === 'away';
  // The report doesn't stay open before a raid.
  const off = report && siegeHold(ui);
  const label = t(off ? 'hud.afterRaid' : 'ui.common.go');
  const text = report ? [t('ui.offline.title'), doubling(ui, first)].filter(Boolean).join(' · ') : heaviestText(news);
  const tone = report ? '' : news.some(({ loss }) => loss) ? 'raid' : 'joy';
  // Gold wouldn't stand out from gold.
  const cls = tone === 'joy' ? '' : 'gold';
  return { k: 'waits', box: true, html: banner(tone, text, button('waiting', label, { cls, off })) };
}

/** What has cost him something and he has only heard of in passing: here he reads it. */
const lossNotes = ({ desk, s }: GameUi): Situation[] =>
  desk.losses.map(({ k, w, msg }) => {
    const city = w === undefined ? '' : cityMark(s, w);
    return { k, box: true, html: banner('raid', esc(city + msg)) };
  });

export function newsHtml(ui: GameUi, news: News): string {
  const shown = atItsPlace(ui, news);
  const { rank, watch, go = watch } = shown;
  const way = go
    ? `<button class="btn sm" data-act="${esc(go.act)}" data-v="${esc(go.v ?? '')}">${esc(capital(go.label))}</button>`
    : '';
  return banner(rank === 'alarm' ? 'raid' : 'joy', esc(slipText(shown)), way);
}

/** Alarms come from monsters alone, in his other city, too: they wait there like those who attack the one on screen. */
const alarmNotes = (ui: GameUi): Situation[] =>
  ui.desk.list.flatMap((news) =>
    news.rank === 'alarm' ? { k: news.k, hot: true, box: true, html: newsHtml(ui, news) } : [],
  );

/**
 * All that goes on, the most pressing first: who means him harm, what calls him, then monsters, each in its turn. Whoever visits
 * another city hears of his own only who marches on it, and what calls him from there.
 */
export function cityNotes(ui: GameUi, place: Scene['place'] = 'city'): Situation[] {
  const dangers = dangerNotes(ui, place);
  const waits = monstersWait(ui, place);
  const alarms = waits ? alarmNotes(ui) : [];
  // Away from the city there is one place for all: in the last minutes before a raid that is the raid's.
  const raided = place !== 'city' && ui.siege !== null;
  // While a lord is near, monsters at the walls are named once there, and then count among the others behind his line.
  const near = place !== 'city' && dangers.some(({ stands, far }) => stands && !far);
  // Over a window there is one place: a battle of his in a few minutes has it before a danger that is far.
  const quiet = place !== 'city' && !near && dangers.some(({ stands }) => stands);
  const calls = callNotes(ui, raided).map((call) =>
    quiet && call.hang && isRead(ui.turns, call.k) ? { ...call, stands: true, far: true } : call,
  );
  // What still calls him once he has read it begins within a minute, or is soon over: before it a raid is worth a word only when new.
  const due = calls.filter(({ k, stands }) => stands && isRead(ui.turns, k));
  const later = calls.filter((call) => !due.includes(call));
  if (ui.watching !== null) return [...inTurn(ui.turns, [...due, ...dangers, ...later]), ...alarms];
  const fight = assaultNote(ui, place);
  const assault: Situation | null = fight && near && !fight.end ? { ...fight, k: 'raid', stands: true } : fight;
  const monsters = (note: Situation | null): Situation[] =>
    note ? [waits ? { ...note, stands: false, box: true } : note] : [];
  // Over the map it might be the gate of the city that he looks at there.
  const wall = wallBannerHtml(ui.s, place === 'map' ? cityNamed(ui.home, ui.s.world ?? 0) : '');
  const broken = gateBroken(ui.s);
  const odds: OddsOf = (march, rally, brief) => flagOdds(ui, march, rally, brief);
  // Over a window an ally's danger is named beside his own, which keeps its place, until he reads it there or it is over.
  const beside = { stands: true, far: true, open: isListed(ui.dangers) };
  const all = ui.war ? musterBanner(ui.war, ui.serverNow(), place !== 'city', odds) : [];
  const war = all.map((note): Situation => {
    const { k, html, ally } = note;
    return ally && near ? { ...note, ...beside } : raided ? { k, html, box: true } : note;
  });
  const notes = [
    ...inTurn(ui.turns, [...due, ...dangers, ...later, ...monsters(assault)]),
    // As long as the gates hold the flag of the fight says enough: the list names the walls.
    ...monsters(wall ? { k: broken ? brokenGate(ui.s) : 'wall', hot: true, box: !broken || near, html: wall } : null),
    ...monsters(hordeNote(ui)),
    waitingNote(ui),
    ...war,
    bossNote(ui),
    ...monsters(lairNote(ui)),
    innNote(ui),
    turtleNote(ui),
  ].filter((note) => note !== null);
  return [...notes, ...[...alarms, ...lossNotes(ui)].filter(({ k }) => !notes.some((note) => note.k === k))];
}
